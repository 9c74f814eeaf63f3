/*
 * Joins the traverse that the tool has open with its three pages and its report. Show takes it
 * from the tool's computation, listens for its runs and enters the form; Clear ends the listening,
 * detaches the pages and lets the traverse go, so the two belong in pairs. While session_.traverse
 * is null there is nothing to show. A change on one page goes through session_.changed to all
 * three, and map clicks go to the page in sight.
 */
#include "linecraft/traverse/traverse_content.h"

#include "com/events.h"
#include "com/module.h"
#include "common/objects/survey_objects.h"
#include "common/tool_forms/object_edit.h"
#include "idl/reporter.h"

namespace linecraft {

namespace {

// Lets the tool store what is typed before the traverse is computed. The callback's result is
// returned to whoever raised the event, and nothing is done after the run.
class RunListener final : public com::Object<RunListener, ICOGOComputationEvents> {
 public:
  HRESULT FinalConstruct(std::function<HRESULT()> before) {
    before_ = std::move(before);
    return S_OK;
  }
  HRESULT OnBeforeCompute() override { return before_(); }
  HRESULT OnAfterCompute() override { return S_OK; }

 private:
  std::function<HRESULT()> before_;
};

}  // namespace

TraverseContent::TraverseContent(ToolSession* session)
    : session_{.tool = session}, report_(session, CLSID_LinesheetsTraverse, [this] {
        return session_.tool->owner->IsValid() && IsReported();  // also when nothing typed waits
      }) {
  session_.changed = [this](uint32_t what) {
    for (TraversePage* page :
         {static_cast<TraversePage*>(&general_), static_cast<TraversePage*>(&parameters_),
          static_cast<TraversePage*>(&adjustment_)})
      page->Changed(what);
  };
}

void TraverseContent::AddPages(common::TabbedTool* form) {
  form_ = form;
  form->pageKeysFirst = true;
  form->Add(os::Text(IDS_TAB_GENERAL), &general_);
  form->Add(os::Text(IDS_TAB_PARAMETERS), &parameters_);
  form->Add(os::Text(IDS_TAB_ADJUSTMENT), &adjustment_);
  report_.AddTo(form);
}

// The form of a new traverse opens with its angle format, which its first leg fixes.
void TraverseContent::Show(bool another) {
  const com::Ref<ISurveyObject>& computation = session_.tool->computation;
  session_.traverse = computation.As<ICOGOTraverse>();
  if (!session_.traverse) return;
  const bool isNew = common::GetSurveyObjectPersistState(computation) == common::PersistState::kNew;
  if (isNew && !session_.tool->readOnly) session_.WriteDefaults();
  report_.Show();
  const auto beforeRun = com::Make<RunListener>(
      [this] { return common::StoreBeforeRun(session_.tool->editor, [this] { form_->Leave(); }); });
  com::Advise(session_.traverse, beforeRun, ICOGOComputationEvents::iid, &runsCookie_);
  if (another) {
    general_.SetContext(0);
    parameters_.SetContext(0);
  }
  if (another && isNew) form_->Select(0);
  form_->Enter();
}

void TraverseContent::Clear() {
  // Needs the traverse and the cookie from Show, so it comes before Reset.
  if (session_.traverse) com::Unadvise(session_.traverse, ICOGOComputationEvents::iid, &runsCookie_);
  report_.Clear();
  general_.Detach();
  parameters_.Detach();
  adjustment_.Detach();
  session_.traverse.Reset();
}

void TraverseContent::ReadOnlyChanged() {
  if (!session_.traverse) return;
  for (TraversePage* page : {static_cast<TraversePage*>(&general_), static_cast<TraversePage*>(&parameters_),
                             static_cast<TraversePage*>(&adjustment_)}) {
    if (page->hwnd()) page->ApplyReadOnly();
  }
}

void TraverseContent::UnitsChanged() { session_.changed(common::ToolPage::kEverything); }

bool TraverseContent::Computed() {
  // A page that holds refused input is not read again here, or that input could be lost: only its
  // closure is renewed, along with adjustment and report. False says that nothing of the kind is
  // held and nothing was done.
  if (!parameters_.HoldsRefused()) return false;
  parameters_.ShowClosure();
  adjustment_.Changed(common::ToolPage::kEverything);
  report_.Show();
  return true;
}

// A traverse counts as valid before it was ever computed; only its being up to date tells.
bool TraverseContent::IsReported() const {
  // Both flags are asked for, and the answer must be valid alone: valid together with out of date
  // is not equal and gives false, as does a failing call.
  constexpr int32_t kMask = voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate;
  const auto computation = session_.tool->computation.As<IComputation>();
  int32_t state = 0;
  return computation && SUCCEEDED(computation->CheckState(kMask, &state)) &&
         state == voskSurveyComputationStateValid;
}

// Null before AddPages, and when the page in front is of another kind.
TraversePage* TraverseContent::pageInSight() const {
  return form_ ? dynamic_cast<TraversePage*>(form_->page()) : nullptr;
}

// Typing goes on after a click that nothing needs.
void TraverseContent::Press(const Pointer& pointer) {
  TraversePage* const page = pageInSight();
  if (!page) return;
  if (pointer.point && page->TakesPoint()) return page->TakePoint(pointer.point);
  page->FocusContext();
}

}  // namespace linecraft
