#pragma once

#include "com/object.h"
#include "idl/hubkit.h"

namespace hubkit {

// Takes texts to the system's category manager; keeps nothing itself.
class CategoryManager final : public com::Object<CategoryManager, ICatMgr> {
 public:
  HRESULT get_CategoryDescription(BSTR Catid, BSTR* Desc) override;
  HRESULT get_Objects(BSTR Catid, IEnumCatObject** Objects) override;
  HRESULT CreateCategory(BSTR Catid, BSTR Desc) override;
  HRESULT RegisterObject(BSTR Catid, BSTR Clsid) override;
  HRESULT UnregisterObject(BSTR Catid, BSTR Clsid) override;
};

}  // namespace hubkit
