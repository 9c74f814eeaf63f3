// Lists to choose from in cells of a grid: the cell holds a code, the user sees its text.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "com/variant.h"
#include "idl/gridworks.h"

struct IHostDomain;

namespace common {

// One entry for each code of the domain.
HRESULT CreateDomainComboCellEdit(IHostDomain* domain, com::Ref<IGridCellEdit>* edit);

struct GridChoice {
  com::Variant code;
  std::u16string text;
};
HRESULT CreateComboCellEdit(const std::vector<GridChoice>& choices, com::Ref<IGridCellEdit>* edit);

}  // namespace common
