/*
 * Takes one file from its bytes to objects in a container. Read does the whole work, and
 * complete() then tells whether something was lost although Read succeeded.
 */
#pragma once

#include "common/field_files/coordinate_units.h"
#include "common/field_files/survey_sets.h"
#include "common/progress.h"
#include "jobport/core/job.h"
#include "os/files.h"

namespace jobport {

// One file on its way into data objects.
class ImportRun {
 public:
  ImportRun(const common::FieldFileLog& log, IDataObjectContainer* container, ISurveyImportSettings* settings)
      : log_(log), container_(container), settings_(settings) {}

  // `units` null: a file without any is refused.
  HRESULT Read(const os::Path& path, ISurvey* survey, const FileUnits* units, IHostCancelTracker* tracker);
  bool complete() const { return complete_; }

 private:
  HRESULT AddObjects(const Job& job, ISurvey* survey, common::Progress* progress);
  HRESULT AddFeature(const Job::Feature& feature, IDXDataObject* point, com::Ref<IDXDataObjectSet>* set);

  // Held by reference, so the log has to outlive the run.
  const common::FieldFileLog& log_;
  com::Borrowed<IDataObjectContainer> container_;
  com::Borrowed<ISurveyImportSettings> settings_;
  // Goes from true to false and not back, so a second file needs a new run.
  bool complete_ = true;
};

}  // namespace jobport
