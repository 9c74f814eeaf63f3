// The items that objects write into their streams; com/persist.h tells their form.
// Sizes are upper bounds, as GetSizeMax wants them.
#pragma once

#include "com/persist.h"

struct IHostField;
struct IHostWorkspaceDomains;

namespace common {

uint64_t GetBSTRStreamSize(std::u16string_view text);
HRESULT GetVariantStreamSize(const VARIANT& value, uint64_t* size);
HRESULT GetObjectStreamSizeMax(IUnknown* object, uint64_t* size);

inline HRESULT WriteBSTRToStream(IStream* stream, std::u16string_view text) {
  return com::WriteText(stream, text, com::TextForm::kCharacters);
}
inline HRESULT ReadBSTRFromStream(IStream* stream, com::String* text) {
  return com::ReadText(stream, text, com::TextForm::kCharacters);
}
inline HRESULT WriteVariantToStream(IStream* stream, const VARIANT& value) {
  return com::WriteVariant(stream, value, com::TextForm::kCharacters, false);
}
inline HRESULT ReadVariantFromStream(IStream* stream, VARIANT* value) {
  return com::ReadVariant(stream, value, com::TextForm::kCharacters);
}
inline HRESULT WriteObjectToStream(IStream* stream, bool clearDirty, IUnknown* object) {
  return com::WriteObject(stream, object, clearDirty);
}
template <class I>
HRESULT ReadObjectFromStream(IStream* stream, com::Ref<I>* object) {
  return com::ReadObject(stream, object);
}

// Descriptions of table fields, geometry fields excepted. A domain is kept by its ID and looked up in
// `domains`, which may be null.
HRESULT GetFieldStreamSize(IHostField* field, uint64_t* size);
HRESULT WriteFieldToStream(IStream* stream, IHostField* field);
HRESULT ReadFieldFromStream(IStream* stream, IHostWorkspaceDomains* domains, com::Ref<IHostField>* field);

}  // namespace common
