/*
 * Declares the converter that data-exchange pages and programs use for job files. A new one has
 * default units from FinalConstruct; TakeLastSettings exchanges them for those that people chose
 * last, and has to be called before Import to have an effect on it.
 */
#pragma once

#include <optional>

#include "common/field_files/converter_settings.h"
#include "common/field_files/file_reading.h"
#include "jobport/core/job.h"
#include "jobport/survey_format.h"

namespace jobport {

// Its units of lengths and angles are those of files that don't tell theirs.
class JobConverter final
    : public common::FieldFileConverter<JobConverter, IGeodimeterFormatConverter, ISurveyImport,
                                        ISurveyExport, IGeodimeterUnitDefinition, common::IFileReading> {
 public:
  HRESULT FinalConstruct();

  HRESULT CheckFormat(BSTR, IHostCancelTracker*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                 VARIANT_BOOL UpdateExistingObjects) override;
  HRESULT Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                 IHostCancelTracker* CancelTracker) override;
  HRESULT DescribeReading(IHostSpatialReference* SpatialReference, BSTR* Lines) override;
  HRESULT TakeLastSettings() override;

 private:
  // Empty if a unit can't be had or expressed in metres or gons.
  std::optional<FileUnits> UsualUnits();
};

}  // namespace jobport
