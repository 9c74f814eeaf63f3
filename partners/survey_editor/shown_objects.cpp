/*
 * Keeps the active object in step with the active result set. Adding or opening a set ends in a
 * choice of list and ID, and the Activate that takes both writes them to the list's focus and to
 * the object together, so the two agree. Positions that callers give or get run through all lists
 * of the set, one after the other, and are turned into list and row here.
 */
#include "survey_editor/shown_objects.h"

#include <algorithm>

namespace survey_editor {

// The new ID is used up only once the definition could be read, so a failure leaves sets, counter
// and active object as they were.
HRESULT ShownObjects::Add(std::u16string_view name, IResultSetDef* definition,
                          voskSurveyResultSetViewMode mode, int32_t* id) {
  ResultSet added{.id = lastId_ + 1, .name = name, .definition = {}, .mode = mode};
  RETURN_IF_FAILED(MakeResultSet(definition, &added));
  if (added.name.empty() && !added.lists.empty()) added.name = added.lists.front().name;
  sets.Add(std::move(added));
  ++lastId_;
  if (id) *id = lastId_;
  ActivateFocused();
  return S_OK;
}

void ShownObjects::Open(int index) {
  sets.Activate(index);
  if (set()) ReadLists(set());
  ActivateFocused();
}

// The object that the user was at in this set, else its first one.
void ShownObjects::ActivateFocused() {
  object.Clear();
  if (!set()) return;
  // An object that isn't stored yet has no row to find it by, so the set's own reference is shown.
  if (set()->single.unsaved) {
    object.Set(set()->single.unsaved.get());
    return;
  }
  std::vector<ObjectList>& lists = set()->lists;
  if (lists.empty()) return;
  int shown = set()->shown;
  // An empty list gives way to the first one with rows; when all are empty, nothing is active.
  if (lists[shown].ids.empty()) {
    const auto filled =
        std::find_if(lists.begin(), lists.end(), [](const auto& list) { return !list.ids.empty(); });
    if (filled == lists.end()) return;
    shown = static_cast<int>(filled - lists.begin());
  }
  Activate(shown, lists[shown].focused >= 0 ? lists[shown].focused : lists[shown].ids.front());
}

int ShownObjects::Size() {
  int size = 0;
  if (set()) {
    for (const ObjectList& list : set()->lists) size += static_cast<int>(list.ids.size());
  }
  return size;
}

int ShownObjects::ActiveIndex() {
  if (!set() || object.id() < 0) return -1;
  int before = 0;
  for (int i = 0; i < std::ssize(set()->lists); ++i) {
    const IDs& ids = set()->lists[i].ids;
    if (i == set()->shown) {
      const auto found = std::find(ids.begin(), ids.end(), object.id());
      // With lists of 3 and 4 IDs, the second one shown and the object third in it, this gives 3 +
      // 2 = 5.
      return found == ids.end() ? -1 : before + static_cast<int>(found - ids.begin());
    }
    before += static_cast<int>(ids.size());
  }
  return -1;
}

bool ShownObjects::Activate(int index) {
  if (!set() || index < 0) return false;
  for (int i = 0; i < std::ssize(set()->lists); ++i) {
    const int count = static_cast<int>(set()->lists[i].ids.size());
    // The way back: index 5 in lists of 3 and 4 becomes 5 - 3 = 2, the third ID of the second
    // list.
    if (index < count) {
      Activate(i, set()->lists[i].ids[index]);
      return true;
    }
    index -= count;
  }
  return false;
}

void ShownObjects::Activate(int list, int32_t id) {
  ObjectList& place = set()->lists[list];
  set()->shown = list;
  place.focused = id;
  object.Set(place.surveyClass, id);
}

com::String ShownObjects::ActiveName() {
  if (!set() || set()->lists.empty() || !object.IsSet()) return {};
  return set()->lists[set()->shown].name;
}

HRESULT ShownObjects::DefineActive(com::Ref<IMultiObjectResultSetDef>* objects) const {
  const ResultSet* shownSet = sets.ActiveSet();
  objects->Reset();
  if (!shownSet || object.id() < 0 || shownSet->lists.empty()) return S_OK;
  // A set of the shown list alone, with the active ID as its selection, can be defined like any
  // selection.
  ResultSet only{.lists = {shownSet->lists[shownSet->shown]}};
  only.lists.front().selected = {object.id()};
  return DefineSelection(only, objects);
}

HRESULT ShownObjects::DefineSelected(com::Ref<IMultiObjectResultSetDef>* objects) const {
  objects->Reset();
  return sets.ActiveSet() ? DefineSelection(*sets.ActiveSet(), objects) : S_OK;
}

void ShownObjects::Remember() {
  object.Remember();
  if (!set() || !set()->single.unsaved || object.id() < 0) return;
  set()->single.id = object.id();
  set()->single.unsaved.Reset();
}

void ShownObjects::Refresh() {
  if (set()) ReadLists(set());
}

bool ShownObjects::IsOutOfDate() {
  if (object.IsSet()) return object.id() >= 0 && !object.Exists();
  return set() && (!set()->definition || InDetail()) && Size() > 0;
}

// An object that is set is only cleared; another one is chosen by a call that finds none.
void ShownObjects::Update() {
  if (object.IsSet()) {
    object.Clear();
  } else {
    ActivateFocused();
  }
}

}  // namespace survey_editor
