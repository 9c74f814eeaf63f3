/*
 * Writes a class of labels as one run of bytes, and reads, measures, copies and compares it by the
 * same bytes. Clone calls Assign, Assign feeds the result of BytesOf to Load, and IsEqual compares
 * two such results, so a value that Save leaves out is lost in copies and ignored in comparisons.
 * Save and Load must keep to one order. FinalConstruct has to succeed first, as the rest relies on
 * settings_ and position_.
 */
#include "layerhost/labels/label_properties.h"

#include "com/answer.h"

namespace layerhost {

namespace {

constexpr int16_t kVersion = 1;

// Refuses what a newer version wrote: 2 gives E_FAIL, 1 passes.
HRESULT ReadVersion(IStream* stream) {
  int16_t version = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  return version > kVersion ? E_FAIL : S_OK;
}

// Of an object of this class only.
HRESULT BytesOf(IUnknown* labels, std::vector<std::byte>* bytes) {
  CLSID clsid;
  const auto stored = com::Query<IPersistStream>(labels);
  if (!stored || FAILED(stored->GetClassID(&clsid)) || clsid != CLSID_LabelEngineSurveyLayerProps)
    return E_FAIL;
  const com::Ref<IStream> stream = com::NewMemoryStream();
  // Clears no dirty flag, since copying or comparing an object doesn't store it.
  RETURN_IF_FAILED(stored->Save(stream, false));
  return com::ReadAll(stream, bytes);
}

}  // namespace

// ---- the position

HRESULT PointTextPosition::Save(IStream* stream, bool clearDirty) {
  // 30 bytes in all, the number GetSizeMax answers: 2 for the version, 3 * 8 for the doubles, 4
  // for the type.
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  for (const double value : {value_.x, value_.y, value_.angle})
    RETURN_IF_FAILED(com::WriteValue(stream, value));
  RETURN_IF_FAILED(com::WriteValue(stream, value_.type));
  if (clearDirty) dirty_ = false;
  return S_OK;
}

HRESULT PointTextPosition::Load(IStream* stream) {
  // Filled apart, so that a stream that ends too early leaves value_ and dirty_ as they were.
  Value read;
  RETURN_IF_FAILED(ReadVersion(stream));
  for (double* value : {&read.x, &read.y, &read.angle}) RETURN_IF_FAILED(com::ReadValue(stream, value));
  RETURN_IF_FAILED(com::ReadValue(stream, &read.type));
  value_ = read;
  dirty_ = false;
  return S_OK;
}

// ---- the class of labels

HRESULT LabelProperties::FinalConstruct() {
  RETURN_IF_FAILED(settings_.Create(CLSID_HostLabelLayerProperties, this));
  return com::Create(&position_);
}

HRESULT LabelProperties::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_LabelEngineSurveyLayerProps, clsid);
}

HRESULT LabelProperties::Save(IStream* stream, bool clearDirty) {
  com::Borrowed<IPersistStream> settings;
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(settings_.Query(&settings));
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(settings->Save(stream, clearDirty));
  return position_->Save(stream, clearDirty);
}

HRESULT LabelProperties::Load(IStream* stream) {
  com::Borrowed<IPersistStream> settings;
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(settings_.Query(&settings));
  RETURN_IF_FAILED(ReadVersion(stream));
  // Stored without a length: the position is found only if the settings read exactly as much as
  // they wrote.
  RETURN_IF_FAILED(settings->Load(stream));
  return position_->Load(stream);
}

HRESULT LabelProperties::GetSizeMax(uint64_t* size) {
  com::Borrowed<IPersistStream> settings;
  if (!size) return E_POINTER;
  RETURN_IF_FAILED(settings_.Query(&settings));
  // The settings' size, then 2 + 30 for version and position: 100 becomes 132.
  RETURN_IF_FAILED(settings->GetSizeMax(size));
  *size += sizeof kVersion + 30;
  return S_OK;
}

HRESULT LabelProperties::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  *Copy = nullptr;
  com::Ref<LabelProperties> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->Assign(this));
  return copy.CopyTo(Copy);
}

HRESULT LabelProperties::Assign(IHostClone* Source) {
  if (!Source) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    std::vector<std::byte> bytes;
    // Source is read to its end before Load changes anything, so an object of another class leaves
    // this one untouched.
    RETURN_IF_FAILED(BytesOf(Source, &bytes));
    return Load(com::NewMemoryStream(std::move(bytes)));
  });
}

HRESULT LabelProperties::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  if (!Other || !Equal) return E_INVALIDARG;
  *Equal = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    std::vector<std::byte> own, others;
    RETURN_IF_FAILED(BytesOf(static_cast<IHostClone*>(this), &own));
    // An Other that is of another class or can't be stored is unequal, not an error.
    if (SUCCEEDED(BytesOf(Other, &others)) && own == others) *Equal = VARIANT_TRUE;
    return S_OK;
  });
}

HRESULT LabelProperties::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  if (!Other || !Identical) return E_INVALIDARG;
  *Identical = com::SameObject(Other, ControllingUnknown()) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

}  // namespace layerhost
