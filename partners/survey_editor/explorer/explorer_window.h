// The explorer's window: the lists of the active result set, and beside them the rows of one or the form of
// the active object.
//
//   [<][>] [list][form]  result set            commands  find
//   +------------------+---------------------------------+
//   | Tacheometry (3)  |  rows, or the tool's form       |
//   |   T1             |                                 |
//   | Point (120)      |                                 |
//   +------------------+---------------------------------+
//   state of the object
#pragma once

#include <vector>

#include "survey_editor/explorer/command_buttons.h"
#include "survey_editor/explorer/detail_area.h"
#include "survey_editor/explorer/object_table.h"
#include "survey_editor/explorer/search_pane.h"
#include "survey_editor/shown_objects.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tree_view.h"
#include "ui/dialogs/dialog.h"

namespace survey_editor {

class ExplorerWindow final : public ui::Window {
 public:
  // Whose objects it shows, and who is told what the user does.
  struct Owner {
    virtual ShownObjects& shown() = 0;
    virtual void OpenSet(int index) = 0;
    virtual void OpenList(int list) = 0;
    virtual void OpenObject(int list, int32_t id) = 0;   // with its form
    virtual void FocusObject(int list, int32_t id) = 0;  // in its list
    virtual std::u16string StateOfObject() = 0;
    virtual bool ShowToolMenu(ui::Point screen) = 0;  // of the focused row; false: there is none
    virtual IHostMap* map() = 0;
    virtual void Find(const com::String& name, IResultSetDef* definition) = 0;
    virtual void FocusMoved() = 0;
    virtual void FocusForm() = 0;     // in the field that was used last
    virtual bool MayLeaveForm() = 0;  // false: what was typed needs the user, who sees it
    virtual bool CanDelete() = 0;     // what is selected, or the object with its form
    virtual void Delete() = 0;

   protected:
    ~Owner() = default;
  };
  ExplorerWindow(Owner* owner, IUOMSupport* units) : owner_(owner), table_(units) {}
  ~ExplorerWindow() override { Destroy(); }

  bool Open(ui::HWND parent, IHostApplication* application);
  DetailArea& detail() { return detail_; }
  bool searching() const { return searching_; }  // in the place of rows or form

  void ShowSet();      // another result set, another mode, or other objects in it
  void ShowObject();   // another one is active
  void UpdateState();  // of buttons and of the object
  void ShowFocused() { list_->EnsureVisible(list_->FocusedRow()); }
  void Forget() { table_.Forget(); }  // rows have changed
  void LayersChanged() {
    if (searching_) search_.ShowLayers(owner_->map());
  }
  void ForgetSearch() { search_.Forget(); }  // the document closes
  void ReadSelection();                      // into the active set
  void TakeFocus();
  void FocusObjects();  // in the list or the tree
  void ShowBar(bool show);
  bool HoldsTyped() const { return detail_.form() && ui::HoldsTyped(detail_.form()); }  // to be stored
  void BackToForm();

 private:
  struct Place {
    int list;
    int32_t id;  // -1: the list itself
  };
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  ui::LRESULT OnNotify(const ui::NotifyHeader& header);
  void OnCommand(int id);
  bool PressSearchKey(const ui::Msg& msg);
  bool PressTab(const ui::Msg& msg);
  bool PressDelete(const ui::Msg& msg);
  void LayOut();
  int UsualTreeWidth(ui::Size room) const;
  void FillBar();
  void FillTree();
  void FillBranch(ui::TreeItem branch, int list);
  void FillColumns();
  int NameColumn() const;
  void FillRows();
  void FitColumns();
  void OnTreeSelection(ui::TreeItem item);
  void OnListNotice(const ui::ListViewNotice& notice);
  void ShowMenu(ui::Point screen);
  void SelectObject();
  void ShowRight();
  std::u16string NameOf(const ObjectList& list, int32_t id);
  ObjectList* ShownList();

  Owner* owner_;
  ObjectTable table_;
  CommandButtons commands_;
  ui::HIMAGELIST images_ = 0;
  ui::HWND bar_ = 0, title_ = 0, state_ = 0, nothing_ = 0;
  ui::HWND treeWindow_ = 0, listWindow_ = 0;
  ui::TreeView* tree_ = nullptr;
  ui::ListView* list_ = nullptr;
  DetailArea detail_;
  SearchPane search_{[this](const com::String& name, IResultSetDef* definition) {
    owner_->Find(name, definition);
    TakeFocus();  // keys go on in what was found
  }};
  bool searching_ = false;  // instead of rows or form
  int32_t shownSet_ = 0;
  std::pair<int32_t, int> rowsOf_;  // a result set and the list in it
  // After something was typed or clicked, anywhere, commands may be enabled or not.
  ui::Hook input_;
  ui::Timer quiet_;
  std::vector<Place> places_;  // by the data of tree items
  bool barVisible_ = true;
  bool filling_ = false;  // what controls tell meanwhile isn't the user's doing
  int treeWidth_ = 0;
  bool dividerMoved_ = false;
  int grip_ = -1;            // where the divider was taken
  std::vector<int> fitted_;  // the columns' widths, to what stands in them
  int32_t fittedSet_ = 0;
  int sortedBy_ = -1;
  bool descending_ = false;
};

}  // namespace survey_editor
