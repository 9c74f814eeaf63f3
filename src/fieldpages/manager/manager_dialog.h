// The folders and surveys of survey datasets as a tree, with a box at each survey for its lock. Every command
// changes the database first, and the tree shows what came of it.
#pragma once

#include <functional>
#include <unordered_map>

#include "fieldpages/manager/survey_manager.h"
#include "ui/controls/tree_drag.h"
#include "ui/dialogs/dialog.h"

namespace fieldpages {

class ManagerDialog final : public ui::Dialog {
 public:
  ManagerDialog(const std::vector<ManagedDataset>& datasets, std::function<void()> locked);
  ~ManagerDialog() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  ui::LRESULT OnTree(const ui::TreeViewNotice& notice);

  template <class T>
  com::Ref<T> At(ui::TreeItem item) const {
    const auto found = objects_.find(item);
    return found == objects_.end() ? nullptr : found->second.As<T>();
  }
  bool IsContainer(ui::TreeItem item) const { return item && !At<ISurvey>(item); }
  ui::TreeItem TargetContainer() const;

  ui::TreeItem Insert(IHostDataset* object, ui::TreeItem parent);
  ManagedDataset* ManagedAt(ui::TreeItem container);
  bool Fill(ui::TreeItem container);  // false: the database can't tell just now
  void FillAgain(ui::TreeItem container);
  void Open(ui::TreeItem container, const std::vector<com::Ref<IHostDataset>>& folders);
  void Sort(ui::TreeItem container);
  void ShowWhetherEmpty(ui::TreeItem container);
  void SelectObject(IHostDataset* object, ui::TreeItem container);
  void ShowLock(ui::TreeItem item);
  bool IsHeld(ui::TreeItem item) const;  // by someone else, or by an edit session
  void EnableButtons();

  void NewFolder();
  void NewSurvey();
  void Delete();
  HRESULT DeleteContents(const com::Ref<IHostDataset>& object);
  bool Rename(ui::TreeItem item, const std::u16string& name);
  void ToggleLock(ui::TreeItem item);
  bool CanMove(ui::TreeItem item, ui::TreeItem target) const;
  void Move(ui::TreeItem item, ui::TreeItem target);
  void TellFailure(HRESULT result, ui::TreeItem item);

  std::vector<ManagedDataset> datasets_;
  const std::function<void()> locked_;
  ui::TreeView* tree_ = nullptr;
  ui::HIMAGELIST pictures_ = 0, boxes_ = 0;
  std::unordered_map<ui::TreeItem, com::Ref<IHostDataset>> objects_;
  ui::TreeDrag drag_;
  ui::TreeItem dragged_ = 0;
};

}  // namespace fieldpages
