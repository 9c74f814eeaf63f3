/*
 * Serves the traverse's pages with what they share: questions about the traverse, conversion
 * between SI and the user's units, and changes to its measurements. Edit wraps a caller's step in
 * one operation, fills in defaults and stores the traverse at the end. Measurements and LetGo can
 * frame such a change: the first lists what belongs to the traverse, the second finds in an
 * earlier list what no longer does, and Delete removes such a measurement with its segments.
 */
#include "linecraft/traverse/traverse_session.h"

#include <set>

#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/tool_forms/object_edit.h"
#include "common/values/date_time.h"
#include "common/values/values.h"

namespace linecraft {

// False also without a traverse or when its type can't be read: bearing is assumed then.
bool TraverseSession::IsAngleRight() const {
  auto type = voskSurveyCOGOTraverseTypeBearing;
  return traverse && SUCCEEDED(traverse->get_TraverseType(&type)) &&
         type == voskSurveyCOGOTraverseTypeAngleRight;
}

int32_t TraverseSession::LegCount() const {
  com::Ref<ICOGOTraverseMeasurementSequence> legs;
  int32_t count = 0;
  if (traverse && SUCCEEDED(traverse->get_MeasSequence(legs.Out())) && legs) legs->get_Count(&count);
  return count;
}

bool TraverseSession::IsEnd(ISurveyObject* point) const {
  // Needs a traverse, which the two methods above can do without.
  com::Ref<ISurveyPoint> start, end;
  traverse->get_StartPoint(start.Out());
  traverse->get_EndPoint(end.Out());
  return common::IsSameSurveyObject(point, start) || common::IsSameSurveyObject(point, end);
}

// ---- units

com::Ref<IUOMFormat> TraverseSession::FormatOf(int32_t type) {
  com::Ref<IUOMFormat> format;
  tool->units.GetUnitFormat(type, &format);
  return format;
}

std::optional<double> TraverseSession::ToUI(const VARIANT& si, int32_t type) {
  com::Variant value;
  // With true as its last argument ConvertUI2SI goes the other way, from SI to the user's unit.
  if (common::IsMissing(si) || FAILED(tool->units.ConvertUI2SI(si, type, &value, true))) return {};
  return common::NumberIn(value);
}

com::Variant TraverseSession::ToSI(std::optional<double> inUI, int32_t type) {
  com::Variant value = com::Variant::Null();
  if (inUI) tool->units.ConvertUI2SI(com::Variant(*inUI), type, &value);
  return value;
}

// ---- changes

HRESULT TraverseSession::NewMeasurement(voskSurveyCOGOMeasurementType type,
                                        com::Ref<ISurveyObject>* made) const {
  // The new object is not stored yet; the caller does that, as Sight::Write does. An angle becomes
  // a composite measurement, every other type a simple one, and the subtype is put on afterwards.
  const com::Ref<ISurvey> survey = tool->survey();
  if (type == voskSurveyCOGOMeasurementAngle) {
    com::Ref<ICompositeMeasurementClass> angles;
    com::Ref<ICompositeMeasurement> angle;
    RETURN_IF_FAILED(common::FindPackageClass(tool->computation, voskSurveySOCompositeMeasurement,
                                              CLSID_COGOCompositeMeasClass, &angles));
    RETURN_IF_FAILED(angles->NewCompositeMeasurement(survey, angle.Out()));
    *made = angle;
    const auto its = angle.As<ICOGOCompositeMeas>();
    return its ? its->put_SubType(type) : E_UNEXPECTED;
  }
  com::Ref<ISimpleMeasurementClass> segments;
  com::Ref<ISimpleMeasurement> segment;
  RETURN_IF_FAILED(common::FindPackageClass(tool->computation, voskSurveySOSimpleMeasurement,
                                            CLSID_COGOSimpleMeasClass, &segments));
  RETURN_IF_FAILED(segments->NewSimpleMeasurement(survey, segment.Out()));
  *made = segment;
  const auto its = segment.As<ICOGOSimpleMeas>();
  return its ? its->put_SubType(type) : E_UNEXPECTED;
}

std::vector<com::Ref<ISurveyObject>> TraverseSession::Measurements() const {
  std::vector<com::Ref<ISurveyObject>> measurements;
  const auto relations = tool->computation.As<IRelsEdit>();
  for (const auto type : {voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement}) {
    com::Ref<IEnumSurveyObject> related;
    // A type that can't be read is left out, so the list may be incomplete. LetGo has to be
    // stricter.
    if (FAILED(relations->get_ModRelObjects(type, voskSurveyAllRoles, related.Out())) || !related) continue;
    for (com::Ref<ISurveyObject> next; related->Next(next.Out()) == S_OK && next;)
      measurements.push_back(next);
  }
  return measurements;
}

// By their ids: what can't be read for a moment is still the traverse's.
std::vector<com::Ref<ISurveyObject>> TraverseSession::LetGo(
    std::vector<com::Ref<ISurveyObject>> before) const {
  const auto relations = tool->computation.As<IRelsEdit>();
  std::set<std::pair<int32_t, int32_t>> kept;
  for (const auto type : {voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement}) {
    com::Ref<IEnumRelData> data;
    std::pair<int32_t, int32_t> ids;
    int32_t role = 0;
    VARIANT_BOOL active = VARIANT_FALSE;
    // Without the full set of relations, measurements still in use would look abandoned and might
    // be deleted, so a failed read lets go of none.
    if (FAILED(relations->get_ModRelsData(type, voskSurveyAllRoles, data.Out()))) return {};
    while (data && data->NextRelData(&ids.first, &ids.second, &role, &active) == S_OK) kept.insert(ids);
  }
  // Id and class id count together, as objects of two classes may have the same id. With (7, 2)
  // and (8, 2) before and only (8, 2) kept, (7, 2) is returned.
  std::erase_if(before, [&](const auto& old) {
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(old);
    return kept.contains({ids.id, ids.classId});
  });
  return before;
}

HRESULT TraverseSession::Delete(ISurveyEditorSketch* sketch, const com::Ref<ISurveyObject>& measurement) {
  com::Ref<ICOGOSimpleMeas> first, second;
  // The segments are fetched before anything is deleted, since the angle that leads to them goes
  // first. What isn't stored is passed over below: the database has nothing to delete.
  if (const auto angle = measurement.As<ICOGOCompositeMeas>()) {
    angle->get_FirstSegment(first.Out());
    angle->get_SecondSegment(second.Out());
  }
  for (const com::Ref<ISurveyObject>& part :
       {measurement, first.As<ISurveyObject>(), second.As<ISurveyObject>()}) {
    if (common::GetSurveyObjectPersistState(part) == common::PersistState::kStored)
      RETURN_IF_FAILED(common::DeleteObject(sketch, part));
  }
  return S_OK;
}

// A new one is stored first: it can't have parts before.
bool TraverseSession::Edit(int stepText, const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit) {
  const bool stored =
      tool->Edit(stepText, IDS_WARNING, IDS_TRAVERSE, [&](ISurveyEditorSketch* sketch) -> HRESULT {
        VARIANT_BOOL isNew = VARIANT_FALSE;
        // Comes before the first store, so that a new traverse enters the database with its
        // defaults. It is stored twice, the second time with what the edit has changed.
        WriteDefaults();
        tool->computation->IsNew(&isNew);
        if (isNew) RETURN_IF_FAILED(sketch->StoreObject(tool->computation));
        RETURN_IF_FAILED(edit(sketch));
        return sketch->StoreObject(tool->computation);
      });
  if (stored) tool->owner->StateChanged(false);
  return stored;
}

void TraverseSession::WriteDefaults() const {
  const com::Ref<ISurveyObject>& object = tool->computation;
  const auto isMissing = [&](int32_t field) {
    com::Variant value;
    // A field that can't be read counts as missing.
    return FAILED(object->get_Value(field, value.Out())) || common::IsMissing(value);
  };
  if (isMissing(voskSurveyCOGOTraverseAngleType)) traverse->put_TraverseType(lastType);
  if (isMissing(voskSurveyCOGOTraverseAdjustementMethod))
    traverse->put_AdjustmentMethod(voskSurveyCOGOTraverseAdjustNone);
  VARIANT_BOOL isNew = VARIANT_FALSE;
  object->IsNew(&isNew);
  if (!isNew) return;  // its limits may have been emptied, and nobody knows when it was made
  if (isMissing(voskSurveyCOGOTraverseCreationDate)) traverse->put_Date(common::CurrentDateVariant());
  if (isMissing(voskSurveyCOGOTraverseRelErrorLimit)) traverse->put_RelErrorLimit(com::Variant(10.));
  if (isMissing(voskSurveyCOGOTraverseMisclosureLimit)) {
    com::Variant limit;
    // The limit of 0.1 is in SI, but WriteInUserUnit wants the user's unit. Where that is feet,
    // 0.1 m first becomes about 0.328 and is then written as that many feet.
    if (SUCCEEDED(tool->units.ConvertUI2SI(com::Variant(0.1), voskSurveyUOMLength, &limit, true)))
      tool->units.WriteInUserUnit(object, voskSurveyCOGOTraverseMisclosureLimit, voskSurveyUOMLength, limit);
  }
}

}  // namespace linecraft
