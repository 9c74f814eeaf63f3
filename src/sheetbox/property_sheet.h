// The window of the property dialog.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/sheetbox.h"
#include "sheetbox/separator_line.h"
#include "ui/dialogs/dialog.h"

namespace sheetbox {

class PropertyDialog;

struct SheetOptions {
  voskSurveyPropertyDlgStyle style;
  ui::HWND owner;
  std::u16string title;
  voskSurveyDlgStartupPosition position;
  int x, y;
};

class PropertySheet final : public ui::Dialog {
 public:
  PropertySheet(PropertyDialog& dialog, SheetOptions options);
  ~PropertySheet() override;

  int shownPage() const { return shownPage_; }  // -1 before the first one is shown
  void UpdateApplyButton();

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  bool Is(voskSurveyPropertyDlgStyle style) const { return options_.style == style; }
  void NameButtons();
  ui::Size LargestPage() const;
  ui::Rect LayOut(ui::Size page);  // the place of the pages
  void OpenPages(const ui::Rect& place);
  void ClosePages();
  // False: the page shown now refuses to be left.
  bool ShowPage(int index);
  void EnterPage();
  std::u16string TabText(std::size_t index) const;
  void UpdateWizardButtons();
  void Finish();
  void ApplyNow();
  void GoBack();
  void GoOn();

  PropertyDialog& dialog_;
  SheetOptions options_;
  SeparatorLine separator_;
  ui::HWND tabs_ = 0;
  int shownPage_ = -1;
  bool pagesOpen_ = false;
};

}  // namespace sheetbox
