/*
 * Fills the template wizard's pages from a template and carries the user's changes back. The name
 * page keeps its edits in its fields until Apply, while the import pages write delimiter type,
 * ignored lines, separators and columns into one shared definition as they change. The preview
 * draws from that definition and sends mouse notices back to the page, which turns them into
 * column positions or labels. The delimiter type chosen with the format decides which controls the
 * separators page shows and whether it takes clicks. The linear unit is the exception among the
 * import settings: it waits for Apply.
 */
#include <algorithm>

#include "com/module.h"
#include "common/controls/unit_field.h"
#include "idl/transfercore.h"
#include "idl/unitbase.h"
#include "os/numbers.h"
#include "os/text.h"
#include "textport/import_definition.h"
#include "textport/pages/template_pages.h"
#include "textport/template_container.h"
#include "ui/controls/up_down.h"
#include "ui/windows/menu.h"

namespace textport {
namespace {

// The first two limit what can be typed into the name and description fields; the third is the
// upper end of the range for both pairs of arrows.
constexpr int kLongestName = 50, kLongestDescription = 512, kMostIgnored = 32767;

}  // namespace

// ---- name and description

GeneralPage::GeneralPage()
    : PropertyPage({.dialog = IDD_GENERAL,
                    .title = IDS_GENERAL_PAGE,
                    .helpFile = IDS_HELP_FILE,
                    .description = IDS_GENERAL_DOCUMENT}) {}

bool GeneralPage::OnInitDialog() {
  com::String name, description;
  if (const auto edited = FirstObject<ISurveyFormatTemplate>()) {
    edited->get_Name(name.Out());
    edited->get_Description(description.Out());
  }
  ui::LimitText(Item(IDC_NAME), kLongestName);
  ui::LimitText(Item(IDC_DESCRIPTION), kLongestDescription);
  ui::SetDlgItemText(hwnd(), IDC_NAME, name);
  ui::SetDlgItemText(hwnd(), IDC_DESCRIPTION, description);
  // Setting the texts above can raise EN_CHANGE, which OnCommand takes for an edit, so the mark is
  // cleared last.
  SetDirty(false);
  return true;
}

void GeneralPage::OnCommand(int id, int code) {
  if ((id == IDC_NAME || id == IDC_DESCRIPTION) && code == ui::EN_CHANGE) SetDirty(true);
}

HRESULT GeneralPage::Apply() {
  // The same object is asked for two interfaces: one reads the stored name and usage, the other
  // takes the new texts. Without both, nothing is written.
  const auto edited = FirstObject<IAsciiFormatTemplate>();
  const auto known = FirstObject<ISurveyFormatTemplate>();
  if (!edited || !known) return E_FAIL;
  com::String oldName;
  voskSurveyFormatTemplateUsageType usage = voskSurveyImportTemplate;
  RETURN_IF_FAILED(known->get_Name(oldName.Out()));
  RETURN_IF_FAILED(known->get_UsageType(&usage));
  const std::u16string name(os::Trim(ui::GetDlgItemText(hwnd(), IDC_NAME)));
  // The template's own name is let through, because a search of the stored templates could find
  // this very one. Changing "Points" to "POINTS" therefore raises no question, while a really
  // different name is looked up among templates of the same usage. The check comes before both
  // writes, so a refused name leaves the description unstored too.
  if (!os::EqualNoCase(name, oldName) && IsTemplateStored(usage, name)) {
    const os::Resources& texts = os::ModuleResources();
    ui::MessageBox(hwnd(), texts.String(IDS_TEMPLATE_EXISTS), texts.String(IDS_TEMPLATE_CAPTION));
    ui::SetFocus(Item(IDC_NAME));
    return E_FAIL;
  }
  edited->put_Name(com::String(name).get());  // an empty one is refused, the old one stays
  edited->put_Description(com::String(ui::GetDlgItemText(hwnd(), IDC_DESCRIPTION)).get());
  SetDirty(false);
  return S_OK;
}

// ---- format and lines

FormatPage::FormatPage() : ImportPage({.dialog = IDD_FORMAT, .title = IDS_FORMAT_PAGE}) {}

void FormatPage::Fill() {
  int32_t type = 0, top = 0, bottom = 0;
  com::String keyword;
  definition()->get_DelimiterType(&type);
  definition()->get_IgnoreAtTop(&top);
  definition()->get_IgnoreAtBottom(&bottom);
  definition()->get_StartAtKeyword(keyword.Out());
  // A type that is neither of the two would leave both buttons unchecked, so it is turned into
  // positions, in the definition as well as on the page.
  if (type != voskSurveyAIW_DT_Character && type != voskSurveyAIW_DT_Position) {
    definition()->put_DelimiterType(type = voskSurveyAIW_DT_Position);
  }
  ui::Check(Item(IDC_FREE), type == voskSurveyAIW_DT_Character);
  ui::Check(Item(IDC_POSITION), type == voskSurveyAIW_DT_Position);
  // The order matters: the arrows get their field first, then the range, then the position,
  // because an up-down control holds a position within its current range.
  for (const auto& [arrows, field, count] :
       {std::tuple(IDC_TOP_ARROWS, IDC_TOP, top), std::tuple(IDC_BOTTOM_ARROWS, IDC_BOTTOM, bottom)}) {
    ui::SendMessage(Item(arrows), ui::UDM_SETBUDDY, Item(field));
    ui::SendMessage(Item(arrows), ui::UDM_SETRANGE32, 0, kMostIgnored);
    ui::SetDlgItemText(hwnd(), field, os::Digits(count));
    ui::SendMessage(Item(arrows), ui::UDM_SETPOS, 0, count);
  }
  ui::SetDlgItemText(hwnd(), IDC_KEYWORD, keyword);
  preview()->DisplayColumnLabels(VARIANT_FALSE);
  preview()->DisplayRowNumbers(VARIANT_TRUE);
}

void FormatPage::OnCommand(int id, int code) {
  // This also holds back while there is no definition, so the branches below can use it without a
  // test.
  if (filling()) return;
  if ((id == IDC_FREE || id == IDC_POSITION) && code == ui::BN_CLICKED) {
    definition()->put_DelimiterType(id == IDC_FREE ? voskSurveyAIW_DT_Character : voskSurveyAIW_DT_Position);
  } else if ((id == IDC_TOP || id == IDC_BOTTOM) && code == ui::EN_CHANGE) {
    const std::u16string text = ui::GetDlgItemText(hwnd(), id);
    // An emptied field means that no lines are skipped. Text that gives no number, such as a lone
    // minus sign, leaves the last good count in the definition.
    const auto count = text.empty() ? 0 : os::ParseInteger(text);
    if (!count || *count < 0) return;  // being typed
    id == IDC_TOP ? definition()->put_IgnoreAtTop(*count) : definition()->put_IgnoreAtBottom(*count);
  } else if (id == IDC_KEYWORD && code == ui::EN_CHANGE) {
    definition()->put_StartAtKeyword(com::String(ui::GetDlgItemText(hwnd(), id)).get());
  } else {
    // Other commands leave before SetDirty, so that they don't mark the page as changed.
    return;
  }
  SetDirty(true);
}

// ---- separators and positions

namespace {

using Separators = IAsciiImportWizardDelimiterDefinition;

// Ties a check box to the getter and setter of one flag, so that filling, reading and click
// detection can run over one table.
struct SeparatorBox {
  int box;
  HRESULT (Separators::*get)(VARIANT_BOOL*);
  HRESULT (Separators::*put)(VARIANT_BOOL);
};
// A new flag needs a row here and its box in the list of ShowFace, which names the controls
// itself. The box for other characters isn't in the table, because its value is a text and not a
// flag.
constexpr SeparatorBox kBoxes[] = {
    {IDC_TAB, &Separators::get_DelimitedByTab, &Separators::put_DelimitedByTab},
    {IDC_SEMICOLON, &Separators::get_DelimitedBySemicolon, &Separators::put_DelimitedBySemicolon},
    {IDC_COMMA, &Separators::get_DelimitedByComma, &Separators::put_DelimitedByComma},
    {IDC_SPACE, &Separators::get_DelimitedBySpace, &Separators::put_DelimitedBySpace},
    {IDC_JOIN, &Separators::get_TreatConsecutiveDelimitersAsOne,
     &Separators::put_TreatConsecutiveDelimitersAsOne},
};

}  // namespace

SeparatorsPage::SeparatorsPage() : ImportPage({.dialog = IDD_SEPARATORS, .title = IDS_SEPARATORS_PAGE}) {}

// Any type but the character one counts as fixed, as does an unknown number. If the type can't be
// read, the page shows the separators.
bool SeparatorsPage::IsFixed() const {
  int32_t type = 0;
  return SUCCEEDED(definition()->get_DelimiterType(&type)) && type != voskSurveyAIW_DT_Character;
}

// The dialog holds both sets of controls, and the two loops show one and hide the other.
void SeparatorsPage::ShowFace(bool fixed) {
  for (const int id : {IDC_TAB, IDC_SEMICOLON, IDC_COMMA, IDC_SPACE, IDC_OTHER, IDC_OTHER_TEXT, IDC_JOIN,
                       IDC_SEPARATORS_HELP, IDC_SEPARATORS_LABEL}) {
    ui::ShowWindow(Item(id), fixed ? ui::SW_HIDE : ui::SW_SHOW);
  }
  for (const int id : {IDC_POSITIONS_HELP, IDC_POSITIONS_LABEL, IDC_POSITIONS_INSERT, IDC_POSITIONS_DELETE}) {
    ui::ShowWindow(Item(id), fixed ? ui::SW_SHOW : ui::SW_HIDE);
  }
}

void SeparatorsPage::Fill() {
  const auto separators = DefinitionAs<Separators>();
  com::String characters;
  ShowFace(IsFixed());
  for (const SeparatorBox& each : kBoxes) {
    // A getter that fails leaves this value, so its box is shown unchecked.
    VARIANT_BOOL on = VARIANT_FALSE;
    (separators.get()->*each.get)(&on);
    ui::Check(Item(each.box), on != VARIANT_FALSE);
  }
  separators->get_DelimitedByCharacters(characters.Out());
  // The definition has no flag for this box: it is checked when there are other characters.
  // Checking it with an empty text is therefore not remembered when the page is filled again.
  ui::Check(Item(IDC_OTHER), !characters.empty());
  ui::SetDlgItemText(hwnd(), IDC_OTHER_TEXT, characters);
  preview()->DisplayColumnLabels(VARIANT_FALSE);
  preview()->DisplayRowNumbers(VARIANT_FALSE);
}

void SeparatorsPage::OnCommand(int id, int code) {
  // The boxes of the table and the one for other characters are treated alike: whichever changes,
  // TakeSeparators reads all of them again.
  const bool clicked =
      code == ui::BN_CLICKED && (id == IDC_OTHER || std::ranges::count(kBoxes, id, &SeparatorBox::box));
  if (!filling() && (clicked || (id == IDC_OTHER_TEXT && code == ui::EN_CHANGE))) TakeSeparators();
}

// Columns are made anew, without labels, when other separators cut the lines.
void SeparatorsPage::TakeSeparators() {
  const auto separators = DefinitionAs<Separators>();
  FileLayout before, after;
  // This has to be read before the setters run, since they overwrite what it is compared with.
  ReadLayout(definition(), &before);
  for (const SeparatorBox& each : kBoxes) {
    const VARIANT_BOOL on = ui::IsChecked(Item(each.box)) ? VARIANT_TRUE : VARIANT_FALSE;
    (separators.get()->*each.put)(on);
  }
  // The text counts only while its box is checked. Typing into it with the box unchecked stores an
  // empty string again.
  const std::u16string others =
      ui::IsChecked(Item(IDC_OTHER)) ? ui::GetDlgItemText(hwnd(), IDC_OTHER_TEXT) : u"";
  separators->put_DelimitedByCharacters(com::String(others).get());
  ReadLayout(definition(), &after);
  // Rebuilding the columns costs the user's labels, so it happens only if the cutting really
  // changed. Checking the box for other characters while its text is empty gives equal layouts and
  // keeps the columns.
  if (before.lines.separators != after.lines.separators ||
      before.lines.joinSeparators != after.lines.joinSeparators) {
    preview()->UpdatePositionArray();
  }
}

ui::LRESULT SeparatorsPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // With separators the columns follow from the text, so clicks have no meaning here and go to the
  // base class.
  if (message != ui::WM_NOTIFY || filling() || !IsFixed())
    return ImportPage::OnMessage(message, wParam, lParam);
  // Notices from other controls arrive here too and may be shorter than this type. Nothing behind
  // the header may be read until the code has shown that the preview sent it.
  const auto* notice = reinterpret_cast<const PreviewNotice*>(lParam);
  const auto columns = DefinitionAs<IAsciiImportWizardColumnsDefinition>();
  if (notice->header.code == kPreviewClicked) {
    int32_t character = -1;
    preview()->PositionToCharacter(notice->x, &character);
    // Position 0 is where the first column starts anyway, and -1 is beside the text, so neither
    // makes a column. Only S_OK counts as made; any other success code leaves the flag false for a
    // double click that may follow.
    clickMadeColumn_ =
        character > 0 && columns->AddColumnData(com::Make<ColumnData>(Column{0, character, -1})) == S_OK;
    return 0;
  }
  if (notice->header.code == kPreviewDoubleClicked) {
    // Windows sends a plain button press before the double click. If that press made a column
    // here, removing it now would undo the user's split.
    if (clickMadeColumn_) return 0;  // the first click of the two
    int32_t character = -1;
    FileLayout layout;
    ReadLayout(definition(), &layout);
    preview()->PositionToCharacter(notice->x, &character);
    int32_t column = 0, start = 0;
    // Start runs along the left edges of the columns. With widths 5, 8 and 10 the edges are 0, 5
    // and 13, so a double click at 13 removes column 2 and joins it to the one before. Column 0 is
    // never removed, as nothing stands before it.
    for (const int32_t width : layout.lines.widths) {
      if (start == character && column > 0) columns->RemoveColumnData(column);
      start += width;
      ++column;
    }
    return 0;
  }
  if (notice->header.code == kPreviewDividerClicked) {
    // The divider ends the clicked column, so the one starting there goes. The indexes agree
    // because Fill switches the row numbers off; with them on, the preview's columns would be
    // shifted by one.
    columns->RemoveColumnData(notice->column + 1);  // there is nothing behind the last one
    return 0;
  }
  return ImportPage::OnMessage(message, wParam, lParam);
}

// ---- what columns hold

namespace {

// Used in both directions: the type tells whether an entry is still free, and the chosen command
// tells which type to set.
constexpr struct {
  int command;
  voskSurveyAIWColumnID type;
} kLabels[] = {{ID_POINT, voskSurveyAIWColumnPointID},
               {ID_EASTING, voskSurveyAIWColumnEastingX},
               {ID_NORTHING, voskSurveyAIWColumnNorthingY},
               {ID_HEIGHT, voskSurveyAIWColumnHeightZ},
               {ID_DATE, voskSurveyAIWColumnDate},
               {ID_COMMENT, voskSurveyAIWColumnComment},
               {ID_M0, voskSurveyAIWColumnM0},
               {ID_QXX, voskSurveyAIWColumnQxx},
               {ID_QXY, voskSurveyAIWColumnQxy},
               {ID_QXZ, voskSurveyAIWColumnQxz},
               {ID_QYY, voskSurveyAIWColumnQyy},
               {ID_QYZ, voskSurveyAIWColumnQyz},
               {ID_QZZ, voskSurveyAIWColumnQzz}};

// A missing unit or a failed comparison counts as different, so two null units aren't equal
// either.
bool AreEqual(IUnitbase* a, IUnitbase* b) {
  VARIANT_BOOL equal = VARIANT_FALSE;
  return a && b && SUCCEEDED(a->IsEqual(b, &equal)) && equal;
}

}  // namespace

ColumnsPage::ColumnsPage() : ImportPage({.dialog = IDD_COLUMNS, .title = IDS_COLUMNS_PAGE}) {}

// All lengths, the definition's own one among them. A new definition has the unit in which the user works.
void ColumnsPage::FillUnits() {
  com::Ref<IUnitbaseEnvironment> environment;
  com::Ref<IEnumUnitbase> lengths;
  com::Ref<IUnitbase> own;
  ui::Choices list(Item(IDC_UNIT));
  units_.clear();
  list.Clear();
  // Leaves an empty list if it fails. Apply then finds no chosen unit and leaves the definition's
  // as it is.
  if (FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment))) return;
  // The preferred unit is looked for in three steps: the one in the definition, then the default
  // format for coordinates, then the metre.
  if (FAILED(definition()->get_LinearUnit(own.Out()))) {
    com::Ref<IUOMFormat> format;
    common::GetDefaultUnitFormat(voskSurveyUOMPCSCoordinate, &format);
    if (!format || FAILED(format->get_Unitbase(own.Out())))
      environment->CreatePredefinedUnitbase(voskSurveySRLengthMeter, own.Out());
  }
  if (SUCCEEDED(environment->get_Unitbases(com::String(u"Length").get(), lengths.Out())) && lengths) {
    for (com::Ref<IUnitbase> unit; lengths->Next(unit.Out()) == S_OK && unit;) units_.push_back(unit);
  }
  auto chosen = std::ranges::find_if(units_, [&](const auto& unit) { return AreEqual(unit, own); });
  // A unit missing from the enumeration is appended, so that it can still be shown and chosen. The
  // iterator is taken from insert, because the old one is no longer valid when the vector grows.
  if (chosen == units_.end() && own) chosen = units_.insert(chosen, own);
  const auto place = static_cast<ui::LPARAM>(chosen - units_.begin());
  for (std::size_t i = 0; i < units_.size(); ++i) {
    com::String name;
    units_[i]->get_Name(name.Out());
    // The index into units_ travels as the entry's data, so Apply doesn't depend on the row where
    // the list puts the name.
    list.Add(name, static_cast<ui::LPARAM>(i));
  }
  list.SelectData(place);
}

// Once: the chosen unit isn't in the definition before the wizard is finished.
bool ColumnsPage::OnInitDialog() {
  // The base class has to run first, since it fetches the definition that is tested next.
  ImportPage::OnInitDialog();
  if (definition()) FillUnits();
  return true;
}

void ColumnsPage::Fill() {
  preview()->DisplayRowNumbers(VARIANT_FALSE);
  preview()->DisplayColumnLabels(VARIANT_TRUE);
  SetDirty(true);  // the unit shown counts, whether somebody chose it or not
}

void ColumnsPage::OnCommand(int id, int code) {
  if (!filling() && id == IDC_UNIT && code == ui::CBN_SELCHANGE) SetDirty(true);
}

ui::LRESULT ColumnsPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NOTIFY && !filling()) {
    const auto* notice = reinterpret_cast<const PreviewNotice*>(lParam);
    if (notice->header.code == kPreviewMenu) {
      ChooseLabel(*notice);
      return 0;
    }
  }
  return ImportPage::OnMessage(message, wParam, lParam);
}

void ColumnsPage::ChooseLabel(const PreviewNotice& notice) {
  const auto columns = DefinitionAs<IAsciiImportWizardColumnsDefinition>();
  FileLayout layout;
  int32_t column = -1;
  ReadLayout(definition(), &layout);
  preview()->PositionToColumn(notice.x, &column);
  // A click to the right of the last column gives an index past the end, which is refused here
  // before it is used on types.
  if (column < 0 || static_cast<std::size_t>(column) >= layout.types.size()) return;
  ui::Menu menu = ui::Menu::Load(IDM_COLUMNS).Popup(0);
  // A type already given to some column is disabled, also when that is the clicked column, so a
  // label can't be given twice from this menu.
  for (const auto& [command, type] : kLabels)
    menu.Enable(command, std::ranges::count(layout.types, type) == 0);
  menu.Enable(ID_REMOVE, layout.types[column] != voskSurveyAIWColumnUnused);

  // The command comes back as the result, 0 if the menu was dismissed, and isn't sent to
  // OnCommand. The menu runs its own message loop, in which the page can be destroyed; hence the
  // second look at hwnd().
  const int32_t chosen =
      ui::TrackPopupMenu(menu, notice.screen, hwnd(), ui::TPM_RETURNCMD | ui::TPM_NONOTIFY);
  if (chosen == 0 || !hwnd()) return;
  if (chosen == ID_REMOVE) columns->RemoveLabelAtColumn(column);
  if (chosen == ID_REMOVE_ALL) columns->RemoveAllLabels();
  for (const auto& [command, type] : kLabels) {
    if (command == chosen) columns->LabelColumn(column, type);
  }
  SetDirty(true);
}

HRESULT ColumnsPage::Apply() {
  if (!definition()) return E_UNEXPECTED;
  FileLayout layout;
  // Without a selection the -1 becomes the largest size_t, fails the comparison below and leaves
  // the unit unwritten.
  const auto unit = static_cast<std::size_t>(ui::Choices(Item(IDC_UNIT)).SelectedData(-1));
  if (unit < units_.size()) RETURN_IF_FAILED(definition()->put_LinearUnit(units_[unit]));
  RETURN_IF_FAILED(ReadLayout(definition(), &layout));
  // Labels are in the definition since they were chosen, so they are only checked here. The unit
  // has been written by now, even if the page is refused for want of a point column.
  if (std::ranges::count(layout.types, voskSurveyAIWColumnPointID) > 0) {
    SetDirty(false);
    return S_OK;
  }
  const os::Resources& texts = os::ModuleResources();
  ui::MessageBox(hwnd(), texts.String(IDS_NO_POINT_COLUMN), texts.String(IDS_TEMPLATE_ERROR),
                 ui::MB_ICONEXCLAMATION);
  return E_FAIL;
}

}  // namespace textport
