/*
 * Runs the tabs on which a renderer's page edits its symbols, and the dialog for labels. A
 * SymbolTab opens as a child of the tab control, keeps symbol and description itself and calls
 * `changed_` after the user has confirmed a new one; other commands go on to the page through
 * `command_`. TurnTabs must be called to show the tab that is selected, as OpenIn shows none.
 */
#include "common/renderers/symbol_tab.h"

#include "com/module.h"
#include "common/renderers/symbol_button.h"
#include "common/where_clause.h"
#include "idl/layerpages.h"
#include "idl/sheetbox.h"
#include "ui/controls/tab_control.h"

namespace common {

void SymbolTab::OpenIn(ui::HWND tabs, std::u16string_view title) {
  const ui::TabItem item{.text = std::u16string(title)};
  // The present count as index appends the tab at the end.
  ui::SendMessage(tabs, ui::TCM_INSERTITEM, ui::SendMessage(tabs, ui::TCM_GETITEMCOUNT),
                  reinterpret_cast<ui::LPARAM>(&item));
  ui::Rect place = ui::GetClientRect(tabs);
  // Measured after the insertion, so that the area left for the dialog allows for the row with the
  // new tab.
  ui::SendMessage(tabs, ui::TCM_ADJUSTRECT, 0, reinterpret_cast<ui::LPARAM>(&place));
  Open(tabs);
  ui::MoveWindow(hwnd(), place);
}

void SymbolTab::Show(const com::String& label) {
  ui::SetWindowText(Item(parts_.label), label);
  ui::InvalidateRect(Item(parts_.symbol));
}

void SymbolTab::OnCommand(int id, int code) {
  if (id == parts_.symbol && code == ui::BN_CLICKED) {
    if (!AskForSymbol(Item(id), &symbol)) return;
    ui::InvalidateRect(Item(id));
    changed_();
  } else if (id == parts_.description && code == ui::BN_CLICKED) {
    if (AskForText(Item(id), resources_.String(parts_.descriptionTitle), &description)) changed_();
  } else {
    // Edits of the label arrive here too, as do notifications of the two buttons other than
    // clicks.
    command_(id, code);
  }
}

ui::LRESULT SymbolTab::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DRAWITEM) {
    DrawSymbolButton(*reinterpret_cast<const ui::DrawItem*>(lParam), symbol);
    return 1;
  }
  // The first parent is the tab control, the second the window that holds it, which answers for
  // help.
  if (message == ui::WM_HELP)
    return ui::SendMessage(ui::GetParent(ui::GetParent(hwnd())), message, wParam, lParam);
  return Dialog::OnMessage(message, wParam, lParam);
}

// `all` must be in the order in which the tabs were opened, as position is matched with the
// selected index. With no selection, -1, all are hidden.
void TurnTabs(ui::HWND tabs, std::initializer_list<const SymbolTab*> all) {
  const ui::LRESULT selected = ui::SendMessage(tabs, ui::TCM_GETCURSEL);
  ui::LRESULT index = 0;
  for (const SymbolTab* tab : all)
    ui::ShowWindow(tab->hwnd(), index++ == selected ? ui::SW_SHOWNA : ui::SW_HIDE);
}

bool AskForLabels(ui::HWND owner, std::u16string_view title, std::u16string_view objectName,
                  ISurveyClass* surveyClass, ISurveyTextRendererProperties* texts) {
  com::Ref<SchemaWhereClauseDef> definition;
  com::Ref<IPropertyDlg> dialog;
  VARIANT_BOOL confirmed = VARIANT_FALSE;
  if (!surveyClass || !texts || FAILED(com::Create(&definition, objectName, surveyClass, u"")) ||
      FAILED(com::CreateObject(CLSID_PropertyDlg, &dialog)))
    return false;
  dialog->AddObject(texts);
  dialog->AddObject(definition.As<IUnknown>());
  dialog->AddObject(surveyClass);
  // The dialog runs only if its page could be added, and a failed run counts as cancelled.
  return SUCCEEDED(dialog->AppendPage(CLSID_SurveyClassLabelsPP, VARIANT_FALSE)) &&
         SUCCEEDED(dialog->DoModal(voskSurveyPropertyDlgSinglePage, static_cast<int32_t>(owner),
                                   com::String(title).get(), voskSurveyDlgStartupCascaded, 0, 0,
                                   &confirmed)) &&
         confirmed;
}

}  // namespace common
