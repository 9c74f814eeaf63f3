// From a class id to an object: the factories of loaded libraries, and the way to libraries not loaded yet.
#include <algorithm>
#include <memory>
#include <unordered_map>

#include "com/categories.h"
#include "com/module.h"
#include "com/object.h"
#include "com/server.h"
#include "os/registry.h"

namespace com {

namespace {

// Lives as long as the process, so its count only says how many locks clients hold on the library.
class Factory final : public IClassFactory {
 public:
  // Keeps a reference to the entry, so the library's class list must stay at its address as long
  // as the factory.
  Factory(const ClassEntry& entry, ModuleState* module) : entry_(entry), module_(module) {}

  HRESULT QueryInterface(const GUID& iid, void** object) override {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (iid != IUnknown::iid && iid != IClassFactory::iid) return E_NOINTERFACE;
    AddRef();
    *object = this;
    return S_OK;
  }
  // Each reference counts as a lock on the module as well, so Release has to take back both.
  // Reaching zero deletes nothing, since the factory belongs to Activation.
  uint32_t AddRef() override {
    ++module_->locks;
    return ++references_;
  }
  uint32_t Release() override {
    --module_->locks;
    return --references_;
  }

  // An ordinary class gets a new object from its entry for each call. A singleton is started on
  // the first request and then only queried for the interface.
  HRESULT CreateInstance(IUnknown* outer, const GUID& iid, void** object) override {
    if (!entry_.singleton) return entry_.create(outer, iid, object);
    if (!object) return E_POINTER;
    *object = nullptr;
    // The one object is shared by all clients and so can't become part of a single outer object.
    if (outer) return CLASS_E_NOAGGREGATION;
    RETURN_IF_FAILED(Start());
    return instance_->QueryInterface(iid, object);
  }
  HRESULT LockServer(bool lock) override {
    module_->locks += lock ? 1 : -1;
    return S_OK;
  }

  bool running() const { return started_; }
  void End() {
    instance_.Reset();
    started_ = false;
  }

 private:
  HRESULT Start();

  // Its address is also the factory's key in Activation.
  const ClassEntry& entry_;
  ModuleState* module_;
  uint32_t references_ = 0;
  // A singleton's only object, and the result of its construction for all who ask.
  bool started_ = false;
  HRESULT result_ = E_UNEXPECTED;
  Ref<IUnknown> instance_;
};

struct Activation {
  // Makes the category manager available without a registry entry. Offer works on the members
  // directly; going through State() here would enter its static initialization a second time.
  Activation() { Offer(CategoryManagerLibrary(), &thisModule); }

  // One factory for each entry, whichever way the class is asked for. This is what keeps a
  // singleton single.
  Factory* FactoryOf(const ClassEntry& entry, ModuleState* module) {
    std::unique_ptr<Factory>& factory = factories[&entry];
    if (!factory) factory = std::make_unique<Factory>(entry, module);
    return factory.get();
  }
  void Offer(const Library& library, ModuleState* module) {
    // A later offer of the same class id takes the place of the earlier one, whose factory still
    // lives on in factories.
    for (const ClassEntry& entry : library.classes) known[entry.clsid] = FactoryOf(entry, module);
  }

  // Plain pointers that hold no reference, so being known here doesn't count as a lock on a
  // library.
  std::unordered_map<CLSID, IClassFactory*> known;  // the short way, once a class was found
  std::unordered_map<const ClassEntry*, std::unique_ptr<Factory>> factories;
  std::vector<Factory*> singletons;  // in the order of their start
};

// Never destroyed: objects may use it until the last library's end.
Activation& State() {
  static auto* state = new Activation;
  return *state;
}

HRESULT Factory::Start() {
  if (started_) return result_;
  // Set before the construction, so that a nested request for the same class returns the
  // E_UNEXPECTED below instead of recursing without end. A failure is kept too and is returned to
  // later callers until End.
  started_ = true;
  result_ = E_UNEXPECTED;  // for a class whose construction asks for itself
  result_ = entry_.create(nullptr, IUnknown::iid, instance_.OutVoid());
  // Added only after the construction: if A creates B while it is built, the order is B, A.
  // ReleaseSingletons goes from the back and ends A while B still exists.
  State().singletons.push_back(this);
  return result_;
}

// The pointer it gives carries no reference of its own; GetClassObject adds one for its caller.
HRESULT FindFactory(const CLSID& clsid, IClassFactory** factory) {
  Activation& state = State();
  if (auto found = state.known.find(clsid); found != state.known.end()) {
    *factory = found->second;
    return S_OK;
  }
  return Guard([&]() -> HRESULT {
    const auto file =
        os::RegistryKey(HKEY_CLASSES_ROOT, u"CLSID\\" + GuidText(clsid) + u"\\InprocServer32").Text();
    if (!file) return REGDB_E_CLASSNOTREG;
    Server server;
    RETURN_IF_FAILED(LoadServer(*file, &server));
    Ref<IClassFactory> loaded;
    // The reference in loaded ends with this block while known keeps the bare pointer. This relies
    // on factories that outlive their last Release, as Factory does.
    RETURN_IF_FAILED(server.getClassObject(clsid, IClassFactory::iid, loaded.OutVoid()));
    *factory = state.known[clsid] = loaded.get();
    return S_OK;
  });
}

}  // namespace

HRESULT CreateInstance(const CLSID& clsid, IUnknown* outer, const GUID& iid, void** object) {
  if (!object) return E_POINTER;
  *object = nullptr;
  IClassFactory* factory = nullptr;
  RETURN_IF_FAILED(FindFactory(clsid, &factory));
  return factory->CreateInstance(outer, iid, object);
}

HRESULT GetClassObject(const CLSID& clsid, Ref<IClassFactory>* factory) {
  IClassFactory* found = nullptr;
  factory->Reset();
  RETURN_IF_FAILED(FindFactory(clsid, &found));
  *factory = found;
  return S_OK;
}

// An aggregated object has to be asked for IUnknown at its creation. That gives its own IUnknown,
// through which the owner holds it and reaches its interfaces.
HRESULT Aggregated::CreateWith(const CLSID& clsid, IUnknown* controlling) {
  return CreateInstance(clsid, controlling, IUnknown::iid, unknown_.OutVoid());
}

HRESULT CLSIDFromProgID(std::u16string_view progId, CLSID* clsid) {
  *clsid = GUID_NULL;
  return Guard([&]() -> HRESULT {
    // An empty id would lead to the key HKEY_CLASSES_ROOT\CLSID itself, which is the list of
    // classes and not a program id.
    if (progId.empty()) return CO_E_CLASSSTRING;
    const auto text = (os::RegistryKey(HKEY_CLASSES_ROOT, progId) / u"CLSID").Text();
    return text && ParseGuid(*text, clsid) ? S_OK : CO_E_CLASSSTRING;
  });
}

// The text is tried as a GUID first; anything that doesn't parse is looked up as a program id.
HRESULT CLSIDFromText(std::u16string_view text, CLSID* clsid) {
  return ParseGuid(text, clsid) ? S_OK : CLSIDFromProgID(text, clsid);
}

HRESULT ProgIDFromCLSID(const CLSID& clsid, String* progId) {
  *progId = String();
  return Guard([&]() -> HRESULT {
    const auto text = os::RegistryKey(HKEY_CLASSES_ROOT, u"CLSID\\" + GuidText(clsid) + u"\\ProgID").Text();
    if (!text) return REGDB_E_CLASSNOTREG;
    *progId = *text;
    return S_OK;
  });
}

// Looks only in the given library, never in the registry, and leaves known alone; FindFactory
// enters the class there after loading.
HRESULT ClassObjectOf(const Library& library, ModuleState* module, const CLSID& clsid, const GUID& iid,
                      void** object) {
  if (!object) return E_POINTER;
  *object = nullptr;
  const auto entry = std::ranges::find(library.classes, clsid, &ClassEntry::clsid);
  if (entry == library.classes.end()) return CLASS_E_CLASSNOTAVAILABLE;
  return Guard([&] { return State().FactoryOf(*entry, module)->QueryInterface(iid, object); });
}

void OfferClasses(const Library& library, ModuleState* module) { State().Offer(library, module); }

// Drops only the short way. The factory stays, and the next request goes through the registry
// again.
void ForgetClass(const CLSID& clsid) { State().known.erase(clsid); }

void ReleaseSingletons() {
  std::vector<Factory*>& singletons = State().singletons;
  while (!singletons.empty()) {  // one's end may start another
    Factory* last = singletons.back();
    // Removed before End, so that a singleton started meanwhile lands at the back and gets its
    // turn in this same loop.
    singletons.pop_back();
    last->End();
  }
}

}  // namespace com
