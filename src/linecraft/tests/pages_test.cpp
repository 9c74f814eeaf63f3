// How measurements are drawn and searched, chosen on the pages of their renderer.
#include "common/objects/where_clause.h"
#include "common/tool_forms/testing/tool_test.h"
#include "host/testing/map_steps.h"
#include "idl/linecraft.h"
#include "linecraft/resource_ids.h"
#include "linework/testing/cogo_dataset.h"
#include "ui/controls/list_view.h"

namespace linecraft {
namespace {

using namespace package_testing;
using editor_testing::kCancel, editor_testing::kOK;

// Works the renderer's property pages with simulated clicks and keys, then reads the results back
// from the renderer itself. Steps for a dialog are handed to the driver before the call or click
// that opens it, so dialogs opened from a page need their steps queued first, one level deeper.
// Further tests ask the query views and the joint search condition directly through their
// interfaces, and the last one sorts the explorer's list by clicking on a column. The fixture
// supplies the dataset, driver, editor and explorer that the tests share.
struct Pages : editor_testing::ToolTest<CogoDataset> {
  // Ctrl+A selects what the field holds, so the typed text replaces it instead of being added to
  // it.
  void Type(int id, std::u16string_view text) {
    driver.Click(driver.Control(id));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
  }
};

TEST_F(Pages, TheRendererIsEdited) {
  const auto renderer = New<ICOGOMeasurementRenderer>(CLSID_COGOMeasurementRenderer);
  ASSERT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  // Sums up the renderer in one string: label, whether texts are shown, unit of the direction
  // length, and the length stored for that unit. The length is read as an integer, so this suits
  // pixels.
  const auto look = [&] {
    String label;
    Ref<ISurveyTextRendererProperties> texts;
    VARIANT_BOOL shown = VARIANT_FALSE;
    voskSurveyCOGORenderingUnit type{};
    Variant pixels;
    renderer->get_Label(label.Out());
    renderer->get_DirectionAndDistanceTextRendererProperties(texts.Out());
    texts->get_DisplayText(&shown);
    renderer.As<ICOGODirectionRendererSettings>()->get_DirectionType(&type);
    renderer.As<ICOGODirectionRendererSettings>()->GetDirectionLength(type, pixels.Out());
    return os::ToUtf8(label.view()) + (shown ? ", texts, " : ", ") + std::to_string(type) + ", " +
           std::to_string(pixels.lVal);
  };
  // Makes the same changes whichever button ends the page, so that a difference between two runs
  // comes from the button alone.
  const auto edit = [&](int button) {
    driver.Next([&, button] {
      Type(IDC_LABEL, u"Measured");
      driver.Click(IDC_SHOW_TEXTS);
      Save("cogo_renderer");
      driver.Click(button);
    });
    ShowPage(CLSID_COGOMeasurementRendererGeneralPP, {renderer});
  };
  // Cancel goes first, on purpose. The click on the check box toggles it, so if the cancelled page
  // had left the texts on, the second run would switch them off and the next expectation would
  // fail.
  edit(kCancel);
  EXPECT_EQ(look(), "COGO Measurement, 0, 0");
  edit(kOK);
  EXPECT_EQ(look(), "Measured, texts, 0, 0");

  // The backspace deletes the digits that Type has selected and so empties the field. An empty
  // string would press no key and leave 250 standing there. The second pass relies on the 250
  // stored by the first.
  for (const char16_t* pixels : {u"250", u"\b"}) {  // none leaves it as it was
    driver.Next([&] {
      // These steps belong to the dialog behind IDC_LENGTHS and are queued before the click that
      // opens it. The page's own OK comes last, once the inner dialog has been closed.
      driver.Next([&] {
        driver.Click(IDC_IN_PIXELS);
        Type(IDC_PIXELS, pixels);
        Save("cogo_directions");
        driver.Click(kOK);
      });
      driver.Click(IDC_LENGTHS);
      driver.Click(kOK);
    });
    ShowPage(CLSID_COGOMeasurementRendererGeneralPP, {renderer});
    EXPECT_EQ(look(), "Measured, texts, 1, 250");
  }
}

TEST_F(Pages, DirectionsAreAsLongAsTyped) {
  const auto renderer = New<ICOGOMeasurementRenderer>(CLSID_COGOMeasurementRenderer);
  application->document().map()->putref_SpatialReference(ProjectedReference(2229));  // US feet
  // Types a length into the inner dialog and returns what the renderer then holds. With an empty
  // string no key follows Ctrl+A, so the field keeps its text.
  const auto lengthAfter = [&](std::u16string_view typed) {
    Variant length;
    driver.Next([&] {
      driver.Next([&] {
        driver.Click(IDC_IN_MAP_UNITS);
        // Tab moves the focus from the option to the length beside it, so that Ctrl+A and the
        // typing act on that field.
        driver.Key(ui::VK_TAB);
        driver.Key('A', {ui::VK_CONTROL});
        driver.Type(typed);
        Save("cogo_direction_length");
        driver.Click(kOK);
      });
      driver.Click(IDC_LENGTHS);
      driver.Click(kOK);
    });
    ShowPage(CLSID_COGOMeasurementRendererGeneralPP, {renderer});
    renderer.As<ICOGODirectionRendererSettings>()->GetDirectionLength(voskSurveyCOGORenderingUnitUIUnits,
                                                                      length.Out());
    return length.dblVal;
  };
  // Compared exactly because 10 must not make a round trip through the text: 3.048 m converted
  // back is 3.048 * 3937 / 1200 = 9.99998 US feet.
  EXPECT_EQ(lengthAfter(u""), 10) << "3.048 m, which nobody has changed";
  // The page takes metres while the renderer keeps map units: 30 * 3937 / 1200 = 98.425 US feet.
  EXPECT_NEAR(lengthAfter(u"30"), 98.425, 1e-9);
}

// One condition for both classes.
TEST_F(Pages, ConditionsNameWhatAllMeasurementsHave) {
  // Two simple measurements and a composite made of them, so that both classes have something in
  // them.
  const auto direction = Measure(nullptr, nullptr, 100, kNone, kNone, voskSurveyCOGOMeasurementDirection);
  Combine(direction, Measure(nullptr, nullptr, 50, 20), 50);
  Ref<common::SchemaWhereClauseDef> condition;
  Ref<ISchema> schema;
  Ref<IHostFields> fields;
  Ref<IHostField> type;
  Ref<IUnknown> values;
  int32_t index = -1, codes = 0;
  ASSERT_EQ(com::Create(&condition, u"Measurements",
                        common::SurveyClasses{Class<ISurveyClass>(u"COGOCompositeMeas"),
                                              Class<ISurveyClass>(u"COGOSimpleMeas")},
                        u""),
            S_OK);
  ASSERT_EQ(condition->get_Schema(schema.Out()), S_OK);
  // A field that the joint schema lacks is no failure for FindField: it still returns S_OK and
  // tells the absence by the index -1.
  EXPECT_EQ(schema->FindField(String(u"Angle").get(), &index), S_OK);
  EXPECT_EQ(index, -1);
  EXPECT_EQ(schema->FindField(String(u"MeasSubType").get(), &index), S_OK);
  ASSERT_GE(index, 0);
  schema->get_Fields(fields.Out());
  fields->get_Field(index, type.Out());
  // The values of a field with a domain come as that domain. That is why at least six codes are
  // expected although this test makes just three measurements.
  EXPECT_EQ(condition->GetUniqueValues(type, values.Out()), S_OK);
  ASSERT_TRUE(values.As<IHostDomain>());
  values.As<IHostDomain>()->get_CodeCount(&codes);
  EXPECT_GE(codes, 6);
  EXPECT_EQ(condition->put_WhereClause(String(u"MeasSubType = 2").get()), S_OK);
  // A clause on a field outside the joint schema is refused, and the clause accepted before it
  // stays in force, as the last check shows.
  EXPECT_NE(condition->put_WhereClause(String(u"Angle > 0").get()), S_OK);
  String clause;
  condition->get_WhereClause(clause.Out());
  EXPECT_EQ(clause, u"MeasSubType = 2");
}

TEST_F(Pages, BothClassesOfMeasurementsAreSearched) {
  const auto view = New<ISurveyQueryDefView>(CLSID_COGOMeasurementQueryDefView);
  Ref<ISurveyClass> first, second, third;
  VARIANT_BOOL handles = VARIANT_FALSE;
  EXPECT_EQ(view->CanHandle(dataset, &handles), S_OK);
  EXPECT_TRUE(handles);
  EXPECT_EQ(view->putref_SurveyDataset(dataset), S_OK);
  EXPECT_EQ(view->get_Class(0, first.Out()), S_OK);
  EXPECT_EQ(view->get_Class(1, second.Out()), S_OK);
  // With two classes the valid indices are 0 and 1. The composite class comes first, and 2 is
  // answered with an error, not with an empty result.
  EXPECT_EQ(view->get_Class(2, third.Out()), E_INVALIDARG);
  EXPECT_TRUE(com::SameObject(first, Class<ISurveyClass>(u"COGOCompositeMeas")));
  EXPECT_TRUE(com::SameObject(second, Class<ISurveyClass>(u"COGOSimpleMeas")));
}

TEST_F(Pages, ConstructionsAreSearchedByTheirClasses) {
  // Each construction has a query view of its own, paired here with the class it has to offer at
  // index 0.
  for (const auto& [view, name] : {std::pair(CLSID_COGODirDistQueryDefView, u"COGO_DirDist"),
                                   {CLSID_COGODeflAngleDistQueryDefView, u"COGO_DeflAngleDist"},
                                   {CLSID_COGODeltaXYQueryDefView, u"COGO_DeltaXY"},
                                   {CLSID_COGODirDirInterQueryDefView, u"COGO_DirDirInter"},
                                   {CLSID_COGODirDistInterQueryDefView, u"COGO_DirDistInter"},
                                   {CLSID_COGODistDistInterQueryDefView, u"COGO_DistDistInter"},
                                   {CLSID_COGOFilletCurveQueryDefView, u"COGO_FilletCurve"},
                                   {CLSID_COGOCircularCurveQueryDefView, u"COGO_CircularCurve"},
                                   {CLSID_COGOTraverseQueryDefView, u"COGO_Traverse"},
                                   {CLSID_COGOStationAndOffsetQueryDefView, u"COGO_StationOffset"}}) {
    const auto search = New<ISurveyQueryDefView>(view);
    Ref<ISurveyClass> its;
    EXPECT_EQ(search->putref_SurveyDataset(dataset), S_OK);
    EXPECT_EQ(search->get_Class(0, its.Out()), S_OK);
    // The null check keeps a view without a class from reaching the comparison, and the name tells
    // which pair of the loop failed.
    EXPECT_TRUE(its && com::SameObject(its, Class<ISurveyClass>(name))) << os::ToUtf8(name);
  }
}

// Some have "--" there, which isn't as large as every number.
TEST_F(Pages, MeasurementsAreSortedByTheirDirections) {
  // Made in an order that matches neither sorting. A zero isn't a direction here but stands for a
  // measurement that has none.
  for (const double gons : {300, 0, 200, 0, 100}) {
    if (gons > 0) {
      Measure(nullptr, nullptr, gons, kNone, kNone, voskSurveyCOGOMeasurementDirection);
    } else {
      Measure(nullptr, nullptr, kNone, 20, kNone, voskSurveyCOGOMeasurementDistance);
    }
  }
  const auto all = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
  all->AddDef(nullptr, Class<ISurveyClass>(u"COGOSimpleMeas"), nullptr, nullptr, VARIANT_FALSE);
  // The result set has to be there before the explorer opens, since its rows are what the list is
  // then expected to show.
  ASSERT_EQ(editor->NewResultSet(nullptr, all, voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  const auto* list = host::testing::FindIn<ui::ListView>(static_cast<ui::HWND>(shell.Window()));
  ASSERT_TRUE(list);
  // The first click sorts upwards and the second one on the same header turns the order round.
  // Numbers are compared as numbers: as text, 180 and 270 would come before 90. The directions
  // given as 100, 200 and 300 gons read 90, 180 and 270 degrees.
  for (const char* order : {"--, --, 90, 180, 270, ", "270, 180, 90, --, --, "}) {
    std::string directions;
    // 20 pixels past the end of the first column lies within the header of the second, whose texts
    // are read below.
    driver.Click(list->hwnd(), {list->ColumnWidth(0) + 20, 8});
    for (int row = 0; row < list->RowCount(); ++row) {
      const std::u16string text = list->Text(row, 1);
      // Cuts the text at the degree sign. "--" has none, so find returns npos and substr keeps the
      // whole text.
      directions += os::ToUtf8(text.substr(0, text.find(u'\u00B0'))) + ", ";
    }
    EXPECT_EQ(directions, order);
  }
}

}  // namespace
}  // namespace linecraft
