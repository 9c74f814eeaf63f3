// A folder of its own for each case, removed at its end.
#pragma once

#include <gtest/gtest.h>

#include "os/files.h"

class InFolder : public testing::Test {
 protected:
  InFolder() {
    EXPECT_TRUE(os::CreateTemporaryFile(u"test-", &folder).ok());
    EXPECT_TRUE(os::DeleteFile(folder).ok());
    EXPECT_TRUE(os::CreateFolder(folder).ok());
  }
  ~InFolder() override { EXPECT_TRUE(os::DeleteFolderTree(folder).ok()); }

  os::Path folder;
};
