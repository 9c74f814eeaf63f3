// The form of an editing tool: tabs, and behind each a page. A form may lie in a page of another one. A
// single page fills it without a tab.
//
//   common::TabbedTool form;
//   form.Add(u"&General", &general);
//   form.Add(u"&Report", &report);
//   form.Open(0);                      // the survey editor takes its window
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "common/controls/tab_strip.h"
#include "ui/dialogs/dialog.h"

namespace common {

class TabPage {
 public:
  virtual ui::HWND OpenIn(ui::HWND parent) = 0;  // hidden
  virtual ui::Size LeastSize() const { return {}; }
  virtual void Enter() {}                // it is going to be shown, or something new is to be shown on it
  virtual bool Leave() { return true; }  // false: what was typed needs the user
  virtual bool FocusContext() { return false; }                    // the field that was used last
  virtual bool PressAccessKey(char16_t /*key*/) { return false; }  // an upper-case letter
  virtual bool ShowMenu(ui::Point /*screen*/) { return false; }

 protected:
  ~TabPage() = default;
};

class TabbedTool final : public ui::Dialog, public TabPage, private TabSelectionCallback {
 public:
  TabbedTool();
  ~TabbedTool() override { Destroy(); }

  // Before the form is opened. Pages aren't owned.
  void Add(std::u16string_view caption, TabPage* page) {
    entries_.push_back({std::u16string(caption), page});
  }
  TabPage* page() const { return current_ < 0 ? nullptr : entries_[current_].page; }
  int current() const { return current_; }
  bool Select(int tab);

  // Whether a page that is turned to gets the focus; without an answer it does.
  std::function<bool()> takesFocus;
  // Of a letter that stands for a tab and a field of the page in sight. Pressed again, it means the tab.
  bool pageKeysFirst = false;

  ui::HWND OpenIn(ui::HWND parent) override;
  ui::Size LeastSize() const override;
  void Enter() override;
  bool Leave() override { return !page() || page()->Leave(); }
  bool FocusContext() override { return page() && page()->FocusContext(); }
  bool PressAccessKey(char16_t key) override;
  bool ShowMenu(ui::Point screen) override { return page() && page()->ShowMenu(screen); }

 private:
  struct Entry {
    std::u16string caption;
    TabPage* page;
    ui::HWND window = 0;
  };
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  bool OnSelectTab(ui::HWND strip, int index) override;
  // A page behind the one in front, with something typed to be stored, or to be taken back; -1: none.
  int HiddenWaiting(bool toUndo = false) const;
  void LayOut();
  int TabHeight() const;

  std::vector<Entry> entries_;
  OwnerDrawnTabStrip tabs_{this};
  int current_ = -1;
};

}  // namespace common
