#pragma once

#include "transferdesk/collection/export_collection.h"

namespace transferdesk {

// Writes the survey of a filled definition into its file. Failures have been told to the user.
bool ExportSurvey(IDataExchangeDef* definition);

// What a finished collection comes to: the run, or a message why there was none.
bool ExportCollected(HRESULT collected, IDataExchangeDef* definition, const ExportCollection& collection);

}  // namespace transferdesk
