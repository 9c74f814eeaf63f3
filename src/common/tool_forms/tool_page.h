#pragma once

#include "common/tool_forms/tabbed_tool.h"
#include "common/tool_forms/tool_form.h"
#include "idl/fieldstore.h"

namespace common {

// A page of a computation's tool. It reads from the computation when it is shown and something has changed
// that it rests on, and stores only what it has read from the computation that is active.
//
// What has changed is told by flags of the tool's own; the first one stands for everything.
class ToolPage : public ToolForm, public TabPage {
 public:
  static constexpr uint32_t kEverything = 1;

  // `readsOn`: what the page rests on; `atOnce`: what it doesn't wait with while it is in sight.
  ToolPage(int id, std::vector<Field> fields, std::u16string_view helpFile, uint32_t readsOn, uint32_t atOnce)
      : ToolForm(id, std::move(fields), helpFile), readsOn_(readsOn | kEverything), atOnce_(atOnce) {}

  void Changed(uint32_t what);
  virtual void Detach();  // lets go of all survey objects
  bool Commit();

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
  virtual bool HasComputation() const = 0;
  virtual bool IsReadOnly() const = 0;
  virtual void Read() = 0;
  // The database couldn't be read: Read is called again when the page is entered, and nothing is stored until
  // then.
  void ReadLater() { loaded_ = false; }
  virtual void Clear() = 0;
  virtual bool Store() { return true; }  // what was typed; false: it needs the user
  virtual void Committed() {}            // nothing waits any more; perhaps there was nothing to store
  void ReadAgain() {
    loaded_ = false;
    Enter();
  }
  void TakeBack() {
    ReadAgain();
    TakenBack();
  }
  virtual void TakenBack() {}  // what was typed: the computation may be up to date again
  virtual bool HasTypedRow() const { return false; }  // of a grid; it waits until it is left
  // False: it was stored instead, as the step that is undone next.
  virtual bool UndoTypedRow() {
    TakeBack();
    return true;
  }
  // Enter stores, Escape takes back what was typed. So does an undo, as long as a row waits.
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  // It reads or stores: what its controls tell meanwhile isn't the user's doing. A box may have taken the
  // focus.
  bool busy_ = false;

 private:
  uint32_t readsOn_, atOnce_, stale_ = 0;
  bool loaded_ = false;
};

}  // namespace common
