/*
 * Runs a merge from the public calls down to the survey. The public merge methods differ in the
 * steps they ask for and in whether they pass an operation code handler; they all end in Merge,
 * which checks its input, begins an edit, lets RunSteps do the work and ends the edit with its
 * result. The steps share one MergeRun, whose counts become the summary and whose `partly` flag
 * decides between S_OK and S_FALSE. A failure behind the first checks passes through Explain,
 * which logs it and keeps the error for the caller.
 */
#include "exchange_merger/merger.h"

#include "com/errors.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "exchange_merger/merge_features.h"
#include "exchange_merger/merge_measurements.h"
#include "os/numbers.h"

namespace exchange {
namespace {

template <class I>
HRESULT HandOut(const com::Ref<I>& object, I** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  // E_FAIL means that nothing was set; the caller's pointer is null by then and not left as it
  // was.
  return object ? object.CopyTo(out) : E_FAIL;
}

std::u16string Summary(const MergeCounts& counts) {
  const auto part = [](std::size_t count, const char16_t* what) { return os::Digits(count) + what; };
  const std::u16string added =
      part(counts.newPoints, u" new points, ") + part(counts.existingPoints, u" existing points, ") +
      part(counts.coordinates, u" coordinates, ") + part(counts.setups, u" setups, ") +
      part(counts.measurements, u" measurements, ") + part(counts.features, u" features.");
  if (counts.existingSetups + counts.existingFeatures == 0) return added;
  return added + u" " + part(counts.existingSetups, u" existing setups, ") +
         part(counts.existingMeasurements, u" existing measurements, ") +
         part(counts.existingFeatures, u" existing features.");
}

// Who is told that the import failed is sent to the log.
HRESULT Explain(HRESULT result, const common::FieldFileLog& log) {
  com::Ref<IErrorInfo> error;
  if (SUCCEEDED(result)) return result;
  // COM's GetErrorInfo takes the error object off the thread, so it is fetched before any logging
  // and put back below. Without that the caller would get the result code but no description.
  com::GetErrorInfo(&error);
  if (result == E_ABORT) {
    log.Information(u"The import was cancelled. Nothing of it is in the survey.");
  } else if (result == E_SDB_OBJECTREADONLY) {
    log.Error(u"The survey can't be changed: you don't hold its lock.");
  } else {
    const std::u16string reason = common::DescribeErrorInfo(error);
    log.Error(reason.empty() ? common::WithResult(u"The import failed.", result) : reason);
  }
  com::SetErrorInfo(error);
  return result;
}

}  // namespace

HRESULT Merger::get_LogFile(ILogFile** LogFile) { return HandOut(log_, LogFile); }
HRESULT Merger::get_ImportSettings(ISurveyImportSettings** Settings) { return HandOut(settings_, Settings); }
HRESULT Merger::get_DataObjectContainer(IDataObjectContainer** DataObjectContainer) {
  return HandOut(container_, DataObjectContainer);
}

HRESULT Merger::MergeDorovaVovere(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                                  VARIANT_BOOL UpdateExisting) {
  return Merge(Survey, nullptr, CancelTracker, UpdateExisting != VARIANT_FALSE, kCoordinates);
}
HRESULT Merger::MergeTacmoSetups(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                                 VARIANT_BOOL UpdateExisting) {
  // Points are still looked for or made here, but without their coordinates, as kCoordinates isn't
  // among the steps.
  return Merge(Survey, nullptr, CancelTracker, UpdateExisting != VARIANT_FALSE, kMeasurements);
}
HRESULT Merger::MergeSurveyFeatures(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                                    VARIANT_BOOL UpdateExisting) {
  return Merge(Survey, nullptr, CancelTracker, UpdateExisting != VARIANT_FALSE, kFeatures);
}
HRESULT Merger::MergeData(ISurvey* Survey, IOperationCodeHandler* OpCodeHandler,
                          IHostCancelTracker* CancelTracker, VARIANT_BOOL UpdateExisting) {
  return Merge(Survey, OpCodeHandler, CancelTracker, UpdateExisting != VARIANT_FALSE, kAll);
}

HRESULT Merger::Merge(ISurvey* survey, IOperationCodeHandler* handler, IHostCancelTracker* tracker,
                      bool update, uint32_t steps) {
  if (!survey || !tracker) return E_INVALIDARG;
  if (!container_ || !settings_) return E_UNEXPECTED;
  common::FieldFileLog log;
  log.Set(log_);
  const HRESULT result = com::Guard([&]() -> HRESULT {
    MergeRun run = {.container = container_.get(),
                    .settings = settings_.get(),
                    .survey = survey,
                    .log = log,
                    .tracker = tracker,
                    .update = update};
    com::Ref<IHostWorkspace> workspace;
    VARIANT_BOOL locked = VARIANT_TRUE;
    RETURN_IF_FAILED(survey->IsLocked(&locked));
    // Refused before the edit begins, so there is nothing to end or take back.
    if (locked) return E_SDB_OBJECTREADONLY;
    RETURN_IF_FAILED(survey->get_SurveyDataset(run.dataset.Out()));
    RETURN_IF_FAILED(survey->GetWorkspace(workspace.Out()));
    const auto edit = workspace.As<IHostWorkspaceEdit>();
    common::EditBracket bracket;
    RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
    PointMerge points(&run);
    FeatureMerge features(&run, points);
    // The result is kept and not returned at once, because an edit that was begun has to be ended
    // after a failed step too.
    HRESULT merged = com::Guard([&] { return RunSteps(&run, handler, steps, &points, &features); });
    // What ending the edit answers replaces the result of the steps. A merge whose steps went well
    // can therefore still fail here, and the code below goes by this answer.
    merged = common::EndWorkspaceEdit(edit, bracket, merged, retries_);
    if (FAILED(merged)) {
      features.DropNewClasses();
      return merged;
    }
    // One count above 0 is enough to skip this, and existing points count as well. Warn also sets
    // `partly`, so a merge that found nothing ends with S_FALSE.
    if (run.counts == MergeCounts()) run.Warn(u"Nothing of the file has come into the survey.");
    run.log.Information(Summary(run.counts));
    return run.partly ? S_FALSE : S_OK;
  });
  return Explain(result, log);
}

HRESULT Merger::RunSteps(MergeRun* run, IOperationCodeHandler* handler, uint32_t steps, PointMerge* points,
                         FeatureMerge* features) {
  // Without a handler a phase succeeds at once, which lets the calls without operation codes take
  // the same path as MergeData.
  const auto interpret = [&](voskSurveyObjectBuildPhase phase) {
    return handler ? handler->InterpretOperationCodes(container_, phase, run->tracker) : S_OK;
  };
  if (handler) RETURN_IF_FAILED(handler->putref_LogFile(log_));
  RETURN_IF_FAILED(interpret(voskSurveyBPSurveyObjects));
  run->Show(u"Reading points");
  RETURN_IF_FAILED(points->ReadNames());
  MeasurementMerge measurements(run, points);
  // Stands between ReadNames and Store: the names have to be known, and PointMerge gives the IDs
  // of names before its points are stored.
  if (steps & kMeasurements) RETURN_IF_FAILED(measurements.FindStored());
  RETURN_IF_FAILED(points->Store((steps & kCoordinates) != 0));
  if (steps & kMeasurements) RETURN_IF_FAILED(measurements.Store());
  // Points and measurements are stored by now, features aren't. The handler's last phase also
  // comes before features->Store.
  RETURN_IF_FAILED(interpret(voskSurveyBPSurveyObjectsGeometry));
  if (handler) RETURN_IF_FAILED(features->PlaceDataPoints());
  RETURN_IF_FAILED(interpret(voskSurveyBPSurveyFeatures));
  return steps & kFeatures ? features->Store() : S_OK;
}

}  // namespace exchange
