/*
 * Fits the shared zoom page to this module by handing it the dialog, the texts and the control
 * IDs; the behaviour comes from the base template.
 */
#pragma once

#include "common/conflicts/zoom_page.h"
#include "idl/linkwright.h"
#include "linkwright/resource_ids.h"

namespace linkwright {

// Pairs each role the shared page knows with a control of IDD_ZOOM. Designated initializers must
// keep the order in which ZoomPageControls declares its members.
inline constexpr common::ZoomPageControls kZoomControls = {.byPercent = IDC_BY_PERCENT,
                                                           .percent = IDC_PERCENT,
                                                           .byScale = IDC_BY_SCALE,
                                                           .scale = IDC_SCALE,
                                                           .byFactor = IDC_BY_FACTOR,
                                                           .factor = IDC_FACTOR};

class ConflictZoomPage final : public common::ZoomPage<ConflictZoomPage, ILinkCommandExtension> {
 public:
  ConflictZoomPage()
      : ZoomPage({.dialog = IDD_ZOOM,
                  .title = IDS_ZOOM_PAGE,
                  .helpFile = IDS_ZOOM_PAGE_HELP,
                  .description = IDS_ZOOM_PAGE_DESCRIPTION},
                 kZoomControls) {}
};

}  // namespace linkwright
