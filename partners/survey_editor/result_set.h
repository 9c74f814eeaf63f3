// What the explorer shows: lists of survey objects by their IDs. Objects are read as they are shown.
#pragma once

#include <vector>

#include "com/ref.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"
#include "survey_editor/core/id_lists.h"

namespace survey_editor {

struct ObjectList {
  com::String name;  // of one object: "Tacheometry"
  com::Ref<ISurveyClass> surveyClass;
  IDs ids;
  IDs selected = {};     // ascending
  int32_t focused = -1;  // an ID
};

// A set of one object keeps its ID, not the definition: that holds the object, which then would never be read
// anew after an undo.
struct SingleObject {
  com::String name;
  com::Ref<ISurveyClass> surveyClass;
  int32_t id = -1;
  com::Ref<ISurveyObject> unsaved = {};  // until its first store
};

struct ResultSet {
  int32_t id = 0;
  com::String name;
  com::Ref<IMultiObjectResultSetDef> definition;  // null: a single object
  SingleObject single = {};
  voskSurveyResultSetViewMode mode = voskSurveyRSViewList;
  std::vector<ObjectList> lists = {};
  int shown = 0;  // the list that the user looks at
};

HRESULT MakeResultSet(IResultSetDef* definition, ResultSet* set);
HRESULT DefinitionOf(const ResultSet& set, com::Ref<IResultSetDef>* definition);

// Reads the IDs anew. Lists keep their order and their selection, as far as the objects are still there.
HRESULT ReadLists(ResultSet* set);

// A filter (or null: none) and the members of a set that isn't empty. The set must live as long as the
// search.
HRESULT FilterAmong(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, IIDSet* among,
                    com::Ref<ISurveyObjectFilter>* narrowed);

// Objects of projects that a layer doesn't show weren't looked for.
bool IsOfShownProjects(const ResultSet& set);

// One that can't be read just now isn't gone.
bool HasObject(ISurveyClass* surveyClass, int32_t id);

// The selected objects of all lists as a definition of its own; null when there are none.
HRESULT DefineSelection(const ResultSet& set, com::Ref<IMultiObjectResultSetDef>* selection);

}  // namespace survey_editor
