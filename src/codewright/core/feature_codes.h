// Codes that turn surveyed points into points, lines and arcs of a map.
//
//    5 name ...   this point, then each one that follows, is a "name"; the code's texts are its values
//   27 name ...   the same from the next point on, also when that was only measured
//   10 name       a line from this point on; -10 and 28: from the next point on
//   28, 28 0      the line ends
//   11            it ends where it began
//    8 kind       the next points make an arc or a circle, this one being the first
//
// Points that were only measured have no place in the order of a line, and are sighted more than once: but
// for the one behind a code 27 they join by a code 5 or 10 behind them. So do stations: a kerb that is open
// while the crew moves on doesn't go through the instrument.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace codewright {

struct CodedPoint {
  int32_t id = 0;  // 0: there is none
  bool placed = false;
  double x = 0, y = 0;
};

// How a feature goes on.
struct Stroke {
  enum Kind { kVertex, kArc, kCircle } kind = kVertex;
  CodedPoint from, through, to;     // of an arc; a vertex is `to`
  double x = 0, y = 0, radius = 0;  // of a circle
};

struct CodedFeature {
  std::size_t set = 0;
  int code = -1;  // whose texts are its values; -1: it has none
  std::vector<Stroke> strokes;
  bool besideCircle = false;  // a line from or to a point that a circle was made of
  bool measured = false;      // a line that passed points without coordinates

  // A line beside a circle may go no further than this point. One of measured points alone is refused later,
  // which tells that it is missing.
  bool IsDrawn() const { return strokes.empty() ? measured : strokes.size() > (besideCircle ? 1 : 0); }
};

struct FeatureSetName {
  std::u16string name;
  bool ofPoints = false;
  int code = 0;  // that introduced it
};

class FeatureCodes {
 public:
  static bool Knows(std::u16string_view code);

  // In the order of the file. A coordinate belongs to its point, a sight to its target.
  void AddCoordinate(const CodedPoint& point);
  void AddSight(const CodedPoint& target);
  void AddStation(const CodedPoint& station);
  // `info`: its first text; `number` counts the codes.
  void AddCode(std::u16string_view code, std::u16string_view info, int number);
  // Behind the last record, too: an arc that lacks its last point goes straight through those that it has.
  void EndArc();

  const std::vector<FeatureSetName>& sets() const { return sets_; }
  const std::vector<CodedFeature>& features() const { return features_; }  // some aren't drawn

 private:
  enum ArcKind { kStraight = 1, kAroundCentre = 3, kOnDiameter = 4, kThroughThree = 5, kArc = 6 };
  static constexpr std::size_t kNone = SIZE_MAX;

  std::size_t FindSet(std::u16string_view name, bool forLines, int number);
  std::size_t NewFeature(std::size_t set, int code);
  void AddVertex(std::size_t feature, const CodedPoint& point);
  void StartPointFeatures(bool withThisPoint, std::u16string_view name, int number);
  void StartLine(bool withThisPoint, std::u16string_view name, int number);
  void CloseLine();
  void AddToPointFeatures(const CodedPoint& point);
  void AddToLine(const CodedPoint& point);
  void BuildArc();
  void BuildCircle();

  std::vector<FeatureSetName> sets_;
  std::vector<CodedFeature> features_;

  CodedPoint current_;
  bool inLine_ = false;  // the current point has been offered to the open line

  std::size_t pointSet_ = kNone, pointFeature_ = kNone;  // of codes 5 and 27
  int pointCode_ = -1;
  bool startsNew_ = true;
  bool waits_ = false;                                // a code 27 for the next point
  std::set<std::pair<std::size_t, int32_t>> placed_;  // points that are in a set already

  std::size_t lineSet_ = kNone, line_ = kNone;
  int arcKind_ = kStraight;
  std::vector<CodedPoint> arcPoints_;
};

}  // namespace codewright
