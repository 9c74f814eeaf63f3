/*
 * Lets the user type or click the ends, sights and legs of a traverse and shows how well the
 * measured legs close. Point and direction boxes are indexed by Field, and Fill loads them from
 * the traverse through the two Sights. Store takes the points first, then the directions, then the
 * leg list. A changed point or direction goes through the session's Edit; afterwards the boxes are
 * filled before ShowClosure, which marks a direction whose points have moved. A map click enters
 * at TakePoint, which fills the field in context and moves the context on.
 */
#include "linecraft/traverse/parameters_page.h"

#include <algorithm>
#include <cmath>

#include "common/constructions/measured_traverse.h"
#include "common/objects/survey_objects.h"
#include "common/values/filled_text.h"
#include "ui/dialogs/hosted_control.h"

namespace linecraft {

namespace {

// These ids, the units after them, the boxes in closure_ and the values in ShowClosure run in one
// order: east, north, direction, distance, length. A change in one needs the same change in the
// others.
constexpr int kClosureFields[] = {IDC_TRAVERSE_CLOSURE_EAST, IDC_TRAVERSE_CLOSURE_NORTH,
                                  IDC_TRAVERSE_CLOSURE_DIRECTION, IDC_TRAVERSE_CLOSURE_DISTANCE,
                                  IDC_TRAVERSE_LENGTH};
constexpr int32_t kClosureUnits[] = {voskSurveyUOMLength, voskSurveyUOMLength, voskSurveyUOMDirection,
                                     voskSurveyUOMLength, voskSurveyUOMLength};
constexpr int kSights[] = {IDC_TRAVERSE_BACK_LABEL,     IDC_TRAVERSE_BACK,       IDC_TRAVERSE_BACK_DIR_LABEL,
                           IDC_TRAVERSE_BACK_DIR,       IDC_TRAVERSE_FORE_LABEL, IDC_TRAVERSE_FORE,
                           IDC_TRAVERSE_FORE_DIR_LABEL, IDC_TRAVERSE_FORE_DIR};
// Indexed by Field from kStart to kForeDirection, so the order must follow that enum:
// kBackDirection is 3 and gives IDS_BACK_DIR_CHANGED. The leg list has no entry.
constexpr int kSteps[] = {IDS_START_CHANGED,    IDS_END_CHANGED,  IDS_BACK_CHANGED,
                          IDS_BACK_DIR_CHANGED, IDS_FORE_CHANGED, IDS_FORE_DIR_CHANGED};

}  // namespace

// The callbacks tie the leg list to the page: entering it makes it the context for map clicks,
// leaving it may commit the page, and a stored leg renews the closure and tells the other pages.
ParametersPage::ParametersPage(TraverseSession* session)
    : TraversePage(session, IDD_TRAVERSE_PARAMETERS,
                   {{IDC_TRAVERSE_START_LABEL, IDC_TRAVERSE_START},
                    {IDC_TRAVERSE_END_LABEL, IDC_TRAVERSE_END},
                    {IDC_TRAVERSE_BACK_LABEL, IDC_TRAVERSE_BACK},
                    {IDC_TRAVERSE_BACK_DIR_LABEL, IDC_TRAVERSE_BACK_DIR},
                    {IDC_TRAVERSE_FORE_LABEL, IDC_TRAVERSE_FORE},
                    {IDC_TRAVERSE_FORE_DIR_LABEL, IDC_TRAVERSE_FORE_DIR},
                    {IDC_TRAVERSE_LEGS, IDC_TRAVERSE_LEGS}},
                   kAngleFormat),
      back_(session, Sight::kBack),
      fore_(session, Sight::kFore),
      legs_(session, {.entered = [this] { SetContext(kLegList); },
                      .left = [this] { Left(); },
                      .stored = [this] { Changed(); }}) {}

ParametersPage::~ParametersPage() {
  for (common::PointBox& box : points_) box.Detach();
  for (common::UnitBox& box : directions_) box.Detach();
  Destroy();
}

bool ParametersPage::OnInitDialog() {
  constexpr int kControls[] = {IDC_TRAVERSE_START,    IDC_TRAVERSE_END,  IDC_TRAVERSE_BACK,
                               IDC_TRAVERSE_BACK_DIR, IDC_TRAVERSE_FORE, IDC_TRAVERSE_FORE_DIR};
  const auto events = [this](int field) {
    return common::UnitBox::Events{.entered = [this, field] { SetContext(field); },
                                   .typed =
                                       [this] {
                                         SetTyping(true);
                                         session_->tool->owner->StateChanged(true);
                                       },
                                   .left = [this] { Left(); }};
  };
  for (const int field : kPoints) point(field).Attach(hwnd(), kControls[field], events(field));
  for (const int field : kDirections) direction(field).Attach(hwnd(), kControls[field], events(field));
  for (std::size_t i = 0; i < closure_.size(); ++i) {
    closure_[i].Attach(hwnd(), kClosureFields[i], {});
    closure_[i].SetReadOnly(true);
  }
  legs_.Attach(ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_TRAVERSE_LEGS));
  // The places as designed are kept once, and LayOut reckons from them each time. Reckoning from
  // the present places would add up the shifts of successive sizes.
  legsPlace_ = ui::GetRectInParent(Item(IDC_TRAVERSE_LEGS));
  const ui::Rect client = ui::GetClientRect(hwnd());
  designed_ = {client.right, client.bottom};
  for (const ui::HWND child : ui::ChildWindows(hwnd())) {
    const ui::Rect place = ui::GetRectInParent(child);
    if (place.top >= legsPlace_.bottom) below_.emplace_back(child, place);
  }
  return ToolForm::OnInitDialog();
}

// The legs take what room there is: how well they close stands below them, in sight while they are typed.
// Traverses with bearings need no sights.
void ParametersPage::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  // Width only grows, but height may shrink below the design as far as LeastSize. With a design
  // 400 high, a client of 500 gives 100; one of 300 counts as 315 and gives -85, which shortens
  // the legs and lifts what stands below them.
  const int wider = std::max(client.right - designed_.cx, 0),
            higher = std::max(client.bottom, LeastSize().cy) - designed_.cy;
  const bool sights = session_->IsAngleRight();
  for (const int id : kSights) ui::ShowWindow(Item(id), sights ? ui::SW_SHOWNA : ui::SW_HIDE);
  // Without sights the legs begin where the backsight's row stands, which is hidden by then.
  const int top = sights ? legsPlace_.top : ui::GetRectInParent(Item(IDC_TRAVERSE_BACK)).top;
  ui::MoveWindow(Item(IDC_TRAVERSE_LEGS),
                 {legsPlace_.left, top, legsPlace_.right + wider, legsPlace_.bottom + higher});
  for (const auto& [window, place] : below_)
    ui::MoveWindow(window, {place.left, place.top + higher, place.right, place.bottom + higher});
}

ui::LRESULT ParametersPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = TraversePage::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) LayOut();
  return result;
}

void ParametersPage::ApplyReadOnly() {
  const bool readOnly = IsReadOnly();
  for (const int field : kPoints) point(field).SetReadOnly(readOnly);
  for (const int field : kDirections) direction(field).SetReadOnly(readOnly);
  legs_.ApplyReadOnly();
}

// ---- what the traverse has

com::Ref<ISurveyPoint> ParametersPage::StoredPoint(int field) const {
  // The ends are the stations of the sights: the backsight is taken at the start, the foresight at
  // the end. Null where the traverse has no such point.
  return field == kStart ? back_.station() : field == kEnd ? fore_.station() : sight(field).target();
}

// Names that nobody has and directions that can't be read stay in sight.
void ParametersPage::Fill() {
  const com::Ref<ISurveyClass> points = session_->tool->points();
  for (const int field : kPoints) {
    if (!point(field).typed()) point(field).Fill(points, session_->tool->survey(), StoredPoint(field));
  }
  for (const int field : kDirections) {
    direction(field).SetFormat(session_->FormatOf(voskSurveyUOMDirection));
    if (!direction(field).unreadable()) direction(field).Fill(sight(field).direction());
  }
}

void ParametersPage::Read() {
  Fill();
  legs_.Read();
  legs_.Begin();
  LayOut();
  ShowClosure();
}

void ParametersPage::Clear() {
  for (const int field : kPoints) point(field).Clear();
  for (const int field : kDirections) direction(field).Fill({});
  for (common::UnitBox& box : closure_) box.Fill({});
  legs_.Clear();
}

// As measured, whatever was computed since.
void ParametersPage::ShowClosure() {
  const common::MeasuredTraverse measured = common::ReadMeasuredTraverse(session_->traverse);
  const auto closure = common::ClosureOf(session_->traverse, measured.legs);
  const com::Ref<ISurveyPoint> start = back_.station();
  const std::optional<double> values[] = {
      closure ? std::optional(closure->east) : std::nullopt,
      closure ? std::optional(closure->north) : std::nullopt,
      closure ? std::optional(closure->direction) : std::nullopt,
      closure ? std::optional(closure->distance) : std::nullopt,
      closure && closure->length != 0 ? std::optional(closure->length) : std::nullopt};
  for (std::size_t i = 0; i < closure_.size(); ++i) {
    closure_[i].SetFormat(session_->FormatOf(kClosureUnits[i]));
    closure_[i].Fill(values[i] ? session_->ToUI(com::Variant(*values[i]), kClosureUnits[i]) : std::nullopt);
  }
  // A ratio of 12345.6 is shown as 1:12346. The characters are plain ASCII, so widening them one
  // by one gives valid UTF-16.
  const std::string ratio =
      closure && closure->ratio ? "1:" + std::to_string(std::llround(*closure->ratio)) : std::string();
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_RATIO, std::u16string(ratio.begin(), ratio.end()));
  std::u16string kind = os::Text(session_->IsAngleRight() ? IDS_FORMAT_ANGLE_RIGHT : IDS_FORMAT_BEARING);
  const bool isClosed = common::KnownEndOf(session_->traverse).has_value();
  if (start) kind += u", " + os::Text(isClosed ? IDS_TRAVERSE_CLOSED : IDS_TRAVERSE_OPEN);
  // A moved sight replaces the kind of traverse in this line. The backsight comes last, so its
  // text stands if both have moved.
  for (const int field : {kForeDirection, kBackDirection}) {
    com::String name;
    if (!session_->IsAngleRight() || !sight(field).HasMoved()) continue;
    sight(field).target().As<IKVPoint>()->get_Name(name.Out());
    kind = common::FilledText(IDS_SIGHT_MOVED, {name.view()});
    direction(field).ForgetShown();  // who types it again keeps it
  }
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_KIND, kind);
}

// ---- what the user does

// Escape means the fields then: rows that are read again have forgotten that their legs wait to be stored.
void ParametersPage::OnCommand(int id, int code) {
  if (id != ui::IDCANCEL || !HasTypedRow()) return TraversePage::OnCommand(id, code);
  for (const int field : kPoints) point(field).Forget();
  for (const int field : kDirections) direction(field).Forget();
  Fill();
}

// What a leg has refused doesn't call back who has gone on: he types there already. All waits until it is
// mended.
void ParametersPage::Left() {
  if (!legs_.IsOpen()) Commit();
}

bool ParametersPage::Store() {
  for (const int field : kPoints) {
    if (!StorePoint(field)) return false;
  }
  // An unknown name is no failure: StorePoint returns true and leaves the box typed, so it is
  // found here. An empty text says that no such name waits.
  const auto unknown = std::ranges::find_if(points_, &common::PointBox::typed);
  session_->tool->TellUnknown(unknown != points_.end() ? unknown->name() : std::u16string());
  for (const int field : kDirections) {
    if (!StoreDirection(field)) return false;
  }
  const bool stored = legs_.Store();
  session_->tool->owner->TypedWaits(KeepsTyped());
  return stored;
}

bool ParametersPage::KeepsTyped() const {
  return std::ranges::any_of(points_, &common::PointBox::typed) ||
         std::ranges::any_of(directions_, &common::UnitBox::typed);
}

void ParametersPage::Changed() {
  ShowClosure();
  session_->changed(kLegs | kEndPoint);
}

// Legs lead on from the start: it stays until another one is named. So do the other points.
bool ParametersPage::StorePoint(int field) {
  common::PointBox& box = point(field);
  if (!box.typed()) return true;
  // Three cases: a point of that name is put; an emptied box has neither point nor name and puts
  // null, which takes the point away; a name that nobody has succeeds without a change, and its
  // box stays typed.
  const com::Ref<ISurveyObject> named = box.Existing();
  return (!named && !box.name().empty()) || PutPoint(field, named);
}

// A direction that the old points gave is given by the new ones.
bool ParametersPage::PutPoint(int field, ISurveyObject* chosen) {
  // Returns true also when the point is refused or was there already. A caller that must know
  // whether it was taken compares with StoredPoint, as TakePoint does.
  const com::Ref<ISurveyObject> kept(chosen);
  const auto next = kept.As<ISurveyPoint>();
  const com::Ref<ISurveyPoint> before = StoredPoint(field);
  if (kept && !session_->tool->AcceptsPoint(kept, IDS_TRAVERSE)) return true;
  // Asked before Forget, which ends that state. A box that was typed needs Fill to show the stored
  // name again even though nothing changes.
  const bool wasTyped = point(field).typed();
  point(field).Forget();
  // Also for one that was chosen before, and left without.
  if (kept && !session_->tool->GiveCoordinate(kept, IDS_TRAVERSE)) return false;
  if (kept ? common::IsSameSurveyObject(kept, before) : !before) {
    if (wasTyped) Fill();
    return true;
  }
  Sight& its = field == kStart ? back_ : field == kEnd ? fore_ : sight(field);
  // Asked before the edit, while the sight still has its old points: afterwards a direction given
  // by hand might look like one that has to follow.
  const bool follows = session_->IsAngleRight() && its.FollowsPoints();
  const bool stored = session_->Edit(kSteps[field], [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(field == kStart ? session_->traverse->put_StartPoint(next)
                     : field == kEnd ? session_->traverse->put_EndPoint(next)
                                     : its.PutTarget(sketch, next));
    return follows ? its.TakeFromPoints(sketch) : S_OK;
  });
  if (!stored) return false;
  Fill();
  if (field == kStart) {
    legs_.ApplyReadOnly();
    legs_.Begin();
  }
  Changed();
  return true;
}

bool ParametersPage::StoreDirection(int field) {
  std::optional<double> value;
  if (!direction(field).Read(&value)) return true;
  Sight& its = sight(field);
  // An emptied box first writes null and then takes the azimuth between the points; where there is
  // none, the direction stays null. The box is then filled from what was stored, not from what was
  // typed.
  const bool stored = session_->Edit(kSteps[field], [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(its.PutDirection(sketch, value));
    return value ? S_OK : its.TakeFromPoints(sketch);  // as long as nobody gives another one
  });
  if (!stored) return false;
  direction(field).Fill(its.direction());
  Changed();
  return true;
}

// ---- the map

bool ParametersPage::TakesPoint() const { return context() != kLegList || legs_.TakesPoint(); }

// The next click fills the next point.
void ParametersPage::TakePoint(ISurveyObject* chosen) {
  const int field = context();
  if (field == kLegList) {
    legs_.TakePoint(chosen);
  } else if (field == kBackDirection || field == kForeDirection) {
    // With a direction in context the clicked point goes unused, and the click only leads on: from
    // 3 to the foresight's point, from 5 to the leg list.
    SetContext(field + 1);
  } else if (PutPoint(field, chosen) && common::IsSameSurveyObject(chosen, StoredPoint(field))) {
    const bool sights = session_->IsAngleRight();
    // An angle-right traverse goes from start to end, then to the backsight's point, its direction
    // and so on by adding 1. A bearing traverse goes from the end straight to the legs, as its
    // sights are hidden.
    SetContext(field == kStart ? kEnd : field == kEnd ? (sights ? kBackPoint : kLegList) : field + 1);
  }
  if (session_->tool->computation) FocusContext();  // else a question led to another form
}

}  // namespace linecraft
