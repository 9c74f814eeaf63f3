#pragma once

#include <optional>

#include "common/field_files/file_position.h"
#include "common/field_files/position_projection.h"
#include "idl/transfercore.h"

namespace common {

// The unit in which a converter leaves the coordinates that it has read: that of the file's reference, or,
// where that is unknown, the one of the file's first coordinate. Degrees stay as they are.
class CoordinateUnits {
 public:
  explicit CoordinateUnits(ISurveyImportSettings* settings);
  Position Convert(const FilePosition& position);
  // Tells the merger and code handlers.
  HRESULT Attach(IDXDataObjectSet* coordinates) const;

 private:
  double Ratio(double metres);

  std::optional<double> metres_;  // per unit
  bool angular_ = false;
};

}  // namespace common
