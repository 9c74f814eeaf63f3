#include "com/module.h"

#include "idl/host_application.h"
#include "layerhost/categories.h"
#include "layerhost/layers/survey_layer.h"
#include "layerhost/layers/survey_layer_factory.h"
#include "layerhost/layers/survey_sub_layer.h"
#include "layerhost/survey_extension.h"

const com::Library com::thisLibrary = {
    .libid = "{1D212111-FEB9-11D3-BBE3-204C4F4F5020}"_guid,
    .name = u"Vosk Benchwise Layerhost",
    .classes =
        {
            com::Singleton<layerhost::SurveyExtension>(CLSID_CorvaneSurveyExtension,
                                                       u"voskQuarto.Kelvar.CorvaneSurveyExtension.1")
                .In({CATID_HostMapExtensions}),
            com::Class<layerhost::SurveyLayer>(CLSID_SurveyLayer, u"voskQuarto.Kelvar.SurveyLayer.1"),
            com::Class<layerhost::SurveySubLayer>(CLSID_SurveySubLayer,
                                                  u"voskQuarto.Kelvar.SurveySubLayer.1"),
            com::Class<layerhost::SurveyLayerFactory>(CLSID_SurveyLayerFactory,
                                                      u"voskQuarto.Kelvar.SurveyLayerFactory.1")
                .In({CATID_HostLayerFactories}),
        },
    .categories =
        {
            {CATID_MxExtensions, u"Vosk Benchwise MxExtensions"},
            {CATID_LayerMenuItems, u"Vosk Benchwise Layer Menu Items"},
            {CATID_SurveyRenderers, u"Vosk Benchwise Renderers"},
            {CATID_RendererPages, u"Vosk Benchwise Renderer Property Pages"},
        },
    .onRegister = &layerhost::ListCategories,
    .onUnregister = &layerhost::UnlistCategories,
};
