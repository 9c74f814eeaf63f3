// The ways in which a file's positions get from one datum onto another, as a table: the list, the grid of
// parameters and the files go by it.
#pragma once

#include <array>
#include <span>

#include "com/ref.h"
#include "idl/host_geometry.h"

namespace transferdesk {

// What a method can be given, in this order.
enum Parameter : int {
  kShiftX,
  kShiftY,
  kShiftZ,
  kRotationX,
  kRotationY,
  kRotationZ,
  kScaleDifference,            // parts per million
  kScaleX = kScaleDifference,  // the local transformation has three factors instead
  kScaleY,
  kScaleZ,
  kParameterCount
};
using Parameters = std::array<double, kParameterCount>;  // metres and radians

struct TransformationMethod {
  int text;            // in the list
  CLSID clsid;         // of the object that does it
  int32_t magic;       // of its files
  int rows;            // how many parameters it takes, from the first on
  bool local = false;  // for files in an unknown coordinate system, and for no others

  // Without any effect: no shifts, no rotations, the same scale.
  Parameters Defaults() const;
  HRESULT Create(const Parameters& parameters, com::Ref<IHostGeoTransformation>* transformation) const;
  HRESULT Read(IHostGeoTransformation* transformation, Parameters* parameters) const;
};

// Those that fit a file of this system.
std::span<const TransformationMethod> MethodsFor(IHostSpatialReference* file);
// Null: none of the methods.
const TransformationMethod* MethodOf(IHostGeoTransformation* transformation,
                                     std::span<const TransformationMethod> methods);

}  // namespace transferdesk
