/*
 * Keeps a setup, its point and its measurements in step while they are edited, moved and deleted.
 * AddMeasurement accepts only measurements that start at the setup's point, and Store moves their
 * origin along when that point has changed. Delete takes with it the measurements that no other
 * setup holds. Parts that a computation uses are neither exchanged nor removed. Reads that may
 * throw run inside com::Guard, so that callers get an HRESULT.
 */
#include "stationwork/setup.h"

#include "common/editing/edit_bracket.h"
#include "common/points/point_classes.h"

namespace stationwork {

namespace {

// The first two are roles in a setup, kOrigin is a role in a measurement. All are int32_t, so the
// compiler does not notice when they are mixed up.
constexpr int32_t kPoint = voskSurveyTacmoSetupRoleSetupPoint;
constexpr int32_t kMeasurement = voskSurveyTacmoSetupRoleMeasurement;
constexpr int32_t kOrigin = voskSurveyTacmoMeasurementRoleOriginPoint;

// Returns a list of its own, so callers can change relations or delete measurements without a
// running enumeration.
std::vector<com::Ref<ISurveyObject>> MeasurementsOf(IUnknown* setup) {
  std::vector<com::Ref<ISurveyObject>> measurements;
  com::Ref<IEnumSurveyObject> parts;
  const auto relations = com::Query<IRelsEdit>(setup);
  ThrowIfUnread(relations->get_ModRelObjects(voskSurveySOSimpleMeasurement, kMeasurement, parts.Out()));
  // Ends at the first Next that is not S_OK or yields nothing, so no null reference gets into the
  // list.
  for (com::Ref<ISurveyObject> part; parts && parts->Next(part.Out()) == S_OK && part;) {
    measurements.push_back(part);
  }
  return measurements;
}

// Compares IDs: for a measurement held by setups 7 and 9, asked for 7, the first owner is passed
// over and the second gives true. A measurement without owners gives false and thus counts as the
// setup's own.
bool BelongsToOthers(ISurveyObject* measurement, int32_t setup) {
  com::Ref<IEnumRelData> owners;
  int32_t id = -1, classId = -1, role = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  ThrowIfUnread(
      measurement->get_RelsData(voskSurveySOCompositeMeasurement, voskSurveyAllRoles, owners.Out()));
  while (owners && owners->NextRelData(&id, &classId, &role, &active) == S_OK) {
    if (id != setup) return true;
  }
  return false;
}

}  // namespace

HRESULT Setup::get_SetupPoint(ISurveyPoint** SetupPoint) {
  if (!SetupPoint) return E_POINTER;
  *SetupPoint = nullptr;
  return com::Guard([&] {
    const auto point = ReadPart(Unknown(), voskSurveySOSurveyPoint, kPoint).As<ISurveyPoint>();
    return point ? point.CopyTo(SetupPoint) : E_FAIL;
  });
}

HRESULT Setup::put_SetupPoint(ISurveyPoint* SetupPoint) {
  if (!SetupPoint) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const auto current = ReadPart(Unknown(), voskSurveySOSurveyPoint, kPoint);
    // Comes before the test for use, so putting the present point again succeeds even while a
    // computation uses the setup.
    if (common::IsSameSurveyObject(current, SetupPoint)) return S_OK;
    // Others may have deleted its point; then nothing is removed.
    if (current && IsUsedByComputation(row_)) return E_Tacmo_PARTNOTREMOVABLE;
    // The measurements still start at the old point after this; Store moves them.
    RETURN_IF_FAILED(common::SetRelatedObject(Unknown(), current, SetupPoint, kPoint));
    return PutAgain(row_, kDate);
  });
}

HRESULT Setup::AddMeasurement(ISimpleMeasurement* Measurement) {
  const auto measurement = com::Query<ITacmoMeasurement>(Measurement);
  com::Ref<ISurveyPoint> origin, destination;
  if (!measurement) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    ThrowIfUnread(measurement->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, destination.Out()));
    ThrowIfUnread(measurement->get_Point(voskSurveyTacmoMeasurementRoleOriginPoint, origin.Out()));
    // A measurement needs both its ends before it can join a setup.
    if (!destination || !origin) return E_Tacmo_PARTNOTCOMPLETE;
    const auto point = ReadPart(Unknown(), voskSurveySOSurveyPoint, kPoint);
    // Store and the computations' geometry count on measurements starting where the setup stands,
    // so a setup without a point accepts none.
    if (!point || !common::IsSameSurveyObject(origin, point)) return E_Tacmo_PARTNOTADDABLE;
    return com::Query<IRelsEdit>(Unknown())->AddRel(Measurement, kMeasurement, VARIANT_TRUE);
  });
}

// Removes only the relation; the measurement itself stays. What counts is whether a computation
// uses the measurement, not whether one uses the setup.
HRESULT Setup::RemoveMeasurement(ISimpleMeasurement* Measurement) {
  if (!Measurement) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    if (IsUsedByComputation(Measurement)) return E_Tacmo_PARTNOTREMOVABLE;
    return common::SetRelatedObject(Unknown(), Measurement, nullptr, kMeasurement);
  });
}

HRESULT Setup::GetAllMeasurements(IEnumSurveyObject** Measurements) {
  if (!Measurements) return E_POINTER;
  return com::Query<IRelsEdit>(Unknown())->get_ModRelObjects(voskSurveySOSimpleMeasurement, kMeasurement,
                                                             Measurements);
}

// Takes over name, comment and date. An item that cannot be read is skipped and the result is
// still S_OK. Point and measurements are not taken over.
HRESULT Setup::Assign(ITacmoSetup* Source) {
  if (!Source) return E_INVALIDARG;
  com::String name, comment;
  com::Variant date;
  if (SUCCEEDED(Source->get_Name(name.Out()))) put_Name(name.get());
  if (const auto info = com::Query<ITacmoObjectInfo>(Source)) {
    if (SUCCEEDED(info->get_Comment(comment.Out()))) put_Comment(comment.get());
    if (SUCCEEDED(info->get_Date(&date))) put_Date(date);
  }
  return S_OK;
}

HRESULT Setup::Assign(IInstrumentSetup* InstrumentSetup) {
  if (!InstrumentSetup) return E_INVALIDARG;
  com::Variant height, date;
  com::Ref<IUnitbase> unit;
  // The height is required and ends the call when it fails; the date further down is optional.
  RETURN_IF_FAILED(InstrumentSetup->get_InstrumentHeight(&height));
  if (const auto units = com::Query<IInstrumentSetupUnitDef>(InstrumentSetup)) {
    RETURN_IF_FAILED(units->get_InstrumentHeightUnit(unit.Out()));
  }
  RETURN_IF_FAILED(PutInFieldUnit(row_, voskSurveyTacmoSetupInstrumentHeight, unit, height));
  if (SUCCEEDED(InstrumentSetup->get_Date(&date))) put_Date(date);
  return S_OK;
}

// When the setup has moved to another point, its measurements start there.
HRESULT Setup::Store() {
  return com::Guard([&]() -> HRESULT {
    const auto relations = com::Query<IRelsEdit>(Unknown());
    std::vector<com::Ref<ISurveyObject>> measurements;
    com::Ref<ISurveyObject> point;
    VARIANT_BOOL moved = VARIANT_FALSE;
    // Has to be asked before the base's Store, while the change of the point is still pending. If
    // the call fails without writing, moved stays false and only the setup is stored.
    relations->RelsModified(voskSurveySOSurveyPoint, &moved);
    if (moved) point = ReadPart(Unknown(), voskSurveySOSurveyPoint, kPoint);
    if (point) measurements = MeasurementsOf(Unknown());
    // The setup is stored first, so a failure here leaves its measurements untouched.
    RETURN_IF_FAILED(StationObject::Store());
    for (const auto& measurement : measurements) {
      const auto origin = ReadPart(measurement, voskSurveySOSurveyPoint, kOrigin);
      const HRESULT changed = common::SetRelatedObject(measurement, origin, point, kOrigin);
      // This measurement already starts at the new point and needs neither a new line nor storing.
      if (changed == S_FALSE) continue;
      RETURN_IF_FAILED(changed);
      // The line on the map starts at the origin, so it is renewed before the measurement is
      // stored.
      if (const auto graphics = measurement.As<IGraphicsObject>())
        ThrowIfUnread(graphics->ManageGeometry(nullptr));
      RETURN_IF_FAILED(measurement->Store());
    }
    return S_OK;
  });
}

// Only looks and changes nothing, so Delete can refuse before it opens an edit. A shared
// measurement is passed over before the test for use; a computation that uses it does not keep the
// setup from being deleted.
HRESULT Setup::FindOwn(std::vector<com::Ref<ISurveyObject>>* measurements) {
  int32_t id = -1;
  row_->get_ID(&id);
  if (IsUsedByComputation(row_)) return E_Tacmo_OBJECTINUSE;
  for (const auto& measurement : MeasurementsOf(Unknown())) {
    if (BelongsToOthers(measurement, id)) continue;
    if (IsUsedByComputation(measurement)) return E_Tacmo_OBJECTINUSE;
    measurements->push_back(measurement);
  }
  return S_OK;
}

HRESULT Setup::Delete() {
  std::vector<com::Ref<ISurveyObject>> own;
  RETURN_IF_FAILED(com::Guard([&] { return FindOwn(&own); }));
  com::Ref<IHostWorkspace> workspace;
  // Not by its survey, which may be gone.
  const com::Ref<ISurveyDataset> dataset = common::DatasetOf(row_);
  if (!dataset) return E_FAIL;
  RETURN_IF_FAILED(dataset->GetWorkspace(workspace.Out()));
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  common::EditBracket bracket;
  RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
  // DeleteAll is an argument, so it runs before EndWorkspaceEdit, which gets its result along with
  // the bracket to end the edit.
  return common::EndWorkspaceEdit(edit, bracket, DeleteAll(own));
}

// Stops at the first failure and returns it. The setup goes before its measurements, which were
// collected beforehand because its relations can no longer be relied on afterwards.
HRESULT Setup::DeleteAll(const std::vector<com::Ref<ISurveyObject>>& measurements) {
  RETURN_IF_FAILED(row_->Delete());
  for (const auto& measurement : measurements) RETURN_IF_FAILED(measurement->Delete());
  return S_OK;
}

}  // namespace stationwork
