// A survey, which users call a project: a row of SDB_n_Surveys.
#pragma once

#include "fieldstore/surveys/tree_item.h"
#include "idl/host_geometry.h"
#include "idl/host_metadata.h"

namespace fieldstore {

// Declared here and not included, since the class below just names it as a template argument.
class ComputationDependency;

// One survey of a dataset. After FinalConstruct, either OpenFromRow or CreateNew has to succeed
// before anything else is called, because most methods use dataset_ without checking it. A
// negative id_ means that the survey has been deleted; methods that change it or list its classes
// then answer E_SDB_OBJECTDELETED.
class Survey final : public TreeItem<Survey, ISurvey, IHostSpatialDataset, ISurveyLock, ILockElsewhere,
                                     ISurveyClassContainer, ISurveyExtensionManager, IHostMetadata,
                                     ISurveyInternal, com::ReportsErrors<ISurvey>> {
 public:
  HRESULT FinalConstruct();
  // Neither loads the extensions: they may ask the dataset for the survey, which must know it by then.
  HRESULT OpenFromRow(SurveyDataset* dataset, IHostRow* row);
  // A null `spatialReference` or an unknown one makes the survey follow the dataset's. An empty
  // `extent` is accepted too, and get_Extent then works it out from the points.
  HRESULT CreateNew(SurveyDataset* dataset, IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                    std::u16string_view name, int32_t parent);
  // Takes the survey out of the dataset's registries, ends its extensions and cuts the helper's
  // way back, in that order.
  void FinalRelease();

  // ISurvey
  HRESULT GetDatasetType(HostDatasetType* Type) override;
  HRESULT GetSubsets(IHostEnumDataset** Subsets) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override;
  HRESULT Delete() override;
  HRESULT Rename(BSTR Name) override;
  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT put_Value(int32_t Index, VARIANT Value) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;
  HRESULT put_Extent(IHostEnvelope* Extent) override;
  HRESULT putref_ParentFolder(ISurveyFolder* ParentFolder) override;
  HRESULT get_ComputationDependency(IComputationDependency** ComputationDependency) override;
  // Writes the extensions' data alone; name, extent and values are written as they are set.
  // Refused while unread data of a live extension is kept.
  HRESULT Store() override;
  HRESULT IsLocked(VARIANT_BOOL* IsLocked) override;
  HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) override;
  // IHostSpatialDataset
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;
  // ISurveyClassContainer
  HRESULT get_SurveyClass(voskSurveyObjectType Type, int32_t Index, ISurveyClass** SurveyClass) override;
  HRESULT get_SurveyClassByID(int32_t ID, ISurveyClass** SurveyClassByID) override;
  HRESULT get_SurveyClassByName(BSTR Name, ISurveyClass** SurveyClassByName) override;
  HRESULT get_SurveyClassCount(voskSurveyObjectType Type, int32_t* SurveyClassCount) override;
  HRESULT get_SurveyClasses(voskSurveyObjectType Type, IEnumSurveyClass** SurveyClasses) override;
  // ISurveyInternal
  HRESULT ReleaseComputationDependency() override;
  // Can be called again at any time: it reloads when the row's data has changed and otherwise adds
  // what is newly registered.
  HRESULT LoadSurveyExtensions() override;
  HRESULT DeleteRow() override;
  // ISurveyLock
  HRESULT get_LockState(voskSurveyLockState* LockState) override;
  HRESULT RefreshLockState() override;
  HRESULT get_LockedBy(BSTR* LockedBy) override;
  HRESULT get_Date(VARIANT* Date) override;
  HRESULT put_Comment(BSTR Comment) override;
  HRESULT get_Comment(BSTR* Comment) override;
  HRESULT Lock() override;
  HRESULT Unlock() override;
  HRESULT StartEditingLock() override;
  HRESULT StopEditingLock() override;
  HRESULT ValidateEditLock(VARIANT_BOOL* Corrected) override;
  // ILockElsewhere
  HRESULT get_Computer(BSTR* Computer) override;
  HRESULT EndEditing() override;
  // ISurveyExtensionManager
  HRESULT get_ExtensionCount(int32_t* ExtensionCount) override;
  HRESULT get_Extension(int32_t Index, ISurveyExtension** Extension) override;
  HRESULT FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) override;

 private:
  // For put_Value and put_Extent, to be called before anything is written.
  HRESULT CheckWritable();
  HRESULT ExtentOfPoints(com::Ref<IHostEnvelope>* extent);
  bool HasLocks() const;
  // Compared as a whole: two holders are equal when both owner and process agree.
  struct LockHolder {
    std::u16string owner;
    int32_t process = 0;
    friend bool operator==(const LockHolder&, const LockHolder&) = default;
  };
  HRESULT ReadLock(LockHolder* holder);
  HRESULT ReadLockElsewhere(LockHolder* holder, std::u16string* user);  // no owner: it isn't such a lock
  std::u16string RowHeldBy(const LockHolder& holder) const;
  HRESULT PassLock(bool toHost);  // between the user and the host that edits for him
  HRESULT SwapLock(const LockHolder& expected, const LockHolder& next);
  HRESULT LockIdentity(std::u16string* user, std::u16string* editor);

  com::Ref<IHostSpatialReference> spatialReference_;  // null: the dataset's
  // May be empty, which get_Extent takes as a sign to use the points. What is worked out from them
  // is never put here.
  com::Ref<IHostEnvelope> extent_;
  voskSurveyLockState lockState_ = voskSurveyLockStateUnknown;
  // Created in FinalConstruct, so it is there before any extension is initialised.
  com::Ref<ISurveyHelper> helper_;
  ExtensionList extensions_;
  // The first is already true while the extensions are being loaded, to stop a second load from
  // within, and goes back to false if that fails. The second is true while Store writes the row.
  bool extensionsLoaded_ = false, storing_ = false;
  // The bytes of the row as last loaded or stored, for comparison with what it holds now. A
  // difference means that something other than Store has changed it.
  std::vector<std::byte> storedExtensions_;
  com::WeakBack<ComputationDependency> dependency_;  // it says when it ends
};

}  // namespace fieldstore
