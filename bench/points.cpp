// Survey points on the map and by name: drawing with labels against the search alone, and snapping and typing
// a name among a million points against a thousand, and opening the list of them.
#include <cstdio>

#include "bench/measure.h"
#include "com/enumeration.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/gridworks.h"
#include "idl/host_labels.h"
#include "idl/inputkit.h"
#include "idl/layerhost.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "map/testing/canvas.h"
#include "os/numbers.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/driver.h"

namespace {

using namespace package_testing;

struct Bench : PackageDataset {
  // A point in each square of 10 by 10 metres. The first thousand lie together, as the others around them.
  static Ref<IHostPoint> PlaceOf(int i) {
    // A block is 32 by 32 squares, and 32 blocks make a row of blocks. Point 1000 is in block 0,
    // column 8, row 31, so at 85, 315; point 1030 is in block 1, column 6, so at 385, 5.
    const int block = i / 1024, inside = i % 1024;
    return geodb::testing::NewPoint(5 + (block % 32 * 32 + inside % 32) * 10,
                                    5 + (block / 32 * 32 + inside / 32) * 10);
  }
  // Tops up to count and removes nothing: Fill(10000) after Fill(1000) adds 9,000 points. What is
  // measured among few points has to be measured before the next call.
  void Fill(int count) {
    const auto points = Class<ISurveyPointClass>(u"Point");
    Ref<IStoreSurveyObjects> store;
    CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
    for (; stored_ < count; ++stored_) {
      Ref<ISurveyPoint> point;
      CHECK_OK(points->NewSurveyPoint(survey, point.Out()));
      CHECK_OK(point.As<IKVPoint>()->put_Name(String(u"P" + os::Digits(stored_)).get()));
      CHECK_OK(point.As<IGraphicsObject>()->putref_Geometry(PlaceOf(stored_).As<IHostGeometry>()));
      CHECK_OK(store->Store(point));
    }
    CHECK_OK(store->Flush());
  }
  // Moves a pointer along y 156 from x 110 to 209.9, just above the row of points at y 155. These
  // lie among the first thousand, so the surroundings are the same however many points are stored.
  double Snap() {
    const auto agent = New<ISurveySnapAgent>(CLSID_KVPointRendererSnapAgent);
    EXPECT_EQ(agent->AddRenderer(renderer), S_OK);
    int hits = 0;
    const double seconds = BestSeconds([&] {
      for (int i = 0; i < 1000; ++i) {
        VARIANT_BOOL snapped = VARIANT_FALSE;
        // A new pointer for each move, so that nothing Snap does to one can affect the next.
        const Ref<IHostPoint> pointer = geodb::testing::NewPoint(110 + i * 0.1, 156);
        pointer.As<IHostGeometry>()->put_SpatialReference(reference);
        agent->Snap(nullptr, pointer, 2, &snapped);
        hits += snapped ? 1 : 0;
      }
    });
    // With a tolerance of 2, some 35 positions hit each of the ten points from x 115 to 205, about
    // 350 a round. BestSeconds runs five rounds, so some 1,750 hits are expected in total.
    EXPECT_GT(hits, 1000);
    return seconds;
  }
  struct Names {
    double typed;  // the last letter of a name, after which it is looked up
    double listed, scrolled;
  };
  // Builds its own window and control at each call, so that the calls start alike. The order of
  // keys matters: the list must be closed again before a name is typed.
  Names UseNames() {
    ui::Driver driver;
    ui::Window frame;
    ui::ControlHost host;
    frame.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 300, 40}});
    host.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .rect = {0, 0, 300, 24}, .parent = frame.hwnd()});
    EXPECT_EQ(host.Load(com::GuidText(CLSID_SurveyObjectIdent)), S_OK);
    const auto ident = com::Query<ISurveyObjectIdent>(host.control());
    const auto points = Class<ISurveyClass>(u"Point");
    ident->Clear();
    // First the ID of the survey, which goes into field 0; after the typing it receives that of
    // the point found.
    int32_t id = -1;
    survey->get_ID(&id);
    ident->AddClass(points, 2, VARIANT_FALSE, fsHidden);
    // Field 0, the survey, is locked and field 1, the name, can be edited, so the typed letters
    // belong to field 1.
    ident->SetFieldDef(points, 0, ftSurveyID, -1, nullptr, fsLocked);
    ident->SetFieldDef(points, 1, ftCustom, voskSurveyKVPointName, nullptr, fsEdit);
    ident->put_MiniBrowser(VARIANT_TRUE);
    ident->InitByClass(points);
    ident->put_FieldData(0, Variant(id));
    // Needed before the first key, as keys go to the window with the focus.
    ui::SetFocus(host.hwnd());
    Names times{};
    times.listed = BestSeconds([&] {
      driver.Key(ui::VK_F4);
      int32_t shown = 0;
      // Looks in the active window, so it also proves that F4 has opened the list; the row count
      // proves that the list isn't empty.
      const auto grid = ui::GetDlgControl<IUltraGrid>(driver.Active(), 5526);
      EXPECT_TRUE(grid && SUCCEEDED(grid->get_RowCount(&shown)));
      EXPECT_GT(shown, 10);
      // Closes the list so that the next round can open it again; closing is part of the measured
      // time.
      driver.Key(ui::VK_ESCAPE);
    });
    // Opened once more outside the timing, so that the next figure is scrolling alone.
    driver.Key(ui::VK_F4);
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_DOWN);
    times.scrolled = BestSeconds([&] {
      // The list isn't moved back between rounds: five rounds go through up to 100 pages.
      for (int i = 0; i < 20; ++i) driver.Key(ui::VK_NEXT);
    });
    driver.Key(ui::VK_ESCAPE);
    // The timed letter turns P99 into P999, the last of the first thousand names, so it exists at
    // both sizes. Backspace restores P99 for the next round.
    driver.Type(u"P99");
    times.typed = BestSeconds([&] {
      driver.Type(u"9");
      driver.Key(ui::VK_BACK);
    });
    // The rounds end with P99, so the letter is typed once more to check that the name leads to a
    // point.
    driver.Type(u"9");
    EXPECT_EQ(ident->get_IdentObjectID(&id), S_OK);
    EXPECT_GE(id, 0);
    return times;
  }

  Ref<IHostSpatialReference> reference = ProjectedReference(26943);
  Ref<IKVPointRenderer> renderer = New<IKVPointRenderer>(CLSID_KVPointRenderer);
  // How many points are stored, and also the number in the next one's name; it carries over from
  // one Fill to the next.
  int stored_ = 0;
};

TEST_F(Bench, Points) {
  CHECK_OK(renderer->Init(dataset, VARIANT_TRUE, nullptr));
  Fill(1000);
  // Names and snaps among a thousand points come first, since the class only grows from here.
  const Names fewNames = UseNames();
  const double fewSnaps = Snap();
  Fill(10000);
  map::testing::Sheet sheet(1000, 1000);
  // The 10,000 points take up ten blocks side by side, 3,200 by 320 metres, so this extent holds
  // them all, as the count below demands.
  sheet.Show(0, 0, 10000, 10000, reference);
  const auto labels = New<IHostLabelClass>(CLSID_LabelEngineSurveyLayerProps);
  const auto classes = New<IHostAnnotationPropsCollection>(CLSID_HostAnnotationPropsCollection);
  Ref<ISurveyTextRendererProperties> texts;
  labels.As<IHostLabelLayerProperties>()->put_Expression(String(u"[Name]").get());
  CHECK_OK(classes->Add(labels));
  CHECK_OK(renderer->get_PointTextRendererProperties(texts.Out()));
  texts->put_DisplayText(VARIANT_TRUE);
  texts->putref_TextProperties(classes);
  const auto view = New<IGraphicsObjectFilter>(CLSID_GraphicsObjectFilter);
  const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  extent->PutCoords(0, 0, 10000, 10000);
  extent.As<IHostGeometry>()->put_SpatialReference(reference);
  view->putref_Geometry(extent.As<IHostGeometry>());
  view->put_SpatialRel(hostRelationEnvelopeIntersects);
  view->putref_OutputSpatialReference(reference);
  // Four turns of five runs each, so both figures are the best of 20.
  double search = 1e12, draw = 1e12;
  for (int i = 0; i < 4; ++i) {  // in turns, so that both see the same machine
    search = std::min(search, BestSeconds([&] {
                        Ref<IEnumSurveyObject> found;
                        CHECK_OK(renderer->Search(0, view, VARIANT_TRUE, nullptr, found.Out()));
                        int count = 0;
                        for (Ref<ISurveyObject> object; found->Next(object.Out()) == S_OK && object;) ++count;
                        ASSERT_EQ(count, 10000);
                      }));
    draw = std::min(draw, BestSeconds([&] {
                      // Starting and finishing belong to the measured time, so that work put off
                      // until FinishDrawing counts as well.
                      CHECK_OK(sheet.display->StartDrawing(sheet.DC(), 0));
                      CHECK_OK(renderer->Draw(0, hostDrawGeography, sheet.display, nullptr));
                      CHECK_OK(sheet.display->FinishDrawing());
                    }));
  }
  std::printf("10,000 labelled points drawn: %.0f ms, %.1f times the search\n", draw * 1e3, draw / search);

  Fill(1000000);
  const Names names = UseNames();
  const double snaps = Snap();
  // Takes seconds, prints milliseconds, and divides by the figure for a thousand points.
  const auto tell = [](const char* what, double many, double few) {
    std::printf("%s among 1,000,000 points: %.2f ms, %.1f times as long as among 1,000\n", what, many * 1e3,
                many / few);
  };
  tell("A name typed", names.typed, fewNames.typed);
  tell("The list of points opened", names.listed, fewNames.listed);
  tell("The list scrolled by 20 pages", names.scrolled, fewNames.scrolled);
  const auto workspaceEdit = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(workspaceEdit->StartEditing(VARIANT_TRUE));
  CHECK_OK(workspaceEdit->StartEditOperation());
  // Leaves a change in the open edit session, so the list is opened with an edit present that
  // StopEditing comes to after the measurement.
  NewPoint(u"P99a");
  CHECK_OK(workspaceEdit->StopEditOperation());
  tell("The list opened while they are edited", UseNames().listed, fewNames.listed);
  CHECK_OK(workspaceEdit->StopEditing(VARIANT_FALSE));
  std::printf("1,000 moves that snap among 1,000,000 points: %.1f ms, %.1f times as long as among 1,000\n",
              snaps * 1e3, snaps / fewSnaps);
}

}  // namespace
