// What the names of datasets, classes, folders and surveys have in common. A name is a light object that
// hosts keep in documents; it opens what it names when asked and holds nothing open.
//
// Stored form: u16 version, then the items of the class as in com/persist.h, each directly behind the other.
// Newer versions are refused.
#pragma once

#include <array>

#include "com/answer.h"
#include "com/errors.h"
#include "com/object.h"
#include "com/persist.h"
#include "fieldstore/internal.h"
#include "idl/host_metadata.h"

namespace fieldstore {

// `Self` adds Open, get_Type, the workspace's name, the subsets, the rights, and:
//   static constexpr int16_t kVersion
//   HRESULT LoadItems(IStream* stream, int16_t version)      behind name and category
//   HRESULT SaveItems(IStream* stream, bool clearDirty)
template <class Self, const CLSID& clsid, class... Faces>
class NameObject : public com::Object<Self, Faces..., IHostDatasetName, IHostName, IPersistStream,
                                      IHostMetadata, IHostTableRights, com::ReportsErrors<>> {
 public:
  HRESULT put_NameString(BSTR NameString) override { return put_Name(NameString); }
  HRESULT get_NameString(BSTR* NameString) override { return get_Name(NameString); }
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override { return Change(&name_, com::String(com::View(Name))); }
  HRESULT get_Category(BSTR* Category) override { return category_.CopyTo(Category); }
  HRESULT put_Category(BSTR Category) override {
    return Change(&category_, com::String(com::View(Category)));
  }

  HRESULT GetClassID(CLSID* id) override { return com::Answer(clsid, id); }
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }

  HRESULT Load(IStream* stream) override {
    if (!stream) return E_POINTER;
    int16_t version = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > Self::kVersion) return E_FAIL;
    RETURN_IF_FAILED(com::ReadText(stream, &name_, com::TextForm::kCharacters));
    RETURN_IF_FAILED(com::ReadText(stream, &category_, com::TextForm::kCharacters));
    RETURN_IF_FAILED(self()->LoadItems(stream, version));
    dirty_ = false;
    return S_OK;
  }

  HRESULT Save(IStream* stream, bool clearDirty) override {
    if (!stream) return E_POINTER;
    RETURN_IF_FAILED(com::WriteValue(stream, Self::kVersion));
    RETURN_IF_FAILED(com::WriteText(stream, name_, com::TextForm::kCharacters));
    RETURN_IF_FAILED(com::WriteText(stream, category_, com::TextForm::kCharacters));
    RETURN_IF_FAILED(self()->SaveItems(stream, clearDirty));
    if (clearDirty) dirty_ = false;
    return S_OK;
  }

  HRESULT GetSizeMax(uint64_t* size) override {
    if (!size) return E_POINTER;
    const com::Ref<IStream> stream = com::NewMemoryStream();
    RETURN_IF_FAILED(Save(stream, false));
    return stream->GetSize(size);
  }

  // The document of what is named.
  HRESULT get_Metadata(IHostMetadataDocument** Document) override {
    com::Ref<IHostMetadata> metadata;
    RETURN_IF_FAILED(OpenMetadata(&metadata));
    return metadata->get_Metadata(Document);
  }
  HRESULT put_Metadata(IHostMetadataDocument* Document) override {
    com::Ref<IHostMetadata> metadata;
    RETURN_IF_FAILED(OpenMetadata(&metadata));
    return metadata->put_Metadata(Document);
  }
  HRESULT Synchronize(int32_t Action, int32_t Interval) override {
    com::Ref<IHostMetadata> metadata;
    RETURN_IF_FAILED(OpenMetadata(&metadata));
    return metadata->Synchronize(Action, Interval);
  }

 protected:
  template <class T>
  HRESULT Change(T* item, T value) {
    *item = std::move(value);
    dirty_ = true;
    return S_OK;
  }

  com::String name_, category_;
  bool dirty_ = false;

 private:
  Self* self() { return static_cast<Self*>(this); }

  HRESULT OpenMetadata(com::Ref<IHostMetadata>* metadata) {
    com::Ref<IUnknown> opened;
    RETURN_IF_FAILED(self()->Open(opened.Out()));
    *metadata = opened.As<IHostMetadata>();
    return *metadata ? S_OK : E_FAIL;
  }
};

// Names below that of a dataset. They live in its workspace.
template <class Self, const CLSID& clsid, class Face, class... More>
class MemberName : public NameObject<Self, clsid, Face, More...> {
 public:
  HRESULT putref_SurveyDatasetName(ISurveyDatasetName* SurveyDatasetName) override {
    return this->Change(&datasetName_, com::Ref<ISurveyDatasetName>(SurveyDatasetName));
  }
  HRESULT get_SurveyDatasetName(ISurveyDatasetName** SurveyDatasetName) override {
    return datasetName_.CopyTo(SurveyDatasetName);
  }
  HRESULT get_WorkspaceName(IHostWorkspaceName** WorkspaceName) override {
    if (!WorkspaceName) return E_POINTER;
    *WorkspaceName = nullptr;
    const com::Ref<IHostDatasetName> name = datasetName_.template As<IHostDatasetName>();
    return name ? name->get_WorkspaceName(WorkspaceName) : S_OK;
  }
  HRESULT putref_WorkspaceName(IHostWorkspaceName* WorkspaceName) override { return S_OK; }

 protected:
  HRESULT OpenDataset(com::Ref<IUnknown>* dataset) const {
    const com::Ref<IHostName> name = datasetName_.template As<IHostName>();
    return name ? name->Open(dataset->Out()) : E_UNEXPECTED;
  }

  com::Ref<ISurveyDatasetName> datasetName_;
};

}  // namespace fieldstore
