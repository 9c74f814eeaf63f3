/*
 * Lets the database work out which computations and points of a survey are tied together, and
 * reads the outcome into vectors. GatherPointRelations has to run first: it replaces the rows of
 * the work tables, and the two readers take whatever is there. The helpers throw when a call
 * fails, and com::Guard in the public functions turns that into an HRESULT.
 */
#include "fieldstore/computation_order/work_tables.h"

#include "com/variant.h"
#include "common/sql.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

std::u16string TableName(ISurveyDatasetInternal* dataset, int32_t Table) {
  com::String name;
  com::ThrowIfFailed(dataset->GetSystemTableName(Table, name.Out()));
  return name.str();
}

// Replaces the rows of a work table.
void Fill(ISurveyDatasetInternal* dataset, int32_t Table, std::u16string_view fields,
          std::u16string_view rows) {
  IHostWorkspace* const workspace = dataset->GetWorkspace();
  if (!workspace) throw com::Failure(E_FAIL);
  const std::u16string name = TableName(dataset, Table);
  // Without this, relations gathered earlier would be mixed with the new ones.
  com::ThrowIfFailed(workspace->ExecuteSQL(com::String(u"DELETE FROM " + name).get()));
  std::u16string statement = u"INSERT INTO " + name;
  statement.append(u" (").append(fields).append(u") ").append(rows);
  com::ThrowIfFailed(workspace->ExecuteSQL(com::String(statement).get()));
}

// Calls `read` with the integers of each row.
template <std::size_t count, class Read>
HRESULT ReadIntegers(ISurveyDatasetInternal* dataset, int32_t Table, std::u16string_view where, Read read) {
  return ForEachRowWhere(dataset->GetSystemTable(Table), where, [&](IHostRow* row) {
    int32_t values[count];
    for (std::size_t i = 0; i < count; ++i) {
      // Read by position: `count` covers the first columns of the table, so their order there
      // matters.
      RETURN_IF_FAILED(ReadInteger(row, static_cast<int32_t>(i), &values[i]));
    }
    read(values);
    return S_OK;
  });
}

}  // namespace

HRESULT GatherPointRelations(ISurveyDatasetInternal* dataset, int32_t surveyID) {
  return com::Guard([&] {
    const std::u16string relations = TableName(dataset, table::CO2SP);
    const std::u16string gathered = TableName(dataset, table::CompSeq);
    // Relations may outlive the class of their points.
    const std::u16string pointClasses =
        u"SELECT ID FROM " + TableName(dataset, table::SurveyClasses) + u" WHERE " +
        sql::And(sql::Equals(u"SDID", dataset->GetID()), sql::Equals(u"SOType", voskSurveySOSurveyPoint));
    // Used twice below, so a point that only an inactive relation reads doesn't count as read.
    const std::u16string active =
        sql::And(sql::Equals(u"SurveyID", surveyID), sql::Equals(u"PartActive", VARIANT_TRUE),
                 sql::InList(u"PartCID", pointClasses));
    const std::u16string input = sql::Number(voskSurveyPointRoleInput);
    const std::u16string output = sql::Number(voskSurveyPointRoleOutput);
    const std::u16string reads = u"PartRole >= " + input + u" AND PartRole < " + output;
    const std::u16string any =
        u"PartRole >= " + input + u" AND PartRole <= " + sql::Number(voskSurveyPointRoleMax);
    // With A: P1 -> P2 and B: P2 -> P3, nobody reads P3 and its row is left out. What remains is
    // A, P1, 0 and A, P2, 1 and B, P2, 0. The CASE need not look for roles below input, as `any`
    // has excluded them.
    Fill(dataset, table::CompSeq, u"CompCID, CompOID, PointCID, PointOID, CompType",
         u"SELECT CompCID, CompOID, PartCID, PartOID, CASE WHEN PartRole < " + output +
             u" THEN 0 ELSE 1 END FROM " + relations + u" WHERE " + sql::And(active, any) +
             u" AND (PartCID, PartOID) IN (SELECT PartCID, PartOID FROM " + relations + u" WHERE " +
             sql::And(active, reads) + u") ORDER BY PartCID, ObjectID");
    // This table and the next are made from the rows just gathered, so they must be filled after
    // them. A read counts 0 and an output 1, so the sum is the number of outputs: 0 for P1 and 1
    // for P2 in the example above.
    Fill(dataset, table::CompSeqPoints, u"PointCID, PointOID, Occur",
         u"SELECT PointCID, PointOID, SUM(CompType) FROM " + gathered + u" GROUP BY PointCID, PointOID");
    Fill(dataset, table::CompSeqComputations, u"CompCID, CompOID",
         u"SELECT DISTINCT CompCID, CompOID FROM " + gathered);
  });
}

HRESULT ReadPointRelations(ISurveyDatasetInternal* dataset, std::vector<PointRelation>* relations) {
  return com::Guard([&] {
    return ReadIntegers<5>(dataset, table::CompSeq, {}, [&](const int32_t(&values)[5]) {
      // Appended: what the vector already holds stays in it.
      relations->push_back({{values[CompSeqField::CompCID], values[CompSeqField::CompOID]},
                            {values[CompSeqField::PointCID], values[CompSeqField::PointOID]},
                            values[CompSeqField::CompType] != 0});
    });
  });
}

HRESULT ReadDatumPoints(ISurveyDatasetInternal* dataset, std::vector<ObjectKey>* points) {
  return com::Guard([&] {
    // Each gathered point has a relation that reads it, so a sum of 0 means read but not made, as
    // with P1 above.
    return ReadIntegers<2>(dataset, table::CompSeqPoints, sql::Equals(u"Occur", 0),
                           [&](const int32_t(&values)[2]) {
                             points->push_back({values[0], values[1]});
                           });
  });
}

}  // namespace fieldstore
