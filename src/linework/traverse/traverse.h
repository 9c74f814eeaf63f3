#pragma once

#include "com/events.h"
#include "common/packages/package_object.h"
#include "idl/fieldstore_private.h"
#include "linework/traverse/traverse_leg.h"

namespace linework {

// The legs in the order in which they were measured.
class TraverseSequence final : public com::Object<TraverseSequence, ICOGOTraverseMeasurementSequence> {
 public:
  ~TraverseSequence() { Attach(nullptr); }
  void Attach(Traverse* traverse);  // null: it is gone; somebody may still hold legs

  HRESULT Read(IStream* stream);  // null: no legs
  std::vector<LegRecord> Records() const;
  std::vector<int32_t> Targets() const;  // of these legs, by their ids
  const std::vector<com::Ref<TraverseLeg>>& legs() const { return legs_; }
  // Each leg starts where the last one that isn't a sideshot ended, with that one's station behind it.
  void Chain();
  // Whether another leg places its target, so that this one only checks it: of several legs the first.
  bool ChecksAStation(TraverseLeg* leg) const;

  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_Measurement(int32_t Index, ICOGOTraverseMeasurement** Measurement) override;
  HRESULT NewMeasurement(int32_t Index, ICOGOTraverseMeasurement** Measurement) override;
  HRESULT RemoveMeasurement(int32_t Index) override;
  HRESULT Clear() override;

 private:
  HRESULT NewLeg(com::Ref<TraverseLeg>* leg);
  bool IsIndex(int32_t index) const { return index >= 0 && index < static_cast<int32_t>(legs_.size()); }

  Traverse* traverse_ = nullptr;
  std::vector<com::Ref<TraverseLeg>> legs_;
};

// A chain of legs from a known point, to another one or into the open. The survey engine adjusts it; see
// traverse_run.h.
//
// The relations to points and measurements follow from its four named points and its legs: they are worked
// out anew after each change.
class Traverse final
    : public common::PackageComputation<Traverse, ISurveyObjectName, ICOGOTraverse, ICOGOTraverseResults,
                                        IComputationSettings, com::EventSource<ICOGOComputationEvents>> {
 public:
  ~Traverse();
  HRESULT FinalConstruct();

  // ---- for its legs
  ComputationTools& tools() { return tools_; }
  HRESULT FindClass(bool composite, com::Ref<ISurveyClass>* found);
  HRESULT OnLegsChanged();
  // Whether its target has a place that doesn't come from here: the start, an end that has one, and what a
  // sideshot checks of the points that the traverse is oriented by.
  bool LeadsToKnown(TraverseLeg* leg);
  bool ChecksAStation(TraverseLeg* leg) const { return sequence_ && sequence_->ChecksAStation(leg); }

  // ---- as a survey object
  HRESULT get_ObjectName(BSTR* ObjectName) override { return get_Name(ObjectName); }
  HRESULT IsDirty(VARIANT_BOOL* IsDirty) override;
  HRESULT Store() override;
  HRESULT Delete() override;
  HRESULT CheckState(int32_t StateMask, int32_t* State) override;
  // S_FALSE: it is valid, but people should know what the thread's error tells.
  HRESULT Compute(ISurveyObjectSet* ModifiedObjects, voskSurveyComputationStateFlag* State) override;
  // Directions that were taken from their points lead to these still.
  HRESULT SettingsChanged(double Turned) override;

  // ---- properties
  HRESULT put_Name(BSTR Name) override { return PutText(voskSurveyCOGOTraverseName, Name); }
  HRESULT get_Name(BSTR* Name) override { return GetText(voskSurveyCOGOTraverseName, Name); }
  HRESULT put_Date(VARIANT Date) override {
    return row_->put_Value(voskSurveyCOGOTraverseCreationDate, Date);
  }
  HRESULT get_Date(VARIANT* Date) override;
  HRESULT put_Comment(BSTR Comment) override { return PutText(voskSurveyCOGOTraverseComment, Comment); }
  HRESULT get_Comment(BSTR* Comment) override { return GetText(voskSurveyCOGOTraverseComment, Comment); }
  HRESULT put_TraverseType(voskSurveyCOGOTraverseType TraverseType) override {
    return tools_.PutOption(voskSurveyCOGOTraverseAngleType, TraverseType);
  }
  HRESULT get_TraverseType(voskSurveyCOGOTraverseType* TraverseType) override;
  HRESULT put_AdjustmentMethod(voskSurveyCOGOTraverseAdjustmentMethod AdjustmentMethod) override {
    return tools_.PutOption(voskSurveyCOGOTraverseAdjustementMethod, AdjustmentMethod);
  }
  HRESULT get_AdjustmentMethod(voskSurveyCOGOTraverseAdjustmentMethod* AdjustmentMethod) override;
  HRESULT put_MisclosureLimit(VARIANT MisclosureLimit) override {
    return row_->put_Value(voskSurveyCOGOTraverseMisclosureLimit, MisclosureLimit);
  }
  HRESULT get_MisclosureLimit(VARIANT* MisclosureLimit) override {
    return row_->get_Value(voskSurveyCOGOTraverseMisclosureLimit, MisclosureLimit);
  }
  HRESULT put_RelErrorLimit(VARIANT RelErrorLimit) override {
    return row_->put_Value(voskSurveyCOGOTraverseRelErrorLimit, RelErrorLimit);
  }
  HRESULT get_RelErrorLimit(VARIANT* RelErrorLimit) override {
    return row_->get_Value(voskSurveyCOGOTraverseRelErrorLimit, RelErrorLimit);
  }
  HRESULT put_StdDevAngle(VARIANT StdDevAngle) override {
    return row_->put_Value(voskSurveyCOGOTraverseStdDevAngle, StdDevAngle);
  }
  HRESULT get_StdDevAngle(VARIANT* StdDevAngle) override {
    return row_->get_Value(voskSurveyCOGOTraverseStdDevAngle, StdDevAngle);
  }
  HRESULT put_StdDevDistance(VARIANT StdDevDistance) override {
    return row_->put_Value(voskSurveyCOGOTraverseStdDevDistance, StdDevDistance);
  }
  HRESULT get_StdDevDistance(VARIANT* StdDevDistance) override {
    return row_->get_Value(voskSurveyCOGOTraverseStdDevDistance, StdDevDistance);
  }

  // ---- points and measurements
  HRESULT put_StartPoint(ISurveyPoint* StartPoint) override;
  HRESULT get_StartPoint(ISurveyPoint** StartPoint) override {
    return tools_.GetPoint(voskSurveyCOGOTraverseRoleStartPoint, StartPoint);
  }
  HRESULT put_BacksightMeasurement(ISimpleMeasurement* BacksightMeasurement) override;
  HRESULT get_BacksightMeasurement(ISimpleMeasurement** BacksightMeasurement) override;
  HRESULT get_BacksightPoint(ISurveyPoint** BacksightPoint) override {
    return tools_.GetPoint(voskSurveyCOGOTraverseRoleBacksightPoint, BacksightPoint);
  }
  HRESULT put_EndPoint(ISurveyPoint* EndPoint) override;
  HRESULT get_EndPoint(ISurveyPoint** EndPoint) override {
    return tools_.GetPoint(voskSurveyCOGOTraverseRoleEndPoint, EndPoint);
  }
  HRESULT get_ForesightPoint(ISurveyPoint** ForesightPoint) override {
    return tools_.GetPoint(voskSurveyCOGOTraverseRoleForesightPoint, ForesightPoint);
  }
  HRESULT put_ForesightMeasurement(ISimpleMeasurement* ForesightMeasurement) override;
  HRESULT get_ForesightMeasurement(ISimpleMeasurement** ForesightMeasurement) override;
  HRESULT get_MeasSequence(ICOGOTraverseMeasurementSequence** MeasSequence) override;

  // ---- results
  HRESULT get_TotalSideLength(double* TotalSideLength) override {
    return GetNumber(&ITraverseMethod::get_TotalSideLength, TotalSideLength);
  }
  HRESULT get_MisclosureEast(double* MisclosureEast) override {
    return GetNumber(&ITraverseMethod::get_MisclosureEast, MisclosureEast);
  }
  HRESULT get_MisclosureNorth(double* MisclosureNorth) override {
    return GetNumber(&ITraverseMethod::get_MisclosureNorth, MisclosureNorth);
  }
  HRESULT get_MisclosureHeight(double* MisclosureHeight) override {
    return GetNumber(&ITraverseMethod::get_MisclosureHeight, MisclosureHeight);
  }
  HRESULT get_MisclosureDistance(double* MisclosureDistance) override {
    return GetNumber(&ITraverseMethod::get_MisclosureDistance, MisclosureDistance);
  }
  HRESULT get_MisclosureDirection(double* MisclosureDirection) override {
    return GetNumber(&ITraverseMethod::get_MisclosureDirection, MisclosureDirection);
  }
  HRESULT get_MisclosureRatio(double* MisclosureRatio) override {
    return GetNumber(&ITraverseMethod::get_MisclosureRatio, MisclosureRatio);
  }
  HRESULT get_AdjustedArea(double* AdjustedArea) override {
    return GetNumber(&ITraverseMethod::get_AdjustedArea, AdjustedArea);
  }
  HRESULT get_MeasurementResults(IEnumCOGOMeasurementResult** MeasurementResults) override;

 private:
  // A measurement from one of the named points to the point behind it.
  struct Sight {
    int32_t measurementRole, pointRole, targetRole;
  };
  static constexpr Sight kBacksight = {voskSurveyCOGOTraverseRoleBacksightSegment,
                                       voskSurveyCOGOTraverseRoleStartPoint,
                                       voskSurveyCOGOTraverseRoleBacksightPoint};
  static constexpr Sight kForesight = {voskSurveyCOGOTraverseRoleForesightSegment,
                                       voskSurveyCOGOTraverseRoleEndPoint,
                                       voskSurveyCOGOTraverseRoleForesightPoint};

  HRESULT PutText(int32_t field, BSTR text) { return row_->put_Value(field, com::Variant(com::View(text))); }
  HRESULT GetText(int32_t field, BSTR* text);
  HRESULT GetNumber(HRESULT (ITraverseMethod::*get)(double*), double* number);
  HRESULT PutNamedPoint(const Sight& sight, ISurveyPoint* point);
  HRESULT PutSight(const Sight& sight, ISimpleMeasurement* measurement);
  HRESULT Replace(int32_t role, ISurveyPoint* point);

  bool IsKnown(ISurveyPoint* point);
  bool HasLostPoint();  // one that it needs has no place any more; the end is a new point then
  // Whether the last computation had a place to close the angles with. Nothing: no measurement leads there.
  std::optional<bool> ReadForesight(common::SurveyObjectIDs* measurement);
  bool HasForesight();
  std::vector<com::Ref<ISurveyPoint>> NewPoints() const;
  HRESULT TellRemarks();
  // The target of a direction that was given before its points moved, if that matters so far from the start.
  com::Ref<IKVPoint> WhatTurns();
  bool ExceedsLimits();  // as it was measured
  HRESULT Load();        // the legs, when they aren't those of the row
  bool IsLoaded() const { return sequence_ && isLoaded_ && version_ == tools_.Version(); }
  bool HasChangedLegs() const;
  HRESULT RelatePoints();
  HRESULT RelateMeasurements();
  void Forget(ISurveyPoint* point);  // one that no longer belongs here

  com::Borrowed<IRelsEdit> relations_;
  com::Borrowed<IComputationSettings> settings_;
  ComputationTools tools_;
  com::Ref<TraverseSequence> sequence_;  // null when deleted
  bool isLoaded_ = false;
  ComputationTools::RowVersion version_ = ComputationTools::kNoVersion;  // that the legs belong to
  std::vector<LegRecord> storedLegs_;
  std::vector<int32_t> storedTargets_;  // kept by the measurements; with the row they count as its change
  com::Ref<ITraverseMethod> method_;    // of the last success, which may have been undone
};

}  // namespace linework
