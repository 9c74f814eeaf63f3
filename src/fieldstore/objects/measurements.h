// Measurements: simple ones between or at survey points, composite ones that group points and simple ones.
// Packages aggregate them and add what was measured. Their shapes run through their points; the class chooses
// whether as a point, points or a line.
#pragma once

#include "fieldstore/objects/graphics_object.h"

namespace fieldstore {

class SimpleMeasurement final
    : public ShapedObjectOf<SimpleMeasurement, ISimpleMeasurement, ISimpleMeasurementInit> {
 public:
  HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
               IHostTable* ClassTable) override {
    return InitInSurvey(Dataset, Class, Survey, ClassTable);
  }
  HRESULT CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                         voskSurveyCreateGeometryType* CreationType) override;

 private:
  voskSurveyObjectType ObjectType() const override { return voskSurveySOSimpleMeasurement; }
};

class CompositeMeasurement final
    : public ShapedObjectOf<CompositeMeasurement, ICompositeMeasurement, ICompositeMeasurementInit> {
 public:
  HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
               IHostTable* ClassTable) override {
    return InitInSurvey(Dataset, Class, Survey, ClassTable);
  }
  HRESULT CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                         voskSurveyCreateGeometryType* CreationType) override;

 private:
  voskSurveyObjectType ObjectType() const override { return voskSurveySOCompositeMeasurement; }
};

}  // namespace fieldstore
