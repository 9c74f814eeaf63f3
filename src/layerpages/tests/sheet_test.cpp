// The property sheet of a survey layer, opened from the contents list.
#include "common/commands/survey_extensions.h"
#include "common/pages/applicable_pages.h"
#include "host/resource_ids.h"
#include "host/testing/map_steps.h"
#include "idl/host_array.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "layerhost/testing/edited_map.h"
#include "layerpages/resource_ids.h"
#include "map/windows/identify_window.h"
#include "markcraft/resource_ids.h"
#include "sheetbox/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tab_control.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {
namespace {

using namespace layerhost::testing;

// Works on the sheet as a person would: Open double-clicks the first layer in the contents list,
// and the other helpers act on whichever dialog is active. Most helpers therefore make sense only
// in steps that run while a sheet is open.
struct LayerSheet : EditedMap {
  // Opens the sheet, lets the person work in it, and closes it with a button.
  void Open(const std::function<void()>& person, int button = sheetbox::IDC_FINISH) {
    // The steps wait for the sheet that the double click below opens, so they must be queued
    // first.
    driver.Next([&] {
      person();
      driver.Click(button);
    });
    const ui::Rect row = Contents()->ItemRect(Contents()->Children(0)[0], true);
    driver.DoubleClick(Contents()->hwnd(), row.Center());
    driver.Idle();
  }
  // Clicks the middle of the tab and doesn't send TCM_SETCURSEL, which would skip the question
  // whether the page may be left. Tests below rely on pages that refuse, so a found tab doesn't
  // mean that the page has changed.
  void Turn(std::u16string_view title) {
    for (const ui::HWND child : ui::ChildWindows(driver.Active())) {
      if (ui::GetClassName(child) != u"SysTabControl32") continue;
      for (ui::WPARAM i = 0; i < static_cast<ui::WPARAM>(ui::SendMessage(child, ui::TCM_GETITEMCOUNT)); ++i) {
        ui::TabItem tab;
        ui::Rect place;
        ui::SendMessage(child, ui::TCM_GETITEM, i, reinterpret_cast<ui::LPARAM>(&tab));
        ui::SendMessage(child, ui::TCM_GETITEMRECT, i, reinterpret_cast<ui::LPARAM>(&place));
        if (tab.text == title) return driver.Click(child, place.Center());
      }
    }
    // Reached when no tab has the title. The failure is recorded, but the steps go on with the
    // page that is in sight.
    ADD_FAILURE() << "There is no such tab.";
  }
  // The sheet enables its button once a page reports a change, so this tells whether one is dirty.
  bool MayApply() { return ui::IsWindowEnabled(driver.Control(sheetbox::IDC_APPLY)); }
  // Looked up at each call, since the list lasts no longer than its sheet.
  ui::ListView* List(int id) { return ui::FindHandler<ui::ListView>(driver.Control(id)); }
  void Replace(int id, std::u16string_view text) {
    ui::FocusControl(driver.Control(id));
    // With everything selected, the typed text takes the place of the old one and isn't added to
    // it.
    ui::SelectAllText(driver.Control(id));
    driver.Type(text);
  }
  // "[x] Points, [ ] Names"
  std::u16string SubLayers() {
    std::u16string text;
    for (int row = 0; row < List(IDC_SUBLAYERS)->RowCount(); ++row) {
      text += (row ? u", " : u"") + std::u16string(List(IDC_SUBLAYERS)->IsChecked(row) ? u"[x] " : u"[ ] ") +
              List(IDC_SUBLAYERS)->Text(row, 0);
    }
    return text;
  }
};

TEST_F(LayerSheet, ChoosesTheSurveysToShow) {
  Open([&] {
    Turn(u"Survey Projects");
    driver.Picture("surveys");
    // Filling the tree mustn't count as a change.
    EXPECT_FALSE(MayApply());
    driver.Click(IDC_CLEAR_ALL);
    EXPECT_TRUE(MayApply());
  });
  // The page has stored an empty list and cleared the flag for all surveys, so no point is left.
  // The second sheet sets the flag again and brings the six points back.
  EXPECT_EQ(Shown(), 0);
  VARIANT_BOOL all = VARIANT_TRUE;
  Open([&] {
    Turn(u"Survey Projects");
    driver.Click(IDC_SELECT_ALL);
  });
  EXPECT_EQ(Shown(), 6);
  EXPECT_EQ(Layer()->get_ShowAllSurveys(&all), S_OK);
  EXPECT_TRUE(all) << "new surveys show up as well";
}

// New objects go to a project that the map shows.
TEST_F(LayerSheet, ChoosesTheSurveysToEdit) {
  Ref<ISurveyEditor> surveys;
  // Gives the name of the survey that new objects go to, or an empty text if there is none.
  const auto target = [&] {
    Ref<ISurvey> edited;
    String name;
    surveys->get_TargetSurvey(edited.Out());
    if (edited) edited->GetName(name.Out());
    return name.str();
  };
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  // The target is looked at within an edit session, so one is started first.
  ASSERT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  EXPECT_EQ(target(), u"Roads");
  Open([&] {
    Turn(u"Survey Projects");
    // Tab goes from the tabs into the page, End to the last survey in the tree, and Space turns
    // its mark. The target was shown before and must move to another survey once its own is
    // hidden.
    driver.Key(ui::VK_TAB);
    driver.Key(ui::VK_END);
    driver.Key(ui::VK_SPACE);
  });
  EXPECT_EQ(target(), u"A");
  EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
}

TEST_F(LayerSheet, ArrangesSubLayers) {
  // The dialog's steps are queued before the click that opens it. It is left with the choice it
  // comes up with, which adds another "Points".
  const auto add = [&] {
    driver.Next([&] {
      driver.Picture("add_sublayer");
      driver.Click(IDC_ADD_CHOSEN);
    });
    driver.Click(IDC_ADD);
  };
  Open([&] {
    Turn(u"Sub-Layers");
    driver.Picture("sublayers");
    EXPECT_FALSE(MayApply()) << "a selected row isn't a change";
    Replace(IDC_SUBLAYER_NAME, u"A");
    add();
    add();
    EXPECT_EQ(SubLayers(), u"[x] A, [x] Points, [x] Points");
    // Name, check boxes and order are set for chosen rows: row 1 becomes "b", rows 0 and 1 are
    // switched off, and row 2 moves up twice. So "A, Points, Points" becomes "Points, A, b", with
    // "Points" alone switched on.
    List(IDC_SUBLAYERS)->Select(1);
    Replace(IDC_SUBLAYER_NAME, u"b");
    List(IDC_SUBLAYERS)->Check(0, false);
    List(IDC_SUBLAYERS)->Check(1, false);
    List(IDC_SUBLAYERS)->Select(2);
    driver.Click(IDC_UP);
    driver.Click(IDC_UP);
  });
  // The contents list leaves out the sublayers that are switched off, so "A" and "b" are missing
  // here but still stand in the sheet.
  EXPECT_EQ(Listed(), u"[x] Demo([x] Points)");
  const auto look = [&] {
    Turn(u"Sub-Layers");
    EXPECT_EQ(SubLayers(), u"[x] Points, [ ] A, [ ] b");
  };
  // Read in a new sheet, so the order and the marks must come from the layer. Cancel then has
  // nothing to take back.
  Open(look, sheetbox::IDC_CANCEL);
  EXPECT_EQ(Listed(), u"[x] Demo([x] Points)");
}

TEST_F(LayerSheet, AppliedChangesAreShownAtOnce) {
  Open(
      [&] {
        Turn(u"Sub-Layers");
        driver.Click(IDC_REMOVE);
        const int before = Shown();  // with some below the sheet
        // The points are counted while the sheet is still open, so the map must be redrawn on
        // Apply and not on closing.
        driver.Click(sheetbox::IDC_APPLY);
        EXPECT_LT(Shown(), before);
      },
      sheetbox::IDC_CANCEL);
  // Cancel doesn't take back what was applied. With the sheet gone no point is covered, so the
  // count is exact.
  EXPECT_EQ(Shown(), 0);
  EXPECT_EQ(Listed(), u"[x] Demo");
}

TEST_F(LayerSheet, SetsTipsAndTransparency) {
  Open([&] {
    Turn(u"Display");
    driver.Picture("display");
    driver.Click(IDC_TIPS);
    // Both values lie above the limit; 101 tests its edge. After the message the sheet stays open
    // and the focus returns to the field, ready for the next text.
    for (const auto text : {u"150", u"101"}) {
      Replace(IDC_TRANSPARENCY, text);
      driver.Answer(ui::IDOK);
      driver.Click(sheetbox::IDC_FINISH);  // refused
      EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_TRANSPARENCY));
    }
    // The field still holds 101, so turning to another page is refused too, with a message of its
    // own.
    driver.Answer(ui::IDOK);
    Turn(u"Source");  // the field would be out of sight
    EXPECT_TRUE(ui::IsWindowVisible(driver.Control(IDC_TRANSPARENCY)));
    Replace(IDC_TRANSPARENCY, u"30");
  });
  // Tips start as true and transparency as 0, so both checks fail if nothing is read.
  VARIANT_BOOL tips = VARIANT_TRUE;
  int16_t transparency = 0;
  Layer().As<IHostLayer>()->get_ShowTips(&tips);
  Layer().As<IHostLayerEffects>()->get_Transparency(&transparency);
  EXPECT_FALSE(tips);
  EXPECT_EQ(transparency, 30);
}

TEST_F(LayerSheet, TellsWhereTheSurveysComeFrom) {
  Open([&] {
    Turn(u"Source");
    driver.Picture("source");
    // The lines are compared up to the name of the dataset; what comes after them is left open.
    EXPECT_TRUE(driver.Text(IDC_DESCRIPTION)
                    .starts_with(u"Data Type: Personal Geodatabase Survey Dataset\r\nDatabase: " +
                                 geodb::testing::FilePath().str() + u"\r\nSurvey Dataset: Demo\r\n"));
    // Queued before the click on IDC_SET_SOURCE, which opens the catalog.
    driver.Next([&] {  // the catalog is open at the layer's workspace
      driver.Key(ui::VK_RIGHT);
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_SET_SOURCE);
    EXPECT_TRUE(MayApply());
  });
  VARIANT_BOOL all = VARIANT_FALSE;
  EXPECT_EQ(Layer()->get_ShowAllSurveys(&all), S_OK);
  EXPECT_TRUE(all) << "the layer was connected anew";
}

TEST_F(LayerSheet, FindsLostDataAgain) {
  // Two layers have lost their data, one with trees and one with surveys.
  const Ref<IHostLayer> trees = AddLostTrees(), surveys = AddLost(NewLayer(dataset).As<IHostLayer>());
  driver.Idle();
  Open([&] {
    Turn(u"Source");
    // For a layer with its data the text begins with "Data Type: "; a lost one begins with the
    // database.
    EXPECT_TRUE(driver.Text(IDC_DESCRIPTION).starts_with(u"Database: ")) << "where they were";
    driver.Next([&] {
      // The answer for the file dialog must be ready before the click that opens it.
      driver.AnswerFile(geodb::testing::FilePath().str());
      driver.Click(host::kBrowseFile);
      driver.Key(ui::VK_RIGHT);
      driver.Key(ui::VK_RIGHT);
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_SET_SOURCE);
  });
  // The source was set in the sheet of one layer, yet both must have their data again.
  EXPECT_TRUE(IsValid(surveys) && IsValid(trees));
}

TEST_F(LayerSheet, SubLayersOpenTheirOwnSheet) {
  // Takes the state that the box should have before it is clicked. Each run turns it, so the
  // second one, expecting true, shows that the first was kept after both sheets were closed.
  const auto turnTexts = [&](bool expected) {
    Open([&] {
      Turn(u"Sub-Layers");
      driver.Next([&] {
        // The sublayer's sheet is the active dialog by now, so Turn and MayApply refer to it and
        // not to the layer's sheet behind it.
        Turn(u"Symbology");
        EXPECT_EQ(ui::IsChecked(driver.Control(markcraft::IDC_SHOW_TEXTS)), expected);
        EXPECT_FALSE(MayApply());
        driver.Click(markcraft::IDC_SHOW_TEXTS);
        // The box belongs to the renderer's page inside SymbologyPage, so its change has to be
        // passed on through that page to reach the sheet.
        EXPECT_TRUE(MayApply());
        driver.Click(sheetbox::IDC_FINISH);
      });
      driver.Click(IDC_PROPERTIES);
    });
  };
  turnTexts(false);
  turnTexts(true);
}

// Else "OK" would do nothing, with another page in sight.
TEST_F(LayerSheet, WrongFactorsOfEllipsesKeepTheirPage) {
  Open([&] {
    Turn(u"Sub-Layers");
    driver.Next([&] {
      Turn(u"Symbology");
      // The renderer's page has tabs of its own, and this point lies on the one with the ellipses.
      driver.Click(driver.Control(markcraft::IDC_TABS), {70, 8});
      driver.Click(markcraft::IDC_SHOW_ELLIPSES);
      Replace(markcraft::IDC_FACTOR, u"0");
      // A factor of 0 is refused, so the page stays and the focus goes to the field.
      Turn(u"Display");
      EXPECT_EQ(ui::GetFocus(), driver.Control(markcraft::IDC_FACTOR));
      // The keys go to the focused control without choosing it first, so they also rely on the
      // focus having come back.
      driver.Key('A', {ui::VK_CONTROL});
      driver.Type(u"20");
      // With 20 in the field the same step succeeds, as the control from the other page shows.
      Turn(u"Display");
      EXPECT_TRUE(ui::IsWindowVisible(driver.Control(IDC_SCALE_SYMBOLS)));
      driver.Click(sheetbox::IDC_FINISH);
    });
    driver.Click(IDC_PROPERTIES);
  });
}

// As the lengths of measurements are, on the pages of their renderers.
TEST_F(LayerSheet, SettingsThatActAtOnceAreShownAfterCancel) {
  Open(
      [&] {
        Turn(u"Sub-Layers");
        driver.Next([&] {
          Ref<ISurveySubLayer> sub;
          Ref<ISurveyRenderer> renderer;
          VARIANT_BOOL shown = VARIANT_FALSE;
          Turn(u"Symbology");
          driver.Click(markcraft::IDC_SHOW_TEXTS);
          Layer()->GetSubLayer(0, sub.Out(), &shown);
          sub->get_Renderer(renderer.Out());
          // Set directly on the sublayer's renderer, past both sheets, as a setting that doesn't
          // wait for Apply. No point has this name.
          renderer.As<IKVPointRenderer>()->put_WhereClause(String(u"Name = 'none'").get());
          driver.Click(sheetbox::IDC_CANCEL);
        });
        driver.Click(IDC_PROPERTIES);
      },
      sheetbox::IDC_CANCEL);
  // Both sheets were cancelled, but the condition stays in force, so the map has to be drawn anew
  // even then.
  EXPECT_EQ(Shown(), 0);
}

TEST_F(LayerSheet, AnAddedSubLayerIsSetAtOnce) {
  Open([&] {
    Turn(u"Sub-Layers");
    // The old sublayer goes first, so that the added one is at index 0 both in the list and in the
    // layer later.
    driver.Click(IDC_REMOVE);
    driver.Next([&] { driver.Click(IDC_ADD_CHOSEN); });
    driver.Click(IDC_ADD);
    List(IDC_SUBLAYERS)->Select(0);
    // The new sublayer isn't applied to the layer yet when its own sheet sets it; the values must
    // survive until the outer sheet is finished.
    driver.Next([&] {
      Turn(u"Display");
      driver.Picture("added_display");
      driver.Click(IDC_TIPS);
      Replace(IDC_TRANSPARENCY, u"40");
      driver.Click(sheetbox::IDC_FINISH);
    });
    driver.Click(IDC_PROPERTIES);
  });
  Ref<ISurveySubLayer> sub;
  VARIANT_BOOL shown = VARIANT_FALSE, tips = VARIANT_FALSE;
  int16_t transparency = 0;
  ASSERT_EQ(Layer()->GetSubLayer(0, sub.Out(), &shown), S_OK);
  sub.As<IHostLayer>()->get_ShowTips(&tips);
  sub.As<IHostLayerEffects>()->get_Transparency(&transparency);
  // Tips are off for a new sublayer, so the one click turns them on.
  EXPECT_TRUE(tips);
  EXPECT_EQ(transparency, 40);
}

TEST_F(LayerSheet, LinksAreSetForTheWholeMap) {
  // These settings belong to the map and not to a layer, so the sheet is built here from the view
  // and the pages registered for maps.
  const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
  VARIANT_BOOL ok = VARIANT_FALSE;
  EXPECT_EQ(sheet->AddObject(editor.view()), S_OK);
  EXPECT_EQ(common::AppendPagesFor(editor.view(), CATID_HostMapPages, sheet), S_OK);
  driver.Next([&] {
    driver.Picture("links_page");
    driver.Answer(ui::IDOK);  // no help is installed
    // A right click on a control asks for its help. The request must name that control, and the
    // message about the missing help takes the answer prepared above.
    driver.RightClick(driver.Control(IDC_SHOW_LINES), {5, 5});
    ASSERT_EQ(ui::HelpRequests().size(), 1u);
    EXPECT_EQ(ui::HelpRequests()[0].window, driver.Control(IDC_SHOW_LINES));
    driver.Click(IDC_SHOW_LINES);
    // The dialog with the range opens on the click on IDC_LINK_RANGE below.
    driver.Next([&] {
      Replace(IDC_LINK_MINIMUM, u"2500");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_LINK_RANGE);
    driver.Click(sheetbox::IDC_FINISH);
  });
  EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, String(u"Map").get(),
                           voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
            S_OK);
  Ref<IFeatureVertexRenderer> links;
  Variant scale;
  VARIANT_BOOL lines = VARIANT_TRUE;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyLinkExtension, &links),
            S_OK);
  // The values are read from the extension and not from the page, so they must have been applied.
  links->get_MinScale(scale.Out());
  links->get_ShowLinkLine(&lines);
  EXPECT_EQ(scale.lVal, 2500);
  EXPECT_FALSE(lines);
}

TEST_F(LayerSheet, FoundPointsShowTheirValues) {
  // The same place is used twice: first for the window as a person sees it, then for the layer's
  // own answer.
  const auto place = geodb::testing::NewPoint(100, 60);
  Ref<IHostMapView> view = editor.view();
  map::IdentifyWindow window;
  window.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {300, 200, 900, 500}});
  EXPECT_EQ(window.Identify(view, place), S_OK);
  driver.Idle();
  driver.Picture("identify");
  Ref<IHostArray> found;
  Ref<IUnknown> object;
  String name;
  Ref<IHostEnvelope> area;
  place->get_Envelope(area.Out());
  // The envelope of a point has no extent, so it is widened to have an area to search in.
  area->Expand(1, 1, VARIANT_FALSE);
  ASSERT_EQ(Layer().As<IHostLayerIdentify>()->Identify(area, found.Out()), S_OK);
  ASSERT_EQ(found->get_Element(0, object.Out()), S_OK);
  ASSERT_EQ(object.As<IHostIdentifyView>()->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"B2");
}

TEST_F(LayerSheet, NamesPoints) {
  // Counts the pixels that aren't white. The mask drops the top byte, so 0xFFFFFFFF counts as
  // white and 0xFF000000 as ink.
  const auto ink = [&] {
    const auto picture = host::testing::PictureOf(editor.mapWindow());
    return std::ranges::count_if(picture, [](uint32_t pixel) { return (pixel & 0xFFFFFF) != 0xFFFFFF; });
  };
  driver.Idle();
  const auto before = ink();
  // The first child of the layer's row is its sublayer; a double click on it opens the sublayer's
  // sheet directly.
  const ui::TreeItem points = Contents()->Children(Contents()->Children(0)[0])[0];
  driver.Next([&] {
    Turn(u"Symbology");
    driver.Click(markcraft::IDC_SHOW_TEXTS);
    driver.Next([&] {
      ui::FocusControl(driver.Control(IDC_LABEL_FIELD));
      // Typing the first letters picks the field from the list.
      driver.Type(u"Na");
      driver.Click(sheetbox::IDC_FINISH);
    });
    driver.Click(markcraft::IDC_TEXT_SETTINGS);
    driver.Click(sheetbox::IDC_FINISH);
  });
  driver.DoubleClick(Contents()->hwnd(), Contents()->ItemRect(points, true).Center());
  driver.Idle();
  driver.Picture("named");
  const auto named = ink();
  // Six points are shown, and each name is reckoned at 20 pixels or more, so over 120 must be
  // added. Lines that are merely redrawn don't reach that.
  EXPECT_GT(named, before + 6 * 20);

  // The map is saved, replaced by a new one and opened again. The same count of pixels then means
  // that the names came back from the file.
  host::MapDocument& document = editor.application().document();
  const os::Path file = com::testing::CaseFolder() / u"plan.bwmap";
  ASSERT_EQ(document.Save(file), S_OK);
  ASSERT_EQ(document.New(), S_OK);
  ASSERT_EQ(document.Open(file), S_OK);
  driver.Idle();
  EXPECT_EQ(ink(), named);
}

}  // namespace
}  // namespace layerpages
