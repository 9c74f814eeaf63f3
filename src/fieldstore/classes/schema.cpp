#include "fieldstore/classes/schema.h"

#include "com/module.h"
#include "common/identifiers.h"
#include "common/sql.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/unitbase.h"

namespace fieldstore {

HRESULT Schema::Init(ISurveyDataset* dataset, SchemaKind kind, voskSurveyObjectType type, int32_t schemaID,
                     IHostTable* hostTable, IHostTable* fieldSpecs) {
  if (!hostTable || !fieldSpecs) return E_UNEXPECTED;
  dataset_ = com::Query<ISurveyDatasetInternal>(dataset).get();
  kind_ = kind;
  type_ = type;
  schemaID_ = kind == SchemaKind::kSurveys ? -schemaID : schemaID;
  table_ = com::Ref(hostTable);
  fieldSpecs_ = com::Ref(fieldSpecs);
  return com::Guard([&] { return Load(); });
}

void Schema::Reset() { *this = Schema(); }

const TableSpec& Schema::spec() const {
  return kind_ == SchemaKind::kClass     ? ObjectTable(type_)
         : kind_ == SchemaKind::kFolders ? SystemTable(table::SurveyFolders)
                                         : SystemTable(table::Surveys);
}

HRESULT Schema::Load() {
  RETURN_IF_FAILED(LoadFields());
  return LoadUnits();
}

HRESULT Schema::LoadFields() {
  com::Ref<IHostFieldsEdit> user, system;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &user));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &system));
  userPositions_.clear();
  systemPositions_.clear();
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  RETURN_IF_FAILED(table_->get_Fields(fields.Out()));
  RETURN_IF_FAILED(fields->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String name;
    RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
    RETURN_IF_FAILED(field->get_Name(name.Out()));
    if (HasSystemPrefix(name)) continue;
    RETURN_IF_FAILED(user->AddField(field));
    userPositions_.push_back(i);
  }
  for (const FieldSpec& expected : spec().fields) {
    int32_t position = -1;
    if (FAILED(fields->FindField(com::String(expected.name).get(), &position))) position = -1;
    systemPositions_.push_back(position);
    if (position < 0 || !expected.published()) continue;
    com::Ref<IHostField> field;
    RETURN_IF_FAILED(fields->get_Field(position, field.Out()));
    RETURN_IF_FAILED(system->AddField(field));
  }
  userFields_ = user.As<IHostFields>();
  systemFields_ = system.As<IHostFields>();
  return S_OK;
}

HRESULT Schema::LoadUnits() {
  units_.assign(userPositions_.size(), {});
  return ForEachRowWhere(fieldSpecs_, sql::Equals(u"SchemaID", schemaID_), [&](IHostRow* row) -> HRESULT {
    com::Variant name, category;
    RETURN_IF_FAILED(row->get_Value(FieldSpecsField::FieldName, name.Out()));
    RETURN_IF_FAILED(row->get_Value(FieldSpecsField::UOMCatID, category.Out()));
    if (name.vt != VT_BSTR) return E_UNEXPECTED;
    int32_t index = -1;
    if (FAILED(userFields_->FindField(name.bstrVal, &index)) || index < 0) return S_OK;
    Unit& unit = units_[index];
    ReadInteger(row, FieldSpecsField::RID, &unit.reference);
    if (category.vt != VT_BSTR) return S_OK;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostIdentifier, &unit.category));
    return unit.category->put_Value(category);
  });
}

int32_t Schema::TableFieldOfUserField(int32_t index) const {
  return index >= 0 && static_cast<std::size_t>(index) < userPositions_.size() ? userPositions_[index] : -1;
}

int32_t Schema::TableFieldOfSystemField(int32_t key) const {
  return key >= 0 && static_cast<std::size_t>(key) < systemPositions_.size() ? systemPositions_[key] : -1;
}

HRESULT Schema::get_Fields(IHostFields** Fields) { return userFields_.CopyTo(Fields); }
HRESULT Schema::get_SystemFields(IHostFields** SystemFields) { return systemFields_.CopyTo(SystemFields); }

namespace {

// The definition of a class in the model that it was made from; null when there is none.
HRESULT FindClassDefinition(IHostRow* classRow, com::Ref<ISurveyClassDef>* definition) {
  com::Variant modelID;
  RETURN_IF_FAILED(classRow->get_Value(SurveyClassesField::ModelID, modelID.Out()));
  GUID model;
  com::Ref<ISurveyModel> modelObject;
  if (!com::ParseGuid(modelID.Text(), &model) || model == GUID_NULL) return S_OK;
  const HRESULT created = com::CreateObject(model, &modelObject);
  if (created == REGDB_E_CLASSNOTREG) return S_OK;
  RETURN_IF_FAILED(created);
  std::u16string className;
  RETURN_IF_FAILED(ReadText(classRow, SurveyClassesField::Name, &className));
  int32_t count = 0;
  RETURN_IF_FAILED(modelObject->get_SurveyClassDefCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClassDef> candidate;
    com::String name;
    RETURN_IF_FAILED(modelObject->get_SurveyClassDef(i, candidate.Out()));
    RETURN_IF_FAILED(candidate->get_Name(name.Out()));
    if (name == className) {
      *definition = std::move(candidate);
      break;
    }
  }
  return S_OK;
}

}  // namespace

HRESULT Schema::get_Indexes(IHostIndexes** Indexes) {
  if (!Indexes) return E_POINTER;
  *Indexes = nullptr;
  if (kind_ != SchemaKind::kClass) return E_FAIL;
  if (!dataset_) return E_UNEXPECTED;
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(
      FindFirstRowWhere(dataset_->GetSystemTable(table::SurveyClasses), sql::Equals(u"ID", schemaID_), &row));
  if (!row) return E_FAIL;
  com::Ref<ISurveyClassDef> definition;
  RETURN_IF_FAILED(com::Guard([&] { return FindClassDefinition(row, &definition); }));
  com::Ref<IHostIndexesEdit> indexes;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostIndexes, &indexes));
  int32_t count = 0;
  if (definition) RETURN_IF_FAILED(definition->get_IndexCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostIndex> index;
    RETURN_IF_FAILED(definition->get_Index(i, index.Out()));
    RETURN_IF_FAILED(indexes->Add(index));
  }
  return indexes.As<IHostIndexes>().CopyTo(Indexes);
}

HRESULT Schema::GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) {
  if (!Unitbase) return E_POINTER;
  if (TableFieldOfUserField(Index) < 0) return E_INVALIDARG;
  *Unitbase = nullptr;
  if (Category) *Category = nullptr;
  const Unit& unit = units_[Index];
  if (unit.reference == 0) return S_OK;
  RETURN_IF_FAILED(dataset_->GetScalarRef(unit.reference, Unitbase));
  return *Unitbase && Category ? unit.category.CopyTo(Category) : S_OK;
}

HRESULT Schema::SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) {
  if (TableFieldOfUserField(Index) < 0) return E_INVALIDARG;
  const GUID category = common::GuidFromUID(Category);
  if ((Unitbase != nullptr) != (category != GUID_NULL)) return E_INVALIDARG;
  int32_t reference = 0;
  if (Unitbase) RETURN_IF_FAILED(dataset_->GetScalarRefID(Unitbase, &reference));

  com::Ref<IHostField> field;
  com::String name;
  RETURN_IF_FAILED(userFields_->get_Field(Index, field.Out()));
  RETURN_IF_FAILED(field->get_Name(name.Out()));
  const std::u16string where =
      sql::And(sql::Equals(u"SchemaID", schemaID_), sql::Equals(u"FieldName", name.view()));
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(fieldSpecs_, where, &row));
  if (reference == 0) {
    if (row) RETURN_IF_FAILED(row->Delete());
  } else {
    com::Ref<IHostRowBuffer> values = row;
    if (!row) {
      RETURN_IF_FAILED(fieldSpecs_->CreateRowBuffer(values.Out()));
      RETURN_IF_FAILED(PutInteger(values, FieldSpecsField::SchemaID, schemaID_));
      RETURN_IF_FAILED(PutText(values, FieldSpecsField::FieldName, name));
    }
    RETURN_IF_FAILED(PutInteger(values, FieldSpecsField::RID, reference));
    RETURN_IF_FAILED(PutText(values, FieldSpecsField::UOMCatID, com::GuidText(category)));
    RETURN_IF_FAILED(row ? row->Store() : InsertSystemRow(fieldSpecs_, values, nullptr));
  }
  units_[Index] = {reference, com::Ref(Category)};
  return S_OK;
}

HRESULT Schema::FindField(BSTR Name, int32_t* Index) {
  return userFields_ ? userFields_->FindField(Name, Index) : E_UNEXPECTED;
}

HRESULT Schema::FindFieldByAliasName(BSTR AliasName, int32_t* Index) {
  return userFields_ ? userFields_->FindFieldByAliasName(AliasName, Index) : E_UNEXPECTED;
}

HRESULT Schema::FindSystemField(int32_t Field, int32_t* Index) {
  if (!Index) return E_POINTER;
  if (!systemFields_) return E_UNEXPECTED;
  const auto fields = spec().fields;
  if (Field < 0 || static_cast<std::size_t>(Field) >= fields.size()) return E_INVALIDARG;
  return systemFields_->FindField(com::String(fields[Field].name).get(), Index);
}

HRESULT Schema::AddField(IHostField* Field, int32_t* Index) {
  if (!Field) return E_INVALIDARG;
  if (!table_) return E_UNEXPECTED;
  VARIANT_BOOL started = VARIANT_FALSE;
  const Schema before = *this;  // with the units of all fields
  RETURN_IF_FAILED(dataset_->BeginEditOperation(&started));
  HRESULT result = table_->AddField(Field);
  if (SUCCEEDED(result)) result = com::Guard([&] { return Load(); });
  if (SUCCEEDED(result)) result = dataset_->EndEditOperation(started);
  if (FAILED(result)) {
    *this = before;
    dataset_->AbortEditOperation(started);
    return result;
  }
  if (!Index) return S_OK;
  com::String name;
  RETURN_IF_FAILED(Field->get_Name(name.Out()));
  return userFields_->FindField(name.get(), Index);
}

// Names of indexes are shared by all tables of a workspace, so the dataset's ID goes behind. The caller's
// index may belong to a model and stays as it is.
HRESULT Schema::OwnIndex(IHostIndex* index, com::Ref<IHostIndex>* own) {
  if (!table_ || !dataset_) return E_UNEXPECTED;
  com::String name;
  com::Ref<IHostFields> fields;
  com::Ref<IHostIndexEdit> copy;
  RETURN_IF_FAILED(index->get_Name(name.Out()));
  RETURN_IF_FAILED(index->get_Fields(fields.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostIndex, &copy));
  const std::u16string ownName = name.str() + u'_' + sql::Number(dataset_->GetID());
  RETURN_IF_FAILED(copy->put_Name(com::String(ownName).get()));
  RETURN_IF_FAILED(copy->put_IsUnique(VARIANT_FALSE));
  RETURN_IF_FAILED(copy->putref_Fields(fields));
  *own = copy.As<IHostIndex>();
  return S_OK;
}

HRESULT Schema::AddIndex(IHostIndex* Index) {
  if (!Index) return S_OK;
  com::Ref<IHostIndex> own;
  RETURN_IF_FAILED(OwnIndex(Index, &own));
  return table_->AddIndex(own);
}

// Takes an index as it was added, or one of the table's.
HRESULT Schema::DeleteIndex(IHostIndex* Index) {
  if (!Index) return E_INVALIDARG;
  com::Ref<IHostIndex> own;
  RETURN_IF_FAILED(OwnIndex(Index, &own));
  return SUCCEEDED(table_->DeleteIndex(own)) ? S_OK : table_->DeleteIndex(Index);
}

}  // namespace fieldstore
