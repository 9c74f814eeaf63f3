// The adjustment of a network: settings, what was measured and how good it is.
#include <cmath>

#include "common/values/values.h"
#include "os/resources.h"
#include "stationsheets/resource_ids.h"
#include "stationsheets/station_parts.h"

namespace stationsheets {
namespace {

com::Variant String(int id) { return com::Variant(os::Text(id)); }

template <class I>
com::Variant Get(const com::Ref<I>& object, HRESULT (I::*property)(VARIANT*)) {
  // A null object gives an empty value, so callers can pass the outcome of a failed interface
  // query straight in. WriteWTest relies on this for sights without test results.
  com::Variant value;
  if (object) (object.get()->*property)(value.Out());
  return value;
}

// Taken by value because ChangeType converts in place. The number already is a percentage: 5
// becomes "5%". A missing value, or one that cannot become text, is returned without the sign.
com::Variant Percent(com::Variant value) {
  if (common::IsMissing(value) || FAILED(value.ChangeType(VT_BSTR))) return value;
  return com::Variant(std::u16string(value.Text()) + u"%");
}

void WriteSettings(Writing& report) {
  using Settings = IAdjustmentSettings;
  reports::Values& values = report.values;
  Group group(report.document, report.document.root(), 51000, u"Settings");
  const auto settings = report.source.As<Settings>();
  if (!settings) return;
  group.Add(u"StdDevHz", values.Angle(Get(settings, &Settings::get_StdDevHzAngle)), Write::kUnlessNull);
  group.Add(u"StdDevV", values.Angle(Get(settings, &Settings::get_StdDevVAngle)), Write::kUnlessNull);
  group.Add(u"StdDevDist", values.Deviation(Get(settings, &Settings::get_StdDevDistance)),
            Write::kUnlessNull);
  // Parts per million has no unit to convert, so the number skips the formatting that the
  // deviations around it get.
  group.Add(u"StdDevDistPPM", Get(settings, &Settings::get_StdDevDistancePpm), Write::kIfPresent);
  // These four are deviations in a length and are handled alike. The first entry spells out
  // std::pair so that the compiler can deduce the type of the braced ones after it.
  for (const auto& [name, property] :
       {std::pair{u"StdDevSetupCtrErr", &Settings::get_StdDevSetupCenteringError},
        {u"StdDevTargetCtrErr", &Settings::get_StdDevTargetCenteringError},
        {u"StdDevInstrHeight", &Settings::get_StdDevInstrHeight},
        {u"StdDevRodHeight", &Settings::get_StdDevRodHeight}})
    group.Add(name, values.Deviation(Get(settings, property)), Write::kUnlessNull);
  group.Add(u"SignifAlpha", Percent(Get(settings, &Settings::get_SignifAlpha)), Write::kIfPresent);
  group.Add(u"QualityBeta", Percent(Get(settings, &Settings::get_QualityBeta)), Write::kIfPresent);
}

// Calls `write` for the sights of all stations that have both ends.
template <class Visit>
void ForNetworkSights(Writing& report, Visit write) {
  const auto results = report.source.As<ITacmoComputationResults>();
  for (const Station& station : StationsOf(report.source)) {
    // Looked up once for each station, not again for each of its sights.
    const com::Variant origin = report.NameOf(station.point);
    for (const Sight& sight : SightsFrom(results, station.setup, voskSurveyMeasurementRoleNetwork)) {
      if (sight.target) write(origin, sight);
    }
  }
}

void WriteRawMeasurements(Writing& report) {
  // The records nest as section, setup, measurements and single measurement, each added under the
  // handle of the one above.
  const auto section = report.document.Add(report.document.root(), 52000, u"RawMeasurements");
  const auto results = report.source.As<ITacmoComputationResults>();
  const reports::Columns columns = MeasurementColumns(report);
  for (const Station& station : StationsOf(report.source)) {
    const auto setup = report.document.Add(section, 52001, u"SetupDatas");
    WriteSetup(report, setup, 52002, station);
    const std::vector<Sight> sights = SightsFrom(results, station.setup, voskSurveyMeasurementRoleNetwork);
    // A station without network sights keeps its setup record but gets no SetupMeas below it.
    if (sights.empty()) continue;
    const auto measurements = report.document.Add(setup, 52100, u"SetupMeas");
    const com::Variant origin = report.NameOf(station.point);
    // Unlike ForNetworkSights, this loop also writes sights that have no target.
    for (const Sight& sight : sights) {
      Group group(report.document, measurements, 52101, u"Meas");
      WriteSight(report, group, origin, sight, columns, true, Write::kIfPresent);
    }
  }
}

void WriteReferencePoints(Writing& report) {
  const auto section = report.document.Add(report.document.root(), 53000, u"ReferencePoints");
  const auto computation = report.source.As<ITacmoComputation>();
  const reports::Columns columns = reports::CoordinateColumns(report.survey);
  com::Ref<IEnumPointData> points;
  // The section has been added by now, so without a list of fixed points it stays in the report,
  // empty.
  if (!computation || FAILED(computation->get_AllFixedPoints(points.Out())) || !points) return;
  for (;;) {
    // Declared inside the loop so that each point starts with empty outputs and nothing carries
    // over from the one before.
    com::Ref<ISurveyPoint> point;
    com::Ref<ICoordinate> coordinate;
    voskSurveyPointUsageType usage = voskSurveyPointUsageUnknown;
    VARIANT_BOOL active = VARIANT_FALSE;
    // Anything but S_OK ends the list, whether it is the regular end or an error; the points
    // written so far remain.
    if (points->NextPointData(point.Out(), coordinate.Out(), &usage, &active) != S_OK || !point) return;
    if (!active) continue;
    // A usage outside these three gives 0. The point is still written, with an empty FixedType.
    const int text = usage == voskSurveyPointUsageFixed         ? IDS_FIXED_3D
                     : usage == voskSurveyPointUsageFixedPos    ? IDS_FIXED_2D
                     : usage == voskSurveyPointUsageFixedHeight ? IDS_FIXED_1D
                                                                : 0;
    Group group(report.document, section, 53001, u"RefPoint");
    group.Add(u"Name", report.NameOf(point));
    group.Add(u"FixedType", text ? String(text) : com::Variant());
    reports::WriteCoordinate(report, group, coordinate.As<ISurveyCoordinate>(), columns);
  }
}

com::Variant MethodName(const com::Variant& method) {
  // iVal is meaningful only for this variant type. Other types, including an empty value, give no
  // name.
  if (method.vt != VT_I2) return {};
  switch (method.iVal) {
    case voskSurveyAdjCompFreeNetwork:
      return String(IDS_FREE_NETWORK);
    case voskSurveyAdjCompAbsolutlyConstraint:
      return String(IDS_ABSOLUTELY_CONSTRAINED);
    case voskSurveyAdjCompWeightedConstraint:
      return String(IDS_WEIGHTED_CONSTRAINED);
    default:
      return {};
  }
}

void WriteTestStatistics(Writing& report) {
  Group group(report.document, report.document.root(), 54000, u"TestStatistics");
  // Comes before the check for statistics, so the method is named even when there are no test
  // figures.
  group.Add(u"AdjustmentType", MethodName(reports::ValueOf(report.source, voskSurveyAdjustmentComputMethod)),
            Write::kIfPresent);
  const auto statistics = report.source.As<IAdjustmentStatisticsResults>();
  if (!statistics) return;
  com::Variant critical;
  const com::Variant value = Get(statistics, &IAdjustmentStatisticsResults::get_ModelTestValue),
                     redundancy = Get(statistics, &IAdjustmentStatisticsResults::get_Redundancy);
  statistics->get_CriticalValue(voskSurveyAdjustmentModelTest, critical.Out());
  // Both numbers are needed for a verdict. With one of them missing the result below stays empty
  // and does not read as accepted.
  const bool tested = !common::IsMissing(value) && !common::IsMissing(critical),
             rejected = reports::Exceeds(value, critical);
  // The comparison uses the full values and the text only three decimals: 1.2004 against 1.2001 is
  // rejected although both are shown as 1.200.
  group.Add(u"GlobalTestVal", reports::Decimals(value, 3), Write::kAlways, rejected);
  group.Add(u"GlobalTestCritVal", reports::Decimals(critical, 3));
  // Where nothing was measured twice all residuals are 0, whatever is wrong.
  const bool isChecked = redundancy.vt != VT_I4 || redundancy.lVal > 0;
  // Rejection is looked at first. A value of 0.8 against 1.2 is accepted with a redundancy of 4
  // and not tested with 0. A redundancy of another variant type counts as checked.
  const int result = rejected ? IDS_REJECTED : isChecked ? IDS_ACCEPTED : IDS_NOT_TESTED;
  group.Add(u"GlobalTestResult", tested ? String(result) : com::Variant());
  group.Add(u"Redundancy", redundancy, Write::kIfPresent);
}

void WriteWTest(Writing& report) {
  using WTest = IWTestPolarMeasurement;
  const auto section = report.document.Add(report.document.root(), 55000, u"WTest");
  const auto statistics = report.source.As<IAdjustmentStatisticsResults>();
  const reports::Columns columns = MeasurementColumns(report);
  // The columns are indexed by measurement field below, so a list that does not reach the slope
  // distance cannot be used.
  if (!statistics || columns.size() <= voskSurveyTacmoMeasurementSlopeDistance) return;
  com::Variant critical;
  statistics->get_CriticalValue(voskSurveyAdjustmentWTest, critical.Out());
  const com::Variant criticalText = reports::Decimals(critical, 3, critical);
  ForNetworkSights(report, [&](const com::Variant& origin, const Sight& sight) {
    // The tests hang on the measurement's own results. If these are absent, the names and measured
    // values are still written.
    com::Ref<IUnknown> results;
    if (const auto holder = sight.measurement.As<ISurveyResults>()) holder->get_Results(results.Out());
    const auto tests = results.As<WTest>();
    const auto measurement = sight.measurement.As<ISurveyObject>();
    Group group(report.document, section, 55001, u"TMeas");
    group.Add(u"OriginPt", origin);
    group.Add(u"DestPt", report.NameOf(sight.target));
    group.Add(u"CritValue", criticalText, Write::kUnlessNull);
    // The number in each entry serves twice, as index into the columns and as the field to read
    // from the measurement.
    const std::tuple<int32_t, const char16_t*, const char16_t*, HRESULT (WTest::*)(VARIANT*)> values[] = {
        {voskSurveyTacmoMeasurementHzAngle, u"Hz", u"HzWTest", &WTest::get_WTestHzAngle},
        {voskSurveyTacmoMeasurementVAngle, u"V", u"VWTest", &WTest::get_WTestVAngle},
        {voskSurveyTacmoMeasurementSlopeDistance, u"Dist", u"DistWTest", &WTest::get_WTestSlopeDistance}};
    for (const auto& [field, name, testName, test] : values) {
      const com::Variant result = Get(tests, test);
      group.Add(name, report.Text(columns[field], reports::ValueOf(measurement, field), false),
                Write::kUnlessNull);
      // The critical value limits the size in both directions. A test value of -3.5 against 3.29
      // is marked because 3.5 exceeds it, while the text keeps its minus sign. A result that is
      // not a double is never marked.
      const com::Variant size = result.vt == VT_R8 ? com::Variant(std::abs(result.dblVal)) : com::Variant();
      group.Add(testName, reports::Decimals(result, 4, result), Write::kIfPresent,
                reports::Exceeds(size, critical));
    }
  });
}

// Each new point once, whether it was a station or a target.
void WriteResultPoints(Writing& report) {
  const auto section = report.document.Add(report.document.root(), 57000, u"ResultPoints");
  const auto results = report.source.As<ITacmoComputationResults>();
  const reports::Columns columns = reports::CoordinateColumns(report.survey);
  if (!results) return;
  PointSet written;
  const auto write = [&](ISurveyObject* point, ISurveyCoordinate* coordinate, int32_t role) {
    // The role is checked before the point is recorded. A point first met in another role is
    // therefore not used up and can still be written when it turns up as a new point.
    if (!point || role != voskSurveyComputationRoleNewPoint || !written.Add(point)) return;
    Group group(report.document, section, 57001, u"Point");
    group.Add(u"Name", report.NameOf(point));
    reports::WriteCoordinate(report, group, coordinate, columns);
  };
  for (const Station& station : StationsOf(report.source)) {
    com::Ref<ISurveyCoordinate> position;
    // The starting value keeps a lookup that sets nothing from passing as a new point.
    int32_t role = -1;
    results->get_SetupPointRole(station.point, &role);
    results->get_SetupPointCoordinate(station.point, position.Out());
    // A station comes before its own sights, so its setup coordinate is the one written, unless an
    // earlier station has already sighted the point.
    write(station.point, position, role);
    for (const Sight& sight : SightsFrom(results, station.setup, voskSurveyMeasurementRoleNetwork))
      write(sight.target, sight.coordinate, sight.pointRole);
  }
}

void WriteAdjustedMeasurements(Writing& report) {
  const auto section = report.document.Add(report.document.root(), 58000, u"AdjustedMeasurements");
  const reports::Columns columns = MeasurementColumns(report);
  if (columns.size() <= voskSurveyTacmoMeasurementSlopeDistance) return;
  ForNetworkSights(report, [&](const com::Variant& origin, const Sight& sight) {
    const Residuals residuals(sight.measurement);
    const auto measurement = sight.measurement.As<ISurveyObject>();
    // Reading and residual may come in different units, so both are brought to SI before they are
    // added. The result is empty when there is no value to convert.
    const auto inSI = [&](int32_t field, int32_t kind) {
      return report.values.InSI(columns[field].unit, kind, reports::ValueOf(measurement, field));
    };
    const auto hz = inSI(voskSurveyTacmoMeasurementHzAngle, voskSurveyUOMAngle);
    const auto v = inSI(voskSurveyTacmoMeasurementVAngle, voskSurveyUOMAngle);
    const auto distance = inSI(voskSurveyTacmoMeasurementSlopeDistance, voskSurveyUOMLength);
    const auto hzResidual = report.values.InSI(residuals.hzUnit, voskSurveyUOMAngle, residuals.hz);
    const auto vResidual = report.values.InSI(residuals.vUnit, voskSurveyUOMAngle, residuals.v);
    const auto distanceResidual =
        report.values.InSI(residuals.distanceUnit, voskSurveyUOMLength, residuals.distance);

    Group group(report.document, section, 58001, u"AdjMeas");
    group.Add(u"OriginPt", origin);
    group.Add(u"DestPt", report.NameOf(sight.target));
    if (hz && hzResidual) {
      // The sum can pass the full circle: 6.2830 + 0.0010 = 6.2840 rad becomes 0.0008. The
      // vertical angle below is added without this step.
      group.Add(u"AdjHz", report.values.Angle(com::Variant(reports::FullCircle(*hz + *hzResidual))));
    } else {
      // Without both the reading and its residual there is no adjusted value, and this field is
      // passed over instead of added.
      group.Skip(1);
    }
    if (v && vResidual) {
      group.Add(u"AdjV", report.values.Angle(com::Variant(*v + *vResidual)));
    } else {
      group.Skip(1);
    }
    if (distance && distanceResidual) {
      // The residual carries its sign, so it is added: 100.000 m with -0.003 m gives 99.997 m.
      group.Add(u"AdjDist", report.values.Length(com::Variant(*distance + *distanceResidual)));
    } else {
      group.Skip(1);
    }
    // The residuals are written in their own units, and also when the adjusted value above was
    // skipped.
    group.Add(u"ResHz", report.values.Text(residuals.hzUnit, voskSurveyUOMAngle, residuals.hz),
              Write::kUnlessNull);
    group.Add(u"ResV", report.values.Text(residuals.vUnit, voskSurveyUOMAngle, residuals.v),
              Write::kUnlessNull);
    group.Add(u"ResDist", report.values.Text(residuals.distanceUnit, voskSurveyUOMLength, residuals.distance),
              Write::kUnlessNull);
  });
}

}  // namespace

// Writes the sections in the order of the report. Each writer fetches the interfaces it needs from
// report.source and stops by itself when one is absent, so a computation without results gives a
// shorter report and still S_OK.
HRESULT WriteAdjustment(Writing& report) {
  WriteGeneral(report);
  WriteSettings(report);
  WriteRawMeasurements(report);
  WriteReferencePoints(report);
  WriteTestStatistics(report);
  WriteWTest(report);
  WriteResultPoints(report);
  WriteAdjustedMeasurements(report);
  return S_OK;
}

}  // namespace stationsheets
