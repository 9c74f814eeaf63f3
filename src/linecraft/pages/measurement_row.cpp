/*
 * Fills the explorer's list for measurements. GetColumns chooses the columns from the class, with
 * the field number as the column's ID; Init takes the object of a row; GetText and GetValue then
 * both ask Find, which turns a column back into a field and decides between a value, "--" and an
 * empty cell. The rows work without Init having found an object, and stay empty then.
 */
#include "linecraft/pages/measurement_row.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/identifiers.h"
#include "common/objects/list_rows.h"
#include "idl/linework.h"
#include "linecraft/resource_ids.h"
#include "os/resources.h"

namespace linecraft {

namespace {

constexpr char16_t kNothingText[] = u"--";

// The fields behind the first four columns.
struct Fields {
  int32_t type, direction, distance, offset;
};
constexpr Fields kMeasurement = {voskSurveyCOGOSimpleMeasSubType, voskSurveyCOGOSimpleMeasDir,
                                 voskSurveyCOGOSimpleMeasLength, voskSurveyCOGOSimpleMeasOrthoOffset};
// Composites have no offset field, which -1 stands for. The column with that ID still appears, and
// Find answers it with "--" without asking the object.
constexpr Fields kComposite = {voskSurveyCOGOCompositeMeasSubType, voskSurveyCOGOCompositeMeasAngle,
                               voskSurveyCOGOCompositeMeasDist, -1};

// A null class or a failed call gives GUID_NULL, which equals neither of the measurement classes,
// so callers need no check of their own.
GUID ExtensionOf(ISurveyClass* surveyClass) {
  com::Ref<IHostIdentifier> clsid;
  return surveyClass && SUCCEEDED(surveyClass->get_ExtensionClsid(clsid.Out())) ? common::GuidFromUID(clsid)
                                                                                : GUID_NULL;
}

// Names the fields a type lacks, so that fields outside the four count as present. A direction,
// for example, lacks the distance but has the offset; an angle has its value in the direction slot
// of kComposite.
bool Has(int32_t type, const Fields& fields, int32_t field) {
  switch (type) {
    case voskSurveyCOGOMeasurementSegment:
      return field != fields.direction && field != fields.distance;
    case voskSurveyCOGOMeasurementDirection:
      return field != fields.distance;
    case voskSurveyCOGOMeasurementDistance:
      return field != fields.direction;
    case voskSurveyCOGOMeasurementAngle:
      return field != fields.distance && field != fields.offset;
    case voskSurveyCOGOMeasurementParallel:
      return field != fields.direction && field != fields.offset;
    default:
      return true;
  }
}

}  // namespace

HRESULT MeasurementRow::GetColumns(ISurveyClass* Class, IEnumSurveyExplorerListColumn** Columns,
                                   VARIANT_BOOL* CanHandle) {
  if (!Columns || !CanHandle) return E_POINTER;
  *Columns = nullptr;
  *CanHandle = VARIANT_FALSE;
  // A foreign class isn't an error: the answer is S_OK with CanHandle still false. It turns true
  // after all columns are in.
  const GUID extension = ExtensionOf(Class);
  if (extension != CLSID_COGOSimpleMeasClass && extension != CLSID_COGOCompositeMeasClass) return S_OK;
  const Fields& fields = extension == CLSID_COGOSimpleMeasClass ? kMeasurement : kComposite;
  com::Ref<ISurveyExplorerListColumns> columns;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyExplorerListColumns, &columns));
  for (const auto& [title, field] : {std::pair(IDS_COLUMN_TYPE, fields.type),
                                     {IDS_COLUMN_DIRECTION, fields.direction},
                                     {IDS_COLUMN_DISTANCE, fields.distance},
                                     {IDS_COLUMN_OFFSET, fields.offset}}) {
    const std::u16string text = os::Text(title);
    // Without a field there is just a title and the ID of -1.
    RETURN_IF_FAILED(field < 0 ? columns->Add(com::String(text).get(), nullptr, nullptr, field)
                               : common::AddFieldColumn(Class, field, text, columns));
  }
  RETURN_IF_FAILED(common::AddFieldColumns(
      Class, {fields.type, fields.direction, fields.distance, fields.offset}, columns));
  *CanHandle = VARIANT_TRUE;
  return columns.CopyTo(Columns);
}

HRESULT MeasurementRow::Init(BSTR, ISurveyObject* Object) {
  com::Ref<ISurveyClass> surveyClass;
  // Both members are set anew, so nothing of an earlier object remains. Null leaves the class null
  // and isComposite_ false.
  object_ = Object;
  if (object_) object_->get_SurveyClass(surveyClass.Out());
  isComposite_ = ExtensionOf(surveyClass) == CLSID_COGOCompositeMeasClass;
  return S_OK;
}

HRESULT MeasurementRow::Find(ISurveyExplorerListColumn* column, Cell* cell, int32_t* field) const {
  const Fields& fields = isComposite_ ? kComposite : kMeasurement;
  com::Variant type;
  if (!column) return E_INVALIDARG;
  *cell = Cell::kEmpty;
  if (!object_) return S_OK;
  // The type comes first, since Has depends on it.
  RETURN_IF_FAILED(object_->get_Value(fields.type, &type));
  if (type.vt != VT_I2) return S_OK;  // a measurement of no kind has nothing to show
  RETURN_IF_FAILED(column->get_ID(field));
  *cell = *field >= 0 && Has(type.iVal, fields, *field) ? Cell::kValue : Cell::kNothing;
  return S_OK;
}

HRESULT MeasurementRow::GetText(ISurveyExplorerListColumn* Column, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  Cell cell{};
  int32_t field = -1;
  RETURN_IF_FAILED(Find(Column, &cell, &field));
  // An empty cell keeps the null text and still succeeds.
  if (cell == Cell::kNothing) return com::CopyText(kNothingText, Text);
  return cell == Cell::kValue ? common::GetFieldText(object_, field, Text) : S_OK;
}

HRESULT MeasurementRow::GetValue(ISurveyExplorerListColumn* Column, VARIANT* Value) {
  if (!Value) return E_POINTER;
  *Value = com::Variant::Null().Detach();
  Cell cell{};
  int32_t field = -1;
  RETURN_IF_FAILED(Find(Column, &cell, &field));
  // Replaces the Null variant, which owns nothing that would have to be freed.
  if (cell == Cell::kNothing) *Value = com::Variant(kNothingText).Detach();
  return cell == Cell::kValue ? object_->get_Value(field, Value) : S_OK;
}

}  // namespace linecraft
