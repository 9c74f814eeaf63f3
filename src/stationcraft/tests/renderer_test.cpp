// Setups and their measurements on the map.
#include "com/enumeration.h"
#include "com/persist.h"
#include "common/renderers/testing/drawn_map.h"
#include "idl/stationcraft.h"
#include "idl/survey_editor.h"
#include "stationcraft/renderer/measurement_renderer.h"
#include "stationcraft/resource_ids.h"
#include "stationwork/testing/station_dataset.h"
#include "ui/dialogs/dialog.h"

namespace stationcraft {
namespace {

using namespace station_testing;
using map::testing::Sheet;

// 500 metres on 1000 pixels. A sight of 200 metres to the east, and another setup above it.
struct Rendered : StationDataset {
  // The setups lie 40 metres apart on the map, so each sight gets a pixel row of its own and the
  // tests can tell them apart. Init comes last, when setups and sights are there.
  Rendered() {
    const auto setup = Named(u"S1", 0, 0), other = Named(u"S2", 0, 40);
    Measure(setup, Known(u"T", 200, 0), {0, 200, 100});
    Measure(other, Known(u"U", 200, 40), {0, 200, 100});
    sheet.Show(-100, -50, 400, 50, ProjectedReference(26943));
    EXPECT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  }
  // Name and geometry are set before Store, so that both are part of what is stored: the where
  // clauses in the tests ask for the name.
  Ref<ITacmoSetup> Named(const char16_t* name, double x, double y) {
    const Ref<ITacmoSetup> setup = NewSetup(Known(name, x, y));
    const Ref<ISurveyObject> object = setup.As<ISurveyObject>();
    EXPECT_EQ(object->put_Value(voskSurveyTacmoSetupName, Variant(name)), S_OK);
    EXPECT_EQ(object.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(object->Store(), S_OK);
    return setup;
  }
  void Draw(const char* picture = nullptr) { DrawMap(&sheet, renderer, picture); }
  // The metres along the line at this height that are drawn: "from to".
  std::string Drawn(double y) {
    // At two pixels a metre, height y lies in row 100 - 2 * y and column x stands for metre x / 2
    // - 100. So height 40 is row 20, and column 598 is metre 199. Only the first and the last
    // green pixel count: a gap between them doesn't show in the result.
    int first = 0, last = -1;
    for (int x = 0; x < 1000; ++x) {
      if (sheet.At(x, static_cast<int>(100 - 2 * y)) != 0x00FF00) continue;
      if (last < 0) first = x;
      last = x;
    }
    return last < 0 ? "nothing" : std::to_string(first / 2 - 100) + " " + std::to_string(last / 2 - 100);
  }
  // The box reaches 5 metres to both sides of height 0, so it can meet the sight of S1 but not
  // that of S2 at height 40.
  std::u16string Found(double x0, double x1) { return Names(Inside(reference, x0, -5, x1, 5)); }
  std::u16string Names(ISurveyObjectFilter* filter) {
    Ref<IEnumSurveyObject> objects;
    std::u16string names;
    EXPECT_EQ(renderer->Search(0, filter, VARIANT_FALSE, nullptr, objects.Out()), S_OK);
    // A null enumeration gives an empty text. A blank follows each name, so that results can be
    // joined and still be compared.
    for (Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
      String name;
      EXPECT_EQ(renderer->get_DisplayText(object, name.Out()), S_OK);
      names += name.str() + u" ";
    }
    return names;
  }

  Ref<IHostSpatialReference> reference = ProjectedReference(26943);
  Ref<ITacmoMeasurementRenderer> renderer = New<ITacmoMeasurementRenderer>(CLSID_TacmoMeasurementRenderer);
  Sheet sheet{1000, 200};
};

TEST_F(Rendered, LinesAreDrawnAndFoundAsLongAsTheyAreSeen) {
  Draw("sights");
  EXPECT_EQ(Drawn(0), "-2 199");
  EXPECT_EQ(Found(90, 110) + Found(160, 170), u"S1 S1 ");
  const auto settings = renderer.As<ITacmoMeasurementRendererSettings>();
  settings->put_LengthType(voskSurveyTacmoRenderingUnitMapUnits);
  Draw("short_sights");
  EXPECT_EQ(Drawn(0), "-2 199");
  // Drawn reports the same ends as before, so the gap has to be probed by itself: column 300 is
  // metre 50.
  EXPECT_NE(sheet.At(300, 100), 0x00FF00u);
  // The search follows what is drawn. Metres 90 to 110 lie in the gap, 160 to 170 on the piece
  // before the target.
  EXPECT_EQ(Found(90, 110), u"");
  EXPECT_EQ(Found(160, 170), u"S1 ");
  EXPECT_EQ(Found(-1, 1), u"S1 ");
  EXPECT_EQ(Names(nullptr), u"S1 S2 ");

  const Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(com::WriteObject(stream, renderer, true), S_OK);
  // Writing leaves the stream at its end, so it has to be rewound before it is read.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  ASSERT_EQ(com::ReadObject(stream, &renderer), S_OK);
  // The renderer is now the copy from the stream and needs an Init of its own. The gap at metre 50
  // shows that the length type was written and read.
  EXPECT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  Draw();
  EXPECT_NE(sheet.At(300, 100), 0x00FF00u);
}

TEST_F(Rendered, ASelectedSetupShinesWithItsMeasurements) {
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  const auto cyan = New<IHostColor>(CLSID_HostRgbColor);
  // Blue is the high byte and red the low one, so this is cyan.
  cyan->put_Value(0xFFFF00);
  filter->put_WhereClause(String(u"Name = 'S2'").get());
  filter->putref_OutputSpatialReference(reference);
  EXPECT_EQ(sheet.display->StartDrawing(sheet.DC(), 0), S_OK);
  EXPECT_EQ(renderer->DrawHighlighted(0, cyan, filter, sheet.display, nullptr), S_OK);
  EXPECT_EQ(sheet.display->FinishDrawing(), S_OK);
  // Row 20 is height 40. Column 200 is metre 0, where S2 stands, and column 400 is metre 100, the
  // middle of its sight.
  EXPECT_EQ(sheet.At(200, 20), 0xFFFF00u);
  EXPECT_EQ(sheet.At(400, 20), 0xFFFF00u);
  EXPECT_EQ(sheet.Ink().bottom < 40, true) << "nothing of S1";
}

TEST_F(Rendered, ComputationsAreSearchedByTheirClasses) {
  ui::SetHelpViewer([](const ui::HelpRequest&) {});
  // Each view has to accept the dataset and name the class that it searches. For measurements that
  // is the class of the setups.
  for (const auto& [view, name] : {std::pair(CLSID_TacmoTacheometryQueryDefView, u"Tacmo_Tacheometry"),
                                   {CLSID_TacmoResectionQueryDefView, u"Tacmo_Resection"},
                                   {CLSID_TacmoFreeStationQueryDefView, u"Tacmo_FreeStation"},
                                   {CLSID_TacmoTraverseQueryDefView, u"Tacmo_Traverse"},
                                   {CLSID_TacmoAdjustmentQueryDefView, u"Tacmo_Adjustment"},
                                   {CLSID_TacmoMeasurementQueryDefView, u"TacmoSetup"}}) {
    const auto search = New<ISurveyQueryDefView>(view);
    VARIANT_BOOL handles = VARIANT_FALSE;
    Ref<ISurveyClass> its;
    EXPECT_EQ(search->CanHandle(dataset, &handles), S_OK);
    EXPECT_TRUE(handles);
    EXPECT_EQ(search->putref_SurveyDataset(dataset), S_OK);
    EXPECT_EQ(search->get_Class(0, its.Out()), S_OK);
    EXPECT_TRUE(com::SameObject(its, Class<ISurveyClass>(name)));

    int32_t form = 0;
    EXPECT_EQ(search->get_hWnd(&form), S_OK);
    const ui::HWND button = ui::GetDlgItem(static_cast<ui::HWND>(form), IDC_QUERY_BUILDER);
    ui::HelpInfo request{.id = IDC_QUERY_BUILDER, .hwnd = button, .mouse = {}};
    // WM_HELP is what F1 sends to a control. The viewer set above does nothing, so the request is
    // looked up in the recorded list.
    ui::SendMessage(button, ui::WM_HELP, 0, reinterpret_cast<ui::LPARAM>(&request));
    ASSERT_FALSE(ui::HelpRequests().empty());
    EXPECT_EQ(ui::HelpRequests().back().contextId, uint32_t{IDC_QUERY_BUILDER});
  }
}

TEST_F(Rendered, AConditionOnSetupsHoldsForTheirMeasurements) {
  EXPECT_EQ(renderer->put_SetupWhereClause(String(u"Name = 'S1'").get()), S_OK);
  Draw();
  EXPECT_EQ(Drawn(0), "-2 199");
  EXPECT_EQ(Drawn(40), "nothing");
  EXPECT_EQ(Names(nullptr), u"S1 ");
  renderer->put_SetupWhereClause(String(u"Name = 'none'").get());
  Draw();
  EXPECT_TRUE(sheet.Ink().Empty());
  // Null takes the condition away, so the empty map below comes from the VARIANT_FALSE in Init and
  // not from the clause.
  renderer->put_SetupWhereClause(nullptr);
  EXPECT_EQ(renderer->Init(dataset, VARIANT_FALSE, nullptr), S_OK);
  Draw();
  EXPECT_TRUE(sheet.Ink().Empty()) << "no survey is switched on";
  EXPECT_EQ(Names(nullptr) + Found(90, 110), u"");
}

TEST_F(Rendered, SetupsAreLabelled) {
  Ref<ISurveyTextRendererProperties> texts;
  Ref<IPointTextPosition> position;
  Draw();
  // The left edge without labels. The names, moved by -30, have to push it out by more than 20
  // pixels.
  const int32_t before = sheet.Ink().left;
  EXPECT_EQ(renderer->get_SetupTextRendererProperties(texts.Out()), S_OK);
  const auto labels = Label(texts, u"[Name]").As<ISurveyObjectText>();
  EXPECT_EQ(labels->get_PointTextPosition(position.Out()), S_OK);
  position->put_XOffset(-30);
  Draw("names");
  EXPECT_LT(sheet.Ink().left, before - 20);
}

// A sight to the east and one to the west, which is written from its target on.
TEST_F(Rendered, MeasurementsAreLabelled) {
  Measure(Named(u"S3", 390, 20), Known(u"V", 250, 20), {0, 150, 100});
  const auto placement = New<IHostLabelPlacement>(CLSID_HostLabelPlacement);
  const auto position = New<IHostLineLabelPosition>(CLSID_HostLineLabelPosition);
  Ref<ISurveyTextRendererProperties> texts;
  position->put_AtStart(VARIANT_TRUE);
  position->put_AtMiddle(VARIANT_FALSE);
  position->put_AbovePage(VARIANT_TRUE);
  placement->putref_LinePosition(position);
  placement->put_LineOffset(3);
  EXPECT_EQ(renderer->get_MeasurementTextRendererProperties(texts.Out()), S_OK);
  const auto labels = Label(texts, u"[SlopeDistance]");
  labels.As<IHostLabelLayerProperties>()->putref_Placement(placement);
  labels->put_MaximumScale(1);  // and no limit at the other end
  Draw("labels");
  EXPECT_TRUE(HasText(sheet));
  const auto hasText = [&](int x) {  // above the line to the west
    // Height 20 is row 60, so these rows end just above the line. For metre 380 the columns are
    // 960 to 969. Only black counts, so the green of a line is not taken for text.
    for (int y = 40; y < 58; ++y) {
      for (int i = 0; i < 10; ++i) {
        if (sheet.At(2 * (x + 100) + i, y) == 0) return true;
      }
    }
    return false;
  };
  // This sight runs from metre 390 to metre 250. Text at 380 and none at 252 means that its start
  // is the setup, not its left end on the page.
  EXPECT_TRUE(hasText(380));
  EXPECT_FALSE(hasText(252));
}

}  // namespace
}  // namespace stationcraft
