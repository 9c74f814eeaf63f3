/*
 * Decides whether a survey point can serve the session's computation, and gets it a coordinate if
 * it can't yet. EnsureKnownCoordinate checks the dataset first, then the coordinate, and turns to
 * the session's naming object and an edit only when those leave the point unusable. The remaining
 * functions bind the shared point helpers to the session's survey and point class.
 */
#include "stationcraft/tool/points.h"

#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "common/points/point_names.h"
#include "ui/messages.h"

namespace stationcraft {

namespace {

// In the survey of the computation, which didn't make it.
bool IsKnownHere(StationSession* session, ISurveyObject* point) {
  // A coordinate whose maker can't be read counts as known. Id and class must both match to rule
  // it out: with a computation of id 7, class 3, a coordinate made by id 7, class 4 is still
  // known.
  VARIANT_BOOL fixed = VARIANT_FALSE;
  com::Ref<IKVCoordinate> current;
  common::SurveyObjectIDs maker;
  const auto named = com::Query<IKVPoint>(point);
  if (!named || FAILED(named->GetCurrentCoordinate(session->survey(), current.Out(), &fixed)) || !current)
    return false;
  const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(session->computation());
  const auto made = current.As<ICoordinate>();
  return !made || FAILED(made->ComputationID(&maker.id, &maker.classId)) || maker.id != own.id ||
         maker.classId != own.classId;
}

}  // namespace

bool HasKnownCoordinate(StationSession* session, ISurveyObject* point) {
  VARIANT_BOOL usable = VARIANT_FALSE;
  if (!point || !session->parts) return false;
  // The computation's own answer wins, even when it is no; the survey is asked only if this call
  // fails.
  if (SUCCEEDED(session->parts->get_PointUsability(point, &usable))) return usable != VARIANT_FALSE;
  return IsKnownHere(session, point);  // not one of the computation's yet
}

bool IsOfDataset(StationSession* session, ISurveyObject* point) {
  if (com::SameObject(common::DatasetOf(point), common::DatasetOf(session->computation()))) return true;
  Tell(IDS_OTHER_DATASET, ui::MB_ICONWARNING);
  return false;
}

bool EnsureKnownCoordinate(StationSession* session, ISurveyObject* point) {
  if (!point || !IsOfDataset(session, point)) return false;
  // Points of other surveys are known, too, but computations take coordinates of their own one only.
  const auto isUsable = [&] { return IsKnownHere(session, point) && HasKnownCoordinate(session, point); };
  // Tested before anything is created, so a point that already qualifies causes no edit.
  if (isUsable()) return true;
  com::Ref<ICoordinate> made;
  const auto named = com::Query<IKVPoint>(point);
  const auto computation = session->parts.As<IComputation>();
  if (!session->naming || !named ||
      FAILED(session->naming->ManageSurveyPoint(com::Query<ISurveyPoint>(point), session->survey(),
                                                computation, made.Out())))
    return false;
  // The user may have typed one by hand meanwhile, or thought better of it.
  if (!made) return isUsable();
  // The new coordinate is stored before the point takes it, and the point is stored after, so that
  // the link is saved too. The refresh comes last to let the parts see the result. The first
  // failure skips the remaining steps.
  return session->Edit(IDS_SET_CURRENT_COORDINATE, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(sketch->StoreObject(made));
    RETURN_IF_FAILED(named->AddCoordinate(made.As<IKVCoordinate>()));
    RETURN_IF_FAILED(sketch->StoreObject(point));
    return session->parts->RefreshData();
  });
}

com::Ref<ISurveyObject> NextPoint(StationSession* session) {
  return common::NextPoint(session->naming, session->survey());
}

// Looked up on each call from the computation's dataset; OpenPoints gives up when it is null.
com::Ref<ISurveyClass> PointClassOf(StationSession* session) {
  return common::FindPointClass(common::DatasetOf(session->computation()));
}

void PreparePointField(StationSession* session, ISurveyObjectIdent* field, ISurveyObject* point) {
  common::PreparePointField(field, PointClassOf(session), session->survey(), point);
}

// Lists of stations and sights show points by their names in full.
std::optional<com::Ref<ISurveyObject>> PointIn(StationSession* session, ISurveyObjectIdent* field,
                                               ISurveyObject* former) {
  auto named = common::PointIn(field, PointClassOf(session), former, true);
  // Only an empty optional brings the message; a null reference inside a filled one goes back to
  // the caller silently.
  if (!named) Tell(common::WhyNoPoint(IDS_NO_NEW_POINTS), ui::MB_ICONWARNING);
  return named;
}

}  // namespace stationcraft
