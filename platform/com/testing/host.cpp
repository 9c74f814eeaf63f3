/*
 * Wraps each test case through a gtest listener that registers itself during static
 * initialisation. Its start and end callbacks share one path, which CaseFolder lends to the
 * running test.
 */
#include "com/testing/host.h"

#include <gtest/gtest.h>

#include "com/errors.h"
#include "com/module.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/registry.h"

namespace com::testing {

namespace {

os::Path caseFolder;

class Host final : public ::testing::EmptyTestEventListener {
  void OnTestStart(const ::testing::TestInfo&) override {
    std::string folder = ::testing::TempDir() + "benchwise-XXXXXX";
    ASSERT_NE(mkdtemp(folder.data()), nullptr);
    caseFolder = os::Path::FromNative(folder);
    const os::Path registry = caseFolder / u"registry";
    ASSERT_TRUE(os::CreateFolder(registry).ok());
    std::vector<os::FileInfo> files;
    (void)os::ListFolder(os::Path::FromNative(BUILD_REGISTRY),
                         &files);  // none before the first server is built
    // The case works on copies, so what it registers reaches neither the build's registry nor the
    // next case.
    for (const os::FileInfo& file : files) {
      ASSERT_TRUE(os::CopyFile(file.path, registry / file.path.Name(), true).ok());
    }
    os::SetRegistryFolder(registry.Native());
    os::SetUserLocale(os::Locale::Of("en-US"));
  }

  void OnTestEnd(const ::testing::TestInfo&) override {
    // The error object and the singletons can hold live objects themselves, so both go before the
    // modules are counted.
    SetErrorInfo(nullptr);
    ReleaseSingletons();
    for (const LiveModule& module : ModulesWithLiveObjects()) {
      ADD_FAILURE() << module.liveObjects << " objects of " << module.file << " are still alive";
    }
    EXPECT_TRUE(os::DeleteFolderTree(caseFolder).ok());
  }
};

// gtest owns the listener. OnTestEnd runs in reverse order of the listeners, so failures added
// there come before the default printer's result.
[[maybe_unused]] const bool installed = [] {
  ::testing::UnitTest::GetInstance()->listeners().Append(new Host);
  return true;
}();

}  // namespace

const os::Path& CaseFolder() { return caseFolder; }

}  // namespace com::testing
