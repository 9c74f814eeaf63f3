// Where a dataset or a survey lies, as its row of SDB_SurveyDatasets or SDB_n_Surveys has it: MinX, MaxX,
// MinY, MaxY, MinZ and MaxZ follow each other, null where nothing is set. A spatial reference is the text
// that the host exports.
#pragma once

#include "com/ref.h"
#include "com/result.h"
#include "idl/host_clone.h"
#include "idl/host_geometry.h"
#include "idl/host_rows.h"

namespace fieldstore {

inline constexpr int32_t kExtentFields = 6;

// What is kept and what is handed out are copies, so that nobody moves the other's. Of null: null.
template <class I>
HRESULT CloneOf(I* object, com::Ref<I>* copy) {
  copy->Reset();
  if (!object) return S_OK;
  const com::Ref<IHostClone> original = com::Query<IHostClone>(object);
  com::Ref<IHostClone> clone;
  if (!original) return E_INVALIDARG;
  RETURN_IF_FAILED(original->Clone(clone.Out()));
  *copy = clone.As<I>();
  return *copy ? S_OK : E_NOINTERFACE;
}

bool IsEmptyExtent(IHostEnvelope* extent);  // null is empty

// A copy in the reference in which it is stored. An extent without a reference is taken as it is.
HRESULT CopyExtent(IHostEnvelope* extent, IHostSpatialReference* reference, com::Ref<IHostEnvelope>* copy);

// An empty extent clears the fields.
HRESULT PutExtent(IHostRowBuffer* row, int32_t firstField, IHostEnvelope* extent);
// A new envelope, empty when the fields are null.
HRESULT ReadExtent(IHostRowBuffer* row, int32_t firstField, com::Ref<IHostEnvelope>* extent);

HRESULT PutSpatialReference(IHostRowBuffer* row, int32_t field, IHostSpatialReference* reference);
HRESULT ReadSpatialReference(IHostRowBuffer* row, int32_t field,
                             com::Ref<IHostSpatialReference>* reference);  // null when there is none

}  // namespace fieldstore
