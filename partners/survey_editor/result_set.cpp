/*
 * Turns the definition of a result set into lists of object IDs and brings these up to date later.
 * MakeResultSet records where the objects come from, either a multi-object definition or the class
 * and ID of a single object, and ReadLists runs the searches for it. ReadLists can be called again
 * after edits and carries selection, focus and order over from the lists before. DefinitionOf and
 * DefineSelection go the other way, from a set back to a definition that others can use.
 */
#include "survey_editor/result_set.h"

#include <algorithm>

#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_fields.h"
#include "common/renderers/searches.h"
#include "common/sql.h"
#include "survey_editor/definitions.h"

namespace survey_editor {

// Works on a copy, so the caller's filter stays as it was, and its other conditions are kept while
// the where clause is replaced. A filter with the clause "A = 1" and a set of 4 and 7 ends up
// asking for both: A = 1, and an ID among 4 and 7.
HRESULT FilterAmong(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, IIDSet* among,
                    com::Ref<ISurveyObjectFilter>* narrowed) {
  com::String field, members, clause;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, narrowed));
  if (filter) {
    RETURN_IF_FAILED((*narrowed)->Assign(filter));
    RETURN_IF_FAILED(filter->get_WhereClause(clause.Out()));
  }
  RETURN_IF_FAILED(common::GetSurveyFieldName(surveyClass, voskSurveyObjectSFID, &field));
  RETURN_IF_FAILED(among->get_QueryString(800, members.Out()));
  return (*narrowed)->put_WhereClause(com::String(sql::And(sql::InList(field, members), clause)).get());
}

namespace {

// Ascending order is part of the result: ReadLists looks IDs up with binary_search, which needs
// it.
HRESULT IDsOf(IIDSet* set, IDs* ids) {
  com::Ref<IHostEnumIDs> members;
  int32_t count = 0;
  RETURN_IF_FAILED(set->get_Count(&count));
  RETURN_IF_FAILED(set->get_IDs(members.Out()));
  // A negative count would turn into a huge size when cast, hence the lower bound of 0.
  ids->reserve(static_cast<std::size_t>(std::max(0, count)));
  for (int32_t id = -1; members && members->Next(&id) == S_OK;) ids->push_back(id);
  std::sort(ids->begin(), ids->end());
  return S_OK;
}

// The class's objects that pass the filter and, unless `among` is null, are in the set.
HRESULT ReadIDs(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, IIDSet* among, IDs* ids) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IIDSet> found;
  // Stays the caller's own filter, possibly null, unless a set has to be worked in.
  com::Ref<ISurveyObjectFilter> narrowed(filter);
  RETURN_IF_FAILED(surveyClass->get_SurveyDataset(dataset.Out()));
  if (!dataset) return E_UNEXPECTED;
  if (among) {
    int32_t count = 0;
    RETURN_IF_FAILED(among->get_Count(&count));
    // An empty set means no objects, not no restriction, and FilterAmong can't express it; so the
    // search is skipped.
    if (count <= 0) return S_OK;
    RETURN_IF_FAILED(FilterAmong(surveyClass, filter, among, &narrowed));
  }
  RETURN_IF_FAILED(dataset->CreateIDSet(found.Out()));
  RETURN_IF_FAILED(found->AddOIDsByFilter(surveyClass, narrowed));
  return IDsOf(found, ids);
}

// The pointer leads into the vector and is void as soon as a list is added, so it has to be used
// at once.
ObjectList* FindList(std::vector<ObjectList>* lists, ISurveyClass* surveyClass) {
  for (ObjectList& list : *lists) {
    if (com::SameObject(list.surveyClass, surveyClass)) return &list;
  }
  return nullptr;
}

// Searches for the ID instead of fetching the object, so one that is gone gives an empty list and
// no error. A negative ID belongs to an object not yet stored and gives the same.
HRESULT ReadOne(ISurveyClass* surveyClass, int32_t id, IDs* ids) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IIDSet> among;
  if (id < 0) return S_OK;
  RETURN_IF_FAILED(surveyClass->get_SurveyDataset(dataset.Out()));
  if (!dataset) return E_UNEXPECTED;
  RETURN_IF_FAILED(dataset->CreateIDSet(among.Out()));
  RETURN_IF_FAILED(among->AddID(id, nullptr));
  return ReadIDs(surveyClass, nullptr, among, ids);
}

// The object may have gone, and come back with a redo.
HRESULT ReadSingle(const SingleObject& single, std::vector<ObjectList>* lists) {
  // The list is added even if the object isn't found, so that the set keeps its place for it. The
  // next line takes front(), which requires that lists came in empty.
  lists->push_back({.name = single.name, .surveyClass = single.surveyClass, .ids = {}});
  return ReadOne(single.surveyClass, single.id, &lists->front().ids);
}

// Definitions take effect in their order, and an excluding one acts on the lists before it alone.
// With combined results and one class, the IDs 1, 2, 3, then an exclusion of 2, then 2 and 4 give
// 1, 2, 3, 4; with the exclusion last they would give 1, 3, 4.
HRESULT ReadMulti(IMultiObjectResultSetDef* definition, std::vector<ObjectList>* lists) {
  int32_t count = 0;
  VARIANT_BOOL combined = VARIANT_FALSE;
  RETURN_IF_FAILED(definition->get_DefCount(&count));
  RETURN_IF_FAILED(definition->get_CombinedResult(&combined));
  for (int32_t i = 0; i < count; ++i) {
    ObjectList list;
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IIDSet> among;
    VARIANT_BOOL exclude = VARIANT_FALSE;
    RETURN_IF_FAILED(
        definition->GetDef(i, list.name.Out(), list.surveyClass.Out(), filter.Out(), among.Out(), &exclude));
    if (!list.surveyClass) return E_INVALIDARG;
    RETURN_IF_FAILED(ReadIDs(list.surveyClass, filter, among, &list.ids));
    if (exclude) {
      for (ObjectList& earlier : *lists) {
        if (com::SameObject(earlier.surveyClass, list.surveyClass)) {
          earlier.ids = Without(earlier.ids, list.ids);
        }
      }
      continue;
    }
    // Without combined results, two definitions of one class make two lists. With them, the later
    // one joins the first list and its name is dropped.
    ObjectList* same = combined ? FindList(lists, list.surveyClass) : nullptr;
    if (same) {
      same->ids = Union(same->ids, list.ids);
      continue;
    }
    if (list.name.empty()) common::GetSurveyClassDisplayName(list.surveyClass, &list.name);
    lists->push_back(std::move(list));
  }
  return S_OK;
}

}  // namespace

// Asks for the multi-object interface first and takes the definition for a single object if that
// is missing. Null or another kind of definition gives E_INVALIDARG. The set is filled along the
// way, so after a failure it may be filled in part.
HRESULT MakeResultSet(IResultSetDef* definition, ResultSet* set) {
  set->definition = com::Query<IMultiObjectResultSetDef>(definition);
  if (!set->definition) {
    const auto single = com::Query<ISingleObjectResultSetDef>(definition);
    com::Ref<ISurveyObject> object;
    if (!single) return E_INVALIDARG;
    RETURN_IF_FAILED(single->get_Object(object.Out()));
    if (!object) return E_INVALIDARG;
    RETURN_IF_FAILED(single->get_ObjectName(set->single.name.Out()));
    RETURN_IF_FAILED(object->get_SurveyClass(set->single.surveyClass.Out()));
    RETURN_IF_FAILED(object->get_ID(&set->single.id));
    if (!set->single.surveyClass) return E_UNEXPECTED;
    // An object without an ID can't be read again from the database, so the reference itself has
    // to be kept.
    if (set->single.id < 0) set->single.unsaved = object;
  }
  return ReadLists(set);
}

// A multi-object definition is handed out itself, so changes to it affect the set at its next
// reading. For a single object a new definition is made, with the object fetched by its ID; if
// that fails, the result stays null.
HRESULT DefinitionOf(const ResultSet& set, com::Ref<IResultSetDef>* definition) {
  *definition = set.definition;
  if (set.definition) return S_OK;
  com::Ref<ISurveyObject> object = set.single.unsaved;
  com::Ref<SingleObjectDefinition> single;
  if (!object) RETURN_IF_FAILED(set.single.surveyClass->GetSurveyObject(set.single.id, object.Out()));
  RETURN_IF_FAILED(com::Create(&single));
  RETURN_IF_FAILED(single->SetObject(set.single.name.get(), object));
  *definition = single;
  return S_OK;
}

// Builds the new lists apart and moves them in at the end, so a failed search leaves the set with
// its old lists.
HRESULT ReadLists(ResultSet* set) {
  return com::Guard([&]() -> HRESULT {
    std::vector<ObjectList> lists;
    RETURN_IF_FAILED(set->definition ? ReadMulti(set->definition, &lists) : ReadSingle(set->single, &lists));
    // The definition may have been changed meanwhile, so lists are told by their place and class.
    for (std::size_t i = 0; i < std::min(lists.size(), set->lists.size()); ++i) {
      const ObjectList& before = set->lists[i];
      if (!com::SameObject(before.surveyClass, lists[i].surveyClass)) continue;
      // Objects that are gone drop out: with 2 and 9 selected, 9 focused and only 2 and 5 found
      // now, 2 stays selected and the focus becomes -1.
      lists[i].selected = Intersection(before.selected, lists[i].ids);
      lists[i].focused =
          std::binary_search(lists[i].ids.begin(), lists[i].ids.end(), before.focused) ? before.focused : -1;
      // Must come last: the intersection and the search above work on ascending IDs, and this puts
      // them into the order that the list had before.
      lists[i].ids = InOrderOf(before.ids, lists[i].ids);
    }
    set->lists = std::move(lists);
    // If 3 was shown and two lists remain, 1 is shown. The inner max keeps the upper bound at 0
    // when there are no lists, since clamp needs bounds in order.
    set->shown = std::clamp(set->shown, 0, std::max(0, static_cast<int>(set->lists.size()) - 1));
    return S_OK;
  });
}

// Judges by the first definition alone. A single object, or a definition without a filter, gives
// false.
bool IsOfShownProjects(const ResultSet& set) {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IIDSet> among;  // an empty one stands for no projects
  com::Ref<IEnumSurvey> surveys;
  return set.definition &&
         SUCCEEDED(set.definition->GetDef(0, nullptr, nullptr, filter.Out(), among.Out(), nullptr)) &&
         filter && (among || (SUCCEEDED(filter->get_Surveys(surveys.Out())) && common::HasSurveys(surveys)));
}

// A search that fails for a reason of the database counts as found; other failures count as not
// there. A negative ID is not there either, as ReadOne then finds nothing.
bool HasObject(ISurveyClass* surveyClass, int32_t id) {
  IDs found;
  const HRESULT result = com::Guard([&] { return ReadOne(surveyClass, id, &found); });
  return SUCCEEDED(result) ? !found.empty() : common::IsOfDatabase(result);
}

// Each list with a selection adds one definition under its own name. The result is handed over at
// the end, so after a failure the caller holds null and no partial selection.
HRESULT DefineSelection(const ResultSet& set, com::Ref<IMultiObjectResultSetDef>* selection) {
  selection->Reset();
  return com::Guard([&]() -> HRESULT {
    com::Ref<IMultiObjectResultSetDef> result;
    for (const ObjectList& list : set.lists) {
      if (list.selected.empty()) continue;
      com::Ref<ISurveyDataset> dataset;
      com::Ref<IIDSet> ids;
      if (!result) result = com::Make<MultiObjectDefinition>();
      RETURN_IF_FAILED(list.surveyClass->get_SurveyDataset(dataset.Out()));
      if (!dataset) return E_UNEXPECTED;
      RETURN_IF_FAILED(dataset->CreateIDSet(ids.Out()));
      for (const int32_t id : list.selected) RETURN_IF_FAILED(ids->AddID(id, nullptr));
      RETURN_IF_FAILED(result->AddDef(list.name.get(), list.surveyClass, nullptr, ids, VARIANT_FALSE));
    }
    *selection = result;
    return S_OK;
  });
}

}  // namespace survey_editor
