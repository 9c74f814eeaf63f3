// Files that are corrected, each value by itself, and imported again.
#include "common/editing/testing/survey_editor.h"
#include "common/field_files/testing/converter_test.h"
#include "common/tool_forms/testing/world.h"
#include "idl/jobport.h"
#include "idl/wordport.h"

namespace {

using namespace package_testing;

// What becomes of its values. Not of names: then a file means other points.
const struct {
  // A correction is a text and what takes its place. The first occurrence in the file is replaced,
  // so the text must be long enough to meet the value that is meant: "3=1.5" passes over 23=1111
  // and meets 3=1.500. A text that isn't in the file makes std::string::replace throw, as find
  // then gives npos.
  const CLSID& format;
  std::string file;
  std::vector<std::pair<std::string, std::string>> corrections;
  std::string nextDay;  // another file, on some of the same points
} kFiles[] = {
    {CLSID_JEXFormatConverter,
     "410001+00000001 42....+000south 43....+00001500\r\n"
     "410002+00000002 42....+00001300\r\n"
     "410003+00000027 42....+0000TREE 43....+00000OAK 44....+00000.35\r\n"
     "110004+0000tree 21...2+10000000 22...2+09900000 31...0+00100000 "
     "81...0+00010000 82...0+00020000 83...0+00010500\r\n"
     "410005+00000006 42....+00000100 43....+00000200 44....+00000400\r\n"
     "410006+00000027 42....+0000LAMP 43....+00000LED\r\n"
     "110007+0000lamp 21...2+11000000 22...2+09800000 31...0+00050000 "
     "81...0+00050000 82...0+00020000 83...0+00011500\r\n"
     "410008+00000027 42....+0000POST\r\n"
     "410009+00000-10 42....+0000KERB\r\n"
     "110010+000kerb1 81...0+00010000 82...0+00030000\r\n"
     "110011+000kerb2 81...0+00020000 82...0+00032000\r\n"
     "110012+000kerb3 81...0+00030000 82...0+00030000\r\n",
     {{"+00001500", "+00001600"},
      {"+00001300", "+00001400"},
      {"TREE", "LAMP"},
      {"OAK", "ASH"},
      {"0.35", "0.45"},
      {"+10000000", "+10300000"},
      {"+09900000", "+09800000"},
      {"+00100000", "+00100500"},
      {"81...0+00010000", "81...0+00010500"},
      {"82...0+00020000", "82...0+00020500"},
      {"83...0+00010500", "83...0+00010900"},
      {"42....+00000100 43....+00000200 44....+00000400", "42....+00000000 43....+00000000 44....+00000000"},
      // The kerb loses a corner, gets an arc, and goes on.
      {"110011+000kerb2 81...0+00020000 82...0+00032000\r\n", ""},
      {"110011", "410011+00000008 42....+00000006\r\n110011"},
      {"00030000 82...0+00030000\r\n",
       "00030000 82...0+00030000\r\n110013+000kerb4 81...0+00040000 82...0+00030000\r\n"}},
     "410001+00000001 42....+000south 43....+00001530\r\n"
     "410002+00000027 42....+0000MARK\r\n"
     "110003+0000tree 21...2+10000000 22...2+09900000 31...0+00100000\r\n"
     "110004+000lamp2 21...2+12000000 22...2+09800000 31...0+00050000\r\n"
     "410005+00000-10 42....+0000WALL\r\n"
     "110006+000kerb1 81...0+00010000 82...0+00030000\r\n"
     "110007+000kerb2 81...0+00020000 82...0+00032000\r\n"
     "110008+000kerb3 81...0+00030000 82...0+00030000\r\n"
     "410009+00000-10 42....+0000KERB\r\n"
     "110010+000kerb2 81...0+00020000 82...0+00032000\r\n"
     "110011+000kerb3 81...0+00030000 82...0+00030000\r\n"
     "110012+000kerb4 81...0+00040000 82...0+00030000\r\n"},
    // As a rover writes it. One corner of an arc or a house had a wrong number.
    {CLSID_JEXFormatConverter,
     "410001+00000-10 42....+0000KERB\r\n"
     "110002+000kerb1 81...0+00010000 82...0+00030000\r\n"
     "410003+00000008 42....+00000006\r\n"
     "110004+000kerb2 81...0+00020000 82...0+00032000\r\n"
     "110005+000kerb3 81...0+00030000 82...0+00030000\r\n"
     "410006+00000-10 42....+000HOUSE\r\n"
     "110007+00house1 81...0+00010000 82...0+00040000\r\n"
     "110008+00house2 81...0+00020000 82...0+00040000\r\n"
     "110009+00house3 81...0+00020000 82...0+00050000\r\n"
     "110010+00house4 81...0+00010000 82...0+00050000\r\n"
     "410011+00000011\r\n",
     {{"kerb1", "kerb9"}, {"kerb3", "kerb9"}, {"house1", "house9"}, {"house3", "house9"}},
     // The neighbour's house, what goes on there, and the other side of the street.
     "410001+00000-10 42....+000HOUSE\r\n"
     "110002+00house2 81...0+00020000 82...0+00040000\r\n"
     "110003+00house5 81...0+00030000 82...0+00040000\r\n"
     "110004+00house6 81...0+00030000 82...0+00050000\r\n"
     "110005+00house3 81...0+00020000 82...0+00050000\r\n"
     "410006+00000011\r\n"
     "410007+00000-10 42....+0000KERB\r\n"
     "110008+000kerb2 81...0+00020000 82...0+00032000\r\n"
     "110009+000kerb3 81...0+00030000 82...0+00030000\r\n"
     "110010+000kerb4 81...0+00040000 82...0+00030000\r\n"
     "410011+00000-10 42....+0000KERB\r\n"
     "110012+000kerb5 81...0+00010000 82...0+00020000\r\n"
     "110013+000kerb6 81...0+00020000 82...0+00022000\r\n"
     "110014+000kerb7 81...0+00030000 82...0+00020000\r\n"},
    {CLSID_GeodimeterFormatConverter,
     "23=1111\r\n2=south\r\n3=1.500\r\n6=1.300\r\n"
     "5=tree\r\n4=TREE\r\n7=100.0000\r\n8=99.0000\r\n9=100.000\r\n37=20.000\r\n38=10.000\r\n39=10.500\r\n"
     "5=lamp\r\n4=LAMP\r\n7=110.0000\r\n8=98.0000\r\n9=50.000\r\n37=20.000\r\n38=50.000\r\n39=11.500\r\n",
     {{"3=1.5", "3=1.6"},
      {"6=1.3", "6=1.4"},
      {"TREE", "LAMP"},
      {"7=100.0", "7=100.3"},
      {"8=99.0", "8=99.3"},
      {"9=100.0", "9=100.5"},
      {"37=20.0", "37=20.5"},
      {"38=10.0", "38=10.5"},
      {"39=10.5", "39=10.9"}},
     "23=1111\r\n2=south\r\n3=1.530\r\n5=tree\r\n4=MARK\r\n7=100.0000\r\n8=99.0000\r\n9=100.000\r\n"
     "5=lamp2\r\n7=120.0000\r\n8=98.0000\r\n9=50.000\r\n"}};

// The bases are built in this order, and RunningEditor is handed the dataset while the fixture is
// still being built, so StationConverterTest has to stay in front. The parameter is an index into
// kFiles.
struct CorrectedFiles : StationConverterTest,
                        editor_testing::RunningEditor,
                        editor_testing::World,
                        testing::WithParamInterface<int> {
  // GetParam can be called here already, because GoogleTest sets the parameter before it creates
  // the fixture.
  CorrectedFiles()
      : StationConverterTest(kFiles[GetParam()].format, 26943), RunningEditor(dataset), World(*this, {}) {
    StartEditing();
    for (const auto& [name, at] : editor_testing::kCorners) AddKnown(name, at, {survey});
  }
  // Hides ConverterTest::Import and runs it inside an edit. The result goes two ways: to Edit as
  // the function's return value, and to the test.
  HRESULT Import(const std::string& bytes, int day) {
    // Stays a failure if Edit never calls the function, so a skipped import can't pass for a good
    // one.
    HRESULT result = E_FAIL;
    Edit([&](ISurveyEditorSketch*) { return result = ConverterTest::Import(bytes, day); });
    return result;
  }
};
// Range leaves out its end, so 0, 1 and 2 stand for the three entries of kFiles. A new entry is
// not run until the end is raised.
INSTANTIATE_TEST_SUITE_P(Formats, CorrectedFiles, testing::Range(0, 3));

// In the first entry the station south has +00001500 in the file, +00001600 in the first
// correction and +00001530 in nextDay. The correction must be answered with S_FALSE, the next
// day's different value with S_OK.
TEST_P(CorrectedFiles, TellWhatTheSurveyHasElse) {
  const auto& [format, file, corrections, nextDay] = kFiles[GetParam()];
  // The second round brings what is stored already: equal values are no correction.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Import(file, 1), S_OK) << log;
  // Comes before the corrections, so that each TakeBack ends at the imported file and not at a
  // survey without it.
  Keep();
  // Some pairs change lines instead of a value: an empty second text drops the line of kerb2, and
  // "110011" becomes a new line followed by itself, which puts the arc in front of kerb2.
  for (const auto& [from, to] : corrections) {
    std::string corrected = file;
    // S_FALSE is a success code, so SUCCEEDED couldn't tell it from S_OK. The position is searched
    // in file and used in its copy, which is still equal at that time.
    EXPECT_EQ(Import(corrected.replace(file.find(from), from.size(), to), 2), S_FALSE)
        << from << " -> " << to << "\n"
        << log;
    // Without this the next correction would be compared with the values of the one before.
    TakeBack();
  }
  // A corrected value that had stayed behind would differ from the file and give S_FALSE.
  EXPECT_EQ(Import(file, 1), S_OK) << "all was taken back\n" << log;
  // In the second entry house2 and house3 come back at the same coordinates, but as corners of
  // another house.
  EXPECT_EQ(Import(nextDay, 2), S_OK) << "is no correction\n" << log;
}

}  // namespace
