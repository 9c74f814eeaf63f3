/*
 * Holds the definition's members that do more than pass a value on: setters that check
 * enumerations, the conversion of texts, the log file and the units by kind. An enumeration value
 * that is refused leaves the earlier one in place.
 */
#include "transferdesk/exchange_definition.h"

namespace transferdesk {

HRESULT ExchangeDefinition::put_DataExchangeType(voskTransfercoreType DataExchangeType) {
  if (DataExchangeType != voskSurveyDataImport && DataExchangeType != voskSurveyDataExport)
    return E_INVALIDARG;
  type_ = DataExchangeType;
  return S_OK;
}

HRESULT ExchangeDefinition::put_ExportedCoordType(voskSurveyExportedCoordType ExportedCoordType) {
  if (ExportedCoordType != voskSurveyExportedCoordCurrent && ExportedCoordType != voskSurveyExportedCoordAll)
    return E_INVALIDARG;
  coordinates_ = ExportedCoordType;
  return S_OK;
}

// Bits that nobody knows yet stay.
HRESULT ExchangeDefinition::put_ExportDataType(voskSurveyExportDataType ExportDataType) {
  constexpr int kKnown =
      voskSurveyExportPointData | voskSurveyExportMeasurementData | voskSurveyExportComputationData;
  // One known bit is enough, and the value is then kept whole. Zero, or unknown bits alone, are
  // refused.
  if (!(ExportDataType & kKnown)) return E_INVALIDARG;
  data_ = ExportDataType;
  return S_OK;
}

HRESULT ExchangeDefinition::Read(const com::String& text, BSTR* out) {
  if (!out) return E_INVALIDARG;
  *out = com::AllocateText(text.view());
  return *out ? S_OK : E_OUTOFMEMORY;
}

HRESULT ExchangeDefinition::Write(BSTR text, com::String* place) {
  return com::Guard([&] {
    // A BSTR carries its own length and may go on after a null character; only the part before the
    // first one is kept. Without any, find gives npos and substr takes the whole text.
    const std::u16string_view all = com::View(text);
    *place = com::String(all.substr(0, all.find(u'\0')));
  });
}

HRESULT ExchangeDefinition::GetLogFile(BSTR* LogFile, VARIANT_BOOL* CreateLogFile) {
  if (!LogFile) return E_INVALIDARG;
  if (!CreateLogFile) return E_POINTER;
  *CreateLogFile = createLog_;
  return Read(log_, LogFile);
}

HRESULT ExchangeDefinition::SetLogFile(BSTR LogFile, VARIANT_BOOL CreateLogFile) {
  createLog_ = CreateLogFile;
  return Write(LogFile, &log_);
}

HRESULT ExchangeDefinition::SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase, int32_t Precision) {
  if (!Unitbase) return E_INVALIDARG;
  // Replaces an earlier unit of the same kind. The map may have to allocate, which can throw,
  // hence the Guard.
  return com::Guard([&] { units_[Type] = {com::Ref(Unitbase), Precision}; });
}

HRESULT ExchangeDefinition::GetUnit(voskSurveyUOMType Type, IUnitbase** Unitbase, int32_t* Precision) {
  if (!Unitbase || !Precision) return E_POINTER;
  *Unitbase = nullptr;
  *Precision = 0;
  const auto found = units_.find(Type);
  // The outputs are already cleared, so a kind that was never set gives E_FAIL with null and 0.
  if (found == units_.end()) return E_FAIL;
  *Precision = found->second.precision;
  return found->second.unit.CopyTo(Unitbase);
}

}  // namespace transferdesk
