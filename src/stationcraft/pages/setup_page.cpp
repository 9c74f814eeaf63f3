#include "stationcraft/pages/setup_page.h"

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
  pointBox_.Detach();
  gridEvents_.Disconnect();
  details_->Disconnect();
  Destroy();
}

bool SetupPage::OnInitDialog() {
  const auto grid = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_DETAILS);
  pointBox_.Attach(hwnd(), IDC_POINT,
                   {.entered = [this] { SetContext(kPointField); },
                    .typed = [this] { Typing(kSetup); },
                    .left = [this] { Left(); }});
  gridEvents_.Connect(grid, [this](int32_t event, auto&&...) {
    if (event != DISPID_IUltraGridEvents_EnterFocus) return;
    SetContext(kDetailsField);
    // They are those of the chosen setup. Undone, they must not take the choice with them.
    if (!busy_ && !session_->readOnly && selected() && StoreChoice()) Committed();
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
  const com::Ref<ISurveyObject> setup = SetupOf(session_->parts);
  ShowStation(PointOf(setup), setup);
  if (point_) return;
  SetContext(kPointField);
  // After an undo: what is typed into empty details goes nowhere.
  if (ui::IsChild(Item(IDC_DETAILS), ui::GetFocus())) FocusContext();
}

void SetupPage::Detach() {
  former_.clear();
  StationPage::Detach();
}

void SetupPage::Clear() {
  point_.Reset();
  setups_.clear();
  selected_ = -1;
  chosenLast_ = false;
  pointBox_.Clear();
  ui::Choices(Item(IDC_SETUP)).Clear();
  details_->Clear();
}

void SetupPage::ApplyReadOnly() {
  pointBox_.SetReadOnly(session_->readOnly);
  ui::EnableWindow(Item(IDC_SETUP), !session_->readOnly);
  if (session_->parts) details_->Show();
}

void SetupPage::ShowStation(ISurveyObject* point, ISurveyObject* setup) {
  point_ = point;
  ShowPoint();
  ListSetups(setup);
}

void SetupPage::ShowPoint() { pointBox_.Fill(PointClassOf(session_), session_->survey(), point_); }

void SetupPage::ListSetups(ISurveyObject* selected) {
  ui::Choices list(Item(IDC_SETUP));
  const com::Ref<ISurveyObject> keep(selected);
  setups_ = SetupsOn(session_, point_);
  selected_ = -1;
  list.Clear();
  for (int i = 0; i < std::ssize(setups_); ++i) {
    list.Add(TextIn(setups_[i], voskSurveyTacmoSetupName), i);
    if (common::IsSameSurveyObject(setups_[i], keep)) selected_ = i;
  }
  list.SelectData(selected_);
  note_.Show(session_->editor, {});  // before the details show theirs
  details_->Show();
  // Else these and the page with the measurements would stay closed without a word.
  const bool lacksSetup = point_ && setups_.empty();
  note_.Show(session_->editor,
             lacksSetup ? common::FilledText(IDS_NAME_NEW_SETUP, {session_->NameOf(point_)}) : u"");
}

void SetupPage::SetupMoved() { ShowStation(PointOf(selected()), selected()); }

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
  ShowStation(chosen, selected ? selected : ProposedSetup(session_, SetupsOn(session_, chosen)));
  chosenLast_ = true;
  Typed(kSetup);
  return true;
}

void SetupPage::ChooseRow(int row) {
  ui::Choices list(Item(IDC_SETUP));
  list.Select(row);
  selected_ = static_cast<int>(list.SelectedData(-1));
  chosenLast_ = true;
  details_->Show();
}

void SetupPage::TakePoint(ISurveyObject* point) {
  const Raised busy(&busy_);
  if (!details_->Commit() || !ChoosePoint(point) || !session_->parts) return;
  SetContext(kSetupField);
  FocusContext();
}

// A detail that was refused doesn't call back who goes from field to field: he types there already. All waits
// until it is mended.
void SetupPage::Left() {
  if (!busy_ && !session_->readOnly && !details_->IsOpen()) TakeTyped();
}

bool SetupPage::TakeTyped() {
  if (!session_->parts) return true;
  ui::Choices list(Item(IDC_SETUP));
  const std::u16string name = ui::GetDlgItemText(hwnd(), IDC_SETUP);
  const bool isNamed = name != list.Text(list.FindData(selected_));
  SetTyping(false);
  if (!pointBox_.typed() && !isNamed) return true;
  if (!details_->Commit()) return false;  // of the setup that is still shown
  const Raised busy(&busy_);
  if (pointBox_.typed() && !TakeTypedPoint()) return false;
  if (!isNamed || !session_->parts || TakeTypedSetup(os::Trim(name))) return true;
  list.Select(list.FindData(selected_));  // the name was refused
  return false;
}

bool SetupPage::TakeTypedPoint() {
  const auto field = ui::GetDlgControl<ISurveyObjectIdent>(hwnd(), IDC_POINT);
  const com::Ref<ISurveyObject> point = PointIn(session_, field, nullptr).value_or(nullptr);
  const bool isNew = common::GetSurveyObjectPersistState(point) == common::PersistState::kNew;
  pointBox_.Forget();
  if (isNew && !session_->Edit({IDS_CREATE, IDS_SETUP_POINT},
                               [&](ISurveyEditorSketch* sketch) { return sketch->StoreObject(point); }))
    return false;
  if (!point || !ChoosePoint(point)) {
    ShowPoint();
    return !point;
  }
  if (isNew) chosenLast_ = false;  // it goes with its point
  return true;
}

bool SetupPage::TakeTypedSetup(std::u16string_view name) {
  const ui::Choices list(Item(IDC_SETUP));
  const int chosen = list.FindData(selected_);
  const bool isChosen = os::Trim(list.Text(chosen)) == name;  // others may be called so, too
  const int row = name.empty() ? -1 : isChosen ? chosen : list.Find(name);
  if (name.empty() || row >= 0) {
    ChooseRow(row);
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
  if (!MayReplace(session_, SetupOf(session_->parts), point_, name)) {
    TakenBack();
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
  const Fetched fetched = point_ ? FetchSetup(session_, setup, point_) : Fetched::kStays;
  if (fetched == Fetched::kStays) return ChoosePoint(its, setup);
  if (fetched != Fetched::kMoved) return false;
  ListSetups(setup);
  chosenLast_ = false;
  return true;
}

void SetupPage::OnCommand(int id, int code) {
  if (id != IDC_SETUP) return StationPage::OnCommand(id, code);
  if (code == ui::CBN_SETFOCUS) {
    SetContext(kSetupField);
    // An import, for instance, may have brought some.
    if (SetupsOn(session_, point_).size() != setups_.size() && details_->Commit()) ListSetups(selected());
  }
  if (code == ui::CBN_KILLFOCUS) Left();
  if (code == ui::CBN_EDITCHANGE) Typing(kSetup);
  ui::Choices list(Item(IDC_SETUP));
  if (code != ui::CBN_SELENDOK || list.Selected() < 0) return;  // who types a new name may look at the others
  if (!details_->Commit()) {
    list.SelectData(selected_);
    return;
  }
  ChooseRow(list.Selected());
  Typing(kSetup);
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
  if (before)
    former_.insert_or_assign(common::GetSurveyObjectIDs(before).id, SetupUse(session_->parts, before));
  RETURN_IF_FAILED(session_->parts->ExchangeSetup(before, setup));
  const auto use = former_.find(common::GetSurveyObjectIDs(setup).id);
  if (use != former_.end()) RETURN_IF_FAILED(use->second.PutBack(PointOf(setup)));
  return session_->StoreComputation(sketch);
}

bool SetupPage::StoreChoice() {
  const com::Ref<ISurveyObject> now = selected();
  // Without a choice or a point the stored one couldn't be read, now or when the page was shown.
  if (!waits() || !point_ || IsStored()) return true;
  const Raised busy(&busy_);
  chosenLast_ = false;
  const bool stored = session_->Edit({IDS_MODIFY, IDS_SETUP},
                                     [&](ISurveyEditorSketch* sketch) { return Exchange(sketch, now); });
  if (stored) Typed(kSetup);
  return stored;
}

bool SetupPage::ShowMenu(ui::Point screen) {
  const com::Ref<ISurveyObject> setup = selected();
  const int chosen = ChooseFrom(session_, IDM_SETUP, hwnd(), screen,
                                {{.id = IDM_DELETE_SETUP, .enabled = setup && !session_->readOnly},
                                 {.id = IDM_GO_TO_POINT, .enabled = static_cast<bool>(point_)}});
  if (chosen == IDM_GO_TO_POINT) OpenPoints(session_, {point_}, IDS_SETUP_POINTS_FROM);
  if (chosen != IDM_DELETE_SETUP) return true;
  if (IsShared(session_, setup)) {
    Tell(IDS_SETUP_SHARED_DELETE, ui::MB_ICONWARNING);
  } else if (DeleteSetup(session_, setup)) {
    ListSetups(nullptr);  // the computation gets another one only when the user chooses it
    chosenLast_ = false;
    Typed(kSetup);
  }
  return true;
}

}  // namespace stationcraft
