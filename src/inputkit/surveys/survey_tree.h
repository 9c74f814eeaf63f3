/*
 * Declares a form control that shows surveys in a tree view of its own and lets a client hand in
 * and fetch them as enumerations. What a tree item stands for is kept outside the tree: its data
 * is a place in `items_`, and `ItemOf` leads from the tree's handle to that record. The records in
 * turn share their `SurveyChoice` objects by pointer. State of the control such as font and
 * enabling has to be passed on to the inner tree window.
 */
#pragma once

#include "inputkit/form_control.h"
#include "inputkit/surveys/survey_choice.h"
#include "ui/controls/tree_view.h"

namespace inputkit {

using TreeSink = Sink<DIID_ISurveyTreeEvents>;

// Surveys in their datasets and folders, to be looked at or marked. Folders are read when they are first
// opened. Stored: com/persist.h, the look alone.
class SurveyTree final : public FormControl<SurveyTree, ISurveyTree, TreeSink> {
 public:
  static constexpr CLSID kClsid = CLSID_SurveyTree;
  static constexpr int32_t kFontProperty = common::DISPID_FONT;
  static constexpr int32_t kBorderProperty = DISPID_ISurveyTree_BorderStyle;
  static constexpr int32_t kAppearanceProperty = common::DISPID_APPEARANCE;
  static std::span<const common::ControlProperty<ISurveyTree>> Properties();
  static std::span<const int32_t> StoredProperties();
  ~SurveyTree() override;

  HRESULT put_Checkmarks(VARIANT_BOOL on) override;
  HRESULT get_Checkmarks(VARIANT_BOOL* on) override { return Get(checkmarks_, on); }
  HRESULT put_ShowSelAlways(VARIANT_BOOL on) override;
  HRESULT get_ShowSelAlways(VARIANT_BOOL* on) override { return Get(showSelAlways_, on); }
  // Accepted and dropped: a client that sets it gets S_OK but still reads false.
  HRESULT put_ListMode(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_ListMode(VARIANT_BOOL* on) override { return Get(false, on); }
  HRESULT put_VisibleSurveys(VisibleSurveysSettings surveys) override {
    visible_ = surveys;
    return S_OK;
  }
  HRESULT get_VisibleSurveys(VisibleSurveysSettings* surveys) override { return Get(visible_, surveys); }
  HRESULT put_EnableMoveItems(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_EnableMoveItems(VARIANT_BOOL* on) override { return Get(false, on); }
  HRESULT put_ShowAllFolders(VARIANT_BOOL on) override;
  HRESULT get_ShowAllFolders(VARIANT_BOOL* on) override { return Get(showAllFolders_, on); }
  HRESULT put_ToolTip(VARIANT_BOOL on) override;
  HRESULT get_ToolTip(VARIANT_BOOL* on) override { return Get(toolTip_, on); }

  HRESULT SetSurveys(IEnumSurvey* Surveys, IEnumSurvey* MarkedSurveys) override;
  HRESULT GetSurveys(VARIANT_BOOL DoClone, VARIANT_BOOL IncludeMarked, VARIANT_BOOL IncludeUnmarked,
                     IEnumSurvey** Surveys) override;
  HRESULT GetSelectedItem(IHostDataset** Item) override;
  HRESULT SelectAllItems(VARIANT_BOOL Select) override;

 private:
  enum class Kind { kFolder, kSurvey, kDataset };
  // One record serves folders, surveys and datasets alike, so `kind` has to be looked at first:
  // `id` keeps its -1 for what is no survey.
  struct Item {
    Kind kind;
    int32_t id = -1;  // of a survey
    com::Ref<ISurveyFolder> folder = {};
    std::shared_ptr<SurveyChoice> choice;
    std::u16string name;
    bool filled = false;
  };

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  ui::LRESULT OnNotice(const ui::TreeViewNotice& notice);
  // The tree is a separate child window, so it learns of a changed state or font only by being
  // told.
  void EnabledChanged() override { ui::EnableWindow(tree_.hwnd(), enabled_); }
  // The last argument, 1, asks the tree to redraw at once.
  void FontChanged() override { ui::SendMessage(tree_.hwnd(), ui::WM_SETFONT, font(), 1); }
  bool CreateTree();

  Item* ItemOf(ui::TreeItem item);
  static HRESULT ObjectOf(const Item& item, com::Ref<IHostDataset>* object);
  bool Insert(IHostDataset* object, Item item, ui::TreeItem parent);
  void Fill();
  void FillItem(ui::TreeItem item);
  void Toggle(ui::TreeItem item);
  void ShowMarks();

  SurveyChoices choices_;
  // Places must not move while tree items refer to them: erasing one in the middle would make
  // later items point at the wrong record. The pointers keep an `Item` at its address when the
  // vector grows.
  std::vector<std::unique_ptr<Item>> items_;  // a tree item's data is its place here
  ui::TreeView tree_;
  ui::HIMAGELIST images_ = 0, states_ = 0;
  bool checkmarks_ = false;
  bool showSelAlways_ = false;
  bool showAllFolders_ = false;
  bool toolTip_ = true;
  VisibleSurveysSettings visible_ = vsAll;  // kept for its clients
};

}  // namespace inputkit
