#include "survey_editor/commands/target_box.h"

#include "survey_editor/resource_ids.h"
#include "ui/controls/controls.h"

namespace survey_editor {
namespace {

constexpr common::CommandTexts kTexts = {.name = u"SurveyEditor_TargetSurvey",
                                         .caption = IDS_TARGET_SURVEY,
                                         .tooltip = IDS_TARGET_SURVEY_TIP,
                                         .message = IDS_TARGET_SURVEY_TIP,
                                         .category = IDS_COMMANDS,
                                         .helpFile = 0,
                                         .helpContext = 0};

std::u16string NameOf(ISurvey* survey) {
  com::Ref<ISurveyDataset> dataset;
  com::String name, owner;
  survey->GetName(name.Out());
  if (SUCCEEDED(survey->get_SurveyDataset(dataset.Out())) && dataset) dataset->GetName(owner.Out());
  return owner.str() + u" - " + name.str();
}

}  // namespace

TargetBox::TargetBox() : EditorCommand(kTexts) {}

HRESULT TargetBox::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Guard([&] {
    voskSurveyEditState state = voskSurveyStateNotEditing;
    if (editor()) editor()->get_EditState(&state);
    Follow();
    return Answer(state != voskSurveyStateNotEditing, Enabled);
  });
}

HRESULT TargetBox::get_Tooltip(BSTR* Tooltip) {
  voskSurveyEditState state = voskSurveyStateNotEditing;
  if (editor()) editor()->get_EditState(&state);
  const int text = state == voskSurveyStateEditingLocked ? IDS_LOCK_SURVEY_TIP : IDS_TARGET_SURVEY_TIP;
  return com::CopyText(os::ModuleResources().String(text), Tooltip);
}

HRESULT TargetBox::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    constexpr ui::Rect kPlace{0, 0, 200, 24};
    constexpr int kOpen = 200;
    if (!frame_.hwnd()) {
      if (!frame_.Create({.style = ui::WS_POPUP, .rect = kPlace})) return E_FAIL;
      list_ = ui::CreateWindow({.base = u"ComboBox",
                                .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP | ui::WS_VSCROLL |
                                         static_cast<uint32_t>(ui::CBS_DROPDOWNLIST),
                                .rect = {0, 0, kPlace.right, kOpen},
                                .parent = frame_.hwnd(),
                                .id = 1});
      Follow();
    }
    *hWnd = static_cast<int32_t>(frame_.hwnd());
    return S_OK;
  });
}

HRESULT TargetBox::OnFocus(IHostCompletion* Completion) {
  completion_ = Completion;
  return ui::SetFocus(list_) ? S_OK : S_FALSE;
}

void TargetBox::Follow() {
  com::Ref<ISurvey> target;
  voskSurveyEditState state = voskSurveyStateNotEditing;
  if (!list_ || !editor()) return;
  editor()->get_EditState(&state);
  editor()->get_TargetSurvey(target.Out());
  ui::EnableWindow(list_, state != voskSurveyStateNotEditing);
  if (target.get() == shown_.get() || ui::SendMessage(list_, ui::CB_GETDROPPEDSTATE)) return;
  shown_ = target;
  ui::Choices rows(list_);
  rows.Clear();
  surveys_.clear();
  if (target) {
    rows.Add(NameOf(target));
    rows.Select(0);
  }
}

// Which surveys can be edited is worked out when somebody looks.
void TargetBox::Fill() {
  if (!editor()) return;
  ui::Choices rows(list_);
  surveys_ = editor()->WritableSurveys();
  rows.Clear();
  for (const com::Ref<ISurvey>& survey : surveys_) {
    const int row = rows.Add(NameOf(survey));
    if (com::SameObject(survey, shown_)) rows.Select(row);
  }
}

void TargetBox::Choose() {
  const int row = ui::Choices(list_).Selected();
  if (row >= 0 && row < std::ssize(surveys_) && editor()) {
    const com::Ref<ISurvey> chosen = surveys_[static_cast<std::size_t>(row)];
    if (SUCCEEDED(editor()->putref_TargetSurvey(chosen))) shown_ = chosen;
  }
  if (const com::Ref<IHostCompletion> completion = std::exchange(completion_, nullptr))
    completion->SetComplete();
}

ui::LRESULT TargetBox::Frame::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_COMMAND) {
    const int code = ui::HighWord(wParam);
    if (code == ui::CBN_DROPDOWN) box->Fill();
    if (code == ui::CBN_SELENDOK || code == ui::CBN_SELCHANGE) box->Choose();
    return 0;
  }
  if (message == ui::WM_SIZE && box->list_) {
    const ui::Rect client = ui::GetClientRect(hwnd());
    ui::SetWindowPos(box->list_, 0, {0, 0, client.right, 200}, ui::SWP_NOZORDER | ui::SWP_NOMOVE);
    return 0;
  }
  return Next(message, wParam, lParam);
}

}  // namespace survey_editor
