/*
 * Sets up the shared zoom page for the settings of doubled points, giving it nothing but its own
 * dialog, texts and control IDs.
 */
#pragma once

#include "common/conflicts/zoom_page.h"
#include "idl/markcraft.h"
#include "markcraft/resource_ids.h"

namespace markcraft {

// Pairs each way to zoom with the field for its number; the IDs must be those in the dialog
// IDC_DOUBLES_ZOOM's page uses.
inline constexpr common::ZoomPageControls kZoomControls = {.byPercent = IDC_BY_PERCENT,
                                                           .percent = IDC_PERCENT,
                                                           .byScale = IDC_BY_SCALE,
                                                           .scale = IDC_SCALE,
                                                           .byFactor = IDC_BY_FACTOR,
                                                           .factor = IDC_ZOOM_FACTOR};

// How near the window shows doubled points.
class DoublesZoomPage final
    : public common::ZoomPage<DoublesZoomPage, ISurveyPointInToleranceCommandExtension> {
 public:
  DoublesZoomPage()
      : ZoomPage({.dialog = IDD_DOUBLES_ZOOM, .title = IDS_DOUBLES_ZOOM, .helpFile = IDS_HELP_FILE},
                 kZoomControls) {}
};

}  // namespace markcraft
