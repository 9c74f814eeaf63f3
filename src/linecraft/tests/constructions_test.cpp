// Points are constructed by typing and by clicks on the map, in the running survey editor.
#include "idl/linecraft.h"
#include "linecraft/resource_ids.h"
#include "linework/tests/cogo_dataset.h"
#include "survey_editor/tests/tool_test.h"

namespace linecraft {
namespace {

using namespace package_testing;

struct ConstructionTest : survey_editor::ToolTest<CogoDataset> {
  ConstructionTest() {
    for (const auto type : {voskSurveyUOMDirection, voskSurveyUOMAngle})
      ChooseUnit(type, ui::VK_DOWN);  // gon
  }
  // The last steps that the document can undo, in their order.
  std::string Last(int count) {
    std::string steps;
    for (int i = 0; i < count; ++i) {
      const std::u16string step = Steps();
      steps = os::ToUtf8(step.substr(0, step.find(u'|'))) + (i ? "; " : "") + steps;
      Undo();
    }
    for (int i = 0; i < count; ++i) Redo();
    return steps;
  }
  Ref<IKVPoint> Find(std::u16string_view name) {
    const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    Ref<IEnumSurveyObject> found;
    Ref<ISurveyObject> point;
    filter->put_WhereClause(String(u"Name = '" + std::u16string(name) + u"'").get());
    EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(filter, VARIANT_FALSE, found.Out()), S_OK);
    EXPECT_EQ(found->Next(point.Out()), S_OK) << os::ToUtf8(name);
    return point.As<IKVPoint>();
  }
  // Fields in the order of the form; Tab leaves the last one, too.
  void Fill(std::initializer_list<const char16_t*> texts) {
    for (const char16_t* text : texts) {
      driver.Type(text);
      Tab();
    }
  }
  void Move(double x, double y) {
    application->document().SetLocation(x, y);
    EXPECT_EQ(map()->OnMouseMove(0, 0, 0, 0), S_OK);
    driver.Idle();
  }
  void Click(double x, double y) {
    Move(x, y);
    EXPECT_EQ(map()->OnMouseDown(1, 0, 0, 0), S_OK);
    EXPECT_EQ(map()->OnMouseUp(1, 0, 0, 0), S_OK);
    driver.Idle();
  }
  Ref<IMapTool> map() { return tool.As<IMapTool>(); }
};

TEST_F(ConstructionTest, ADirectionAndADistanceAreTyped) {
  Correct(0.9996, 1);
  NewPoint(u"A", 1000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Save("dirdist_new");
  Fill({u"A", u"90", u"100"});
  Save("dirdist_proposed");
  Tab();
  Save("dirdist_done");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"SP1"), 1098.9628, 2014.0845);
  EXPECT_EQ(Last(4), "Store Direction; Store Distance; Result point changed; Compute Direction Distance");

  Undo();
  for (int i = 0; i < 3; ++i) Tab();
  EXPECT_NE(Steps().find(u"|Compute"), std::u16string::npos) << "looking must leave what can be done again";
}

TEST_F(ConstructionTest, ADirectionAndADistanceAreClicked) {
  Correct(0.9996, 1);
  NewPoint(u"A", 1000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A"});
  for (int i = 0; i < 3; ++i) Click(1098.9628, 2014.0845);
  EXPECT_EQ(Shown(IDC_DIRDIST_DIRECTION), u"90.0000");
  EXPECT_EQ(Shown(IDC_DIRDIST_DISTANCE), u"100.000");
  ExpectAt(Find(u"SP1"), 1098.9628, 2014.0845, 1e-9);
}

}  // namespace
}  // namespace linecraft
