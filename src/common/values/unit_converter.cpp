/*
 * Converts numbers between a given unit and the user's or the engine's unit, and turns them into
 * text. Both conversions run through Convert, each with its own channel, whose converter Prepare
 * sets up again only when the unit, kind or direction changes. Units and formats are kept per kind
 * until ResetCache drops them. Formatting needs SetSurveyEditor first, since formats come from the
 * editor. Reading and writing object fields goes straight to the unit manager, past these caches.
 */
#include "common/values/unit_converter.h"

#include <cmath>

#include "com/module.h"
#include "common/values/values.h"

namespace common {

// A failure can't be returned from here; without a manager, the methods that need one answer
// E_UNEXPECTED.
UnitConverter::UnitConverter() { com::CreateObject(CLSID_UnitManager, &manager_); }

UnitConverter::UnitConverter(IUnitManager* manager) : manager_(manager) {}

void UnitConverter::SetSurveyEditor(IUnknown* editor) {
  // An editor that offers no formats leaves `formats_` empty, so a later call can still supply
  // them.
  if (formats_) return;
  formats_ = com::Query<IUOMSupport>(editor);
  if (const auto face = com::Query<ISurveyEditor>(editor); face && manager_) {
    manager_->putref_SurveyEditor(face);
  }
}

HRESULT UnitConverter::ConvertToUIUnit(IUnitbase* unit, int32_t kind, VARIANT* value, bool reverse) {
  return Convert(&ui_, &IUnitManager::GetUnitFromUI, unit, kind, value, reverse);
}
HRESULT UnitConverter::ConvertToSIUnit(IUnitbase* unit, int32_t kind, VARIANT* value, bool reverse) {
  return Convert(&si_, &IUnitManager::GetUnitFromSI, unit, kind, value, reverse);
}

HRESULT UnitConverter::Convert(Channel* channel, UnitOfKind unitOfKind, IUnitbase* unit, int32_t kind,
                               VARIANT* value, bool reverse) {
  // Prepare marks an unprepared channel with kind -1. A negative kind could match that mark and be
  // used without a converter.
  if (kind < 0) return E_INVALIDARG;
  RETURN_IF_FAILED(Prepare(channel, unitOfKind, unit, kind, reverse));
  double number = 0;
  if (FAILED(ToDouble(*value, &number))) return E_FAIL;
  RETURN_IF_FAILED(channel->converter->Convert(VARIANT(), number, &number));
  // The old value is cleared only once the result exists, so a failure leaves it untouched.
  com::Variant result(number);
  com::ClearVariant(value);
  *value = result.Detach();
  return S_OK;
}

HRESULT UnitConverter::Prepare(Channel* channel, UnitOfKind unitOfKind, IUnitbase* unit, int32_t kind,
                               bool reverse) {
  // `lastUnit` holds its unit, so a new unit can't turn up at the same address and be taken for
  // the old one.
  if (channel->lastKind == kind && channel->lastUnit == unit && channel->lastReverse == reverse) return S_OK;
  if (!manager_) return E_UNEXPECTED;
  if (!channel->converter) {
    RETURN_IF_FAILED(com::CreateObject(CLSID_ScalarValueConverter, &channel->converter));
  }
  // A reference into the map, so the unit fetched below is kept for the next call. If the fetch
  // fails, the entry stays empty and is tried again.
  com::Ref<IUnitbase>& own = channel->units[kind];
  if (!own) RETURN_IF_FAILED((manager_->*unitOfKind)(static_cast<voskSurveyUOMType>(kind), own.Out()));
  if (!own) return E_FAIL;
  channel->lastKind = -1;  // until the converter has the new pair
  RETURN_IF_FAILED(reverse ? channel->converter->SetRefs(own, unit) : channel->converter->SetRefs(unit, own));
  channel->lastKind = kind;
  channel->lastUnit = unit;
  channel->lastReverse = reverse;
  return S_OK;
}

HRESULT UnitConverter::FormatInUIUnit(IUnitbase* unit, int32_t kind, VARIANT* value, int32_t precision) {
  // Works on a copy: if formatting fails after the conversion, the caller still has the original
  // number in its original unit.
  com::Variant converted(*value);
  RETURN_IF_FAILED(ConvertToUIUnit(unit, kind, &converted));
  RETURN_IF_FAILED(FormatValue(kind, &converted, precision));
  com::ClearVariant(value);
  *value = converted.Detach();
  return S_OK;
}

HRESULT UnitConverter::FormatValue(int32_t kind, VARIANT* value, int32_t precision) {
  com::Ref<IUOMFormat> format;
  com::String text;
  // Takes only a double, which is what Convert leaves behind; integers and numeric text are
  // refused.
  if (value->vt != VT_R8) return E_FAIL;
  RETURN_IF_FAILED(GetUnitFormat(kind, &format));
  RETURN_IF_FAILED(format->ToString(value->dblVal, precision, text.Out()));
  // A double owns nothing, so it can be overwritten without clearing. The variant takes over the
  // text and has to free it.
  value->vt = VT_BSTR;
  value->bstrVal = text.Detach();
  return S_OK;
}

HRESULT UnitConverter::GetUnitFormat(int32_t kind, com::Ref<IUOMFormat>* format) {
  if (!formats_) return E_UNEXPECTED;
  com::Ref<IUOMFormat>& kept = formatOf_[kind];
  if (!kept) RETURN_IF_FAILED(formats_->GetFormat(static_cast<voskSurveyUOMType>(kind), kept.Out()));
  *format = kept;
  return kept ? S_OK : E_FAIL;
}

HRESULT UnitConverter::GetUnitFromUI(int32_t kind, com::Ref<IUnitbase>* unit) {
  return manager_ ? manager_->GetUnitFromUI(static_cast<voskSurveyUOMType>(kind), unit->Out()) : E_UNEXPECTED;
}
HRESULT UnitConverter::GetUnitFromSI(int32_t kind, com::Ref<IUnitbase>* unit) {
  return manager_ ? manager_->GetUnitFromSI(static_cast<voskSurveyUOMType>(kind), unit->Out()) : E_UNEXPECTED;
}

HRESULT UnitConverter::ReadInUserUnit(ISurveyObject* object, int32_t field, int32_t kind, VARIANT* value) {
  if (!manager_) return E_UNEXPECTED;
  return manager_->ConvertDB2UI(object, field, static_cast<voskSurveyUOMType>(kind), value, VARIANT_FALSE);
}
// `value` is a copy, so whatever the manager does through its address doesn't reach the caller's
// variant.
HRESULT UnitConverter::WriteInUserUnit(ISurveyObject* object, int32_t field, int32_t kind,
                                       com::Variant value) {
  if (!manager_) return E_UNEXPECTED;
  return manager_->ConvertDB2UI(object, field, static_cast<voskSurveyUOMType>(kind), &value, VARIANT_TRUE);
}
HRESULT UnitConverter::ConvertUI2SI(const VARIANT& source, int32_t kind, VARIANT* result, bool reverse) {
  if (!manager_) return E_UNEXPECTED;
  return manager_->ConvertUI2SI(source, static_cast<voskSurveyUOMType>(kind), result,
                                reverse ? VARIANT_TRUE : VARIANT_FALSE);
}

// Each converter stays, but kind -1 makes the next Prepare set its units again, even if another
// kind was reset.
void UnitConverter::ResetCache(int32_t kind) {
  auto drop = [kind](auto& cache) { kind < 0 ? cache.clear() : void(cache.erase(kind)); };
  drop(formatOf_);
  for (Channel* channel : {&ui_, &si_}) {
    drop(channel->units);
    channel->lastUnit.Reset();
    channel->lastKind = -1;
  }
}

com::Ref<IUOMFormat> WithDecimalsFor(double value, const com::Ref<IUOMFormat>& format) {
  constexpr double kTolerated = 1e-6;  // what units leave of a round number
  int32_t fields = 0, usual = 0;
  com::Ref<IUOMFormat> finer;
  // Formats with several fields, such as degrees, minutes and seconds, are returned unchanged.
  if (!format || FAILED(format->get_SubFieldCount(&fields)) || fields != 1 ||
      FAILED(format->get_Precision(&usual)))
    return format;
  // With 3 usual decimals, 0.0005 gives 0.5 and goes on, then 5 at 4 decimals, which is whole.
  // 0.00123 gives 1.23 and then 12.3, so it stops at 4 with two digits that count. A value too
  // small for all four tries keeps the usual format.
  for (int32_t decimals = usual; decimals <= usual + 3; ++decimals) {
    const double digits = std::abs(value) * std::pow(10, decimals);
    if (digits < 10 && std::abs(std::round(digits) - digits) > kTolerated * digits) continue;
    // The format may be shared, for example through `formatOf_`, so the precision is changed on a
    // clone.
    if (decimals == usual || FAILED(format->Clone(finer.Out()))) break;
    const auto edited = finer.As<ISimpleUOMFormat>();
    return edited && SUCCEEDED(edited->put_Precision(decimals)) ? finer : format;
  }
  return format;
}

}  // namespace common
