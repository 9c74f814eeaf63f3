/*
 * Holds the fields of one kind of record, the records themselves and a table of children by
 * parent. CreateObject makes a record through a class object, ties it to this set, stores it under
 * a rising id and passes it to the container's sequence if the set has joined one. Adding a field
 * extends the existing records and drops the cached field kinds, which records fetch when they are
 * written to. Searches, sorts and child queries read the current state and hand out separate
 * lists.
 */
#include "transfercore/data_object_set.h"

#include <algorithm>

#include "com/enumeration.h"
#include "common/identifiers.h"
#include "common/values/values.h"
#include "idl/host_identifier.h"
#include "os/text.h"

namespace transfercore {
namespace {

using Objects = std::vector<com::Ref<IDXDataObject>>;

// The list is taken by value and moved into the enumeration, which therefore stays as it is when
// the set changes later.
HRESULT HandOut(Objects objects, IEnumDXDataObject** out) {
  com::Ref<com::EnumerationOf<IEnumDXDataObject, IDXDataObject>> enumeration;
  RETURN_IF_FAILED(com::Create(&enumeration, std::move(objects)));
  return com::Ref<IEnumDXDataObject>(enumeration).CopyTo(out);
}

// Gives the variant type in which DataObject::put_Value stores a field's values. Two results are
// markers, not types: VT_EMPTY makes put_Value refuse the write, while VT_NULL lets it succeed but
// keeps no converted value, so writing 5 reads back as VT_NULL.
VARTYPE StoredAs(HostFieldType type) {
  switch (type) {
    case hostFieldSmallInteger:
      return VT_I2;
    case hostFieldInteger:
      return VT_I4;
    case hostFieldSingle:
      return VT_R4;
    case hostFieldDouble:
      return VT_R8;
    case hostFieldString:
      return VT_BSTR;
    case hostFieldDate:
      // Dates are kept as plain doubles, so a VT_DATE doesn't match the stored type and goes
      // through the conversion in put_Value.
      return VT_R8;
    case hostFieldOID:
    case hostFieldGeometry:
    case hostFieldBlob:
      return VT_EMPTY;
  }
  return VT_NULL;
}

struct SortKey {
  std::size_t field;
  bool descending;
};

// Missing values come last, and first when descending.
bool ComesBefore(const std::vector<com::Variant>& a, const std::vector<com::Variant>& b, bool descending) {
  // Keys are compared in order and the first difference decides. Both vectors must have the same
  // length, which Sort ensures.
  for (std::size_t i = 0; i < a.size(); ++i) {
    const bool noA = common::IsMissing(a[i]), noB = common::IsMissing(b[i]);
    if (noA || noB) {
      // With only a missing, noB is false: ascending returns false and puts a after b, descending
      // returns true and puts it first.
      if (noA != noB) return noB != descending;
      continue;
    }
    const com::Order order = com::CompareVariants(a[i], b[i]);
    if (order == com::Order::kLess) return !descending;
    if (order == com::Order::kGreater) return descending;
  }
  // A full tie must be false in both directions, as std::stable_sort requires of its comparison.
  return false;
}

}  // namespace

void DataObjectSet::FinalRelease() {
  // Callers may still hold records when the set goes away. Detaching clears their back pointers,
  // so get_ObjectSet then answers E_UNEXPECTED instead of using a dead set.
  for (const Record& record : objects_) {
    if (const auto inside = record.object.As<IDXDataObjectInternal>()) inside->Detach();
  }
}

// ---- the set

HRESULT DataObjectSet::get_ID(int32_t* ID) {
  if (!ID) return E_INVALIDARG;
  *ID = id_;
  return S_OK;
}

HRESULT DataObjectSet::get_Name(BSTR* Name) {
  if (!Name) return E_INVALIDARG;
  *Name = com::AllocateText(name_);  // never null
  return *Name ? S_OK : E_OUTOFMEMORY;
}

HRESULT DataObjectSet::get_Type(voskSurveyDataObjectType* Type) {
  if (!Type) return E_INVALIDARG;
  *Type = voskSurveyUnknownObject;
  return S_OK;
}

HRESULT DataObjectSet::get_Count(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(objects_.size());
  return S_OK;
}

HRESULT DataObjectSet::get_Object(int32_t Index, IDXDataObject** Object) {
  if (!Object) return E_INVALIDARG;
  *Object = nullptr;
  if (Index < 0 || static_cast<std::size_t>(Index) >= objects_.size()) return E_INVALIDARG;
  return objects_[Index].object.CopyTo(Object);
}

HRESULT DataObjectSet::get_ObjectByID(int32_t ID, IDXDataObject** Object) {
  if (!Object) return E_INVALIDARG;
  *Object = nullptr;
  const auto found = FindRecord(ID);
  return found == objects_.end() ? E_FAIL : found->object.CopyTo(Object);
}

HRESULT DataObjectSet::get_DataObjectClsid(IHostIdentifier** Clsid) {
  if (!Clsid) return E_INVALIDARG;
  *Clsid = nullptr;
  com::Ref<IHostIdentifier> identifier;
  RETURN_IF_FAILED(common::CreateUID(CLSID_DXDataObject, &identifier));
  return identifier.CopyTo(Clsid);
}

HRESULT DataObjectSet::FindObjectClass() {
  // Asks through the controlling unknown and not directly, so that an outer object which this set
  // is part of can name its own record class.
  const auto self = com::Query<IDXDataObjectSet>(ControllingUnknown());
  com::Ref<IHostIdentifier> identifier;
  if (!self || FAILED(self->get_DataObjectClsid(identifier.Out())) || !identifier) return E_UNEXPECTED;
  com::Variant text;
  if (FAILED(identifier->get_Value(text.Out())) || text.vt != VT_BSTR) return E_INVALIDARG;
  CLSID clsid;
  if (FAILED(com::CLSIDFromText(text.Text(), &clsid))) return E_UNEXPECTED;
  // Kept in objectClass_, so CreateObject goes through this lookup just until it has succeeded
  // once.
  return FAILED(com::GetClassObject(clsid, &objectClass_)) ? E_UNEXPECTED : S_OK;
}

HRESULT DataObjectSet::CreateObject(IDXDataObject** Object) {
  if (!Object) return E_INVALIDARG;
  *Object = nullptr;
  if (!objectClass_) RETURN_IF_FAILED(FindObjectClass());
  com::Ref<IDXDataObject> object;
  objectClass_->CreateInstance(nullptr, IDXDataObject::iid, object.OutVoid());
  const com::Ref<IDXDataObjectInternal> inside = object.As<IDXDataObjectInternal>();
  // Also catches a failed CreateInstance, whose result isn't looked at. A class without the
  // internal interface can't be used, as Init, Detach and AddValue go through it.
  if (!inside) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    const auto self = com::Query<IDXDataObjectSet>(ControllingUnknown());
    // The record starts with one empty value per current field. Init comes before the push, so a
    // record that fails here doesn't enter the list.
    RETURN_IF_FAILED(inside->Init(self, this, fields_.size(), nextId_));
    // Appending with rising ids keeps objects_ sorted by id, which the binary search in FindRecord
    // depends on.
    objects_.push_back({nextId_, object});
    ++nextId_;
    if (sequence_) sequence_->Add(object);
    return object.CopyTo(Object);
  });
}

std::vector<DataObjectSet::Record>::iterator DataObjectSet::FindRecord(int32_t id) {
  const auto found = std::lower_bound(objects_.begin(), objects_.end(), id,
                                      [](const Record& record, int32_t value) { return record.id < value; });
  // lower_bound gives the first id not below the wanted one: with records 1, 3 and 4, a search for
  // 2 lands on 3, so the id has to be compared again.
  return found != objects_.end() && found->id == id ? found : objects_.end();
}

HRESULT DataObjectSet::RemoveObject(IDXDataObject* Object) {
  if (!Object) return E_INVALIDARG;
  int32_t id = 0;
  RETURN_IF_FAILED(Object->get_ID(&id));
  const auto found = FindRecord(id);
  // Ids are unique just within a set, so a record of another set may carry the same one. The
  // pointer comparison keeps it from removing ours, and a foreign record counts as nothing to do.
  if (found == objects_.end() || found->object.get() != Object) return S_OK;
  return com::Guard([&] {
    // The erase below drops the list's reference, while Object is still needed for the family
    // table and the sequence.
    const com::Ref<IDXDataObject> held = found->object;
    objects_.erase(found);
    families_.erase(Object);
    // E_FAIL means that the sequence didn't know the record; it has left this set all the same.
    return !sequence_ || sequence_->Remove(Object) ? S_OK : E_FAIL;
  });
}

HRESULT DataObjectSet::RemoveAllObjects() {
  return com::Guard([&] {
    // Must run while objects_ is still filled, since it walks that list. It leaves sequence_ in
    // place, so records created afterwards still reach the container.
    const HRESULT left = Leave();
    std::vector<Record> objects;
    // The records are released at the end of the block, when the set's own tables are already
    // empty.
    objects.swap(objects_);
    families_.clear();
    return left;
  });
}

// ---- children

HRESULT DataObjectSet::RegisterChild(IDXDataObject* parent, IDXDataObject* child, int32_t role) {
  if (!parent || !child) return E_INVALIDARG;
  return com::Guard([&] {
    // The table belongs to the child's set, and the parent may come from another one. Duplicates
    // aren't filtered here; DataObject::AddParentObject does that before it calls.
    Family& family = families_[parent];
    // Holding the parent keeps its address, which is the key, from being reused by another object
    // while the entry exists.
    family.parent = com::Ref(parent);
    family.children.emplace(role, com::Ref(child));
  });
}

HRESULT DataObjectSet::UnregisterChild(IDXDataObject* parent, IDXDataObject* child, int32_t role) {
  const auto family = families_.find(parent);
  if (family == families_.end()) return S_OK;
  auto& children = family->second.children;
  const auto [begin, end] = children.equal_range(role);
  // The same child can be listed under several roles, so both role and pointer have to match, and
  // one entry goes per call.
  const auto found = std::find_if(begin, end, [&](const auto& entry) { return entry.second.get() == child; });
  if (found != end) children.erase(found);
  // Dropping the family with its last child also releases the parent.
  if (children.empty()) families_.erase(family);
  return S_OK;
}

HRESULT DataObjectSet::GetChildren(IDXDataObject* Parent, IEnumDXDataObject** Children) {
  if (!Parent || !Children) return E_INVALIDARG;
  *Children = nullptr;
  return com::Guard([&]() -> HRESULT {
    Objects found;
    if (const auto family = families_.find(Parent); family != families_.end()) {
      const auto& children = family->second.children;
      // Starts at role -1, so lower roles are left out. A child linked under roles 3 and 5 appears
      // twice.
      for (auto child = children.lower_bound(-1); child != children.end(); ++child)
        found.push_back(child->second);
    }
    // Has to be read before the list is moved away.
    const bool none = found.empty();
    RETURN_IF_FAILED(HandOut(std::move(found), Children));
    return none ? E_FAIL : S_OK;  // callers get an empty enumeration all the same
  });
}

HRESULT DataObjectSet::GetChildrenByRole(IDXDataObject* Parent, int32_t Role, IEnumDXDataObject** Children) {
  if (!Children) return E_INVALIDARG;
  *Children = nullptr;
  return com::Guard([&] {
    Objects found;
    if (const auto family = families_.find(Parent); family != families_.end()) {
      // The role is matched exactly; -1 is no wildcard here. Unlike GetChildren, finding nothing
      // gives S_OK with an empty enumeration.
      const auto [begin, end] = family->second.children.equal_range(Role);
      for (auto child = begin; child != end; ++child) found.push_back(child->second);
    }
    return HandOut(std::move(found), Children);
  });
}

// ---- searching and sorting

HRESULT DataObjectSet::Search(IHostField* Field, VARIANT Value, IEnumDXDataObject** Objects) {
  if (!Field || !Objects) return E_INVALIDARG;
  *Objects = nullptr;
  com::String name;
  if (FAILED(Field->get_Name(name.Out()))) return E_FAIL;
  // The field is matched by name, so it needn't be the same object as the set's own.
  const int32_t index = Find(name, &IHostField::get_Name);
  if (index < 0) return E_FAIL;
  return com::Guard([&] {
    // Qualified because the parameter Objects hides the list type of that name.
    transfercore::Objects found;
    for (const Record& record : objects_) {
      com::Variant value;
      record.object->get_Value(index, value.Out());
      if (common::SameValue(value, Value)) found.push_back(record.object);
    }
    return HandOut(std::move(found), Objects);
  });
}

HRESULT DataObjectSet::Sort(voskSurveySortType SortType, IHostFields* Fields, IEnumDXDataObject** Objects) {
  if (!Fields || !Objects) return E_INVALIDARG;
  *Objects = nullptr;
  return com::Guard([&]() -> HRESULT {
    int32_t count = 0;
    RETURN_IF_FAILED(Fields->get_FieldCount(&count));
    std::vector<int32_t> indexes;
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostField> field;
      com::String name;
      HostFieldType wanted = hostFieldString, type = hostFieldString;
      // From here on, a field that can't be matched by name and type ends the sort with S_OK and a
      // null enumeration, as does an empty set. Callers must test the pointer as well as the
      // result.
      if (FAILED(Fields->get_Field(i, field.Out())) || !field) return S_OK;
      field->get_Name(name.Out());
      field->get_Type(&wanted);
      const int32_t index = Find(name, &IHostField::get_Name);
      if (index < 0 || FAILED(fields_[index].field->get_Type(&type)) || type != wanted) {
        return S_OK;
      }
      indexes.push_back(index);
    }
    if (objects_.empty()) return S_OK;

    struct Sorted {
      com::Ref<IDXDataObject> object;
      std::vector<com::Variant> keys;
    };
    std::vector<Sorted> sorted;
    sorted.reserve(objects_.size());
    // Keys are read once per record, in the order of Fields, so that comparing doesn't call
    // get_Value again and again.
    for (const Record& record : objects_) {
      sorted.push_back({record.object, std::vector<com::Variant>(indexes.size())});
      for (std::size_t i = 0; i < indexes.size(); ++i) {
        record.object->get_Value(indexes[i], sorted.back().keys[i].Out());
      }
    }
    // Keys 5, missing, 2 give 2, 5, missing, or missing, 5, 2 when descending. Being stable, the
    // sort keeps ties in list order in both directions, and an empty Fields leaves the order
    // unchanged.
    std::stable_sort(sorted.begin(), sorted.end(), [&](const Sorted& a, const Sorted& b) {
      return ComesBefore(a.keys, b.keys, SortType == voskSurveyDescending);
    });
    transfercore::Objects objects;
    objects.reserve(sorted.size());
    for (Sorted& item : sorted) objects.push_back(std::move(item.object));
    return HandOut(std::move(objects), Objects);
  });
}

// ---- fields

HRESULT DataObjectSet::get_Fields(IHostFields** Fields) {
  if (!Fields) return E_INVALIDARG;
  *Fields = nullptr;
  com::Ref<IHostFields> list;
  if (FAILED(com::CreateObject(CLSID_HostFields, &list))) return E_UNEXPECTED;
  const auto edit = list.As<IHostFieldsEdit>();
  if (!edit) return E_UNEXPECTED;
  // The list is new for each call but holds the set's own field objects; adding to it doesn't add
  // a field to the set.
  for (const FieldEntry& entry : fields_) RETURN_IF_FAILED(edit->AddField(entry.field));
  return list.CopyTo(Fields);
}

HRESULT DataObjectSet::get_Indexes(IHostIndexes** Indexes) {
  if (!Indexes) return E_INVALIDARG;
  *Indexes = nullptr;
  return E_NOTIMPL;
}

HRESULT DataObjectSet::get_SystemFields(IHostFields** SystemFields) {
  if (!SystemFields) return E_INVALIDARG;
  *SystemFields = nullptr;
  return E_FAIL;
}

HRESULT DataObjectSet::GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) {
  if (!Unitbase) return E_INVALIDARG;
  *Unitbase = nullptr;
  if (Category) *Category = nullptr;
  if (!HasField(Index)) return E_INVALIDARG;
  const FieldEntry& entry = fields_[Index];
  if (!entry.unit) return E_FAIL;
  if (Category) entry.category.CopyTo(Category);
  return entry.unit.CopyTo(Unitbase);
}

HRESULT DataObjectSet::SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) {
  // Unit and category must be given together or both be null, which clears them. GetUnitbase
  // relies on this when it tests the unit alone.
  if (!HasField(Index) || !Unitbase != !Category) return E_INVALIDARG;
  FieldEntry& entry = fields_[Index];
  entry.unit = com::Ref(Unitbase);
  entry.category = com::Ref(Category);
  return S_OK;
}

// The member pointer chooses which text is compared, name or alias. Case is ignored, the first
// match wins, and a field whose text can't be read is passed over.
int32_t DataObjectSet::Find(std::u16string_view name, HRESULT (IHostField::*text)(BSTR*)) const {
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    com::String own;
    if (SUCCEEDED((fields_[i].field->*text)(own.Out())) && os::EqualNoCase(own, name)) {
      return static_cast<int32_t>(i);
    }
  }
  return -1;
}

// An unknown name is no error: the result is S_OK with an index of -1.
HRESULT DataObjectSet::FindField(BSTR Name, int32_t* Index) {
  if (!Index) return E_INVALIDARG;
  *Index = Find(com::View(Name), &IHostField::get_Name);
  return S_OK;
}

HRESULT DataObjectSet::FindFieldByAliasName(BSTR AliasName, int32_t* Index) {
  if (!Index) return E_INVALIDARG;
  *Index = Find(com::View(AliasName), &IHostField::get_AliasName);
  return S_OK;
}

HRESULT DataObjectSet::FindSystemField(int32_t, int32_t* Index) {
  if (!Index) return E_INVALIDARG;
  *Index = -1;
  return E_FAIL;
}

HRESULT DataObjectSet::AddField(IHostField* Field, int32_t* Index) {
  if (!Field) return E_INVALIDARG;
  com::String name;
  // As Find ignores case, "DEPTH" is refused once "Depth" exists.
  if (FAILED(Field->get_Name(name.Out())) || Find(name, &IHostField::get_Name) >= 0) return E_FAIL;
  return com::Guard([&] {
    fields_.push_back({com::Ref(Field), nullptr, nullptr});
    // Dropped before the records are told, so their next write fetches a table that includes the
    // new field.
    kinds_.reset();
    if (Index) *Index = static_cast<int32_t>(fields_.size()) - 1;
    // Each record needs one value per field, or its indexes would no longer match fields_.
    for (const Record& record : objects_) {
      if (const auto inside = record.object.As<IDXDataObjectInternal>()) inside->AddValue();
    }
  });
}

HRESULT DataObjectSet::GetFieldKinds(std::shared_ptr<const FieldKinds>* kinds) {
  return com::Guard([&]() -> HRESULT {
    // Built on demand and then shared by the records. Changes to a field's type or flags go
    // unnoticed until AddField drops the table.
    if (!kinds_) {
      FieldKinds list;
      for (const FieldEntry& entry : fields_) {
        HostFieldType type = hostFieldString;
        VARIANT_BOOL nullable = VARIANT_TRUE, editable = VARIANT_TRUE;
        if (FAILED(entry.field->get_Type(&type)) || FAILED(entry.field->get_IsNullable(&nullable)) ||
            FAILED(entry.field->get_Editable(&editable))) {
          // Nothing is cached on failure, so the next call tries again.
          return E_UNEXPECTED;
        }
        list.push_back({StoredAs(type), nullable != VARIANT_FALSE, editable != VARIANT_FALSE});
      }
      kinds_ = std::make_shared<const FieldKinds>(std::move(list));
    }
    *kinds = kinds_;
    return S_OK;
  });
}

// ---- the container's sequence

HRESULT DataObjectSet::Join(int32_t id, const std::shared_ptr<ObjectSequence>& sequence) {
  id_ = id;
  return com::Guard([&] {
    // Brings in records made before the set was added; later ones are added by CreateObject
    // through sequence_.
    for (const Record& record : objects_) sequence->Add(record.object);
    sequence_ = sequence;
  });
}

HRESULT DataObjectSet::Leave() {
  bool all = true;
  // The &= doesn't short-circuit, so the remaining records are still taken out after one has
  // failed. Without a sequence there is nothing to leave and the result is S_OK.
  for (const Record& record : objects_) all &= !sequence_ || sequence_->Remove(record.object);
  return all ? S_OK : E_FAIL;
}

}  // namespace transfercore
