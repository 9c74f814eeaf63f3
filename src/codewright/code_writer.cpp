#include "codewright/code_writer.h"

#include "common/field_files/survey_sets.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "idl/survey_engine.h"

namespace codewright {
namespace {

// The first parent that answers `Face`; role -1: whichever it has.
template <class Face>
com::Ref<IDXDataObject> ParentOf(IDXDataObject* object, int32_t role = -1) {
  int32_t count = 0;
  object->get_NumberOfParentObjects(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IDXDataObject> parent;
    int32_t own = 0;
    if (SUCCEEDED(object->GetParentObjectByIndex(i, parent.Out(), &own)) && (role < 0 || own == role) &&
        parent.As<Face>()) {
      return parent;
    }
  }
  return nullptr;
}

// Missing lengths are 0 where a code needs a number.
com::Variant Millimetres(const com::Variant& metres) {
  double length = 0;
  common::ToDouble(metres, &length);
  return com::Variant(length * 1000);
}

}  // namespace

HRESULT CodeWriter::Run(IDataSequenceContainer* sequence) {
  RETURN_IF_FAILED(sequence->Reset());
  for (com::Ref<IDXDataObject> object; sequence->Next(object.Out()) == S_OK && object;) {
    if (object.As<IInstrumentSetup>()) {
      RETURN_IF_FAILED(AddSetup(object));
    } else if (object.As<IPolarMeasurement>()) {
      RETURN_IF_FAILED(AddHeight(object));
      RETURN_IF_FAILED(AddOffsets(object));
      RETURN_IF_FAILED(AddFeature(object));
    }
  }
  return S_OK;
}

HRESULT CodeWriter::Add(const char16_t* code, com::Ref<IDXDataObject>* record) {
  com::Ref<IDXDataObjectSet>& set = sets_[code];
  if (!set) {
    com::Ref<IEnumDXDataObjectSet> known;
    RETURN_IF_FAILED(container_->get_ObjectSetsByType(voskSurveyOperationCodeObject, known.Out()));
    for (com::Ref<IDXDataObjectSet> each; !set && known->Next(each.Out()) == S_OK && each;) {
      com::String name;
      if (SUCCEEDED(each->get_Name(name.Out())) && name == code) set = each;
    }
    if (!set) RETURN_IF_FAILED(common::AddCodeSet(container_, code, false, &set));
  }
  return set->CreateObject(record->Out());
}

HRESULT CodeWriter::AddSetup(IDXDataObject* setup) {
  com::Ref<IDXDataObject> record;
  com::String name;
  com::Variant height;
  const auto station = ParentOf<IKVPoint>(setup);
  if (!station) return E_FAIL;
  RETURN_IF_FAILED(Add(u"1", &record));
  RETURN_IF_FAILED(station.As<IKVPoint>()->get_Name(name.Out()));
  RETURN_IF_FAILED(codes_.Put(record, 1, com::Variant(name.view())));
  com::Query<IInstrumentSetup>(setup)->get_InstrumentHeight(height.Out());
  if (!common::IsMissing(height)) RETURN_IF_FAILED(codes_.Put(record, 2, Millimetres(height)));
  height_ = com::Variant();  // a new setup begins without one
  return S_OK;
}

HRESULT CodeWriter::AddHeight(IDXDataObject* sight) {
  com::Variant height;
  com::Ref<IDXDataObject> record;
  RETURN_IF_FAILED(com::Query<IPolarMeasurement>(sight)->get_RodHeight(height.Out()));
  if (common::SameValue(height, height_)) return S_OK;
  height_ = height;
  if (height.vt != VT_R8) return S_OK;
  RETURN_IF_FAILED(Add(u"2", &record));
  return codes_.Put(record, 1, Millimetres(height));
}

HRESULT CodeWriter::AddOffsets(IDXDataObject* sight) {
  const auto offsets = com::Query<ITacmoMeasurementOffset>(sight);
  if (!offsets) return S_OK;
  bool changed = false, any = false;
  com::Variant* before = offsets_;
  for (const auto get : {&ITacmoMeasurementOffset::get_OffsetRight, &ITacmoMeasurementOffset::get_OffsetAlong,
                         &ITacmoMeasurementOffset::get_OffsetUp}) {
    com::Variant offset;
    RETURN_IF_FAILED((offsets.get()->*get)(offset.Out()));
    changed |= !common::SameValue(offset, *before);
    any |= !common::IsMissing(offset);
    *before++ = offset;
  }
  if (!changed || !any) return S_OK;
  com::Ref<IDXDataObject> record;
  RETURN_IF_FAILED(Add(u"6", &record));
  for (int i = 0; i < 3; ++i) RETURN_IF_FAILED(codes_.Put(record, i + 1, Millimetres(offsets_[i])));
  return S_OK;
}

HRESULT CodeWriter::AddFeature(IDXDataObject* sight) {
  const auto target = ParentOf<IPointData>(sight, 2);
  const auto feature = target ? ParentOf<ISurveyFeatureData>(target) : nullptr;
  com::Ref<IDXDataObject> record;
  com::Ref<IDXDataObjectSet> set;
  com::String name;
  if (!feature) return S_OK;
  RETURN_IF_FAILED(Add(u"27", &record));
  if (FAILED(feature->get_ObjectSet(set.Out())) || !set || FAILED(set->get_Name(name.Out()))) return S_OK;
  RETURN_IF_FAILED(codes_.Put(record, 1, com::Variant(name.view())));
  for (int32_t i = 0; i + 2 <= kInfos; ++i) {
    com::Variant value;
    if (FAILED(feature->get_Value(i, value.Out()))) break;
    if (!common::IsMissing(value)) codes_.Put(record, i + 2, value);
  }
  return S_OK;
}

}  // namespace codewright
