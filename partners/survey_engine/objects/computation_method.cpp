/*
 * Runs the body of a computation and turns what it throws into a result code and a sentence on the
 * thread. The input is read first, under the same guard as the body, so that bad input is reported
 * in the same way as a failed computation.
 */
#include "survey_engine/objects/computation_method.h"

#include "common/errors.h"
#include "common/values/filled_text.h"
#include "os/text.h"
#include "survey_engine/resource_ids.h"

namespace survey_engine {

HRESULT ReportProblem(const CLSID& method, HRESULT result, std::u16string_view text) {
  return common::ReportErrorTextWithProgID(result, method, IComputationMethod::iid, text);
}

HRESULT RunComputation(const CLSID& method, IPointSetupContainer* setups, IStdDevPolarMeasurement* sights,
                       IStdDevInstrumentSetup* instruments, const std::function<HRESULT(Input*)>& body) {
  com::SetErrorInfo(nullptr);  // what stands there afterwards is about this computation
  // Both live outside the guarded part: a trouble carries just the numbers of its points, and
  // `input` is needed afterwards to turn them into names.
  std::optional<Trouble> trouble;
  Input input;
  const HRESULT result = com::Guard([&]() -> HRESULT {
    try {
      input.Read(setups, sights, instruments);
      return body(&input);
    } catch (const Trouble& found) {
      trouble = found;
      return IsIncomplete(found.problem) ? E_SCOMP_INCOMPLETE : E_FAIL;
    }
  });
  if (trouble && trouble->problem == Problem::kKernel && !trouble->detail.empty())
    return ReportProblem(method, result, os::FromUtf8(trouble->detail));
  if (trouble) {
    // The sentences are numbered in the order of `Problem`, so both lists have to change together.
    return ReportProblem(method, result,
                         common::FilledText(IDS_PROBLEM + static_cast<int>(trouble->problem),
                                            {input.NameOf(trouble->point), input.NamesOf(trouble->targets)}));
  }
  // GetErrorInfo takes the object off the thread, so one that is found has to be set again below.
  com::Ref<IErrorInfo> error;
  if (FAILED(result) && com::GetErrorInfo(&error) != S_OK)
    return ReportProblem(method, result, os::Text(IDS_FAILED));
  if (error) com::SetErrorInfo(error);
  return result;
}

}  // namespace survey_engine
