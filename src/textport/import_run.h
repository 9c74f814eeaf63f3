#pragma once

#include "com/variant.h"
#include "common/field_files/merge.h"
#include "os/paths.h"
#include "textport/core/text_lines.h"
#include "textport/import_definition.h"

namespace textport {

// One file on its way into a container of points and coordinates. Each line is a point; what can't be read of
// it is told to the log by the number of the line.
class ImportRun {
 public:
  ImportRun(const common::FieldFileLog& log, IDataObjectContainer* container)
      : log_(log), container_(container) {}

  // Before the file is opened: what the columns must hold, and the units.
  HRESULT Prepare(IAsciiImportWizardDefinition* definition, ISurvey* survey, ISurveyImportSettings* settings);
  HRESULT Read(const os::Path& path, ISurvey* survey, IHostCancelTracker* tracker);
  bool complete() const { return complete_; }  // nothing was left out

 private:
  HRESULT CheckColumns() const;
  HRESULT FindUnits(IUnitbase* unit, ISurvey* survey, ISurveyImportSettings* settings);
  HRESULT AddSets(ISurvey* survey);
  // Why the point can't be called so; empty when it can.
  std::u16string_view RefuseName(std::u16string_view name) const;
  HRESULT AddLine(const TextLine& line, const std::vector<std::u16string_view>& values);
  void Warn(std::size_t line, std::u16string_view reason);

  const common::FieldFileLog& log_;
  com::Borrowed<IDataObjectContainer> container_;
  FileLayout layout_;
  com::String prefixSeparator_;
  double planarRatio_ = 1, heightRatio_ = 1;
  std::u16string fileName_;
  com::Ref<IDXDataObjectSet> points_, coordinates_;
  int32_t nameField_ = -1;
  std::vector<int32_t> fields_;     // of the coordinate, for each column; -1: none
  std::vector<com::Variant> read_;  // values of a line, by column
  bool complete_ = true;
};

}  // namespace textport
