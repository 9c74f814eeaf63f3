#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>

#include "exchange_merger/coordinate_import.h"
#include "exchange_merger/core/point_names.h"
#include "idl/markwork.h"

namespace exchange {

// Brings the points and coordinates of a container into the survey.
//
// Points are what their names say, not what the file's records say. What becomes of the coordinates of those
// that are there already stands in core/known_point.h.
class PointMerge {
 public:
  explicit PointMerge(MergeRun* run) : run_(*run) {}

  HRESULT ReadNames();
  // Before the points are stored: the unique ID of the one that the survey has by this name. Below 0: it has
  // none, and this number stands for the name. 0: the name was refused.
  HRESULT FindId(IDXDataObject* point, int32_t* id);
  // The survey has these points under other names by now. By such IDs.
  HRESULT Follow(const std::unordered_map<int32_t, int32_t>& renamed);
  // Without `coordinates` only the points are looked for or made.
  HRESULT Store(bool coordinates);

  // The survey point of a data object; null: it was refused or couldn't be stored.
  com::Ref<ISurveyPoint> PointOf(IDXDataObject* point) const;
  // By the ID of a data object of the first point set, which is what vertices of features carry.
  com::Ref<ISurveyPoint> PointOfVertex(int32_t id) const;

 private:
  struct NewCoordinate {
    com::Ref<IDXDataObject> object;
    CoordinateImport* import;
  };
  // What a name has in the file and in the survey.
  struct Given {
    com::Variant date;
    std::vector<NewCoordinate> coordinates;
    int32_t uniqueId = 0;  // as `FindId` has it; 0: nobody has asked
    int32_t id = -1;       // of the object, once it is stored
  };
  // A point while it is being stored.
  struct Pending {
    int32_t place;  // among the names
    com::Ref<ISurveyObject> point;
    std::vector<com::Ref<ICoordinate>> coordinates;
    int32_t id = 0;  // in the merger
  };

  std::unordered_map<std::u16string, int32_t> PrefixesOfSurveys() const;
  HRESULT ReadNamesWithBlanks();
  HRESULT ReadDates();
  HRESULT ReadCoordinates();
  // Null: there is no such point.
  HRESULT FindStored(const NamedPoint& wanted, com::Ref<ISurveyPoint>* point) const;
  com::Ref<ISurveyPoint> PointAt(int32_t place) const;
  HRESULT StoreBatch(std::span<const int32_t> places);
  HRESULT MakeCoordinates(Pending* pending, IStoreSurveyObjects* store);
  HRESULT MakePoint(Pending* pending);
  HRESULT PutDate(int32_t place, IKVPoint* point) const;
  HRESULT SettleNew(const Pending& pending);
  void SettleKnown(const Pending& pending, std::optional<double> apart);
  HRESULT FindNamesakes(std::set<std::u16string> names);

  MergeRun& run_;
  com::Ref<ISurveyPointClass> points_;
  com::Ref<ICoordinateClass> coordinates_;
  std::unique_ptr<PointNames> names_;
  std::optional<std::set<std::u16string, std::less<>>> withBlanks_;  // names in the survey; read when needed
  std::unordered_map<IDXDataObject*, int32_t> placeOf_;              // of the name, or why there is none
  std::vector<int32_t> firstSet_;  // the same by ID - 1, of the first point set
  std::vector<Given> given_;       // by place
  std::vector<std::unique_ptr<CoordinateImport>> imports_;
  // Points with other coordinates in the file, by how many metres lie between; the farthest first.
  std::multimap<double, std::u16string, std::greater<>> unmoved_;
  std::vector<std::u16string> namesakes_;  // of new points without a coordinate, in other surveys: "K.CP1"
  int32_t targetId_ = 0;
};

}  // namespace exchange
