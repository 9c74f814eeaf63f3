#pragma once

#include "common/constructions/survey_plane.h"
#include "idl/host_rows.h"
#include "linecraft/stationing/station_way.h"
#include "linecraft/tools/preview.h"

namespace linecraft {

// A way as a host line, in the reference of the survey; its ends carry the ids of their points.
class PickedWay {
 public:
  void Clear() { line_.Reset(); }
  void Set(IHostPolyline* line);
  void SetStraight(const common::SurveyPlane& plane, ISurveyObject* from, ISurveyObject* to);
  // The stretch of a feature's line at the place, in the way's stead or joined to it. What it leads from and
  // to is told even if it makes no way. S_FALSE: it doesn't join, or is linked to no point; the way stays.
  HRESULT Add(const common::SurveyPlane& plane, IHostFeature* feature, IHostPoint* place, bool joins,
              Stretch* stretch);

  const com::Ref<IHostPolyline>& line() const { return line_; }
  // A copy that is linked to these points: they may have been named since, and computing moves it there.
  com::Ref<IHostPolyline> Between(ISurveyObject* from, ISurveyObject* to) const;
  WayKind kind() const;
  std::pair<int32_t, int32_t> ends() const;  // the ids of their points
  std::optional<double> length() const;      // in metres
  void Draw(const common::SurveyPlane& plane, Figures* figures) const;

 private:
  com::Ref<IHostPolyline> line_;
};

}  // namespace linecraft
