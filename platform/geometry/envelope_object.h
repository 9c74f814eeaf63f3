// Envelopes as objects.
#pragma once

#include "geometry/geometry_object.h"

namespace geometry {

// An envelope that keeps a box as its real content, while the base class sees a polygon. State()
// ties the two together by working out the border from the box on request, so anything that needs
// the shape has to go through it and not through a shape obtained earlier. Members that would
// otherwise act on the shape, such as SetEmpty, Transform and Load, are overridden to act on the
// box.
class EnvelopeObject final : public GeometryObject<EnvelopeObject, ShapeType::kPolygon, IHostEnvelope> {
 public:
  static constexpr CLSID kClass = CLSID_HostEnvelope;

  // May be set directly, as NewEnvelope does; nothing has to be told, since no border is kept up
  // to date.
  Box box;

  GeometryState& State() override;  // with the border as it is now

  // Callers are told envelope, although the base is set up with the polygon type.
  HRESULT get_GeometryType(HostGeometryType* Type) override { return Put(hostGeometryEnvelope, Type); }
  // Judged by the box, because the shape in the state may be out of date.
  HRESULT get_IsEmpty(VARIANT_BOOL* IsEmpty) override { return PutBool(box.IsEmpty(), IsEmpty); }
  HRESULT SetEmpty() override;
  HRESULT QueryEnvelope(IHostEnvelope* Envelope) override;
  HRESULT get_Envelope(IHostEnvelope** Envelope) override;
  HRESULT ProjectWith(IHostSpatialReference* Reference, HostTransformDirection Direction,
                      IHostGeoTransformation* Transformation) override;
  HRESULT Transform(HostTransformDirection Direction, IHostTransformation* Transformation) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;

  HRESULT PutCoords(double XMin, double YMin, double XMax, double YMax) override;
  HRESULT QueryCoords(double* XMin, double* YMin, double* XMax, double* YMax) override;
  HRESULT get_XMin(double* XMin) override { return Put(box.xMin, XMin); }
  // Stores one side without comparing it with the opposite one; PutCoords sets all four together.
  HRESULT put_XMin(double XMin) override { return Put(XMin, &box.xMin); }
  HRESULT get_YMin(double* YMin) override { return Put(box.yMin, YMin); }
  HRESULT put_YMin(double YMin) override { return Put(YMin, &box.yMin); }
  HRESULT get_XMax(double* XMax) override { return Put(box.xMax, XMax); }
  HRESULT put_XMax(double XMax) override { return Put(XMax, &box.xMax); }
  HRESULT get_YMax(double* YMax) override { return Put(box.yMax, YMax); }
  HRESULT put_YMax(double YMax) override { return Put(YMax, &box.yMax); }
  HRESULT get_ZMin(double* ZMin) override { return Put(box.zMin, ZMin); }
  HRESULT put_ZMin(double ZMin) override { return Put(ZMin, &box.zMin); }
  HRESULT get_ZMax(double* ZMax) override { return Put(box.zMax, ZMax); }
  HRESULT put_ZMax(double ZMax) override { return Put(ZMax, &box.zMax); }
  HRESULT get_Width(double* Width) override { return Put(box.Width(), Width); }
  HRESULT get_Height(double* Height) override { return Put(box.Height(), Height); }
  HRESULT Union(IHostEnvelope* Other) override;
  HRESULT Intersect(IHostEnvelope* Other) override;
  HRESULT Expand(double Dx, double Dy, VARIANT_BOOL AsRatio) override;
  HRESULT CenterAt(IHostPoint* Point) override;
  using GeometryObject::Intersect;
};

}  // namespace geometry
