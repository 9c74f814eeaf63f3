/*
 * Reads and writes fields and parts of survey rows for the objects of the package. Units come from
 * the schema of the row's class, and numbers are converted to them before they are put. Relations
 * are read so that a passing database failure is thrown, while other failures count as having no
 * parts.
 */
#include "stationwork/station_object.h"

#include "common/objects/database_failure.h"
#include "common/values/units.h"
#include "idl/host_identifier.h"

namespace stationwork {

namespace {

// The schema wants to return a category too, which is dropped here. Success may still leave the
// unit null, so callers test both.
HRESULT FindFieldUnit(ISurveyObject* object, int32_t field, com::Ref<IUnitbase>* unit) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<IHostIdentifier> category;
  RETURN_IF_FAILED(object->get_SurveyClass(surveyClass.Out()));
  const auto schema = surveyClass.As<ISchema>();
  return schema ? schema->GetUnitbase(field, unit->Out(), category.Out()) : E_FAIL;
}

}  // namespace

HRESULT PutInFieldUnit(ISurveyObject* object, int32_t field, IUnitbase* from, const VARIANT& value) {
  // Missing values go through unconverted, which lets them clear or skip the field as the row
  // decides.
  if (common::IsMissing(value) || !from) return object->put_Value(field, value);
  com::Ref<IUnitbase> to;
  RETURN_IF_FAILED(FindFieldUnit(object, field, &to));
  if (!to) return object->put_Value(field, value);
  double number = 0;
  RETURN_IF_FAILED(common::ToDouble(value, &number));
  RETURN_IF_FAILED(common::ConvertUnits(from, to, number, &number));
  return object->put_Value(field, com::Variant(number));
}

HRESULT GetFieldUnit(ISurveyObject* object, int32_t field, IUnitbase** unit) {
  if (!unit) return E_POINTER;
  *unit = nullptr;
  com::Ref<IUnitbase> found;
  // Success thus means that the caller gets a unit.
  if (FAILED(FindFieldUnit(object, field, &found)) || !found) return E_FAIL;
  return found.CopyTo(unit);
}

bool IsUsedByComputation(ISurveyObject* object) {
  com::Ref<IEnumRelData> relations;
  int32_t id = -1, classId = -1, role = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  if (object)
    ThrowIfUnread(object->get_RelsData(voskSurveySOComputation, voskSurveyAllRoles, relations.Out()));
  // One relation is enough, so the values read are ignored.
  return relations && relations->NextRelData(&id, &classId, &role, &active) == S_OK;
}

void ThrowIfUnread(HRESULT read) {
  if (common::MayBeReadLater(read)) throw com::Failure(read);
}

com::Ref<ISurveyObject> ReadPart(IUnknown* owner, voskSurveyObjectType type, int32_t role) {
  com::Ref<IEnumSurveyObject> parts;
  com::Ref<ISurveyObject> part;
  const auto relations = com::Query<IRelsEdit>(owner);
  if (relations) ThrowIfUnread(relations->get_ModRelObjects(type, role, parts.Out()));
  // An empty list leaves the part null, which is the answer for none.
  if (parts) parts->Next(part.Out());
  return part;
}

// The value stays the same; the caller still has to store the row.
HRESULT PutAgain(ISurveyObject* object, int32_t field) {
  com::Variant value;
  RETURN_IF_FAILED(object->get_Value(field, value.Out()));
  return object->put_Value(field, value);
}

HRESULT PutText(ISurveyObject* object, int32_t field, BSTR text) {
  return object->put_Value(field, com::Variant(com::View(text)));
}

HRESULT GetText(ISurveyObject* object, int32_t field, BSTR* text) {
  if (!text) return E_POINTER;
  *text = nullptr;
  com::Variant value;
  // On failure the caller's text is already null.
  RETURN_IF_FAILED(object->get_Value(field, &value));
  return com::CopyText(value.Text(), text);
}

}  // namespace stationwork
