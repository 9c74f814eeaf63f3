// The survey objects of a class that pass a filter.
#pragma once

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"

namespace fieldstore {

class ClassSearchCursor final
    : public com::Object<ClassSearchCursor, IEnumSurveyObject, com::ReportsErrors<>> {
 public:
  static constexpr bool kAggregatable = false;
  // With `recycling` one object stands for row after row; it is only good until the next one is asked for.
  // `among`: only those selected objects.
  HRESULT FinalConstruct(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, bool recycling,
                         IHostSelectionSet* among = nullptr);

  HRESULT Next(ISurveyObject** Object) override;
  HRESULT Reset() override;

 private:
  HRESULT Read(com::Ref<ISurveyObject>* object);

  com::Ref<ISurveyClassInternal> class_;
  com::Ref<IHostTable> table_;
  com::Ref<IHostSelectionSet> among_;
  com::Ref<IHostQueryFilter> query_;
  com::Ref<IIDSet> keepAlive_;
  bool recycling_ = false;
  com::Ref<IHostCursor> rows_;        // opened by the first `Next`
  com::Ref<ISurveyObject> recycled_;  // so that the next row finds it
  HRESULT status_ = S_OK;             // of all calls after the last object or a failure
};

}  // namespace fieldstore
