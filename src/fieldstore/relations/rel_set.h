// Relations that a client puts together for IRelsEdit::AddRels, which checks them.
#pragma once

#include <vector>

#include "com/errors.h"
#include "com/object.h"
#include "idl/fieldstore.h"

namespace fieldstore {

class RelSet final : public com::Object<RelSet, IRelSet, com::ReportsErrors<>> {
 public:
  // IRelSet. `NextRel` ends with a null object and S_OK, `NextRelData` with S_FALSE.
  HRESULT AddRel(ISurveyObject* Object, int32_t Role, VARIANT_BOOL Active) override;
  HRESULT NextRel(ISurveyObject** Object, int32_t* Role, VARIANT_BOOL* Active) override;
  HRESULT NextRelData(int32_t* ObjectID, int32_t* ClassID, int32_t* Role, VARIANT_BOOL* Active) override;
  HRESULT Reset() override;

 private:
  struct Item {
    com::Ref<ISurveyObject> object;
    int32_t role = -1;
    VARIANT_BOOL active = VARIANT_TRUE;
  };
  std::vector<Item> items_;
  std::size_t next_ = 0;
};

}  // namespace fieldstore
