#include "exchange_merger/merge_measurements.h"

#include <algorithm>
#include <set>

#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/values/values.h"
#include "exchange_merger/sets/set_fields.h"
#include "exchange_merger/stored_setups.h"
#include "os/numbers.h"
#include "os/text.h"

namespace exchange {
namespace {

constexpr std::size_t kLongestRemark = 48, kLongestSetupRemark = 255, kLongestName = 48;

bool HasValue(IDXDataObject* measurement) {
  for (const int32_t field : {voskSurveyTacmoMeasurementHzAngle, voskSurveyTacmoMeasurementVAngle,
                              voskSurveyTacmoMeasurementSlopeDistance}) {
    com::Variant value;
    if (SUCCEEDED(measurement->get_Value(field, value.Out())) && !common::IsMissing(value)) return true;
  }
  return false;
}

std::u16string NameOf(IDXDataObject* point) {
  com::Variant name;
  if (point) point->get_Value(kPointName, name.Out());
  return std::u16string(os::Trim(name.Text()));
}

// Stores what is in the merger; objects that couldn't be stored stay new.
HRESULT StoreAll(const MergeRun& run, ISurveyDataMerger* merger) {
  const HRESULT merged = merger->Merge(VARIANT_FALSE, VARIANT_TRUE, run.tracker);
  return merged == HOST_E_COORDINATES_OUT_OF_BOUNDS ? S_OK : merged;
}

bool IsComputed(ISurveyObject* setup) {
  com::Ref<IEnumSurveyObject> computations;
  com::Ref<ISurveyObject> first;
  return SUCCEEDED(setup->get_RelObjects(voskSurveySOComputation, voskSurveyAllRoles, computations.Out())) &&
         computations && computations->Next(first.Out()) == S_OK;
}

// The map shows it at its point.
HRESULT StoreMoved(const com::Ref<ISurveyObject>& object) {
  const auto shape = object.As<IGraphicsObject>();
  const HRESULT drawn = shape ? shape->ManageGeometry(nullptr) : S_OK;
  return common::MayBeReadLater(drawn) ? drawn : object->Store();
}

int32_t IdOf(ISurveyPoint* point) {
  int32_t id = kLost;
  if (point) point->get_UniqueID(&id);
  return id;
}

bool IsStored(ISurveyObject* object) {
  int32_t id = -1;
  return object && SUCCEEDED(object->get_ID(&id)) && id >= 0;
}

}  // namespace

HRESULT MeasurementMerge::Store() {
  RETURN_IF_FAILED(ReadParents());
  if (sights_.empty() && stations_.empty()) return S_OK;
  run_.Show(u"Storing measurements");
  RETURN_IF_FAILED(MakeMeasurements());
  RETURN_IF_FAILED(MakeSetups());
  RETURN_IF_FAILED(PassOverStored());
  RETURN_IF_FAILED(StoreMeasurements());
  run_.Show(u"Storing setups");
  return StoreSetups();
}

IDXDataObject* MeasurementMerge::StationOf(IDXDataObject* setup) const {
  const auto found = stationOf_.find(setup);
  return found == stationOf_.end() ? nullptr : stations_[found->second].point.get();
}

HRESULT MeasurementMerge::ReadParents() {
  RETURN_IF_FAILED(ForEachObject<IKVTacmoSetupDataSet>(
      run_.container, voskSurveyCompositeMeasurementObject, [&](IDXDataObjectSet*, IDXDataObject* object) {
        Station station = {.object = com::Ref(object)};
        const HRESULT read = ForEachParent(object, [&](const com::Ref<IDXDataObject>& parent, int32_t role) {
          if (role == 1 && parent.As<IKVPointData>()) station.point = parent;
        });
        stationOf_.emplace(object, stations_.size());
        stations_.push_back(std::move(station));
        return read;
      }));
  std::vector<std::u16string> remarked;  // points of remarks that no measurement would carry
  RETURN_IF_FAILED(ForEachObject<IKVTacmoMeasurementDataSet>(
      run_.container, voskSurveyMeasurementObject, [&](IDXDataObjectSet*, IDXDataObject* object) -> HRESULT {
        Sight sight = {.object = com::Ref(object)};
        RETURN_IF_FAILED(ForEachParent(object, [&](const com::Ref<IDXDataObject>& parent, int32_t role) {
          const bool isPoint = static_cast<bool>(parent.As<IKVPointData>());
          if (role == 2 && !isPoint && parent.As<IKVTacmoSetupData>()) sight.setup = parent;
          if (role == 2 && isPoint && !sight.destination) sight.destination = parent;
          if (role == 1 && isPoint) sight.origin = parent;
        }));
        if (!HasValue(object)) {  // a rod height or a remark alone
          com::Variant remark;
          RETURN_IF_FAILED(object->get_Value(voskSurveyTacmoMeasurementComment, remark.Out()));
          if (!remark.Text().empty()) remarked.push_back(NameOf(sight.destination));
          return S_OK;
        }
        if (!sight.origin && sight.setup) sight.origin = com::Ref(StationOf(sight.setup));
        sights_.push_back(std::move(sight));
        return run_.GoOn();
      }));
  if (!remarked.empty()) {
    run_.log.Information(u"Survey points have no remarks. Those of " + ListNames(remarked) +
                         u" are left out.");
  }
  return S_OK;
}

std::u16string MeasurementMerge::Remark(std::u16string_view text, std::size_t longest) {
  if (text.size() > longest) {
    run_.Warn(u"The remark \"" + std::u16string(text) + u"\" is cut to " + os::Digits(longest) +
              u" characters.");
  }
  return std::u16string(text.substr(0, longest));
}

// ---- measurements

HRESULT MeasurementMerge::MakeMeasurement(Sight* sight, ISimpleMeasurementClass* measurements) {
  com::Ref<ISimpleMeasurement> made;
  const auto destination = points_.PointOf(sight->destination);
  if (!destination) {
    run_.Refuse(u"A measurement from \"" + NameOf(sight->origin) + u"\" to \"" + NameOf(sight->destination) +
                u"\" has no target point in the survey.");
    return S_OK;
  }
  RETURN_IF_FAILED(measurements->NewSimpleMeasurement(run_.survey, made.Out()));
  const auto ends = made.As<ITacmoMeasurement>();
  const auto values = made.As<IPolarMeasurement>();
  const auto info = made.As<ITacmoObjectInfo>();
  const auto offsets = made.As<ITacmoMeasurementOffset>();
  if (!ends || !values || !info || !offsets) return E_UNEXPECTED;
  RETURN_IF_FAILED(ends->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, destination));
  if (const auto origin = points_.PointOf(sight->origin)) {
    RETURN_IF_FAILED(ends->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, origin));
  }
  RETURN_IF_FAILED(values->Assign(sight->object.As<IPolarMeasurement>()));
  RETURN_IF_FAILED(offsets->Assign(sight->object.As<ITacmoMeasurementOffset>()));
  for (int32_t field = voskSurveyTacmoMeasurementInclinationCross; field < voskSurveyTacmoMeasurementOffsetUp;
       ++field) {
    com::Variant value;
    RETURN_IF_FAILED(sight->object->get_Value(field, value.Out()));
    if (!common::IsMissing(value)) RETURN_IF_FAILED(made->put_Value(field, value));
  }
  com::Variant remark;
  RETURN_IF_FAILED(sight->object->get_Value(voskSurveyTacmoMeasurementComment, remark.Out()));
  if (!remark.Text().empty())
    RETURN_IF_FAILED(info->put_Comment(com::String(Remark(remark.Text(), kLongestRemark)).get()));
  RETURN_IF_FAILED(info->put_Date(ReadDate(sight->object, voskSurveyTacmoMeasurementDate)));
  sight->stored = made;
  return S_OK;
}

HRESULT MeasurementMerge::MakeMeasurements() {
  if (sights_.empty()) return S_OK;
  com::Ref<ISurveyClass> found;
  common::FindPackageClass(run_.dataset, voskSurveySOSimpleMeasurement, CLSID_TacmoMeasurementClass, &found);
  const auto measurements = found.As<ISimpleMeasurementClass>();
  if (!measurements) {
    run_.Refuse(u"This survey dataset has no total-station measurements.");
    sights_.clear();
    return S_OK;
  }
  for (Sight& sight : sights_) {
    RETURN_IF_FAILED(run_.GoOn());
    RETURN_IF_FAILED(MakeMeasurement(&sight, measurements));
  }
  return S_OK;
}

HRESULT MeasurementMerge::StoreMeasurements() {
  com::Ref<ISurveyDataMerger> merger;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDataMerger, &merger));
  RETURN_IF_FAILED(merger->putref_LogFile(run_.log.get()));
  for (Sight& sight : sights_) {
    if (sight.stored) RETURN_IF_FAILED(merger->AddObject(sight.stored, &sight.id));
  }
  RETURN_IF_FAILED(StoreAll(run_, merger));
  std::vector<std::u16string> alone;  // targets of measurements without a setup
  std::set<std::u16string> known;
  for (Sight& sight : sights_) {
    if (!sight.stored) continue;
    if (IsStored(sight.stored)) {
      ++run_.counts.measurements;
      if (sight.setup) continue;
      const std::u16string target = NameOf(sight.destination);
      if (known.insert(target).second) alone.push_back(target);
    } else {
      run_.Refuse(u"A measurement from \"" + NameOf(sight.origin) + u"\" to \"" + NameOf(sight.destination) +
                  u"\" couldn't be stored.");
      sight.stored.Reset();
    }
  }
  if (!alone.empty()) {
    run_.Warn(u"The file names no station for measurements to " + ListNames(alone) +
              u". They belong to no setup, so nothing can be computed from them.");
  }
  return S_OK;
}

// ---- what is there already

HRESULT MeasurementMerge::PassOverStored() {
  std::vector<std::vector<Sight*>> sights(stations_.size());
  for (Sight& sight : sights_) {
    const auto place = sight.setup ? stationOf_.find(sight.setup) : stationOf_.end();
    if (sight.stored && place != stationOf_.end()) sights[place->second].push_back(&sight);
  }
  StoredSetups before;
  for (std::size_t i = 0; i < stations_.size(); ++i) {
    if (!stations_[i].stored) continue;
    RETURN_IF_FAILED(run_.GoOn());
    const bool isLast = i + 1 == stations_.size();
    if (sights[i].empty() && !isLast && stations_[i].point.get() == stations_[i + 1].point.get()) {
      stations_[i].stored.Reset();  // entered again before the first sight, perhaps with another height
      continue;
    }
    std::vector<SightReadings> readings;
    StoredSetup* there = nullptr;
    for (const Sight* sight : sights[i]) readings.push_back(ReadSight(sight->stored));
    RETURN_IF_FAILED(before.Find(stations_[i].stored, readings, &there));
    if (there) RETURN_IF_FAILED(Complete(&stations_[i], sights[i], readings, there));
  }
  return FollowRenamed();
}

// Their old names would stay as points without a place, and features wait for them for ever. What is new in
// the file may still need them, and one name may have stood for two points.
HRESULT MeasurementMerge::FollowRenamed() {
  if (known_.empty()) return S_OK;
  const auto before = known_;
  for (const Sight& sight : sights_) {
    const auto ends = sight.stored.As<ITacmoMeasurement>();
    for (const auto role :
         {voskSurveyTacmoMeasurementRoleOriginPoint, voskSurveyTacmoMeasurementRoleDestinationPoint}) {
      com::Ref<ISurveyPoint> end;
      if (ends && SUCCEEDED(ends->get_Point(role, end.Out()))) known_[IdOf(end)].insert(IdOf(end));
    }
  }
  for (const Station& station : stations_) {
    if (!station.stored || station.isThere) continue;
    const int32_t own = IdOf(points_.PointOf(station.point));
    known_[own].insert(own);
  }
  TellGoingOn(before);
  std::unordered_map<int32_t, int32_t> renamed, exchanged;
  std::set<int32_t> taken;  // have the name of another point of the file
  for (const auto& [own, there] : before) {
    if (there.size() != 1 || *there.begin() == own) continue;
    renamed.emplace(own, *there.begin());
    taken.insert(*there.begin());
  }
  for (const auto& [own, there] : renamed) {
    if (taken.contains(own)) exchanged.emplace(own, there);
  }
  RETURN_IF_FAILED(points_.Exchange(exchanged));
  for (const auto& [own, there] : renamed) {
    if (!taken.contains(own) && known_[own].size() == 1) RETURN_IF_FAILED(points_.Replace(own, there));
  }
  return S_OK;
}

// A name may mean another point by now, so nobody but the user can tell which one was sighted.
void MeasurementMerge::TellGoingOn(const std::unordered_map<int32_t, std::set<int32_t>>& before) {
  const auto points = run_.dataset.As<ISurveyPointContainer>();
  std::set<std::u16string> names;
  const auto name = [&](int32_t id) {
    com::Ref<ISurveyPoint> point;
    com::String text;
    if (points && SUCCEEDED(points->get_Point(id, point.Out())) && point) {
      if (const auto named = point.As<IKVPoint>()) named->get_Name(text.Out());
    }
    return text.str();
  };
  for (const auto& [own, there] : before) {
    if (there.size() == 1 && *there.begin() != own && known_[own].size() > 1)
      names.insert(name(own) + u" (" + name(*there.begin()) + u')');
  }
  if (names.empty()) return;
  run_.Warn(u"New measurements name points that have other names in the survey by now: " +
            ListNames({names.begin(), names.end()}) +
            u". They lead to the points with the names of the file: check their targets and stations.");
}

// The survey keeps what it has. What has lost its points, since somebody has deleted them, gets those of the
// file.
HRESULT MeasurementMerge::Complete(Station* station, const std::vector<Sight*>& sights,
                                   const std::vector<SightReadings>& readings, StoredSetup* there) {
  bool corrected = HasOtherHeights(*there, station->stored), deleted = false, regained = false;
  std::vector<std::u16string> missing;   // targets
  std::set<const SightReadings*> found;  // a target may have been sighted again, with the same readings
  std::vector<const SightReadings*> same;
  com::String name, itsPoint;
  com::Ref<ISurveyPoint> point;
  const auto setupThere = there->object.As<ITacmoSetup>();
  const HRESULT stands = setupThere->get_SetupPoint(point.Out());
  if (common::MayBeReadLater(stands)) return stands;
  if (FAILED(stands)) {
    RETURN_IF_FAILED(setupThere->put_SetupPoint(points_.PointOf(station->point)));
    RETURN_IF_FAILED(StoreMoved(there->object));
    regained = true;
  }
  const auto itsOwn = points_.PointOf(station->point);
  const bool moved = point && !common::IsSameSurveyObject(point, itsOwn);
  known_[IdOf(itsOwn)].insert(IdOf(moved ? point : itsOwn));
  for (const SightReadings& sight : readings) {
    same.push_back(there->Find(sight, found));
    if (same.back()) found.insert(same.back());
  }
  for (std::size_t i = 0; i < sights.size(); ++i) {
    // One that no sight of the file is had its target or its readings corrected.
    const SightReadings* stored = same[i] ? same[i] : there->FindRenamed(readings[i], found);
    if (!stored) stored = there->FindTo(readings[i].target, found);
    if (stored) {
      found.insert(stored);
      known_[readings[i].target].insert(stored->target == kLost ? readings[i].target : stored->target);
      com::Ref<ISurveyPoint> target;  // the file may have the setup twice
      const auto lost = stored->lost.As<ITacmoMeasurement>();
      if (lost && FAILED(lost->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out()))) {
        RETURN_IF_FAILED(lost->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint,
                                         points_.PointOf(sights[i]->destination)));
        RETURN_IF_FAILED(StoreMoved(stored->lost));
        regained = true;
      }
      corrected |= !same[i] || HasOtherHeights(*stored, readings[i]);
      deleted |= !missing.empty();  // files go on at their end
      sights[i]->stored.Reset();
      ++run_.counts.existingMeasurements;
      continue;
    }
    found.insert(&there->sights.emplace(readings[i].target, readings[i])->second);
    missing.push_back(NameOf(sights[i]->destination));
    if (moved)
      sights[i]->stored.As<ITacmoMeasurement>()->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, point);
  }
  ++run_.counts.existingSetups;
  station->isThere = true;
  station->stored = missing.empty() ? nullptr : there->object;
  setupThere->get_Name(name.Out());
  const std::u16string setup = u"The setup \"" + name.str() + u"\" ";
  if (!missing.empty()) {
    const bool computed = IsComputed(there->object);
    const std::u16string added =
        setup + u"gets measurements that the survey lacked, to " + ListNames(missing) + u'.' +
        (deleted ? u" Some of them may have been deleted." : u"") +
        (computed ? u" Its computations use them when they are added there (\"Add all Measurements\")."
                  : u"");
    deleted || computed ? run_.Warn(added) : run_.log.Information(added);
  }
  if (moved) {
    point.As<IKVPoint>()->get_Name(itsPoint.Out());
    run_.Warn(setup + u"stands on \"" + itsPoint.str() + u"\" in the survey, not on \"" +
              NameOf(station->point) + u"\" as in the file. It stays there.");
  }
  if (corrected) {
    run_.Warn(setup +
              u"has other targets, readings, heights or offsets in the survey than in the file. Those of the "
              u"survey stay.");
  }
  if (regained)
    run_.log.Information(setup + u"had lost points that were deleted. It has those of the file now.");
  return S_OK;
}

// ---- setups

// All at once: a search for each new setup would go through all stored ones.
HRESULT MeasurementMerge::ReadSetupNames(ISurveyClass* setups) {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> stored;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SubFields(com::String(u"Name").get()));
  RETURN_IF_FAILED(setups->Search(filter, VARIANT_TRUE, stored.Out()));
  return common::ForEachFound(stored, [&](ISurveyObject* next) -> HRESULT {
    com::String name;
    RETURN_IF_FAILED(run_.GoOn());
    if (const auto setup = com::Query<ITacmoSetup>(next); setup && SUCCEEDED(setup->get_Name(name.Out())))
      setupNames_.insert(name.str());
    return S_OK;
  });
}

// The tools show and find setups by their names: that of the station, then with "-2", "-3" behind it.
std::u16string MeasurementMerge::FreeName(std::u16string_view station) {
  const std::u16string base(station.substr(0, kLongestName - 8));
  for (int& number = numbers_[base];;) {
    std::u16string name = ++number == 1 ? base : base + u'-' + os::Digits(number);
    if (setupNames_.insert(name).second) return name;
  }
}

HRESULT MeasurementMerge::MakeSetup(Station* station, ICompositeMeasurementClass* setups) {
  com::Ref<ICompositeMeasurement> made;
  const auto point = points_.PointOf(station->point);
  if (!point) {
    run_.Refuse(u"A setup on \"" + NameOf(station->point) + u"\" has no station point in the survey.");
    return S_OK;
  }
  RETURN_IF_FAILED(setups->NewCompositeMeasurement(run_.survey, made.Out()));
  const auto setup = made.As<ITacmoSetup>();
  const auto values = made.As<IInstrumentSetup>();
  const auto info = made.As<ITacmoObjectInfo>();
  if (!setup || !values || !info) return E_UNEXPECTED;
  RETURN_IF_FAILED(setup->put_SetupPoint(point));
  RETURN_IF_FAILED(values->Assign(station->object.As<IInstrumentSetup>()));
  RETURN_IF_FAILED(info->put_Date(ReadDate(station->object, voskSurveyTacmoSetupDate)));
  com::String remark;
  RETURN_IF_FAILED(station->object.As<ITacmoObjectInfo>()->get_Comment(remark.Out()));
  if (!remark.empty())
    RETURN_IF_FAILED(info->put_Comment(com::String(Remark(remark, kLongestSetupRemark)).get()));
  station->stored = made;
  return S_OK;
}

HRESULT MeasurementMerge::MakeSetups() {
  if (stations_.empty()) return S_OK;
  common::FindPackageClass(run_.dataset, voskSurveySOCompositeMeasurement, CLSID_TacmoSetupClass, &setups_);
  const auto setups = setups_.As<ICompositeMeasurementClass>();
  if (!setups) {
    run_.Refuse(u"This survey dataset has no total-station setups.");
    return S_OK;
  }
  for (Station& station : stations_) {
    RETURN_IF_FAILED(run_.GoOn());
    RETURN_IF_FAILED(MakeSetup(&station, setups));
  }
  return S_OK;
}

HRESULT MeasurementMerge::StoreSetups() {
  if (std::ranges::none_of(stations_, [](const Station& station) { return !!station.stored; })) return S_OK;
  com::Ref<ISurveyDataMerger> merger;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDataMerger, &merger));
  RETURN_IF_FAILED(merger->putref_LogFile(run_.log.get()));
  RETURN_IF_FAILED(ReadSetupNames(setups_));
  for (const Station& station : stations_) {
    const auto setup = station.isThere ? nullptr : station.stored.As<ITacmoSetup>();
    if (setup) RETURN_IF_FAILED(setup->put_Name(com::String(FreeName(NameOf(station.point))).get()));
  }
  for (const Sight& sight : sights_) {
    const auto place = sight.setup ? stationOf_.find(sight.setup) : stationOf_.end();
    if (!sight.stored || place == stationOf_.end()) continue;
    const auto setup = stations_[place->second].stored.As<ITacmoSetup>();
    if (setup && FAILED(setup->AddMeasurement(sight.stored.As<ISimpleMeasurement>()))) {
      run_.Warn(u"A measurement from \"" + NameOf(sight.origin) + u"\" to \"" + NameOf(sight.destination) +
                u"\" doesn't start at its setup. It is stored alone.");
    }
  }
  for (Station& station : stations_) {
    if (!station.stored) continue;
    RETURN_IF_FAILED(station.isThere ? station.stored->Store()
                                     : merger->AddObject(station.stored, &station.id));
  }
  RETURN_IF_FAILED(StoreAll(run_, merger));
  for (const Station& station : stations_) {
    if (!station.stored || station.isThere) continue;
    if (IsStored(station.stored)) {
      ++run_.counts.setups;
    } else {
      run_.Refuse(u"The setup on \"" + NameOf(station.point) + u"\" couldn't be stored.");
    }
  }
  return S_OK;
}

}  // namespace exchange
