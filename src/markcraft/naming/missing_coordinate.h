#pragma once

#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

#include "com/ref.h"

namespace markcraft {

// Ways to give a point a coordinate in a survey where it has none. The new coordinate is neither stored nor
// attached.
struct MissingCoordinate {
  com::Ref<ISurveyPoint> point;
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyEditor> editor;
  // The computation that asks has made the one there is. A copy would confirm its own result.
  bool isResult = false;

  HRESULT CopyPosition(com::Ref<ICoordinate>* made) const;               // from where the point is on the map
  HRESULT CopyFrom(ISurvey* source, com::Ref<ICoordinate>* made) const;  // its current one in another survey
  // The user chooses. S_OK and none: he cancelled, or enters the coordinate by hand.
  HRESULT Ask(com::Ref<ICoordinate>* made) const;

 private:
  HRESULT Copy(IUnknown* source, com::Ref<ICoordinate>* made) const;
  HRESULT OpenPoint() const;
};

}  // namespace markcraft
