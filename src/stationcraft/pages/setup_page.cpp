#include "stationcraft/pages/setup_page.h"

#include <utility>

#include "common/editing/running_editor.h"
#include "common/objects/survey_objects.h"
#include "common/values/filled_text.h"
#include "os/text.h"
#include "stationcraft/tool/menus.h"
#include "stationcraft/tool/points.h"
#include "stationcraft/tool/setup_edits.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/hosted_control.h"

namespace stationcraft {

SetupPage::SetupPage(StationSession* session)
    : StationPage(
          session, IDD_SETUP,
          {{IDC_POINT_LABEL, IDC_POINT}, {IDC_SETUP_LABEL, IDC_SETUP}, {IDC_DETAILS_LABEL, IDC_DETAILS}},
          kEverything | kUnits),
      details_(com::Make<SetupDetails>(session, static_cast<SetupDetails::Owner*>(this))) {}

SetupPage::~SetupPage() {
  pointEvents_.Disconnect();
  gridEvents_.Disconnect();
  details_->Disconnect();
  Destroy();
}

bool SetupPage::OnInitDialog() {
  pointField_ = ui::GetDlgControl<ISurveyObjectIdent>(hwnd(), IDC_POINT);
  if (pointField_) pointField_->put_BorderStyle(bsFlat);  // as edit fields have it
  const auto grid = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_DETAILS);
  pointEvents_.Connect(pointField_, [this](int32_t event, auto&&...) {
    if (busy_) return;
    if (event == DISPID_ISurveyObjectIdentEvents_EnterFocus) SetContext(kPointField);
    if (event == DISPID_ISurveyObjectIdentEvents_KillFocus) Left();
    if (event != DISPID_ISurveyObjectIdentEvents_FieldChanged) return;
    pointTyped_ = true;
    Typing(kSetup);
  });
  gridEvents_.Connect(grid, [this](int32_t event, auto&&...) {
    if (event != DISPID_IUltraGridEvents_EnterFocus) return;
    SetContext(kDetailsField);
    // They are those of the chosen setup. Undone, they must not take the choice with them.
    if (!busy_ && !storing_ && !session_->readOnly && selected() && StoreChoice()) Committed();
  });
  details_->Connect(grid);
  return ToolForm::OnInitDialog();
}

ui::LRESULT SetupPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = StationPage::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) FillRest(hwnd(), IDC_DETAILS);
  return result;
}

// ---- what the computation has

static com::Ref<ISurveyObject> SetupOf(ITacmoComputation* parts) {
  const auto setups = SetupsOf(parts);
  return setups.empty() ? nullptr : setups.front();
}

void SetupPage::Read() {
  const Raised busy(&busy_);
  const com::Ref<ISurveyObject> setup = SetupOf(session_->parts);
  point_ = PointOf(setup);
  if (!point_) SetContext(kPointField);
  ShowPoint();
  ListSetups(setup);
  // After an undo: what is typed into empty details goes nowhere.
  if (!point_ && ui::IsChild(Item(IDC_DETAILS), ui::GetFocus())) FocusContext();
}

void SetupPage::Clear() {
  const Raised busy(&busy_);
  if (pointField_) pointField_->Clear();
  ui::Choices(Item(IDC_SETUP)).Clear();
  ui::SetDlgItemText(hwnd(), IDC_SETUP, {});
  details_->Clear();
  point_.Reset();
  setups_.clear();
  selected_ = -1;
  pointTyped_ = setupTyped_ = isChosen_ = false;
}

void SetupPage::ApplyReadOnly() {
  if (pointField_) pointField_->put_ReadOnly(session_->readOnly ? VARIANT_TRUE : VARIANT_FALSE);
  ui::EnableWindow(Item(IDC_SETUP), !session_->readOnly);
  if (session_->parts) details_->Show();
}

void SetupPage::ShowPoint() {
  const Raised busy(&busy_);
  pointTyped_ = false;
  if (pointField_) PreparePointField(session_, pointField_, point_);
}

void SetupPage::ListSetups(ISurveyObject* selected) {
  const Raised busy(&busy_);
  ui::Choices list(Item(IDC_SETUP));
  const com::Ref<ISurveyObject> keep(selected);
  setups_ = SetupsOn(session_, point_);
  selected_ = -1;
  setupTyped_ = false;
  list.Clear();
  ui::SetDlgItemText(hwnd(), IDC_SETUP, {});
  for (int i = 0; i < std::ssize(setups_); ++i) {
    const auto& setup = setups_[i];
    list.Add(TextIn(setup, voskSurveyTacmoSetupName), i);
    if (common::IsSameSurveyObject(setup, keep)) selected_ = i;
  }
  if (selected_ >= 0) list.SelectData(selected_);
  details_->Show();
  // Else these and the page with the measurements would stay closed without a word.
  const bool explains = point_ && setups_.empty();
  if (std::exchange(explains_, explains) || explains)
    common::ShowStatus(session_->editor,
                       explains ? common::FilledText(IDS_NAME_NEW_SETUP, {session_->NameOf(point_)}) : u"");
}

void SetupPage::SetupMoved() {
  const com::Ref<ISurveyObject> setup = SelectedSetup();
  point_ = PointOf(setup);
  ShowPoint();
  ListSetups(setup);
}

// ---- what the user chooses

// A tacheometry needs to know where it stands. Who can't tell yet goes on: computing names what is missing.
// Who wants to type the place is in the point's form now, and this computation isn't shown any more.
//
// Without a setup that is wanted there, one that has lost its own point moves there.
bool SetupPage::ChoosePoint(ISurveyObject* point, ISurveyObject* setup) {
  const com::Ref<ISurveyObject> chosen(point);
  com::Ref<ISurveyObject> selected(setup);
  if (!chosen || !IsOfDataset(session_, chosen)) return false;
  if (session_->kind->mode == Mode::kTacheometry) EnsureKnownCoordinate(session_, chosen);
  if (!session_->parts) return true;
  if (!selected && common::IsSameSurveyObject(chosen, point_)) {
    ShowPoint();  // its name may have been typed in full
    return true;
  }
  if (!selected && !point_) {
    selected = LostSetup(session_);
    if (selected && !MoveSetup(session_, selected, chosen)) return false;
  }
  point_ = chosen;
  ShowPoint();
  ListSetups(selected ? selected : ProposedSetup(session_, SetupsOn(session_, chosen)));
  Typed(kSetup);
  return true;
}

void SetupPage::TakePoint(ISurveyObject* point) {
  const Raised busy(&busy_);
  if (!details_->Commit()) return;
  const com::Ref<IHostOperation> before = session_->LastStep();
  const bool isTaken = ChoosePoint(point);
  Chosen(before);
  if (!isTaken || !session_->parts) return;
  SetContext(kSetupField);
  FocusContext();
}

// A detail that was refused doesn't call back who goes from field to field: he types there already. All waits
// until it is mended.
void SetupPage::Left() {
  if (details_->IsOpen() || (!pointTyped_ && !setupTyped_)) return;
  const com::Ref<IHostOperation> before = session_->LastStep();
  TakeTyped();
  Chosen(before);
}

// What the input has stored is undone as a step, and the choice with it.
void SetupPage::Chosen(IHostOperation* before) {
  isChosen_ =
      session_->parts && (HasUnfinished() || !IsStored()) && com::SameObject(before, session_->LastStep());
}

bool SetupPage::TakeTyped() {
  if (busy_ || session_->readOnly || !session_->parts || (!pointTyped_ && !setupTyped_)) return true;
  SetTyping(false);
  if (!details_->Commit()) return false;  // of the setup that is still shown
  const Raised busy(&busy_);
  const bool isNamed = setupTyped_;
  const std::u16string name = ui::GetDlgItemText(hwnd(), IDC_SETUP);
  if (pointTyped_ && !TakeTypedPoint()) return false;
  if (!isNamed || !session_->parts) return true;
  ui::SetDlgItemText(hwnd(), IDC_SETUP, name);  // the point has listed its own
  return TakeTypedSetup();
}

bool SetupPage::TakeTypedPoint() {
  const com::Ref<ISurveyObject> point =
      pointField_ ? PointIn(session_, pointField_, nullptr).value_or(nullptr) : nullptr;
  pointTyped_ = false;
  if (point && common::GetSurveyObjectPersistState(point) == common::PersistState::kNew &&
      !session_->Edit({IDS_CREATE, IDS_SETUP_POINT},
                      [&](ISurveyEditorSketch* sketch) { return sketch->StoreObject(point); }))
    return false;
  if (point && ChoosePoint(point)) return true;
  ShowPoint();
  return !point;
}

bool SetupPage::TakeTypedSetup() {
  ui::Choices list(Item(IDC_SETUP));
  const std::u16string name(os::Trim(ui::GetDlgItemText(hwnd(), IDC_SETUP)));
  const int chosen = list.FindData(selected_);
  const bool isChosen = os::Trim(list.Text(chosen)) == name;  // others may have the same one
  const int listed = isChosen ? chosen : list.Find(name);
  setupTyped_ = false;
  if (name.empty() || listed >= 0) {
    selected_ = name.empty() ? -1 : static_cast<int>(list.Data(listed));
    if (!name.empty()) list.Select(listed);
    details_->Show();
    return true;
  }
  const com::Ref<ISurveyObject> elsewhere = FindSetup(session_, name);
  if (elsewhere && (point_ || PointOf(elsewhere))) return TakeSetupFromElsewhere(elsewhere);
  if (!point_) {
    Tell(elsewhere ? IDS_SETUP_NOWHERE : IDS_POINT_FIRST, ui::MB_ICONINFORMATION);
    SetContext(kPointField);
    FocusContext();
    return false;
  }
  const com::Ref<ISurveyObject> created = CreateSetup(
      session_, name, point_,
      [this](ISurveyEditorSketch* sketch, ISurveyObject* made) { return Exchange(sketch, made); });
  if (!created) return false;
  ListSetups(created);
  return true;
}

// It stands on another point, or on none.
bool SetupPage::TakeSetupFromElsewhere(ISurveyObject* setup) {
  const com::Ref<ISurveyObject> its = PointOf(setup);
  int32_t answer = point_ ? ui::IDYES : ui::IDNO;
  if (point_ && its)
    answer = Tell(common::FilledText(IDS_REASSIGN_SETUP, {session_->NameOf(its)}),
                  ui::MB_YESNOCANCEL | ui::MB_ICONINFORMATION | ui::MB_DEFBUTTON3);
  if (answer == ui::IDNO && ChoosePoint(its, setup)) return true;
  if (answer == ui::IDYES) {
    if (its && IsShared(session_, setup)) {
      Tell(IDS_SETUP_SHARED_POINT, ui::MB_ICONWARNING);
    } else if (MoveSetup(session_, setup, point_)) {
      ListSetups(setup);
      return true;
    } else {
      return false;
    }
  }
  ListSetups(SelectedSetup());
  return false;
}

void SetupPage::OnCommand(int id, int code) {
  if (id != IDC_SETUP) return StationPage::OnCommand(id, code);
  if (busy_) return;
  if (code == ui::CBN_SETFOCUS) {
    SetContext(kSetupField);
    // An import, for instance, may have brought some.
    if (SetupsOn(session_, point_).size() != setups_.size() && details_->Commit())
      ListSetups(SelectedSetup());
  }
  if (code == ui::CBN_KILLFOCUS) Left();
  if (code != ui::CBN_SELENDOK && code != ui::CBN_EDITCHANGE) return;
  setupTyped_ = code == ui::CBN_EDITCHANGE;
  if (!setupTyped_) {  // by its row: several may have the same name
    ui::Choices list(Item(IDC_SETUP));
    if (!details_->Commit()) {
      list.SelectData(selected_);
      return;
    }
    selected_ = static_cast<int>(list.SelectedData(-1));
    details_->Show();
    isChosen_ = !IsStored();
  }
  Typed(kSetup);
}

// ---- the computation's choice

bool SetupPage::IsStored() const {
  const com::Ref<ISurveyObject> stored = SetupOf(session_->parts);
  return stored ? common::IsSameSurveyObject(stored, selected()) : !selected();
}

bool SetupPage::Store() { return TakeTyped() && details_->Commit() && (!session_->parts || StoreChoice()); }

HRESULT SetupPage::Exchange(ISurveyEditorSketch* sketch, ISurveyObject* setup) {
  const com::Ref<ISurveyObject> before = SetupOf(session_->parts);
  RETURN_IF_FAILED(sketch->StoreObject(session_->computation()));
  RETURN_IF_FAILED(session_->parts->ExchangeSetup(before, setup));
  return session_->StoreComputation(sketch);
}

bool SetupPage::StoreChoice() {
  const com::Ref<ISurveyObject> now = selected();
  // Without a choice the stored one couldn't be read, now or when the page was shown.
  if (storing_ || !waits() || IsStored()) return true;
  const Raised storing(&storing_);  // a message takes the focus, and gives it back to the details
  isChosen_ = false;
  const bool stored = session_->Edit({IDS_MODIFY, IDS_SETUP},
                                     [&](ISurveyEditorSketch* sketch) { return Exchange(sketch, now); });
  if (stored) Typed(kSetup);
  return stored;
}

bool SetupPage::ShowMenu(ui::Point screen) {
  const com::Ref<ISurveyObject> setup = SelectedSetup();
  const int chosen = ChooseFrom(session_, IDM_SETUP, hwnd(), screen,
                                {{.id = IDM_DELETE_SETUP, .enabled = setup && !session_->readOnly},
                                 {.id = IDM_GO_TO_POINT, .enabled = static_cast<bool>(point_)}});
  if (chosen == IDM_GO_TO_POINT) OpenPoints(session_, {point_}, IDS_SETUP_POINTS_FROM);
  if (chosen != IDM_DELETE_SETUP) return true;
  if (IsShared(session_, setup)) {
    Tell(IDS_SETUP_SHARED_DELETE, ui::MB_ICONWARNING);
  } else if (DeleteSetup(session_, setup)) {
    ListSetups(nullptr);  // the computation gets another one only when the user chooses it
    isChosen_ = false;    // an undo brings back the deleted one
    Typed(kSetup);
  }
  return true;
}

}  // namespace stationcraft
