/*
 * Linearises the problem at the current geometry: for each row it writes the derivatives by the
 * unknowns into the design matrix. Measured rows differentiate their observation; pseudo rows hold
 * known coordinates, GPS parameters or the datum. Inner constraints go into a matrix of their own,
 * relative to the centre of the input positions, which is found beforehand. Coefficients of
 * latitude and longitude are per metre north and east, not per radian.
 */
#include "netfit/model/design.h"

#include <cmath>

#include "netfit/model/geometry.h"
#include "netfit/model/prepare.h"
#include "netfit/model/relations.h"

namespace netfit {
namespace {

using geodesy::kEarthRadius;

class DesignBuilder {
 public:
  explicit DesignBuilder(Run& run) : run_(run) {}

  void Build() {
    // The derivatives below read run.geometry, so it must match the current unknowns first.
    UpdateGeometry(run_);
    run_.design.Clear(run_.unknowns.Count());
    run_.constraints.Clear(run_.unknowns.Count());
    // Only AddConstraint uses the centre, and it runs within the loop below.
    if (run_.innerConstraints) FindCentre();
    for (uint32_t r = 1; r <= run_.Rows(); ++r) {
      const Row& row = run_.rows[r];
      if (IsMeasured(row.kind))
        AddMeasured(row);
      else
        AddPseudo(row);
      // Closes the row even if nothing was added, as for an inner constraint, so that matrix rows
      // keep the numbers of run.rows.
      run_.design.EndRow();
    }
  }

 private:
  void Add(uint32_t unknown, double value) {
    // Index 0 stands for a coordinate or parameter that isn't estimated; it has no column.
    if (unknown) run_.design.Add(unknown, value);
  }
  void AddParameter(UnknownKind kind, uint16_t index, double value) {
    // Parameters of the whole network are filed under station 0.
    Add(run_.unknowns.Find(0, kind, index), value);
  }

  // `gradient`: change by a displacement of the target, in the instrument's horizon. The instrument's own has
  // the opposite effect, and turns its horizon, against which angles are read; `up` says whether heights take
  // part.
  void AddEnds(const Line& line, const Vector3& gradient, bool up, bool angle) {
    const StationGeometry &from = *line.from, &to = *line.to;
    const Vector3 turn = angle ? ByTurning(line, gradient) : Vector3{};
    Add(from.latitude, turn[0] - gradient[0]);
    Add(from.longitude, turn[1] - gradient[1]);
    // A horizontal gradient has no effect through the instrument's height, so no zero entry is
    // stored.
    if (up && gradient[2] != 0) Add(from.height, -gradient[2]);
    // The horizons of both ends differ, so the gradient goes from the instrument's horizon to
    // earth-centred axes and from there to the target's. A horizontal gradient can thus get a
    // small part in the target's height.
    const Vector3 centred = Rotate(Transpose(HorizonOf(from)), gradient);
    const Vector3 target = Rotate(HorizonOf(to), centred);
    Add(to.latitude, target[0]);
    Add(to.longitude, target[1]);
    if (up) Add(to.height, target[2]);
  }

  // Tiny, but without it a network that can still shift or turn as a whole would seem to be held.
  static Vector3 ByTurning(const Line& line, const Vector3& gradient) {
    const StationGeometry& s = *line.from;
    const auto& [north, east, up] = line.vector;
    // A step to the east also turns the direction of north, by more the nearer the station is to a
    // pole.
    const double convergence = s.sinLat / s.cosLat * (gradient[1] * north - gradient[0] * east);
    return {(gradient[2] * north - gradient[0] * up) / (s.m + s.h),
            (gradient[2] * east - gradient[1] * up + convergence) / (s.n + s.h), 0};
  }

  void AddMeasured(const Row& row) {
    const Observation& record = run_.observations[row.record];
    // Relations involve further stations and have derivatives of their own.
    if (row.kind == Kind::Relation) return AddRelation(run_, row, run_.design);
    const Line line = LineOf(run_, record);
    const double sinA = line.SinAzimuth(), cosA = line.CosAzimuth();
    // Taken from the components, without computing the angle: 30 m horizontal and 40 m up give a
    // distance of 50 m, a sine of 0.6 and a cosine of 0.8.
    const double sinZ = line.horizontal / line.distance, cosZ = line.vector[2] / line.distance;
    switch (row.kind) {
      case Kind::Direction:
      case Kind::Azimuth:
        // Only a displacement across the line turns it: 1 m at 100 m horizontal distance changes
        // the direction by 0.01 rad.
        AddEnds(line, {-sinA / line.horizontal, cosA / line.horizontal, 0}, run_.settings.dimension == 3,
                true);
        // On a level sight the cosine is 0, and only the term with the tangent of the latitude
        // remains.
        AddTilts(record.from, cosZ * sinA / sinZ, line.from->sinLat / line.from->cosLat - cosZ * cosA / sinZ);
        // A direction is an azimuth less the orientation of its set, hence the -1. Each set at a
        // station has its own orientation.
        if (row.kind == Kind::Direction)
          Add(run_.unknowns.Find(record.from, UnknownKind::Orientation, row.group), -1);
        else
          AddParameter(UnknownKind::AzimuthOffset, row.group, 1);
        break;
      case Kind::Distance:
        // Distance rows are relative, so the unit vector along the line is divided by the length:
        // 1 m along a line of 500 m counts 0.002. Distances that aren't spatial leave heights out.
        if (row.reduction == DistanceUse::Spatial)
          AddEnds(line, {sinZ * cosA / line.distance, sinZ * sinA / line.distance, cosZ / line.distance},
                  true, false);
        else
          AddEnds(line, {cosA / line.level, sinA / line.level, 0}, false, false);
        // The same for every length, because the row is relative.
        AddParameter(UnknownKind::Scale, row.group, -1);
        break;
      case Kind::ZenithAngle:
        AddEnds(line, {cosZ * cosA / line.distance, cosZ * sinA / line.distance, -sinZ / line.distance}, true,
                true);
        AddTilts(record.from, -cosA, -sinA);
        // Grows with the length of the sight; for 1 km and a radius near 6400 km it is about
        // -7.8e-5.
        AddParameter(UnknownKind::Refraction, row.group, -line.distance / (2 * kEarthRadius));
        break;
      case Kind::HeightDifference:
      case Kind::TrigHeight:
        Add(line.from->height, -1);
        Add(line.to->height, 1);
        // A tilt of the whole network raises the target by the tilt times its distance north or
        // east: 1e-5 over 1000 m is 1 cm. Trigonometric heights don't take part.
        if (row.kind == Kind::HeightDifference) {
          AddParameter(UnknownKind::Rotation, 1, line.horizontal * cosA);
          AddParameter(UnknownKind::Rotation, 2, line.horizontal * sinA);
        }
        break;
      case Kind::Baseline:
      case Kind::GpsCoordinate:
        AddGps(row, line);
        break;
      case Kind::LocalCoordinate:
        AddLocalCoordinate(run_, row, run_.design);
        break;
      default:
        break;
    }
  }

  // Effect of the vertical's deflection at the instrument to the north and east, and of the same for all
  // stations.
  void AddTilts(uint32_t station, double north, double east) {
    Add(run_.unknowns.Find(station, UnknownKind::DeflectionNorth), north);
    Add(run_.unknowns.Find(station, UnknownKind::DeflectionEast), east);
    // The common rotation acts on a reading just like the station's own deflection, so the
    // coefficients are the same.
    AddParameter(UnknownKind::Rotation, 1, north);
    AddParameter(UnknownKind::Rotation, 2, east);
  }

  void AddGps(const Row& row, const Line& line) {
    // Component of the row: 0, 1 or 2 for X, Y or Z.
    const int c = row.group;
    auto addStation = [&](const StationGeometry& s, double sign) {
      const Matrix3 horizon = HorizonOf(s);
      // The rows of the horizon matrix are north, east and up in earth-centred axes; column c is
      // what each contributes to this component.
      Add(s.latitude, sign * horizon[0][c]);
      Add(s.longitude, sign * horizon[1][c]);
      Add(s.height, sign * horizon[2][c]);
    };
    geodesy::Xyz p = run_.ellipsoid.ToXyz({line.from->lat, line.from->lon, line.fromHeight});
    if (row.kind == Kind::Baseline) {
      const geodesy::Xyz q = run_.ellipsoid.ToXyz({line.to->lat, line.to->lon, line.toHeight});
      // From here on p is the vector for a baseline and the position for a coordinate, whichever
      // the parameters act on.
      p = {q.x - p.x, q.y - p.y, q.z - p.z};
      addStation(*line.to, 1);
      addStation(*line.from, -1);
    } else {
      addStation(*line.from, 1);
    }
    // Effect of small rotations about the three axes, one row per component. For X the
    // coefficients are 0, -p.z and p.y.
    const double rotations[3][3] = {{0, -p.z, p.y}, {p.z, 0, -p.x}, {-p.y, p.x, 0}};
    for (uint16_t k = 0; k < 3; ++k) AddParameter(UnknownKind::GpsParameter, k + 1, rotations[c][k]);
    // Parameter 4 is a scale: it changes each component in proportion to its size.
    AddParameter(UnknownKind::GpsParameter, 4, c == 0 ? p.x : c == 1 ? p.y : p.z);
    // Parameters 5 to 7 are shifts. They cancel in the difference of two stations, so baselines
    // have none.
    if (row.kind == Kind::GpsCoordinate)
      AddParameter(UnknownKind::GpsParameter, static_cast<uint16_t>(5 + c), 1);
  }

  // Here row.record isn't an observation: it indexes the known stations, or is itself the number
  // of a GPS parameter or constraint.
  void AddPseudo(const Row& row) {
    switch (row.kind) {
      case Kind::KnownLatitude:
        return Add(run_.geometry[run_.known[row.record].station].latitude, 1);
      case Kind::KnownLongitude:
        return Add(run_.geometry[run_.known[row.record].station].longitude, 1);
      case Kind::KnownHeight:
        return Add(run_.geometry[run_.known[row.record].station].height, 1);
      case Kind::GpsParameter:
        return AddParameter(UnknownKind::GpsParameter, static_cast<uint16_t>(row.record), 1);
      case Kind::InnerConstraint:
        // Element 0 is a condition on all stations and goes to the constraints; other elements
        // hold one station and stay in the design.
        return row.element == 0 ? AddConstraint(Constraint{row.record}) : HoldSecondStation(row);
      default:
        return;
    }
  }

  // Its direction or distance from the first known station.
  void HoldSecondStation(const Row& row) {
    const StationGeometry& s = run_.geometry[run_.known[row.record].station];
    uint32_t first = 0;
    for (uint32_t known : run_.activeKnown)
      if (run_.known[known].datum[0]) {
        // The first active known station whose datum flag is set serves as the origin.
        first = run_.known[known].station;
        break;
      }
    const Line line = LineAtHeight(run_, first, run_.known[row.record].station, s.h);
    const bool distance = row.element == 2;
    // For the distance this is the unit vector along the line, else the one across it. At an
    // azimuth of 90 degrees that is 0, 1 for the distance and -1, 0 for the direction.
    Add(s.latitude, distance ? line.CosAzimuth() : -line.SinAzimuth());
    Add(s.longitude, distance ? line.SinAzimuth() : line.CosAzimuth());
  }

  // Mean of the input positions, so that it stays where it is from iteration to iteration.
  void FindCentre() {
    const double n = static_cast<double>(run_.active.size());
    for (uint32_t s : run_.active) {
      // Reads the input station, not run.geometry, which moves with the unknowns.
      const Station& station = run_.stations[s];
      const geodesy::Xyz p = run_.ellipsoid.ToXyz({station.lat, station.lon, station.h});
      centre_ = {centre_.x + p.x / n, centre_.y + p.y / n, centre_.z + p.z / n};
    }
    centreGeographic_ = run_.ellipsoid.ToGeographic(centre_);
  }

  // Writes one row with the displacement of each active station under a small shift, turn or
  // change of scale of the whole network.
  void AddConstraint(Constraint constraint) {
    const double m0 = run_.ellipsoid.MeridianRadius(centreGeographic_.lat) + centreGeographic_.h;
    const double n0 = (run_.ellipsoid.PrimeVerticalRadius(centreGeographic_.lat) + centreGeographic_.h) *
                      std::cos(centreGeographic_.lat);
    for (uint32_t s : run_.active) {
      const StationGeometry& g = run_.geometry[s];
      // Uses the mean of the radii at the centre and at the station to turn the angle into metres.
      const double north = 0.5 * (m0 + g.m + g.h) * (g.lat - centreGeographic_.lat);
      // Wrapping keeps a network across the antimeridian together: 179.9 and -179.9 degrees are
      // 0.2 apart.
      const double east = 0.5 * (n0 + (g.n + g.h) * g.cosLat) * Wrapped(g.lon - centreGeographic_.lon);
      const geodesy::Xyz p = run_.ellipsoid.ToXyz({g.lat, g.lon, g.h});
      // Turns and scale act about the centre, so that they don't mix with a shift of the whole
      // network.
      const Vector3 r{p.x - centre_.x, p.y - centre_.y, p.z - centre_.z};
      Vector3 axes{};  // north, east, up
      switch (constraint) {
        case Constraint::MeanNorth:
          axes = {1, 0, 0};
          break;
        case Constraint::MeanEast:
          axes = {0, 1, 0};
          break;
        case Constraint::MeanHeight:
          axes = {0, 0, 1};
          break;
        case Constraint::HorizontalRotation:
          // A station 100 m north of the centre moves to the east when the network turns
          // clockwise, which gives 0, 100.
          axes = {-east, north, 0};
          break;
        case Constraint::HorizontalScale:
          axes = {north, east, 0};
          break;
        case Constraint::ShiftX:
        case Constraint::ShiftY:
        case Constraint::ShiftZ: {
          Vector3 unit{};
          // Needs the three shifts to have the values 1 to 3, as they pick the axis.
          unit[static_cast<int>(constraint) - 1] = 1;
          axes = Rotate(HorizonOf(g), unit);
          break;
        }
        case Constraint::RotationX:
          // Cross product of the X axis with r, turned into the station's horizon; the next two
          // cases do the same for Y and Z.
          axes = Rotate(HorizonOf(g), {0, -r[2], r[1]});
          break;
        case Constraint::RotationY:
          axes = Rotate(HorizonOf(g), {r[2], 0, -r[0]});
          break;
        case Constraint::RotationZ:
          axes = Rotate(HorizonOf(g), {-r[1], r[0], 0});
          break;
        case Constraint::Scale:
          axes = Rotate(HorizonOf(g), r);
          break;
      }
      // Stations contribute only through coordinates that are estimated; index 0 has no column.
      if (g.latitude) run_.constraints.Add(g.latitude, axes[0]);
      if (g.longitude) run_.constraints.Add(g.longitude, axes[1]);
      if (g.height) run_.constraints.Add(g.height, axes[2]);
    }
    run_.constraints.EndRow();
  }

  Run& run_;
  geodesy::Xyz centre_;
  geodesy::Geographic centreGeographic_;
};

}  // namespace

void FillDesign(Run& run) { DesignBuilder(run).Build(); }

}  // namespace netfit
