#include "common/packages/ground_to_grid.h"

#include "com/variant.h"
#include "common/packages/find_class.h"
#include "common/values/units.h"
#include "idl/linework.h"
#include "idl/unitbase.h"

namespace common {

GroundToGrid GetGroundToGrid(ISurvey* survey) {
  GroundToGrid result;
  const auto settings =
      FindSurveyExtension(survey, CLSID_SurveyExtensionCOGOPkg).As<ISurveyExtensionCOGOPkg>();
  if (!settings) return result;
  com::Variant scale, angle;
  com::Ref<IUnitbase> unit;
  if (SUCCEEDED(settings->get_ScaleCorrection(&scale)) && scale.vt == VT_R8 && scale.dblVal != 0) {
    result.scale = scale.dblVal;
  }
  if (SUCCEEDED(settings->GetAngleCorrection(&angle, unit.Out())) && angle.vt == VT_R8 &&
      FAILED(ConvertUnits(unit, nullptr, angle.dblVal, &result.rotation))) {
    result.rotation = 0;
  }
  return result;
}

}  // namespace common
