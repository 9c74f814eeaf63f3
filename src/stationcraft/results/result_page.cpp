/*
 * Builds the tables of residuals, computed points and adjusted measurements. ResultPage connects
 * the grid, keeps it filling the dialog and offers a menu for the selected rows; the derived pages
 * set the columns, add rows and then show the table. Each row carries its texts together with the
 * point, and for computed points also the coordinate object, so that menu commands work on objects
 * and not on text. Columns depend on the kind of computation, so titles and row texts must be
 * appended under the same conditions and in the same order.
 */
#include "stationcraft/results/result_page.h"

#include <algorithm>
#include <cmath>

#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "common/values/number_text.h"
#include "reports/sights.h"
#include "stationcraft/tool/menus.h"
#include "stationcraft/tool/setup_edits.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/hosted_control.h"

namespace stationcraft {

namespace {

// Joins several cofactors into one deviation: m0 times the root of their sum. With m0 0.001 and
// cofactors 9 and 16 it gives 0.005. One missing cofactor empties the whole result, as a partial
// sum would look too good.
com::Variant Root(const com::Variant& m0, std::initializer_list<com::Variant> cofactors) {
  double sum = 0;
  for (const com::Variant& cofactor : cofactors) {
    if (cofactor.vt != VT_R8) return {};
    sum += cofactor.dblVal;
  }
  return m0.vt == VT_R8 ? com::Variant(m0.dblVal * std::sqrt(sum)) : com::Variant();
}

std::vector<std::u16string> Texts(std::initializer_list<int> ids) {
  std::vector<std::u16string> texts;
  for (const int id : ids) texts.push_back(os::Text(id));
  return texts;
}

}  // namespace

ResultPage::ResultPage(StationSession* session, int dialog, int table, uint32_t readsOn, int first)
    : StationPage(session, dialog, {{0, first ? first : table}}, readsOn), tableId_(table) {}

bool ResultPage::OnInitDialog() {
  // The grid is connected before the general set-up runs. Derived pages fill their own controls
  // first and call this last, so that everything is in place by then.
  table_.Connect(ui::GetDlgControl<IUltraGrid>(hwnd(), tableId_));
  return ToolForm::OnInitDialog();
}

ui::LRESULT ResultPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = StationPage::OnMessage(message, wParam, lParam);
  // The table takes the remaining room only after the base class has dealt with the new size.
  if (message == ui::WM_SIZE) FillRest(hwnd(), tableId_);
  return result;
}

reports::Values ResultPage::StartValues() const {
  reports::Values values;
  values.Init(session_->editor);
  return values;
}

std::vector<com::Ref<ISurveyObject>> ResultPage::SelectedPoints() const {
  std::vector<com::Ref<ISurveyObject>> points;
  for (const int32_t row : table_.Selected()) {
    // Rows without a point are left out, so the result can be shorter than the selection and its
    // indices don't match row numbers.
    if (const auto& point = table_.rows()[row]->content().point) points.push_back(point);
  }
  return points;
}

bool ResultPage::ShowMenu(ui::Point screen) {
  // Comes before the selection is read, because the click may lead to another row and the menu
  // must act on that one.
  GoToRowAt(table_.grid(), screen);
  const auto points = SelectedPoints();
  if (ChooseFrom(session_, IDM_RESULTS, hwnd(), screen,
                 {{.id = IDM_GO_TO_RESULTS, .enabled = !points.empty()}}) == IDM_GO_TO_RESULTS)
    OpenPoints(session_, points, IDS_ORIENTATION_POINTS_FROM);
  return true;
}

// ---- residuals

void ResidualPage::Read() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto setups = SetupsOf(session_->parts);
  // ReadTraverse shows the table itself, as this return passes by the call at the end.
  if (session_->kind->mode == Mode::kTraverse && !ofStation_) return ReadTraverse();
  // Outside the view of a single station the first setup is taken, otherwise the active one.
  const auto shown = std::ranges::find_if(setups, [&](const auto& setup) {
    return !ofStation_ || common::GetSurveyObjectIDs(setup).id == session_->activeSetup;
  });
  // A null setup still goes to ReadSights, which then sets the columns and leaves the table
  // without rows. This happens without a matching setup, and for a traverse station when no
  // tacheometry is computed.
  ReadSights(shown == setups.end() || (ofStation_ && !ComputesTacheometry(computation))
                 ? nullptr
                 : shown->template As<ICompositeMeasurement>().get());
  table_.Show();
}

void ResidualPage::ReadSights(ICompositeMeasurement* setup) {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto settings = computation.As<ITacmoComputationSettings>();
  const auto results = computation.As<ITacmoComputationResults>();
  const bool hasDistances = session_->kind->mode == Mode::kFreeStation;
  // Starts as true, so the height column appears only if the settings say that heights are
  // computed.
  VARIANT_BOOL positionOnly = VARIANT_TRUE;
  com::Variant orientation;
  if (settings) settings->get_ComputePositionOnly(&positionOnly);
  std::vector<std::u16string> titles =
      Texts({IDS_TO_POINT, IDS_ORIENTATION_OF_SIGHT, IDS_ORIENTATION_RESIDUAL});
  // The optional columns follow the three fixed ones, distance before height. The rows below
  // append their texts under the same two conditions; a change in one place needs the same change
  // in the other.
  if (hasDistances) titles.push_back(os::Text(IDS_DISTANCE_RESIDUAL));
  if (!positionOnly) titles.push_back(os::Text(IDS_HEIGHT_RESIDUAL));
  table_.SetColumns(std::move(titles));
  if (!setup) return;

  // A traverse is asked for the orientation of this setup, a single station for its only one. If
  // neither answers, the variant stays empty and so does the column of directions.
  if (const auto traverse = computation.As<ITraverseResults>()) {
    traverse->get_Orientation(setup, orientation.Out());
  } else if (const auto single = computation.As<ITacmoOrientation>()) {
    single->get_Orientation(orientation.Out());
  }
  reports::Values values = StartValues();
  // The legs of a traverse tell how far the station is turned, sights to known points how far they miss.
  for (const auto role : {voskSurveyMeasurementRoleNetwork, voskSurveyMeasurementRoleOrientation}) {
    const bool isLeg = role == voskSurveyMeasurementRoleNetwork;
    // Legs are listed only in the view of one traverse station; elsewhere just the sights for
    // orientation are.
    if (isLeg && !ofStation_) continue;
    for (const reports::Sight& sight : reports::SightsFrom(results, setup, role)) {
      const reports::Residuals residuals(sight.measurement);
      const std::optional<double> own = residuals.ClockwiseHz(&values);
      com::Variant alone;
      // The orientation that this sight alone would give. With an orientation of 0.5 and a
      // clockwise residual of 0.1, a leg gives 0.6 and a sight to a known point 0.4. FullCircle
      // keeps the result on the circle when it passes either end. Without a residual or an
      // orientation the cell stays empty.
      if (own && orientation.vt == VT_R8)
        alone = com::Variant(reports::FullCircle(orientation.dblVal + (isLeg ? *own : -*own)));
      ResultRow::Content row{
          .texts = {session_->NameOf(sight.target), TextFrom(values.Direction(alone)),
                    TextFrom(values.Text(residuals.hzUnit, voskSurveyUOMAngle, residuals.hz))},
          .point = sight.target};
      if (hasDistances)
        row.texts.push_back(
            TextFrom(values.Text(residuals.distanceUnit, voskSurveyUOMLength, residuals.distance)));
      if (!positionOnly)
        row.texts.push_back(TextFrom(values.Text(residuals.rodUnit, voskSurveyUOMLength, residuals.height)));
      table_.Add(std::move(row));
    }
  }
}

void ResidualPage::ReadTraverse() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto results = computation.As<ITacmoComputationResults>();
  const auto traverse = computation.As<ITraverseResults>();
  reports::Values values = StartValues();
  table_.SetColumns(Texts({IDS_TRAVERSE_POINTS, IDS_EASTING, IDS_NORTHING, IDS_ELEVATION, IDS_DELTA_EAST,
                           IDS_DELTA_NORTH, IDS_DELTA_ELEVATION, IDS_ORIENTATION_OF_SIGHT}));
  for (const auto& setup : SetupsOf(session_->parts)) {
    const com::Ref<ISurveyObject> point = PointOf(setup);
    // Declared inside the loop, so that a station without a coordinate or residuals gets empty
    // cells and not the figures of the station before.
    com::Ref<ISurveyCoordinate> coordinate;
    com::Ref<IUnknown> found;
    com::Variant orientation, easting, northing, height, east, north, up;
    // Without these interfaces the table keeps its titles and gets no rows.
    if (!results || !traverse) break;
    traverse->get_Orientation(setup.As<ICompositeMeasurement>(), orientation.Out());
    results->get_SetupPointCoordinate(point.As<ISurveyPoint>(), coordinate.Out());
    reports::CoordinateUnits units;
    if (coordinate) {
      com::Ref<IHostSpatialReference> reference;
      coordinate->get_SpatialReference(reference.Out());
      // Units come from each coordinate's own reference, so they are determined anew for every
      // station.
      units = reports::UnitsOf(reference);
      coordinate->get_Easting(easting.Out());
      coordinate->get_Northing(northing.Out());
      coordinate->get_Height(height.Out());
      // The differences aren't on the coordinate itself but on the results object that it holds. A
      // coordinate without one leaves the three delta columns empty.
      if (const auto holder = coordinate.As<ISurveyResults>()) holder->get_Results(found.Out());
    }
    if (const auto residuals = found.As<IResidualSurveyCoordinate>()) {
      residuals->get_ResidualEasting(east.Out());
      residuals->get_ResidualNorthing(north.Out());
      residuals->get_ResidualHeight(up.Out());
    }
    table_.Add({.texts = {session_->NameOf(point), TextFrom(values.Planar(units, easting)),
                          TextFrom(values.Planar(units, northing)), TextFrom(values.Height(units, height)),
                          TextFrom(values.Planar(units, east)), TextFrom(values.Planar(units, north)),
                          TextFrom(values.Height(units, up)), TextFrom(values.Direction(orientation))},
                .point = point});
  }
  table_.Show();
}

// ---- computed points

bool PointPage::OnInitDialog() {
  // Only an adjustment offers the choice between points and measurements.
  const bool chooses = session_->kind->mode == Mode::kAdjustment;
  ui::Choices list(Item(IDC_ADJUSTED));
  // Read depends on this order: entry 0 lists the points, entry 1 the measurements.
  for (const int text : {IDS_POINTS, IDS_MEASUREMENTS}) list.Add(os::Text(text));
  list.Select(0);
  for (const int id : {IDC_ADJUSTED_LABEL, IDC_ADJUSTED})
    ui::ShowWindow(Item(id), chooses ? ui::SW_SHOWNA : ui::SW_HIDE);
  if (!chooses) {
    // With the chooser hidden, the table's upper edge moves up into its place while the other
    // three edges stay.
    const ui::Rect place = ui::GetRectInParent(Item(IDC_POINTS));
    ui::MoveWindow(Item(IDC_POINTS), {place.left, 6, place.right, place.bottom});
  }
  return ResultPage::OnInitDialog();
}

void PointPage::OnCommand(int id, int code) {
  // Other notifications of the chooser end here without an effect; those of other controls go on
  // to the base class.
  if (id != IDC_ADJUSTED) return StationPage::OnCommand(id, code);
  if (code == ui::CBN_SELENDOK) ReadAgain();
}

void PointPage::Read() {
  // The mode is checked as well, since the chooser is filled in every mode, even where it is
  // hidden.
  if (session_->kind->mode == Mode::kAdjustment && ui::Choices(Item(IDC_ADJUSTED)).Selected() == 1) {
    ReadMeasurements();
  } else {
    ReadPoints();
  }
  table_.Show();
}

void PointPage::AddPoint(ISurveyObject* point, ISurveyCoordinate* coordinate,
                         const std::vector<common::FieldCell>& fields, reports::Values* values) {
  const com::Ref<ISurveyObject> object = com::Query<ISurveyObject>(coordinate);
  com::Ref<IHostSpatialReference> reference;
  com::Variant easting, northing, height, m0, qxx, qyy, qzz;
  // Without the object there are no field values to read and nothing for MakeCurrent to set, so
  // the point gets no row.
  if (!object) return;
  coordinate->get_SpatialReference(reference.Out());
  const reports::CoordinateUnits units = reports::UnitsOf(reference);
  coordinate->get_Easting(easting.Out());
  coordinate->get_Northing(northing.Out());
  coordinate->get_Height(height.Out());
  coordinate->get_M0(m0.Out());
  coordinate->get_Qxx(qxx.Out());
  coordinate->get_Qyy(qyy.Out());
  coordinate->get_Qzz(qzz.Out());
  // The first deviation joins Qxx and Qyy into one figure for the position; the height has its own
  // from Qzz alone. These six texts match the six fixed titles in ReadPoints.
  ResultRow::Content row{
      .texts = {session_->NameOf(point), TextFrom(values->Planar(units, easting)),
                TextFrom(values->Planar(units, northing)), TextFrom(values->Height(units, height)),
                TextFrom(values->PlanarDeviation(units, Root(m0, {qxx, qyy}))),
                TextFrom(values->HeightDeviation(units, Root(m0, {qzz})))},
      .point = point,
      .object = object};
  // One text per field, in the order in which ReadPoints has appended the field names to the
  // titles.
  for (const common::FieldCell& field : fields) {
    com::Variant value;
    object->get_Value(field.field(), value.Out());
    // Relies on the numbering of the fields: numbers up to Qzz are taken as quality figures and
    // written as plain numbers. Everything else, and a quality field that holds no double, gets
    // the field's own text.
    const bool isQuality = field.field() <= voskSurveyKVCoordinateQzz;
    row.texts.push_back(isQuality && value.vt == VT_R8 ? common::FormatLocaleNumber(value.dblVal, 6)
                                                       : field.Text(value, &session_->units, nullptr));
  }
  table_.Add(std::move(row));
}

void PointPage::ReadPoints() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto results = computation.As<ITacmoComputationResults>();
  const Mode mode = session_->kind->mode;
  reports::Values values = StartValues();
  std::vector<std::u16string> titles = Texts({IDS_POINT_NAME, IDS_EASTING, IDS_NORTHING, IDS_ELEVATION});
  for (const int text : {IDS_POSITION, IDS_ELEVATION})
    titles.push_back(os::Text(IDS_DEVIATION) + u" " + os::Text(text));
  std::vector<common::FieldCell> fields =
      common::AllFields(common::FindCoordinateClass(common::DatasetOf(computation)).As<ISchema>());
  // The range is half open: the creation role goes, the date stays. Erasing comes before the
  // titles are made, so that titles and cells are built from the same list.
  std::erase_if(fields, [](const common::FieldCell& field) {
    return field.field() >= voskSurveyKVCoordinateCreationRole && field.field() < voskSurveyKVCoordinateDate;
  });
  for (const common::FieldCell& field : fields) titles.push_back(field.name());
  table_.SetColumns(std::move(titles));
  // The columns are already set here, so a traverse that computes no tacheometry shows an empty
  // table with titles.
  if (!results || (mode == Mode::kTraverse && !ComputesTacheometry(computation))) return;

  // An adjustment places points by its network sights, the other kinds by sideshots.
  const auto role =
      mode == Mode::kAdjustment ? voskSurveyMeasurementRoleNetwork : voskSurveyMeasurementRoleSideshot;
  std::set<int32_t> listed;  // in a network many sights lead to a point
  for (const auto& setup : SetupsOf(session_->parts)) {
    if (mode == Mode::kAdjustment) {
      const com::Ref<ISurveyObject> station = PointOf(setup);
      com::Ref<ISurveyCoordinate> coordinate;
      int32_t its = 0;
      // The order of the conditions matters: the role is checked before the id is recorded, so a
      // station that isn't a new point never enters the list.
      if (SUCCEEDED(results->get_SetupPointRole(station.As<ISurveyPoint>(), &its)) &&
          its == voskSurveyComputationRoleNewPoint &&
          listed.insert(common::GetSurveyObjectIDs(station).id).second &&
          SUCCEEDED(results->get_SetupPointCoordinate(station.As<ISurveyPoint>(), coordinate.Out())) &&
          coordinate)
        AddPoint(station, coordinate, fields, &values);
    }
    for (const reports::Sight& sight :
         reports::SightsFrom(results, setup.As<ICompositeMeasurement>(), role)) {
      // Comes before the id is recorded. Otherwise a sight without a coordinate would keep a later
      // sight with one from listing the point.
      if (!sight.coordinate || sight.pointRole != voskSurveyComputationRoleNewPoint) continue;
      // Only an adjustment drops repeated points. A sideshot point that was sighted twice gets a
      // row for each sight.
      if (mode == Mode::kAdjustment && !listed.insert(common::GetSurveyObjectIDs(sight.target).id).second)
        continue;
      AddPoint(sight.target, sight.coordinate, fields, &values);
    }
  }
}

void PointPage::ReadMeasurements() {
  const auto results = session_->computation().As<ITacmoComputationResults>();
  reports::Values values = StartValues();
  table_.SetColumns(Texts({IDS_FROM_POINT, IDS_TO_POINT_TITLE, IDS_ADJUSTED_HZ, IDS_ADJUSTED_V,
                           IDS_ADJUSTED_DISTANCE, IDS_DELTA_HZ, IDS_DELTA_V, IDS_DELTA_DISTANCE}),
                    2);
  for (const auto& setup : SetupsOf(session_->parts)) {
    // Fetched once per setup, as all of its rows begin with the same station name.
    const std::u16string from = session_->NameOf(PointOf(setup));
    for (const reports::Sight& sight :
         reports::SightsFrom(results, setup.As<ICompositeMeasurement>(), voskSurveyMeasurementRoleNetwork)) {
      const reports::Residuals residuals(sight.measurement);
      com::Variant hz, v, distance;
      sight.measurement->get_HzAngle(hz.Out());
      sight.measurement->get_VAngle(v.Out());
      sight.measurement->get_SlopeDistance(distance.Out());
      // The adjusted value is the measured one plus its residual: 100.002 and -0.003 give 99.999.
      // If one is missing, the cell stays empty, so that a raw measurement isn't taken for an
      // adjusted one.
      const auto adjusted = [](const com::Variant& value, const com::Variant& residual) {
        const bool both = value.vt == VT_R8 && residual.vt == VT_R8;
        return both ? com::Variant(value.dblVal + residual.dblVal) : com::Variant();
      };
      constexpr int32_t kAngle = voskSurveyUOMAngle, kLength = voskSurveyUOMLength;
      // A direction stays on the circle; an angle of height may be below the horizon.
      auto direction = values.InSI(residuals.hzUnit, kAngle, adjusted(hz, residuals.hz));
      // The sum can leave the circle: 6.2831 and 0.0002 rad make 6.2833, which is past a full turn
      // and comes back as about 0.0001.
      if (direction) direction = reports::FullCircle(*direction);
      table_.Add({.texts = {from, session_->NameOf(sight.target),
                            TextFrom(values.Angle(reports::ToVariant(direction))),
                            TextFrom(values.Text(residuals.vUnit, kAngle, adjusted(v, residuals.v))),
                            TextFrom(values.Text(residuals.distanceUnit, kLength,
                                                 adjusted(distance, residuals.distance))),
                            TextFrom(values.Text(residuals.hzUnit, kAngle, residuals.hz)),
                            TextFrom(values.Text(residuals.vUnit, kAngle, residuals.v)),
                            TextFrom(values.Text(residuals.distanceUnit, kLength, residuals.distance))},
                  .point = sight.target});
    }
  }
}

bool PointPage::ShowMenu(ui::Point screen) {
  GoToRowAt(table_.grid(), screen);
  // Taken after the row under the pointer has been chosen, as in ResultPage.
  const auto points = SelectedPoints();
  const int chosen = ChooseFrom(session_, IDM_POINTS, hwnd(), screen,
                                {{.id = IDM_MAKE_CURRENT, .enabled = !points.empty() && !session_->readOnly},
                                 {.id = IDM_GO_TO_COMPUTED, .enabled = !points.empty()}});
  if (chosen == IDM_GO_TO_COMPUTED) OpenPoints(session_, points, IDS_SIDESHOT_POINTS_FROM);
  if (chosen == IDM_MAKE_CURRENT) MakeCurrent();
  return true;
}

void PointPage::MakeCurrent() {
  // The row numbers are copied before the edit begins, and the loop works on this copy.
  const std::vector<int32_t> rows = table_.Selected();
  session_->Edit(IDS_SET_CURRENT_COORDINATE, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    for (const int32_t row : rows) {
      const ResultRow::Content& content = table_.rows()[row]->content();
      const auto point = content.point.As<IKVPoint>();
      const auto coordinate = content.object.As<IKVCoordinate>();
      // Rows from the list of measurements carry a point but no coordinate object. They are passed
      // over without failing the whole edit.
      if (!point || !coordinate) continue;
      RETURN_IF_FAILED(point->SetFixedCurrentCoordinate(coordinate));
      // The point is stored after its coordinate has been set. If either step fails, the loop ends
      // and Edit receives the error code.
      RETURN_IF_FAILED(sketch->StoreObject(content.point));
    }
    return S_OK;
  });
}

}  // namespace stationcraft
