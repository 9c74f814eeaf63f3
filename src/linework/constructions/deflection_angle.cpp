/*
 * Places a point by turning an angle from a reference direction and going a measured distance. The
 * setter takes a composite measurement apart and keeps it, its two segments and their end points
 * under separate roles. Gather reads those roles back in metres and radians, and Solve works on
 * these numbers alone.
 */
#include "linework/constructions/deflection_angle.h"

namespace linework {

HRESULT DeflectionAngle::put_DeflectionAngle(ICOGOCompositeMeas* DeflectionAngle) {
  com::Ref<ICOGOSimpleMeas> reference, relative;
  com::Ref<ISurveyPoint> from, result;
  if (DeflectionAngle) {
    DeflectionAngle->get_FirstSegment(reference.Out());
    DeflectionAngle->get_SecondSegment(relative.Out());
    // Both segments are checked before the first relation changes, so a composite that lacks one
    // leaves the computation as it was.
    if (!reference || !relative) return E_INVALIDARG;
    // The reference segment's points win; the relative segment is asked only for a point that the
    // reference can't give.
    if (FAILED(reference->get_FirstPoint(from.Out()))) relative->get_FirstPoint(from.Out());
    if (FAILED(reference->get_SecondPoint(result.Out()))) relative->get_SecondPoint(result.Out());
  }
  RETURN_IF_FAILED(tools_.PutComposite(voskSurveyCOGODeflAngleDistRoleAngle, DeflectionAngle));
  RETURN_IF_FAILED(tools_.PutSegment(voskSurveyCOGODeflAngleDistRoleRefDirection, reference));
  RETURN_IF_FAILED(tools_.PutSegment(voskSurveyCOGODeflAngleDistRoleRelDirection, relative));
  tools_.PutPoint(voskSurveyCOGODeflAngleDistRoleFromPoint, from);
  tools_.PutPoint(voskSurveyCOGODeflAngleDistRoleResultPoint, result);
  return S_OK;
}

// The measurement after the computation, which owns it.
HRESULT DeflectionAngle::Delete() {
  // Fetched before the row goes, because the getter finds the angle through the computation's
  // relations.
  com::Ref<ICOGOCompositeMeas> angle;
  get_DeflectionAngle(angle.Out());
  RETURN_IF_FAILED(row_->Delete());
  if (const auto measurement = angle.As<ISurveyObject>()) measurement->Delete();
  return S_OK;
}

std::optional<DeflectionAngle::Inputs> DeflectionAngle::Gather() {
  com::Ref<ICOGOSimpleMeas> reference, relative;
  com::Ref<ICOGOCompositeMeas> angle;
  get_RefDirection(reference.Out());
  get_RelDirection(relative.Out());
  get_DeflectionAngle(angle.Out());
  const auto from = tools_.PositionOf(voskSurveyCOGODeflAngleDistRoleFromPoint);
  const auto direction = tools_.Measured(reference, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  const auto deflection = tools_.Measured(angle, voskSurveyCOGOCompositeMeasAngle, voskSurveyUOMAngle);
  const auto length = tools_.Measured(relative, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  if (!from || !direction || !deflection || !length) return {};
  const common::GroundToGrid corrections = tools_.Corrections();
  // The grid's rotation goes to the reference direction alone, since the deflection is a
  // difference between two directions. With a reference of 1.0, a rotation of 0.01 and a
  // deflection of 0.5, Solve goes in direction 1.51.
  return Inputs{*from, *direction + corrections.rotation, *deflection, *length * corrections.scale};
}

Places DeflectionAngle::Solve(const Inputs& inputs) {
  return {common::Polar(inputs.from, inputs.reference + inputs.deflection, inputs.distance)};
}

}  // namespace linework
