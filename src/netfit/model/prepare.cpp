/*
 * Sets up the adjustment: which quantities are unknown, their starting values, and the rows that
 * fix the datum. Preparation::Do runs the steps in a fixed order, as each builds on the run's
 * state left by earlier ones. The measured rows decide which unknowns exist; the geometry then
 * takes up their numbers, orientations get approximate values, and readings are reduced. After
 * that pseudo rows are appended behind the measured ones, either for the known coordinates or for
 * the smallest datum of a free network. The counts are checked last, when no more rows or unknowns
 * are added.
 */
#include "netfit/model/prepare.h"

#include <algorithm>

#include "netfit/model/geometry.h"
#include "netfit/model/observed.h"
#include "netfit/model/relations.h"
#include "netfit/setup.h"

namespace netfit {

// The number returned is the count after adding, so numbering starts at 1 and 0 stays free for
// "none". A second unknown with the same key would not be found by Find, which is why callers that
// may meet repetitions look first.
uint32_t Unknowns::Add(uint32_t station, UnknownKind kind, uint16_t index, double value) {
  list_.push_back({station, kind, index, value, 0});
  numbers_.emplace(Key(station, kind, index), Count());
  return Count();
}

uint32_t Unknowns::Find(uint32_t station, UnknownKind kind, uint16_t index) const {
  const auto found = numbers_.find(Key(station, kind, index));
  return found != numbers_.end() ? found->second : 0;
}

namespace {

class Preparation {
 public:
  explicit Preparation(Run& run) : run_(run), s_(run.settings), dimension_(run.settings.dimension) {}

  bool Do() {
    // Kept for the end, so the other steps still run and report their messages before the
    // preparation fails.
    const bool stationsDiffer = CheckStationsDiffer(run_, "prepdata");
    if (s_.geoid)
      for (uint32_t s : run_.active)
        if (run_.stations[s].geoidHeight == 0)
          Warning(run_, "prepdata", Text::NoGeoidHeight, run_.Name(s), Format("(%2.1f)", 0.0));
    // Stations come first: AddParameters looks at whether deflections were added, and
    // UpdateGeometry stores the numbers of the coordinates, which FindDefect reads later.
    AddStationUnknowns();
    AddSetUnknowns();
    AddParameters();
    UpdateGeometry(run_);
    if (HasRows(Kind::LocalCoordinate)) PrepareLocalCoordinates(run_);
    // Needs the lines, and so the geometry above.
    ApproximateOrientations();
    for (uint32_t r = 1; r <= run_.measuredRows; ++r) TakeReading(run_, run_.rows[r]);
    s_.phase == Phase::Free ? HoldFreeNetwork() : HoldKnownCoordinates();
    // Ends at the first parameter that isn't an unknown, so it does nothing without GPS
    // parameters. Those with an observed value get a row that ties them to it.
    for (uint16_t i = 1; run_.unknowns.Find(0, UnknownKind::GpsParameter, i); ++i)
      if (s_.gpsParamObserved[i]) AddPseudoRow(i, 0, Kind::GpsParameter, s_.gpsParam[i]);
    return CheckCounts() && stationsDiffer;
  }

 private:
  // The coordinates that the rows reach.
  struct Components {
    bool position = false, height = false, deflections = false;
  };
  // A coordinate that no row depends on would leave an empty column in the normal matrix, so only
  // those reached here become unknowns.
  std::vector<Components> FindComponents() const {
    std::vector<Components> found(run_.stations.size());
    for (uint32_t r = 1; r <= run_.measuredRows; ++r) {
      const Row& row = run_.rows[r];
      const Observation& record = run_.observations[row.record];
      auto reach = [&](bool position, bool height) {
        // A missing second station has number 0 and marks only the entry 0.
        for (uint32_t station : {record.from, record.to}) {
          found[station].position |= position;
          found[station].height |= height;
        }
      };
      switch (row.kind) {
        case Kind::Direction:
        case Kind::Azimuth:
          reach(true, false);
          break;
        case Kind::Distance:
          // A distance reduced to the horizon says nothing of the heights used as unknowns, so
          // only a spatial one in three dimensions reaches them.
          reach(true, dimension_ == 3 && row.reduction == DistanceUse::Spatial);
          break;
        case Kind::ZenithAngle:
          reach(true, true);
          // Only the instrument's end is affected by its vertical, so the target gets no
          // deflections from this row.
          if (s_.geoid && !run_.stations[record.from].deflectionsFixed) found[record.from].deflections = true;
          break;
        case Kind::HeightDifference:
        case Kind::TrigHeight:
          reach(false, true);
          break;
        case Kind::Baseline:
        case Kind::GpsCoordinate:
          reach(true, true);
          break;
        case Kind::Relation:
          // Elements 1 and 2 of this relation concern the position, element 3 the height.
          if (row.group == 8) {
            reach(row.element < 3, row.element == 3);
            break;
          }
          reach(true, false);
          // The third and fourth station are optional; 0 leaves the entry 0 as it was.
          found[record.third].position |= record.third != 0;
          found[record.fourth].position |= record.fourth != 0;
          break;
        case Kind::LocalCoordinate:
          reach(row.group < 2, row.group == 2);
          break;
        default:
          break;
      }
    }
    // With this surface each station gets a full position and height, whatever its rows reach, and
    // deflections are dropped.
    if (dimension_ == 3 && run_.surface == 1)
      std::fill(found.begin(), found.end(), Components{true, true, false});
    return found;
  }

  void AddStationUnknowns() {
    const std::vector<Components> components = FindComponents();
    // Gathered beforehand so that a station's orientations can be added right after its
    // coordinates. The unknowns of a station are thus numbered together, in the order of the
    // active list.
    std::vector<std::vector<uint16_t>> sets(run_.stations.size());
    for (uint32_t r = 1; r <= run_.measuredRows; ++r)
      if (run_.rows[r].kind == Kind::Direction)
        sets[run_.observations[run_.rows[r].record].from].push_back(run_.rows[r].group);
    Unknowns& unknowns = run_.unknowns;
    for (uint32_t s : run_.active) {
      const Station& station = run_.stations[s];
      if (components[s].position) {
        unknowns.Add(s, UnknownKind::Latitude, 0, station.lat);
        unknowns.Add(s, UnknownKind::Longitude, 0, station.lon);
      }
      if (components[s].height) unknowns.Add(s, UnknownKind::Height, 0, station.h);
      if (components[s].deflections) {
        unknowns.Add(s, UnknownKind::DeflectionEast, 0, station.deflectionEast);
        unknowns.Add(s, UnknownKind::DeflectionNorth, 0, station.deflectionNorth);
      }
      // The list has an entry for each direction, so a set of ten directions appears ten times;
      // only the first adds the unknown. Its value 0 is replaced by ApproximateOrientations.
      for (uint16_t set : sets[s])
        if (!unknowns.Find(s, UnknownKind::Orientation, set))
          unknowns.Add(s, UnknownKind::Orientation, set, 0);
    }
  }

  void AddSetUnknowns() {
    // Many rows share a set. The first one adds the unknown, and a fixed set adds none, so that
    // its given value is used throughout.
    auto add = [&](bool fixed, UnknownKind kind, uint16_t set, double value) {
      if (!fixed && !run_.unknowns.Find(0, kind, set)) run_.unknowns.Add(0, kind, set, value);
    };
    for (uint32_t r = 1; r <= run_.measuredRows; ++r) {
      const auto [kind, set] = std::pair(run_.rows[r].kind, run_.rows[r].group);
      if (kind == Kind::Distance) add(s_.scaleFixed[set], UnknownKind::Scale, set, s_.scale[set]);
      if (kind == Kind::ZenithAngle)
        add(s_.refractionFixed[set], UnknownKind::Refraction, set, s_.refraction[set]);
      if (kind == Kind::Azimuth)
        add(s_.azOffsetFixed[set], UnknownKind::AzimuthOffset, set, s_.azOffset[set]);
      // Relations between lengths have no set of their own and use the scale of set 0.
      if (kind == Kind::Relation && IsLengthRelation(set))
        add(s_.scaleFixed[0], UnknownKind::Scale, 0, s_.scale[0]);
    }
  }

  bool HasRows(Kind kind) const {
    for (uint32_t r = 1; r <= run_.measuredRows; ++r)
      if (run_.rows[r].kind == kind) return true;
    return false;
  }
  // GPS positions are in the system of the network.
  bool IsGpsNetwork() const { return run_.configuration == 6 || run_.configuration == 9; }

  void AddParameters() {
    if (!IsGpsNetwork()) {
      // Three rotations and a scale are enough for baselines. Coordinates also need the three
      // shifts, which cancel in differences.
      const uint16_t count = HasRows(Kind::GpsCoordinate) ? 7 : HasRows(Kind::Baseline) ? 4 : 0;
      for (uint16_t i = 1; i <= count; ++i)
        run_.unknowns.Add(0, UnknownKind::GpsParameter, i, s_.gpsParam[i]);
    }
    // The start is zero for the first three parameters and 1 for the fourth.
    if (HasRows(Kind::LocalCoordinate))
      for (uint16_t i = 1; i <= 4; ++i) run_.unknowns.Add(0, UnknownKind::LocalParameter, i, i == 4 ? 1 : 0);
    const bool heights = HasRows(Kind::HeightDifference);
    // A setting of 2 asks for the tilts in both phases, 1 only in the free network.
    const bool wanted = s_.rotations == 2 || (s_.rotations == 1 && s_.phase == Phase::Free);
    bool deflections = false;
    for (uint32_t s : run_.active) deflections |= run_.unknowns.Find(s, UnknownKind::DeflectionEast) != 0;
    // Tilts are seen by levelled heights or zenith angles. With deflections as unknowns, zenith
    // angles alone can't separate a common tilt from them, so levelled heights are required then.
    if (dimension_ == 3 && wanted && (heights || (HasRows(Kind::ZenithAngle) && !deflections)))
      for (uint16_t i = 1; i <= 2; ++i) run_.unknowns.Add(0, UnknownKind::Rotation, i, 0);
  }

  // The median of a set, so that a wrong reading shows by itself instead of in all others.
  void ApproximateOrientations() {
    std::vector<std::vector<double>> found(run_.unknowns.Count() + 1);
    for (uint32_t r = 1; r <= run_.measuredRows; ++r) {
      const Row& row = run_.rows[r];
      if (row.kind != Kind::Direction) continue;
      const Observation& record = run_.observations[row.record];
      // Azimuth less reading is the orientation that this direction alone would give. The reading
      // comes from the record, as the rows are filled only after this step.
      found[run_.unknowns.Find(record.from, UnknownKind::Orientation, row.group)].push_back(
          LineOf(run_, record).Azimuth() - record.value[0]);
    }
    for (uint32_t u = 1; u <= run_.unknowns.Count(); ++u) {
      if (found[u].empty()) continue;
      const double first = found[u][0];
      // Measured from the first value, so that a set near north isn't torn apart: 0.01 and 6.27
      // differ by about -0.023, not by 6.26.
      for (double& value : found[u]) value = Wrapped(value - first);
      // One or two values can't outvote a wrong one, so the first is used. Three give index 1;
      // four give index 2, the upper of the two middle ones.
      const auto middle = found[u].begin() + (found[u].size() < 3 ? 0 : found[u].size() / 2);
      // The iterator keeps its place while the values move, so it points at the median afterwards.
      if (found[u].size() > 2) std::nth_element(found[u].begin(), middle, found[u].end());
      run_.unknowns[u].value = Turned(first + *middle);
    }
  }

  // What `record` means depends on the kind: a number in `known`, a parameter or a constraint. The
  // row is appended behind the measured ones, whose numbers must not change.
  void AddPseudoRow(uint32_t record, uint16_t element, Kind kind, double observed) {
    Row row;
    row.record = record;
    row.element = element;
    row.kind = kind;
    row.observed = observed;
    run_.rows.push_back(row);
  }

  // A known coordinate can be held only if the rows made it an unknown; otherwise there would be
  // nothing for its row to act on.
  bool IsUsable(uint32_t known, int component) const {
    constexpr UnknownKind kinds[] = {UnknownKind::Latitude, UnknownKind::Longitude, UnknownKind::Height};
    return run_.known[known].known[component] &&
           run_.unknowns.Find(run_.known[known].station, kinds[component]);
  }
  void Hold(uint32_t known, int component) {
    constexpr Kind kinds[] = {Kind::KnownLatitude, Kind::KnownLongitude, Kind::KnownHeight};
    const Station& station = run_.stations[run_.known[known].station];
    const double values[] = {station.lat, station.lon, station.h};
    // The station's value serves as the observation, so the residual shows how far the adjustment
    // has moved from it.
    AddPseudoRow(known, static_cast<uint16_t>(component + 1), kinds[component], values[component]);
    // Only in the free network is the coordinate marked as datum; with known coordinates held in
    // general the mark is cleared.
    run_.known[known].datum[component] = s_.phase == Phase::Free;
  }

  // What the observations leave open, besides position and height.
  struct Defect {
    bool position = false, height = false, rotation = false, scale = false, tilt = false;
    // Position and tilt have two degrees of freedom each. With everything open this is 2 + 1 + 1 +
    // 1 + 2 = 7, as for a similarity in space.
    uint32_t Size() const { return position * 2u + height + rotation + scale + tilt * 2u; }
  };
  Defect FindDefect() const {
    Defect defect;
    for (uint32_t s : run_.active) {
      defect.position |= run_.geometry[s].latitude != 0;
      defect.height |= run_.geometry[s].height != 0;
    }
    // GPS positions bring orientation and scale with them, so at most the position and height stay
    // open.
    if (IsGpsNetwork() || !defect.position) return defect;
    // Taken as open until a row shows otherwise. Only rows with a fixed offset or scale count: an
    // estimated one would absorb the rotation or size it seems to show.
    defect.rotation = defect.scale = defect.tilt = true;
    for (uint32_t r = 1; r <= run_.measuredRows; ++r) {
      const Row& row = run_.rows[r];
      if (row.kind == Kind::Azimuth && s_.azOffsetFixed[row.group]) defect.rotation = false;
      if (row.kind == Kind::Distance && s_.scaleFixed[row.group]) defect.scale = false;
      if (row.kind == Kind::Relation && IsLengthRelation(row.group) && s_.scaleFixed[0]) defect.scale = false;
      if (row.kind == Kind::ZenithAngle || row.kind == Kind::HeightDifference || row.kind == Kind::TrigHeight)
        defect.tilt = false;
    }
    // Levelled heights and inclinations together show the size.
    if (HasRows(Kind::HeightDifference) && HasRows(Kind::ZenithAngle)) defect.scale = false;
    // Without height unknowns there is nothing to tilt. With them the tilt is open if no row
    // refers to the vertical, and also if the tilts are estimated, because the rows can then no
    // longer hold the network upright.
    defect.tilt = defect.height && (defect.tilt || run_.unknowns.Find(0, UnknownKind::Rotation, 1));
    return defect;
  }

  // Numbers in `known`.
  struct Usable {
    std::vector<uint32_t> positions, heights;
  };
  Usable FindUsable() const {
    Usable usable;
    for (uint32_t known : run_.activeKnown) {
      // A position needs both latitude and longitude; a height counts by itself. The same known
      // station can be in both lists.
      if (IsUsable(known, 0) && IsUsable(known, 1)) usable.positions.push_back(known);
      if (IsUsable(known, 2)) usable.heights.push_back(known);
    }
    return usable;
  }

  // On the ellipsoid a large network that can shift or turn as a whole isn't singular, only worthless: its
  // own shape would fix it.
  void CheckDatum(const Defect& defect, const Usable& usable) {
    // GPS coordinates fix the place, height and direction of the network, so nothing is left to
    // look for.
    if (HasRows(Kind::GpsCoordinate)) return;
    const bool height =
        dimension_ == 3 && defect.height && usable.heights.empty() && !HasRows(Kind::LocalCoordinate);
    // One known position leaves the network free to turn about it; a second one or a baseline
    // gives the direction.
    const bool rotation = defect.rotation && usable.positions.size() < 2 && !HasRows(Kind::Baseline);
    if (!height && !rotation && !(defect.position && usable.positions.empty())) return;
    // Station 0 stands for no held position, so that the search below can take the first free
    // latitude.
    const uint32_t held = usable.positions.empty() ? 0 : run_.known[usable.positions[0]].station;
    for (uint32_t s : run_.active) {
      const StationGeometry& g = run_.geometry[s];
      // Names an unknown that the datum leaves open. For a height the first free one will do; for
      // a turn it has to be at a station other than the held one, which doesn't move. If none is
      // found, 0 remains.
      run_.openUnknown = height ? g.height : s != held ? g.latitude : 0;
      if (run_.openUnknown) return;
    }
  }

  void HoldKnownCoordinates() {
    // All usable coordinates are held, also more than the datum needs; the surplus puts the
    // network under constraint.
    for (uint32_t known : run_.activeKnown)
      for (int c = 0; c < 3; ++c)
        if (IsUsable(known, c)) Hold(known, c);
    const Defect defect = FindDefect();
    const Usable usable = FindUsable();
    // A position counts as two coordinates, and heights don't count in a plane network. Two
    // positions and three heights give 7, which equals a full defect of 7 and so still brings the
    // warning: nothing would be left to check the known coordinates.
    const size_t heights = usable.heights.size(),
                 count = 2 * usable.positions.size() + (dimension_ == 2 ? 0 : heights);
    if (dimension_ == 1) {
      if (heights < 2) Warning(run_, "prepdata", Text::Only, heights, Text::KnownHeightsCounted);
    } else if (count <= defect.Size()) {
      Warning(run_, "prepdata", Text::Only, count, Text::KnownCoordinatesCounted);
    }
    if (dimension_ == 2 && defect.height && heights < 4)
      Warning(run_, "prepdata", Text::Only, heights, Text::KnownHeightsCounted);
    CheckDatum(defect, usable);
  }

  void HoldFreeNetwork() {
    const Defect defect = FindDefect();
    const Usable usable = FindUsable();
    const auto& [positions, heights] = usable;
    // With no known coordinate to lean on, the approximate coordinates carry the datum by inner
    // constraints.
    if (positions.empty() && heights.empty()) {
      run_.innerConstraints = true;
      TieToApproximations(defect);
      return;
    }
    // The smallest datum: first station, direction of the second, further heights against tilts.
    uint32_t used = 0;
    // With two usable positions and rotation and scale open, the first station gives two rows and
    // the second one each for direction and distance: four for a defect of four in the plane.
    if (defect.position && !positions.empty()) {
      Hold(positions[0], 0);
      Hold(positions[0], 1);
      used += 2;
      if (positions.size() > 1) {
        // The second station counts as datum, though its coordinates aren't held one by one.
        // Element 1 of the constraint rows below takes away the rotation, element 2 the scale.
        run_.known[positions[1]].datum = {true, true, false};
        if (defect.rotation) {
          AddPseudoRow(positions[1], 1, Kind::InnerConstraint, 0);
          ++used;
        }
        if (defect.scale) {
          AddPseudoRow(positions[1], 2, Kind::InnerConstraint, 0);
          ++used;
        }
      }
    }
    // One height stops the vertical shift, and two more the tilts. Of five usable heights three
    // are held when tilts are open, otherwise one, so the shape stays free.
    for (size_t i = 0; i < heights.size() && i < (defect.height ? (defect.tilt ? 3u : 1u) : 0u); ++i) {
      Hold(heights[i], 2);
      ++used;
    }
    CheckDatum(defect, usable);
    if (dimension_ == 1 && used == 0) Warning(run_, "prepdata", Text::NoKnownHeights);
    if (dimension_ != 1 && used < defect.Size())
      Warning(run_, "prepdata", Text::Only, used, Text::KnownCoordinatesCounted);
  }

  void TieToApproximations(const Defect& defect) {
    // The record holds the constraint itself and the element is 0, which sets these rows apart
    // from those at a second known station with elements 1 and 2.
    auto tie = [&](std::initializer_list<Constraint> constraints) {
      for (Constraint c : constraints) AddPseudoRow(static_cast<uint32_t>(c), 0, Kind::InnerConstraint, 0);
    };
    // These networks lack only a shift, which is tied along the three earth axes instead of in the
    // horizon.
    if (IsGpsNetwork() && defect.height)
      return tie({Constraint::ShiftX, Constraint::ShiftY, Constraint::ShiftZ});
    if (defect.position) tie({Constraint::MeanNorth, Constraint::MeanEast});
    if (defect.height) tie({Constraint::MeanHeight});
    // The rotations about three axes include the horizontal one, so tying that as well would
    // repeat a constraint.
    if (defect.tilt)
      tie({Constraint::RotationX, Constraint::RotationY, Constraint::RotationZ});
    else if (defect.rotation)
      tie({Constraint::HorizontalRotation});
    if (defect.scale) tie({defect.height ? Constraint::Scale : Constraint::HorizontalScale});
  }

  bool CheckCounts() {
    // Pseudo rows count too, so this has to follow the datum steps.
    for (uint32_t r = 1; r <= run_.Rows(); ++r) ++run_.rowCount[static_cast<size_t>(run_.rows[r].kind)];
    for (uint32_t i = 1; i <= run_.unknowns.Count(); ++i)
      ++run_.unknownCount[static_cast<size_t>(run_.unknowns[i].kind)];
    const uint32_t unknowns = run_.unknowns.Count();
    if (unknowns == 0) return Error(run_, "prepdata", Text::NumberOfUnknowns, 0);
    // Fewer rows than unknowns can't determine them. Equal numbers pass, though the adjustment
    // then has no redundancy.
    if (run_.Rows() < unknowns)
      return Error(run_, "prepdata", Text::NumberOfUnknowns, unknowns, Text::LargerThanObservations,
                   run_.Rows());
    // The warnings below concern the free network only: a scale, offset or GPS parameter that
    // isn't left free there puts outside information into its shape or orientation.
    if (s_.phase != Phase::Free) return true;
    if (run_.Count(Kind::Distance) && !run_.Count(UnknownKind::Scale))
      Warning(run_, "prepdata", Text::ScalesFixedInFreeNetwork);
    if (run_.Count(Kind::Azimuth) && !run_.Count(UnknownKind::AzimuthOffset))
      Warning(run_, "prepdata", Text::AzimuthOffsetsFixedInFreeNetwork);
    if (run_.Count(Kind::GpsParameter)) Warning(run_, "prepdata", Text::GpsParametersFixedInFreeNetwork);
    return true;
  }

  Run& run_;
  const Settings& s_;
  const uint32_t dimension_;
};

}  // namespace

bool PrepareData(Run& run) { return Preparation(run).Do(); }

}  // namespace netfit
