// A search of one table, described by name and evaluated when asked.
#pragma once

#include "com/object.h"
#include "com/text.h"
#include "idl/host_workspace.h"

namespace geodb {

class QueryDef final : public com::Object<QueryDef, IHostQueryDef> {
 public:
  HRESULT FinalConstruct(IHostFeatureWorkspace* workspace) {
    workspace_ = workspace;
    return S_OK;
  }
  HRESULT put_SubFields(BSTR SubFields) override;
  HRESULT put_Tables(BSTR Tables) override;
  HRESULT put_WhereClause(BSTR WhereClause) override;
  HRESULT Evaluate(IHostCursor** Cursor) override;

 private:
  com::Ref<IHostFeatureWorkspace> workspace_;
  com::String subFields_, table_, clause_;
};

}  // namespace geodb
