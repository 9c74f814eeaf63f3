// The survey database of a workspace. The workspace creates and holds it; it opens and creates the survey
// datasets, tells the open ones about edit sessions and hides their tables from users.
#pragma once

#include <map>
#include <optional>

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"
#include "idl/host_edited_rows.h"

namespace fieldstore {

class SurveyDataset;

class SurveyDatasetExtension final
    : public com::Object<SurveyDatasetExtension, ISurveyDatasetExtension, ISurveyDatasetExtensionInternal,
                         IHostWorkspaceExtension, IHostWorkspaceExtensionControl,
                         IHostWorkspaceExtensionSchema, IHostWorkspaceExtensionNotify, IHostEditCheck,
                         IHostSaveEvents, ISDSExtensionRelease, com::ReportsErrors<ISurveyDatasetExtension>> {
 public:
  static constexpr bool kAggregatable = false;

  // The live object of a recorded dataset, told of the edit session. No such row: S_OK and null.
  HRESULT OpenByID(int32_t datasetID, com::Ref<SurveyDataset>* dataset);

  // ISurveyDatasetExtension
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_SurveyDatasets(IHostEnumDataset** SurveyDatasets) override;
  HRESULT get_SurveyDatasetNames(IHostEnumDatasetName** SurveyDatasetNames) override;
  HRESULT CreateSurveyDataset(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                              IHostFields* SurveyFields, BSTR ConfigKeyword,
                              ISurveyDataset** Dataset) override;
  HRESULT OpenSurveyDataset(BSTR Name, ISurveyDataset** Dataset) override;
  HRESULT FindRelatedSurveyDataset(IHostFeatureClass* FeatureClass, ISurveyDataset** Dataset) override;
  HRESULT FindRelatedSurveyDatasetName(IHostDatasetName* FeatureClassName,
                                       IHostDatasetName** DatasetName) override;

  // ISurveyDatasetExtensionInternal
  HRESULT RemoveDatasetRelations(int32_t DatasetID) override;
  HRESULT RelatedFeatureClasses(int32_t DatasetID, IHostEnumFeatureClass** Classes) override;
  HRESULT RelateFeatureClass(int32_t DatasetID, IHostFeatureClass* Class) override;
  HRESULT UnrelateFeatureClass(IHostFeatureClass* Class) override;
  HRESULT IsFeatureClassRelated(int32_t DatasetID, IHostFeatureClass* Class,
                                VARIANT_BOOL* IsRelated) override;

  // IHostWorkspaceExtension
  HRESULT Init(IHostWorkspaceHelper* Helper) override;
  HRESULT Shutdown() override;

  // IHostWorkspaceExtensionControl
  HRESULT get_ExtensionName(BSTR* Name) override;
  HRESULT get_ExtensionIdentifier(IHostIdentifier** Identifier) override;
  HRESULT get_HiddenDatasetNames(HostDatasetType Type, IHostEnumStrings** Names) override;
  HRESULT get_SystemTableNames(IHostEnumStrings** Names) override;

  // IHostWorkspaceExtensionSchema
  HRESULT EditingStarted(VARIANT_BOOL WithUndoRedo) override;
  HRESULT EditingStopped(VARIANT_BOOL Saved) override;
  HRESULT OperationStarted() override;
  HRESULT OperationStopped() override;
  HRESULT OperationAborted() override;
  HRESULT OperationUndone() override;
  HRESULT OperationRedone() override;

  // IHostEditCheck
  HRESULT CheckEdits() override;
  // IHostSaveEvents
  HRESULT BeforeSave() override;

  // IHostWorkspaceExtensionNotify
  HRESULT DatasetCreated(IHostDataset* Dataset) override;
  HRESULT DatasetRenamed(IHostDataset* Dataset, BSTR OldName, BSTR NewName) override;
  HRESULT DatasetDeleted(IHostDataset* Dataset) override;

  // ISDSExtensionRelease
  HRESULT get_ReleaseFlag(VARIANT_BOOL* Flag) override;
  HRESULT get_IsCurrent(VARIANT_BOOL* IsCurrent) override;
  HRESULT get_MajorRelease(int32_t* Release) override;
  HRESULT get_MinorRelease(int32_t* Release) override;
  HRESULT get_BugfixRelease(int32_t* Release) override;
  HRESULT ReleaseAction() override;
  HRESULT SurveyDatasetRelease(ISurveyDatasetName* DatasetName, IHostRelease** Release) override;

 private:
  HRESULT CheckCall(const void* out, bool checkRelease) const;
  HRESULT OpenFromRow(IHostRow* row, com::Ref<SurveyDataset>* dataset);
  HRESULT OpenByName(std::u16string_view name, com::Ref<SurveyDataset>* dataset);
  HRESULT Create(std::u16string_view name, IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                 IHostFields* surveyFields, std::u16string_view keyword, com::Ref<SurveyDataset>* dataset);
  HRESULT LoadRelations();
  HRESULT CheckClass(IHostFeatureClass* featureClass, int32_t* classID);  // with the relations loaded
  HRESULT DeleteRelation(int32_t classID);
  void TellSession(SurveyDataset* dataset) const;
  void ReadAgain();
  void ReadLinksAgain(bool undone = false);

  com::Borrowed<IHostWorkspace> workspace_;  // from Init to Shutdown: the workspace holds this object
  bool editing_ = false;
  std::optional<bool> serverEnabled_;
  std::optional<std::map<int32_t, int32_t>> relations_;  // feature class to dataset; null: not read
  int64_t relationsMark_ = 0;                            // of others' changes, when they were read
};

}  // namespace fieldstore
