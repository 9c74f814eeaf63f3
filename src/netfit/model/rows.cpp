/*
 * Decides which elements of the observation records become rows of the adjustment, given the
 * dimensions of network and record. BuildRows walks the records in order, element by element; one
 * that doesn't fit is switched off in the record itself, with a warning, and yields no row. A
 * distance and a zenith angle of one record can share a row, and UseOfDistance settles how. Later
 * elements see what earlier ones switched off, so their order matters.
 */
#include "netfit/model/rows.h"

#include <set>

namespace netfit {

// The case for heights comes first, so a 1D record in a 3D network gives a height and no reduced
// distance. A 2D record gives a reduced distance with a zenith angle in use and a horizontal one
// without. Spatial is also the answer where nothing else fits, so callers must rule out such
// records themselves.
DistanceUse UseOfDistance(const Observation& record, uint32_t networkDimension) {
  if (!record.IsUsed(1, Kind::Distance)) return DistanceUse::Spatial;
  const bool zenithUsed = record.IsUsed(2, Kind::ZenithAngle);
  if (networkDimension == 1 || (networkDimension == 3 && record.dimension == 1)) {
    // The third element may be of another kind than a zenith angle, but a zenith angle that is
    // switched off doesn't serve.
    const bool usable = record.code[2] != Kind::None && !(record.Has(2, Kind::ZenithAngle) && !zenithUsed);
    return usable && !(networkDimension == 1 && record.dimension == 2) ? DistanceUse::TrigHeight
                                                                       : DistanceUse::Spatial;
  }
  if (record.dimension == 2) return zenithUsed ? DistanceUse::Reduced : DistanceUse::Horizontal;
  if (networkDimension == 2 && record.dimension == 3 && zenithUsed) return DistanceUse::Reduced;
  return DistanceUse::Spatial;
}

namespace {

class RowBuilder {
 public:
  explicit RowBuilder(Run& run) : run_(run), dimension_(run.settings.dimension) {}

  void Build() {
    for (uint32_t i = 1; i < run_.observations.size(); ++i) {
      record_ = &run_.observations[i];
      number_ = i;
      for (int k = 0; k < 3; ++k)
        if (record_->IsUsed(k)) TakeElement(k);
    }
    // Rows appended after this point don't count as measured.
    run_.measuredRows = run_.Rows();
  }

 private:
  void Add(int element, Kind kind, uint16_t group, DistanceUse reduction = DistanceUse::None) {
    Row row;
    row.record = number_;
    // Elements count from 1 in rows but from 0 in the record's arrays.
    row.element = static_cast<uint16_t>(element + 1);
    row.kind = kind;
    row.group = group;
    row.reduction = reduction;
    run_.rows.push_back(row);
  }
  void Add(int element) { Add(element, record_->code[element], record_->set[element]); }

  void SwitchOff(int element, Text why) {
    record_->use[element] = Use::OffByKernel;
    // Each text is reported once per build, however many elements it concerns.
    if (told_.insert(why).second) Warning(run_, "allocrefer", why);
  }

  void TakeElement(int k) {
    switch (record_->code[k]) {
      case Kind::Direction:
        if (dimension_ == 1) return SwitchOff(k, Text::NoDirectionsIn1D);
        if (record_->dimension == 1) return SwitchOff(k, Text::No1DRecordsIn2D);
        return Add(k);
      case Kind::Distance:
        return TakeDistance();
      case Kind::ZenithAngle:
        return TakeZenithAngle();
      case Kind::Azimuth:
        return dimension_ == 1 ? SwitchOff(k, Text::NoAzimuthsIn1D) : Add(k);
      case Kind::HeightDifference:
        return dimension_ == 2 ? SwitchOff(k, Text::NoHeightDifferencesIn2D) : Add(k);
      case Kind::Baseline:
        return dimension_ == 1 ? SwitchOff(k, Text::NoBaselinesIn1D) : Add(k);
      case Kind::GpsCoordinate:
        if (dimension_ == 3) return Add(k);
        return SwitchOff(k, dimension_ == 2 ? Text::NoGpsCoordinatesIn2D : Text::NoGpsCoordinatesIn1D);
      case Kind::Relation:
        return TakeRelation(k);
      case Kind::LocalCoordinate:
        if (dimension_ == 2 && k == 2) return SwitchOff(k, Text::NoLocalHeightsIn2D);
        if (dimension_ == 1 && k != 2) return SwitchOff(k, Text::NoLocalPositionsIn1D);
        return Add(k);
      default:
        return;
    }
  }

  void TakeDistance() {
    const bool zenith = record_->IsUsed(2, Kind::ZenithAngle);
    if (dimension_ == 2 && record_->dimension == 1) return SwitchOff(1, Text::No1DRecordsIn2D);
    if (dimension_ == 2 && record_->dimension == 3 && !zenith)
      return SwitchOff(1, Text::NoBareSlopeDistancesIn2D);
    const DistanceUse use = UseOfDistance(*record_, dimension_);
    if (dimension_ == 1 || record_->dimension == 1) {
      if (!zenith) return SwitchOff(1, Text::NoBareDistancesIn1D);
      if (use != DistanceUse::TrigHeight) return SwitchOff(1, Text::No2DRecordsIn1D);
      // Distance and zenith angle become one height row, numbered as the third element and with
      // its set; TakeZenithAngle then adds none.
      return Add(2, Kind::TrigHeight, record_->set[2]);
    }
    Add(1, Kind::Distance, record_->set[1], use);
  }

  // In records for heights or positions only, and in such networks, it goes into the row of the distance.
  void TakeZenithAngle() {
    // The distance was taken before. If it has just been switched off, the zenith angle counts as
    // bare: in a 1D network, a 2D record loses first its distance and then its zenith angle.
    const bool distance = record_->IsUsed(1, Kind::Distance);
    if (dimension_ == 3) {
      if (record_->dimension == 3 || record_->dimension == 0 || !distance) Add(2);
      return;
    }
    if (dimension_ == 2 && record_->dimension == 1) return SwitchOff(2, Text::No1DRecordsIn2D);
    if (!distance)
      SwitchOff(2, dimension_ == 2 ? Text::NoBareZenithAnglesIn2D : Text::NoBareZenithAnglesIn1D);
  }

  void TakeRelation(int k) {
    // In a 3D network a 3D record yields elements 1 to 3, which AddRelation reads as latitude,
    // longitude and height; a 2D record yields the first two and a 1D record the third.
    if (k == 0 && record_->set[0] == 8) {  // identical stations: a row for each coordinate
      if (dimension_ != 1 && record_->dimension != 1) {
        Add(0, Kind::Relation, 8);
        Add(1, Kind::Relation, 8);
      }
      if (dimension_ != 2 && record_->dimension != 2) Add(2, Kind::Relation, 8);
      return;
    }
    dimension_ == 1 ? SwitchOff(k, Text::NoRelationsIn1D) : Add(k);
  }

  Run& run_;
  const uint32_t dimension_;
  Observation* record_ = nullptr;
  uint32_t number_ = 0;
  std::set<Text> told_;
};

}  // namespace

// Appends to the rows and to both lists of active entries without clearing them, so they should be
// empty before.
void BuildRows(Run& run) {
  RowBuilder(run).Build();
  for (uint32_t s = 1; s < run.stations.size(); ++s)
    if (run.stations[s].use == Use::Used) run.active.push_back(s);
  for (uint32_t k = 1; k < run.known.size(); ++k)
    if (run.stations[run.known[k].station].use == Use::Used) run.activeKnown.push_back(k);
}

}  // namespace netfit
