/*
 * Keeps a named position with date, accuracy and spatial reference behind several COM interfaces.
 * The single properties go straight to a Value in position_ or accuracy_, while the two standard
 * deviations are worked out from accuracy_ and written back into it. Assign reads another object
 * through its interface, so the source needn't be of this class. Nothing here converts units:
 * numbers and reference are set independently, and whoever changes one has to see to the other.
 */
#pragma once

#include "com/text.h"
#include "survey_engine/core/accuracy.h"
#include "survey_engine/objects/carries_results.h"
#include "survey_engine/values.h"

namespace survey_engine {

// A position with its accuracy, in the units of its spatial reference; without one in metres. Others also use
// it to turn deviations into M0 and cofactors and back (core/accuracy.h).
class SurveyCoordinate final : public com::Object<SurveyCoordinate, ISurveyCoordinate, ISurveyPointInfoEdit,
                                                  CarriesResults, ISurveyCoordinateUnitDefEdit> {
 public:
  // The accuracy. StdDevPosition and StdDevHeight are derived from the others.
  HRESULT put_StdDevPosition(VARIANT value) override;
  HRESULT get_StdDevPosition(VARIANT* value) override;
  HRESULT put_StdDevHeight(VARIANT value) override;
  HRESULT get_StdDevHeight(VARIANT* value) override;
  // M0 and the cofactors are the stored form of the accuracy. As no deviation is cached, a put
  // here counts at the next get of one.
  HRESULT put_M0(VARIANT value) override { return accuracy_.m0.Put(value); }
  HRESULT get_M0(VARIANT* value) override { return accuracy_.m0.Get(value); }
  HRESULT put_Qxx(VARIANT value) override { return accuracy_.qxx.Put(value); }
  HRESULT get_Qxx(VARIANT* value) override { return accuracy_.qxx.Get(value); }
  HRESULT put_Qxy(VARIANT value) override { return accuracy_.qxy.Put(value); }
  HRESULT get_Qxy(VARIANT* value) override { return accuracy_.qxy.Get(value); }
  HRESULT put_Qxz(VARIANT value) override { return accuracy_.qxz.Put(value); }
  HRESULT get_Qxz(VARIANT* value) override { return accuracy_.qxz.Get(value); }
  HRESULT put_Qyy(VARIANT value) override { return accuracy_.qyy.Put(value); }
  HRESULT get_Qyy(VARIANT* value) override { return accuracy_.qyy.Get(value); }
  HRESULT put_Qyz(VARIANT value) override { return accuracy_.qyz.Put(value); }
  HRESULT get_Qyz(VARIANT* value) override { return accuracy_.qyz.Get(value); }
  HRESULT put_Qzz(VARIANT value) override { return accuracy_.qzz.Put(value); }
  HRESULT get_Qzz(VARIANT* value) override { return accuracy_.qzz.Get(value); }
  HRESULT Assign(IStdDevSurveyCoordinate* source) override;

  HRESULT PointID(int32_t* objectId, int32_t* classId) override;  // belongs to no stored point: -1, -1
  HRESULT get_SpatialReference(IHostSpatialReference** reference) override {
    return reference_.CopyTo(reference);
  }
  HRESULT put_Date(VARIANT value) override { return position_.date.Put(value); }
  HRESULT get_Date(VARIANT* value) override { return position_.date.Get(value); }
  HRESULT put_Easting(VARIANT value) override { return position_.easting.Put(value); }
  HRESULT get_Easting(VARIANT* value) override { return position_.easting.Get(value); }
  HRESULT put_Northing(VARIANT value) override { return position_.northing.Put(value); }
  HRESULT get_Northing(VARIANT* value) override { return position_.northing.Get(value); }
  HRESULT put_Height(VARIANT value) override { return position_.height.Put(value); }
  HRESULT get_Height(VARIANT* value) override { return position_.height.Get(value); }
  // Position, date and accuracy. The numbers stay as they are; a
  // coordinate without a reference takes the source's.
  HRESULT Assign(ISurveyCoordinate* source) override;

  HRESULT get_Name(BSTR* name) override { return name_.CopyTo(name); }
  HRESULT put_Name(BSTR name) override {
    // The name stays with this object; neither Assign brings the source's along.
    name_ = com::View(name);
    return S_OK;
  }

  // Units are those of the reference.
  HRESULT put_PlanarUnit(IUnitbase*) override { return E_NOTIMPL; }
  HRESULT put_HeightUnit(IUnitbase*) override { return E_NOTIMPL; }
  // Swaps the reference and leaves the numbers alone, so they then count in the new reference's
  // units. Null takes the reference away, and a later Assign from a coordinate may set one again.
  HRESULT putref_SpatialReference(IHostSpatialReference* reference) override {
    reference_ = reference;
    return S_OK;
  }

 private:
  // Grouped so that Assign can read it aside and move it in once every read has succeeded.
  struct Position {
    Value easting, northing, height, date;
    HRESULT Take(ISurveyCoordinate* source);
  };
  // The stored accuracy. Numbers and Set go to and from the plain struct that does the arithmetic
  // on deviations.
  struct Cofactors {
    Value m0, qxx, qxy, qxz, qyy, qyz, qzz;
    HRESULT Take(IStdDevSurveyCoordinate* source);
    Accuracy Numbers() const;
    void Set(const Accuracy& numbers);
  };
  // Shared by both deviations; set is the Accuracy member that takes the one in question.
  HRESULT PutDeviation(const VARIANT& value, void (Accuracy::*set)(std::optional<double>));

  Position position_;
  Cofactors accuracy_;
  // Null until putref_SpatialReference or an Assign supplies one.
  com::Ref<IHostSpatialReference> reference_;
  com::String name_;
};

}  // namespace survey_engine
