// What total stations record, as data objects of a container.
#pragma once

#include <optional>
#include <string_view>

#include "common/field_files/converter_settings.h"
#include "common/field_files/position_projection.h"

namespace common {

// Angles in gon, lengths in metres.
struct SightValues {
  std::optional<double> direction, zenith, slopeDistance, rodHeight;
  std::u16string_view remark;
};

// Makes objects in the typed sets of one import, linked as the merger and code handlers expect it. Dates are
// local; 0 stands for none.
class SurveySets {
 public:
  HRESULT Open(ISurvey* survey, IDataObjectContainer* container, const FieldFileLog& log);
  IDXDataObjectSet* coordinates() const { return coordinates_; }

  HRESULT AddPoint(std::u16string_view name, DATE date, com::Ref<IDXDataObject>* point);
  // An empty one belongs to no point. `ofStation`: it tells where the instrument stands.
  HRESULT AddCoordinate(IDXDataObject* point, const Position& position, bool ofStation = false);
  HRESULT AddSetup(IDXDataObject* station, std::optional<double> instrumentHeight, DATE date,
                   com::Ref<IDXDataObject>* setup);
  // `setup` and `station` null: nobody knows where it was made from.
  HRESULT AddSight(IDXDataObject* target, IDXDataObject* setup, IDXDataObject* station,
                   const SightValues& values, DATE date);

 private:
  com::Ref<IDXDataObjectSet> points_, coordinates_, setups_, sights_;
};

// A new set for the records of an operation code: "Info1" to "Info8", behind "Date" when they have one.
HRESULT AddCodeSet(IDataObjectContainer* container, std::u16string_view code, bool dated,
                   com::Ref<IDXDataObjectSet>* set);

}  // namespace common
