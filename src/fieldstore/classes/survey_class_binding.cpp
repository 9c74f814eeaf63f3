// How a class object comes to stand for a class of the dataset, a stored one or a new one, and how it lets go
// of it.
#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/classes/survey_class.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"

namespace fieldstore {

namespace {

// Binds a class object to a stored class or to one it creates, unbinds it again and switches the
// versioning of its table. OpenFromRow reads the members from the class's row and table; CreateNew
// makes the table first and then adds the row within an edit operation. Both load the schema and
// finish in BindExtension, which sets `id_` last, so an object whose binding failed still has -1.
// DeleteClassTable and Detach take the object off the dataset's list of open classes and set `id_`
// back.
HRESULT ReadGuid(IHostRow* row, int32_t field, GUID* guid) {
  com::Variant text;
  RETURN_IF_FAILED(row->get_Value(field, text.Out()));
  return com::ParseGuid(text.Text(), guid) ? S_OK : E_UNEXPECTED;
}

// Goes from the name of the shape field to its position and on to the field, which holds the
// definition. The table must be a feature class, or the result is E_FAIL.
HRESULT ReadGeometryDef(IHostTable* hostTable, com::Ref<IHostGeometryDef>* geometryDef) {
  const auto features = com::Query<IHostFeatureClass>(hostTable);
  com::String name;
  com::Ref<IHostFields> fields;
  com::Ref<IHostField> shape;
  int32_t index = -1;
  if (!features) return E_FAIL;
  RETURN_IF_FAILED(features->get_ShapeFieldName(name.Out()));
  RETURN_IF_FAILED(features->get_Fields(fields.Out()));
  RETURN_IF_FAILED(fields->FindField(name.get(), &index));
  RETURN_IF_FAILED(fields->get_Field(index, shape.Out()));
  return shape->get_GeometryDef(geometryDef->Out());
}

// A table that doesn't offer IHostDataset is left alone, and the result is S_OK.
HRESULT DeleteTable(IHostTable* hostTable) {
  const auto dataset = com::Query<IHostDataset>(hostTable);
  return dataset ? dataset->Delete() : S_OK;
}

}  // namespace

HRESULT SurveyClass::OpenFromRow(ISurveyDataset* Dataset, IHostRow* ClassRow, IHostTable* ClassTable) {
  if (!Dataset || !ClassRow || !ClassTable) return E_INVALIDARG;
  // The cast checks nothing: `Dataset` has to be a SurveyDataset, not just some implementation of
  // ISurveyDataset.
  dataset_ = static_cast<SurveyDataset*>(Dataset);
  table_ = ClassTable;
  return com::Guard([&]() -> HRESULT {
    int32_t id = 0;
    com::Variant name;
    RETURN_IF_FAILED(ReadInteger(ClassRow, SurveyClassesField::ID, &id));
    // IDs count from 1. A negative one would also pass for an unbound object wherever `id_ < 0` is
    // tested.
    if (id <= 0) return E_UNEXPECTED;
    // Other types have no shape field to read, so their `geometryDef_` stays empty.
    if (IsFeatureType(ObjectType())) RETURN_IF_FAILED(ReadGeometryDef(table_, &geometryDef_));
    RETURN_IF_FAILED(ClassRow->get_Value(SurveyClassesField::Name, name.Out()));
    // A database null arrives as another variant type and is refused, so a class never opens
    // without a name.
    if (name.vt != VT_BSTR) return E_UNEXPECTED;
    name_ = name.Text();
    RETURN_IF_FAILED(ReadGuid(ClassRow, SurveyClassesField::ObjCLSID, &objectClsid_));
    RETURN_IF_FAILED(ReadGuid(ClassRow, SurveyClassesField::ExtCLSID, &extensionClsid_));
    RETURN_IF_FAILED(ReadGuid(ClassRow, SurveyClassesField::ModelID, &modelID_));
    // Gets the local `id`, because `id_` is still -1 at this point.
    RETURN_IF_FAILED(schema_.Init(dataset_, SchemaKind::kClass, ObjectType(), id, table_,
                                  dataset_->internal().GetSystemTable(table::FieldSpecs)));
    BindExtension(id);
    return S_OK;
  });
}

// A class works without its extension, too, when that can't be created. During `Init` the class has no ID
// yet.
void SurveyClass::BindExtension(int32_t id) {
  // GUID_NULL stands for a class without an extension, so nothing is created for it.
  if (extensionClsid_ != GUID_NULL && SUCCEEDED(com::CreateObject(extensionClsid_, &extension_)))
    extension_->Init(helper_);
  // Must come after InsertClassRow, which stores `objectClsid_` as it was given; done earlier, the
  // default would end up in the row.
  if (objectClsid_ == GUID_NULL) objectClsid_ = DefaultObjectClsid();
  // From here on the object counts as bound, and Detach and FinalRelease use this ID to take it
  // off the list.
  id_ = id;
}

HRESULT SurveyClass::CreateNew(ISurveyDataset* Dataset, BSTR Name, BSTR TablePrefix, IHostFields* Fields,
                               GUID ObjectClsid, GUID ExtensionClsid, IHostSpatialReference* SpatialReference,
                               IHostWorkspace* Workspace, BSTR DatabaseName, BSTR Owner,
                               IHostGeometryDef* GeometryDef, BSTR ConfigKeyword, GUID ModelID,
                               VARIANT_BOOL Versioned) {
  if (!Dataset || !SpatialReference) return E_INVALIDARG;
  dataset_ = static_cast<SurveyDataset*>(Dataset);
  objectClsid_ = ObjectClsid;
  extensionClsid_ = ExtensionClsid;
  modelID_ = ModelID;
  return com::Guard([&]() -> HRESULT {
    name_ = com::View(Name);
    // The table is made before the edit operation begins, so aborting that doesn't remove it and
    // the error path below deletes it explicitly.
    RETURN_IF_FAILED(CreateSurveyClassTable(Workspace, com::View(TablePrefix),
                                            {.name = name_,
                                             .type = ObjectType(),
                                             .fields = Fields,
                                             .spatialReference = SpatialReference,
                                             .geometryTemplate = GeometryDef,
                                             .keyword = com::View(ConfigKeyword)},
                                            &table_, &geometryDef_));
    int32_t id = -1;
    // Filled by BeginEditOperation and handed back when the operation ends or is aborted. It is
    // still VARIANT_FALSE if registering the versions failed and no operation was begun.
    VARIANT_BOOL started = VARIANT_FALSE;
    DatasetInternal& dataset = dataset_->internal();
    // From here each step runs only if those before it succeeded. `result` thus keeps the first
    // error, and a single block cleans up for them all.
    HRESULT result = Versioned ? SetRegisteredAsVersioned(Versioned) : S_OK;
    if (SUCCEEDED(result)) result = dataset.BeginEditOperation(&started);
    if (SUCCEEDED(result)) result = InsertClassRow(com::View(DatabaseName), com::View(Owner), &id);
    if (SUCCEEDED(result))
      result = schema_.Init(dataset_, SchemaKind::kClass, ObjectType(), id, table_,
                            dataset.GetSystemTable(table::FieldSpecs));
    if (SUCCEEDED(result)) result = dataset.EndEditOperation(started);
    if (FAILED(result)) {
      // The results of the cleanup are ignored so that the caller gets the error that caused it.
      dataset.AbortEditOperation(started);
      DeleteTable(table_);
      // The schema holds a reference of its own to the table, so it is reset too. Both resets
      // follow DeleteTable, which still needs `table_`.
      schema_.Reset();
      table_.Reset();
      return result;
    }
    BindExtension(id);
    return S_OK;
  });
}

HRESULT SurveyClass::InsertClassRow(std::u16string_view database, std::u16string_view owner, int32_t* id) {
  IHostTable* const classes = dataset_->internal().GetSystemTable(table::SurveyClasses);
  com::Ref<IHostRowBuffer> row;
  if (!classes) return E_UNEXPECTED;
  RETURN_IF_FAILED(classes->CreateRowBuffer(row.Out()));
  // The ID isn't among the values set here; InsertSystemRow reports the new row's ID through `id`.
  RETURN_IF_FAILED(PutInteger(row, SurveyClassesField::SDID, dataset_->id()));
  RETURN_IF_FAILED(PutText(row, SurveyClassesField::Name, name_));
  RETURN_IF_FAILED(PutText(row, SurveyClassesField::DBName, database));
  RETURN_IF_FAILED(PutText(row, SurveyClassesField::Owner, owner));
  RETURN_IF_FAILED(PutInteger(row, SurveyClassesField::SOType, ObjectType()));
  // A class that names none keeps to the usual objects, whatever these will be.
  RETURN_IF_FAILED(PutText(row, SurveyClassesField::ObjCLSID, com::GuidText(objectClsid_)));
  RETURN_IF_FAILED(PutText(row, SurveyClassesField::ExtCLSID, com::GuidText(extensionClsid_)));
  RETURN_IF_FAILED(PutText(row, SurveyClassesField::ModelID, com::GuidText(modelID_)));
  return InsertSystemRow(classes, row, id);
}

// The dataset opens a new object when the deletion is taken back, so this one leaves the list of open
// classes.
HRESULT SurveyClass::DeleteClassTable() {
  // A second call ends here, as the first one has set `id_` to -1 through Detach.
  if (id_ < 0) return S_OK;
  // If the table can't be deleted, the object stays bound and listed.
  RETURN_IF_FAILED(DeleteTable(table_));
  return Detach();
}

HRESULT SurveyClass::Detach() {
  // Forget needs the ID, so this comes before the reset below. Further calls find -1 and do
  // nothing.
  if (dataset_ && id_ >= 0) dataset_->registries().Forget(table::SurveyClasses, id_, self_);
  id_ = -1;
  return S_OK;
}

// ---- versions

HRESULT SurveyClass::SetRegisteredAsVersioned(VARIANT_BOOL Registered) {
  const com::Ref<IHostVersionRegistration> registration = table_.As<IHostVersionRegistration>();
  VARIANT_BOOL registered = VARIANT_FALSE;
  if (!registration) return S_OK;
  RETURN_IF_FAILED(registration->get_IsRegisteredAsVersioned(&registered));
  // The `!` on both sides compares truth, not numbers. With `registered` -1 and `Registered` 1
  // both sides are false, so nothing changes; with 0 and -1 they differ and the table is
  // registered.
  return !registered == !Registered ? S_OK : registration->RegisterAsVersioned(Registered);
}

HRESULT SurveyClass::GetTableVersionState(VARIANT_BOOL* HasVersionedEdits) {
  if (!HasVersionedEdits) return E_POINTER;
  *HasVersionedEdits = VARIANT_FALSE;
  const com::Ref<IHostVersionRegistration2> registration = table_.As<IHostVersionRegistration2>();
  // A table without this interface has no versioned edits to report, so the VARIANT_FALSE set
  // above stands.
  return registration ? registration->get_HasVersionedEdits(HasVersionedEdits) : S_OK;
}

}  // namespace fieldstore
