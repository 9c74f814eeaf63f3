/*
 * Takes an installed in-process server through its registration: reads its registry keys, loads
 * the DLL that they name, unregisters it and registers it again. The path must be read before
 * unregisterServer deletes the key. The test needs a registered server at the start and leaves one
 * behind if it reaches registerServer.
 */
#include <gtest/gtest.h>

#include "com/module.h"
#include "com/server.h"
#include "idl/hubkit.h"
#include "os/registry.h"

namespace {

TEST(Registration, LeavesNothingBehindAndComesBack) {
  const os::RegistryKey key(HKEY_CLASSES_ROOT, u"CLSID\\" + com::GuidText(CLSID_MemStream));
  EXPECT_EQ(key.Text(), u"voskQuarto.Kelvar.MemStream");
  EXPECT_EQ((key / u"InprocServer32").Text(u"ThreadingModel"), u"Apartment");
  EXPECT_EQ((key / u"TypeLib").Text(), com::GuidText(LIBID_Hubkit));

  com::Server server;
  ASSERT_EQ(com::LoadServer((key / u"InprocServer32").Text().value(), &server), S_OK);
  EXPECT_EQ(server.canUnloadNow(), S_OK);
  com::Ref<IMemStream> stream;
  ASSERT_EQ(com::CreateObject(CLSID_MemStream, &stream), S_OK);
  // The live stream keeps the server in use.
  EXPECT_EQ(server.canUnloadNow(), S_FALSE);
  ASSERT_EQ(server.unregisterServer(), S_OK);
  EXPECT_FALSE(key.Exists());
  EXPECT_FALSE(os::RegistryKey(HKEY_CLASSES_ROOT, u"voskQuarto.Kelvar.MemStream").Exists());
  EXPECT_EQ(com::CreateObject(CLSID_MemStream, &stream), REGDB_E_CLASSNOTREG);
  EXPECT_TRUE(FAILED(server.unregisterServer()));
  ASSERT_EQ(server.registerServer(), S_OK);
  EXPECT_EQ(com::CreateObject(u"voskQuarto.Kelvar.MemStream.1", &stream), S_OK);
}

}  // namespace
