// The window that steps through conflicts:
//
//   constexpr common::ConflictWindowTexts kTexts = {.dialog = IDD_CONFLICTS, ...};
//   common::ConflictWindow window_{kTexts, &list_};
//   window_.Show(application, ui::SW_SHOW);
#pragma once

#include "common/conflicts/conflict_view.h"
#include "ui/dialogs/dialog.h"

namespace common {

// Numbers in the calling deliverable's resources.
struct ConflictWindowTexts {
  int dialog = 0;
  int first = 0, previous = 0, next = 0, last = 0;  // buttons
  int firstPicture = 0, previousPicture = 0, nextPicture = 0, lastPicture = 0;
  int solved = 0;
  int allSolved = 0;  // shown when the list is empty; its place is the view's
  int count = 0;
  bool goesRound = false;  // beyond the last conflict comes the first; "3 - 7" is shown, not the number found
  int helpFile = 0;
  CLSID tool{};  // goes with the window: later clicks are meant for the one that was in hand before
  ConflictMenu menu;
};

class ConflictWindow final : private ui::Dialog {
 public:
  // Both end after this object.
  ConflictWindow(const ConflictWindowTexts& texts, ConflictList* list);
  ~ConflictWindow() override;

  bool exists() const { return hwnd() != 0; }
  ui::HWND window() const { return hwnd(); }
  // Made when it is first shown, above the map, with the first conflict. `how`: SW_SHOW or SW_HIDE.
  HRESULT Show(IHostApplication* application, int how);
  void Close() { Destroy(); }
  void Restart();     // the list is a new one
  HRESULT Refresh();  // what is shown has changed
  IHostScreenDisplay* display() const { return view_.display(); }

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  void GoTo(int conflict);  // -1: there is none
  void Step(int by);
  void Solve();
  void ShowButtons();
  void CenterMap(IHostPoint* place);
  void Forward(const ui::Msg& key);

  const ConflictWindowTexts& texts_;
  ConflictList& list_;
  ConflictView view_;
  com::Ref<IHostApplication> application_;
  com::Ref<IHostFrameworkFacet> toolBefore_;  // in hand when the window was opened
  ui::HBITMAP pictures_[4];
  ui::Hook keys_;
  int count_ = 0, current_ = -1;
  bool changed_ = false;  // conflicts may have been settled since they were found
};

}  // namespace common
