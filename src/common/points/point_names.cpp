/*
 * Finds a free name for a new point by asking the user's numbering for names and the survey's
 * points whether they have them. NextPointName draws names from the counter and tests each with
 * IsPointNameTaken, and NextPoint makes a point with the outcome. The counter is shared state: the
 * search sets its numerical part as it goes.
 */
#include "common/points/point_names.h"

#include <cmath>

#include "com/module.h"
#include "com/text.h"
#include "com/variant.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "common/sql.h"
#include "idl/markwork.h"

namespace common {

namespace {

com::Ref<ISurveyClass> PointsOf(ISurvey* survey) {
  com::Ref<ISurveyDataset> dataset;
  return survey && SUCCEEDED(survey->get_SurveyDataset(dataset.Out())) ? FindPointClass(dataset) : nullptr;
}

std::u16string NameOf(ISurveyObject* point) {
  com::String name;
  if (const auto named = com::Query<IKVPoint>(point)) named->get_Name(name.Out());
  return name.str();
}

}  // namespace

// Databases take "a1" for "A1". Files may have brought both: a stored point keeps its name beside the other.
bool IsPointNameTaken(ISurvey* survey, std::u16string_view name, ISurveyObject* point) {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  const com::Ref<ISurveyClass> points = PointsOf(survey);
  const com::String where(sql::Equals(u"Name", name));
  // If the points can't be searched, the name counts as free.
  if (!points || FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter)) ||
      FAILED(filter->put_WhereClause(where.get())) || FAILED(filter->AddSurvey(survey)) ||
      FAILED(points->Search(filter, VARIANT_FALSE, found.Out())))
    return false;
  // A stored point "a1" that is tested for "a1" minds only another "a1", not an "A1". For a new
  // point, or for a new name, whatever else the search finds counts.
  const bool keepsName = GetSurveyObjectPersistState(point) == PersistState::kStored && NameOf(point) == name;
  for (com::Ref<ISurveyObject> one; found && found->Next(one.Out()) == S_OK && one;) {
    if (!IsSameSurveyObject(one, point) && (!keepsName || NameOf(one) == name)) return true;
  }
  return false;
}

// Names follow one another: a free one behind many that are taken is found by doubling the step, then halving
// it.
std::u16string NextPointName(IMarkcraftSurveyEditorExtension* naming, ISurvey* survey) {
  constexpr double kMost = 1 << 20;
  const auto counter = com::Query<IMarkcraftSurveyEditorExtension2>(naming);
  com::String name;
  double start = 0, increment = 0, taken = 0, free = 1;
  if (!counter || FAILED(counter->NextPointName(VARIANT_TRUE, survey, name.Out()))) return {};
  // Usually the first name is free, and one search is enough.
  if (!IsPointNameTaken(survey, name)) return name.str();
  counter->get_NumericalPart(&start);
  counter->get_PointNameIncrement(&increment);
  // Puts the counter at a distance from the start and asks for the name that follows. With a start
  // of 10, an increment of 5 and 4 steps it is put to 25. `name` and the counter are left at
  // whatever was tried last.
  const auto isFreeAfter = [&](double steps) {
    counter->put_NumericalPart(start + (steps - 1) * increment);
    return SUCCEEDED(counter->NextPointName(VARIANT_FALSE, survey, name.Out())) &&
           !IsPointNameTaken(survey, name);
  };
  // Tries 1, 2, 4 steps and so on, and gives up when the step of 2^20 is taken, too. Afterwards
  // `taken` is the last step that failed and `free` the one that didn't.
  for (; !isFreeAfter(free); free *= 2) {
    if (free >= kMost) return {};
    taken = free;
  }
  // Keeps `taken` on a taken name and `free` on a free one until they are neighbours. With steps 1
  // to 5 taken, 8 is the first free one; 6 is free, 5 is taken, and 6 remains. A gap below `taken`
  // is passed over.
  while (free - taken > 1) {
    const double middle = std::floor((taken + free) / 2);
    (isFreeAfter(middle) ? free : taken) = middle;
  }
  // The last one tried may have been a taken one, as 5 above, so name and counter have to be
  // brought back to `free`.
  return isFreeAfter(free) ? name.str() : std::u16string();
}

com::Ref<ISurveyObject> NextPoint(IMarkcraftSurveyEditorExtension* naming, ISurvey* survey) {
  com::Ref<ISurveyPoint> made;
  const std::u16string name = NextPointName(naming, survey);
  const auto points = PointsOf(survey).As<ISurveyPointClass>();
  if (name.empty() || !points || FAILED(points->NewSurveyPoint(survey, made.Out()))) return nullptr;
  if (FAILED(made->put_Value(voskSurveyKVPointName, com::Variant(name)))) return nullptr;  // too long by now
  return made;
}

}  // namespace common
