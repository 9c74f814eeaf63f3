#include "codewright/core/feature_codes.h"

#include <gtest/gtest.h>

#include <sstream>

#include "os/text.h"

namespace {

using namespace codewright;

// A file in short: "P3" is the coordinate of a point that lies at (3, 0), "M3" a measurement to it, "S3" a
// station there, the rest are codes, "27:TREE". The features in short: "TREE(3) FENCE(1 arc:2:3 1)".
std::string Draw(const std::string& file, std::initializer_list<CodedPoint> places = {}) {
  FeatureCodes codes;
  std::istringstream words(file);
  std::string word;
  for (int number = 0; words >> word;) {
    if (word[0] == 'P' || word[0] == 'M' || word[0] == 'S') {
      CodedPoint point = {std::stoi(word.substr(1)), true, std::stod(word.substr(1)), 0};
      for (const CodedPoint& place : places) {
        if (place.id == point.id) point = place;
      }
      if (word[0] == 'P') codes.AddCoordinate(point);
      if (word[0] == 'M') codes.AddSight(point);
      if (word[0] == 'S') codes.AddStation(point);
      continue;
    }
    const std::size_t colon = std::min(word.find(':'), word.size());
    codes.AddCode(os::FromUtf8(word.substr(0, colon)),
                  os::FromUtf8(colon < word.size() ? word.substr(colon + 1) : ""), number++);
  }
  codes.EndArc();
  std::string drawn;
  for (const CodedFeature& feature : codes.features()) {
    if (!feature.IsDrawn()) continue;
    drawn += (drawn.empty() ? "" : " ") + os::ToUtf8(codes.sets()[feature.set].name) + "(";
    for (const Stroke& stroke : feature.strokes) {
      if (&stroke != &feature.strokes.front()) drawn += " ";
      if (stroke.kind == Stroke::kArc) drawn += "arc:" + std::to_string(stroke.through.id) + ":";
      if (stroke.kind == Stroke::kCircle) {
        std::ostringstream circle;
        circle << "circle:" << stroke.x << "," << stroke.y << "," << stroke.radius;
        drawn += circle.str();
      } else {
        drawn += std::to_string(stroke.to.id);
      }
    }
    drawn += ")";
  }
  return drawn;
}

TEST(FeatureCodes, MakePointsLinesAndArcs) {
  const CodedPoint beside = {2, true, 2, 1}, nowhere = {9, false, 0, 0};
  const struct {
    const char *file, *drawn;
  } cases[] = {
      {"P1 27:TREE P2 P3", "TREE(2) TREE(3)"},
      {"-10:FENCE P1 P2 P3 11 P4", "FENCE(1 2 3 1)"},
      {"P1 10:FENCE P2 28:0 P3", "FENCE(1 2)"},
      {"M1 10:FENCE M7 P2 28:WALL P3 P4", "FENCE(1 2) WALL(3 4)"},
      {"-10:FENCE M1 M2 11 28:WALL 28 M3", "FENCE()"},  // refused later, with a word; nobody began the wall
      // Of measured points only the one right behind a code 27, once.
      {"27:TREE M3 M4 P2 27:TREE 28 M3 27:LAMP M3", "TREE(3) TREE(2) LAMP(3)"},
      {"27:TREE M3 5:LAMP 27:TREE P4 M4", "LAMP(3) TREE(4)"},
      {"-10:KERB P1 P2 28 27:KERB M3 P4", "KERB(1 2) KERB(4)"},
      // Code 5 takes its own point out of the feature before, and no other.
      {"27:TREE P1 P2 5:LAMP P3", "TREE(1) LAMP(2) LAMP(3)"},
      {"27:TREE P1 M3 5:LAMP", "TREE(1) LAMP(3)"},
      {"-10:KERB P1 P2 5:LAMP P3", "KERB(1 2 3) LAMP(2) LAMP(3)"},
      {"-10:KERB P1 M3 5:LAMP", "KERB(1 3) LAMP(3)"},
      {"-10:KERB P1 27:TREE S2 M3 S4 5:NAIL P5 28 S6 10:WALL P7",
       "KERB(1 5) TREE(3) NAIL(4) NAIL(5) WALL(6 7) NAIL(7)"},
      // In the set of a line the points are vertices; each code begins a new one.
      {"-10:KERB P1 P2 28 27:KERB P3 P4 5:KERB P5", "KERB(1 2) KERB(3) KERB(4 5)"},
      // Lines and points of one name go into sets of their own.
      {"27:KERB P1 -10:KERB P2 P3", "KERB(1) KERB(2 3) KERB(2) KERB(3)"},
      {"-10:K P1 8:6 P2 P3 P4 11", "K(1 arc:2:3 4 1)"},
      {"-10:K P1 8:6 P2 5:LAMP P3 P4", "K(1 arc:2:3 4) LAMP(2) LAMP(3) LAMP(4)"},
      {"-10:K P1 8:6 P4 P5 P6", "K(1 4 5 6)"},  // in a row
      {"-10:K P1 8:6 P9 P3", "K(1 9 3)"},       // refused later, since 9 has no place
      // Without its last point.
      {"-10:K P1 P3 8:6 P4 28 P5 -10:K P5 8:6 P6", "K(1 3 4) K(5 6)"},
      {"-10:K P1 8:6 P2 8:1 P3 8:6 P4 11", "K(1 2 3 4 1)"},
      {"-10:K P1 8:6 P2 28:WALL P3 P4", "K(1 2) WALL(3 4)"},
      {"-10:K P1 8:3 P3 P4", "K(circle:1,0,2) K(3 4)"},
      {"-10:K P1 8:4 P3 P4", "K(circle:2,0,1) K(3 4)"},
      {"-10:K P1 8:5 P2 P3 28", "K(circle:2,0,1)"},
      {"-10:K P1 8:5 P2 28:POND P3 P4", "K(1) POND(circle:2,0,1) POND(3 4)"},
      {"-10:K P1 8:3 P1 P4 P5 28:WALL P5 P6", "K(1) WALL(5 6)"},
      {"-10:K P1 8:2 P2 8:1 P3", "K(1 3)"},
  };
  for (const auto& [file, drawn] : cases) {
    std::string wanted = drawn;
    EXPECT_EQ(Draw(file, {beside, nowhere}), wanted) << file;
  }
}

}  // namespace
