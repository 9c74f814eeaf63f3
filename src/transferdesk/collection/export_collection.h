// The objects of an export, gathered for the converter: points with their coordinates, setups with their
// measurements, and the features that are linked to the points. The sets stand in the container in the order
// in which they were first needed. How objects belong together:
//
//   coordinate       its point (-1)
//   setup            its station (1)
//   measurement      station (1), target (2), setup (2)
//   point            each feature linked to it (-1)
//
// Converters rely on the order: setups by date, then ID, and measurements grouped by their setup.
#pragma once

#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "com/ref.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/transfercore.h"
#include "idl/transferdesk.h"

namespace transferdesk {

using ComputationIDs = std::set<std::pair<int32_t, int32_t>>;  // class and object

class ExportCollection {
 public:
  // Empties it for the next file.
  HRESULT Begin();
  void Reset();
  // Points are told apart within one dataset. What follows has points of this class's system.
  HRESULT BeginDataset(ISurveyClass* positions);

  // `reference` is that of the positions in the file to be; the first one given counts, positions of others
  // are converted into it.
  HRESULT AddPoints(ISurveyClass* points, ISurveyObjectFilter* filter, voskSurveyExportedCoordType which,
                    IHostSpatialReference* reference);
  HRESULT AddSetups(ISurveyClass* setups, ISurveyObjectFilter* filter, IHostSpatialReference* reference);
  HRESULT AddLinkedFeatures(ISurveyDataset* dataset);
  // When nothing was found in the surveys of the filter: whether they have coordinates of others' points.
  HRESULT FindOwner(ISurveyDataset* dataset, ISurveyObjectFilter* filter);
  // In the surveys of the filter, and those in others that the points collected so far come from.
  HRESULT CheckComputations(ISurveyDataset* dataset, ISurveyObjectFilter* filter);

  IDataObjectContainer* container() const { return container_; }

  struct LeftOut {
    int count = 0;
    std::u16string first;
  };
  // Points without a coordinate.
  const LeftOut& unplaced() const { return unplaced_; }
  // The survey that `FindOwner` has found; empty: none.
  const std::u16string& owner() const { return owner_; }
  // Measurements whose station or target others have deleted; `first` is a setup.
  const LeftOut& lost() const { return lost_; }
  // Computations whose points lie where older data had put them.
  const LeftOut& outdated() const { return outdated_; }

 private:
  struct Set {
    com::Ref<IDXDataObjectSet> objects;
    HRESULT Add(IDataObjectContainer* container, const CLSID& clsid);
    HRESULT NewObject(com::Ref<IDXDataObject>* object) const;
  };
  HRESULT PreparePoints(IHostSpatialReference* reference);
  HRESULT AddPoint(ISurveyObject* point, com::Ref<IDXDataObject>* data);
  HRESULT AddCoordinate(ISurveyObject* coordinate, IDXDataObject* point);
  HRESULT Relate(IDXDataObject* child, ISurveyObject* point, int32_t role);
  void LeaveOut(ISurveyObject* setup, int measurements);
  HRESULT AddSetup(ISurveyObject* setup, const std::vector<com::Ref<ISurveyObject>>& measurements);
  HRESULT AddMeasurement(ISurveyObject* measurement, IDXDataObject* setup, ISurveyObject* station,
                         ISurveyObject* target);
  HRESULT AddFeaturesOf(IHostFeatureClass* features, IHostSpatialReference* reference);

  com::Ref<IDataObjectContainer> container_;
  Set points_, coordinates_, setups_, measurements_;
  // By the IDs under which vertices of features know them.
  std::unordered_map<int32_t, com::Ref<IDXDataObject>> pointOf_;
  com::Ref<IHostEnvelope> extent_;  // of the dataset's points
  ComputationIDs makers_;           // of the exported coordinates
  LeftOut unplaced_, lost_, outdated_;
  std::u16string owner_;
};

}  // namespace transferdesk
