/*
 * Runs the page on which a line is divided into stations. What is typed waits in its field until
 * Store takes it over; map clicks arrive through Press and TakeClicked. Both ways change the one
 * Stationing object, fit the number of stations to it, save it as a named step and fill the form
 * from it again. Choices and clicks call Commit first and stop when it fails, so that typed text
 * isn't overtaken. The text that was last shown and the typed marks of the boxes tell new input
 * from old.
 */
#include "linecraft/stationing/stationing_page.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "com/module.h"
#include "common/editing/edited_surveys.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "common/raised.h"
#include "common/values/filled_text.h"
#include "common/values/number_text.h"
#include "common/values/values.h"
#include "idl/host_application.h"
#include "linecraft/resource_ids.h"
#include "linecraft/stationing/feature_lines.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/drawing/resource_picture.h"

namespace linecraft {

namespace {

// The order is that of stationing_.type, which counts from 1: entry 1 of this array and of
// kTypeHeads belongs to type 2, fixed distances.
constexpr int kStationingTypes[] = {IDS_SPACED_EVENLY, IDS_FIXED_DISTANCES, IDS_VARIABLE_DISTANCES};
constexpr int kTypeHeads[] = {IDS_SPACED_EVENLY_HEAD, IDS_FIXED_DISTANCES_HEAD, IDS_VARIABLE_DISTANCES_HEAD};
constexpr int kWays[] = {0, IDS_STRAIGHT_WAY, IDS_ARC_WAY, IDS_POLYLINE_WAY};  // by WayKind
// By WayKind, too. The 0 has no icon, but OnInitDialog still puts a null handle into kinds_ for
// it, so that ShowResults can use the kind as an index there.
constexpr int kWayIcons[] = {0, IDI_STRAIGHT_WAY, IDI_ARC_WAY, IDI_POLYLINE_WAY};

// Which types of stationing a control belongs to, as bits.
struct TypeControl {
  int id, types;
};
// Type n has the bit 1 << (n - 1), as LayOut computes it: type 3 gives 4, kVariable.
constexpr int kEven = 1, kFixed = 2, kVariable = 4;
// LayOut shows and hides just the controls in this table. One that is missing here keeps its
// visibility when the type changes.
constexpr TypeControl kTypeControls[] = {{IDC_STATIONS_COUNT_LABEL, kEven},
                                         {IDC_STATIONS_COUNT, kEven},
                                         {IDC_STATIONS_PLACE_LABEL, kFixed},
                                         {IDC_STATIONS_PLACE, kFixed},
                                         {IDC_STATIONS_DISTANCE, kFixed},
                                         {IDC_STATIONS_REMAINDER_LABEL, kFixed | kVariable},
                                         {IDC_STATIONS_REMAINDER, kFixed | kVariable},
                                         {IDC_STATIONS_ERROR_LABEL, kVariable},
                                         {IDC_STATIONS_ERROR, kVariable},
                                         {IDC_STATIONS_PROPORTION, kVariable}};

}  // namespace

// list_ gets the address of stationing_, which the class declares before it: the stationing is
// built first and outlives the list. The callbacks hold this page's address, so it must stay where
// it is.
StationingPage::StationingPage(ToolSession* session, std::function<void()> changed)
    : ToolPage(IDD_STATIONING,
               {{IDC_STATIONS_FROM_LABEL, IDC_STATIONS_FROM},
                {IDC_STATIONS_TO_LABEL, IDC_STATIONS_TO},
                {IDC_STATIONS_TYPE_LABEL, IDC_STATIONS_TYPE},
                {IDC_STATIONS_COUNT_LABEL, IDC_STATIONS_COUNT},
                {IDC_STATIONS_PLACE_LABEL, IDC_STATIONS_PLACE},
                {IDC_STATIONS_DISTANCE, IDC_STATIONS_DISTANCE},
                {IDC_STATIONS_LIST, IDC_STATIONS_LIST},
                {IDC_STATIONS_PROPORTION, IDC_STATIONS_PROPORTION}},
               os::Text(IDS_HELP_FILE), kEverything, kEverything),
      session_(session),
      changed_(std::move(changed)),
      stationing_(session),
      list_(session, &stationing_,
            {.entered = [this] { SetContext(kList); },
             .left = [this] { Left(); },
             .save = [this](int step) { return SaveRow(step); }}) {}

// The two ends and the distance are the boxes whose events call back into this page. They are
// detached before Destroy, and the icons go last, when no control shows them any more.
StationingPage::~StationingPage() {
  for (common::PointBox& end : ends_) end.Detach();
  distance_.Detach();
  Destroy();
  for (const ui::HICON icon : kinds_) ui::DestroyIcon(icon);
}

bool StationingPage::OnInitDialog() {
  // The three boxes differ only in the field number that they report as the context.
  const auto events = [this](int field) {
    return common::UnitBox::Events{.entered = [this, field] { SetContext(field); },
                                   .typed = [this] { Typed(); },
                                   .left = [this] { Left(); }};
  };
  box(kFrom).Attach(hwnd(), IDC_STATIONS_FROM, events(kFrom));
  box(kTo).Attach(hwnd(), IDC_STATIONS_TO, events(kTo));
  distance_.Attach(hwnd(), IDC_STATIONS_DISTANCE, events(kDistance));
  distance_.SetLeast(0);
  length_.Attach(hwnd(), IDC_STATIONS_LENGTH, {});
  remainder_.Attach(hwnd(), IDC_STATIONS_REMAINDER, {});
  error_.Attach(hwnd(), IDC_STATIONS_ERROR, {});
  for (common::UnitBox* shown : {&length_, &remainder_, &error_}) shown->SetReadOnly(true);
  for (const int type : kStationingTypes) ui::Choices(Item(IDC_STATIONS_TYPE)).Add(os::Text(type));
  for (const int icon : kWayIcons) kinds_.push_back(icon ? ui::LoadIcon(icon) : 0);
  list_.Attach(ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_STATIONS_LIST));
  // LayOut computes from the size and the places that are noted here, not from where the controls
  // stand now, so repeated resizing adds up no errors. They have to be read before the first
  // layout moves something.
  const ui::Rect client = ui::GetClientRect(hwnd());
  size_ = {client.right, client.bottom};
  for (const ui::HWND child : ui::ChildWindows(hwnd()))
    designed_.emplace_back(child, ui::GetRectInParent(child));
  return ToolForm::OnInitDialog();
}

// Below the type, each one has its own controls; the list takes the room that they leave.
void StationingPage::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  // A window narrower than designed shrinks the controls, but a lower one doesn't. Designed for
  // 200 by 300 and now 180 by 250, it gives wider = -20 and higher = 0.
  const int wider = client.right - size_.cx, higher = std::max(client.bottom - size_.cy, 0);
  const int type = 1 << (stationing_.type - 1);
  const auto designed = [&](int id) {
    const auto found = std::ranges::find(designed_, Item(id), &std::pair<ui::HWND, ui::Rect>::first);
    return found == designed_.end() ? ui::Rect{} : found->second;
  };
  for (const TypeControl& control : kTypeControls)
    ui::ShowWindow(Item(control.id), control.types & type ? ui::SW_SHOWNA : ui::SW_HIDE);
  // These stand below the list. They go down by the height that was gained and keep their own
  // size.
  for (const int id : {IDC_STATIONS_REMAINDER_LABEL, IDC_STATIONS_REMAINDER, IDC_STATIONS_ERROR_LABEL,
                       IDC_STATIONS_ERROR, IDC_STATIONS_PROPORTION}) {
    const ui::Rect at = designed(id);
    ui::MoveWindow(Item(id), {at.left, at.top + higher, at.right, at.bottom + higher});
  }
  const ui::Rect group = designed(IDC_STATIONS_GROUP), list = designed(IDC_STATIONS_LIST),
                 way = designed(IDC_STATIONS_WAY);
  // The designed gap between the count and the list is used again between the list and what is
  // shown below it.
  const int gap = list.top - designed(IDC_STATIONS_COUNT).bottom;
  // Variable distances have neither a count nor a place to choose, so the list begins where the
  // count would stand.
  const int top = type == kVariable ? designed(IDC_STATIONS_COUNT).top : list.top;
  // With even stations the remainder is hidden and the list reaches down to its lower edge.
  // Otherwise the list ends a gap above the remainder or the error.
  const int bottom = type == kEven    ? designed(IDC_STATIONS_REMAINDER).bottom
                     : type == kFixed ? designed(IDC_STATIONS_REMAINDER).top - gap
                                      : designed(IDC_STATIONS_ERROR).top - gap;
  ui::MoveWindow(Item(IDC_STATIONS_WAY), {way.left, way.top, way.right + wider, way.bottom});
  ui::MoveWindow(Item(IDC_STATIONS_GROUP),
                 {group.left, group.top, group.right + wider, group.bottom + higher});
  ui::MoveWindow(Item(IDC_STATIONS_LIST), {list.left, top, list.right + wider, bottom + higher});
  ui::SetDlgItemText(hwnd(), IDC_STATIONS_GROUP, os::Text(kTypeHeads[stationing_.type - 1]));
}

ui::LRESULT StationingPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = ToolPage::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) LayOut();
  // An inserted row counts as typed input that is to be kept, whatever the base class has
  // answered.
  if (message == ui::EM_KEEPSTYPED && list_.HasInserted()) return 1;
  // The inserted row is taken out only if the base class returned 0 for the undo; otherwise one
  // undo would take back two things.
  if (message == ui::EM_UNDO && !result && list_.HasInserted()) {
    list_.TakeOutInserted();
    return 1;
  }
  return result;
}

// Edit fields become read-only, so that their text can still be selected and copied. Combo boxes
// and check boxes have no such state and are disabled instead.
void StationingPage::ApplyReadOnly() {
  const bool readOnly = IsReadOnly();
  for (common::PointBox& end : ends_) end.SetReadOnly(readOnly);
  distance_.SetReadOnly(readOnly);
  ui::SendMessage(Item(IDC_STATIONS_COUNT), ui::EM_SETREADONLY, readOnly);
  for (const int id : {IDC_STATIONS_TYPE, IDC_STATIONS_PLACE, IDC_STATIONS_PROPORTION})
    ui::EnableWindow(Item(id), !readOnly);
  list_.ApplyReadOnly();
}

// ---- showing

void StationingPage::Clear() {
  // The list works on stationing_ through a pointer, so it is emptied before the stations are.
  list_.Clear();
  stationing_.Clear();
  for (common::PointBox& end : ends_) end.Clear();
  for (common::UnitBox* box : {&length_, &distance_, &remainder_, &error_}) box->Fill({});
}

void StationingPage::Read() {
  stationing_.Read();
  Show();
}

// Fills the whole form from stationing_. busy_ is raised meanwhile, because setting the text of
// the count sends EN_CHANGE, which OnCommand would otherwise take for typing.
void StationingPage::Show() {
  const common::Raised busy(&busy_);
  ui::Choices places(Item(IDC_STATIONS_PLACE));
  const bool isArc = stationing_.way.kind() == WayKind::kArc;
  com::Ref<IUOMFormat> lengths, distances;
  session_->units.GetUnitFormat(voskSurveyUOMLength, &lengths);
  session_->units.GetUnitFormat(UnitOf(stationing_.placeBy), &distances);
  for (common::UnitBox* box : {&length_, &remainder_, &error_}) box->SetFormat(lengths);
  distance_.SetFormat(distances);
  // A name that is typed but not taken yet stays in its box. TakeEnd leaves it there when no point
  // has this name.
  for (const int field : {kFrom, kTo}) {
    if (!box(field).typed()) box(field).Fill(session_->points(), session_->survey(), end(field));
  }
  ui::Choices(Item(IDC_STATIONS_TYPE)).Select(stationing_.type - 1);
  places.Clear();
  // An arc offers four segment types, other ways just the first. Each entry carries its
  // SegmentType, i + 1, as data, and ChoosePlaceBy goes by that and not by the position.
  for (int i = 0; i < (isArc ? 4 : 1); ++i) places.Add(os::Text(kSegmentTypes[i]), i + 1);
  places.SelectData(stationing_.placeBy);
  ui::Check(Item(IDC_STATIONS_PROPORTION), stationing_.proportional);
  ShowNumbers();
  LayOut();
  list_.Read();
  ShowResults();
}

// A distance that can't be read stays as it was typed. count_ keeps the text that is shown, so
// that TakeCount can see whether it was changed; without stations the field is empty and doesn't
// say 0.
void StationingPage::ShowNumbers() {
  const std::size_t count = stationing_.segments.size();
  if (!distance_.unreadable())
    distance_.Fill(stationing_.ToUI(stationing_.distance, UnitOf(stationing_.placeBy)));
  count_ = count ? common::FormatLocaleNumber(static_cast<double>(count), 0) : std::u16string();
  ui::SetDlgItemText(hwnd(), IDC_STATIONS_COUNT, count_);
}

void StationingPage::ShowResults() {
  const auto kind = static_cast<std::size_t>(stationing_.way.kind());
  const auto show = [&](common::UnitBox* box, std::optional<double> metres) {
    com::Variant value;
    if (metres) session_->units.ConvertUI2SI(com::Variant(*metres), voskSurveyUOMLength, &value, true);
    box->Fill(common::NumberIn(value));
  };
  // A remainder needs stations, a way that forms a line and a distance that could be read. Without
  // one of them the remainder and the error have no value.
  const bool isPlaced = !stationing_.segments.empty() && stationing_.way.line() && !distance_.unreadable();
  const std::optional<double> rest = isPlaced ? std::optional(stationing_.remainder()) : std::nullopt;
  show(&length_, stationing_.way.length());
  show(&remainder_, rest);
  // Proportional stationing leaves no error: a rest of 0.5 is shown as remainder 0.5 and error 0.
  // Without a rest the error has no value either.
  show(&error_, rest && stationing_.proportional ? 0 : rest);
  std::u16string way = kWays[kind] ? os::Text(kWays[kind]) : std::u16string();
  // A reason to pick again goes before the note about the end of the way, and that one before the
  // name of the kind of way.
  if (const std::u16string why = stationing_.WhyPickAgain(); !why.empty()) {
    way = why;
  } else if (rest && stationing_.GoesBeyondWay()) {
    way = os::Text(IDS_STATIONS_BEYOND_END);  // kept for a line that goes on
  }
  ui::SetDlgItemText(hwnd(), IDC_STATIONS_WAY, way);
  ui::SendMessage(Item(IDC_STATIONS_WAY_ICON), ui::STM_SETICON, kinds_[kind]);
  for (const int id : {IDC_STATIONS_WAY, IDC_STATIONS_WAY_ICON})
    ui::ShowWindow(Item(id), kWays[kind] ? ui::SW_SHOWNA : ui::SW_HIDE);
  // Show, SaveRow and Computed all end in this method, so whoever passed the callback hears of
  // each of them.
  changed_();
}

void StationingPage::Typed() {
  SetTyping(true);
  session_->owner->StateChanged(true);
}

// What the list has refused doesn't call back who has gone on: he types there already. All waits until it is
// mended.
void StationingPage::Left() {
  if (!list_.IsOpen()) Commit();
}

// What waits above the list stays.
bool StationingPage::UndoTypedRow() {
  // A changed row is stored, and false then says that nothing was taken back here. True means that
  // the row couldn't be stored or, below, that the typed text was forgotten.
  if (list_.IsChanged()) return !list_.Store();  // its station has been changed in memory
  stationing_.ForgetTyped();
  list_.Read();
  return true;
}

// ---- choosing

void StationingPage::OnCommand(int id, int code) {
  switch (id) {
    case IDC_STATIONS_TYPE:
      if (code == ui::CBN_SETFOCUS) SetContext(kType);
      // The combo box counts from 0, the types from 1.
      if (code == ui::CBN_SELCHANGE) ChooseType(ui::Choices(Item(id)).Selected() + 1);
      break;
    case IDC_STATIONS_PLACE:
      if (code == ui::CBN_SETFOCUS) SetContext(kPlaceBy);
      if (code == ui::CBN_SELCHANGE)
        ChoosePlaceBy(static_cast<SegmentType>(ui::Choices(Item(id)).SelectedData(1)));
      break;
    case IDC_STATIONS_COUNT:
      if (code == ui::EN_SETFOCUS) SetContext(kCount);
      if (code == ui::EN_CHANGE && !busy_) Typed();
      if (code == ui::EN_KILLFOCUS) Left();
      break;
    case IDC_STATIONS_PROPORTION:
      if (code != ui::BN_CLICKED || IsReadOnly()) break;
      // The tick is read before Commit, which can save a step and show the form again with the
      // former value.
      if (const bool chosen = ui::IsChecked(Item(id)); Commit()) {
        stationing_.proportional = chosen;
        Save(IDS_STORE_PROPORTION);
      }
      // If Commit has failed, this puts the former tick back. The same goes for a save that
      // failed.
      ui::Check(Item(id), stationing_.proportional);
      break;
    default:
      ToolPage::OnCommand(id, code);
  }
}

void StationingPage::ChooseType(int type) {
  if (IsReadOnly() || type == stationing_.type) return;
  if (!Commit()) {
    ui::Choices(Item(IDC_STATIONS_TYPE)).Select(stationing_.type - 1);
    return;
  }
  stationing_.ChangeType(type);
  distance_.Forget();
  // Even stations return to the count that is remembered for them. If there is none, or the user
  // declines that many, the stations are fitted to the line with their present number.
  if (!stationing_.IsEven() || !stationing_.evenCount || !Refill(stationing_.evenCount)) RefillAlongWay();
  Save(IDS_STORE_TYPE);
}

// The number in the field is of another kind then.
void StationingPage::ChoosePlaceBy(SegmentType type) {
  if (IsReadOnly() || type == stationing_.placeBy) return;
  if (!Commit()) {
    ui::Choices(Item(IDC_STATIONS_PLACE)).SelectData(stationing_.placeBy);
    return;
  }
  // This compares with the former type, so it must come before placeBy changes. With the same kind
  // of unit the distance is kept.
  if (UnitOf(type) != UnitOf(stationing_.placeBy)) stationing_.distance = {};
  stationing_.placeBy = type;
  RefillAlongWay();
  Save(IDS_STORE_SEGMENT_TYPE);
}

// ---- taking over what was typed

StationingPage::Taken StationingPage::TakeEnd(Field field) {
  // Nothing typed means nothing to take. Otherwise the name is looked up, compared with the
  // present end, checked, given a coordinate if it needs one, and only then made the end.
  if (!box(field).typed()) return Taken::kNothing;
  const com::Ref<ISurveyObject> named = box(field).Existing();
  // The box isn't told to forget its text here, so it still counts as typed: KeepsTyped reports
  // it, and the next Store looks for the name again.
  if (!named && !box(field).name().empty()) {  // nobody has this name (yet): the next step has no point here
    end(field).Reset();
    return Taken::kNothing;
  }
  box(field).Forget();
  if (!end(field)) end(field) = stationing_.StoredEnd(end(field));  // there was such a name before
  // An emptied box is the same as before only if there was no end. Emptying it while there was one
  // goes on and takes the point out.
  const bool isSame = named ? end(field) && common::IsSameSurveyObject(named, end(field)) : !end(field);
  // The same point still goes on if it has no coordinate, so that it can get one below.
  if (isSame && (!named || session_->HasCoordinate(named))) {
    box(field).Fill(session_->points(), session_->survey(), end(field));
    return Taken::kNothing;
  }
  if (named && !stationing_.Accepts(named, end(field))) {
    box(field).Fill(session_->points(), session_->survey(), end(field));
    ui::FocusControl(Item(field == kFrom ? IDC_STATIONS_FROM : IDC_STATIONS_TO));
    return Taken::kRefused;
  }
  // After a failure all has been read again, so Store has to stop at once and leave stationing_ as
  // it now is.
  if (named && !session_->GiveCoordinate(named, IDS_STATION_AND_OFFSET)) return Taken::kLost;
  end(field) = named;
  stationing_.EndsTyped();
  RefillAlongWay();
  return Taken::kChange;
}

// The text is compared with what was shown before its digits are checked, since a formatted number
// may hold separators.
StationingPage::Taken StationingPage::TakeCount() {
  const std::u16string text = ui::GetDlgItemText(hwnd(), IDC_STATIONS_COUNT);
  // A double takes digits without end and doesn't overflow as an int would. A count of thirty
  // digits arrives in TakesMany as a large number and is turned down there.
  double count = 0;  // of any length
  if (text == count_) return Taken::kNothing;
  const auto isDigit = [](char16_t digit) { return digit >= u'0' && digit <= u'9'; };
  // For "12" the count goes from 1 to 10 * 1 + 2 = 12. An empty text passes, too, and means 0
  // stations.
  if (std::ranges::all_of(text, isDigit)) {
    for (const char16_t digit : text) count = 10 * count + (digit - u'0');
    if (count == static_cast<double>(stationing_.segments.size())) return Taken::kNothing;
    if (Refill(count)) return Taken::kChange;
    // The field and count_ are emptied together, so leaving the field empty counts as no change.
    count_.clear();
    ui::SetDlgItemText(hwnd(), IDC_STATIONS_COUNT, count_);
  }
  return CallBack(IDC_STATIONS_COUNT);
}

StationingPage::Taken StationingPage::TakeDistance() {
  std::optional<double> value;
  // Kept for the case that the user declines the number of stations which the new distance leads
  // to.
  const com::Variant before = stationing_.distance;
  if (!distance_.typed()) return Taken::kNothing;
  const bool isAnother = distance_.Read(&value);
  // An unreadable distance doesn't stop the other fields from being stored. KeepsTyped goes on
  // reporting it.
  if (distance_.unreadable()) {
    distance_.ForgetShown();
    return Taken::kNothing;
  }
  if (isAnother) stationing_.distance = stationing_.FromUI(value, UnitOf(stationing_.placeBy));
  // CountFixed is asked after the new distance is set, because it counts with that one.
  const int count = stationing_.CountFixed();
  // The same one again is meant for a line that has another length now.
  if (!isAnother && count <= std::ssize(stationing_.segments) && !stationing_.GoesBeyondWay())
    return Taken::kNothing;
  if (Refill(count)) return Taken::kChange;
  stationing_.distance = before;  // the stations keep it
  distance_.Fill(0);
  return CallBack(IDC_STATIONS_DISTANCE);
}

// Another number is typed then. An undo takes back only that.
StationingPage::Taken StationingPage::CallBack(int number) {
  ui::FocusControl(Item(number));
  SetTyping(true);
  return Taken::kRefused;
}

// Takes the ends before the count and the distance, since the number of stations follows from the
// line. All changes become one step, named after the last of them: a new start and a new count are
// saved as a change of the count. A refusal lets the other fields be taken but makes the result
// false; a loss ends it at once.
bool StationingPage::Store() {
  if (list_.IsOpen() && !list_.Store()) return false;  // the list is filled again when its line changes
  int step = 0;
  bool refused = false;
  const auto take = [&](Taken taken, int text) {
    if (taken == Taken::kChange) step = text;
    refused = refused || taken == Taken::kRefused;
    return taken != Taken::kLost;
  };
  const auto takeTo = [&] { return take(TakeEnd(kTo), IDS_STORE_TO_POINT); };
  // Both may have waited: the line goes on from its former end, which the second one has to leave first.
  const com::Ref<ISurveyObject> from = box(kFrom).typed() ? box(kFrom).Existing() : nullptr;
  if (from && stationing_.to && common::IsSameSurveyObject(from, stationing_.to) && !takeTo()) return false;
  if (!take(TakeEnd(kFrom), IDS_STORE_FROM_POINT) || !takeTo() ||
      !take(TakeCount(), IDS_STORE_SEGMENT_COUNT) || !take(TakeDistance(), IDS_STORE_SEGMENT_VALUE))
    return false;
  const auto unknown = std::ranges::find_if(ends_, &common::PointBox::typed);
  session_->TellUnknown(unknown != ends_.end() ? unknown->name() : std::u16string());
  if (step && !Save(step)) return false;
  // Save has shown the form again. Without a step the numbers are put right here: "007" with 7
  // stations is no change but becomes "7".
  if (!step && !refused) ShowNumbers();  // one that was refused has been left
  const bool stored = list_.Store();
  // A name that nobody has was reported by TellUnknown above. This call is left out when just such
  // a name waits.
  if (!KeepsTyped() || distance_.unreadable()) session_->owner->TypedWaits(KeepsTyped());
  return stored && !refused;
}

bool StationingPage::KeepsTyped() const {
  return distance_.unreadable() || std::ranges::any_of(ends_, &common::PointBox::typed);
}

void StationingPage::Computed() {
  stationing_.ReadResults();
  list_.Refresh();
  ShowResults();
}

// More measurements are seldom meant when there are many, and never more than a computation takes in
// reasonable time.
bool StationingPage::Refill(double count) {
  // Only growth is questioned: from 50 to 20 stations goes through, from 5 to 20 asks.
  const bool grows = count > static_cast<double>(stationing_.segments.size());
  if (grows && !TakesMany(count)) return false;
  // The number fits an int: it is at most 10,000 or no more than the stations that exist.
  stationing_.Fill(static_cast<int>(count));
  return true;
}

// Up to 10 pass without a word, 11 to 10,000 need a Yes, with No as the preset button, and 10,001
// is refused.
bool StationingPage::TakesMany(double count) const {
  constexpr int kMany = 10, kMost = 10'000;
  if (count > kMost) {
    ui::MessageBox(hwnd(),
                   common::FilledText(IDS_TOO_MANY_SEGMENTS, {common::FormatLocaleNumber(count, 0),
                                                              common::FormatLocaleNumber(kMost, 0)}),
                   os::Text(IDS_MANY_SEGMENTS_CAPTION), ui::MB_ICONWARNING);
    return false;
  }
  return count <= kMany ||
         ui::MessageBox(hwnd(), common::FilledText(IDS_MANY_SEGMENTS, {common::FormatLocaleNumber(count, 0)}),
                        os::Text(IDS_MANY_SEGMENTS_CAPTION),
                        ui::MB_YESNO | ui::MB_ICONQUESTION | ui::MB_DEFBUTTON2) == ui::IDYES;
}

// Fits the stations to a line, type or distance that has changed. Even stations keep their number
// and fixed ones are counted anew; variable ones stay as they are. atLeast keeps the list from
// getting shorter than that: 8 counted and 10 asked for gives 10.
void StationingPage::RefillAlongWay(int atLeast) {
  if (stationing_.IsVariable() || distance_.unreadable()) return;
  const int count =
      stationing_.IsEven() ? static_cast<int>(stationing_.segments.size()) : stationing_.CountFixed();
  // If the user declines the number, the stations stay and the distance is taken from them
  // instead.
  if (count > 0 && !Refill(std::max(count, atLeast))) stationing_.TakeDistanceOfSegments();
}

// A new one without an end has nothing to keep yet.
bool StationingPage::Save(int step) {
  const bool isNew = common::GetSurveyObjectPersistState(session_->computation) == common::PersistState::kNew;
  if ((!isNew || stationing_.from || stationing_.to) && !SaveStations(step)) return false;
  Show();
  return true;
}

bool StationingPage::SaveRow(int step) {
  // Show would read the list again while it is storing its row, so just the results are shown.
  if (!SaveStations(step)) return false;
  ShowResults();
  return true;
}

// ---- the map

bool StationingPage::TakeFeature(const Pointer& pointer) {
  const com::Ref<IHostFeature> feature =
      pointer.feature ? pointer.feature : FeatureAt(session_->editor, pointer.onMap);
  if (!feature) return false;
  Stretch stretch;
  com::Ref<IHostApplication> application;
  com::Ref<common::EditedSurveys> surveys;
  const com::Ref<ISurveyDataset> dataset = common::DatasetOf(session_->computation);
  session_->editor->get_Parent(application.Out());
  if (FAILED(com::Create(&surveys, application, std::function<void()>()))) return false;
  const com::Ref<ISurveyDataset> linked = surveys->RelatedTo(feature.get());
  surveys->Forget();
  // Numbers of another dataset's points would find any here.
  if (!com::SameObject(linked, dataset)) {
    ui::MessageBox(hwnd(), os::Text(IDS_OTHER_DATASET), os::Text(IDS_STATION_AND_OFFSET_TOOL),
                   ui::MB_ICONWARNING);
    return false;
  }
  const common::SurveyPlane plane(session_->survey());
  // S_FALSE counts as not picked, too, so a plain FAILED check wouldn't do.
  if (stationing_.way.Add(plane, feature, pointer.onMap, pointer.shift, &stretch) != S_OK) return false;
  // An ID of 0 or less stands for no point; the end is left empty then.
  const auto pointOf = [&](int32_t id) {
    com::Ref<ISurveyPoint> point;
    const auto points = dataset.As<ISurveyPointContainer>();
    if (id > 0 && points) points->get_Point(id, point.Out());
    return point.As<ISurveyObject>();
  };
  // As soon as the features form a line, both ends come from it. Until then a click sets just the
  // end whose field has the focus.
  if (stationing_.way.line()) {
    const auto [first, last] = stationing_.way.ends();
    stationing_.from = pointOf(first);
    stationing_.to = pointOf(last);
  } else if (context() == kFrom) {
    // The other side of the stretch stands in where this one has no point: from 0 and to 7 make
    // point 7 the start.
    stationing_.from = pointOf(stretch.from > 0 ? stretch.from : stretch.to);
  } else {
    stationing_.to = pointOf(stretch.to > 0 ? stretch.to : stretch.from);
  }
  return true;
}

// A feature may hang on points of other projects. What was picked outlasts the steps that store coordinates.
bool StationingPage::GiveEndsCoordinates() {
  const PickedWay way = stationing_.way;
  const com::Ref<ISurveyObject> from = stationing_.from, to = stationing_.to;
  for (const auto& end : {from, to}) {
    // On a failure the copies aren't put back, so what has been read in the meantime stays.
    if (end && !session_->GiveCoordinate(end, IDS_STATION_AND_OFFSET)) return false;
  }
  stationing_.way = way;
  stationing_.from = from;
  stationing_.to = to;
  return true;
}

// Typing goes on after a click that nothing needs.
void StationingPage::Press(const Pointer& pointer) {
  if (!Commit()) return;
  // Relies on kFrom and kTo being the first two fields: a click on the start leads to the end, one
  // on the end to the type. With Shift the context stays, so that more can be picked for the same
  // end.
  if (context() <= kTo && TakeClicked(static_cast<Field>(context()), pointer) && !pointer.shift)
    SetContext(context() + 1);
  if (session_->computation) FocusContext();  // else a question led to another form
}

bool StationingPage::TakeClicked(Field field, const Pointer& pointer) {
  const WayKind before = stationing_.way.kind();
  int named = 0;  // up to the last station that has a point
  if (pointer.point) {
    if (!stationing_.Accepts(pointer.point, end(field)) ||
        !session_->GiveCoordinate(pointer.point, IDS_STATION_AND_OFFSET))
      return false;
    box(field).Forget();
    end(field) = pointer.point;
    // A clicked point replaces the features that were picked; the line is then given by its two
    // ends.
    stationing_.way.Clear();
    stationing_.EndsTyped();
  } else if (TakeFeature(pointer)) {
    for (common::PointBox& end : ends_) end.Forget();
    if (!GiveEndsCoordinates()) return false;
    // With points at stations 2 and 5 of 8, named becomes 5, and a shorter way can't drop the
    // fifth station.
    for (int i = 0; i < std::ssize(stationing_.segments); ++i) {
      if (stationing_.segments[i]->point) named = i + 1;
    }
  } else {
    return false;
  }
  stationing_.WayChanged(before);
  RefillAlongWay(named);  // the line may go on with the next click
  return Save(field == kFrom ? IDS_STORE_FROM_POINT : IDS_STORE_TO_POINT);
}

}  // namespace linecraft
