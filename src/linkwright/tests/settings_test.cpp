// What the commands keep, and the way from features to computations.
#include "common/commands/survey_extensions.h"
#include "idl/linework.h"
#include "idl/survey_editor.h"
#include "linkwright/link_settings.h"
#include "linkwright/tests/linked_map.h"

namespace linkwright {
namespace {

uint64_t SizeOf(const LinkSettings& settings) {
  uint64_t size = 0;
  const Ref<IStream> stream = com::NewMemoryStream();
  EXPECT_EQ(settings.Write(stream), S_OK);
  EXPECT_EQ(stream->GetSize(&size), S_OK);
  return size;
}

TEST(LinkSettings, AreStored) {
  LinkSettings settings, read;
  // The exact sizes pin down the stored layout. A field added to Write or dropped from it shows
  // here even if Read was changed to match.
  EXPECT_EQ(SizeOf(settings), 42u);
  settings.workspace = u"/d/site.gdb";
  settings.tolerance = 2.5;
  settings.zoom.percent = 350;
  settings.conflicts.resize(5);
  settings.conflicts[4] = {.type = 3, .key = {7, 8, 9}, .x = 1, .y = 2, .z = 3};
  EXPECT_EQ(SizeOf(settings), 246u);

  const Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(settings.Write(stream), S_OK);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  ASSERT_EQ(read.Read(stream), S_OK);
  EXPECT_EQ(read.workspace, settings.workspace);
  EXPECT_EQ(read.tolerance, 2.5);
  EXPECT_EQ(read.zoom.percent, 350);
  ASSERT_EQ(read.conflicts.size(), 5u);
  // The third number of a key isn't stored, so the 9 comes back as -1.
  EXPECT_EQ(read.conflicts[4].key, (VertexKey{7, 8, -1}));
  EXPECT_EQ(read.conflicts[4].z, 3);

  // 200 of the 246 bytes leave the stream ending too early. Read must notice and must not have
  // replaced the conflicts by then.
  stream->SetSize(200);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_NE(read.Read(stream), S_OK);
  EXPECT_EQ(read.conflicts.size(), 5u) << "a damaged stream changes nothing";
}

struct LinkCommandsTest : LinkedMap {};

TEST_F(LinkCommandsTest, KeepTheirSettingsWithTheDocument) {
  auto& document = editor.application().document();
  const os::Path file = com::testing::CaseFolder() / u"map.bwmap";
  EXPECT_FALSE(document.IsDirty());
  EXPECT_EQ(Commands()->put_LinkTolerance(1.25), S_OK);
  EXPECT_TRUE(document.IsDirty());
  ASSERT_EQ(document.Save(file), S_OK);
  EXPECT_FALSE(document.IsDirty());
  // Asks the extension anew each time, as the value changes with New and Open.
  const auto tolerance = [&] {
    double metres = 0;
    Commands()->get_LinkTolerance(&metres);
    return metres;
  };
  ASSERT_EQ(document.New(), S_OK);
  // 3 is the default. A new document must go back to it instead of keeping the 1.25 of the last
  // one, and neither New nor Open may count as a change to be saved.
  EXPECT_EQ(tolerance(), 3);
  EXPECT_FALSE(document.IsDirty());
  ASSERT_EQ(document.Open(file), S_OK);
  EXPECT_EQ(tolerance(), 1.25);
  EXPECT_FALSE(document.IsDirty());
}

// The setting comes with the document, so the tick must, too.
TEST_F(LinkCommandsTest, AutoLinkShowsWhatIsOn) {
  Ref<ISurveyLinkExtension> links;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyLinkExtension, &links),
            S_OK);
  const auto isChecked = [&] {
    VARIANT_BOOL checked = VARIANT_FALSE;
    EXPECT_EQ(Command(CLSID_AutoLinkDorovaVovereCommand)->get_Checked(&checked), S_OK);
    return checked != VARIANT_FALSE;
  };
  EXPECT_TRUE(isChecked());
  // Set behind the command's back, as opening a document would do. The tick has to come from the
  // extension, because a state kept by the command would still be on.
  links->put_AutoLinkDorovaVovere(VARIANT_FALSE);
  EXPECT_FALSE(isChecked());
  EXPECT_EQ(Command(CLSID_AutoLinkDorovaVovereCommand)->OnClick(), S_OK);
  EXPECT_TRUE(isChecked());
}

// Point 2 was computed from point 1.
TEST_F(LinkCommandsTest, LeadFromFeaturesToComputations) {
  AddPoints({{0, 0}});
  const auto from = Class<ISurveyClass>(u"Point");
  Ref<ISurveyObject> first;
  ASSERT_EQ(from->GetSurveyObject(1, first.Out()), S_OK);
  // N is the second point made and so has ID 2, which the stone is linked to below.
  const auto to = NewPoint(u"N");
  const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  ASSERT_EQ(computation->put_DirectionDistance(Measure(first.As<IKVPoint>(), to, 50, 100)), S_OK);
  ASSERT_EQ(Compute(computation, to), S_OK);

  const Ref<IHostTable> stones = NewFeatures(u"Stones", hostGeometryPoint);
  Add(stones, u"", 0, At(0, 0));
  Link(stones, 1, {{0, 2}});
  Show(dataset);
  const auto layer = Show(stones);
  EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
  Select(layer);
  EXPECT_EQ(Command(CLSID_FromFeatureToComputationsCommand)->OnClick(), S_OK);
  driver.Idle();
  driver.Picture("computations");
  Ref<ISurveyEditor> surveys;
  Ref<ISurveyObject> shown;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  EXPECT_EQ(surveys->get_ActiveObject(shown.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(shown, computation));

  // Point 1 is where the computation starts and not what it computes, so the command finds nothing
  // for it.
  Link(stones, 1, {{0, 1}});
  // The step that reads and closes the message is queued before the click, since OnClick doesn't
  // return while the message is open. That also makes it fine for the step to write to a local
  // variable.
  const auto answer = [&] {
    std::u16string text;
    driver.Next([&] {
      text = driver.Text();
      driver.Click(ui::IDOK);
    });
    EXPECT_EQ(Command(CLSID_FromFeatureToComputationsCommand)->OnClick(), S_OK);
    return text;
  };
  EXPECT_EQ(answer(), u"There are no computions found.");
  // The stone is still selected, so this removes its link and the command gives its other message.
  EXPECT_EQ(Command(CLSID_UnlinkCommand)->OnClick(), S_OK);
  EXPECT_EQ(answer(), u"None of the selected features is linked to a survey point.");
}

}  // namespace
}  // namespace linkwright
