/*
 * Stores survey points, deletes them and works out their shape. Each point has a row in its class
 * table and one in SPID that leads from its unique ID to class and object ID; InsertRow writes
 * both, and DeleteRows removes both or leaves them to the recorded deletion. The base class calls
 * these steps from its Store and Delete, which supply the transaction or edit around them. The
 * shape isn't entered by hand: CreateGeometry averages the positions of the related coordinates,
 * so it follows from them.
 */
#include "fieldstore/objects/survey_point.h"

#include <span>

#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

HRESULT SurveyPoint::get_UniqueID(int32_t* UniqueID) {
  if (!UniqueID) return E_POINTER;
  *UniqueID = -1;
  // Without a row there is no unique ID yet: the answer is -1 with S_OK. A stored value that isn't
  // an integer gives -1 too, but a class without the field is an error.
  if (objectID_ < 0) return S_OK;
  const int32_t field = classInternal_->GetSystemFieldIndex(voskDorovaVoverEFUniqueID);
  if (field < 0) return E_UNEXPECTED;
  com::Variant value;
  RETURN_IF_FAILED(GetRawValue(field, value.Out()));
  if (value.vt == VT_I4) *UniqueID = value.lVal;
  return S_OK;
}

HRESULT SurveyPoint::ManageCoordinates(ISurvey* Survey) {
  if (detached()) return E_SDB_OBJECTDELETED;
  com::Ref<ISurveyPointClassExtension> extension;
  // The result is ignored on purpose: a class without the extension leaves the reference null, and
  // then there is nothing to do.
  classInternal_->QueryExtension(ISurveyPointClassExtension::iid, extension.OutVoid());
  const auto point = com::Query<ISurveyPoint>(GetControllingUnknown());
  return extension ? extension->ManageCoordinates(point, Survey) : S_OK;
}

// ---- storing and deleting

HRESULT SurveyPoint::InsertRow(IInsertCursorSource* source, int32_t* id) {
  // Everything that can be missing is fetched before the first write.
  const int32_t uniqueID = database().NextUniqueID();
  const int32_t field = classInternal_->GetSystemFieldIndex(voskDorovaVoverEFUniqueID);
  IHostRowBuffer* const place = database().GetPointIDRowBuffer();
  if (uniqueID < 0 || field < 0 || !place) return E_UNEXPECTED;
  RETURN_IF_FAILED(PutInteger(buffer_, field, uniqueID));
  // The class row comes first because the SPID row needs its object ID. Unique ID 12 stored as
  // object 40 of class 3 gives the SPID row 12, 3, 40.
  RETURN_IF_FAILED(ShapedObjectOf::InsertRow(source, id));
  com::Ref<IHostInsertCursor> places;
  RETURN_IF_FAILED(PutInteger(place, SPIDField::UniqueID, uniqueID));
  RETURN_IF_FAILED(PutInteger(place, SPIDField::ClassID, classID_));
  RETURN_IF_FAILED(PutInteger(place, SPIDField::ObjectID, *id));
  RETURN_IF_FAILED(source->SystemTableCursor(table::SPID, places.Out()));
  RETURN_IF_FAILED(places->InsertRow(place, nullptr));
  return places->Flush();
}

// Other surveys relate coordinates to a point of a locked survey. Its own values stay, and show that they do.
HRESULT SurveyPoint::UpdateRow(IInsertCursorSource* source) {
  // If the lock can't be found out, the point is treated as locked and its own values are left
  // alone.
  VARIANT_BOOL locked = VARIANT_TRUE;
  if (SUCCEEDED(IsLocked(&locked)) && !locked) return ShapedObjectOf::UpdateRow(source);
  com::Ref<IHostRow> stored;
  // Just the success counts; the row itself isn't used.
  RETURN_IF_FAILED(table_->GetRow(objectID_, stored.Out()));  // else it went with its survey
  RETURN_IF_FAILED(relations_.Store(source));
  return PutStoredValues();
}

namespace {

// True when the coordinate relates to at least one other point, whatever the role. For point {5,
// 2}, relations to {5, 2} and {9, 2} give true, {5, 2} alone gives false.
HRESULT BelongsToOthers(ISurveyObject* coordinate, IDPair point, bool* belongs) {
  com::Ref<IEnumRelData> points;
  *belongs = false;
  RETURN_IF_FAILED(coordinate->get_RelsData(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out()));
  for (RelationRow row; points->NextRelData(&row.objectID, &row.classID, &row.role, &row.active) == S_OK;)
    *belongs = *belongs || row.ids() != point;
  return S_OK;
}

}  // namespace

HRESULT SurveyPoint::DeleteRows() {
  const bool deletingSurveys = dataset_->deferredUpdates().collecting();
  int32_t uniqueID = -1;
  // Read while the row is still there; the SPID row and the link cache are found by it at the end.
  RETURN_IF_FAILED(get_UniqueID(&uniqueID));
  com::Ref<IEnumSurveyObject> coordinates;
  RETURN_IF_FAILED(
      relations_.get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out()));
  // All of its own or none: objects that are deleted stay so, even when their rows come back.
  std::vector<com::Ref<ISurveyObject>> own;
  for (com::Ref<ISurveyObject> coordinate; coordinates->Next(coordinate.Out()) == S_OK && coordinate;) {
    VARIANT_BOOL locked = VARIANT_TRUE;
    bool others = false;
    RETURN_IF_FAILED(BelongsToOthers(coordinate, {objectID_, classID_}, &others));
    // Comes before the lock test, so a locked coordinate that is shared doesn't keep the point
    // from being deleted. It loses its relation to this point and stays.
    if (others) continue;
    if (FAILED(coordinate->IsLocked(&locked)) || locked) return E_FAIL;
    own.push_back(coordinate);
  }
  // Once that is recorded, the coordinates don't take themselves out of a point that goes as well.
  if (deletingSurveys) RETURN_IF_FAILED(relations_.DeleteAll());
  // Each goes through its own Delete, with its checks, events and relations.
  for (const com::Ref<ISurveyObject>& coordinate : own) RETURN_IF_FAILED(coordinate->Delete());
  RETURN_IF_FAILED(ShapedObjectOf::DeleteRows());
  if (!deletingSurveys) {  // else it goes with the recorded point
    RETURN_IF_FAILED(
        DeleteRowsWhere(database().GetSystemTable(table::SPID),
                        sql::Equals(SystemTableFieldName(table::SPID, SPIDField::UniqueID), uniqueID)));
  }
  return dataset_->linkCache().OnSurveyPointDeleted(uniqueID);
}

// ---- the shape

namespace {

// value() divides by the count, so look at the count first. Heights have a Mean of their own
// because coordinates may lack them: 10, none and 20 give 15, not 10.
struct Mean {
  double sum = 0;
  int count = 0;
  void Add(double value) {
    sum += value;
    ++count;
  }
  double value() const { return sum / count; }
};

// In the reference; without X or Y it is no position.
HRESULT AddPosition(ICoordinate* coordinate, std::span<com::Variant, 3> position,
                    IHostSpatialReference* reference, Mean* x, Mean* y, Mean* z) {
  // Nulls stay null and mark what is missing; a value that can't become a number is an error.
  for (com::Variant& value : position) {
    if (!value.IsNull()) RETURN_IF_FAILED(value.ChangeType(VT_R8));
  }
  if (position[0].vt != VT_R8 || position[1].vt != VT_R8) return S_OK;
  const bool hasHeight = position[2].vt == VT_R8;
  com::Ref<IHostSpatialReference> own;
  com::Ref<IHostPoint> point;
  RETURN_IF_FAILED(coordinate->get_SpatialReference(own.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &point));
  if (const auto heights = point.As<IHostHeightAware>()) heights->put_HeightAware(VARIANT_TRUE);
  RETURN_IF_FAILED(point->put_SpatialReference(own));
  RETURN_IF_FAILED(point->PutCoords(position[0].dblVal, position[1].dblVal));
  // A missing height is projected as 0 but isn't added to the mean below.
  RETURN_IF_FAILED(point->put_Z(hasHeight ? position[2].dblVal : 0));
  // Projected one by one before averaging, since the coordinates may come in different references.
  RETURN_IF_FAILED(point->Project(reference));
  double projected[3];
  RETURN_IF_FAILED(point->QueryCoords(&projected[0], &projected[1]));
  RETURN_IF_FAILED(point->get_Z(&projected[2]));
  x->Add(projected[0]);
  y->Add(projected[1]);
  if (hasHeight) z->Add(projected[2]);
  return S_OK;
}

}  // namespace

// CreationType starts as "keep existing", so each early S_OK leaves the present shape as it is.
HRESULT SurveyPoint::CreateGeometry(IHostSpatialReference* GraphicsSpatialReference,
                                    IHostGeometry** NewGeometry, voskSurveyCreateGeometryType* CreationType) {
  if (!NewGeometry || !CreationType) return E_POINTER;
  *NewGeometry = nullptr;
  *CreationType = voskSurveyCreateGeometryKeepExisting;
  com::Ref<IHostGeometryDef> definition;
  int32_t type = hostGeometryNull;
  RETURN_IF_FAILED(get_GeometryDef(definition.Out()));
  if (!definition) return E_FAIL;
  RETURN_IF_FAILED(definition->get_GeometryType(&type));
  const auto relations = com::Query<IRelsEdit>(GetControllingUnknown());
  if (type != hostGeometryPoint || !relations) return E_NOTIMPL;

  com::Ref<IEnumSurveyObject> coordinates;
  RETURN_IF_FAILED(
      relations->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out()));
  Mean x, y, z;
  for (com::Ref<ISurveyObject> object; coordinates->Next(object.Out()) == S_OK && object;) {
    const auto coordinate = object.As<ICoordinate>();
    com::Variant position[3];
    if (!coordinate) continue;
    // One unreadable position keeps the old shape; a mean of the others would move the point.
    if (FAILED(coordinate->GetPosition(position[0].Out(), position[1].Out(), position[2].Out()))) return S_OK;
    RETURN_IF_FAILED(AddPosition(coordinate, position, GraphicsSpatialReference, &x, &y, &z));
  }
  // X and Y are always added together, so one count speaks for both and the divisions below are
  // never by zero.
  if (x.count == 0) {
    *CreationType = voskSurveyCreateGeometryEmpty;
    return S_OK;
  }
  com::Ref<IHostPoint> point;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &point));
  RETURN_IF_FAILED(point->put_SpatialReference(GraphicsSpatialReference));
  // Positions (0, 0, 10) and (4, 2, no height) give (2, 1) with height 10.
  RETURN_IF_FAILED(point->PutCoords(x.value(), y.value()));
  if (z.count > 0) {
    if (const auto heights = point.As<IHostHeightAware>()) heights->put_HeightAware(VARIANT_TRUE);
    RETURN_IF_FAILED(point->put_Z(z.value()));
  }
  *CreationType = voskSurveyCreateGeometryCreateNew;
  return com::Ref<IHostGeometry>(point).CopyTo(NewGeometry);
}

}  // namespace fieldstore
