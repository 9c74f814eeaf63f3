/*
 * Offers two transformations to COM callers. The planar one starts undefined and gets its
 * parameters only through a fit to control points, so they can be read but not set. The spatial
 * one works the other way round: its translations, rotations and scales are put directly, singly
 * or three at a time, and can be kept in a stream. Both then move arrays of points forward or
 * back.
 */
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/stream.h"
#include "idl/survey_engine.h"
#include "survey_engine/core/local_transformation.h"
#include "survey_engine/core/plane_fit.h"

namespace survey_engine {

// Getters and TransformPoints fail with E_UNEXPECTED until one of the definitions has succeeded; a
// later success replaces the fit as a whole.
class SimpleTransformation2D final : public com::Object<SimpleTransformation2D, ISimpleTransformation2D> {
 public:
  HRESULT TransformPoints(HostTransformDirection direction, int32_t count, const HostPointRecord* from,
                          HostPointRecord* to) override;

  HRESULT get_XTranslation(double* value) override;
  HRESULT get_YTranslation(double* value) override;
  HRESULT get_Scale(double* value) override;
  HRESULT get_Rotation(double* value) override;
  // A definition that fails leaves the one before in force.
  HRESULT DefineFromControlPoints(int32_t count, IHostPoint** from, IHostPoint** to) override;
  HRESULT DefineFromControlPointsEx(int32_t count, HostPointRecord* from, HostPointRecord* to) override;
  HRESULT DefineFromSurveyControlPoints(int32_t count, ISurveyCoordinate** from,
                                        ISurveyCoordinate** to) override;

 private:
  // Point is the element type of the caller's arrays, and Read turns one element into a Vec or
  // returns a failure. The body can stay in the .cpp because only the methods there use it.
  template <class Point, class Read>
  HRESULT Define(int32_t count, Point* from, Point* to, Read read);
  template <class Read>
  HRESULT Get(double* value, Read read);

  std::optional<PlaneFit> fit_;
};

// The local transformation of a file in an unknown system: points are metres, references aren't looked at. As
// a stream: u16 version 1, then translations, rotations and scales as doubles.
class CoordinateTransformation final : public com::Object<CoordinateTransformation, IRotationTransformation3D,
                                                          IHostGeoTransformation, IPersistStream> {
 public:
  // The setters of single values go through Put, which lets only finite numbers in. Indexes 0, 1
  // and 2 of a triple are x, y and z, the same order as in the three-value calls below.
  HRESULT put_XTranslation(double value) override { return Put(&values_.translation[0], value); }
  HRESULT get_XTranslation(double* value) override { return com::Answer(values_.translation[0], value); }
  HRESULT put_YTranslation(double value) override { return Put(&values_.translation[1], value); }
  HRESULT get_YTranslation(double* value) override { return com::Answer(values_.translation[1], value); }
  HRESULT put_ZTranslation(double value) override { return Put(&values_.translation[2], value); }
  HRESULT get_ZTranslation(double* value) override { return com::Answer(values_.translation[2], value); }
  HRESULT put_XRotation(double value) override { return Put(&values_.rotation[0], value); }
  HRESULT get_XRotation(double* value) override { return com::Answer(values_.rotation[0], value); }
  HRESULT put_YRotation(double value) override { return Put(&values_.rotation[1], value); }
  HRESULT get_YRotation(double* value) override { return com::Answer(values_.rotation[1], value); }
  HRESULT put_ZRotation(double value) override { return Put(&values_.rotation[2], value); }
  HRESULT get_ZRotation(double* value) override { return com::Answer(values_.rotation[2], value); }
  HRESULT put_XScale(double value) override { return Put(&values_.scale[0], value); }
  HRESULT get_XScale(double* value) override { return com::Answer(values_.scale[0], value); }
  HRESULT put_YScale(double value) override { return Put(&values_.scale[1], value); }
  HRESULT get_YScale(double* value) override { return com::Answer(values_.scale[1], value); }
  HRESULT put_ZScale(double value) override { return Put(&values_.scale[2], value); }
  HRESULT get_ZScale(double* value) override { return com::Answer(values_.scale[2], value); }
  // Takes all three or none, unlike three single puts, where one that fails leaves the others in
  // place.
  HRESULT SetScales(double x, double y, double z) override { return Set(&values_.scale, {x, y, z}); }
  // All three pointers are needed; if one is null, nothing is written.
  HRESULT QueryScales(double* x, double* y, double* z) override { return Query(values_.scale, x, y, z); }
  HRESULT SetRotations(double x, double y, double z) override { return Set(&values_.rotation, {x, y, z}); }
  HRESULT QueryRotations(double* x, double* y, double* z) override {
    return Query(values_.rotation, x, y, z);
  }
  HRESULT SetTranslations(double x, double y, double z) override {
    return Set(&values_.translation, {x, y, z});
  }
  HRESULT QueryTranslations(double* x, double* y, double* z) override {
    return Query(values_.translation, x, y, z);
  }
  HRESULT Transform(HostTransformDirection direction, int32_t count, HostPointZRecord* from,
                    HostPointZRecord* to) override;
  HRESULT TransformPoints(HostTransformDirection direction, IHostSpatialReference*, IHostSpatialReference*,
                          int32_t count, const HostPointZRecord* from, HostPointZRecord* to) override;

  HRESULT GetClassID(CLSID* clsid) override;
  // In IPersistStream S_OK means changed. No record of changes is kept, so the object asks to be
  // saved each time.
  HRESULT IsDirty() override { return S_OK; }
  HRESULT Load(IStream* stream) override;
  // clearDirty has no effect, as there is no flag to clear.
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  using Triple = LocalTransformation::Triple;
  // Put and Set write through the pointer only after the check has passed, so a refused number
  // never reaches values_.
  static HRESULT Put(double* place, double value);
  static HRESULT Set(Triple* place, const Triple& values);
  static HRESULT Query(const Triple& values, double* x, double* y, double* z);

  // The whole state of the object, which Load replaces in one assignment.
  LocalTransformation values_;
};

}  // namespace survey_engine
