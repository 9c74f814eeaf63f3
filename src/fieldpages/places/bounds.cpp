/*
 * Works out the four bounds of an extent and keeps them in step with four edit fields. Bounds::Of
 * finds the starting values, and BoundsFields::Show rounds them for the screen and remembers what
 * it showed. When a field loses the focus, or when Read is called, ReadField compares its content
 * with the remembered value and passes real changes to Bounds::Change, which may move the opposite
 * bound too. Attach has to come first, since the other methods of BoundsFields need the dialog and
 * its edit controls.
 */
#include "fieldpages/places/bounds.h"

#include <algorithm>
#include <cmath>

#include "com/text.h"
#include "com/variant.h"
#include "fieldpages/resource_ids.h"
#include "os/resources.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/dialog.h"

namespace fieldpages {

namespace {

constexpr double kUnknownRange = 10000;
constexpr double kProjectedRange = 1e8;  // wider than the earth, and still exact to a hair's breadth
// In the order of Bounds::Side, so that a position here is also a side.
constexpr std::array<int, 4> kFieldIds = {IDC_XMIN, IDC_XMAX, IDC_YMIN, IDC_YMAX};

}  // namespace

// ---- values

void Bounds::Change(Side side, double value) {
  const bool isMin = side == kXMin || side == kYMin;
  double& own = values[side];
  // The enum puts each minimum right before its maximum, so the partner is always a neighbour.
  double& partner = values[isMin ? side + 1 : side - 1];
  const double size = std::fabs(partner - own);
  const double direction = isMin ? 1 : -1;  // towards the partner
  own = value;
  if (std::isnan(own)) {
    // An emptied field gets its old value back, worked out from the partner: with 10 to 30,
    // clearing the minimum gives 30 - 20 = 10.
    own = partner - direction * size;
  } else if (direction * own >= direction * partner) {
    // With 10 to 30, a minimum of 50 moves the maximum to 70, and a maximum of 5 moves the minimum
    // to -15. Equal bounds count as crossed too.
    partner = own + direction * size;
  }
}

bool Bounds::IsEmpty() const {
  return std::all_of(values.begin(), values.end(), [](double value) { return std::isnan(value); });
}

// Comparisons with NaN are false, so a single missing bound is enough to make this false.
bool Bounds::IsValid() const { return values[kXMin] < values[kXMax] && values[kYMin] < values[kYMax]; }

Bounds Bounds::Of(IHostSpatialReference* reference, IHostEnvelope* extent) {
  Bounds bounds;
  auto& [xMin, xMax, yMin, yMax] = bounds.values;
  VARIANT_BOOL empty = VARIANT_TRUE;
  if (extent && SUCCEEDED(extent->get_IsEmpty(&empty)) && !empty) {
    // QueryCoords takes both minimums first, unlike GetDomain below and the order of values.
    extent->QueryCoords(&xMin, &yMin, &xMax, &yMax);
    return bounds;
  }
  const bool hasDomain = reference && SUCCEEDED(reference->GetDomain(&xMin, &xMax, &yMin, &yMax));
  double width = 0, height = 0;
  const auto world = com::Query<IHostGeographicExtent>(reference);
  if (world && SUCCEEDED(world->GetWorldExtent(&width, &height))) {
    if (!hasDomain) bounds.values = {-width, width, -height, height};
    // Cuts the domain down to the world: with a width of 180, a domain from -400 to 400 becomes
    // -180 to 180. Without a domain the values were just set to the world itself, and these lines
    // change nothing.
    xMin = std::max(xMin, -width);
    xMax = std::min(xMax, width);
    yMin = std::max(yMin, -height);
    yMax = std::min(yMax, height);
  } else if (!hasDomain) {
    const double range =
        com::Query<IHostProjectedCoordinateSystem>(reference) ? kProjectedRange : kUnknownRange;
    bounds.values = {-range, range, -range, range};
  }
  return bounds;
}

HRESULT Bounds::WriteTo(IHostEnvelope* extent) const {
  return extent->PutCoords(values[kXMin], values[kYMin], values[kXMax], values[kYMax]);
}

int DecimalsOf(IHostSpatialReference* reference) {
  double x = 0, y = 0, steps = 0;
  if (!reference || FAILED(reference->GetFalseOriginAndUnits(&x, &y, &steps))) return 4;
  int digits = 0;
  // Counts the divisions by ten until no more than 1 is left, and one fewer is the result: 1000
  // steps per unit take three divisions and give 2 decimals. With 1 step or fewer the result is 0.
  for (; steps > 1; steps /= 10) ++digits;
  return std::max(digits - 1, 0);
}

// ---- fields

void BoundsFields::Attach(ui::HWND dialog) {
  dialog_ = dialog;
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    fields_[i] = {.edit = common::NumberEdit(ui::GetDlgItem(dialog, kFieldIds[i]), true)};
  }
}

void BoundsFields::Show(const Bounds& bounds, IHostSpatialReference* reference) {
  decimals_ = DecimalsOf(reference);
  for (int side = 0; side < 4; ++side) ShowField(static_cast<Bounds::Side>(side), bounds);
  ShowLabels(reference);
}

void BoundsFields::ShowField(Bounds::Side side, const Bounds& bounds) {
  const double scale = std::pow(10.0, decimals_), value = bounds.values[side];
  Field& field = fields_[side];
  // From 1e15 on, scaled values come close to the limit up to which a double holds every whole
  // number, so rounding is left out. NaN fails the comparison as well and stays NaN.
  field.shown = std::fabs(value) * scale < 1e15 ? std::round(value * scale) / scale : value;
  // Setting the text triggers EN_CHANGE, which OnCommand must not take for typing by the user.
  showing_ = true;
  field.edit.Show(field.shown);
  showing_ = false;
}

void BoundsFields::ShowLabels(IHostSpatialReference* reference) {
  com::Ref<IHostUnit> unit;
  com::String name;
  const auto geographic = com::Query<IHostGeographicCoordinateSystem>(reference);
  const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference);
  if (geographic) geographic->get_CoordinateUnit(unit.Out());
  if (projected) projected->get_CoordinateUnit(unit.Out());
  // The full name stands in when the unit has no abbreviation; without a unit the labels are
  // emptied.
  if (unit && (FAILED(unit->get_Abbreviation(name.Out())) || name.empty())) unit->get_Name(name.Out());
  const os::Resources& texts = os::ModuleResources();
  ui::SetDlgItemText(dialog_, IDC_X_LABEL, texts.String(geographic ? IDS_LONGITUDE : IDS_EASTING));
  ui::SetDlgItemText(dialog_, IDC_Y_LABEL, texts.String(geographic ? IDS_LATITUDE : IDS_NORTHING));
  for (const int id : {IDC_X_UNIT, IDC_Y_UNIT}) ui::SetDlgItemText(dialog_, id, name);
}

void BoundsFields::SetReadOnly(bool readOnly) {
  for (const int id : kFieldIds) ui::SendMessage(ui::GetDlgItem(dialog_, id), ui::EM_SETREADONLY, readOnly);
}

bool BoundsFields::OnCommand(int id, int code, Bounds* bounds) {
  const auto place = std::find(kFieldIds.begin(), kFieldIds.end(), id);
  if (place == kFieldIds.end() || showing_) return false;
  // The flag was set when another field lost the focus; exchange uses it up, so the text is
  // selected once per move.
  if (code == ui::EN_SETFOCUS && std::exchange(selectAll_, false))
    ui::SelectAllText(ui::GetDlgItem(dialog_, id));
  if (code == ui::EN_KILLFOCUS) {
    selectAll_ = true;
    ReadField(static_cast<Bounds::Side>(place - kFieldIds.begin()), bounds);
  }
  // Only typing counts as a change. A bound that moves on leaving a field was preceded by typing,
  // which has already been reported.
  return code == ui::EN_CHANGE;
}

bool BoundsFields::Read(Bounds* bounds) {
  for (int side = 0; side < 4; ++side) {
    if (!ReadField(static_cast<Bounds::Side>(side), bounds)) return false;
  }
  return true;
}

// A field left as it was shown leaves its bound alone: the screen has fewer digits.
bool BoundsFields::ReadField(Bounds::Side side, Bounds* bounds) {
  Field& field = fields_[side];
  com::Variant typed;
  const auto content = field.edit.GetValue(&typed);
  if (content == common::NumberEdit::Content::Begun || content == common::NumberEdit::Content::Bad) {
    const os::Resources& texts = os::ModuleResources();
    // The last good value goes back before the message box takes the focus, so that reading the
    // field again finds a number.
    ShowField(side, *bounds);
    ui::MessageBox(dialog_, texts.String(IDS_NO_NUMBER), texts.String(IDS_CATALOG),
                   ui::MB_OK | ui::MB_ICONWARNING);
    ui::SetFocus(ui::GetDlgItem(dialog_, kFieldIds[side]));
    return false;
  }
  const double value = content == common::NumberEdit::Content::Number ? typed.dblVal : Bounds::kNone;
  // NaN is never equal to itself, so a field that was empty and still is needs its own test.
  if (value == field.shown || (std::isnan(value) && std::isnan(field.shown))) return true;
  bounds->Change(side, value);
  // Change may have moved the partner or restored the typed bound, so both fields of the pair are
  // shown again.
  const int first = side < Bounds::kYMin ? Bounds::kXMin : Bounds::kYMin;
  ShowField(static_cast<Bounds::Side>(first), *bounds);
  ShowField(static_cast<Bounds::Side>(first + 1), *bounds);
  return true;
}

}  // namespace fieldpages
