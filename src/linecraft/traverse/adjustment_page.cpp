/*
 * Lets the user choose how the traverse is adjusted, and shows the adjusted bearing, distance and
 * residuals of its legs along with the enclosed area. Read selects the stored method and goes on
 * to the results if the traverse has an end and a method other than none. ChooseMethod stores
 * another method through the session's Edit without touching the table, so the rows stay those of
 * the last computation until the page is read again. The area is worked out here from the shapes
 * of the legs, not taken from the computation.
 */
#include "linecraft/traverse/adjustment_page.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "common/constructions/survey_plane.h"
#include "common/objects/survey_objects.h"
#include "common/values/number_text.h"
#include "common/values/spatial_units.h"
#include "idl/host_geometry.h"
#include "reports/adjusted_legs.h"
#include "reports/values.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/hosted_control.h"

namespace linecraft {

namespace {

// A name's index serves as its item's data, which Read matches with the stored method and
// ChooseMethod casts back to it. The order must therefore be that of the enumeration's values;
// sorting the names for display would store the wrong method.
constexpr int kMethods[] = {IDS_METHOD_NONE, IDS_METHOD_CRANDALL, IDS_METHOD_TRANSIT, IDS_METHOD_COMPASS};

// In square metres, in the survey's reference. Nothing: one of the legs has no shape.
std::optional<double> AreaOf(ICOGOTraverse* traverse, IHostSpatialReference* reference) {
  com::Ref<ICOGOTraverseMeasurementSequence> legs;
  com::Ref<IHostRing> ring;
  int32_t count = 0;
  double area = 0;
  if (FAILED(com::CreateObject(CLSID_HostSingleRing, &ring)) ||
      FAILED(traverse->get_MeasSequence(legs.Out())))
    return {};
  legs->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ICOGOTraverseMeasurement> leg;
    com::Ref<IHostGeometry> shape;
    auto type = voskSurveyCOGOTraverseMeasTypeTraverse;
    VARIANT_BOOL valid = VARIANT_TRUE;
    // Measurements of another type don't bound the area, and those that can't be read are passed
    // over as well.
    if (FAILED(legs->get_Measurement(i, leg.Out())) || FAILED(leg->get_MeasurementType(&type)) ||
        type != voskSurveyCOGOTraverseMeasTypeTraverse)
      continue;
    // Only the last leg may be left out for being invalid: of five legs with an invalid fifth, the
    // ring gets four. An earlier one goes on to the shape test, where a missing shape ends it all
    // without a result.
    if (i == count - 1 && SUCCEEDED(leg->IsValid(&valid)) && !valid) continue;
    leg->get_Shape(shape.Out());
    const auto segment = shape.As<IHostSegment>();
    if (!segment || FAILED(shape->Project(reference)) || FAILED(ring.As<IHostCurve>()->AddSegment(segment)))
      return {};
  }
  if (FAILED(ring->get_Area(&area))) return {};
  const double factor = common::PlanarUnitFactor(reference);
  // The sign depends on which way round the ring runs, so it is dropped. The factor is for lengths
  // and applies twice: at 0.3048 metres to the unit, 1000 square units are about 92.9 square
  // metres.
  return std::abs(area) * factor * factor;
}

}  // namespace

AdjustmentPage::AdjustmentPage(TraverseSession* session)
    : TraversePage(session, IDD_TRAVERSE_ADJUSTMENT, {{IDC_TRAVERSE_METHOD_LABEL, IDC_TRAVERSE_METHOD}},
                   kEndPoint) {}

bool AdjustmentPage::OnInitDialog() {
  ui::Choices methods(Item(IDC_TRAVERSE_METHOD));
  for (int i = 0; i < std::ssize(kMethods); ++i) methods.Add(os::Text(kMethods[i]), i);
  results_.Connect(ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_TRAVERSE_RESULTS));
  if (results_.grid()) results_.grid()->put_ReadOnly(VARIANT_TRUE);
  results_.SetColumns({os::Text(IDS_RESULT_POINT), os::Text(IDS_ADJUSTED_BEARING),
                       os::Text(IDS_ADJUSTED_DISTANCE), os::Text(IDS_BEARING_RESIDUAL),
                       os::Text(IDS_DISTANCE_RESIDUAL)});
  return ToolForm::OnInitDialog();
}

ui::LRESULT AdjustmentPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = TraversePage::OnMessage(message, wParam, lParam);
  // The grid keeps its top left corner, and its left margin is repeated on the right and below. In
  // a client area of 400 by 300 with the grid at 10, 60, it reaches to 390 and 290. It stays at
  // least 50 wide and high, even if the page cuts it off.
  if (message == ui::WM_SIZE) {
    const ui::Rect client = ui::GetClientRect(hwnd()), at = ui::GetRectInParent(Item(IDC_TRAVERSE_RESULTS));
    ui::MoveWindow(Item(IDC_TRAVERSE_RESULTS),
                   {at.left, at.top, std::max(client.right - at.left, at.left + 50),
                    std::max(client.bottom - at.left, at.top + 50)});
  }
  return result;
}

bool AdjustmentPage::HasEnd() const {
  com::Ref<ISurveyPoint> end;
  return SUCCEEDED(session_->traverse->get_EndPoint(end.Out())) && end;
}

void AdjustmentPage::ApplyReadOnly() {
  // HasComputation has to come before HasEnd, which uses the session's traverse without asking
  // whether there is one.
  ui::EnableWindow(Item(IDC_TRAVERSE_METHOD), !IsReadOnly() && HasComputation() && HasEnd());
}

void AdjustmentPage::Clear() {
  results_.Clear();
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_AREA, {});
}

// Without an end there is nothing to adjust to.
void AdjustmentPage::Read() {
  ui::Choices methods(Item(IDC_TRAVERSE_METHOD));
  auto method = voskSurveyCOGOTraverseAdjustNone;
  session_->traverse->get_AdjustmentMethod(&method);
  // Without an end, none is shown whatever is stored. A stored value that isn't in the list leaves
  // the box without a choice.
  if (!methods.SelectData(HasEnd() ? method : voskSurveyCOGOTraverseAdjustNone)) methods.Select(-1);
  // Returns without emptying anything, and the rows below are added to what is there, so the page
  // must have been cleared before.
  if (!HasEnd() || method == voskSurveyCOGOTraverseAdjustNone) return;
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_AREA, AreaText());
  reports::Values values;
  values.Init(session_->tool->editor);
  const auto text = [](const com::Variant& value) { return common::TextFrom(value); };
  for (const reports::AdjustedLeg& leg : reports::AdjustedLegsOf(session_->traverse)) {
    com::String name;
    if (const auto point = leg.to.As<IKVPoint>()) point->get_Name(name.Out());
    results_.Add({.texts = {name.str(), text(values.Direction(reports::ToVariant(leg.bearing))),
                            text(values.Length(reports::ToVariant(leg.distance))),
                            text(values.Angle(reports::ToVariant(leg.bearingResidual))),
                            text(values.Length(reports::ToVariant(leg.distanceResidual)))}});
  }
  results_.Show();
}

std::u16string AdjustmentPage::AreaText() const {
  com::Ref<ISurveyPoint> start, end;
  com::String unit;
  int32_t decimals = 0;
  session_->traverse->get_StartPoint(start.Out());
  session_->traverse->get_EndPoint(end.Out());
  const com::Ref<IUOMFormat> format = session_->FormatOf(voskSurveyUOMLength);
  // One metre in the user's length unit, used as the factor for the area below.
  const auto perMetre = session_->ToUI(com::Variant(1.), voskSurveyUOMLength);
  if (!common::IsSameSurveyObject(start, end) || !format || !perMetre) return {};
  const auto area = AreaOf(session_->traverse, common::SurveyPlane(session_->tool->survey()).reference());
  if (!area) return {};
  format->get_Precision(&decimals);
  format->get_SubFieldUnitAbbreviation(0, unit.Out());
  // Squared, as it is a factor for lengths: in feet it is about 3.2808, so 100 square metres
  // become about 1076.39. The decimals and the unit's name are those of the length format.
  return common::FormatLocaleNumber(*area * *perMetre * *perMetre, decimals) + unit.str() + u"\u00B2";
}

void AdjustmentPage::OnCommand(int id, int code) {
  if (id != IDC_TRAVERSE_METHOD) return TraversePage::OnCommand(id, code);
  if (code == ui::CBN_SETFOCUS) SetContext(0);
  if (code == ui::CBN_SELCHANGE) ChooseMethod();
}

// Its results come with the next computation.
void AdjustmentPage::ChooseMethod() {
  const auto chosen = static_cast<voskSurveyCOGOTraverseAdjustmentMethod>(
      ui::Choices(Item(IDC_TRAVERSE_METHOD)).SelectedData(-1));
  auto method = voskSurveyCOGOTraverseAdjustNone;
  session_->traverse->get_AdjustmentMethod(&method);
  // No selection comes back as -1 and is dropped. Choosing the current method again stores
  // nothing, which spares the user an empty undo step.
  if (IsReadOnly() || int32_t{chosen} < 0 || chosen == method) return;
  session_->Edit(IDS_METHOD_CHANGED,
                 [&](ISurveyEditorSketch*) { return session_->traverse->put_AdjustmentMethod(chosen); });
}

}  // namespace linecraft
