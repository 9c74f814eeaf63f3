#include "stationcraft/results/overview_page.h"

#include <cmath>

#include "common/objects/survey_objects.h"
#include "common/tool_forms/result_table.h"
#include "reports/values.h"
#include "stationcraft/results/result_page.h"
#include "stationcraft/tool/setup_edits.h"

namespace stationcraft {

namespace {

constexpr int kPlaces = 8;  // four on the left, four on the right

com::Variant Deviation(const com::Variant& m0, const com::Variant& q) {
  return m0.vt == VT_R8 && q.vt == VT_R8 ? com::Variant(m0.dblVal * std::sqrt(q.dblVal)) : com::Variant();
}

}  // namespace

OverviewPage::OverviewPage(StationSession* session, Subject subject)
    : StationPage(session, IDD_OVERVIEW, {},
                  kEverything | kResults | kSetup | kActiveSetup | kSettings | kSights | kUnits),
      subject_(subject) {}

void OverviewPage::Read() {
  const std::vector<Value> values = subject_ == Subject::kOrientation  ? Orientation()
                                    : subject_ == Subject::kMisclosure ? Misclosure()
                                                                       : Position();
  for (int i = 0; i < kPlaces; ++i) {
    const bool shown = i < std::ssize(values) && values[i].label;
    for (const int id : {IDC_VALUE_LABEL + i, IDC_VALUE + i})
      ui::ShowWindow(Item(id), shown ? ui::SW_SHOWNA : ui::SW_HIDE);
    if (!shown) continue;
    const Value& value = values[i];
    ui::SetDlgItemText(hwnd(), IDC_VALUE_LABEL + i, os::Text(value.label));
    ui::SetDlgItemText(hwnd(), IDC_VALUE + i, session_->owner->HasResults() ? value.text : std::u16string());
  }
}

void OverviewPage::Clear() {
  for (int i = 0; i < kPlaces; ++i) ui::SetDlgItemText(hwnd(), IDC_VALUE + i, {});
}

std::vector<OverviewPage::Value> OverviewPage::Orientation() const {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto single = computation.As<ITacmoOrientation>();
  const auto traverse = computation.As<ITraverseResults>();
  reports::Values values;
  com::Variant orientation = Get(single.get(), &ITacmoOrientation::get_Orientation),
               deviation = Get(single.get(), &ITacmoOrientation::get_StdDevOrientation);
  values.Init(session_->editor);
  if (traverse && ComputesTacheometry(computation)) {
    for (const auto& setup : SetupsOf(session_->parts)) {
      if (common::GetSurveyObjectIDs(setup).id != session_->activeSetup) continue;
      traverse->get_Orientation(setup.As<ICompositeMeasurement>(), orientation.Out());
      traverse->get_StdDevOrientation(setup.As<ICompositeMeasurement>(), deviation.Out());
    }
  }
  return {{IDS_ORIENTATION_VALUE, TextFrom(values.Direction(orientation))},
          {IDS_DEVIATION_ORIENTATION, TextFrom(values.Angle(deviation))}};
}

// "Lateral" is the misclosure along the traverse, as in messages and reports.
std::vector<OverviewPage::Value> OverviewPage::Misclosure() const {
  using R = ITraverseResults;
  const auto results = session_->computation().As<R>();
  reports::Values values;
  reports::CoordinateUnits units;
  com::Ref<IHostSpatialReference> reference;
  values.Init(session_->editor);
  if (const auto survey = session_->survey().As<IHostSpatialDataset>())
    survey->get_SpatialReference(reference.Out());
  units = reports::UnitsOf(reference);
  const auto get = [&](HRESULT (R::*member)(VARIANT*)) { return Get(results.get(), member); };
  return {{IDS_EASTING_VALUE, TextFrom(values.PlanarDistance(units, get(&R::get_MisclosureEast)))},
          {IDS_NORTHING_VALUE, TextFrom(values.PlanarDistance(units, get(&R::get_MisclosureNorth)))},
          {IDS_ELEVATION_VALUE, TextFrom(values.HeightDifference(get(&R::get_MisclosureHeight)))},
          {},
          {IDS_ANGULAR_VALUE, TextFrom(values.Angle(get(&R::get_MisclosureDirection)))},
          {IDS_LINEAR_VALUE, TextFrom(values.Length(get(&R::get_MisclosureDistance)))},
          {IDS_LATERAL_VALUE, TextFrom(values.Length(get(&R::get_MisclosureAlong)))},
          {IDS_LENGTHWISE_VALUE, TextFrom(values.Length(get(&R::get_MisclosureTransverse)))}};
}

std::vector<OverviewPage::Value> OverviewPage::Position() const {
  const auto results = session_->computation().As<ITacmoComputationResults>();
  const auto setups = SetupsOf(session_->parts);
  reports::Values values;
  reports::CoordinateUnits units;
  com::Ref<ISurveyCoordinate> place;
  com::Ref<IHostSpatialReference> reference;
  values.Init(session_->editor);
  if (results && !setups.empty())
    results->get_SetupPointCoordinate(PointOf(setups.front()).As<ISurveyPoint>(), place.Out());
  if (place) place->get_SpatialReference(reference.Out());
  units = reports::UnitsOf(reference);
  using C = ISurveyCoordinate;
  using D = IStdDevSurveyCoordinate;
  D* const quality = place.get();
  const com::Variant m0 = Get(quality, &D::get_M0);
  const std::vector<Value> orientation = Orientation();
  return {{IDS_X_VALUE, TextFrom(values.Planar(units, Get(place.get(), &C::get_Easting)))},
          {IDS_Y_VALUE, TextFrom(values.Planar(units, Get(place.get(), &C::get_Northing)))},
          {IDS_Z_VALUE, TextFrom(values.Height(units, Get(place.get(), &C::get_Height)))},
          orientation[0],
          {IDS_DEVIATION_X, TextFrom(values.Planar(units, Deviation(m0, Get(quality, &D::get_Qxx))))},
          {IDS_DEVIATION_Y, TextFrom(values.Planar(units, Deviation(m0, Get(quality, &D::get_Qyy))))},
          {IDS_DEVIATION_Z, TextFrom(values.Height(units, Deviation(m0, Get(quality, &D::get_Qzz))))},
          orientation[1]};
}

}  // namespace stationcraft
