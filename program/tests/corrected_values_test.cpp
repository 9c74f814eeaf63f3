// What is open on the screen says what is corrected elsewhere. Another value, or another place where people
// read it, is one more row.
#include "common/tool_forms/object_edit.h"
#include "idl/host_labels.h"
#include "idl/markcraft.h"
#include "program/testing/oracles.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

using Put = HRESULT (*)(ISurveyObject* object, double value);
// Makes a plain function of a setter, whichever interface it belongs to. Since the setter is a
// template argument, the results share the type Put and fit into one table.
template <class I, HRESULT (I::*put)(VARIANT)>
HRESULT PutInto(ISurveyObject* object, double value) {
  return (com::Query<I>(object).get()->*put)(com::Variant(value));
}

// The texts are searched for as parts of lines, so an old text must not occur within the new one:
// otherwise it would still be found after the correction. Angles are shown in another unit than
// they are stored in: 100 appears as 90 degrees and 50 as 45.
constexpr struct {
  const char16_t* kind;  // of the object: the first one
  Put put;
  struct {
    double value;
    const char* text;
  } before, after;
} kCorrections[] = {{u"Coordinate",
                     PutInto<ISurveyCoordinate, &ISurveyCoordinate::put_Easting>,
                     {553226.5, "553226.5"},
                     {553226.75, "553226.75"}},
                    {u"Coordinate",
                     PutInto<ISurveyCoordinate, &ISurveyCoordinate::put_Height>,
                     {217.25, "217.25"},
                     {218.5, "218.5"}},
                    {u"TacmoMeasurement",
                     PutInto<IPolarMeasurement, &IPolarMeasurement::put_HzAngle>,
                     {100, "90\u00B000'00"},
                     {50, "45\u00B000'00"}}};

// The numbers follow the order of the corrections above. In the first row, {2, 2, 0} expects
// easting and height in two lines each and the angle in none. A new correction needs one more
// number in each row, or zero is expected there. Page 0 means that no page is chosen by key.
constexpr struct {
  const char16_t* kind;
  voskSurveyResultSetViewMode how;
  char16_t page;
  int shown[std::size(kCorrections)];  // how often each value stands there, and in "Identify"
} kPlaces[] = {{u"Point", voskSurveyRSViewList, 0, {2, 2, 0}},
               {u"Point", voskSurveyRSViewDetail, u'G', {2, 2, 0}},
               {u"Point", voskSurveyRSViewDetail, u'M', {2, 2, 0}},
               {u"Tacmo_Traverse", voskSurveyRSViewDetail, u'M', {1, 1, 1}}};

// Of control points and stations.
void LabelHeights(MapEditor& editor) {
  com::Ref<IHostLayer> surveys;
  com::Ref<ISurveySubLayer> points;
  com::Ref<ISurveyRenderer> renderer;
  com::Ref<ISurveyTextRendererProperties> texts;
  com::Ref<IHostAnnotationPropsCollection> classes;
  com::Ref<IHostLabelClass> labels;
  VARIANT_BOOL shown = VARIANT_FALSE;
  editor.application().document().map()->get_Layer(0, surveys.Out());
  surveys.As<ISurveyLayer>()->GetSubLayer(0, points.Out(), &shown);
  points->get_Renderer(renderer.Out());
  renderer.As<IKVPointRenderer>()->get_PointTextRendererProperties(texts.Out());
  texts->get_TextProperties(classes.Out());
  classes->QueryItem(0, labels.Out(), nullptr, nullptr);
  // The expression is changed on a label class taken from the renderer's collection. The
  // collection is then handed back to the renderer, and the view is refreshed to draw with it.
  EXPECT_EQ(labels.As<IHostLabelLayerProperties>()->put_Expression(com::String(u"[Z]").get()), S_OK);
  EXPECT_EQ(texts->putref_TextProperties(classes), S_OK);
  editor.view()->Refresh();
}

// For each place and each correction, the old value is set and shown, then corrected, then brought
// back by an undo. The windows stay open in between, so they have to follow by themselves.
TEST_F(EndToEnd, WhatIsOpenSaysWhatIsCorrected) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  Person person(driver, editor, document);
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    person.Choose(3, {u"Start Editing"});
    driver.Advance(1000);
    Form form(person);
    // Fetches the object anew and stores it within an edit of its own, which is what a single undo
    // takes back. If the setter fails, nothing is stored, and the expectation reports it.
    const auto correct = [&](const auto& correction, double value) {
      const auto object = First(editor, correction.kind, u"");
      EXPECT_EQ(common::EditObjects(form.surveys(), u"Correct",
                                    [&](ISurveyEditorSketch* sketch) -> HRESULT {
                                      RETURN_IF_FAILED(correction.put(object, value));
                                      return sketch->StoreObject(object);
                                    }),
                S_OK);
    };
    const auto count = [&](const std::string& text) {
      oracles::Lines lines;
      // Gives the windows time to catch up before they are read.
      driver.Advance(1000);
      oracles::Read(editor.hwnd(), "", &lines);
      // Counts lines, not occurrences: a value that stands twice in one line counts once.
      return std::ranges::count_if(lines, [&](const auto& line) { return line.find(text) != line.npos; });
    };
    for (const auto& place : kPlaces) {
      form.Show(First(editor, place.kind, u""), place.how);
      if (place.page) Access(place.page);
      editor.ZoomToAll();
      driver.Advance(1000);
      for (std::size_t i = 0; i < std::size(kCorrections); ++i) {
        const auto& [kind, put, before, after] = kCorrections[i];
        const std::string title =
            os::ToUtf8(place.kind) + " " + static_cast<char>(place.page) + ", " + after.text;
        // Sets a known start, as the sample needn't contain the value that the table calls the old
        // one.
        correct(kCorrections[i], before.value);
        Press(driver, editor, u"&Identify");
        // Opened while the old value holds, so that the result of "Identify" has to change along
        // with the form.
        driver.Click(editor.mapWindow(), *actions::PlaceOf(person, First(editor, u"Point", u"")));
        // Neither the correction nor the undo may take the keyboard from where the user has it.
        const ui::HWND keys = ui::GetFocus();
        EXPECT_EQ(count(before.text), place.shown[i]) << title;
        correct(kCorrections[i], after.value);
        EXPECT_EQ(count(after.text), place.shown[i]) << title;
        // Looking for the new text alone would miss a place that adds it and keeps the old one.
        EXPECT_EQ(count(before.text), 0) << title;
        // Takes back the second correction only, so the value from the start of the round must
        // reappear equally often.
        EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
        EXPECT_EQ(count(before.text), place.shown[i]) << title << ", undone";
        EXPECT_EQ(ui::GetFocus(), keys) << title;
      }
    }

    // Stations of a traverse that fails have no heights any more.
    LabelHeights(editor);
    // The rounds above have left 553226.5, so this moves the coordinate by 3.5, and the run is
    // expected to report an incorrect computation.
    correct(kCorrections[0], 553230);
    Press(driver, editor, u"Compute Survey Network");
    LogOfARun("Computation Incorrect");
    CloseLog();
    // Labels of heights that are gone would differ from a fresh drawing. An empty answer means no
    // difference.
    EXPECT_EQ(oracles::MapIsAsDrawnAnew(person), "");
    editor.application().editor().StopEditing(VARIANT_FALSE);
  });
  editor.Stop();
}

}  // namespace
}  // namespace program
