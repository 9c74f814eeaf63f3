// Turns a filter for survey objects into the host's filter.
#pragma once

#include "com/ref.h"
#include "fieldstore/internal.h"

namespace fieldstore {

// Hold `keepAlive` as long as the query filter: the condition may lead to its rows. It is null when the
// filter names no surveys. Without `filter` the query takes all objects.
HRESULT PrepareSurveyClassQuery(ISurveyClass* surveyClass, ISurveyObjectFilter* filter,
                                com::Ref<IHostQueryFilter>* queryFilter, com::Ref<IIDSet>* keepAlive);
// For a query that is run later than it was prepared, or again: an aborted transaction takes the rows of its
// ID set along. They come back under their number, so the condition holds.
HRESULT RestoreIDSetRows(IIDSet* keepAlive);

}  // namespace fieldstore
