/*
 * Gives access to the texts of operation code records by their number instead of by field index.
 * Text, Date and Put go through Of, which finds the fields of a record's set once and caches them
 * by set, so further records of that set need no new search. Number builds on Text.
 */
#include "codewright/code_records.h"

#include "common/field_files/read_number.h"
#include "common/values/values.h"
#include "idl/fieldstore.h"

namespace codewright {

const CodeRecords::Set& CodeRecords::Of(IDXDataObject* record) {
  com::Ref<IDXDataObjectSet> owner;
  record->get_ObjectSet(owner.Out());
  const auto [place, isNew] = sets_.try_emplace(owner.get());
  Set& set = place->second;
  const auto schema = owner.As<ISchema>();
  // A set without a schema keeps -1 for its fields, which Text, Date and Put take as absent.
  if (!isNew || !schema) return set;
  com::String name;
  if (SUCCEEDED(owner->get_Name(name.Out()))) set.name = name.str();
  schema->FindField(com::String(u"Date").get(), &set.date);
  char16_t number = u'1';
  for (int32_t& field : set.infos) {
    schema->FindField(com::String(std::u16string(u"Info") + number++).get(), &field);
  }
  return set;
}

std::optional<std::u16string> CodeRecords::Text(IDXDataObject* record, int number) {
  com::Variant value;
  // `number` has to be within 1 to kInfos: 1 reads infos[0], the field "Info1".
  const int32_t field = Of(record).infos[number - 1];
  if (field < 0 || FAILED(record->get_Value(field, value.Out())) || common::IsMissing(value) ||
      FAILED(value.ChangeType(VT_BSTR))) {
    return {};
  }
  return std::u16string(value.Text());
}

// "-,350" loses its comma and is read as -350, while "1,5" reaches ReadNumber unchanged.
std::optional<double> CodeRecords::Number(IDXDataObject* record, int number) {
  auto text = Text(record, number);
  if (!text) return {};
  // The first zeros of a field are gone, as is the point of "0.350": that is 350 mm, and so is ",350".
  if (text->starts_with(u',') || text->starts_with(u"-,")) text->erase(text->find(u','), 1);
  return common::ReadNumber(*text, u",");
}

com::Variant CodeRecords::Date(IDXDataObject* record) {
  com::Variant date;
  const int32_t field = Of(record).date;
  if (field >= 0) record->get_Value(field, date.Out());
  return date;
}

HRESULT CodeRecords::Put(IDXDataObject* record, int number, const VARIANT& value) {
  const int32_t field = Of(record).infos[number - 1];
  return field >= 0 ? record->put_Value(field, value) : E_FAIL;
}

}  // namespace codewright
