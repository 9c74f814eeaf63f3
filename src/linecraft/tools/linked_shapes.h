#pragma once

#include <span>

#include "common/constructions/survey_plane.h"
#include "common/tool_forms/sketch_vertices.h"

namespace linecraft {

// The result of a construction that never had a solution has none.
bool HasPlace(ISurveyObject* point);

// Parts of features in the plane's reference, with the IDs that make their vertices follow the points. Null:
// a point has no place.
com::Ref<IHostPoint> LinkedVertex(const common::SurveyPlane& plane, ISurveyObject* point);
com::Ref<IHostLineSegment> LinkedLine(const common::SurveyPlane& plane, ISurveyObject* from,
                                      ISurveyObject* to);
com::Ref<IHostCircularArc> LinkedArc(const common::SurveyPlane& plane, ISurveyObject* from, ISurveyObject* to,
                                     common::Vec centre, bool clockwise);

// What a tool gives to the feature that is being drawn: a vertex at a point, or an arc between two. It moves
// with them, also when they are replaced by others.
class DrawnPart {
 public:
  // What was somewhere before the tool showed it doesn't enter the next feature. `from` is null for a vertex.
  void Know(ISurveyObject* from, ISurveyObject* to);
  // Its point has been undone, and the vertex with it: then the next one is new. A redo may bring both back.
  void PointGone(bool isGone) { gone_ = isGone; }
  // The tool has let go of its point just now, and may hold `now`, which has no place yet. That one or
  // another gets the same place in the feature.
  void TakeOut(IHostEditSketch* sketch, ISurveyObject* now = nullptr);
  // What is new stands before the vertex with the ID `next`, or at the end.
  void PutVertex(IHostEditSketch* sketch, ISurveyObject* point, int32_t next = 0);
  void PutArc(IHostEditSketch* sketch, ISurveyObject* from, ISurveyObject* to, IHostSegment* arc,
              int32_t next = 0);
  bool IsArc() const { return ends_.from != 0; }
  bool LeadsTo(ISurveyObject* point) const;
  int32_t id() const { return ends_.to; }  // of its vertex, or the arc's last one; 0: none
  bool IsGiven() const { return ends_.to && !gone_; }
  int32_t next() const { return next_; }

 private:
  common::SketchEnds ends_;
  int32_t next_ = 0;  // behind the vertex that was taken out
  bool gone_ = false;
};

// In their order, also among those that are there already.
struct DrawnPoint {
  DrawnPart* part;
  com::Ref<ISurveyObject> point;
};
void PutVertices(IHostEditSketch* sketch, std::span<const DrawnPoint> points);

}  // namespace linecraft
