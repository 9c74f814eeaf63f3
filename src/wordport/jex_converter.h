/*
 * Declares the COM class that imports and exports files in this format. FinalConstruct creates its
 * SurveyFormat, through which Import and Export later find the code handler and the current
 * template. What kind of data to export is kept here, while units are checked here and passed on
 * to the base class.
 */
#pragma once

#include "com/answer.h"
#include "common/field_files/converter_settings.h"
#include "idl/wordport.h"
#include "wordport/survey_format.h"

namespace wordport {

class JexConverter final : public common::FieldFileConverter<JexConverter, IJEXFormatConverter, ISurveyImport,
                                                             ISurveyExport2, ISurveyExportSettings2> {
 public:
  HRESULT FinalConstruct() { return CreateFormat<SurveyFormat>(); }

  HRESULT CheckFormat(BSTR, IHostCancelTracker*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                 VARIANT_BOOL UpdateExistingObjects) override;
  HRESULT Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                 IHostCancelTracker* CancelTracker) override;
  HRESULT get_SupportedExportDataType(voskSurveyExportDataType* DataType) override {
    return com::Answer(voskSurveyExportPointData | voskSurveyExportMeasurementData, DataType);
  }

  HRESULT get_ExportDataType(voskSurveyExportDataType* DataType) override {
    if (!DataType) return E_INVALIDARG;
    *DataType = exported_;
    return S_OK;
  }
  HRESULT put_ExportDataType(voskSurveyExportDataType DataType) override {
    // At least one of the three lowest bits must be set: 8 is refused, while 9 passes and is kept
    // as it is.
    if ((DataType & 7) == 0) return E_INVALIDARG;
    exported_ = DataType;
    return S_OK;
  }
  // E_FAIL: the format has no digit for this unit with so many decimals.
  HRESULT SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase, int32_t Precision) override;

 private:
  // Null: there is none, which the log tells.
  com::Ref<IOperationCodeHandler> CurrentHandler() const;

  // Export passes this to ExportRun::Prepare. Points are the default.
  voskSurveyExportDataType exported_ = voskSurveyExportPointData;
};

}  // namespace wordport
