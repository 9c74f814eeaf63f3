// Names of surveys and of their folders. Stored with version 2; behind the category come the dataset's name
// as an object, the path and, since version 2, whether it is deleted as a value of VT_I4.
#pragma once

#include "com/answer.h"
#include "fieldstore/names/name_object.h"

namespace fieldstore {

// Common part of the names of surveys and folders, which can lie at any depth below a dataset. The
// dataset's name and the path together locate the container, and the item's own name then selects
// it there. The path and the deleted mark are plain stored values; setting them looks nothing up.
template <class Self, const CLSID& clsid, class Face>
class PathName : public MemberName<Self, clsid, Face> {
 public:
  static constexpr int16_t kVersion = 2;
  HRESULT LoadItems(IStream* stream, int16_t version) {
    // The order must match SaveItems, as the stream has no marks between items. The base depends
    // on template parameters, so its member needs this->.
    RETURN_IF_FAILED(com::ReadObject(stream, &this->datasetName_));
    RETURN_IF_FAILED(com::ReadText(stream, &path_, com::TextForm::kCharacters));
    // Streams of version 1 end before this value, and the default of 0 makes their items not
    // deleted.
    com::Variant deleted(int32_t{0});
    if (version > 1) RETURN_IF_FAILED(com::ReadVariant(stream, &deleted, com::TextForm::kCharacters));
    // A value of another type than VT_I4 also counts as not deleted.
    isDeleted_ = deleted.vt == VT_I4 && deleted.lVal != 0 ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  HRESULT SaveItems(IStream* stream, bool clearDirty) {
    RETURN_IF_FAILED(com::WriteObject(stream, this->datasetName_, clearDirty));
    RETURN_IF_FAILED(com::WriteText(stream, path_, com::TextForm::kCharacters));
    // VARIANT_TRUE is -1, so a deleted item is stored as -1; loading accepts any number but 0.
    return com::WriteVariant(stream, com::Variant(int32_t{isDeleted_}), com::TextForm::kCharacters);
  }

  HRESULT put_Path(BSTR Path) override { return this->Change(&path_, com::String(com::View(Path))); }
  HRESULT get_Path(BSTR* Path) override { return path_.CopyTo(Path); }
  HRESULT get_IsDeleted(VARIANT_BOOL* IsDeleted) override { return com::Answer(isDeleted_, IsDeleted); }
  HRESULT put_IsDeleted(VARIANT_BOOL IsDeleted) override {
    // Any value but 0 becomes VARIANT_TRUE, so 1 is kept as -1.
    isDeleted_ = IsDeleted ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }

  // Neither is a table.
  HRESULT get_Rights(int32_t* Rights) override {
    if (!Rights) return E_POINTER;
    *Rights = 0;
    return E_NOTIMPL;
  }
  HRESULT Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) override { return E_NOTIMPL; }
  HRESULT Revoke(BSTR UserName, int32_t Rights) override { return E_NOTIMPL; }

 protected:
  // The dataset, or the folder that the path leads to.
  HRESULT OpenContainer(com::Ref<IUnknown>* container) const;

  // Folders above the item, outermost first, joined by backslashes and without the item's own
  // name. Empty directly below the dataset.
  com::String path_;
  VARIANT_BOOL isDeleted_ = VARIANT_FALSE;
};

class SurveyName final : public PathName<SurveyName, CLSID_SurveyName, ISurveyName> {
 public:
  HRESULT Open(IUnknown** Object) override;
  HRESULT get_Type(HostDatasetType* Type) override;
  HRESULT get_SubsetNames(IHostEnumDatasetName** Names) override;
};

class SurveyFolderName final : public PathName<SurveyFolderName, CLSID_SurveyFolderName, ISurveyFolderName> {
 public:
  HRESULT get_SurveyNames(VARIANT_BOOL GetDeletedSurveys, IHostEnumDatasetName** SurveyNames) override;
  HRESULT get_SurveyFolderNames(IHostEnumDatasetName** SurveyFolderNames) override;

  HRESULT Open(IUnknown** Object) override;
  HRESULT get_Type(HostDatasetType* Type) override;
  HRESULT get_SubsetNames(IHostEnumDatasetName** Names) override;

 private:
  // includeDeleted comes from the caller for surveys and is always false for folders.
  HRESULT List(bool surveys, bool includeDeleted, IHostEnumDatasetName** names);
};

}  // namespace fieldstore
