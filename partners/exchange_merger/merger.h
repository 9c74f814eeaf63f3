/*
 * Takes a log, import settings and a container from its client and merges the container into a
 * survey on request. What was set stays for later calls; without a container or settings a merge
 * answers E_UNEXPECTED. The public merge methods turn their names into a choice of steps for the
 * private Merge, which does the shared checks and calls RunSteps within its edit.
 */
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "exchange_merger/merge_run.h"
#include "idl/exchange_merger.h"

namespace exchange {

// Declaring these is enough, as RunSteps takes them by pointer; users of this header don't need
// theirs.
class FeatureMerge;
class PointMerge;

// Writes the data objects of a container into a survey: points with their coordinates, measurements, setups
// and features, all in one operation that a failure takes back.
class Merger final : public com::Object<Merger, IKVDataExchangeMerger> {
 public:
  HRESULT get_LogFile(ILogFile** LogFile) override;
  HRESULT putref_LogFile(ILogFile* LogFile) override {
    log_ = com::Ref(LogFile);
    return S_OK;
  }
  HRESULT get_ImportSettings(ISurveyImportSettings** Settings) override;
  HRESULT putref_ImportSettings(ISurveyImportSettings* ImportSettings) override {
    settings_ = com::Ref(ImportSettings);
    return S_OK;
  }
  HRESULT get_DataObjectContainer(IDataObjectContainer** DataObjectContainer) override;
  HRESULT putref_DataObjectContainer(IDataObjectContainer* DataObjectContainer) override {
    container_ = com::Ref(DataObjectContainer);
    return S_OK;
  }
  HRESULT MergeDorovaVovere(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                            VARIANT_BOOL UpdateExisting) override;
  HRESULT MergeTacmoSetups(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                           VARIANT_BOOL UpdateExisting) override;
  HRESULT MergeSurveyFeatures(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                              VARIANT_BOOL UpdateExisting) override;
  HRESULT MergeData(ISurvey* Survey, IOperationCodeHandler* OpCodeHandler, IHostCancelTracker* CancelTracker,
                    VARIANT_BOOL UpdateExisting) override;
  HRESULT RetrieveData(ISurveyObjectSet*, IOperationCodeHandler*, IHostCancelTracker*) override {
    return E_NOTIMPL;
  }
  HRESULT put_PreferredDataMergeMode(voskSurveyDXPreferredDataMergeMode PreferredDataMergeMode) override {
    mode_ = PreferredDataMergeMode;
    return S_OK;
  }
  HRESULT get_PreferredDataMergeMode(voskSurveyDXPreferredDataMergeMode* PreferredDataMergeMode) override {
    return com::Answer(mode_, PreferredDataMergeMode);
  }
  HRESULT put_ReconcileRetries(int32_t ReconcileRetries) override {
    retries_ = ReconcileRetries;
    return S_OK;
  }
  HRESULT get_ReconcileRetries(int32_t* ReconcileRetries) override {
    return com::Answer(retries_, ReconcileRetries);
  }

 private:
  // Bits that can be joined: kAll is 1 + 2 + 4. RunSteps tests them one at a time. Points have no
  // bit of their own: they are read and stored whatever is asked for, and kCoordinates decides
  // whether their coordinates come along.
  enum Steps : uint32_t { kCoordinates = 1, kMeasurements = 2, kFeatures = 4, kAll = 7 };
  HRESULT Merge(ISurvey* survey, IOperationCodeHandler* handler, IHostCancelTracker* tracker, bool update,
                uint32_t steps);
  // Has to run inside the edit that Merge has begun. It returns at the first failure and leaves
  // ending the edit to Merge.
  HRESULT RunSteps(MergeRun* run, IOperationCodeHandler* handler, uint32_t steps, PointMerge* points,
                   FeatureMerge* features);

  com::Ref<ILogFile> log_;
  com::Ref<ISurveyImportSettings> settings_;
  com::Ref<IDataObjectContainer> container_;
  voskSurveyDXPreferredDataMergeMode mode_ = voskSurveyDXUseTransactions;  // changes nothing
  // Handed to EndWorkspaceEdit when a merge ends; the setter takes it without checking its range.
  int32_t retries_ = 0;
};

}  // namespace exchange
