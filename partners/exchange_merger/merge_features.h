#pragma once

#include <optional>
#include <set>
#include <utility>

#include "exchange_merger/merge_points.h"
#include "idl/exchange_merger.h"
#include "idl/host_workspace.h"

namespace exchange {

// Brings the features of a container into feature classes that belong to the survey dataset. Their vertices
// are linked to survey points: until here they carry the IDs of data objects, in feature classes those of the
// points.
class FeatureMerge {
 public:
  FeatureMerge(MergeRun* run, const PointMerge& points) : run_(*run), points_(points) {}

  // Data points without a geometry get the position of their survey point: codes build features from them.
  HRESULT PlaceDataPoints();
  HRESULT Store();
  // New tables don't belong to the operation that a failure takes back.
  void DropNewClasses();

 private:
  struct Feature {
    com::Ref<IDXDataObject> object;
    com::Ref<IHostGeometry> shape;
    std::u16string point;  // the name of one that it is linked to
  };
  // What a set has that can't become features.
  struct Unmade {
    int tooShort = 0;
    std::vector<std::u16string> unplaced;  // the point that each waits for
  };
  // A field of a data set and where its values go.
  struct Column {
    int32_t from = -1, to = -1;
    std::u16string name = {};
    HostFieldType type = hostFieldString;
    int32_t length = 0;  // of texts
  };
  struct Class {
    com::Ref<IHostFeatureClass> features;
    std::u16string name, alias;
    int32_t type = 0;
    bool Takes(std::u16string_view code, HostGeometryType type) const;
    bool WasMadeFor(std::u16string_view code, HostGeometryType type) const;
  };
  struct Added {
    com::Ref<IHostFeatureClass> features;
    HostGeometryType type;
    std::vector<int32_t> points;  // unique IDs, in order
  };
  HRESULT StoreSet(IDXDataObjectSet* set);
  void TellReplaced();
  HRESULT ReadFeatures(IDXDataObjectSet* set, std::u16string_view name, std::vector<Feature>* features);
  // False: the feature can't be made.
  bool LinkShape(IHostGeometry* geometry, Feature* feature, Unmade* unmade) const;
  HRESULT LinkVertex(IHostPoint* vertex, com::Ref<ISurveyPoint>* point) const;
  HRESULT ReadColumns(IDXDataObjectSet* set, IHostFeatureClass* target, std::vector<Column>* columns) const;
  HRESULT PutValues(const Feature& source, const std::vector<Column>& columns, IHostFeature* feature);
  HRESULT Project(IHostSpatialReference* reference, std::u16string_view set, std::vector<Feature>* features);
  void Refuse(const Feature& feature, std::u16string_view set, HRESULT reason);
  static Class Describe(const com::Ref<IHostFeatureClass>& features);
  HRESULT ReadClasses();
  HRESULT FindClass(IDXDataObjectSet* set, std::u16string_view name, HostGeometryType type,
                    com::Ref<IHostFeatureClass>* target);
  bool IsLeftover(IHostFeatureClass* there, IHostFields* fields) const;
  HRESULT CreateClass(IDXDataObjectSet* set, std::u16string_view name, HostGeometryType type,
                      com::Ref<IHostFeatureClass>* made);

  MergeRun& run_;
  const PointMerge& points_;
  std::optional<std::vector<Class>> classes_;  // related ones, once read; with new ones
  std::vector<com::Ref<IHostFeatureClass>> created_;
  std::set<std::pair<IHostFeatureClass*, int32_t>> given_;  // features that the file has
  std::vector<Added> added_;                                // those of them that the survey hadn't
};

}  // namespace exchange
