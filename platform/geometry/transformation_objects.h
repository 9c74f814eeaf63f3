// Transformations as objects: the plane ones fitted to control points, and the shifts between datums.
//
// A shift's stored form, in streams and transformation files, is seven doubles in the order of its
// parameters; those a method doesn't have are 0.
#pragma once

#include "com/object.h"
#include "geometry/core/datum_shift.h"
#include "geometry/core/transform.h"
#include "geometry/values.h"
#include "idl/host_geometry.h"

namespace geometry {

// Starts without a fit, and TransformPoints fails with E_UNEXPECTED until one of the definitions
// succeeds. A later definition replaces the fit, of whichever kind it was.
class ControlPointTransformation final
    : public com::Object<ControlPointTransformation, IHostControlPointTransformation> {
 public:
  HRESULT TransformPoints(HostTransformDirection Direction, int32_t Count, const HostPointRecord* From,
                          HostPointRecord* To) override;
  // Both definitions pair From[i] with To[i] and return E_INVALIDARG when the points don't
  // determine a map, such as two pairs for an affine one.
  HRESULT DefineAffine(int32_t Count, const HostPointRecord* From, const HostPointRecord* To) override;
  HRESULT DefineHelmert(int32_t Count, const HostPointRecord* From, const HostPointRecord* To) override;

 private:
  // Shared by both definitions; which of them made it is not kept.
  std::optional<PlaneTransformation> fit_;
};

// May throw when memory runs out, so call it within com::Guard. The output array is written only
// on success.
HRESULT ApplyShift(const DatumShift& shift, HostTransformDirection direction, IHostSpatialReference* from,
                   IHostSpatialReference* to, int32_t count, const HostPointZRecord* points,
                   HostPointZRecord* moved);
// Expects the shift's method to be set already, since the stream doesn't name it.
HRESULT LoadShift(IStream* stream, DatumShift* shift);
HRESULT SaveShift(IStream* stream, const DatumShift& shift);
HRESULT PutShift(DatumShift* shift, const DatumShift& value);  // refuses what isn't a number

// What all datum shifts share: moving points and being stored. Self is the finished class, which
// supplies kClass; Face is its host interface. kMethod is fixed by the type, and Load and
// PutParameters keep it, so an object never changes its formula.
template <class Self, ShiftMethod kMethod, class Face>
class ShiftObject : public com::Object<Self, Face, IPersistStream> {
 public:
  HRESULT TransformPoints(HostTransformDirection Direction, IHostSpatialReference* FromSystem,
                          IHostSpatialReference* ToSystem, int32_t Count, const HostPointZRecord* From,
                          HostPointZRecord* To) override {
    return com::Guard([&] { return ApplyShift(shift_, Direction, FromSystem, ToSystem, Count, From, To); });
  }
  // The class id is what tells a reader which method the seven stored numbers belong to.
  HRESULT GetClassID(CLSID* clsid) override { return Put(Self::kClass, clsid); }
  // For IPersistStream, S_OK means changed. No record of changes is kept, so the object always
  // asks to be saved, and Save has no use for clearDirty.
  HRESULT IsDirty() override { return S_OK; }
  HRESULT Load(IStream* stream) override { return LoadShift(stream, &shift_); }
  HRESULT Save(IStream* stream, bool clearDirty) override { return SaveShift(stream, shift_); }
  // 7 * 8 = 56 bytes, the exact size that SaveShift writes for every method. Change both together.
  HRESULT GetSizeMax(uint64_t* size) override { return Put(uint64_t{7 * sizeof(double)}, size); }

 protected:
  DatumShift shift_{.method = kMethod};
};

// Shifts that have three translations and nothing else. The using declaration at the end is needed
// because names from a base that depends on template parameters are not found by themselves.
template <class Self, ShiftMethod kMethod, class Face>
class TranslationObject : public ShiftObject<Self, kMethod, Face> {
 public:
  HRESULT PutParameters(double Dx, double Dy, double Dz) override {
    // Builds a whole new shift, so nothing of the former one stays, and a refused value changes
    // nothing.
    return PutShift(&shift_, {.method = kMethod, .dx = Dx, .dy = Dy, .dz = Dz});
  }
  HRESULT GetParameters(double* Dx, double* Dy, double* Dz) override {
    // All pointers are checked before the first write, so a caller gets either every value or
    // none.
    if (!Dx || !Dy || !Dz) return E_POINTER;
    *Dx = shift_.dx;
    *Dy = shift_.dy;
    *Dz = shift_.dz;
    return S_OK;
  }

 protected:
  using ShiftObject<Self, kMethod, Face>::shift_;
};

// Shifts with three translations, three rotations and a scale difference. The values are passed on
// as given, with no change of unit: the core takes rotations in radians and the scale difference
// in millionths.
template <class Self, ShiftMethod kMethod, class Face>
class SimilarityObject : public ShiftObject<Self, kMethod, Face> {
 public:
  HRESULT PutParameters(double Dx, double Dy, double Dz, double Rx, double Ry, double Rz,
                        double ScaleDifference) override {
    // Filled by position, so the arguments have to follow the order of DatumShift's members;
    // swapped ones would still compile.
    return PutShift(&shift_, {kMethod, Dx, Dy, Dz, Rx, Ry, Rz, ScaleDifference});
  }
  HRESULT GetParameters(double* Dx, double* Dy, double* Dz, double* Rx, double* Ry, double* Rz,
                        double* ScaleDifference) override {
    if (!Dx || !Dy || !Dz || !Rx || !Ry || !Rz || !ScaleDifference) return E_POINTER;
    *Dx = shift_.dx;
    *Dy = shift_.dy;
    *Dz = shift_.dz;
    *Rx = shift_.rx;
    *Ry = shift_.ry;
    *Rz = shift_.rz;
    *ScaleDifference = shift_.scale;
    return S_OK;
  }

 protected:
  using ShiftObject<Self, kMethod, Face>::shift_;
};

struct GeocentricTranslation final
    : TranslationObject<GeocentricTranslation, ShiftMethod::kGeocentric, IHostGeocentricTranslation> {
  static constexpr CLSID kClass = CLSID_HostGeocentricTranslation;
};
struct MolodenskyTransformation final
    : TranslationObject<MolodenskyTransformation, ShiftMethod::kMolodensky, IHostMolodenskyTransformation> {
  static constexpr CLSID kClass = CLSID_HostMolodenskyTransformation;
};
// Has the same interface as the full Molodensky method, so only the class id tells the two apart
// from outside.
struct AbridgedMolodenskyTransformation final
    : TranslationObject<AbridgedMolodenskyTransformation, ShiftMethod::kAbridgedMolodensky,
                        IHostMolodenskyTransformation> {
  static constexpr CLSID kClass = CLSID_HostAbridgedMolodenskyTransformation;
};
struct PositionVectorTransformation final
    : SimilarityObject<PositionVectorTransformation, ShiftMethod::kPositionVector,
                       IHostPositionVectorTransformation> {
  static constexpr CLSID kClass = CLSID_HostPositionVectorTransformation;
};
// Takes the same seven parameters as the position vector method but counts rotations the other way
// round. Parameters published for one fit the other only with the signs of Rx, Ry and Rz changed.
struct CoordinateFrameTransformation final
    : SimilarityObject<CoordinateFrameTransformation, ShiftMethod::kCoordinateFrame,
                       IHostCoordinateFrameTransformation> {
  static constexpr CLSID kClass = CLSID_HostCoordinateFrameTransformation;
};
struct NadconTransformation final
    : ShiftObject<NadconTransformation, ShiftMethod::kNadcon, IHostGridTransformation> {
  static constexpr CLSID kClass = CLSID_HostNadconTransformation;
  // The shift comes from grid files and not from parameters, so there is nothing to set. Stored,
  // it still takes up the common seven doubles.
  HRESULT PutParameters() override { return S_OK; }
};
struct HarnTransformation final
    : ShiftObject<HarnTransformation, ShiftMethod::kHarn, IHostGridTransformation> {
  static constexpr CLSID kClass = CLSID_HostHarnTransformation;
  HRESULT PutParameters() override { return S_OK; }
};
// Adds no parameters, as the angle follows from the prime meridians of the two systems given to
// TransformPoints.
struct LongitudeRotation final
    : ShiftObject<LongitudeRotation, ShiftMethod::kLongitudeRotation, IHostLongitudeRotation> {
  static constexpr CLSID kClass = CLSID_HostLongitudeRotation;
};

}  // namespace geometry
