#pragma once

#include "com/errors.h"
#include "transfercore/internals.h"

namespace transfercore {

// The walk over all objects of a container.
class SequenceFace final : public com::Face<IDataSequenceContainer> {
 public:
  explicit SequenceFace(IUnknown* container) : Face(container) {}
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_Object(int32_t Index, IDXDataObject** Object) override;
  HRESULT Reset() override {
    objects->Reset();
    return S_OK;
  }
  HRESULT Next(IDXDataObject** Object) override;
  HRESULT Previous(IDXDataObject** Object) override;

  // Shared with the sets, which add what they make.
  const std::shared_ptr<ObjectSequence> objects = std::make_shared<ObjectSequence>();
};

// Everything that one import or export exchanges: sets in the order they were added, and the sequence of all
// their objects.
class DataObjectContainer final : public com::Object<DataObjectContainer, IDataObjectContainer,
                                                     com::ReportsErrors<IDataObjectContainer>> {
 public:
  void* FindFace(const GUID& iid) { return sequence_.Find(iid); }

  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_ObjectSet(int32_t Index, IDXDataObjectSet** ObjectSet) override;
  HRESULT get_ObjectSetByID(int32_t ID, IDXDataObjectSet** ObjectSet) override;
  HRESULT get_ObjectSetsByName(BSTR Name, IEnumDXDataObjectSet** ObjectSets) override;
  HRESULT get_ObjectSetsByType(voskSurveyDataObjectType DataObjectType,
                               IEnumDXDataObjectSet** ObjectSets) override;
  HRESULT AddObjectSet(IDXDataObjectSet* ObjectSet) override;
  HRESULT RemoveObjectSet(int32_t Index) override;
  HRESULT RemoveAllObjectSets() override;
  HRESULT Sort(voskSurveySortType, IHostFields*, IEnumDXDataObject**) override { return E_NOTIMPL; }

 private:
  bool HasSet(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < sets_.size(); }

  std::vector<com::Ref<IDXDataObjectSet>> sets_;
  SequenceFace sequence_{Unknown()};
  int32_t nextId_ = 1;
};

}  // namespace transfercore
