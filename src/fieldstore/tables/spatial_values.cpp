/*
 * Moves extents and spatial references between host geometry objects and the fields of a row. An
 * extent takes six adjacent fields, and NaN stands for a null field on the way in both directions.
 * A spatial reference is exported as bytes, which are stored as the UTF-16 units of a text and
 * handed to the host's factory again when read.
 */
#include "fieldstore/tables/spatial_values.h"

#include <cmath>
#include <limits>
#include <vector>

#include "com/module.h"
#include "com/variant.h"

namespace fieldstore {

namespace {

// In the order of the fields.
constexpr HRESULT (IHostEnvelope::*kGetters[kExtentFields])(double*) = {
    &IHostEnvelope::get_XMin, &IHostEnvelope::get_XMax, &IHostEnvelope::get_YMin,
    &IHostEnvelope::get_YMax, &IHostEnvelope::get_ZMin, &IHostEnvelope::get_ZMax};

}  // namespace

// When the envelope can't tell whether it is empty, it counts as empty, so PutExtent then writes
// nulls.
bool IsEmptyExtent(IHostEnvelope* extent) {
  VARIANT_BOOL empty = VARIANT_TRUE;
  return !extent || FAILED(extent->get_IsEmpty(&empty)) || empty;
}

HRESULT CopyExtent(IHostEnvelope* extent, IHostSpatialReference* reference, com::Ref<IHostEnvelope>* copy) {
  RETURN_IF_FAILED(CloneOf(extent, copy));
  com::Ref<IHostSpatialReference> own;
  // This also ends the case of a null `extent`, for which CloneOf succeeds with a null copy. Only
  // the copy is projected below, so the caller's envelope keeps its coordinates.
  if (IsEmptyExtent(*copy)) return S_OK;
  RETURN_IF_FAILED((*copy)->get_SpatialReference(own.Out()));
  return own && reference ? (*copy)->Project(reference) : S_OK;
}

HRESULT PutExtent(IHostRowBuffer* row, int32_t firstField, IHostEnvelope* extent) {
  const bool empty = IsEmptyExtent(extent);
  for (int32_t i = 0; i < kExtentFields; ++i) {
    // NaN stays in place for an empty extent and becomes null below. Each value is judged alone:
    // an envelope with X and Y but NaN for Z gets four numbers and two nulls. With `firstField` 7,
    // YMin (i = 2) goes to field 9.
    double value = std::numeric_limits<double>::quiet_NaN();
    if (!empty) RETURN_IF_FAILED((extent->*kGetters[i])(&value));
    RETURN_IF_FAILED(
        row->put_Value(firstField + i, std::isnan(value) ? com::Variant::Null() : com::Variant(value)));
  }
  return S_OK;
}

HRESULT ReadExtent(IHostRowBuffer* row, int32_t firstField, com::Ref<IHostEnvelope>* extent) {
  double values[kExtentFields];
  for (int32_t i = 0; i < kExtentFields; ++i) {
    com::Variant value;
    RETURN_IF_FAILED(row->get_Value(firstField + i, value.Out()));
    values[i] = value.vt == VT_R8 ? value.dblVal : std::numeric_limits<double>::quiet_NaN();
  }
  com::Ref<IHostEnvelope> read;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &read));
  // MinX alone decides whether the extent is set. The fields hold min and max in pairs, while
  // PutCoords takes both minima first, hence the order 0, 2, 1, 3. Null Z fields are passed on as
  // NaN.
  if (!std::isnan(values[0])) {
    RETURN_IF_FAILED(read->PutCoords(values[0], values[2], values[1], values[3]));
    RETURN_IF_FAILED(read->put_ZMin(values[4]));
    RETURN_IF_FAILED(read->put_ZMax(values[5]));
  }
  *extent = std::move(read);
  return S_OK;
}

HRESULT PutSpatialReference(IHostRowBuffer* row, int32_t field, IHostSpatialReference* reference) {
  if (!reference) return row->put_Value(field, com::Variant::Null());
  const auto exporter = com::Query<IHostSpatialReferenceExport>(reference);
  if (!exporter) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    int32_t size = 0;
    RETURN_IF_FAILED(exporter->get_ExportSize(&size));
    // Rounds the bytes up to whole units: 5 bytes give (5 + 1) / 2 = 3 units, 6 bytes give 7 / 2 =
    // 3 as well. With an odd size the last byte stays zero, as the vector starts zeroed.
    std::vector<char16_t> text(static_cast<std::size_t>(size + 1) / sizeof(char16_t));
    RETURN_IF_FAILED(exporter->Export(reinterpret_cast<uint8_t*>(text.data()), &size));
    return row->put_Value(field, com::Variant(std::u16string_view(text.data(), text.size())));
  });
}

HRESULT ReadSpatialReference(IHostRowBuffer* row, int32_t field, com::Ref<IHostSpatialReference>* reference) {
  reference->Reset();
  com::Variant value;
  RETURN_IF_FAILED(row->get_Value(field, value.Out()));
  // A null or empty field means that there is no reference: S_OK, with `reference` already reset.
  if (value.Text().empty()) return S_OK;
  com::Ref<IHostSpatialReferenceFactory> factory;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  const std::u16string_view text = value.Text();
  int32_t read = 0;
  // The length is given in bytes, two for each unit, so 3 stored units are passed as 6 bytes.
  return factory->CreateFromBytes(reinterpret_cast<const uint8_t*>(text.data()),
                                  static_cast<int32_t>(text.size() * sizeof(char16_t)), reference->Out(),
                                  &read);
}

}  // namespace fieldstore
