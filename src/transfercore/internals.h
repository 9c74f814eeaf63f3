// How container, sets and objects work on one another. Typed sets and objects of others pass these faces
// through from the part that they aggregate.
#pragma once

#include <memory>
#include <vector>

#include "idl/transfercore.h"
#include "transfercore/object_sequence.h"

namespace transfercore {

// What values a field takes. All objects of a set share the list.
struct FieldKind {
  VARTYPE stored;  // VT_EMPTY: none
  bool nullable;
  bool editable;
};
using FieldKinds = std::vector<FieldKind>;

struct IDXDataObjectSetInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2DA376C8-9F54-11D4-91F6-00508B48AE82}"_guid;
  // In a container: the set's objects join the sequence, those of today and those made later.
  virtual HRESULT Join(int32_t id, const std::shared_ptr<ObjectSequence>& sequence) = 0;
  // The objects leave it. E_FAIL: not all of them were there.
  virtual HRESULT Leave() = 0;
  virtual HRESULT RegisterChild(IDXDataObject* parent, IDXDataObject* child, int32_t role) = 0;
  virtual HRESULT UnregisterChild(IDXDataObject* parent, IDXDataObject* child, int32_t role) = 0;
  virtual HRESULT GetFieldKinds(std::shared_ptr<const FieldKinds>* kinds) = 0;
};

struct IDXDataObjectInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2DA376C9-9F54-11D4-91F6-00508B48AE82}"_guid;
  // `owner` and `set` are two faces of the set, which says `Detach` before it ends.
  virtual HRESULT Init(IDXDataObjectSet* owner, IDXDataObjectSetInternal* set, std::size_t valueCount,
                       int32_t id) = 0;
  virtual void Detach() = 0;
  virtual HRESULT AddValue() = 0;  // for a field that was just added to the set
};

}  // namespace transfercore
