/*
 * Lists the feedback classes that the library offers through COM, each with its class id and the
 * name under which it is registered.
 */
#include "com/module.h"

#include "rubberband/line_feedbacks.h"
#include "rubberband/snap_feedback.h"

using namespace rubberband;

// SnapSymbol has no entry, as SnapFeedback makes it directly with com::Create.
const com::Library com::thisLibrary = {
    .libid = LIBID_Rubberband,
    .name = u"Vosk Benchwise Rubberband",
    .classes =
        {
            com::Class<SnapFeedback>(CLSID_SnapAgentFeedback, u"voskQuarto.Kelvar.SnapAgentFeedback.1"),
            com::Class<StraightLineFeedback>(CLSID_StraightLineFeedback,
                                             u"voskQuarto.Kelvar.StraightLineFeedback.1"),
            com::Class<CircleFeedback>(CLSID_CircleFeedback, u"voskQuarto.Kelvar.CircleFeedback.1")
                .ProgrammableKey(),
            com::Class<AngleFeedback>(CLSID_AngleFeedback, u"voskQuarto.Kelvar.AngleFeedback.1"),
        },
};
