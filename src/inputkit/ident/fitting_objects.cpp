/*
 * Turns the values in a line's fields into an SQL condition and reads the matching objects in
 * pages. Prepare composes table, order and condition once; Read then lengthens read_ through
 * ReadPage, using its size as the offset of the next page. This works only while every page is
 * sorted in the same complete order. most_ starts as the limit asked for and drops to the length
 * of the list when a page comes back short or fails, after which no more queries run.
 */
#include "inputkit/ident/fitting_objects.h"

#include <algorithm>
#include <limits>

#include "com/module.h"
#include "common/sql.h"
#include "common/values/values.h"
#include "idl/fieldstore_private.h"
#include "os/text.h"

namespace inputkit {

namespace {

constexpr std::u16string_view kLastCharacter = u"\U0010FFFF";

// Nobody can type a deleted survey, though points of it may be in use.
HRESULT DeletedSurveys(ISurveyClass* surveyClass, std::vector<int32_t>* ids) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISchema> schema;
  com::Ref<IHostFields> fields;
  com::Ref<IHostField> field;
  com::Ref<IEnumSurvey> surveys;
  com::String name;
  int32_t index = -1;
  RETURN_IF_FAILED(surveyClass->get_SurveyDataset(dataset.Out()));
  const auto container = dataset.As<ISurveyContainer>();
  if (!container) return E_UNEXPECTED;
  RETURN_IF_FAILED(container->get_SurveySchema(schema.Out()));
  RETURN_IF_FAILED(schema->get_SystemFields(fields.Out()));
  RETURN_IF_FAILED(schema->FindSystemField(voskSurveySFIsDeleted, &index));
  RETURN_IF_FAILED(fields->get_Field(index, field.Out()));
  RETURN_IF_FAILED(field->get_Name(name.Out()));
  // The name of the flag's column comes from the schema. Negating "= 0" takes every value but 0 as
  // deleted.
  const std::u16string deleted = u"NOT " + sql::Equals(name, 0);
  RETURN_IF_FAILED(dataset->SearchSurveys(com::String(deleted).get(), surveys.Out()));
  for (com::Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;)
    RETURN_IF_FAILED(survey->get_ID(&ids->emplace_back()));
  return S_OK;
}

HRESULT NameOf(ISurveyClass* surveyClass, FieldTypeSettings type, std::u16string* name) {
  com::Ref<IHostField> field;
  com::String text;
  RETURN_IF_FAILED(FindClassField(surveyClass, type, -1, &field));
  RETURN_IF_FAILED(field->get_Name(text.Out()));
  *name = text.str();
  return S_OK;
}

// As the database sorts them.
bool ComesBefore(const com::Variant& a, const com::Variant& b) {
  // Null comes before all values, and two Nulls are equal, as std::sort needs a strict order.
  if (a.IsNull() || b.IsNull()) return a.IsNull() && !b.IsNull();
  if (a.vt == VT_BSTR && b.vt == VT_BSTR) return os::CompareNoCase(a.Text(), b.Text()) < 0;
  return com::CompareVariants(a, b) == com::Order::kLess;
}

}  // namespace

struct FittingObjects::Found {
  Object object;
  std::vector<com::Variant> sorted;
};

FittingObjects::FittingObjects(const IdentFields& fields, int32_t most) {
  // If preparing fails, most_ stays 0 and Read gives an empty list without a query.
  if (!fields.chosen() || FAILED(com::Guard([&] { return Prepare(fields); }))) return;
  most_ = most < 0 ? std::numeric_limits<std::size_t>::max() : static_cast<std::size_t>(most);
}

HRESULT FittingObjects::Prepare(const IdentFields& fields) {
  class_ = fields.chosen();
  const auto internal = class_.As<ISurveyClassInternal>();
  const auto table = internal ? com::Query<IHostDataset>(internal->GetClassTable()) : nullptr;
  com::String name;
  std::u16string survey;
  if (!table) return E_UNEXPECTED;
  RETURN_IF_FAILED(table->GetName(name.Out()));
  RETURN_IF_FAILED(NameOf(class_, ftID, &key_));
  RETURN_IF_FAILED(NameOf(class_, ftSurveyID, &survey));
  table_ = sql::Name(name);
  order_ = survey;
  for (std::size_t i = 0; i < fields.values().size(); ++i) {
    const IdentFields::Definition& field = fields.definitions()[i];
    const IdentFields::Value& value = fields.values()[i];
    if (!field.domain) return E_UNEXPECTED;
    if (field.style != fsHidden) {
      shown_.push_back(field);
      // Only custom fields are added: the survey already stands first, and ReadPage puts the key
      // last.
      if (field.type == ftCustom) order_ += u", " + sql::Name(field.name);
    }
    // A text from a list of values is a whole code, not the beginning of one.
    const bool isBeginning = value.code.vt == VT_BSTR && !field.domain.As<IListValueDomain>();
    const std::u16string text(isBeginning ? os::Trim(value.code.Text()) : u"");
    std::u16string fits;
    if (!text.empty()) {
      const std::u16string column = sql::Name(field.name);
      // "P1" gives the range from "P1" to just below "P1" with the last character behind it: "P1"
      // and "P12" fit, "P2" doesn't. Unlike a pattern, a range lets the database use an index.
      fits = sql::And(column + u" >= " + sql::Literal(text),
                      column + u" < " + sql::Literal(text + std::u16string(kLastCharacter)));
    } else if (field.style != fsEdit || !(isBeginning || value.code.IsNull())) {
      RETURN_IF_FAILED(IdentFields::Equals(field, value.code, &fits));
    } else if (field.type == ftSurveyID) {
      std::vector<int32_t> deleted;
      RETURN_IF_FAILED(DeletedSurveys(class_, &deleted));
      if (!deleted.empty()) fits = u"NOT " + sql::In(survey, deleted);
    }
    where_ = sql::And(where_, fits);
  }
  return S_OK;
}

const std::vector<FittingObjects::Object>& FittingObjects::Read(std::size_t count) {
  // With 13 objects read and 16 asked for, wanted is 3 and the page starts at offset 13.
  count = std::min(count, most_);
  if (count <= read_.size()) return read_;
  std::vector<Found> page;
  const std::size_t wanted = count - read_.size();
  // What a failed page had collected is dropped; the empty page then ends the list below.
  if (FAILED(com::Guard([&] { return ReadPage(wanted, &page); }))) page.clear();
  for (Found& found : page) read_.push_back(std::move(found.object));
  if (page.size() < wanted) most_ = read_.size();
  return read_;
}

// The rows of one page, whose order a search doesn't keep. While a table is edited, the database reads file
// and edits side by side in the order of the index only if all columns of that order are asked for: hence
// GROUP BY.
HRESULT FittingObjects::ReadPage(std::size_t count, std::vector<Found>* page) {
  const std::u16string columns = key_ + u", " + order_;
  std::u16string rows = u"SELECT " + key_ + u" FROM (SELECT " + columns + u" FROM " + table_;
  if (!where_.empty()) rows += u" WHERE " + where_;
  // The key breaks ties between equal names. Without it, an object could appear on two pages or on
  // none.
  rows += u" ORDER BY " + order_ + u", " + key_ + u" LIMIT " + sql::Number(static_cast<int32_t>(count)) +
          u" OFFSET " + sql::Number(static_cast<int32_t>(read_.size())) + u") GROUP BY " + columns;
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> objects;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(sql::InList(key_, rows)).get()));
  RETURN_IF_FAILED(class_->Search(filter, VARIANT_TRUE, objects.Out()));
  for (com::Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
    Found& found = page->emplace_back();
    int32_t survey = -1;
    RETURN_IF_FAILED(object->get_ID(&found.object.id));
    RETURN_IF_FAILED(object->get_SurveyID(&survey));
    // The sort values follow ORDER BY: survey, shown custom fields, key. A change to one order
    // must be made in the other.
    found.sorted.emplace_back(survey);
    for (const IdentFields::Definition& field : shown_) {
      com::Variant value;
      com::String text;
      RETURN_IF_FAILED(ReadFieldValue(object, field, &value));
      // A missing value leaves an empty text, so that each text stays in its column.
      if (!common::IsMissing(value)) RETURN_IF_FAILED(field.domain->GetText(value, text.Out()));
      found.object.texts.push_back(text.str());
      if (field.type == ftCustom) found.sorted.push_back(std::move(value));
    }
    found.sorted.emplace_back(found.object.id);
  }
  std::ranges::sort(*page, [](const Found& a, const Found& b) {
    return std::ranges::lexicographical_compare(a.sorted, b.sorted, ComesBefore);
  });
  return S_OK;
}

}  // namespace inputkit
