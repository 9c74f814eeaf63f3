// A dataset that has its system tables and nothing else.
#pragma once

#include <array>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"
#include "geodb/testing/workspace.h"

using namespace fieldstore;

// Lets code that works on ISurveyDatasetInternal run against real tables without a whole dataset.
// Rows are put in with AddRow, and the code under test fetches the tables with GetSystemTable.
// Most other methods fail with E_NOTIMPL, so code that strays beyond the tables is noticed.
class DatasetTables final
    : public com::Object<DatasetTables, ISurveyDatasetInternal, ISurveyDatasetDeferredUpdates> {
 public:
  HRESULT FinalConstruct() {
    workspace_ = geodb::testing::NewWorkspace();
    // Starts at 0 and so creates the tables of the workspace, too, not only those of a dataset.
    // The first one that can't be created ends the construction with its error.
    for (int32_t i = 0; i < table::Count; ++i) {
      RETURN_IF_FAILED(CreateSystemTable(workspace_, Prefix(i), i, nullptr, {}, &tables_[i]));
    }
    return S_OK;
  }

  // Values in the order of the fields behind the first; returns the new row's ID.
  template <class... Values>
  int32_t AddRow(int32_t Table, const Values&... values) {
    com::Ref<IHostRowBuffer> buffer;
    EXPECT_EQ(tables_[Table]->CreateRowBuffer(buffer.Out()), S_OK);
    // The field number is raised before each use, so field 0, the row's ID, is left out. The
    // values are stored from left to right: AddRow(t, 5, 7) puts 5 into field 1 and 7 into field
    // 2. If the insertion gives no ID, -1 is returned.
    int32_t field = 0, id = -1;
    (com::ThrowIfFailed(buffer->put_Value(++field, com::Variant(values))), ...);
    EXPECT_EQ(InsertSystemRow(tables_[Table], buffer, &id), S_OK);
    return id;
  }
  // Owners whose relations are about to be deleted, see IsRelationDeletionRecorded.
  int32_t doomedOwner = -1;
  // Counts the calls of GetSystemTable, by which a test can tell whether a table was asked for at
  // all. AddRow goes to the tables directly and doesn't count.
  int searches = 0;

  IHostTable* GetSystemTable(int32_t Table) override {
    ++searches;
    // The caller gets a borrowed pointer, tables_ keeps the reference. The number isn't checked
    // and must be below table::Count.
    return tables_[Table];
  }
  // The same 1 that Prefix builds the table names with.
  int32_t GetID() override { return 1; }
  IHostWorkspace* GetWorkspace() override { return workspace_; }
  HRESULT GetSystemTableName(int32_t Table, BSTR* Name) override {
    // Uses the same prefix and name as the creation, so the name leads to the table that really
    // exists. The string from Prefix is a temporary that lives until CopyText is done.
    return com::CopyText(Prefix(Table).append(SystemTable(Table).name), Name);
  }
  // Only the object's ID is compared; class and role are ignored. With doomedOwner at -1 no object
  // with a real row ID is reported.
  HRESULT IsRelationDeletionRecorded(int32_t, int32_t ObjectID, int32_t, VARIANT_BOOL* IsRecorded) override {
    *IsRecorded = ObjectID == doomedOwner ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }

  // ---- the rest isn't there
  IHostTable* GetClassTable(int32_t) override { return nullptr; }
  HRESULT RenameClassTable(int32_t, voskSurveyObjectType, BSTR, IHostTable*) override { return E_NOTIMPL; }
  // No number can be drawn here; -1 tells it, as there is no HRESULT.
  int32_t NextUniqueID() override { return -1; }
  int32_t NextTimeTag() override { return -1; }
  IHostRowBuffer* GetPointIDRowBuffer() override { return nullptr; }
  HRESULT GetName(BSTR*) override { return E_NOTIMPL; }
  HRESULT IsInEditOperation() override { return E_NOTIMPL; }
  HRESULT BeginEditOperation(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT EndEditOperation(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT AbortEditOperation(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT GetClassObjectType(int32_t, voskSurveyObjectType*) override { return E_NOTIMPL; }
  HRESULT ObjectAdded(voskSurveyObjectType, ISurveyObject*, int32_t) override { return E_NOTIMPL; }
  HRESULT ObjectChanged(voskSurveyObjectType, ISurveyObject*, int32_t) override { return E_NOTIMPL; }
  HRESULT ObjectRemoved(voskSurveyObjectType, ISurveyObject*) override { return E_NOTIMPL; }
  HRESULT GetRelated(ISurveyObject*, int32_t, IEnumRelRows**) override { return E_NOTIMPL; }
  HRESULT GetRelatedByRelation(voskSurveyObjectType, IEnumIDPair*, int32_t, IRelRowsList**) override {
    return E_NOTIMPL;
  }
  HRESULT GetObject(int32_t, int32_t, ISurveyObject**) override { return E_NOTIMPL; }
  // Each row is said to exist, without a look into the tables. A test of what happens to missing
  // rows can't rely on this.
  bool HasRow(int32_t, int32_t) override { return true; }
  int32_t TakenBack() override { return 0; }
  HRESULT FindCachedObject(int32_t, int32_t, ISurveyObject**) override { return E_NOTIMPL; }
  void NoteName(ISurveyObject*) override {}
  HRESULT FetchObjects(IEnumIDPair*, IEnumSurveyObjectEdit*) override { return E_NOTIMPL; }
  HRESULT SurveyClassRelations(int32_t, int32_t, voskSurveyObjectType, IEnumSurveyClassRel**) override {
    return E_NOTIMPL;
  }
  HRESULT GetRoleDomain(int32_t, int32_t, int32_t, IRoleDomain**) override { return E_NOTIMPL; }
  HRESULT PutRoleDomain(int32_t, int32_t, int32_t, IRoleDomain*) override { return E_NOTIMPL; }
  HRESULT AddClassRelation(int32_t, int32_t, int32_t, IRoleDomain*) override { return E_NOTIMPL; }
  HRESULT RemoveClassRelation(int32_t, int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT IsRelated(int32_t, int32_t, int32_t, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT GetScalarRefID(IUnitbase*, int32_t*) override { return E_NOTIMPL; }
  HRESULT GetScalarRef(int32_t, IUnitbase**) override { return E_NOTIMPL; }
  HRESULT AllSurveysFree(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT GetMaxQueryLength(int32_t*) override { return E_NOTIMPL; }
  HRESULT GetMaxInListIDs(int32_t*) override { return E_NOTIMPL; }
  HRESULT RecordRelationDeletion(int32_t, int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT RecordObjectDeletion(voskSurveyObjectType, int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT RecordVertexUnlink(IHostFeature*, int32_t) override { return E_NOTIMPL; }
  HRESULT EndDeferredUpdates() override { return E_NOTIMPL; }
  HRESULT BeginDeferredUpdates() override { return E_NOTIMPL; }

 private:
  // Needs workspace_, so FinalConstruct sets that before it creates the first table. Tables
  // flagged kWorkspaceWide get the prefix of the workspace, the others that of dataset 1.
  std::u16string Prefix(int32_t Table) const {
    return SystemTable(Table).scope & kWorkspaceWide ? GetSystemTablePrefix(workspace_)
                                                     : GetDatasetTablePrefix(workspace_, {}, {}, 1);
  }

  // Declared before the tables, so that these are released first when the object goes.
  com::Ref<IHostWorkspace> workspace_;
  std::array<com::Ref<IHostTable>, table::Count> tables_;
};
