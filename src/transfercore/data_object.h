#pragma once

#include "com/errors.h"
#include "com/variant.h"
#include "transfercore/internals.h"

namespace transfercore {

// A record of a set: plain values, each converted to its field's type, and the parents it belongs to.
class DataObject final : public com::Object<DataObject, IDXDataObject, IDXDataObjectInternal,
                                            com::ReportsErrors<IDXDataObject>> {
 public:
  HRESULT get_ID(int32_t* ID) override;
  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT put_Value(int32_t Index, VARIANT Value) override;
  HRESULT get_ObjectSet(IDXDataObjectSet** ObjectSet) override;
  HRESULT get_NumberOfParentObjects(int32_t* Count) override;
  HRESULT GetParentObjectByIndex(int32_t Index, IDXDataObject** ParentObject, int32_t* Role) override;
  HRESULT AddParentObject(IDXDataObject* ParentObject, int32_t Role) override;
  HRESULT RemoveParentObject(IDXDataObject* ParentObject) override;

  HRESULT Init(IDXDataObjectSet* owner, IDXDataObjectSetInternal* set, std::size_t valueCount,
               int32_t id) override;
  void Detach() override;
  HRESULT AddValue() override;

 private:
  struct Parent {
    com::Ref<IDXDataObject> object;
    int32_t role;
  };
  // As the sets know this object: the typed one's, when this is a part.
  com::Ref<IDXDataObject> Face() { return com::Query<IDXDataObject>(ControllingUnknown()); }

  int32_t id_ = 0;
  com::WeakBack<IDXDataObjectSet> owner_;
  com::WeakBack<IDXDataObjectSetInternal> set_;
  std::shared_ptr<const FieldKinds> kinds_;  // since the first value was written
  std::vector<com::Variant> values_;
  std::vector<Parent> parents_;
};

}  // namespace transfercore
