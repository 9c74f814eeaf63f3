/*
 * Edits a label expression in one of two forms, simple or code, in the language of the chosen
 * parser. OnInitDialog takes the label properties and the class from the page's objects and fills
 * the lists. From then on the edit field holds the form on show, while simple_ and code_ keep text
 * for switching between the two. Parse turns the field into an expression, SampleOf tries it on
 * the first object, and Check combines both with a look at the field names. Apply and the sample
 * box both pass through Check before they go on.
 */
#include "layerpages/labels/expression_page.h"

#include "com/variant.h"
#include "common/categories.h"
#include "common/points/point_classes.h"
#include "common/renderers/label_pass.h"
#include "common/renderers/point_texts.h"
#include "common/renderers/unit_texts.h"
#include "common/text_file.h"
#include "common/values/values.h"
#include "layerpages/labels/label_dialogs.h"
#include "layerpages/labels/label_terms.h"
#include "layerpages/resource_ids.h"
#include "os/files.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/windows/menu.h"

namespace layerpages {

using com::Ref;
using com::String;

namespace {

// Parsers are told apart by this name: the list holds nothing else, and ChooseParser finds the
// chosen one again by it.
std::u16string NameOf(IHostLabelExpressionParser* parser) {
  String name;
  if (parser) parser->get_Name(name.Out());
  return name.str();
}

}  // namespace

ExpressionPage::ExpressionPage()
    : PropertyPage({.dialog = IDD_EXPRESSION,
                    .title = IDS_EXPRESSION,
                    .helpFile = IDS_HELP_FILE,
                    .description = IDS_EXPRESSION_DESCRIPTION}) {}

bool ExpressionPage::OnInitDialog() {
  labels_ = FirstObject<IHostLabelLayerProperties>();
  class_ = FirstObject<ISurveyClass>();
  if (labels_) labels_->get_Parser(parser_.Out());
  // parser_ can only come from labels_, so beyond this test labels_ is known to be set.
  if (!parser_) return true;
  ListParsers();
  ListFields();
  VARIANT_BOOL isSimple = VARIANT_TRUE;
  String text;
  labels_->get_IsSimpleExpression(&isSimple);
  // The text goes into the form it was stored as. The other form stays empty until ShowForm
  // derives it.
  labels_->get_Expression(text.Out());
  (isSimple ? simple_ : code_) = text.str();
  // Setting the text raises EN_CHANGE, which OnCommand would take for typing. filling_ holds that
  // off.
  filling_ = true;
  ui::Check(Item(IDC_CODE), !isSimple);
  ui::SetDlgItemText(hwnd(), IDC_LABEL_TEXT, text.view());
  ui::SetDlgItemText(hwnd(), IDC_HINT, os::Text(isSimple ? IDS_SIMPLE_HINT : IDS_CODE_HINT));
  filling_ = false;
  SetDirty(false);
  return true;
}

// ---- lists

void ExpressionPage::ListParsers() {
  ui::Choices list(Item(IDC_PARSERS));
  common::CategoryEnumerator parsers(CATID_HostLabelExpressionParsers);
  for (Ref<IHostLabelExpressionParser> parser; parsers.Next(&parser);) list.Add(NameOf(parser));
  // If the current parser isn't found in the list, row 0 is selected.
  list.Select(std::max(0, list.Find(NameOf(parser_))));
}

bool ExpressionPage::IsListed(HostFieldType type) const {
  if (type == hostFieldGeometry || type == hostFieldBlob) return false;
  // The cases are rows of the type menu: 0 lists what passed the test above, 1 text, 2 what is
  // neither text nor date, 4 dates. Row 3 lists nothing, which makes ChooseType go back to row 0.
  switch (types_) {
    case 0:
      return true;
    case 1:
      return type == hostFieldString;
    case 2:
      return type != hostFieldString && type != hostFieldDate;
    case 4:
      return type == hostFieldDate;
    default:
      return false;  // databases here have neither currencies nor truth values
  }
}

void ExpressionPage::ListFields() {
  ui::Choices list(Item(IDC_LABEL_FIELDS));
  Ref<IHostFields> fields;
  int32_t count = 0;
  list.Clear();
  if (const auto schema = class_.As<ISchema>()) schema->get_Fields(fields.Out());
  if (fields) fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostField> field;
    String name;
    HostFieldType type = hostFieldBlob;
    if (SUCCEEDED(fields->get_Field(i, field.Out())) && SUCCEEDED(field->get_Type(&type)) && IsListed(type) &&
        SUCCEEDED(field->get_Name(name.Out()))) {
      list.Add(name);
    }
  }
  if (list.Count() > 0) list.Select(0);
}

void ExpressionPage::ChooseType() {
  ui::Menu menu = ui::Menu::Load(IDM_FIELD_TYPES).Popup(0);
  // types_ is used as a menu row here and as a case in IsListed, so the order of the menu and
  // those cases have to agree.
  menu.Check(menu.items[types_].id, true);
  const ui::Rect button = ui::GetWindowRect(Item(IDC_FIELD_TYPES));
  // TPM_RETURNCMD makes the call return the chosen ID instead of sending a command. An ID that
  // matches no row leaves types_ as it was.
  const int32_t chosen = ui::TrackPopupMenu(menu, {button.left, button.bottom}, hwnd(), ui::TPM_RETURNCMD);
  for (std::size_t i = 0; i < menu.items.size(); ++i) {
    if (menu.items[i].id == chosen) types_ = static_cast<int>(i);
  }
  ListFields();
  // A type without fields is reported and then given up, so that the list isn't left empty by the
  // choice.
  if (ui::Choices(Item(IDC_LABEL_FIELDS)).Count() > 0) return;
  ui::MessageBox(hwnd(), os::Text(IDS_NO_SUCH_FIELDS), os::Text(IDS_ERROR));
  types_ = 0;
  ListFields();
}

// ---- forms

bool ExpressionPage::IsCode() const { return ui::IsChecked(Item(IDC_CODE)); }
std::u16string ExpressionPage::Text() const { return ui::GetDlgItemText(hwnd(), IDC_LABEL_TEXT); }

std::u16string ExpressionPage::Concatenation() const {
  String text;
  if (parser_) parser_->get_ConcatenationOperator(text.Out());
  return text.str();
}
// With & as the operator this is & " " & with a blank after it, which puts a space between two
// fields of the label.
std::u16string ExpressionPage::Separator() const {
  return Concatenation() + u" \" \" " + Concatenation() + u" ";
}

std::u16string ExpressionPage::CodeFor(std::u16string_view simple) const {
  String code;
  // The terms of the simple text become the parameters of the function. If JoinTerms has no
  // result, the parameter list is empty.
  const std::u16string parameters = JoinTerms(simple, u", ").value_or(u"");
  if (parser_)
    parser_->BuildFunction(String(os::Text(IDS_FUNCTION)).get(), String(parameters).get(),
                           String(simple).get(), code.Out());
  return code.str();
}

// The field still holds the form being left, so its text is saved first. If [A] is shown and code
// is asked for, [A] goes to simple_, and code_ is built from it only if it is empty; code kept
// from before is shown as it stands.
void ExpressionPage::ShowForm(bool code) {
  (code ? simple_ : code_) = Text();
  if (code && code_.empty()) code_ = CodeFor(simple_);
  if (!code && simple_.empty()) simple_ = JoinTerms(code_, Separator()).value_or(u"");
  ui::SetDlgItemText(hwnd(), IDC_LABEL_TEXT, code ? code_ : simple_);
  ui::SetDlgItemText(hwnd(), IDC_HINT, os::Text(code ? IDS_CODE_HINT : IDS_SIMPLE_HINT));
  SetDirty(true);
}

// Another language: only the fields stay.
void ExpressionPage::ChooseParser() {
  const ui::Choices list(Item(IDC_PARSERS));
  const std::u16string name = list.Text(list.Selected());
  // Choosing the current language again must not rewrite the text.
  if (name == NameOf(parser_)) return;
  common::CategoryEnumerator parsers(CATID_HostLabelExpressionParsers);
  Ref<IHostLabelExpressionParser> parser;
  while (parsers.Next(&parser) && NameOf(parser) != name) {
  }
  if (!parser) return;
  parser_ = parser;
  // parser_ has to be replaced before this, because Separator asks it for the operator of the new
  // language.
  simple_ = JoinTerms(Text(), Separator()).value_or(u"");
  ui::Check(Item(IDC_CODE), false);
  ShowForm(false);
  // ShowForm has just saved the text of the old language as code_. Clearing it makes the next
  // switch to code build it anew.
  code_.clear();
}

void ExpressionPage::AddField() {
  const ui::Choices list(Item(IDC_LABEL_FIELDS));
  if (list.Selected() < 0) return;
  std::u16string text = Text();
  // The field goes to the end of the text. With & as the operator, adding B to [A] gives [A] &"
  // "&[B] in the simple form and [A] [B] in code. An empty text becomes just [B].
  if (!text.empty() && text.back() != u' ') text += u' ';
  if (!text.empty() && !IsCode()) text += Concatenation() + u"\" \"" + Concatenation();
  ui::SetDlgItemText(hwnd(), IDC_LABEL_TEXT, text + u"[" + list.Text(list.Selected()) + u"]");
  SetDirty(true);
}

void ExpressionPage::ShowValues() {
  const ui::Choices list(Item(IDC_LABEL_FIELDS));
  if (!class_ || list.Selected() < 0) return;
  LabelValuesDialog dialog(class_, list.Text(list.Selected()));
  dialog.DoModal(hwnd());
}

// ---- files

void ExpressionPage::SaveFile() {
  const auto path =
      ui::ChooseFile(hwnd(), {.save = true, .filter = os::Text(IDS_LABEL_FILES), .defaultExtension = u"lxp"});
  if (!path) return;
  // The file gets the text on show, without the other form or the name of the parser.
  if (const os::Status saved = os::ReplaceFile(*path, common::ToTextFile(Text())); !saved.ok())
    ui::MessageBox(hwnd(), saved.message(), os::Text(IDS_ERROR), ui::MB_ICONWARNING);
}

void ExpressionPage::LoadFile() {
  const auto path = ui::ChooseFile(hwnd(), {.filter = os::Text(IDS_LABEL_FILES)});
  std::string bytes;
  if (!path || !os::ReadFile(*path, &bytes).ok()) return;
  // Both kept forms belong to the text being replaced. The box for code isn't touched, so the
  // loaded text counts as the form that is ticked now.
  simple_.clear();
  code_.clear();
  ui::SetDlgItemText(hwnd(), IDC_LABEL_TEXT, common::FromTextFile(bytes));
  SetDirty(true);
}

// ---- checks

HRESULT ExpressionPage::Parse(Ref<IHostLabelExpression>* parsed) const {
  const String text(Text());
  if (!parser_) return E_FAIL;
  // Code is parsed with the same function name that CodeFor gives to BuildFunction, so the two
  // must stay in step.
  const HRESULT result =
      IsCode() ? parser_->ParseCode(text.get(), String(os::Text(IDS_FUNCTION)).get(), parsed->Out())
               : parser_->ParseSimple(nullptr, text.get(), parsed->Out());
  // Success without an expression is turned into a failure, so callers may use the expression
  // whenever this succeeds.
  return SUCCEEDED(result) && !*parsed ? E_FAIL : result;
}

Ref<ISurveyObject> ExpressionPage::FirstSurveyObject() const {
  Ref<IEnumSurveyObject> objects;
  Ref<ISurveyObject> first;
  if (class_ && SUCCEEDED(class_->Search(nullptr, VARIANT_FALSE, objects.Out())) && objects)
    objects->Next(first.Out());
  return first;
}

// The label of the first object, as the map words it. Types that don't fit show up with values only, and
// renderers leave such labels out without a word.
ExpressionPage::Sample ExpressionPage::SampleOf(IHostLabelExpression* parsed) const {
  const Ref<ISurveyObject> object = FirstSurveyObject();
  const bool isPoint = common::IsPointPackageClass(class_, common::kPointClass);
  common::PointTexts points;
  common::UnitTexts units(class_);
  Ref<common::LabelFeature> feature;
  String text;
  Sample sample;
  // The callback refers to locals of this method, so the feature holding it must not outlive the
  // call. The value is tested before it is worded, while a missing one can still be recognized.
  const auto word = [&](ISurveyObject* its, int32_t field, VARIANT* value) {
    sample.lacksValues |= common::IsMissing(*value);
    if (isPoint) return points.Word(its, field, value);
    units.Word(field, value);
  };
  // Without an object the sample keeps its defaults, with fits being true, so an expression for an
  // empty class can pass Check.
  if (!object || FAILED(com::Create(&feature, word)) || FAILED(feature->put_SurveyObject(object)))
    return sample;
  sample.hasObject = true;
  // Evaluate has to come first, since the callback sets lacksValues on the way. A type mismatch
  // doesn't count if a value was missing, as the gap alone can cause it.
  sample.fits = parsed->Evaluate(feature, text.Out()) != DISP_E_TYPEMISMATCH || sample.lacksValues;
  sample.text = text.str();
  return sample;
}

bool ExpressionPage::Check() {
  Ref<IHostLabelExpression> parsed;
  const auto schema = class_.As<ISchema>();
  int32_t count = 0;
  // An empty fault means that the tests so far were passed. The first one found ends the search,
  // so the user gets one message.
  std::u16string fault;
  if (FAILED(Parse(&parsed))) fault = os::Text(IDS_BAD_EXPRESSION);
  if (parsed) parsed->get_FieldCount(&count);
  for (int32_t i = 0; i < count && schema && fault.empty(); ++i) {
    String name;
    int32_t index = -1;
    parsed->get_FieldName(i, name.Out());
    // A lookup that succeeds with a negative index also means that the field is unknown. Empty
    // names are passed over.
    if (!name.empty() && (FAILED(schema->FindField(name.get(), &index)) || index < 0))
      fault = os::Text(IDS_UNKNOWN_FIELD) + name.str();
  }
  // parsed is set here, because an empty fault means that Parse succeeded.
  if (fault.empty() && !SampleOf(parsed).fits)
    fault = os::Text(IDS_BAD_EXPRESSION) + u"\r\n\r\n" + os::Text(IDS_NO_LABEL);
  if (fault.empty()) return true;
  ui::MessageBox(hwnd(), fault, os::Text(IDS_ERROR), ui::MB_ICONERROR);
  ui::SetFocus(Item(IDC_LABEL_TEXT));
  return false;
}

void ExpressionPage::ShowSample() {
  Ref<IHostLabelExpression> parsed;
  // Check has already told the user about a fault. The text is parsed again because Check doesn't
  // hand out its expression.
  if (!Check() || FAILED(Parse(&parsed))) return;
  const Sample sample = SampleOf(parsed);
  if (!sample.hasObject) {
    ui::MessageBox(hwnd(), os::Text(IDS_NO_OBJECTS), {});
    return;
  }
  ui::MessageBox(hwnd(),
                 sample.lacksValues ? os::Text(IDS_NO_VALUES)
                                    : os::Text(IDS_VALID_EXPRESSION) + u"\r\n\r\n" + sample.text,
                 os::Text(IDS_SAMPLE));
}

HRESULT ExpressionPage::Apply() {
  if (!labels_ || !hwnd()) return S_OK;
  if (!Check()) return E_UNEXPECTED;
  // The three values describe one expression, so none is put before Check has passed. If a put
  // fails, the page stays dirty.
  RETURN_IF_FAILED(labels_->put_Expression(String(Text()).get()));
  RETURN_IF_FAILED(labels_->putref_Parser(parser_));
  RETURN_IF_FAILED(labels_->put_IsSimpleExpression(IsCode() ? VARIANT_FALSE : VARIANT_TRUE));
  SetDirty(false);
  return S_OK;
}

void ExpressionPage::OnCommand(int id, int code) {
  if (id == IDC_LABEL_TEXT && code == ui::EN_CHANGE && !filling_) SetDirty(true);
  if (id == IDC_PARSERS && code == ui::CBN_SELCHANGE) ChooseParser();
  if (id == IDC_LABEL_FIELDS && code == ui::LBN_DBLCLK) AddField();
  if (code != ui::BN_CLICKED) return;
  switch (id) {
    case IDC_ADD_FIELD:
      return AddField();
    case IDC_FIELD_TYPES:
      return ChooseType();
    case IDC_SHOW_VALUES:
      return ShowValues();
    case IDC_CODE:
      // This relies on the box having changed before the click is reported: its new state is the
      // form to show.
      return ShowForm(IsCode());
    case IDC_SAVE_LABEL:
      return SaveFile();
    case IDC_LOAD_LABEL:
      return LoadFile();
    case IDC_VERIFY:
      return ShowSample();
  }
}

}  // namespace layerpages
