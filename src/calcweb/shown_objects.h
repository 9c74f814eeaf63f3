// Objects by their numbers, for the survey explorer.
#pragma once

#include <vector>

#include "calcweb/log/log_lines.h"
#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace calcweb {

// S_FALSE: some were left out, as they don't exist any more.
HRESULT DefineResultSet(ISurveyDataset* dataset, const std::vector<LogObject>& objects,
                        com::Ref<IMultiObjectResultSetDef>* definition);

}  // namespace calcweb
