/*
 * Deletes survey objects together with what was typed for them, and writes the texts that tell
 * which objects are used, locked or linked. Relations are followed through Related, on which the
 * search for users, parts and coordinates rests. DeleteObjects runs DeleteOne for the objects
 * within one common store, while ComputationsTogether brackets the whole when several computations
 * go. The text functions change nothing, so they can be asked beforehand.
 */
#include "survey_editor/deletion.h"

#include <algorithm>
#include <functional>

#include "com/module.h"
#include "com/result.h"
#include "com/text.h"
#include "common/editing/edit_bracket.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "idl/computation_deletion.h"
#include "idl/linework.h"

namespace survey_editor {
namespace {

// Limits for the texts: names in a line, and lines in a text.
constexpr std::size_t kMostNames = 5, kMostLines = 10;

// A failed search looks the same as one that finds nothing: the list is empty.
SurveyObjects Related(ISurveyObject* object, voskSurveyObjectType type) {
  com::Ref<IEnumSurveyObject> found;
  SurveyObjects related;
  if (FAILED(object->get_RelObjects(type, voskSurveyAllRoles, found.Out())) || !found) return related;
  for (com::Ref<ISurveyObject> next; found->Next(next.Out()) == S_OK && next;) related.push_back(next);
  return related;
}

// Sights have no names of their own.
SurveyObjects SetupsOf(const SurveyObjects& sights) {
  SurveyObjects setups;
  for (const auto& sight : sights) {
    for (const auto& setup : Related(sight, voskSurveySOCompositeMeasurement)) {
      // Several sights may belong to one setup, which should be named once. Objects are compared
      // by what they stand for, not by their pointers.
      const auto isSetup = [&](const auto& other) { return common::IsSameSurveyObject(other, setup); };
      if (std::ranges::none_of(setups, isSetup)) setups.push_back(setup);
    }
  }
  return setups;
}

// Those of one kind: a computation is named, not its measurements as well.
SurveyObjects UsersOf(ISurveyObject* object) {
  voskSurveyObjectType own = voskSurveySOAny;
  object->get_SurveyObjectType(&own);
  for (const auto type :
       {voskSurveySOComputation, voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement}) {
    // The search stops at the object's own kind at the latest. For a computation that is the first
    // round, so it has no users.
    if (type <= own) break;
    const SurveyObjects users = Related(object, type);
    if (users.empty()) continue;
    // Sights are replaced by their setups; if none is found, the sights themselves are returned so
    // that the use isn't lost.
    const SurveyObjects setups = type == voskSurveySOSimpleMeasurement ? SetupsOf(users) : SurveyObjects();
    return setups.empty() ? users : setups;
  }
  return {};
}

// Measurements that were typed for this computation. Some it knows only by the angles that they make.
SurveyObjects PartsOf(ISurveyObject* computation) {
  SurveyObjects parts = Related(computation, voskSurveySOCompositeMeasurement);
  std::erase_if(parts, [](const auto& part) { return !part.template As<ICOGOCompositeMeas>(); });
  // A copy, because the loop below appends to parts. The computation is added so that simple
  // measurements hanging directly on it are found too. One reached by two ways is listed twice,
  // which DeleteOne copes with by asking IsDeleted.
  SurveyObjects wholes = parts;
  wholes.emplace_back(computation);
  for (const auto& whole : wholes) {
    for (const auto& part : Related(whole, voskSurveySOSimpleMeasurement)) {
      if (part.As<ICOGOSimpleMeas>()) parts.push_back(part);
    }
  }
  return parts;
}

HRESULT DeleteOne(ISurveyObject* object, ISurveyEditorSketch* sketch) {
  SurveyObjects parts, points;
  voskSurveyObjectType type = voskSurveySOAny;
  RETURN_IF_FAILED(object->get_SurveyObjectType(&type));
  if (type == voskSurveySOComputation) {
    // Collected before the deletion, while the computation can still be asked for its relations.
    parts = PartsOf(object);
    points = Related(object, voskSurveySOSurveyPoint);
  }
  RETURN_IF_FAILED(object->Delete());
  for (const auto& part : parts) {
    VARIANT_BOOL isDeleted = VARIANT_FALSE;
    // Asked after the computation is gone, which would otherwise count as a user itself. Composite
    // measurements come first in the list, so a simple one is judged when those that used it may
    // already be deleted. A part that something else still uses stays.
    if (FAILED(part->IsDeleted(&isDeleted)) || isDeleted || !UsersOf(part).empty()) continue;
    RETURN_IF_FAILED(part->Delete());
  }
  for (const auto& point : points) RETURN_IF_FAILED(sketch->AddObject(point));  // for another coordinate
  return S_OK;
}

// As long as this lives, the coordinates of these computations are searched for together.
class ComputationsTogether {
 public:
  explicit ComputationsTogether(const SurveyObjects& objects) {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IHostArray> computations;
    // A single object needs no bracket. The first one stands for the kind of the whole list.
    if (objects.size() < 2 || !objects.front().As<IComputation>()) return;
    com::ThrowIfFailed(objects.front()->get_SurveyClass(surveyClass.Out()));
    com::ThrowIfFailed(surveyClass->get_SurveyDataset(dataset.Out()));
    com::ThrowIfFailed(com::CreateObject(CLSID_HostArray, &computations));
    for (const auto& computation : objects) com::ThrowIfFailed(computations->Add(computation));
    deletion_ = dataset.As<IComputationDeletion>();
    // A dataset without IComputationDeletion leaves deletion_ null, and the objects are then
    // deleted without the bracket. If BeginDeletion fails, the constructor throws and the
    // destructor doesn't run, so EndDeletion isn't called.
    if (deletion_) com::ThrowIfFailed(deletion_->BeginDeletion(computations));
  }
  ~ComputationsTogether() {
    if (deletion_) deletion_->EndDeletion();
  }
  ComputationsTogether(const ComputationsTogether&) = delete;
  ComputationsTogether& operator=(const ComputationsTogether&) = delete;

 private:
  com::Ref<IComputationDeletion> deletion_;
};

using Names = std::vector<std::u16string>;

// "Main Street (bob)"
std::u16string Describe(ISurvey* survey) {
  com::String name, holder;
  survey->GetName(name.Out());
  if (const auto lock = com::Query<ISurveyLock>(survey)) lock->get_LockedBy(holder.Out());
  return holder.empty() ? name.str() : name.str() + u" (" + holder.str() + u")";
}

std::u16string Lines(const SurveyObjects& objects, const std::function<Names(ISurveyObject*)>& namesFor) {
  std::u16string text;
  std::size_t lines = 0;
  for (const auto& object : objects) {
    const Names names = object ? namesFor(object) : Names();
    // Objects with nothing to tell take no line and don't count towards the limit. With twelve
    // that have names, ten lines are written and the eleventh becomes "...".
    if (names.empty()) continue;
    if (++lines > kMostLines) return text + u"...";
    text += common::TitleOf(object) + u": ";
    for (std::size_t i = 0; i < std::min(names.size(), kMostNames); ++i)
      text += (i > 0 ? u", " : u"") + names[i];
    text += names.size() > kMostNames ? u", ...\n" : u"\n";
  }
  return text;
}

}  // namespace

std::u16string UsersOf(const SurveyObjects& objects) {
  return Lines(objects, [](ISurveyObject* object) {
    SurveyObjects users = UsersOf(object);
    // One more than is shown: with nine users six are kept, five are named, and the sixth makes
    // Lines add the dots. The titles of the others needn't be fetched.
    users.resize(std::min(users.size(), kMostNames + 1));
    Names names;
    for (const auto& user : users) names.push_back(common::TitleOf(user));
    return names;
  });
}

std::u16string LocksOn(const SurveyObjects& objects) {
  return Lines(objects, [](ISurveyObject* object) {
    // The coordinates of a point may lie in other projects than the point, so their locks are
    // looked at as well. The object comes first, and with it its own project.
    SurveyObjects parts = Related(object, voskSurveySOCoordinate);
    parts.insert(parts.begin(), com::Ref(object));
    Names projects;
    for (const auto& part : parts) {
      VARIANT_BOOL locked = VARIANT_FALSE;
      com::Ref<ISurvey> survey;
      if (FAILED(part->IsLocked(&locked)) || !locked || FAILED(part->get_Survey(survey.Out())) || !survey)
        continue;
      const std::u16string project = Describe(survey);
      // Several parts in one project give its description once.
      if (!std::ranges::count(projects, project)) projects.push_back(project);
    }
    return projects;
  });
}

std::u16string LinkedPoints(const SurveyObjects& objects) {
  std::u16string names;
  std::size_t count = 0;
  for (const auto& object : objects) {
    com::Ref<IEnumLinkInfo> found;
    int32_t id = -1;
    const auto point = object.As<ISurveyPoint>();
    const auto links = common::DatasetOf(object).As<IFeatureSurveyLinkCache>();
    if (!point || !links || FAILED(point->get_UniqueID(&id)) ||
        FAILED(links->GetLinksBySurveyPoint(id, found.Out())))
      continue;
    // Checked when a further linked point turns up, so exactly five are listed without dots and
    // the sixth brings them.
    if (count == kMostNames) return names + u", ...";
    names += (count++ > 0 ? u", " : u"") + common::TitleOf(object);
  }
  return names;
}

HRESULT DeleteObjects(const SurveyObjects& objects, ISurveyEditorSketch* sketch) {
  com::Ref<IHostWorkspace> workspace;
  sketch->get_EditWorkspace(workspace.Out());
  // Must live until StoreTogether has returned: its destructor ends the common deletion, after the
  // last object has been dealt with.
  const ComputationsTogether together(objects);
  return common::StoreTogether(workspace, objects.size(),
                               [&](std::size_t i) { return DeleteOne(objects[i], sketch); });
}

}  // namespace survey_editor
