// The component categories that the map editor reads at its start, so that later searches cost nothing.
#pragma once

#include <array>

#include "idl/calcweb.h"
#include "idl/fieldpages.h"
#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "idl/survey_renderer.h"

namespace layerhost {

inline constexpr std::array kCategories = {
    CATID_LayerMenuItems,
    CATID_SubLayerMenuItems,
    CATID_SurveyRenderers,
    CATID_RendererPages,
    CATID_DataMenuItems,
    CATID_MxExtensions,
    CATID_SurveyEditorTools,
    CATID_SurveyExplorerListRows,
    CATID_SurveyComputeCommands,
    CATID_SurveyExplorerCommands,
    CATID_SurveyEditorExtensions,
    "{D1FEE051-492E-11D5-BB21-061EE5000000}"_guid,  // this one and the other two without a name are for
    CATID_SurveyEditorPages,                        // servers of others
    CATID_SurveyQueryDefViews,
    "{C2F26461-4B07-11D5-BB23-10C7E6000000}"_guid,
    CATID_NetworkToolbarItems,
    CATID_NetworkMenuItems,
    "{39AABBE1-E933-11D3-93A6-009027BE2299}"_guid,
    CATID_SurveyModels,
};

inline constexpr std::u16string_view kProduct = u"Vosk\\Benchwise";

// In the registry, for the next start.
HRESULT ListCategories();
HRESULT UnlistCategories();

}  // namespace layerhost
