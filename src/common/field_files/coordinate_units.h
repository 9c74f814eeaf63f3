#pragma once

#include <optional>
#include <set>
#include <string>

#include "common/field_files/converter_settings.h"
#include "common/field_files/file_position.h"
#include "common/field_files/position_projection.h"
#include "common/field_files/survey_sets.h"

namespace common {

// Whether the file's coordinates are those of a site's own grid, in which 0, 0 is a place like any other.
bool IsLocalGrid(ISurveyImportSettings* settings, ISurvey* survey);

// The unit in which a converter leaves the coordinates that it has read: that of the file's reference, or,
// where that is unknown, the one of the file's first coordinate. Degrees stay as they are.
class CoordinateUnits {
 public:
  CoordinateUnits(ISurveyImportSettings* settings, ISurvey* survey, const FieldFileLog& log);
  Position Convert(const FilePosition& position);
  // Of points that are measured from or to. Instruments write zeros where nobody has told them the place of
  // the station. These are none, as the log tells once, unless the grid is a site's own.
  Position ConvertMeasured(std::u16string_view name, const FilePosition& position);
  // Beside a sight to the point. Zeros are none in any grid when no distance was measured, and so is
  // elsewhere what the instrument has computed from 0, 0: it does so until a free station is solved.
  Position ConvertTarget(std::u16string_view name, const FilePosition& position, const SightValues& sight);
  // Tells the merger and code handlers.
  HRESULT Attach(IDXDataObjectSet* coordinates) const;

 private:
  double Ratio(double metres);
  Position WithoutZeros(std::u16string_view name, FilePosition position);

  const FieldFileLog& log_;
  std::optional<double> metres_;  // per unit
  bool angular_ = false, localGrid_ = false, toldOfTargets_ = false;
  std::set<std::u16string, std::less<>> unplaced_;  // points that the log was told of
};

}  // namespace common
