#pragma once

#include "com/ref.h"
#include "com/variant.h"
#include "idl/host_catalog.h"
#include "ui/types.h"

namespace common {

// The catalog's dialog, for one object. Each page has its own, which opens where it was closed last.
class CatalogBrowser {
 public:
  CatalogBrowser(int failed, int nothingSelected) : failed_(failed), nothingSelected_(nothingSelected) {}

  // `place` is where it opens, and then where it was closed. Null: the user gave up, or was told why nothing
  // came of it.
  com::Ref<IHostCatalogObject> Choose(ui::HWND owner, int title, IHostCatalogFilter* filter,
                                      com::Variant* place);

 private:
  int failed_, nothingSelected_;
  com::Ref<IHostCatalogDialog> dialog_;
};

}  // namespace common
