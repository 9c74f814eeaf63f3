// A survey dataset: the object through which everything of the survey database reaches its workspace.
//
//   workspace ── SurveyDatasetExtension ── SurveyDataset      one live object for each open dataset
//     registries        one live class, folder and survey for each ID; classes, their relations and units
//     internal          ISurveyDatasetInternal: tables, numbers, lookups
//     editSession       what is read again after undo and redo
//     graph             relations of objects, kept in memory
//     containers        surveys, folders, classes and points found by clients
//     surveyExtensions  extensions that every survey gets
//     deferredUpdates   deletions collected while surveys are deleted
//     linkCache, classRelations    feature vertices linked to points
//     versioning, metadata
//
// The parts are members with interfaces of their own (com::Face), so a query on the dataset leads to them.
// They reach each other through the dataset. Whoever is outside holds a `Ref` on the dataset; the dataset
// holds none on its classes, folders, surveys and objects.
#pragma once

#include <array>

#include "com/errors.h"
#include "com/variant.h"
#include "fieldstore/classes/schema.h"
#include "fieldstore/dataset/dataset_containers.h"
#include "fieldstore/dataset/dataset_internal.h"
#include "fieldstore/dataset/dataset_metadata.h"
#include "fieldstore/dataset/dataset_versioning.h"
#include "fieldstore/dataset/edit_session.h"
#include "fieldstore/links/feature_class_relations.h"
#include "fieldstore/links/link_cache.h"
#include "fieldstore/relations/relation_graph.h"
#include "fieldstore/surveys/dataset_registries.h"
#include "fieldstore/surveys/deferred_updates.h"
#include "fieldstore/surveys/survey_extensions.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"
#include "idl/host_geometry.h"

namespace fieldstore {

class DatasetCache;
class ObjectCache;

class SurveyDataset final : public com::Object<SurveyDataset, ISurveyDataset, IHostSpatialDataset,
                                               IHostSchemaLock, com::ReportsErrors<ISurveyDataset>> {
 public:
  static constexpr bool kAggregatable = false;

  // ---- by the workspace extension, once
  HRESULT Open(IHostWorkspace* workspace, IHostRow* datasetRow);
  HRESULT Create(IHostWorkspace* workspace, const QualifiedName& name,
                 IHostSpatialReference* spatialReference, IHostEnvelope* extent, IHostFields* surveyFields,
                 std::u16string_view keyword);
  void FinalRelease();
  void* FindFace(const GUID& iid);
  bool Answers(const GUID& iid);

  // ---- for the rest of the database
  int32_t id() const { return id_; }  // -1: not open, or deleted
  IHostWorkspace* workspace() const { return workspace_; }
  const QualifiedName& name() const { return name_; }
  const std::u16string& tablePrefix() const { return tablePrefix_; }  // "SDB_12_"

  DatasetRegistries& registries() { return registries_; }
  DatasetInternal& internal() { return internal_; }
  EditSession& editSession() { return editSession_; }
  RelationGraph& graph() { return graph_; }
  DatasetContainers& containers() { return containers_; }
  SurveyExtensions& surveyExtensions() { return surveyExtensions_; }
  DeferredUpdates& deferredUpdates() { return deferredUpdates_; }
  LinkCache& linkCache() { return linkCache_; }
  Schema& surveySchema() { return surveySchema_; }
  Schema& folderSchema() { return folderSchema_; }

  // Made on request; they tell when they end.
  com::WeakBack<ObjectCache>& objectCache() { return objectCache_; }
  com::WeakBack<DatasetCache>& datasetCache() { return datasetCache_; }

  // The workspace's extension; null when it has none.
  com::Ref<ISurveyDatasetExtensionInternal> FindExtensionInternal();
  // Drops the dataset's tables, then the rows of the workspace's tables that are about it; -1: it has none
  // yet.
  HRESULT RemoveDatasetStorage(int32_t datasetID);
  // One value of the dataset's row in SDB_SurveyDatasets.
  HRESULT ReadDatasetValue(int32_t field, com::Variant* value);
  HRESULT WriteDatasetValue(int32_t field, const VARIANT& value);

  // ISurveyDataset
  HRESULT get_DatasetCache(IDatasetCache** DatasetCache) override;
  HRESULT get_ObjectCache(IObjectCache** ObjectCache) override;
  HRESULT StoreSurveyObjects(VARIANT_BOOL UseBuffering, IStoreSurveyObjects** Store) override;
  HRESULT CreateSurveyClass(BSTR Name, voskSurveyObjectType SurveyObjectType, IHostIdentifier* ExtensionClsid,
                            IHostIdentifier* ObjectClsid, IHostFields* Fields, IHostGeometryDef* GeometryDef,
                            BSTR ConfigKeyword, IHostIdentifier* ModelID, ISurveyClass** Class) override;
  HRESULT CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                       ISurvey** Survey) override;
  HRESULT CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) override;
  HRESULT CreateIDSet(IIDSet** IDSet) override;
  HRESULT CreateSketch(ISurveyObjectSketch** Sketch) override;
  HRESULT SurveyCount(BSTR Where, int32_t* Count) override;
  HRESULT SearchSurveys(BSTR Where, IEnumSurvey** Surveys) override;
  HRESULT SurveyFolderCount(BSTR Where, int32_t* Count) override;
  HRESULT SearchSurveyFolders(BSTR Where, IEnumSurveyFolder** Folders) override;
  HRESULT NextTimeTag(int32_t* TimeTag) override;
  HRESULT get_ID(int32_t* ID) override;
  HRESULT UndeleteSurvey(BSTR Name) override;
  HRESULT DeleteSurveys(IHostArray* Surveys, VARIANT* ReturnCodes) override;
  // IHostDataset
  HRESULT GetName(BSTR* Name) override;
  HRESULT GetFullName(IHostName** FullName) override;
  HRESULT GetBrowseName(BSTR* BrowseName) override;
  HRESULT SetBrowseName(BSTR BrowseName) override;
  HRESULT GetDatasetType(HostDatasetType* Type) override;
  HRESULT GetCategory(BSTR* Category) override;
  HRESULT GetSubsets(IHostEnumDataset** Subsets) override;
  HRESULT GetWorkspace(IHostWorkspace** Workspace) override;
  HRESULT GetPropertySet(IHostPropertySet** PropertySet) override;
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override;
  HRESULT Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override;
  HRESULT Delete() override;
  HRESULT CanRename(VARIANT_BOOL* CanRename) override;
  HRESULT Rename(BSTR Name) override;
  // IHostSpatialDataset
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;
  // IHostSchemaLock
  HRESULT ChangeSchemaLock(int32_t Lock) override;
  HRESULT PutOption(int32_t Option) override;

 private:
  friend class DatasetInternal;

  // What most members begin with: the dataset exists, and there is a place for the answer.
  HRESULT Check(const void* out) const { return id_ < 0 ? E_SDB_OBJECTDELETED : out ? S_OK : E_POINTER; }
  HRESULT CreateStorage(IHostFields* surveyFields, std::u16string_view keyword, int32_t* datasetID);
  HRESULT OpenOrCreateTable(int32_t Table, IHostFields* fields, std::u16string_view keyword);
  HRESULT CheckWorkspaceRelease();
  HRESULT RecordDataset(int32_t* datasetID);
  HRESULT InitSchemas(int32_t datasetID);
  HRESULT DeleteStorage();
  HRESULT DeleteClassTables();
  void Unbind();

  int32_t id_ = -1;
  com::Ref<IHostWorkspace> workspace_;
  QualifiedName name_;
  std::u16string tablePrefix_;
  std::u16string browseName_;
  com::Ref<IHostSpatialReference> spatialReference_;
  com::Ref<IHostEnvelope> extent_;
  std::array<com::Ref<IHostTable>, table::Count> tables_;  // opened when needed
  com::WeakBack<ObjectCache> objectCache_;
  com::WeakBack<DatasetCache> datasetCache_;

  DatasetRegistries registries_{*this};
  DatasetInternal internal_{*this};
  EditSession editSession_{*this};
  RelationGraph graph_;
  DatasetContainers containers_{*this};
  SurveyExtensions surveyExtensions_{*this};
  DeferredUpdates deferredUpdates_{*this};
  LinkCache linkCache_{*this};
  FeatureClassRelations classRelations_{*this};
  DatasetVersioning versioning_{*this};
  DatasetMetadata metadata_{*this};
  Schema surveySchema_, folderSchema_;
};

// Leaves the reason on the thread why a survey wasn't created, and returns `result`.
HRESULT ReportSurveyCreation(HRESULT result);

}  // namespace fieldstore
