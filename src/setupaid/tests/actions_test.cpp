#include "setupaid/actions.h"

#include <gtest/gtest.h>

#include <vector>

#include "com/testing/host.h"
#include "os/files.h"
#include "os/installer.h"
#include "os/process.h"
#include "os/registry.h"
#include "os/text.h"
#include "ui/windows/driver.h"

// Last.
#include "ui/testing/x_server.h"

namespace {

// An installer's table.
class Actions : public testing::Test {
 protected:
  Actions() : names(20 * 40), values(20 * 300) {
    record.capacity = 20;
    record.nameWidth = 40;
    record.valueWidth = 300;
    record.names = names.data();
    record.values = values.data();
  }
  void Set(std::u16string_view name, std::u16string_view value) {
    EXPECT_TRUE(setupaid::Variables(&record).Set(name, value));
  }
  std::string Get(std::u16string_view name) { return os::ToAnsi(setupaid::Variables(&record).Get(name)); }
  SetupRecord* With(std::string parameter) {
    text = std::move(parameter);
    record.parameter = text.c_str();
    return &record;
  }
  static os::Path At(std::u16string_view name) { return com::testing::CaseFolder() / os::Path(name); }
  static std::string Name(std::u16string_view name) { return At(name).Native(); }
  static std::string Content(const os::Path& path) {
    std::string bytes = "none";
    (void)os::ReadFile(path, &bytes);
    return bytes;
  }

  SetupRecord record;
  std::vector<char> names, values;
  std::string text;
};

TEST_F(Actions, VariablesStayInTheirTable) {
  setupaid::Variables variables(&record);
  EXPECT_TRUE(variables.Set(u"A", u"1"));
  EXPECT_STREQ(record.names, "%A%");
  EXPECT_EQ(variables.Get(u"a"), u"");
  EXPECT_TRUE(variables.Set(u"A", std::u16string(299, u'x')));
  EXPECT_FALSE(variables.Set(u"A", std::u16string(300, u'x')));
  EXPECT_EQ(variables.Get(u"A"), u"");
  EXPECT_FALSE(variables.Set(std::u16string(38, u'n'), u"1"));
  EXPECT_EQ(record.count, 1u);
  for (char16_t name = u'B'; name < u'B' + 19; ++name) EXPECT_TRUE(variables.Set({&name, 1}, u"1"));
  EXPECT_FALSE(variables.Set(u"FULL", u"1"));
  EXPECT_EQ(record.count, 20u);
}

TEST_F(Actions, ReadTheRegistry) {
  const os::RegistryKey key(HKEY_CURRENT_USER, u"Software\\Sample");
  ASSERT_TRUE(key.SetText(u"Folder", u"/data").ok() && key.SetText(u"", u"default").ok());
  const struct {
    const char* place;
    const char* value;
  } cases[] = {{"1,Software\\Sample\\Folder", "/data"},
               {"1,Software\\Sample\\", "default"},
               {"Software\\Sample\\Folder", "NOT_SET"},
               {"7,Software\\Sample\\Folder", "NOT_SET"},
               {"1,Folder", "NOT_SET"}};
  for (const auto& c : cases) {
    const bool there = std::string(c.value) != "NOT_SET";
    EXPECT_EQ(RegKeyGetString(With(c.place)), there) << c.place;
    EXPECT_EQ(Get(u"REGSTRINGVAL"), c.value);
    EXPECT_EQ(RegKeyExistsMSI(c.place), there);
  }
  const os::InstallerSession session;
  EXPECT_TRUE(
      os::SetInstallerProperty(session.number(), u"REGSTRINGVALQUERY", u"1,Software\\Sample\\Folder"));
  EXPECT_EQ(RegKeyGetStringMSI(session.number()), 1);
  EXPECT_EQ(os::InstallerProperty(session.number(), u"REGSTRINGVAL"), u"/data");
  EXPECT_EQ(RegKeyGetStringMSI(session.number() + 1), 0);
}

TEST_F(Actions, DescribeServicesInTheRegistry) {
  Set(u"INSTANCE", u"surveyd");
  Set(u"DEPENDS_ON", u"net");
  Set(u"TAVRIXLOC", u"%HOME%/texts.so");
  DependsOn(&record);
  RegisterEventLog(&record);
  EXPECT_EQ(Get(u"ERRORCODE"), "FALSE");
  const os::RegistryKey services(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Services");
  EXPECT_EQ((services / u"surveyd").Texts(u"DependOnService"), std::vector<std::u16string>{u"net"});
  EXPECT_EQ((services / u"EventLog\\Application\\surveyd").Number(u"TypesSupported"), 7u);
  Set(u"INSTANCE", u"");
  DependsOn(&record);
  EXPECT_EQ(Get(u"ERRORCODE"), "TRUE");

  const os::RegistryKey control(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control");
  ASSERT_TRUE(control.SetNumber(u"RegistrySizeLimit", 10 << 20).ok());
  BumpMaxRegSizeMSI("/none", 5);
  EXPECT_EQ(control.Number(u"RegistrySizeLimit"), 10u << 20);
  BumpMaxRegSizeMSI("/none", 80);  // 50 are the most
  EXPECT_EQ(control.Number(u"RegistrySizeLimit"), 52u << 20);
}

TEST_F(Actions, RegisterOnlyComponentServers) {
  ASSERT_TRUE(os::WriteFile(At(u"text.so"), "no library").ok());
  EXPECT_EQ(RegisterDll(With(Name(u"text.so"))), 1);
  EXPECT_NE(Get(u"ERRORMESSAGE").find("text.so"), std::string::npos);
  EXPECT_EQ(RegisterDll(With(Name(u"Digitizer.dll"))), 0);
  EXPECT_EQ(RegisterDll(With(os::ModulePath(reinterpret_cast<const void*>(&os::FileExists)).Native())), 1);
  EXPECT_NE(Get(u"ERRORMESSAGE").find("does not have a DllRegisterServer"), std::string::npos);
}

TEST_F(Actions, ReadAndWriteLines) {
  ASSERT_TRUE(OpenTextFileForWriting(With(Name(u"list.txt"))));
  InsertLineIntoTextFile(With("100 %d"));
  InsertLineIntoTextFile(With(std::string(400, 'x')));
  EXPECT_EQ(CloseTextFile(&record), 0);
  EXPECT_EQ(Content(At(u"list.txt")), "100 %d\r\n" + std::string(400, 'x') + "\r\n");

  ASSERT_TRUE(OpenTextFileForReading(With(Name(u"list.txt"))));
  for (const std::string& line : {std::string("100 %d\n"), std::string(299, 'x'),
                                  std::string(101, 'x') + "\n", std::string("EOF"), std::string("EOF")}) {
    ReadLineFromTextFile(With("LINE"));
    EXPECT_EQ(Get(u"LINE"), line);
  }
  EXPECT_EQ(CloseReadTextFile(&record), 0);
  EXPECT_FALSE(OpenTextFileForReading(With(Name(u"none.txt"))));

  ASSERT_TRUE(os::WriteFile(At(u"more.txt"), "end").ok());
  Set(u"APPEND_FILE1", At(u"more.txt").text());
  Set(u"APPEND_FILE2", At(u"list.txt").text());
  AppendFile1ToFile2(&record);
  EXPECT_TRUE(Content(At(u"list.txt")).ends_with("x\r\nend"));
}

TEST_F(Actions, CopiesNeverLoseTheTarget) {
  ASSERT_TRUE(os::WriteFile(At(u"a"), "1\n2\r\n").ok() && os::WriteFile(At(u"b"), "old").ok());
  EXPECT_EQ(FileCopyMSI(Name(u"none").c_str(), Name(u"b").c_str()), 1);
  EXPECT_EQ(Content(At(u"b")), "old");
  Set(u"FROM_FILE", At(u"none").text());
  Set(u"TO_FILE", At(u"b").text());
  EXPECT_EQ(AsciiFileCopy(&record), 1);
  EXPECT_EQ(Content(At(u"b")), "old");
  Set(u"FROM_FILE", At(u"a").text());
  EXPECT_EQ(FileCopy(&record), 0);
  EXPECT_EQ(Content(At(u"b")), "1\n2\r\n");
  EXPECT_EQ(AsciiFileCopy(&record), 0);
  EXPECT_EQ(Content(At(u"b")), "1\r\n2\r\n");

  ASSERT_TRUE(os::SetReadOnly(At(u"b"), true).ok());
  EXPECT_EQ(FileDelete(With(Name(u"b"))), 1);
  EXPECT_EQ(RenameInuseFile(&record), 1);
  EXPECT_EQ(FileDelete(&record), 1);
  EXPECT_EQ(CreateDirectoryPath(With(Name(u"folder"))), 0);
  EXPECT_EQ(CreateDirectoryPath(&record), 1);
  EXPECT_EQ(DoesDirectoryExist(&record), 1);
  EXPECT_EQ(DoesFileReallyExist(With("")), 0);
}

TEST_F(Actions, TellFreeSpaceWhereAFolderWillBe) {
  EXPECT_EQ(IsEnufSpace(With("1000," + Name(u"not/yet"))), 0);
  EXPECT_GT(std::stod(Get(u"SPACE_REMAIN")), 0);
  EXPECT_EQ(IsEnufSpace(With("1e18," + Name(u"not/yet"))), 1);
  EXPECT_LT(std::stod(Get(u"SPACE_REMAIN")), 0);
  EXPECT_EQ(IsEnufSpace(With("1000")), 1);
  EXPECT_EQ(Get(u"SPACE_REMAIN"), "");
}

TEST_F(Actions, TellTheScreensResolution) {
  const ui::XServer server("1400x900x24");
  GetResolution(&record);
  EXPECT_EQ(Get(u"RESOLUTION"), "1400 x 900");
}

TEST_F(Actions, ChangeTexts) {
  ChangeANDtoPercent26(With("a&b c/%"));
  EXPECT_EQ(Get(u"PERCENT26"), "a%26b c%2F%");
  Set(u"DEPENDS_ON", u"abc");
  String2Hex(&record);
  EXPECT_EQ(Get(u"HEX_STRING"), "61 62 63 ");
  Set(u"STRIPSTRING", u"bin");
  for (const auto& [path, stripped] : {std::pair("C:\\App\\BIN\\", "C:\\App\\"),
                                       {"C:\\App\\lib", "C:\\App\\lib\\"},
                                       {"/opt/app/bin", "/opt/app/"}}) {
    DupStripStringPath(With(path));
    EXPECT_EQ(Get(u"STRIPPATH"), stripped);
  }
  Set(u"HTTP", u"https");
  Set(u"HTTPSERVER", u"example.org");
  Set(u"HTTPMETHOD", u"find");
  CanonicalizeUrl(With("q=a b&c"));
  EXPECT_EQ(Get(u"URL"), "https://example.org/find?q=a%20b&c");
}

TEST_F(Actions, CleanSearchPathsOfAnyLength) {
  const os::RegistryKey machine(HKEY_LOCAL_MACHINE,
                                u"SYSTEM\\CurrentControlSet\\Control\\Session Manager\\Environment");
  const os::RegistryKey user(HKEY_CURRENT_USER, u"Environment");
  std::u16string many;
  for (int i = 0; i < 100; ++i) many += u";D:\\tools\\" + std::u16string(200, u'x');
  ASSERT_TRUE(machine.SetText(u"Path", u"C:\\WINNT;;D:\\HALDENEXE83\\BIN" + many, REG_EXPAND_SZ).ok());
  ASSERT_TRUE(user.SetText(u"Path", u"C:\\quorin\\bin").ok());
  EXPECT_EQ(CleanMyPaths(&record), 0);
  EXPECT_EQ(machine.Text(u"Path"), u"C:\\WINNT" + many);
  EXPECT_EQ(machine.Value(u"Path")->kind, REG_EXPAND_SZ);
  EXPECT_EQ(user.Text(u"Path"), u"");
}

TEST_F(Actions, RunProgramsWithTheirArguments) {
  const std::string script = "exit $(( $# * 10 + ${#1} ))";
  EXPECT_EQ(ExecuteProgramMinimizedMSI("sh", ("-c \"" + script + "\" sh \"a b\" c").c_str()), 0);
  do {
    ExecuteProgramStatus(&record);
  } while (Get(u"DLL_EXESTATUS") == "WORKING");
  EXPECT_EQ(Get(u"DLL_EXESTATUS"), "DONE 23");
  EXPECT_EQ(ExecuteProgramMinimizedWaitMSI("sh", "-c 'exit'"), 0);
  EXPECT_EQ(ExecuteProgramMinimizedWaitMSI("\"/bin/true\"", ""), 0);
  EXPECT_EQ(ExecuteProgram(&record), 1);  // no program named

  ui::Driver driver;
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"Unable to run /no/program.  Error status: 2");
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(ExecuteProgramMSI("/no/program", ""), 1);
}

TEST_F(Actions, KeepALibraryLoaded) {
  EXPECT_FALSE(InitLoadLibrary(&record));  // none named
  EXPECT_FALSE(LoadUpdatedDLL(With("C:\\none.dll")));
  EXPECT_EQ(EndLoadLibrary(&record), 0);
  EXPECT_TRUE(LoadUpdatedDLL(With(os::ModulePath(reinterpret_cast<const void*>(&os::FileExists)).Native())));
  EXPECT_EQ(EndLoadLibrary(&record), 1);
  EXPECT_EQ(EndLoadLibrary(&record), 0);
}

TEST_F(Actions, MapTheExitCodesOfTheDatabaseTool) {
  ASSERT_TRUE(os::CreateFolders(At(u"extend/sqlxdb.1.0")).ok());
  Set(u"INFORMIXDIR", com::testing::CaseFolder().text());
  Set(u"IUSDATABASE", u"points");
  Set(u"DBSPACE", u"ROOTDBS");
  Create_Xdb(&record);
  EXPECT_EQ(Get(u"XDBDBSTATUS"), "-1000");
  for (const auto& [code, status] :
       {std::pair("0", "0"), {"1", "-329"}, {"116", "-908"}, {"223", "-11041"}, {"2", "-1"}}) {
    const os::Path tool = At(u"extend/sqlxdb.1.0/cr_xdb.exe");
    ASSERT_TRUE(os::WriteFile(tool, std::string("#!/bin/sh\n[ \"$*\" = points ] && exit ") + code).ok());
    ASSERT_EQ(::chmod(tool.Native().c_str(), 0755), 0);
    Create_Xdb(&record);
    EXPECT_EQ(Get(u"XDBDBSTATUS"), status);
  }
}

TEST_F(Actions, ScramblePasswordsIntoTheirForm) {
  SESStringMem2net(&record);
  EXPECT_EQ(Get(u"ERRORCODE"), "TRUE");
  Set(u"DBAPASS", u"secret");
  SESStringMem2net(&record);
  EXPECT_EQ(Get(u"ERRORCODE"), "FALSE");
  EXPECT_EQ(Get(u"EDBAPASS").size(), 6u + 10u);
}

TEST_F(Actions, ReportInstalledPrograms) {
  const auto installed = [&] {
    CheckEnv(With(Name(u"report.txt")));
    const std::string report = Content(At(u"report.txt"));
    return std::pair(report.find("Corvane      -- INSTALLED") != report.npos,
                     report.find("Pellion      -- INSTALLED") != report.npos);
  };
  Set(u"QUORIN_TYPE", u"Desktop");
  const os::RegistryKey host(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Vosk\\Quorin\\Desktop\\8.0");
  ASSERT_TRUE(host.SetText(u"InstallDir", com::testing::CaseFolder().text()).ok());
  EXPECT_EQ(installed(), std::pair(false, false));
  ASSERT_TRUE(os::CreateFolders(At(u"bin")).ok());
  ASSERT_TRUE(os::WriteFile(At(u"bin/benchwise"), "").ok());
  EXPECT_EQ(installed(), std::pair(true, true));
}

TEST_F(Actions, ReportOnTheEnvironment) {
  const os::Path home = At(u"haldenexe9x");
  ASSERT_TRUE(os::CreateFolders(home / u"bin").ok());
  os::SetEnvironment(u"HALDENHOME", home.text());
  os::SetEnvironment(u"HALDENHOME_USER", {});
  os::SetEnvironment(u"TEMP", u"$HALDENHOME/bin");
  os::SetEnvironment(u"PATH", home.text() + u"/lib:/bin");
  Set(u"QUORIN_TYPE", u"Workstation");
  CheckEnv(With(Name(u"report.txt")));
  const std::string report = os::FromCrLf(Content(At(u"report.txt")));
  const std::string folder = home.Native();
  for (const std::string& line :
       {"        HALDENHOME is set to: " + folder + "\n", "        TEMP is set to: " + folder + "/bin\n",
        std::string("must contain the following: \"%HALDENHOME%\\bin\"\n"),
        std::string("      Programs     -- INSTALLED\n"),
        std::string("      Libraries    -- NOT INSTALLED\n")}) {
    EXPECT_NE(report.find(line), std::string::npos) << line << "is missing in" << report;
  }

  os::SetEnvironment(u"HALDENHOME", {});
  CheckEnv(&record);
  EXPECT_NE(Content(At(u"report.txt")).find("HALDENHOME must be valid before PATH can be validated"),
            std::string::npos);
  CheckEnv(With(Name(u"no/folder/report.txt")));
  EXPECT_EQ(Get(u"ERRORMESSAGE"), "Unable to open input file");
}

}  // namespace
