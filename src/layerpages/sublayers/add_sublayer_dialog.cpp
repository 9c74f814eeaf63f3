/*
 * Lists the renderers that can draw a given dataset and hands back the class of the one chosen.
 * The renderers are created while the list is filled, just to be asked; what stays is a class id
 * and a property page for each row. Row numbers index choices_, and the preview is drawn from the
 * selected row whenever the button asks for it.
 */
#include "layerpages/sublayers/add_sublayer_dialog.h"

#include "common/categories.h"
#include "layerpages/resource_ids.h"
#include "layerpages/sublayers/renderer_pages.h"
#include "ui/dialogs/property_page.h"

namespace layerpages {

AddSubLayerDialog::AddSubLayerDialog(ISurveyDataset* dataset) : Dialog(IDD_ADD_SUBLAYER), dataset_(dataset) {}

ui::ListView* AddSubLayerDialog::List() const { return ui::FindHandler<ui::ListView>(Item(IDC_RENDERERS)); }

bool AddSubLayerDialog::OnInitDialog() {
  List()->SetExtendedStyle(ui::LVS_EX_FULLROWSELECT);
  List()->InsertColumn(0, {}, ui::GetClientRect(List()->hwnd()).Width());
  common::CategoryEnumerator renderers(CATID_SurveyRenderers);
  com::Ref<ISurveyRenderer> renderer;
  for (CLSID clsid; renderers.Next(&renderer, &clsid);) {
    VARIANT_BOOL can = VARIANT_FALSE;
    com::String name;
    // A renderer that fails to answer is left out like one that says no. Both leave before
    // choices_ grows, which keeps rows and choices in step.
    if (FAILED(renderer->CanHandle(dataset_, &can)) || !can) continue;
    renderer->get_Name(name.Out());
    choices_.push_back({clsid, FindRendererPage(clsid)});
    List()->InsertRow(-1, name);
  }
  List()->Select(choices_.empty() ? -1 : 0);
  return true;
}

// The base class isn't called, so IDOK, as sent by the Enter key, doesn't close the dialog.
void AddSubLayerDialog::OnCommand(int id, int code) {
  const int row = List()->NextSelected();
  if (id == IDC_ADD_CHOSEN && row >= 0) {
    chosen_ = choices_[row].renderer;
    EndDialog(IDC_ADD_CHOSEN);
  }
  if (id == ui::IDCANCEL) EndDialog(ui::IDCANCEL);
}

ui::LRESULT AddSubLayerDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // Messages can come before the list exists, hence the test.
  const int row = List() ? List()->NextSelected() : -1;
  switch (message) {
    case ui::WM_NOTIFY:
      // A new selection arrives as a notification. Redrawing on each of them is enough, since
      // WM_DRAWITEM looks up the row afresh.
      if (Item(IDC_PREVIEW)) ui::InvalidateRect(Item(IDC_PREVIEW));
      return 0;
    case ui::WM_DRAWITEM:
      DrawPreview(*reinterpret_cast<const ui::DrawItem*>(lParam),
                  row < 0 ? nullptr : choices_[row].page.get());
      return 1;
    case ui::WM_HELP:
      return ui::ShowControlHelp(hwnd(), lParam, os::Text(IDS_HELP_FILE));
    case ui::WM_CONTEXTMENU:
      ui::OpenControlHelp(hwnd(), static_cast<ui::HWND>(wParam), os::Text(IDS_HELP_FILE));
      return 0;
  }
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace layerpages
