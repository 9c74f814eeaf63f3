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
HRESULT ReadStations(IStream* stream, StationRecord* stations);
HRESULT WriteStations(IStream* stream, const StationRecord& stations);

}  // namespace linework
