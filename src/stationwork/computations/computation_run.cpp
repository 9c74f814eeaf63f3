/*
 * Runs a computation and keeps its outcome in the row. Execute reads the input through the parts,
 * lets an engine method compute, checks limits, stores or withdraws coordinates and saves the
 * results as a stream. data_ holds the stations, sights and places of the last run or load, state_
 * the verdict and errors_ what people are told. Load fills data_ from the stream again, with the
 * same ArchiveAll that wrote it, and the questions about state and results start there. Choices
 * kept for withdrawn coordinates follow behind the results in the same stream.
 */
#include "stationwork/computations/computation_run.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "com/stream.h"
#include "common/errors.h"
#include "common/objects/database_failure.h"
#include "common/packages/find_class.h"
#include "common/values/filled_text.h"
#include "idl/hubkit.h"
#include "idl/kitbench.h"
#include "idl/markwork.h"
#include "os/resources.h"
#include "stationwork/computations/advice.h"
#include "stationwork/computations/contradictions.h"
#include "stationwork/computations/enumerations.h"
#include "stationwork/computations/moved_points.h"
#include "stationwork/computations/related_objects.h"
#include "stationwork/computations/setup_sequence.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

using Residuals = IResidualSurveyCoordinate;

int32_t IdOf(IUnknown* object) { return common::GetSurveyObjectIDs(com::Query<ISurveyObject>(object)).id; }

// Qzz and the residual go with the height, so that nothing is left to describe a height that isn't
// kept. A place without such residuals is passed over.
void ClearHeight(const Place& place) {
  const com::Ref<ISurveyCoordinate>& coordinate = place.coordinate;
  com::ThrowIfFailed(coordinate->put_Height(com::Variant::Null()));
  com::ThrowIfFailed(coordinate->put_Qzz(com::Variant::Null()));
  if (const auto residuals = place.results.As<Residuals>()) residuals->put_ResidualHeight(com::Variant());
}

// A coordinate of the survey with what the engine has computed.
com::Ref<ISurveyCoordinate> NewCoordinate(ICoordinateClass* coordinates, IComputation* computation,
                                          const Place& place) {
  com::Ref<ICoordinate> made;
  com::ThrowIfFailed(coordinates->NewCoordinate(computation, made.Out()));
  const auto coordinate = made.As<ISurveyCoordinate>();
  const auto computed = made.As<IKVComputedCoordinate>();
  if (!coordinate || !computed) throw com::Failure(E_UNEXPECTED);
  // By this role a sideshot's coordinate is found again: ComputationParts::Withdraw compares it
  // with the sight, and DeleteResults takes values above 0 for sideshots.
  if (place.sight > 0) com::ThrowIfFailed(computed->put_CreationRole(place.sight));
  com::ThrowIfFailed(coordinate->Assign(place.coordinate.get()));
  // Both interfaces have an Assign. The cast picks the one for the standard deviations.
  com::ThrowIfFailed(static_cast<IStdDevSurveyCoordinate*>(coordinate.get())
                         ->Assign(static_cast<IStdDevSurveyCoordinate*>(place.coordinate.get())));
  return coordinate;
}

// How badly a station is determined tells people what to measure.
com::Ref<ISurveyCoordinate> AccuracyOf(const com::Ref<ISurveyCoordinate>& computed, ISurveyObject* point) {
  // Only the deviations are copied into a fresh coordinate, so the computed position isn't passed
  // on with them.
  com::Ref<IHostSpatialReference> reference;
  com::ThrowIfFailed(computed->get_SpatialReference(reference.Out()));
  const com::Ref<ISurveyCoordinate> kept = NewEngineCoordinate(reference, point);
  com::ThrowIfFailed(static_cast<IStdDevSurveyCoordinate*>(kept.get())
                         ->Assign(static_cast<IStdDevSurveyCoordinate*>(computed.get())));
  return kept;
}

}  // namespace

void ComputationRun::Bind(const Layout& layout, IComputation* self, ComputationParts* parts) {
  layout_ = layout;
  self_ = self;
  parts_ = parts;
}

// ---- a compute

HRESULT ComputationRun::Execute(ISurveyObjectSet* changed, voskSurveyComputationStateFlag* state) {
  if (!state) return E_POINTER;
  VARIANT_BOOL isNew = VARIANT_FALSE;
  BeforeCompute();  // may store the computation, or ask for its state
  *state = voskSurveyComputationStateIncomplete;
  // An early return leaves the state incomplete and data_ empty. Both count as loaded, so no
  // question brings the old results back in the middle of a run.
  state_ = *state;
  data_ = {};
  isLoaded_ = true;
  // An error left on the thread could be taken for one of this run by GetErrorInfo below.
  com::SetErrorInfo(nullptr);
  errors_.Reset();
  RETURN_IF_FAILED(self_->IsNew(&isNew));
  if (isNew) return common::ReportError(E_FAIL, {}, IComputation::iid, os::Text(IDS_NO_SETUP));
  parts_->ReadNextTime();  // the form of another computation may have moved a setup that both use

  HRESULT computed = com::Guard([&] { return Prepare(); });
  std::vector<std::byte> stored;
  // Must follow Prepare, which may have written choices into this stream. If it can't be read,
  // nothing is computed: Save would write the stream without the choices in it.
  if (const HRESULT read = ReadResults(&stored); FAILED(read)) computed = read;
  choices_.Read(stored);  // with those for what that has taken away
  if (computed == S_OK) computed = com::Guard([&] { return Compute(changed); });
  // A step that has already put something into errors_ knows more than the error of the thread.
  if (computed != S_OK && !errors_) com::GetErrorInfo(&errors_);
  const bool isValid = state_ == voskSurveyComputationStateValid;
  // What it computes from couldn't be read: all stays as it was.
  const bool isUnread = common::IsOfDatabase(computed) && !data_.method;
  const HRESULT saved = isUnread ? S_OK : Save();
  failed_.clear();
  // Remembers the bytes of a run that failed but was saved. Forget compares them with the row
  // later on.
  if (!isValid && !isUnread && SUCCEEDED(saved)) ReadResults(&failed_);
  // failed_ has just been emptied, so this drops data_ for certain, and the results from before
  // are loaded at the next question.
  if (isUnread) Forget();
  *state = static_cast<voskSurveyComputationStateFlag>(state_);
  AfterCompute(state_);
  // Set last, for the calls in between may have replaced the error of the thread.
  if (errors_) com::SetErrorInfo(errors_);
  errors_.Reset();
  // When both have failed, the caller hears of the compute, which came first.
  if (FAILED(saved)) return FAILED(computed) ? computed : saved;
  if (isValid) self_->SetComputed();
  return computed;
}

HRESULT ComputationRun::Prepare() {
  // An adjustment has no such record of limits; the other kinds read theirs anew for each run.
  if (layout_.kind != ComputationKind::kAdjustment) {
    StoredRecord<Limits> limits;
    limits.Bind(self_, layout_.settings);
    com::ThrowIfFailed(limits.Read(&limits_));
  }
  const HRESULT read = ReadInput();
  // S_FALSE means that data_ was read without a stored order. A traverse can't go on like that,
  // the other kinds can.
  if (FAILED(read) || (read == S_FALSE && layout_.kind == ComputationKind::kTraverse)) {
    if (!parts_->Model().setups().empty())
      return common::ReportError(read, {}, IComputation::iid, os::Text(IDS_NO_ORDER));
    com::ThrowIfFailed(DeleteResults(false));  // a colleague has deleted the setup that they came from
    return common::ReportError(read, {}, IComputation::iid, os::Text(IDS_NO_SETUP));
  }
  // Leftovers are deleted before the compute, and since data_ was read while they existed, it is
  // read again below.
  bool hasChanged = !data_.leftovers.empty();  // the mean that it starts from may hold one
  if (hasChanged) {
    // First, because a deleted coordinate can't be asked for its creation role any more.
    com::ThrowIfFailed(KeepChoicesInRow(data_.leftovers));
    com::ThrowIfFailed(DeleteCoordinates(self_, data_.leftovers));
  }
  com::ThrowIfFailed(parts_->FollowSights());
  if (layout_.kind != ComputationKind::kAdjustment && UseStationAsItIs()) hasChanged = true;
  if (hasChanged) com::ThrowIfFailed(ReadInput());
  return S_OK;
}

void ComputationRun::SetUpMethod() {
  com::Ref<ISurvey> survey;
  com::Ref<ICorrectionContainer> corrections;
  // The places get their new coordinates and lose their old results before ToEngine hands them to
  // the method.
  AddNewCoordinates(&data_, self_);
  DropResults(data_);
  data_.method = NewMethod();
  com::ThrowIfFailed(data_.method->put_PointSetupContainer(ToEngine(data_, layout_.kind)));
  com::ThrowIfFailed(self_->get_Survey(survey.Out()));
  if (const auto extension =
          common::FindSurveyExtension(survey, CLSID_SurveyExtensionMeasCorr).As<ISurveyExtensionMeasCorr>()) {
    com::ThrowIfFailed(extension->get_CorrectionContainer(corrections.Out()));
  }
  // Also called for a survey without the extension; the method then gets null.
  com::ThrowIfFailed(data_.method->put_CorrectionContainer(corrections));
}

HRESULT ComputationRun::Compute(ISurveyObjectSet* changed) {
  SetUpMethod();
  const HRESULT computed = data_.method->Compute();
  // Apart from S_OK, only outliers are accepted, and only for a free station whose limits are to
  // be ignored.
  const bool isAccepted = computed == S_OK || (computed == E_SCOMP_OUTLIERSDETECTED && limits_.ignoreLimits &&
                                               data_.method.As<IFreeStationMethod>());
  // Fetched right after the call, before another one can replace the error of the thread.
  if (FAILED(computed)) com::GetErrorInfo(&errors_);
  if (computed == E_SCOMP_INCOMPLETE) {
    const std::u16string advice = HowToComplete(data_, layout_.kind, parts_);
    if (!advice.empty()) Tell(common::DescribeErrorInfo(errors_) + u' ' + advice);
  }
  // Taken after a failure as well: Save writes these figures, and the accuracy of the station
  // comes from them.
  TakeResults(&data_);
  TakeMethodResults(data_.method);
  if (isAccepted) {
    for (const Place& place : data_.places) {
      // Before the coordinates are stored, so that no height gets into the survey when only the
      // position is wanted.
      if (limits_.positionOnly && place.isComputed) ClearHeight(place);
    }
    // What is out of limits is reported by AddError, which makes the state incorrect. The test
    // below then keeps the coordinates from being stored.
    if (!limits_.ignoreLimits) Check();
    if (state_ != voskSurveyComputationStateIncorrect) {
      const HRESULT stored = com::Guard([&] {
        StoreCoordinates(changed);
        // Only now is it certain that the computation works without them.
        return parts_->ForgetLostSetups();
      });
      if (SUCCEEDED(stored)) {
        state_ = voskSurveyComputationStateValid;
        // S_FALSE tells of remarks beside a good result. Accepted outliers keep their own code,
        // with remarks or without.
        return AddRemarks(computed) && computed == S_OK ? S_FALSE : computed;
      }
      com::GetErrorInfo(&errors_);
      state_ = voskSurveyComputationStateIncorrect;
      // Storing may have stopped halfway. Without this, a part of the coordinates could stay
      // beside an incorrect state.
      WithdrawCoordinates(true);
      return stored;
    }
  } else if (computed != E_SCOMP_INCOMPLETE) {
    state_ = voskSurveyComputationStateIncorrect;
  }
  // The accuracy is worth keeping only where the engine got as far as figures: when limits have
  // stopped an S_OK, or with outliers.
  WithdrawCoordinates(computed == S_OK || computed == E_SCOMP_OUTLIERSDETECTED);
  if (state_ == voskSurveyComputationStateIncorrect) AddRemarks(computed);
  return computed;
}

// The first station is a known point to some kinds and a result of others, whatever was said about it. The
// order of computations follows from what is stored here.
bool ComputationRun::UseStationAsItIs() {
  const bool isPlaced =
      layout_.kind == ComputationKind::kFreeStation || layout_.kind == ComputationKind::kResection;
  // The station is a result of a free station or a resection, hence a new point; the other kinds
  // that come here stand on a known one. True tells Prepare that the usage was changed and the
  // input must be read again.
  const auto usage = isPlaced ? voskSurveyPointUsageNew : voskSurveyPointUsageFixed;
  const com::Ref<ISurveyObject> station = data_.PlaceOf(data_.stations.front()).point;
  voskSurveyPointUsageType before{};
  com::ThrowIfFailed(parts_->get_PointUsage(station, &before));
  if (before == usage) return false;
  com::ThrowIfFailed(parts_->put_PointUsage(station, usage));
  return true;
}

// S_FALSE: no order of the stations has ever been stored.
HRESULT ComputationRun::ReadInput() {
  const auto& setups = parts_->Model().setups();
  std::vector<int32_t> sequence;
  HRESULT read = S_OK;
  // Kinds with a sequence go through their setups in the stored order. The others have one
  // station, for which the first setup stands.
  if (layout_.sequence >= 0) {
    read = ReadSetupSequence(self_, layout_.sequence, parts_->Model(), &sequence);
    RETURN_IF_FAILED(read);
  } else if (setups.empty()) {
    return E_FAIL;
  } else {
    sequence.push_back(setups.begin()->first);
  }
  // Replaced only when the order was read, so a failure above leaves data_ as it was. S_FALSE is
  // passed on with data_ filled, for Prepare to judge.
  data_ = ReadStations(parts_, self_, layout_.kind, sequence);
  return read;
}

// Copies the survey's own settings into the method. Sights and setups are separate, and either is
// left alone when the survey has no settings for it.
void ComputationRun::UseDefaultAccuracy(IComputationMethod* method) {
  com::Ref<ISurvey> survey;
  com::ThrowIfFailed(self_->get_Survey(survey.Out()));
  const auto settings = common::FindSurveyExtension(survey, CLSID_SurveyExtensionTacmoPkg);
  const auto sights = settings.As<IStdDevPolarMeasurement>();
  const auto setups = settings.As<IStdDevInstrumentSetup>();
  if (sights) com::ThrowIfFailed(com::Query<IStdDevPolarMeasurement>(method)->Assign(sights));
  if (setups) com::ThrowIfFailed(com::Query<IStdDevInstrumentSetup>(method)->Assign(setups));
}

// A field that can't be read looks like an empty one, so a missing value never ends a compute.
com::Variant ComputationRun::FieldOf(int32_t field) const {
  com::Variant value;
  return SUCCEEDED(self_->get_Value(field, &value)) ? value : com::Variant();
}

// ---- coordinates

void ComputationRun::StoreCoordinates(ISurveyObjectSet* changed) {
  com::Ref<ICoordinateClass> coordinates;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IStoreSurveyObjects> store;
  com::ThrowIfFailed(
      common::FindPackageClass(self_.get(), voskSurveySOCoordinate, CLSID_KVCoordinateClass, &coordinates));
  com::ThrowIfFailed(coordinates->get_SurveyDataset(dataset.Out()));
  com::ThrowIfFailed(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
  // The loop below adds and updates but takes nothing away, so what unused sideshots have given
  // before must go here.
  if (StoresSideshots()) WithdrawLeftOut();
  for (Place& place : data_.places) {
    if (!place.isComputed || !place.coordinate || (place.sight > 0 && !StoresSideshots())) continue;
    // A coordinate that the survey has is changed in place and keeps its identity. Only the others
    // are made anew.
    if (const auto stored = place.Stored()) {
      // Where nothing has changed, nothing that follows from it gets out of date.
      common::CoordinateValues now;
      com::ThrowIfFailed(common::ReadCoordinate(place.coordinate, &now));
      if (now != place.before) com::ThrowIfFailed(store->Store(stored));
    } else {
      const auto point = place.point.As<IKVPoint>();
      if (!point) throw com::Failure(E_UNEXPECTED);
      // The values are copied from the engine's coordinate before it is replaced. From here on the
      // place holds the survey's own, on which the store below and the later archive rely.
      place.coordinate = NewCoordinate(coordinates, self_, place);
      com::ThrowIfFailed(choices_.Add(
          point, place.coordinate.As<IKVCoordinate>(), [&] { return store->Store(place.Stored()); },
          place.sight));
    }
    // The point is reported even when its coordinate has stayed the same and wasn't stored.
    if (changed) com::ThrowIfFailed(changed->AddObject(place.point));
  }
  // A failure here counts like one in the loop: Compute then withdraws all coordinates of the run.
  com::ThrowIfFailed(store->Flush());
}

// What the survey has of it joins `stored`, to be deleted.
com::Ref<ISurveyCoordinate> ComputationRun::TakeCoordinate(Place* place,
                                                           std::vector<PointCoordinate>* stored) {
  if (const auto coordinate = place->Stored(); common::GetSurveyObjectIDs(coordinate).id >= 0) {
    // Goes into choices_, which Save writes at the end of the run. Outside of a run,
    // KeepChoicesInRow does this in the row itself.
    choices_.Keep(place->point, coordinate, place->sight);
    stored->push_back({place->point, coordinate});
  }
  // The place is left empty and the caller gets the coordinate, from which WithdrawCoordinates
  // still takes the accuracy.
  return std::exchange(place->coordinate, nullptr);
}

// A sight may have had a distance before.
void ComputationRun::WithdrawLeftOut() {
  std::vector<PointCoordinate> stored;
  for (const Station& station : data_.stations) {
    for (const Sight& sight : station.sights) {
      if (sight.role == voskSurveyMeasurementRoleSideshot && !IsUsed(sight))
        TakeCoordinate(&data_.places[sight.place], &stored);
    }
  }
  com::ThrowIfFailed(DeleteCoordinates(self_, stored));
}

// The first failure is what people are told, so nothing that happens here counts.
void ComputationRun::WithdrawCoordinates(bool keepAccuracy) {
  const com::ExpectedFailure quiet;
  std::vector<PointCoordinate> stored;
  for (Place& place : data_.places) {
    if (!place.isComputed) continue;
    // Without a sequence there is one station, and a place that comes from no sight is its own.
    const bool isStation = layout_.sequence < 0 && place.sight == 0;
    const com::Ref<ISurveyCoordinate> computed = TakeCoordinate(&place, &stored);
    if (isStation && keepAccuracy) {
      // Guarded by itself, so that a failure with the accuracy doesn't keep the coordinates from
      // being deleted.
      com::Guard([&] { place.coordinate = AccuracyOf(computed, place.point); });
    }
  }
  com::Guard([&] { DeleteCoordinates(self_, stored); });
}

// ---- what is wrong

void ComputationRun::AddError(std::u16string_view text) {
  state_ = voskSurveyComputationStateIncorrect;
  // The first error makes a collection, headed by the text of field 0, and later ones join it as
  // records. An error that isn't a collection can't take any, so AddRemarks tests for that and
  // writes a joint text instead.
  if (!errors_) {
    com::Ref<ICreateErrorInfo> made;
    com::ThrowIfFailed(com::CreateObject(CLSID_ErrorInfoCollection, &made));
    made->SetDescription(std::u16string(FieldOf(0).Text()).c_str());
    made->SetGUID(IComputation::iid);
    errors_ = made.As<IErrorInfo>();
  }
  com::Ref<IErrorInfo> record;
  com::ThrowIfFailed(common::CreateErrorInfoEx({}, IComputation::iid, text, {.extended = true}, &record));
  if (const auto records = errors_.As<IErrorInfoCollection>()) com::ThrowIfFailed(records->Add(record));
}

// Replaces whatever errors_ holds. Who wants to keep the earlier text puts it in front, as Compute
// does with its advice. An empty text changes nothing and gives false.
bool ComputationRun::Tell(std::u16string_view text, const IID& about) {
  if (text.empty()) return false;
  com::ThrowIfFailed(common::CreateErrorInfoEx({}, about, text, {}, &errors_));
  return true;
}

// Behind what has failed, for which they may be the reason.
bool ComputationRun::AddRemarks(HRESULT computed) {
  // Outliers are such a contradiction, and bring others with them.
  std::u16string text =
      computed == S_OK ? WhatContradicts(data_, layout_.kind, limits_.positionOnly) : std::u16string();
  // Saved with the results; ReadState answers S_FALSE because of it even when the state is valid.
  data_.contradict = !text.empty();
  bool mayPass = false;  // once other computations have placed these points
  // May also set the two flags, so a point that has moved can count as a contradiction although
  // the text above was empty.
  const std::u16string moved = WhatHasMoved(data_, layout_.kind, self_, &mayPass, &data_.contradict),
                       lost = state_ == voskSurveyComputationStateValid ? WhatHasNoPlace(data_, parts_) : u"";
  mayPass |= !lost.empty();
  for (const std::u16string& remark :
       {WhatWasLeftOut(data_, layout_.kind, parts_, limits_.positionOnly), moved, lost}) {
    // A line break goes between two remarks only, so the text neither begins nor ends with one.
    if (!text.empty() && !remark.empty()) text += u'\n';
    text += remark;
  }
  if (text.empty()) return false;
  // An error of the point: whoever computes all asks again then.
  if (!errors_) return Tell(text, mayPass ? ISurveyPoint::iid : IComputation::iid);
  // An error of the engine can't take records, so its text and the remarks become one. A
  // collection gets the remarks as one more record.
  if (!errors_.As<IErrorInfoCollection>()) return Tell(common::DescribeErrorInfo(errors_) + u'\n' + text);
  AddError(text);
  return true;
}

void ComputationRun::AddLimitError(std::u16string_view item, int quantity) {
  AddError(common::FilledText(IDS_OUT_OF_LIMITS, {item, os::Text(quantity)}));
}

void ComputationRun::CheckLimit(const com::Variant& value, int limit, std::u16string_view item,
                                int quantity) {
  const com::Variant& allowed = limits_.values[limit];
  // Both must be numbers, so an empty limit allows everything and a missing value passes. The
  // limit itself is still allowed: with 0.05, a value of 0.05 passes and 0.051 is reported.
  if (value.vt == VT_R8 && allowed.vt == VT_R8 && value.dblVal > allowed.dblVal)
    AddLimitError(item, quantity);
}

// ---- results in the row

HRESULT ComputationRun::ReadState(int32_t mask, int32_t* state) {
  if (!state) return E_POINTER;
  int32_t modified = 0, computed = 0;
  *state = mask & voskSurveyComputationStateOutOfDate;
  parts_->FollowOthers();  // its row, too
  self_->get_LatestModified(&modified);
  self_->get_LatestComputed(&computed);
  // The row has changed since it was computed. That is enough for out of date, and the results
  // needn't be read.
  if (modified != computed) return S_OK;
  // Loaded anew each time, since setups, sights and known coordinates may have changed while the
  // row stayed the same.
  isLoaded_ = false;
  Load();
  *state = mask & state_;
  return data_.contradict ? S_FALSE : S_OK;
}

HRESULT ComputationRun::Load() {
  if (isLoaded_) return S_OK;
  // Set before the work, so that a lasting failure isn't repeated at every question. A failure
  // that may pass lowers it again below.
  isLoaded_ = true;
  failed_.clear();
  data_ = {};
  state_ = voskSurveyComputationStateOutOfDate;
  const HRESULT loaded = com::Guard([&] {
    com::Ref<IStream> stream;
    int32_t age = 0;
    com::ThrowIfFailed(ReadStream(self_, layout_.results, &stream));
    // Without a stream there are no results to read. This succeeds, and the state remains out of
    // date.
    if (!stream) return;
    com::ThrowIfFailed(self_->get_LatestModified(&age));
    ResultsArchive archive(stream, true, age);
    com::ThrowIfFailed(ReadInput());
    // The archive fills what it finds in data_, so stations and empty results have to be there
    // before it runs.
    AddEmptyResults(&data_);
    ArchiveAll(&archive);
    // ArchiveAll has put the stored state into state_. It is taken back here when the input is
    // newer, or when a valid result has lost something that it rests on.
    if (archive.isOutdated() ||
        (state_ == voskSurveyComputationStateValid && (HasLostPlace() || HasLostSight())))
      state_ = voskSurveyComputationStateOutOfDate;
  });
  if (FAILED(loaded)) {
    // The failure may have come in the middle, with data_ filled in part.
    data_ = {};
    state_ = voskSurveyComputationStateOutOfDate;
    isLoaded_ = !common::MayBeReadLater(loaded);
  }
  return loaded;
}

// Something was known when the results were made, and has no coordinate any more: the one that it had came
// from a computation that has failed since, or has moved to another point.
bool ComputationRun::HasLostPlace() const {
  const bool isTraverse = kind() == ComputationKind::kTraverse;
  const auto isLost = [&](const Sight& sight) {
    // A sideshot's coordinate is a result, not something that was known, so its absence says
    // nothing here.
    if (data_.PlaceOf(sight).coordinate || sight.role == voskSurveyMeasurementRoleSideshot) return false;
    if (isTraverse && sight.role == voskSurveyMeasurementRoleNetwork) return false;  // leads to a station
    return IsUsed(sight);
  };
  return std::ranges::any_of(data_.stations, [&](const Station& station) {
    // New points of a traverse and, for other kinds, stations with a known height alone may stand
    // without a coordinate. All other stations must have one.
    const bool mayLackPlace = isTraverse ? station.engineRole == voskSurveyTraverseRoleNewPoint
                                         : station.pointRole == voskSurveyComputationRoleFixedHeightPoint;
    return (!mayLackPlace && !data_.PlaceOf(station).coordinate) ||
           std::ranges::any_of(station.sights, isLost);
  });
}

// Sideshots aren't among the results: whoever has deleted one leaves its point without any, or beside others
// the coordinate that it gave.
bool ComputationRun::HasLostSight() const {
  return !data_.leftovers.empty() || std::ranges::any_of(parts_->Model().points(), [](const auto& point) {
    return point.second.sights.empty() && point.second.setups.empty();
  });
}

// Those of a failed compute can't be read again: they are kept as long as it isn't undone.
void ComputationRun::Forget() {
  std::vector<std::byte> stored;
  // Equal bytes mean that the row still holds the failed run that is in memory. After an undo they
  // differ, and data_ has to go.
  if (!failed_.empty() && SUCCEEDED(ReadResults(&stored)) && failed_ == stored) return;
  data_ = {};
  isLoaded_ = false;
}

// A row without the stream gives S_OK and no bytes, so callers can compare and parse without a
// case of their own.
HRESULT ComputationRun::ReadResults(std::vector<std::byte>* stored) const {
  com::Ref<IStream> stream;
  stored->clear();
  RETURN_IF_FAILED(ReadStream(self_, layout_.results, &stream));
  return stream ? com::ReadAll(stream, stored) : S_OK;
}

// Searches the survey by owner instead of using data_, and so works when nothing is loaded or the
// setups are gone.
HRESULT ComputationRun::DeleteResults(bool sideshotsOnly) {
  return com::Guard([&]() -> HRESULT {
    const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(self_);
    std::set<int32_t> points;
    std::vector<PointCoordinate> results;
    if (own.id < 0) return S_OK;
    for (const auto& [id, point] : parts_->Model().points()) points.insert(id);
    for (const CoordinateOfPoint& found : FindCoordinates(self_, points)) {
      if (found.owner != own.id || found.ownerClass != own.classId) continue;
      // Sideshots have their sight as creation role, above 0. With sideshotsOnly, a coordinate
      // with role 17 is deleted and one with 0 stays.
      if (sideshotsOnly && found.creationRole <= 0) continue;
      results.push_back({parts_->ObjectOf(PartKind::kPoint, found.point), found.coordinate});
    }
    if (!results.empty()) RETURN_IF_FAILED(KeepChoicesInRow(results));
    return DeleteCoordinates(self_, results);
  });
}

HRESULT ComputationRun::KeepChoicesInRow(const std::vector<PointCoordinate>& coordinates) {
  return ChangeChoicesInRow([&](common::CoordinateChoices* choices) {
    for (const auto& [point, coordinate] : coordinates) {
      // Stays 0 for a coordinate that names no creation role, which is also the sight of a
      // station's place.
      int32_t result = 0;
      if (const auto computed = com::Query<IKVComputedCoordinate>(coordinate))
        computed->get_CreationRole(&result);
      choices->Keep(point, coordinate, result);
    }
    return true;
  });
}

// `change` answers whether there is anything to write.
HRESULT ComputationRun::ChangeChoicesInRow(const std::function<bool(common::CoordinateChoices*)>& change) {
  return com::Guard([&]() -> HRESULT {
    common::CoordinateChoices choices;
    std::vector<std::byte> stored;
    RETURN_IF_FAILED(ReadResults(&stored));
    // Takes the stream apart into results and choices. The results are written back byte for byte,
    // so changing a choice can't alter them, and the choices follow as in Save.
    const auto results = choices.Read(stored);
    // Without a change nothing is written, and the row gets no edit for it.
    if (!change(&choices)) return S_OK;
    const com::Ref<IStream> stream = com::NewMemoryStream();
    RETURN_IF_FAILED(com::WriteExact(stream, results.data(), results.size()));
    RETURN_IF_FAILED(choices.Write(stream));
    return PutStream(self_, layout_.results, stream);
  });
}

HRESULT ComputationRun::Save() {
  return com::Guard([&]() -> HRESULT {
    const com::Ref<IStream> stream = com::NewMemoryStream();
    ResultsArchive archive(stream, false);
    ArchiveAll(&archive);
    RETURN_IF_FAILED(choices_.Write(stream));
    // Who runs all computations has nothing to undo when one fails as before.
    std::vector<std::byte> results, stored;
    // True until the row says otherwise: if it can't be asked, the results are stored rather than
    // left out.
    VARIANT_BOOL hasMore = VARIANT_TRUE;
    self_->IsDirty(&hasMore);
    RETURN_IF_FAILED(com::ReadAll(stream, &results));
    RETURN_IF_FAILED(ReadResults(&stored));
    // A valid result is stored in any case. Another one is left out only if the row has no other
    // edits and its bytes are the same as before.
    if (state_ != voskSurveyComputationStateValid && !hasMore && results == stored) return S_OK;
    RETURN_IF_FAILED(PutStream(self_, layout_.results, stream));
    return self_->Store();
  });
}

void ComputationRun::ArchiveAll(ResultsArchive* archive) {
  // The same calls read and write, so their order is the format of the stream. Writing puts down
  // 1; reading replaces it, and a higher number is refused, which Load turns into out of date.
  int16_t version = 1;
  archive->Number(&version);
  if (version > 1) throw com::Failure(E_FAIL);
  archive->Number(&state_);
  Archive(archive);

  // Not the points, which change with what other projects know of them. Its own results are newer when people
  // have chosen one of them.
  const auto check = [&](const Place& place) {
    // A result of the computation and a coordinate that it was given are recorded in different
    // ways. A place that has neither leaves nothing in the stream.
    if (place.isComputed) {
      archive->Expect(place.Stored());
    } else if (place.coordinate) {
      archive->Input(place.Stored());
    }
  };
  for (const Station& station : data_.stations) {
    archive->Input(station.setup);
    check(data_.PlaceOf(station));
    for (const Sight& sight : station.sights) {
      archive->Input(sight.measurement);
      // Coordinates of sideshots aren't watched here. HasLostSight looks for what has become of
      // them.
      if (sight.role != voskSurveyMeasurementRoleSideshot) check(data_.PlaceOf(sight));
    }
  }
  // How far a result lies from there is told by a compute alone.
  for (const auto& coordinate : data_.averaged) archive->Input(coordinate);

  // Others see the end of the results here. What else may follow are points, which have no negative IDs.
  constexpr int32_t kContradict = -1;
  int32_t mark = data_.contradict ? kContradict : 0;
  // Written only if there is a contradiction. When read, the next number may belong to the choices
  // instead: -1 means a contradiction, while 17 is a point and means none. Reading too far does no
  // harm, as choices are read from the bytes separately.
  if (archive->reads() ? archive->HasMore() : data_.contradict) archive->Number(&mark);
  data_.contradict = mark == kContradict;
}

void ComputationRun::ArchiveSights(ResultsArchive* archive, const Station& station, int32_t role,
                                   const std::function<void(const Sight&)>& record) {
  const auto matches = [&](const Sight& sight) { return sight.role == role; };
  // Count and ids are taken from data_, in reading as in writing. They stand before the records,
  // which ties each record to its sight.
  archive->Fixed(
      static_cast<std::size_t>(std::count_if(station.sights.begin(), station.sights.end(), matches)));
  for (const Sight& sight : station.sights) {
    if (!matches(sight)) continue;
    archive->Fixed(static_cast<std::size_t>(sight.id));
    record(sight);
  }
}

void ComputationRun::ArchiveResiduals(ResultsArchive* archive, const Place& place) {
  const auto residuals = place.results.As<Residuals>();
  archive->Figure(residuals.get(), &Residuals::get_ResidualEasting, &Residuals::put_ResidualEasting);
  archive->Figure(residuals.get(), &Residuals::get_ResidualNorthing, &Residuals::put_ResidualNorthing);
  archive->Figure(residuals.get(), &Residuals::get_ResidualHeight, &Residuals::put_ResidualHeight);
}

// ---- ITacmoComputationResults

Station* ComputationRun::StationOf(IUnknown* setup) {
  // The result points into data_ and is lost with the next Load or compute.
  const int32_t id = IdOf(setup);
  for (Station& station : data_.stations) {
    if (station.id == id) return &station;
  }
  return nullptr;
}

// Goes by the point, where StationOf goes by the setup. If several setups stand on one point, the
// first in the sequence is found.
const Station* ComputationRun::StationAt(IUnknown* point) const {
  const int32_t id = IdOf(point);
  for (const Station& station : data_.stations) {
    if (station.point == id) return &station;
  }
  return nullptr;
}

HRESULT ComputationRun::get_MeasurementResults(ICompositeMeasurement* Setup, int32_t Role,
                                               IEnumMeasurementResult** Results) {
  // Without a sequence there is one station, so the caller needn't name a setup, and one that is
  // named isn't looked at.
  const bool isSingle = layout_.sequence < 0;
  if (!Setup && !isSingle) return E_INVALIDARG;
  if (!Results) return E_POINTER;
  *Results = nullptr;
  const HRESULT loaded = Load();
  if (loaded != S_OK) return loaded;
  const bool isNetwork = layout_.kind == ComputationKind::kAdjustment;
  // With a sequence, first and last are the same for an adjustment, which leaves the network role
  // alone, while a traverse also takes those from orientation on. A single station goes from
  // orientation to sideshot.
  const int32_t first = isNetwork ? voskSurveyMeasurementRoleNetwork : voskSurveyMeasurementRoleOrientation,
                last = isSingle ? voskSurveyMeasurementRoleSideshot : voskSurveyMeasurementRoleNetwork;
  if (Role < first || Role > last || data_.stations.empty()) return E_FAIL;
  const Station* const station = isSingle ? &data_.stations.front() : StationOf(Setup);
  if (!station) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::vector<MeasurementResultList::Entry> entries;
    for (const Sight& sight : station->sights) {
      if (sight.role == Role) entries.push_back({sight, data_.PlaceOf(sight)});
    }
    com::Ref<MeasurementResultList> list;
    RETURN_IF_FAILED(com::Create(&list, std::move(entries)));
    return list.CopyTo(Results);
  });
}

HRESULT ComputationRun::get_SetupPointRole(ISurveyPoint* SetupPoint, int32_t* Role) {
  const bool isSingle = layout_.sequence < 0;
  if (!SetupPoint && !isSingle) return E_INVALIDARG;
  if (!Role) return E_POINTER;
  *Role = -1;
  // A single station has no part in a sequence. That is no error: the answer is -1 with S_OK.
  if (isSingle) return S_OK;
  const HRESULT loaded = Load();
  if (loaded != S_OK) return loaded;
  const Station* const station = StationAt(SetupPoint);
  if (!station) return E_FAIL;
  *Role = station->pointRole;
  return S_OK;
}

// Also before anything was computed.
HRESULT ComputationRun::FindOnlyStation(ISurveyPoint* point, com::Ref<ISurveyCoordinate>* coordinate) {
  if (!data_.stations.empty()) {
    // What isn't in the survey, such as the bare accuracy left by a failed compute, is returned
    // without comparing points. A stored coordinate is returned only for its own point.
    const Place& kept = data_.PlaceOf(data_.stations.front());
    // What was just computed can't be found before the operation ends.
    if (kept.isComputed && kept.coordinate && (!kept.Stored() || IdOf(kept.point) == IdOf(point))) {
      *coordinate = kept.coordinate;
      return S_OK;
    }
  }
  const auto& setups = parts_->Model().setups();
  if (setups.empty()) return E_FAIL;
  if (point && setups.begin()->second.point != IdOf(point)) return E_INVALIDARG;
  // Tacheometry needs a known station, so a missing point or coordinate is an error there. The
  // other kinds answer S_OK with null, for their station may not be computed yet.
  const bool isKnown = layout_.kind == ComputationKind::kTacheometry;
  if (!point) return isKnown ? E_UNEXPECTED : S_OK;
  // Read into a local, so that asking for a coordinate doesn't disturb the results in data_.
  const Stations stations = ReadStations(parts_, self_, layout_.kind, {setups.begin()->first});
  *coordinate = stations.PlaceOf(stations.stations.front()).coordinate;
  return isKnown && !*coordinate ? E_FAIL : S_OK;
}

HRESULT ComputationRun::get_SetupPointCoordinate(ISurveyPoint* SetupPoint, ISurveyCoordinate** Coordinate) {
  if (!Coordinate) return E_POINTER;
  *Coordinate = nullptr;
  // A single station is looked for without Load(), since its coordinate can be given before there
  // are results. With a sequence, the results have to be loaded.
  if (layout_.sequence < 0) {
    com::Ref<ISurveyCoordinate> coordinate;
    RETURN_IF_FAILED(com::Guard([&] { return FindOnlyStation(SetupPoint, &coordinate); }));
    return coordinate.CopyTo(Coordinate);
  }
  if (!SetupPoint) return E_INVALIDARG;
  const HRESULT loaded = Load();
  if (loaded != S_OK) return loaded;
  const Station* const station = StationAt(SetupPoint);
  if (!station || !data_.PlaceOf(*station).coordinate) return E_FAIL;
  return WithResults(data_.PlaceOf(*station)).CopyTo(Coordinate);
}

}  // namespace stationwork
