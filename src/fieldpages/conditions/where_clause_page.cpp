/*
 * The property page on which the user builds a where clause from fields, operators and values.
 * Load brings the definition into the controls, Insert and the edit box change the expression,
 * ExpressionChanged adjusts the buttons, and Apply writes the clause back. Selecting a field reads
 * a first batch of its values; the button for the complete list goes on with the same enumerator.
 * field_, values_, known_, moreValues_ and complete_ describe one field together and are reset
 * together by ClearValues. The edit box may hold order marks, which Expression removes for the
 * definition.
 */
#include "fieldpages/conditions/where_clause_page.h"

#include <algorithm>
#include <cstdlib>

#include "com/variant.h"
#include "common/message_box.h"
#include "common/text_file.h"
#include "fieldpages/conditions/expression.h"
#include "fieldpages/conditions/sql_info.h"
#include "fieldpages/resource_ids.h"
#include "os/files.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/common_dialogs.h"

namespace fieldpages {

namespace {

constexpr int kValuesAtOnce = 50;
// With 50 values at once, Escape is looked for after the 20th and the 40th.
constexpr int kValuesBetweenKeys = 20;
constexpr std::size_t kMostValues = 1000;
constexpr uint32_t kHelpTopic = 6603;

struct OperatorButton {
  int id;
  const char16_t* text;
  // Only comparison signs get an order mark; words such as AND don't need one.
  bool comparison;
};
constexpr OperatorButton kOperatorButtons[] = {
    {IDC_EQUAL, u"=", true},     {IDC_UNEQUAL, u"<>", true}, {IDC_GREATER, u">", true},
    {IDC_NOT_LESS, u">=", true}, {IDC_LESS, u"<", true},     {IDC_NOT_GREATER, u"<=", true},
    {IDC_LIKE, u"LIKE", false},  {IDC_AND, u"AND", false},   {IDC_OR, u"OR", false},
    {IDC_NOT, u"NOT", false},
};

// Whether the user pressed Escape while values are read; other keys typed meanwhile are lost.
bool WantsToStop() {
  ui::Msg key;
  return ui::PeekMessage(key, true, 0, ui::WM_KEYDOWN, ui::WM_KEYDOWN) && key.wParam == ui::VK_ESCAPE;
}

std::u16string_view SkipBlanks(std::u16string_view text) {
  while (!text.empty() && os::IsSpace(text.front())) text.remove_prefix(1);
  return text;
}

}  // namespace

WhereClausePage::WhereClausePage()
    : PropertyPage({.dialog = IDD_CONDITION,
                    .title = IDS_CONDITION,
                    .helpFile = IDS_CONDITION_HELP,
                    .description = IDS_CONDITION_DESCRIPTION}),
      marks_(MarksOperators()) {}

ui::ListView* WhereClausePage::Fields() const { return ui::FindHandler<ui::ListView>(Item(IDC_FIELDS)); }
ui::ListView* WhereClausePage::Values() const { return ui::FindHandler<ui::ListView>(Item(IDC_VALUES)); }

// ---- from the definition into the controls

bool WhereClausePage::OnInitDialog() {
  Fields()->InsertColumn(-1, u"", 0);
  Values()->InsertColumn(-1, u"", 0);
  ClearValues();  // those of the last time
  Load();
  UpdateValueControls();
  // Must come after Load, which ends in ExpressionChanged and so marks the page as changed.
  SetDirty(false);
  return true;
}

// The order matters: the workspace must be there before NameWildcards and ListFields ask it for
// its syntax. Without a definition the page stays empty but usable.
void WhereClausePage::Load() {
  definition_ = FirstObject<ISchemaWhereClauseDef>();
  schema_.Reset();
  com::String clause, objectName;
  if (definition_) {
    definition_->get_Schema(schema_.Out());
    definition_->get_Workspace(workspace_.Out());
    definition_->get_WhereClause(clause.Out());
    definition_->get_ObjectName(objectName.Out());
  }
  NameWildcards();
  if (schema_) {
    ListFields();
    ui::SetDlgItemText(hwnd(), IDC_EXPRESSION_LABEL, u"SELECT * FROM " + objectName.str() + u" WHERE:");
    ShowExpression(clause.str());
  }
  // Called outright, since a multi-line edit control sends no EN_CHANGE when its whole text is
  // set.
  ExpressionChanged();
}

// The user goes on behind it.
void WhereClausePage::ShowExpression(const std::u16string& expression) {
  const std::u16string text = marks_ ? WithMarks(expression) : expression;
  ui::SetDlgItemText(hwnd(), IDC_EXPRESSION, text);
  // The position counts the marks too, so it comes from the marked text and not from the
  // expression.
  ui::SendMessage(Item(IDC_EXPRESSION), ui::EM_SETSEL, text.size(), static_cast<ui::LPARAM>(text.size()));
}

void WhereClausePage::NameWildcards() {
  com::String one, many;
  if (const auto syntax = workspace_.As<IHostSqlSyntax>()) {
    syntax->GetSpecialCharacter(hostSqlOneCharacter, one.Out());
    syntax->GetSpecialCharacter(hostSqlManyCharacters, many.Out());
  }
  // The captions are more than labels: OnCommand inserts the text of the button that was clicked.
  // Without a syntax they are the usual SQL wildcards.
  ui::SetDlgItemText(hwnd(), IDC_ONE_CHARACTER, one.empty() ? u"_" : one.view());
  ui::SetDlgItemText(hwnd(), IDC_MANY_CHARACTERS, many.empty() ? u"%" : many.view());
}

void WhereClausePage::ListFields() {
  Fields()->DeleteAllRows();
  const auto syntax = workspace_.As<IHostSqlSyntax>();
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  // Without a syntax the list stays empty, since the characters around a field name aren't known.
  if (!syntax || FAILED(schema_->get_Fields(fields.Out())) || !fields) return;
  com::String prefix, suffix;
  syntax->GetSpecialCharacter(hostSqlIdentifierPrefix, prefix.Out());
  syntax->GetSpecialCharacter(hostSqlIdentifierSuffix, suffix.Out());
  fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String name;
    HostFieldType type = hostFieldBlob;
    if (FAILED(fields->get_Field(i, field.Out())) || FAILED(field->get_Type(&type)) ||
        FAILED(field->get_Name(name.Out()))) {
      // A field that can't be read ends the list; those before it stay.
      break;
    }
    if (type == hostFieldGeometry || type == hostFieldBlob || name.empty()) continue;
    // The row keeps the field's position, because skipped fields make the two differ: if field 0
    // is a geometry, field 1 stands in row 0. The text has its prefix and suffix already, ready
    // for the expression.
    Fields()->InsertRow(-1, prefix.str() + name.str() + suffix.str(), -1, i);
  }
  Fields()->FitColumn(0, true);
}

// ---- what the user does

void WhereClausePage::OnCommand(int id, int code) {
  if (id == IDC_EXPRESSION) {
    if (code == ui::EN_CHANGE) ExpressionChanged();
    return;
  }
  if (code != ui::BN_CLICKED) return;
  for (const OperatorButton& button : kOperatorButtons) {
    if (button.id == id) return button.comparison ? InsertOperator(button.text) : Insert(button.text, true);
  }
  switch (id) {
    case IDC_ONE_CHARACTER:
    case IDC_MANY_CHARACTERS:
      // No blanks here: a wildcard usually goes into a quoted text, where they would become part
      // of the pattern.
      return Insert(ui::GetDlgItemText(hwnd(), id), false);
    case IDC_PARENTHESES:
      return PutIntoParentheses();
    case IDC_SQL_INFO_BUTTON:
      return ShowSqlInfo();
    case IDC_COMPLETE_LIST:
      return FetchValues();
    case IDC_CLEAR:
      return Clear();
    case IDC_VERIFY:
      return VerifyNow();
    case IDC_LOAD:
      return LoadExpression();
    case IDC_SAVE:
      return SaveExpression();
    case IDC_HELP:
      return ui::WinHelp({.window = hwnd(),
                          .file = os::Text(IDS_NOTES_HELP),
                          .command = ui::HELP_CONTEXT,
                          .contextId = kHelpTopic});
    default:
      return;
  }
}

ui::LRESULT WhereClausePage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NOTIFY) {
    const auto& notice = *reinterpret_cast<const ui::ListViewNotice*>(lParam);
    const bool fields = notice.header.idFrom == IDC_FIELDS;
    // Other controls send notices here as well, and theirs may be shorter. Only the common header
    // may be read until the sender is known to be one of the two lists.
    if (!fields && notice.header.idFrom != IDC_VALUES) return 0;
    if (fields && notice.header.code == ui::LVN_ITEMCHANGED) FieldSelected();
    // The row is -1 for a double click beside the rows.
    if (notice.header.code == ui::NM_DBLCLK && notice.row >= 0) {
      // Rows of values hold an index into values_. Their text can also contain a name or a date
      // for the user, so what goes into the expression is the SQL part.
      Insert(fields ? Fields()->Text(notice.row, 0) : values_[Values()->Data(notice.row)].sql, true);
    }
    return 0;
  }
  return PropertyPage::OnMessage(message, wParam, lParam);
}

std::u16string WhereClausePage::Expression() const {
  const std::u16string text = ui::GetDlgItemText(hwnd(), IDC_EXPRESSION);
  return marks_ ? WithoutMarks(text) : text;
}

void WhereClausePage::Insert(std::u16string_view text, bool spaced) {
  const ui::HWND box = Item(IDC_EXPRESSION);
  uint32_t start = 0, end = 0;
  ui::SendMessage(box, ui::EM_GETSEL, reinterpret_cast<ui::WPARAM>(&start),
                  reinterpret_cast<ui::LPARAM>(&end));
  const std::u16string inserted =
      spaced ? Spaced(ui::GetWindowText(box), start, end, text) : std::u16string(text);
  // True lets the user undo the insertion.
  ui::SendMessage(box, ui::EM_REPLACESEL, true, reinterpret_cast<ui::LPARAM>(inserted.c_str()));
  ui::SetFocus(box);
  // With "A" in the box and the caret behind it, "=" goes in as " =" and the caret moves from 1 to
  // 3.
  const std::size_t behind = start + inserted.size();
  ui::SendMessage(box, ui::EM_SETSEL, behind, static_cast<ui::LPARAM>(behind));
  ExpressionChanged();
}

void WhereClausePage::InsertOperator(std::u16string_view text) {
  std::u16string marked(text);
  if (marks_) marked += kOrderMark;  // before the blank: elsewhere it would stay in the clause
  Insert(marked, true);
}

void WhereClausePage::PutIntoParentheses() {
  const ui::HWND box = Item(IDC_EXPRESSION);
  uint32_t start = 0, end = 0;
  ui::SendMessage(box, ui::EM_GETSEL, reinterpret_cast<ui::WPARAM>(&start),
                  reinterpret_cast<ui::LPARAM>(&end));
  const std::u16string selected = ui::GetWindowText(box).substr(start, end - start);
  // Inserted without blanks, so that the positions below follow from start and end alone: "a OR b"
  // at 0 to 6 becomes "(a OR b)" at 0 to 8.
  Insert(u'(' + selected + u')', false);
  // Between empty ones the user goes on; what was put into them stays selected.
  ui::SendMessage(box, ui::EM_SETSEL, selected.empty() ? start + 1 : start,
                  selected.empty() ? start + 1 : end + 2);
}

// Every change of the text has to come through here, since an earlier verification no longer holds
// for it. A blank expression needs none and counts as verified.
void WhereClausePage::ExpressionChanged() {
  const std::u16string text = ui::GetDlgItemText(hwnd(), IDC_EXPRESSION);
  const bool blank = SkipBlanks(text).empty();
  verified_ = blank;
  // Blanks alone can be cleared but not saved.
  ui::EnableWindow(Item(IDC_CLEAR), !text.empty());
  ui::EnableWindow(Item(IDC_VERIFY), !verified_);
  ui::EnableWindow(Item(IDC_SAVE), !blank);
  SetDirty(true);
}

void WhereClausePage::Clear() {
  ui::SetDlgItemText(hwnd(), IDC_EXPRESSION, u"");
  ExpressionChanged();
  ui::SetFocus(Item(IDC_EXPRESSION));
}

// ---- verification

int WhereClausePage::Verify() {
  ui::WaitCursor wait;
  if (!definition_) return IDS_VERIFIED;
  const com::String text(Expression());
  VARIANT_BOOL ok = VARIANT_FALSE;
  // A call that fails and a clause that is refused are told apart here, each with its own message.
  if (FAILED(definition_->Verify(text.get(), &ok))) return IDS_VERIFY_FAILED;
  if (ok) return IDS_VERIFIED;
  // The parentheses are counted only after a refusal, to give the user a more precise reason.
  return OpenParentheses(text) ? IDS_WRONG_PARENTHESES : IDS_WRONG_EXPRESSION;
}

void WhereClausePage::ShowResult(int text) {
  common::ShowResourceMessageBox(os::ModuleResources(), text, IDS_VERIFYING, text != IDS_VERIFIED, hwnd());
}

void WhereClausePage::VerifyNow() {
  const int result = Verify();
  // After a success the button stays disabled until ExpressionChanged sees another text.
  verified_ = result == IDS_VERIFIED;
  ui::EnableWindow(Item(IDC_VERIFY), !verified_);
  ShowResult(result);
  ui::SetFocus(Item(IDC_EXPRESSION));
}

// ---- files

void WhereClausePage::LoadExpression() {
  const os::Resources& texts = os::ModuleResources();
  const auto path =
      ui::ChooseFile(hwnd(), {.filter = std::u16string(texts.String(IDS_EXPRESSION_FILES)),
                              .defaultExtension = u"exp",
                              .initialName = std::u16string(texts.String(IDS_EXPRESSION_FILE))});
  std::string bytes;
  // A cancelled choice or a file that can't be read leaves the expression as it is.
  if (!path || !os::ReadFile(*path, &bytes).ok()) return;
  const std::u16string expression = common::FromTextFile(bytes);
  ShowExpression(expression);
  // A loaded expression is a change like a typed one: it has to be verified again, and the page
  // becomes dirty.
  ExpressionChanged();
  ui::SetFocus(Item(IDC_EXPRESSION));
}

void WhereClausePage::SaveExpression() {
  const os::Resources& texts = os::ModuleResources();
  const auto path =
      ui::ChooseFile(hwnd(), {.save = true,
                              .filter = std::u16string(texts.String(IDS_EXPRESSION_FILES)),
                              .defaultExtension = u"exp",
                              .initialName = std::u16string(texts.String(IDS_EXPRESSION_FILE))});
  if (!path) return;
  const std::string bytes = common::ToTextFile(ui::GetDlgItemText(hwnd(), IDC_EXPRESSION));
  if (!os::ReplaceFile(*path, bytes).ok()) {
    common::ShowResourceMessageBox(texts, IDS_NOT_SAVED, IDS_ERROR, false, hwnd());
  }
  ui::SetFocus(Item(IDC_EXPRESSION));
}

void WhereClausePage::ShowSqlInfo() {
  if (!workspace_) return;
  SqlInfoDialog dialog(workspace_);
  dialog.DoModal(hwnd());
}

// ---- values of a field

void WhereClausePage::FieldSelected() {
  const int row = Fields()->NextSelected();
  // The list reports several changes for one selection; without this test each would read the
  // values again.
  if (row == field_) return;
  ClearValues();
  if (row >= 0) FetchValues();
  UpdateValueControls();
}

// Has to run before another field's values are taken. Otherwise known_ would hold back texts that
// both fields have, and the old enumerator would go on.
void WhereClausePage::ClearValues() {
  Values()->DeleteAllRows();
  values_.clear();
  known_.clear();
  moreValues_.Reset();
  complete_ = false;
  field_ = -1;
}

void WhereClausePage::FetchValues() {
  const int row = Fields()->NextSelected();
  if (complete_ || row < 0 || !schema_ || !definition_) return;
  ui::WaitCursor wait;
  // Another row means a new start; for the same row the enumerator goes on where the last batch
  // ended.
  if (row != field_) {
    com::Ref<IHostFields> fields;
    com::Ref<IHostField> field;
    com::Ref<IUnknown> source;
    if (FAILED(schema_->get_Fields(fields.Out())) || !fields ||
        FAILED(fields->get_Field(static_cast<int32_t>(Fields()->Data(row)), field.Out())) ||
        FAILED(field->get_Type(&fieldType_)) || FAILED(definition_->GetUniqueValues(field, source.Out()))) {
      // field_ is still -1 here, so the button can try the same field again.
      return UpdateValueControls();
    }
    field_ = row;
    AlignValues();
    moreValues_ = source.As<IHostEnumStrings>();
    if (const auto domain = source.As<IHostDomain>()) TakeDomain(domain);
  }
  // A domain has set complete_ already, and skipping this step also keeps its values from being
  // sorted.
  if (!complete_) TakeSomeValues();
  ListValues();
  UpdateValueControls();
}

// Texts stand and run as this user reads them, numbers and dates always from the left.
void WhereClausePage::AlignValues() {
  constexpr uint32_t kReading = ui::WS_EX_RIGHT | ui::WS_EX_RTLREADING;
  const ui::HWND list = Values()->hwnd();
  // Both bits are removed first, since the field shown before may have set them.
  const uint32_t style = ui::GetExStyle(list) & ~kReading;
  ui::SetExStyle(list, marks_ && fieldType_ == hostFieldString ? style | kReading : style);
}

// All of them, in their own order.
void WhereClausePage::TakeDomain(IHostDomain* domain) {
  int32_t count = 0;
  domain->get_CodeCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Variant value;
    com::String name;
    // A value that can't become text is left out, and the others still follow.
    if (FAILED(domain->get_Value(i, value.Out())) || FAILED(value.ChangeType(VT_BSTR))) continue;
    domain->get_Name(i, name.Out());
    AddValue(value.Text(), name);
  }
  // Nothing is left to read, so the label doesn't speak of samples and the button is disabled.
  moreValues_.Reset();
  complete_ = true;
}

void WhereClausePage::TakeSomeValues() {
  int taken = 0;
  // Without an enumerator there is nothing to read, and the list counts as complete.
  bool ended = !moreValues_, stopped = false;
  while (!ended && !stopped && taken < kValuesAtOnce) {
    com::String text;
    ended = moreValues_->Next(text.Out()) != S_OK || text.empty();
    if (ended) break;
    AddValue(text, {});
    // Counts the texts read, not the rows added, so a field with few different values also pauses
    // after 50. After Escape complete_ stays false, and the user can go on later.
    if (++taken % kValuesBetweenKeys == 0) stopped = WantsToStop();
  }
  const bool asText = fieldType_ == hostFieldString;
  // Sorts old and new values together. That changes their indices, so ListValues must fill the
  // rows again afterwards.
  std::sort(values_.begin(), values_.end(), [&](const Value& a, const Value& b) {
    if (asText) return a.sql < b.sql;
    // As texts, "10" would come before "9". Dates are sorted here too, since their SQL text is a
    // number of days.
    return std::strtod(os::ToUtf8(a.sql).c_str(), nullptr) < std::strtod(os::ToUtf8(b.sql).c_str(), nullptr);
  });
  complete_ = ended || values_.size() == kMostValues;
  if (complete_) moreValues_.Reset();
}

bool WhereClausePage::AddValue(std::u16string_view text, std::u16string_view name) {
  Value value{.sql = SqlValue(text, fieldType_)};
  // A code 3 with the name "Steel" is shown as "3 - Steel", a date as its number of days and the
  // text the user knows.
  value.shown = value.sql;
  if (!name.empty()) {
    value.shown.append(u" - ").append(name);
  } else if (fieldType_ == hostFieldDate) {
    value.shown.append(u" - ").append(text);
  }
  // Duplicates are recognized by the shown text, so one code with two names gives two rows. A
  // value without SQL text couldn't be inserted and is dropped.
  if (value.sql.empty() || !known_.insert(value.shown).second) return false;
  values_.push_back(std::move(value));
  return true;
}

void WhereClausePage::ListValues() {
  ui::ListView* list = Values();
  list->DeleteAllRows();
  for (std::size_t i = 0; i < values_.size(); ++i) {
    // The index leads OnMessage from a row back to its value.
    list->InsertRow(-1, values_[i].shown, -1, static_cast<ui::LPARAM>(i));
  }
  list->FitColumn(0, true);
}

void WhereClausePage::UpdateValueControls() {
  const bool selected = Fields()->NextSelected() >= 0;
  ui::EnableWindow(Item(IDC_COMPLETE_LIST), selected && !complete_);
  // moreValues_ is kept only while values may be left, so it also tells whether the list is a
  // sample.
  ui::SetDlgItemText(hwnd(), IDC_VALUES_LABEL,
                     os::Text(selected && moreValues_ ? IDS_SAMPLE_VALUES : IDS_VALUES));
}

// ---- back into the definition

HRESULT WhereClausePage::Apply() {
  return com::Guard([&]() -> HRESULT {
    // Before the page has a window there is no edit box to read, and the definition keeps its
    // clause.
    if (definition_ && hwnd()) {
      const com::String clause(Expression());
      if (FAILED(definition_->put_WhereClause(clause.get()))) {
        // put_WhereClause tells only that it failed; verifying again finds the message that
        // explains why. The page stays dirty, and the user's text isn't lost.
        ShowResult(Verify());
        return E_UNEXPECTED;
      }
    }
    SetDirty(false);
    return S_OK;
  });
}

}  // namespace fieldpages
