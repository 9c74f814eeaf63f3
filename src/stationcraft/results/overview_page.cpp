/*
 * Fills a small dialog with the main figures of a computation: its orientation, the misclosure of
 * a traverse, or the position of the first setup with its deviations. The subject given to the
 * constructor picks both the dialog and the method that gathers the figures. Each of these methods
 * returns pairs of control id and finished text, which Read writes into the dialog in one place. A
 * figure that can't be had travels as an empty variant through Get and Deviation instead of
 * stopping the others.
 */
#include "stationcraft/results/overview_page.h"

#include <cmath>

#include "common/objects/survey_objects.h"
#include "common/tool_forms/result_table.h"
#include "common/values/spatial_units.h"
#include "reports/values.h"
#include "stationcraft/results/result_page.h"
#include "stationcraft/tool/setup_edits.h"

namespace stationcraft {

namespace {

int DialogOf(OverviewPage::Subject subject) {
  return subject == OverviewPage::Subject::kOrientation  ? IDD_ORIENTATION
         : subject == OverviewPage::Subject::kMisclosure ? IDD_MISCLOSURE
                                                         : IDD_POSITION;
}

// The standard deviation is m0 times the root of the cofactor: 0.002 and 2.25 give 0.003. If
// either is missing, the result is empty, not 0.
com::Variant Deviation(const com::Variant& m0, const com::Variant& q) {
  return m0.vt == VT_R8 && q.vt == VT_R8 ? com::Variant(m0.dblVal * std::sqrt(q.dblVal)) : com::Variant();
}

}  // namespace

OverviewPage::OverviewPage(StationSession* session, Subject subject)
    : StationPage(session, DialogOf(subject), {},
                  kEverything | kResults | kSetup | kActiveSetup | kSettings | kSights | kUnits),
      subject_(subject) {}

void OverviewPage::Read() {
  const Values values = subject_ == Subject::kOrientation
                            ? Orientation(IDC_ORIENTATION, IDC_ORIENTATION_DEVIATION)
                        : subject_ == Subject::kMisclosure ? Misclosure()
                                                           : Position();
  // Without results nothing is written, so the fields stay as they were.
  if (!session_->owner->HasResults()) return;
  for (const Value& value : values) ui::SetDlgItemText(hwnd(), value.control, value.text);
}

void OverviewPage::Clear() {
  for (const ui::HWND field : ui::ChildWindows(hwnd())) {
    // Labels are recognised by IDC_STATIC alone. A label with an id of its own would be emptied
    // along with the values.
    if (ui::GetDlgCtrlID(field) != ui::IDC_STATIC) ui::SetWindowText(field, {});
  }
}

// The control ids are parameters because the position dialog shows the same two figures in other
// fields. Position relies on the order of the result: orientation first, deviation second.
OverviewPage::Values OverviewPage::Orientation(int valueControl, int deviationControl) const {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto single = computation.As<ITacmoOrientation>();
  const auto traverse = computation.As<ITraverseResults>();
  reports::Values values;
  // Get returns an empty value for a null interface, so a computation without a single orientation
  // needs no branch here.
  com::Variant orientation = Get(single.get(), &ITacmoOrientation::get_Orientation),
               deviation = Get(single.get(), &ITacmoOrientation::get_StdDevOrientation);
  values.Init(session_->editor);
  if (traverse && ComputesTacheometry(computation)) {
    for (const auto& setup : SetupsOf(session_->parts)) {
      // A traverse has an orientation at every setup; the one of the active setup replaces what
      // was read above. If no setup matches, the values stay as they are.
      if (common::GetSurveyObjectIDs(setup).id != session_->activeSetup) continue;
      traverse->get_Orientation(setup.As<ICompositeMeasurement>(), orientation.Out());
      traverse->get_StdDevOrientation(setup.As<ICompositeMeasurement>(), deviation.Out());
    }
  }
  return {{valueControl, TextFrom(values.Direction(orientation))},
          {deviationControl, TextFrom(values.Angle(deviation))}};
}

// "Lateral" is the misclosure along the traverse, as in messages.
OverviewPage::Values OverviewPage::Misclosure() const {
  using R = ITraverseResults;
  const auto results = session_->computation().As<R>();
  reports::Values values;
  values.Init(session_->editor);
  const reports::CoordinateUnits units = reports::UnitsOf(common::ReferenceOf(session_->survey()));
  const auto get = [&](HRESULT (R::*member)(VARIANT*)) { return Get(results.get(), member); };
  return {{IDC_MISCLOSURE_EAST, TextFrom(values.PlanarDistance(units, get(&R::get_MisclosureEast)))},
          {IDC_MISCLOSURE_NORTH, TextFrom(values.PlanarDistance(units, get(&R::get_MisclosureNorth)))},
          {IDC_MISCLOSURE_HEIGHT, TextFrom(values.HeightDifference(get(&R::get_MisclosureHeight)))},
          {IDC_MISCLOSURE_ANGULAR, TextFrom(values.Angle(get(&R::get_MisclosureDirection)))},
          {IDC_MISCLOSURE_LINEAR, TextFrom(values.Length(get(&R::get_MisclosureDistance)))},
          {IDC_MISCLOSURE_LATERAL, TextFrom(values.Length(get(&R::get_MisclosureAlong)))},
          {IDC_MISCLOSURE_LENGTHWISE, TextFrom(values.Length(get(&R::get_MisclosureTransverse)))}};
}

OverviewPage::Values OverviewPage::Position() const {
  const auto results = session_->computation().As<ITacmoComputationResults>();
  const auto setups = SetupsOf(session_->parts);
  reports::Values values;
  reports::CoordinateUnits units;
  com::Ref<ISurveyCoordinate> place;
  com::Ref<IHostSpatialReference> reference;
  values.Init(session_->editor);
  // The position is that of the first setup. Without results or setups, place stays null and the
  // coordinate figures come out empty.
  if (results && !setups.empty())
    results->get_SetupPointCoordinate(PointOf(setups.front()).As<ISurveyPoint>(), place.Out());
  if (place) place->get_SpatialReference(reference.Out());
  units = reports::UnitsOf(reference);
  using C = ISurveyCoordinate;
  using D = IStdDevSurveyCoordinate;
  // Get takes the interface type from both of its arguments, so the pointer has to be of the type
  // that declares the getters. The conversion keeps a null pointer null.
  D* const quality = place.get();
  const com::Variant m0 = Get(quality, &D::get_M0);
  const Values orientation = Orientation(IDC_POSITION_ORIENTATION, IDC_POSITION_ORIENTATION_DEVIATION);
  return {{IDC_POSITION_X, TextFrom(values.Planar(units, Get(place.get(), &C::get_Easting)))},
          {IDC_POSITION_Y, TextFrom(values.Planar(units, Get(place.get(), &C::get_Northing)))},
          {IDC_POSITION_Z, TextFrom(values.Height(units, Get(place.get(), &C::get_Height)))},
          orientation[0],
          {IDC_POSITION_X_DEVIATION,
           TextFrom(values.PlanarDeviation(units, Deviation(m0, Get(quality, &D::get_Qxx))))},
          {IDC_POSITION_Y_DEVIATION,
           TextFrom(values.PlanarDeviation(units, Deviation(m0, Get(quality, &D::get_Qyy))))},
          {IDC_POSITION_Z_DEVIATION,
           TextFrom(values.HeightDeviation(units, Deviation(m0, Get(quality, &D::get_Qzz))))},
          orientation[1]};
}

}  // namespace stationcraft
