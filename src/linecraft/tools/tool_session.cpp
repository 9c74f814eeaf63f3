/*
 * Finds and names points for the shown computation, runs it, and stores changes to it. Edit runs
 * the caller's function as one step of the editor, then has the owner either note that it was
 * stored or read everything again. PointIn remembers new points in made, and LetGoOfMade turns
 * these into plain IDs in madeBefore. From both lists DropMade and DropLeftBehind know which
 * points the tool may delete again; they take a sketch, so they belong inside the function given
 * to Edit.
 */
#include "linecraft/tools/tool_session.h"

#include <algorithm>

#include "com/errors.h"
#include "common/constructions/survey_plane.h"
#include "common/errors.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/object_edit.h"
#include "common/tool_forms/point_field.h"
#include "common/values/filled_text.h"
#include "idl/host_application.h"
#include "idl/host_array.h"
#include "idl/markwork.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tools/linked_shapes.h"
#include "ui/dialogs/property_page.h"

namespace linecraft {

com::Ref<ISurvey> ToolSession::survey() const {
  com::Ref<ISurvey> survey;
  if (computation) computation->get_Survey(survey.Out());
  return survey;
}

// The editor's target counts only if it lies in the computation's dataset. With no target, or one
// from elsewhere, new points go to the computation's own survey.
com::Ref<ISurvey> ToolSession::target() const {
  com::Ref<ISurvey> target;
  com::Ref<ISurveyDataset> dataset;
  if (editor) editor->get_TargetSurvey(target.Out());
  if (target) target->get_SurveyDataset(dataset.Out());
  return dataset && com::SameObject(dataset, common::DatasetOf(computation)) ? target : survey();
}

com::Ref<ISurveyClass> ToolSession::points() const {
  return computation ? common::FindPointClass(common::DatasetOf(computation)) : nullptr;
}

namespace {

// An undo may have taken it away since it was selected, which the object itself doesn't know.
bool IsThere(ISurveyObject* object) {
  int32_t id = 0;
  com::Ref<ISurveyPoint> found;
  const auto point = com::Query<ISurveyPoint>(object);
  const auto points = common::DatasetOf(object).As<ISurveyPointContainer>();
  // The ID has to be found again in the dataset, as the object's own state stays "stored" after
  // its row has gone. A point that is still new fails too.
  return point && points && common::GetSurveyObjectPersistState(object) == common::PersistState::kStored &&
         SUCCEEDED(point->get_UniqueID(&id)) && SUCCEEDED(points->get_Point(id, found.Out())) && found;
}

}  // namespace

com::Ref<ISurveyObject> ToolSession::SelectedPoint() const {
  com::Ref<IHostArray> selection;
  int32_t selected = 0;
  if (!site || FAILED(site->Input(selection.Out())) || !selection) return nullptr;
  selection->get_Count(&selected);
  // Backwards, so that the last fitting point wins. With points A and B and then a line selected,
  // i starts at 2, passes over the line and stops at B, unless B has no place, was deleted or is
  // of another dataset.
  for (int32_t i = selected - 1; i >= 0; --i) {
    com::Ref<IUnknown> element;
    selection->get_Element(i, element.Out());
    const auto point = element.As<ISurveyObject>();
    if (IsOfDataset(point) && IsThere(point) && HasPlace(point)) return point;
  }
  return nullptr;
}

bool ToolSession::IsOfDataset(ISurveyObject* point) const {
  return com::SameObject(common::DatasetOf(point), common::DatasetOf(computation));
}

bool ToolSession::AcceptsPoint(ISurveyObject* point, int caption) const {
  if (IsOfDataset(point)) return true;
  ui::MessageBox(0, os::Text(IDS_OTHER_DATASET), os::Text(caption), ui::MB_ICONWARNING);
  return false;
}

std::optional<com::Ref<ISurveyObject>> ToolSession::PointIn(ISurveyObjectIdent* field,
                                                            ISurveyObject* former) {
  auto named = common::PointIn(field, points(), former);
  if (!named)
    ui::MessageBox(0, common::WhyNoPoint(IDS_NO_NEW_POINTS), os::Text(IDS_WARNING), ui::MB_ICONWARNING);
  // An existing point isn't recorded here, so naming it doesn't make it one that DropMade may
  // delete.
  if (named && common::GetSurveyObjectPersistState(*named) == common::PersistState::kNew)
    made.push_back(*named);
  return named;
}

void ToolSession::LetGoOfMade() {
  for (const com::Ref<ISurveyObject>& point : std::exchange(made, {})) {
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(point);
    // A negative ID couldn't be looked up later, so such a point is simply forgotten.
    if (ids.id >= 0) madeBefore.push_back(ids);
  }
}

void ToolSession::DropMade(ISurveyEditorSketch* sketch, const com::Ref<ISurveyObject>& point) {
  const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(point);
  const auto isIt = [&](const auto& known) { return known.id == ids.id && known.classId == ids.classId; };
  if (common::GetSurveyObjectPersistState(point) != common::PersistState::kStored) return;
  // An undo brings it back, but without its ID the object that was deleted can't tell which one it is.
  if (std::erase_if(made, [&](const auto& known) { return com::SameObject(known, point); }))
    madeBefore.push_back(ids);
  // Neither made in this session nor known from before: the point isn't the tool's to delete.
  if (std::ranges::none_of(madeBefore, isIt)) return;
  // Its coordinates would go with it: a height that somebody entered, or a place in another survey.
  com::Ref<IEnumSurveyObject> coordinates;
  com::Ref<ISurveyObject> any;
  // Next gives S_OK while there is an element, so any other answer means that the point has no
  // coordinates. If the question itself fails, the point stays.
  if (SUCCEEDED(point.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles,
                                                         coordinates.Out())) &&
      coordinates->Next(any.Out()) != S_OK)
    common::DeleteObject(sketch, point);  // refused when others are built on it
}

void ToolSession::DropLeftBehind(ISurveyEditorSketch* sketch,
                                 const std::vector<com::Ref<ISurveyObject>>& used) {
  const com::Ref<ISurveyClass> its = madeBefore.empty() ? nullptr : points();
  // Over a copy, since DropMade may add to madeBefore and so invalidate the iterators of this
  // loop. An ID whose row has gone isn't found and is passed over.
  for (const common::SurveyObjectIDs& ids : std::vector(madeBefore)) {
    const auto isUsed = [&](const auto& point) { return common::GetSurveyObjectIDs(point).id == ids.id; };
    com::Ref<ISurveyObject> point;
    if (std::ranges::none_of(used, isUsed) && its && SUCCEEDED(its->GetSurveyObject(ids.id, point.Out())) &&
        point)
      DropMade(sketch, point);
  }
}

bool ToolSession::CanRedo() const {
  const com::Ref<IHostOperationStack> steps = common::StepsOf(editor);
  com::Ref<IHostOperation> next;
  return steps && SUCCEEDED(steps->get_RedoOperation(next.Out())) && next;
}

// No is the default button, so pressing Enter in haste leaves the existing point as it is.
bool ToolSession::ReusesPoint() {
  return ui::MessageBox(0, os::Text(IDS_REUSE_POINT), os::Text(IDS_REUSE_POINT_CAPTION),
                        ui::MB_YESNO | ui::MB_ICONINFORMATION | ui::MB_DEFBUTTON2) == ui::IDYES;
}

bool ToolSession::HasCoordinate(ISurveyObject* point) const {
  return common::CurrentPosition(survey(), com::Query<IKVPoint>(point)).has_value();
}

bool ToolSession::GiveCoordinate(ISurveyObject* point, int toolName) {
  com::Ref<ICoordinate> made;
  // Held to compare by identity afterwards: if the session has another computation by then, the
  // point must not be stored on its behalf.
  com::Ref<ISurveyObject> shown = computation;
  const auto named = com::Query<IKVPoint>(point);
  if (named && naming)
    naming->ManageSurveyPoint(com::Query<ISurveyPoint>(point), survey(), nullptr, made.Out());
  // Asked for the coordinate, the user may have gone to the point's own form.
  if (!com::SameObject(shown, computation)) return false;
  // Released before Edit, which on failure reads the computation again; a reference held here
  // would keep the old state alive.
  shown.Reset();
  // No coordinate came of it, which isn't a failure: the point can be used, and HasCoordinate goes
  // on saying that it has none.
  if (!made) return true;
  return Edit(IDS_CREATE_COORDINATE, IDS_WARNING, toolName, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    // The coordinate is stored first, then joined to the point, then the point itself is stored.
    // named can't be null here, as made is filled only when it is there.
    RETURN_IF_FAILED(sketch->StoreObject(made));
    RETURN_IF_FAILED(named->AddCoordinate(made.As<IKVCoordinate>()));
    return sketch->StoreObject(point);
  });
}

void ToolSession::TellUnknown(std::u16string_view name) {
  unknownNote.Show(editor, name.empty() ? u"" : common::FilledText(IDS_UNKNOWN_POINT, {name}));
}

int32_t ToolSession::Choose(const ui::Menu& menu, ui::HWND window, ui::Point screen) const {
  const auto explorer = editor.As<ISurveyExplorer>();
  // Suspended for as long as the menu is open and resumed whatever was chosen; the two calls must
  // stay a pair, with no return between them.
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_TRUE);
  const int32_t chosen = ui::TrackPopupMenu(menu, screen, window, ui::TPM_RETURNCMD);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_FALSE);
  return chosen;
}

std::u16string ToolSession::Compute() const {
  const com::ExpectedFailure isStoredAnyway;
  voskSurveyComputationStateFlag state{};
  com::Ref<IErrorInfo> error;
  const HRESULT computed = computation.As<IComputation>()->Compute(nullptr, &state);
  // Fetched even if nothing is told, since this also takes the error off the thread, where a later
  // call could mistake it for its own.
  com::GetErrorInfo(&error);
  // A failure code alone yields no text; it takes S_FALSE or an incorrect state.
  const bool tells = computed == S_FALSE || state == voskSurveyComputationStateIncorrect;
  return tells ? common::DescribeErrorInfo(error) : std::u16string();
}

bool ToolSession::Edit(int stepText, int caption, int toolName,
                       const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit) {
  // The inner block ends the wait cursor before any message appears. Clearing the thread's error
  // first makes sure that a reason found later comes from this edit.
  HRESULT result = S_OK;
  {
    const ui::WaitCursor wait;
    com::SetErrorInfo(nullptr);
    result = common::EditObjects(editor, os::Text(stepText), edit);
  }
  if (SUCCEEDED(result)) {
    owner->Stored();
    return true;
  }
  // Taken before ReadAgain, whose own calls could replace the thread's error.
  com::Ref<IErrorInfo> error;
  com::GetErrorInfo(&error);
  std::u16string reason = common::DescribeErrorInfo(error);
  if (reason.empty()) reason = os::Text(IDS_UNEXPECTED);
  // Last, since the editor goes on while the message stands.
  owner->ReadAgain();
  ui::MessageBox(0,
                 os::Text(IDS_ERROR_IN) + u" " + os::Text(toolName) + u" " + os::Text(IDS_TOOL) + u":\n- " +
                     reason + u"\n\n" + os::Text(IDS_RELOAD),
                 os::Text(caption), ui::MB_ICONWARNING);
  return false;
}

}  // namespace linecraft
