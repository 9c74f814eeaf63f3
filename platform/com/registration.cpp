/*
 * Writes a library's classes, categories and type library record to the registry, and takes them
 * out again. The helpers throw Failure when a required step fails, and the Guard in
 * RegisterLibrary and UnregisterLibrary turns that into a result code. Nothing is rolled back: a
 * failure halfway leaves the keys written or removed so far. Registering again replaces each class
 * key as a whole, but writes over the ProgID keys in place.
 */
#include "com/registration.h"

#include <dlfcn.h>

#include "com/categories.h"
#include "com/module.h"
#include "os/numbers.h"
#include "os/paths.h"

namespace com {

void ForgetClass(const CLSID& clsid);  // activation.cpp

namespace {

constexpr HRESULT kLibraryNotRegistered = MakeResult(0x8002801C);
constexpr char16_t kListedCategories[] = u"SOFTWARE\\Vosk\\Benchwise\\RegisteredCategories";

os::Path FileOf(const Library& library) {
  // The file is found by the address of `library` itself, so that object has to be a static one
  // inside the component library, not a copy on the stack or heap.
  Dl_info info{};
  if (!dladdr(&library, &info) || !info.dli_fname) throw Failure(E_UNEXPECTED);
  return os::Path::FromNative(info.dli_fname).Absolute();
}

std::u16string_view WithoutVersion(std::u16string_view progId) {
  // "Fieldstore.SurveyName.1" gives "Fieldstore.SurveyName". Without a dot rfind returns npos, and
  // the whole text comes back.
  return progId.substr(0, progId.rfind(u'.'));
}

void Write(const os::RegistryKey& key, std::u16string_view value = {}, std::u16string_view name = {}) {
  // An empty value only creates the key, so a class without a ProgID gets a key without a name.
  ThrowIfFailed(ResultOf(value.empty() ? key.Create() : key.SetText(name, value)));
}

void WriteClass(const ClassEntry& entry, const Library& library, const os::Path& file) {
  const std::u16string clsid = GuidText(entry.clsid);
  const std::u16string_view name = WithoutVersion(entry.progId);
  if (!entry.progId.empty()) {
    const os::RegistryKey versioned(HKEY_CLASSES_ROOT, entry.progId), plain(HKEY_CLASSES_ROOT, name);
    Write(versioned, name);
    Write(versioned / u"CLSID", clsid);
    Write(plain, name);
    Write(plain / u"CLSID", clsid);
    Write(plain / u"CurVer", entry.progId);
  }

  const os::RegistryKey key = ClassKey(entry.clsid);
  // Starting from an empty key keeps entries of an earlier registration, such as a dropped
  // category, from staying behind.
  if (key.Exists()) ThrowIfFailed(ResultOf(key.DeleteTree()));
  Write(key, name);
  Write(key / u"InprocServer32", file.text());
  Write(key / u"InprocServer32", u"Apartment", u"ThreadingModel");
  if (!entry.bare) {
    if (!entry.progId.empty()) {
      Write(key / u"ProgID", entry.progId);
      Write(key / u"VersionIndependentProgID", name);
    }
    Write(key / u"TypeLib", GuidText(library.libid));
  }
  for (const CATID& category : entry.categories) Write(key / u"Implemented Categories" / GuidText(category));
  if (entry.programmableKey) Write(key / u"Programmable");
  if (entry.control) {
    Write(key / u"Control");
    Write(key / u"Insertable");
    Write(key / u"ToolboxBitmap32", file.text() + u", " + os::Digits(entry.toolboxBitmap));
    // Subkey 1 holds the flags for the content aspect, the 0 here those for other aspects. The
    // number below is their sum: 1 + 16 + 128 + 256 + 131072 = 131473.
    Write(key / u"MiscStatus", u"0");
    // Recompose on resize, can't link inside, inside-out, activate when visible, set client site first.
    Write(key / u"MiscStatus" / u"1", u"131473");
    Write(key / u"Version", u"1.0");
  }
}

void Remove(const os::RegistryKey& key) {
  if (key.Exists()) ThrowIfFailed(ResultOf(key.DeleteTree()));
}

// A category without description or listing still works: its failures don't stop a registration.
void WriteCategory(const Category& category) {
  Ref<ICatRegister> manager;
  if (SUCCEEDED(CreateObject(CLSID_StdComponentCategoriesMgr, &manager))) {
    CATEGORYINFO info{.catid = category.id};
    // Copies at most one character less than the array holds; the rest of `info` is zero, so the
    // description stays terminated.
    category.description.copy(info.szDescription, std::size(info.szDescription) - 1);
    manager->RegisterCategories(1, &info);
  }
  if (category.listed) {
    (void)(os::RegistryKey(HKEY_LOCAL_MACHINE, kListedCategories) / GuidText(category.id)).Create();
  }
}

}  // namespace

HRESULT RegisterLibrary(const Library& library) {
  return Guard([&] {
    const os::Path file = FileOf(library);
    // Runs before the first key is written, so a library that refuses here leaves the registry as
    // this function found it.
    if (library.onRegister) ThrowIfFailed(library.onRegister());
    for (const Category& category : library.categories) WriteCategory(category);
    for (const ClassEntry& entry : library.classes) WriteClass(entry, library, file);
    const os::RegistryKey record =
        os::RegistryKey(HKEY_CLASSES_ROOT, u"TypeLib") / GuidText(library.libid) / u"1.0";
    Write(record, library.name);
    Write(record / u"0\\linux", file.text());
    Write(record / u"HELPDIR", file.Folder().text());
  });
}

HRESULT UnregisterLibrary(const Library& library) {
  return Guard([&]() -> HRESULT {
    if (library.onUnregister) RETURN_IF_FAILED(library.onUnregister());
    for (const Category& category : library.categories) {
      (void)(os::RegistryKey(HKEY_LOCAL_MACHINE, kListedCategories) / GuidText(category.id)).Delete();
    }
    for (const ClassEntry& entry : library.classes) {
      ForgetClass(entry.clsid);
      if (!entry.progId.empty()) {
        Remove(os::RegistryKey(HKEY_CLASSES_ROOT, entry.progId));
        Remove(os::RegistryKey(HKEY_CLASSES_ROOT, WithoutVersion(entry.progId)));
      }
      Remove(ClassKey(entry.clsid));
    }
    const os::RegistryKey record = os::RegistryKey(HKEY_CLASSES_ROOT, u"TypeLib") / GuidText(library.libid);
    // Checked last, so the classes are removed even when the library's own record is gone. The
    // deletion below takes the whole libid key, with every version under it.
    if (!record.Exists()) return kLibraryNotRegistered;
    return ResultOf(record.DeleteTree());
  });
}

}  // namespace com
