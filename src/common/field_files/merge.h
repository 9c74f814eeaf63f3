// The way of an import from the converter's container into the survey.
#pragma once

#include "common/field_files/converter_settings.h"

namespace common {

// A new typed set, already in the container: what is made in it later stands in the order of the file. It
// lies in the survey's spatial reference. What goes wrong is told to the log.
HRESULT AddTypedSet(const CLSID& clsid, std::u16string_view className, ISurvey* survey,
                    IDataObjectContainer* container, const FieldFileLog& log,
                    com::Ref<IDXDataObjectSet>* set);

// `converter` answers ISurveyImportSettings; `handler` may be null. The result is that of the import.
HRESULT MergeContainer(IDataObjectContainer* container, ISurveyImportSettings* converter,
                       const FieldFileLog& log, ISurvey* survey, IOperationCodeHandler* handler,
                       IHostCancelTracker* tracker, VARIANT_BOOL updateExisting);

}  // namespace common
