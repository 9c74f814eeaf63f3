/*
 * Turns what the explorer shows into a class of survey points and a set of object IDs. In the
 * detail view that is the editor's active object, otherwise the first definition of the explorer's
 * selection that fits. Both ways put the class to the same test, and whatever fails or doesn't
 * match ends in an empty result, so the caller learns from a null class that there is nothing to
 * work on.
 */
#include "common/editing/explorer_selection.h"

namespace common {

namespace {

// A null `only` lets any class of survey points through; a null class fits nothing.
bool Fits(ISurveyClass* surveyClass, ISurveyClass* only) {
  voskSurveyObjectType type = voskSurveySOAny;
  return surveyClass && SUCCEEDED(surveyClass->get_SurveyObjectType(&type)) &&
         type == voskSurveySOSurveyPoint && (!only || com::SameObject(surveyClass, only));
}

SelectedPoints ActivePoint(ISurveyEditor* editor, ISurveyClass* only) {
  com::Ref<ISurveyObject> active;
  com::Ref<ISurveyClass> its;
  com::Ref<ISurveyDataset> dataset;
  SelectedPoints selected;
  int32_t id = -1;
  if (FAILED(editor->get_ActiveObject(active.Out())) || !active) return {};
  if (FAILED(active->get_SurveyClass(its.Out())) || !Fits(its, only)) return {};
  if (FAILED(active->get_ID(&id)) || id < 0 || FAILED(its->get_SurveyDataset(dataset.Out()))) return {};
  if (FAILED(dataset->CreateIDSet(selected.ids.Out())) || FAILED(selected.ids->AddID(id, nullptr))) return {};
  selected.surveyClass = its;
  return selected;
}

}  // namespace

SelectedPoints PointsSelectedInExplorer(ISurveyEditor* editor, ISurveyClass* only) {
  const auto explorer = com::Query<ISurveyExplorer>(editor);
  com::Ref<IResultSetDef> selection;
  VARIANT_BOOL open = VARIANT_FALSE, any = VARIANT_FALSE;
  voskSurveyResultSetViewMode mode = voskSurveyRSViewList;
  int32_t index = -1, count = 0;
  if (!explorer || FAILED(explorer->get_IsOpen(&open)) || !open) return {};
  // Here the selection isn't asked, even if the active object turns out not to fit.
  if (SUCCEEDED(editor->get_ActiveResultSetIndex(&index)) && index >= 0 &&
      SUCCEEDED(editor->get_ResultSetViewMode(index, &mode)) && mode == voskSurveyRSViewDetail)
    return ActivePoint(editor, only);
  if (FAILED(explorer->HasSelection(&any)) || !any || FAILED(explorer->get_Selection(selection.Out())))
    return {};
  const auto definitions = selection.As<IMultiObjectResultSetDef>();
  if (!definitions || FAILED(definitions->get_DefCount(&count))) return {};
  for (int32_t i = 0; i < count; ++i) {
    com::String name;
    com::Ref<ISurveyObjectFilter> filter;
    // New in each round, so that nothing of a definition that was passed over gets into the
    // result.
    SelectedPoints selected;
    VARIANT_BOOL excluded = VARIANT_FALSE;
    // Of a line class, excluded points and two further point sets, the third definition is
    // returned and the fourth isn't read.
    if (SUCCEEDED(definitions->GetDef(i, name.Out(), selected.surveyClass.Out(), filter.Out(),
                                      selected.ids.Out(), &excluded)) &&
        !excluded && selected.ids && Fits(selected.surveyClass, only))
      return selected;
  }
  return {};
}

}  // namespace common
