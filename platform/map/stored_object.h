// Objects that are kept in map documents and copied through their stored form.
//
// A class keeps what is stored in one value and names its fields once, for writing and reading:
//
//   struct Legend {
//     com::String heading;
//     std::vector<com::Ref<IHostLegendClass>> classes;
//     void Fields(StoredFields& fields) { fields(heading)(classes); }
//   };
//   class LegendGroup final : public StoredObject<LegendGroup, Legend, IHostLegendGroup> {
//    public:
//     static constexpr CLSID kClass = CLSID_HostLegendGroup;
//
// The stored form is u16 version (1), then the fields: numbers as they are, texts and objects as in
// com/persist.h, lists as u32 count and their elements. Reading fails as a whole: the object stays as it was.
#pragma once

#include <vector>

#include "com/object.h"
#include "com/persist.h"
#include "geometry/values.h"
#include "idl/host_clone.h"

namespace map {

using geometry::Put;
using geometry::PutBool;

class StoredFields {
 public:
  StoredFields(IStream* stream, bool writes, bool clearDirty = false)
      : stream_(stream), writes_(writes), clearDirty_(clearDirty) {}
  // Stores nothing and asks the objects among the fields whether they have changed.
  StoredFields() : StoredFields(nullptr, true) {}
  bool AnyIsDirty() const { return anyIsDirty_; }

  template <class T>
  requires std::is_trivially_copyable_v<T> StoredFields& operator()(T& number) {
    return Do([&] { return writes_ ? com::WriteValue(stream_, number) : com::ReadValue(stream_, &number); });
  }
  // A number from outside must lie in its range; NaN lies in none.
  template <class T>
  StoredFields& Within(T& number, T low, T high) {
    (*this)(number);
    if (!writes_ && SUCCEEDED(result_) && !(number >= low && number <= high)) result_ = E_FAIL;
    return *this;
  }
  StoredFields& operator()(com::String& text) {
    return Do([&] {
      return writes_ ? com::WriteText(stream_, text.view(), com::TextForm::kCharacters)
                     : com::ReadText(stream_, &text, com::TextForm::kCharacters);
    });
  }
  template <class I>
  StoredFields& operator()(com::Ref<I>& object) {
    if (!stream_) {
      const auto stored = object.template As<IPersistStream>();
      anyIsDirty_ = anyIsDirty_ || (stored && stored->IsDirty() == S_OK);
    }
    return Do([&] {
      return writes_ ? com::WriteObject(stream_, object, clearDirty_) : com::ReadObject(stream_, &object);
    });
  }
  template <class T>
  StoredFields& operator()(std::vector<T>& list) {
    uint32_t count = static_cast<uint32_t>(list.size());
    (*this)(count);
    if (!writes_ && SUCCEEDED(result_)) {
      if (count > com::BytesLeft(stream_)) result_ = E_FAIL;
      list.clear();
    }
    for (uint32_t i = 0; i < count && SUCCEEDED(result_); ++i) {
      if (!writes_) list.emplace_back();
      (*this)(list[i]);
    }
    return *this;
  }
  // A field with a form of its own: step(stream, writes, clearDirty).
  template <class Form>
  StoredFields& Step(Form form) {
    return Do([&] { return form(stream_, writes_, clearDirty_); });
  }
  HRESULT result() const { return result_; }

 private:
  template <class Step>
  StoredFields& Do(Step step) {
    if (stream_ && SUCCEEDED(result_)) result_ = step();
    return *this;
  }

  IStream* stream_;
  bool writes_, clearDirty_, anyIsDirty_ = false;
  HRESULT result_ = S_OK;
};

template <class Self, class Value, class... Faces>
class StoredObject : public com::Object<Self, Faces..., IHostClone, IPersistStream> {
 public:
  // IPersistStream
  HRESULT GetClassID(CLSID* clsid) override { return Put(Self::kClass, clsid); }
  HRESULT IsDirty() override {
    StoredFields held;
    if (!dirty_) value_.Fields(held);
    return dirty_ || held.AnyIsDirty() ? S_OK : S_FALSE;
  }
  HRESULT Load(IStream* stream) override {
    if (!stream) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      uint16_t version = 0;
      RETURN_IF_FAILED(com::ReadValue(stream, &version));
      if (version > 1) return E_FAIL;
      Value loaded;
      StoredFields fields(stream, false);
      loaded.Fields(fields);
      RETURN_IF_FAILED(fields.result());
      value_ = std::move(loaded);
      Loaded();
      dirty_ = false;
      return S_OK;
    });
  }
  HRESULT Save(IStream* stream, bool clearDirty) override {
    if (!stream) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      RETURN_IF_FAILED(com::WriteValue(stream, uint16_t{1}));
      StoredFields fields(stream, true, clearDirty);
      value_.Fields(fields);
      RETURN_IF_FAILED(fields.result());
      if (clearDirty) dirty_ = false;
      return S_OK;
    });
  }
  HRESULT GetSizeMax(uint64_t* size) override {
    if (!size) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      const com::Ref<IStream> stream = com::NewMemoryStream();
      RETURN_IF_FAILED(this->Save(stream, false));
      return stream->GetSize(size);
    });
  }

  // IHostClone. What the object holds is copied with it.
  HRESULT Clone(IHostClone** Copy) override {
    if (!Copy) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      com::Ref<Self> copy;
      RETURN_IF_FAILED(com::Create(&copy));
      RETURN_IF_FAILED(copy->Assign(this));
      return copy.CopyTo(Copy);
    });
  }
  HRESULT Assign(IHostClone* Source) override {
    if (!Source) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      std::vector<std::byte> bytes;
      RETURN_IF_FAILED(BytesOf(com::Query<IPersistStream>(Source), &bytes));
      RETURN_IF_FAILED(this->Load(com::NewMemoryStream(std::move(bytes))));
      Changed();
      return S_OK;
    });
  }
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override {
    if (!Equal) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      std::vector<std::byte> own, others;
      RETURN_IF_FAILED(BytesOf(this, &own));
      const com::Ref<IPersistStream> other = com::Query<IPersistStream>(Other);
      return PutBool(SUCCEEDED(BytesOf(other, &others)) && own == others, Equal);
    });
  }
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override {
    return PutBool(com::SameObject(Other, this->ControllingUnknown()), Identical);
  }

 protected:
  virtual void Loaded() {}
  virtual void Changed() { dirty_ = true; }
  template <class T>
  HRESULT Set(T* place, T value) {
    *place = std::move(value);
    Changed();
    return S_OK;
  }
  HRESULT SetText(com::String* place, BSTR text) {
    return com::Guard([&] { return Set(place, com::String(com::View(text))); });
  }

  Value value_;
  bool dirty_ = false;

 private:
  // Of another object of this class only.
  static HRESULT BytesOf(IPersistStream* stored, std::vector<std::byte>* bytes) {
    CLSID kind;
    if (!stored || FAILED(stored->GetClassID(&kind)) || kind != Self::kClass) return E_INVALIDARG;
    const com::Ref<IStream> stream = com::NewMemoryStream();
    RETURN_IF_FAILED(stored->Save(stream, false));
    return com::ReadAll(stream, bytes);
  }
};

// Null: it can't be copied.
template <class I>
com::Ref<I> CopyOf(I* object) {
  com::Ref<IHostClone> copy;
  const auto source = com::Query<IHostClone>(object);
  return source && SUCCEEDED(source->Clone(copy.Out())) ? copy.template As<I>() : nullptr;
}

}  // namespace map
