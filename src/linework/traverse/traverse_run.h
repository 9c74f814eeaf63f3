// One computation of a traverse: its legs as the survey engine takes them, and the way back.
//
// The engine gets a setup for each station, the end last, and the very coordinates of the points, which it
// writes to. In a traverse with angles each setup is oriented: the first by its backsight, the others by a
// sight back with reading 0, the last one by its foresight as well.
//
// What is known: the start and the end, when that has a place of its own. A leg back to the start ends the
// traverse there. Without an end there is nothing to adjust to.
#pragma once

#include <map>

#include "linework/traverse/traverse_leg.h"

namespace linework {

class TraverseRun {
 public:
  TraverseRun(Traverse* traverse, ComputationTools* tools, const std::vector<com::Ref<TraverseLeg>>& legs)
      : traverse_(traverse), tools_(*tools), legs_(legs) {}

  HRESULT Compute();
  void TakeBack();  // after a failure: the coordinates that points had got for it
  HRESULT Store();  // the new coordinates; points get theirs
  const com::Ref<ITraverseMethod>& method() const { return method_; }
  std::vector<ResultRecord> Results() const;  // of the legs

 private:
  struct Setup {
    com::Ref<ISurveyCoordinate> coordinate;
    com::Ref<IPointSetup> object;
    com::Ref<IMeasurementContainer> sights;
  };
  struct NewCoordinate {
    com::Ref<ISurveyCoordinate> coordinate;
    common::CoordinateValues before;
  };
  struct Result {
    com::Ref<IPolarMeasurement> measurement;
    com::Ref<ISurveyPoint> point;
    com::Ref<ISurveyCoordinate> coordinate;
  };

  HRESULT FindKnown();
  com::Ref<ISurveyCoordinate> KnownPlace(const com::Ref<ISurveyPoint>& point);
  // The engine knows coordinates by identity: one object for each.
  com::Ref<ISurveyCoordinate> OneObject(const com::Ref<ISurveyCoordinate>& coordinate);
  com::Ref<ISurveyCoordinate> CoordinateOf(const com::Ref<ISurveyPoint>& point, TraverseLeg* leadingThere);
  bool IsEnd(const com::Ref<ISurveyPoint>& point) const;

  HRESULT NewSetup(const com::Ref<ISurveyCoordinate>& coordinate, int32_t role, Setup* setup);
  HRESULT AddSight(const Setup& setup, int32_t role, double angle, std::optional<double> distance,
                   const com::Ref<ISurveyCoordinate>& target,
                   com::Ref<IPolarMeasurement>* measurement = nullptr);
  HRESULT FindSetup(const com::Ref<ISurveyPoint>& station, Setup** setup);
  HRESULT OrientStart();
  HRESULT AddLeg(const com::Ref<TraverseLeg>& leg);
  HRESULT CloseAngles();

  Traverse* traverse_;
  ComputationTools& tools_;
  const std::vector<com::Ref<TraverseLeg>>& legs_;

  bool withAngles_ = false, adjusts_ = false;
  com::Ref<ISurveyPoint> startPoint_, endPoint_;
  com::Ref<ISurveyCoordinate> start_, end_;  // no end: open
  std::optional<double> startDirection_;     // of the backsight
  std::vector<Setup> setups_;                // without the end
  Setup endSetup_;
  std::vector<double> angles_;  // of the legs, to carry their azimuths
  bool isClosed_ = false;       // a leg has led to the end
  std::map<std::pair<int32_t, int32_t>, com::Ref<ISurveyCoordinate>> objects_;
  std::vector<NewCoordinate> made_;
  std::vector<com::Ref<ISurveyPoint>> placed_;  // that had no result before
  std::vector<Result> results_;
  com::Ref<ITraverseMethod> method_;
};

}  // namespace linework
