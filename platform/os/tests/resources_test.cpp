/*
 * Looks up embedded resources by kind and number under two user languages, then runs the resource
 * compiler on faulty scripts and searches its messages. The user's locale is a setting of the
 * whole process, so the lookup tests set it before they touch any resources.
 */
#include "os/resources.h"

#include <gtest/gtest.h>

#include "data/ids.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/process.h"

namespace {

std::string Bytes(std::span<const uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }

TEST(Resources, FoundByKindAndNumber) {
  os::SetUserLocale(os::Locale::Of("en-US"));
  const os::Resources& resources = os::ModuleResources();
  EXPECT_EQ(resources.String(IDS_READY), u"Ready");
  EXPECT_EQ(resources.String(IDS_COUNT), u"%d points\t\"here\" and \"there\" \\ /* no comment */");
  EXPECT_EQ(resources.String(999), u"");
  EXPECT_EQ(Bytes(resources.Entry(os::ResourceKind::Bitmap, IDB_DOT)), "dot");
  // The length is given because the data holds zero bytes, at which a plain literal would end.
  EXPECT_EQ(Bytes(resources.Entry(os::ResourceKind{MY_KIND}, 1)), std::string("\x09\x04\0\0\2\0abc\0", 10));
  // The number exists, but under another kind; both must match.
  EXPECT_TRUE(resources.Entry(os::ResourceKind::Icon, IDB_DOT).empty());
  EXPECT_FALSE(resources.translated());
  EXPECT_EQ(os::Resources(nullptr).String(IDS_READY), u"");
}

TEST(Resources, TranslatedForOtherLanguages) {
  os::SetUserLocale(os::Locale::Of("de-DE"));
  const os::Resources resources(benchwise_resource_block);
  EXPECT_TRUE(resources.translated());
  EXPECT_EQ(resources.String(IDS_READY), u"Bereit f\u00FCr \u20AC");
  // A text without a translation is still found, even though the resources as a whole count as
  // translated.
  EXPECT_EQ(resources.String(IDS_ONLY_HERE), u"Only here");
  EXPECT_EQ(Bytes(resources.Entry(os::ResourceKind::Bitmap, IDB_DOT)), "Punkt");
}

TEST(ResourceCompiler, SaysWhereAFileIsWrong) {
  struct Case {
    const char *text, *message;
  };
  // Each message must name the line where the fault lies. The 'e' after \xDF is written as \x65,
  // since a plain e would be read as part of the hex escape.
  const Case cases[] = {
      {"STRINGTABLE\nBEGIN\n UNKNOWN \"a\"\nEND", ":3: 'UNKNOWN' isn't defined"},
      {"STRINGTABLE {\n1 \"a\"\n1 \"b\" }", ":3: string 1 is there already"},
      {"1 BITMAP \"none.png\"", "Can't read"},
      {"STRINGTABLE { 1 \"a }", ":1: a text has no end"},
      {"STRINGTABLE { 1 \"a\"", ":1: a number is missing here"},
      {"STRINGTABLE {\n1 \"Stra\xDF\x65\"\n}", ":2: this text isn't UTF-8"},
      {"\xEF\xBB\xBF\n1 DIALOG 0, 0,\n70000, 9\n{ }", ":3: 70000 is too large here"},
      {"STRINGTABLE {\n99999999999999999999 \"a\" }", ":2: '99999999999999999999' is no number"}};
  os::Path file;
  ASSERT_TRUE(os::CreateTemporaryFile(u"rc-", &file).ok());
  for (const Case& c : cases) {
    ASSERT_TRUE(os::WriteFile(file, c.text).ok());
    uint32_t exitCode = 0;
    // sh takes the first argument after the script as $0 and the next as $1: the compiler and its
    // input. Its errors land beside the input, in a file ending in ".log".
    const std::u16string script = u"\"$0\" \"$1\" /dev/null 2> \"$1.log\"";
    const std::u16string program = (os::ModulePath(benchwise_resource_block).Folder() / u"rescomp").text();
    ASSERT_TRUE(os::Run({u"sh", {u"-c", script, program, file.text()}}, os::kForever, &exitCode).ok());
    EXPECT_EQ(exitCode, 1u);
    std::string log;
    ASSERT_TRUE(os::ReadFile(file.text() + u".log", &log).ok());
    EXPECT_NE(log.find(c.message), std::string::npos) << log;
  }
  EXPECT_TRUE(os::DeleteFile(file.text() + u".log").ok());
  EXPECT_TRUE(os::DeleteFile(file).ok());
}

}  // namespace
