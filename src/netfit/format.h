// Numbers and names in the columns of reports and files.
#pragma once

#include <string>
#include <string_view>

#include "netfit/state.h"

namespace netfit {

// Limited to what a column of this width can show: nines instead of a wider column.
double FitWidth(double value, int width, int decimals);

std::string LengthText(const Run& run, double metres, int width, int decimals = 4);  // in the user's unit
// In the user's angle unit, to 0.1 milligon or a tenth of a second; empty when there is none.
std::string AngleText(const Run& run, double radians, int width);
std::string_view AngleUnit(const Run& run);

// "  51 33 58.12345 N"; any longitude.
std::string LatitudeText(double latitude);
std::string LongitudeText(double longitude);

// Kind and set of an element as surveyors note them: "R0",
// "S1", "DH". Empty after a warning when there is no such code.
std::string ObservationCode(const Run& run, Kind kind, uint16_t set);
inline std::string ObservationCode(const Run& run, const Observation& record, int element) {
  return ObservationCode(run, record.code[element], record.set[element]);
}

int NameWidth(const Run& run);  // of a column for all station names
std::string_view EllipsoidName(const Run& run);

}  // namespace netfit
