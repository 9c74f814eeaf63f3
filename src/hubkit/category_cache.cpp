/*
 * Keeps lists of the COM classes that implement chosen component categories, and stores in the
 * registry which categories a product cares about. Categories are added first, one by one or from
 * a product's RegisteredCategories key; Refresh then walks the registered classes and fills the
 * lists, and get_ClassIDs hands out a copy of one. A category added since the last Refresh has an
 * empty list until the next. Methods that take a category's ProgID turn it into a GUID and call
 * their counterpart.
 */
#include "hubkit/category_cache.h"

#include "com/answer.h"
#include "com/module.h"
#include "hubkit/elapsed_timer.h"

namespace hubkit {

namespace {

constexpr std::size_t kLongestProduct = 1000;

// A list of classes as it was when it was asked for.
class ClassIds final : public com::Object<ClassIds, IEnumClassID> {
 public:
  HRESULT FinalConstruct(const CATID& category, const std::vector<CLSID>& classes) {
    category_ = category;
    classes_ = classes;
    return S_OK;
  }

  HRESULT get_Category(GUID* Category) override { return com::Answer(category_, Category); }
  HRESULT get_CategoryAsProgID(BSTR* Category) override { return ProgIdOf(category_, Category); }
  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }
  HRESULT NextClassID(GUID* ClassID) override {
    if (!ClassID) return E_POINTER;
    *ClassID = GUID_NULL;
    // The end is S_FALSE together with GUID_NULL, and further calls repeat it until Reset.
    if (next_ == classes_.size()) return S_FALSE;
    *ClassID = classes_[next_++];
    return S_OK;
  }
  HRESULT NextClassIDAsProgID(BSTR* ClassID) override {
    if (!ClassID) return E_POINTER;
    *ClassID = nullptr;
    CLSID clsid;
    // Only S_FALSE means the end; a null text alone may belong to a class that has no ProgID.
    return NextClassID(&clsid) == S_OK ? ProgIdOf(clsid, ClassID) : S_FALSE;
  }

 private:
  // Null for a class without one.
  static HRESULT ProgIdOf(const CLSID& clsid, BSTR* out) {
    com::String progId;
    com::ProgIDFromCLSID(clsid, &progId);
    return progId.CopyTo(out);
  }

  CATID category_;
  std::vector<CLSID> classes_;
  std::size_t next_ = 0;
};

// An empty name has to be refused, because ProductKey would then mean SOFTWARE itself, which
// DeleteRegisteredCategories tries to delete. A name of 1000 characters passes, one of 1001
// doesn't.
bool IsProduct(BSTR name) {
  const std::size_t length = com::TextLength(name);
  return length > 0 && length <= kLongestProduct;
}

os::RegistryKey ProductKey(BSTR product) {
  return os::RegistryKey(HKEY_LOCAL_MACHINE, u"SOFTWARE") / com::View(product);
}
os::RegistryKey ListKey(BSTR product) { return ProductKey(product) / u"RegisteredCategories"; }

// Keys that are GUIDs; others aren't ours.
std::vector<GUID> GuidKeys(const os::RegistryKey& key) {
  std::vector<GUID> guids;
  for (const std::u16string& name : key.Keys()) {
    GUID guid;
    if (com::ParseGuid(name, &guid)) guids.push_back(guid);
  }
  return guids;
}

}  // namespace

HRESULT CategoryCache::FinalConstruct() { return classes_.Exists() ? S_OK : E_FAIL; }

// Lists handed out before are copies and stay usable; get_ClassIDs knows no category until one is
// added again.
HRESULT CategoryCache::RemoveAllCategories() {
  categories_.clear();
  return S_OK;
}

HRESULT CategoryCache::Refresh() {
  return com::Guard([&] {
    // Changed() stands first so that it is asked every time, even when a new category calls for
    // reading anyway.
    if (watch_.Changed() || categoryIsNew_) ReadClasses();
  });
}

void CategoryCache::ReadClasses() {
  const ElapsedTimer timer("----- CComponentCategoryCache::RefreshCache()");
  // If the walk breaks off with an exception, the mark stays set and the next Refresh reads
  // everything again, instead of taking half-filled lists for complete ones.
  categoryIsNew_ = true;  // until the end is reached
  // Empties the lists but keeps the categories, which are the ones to look for.
  for (auto& [category, classes] : categories_) classes.clear();
  for (const CLSID& clsid : GuidKeys(classes_)) {
    for (const CATID& category : GuidKeys(classes_ / com::GuidText(clsid) / u"Implemented Categories")) {
      // Categories nobody added are passed over. A class that implements several of the added ones
      // lands in each of their lists.
      if (const auto found = categories_.find(category); found != categories_.end())
        found->second.push_back(clsid);
    }
  }
  categoryIsNew_ = false;
}

HRESULT CategoryCache::AddCategory(const GUID& Category) {
  return com::Guard([&] {
    // Adding a category a second time keeps its list and causes no new reading.
    if (categories_.try_emplace(Category).second) categoryIsNew_ = true;
  });
}

HRESULT CategoryCache::AddCategoryByProgID(BSTR ProgIDCategory) {
  CATID category;
  RETURN_IF_FAILED(com::CLSIDFromProgID(com::View(ProgIDCategory), &category));
  return AddCategory(category);
}

HRESULT CategoryCache::get_ClassIDs(const GUID& Category, IEnumClassID** ClassIDs) {
  if (!ClassIDs) return E_POINTER;
  *ClassIDs = nullptr;
  const auto found = categories_.find(Category);
  // An unknown category is an error, whereas a known one without classes gives an empty list.
  if (found == categories_.end()) return E_INVALIDARG;
  com::Ref<ClassIds> list;
  if (FAILED(com::Create(&list, Category, found->second))) return E_UNEXPECTED;
  return list.CopyTo(ClassIDs);
}

HRESULT CategoryCache::get_ClassIDsByProgID(BSTR ProgIDCategory, IEnumClassID** ClassIDs) {
  CATID category;
  RETURN_IF_FAILED(com::CLSIDFromProgID(com::View(ProgIDCategory), &category));
  return get_ClassIDs(category, ClassIDs);
}

HRESULT CategoryCache::LoadRegisteredCategories(BSTR RegKey) {
  if (!IsProduct(RegKey)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const os::RegistryKey list = ListKey(RegKey);
    if (!list.Exists()) return E_FAIL;
    // Stops at the first failure; the categories added before it stay.
    for (const CATID& category : GuidKeys(list)) RETURN_IF_FAILED(AddCategory(category));
    return S_OK;
  });
}

HRESULT CategoryCache::DeleteRegisteredCategories(BSTR RegKey) {
  if (!IsProduct(RegKey)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    (void)ListKey(RegKey).Delete();  // stays while categories are registered
    const os::RegistryKey product = ProductKey(RegKey);
    if (!product.Exists()) return E_FAIL;
    // The product key is deleted only when it has no subkey left. One that remains, such as the
    // list with categories still in it, counts as success.
    return product.KeyAt(0) || product.Delete().ok() ? S_OK : E_FAIL;
  });
}

HRESULT CategoryCache::RegisterCategory(BSTR RegKey, const GUID& Category) {
  if (!IsProduct(RegKey)) return E_INVALIDARG;
  return com::Guard(
      [&] { return (ListKey(RegKey) / com::GuidText(Category)).Create().ok() ? S_OK : E_FAIL; });
}

HRESULT CategoryCache::RegisterCategoryByProgID(BSTR RegKey, BSTR ProgIDCategory) {
  CATID category;
  RETURN_IF_FAILED(com::CLSIDFromProgID(com::View(ProgIDCategory), &category));
  return RegisterCategory(RegKey, category);
}

// Removes the one entry in the registry. The list key stays even when it is empty, and categories
// already loaded into the cache aren't touched.
HRESULT CategoryCache::UnregisterCategory(BSTR RegKey, const GUID& Category) {
  if (!IsProduct(RegKey)) return E_INVALIDARG;
  return com::Guard(
      [&] { return (ListKey(RegKey) / com::GuidText(Category)).Delete().ok() ? S_OK : E_FAIL; });
}

HRESULT CategoryCache::UnregisterCategoryByProgID(BSTR RegKey, BSTR ProgIDCategory) {
  CATID category;
  RETURN_IF_FAILED(com::CLSIDFromProgID(com::View(ProgIDCategory), &category));
  return UnregisterCategory(RegKey, category);
}

}  // namespace hubkit
