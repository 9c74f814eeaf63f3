#include "textport/export_definition.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/stream_items.h"

namespace textport {
namespace {

constexpr int16_t kExportVersion = 1;

HRESULT WriteFields(IStream* stream, IHostFields* fields) {
  int32_t count = 0;
  if (fields) RETURN_IF_FAILED(fields->get_FieldCount(&count));
  RETURN_IF_FAILED(com::WriteValue(stream, count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    HostFieldType type = hostFieldString;
    com::String name;
    RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
    if (!field) return E_FAIL;
    RETURN_IF_FAILED(field->get_Type(&type));
    RETURN_IF_FAILED(field->get_Name(name.Out()));
    RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(type)));
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, name));
  }
  return S_OK;
}

HRESULT ReadFields(IStream* stream, com::Ref<IHostFields>* fields) {
  int32_t count = 0;
  com::Ref<IHostFields> read;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &read));
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  for (int32_t i = 0; i < count; ++i) {
    int32_t type = 0;
    com::String name;
    RETURN_IF_FAILED(com::ReadValue(stream, &type));
    RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &name));
    RETURN_IF_FAILED(AddNamedField(name, static_cast<HostFieldType>(type), read));
  }
  *fields = read;
  return S_OK;
}

HRESULT FieldsSize(IHostFields* fields, uint64_t* size) {
  int32_t count = 0;
  if (fields) RETURN_IF_FAILED(fields->get_FieldCount(&count));
  *size += 4;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String name;
    RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
    if (field) RETURN_IF_FAILED(field->get_Name(name.Out()));
    *size += 4 + common::GetBSTRStreamSize(name);
  }
  return S_OK;
}

}  // namespace

HRESULT AddNamedField(std::u16string_view name, HostFieldType type, IHostFields* fields) {
  com::Ref<IHostFieldEdit> field;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &field));
  RETURN_IF_FAILED(field->put_Name(com::String(name).get()));
  RETURN_IF_FAILED(field->put_Type(type));
  const auto edit = com::Query<IHostFieldsEdit>(fields);
  return edit ? edit->AddField(field.As<IHostField>()) : E_UNEXPECTED;
}

HRESULT ExportDefinition::FinalConstruct() {
  header_ = u"Ascii Data File\r\n";
  footer_ = u"Written by Vosk Benchwise\r\n";
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &sortFields_));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &exportedFields_));
  RETURN_IF_FAILED(AddNamedField(u"Name", hostFieldString, sortFields_));
  RETURN_IF_FAILED(AddNamedField(u"Name", hostFieldString, exportedFields_));
  for (const char16_t* name : {u"Easting", u"Northing", u"Elevation"}) {
    RETURN_IF_FAILED(AddNamedField(name, hostFieldDouble, exportedFields_));
  }
  return AddNamedField(u"Date", hostFieldDate, exportedFields_);
}

HRESULT ExportDefinition::put_SortByField(IHostFields* Fields) {
  if (!Fields) return E_INVALIDARG;
  sortFields_ = com::Ref(Fields);
  return S_OK;
}

HRESULT ExportDefinition::put_ExportedFieldColumn(IHostFields* Fields) {
  if (!Fields) return E_INVALIDARG;
  exportedFields_ = com::Ref(Fields);
  return S_OK;
}

HRESULT ExportDefinition::GetClassID(CLSID* clsid) { return com::Answer(CLSID_AsciiExportDefinition, clsid); }

HRESULT ExportDefinition::Save(IStream* stream, bool) {
  if (!stream) return E_INVALIDARG;
  RETURN_IF_FAILED(com::WriteValue(stream, kExportVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(separator_)));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(unit_)));
  RETURN_IF_FAILED(com::WriteValue(stream, titles_));
  RETURN_IF_FAILED(com::WriteValue(stream, frame_));
  for (const std::u16string_view text : {std::u16string_view(), header_.view(), footer_.view()}) {
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, text));
  }
  RETURN_IF_FAILED(WriteFields(stream, sortFields_));
  return WriteFields(stream, exportedFields_);
}

HRESULT ExportDefinition::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  int16_t version = 0;
  int32_t separator = 0, unit = 0;
  com::String unused;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kExportVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &separator));
  separator_ = static_cast<voskSurveyAsciiExportDelimiterType>(separator);
  RETURN_IF_FAILED(com::ReadValue(stream, &unit));
  unit_ = static_cast<voskSurveyAsciiLinearUnit>(unit);
  RETURN_IF_FAILED(com::ReadValue(stream, &titles_));
  RETURN_IF_FAILED(com::ReadValue(stream, &frame_));
  for (com::String* text : {&unused, &header_, &footer_})
    RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, text));
  RETURN_IF_FAILED(ReadFields(stream, &sortFields_));
  return ReadFields(stream, &exportedFields_);
}

HRESULT ExportDefinition::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  *size = 2 + 4 + 4 + 2 + 2 + common::GetBSTRStreamSize({}) + common::GetBSTRStreamSize(header_) +
          common::GetBSTRStreamSize(footer_);
  RETURN_IF_FAILED(FieldsSize(sortFields_, size));
  return FieldsSize(exportedFields_, size);
}

}  // namespace textport
