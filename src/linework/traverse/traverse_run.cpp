/*
 * Computes a traverse by translating its legs into setups and sights for the survey engine, and
 * brings the outcome back. Compute settles the known start and end, adds the legs in order,
 * opening a setup when the station changes, and at last hands the setups to the engine. The engine
 * writes to coordinates that the run keeps, so Store and Results come after a Compute that
 * succeeded, TakeBack after one that failed. An object serves one run, as its lists are filled but
 * not cleared.
 */
#include "linework/traverse/traverse_run.h"

#include <algorithm>

#include "com/errors.h"
#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/values/coordinate_mean.h"
#include "common/values/traverse_closure.h"
#include "linework/resource_ids.h"
#include "linework/traverse/traverse.h"

namespace linework {

namespace {

constexpr double kPi = std::numbers::pi;

voskSurveyTraverseComputationMethod MethodOf(int32_t adjustment) {
  switch (adjustment) {
    case voskSurveyCOGOTraverseAdjustNone:
      return voskSurveyTraverseNoAdjustment;
    case voskSurveyCOGOTraverseAdjustCrandall:
      return voskSurveyTraverseCrandallAdjustment;
    case voskSurveyCOGOTraverseAdjustTransit:
      return voskSurveyTraverseTransitAdjustement;
    case voskSurveyCOGOTraverseAdjustCompass:
      return voskSurveyTraverseCompassAdjustement;
    case voskSurveyCOGOTraverseAdjustLeastSquare:
      return voskSurveyTraverseLeastSquaresAdjustement;
  }
  return voskSurveyTraverseMethodUnknown;
}

HRESULT Refuse(int reason, const com::Ref<ISurveyPoint>& at) {
  com::String name;
  at.As<IKVPoint>()->get_Name(name.Out());
  return Explain(E_FAIL, reason, name);
}

}  // namespace

HRESULT TraverseRun::Compute() {
  com::Ref<IPointSetupContainer> container;
  voskSurveyCOGOTraverseType type;
  voskSurveyCOGOTraverseAdjustmentMethod adjustment;
  RETURN_IF_FAILED(traverse_->get_AdjustmentMethod(&adjustment));
  RETURN_IF_FAILED(traverse_->get_TraverseType(&type));
  withAngles_ = type == voskSurveyCOGOTraverseTypeAngleRight;
  if (!withAngles_ && type != voskSurveyCOGOTraverseTypeBearing) return E_FAIL;
  // FindKnown passes over a failure to read the end point, which would make the traverse look
  // open. So its own result waits until the tools have been asked for anything left unread.
  tools_.BeginReading();
  const HRESULT known = FindKnown();
  RETURN_IF_FAILED(tools_.Unread());  // a known end would get another place
  RETURN_IF_FAILED(known);
  adjusts_ = end_ && adjustment != voskSurveyCOGOTraverseAdjustNone;

  RETURN_IF_FAILED(NewSetup(start_, voskSurveyTraverseRoleStartPoint, &setups_.emplace_back()));
  if (withAngles_) RETURN_IF_FAILED(OrientStart());
  if (end_) RETURN_IF_FAILED(NewSetup(end_, voskSurveyTraverseRoleEndPoint, &endSetup_));
  // The user is still at the last one. A form may have the next one ready behind it.
  const auto isEmpty = [&](const com::Ref<TraverseLeg>& leg) {
    return !leg->HasSizesOfNoArc() && !leg->Number(&ICOGOTraverseMeasurement::get_Distance) &&
           !leg->Number(withAngles_ ? &ICOGOTraverseMeasurement::get_Angle
                                    : &ICOGOTraverseMeasurement::get_Direction);
  };
  auto last = legs_.empty() ? legs_.end() : std::prev(legs_.end());
  // With four legs of which the fourth is empty, this makes the third the last. The third and
  // fourth are then left out if they aren't valid, while the first and second go to AddLeg in any
  // case. A single leg is its own last one, and without legs the loop doesn't run.
  if (legs_.size() > 1 && isEmpty(*last)) --last;
  for (auto at = legs_.begin(); at != legs_.end(); ++at) {
    const com::Ref<TraverseLeg>& leg = *at;
    VARIANT_BOOL valid = VARIANT_TRUE;
    // Sizes that make no arc aren't dropped quietly: the leg goes on to AddLeg, which can name
    // them as the reason for refusing it.
    if (at >= last && !leg->HasSizesOfNoArc()) leg->IsValid(&valid);
    if (valid) RETURN_IF_FAILED(AddLeg(leg));
  }
  if (withAngles_ && isClosed_) RETURN_IF_FAILED(CloseAngles());
  if (!end_ && !results_.empty()) {  // else its last leg counts as a sideshot
    // FindSetup is called for what it adds: a setup at the target of the last leg, with its sight
    // back if the traverse has angles.
    Setup* last = nullptr;
    RETURN_IF_FAILED(FindSetup(results_.back().point, &last));
  }

  RETURN_IF_FAILED(com::CreateObject(CLSID_PointSetupContainer, &container));
  for (const Setup& setup : setups_) RETURN_IF_FAILED(container->Insert(-1, setup.object));
  if (end_) RETURN_IF_FAILED(container->Insert(-1, endSetup_.object));
  RETURN_IF_FAILED(com::CreateObject(CLSID_TraverseMethod, &method_));
  RETURN_IF_FAILED(method_->put_PointSetupContainer(container));
  RETURN_IF_FAILED(method_->put_Method(end_ ? MethodOf(adjustment) : voskSurveyTraverseNoAdjustment));
  return method_->Compute();
}

// ---- what is known

// A coordinate of an earlier run beside it would pull the point away.
com::Ref<ISurveyCoordinate> TraverseRun::KnownPlace(const com::Ref<ISurveyPoint>& point) {
  if (!point || !tools_.IsPlacedElsewhere(point)) return nullptr;
  tools_.DeleteResult(point);
  return OneObject(tools_.CurrentCoordinate(point.As<IKVPoint>()));
}

HRESULT TraverseRun::FindKnown() {
  const HRESULT found = traverse_->get_StartPoint(startPoint_.Out());
  if (FAILED(found)) return common::MayBeReadLater(found) ? found : Explain(E_FAIL, IDS_INCOMPLETE);
  traverse_->get_EndPoint(endPoint_.Out());
  start_ = KnownPlace(startPoint_);
  if (!start_ || !tools_.PositionOf(startPoint_.As<IKVPoint>())) return Explain(E_FAIL, IDS_NO_START);
  if (!endPoint_) {
    for (const auto& leg : legs_) {
      com::Ref<ISurveyPoint> to;
      leg->get_ToPoint(to.Out());
      // A sideshot back to the start doesn't close the way. When a leg does, start_ and end_
      // become the same object through OneObject, but their setups stay separate.
      if (!leg->IsSideshot() && common::IsSameSurveyObject(to, startPoint_)) endPoint_ = startPoint_;
    }
  }
  end_ = KnownPlace(endPoint_);
  return S_OK;
}

bool TraverseRun::IsEnd(const com::Ref<ISurveyPoint>& point) const {
  return end_ && common::IsSameSurveyObject(point, endPoint_);
}

com::Ref<ISurveyCoordinate> TraverseRun::OneObject(const com::Ref<ISurveyCoordinate>& coordinate) {
  const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(coordinate.As<ISurveyObject>());
  // Two reads of one coordinate may give two objects. The one met first is kept under its ID and
  // class ID and answers for both, which FindSetup and CoordinateOf rely on when they compare
  // references. A null is passed on and not entered.
  return coordinate ? objects_.try_emplace({ids.id, ids.classId}, coordinate).first->second : nullptr;
}

com::Ref<ISurveyCoordinate> TraverseRun::CoordinateOf(const com::Ref<ISurveyPoint>& point,
                                                      TraverseLeg* leadingThere) {
  if (common::IsSameSurveyObject(point, startPoint_)) return start_;
  if (IsEnd(point)) return end_;
  // A point without a result is placed by its leg first, so that the engine has a coordinate to
  // write to. It is noted for TakeBack whatever came of that.
  if (leadingThere && !tools_.FindResult(point)) {
    leadingThere->Compute();
    placed_.push_back(point);
  }
  const auto coordinate = OneObject(tools_.FindResult(point).As<ISurveyCoordinate>());
  // A coordinate gets one entry, however many legs touch it, so Store handles it once. Its values
  // are read now because the engine will overwrite them.
  if (!coordinate || std::ranges::find(made_, coordinate, &NewCoordinate::coordinate) != made_.end()) {
    return coordinate;
  }
  NewCoordinate& made = made_.emplace_back(coordinate);
  return SUCCEEDED(common::ReadCoordinate(coordinate, &made.before)) ? coordinate : nullptr;
}

// ---- what the engine gets

HRESULT TraverseRun::NewSetup(const com::Ref<ISurveyCoordinate>& coordinate, int32_t role, Setup* setup) {
  com::Ref<IInstrumentSetup> instrument;
  setup->coordinate = coordinate;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PointSetup, &setup->object));
  RETURN_IF_FAILED(com::CreateObject(CLSID_InstrumentSetup, &instrument));
  RETURN_IF_FAILED(com::CreateObject(CLSID_MeasurementContainer, &setup->sights));
  RETURN_IF_FAILED(setup->object->SetSetup(instrument, 0));
  RETURN_IF_FAILED(setup->object->SetCoordinate(coordinate, role));
  return setup->object->put_Measurements(setup->sights);
}

HRESULT TraverseRun::AddSight(const Setup& setup, int32_t role, double angle, std::optional<double> distance,
                              const com::Ref<ISurveyCoordinate>& target,
                              com::Ref<IPolarMeasurement>* measurement) {
  com::Ref<IPolarMeasurement> sight;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PolarMeasurement, &sight));
  RETURN_IF_FAILED(sight->put_HzAngleType(voskSurveyHzAngleClockwise));
  RETURN_IF_FAILED(sight->put_HzAngle(com::Variant(angle)));
  RETURN_IF_FAILED(sight->put_VAngleType(voskSurveyVAngleZenith));
  // A zenith angle of a quarter turn makes the sight level, so slope and horizontal distance are
  // the same. A sight that gives a direction alone goes without a distance.
  RETURN_IF_FAILED(sight->put_VAngle(com::Variant(kPi / 2)));
  if (distance) RETURN_IF_FAILED(sight->put_SlopeDistance(com::Variant(*distance)));
  if (measurement) *measurement = sight;
  return setup.sights->Insert(-1, sight, role, target, 0);
}

// The zero of the readings points to where the given direction has it, not the coordinates.
HRESULT TraverseRun::OrientStart() {
  com::Ref<ISurveyPoint> backPoint;
  com::Ref<ISimpleMeasurement> measurement;
  traverse_->get_BacksightPoint(backPoint.Out());
  traverse_->get_BacksightMeasurement(measurement.Out());
  const auto direction = tools_.Measured(measurement, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  const auto from = tools_.PositionOf(voskSurveyCOGOTraverseRoleStartPoint);
  const auto back = tools_.PositionOf(voskSurveyCOGOTraverseRoleBacksightPoint);
  if (!direction || !from || !back || *from == *back) return Explain(E_FAIL, IDS_NO_BACKSIGHT);
  startDirection_ = *direction + tools_.Corrections().rotation;
  // With a direction of 1.50, a rotation of 0.02 and an azimuth of 1.55 between the coordinates,
  // the reading is 1.55 - 1.52 = 0.03. Reading 0 then lies at 1.52, from where the angle of the
  // first leg is counted.
  return AddSight(setups_.front(), voskSurveyMeasurementRoleOrientation,
                  common::Azimuth(*from, *back) - *startDirection_, {},
                  OneObject(tools_.CurrentCoordinate(backPoint.As<IKVPoint>())));
}

// The legs must follow the way: a station is the current setup, a new one, or the end once a leg
// has led there. After legs from 1 to 2 and from 2 to 3, a sideshot from 1 is refused, because the
// setup at 1 is no longer the last. The pointer handed out holds until the next setup is added,
// which may move the elements of setups_.
HRESULT TraverseRun::FindSetup(const com::Ref<ISurveyPoint>& station, Setup** setup) {
  if (isClosed_ && IsEnd(station)) {
    *setup = &endSetup_;
    return S_OK;
  }
  const com::Ref<ISurveyCoordinate> coordinate = CoordinateOf(station, nullptr);
  if (!coordinate) return E_FAIL;
  if (!isClosed_ && coordinate == setups_.back().coordinate) {
    *setup = &setups_.back();
    return S_OK;
  }
  if (std::ranges::find(setups_, coordinate, &Setup::coordinate) != setups_.end())
    return Refuse(IDS_TWICE, station);
  if (isClosed_) return Refuse(IDS_BEHIND_END, endPoint_);
  const com::Ref<ISurveyCoordinate> previous = setups_.back().coordinate;
  *setup = &setups_.emplace_back();
  RETURN_IF_FAILED(NewSetup(coordinate, voskSurveyTraverseRoleNewPoint, *setup));
  // With the sight back at reading 0, an angle to the right can go in unchanged as the reading of
  // the next sight. Bearings need no sight back.
  return withAngles_ ? AddSight(**setup, voskSurveyMeasurementRoleNetwork, 0, {}, previous) : S_OK;
}

HRESULT TraverseRun::AddLeg(const com::Ref<TraverseLeg>& leg) {
  com::Ref<ISurveyPoint> from, to;
  Setup* setup = nullptr;
  Result result;
  voskSurveyCOGOTraverseMeasType type;
  leg->get_MeasurementType(&type);
  leg->get_FromPoint(from.Out());
  leg->get_ToPoint(to.Out());
  if (!from || !to) return E_FAIL;
  if (type != voskSurveyCOGOTraverseMeasTypeTraverse && type != voskSurveyCOGOTraverseMeasTypeSideshot) {
    return E_FAIL;
  }
  RETURN_IF_FAILED(FindSetup(from, &setup));
  // Such a leg gives no sight and no result, and gaps in it aren't refused. Unless it is a
  // sideshot it still closes the way, so that later legs from the end find endSetup_.
  if (IsEnd(to) && !adjusts_) {  // nothing depends on this leg; the end looks back to where it began
    isClosed_ |= !leg->IsSideshot();
    return S_OK;
  }
  const auto angle = leg->Number(withAngles_ ? &ICOGOTraverseMeasurement::get_Angle
                                             : &ICOGOTraverseMeasurement::get_Direction);
  const auto distance = leg->Number(&ICOGOTraverseMeasurement::get_Distance);
  const int fault = leg->HasSizesOfNoArc() ? IDS_NO_ARC : IDS_LEG_INCOMPLETE;
  if (!angle || !distance) return Refuse(fault, to);
  // The legs passed over here still need an angle and a distance, as that check comes first. They
  // leave before CoordinateOf could place their targets, so there is nothing to take back for
  // them.
  if (leg->IsSideshot() && traverse_->LeadsToKnown(leg.get())) return S_OK;
  if (traverse_->ChecksAStation(leg.get())) return S_OK;  // the engine would take it for one of the way
  if (!(*distance > 0)) return Refuse(fault, to);         // the engine would miss a vertical angle, too
  result.point = to;
  result.coordinate = CoordinateOf(to, leg);
  if (!result.coordinate) return E_FAIL;
  const int32_t role =
      leg->IsSideshot() ? voskSurveyMeasurementRoleSideshot : voskSurveyMeasurementRoleNetwork;
  RETURN_IF_FAILED(AddSight(*setup, role, *angle, *distance, result.coordinate, &result.measurement));
  if (leg->IsSideshot()) return S_OK;
  // The leg that closes the way is still counted, as isClosed_ changes only below; legs after it
  // aren't. So the angles run from the start to the end, as CloseAngles needs them.
  if (!isClosed_) angles_.push_back(*angle);
  results_.push_back(std::move(result));
  isClosed_ |= IsEnd(to);
  return S_OK;
}

// Back along the last leg as its azimuth was carried, which no adjustment changes. A foresight that is a
// station, too, lies where others have placed it, or each computation would turn the traverse after its own
// result.
HRESULT TraverseRun::CloseAngles() {
  com::Ref<ISurveyPoint> forePoint;
  com::Ref<ISimpleMeasurement> measurement;
  com::Ref<ISurveyCoordinate> fore;
  RETURN_IF_FAILED(
      AddSight(endSetup_, voskSurveyMeasurementRoleOrientation, 0, {}, setups_.back().coordinate));
  if (!adjusts_) return S_OK;
  traverse_->get_ForesightPoint(forePoint.Out());
  traverse_->get_ForesightMeasurement(measurement.Out());
  const auto direction = tools_.Measured(measurement, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  const auto place = tools_.PositionElsewhere(forePoint), end = tools_.PositionOf(endPoint_.As<IKVPoint>());
  if (!direction || !place || place == end) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyCoordinate, &fore));
  RETURN_IF_FAILED(fore->put_Easting(com::Variant(place->x)));
  RETURN_IF_FAILED(fore->put_Northing(com::Variant(place->y)));
  // Both values are there: OrientStart has set the direction or failed, and with an adjustment the
  // way closes only after a leg has added its angle.
  const double first = *startDirection_ + angles_.front();
  const double back = common::CarryAzimuths(first, std::span(angles_).subspan(1)).back() + kPi;
  // If the last leg arrives with azimuth 1.00, the sight back lies at 1.00 + pi = 4.14. A
  // foresight direction of 5.00 without rotation then gives a reading of 0.86, counted from the
  // sight back with its reading 0.
  const double reading = common::NormalAzimuth(*direction + tools_.Corrections().rotation - back);
  return AddSight(endSetup_, voskSurveyMeasurementRoleOrientation, reading, {}, fore);
}

// ---- the way back

void TraverseRun::TakeBack() {
  const com::ExpectedFailure keepTheReason;
  // Points that had a result before their leg was asked aren't in this list and keep theirs.
  for (const com::Ref<ISurveyPoint>& point : placed_) tools_.DeleteResult(point);
}

// What came out as it was isn't stored again: nothing that follows from it gets out of date.
HRESULT TraverseRun::Store() {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyObjectSketch> sketch;
  RETURN_IF_FAILED(traverse_->get_Survey(survey.Out()));
  RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(dataset->CreateSketch(sketch.Out()));
  for (const NewCoordinate& made : made_) {
    common::CoordinateValues now;
    const auto object = made.coordinate.As<ISurveyObject>();
    RETURN_IF_FAILED(common::ReadCoordinate(made.coordinate, &now));
    if (now == made.before) continue;
    RETURN_IF_FAILED(object->Store());
    RETURN_IF_FAILED(sketch->AddObject(object));
  }
  return sketch->Update(nullptr);
}

// Sideshots don't appear here, as AddLeg keeps results of traverse legs alone. Residuals are read
// from the measurements, so the engine must have run; without polar residuals those fields keep
// their initial values.
std::vector<ResultRecord> TraverseRun::Results() const {
  std::vector<ResultRecord> records;
  for (const Result& result : results_) {
    com::Ref<IUnknown> residuals;
    ResultRecord record{.point = common::GetSurveyObjectIDs(result.point).id,
                        .coordinate = common::GetSurveyObjectIDs(result.coordinate.As<ISurveyObject>()).id};
    result.measurement->get_HzAngle(&record.angle);
    result.measurement->get_VAngle(&record.zenith);
    result.measurement->get_SlopeDistance(&record.distance);
    result.measurement.As<ISurveyResults>()->get_Results(residuals.Out());
    if (const auto polar = residuals.As<IResidualPolarMeasurement>()) {
      polar->get_ResidualHzAngle(&record.angleResidual);
      polar->get_ResidualHorizontalDist(&record.distanceResidual);
    }
    records.push_back(std::move(record));
  }
  return records;
}

}  // namespace linework
