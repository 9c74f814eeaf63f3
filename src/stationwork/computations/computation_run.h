// The work of the five computations. A compute hands the stations to a method of the survey engine, checks
// what comes back against the limits, and stores the coordinates; after a failure none of the computation's
// is left. The results stay in memory. Somebody who asks later gets those that the row keeps.
#pragma once

#include <functional>

#include "com/errors.h"
#include "common/points/coordinate_choices.h"
#include "stationwork/computations/results_archive.h"
#include "stationwork/computations/settings.h"
#include "stationwork/computations/stations.h"

namespace stationwork {

// Listed in the place of the interface.
class ComputationRun : public ITacmoComputationResults {
 public:
  struct Layout {
    ComputationKind kind;
    int32_t results;        // fields
    int32_t settings;       // limits, or those of an adjustment
    int32_t sequence = -1;  // -1: one setup
  };

  HRESULT get_MeasurementResults(ICompositeMeasurement* Setup, int32_t Role,
                                 IEnumMeasurementResult** Results) override;
  HRESULT get_SetupPointRole(ISurveyPoint* SetupPoint, int32_t* Role) override;
  HRESULT get_SetupPointCoordinate(ISurveyPoint* SetupPoint, ISurveyCoordinate** Coordinate) override;

 protected:
  // Both outlive this.
  void Bind(const Layout& layout, IComputation* self, ComputationParts* parts);

  HRESULT Execute(ISurveyObjectSet* changed, voskSurveyComputationStateFlag* state);
  HRESULT ReadState(int32_t mask, int32_t* state);
  HRESULT Load();  // once, until the results are forgotten; S_OK without any
  void Forget();   // what can be read again
  // What people have chosen for coordinates that are about to be deleted.
  HRESULT KeepChoicesInRow(const std::vector<PointCoordinate>& coordinates);
  HRESULT ChangeChoicesInRow(const std::function<bool(common::CoordinateChoices*)>& change);
  // The coordinates at all its points. Sideshots rest on a single sight; a station may have one, too, seen
  // from another.
  HRESULT DeleteResults(bool sideshotsOnly);

  // ---- what the methods differ in. Failures are thrown.
  virtual com::Ref<IComputationMethod> NewMethod() = 0;
  virtual void TakeMethodResults(IComputationMethod* method) = 0;
  virtual void Check() = 0;  // adds an error for everything that is out of limits
  virtual void Archive(ResultsArchive* archive) = 0;
  virtual bool StoresSideshots() const { return true; }

  virtual void BeforeCompute() = 0;
  virtual void AfterCompute(int32_t state) = 0;

  // ---- for them
  void AddError(std::u16string_view text);
  void AddLimitError(std::u16string_view item, int quantity);  // a string's number
  void CheckLimit(const com::Variant& value, int limit, std::u16string_view item, int quantity);
  void UseDefaultAccuracy(IComputationMethod* method);
  com::Variant FieldOf(int32_t field) const;  // empty when it can't be read
  // `record` takes the results of one sight.
  void ArchiveSights(ResultsArchive* archive, const Station& station, int32_t role,
                     const std::function<void(const Sight&)>& record);
  void ArchiveResiduals(ResultsArchive* archive, const Place& place);
  Station* StationOf(IUnknown* setup);  // null: none
  ComputationKind kind() const { return layout_.kind; }

  com::Borrowed<IComputation> self_;
  com::Borrowed<ComputationParts> parts_;
  Stations data_;
  Limits limits_;  // of this compute

 private:
  HRESULT Prepare();  // reads and mends what it computes from; not S_OK: that is lacking
  void SetUpMethod();
  HRESULT Compute(ISurveyObjectSet* changed);
  HRESULT ReadInput();
  bool UseStationAsItIs();  // false: it was used so before
  // In the place of what there was to tell. False: nothing.
  bool Tell(std::u16string_view text, const IID& about = IComputation::iid);
  bool AddRemarks(HRESULT computed);  // false: none
  void ArchiveAll(ResultsArchive* archive);
  HRESULT Save();
  bool HasLostPlace() const;
  bool HasLostSight() const;
  HRESULT ReadResults(std::vector<std::byte>* stored) const;
  void StoreCoordinates(ISurveyObjectSet* changed);
  com::Ref<ISurveyCoordinate> TakeCoordinate(Place* place, std::vector<PointCoordinate>* stored);
  void WithdrawLeftOut();
  void WithdrawCoordinates(bool keepAccuracy);  // `keepAccuracy`: of single stations
  const Station* StationAt(IUnknown* point) const;
  HRESULT FindOnlyStation(ISurveyPoint* point, com::Ref<ISurveyCoordinate>* coordinate);

  Layout layout_{};
  int32_t state_ = voskSurveyComputationStateValid;
  bool isLoaded_ = false;
  common::CoordinateChoices choices_;  // of this compute
  std::vector<std::byte> failed_;      // what the row keeps of the results here, those of a failed compute
  com::Ref<IErrorInfo> errors_;
};

}  // namespace stationwork
