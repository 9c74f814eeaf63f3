// Values in the units that the user chose, for pages, tools and reports that show many of them.
#pragma once

#include <map>

#include "com/variant.h"
#include "idl/kitbench.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"

namespace common {

// `kind` is a voskSurveyUOMType. A value that is missing or no number stays as it is, and the call fails.
class UnitConverter {
 public:
  UnitConverter();
  explicit UnitConverter(IUnitManager* manager);

  // Formats come from the editor. The first one given stays.
  void SetSurveyEditor(IUnknown* editor);

  // In place, from `unit` to the user's or the engine's unit; `reverse` the other way round.
  HRESULT ConvertToUIUnit(IUnitbase* unit, int32_t kind, VARIANT* value, bool reverse = false);
  HRESULT ConvertToSIUnit(IUnitbase* unit, int32_t kind, VARIANT* value, bool reverse = false);
  // The value becomes its text in the user's format, after conversion or as it stands.
  HRESULT FormatInUIUnit(IUnitbase* unit, int32_t kind, VARIANT* value, int32_t precision);
  HRESULT FormatValue(int32_t kind, VARIANT* value, int32_t precision);

  HRESULT GetUnitFormat(int32_t kind, com::Ref<IUOMFormat>* format);
  HRESULT GetUnitFromUI(int32_t kind, com::Ref<IUnitbase>* unit);
  HRESULT GetUnitFromSI(int32_t kind, com::Ref<IUnitbase>* unit);
  // A number of an object, in the user's unit.
  HRESULT ReadInUserUnit(ISurveyObject* object, int32_t field, int32_t kind, VARIANT* value);
  HRESULT WriteInUserUnit(ISurveyObject* object, int32_t field, int32_t kind, com::Variant value);
  HRESULT ConvertUI2SI(const VARIANT& source, int32_t kind, VARIANT* result, bool reverse = false);

  // After the user chose another unit or format; below 0: for all kinds.
  void ResetCache(int32_t kind);

 private:
  // One converter, prepared for the last pair of units.
  struct Channel {
    std::map<int32_t, com::Ref<IUnitbase>> units;
    com::Ref<IScalarValueConverter> converter;
    com::Ref<IUnitbase> lastUnit;
    int32_t lastKind = -1;
    bool lastReverse = false;
  };
  using UnitOfKind = HRESULT (IUnitManager::*)(voskSurveyUOMType, IUnitbase**);
  HRESULT Convert(Channel* channel, UnitOfKind unitOfKind, IUnitbase* unit, int32_t kind, VARIANT* value,
                  bool reverse);
  HRESULT Prepare(Channel* channel, UnitOfKind unitOfKind, IUnitbase* unit, int32_t kind, bool reverse);

  com::Ref<IUnitManager> manager_;
  com::Ref<IUOMSupport> formats_;
  std::map<int32_t, com::Ref<IUOMFormat>> formatOf_;
  Channel si_, ui_;
};

// Accuracies have a size of their own: with a length's usual decimals, 0.0005 m would read 0.001 m. This is
// the same format, or one with up to three decimals more: as many as the value has, but no more than two
// digits that count.
com::Ref<IUOMFormat> WithDecimalsFor(double value, const com::Ref<IUOMFormat>& format);

}  // namespace common
