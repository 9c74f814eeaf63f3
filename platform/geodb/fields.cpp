/*
 * Keeps ordered lists of fields and of indexes, found by position or by name. Fields takes in
 * nothing but the library's own Field objects, recognised by IFieldInside, and may have empty
 * places, which its methods have to allow for. Indexes takes any IHostIndex except null and works
 * through that interface. DescribeIndex reads one index and the names of its fields into an
 * IndexInfo.
 */
#include "geodb/fields.h"

#include "geodb/result.h"
#include "os/text.h"

namespace geodb {
namespace {

constexpr int32_t kMostFields = 10000;

// In a list of three, 0 to 2 are in and 3 is not; in an empty list nothing is. The sign is tested
// first, because the cast would turn -1 into a huge number.
template <class T>
bool IsIn(int32_t index, const std::vector<T>& items) {
  return index >= 0 && static_cast<std::size_t>(index) < items.size();
}

}  // namespace

HRESULT Fields::get_FieldCount(int32_t* Count) { return Put(fields_.size(), Count); }

// A good index can still lead to an empty place, so callers have to test the field for null, as
// DescribeIndex does.
HRESULT Fields::get_Field(int32_t Index, IHostField** Field) {
  if (!Field) return E_POINTER;
  *Field = nullptr;
  return IsIn(Index, fields_) ? fields_[Index].CopyTo(Field) : E_INVALIDARG;
}

// The first match wins, whatever the case of its letters, and empty places are passed over. No
// match is no error: *Index becomes -1 with S_OK.
HRESULT Fields::FindField(BSTR Name, int32_t* Index) {
  if (!Index) return E_POINTER;
  const auto found = std::find_if(
      fields_.begin(), fields_.end(),
      [name = com::View(Name)](const auto& field) { return field && os::EqualNoCase(field->name(), name); });
  *Index = found == fields_.end() ? -1 : static_cast<int32_t>(found - fields_.begin());
  return S_OK;
}

// A field without an alias is found by its name, since alias() falls back to that.
HRESULT Fields::FindFieldByAliasName(BSTR AliasName, int32_t* Index) {
  if (!Index) return E_POINTER;
  const auto found =
      std::find_if(fields_.begin(), fields_.end(), [name = com::View(AliasName)](const auto& field) {
        return field && os::EqualNoCase(field->alias(), name);
      });
  *Index = found == fields_.end() ? -1 : static_cast<int32_t>(found - fields_.begin());
  return S_OK;
}

// Growing adds empty places for putref_Field to fill, and shrinking drops fields from the end. Two
// fields set to a count of four leave places 2 and 3 empty.
HRESULT Fields::put_FieldCount(int32_t Count) {
  if (Count < 0 || Count > kMostFields) return E_INVALIDARG;
  return com::Guard([&] { fields_.resize(static_cast<std::size_t>(Count)); });
}

HRESULT Fields::putref_Field(int32_t Index, IHostField* Field) {
  const com::Ref<IFieldInside> inside = com::Query<IFieldInside>(Field);
  if (!inside || !IsIn(Index, fields_)) return E_INVALIDARG;
  // The list shares the caller's object rather than copying it, so later changes to that field
  // show here.
  fields_[Index] = inside->Self();
  return S_OK;
}

// Appends even if there are empty places: after put_FieldCount(2) on an empty list, the new field
// has index 2.
HRESULT Fields::AddField(IHostField* Field) {
  const com::Ref<IFieldInside> inside = com::Query<IFieldInside>(Field);
  if (!inside) return E_INVALIDARG;
  return com::Guard([&] { fields_.push_back(inside->Self()); });
}

HRESULT Fields::DeleteAllFields() {
  fields_.clear();
  return S_OK;
}

HRESULT Fields::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  com::Ref<Fields> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->Assign(this));
  *Copy = copy.Detach();
  return S_OK;
}

// Copies the fields as well.
HRESULT Fields::Assign(IHostClone* Source) {
  const com::Ref<IHostFields> source = com::Query<IHostFields>(Source);
  if (!source || fixed_) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    // The copies are gathered apart and moved in at the end, so a failure halfway leaves the old
    // list whole.
    std::vector<com::Ref<Field>> copies;
    for (const com::Ref<Field>& field : static_cast<Fields*>(source.get())->fields_) {
      // Adding the place before the test keeps empty places, and with them the index of each later
      // field.
      copies.emplace_back();
      if (!field) continue;
      RETURN_IF_FAILED(com::Create(&copies.back()));
      RETURN_IF_FAILED(copies.back()->Assign(field));
    }
    fields_ = std::move(copies);
    return S_OK;
  });
}

// Order counts, and an empty place equals nothing but another empty place.
HRESULT Fields::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  const com::Ref<IHostFields> other = com::Query<IHostFields>(Other);
  if (!other) return PutBool(false, Equal);
  const auto& others = static_cast<Fields*>(other.get())->fields_;
  bool equal = fields_.size() == others.size();
  for (std::size_t i = 0; equal && i < fields_.size(); ++i) {
    VARIANT_BOOL same = VARIANT_TRUE;
    if (!fields_[i] || !others[i]) {
      equal = !fields_[i] && !others[i];
    } else {
      RETURN_IF_FAILED(fields_[i]->IsEqual(others[i], &same));
      equal = same;
    }
  }
  return PutBool(equal, Equal);
}

HRESULT Fields::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  return PutBool(com::SameObject(static_cast<IHostClone*>(this), Other), Identical);
}

HRESULT Index::get_Name(BSTR* Name) { return name_.CopyTo(Name); }
HRESULT Index::get_IsUnique(VARIANT_BOOL* IsUnique) { return PutBool(unique_, IsUnique); }
HRESULT Index::get_Fields(IHostFields** Fields) { return fields_.CopyTo(Fields); }
HRESULT Index::put_Name(BSTR Name) {
  name_ = com::View(Name);
  return S_OK;
}
HRESULT Index::put_IsUnique(VARIANT_BOOL IsUnique) {
  unique_ = IsUnique;
  return S_OK;
}
HRESULT Index::putref_Fields(IHostFields* Fields) {
  fields_ = Fields;
  return S_OK;
}

HRESULT Indexes::get_IndexCount(int32_t* Count) { return Put(indexes_.size(), Count); }

HRESULT Indexes::get_Index(int32_t Index, IHostIndex** Item) {
  if (!Item) return E_POINTER;
  *Item = nullptr;
  return IsIn(Index, indexes_) ? indexes_[Index].CopyTo(Item) : E_INVALIDARG;
}

// Asks each index for its name through the interface. The loop ends at the first hit, when *Index
// is no longer negative.
HRESULT Indexes::FindIndex(BSTR Name, int32_t* Index) {
  if (!Index) return E_POINTER;
  *Index = -1;
  for (std::size_t i = 0; i < indexes_.size() && *Index < 0; ++i) {
    com::String name;
    RETURN_IF_FAILED(indexes_[i]->get_Name(name.Out()));
    if (os::EqualNoCase(name, com::View(Name))) *Index = static_cast<int32_t>(i);
  }
  return S_OK;
}

HRESULT Indexes::Add(IHostIndex* Index) {
  // FindIndex calls each item without a test, so a null must not get in.
  if (!Index) return E_INVALIDARG;
  return com::Guard([&] { indexes_.push_back(Index); });
}

// Later indexes move down by one: after Remove(0), the old 1 is 0.
HRESULT Indexes::Remove(int32_t Index) {
  if (!IsIn(Index, indexes_)) return E_INVALIDARG;
  indexes_.erase(indexes_.begin() + Index);
  return S_OK;
}

HRESULT Indexes::RemoveAll() {
  indexes_.clear();
  return S_OK;
}

// Refuses an index with no field list or with an empty place in it. Field names are appended in
// order, so info->fields should come in empty.
HRESULT DescribeIndex(IHostIndex* index, IndexInfo* info) {
  if (!index) return E_INVALIDARG;
  com::String name;
  VARIANT_BOOL unique = VARIANT_FALSE;
  com::Ref<IHostFields> fields;
  RETURN_IF_FAILED(index->get_Name(name.Out()));
  RETURN_IF_FAILED(index->get_IsUnique(&unique));
  RETURN_IF_FAILED(index->get_Fields(fields.Out()));
  if (!fields) return E_INVALIDARG;
  // Has to be taken before the loop, which reuses the variable for the names of the fields.
  info->name = ToUtf8(name);
  info->unique = unique;
  int32_t count = 0;
  RETURN_IF_FAILED(fields->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
    if (!field) return E_INVALIDARG;
    RETURN_IF_FAILED(field->get_Name(name.Out()));
    info->fields.push_back(ToUtf8(name));
  }
  return S_OK;
}

}  // namespace geodb
