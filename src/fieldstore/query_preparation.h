// Turns a filter for survey objects into the host's filter.
#pragma once

#include "com/ref.h"
#include "fieldstore/internal.h"

// Hold `keepAlive` as long as the query filter: the condition may lead to its rows.
HRESULT PrepareSurveyClassQuery(ISurveyClass* surveyClass, ISurveyObjectFilter* filter,
                                com::Ref<IHostQueryFilter>* queryFilter, com::Ref<IIDSet>* keepAlive);
