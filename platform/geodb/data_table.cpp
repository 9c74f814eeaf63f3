/*
 * Answers the host's questions about one table from the description `info_` and passes changes of
 * the schema on to the database behind `state_`. An object is obtained through `Of`, enters itself
 * in the workspace state while it is constructed and leaves it again in `FinalRelease`. Fields,
 * shape column, empty row and column list are derived from the description, and `KeepUp` has to
 * run before they are used, since a change of the schema raises the revision they belong to. The
 * extent is kept in the same way, but by the change mark of the database. Work that may throw is
 * done inside `Run`.
 */
#include "geodb/data_table.h"

#include <algorithm>

#include "com/module.h"
#include "geodb/domain.h"
#include "geodb/enumerations.h"
#include "geodb/geometry_def.h"
#include "geodb/identifier.h"
#include "geodb/names.h"
#include "geodb/result.h"
#include "geodb/workspace.h"

namespace geodb {

// A hit hands out the object that is already alive. After a miss nothing is stored here, because
// `FinalConstruct` makes the entry itself.
HRESULT DataTable::Of(const StateRef& state, const Table& info, com::Ref<DataTable>* table) {
  const auto found = state->tables.find(info->id);
  if (found == state->tables.end()) return com::Create(table, state, info);
  *table = com::Ref<DataTable>(found->second.get());
  return S_OK;
}

HRESULT DataTable::FinalConstruct(const StateRef& state, const Table& info) {
  state_ = state;
  info_ = info;
  // The entry must not count as a reference: `FinalRelease`, which removes it, is reached when the
  // last reference is gone, and an owning entry would put that off forever.
  state->tables[info->id] = this;
  return S_OK;
}

void DataTable::FinalRelease() {
  // Without this `Of` would hand out a dead object the next time the table is asked for.
  state_->tables.erase(info_->id);
  // Gives back what `ChangeSchemaLock` took, so that a lock the host forgot does not outlive the
  // object.
  database().locks().Change(info_->id, FileLocks::kNone);
}

// The base list names the interfaces for all kinds of tables, so this sorts out those that do not
// suit this one: feature class and spatial dataset need a shape field, and version registration
// needs a shared database. Other interfaces are let through.
bool DataTable::Answers(const GUID& iid) const {
  if (iid == IHostFeatureClass::iid || iid == IHostSpatialDataset::iid) return info_->shapeField >= 0;
  if (iid == IHostVersionRegistration::iid || iid == IHostVersionRegistration2::iid)
    return database().kind() == FileKind::kShared;
  return true;
}

// The empty row and the columns are built again at once, the fields and the shape column when they
// are next asked for. References got from `emptyRow`, `allColumns` or `shapes` therefore hold only
// until a call that finds a new revision.
void DataTable::KeepUp() {
  if (revision_ == info_->revision) return;
  revision_ = info_->revision;
  fields_.Reset();
  shapes_.reset();
  emptyRow_.clear();
  allColumns_.clear();
  for (const FieldInfo& field : info_->fields) {
    // The ID takes no place among the values, so columns and fields are numbered differently. With
    // the fields ID, NAME, SHAPE the columns are NAME 0 and SHAPE 1, while `FindField` counts NAME
    // as 1.
    if (field.type == FieldType::kId) continue;
    allColumns_.push_back(static_cast<int>(emptyRow_.size()));
    Value value = field.defaultValue;
    // A field that refuses null and has no default starts with an empty text or a zero. The last
    // branch relies on the order of the enumeration: types behind `kDate` that are neither text
    // nor integer stay null.
    if (IsNull(value) && !field.nullable) {
      if (field.type == FieldType::kString) {
        value = std::string();
      } else if (field.type == FieldType::kSmallInteger || field.type == FieldType::kInteger) {
        value = int64_t{0};
      } else if (field.type <= FieldType::kDate) {
        value = 0.0;
      }
    }
    emptyRow_.push_back(std::move(value));
  }
  // When the table has more columns than those counted above, the rest get default-constructed
  // values. They are not listed in `allColumns_`.
  emptyRow_.resize(info_->columns.size());
}

const std::vector<Value>& DataTable::emptyRow() {
  KeepUp();
  return emptyRow_;
}
const std::vector<int>& DataTable::allColumns() {
  KeepUp();
  return allColumns_;
}

// Made on first demand and kept for this revision. A failing import of the reference is thrown,
// not returned, so callers need to be ready for an exception.
ShapeColumn& DataTable::shapes() {
  KeepUp();
  if (!shapes_) {
    com::Ref<IHostSpatialReference> reference;
    // A table without geometry gets a default description here instead of a failure.
    const GeometryInfo geometry = info_->geometry.value_or(GeometryInfo());
    com::ThrowIfFailed(ImportReference(geometry.reference, &reference));
    shapes_ = std::make_unique<ShapeColumn>(geometry.shapeType, std::move(reference));
  }
  return *shapes_;
}

// ---- fields and indexes

HRESULT DataTable::MakeFields() {
  // Has to come before the test of `fields_`, which would otherwise pass off the fields of an
  // older revision as current.
  KeepUp();
  if (fields_) return S_OK;
  std::vector<com::Ref<Field>> fields;
  for (std::size_t i = 0; i < info_->fields.size(); ++i) {
    const FieldInfo& field = info_->fields[i];
    com::Ref<IHostDomainKind> domain;
    com::Ref<GeometryDef> geometryDef;
    // A domain name that the catalogue does not know leaves the field without a domain; it is no
    // error.
    if (const auto described =
            field.domain.empty() ? std::nullopt : database().catalogue().Domain(field.domain))
      RETURN_IF_FAILED(NewDomain(*described, &domain));
    if (field.type == FieldType::kGeometry) {
      RETURN_IF_FAILED(
          com::Create(&geometryDef, info_->geometry.value_or(GeometryInfo()), shapes().reference()));
    }
    // Outlives the table's object; then there is nothing left to change.
    const auto keeper = [state = std::weak_ptr(state_), info = info_, i](const com::String& alias,
                                                                         IHostDomainKind* domain) {
      return Run([&]() -> HRESULT {
        // The field holds the workspace weakly, so a field that the host keeps does not hold the
        // database open. The locked reference then keeps it alive until the change is done.
        const StateRef workspace = state.lock();
        if (!workspace) return E_UNEXPECTED;
        DomainInfo described;
        if (domain) RETURN_IF_FAILED(DescribeDomain(domain, &described));
        Catalogue& catalogue = workspace->database->ToChange();
        // The domain goes in before the field that names it. One that already exists under this
        // name is used as it stands; the two descriptions are not compared.
        if (domain && !catalogue.Domain(described.name)) catalogue.AddDomain(described);
        catalogue.PutField(*info, static_cast<int>(i), ToUtf8(alias), described.name);
        return S_OK;
      });
    };
    fields.emplace_back();
    RETURN_IF_FAILED(com::Create(&fields.back(), field, domain.get(),
                                 static_cast<IHostGeometryDef*>(geometryDef.get()), Field::Keeper(keeper)));
  }
  return com::Create(&fields_, std::move(fields));
}

HRESULT DataTable::get_Fields(IHostFields** Fields) {
  // As in the other getters here, the result is cleared before anything can fail, so the host does
  // not find an old pointer after an error.
  if (!Fields) return E_POINTER;
  *Fields = nullptr;
  return Run([&]() -> HRESULT {
    RETURN_IF_FAILED(MakeFields());
    return fields_.CopyTo(Fields);
  });
}

HRESULT DataTable::FindField(BSTR Name, int32_t* Index) {
  // Gives the position among the fields of the description, with the ID counted, and a negative
  // number when there is no such field.
  return Run([&] { return Put(info_->Find(ToUtf8(Name)), Index); });
}

HRESULT DataTable::GetNumbers(BSTR Field, IHostEnumIDs** Numbers) {
  if (!Numbers) return E_POINTER;
  *Numbers = nullptr;
  return Run([&]() -> HRESULT {
    const int field = info_->Find(ToUtf8(Field));
    if (field < 0) return E_INVALIDARG;
    com::Ref<IdEnumeration> numbers;
    // Hands on the name as the description spells it, not as the host wrote it.
    RETURN_IF_FAILED(
        com::Create(&numbers, database().session().UndoneNumbers(*info_, info_->fields[field].name)));
    return numbers.CopyTo(Numbers);
  });
}

HRESULT DataTable::get_HeldRows(IHostEnumIDs** IDs) {
  if (!IDs) return E_POINTER;
  *IDs = nullptr;
  return Run([&]() -> HRESULT {
    std::vector<int32_t> held;
    // Lists the rows whose objects are alive at this moment. The map is unordered, and so are the
    // IDs.
    for (const auto& [id, row] : rows_) held.push_back(id);
    com::Ref<IdEnumeration> ids;
    RETURN_IF_FAILED(com::Create(&ids, std::move(held)));
    return ids.CopyTo(IDs);
  });
}

HRESULT DataTable::get_Stored(BSTR* List) {
  return Run([&] { return ToText(database().session().EditedRows(*info_, Edited::kStored)).CopyTo(List); });
}

HRESULT DataTable::get_Deleted(BSTR* List) {
  return Run([&] { return ToText(database().session().EditedRows(*info_, Edited::kDeleted)).CopyTo(List); });
}

HRESULT DataTable::get_Changed(BSTR* List) {
  return Run([&] { return ToText(database().session().EditedRows(*info_, Edited::kChanged)).CopyTo(List); });
}

HRESULT DataTable::BringBack(BSTR Where, IHostEnumIDs** IDs) {
  if (!IDs) return E_POINTER;
  *IDs = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<IdEnumeration> ids;
    RETURN_IF_FAILED(com::Create(&ids, database().session().BringBack(*info_, ToUtf8(Where))));
    // Live row objects may hold values from before, so all of them are marked, whichever IDs came
    // back.
    RowsChanged();
    return ids.CopyTo(IDs);
  });
}

HRESULT DataTable::get_Indexes(IHostIndexes** Indexes) {
  if (!Indexes) return E_POINTER;
  *Indexes = nullptr;
  return Run([&]() -> HRESULT {
    // The fields of an index are taken from `fields_`, so these must exist first. The host thereby
    // meets the same field objects here as in `get_Fields`, whereas the index objects are new with
    // each call.
    RETURN_IF_FAILED(MakeFields());
    com::Ref<geodb::Indexes> indexes;
    RETURN_IF_FAILED(com::Create(&indexes));
    for (const IndexInfo& info : database().catalogue().Indexes(*info_)) {
      com::Ref<Index> index;
      com::Ref<geodb::Fields> fields;
      RETURN_IF_FAILED(com::Create(&index));
      RETURN_IF_FAILED(com::Create(&fields));
      for (const std::string& name : info.fields) {
        com::Ref<IHostField> field;
        RETURN_IF_FAILED(fields_->get_Field(info_->Find(name), field.Out()));
        RETURN_IF_FAILED(fields->AddField(field));
      }
      RETURN_IF_FAILED(index->put_Name(ToText(info.name).get()));
      RETURN_IF_FAILED(index->put_IsUnique(info.unique ? VARIANT_TRUE : VARIANT_FALSE));
      RETURN_IF_FAILED(index->putref_Fields(fields));
      RETURN_IF_FAILED(indexes->Add(index));
    }
    return indexes.CopyTo(Indexes);
  });
}

HRESULT DataTable::AddField(IHostField* Field) {
  // Takes only fields that offer `IFieldInside`, because the whole description is read from the
  // object itself. `DeleteField` needs no more than the name and is content with any
  // implementation.
  const com::Ref<IFieldInside> inside = com::Query<IFieldInside>(Field);
  if (!inside) return E_INVALIDARG;
  return Run([&]() -> HRESULT {
    FieldInfo field;
    RETURN_IF_FAILED(inside->Self()->Describe(&field));
    // Held to the end of the block, so domain and field are added under the same `Alone`.
    const Database::Alone catalogue = database().ToChange(*info_);
    // A field may bring a domain that this database has not seen yet. It must be known before the
    // field refers to it.
    if (IHostDomainKind* domain = inside->Self()->domain(); domain && !catalogue->Domain(field.domain)) {
      DomainInfo described;
      RETURN_IF_FAILED(DescribeDomain(domain, &described));
      catalogue->AddDomain(described);
    }
    catalogue->AddField(*info_, field);
    return S_OK;
  });
}

HRESULT DataTable::DeleteField(IHostField* Field) {
  if (!Field) return E_INVALIDARG;
  return Run([&]() -> HRESULT {
    com::String name;
    RETURN_IF_FAILED(Field->get_Name(name.Out()));
    // The temporary that `ToChange` returns lives to the end of the statement, and so for the
    // whole of `DropField`.
    database().ToChange(*info_)->DropField(*info_, ToUtf8(name));
    return S_OK;
  });
}

HRESULT DataTable::AddIndex(IHostIndex* Index) {
  return Run([&]() -> HRESULT {
    IndexInfo index;
    RETURN_IF_FAILED(DescribeIndex(Index, &index));
    database().ToChange(*info_)->AddIndex(*info_, index);
    return S_OK;
  });
}

HRESULT DataTable::DeleteIndex(IHostIndex* Index) {
  if (!Index) return E_INVALIDARG;
  return Run([&]() -> HRESULT {
    com::String name;
    // The index is found by its name alone; its fields and its uniqueness are not compared.
    RETURN_IF_FAILED(Index->get_Name(name.Out()));
    database().ToChange(*info_)->DropIndex(*info_, ToUtf8(name));
    return S_OK;
  });
}

HRESULT DataTable::get_HasOID(VARIANT_BOOL* HasOID) { return PutBool(info_->idField >= 0, HasOID); }
// A table without an ID field answers with an empty name and not with an error.
HRESULT DataTable::get_OIDFieldName(BSTR* Name) {
  return (info_->idField < 0 ? com::String() : ToText(info_->key)).CopyTo(Name);
}

HRESULT DataTable::get_RowClass(IUnknown** Identifier) {
  if (!Identifier) return E_POINTER;
  *Identifier = nullptr;
  CLSID clsid;
  // Text that is no GUID means plain rows: the host gets null and success. `NewRowObject` makes
  // the same test, and the two must stay in step.
  if (!com::ParseGuid(ToText(info_->rowClass), &clsid)) return S_OK;
  com::Ref<IHostIdentifier> identifier;
  RETURN_IF_FAILED(NewIdentifier(clsid, &identifier));
  return identifier.CopyTo(Identifier);
}

// Classes have no extensions and no relationships.
HRESULT DataTable::get_ExtensionClass(IUnknown** Identifier) { return Put(nullptr, Identifier); }
HRESULT DataTable::get_Extension(IUnknown** Extension) { return Put(nullptr, Extension); }
HRESULT DataTable::get_ExtensionProperties(IUnknown** Properties) { return Put(nullptr, Properties); }
HRESULT DataTable::get_RelationshipClasses(int32_t Role, IUnknown** Classes) { return Put(nullptr, Classes); }

HRESULT DataTable::get_ObjectClassID(int32_t* ID) { return Put(info_->id, ID); }
HRESULT DataTable::get_AliasName(BSTR* AliasName) {
  // A table without an alias shows its name instead, so the browse name is filled in as well.
  return ToText(info_->alias.empty() ? info_->name : info_->alias).CopyTo(AliasName);
}

// ---- feature class

HRESULT DataTable::get_ShapeType(int32_t* Type) {
  return Put(info_->geometry ? info_->geometry->shapeType : 0, Type);
}
HRESULT DataTable::get_FeatureType(int32_t* Type) { return Put(1, Type); }
HRESULT DataTable::get_ShapeFieldName(BSTR* Name) {
  return (info_->shapeField < 0 ? com::String() : ToText(info_->fields[info_->shapeField].name)).CopyTo(Name);
}
HRESULT DataTable::get_AreaField(IHostField** Field) { return Put(nullptr, Field); }
HRESULT DataTable::get_LengthField(IHostField** Field) { return Put(nullptr, Field); }
HRESULT DataTable::get_FeatureDataset(IHostDataset** Dataset) { return Put(nullptr, Dataset); }
HRESULT DataTable::get_FeatureClassID(int32_t* ID) { return get_ObjectClassID(ID); }

HRESULT DataTable::get_SpatialReference(IHostSpatialReference** Reference) {
  if (!Reference) return E_POINTER;
  *Reference = nullptr;
  return Run([&] { return shapes().reference().CopyTo(Reference); });
}

void DataTable::FindExtent() {
  // The mark belongs to the whole database, so a change in another table can also lead to a new
  // reading.
  const auto mark = database().ChangeMark();
  if (mark == extentMark_) return;
  extent_ = database().FullExtent(*info_, &everywhere_);
  // Set last: if `FullExtent` throws, the old mark stays and the next call tries again.
  extentMark_ = mark;
}

const Extent* DataTable::Narrowing(const Extent* wanted) {
  const auto coversAll = [&] {
    // Edges that coincide count as covered. An unknown extent is never covered, which keeps the
    // search narrowed.
    return extent_ && wanted->xMin <= extent_->xMin && wanted->yMin <= extent_->yMin &&
           wanted->xMax >= extent_->xMax && wanted->yMax >= extent_->yMax;
  };
  // What was known before the last changes tells whether it is worth while to look again.
  if (!wanted || (extent_ && !coversAll())) return wanted;
  // Suppose the extent is 0 to 100 both ways. A wanted area of 10 to 50 has already been returned
  // above without asking the database, which at worst costs speed. One of -10 to 200 comes here,
  // where the extent is brought up to date before it is trusted.
  FindExtent();
  // Rows without a shape lie in no area, yet reading everything would yield them. The area may
  // therefore be dropped only when `everywhere_` says that there are none.
  return everywhere_ && coversAll() ? nullptr : wanted;
}

HRESULT DataTable::get_Extent(IHostEnvelope** Extent) {
  if (!Extent) return E_POINTER;
  *Extent = nullptr;
  return Run([&] {
    // When no extent is known the box stays as constructed, and the host still gets an envelope.
    FindExtent();
    geometry::Box box;
    if (extent_) {
      box.xMin = extent_->xMin;
      box.yMin = extent_->yMin;
      box.xMax = extent_->xMax;
      box.yMax = extent_->yMax;
    }
    return geometry::NewEnvelope(box, shapes().reference()).CopyTo(Extent);
  });
}

// ---- dataset

HRESULT DataTable::GetName(BSTR* Name) { return ToText(info_->name).CopyTo(Name); }
HRESULT DataTable::GetBrowseName(BSTR* BrowseName) { return get_AliasName(BrowseName); }
HRESULT DataTable::SetBrowseName(BSTR BrowseName) { return PutAliasName(BrowseName); }

HRESULT DataTable::GetFullName(IHostName** FullName) {
  if (!FullName) return E_POINTER;
  *FullName = nullptr;
  com::Ref<WorkspaceName> workspace;
  com::Ref<ClassName> name;
  RETURN_IF_FAILED(com::Create(&workspace));
  // The name carries the path and the table's name as text and is not given this object.
  RETURN_IF_FAILED(workspace->put_PathName(PathText(state_->path).get()));
  RETURN_IF_FAILED(com::Create(&name));
  RETURN_IF_FAILED(name->put_Name(ToText(info_->name).get()));
  RETURN_IF_FAILED(name->putref_WorkspaceName(workspace));
  return name.CopyTo(FullName);
}

HRESULT DataTable::GetDatasetType(HostDatasetType* Type) {
  return Put(info_->shapeField >= 0 ? hostDatasetFeatureClass : hostDatasetTable, Type);
}
HRESULT DataTable::GetCategory(BSTR* Category) {
  return com::CopyText(info_->shapeField >= 0 ? u"Feature Class" : u"Table", Category);
}
HRESULT DataTable::GetSubsets(IHostEnumDataset** Subsets) { return Put(nullptr, Subsets); }

HRESULT DataTable::GetWorkspace(IHostWorkspace** Workspace) {
  if (!Workspace) return E_POINTER;
  *Workspace = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<geodb::Workspace> workspace;
    RETURN_IF_FAILED(geodb::Workspace::Of(state_, &workspace));
    return workspace.CopyTo(Workspace);
  });
}

HRESULT DataTable::GetPropertySet(IHostPropertySet** PropertySet) { return Put(nullptr, PropertySet); }
HRESULT DataTable::CanCopy(VARIANT_BOOL* CanCopy) { return PutBool(false, CanCopy); }
HRESULT DataTable::Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) {
  return E_NOTIMPL;
}
HRESULT DataTable::CanDelete(VARIANT_BOOL* CanDelete) { return PutBool(!database().readOnly(), CanDelete); }
HRESULT DataTable::CanRename(VARIANT_BOOL* CanRename) { return PutBool(!database().readOnly(), CanRename); }

HRESULT DataTable::Delete() {
  return Run([&]() -> HRESULT {
    // Rows that still wait to be written need the table, so they go out before it is dropped.
    state_->WriteBuffered();
    database().DropTable(*info_);
    // There may be no workspace object to tell. The message follows the drop, so listeners hear of
    // it only when `DropTable` has not thrown; `info_` still describes the table then.
    if (state_->workspace)
      state_->workspace->TellOfDataset(&IHostWorkspaceExtensionNotify::DatasetDeleted, this);
    database().Settle();
    return S_OK;
  });
}

HRESULT DataTable::Rename(BSTR Name) {
  return Run([&] {
    state_->WriteBuffered();
    // Copied before the renaming, after which the description may already carry the new name.
    const com::String old = ToText(info_->name);
    database().RenameTable(*info_, ToUtf8(Name));
    if (state_->workspace)
      state_->workspace->TellOfDataset(&IHostWorkspaceExtensionNotify::DatasetRenamed, this, old.get(), Name);
    database().Settle();
  });
}

// ---- locks, versions, description

HRESULT DataTable::ChangeSchemaLock(int32_t Lock) {
  // The cast below takes the host's number as a mode of `FileLocks`, so the two sets of constants
  // must agree and other numbers are turned away first.
  if (Lock != hostSchemaLockShared && Lock != hostSchemaLockExclusive) return E_INVALIDARG;
  return Run([&] {
    if (!database().locks().Change(info_->id, static_cast<FileLocks::Mode>(Lock)))
      throw DatabaseError(Fault::kBusy, "The table '" + info_->name + "' is in use by another application.");
  });
}
// Options are accepted and have no effect.
HRESULT DataTable::PutOption(int32_t Option) { return S_OK; }

// Zero stands for a table that is not registered; otherwise this is the same number as the class
// ID.
HRESULT DataTable::get_RegistrationID(int32_t* ID) { return Put(info_->registered ? info_->id : 0, ID); }
HRESULT DataTable::get_IsRegisteredAsVersioned(VARIANT_BOOL* IsRegistered) {
  return PutBool(info_->registered, IsRegistered);
}

HRESULT DataTable::RegisterAsVersioned(VARIANT_BOOL Register) {
  return Run([&] {
    // What `ToChange` returned is already destroyed when `Settle` runs in the next statement.
    database().ToChange(*info_)->PutRegistered(*info_, Register != 0);
    database().Settle();
  });
}

// Saved edits are in the table at once; only a running session holds some back.
HRESULT DataTable::get_HasVersionedEdits(VARIANT_BOOL* HasEdits) {
  return PutBool(database().session().Covers(info_->id), HasEdits);
}

HRESULT DataTable::PutRowClass(IUnknown* Identifier) { return E_NOTIMPL; }
HRESULT DataTable::PutExtensionClass(IUnknown* Identifier) { return E_NOTIMPL; }
HRESULT DataTable::PutModelName(BSTR Name) { return E_NOTIMPL; }
// Also serves `SetBrowseName`, so a new browse name changes the alias and leaves the table's name
// alone.
HRESULT DataTable::PutAliasName(BSTR AliasName) {
  return Run([&] { database().ToChange().PutAlias(*info_, ToUtf8(AliasName)); });
}

}  // namespace geodb
