// The shape of a survey object, stored with its row. By itself an object makes it of its relations; a package
// object that answers IGraphicsObjectEvents makes its own.
#pragma once

#include "fieldstore/objects/survey_object.h"
#include "idl/host_geometry.h"

namespace fieldstore {

class ObjectShape final : public com::Face<IGraphicsObject> {
 public:
  explicit ObjectShape(SurveyObjectBase& object, IUnknown* unknown) : Face(unknown), object_(object) {}

  // IGraphicsObject
  HRESULT get_Geometry(IHostGeometry** Geometry) override;
  HRESULT putref_Geometry(IHostGeometry* Geometry) override;
  HRESULT get_GeometryCopy(IHostGeometry** GeometryCopy) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;
  HRESULT Draw(int32_t DrawPhase, IHostDisplay* Display, IHostSymbol* Symbol, VARIANT_BOOL SymbolInstalled,
               IHostGeometry* Geometry, int32_t DrawStyle) override;
  HRESULT HitTest(IHostPoint* QueryPoint, double SearchRadius, double* HitDistance,
                  VARIANT_BOOL* Hit) override;
  HRESULT ManageGeometry(IHostEnvelope* InvalidArea) override;

 private:
  HRESULT SetShape(IHostGeometry* shape, IHostEnvelope* invalidArea);
  HRESULT VisibleShape(com::Ref<IHostGeometry>* shape);  // as clients see it

  SurveyObjectBase& object_;
};

template <class Self, class KindInterface, class... More>
class ShapedObjectOf : public SurveyObjectOf<Self, KindInterface, IGraphicsObjectEvents, More...> {
 public:
  void* FindFace(const GUID& iid) {
    void* const face = shape_.Find(iid);
    return face ? face : SurveyObjectBase::FindFace(iid);
  }

 private:
  ObjectShape shape_{*this, this->Unknown()};
};

}  // namespace fieldstore
