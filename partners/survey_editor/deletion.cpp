#include "survey_editor/deletion.h"

#include <algorithm>

#include "com/result.h"
#include "com/text.h"
#include "idl/linework.h"

namespace survey_editor {
namespace {

constexpr std::size_t kMostUsers = 5, kMostLines = 10;

SurveyObjects Related(ISurveyObject* object, voskSurveyObjectType type) {
  com::Ref<IEnumSurveyObject> found;
  SurveyObjects related;
  if (FAILED(object->get_RelObjects(type, voskSurveyAllRoles, found.Out())) || !found) return related;
  for (com::Ref<ISurveyObject> next; found->Next(next.Out()) == S_OK && next;) related.push_back(next);
  return related;
}

// Those of one kind: a computation is named, not its measurements as well.
SurveyObjects UsersOf(ISurveyObject* object) {
  voskSurveyObjectType own = voskSurveySOAny;
  object->get_SurveyObjectType(&own);
  for (const auto type :
       {voskSurveySOComputation, voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement}) {
    if (type <= own) break;
    if (SurveyObjects users = Related(object, type); !users.empty()) return users;
  }
  return {};
}

std::u16string NameOf(ISurveyObject* object) {
  com::String name;
  if (const auto named = com::Query<ISurveyObjectName>(object)) named->get_ObjectName(name.Out());
  return name.str();
}

// Measurements that were typed for this computation.
SurveyObjects PartsOf(ISurveyObject* computation) {
  SurveyObjects parts;
  for (const auto type : {voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement}) {
    for (const auto& part : Related(computation, type)) {
      if (part.As<ICOGOSimpleMeas>() || part.As<ICOGOCompositeMeas>()) parts.push_back(part);
    }
  }
  return parts;
}

HRESULT DeleteOne(ISurveyObject* object, ISurveyEditorSketch* sketch) {
  SurveyObjects parts, points;
  voskSurveyObjectType type = voskSurveySOAny;
  RETURN_IF_FAILED(object->get_SurveyObjectType(&type));
  if (type == voskSurveySOComputation) {
    parts = PartsOf(object);
    points = Related(object, voskSurveySOSurveyPoint);
  }
  RETURN_IF_FAILED(object->Delete());
  for (const auto& part : parts) {
    VARIANT_BOOL isDeleted = VARIANT_FALSE;
    if (FAILED(part->IsDeleted(&isDeleted)) || isDeleted || !UsersOf(part).empty()) continue;
    RETURN_IF_FAILED(part->Delete());
  }
  for (const auto& point : points) RETURN_IF_FAILED(sketch->AddObject(point));  // for another coordinate
  return S_OK;
}

}  // namespace

std::u16string UsersOf(const SurveyObjects& objects) {
  std::u16string text;
  std::size_t lines = 0;
  for (const auto& object : objects) {
    const SurveyObjects users = UsersOf(object);
    if (users.empty()) continue;
    if (++lines > kMostLines) return text + u"...";
    text += NameOf(object) + u": ";
    for (std::size_t i = 0; i < std::min(users.size(), kMostUsers); ++i) {
      if (i > 0) text += u", ";
      text += NameOf(users[i]);
    }
    text += users.size() > kMostUsers ? u", ...\n" : u"\n";
  }
  return text;
}

HRESULT DeleteObjects(const SurveyObjects& objects, ISurveyEditorSketch* sketch) {
  for (const auto& object : objects) RETURN_IF_FAILED(DeleteOne(object, sketch));
  return S_OK;
}

}  // namespace survey_editor
