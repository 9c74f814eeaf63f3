#pragma once

#include <string_view>

#include "com/ref.h"
#include "idl/host_catalog.h"
#include "ui/types.h"

namespace common {

// Lets the user choose a survey dataset in the catalog, which opens at the place of `near`; without it beside
// the map. S_FALSE: he gave up or chose nothing.
HRESULT ChooseSurveyDataset(ui::HWND owner, std::u16string_view title, IHostDataset* near,
                            com::Ref<IHostCatalogObject>* chosen);

}  // namespace common
