// Finds a spatial reference in the catalog: in a coordinate-system file, or in a dataset or survey that has
// one.
#pragma once

#include <optional>

#include "common/catalog_browser.h"
#include "idl/host_geometry.h"

namespace common {

// Numbers of the calling deliverable's texts.
struct BrowserTexts {
  int selectTitle, importTitle;
  int failed, nothingSelected, noFile, noDataset, noReference;
};

struct FoundReference {
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;  // the domain of a survey dataset; else null
};

// One for each page: every button opens where it was closed last.
class ReferenceBrowser {
 public:
  explicit ReferenceBrowser(const BrowserTexts& texts)
      : texts_(texts), catalog_(texts.failed, texts.nothingSelected) {}

  // Nothing: cancelled, or told to the user.
  std::optional<FoundReference> Select(ui::HWND owner);
  std::optional<FoundReference> Import(ui::HWND owner);

 private:
  BrowserTexts texts_;
  CatalogBrowser catalog_;
  com::Variant selectPlace_, importPlace_;
};

// For data whose coordinate system nobody knows.
com::Ref<IHostSpatialReference> NewUnknownReference();

// The installation's coordinate-system files; empty: it doesn't say where they are.
std::u16string CoordinateSystemsFolder();

}  // namespace common
