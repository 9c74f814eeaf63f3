// A survey point: what coordinates, measurements and computations refer to, in all surveys of the dataset.
// Its unique ID finds it whatever its class; SDB_n_SPID says where.
#pragma once

#include "fieldstore/objects/graphics_object.h"

namespace fieldstore {

class SurveyPoint final : public ShapedObjectOf<SurveyPoint, ISurveyPoint, ISurveyPointInit> {
 public:
  HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
               IHostTable* ClassTable) override {
    return InitInSurvey(Dataset, Class, Survey, ClassTable);
  }

  // ISurveyPoint
  HRESULT get_UniqueID(int32_t* UniqueID) override;
  HRESULT ManageCoordinates(ISurvey* Survey) override;
  // IGraphicsObjectEvents: the mean of all its coordinates.
  HRESULT CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                         voskSurveyCreateGeometryType* CreationType) override;

 private:
  voskSurveyObjectType ObjectType() const override { return voskSurveySOSurveyPoint; }
  HRESULT InsertRow(IInsertCursorSource* source, int32_t* id) override;
  HRESULT UpdateRow(IInsertCursorSource* source) override;
  HRESULT DeleteRows() override;
};

}  // namespace fieldstore
