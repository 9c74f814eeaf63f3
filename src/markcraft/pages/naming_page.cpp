/*
 * Runs the property page for naming points and for what happens to those without a coordinate.
 * SetObjects finds the naming extension, Load copies its state into the controls and into last_
 * and increment_, and Apply writes it back. In between, OnCommand and Search change only that
 * copy, and ShowNext previews the name that follows from it. While filling_ is set, the page's own
 * writes to its fields aren't taken for the user's.
 */
#include "markcraft/pages/naming_page.h"

#include "com/module.h"
#include "common/identifiers.h"
#include "common/points/point_classes.h"
#include "common/sql.h"
#include "idl/host_application.h"
#include "idl/markwork.h"
#include "markcraft/resource_ids.h"
#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/controls/up_down.h"

namespace markcraft {

namespace {

constexpr int kLongestName = 16;
// Load checks the button whose index equals the extension's value and Apply stores the index, so
// the order has to follow the enum.
constexpr int kManagement[] = {IDC_NO_AUTOMATION, IDC_FROM_GIS,
                               IDC_FROM_OWNER};  // by voskSurveyPointManagementType

}  // namespace

NamingPage::NamingPage()
    : EditablePage({.dialog = IDD_NAMING,
                    .title = IDS_NAMING,
                    .helpFile = IDS_HELP_FILE,
                    .description = IDS_NAMING_DESCRIPTION}) {}

HRESULT NamingPage::SetObjects(uint32_t count, IUnknown** objects) {
  RETURN_IF_FAILED(TakeObjects(count, objects));
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> found;
  const auto extensions = FirstObject<ISurveyEditorExtensionManager>();
  if (!extensions || FAILED(common::CreateUID(CLSID_MarkcraftSurveyEditorExtension, &clsid))) return E_FAIL;
  extensions->FindExtension(clsid, found.Out());
  naming_ = found.As<IMarkcraftSurveyEditorExtension2>();
  // Without a target survey the page still works, but survey_ stays empty and OnInitDialog
  // disables the search button.
  if (const auto editor = extensions.As<ISurveyEditor>()) editor->get_TargetSurvey(survey_.Out());
  return naming_ ? S_OK : E_FAIL;
}

void NamingPage::Load() {
  com::String name, prefix, postfix;
  double number = 0, increment = 1;
  voskSurveyPointManagementType management{};
  if (!naming_) return;
  // Setting the start name sends EN_CHANGE, at which OnCommand would split it into last_ and lose
  // the number reached: template SP0 with 12 reached would preview SP1 and not SP13.
  filling_ = true;
  naming_->get_PointNameTemplate(name.Out());
  naming_->get_PointNameIncrement(&increment);
  naming_->get_Prefix(prefix.Out());
  naming_->get_NumericalPart(&number);
  naming_->get_Postfix(postfix.Out());
  naming_->get_PointManagementType(&management);
  // The page counts in whole numbers: a fraction is cut off, 2.5 to 2.
  increment_ = static_cast<int32_t>(increment);
  last_ = {.prefix = prefix.str(), .number = number, .postfix = postfix.str()};
  ui::SetWindowText(Item(IDC_START_NAME), name);
  ui::SetWindowText(Item(IDC_INCREMENT), os::Digits(increment_));
  for (int i = 0; i < std::ssize(kManagement); ++i) ui::Check(Item(kManagement[i]), i == management);
  filling_ = false;
  ShowNext();
}

bool NamingPage::OnInitDialog() {
  // Limits typing only. A longer name that the extension already has is still shown whole.
  ui::SendMessage(Item(IDC_START_NAME), ui::EM_LIMITTEXT, kLongestName);
  ui::SendMessage(Item(IDC_INCREMENT_ARROWS), ui::UDM_SETBUDDY, Item(IDC_INCREMENT));
  // The lower bound travels in the unsigned WPARAM, hence the cast. The range binds the arrows,
  // not what is typed.
  ui::SendMessage(Item(IDC_INCREMENT_ARROWS), ui::UDM_SETRANGE32, static_cast<ui::WPARAM>(-100), 100);
  ui::EnableWindow(Item(IDC_SEARCH), survey_ != nullptr);
  return EditablePage::OnInitDialog();
}

// Takes the same step as PointNaming::NameFor, but on the page's copy, so a preview uses up no
// name.
void NamingPage::ShowNext() { ui::SetWindowText(Item(IDC_NEXT_NAME), last_.Next(increment_).Text()); }

std::u16string NamingPage::ReadStart() const {
  return std::u16string(os::Trim(ui::GetWindowText(Item(IDC_START_NAME))));
}

// Empty for text that isn't a whole number in the user's notation, which MayLeave then reports.
std::optional<int32_t> NamingPage::ReadIncrement() const {
  return os::UserLocale().ParseInteger(ui::GetWindowText(Item(IDC_INCREMENT)));
}

void NamingPage::OnCommand(int id, int code) {
  if (id == IDC_SEARCH && code == ui::BN_CLICKED) return Search();
  for (const int choice : kManagement) {
    if (id == choice && code == ui::BN_CLICKED) SetDirty(true);
  }
  if (filling_ || code != ui::EN_CHANGE) return;
  // A new start name drops the number reached, or found by Search, and counts from its own.
  if (id == IDC_START_NAME) last_ = common::NumberedName::Split(ReadStart());
  if (id == IDC_INCREMENT) {
    const auto typed = ReadIncrement();
    // A half-typed number, such as a lone minus sign, keeps the former increment and preview.
    if (!typed) return SetDirty(true);
    // Nothing counts by 0: the arrows pass over it.
    if (*typed == 0) {
      // The sign turns: down from 1 comes to 0 and becomes -1, up from -1 comes to 0 and becomes
      // 1.
      increment_ = increment_ > 0 ? -1 : 1;
      filling_ = true;
      ui::SetWindowText(Item(id), os::Digits(increment_));
      filling_ = false;
    } else {
      increment_ = *typed;
    }
  }
  ShowNext();
  SetDirty(true);
}

// Finds the furthest number in use by value, not by text order, in which SP9 follows SP12. With
// SP7, SP9 and SP12 in the survey, an increment of 1 goes on from 12 to SP13, and one of -1 from 7
// to SP6.
void NamingPage::Search() {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  if (!survey_ || FAILED(survey_->get_SurveyDataset(dataset.Out()))) return;
  const com::Ref<ISurveyClass> points = common::FindPointClass(dataset);
  if (!points || FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter))) return;
  const auto start = common::NumberedName::Split(ReadStart());
  // Digits sort before letters, so the range holds SP7 but not SPA7. It is only a first sieve; the
  // loop compares the prefix itself.
  const std::u16string where =
      u"Name > " + sql::Literal(start.prefix) + u" AND Name < " + sql::Literal(start.prefix + u"A");
  filter->put_WhereClause(com::String(where).get());
  filter->AddSurvey(survey_);
  if (FAILED(points->Search(filter, VARIANT_TRUE, found.Out()))) return;
  std::optional<double> last;
  for (com::Ref<ISurveyObject> object; found && found->Next(object.Out()) == S_OK && object;) {
    com::String text;
    const auto point = object.As<IKVPoint>();
    if (!point || FAILED(point->get_Name(text.Out()))) continue;
    const auto name = common::NumberedName::Split(text);
    if (!os::EqualNoCase(name.prefix, start.prefix)) continue;
    if (!last || (increment_ > 0 ? name.number > *last : name.number < *last)) last = name.number;
  }
  last_ = start;
  // With no name of this prefix in use the count begins at 0, so that an increment of 1 gives 1.
  last_.number = last.value_or(0);
  last_.width = 0;
  ShowNext();
  SetDirty(true);
}

bool NamingPage::MayLeave() {
  if (!naming_ || ReadIncrement()) return true;
  ui::MessageBox(hwnd(), os::Text(IDS_ENTER_NUMBER), os::Text(IDS_NAMING), ui::MB_ICONWARNING);
  ui::FocusControl(Item(IDC_INCREMENT));
  return false;
}

HRESULT NamingPage::Apply() {
  if (!naming_) return E_FAIL;
  // Without a window there are no fields to read, and so nothing to change.
  if (!hwnd()) return S_OK;
  if (!MayLeave()) return E_FAIL;
  int32_t management = voskSurveyNoAutomation;
  for (int i = 0; i < std::ssize(kManagement); ++i) {
    if (ui::IsChecked(Item(kManagement[i]))) management = i;
  }
  // Has to come first, since it resets the extension's count to the start name. The prefix, number
  // and postfix that follow set it to where the page stands, such as 12 for SP0 after a search.
  RETURN_IF_FAILED(naming_->put_PointNameTemplate(com::String(ReadStart()).get()));
  RETURN_IF_FAILED(naming_->put_PointNameIncrement(increment_));
  RETURN_IF_FAILED(naming_->put_Prefix(com::String(last_.prefix).get()));
  RETURN_IF_FAILED(naming_->put_NumericalPart(last_.number));
  RETURN_IF_FAILED(naming_->put_Postfix(com::String(last_.postfix).get()));
  RETURN_IF_FAILED(naming_->put_PointManagementType(static_cast<voskSurveyPointManagementType>(management)));
  SetDirty(false);
  return S_OK;
}

}  // namespace markcraft
