// Small stand-ins for what the library is used with.
#pragma once

#include <list>

#include "com/answer.h"
#include "com/module.h"
#include "com/object.h"
#include "com/stream.h"
#include "com/variant.h"
#include "idl/host_identifier.h"

namespace common {

inline constexpr CLSID CLSID_Note = "{0D5D8F2C-5C0B-4B51-9A2B-7A2D7F1F6C11}"_guid;

// An object that keeps a number in its stream.
class Note final : public com::Object<Note, IPersistStreamInit> {
 public:
  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(CLSID_Note, clsid); }
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override { return com::ReadValue(stream, &number); }
  HRESULT Save(IStream* stream, bool) override {
    return number < 0 ? E_FAIL : com::WriteValue(stream, number);
  }
  HRESULT GetSizeMax(uint64_t* size) override { return com::Answer(sizeof(number), size); }
  HRESULT InitNew() override { return S_OK; }
  int32_t number = 0;
};

class Identifier final : public com::Object<Identifier, IHostIdentifier> {
 public:
  HRESULT get_Value(VARIANT* Value) override { return value_.CopyTo(Value); }
  HRESULT put_Value(VARIANT Value) override { return com::CopyVariant(&value_, &Value); }

 private:
  com::Variant value_;
};

// Offers classes to this process while the test runs.
inline void Offer(std::initializer_list<com::ClassEntry> classes) {
  static std::list<com::Library> libraries;
  com::OfferClasses(libraries.emplace_back(com::Library{.libid = com::NewGuid(), .classes = classes}));
}

}  // namespace common
