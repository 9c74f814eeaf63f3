// Collections of fields and of indexes, and an index. They hold the very objects that were put in.
#pragma once

#include <vector>

#include "geodb/field.h"

namespace geodb {

// How the list is built decides what it allows: FinalConstruct without arguments leaves it empty
// and editable, while the one with a vector takes over those fields and fixes the list for good.
class Fields final : public com::Object<Fields, IHostFields, IHostFieldsEdit, IHostClone> {
 public:
  HRESULT FinalConstruct() { return S_OK; }
  HRESULT FinalConstruct(
      std::vector<com::Ref<Field>> fields) {  // of a table: only its operations change them
    fields_ = std::move(fields);
    fixed_ = true;
    return S_OK;
  }
  // True for every iid while the list is editable. Once fixed_ is set it is false for
  // IHostFieldsEdit alone, so a table's fields can still be read, searched and cloned.
  bool Answers(const GUID& iid) const { return !fixed_ || iid != IHostFieldsEdit::iid; }

  HRESULT get_FieldCount(int32_t* Count) override;
  HRESULT get_Field(int32_t Index, IHostField** Field) override;
  HRESULT FindField(BSTR Name, int32_t* Index) override;
  HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index) override;

  HRESULT put_FieldCount(int32_t Count) override;
  HRESULT putref_Field(int32_t Index, IHostField* Field) override;
  HRESULT AddField(IHostField* Field) override;
  HRESULT DeleteAllFields() override;

  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

 private:
  std::vector<com::Ref<Field>> fields_;  // null where a place was made but nothing put yet
  bool fixed_ = false;
};

class Index final : public com::Object<Index, IHostIndex, IHostIndexEdit> {
 public:
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_IsUnique(VARIANT_BOOL* IsUnique) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT put_Name(BSTR Name) override;
  HRESULT put_IsUnique(VARIANT_BOOL IsUnique) override;
  HRESULT putref_Fields(IHostFields* Fields) override;

 private:
  com::String name_;
  bool unique_ = false;
  // Held by interface, so a collection of another class than Fields can be put here as well.
  com::Ref<IHostFields> fields_;
};

class Indexes final : public com::Object<Indexes, IHostIndexes, IHostIndexesEdit> {
 public:
  HRESULT get_IndexCount(int32_t* Count) override;
  HRESULT get_Index(int32_t Index, IHostIndex** Item) override;
  HRESULT FindIndex(BSTR Name, int32_t* Index) override;
  HRESULT Add(IHostIndex* Index) override;
  HRESULT Remove(int32_t Index) override;
  HRESULT RemoveAll() override;

 private:
  // By interface too, unlike the concrete Field objects in Fields: Add can take an index of any
  // class.
  std::vector<com::Ref<IHostIndex>> indexes_;
};

// Works on the interface and not on Index, so it must reach the name, the uniqueness and the
// fields through their getters.
HRESULT DescribeIndex(IHostIndex* index, IndexInfo* info);

}  // namespace geodb
