/*
 * Tells survey objects apart, reports whether they are stored, and reads or changes their
 * relations and values. GetSurveyObjectIDs supplies the pair of object ID and class ID on which
 * the comparison, the change of a relation and the search for a coordinate rest; -1 in it means
 * that there is no usable ID.
 */
#include "common/objects/survey_objects.h"

#include "com/variant.h"
#include "common/objects/database_failure.h"
#include "common/points/point_classes.h"
#include "common/values/values.h"

namespace common {

SurveyObjectIDs GetSurveyObjectIDs(ISurveyObject* object) {
  SurveyObjectIDs ids;
  // A half-read pair is thrown away: callers that test the object ID alone would otherwise go on
  // without a class.
  if (object && (FAILED(object->get_ID(&ids.id)) || FAILED(object->get_SurveyClassID(&ids.classId)))) {
    return {};
  }
  return ids;
}

bool IsSameSurveyObject(ISurveyObject* a, ISurveyObject* b) {
  if (!a || !b) return false;
  if (com::SameObject(a, b)) return true;
  const SurveyObjectIDs first = GetSurveyObjectIDs(a), second = GetSurveyObjectIDs(b);
  // Two objects whose IDs couldn't be read both have -1 and could pass for the same one without
  // the first test.
  return first.id >= 0 && first.id == second.id && first.classId == second.classId &&
         com::SameObject(DatasetOf(a), DatasetOf(b));  // a copied workspace has the same IDs
}

PersistState GetSurveyObjectPersistState(ISurveyObject* object) {
  // Starts as deleted, so that null, which skips the query, returns kDeleted before IsNew is
  // called on it.
  VARIANT_BOOL deleted = VARIANT_TRUE, isNew = VARIANT_FALSE;
  if (object && FAILED(object->IsDeleted(&deleted))) return PersistState::kUnknown;
  if (deleted) return PersistState::kDeleted;
  if (FAILED(object->IsNew(&isNew))) return PersistState::kUnknown;
  return isNew ? PersistState::kNew : PersistState::kStored;
}

HRESULT SetRelatedObject(IUnknown* owner, ISurveyObject* current, ISurveyObject* next, int32_t role) {
  if (!owner || IsSameSurveyObject(current, next)) return S_FALSE;
  const auto relations = com::Query<IRelsEdit>(owner);
  if (!relations) return E_NOINTERFACE;
  if (next && GetSurveyObjectIDs(next).id < 0) return E_INVALIDARG;

  const SurveyObjectIDs ids = GetSurveyObjectIDs(current);
  // Without usable IDs of the current object there is nothing to remove or replace, and the next
  // one is simply added.
  if (ids.id >= 0 && ids.classId >= 0) {
    if (!next) return relations->RemoveRel(ids.id, ids.classId, role);
    com::Ref<ISurveyObject> related;
    const HRESULT read = relations->get_ModRelObject(ids.id, ids.classId, related.Out());
    // A busy database says nothing about the relation. Going on would add the next object while
    // the current one may still be related.
    if (MayBeReadLater(read)) return read;
    if (related) return relations->ModifyRelObject(ids.id, ids.classId, role, next);
  }
  return next ? relations->AddRel(next, role, VARIANT_TRUE) : S_OK;
}

com::Ref<ICoordinate> FindCoordinateFrom(ISurveyObject* computation, ISurveyObject* point) {
  const auto relations = com::Query<IRelsEdit>(point);
  com::Ref<IEnumSurveyObject> coordinates;
  const SurveyObjectIDs own = GetSurveyObjectIDs(computation);
  if (!relations || own.id < 0 ||
      FAILED(relations->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out()))) {
    return nullptr;
  }
  for (com::Ref<ISurveyObject> object; coordinates && coordinates->Next(object.Out()) == S_OK && object;) {
    SurveyObjectIDs maker;
    const auto coordinate = object.As<ICoordinate>();
    if (!coordinate || FAILED(coordinate->ComputationID(&maker.id, &maker.classId))) continue;
    if (maker.id == own.id && maker.classId == own.classId) return coordinate;
  }
  return nullptr;
}

std::u16string FullNameOf(ISurvey* survey) {
  com::Ref<ISurveyDataset> dataset;
  com::String name, owner;
  survey->GetName(name.Out());
  if (SUCCEEDED(survey->get_SurveyDataset(dataset.Out())) && dataset) dataset->GetName(owner.Out());
  return owner.str() + u" - " + name.str();
}

bool HasFieldValue(const VARIANT& value, ISurveyObject* object, int32_t field) {
  com::Variant stored;
  if (!object || value.vt == VT_EMPTY || FAILED(object->get_Value(field, &stored))) return false;
  // The copy is converted, not the field: a stored VT_I4 of 5 becomes 5.0 to be compared with a
  // VT_R8. A stored value that can't be converted counts as different.
  if (stored.vt != value.vt && FAILED(stored.ChangeType(value.vt))) return false;
  return SameValue(stored, value);
}

}  // namespace common
