// The village of the sample: what stands along its street, and how it was measured. Plain values; the same
// ones each time.
//
// East, north and height in metres; directions in gon.
#pragma once

#include <random>
#include <string>
#include <vector>

namespace program::village {

struct Place {
  double x = 0, y = 0, z = 0;
};

struct Mark {
  std::u16string name;
  Place at;
};

// Numbers of surveyed details, in order around it.
using Outline = std::vector<std::size_t>;

struct Village {
  std::vector<Mark> details;          // in the order in which they were measured
  std::vector<std::size_t> seenFrom;  // by detail: its place in `stations`
  std::vector<Mark> control;          // known before
  std::vector<Mark> stations;         // of the instrument
  std::vector<Mark> fields;           // two marks behind the village
  std::vector<Outline> buildings;
  std::vector<Outline> roads;
  Outline trees;
  std::vector<Place> axis;  // of the street
  std::vector<Mark> plot;   // boundary marks of a plot that is to be sold
};

Village Build();

// A total station with its small errors, turned into any direction.
class Instrument {
 public:
  struct Reading {
    double direction, distance, zenith;  // slope distance
  };
  Instrument(Place at, double height, unsigned seed);
  Reading Sight(const Place& target, double rod);
  double height() const { return height_; }

 private:
  double Error(double deviation);

  Place at_;
  double height_, turned_;
  std::mt19937 chance_;
};

double Direction(const Place& from, const Place& to);  // clockwise from north
double Distance(const Place& from, const Place& to);   // horizontal

}  // namespace program::village
