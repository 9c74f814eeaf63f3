// The survey objects of a class: found by ID, row or filter, and kept apart by their keys.
#include <charconv>

#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/classes/survey_class.h"
#include "fieldstore/queries/join_cursor.h"
#include "fieldstore/queries/query_preparation.h"
#include "fieldstore/queries/search_cursor.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

int32_t SurveyClass::HasGeometry() { return IsFeatureType(ObjectType()) ? 1 : 0; }

IHostTable* SurveyClass::GetClassTable() { return table_; }

HRESULT SurveyClass::GetSurveyObject(int32_t ID, ISurveyObject** Object) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  if (!Object) return E_POINTER;
  *Object = nullptr;
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(table_->GetRow(ID, row.Out()));
  return row ? GetObjectForRow(row, Object) : E_FAIL;
}

// There is one live object for a row, whoever asks: the one bound to it, the one that was stored as this row
// and isn't bound yet, or the one that a cache holds.
HRESULT SurveyClass::GetObjectForRow(IHostRow* Row, ISurveyObject** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  const auto bindable = com::Query<IRowExInternal>(Row);
  com::Ref<ISurveyObjectInternal> object;
  int32_t rowID = 0, objectID = 0;
  if (!bindable || !dataset_) return E_UNEXPECTED;
  RETURN_IF_FAILED(Row->get_OID(&rowID));
  RETURN_IF_FAILED(bindable->GetBoundObject(object.Out()));
  if (object) {
    RETURN_IF_FAILED(object->GetObjectID(&objectID));
    if (objectID != rowID) RETURN_IF_FAILED(object->Recycle());
  } else {
    object = dataset_->internal().FindStored(id_, rowID);
    if (object) RETURN_IF_FAILED(object->InitExisting(dataset_, self_, table_, Row));
  }
  if (object) return object->QueryInterface(ISurveyObject::iid, reinterpret_cast<void**>(Object));
  const HRESULT cached = dataset_->internal().FindCachedObject(rowID, id_, Object);
  return cached == S_FALSE ? NewObjectForRow(Row, Object) : cached;
}

HRESULT SurveyClass::NewObjectForRow(IHostRow* Row, ISurveyObject** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  com::Ref<ISurveyObjectInternal> object;
  RETURN_IF_FAILED(com::CreateObject(objectClsid_, &object));
  RETURN_IF_FAILED(object->InitExisting(dataset_, self_, table_, Row));
  return object->QueryInterface(ISurveyObject::iid, reinterpret_cast<void**>(Object));
}

HRESULT SurveyClass::Search(ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                            IEnumSurveyObject** Objects) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  com::Ref<ClassSearchCursor> cursor;
  RETURN_IF_FAILED(com::Create(&cursor, self_.get(), Filter, Recycling != VARIANT_FALSE));
  return cursor.CopyTo(Objects);
}

HRESULT SurveyClass::JoinSearch(ISurveyObjectJoinFilter* Filter, IEnumSurveyObjectPair** Pairs) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  if (!Filter) return E_INVALIDARG;
  if (!Pairs) return E_POINTER;
  *Pairs = nullptr;
  com::Ref<JoinSearchCursor> cursor;
  RETURN_IF_FAILED(com::Create(&cursor, self_.get(), Filter));
  return cursor.CopyTo(Pairs);
}

HRESULT SurveyClass::ObjectCount(ISurveyObjectFilter* Filter, int32_t* Count) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  if (!Count) return E_POINTER;
  *Count = 0;
  com::Ref<IHostQueryFilter> query;
  com::Ref<IIDSet> keepAlive;
  RETURN_IF_FAILED(PrepareSurveyClassQuery(self_, Filter, &query, &keepAlive));
  return table_->RowCount(query, Count);
}

HRESULT SurveyClass::SubmitRow(IHostRow* Row) {
  com::Ref<IHostRowSet> rows;
  const com::Ref<IHostTableWrite> writer = table_.As<IHostTableWrite>();
  if (!Row) return E_INVALIDARG;
  if (!writer) return E_UNEXPECTED;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostRowSet, &rows));
  RETURN_IF_FAILED(rows->Add(Row));
  return writer->DeleteRows(rows);
}

// ---- keys: the unique indexes that the class's model defines

HRESULT SurveyClass::LoadKeys() {
  if (keys_) return S_OK;
  com::Ref<IHostIndexes> indexes;
  com::Ref<IHostFields> tableFields;
  int32_t indexCount = 0;
  if (!table_) return E_UNEXPECTED;
  RETURN_IF_FAILED(schema_.get_Indexes(indexes.Out()));
  RETURN_IF_FAILED(table_->get_Fields(tableFields.Out()));
  RETURN_IF_FAILED(indexes->get_IndexCount(&indexCount));
  std::vector<Key> keys;
  for (int32_t i = 0; i < indexCount; ++i) {
    com::Ref<IHostIndex> index;
    com::Ref<IHostFields> fields;
    VARIANT_BOOL unique = VARIANT_FALSE;
    int32_t count = 0;
    RETURN_IF_FAILED(indexes->get_Index(i, index.Out()));
    if (!index) continue;
    RETURN_IF_FAILED(index->get_IsUnique(&unique));
    if (!unique) continue;
    RETURN_IF_FAILED(index->get_Fields(fields.Out()));
    if (!fields) return E_FAIL;
    RETURN_IF_FAILED(fields->get_FieldCount(&count));
    Key key;
    for (int32_t j = 0; j < count; ++j) {
      com::Ref<IHostField> field;
      com::String name;
      int32_t position = -1;
      RETURN_IF_FAILED(fields->get_Field(j, field.Out()));
      RETURN_IF_FAILED(field->get_Name(name.Out()));
      RETURN_IF_FAILED(tableFields->FindField(name.get(), &position));
      if (position < 0) return E_UNEXPECTED;
      key.push_back({sql::Name(name), position});
    }
    if (!key.empty()) keys.push_back(std::move(key));
  }
  keys_ = std::move(keys);
  return S_OK;
}

int32_t SurveyClass::IsKeyField(int32_t SchemaField) {
  const int32_t position = schema_.TableFieldOfUserField(SchemaField);
  if (position < 0 || FAILED(com::Guard([&] { return LoadKeys(); }))) return 0;
  for (const Key& key : *keys_) {
    for (const KeyField& field : key) {
      if (field.tableField == position) return 1;
    }
  }
  return 0;
}

namespace {

// Numbers are written so that they are read back exactly.
HRESULT HasValue(std::u16string_view field, const VARIANT& value, std::u16string* condition) {
  com::Variant text(value);
  switch (value.vt) {
    case VT_EMPTY:
    case VT_NULL:
      *condition = sql::IsNull(field);
      return S_OK;
    case VT_BSTR:
      *condition = sql::Equals(field, text.Text());
      return S_OK;
    case VT_R4:
    case VT_R8:
    case VT_DATE: {
      char digits[32];
      const double number = value.vt == VT_R4 ? value.fltVal : value.dblVal;
      const auto end = std::to_chars(digits, std::end(digits), number).ptr;
      condition->assign(field).append(u" = ").append(digits, end);
      return S_OK;
    }
    default:
      if (FAILED(text.ChangeType(VT_BSTR, 0, com::Wording::kInvariant))) return E_FAIL;
      condition->assign(field).append(u" = ").append(text.Text());
      return S_OK;
  }
}

}  // namespace

HRESULT SurveyClass::KeyCondition(ISurveyObject* object, const Key& key, std::u16string* where) {
  const auto internal = com::Query<ISurveyObjectInternal>(object);
  if (!internal) return E_UNEXPECTED;
  for (const KeyField& field : key) {
    com::Variant value;
    std::u16string condition;
    RETURN_IF_FAILED(internal->GetRawValue(field.tableField, value.Out()));
    RETURN_IF_FAILED(HasValue(field.name, value, &condition));
    *where = sql::And(*where, condition);
  }
  return S_OK;
}

HRESULT SurveyClass::IsKeyUnique(ISurveyObject* Object, VARIANT_BOOL* IsUnique) {
  if (!Object || !IsUnique) return E_INVALIDARG;
  *IsUnique = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    int32_t id = -1;
    if (!skipKeyCheck_) {
      RETURN_IF_FAILED(LoadKeys());
      RETURN_IF_FAILED(Object->get_ID(&id));
      for (const Key& key : *keys_) {
        int32_t others = 0;
        std::u16string where = id < 0 ? std::u16string() : u"SDB_OID <> " + sql::Number(id);
        RETURN_IF_FAILED(KeyCondition(Object, key, &where));
        RETURN_IF_FAILED(CountRowsWhere(table_, where, &others));
        if (others > 0) return S_OK;
      }
    }
    *IsUnique = VARIANT_TRUE;
    return S_OK;
  });
}

HRESULT SurveyClass::SetSkipKeyCheck(VARIANT_BOOL Skip) {
  skipKeyCheck_ = Skip != VARIANT_FALSE;
  return S_OK;
}

}  // namespace fieldstore
