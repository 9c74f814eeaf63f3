/*
 * Keeps the default accuracies of a survey and saves them as a version followed by ten variants.
 * One table of getters, setters and presets drives construction, loading, saving and the size, so
 * these agree on number and order.
 */
#include "stationwork/survey_extension.h"

#include <numbers>

#include "com/answer.h"
#include "common/stream_items.h"

namespace stationwork {

namespace {

constexpr int16_t kVersion = 1;
// As 200 gon are pi radians, 1e-5 times pi is 0.002 gon.
constexpr double kAngle = 1e-5 * std::numbers::pi;  // 2 milligon

struct Item {
  HRESULT (SurveyExtension::*get)(VARIANT*);
  HRESULT (SurveyExtension::*put)(VARIANT);
  double preset;
};

using E = SurveyExtension;
// The order is the stored one. Moving an entry would give old streams' values to the wrong
// accuracies, and adding one needs a new version.
constexpr Item kItems[] = {
    {&E::get_StdDevCentering, &E::put_StdDevCentering, 0.001},
    {&E::get_StdDevInstrumentHeight, &E::put_StdDevInstrumentHeight, 0.001},
    {&E::get_StdDevTgtCentering, &E::put_StdDevTgtCentering, 0.001},
    {&E::get_StdDevRodHeight, &E::put_StdDevRodHeight, 0.001},
    {&E::get_AbsStdDevHzAngle, &E::put_AbsStdDevHzAngle, kAngle},
    {&E::get_RelStdDevHzAngle, &E::put_RelStdDevHzAngle, 0},
    {&E::get_AbsStdDevVAngle, &E::put_AbsStdDevVAngle, kAngle},
    {&E::get_RelStdDevVAngle, &E::put_RelStdDevVAngle, 0},
    {&E::get_AbsStdDevSlopeDistance, &E::put_AbsStdDevSlopeDistance, 0.003},
    {&E::get_RelStdDevSlopeDistance, &E::put_RelStdDevSlopeDistance, 0},
};

}  // namespace

HRESULT SurveyExtension::FinalConstruct() {
  for (const Item& item : kItems) RETURN_IF_FAILED((this->*item.put)(com::Variant(item.preset)));
  return S_OK;
}

HRESULT SurveyExtension::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_SurveyExtensionTacmoPkg, clsid);
}

// A stream that can't be read leaves the values as they are.
HRESULT SurveyExtension::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  int16_t version = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // Newer layouts are refused before any value is read.
  if (version > kVersion) return E_FAIL;
  com::Variant values[std::size(kItems)];
  // All ten are read before the first is put, so a stream that ends early changes nothing.
  for (com::Variant& value : values) RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &value));
  const com::Variant* value = values;
  for (const Item& item : kItems) RETURN_IF_FAILED((this->*item.put)(*value++));
  return S_OK;
}

HRESULT SurveyExtension::Save(IStream* stream, bool) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  for (const Item& item : kItems) {
    com::Variant value;
    // The variant is written as the getter returns it, and GetSizeMax measures the same one.
    RETURN_IF_FAILED((this->*item.get)(&value));
    RETURN_IF_FAILED(common::WriteVariantToStream(stream, value));
  }
  return S_OK;
}

HRESULT SurveyExtension::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  *size = 0;
  // The version takes two bytes ahead of the values.
  uint64_t total = sizeof kVersion;
  for (const Item& item : kItems) {
    com::Variant value;
    uint64_t own = 0;
    RETURN_IF_FAILED((this->*item.get)(&value));
    RETURN_IF_FAILED(common::GetVariantStreamSize(value, &own));
    total += own;
  }
  *size = total;
  return S_OK;
}

}  // namespace stationwork
