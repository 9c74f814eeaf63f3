#pragma once

#include <array>
#include <optional>
#include <string>

#include "common/field_files/file_position.h"
#include "wordport/core/words.h"

namespace wordport {

// What one record says of a point. Angles in gon, lengths in metres.
struct PointRecord {
  std::string name;
  common::FilePosition position;
  bool ofInstrument = false;               // the position is its own, or what it has computed
  bool ofStation = false;                  // it is where the instrument stands
  std::optional<double> instrumentHeight;  // the point is a station from here on
  std::optional<double> heightOfOrigin;    // the same of the station that a sight was made from
  bool measured = false;                   // or at least something said about a measurement
  std::optional<double> direction, zenith, slopeDistance, rodHeight;
  bool lostDistance = false;  // a horizontal one alone, from which no slope distance follows
  std::string remarks;        // WI71:"first"WI72:"second
};

struct CodeRecord {
  std::string name;
  std::array<std::optional<std::string>, 8> infos;
};

// Read what stands behind the first word. kEnd: it is complete.
WordResult ReadPoint(const Word& first, WordReader* words, PointRecord* record);
WordResult ReadCode(const Word& first, WordReader* words, CodeRecord* record);

}  // namespace wordport
