// Values and objects in streams. Everything follows directly on the item before it, without padding.
//
//   value    u16 type, then 0, 1, 2, 4 or 8 bytes, a text or an object
//   text     u32 length, characters of 2 bytes, a zero character. TextForm says what the length counts
//            and when the rest is missing: with length 0
//   object   16 bytes class id, then what the object saves; 16 zero bytes: none
//
// Controls keep their properties so:
//
//   u32 0x0300 | i32 width | i32 height (1/100 mm) | value of each property, in the order of the class's list
#pragma once

#include <span>

#include "com/stream.h"
#include "com/variant.h"

namespace com {

enum class TextForm {
  kCharacters,  // without the zero: objects and database values
  kBytes,       // with the zero: properties of controls
};

COM_EXPORT HRESULT WriteText(IStream* stream, std::u16string_view text, TextForm form);
COM_EXPORT HRESULT ReadText(IStream* stream, String* text, TextForm form);

// Types without a stored form (arrays, references, ...) and objects that can't save themselves fail with
// E_FAIL before anything is written.
COM_EXPORT HRESULT WriteVariant(IStream* stream, const VARIANT& value, TextForm form, bool clearDirty = true);
COM_EXPORT HRESULT ReadVariant(IStream* stream, VARIANT* value, TextForm form);

COM_EXPORT HRESULT WriteObject(IStream* stream, IUnknown* object, bool clearDirty = true);
// Only a registered class that answers `iid` and can load itself
// is accepted. S_OK with null: none was stored.
COM_EXPORT HRESULT ReadObject(IStream* stream, const GUID& iid, void** object);
template <class I>
HRESULT ReadObject(IStream* stream, Ref<I>* object) {
  return ReadObject(stream, I::iid, object->OutVoid());
}
// The object's own data, without a class id; by IPersistStream or IPersistStreamInit.
COM_EXPORT HRESULT SaveObject(IStream* stream, IUnknown* object, bool clearDirty = true);
COM_EXPORT HRESULT LoadObject(IStream* stream, IUnknown* object);

// Properties by their dispatch numbers, read and set through the control's own members.
COM_EXPORT HRESULT SaveProperties(IStream* stream, IDispatch* control, std::span<const int32_t> properties,
                                  int32_t width, int32_t height);
COM_EXPORT HRESULT LoadProperties(IStream* stream, IDispatch* control, std::span<const int32_t> properties,
                                  int32_t* width, int32_t* height);

}  // namespace com
