/*
 * Describes the library to COM: which classes it creates, under which ids and names, and what else
 * happens at registration. com::thisLibrary holds it all as one table; LayerPageClass adds the
 * categories that layer pages share, and NameIdentifyView is the table's registration hook.
 */
#include "com/module.h"

#include "common/registry_values.h"
#include "idl/host_application.h"
#include "idl/layerpages.h"
#include "layerpages/display_pages.h"
#include "layerpages/identify/object_view.h"
#include "layerpages/labels/expression_page.h"
#include "layerpages/labels/labels_page.h"
#include "layerpages/link_page.h"
#include "layerpages/source_page.h"
#include "layerpages/sublayers/sublayers_page.h"
#include "layerpages/sublayers/symbology_page.h"
#include "layerpages/surveys_page.h"

using namespace layerpages;

namespace {

// For pages that belong in a layer's properties: the categories let a host find them without
// knowing their ids. Pages for other places are entered with com::Class and name their own
// categories, if they need some.
template <class T>
com::ClassEntry LayerPageClass(const CLSID& clsid, std::u16string_view progId) {
  return com::Class<T>(clsid, progId).In({CATID_HostPropertyPages, CATID_HostLayerPages});
}

// Survey layers show with it what is found in them.
HRESULT NameIdentifyView() {
  // The id written here has to be the one under which ObjectView is entered below. Writing to
  // HKEY_LOCAL_MACHINE usually takes administrator rights; a failed write is returned as E_FAIL.
  const os::RegistryKey settings(HKEY_LOCAL_MACHINE, kHostSettingsKey);
  return common::RegWriteGuid(settings, kDefaultIdentifyView, CLSID_SimpleSurveyObjectIdentifyView) ? S_OK
                                                                                                    : E_FAIL;
}

}  // namespace

// Clients find the classes by these ids and names, so changing one breaks those that use it.
// LabelsPage opens the page under CLSID_ExpressionPP by its id alone, so that entry is needed for
// its expression button too.
const com::Library com::thisLibrary = {
    .libid = LIBID_Layerpages,
    .name = u"Vosk Benchwise Layerpages",
    .classes =
        {
            LayerPageClass<SubLayersPage>(CLSID_SurveyLayerSubLayersPP,
                                          u"voskQuarto.Kelvar.SurveyLayerSubLayersPP.1"),
            com::Class<LayerDisplayPage>(CLSID_SurveyLayerDisplayPP,
                                         u"voskQuarto.Kelvar.SurveyLayerDisplayPP.1"),
            com::Class<LinkPage>(CLSID_FeatureSurveyLinkSettingsPP,
                                 u"voskQuarto.Kelvar.FeatureSurveyLinkSettingsPP.1")
                .In({CATID_HostPropertyPages, CATID_HostMapPages}),
            com::Class<ObjectView>(CLSID_SimpleSurveyObjectIdentifyView,
                                   u"voskQuarto.Kelvar.SimpleSurveyObjectIdentifyView.1"),
            LayerPageClass<SurveysPage>(CLSID_SurveyLayerProjectsPP,
                                        u"voskQuarto.Kelvar.SurveyLayerProjectsPP.1"),
            LayerPageClass<SymbologyPage>(CLSID_SurveySubLayerDrawingPP,
                                          u"voskQuarto.Kelvar.SurveySubLayerDrawingPP.1"),
            LayerPageClass<SubLayerDisplayPage>(CLSID_SurveySubLayerDisplayPP,
                                                u"voskQuarto.Kelvar.SurveySubLayerDisplayPP.1"),
            com::Class<LabelsPage>(CLSID_SurveyClassLabelsPP, u"voskQuarto.Kelvar.SurveyClassLabelsPP.1"),
            com::Class<ExpressionPage>(CLSID_ExpressionPP, u"voskQuarto.Kelvar.ExpressionPP.1")
                .ProgrammableKey(),
            LayerPageClass<SourcePage>(CLSID_SurveyLayerDataSourcePP,
                                       u"voskQuarto.Kelvar.SurveyLayerDataSourcePP.1"),
        },
    .onRegister = &NameIdentifyView,
};
