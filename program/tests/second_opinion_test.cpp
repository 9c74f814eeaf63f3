// A colleague's copy of the workspace lies on the map: the same names, numbers and places, other heights and
// readings. Whatever one does in one's own, his file stays as it is, and one's own ends as without his.
//
//   STEPS='construct:17 measure:3' ./test program -R SecondOpinion     does these steps
#include "program/testing/oracles.h"
#include "program/testing/random_actions.h"
#include "program/testing/rounds.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

// Each changes something.
constexpr char kSteps[] =
    "exchange:7 merge:1 draw:1 construct:6 features:8 setup:3 delete:3 target:4 compute:17";

// All rows of all tables, without dates.
oracles::Lines RowsOf(const os::Path& file) {
  oracles::Lines rows;
  for (const std::string& table :
       ReadColumn(file, "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'")) {
    std::string values = "'" + table + "'";
    for (const std::string& column :
         ReadColumn(file, "SELECT name FROM pragma_table_info('" + table + "') WHERE name NOT LIKE '%Date'"))
      values += " || ' ' || quote(\"" + column + "\")";
    for (std::string& row : ReadColumn(file, "SELECT " + values + " FROM \"" + table + "\""))
      rows.insert(std::move(row));
  }
  return rows;
}

struct SecondOpinion : EndToEnd {
  static std::string ContentOf(const os::Path& path) {
    std::string content;
    EXPECT_TRUE(os::ReadFile(path, &content).ok());
    return content;
  }

  // On top. It shows points alone, as one's own does, or clicks would mean something else.
  void AddCopy(const os::Path& copy) {
    MapEditor editor;
    Ref<IHostEnumDatasetName> features;
    Ref<IHostName> surveys;
    Ref<IHostLayer> layer;
    int32_t parts = 0;
    ASSERT_EQ(editor.Start(), S_OK);
    ASSERT_EQ(editor.application().document().Open(document), S_OK);
    const Ref<IHostWorkspace> workspace = OpenAnyWorkspace(copy);
    for (const char16_t* change :
         {u"SDB_1__Coordinate SET SDB_Z = SDB_Z + 1000", u"SDB_1__Point SET Z = Z + 1000",
          u"SDB_1__TacmoSetup SET InstrumentHeight = InstrumentHeight + 1",
          u"SDB_1__TacmoMeasurement SET HzAngle = HzAngle + 9, SlopeDistance = SlopeDistance * 2",
          u"SDB_1__COGOSimpleMeas SET Length = Length * 2, Dir = Dir + 9"})
      EXPECT_EQ(workspace->ExecuteSQL(String(u"UPDATE " + std::u16string(change)).get()), S_OK);
    EXPECT_EQ(workspace->get_DatasetNames(hostDatasetFeatureClass, features.Out()), S_OK);
    for (Ref<IHostDatasetName> name; features->Next(name.Out()) == S_OK && name;)
      EXPECT_EQ(editor.AddData(name.As<IHostName>()), S_OK);
    EXPECT_EQ(SurveyDatasetsIn(workspace)[0]->GetFullName(surveys.Out()), S_OK);
    EXPECT_EQ(editor.AddData(surveys), S_OK);
    EXPECT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
    layer.As<ISurveyLayer>()->get_SubLayerCount(&parts);
    for (int32_t i = 1; i < parts; ++i) {
      Ref<ISurveySubLayer> part;
      VARIANT_BOOL shown = VARIANT_FALSE;
      EXPECT_EQ(layer.As<ISurveyLayer>()->GetSubLayer(i, part.Out(), &shown), S_OK);
      EXPECT_EQ(part.As<IHostLayer>()->put_Visible(VARIANT_FALSE), S_OK);
    }
    EXPECT_EQ(editor.application().document().Save(document), S_OK);
    editor.Stop();
  }
};

TEST_F(SecondOpinion, ChangesNothing) {
  const os::Path first = com::testing::CaseFolder() / u"first.gdb",
                 copy = file.Folder() / u"anna/village.gdb";
  const char* given = std::getenv("STEPS");
  Steps steps = {"start-editing:0"};
  std::istringstream list(given ? given : kSteps);
  for (std::string step; list >> step;) steps.push_back(step);
  steps.push_back("save:0");
  ASSERT_TRUE(MakeSample(file) && os::CopyFile(file, first, false).ok());
  const auto work = [&] {
    const Outcome outcome = Try(steps, document);
    EXPECT_EQ(outcome.failure, "") << outcome.said;
    return RowsOf(file);
  };
  const oracles::Lines alone = work();
  ASSERT_TRUE(os::CopyFile(first, file, true).ok() && os::CreateFolder(copy.Folder()).ok());
  ASSERT_TRUE(os::CopyFile(first, copy, false).ok());
  AddCopy(copy);
  const std::string before = ContentOf(copy);
  EXPECT_EQ(oracles::Difference(alone, work()), "");
  EXPECT_TRUE(before == ContentOf(copy)) << "the colleague's";
}

}  // namespace
}  // namespace program
