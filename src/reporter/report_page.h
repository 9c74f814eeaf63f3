// The page on which a user chooses how a report looks, previews and saves it. The report object knows its
// computation; the page only asks it for documents.
#pragma once

#include "common/pages/property_page.h"
#include "idl/reporter.h"
#include "reporter/style_grid.h"
#include "reporter/xml_converter.h"
#include "ui/controls/controls.h"
#include "ui/controls/tree_view.h"

namespace reporter {

class ReportPage final : public common::PropertyPage<ReportPage, IReportPage, IReportInfoEvents> {
 public:
  ReportPage();
  void FinalRelease();

  // IReportPage
  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT put_Appearance(ReportAppearanceType Appearance) override;
  HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) override;
  HRESULT put_ShowContextText(VARIANT_BOOL ShowContextText) override;
  HRESULT put_ReportInfo(IReportInfo* ReportInfo) override;
  // IPropertyPage
  HRESULT SetObjects(uint32_t count, IUnknown** objects) override;
  HRESULT Apply() override;
  // IReportInfoEvents
  HRESULT SourceObjectChanged(VARIANT_BOOL DisablePreviewSave) override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void OnDestroy();

  // ---- settings for each type of report (page_settings.cpp)
  void LoadSettings();
  void SaveSettings();
  void EmptyLists();

  // ---- style sheets and styles (page_styles.cpp)
  void AddSheet(const os::Path& path);
  std::optional<os::Path> SelectedSheet() const;
  void LoadSheet(int style);
  bool TryLoadSheet();
  void ApplyStyle();
  void Browse();
  void SaveStyle();
  void DeleteStyle();
  int AddStyle(const xml::Node& style);
  void RemoveStyles(std::u16string_view name);
  bool SaveStylesFile(std::u16string_view style);

  // ---- sections
  void FillTree(const std::vector<xml::Node>& sections, ui::TreeItem parent);
  void TickItem(ui::TreeItem item, bool ticked);
  void TickBelow(ui::TreeItem item, bool ticked);
  void TreeClicked();
  void ToggleSection(ui::TreeItem item);  // with Ctrl also those below it
  ui::TreeView* Tree() const;

  // ---- output (page_output.cpp)
  void Preview();
  void Save();
  std::optional<xml::Document> MakeReport(bool emptyTags) const;
  bool WriteHtml(const xml::Document& report, const os::Path& file);
  bool StoreLastUsed();

  void Enable(int id, bool enable);
  void EnableAll(bool enable);
  void FocusMoved(int id);
  void ShowError(const std::u16string& text) const;

  // Delete in the list of styles.
  struct StyleKeys final : ui::Window {
    explicit StyleKeys(ReportPage* page) : page(page) {}
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
    ReportPage* page;
  };

  com::Ref<IReportInfo> report_;
  uint32_t cookie_ = 0;
  std::u16string type_;  // of the report
  ReportAppearanceType appearance_ = rap3D;
  bool readOnly_ = false, showContext_ = false;
  int focus_ = 0;

  std::vector<os::Path> sheets_;       // the list's entries point here
  std::vector<xml::Node> styleNodes_;  // likewise
  std::vector<xml::Node> sections_;    // of the tree's items, from 1
  int loadedSheet_ = -1;               // in `sheets_`
  com::Ref<XmlConverter> converter_;   // keeps the sheet
  StylesFile styles_;                  // none loaded: no styles
  xml::Node working_;

  com::Ref<StyleGrid> parameters_;
  StyleKeys styleKeys_{this};
  ui::Window hidden_;  // holds the page until its user has placed it
  ui::HFONT bold_ = 0;
  ui::HIMAGELIST states_ = 0;
};

}  // namespace reporter
