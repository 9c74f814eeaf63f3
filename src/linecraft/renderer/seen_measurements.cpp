/*
 * Steps through found objects until one has no seen shape or its shape meets the area, and returns
 * the end or a failure unchanged.
 */
#include "linecraft/renderer/seen_measurements.h"

namespace linecraft {

HRESULT SeenMeasurements::Next(ISurveyObject** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  return com::Guard([&]() -> HRESULT {
    for (com::Ref<ISurveyObject> object;;) {
      const HRESULT result = found_->Next(object.Out());
      if (result != S_OK || !object) return result;
      const com::Ref<IHostGeometry> seen = shape_(com::Query<IGraphicsObject>(object));
      // Null means there is nothing shortened to test, so the search's own hit stands.
      if (!seen || area_.Meets(seen)) return object.CopyTo(Object);
    }
  });
}

}  // namespace linecraft
