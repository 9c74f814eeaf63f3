#include "exchange_merger/merge_measurements.h"

#include <algorithm>
#include <set>

#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "os/numbers.h"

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

// Stores what is in the merger; objects that couldn't be stored stay new.
HRESULT StoreAll(const MergeRun& run, ISurveyDataMerger* merger) {
  const HRESULT merged = merger->Merge(VARIANT_FALSE, VARIANT_TRUE, run.tracker);
  return merged == HOST_E_COORDINATES_OUT_OF_BOUNDS ? S_OK : merged;
}

// The map shows it at its point.
HRESULT StoreMoved(const com::Ref<ISurveyObject>& object) {
  const auto shape = object.As<IGraphicsObject>();
  const HRESULT drawn = shape ? shape->ManageGeometry(nullptr) : S_OK;
  return common::MayBeReadLater(drawn) ? drawn : object->Store();
}

bool IsStored(ISurveyObject* object) {
  int32_t id = -1;
  return object && SUCCEEDED(object->get_ID(&id)) && id >= 0;
}

}  // namespace

HRESULT MeasurementMerge::Store() {
  if (sights_.empty() && stations_.empty()) return S_OK;
  run_.Show(u"Storing measurements");
  RETURN_IF_FAILED(GiveBackPoints());
  RETURN_IF_FAILED(PutPoints());
  RETURN_IF_FAILED(StoreMeasurements());
  run_.Show(u"Storing setups");
  return StoreSetups();
}

MeasurementMerge::Station* MeasurementMerge::StationOf(const Sight& sight) {
  const auto found = stationOf_.find(sight.setup.get());
  return found == stationOf_.end() ? nullptr : &stations_[found->second];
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
        if (const Station* station = StationOf(sight); station && !sight.origin)
          sight.origin = station->point;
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

// ---- what is there already

HRESULT MeasurementMerge::FindClasses() {
  com::Ref<ISurveyClass> found;
  common::FindPackageClass(run_.dataset, voskSurveySOSimpleMeasurement, CLSID_TacmoMeasurementClass, &found);
  measurementClass_ = found.As<ISimpleMeasurementClass>();
  if (!measurementClass_ && !sights_.empty()) {
    run_.Refuse(u"This survey dataset has no total-station measurements.");
    sights_.clear();
  }
  found.Reset();
  common::FindPackageClass(run_.dataset, voskSurveySOCompositeMeasurement, CLSID_TacmoSetupClass, &found);
  setupClass_ = found.As<ICompositeMeasurementClass>();
  if (!setupClass_ && !stations_.empty()) {
    run_.Refuse(u"This survey dataset has no total-station setups.");
    stations_.clear();
    stationOf_.clear();
  }
  return S_OK;
}

HRESULT MeasurementMerge::FindStored() {
  RETURN_IF_FAILED(ReadParents());
  if (sights_.empty() && stations_.empty()) return S_OK;
  run_.Show(u"Comparing measurements");
  RETURN_IF_FAILED(FindClasses());
  for (Station& station : stations_) RETURN_IF_FAILED(MakeSetup(&station));
  for (Sight& sight : sights_) {
    int32_t target = kLost;
    RETURN_IF_FAILED(run_.GoOn());
    RETURN_IF_FAILED(points_.FindId(sight.destination, &target));
    RETURN_IF_FAILED(MakeMeasurement(&sight));
    if (Station* station = StationOf(sight); station && target != kLost) station->sights.push_back(&sight);
    sight.readings = ReadSight(sight.stored, target);
  }
  for (std::size_t i = 0; i + 1 < stations_.size(); ++i) {
    // Entered again before the first sight, perhaps with another height.
    if (stations_[i].sights.empty() && stations_[i].point.get() == stations_[i + 1].point.get())
      stations_[i].isNeeded = false;
  }
  StoredSetups before(run_.survey);
  RETURN_IF_FAILED(FindSetups(&before, false));
  // In a traverse of which all points were renamed, each setup tells those of the next.
  while (names_.HasLearnt()) RETURN_IF_FAILED(FindSetups(&before, true));
  RETURN_IF_FAILED(FindNewNames());
  RETURN_IF_FAILED(names_.Decide());
  RETURN_IF_FAILED(TellCorrected());
  return names_.Follow();
}

HRESULT MeasurementMerge::FindSetups(StoredSetups* before, bool byNewNames) {
  const auto find = [&](IDXDataObject* point, int32_t* id) -> HRESULT {
    RETURN_IF_FAILED(points_.FindId(point, id));
    if (byNewNames) *id = names_.MeantBy(*id);
    return S_OK;
  };
  for (Station& station : stations_) {
    StoredSetup* there = nullptr;
    SetupReadings setup = {.height = ReadHeight(station.stored)};
    int32_t point = kLost;
    RETURN_IF_FAILED(run_.GoOn());
    RETURN_IF_FAILED(find(station.point, &point));
    if (point == kLost || !station.isNeeded || station.isThere) continue;
    for (Sight* sight : station.sights) {
      RETURN_IF_FAILED(find(sight->destination, &sight->readings.target));
      setup.sights.push_back(sight->readings);
    }
    RETURN_IF_FAILED(before->Find(point, setup, &there));
    if (there) RETURN_IF_FAILED(Compare(&station, setup, there));
  }
  return S_OK;
}

// The survey keeps what it has. What has lost its points, since somebody has deleted them, gets those of the
// file.
HRESULT MeasurementMerge::Compare(Station* station, const SetupReadings& setup, StoredSetup* there) {
  bool deleted = false, regained = false;
  std::vector<std::u16string> missing;  // targets
  com::Ref<ISurveyPoint> point;
  int32_t its = kLost;
  const auto setupThere = there->object.As<ITacmoSetup>();
  const HRESULT stands = setupThere->get_SetupPoint(point.Out());
  if (common::MayBeReadLater(stands)) return stands;
  if (point) RETURN_IF_FAILED(point->get_UniqueID(&its));
  regained = station->isLost = !point;
  RETURN_IF_FAILED(names_.Learn(station->point, its));
  station->isCorrected = IsCorrected(there->readings, setup);
  const auto pairs = PairSights(there->readings.sights, setup.sights);
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    Sight& sight = *station->sights[i];
    if (!pairs[i]) {
      there->readings.sights.push_back(sight.readings);  // the file may have the setup twice
      missing.push_back(NameOf(sight.destination));
      continue;
    }
    const SightReadings& stored = there->readings.sights[*pairs[i]];
    const auto lost = there->lost.find(*pairs[i]);
    RETURN_IF_FAILED(names_.Learn(sight.destination, stored.target));
    sight.isThere = true;
    sight.stored.Reset();
    if (lost != there->lost.end()) sight.lost = lost->second;
    regained |= !!sight.lost;
    station->isCorrected |= IsCorrected(stored, sight.readings);
    sight.readings.target = stored.target;
    deleted |= !missing.empty();  // files go on at their end
    ++run_.counts.existingMeasurements;
  }
  ++run_.counts.existingSetups;
  station->isThere = true;
  station->isNeeded = !missing.empty();
  station->stored = there->object;
  const std::u16string name = u"The setup \"" + StoredName(setupThere) + u"\" ";
  if (!missing.empty()) {
    const bool computed = IsUsed(there->object, voskSurveySOComputation);
    const std::u16string added =
        name + u"gets measurements that the survey lacked, to " + ListNames(missing) + u'.' +
        (deleted ? u" Some of them may have been deleted." : u"") +
        (computed ? u" Its computations use them when they are added there (\"Add all Measurements\")."
                  : u"");
    deleted || computed ? run_.Warn(added) : run_.log.Information(added);
  }
  if (regained)
    run_.log.Information(name + u"had lost points that were deleted. It has those of the file now.");
  return S_OK;
}

// A point with another name is the same one.
HRESULT MeasurementMerge::TellCorrected() {
  for (Station& station : stations_) {
    com::Ref<ISurveyPoint> point;
    int32_t own = kLost, its = kLost;
    const auto there = station.isThere ? station.stored.As<ITacmoSetup>() : nullptr;
    if (!there) continue;
    const std::u16string setup = u"The setup \"" + StoredName(there) + u"\" ";
    RETURN_IF_FAILED(names_.Find(station.point, &own));
    if (SUCCEEDED(there->get_SetupPoint(point.Out()))) RETURN_IF_FAILED(point->get_UniqueID(&its));
    if (point && its != own) {
      run_.Warn(setup + u"stands on \"" + StoredName(point.As<IKVPoint>()) + u"\" in the survey, not on \"" +
                NameOf(station.point) + u"\" as in the file. It stays there.");
    }
    for (const Sight* sight : station.sights) {
      RETURN_IF_FAILED(names_.Find(sight->destination, &own));
      station.isCorrected |= sight->isThere && !sight->lost && sight->readings.target != own;
    }
    if (!station.isCorrected) continue;
    run_.Warn(setup +
              u"has other targets, readings, heights or offsets in the survey than in the file. Those of the "
              u"survey stay.");
  }
  return S_OK;
}

HRESULT MeasurementMerge::FindNewNames() {
  for (const Station& station : stations_) {
    if (station.isNeeded && !station.isThere) RETURN_IF_FAILED(names_.AddNew(station.point));
  }
  for (const Sight& sight : sights_) {
    if (sight.isThere) continue;
    RETURN_IF_FAILED(names_.AddNew(sight.destination));
    if (!StationOf(sight)) RETURN_IF_FAILED(names_.AddNew(sight.origin));
    RETURN_IF_FAILED(names_.ComparePlaces(sight.origin, sight.destination, sight.stored));
  }
  return S_OK;
}

HRESULT MeasurementMerge::GiveBackPoints() {
  for (Station& station : stations_) {
    com::Ref<ISurveyPoint> point;  // the file may have the setup twice
    const auto setup = station.stored.As<ITacmoSetup>();
    if (station.isLost && FAILED(setup->get_SetupPoint(point.Out()))) {
      RETURN_IF_FAILED(setup->put_SetupPoint(points_.PointOf(station.point)));
      RETURN_IF_FAILED(StoreMoved(station.stored));
    }
    if (!station.isNeeded) station.stored.Reset();
  }
  for (Sight& sight : sights_) {
    com::Ref<ISurveyPoint> target;
    const auto ends = sight.lost.As<ITacmoMeasurement>();
    if (!ends || SUCCEEDED(ends->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out())))
      continue;
    RETURN_IF_FAILED(
        ends->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, points_.PointOf(sight.destination)));
    RETURN_IF_FAILED(StoreMoved(sight.lost));
  }
  return S_OK;
}

HRESULT MeasurementMerge::PutPoints() {
  for (Station& station : stations_) {
    const auto point = points_.PointOf(station.point);
    if (!station.stored || station.isThere) continue;
    if (point) {
      RETURN_IF_FAILED(station.stored.As<ITacmoSetup>()->put_SetupPoint(point));
      continue;
    }
    run_.Refuse(u"A setup on \"" + NameOf(station.point) + u"\" has no station point in the survey.");
    station.stored.Reset();
  }
  for (Sight& sight : sights_) {
    RETURN_IF_FAILED(run_.GoOn());
    const auto ends = sight.stored.As<ITacmoMeasurement>();
    const auto destination = points_.PointOf(sight.destination);
    auto origin = points_.PointOf(sight.origin);
    if (!ends) continue;
    if (!destination) {
      run_.Refuse(u"A measurement from \"" + NameOf(sight.origin) + u"\" to \"" + NameOf(sight.destination) +
                  u"\" has no target point in the survey.");
      sight.stored.Reset();
      continue;
    }
    if (const Station* station = StationOf(sight); station && station->isThere)  // perhaps moved since
      station->stored.As<ITacmoSetup>()->get_SetupPoint(origin.Out());
    RETURN_IF_FAILED(ends->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, destination));
    if (origin) RETURN_IF_FAILED(ends->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, origin));
  }
  return S_OK;
}

// ---- measurements

HRESULT MeasurementMerge::MakeMeasurement(Sight* sight) {
  com::Ref<ISimpleMeasurement> made;
  RETURN_IF_FAILED(measurementClass_->NewSimpleMeasurement(run_.survey, made.Out()));
  const auto values = made.As<IPolarMeasurement>();
  const auto info = made.As<ITacmoObjectInfo>();
  const auto offsets = made.As<ITacmoMeasurementOffset>();
  if (!values || !info || !offsets) return E_UNEXPECTED;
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

// ---- setups

// All at once: a search for each new setup would go through all stored ones.
HRESULT MeasurementMerge::ReadSetupNames() {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> stored;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SubFields(com::String(u"Name").get()));
  RETURN_IF_FAILED(setupClass_->Search(filter, VARIANT_TRUE, stored.Out()));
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

HRESULT MeasurementMerge::MakeSetup(Station* station) {
  com::Ref<ICompositeMeasurement> made;
  RETURN_IF_FAILED(setupClass_->NewCompositeMeasurement(run_.survey, made.Out()));
  const auto values = made.As<IInstrumentSetup>();
  const auto info = made.As<ITacmoObjectInfo>();
  if (!values || !info) return E_UNEXPECTED;
  RETURN_IF_FAILED(values->Assign(station->object.As<IInstrumentSetup>()));
  RETURN_IF_FAILED(info->put_Date(ReadDate(station->object, voskSurveyTacmoSetupDate)));
  com::String remark;
  RETURN_IF_FAILED(station->object.As<ITacmoObjectInfo>()->get_Comment(remark.Out()));
  if (!remark.empty())
    RETURN_IF_FAILED(info->put_Comment(com::String(Remark(remark, kLongestSetupRemark)).get()));
  station->stored = made;
  return S_OK;
}

HRESULT MeasurementMerge::StoreSetups() {
  if (std::ranges::none_of(stations_, [](const Station& station) { return !!station.stored; })) return S_OK;
  com::Ref<ISurveyDataMerger> merger;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDataMerger, &merger));
  RETURN_IF_FAILED(merger->putref_LogFile(run_.log.get()));
  RETURN_IF_FAILED(ReadSetupNames());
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
