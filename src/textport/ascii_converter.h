#pragma once

#include "common/field_files/converter_settings.h"
#include "common/field_files/file_reading.h"
#include "idl/textport.h"
#include "textport/survey_format.h"

namespace textport {

// Text files of points, described by the current template of the format.
class AsciiConverter final : public common::FieldFileConverter<AsciiConverter, IAsciiConverter, ISurveyImport,
                                                               ISurveyExport, common::IFileReading> {
 public:
  HRESULT FinalConstruct() { return CreateFormat<SurveyFormat>(); }

  // Any file will do: only the template can tell what stands in it.
  HRESULT CheckFormat(BSTR Filename, IHostCancelTracker* CancelTracker, VARIANT_BOOL* Ok) override;
  HRESULT Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                 VARIANT_BOOL UpdateExistingObjects) override;
  HRESULT Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                 IHostCancelTracker* CancelTracker) override;
  HRESULT DescribeReading(IHostSpatialReference* SpatialReference, BSTR* Lines) override;
  HRESULT TakeLastSettings() override { return S_OK; }  // the current template is the last one

 private:
  // Null: there is none.
  com::Ref<IAsciiFormatTemplate> CurrentTemplate(voskTransfercoreType type) const;
};

}  // namespace textport
