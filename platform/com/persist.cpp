/*
 * Writes texts, variants, objects and control properties to a stream and reads them back, stopping
 * at the first failure without rewinding. WriteVariant and ReadVariant both ask StoredSize how a
 * type is laid out, then pass texts and objects on to the functions for those. Objects are saved
 * and loaded through WithPersist, which tries the interfaces in the same order both times. Neither
 * the TextForm nor the property numbers are stored, so a reader needs the writer's form, list and
 * order.
 */
#include "com/persist.h"

#include "com/module.h"

namespace com {

namespace {

constexpr uint32_t kPropertiesVersion = 0x0300;

// Differs from 0, which means that the type can be stored but has no plain bytes: VT_EMPTY,
// VT_NULL, a text or an object.
constexpr int kNotStored = -1;

// Bytes of the value itself; texts and objects have a form of their own.
int StoredSize(VARTYPE type) {
  switch (type) {
    case VT_EMPTY:
    case VT_NULL:
    case VT_BSTR:
    case VT_DISPATCH:
    case VT_UNKNOWN:
      return 0;
    case VT_I8:
    case VT_UI8:
    case VT_VARIANT:
      return kNotStored;
    default:
      const uint32_t size = PlainSize(type);
      return size ? static_cast<int>(size) : kNotStored;
  }
}

// Runs `action` on the object's own way to persist.
template <class Action>
HRESULT WithPersist(IUnknown* object, Action action) {
  // Neither interface derives from the other, so `action` has to be generic: it is compiled once
  // for each of them.
  if (const auto persist = Query<IPersistStream>(object)) return action(persist.get());
  if (const auto persist = Query<IPersistStreamInit>(object)) return action(persist.get());
  return E_FAIL;
}

}  // namespace

HRESULT WriteText(IStream* stream, std::u16string_view text, TextForm form) {
  const std::size_t size = (text.size() + 1) * sizeof(char16_t);
  if (size > UINT32_MAX) return E_INVALIDARG;
  if (text.empty()) return WriteValue(stream, uint32_t{0});
  // For "ab", kBytes stores 6 (two characters and the zero) and kCharacters stores 2; the 6 bytes
  // that follow are the same.
  RETURN_IF_FAILED(WriteValue(stream, static_cast<uint32_t>(form == TextForm::kBytes ? size : text.size())));
  RETURN_IF_FAILED(WriteExact(stream, text.data(), size - sizeof(char16_t)));
  return WriteValue(stream, u'\0');
}

HRESULT ReadText(IStream* stream, String* text, TextForm form) {
  *text = String();
  uint32_t length = 0;
  RETURN_IF_FAILED(ReadValue(stream, &length));
  if (length == 0) return S_OK;
  const uint64_t size = form == TextForm::kBytes ? length : (uint64_t{length} + 1) * sizeof(char16_t);
  // A length in bytes must be even. The comparison comes before the allocation, so a damaged
  // length can't ask for gigabytes. A stream that can't tell its size or position counts as having
  // nothing left.
  if (size % sizeof(char16_t) != 0 || size > BytesLeft(stream)) return E_FAIL;
  return Guard([&]() -> HRESULT {
    std::u16string characters(size / sizeof(char16_t), u'\0');
    RETURN_IF_FAILED(ReadExact(stream, characters.data(), size));
    characters.pop_back();
    *text = characters;
    return S_OK;
  });
}

HRESULT WriteVariant(IStream* stream, const VARIANT& value, TextForm form, bool clearDirty) {
  const int size = StoredSize(value.vt);
  if (size == kNotStored) return E_FAIL;
  const bool object = value.vt == VT_DISPATCH || value.vt == VT_UNKNOWN;
  // The action does nothing: this only asks whether an interface is there, since WriteObject would
  // find out after the type is already in the stream.
  if (object && value.punkVal) RETURN_IF_FAILED(WithPersist(value.punkVal, [](auto*) { return S_OK; }));
  RETURN_IF_FAILED(WriteValue(stream, value.vt));
  if (value.vt == VT_BSTR) return WriteText(stream, View(value.bstrVal), form);
  if (object) return WriteObject(stream, value.punkVal, clearDirty);
  // The union's members share one address, so the first `size` bytes at llVal are the value of any
  // plain type.
  return WriteExact(stream, &value.llVal, static_cast<std::size_t>(size));
}

HRESULT ReadVariant(IStream* stream, VARIANT* value, TextForm form) {
  if (!value) return E_POINTER;
  Variant read;
  VARTYPE type = VT_EMPTY;
  RETURN_IF_FAILED(ReadValue(stream, &type));
  const int size = StoredSize(type);
  if (size == kNotStored) return E_FAIL;
  if (type == VT_BSTR) {
    String text;
    RETURN_IF_FAILED(ReadText(stream, &text, form));
    read.bstrVal = text.Detach();
  } else if (type == VT_DISPATCH || type == VT_UNKNOWN) {
    RETURN_IF_FAILED(ReadObject(stream, type == VT_DISPATCH ? IDispatch::iid : IUnknown::iid, &read.byref));
  } else {
    RETURN_IF_FAILED(ReadExact(stream, &read.llVal, static_cast<std::size_t>(size)));
  }
  // The type is set once its payload is there, and the caller's value is cleared only now, so a
  // failed read leaves it unchanged. It must hold a valid variant on entry.
  read.vt = type;
  ClearVariant(value);
  *value = read.Detach();
  return S_OK;
}

HRESULT WriteObject(IStream* stream, IUnknown* object, bool clearDirty) {
  if (!object) return WriteValue(stream, GUID_NULL);
  return WithPersist(object, [&](auto* persist) -> HRESULT {
    CLSID clsid;
    RETURN_IF_FAILED(persist->GetClassID(&clsid));
    RETURN_IF_FAILED(WriteValue(stream, clsid));
    return persist->Save(stream, clearDirty);
  });
}

HRESULT SaveObject(IStream* stream, IUnknown* object, bool clearDirty) {
  if (!object) return E_INVALIDARG;
  return WithPersist(object, [&](auto* persist) { return persist->Save(stream, clearDirty); });
}

HRESULT LoadObject(IStream* stream, IUnknown* object) {
  if (!object) return E_INVALIDARG;
  return WithPersist(object, [&](auto* persist) { return persist->Load(stream); });
}

HRESULT ReadObject(IStream* stream, const GUID& iid, void** object) {
  if (!object) return E_POINTER;
  *object = nullptr;
  CLSID clsid;
  RETURN_IF_FAILED(ReadValue(stream, &clsid));
  if (clsid == GUID_NULL) return S_OK;
  Ref<IUnknown> read;
  RETURN_IF_FAILED(CreateInstance(clsid, nullptr, iid, read.OutVoid()));
  // If loading fails, `read` releases the new object and the caller keeps the null set above.
  RETURN_IF_FAILED(LoadObject(stream, read));
  *object = read.Detach();
  return S_OK;
}

HRESULT SaveProperties(IStream* stream, IDispatch* control, std::span<const int32_t> properties,
                       int32_t width, int32_t height) {
  RETURN_IF_FAILED(WriteValue(stream, kPropertiesVersion));
  RETURN_IF_FAILED(WriteValue(stream, width));
  RETURN_IF_FAILED(WriteValue(stream, height));
  for (const int32_t property : properties) {
    Variant value;
    DISPPARAMS none;
    if (FAILED(control->Invoke(property, DISPATCH_PROPERTYGET, &none, &value))) return E_FAIL;
    RETURN_IF_FAILED(WriteVariant(stream, value, TextForm::kBytes));
  }
  return S_OK;
}

HRESULT LoadProperties(IStream* stream, IDispatch* control, std::span<const int32_t> properties,
                       int32_t* width, int32_t* height) {
  uint32_t version = 0;
  RETURN_IF_FAILED(ReadValue(stream, &version));
  if (version > kPropertiesVersion) return E_FAIL;
  RETURN_IF_FAILED(ReadValue(stream, width));
  RETURN_IF_FAILED(ReadValue(stream, height));
  for (const int32_t property : properties) {
    Variant value;
    RETURN_IF_FAILED(ReadVariant(stream, &value, TextForm::kBytes));
    DISPPARAMS parameters{.rgvarg = &value, .cArgs = 1};
    // Each property is set as soon as it is read, so a later failure leaves the earlier ones
    // changed.
    RETURN_IF_FAILED(control->Invoke(property, DISPATCH_PROPERTYPUT, &parameters, nullptr));
  }
  return S_OK;
}

}  // namespace com
