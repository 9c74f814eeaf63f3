// What a person has typed about a point, against what the point has. Decides what leaving a field does.
#pragma once

#include <optional>
#include <string>

#include "idl/survey_editor.h"

namespace markcraft {

struct Position {
  std::optional<double> easting, northing, height;
  // Both or a height alone.
  bool IsComplete() const { return easting.has_value() == northing.has_value() && (easting || height); }
};

enum class Step {
  kWait,        // there is nothing new, or the position isn't complete yet
  kKeep,        // the point as it is: the next one was typed over it
  kRefuseName,  // missing, or another point of the survey has it
  kStore,
  kCreate,  // with a coordinate, which the point lacks
};

struct PointForm {
  bool isNew = false;  // without a row
  bool hasCoordinate = false;
  std::u16string name = {};
  bool nameTyped = false;  // the point has another one
  bool nameUsable = true;
  bool nameTold = false;  // it was left before: if it was refused, it is still there
  bool positionTyped = false;
  bool unreadable = false;  // something that is no number is left as it was typed
  bool hidesValue = false;  // it stands where the position has a number
  bool overwrites = false;  // this point with the next one
  Position position;        // with what was typed

  bool TakesName() const { return nameTyped && nameUsable; }
  bool TakesPosition() const { return positionTyped && position.IsComplete(); }
  Step Next() const;
  voskSurveyObjectDataState State(bool outOfDate) const;
};

}  // namespace markcraft
