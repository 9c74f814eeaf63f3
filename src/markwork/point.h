#pragma once

#include "markwork/coordinate_plan.h"
#include "markwork/position_object.h"

namespace markwork {

// A survey point. Its coordinates are relations to objects of their own, with a role that says which is
// current in its survey; nothing of them is kept here. A management run writes means at once, inside the
// caller's edit operation; the relations are stored with the point.
class Point final
    : public PositionObject<Point, ISurveyPoint, IKVPoint, ISurveyObjectName, IGraphicsObjectEvents> {
 public:
  static constexpr int32_t kM0 = voskSurveyKVPointM0, kDate = voskSurveyKVPointDate;

  HRESULT FinalConstruct();

  // ---- its place on the map
  HRESULT PointID(int32_t* ObjID, int32_t* ClassID) override;
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override;
  HRESULT put_Easting(VARIANT Easting) override { return row_->put_Value(voskSurveyKVPointX, Easting); }
  HRESULT get_Easting(VARIANT* Easting) override { return row_->get_Value(voskSurveyKVPointX, Easting); }
  HRESULT put_Northing(VARIANT Northing) override { return row_->put_Value(voskSurveyKVPointY, Northing); }
  HRESULT get_Northing(VARIANT* Northing) override { return row_->get_Value(voskSurveyKVPointY, Northing); }
  HRESULT put_Height(VARIANT Height) override { return row_->put_Value(voskSurveyKVPointZ, Height); }
  HRESULT get_Height(VARIANT* Height) override { return row_->get_Value(voskSurveyKVPointZ, Height); }
  HRESULT CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                         voskSurveyCreateGeometryType* CreationType) override;

  // ---- its names
  HRESULT put_Name(BSTR Name) override;
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_ObjectName(BSTR* ObjectName) override;  // with the survey's prefix: P12.1001

  // ---- its coordinates
  HRESULT AddCoordinate(IKVCoordinate* Coord) override;
  HRESULT DeleteCoordinate(IKVCoordinate* Coord) override;
  HRESULT GetCurrentCoordinate(ISurvey* Survey, IKVCoordinate** Coord, VARIANT_BOOL* IsFixed) override;
  HRESULT SetFixedCurrentCoordinate(IKVCoordinate* Coord) override;
  HRESULT SetAutomaticCurrentCoordinate(ISurvey* Survey) override;
  HRESULT AutomaticGISCoordinate(VARIANT_BOOL* Automatic) override;
  HRESULT put_UseForGIS(ISurvey* Survey, VARIANT_BOOL UseForGIS) override;
  HRESULT get_UseForGIS(ISurvey* Survey, VARIANT_BOOL* UseForGIS) override;
  HRESULT ManageCoordinates(ISurvey* Survey) override;

  HRESULT get_UniqueID(int32_t* UniqueID) override { return row_->get_UniqueID(UniqueID); }

 private:
  struct Relation {
    int32_t objectId = -1, classId = -1, role = -1;
    VARIANT_BOOL active = VARIANT_FALSE;
  };
  struct Run;  // of managing the coordinates

  HRESULT ReadRelations(std::vector<Relation>* relations);
  // `current` has role -1 when none is; `any`: the point has coordinates.
  HRESULT FindCurrent(ISurvey* survey, Relation* current, com::Ref<ISurveyObject>* coordinate, bool* any);
  HRESULT ReadRun(ISurvey* survey, Run* run);
  HRESULT CreateMean(const Run& run, const PlannedCoordinate& planned, com::Ref<ISurveyObject>* mean);
  HRESULT RenewChosen(ISurveyObject* coordinate);
  HRESULT Apply(Run* run);
  HRESULT ProjectPlanned(const Run& run, const PlannedCoordinate& planned, common::CoordinateValues* values);
  HRESULT PlaceOnMap(const Run& run);

  com::Borrowed<IRelsEdit> relations_;
};

}  // namespace markwork
