/*
 * Tells the COM support code which classes this library offers, under which class and program IDs,
 * and in which component categories they are listed. Clients reach the layers, renderer,
 * extensions and menus through this table, so a class that is left out can't be created by its ID.
 * That holds within the library too: the link settings create the vertex renderer by its class ID
 * to get their default symbols.
 */
#include "com/module.h"

#include "com/categories.h"
#include "idl/host_application.h"
#include "layerhost/categories.h"
#include "layerhost/commands/menus.h"
#include "layerhost/labels/label_properties.h"
#include "layerhost/layers/survey_layer.h"
#include "layerhost/layers/survey_layer_factory.h"
#include "layerhost/layers/survey_sub_layer.h"
#include "layerhost/links/link_extension.h"
#include "layerhost/links/vertex_renderer.h"
#include "layerhost/survey_extension.h"

// The table is a template argument, so each menu becomes a class type of its own that needs no
// data passed when it is created. This takes a table with static storage, as a reference to a
// local one can't be a template argument.
template <const common::MenuTable& kTable>
static com::ClassEntry Menu(const CLSID& clsid, std::u16string_view progId) {
  return com::Class<common::ContextMenu<kTable>>(clsid, progId).In({CATID_HostMapBars});
}

// The qualified name defines a constant that com has already declared, so a library can hold only
// one such table. Class and program IDs are what clients store and look up, so changing one cuts
// off those that use it, while the C++ class behind it can be renamed freely. SurveyExtension
// alone is entered as a Singleton; the others go through com::Class, the menus by way of Menu.
// CATID_MxExtensions appears twice on purpose: LinkExtension is listed in it, and the categories
// below give it its readable name.
const com::Library com::thisLibrary = {
    .libid = LIBID_Layerhost,
    .name = u"Vosk Benchwise Layerhost",
    .classes =
        {
            com::Singleton<layerhost::SurveyExtension>(CLSID_CorvaneSurveyExtension,
                                                       u"voskQuarto.Kelvar.CorvaneSurveyExtension.1")
                .In({CATID_HostMapExtensions}),
            com::Class<layerhost::SurveyLayer>(CLSID_SurveyLayer, u"voskQuarto.Kelvar.SurveyLayer.1")
                .Programmable(),
            com::Class<layerhost::SurveySubLayer>(CLSID_SurveySubLayer, u"voskQuarto.Kelvar.SurveySubLayer.1")
                .Programmable(),
            com::Class<layerhost::SurveyLayerFactory>(CLSID_SurveyLayerFactory,
                                                      u"voskQuarto.Kelvar.SurveyLayerFactory.1")
                .In({CATID_HostLayerFactories}),
            com::Class<layerhost::LabelProperties>(CLSID_LabelEngineSurveyLayerProps,
                                                   u"voskQuarto.Kelvar.LabelEngineSurveyLayerProps.1"),
            com::Class<layerhost::FeatureVertexRenderer>(CLSID_FeatureVertexRenderer,
                                                         u"voskQuarto.Kelvar.FeatureVertexRenderer.1"),
            com::Class<layerhost::LinkExtension>(CLSID_SurveyLinkExtension,
                                                 u"voskQuarto.Kelvar.SurveyLinkExtension.1")
                .In({CATID_MxExtensions}),
            com::Class<layerhost::LayerCommands>(CLSID_CorvaneSurveyLayerMenuItems,
                                                 u"voskQuarto.Kelvar.CorvaneSurveyLayerMenuItems.1"),
            com::Class<layerhost::LayerAnalyzer>(CLSID_SurveyLayerContextAnalyzer,
                                                 u"voskQuarto.Kelvar.SurveyLayerContextAnalyzer.1")
                .In({CATID_HostContextAnalyzers}),
            com::Class<layerhost::SubLayerAnalyzer>(CLSID_SurveySubLayerContextAnalyzer,
                                                    u"voskQuarto.Kelvar.SurveySubLayerContextAnalyzer.1")
                .In({CATID_HostContextAnalyzers}),
            Menu<layerhost::kLayerMenu>(CLSID_SurveyLayerContextMenu,
                                        u"voskQuarto.Kelvar.SurveyLayerContextMenu.1"),
            Menu<layerhost::kSubLayerMenu>(CLSID_SurveySubLayerContextMenu,
                                           u"voskQuarto.Kelvar.SurveySubLayerContextMenu.1"),
            Menu<layerhost::kDataMenu>(CLSID_DataMenu, u"voskQuarto.Kelvar.DataMenu.1"),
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
