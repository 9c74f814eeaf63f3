/*
 * Runs the page on which a point's name, position and custom fields are typed. Start prepares it
 * for another point, and Show fills it from the session's point. When a field is left, StoreTyped
 * has ReadForm compare the fields with the point, asks the form for the next step and then stores,
 * waits, refuses or keeps the point as it is. The boxes hold numbers in the units on display while
 * the point has its own, so values pass through Convert in both directions. Entered notes when Tab
 * has come round to an earlier field of a new point, and ReadForm uses that to tell correcting
 * from overwriting.
 */
#include "markcraft/point_tool/general_page.h"

#include "common/points/point_classes.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {

namespace {

constexpr ui::UINT kLeadBack = ui::WM_APP + 1;

struct Axis {
  int control, step;
  std::optional<double> Position::*value;
  HRESULT (ISurveyCoordinate::*put)(VARIANT);
};
// The order matters: entry i belongs to box i and to the field kEasting + i, and code that tests i
// < 2 takes the first two as planar and the last as a height.
constexpr Axis kAxes[] = {
    {IDC_EASTING, IDS_STORE_EASTING, &Position::easting, &ISurveyCoordinate::put_Easting},
    {IDC_NORTHING, IDS_STORE_NORTHING, &Position::northing, &ISurveyCoordinate::put_Northing},
    {IDC_ELEVATION, IDS_STORE_ELEVATION, &Position::height, &ISurveyCoordinate::put_Height}};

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
  // The fields and the grid call back into this page, so they are cut off before the window is
  // destroyed.
  name_.Detach();
  for (common::UnitBox& box : boxes_) box.Detach();
  custom_->Disconnect();
  Destroy();
}

bool GeneralPage::OnInitDialog() {
  const auto events = [this](int field) {
    return common::UnitBox::Events{.entered = [this, field] { Entered(field); },
                                   .typed = [this] { Typed(); },
                                   .left = [this] { StoreTyped(); }};
  };
  name_.Attach(hwnd(), IDC_NAME, events(kName));
  if (const auto name = ui::GetDlgControl<ISurveyObjectIdent>(hwnd(), IDC_NAME))
    name->put_TabNavigation(VARIANT_FALSE);  // into the prefix, where keys go nowhere
  for (int i = 0; i < 3; ++i) boxes_[i].Attach(hwnd(), kAxes[i].control, events(kEasting + i));
  // Tab behind the last custom value leads to the name again, which closes the ring of fields.
  custom_->Connect(
      ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_CUSTOM), [this] { SetContext(kCustom); },
      [this] { ui::FocusControl(Item(IDC_NAME)); });
  return ToolForm::OnInitDialog();
}

// ---- showing

void GeneralPage::Start() {
  com::String name;
  session_->point.point()->get_Name(name.Out());
  // The name a new point came with. It is empty for a stored point, which also keeps Entered from
  // noting that Tab came round. It is set before the window is tested, so it holds for a page
  // without one too.
  given_ = session_->point.IsNew() ? std::optional(name.str()) : std::nullopt;
  if (!hwnd()) return;
  Clear();
  UnitsChanged();
  if (session_->point.IsNew()) SetContext(session_->CompletesObjects() ? kEasting : kName);
  Show();
}

void GeneralPage::Clear() {
  if (!hwnd()) return;
  name_.Clear();
  for (common::UnitBox& box : boxes_) box.Fill({});
  custom_->Clear();
  SetTyping(false);
  comesRound_ = false;
}

void GeneralPage::UnitsChanged() {
  // An open cell is read with the units of that moment, so a number typed under the old ones would
  // be taken for another value.
  custom_->GiveUp();
  for (int i = 0; i < 3; ++i)
    boxes_[i].SetFormat(
        session_->FormatOf(i < 2 ? session_->point.planarKind() : int32_t{voskSurveyUOMHeight}));
}

void GeneralPage::Show() {
  if (!hwnd() || !session_->point) return;
  SetTyping(false);
  FillName();
  // FillBoxes passes over boxes with unreadable text, so they must forget it first or a slip would
  // outlive the change of point.
  for (common::UnitBox& box : boxes_) box.Forget();
  FillBoxes();
  const int shown = custom_->Show() ? ui::SW_SHOWNA : ui::SW_HIDE;
  for (const int id : {IDC_CUSTOM_LABEL, IDC_CUSTOM}) ui::ShowWindow(Item(id), shown);
  ApplyReadOnly();
}

void GeneralPage::FillName() {
  name_.Fill(session_->point.surveyClass(), nullptr, session_->point.object(), fsLocked);
}

// Without `toPoint` a value goes from the point's unit to the one on display, with it the other
// way. For a point in metres shown in feet, 100 becomes about 328.08 for the box and 100 again on
// the way back. An empty value stays empty.
std::optional<double> GeneralPage::Convert(int box, std::optional<double> value, bool toPoint) const {
  if (!value) return value;
  const ActivePoint& point = session_->point;
  com::Variant number(*value);
  session_->units.ConvertToUIUnit(box < 2 ? point.planarUnit() : point.heightUnit(),
                                  box < 2 ? point.planarKind() : int32_t{voskSurveyUOMHeight}, &number,
                                  toPoint);
  return NumberIn(number);
}

void GeneralPage::FillBoxes() {
  const Position position = session_->point.position();
  for (int i = 0; i < 3; ++i) {
    // Unreadable text stays in its box, so that the user can correct it.
    if (!boxes_[i].unreadable()) boxes_[i].Fill(Convert(i, position.*kAxes[i].value, false));
  }
}

void GeneralPage::ApplyReadOnly() {
  if (!hwnd()) return;
  custom_->SetReadOnly(session_->readOnly);
  name_.SetReadOnly(session_->readOnly);
  // The name and the custom fields stay open when only the position can't be edited.
  for (common::UnitBox& box : boxes_) box.SetReadOnly(session_->readOnly || !session_->point.IsEditable());
}

// ---- what the user does

void GeneralPage::Entered(int field) {
  // Going back with Shift is deliberate and doesn't count as coming round. Tab from the third box,
  // kEasting + 2, to the first, kEasting, does. The context must still be the field that was left,
  // so it is set last.
  if (ui::IsKeyDown(ui::VK_SHIFT) || ui::IsKeyDown(ui::VK_MENU)) {
    comesRound_ = false;
  } else if (given_ && ui::IsKeyDown(ui::VK_TAB) && field < context()) {
    comesRound_ = true;
  }
  SetContext(field);
}

// Enter also tries again to store a new point that the database has refused, such as on a full disk.
void GeneralPage::OnCommand(int id, int code) {
  if (id == ui::IDOK) {
    comesRound_ = false;
    // StoreTyped returns at once unless this is set, so Enter sets it even when nothing was typed
    // since the last try.
    SetTyping(true);
  }
  PointPage::OnCommand(id, code);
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
  // This projects the caller's point itself into the reference of the edited coordinate, so x and
  // y are in the point's units before Convert turns them into those on display.
  if (FAILED(place->Project(reference)) || FAILED(place->QueryCoords(&x, &y))) return false;
  if (!session_->point.position().IsComplete()) comesRound_ = false;  // else it may be the next one's
  boxes_[0].FillAsTyped(Convert(0, x, false));
  boxes_[1].FillAsTyped(Convert(1, y, false));
  SetTyping(true);
  if (StoreTyped(IDS_STORE_PLACE)) SetContext(kHeight);
  FocusContext();
  return true;
}

// ---- storing

PointForm GeneralPage::ReadForm() {
  const ActivePoint& point = session_->point;
  PointForm form{
      .isNew = point.IsNew(), .hasCoordinate = point.hasCoordinate(), .position = point.position()};
  com::String name;
  point.point()->get_Name(name.Out());
  form.name = name_.typed() ? name_.name() : name.str();
  // Typing the same name again is no change.
  form.nameTyped = form.name != name.view();
  form.nameUsable = point.IsUsableName(form.name);
  form.nameTold = context() != kName;
  // For a point that came as 101 and was named 102, typing 103 after coming round would overwrite.
  // While it is still called 101, a typed name is its first and doesn't count.
  form.overwrites = comesRound_ && form.nameTyped && name.view() != given_ && point.IsUsableName(name);
  for (int i = 0; i < 3; ++i) {
    std::optional<double>& value = form.position.*kAxes[i].value;
    // The value from before the box is read tells overwriting from filling in: after coming round,
    // 500 changed to 600 overwrites, while a number for an empty axis doesn't. If the box gives
    // nothing, the point's value stays in the form.
    const std::optional<double> had = value;
    if (boxes_[i].Read(&value)) {
      value = Convert(i, value, true);
      form.positionTyped = true;
    }
    form.overwrites = form.overwrites || (comesRound_ && had && had != value);
    form.unreadable = form.unreadable || boxes_[i].unreadable();
    form.hidesValue = form.hidesValue || (boxes_[i].unreadable() && value);
  }
  return form;
}

// What isn't stored: all that was typed for a new point, and what was refused or is half a position.
bool GeneralPage::Waits() {
  if (session_->readOnly || !session_->point) return false;
  const PointForm form = ReadForm();
  const auto& [easting, northing, height] = form.position;
  if (form.isNew) return HoldsSlip() || easting || northing || height || form.name != given_;
  return HoldsSlip() || form.nameTyped || form.positionTyped;
}

// A new point has it already, but for slips. Its name goes last. Typing goes on where it began.
bool GeneralPage::GiveUp() {
  if (session_->point.IsNew() && !HoldsSlip()) {
    IKVPoint* const point = session_->point.point();
    const auto [easting, northing, height] = session_->point.position();
    // For a new point with a name and a northing, the first call empties the position and leads to
    // the northing; the next finds no values and puts the given name back.
    const int first = easting ? kEasting : northing ? kNorthing : height ? kHeight : kName;
    if (first == kName) point->put_Name(com::String(given_.value_or(u"")).get());
    for (const Axis& axis : kAxes) (point->*axis.put)(common::NumberOrNull({}));
    SetContext(first);
  }
  return PointPage::GiveUp();
}

bool GeneralPage::StoreTyped(int textId) {
  if (!typing()) return true;
  // The message boxes below can make a field report that it was left. With this cleared first,
  // such a call returns at once.
  SetTyping(false);
  if (session_->readOnly || !session_->point) return true;
  // ReadForm needs to know whether there is a coordinate and where it lies, so a read that failed
  // is tried again before anything is judged.
  if (FAILED(session_->point.unread()) && !ReadRest()) return true;
  const PointForm form = ReadForm();
  const Step step = form.Next();
  if (step == Step::kKeep) {
    KeepPoint();
    return false;
  }
  // Only Tab carries the coming round on to the next field.
  if (!ui::IsKeyDown(ui::VK_TAB)) comesRound_ = false;
  // Other tools and the editor see what a new point is going to be. Escape leads back to that.
  if (form.isNew) {
    PutTyped(session_->point.point(), form.position);
    if (form.TakesName()) session_->point.point()->put_Name(com::String(form.name).get());
  }
  if (step == Step::kRefuseName) {
    session_->owner->StateChanged(form.State(false));
    ui::MessageBox(hwnd(), os::Text(IDS_INVALID_NAME), os::Text(IDS_INVALID_NAME_CAPTION),
                   ui::MB_ICONWARNING);
    LeadBackTo(kName);
    return false;
  }
  // Start sets both the context and the given name. They are saved here because a failed store may
  // run it before the user is led back.
  const int left = context();
  const auto given = given_;
  if (step != Step::kWait && !Store(form, textId)) {
    given_ = given;  // the point is shown anew
    LeadBackTo(left);
    return false;
  }
  if (name_.typed() && !form.nameTyped) FillName();  // it got blanks around it, or is back
  session_->owner->StateChanged(form.State(session_->point.IsOutOfDate()));
  return true;
}

// It may turn out that the position isn't made here.
bool GeneralPage::ReadRest() {
  if (FAILED(session_->point.Read(session_->editor))) return false;
  // If the position turns out to be made elsewhere, what was typed for it is dropped and the boxes
  // are locked. The result is still true, so a typed name can be stored.
  if (session_->point.IsEditable()) return true;
  for (common::UnitBox& box : boxes_) box.Forget();
  FillBoxes();
  ApplyReadOnly();
  return true;
}

// Else the next point would overwrite it. No question: whoever types on without looking would answer it.
void GeneralPage::KeepPoint() {
  com::String name;
  session_->point.point()->get_Name(name.Out());
  // Puts the point's own name and numbers back over what was typed.
  FillName();
  FillBoxes();
  session_->owner->EvaluateState();
  const int missing = Missing();
  ui::MessageBox(hwnd(),
                 common::FilledText(missing ? IDS_POSITION_MISSING : IDS_KEPT_NEW_POINT, {name.view()}),
                 os::Text(IDS_XY_POINT), missing ? ui::MB_ICONWARNING : ui::MB_ICONINFORMATION);
  if (missing) LeadBackTo(missing);
}

int GeneralPage::Missing() const {
  const Position position = session_->point.position();
  for (int i = 0; i < 3; ++i) {
    // Unreadable text counts as missing even in a complete position. With an easting but no
    // northing, the result is kEasting + 1.
    if (boxes_[i].unreadable() || (!position.IsComplete() && !(position.*kAxes[i].value)))
      return kEasting + i;
  }
  // KeepPoint takes this as nothing missing, which needs kName to be zero.
  return kName;
}

// The focus may still be on its way to another field.
void GeneralPage::LeadBackTo(int field) {
  ui::PostMessage(hwnd(), kLeadBack, static_cast<ui::WPARAM>(field));
}

ui::LRESULT GeneralPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // Windows also sends this when a mouse button goes down in a child window. Text still waiting to
  // be stored keeps the flag, since StoreTyped has yet to judge it.
  if (message == ui::WM_PARENTNOTIFY && !typing()) comesRound_ = false;  // a click
  if (message != kLeadBack) return PointPage::OnMessage(message, wParam, lParam);
  if (!ui::IsWindowVisible(hwnd()) || !Waits()) return 0;  // another page or point has come
  SetContext(static_cast<int>(wParam));
  FocusContext();
  return 0;
}

// The rest stays as a colleague may have stored it meanwhile.
HRESULT GeneralPage::PutTyped(ISurveyCoordinate* target, const Position& position) {
  for (int i = 0; i < 3; ++i) {
    const Axis& axis = kAxes[i];
    if (boxes_[i].typed() && !boxes_[i].unreadable())
      RETURN_IF_FAILED((target->*axis.put)(common::NumberOrNull(position.*axis.value)));
  }
  return S_OK;
}

bool GeneralPage::Store(const PointForm& form, int textId) {
  const com::Ref<IKVPoint> point(session_->point.point());
  const com::Ref<ISurveyCoordinate> edited(session_->point.edited());
  com::Ref<ICoordinate> coordinate;
  // Stays null when only the name changes.
  if (form.TakesPosition()) coordinate = session_->point.coordinate();
  const bool creates = form.Next() == Step::kCreate;
  if (creates && FAILED(common::NewCoordinateIn(session_->point.survey(), &coordinate))) return false;
  int text = textId ? textId : IDS_STORE_POINT;
  for (int i = 0; i < 3 && !textId; ++i) {
    // The last match wins: if easting and height were both typed, the step is named after the
    // height.
    if (boxes_[i].typed() && !boxes_[i].unreadable()) text = kAxes[i].step;
  }
  // Goes before even the text that the caller gave.
  if (form.isNew) text = IDS_CREATE_POINT;
  const bool stored = session_->Store(coordinate, creates, text, [&]() -> HRESULT {
    if (creates) RETURN_IF_FAILED(session_->point.unread());  // it would be a second one
    if (form.TakesName()) RETURN_IF_FAILED(point->put_Name(com::String(form.name).get()));
    // A new coordinate starts as a copy of the point where that is complete, and PutTyped then
    // lays the typed axes over it. Copying later would undo them.
    const auto target = creates ? coordinate.As<ISurveyCoordinate>() : edited;
    // A point that was measured before its place was known has nothing to copy.
    if (creates && session_->point.position().IsComplete()) RETURN_IF_FAILED(target->Assign(point));
    return form.TakesPosition() ? PutTyped(target, form.position) : S_OK;
  });
  if (!stored) return false;
  if (form.isNew || form.TakesName()) FillName();
  FillBoxes();
  ApplyReadOnly();
  // The form still knows that the point was new before the store. The owner is told last, when the
  // page already shows what was stored.
  if (form.isNew) session_->owner->PointCreated();
  return true;
}

}  // namespace markcraft
