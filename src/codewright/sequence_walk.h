#pragma once

#include <algorithm>

#include "common/progress.h"
#include "idl/exchange_merger.h"
#include "idl/markwork.h"
#include "idl/survey_engine.h"
#include "idl/transfercore.h"

namespace codewright {

// Calls `pass` with the container's coordinates, measurements and codes, in the order of the file.
template <class Pass>
HRESULT WalkSequence(IDataObjectContainer* container, common::Progress* progress, Pass* pass) {
  const auto sequence = com::Query<IDataSequenceContainer>(container);
  int32_t count = 0;
  RETURN_IF_FAILED(sequence->get_Count(&count));
  RETURN_IF_FAILED(sequence->Reset());
  int64_t done = 0;  // what is made on the way doesn't count
  for (com::Ref<IDXDataObject> object; sequence->Next(object.Out()) == S_OK && object; ++done) {
    RETURN_IF_FAILED(progress->GoOn());
    progress->Show(static_cast<int>(100 * done / std::max(count, 1)));
    if (object.As<ISurveyCoordinate>()) {
      pass->OnCoordinate(object);
    } else if (object.As<IPolarMeasurement>()) {
      pass->OnSight(object);
    } else if (object.As<IOperationCodeData>()) {
      pass->OnCode(object);
    }
  }
  return S_OK;
}

}  // namespace codewright
