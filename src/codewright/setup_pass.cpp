/*
 * Applies the codes about stations, heights, scale and shifts to the records around them, in a
 * single walk. OnCode mostly just stores values, which OnSight and OnCoordinate then use on the
 * records that follow; code 6 instead reaches back to the measurement before it. FindSets must
 * come before the walk, since new points and setups are made in the sets it finds. PointNamed
 * finds stations through named_, an index of names that Attach corrects when it renames a target.
 */
#include "codewright/setup_pass.h"

#include "codewright/sequence_walk.h"
#include "com/module.h"
#include "common/field_files/position_projection.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "idl/survey_engine.h"

namespace codewright {
namespace {

// The first set of this type that answers `Face`, else a new one.
template <class Face>
HRESULT FindOrAdd(IDataObjectContainer* container, voskSurveyDataObjectType type, const CLSID& clsid,
                  com::Ref<IDXDataObjectSet>* found) {
  com::Ref<IEnumDXDataObjectSet> sets;
  RETURN_IF_FAILED(container->get_ObjectSetsByType(type, sets.Out()));
  // Next writes straight into the caller's reference, so at a match the set is already in place.
  for (; sets->Next(found->Out()) == S_OK && *found;) {
    if (found->template As<Face>()) return S_OK;
  }
  if (FAILED(com::CreateObject(clsid, found))) return E_UNEXPECTED;
  return container->AddObjectSet(*found);
}

// The point that a measurement was made to.
com::Ref<IKVPoint> TargetOf(IDXDataObject* sight) {
  int32_t count = 0;
  sight->get_NumberOfParentObjects(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IDXDataObject> parent;
    int32_t role = 0;
    // Role 2 is that of the target; the station is a parent in role 1.
    if (FAILED(sight->GetParentObjectByIndex(i, parent.Out(), &role)) || role != 2) continue;
    if (auto point = parent.As<IKVPoint>()) return point;
  }
  return nullptr;
}

}  // namespace

HRESULT SetupPass::FindSets() {
  RETURN_IF_FAILED(
      FindOrAdd<IKVPointDataSet>(container_, voskSurveyPointObject, CLSID_KVPointDataSet, &points_));
  return FindOrAdd<IKVTacmoSetupDataSet>(container_, voskSurveyCompositeMeasurementObject,
                                         CLSID_KVTacmoSetupDataSet, &setups_);
}

HRESULT SetupPass::Run(common::Progress* progress) {
  RETURN_IF_FAILED(FindSets());
  return WalkSequence(container_, progress, this);
}

void SetupPass::OnCoordinate(IDXDataObject* coordinate) {
  // A coordinate ends the reach of code 6: offsets that come after it find no measurement.
  sight_.Reset();
  Shift(coordinate);
}

void SetupPass::OnSight(IDXDataObject* sight) {
  sight_ = com::Ref(sight);
  Attach(sight);
}

// A number that is missing leaves the earlier value in force. Lengths are kept in metres, so a
// target height of 1650 is stored as 1.65. Codes with other names are passed over.
void SetupPass::OnCode(IDXDataObject* code) {
  const std::u16string& name = codes_.CodeOf(code);
  if (name == u"1") {
    OpenSetup(code);
  } else if (name == u"2") {
    if (const auto height = codes_.Number(code, 1)) targetHeight_ = *height / 1000;
  } else if (name == u"6") {
    PutOffsets(code);
  } else if (name == u"15") {
    if (const auto target = codes_.Text(code, 1)) targetName_ = *target;
  } else if (name == u"24") {
    // Nearer to 0 than to 1 it is no scale but something else, such as a plain 1 or parts per million.
    if (const auto scale = codes_.Number(code, 1)) scale_ = *scale > 0.5e7 ? *scale * 1e-7 : 1;
  } else if (name == u"25") {
    // A missing number ends the reading, and the shifts from there on keep their earlier values.
    for (int i = 0; i < 3; ++i) {
      const auto shift = codes_.Number(code, i + 1);
      if (!shift) return;
      shift_[i] = *shift / 1000;
    }
  }
}

com::Ref<IDXDataObject> SetupPass::PointNamed(const std::u16string& name, const VARIANT& date) {
  // The names are read once, from all point sets of the container. From then on changes of names
  // have to be carried into named_ by hand.
  if (!namesRead_) {
    com::Ref<IEnumDXDataObjectSet> sets;
    container_->get_ObjectSetsByType(voskSurveyPointObject, sets.Out());
    for (com::Ref<IDXDataObjectSet> set; sets && sets->Next(set.Out()) == S_OK && set;) {
      int32_t count = 0;
      set->get_Count(&count);
      for (int32_t i = 0; i < count; ++i) {
        com::Ref<IDXDataObject> point;
        com::String own;
        set->get_Object(i, point.Out());
        const auto named = point.As<IKVPoint>();
        // Of several points with one name the first one read is kept.
        if (named && SUCCEEDED(named->get_Name(own.Out()))) named_.try_emplace(own.str(), point);
      }
    }
    namesRead_ = true;
  }
  // An unknown name gets an empty entry here, which CreateObject fills through the reference. If
  // that fails the entry stays empty, and the next call for the name tries again.
  com::Ref<IDXDataObject>& point = named_[name];
  if (!point && SUCCEEDED(points_->CreateObject(point.Out()))) {
    const auto made = point.As<IKVPoint>();
    made->put_Name(com::String(name).get());
    if (!common::IsMissing(date)) made->put_Date(date);
  }
  return point;
}

void SetupPass::OpenSetup(IDXDataObject* code) {
  const auto name = codes_.Text(code, 1);
  // The setup before ends whatever this code holds, so that a code without a name leaves later
  // measurements without a setup instead of tying them to the old one.
  setup_.Reset();
  station_.Reset();
  if (!name || name->empty()) return;
  const com::Variant recorded = codes_.Date(code);
  station_ = PointNamed(*name, recorded);
  if (!station_ || FAILED(setups_->CreateObject(setup_.Out()))) return;
  com::Variant date;
  setup_->AddParentObject(station_, 1);
  // The date of the station point goes before that of the code, which only fills in when the point
  // has none.
  station_.As<IKVPoint>()->get_Date(date.Out());
  setup_.As<ITacmoObjectInfo>()->put_Date(common::IsMissing(date) ? recorded : date);
  if (const auto height = codes_.Number(code, 2)) {
    setup_.As<IInstrumentSetup>()->put_InstrumentHeight(com::Variant(*height / 1000));
  }
  // The old target height doesn't carry over. If the code gives none, Attach keeps what the record
  // says.
  targetHeight_.reset();
  if (const auto height = codes_.Number(code, 3)) targetHeight_ = *height / 1000;
}

void SetupPass::PutOffsets(IDXDataObject* code) {
  const auto offsets = sight_.As<ITacmoMeasurementOffset>();
  if (!offsets) return;
  int number = 0;
  for (const auto put : {&ITacmoMeasurementOffset::put_OffsetUp, &ITacmoMeasurementOffset::put_OffsetRight,
                         &ITacmoMeasurementOffset::put_OffsetAlong}) {
    // The numbers run with the setters: 1 up, 2 right, 3 along. The first one missing ends the
    // loop, so a code with just 100 and 50 sets 0.1 up and 0.05 right and leaves the third alone.
    const auto offset = codes_.Number(code, ++number);
    if (!offset) return;
    (offsets.get()->*put)(com::Variant(*offset / 1000));
  }
}

void SetupPass::Shift(IDXDataObject* coordinate) {
  if (shift_[0] == 0 && shift_[1] == 0 && shift_[2] == 0) return;
  com::Ref<IDXDataObjectSet> set;
  com::Ref<IUnitbase> metre;
  coordinate->get_ObjectSet(set.Out());
  common::CreatePredefinedUnit(voskSurveySRLengthMeter, &metre);
  const auto schema = set.As<ISchema>();
  const auto place = com::Query<ISurveyCoordinate>(coordinate);
  if (!schema) return;
  const struct {
    const char16_t* field;
    HRESULT (ISurveyCoordinate::*get)(VARIANT*);
    HRESULT (ISurveyCoordinate::*put)(VARIANT);
    double shift;
  } parts[] = {{u"Easting", &ISurveyCoordinate::get_Easting, &ISurveyCoordinate::put_Easting, shift_[0]},
               {u"Northing", &ISurveyCoordinate::get_Northing, &ISurveyCoordinate::put_Northing, shift_[1]},
               {u"Height", &ISurveyCoordinate::get_Height, &ISurveyCoordinate::put_Height, shift_[2]}};
  // Each part is shifted in the unit of its own field: 2 metres add 200 to a field in centimetres.
  // A part that has no value or no unit of length is passed over, and the others are still
  // shifted.
  for (const auto& part : parts) {
    com::Ref<IUnitbase> unit;
    com::Variant value;
    double number = 0;
    int32_t field = -1;
    schema->FindField(com::String(part.field).get(), &field);
    schema->GetUnitbase(field, unit.Out(), nullptr);
    const auto ratio = common::UnitRatio(metre, unit);  // no value: there are no metres among degrees
    if (!ratio || FAILED((place.get()->*part.get)(value.Out())) || FAILED(common::ToDouble(value, &number)))
      continue;
    (place.get()->*part.put)(com::Variant(number + part.shift * *ratio));
  }
}

void SetupPass::Attach(IDXDataObject* sight) {
  // The name serves one target only. A measurement without a target leaves it waiting for the
  // next.
  if (!targetName_.empty()) {
    if (const auto target = TargetOf(sight)) {
      com::String before;
      target->get_Name(before.Out());
      target->put_Name(com::String(targetName_).get());
      const auto known = named_.find(before.str());
      // The old name is dropped only if it leads to this very point, since another point may bear
      // it too. Before the names are read there is nothing to correct: PointNamed will find the
      // new name itself.
      if (namesRead_ && known != named_.end() && com::SameObject(known->second, target)) named_.erase(known);
      if (namesRead_) named_.try_emplace(targetName_, target.As<IDXDataObject>());
      targetName_.clear();
    }
  }
  if (!station_) return;
  const auto values = com::Query<IPolarMeasurement>(sight);
  com::Variant distance, rod;
  double length = 0;
  // At a scale of 1 the distance isn't rewritten. A code of 9996000 gives 0.9996, which turns 500
  // into 499.8.
  if (scale_ != 1 && SUCCEEDED(values->get_SlopeDistance(distance.Out())) &&
      SUCCEEDED(common::ToDouble(distance, &length))) {
    values->put_SlopeDistance(com::Variant(length * scale_));
  }
  // What the record itself says holds unless a code said something else.
  values->get_RodHeight(rod.Out());
  // With neither a code nor a value in the record the height becomes 0.
  if (targetHeight_ || common::IsMissing(rod)) {
    values->put_RodHeight(com::Variant(targetHeight_.value_or(0)));
  }
  if (!setup_) return;
  // The setup shares role 2 with the target; TargetOf also asks for IKVPoint, not for the role
  // alone.
  sight->AddParentObject(setup_, 2);
  sight->AddParentObject(station_, 1);
}

}  // namespace codewright
