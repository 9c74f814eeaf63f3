// Lists to choose from in cells of a grid: the cell holds a code, the user sees its text.
#pragma once

#include <string_view>

#include "com/ref.h"
#include "idl/gridworks.h"

struct IHostDomain;

namespace common {

// One entry for each code of the domain.
HRESULT CreateDomainComboCellEdit(IHostDomain* domain, com::Ref<IGridCellEdit>* edit);

// One of two: yes or no, and alike.
HRESULT CreateComboCellEdit(const VARIANT& code1, std::u16string_view text1, const VARIANT& code2,
                            std::u16string_view text2, com::Ref<IGridCellEdit>* edit);

}  // namespace common
