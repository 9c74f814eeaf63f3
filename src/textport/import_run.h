#pragma once

#include <span>

#include "com/variant.h"
#include "common/field_files/coordinate_units.h"
#include "common/field_files/merge.h"
#include "os/paths.h"
#include "textport/core/text_lines.h"
#include "textport/import_definition.h"

namespace textport {

// One file on its way into a container of points and coordinates. Each line is a point; what can't be read of
// it is told to the log by the number of the line.
class ImportRun {
 public:
  // `name`: that of the import template, for messages.
  ImportRun(const common::FieldFileLog& log, IDataObjectContainer* container, std::u16string_view name)
      : log_(log), container_(container), templateName_(name) {}

  // Before the file is opened: what the columns must hold, and the units.
  HRESULT Prepare(IAsciiImportWizardDefinition* definition, ISurvey* survey, ISurveyImportSettings* settings);
  // E_FAIL: nothing in the file is as the template says.
  HRESULT Read(const os::Path& path, ISurvey* survey, IHostCancelTracker* tracker);
  bool complete() const { return complete_; }  // nothing was left out

 private:
  HRESULT CheckColumns() const;
  HRESULT FindUnits(IUnitbase* unit, ISurvey* survey, ISurveyImportSettings* settings);
  HRESULT AddSets(ISurvey* survey);
  void CheckLineStarts(std::span<const TextLine> lines);
  void CheckNames(std::span<const TextLine> lines);
  bool IsShifted(const std::vector<std::u16string_view>& values) const;
  // Why the point can't be called so; empty when it can.
  std::u16string_view RefuseName(std::u16string_view name) const;
  struct Reading {
    std::u16string_view name, unreadable;  // the first value that is no number or date
    common::FilePosition place;
    bool hasPlace = false;  // or a part of one, also what can't be read
  };
  Reading ReadValues(const std::vector<std::u16string_view>& values);  // those of the coordinate into read_
  // `alone`: the line holds a name and no columns.
  HRESULT AddLine(const TextLine& line, const std::vector<std::u16string_view>& values, bool alone);
  void Warn(std::size_t line, std::u16string_view reason);

  const common::FieldFileLog& log_;
  com::Borrowed<IDataObjectContainer> container_;
  const std::u16string templateName_;
  FileLayout layout_;
  com::String prefixSeparator_;
  double planarRatio_ = 1, heightRatio_ = 1;
  bool localGrid_ = false;
  std::u16string fileName_;
  com::Ref<IDXDataObjectSet> points_, coordinates_;
  int32_t nameField_ = -1;
  std::vector<int32_t> fields_;            // of the coordinate, for each column; -1: none
  std::size_t columns_ = 0;                // up to the last one of these
  std::vector<com::Variant> read_;         // values of a line, by column
  std::size_t warnings_ = 0, placed_ = 0;  // about lines; lines with a position
  bool complete_ = true;
};

}  // namespace textport
