/*
 * Three dialogs for labels: the offsets and angle at points, the position along lines, and a list
 * of the values in a field. The two for placement load a position object into their controls and
 * write it back on OK, provided that the numbers can be read; otherwise they stay open. Tables of
 * getters and setters link properties to controls or list rows, so loading and storing share one
 * order. The list of values draws on an enumerator that is kept between batches.
 */
#include "layerpages/labels/label_dialogs.h"

#include "com/text.h"
#include "common/objects/where_clause.h"
#include "layerpages/numbers.h"
#include "ui/controls/controls.h"
#include "ui/drawing/resource_picture.h"

namespace layerpages {

using com::Ref;

// ---- points

namespace {

// Ties a control to the property it edits, so that loading and storing can run over the same
// table.
struct PointValue {
  int control;
  HRESULT (IPointTextPosition::*get)(double*);
  HRESULT (IPointTextPosition::*put)(double);
};
// The row here is also the index into fields_ and into the values read on OK, so fields_ needs at
// least as many entries.
constexpr PointValue kPointValues[] = {
    {IDC_X_OFFSET, &IPointTextPosition::get_XOffset, &IPointTextPosition::put_XOffset},
    {IDC_Y_OFFSET, &IPointTextPosition::get_YOffset, &IPointTextPosition::put_YOffset},
    {IDC_ANGLE, &IPointTextPosition::get_Angle, &IPointTextPosition::put_Angle},
};

}  // namespace

PointPlacementDialog::PointPlacementDialog(IPointTextPosition* position)
    : Dialog(IDD_POINT_PLACEMENT), position_(position) {}

bool PointPlacementDialog::OnInitDialog() {
  common::NumberEdit* field = fields_;
  for (const PointValue& each : kPointValues) {
    double value = 0;
    const auto get = each.get;
    (position_.get()->*get)(&value);
    *field = common::NumberEdit(Item(each.control));
    (field++)->Show(value, 2);
  }
  return true;
}

void PointPlacementDialog::OnCommand(int id, int code) {
  double values[std::size(kPointValues)] = {};
  if (id == ui::IDOK) {
    // The numbers are all read before the first is put, so a bad angle leaves the offsets unstored
    // too. Returning here keeps OK from Dialog, and the dialog stays open.
    for (std::size_t i = 0; i < std::size(values); ++i) {
      if (!ReadNumber(fields_[i], Item(kPointValues[i].control), &values[i])) return;
    }
    const double* value = values;
    for (const PointValue& each : kPointValues) {
      const auto put = each.put;
      (position_.get()->*put)(*value++);
    }
  }
  Dialog::OnCommand(id, code);
}

// ---- lines

namespace {

using Position = IHostLineLabelPosition;
// One yes-or-no property of a line position. If its getter fails, it counts as off.
struct Flag {
  HRESULT (Position::*get)(VARIANT_BOOL*);
  HRESULT (Position::*put)(VARIANT_BOOL);
  bool Is(Position* position) const {
    VARIANT_BOOL on = VARIANT_FALSE;
    return SUCCEEDED((position->*get)(&on)) && on;
  }
  void Put(Position* position, bool on) const { (position->*put)(on ? VARIANT_TRUE : VARIANT_FALSE); }
};

// By orientation: as the line runs, as the page lies.
constexpr Flag kAbove[] = {{&Position::get_AboveLine, &Position::put_AboveLine},
                           {&Position::get_AbovePage, &Position::put_AbovePage}};
constexpr Flag kBelow[] = {{&Position::get_BelowLine, &Position::put_BelowLine},
                           {&Position::get_BelowPage, &Position::put_BelowPage}};
constexpr Flag kCentred = {&Position::get_OnTop, &Position::put_OnTop};
// As the rows of their lists.
constexpr Flag kPlaces[] = {{&Position::get_AtMiddle, &Position::put_AtMiddle},
                            {&Position::get_AtStart, &Position::put_AtStart},
                            {&Position::get_AtEnd, &Position::put_AtEnd}};
constexpr Flag kDirections[] = {{&Position::get_Along, &Position::put_Along},
                                {&Position::get_Horizontal, &Position::put_Horizontal},
                                {&Position::get_Perpendicular, &Position::put_Perpendicular}};

// The row of the flag that is on. Without one it is row 0, and of several the last wins: start and
// end together give 2.
template <std::size_t N>
int Chosen(const Flag (&flags)[N], Position* position) {
  int chosen = 0;
  for (std::size_t i = 0; i < N; ++i) {
    if (flags[i].Is(position)) chosen = static_cast<int>(i);
  }
  return chosen;
}
// Turns one flag on and the others off, so that no earlier choice remains. A row of -1 turns them
// all off.
template <std::size_t N>
void Choose(const Flag (&flags)[N], Position* position, int chosen) {
  for (std::size_t i = 0; i < N; ++i) flags[i].Put(position, static_cast<int>(i) == chosen);
}

}  // namespace

LinePlacementDialog::LinePlacementDialog(IHostLabelPlacement* placement)
    : Dialog(IDD_LINE_PLACEMENT),
      placement_(placement),
      pictures_{ui::LoadBitmap(IDB_AS_LINE), ui::LoadBitmap(IDB_AS_PAGE)} {}

LinePlacementDialog::~LinePlacementDialog() {
  // The constructor loaded these bitmaps and the dialog owns them; the picture control merely
  // shows them.
  for (const ui::HBITMAP picture : pictures_) ui::DeleteObject(picture);
}

bool LinePlacementDialog::OnInitDialog() {
  const os::Resources& texts = os::ModuleResources();
  Ref<Position> position;
  double offset = 0;
  if (FAILED(placement_->get_LinePosition(position.Out())) || !position) return true;
  const auto fill = [&](int control, std::initializer_list<int> rows, int selected) {
    ui::Choices list(Item(control));
    for (const int text : rows) list.Add(texts.String(text));
    list.Select(selected);
  };
  // Two choices are read from five flags. BelowPage alone gives below and the row for the page. If
  // several are on, centred goes before below and below before above; with none it is above, as
  // the line runs.
  const bool byPage = kAbove[1].Is(position) || kBelow[1].Is(position);
  const bool below = kBelow[0].Is(position) || kBelow[1].Is(position);
  ui::Check(Item(kCentred.Is(position) ? IDC_CENTRED : below ? IDC_BELOW : IDC_ABOVE));
  fill(IDC_ORIENTATION, {IDS_AS_LINE, IDS_AS_PAGE}, byPage ? 1 : 0);
  // The picture follows the selected row, so the list has to be filled first.
  ShowOrientation();
  fill(IDC_PLACE, {IDS_MIDDLE, IDS_START, IDS_END}, Chosen(kPlaces, position));
  fill(IDC_DIRECTION, {IDS_ALONG, IDS_HORIZONTAL, IDS_PERPENDICULAR}, Chosen(kDirections, position));
  placement_->get_LineOffset(&offset);
  offset_ = common::NumberEdit(Item(IDC_OFFSET));
  offset_.Show(offset, 2);
  return true;
}

void LinePlacementDialog::ShowOrientation() {
  const bool byPage = ui::Choices(Item(IDC_ORIENTATION)).Selected() == 1;
  ui::SendMessage(Item(IDC_ORIENTATION_PICTURE), ui::STM_SETIMAGE, ui::IMAGE_BITMAP,
                  static_cast<ui::LPARAM>(pictures_[byPage ? 1 : 0]));
}

bool LinePlacementDialog::Store() {
  Ref<Position> position;
  double offset = 0;
  if (FAILED(placement_->get_LinePosition(position.Out())) || !position) return true;
  // The offset is read before the first put, so a refused one leaves the position unchanged.
  if (!ReadNumber(offset_, Item(IDC_OFFSET), &offset)) return false;
  const auto selected = [&](int list) { return ui::Choices(Item(list)).Selected(); };
  const int orientation = selected(IDC_ORIENTATION);
  // With below checked and row 1 selected, BelowPage is turned on and the other three flags off.
  // With centred checked, all four go off.
  for (int i = 0; i < 2; ++i) {
    kAbove[i].Put(position, ui::IsChecked(Item(IDC_ABOVE)) && i == orientation);
    kBelow[i].Put(position, ui::IsChecked(Item(IDC_BELOW)) && i == orientation);
  }
  kCentred.Put(position, ui::IsChecked(Item(IDC_CENTRED)));
  Choose(kPlaces, position, selected(IDC_PLACE));
  Choose(kDirections, position, selected(IDC_DIRECTION));
  placement_->put_LineOffset(offset);
  // Handing the position back makes the changes count even if get_LinePosition gave out a copy.
  placement_->putref_LinePosition(position);
  return true;
}

void LinePlacementDialog::OnCommand(int id, int code) {
  if (id == IDC_ORIENTATION && code == ui::CBN_SELCHANGE) ShowOrientation();
  // OK reaches Dialog only after Store has succeeded, so a refused offset keeps the dialog open.
  // Other commands pass without storing.
  if (id != ui::IDOK || Store()) Dialog::OnCommand(id, code);
}

// ---- values

LabelValuesDialog::LabelValuesDialog(ISurveyClass* surveyClass, std::u16string field)
    : Dialog(IDD_LABEL_VALUES), class_(surveyClass), field_(std::move(field)) {}

bool LabelValuesDialog::OnInitDialog() {
  constexpr int kFirst = 50;
  int32_t index = -1;
  const auto schema = class_.As<ISchema>();
  // Without a schema or a matching field values_ stays null and the list empty. Show allows for
  // that: it skips its loop and disables both buttons.
  if (!schema || FAILED(schema->FindField(com::String(field_).get(), &index)) || index < 0) return true;
  const auto values = com::Make<common::FieldValueEnumerator>();
  values->AddSource(class_, nullptr, index);
  values_ = values;
  Show(kFirst);
  return true;
}

// Adds at most the given number of further values, or the whole rest if it is negative. The
// enumerator keeps its place: after the first 50, the next call brings values 51 to 100.
void LabelValuesDialog::Show(int most) {
  ui::Choices list(Item(IDC_VALUES));
  com::String text;
  bool more = false;
  for (int i = 0; values_ && (most < 0 || i < most); ++i) {
    // This records whether the last fetch gave a value, not whether another follows. With exactly
    // 50 values the buttons stay enabled after the first batch, and the next click adds nothing
    // and disables them.
    more = values_->Next(text.Out()) == S_OK;
    if (!more) break;
    list.Add(text);
  }
  for (const int id : {IDC_NEXT_VALUES, IDC_ALL_VALUES}) ui::EnableWindow(Item(id), more);
}

void LabelValuesDialog::OnCommand(int id, int code) {
  if (id == IDC_NEXT_VALUES) return Show(50);
  if (id == IDC_ALL_VALUES) return Show(-1);
  // Notifications from the list itself end here; the remaining commands go to Dialog.
  if (id != IDC_VALUES) Dialog::OnCommand(id, code);
}

}  // namespace layerpages
