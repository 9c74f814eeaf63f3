/*
 * Shows the statistics of an adjustment: the global test with its critical value, and a table for
 * one of three tests, which are suspect sights, suspect points and w-tests. ListSetups must run
 * before ReadTable, because it fills the setups and the suspects by setup that the table readers
 * look up through the chosen entry. AddSight gives the rows of both sight tables the measured
 * values and marks disabled sights by the grid's read-only flag. The context menu reads that same
 * flag to decide whether to disable or enable sights, and SetActive updates it after a successful
 * change.
 */
#include "stationcraft/results/statistics_page.h"

#include <algorithm>
#include <cmath>

#include "common/objects/survey_objects.h"
#include "common/values/values.h"
#include "reports/sights.h"
#include "stationcraft/tool/menus.h"
#include "stationcraft/tool/setup_edits.h"
#include "ui/controls/controls.h"

namespace stationcraft {

namespace {

std::u16string Decimals(const com::Variant& value, int decimals) {
  return TextFrom(reports::Decimals(value, decimals));
}

// The target's name: of its coordinate, else of the sight.
std::u16string TargetName(ISurveyCoordinate* target, IUnknown* sight) {
  com::String name;
  com::Ref<ISurveyPoint> point;
  // The name on the coordinate has precedence. Only when it is empty is the sight asked for its
  // destination point.
  if (const auto info = com::Query<ISurveyPointInfo>(target)) info->get_Name(name.Out());
  if (!name.empty()) return name.str();
  if (const auto measured = com::Query<ITacmoMeasurement>(sight))
    measured->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, point.Out());
  return TextIn(point, voskSurveyKVPointName);
}

}  // namespace

bool StatisticsPage::OnInitDialog() {
  ui::Choices tests(Item(IDC_TEST));
  // The position in the list is cast to Test, so this order must match the values of that
  // enumeration.
  for (const int text : {IDS_SUSPECT_SIGHTS, IDS_SUSPECT_POINTS, IDS_W_TEST}) tests.Add(os::Text(text));
  tests.Select(0);
  return ResultPage::OnInitDialog();
}

void StatisticsPage::InitNew(ISurveyObject* computation) {
  // Written as a 16-bit integer, because ReadGlobalTest ticks the box only for a value of type
  // VT_I2.
  computation->put_Value(voskSurveyAdjustmentCheckCriticalValue, com::Variant(int16_t{VARIANT_TRUE}));
}

StatisticsPage::Test StatisticsPage::test() const {
  // Without a selection the index is negative; it is raised to 0, which stands for the first test.
  return static_cast<Test>(std::max(ui::Choices(Item(IDC_TEST)).Selected(), 0));
}

// ---- reading

void StatisticsPage::Read() {
  // The order counts: the table is read for the setup that ListSetups has selected, from the
  // suspects it has collected.
  ReadGlobalTest();
  ListSetups();
  ReadTable();
}

void StatisticsPage::Clear() {
  for (const int id : {IDC_GLOBAL_TEST, IDC_GLOBAL_CRITICAL, IDC_REDUNDANCY, IDC_W_CRITICAL})
    ui::SetDlgItemText(hwnd(), id, {});
  // The list and the two containers behind it are emptied together, as an entry's index leads into
  // setups_.
  ui::Choices(Item(IDC_TEST_SETUP)).Clear();
  setups_.clear();
  suspects_.clear();
  ResultPage::Clear();
}

// Just the stored option is locked. The choosers only change what is shown and stay usable.
void StatisticsPage::ApplyReadOnly() { ui::EnableWindow(Item(IDC_CHECK_CRITICAL), !session_->readOnly); }

void StatisticsPage::ReadGlobalTest() {
  using S = IAdjustmentStatisticsResults;
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto statistics = computation.As<S>();
  com::Variant checks, critical, redundancy;
  // Leaves the box and the fields untouched when the computation has no adjustment statistics.
  if (!statistics) return;
  computation->get_Value(voskSurveyAdjustmentCheckCriticalValue, checks.Out());
  ui::Check(Item(IDC_CHECK_CRITICAL), checks.vt == VT_I2 && checks.iVal);
  statistics->get_CriticalValue(voskSurveyAdjustmentModelTest, critical.Out());
  statistics->get_Redundancy(redundancy.Out());
  ui::SetDlgItemText(hwnd(), IDC_GLOBAL_TEST, Decimals(Get(statistics.get(), &S::get_ModelTestValue), 3));
  ui::SetDlgItemText(hwnd(), IDC_GLOBAL_CRITICAL, Decimals(critical, 3));
  // Converted to text by the variant itself, whatever numeric type it has. A missing redundancy
  // leaves the field alone.
  if (!common::IsMissing(redundancy) && SUCCEEDED(redundancy.ChangeType(VT_BSTR)))
    ui::SetDlgItemText(hwnd(), IDC_REDUNDANCY, redundancy.Text());
}

void StatisticsPage::ListSetups() {
  ui::Choices list(Item(IDC_TEST_SETUP));
  const auto statistics = session_->computation().As<IAdjustmentStatisticsResults>();
  int32_t count = 0;
  int selected = 0;
  list.Clear();
  setups_.clear();
  suspects_.clear();
  const auto show = [&](std::initializer_list<int> ids, bool shown) {
    for (const int id : ids) ui::ShowWindow(Item(id), shown ? ui::SW_SHOWNA : ui::SW_HIDE);
  };
  // Suspect points belong to the whole adjustment, so there is no setup to choose for them. The
  // critical value concerns the w-test alone.
  show({IDC_TEST_SETUP_LABEL, IDC_TEST_SETUP}, test() != kSuspectPoints);
  show({IDC_W_CRITICAL_LABEL, IDC_W_CRITICAL}, test() == kWTest);
  // The w-test lists every setup, the suspect sights only setups that have some. For suspect
  // points count stays 0 and the list empty.
  if (test() == kWTest) setups_ = SetupsOf(session_->parts);
  if (test() == kSuspectSights && statistics) statistics->get_NumRejectedMeasurements(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IUnknown> rejected;
    com::Ref<IPointSetup> station;
    com::Ref<IInstrumentSetup> setup;
    statistics->get_RejectedMeasurement(i, rejected.Out());
    const auto sight = rejected.As<IRejectedPolarMeasurement>();
    // A rejected item that isn't a polar measurement, or whose setup can't be found, is left out
    // of the list.
    if (!sight || FAILED(sight->get_PointSetup(station.Out())) || !station ||
        FAILED(station->GetSetup(setup.Out(), nullptr)) || !setup.As<ISurveyObject>())
      continue;
    auto& suspects = suspects_[common::GetSurveyObjectIDs(setup.As<ISurveyObject>()).id];
    // A setup is added with its first suspect and so only once. Suspects from setups 7, 9 and 7
    // give two entries, 7 and 9, with two sights kept under 7.
    if (suspects.empty()) setups_.push_back(setup.As<ISurveyObject>());
    suspects.push_back(sight);
  }
  for (int i = 0; i < std::ssize(setups_); ++i) {
    const auto& setup = setups_[i];
    list.Add(TextIn(setup, voskSurveyTacmoSetupName), i);
    // Finds the setup chosen earlier, provided the same computation is still shown. In every other
    // case selected stays 0, the first entry.
    if (computation_ == session_->id() && common::GetSurveyObjectIDs(setup).id == setup_) selected = i;
  }
  list.SelectData(selected);
}

void StatisticsPage::ReadTable() {
  // Every test has columns of its own, so the old rows go before the new columns are set.
  table_.Clear();
  if (test() == kSuspectSights) ReadSuspectSights();
  if (test() == kSuspectPoints) ReadSuspectPoints();
  if (test() == kWTest) ReadWTests();
  table_.Show();
}

// Disabled ones are grey.
void StatisticsPage::AddSight(std::vector<std::u16string> texts, std::set<int32_t> red,
                              IPolarMeasurement* sight) {
  const com::Ref<ISurveyObject> object = com::Query<ISurveyObject>(sight);
  // Supplies the units in which the sight's angles and distance are given, for the texts below.
  const reports::Residuals units(sight);
  reports::Values values = StartValues();
  using M = IPolarMeasurement;
  VARIANT_BOOL active = VARIANT_TRUE;
  // The caller brings the name and three test figures; the measured direction, vertical angle and
  // distance follow. Both callers set seven columns for this.
  texts.push_back(TextFrom(values.Text(units.hzUnit, voskSurveyUOMAngle, Get(sight, &M::get_HzAngle))));
  texts.push_back(TextFrom(values.Text(units.vUnit, voskSurveyUOMAngle, Get(sight, &M::get_VAngle))));
  texts.push_back(
      TextFrom(values.Text(units.distanceUnit, voskSurveyUOMLength, Get(sight, &M::get_SlopeDistance))));
  table_.Add({.texts = std::move(texts), .object = object, .red = std::move(red)});
  session_->parts->get_MeasurementActive(object, &active);
  // Has to follow Add, since the flag goes to the last row: with three rows that is row 2. If the
  // state can't be read, active keeps its initial value and the row isn't grey.
  table_.grid()->put_ReadOnlyRow(static_cast<int32_t>(table_.rows().size()) - 1,
                                 active ? VARIANT_FALSE : VARIANT_TRUE);
}

void StatisticsPage::ReadSuspectSights() {
  const int selected = ui::Choices(Item(IDC_TEST_SETUP)).Selected();
  reports::Values values = StartValues();
  using R = IRejectedPolarMeasurement;
  table_.SetColumns({os::Text(IDS_TO_POINT_TITLE), os::Text(IDS_ERROR_HZ), os::Text(IDS_ERROR_V),
                     os::Text(IDS_ERROR_DISTANCE), os::Text(IDS_HZ), os::Text(IDS_V),
                     os::Text(IDS_DISTANCE)});
  // No setup has a suspect sight. The columns are set by now, so the table shows just its titles.
  if (selected < 0) return;
  const int32_t setup = common::GetSurveyObjectIDs(setups_[selected]).id;
  for (const auto& suspect : suspects_[setup]) {
    com::Ref<IPolarMeasurement> sight;
    com::Ref<ISurveyCoordinate> target;
    // The sight is indispensable, the target coordinate isn't: without it TargetName turns to the
    // sight.
    if (FAILED(suspect->GetRejectedMeasurement(sight.Out(), target.Out())) || !sight) continue;
    const reports::Residuals units(sight);
    // The estimated errors are read in the units of the sight they belong to.
    const auto text = [&](IUnitbase* unit, int32_t kind, HRESULT (R::*get)(VARIANT*)) {
      return TextFrom(values.Deviation(unit, kind, Get(suspect.get(), get)));
    };
    AddSight({TargetName(target, sight), text(units.hzUnit, voskSurveyUOMAngle, &R::get_EstimatedErrorHz),
              text(units.vUnit, voskSurveyUOMAngle, &R::get_EstimatedErrorV),
              text(units.distanceUnit, voskSurveyUOMLength, &R::get_EstimatedErrorSlope)},
             {}, sight);
  }
}

void StatisticsPage::ReadSuspectPoints() {
  const auto statistics = session_->computation().As<IAdjustmentStatisticsResults>();
  reports::Values values = StartValues();
  using R = IRejectedCoordinate;
  using C = ISurveyCoordinate;
  int32_t count = 0;
  table_.SetColumns({os::Text(IDS_TO_POINT_TITLE), os::Text(IDS_ERROR_EASTING), os::Text(IDS_ERROR_NORTHING),
                     os::Text(IDS_ERROR_ELEVATION), os::Text(IDS_EASTING), os::Text(IDS_NORTHING),
                     os::Text(IDS_ELEVATION)});
  // Without statistics count stays 0, so the loop never touches the null interface.
  if (statistics) statistics->get_NumRejectedCoordinates(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IRejectedCoordinate> rejected;
    com::Ref<ISurveyCoordinate> place;
    com::Ref<IHostSpatialReference> reference;
    if (FAILED(statistics->get_RejectedCoordinate(i, rejected.Out())) || !rejected ||
        FAILED(rejected->get_RejectedCoordinate(place.Out())) || !place)
      continue;
    place->get_SpatialReference(reference.Out());
    const reports::CoordinateUnits units = reports::UnitsOf(reference);
    // These rows carry neither a point nor an object. ShowMenu offers no menu for this test, so
    // nothing asks for them.
    table_.Add(
        {.texts = {TargetName(place, nullptr),
                   TextFrom(values.PlanarDeviation(units, Get(rejected.get(), &R::get_EstimatedErrorX))),
                   TextFrom(values.PlanarDeviation(units, Get(rejected.get(), &R::get_EstimatedErrorY))),
                   TextFrom(values.HeightDeviation(units, Get(rejected.get(), &R::get_EstimatedErrorZ))),
                   TextFrom(values.Planar(units, Get(place.get(), &C::get_Easting))),
                   TextFrom(values.Planar(units, Get(place.get(), &C::get_Northing))),
                   TextFrom(values.Height(units, Get(place.get(), &C::get_Height)))}});
  }
}

// Without a critical value every test has failed.
void StatisticsPage::ReadWTests() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto results = computation.As<ITacmoComputationResults>();
  const auto statistics = computation.As<IAdjustmentStatisticsResults>();
  const int selected = ui::Choices(Item(IDC_TEST_SETUP)).Selected();
  com::Variant critical;
  table_.SetColumns({os::Text(IDS_TO_POINT_TITLE), os::Text(IDS_W_HZ), os::Text(IDS_W_V),
                     os::Text(IDS_W_DISTANCE), os::Text(IDS_HZ), os::Text(IDS_V), os::Text(IDS_DISTANCE)});
  if (statistics) statistics->get_CriticalValue(voskSurveyAdjustmentWTest, critical.Out());
  ui::SetDlgItemText(hwnd(), IDC_W_CRITICAL, Decimals(critical, 3));
  // The critical value is already shown by now, even if there is no setup to list.
  if (selected < 0) return;
  const auto setup = setups_[selected].As<ICompositeMeasurement>();
  const double limit = critical.vt == VT_R8 ? critical.dblVal : 0;
  for (const reports::Sight& sight : reports::SightsFrom(results, setup, voskSurveyMeasurementRoleNetwork)) {
    using W = IWTestPolarMeasurement;
    com::Ref<IUnknown> found;
    std::vector<std::u16string> texts{TextIn(sight.target, voskSurveyKVPointName)};
    std::set<int32_t> red;
    // The test values are on the results object of the measurement. Without one, the three cells
    // are empty and none is red.
    if (const auto holder = sight.measurement.As<ISurveyResults>()) holder->get_Results(found.Out());
    const auto tests = found.As<W>();
    for (const auto get : {&W::get_WTestHzAngle, &W::get_WTestVAngle, &W::get_WTestSlopeDistance}) {
      const com::Variant value = tests ? Get(tests.get(), get) : com::Variant();
      // The size of texts before the value is appended is the number of its column: the name is 0,
      // the direction 1. The sign doesn't matter, so -3.5 exceeds a limit of 3.0 just as 3.5 does.
      if (value.vt == VT_R8 && std::abs(value.dblVal) > limit) red.insert(static_cast<int32_t>(texts.size()));
      texts.push_back(Decimals(value, 4));
    }
    AddSight(std::move(texts), std::move(red), sight.measurement);
  }
}

// ---- what the user does

void StatisticsPage::OnCommand(int id, int code) {
  if (id == IDC_TEST && code == ui::CBN_SELENDOK) {
    // Another test needs another list of setups, so the list is rebuilt before the table.
    ListSetups();
    ReadTable();
  } else if (id == IDC_TEST_SETUP && code == ui::CBN_SELENDOK) {
    const int selected = ui::Choices(Item(IDC_TEST_SETUP)).Selected();
    // The computation is remembered along with the setup, so that ListSetups restores the choice
    // only for the computation it was made in.
    computation_ = session_->id();
    if (selected >= 0) setup_ = common::GetSurveyObjectIDs(setups_[selected]).id;
    ReadTable();
  } else if (id == IDC_CHECK_CRITICAL && code == ui::BN_CLICKED) {
    StoreOption();
  } else if (id != IDC_TEST && id != IDC_TEST_SETUP) {
    // Other notifications of the two choosers are dropped, while those of all other controls reach
    // the base class.
    StationPage::OnCommand(id, code);
  }
}

void StatisticsPage::StoreOption() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const int16_t checks = ui::IsChecked(Item(IDC_CHECK_CRITICAL)) ? VARIANT_TRUE : VARIANT_FALSE;
  // There is nothing to store the option in without a computation.
  if (!computation) return;
  // The change of settings is announced only if the edit has succeeded.
  if (session_->Edit(IDS_MODIFY_COMPUTATION, [&](ISurveyEditorSketch* sketch) -> HRESULT {
        RETURN_IF_FAILED(
            computation->put_Value(voskSurveyAdjustmentCheckCriticalValue, com::Variant(checks)));
        return sketch->StoreObject(computation);
      }))
    Typed(kSettings);
}

bool StatisticsPage::ShowMenu(ui::Point screen) {
  GoToRowAt(table_.grid(), screen);
  const std::vector<int32_t> rows = table_.Selected();
  // The commands below act on sights, which the table of suspect points doesn't hold.
  if (test() == kSuspectPoints) return false;
  // One grey row among the selected ones is enough to tick the entry. With two active sights and
  // one disabled, choosing it enables all three; with none disabled, it disables them all.
  const bool disabled = std::ranges::any_of(rows, [&](int32_t row) {
    VARIANT_BOOL off = VARIANT_FALSE;
    return SUCCEEDED(table_.grid()->get_ReadOnlyRow(row, &off)) && off;
  });
  if (ChooseFrom(session_, IDM_STATISTICS, hwnd(), screen,
                 {{.id = IDM_DISABLE_TESTED,
                   .enabled = !rows.empty() && !session_->readOnly,
                   .checked = disabled}}) == IDM_DISABLE_TESTED)
    SetActive(rows, disabled);
  return true;
}

void StatisticsPage::SetActive(const std::vector<int32_t>& rows, bool active) {
  std::vector<com::Ref<ISurveyObject>> sights;
  for (const int32_t row : rows) sights.push_back(table_.rows()[row]->content().object);
  // If the change fails, the rows keep their look, which still agrees with the data.
  if (!SetSightsActive(session_, sights, active)) return;
  for (const int32_t row : rows) table_.grid()->put_ReadOnlyRow(row, active ? VARIANT_FALSE : VARIANT_TRUE);
  table_.Show();
  GridPlace place;  // the results may be read anew, as they are out of date now
  // The place is kept before Typed, which may cause the table to be filled anew, and restored
  // afterwards with the number of rows that there are by then.
  place.Keep(table_.grid(), -1, false);
  Typed(kSights | kSwitched);
  place.Restore(table_.grid(), std::ssize(table_.rows()));
}

}  // namespace stationcraft
