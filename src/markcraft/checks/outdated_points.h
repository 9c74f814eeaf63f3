#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace markcraft {

// A current coordinate that was stored after its point: the point doesn't lie where it should any more.
struct OutdatedSurvey {
  std::u16string name;
  bool isNewer = false;
};
std::vector<OutdatedSurvey> SurveysOf(ISurveyPoint* point);  // by name

// Those too that lie elsewhere than their coordinates put them.
HRESULT FindOutdatedPoints(ISurveyClass* points, ISurveyObjectFilter* among, bool withLocked,
                           std::vector<com::Ref<ISurveyPoint>>* found);

// Brings the points where their coordinates are, in one step that the user can undo. `skipped`: points of
// surveys that this user hasn't locked.
HRESULT UpdatePoints(ISurveyEditor* editor, std::u16string_view step,
                     const std::vector<com::Ref<ISurveyPoint>>& points, int* skipped);

}  // namespace markcraft
