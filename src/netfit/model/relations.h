// Geometrical relations and local coordinates.
//
// A relation is a condition between two to four stations that a record imposes on the network; its code
// stands in the set number. Stations are the record's first (from), second (to), third and fourth.
//
//   0 angle at the third station from the first to the second
//   1, 6 angle from the line first-second to the line third-fourth: parallel, orthogonal
//   2 distance of the middle between the third and fourth station from the line first-second
//   3 distance of the third station from the line first-second; 4 the same, being 0
//   5 right angle at the third station; turned into 0
//   7 position of the third station along the line from the first to the second
//   8 identical stations
//   9 horizontal distance of the first (element 1) or second station (2) from the third
//   11 the same between the first and second
//
// Lengths are relative rows, like distances, unless they are 0. Local coordinates lie in a plane of their
// own, which a shift, rotation and scale factor connect with the network.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Whether the relation's value is a length that the scale factor of set 0 changes.
inline bool IsLengthRelation(uint16_t code) {
  return code == 2 || code == 3 || code == 7 || code == 9 || code == 11;
}

// Settles from the approximate coordinates what the records leave
// open: sides, directions of lines. Comes before the rows are built.
void PrepareRelations(Run& run);

// Angles and points in a line become directions, which approximate coordinates can use.
void TurnAnglesIntoDirections(Run& run);

void AddRelation(const Run& run, const Row& row, Sparse& design);
void FillRelation(const Run& run, Row& row);
struct RelationPrecision {
  double variance, length;
};
RelationPrecision PrecisionOf(const Run& run, const Row& row);

// Places the plane of local coordinates and fits it to the approximate ones.
void PrepareLocalCoordinates(Run& run);
void AddLocalCoordinate(const Run& run, const Row& row, Sparse& design);
void FillLocalCoordinate(const Run& run, Row& row);

}  // namespace netfit
