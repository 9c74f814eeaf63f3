/*
 * Holds the steps that the station reports share: collecting the stations of a computation, and
 * writing a setup or a sight field by field. The two Kind functions map a field index to its kind
 * of unit and are handed to reports::ColumnsOf, which gives the columns. Writers then walk the
 * columns and count the field index along with them, so the order of the columns must be that of
 * the fields.
 */
#include "stationsheets/station_parts.h"

#include "common/objects/survey_objects.h"

namespace stationsheets {
namespace {

// -1 stands for a field without a unit, here and in KindOfMeasurementField.
int32_t KindOfSetupField(int32_t field) {
  return field == voskSurveyTacmoSetupInstrumentHeight ? voskSurveyUOMLength : -1;
}

int32_t KindOfMeasurementField(int32_t field) {
  switch (field) {
    case voskSurveyTacmoMeasurementHzAngle:
    case voskSurveyTacmoMeasurementVAngle:
    case voskSurveyTacmoMeasurementInclinationCross:
    case voskSurveyTacmoMeasurementInclinationLength:
      return voskSurveyUOMAngle;
    case voskSurveyTacmoMeasurementSlopeDistance:
    case voskSurveyTacmoMeasurementRodHeight:
    case voskSurveyTacmoMeasurementOffsetUp:
    case voskSurveyTacmoMeasurementOffsetRight:
    case voskSurveyTacmoMeasurementOffsetAlong:
      return voskSurveyUOMLength;
    default:
      return -1;
  }
}

}  // namespace

std::vector<Station> StationsOf(ISurveyObject* computation) {
  std::vector<Station> stations;
  com::Ref<IMultiSetupContainer> sequence;
  int32_t count = 0;
  const auto network = com::Query<IMultiSetupTacmoComputation>(computation);
  if (network) network->get_SetupSequence(sequence.Out());
  if (sequence) sequence->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    Station station;
    sequence->get_SetupData(i, station.point.Out(), station.setup.Out());
    // An entry without its point or its setup is dropped, so there can be fewer stations than
    // `count`. A computation without a sequence gives none.
    if (station.point && station.setup) stations.push_back(std::move(station));
  }
  return stations;
}

bool PointSet::Add(ISurveyObject* point) {
  // The class belongs to the key: points with id 5 in two classes are two points.
  const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(point);
  return points_.emplace(ids.classId, ids.id).second;
}

reports::Columns MeasurementColumns(const Writing& report) {
  // Taken from the class and not from a measurement, so callers get the columns once and use them
  // for many sights.
  return reports::ColumnsOf(reports::FindClass(report.survey, u"TacmoMeasurement", CLSID_TacmoModel),
                            KindOfMeasurementField);
}

void WriteSetup(Writing& report, IUnknown* parent, int32_t id, const Station& station) {
  Group setup(report.document, parent, id, u"Setup");
  setup.Add(u"SetupPointName", report.NameOf(station.point));
  int32_t field = 0;
  for (const reports::Column& column : reports::ColumnsOf(station.setup, KindOfSetupField))
    setup.Add(column.name, report.Text(column, reports::ValueOf(station.setup, field++), false),
              Write::kUnlessNull);
}

void WriteSight(Writing& report, Group& group, const com::Variant& origin, const Sight& sight,
                const reports::Columns& columns, bool codesByName, Write when) {
  group.Add(u"OriginPt", origin);
  group.Add(u"DestPt", report.NameOf(sight.target));
  const auto measurement = sight.measurement.As<ISurveyObject>();
  int32_t field = 0;
  for (const reports::Column& column : columns) {
    const com::Variant value = reports::ValueOf(measurement, field++);
    // Only kIfPresent needs this check; in the other modes an empty value goes through the
    // conversion too.
    const bool missing = when == Write::kIfPresent && value.IsEmpty();  // conversion would make it a text
    group.Add(column.name, missing ? com::Variant() : report.Text(column, value, codesByName), when);
  }
}

}  // namespace stationsheets
