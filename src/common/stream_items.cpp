// A field's description:
//
//   text name | text alias | i32 type | i32 length | i32 domain's ID or -1 | value default | i32 precision |
//   i32 scale | i32 nullable | i32 editable | i32 required | i32 0
//
// Truth is -1.
#include "common/stream_items.h"

#include "com/module.h"
#include "idl/host_workspace.h"

namespace common {

namespace {

// IPersistStream and IPersistStreamInit don't derive from each other but both have GetSizeMax, so
// one template serves them. That size covers only what Save writes, and the class ID comes on top.
template <class Persist>
HRESULT SizeOf(Persist* persist, uint64_t* size) {
  RETURN_IF_FAILED(persist->GetSizeMax(size));
  *size += sizeof(CLSID);
  return S_OK;
}

}  // namespace

uint64_t GetBSTRStreamSize(std::u16string_view text) { return 2 * text.size() + 6; }

// Texts and objects are calculated, other values are written to a stream in memory and measured.
// The text "abc" takes 2 bytes for the type and 2 * 3 + 6 = 12 for itself, 14 together.
HRESULT GetVariantStreamSize(const VARIANT& value, uint64_t* size) {
  if (value.vt == VT_BSTR) {
    *size = sizeof(VARTYPE) + GetBSTRStreamSize(com::View(value.bstrVal));
    return S_OK;
  }
  if (value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH) {
    // punkVal serves VT_DISPATCH too: both pointers share their place in the union, and IDispatch
    // derives from IUnknown.
    RETURN_IF_FAILED(GetObjectStreamSizeMax(value.punkVal, size));
    *size += sizeof(VARTYPE);
    return S_OK;
  }
  const com::Ref<IStream> measure = com::NewMemoryStream();
  RETURN_IF_FAILED(WriteVariantToStream(measure, value));
  return measure->GetSize(size);
}

HRESULT GetObjectStreamSizeMax(IUnknown* object, uint64_t* size) {
  *size = sizeof(CLSID);
  // A null object still counts as a class ID, 16 bytes.
  if (!object) return S_OK;
  if (const auto persist = com::Query<IPersistStream>(object)) return SizeOf(persist.get(), size);
  if (const auto persist = com::Query<IPersistStreamInit>(object)) return SizeOf(persist.get(), size);
  return E_FAIL;
}

// Measuring a real write keeps the size in step with WriteFieldToStream. It also fails where that
// fails, as for geometry fields.
HRESULT GetFieldStreamSize(IHostField* field, uint64_t* size) {
  const com::Ref<IStream> measure = com::NewMemoryStream();
  RETURN_IF_FAILED(WriteFieldToStream(measure, field));
  return measure->GetSize(size);
}

// Everything is read from the field before the first write, so a property that fails leaves the
// stream untouched. The order of the writes has to match ReadFieldFromStream.
HRESULT WriteFieldToStream(IStream* stream, IHostField* field) {
  HostFieldType type;
  RETURN_IF_FAILED(field->get_Type(&type));
  if (type == hostFieldGeometry) return E_FAIL;
  com::String name, alias;
  com::Variant defaultValue;
  com::Ref<IHostDomainKind> domain;
  // The domain's ID stays -1 for a field without a domain, and the reader then looks for none.
  int32_t length = 0, precision = 0, scale = 0, domainId = -1;
  VARIANT_BOOL nullable = 0, editable = 0, required = 0;
  RETURN_IF_FAILED(field->get_Name(name.Out()));
  RETURN_IF_FAILED(field->get_AliasName(alias.Out()));
  RETURN_IF_FAILED(field->get_Length(&length));
  RETURN_IF_FAILED(field->get_Domain(domain.Out()));
  if (domain) RETURN_IF_FAILED(domain->get_DomainID(&domainId));
  RETURN_IF_FAILED(field->get_DefaultValue(defaultValue.Out()));
  RETURN_IF_FAILED(field->get_Precision(&precision));
  RETURN_IF_FAILED(field->get_Scale(&scale));
  RETURN_IF_FAILED(field->get_IsNullable(&nullable));
  RETURN_IF_FAILED(field->get_Editable(&editable));
  RETURN_IF_FAILED(field->get_Required(&required));

  RETURN_IF_FAILED(WriteBSTRToStream(stream, name));
  RETURN_IF_FAILED(WriteBSTRToStream(stream, alias));
  const int32_t before[] = {type, length, domainId};
  RETURN_IF_FAILED(com::WriteValue(stream, before));
  RETURN_IF_FAILED(WriteVariantToStream(stream, defaultValue));
  // VARIANT_TRUE is a 16-bit -1 and stays -1 when it widens to 32 bits.
  const int32_t after[] = {precision, scale, nullable, editable, required, 0};
  return com::WriteValue(stream, after);
}

// The whole description is read before the field is made, so a failure in making it leaves the
// stream behind the description. `field` is set only at the end.
HRESULT ReadFieldFromStream(IStream* stream, IHostWorkspaceDomains* domains, com::Ref<IHostField>* field) {
  com::String name, alias;
  com::Variant defaultValue;
  int32_t before[3], after[6];
  RETURN_IF_FAILED(ReadBSTRFromStream(stream, &name));
  RETURN_IF_FAILED(ReadBSTRFromStream(stream, &alias));
  RETURN_IF_FAILED(com::ReadValue(stream, &before));
  RETURN_IF_FAILED(ReadVariantFromStream(stream, &defaultValue));
  RETURN_IF_FAILED(com::ReadValue(stream, &after));
  const auto [type, length, domainId] = before;
  const auto [precision, scale, nullable, editable, required, unused] = after;

  com::Ref<IHostFieldEdit> edit;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &edit));
  RETURN_IF_FAILED(edit->put_Name(name.get()));
  RETURN_IF_FAILED(edit->put_AliasName(alias.get()));
  RETURN_IF_FAILED(edit->put_Type(static_cast<HostFieldType>(type)));
  RETURN_IF_FAILED(edit->put_Length(length));
  RETURN_IF_FAILED(edit->put_DefaultValue(defaultValue));
  RETURN_IF_FAILED(edit->put_Precision(precision));
  RETURN_IF_FAILED(edit->put_Scale(scale));
  // Whatever isn't 0 counts as true and is brought back to the -1 that a VARIANT_BOOL needs.
  RETURN_IF_FAILED(edit->put_IsNullable(nullable ? VARIANT_TRUE : VARIANT_FALSE));
  RETURN_IF_FAILED(edit->put_Editable(editable ? VARIANT_TRUE : VARIANT_FALSE));
  RETURN_IF_FAILED(edit->put_Required(required ? VARIANT_TRUE : VARIANT_FALSE));

  int32_t count = 0;
  // Without `domains`, or with an ID below 0, the count stays 0 and the search below doesn't run.
  if (domains && domainId >= 0) RETURN_IF_FAILED(domains->get_DomainCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostDomainKind> domain;
    int32_t id = -1;
    RETURN_IF_FAILED(domains->get_Domain(i, domain.Out()));
    // A domain that can't tell its ID is passed over. If none matches, the field is returned
    // without a domain and reading still succeeds.
    if (!domain || FAILED(domain->get_DomainID(&id)) || id != domainId) continue;
    RETURN_IF_FAILED(edit->putref_Domain(domain));
    break;
  }
  *field = edit.As<IHostField>();
  return *field ? S_OK : E_NOINTERFACE;
}

}  // namespace common
