// How people say what stands beside survey points.
#include "common/objects/where_clause.h"
#include "idl/host_labels.h"
#include "idl/layerpages.h"
#include "idl/markcraft.h"
#include "idl/sheetbox.h"
#include "layerhost/testing/edited_map.h"
#include "layerpages/labels/label_dialogs.h"
#include "layerpages/labels/label_terms.h"
#include "layerpages/resource_ids.h"
#include "sheetbox/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {
namespace {

using namespace layerhost::testing;

// A bracket within quotes is plain text, so [B] is left out, and the second [A] isn't repeated. No
// field gives an empty text, but an unclosed bracket or quote gives no value, so the two can be
// told apart.
TEST(LabelTerms, AreFieldsOutsideOfQuotes) {
  EXPECT_EQ(JoinTerms(uR"([A] & "[B]" & [C] & [A])", u", "), u"[A], [C]");
  EXPECT_EQ(JoinTerms(u"no field", u", "), u"");
  EXPECT_EQ(JoinTerms(u"[A] & [B", u", "), std::nullopt);
  EXPECT_EQ(JoinTerms(u"[A] & \"", u", "), std::nullopt);
}

// Runs the label page in a sheet of its own, on the text properties of the first sublayer's
// renderer. Tests work through Open and compare what Stored reads from the same properties
// afterwards.
struct Labels : EditedMap {
  Labels() {
    Ref<ISurveySubLayer> sub;
    Ref<ISurveyRenderer> renderer;
    VARIANT_BOOL shown = VARIANT_FALSE;
    Layer()->GetSubLayer(0, sub.Out(), &shown);
    sub->get_Renderer(renderer.Out());
    renderer.As<IKVPointRenderer>()->get_PointTextRendererProperties(texts.Out());
  }
  void Open(const std::function<void()>& person, int button = sheetbox::IDC_FINISH) {
    const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    const auto points = Class<ISurveyClass>(u"Point");
    Ref<common::SchemaWhereClauseDef> condition;
    VARIANT_BOOL ok = VARIANT_FALSE;
    EXPECT_EQ(com::Create(&condition, u"Points", points.get(), u""), S_OK);
    for (IUnknown* object : {static_cast<IUnknown*>(texts.get()), static_cast<IUnknown*>(points.get()),
                             static_cast<IUnknown*>(condition->Unknown())})
      sheet->AddObject(object);
    ASSERT_EQ(sheet->AppendPage(CLSID_SurveyClassLabelsPP, VARIANT_FALSE), S_OK);
    // Queued before DoModal, which returns after the sheet is closed. The button is clicked last,
    // when the person's steps are done.
    driver.Next([&] {
      person();
      driver.Click(button);
    });
    EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, String(u"Points").get(),
                             voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
              S_OK);
  }
  // "Default: [Name]", a line for each class.
  std::u16string Stored() {
    Ref<IHostAnnotationPropsCollection> all;
    int32_t count = 0;
    std::u16string text;
    // Without a collection the text is empty, which is how a test sees that Cancel stored nothing.
    if (FAILED(texts->get_TextProperties(all.Out())) || !all) return text;
    all->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IHostLabelClass> each;
      String name, expression;
      all->QueryItem(i, each.Out(), nullptr, nullptr);
      each->get_Name(name.Out());
      each.As<IHostLabelLayerProperties>()->get_Expression(expression.Out());
      // Two classes give "Default: [Name]\nFixed: [M0]", with no line break at the end.
      text += (i ? u"\n" : u"") + name.str() + u": " + expression.str();
    }
    return text;
  }
  // Walks by keys to the first entry and then down to the wanted one, so the page is told as if by
  // a person. The second loop ends at the last entry, so a text that isn't in the list fails the
  // expectation below and doesn't hang the test.
  void Select(int control, std::u16string_view text) {
    ui::Choices list(driver.Control(control));
    ui::FocusControl(driver.Control(control));
    while (list.Selected() > 0) driver.Key(ui::VK_UP);
    while (list.Text(list.Selected()) != text && list.Selected() + 1 < list.Count()) driver.Key(ui::VK_DOWN);
    EXPECT_EQ(list.Text(list.Selected()), text);
  }
  Ref<ISurveyTextRendererProperties> texts;
};

TEST_F(Labels, AreGivenToTheRendererWhenTheyAreApplied) {
  Open([&] { Select(IDC_LABEL_FIELD, u"Name"); }, sheetbox::IDC_CANCEL);
  EXPECT_EQ(Stored(), u"");
  Open([&] {
    Select(IDC_LABEL_FIELD, u"Name");
    driver.Picture("labels");
    // Queued before the click on IDC_LABEL_EXPRESSION further down, which opens the dialog that
    // these steps work in.
    driver.Next([&] {
      EXPECT_EQ(driver.Text(IDC_LABEL_TEXT), u"[Name]");
      driver.Click(IDC_ADD_FIELD);
      EXPECT_TRUE(driver.Text(IDC_LABEL_TEXT).starts_with(u"[Name] &\" \"&["));
      ui::SetDlgItemText(driver.Active(), IDC_LABEL_TEXT, u"");
      ui::FocusControl(driver.Control(IDC_LABEL_TEXT));
      // Each text is refused with a message, and the dialog stays open, so the next one can be
      // typed over it. The answer is prepared before the click that brings the message.
      for (const auto wrong : {u"\"Nr. \" & [Nmae]", u"[Name] * 2", u"[X] - 1"}) {
        driver.Type(wrong);
        driver.Answer(ui::IDOK);
        driver.Click(sheetbox::IDC_FINISH);
        ui::SelectAllText(driver.Control(IDC_LABEL_TEXT));
      }
      driver.Type(u"[Name] & \": \" & [X]");
      driver.Next([&] {
        // The check shows a sample: [Name] gives "P2.A1", the quoted part ": ", and [X] "20.000 m"
        // with its unit.
        EXPECT_EQ(driver.Text(), u"The expression is valid.\r\n\r\nP2.A1: 20.000 m");
        driver.Click(ui::IDOK);
      });
      driver.Click(IDC_VERIFY);
      ui::SelectAllText(driver.Control(IDC_LABEL_TEXT));
      ui::FocusControl(driver.Control(IDC_LABEL_TEXT));
      driver.Type(u"\"Nr. \" & [Name]");
      // Clicked twice, with a picture in between. The stored text expected below is the one typed
      // before, so going there and back mustn't change it.
      driver.Click(IDC_CODE);
      driver.Picture("expression");
      driver.Click(IDC_CODE);
      driver.Click(sheetbox::IDC_FINISH);
    });
    driver.Click(IDC_LABEL_EXPRESSION);
    driver.Next([&] {
      driver.Picture("placement");
      driver.Type(u"12");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_PLACEMENT);
  });
  EXPECT_EQ(Stored(), u"Default: \"Nr. \" & [Name]");
  // The test turns the display of texts on itself, so that the picture has labels in it.
  texts->put_DisplayText(VARIANT_TRUE);
  editor.view()->Refresh();
  driver.Idle();
  driver.Picture("labelled");
}

// The list tells which field the text begins with.
TEST_F(Labels, ShowTheirFirstField) {
  // Finishing once stores a first class, whose expression the loop then replaces.
  Open([&] { Select(IDC_LABEL_FIELD, u"Name"); });
  // A text that begins with a quoted part names no first field, even if a field follows. Case
  // doesn't matter: "[name]" is shown as the field "Name".
  for (const auto& [expression, shown] :
       {std::pair(uR"([M0] & " " & [Name])", u"M0"), {uR"("Nr. " & [Name])", u""}, {u"[name]", u"Name"}}) {
    Ref<IHostAnnotationPropsCollection> all;
    Ref<IHostLabelClass> labels;
    texts->get_TextProperties(all.Out());
    ASSERT_EQ(all->QueryItem(0, labels.Out(), nullptr, nullptr), S_OK);
    labels.As<IHostLabelLayerProperties>()->put_Expression(String(expression).get());
    Open([&] { EXPECT_EQ(driver.Text(IDC_LABEL_FIELD), shown); });
    // Opening the page and finishing without a change must leave the expression alone, also where
    // the list shows no field.
    EXPECT_EQ(Stored(), u"Default: " + std::u16string(expression));
  }
}

TEST_F(Labels, AllAreOnWhenAllAreAlike) {
  // Looks at the first class. If there is no collection or no class, the answer is false.
  const auto areOn = [&] {
    Ref<IHostAnnotationPropsCollection> all;
    Ref<IHostLabelClass> first;
    VARIANT_BOOL on = VARIANT_FALSE;
    texts->get_TextProperties(all.Out());
    if (all) all->QueryItem(0, first.Out(), nullptr, nullptr);
    if (first) first->get_LabelObjects(&on);
    return on != VARIANT_FALSE;
  };
  // Turns the first class off and adds a second one, so that the classes differ before they are
  // made alike again.
  Open([&] {
    Select(IDC_METHOD, u"Label using advanced options.");
    driver.Click(IDC_LABEL_OBJECTS);
    driver.Next([&] {
      driver.Type(u"Fixed");
      driver.Key(ui::VK_RETURN);
    });
    driver.Click(IDC_ADD_CLASS);
  });
  EXPECT_FALSE(areOn());
  Open([&] { Select(IDC_METHOD, u"Label all survey objects the same way."); });
  EXPECT_TRUE(areOn());
}

// Else the page would say that all objects are labelled.
TEST_F(Labels, ShowThatTheOnlyClassIsOff) {
  // Looked up at each call, since the second sheet has controls of its own.
  const auto box = [&] { return driver.Control(IDC_LABEL_OBJECTS); };
  Open([&] {
    EXPECT_FALSE(ui::IsWindowVisible(box()));
    Select(IDC_METHOD, u"Label using advanced options.");
    driver.Click(box());
  });
  // No method is chosen this time, so the page itself must open with the advanced options in
  // sight.
  Open([&] {
    EXPECT_TRUE(ui::IsWindowVisible(box()));
    EXPECT_FALSE(ui::IsChecked(box()));
  });
}

TEST_F(Labels, TakeAPredefinedStyle) {
  Open([&] {
    driver.Next([&] {
      driver.Type(u"Small");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_LABEL_STYLES);
    driver.Picture("styled");
  });
  Ref<IHostAnnotationPropsCollection> all;
  Ref<IHostLabelClass> labels;
  Ref<IHostTextSymbol> text;
  double size = 0;
  texts->get_TextProperties(all.Out());
  ASSERT_EQ(all->QueryItem(0, labels.Out(), nullptr, nullptr), S_OK);
  labels.As<IHostLabelLayerProperties>()->get_Symbol(text.Out());
  text->get_Size(&size);
  // The size comes from the style chosen by typing "Small"; nothing else here sets one.
  EXPECT_EQ(size, 8);
}

TEST_F(Labels, OfLinesLieAsThePageOrTheLine) {
  // The dialog runs directly on a new placement, without the page or a layer.
  const auto placement = New<IHostLabelPlacement>(CLSID_HostLabelPlacement);
  const auto picture = [&] {
    return ui::SendMessage(driver.Control(IDC_ORIENTATION_PICTURE), ui::STM_GETIMAGE);
  };
  driver.Next([&] {
    const auto asLine = picture();
    driver.Picture("line_placement");
    Select(IDC_ORIENTATION, u"Orient Labels to Page");
    // STM_GETIMAGE returns the handle of the image, so a different value means that the picture
    // was exchanged.
    EXPECT_NE(picture(), asLine);
    driver.Picture("line_placement_by_page");
    driver.Click(IDC_BELOW);
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(LinePlacementDialog(placement).DoModal(0), ui::IDOK);
  Ref<IHostLineLabelPosition> position;
  // Both start as the opposite of what is expected, so a getter that writes nothing fails the
  // test.
  VARIANT_BOOL asPage = VARIANT_FALSE, asLine = VARIANT_TRUE;
  placement->get_LinePosition(position.Out());
  position->get_BelowPage(&asPage);
  position->get_AboveLine(&asLine);
  EXPECT_TRUE(asPage);
  EXPECT_FALSE(asLine);
}

TEST_F(Labels, MayDifferByClass) {
  Open([&] {
    Select(IDC_METHOD, u"Label using advanced options.");
    // Deleting the only class brings a message, which needs its answer prepared.
    driver.Answer(ui::IDOK);
    driver.Click(IDC_DELETE_CLASS);  // the last one stays
    driver.Next([&] {
      driver.Type(u"Fixed");
      driver.Key(ui::VK_RETURN);
    });
    driver.Click(IDC_ADD_CLASS);
    // The new class is the selected one after it is added, so the field goes to "Fixed" and not to
    // "Default".
    Select(IDC_LABEL_FIELD, u"M0");
    driver.Picture("classes");
  });
  // Compares what follows the first line. With a single class find gives npos, npos + 1 wraps to
  // 0, and the whole text is compared and doesn't match.
  EXPECT_EQ(Stored().substr(Stored().find(u'\n') + 1), u"Fixed: [M0]");
}

}  // namespace
}  // namespace layerpages
