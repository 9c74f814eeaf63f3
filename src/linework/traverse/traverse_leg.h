#pragma once

#include <array>

#include "com/object.h"
#include "linework/computation_tools.h"
#include "linework/records.h"

namespace linework {

class Traverse;

// A leg or sideshot: points and measurements that are stored themselves, and what they mean together.
// Straight, or an arc given by two of its sizes and the direction of its tangent, its chord or the way to its
// centre.
//
// The station and the one before it come from the traverse. Measurements lead from the station to the target;
// they take over points as soon as these are stored.
class TraverseLeg final : public com::Object<TraverseLeg, ICOGOTraverseMeasurement> {
 public:
  // ---- for the traverse
  void Attach(Traverse* traverse) { traverse_ = traverse; }  // null: it is gone
  void MoveTo(const com::Ref<ISurveyPoint>& station, const com::Ref<ISurveyPoint>& back);
  bool IsSideshot() const { return type_ != voskSurveyCOGOTraverseMeasTypeTraverse; }
  bool IsStored() const { return isStored_; }
  bool HasSizesOfNoArc() const;  // such as a chord above twice the radius
  HRESULT Read(const LegRecord& record);
  LegRecord Record() const;
  HRESULT StoreChanges();  // of its measurements
  // Stored measurements with their roles in the traverse.
  struct Related {
    com::Ref<ISurveyObject> object;
    int32_t role;
  };
  std::vector<Related> Measurements() const;
  std::optional<double> Number(HRESULT (ICOGOTraverseMeasurement::*get)(VARIANT*));

  // ---- what it is
  HRESULT get_TraverseType(voskSurveyCOGOTraverseType* TraverseType) override;
  HRESULT put_MeasurementType(voskSurveyCOGOTraverseMeasType MeasurementType) override;
  HRESULT get_MeasurementType(voskSurveyCOGOTraverseMeasType* MeasurementType) override;
  HRESULT get_FromPoint(ISurveyPoint** FromPoint) override;
  HRESULT put_ToPoint(ISurveyPoint* ToPoint) override;
  HRESULT get_ToPoint(ISurveyPoint** ToPoint) override;
  HRESULT put_RefDirectionType(voskSurveyCOGOTraverseRefDirType RefDirectionType) override;
  HRESULT get_RefDirectionType(voskSurveyCOGOTraverseRefDirType* RefDirectionType) override;
  HRESULT put_RefAngle(VARIANT RefAngle) override;
  HRESULT get_RefAngle(VARIANT* RefAngle) override;
  HRESULT SetMeasurement1(voskSurveyCOGOTraverseCurveParamType Type, IUnknown* Measurement) override;
  HRESULT GetMeasurement1(voskSurveyCOGOTraverseCurveParamType* Type, IUnknown** Measurement) override;
  HRESULT SetMeasurement2(voskSurveyCOGOTraverseCurveParamType Type, IUnknown* Measurement) override;
  HRESULT GetMeasurement2(voskSurveyCOGOTraverseCurveParamType* Type, IUnknown** Measurement) override;
  HRESULT put_Solution(voskSurveyCOGOCircularCurveSolutionType Solution) override;
  HRESULT get_Solution(voskSurveyCOGOCircularCurveSolutionType* Solution) override;

  // ---- what follows from that
  HRESULT get_Direction(VARIANT* Direction) override;
  HRESULT get_Angle(VARIANT* Angle) override;
  HRESULT get_Distance(VARIANT* Distance) override;
  HRESULT get_Shape(IHostGeometry** Shape) override;  // between the points as they are on the map

  HRESULT IsNew(VARIANT_BOOL* IsNew) override;
  HRESULT IsValid(VARIANT_BOOL* IsValid) override;
  HRESULT Store(IHostEnvelope* InvalidArea) override;
  HRESULT Compute() override;

 private:
  struct Parameter {
    int32_t type = voskSurveyCOGOTraverseCurveTypeNone;
    com::Ref<ISurveyObject> measurement;
  };

  bool IsStraight() const { return parameters_[0].type == voskSurveyCOGOTraverseCurveTypeDI; }
  bool IsBearing() const;
  ComputationTools* Tools() const;
  HRESULT SetParameter(std::size_t index, int32_t type, IUnknown* measurement);
  HRESULT GetParameter(std::size_t index, voskSurveyCOGOTraverseCurveParamType* type, IUnknown** measurement);
  int CountNewStations() const;
  void TakeOverPoints();
  HRESULT NewSegment(voskSurveyCOGOMeasurementType type, com::Ref<ICOGOSimpleMeas>* segment);
  HRESULT CreateReference();  // the measurement that the reference angle is kept in
  HRESULT LeadToTarget();
  com::Ref<IUnknown> Reference(int32_t* field, voskSurveyUOMType* type) const;

  std::optional<double> SizeOf(const Parameter& parameter) const;
  std::optional<geometry::ArcSizes> ArcSizes() const;
  // From the reference direction to the chord.
  std::optional<double> Turn() const;
  std::optional<double> BackAzimuth() const;
  HRESULT ReadAngle(bool asBearing, VARIANT* value);

  Traverse* traverse_ = nullptr;
  com::Ref<ISurveyPoint> from_, to_, back_;
  com::Ref<ICOGOCompositeMeas> angle_;   // angle to the right, from `back_`
  com::Ref<ICOGOSimpleMeas> direction_;  // of an arc in a bearing traverse
  int32_t type_ = voskSurveyCOGOTraverseMeasTypeTraverse;
  int32_t referenceType_ = voskSurveyCOGOTraverseRefDirTypeNone;
  int32_t solution_ = voskSurveyCOGOCircularCurveLeftSolution;
  std::array<Parameter, 2> parameters_;
  bool isStored_ = false;
  int newStations_ = 0;  // which its measurements don't know yet
};

}  // namespace linework
