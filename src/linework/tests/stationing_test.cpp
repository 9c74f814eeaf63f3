/*
 * Tests stationing in three layers: the arithmetic that spaces stations along a line, the byte
 * layout of the stored record, and the computation that places survey points beside a picked line.
 * The computation tests share a pattern: Begin ties a from point, a to point and a line together,
 * Add appends segments, Compute places the stations, and the points are then compared with
 * coordinates worked out by hand. Positive offsets lie to the right of the direction of travel.
 * The arithmetic takes angles in radians, the computation in gradians. Compute answers S_FALSE
 * when it has placed the stations but has something to remark.
 */
#include "linework/stationing/stationing.h"

#include <array>

#include "common/errors.h"
#include "common/objects/survey_objects.h"
#include "geodb/testing/busy_database.h"
#include "linework/records.h"
#include "linework/testing/cogo_computations.h"

namespace {

using namespace linework;
using namespace package_testing;

const LineSize kStraight = {.length = 35};
// A quarter circle of radius 100, about 157.08 long. A line without a radius, as the one above, is
// straight.
const LineSize kQuarter = {.length = 50 * std::numbers::pi, .radius = 100};

TEST(Stationing, PutsStationsAlongALine) {
  // last is the chainage of the final station, or kNone where the step has no place on the line.
  // The remainder is what the unscaled steps leave over, so it is the same with and without
  // proportion: 35 - 3 * 10 = 5. It turns negative when they overshoot, as 35 - 3 * 15 = -10.
  const struct {
    LineSize line;
    StationStep step;
    int count;
    bool proportional;
    double last, factor, remainder;
  } cases[] = {
      {kStraight, {kDistance, 10}, 3, false, 30, 1, 5},
      {kStraight, {kDistance, 10}, 3, true, 35, 35.0 / 30, 5},
      {kStraight, {kDistance, 15}, 3, false, 45, 1, -10},
      {kStraight, {kAngle, 1}, 3, false, kNone, 1, 35},
      {kQuarter,
       {kAngle, std::numbers::pi / 6},
       2,
       false,
       100 * std::numbers::pi / 3,
       1,
       50 * std::numbers::pi / 3},
      {kQuarter, {kChord, 50}, 3, false, kQuarter.length - 5.4715, 1, 5.4715},
      {kQuarter, {kChord, 50}, 3, true, kQuarter.length, 1.035276, 5.4715},
      {kQuarter, {kTangent, 25}, 3, true, kQuarter.length, 4 * std::tan(std::numbers::pi / 12), 10.0924},
      {kQuarter, {kChord, 201}, 1, true, kNone, 1, kQuarter.length},
  };
  // A chord of 50 on radius 100 spans an arc of 200 * asin(0.25) = 50.536, so three leave 157.080
  // - 151.608 = 5.4715. In proportion, three equal chords must span 30 degrees each, which takes
  // 200 * sin(15 degrees) = 51.764. The factor is therefore 51.764 / 50 = 1.035276: it scales the
  // chord, not the arc. A chord of 201 exceeds the diameter, so it gets no station, the factor
  // stays 1 and the whole line remains.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.step.value);
    const std::vector<StationStep> steps(c.count, c.step);
    const auto stations = PlaceStations(c.line, steps, c.proportional);
    ASSERT_TRUE(stations);
    // A station without a place is an empty optional and must not be confused with one at chainage
    // 0, so presence is checked apart from the value.
    EXPECT_EQ(stations->chainages.back().has_value(), !std::isnan(c.last));
    EXPECT_NEAR(stations->chainages.back().value_or(0), std::isnan(c.last) ? 0 : c.last, 1e-4);
    EXPECT_NEAR(stations->factor, c.factor, 1e-6);
    EXPECT_NEAR(stations->remainder, c.remainder, 1e-4);
  }
  // No chord is as long as three quarters of a circle.
  const LineSize long_ = {.length = 150 * std::numbers::pi, .radius = 100};
  EXPECT_FALSE(PlaceStations(long_, std::vector<StationStep>{{kChord, 50}}, true));
}

TEST(Stationing, CountsWhatFits) {
  // 0.3 / 0.1 comes out just below 3 in floating point and must still count as 3. A step of 0 fits
  // no times instead of being divided by, and 1e18 steps are capped at the largest int32_t. The
  // sign of an angle doesn't matter. A chord on a straight line has no answer at all, which is
  // different from 0.
  EXPECT_EQ(CountStations({.length = 10}, {kDistance, 3}), 3);
  EXPECT_EQ(CountStations({.length = 0.3}, {kDistance, 0.1}), 3);
  EXPECT_EQ(CountStations({.length = 10}, {kDistance, 0}), 0);
  EXPECT_EQ(CountStations({.length = 1e9}, {kDistance, 1e-9}), std::numeric_limits<int32_t>::max());
  EXPECT_EQ(CountStations(kQuarter, {kAngle, -std::numbers::pi / 8}), 4);
  EXPECT_EQ(CountStations(kQuarter, {kTangent, 100 * std::tan(std::numbers::pi / 12)}), 3);
  EXPECT_EQ(CountStations(kStraight, {kChord, 1}), std::nullopt);
}

// What stored databases hold.
TEST(Stationing, IsStoredByteForByte) {
  const auto stream = com::NewMemoryStream();
  StationRecord record{.factor = 1.5, .remainder = 2};
  ASSERT_EQ(WriteStations(stream, record), S_OK);
  // Nothing is left behind the position after writing, yet ReadAll returns the record from its
  // beginning.
  EXPECT_EQ(com::BytesLeft(stream), 0);
  std::vector<std::byte> bytes;
  ASSERT_EQ(com::ReadAll(stream, &bytes), S_OK);
  EXPECT_EQ(bytes.size(), 22);

  // The first segment takes 20 bytes. The second takes 28, as its tangent adds a double of 8.
  record.segments = {{.measurement = 7}, {.type = 4, .point = 9, .tangent = Variant(2.5)}};
  ASSERT_EQ(stream->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
  ASSERT_EQ(WriteStations(stream, record), S_OK);
  ASSERT_EQ(com::ReadAll(stream, &bytes), S_OK);
  ASSERT_EQ(bytes.size(), 22 + 20 + 28);
  // The segment count is a little-endian 32-bit number in bytes 18 to 21, the last of the 22 that
  // precede the segments.
  EXPECT_EQ(std::to_integer<int>(bytes[18]), 2);

  StationRecord read;
  // Takes a copy of the bytes so that the intact ones can be damaged again, and clears read so
  // that no value of an earlier load passes for a new one.
  const auto load = [&](std::vector<std::byte> content) {
    read = {};
    return ReadStations(com::NewMemoryStream(std::move(content)), &read);
  };
  ASSERT_EQ(load(bytes), S_OK);
  EXPECT_EQ(read.factor, 1.5);
  ASSERT_EQ(read.segments.size(), 2);
  EXPECT_EQ(read.segments[0].measurement, 7);
  EXPECT_EQ(read.segments[1].point, 9);
  EXPECT_EQ(read.segments[1].tangent.dblVal, 2.5);

  std::vector<std::byte> damaged = bytes;
  // The count becomes 0x7F000002 while only 48 bytes of segments follow, so the reader has to fail
  // and not believe it.
  damaged[21] = std::byte{0x7F};  // two thousand million segments
  EXPECT_TRUE(FAILED(load(damaged)));
  damaged = bytes;
  // Byte 22 is the first of the first segment, which carries a version of its own.
  damaged[22] = std::byte{2};  // a later version
  EXPECT_EQ(load(damaged), E_FAIL);
}

// The same fixture with its survey in US survey feet, for checking that measured values stay in
// metres.
struct StationLineInFeet : StationLine {
  StationLineInFeet() : StationLine(2227) {}
};

TEST_F(StationLine, StartsEmpty) {
  const auto stationing = NewComputation<ICOGOStationAndOffset>(u"COGO_StationOffset");
  // The count, proportion, factor and remainder start with values other than the expected ones, so
  // a getter that writes nothing is noticed.
  int32_t type = 0, count = -1;
  VARIANT_BOOL proportion = VARIANT_TRUE;
  double factor = 0, remainder = 1;
  Ref<IHostPolyline> line;
  EXPECT_EQ(stationing->get_Type(&type), S_OK);
  EXPECT_EQ(stationing->get_SegmentCount(&count), S_OK);
  EXPECT_EQ(stationing->get_Proportion(&proportion), S_OK);
  EXPECT_EQ(stationing->get_ProportionFactor(&factor), S_OK);
  EXPECT_EQ(stationing->get_Remainder(&remainder), S_OK);
  EXPECT_EQ(stationing->get_StationingLine(line.Out()), S_OK);
  EXPECT_EQ(type, voskSurveyCOGOStationAndOffsetSpacedEven);
  EXPECT_EQ(count, 0);
  EXPECT_FALSE(proportion);
  EXPECT_EQ(factor, 1);
  EXPECT_EQ(remainder, 0);
  EXPECT_FALSE(line);
  EXPECT_EQ(StateOf(stationing, voskSurveyComputationStateIncomplete), voskSurveyComputationStateIncomplete);
  EXPECT_EQ(Compute(stationing), E_COGO_INCOMPLETE);
}

TEST_F(StationLine, CarriesStationsAtFixedDistances) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 35, 0);
  const Ref<IKVPoint> stations[] = {NewPoint(u"1"), NewPoint(u"2"), NewPoint(u"3")};
  // The line was drawn the other way.
  auto stationing = Begin(a, b, Line({{35, 0}, {0, 0}}), voskSurveyCOGOStationAndOffsetFixedDist);
  // Stations are counted from A although the line was drawn towards it, and an offset of 2 puts
  // them at y = -2, right of the way from A to B.
  for (const auto& station : stations) EXPECT_EQ(Add(stationing, kDistance, 10, station, 2), S_OK);
  EXPECT_EQ(StateOf(stationing), voskSurveyComputationStateOutOfDate | voskSurveyComputationStateValid);
  EXPECT_EQ(Compute(stationing, stations[0], stations[1], stations[2]), S_OK);
  for (int i = 0; i < 3; ++i) {
    ExpectStation(stations[i], 10 * (i + 1), -2);
    EXPECT_NEAR(LengthAt(stationing, i), 10 * (i + 1), 1e-9);
  }
  EXPECT_EQ(StateOf(stationing), voskSurveyComputationStateValid);
  const Ref<IKVCoordinate> end = CurrentOf(b), further = NewCoordinate(45, 1000);
  EXPECT_EQ(b->AddCoordinate(further), S_OK);
  // Ends with the original coordinate on purpose: the proportion checked below needs the line to
  // be 35 long again.
  for (const auto& current : {further, end}) {
    EXPECT_EQ(b->SetFixedCurrentCoordinate(current), S_OK);
    Store(b);
    EXPECT_EQ(StateOf(stationing), voskSurveyComputationStateOutOfDate | voskSurveyComputationStateValid)
        << "the stations stay, but not what remains behind them";
    EXPECT_EQ(Compute(stationing, stations[0], stations[1], stations[2]), S_OK);
  }
  // The three steps of 10 are stretched by 35 / 30, so the first station moves to 11.667 and the
  // last one meets the to point.
  EXPECT_EQ(stationing->put_Proportion(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Compute(stationing, stations[0], stations[2]), S_OK);
  ExpectStation(stations[0], 11.667, -2, 1e-3);
  ExpectStation(stations[2], 35, -2);

  // As another session finds it.
  Reopen(&stationing);
  double factor = 0, remainder = 0;
  EXPECT_EQ(stationing->get_ProportionFactor(&factor), S_OK);
  EXPECT_EQ(stationing->get_Remainder(&remainder), S_OK);
  EXPECT_NEAR(factor, 35.0 / 30, 1e-9);
  EXPECT_NEAR(remainder, 5, 1e-9);
  Ref<IHostPolyline> line;
  Ref<IHostPoint> start;
  double x = -1, y = -1;
  ASSERT_EQ(stationing->get_StationingLine(line.Out()), S_OK);
  ASSERT_EQ(line->get_FromPoint(start.Out()), S_OK);
  EXPECT_EQ(start->QueryCoords(&x, &y), S_OK);
  // The line was handed over from B to A but comes back starting at A, so it is kept in the
  // direction of the stations.
  EXPECT_EQ(x, 0);
  EXPECT_EQ(StateOf(stationing), voskSurveyComputationStateValid);
}

// As a road's axis has them.
TEST_F(StationLine, KeepsItsSideAtAFlatCorner) {
  const auto from = PointAt(u"A", 0, 0), to = PointAt(u"B", 200, 1), station = NewPoint(u"1");
  const auto stationing =
      Begin(from, to, Line({{0, 0}, {100, 0}, {200, 1}}), voskSurveyCOGOStationAndOffsetFixedDist);
  // The station lies a hair past the corner and still has to count as being on it. (100, 20) is
  // square to the first leg; square to the second, which climbs 1 in 100, the point would be near
  // (99.8, 20).
  EXPECT_EQ(Add(stationing, kDistance, 100 + 1e-8, station, -20), S_OK);
  ASSERT_EQ(Compute(stationing, station), S_OK);
  ExpectStation(station, 100, 20);
}

TEST_F(StationLine, MovesWithTheCornerWhereItCloses) {
  // From and to are the same point, so there is no second end to derive a turn or a stretch from
  // and the line is only shifted. It begins at (100, 0) and the point lies at (102, 1), a shift of
  // (2, 1). Chainage 150 is 50 up the second leg, at (200, 50), and so lands at (202, 51).
  const auto corner = PointAt(u"A", 102, 1), station = NewPoint(u"1");
  const auto round = Line({{100, 0}, {200, 0}, {200, 100}, {100, 0}});
  const auto stationing = Begin(corner, corner, round, voskSurveyCOGOStationAndOffsetFixedDist);
  EXPECT_EQ(Add(stationing, kDistance, 150, station), S_OK);
  ASSERT_EQ(Compute(stationing, station), S_OK);
  ExpectStation(station, 202, 51);
}

TEST_F(StationLine, PlacesAPointOnce) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 60, 0), c = NewPoint(u"C");
  const auto stationing = Begin(a, b, Line({{0, 0}, {60, 0}}), voskSurveyCOGOStationAndOffsetFixedDist);
  // Two segments of 20 name the same station, which would put it at 20 and at 40. The first place
  // holds, and the second is no reason for a remark or a lasting out-of-date state.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Add(stationing, kDistance, 20, c), S_OK);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  ExpectStation(c, 20, 0);
  EXPECT_EQ(StateOf(stationing), voskSurveyComputationStateValid);
}

TEST_F(StationLine, CountsAlongTheLineBesideABend) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 100), inside = NewPoint(u"1"),
             corner = NewPoint(u"2");
  const auto stationing =
      Begin(a, b, Line({{0, 0}, {100, 0}, {100, 100}}), voskSurveyCOGOStationAndOffsetVariableDist);
  EXPECT_EQ(Add(stationing, kDistance, 95, inside, -20), S_OK);
  EXPECT_EQ(Add(stationing, kDistance, 5 + 1e-8, corner, -20), S_OK);  // as rounding leaves it
  EXPECT_EQ(Compute(stationing, inside, corner), S_OK);
  ExpectStation(inside, 95, 20);
  ExpectStation(corner, 100, 20);
  // The station at (95, 20) is 20 from the first leg but only 5 from the second, where it would
  // read 120. Its length must come from where it was set out, not from the nearest part of the
  // line.
  EXPECT_NEAR(LengthAt(stationing, 0), 95, 1e-9) << "the rest of the line is nearer";
  EXPECT_NEAR(LengthAt(stationing, 1), 100, 1e-6);
  EXPECT_EQ(stationing->put_StationingLine(Line({{0, 0}, {0, 100}, {100, 100}})), S_OK);
  // On the new line there is only the nearest part to go by. The upper leg is 80 away and the left
  // one 95, so the length is 100 + 95 = 195.
  EXPECT_NEAR(LengthAt(stationing, 0), 195, 1e-6) << "it hasn't been set out from this one";
}

TEST_F(StationLine, GoesAroundArcs) {
  const auto a = PointAt(u"A", 0, 100), b = PointAt(u"B", 100, 0);
  const Ref<IKVPoint> stations[] = {NewPoint(u"1"), NewPoint(u"2"), NewPoint(u"3")};
  const auto angles = Begin(a, b, Quarter(100), voskSurveyCOGOStationAndOffsetVariableDist);
  // 100 / 3 gradians are 30 degrees. Going clockwise, right is towards the centre, so an offset of
  // 2 leaves a radius of 98 and the first station falls at (98 * sin 30, 98 * cos 30) = (49,
  // 84.870).
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Add(angles, kAngle, 100.0 / 3, stations[i], 2), S_OK);
  EXPECT_EQ(Compute(angles, stations[0], stations[1]), S_OK);
  ExpectStation(stations[0], 49, 84.870, 1e-3);
  ExpectStation(stations[1], 84.870, 49, 1e-3);
  EXPECT_EQ(angles->RemoveAllSegments(), S_OK);

  // The to point moves out: so does the line, as an arc. Evenly spaced, the segments' own values don't count.
  const auto even = Begin(a, b, Quarter(50), voskSurveyCOGOStationAndOffsetSpacedEven);
  for (const auto& station : stations) EXPECT_EQ(Add(even, kChord, 1, station), S_OK);
  EXPECT_EQ(Compute(even), E_COGO_INCOMPLETE);  // no segment ends at the to point
  // A null station stands for the to point, as the last check of this test shows. With it there
  // are four segments of 22.5 degrees, so the third station lies at 67.5 degrees: (92.388,
  // 38.268).
  EXPECT_EQ(Add(even, kChord, 1, nullptr), S_OK);
  EXPECT_EQ(Compute(even, stations[2]), S_FALSE) << "the others have two places";
  ExpectStation(stations[2], 92.388, 38.268, 1e-3);
  Ref<ISurveyPoint> last;
  EXPECT_EQ(even->GetStationPoint(3, last.Out()), S_OK);
  EXPECT_TRUE(common::IsSameSurveyObject(last, b.As<ISurveyPoint>()));
}

// Between its ends the curve may have been designed anew, as with another tangent.
TEST_F(StationLine, TellsWhenItsCurveWasStretched) {
  const auto from = PointAt(u"A", 0, 100), to = PointAt(u"B", 100, 0), station = NewPoint(u"1");
  const auto stationing = Begin(from, to, Quarter(100), voskSurveyCOGOStationAndOffsetFixedDist);
  EXPECT_EQ(Add(stationing, kDistance, 50, station), S_OK);
  // The order of the cases matters, because the points, the line and what was already told carry
  // over from one to the next. Without a picked line the former one stays. The ends were 141.421
  // apart at first: 6 mm more passes as an adjustment, while 0.71 m more is told, but only once
  // for the same places. A line that is almost straight may be stretched by 10 m without a word,
  // whereas one with a corner may not.
  const struct {
    const char* what;
    Ref<IHostPolyline> picked;
    double fromX, fromY, toX, toY;
    HRESULT told;
  } cases[] = {
      {"as it was picked", nullptr, 0, 100, 100, 0, S_OK},
      {"shifted and turned", nullptr, 300, 0, 400, 100, S_OK},
      {"adjusted", nullptr, 299.996, 0.003, 400.004, 100.004, S_OK},
      {"stretched", nullptr, 300, 0, 400, 101, S_FALSE},
      {"stretched already", nullptr, 300, 0, 400, 101, S_OK},
      {"shortened", nullptr, 300, 0, 400, 99, S_FALSE},
      {"drawn and picked anew", Quarter(110), 0, 110, 110, 0, S_OK},
      {"a wall, nearly straight", Line({{0, 0}, {50, 0.05}, {100, 0}}), 0, 0, 110, 0, S_OK},
      {"a wall with a corner", Line({{0, 0}, {100, 0}, {100, 100}}), 0, 0, 100, 101, S_FALSE},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Move(from, c.fromX, c.fromY);
    Move(to, c.toX, c.toY);
    // The points are moved first, so that a new line is picked between ends that already fit it.
    if (c.picked) {
      EXPECT_EQ(stationing->put_StationingLine(c.picked), S_OK);
    }
    EXPECT_EQ(Compute(stationing, station), c.told);
  }
}

// Its feature waits for an update, and it to be picked again.
TEST_F(StationLine, TellsWhichPointHasLeftIt) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 100), corner = NewPoint(u"C"),
             station = NewPoint(u"1");
  const auto toCorner = Measure(a, corner, 100, 100);
  const std::array constructions = {NewComputation<ICOGODirDist>(u"COGO_DirDist"),
                                    NewComputation<ICOGODirDist>(u"COGO_DirDist")};  // it lies in their mean
  // Changes the measured distance and recomputes C through both constructions. Between the two
  // runs C has two differing places, so S_FALSE is accepted here as well as S_OK.
  const auto build = [&](double length) {
    EXPECT_EQ(toCorner->put_Distance(Variant(length)), S_OK);
    EXPECT_EQ(toCorner.As<ISurveyObject>()->Store(), S_OK);
    for (const auto& construction : constructions) {
      EXPECT_EQ(construction->put_DirectionDistance(toCorner), S_OK);
      EXPECT_GE(Compute(construction, corner), S_OK);
    }
  };
  build(100);
  const auto line = Line({{0, 0}, {100, 0}, {100, 100}});
  // Ties the bend at (100, 0) to C. Without this link the line couldn't tell that C has gone
  // elsewhere.
  Link(line, 1, corner);
  const auto stationing = Begin(a, b, line, voskSurveyCOGOStationAndOffsetFixedDist);
  EXPECT_EQ(Add(stationing, kDistance, 50, station), S_OK);
  EXPECT_EQ(Compute(stationing, station), S_OK);
  const auto isOutOfDate = [&] { return StateOf(stationing, voskSurveyComputationStateOutOfDate) != 0; };

  build(100.008);
  EXPECT_FALSE(isOutOfDate()) << "it was only adjusted";
  EXPECT_EQ(Compute(stationing, station), S_OK);
  // Both ends shift by 5 cm and take the bend to x = 100.05, but C is still where it was computed,
  // at 100.008. The 42 mm between them are more than an adjustment; computing C again from the
  // shifted A closes the gap.
  Move(a, 0.05, 0);
  Move(b, 100.05, 100);
  EXPECT_EQ(Compute(stationing, station), S_FALSE) << "the corner is computed after it";
  build(100);
  EXPECT_FALSE(isOutOfDate());
  EXPECT_EQ(Compute(stationing, station), S_OK);

  build(104);
  EXPECT_TRUE(isOutOfDate());
  // Unlike a stretched curve, this is told on a repeated computation too, since the picked line
  // still misses C. The state is settled nevertheless, or the computation would stay out of date
  // however often it ran.
  for (const bool again : {false, true}) {
    SCOPED_TRACE(again);
    Ref<IErrorInfo> remark;
    // Clears what an earlier call left on this thread, so that the remark read below belongs to
    // this computation.
    com::SetErrorInfo(nullptr);
    EXPECT_EQ(Compute(stationing, station), S_FALSE);
    com::GetErrorInfo(&remark);
    EXPECT_EQ(common::DescribeErrorInfo(remark),
              u"This line no longer leads through C. Pick it again, once its feature is up to date.");
    EXPECT_FALSE(isOutOfDate());
  }
}

// The line turns with it, away from the points between.
TEST_F(StationLine, TellsThatItsEndAloneHasMoved) {
  const auto a = PointAt(u"A", 0, 0), middle = PointAt(u"M", 50, 0), b = PointAt(u"B", 100, 0),
             station = NewPoint(u"1");
  const auto line = Line({{0, 0}, {50, 0}, {100, 0}});
  Link(line, 1, middle);
  const auto stationing = Begin(a, b, line, voskSurveyCOGOStationAndOffsetFixedDist);
  EXPECT_EQ(Add(stationing, kDistance, 50, station), S_OK);
  EXPECT_EQ(Compute(stationing, station), S_OK);
  // The line turns about A and its middle vertex rises to (50, 0.5), while M stays at (50, 0).
  Move(b, 100, 1);
  EXPECT_EQ(Compute(stationing, station), S_FALSE);
  Move(b, 100, 0);
  EXPECT_EQ(Compute(stationing, station), S_OK);
  EXPECT_EQ(middle.As<ISurveyObject>()->Delete(), S_OK);
  EXPECT_EQ(Compute(stationing, station), S_FALSE) << "nobody knows where that corner is";
  int32_t state = 0;
  // The loss of M is a remark and not an out-of-date state: S_FALSE comes with state 0, because
  // computing again wouldn't cure it.
  EXPECT_EQ(stationing.As<IComputation>()->CheckState(voskSurveyComputationStateOutOfDate, &state), S_FALSE);
  EXPECT_EQ(state, 0) << "told again until the line is picked anew";
}

TEST_F(StationLine, TellsThatItsCurveHasAnotherRadius) {
  const auto a = PointAt(u"A", 0, 100), b = NewPoint(u"B"), station = NewPoint(u"1");
  // The two distances of 100 are placeholders; build sets both before the curve is first computed.
  const auto radius = Measure(a, nullptr, kNone, 100), chord = Measure(a, b, kNone, 100);
  const auto curve = NewComputation<ICOGOCircularCurve>(u"COGO_CircularCurve");
  EXPECT_EQ(
      curve->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirChord, Measure(a, nullptr, 150, kNone)),
      S_OK);
  EXPECT_EQ(curve->SetChord(voskSurveyCOGOCircularCurveParam1, chord), S_OK);
  EXPECT_EQ(curve->SetRadius(voskSurveyCOGOCircularCurveParam2, radius), S_OK);
  EXPECT_EQ(curve->put_Solution(voskSurveyCOGOCircularCurveRightSolution), S_OK);
  // The chord runs at 150 gradians, south-east, so a length of end * sqrt(2) moves B by end to the
  // east and by end to the south of A. That puts it at (end, 100 - end) whatever the radius, which
  // lets the radius change alone.
  const auto build = [&](double metres, double end) {
    for (const auto& [measured, length] : {std::pair(radius, metres), {chord, end * std::numbers::sqrt2}}) {
      EXPECT_EQ(measured->put_Distance(Variant(length)), S_OK);
      EXPECT_EQ(measured.As<ISurveyObject>()->Store(), S_OK);
    }
    EXPECT_EQ(Compute(curve, b), S_OK);
    ExpectStation(b, end, 100 - end);
  };
  build(100, 100);
  const auto line = Quarter(100);
  EXPECT_EQ(common::LinkEnds(line, a.As<ISurveyPoint>(), b.As<ISurveyPoint>()), S_OK);
  const auto stationing = Begin(a, b, line, voskSurveyCOGOStationAndOffsetFixedDist);
  EXPECT_EQ(Add(stationing, kDistance, 50, station), S_OK);
  EXPECT_EQ(Compute(stationing, station), S_OK);
  const auto isOutOfDate = [&] { return StateOf(stationing, voskSurveyComputationStateOutOfDate) != 0; };
  build(110, 110);
  EXPECT_EQ(Compute(stationing, station), S_OK) << "it is a quarter still, as its line";
  // The arc now has its centre at (0, -10) and a radius of 110. The distance of 50 isn't scaled
  // with it, so the station lies 50 / 110 radians along.
  ExpectStation(station, 110 * std::sin(50. / 110), 110 * std::cos(50. / 110) - 10);

  // 2 cm more radius over the same chord flattens the middle of the arc by about 0.41 * 2 cm, the
  // 8 mm named below. A radius of 115 moves it by 1.9 m.
  build(110.02, 110);  // its ends stay where they are
  EXPECT_FALSE(isOutOfDate()) << "8 mm are none";
  build(115, 110);
  EXPECT_TRUE(isOutOfDate());
  Ref<IErrorInfo> remark;
  com::SetErrorInfo(nullptr);
  EXPECT_EQ(Compute(stationing, station), S_FALSE);
  com::GetErrorInfo(&remark);
  EXPECT_EQ(common::DescribeErrorInfo(remark),
            u"This line no longer follows the curve to B. Draw its arc anew and pick it.");
  EXPECT_FALSE(isOutOfDate());
}

// A map may have another projection than the survey. The line stays as it was picked there, and its arc an
// arc.
TEST_F(StationLine, ComesFromAnyMap) {
  const double x = 1'830'000, y = 640'000, half = 100 * std::sqrt(0.5);
  const auto a = NewPoint(u"A", x, y + 100), b = NewPoint(u"B", x + 100, y), c = NewPoint(u"C");
  const auto survey = ProjectedReference(26943), map = ProjectedReference(26910);
  // Takes survey coordinates and returns the point in the map's projection. The reference is set
  // before Project, which needs to know what it converts from.
  const auto onMap = [&](double east, double north) {
    const auto point = New<IHostPoint>(CLSID_HostPoint);
    EXPECT_EQ(point->put_SpatialReference(survey), S_OK);
    EXPECT_EQ(point->PutCoords(east, north), S_OK);
    EXPECT_EQ(point->Project(map), S_OK);
    return point;
  };
  const auto arc = New<IHostCircularArcConstruction>(CLSID_HostCircularArc);
  const auto line = New<IHostPolyline>(CLSID_HostPolyline);
  // half is 100 * sin(45 degrees), so the middle point lies halfway round the quarter circle in
  // the survey.
  EXPECT_EQ(arc->ConstructThreePoints(onMap(x, y + 100), onMap(x + half, y + half), onMap(x + 100, y)), S_OK);
  EXPECT_EQ(line->put_SpatialReference(map), S_OK);
  EXPECT_EQ(line.As<IHostCurve>()->AddSegment(arc.As<IHostSegment>().get()), S_OK);

  const auto stationing = Begin(a, b, line, voskSurveyCOGOStationAndOffsetVariableDist);
  EXPECT_EQ(Add(stationing, kAngle, 100.0 / 3, c), S_OK);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  // 30 degrees along a radius of 100 is 50 east and 86.603 north of the centre. The millimetre of
  // tolerance allows for an arc that was drawn in the other projection.
  ExpectAt(c, x + 50, y + 100 * std::sqrt(0.75), 1e-3);
  EXPECT_EQ(StateOf(stationing), voskSurveyComputationStateValid);
  Ref<IHostPolyline> stored;
  VARIANT_BOOL same = VARIANT_FALSE;
  EXPECT_EQ(stationing->get_StationingLine(stored.Out()), S_OK);
  // The stored line must equal the picked one exactly: fitting it to the survey is done on
  // something other than the line that is handed back.
  EXPECT_EQ(stored.As<IHostClone>()->IsEqual(line.As<IHostClone>(), &same), S_OK);
  EXPECT_TRUE(same);
}

TEST_F(StationLineInFeet, HasItsMeasurementsInMetres) {
  // The US survey foot in metres. The points and the line are given in feet, the segments in
  // metres, so a distance of 10 lies 32.808 feet along.
  const double foot = 1200.0 / 3937;
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 35 / foot, 0), c = NewPoint(u"C");
  const auto stationing =
      Begin(a, b, Line({{0, 0}, {35 / foot, 0}}), voskSurveyCOGOStationAndOffsetFixedDist);
  EXPECT_EQ(Add(stationing, kDistance, 10, c, -1), S_OK);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  ExpectStation(c, 10 / foot, 1 / foot);
  EXPECT_NEAR(LengthAt(stationing, 0), 10, 1e-9);
  Ref<IHostPolyline> line;
  double length = 0;
  EXPECT_EQ(stationing->get_StationingLine(line.Out()), S_OK);
  EXPECT_EQ(line->get_Length(&length), S_OK);
  // The line's own length stays in the survey's feet, unlike the segment length above.
  EXPECT_NEAR(length, 35 / foot, 1e-9);
}

// As the grid does: the row is there before its measurement is stored.
TEST_F(StationLine, TakesNewMeasurementsTwice) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 0), c = NewPoint(u"C");
  const auto stationing = Begin(a, b, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetVariableDist);
  Ref<ISimpleMeasurement> length;
  ASSERT_EQ(Class<ISimpleMeasurementClass>(u"COGOSimpleMeas")->NewSimpleMeasurement(survey, length.Out()),
            S_OK);
  EXPECT_EQ(length.As<ICOGOSimpleMeas>()->put_Distance(Variant(20.0)), S_OK);
  const Variant value(length.As<IUnknown>().get());
  VARIANT_BOOL isNew = VARIANT_FALSE;
  EXPECT_EQ(stationing->AddSegment(0, kDistance, value, Variant(2.0), c.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(length->IsNew(&isNew), S_OK);
  // Adding the segment must not store the measurement by itself; that is left to the caller, who
  // then names the same object again with UpdateSegment.
  EXPECT_TRUE(isNew);
  EXPECT_EQ(length->Store(), S_OK);
  EXPECT_EQ(stationing->UpdateSegment(0, kDistance, value, Variant(2.0), c.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  ExpectStation(c, 20, -2);
}

// The database comes first among the bases, so it is set up before the station line and outlives
// it.
struct BusyStationLine : geodb::testing::BusyDatabase, StationLine {};

// Without its measurements all stations would lie at the start.
TEST_F(BusyStationLine, LeavesItsStationsWhereTheyAre) {
  const auto from = PointAt(u"A", 0, 0), to = PointAt(u"B", 100, 0);
  auto station = NewPoint(u"S");
  auto stationing = Begin(from, to, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetVariableDist);
  EXPECT_EQ(Add(stationing, kDistance, 30, station), S_OK);
  ASSERT_EQ(Compute(stationing, station), S_OK);
  // Lets the database refuse a little later in each round, so that the failure reaches one step of
  // the computation after another until a round gets through without any.
  for (int instruction = 20;; instruction += 20) {
    // Opened afresh in each round, so that the segments and measurements have to be read again and
    // can meet the refusal.
    Reopen(&stationing);
    voskSurveyComputationStateFlag state{};
    failAfter = instruction;
    // The result is ignored, as failing is allowed here. What counts is that the station stays at
    // 30.
    stationing.As<IComputation>()->Compute(nullptr, &state);
    // A counter still above 0 wasn't used up. Setting it to 0 also ends the refusals, which the
    // reopening below depends on.
    if (std::exchange(failAfter, 0) > 0) break;  // none was refused
    Reopen(&station);
    ExpectStation(station, 30, 0);
  }
}

TEST_F(StationLine, ForgetsWhatWasUndone) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 0), c = NewPoint(u"C"), d = NewPoint(u"D");
  const auto stationing = Begin(a, b, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetVariableDist);
  EXPECT_EQ(Add(stationing, kDistance, 20, c), S_OK);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  // The same object is kept throughout, so it has to drop the second segment from memory when the
  // edit is undone.
  DoAndUndo([&] {
    EXPECT_EQ(Add(stationing, kDistance, 20, d), S_OK);
    EXPECT_EQ(Compute(stationing, d), S_OK);
  });
  int32_t count = 0;
  EXPECT_EQ(stationing->get_SegmentCount(&count), S_OK);
  EXPECT_EQ(count, 1);
}

TEST_F(StationLine, HasItsSegmentsAgainWhenARemovalIsRefused) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 0), c = NewPoint(u"C");
  const auto stationing = Begin(a, b, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetVariableDist);
  int32_t count = 0;
  EXPECT_EQ(Add(stationing, kDistance, 20, c), S_OK);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  // The removal succeeds at first and is taken back with the whole operation, so the object must
  // return to its former segment without being reopened.
  DoAndAbort([&] { EXPECT_EQ(stationing->RemoveSegment(0), S_OK); });
  EXPECT_EQ(stationing->get_SegmentCount(&count), S_OK);
  EXPECT_EQ(count, 1);
}

TEST_F(StationLine, ChangesWithItsSegments) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 0), c = NewPoint(u"C"), d = NewPoint(u"D");
  const auto stationing = Begin(a, b, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetVariableDist);
  const auto point = [](const Ref<IKVPoint>& object) { return object.As<ISurveyPoint>(); };
  EXPECT_EQ(Add(stationing, kDistance, 20, c), S_OK);
  // B is the to point as well as a station. It stays at 100 although the segments add up to 40.
  EXPECT_EQ(Add(stationing, kDistance, 20, b), S_OK);
  // Nothing of what is refused stays.
  const auto wrong = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  // A computation can't serve as a length, and a chord has no meaning on a straight line. Both are
  // refused before anything changes: the count stays 2 and D gets no coordinate.
  EXPECT_EQ(stationing->AddSegment(-1, kDistance, Variant(wrong.As<IUnknown>().get()), VARIANT(), point(d)),
            E_INVALIDARG);
  EXPECT_EQ(stationing->AddSegment(-1, kChord, Variant(1.0), VARIANT(), point(d)), E_FAIL);
  int32_t count = 0;
  EXPECT_EQ(stationing->get_SegmentCount(&count), S_OK);
  EXPECT_EQ(count, 2);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  ExpectStation(c, 20, 0);
  ExpectStation(b, 100, 0);
  EXPECT_FALSE(CurrentOf(d));

  // Another station point, and an offset.
  const auto measured = Measure(nullptr, nullptr, kNone, 30);
  // Puts D in the place of C. C loses the coordinate it had from this computation at once, while D
  // gets its own only when it is computed.
  EXPECT_EQ(
      stationing->UpdateSegment(0, kDistance, Variant(measured.As<IUnknown>().get()), Variant(3.0), point(d)),
      S_OK);
  EXPECT_FALSE(CurrentOf(c));
  EXPECT_EQ(Compute(stationing, d), S_OK);
  ExpectStation(d, 30, -3);
  Variant offset;
  EXPECT_EQ(stationing->GetOffset(0, &offset), S_OK);
  EXPECT_EQ(offset.dblVal, 3);

  voskSurveyCOGOStationAndOffsetSegmentType type;
  Variant value;
  // With two segments the last valid index is 1. Reading and removing beyond it fail with
  // different codes.
  EXPECT_EQ(stationing->GetSegment(2, &type, &value), E_INVALIDARG);
  EXPECT_EQ(stationing->RemoveSegment(2), E_FAIL);
  EXPECT_EQ(stationing->RemoveSegment(0), S_OK);
  EXPECT_FALSE(CurrentOf(d));
  // The segment that ended at B has moved up to index 0. Its value comes back as a measurement
  // object and not as a number.
  EXPECT_EQ(stationing->GetSegment(0, &type, &value), S_OK);
  EXPECT_EQ(type, kDistance);
  EXPECT_EQ(value.vt, VT_UNKNOWN);
}

}  // namespace
