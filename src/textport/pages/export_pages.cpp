/*
 * Fills three pages of the export wizard from an export definition and writes them back when they
 * are applied. OfferedFields reads the fields of the point class, which the settings page offers
 * for sorting and the attributes page for output. Both pages keep them in a vector and give each
 * list row its index there, so the vector must stay unchanged while the list is in use. Fill runs
 * as the dialog opens, if there is a definition. OnCommand marks the page dirty, and Apply stores
 * the values and clears the mark.
 */
#include "textport/pages/export_pages.h"

#include <algorithm>

#include "com/module.h"
#include "common/identifiers.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"
#include "os/text.h"
#include "textport/export_definition.h"
#include "ui/drawing/resource_picture.h"

namespace textport {
namespace {

// Positions have two names: that of the point's field and that of the coordinate's.
std::u16string_view PointFieldName(std::u16string_view name) {
  // A definition sorted by Northing thus finds the offered field Y. Names without a counterpart
  // come back unchanged, as a view of the argument, which must outlive the result.
  if (name == u"Easting") return u"X";
  if (name == u"Northing") return u"Y";
  return name == u"Height" || name == u"Elevation" ? u"Z" : name;
}

// A field that can't be read is skipped and the rest are kept. Null gives an empty list, so the
// result of a getter can be passed on unchecked. A field without an alias shows its name.
std::vector<OfferedField> ReadFields(IHostFields* fields) {
  std::vector<OfferedField> read;
  int32_t count = 0;
  if (!fields || FAILED(fields->get_FieldCount(&count))) return read;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String name, alias;
    HostFieldType type = hostFieldString;
    if (FAILED(fields->get_Field(i, field.Out())) || !field || FAILED(field->get_Name(name.Out())) ||
        FAILED(field->get_Type(&type))) {
      continue;
    }
    field->get_AliasName(alias.Out());
    read.push_back({name.str(), alias.empty() ? name.str() : alias.str(), type});
  }
  return read;
}

}  // namespace

// The first class definition with the point class as its extension decides, and later ones aren't
// looked at. Any failure gives an empty list, with which the pages still open.
std::vector<OfferedField> OfferedFields() {
  com::Ref<ISurveyModel> model;
  int32_t count = 0;
  if (FAILED(com::CreateObject(CLSID_PointModel, &model)) || FAILED(model->get_SurveyClassDefCount(&count)))
    return {};
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClassDef> definition;
    com::Ref<IHostIdentifier> extension;
    com::Ref<IHostFields> fields;
    if (FAILED(model->get_SurveyClassDef(i, definition.Out())) || !definition ||
        FAILED(definition->get_ExtensionClsid(extension.Out())) ||
        common::GuidFromUID(extension) != CLSID_KVPointClass ||
        FAILED(definition->get_Fields(fields.Out()))) {
      continue;
    }
    std::vector<OfferedField> offered = ReadFields(fields);
    std::erase_if(offered, [](const OfferedField& field) {
      return field.type == hostFieldGeometry || field.type == hostFieldBlob;
    });
    return offered;
  }
  return {};
}

// ---- settings

SettingsPage::SettingsPage() : ExportPage({.dialog = IDD_SETTINGS, .title = IDS_SETTINGS_PAGE}) {}

void SettingsPage::Fill() {
  // These values stand if a getter below fails.
  VARIANT_BOOL titles = VARIANT_FALSE, frame = VARIANT_FALSE;
  voskSurveyAsciiExportDelimiterType separator = voskSurveyAE_DT_Tabulator;
  com::Ref<IHostFields> sortBy;
  ui::Choices separators(Item(IDC_DELIMITER)), order(Item(IDC_SORT));
  for (const auto& [text, type] :
       {std::pair(IDS_POINT, voskSurveyAE_DT_Point), std::pair(IDS_COMMA, voskSurveyAE_DT_Semikolon),
        std::pair(IDS_SPACE, voskSurveyAE_DT_Space), std::pair(IDS_TABULATOR, voskSurveyAE_DT_Tabulator)}) {
    separators.Add(os::Text(text), type);
  }
  fields_ = OfferedFields();
  for (std::size_t i = 0; i < fields_.size(); ++i) order.Add(fields_[i].alias, static_cast<ui::LPARAM>(i));
  definition()->get_ExportColumnHeader(&titles);
  definition()->get_ExportHeaderFooter(&frame);
  definition()->get_DelimiterType(&separator);
  definition()->get_SortByField(sortBy.Out());
  ui::Check(Item(IDC_TITLES), titles != VARIANT_FALSE);
  ui::Check(Item(IDC_FRAME), frame != VARIANT_FALSE);
  separators.SelectData(separator);
  const std::vector<OfferedField> sorted = ReadFields(sortBy);
  // Without a sort field no row is chosen, and Apply then leaves the definition's order alone.
  if (sorted.empty()) return;
  const auto chosen = std::ranges::find(fields_, PointFieldName(sorted.front().name), &OfferedField::name);
  if (chosen != fields_.end()) order.SelectData(chosen - fields_.begin());
}

void SettingsPage::OnCommand(int id, int code) {
  const bool list = (id == IDC_SORT || id == IDC_DELIMITER) && code == ui::CBN_SELCHANGE;
  const bool box = (id == IDC_TITLES || id == IDC_FRAME) && code == ui::BN_CLICKED;
  if (list || box) SetDirty(true);
}

HRESULT SettingsPage::Apply() {
  if (!definition()) return E_FAIL;
  // With nothing selected, -1 turns into the largest size_t, so the one comparison with the size
  // below rejects it, too.
  const auto field = static_cast<std::size_t>(ui::Choices(Item(IDC_SORT)).SelectedData(-1));
  const ui::LPARAM separator = ui::Choices(Item(IDC_DELIMITER)).SelectedData(-1);
  if (field < fields_.size()) {
    com::Ref<IHostFields> sortBy;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &sortBy));
    RETURN_IF_FAILED(AddNamedField(fields_[field].name, fields_[field].type, sortBy));
    RETURN_IF_FAILED(definition()->put_SortByField(sortBy));
  }
  // Without a selection the definition keeps its separator.
  if (separator >= 0)
    definition()->put_DelimiterType(static_cast<voskSurveyAsciiExportDelimiterType>(separator));
  definition()->put_ExportColumnHeader(ui::IsChecked(Item(IDC_TITLES)) ? VARIANT_TRUE : VARIANT_FALSE);
  definition()->put_ExportHeaderFooter(ui::IsChecked(Item(IDC_FRAME)) ? VARIANT_TRUE : VARIANT_FALSE);
  SetDirty(false);
  return S_OK;
}

// ---- attributes

AttributesPage::AttributesPage() : ExportPage({.dialog = IDD_ATTRIBUTES, .title = IDS_ATTRIBUTES_PAGE}) {}
// BM_SETIMAGE doesn't hand the icons over to the buttons, so the page keeps them in icons_ and
// destroys them itself.
AttributesPage::~AttributesPage() {
  for (const ui::HICON icon : icons_) ui::DestroyIcon(icon);
}

void AttributesPage::Fill() {
  for (const auto& [button, icon] :
       {std::pair(IDC_ADD, IDI_ADD), std::pair(IDC_ADD_ALL, IDI_ADD_ALL), std::pair(IDC_REMOVE, IDI_REMOVE),
        std::pair(IDC_REMOVE_ALL, IDI_REMOVE_ALL)}) {
    icons_.push_back(ui::LoadIcon(icon));
    ui::SendMessage(Item(button), ui::BM_SETIMAGE, ui::IMAGE_ICON, icons_.back());
  }
  com::Ref<IHostFields> exported;
  ui::Choices available(Item(IDC_AVAILABLE));
  available_ = OfferedFields();
  for (std::size_t i = 0; i < available_.size(); ++i) {
    available.Add(available_[i].alias, static_cast<ui::LPARAM>(i));
  }
  available.Select(0);
  definition()->get_ExportedFieldColumn(exported.Out());
  selected_ = ReadFields(exported);
  ShowSelected(0);
}

// The rows are in the order of selected_, and OnCommand uses a row number as an index into it. The
// row is clamped: after the last of five is removed, row 4 becomes 3, and -1 becomes 0. An empty
// list is left out because clamp needs a valid range.
void AttributesPage::ShowSelected(int row) {
  ui::Choices list(Item(IDC_SELECTED));
  list.Clear();
  for (const OfferedField& field : selected_) list.Add(field.name);
  if (list.Count() > 0) list.Select(std::clamp(row, 0, list.Count() - 1));
}

// Names are compared without regard to case, and a field that is already there keeps its place.
void AttributesPage::Add(const OfferedField& field) {
  const bool has = std::ranges::any_of(
      selected_, [&](const OfferedField& each) { return os::EqualNoCase(each.name, field.name); });
  if (!has) selected_.push_back(field);
}

void AttributesPage::OnCommand(int id, int code) {
  if (code != ui::BN_CLICKED) return;
  const ui::Choices available(Item(IDC_AVAILABLE)), selected(Item(IDC_SELECTED));
  const auto field = static_cast<std::size_t>(available.SelectedData(-1));
  int row = selected.Selected();
  switch (id) {
    case IDC_ADD:
      if (field >= available_.size()) return;
      Add(available_[field]);
      row = static_cast<int>(selected_.size()) - 1;
      break;
    case IDC_ADD_ALL:
      selected_.clear();
      // Follows the rows as they are shown and not the order of available_. The list was cleared
      // before, so an order chosen by hand is lost.
      for (int i = 0; i < available.Count(); ++i) Add(available_[available.Data(i)]);
      break;
    case IDC_REMOVE:
      if (row < 0) return;
      // The row number stays, so the next field moves up into the selection.
      selected_.erase(selected_.begin() + row);
      break;
    case IDC_REMOVE_ALL:
      selected_.clear();
      break;
    case IDC_DEFAULT: {
      com::Ref<IHostFields> fields;
      // A newly made definition supplies the default fields. Any result but S_OK leaves the list
      // as it is.
      if (com::Make<ExportDefinition>()->get_ExportedFieldColumn(fields.Out()) != S_OK) return;
      selected_ = ReadFields(fields);
      row = 0;
      break;
    }
    default:
      // Other buttons return here, before the page is marked dirty.
      return;
  }
  ShowSelected(row);
  SetDirty(true);
}

bool AttributesPage::HasSelected() {
  if (!selected_.empty()) return true;
  const os::Resources& texts = os::ModuleResources();
  ui::MessageBox(hwnd(), texts.String(IDS_NO_ATTRIBUTES), texts.String(IDS_ATTRIBUTES_PAGE));
  return false;
}

// Else "Finish" would speak of a list that isn't in sight.
HRESULT AttributesPage::Show(uint32_t how) {
  // S_FALSE keeps the page in sight, since the base class isn't called. Without a window there is
  // nothing to hold back, so the call goes through.
  return how == ui::SW_HIDE && hwnd() && !HasSelected() ? S_FALSE : ExportPage::Show(how);
}

HRESULT AttributesPage::Apply() {
  if (!definition() || !HasSelected()) return E_FAIL;
  com::Ref<IHostFields> fields;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &fields));
  // The set is completed before it is handed over, so a failure on the way leaves the definition's
  // old fields in place.
  for (const OfferedField& field : selected_) RETURN_IF_FAILED(AddNamedField(field.name, field.type, fields));
  RETURN_IF_FAILED(definition()->put_ExportedFieldColumn(fields));
  SetDirty(false);
  return S_OK;
}

// ---- header and footer

HeaderPage::HeaderPage() : ExportPage({.dialog = IDD_HEADER, .title = IDS_HEADER_PAGE}) {}

void HeaderPage::Fill() {
  com::String header, footer;
  definition()->get_Header(header.Out());
  definition()->get_Footer(footer.Out());
  ui::SetDlgItemText(hwnd(), IDC_HEADER, header);
  ui::SetDlgItemText(hwnd(), IDC_FOOTER, footer);
}

void HeaderPage::OnCommand(int id, int code) {
  // Setting the text in Fill can send EN_CHANGE as well. OnInitDialog clears the mark after Fill,
  // so the page still opens clean.
  if ((id == IDC_HEADER || id == IDC_FOOTER) && code == ui::EN_CHANGE) SetDirty(true);
}

HRESULT HeaderPage::Apply() {
  if (!definition()) return E_FAIL;
  // Empty ones are refused, the old ones stay.
  definition()->put_Header(com::String(ui::GetDlgItemText(hwnd(), IDC_HEADER)).get());
  // The temporary string lives until the end of the statement, so the pointer from get() is valid
  // during the call.
  definition()->put_Footer(com::String(ui::GetDlgItemText(hwnd(), IDC_FOOTER)).get());
  SetDirty(false);
  return S_OK;
}

}  // namespace textport
