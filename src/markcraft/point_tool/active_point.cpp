/*
 * Takes a snapshot of the point that is active in the editor and answers the tool pages' questions
 * about it. Read fills in the units, the change tag and, if the point has just one coordinate and
 * that was imported in its own survey, this coordinate, which edited() then returns in place of
 * the point. The state queries ask the live objects again, so their answers can move on from the
 * snapshot; HasChanged compares the two.
 */
#include "markcraft/point_tool/active_point.h"

#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_names.h"
#include "common/values/spatial_units.h"

namespace markcraft {

// point_ is set only once the object, its relations and its class are there, so after E_FAIL the
// instance tests as false. Later failures don't end the read: those that may be read later are
// kept in unread_.
HRESULT ActivePoint::Read(ISurveyEditor* editor) {
  Forget();
  com::Ref<ISurveyObject> object;
  if (!editor || FAILED(editor->get_ActiveObject(object.Out()))) return E_FAIL;
  const auto point = object.As<IKVPoint>();
  const auto relations = object.As<IRelsEdit>();
  if (!point || !relations || FAILED(object->get_SurveyClass(class_.Out())) || !class_) return E_FAIL;
  point_ = point;
  object->get_LatestModified(&timeTag_);

  const auto hasRead = [this](HRESULT result) {
    if (common::MayBeReadLater(result)) unread_ = result;
    return SUCCEEDED(result);
  };
  com::Ref<IEnumSurveyObject> coordinates;
  com::Ref<ISurveyObject> first, second;
  hasRead(relations->get_ModRelObjects(voskSurveySOCoordinate, -1, coordinates.Out()));
  // The second coordinate is fetched just to learn whether the first is the only one. Next can
  // succeed without handing out an object, hence the test of first.
  if (coordinates && hasRead(coordinates->Reset()) && hasRead(coordinates->Next(first.Out())) && first)
    hasRead(coordinates->Next(second.Out()));
  hasCoordinate_ = first != nullptr;
  voskSurveyKVCoordinateType kind{};
  const auto only = first.As<IKVCoordinate>();
  com::Ref<ISurvey> its;
  if (only && !second && hasRead(only->get_SubType(&kind)) && kind == voskSurveyKVCoordinateImported &&
      hasRead(first->get_Survey(its.Out())) && com::SameObject(its, survey())) {
    coordinate_ = first.As<ISurveyCoordinate>();
    stored_ = first.As<ICoordinate>();
  }

  com::Ref<IHostSpatialReference> reference;
  hasRead(edited()->get_SpatialReference(reference.Out()));
  common::CreateUnitOfMeasureReference(reference, false, &planar_);
  common::CreateUnitOfMeasureReference(reference, true, &height_);
  if (reference.As<IHostGeographicCoordinateSystem>()) planarKind_ = voskSurveyUOMGCSCoordinate;
  return S_OK;
}

com::Ref<ISurvey> ActivePoint::survey() const {
  com::Ref<ISurvey> survey;
  if (const auto its = object()) its->get_Survey(survey.Out());
  return survey;
}

bool ActivePoint::IsNew() const {
  return common::GetSurveyObjectPersistState(object()) == common::PersistState::kNew;
}
bool ActivePoint::IsStored() const {
  return common::GetSurveyObjectPersistState(object()) == common::PersistState::kStored;
}

Position ActivePoint::position() const {
  com::Variant easting, northing, height;
  edited()->get_Easting(easting.Out());
  edited()->get_Northing(northing.Out());
  edited()->get_Height(height.Out());
  return {NumberIn(easting), NumberIn(northing), NumberIn(height)};
}

bool ActivePoint::IsUsableName(std::u16string_view name) const {
  return !name.empty() && !common::IsPointNameTaken(survey(), name, object());
}

bool ActivePoint::IsOutOfDate() const {
  const auto relations = point_.As<IRelsEdit>();
  com::Ref<IEnumRel> coordinates;
  com::Ref<ISurveyObject> coordinate;
  int32_t own = 0, its = 0, role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  // A point that isn't stored gives false. With a point stored at 100, a coordinate stored at 120
  // gives true, unless its role is that of a coordinate that isn't current.
  if (!relations || !IsStored() || FAILED(object()->get_LatestModified(&own))) return false;
  relations->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out());
  if (!coordinates || FAILED(coordinates->Reset())) return false;
  while (coordinates->NextRel(coordinate.Out(), &role, &active) == S_OK && coordinate) {
    const bool isCurrent = role != voskSurveyKVPointRoleNotCurrentCoord;  // others don't move the point
    if (isCurrent && SUCCEEDED(coordinate->get_LatestModified(&its)) && its > own) return true;
  }
  return false;
}

// A failure kept in unread_ counts as a change even while the time tag is the same. Without a
// point nothing has changed.
bool ActivePoint::HasChanged() const {
  int32_t now = 0;
  return point_ && (FAILED(unread_) || (SUCCEEDED(object()->get_LatestModified(&now)) && now != timeTag_));
}

}  // namespace markcraft
