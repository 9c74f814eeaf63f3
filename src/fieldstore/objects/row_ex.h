// The rows of survey classes: the host's own, which they aggregate, with a pointer to the survey object that
// stands for them. So whoever fetches a row finds the live object.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

namespace fieldstore {

template <const CLSID& hostRow>
class BoundRow final : public com::Object<BoundRow<hostRow>, IRowExInternal> {
 public:
  HRESULT FinalConstruct() { return row_.Create(hostRow, this); }
  std::array<com::Aggregated*, 1> Parts() { return {&row_}; }

  HRESULT SetBoundObject(ISurveyObjectInternal* Object) override {
    object_ = Object;
    return S_OK;
  }
  HRESULT GetBoundObject(ISurveyObjectInternal** Object) override {
    return com::Ref<ISurveyObjectInternal>(object_.get()).CopyTo(Object);
  }

 private:
  com::Aggregated row_;
  com::Borrowed<ISurveyObjectInternal> object_;  // unbinds itself before it ends
};

using RowEx = BoundRow<CLSID_HostAggregatedObject2>;
using FeatureEx = BoundRow<CLSID_HostAggregatedObject>;

}  // namespace fieldstore
