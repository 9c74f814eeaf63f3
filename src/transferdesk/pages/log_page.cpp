#include "transferdesk/pages/log_page.h"

#include "com/module.h"
#include "idl/host_layers.h"
#include "transferdesk/summary.h"
#include "ui/dialogs/common_dialogs.h"

namespace transferdesk {

LogPage::LogPage() : ExchangePage({.dialog = IDD_LOG}), browse_(ui::LoadBitmap(IDB_BROWSE)) {}

void LogPage::Open() {
  com::String file;
  com::Ref<ILogFile> log;
  VARIANT_BOOL create = VARIANT_TRUE;
  ui::SendMessage(Item(IDC_BROWSE_LOG), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(browse_));
  definition()->GetLogFile(file.Out(), &create);
  if (create == VARIANT_TRUE && file.empty() && SUCCEEDED(com::CreateObject(CLSID_LogFile, &log))) {
    log->CreateTemporaryLogFile();  // it only supplies the name
    log->get_LogFilename(file.Out());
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
  if (definition() && hwnd()) {
    const com::String file(ui::GetDlgItemText(hwnd(), IDC_LOG_FILE));
    definition()->SetLogFile(file.get(), ui::IsChecked(Item(IDC_CREATE_LOG)) ? VARIANT_TRUE : VARIANT_FALSE);
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace transferdesk
