// The tables of a survey dataset and its rows in those of the workspace.
#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/closed_datasets.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/spatial_values.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

namespace {

// The scope is a set of flags, of which only this one is tested.
bool IsWorkspaceWide(int32_t Table) { return SystemTable(Table).scope & kWorkspaceWide; }

}  // namespace

HRESULT SurveyDataset::CreateStorage(IHostFields* surveyFields, std::u16string_view keyword,
                                     int32_t* datasetID) {
  // The order of the steps is fixed by what each one needs. The tables shared by the workspace
  // come first, since the dataset's row goes into one of them; storing that row yields the ID, the
  // ID gives the table prefix, and the prefix names the dataset's own tables.
  for (int32_t i = 0; i < table::Count; ++i)
    if (IsWorkspaceWide(i)) RETURN_IF_FAILED(OpenOrCreateTable(i, nullptr, {}));
  RETURN_IF_FAILED(CheckWorkspaceRelease());
  RETURN_IF_FAILED(RecordDataset(datasetID));
  tablePrefix_ = GetDatasetTablePrefix(workspace_, name_.database, name_.owner, *datasetID);
  for (int32_t i = 0; i < table::Count; ++i) {
    // Only the table of surveys takes the caller's fields; the others are made without. The
    // keyword applies to the dataset's own tables, not to the shared ones above.
    if (!IsWorkspaceWide(i))
      RETURN_IF_FAILED(OpenOrCreateTable(i, i == table::Surveys ? surveyFields : nullptr, keyword));
  }
  return InitSchemas(*datasetID);
}

// Everybody's tables on a server are made by its administrator.
HRESULT SurveyDataset::OpenOrCreateTable(int32_t Table, IHostFields* fields, std::u16string_view keyword) {
  // A table that is already there is kept, so the second dataset of a workspace finds the shared
  // tables made by the first.
  if (internal_.GetSystemTable(Table)) return S_OK;
  if (IsWorkspaceWide(Table) && IsRemoteWorkspace(workspace_)) return E_UNEXPECTED;
  const std::u16string prefix = IsWorkspaceWide(Table) ? GetSystemTablePrefix(workspace_) : tablePrefix_;
  return CreateSystemTable(workspace_, prefix, Table, fields, keyword, &tables_[Table]);
}

HRESULT SurveyDataset::CheckWorkspaceRelease() {
  IHostTable* const releases = internal_.GetSystemTable(table::ReleaseInfo);
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(releases, {}, &row));
  // A workspace that has a release must pass the check. An empty table means that none was
  // recorded yet, and the release of this code is written into it.
  if (row) return CheckRelease(workspace_, -1);
  const fieldstore::Release release;
  com::Ref<IHostRowBuffer> buffer;
  RETURN_IF_FAILED(releases->CreateRowBuffer(buffer.Out()));
  RETURN_IF_FAILED(PutInteger(buffer, ReleaseInfoField::Major, release.major));
  RETURN_IF_FAILED(PutInteger(buffer, ReleaseInfoField::Minor, release.minor));
  RETURN_IF_FAILED(PutInteger(buffer, ReleaseInfoField::Bugfix, release.bugfix));
  return InsertSystemRow(releases, buffer, nullptr);
}

HRESULT SurveyDataset::RecordDataset(int32_t* datasetID) {
  IHostTable* const datasets = internal_.GetSystemTable(table::SurveyDatasets);
  const fieldstore::Release release;
  com::Ref<IHostRowBuffer> buffer;
  RETURN_IF_FAILED(datasets->CreateRowBuffer(buffer.Out()));
  RETURN_IF_FAILED(PutInteger(buffer, SurveyDatasetsField::Major, release.major));
  RETURN_IF_FAILED(PutInteger(buffer, SurveyDatasetsField::Minor, release.minor));
  RETURN_IF_FAILED(PutInteger(buffer, SurveyDatasetsField::Bugfix, release.bugfix));
  RETURN_IF_FAILED(PutText(buffer, SurveyDatasetsField::Name, name_.name));
  RETURN_IF_FAILED(PutText(buffer, SurveyDatasetsField::Owner, name_.owner));
  RETURN_IF_FAILED(PutText(buffer, SurveyDatasetsField::DBName, name_.database));
  RETURN_IF_FAILED(PutExtent(buffer, SurveyDatasetsField::MinX, extent_));
  RETURN_IF_FAILED(PutSpatialReference(buffer, SurveyDatasetsField::SpatialRef, spatialReference_));
  // The ID of the new row becomes the number of the dataset, which the caller needs for the
  // prefix.
  return InsertSystemRow(datasets, buffer, datasetID);
}

HRESULT SurveyDataset::RemoveDatasetStorage(int32_t datasetID) {
  // Goes backwards, against the order of creation. Without a prefix the dataset's own tables can't
  // be named, as when creation failed before it got its ID, and the loop is skipped.
  for (int32_t i = table::Count - 1; i >= 0 && !tablePrefix_.empty(); --i) {
    if (IsWorkspaceWide(i)) continue;
    // Lets go of the dataset's own reference before the table is opened anew and deleted.
    tables_[i].Reset();
    com::Ref<IHostTable> hostTable;
    {
      const com::ExpectedFailure expected;
      // A table that doesn't open is passed over, so that storage that was created only in part
      // can be removed too.
      if (FAILED(OpenSystemTable(workspace_, tablePrefix_, i, &hostTable))) continue;
    }
    const com::Ref<IHostDataset> dataset = hostTable.As<IHostDataset>();
    if (!dataset) return E_UNEXPECTED;
    RETURN_IF_FAILED(dataset->Delete());
  }
  // A negative ID says that no row was recorded. Otherwise the rows that refer to the dataset go
  // first and its own row last, so a failure between them leaves no rows that point to a missing
  // dataset.
  if (datasetID >= 0) {
    for (const int32_t about : {table::SurveyClasses, table::SCConn, table::FCConn}) {
      RETURN_IF_FAILED(DeleteRowsWhere(internal_.GetSystemTable(about), sql::Equals(u"SDID", datasetID)));
    }
    RETURN_IF_FAILED(
        DeleteRowsWhere(internal_.GetSystemTable(table::SurveyDatasets), sql::Equals(u"ID", datasetID)));
  }
  // This drops the shared tables too, which the loop above left alone; they are released here, not
  // deleted.
  for (com::Ref<IHostTable>& hostTable : tables_) hostTable.Reset();
  return S_OK;
}

// The row is looked up by ID at each call, so the value comes from the table and not from a copy
// in the dataset.
HRESULT SurveyDataset::ReadDatasetValue(int32_t field, com::Variant* value) {
  return ReadRowValue(internal_.GetSystemTable(table::SurveyDatasets), field, sql::Equals(u"ID", id_), value);
}

HRESULT SurveyDataset::WriteDatasetValue(int32_t field, const VARIANT& value) {
  return ChangeRowWhere(workspace_, internal_.GetSystemTable(table::SurveyDatasets), sql::Equals(u"ID", id_),
                        [&](IHostRow* row) { return row->put_Value(field, value); });
}

}  // namespace fieldstore
