// A chain of measurements: its references, legs and sideshots, how well it closes, and what an adjustment
// made of it.
#include <cmath>

#include "common/constructions/measured_traverse.h"
#include "common/values/values.h"
#include "idl/host_identifier.h"
#include "linesheets/line_parts.h"
#include "linesheets/resource_ids.h"
#include "reports/adjusted_legs.h"

namespace linesheets {
namespace {

// Reads what several sections need once, so that they agree on the same legs. The getters' results
// are not checked; what can't be read keeps its initial value, and a missing sequence gives no
// legs.
struct Traverse {
  explicit Traverse(ICOGOTraverse* traverse) : object(traverse) {
    traverse->get_TraverseType(&type);
    traverse->get_StartPoint(start.Out());
    traverse->get_EndPoint(end.Out());
    traverse->get_MeasSequence(sequence.Out());
    int32_t count = 0;
    if (sequence) sequence->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<ICOGOTraverseMeasurement> measurement;
      sequence->get_Measurement(i, measurement.Out());
      if (measurement) measurements.push_back(measurement);
    }
    // The tool keeps a blank leg at the end for the next entry. Only the last one is looked at; a
    // blank leg between others stays in the list.
    if (!measurements.empty() && common::IsBlankLeg(measurements.back())) measurements.pop_back();
  }
  // Not owned: `WriteTraverse` holds the reference for as long as this is used.
  com::Borrowed<ICOGOTraverse> object;
  voskSurveyCOGOTraverseType type = voskSurveyCOGOTraverseTypeBearing;
  com::Ref<ISurveyPoint> start, end;
  com::Ref<ICOGOTraverseMeasurementSequence> sequence;
  std::vector<com::Ref<ICOGOTraverseMeasurement>> measurements;
};

void WriteSettings(Writing& report, const Traverse& traverse) {
  auto method = voskSurveyCOGOTraverseAdjustNone;
  const bool known = SUCCEEDED(traverse.object->get_AdjustmentMethod(&method));
  Group group(report.document, report.document.root(), 10000, u"Settings");
  group.Add(u"AngleFormat", CodeName(report, voskSurveyCOGOTraverseAngleType, traverse.type));
  // Closed means that the end is known apart from this traverse, not merely that an end point is
  // set. Place 1 is closed, 2 open; without a start point neither is written.
  group.Add(u"TraverseType", traverse.start ? Choice(common::KnownEndOf(traverse.object) ? 1 : 2,
                                                     {IDS_CLOSED_TRAVERSE, IDS_OPEN_TRAVERSE})
                                            : com::Variant());
  // A method that can't be read is left empty, since the initial value would claim that there is
  // no adjustment.
  group.Add(u"AdjustmentType",
            known ? CodeName(report, voskSurveyCOGOTraverseAdjustementMethod, method) : com::Variant());
}

// A field's value in the user's unit and format.
com::Variant StoredText(Writing& report, ISurveyObject* object, int32_t field, int32_t kind) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<IUnitbase> unit;
  com::Ref<IHostIdentifier> category;
  const com::Variant value = reports::ValueOf(object, field);
  // Leaves before the object is used, so its class is asked for only when there is a value to
  // write.
  if (common::IsMissing(value)) return {};
  object->get_SurveyClass(surveyClass.Out());
  // The unit belongs to the field in the class's schema, not to the value. If the schema can't be
  // had, `unit` stays null.
  if (const auto schema = surveyClass.As<ISchema>()) schema->GetUnitbase(field, unit.Out(), category.Out());
  return report.values.Text(unit, kind, value);
}

void WriteReferences(Writing& report, const Traverse& traverse) {
  com::Ref<ISurveyPoint> backsight, foresight;
  com::Ref<ISimpleMeasurement> back, fore;
  traverse.object->get_BacksightPoint(backsight.Out());
  traverse.object->get_BacksightMeasurement(back.Out());
  traverse.object->get_ForesightPoint(foresight.Out());
  traverse.object->get_ForesightMeasurement(fore.Out());
  Group group(report.document, report.document.root(), 11000, u"References");
  group.Add(u"StartPoint", report.NameOf(traverse.start));
  group.Add(u"EndPoint", report.NameOf(traverse.end));
  group.Add(u"BacksightPoint", report.NameOf(backsight));
  group.Add(u"BacksightDir", StoredText(report, back, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection));
  group.Add(u"ForesightPoint", report.NameOf(foresight));
  group.Add(u"ForesightDir", StoredText(report, fore, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection));
}

using CurveParameter = HRESULT (ICOGOTraverseMeasurement::*)(voskSurveyCOGOTraverseCurveParamType*,
                                                             IUnknown**);

// The getter is passed as a pointer to member, so one function serves both parameters of a curve,
// with different element names.
void WriteCurveParameter(Writing& report, Group& group, ICOGOTraverseMeasurement* leg,
                         CurveParameter parameter, const char16_t* name, const char16_t* valueName) {
  auto type = voskSurveyCOGOTraverseCurveTypeNone;
  com::Ref<IUnknown> measurement;
  (leg->*parameter)(&type, measurement.Out());
  // Angles too are read from the length field below; only the type of the parameter tells whether
  // its number is to be written as an angle or as a length.
  const bool isAngle =
      type == voskSurveyCOGOTraverseCurveTypeDE || type == voskSurveyCOGOTraverseCurveTypeHDE;
  // The order of the texts must follow the enumeration, counted from 1.
  group.Add(name, Choice(type, {IDS_DISTANCE, IDS_ARC_LENGTH, IDS_RADIUS, IDS_DELTA_ANGLE,
                                IDS_HALF_DELTA_ANGLE, IDS_CHORD}));
  const auto object = measurement.As<ISurveyObject>();
  group.Add(valueName, type != voskSurveyCOGOTraverseCurveTypeNone
                           ? StoredText(report, object, voskSurveyCOGOSimpleMeasLength,
                                        isAngle ? voskSurveyUOMAngle : voskSurveyUOMLength)
                           : com::Variant());
}

void WriteMeasurements(Writing& report, const Traverse& traverse) {
  const auto section = report.document.Add(report.document.root(), 12000, u"Measurements");
  // The same stored angle is written as a direction in a traverse of bearings and as a plain angle
  // in the other types.
  const bool bearings = traverse.type == voskSurveyCOGOTraverseTypeBearing;
  for (const com::Ref<ICOGOTraverseMeasurement>& leg : traverse.measurements) {
    com::Ref<ISurveyPoint> from, to;
    auto type = voskSurveyCOGOTraverseMeasTypeTraverse;
    auto reference = voskSurveyCOGOTraverseRefDirTypeNone;
    // Solutions count from 0, where 0 is left. Starting at -1 keeps a leg whose solution can't be
    // read out of the list, so its text stays empty instead of saying left.
    auto solution = static_cast<voskSurveyCOGOCircularCurveSolutionType>(-1);
    com::Variant angle;
    leg->get_FromPoint(from.Out());
    leg->get_ToPoint(to.Out());
    leg->get_MeasurementType(&type);
    leg->get_RefDirectionType(&reference);
    leg->get_RefAngle(angle.Out());
    leg->get_Solution(&solution);
    Group group(report.document, section, 12001, u"Meas");
    group.Add(u"FromPoint", report.NameOf(from));
    group.Add(u"ToPoint", report.NameOf(to));
    // Whatever is not a traverse leg is written as a sideshot.
    group.Add(u"Type",
              Choice(type == voskSurveyCOGOTraverseMeasTypeTraverse ? 1 : 2, {IDS_LEG, IDS_SIDESHOT}));
    group.Add(u"DirAngle", Choice(reference, {IDS_FROM_STRAIGHT, IDS_FROM_TANGENT, IDS_FROM_CENTRE_POINT,
                                              IDS_FROM_CHORD}));
    group.Add(u"Value", bearings ? report.values.Direction(angle) : report.values.Angle(angle),
              Write::kUnlessNull);
    WriteCurveParameter(report, group, leg, &ICOGOTraverseMeasurement::GetMeasurement1, u"CP1", u"CP1Value");
    WriteCurveParameter(report, group, leg, &ICOGOTraverseMeasurement::GetMeasurement2, u"CP2", u"CP2Value");
    group.Add(u"Solution", Choice(solution, {IDS_LEFT, IDS_RIGHT}, 0));
  }
}

void WriteClosure(Writing& report, const Traverse& traverse) {
  // Made before the early returns, so the results section is there even when the traverse has no
  // closure to show.
  Group group(report.document, report.document.root(), 13000, u"Results");
  const common::MeasuredTraverse measured = common::ReadMeasuredTraverse(traverse.object);
  // One leg without full measurements is enough to leave out the closure, as the computed end
  // would be unknown.
  const auto closure = measured.complete ? common::ClosureOf(traverse.object, measured.legs) : std::nullopt;
  if (!closure) return;
  const auto length = [&](double metres) { return report.values.Length(com::Variant(metres)); };
  group.Add(u"ClosureEast", length(closure->east));
  group.Add(u"ClosureNorth", length(closure->north));
  group.Add(u"ClosureDir", report.values.Direction(com::Variant(closure->direction)));
  group.Add(u"ClosureDist", length(closure->distance));
  group.Add(u"TotalLength", closure->length != 0 ? length(closure->length) : com::Variant());
  // Without a ratio the values above are still written, and only the relative error is left out.
  if (!closure->ratio) return;
  // Rounded to a whole number: 200 m of legs and 0.05 m of closure give 1:4000.
  const std::string ratio = "1:" + std::to_string(std::llround(*closure->ratio));
  // Copying char by char is enough here, since the text holds only ASCII characters.
  group.Add(u"RelativeError", com::Variant(std::u16string(ratio.begin(), ratio.end())));
}

void WriteAdjustedMeasurements(Writing& report, const Traverse& traverse) {
  const auto section = report.document.Add(report.document.root(), 14000, u"AdjMeasurements");
  // An adjusted leg names only the point it leads to. It starts where the one before ended, and
  // the first at the start of the traverse, so the order of the legs matters.
  com::Ref<ISurveyPoint> from = traverse.start;
  for (const reports::AdjustedLeg& leg : reports::AdjustedLegsOf(report.source)) {
    Group group(report.document, section, 14001, u"AdjMeas");
    group.Add(u"FromPoint", report.NameOf(from));
    group.Add(u"ToPoint", report.NameOf(leg.to));
    group.Add(u"AdjBearing", report.values.Direction(reports::ToVariant(leg.bearing)));
    // A residual is a difference and not a bearing, so it is written as an angle, while the
    // adjusted bearing above is a direction.
    group.Add(u"ResBearing", report.values.Angle(reports::ToVariant(leg.bearingResidual)));
    group.Add(u"AdjDist", report.values.Length(reports::ToVariant(leg.distance)));
    group.Add(u"ResDist", report.values.Length(reports::ToVariant(leg.distanceResidual)));
    from = leg.to;
  }
}

}  // namespace

// Writes the sections in the order of their ids, 10000 to 14000. A source that is not a traverse
// gets the general part alone, which still counts as success.
HRESULT WriteTraverse(Writing& report) {
  WriteGeneral(report);
  const auto object = report.source.As<ICOGOTraverse>();
  if (!object) return S_OK;
  const Traverse traverse(object);
  WriteSettings(report, traverse);
  WriteReferences(report, traverse);
  WriteMeasurements(report, traverse);
  WriteClosure(report, traverse);
  WriteAdjustedMeasurements(report, traverse);
  return S_OK;
}

}  // namespace linesheets
