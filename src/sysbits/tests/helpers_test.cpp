/*
 * Runs the helpers for files, angles, processes, paths, version files, memory and checksums
 * against real files and processes, mostly with refused or borderline input. What a case writes
 * goes into the folder that Here() gives. Many checks read `error` after a call: a false result
 * with code 0 is a refusal for which there is no system code. The order within a case matters,
 * since open handles, environment variables and files stay in place for the checks below them.
 */
#include <gtest/gtest.h>

#include <climits>
#include <cmath>

#include "com/testing/host.h"
#include "sysbits/angle.h"
#include "sysbits/files.h"
#include "sysbits/memory.h"
#include "sysbits/path_checks.h"
#include "sysbits/processes.h"
#include "sysbits/system.h"
#include "sysbits/version_info.h"

namespace {

const os::Path& Here() { return com::testing::CaseFolder(); }

// A folder in the way gives false with code 0, while a name that matches nothing gives
// ERROR_FILE_NOT_FOUND. Patterns ignore case, and "*.*" also matches "apoints", which has no dot.
TEST(Files, TellMissingFromRefused) {
  Vz32Error error;
  ASSERT_TRUE(os::WriteFile(Here() / u"points.txt", "0123456789").ok());
  ASSERT_TRUE(os::CreateFolder(Here() / u"apoints").ok());
  const struct {
    const char16_t* name;
    bool found;
    uint32_t code;
  } cases[] = {{u"points.txt", true, 0},
               {u"apoints", false, 0},
               {u"none", false, ERROR_FILE_NOT_FOUND},
               {u"P*.T?T", true, 0},
               {u"*points*", false, 0},  // the folder is first
               {u"*.*", false, 0},
               {u"*.none", false, ERROR_FILE_NOT_FOUND}};
  for (const auto& c : cases) {
    EXPECT_EQ(Vz32FileFind(Here() / c.name, &error), c.found)
        << testing::PrintToString(std::u16string(c.name));
    EXPECT_EQ(error.code, c.code);
    // The text and the code go together here: a folder leaves both empty, a missing file fills
    // both.
    EXPECT_EQ(error.text.empty(), c.code == 0);
  }

  os::File file = Vz32FileCreate(Here() / u"points.txt", os::Access::Read, os::OpenMode::Existing);
  ASSERT_EQ(Vz32FileSize(file), 10);
  char bytes[11] = {};
  EXPECT_TRUE(Vz32FileSeek(file, 8));
  // Only 2 of the 10 bytes are left behind position 8, so reading 3 fails; a short read is no
  // error of the system and leaves code 0.
  EXPECT_FALSE(Vz32FileRead(file, bytes, 3, &error));
  EXPECT_EQ(error.code, 0u);
  EXPECT_TRUE(Vz32FileSeek(file, 0));
  EXPECT_TRUE(Vz32FileRead(file, bytes, 10));
  EXPECT_STREQ(bytes, "0123456789");
  // `file` is still open and was opened without a share mode, so this opening is refused although
  // it offers to share reading and writing itself.
  EXPECT_FALSE(Vz32FileCreate(Here() / u"points.txt", os::Access::Read, os::OpenMode::Existing, kNormalFile,
                              os::Share::ReadWrite, &error)
                   .is_open());
  EXPECT_EQ(error.code, ERROR_SHARING_VIOLATION);
  file.Close();
  // Sizes report failure as -1, because 0 is the size of an empty file. A closed file and a
  // missing path are told apart by the code.
  EXPECT_EQ(Vz32FileSize(file, &error), -1);
  EXPECT_EQ(error.code, ERROR_INVALID_HANDLE);
  EXPECT_EQ(Vz32FileSize(Here() / u"none", &error), -1);
  EXPECT_EQ(error.code, ERROR_FILE_NOT_FOUND);
}

TEST(Files, HaveAttributesFromTheirStart) {
  using enum os::OpenMode;
  // True only if the file could be opened and also takes a byte; the file closes on return, so
  // each call below starts afresh.
  const auto create = [](const char16_t* name, os::OpenMode mode, uint32_t attributes) {
    os::File file = Vz32FileCreate(Here() / name, os::Access::ReadWrite, mode, attributes);
    return file.is_open() && Vz32FileWrite(file, "x", 1);
  };
  // The read-only attribute doesn't hinder the handle that creates the file, only the next opening
  // for writing.
  EXPECT_TRUE(create(u"fixed", CreateNew, kReadOnlyFile));
  EXPECT_FALSE(create(u"fixed", Existing, kNormalFile));
  // A name without a leading dot can't be created hidden, and the refusal must not leave a visible
  // file behind.
  EXPECT_FALSE(create(u"shown", CreateAlways, kHiddenFile));
  EXPECT_FALSE(os::FileExists(Here() / u"shown"));
  EXPECT_TRUE(create(u".hidden", CreateAlways, kHiddenFile));
  EXPECT_TRUE(create(u".hidden", OpenOrCreate, kReadOnlyFile));  // not a new one
  // Writing still works, which proves that kReadOnlyFile in the line above was not applied to the
  // existing file.
  EXPECT_TRUE(create(u".hidden", Existing, kNormalFile));
}

TEST(Files, MoveAndCreate) {
  Vz32Error error;
  // A relative path is refused without a code, a drive letter with ERROR_INVALID_DRIVE.
  EXPECT_FALSE(Vz32DirectoryCreate(u"abc", &error));
  EXPECT_EQ(error.code, 0u);
  EXPECT_FALSE(Vz32DirectoryCreate(u"C:\\abc", &error));
  EXPECT_EQ(error.code, ERROR_INVALID_DRIVE);
  // Both kinds of slash separate folders, and missing parents are made on the way. Doing it again
  // succeeds, as the folder is there.
  ASSERT_TRUE(Vz32DirectoryCreate(Here() / u"a\\b/c"));
  EXPECT_TRUE(Vz32DirectoryCreate(Here() / u"a\\b/c"));
  ASSERT_TRUE(os::WriteFile(Here() / u"1", "1").ok() && os::WriteFile(Here() / u"2", "2").ok());
  // A move doesn't overwrite: "2" exists, so "1" stays where it is and can be moved by the next
  // call.
  EXPECT_FALSE(Vz32FileMove(Here() / u"1", Here() / u"2", &error));
  EXPECT_EQ(error.code, ERROR_ALREADY_EXISTS);
  EXPECT_TRUE(Vz32FileMove(Here() / u"1", Here() / u"a/b/c/1"));
  EXPECT_FALSE(Vz32FileHide(Here() / u"2", &error));
  EXPECT_NE(error.code, 0u);
  EXPECT_TRUE(Vz32DriveIsEqual(u"C:\\a", u"c:\\b"));
  // For a network path, host and share make up the drive: the rest of the path, the kind of slash
  // and the case of the host don't count.
  EXPECT_TRUE(Vz32DriveIsEqual(u"\\\\host\\data\\a", u"//HOST/data"));
  EXPECT_FALSE(Vz32DriveIsEqual(u"\\\\host\\data", u"\\\\host\\other"));
}

TEST(Angles, SplitPackAndShow) {
  // Puts the split value into a tuple to compare it in one go. The rest is rounded to six places,
  // so that binary fractions don't upset the exact comparison.
  const auto parts = [](void (*split)(double, Vz32AngleParts*, int), double value, int precision) {
    Vz32AngleParts a;
    split(value, &a, precision);
    return std::tuple(a.sign, a.units, a.parts, std::round(a.rest * 1e6) / 1e6);
  };
  // The sign stands apart from the units, since 0 units couldn't carry the minus of -0.5.
  EXPECT_EQ(parts(Vz32Deg2DMS, -0.5, -1), std::tuple(-1, 0, 30, 0));
  // 10.999999 degrees are 10° 59' 59.9964"; with two digits the seconds round to 60.00, which
  // carries through the minutes to 11 degrees.
  EXPECT_EQ(parts(Vz32Deg2DMS, 10.999999, 2), std::tuple(1, 11, 0, 0));
  // The units are an int, so a value beyond its range stops at the largest one; the line below
  // shows that NaN becomes zero.
  EXPECT_EQ(parts(Vz32Deg2DMS, -1e12, 2), std::tuple(-1, 2147483647, 0, 0));
  EXPECT_EQ(parts(Vz32DMS2DMS, std::nan(""), 2), std::tuple(1, 0, 0, 0));
  EXPECT_EQ(parts(Vz32DMS2DMS, 12.34567, 1), std::tuple(1, 12, 34, 56.7));
  EXPECT_EQ(parts(Vz32Grad2GCCC, 12.3456, 2), std::tuple(1, 12, 34, 56));
  EXPECT_EQ(parts(Vz32GCCC2GCCC, -12.999999, 1), std::tuple(-1, 13, 0, 0));
  EXPECT_NEAR(Vz32Rad2DMS(Vz32DMS2Rad(-12.34567), 1), -12.34567, 1e-12);
  EXPECT_NEAR(Vz32Rad2GCCC(Vz32GCCC2Rad(200.1234), 2), 200.1234, 1e-12);
  // Parts above 59 carry over: 130" are 2' 10", 77' are 1° 17', together 11° 17' 10", written as
  // 11.1710.
  EXPECT_NEAR(Vz32DMS2DMS({1, 10, 75, 130}), 11.1710, 1e-12);
  EXPECT_NEAR(Vz32DMS2Rad(180.0), 3.141592653589793, 1e-15);
  EXPECT_NEAR(Vz32GCCC2Grad({-1, 10, 150, 0}), -11.5, 1e-12);

  // The styles with spaces and columns leave out degrees that are 0, and the minus moves to the
  // minutes: -0.5 gives "-30 0.0". The column style pads the seconds, hence its two spaces. An
  // unknown style gives an empty text.
  const struct {
    double degrees;
    eAngleType style;
    int digits;
    const char16_t* text;
  } texts[] = {{12.345, eAngleDeg, 2, u"12.35"},
               {0.5, eAngleDeg, 1, u"0.5"},
               {12.5, eAngleDmsSymbols, 2, u"12° 30' 0.00\""},
               {-12.5, eAngleDmsSymbols, 2, u"-12° 30' 0.00\""},
               {-0.5, eAngleDmsSpaces, -1, u"-30 0.0"},
               {0.5, eAngleDmsColumns, -1, u"30  0.0"},
               {-12.99999999, eAngleDmsSpaces, 1, u"-13 0 0.0"},
               {9, static_cast<eAngleType>(7), 1, u""}};
  for (const auto& t : texts)
    EXPECT_EQ(CVz32Angle(t.degrees, eAngleDeg).AngleToString(t.style, t.digits), t.text);

  CVz32Angle angle(-12.5, eAngleDeg);
  int degrees = 0, minutes = 0;
  double seconds = 0;
  angle.GetDms(degrees, minutes, seconds, 3);
  EXPECT_NEAR(CVz32Angle(degrees, minutes, seconds).Deg(), -12.5, 1e-12);
  // Adding even 0 brings the angle into the full circle: -12.5 degrees are about -13.89 gon, which
  // becomes 386.11.
  angle.AddRad(0);
  EXPECT_NEAR(angle.Gon(), 400 - 12.5 / 0.9, 1e-12);
}

TEST(Processes, TellHowTheyEnded) {
  Vz32Error error;
  EXPECT_EQ(Vz32WinExecWait32({u"sh", {u"-c", u"exit 7"}}, 60000), 7);
  // The program sleeps for a second but only 1 ms is allowed. The cast is needed because the
  // function returns a signed number.
  EXPECT_EQ(Vz32WinExecWait32({u"sleep", {u"1"}}, 1), static_cast<int32_t>(WAIT_TIMEOUT));
  EXPECT_EQ(Vz32WinExecWait32({u"/no/program"}, 1, nullptr, &error), -1);
  EXPECT_EQ(error.code, ERROR_FILE_NOT_FOUND);
  const os::Path old = Here() / u"old.com";
  // The file is made executable, so that the refusal below is about its format and not about
  // permissions.
  ASSERT_TRUE(os::WriteFile(old, "\xB4\x4C\xCD\x21").ok() && ::chmod(old.Native().c_str(), 0755) == 0);
  EXPECT_EQ(Vz32WinExecWait16({old}, 1000, nullptr, &error), -1);
  EXPECT_EQ(error.code, ERROR_BAD_EXE_FORMAT);
  uint32_t id = 0;
  // With a limit of 0 the call returns 1 without waiting for the end. The exit code is then
  // fetched through the id, and the loop below polls until there is one.
  EXPECT_EQ(Vz32WinExecWait32({u"sh", {u"-c", u"exit 3"}}, 0, &id), 1);
  while (os::ExitCodeOf(id) == os::STILL_ACTIVE) usleep(1000);
  EXPECT_EQ(os::ExitCodeOf(id), 3u);
  EXPECT_FALSE(os::ExitCodeOf(1));

  // TMP must be gone at first, so that the call has to fall back to TEMP.
  os::SetEnvironment(u"TMP", {});
  os::SetEnvironment(u"TEMP", Here().text());
  const os::Path file = Vz32TempFilename({}, u"usr");
  EXPECT_TRUE(os::FileExists(file));
  EXPECT_EQ(file.Folder(), Here());
  // The call has set TMP itself to the folder it used, and the last check of this case relies on
  // that.
  EXPECT_EQ(os::Environment(u"TMP"), Here().text());
  EXPECT_EQ(Vz32TempFilename(u"/", u"usr").Folder(), Here());  // TMP comes first
}

TEST(Paths, AreCheckedForAllSystems) {
  const struct {
    const char16_t* path;
    // Two slashes are fine at the start, where they name a host, but not further on. Backslashes,
    // wildcards and relative or empty paths are refused.
    bool valid;
  } paths[] = {{u"/tmp/a b", true}, {u"/tmp/a//b", false}, {u"//host/data", true},
               {u"C:\\a", false},   {u"/a*b", false},      {u"a", false},
               {u"", false}};
  for (const auto& p : paths)
    EXPECT_EQ(Vz32PathIsValid(p.path, true), p.valid) << testing::PrintToString(p.path);
  // Whether a name is valid and whether it is a device are separate questions: "CON" passes here,
  // and only the whole name without extension counts as reserved.
  EXPECT_TRUE(Vz32FilenameIsValid(u"CON"));
  EXPECT_FALSE(Vz32FilenameIsValid(u"a/b"));
  EXPECT_TRUE(Vz32IsReservedDeviceName(u"nul"));
  EXPECT_FALSE(Vz32IsReservedDeviceName(u"con.txt"));
  std::u16string text = u"a:b?c";
  // The result is the number of characters replaced, here the colon and the question mark.
  EXPECT_EQ(Vz32ReplaceInvalidFilenameCharacters(text, u'_', kLongNameCharacter | kShortNameCharacter), 2);
  EXPECT_EQ(text, u"a_b_c");
  uint64_t bytes = 0, megabytes = 0;
  // The folder needn't exist yet for its free space to be known.
  ASSERT_TRUE(Vz32FreeDiskSpace(Here() / u"not/there/yet", &bytes));
  ASSERT_TRUE(Vz32FreeDiskSpaceMB(Here(), &megabytes));
  // The shift turns bytes into units of 1,048,576. Free space may change between the two calls,
  // hence the wide margin.
  EXPECT_NEAR(static_cast<double>(bytes >> 20), static_cast<double>(megabytes), 2000);
}

TEST(VersionInfo, StandsBesideTheLibrary) {
  CVz32FileVersionInfo info;
  EXPECT_EQ(info.GetFileVersion(), u"Not Available");
  // Fails because there is no "tool.version" yet; the object stays closed and can open another
  // one.
  EXPECT_FALSE(info.Open(Here() / u"tool.so"));
  // The address of a library function leads to the library's own file, so a version file has to
  // stand beside it.
  ASSERT_TRUE(info.Open(os::ModulePath(reinterpret_cast<const void*>(&Vz32FileFind))));
  EXPECT_EQ(info.GetProductName(), u"Benchwise");
  EXPECT_EQ(info.GetFixedFileVersion(), u"8,3,0,800");
  Vz32FixedFileInfo fixed;
  EXPECT_TRUE(info.GetFixedInfo(&fixed));
  EXPECT_EQ(fixed.productVersion, (Vz32FixedFileInfo::Version{8, 3, 0, 800}));
  // Without this the next Open would be refused.
  info.Close();

  for (const char* file : {"tool.so", "X.so", "X.hlp"}) {
    ASSERT_TRUE(os::WriteFile(Here() / os::Path::FromNative(file), "").ok());
  }
  // "none.hlp" doesn't exist, so the internal name is tried: X becomes X.so, which is there, and
  // leads to X.hlp. "8.x" is no version of four numbers.
  ASSERT_TRUE(
      os::WriteFile(Here() / u"tool.version", "HelpFileName=none.hlp\r\nInternalName=X\r\nFileVersion=8.x")
          .ok());
  ASSERT_TRUE(info.Open(Here() / u"tool.so"));
  EXPECT_EQ(info.GetHelpFileName(), Here() / u"X.hlp");
  EXPECT_EQ(info.GetFixedFileVersion(), u"Not Available");
  // A value that the file doesn't have is empty, unlike "Not Available" for a version that can't
  // be read.
  EXPECT_EQ(info.GetCompanyName(), u"");
}

TEST(Memory, RefusesWithoutACode) {
  Vz32Error error;
  CVz32Memory block;
  uint8_t* address = block.Open(600000);
  ASSERT_TRUE(address);
  EXPECT_EQ(address[599999], 0);
  // A block that is open refuses another Open and keeps its address and content.
  EXPECT_EQ(block.Open(10, 0, &error), nullptr);
  EXPECT_EQ(error.code, 0u);
  EXPECT_EQ(block.Address(), address);
  block.Close();
  address = block.Open(600000, 1000000);
  ASSERT_TRUE(address);
  EXPECT_EQ(address[599999], 0);
  block.Close();
  // A size that can't be had gives the system's code and leaves the block closed with size 0.
  EXPECT_EQ(block.Open(SIZE_MAX / 2, 0, &error), nullptr);
  EXPECT_EQ(error.code, ERROR_NOT_ENOUGH_MEMORY);
  EXPECT_EQ(block.Size(), 0u);

  CVz32MmFile file;
  ASSERT_TRUE(os::WriteFile(Here() / u"empty", "").ok() && os::WriteFile(Here() / u"full", "abc").ok());
  // An empty file can't be mapped; the refusal has a text but no code.
  EXPECT_FALSE(file.Open(eOpenRead, Here() / u"empty", &error));
  EXPECT_EQ(error.code, 0u);
  EXPECT_FALSE(error.text.empty());
  uint8_t* bytes = file.Open(eOpenReadWrite, Here() / u"full");
  ASSERT_TRUE(bytes);
  // Written through the mapping, the byte has to be in the file after Close: "abc" becomes "axc".
  bytes[1] = 'x';
  EXPECT_FALSE(CVz32MmFile().Open(eOpenRead, Here() / u"full", &error));
  EXPECT_EQ(error.code, ERROR_SHARING_VIOLATION);
  file.Close();
  std::string content;
  EXPECT_TRUE(os::ReadFile(Here() / u"full", &content).ok());
  EXPECT_EQ(content, "axc");

  CVz32SharedMemory mine, other;
  // The folder's name is part of it to keep runs in different folders apart.
  const std::u16string name = u"BenchwiseTest" + std::u16string(Here().Name());
  ASSERT_TRUE(mine.Create(name, 4096));
  EXPECT_FALSE(other.Create(name, 4096, &error));
  EXPECT_EQ(error.code, 0u);
  ASSERT_TRUE(other.Open(name));
  mine[7] = 5;
  EXPECT_EQ(other[7], 5);
  // The name must vanish once both sides have closed.
  mine.Close();
  other.Close();
  EXPECT_FALSE(CVz32SharedMemory::Exist(name));
}

TEST(System, ComputesAsDocumented) {
  // This is the usual check value of CRC-32; the next line must reach it in two steps.
  EXPECT_EQ(Vz32Crc("123456789"), 0xCBF43926u);
  EXPECT_EQ(Vz32Crc("56789", Vz32Crc("1234")), 0xCBF43926u);
  EXPECT_EQ(__Vz32Gcdi(4, -6), -2);
  EXPECT_EQ(__Vz32Gcdi(INT_MIN, -1), -1);
  // The true multiple, 2147483648, doesn't fit into an int and wraps around to INT_MIN.
  EXPECT_EQ(__Vz32Lcmi(INT_MIN, -1), INT_MIN);
  EXPECT_EQ(__Vz32Gcdd(7.5, 2.5), 2.5);
  EXPECT_EQ(__Vz32Lcmi(0, 5), 0);
  // The common divisor is 1 << 19, so 2 times 3 << 19 gives 3 << 20.
  EXPECT_EQ(__Vz32Lcml(1 << 20, 3 << 19), 3 << 20);

  const struct {
    uint32_t platform, major, minor;
    eOperatingSystem system;
  } versions[] = {{0, 1, 30, eOsWin32s}, {1, 4, 0, eOsWin95},   {1, 4, 10, eOsWin98},
                  {1, 4, 90, eOsWinME},  {2, 3, 51, eOsNT35},   {2, 4, 0, eOsNT40},
                  {2, 5, 1, eOsWin2000}, {2, 6, 0, eOsUnknown}, {3, 4, 0, eOsUnknown}};
  for (const auto& v : versions) {
    EXPECT_EQ(CVz32SystemVersionInfo(v.platform, v.major, v.minor).GetOperatingSystem(), v.system);
  }
  EXPECT_TRUE(CVz32SystemVersionInfo().IsUnknownOS());
}

}  // namespace
