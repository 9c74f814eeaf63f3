#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "codewright/code_records.h"
#include "common/progress.h"

namespace codewright {

// Codes that say how the measurements after them were made. Lengths in millimetres:
//
//    1 station, instrument height, target height   a setup, until the next one
//    2 target height                               until the next 1 or 2
//    6 up, right, along                            offsets of the measurement before
//   15 name                                        of the next target
//   24 scale of distances in ten-millionths        until the next one
//   25 shifts of easting, northing, height         until the next one
class SetupPass {
 public:
  explicit SetupPass(IDataObjectContainer* container) : container_(container) {}
  HRESULT Run(common::Progress* progress);
  void OnCoordinate(IDXDataObject* coordinate);
  void OnSight(IDXDataObject* sight);
  void OnCode(IDXDataObject* code);

 private:
  HRESULT FindSets();
  void OpenSetup(IDXDataObject* code);
  void PutOffsets(IDXDataObject* code);
  void Shift(IDXDataObject* coordinate);
  void Attach(IDXDataObject* sight);
  com::Ref<IDXDataObject> PointNamed(const std::u16string& name, const VARIANT& date);

  com::Borrowed<IDataObjectContainer> container_;
  com::Ref<IDXDataObjectSet> points_, setups_;
  std::unordered_map<std::u16string, com::Ref<IDXDataObject>> named_;  // read at the first setup
  bool namesRead_ = false;
  CodeRecords codes_;

  com::Ref<IDXDataObject> sight_;  // the one before, when no coordinate came after it
  com::Ref<IDXDataObject> setup_, station_;
  std::optional<double> targetHeight_;
  std::u16string targetName_;
  double scale_ = 1;
  double shift_[3] = {};  // metres
};

}  // namespace codewright
