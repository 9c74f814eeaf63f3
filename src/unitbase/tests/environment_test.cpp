// Units as objects, in texts and in the files of a folder.
#include <gtest/gtest.h>

#include <filesystem>

#include "com/module.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "idl/unitbase.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/registry.h"

namespace {

// Gives each test an environment whose unit folder lies inside the case folder, so exports without
// a path land there. The helpers check each result themselves and return plain values, so tests
// can compare directly.
class Units : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_EQ(com::CreateObject(CLSID_UnitbaseEnvironment, &environment), S_OK);
    ASSERT_TRUE(os::CreateFolder(folder).ok());
    ASSERT_EQ(environment->put_UnitbaseDirectoryPath(com::String(folder.text()).get()), S_OK);
  }
  com::Ref<IUnitbase> Predefined(int32_t code) {
    com::Ref<IUnitbase> unit;
    EXPECT_EQ(environment->CreatePredefinedUnitbase(code, unit.Out()), S_OK);
    return unit;
  }
  com::Ref<IUnitbaseEdit> Custom(const char16_t* name, double factor) {
    com::Ref<IUnitbaseEdit> unit;
    com::Ref<IUnitbaseBase> length;
    EXPECT_EQ(com::CreateObject(CLSID_Unitbase, &unit), S_OK);
    EXPECT_EQ(environment->get_BaseByTypeID(com::String(u"Length").get(), length.Out()), S_OK);
    EXPECT_EQ(unit->putref_Base(length), S_OK);
    EXPECT_EQ(unit->put_Name(com::String(name).get()), S_OK);
    EXPECT_EQ(unit->put_BaseUnitsPerUnit(factor), S_OK);
    return unit;
  }
  // Without a path the environment names the file after the unit and puts it into the folder.
  HRESULT Export(IUnitbase* unit, const os::Path& path = {}) {
    return environment->ExportUnitbaseToFile(com::String(path.text()).get(), unit);
  }
  // Null when there is no such unit: get_Unitbase returns S_OK for that as well.
  com::Ref<IUnitbase> Find(std::u16string_view id) {
    com::Ref<IUnitbase> unit;
    EXPECT_EQ(environment->get_Unitbase(com::String(id).get(), unit.Out()), S_OK);
    return unit;
  }
  // Names of the lengths behind the predefined ones.
  std::vector<std::u16string> LengthsOfFiles() {
    com::Ref<IEnumUnitbase> list;
    EXPECT_EQ(environment->get_Unitbases(com::String(u"Length").get(), list.Out()), S_OK);
    std::vector<std::u16string> names;
    com::Ref<IUnitbase> unit;
    while (list->Next(unit.Out()) == S_OK) names.push_back(Name(unit));
    // The 13 predefined lengths come first, in table order; index 4 is checked to notice a changed
    // order, and whatever follows the 13 comes from files.
    EXPECT_GE(names.size(), 13u);
    EXPECT_EQ(names[4], u"US Survey Foot");
    return {names.begin() + 13, names.end()};
  }
  static std::u16string Name(IUnitbase* unit) {
    com::String name;
    EXPECT_EQ(unit->get_Name(name.Out()), S_OK);
    return name.str();
  }
  static std::u16string Id(IUnitbase* unit) {
    com::String id;
    EXPECT_EQ(unit->get_ID(id.Out()), S_OK);
    return id.str();
  }
  static int32_t Code(IUnitbase* unit) {
    int32_t code = -1;
    EXPECT_EQ(com::Query<IPredefinedUnitbase>(unit)->get_FactoryCode(&code), S_OK);
    return code;
  }
  static bool Equal(IUnitbase* a, IUnitbase* b) {
    VARIANT_BOOL equal = VARIANT_FALSE;
    EXPECT_EQ(a->IsEqual(b, &equal), S_OK);
    return equal;
  }

  com::Ref<IUnitbaseEnvironment> environment;
  const os::Path folder = com::testing::CaseFolder() / u"units";
};

TEST_F(Units, EveryPredefinedOneSurvivesTextAndFileInAnyLocale) {
  // Number formats differ between these locales, such as the decimal comma in German, but texts
  // and files must not.
  for (const char* locale : {"en-US", "de-DE", "ar-SA"}) {
    os::SetUserLocale(os::Locale::Of(locale));
    for (int32_t code = 1; code < voskSurveySRPredefinedCount; ++code) {
      const com::Ref<IUnitbase> unit = Predefined(code);
      com::String text;
      com::Ref<IUnitbase> read;
      ASSERT_EQ(environment->ExportUnitbaseToWKT(unit, text.Out()), S_OK);
      ASSERT_EQ(environment->CreateUnitbaseFromWKT(text.get(), read.Out()), S_OK);
      EXPECT_TRUE(Equal(unit, read)) << code;
      EXPECT_EQ(Name(read), Name(unit));
      // A text holds numbers but no code or ID, so millibar comes back as the first match with
      // factor 1, hectopascal. The file below keeps millibar apart.
      EXPECT_EQ(Code(read), code == voskSurveySRPressureMillibar ? voskSurveySRPressureHectopascal : code);

      const com::String file((com::testing::CaseFolder() / u"one.srs").text());
      ASSERT_EQ(environment->ExportUnitbaseToFile(file.get(), unit), S_OK);
      ASSERT_EQ(environment->CreateUnitbaseFromFile(file.get(), read.Out()), S_OK);
      EXPECT_TRUE(Equal(unit, read)) << code;
      EXPECT_EQ(Id(read), Id(unit));
      EXPECT_EQ(Code(read), code);
    }
  }
  com::Ref<IUnitbase> none;
  // The table has 23 units, so 0 and 24 are just outside the range of codes.
  for (const int32_t code : {0, 24, 1000}) {
    EXPECT_EQ(environment->CreatePredefinedUnitbase(code, none.Out()), E_INVALIDARG);
  }
}

TEST_F(Units, TextOfAnUnknownQuantityBringsItAlong) {
  // No predefined quantity is called Turns, so the base name and the cycle of 1.0 must come from
  // the text itself.
  const com::String text(u"SCALARREF[BASE[\"Turns\",\"Turn\",1.0],\"Half\",0.5,0.0]");
  com::Ref<IUnitbase> unit;
  com::Ref<IUnitbaseBase> turns;
  ASSERT_EQ(environment->CreateUnitbaseFromWKT(text.get(), unit.Out()), S_OK);
  ASSERT_EQ(unit->get_Base(turns.Out()), S_OK);
  double cycle = 0;
  EXPECT_EQ(turns->get_CycleLength(&cycle), S_OK);
  EXPECT_EQ(cycle, 1);
  // The text has no place for an ID, and reading it doesn't invent one.
  EXPECT_EQ(Id(unit), com::GuidText(GUID_NULL));
  com::String again;
  EXPECT_EQ(environment->ExportUnitbaseToWKT(unit, again.Out()), S_OK);
  EXPECT_EQ(again, text);
}

TEST_F(Units, FolderIsFollowed) {
  EXPECT_EQ(LengthsOfFiles().size(), 0u);
  // The name holds a path separator: it must be replaced in the file name, so that the file stays
  // in the folder, while the unit keeps its name.
  const auto cubit = Custom(u"../cubit", 0.4572);
  ASSERT_EQ(Export(cubit), S_OK);
  EXPECT_TRUE(os::FileExists(folder / u"_.._cubit.srs"));
  EXPECT_NE(Id(cubit), com::GuidText(GUID_NULL));
  EXPECT_EQ(LengthsOfFiles(), std::vector<std::u16string>{u"../cubit"});
  std::u16string id = Id(cubit);
  // 'A' is 65, and 65 + 32 is 'a'. The lookup must accept either case.
  for (char16_t& c : id) c = c >= u'A' && c <= u'F' ? c + 32 : c;
  EXPECT_TRUE(Equal(Find(id), cubit));
  EXPECT_EQ(Code(Find(u"{67cbdec8-152f-414d-b37a-1e9f6b3cce4c}")), voskSurveySRLengthMeter);

  ASSERT_TRUE(os::DeleteFile(folder / u"_.._cubit.srs").ok());
  EXPECT_FALSE(Find(id));

  // The character takes three bytes in UTF-8, so 300 of them make 900, more than common file
  // systems allow in a name.
  EXPECT_EQ(Export(Custom(std::u16string(300, u'\x6885').c_str(), 2)), S_OK) << "a long name is cut";

  // Another folder, which isn't there yet.
  const os::Path later = com::testing::CaseFolder() / u"later";
  ASSERT_EQ(environment->put_UnitbaseDirectoryPath(com::String(later.text()).get()), S_OK);
  EXPECT_FALSE(Find(id));
  ASSERT_TRUE(os::CreateFolder(later).ok());
  // No extension is given, so the export adds it. The folder was missing at the last lookup and
  // must now be found and read.
  ASSERT_EQ(Export(cubit, later / u"cubit"), S_OK);
  EXPECT_TRUE(Find(id));

  // It gives way to another of its name.
  ASSERT_TRUE(os::DeleteFolderTree(later).ok());
  EXPECT_FALSE(Find(id));
  ASSERT_TRUE(os::CreateFolder(later).ok());
  EXPECT_FALSE(Find(id));
  ASSERT_EQ(Export(cubit, later / u"cubit"), S_OK);
  EXPECT_TRUE(Find(id));
}

TEST_F(Units, ABadFileHidesNoOther) {
  ASSERT_EQ(Export(Custom(u"b", 2)), S_OK);
  // One object exported twice has one ID in two files. The second file gets another name and sorts
  // first, so c.srs is the one reported.
  const auto twice = Custom(u"c", 3);
  ASSERT_EQ(Export(twice), S_OK);
  ASSERT_EQ(Export(twice), S_OK);
  ASSERT_EQ(Export(Custom(u"d", 4)), S_OK);
  std::string bytes;
  ASSERT_TRUE(os::ReadFile(folder / u"b.srs", &bytes).ok());
  // One byte short, with the same unit as b.srs and an earlier name: if it were accepted, b.srs
  // would be turned away as its double.
  ASSERT_TRUE(os::WriteFile(folder / u"a.srs", bytes.substr(0, bytes.size() - 1)).ok());
  ASSERT_TRUE(os::WriteFile(folder / u"empty.srs", "").ok());
  ASSERT_TRUE(os::WriteFile(folder / u"long.srs", bytes).ok());
  // 1 << 40 bytes is 1 TiB, too much to load whole; the file has to be refused without that.
  std::filesystem::resize_file((folder / u"long.srs").Native(), uint64_t{1} << 40);
  ASSERT_TRUE(os::WriteFile(folder / u"notes.txt", "Bring the tripod").ok());
  ASSERT_TRUE(os::WriteFile(folder / u".hidden.srs", bytes).ok());

  // Custom looks up Length and so reads the folder too; capturing starts here so that only this
  // last reading is counted.
  testing::internal::CaptureStderr();
  auto names = LengthsOfFiles();
  const std::string told = testing::internal::GetCapturedStderr();
  // Units of files are listed by ID, and the IDs are new in each run.
  std::sort(names.begin(), names.end());
  EXPECT_EQ(names, (std::vector<std::u16string>{u"b", u"c", u"d"}));
  for (const char* file : {"/a.srs'", "/c.srs'", "/empty.srs'", "/long.srs'"}) {
    EXPECT_NE(told.find(file), told.npos) << told;
  }
  // One line each for a, c, empty and long; notes.txt has another extension and the hidden file is
  // never tried, so both stay silent.
  EXPECT_EQ(std::count(told.begin(), told.end(), '\n'), 4) << told;
}

TEST_F(Units, StoredFormIsFixed) {
  const auto unit = Custom(u"Rod", 5);
  // Set by hand, as the export would otherwise make up a new ID and the bytes would differ in each
  // run.
  ASSERT_EQ(unit->put_ID(com::String(u"{01020304-0506-0708-090a-0b0c0d0e0f10}").get()), S_OK);
  ASSERT_EQ(Export(unit, folder / u"rod"), S_OK);
  std::string bytes;
  ASSERT_TRUE(os::ReadFile(folder / u"rod.srs", &bytes).ok());
  // The length is given because the literal contains zero bytes, at which a plain string would
  // end. Files already written have this layout, so a change here would cut them off.
  const std::string expected(
      "\x4D\x3E\x2B\x01"
      "\x01\0"
      "\x41\x90\x25\x49\x57\x4E\xD4\x11\xBA\x1E\xBC\x7C\x9D\0\0\0"
      "\x01\0"
      "\x06\0\0\0"
      "L\0e\0n\0g\0t\0h\0\0\0"
      "\x05\0\0\0"
      "M\0e\0t\0e\0r\0\0\0"
      "\0\0"
      "\0\0\0\0\0\0\0\0"
      "\x04\x03\x02\x01\x06\x05\x08\x07\x09\x0A\x0B\x0C\x0D\x0E\x0F\x10"
      "\x03\0\0\0"
      "R\0o\0d\0\0\0"
      "\0\0\0\0\0\0\x14\x40"
      "\0\0\0\0\0\0\0\0"
      "\0\0\0\0",
      116);
  EXPECT_EQ(bytes, expected);

  bytes[4] = 2;  // a later version
  com::Ref<IUnitbase> none;
  ASSERT_TRUE(os::WriteFile(folder / u"rod.srs", bytes).ok());
  EXPECT_EQ(environment->CreateUnitbaseFromFile(com::String((folder / u"rod.srs").text()).get(), none.Out()),
            E_FAIL);
}

TEST_F(Units, GuardTheirValues) {
  const auto unit = Custom(u"x", 2);
  EXPECT_EQ(unit->put_BaseUnitsPerUnit(0), E_INVALIDARG);
  EXPECT_EQ(unit->put_BaseUnitsPerUnit(std::numeric_limits<double>::quiet_NaN()), E_INVALIDARG);
  EXPECT_EQ(unit->put_ID(com::String(u"x").get()), E_FAIL);
  EXPECT_EQ(unit->putref_Base(nullptr), E_INVALIDARG);
  double factor = 0;
  // The refused calls must have left the factor of 2 in place.
  EXPECT_EQ(unit->get_BaseUnitsPerUnit(&factor), S_OK);
  EXPECT_EQ(factor, 2);
  ASSERT_EQ(unit->Assign(Predefined(voskSurveySRLengthYard)), S_OK);
  EXPECT_EQ(Code(unit), voskSurveySRLengthYard);
  EXPECT_TRUE(Equal(unit, Predefined(voskSurveySRLengthYard)));
  EXPECT_FALSE(Equal(unit, Predefined(voskSurveySRSurveyAngleRadians)));
}

TEST_F(Units, ConverterKeepsItsPairWhenAnotherIsRefused) {
  com::Ref<IScalarValueConverter> converter;
  ASSERT_EQ(com::CreateObject(CLSID_ScalarValueConverter, &converter), S_OK);
  double result = 7;
  EXPECT_EQ(converter->Convert(VARIANT(), 1, &result), E_FAIL);
  EXPECT_EQ(converter->SetRefs(nullptr, nullptr), E_INVALIDARG);
  ASSERT_EQ(converter->SetRefs(nullptr, Predefined(voskSurveySRLengthKilometer)), S_OK);
  // Length and angle don't mix. The pair set before must survive: null stands for the base unit,
  // so 1500 m give 1.5 km.
  EXPECT_EQ(converter->SetRefs(Predefined(voskSurveySRLengthMeter), Predefined(voskSurveySRSurveyAngleGon)),
            E_INVALIDARG);
  ASSERT_EQ(converter->Convert(VARIANT(), 1500, &result), S_OK);
  EXPECT_EQ(result, 1.5);

  ASSERT_EQ(converter->SetRefs(nullptr, Predefined(voskSurveySRSurveyAngleGon)), S_OK);
  ASSERT_EQ(converter->Convert(com::Variant(0.0), 7, &result), S_OK);
  // 7 rad are about 445.6 gon; folding from 0 takes off one circle of 400 and leaves about 45.6.
  EXPECT_NEAR(result, 7 * 200 / 3.141592653589793 - 400, 1e-12);
  ASSERT_EQ(converter->Convert(com::Variant(int32_t{0}), 7, &result), S_OK);
  EXPECT_GT(result, 400);  // only a real number asks for folding
}

// Goes without the fixture, which would set a folder itself. With no stored setting, the folder is
// derived from the host's InstallDir, and by the time its path is returned it exists and is
// stored.
TEST(UnitFolder, IsTheHostsWhenThereIsOne) {
  const os::RegistryKey settings(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Rivera Reruduvuro");
  const os::RegistryKey host(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0");
  ASSERT_TRUE(settings.DeleteTree().ok());
  ASSERT_TRUE(host.SetText(u"InstallDir", com::testing::CaseFolder().text()).ok());
  com::Ref<IUnitbaseEnvironment> environment;
  com::String path;
  ASSERT_EQ(com::CreateObject(CLSID_UnitbaseEnvironment, &environment), S_OK);
  EXPECT_EQ(environment->get_UnitbaseDirectoryPath(path.Out()), S_OK);
  EXPECT_EQ(path, (com::testing::CaseFolder() / u"Rivera Reruduvuro").text());
  EXPECT_TRUE(os::FolderExists(path.view()));
  EXPECT_EQ(settings.Text(u"FolderPath"), path.view());
}

}  // namespace
