/*
 * Opens a survey dataset, lists what it holds and handles version and rights questions, all
 * starting from the workspace's name. Open finds the dataset extension of the workspace and lets
 * it open the dataset by name. The lists skip that step: ListInto opens the workspace, a callback
 * reads rows from the system tables into a NameList, and the result is wrapped in an enumerator.
 * Grant and Revoke do open the dataset, because its ID is part of the table names, and then visit
 * its tables through ForEachTable.
 */
#include "fieldstore/names/survey_dataset_name.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/identifiers.h"
#include "common/sql.h"
#include "fieldstore/names/name_lists.h"
#include "fieldstore/tables/closed_datasets.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

// Reads what SaveItems writes; the base class has already read version, name and category from the
// stream.
HRESULT SurveyDatasetName::LoadItems(IStream* stream, int16_t version) {
  return com::ReadObject(stream, &workspaceName_);
}

HRESULT SurveyDatasetName::SaveItems(IStream* stream, bool clearDirty) {
  return com::WriteObject(stream, workspaceName_, clearDirty);
}

HRESULT SurveyDatasetName::Open(IUnknown** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  com::Ref<IHostWorkspace> workspace;
  if (!workspaceName_) return E_UNEXPECTED;
  RETURN_IF_FAILED(OpenWorkspace(workspaceName_, &workspace));
  const com::Ref<IHostWorkspaceExtensions> extensions = workspace.As<IHostWorkspaceExtensions>();
  // Also reached when OpenWorkspace succeeds but yields no workspace.
  if (!extensions) return E_UNEXPECTED;
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IUnknown> found;
  RETURN_IF_FAILED(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid));
  // The workspace keeps its extensions by class ID, and the dataset can only be opened through the
  // one found here.
  RETURN_IF_FAILED(extensions->FindExtension(clsid, found.Out()));
  const com::Ref<ISurveyDatasetExtension> extension = found.As<ISurveyDatasetExtension>();
  if (!extension) return E_UNEXPECTED;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(extension->OpenSurveyDataset(name_.get(), dataset.Out()));  // reports its failures
  return dataset.CopyTo(Object);
}

HRESULT SurveyDatasetName::get_Type(HostDatasetType* Type) {
  return com::Answer(hostDatasetSurveyContainer, Type);
}

HRESULT SurveyDatasetName::get_WorkspaceName(IHostWorkspaceName** WorkspaceName) {
  return workspaceName_.CopyTo(WorkspaceName);
}

HRESULT SurveyDatasetName::putref_WorkspaceName(IHostWorkspaceName* WorkspaceName) {
  return Change(&workspaceName_, com::Ref<IHostWorkspaceName>(WorkspaceName));
}

// ---- what the dataset holds, read from its tables

template <class List>
HRESULT SurveyDatasetName::ListInto(IHostEnumDatasetName** names, List list) {
  // Common frame of the three lists. The callback only appends to its NameList; the caller's
  // pointer stays null unless every step succeeds.
  if (!names) return E_POINTER;
  *names = nullptr;
  if (!workspaceName_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostWorkspace> workspace;
    NameList found;
    RETURN_IF_FAILED(OpenWorkspace(workspaceName_, &workspace));
    // Without a workspace the callback is skipped and the caller gets an empty enumerator with a
    // success code.
    if (workspace) RETURN_IF_FAILED(list(workspace.get(), &found));
    return EnumerateNames(std::move(found), names);
  });
}

HRESULT SurveyDatasetName::get_SurveyNames(VARIANT_BOOL GetDeletedSurveys,
                                           IHostEnumDatasetName** SurveyNames) {
  return ListInto(SurveyNames, [&](IHostWorkspace* workspace, NameList* names) -> HRESULT {
    const QualifiedName parts = ParseQualifiedTableName(workspace, name_, true);
    if (parts.name.empty()) return E_INVALIDARG;
    com::Ref<IHostRow> row;
    RETURN_IF_FAILED(FindSurveyDatasetRow(workspace, parts, &row));
    // A missing dataset is an error here, whereas get_SurveyClassNames answers it with an empty
    // list.
    if (!row) return E_SDB_DSNOTEXISTING;
    int32_t id = 0;
    RETURN_IF_FAILED(ReadInteger(row, SurveyDatasetsField::ID, &id));
    // Comes before the surveys are read, so a dataset that fails the check lists nothing.
    RETURN_IF_FAILED(CheckRelease(workspace, id));
    com::Ref<IHostTable> surveys;
    com::Ref<IHostCursor> rows;
    const HRESULT opened = OpenDatasetSystemTable(workspace, name_, table::Surveys, &surveys);
    // A dataset without this table simply has no surveys; other failures are passed on.
    if (FAILED(opened)) return opened == E_SDB_TABLENOTEXISTING ? S_OK : opened;
    // -1 marks surveys that lie directly in the dataset, which is why ListSurveys gets an empty
    // path. Those inside folders are listed by SurveyFolderName.
    std::u16string where = sql::Equals(u"SDB_PFID", -1);
    // The flag adds deleted surveys to the others and does not select them alone: with two live
    // surveys and one deleted, VARIANT_FALSE gives two names and VARIANT_TRUE three.
    if (!GetDeletedSurveys) where = sql::And(where, sql::Equals(u"SDB_IsDeleted", 0));
    RETURN_IF_FAILED(SearchRowsWhere(surveys, where, true, &rows));
    return ListSurveys(this, workspace, rows, {}, names);
  });
}

HRESULT SurveyDatasetName::get_SurveyClassNames(IHostEnumDatasetName** SurveyClassNames) {
  return ListInto(SurveyClassNames, [&](IHostWorkspace* workspace, NameList* names) -> HRESULT {
    com::Ref<IHostRow> row;
    com::Ref<IHostTable> classes;
    com::Ref<IHostCursor> rows;
    int32_t id = 0;
    RETURN_IF_FAILED(FindSurveyDatasetRow(workspace, ParseQualifiedTableName(workspace, name_, false), &row));
    // No row or no readable ID means no classes, not a failure.
    if (!row || FAILED(ReadInteger(row, SurveyDatasetsField::ID, &id))) return S_OK;
    RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, table::SurveyClasses, &classes));
    if (!classes) return S_OK;
    // The table serves the whole workspace, so the rows must be narrowed to this dataset's ID.
    RETURN_IF_FAILED(SearchRowsWhere(classes, sql::Equals(u"SDID", id), true, &rows));
    return ListClasses(this, workspace, rows, names);
  });
}

HRESULT SurveyDatasetName::get_SurveyFolderNames(IHostEnumDatasetName** SurveyFolderNames) {
  return ListInto(SurveyFolderNames, [&](IHostWorkspace* workspace, NameList* names) -> HRESULT {
    com::Ref<IHostTable> folders;
    com::Ref<IHostCursor> rows;
    const HRESULT opened = OpenDatasetSystemTable(workspace, name_, table::SurveyFolders, &folders);
    if (FAILED(opened)) return opened == E_SDB_TABLENOTEXISTING ? S_OK : opened;
    // Only the top folders, whose parent is -1; deeper ones come from the names of their parent
    // folders.
    RETURN_IF_FAILED(SearchRowsWhere(folders, sql::Equals(u"PFID", -1), true, &rows));
    return ListFolders(this, workspace, rows, {}, names);
  });
}

HRESULT SurveyDatasetName::get_SubsetNames(IHostEnumDatasetName** Names) {
  if (!Names) return E_POINTER;
  *Names = nullptr;
  if (!workspaceName_) return E_UNEXPECTED;
  com::Ref<IHostEnumDatasetName> classes, surveys, folders;
  // Each call opens the workspace for itself, and the first failure ends the whole listing. A
  // missing dataset passes the class list as empty and is then reported by get_SurveyNames.
  RETURN_IF_FAILED(get_SurveyClassNames(classes.Out()));
  RETURN_IF_FAILED(get_SurveyNames(VARIANT_FALSE, surveys.Out()));
  RETURN_IF_FAILED(get_SurveyFolderNames(folders.Out()));
  return com::Guard([&]() -> HRESULT {
    NameList all;
    // The order of this list is the order of the result: classes, surveys, folders. The plain
    // pointers stay valid because the three references above outlive the loop.
    for (IHostEnumDatasetName* part : {classes.get(), surveys.get(), folders.get()})
      RETURN_IF_FAILED(Append(part, &all));
    return EnumerateNames(std::move(all), Names);
  });
}

// ---- versions

// All tables of a dataset are registered together; this asks for one of them.
HRESULT SurveyDatasetName::RegisteredAsVersioned(bool* known, bool* registered) const {
  *known = false;
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(OpenWorkspace(workspaceName_, &workspace));
  // Not a versioned workspace: known stays false, and both callers then answer VARIANT_FALSE.
  if (!workspace.As<IHostVersionedWorkspace>()) return S_OK;
  *known = true;
  const com::Ref<IHostVersionedTables> tables = workspace.As<IHostVersionedTables>();
  // S_FALSE counts as success for the callers. It leaves registered untouched, so the value they
  // started with decides.
  if (!tables) return S_FALSE;
  std::u16string tableName;
  RETURN_IF_FAILED(GetDatasetTableName(workspace, name_, table::SPID, &tableName));
  com::Ref<IHostDatasetName> name;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFeatureClassName, &name));
  // The table is asked about through a name object, so it need not be opened here.
  RETURN_IF_FAILED(name->put_Name(com::String(tableName).get()));
  RETURN_IF_FAILED(name->putref_WorkspaceName(workspaceName_));
  VARIANT_BOOL answer = VARIANT_FALSE;
  RETURN_IF_FAILED(tables->IsRegisteredAsVersioned(name.As<IHostName>(), &answer));
  *registered = answer;
  return S_OK;
}

HRESULT SurveyDatasetName::CanRegisterAsVersioned(VARIANT_BOOL* Can) {
  if (!Can) return E_POINTER;
  *Can = VARIANT_FALSE;
  // Starting with false means that a versioned workspace without IHostVersionedTables gives
  // VARIANT_TRUE.
  bool known = false, registered = false;
  RETURN_IF_FAILED(RegisteredAsVersioned(&known, &registered));
  if (known && !registered) *Can = VARIANT_TRUE;
  return S_OK;
}

HRESULT SurveyDatasetName::CanUnregisterAsVersioned(VARIANT_BOOL* Can) {
  if (!Can) return E_POINTER;
  *Can = VARIANT_FALSE;
  // Starts with true, the reverse of CanRegisterAsVersioned, so that a workspace without
  // IHostVersionedTables gives VARIANT_TRUE here as well.
  bool known = false, registered = true;
  RETURN_IF_FAILED(RegisteredAsVersioned(&known, &registered));
  if (known && registered) *Can = VARIANT_TRUE;
  return S_OK;
}

// ---- rights, on all tables of the dataset

HRESULT SurveyDatasetName::get_Rights(int32_t* Rights) {
  if (!Rights) return E_POINTER;
  *Rights = 0;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostTable> relations;
  com::Ref<IHostName> name;
  RETURN_IF_FAILED(OpenWorkspace(workspaceName_, &workspace));
  if (!workspace) return E_FAIL;
  // The rights on this single table stand for those on the dataset, while Grant and Revoke go to
  // the tables one by one.
  RETURN_IF_FAILED(OpenDatasetSystemTable(workspace, name_, table::SM2SP, &relations));
  const com::Ref<IHostDataset> dataset = relations.As<IHostDataset>();
  if (!dataset || FAILED(dataset->GetFullName(name.Out()))) return E_FAIL;
  const com::Ref<IHostTableRights> rights = name.As<IHostTableRights>();
  return rights ? rights->get_Rights(Rights) : E_FAIL;
}

// Applies a call to the rights of each system table that belongs to the dataset alone, then to
// those of its classes. A failing apply does not stop the round, so later tables are still
// reached; failing to create a name or to list the classes does end it at once.
template <class Apply>
HRESULT SurveyDatasetName::ForEachTable(Apply apply) {
  com::Ref<IUnknown> opened;
  if (FAILED(Open(opened.Out()))) return E_FAIL;
  const com::Ref<ISurveyDataset> dataset = opened.As<ISurveyDataset>();
  int32_t id = 0;
  RETURN_IF_FAILED(dataset->get_ID(&id));
  HRESULT result = S_OK;
  auto add = [&](IHostTableRights* rights) {
    // A name without the rights interface counts as a failed table.
    const HRESULT applied = rights ? apply(rights) : E_FAIL;
    // Keeps the first failure. If the calls return S_OK, E_ACCESSDENIED, E_FAIL and S_OK, the
    // result is E_ACCESSDENIED, though all four were made.
    if (SUCCEEDED(result)) result = applied;
  };
  for (int32_t i = 0; i < table::Count; ++i) {
    // Workspace-wide tables are shared, so a change made for one dataset must not touch them.
    if (SystemTable(i).scope & kWorkspaceWide) continue;
    com::Ref<IHostDatasetName> name;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostFeatureClassName, &name));
    std::u16string tableName(kSystemPrefix);
    // ID 12 gives kSystemPrefix, then "12_", then the table's own name.
    tableName.append(sql::Number(id)).append(u"_").append(SystemTable(i).name);
    RETURN_IF_FAILED(name->putref_WorkspaceName(workspaceName_));
    RETURN_IF_FAILED(name->put_Name(com::String(tableName).get()));
    add(name.As<IHostTableRights>());
  }
  com::Ref<IHostEnumDatasetName> classes;
  RETURN_IF_FAILED(get_SurveyClassNames(classes.Out()));
  // Ends when the enumerator returns anything but S_OK or hands out no name.
  for (com::Ref<IHostDatasetName> name; classes->Next(name.Out()) == S_OK && name;) {
    // With the ID set, the class name can build its table name without opening dataset and class
    // again.
    if (const com::Ref<ISurveyClassNameInternal> className = name.As<ISurveyClassNameInternal>())
      className->SetDatasetID(id);
    add(name.As<IHostTableRights>());
  }
  return result;
}

HRESULT SurveyDatasetName::Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) {
  // Building the table names can throw, so the whole round runs inside the guard.
  return com::Guard([&] {
    return ForEachTable([&](IHostTableRights* rights) { return rights->Grant(UserName, Rights, WithGrant); });
  });
}

HRESULT SurveyDatasetName::Revoke(BSTR UserName, int32_t Rights) {
  return com::Guard([&] {
    return ForEachTable([&](IHostTableRights* rights) { return rights->Revoke(UserName, Rights); });
  });
}

}  // namespace fieldstore
