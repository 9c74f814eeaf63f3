// A set of object IDs and the text by which queries use it: a short list of numbers, or a sub-select on rows
// that the set keeps in SDB_n_IDSetIDs.
//
//   SDB_OID IN (3,7,12)
//   SDB_OID IN (SELECT ID FROM SDB_1_IDSetIDs WHERE SetID = 5)
//
// The rows go with the set, so a sub-select is good as long as its set lives.
#pragma once

#include <set>

#include "com/object.h"
#include "fieldstore/internal.h"

namespace fieldstore {

class IDSet final : public com::Object<IDSet, IIDSet> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT Init(ISurveyDatasetInternal* dataset);
  void FinalRelease();

  const std::set<int32_t>& ids() const { return ids_; }

  // IIDSet
  HRESULT put_CacheSize(int32_t CacheSize) override;
  HRESULT get_CacheSize(int32_t* CacheSize) override;
  HRESULT get_QueryString(int32_t MaxStringSize, BSTR* QueryString) override;
  HRESULT get_IDs(IHostEnumIDs** IDs) override;
  HRESULT get_Count(int32_t* Count) override;
  HRESULT AddID(int32_t ID, VARIANT_BOOL* Success) override;
  HRESULT RemoveID(int32_t ID) override;
  HRESULT AddOIDsByFilter(ISurveyClass* Class, ISurveyObjectFilter* Filter) override;

 private:
  HRESULT Store();
  HRESULT TakeNumber();
  HRESULT WriteRows(const std::set<int32_t>& ids);
  HRESULT DeleteRows();
  std::u16string OwnRows() const;

  com::Ref<ISurveyDatasetInternal> dataset_;
  std::set<int32_t> ids_;
  int32_t cacheSize_ = -1;
  int32_t maxLength_ = -1, maxIDs_ = -1;

  int32_t number_ = -1;          // of the stored set; it has one from the first time on
  std::set<int32_t> unwritten_;  // added since the rows were written
  bool removed_ = false;         // some of the rows are no longer members
};

}  // namespace fieldstore
