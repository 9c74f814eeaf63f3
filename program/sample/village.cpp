/*
 * Computes the points of a made-up village street and simulates an instrument that measures
 * between such points. Builder lays everything out in street coordinates, `s` and `aside`, which
 * At turns into map coordinates, while Chance shifts many of the points a little. Roads, buildings
 * and trees refer to points by their index in the list of details, so that list may only grow at
 * its end. The details get their names last, when all of them and the stations are known.
 */
#include "program/sample/village.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "os/numbers.h"

namespace program::village {

namespace {

// Radians in one gon and in one degree; dividing radians by kGon gives gon, so a right angle
// becomes 100.
constexpr double kGon = std::numbers::pi / 200, kDegree = std::numbers::pi / 180;
constexpr double kLength = 300;
constexpr Place kOrigin = {553240, 5371610, 214};

// `s` along the street, `aside` to its left. It climbs from the south-west.
Place At(double s, double aside) {
  const double turn = 27 * kDegree;
  // `slope` is the derivative of `y` and must be changed with it. `s` counts along the straight
  // axis, not along the bend, so equal steps of `s` are not quite equal on the ground.
  const double y = 11 * std::sin(s / 52) - 0.05 * s, slope = 11.0 / 52 * std::cos(s / 52) - 0.05;
  const double length = std::hypot(1, slope);
  // `aside` is measured at right angles to the street. At `s` = 0 the slope is about 0.16, so 10
  // to the left gives about (-1.59, 9.87) before the turn by 27 degrees.
  const Place at = {s - aside * slope / length, y + aside / length};
  return {kOrigin.x + at.x * std::cos(turn) - at.y * std::sin(turn),
          kOrigin.y + at.x * std::sin(turn) + at.y * std::cos(turn),
          kOrigin.z + 0.016 * s + 0.022 * aside + 0.3 * std::sin(s / 31)};
}

// Nothing in a village is where the plan would have it.
class Chance {
 public:
  // The quotient lies between 0 and 1, so the result lies between -reach and reach.
  double Within(double reach) { return reach * (2.0 * source_() / std::mt19937::max() - 1); }

 private:
  // The fixed seed repeats the village at each run. One more draw in the middle of the building
  // shifts all that are drawn after it.
  std::mt19937 source_{1847};
};

struct House {
  double s, aside;  // the corner that is passed first; below 0: on the right
  double width, depth, turned = 0;
  double wing = 0;  // at the back, half as wide
};
constexpr House kHouses[] = {
    {8, 7.2, 12.5, 9.5, 1},         {28, 6.1, 9.8, 11.2, -2, 5.5}, {46, 8.4, 14.2, 9, 0},
    {69, 6.6, 10.4, 10.1, 2},       {88, 7.5, 13.1, 9.6, -1, 6.2}, {127, 9.8, 17.5, 10.6, 3},
    {153, 6.9, 11, 9.2, 1},         {172, 6.3, 9.4, 12.4, -1},     {190, 8.8, 13.6, 9.7, 2, 5.8},
    {214, 7.1, 10.2, 9.9, 0},       {233, 6.4, 12.8, 10.3, -2},    {256, 7.7, 11.5, 9.1, 2, 4.9},
    {277, 6.8, 13.3, 10.4, 1},      {14, -6.5, 11.2, 9.4, 1},      {33, -7.9, 13.8, 10.2, -1, 5.6},
    {55, -6.2, 9.6, 9.9, 2},        {73, -8.6, 12.1, 11.3, 0},     {95, -6.7, 10.7, 9.2, -2},
    {112, -7.3, 15.4, 9.8, 1, 6.4}, {165, -7, 11.9, 10, -1},       {184, -6.4, 10.1, 11.6, 1},
    {204, -8.1, 14.4, 9.3, 2, 5.1}, {228, -6.6, 9.9, 10.5, -1},    {247, -7.4, 12.6, 9.7, 0},
    {270, -6.3, 11.1, 10.8, 2}};

class Builder {
 public:
  Village Build() {
    PlaceStations();
    BuildRoads();
    for (const House& house : kHouses) Add(house);
    for (double s = 19; s < kLength; s += 41) AddDetail(At(s + chance_.Within(4), chance_.Within(0.6)));
    for (double s = 24; s < kLength; s += 47) AddDetail(At(s + chance_.Within(3), 3.9));
    for (const auto& [s, aside] : {std::pair{23.0, 22.5},
                                   {63.0, 25.0},
                                   {114.0, 11.0},
                                   {119.0, 17.5},
                                   {110.0, 21.0},
                                   {208.0, 23.0},
                                   {250.0, 24.0},
                                   {51.0, -23.0},
                                   {91.0, -24.5},
                                   {131.0, -23.0},
                                   {181.0, -24.0},
                                   {222.0, -23.5},
                                   {243.0, -25.0}})
      village_.trees.push_back(AddDetail(At(s + chance_.Within(1), aside + chance_.Within(1))));
    // 12.5 has an exact binary value, so the sum hits 300 exactly and the end is included: 25
    // points.
    for (double s = 0; s <= kLength; s += 12.5) village_.axis.push_back(At(s, 0));
    for (const auto& [s, aside] :
         {std::pair{148.0, 24.0}, {149.5, 41.0}, {171.0, 43.5}, {185.0, 42.0}, {183.5, 27.0}})
      village_.plot.push_back({Numbered(u"B", village_.plot.size() + 1), At(s, aside)});
    NameDetails();
    // The village is moved out, so a Builder is good for one Build.
    return std::move(village_);
  }

 private:
  static std::u16string Numbered(std::u16string_view prefix, std::size_t number) {
    return std::u16string(prefix) + os::Digits(number);
  }
  void PlaceStations() {
    for (const auto& [s, aside] :
         {std::pair{-14.0, 3.0}, {314.0, -4.0}, {52.0, 48.0}, {246.0, 51.0}, {-6.0, -40.0}, {301.0, -42.0}})
      village_.control.push_back({Numbered(u"CP", village_.control.size() + 1), At(s, aside)});
    for (const auto& [s, aside] :
         {std::pair{58.0, 1.2}, {143.0, -1.4}, {226.0, 1.1}, {64.0, -31.0}, {240.0, 30.0}})
      village_.stations.push_back({Numbered(u"S", village_.stations.size() + 1), At(s, aside)});
    for (const auto& [s, aside] : {std::pair{133.0, 49.0}, {203.0, 52.0}})
      village_.fields.push_back({Numbered(u"N", village_.fields.size() + 1), At(s, aside)});
  }
  std::size_t AddDetail(const Place& at) {
    // The name stays empty until NameDetails. Callers get an index because the vector may move its
    // elements as it grows.
    village_.details.push_back({{}, at});
    return village_.details.size() - 1;
  }
  // The street's edge, and a lane to the right.
  void BuildRoads() {
    Outline edge, back;
    const auto along = [&](Outline* outline, double from, double to, double aside) {
      // The spacing is stretched to fit whole steps: 300 / 13 gives 23 steps of about 13.04, thus
      // 24 points. The first and the last are not shifted along the street, so the pieces meet
      // where they should.
      const int steps = static_cast<int>((to - from) / 13);
      for (int i = 0; i <= steps; ++i) {
        const bool inside = i > 0 && i < steps;
        outline->push_back(AddDetail(At(from + (to - from) * i / steps + (inside ? chance_.Within(2) : 0),
                                        aside + chance_.Within(0.15))));
      }
    };
    along(&edge, 0, kLength, 2.9);
    along(&back, 0, 137, -2.9);
    for (const auto& [s, aside] : {std::pair{140.2, -4.6},
                                   {141.4, -18.0},
                                   {142.5, -33.0},
                                   {144.1, -48.0},
                                   {149.2, -47.6},
                                   {147.4, -32.5},
                                   {146.1, -17.5},
                                   {146.9, -4.9}})
      back.push_back(AddDetail(At(s, aside)));
    along(&back, 150, kLength, -2.9);
    // The left edge runs from 0 to 300, so the right one has to run back from 300 to 0; otherwise
    // the outline would cross itself.
    std::reverse(back.begin(), back.end());
    edge.insert(edge.end(), back.begin(), back.end());
    village_.roads.push_back(std::move(edge));
  }
  void Add(const House& house) {
    const double side = house.aside > 0 ? 1 : -1, turned = house.turned * kDegree;
    Outline outline;
    // `u` runs along the street and `v` away from it; `side` mirrors `v` for houses on the right.
    // The house at 73, -8.6 isn't turned, so its far corner is at 85.1, -19.9.
    const auto corner = [&](double u, double v) {
      outline.push_back(AddDetail(At(house.s + u * std::cos(turned) - v * std::sin(turned),
                                     house.aside + side * (u * std::sin(turned) + v * std::cos(turned)))));
    };
    corner(0, 0);
    corner(house.width, 0);
    corner(house.width, house.depth);
    // A wing makes six corners of four: the house at 28 is 9.8 wide and 11.2 deep, and one half of
    // it, 4.9 wide, reaches back to 16.7.
    if (house.wing > 0) {
      corner(house.width / 2, house.depth);
      corner(house.width / 2, house.depth + house.wing);
      corner(0, house.depth + house.wing);
    } else {
      corner(0, house.depth);
    }
    village_.buildings.push_back(std::move(outline));
  }
  // Each station has its hundred, as crews number them.
  void NameDetails() {
    std::vector<std::size_t> counts(village_.stations.size(), 0);
    for (Mark& detail : village_.details) {
      const auto nearer = [&](const Mark& a, const Mark& b) {
        return Distance(a.at, detail.at) < Distance(b.at, detail.at);
      };
      const auto& stations = village_.stations;
      const auto nearest = static_cast<std::size_t>(
          std::min_element(stations.begin(), stations.end(), nearer) - stations.begin());
      // One entry for each detail, in the same order, so both lists share their indices.
      village_.seenFrom.push_back(nearest);
      // The first detail nearest to S1 is 101, the second nearest to S3 is 302. Names stay unique
      // while no station has more than 100 details.
      detail.name = Numbered(u"", 100 * (nearest + 1) + ++counts[nearest]);
    }
  }

  Village village_;
  Chance chance_;
};

double Rounded(double value, double unit) { return std::round(value / unit) * unit; }

}  // namespace

Village Build() { return Builder().Build(); }

double Direction(const Place& from, const Place& to) {
  // With the difference in x first, the angle counts clockwise from the y axis. A target due west
  // gives -100, which becomes 300.
  const double direction = std::atan2(to.x - from.x, to.y - from.y) / kGon;
  return direction < 0 ? direction + 400 : direction;
}
double Distance(const Place& from, const Place& to) { return std::hypot(to.x - from.x, to.y - from.y); }

Instrument::Instrument(Place at, double height, unsigned seed) : at_(at), height_(height), chance_(seed) {
  // The circle's zero points anywhere between 0 and 400 gon. It is drawn from the source that also
  // feeds the errors, so the seed settles both.
  turned_ = Rounded(400.0 * chance_() / std::mt19937::max(), 1e-4);
}

// Nearly normal, and the same with every library.
double Instrument::Error(double deviation) {
  // Twelve values between 0 and 1 have a mean sum of 6 and a variance of 1. Starting at -6 centres
  // them, and no error exceeds six deviations.
  double sum = -6;
  for (int i = 0; i < 12; ++i) sum += 1.0 * chance_() / std::mt19937::max();
  return sum * deviation;
}

// An instrument for 1" angles and distances of 1 mm + 1.5 ppm, on a tripod over a nail.
Instrument::Reading Instrument::Sight(const Place& target, double rod) {
  const double level = Distance(at_, target), rise = target.z + rod - at_.z - height_;
  // Being 0.8 mm off the nail turns the direction more the nearer the target is: about 0.001 gon
  // at 50 m. The target must not lie at the station itself, as `level` is a divisor.
  const double centring = 0.0008 / level / kGon;
  const double direction = Direction(at_, target) - turned_ + Error(0.0004) + Error(centring);
  // fmod keeps the sign, so 800 is added first: 10 - 350 = -340 becomes 460 and reads 60. The last
  // value is the angle from the vertical, 100 gon for a level sight.
  return {Rounded(std::fmod(direction + 800, 400), 1e-4),
          Rounded(std::hypot(level, rise) + Error(0.001 + 1.5e-6 * level), 1e-3),
          Rounded(std::atan2(level, rise) / kGon + Error(0.0005), 1e-4)};
}

}  // namespace program::village
