#include "markcraft/point_tool/general_page.h"

#include "common/points/point_classes.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "os/text.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {

namespace {

constexpr ui::UINT kBackToRefused = ui::WM_APP + 1;

struct BoxTexts {
  int control, step;
};
constexpr BoxTexts kBoxes[] = {{IDC_EASTING, IDS_STORE_EASTING},
                               {IDC_NORTHING, IDS_STORE_NORTHING},
                               {IDC_ELEVATION, IDS_STORE_ELEVATION}};

HRESULT Put(ISurveyCoordinate* target, const Position& position) {
  RETURN_IF_FAILED(target->put_Easting(common::NumberOrNull(position.easting)));
  RETURN_IF_FAILED(target->put_Northing(common::NumberOrNull(position.northing)));
  return target->put_Height(common::NumberOrNull(position.height));
}

}  // namespace

GeneralPage::GeneralPage(PointSession* session)
    : PointPage(session, IDD_POINT_GENERAL,
                {{IDC_NAME_LABEL, IDC_NAME},
                 {IDC_EASTING_LABEL, IDC_EASTING},
                 {IDC_NORTHING_LABEL, IDC_NORTHING},
                 {IDC_ELEVATION_LABEL, IDC_ELEVATION},
                 {IDC_CUSTOM_LABEL, IDC_CUSTOM}}),
      custom_(com::Make<CustomProperties>(session)) {}

GeneralPage::~GeneralPage() {
  nameEvents_.Disconnect();
  for (common::UnitBox& box : boxes_) box.Detach();
  custom_->Disconnect();
  Destroy();
}

bool GeneralPage::OnInitDialog() {
  name_ = ui::GetDlgControl<ISurveyObjectIdent>(hwnd(), IDC_NAME);
  if (name_) {
    name_->put_BorderStyle(bsFlat);
    name_->put_TabNavigation(VARIANT_FALSE);  // into the prefix, where keys go nowhere
  }
  nameEvents_.Connect(name_, [this](int32_t event, auto&&...) { OnNameEvent(event); });
  for (int i = 0; i < 3; ++i) {
    boxes_[i].Attach(hwnd(), kBoxes[i].control,
                     {.entered = [this, i] { Entered(kEasting + i); },
                      .typed = [this] { TypedHere(); },
                      .left = [this] { Left(); }});
  }
  custom_->Connect(
      ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_CUSTOM), [this] { SetContext(kCustom); },
      [this] { ui::FocusControl(Item(IDC_NAME)); });
  return ToolForm::OnInitDialog();
}

// ---- showing

void GeneralPage::Start() {
  session_->point.point()->get_Name(given_.Out());
  if (!hwnd()) return;
  Clear();
  UnitsChanged();
  if (session_->point.IsNew()) SetContext(session_->CompletesObjects() ? kEasting : kName);
  Show();
}

void GeneralPage::Clear() {
  if (!hwnd()) return;
  const common::Raised filling(&filling_);
  if (name_) name_->Clear();
  for (common::UnitBox& box : boxes_) box.Fill({});
  custom_->Clear();
  nameTyped_ = nameTold_ = false;
  SetTyping(false);
  refused_ = kNowhere;
  round_.Begin();
}

void GeneralPage::UnitsChanged() {
  custom_->GiveUp();
  for (const int field : {kEasting, kNorthing, kHeight}) {
    const int32_t kind = field == kHeight ? int32_t{voskSurveyUOMHeight} : session_->point.planarKind();
    box(field).SetFormat(session_->FormatOf(kind));
  }
}

void GeneralPage::Show() {
  if (!hwnd() || !session_->point) return;
  SetTyping(false);
  FillName();
  for (common::UnitBox& box : boxes_) box.Forget();
  FillBoxes();
  const int shown = custom_->Show() ? ui::SW_SHOWNA : ui::SW_HIDE;
  for (const int id : {IDC_CUSTOM_LABEL, IDC_CUSTOM}) ui::ShowWindow(Item(id), shown);
  ApplyReadOnly();
}

void GeneralPage::FillName() {
  const common::Raised filling(&filling_);
  ISurveyClass* const points = session_->point.surveyClass();
  nameTyped_ = nameTold_ = false;
  if (!name_ || !points) return;
  name_->Clear();
  name_->AddClass(points, 2, VARIANT_FALSE, fsHidden);
  name_->SetFieldDef(points, 0, ftSurveyID, -1, nullptr, fsLocked);
  name_->SetFieldDef(points, 1, ftCustom, voskSurveyKVPointName, nullptr, fsEdit);
  name_->InitByObject(session_->point.object());
}

std::optional<double> GeneralPage::Convert(int field, std::optional<double> value, bool toPoint) const {
  if (!value) return value;
  const bool isHeight = field == kHeight;
  com::Variant number(*value);
  session_->units.ConvertToUIUnit(isHeight ? session_->point.heightUnit() : session_->point.planarUnit(),
                                  isHeight ? int32_t{voskSurveyUOMHeight} : session_->point.planarKind(),
                                  &number, toPoint);
  return NumberIn(number);
}

void GeneralPage::FillBoxes() {
  const Position position = session_->point.position();
  const std::optional<double> values[] = {position.easting, position.northing, position.height};
  for (const int field : {kEasting, kNorthing, kHeight}) {
    if (!box(field).unreadable()) box(field).Fill(Convert(field, values[field - kEasting], false));
  }
}

void GeneralPage::ApplyReadOnly() {
  if (!hwnd()) return;
  const common::Raised filling(&filling_);
  custom_->SetReadOnly(session_->readOnly);
  if (name_) name_->put_ReadOnly(session_->readOnly ? VARIANT_TRUE : VARIANT_FALSE);
  for (common::UnitBox& box : boxes_) box.SetReadOnly(session_->readOnly || !session_->point.IsEditable());
}

// ---- what the user does

void GeneralPage::Entered(int field) {
  const int left = context();
  SetContext(field);
  if (ui::IsKeyDown(ui::VK_SHIFT) || ui::IsKeyDown(ui::VK_MENU)) {
    round_.Look();
  } else if (ui::IsKeyDown(ui::VK_TAB) && field != left) {
    round_.Tab(field);
  }
}

void GeneralPage::TypedHere() {
  if (!typing()) round_.Type(context(), session_->point.IsNew());
  Typed();
}

// Enter also tries again to store a new point that the database has refused, such as on a full disk.
void GeneralPage::OnCommand(int id, int code) {
  if (id == ui::IDOK) {
    round_.Enter();
    if (session_->point && session_->point.IsNew() && !nameTold_ && session_->point.position().IsComplete())
      SetTyping(true);
  }
  PointPage::OnCommand(id, code);
}

void GeneralPage::OnNameEvent(int32_t event) {
  if (filling_) return;
  if (event == DISPID_ISurveyObjectIdentEvents_EnterFocus) Entered(kName);
  if (event == DISPID_ISurveyObjectIdentEvents_KillFocus) Left();
  if (event != DISPID_ISurveyObjectIdentEvents_FieldChanged) return;
  nameTyped_ = true;
  nameTold_ = false;
  TypedHere();
}

bool GeneralPage::TakesPlace() const {
  return !session_->readOnly && (context() == kEasting || context() == kNorthing) &&
         session_->point.IsEditable() && !session_->hadPosition;
}

bool GeneralPage::TakePlace(IHostPoint* place) {
  com::Ref<IHostSpatialReference> reference;
  double x = 0, y = 0;
  if (!TakesPlace() || !place) return false;
  session_->point.edited()->get_SpatialReference(reference.Out());
  if (FAILED(place->Project(reference)) || FAILED(place->QueryCoords(&x, &y))) return false;
  if (!session_->point.position().IsComplete()) round_.Look();  // else it may be the next one's
  round_.Type(kEasting, session_->point.IsNew());
  box(kEasting).FillAsTyped(Convert(kEasting, x, false));
  box(kNorthing).FillAsTyped(Convert(kNorthing, y, false));
  SetTyping(true);
  if (CommitAs(IDS_STORE_PLACE)) SetContext(kHeight);
  FocusContext();
  return true;
}

// ---- storing

PointForm GeneralPage::ReadForm(com::String* name) {
  const ActivePoint& point = session_->point;
  PointForm form{
      .isNew = point.IsNew(), .hasCoordinate = point.hasCoordinate(), .position = point.position()};
  com::String stored;
  point.point()->get_Name(stored.Out());
  *name = stored;
  if (nameTyped_ && name_) {
    name_->get_FieldText(1, name->Out());
    *name = com::String(os::Trim(name->view()));  // nobody sees blanks around it
  }
  form.nameTyped = !(*name == stored);
  form.nameUsable = point.IsUsableName(*name);
  form.nameTold = nameTold_;
  std::optional<double>* const values[] = {&form.position.easting, &form.position.northing,
                                           &form.position.height};
  for (const int field : {kEasting, kNorthing, kHeight}) {
    std::optional<double>* const value = values[field - kEasting];
    if (box(field).Read(value)) {
      *value = Convert(field, *value, true);
      form.positionTyped = true;
    }
    form.unreadable = form.unreadable || box(field).unreadable();
    form.hidesValue = form.hidesValue || (box(field).unreadable() && *value);
  }
  return form;
}

// What isn't stored: all that was typed for a new point, and what was refused or is half a position.
bool GeneralPage::Waits() {
  com::String name;
  if (session_->readOnly || !session_->point) return false;
  const PointForm form = ReadForm(&name);
  const auto& [easting, northing, height] = form.position;
  if (form.isNew) return HoldsSlip() || easting || northing || height || !(name == given_);
  return HoldsSlip() || form.nameTyped || form.positionTyped;
}

// A new point has it already, but for slips. Its name goes last. Typing goes on where it began.
bool GeneralPage::GiveUp() {
  if (session_->point.IsNew() && !HoldsSlip()) {
    const auto [easting, northing, height] = session_->point.position();
    const int first = easting ? kEasting : northing ? kNorthing : height ? kHeight : kName;
    if (first == kName) {
      session_->point.point()->put_Name(given_.get());
      round_.Begin();
    } else {
      Put(session_->point.point(), {});
      round_.Look();
    }
    SetContext(first);
  }
  return PointPage::GiveUp();
}

// A custom value that was refused doesn't call back who goes from field to field: he types there already.
void GeneralPage::Left() {
  const common::Raised leaving(&leaving_);
  Commit();
}

bool GeneralPage::CommitAs(int textId) {
  if (committing_ || session_->readOnly || !session_->point) return true;
  const common::Raised committing(&committing_);
  if (!leaving_) custom_->Commit();
  if (!typing()) return true;
  SetTyping(false);
  if (FAILED(session_->point.unread()) && !ReadRest()) return true;
  com::String name;
  const PointForm form = ReadForm(&name);
  if (round_.isNext() && Overwrites(form)) {
    KeepPoint();
    return false;
  }
  int text = textId ? textId : IDS_STORE_POINT;
  for (int i = 0; i < 3 && !textId; ++i) {
    if (boxes_[i].typed() && !boxes_[i].unreadable()) text = kBoxes[i].step;
  }
  // Other tools and the editor see what a new point is going to be.
  if (form.isNew) {
    if (form.positionTyped) Put(session_->point.point(), form.position);
    text = IDS_CREATE_POINT;
  }
  const Step step = form.Next();
  const bool stores = step == Step::kStore || step == Step::kCreate;
  if (form.isNew && form.nameTyped && !stores) session_->point.point()->put_Name(name.get());
  if (step == Step::kRefuseName) {
    session_->owner->StateChanged(form.State(false));
    RefuseName();
    return false;
  }
  const int left = context();
  const TypingRound round = round_;
  if (stores && !Store(form, name, text)) {
    refused_ = left;
    round_ = round;
    ui::PostMessage(hwnd(), kBackToRefused);
    return false;
  }
  if (nameTyped_ && !form.nameTyped && !form.isNew) FillName();  // it got blanks around it, or is back
  session_->owner->StateChanged(form.State(session_->point.IsOutOfDate()));
  return true;
}

// It may turn out that the position isn't made here.
bool GeneralPage::ReadRest() {
  if (FAILED(session_->point.Read(session_->editor))) return false;
  if (session_->point.IsEditable()) return true;
  for (common::UnitBox& box : boxes_) box.Forget();
  FillBoxes();
  ApplyReadOnly();
  return true;
}

// The name stays as it was typed. The focus may still be on its way to another field.
void GeneralPage::RefuseName() {
  nameTold_ = true;
  ui::MessageBox(hwnd(), os::Text(IDS_INVALID_NAME), os::Text(IDS_INVALID_NAME_CAPTION), ui::MB_ICONWARNING);
  ui::PostMessage(hwnd(), kBackToRefused);
}

// Not what fills in something that was left out.
bool GeneralPage::Overwrites(const PointForm& form) const {
  const Position had = session_->point.position();
  const auto differs = [](std::optional<double> before, std::optional<double> now) {
    return before && before != now;
  };
  com::String name;
  session_->point.point()->get_Name(name.Out());
  return (form.nameTyped && session_->point.IsUsableName(name)) ||
         differs(had.easting, form.position.easting) || differs(had.northing, form.position.northing) ||
         differs(had.height, form.position.height);
}

// Else the next point would overwrite it. No question: whoever types on without looking would answer it.
void GeneralPage::KeepPoint() {
  round_.Refuse();
  com::String name;
  session_->point.point()->get_Name(name.Out());
  FillName();
  FillBoxes();
  session_->owner->EvaluateState();
  const bool isMissing = Missing() != kName;
  ui::MessageBox(hwnd(),
                 common::FilledText(isMissing ? IDS_POSITION_MISSING : IDS_KEPT_NEW_POINT, {name.view()}),
                 os::Text(IDS_XY_POINT), isMissing ? ui::MB_ICONWARNING : ui::MB_ICONINFORMATION);
  if (isMissing) ui::PostMessage(hwnd(), kBackToRefused);
}

int GeneralPage::Missing() const {
  for (const int field : {kEasting, kNorthing, kHeight}) {
    if (boxes_[field - kEasting].unreadable()) return field;
  }
  const Position position = session_->point.position();
  if (!session_->point.IsNew() || position.easting.has_value() == position.northing.has_value()) return kName;
  return position.easting ? kNorthing : kEasting;
}

ui::LRESULT GeneralPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_PARENTNOTIFY) round_.Look();  // a click
  if (message != kBackToRefused) return PointPage::OnMessage(message, wParam, lParam);
  if (!session_->point || !ui::IsWindowVisible(hwnd())) return 0;  // another page has come, or none
  const int refused = std::exchange(refused_, kNowhere);
  const int field = nameTold_ ? kName : refused > kName ? refused : Missing();
  if (field == kName && !nameTold_) return 0;  // another point
  SetContext(field);
  FocusContext();
  return 0;
}

// The rest stays as a colleague may have stored it meanwhile.
HRESULT GeneralPage::PutTyped(ISurveyCoordinate* target, const Position& position) {
  const auto isTyped = [this](int field) { return box(field).typed() && !box(field).unreadable(); };
  if (isTyped(kEasting)) RETURN_IF_FAILED(target->put_Easting(common::NumberOrNull(position.easting)));
  if (isTyped(kNorthing)) RETURN_IF_FAILED(target->put_Northing(common::NumberOrNull(position.northing)));
  return isTyped(kHeight) ? target->put_Height(common::NumberOrNull(position.height)) : S_OK;
}

bool GeneralPage::Store(const PointForm& form, const com::String& name, int textId) {
  const com::Ref<IKVPoint> point(session_->point.point());
  const com::Ref<ISurveyCoordinate> edited(session_->point.edited());
  com::Ref<ICoordinate> coordinate;
  if (form.TakesPosition()) coordinate = session_->point.coordinate();
  const bool creates = form.Next() == Step::kCreate;
  if (creates && FAILED(common::NewCoordinateIn(session_->point.survey(), &coordinate))) return false;
  const bool stored = session_->Store(coordinate, creates, textId, [&]() -> HRESULT {
    if (creates) RETURN_IF_FAILED(session_->point.unread());  // it would be a second one
    if (form.TakesName()) RETURN_IF_FAILED(point->put_Name(name.get()));
    const auto target = creates ? coordinate.As<ISurveyCoordinate>() : edited;
    // A point that was measured before its place was known has nothing to copy.
    if (creates && session_->point.position().IsComplete()) RETURN_IF_FAILED(target->Assign(point));
    if (!form.TakesPosition() || form.isNew) return S_OK;
    return creates ? Put(target, form.position) : PutTyped(target, form.position);
  });
  if (!stored) return false;
  if (form.isNew || form.TakesName()) FillName();
  FillBoxes();
  ApplyReadOnly();
  if (form.isNew) session_->owner->PointCreated();
  return true;
}

}  // namespace markcraft
