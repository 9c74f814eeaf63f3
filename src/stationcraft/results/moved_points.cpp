#include "stationcraft/results/moved_points.h"

#include <algorithm>
#include <cmath>

#include "common/editing/running_editor.h"
#include "common/values/filled_text.h"
#include "common/values/spatial_units.h"
#include "idl/markwork.h"
#include "reports/sights.h"
#include "reports/values.h"
#include "stationcraft/tool/setup_edits.h"

namespace stationcraft {

namespace {

constexpr double kLeast = 0.0005;  // metres, which people see

// In metres, from its given coordinate to the mean that counts; 0: it has none, or hasn't moved. Who has
// chosen what counts, or left the given one out, knows.
double MovedBy(ISurveyObject* point, ISurvey* survey) {
  com::Ref<IKVCoordinate> current;
  com::Ref<IEnumSurveyObject> all;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IUnitbase> heightUnit;
  VARIANT_BOOL fixed = VARIANT_FALSE, included = VARIANT_FALSE;
  int32_t own = -1, its = -1;
  double up = 1, most = 0;
  const auto named = com::Query<IKVPoint>(point);
  if (!named || FAILED(named->GetCurrentCoordinate(survey, current.Out(), &fixed)) || !current || fixed)
    return 0;
  point->get_RelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, all.Out());
  current->get_SpatialReference(reference.Out());
  common::CreateUnitOfMeasureReference(reference, true, &heightUnit);
  if (heightUnit) heightUnit->get_BaseUnitsPerUnit(&up);
  survey->get_ID(&own);
  for (const auto& object : ListOf(all)) {
    const auto coordinate = object.As<IKVCoordinate>();
    const auto given = object.As<IKVImportedCoordinate>();
    if (!coordinate || !given || FAILED(given->get_IncludeInMean(&included)) || !included ||
        FAILED(object->get_SurveyID(&its)) || its != own)
      continue;
    // A benchmark may have a height alone.
    const auto change = [&](HRESULT (ISurveyCoordinate::*get)(VARIANT*)) {
      com::Variant now, before;
      const bool both = SUCCEEDED((current.get()->*get)(now.Out())) && now.vt == VT_R8 &&
                        SUCCEEDED((coordinate.get()->*get)(before.Out())) && before.vt == VT_R8;
      return both ? now.dblVal - before.dblVal : 0;
    };
    const double planar = common::PlanarUnitFactor(reference);
    most = std::max(most, std::hypot(change(&ISurveyCoordinate::get_Easting) * planar,
                                     change(&ISurveyCoordinate::get_Northing) * planar,
                                     change(&ISurveyCoordinate::get_Height) * up));
  }
  return most;
}

}  // namespace

void TellOfMovedPoint(StationSession* session) {
  const auto results = session->computation().As<ITacmoComputationResults>();
  com::Ref<ISurveyObject> moved;
  double most = kLeast;
  for (const auto& setup : SetupsOf(session->parts)) {
    for (const reports::Sight& sight :
         reports::SightsFrom(results, setup.As<ICompositeMeasurement>(), voskSurveyMeasurementRoleSideshot)) {
      const double distance = sight.coordinate ? MovedBy(sight.target, session->survey()) : 0;
      if (distance <= most) continue;
      most = distance;
      moved = sight.target;
    }
  }
  reports::Values values;
  if (!moved || FAILED(values.Init(session->editor))) return;
  common::ShowStatus(session->editor,
                     common::FilledText(IDS_KNOWN_POINT_MOVED,
                                        {session->NameOf(moved), values.Length(com::Variant(most)).Text()}));
}

}  // namespace stationcraft
