/*
 * Matches the file's setups and sights with stored ones by point ids and readings, then stores
 * what is new. `FindStored` comes first: it looks for the setups, learns from the matches which
 * points have other names, and searches again as long as that taught something new. A match resets
 * `made` and sets `there`, and these two steer the later steps. `Store` needs points that are
 * stored by then: it fills in absent station and target points, stores the sights and, last, the
 * setups that hold them. What is refused loses its `made` and so drops out of the steps behind.
 */
#include "exchange_merger/merge_measurements.h"

#include <algorithm>
#include <unordered_set>

#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "idl/stationwork.h"
#include "os/numbers.h"

namespace exchange {
namespace {

constexpr auto kOrigin = voskSurveyTacmoMeasurementRoleOriginPoint;
constexpr auto kDestination = voskSurveyTacmoMeasurementRoleDestinationPoint;

// The tools show and find setups by their names: that of the station, then with "-2", "-3" behind it.
class SetupNames {
 public:
  // All at once: a search for each new setup would go through all stored ones.
  HRESULT Read(const MergeRun& run) {
    const auto setups =
        common::FindPackageClass<voskSurveySOCompositeMeasurement, CLSID_TacmoSetupClass>(run.dataset);
    // The filter names no survey, so the names of all setups in the dataset count as taken, not
    // just those of the target survey.
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IEnumSurveyObject> stored;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
    RETURN_IF_FAILED(filter->put_SubFields(com::String(u"Name").get()));
    RETURN_IF_FAILED(setups->Search(filter, VARIANT_TRUE, stored.Out()));
    return common::ForEachFound(stored, [&](const com::Ref<ISurveyObject>& next) {
      taken_.insert(StoredName(next.As<ITacmoSetup>()));
      return run.GoOn();
    });
  }

  // Gives a free name and takes it at once. With "S1" and "S1-2" stored, the count for "S1" goes
  // 1, 2, 3 and the result is "S1-3"; the next call for "S1" begins at 4, as `number` refers into
  // the map. The base is cut to 40 characters, which leaves 8 of the 48 for the hyphen and up to
  // seven digits. Long station names that agree in their first 40 characters share one count.
  std::u16string Take(std::u16string_view station) {
    constexpr std::size_t kLongest = 48;
    const std::u16string base(station.substr(0, kLongest - 8));
    for (int& number = numbers_[base];;) {
      std::u16string name = ++number == 1 ? base : base + u'-' + os::Digits(number);
      if (taken_.insert(name).second) return name;
    }
  }

 private:
  std::unordered_set<std::u16string> taken_;
  std::unordered_map<std::u16string, int> numbers_;  // the last one given to setups of a station
};

std::u16string Describe(const GivenSetup& setup) {
  return u"The setup on \"" + NameOf(setup.station) + u"\" ";
}
std::u16string Describe(const GivenSight& sight) {
  return u"A measurement from \"" + NameOf(sight.station) + u"\" to \"" + NameOf(sight.target) + u"\" ";
}

// Counts what is stored; the rest is refused.
template <class Given>
HRESULT StoreNew(MergeRun* run, std::deque<Given>* given, std::size_t* count) {
  com::Ref<ISurveyDataMerger> merger;
  int32_t id = 0;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDataMerger, &merger));
  RETURN_IF_FAILED(merger->putref_LogFile(run->log.get()));
  for (const Given& each : *given) {
    // What was found in the survey or refused before has no `made` and isn't handed over.
    if (each.made) RETURN_IF_FAILED(merger->AddObject(each.made, &id));
  }
  const HRESULT merged = merger->Merge(VARIANT_FALSE, VARIANT_TRUE, run->tracker);
  // A position outside the bounds doesn't end the import: the loop below asks each object whether
  // it was stored. Any other failure does.
  if (merged != HOST_E_COORDINATES_OUT_OF_BOUNDS) RETURN_IF_FAILED(merged);
  for (Given& each : *given) {
    if (!each.made) continue;
    each.made->get_ID(&id);
    // An object that the merge has left out has a negative ID. Resetting `made` keeps
    // `StoreSetups` from adding such a sight to its setup.
    if (id >= 0) {
      ++*count;
    } else {
      run->Refuse(Describe(each) + u"couldn't be stored.");
      each.made.Reset();
    }
  }
  return S_OK;
}

// The map shows it at its point.
HRESULT StoreMoved(const com::Ref<ISurveyObject>& object) {
  // The shape is renewed before `Store`, so that both are written together. A failed drawing stops
  // this only if `MayBeReadLater` says so; otherwise the object is stored all the same, since its
  // new point matters more than its shape.
  const auto shape = object.As<IGraphicsObject>();
  const HRESULT drawn = shape ? shape->ManageGeometry(nullptr) : S_OK;
  return common::MayBeReadLater(drawn) ? drawn : object->Store();
}

// Null: it was refused.
com::Ref<ITacmoSetup> SetupOf(const GivenSetup& setup) {
  return (setup.there ? setup.there->object : setup.made).As<ITacmoSetup>();
}

}  // namespace

// ---- what is there already

HRESULT MeasurementMerge::FindStored() {
  RETURN_IF_FAILED(given_.Read(&run_, &points_));
  if (given_.IsEmpty()) return S_OK;
  run_.Show(u"Comparing measurements");
  // The first pass goes by the names as the file has them. Later ones look only for setups that
  // are still without a match, as `Compare` has reset `made` of the others.
  RETURN_IF_FAILED(FindSetups(false));
  // In a traverse of which all points were renamed, each setup tells those of the next.
  while (names_.HasLearnt()) RETURN_IF_FAILED(FindSetups(true));
  // This has to wait until the search is over: what still has its `made` now is new to the survey.
  RETURN_IF_FAILED(FindNewNames());
  RETURN_IF_FAILED(names_.Decide());
  for (const GivenSetup& setup : given_.setups) {
    if (setup.there) RETURN_IF_FAILED(Tell(setup));
  }
  return names_.Follow();
}

HRESULT MeasurementMerge::FindSetups(bool byNewNames) {
  const auto find = [&](IDXDataObject* point, int32_t* id) -> HRESULT {
    RETURN_IF_FAILED(points_.FindId(point, id));
    // The id of the file's point is replaced by that of the stored point which earlier matches
    // have shown it to be.
    if (byNewNames) *id = names_.MeantBy(*id);
    return S_OK;
  };
  for (GivenSetup& setup : given_.setups) {
    int32_t station = kLost;
    RETURN_IF_FAILED(run_.GoOn());
    // A setup that was matched in an earlier pass keeps `kLost` here and is skipped, so it isn't
    // counted or compared twice.
    if (setup.made) RETURN_IF_FAILED(find(setup.station, &station));
    if (station == kLost) continue;
    // The targets' ids go into the readings before the search, because `Find` and `FindLike`
    // compare whole readings. A later pass overwrites them with what is known by then.
    for (std::size_t i = 0; i < setup.sights.size(); ++i)
      RETURN_IF_FAILED(find(setup.sights[i]->target, &setup.readings.sights[i].target));
    RETURN_IF_FAILED(stored_.Find(station, setup.readings, &setup.there));
    setup.like = setup.there ? nullptr : stored_.FindLike(station, setup.readings);
    if (setup.there) RETURN_IF_FAILED(Compare(&setup));
  }
  return S_OK;
}

// The survey keeps what it has.
HRESULT MeasurementMerge::Compare(GivenSetup* setup) {
  StoredSetup& there = *setup->there;
  // For each sight of the file this holds the index of its partner among the stored sights, or
  // nothing. Indices stay valid below, since new sights are only added at the end.
  const auto pairs = PairSights(there.readings.sights, setup->readings.sights);
  setup->made.Reset();
  ++run_.counts.existingSetups;
  RETURN_IF_FAILED(names_.Learn(setup->station, there.station));
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    GivenSight& sight = *setup->sights[i];
    if (!pairs[i]) {
      there.readings.sights.push_back(setup->readings.sights[i]);  // the file may have the setup twice
      continue;
    }
    // From here on the sight counts as stored: without `made` it is neither stored again nor added
    // to the setup.
    sight.there = there.readings.sights[*pairs[i]];
    sight.made.Reset();
    // The stored measurement has lost its target point. `PutTargets` gives it the file's.
    if (const auto lost = there.lost.find(*pairs[i]); lost != there.lost.end()) sight.lost = lost->second;
    ++run_.counts.existingMeasurements;
    RETURN_IF_FAILED(names_.Learn(sight.target, sight.there->target));
  }
  return S_OK;
}

HRESULT MeasurementMerge::FindNewNames() {
  // Points of matched setups and sights are left out, as `Learn` has dealt with them.
  for (const GivenSetup& setup : given_.setups) {
    if (setup.made) RETURN_IF_FAILED(names_.AddNew(setup.station));
  }
  for (const GivenSight& sight : given_.sights) {
    if (!sight.made) continue;
    RETURN_IF_FAILED(names_.AddNew(sight.target));
    // A sight within a setup stands on the setup's station, which the first loop has added if the
    // setup is new. One without a setup has to bring its own.
    if (!sight.setup) RETURN_IF_FAILED(names_.AddNew(sight.station));
    RETURN_IF_FAILED(names_.ComparePlaces(sight.station, sight.target, sight.made));
  }
  return S_OK;
}

// What becomes of a setup that the survey has. A point with another name is the same one.
HRESULT MeasurementMerge::Tell(const GivenSetup& setup) {
  const StoredSetup& there = *setup.there;
  const std::u16string name = u"The setup \"" + StoredName(SetupOf(setup)) + u"\" ";
  std::vector<std::u16string> missing;  // targets
  // A lost station or target is no contradiction to the file: it is told as regained, not as
  // corrected.
  bool deleted = false, regained = there.station == kLost;
  bool corrected = IsCorrected(there.readings, setup.readings);
  int32_t own = kLost;
  for (std::size_t i = 0; i < setup.sights.size(); ++i) {
    const GivenSight& sight = *setup.sights[i];
    if (!sight.there) {
      missing.push_back(NameOf(sight.target));
      continue;
    }
    RETURN_IF_FAILED(names_.Find(sight.target, &own));
    const bool isLost = sight.there->target == kLost;
    // A match behind a missing sight shows a gap. If the file has A, B, C and the survey A and C,
    // B was perhaps deleted; if the survey has A and B, C just continues the setup and `deleted`
    // stays false.
    deleted |= !missing.empty();  // files go on at their end
    regained |= isLost;
    corrected |=
        IsCorrected(*sight.there, setup.readings.sights[i]) || (!isLost && sight.there->target != own);
  }
  if (!missing.empty()) {
    const bool computed = IsUsed(there.object, voskSurveySOComputation);
    const std::u16string added =
        name + u"gets measurements that the survey lacked, to " + ListNames(missing) + u'.' +
        (deleted ? u" Some of them may have been deleted." : u"") +
        (computed ? u" Its computations use them when they are added there (\"Add all Measurements\")."
                  : u"");
    deleted || computed ? run_.Warn(added) : run_.log.Information(added);
  }
  if (regained)
    run_.log.Information(name + u"had lost points that were deleted. It has those of the file now.");
  RETURN_IF_FAILED(names_.Find(setup.station, &own));
  if (there.station != kLost && there.station != own) {
    com::Ref<ISurveyPoint> station;
    SetupOf(setup)->get_SetupPoint(station.Out());
    run_.Warn(name + u"stands on \"" + StoredName(station.As<IKVPoint>()) + u"\" in the survey, not on \"" +
              NameOf(setup.station) + u"\" as in the file. It stays there.");
  }
  if (corrected) {
    run_.Warn(name +
              u"has other targets, readings, heights or offsets in the survey than in the file. Those of the "
              u"survey stay.");
  }
  return S_OK;
}

// ---- storing

HRESULT MeasurementMerge::Store() {
  if (given_.IsEmpty()) return S_OK;
  run_.Show(u"Storing measurements");
  // Stations come before targets, because new sights take their origin from the point of their
  // setup. Sights come before setups, because a setup may only get those that were really stored.
  RETURN_IF_FAILED(PutStations());
  RETURN_IF_FAILED(PutTargets());
  RETURN_IF_FAILED(StoreNew(&run_, &given_.sights, &run_.counts.measurements));
  run_.Show(u"Storing setups");
  return StoreSetups();
}

// What has no points gets those of the file: new objects, and those of the survey whose points somebody has
// deleted.
HRESULT MeasurementMerge::PutStations() {
  for (GivenSetup& given : given_.setups) {
    com::Ref<ISurveyPoint> station;
    const auto setup = SetupOf(given);
    // Success means that the setup has its station already, and that one stays, even if the file
    // names another.
    if (!setup || SUCCEEDED(setup->get_SetupPoint(station.Out()))) continue;
    station = points_.PointOf(given.station);
    if (!station) {
      run_.Refuse(u"A setup on \"" + NameOf(given.station) + u"\" has no station point in the survey.");
      // With both cleared, `SetupOf` gives null, and `StoreSetups` passes over this setup.
      given.made.Reset();
      given.there = nullptr;
      continue;
    }
    RETURN_IF_FAILED(setup->put_SetupPoint(station));
    if (given.there) RETURN_IF_FAILED(StoreMoved(given.there->object));
  }
  return S_OK;
}

HRESULT MeasurementMerge::PutTargets() {
  for (GivenSight& given : given_.sights) {
    com::Ref<ISurveyPoint> station, target;
    // Either a new sight or a stored one without a target. One that is stored and complete has
    // neither and is skipped.
    const auto sight = (given.made ? given.made : given.lost).As<ITacmoMeasurement>();
    RETURN_IF_FAILED(run_.GoOn());
    if (!sight || SUCCEEDED(sight->get_Point(kDestination, target.Out()))) continue;
    target = points_.PointOf(given.target);
    if (!target) {
      run_.Refuse(Describe(given) + u"has no target point in the survey.");
      given.made.Reset();
      continue;
    }
    RETURN_IF_FAILED(sight->put_Point(kDestination, target));
    // A stored measurement still has its origin, so the target is enough. It is written here, as
    // `StoreNew` handles new ones only.
    if (given.lost) {
      RETURN_IF_FAILED(StoreMoved(given.lost));
      continue;
    }
    // The file's station is the fallback for sights without a setup. Otherwise the setup's own
    // point wins: a stored setup may stand on another point than the file says, and its new sights
    // must start there.
    station = points_.PointOf(given.station);
    if (const auto setup = given.setup ? SetupOf(*given.setup) : nullptr)
      setup->get_SetupPoint(station.Out());  // perhaps moved since
    if (station) RETURN_IF_FAILED(sight->put_Point(kOrigin, station));
  }
  return S_OK;
}

HRESULT MeasurementMerge::StoreSetups() {
  SetupNames names;
  // Reading the names goes through all stored setups, which is spared if no new one needs a name.
  if (std::ranges::any_of(given_.setups, [](const GivenSetup& setup) { return !!setup.made; }))
    RETURN_IF_FAILED(names.Read(run_));
  for (const GivenSetup& given : given_.setups) {
    bool isLonger = false;
    const auto setup = SetupOf(given);
    if (!setup) continue;
    if (given.made) {
      const std::u16string name = names.Take(NameOf(given.station));
      RETURN_IF_FAILED(setup->put_Name(com::String(name).get()));
      // Where the file has that one, too, this was another session.
      const auto isLike = [&](const GivenSetup& each) { return each.there == given.like; };
      // A warning is due only if no setup of the file was matched with the similar stored one. If
      // one was, the file holds both, and neither replaces the other.
      if (given.like && std::ranges::none_of(given_.setups, isLike)) {
        const std::u16string old = StoredName(given.like->object.As<ITacmoSetup>());
        run_.Warn(u"The new setup \"" + name + u"\" has some measurements of \"" + old +
                  u"\". If the file was corrected, let computations use \"" + name + u"\" instead of \"" +
                  old + u"\".");
      }
    }
    for (const GivenSight* sight : given.sights) {
      // Sights without `made` are in the stored setup already or were refused.
      if (!sight->made) continue;
      RETURN_IF_FAILED(setup->AddMeasurement(sight->made.As<ISimpleMeasurement>()));
      isLonger = true;
    }
    // A stored setup is written only if it grew. New ones are written together below, after they
    // have got their sights.
    if (given.there && isLonger) RETURN_IF_FAILED(given.there->object->Store());
  }
  return StoreNew(&run_, &given_.setups, &run_.counts.setups);
}

}  // namespace exchange
