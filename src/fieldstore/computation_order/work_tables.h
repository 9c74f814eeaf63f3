// The relations between a survey's computations and points, as the order of computations needs them. They are
// gathered by the database in three tables, which keep what the last analysis put there:
//
//   SDB_n_CompSeq              CompCID CompOID PointCID PointOID CompType   0: reads the point, 1: makes it
//   SDB_n_CompSeqPoints        PointCID PointOID Occur                      by how many it is made
//   SDB_n_CompSeqComputations  CompCID CompOID
//
// Only points that some computation reads are in there: others tie nothing together.
#pragma once

#include <vector>

#include "fieldstore/computation_order/dependency_graph.h"
#include "fieldstore/internal.h"

namespace fieldstore {

HRESULT GatherPointRelations(ISurveyDatasetInternal* dataset, int32_t surveyID);
HRESULT ReadPointRelations(ISurveyDatasetInternal* dataset, std::vector<PointRelation>* relations);
// Points that computations read and none produces.
HRESULT ReadDatumPoints(ISurveyDatasetInternal* dataset, std::vector<ObjectKey>* points);

}  // namespace fieldstore
