// A page of the point tool.
#pragma once

#include "common/raised.h"
#include "common/tool_forms/tabbed_tool.h"
#include "common/tool_forms/tool_form.h"
#include "idl/host_geometry.h"
#include "markcraft/point_tool/point_menu.h"
#include "markcraft/point_tool/point_session.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

class PointPage : public common::ToolForm, public common::TabPage {
 public:
  PointPage(PointSession* session, int id, std::vector<Field> fields)
      : ToolForm(id, std::move(fields), os::Text(IDS_HELP_FILE)), session_(session) {}

  virtual void Start() { Show(); }  // another point has become active
  virtual void Show() = 0;          // what the point has; forgets what was typed
  virtual void Clear() = 0;
  virtual bool Commit() = 0;  // what was typed; false: it was refused
  virtual void ApplyReadOnly() = 0;
  virtual void UnitsChanged() = 0;

  virtual bool TakesPlace() const { return false; }  // of a click on the map
  virtual bool TakePlace(IHostPoint*) { return false; }

  ui::HWND OpenIn(ui::HWND parent) override { return Open(parent) ? hwnd() : 0; }
  void Enter() override { Show(); }
  // What is refused is told, and another page may be read. Only a slip would be forgotten without a word.
  bool Leave() override {
    Commit();
    if (session_->readOnly || !HoldsSlip()) return true;
    ui::SetFocus(ui::GetParent(hwnd()));  // the field tells what is wrong as soon as it is left
    ui::FocusTyped(hwnd());
    return false;
  }
  bool FocusContext() override { return ToolForm::FocusContext(); }
  bool PressAccessKey(char16_t key) override { return ToolForm::PressAccessKey(key); }
  bool ShowMenu(ui::Point screen) override {
    ShowPointMenu(session_, hwnd(), screen);
    return true;
  }

 protected:
  virtual bool HoldsSlip() const { return false; }  // a text that is no number, since the last `Commit`
  virtual bool Waits() { return !session_->readOnly && HoldsSlip(); }  // with what can't be stored as it is
  virtual bool MayGiveUp() { return Waits(); }                         // so that an undo takes back only that
  virtual bool GiveUp() {                                              // what waits; false: nothing changes
    SetTyping(true);
    return ToolForm::OnMessage(ui::EM_UNDO, 0, 0) != 0;
  }

  // Enter stores what was typed, Escape takes it back.
  void OnCommand(int id, int) override {
    if (id == ui::IDOK) Commit();
    if (id == ui::IDCANCEL) session_->owner->ReadPoint();
  }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message == ui::WM_MENUSELECT) ExplainCommand(session_->editor, static_cast<int>(wParam & 0xFFFF));
    if (message == ui::EM_CANUNDO && Waits()) return 1;
    if (message == ui::EM_KEEPSTYPED && MayGiveUp()) return 1;
    if (message == ui::EM_UNDO && !typing() && MayGiveUp()) return GiveUp();
    if (message == ui::EM_SCROLLCARET) return FocusContext(), 0;  // to what waits
    return ToolForm::OnMessage(message, wParam, lParam);
  }
  void Typed() {
    SetTyping(true);
    session_->owner->StateChanged(voskSurveyObjectDataOutOfDate);
  }

  PointSession* session_;
};

}  // namespace markcraft
