/*
 * Gives a workspace its survey datasets: it creates, lists and opens them, finds them by related
 * feature class, and passes the workspace's edit events on to those that are open. Opening goes
 * through open_datasets first, so a dataset that is already open is handed out again instead of
 * getting a second object. Init must come before the other calls and Shutdown ends their use,
 * since both set workspace_. After rows were changed from outside, ReadAgain drops what is kept in
 * memory, and links are read after that because they depend on the points.
 */
#include "fieldstore/dataset/survey_dataset_extension.h"

#include "com/answer.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/identifiers.h"
#include "common/sql.h"
#include "fieldstore/dataset/open_datasets.h"
#include "fieldstore/names/name_lists.h"
#include "fieldstore/relations/edit_check.h"
#include "fieldstore/relations/time_tags.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/tables/closed_datasets.h"
#include "fieldstore/tables/failures.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"
#include "os/resources.h"

namespace fieldstore {

namespace {

HRESULT Report(HRESULT result, int textID) {
  return common::ReportErrorWithProgID(result, CLSID_SurveyDatasetExtension, ISurveyDatasetExtension::iid,
                                       textID);
}

// Gives the known failures of opening a text of their own; others go to ReportComError with their
// code.
HRESULT ReportOpening(HRESULT result) {
  switch (result) {
    case E_SDB_DBVERSIONNOTSUPPORTED:
      return Report(result, IDS_DATASET_RELEASE);
    case E_SDB_DSNOTEXISTING:
      return Report(result, IDS_NO_DATASET);
    case E_SDB_NOACCESS:
      return Report(result, IDS_NO_ACCESS);
    default:
      return ReportComError(result, CLSID_SurveyDatasetExtension, ISurveyDatasetExtension::iid);
  }
}

// Like ReportOpening, but for creation: E_SDB_DBVERSIONNOTSUPPORTED is here about the workspace,
// there about the dataset, so the two can't share one table of texts.
HRESULT ReportCreation(HRESULT result) {
  switch (result) {
    case E_SDB_DUPLICATEOBJECTNAME:
      return Report(result, IDS_DATASET_EXISTS);
    case E_SDB_DBVERSIONNOTSUPPORTED:
      return Report(result, IDS_WORKSPACE_RELEASE);
    case E_SDB_INVALIDEXTENT:
      return Report(result, IDS_INVALID_DATASET_EXTENT);
    case E_SDB_INVALIDOBJECTNAME:
      return Report(result, IDS_INVALID_DATASET_NAME);
    case E_SDB_INVALIDSPATIALREF:
      return Report(result, IDS_INVALID_SPATIAL_REFERENCE);
    default:
      return ReportComError(result, CLSID_SurveyDatasetExtension, ISurveyDatasetExtension::iid);
  }
}

// Opens the recorded datasets one after the other; those that don't open are passed over.
class DatasetEnumerator final : public com::Object<DatasetEnumerator, IHostEnumDataset> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyDatasetExtension* extension, std::vector<int32_t> ids) {
    extension_ = com::Ref(extension);
    ids_ = std::move(ids);
    return S_OK;
  }

  HRESULT Next(IHostDataset** Dataset) override {
    if (!Dataset) return E_POINTER;
    *Dataset = nullptr;
    while (position_ < ids_.size()) {
      com::Ref<SurveyDataset> dataset;
      // The position moves on before the result is known, so a dataset that fails isn't tried
      // again. With IDs 4, 7 and 9, where 7 doesn't open, Next gives 4, then 9, then S_FALSE.
      // OpenByID also succeeds without a dataset when the row is gone, hence the test of the
      // pointer.
      if (SUCCEEDED(extension_->OpenByID(ids_[position_++], &dataset)) && dataset)
        return dataset.CopyTo(Dataset);
    }
    return S_FALSE;
  }
  HRESULT Reset() override {
    position_ = 0;
    return S_OK;
  }

 private:
  // Counted, because Next opens datasets through the extension long after the call that made the
  // enumerator.
  com::Ref<SurveyDatasetExtension> extension_;
  // IDs rather than datasets, so that each one is opened when it is asked for.
  std::vector<int32_t> ids_;
  std::size_t position_ = 0;
};

// Hands out a list of texts that was complete when the enumerator was made; Reset starts the same
// list again.
class TextEnumerator final : public com::Object<TextEnumerator, IHostEnumStrings> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(std::vector<std::u16string> texts) {
    texts_ = std::move(texts);
    return S_OK;
  }

  HRESULT Next(BSTR* Text) override {
    if (!Text) return E_POINTER;
    *Text = nullptr;
    // Past the last text the answer is S_FALSE and *Text stays null.
    return position_ < texts_.size() ? com::CopyText(texts_[position_++], Text) : S_FALSE;
  }
  HRESULT Reset() override {
    position_ = 0;
    return S_OK;
  }

 private:
  std::vector<std::u16string> texts_;
  std::size_t position_ = 0;
};

HRESULT EnumerateTexts(std::vector<std::u16string> texts, IHostEnumStrings** names) {
  com::Ref<TextEnumerator> enumerator;
  RETURN_IF_FAILED(com::Create(&enumerator, std::move(texts)));
  return enumerator.CopyTo(names);
}

// Calls `visit` with each row of a workspace-wide table; a table that isn't there has none.
template <class Visit>
HRESULT VisitRows(IHostWorkspace* workspace, int32_t Table, Visit visit) {
  com::Ref<IHostTable> hostTable;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, Table, &hostTable));
  if (!hostTable) return S_OK;
  return ForEachRowWhere(hostTable, {}, [&](IHostRow* row) {
    // Nothing comes back from `visit`, so it can't end the loop. A caller that must know of a
    // failure keeps it in a variable of its own, as get_SurveyDatasetNames does.
    visit(row);
    return S_OK;
  });
}

// The prefix of the tables that a row of SurveyDatasets or SurveyClasses stands for.
std::u16string PrefixOf(IHostWorkspace* workspace, IHostRow* row, int32_t database, int32_t owner,
                        int32_t datasetID) {
  std::u16string databaseName, ownerName;
  ReadText(row, database, &databaseName);
  ReadText(row, owner, &ownerName);
  return GetDatasetTablePrefix(workspace, databaseName, ownerName, datasetID);
}

// Builds the name from the row alone, without opening the dataset.
HRESULT NameOfDataset(IHostWorkspace* workspace, IHostRow* row, com::Ref<IHostName>* name) {
  QualifiedName parts;
  RETURN_IF_FAILED(ReadText(row, SurveyDatasetsField::Name, &parts.name));
  RETURN_IF_FAILED(ReadText(row, SurveyDatasetsField::DBName, &parts.database));
  RETURN_IF_FAILED(ReadText(row, SurveyDatasetsField::Owner, &parts.owner));
  return MakeSurveyDatasetName(workspace, QualifyTableName(workspace, parts, false), name);
}

// Lists the system tables that are dictionary tables, or those that aren't. Workspace-wide tables
// come once, the others once for each recorded dataset, under its own prefix: one workspace-wide
// table and two dataset tables in a workspace with three datasets give 1 + 3 * 2 = 7 names.
std::vector<std::u16string> SystemTableNames(IHostWorkspace* workspace, bool dictionary) {
  std::vector<std::u16string> names;
  auto add = [&](std::u16string_view prefix, bool workspaceWide) {
    for (int32_t i = 0; i < table::Count; ++i) {
      const TableSpec& spec = SystemTable(i);
      // The double negation turns a masked bit into a bool; a mask result such as 4 would
      // otherwise not equal true.
      if (!!(spec.scope & kWorkspaceWide) == workspaceWide && !!(spec.scope & kDictionary) == dictionary)
        names.push_back(std::u16string(prefix).append(spec.name));
    }
  };
  add(GetSystemTablePrefix(workspace), true);
  VisitRows(workspace, table::SurveyDatasets, [&](IHostRow* row) {
    int32_t id = 0;
    if (SUCCEEDED(ReadInteger(row, SurveyDatasetsField::ID, &id)))
      add(PrefixOf(workspace, row, SurveyDatasetsField::DBName, SurveyDatasetsField::Owner, id), false);
  });
  return names;
}

}  // namespace

// ---- the workspace's datasets

HRESULT SurveyDatasetExtension::CheckCall(const void* out, bool checkRelease) const {
  // The workspace comes first, then the pointer, and the release last because it has to be looked
  // up. Every failure returned from here has been reported already, so callers just pass it on.
  if (!workspace_) return Report(E_UNEXPECTED, IDS_UNEXPECTED);
  if (!out) return Report(E_POINTER, IDS_INVALID_POINTER);
  const HRESULT release = checkRelease ? CheckRelease(workspace_, -1) : S_OK;
  // Handled before ReportOpening, which would use the text about a dataset's release.
  if (release == E_SDB_DBVERSIONNOTSUPPORTED) return Report(release, IDS_WORKSPACE_RELEASE);
  return FAILED(release) ? ReportOpening(release) : S_OK;
}

// A local workspace gets its tables with its first dataset. A server must have them.
HRESULT SurveyDatasetExtension::get_Enabled(VARIANT_BOOL* Enabled) {
  if (!Enabled) return Report(E_POINTER, IDS_INVALID_POINTER);
  *Enabled = VARIANT_FALSE;
  // Without a workspace the answer is a plain VARIANT_FALSE and not a failure.
  if (!workspace_) return S_OK;
  if (IsRemoteWorkspace(workspace_)) {
    // The server is asked once and the answer kept, so tables that are added afterwards don't
    // change it for this object.
    if (!serverEnabled_) {
      const com::ExpectedFailure expected;
      com::Ref<IHostTable> datasets;
      // The result isn't needed: whether a table came back is the answer, and a failure to open it
      // is an expected outcome.
      OpenWorkspaceSystemTable(workspace_, table::SurveyDatasets, &datasets);
      serverEnabled_ = static_cast<bool>(datasets);
    }
    *Enabled = *serverEnabled_ ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  *Enabled = VARIANT_TRUE;
  return S_OK;
}

HRESULT SurveyDatasetExtension::get_SurveyDatasets(IHostEnumDataset** SurveyDatasets) {
  // The release isn't checked yet. A server workspace without survey tables has no release to
  // judge, and should give S_OK with a null enumerator; the check follows once the workspace is
  // known to be enabled.
  RETURN_IF_FAILED(CheckCall(SurveyDatasets, false));
  *SurveyDatasets = nullptr;
  VARIANT_BOOL enabled = VARIANT_FALSE;
  RETURN_IF_FAILED(get_Enabled(&enabled));
  if (!enabled) return S_OK;
  RETURN_IF_FAILED(CheckCall(SurveyDatasets, true));
  std::vector<int32_t> ids;
  // Collects just the IDs, so that no dataset is opened while the rows are being read.
  RETURN_IF_FAILED(VisitRows(workspace_, table::SurveyDatasets, [&](IHostRow* row) {
    int32_t id = 0;
    if (SUCCEEDED(ReadInteger(row, SurveyDatasetsField::ID, &id))) ids.push_back(id);
  }));
  com::Ref<DatasetEnumerator> datasets;
  RETURN_IF_FAILED(com::Create(&datasets, this, std::move(ids)));
  return datasets.CopyTo(SurveyDatasets);
}

HRESULT SurveyDatasetExtension::get_SurveyDatasetNames(IHostEnumDatasetName** SurveyDatasetNames) {
  RETURN_IF_FAILED(CheckCall(SurveyDatasetNames, false));
  *SurveyDatasetNames = nullptr;
  VARIANT_BOOL enabled = VARIANT_FALSE;
  RETURN_IF_FAILED(get_Enabled(&enabled));
  if (!enabled) return S_OK;
  RETURN_IF_FAILED(CheckCall(SurveyDatasetNames, true));
  return com::Guard([&]() -> HRESULT {
    NameList names;
    HRESULT result = S_OK;
    RETURN_IF_FAILED(VisitRows(workspace_, table::SurveyDatasets, [&](IHostRow* row) {
      com::Ref<IHostName> name;
      // Keeps the first failure: later rows are still visited but do nothing, and the call fails
      // as a whole instead of returning a shortened list.
      if (SUCCEEDED(result)) result = NameOfDataset(workspace_, row, &name);
      if (name) names.push_back(name.As<IHostDatasetName>());
    }));
    return FAILED(result) ? result : EnumerateNames(std::move(names), SurveyDatasetNames);
  });
}

HRESULT SurveyDatasetExtension::CreateSurveyDataset(BSTR Name, IHostSpatialReference* SpatialReference,
                                                    IHostEnvelope* Extent, IHostFields* SurveyFields,
                                                    BSTR ConfigKeyword, ISurveyDataset** Dataset) {
  RETURN_IF_FAILED(CheckCall(Dataset, false));
  *Dataset = nullptr;
  // Clears an error text left by an earlier call, which could otherwise be taken for one of this
  // creation.
  com::SetErrorInfo(nullptr);
  com::Ref<SurveyDataset> dataset;
  const HRESULT result = com::Guard([&] {
    return Create(com::View(Name), SpatialReference, Extent, SurveyFields, com::View(ConfigKeyword),
                  &dataset);
  });
  if (FAILED(result)) return ReportCreation(result);
  com::SetErrorInfo(nullptr);  // tables that weren't there yet
  return dataset.CopyTo(Dataset);
}

HRESULT SurveyDatasetExtension::Create(std::u16string_view name, IHostSpatialReference* spatialReference,
                                       IHostEnvelope* extent, IHostFields* surveyFields,
                                       std::u16string_view keyword, com::Ref<SurveyDataset>* dataset) {
  const QualifiedName parts = ParseQualifiedTableName(workspace_, name, true);
  if (parts.name.empty()) return E_SDB_INVALIDOBJECTNAME;
  // Looks among the open datasets before it reads the table; the row search below finds those that
  // are recorded but not open.
  if (open_datasets::Find(workspace_, parts)) return E_SDB_DUPLICATEOBJECTNAME;
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindSurveyDatasetRow(workspace_, parts, &row));
  if (row) return E_SDB_DUPLICATEOBJECTNAME;
  com::Ref<SurveyDataset> created;
  RETURN_IF_FAILED(com::Create(&created));
  RETURN_IF_FAILED(created->Create(workspace_, parts, spatialReference, extent, surveyFields, keyword));
  // Entered after creation has succeeded, so that Find can't hand out a dataset that is half made.
  open_datasets::Add(created);
  TellSession(created);
  *dataset = std::move(created);
  return S_OK;
}

HRESULT SurveyDatasetExtension::OpenSurveyDataset(BSTR Name, ISurveyDataset** Dataset) {
  RETURN_IF_FAILED(CheckCall(Dataset, true));
  *Dataset = nullptr;
  com::Ref<SurveyDataset> dataset;
  const HRESULT result = com::Guard([&] { return OpenByName(com::View(Name), &dataset); });
  return FAILED(result) ? ReportOpening(result) : dataset.CopyTo(Dataset);
}

HRESULT SurveyDatasetExtension::OpenByName(std::u16string_view name, com::Ref<SurveyDataset>* dataset) {
  const QualifiedName parts = ParseQualifiedTableName(workspace_, name, true);
  // An empty name after parsing can't name a dataset, and is refused before any table is read.
  if (parts.name.empty()) return E_INVALIDARG;
  *dataset = open_datasets::Find(workspace_, parts);
  if (*dataset) return S_OK;
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindSurveyDatasetRow(workspace_, parts, &row));
  // A name without a row is a failure here, whereas OpenByID takes a missing row as an empty
  // result.
  return row ? OpenFromRow(row, dataset) : E_SDB_DSNOTEXISTING;
}

// Finds an open dataset by ID or opens it from its row. The ID may come from a relation or a list
// that was read earlier, so the row can be gone by now.
HRESULT SurveyDatasetExtension::OpenByID(int32_t datasetID, com::Ref<SurveyDataset>* dataset) {
  if (!workspace_) return E_UNEXPECTED;
  *dataset = open_datasets::Find(workspace_, datasetID);
  if (*dataset) return S_OK;
  com::Ref<IHostTable> datasets;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace_, table::SurveyDatasets, &datasets));
  com::Ref<IHostRow> row;
  if (datasets) RETURN_IF_FAILED(FindFirstRowWhere(datasets, sql::Equals(u"ID", datasetID), &row));
  // Without a row the call succeeds and leaves *dataset null; callers must look at the pointer as
  // well as the result.
  return row ? OpenFromRow(row, dataset) : S_OK;
}

HRESULT SurveyDatasetExtension::OpenFromRow(IHostRow* row, com::Ref<SurveyDataset>* dataset) {
  int32_t id = 0;
  RETURN_IF_FAILED(ReadInteger(row, SurveyDatasetsField::ID, &id));
  *dataset = open_datasets::Find(workspace_, id);
  if (*dataset) return S_OK;
  com::Ref<SurveyDataset> opened;
  RETURN_IF_FAILED(com::Create(&opened));
  RETURN_IF_FAILED(opened->Open(workspace_, row));
  // Only after Open has succeeded, so a dataset that failed to open isn't found later.
  open_datasets::Add(opened);
  TellSession(opened);
  *dataset = std::move(opened);
  return S_OK;
}

// ---- related feature classes

HRESULT SurveyDatasetExtension::FindRelatedSurveyDataset(IHostFeatureClass* FeatureClass,
                                                         ISurveyDataset** Dataset) {
  RETURN_IF_FAILED(CheckCall(Dataset, true));
  *Dataset = nullptr;
  const com::Ref<IHostDataset> classDataset = com::Query<IHostDataset>(FeatureClass);
  if (!classDataset) return Report(E_INVALIDARG, IDS_INVALID_ARGUMENT);
  com::Ref<IHostWorkspace> classWorkspace;
  RETURN_IF_FAILED(classDataset->GetWorkspace(classWorkspace.Out()));
  // The relations are kept by class ID, which says nothing about classes of another workspace.
  if (!com::SameObject(classWorkspace, workspace_)) return Report(E_INVALIDARG, IDS_INVALID_ARGUMENT);
  int32_t classID = 0;
  if (FAILED(FeatureClass->get_ObjectClassID(&classID)) ||
      FAILED(com::Guard([&] { return LoadRelations(); })))
    return Report(E_UNEXPECTED, IDS_UNEXPECTED);
  const auto related = relations_->find(classID);
  // A class without a relation is no error: the answer is S_OK and a null dataset.
  if (related == relations_->end()) return S_OK;
  com::Ref<SurveyDataset> dataset;
  const HRESULT result = com::Guard([&] { return OpenByID(related->second, &dataset); });
  return FAILED(result) ? ReportOpening(result) : dataset.CopyTo(Dataset);
}

// Does the same as FindRelatedSurveyDataset for names, and opens neither the feature class nor the
// dataset. The relation gives the dataset's ID, and the row with that ID gives the name.
HRESULT SurveyDatasetExtension::FindRelatedSurveyDatasetName(IHostDatasetName* FeatureClassName,
                                                             IHostDatasetName** DatasetName) {
  RETURN_IF_FAILED(CheckCall(DatasetName, false));
  *DatasetName = nullptr;
  const com::Ref<IHostObjectClassName> className = com::Query<IHostObjectClassName>(FeatureClassName);
  if (!className) return Report(E_INVALIDARG, IDS_INVALID_ARGUMENT);
  RETURN_IF_FAILED(CheckCall(DatasetName, true));
  HostDatasetType type;
  int32_t classID = 0;
  com::Ref<IHostWorkspaceName> workspaceName;
  com::Ref<IHostWorkspace> workspace;
  if (FAILED(FeatureClassName->get_Type(&type))) return Report(E_UNEXPECTED, IDS_UNEXPECTED);
  // Having a class ID isn't enough, since the name of another kind of object class may have one
  // too; the relations are those of feature classes.
  if (type != hostDatasetFeatureClass) return Report(E_INVALIDARG, IDS_INVALID_ARGUMENT);
  if (FAILED(className->get_ObjectClassID(&classID)) ||
      FAILED(FeatureClassName->get_WorkspaceName(workspaceName.Out())) ||
      FAILED(OpenWorkspace(workspaceName, &workspace)))
    return Report(E_UNEXPECTED, IDS_UNEXPECTED);
  // The name may have been made anywhere, so its workspace is opened and compared by identity.
  if (!com::SameObject(workspace, workspace_)) return Report(E_INVALIDARG, IDS_INVALID_ARGUMENT);
  if (FAILED(com::Guard([&] { return LoadRelations(); }))) return Report(E_UNEXPECTED, IDS_UNEXPECTED);
  const auto related = relations_->find(classID);
  if (related == relations_->end()) return S_OK;

  com::Ref<IHostTable> datasets;
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace_, table::SurveyDatasets, &datasets));
  if (datasets) RETURN_IF_FAILED(FindFirstRowWhere(datasets, sql::Equals(u"ID", related->second), &row));
  // A relation whose dataset is no longer recorded is treated like no relation.
  if (!row) return S_OK;
  std::u16string database, owner;
  RETURN_IF_FAILED(ReadText(row, SurveyDatasetsField::DBName, &database));
  RETURN_IF_FAILED(ReadText(row, SurveyDatasetsField::Owner, &owner));
  // The row can be readable while the dataset's own tables can't be found. That is reported as
  // missing access, instead of giving out a name that wouldn't open.
  if (!DatasetTablesExist(workspace_, database, owner, related->second))
    return Report(E_SDB_NOACCESS, IDS_NO_ACCESS);
  com::Ref<IHostName> name;
  const HRESULT result = com::Guard([&] { return NameOfDataset(workspace_, row, &name); });
  if (FAILED(result))
    return ReportComError(result, CLSID_SurveyDatasetExtension, ISurveyDatasetExtension::iid);
  return name.As<IHostDatasetName>().CopyTo(DatasetName);
}

// ---- the workspace

HRESULT SurveyDatasetExtension::Init(IHostWorkspaceHelper* Helper) {
  if (!Helper) return E_POINTER;
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(Helper->get_Workspace(workspace.Out()));
  // The workspace keeps this object, so a counted reference back would keep both alive. The
  // pointer may be used until Shutdown.
  workspace_ = workspace.get();
  return S_OK;
}

// From here on the methods that test workspace_ fail or do nothing, and get_Enabled answers
// VARIANT_FALSE.
HRESULT SurveyDatasetExtension::Shutdown() {
  relations_.reset();
  workspace_ = nullptr;
  return S_OK;
}

HRESULT SurveyDatasetExtension::get_ExtensionName(BSTR* Name) {
  return com::CopyText(os::Text(IDS_SURVEY_DATABASE), Name);
}

HRESULT SurveyDatasetExtension::get_ExtensionIdentifier(IHostIdentifier** Identifier) {
  if (!Identifier) return E_POINTER;
  *Identifier = nullptr;
  com::Ref<IHostIdentifier> identifier;
  RETURN_IF_FAILED(common::CreateUID(CLSID_SurveyDatasetExtension, &identifier));
  return identifier.CopyTo(Identifier);
}

// Tables of relations and of the objects of survey classes.
HRESULT SurveyDatasetExtension::get_HiddenDatasetNames(HostDatasetType Type, IHostEnumStrings** Names) {
  if (!Names) return E_POINTER;
  *Names = nullptr;
  VARIANT_BOOL enabled = VARIANT_FALSE;
  if (!workspace_) return E_UNEXPECTED;
  RETURN_IF_FAILED(get_Enabled(&enabled));
  if (!enabled) return S_OK;
  return com::Guard([&]() -> HRESULT {
    std::vector<std::u16string> names;
    // For tables the list begins with the system tables that aren't dictionary tables;
    // get_SystemTableNames gives the others. A type that is neither table nor feature class gets
    // an empty list.
    if (Type == hostDatasetTable) names = SystemTableNames(workspace_, false);
    if (Type == hostDatasetTable || Type == hostDatasetFeatureClass) {
      VisitRows(workspace_, table::SurveyClasses, [&](IHostRow* row) {
        int32_t dataset = 0, objectType = 0;
        std::u16string name;
        // Survey classes with a feature type are listed when feature classes are asked for, the
        // others when tables are. A row that can't be read is left out.
        if (FAILED(ReadInteger(row, SurveyClassesField::SDID, &dataset)) ||
            FAILED(ReadInteger(row, SurveyClassesField::SOType, &objectType)) ||
            FAILED(ReadText(row, SurveyClassesField::Name, &name)) ||
            IsFeatureType(static_cast<voskSurveyObjectType>(objectType)) != (Type == hostDatasetFeatureClass))
          return;
        const std::u16string prefix =
            PrefixOf(workspace_, row, SurveyClassesField::DBName, SurveyClassesField::Owner, dataset);
        names.push_back(SurveyClassTableName(prefix, name));
      });
    }
    return EnumerateTexts(std::move(names), Names);
  });
}

HRESULT SurveyDatasetExtension::get_SystemTableNames(IHostEnumStrings** Names) {
  if (!Names) return E_POINTER;
  *Names = nullptr;
  VARIANT_BOOL enabled = VARIANT_FALSE;
  if (!workspace_) return E_UNEXPECTED;
  RETURN_IF_FAILED(get_Enabled(&enabled));
  if (!enabled) return S_OK;
  return com::Guard([&] { return EnumerateTexts(SystemTableNames(workspace_, true), Names); });
}

// ---- edit sessions

// A dataset that is opened during a session takes part in it from then on.
void SurveyDatasetExtension::TellSession(SurveyDataset* dataset) const {
  if (editing_) dataset->editSession().Start();
}

HRESULT SurveyDatasetExtension::EditingStarted(VARIANT_BOOL) {
  // A repeated start does nothing: EditSession::Start would clear the time tags that the running
  // session has counted so far.
  if (!workspace_ || editing_) return S_OK;
  // Set before the datasets are told, so that one opened in the meantime, which the list below
  // doesn't contain, is started by TellSession.
  editing_ = true;
  for (const com::Ref<SurveyDataset>& dataset : open_datasets::Of(workspace_)) dataset->editSession().Start();
  return S_OK;
}

// Calls one event method on the edits of each open dataset of the workspace. Of returns counted
// references, so the datasets stay open during the calls.
static HRESULT TellEdits(IHostWorkspace* workspace, void (OperationEdits::*event)()) {
  for (const com::Ref<SurveyDataset>& dataset : open_datasets::Of(workspace))
    (dataset->internal().edits().*event)();
  return S_OK;
}

// A transaction that is aborted takes along the session, and its open operation, that began in it.
HRESULT SurveyDatasetExtension::EditingStopped(VARIANT_BOOL Saved) {
  editing_ = false;
  if (!Saved) {
    // The order matters: first the old rows are forgotten and read again, then the open operation
    // is aborted, and last the links are built from points that are up to date.
    ReadAgain();
    TellEdits(workspace_, &OperationEdits::Abort);
    ReadLinksAgain();
  }
  // Comes last and also after a save, because it clears the unique IDs and time tags gathered
  // during the session.
  for (const com::Ref<SurveyDataset>& dataset : open_datasets::Of(workspace_)) dataset->editSession().Stop();
  return S_OK;
}

HRESULT SurveyDatasetExtension::OperationStarted() { return TellEdits(workspace_, &OperationEdits::Start); }
HRESULT SurveyDatasetExtension::OperationStopped() { return TellEdits(workspace_, &OperationEdits::Stop); }

// Also told of a transaction; an operation around that goes on.
HRESULT SurveyDatasetExtension::OperationAborted() {
  ReadAgain();
  const auto operations = com::Query<IHostWorkspaceEdit2>(workspace_);
  VARIANT_BOOL open = VARIANT_FALSE;
  // If the workspace can't tell whether an operation is open, none is assumed and the edits are
  // aborted. If one is open, its edits are kept, but rows and links are read again all the same.
  if (!operations || FAILED(operations->IsInEditOperation(&open)) || !open)
    TellEdits(workspace_, &OperationEdits::Abort);
  ReadLinksAgain();
  return S_OK;
}

HRESULT SurveyDatasetExtension::OperationUndone() {
  ReadAgain();
  // Lets each link cache try ReadUndone before it rebuilds everything.
  ReadLinksAgain(true);
  return S_OK;
}
// Redo changes rows behind the memory just as undo does, so the same steps serve both.
HRESULT SurveyDatasetExtension::OperationRedone() { return OperationUndone(); }

// Rows were changed behind the back of what is kept of them in memory.
void SurveyDatasetExtension::ReadAgain() {
  // Makes the next LoadRelations read the table even if its mark hasn't moved.
  relations_.reset();
  for (const com::Ref<SurveyDataset>& dataset : open_datasets::Of(workspace_))
    dataset->editSession().ReadAgain();
}

// They end where the points are, so points come first, with what is taken back in them.
void SurveyDatasetExtension::ReadLinksAgain(bool undone) {
  for (const com::Ref<SurveyDataset>& dataset : open_datasets::Of(workspace_)) {
    // After an undo, ReadUndone is tried and the full rebuild follows only if it fails. Otherwise
    // the test ends at !undone and the cache is rebuilt at once.
    if (!undone || FAILED(dataset->linkCache().ReadUndone())) dataset->linkCache().RebuildCache(nullptr);
  }
}

// Who edits a project of a shared workspace holds it, so its dataset is open.
HRESULT SurveyDatasetExtension::CheckEdits() {
  if (!workspace_) return S_OK;
  std::u16string text;
  const auto edit = com::Query<IHostWorkspaceEdit>(workspace_);
  // Checks one dataset within an edit of its own, so that the result for one isn't tied to the
  // edits of the next.
  const auto mend = [&](SurveyDataset& dataset) -> HRESULT {
    EditCheck check(dataset);
    common::EditBracket bracket;
    RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
    HRESULT result = check.Find();
    // Changes rows only where Find has found something that doesn't fit.
    if (SUCCEEDED(result) && !check.fits()) result = check.Mend();
    RETURN_IF_FAILED(common::EndWorkspaceEdit(edit, bracket, result));
    // Relies on fits() staying false after Mend: that is how a mended dataset gets here past this
    // line, to have its rows read again and its text added.
    if (check.fits()) return S_OK;
    ReadAgain();
    ReadLinksAgain();
    text += check.Text();
    return S_OK;
  };
  for (const com::Ref<SurveyDataset>& dataset : open_datasets::Of(workspace_))
    com::Guard([&] { return mend(*dataset); });  // one that fails doesn't silence the others
  // Texts from several datasets are joined into one report. A conflict is reported even though it
  // was mended, so the caller must not take this failure to mean that nothing was changed.
  return text.empty() ? S_OK
                      : common::ReportErrorTextWithProgID(HOST_E_EDITS_CONFLICT, CLSID_SurveyDatasetExtension,
                                                          IHostEditCheck::iid, text);
}

HRESULT SurveyDatasetExtension::BeforeSave() {
  // Shared by all datasets, so that however many had tags renewed, the rows are read again once,
  // after the loop.
  bool renewed = false;
  if (!workspace_) return S_OK;
  for (const com::Ref<SurveyDataset>& dataset : open_datasets::Of(workspace_))
    com::Guard([&] { return RenewTimeTags(*dataset, &renewed); });
  if (renewed) ReadAgain();
  return S_OK;
}

// A new feature class has no relation until RelateFeatureClass makes one, so there is nothing to
// do.
HRESULT SurveyDatasetExtension::DatasetCreated(IHostDataset* Dataset) { return S_OK; }

// Relations go by class ID, not by name, and stay valid.
HRESULT SurveyDatasetExtension::DatasetRenamed(IHostDataset* Dataset, BSTR OldName, BSTR NewName) {
  return S_OK;
}

// ---- release of the workspace's survey tables

HRESULT SurveyDatasetExtension::get_ReleaseFlag(VARIANT_BOOL* Flag) {
  return com::Answer(VARIANT_FALSE, Flag);
}

HRESULT SurveyDatasetExtension::get_IsCurrent(VARIANT_BOOL* IsCurrent) {
  if (!IsCurrent) return E_POINTER;
  // Needs the namespace: within a COM class the plain name Release finds the method of IUnknown.
  fieldstore::Release release;
  const HRESULT result = ReadReleaseInfo(workspace_, -1, &release);
  *IsCurrent = SUCCEEDED(result) && release == fieldstore::Release() ? VARIANT_TRUE : VARIANT_FALSE;
  // If the release can't be read, the caller gets both VARIANT_FALSE and the failure.
  return result;
}

namespace {

// Reads the release and picks the part that `part` points to, so the three getters share one way
// of reading. On failure *number is left as it was.
HRESULT ReadNumber(IHostWorkspace* workspace, int32_t Release::*part, int32_t* number) {
  if (!number) return E_POINTER;
  Release release;
  RETURN_IF_FAILED(ReadReleaseInfo(workspace, -1, &release));
  *number = release.*part;
  return S_OK;
}

}  // namespace

HRESULT SurveyDatasetExtension::get_MajorRelease(int32_t* Number) {
  // Before `::` the compiler looks for types and namespaces only, so Release means the struct here
  // even without fieldstore:: in front.
  return ReadNumber(workspace_, &Release::major, Number);
}
HRESULT SurveyDatasetExtension::get_MinorRelease(int32_t* Number) {
  return ReadNumber(workspace_, &Release::minor, Number);
}
HRESULT SurveyDatasetExtension::get_BugfixRelease(int32_t* Number) {
  return ReadNumber(workspace_, &Release::bugfix, Number);
}

HRESULT SurveyDatasetExtension::ReleaseAction() { return E_FAIL; }

HRESULT SurveyDatasetExtension::SurveyDatasetRelease(ISurveyDatasetName* DatasetName,
                                                     IHostRelease** Release) {
  return E_NOTIMPL;
}

}  // namespace fieldstore
