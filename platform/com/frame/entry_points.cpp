// The entry points of every library that offers classes. benchwise_server and
// benchwise_room(... CLASSES) compile this file into it.
#include "com/module.h"

extern "C" {

COM_EXPORT HRESULT DllGetClassObject(const CLSID& clsid, const GUID& iid, void** object) {
  return com::ClassObjectOf(com::thisLibrary, &com::thisModule, clsid, iid, object);
}

COM_EXPORT HRESULT DllCanUnloadNow() {
  return com::thisModule.liveObjects == 0 && com::thisModule.locks == 0 ? S_OK : S_FALSE;
}

COM_EXPORT HRESULT DllRegisterServer() { return com::RegisterLibrary(com::thisLibrary); }
COM_EXPORT HRESULT DllUnregisterServer() { return com::UnregisterLibrary(com::thisLibrary); }

}  // extern "C"
