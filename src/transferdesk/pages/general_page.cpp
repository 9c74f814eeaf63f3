/*
 * Lets the user pick a converter and a file and puts both into the definition. Open lists the
 * converters of one component category and selects the remembered one. TakeConverter turns the
 * selection into converter_, which the properties sheet, the question about columns and MayGoOn
 * all build on, so it has to run after each change of the selection. Write passes file and
 * converter on; Apply does the same and also stores the converter's name and the folder in the
 * registry for the next time.
 */
#include "transferdesk/pages/general_page.h"

#include "com/module.h"
#include "common/categories.h"
#include "common/field_files/file_reading.h"
#include "common/identifiers.h"
#include "common/registry_values.h"
#include "os/files.h"
#include "os/text.h"
#include "transferdesk/pages/new_template.h"
#include "ui/dialogs/common_dialogs.h"

namespace transferdesk {
namespace {

// Names of values are no texts for people: translated, they would lose what is stored under them.
struct Remembered {
  // The path below HKEY_LOCAL_MACHINE; the other two are names of values inside this key.
  const char16_t* key;
  const char16_t* converter;
  const char16_t* folder;
};
constexpr Remembered kImporter = {u"Software\\Vosk\\Kelvar\\DataExchange\\Importer", u"Previous Importer",
                                  u"Importer Previous Browsed Path"};
constexpr Remembered kExporter = {u"Software\\Vosk\\Kelvar\\DataExchange\\Exporter", u"Previous Exporter",
                                  u"Exporter Previous Browsed Path"};

// The old value goes first, so an empty text leaves no value at all instead of the one from last
// time. Deleting may fail because there is nothing to delete, hence the ignored result.
void Remember(const os::RegistryKey& key, std::u16string_view name, const std::u16string& text) {
  (void)key.DeleteValue(name);
  if (!text.empty()) common::RegWriteString(key, name, text);
}

}  // namespace

GeneralPage::GeneralPage()
    : ExchangePage(
          {.dialog = IDD_GENERAL, .helpFile = IDS_GENERAL_HELP, .description = IDS_GENERAL_DESCRIPTION}),
      browse_(ui::LoadBitmap(IDB_BROWSE)) {}

void GeneralPage::Open() {
  const Remembered& remembered = IsImport() ? kImporter : kExporter;
  const os::RegistryKey settings(HKEY_LOCAL_MACHINE, remembered.key);
  ui::Choices list(Item(IDC_CONVERTER));
  common::CategoryEnumerator classes(IsImport() ? CATID_SurveyImportConverters
                                                : CATID_SurveyExportConverters);
  ui::SetDlgItemText(hwnd(), IDC_FILE_GROUP, os::Text(IsImport() ? IDS_SOURCE_FILE : IDS_SAVE_FILE));
  ui::SendMessage(Item(IDC_BROWSE_FILE), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(browse_));
  // names_ and the list are filled together. Each entry carries its index in names_ as data, so
  // Chosen finds the right object wherever the entry stands in the list. A converter without a
  // readable name takes up no index: if the second of three fails, the third gets index 1.
  names_.clear();
  BeginAt(IDC_CONVERTER);
  for (com::Ref<ISurveyConverterName> name; classes.Next(&name);) {
    com::String text;
    if (FAILED(name->get_Name(text.Out()))) continue;
    list.Add(text, std::ssize(names_));
    names_.push_back(name);
  }
  // A remembered name that is no longer listed falls back to the first entry. A selection made by
  // the program sends no CBN_SELCHANGE, so TakeConverter has to be called here.
  list.Select(std::max(0, list.Find(common::RegReadString(settings, remembered.converter))));
  TakeConverter();
  folder_ = common::RegReadString(settings, remembered.folder);
  SetDirty(false);
}

com::Ref<ISurveyConverterName> GeneralPage::Chosen() const {
  // With nothing selected the -1 becomes the largest size_t, which fails the comparison below and
  // gives null.
  const auto row = static_cast<std::size_t>(ui::Choices(Item(IDC_CONVERTER)).SelectedData(-1));
  return row < names_.size() ? names_[row] : nullptr;
}

// A name may stand for a converter that isn't there: then the definition must not keep the one before.
void GeneralPage::TakeConverter() {
  const auto name = Chosen();
  const auto formatName = name.As<ISurveyFormatName>();
  com::String shown, description, format, formatDescription;
  com::Ref<ISurveyFormat> properties;
  // Emptied before the query, so that converter_ stays null if none is delivered; MayGoOn then
  // refuses to leave the page.
  converter_.Reset();
  if (name) {
    name->get_Name(shown.Out());
    name->get_Description(description.Out());
    name->get_SurveyConverter(converter_.Out());
  }
  if (formatName) {
    formatName->get_Name(format.Out());
    formatName->get_Description(formatDescription.Out());
  }
  if (converter_) converter_->get_SurveyFormat(properties.Out());
  // Only converters that offer IFileReading have settings to take over, and only for an import.
  if (const auto reader = converter_.As<common::IFileReading>(); reader && IsImport())
    reader->TakeLastSettings();
  ui::SetDlgItemText(hwnd(), IDC_CONVERTER_DESCRIPTION, description);
  ui::SetDlgItemText(hwnd(), IDC_FORMAT, format);
  ui::SetDlgItemText(hwnd(), IDC_FORMAT_DESCRIPTION, formatDescription);
  // Without a format there are no properties to show, so the button follows it.
  ui::EnableWindow(Item(IDC_PROPERTIES), static_cast<bool>(properties));
  // The definition learns of the converter at once, null included, and not only in Write:
  // ShowProperties hands this very definition to the sheet. The name below is set even if the
  // converter itself is missing.
  definition()->putref_SurveyConverter(converter_);
  if (const auto summary = com::Query<IChosenFormat>(definition())) summary->formatName() = shown.str();
}

void GeneralPage::OnCommand(int id, int code) {
  if (!definition()) return;
  if (id == IDC_CONVERTER && code == ui::CBN_SELCHANGE) {
    TakeConverter();
    SetDirty(true);
  }
  if (id == IDC_FILE && code == ui::EN_CHANGE) SetDirty(true);
  if (id == IDC_BROWSE_FILE && code == ui::BN_CLICKED) Browse();
  if (id == IDC_PROPERTIES && code == ui::BN_CLICKED) ShowProperties();
}

ui::LRESULT GeneralPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // wParam is the window that was clicked. Controls get their help here; a click on the page
  // itself is left to the base class.
  if (message == ui::WM_CONTEXTMENU && static_cast<ui::HWND>(wParam) != hwnd()) {
    ui::OpenControlHelp(hwnd(), static_cast<ui::HWND>(wParam), os::Text(IDS_HELP_FILE));
    return 0;
  }
  return ExchangePage::OnMessage(message, wParam, lParam);
}

void GeneralPage::Browse() {
  com::String filter;
  const auto format = Chosen().As<ISurveyFormatName>();
  if (!format) return;
  format->get_DefaultFileFilter(filter.Out());
  const auto file =
      ui::ChooseFile(hwnd(), {.save = !IsImport(), .filter = WithAllFiles(filter), .initialFolder = folder_});
  if (!file) return;
  ui::SetDlgItemText(hwnd(), IDC_FILE, *file);
  // Cuts the name off and keeps the separator: for D:\jobs\site.csv the name has 8 of the 16
  // characters, so the first 8, D:\jobs\, remain.
  folder_ = file->substr(0, file->size() - os::Path(*file).Name().size());
  SetDirty(true);
}

// Shows one sheet with the general format page first and the format's own pages after it. A
// failure while the sheet is being set up ends the method before anything appears.
void GeneralPage::ShowProperties() {
  com::Ref<IPropertyDlg> sheet;
  com::Ref<ISurveyFormat> format;
  int32_t count = 0;
  VARIANT_BOOL ok = VARIANT_FALSE;
  const auto type = IsImport() ? voskSurveyDataImport : voskSurveyDataExport;
  if (!converter_ || FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet)) ||
      FAILED(sheet->AddObject(definition())) ||
      FAILED(sheet->AppendPage(CLSID_SurveyFormatGeneralPP, VARIANT_FALSE))) {
    return;
  }
  converter_->get_SurveyFormat(format.Out());
  if (format) format->GetNumPropertyPages(type, &count);
  // count is still 0 if there is no format, and then only the general page is shown. A page the
  // format doesn't deliver is skipped, but one the sheet can't append abandons the whole dialog.
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostIdentifier> page;
    if (FAILED(format->GetPropertyPage(type, i, page.Out())) || !page) continue;
    if (FAILED(sheet->AppendPage(common::GuidFromUID(page), VARIANT_FALSE))) return;
  }
  // Templates are made on the file to import.
  if (const auto templates = format.As<IFormatTemplateDefInfo>())
    templates->put_TemplateFilename(com::String(File()).get());
  sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, com::String(os::Text(IDS_FORMAT_PROPERTIES)).get(),
                 voskSurveyDlgStartupCenterScreen, 0, 0, &ok);
}

// A format that reads any file needs to be told about the columns, which nobody guesses who sees it for the
// first time. False: the user has begun and given up.
bool GeneralPage::DescribeColumns() {
  com::Ref<ISurveyFormat> format;
  com::Ref<ISurveyFormatTemplate> current;
  VARIANT_BOOL can = VARIANT_FALSE;
  if (converter_) converter_->get_SurveyFormat(format.Out());
  const auto templates = format.As<IFormatTemplateContainer>();
  if (!IsImport() || !templates) return true;
  // The question below is asked only if no template is current and the format can make one. In the
  // other cases the import goes on without it.
  templates->get_CurrentTemplate(voskSurveyDataImport, current.Out());
  if (const auto info = format.As<IFormatTemplateDefInfo>())
    info->put_TemplateFilename(com::String(File()).get());
  if (current || FAILED(templates->CanCreateTemplate(voskSurveyImportTemplate, &can)) || !can) return true;
  // No means going on without a template. Only a Yes whose template is then cancelled or can't be
  // added gives false and keeps the user on the page.
  if (ui::MessageBox(0, os::Text(IDS_DESCRIBE_COLUMNS), os::Text(IDS_IMPORT_CAPTION),
                     ui::MB_YESNO | ui::MB_ICONQUESTION) != ui::IDYES) {
    return true;
  }
  return static_cast<bool>(AddNewTemplate(templates, voskSurveyImportTemplate, hwnd()));
}

// Names that were pasted often have a blank at their end.
std::u16string GeneralPage::File() const {
  // The text is tried as it was typed before it is trimmed, so the name of an existing file is
  // never altered. The name of a file yet to be exported usually doesn't exist, so it is trimmed.
  const std::u16string typed = ui::GetDlgItemText(hwnd(), IDC_FILE);
  return os::FileExists(typed) ? typed : std::u16string(os::Trim(typed));
}

void GeneralPage::Write() {
  if (!definition()) return;
  definition()->put_Filename(com::String(File()).get());
  definition()->putref_SurveyConverter(converter_);
}

bool GeneralPage::MayGoOn() {
  // Checked before the file, because DescribeColumns asks the converter for its format. The file
  // name only has to be there; whether the file exists isn't tested here.
  if (!converter_) {  // listed, but not installed
    Warn(IDS_NO_CONVERTER);
    return false;
  }
  if (!File().empty()) return DescribeColumns();
  Warn(IsImport() ? IDS_NO_FILE : IDS_NO_FILE_NAME);
  ui::FocusControl(Item(IDC_FILE));
  return false;
}

HRESULT GeneralPage::Apply() {
  // Without a window there are no fields to read, and both the definition and the registry stay as
  // they are.
  if (!hwnd()) return S_OK;
  return com::Guard([&] {
    const Remembered& remembered = IsImport() ? kImporter : kExporter;
    const os::RegistryKey settings(HKEY_LOCAL_MACHINE, remembered.key);
    com::String name;
    Write();
    // If nothing is chosen, name stays empty and Remember deletes the stored one; the next Open
    // then proposes the first entry.
    if (const auto chosen = Chosen()) chosen->get_Name(name.Out());
    Remember(settings, remembered.converter, name.str());
    Remember(settings, remembered.folder, folder_);
    SetDirty(false);
  });
}

}  // namespace transferdesk
