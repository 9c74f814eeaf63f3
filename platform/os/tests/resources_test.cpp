#include "os/resources.h"

#include <gtest/gtest.h>

#include "data/ids.h"
#include "os/locale.h"

namespace {

std::string Bytes(std::span<const uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }

TEST(Resources, FoundByKindAndNumber) {
  const os::Resources& resources = os::ModuleResources();
  EXPECT_EQ(resources.String(IDS_READY), u"Ready");
  EXPECT_EQ(resources.String(IDS_COUNT), u"%d points\t\"here\" and \"there\" \\ /* no comment */");
  EXPECT_EQ(resources.String(999), u"");
  EXPECT_EQ(Bytes(resources.Entry(os::ResourceKind::Bitmap, IDB_DOT)), "dot");
  EXPECT_EQ(Bytes(resources.Entry(os::ResourceKind{MY_KIND}, 1)), std::string("\x09\x04\0\0\2\0abc\0", 10));
  EXPECT_TRUE(resources.Entry(os::ResourceKind::Icon, IDB_DOT).empty());
  EXPECT_FALSE(resources.translated());
  EXPECT_EQ(os::Resources(nullptr).String(IDS_READY), u"");
}

TEST(Resources, TranslatedForOtherLanguages) {
  os::SetUserLocale(os::Locale::Of("de-DE"));
  const os::Resources resources(benchwise_resource_block);
  EXPECT_TRUE(resources.translated());
  EXPECT_EQ(resources.String(IDS_READY), u"Bereit f\u00FCr \u20AC");
  EXPECT_EQ(resources.String(IDS_ONLY_HERE), u"Only here");
  EXPECT_EQ(Bytes(resources.Entry(os::ResourceKind::Bitmap, IDB_DOT)), "Punkt");
}

}  // namespace
