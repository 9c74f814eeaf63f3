// How the relations of an object are handed out. Enumerators keep the rows that they were made with: later
// edits don't reach them.
//
//   RelationRows rows;                                  the stored relations of an object
//   RETURN_IF_FAILED(ReadRelationRows(storedRows, role, &rows));
//   return EnumerateRelationData(std::move(rows), RelsData);
//
// gives them without the related objects, and with these:
//
//   auto parts = com::Make<SurveyObjectMap>();          may have some already
//   RETURN_IF_FAILED(LoadParts(dataset, rows, parts));
//   return EnumerateRelations(std::move(rows), parts, Rels);
#pragma once

#include <span>

#include "fieldstore/relations/internal_enumerators.h"

namespace fieldstore {

com::Ref<IEnumRelRows> EnumerateRelationRows(RelationRows rows);
// Those with the role; below 0: all.
HRESULT ReadRelationRows(IEnumRelRows* source, int32_t role, RelationRows* rows);

HRESULT EnumerateRelationData(RelationRows rows, IEnumRelData** data);
// Fetches the objects that `parts` hasn't, all together. Those that don't exist any more stay out.
HRESULT LoadParts(ISurveyDatasetInternal* dataset, std::span<const RelationRow> rows, SurveyObjectMap* parts);
// Relations whose object isn't among the parts are left out: a null object is the end for callers.
HRESULT EnumerateRelations(RelationRows rows, com::Ref<SurveyObjectMap> parts, IEnumRel** rels);

}  // namespace fieldstore
