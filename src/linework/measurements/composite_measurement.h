/*
 * Declares an angle or parallel measured between two simple measurements. Subtype, angle and
 * distance live in fields of the object's row, while the two segments are separate objects reached
 * by relations. The angle and distance methods share one typed getter and one typed setter, and
 * both putref methods share PutSegment. FinalConstruct must have succeeded before segments are
 * read or set.
 */
#pragma once

#include "common/packages/package_object.h"
#include "idl/linework.h"

namespace linework {

// Two measurements with an angle or a distance between them. Values stay in the units of the class's fields.
class CompositeMeasurement final : public common::PackageExtra<CompositeMeasurement, ICompositeMeasurement,
                                                               ICOGOCompositeMeas, ISurveyObjectName> {
 public:
  HRESULT FinalConstruct();
  HRESULT get_SubType(voskSurveyCOGOMeasurementType* SubType) override;
  HRESULT put_SubType(voskSurveyCOGOMeasurementType SubType) override;
  HRESULT get_FirstSegment(ICOGOSimpleMeas** FirstSegment) override;
  HRESULT putref_FirstSegment(ICOGOSimpleMeas* FirstSegment) override;
  HRESULT get_SecondSegment(ICOGOSimpleMeas** SecondSegment) override;
  HRESULT putref_SecondSegment(ICOGOSimpleMeas* SecondSegment) override;
  HRESULT GetAngle(voskSurveyCOGOAngleType* Type, VARIANT* Angle) override;
  HRESULT SetAngle(voskSurveyCOGOAngleType Type, VARIANT Angle) override;
  HRESULT GetDistance(voskSurveyCOGODistType* Type, VARIANT* Distance) override;
  HRESULT SetDistance(voskSurveyCOGODistType Type, VARIANT Distance) override;
  HRESULT get_ObjectName(BSTR* ObjectName) override;

 private:
  HRESULT PutSegment(int32_t role, ICOGOSimpleMeas* segment);
  HRESULT GetTyped(int32_t typeField, int32_t* type, VARIANT* value);
  HRESULT SetTyped(int32_t typeField, int32_t type, const VARIANT& value);

  // Fetched from part_ by FinalConstruct and used for both segment roles from then on.
  com::Borrowed<IRelsEdit> relations_;
};

}  // namespace linework
