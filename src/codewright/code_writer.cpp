/*
 * Walks the sequence once and creates code records from what setups and sights hold. Run passes a
 * setup to AddSetup and a sight to AddHeight and AddFeature; these get their records from Add and
 * fill the texts through codes_. Two members carry state from one object to the next: height_
 * keeps an unchanged target height from being written again, and sight_ holds a sight back until
 * its offsets can be placed behind it. Lengths are written in millimetres.
 */
#include "codewright/code_writer.h"

#include <charconv>
#include <string_view>
#include <utility>
#include <vector>

#include "common/field_files/survey_sets.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "idl/host_fields.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "idl/survey_engine.h"
#include "os/numbers.h"

namespace codewright {
namespace {

// The first parent that answers `Face`; role -1: whichever it has.
template <class Face>
com::Ref<IDXDataObject> ParentOf(IDXDataObject* object, int32_t role = -1) {
  // With several matches the lowest index wins; null means that no parent has both the role and
  // the interface.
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

// They are stored in single precision: as few digits as give the same value again, 391 instead of
// 391.0000026.
com::Variant OffsetMillimetres(com::Variant metres) {
  char digits[32];
  // A value that can't become a float takes the plain way, where a missing one ends up as 0.
  if (FAILED(metres.ChangeType(VT_R4))) return Millimetres(metres);
  // Without a precision, to_chars writes the shortest digits that give the same float: "0.391",
  // which is parsed as a double and becomes 391. The buffer is ample for the shortest form of a
  // float, so the error code isn't looked at.
  const auto end = std::to_chars(digits, std::end(digits), metres.fltVal).ptr;
  return Millimetres(com::Variant(os::ParseNumber(std::string_view(digits, end)).value_or(0)));
}

// Which fields of a feature go into which texts of its code. Features that came from codes have fields for
// them; of others all values go in one after the other. The first text is the name.
std::vector<std::pair<int32_t, int>> PlacesOf(IDXDataObjectSet* features) {
  std::vector<std::pair<int32_t, int>> places;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  const auto schema = com::Query<ISchema>(features);
  if (!schema || FAILED(schema->get_Fields(fields.Out())) || FAILED(fields->get_FieldCount(&count)))
    return {};
  // Text 1 is taken by the name, so the search starts at "Info2".
  for (int number = 2; number <= kInfos; ++number) {
    const com::String name(u"Info" + std::u16string(1, static_cast<char16_t>(u'0' + number)));
    int32_t field = -1;
    if (SUCCEEDED(fields->FindField(name.get(), &field)) && field >= 0) places.emplace_back(field, number);
  }
  if (!places.empty()) return places;
  // Reached only if no "Info" field exists. Object id and geometry are passed over without using
  // up a number: of the fields id, shape, height, kind, the height goes to text 2 and the kind to
  // text 3. The bound stops after text 8, so at most seven values fit.
  for (int32_t i = 0; i < count && std::ssize(places) + 2 <= kInfos; ++i) {
    com::Ref<IHostField> field;
    HostFieldType type = hostFieldOID;
    if (FAILED(fields->get_Field(i, field.Out())) || FAILED(field->get_Type(&type))) continue;
    if (type != hostFieldOID && type != hostFieldGeometry)
      places.emplace_back(i, static_cast<int>(places.size()) + 2);
  }
  return places;
}

}  // namespace

HRESULT CodeWriter::Run(IDataSequenceContainer* sequence) {
  RETURN_IF_FAILED(sequence->Reset());
  for (com::Ref<IDXDataObject> object; sequence->Next(object.Out()) == S_OK && object;) {
    // New codes go before this object, so the next one is where the sight before can get any behind it.
    RETURN_IF_FAILED(AddOffsets());
    if (object.As<IInstrumentSetup>()) {
      RETURN_IF_FAILED(AddSetup(object));
    } else if (object.As<IPolarMeasurement>()) {
      // The sight is remembered only after its own height and feature codes are written; its
      // offsets follow in the next turn, before anything is added for the next object.
      RETURN_IF_FAILED(AddHeight(object));
      RETURN_IF_FAILED(AddFeature(object));
      sight_ = object;
    }
  }
  // The last sight has no next object to trigger its offsets.
  return AddOffsets();
}

HRESULT CodeWriter::Add(const char16_t* code, com::Ref<IDXDataObject>* record) {
  // This is a reference into the map, so assigning to `set` below fills the cache. After a failure
  // the entry stays empty and the next call searches again.
  com::Ref<IDXDataObjectSet>& set = sets_[code];
  if (!set) {
    com::Ref<IEnumDXDataObjectSet> known;
    RETURN_IF_FAILED(container_->get_ObjectSetsByType(voskSurveyOperationCodeObject, known.Out()));
    // A set of this name that the container already has is reused, so its codes aren't split over
    // two sets.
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
  // Checked before Add, so that a setup without a station leaves no empty record behind.
  if (!station) return E_FAIL;
  RETURN_IF_FAILED(Add(u"1", &record));
  RETURN_IF_FAILED(station.As<IKVPoint>()->get_Name(name.Out()));
  RETURN_IF_FAILED(codes_.Put(record, 1, com::Variant(name.view())));
  com::Query<IInstrumentSetup>(setup)->get_InstrumentHeight(height.Out());
  if (!common::IsMissing(height)) RETURN_IF_FAILED(codes_.Put(record, 2, Millimetres(height)));
  height_ = com::Variant();  // a new setup begins without one
  return S_OK;
}

// Writes a code 2 only where the height changes. Sights with 1.5, 1.5, none and 1.8 m give 1500,
// nothing, 0 and 1800. As AddSetup clears height_, the first height after a setup is written even
// if it equals the last one before it.
HRESULT CodeWriter::AddHeight(IDXDataObject* sight) {
  com::Variant height;
  com::Ref<IDXDataObject> record;
  RETURN_IF_FAILED(com::Query<IPolarMeasurement>(sight)->get_RodHeight(height.Out()));
  if (common::SameValue(height, height_)) return S_OK;
  // Has to be read before height_ is overwritten in the next line.
  const bool holds = height_.vt == VT_R8;  // until the next code: a sight without one would get it, too
  height_ = height;
  if (height.vt != VT_R8 && !holds) return S_OK;
  RETURN_IF_FAILED(Add(u"2", &record));
  return codes_.Put(record, 1, Millimetres(height));
}

HRESULT CodeWriter::AddOffsets() {
  // The exchange empties sight_ at once, so the offsets of a sight are handled a single time,
  // whichever way this method returns.
  const auto offsets = std::exchange(sight_, nullptr).As<ITacmoMeasurementOffset>();
  com::Variant values[3];
  bool any = false;
  com::Variant* value = values;
  if (!offsets) return S_OK;
  for (const auto get : {&ITacmoMeasurementOffset::get_OffsetUp, &ITacmoMeasurementOffset::get_OffsetRight,
                         &ITacmoMeasurementOffset::get_OffsetAlong}) {
    RETURN_IF_FAILED((offsets.get()->*get)(value->Out()));
    // The pointer moves on in the same expression. |= evaluates its right side each time; a
    // short-circuiting || would stop moving it after the first value found.
    any |= !common::IsMissing(*value++);
  }
  if (!any) return S_OK;
  com::Ref<IDXDataObject> record;
  RETURN_IF_FAILED(Add(u"6", &record));
  // One offset is enough for all three texts to be written, in the order up, right, along. Only
  // 0.391 to the right gives 0, 391, 0.
  for (int i = 0; i < 3; ++i) RETURN_IF_FAILED(codes_.Put(record, i + 1, OffsetMillimetres(values[i])));
  return S_OK;
}

HRESULT CodeWriter::AddFeature(IDXDataObject* sight) {
  // The feature isn't a parent of the sight itself but of its target point, hence two steps up. A
  // sight without such a target or feature gets no code.
  const auto target = ParentOf<IPointData>(sight, 2);
  const auto feature = target ? ParentOf<ISurveyFeatureData>(target) : nullptr;
  com::Ref<IDXDataObject> record;
  com::Ref<IDXDataObjectSet> set;
  com::String name;
  if (!feature) return S_OK;
  RETURN_IF_FAILED(Add(u"27", &record));
  if (FAILED(feature->get_ObjectSet(set.Out())) || !set || FAILED(set->get_Name(name.Out()))) return S_OK;
  RETURN_IF_FAILED(codes_.Put(record, 1, com::Variant(name.view())));
  for (const auto& [field, number] : PlacesOf(set)) {
    com::Variant value;
    // A value that its text doesn't take is left out and the others still go in, whereas a failure
    // to write the name ends the run.
    if (SUCCEEDED(feature->get_Value(field, value.Out())) && !common::IsMissing(value))
      codes_.Put(record, number, value);
  }
  return S_OK;
}

}  // namespace codewright
