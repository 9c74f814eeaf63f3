// Stations along a line, each with its segment, offset and place.
#include "common/objects/survey_objects.h"
#include "linesheets/line_parts.h"
#include "linesheets/resource_ids.h"

namespace linesheets {
namespace {

// A length in the unit of the line's own reference.
com::Variant LineLength(Writing& report, IHostPolyline* line, const com::Variant& length) {
  // The length comes in the units of the line's coordinates, so the unit must come from the line
  // too: 35 m drawn in feet are about 114.83 units and still show as 35.000 m. Without a line the
  // reference stays null.
  com::Ref<IHostSpatialReference> reference;
  if (line) line->get_SpatialReference(reference.Out());
  return report.values.Text(reports::UnitsOf(reference).planar, voskSurveyUOMLength, length);
}

// Results of the getters are not checked; the initial zeros are what gets written when a getter
// leaves its output alone.
void WriteSettings(Writing& report, ICOGOStationAndOffset* stationing) {
  int32_t type = 0, count = 0;
  double length = 0;
  com::Ref<IHostPolyline> line;
  stationing->get_Type(&type);
  stationing->get_SegmentCount(&count);
  stationing->get_StationingLine(line.Out());
  if (line) line->get_Length(&length);
  Group group(report.document, report.document.root(), 10000, u"Settings");
  group.Add(u"StatType", CodeName(report, voskSurveyCOGOStationAndOffsetTypeField, type));
  group.Add(u"CurveType");
  group.Add(u"LineLength", LineLength(report, line, com::Variant(length)));
  group.Add(u"SegmentCount", com::Variant(count));
}

// The one that this computation made for the point.
com::Ref<ISurveyCoordinate> ComputedCoordinate(const Writing& report, ISurveyPoint* point) {
  // A point can have coordinates from several computations. Both the id and the class must match,
  // since the id alone need not be unique among classes. Null means that this computation has made
  // none.
  const common::SurveyObjectIDs computation = common::GetSurveyObjectIDs(report.source);
  const auto relations = com::Query<IRelsEdit>(point);
  com::Ref<IEnumSurveyObject> coordinates;
  if (!relations ||
      FAILED(relations->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out())))
    return nullptr;
  for (com::Ref<ISurveyObject> object; coordinates->Next(object.Out()) == S_OK && object;) {
    const auto coordinate = object.As<ICoordinate>();
    int32_t id = -1, classId = -1;
    if (coordinate && SUCCEEDED(coordinate->ComputationID(&id, &classId)) && id == computation.id &&
        classId == computation.classId)
      return object.As<ISurveyCoordinate>();
  }
  return nullptr;
}

// Segment values and offsets are stored as the fields of simple measurements are.
class Segments {
 public:
  // The columns are looked up once here, because the units in them serve all rows. The factor
  // stays 1 if it can't be read, and proportional values then equal the entered ones.
  Segments(Writing& report, ICOGOStationAndOffset* stationing)
      : report_(report),
        stationing_(stationing),
        section_(report.document.Add(report.document.root(), 11000, u"Segments")),
        columns_(reports::ColumnsOf(reports::FindClass(report.survey, u"COGOSimpleMeas", CLSID_COGOModel))),
        coordinateColumns_(reports::CoordinateColumns(report.survey)) {
    stationing->get_ProportionFactor(&factor_);
  }

  // Row for the start or end of the line, where no segment arrives. The five segment values are
  // added by name alone, so these rows have the same elements as the others. The place is the
  // point's current one, not one that this computation made.
  void WriteEnd(int32_t row, ISurveyPoint* point) {
    Group group(report_.document, section_, 11001, u"Segment");
    group.Add(u"RowNr", com::Variant(row));
    for (const char16_t* name : {u"SegType", u"SegValue", u"PropValue", u"SumDist", u"Offset"})
      group.Add(name);
    group.Add(u"StatPoint", report_.NameOf(point));
    reports::WriteCoordinate(report_, group, CurrentCoordinate(report_, point), coordinateColumns_);
  }

  void WriteSegment(int32_t index) {
    auto type = voskSurveyCOGOStationAndOffestSegmentDist;
    com::Variant value, offset, length;
    com::Ref<ISurveyPoint> point;
    stationing_->GetSegment(index, &type, value.Out());
    stationing_->GetOffset(index, offset.Out());
    stationing_->GetStationingLength(index, length.Out());
    stationing_->GetStationPoint(index, point.Out());
    // The value can be an object instead of a number. Its distance then takes its place in
    // `value`, so that the check for a double below covers both forms.
    if (const auto measurement = value.Object<ICOGOSimpleMeas>()) measurement->get_Distance(value.Out());

    const bool isAngle = type == voskSurveyCOGOStationAndOffestSegmentDeltaAngle;
    const bool isMeasured = type == voskSurveyCOGOStationAndOffestSegmentDist ||
                            type == voskSurveyCOGOStationAndOffestSegmentChord;
    const auto text = [&](const com::Variant& number) {
      // Values are stored without a unit of their own; the unit is that of the simple
      // measurement's direction field for angles and of its length field for the rest.
      return report_.values.Text(Unit(isAngle ? voskSurveyCOGOSimpleMeasDir : voskSurveyCOGOSimpleMeasLength),
                                 isAngle ? voskSurveyUOMAngle : voskSurveyUOMLength, number);
    };
    // `dblVal` means something only in a VT_R8 variant, so both the value and its product with the
    // factor depend on this.
    const bool hasValue = value.vt == VT_R8;
    Group group(report_.document, section_, 11001, u"Segment");
    // Row 0 is the start point, so segment 0 becomes row 1.
    group.Add(u"RowNr", com::Variant(index + 1));
    group.Add(
        u"SegType",
        Choice(type, {IDS_SEGMENT_DISTANCE, IDS_SEGMENT_DELTA_ANGLE, IDS_SEGMENT_CHORD, IDS_SEGMENT_TANGENT}),
        Write::kIfPresent);
    group.Add(u"SegValue", hasValue ? text(value) : com::Variant());
    // Three segments of 30 m on a line of 100 m have the factor 100 / 90, which makes each 33.333
    // m.
    group.Add(u"PropValue", hasValue ? text(com::Variant(value.dblVal * factor_)) : com::Variant());
    group.Add(u"SumDist", report_.values.Length(length), Write::kUnlessNull);
    // Offsets of distance and chord segments take the unit of the orthogonal offset field, those
    // of the other types the unit of the length field.
    group.Add(u"Offset",
              report_.values.Text(
                  Unit(isMeasured ? voskSurveyCOGOSimpleMeasOrthoOffset : voskSurveyCOGOSimpleMeasLength),
                  voskSurveyUOMLength, offset),
              Write::kUnlessNull);
    group.Add(u"StatPoint", report_.NameOf(point));
    // Unlike at the ends, only the coordinate from this computation counts: the point may have
    // another current one.
    reports::WriteCoordinate(report_, group, ComputedCoordinate(report_, point), coordinateColumns_);
  }

 private:
  // Null when the class has no such column, for instance because it wasn't found.
  IUnitbase* Unit(std::size_t field) const {
    return field < columns_.size() ? columns_[field].unit.get() : nullptr;
  }

  Writing& report_;
  // Not owned: the caller has to hold its reference until the last row is written.
  com::Borrowed<ICOGOStationAndOffset> stationing_;
  com::Ref<IXmlNode> section_;
  reports::Columns columns_, coordinateColumns_;
  double factor_ = 1;
};

void WriteSegments(Writing& report, ICOGOStationAndOffset* stationing) {
  com::Ref<ISurveyPoint> from, to;
  int32_t count = 0;
  stationing->get_FromPoint(from.Out());
  stationing->get_ToPoint(to.Out());
  stationing->get_SegmentCount(&count);
  Segments segments(report, stationing);
  segments.WriteEnd(0, from);
  for (int32_t i = 0; i < count; ++i) segments.WriteSegment(i);
  // A line that returns to its start gets no second row for the same point. Otherwise three
  // segments give the rows 0 to 4, the last one for the end.
  if ((from || to) && !common::IsSameSurveyObject(from, to)) segments.WriteEnd(count + 1, to);
}

void WriteResults(Writing& report, ICOGOStationAndOffset* stationing) {
  int32_t type = 0;
  VARIANT_BOOL proportion = VARIANT_FALSE;
  double remainder = 0, factor = 1;
  stationing->get_Type(&type);
  stationing->get_Proportion(&proportion);
  stationing->get_Remainder(&remainder);
  stationing->get_ProportionFactor(&factor);
  const auto length = [&](double metres) { return report.values.Length(com::Variant(metres)); };
  Group group(report.document, report.document.root(), 12000, u"Results");
  // Only variable distances can miss the length of the line. With proportion the remainder is
  // spread over the segments, so the error is 0 while the remainder itself still shows: 100 - 3 *
  // 30 = 10 m.
  group.Add(u"LengthError", type == voskSurveyCOGOStationAndOffsetVariableDist
                                ? length(proportion ? 0 : remainder)
                                : com::Variant());
  group.Add(u"Remainder",
            type == voskSurveyCOGOStationAndOffsetSpacedEven ? com::Variant() : length(remainder));
  // VARIANT_TRUE is -1, so the domain is asked for the name of -1 and not of 1.
  group.Add(u"Proportion", CodeName(report, voskSurveyCOGOStationAndOffsetProportionField, proportion));
  group.Add(u"ProportionFactor", com::Variant(factor));
}

}  // namespace

HRESULT WriteStationAndOffset(Writing& report) {
  WriteGeneral(report);
  const auto stationing = report.source.As<ICOGOStationAndOffset>();
  if (!stationing) {
    // A source of another kind still gets the three sections, without content, and the report
    // counts as written.
    for (const auto& [id, name] : {std::pair{10000, u"Settings"}, {11000, u"Segments"}, {12000, u"Results"}})
      report.document.Add(report.document.root(), id, name);
    return S_OK;
  }
  WriteSettings(report, stationing);
  WriteSegments(report, stationing);
  WriteResults(report, stationing);
  return S_OK;
}

}  // namespace linesheets
