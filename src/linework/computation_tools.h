#pragma once

#include <map>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "common/constructions/constructions.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_objects.h"
#include "common/packages/ground_to_grid.h"
#include "common/points/coordinate_choices.h"
#include "common/values/weighted_mean.h"
#include "idl/kitbench.h"
#include "idl/linework.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "linework/relations.h"

namespace linework {

using common::Vec;

// Tells people why a computation fails, with a name and a length where the text has room for them. Returns
// `result`.
HRESULT Explain(HRESULT result, int reason, std::u16string_view name = {}, std::u16string_view length = {});
// S_FALSE, with an error of ISurveyPoint: what a valid computation remarks on a point that others may place
// later. Whoever computes them all asks it again then.
HRESULT RemarkOn(IKVPoint* point, int remark, std::u16string_view length = {});

// What computations take in and give out, by role: measurements below 1000, known points below 2000, then the
// points that get coordinates. Inside, positions are metres whatever unit a survey has.
class ComputationTools {
 public:
  void Attach(IComputation* computation, IRelsEdit* relations);

  // ---- relations
  template <class I>
  HRESULT GetPoint(int32_t role, I** point) const {
    return Read(linework::GetRelated(relations_, voskSurveySOSurveyPoint, role, point));
  }
  HRESULT GetSegment(int32_t role, ICOGOSimpleMeas** segment) const {
    return Read(linework::GetRelated(relations_, voskSurveySOSimpleMeasurement, role, segment));
  }
  HRESULT GetComposite(int32_t role, ICOGOCompositeMeas** composite) const {
    return Read(linework::GetRelated(relations_, voskSurveySOCompositeMeasurement, role, composite));
  }
  // A result point that gives way to another one loses this computation's coordinate.
  HRESULT PutPoint(int32_t role, ISurveyPoint* point);
  // With its points in these roles; 0: without. Null takes them away, too.
  HRESULT PutSegment(int32_t role, ICOGOSimpleMeas* segment, int32_t firstPointRole = 0,
                     int32_t secondPointRole = 0);
  HRESULT PutComposite(int32_t role, ICOGOCompositeMeas* composite);
  // Several objects in one role.
  HRESULT Relate(int32_t role, ISurveyObject* object) {
    return relations_->AddRel(object, role, VARIANT_TRUE);
  }
  HRESULT Unrelate(int32_t role, common::SurveyObjectIDs ids) {
    return relations_->RemoveRel(ids.id, ids.classId, role);
  }
  com::Ref<ISurveyObject> FindRelated(common::SurveyObjectIDs ids) const;
  std::map<int32_t, com::Ref<ISurveyObject>> RelatedByID(voskSurveyObjectType type, int32_t role) const;

  // ---- what couldn't be read for a moment, since the reading began: it isn't missing
  void BeginReading() const { unread_ = S_OK; }
  HRESULT Unread() const { return unread_; }

  // ---- inputs
  com::Ref<IKVCoordinate> CurrentCoordinate(IKVPoint* point) const;
  std::vector<com::Ref<ICoordinate>> CoordinatesOf(ISurveyPoint* point) const;
  // Whether it has a place in the survey that neither this computation made nor is a mean. A height is none.
  bool IsPlacedElsewhere(ISurveyPoint* point) const { return !OtherCoordinates(point).empty(); }
  // Its position without what this computation has made of it.
  std::optional<Vec> PositionElsewhere(ISurveyPoint* point) const;
  std::optional<Vec> PositionOf(int32_t pointRole) const;
  std::optional<Vec> PositionOf(IKVPoint* point) const;  // in the computation's survey
  // Metres or radians; nothing for a value that is missing.
  std::optional<double> Measured(IUnknown* measurement, int32_t field, voskSurveyUOMType type);
  HRESULT PutMeasured(IUnknown* measurement, int32_t field, voskSurveyUOMType type, const VARIANT& value);
  common::GroundToGrid Corrections() const;
  com::Ref<IHostSpatialReference> Reference() const;  // the survey's
  // Whether something that it reads has changed since.
  bool IsOutOfDate() const;
  // Of the row, as stored and dropped edits tell it: another one after undo, too.
  using RowVersion = std::pair<int32_t, int32_t>;
  static constexpr RowVersion kNoVersion = {-1, -1};
  RowVersion Version() const;

  // ---- results
  com::Ref<ICoordinate> FindResult(ISurveyPoint* point) const;
  // `sources` are the roles of the points that the accuracy comes from. A result that is as it was isn't
  // stored.
  HRESULT StoreResult(ISurveyPoint* point, Vec place, std::span<const int32_t> sources,
                      com::Ref<ICoordinate>* coordinate) const;
  // Whether it lies there, as far as another computer, which rounds otherwise, would have put it. Without a
  // place: whether there is none.
  bool HasResult(ISurveyPoint* point, std::optional<Vec> place) const;
  void DeleteResult(ISurveyPoint* point) const;
  // After a failure: the next result has what people have chosen for this one.
  void WithdrawResult(ISurveyPoint* point) const;
  // Whether measured lengths are far from those of the survey's system, and no scale corrects them.
  bool LacksScale() const;
  // S_FALSE, as the thread's error tells: one of the points has a coordinate elsewhere, which is averaged
  // with the result.
  HRESULT TellAveraged(std::span<const com::Ref<ISurveyPoint>> points) const;
  // Whether others place one of them so far away that one place has to go. Until then, each run tells it.
  bool AreContradicted(std::span<const com::Ref<ISurveyPoint>> points) const;

  // ---- shapes of measurements, in the survey's reference and stored where they change. An arc is drawn as
  // such; without one the measurement is the line between its points.
  void StoreArcShape(IUnknown* measurement, const std::optional<common::ArcPlace>& arc) const;
  void StoreShape(IUnknown* measurement, IHostGeometry* shape) const;  // null: none
  // In the survey's reference.
  com::Ref<IHostPoint> HostPointAt(Vec place) const;

  // ---- options: small numbers in fields of the computation
  int16_t Option(int32_t field, int16_t otherwise) const;
  HRESULT PutOption(int32_t field, int32_t value) const;

 private:
  HRESULT Read(HRESULT result) const {
    if (common::MayBeReadLater(result)) unread_ = result;
    return result;
  }
  com::Ref<ISurvey> Survey() const;
  bool IsOwn(ICoordinate* coordinate) const;
  // In the survey, of others than this computation; no means.
  std::vector<com::Ref<IKVCoordinate>> OtherCoordinates(ISurveyPoint* point) const;
  // The one whose result lies farthest from its other coordinates, if that is more than `apart`, which it
  // becomes.
  com::Ref<IKVPoint> FindAveraged(std::span<const com::Ref<ISurveyPoint>> points, double* apart) const;
  HRESULT CreateResult(ISurveyPoint* point, const common::CoordinateValues& values,
                       com::Ref<ICoordinate>* coordinate) const;

  com::Borrowed<IComputation> computation_;
  com::Borrowed<IRelsEdit> relations_;
  com::Ref<IUnitManager> units_;  // on first need
  mutable HRESULT unread_ = S_OK;
  mutable common::CoordinateChoices choices_;  // as long as the object lives: the row has no place for them
};

}  // namespace linework
