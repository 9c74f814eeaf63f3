// How a library offers classes, and how everybody creates them.
//
// A new class of the deliverable Fieldstore takes three places:
//
//   idl/fieldstore.h
//     inline constexpr CLSID CLSID_SurveyName = "{4DB92A4D-AE2B-11D3-BBA7-204C4F4F5020}"_guid;
//   src/fieldstore/names/survey_names.h
//     class SurveyName final : public com::Object<SurveyName, ISurveyName> { ... };
//   src/fieldstore/module.cpp, in the table of com::thisLibrary (see Library below)
//     com::Class<SurveyName>(CLSID_SurveyName, u"Fieldstore.SurveyName.1"),
//
// A new deliverable has that table and a CMakeLists.txt; testing/host.h tells what tests get for free:
//
//   benchwise_server(Fieldstore LINK common)
//   benchwise_test(fieldstore SERVERS Fieldstore Hubkit)
//
// Everybody creates objects by class id or ProgID:
//
//   com::Ref<ISurveyName> name;
//   RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyName, &name));
//
// A room of platform/ offers classes in the same way: benchwise_room(geodb CLASSES LINK com).
//
// Activation reads HKEY_CLASSES_ROOT\CLSID\{...}\InprocServer32, loads that library
// once and for good, and asks it for the class's factory. Factories are kept, so that
// only the first object of a class pays for this.
#pragma once

#include <initializer_list>
#include <string_view>
#include <vector>

#include "com/module_state.h"
#include "com/ref.h"
#include "com/result.h"
#include "com/text.h"

inline constexpr CATID CATID_Programmable = "{40FC6ED5-2438-11CF-A3DB-080036F12502}"_guid;

struct IClassFactory : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000001-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT CreateInstance(IUnknown* outer, const GUID& iid, void** object) = 0;
  virtual HRESULT LockServer(bool lock) = 0;
};

namespace com {

// ---- creating objects

// A class nobody registered answers REGDB_E_CLASSNOTREG, one that its
// library doesn't make CLASS_E_CLASSNOTAVAILABLE.
COM_EXPORT HRESULT CreateInstance(const CLSID& clsid, IUnknown* outer, const GUID& iid, void** object);
COM_EXPORT HRESULT GetClassObject(const CLSID& clsid, Ref<IClassFactory>* factory);

template <class I>
HRESULT CreateObject(const CLSID& clsid, Ref<I>* object) {
  return CreateInstance(clsid, nullptr, I::iid, object->OutVoid());
}

COM_EXPORT HRESULT CLSIDFromProgID(std::u16string_view progId, CLSID* clsid);  // else CO_E_CLASSSTRING
// Either way of naming a class: a class id or a ProgID. The null id and CO_E_CLASSSTRING for other texts.
COM_EXPORT HRESULT CLSIDFromText(std::u16string_view text, CLSID* clsid);
COM_EXPORT HRESULT ProgIDFromCLSID(const CLSID& clsid, String* progId);  // the versioned one

template <class I>
HRESULT CreateObject(std::u16string_view progId, Ref<I>* object) {
  CLSID clsid;
  RETURN_IF_FAILED(CLSIDFromProgID(progId, &clsid));
  return CreateObject(clsid, object);
}

// ---- declaring classes

struct ClassEntry {
  CLSID clsid;
  std::u16string_view progId;  // with its version, "Fieldstore.SurveyName.1"
  HRESULT (*create)(IUnknown* outer, const GUID& iid, void** object);
  bool singleton = false;
  std::vector<CATID> categories = {};
  bool programmableKey = false;
  bool control = false;
  int toolboxBitmap = 0;
  bool bare = false;

  // The component categories that the class implements.
  ClassEntry In(std::initializer_list<CATID> ids) && {
    categories.insert(categories.end(), ids);
    return std::move(*this);
  }
  ClassEntry Programmable() && { return std::move(*this).In({CATID_Programmable}); }
  // An empty key "Programmable" in the class key, which some classes have instead of the category.
  ClassEntry ProgrammableKey() && {
    programmableKey = true;
    return std::move(*this);
  }
  // Registered as a control, with the number of its picture for tool boxes.
  ClassEntry Control(int bitmap) && {
    control = programmableKey = true;
    toolboxBitmap = bitmap;
    return std::move(*this);
  }
  // Its class key names neither ProgID nor library; the ProgID's key still leads to the class.
  ClassEntry Bare() && {
    bare = true;
    return std::move(*this);
  }
};

template <class T>
ClassEntry Class(const CLSID& clsid, std::u16string_view progId) {
  return {.clsid = clsid, .progId = progId, .create = &T::CreateInstance};
}

// One object per process. It lives until the process ends.
template <class T>
ClassEntry Singleton(const CLSID& clsid, std::u16string_view progId) {
  return {.clsid = clsid, .progId = progId, .create = &T::CreateInstance, .singleton = true};
}

// A component category that the library introduces for others to implement. Hosts preload those that are
// `listed`. Categories stay when the library is unregistered; listings go.
struct Category {
  CATID id;
  std::u16string_view description;
  bool listed = true;
};

//   const com::Library com::thisLibrary = {
//       .libid = LIBID_Fieldstore,
//       .name = u"Vosk Benchwise Fieldstore",
//       .classes = {
//           com::Class<SurveyName>(CLSID_SurveyName, u"Fieldstore.SurveyName.1"),
//           com::Class<DatasetExtension>(CLSID_..., u"Fieldstore.FieldstoreExtension.1").In({CATID_...}),
//           com::Singleton<Environment>(CLSID_..., u"Fieldstore.FieldstoreEnvironment.1"),
//       },
//   };
struct Library {
  GUID libid;
  std::u16string_view name;  // what the registry calls it
  std::vector<ClassEntry> classes = {};
  std::vector<Category> categories = {};
  // Settings of the library's own. They come first, and a failure leaves the classes as they are.
  HRESULT (*onRegister)() = nullptr;
  HRESULT (*onUnregister)() = nullptr;
};

// Each library with classes defines its own.
[[gnu::visibility("hidden")]] extern const Library thisLibrary;

// Makes classes available in this process without the registry, before registered ones. `library` stays.
COM_EXPORT void OfferClasses(const Library& library, ModuleState* module = &thisModule);

// Ends all singletons, the newest first; the next creation starts new
// ones. For the end of hosts and of test cases.
COM_EXPORT void ReleaseSingletons();

// ---- registration, called by the entry points and by tools/register

COM_EXPORT HRESULT RegisterLibrary(const Library& library);
COM_EXPORT HRESULT UnregisterLibrary(const Library& library);
COM_EXPORT HRESULT ClassObjectOf(const Library& library, ModuleState* module, const CLSID& clsid,
                                 const GUID& iid, void** object);

}  // namespace com
