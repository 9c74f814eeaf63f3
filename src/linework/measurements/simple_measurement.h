#pragma once

#include "common/packages/package_object.h"
#include "idl/linework.h"

namespace linework {

// A line, direction, distance or difference between two points. Values stay in the units of the class's
// fields.
class SimpleMeasurement final
    : public common::PackageExtra<SimpleMeasurement, ISimpleMeasurement, ICOGOSimpleMeas, ISurveyObjectName,
                                  IGraphicsObjectEvents> {
 public:
  HRESULT FinalConstruct();

  HRESULT get_SubType(voskSurveyCOGOMeasurementType* SubType) override;
  HRESULT put_SubType(voskSurveyCOGOMeasurementType SubType) override;
  HRESULT get_FirstPoint(ISurveyPoint** FirstPoint) override;
  HRESULT putref_FirstPoint(ISurveyPoint* FirstPoint) override;
  HRESULT get_SecondPoint(ISurveyPoint** SecondPoint) override;
  HRESULT putref_SecondPoint(ISurveyPoint* SecondPoint) override;
  HRESULT get_Direction(VARIANT* Direction) override;
  HRESULT put_Direction(VARIANT Direction) override;
  HRESULT get_Distance(VARIANT* Distance) override;
  HRESULT put_Distance(VARIANT Distance) override;
  HRESULT get_OrthoOffset(VARIANT* OrthoOffset) override;
  HRESULT put_OrthoOffset(VARIANT OrthoOffset) override;
  HRESULT get_VAngle(VARIANT* VAngle) override;
  HRESULT put_VAngle(VARIANT VAngle) override;
  HRESULT get_VAngleOrthoOffset(VARIANT* VAngleOrthoOffset) override;
  HRESULT put_VAngleOrthoOffset(VARIANT VAngleOrthoOffset) override;
  HRESULT SetMeasurement(VARIANT Dir, VARIANT Dist, VARIANT OrthoOffset, VARIANT VAngle,
                         VARIANT VAngleOrthoOffset) override;
  HRESULT GetMeasurement(VARIANT* Dir, VARIANT* Dist, VARIANT* OrthoOffset, VARIANT* VAngle,
                         VARIANT* VAngleOrthoOffset) override;

  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                         voskSurveyCreateGeometryType* CreationType) override;

 private:
  // The measurement's own shape, to be fitted between its points; null: that of any measurement will do.
  HRESULT MakeShape(IHostSpatialReference* reference, com::Ref<IHostGeometry>* shape, bool* final);
  HRESULT MakeRay(IHostSpatialReference* reference, double direction, com::Ref<IHostGeometry>* shape);
  HRESULT MakeDifference(IHostSpatialReference* reference, double dx, double dy,
                         com::Ref<IHostGeometry>* shape);
  HRESULT Fit(IHostGeometry* shape, IHostPoint* first, IHostPoint* second);
  com::Ref<IHostPoint> PlaceOf(int32_t role, IHostSpatialReference* reference);

  com::Borrowed<IRelsEdit> relations_;
};

// "Segment 17": a string of the deliverable and the object's ID.
HRESULT NameWithID(int text, ISurveyObject* object, BSTR* name);
// A type from the field; E_FAIL without one.
HRESULT ReadType(ISurveyObject* object, int32_t field, int32_t* type);

}  // namespace linework
