/*
 * Loads the operation code handlers of a category once, in the constructor, so an index from 0 to
 * Count - 1 names the same handler for as long as the object lives. The current one is settled
 * late: the first request for it looks up the name kept in the registry, while a set call
 * overrides that and writes the new name back. Apart from this, a cursor walks a fixed table of
 * units and creates each unit object when it is asked for.
 */
#include "common/field_files/code_handlers.h"

#include "com/module.h"
#include "common/categories.h"
#include "common/values/units.h"
#include "os/registry.h"

namespace common {

constexpr std::u16string_view kLastUsed = u"LastUsedOpCodeHandler";

CodeHandlers::CodeHandlers(IUnknown* object, const CATID& category, std::u16string_view settings)
    : Face(object), settings_(settings) {
  CategoryEnumerator classes(category);
  for (com::Ref<IOperationCodeHandler> handler; classes.Next(&handler);) handlers_.push_back(handler);
}

HRESULT CodeHandlers::get_Count(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(handlers_.size());
  return S_OK;
}

HRESULT CodeHandlers::get_OperationCodeHandler(int32_t Index, IOperationCodeHandler** Handler) {
  return Handler && Has(Index) ? handlers_[Index].CopyTo(Handler) : E_INVALIDARG;
}

// Matches by name, as an index may shift when other handlers are registered. 0 also stands for no
// settings, no stored name and no match, so callers must rule out an empty list first.
std::size_t CodeHandlers::LastUsed() const {
  const auto wanted =
      settings_.empty() ? std::nullopt : os::RegistryKey(HKEY_LOCAL_MACHINE, settings_).Text(kLastUsed);
  for (std::size_t i = 0; wanted && i < handlers_.size(); ++i) {
    com::String name;
    if (SUCCEEDED(handlers_[i]->get_Name(name.Out())) && name == *wanted) return i;
  }
  return 0;
}

HRESULT CodeHandlers::get_CurrentOperationCodeHandler(IOperationCodeHandler** Handler) {
  if (!Handler) return E_INVALIDARG;
  *Handler = nullptr;
  if (handlers_.empty()) return E_FAIL;
  if (!current_) current_ = LastUsed();
  return handlers_[*current_].CopyTo(Handler);
}

HRESULT CodeHandlers::SetCurrentOperationCodeHandler(int32_t Index) {
  if (!Has(Index)) return E_INVALIDARG;
  current_ = static_cast<std::size_t>(Index);
  com::String name;
  if (!settings_.empty() && SUCCEEDED(handlers_[*current_]->get_Name(name.Out()))) {
    // Where users may not write, the choice holds for this converter alone.
    (void)os::RegistryKey(HKEY_LOCAL_MACHINE, settings_).SetText(kLastUsed, name);
  }
  return S_OK;
}

HRESULT SupportedUnits::NextSupportedUnit(voskSurveyUOMType* Type, IUnitbase** Unitbase, int32_t* Precision) {
  if (!Type || !Unitbase || !Precision) return E_POINTER;
  *Type = {};
  *Unitbase = nullptr;
  *Precision = 0;
  // The end and a unit that can't be created give the same code, both with cleared outputs.
  if (next_ == units_.size()) return E_FAIL;
  com::Ref<IUnitbase> unit;
  if (FAILED(CreatePredefinedUnit(units_[next_].unit, &unit))) return E_FAIL;
  *Unitbase = unit.Detach();
  *Type = units_[next_].type;
  *Precision = units_[next_].precision;
  // Only a success moves the cursor.
  ++next_;
  return S_OK;
}

}  // namespace common
