/*
 * Reads and changes one of a traverse's two sights, each held as a direction measurement from a
 * station to a target. The kind decides at each access which end, point and measurement of the
 * session's traverse is meant, so nothing is cached here. Changes run through Write, which makes
 * the measurement when there is none, stores it and gives it to the traverse; the caller's
 * operation then has to store the traverse.
 */
#include "linecraft/traverse/sight.h"

namespace linecraft {

com::Ref<ISurveyPoint> Sight::station() const {
  com::Ref<ISurveyPoint> point;
  kind_ == kBack ? session_->traverse->get_StartPoint(point.Out())
                 : session_->traverse->get_EndPoint(point.Out());
  return point;
}

com::Ref<ISurveyPoint> Sight::target() const {
  com::Ref<ISurveyPoint> point;
  kind_ == kBack ? session_->traverse->get_BacksightPoint(point.Out())
                 : session_->traverse->get_ForesightPoint(point.Out());
  return point;
}

com::Ref<ISimpleMeasurement> Sight::measurement() const {
  com::Ref<ISimpleMeasurement> found;
  kind_ == kBack ? session_->traverse->get_BacksightMeasurement(found.Out())
                 : session_->traverse->get_ForesightMeasurement(found.Out());
  return found;
}

std::optional<double> Sight::direction() const {
  com::Variant value;
  const com::Ref<ISurveyObject> its = measurement();
  if (!its ||
      FAILED(session_->tool->units.ReadInUserUnit(its, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection,
                                                  &value)) ||
      value.vt != VT_R8)
    return {};
  return value.dblVal;
}

// A direction given by hand is kept only while its points stay where they were. One that is
// absent, came from the points or is outdated may be replaced when a point changes.
bool Sight::FollowsPoints() const {
  const common::TraverseSight its = Read();
  return !direction() || its.IsFromPoints() || its.hasMoved;
}

HRESULT Sight::Write(ISurveyEditorSketch* sketch,
                     const std::function<HRESULT(ISurveyObject* measurement)>& write) {
  com::Ref<ISurveyObject> its = measurement();
  // A new measurement starts at the station. Its target may still be missing, as when only a
  // direction was typed.
  if (!its) {
    RETURN_IF_FAILED(session_->NewMeasurement(voskSurveyCOGOMeasurementDirection, &its));
    RETURN_IF_FAILED(its.As<ICOGOSimpleMeas>()->putref_FirstPoint(station()));
  }
  // A write that fails ends here: the measurement is neither stored nor given to the traverse.
  RETURN_IF_FAILED(write(its));
  RETURN_IF_FAILED(sketch->StoreObject(its));
  const auto put = its.As<ISimpleMeasurement>();
  return kind_ == kBack ? session_->traverse->put_BacksightMeasurement(put)
                        : session_->traverse->put_ForesightMeasurement(put);
}

HRESULT Sight::PutTarget(ISurveyEditorSketch* sketch, ISurveyPoint* target) {
  return Write(sketch, [&](ISurveyObject* its) {
    return com::Query<ICOGOSimpleMeas>(its)->putref_SecondPoint(target);
  });
}

HRESULT Sight::PutDirection(ISurveyEditorSketch* sketch, std::optional<double> inUI) {
  return Write(sketch, [&](ISurveyObject* its) {
    if (!inUI) return its->put_Value(voskSurveyCOGOSimpleMeasDir, com::Variant::Null());
    com::Variant value(*inUI);
    return session_->tool->units.WriteInUserUnit(its, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection,
                                                 value);
  });
}

HRESULT Sight::TakeFromPoints(ISurveyEditorSketch* sketch) {
  const auto azimuth = Read().azimuth;
  if (!azimuth) return S_OK;
  // The azimuth is in SI units and PutDirection wants the user's, hence the conversion.
  return PutDirection(sketch, session_->ToUI(com::Variant(*azimuth), voskSurveyUOMDirection));
}

}  // namespace linecraft
