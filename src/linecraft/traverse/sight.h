#pragma once

#include "common/constructions/measured_traverse.h"
#include "linecraft/traverse/traverse_session.h"

namespace linecraft {

// A traverse's backsight or foresight, as people choose its point and give its direction.
//
// What changes something belongs into an operation that stores the traverse at its end.
class Sight {
 public:
  enum Kind { kBack, kFore };
  Sight(TraverseSession* session, Kind kind) : session_(session), kind_(kind) {}

  com::Ref<ISurveyPoint> station() const;
  com::Ref<ISurveyPoint> target() const;
  std::optional<double> direction() const;  // in the user's unit
  bool FollowsPoints() const;
  bool HasMoved() const { return Read().hasMoved; }  // one of its points, since the direction was given

  HRESULT PutTarget(ISurveyEditorSketch* sketch, ISurveyPoint* target);
  HRESULT PutDirection(ISurveyEditorSketch* sketch, std::optional<double> inUI);
  HRESULT TakeFromPoints(ISurveyEditorSketch* sketch);  // nothing happens where one has no place

 private:
  com::Ref<ISimpleMeasurement> measurement() const;
  HRESULT Write(ISurveyEditorSketch* sketch, const std::function<HRESULT(ISurveyObject* measurement)>& write);
  common::TraverseSight Read() const { return common::ReadSight(session_->traverse, kind_ == kBack); }

  TraverseSession* session_;
  Kind kind_;
};

}  // namespace linecraft
