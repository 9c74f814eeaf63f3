#include "common/field_files/code_handlers.h"

#include "com/module.h"
#include "common/categories.h"

namespace common {

CodeHandlers::CodeHandlers(IUnknown* object, const CATID& category) : Face(object) {
  CategoryEnumerator classes(category);
  for (com::Ref<IOperationCodeHandler> handler; classes.Next(&handler);) handlers_.push_back(handler);
}

HRESULT CodeHandlers::get_Count(int32_t* Count) {
  return Count ? (*Count = static_cast<int32_t>(handlers_.size()), S_OK) : E_INVALIDARG;
}

HRESULT CodeHandlers::get_OperationCodeHandler(int32_t Index, IOperationCodeHandler** Handler) {
  return Handler && Has(Index) ? handlers_[static_cast<std::size_t>(Index)].CopyTo(Handler) : E_INVALIDARG;
}

HRESULT CodeHandlers::get_CurrentOperationCodeHandler(IOperationCodeHandler** Handler) {
  if (!Handler) return E_INVALIDARG;
  *Handler = nullptr;
  return handlers_.empty() ? E_FAIL : handlers_[current_].CopyTo(Handler);
}

HRESULT CodeHandlers::SetCurrentOperationCodeHandler(int32_t Index) {
  return Has(Index) ? (current_ = static_cast<std::size_t>(Index), S_OK) : E_INVALIDARG;
}

HRESULT SupportedUnits::NextSupportedUnit(voskSurveyUOMType* Type, IUnitbase** Unitbase, int32_t* Precision) {
  if (!Type || !Unitbase || !Precision) return E_POINTER;
  *Type = {};
  *Unitbase = nullptr;
  *Precision = 0;
  if (next_ == units_.size()) return E_FAIL;
  com::Ref<IUnitbaseEnvironment> environment;
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment));
  RETURN_IF_FAILED(environment->CreatePredefinedUnitbase(units_[next_].unit, Unitbase));
  *Type = units_[next_].type;
  *Precision = units_[next_].precision;
  ++next_;
  return S_OK;
}

}  // namespace common
