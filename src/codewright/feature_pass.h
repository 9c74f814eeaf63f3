#pragma once

#include <unordered_map>
#include <vector>

#include "codewright/code_records.h"
#include "codewright/core/feature_codes.h"
#include "common/progress.h"
#include "idl/host_geometry.h"

namespace codewright {

// Makes survey features of the container's points, as its codes say. Vertices carry the IDs of data points.
class FeaturePass {
 public:
  explicit FeaturePass(IDataObjectContainer* container) : container_(container) {}
  HRESULT Run(common::Progress* progress);
  void OnCoordinate(IDXDataObject* coordinate);
  void OnSight(IDXDataObject* sight);
  void OnCode(IDXDataObject* code);

 private:
  bool HasCodes();
  CodedPoint PointOf(IDXDataObject* object, int32_t role);  // -1: of any role
  HRESULT AddSets();
  HRESULT AddFeature(const CodedFeature& feature);
  com::Ref<IHostPoint> Vertex(const CodedPoint& point) const;
  com::Ref<IHostGeometry> Shape(const CodedFeature& feature) const;
  HRESULT AddStroke(const Stroke& stroke, IHostPolyline* line) const;

  com::Borrowed<IDataObjectContainer> container_;
  CodeRecords codes_;
  FeatureCodes features_;
  std::vector<com::Ref<IDXDataObject>> records_;  // of codes, by number
  std::vector<com::Ref<IDXDataObjectSet>> sets_;
  std::unordered_map<int32_t, com::Ref<IHostPoint>> places_;  // by ID of the data point
};

}  // namespace codewright
