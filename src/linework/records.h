// What computations keep in fields of their rows, besides the numbers. Values as in com/persist.h.
#pragma once

#include <vector>

#include "com/stream.h"
#include "com/variant.h"
#include "idl/fieldstore.h"

namespace linework {

// S_FALSE and null: nothing is stored there. The stream is at its start.
HRESULT ReadBlob(ISurveyObject* object, int32_t field, com::Ref<IStream>* stream);
HRESULT NewBlob(com::Ref<IStream>* stream);
HRESULT WriteBlob(ISurveyObject* object, int32_t field, IStream* stream);

// Stations along a line:
//
//   f64 factor | f64 remainder | i16 1 | i32 count | segment of each station
//
//   segment   i16 1 | i32 type | i32 measurement | i32 station point | value angle | value tangent |
//             value offset
//
// Objects by their ids, -1: none. The values are in the units of the measurements' class.
struct StationSegment {
  int32_t type = 1;
  int32_t measurement = -1;
  int32_t point = -1;
  com::Variant angle, tangent, offset;
};
struct StationRecord {
  double factor = 1;
  double remainder = 0;
  std::vector<StationSegment> segments;
};
HRESULT ReadStations(IStream* stream,
                     StationRecord* stations);  // fails at the first bad record, as the others do
HRESULT WriteStations(IStream* stream, const StationRecord& stations);

// Legs of a traverse, those that are stored themselves:
//
//   i16 1 | i32 count | leg: i16 1 | i32 angle | i32 direction | i32 type | i32 reference | i32 solution |
//                            i32 parameter | i32 measurement | i32 parameter | i32 measurement
//
// Types as in idl/linework.h, measurements by their ids.
struct LegRecord {
  int32_t angle = -1, direction = -1;
  int32_t type = 0, reference = 0, solution = 0;
  int32_t parameter1 = 0, measurement1 = -1;
  int32_t parameter2 = 0, measurement2 = -1;

  friend bool operator==(const LegRecord&, const LegRecord&) = default;
};
HRESULT ReadLegs(IStream* stream, std::vector<LegRecord>* legs);
HRESULT WriteLegs(IStream* stream, const std::vector<LegRecord>& legs);

// What a traverse made of its legs:
//
//   i16 1 | i32 count | leg: i16 1 | i32 point | value angle | value zenith angle | value distance |
//                            value residual of the angle | value residual of the distance | i32 coordinate
struct ResultRecord {
  int32_t point = -1;
  com::Variant angle, zenith, distance, angleResidual, distanceResidual;
  int32_t coordinate = -1;
};
HRESULT ReadResults(IStream* stream, std::vector<ResultRecord>* results);
HRESULT WriteResults(IStream* stream, const std::vector<ResultRecord>& results);

}  // namespace linework
