#pragma once

#include <map>
#include <string>
#include <vector>

#include "com/variant.h"
#include "idl/host_geometry.h"
#include "idl/host_rows.h"
#include "idl/host_tables.h"

namespace exchange {

// Between two linked vertices.
struct Bend {
  double size = 0;      // how far the shape lies off the line between them, in lengths of that line
  int32_t through = 0;  // the survey point that an arc goes through, which may move
};

// The features that a class has already, so that a file can be imported again. Two are the same when their
// vertices are, in order, with the curves between them, and their values in some columns. Vertices are told
// by their survey points, which may move, and of which several may lie above each other; by places only where
// one of the two has no points.
//
// People fill in values that the file lacks. They may correct any: then the date is still that of the file.
// Such a feature is only one of the file, which may have two on a point.
class StoredFeatures {
 public:
  enum class Match {
    kNone,
    kSame,
    kLostPoints,   // the same, without points that it has in the file
    kOtherValues,  // the only one on its point, which was corrected in the file, or measured again
  };
  // Those that may be the same as new shapes in the reference of the class. `date`: a column, or -1.
  HRESULT Read(IHostFeatureClass* features, const std::vector<com::Ref<IHostGeometry>>& shapes,
               std::vector<int32_t> columns, int32_t date);
  // What the class has of a feature of the file. `id`: that of the one it is, where that is known.
  Match Find(IHostFeature* feature, int32_t* id);
  // One of the file: points are coded at each sight.
  void Add(IHostFeature* feature) { Add(feature, true); }

 private:
  using Values = std::vector<com::Variant>;
  struct Stored {
    int32_t id = -1;
    Values values;
    com::Variant date;
    std::vector<Bend> bends;
    bool linked;  // all its vertices
    bool isOfFile;
  };
  void Add(IHostFeature* feature, bool isOfFile);
  Match FindOther(const std::string& point, Values values, int32_t* id);
  Values ValuesOf(IHostFeature* feature) const;
  com::Variant DateOf(IHostFeature* feature) const;

  std::vector<int32_t> columns_;
  int32_t date_ = -1;
  std::vector<Stored> stored_;
  std::multimap<std::string, std::size_t> byVertices_;  // their places, in the order of the class
};

}  // namespace exchange
