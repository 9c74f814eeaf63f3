// What survey datasets, folders and surveys have in common in the catalog: a name of the survey database, and
// the object that it opens when it is needed.
#pragma once

#include "com/errors.h"
#include "host/catalog/entry.h"
#include "idl/fieldstore.h"
#include "idl/host_metadata.h"
#include "idl/treehost.h"
#include "treehost/resource_ids.h"

namespace treehost {

// Hidden: deleted, but kept for others. Its name opens nothing, or a live namesake.
bool IsHidden(IHostName* name);
bool IsHidden(IHostCatalogObject* entry);

// The entry of the survey dataset that this one is, or lies in.
com::Ref<IHostCatalogObject> DatasetOf(com::Ref<IHostCatalogObject> entry);

// Leaves a reason, a text with the entry's name, unless the thread has one already.
HRESULT ExplainAbsence(HRESULT result, IHostCatalogObject* entry, int reason);

// Whether the workspace of the object can be edited. The reason of a failure stays on the thread.
HRESULT CanEdit(IHostDataset* object);

// `Shape` is the host's CatalogEntry or CatalogContainer.
template <class Shape>
class DatabaseEntry : public Shape {
 public:
  HRESULT get_Name(BSTR* Name) override { return name_ ? name_->get_Name(Name) : NoName(Name); }
  HRESULT get_Category(BSTR* Category) override {
    return name_ ? name_->get_Category(Category) : NoName(Category);
  }
  HRESULT get_InternalObjectName(IHostName** Name) override {
    RETURN_IF_FAILED(name_.template As<IHostName>().CopyTo(Name));
    return name_ ? S_OK : E_FAIL;
  }
  HRESULT Detach() override {
    object_.Reset();
    return Shape::Detach();
  }

  HRESULT putref_DatasetName(IHostDatasetName* DatasetName) override {
    object_.Reset();
    name_ = DatasetName;
    return S_OK;
  }
  HRESULT get_DatasetName(IHostDatasetName** DatasetName) override { return name_.CopyTo(DatasetName); }
  HRESULT get_Dataset(IHostDataset** Dataset) override {
    if (!Dataset) return E_POINTER;
    *Dataset = nullptr;
    RETURN_IF_FAILED(Open());
    return object_.CopyTo(Dataset);
  }
  HRESULT get_Type(HostDatasetType* Type) override { return name_ ? name_->get_Type(Type) : E_FAIL; }

  HRESULT Connect() override { return Open(); }
  HRESULT Disconnect() override {
    object_.Reset();
    return Shape::Disconnect();
  }

  HRESULT get_Metadata(IHostMetadataDocument** Document) override {
    if (!Document) return E_POINTER;
    *Document = nullptr;
    RETURN_IF_FAILED(Open());
    const auto metadata = object_.template As<IHostMetadata>();
    return metadata ? metadata->get_Metadata(Document) : S_OK;
  }
  HRESULT put_Metadata(IHostMetadataDocument* Document) override {
    RETURN_IF_FAILED(Open());
    const auto metadata = object_.template As<IHostMetadata>();
    return metadata ? metadata->put_Metadata(Document) : E_NOINTERFACE;
  }
  HRESULT Synchronize(int32_t Action, int32_t Interval) override {
    RETURN_IF_FAILED(Open());
    const auto metadata = object_.template As<IHostMetadata>();
    return metadata ? metadata->Synchronize(Action, Interval) : S_OK;
  }

 protected:
  bool Exists() override { return static_cast<bool>(name_); }

  // Each time anew: others may have deleted or renamed what was open. After a failure the old object stays,
  // since an operation may be at work with it. The reason stays on the thread, for whoever asked.
  HRESULT Open() {
    const auto name = name_.template As<IHostName>();
    com::Ref<IUnknown> opened;
    if (!name) return E_FAIL;
    com::SetErrorInfo(nullptr);
    if (IsHidden(this->Entry())) return ExplainAbsence(E_FAIL, this->Entry(), IDS_SURVEY_IS_HIDDEN);
    const HRESULT result = name->Open(opened.Out());
    const auto found = opened.template As<IHostDataset>();
    if (!found) return ExplainAbsence(FAILED(result) ? result : E_FAIL, this->Entry(), IDS_NOT_THERE);
    object_ = found;
    return S_OK;
  }
  const com::Ref<IHostDataset>& object() const { return object_; }
  template <class T>
  com::Ref<T> Opened() {
    return SUCCEEDED(Open()) ? object_.template As<T>() : nullptr;
  }
  // After the object got another name.
  HRESULT TakeNewName() {
    com::Ref<IHostName> renamed;
    RETURN_IF_FAILED(object_->GetFullName(renamed.Out()));
    const auto name = renamed.template As<IHostDatasetName>();
    if (!name) return E_UNEXPECTED;
    name_ = name;
    return S_OK;
  }

 private:
  static HRESULT NoName(BSTR* text) {
    if (!text) return E_POINTER;
    *text = nullptr;
    return E_FAIL;
  }

  com::Ref<IHostDatasetName> name_;
  com::Ref<IHostDataset> object_;
};

}  // namespace treehost
