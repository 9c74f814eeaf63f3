#pragma once

#include "common/field_files/coordinate_rows.h"
#include "common/field_files/file_writer.h"

namespace jobport {

// The coordinates of a container on their way into a job file: a record of units, then for each coordinate
// the labels of name, northing, easting and height.
class ExportRun {
 public:
  ExportRun(const common::FieldFileLog& log, IDataObjectContainer* container)
      : log_(log), container_(container), file_(log) {}

  // Everything that can keep an export from running is found here, before a file is touched.
  HRESULT Prepare(ISurveyExportSettings* settings);
  // S_FALSE: something was changed or left out on the way.
  HRESULT Write(const os::Path& path, IHostCancelTracker* tracker);

 private:
  HRESULT WriteRow(IKVPoint* point, const common::CoordinateRow& row);

  const common::FieldFileLog& log_;
  com::Borrowed<IDataObjectContainer> container_;
  common::CoordinateRows rows_;
  bool feet_ = false;
  double ratio_ = 1;  // into the feet of the file's reference
  common::FieldFileWriter file_;
  bool toldOfBlanks_ = false;  // once for a file
};

}  // namespace jobport
