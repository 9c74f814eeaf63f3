/*
 * Lists the classes of the map library that can be created from outside by class id, as one table
 * of constant data. Each entry ties a CLSID and a versioned ProgID to the C++ class that
 * implements it, from displays, feedbacks and symbols to layers, labels and selector windows. Two
 * entries also join a component category, through which a host can find layer factories and label
 * expression parsers without knowing their class ids. The file has no logic of its own; the com
 * module code reads the table, and the includes are there because each entry names its class as a
 * template argument.
 */
#include "com/module.h"

#include "map/display/cancel_tracker.h"
#include "map/display/display.h"
#include "map/display/feedbacks.h"
#include "map/labels/label_objects.h"
#include "map/layers/feature_layer_factory.h"
#include "map/layers/group_layer.h"
#include "map/layers/simple_renderer.h"
#include "map/map/map_object.h"
#include "map/symbols/legend.h"
#include "map/symbols/simple_symbols.h"
#include "map/windows/label_style_selector.h"
#include "map/windows/symbol_selector.h"
#include "map/windows/text_prompt.h"

// The initializers must stay in the order in which com::Library declares its members. Several
// CLSIDs may share a class: ColourObject serves both HostRgbColor and HostToolColor, yet its
// kClass is HostRgbColor, so GetClassID gives that id for either. For stored classes the CLSID
// here has to agree with kClass, as LegendGroup's does, because objects name themselves by kClass
// when they are saved, copied or compared. ProgIDs need not echo the CLSID's name:
// HostTextPageObject is Host.TextPrompt.1. A category used with In also needs its entry in
// categories, which gives it a readable name.
const com::Library
    com::thisLibrary =
        {
            .libid = "{C8D36F0B-9A1E-4C57-8F0E-2B7B52F7A6D4}"_guid,
            .name = u"Host Map",
            .classes =
                {
                    com::Class<map::Transformation>(CLSID_HostDisplayTransformation,
                                                    u"Host.DisplayTransformation.1"),
                    com::Class<map::Display>(CLSID_HostScreenDisplay, u"Host.ScreenDisplay.1"),
                    com::Class<map::TransparencyFilter>(CLSID_HostTransparencyFilter,
                                                        u"Host.TransparencyFilter.1"),
                    com::Class<map::CancelTracker>(CLSID_HostCancelTracker, u"Host.CancelTracker.1"),
                    com::Class<map::Feedback<map::FeedbackKind::kLine>>(CLSID_HostLineFeedback,
                                                                        u"Host.LineFeedback.1"),
                    com::Class<map::Feedback<map::FeedbackKind::kCircle>>(CLSID_HostCircleFeedback,
                                                                          u"Host.CircleFeedback.1"),
                    com::Class<map::Feedback<map::FeedbackKind::kShape>>(CLSID_HostShapeFeedback,
                                                                         u"Host.ShapeFeedback.1"),
                    com::Class<map::ColourObject>(CLSID_HostRgbColor, u"Host.RgbColor.1"),
                    com::Class<map::ColourObject>(CLSID_HostToolColor, u"Host.ToolColor.1"),
                    com::Class<map::MarkerSymbol>(CLSID_HostSimpleMarkerSymbol, u"Host.SimpleMarkerSymbol.1"),
                    com::Class<map::LineSymbol>(CLSID_HostSimpleLineSymbol, u"Host.SimpleLineSymbol.1"),
                    com::Class<map::FillSymbol>(CLSID_HostSimpleFillSymbol, u"Host.SimpleFillSymbol.1"),
                    com::Class<map::TextSymbol>(CLSID_HostTextSymbol, u"Host.TextSymbol.1"),
                    com::Class<map::LegendClass>(CLSID_HostLegendClass, u"Host.LegendClass.1"),
                    com::Class<map::LegendGroup>(CLSID_HostLegendGroup, u"Host.LegendGroup.1"),
                    com::Class<map::Map>(CLSID_HostMap, u"Host.Map.1"),
                    com::Class<map::FeatureLayer>(CLSID_HostFeatureLayer, u"Host.FeatureLayer.1"),
                    com::Class<map::GroupLayer>(CLSID_HostGroupLayer, u"Host.GroupLayer.1"),
                    com::Class<map::SimpleRenderer>(CLSID_HostSimpleRenderer, u"Host.SimpleRenderer.1"),
                    com::Class<map::FeatureLayerFactory>(CLSID_HostFeatureLayerFactory,
                                                         u"Host.FeatureLayerFactory.1")
                        .In({CATID_HostLayerFactories}),
                    com::Class<map::LabelProperties>(CLSID_HostLabelLayerProperties,
                                                     u"Host.LabelLayerProperties.1"),
                    com::Class<map::LabelClasses>(CLSID_HostAnnotationPropsCollection,
                                                  u"Host.LabelClasses.1"),
                    com::Class<map::LinePosition>(CLSID_HostLineLabelPosition, u"Host.LineLabelPosition.1"),
                    com::Class<map::Placement>(CLSID_HostLabelPlacement, u"Host.LabelPlacement.1"),
                    com::Class<map::ExpressionParser>(CLSID_HostLabelExpressionParser,
                                                      u"Host.LabelExpressionParser.1")
                        .In({CATID_HostLabelExpressionParsers}),
                    com::Class<map::LabelStyleSelector>(CLSID_HostLabelStyleSelector,
                                                        u"Host.LabelStyleSelector.1"),
                    com::Class<map::SymbolSelector>(CLSID_HostSymbolSelector, u"Host.SymbolSelector.1"),
                    com::Class<map::TextPrompt>(CLSID_HostTextPageObject, u"Host.TextPrompt.1"),
                },
            .categories = {{CATID_HostLayerFactories, u"Layer factories"},
                           {CATID_HostLabelExpressionParsers, u"Label expression parsers"}},
};
