#include "linecraft/traverse/sight.h"

#include <cmath>

#include "common/constructions/survey_plane.h"
#include "common/objects/survey_objects.h"
#include "common/packages/ground_to_grid.h"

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

std::optional<double> Sight::Azimuth() const {
  const com::Ref<ISurvey> survey = session_->tool->survey();
  const auto from = common::CurrentPosition(survey, station().As<IKVPoint>()),
             to = common::CurrentPosition(survey, target().As<IKVPoint>());
  if (!from || !to) return {};
  return common::NormalAzimuth(common::Azimuth(*from, *to) - common::GetGroundToGrid(survey).rotation);
}

bool Sight::IsAsGiven(double azimuth) const {
  constexpr double kSame = 1e-9;
  const com::Variant given = session_->ToSI(direction(), voskSurveyUOMDirection);
  return given.vt == VT_R8 && std::abs(std::remainder(given.dblVal - azimuth, 2 * std::numbers::pi)) < kSame;
}

bool Sight::FollowsPoints() const {
  const auto azimuth = Azimuth();
  return !direction() || (azimuth && IsAsGiven(*azimuth)) || Changed();
}

com::Ref<ISurveyPoint> Sight::Changed() const {
  const com::Ref<ISurveyObject> its = measurement();
  const auto azimuth = Azimuth();
  int32_t given = 0;
  if (!direction() || !azimuth || IsAsGiven(*azimuth) || FAILED(its->get_LatestModified(&given)))
    return nullptr;
  const auto isNewer = [&](ISurveyObject* object) {
    int32_t changed = 0;
    return object && SUCCEEDED(object->get_LatestModified(&changed)) && changed > given;
  };
  for (const com::Ref<ISurveyPoint>& point : {target(), station()}) {
    com::Ref<IKVCoordinate> current;
    VARIANT_BOOL fixed = VARIANT_FALSE;
    // What the traverse places itself changes with each run.
    if (common::FindCoordinateFrom(session_->tool->computation, point.As<ISurveyObject>())) continue;
    point.As<IKVPoint>()->GetCurrentCoordinate(session_->tool->survey(), current.Out(), &fixed);
    // The point itself, too: it may have gone back to an older coordinate.
    if (isNewer(point) || isNewer(current.As<ISurveyObject>())) return point;
  }
  return nullptr;
}

HRESULT Sight::Write(ISurveyEditorSketch* sketch,
                     const std::function<HRESULT(ISurveyObject* measurement)>& write) {
  com::Ref<ISurveyObject> its = measurement();
  if (!its) {
    RETURN_IF_FAILED(session_->NewMeasurement(voskSurveyCOGOMeasurementDirection, &its));
    RETURN_IF_FAILED(its.As<ICOGOSimpleMeas>()->putref_FirstPoint(station()));
  }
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
  const auto azimuth = Azimuth();
  if (!azimuth) return S_OK;
  return PutDirection(sketch, session_->ToUI(com::Variant(*azimuth), voskSurveyUOMDirection));
}

}  // namespace linecraft
