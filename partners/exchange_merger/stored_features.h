#pragma once

#include <map>
#include <string>
#include <vector>

#include "com/variant.h"
#include "idl/host_geometry.h"
#include "idl/host_rows.h"
#include "idl/host_tables.h"

namespace exchange {

// The features that a class has already, so that a file can be imported again. Two are the same when their
// vertices are, in order, with the curves between them, and their values in some columns. Vertices are told
// by their survey points, which may move, and of which several may lie above each other; by places only where
// one of the two has no points. Values that the file lacks may have been filled in since; but then each
// stored feature is only one of the file, which may have two on a point.
class StoredFeatures {
 public:
  // Those that may be the same as new shapes, which are in the reference of the class.
  HRESULT Read(IHostFeatureClass* features, const std::vector<com::Ref<IHostGeometry>>& shapes,
               std::vector<int32_t> columns);
  // `lost`: the ID of the stored one if it lacks points that the new one has, else -1.
  bool Has(IHostFeature* feature, int32_t* lost);
  // `other`: the ID of the only one on its point, whose values were corrected since, or measured again.
  bool HasOther(IHostFeature* feature, int32_t* other);
  // One of the file: points are coded at each sight.
  void Add(IHostFeature* feature) { Add(feature, true); }

 private:
  using Values = std::vector<com::Variant>;
  struct Stored {
    int32_t id = -1;
    Values values;
    std::vector<double> bends;
    bool linked;  // all its vertices
    bool isOfFile;
  };
  void Add(IHostFeature* feature, bool isOfFile);
  Values ValuesOf(IHostFeature* feature) const;

  std::vector<int32_t> columns_;
  std::vector<Stored> stored_;
  std::multimap<std::string, std::size_t> byVertices_;  // their places, in the order of the class
};

}  // namespace exchange
