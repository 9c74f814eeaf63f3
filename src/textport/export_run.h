#pragma once

#include <functional>
#include <string>
#include <vector>

#include "common/field_files/coordinate_rows.h"
#include "common/field_files/file_writer.h"
#include "idl/host_fields.h"
#include "idl/textport.h"

namespace textport {

// One container on its way into a text file: a line for each coordinate of each point.
//
//   header | titles, each with a separator behind it, CR LF | values, CR LF | ... | footer
class ExportRun {
 public:
  explicit ExportRun(const common::FieldFileLog& log)
      : log_(log), file_(log, common::FieldFileWriter::Letters::kAll) {}

  // Everything that can keep an export from running is found here, before a file is touched.
  HRESULT Prepare(IAsciiExportDefinition* definition, IDataObjectContainer* container,
                  ISurveyExportSettings* settings);
  // S_FALSE: something was changed or left out on the way.
  HRESULT Write(const os::Path& path, IHostCancelTracker* tracker);

 private:
  struct Column {
    std::u16string title;
    std::u16string field;  // as the data sets call it
    HostFieldType type;
  };
  HRESULT ReadDefinition(IAsciiExportDefinition* definition);
  HRESULT SortedPoints(IDXDataObjectSet* set, com::Ref<IEnumDXDataObject>* points);
  HRESULT WritePoints(IDXDataObjectSet* set, IHostCancelTracker* tracker);
  HRESULT AddRow(const common::CoordinateRow& row, IDXDataObjectSet* points, IDXDataObject* point);
  std::u16string Cell(const Column& column, const common::CoordinateRow& row, IDXDataObjectSet* points,
                      IDXDataObject* point, bool* known);
  std::u16string Number(double value, bool isPlace) const;
  std::u16string WithoutSeparator(std::u16string text);

  const common::FieldFileLog& log_;
  com::Borrowed<IDataObjectContainer> container_;
  common::CoordinateRows rows_;
  std::u16string separator_, header_, footer_;
  std::vector<Column> columns_;
  com::Ref<IHostFields> sortBy_;
  bool titles_ = false;
  std::vector<std::u16string> missing_;  // fields that the log has been told of
  common::FieldFileWriter file_;
  bool toldOfSeparators_ = false;  // once for a file
};

}  // namespace textport
