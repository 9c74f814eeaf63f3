/*
 * Gathers what reports have in common: point names, field columns, the general section and
 * coordinates. ColumnsOf describes fields in the order of their index and ValueOf reads by the
 * same index, so columns and values are paired by position alone. WriteGeneral and WriteCoordinate
 * walk both together and write through Group, which numbers the elements.
 */
#include "reports/writing.h"

#include "common/identifiers.h"
#include "common/objects/survey_fields.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "idl/host_identifier.h"
#include "os/resources.h"

namespace reports {

// The states that WriteGeneral asks about, joined into one mask.
constexpr int32_t kAnyState = voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate |
                              voskSurveyComputationStateIncomplete | voskSurveyComputationStateIncorrect;

// A null object gives VT_EMPTY, which callers handle like any missing value.
com::Variant ValueOf(ISurveyObject* object, int32_t field) {
  com::Variant value;
  if (object) object->get_Value(field, value.Out());
  return value;
}

CoordinateUnits Writing::Units() const { return UnitsOf(common::ReferenceOf(survey)); }

com::Variant Writing::NameOf(ISurveyObject* point) {
  com::Variant name = ValueOf(point, voskSurveyKVPointName);
  com::Ref<ISurvey> owner;
  com::String text;
  // A null point ends here too, since ValueOf gave VT_EMPTY for it; the calls on point below rely
  // on that.
  if (common::IsMissing(name) || FAILED(name.ChangeType(VT_BSTR)) || name.Text().empty())
    return com::Variant(u"");
  // The prefix is looked up for the point's own survey, which needn't be the one of the report. If
  // that fails, the bare name is shown.
  point->get_Survey(owner.Out());
  return com::Variant(SUCCEEDED(prefix.GetText(owner, name.Text(), &text)) ? text.view() : name.Text());
}

com::Variant Writing::Text(const Column& column, const VARIANT& value, bool codesByName) {
  com::String name;
  // Only VT_I2 values are looked up as codes. A code without a name, or with an empty one, is
  // shown as its value.
  if (codesByName && column.codes && value.vt == VT_I2 &&
      SUCCEEDED(common::GetCodedValueName(column.codes, value, &name)) && !name.empty())
    return com::Variant(name.view());
  return values.Text(column.unit, column.kind, value);
}

// The name alone doesn't decide: a class of that name with another model gives null, as does a
// failure on the way.
com::Ref<ISurveyClass> FindClass(ISurvey* survey, std::u16string_view name, const CLSID& model) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> found;
  com::Ref<IHostIdentifier> id;
  if (survey) survey->get_SurveyDataset(dataset.Out());
  const auto classes = dataset.As<ISurveyClassContainer>();
  if (classes) classes->get_SurveyClassByName(com::String(name).get(), found.Out());
  if (found) found->get_ModelID(id.Out());
  return id && common::GuidFromUID(id) == model ? found : nullptr;
}

// Takes a class as it is and asks an object for its class. The result is empty when there is no
// schema or its fields can't be had.
Columns ColumnsOf(IUnknown* classOrObject, const std::function<int32_t(int32_t field)>& kindOf) {
  auto surveyClass = com::Query<ISurveyClass>(classOrObject);
  if (const auto object = com::Query<ISurveyObject>(classOrObject); object && !surveyClass)
    object->get_SurveyClass(surveyClass.Out());
  const auto schema = surveyClass.As<ISchema>();
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  if (!schema || FAILED(schema->get_Fields(fields.Out())) || !fields) return {};
  fields->get_FieldCount(&count);
  // Sized beforehand, so a field that can't be read still keeps its place, with an empty name, and
  // the later columns stay in line with their field indexes.
  Columns columns(static_cast<std::size_t>(count));
  for (int32_t i = 0; i < count; ++i) {
    Column& column = columns[i];
    com::Ref<IHostField> field;
    com::Ref<IHostIdentifier> category;
    com::String name;
    if (SUCCEEDED(fields->get_Field(i, field.Out())) && field) field->get_Name(name.Out());
    column.name = name;
    // Without kindOf the kind is -1, which Values::Text shows as plain text.
    column.kind = kindOf ? kindOf(i) : -1;
    schema->GetUnitbase(i, column.unit.Out(), category.Out());
    common::GetFieldDomain(surveyClass, i, &column.codes);
  }
  return columns;
}

Columns CoordinateColumns(ISurvey* survey) {
  return ColumnsOf(FindClass(survey, u"Coordinate", CLSID_PointModel));
}

HRESULT WriteGeneral(Writing& report) {
  // CreateReport doesn't check whether it got a survey, so its absence becomes an error here.
  if (!report.survey) return E_UNEXPECTED;
  com::String name;
  com::Variant prefix;
  report.survey->GetName(name.Out());
  report.prefix.GetValue(report.survey, prefix.Out());
  Document& document = report.document;
  const auto general = document.Add(document.root(), 1000, u"General");
  document.Add(general, 1100, u"Survey", com::Variant(name.view()));
  document.Add(general, 1200, u"SurveyPointPrefix", prefix);
  document.Add(general, 1300, u"ComputationType", com::Variant(os::Text(report.title)));
  // The children count from 1401, so up to 99 fields fit before the Id 1500 of the state.
  Group data(document, general, 1400, u"ComputationData");
  int32_t field = 0;
  // The index moves on with each column, also when a null value isn't written; otherwise later
  // names would stand with the wrong values.
  for (const Column& column : ColumnsOf(report.source))
    data.Add(column.name, ValueOf(report.source, field++), Write::kUnlessNull);
  // Measurements stand here as they are now, results as they were computed: readers must know when these
  // don't belong together.
  int32_t state = voskSurveyComputationStateValid;
  // A source that is no computation keeps the valid state and gets no State element.
  if (const auto computation = report.source.As<IComputation>()) computation->CheckState(kAnyState, &state);
  if (state != voskSurveyComputationStateValid) document.Add(general, 1500, u"State", com::Variant(state));
  return S_OK;
}

// A null coordinate takes no Ids. A caller that adds more children to the group has to skip five
// and one for each column to keep their numbers.
void WriteCoordinate(Writing& report, Group& group, ISurveyCoordinate* coordinate, const Columns& columns) {
  if (!coordinate) return;
  com::Ref<IHostSpatialReference> reference;
  coordinate->get_SpatialReference(reference.Out());
  const CoordinateUnits units = UnitsOf(reference);
  com::Variant x, y, z, position, height;
  coordinate->get_Easting(x.Out());
  coordinate->get_Northing(y.Out());
  coordinate->get_Height(z.Out());
  coordinate->get_StdDevPosition(position.Out());
  coordinate->get_StdDevHeight(height.Out());
  // Null passes through the conversion and is left out, while an empty value becomes an empty text
  // and is written.
  group.Add(u"X", report.values.Planar(units, x), Write::kUnlessNull);
  group.Add(u"Y", report.values.Planar(units, y), Write::kUnlessNull);
  group.Add(u"Z", report.values.Height(units, z), Write::kUnlessNull);
  // A missing deviation still gets its element, but an empty one, as Group::Add writes always by
  // default.
  group.Add(u"StdDevPos",
            common::IsMissing(position) ? com::Variant() : report.values.PlanarDeviation(units, position));
  // Without a height its deviation would describe nothing, so it is left empty even when there is
  // one.
  group.Add(u"StdDevElev", common::IsMissing(z) || common::IsMissing(height)
                               ? com::Variant()
                               : report.values.HeightDeviation(units, height));
  const auto object = com::Query<ISurveyObject>(coordinate);
  for (int32_t field = 0; object && field < static_cast<int32_t>(columns.size()); ++field) {
    // Cofactors are small plain numbers, written with 6 decimals: 0.0000123 becomes 0.000012. A
    // null one turns into VT_EMPTY in Decimals and so gets an empty element, unlike the other
    // fields, which are left out when null.
    const bool cofactor = field >= voskSurveyKVCoordinateQxx && field <= voskSurveyKVCoordinateQzz;
    const com::Variant value = ValueOf(object, field);
    group.Add(columns[field].name, cofactor ? Decimals(value, 6) : report.values.Text(nullptr, -1, value),
              Write::kUnlessNull);
  }
}

}  // namespace reports
