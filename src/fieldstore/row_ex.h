// Rows and features of the survey database: the host's own, which they aggregate, with a pointer to the
// survey object that stands for them.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

class RowEx final : public com::Object<RowEx, IRowExInternal> {
 public:
  // IRowExInternal
  HRESULT SetBoundObject(ISurveyObjectInternal* Object) override;
  HRESULT GetBoundObject(ISurveyObjectInternal** Object) override;
};
