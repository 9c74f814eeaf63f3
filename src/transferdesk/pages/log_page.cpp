/*
 * Asks whether the run writes a log and into which file, and shows a summary of the definition.
 * Open reads the setting and proposes a file in the temporary folder if a log is wanted but has no
 * name. OnShown builds the summary from the definition, and Apply carries the user's edits back
 * into it.
 */
#include "transferdesk/pages/log_page.h"

#include "idl/host_layers.h"
#include "os/files.h"
#include "transferdesk/summary.h"
#include "ui/dialogs/common_dialogs.h"

namespace transferdesk {

LogPage::LogPage() : ExchangePage({.dialog = IDD_LOG}), browse_(ui::LoadBitmap(IDB_BROWSE)) {}

void LogPage::Open() {
  com::String file;
  VARIANT_BOOL create = VARIANT_TRUE;
  ui::SendMessage(Item(IDC_BROWSE_LOG), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(browse_));
  // If this call fails and leaves both variables alone, they still ask for a log without a name,
  // which leads to the proposal below.
  definition()->GetLogFile(file.Out(), &create);
  if (create == VARIANT_TRUE && file.empty()) {
    // It stays until the next run empties it: people look there for what the last one has left out.
    file = com::String((os::TemporaryFolder() / u"Transfercore.log").text());
    // Stored at once, so the definition has a name for its log even before Apply.
    definition()->SetLogFile(file.get(), create);
  }
  ui::Check(Item(IDC_CREATE_LOG), create == VARIANT_TRUE);
  ui::SetDlgItemText(hwnd(), IDC_LOG_FILE, file);
  EnableFile();
  SetDirty(true);
}

void LogPage::OnShown() {
  const bool selected = static_cast<bool>(FirstObject<IHostEnumLayer>());  // the surveys were ticked on a map
  ui::SetDlgItemText(hwnd(), IDC_SUMMARY, Summary(definition(), selected));
}

void LogPage::EnableFile() {
  // A disabled field keeps its text. Apply stores that too, so the name is still there when the
  // box is ticked again.
  for (const int id : {IDC_LOG_FILE, IDC_BROWSE_LOG})
    ui::EnableWindow(Item(id), ui::IsChecked(Item(IDC_CREATE_LOG)));
}

void LogPage::OnCommand(int id, int code) {
  if (id == IDC_CREATE_LOG && code == ui::BN_CLICKED) {
    EnableFile();
    SetDirty(true);
  }
  if (id == IDC_LOG_FILE && code == ui::EN_CHANGE) SetDirty(true);
  if (id == IDC_BROWSE_LOG && code == ui::BN_CLICKED) {
    const auto file = ui::ChooseFile(hwnd(), {.save = true,
                                              .filter = WithAllFiles(os::Text(IDS_LOG_FILES)),
                                              .defaultExtension = std::u16string()});
    if (!file) return;
    ui::SetDlgItemText(hwnd(), IDC_LOG_FILE, *file);
    SetDirty(true);
  }
}

HRESULT LogPage::Apply() {
  // Without a window there is nothing to read, and the definition keeps the setting it has.
  if (definition() && hwnd()) {
    const com::String file(ui::GetDlgItemText(hwnd(), IDC_LOG_FILE));
    definition()->SetLogFile(file.get(), ui::IsChecked(Item(IDC_CREATE_LOG)) ? VARIANT_TRUE : VARIANT_FALSE);
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace transferdesk
