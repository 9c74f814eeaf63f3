/*
 * Keeps sets in the order they were added and finds them by position, id, name or type. Adding a
 * set gives it an id and joins it to a sequence shared by the container's sets, so the walk over
 * all objects sees both the records it has and those it creates later. Removing a set takes its
 * records out of that sequence again.
 */
#include "transfercore/data_object_container.h"

#include "com/enumeration.h"
#include "os/text.h"

namespace transfercore {
namespace {

// The matches are copied into the enumeration, so later changes to the container don't alter it.
// No match gives an empty enumeration, not an error.
template <class Fits>
HRESULT Select(const std::vector<com::Ref<IDXDataObjectSet>>& sets, Fits fits, IEnumDXDataObjectSet** out) {
  if (!out) return E_INVALIDARG;
  *out = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::vector<com::Ref<IDXDataObjectSet>> found;
    for (const com::Ref<IDXDataObjectSet>& set : sets) {
      if (fits(set)) found.push_back(set);
    }
    com::Ref<com::EnumerationOf<IEnumDXDataObjectSet, IDXDataObjectSet>> enumeration;
    RETURN_IF_FAILED(com::Create(&enumeration, std::move(found)));
    return com::Ref<IEnumDXDataObjectSet>(enumeration).CopyTo(out);
  });
}

HRESULT HandOut(IDXDataObject* object, IDXDataObject** out) {
  if (object) return com::Ref(object).CopyTo(out);
  *out = nullptr;
  // The end of a walk is a success code with a null object, so callers can't rely on SUCCEEDED
  // alone.
  return S_FALSE;
}

}  // namespace

HRESULT SequenceFace::get_Count(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(objects->size());
  return S_OK;
}

HRESULT SequenceFace::get_Object(int32_t Index, IDXDataObject** Object) {
  if (!Object || Index < 0 || static_cast<std::size_t>(Index) >= objects->size()) return E_INVALIDARG;
  return HandOut(objects->At(static_cast<std::size_t>(Index)), Object);
}

HRESULT SequenceFace::Next(IDXDataObject** Object) {
  return Object ? HandOut(objects->Next(), Object) : E_INVALIDARG;
}

HRESULT SequenceFace::Previous(IDXDataObject** Object) {
  return Object ? HandOut(objects->Previous(), Object) : E_INVALIDARG;
}

HRESULT DataObjectContainer::get_Count(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(sets_.size());
  return S_OK;
}

HRESULT DataObjectContainer::get_ObjectSet(int32_t Index, IDXDataObjectSet** ObjectSet) {
  return ObjectSet && HasSet(Index) ? sets_[Index].CopyTo(ObjectSet) : E_INVALIDARG;
}

// Ids are not positions: they start at 1 and removal doesn't renumber them. After adding three
// sets and removing the first, index 0 holds id 2.
HRESULT DataObjectContainer::get_ObjectSetByID(int32_t ID, IDXDataObjectSet** ObjectSet) {
  if (!ObjectSet) return E_INVALIDARG;
  *ObjectSet = nullptr;
  for (const com::Ref<IDXDataObjectSet>& set : sets_) {
    int32_t id = 0;
    if (SUCCEEDED(set->get_ID(&id)) && id == ID) return set.CopyTo(ObjectSet);
  }
  return E_FAIL;
}

HRESULT DataObjectContainer::get_ObjectSetsByName(BSTR Name, IEnumDXDataObjectSet** ObjectSets) {
  return Select(
      sets_,
      [name = com::View(Name)](IDXDataObjectSet* set) {
        com::String own;
        return SUCCEEDED(set->get_Name(own.Out())) && os::CompareAnsi(own, name) == 0;
      },
      ObjectSets);
}

HRESULT DataObjectContainer::get_ObjectSetsByType(voskSurveyDataObjectType DataObjectType,
                                                  IEnumDXDataObjectSet** ObjectSets) {
  return Select(
      sets_,
      [DataObjectType](IDXDataObjectSet* set) {
        voskSurveyDataObjectType type = voskSurveyUnknownObject;
        return SUCCEEDED(set->get_Type(&type)) && type == DataObjectType;
      },
      ObjectSets);
}

HRESULT DataObjectContainer::AddObjectSet(IDXDataObjectSet* ObjectSet) {
  if (!ObjectSet) return E_INVALIDARG;
  // Checked before anything is stored; RemoveObjectSet relies on each stored set having this
  // interface.
  const auto inside = com::Query<IDXDataObjectSetInternal>(ObjectSet);
  if (!inside) return E_UNEXPECTED;
  return com::Guard([&] {
    sets_.push_back(com::Query<IDXDataObjectSet>(ObjectSet));
    return inside->Join(nextId_++, sequence_.objects);
  });
}

HRESULT DataObjectContainer::RemoveObjectSet(int32_t Index) {
  if (!HasSet(Index)) return E_INVALIDARG;
  const auto place = sets_.begin() + Index;
  // Keeps the set alive for Leave once the list has dropped it.
  const com::Ref<IDXDataObjectSet> set = *place;
  sets_.erase(place);
  return set.As<IDXDataObjectSetInternal>()->Leave();
}

HRESULT DataObjectContainer::RemoveAllObjectSets() {
  std::vector<com::Ref<IDXDataObjectSet>> sets;
  // The sets are released on return, when the list and the sequence are already empty.
  sets.swap(sets_);
  sequence_.objects->Clear();
  return S_OK;
}

}  // namespace transfercore
