/*
 * Answers the workspace's and clients' calls on the survey extension with E_NOTIMPL. No method
 * reads its arguments, writes an output or touches the borrowed workspace, so calls don't affect
 * each other. Since E_NOTIMPL is a failure code, outputs may be used only after the HRESULT has
 * been tested.
 */
#include "fieldstore/survey_dataset_extension.h"

HRESULT SurveyDatasetExtension::get_Enabled(VARIANT_BOOL* Enabled) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_SurveyDatasets(IHostEnumDataset** SurveyDatasets) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_SurveyDatasetNames(IHostEnumDatasetName** SurveyDatasetNames) {
  return E_NOTIMPL;
}

// The dataset pointer isn't cleared on failure, so a caller that reuses a variable would still see
// the dataset from an earlier call.
HRESULT SurveyDatasetExtension::CreateSurveyDataset(BSTR Name, IHostSpatialReference* SpatialReference,
                                                    IHostEnvelope* Extent, IHostFields* SurveyFields,
                                                    BSTR ConfigKeyword, ISurveyDataset** Dataset) {
  return E_NOTIMPL;
}

HRESULT SurveyDatasetExtension::OpenSurveyDataset(BSTR Name, ISurveyDataset** Dataset) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::FindRelatedSurveyDataset(IHostFeatureClass* FeatureClass,
                                                         ISurveyDataset** Dataset) {
  return E_NOTIMPL;
}

// Works from name objects on both sides, where FindRelatedSurveyDataset takes and gives the
// datasets themselves.
HRESULT SurveyDatasetExtension::FindRelatedSurveyDatasetName(IHostDatasetName* FeatureClassName,
                                                             IHostDatasetName** DatasetName) {
  return E_NOTIMPL;
}

HRESULT SurveyDatasetExtension::RemoveDatasetRelations(int32_t DatasetID) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::RelatedFeatureClasses(int32_t DatasetID, IHostEnumFeatureClass** Classes) {
  return E_NOTIMPL;
}

HRESULT SurveyDatasetExtension::RelateFeatureClass(int32_t DatasetID, IHostFeatureClass* Class) {
  return E_NOTIMPL;
}

HRESULT SurveyDatasetExtension::UnrelateFeatureClass(IHostFeatureClass* Class) { return E_NOTIMPL; }

// "Not related" and "couldn't tell" are different answers: the first needs a success code and
// VARIANT_FALSE, the second is a failed HRESULT with the flag unwritten.
HRESULT SurveyDatasetExtension::IsFeatureClassRelated(int32_t DatasetID, IHostFeatureClass* Class,
                                                      VARIANT_BOOL* IsRelated) {
  return E_NOTIMPL;
}

HRESULT SurveyDatasetExtension::Init(IHostWorkspaceHelper* Helper) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::Shutdown() { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_ExtensionName(BSTR* Name) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_ExtensionIdentifier(IHostIdentifier** Identifier) { return E_NOTIMPL; }

// Gives an enumerator through the pointer. With a failed result there is nothing to walk through
// or release.
HRESULT SurveyDatasetExtension::get_HiddenDatasetNames(HostDatasetType Type, IHostEnumStrings** Names) {
  return E_NOTIMPL;
}

HRESULT SurveyDatasetExtension::get_SystemTableNames(IHostEnumStrings** Names) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::EditingStarted(VARIANT_BOOL WithUndoRedo) { return E_NOTIMPL; }

// Saved follows the VARIANT_BOOL rule, -1 for true and 0 for false, so test it against
// VARIANT_FALSE and not against 1.
HRESULT SurveyDatasetExtension::EditingStopped(VARIANT_BOOL Saved) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::OperationStarted() { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::OperationStopped() { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::OperationAborted() { return E_NOTIMPL; }

// Undo and redo have notifications of their own, apart from OperationAborted, so a listener can
// tell an operation that never completed from one that was taken back later.
HRESULT SurveyDatasetExtension::OperationUndone() { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::OperationRedone() { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::DatasetCreated(IHostDataset* Dataset) { return E_NOTIMPL; }

// Both names are input BSTRs and stay the caller's under COM's rules: they must not be freed here,
// and code that keeps one needs its own copy.
HRESULT SurveyDatasetExtension::DatasetRenamed(IHostDataset* Dataset, BSTR OldName, BSTR NewName) {
  return E_NOTIMPL;
}

HRESULT SurveyDatasetExtension::DatasetDeleted(IHostDataset* Dataset) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_ReleaseFlag(VARIANT_BOOL* Flag) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_IsCurrent(VARIANT_BOOL* IsCurrent) { return E_NOTIMPL; }

// The release number is split over three calls, each with its own HRESULT. Compare the parts in
// the order major, minor, bugfix, and only when all three calls succeeded.
HRESULT SurveyDatasetExtension::get_MajorRelease(int32_t* Release) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_MinorRelease(int32_t* Release) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::get_BugfixRelease(int32_t* Release) { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::ReleaseAction() { return E_NOTIMPL; }

HRESULT SurveyDatasetExtension::SurveyDatasetRelease(ISurveyDatasetName* DatasetName,
                                                     IHostRelease** Release) {
  return E_NOTIMPL;
}
