// What extensions of a class hold: it leads to the class without keeping it alive.
#pragma once

#include "com/object.h"
#include "idl/fieldstore.h"

namespace fieldstore {

class SurveyClassHelper final : public com::Object<SurveyClassHelper, ISurveyClassHelper> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyClass* surveyClass) {
    class_.Set(surveyClass);
    return S_OK;
  }
  void Detach() { class_.Clear(); }  // the class ends

  HRESULT get_SurveyClass(ISurveyClass** SurveyClass) override {
    return com::Ref(class_.get()).CopyTo(SurveyClass);
  }

 private:
  com::WeakBack<ISurveyClass> class_;
};

}  // namespace fieldstore
