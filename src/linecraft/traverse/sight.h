#pragma once

#include "linecraft/traverse/traverse_session.h"

namespace linecraft {

// The backsight at the start of a traverse with angles, or the foresight at its end: a direction that is
// given to a point. As long as nobody gives another one, it is what the points' places say.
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
  // The one that has changed since the direction was given, or taken from where both were: nobody can tell
  // which of the two. Null: neither has, or they lie as the direction says.
  com::Ref<ISurveyPoint> Changed() const;

  HRESULT PutTarget(ISurveyEditorSketch* sketch, ISurveyPoint* target);
  HRESULT PutDirection(ISurveyEditorSketch* sketch, std::optional<double> inUI);
  HRESULT TakeFromPoints(ISurveyEditorSketch* sketch);  // nothing happens where one has no place

 private:
  com::Ref<ISimpleMeasurement> measurement() const;
  HRESULT Write(ISurveyEditorSketch* sketch, const std::function<HRESULT(ISurveyObject* measurement)>& write);
  std::optional<double> Azimuth() const;  // as it would have to be given; radians
  bool IsAsGiven(double azimuth) const;

  TraverseSession* session_;
  Kind kind_;
};

}  // namespace linecraft
