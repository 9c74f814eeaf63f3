// A set of object IDs and the text by which queries use it: a short list of numbers, or a sub-select on rows
// that the set keeps in SDB_n_IDSetIDs.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

// The registry's record of a set.
struct IDSetEntry {
  com::Borrowed<IDSet> set;
  int32_t count = 0;
};

class IDSet final : public com::Object<IDSet, IIDSetInternal> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT Init(ISurveyDatasetInternal* dataset);
  void FinalRelease();

  // IIDSetInternal
  HRESULT put_CacheSize(int32_t CacheSize) override;
  HRESULT get_CacheSize(int32_t* CacheSize) override;
  HRESULT get_QueryString(int32_t MaxStringSize, BSTR* QueryString) override;
  HRESULT get_IDs(IHostEnumIDs** IDs) override;
  HRESULT get_Count(int32_t* Count) override;
  HRESULT AddID(int32_t ID, VARIANT_BOOL* Success) override;
  HRESULT RemoveID(int32_t ID) override;
  HRESULT AddOIDsByFilter(ISurveyClass* Class, ISurveyObjectFilter* Filter) override;
  HRESULT AddSystemTableIDs(int32_t Table, int32_t Field, BSTR Where) override;
  HRESULT ReportUsage(IDSetEntry* Entry) override;
  HRESULT BuildQueryString(int32_t Size, int32_t MaxIDs, BSTR* Text, int32_t* Chunk) override;
  HRESULT Shutdown() override;
};
