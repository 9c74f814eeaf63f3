#pragma once

#include <optional>

#include "common/field_files/converter_settings.h"
#include "common/field_files/file_position.h"
#include "common/field_files/position_projection.h"

namespace common {

// Whether the file's coordinates are those of a site's own grid, in which 0, 0 is a place like any other.
bool IsLocalGrid(ISurveyImportSettings* settings, ISurvey* survey);

// The unit in which a converter leaves the coordinates that it has read: that of the file's reference, or,
// where that is unknown, the one of the file's first coordinate. Degrees stay as they are.
class CoordinateUnits {
 public:
  CoordinateUnits(ISurveyImportSettings* settings, ISurvey* survey, const FieldFileLog& log);
  Position Convert(const FilePosition& position);
  // Instruments write zeros where nobody has told them the place: these are none, as the log tells.
  Position ConvertStation(std::u16string_view name, FilePosition position);
  // Tells the merger and code handlers.
  HRESULT Attach(IDXDataObjectSet* coordinates) const;

 private:
  double Ratio(double metres);

  const FieldFileLog& log_;
  std::optional<double> metres_;  // per unit
  bool angular_ = false, localGrid_ = false;
};

}  // namespace common
