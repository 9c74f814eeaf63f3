// Catalog objects: what all of them answer alike, for the host's own and for those of servers.
//
//   class SurveyEntry final : public host::CatalogEntry<SurveyEntry, IGxSurvey> {
//    public:
//     static constexpr CLSID kClass = CLSID_GxSurvey;
//     static constexpr host::EntryPictures kPictures = {IDB_SURVEY_SMALL, ...};
//     HRESULT get_Name(BSTR* Name) override { ... }
//     HRESULT get_Category(BSTR* Category) override { ... }
//     ...
//   };
//
// An object with children is a CatalogContainer and reads them in ReadChildren. Parents hold their children
// and these their parent, until they are detached.
#pragma once

#include <map>
#include <utility>
#include <vector>

#include "com/answer.h"
#include "com/module.h"
#include "com/object.h"
#include "com/variant.h"
#include "idl/host_catalog.h"
#include "idl/host_identifier.h"
#include "os/text.h"
#include "ui/drawing/resource_picture.h"

namespace host {

inline HRESULT NewIdentifier(const GUID& guid, IHostIdentifier** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  com::Ref<IHostIdentifier> identifier;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostIdentifier, &identifier));
  RETURN_IF_FAILED(identifier->put_Value(com::Variant(com::GuidText(guid))));
  return identifier.CopyTo(out);
}

// A list of catalog objects in the order in which they were added.
class CatalogObjectList final : public com::Object<CatalogObjectList, IHostCatalogObjectContainer> {
 public:
  HRESULT Next(IHostCatalogObject** Object) override {
    if (!Object) return E_POINTER;
    *Object = nullptr;
    return at_ < objects_.size() ? objects_[at_++].CopyTo(Object) : S_FALSE;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }
  HRESULT Add(IHostCatalogObject* Object) override {
    return com::Guard([&] { objects_.push_back(Object); });
  }

 private:
  std::vector<com::Ref<IHostCatalogObject>> objects_;
  std::size_t at_ = 0;
};

using CatalogObjects = std::vector<com::Ref<IHostCatalogObject>>;

inline HRESULT ListObjects(const CatalogObjects& objects, IHostCatalogObjectContainer** list) {
  if (!list) return E_POINTER;
  *list = nullptr;
  com::Ref<CatalogObjectList> made;
  RETURN_IF_FAILED(com::Create(&made));
  for (const auto& object : objects) RETURN_IF_FAILED(made->Add(object));
  return made.CopyTo(list);
}

inline CatalogObjects ReadList(IHostCatalogObjectContainer* list) {
  CatalogObjects objects;
  if (!list) return objects;
  list->Reset();
  for (com::Ref<IHostCatalogObject> object; list->Next(object.Out()) == S_OK && object;)
    objects.push_back(object);
  return objects;
}

// What is copied or dropped. Objects without a name of their own are left out.
class CatalogNameList final : public com::Object<CatalogNameList, IHostEnumName> {
 public:
  HRESULT FinalConstruct(const CatalogObjects& objects) {
    for (const auto& object : objects) {
      com::Ref<IHostName> name;
      if (SUCCEEDED(object->get_InternalObjectName(name.Out())) && name) names_.push_back(name);
    }
    return S_OK;
  }
  HRESULT Next(IHostName** Name) override {
    if (!Name) return E_POINTER;
    *Name = nullptr;
    return at_ < names_.size() ? names_[at_++].CopyTo(Name) : S_FALSE;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<com::Ref<IHostName>> names_;
  std::size_t at_ = 0;
};

// Numbers of pictures in the resources of the object's library, 16 and 32 pixels wide.
struct EntryPictures {
  int small, smallOpen, large, largeOpen;
};

// Loaded once and kept: all objects of a class share them.
inline uint32_t SharedPicture(int id) {
  static std::map<int, ui::HBITMAP> pictures;
  const auto [place, isNew] = pictures.try_emplace(id);
  if (isNew) place->second = ui::LoadBitmap(id);
  return place->second;
}

inline constexpr char16_t kNameProperty[] = u"VOSK_GxObject_Name";
inline constexpr char16_t kTypeProperty[] = u"VOSK_GxObject_Type";

template <class Self, class... More>
class CatalogEntry
    : public com::Object<Self, IHostCatalogObject, IHostCatalogObjectUI, IHostCatalogObjectEdit,
                         IHostCatalogObjectProperties, IHostCatalogObjectConnection,
                         IHostCatalogObjectChildren, IHostCatalogObjectPaste, More...> {
 public:
  HRESULT get_FullName(BSTR* FullName) override {
    if (!FullName) return E_POINTER;
    *FullName = nullptr;
    return catalog_ ? catalog_->FullNameOf(Entry(), FullName) : E_FAIL;
  }
  HRESULT get_BaseName(BSTR* BaseName) override { return this->get_Name(BaseName); }
  HRESULT get_Parent(IHostCatalogObject** Parent) override { return parent_.CopyTo(Parent); }
  HRESULT get_ClassID(IHostIdentifier** ClassID) override { return NewIdentifier(Self::kClass, ClassID); }
  HRESULT get_InternalObjectName(IHostName** Name) override {
    if (!Name) return E_POINTER;
    *Name = nullptr;
    return E_NOTIMPL;
  }
  HRESULT get_IsValid(VARIANT_BOOL* IsValid) override { return com::Answer(Attached() && Exists(), IsValid); }
  HRESULT Attach(IHostCatalogObject* Parent, IHostCatalog* Catalog) override {
    if (parent_ || catalog_) return E_UNEXPECTED;
    parent_ = Parent;
    catalog_ = Catalog;
    return S_OK;
  }
  HRESULT Detach() override {
    com::Ref<IHostCatalogSelectionSet> selection;
    if (catalog_ && SUCCEEDED(catalog_->get_Selection(selection.Out())) && selection) {
      selection->RemoveObject(Entry(), 0);
    }
    parent_.Reset();
    catalog_.Reset();
    return S_OK;
  }
  HRESULT Refresh() override {
    if (catalog_) catalog_->ObjectRefreshed(Entry());
    return S_OK;
  }

  HRESULT get_PropertyCount(int32_t* Count) override { return com::Answer(2, Count); }
  HRESULT GetPropertyByIndex(int32_t Index, BSTR* Name, VARIANT* Value) override {
    if (!Value) return E_POINTER;
    com::ClearVariant(Value);
    if (Index != 0 && Index != 1) return E_INVALIDARG;
    RETURN_IF_FAILED(com::CopyText(Index == 0 ? kNameProperty : kTypeProperty, Name));
    com::String text;
    RETURN_IF_FAILED(Index == 0 ? this->get_Name(text.Out()) : this->get_Category(text.Out()));
    *Value = com::Variant(text.view()).Detach();
    return S_OK;
  }
  HRESULT GetProperty(BSTR Name, VARIANT* Value) override {
    if (!Value) return E_POINTER;
    com::ClearVariant(Value);
    if (!Name) return E_INVALIDARG;
    com::String ignored;
    if (os::EqualNoCase(com::View(Name), kNameProperty)) return GetPropertyByIndex(0, ignored.Out(), Value);
    if (os::EqualNoCase(com::View(Name), kTypeProperty)) return GetPropertyByIndex(1, ignored.Out(), Value);
    return S_OK;
  }
  HRESULT SetProperty(BSTR, VARIANT) override { return E_FAIL; }

  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return com::Answer(VARIANT_FALSE, CanRename); }
  HRESULT Rename(BSTR) override { return E_FAIL; }
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return com::Answer(VARIANT_FALSE, CanDelete); }
  HRESULT Delete() override { return E_FAIL; }
  HRESULT EditProperties(int32_t) override { return E_NOTIMPL; }
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override { return com::Answer(VARIANT_FALSE, CanCopy); }

  HRESULT get_SmallImage(uint32_t* Bitmap) override {
    return com::Answer(SharedPicture(Pictures().small), Bitmap);
  }
  HRESULT get_SmallOpenImage(uint32_t* Bitmap) override {
    return com::Answer(SharedPicture(Pictures().smallOpen), Bitmap);
  }
  HRESULT get_LargeImage(uint32_t* Bitmap) override {
    return com::Answer(SharedPicture(Pictures().large), Bitmap);
  }
  HRESULT get_LargeOpenImage(uint32_t* Bitmap) override {
    return com::Answer(SharedPicture(Pictures().largeOpen), Bitmap);
  }
  HRESULT get_ContextMenu(IHostIdentifier** Menu) override { return HandOutMenu(ContextMenuClass(), Menu); }
  HRESULT get_NewMenu(IHostIdentifier** Menu) override { return HandOutMenu(NewMenuClass(), Menu); }

  HRESULT Connect() override { return S_OK; }
  HRESULT Disconnect() override { return S_OK; }

  HRESULT get_ShowsChildren(VARIANT_BOOL* ShowsChildren) override {
    return com::Answer(VARIANT_FALSE, ShowsChildren);
  }
  HRESULT get_Children(IHostCatalogObjectContainer** Children) override {
    return com::Answer(nullptr, Children);
  }
  HRESULT get_HasChildren(VARIANT_BOOL* HasChildren) override {
    return com::Answer(VARIANT_FALSE, HasChildren);
  }
  HRESULT AddChild(IHostCatalogObject*, IHostCatalogObject**) override { return E_NOTIMPL; }
  HRESULT DeleteChild(IHostCatalogObject*) override { return S_OK; }

  HRESULT CanPaste(IHostEnumName*, VARIANT_BOOL* Move, VARIANT_BOOL* CanPaste) override {
    if (!Move || !CanPaste) return E_POINTER;
    *Move = *CanPaste = VARIANT_FALSE;
    return S_OK;
  }
  HRESULT Paste(IHostEnumName*, VARIANT_BOOL* Move, VARIANT_BOOL* Pasted) override {
    if (!Move || !Pasted) return E_POINTER;
    *Move = *Pasted = VARIANT_FALSE;
    return S_OK;
  }

 protected:
  virtual bool Exists() { return true; }  // what the object stands for
  virtual EntryPictures Pictures() { return Self::kPictures; }
  virtual CLSID ContextMenuClass() { return GUID_NULL; }
  virtual CLSID NewMenuClass() { return GUID_NULL; }

  IHostCatalogObject* Entry() { return this; }
  bool Attached() const { return parent_ && catalog_; }
  IHostCatalogObject* parent() const { return parent_; }
  IHostCatalog* catalog() const { return catalog_; }
  void AnnounceChange() {
    if (catalog_) catalog_->ObjectChanged(Entry());
  }
  // After what it stands for has gone: the parent drops it and tells the catalog.
  HRESULT LeaveParent() {
    const com::Ref<IHostCatalogObject> parent = parent_;
    const auto siblings = parent.template As<IHostCatalogObjectChildren>();
    return siblings ? siblings->DeleteChild(Entry()) : S_OK;
  }

 private:
  static HRESULT HandOutMenu(const CLSID& menu, IHostIdentifier** out) {
    return menu == GUID_NULL ? com::Answer(nullptr, out) : NewIdentifier(menu, out);
  }

  com::Ref<IHostCatalogObject> parent_;
  com::Ref<IHostCatalog> catalog_;
};

template <class Self, class... More>
class CatalogContainer : public CatalogEntry<Self, More...> {
 public:
  // A selection below moves up first: who shows its place would have the children read again.
  HRESULT Detach() override {
    const HRESULT result = CatalogEntry<Self, More...>::Detach();
    ClearChildren();
    return result;
  }
  HRESULT Refresh() override {
    const com::Ref<IHostCatalogObject> self = this->Entry();
    ClearChildren();
    LoadChildren();
    return CatalogEntry<Self, More...>::Refresh();
  }
  HRESULT Disconnect() override {
    for (const auto& child : children_) {
      if (const auto connection = child.template As<IHostCatalogObjectConnection>()) connection->Disconnect();
    }
    return S_OK;
  }

  HRESULT get_ShowsChildren(VARIANT_BOOL* ShowsChildren) override {
    return com::Answer(VARIANT_TRUE, ShowsChildren);
  }
  HRESULT get_HasChildren(VARIANT_BOOL* HasChildren) override {
    return com::Answer(VARIANT_TRUE, HasChildren);
  }
  HRESULT get_Children(IHostCatalogObjectContainer** Children) override {
    if (!Children) return E_POINTER;
    *Children = nullptr;
    RETURN_IF_FAILED(LoadChildren());
    return ListObjects(children_, Children);
  }
  HRESULT AddChild(IHostCatalogObject* Object, IHostCatalogObject** Child) override {
    if (!Child) return E_POINTER;
    *Child = nullptr;
    if (!Object || !AcceptsChild(Object)) return E_INVALIDARG;
    return com::Guard([&]() -> HRESULT {
      LoadChildren();
      for (const auto& child : children_) {
        if (IsSameEntry(child, Object)) return child.CopyTo(Child);
      }
      RETURN_IF_FAILED(Object->Attach(this->Entry(), this->catalog()));
      children_.push_back(Object);
      if (this->catalog()) this->catalog()->ObjectAdded(Object);
      return com::Ref<IHostCatalogObject>(Object).CopyTo(Child);
    });
  }
  HRESULT DeleteChild(IHostCatalogObject* Child) override {
    if (!Child) return E_POINTER;
    for (auto place = children_.begin(); place != children_.end(); ++place) {
      if (!com::SameObject(*place, Child)) continue;
      const com::Ref<IHostCatalogObject> child = *place;
      const com::Ref<IHostCatalog> catalog = this->catalog();
      children_.erase(place);
      child->Detach();
      if (catalog) catalog->ObjectDeleted(child);
      break;
    }
    return S_OK;
  }

 protected:
  // New objects in their order; they are attached here.
  virtual HRESULT ReadChildren(CatalogObjects* children) = 0;
  virtual bool AcceptsChild(IHostCatalogObject*) { return true; }
  virtual bool IsSameEntry(IHostCatalogObject* a, IHostCatalogObject* b) {
    com::String nameA, nameB, categoryA, categoryB;
    return SUCCEEDED(a->get_Name(nameA.Out())) && SUCCEEDED(b->get_Name(nameB.Out())) &&
           SUCCEEDED(a->get_Category(categoryA.Out())) && SUCCEEDED(b->get_Category(categoryB.Out())) &&
           nameA.view() == nameB.view() && categoryA.view() == categoryB.view();
  }

  HRESULT LoadChildren() {
    if (loaded_) return S_OK;
    CatalogObjects found;
    RETURN_IF_FAILED(com::Guard([&] { return ReadChildren(&found); }));
    ClearChildren();
    for (const auto& child : found) {
      if (SUCCEEDED(child->Attach(this->Entry(), this->catalog()))) children_.push_back(child);
    }
    loaded_ = true;
    return S_OK;
  }
  void ClearChildren() {
    loaded_ = false;
    for (const auto& child : std::exchange(children_, {})) child->Detach();
  }
  bool loaded() const { return loaded_; }
  const CatalogObjects& children() const { return children_; }

 private:
  CatalogObjects children_;
  bool loaded_ = false;
};

}  // namespace host
