// The property pages of points, in the system's own sheet.

#include "common/editing/testing/survey_editor.h"
#include "common/packages/find_class.h"
#include "common/packages/point_prefix.h"
#include "common/renderers/testing/drawn_map.h"
#include "idl/fieldpages.h"
#include "idl/host_array.h"
#include "idl/markcraft.h"
#include "markcraft/resource_ids.h"
#include "ui/controls/controls.h"

namespace markcraft {
namespace {

using namespace package_testing;
using editor_testing::kCancel, editor_testing::kOK;

struct Pages : editor_testing::EditorTest {
  // Replaces the whole content of a field: click, mark everything, type over it.
  void Type(int id, std::u16string_view text) {
    driver.Click(driver.Control(id));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
  }
};

TEST_F(Pages, ThePreviewIsTheNameOfTheNextPoint) {
  Ref<IHostExtension> extension;
  // The extension is taken from the running editor, because the page changes that object and the
  // test has to ask the same one.
  ASSERT_EQ(editor.As<ISurveyEditorExtensionManager>()->FindExtension(
                host::testing::Identifier(CLSID_MarkcraftSurveyEditorExtension), extension.Out()),
            S_OK);
  const auto naming = extension.As<IMarkcraftSurveyEditorExtension>();
  // The highest number behind P is 12, in P12A. Q30 has another beginning and must not count.
  for (const char16_t* name : {u"P1", u"P7", u"P12A", u"Q30"}) NewPoint(name);
  StartEditing();
  const auto next = [&] {
    String name;
    EXPECT_EQ(naming->NextPointName(VARIANT_FALSE, survey, name.Out()), S_OK);
    return name.str();
  };
  EXPECT_EQ(next(), u"SP1");
  driver.Next([&] {
    // SP1 was handed out by the call above, so the preview shows what comes after it.
    EXPECT_EQ(driver.Text(IDC_NEXT_NAME), u"SP2");
    Type(IDC_START_NAME, u"p0");
    driver.Click(IDC_SEARCH);
    EXPECT_EQ(driver.Text(IDC_NEXT_NAME), u"p13") << "p1 would be P1 to the database";
    Type(IDC_START_NAME, u" P0 ");
    driver.Picture("naming_page", driver.Active());
    // Typing alone just counts on from the text, without its blanks: P0 gives P1, though a point
    // has that name. The search then goes to the highest number in use, 12, and the preview
    // becomes P13.
    EXPECT_EQ(driver.Text(IDC_NEXT_NAME), u"P1");
    driver.Click(IDC_SEARCH);
    EXPECT_EQ(driver.Text(IDC_NEXT_NAME), u"P13");
    Type(IDC_INCREMENT, u"5");
    // The search has left the start at 12, so an increment of 5 gives 17 and not 18.
    EXPECT_EQ(driver.Text(IDC_NEXT_NAME), u"P17");
    driver.Click(kOK);
  });
  EXPECT_TRUE(ShowPage(CLSID_MarkcraftSurveyEditorPP, {editor}));
  // "OK" hands over start and increment together: the first name is the one the preview showed,
  // and the next is 17 + 5.
  EXPECT_EQ(next(), u"P17");
  EXPECT_EQ(next(), u"P22");
}

// Else "OK" would speak of a field that isn't in sight.
TEST_F(Pages, AnIncrementWithoutANumberKeepsItsPage) {
  const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
  VARIANT_BOOL ok = VARIANT_TRUE;
  EXPECT_EQ(sheet->AddObject(editor), S_OK);
  // Two pages are needed, as there must be one to go on to.
  for (const CLSID& page : {CLSID_MarkcraftSurveyEditorPP, CLSID_KVPointRendererGeneralPP})
    EXPECT_EQ(sheet->AppendPage(page, VARIANT_FALSE), S_OK);
  driver.Next([&] {
    constexpr int kNext = 204;
    Type(IDC_INCREMENT, u"-");
    // The message opens within the click on the next line, so its answer has to be queued first.
    driver.Answer(ui::IDOK);
    driver.Click(kNext);
    EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_INCREMENT));
    EXPECT_EQ(driver.Text(IDC_INCREMENT), u"-");
    driver.Type(u"2");
    driver.Click(kNext);
    // The field is out of sight now, which shows that the second page has come.
    EXPECT_FALSE(ui::IsWindowVisible(driver.Control(IDC_INCREMENT)));
    driver.Click(kCancel);
  });
  EXPECT_EQ(
      sheet->DoModal(voskSurveyPropertyDlgWizard, 0, nullptr, voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
      S_OK);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(Pages, EachProjectHasAPrefixOfItsOwn) {
  const Ref<ISurvey> other = NewSurvey(u"Other");
  Ref<ISurveyFolder> folder;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
  // In a folder the first project is no longer a neighbour of the other one. Its prefix must be
  // found all the same.
  ASSERT_EQ(survey->putref_ParentFolder(folder), S_OK);
  const Ref<ISurveyExtension> extension = common::FindSurveyExtension(other, CLSID_SurveyExtensionPointPkg);
  ASSERT_TRUE(extension);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(IDC_PREFIX), u"P2");
    // P1 belongs to the first project; a prefix that differs in case alone counts as the same.
    Type(IDC_PREFIX, u"p1");
    driver.Picture("prefix_page", driver.Active());
    // Two steps are queued before "OK" is clicked: the first answers the message, the second finds
    // the sheet still open, with the refused prefix marked.
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"Point prefix already exists");
      driver.Click(ui::IDOK);
    });
    driver.Next([&] {
      driver.Type(u"It's ");  // over the refused one
      driver.Picture("prefix_page", driver.Active());
      driver.Click(kOK);
    });
    driver.Click(kOK);
  });
  EXPECT_TRUE(ShowPage(CLSID_MarkcraftSurveyPP, {other, extension}));
  String prefix;
  EXPECT_EQ(common::GetPointPrefix(other, &prefix), S_OK);
  // The blank at the end is dropped and the apostrophe is kept.
  EXPECT_EQ(prefix, u"It's");
}

// Else two points would have one name once the deleted project is back.
TEST_F(Pages, ThePrefixOfADeletedProjectIsTakenOnPurposeOnly) {
  const Ref<ISurvey> gone = NewSurvey(u"Gone");
  const Ref<IKVPoint> point = NewPoint(u"1", gone);
  // The coordinate lies in the project that stays, so the point outlives its own project and P2
  // remains in use.
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000, 2000)), S_OK);  // keeps it
  Store(point);
  const auto deleted = New<IHostArray>(CLSID_HostArray);
  // A project that is still being defined has no row in the dataset, so the page gets the
  // definition in its place.
  const auto definition = New<ISurveyDefEdit>(CLSID_SurveyDef);
  Ref<ISchema> schema;
  Ref<IHostFields> fields;
  Variant codes;
  deleted->Add(gone);
  ASSERT_EQ(dataset->DeleteSurveys(deleted, codes.Out()), S_OK);
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(schema.Out()), S_OK);
  ASSERT_EQ(schema->get_Fields(fields.Out()), S_OK);
  EXPECT_EQ(definition->put_SurveyDataset(dataset), S_OK);
  EXPECT_EQ(definition->putref_Fields(fields), S_OK);
  driver.Next([&] {
    // P2 is passed over in the proposal, though no project shows it any more. Typed by hand it is
    // accepted, without a message.
    EXPECT_EQ(driver.Text(IDC_PREFIX), u"P3");
    Type(IDC_PREFIX, u"P2");
    driver.Click(kOK);
  });
  EXPECT_TRUE(ShowPage(CLSID_MarkcraftSurveyPP,
                       {definition, common::FindSurveyExtension(survey, CLSID_SurveyExtensionPointPkg)}));
}

TEST_F(Pages, TheRendererChangesWhenThePageIsApplied) {
  const auto renderer = New<IKVPointRenderer>(CLSID_KVPointRenderer);
  ASSERT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  // Runs once before "Cancel" and once before "OK". Both start from an unchanged renderer, else
  // the access key would switch the ellipse off the second time.
  const auto change = [&] {
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_TEXT_SETTINGS)));
    driver.Click(IDC_SHOW_TEXTS);
    EXPECT_TRUE(ui::IsWindowEnabled(driver.Control(IDC_TEXT_SETTINGS)));
    Type(IDC_POINT_LABEL, u"Marks");
    driver.Picture("renderer_points", driver.Active());
    driver.Click(driver.Control(IDC_TABS), {70, 8});
    driver.Key('E', {ui::VK_MENU});  // "Show Error Ellipse"
    Type(IDC_FACTOR, u"2.5");
    driver.Picture("renderer_ellipses", driver.Active());
  };
  VARIANT_BOOL ellipses = VARIANT_TRUE;
  double factor = 0;
  String label;
  driver.Next([&] {
    change();
    driver.Click(kCancel);
  });
  EXPECT_FALSE(ShowPage(CLSID_KVPointRendererGeneralPP, {renderer}));
  renderer->get_ShowEllipse(&ellipses);
  // "Cancel" must leave the renderer untouched, although each control had been changed.
  EXPECT_FALSE(ellipses);
  driver.Next([&] {
    change();
    const int beeps = driver.Beeps();
    Type(IDC_FACTOR, u"-3");
    driver.Click(kOK);
    // One beep and an open sheet are the whole refusal: the factor can't be negative.
    EXPECT_EQ(driver.Beeps(), beeps + 1);
    driver.Key('A', {ui::VK_CONTROL});  // in the field: it has the focus
    driver.Type(u"2x");
    // The slip is left on a tab that is now hidden. "OK" has to bring that tab back and put the
    // focus into the field, or nobody would see why the sheet stays open.
    driver.Click(driver.Control(IDC_TABS), {20, 8});
    driver.Click(kOK);
    driver.Key('A', {ui::VK_CONTROL});  // it has come to the front
    driver.Type(u"2.5");
    driver.Click(kOK);
  });
  EXPECT_TRUE(ShowPage(CLSID_KVPointRendererGeneralPP, {renderer}));
  renderer->get_ShowEllipse(&ellipses);
  renderer->get_EllipseScale(&factor);
  renderer->get_PointLabel(label.Out());
  EXPECT_TRUE(ellipses);
  EXPECT_EQ(factor, 2.5);
  EXPECT_EQ(label, u"Marks");
  driver.Next([&] {
    driver.Click(driver.Control(IDC_TABS), {70, 8});
    Type(IDC_FACTOR, u"3x");
    driver.Key('E', {ui::VK_MENU});  // which closes the field
    // The field belongs to an ellipse that is switched off, so its 3x is not checked and doesn't
    // hold up the sheet. The renderer keeps the last good factor, 2.5.
    driver.Click(kOK);
  });
  EXPECT_TRUE(ShowPage(CLSID_KVPointRendererGeneralPP, {renderer}));
  renderer->get_EllipseScale(&factor);
  EXPECT_EQ(factor, 2.5);

  map::testing::Sheet sheet(200, 100);
  NewPoint(u"7", 50, 50);
  // 200 by 100 units on as many pixels: one unit is one pixel, and the point lies at 50, 50 from
  // either edge above or below.
  sheet.Show(0, 0, 200, 100, ProjectedReference(26943));
  DrawMap(&sheet, renderer, "new_labels");
  EXPECT_EQ(sheet.At(49, 50), 0x0000FFu);
  // The symbol ends well before 65, so ink beyond it must come from the label to its right.
  EXPECT_GT(sheet.Ink().right, 65) << "the name";
}

TEST_F(Pages, PointsAreSearchedByACondition) {
  NewPoint(u"N1");
  const auto view = New<ISurveyQueryDefView>(CLSID_KVPointQueryDefView);
  int32_t window = 0;
  String clause;
  VARIANT_BOOL referenced = VARIANT_FALSE;
  ASSERT_EQ(view->putref_SurveyDataset(dataset), S_OK);
  ASSERT_EQ(view->get_hWnd(&window), S_OK);
  ui::ShowWindow(static_cast<ui::HWND>(window), ui::SW_SHOW);
  // The button opens a modal dialog, so what happens in it is queued before the click.
  driver.Next([&] {
    driver.Picture("point_query", driver.Active());
    driver.Click(kCancel);
  });
  driver.Click(ui::GetDlgItem(static_cast<ui::HWND>(window), IDC_QUERY_BUILDER));
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(view->GetClassFilter(0, clause.Out(), &referenced), S_OK);
  // A cancelled dialog leaves no condition behind, and an empty one is a valid filter.
  EXPECT_TRUE(clause.empty() && referenced);
}

}  // namespace
}  // namespace markcraft
