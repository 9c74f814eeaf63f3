/*
 * Asks a computation what it reads, what it changes and how computing it ended. The points and
 * measurements come from its relations, and a computation that lacks the interface asked for
 * yields an empty list. Compute joins the result code, the state and the thread's error
 * information into one Outcome; it clears that error before computing, so the reasons it takes
 * afterwards belong to this computation.
 */
#include "calcweb/runs/one_computation.h"

#include <algorithm>

#include "calcweb/reasons.h"
#include "com/errors.h"
#include "common/editing/feature_vertices.h"
#include "idl/hubkit.h"
#include "idl/linework.h"

namespace calcweb {

std::vector<PointUse> PointsOf(IComputation* computation) {
  const auto relations = com::Query<IRelsEdit>(computation);
  std::vector<PointUse> points;
  com::Ref<IEnumRelData> data;
  if (!relations ||
      FAILED(relations->get_ModRelsData(voskSurveySOSurveyPoint, voskSurveyAllRoles, data.Out())) || !data)
    return points;
  // The call gives the object's ID before the class's, while PointID holds the class first.
  for (PointUse next;
       data->NextRelData(&next.point.second, &next.point.first, &next.role, &next.active) == S_OK;)
    points.push_back(next);
  return points;
}

bool ReadsPoints(IComputation* computation) {
  return std::ranges::any_of(PointsOf(computation), &PointUse::IsRead);
}

std::vector<int32_t> CornersOf(IComputation* computation) {
  com::Ref<IHostPolyline> line;
  std::vector<common::FeatureVertex> vertices;
  std::vector<int32_t> corners;
  const auto stations = com::Query<ICOGOStationAndOffset>(computation);
  if (stations && SUCCEEDED(stations->get_StationingLine(line.Out())) && line)
    common::ReadLinkable(line, &vertices);
  for (const common::FeatureVertex& vertex : vertices) {
    // IDs of 0 or less identify no corner: vertices with 0, 14, 0 and 22 give 14 and 22.
    if (vertex.id > 0) corners.push_back(vertex.id);
  }
  return corners;
}

std::vector<com::Ref<ISurveyObject>> ChangedBy(IComputation* computation) {
  const auto relations = com::Query<IRelsEdit>(computation);
  std::vector<com::Ref<ISurveyObject>> changed;
  com::Ref<IEnumRel> points;
  if (!relations) return changed;
  if (SUCCEEDED(relations->get_ModRels(voskSurveySOSurveyPoint, -1, points.Out())) && points) {
    com::Ref<ISurveyObject> point;
    int32_t role = 0;
    VARIANT_BOOL active = VARIANT_FALSE;
    while (points->NextRel(point.Out(), &role, &active) == S_OK && point) {
      // Both ends of the range count. IsRead stops just below voskSurveyPointRoleOutput, so a role
      // is either read or changed, never both.
      if (active && role >= voskSurveyPointRoleOutput && role <= voskSurveyPointRoleMax)
        changed.push_back(point);
    }
  }
  for (const auto type : {voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
    com::Ref<IEnumSurveyObject> measurements;
    if (FAILED(relations->get_ModRelObjects(type, -1, measurements.Out())) || !measurements) continue;
    for (com::Ref<ISurveyObject> one; measurements->Next(one.Out()) == S_OK && one;) changed.push_back(one);
  }
  return changed;
}

// Of several remarks such a one comes first.
static bool IsOnPoint(com::Ref<IErrorInfo> remark) {
  GUID about;
  // A collection is replaced by its first record. The parameter is a copy, so the caller keeps the
  // collection.
  if (const auto all = remark.As<IErrorInfoCollection>()) all->get_ErrorInfo(0, remark.Out());
  return remark && SUCCEEDED(remark->GetGUID(&about)) && about == ISurveyPoint::iid;
}

Outcome Compute(IComputation* computation) {
  Outcome outcome;
  com::Ref<IErrorInfo> remark;  // of one that is valid
  com::SetErrorInfo(nullptr);
  const HRESULT result = computation->Compute(nullptr, &outcome.state);
  // A failure that left no state counts as incorrect, so callers needn't look at the result code.
  if (FAILED(result) && outcome.state == voskSurveyComputationStateFlag{})
    outcome.state = voskSurveyComputationStateIncorrect;
  const bool failed = outcome.state == voskSurveyComputationStateIncomplete ||
                      outcome.state == voskSurveyComputationStateIncorrect;
  // Reading the error also removes it from the thread, so it is put back for TakeReasons below.
  if (result == S_FALSE) {
    com::GetErrorInfo(&remark);
    com::SetErrorInfo(remark);
  }
  outcome.isOnPoint = IsOnPoint(remark);
  if (failed || FAILED(result) || remark) outcome.reasons = TakeReasons();
  return outcome;
}

}  // namespace calcweb
