/*
 * Takes a snapshot of what is chosen in the editor and turns it into computations on request. The
 * constructor keeps either the active object or the ID sets of the selection, which is enough for
 * HasAny and HasOne; the objects of a list are fetched later, by Read. A choice doesn't follow
 * later changes of the selection, so callers build a new one when they need it.
 */
#include "calcweb/choice.h"

#include <algorithm>

namespace calcweb {

// The editor must not be null here, unlike in CanEdit. If either call fails, the answer is no and
// the view is treated as a list.
bool ShowsDetails(ISurveyEditor* editor) {
  int32_t index = -1;
  voskSurveyResultSetViewMode mode = voskSurveyRSViewList;
  return SUCCEEDED(editor->get_ActiveResultSetIndex(&index)) &&
         SUCCEEDED(editor->get_ResultSetViewMode(index, &mode)) && mode == voskSurveyRSViewDetail;
}

bool CanEdit(ISurveyEditor* editor) {
  voskSurveyEditState state = voskSurveyStateNotEditing;
  return editor && SUCCEEDED(editor->get_EditState(&state)) &&
         (state == voskSurveyStateEditing || state == voskSurveyStateEditingUnfocused);
}

Choice::Choice(ISurveyEditor* editor) {
  if (ShowsDetails(editor)) {
    com::Ref<ISurveyObject> object;
    editor->get_ActiveObject(object.Out());
    // Null if the object that shows is no computation; with the list skipped too, HasAny is then
    // false.
    active_ = object.As<IComputation>();
    return;
  }
  const auto explorer = com::Query<ISurveyExplorer>(editor);
  com::Ref<IResultSetDef> selection;
  VARIANT_BOOL any = VARIANT_FALSE;
  int32_t count = 0;
  if (!explorer || FAILED(explorer->HasSelection(&any)) || !any) return;
  explorer->get_Selection(selection.Out());
  const auto definitions = selection.As<IMultiObjectResultSetDef>();
  if (definitions) definitions->get_DefCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Set set{};
    VARIANT_BOOL exclude = VARIANT_FALSE;
    voskSurveyObjectType type{};
    com::String name;
    com::Ref<ISurveyObjectFilter> filter;
    definitions->GetDef(i, name.Out(), set.surveyClass.Out(), filter.Out(), set.ids.Out(), &exclude);
    if (set.surveyClass && set.ids && !exclude && SUCCEEDED(set.surveyClass->get_SurveyObjectType(&type)) &&
        type == voskSurveySOComputation && SUCCEEDED(set.ids->get_Count(&set.count)) && set.count > 0) {
      sets_.push_back(set);
    } else {
      // A mixed selection stays usable in part. One computation marked along with some points
      // gives HasAny true and HasOne false, and Read still returns the computation.
      onlyComputations_ = false;
    }
  }
}

std::vector<com::Ref<IComputation>> Choice::Read() const {
  std::vector<com::Ref<IComputation>> computations;
  if (active_) computations.push_back(active_);
  for (const Set& set : sets_) {
    com::Ref<IHostEnumIDs> enumerated;
    std::vector<int32_t> ids;
    if (FAILED(set.ids->get_IDs(enumerated.Out())) || !enumerated) continue;
    enumerated->Reset();
    for (int32_t id = -1; enumerated->Next(&id) == S_OK && id >= 0;) ids.push_back(id);
    // Sorted within a set, while the sets keep the order of the selection: {12, 3} and {7} are
    // read as 3, 12, 7.
    std::sort(ids.begin(), ids.end());
    for (const int32_t id : ids) {
      com::Ref<ISurveyObject> object;
      if (FAILED(set.surveyClass->GetSurveyObject(id, object.Out()))) continue;
      if (auto computation = object.As<IComputation>()) computations.push_back(std::move(computation));
    }
  }
  return computations;
}

}  // namespace calcweb
