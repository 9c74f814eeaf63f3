#pragma once

#include "common/raised.h"
#include "common/tool_forms/tabbed_tool.h"
#include "common/tool_forms/tool_form.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {

// A page of a total-station tool. It reads from the computation when it is shown and something has changed
// that it rests on, and stores only what it has read from the computation that is active.
class StationPage : public common::ToolForm, public common::TabPage {
 public:
  // `readsOn`: Change flags. Pages with results read at once when they are in sight.
  StationPage(StationSession* session, int id, std::vector<Field> fields, uint32_t readsOn)
      : ToolForm(id, std::move(fields), TextOf(IDS_HELP_FILE)), session_(session), readsOn_(readsOn) {}

  void Changed(uint32_t what);
  void Detach();  // lets go of all survey objects
  bool Commit() { return !loaded_ || session_->readOnly || Store(); }

  virtual void InitNew(ISurveyObject* /*computation*/) {}  // writes defaults into one that nobody has seen
  virtual void ApplyReadOnly() {}
  virtual bool TakesPoint() const { return false; }  // of a click on the map
  virtual void TakePoint(ISurveyObject* /*point*/) {}

  ui::HWND OpenIn(ui::HWND parent) override;
  ui::Size LeastSize() const override { return ui::DialogPixelSize(description()); }
  void Enter() override;
  bool Leave() override { return Commit(); }
  bool FocusContext() override { return ToolForm::FocusContext(); }
  bool PressAccessKey(char16_t key) override { return ToolForm::PressAccessKey(key); }

 protected:
  virtual void Read() = 0;
  virtual void Clear() = 0;
  virtual bool Store() { return true; }  // what was typed; false: it needs the user
  void ReadAgain() {
    stale_ = kEverything;
    Enter();
  }
  // Enter stores, Escape takes back what was typed.
  void OnCommand(int id, int code) override;
  void Typed(uint32_t what) { session_->owner->Changed(what, true); }

  StationSession* session_;

 private:
  uint32_t readsOn_, stale_ = kEverything;
  bool loaded_ = false;
};

// Stretches a control to the right and to the bottom of its form.
void FillRest(ui::HWND form, int control);

using common::Raised;

}  // namespace stationcraft
