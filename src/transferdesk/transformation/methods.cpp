/*
 * Two constant tables list the transformations on offer, and TransformationMethod turns a set of
 * parameters into a COM object and back. MethodsFor picks the table by the file's coordinate
 * system, and MethodOf finds the entry of an existing object by its class ID. Create and Read
 * don't look at the entry to tell the kinds apart but ask the object which interfaces it has, so a
 * new kind with parameters needs a branch in both.
 */
#include "transferdesk/transformation/methods.h"

#include <algorithm>

#include "com/module.h"
#include "com/stream.h"
#include "idl/survey_engine.h"
#include "transferdesk/resource_ids.h"

namespace transferdesk {
namespace {

// Row counts follow from the order of the enum: kShiftZ is 2, which gives 3 rows, and
// kScaleDifference is 6, which gives 7.
constexpr int kShifts = kShiftZ + 1, kSimilarity = kScaleDifference + 1;
// Pointers to these entries are handed out and kept as list data by the dialog, so they have to
// stay valid as long as it does. Entries with 0 rows show an empty grid.
constexpr TransformationMethod kDatumShifts[] = {
    {IDS_GEOCENTRIC, CLSID_HostGeocentricTranslation, 19961996, kShifts},
    {IDS_MOLODENSKY, CLSID_HostMolodenskyTransformation, 19971997, kShifts},
    {IDS_ABRIDGED_MOLODENSKY, CLSID_HostAbridgedMolodenskyTransformation, 19981998, kShifts},
    {IDS_POSITION_VECTOR, CLSID_HostPositionVectorTransformation, 19991999, kSimilarity},
    {IDS_COORDINATE_FRAME, CLSID_HostCoordinateFrameTransformation, 20002000, kSimilarity},
    {IDS_NADCON, CLSID_HostNadconTransformation, 20012001, 0},
    {IDS_HARN, CLSID_HostHarnTransformation, 20022002, 0},
    {IDS_LONGITUDE_ROTATION, CLSID_HostLongitudeRotation, 20032003, 0},
};
// Nine rows: the three factors take the places 6 to 8, the first of which is the scale difference
// in the other table.
constexpr TransformationMethod kLocal[] = {
    {IDS_LOCAL, CLSID_CoordinateTransformation, 20042004, kParameterCount, true}};

template <class I>
HRESULT PutShifts(const com::Ref<I>& object, const Parameters& p) {
  return object->PutParameters(p[kShiftX], p[kShiftY], p[kShiftZ]);
}
template <class I>
HRESULT PutAll(const com::Ref<I>& object, const Parameters& p) {
  return object->PutParameters(p[kShiftX], p[kShiftY], p[kShiftZ], p[kRotationX], p[kRotationY],
                               p[kRotationZ], p[kScaleDifference]);
}
template <class I>
HRESULT GetShifts(const com::Ref<I>& object, Parameters* p) {
  return object->GetParameters(&(*p)[kShiftX], &(*p)[kShiftY], &(*p)[kShiftZ]);
}
template <class I>
HRESULT GetAll(const com::Ref<I>& object, Parameters* p) {
  return object->GetParameters(&(*p)[kShiftX], &(*p)[kShiftY], &(*p)[kShiftZ], &(*p)[kRotationX],
                               &(*p)[kRotationY], &(*p)[kRotationZ], &(*p)[kScaleDifference]);
}

}  // namespace

Parameters TransformationMethod::Defaults() const {
  Parameters defaults{};
  // A factor of 1 changes nothing, whereas place 6 of the other methods is a difference, for which
  // 0 is neutral.
  if (local) defaults[kScaleX] = defaults[kScaleY] = defaults[kScaleZ] = 1;
  return defaults;
}

HRESULT TransformationMethod::Create(const Parameters& p,
                                     com::Ref<IHostGeoTransformation>* transformation) const {
  // Built in a local reference, so the caller's pointer stays as it was when a step fails.
  com::Ref<IHostGeoTransformation> made;
  RETURN_IF_FAILED(com::CreateObject(clsid, &made));
  // Each interface is tried in turn. An object that has none of them is still returned as created,
  // with S_OK.
  if (const auto shift = made.As<IHostGeocentricTranslation>()) RETURN_IF_FAILED(PutShifts(shift, p));
  if (const auto shift = made.As<IHostMolodenskyTransformation>()) RETURN_IF_FAILED(PutShifts(shift, p));
  if (const auto all = made.As<IHostPositionVectorTransformation>()) RETURN_IF_FAILED(PutAll(all, p));
  if (const auto all = made.As<IHostCoordinateFrameTransformation>()) RETURN_IF_FAILED(PutAll(all, p));
  if (const auto grid = made.As<IHostGridTransformation>()) RETURN_IF_FAILED(grid->PutParameters());
  if (const auto own = made.As<IRotationTransformation3D>()) {
    RETURN_IF_FAILED(own->SetTranslations(p[kShiftX], p[kShiftY], p[kShiftZ]));
    RETURN_IF_FAILED(own->SetRotations(p[kRotationX], p[kRotationY], p[kRotationZ]));
    RETURN_IF_FAILED(own->SetScales(p[kScaleX], p[kScaleY], p[kScaleZ]));
  }
  *transformation = std::move(made);
  return S_OK;
}

// Starts from the defaults, so that places the object has no value for stay neutral, then returns
// at the first interface that fits. A failing getter can leave some values read and others at
// their defaults.
HRESULT TransformationMethod::Read(IHostGeoTransformation* transformation, Parameters* p) const {
  const com::Ref<IHostGeoTransformation> object(transformation);
  *p = Defaults();
  if (const auto shift = object.As<IHostGeocentricTranslation>()) return GetShifts(shift, p);
  if (const auto shift = object.As<IHostMolodenskyTransformation>()) return GetShifts(shift, p);
  if (const auto all = object.As<IHostPositionVectorTransformation>()) return GetAll(all, p);
  if (const auto all = object.As<IHostCoordinateFrameTransformation>()) return GetAll(all, p);
  const auto own = object.As<IRotationTransformation3D>();
  // Without parameters to read, as with the grids, the defaults are the answer and no error.
  if (!own) return S_OK;
  RETURN_IF_FAILED(own->QueryTranslations(&(*p)[kShiftX], &(*p)[kShiftY], &(*p)[kShiftZ]));
  RETURN_IF_FAILED(own->QueryRotations(&(*p)[kRotationX], &(*p)[kRotationY], &(*p)[kRotationZ]));
  return own->QueryScales(&(*p)[kScaleX], &(*p)[kScaleY], &(*p)[kScaleZ]);
}

std::span<const TransformationMethod> MethodsFor(IHostSpatialReference* file) {
  if (com::Query<IHostUnknownCoordinateSystem>(file)) return kLocal;
  return kDatumShifts;
}

const TransformationMethod* MethodOf(IHostGeoTransformation* transformation,
                                     std::span<const TransformationMethod> methods) {
  CLSID clsid = GUID_NULL;
  const auto stored = com::Query<IPersistStream>(transformation);
  // The class ID is the only key. An object that can't tell it, or whose class is only in the
  // other table, gives null.
  if (!stored || FAILED(stored->GetClassID(&clsid))) return nullptr;
  const auto found = std::ranges::find(methods, clsid, &TransformationMethod::clsid);
  // Points into the table itself, not into the span, so it outlives the argument.
  return found == methods.end() ? nullptr : &*found;
}

}  // namespace transferdesk
