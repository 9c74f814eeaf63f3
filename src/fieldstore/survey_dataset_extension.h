// The survey database of a workspace. The workspace creates it and holds it; it knows the survey datasets and
// tells the open ones about edit sessions.
#pragma once

#include <map>

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"

class SurveyDataset;

// One object stands behind seven interfaces. Under COM's identity rule they lead to each other by
// QueryInterface and share one lifetime, so a reference on any of them keeps the whole extension
// alive. Error reporting is declared for ISurveyDatasetExtension alone.
class SurveyDatasetExtension final
    : public com::Object<SurveyDatasetExtension, ISurveyDatasetExtension, ISurveyDatasetExtensionInternal,
                         IHostWorkspaceExtension, IHostWorkspaceExtensionControl,
                         IHostWorkspaceExtensionSchema, IHostWorkspaceExtensionNotify, ISDSExtensionRelease,
                         com::ReportsErrors<ISurveyDatasetExtension>> {
 public:
  // Rules out COM aggregation: the extension stands as an object of its own and can't be made the
  // inner part of another.
  static constexpr bool kAggregatable = false;

  // ISurveyDatasetExtension
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_SurveyDatasets(IHostEnumDataset** SurveyDatasets) override;
  HRESULT get_SurveyDatasetNames(IHostEnumDatasetName** SurveyDatasetNames) override;
  HRESULT CreateSurveyDataset(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                              IHostFields* SurveyFields, BSTR ConfigKeyword,
                              ISurveyDataset** Dataset) override;
  // Datasets are opened by name here, while the internal interface below names them by ID.
  HRESULT OpenSurveyDataset(BSTR Name, ISurveyDataset** Dataset) override;
  HRESULT FindRelatedSurveyDataset(IHostFeatureClass* FeatureClass, ISurveyDataset** Dataset) override;
  HRESULT FindRelatedSurveyDatasetName(IHostDatasetName* FeatureClassName,
                                       IHostDatasetName** DatasetName) override;
  // ISurveyDatasetExtensionInternal
  HRESULT RemoveDatasetRelations(int32_t DatasetID) override;
  // An ID is enough for these internal calls, so the caller needs no open dataset object to make
  // them.
  HRESULT RelatedFeatureClasses(int32_t DatasetID, IHostEnumFeatureClass** Classes) override;
  HRESULT RelateFeatureClass(int32_t DatasetID, IHostFeatureClass* Class) override;
  // Takes no dataset ID, unlike RelateFeatureClass, so the relation to be ended has to follow from
  // the class alone.
  HRESULT UnrelateFeatureClass(IHostFeatureClass* Class) override;
  HRESULT IsFeatureClassRelated(int32_t DatasetID, IHostFeatureClass* Class,
                                VARIANT_BOOL* IsRelated) override;
  // IHostWorkspaceExtension
  HRESULT Init(IHostWorkspaceHelper* Helper) override;
  // The end of the time in which the workspace pointer may be used; see workspace_.
  HRESULT Shutdown() override;
  // IHostWorkspaceExtensionControl
  HRESULT get_ExtensionName(BSTR* Name) override;
  HRESULT get_ExtensionIdentifier(IHostIdentifier** Identifier) override;
  HRESULT get_HiddenDatasetNames(HostDatasetType Type, IHostEnumStrings** Names) override;
  HRESULT get_SystemTableNames(IHostEnumStrings** Names) override;
  // IHostWorkspaceExtensionSchema
  HRESULT EditingStarted(VARIANT_BOOL WithUndoRedo) override;
  HRESULT EditingStopped(VARIANT_BOOL Saved) override;
  // The notifications carry no argument that says which operation is meant, so a listener has to
  // rely on the order in which they arrive.
  HRESULT OperationStarted() override;
  HRESULT OperationStopped() override;
  HRESULT OperationAborted() override;
  HRESULT OperationUndone() override;
  HRESULT OperationRedone() override;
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
  // Asks about one dataset, given by its name object, where the release calls above take no
  // dataset.
  HRESULT SurveyDatasetRelease(ISurveyDatasetName* DatasetName, IHostRelease** Release) override;

 private:
  // Borrowed, because the workspace already holds this extension: a counted reference back would
  // close a ring in which neither could be freed. The pointer keeps nothing alive, so it must not
  // be used before Init or after Shutdown.
  com::Borrowed<IHostWorkspace> workspace_;  // from Init to Shutdown
};
