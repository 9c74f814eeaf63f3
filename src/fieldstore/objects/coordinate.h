// A position of a survey point in one survey, entered or computed. The point owns the relation to it.
#pragma once

#include "fieldstore/objects/survey_object.h"

namespace fieldstore {

class Coordinate final : public SurveyObjectOf<Coordinate, ICoordinate, ICoordinateInit> {
 public:
  HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, int32_t SurveyID, IComputation* Computation,
               IHostTable* ClassTable) override;

  // ICoordinate
  HRESULT get_Point(ISurveyObject** Point) override;
  HRESULT get_Computation(ISurveyObject** Computation) override;
  HRESULT get_Role(int32_t* Role) override;
  HRESULT get_Active(VARIANT_BOOL* Active) override;
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override;
  HRESULT put_X(VARIANT X) override;
  HRESULT get_X(VARIANT* X) override;
  HRESULT put_Y(VARIANT Y) override;
  HRESULT get_Y(VARIANT* Y) override;
  HRESULT put_Z(VARIANT Z) override;
  HRESULT get_Z(VARIANT* Z) override;
  HRESULT PointID(int32_t* ObjectID, int32_t* ClassID) override;
  HRESULT ComputationID(int32_t* ObjectID, int32_t* ClassID) override;
  HRESULT SetPosition(VARIANT X, VARIANT Y, VARIANT Z) override;
  HRESULT GetPosition(VARIANT* X, VARIANT* Y, VARIANT* Z) override;

 private:
  voskSurveyObjectType ObjectType() const override { return voskSurveySOCoordinate; }
  HRESULT DeleteRows() override;
  HRESULT ReadField(int32_t field, VARIANT* value);
  HRESULT WritePosition(int32_t field, const VARIANT& value);
  HRESULT ReadPoint(RelationRow* point);
};

// Of a stored coordinate that outlives it: from now on that counts as entered.
HRESULT ForgetComputation(SurveyDataset* dataset, IDPair coordinate);

}  // namespace fieldstore
