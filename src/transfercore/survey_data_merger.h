/*
 * Declares the COM object that gathers survey objects and then stores them in one go. AddObject
 * gives each object an ID, Merge does the storing, and GetErrorInfo tells afterwards how much of
 * it failed. The entries, the log and the error count live in the object and are shared by these
 * calls.
 */
#pragma once

#include "com/errors.h"
#include "idl/transfercore.h"
#include "transfercore/key_matching.h"

struct IStoreSurveyObjects;

namespace transfercore {

// Stores many objects of one class and survey at once; those that the survey has already aren't made again.
class SurveyDataMerger final
    : public com::Object<SurveyDataMerger, ISurveyDataMerger, com::ReportsErrors<ISurveyDataMerger>> {
 public:
  HRESULT get_SurveyClass(ISurveyClass** SurveyClass) override;
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_LogFile(ILogFile** LogFile) override;
  HRESULT putref_LogFile(ILogFile* LogFile) override {
    log_ = com::Ref(LogFile);
    return S_OK;
  }
  HRESULT AddObject(ISurveyObject* Object, int32_t* ID) override;
  HRESULT GetObjectByIndex(int32_t Index, ISurveyObject** Object) override;
  HRESULT GetObjectByID(int32_t ID, ISurveyObject** Object) override;
  HRESULT Merge(VARIANT_BOOL UpdateExisting, VARIANT_BOOL ManageGeometry,
                IHostCancelTracker* CancelTracker) override;
  HRESULT GetErrorInfo(int32_t* pErrorCount, BSTR* ErrorInfo) override;

 private:
  HRESULT StoreEntries(bool update, bool manageGeometry, common::Progress* progress,
                       IStoreSurveyObjects* store, ISurveyObjectSketch* sketch);
  HRESULT StoreNew(const MergeEntry& entry, std::size_t place, bool manageGeometry,
                   IStoreSurveyObjects* store);
  void Report(ISurveyObject* object, std::size_t place);

  // An ID is a place, so entries must keep their order and none may be erased once its ID is given
  // out. If place 0 were erased, ID 2 would be out of range or mean another object.
  std::vector<MergeEntry> entries_;  // the ID of an entry is its place + 1
  com::Ref<ISurveyClass> class_;
  com::Ref<ISurvey> survey_;
  com::Ref<ILogFile> log_;
  int32_t errors_ = 0;
};

}  // namespace transfercore
