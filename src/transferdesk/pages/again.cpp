/*
 * Offers the last import on a wizard page: Open has LastImport rebuild it, and the three controls
 * of the offer are hidden when there is none.
 */
#include "transferdesk/pages/again.h"

#include "transferdesk/last_import.h"
#include "transferdesk/pages/sheet_buttons.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/summary.h"
#include "ui/windows/queue.h"
#include "ui/windows/window.h"

namespace transferdesk {

void Again::Open(ui::HWND page, IDataExchangeDef* definition, bool wanted) {
  page_ = page;
  if (wanted) last_ = LastImport(definition);
  if (!last_) return Withdraw();
  ui::SetDlgItemText(page_, IDC_AGAIN_TEXT, Summary(last_, false));
}

void Again::Withdraw() {
  for (const int id : {IDC_AGAIN_GROUP, IDC_AGAIN_TEXT, IDC_AGAIN})
    ui::ShowWindow(ui::GetDlgItem(page_, id), ui::SW_HIDE);
}

IDataExchangeDef* Again::Take(IDataExchangeDef* definition) const {
  TakeImport(last_, definition);
  return last_;
}

// Posted, not sent, so the sheet acts on it only after the message being handled now is done.
void Again::Finish() const { ui::PostMessage(ui::GetParent(page_), ui::WM_COMMAND, kSheetFinish); }

}  // namespace transferdesk
