// The coordinates of files: their unit, and which of them are none.
//
// Easting and northing of 0 are what files have where nobody has measured, and instruments where nobody has
// told them the place. They are none then, and neither is a height of 0 beside them. Only a site's own grid,
// which has no known system, has a place there.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "common/field_files/converter_settings.h"
#include "common/field_files/file_position.h"
#include "common/field_files/position_projection.h"
#include "common/field_files/survey_sets.h"

namespace common {

// Whether the file's coordinates are those of a site's own grid.
bool IsLocalGrid(ISurveyImportSettings* settings, ISurvey* survey);
// Takes the zeros out of a position at 0, 0. False: it isn't there.
bool DropZeros(FilePosition* position);

// The unit in which a converter leaves the coordinates that it has read: that of the file's reference, or,
// where that is unknown, the one of the file's first coordinate. Degrees stay as they are.
class CoordinateUnits {
 public:
  CoordinateUnits(ISurveyImportSettings* settings, ISurvey* survey, const FieldFileLog& log);
  // Of a point that the file lists. One without a place is a warning.
  Position Convert(std::u16string_view name, const FilePosition& position);
  // Of one that is measured from or to, for which it is usual. Zeros are none in any grid beside a sight that
  // has no distance, and so is elsewhere what the instrument has computed from 0, 0: it does so until a free
  // station is solved.
  Position ConvertMeasured(std::u16string_view name, const FilePosition& position,
                           const SightValues& sight = {});
  bool complete() const { return complete_; }  // no warnings
  // Tells the merger and code handlers.
  HRESULT Attach(IDXDataObjectSet* coordinates) const;

 private:
  double Ratio(double metres);
  Position ToUnit(const FilePosition& position);
  Position WithoutZeros(std::u16string_view name, FilePosition position, voskSurveyLogFileMessageType type);

  const FieldFileLog& log_;
  std::optional<double> metres_;  // per unit
  bool angular_ = false, localGrid_ = false, toldOfTargets_ = false, complete_ = true;
  std::set<std::u16string, std::less<>> unplaced_;  // points that the log was told of
};

}  // namespace common
