// Measurements on the map, in the explorer's lists and in its searches.
#include "com/persist.h"
#include "common/renderers/testing/drawn_map.h"
#include "idl/linecraft.h"
#include "idl/survey_editor.h"
#include "linework/testing/cogo_dataset.h"

namespace linecraft {
namespace {

using namespace package_testing;

// Draws three measurements on a small sheet, then checks single pixels and searches the same
// renderer, so that what is seen and what is found can be compared. The fixture stores the
// measurements, sets the extent of the sheet and initialises the renderer before each test. Tests
// change the renderer's settings and call Draw again before they look at pixels, while searches
// ask the renderer directly. The last two tests leave the map aside and read the explorer's rows,
// whose columns are fetched by class and whose texts come from the object given to Init.
constexpr ui::Color kOrange = 0x0080FF;

// 500 metres on 1000 pixels: a segment of 20 metres, one of 5, and a direction to the east.
struct Rendered : CogoDataset {
  // Directions are in gons, clockwise from north: B lies 20 metres north of A at 0, C 5 metres
  // west at 300, and the third points east at 100. That one has no end point and no distance, so
  // its length on the map is up to the renderer.
  Rendered() {
    const auto a = NewPoint(u"A", 1000, 1000);
    for (const auto& measured :
         {Measure(a, NewPoint(u"B", 1000, 1020), 0, 20), Measure(a, NewPoint(u"C", 995, 1000), 300, 5),
          Measure(a, nullptr, 100, kNone, kNone, voskSurveyCOGOMeasurementDirection)}) {
      // The geometry is made before Store, so that the stored object has it.
      EXPECT_EQ(measured.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
      EXPECT_EQ(measured.As<ISurveyObject>()->Store(), S_OK);
    }
    sheet.Show(900, 950, 1400, 1050, reference);
    EXPECT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  }
  void Draw(const char* picture = nullptr) { DrawMap(&sheet, renderer, picture); }
  // Two pixels to the metre, with y turned round because rows count downwards from 1050: (1000,
  // 1010) is pixel (200, 80).
  ui::Color At(double x, double y) {
    return sheet.At(static_cast<int>(2 * (x - 900)), static_cast<int>(2 * (1050 - y)));
  }
  // Counts what a search returns. A missing enumerator counts as nothing found, and a null filter
  // leaves the renderer's own condition to decide.
  int Found(ISurveyObjectFilter* filter, int32_t index = 1) {
    Ref<IEnumSurveyObject> objects;
    int count = 0;
    EXPECT_EQ(renderer->Search(index, filter, VARIANT_TRUE, nullptr, objects.Out()), S_OK);
    for (Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) ++count;
    return count;
  }
  // Searches a square of one metre centred on the line east of A, so FoundEast(49) covers 1048.5
  // to 1049.5.
  int FoundEast(double metres) {
    return Found(Inside(reference, 1000 + metres - 0.5, 999.5, 1000 + metres + 0.5, 1000.5));
  }

  // These members are initialised before the constructor's body runs, which already uses all
  // three.
  Ref<IHostSpatialReference> reference = ProjectedReference(26943);
  Ref<ICOGOMeasurementRenderer> renderer = New<ICOGOMeasurementRenderer>(CLSID_COGOMeasurementRenderer);
  map::testing::Sheet sheet{1000, 200};
};

TEST_F(Rendered, DirectionsAreDrawnAndFoundAsLongAsTheyAreSeen) {
  Draw("measurements");
  EXPECT_EQ(At(1000, 1010), kOrange);
  // Pixel column 980 of 1000: by default the direction runs on towards the edge of the sheet.
  EXPECT_EQ(At(1390, 1000), kOrange);
  EXPECT_EQ(FoundEast(300), 1);

  const auto settings = renderer.As<ICOGODirectionRendererSettings>();
  // In map units the direction ends about 50 metres from A. The pixels at 48 and 52 metres and the
  // searches at 49 and 52 enclose that end, so drawing and searching have to agree on it.
  settings->put_DirectionType(voskSurveyCOGORenderingUnitMapUnits);
  Draw("short_directions");
  EXPECT_EQ(At(1048, 1000), kOrange);
  EXPECT_NE(At(1052, 1000), kOrange);
  EXPECT_EQ(FoundEast(49), 1);
  EXPECT_EQ(FoundEast(52), 0);

  settings->put_DirectionType(voskSurveyCOGORenderingUnitUIUnits);
  settings->SetDirectionLength(voskSurveyCOGORenderingUnitUIUnits, Variant(30));  // no VT_R8
  // The double set here is the length expected after reading: ink at 24 metres, none at 27.
  settings->SetDirectionLength(voskSurveyCOGORenderingUnitUIUnits, Variant(25.0));
  const Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(com::WriteObject(stream, renderer, true), S_OK);
  // Writing with the flag set to true clears the dirty state.
  EXPECT_EQ(renderer.As<IPersistStream>()->IsDirty(), S_FALSE);
  // The stream stands at its end after writing and must go back to the start to be read.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  // Puts a newly read object in place of the renderer, which therefore needs Init again before it
  // can draw. The settings taken above still belong to the old object.
  ASSERT_EQ(com::ReadObject(stream, &renderer), S_OK);
  EXPECT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  Draw();
  EXPECT_EQ(At(1024, 1000), kOrange);
  EXPECT_NE(At(1027, 1000), kOrange);
}

TEST_F(Rendered, ACutStreamChangesNothing) {
  const auto stored = renderer.As<IPersistStream>();
  // The saved bytes serve as a picture of the whole stored state, so two states can be compared
  // without asking for each property.
  const auto bytes = [&] {
    std::vector<std::byte> data;
    const Ref<IStream> stream = com::NewMemoryStream();
    EXPECT_EQ(stored->Save(stream, true), S_OK);
    EXPECT_EQ(com::ReadAll(stream, &data), S_OK);
    return data;
  };
  std::vector<std::byte> cut = bytes();
  Ref<ISurveyTextRendererProperties> texts;
  EXPECT_EQ(renderer->get_ParallelAndAngleTextRendererProperties(texts.Out()), S_OK);
  // Changed after the bytes to be cut were taken, so that a load which gave up halfway could leave
  // an old value behind and show up in the comparison.
  texts->put_DisplayText(VARIANT_TRUE);
  const std::vector<std::byte> before = bytes();
  while (!cut.empty()) {
    // Shortened before the first load, so the complete stream is never tried, while every shorter
    // one is, down to the empty one.
    cut.pop_back();
    EXPECT_NE(stored->Load(com::NewMemoryStream(cut)), S_OK);
    ASSERT_EQ(bytes(), before) << cut.size();
  }
}

TEST_F(Rendered, LabelsStandBesideWhatIsSeen) {
  const auto written = [&] {  // for each 20 metres
    std::string columns(25, '.');
    // A column of 40 pixels is marked if any pixel in it has a low byte under 100. That byte is
    // 0xFF in kOrange, so the drawn lines don't count and dark letters do.
    for (int x = 0; x < 1000; ++x)
      for (int y = 0; y < 200; ++y)
        if ((sheet.At(x, y) & 0xFF) < 100) columns[x / 40] = 'x';
    return columns;
  };
  Ref<ISurveyTextRendererProperties> texts;
  EXPECT_EQ(renderer->get_DirectionAndDistanceTextRendererProperties(texts.Out()), S_OK);
  const auto labels = Label(texts, u"[Length]");
  // Leaves the segment of 20 metres alone with a label: the other is too short, and a null length
  // doesn't satisfy the comparison.
  labels->put_WhereClause(String(u"Length > 10").get());
  Draw("labels");
  // Column 4 covers 980 to 1000 metres, just left of the segment that runs north from 1000.
  EXPECT_EQ(written(), "....x....................");

  renderer.As<ICOGODirectionRendererSettings>()->put_DirectionType(voskSurveyCOGORenderingUnitMapUnits);
  Label(texts, u"[Dir]")->put_WhereClause(String(u"Length IS NULL").get());
  Draw("short_labels");
  // Column 6 covers 1020 to 1040 metres and holds the middle of the direction, now seen from 1000
  // to 1050. Column 4 is empty again, so the second label has taken the place of the first.
  EXPECT_EQ(written(), "......x..................");
}

TEST_F(Rendered, AConditionHoldsForAllThatIsShown) {
  // The condition drops the direction too, because its length is null.
  EXPECT_EQ(renderer->put_WhereClause(String(u"Length > 10").get()), S_OK);
  Draw();
  EXPECT_EQ(At(1000, 1010), kOrange);
  EXPECT_NE(At(1300, 1000), kOrange);
  EXPECT_EQ(Found(nullptr), 1);
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  filter->put_WhereClause(String(u"Length < 15").get());
  // The filter is added to the renderer's condition and doesn't replace it: 20 fails "< 15" and 5
  // fails "> 10", so nothing is left.
  EXPECT_EQ(Found(filter), 0);

  // The second argument decides whether surveys start switched on. Without them nothing is drawn
  // and nothing is found, though the search itself still succeeds.
  EXPECT_EQ(renderer->Init(dataset, VARIANT_FALSE, nullptr), S_OK);
  Draw();
  EXPECT_TRUE(sheet.Ink().Empty()) << "no survey is switched on";
  EXPECT_EQ(Found(nullptr), 0);
}

TEST_F(Rendered, TheExplorerTellsWhatWasMeasured) {
  // Collects all columns of a class but joins the titles of the first four at most. A class that
  // the row doesn't handle gives an empty string.
  const auto columnsOf = [&](const char16_t* name, std::vector<Ref<ISurveyExplorerListColumn>>* columns) {
    const auto row = New<ISurveyExplorerListRow>(CLSID_COGOMeasurementListRow);
    Ref<IEnumSurveyExplorerListColumn> all;
    VARIANT_BOOL handles = VARIANT_FALSE;
    EXPECT_EQ(row->GetColumns(Class<ISurveyClass>(name), all.Out(), &handles), S_OK);
    std::u16string titles;
    for (Ref<ISurveyExplorerListColumn> column; all && all->Next(column.Out()) == S_OK && column;) {
      String title;
      column->get_Name(title.Out());
      columns->push_back(column);
      if (columns->size() <= 4) titles += title.str() + u"|";
    }
    return titles;
  };
  // Uses a new row with columns that came from another one, so columns must not depend on the row
  // that returned them. At least four are needed.
  const auto textOf = [&](const auto& object, const auto& columns) {
    const auto row = New<ISurveyExplorerListRow>(CLSID_COGOMeasurementListRow);
    std::u16string texts;
    EXPECT_EQ(row->Init(nullptr, object.template As<ISurveyObject>()), S_OK);
    for (int i = 0; i < 4; ++i) {
      String text;
      EXPECT_EQ(row->GetText(columns[i], text.Out()), S_OK);
      texts += text.str() + u"|";
    }
    return texts;
  };
  std::vector<Ref<ISurveyExplorerListColumn>> simple, composite, none;
  EXPECT_EQ(columnsOf(u"COGOSimpleMeas", &simple), u"Sub Type|Dir/Angle|Dist Along|Offset|");
  EXPECT_EQ(columnsOf(u"COGOCompositeMeas", &composite), u"Sub Type|Dir/Angle|Dist Along|Offset|");
  EXPECT_EQ(columnsOf(u"Point", &none), u"");
  const auto vector = Measure(nullptr, nullptr, 1.5, 20, -2, voskSurveyCOGOMeasurementVector);
  const auto direction = Measure(nullptr, nullptr, 1.5, kNone, kNone, voskSurveyCOGOMeasurementDirection);
  EXPECT_EQ(textOf(vector, simple), u"Vector|1.5|20|-2|");
  // What is missing isn't shown alike: here the distance gives "--" and the offset stays blank,
  // while the composite below has "--" for both.
  EXPECT_EQ(textOf(direction, simple), u"Direction|1.5|--||");
  EXPECT_EQ(textOf(Combine(vector, direction, 0.5), composite), u"Angle|0.5|--|--|");
}

TEST_F(Rendered, TheExplorerListsConstructionsByTheirNames) {
  const auto made = NewComputation<ICOGODirDist>(u"COGO_DirDist").As<ISurveyObject>();
  const auto row = New<ISurveyExplorerListRow>(CLSID_SimpleSurveyObjectListRow);
  Ref<IEnumSurveyExplorerListColumn> columns;
  Ref<ISurveyExplorerListColumn> name;
  VARIANT_BOOL handles = VARIANT_FALSE;
  String text;
  EXPECT_EQ(row->GetColumns(Class<ISurveyClass>(u"COGO_DirDist"), columns.Out(), &handles), S_OK);
  // The first column is the name, and the text expected from it is made up of the kind of
  // construction and a number, with no name given here.
  ASSERT_EQ(columns->Next(name.Out()), S_OK);
  EXPECT_EQ(row->Init(nullptr, made), S_OK);
  EXPECT_EQ(row->GetText(name, text.Out()), S_OK);
  EXPECT_EQ(text, u"Dir-Dist 1");
}

}  // namespace
}  // namespace linecraft
