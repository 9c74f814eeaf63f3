#include "com/module.h"

#include "map/display/cancel_tracker.h"
#include "map/display/display.h"
#include "map/display/feedbacks.h"
#include "map/symbols/legend.h"
#include "map/symbols/simple_symbols.h"

const com::Library com::thisLibrary = {
    .libid = "{C8D36F0B-9A1E-4C57-8F0E-2B7B52F7A6D4}"_guid,
    .name = u"Host Map",
    .classes =
        {
            com::Class<map::Transformation>(CLSID_HostDisplayTransformation, u"Host.DisplayTransformation.1"),
            com::Class<map::Display>(CLSID_HostScreenDisplay, u"Host.ScreenDisplay.1"),
            com::Class<map::TransparencyFilter>(CLSID_HostTransparencyFilter, u"Host.TransparencyFilter.1"),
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
        },
};
