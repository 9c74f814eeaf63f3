#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "common/field_files/coordinate_units.h"
#include "common/field_files/survey_sets.h"
#include "os/files.h"
#include "wordport/core/records.h"

namespace wordport {

// One file on its way into data objects. A single line that can't be read refuses the file: what follows it
// could go to the wrong station.
class ImportRun {
 public:
  ImportRun(const common::FieldFileLog& log, IDataObjectContainer* container, ISurveyImportSettings* settings,
            ISurvey* survey)
      : log_(log), container_(container), survey_(survey), units_(settings, survey, log) {}

  HRESULT Read(const os::Path& path, IHostCancelTracker* tracker);
  bool complete() const { return complete_; }

 private:
  HRESULT ReadLine(std::string_view line);
  HRESULT Refuse(std::u16string_view message, WordResult result) const;
  HRESULT AddPoint(const PointRecord& record);
  HRESULT AddCode(const CodeRecord& record);

  const common::FieldFileLog& log_;
  com::Borrowed<IDataObjectContainer> container_;
  com::Borrowed<ISurvey> survey_;
  common::CoordinateUnits units_;
  common::SurveySets sets_;
  DATE date_ = 0;          // of the file
  std::size_t width_ = 0;  // of its values, as the first record has them
  std::unordered_map<std::string, com::Ref<IDXDataObject>> points_;
  std::unordered_map<std::string, com::Ref<IDXDataObjectSet>> codes_;
  com::Ref<IDXDataObject> setup_, station_;
  com::Ref<IDXDataObject> next_;  // a station without an instrument height, from which nothing was read yet
  bool toldByCodes_ = false;      // codes tell the stations, with their heights
  bool complete_ = true, toldOfDistances_ = false;
};

}  // namespace wordport
