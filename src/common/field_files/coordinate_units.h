#pragma once

#include <optional>

#include "com/ref.h"
#include "idl/transfercore.h"

namespace common {

// The unit in which a converter leaves the coordinates that it has read: that of the file's reference, or,
// where that is unknown, the one of the file's first coordinate. Degrees stay as they are.
class CoordinateUnits {
 public:
  explicit CoordinateUnits(ISurveyImportSettings* settings);
  // What a value is multiplied by whose unit has so many metres.
  double Ratio(double metres);
  // Tells the merger and code handlers.
  HRESULT Attach(IDXDataObjectSet* coordinates) const;

 private:
  std::optional<double> metres_;  // per unit
  bool angular_ = false;
};

}  // namespace common
