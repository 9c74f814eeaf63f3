/*
 * Turns the objects of one survey class into table cells and orders their ids by a column. Open
 * asks the registered row classes for columns and remembers the class that accepts; MakeRow then
 * pairs each object with a row of that kind. ValueOf gives a cell's raw value, TextOf puts it in
 * the user's units, and Sort compares raw values brought to a common unit. Reads by id share a
 * cache that holds objects until Forget, so changed data show only after that call. Close empties
 * the columns, after which texts are empty and Sort leaves the ids alone.
 */
#include "survey_editor/explorer/object_table.h"

#include <algorithm>

#include "com/module.h"
#include "common/categories.h"
#include "common/identifiers.h"
#include "common/objects/survey_search.h"
#include "common/points/numbered_name.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/host_geometry.h"
#include "os/resources.h"
#include "survey_editor/explorer/simple_row.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {
namespace {

bool HasSeveralSurveys(ISurveyClass* surveyClass) {
  com::Ref<ISurveyDataset> dataset;
  surveyClass->get_SurveyDataset(dataset.Out());
  return common::SurveysOf(dataset).size() > 1;
}

// Before all numbers stands the "--" of objects that never have one there.
int Compare(const com::Variant& a, const com::Variant& b) {
  double numberA = 0, numberB = 0;
  // With a missing and b present this is 0 - 1 = -1, so a comes first; two missing values tie.
  if (common::IsMissing(a) || common::IsMissing(b)) return common::IsMissing(b) - common::IsMissing(a);
  // Two texts go by CompareNumbered. A text against a number comes first, whatever it says.
  if (a.vt == VT_BSTR && b.vt == VT_BSTR) return common::CompareNumbered(a.Text(), b.Text());
  if (a.vt == VT_BSTR || b.vt == VT_BSTR) return a.vt == VT_BSTR ? -1 : 1;
  if (FAILED(common::ToDouble(a, &numberA)) || FAILED(common::ToDouble(b, &numberB))) return 0;
  return numberA < numberB ? -1 : numberA > numberB;
}

}  // namespace

HRESULT ObjectTable::Open(const com::String& objectName, ISurveyClass* surveyClass) {
  Close();
  com::Ref<IEnumSurveyExplorerListColumn> columns;
  common::CategoryEnumerator members(CATID_SurveyExplorerListRows);
  com::Ref<ISurveyExplorerListRow> row;
  VARIANT_BOOL handles = VARIANT_FALSE;
  // The test of handles stands before Next, so the loop ends while clsid and columns are still
  // those of the row that accepted.
  for (CLSID clsid; !handles && members.Next(&row, &clsid);) {
    if (FAILED(row->GetColumns(surveyClass, columns.Out(), &handles))) handles = VARIANT_FALSE;
    if (handles) rowClass_ = clsid;
  }
  if (!handles) {
    // rowClass_ stays GUID_NULL here, which makes NewRow create the same SimpleRow that these
    // columns come from.
    RETURN_IF_FAILED(com::Make<SimpleRow>()->GetColumns(surveyClass, columns.Out(), &handles));
  }
  objectName_ = objectName;
  class_ = surveyClass;
  // The survey's entry has no column object, and by that null ValueOf and TextOf recognise it. It
  // takes index 0, so the first column of the row class moves to 1.
  if (HasSeveralSurveys(surveyClass)) {
    columns_.push_back({os::Text(IDS_SURVEY), {}, {}, {}});
  }
  if (columns) columns->Reset();
  for (com::Ref<ISurveyExplorerListColumn> column;
       columns && columns->Next(column.Out()) == S_OK && column;) {
    Column& added = columns_.emplace_back();
    com::String title;
    com::Ref<IHostIdentifier> category;
    column->get_Name(title.Out());
    column->get_Unitbase(added.unit.Out());
    column->get_UOMCategory(category.Out());
    added.title = title;
    added.column = column;
    added.category = common::GuidFromUID(category);
  }
  return S_OK;
}

void ObjectTable::Close() {
  Forget();
  columns_.clear();
  class_.Reset();
  rowClass_ = GUID_NULL;
}

// ---- rows

com::Ref<ISurveyExplorerListRow> ObjectTable::NewRow() const {
  com::Ref<ISurveyExplorerListRow> row;
  // Also steps in when the remembered class can't be created.
  if (rowClass_ == GUID_NULL || FAILED(com::CreateObject(rowClass_, &row))) row = com::Make<SimpleRow>();
  return row;
}

ObjectTable::Row ObjectTable::MakeRow(ISurveyObject* object) const {
  Row made{object, NewRow()};
  made.row->Init(objectName_.get(), object);
  return made;
}

// The reference holds until Forget or until a later Read empties the cache, so it must be used up
// before the next Read.
const ObjectTable::Row& ObjectTable::Read(int32_t id) {
  constexpr std::size_t kMost = 500;  // some screens full
  const auto known = rows_.find(id);
  if (known != rows_.end()) return known->second;
  // The whole cache goes at once: with 500 rows held, the next unknown id leaves just its own.
  if (rows_.size() >= kMost) rows_.clear();
  com::Ref<ISurveyObject> object;
  // The entry is made before the lookup, so an object that is gone leaves an empty row and isn't
  // looked up again while the entry lasts.
  Row& row = rows_[id];
  if (class_ && SUCCEEDED(class_->GetSurveyObject(id, object.Out())) && object) row = MakeRow(object);
  return row;
}

// ---- cells

std::u16string ObjectTable::Text(int32_t id, int column) { return TextOf(Read(id), column); }
std::u16string ObjectTable::Text(ISurveyObject* object, int column) {
  return TextOf(MakeRow(object), column);
}

// Points give positions in the units of their survey, whatever their class says.
com::Ref<IUnitbase> ObjectTable::UnitOf(const Column& column, ISurveyObject* object) const {
  voskSurveyObjectType type = voskSurveySOAny;
  const bool position = column.category == UOMCategory_PointPosition,
             height = column.category == UOMCategory_Height;
  // Other categories, and objects that aren't survey points, keep the unit that the column itself
  // named.
  if ((!position && !height) || FAILED(object->get_SurveyObjectType(&type)) ||
      type != voskSurveySOSurveyPoint) {
    return column.unit;
  }
  com::Ref<ISurvey> survey;
  com::Ref<IUnitbase> unit;
  object->get_Survey(survey.Out());
  units_->UnitbaseFromSpatialReference(common::ReferenceOf(survey), height ? VARIANT_TRUE : VARIANT_FALSE,
                                       unit.Out());
  return unit ? unit : column.unit;
}

// Expects a valid column index; TextOf and Sort check it first. An empty row gives an empty value.
com::Variant ObjectTable::ValueOf(const Row& row, int column) const {
  const Column& shown = columns_[column];
  com::Variant value;
  if (!row.object) return value;
  if (shown.column) {
    row.row->GetValue(shown.column, &value);
  } else {
    com::Ref<ISurvey> survey;
    com::String name;
    if (SUCCEEDED(row.object->get_Survey(survey.Out())) && survey) survey->GetName(name.Out());
    value = com::Variant(name.view());
  }
  return value;
}

std::u16string ObjectTable::TextOf(const Row& row, int column) const {
  if (!row.object || column < 0 || column >= std::ssize(columns_)) return {};
  const Column& shown = columns_[column];
  const com::Variant value = ValueOf(row, column);
  com::Ref<IHostIdentifier> category;
  com::Ref<IUOMFormat> format;
  com::Ref<IUnitbase> unit;
  com::String text;
  voskSurveyUOMType type{};
  if (!shown.column) return std::u16string(value.Text());
  // Doubles of a known category are formatted here. Whatever doesn't get through falls to the
  // row's own GetText at the end.
  if (shown.category != GUID_NULL && value.vt == VT_R8 &&
      SUCCEEDED(common::CreateUID(shown.category, &category)) &&
      SUCCEEDED(units_->GetUOMTypeByCategory(category, &type))) {
    const com::Ref<IUnitbase> own = UnitOf(shown, row.object);
    // The positions of a column may be lengths in one survey and angles in another.
    for (const auto kind : {type, voskSurveyUOMGCSCoordinate}) {
      // Taken afresh in each round, because the conversion writes its result into the same
      // variable.
      double number = value.dblVal;
      if (FAILED(units_->GetFormat(kind, format.Out()))) continue;
      format->get_Unitbase(unit.Out());
      if (SUCCEEDED(common::ConvertUnits(own, unit, number, &number)) &&
          SUCCEEDED(format->ToString(number, -1, text.Out()))) {
        return text.str();
      }
      if (shown.category != UOMCategory_PointPosition) break;
    }
  }
  row.row->GetText(shown.column, text.Out());
  return text.str();
}

// ---- order

void ObjectTable::Sort(IDs* ids, int column, bool descending) {
  if (column < 0 || column >= std::ssize(columns_)) return;
  struct Item {
    int32_t id;
    com::Variant value;
  };
  std::vector<Item> items;
  items.reserve(ids->size());
  std::map<int32_t, double> factors;  // of surveys: each has positions in its own unit
  // Gives the value to sort by. With a factor of 0.3048 for its survey, 100 counts as 30.48.
  // Values that aren't doubles stay as they are; an empty row ends here too, before its null
  // object would be used.
  const auto comparable = [&](const Row& row) {
    com::Variant value = ValueOf(row, column);
    int32_t survey = -1;
    if (value.vt != VT_R8 || FAILED(row.object->get_SurveyID(&survey))) return value;
    const auto [factor, isNew] = factors.try_emplace(survey, 1.0);
    // Worked out once for each survey, from the first of its objects that has a number.
    if (isNew) common::ConvertUnits(UnitOf(columns_[column], row.object), nullptr, 1, &factor->second);
    value.dblVal *= factor->second;
    return value;
  };
  // One search is quicker than many single reads.
  constexpr std::size_t kFew = 200;
  com::Ref<IEnumSurveyObject> objects;
  if (ids->size() > kFew && SUCCEEDED(class_->Search(nullptr, VARIANT_TRUE, objects.Out())) && objects) {
    // A sorted copy serves the binary search, since the search may deliver objects that aren't
    // listed. Ids that it doesn't deliver drop out of the list.
    IDs known = *ids;
    std::sort(known.begin(), known.end());
    for (com::Ref<ISurveyObject> object; objects->Next(object.Out()) == S_OK && object;) {
      int32_t id = -1;
      if (FAILED(object->get_ID(&id)) || !std::binary_search(known.begin(), known.end(), id)) continue;
      // MakeRow passes the cache by, so a long list doesn't push out the rows held there.
      items.push_back({id, comparable(MakeRow(object))});
    }
  } else {
    for (const int32_t id : *ids) items.push_back({id, comparable(Read(id))});
  }
  // Descending turns the comparison round, not the list: missing, 3, 5 becomes 5, 3, missing,
  // while ties stay in the order they were collected.
  std::stable_sort(items.begin(), items.end(), [&](const Item& a, const Item& b) {
    const int order = Compare(a.value, b.value);
    return descending ? order > 0 : order < 0;
  });
  ids->clear();
  for (const Item& item : items) ids->push_back(item.id);
}

}  // namespace survey_editor
