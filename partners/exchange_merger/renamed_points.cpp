/*
 * Works out which names of the file belong to survey points that are called something else by now,
 * and redirects them. Learn collects, for each name, the points it was found to stand for; AddNew
 * and ComparePlaces add what new measurements say about it. Decide weighs this and fills
 * `renamed_` and `unused_`, and Find and Follow pass the outcome on. All calls of Learn have to
 * come before ComparePlaces and Decide, because MeantBy can change with each of them.
 */
#include "exchange_merger/renamed_points.h"

#include <algorithm>
#include <cmath>

#include "common/packages/polar_fields.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "exchange_merger/core/known_setup.h"
#include "idl/survey_engine.h"

namespace exchange {
namespace {

// In metres. Nothing: none was measured.
std::optional<double> PlaneDistance(ISurveyObject* sight) {
  const auto values = com::Query<IPolarMeasurement>(sight);
  const auto units = com::Query<IPolarMeasurementUnitDef>(sight);
  const auto read = [&](const common::PolarField<IPolarMeasurement>& reading, double* value) {
    com::Ref<IUnitbase> unit;
    com::Variant number;
    (values.get()->*reading.get)(number.Out());
    (units.get()->*reading.unit)(unit.Out());
    return SUCCEEDED(common::ToDouble(number, value)) &&
           SUCCEEDED(common::ConvertUnits(unit, nullptr, *value, value));
  };
  double angle = 0, distance = 0;
  if (!read(common::kPolarReadings[2], &distance) || distance <= 0) return {};
  // The larger of sine and cosine is the horizontal share for sights less than 45 degrees from
  // level, whichever way the angle counts. 100 m at 80 degrees from the zenith or 10 from the
  // horizon both give 98.5 m. Without an angle the distance stays as measured.
  if (read(common::kPolarReadings[1], &angle))  // from the zenith or from the horizon
    distance *= std::max(std::fabs(std::sin(angle)), std::fabs(std::cos(angle)));
  return distance;
}

}  // namespace

HRESULT RenamedPoints::Learn(IDXDataObject* point, int32_t there) {
  int32_t own = kLost;
  RETURN_IF_FAILED(points_.FindId(point, &own));
  // No other point was found, which counts as a vote for the name's own one.
  if (there == kLost) there = own;
  Name& name = names_[own];
  name.text = NameOf(point);
  // The insert comes first in the condition, so that a vote for the own point is kept too. It can
  // stop MeantBy from redirecting the name.
  hasLearnt_ |= name.there.insert(there).second && there != own;
  return S_OK;
}

int32_t RenamedPoints::MeantBy(int32_t name) const {
  const auto known = names_.find(name);
  // One answer without a rival is needed. For name 12, {40} gives 40, but {12, 40} is ambiguous
  // and leaves it at 12.
  return known != names_.end() && known->second.there.size() == 1 ? *known->second.there.begin() : name;
}

HRESULT RenamedPoints::AddNew(IDXDataObject* point) {
  int32_t id = kLost;
  RETURN_IF_FAILED(points_.FindId(point, &id));
  if (id == kLost) return S_OK;
  names_[id].text = NameOf(point);
  names_[id].isNew = true;
  return S_OK;
}

HRESULT RenamedPoints::ComparePlaces(IDXDataObject* from, IDXDataObject* to, ISurveyObject* sight) {
  constexpr double kShare = 0.01;  // scales, heights and the earth's figure make less
  const auto points = run_.dataset.As<ISurveyPointContainer>();
  int32_t ids[2] = {};
  com::Ref<ISurveyPoint> ends[2];
  RETURN_IF_FAILED(points_.FindId(from, &ids[0]));
  RETURN_IF_FAILED(points_.FindId(to, &ids[1]));
  // Neither end would be redirected, so there is nothing to test.
  if (MeantBy(ids[0]) == ids[0] && MeantBy(ids[1]) == ids[1]) return S_OK;
  const auto distance = PlaneDistance(sight);
  if (!distance) return S_OK;
  for (int i = 0; i < 2; ++i) {
    // IDs below 0 stand for names without a survey point. Their end stays null, and MetresBetween
    // then gives nothing.
    if (MeantBy(ids[i]) > kLost) RETURN_IF_FAILED(points->get_Point(MeantBy(ids[i]), ends[i].Out()));
  }
  const auto apart = MetresBetween(ends[0].As<ISurveyCoordinate>(), ends[1].As<ISurveyCoordinate>());
  if (!apart) return S_OK;
  // For 100 m the limit is 1 + 1 = 2 m: 101.5 m between the points fits, 103 m doesn't.
  const bool fits = std::fabs(*distance - *apart) < kApart + kShare * *distance;
  // A sight can't tell which of its ends is wrong, so both names are marked. In Decide a single
  // fit outweighs any number of misfits.
  for (const int32_t id : ids) (fits ? names_[id].fits : names_[id].liesElsewhere) = true;
  return S_OK;
}

com::Ref<IKVPoint> RenamedPoints::Read(int32_t id) const {
  com::Ref<ISurveyPoint> point;
  const auto points = run_.dataset.As<ISurveyPointContainer>();
  if (points && id > kLost) points->get_Point(id, point.Out());
  return point.As<IKVPoint>();
}

HRESULT RenamedPoints::Decide() {
  std::set<int32_t> taken;  // have the name of another point of the file
  std::vector<std::u16string> others, goingOn, unclear;
  // Has to be complete before the loop below, as mayStay asks about all names. If 12 and 13 were
  // swapped, both are taken, neither may stay and both are redirected.
  for (const auto& [own, name] : names_) {
    if (MeantBy(own) != own) taken.insert(MeantBy(own));
  }
  // The survey's point by this name. If nothing else has measured it, somebody may only have led measurements
  // elsewhere.
  const auto mayStay = [&](int32_t own, int32_t there) {
    return own > kLost && !taken.contains(own) &&
           !(HasPlace(Read(there)) && IsUsed(Read(own).As<ISurveyObject>(), voskSurveySOSimpleMeasurement));
  };
  for (const auto& [own, name] : names_) {
    const int32_t there = MeantBy(own);
    // New sights that never fit the other point speak for a different one, so the name isn't
    // redirected.
    const bool isAnother = name.isNew && name.liesElsewhere && !name.fits;
    if (there != own && !isAnother && !mayStay(own, there)) {
      renamed_.emplace(own, there);
      (name.isNew ? goingOn : others).push_back(name.text + u" (" + StoredName(Read(there)) + u')');
    } else if (name.isNew) {
      const bool isElsewhere = !name.there.empty() && !name.there.contains(own);
      if (isElsewhere || (taken.contains(own) && name.there.empty())) unclear.push_back(name.text);
    } else if (there != own && !HasPlace(Read(own))) {
      // Reached when mayStay kept the name. Its own point has no position, so Follow redirects it,
      // while Find leaves it alone until then.
      unused_.emplace(own, there);
    }
  }
  // This is only information, whereas the two warnings below also make the merge end with S_FALSE.
  if (!others.empty()) {
    run_.log.Information(u"Points of the file have other names in the survey: " + ListNames(others) +
                         u". They keep these, with their measurements.");
  }
  if (!goingOn.empty()) {
    run_.Warn(u"New measurements name points that have other names in the survey by now: " +
              ListNames(goingOn) + u". They lead to these points: check their targets and stations.");
  }
  if (!unclear.empty()) {
    run_.Warn(
        u"New measurements may name other points than the survey, where names or targets were changed: " +
        ListNames(unclear) + u". Check their targets and stations.");
  }
  return S_OK;
}

HRESULT RenamedPoints::Find(IDXDataObject* point, int32_t* id) {
  RETURN_IF_FAILED(points_.FindId(point, id));
  // Looked up once and not followed further: with 12 to 13 and 13 to 12, a chain would lead back
  // to the start.
  if (const auto found = renamed_.find(*id); found != renamed_.end()) *id = found->second;
  return S_OK;
}

HRESULT RenamedPoints::Follow() {
  // Decide puts a name into one of the two maps at most, so no entry is held back by an equal key.
  renamed_.merge(unused_);
  return points_.Follow(renamed_);
}

}  // namespace exchange
