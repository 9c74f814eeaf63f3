/*
 * Holds together the page for input, the report and the preview of the way. The page calls back
 * into Draw, which hands the way's figures to the preview. AddPages has to come before Show and
 * Press, since both use the form that it sets.
 */
#include "linecraft/stationing/stationing_content.h"

#include "common/objects/survey_objects.h"
#include "idl/reporter.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

// The callback holds this object's address, so the object must stay where it is while the page
// lives.
StationingContent::StationingContent(ToolSession* session)
    : session_(session),
      page_(session, [this] { Draw(); }),
      report_(session, CLSID_LinesheetsStationAndOffset, [session] { return session->owner->IsValid(); }) {}

void StationingContent::AddPages(common::TabbedTool* form) {
  form_ = form;
  form->pageKeysFirst = true;
  form->Add(os::Text(IDS_TAB_TOOL), &page_);
  report_.AddTo(form);
}

void StationingContent::Show(bool another) {
  report_.Show();
  if (another) page_.SetContext(0);
  // What is typed into a new one would be lost behind the report.
  if (another && common::GetSurveyObjectPersistState(session_->computation) == common::PersistState::kNew)
    form_->Select(0);
  form_->Enter();
  Draw();
}

void StationingContent::Clear() {
  report_.Clear();
  preview_.Hide();
  page_.Detach();
}

// Nobody would see what a click changes behind the report.
void StationingContent::Press(const Pointer& pointer) {
  if (form_->page() == &page_) page_.Press(pointer);
}

std::vector<com::Ref<ISurveyObject>> StationingContent::Results() const {
  const com::Ref<ISurveyObject>& end = page_.stationing().to;
  return end ? std::vector{end} : std::vector<com::Ref<ISurveyObject>>();
}

bool StationingContent::Computed() {
  // Unless the page holds something refused, nothing is done here and the caller gets false.
  if (!page_.HoldsRefused()) return false;
  page_.Computed();
  report_.Show();
  return true;
}

void StationingContent::Draw() {
  const common::SurveyPlane plane(session_->survey());
  Figures figures;
  // Without a computation the figures stay empty, and the preview is given those.
  if (session_->computation) page_.stationing().way.Draw(plane, &figures);
  preview_.Show(figures, plane);
}

}  // namespace linecraft
