// ITacmoComputation: the parts of a computation, kept as relations of its row. They are read from there at
// the first question, and again after an undo or an aborted operation; what others change in the relations is
// seen after RefreshData. Edits go into the row's relations, which take effect with its next store.
#pragma once

#include "stationwork/computations/parts.h"
#include "stationwork/computations/related_objects.h"
#include "stationwork/station_object.h"

namespace stationwork {

int32_t RoleOfUsage(voskSurveyPointUsageType usage, int32_t otherwise);
voskSurveyPointUsageType UsageOfRole(int32_t role);

enum class PartsKind {
  kSingleSetup,  // a second setup takes the place of the first
  kTraverse,     // one setup on a point
  kNetwork,
};

// Listed in the place of the interface.
class ComputationParts : public ITacmoComputation {
 public:
  // The row outlives this. Points of new setups get the role.
  void Bind(PartsKind kind, IRelsEdit* row, int32_t setupPointRole);

  const Parts& Model();  // throws when it can't be read
  ISurveyObject* ObjectOf(PartKind kind, int32_t id) const;

  HRESULT get_Setups(IEnumSurveyObject** Setups) final;
  HRESULT get_SetupPoints(IEnumSurveyObject** SetupPoints) final;
  HRESULT AddSetup(ISurveyObject* Setup) final;
  HRESULT RemoveSetup(ISurveyObject* Setup) final;
  HRESULT ExchangeSetup(ISurveyObject* OldSetup, ISurveyObject* NewSetup) final;
  HRESULT AddMeasurement(ISurveyObject* Measurement, ISurveyObject* Setup) final;
  HRESULT RemoveMeasurement(ISurveyObject* Measurement) final;
  HRESULT GetMeasurementsDataBySetup(ISurveyObject* Setup, IEnumMeasurementData** Measurements) final;
  HRESULT AddAllMeasurementsFromSetup(ISurveyObject* Setup) final;
  HRESULT get_AllFixedPoints(IEnumPointData** Points) final;
  HRESULT get_PointUsage(ISurveyObject* Point, voskSurveyPointUsageType* Usage) final;
  HRESULT put_PointUsage(ISurveyObject* Point, voskSurveyPointUsageType Usage) final;
  HRESULT get_PointUsability(ISurveyObject* Point, VARIANT_BOOL* CanBeFixed) final;
  HRESULT get_PointActive(ISurveyObject* Point, VARIANT_BOOL* IsActive) final;
  HRESULT put_PointActive(ISurveyObject* Point, VARIANT_BOOL IsActive) final;
  HRESULT get_MeasurementActive(ISurveyObject* Measurement, VARIANT_BOOL* IsActive) final;
  HRESULT put_MeasurementActive(ISurveyObject* Measurement, VARIANT_BOOL IsActive) final;
  HRESULT SetMeasurementTargetPoint(ISurveyObject* NewPoint, ISurveyObject* Measurement) final;
  HRESULT RefreshData() override;

  // Deletes these coordinates of the computation and brings their points in order.
  HRESULT Withdraw(const std::vector<Withdrawal>& coordinates);

  // Has all read again if others have stored since. Relations and coordinates of points follow with the
  // second, which is an edit like others.
  void FollowOthers();
  void ReadNextTime() { isRead_ = false; }
  HRESULT FollowSights();
  // Once it could be computed without them.
  HRESULT ForgetLostSetups() { return Apply(parts_.RemoveLostSetups()); }

  // Of the row, as stored and dropped edits tell it: another one after undo, too.
  using Version = std::pair<int32_t, int32_t>;
  static constexpr Version kNoVersion = {-1, -1};
  Version RowVersion() const;
  // Tells that the row, which had this version, was stored by itself: the parts are still its own.
  void OnStored(Version before);

 protected:
  // Before the coordinates are deleted: with their sights, say, they may come back.
  virtual HRESULT KeepChoices(const std::vector<PointCoordinate>&) { return S_OK; }

 private:
  using Objects = std::map<int32_t, com::Ref<ISurveyObject>>;

  void Read();  // all or nothing
  void ReadRelations();
  void ReadSetups(const std::map<int32_t, Parts::Sight>& related);
  std::vector<Parts::NewSight> SightsOf(ISurveyObject* setup);
  HRESULT Apply(const PartsEdit& edit);
  // Why the setup can't be added, in the place of another one (or of none).
  HRESULT CheckSetup(ISurveyObject* setup, int32_t instead);
  ISurveyObject* FixedCoordinateOf(int32_t point);
  com::Ref<ISurveyObject> Self() const { return com::Query<ISurveyObject>(row_.get()); }

  PartsKind kind_ = PartsKind::kSingleSetup;
  com::Borrowed<IRelsEdit> row_;
  int32_t setupPointRole_ = voskSurveyComputationRoleNewPoint;
  bool isRead_ = false;
  Version version_ = kNoVersion;  // of the row that they were read from
  int64_t othersMark_ = 0;
  Parts parts_;
  Objects setups_, sights_, points_;
  Objects fixedCoordinates_;  // by point; null: none. Looked for when somebody asks
};

// The same by itself, for the row of whoever gives it one.
template <PartsKind kind>
class ComputationStrategy final
    : public com::Object<ComputationStrategy<kind>, ComputationParts, ITacmoComputationStrategyInit> {
 public:
  HRESULT SetContext(IRelsEdit* Context) override {
    if (!Context) return E_INVALIDARG;
    context_ = Context;
    this->Bind(kind, Context, role_);
    return S_OK;
  }
  HRESULT put_DefaultSetupPointUsage(voskSurveyPointUsageType Usage) override {
    role_ = RoleOfUsage(Usage, role_);
    if (context_) this->Bind(kind, context_, role_);
    return S_OK;
  }

 private:
  com::Borrowed<IRelsEdit> context_;
  int32_t role_ = voskSurveyComputationRoleNewPoint;
};

using SingleSetupStrategy = ComputationStrategy<PartsKind::kSingleSetup>;
using TraverseStrategy = ComputationStrategy<PartsKind::kTraverse>;
using AdjustmentStrategy = ComputationStrategy<PartsKind::kNetwork>;

}  // namespace stationwork
