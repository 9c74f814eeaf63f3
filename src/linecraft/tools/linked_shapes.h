#pragma once

#include "common/constructions/survey_plane.h"
#include "common/tool_forms/sketch_vertices.h"

namespace linecraft {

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
  // What was there before the tool showed it doesn't enter the next feature. `from` is null for a vertex.
  void Know(ISurveyObject* from, ISurveyObject* to);
  // Its point has been deleted or undone, and the vertex with it: then the next one is new. An undo or a redo
  // may bring both back.
  void PointGone(bool isGone) { gone_ = isGone; }
  void PointDeleted(IHostEditSketch* sketch) { gone_ = gone_ || IsIn(sketch); }  // just now
  void PutVertex(IHostEditSketch* sketch, ISurveyObject* point);
  void PutArc(IHostEditSketch* sketch, ISurveyObject* from, ISurveyObject* to, IHostSegment* arc);
  bool IsArc() const { return ends_.from != 0; }
  bool IsIn(IHostEditSketch* sketch) const;  // else its feature is finished, if there is any

 private:
  common::SketchEnds ends_;
  bool gone_ = false;
};

}  // namespace linecraft
