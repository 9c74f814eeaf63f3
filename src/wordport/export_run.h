#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "common/field_files/coordinate_rows.h"
#include "common/field_files/file_writer.h"

namespace wordport {

struct UnitDigit {
  char16_t digit;
  double factor;  // of the last digit
};
// No value: files can't tell this unit with so many decimals.
std::optional<UnitDigit> FindUnitDigit(IUnitbase* unit, int32_t precision);

// One container on its way into a file: coordinates first, then measurements and codes in their order.
class ExportRun {
 public:
  ExportRun(const common::FieldFileLog& log, IDataObjectContainer* container, std::size_t width)
      : log_(log), container_(container), width_(width), file_(log) {}

  // Everything that can keep an export from running is found here, before a file is touched. `what`: bits of
  // voskSurveyExportDataType.
  HRESULT Prepare(ISurveyExportSettings* settings, int32_t what);
  // S_FALSE: something was changed or left out on the way.
  HRESULT Write(const os::Path& path, IHostCancelTracker* tracker);

 private:
  struct SightUnits {
    double gons, metres;  // per unit of a set
  };
  HRESULT WriteCoordinates(IHostCancelTracker* tracker);
  HRESULT WriteSights(IHostCancelTracker* tracker);
  HRESULT WriteSight(IDXDataObject* sight);
  HRESULT WriteCode(IDXDataObject* code);
  HRESULT PointName(IKVPoint* point, std::u16string* name);  // E_FAIL: too long for the file
  const SightUnits& UnitsOf(IDXDataObjectSet* set);
  std::u16string Fitted(std::u16string_view text);
  void CheckStart(std::u16string_view text);        // warns when a reader makes another text of it
  HRESULT TooLong(std::u16string_view what) const;  // the file has no room for it

  const common::FieldFileLog& log_;
  com::Borrowed<IDataObjectContainer> container_;
  std::size_t width_;
  int32_t what_ = 0;
  common::CoordinateRows rows_;
  UnitDigit coordinateUnit_ = {}, lengthUnit_ = {}, angleUnit_ = {};
  std::unordered_map<IDXDataObjectSet*, SightUnits> units_;
  common::FieldFileWriter file_;
  std::unordered_set<IKVPoint*> uncoded_;  // with features that no measurement has brought along
  bool toldOfZeros_ = false;               // once for a file
  std::size_t number_ = 1;                 // of the next record
};

}  // namespace wordport
