/*
 * Records in the registry which component categories exist and which classes implement them, and
 * answers queries about both. The manager object keeps no state: each call reads or writes the
 * registry directly. A class belongs to a category if a subkey with the category's id exists under
 * the class's own key, so a search walks all registered classes and tests for these subkeys.
 * ClassesOf and the manager's enumeration share that search, and the enumeration then hands out
 * its result as a fixed list that later registrations don't change.
 */
#include "com/categories.h"

#include <algorithm>

#include "com/object.h"
#include "com/registration.h"
#include "os/registry.h"

namespace com {

namespace {

constexpr char16_t kDescription[] = u"409";  // the value's name is a language id

os::RegistryKey CategoryKey(const CATID& category) {
  return os::RegistryKey(HKEY_CLASSES_ROOT, u"Component Categories") / GuidText(category);
}

os::RegistryKey ImplementedKey(const CLSID& clsid) { return ClassKey(clsid) / u"Implemented Categories"; }

class ClassList final : public Object<ClassList, IEnumCLSID> {
 public:
  HRESULT FinalConstruct(std::vector<CLSID> classes) {
    classes_ = std::move(classes);
    return S_OK;
  }
  // With 5 classes, position 3 and count 4, it copies 2, reports 2 and returns S_FALSE; the next
  // call copies none.
  HRESULT Next(uint32_t count, CLSID* clsids, uint32_t* fetched) override {
    if (fetched) *fetched = 0;
    if (!clsids) return E_POINTER;
    // The position never passes the size, so this difference can't wrap around.
    const auto taken = static_cast<uint32_t>(std::min<std::size_t>(count, classes_.size() - position_));
    std::copy_n(classes_.begin() + static_cast<std::ptrdiff_t>(position_), taken, clsids);
    position_ += taken;
    if (fetched) *fetched = taken;
    return taken == count ? S_OK : S_FALSE;
  }
  HRESULT Skip(uint32_t count) override {
    // Compares with what is left instead of adding first, so a huge count can't overflow the
    // position. Skipping too far stops at the end.
    const bool enough = count <= classes_.size() - position_;
    position_ = enough ? position_ + count : classes_.size();
    return enough ? S_OK : S_FALSE;
  }
  HRESULT Reset() override {
    position_ = 0;
    return S_OK;
  }

 private:
  std::vector<CLSID> classes_;
  std::size_t position_ = 0;
};

std::vector<CLSID> ClassesOfAny(std::span<const CATID> categories) {
  std::vector<CLSID> found;
  for (const std::u16string& name : os::RegistryKey(HKEY_CLASSES_ROOT, u"CLSID").Keys()) {
    CLSID clsid;
    // Subkeys whose names are no class ids are passed over.
    if (!ParseGuid(name, &clsid)) continue;
    const os::RegistryKey key = ImplementedKey(clsid);
    // One match is enough, so a class in several of the categories is listed once. Without
    // categories nothing matches and the list is empty.
    if (std::any_of(categories.begin(), categories.end(),
                    [&](const CATID& category) { return (key / GuidText(category)).Exists(); }))
      found.push_back(clsid);
  }
  return found;
}

class CategoryManager final : public Object<CategoryManager, ICatRegister, ICatInformation> {
 public:
  // Stops at the first failure, and the categories written before it stay. The language id of the
  // entry is not used: the text goes under the one fixed name.
  HRESULT RegisterCategories(uint32_t count, const CATEGORYINFO* categories) override {
    if (!categories && count) return E_POINTER;
    return Guard([&]() -> HRESULT {
      for (const CATEGORYINFO& category : std::span(categories, count)) {
        // If all 128 characters are used there is no terminator; the search then stops at the
        // array's end and the whole array is the text.
        const auto* end = std::ranges::find(category.szDescription, u'\0');
        RETURN_IF_FAILED(
            ResultOf(CategoryKey(category.catid).SetText(kDescription, {category.szDescription, end})));
      }
      return S_OK;
    });
  }
  HRESULT UnRegisterCategories(uint32_t count, const CATID* categories) override {
    // Removes the category with its description. The marks under the classes that implement it are
    // not touched.
    return ForEach(count, categories,
                   [](const CATID& category) { return CategoryKey(category).DeleteTree(); });
  }
  HRESULT RegisterClassImplCategories(const CLSID& clsid, uint32_t count, const CATID* categories) override {
    return ForEach(count, categories, [&](const CATID& category) {
      // The key alone is the mark; it needs no value.
      return (ImplementedKey(clsid) / GuidText(category)).Create();
    });
  }
  HRESULT UnRegisterClassImplCategories(const CLSID& clsid, uint32_t count,
                                        const CATID* categories) override {
    return ForEach(count, categories, [&](const CATID& category) {
      return (ImplementedKey(clsid) / GuidText(category)).Delete();
    });
  }

  HRESULT GetCategoryDesc(const CATID& category, uint32_t, BSTR* description) override {
    if (!description) return E_POINTER;
    *description = nullptr;
    return Guard([&]() -> HRESULT {
      const auto text = CategoryKey(category).Text(kDescription);
      // A category without a description in the fixed language is reported like one that doesn't
      // exist.
      return text ? CopyText(*text, description) : kNoCategory;
    });
  }
  HRESULT EnumClassesOfCategories(uint32_t count, const CATID* implemented, IEnumCLSID** classes) override {
    if (!classes || (!implemented && count)) return E_POINTER;
    *classes = nullptr;
    return Guard([&]() -> HRESULT {
      return Make<ClassList>(ClassesOfAny(std::span(implemented, count))).CopyTo(classes);
    });
  }

 private:
  static constexpr HRESULT kNoCategory = MakeResult(0x80040160);

  // The frame of the registering calls: a null list is allowed only with a count of 0, and the
  // first failing action ends the loop without undoing earlier ones.
  template <class Action>
  static HRESULT ForEach(uint32_t count, const CATID* categories, Action action) {
    if (!categories && count) return E_POINTER;
    return Guard([&]() -> HRESULT {
      for (const CATID& category : std::span(categories, count)) RETURN_IF_FAILED(ResultOf(action(category)));
      return S_OK;
    });
  }
};

}  // namespace

std::vector<CLSID> ClassesOf(const CATID& category) { return ClassesOfAny({&category, 1}); }

const Library& CategoryManagerLibrary() {
  // Static because the factories keep references to the entries in classes, which therefore must
  // not move or end.
  static const Library library = {
      .name = u"Component categories",
      .classes = {Class<CategoryManager>(CLSID_StdComponentCategoriesMgr, u"")},
  };
  return library;
}

}  // namespace com
