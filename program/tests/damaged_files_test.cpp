// Files that were damaged on the way open as far as they can.
#include <gtest/gtest.h>

#include <random>

#include "os/files.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

// Damages a map document, a layer file and a workspace in ways that repeat from a seed, and checks
// that each is refused cleanly or opens to something that can still be used. The constructor makes
// the sample and sets up a step that answers one message after another and collects their text in
// told. Each test reads the undamaged bytes once and writes a freshly damaged copy of them for
// every round, so damage from one round doesn't reach the next.
struct DamagedFiles : EndToEnd {
  DamagedFiles() {
    EXPECT_TRUE(MakeSample(file));
    // The step queues itself again before it answers, so one is waiting for each further message,
    // however many a damaged file brings.
    confirm = [this] {
      driver.Next(confirm);
      told += os::ToUtf8(driver.Text());
      driver.Click(ui::IDOK);
    };
    driver.Next(confirm);
  }
  static std::string Read(const os::Path& path) {
    std::string bytes;
    EXPECT_TRUE(os::ReadFile(path, &bytes).ok());
    return bytes;
  }
  // The seed's remainder by 4 picks the kind of damage, so a failing round can be repeated by its
  // number. The bytes mustn't be empty, since place() divides by their size.
  static std::string Damage(std::string bytes, unsigned seed) {
    std::mt19937 chance(seed);
    const auto place = [&] { return chance() % bytes.size(); };
    switch (seed % 4) {
      case 0:
        bytes.resize(place());
        break;
      case 1:
        // Close to the end fewer than four bytes are replaced but four still go in: at the last
        // byte the content grows by three.
        bytes.replace(place(), 4, "\xFF\xFF\xFF\x7F");
        break;
      case 2:
        bytes.erase(place(), 1 + chance() % 9);
        break;
      default:
        // Flips one to seven single bits: seed 3 flips four, seed 7 only one.
        for (unsigned i = 0; i <= seed % 7; ++i) bytes[place()] ^= static_cast<char>(1 << chance() % 8);
    }
    return bytes;
  }
  // More rounds find more: ROUNDS=10000.
  static unsigned Rounds(unsigned usual) {
    const char* rounds = std::getenv("ROUNDS");
    // Text that isn't a number counts as 0 rounds.
    return rounds ? static_cast<unsigned>(std::atoi(rounds)) : usual;
  }
  static int Layers(MapEditor& editor) {
    int32_t count = -1;
    editor.application().document().map()->get_LayerCount(&count);
    return count;
  }
  std::function<void()> confirm;
  std::string told;  // in messages
};

TEST_F(DamagedFiles, DocumentsOpenAsFarAsTheyCan) {
  const std::string whole = Read(document);
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  host::MapDocument& map = editor.application().document();
  unsigned opened = 0;
  for (unsigned round = 0; round < Rounds(16); ++round) {
    SCOPED_TRACE(round);
    ASSERT_TRUE(os::WriteFile(document, Damage(whole, round)).ok());
    // Being refused is a fair outcome. A document that does open must survive saving and opening
    // again with the same number of layers.
    if (FAILED(map.Open(document))) continue;
    ++opened;
    driver.Idle();
    const int layers = Layers(editor);
    ASSERT_EQ(map.Save(document), S_OK);
    ASSERT_EQ(map.Open(document), S_OK);
    EXPECT_EQ(Layers(editor), layers);
  }
  // Without this the test would also pass if every round were refused.
  EXPECT_GT(opened, 0u);
  editor.Stop();
}

TEST_F(DamagedFiles, WhatCantBeReadAsAWholeIsKept) {
  const std::string whole = Read(document);
  const os::Path old(document.text() + u".old");
  std::string newer = whole;
  newer[4] = 2;  // the version
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  host::MapDocument& map = editor.application().document();
  for (const auto& [content, reason] : {std::pair{newer, "parts that only a newer version knows"},
                                        {whole.substr(0, whole.size() - 9), "the end of the file"}}) {
    told.clear();
    ASSERT_TRUE(os::WriteFile(document, content).ok());
    ASSERT_EQ(map.Open(document), S_OK);
    EXPECT_NE(told.find(reason), told.npos) << told;
    EXPECT_NE(told.find("village.bwmap.old"), told.npos) << told;
    // The second save finds a document that is already rewritten. It mustn't put that in place of
    // the kept original.
    for (int time = 0; time < 2; ++time) ASSERT_EQ(map.Save(document), S_OK);
    EXPECT_EQ(Read(old), content);
  }
  told.clear();
  ASSERT_EQ(map.Open(document), S_OK);
  EXPECT_EQ(Layers(editor), 5);
  editor.Stop();
}

TEST_F(DamagedFiles, LayerFilesAreAddedOrRefused) {
  const os::Path path = file.Folder() / u"street.lyr";
  com::Ref<IHostCatalogLayerFile> layers;
  com::Ref<IHostLayer> layer;
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  host::MapDocument& map = editor.application().document();
  ASSERT_EQ(map.Open(document), S_OK);
  ASSERT_EQ(com::CreateObject(CLSID_HostCatalogLayerFile, &layers), S_OK);
  ASSERT_EQ(layers.As<IHostCatalogFile>()->put_Path(com::String(path.text()).get()), S_OK);
  ASSERT_EQ(map.map()->get_Layer(0, layer.Out()), S_OK);
  ASSERT_EQ(layers->putref_Layer(layer), S_OK);
  const std::string whole = Read(path);
  for (unsigned round = 0; round < Rounds(40); ++round) {
    ASSERT_TRUE(os::WriteFile(path, Damage(whole, round)).ok());
    const HRESULT result = layers->get_Layer(layer.Out());
    // Success comes with a layer and failure without one, never a mixture.
    EXPECT_EQ(SUCCEEDED(result), static_cast<bool>(layer)) << round;
  }
  // The waiting step looks this member up when it runs, so replacing it ends the chain and the
  // steps below answer for themselves.
  confirm = [] {};
  ASSERT_EQ(map.New(), S_OK);
  // The refused text comes first, while the map is still empty, so the counts expected are 0 and
  // then 1.
  for (const std::string& content : {std::string("Bring the tripod"), whole}) {
    ASSERT_TRUE(os::WriteFile(path, content).ok());
    Use(editor, [&] {
      Choose(editor, 0, {u"Add Data..."}, [&] {
        driver.Type(u"street.lyr");
        if (content != whole) {
          driver.Next([&] {
            EXPECT_EQ(driver.Text(), u"'street.lyr' is not a layer file.");
            driver.Key(ui::VK_RETURN);
          });
        }
        driver.Key(ui::VK_RETURN);
      });
    });
    EXPECT_EQ(Layers(editor), content == whole ? 1 : 0);
  }
  map.ForgetChanges();
  editor.Stop();
}

// Layers without their data stay, and say so.
TEST_F(DamagedFiles, WorkspacesLeaveTheMapAsItIs) {
  const std::string whole = Read(file);
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  host::MapDocument& map = editor.application().document();
  const auto isWhole = [&] {
    const auto* contents = ui::FindHandler<ui::TreeView>(Showing(editor.hwnd(), u"Village"));
    return contents != nullptr;
  };
  for (unsigned round = 0; round < Rounds(8); ++round) {
    SCOPED_TRACE(round);
    ASSERT_EQ(map.New(), S_OK);
    ASSERT_TRUE(os::WriteFile(file, Damage(whole, round)).ok());
    EXPECT_EQ(map.Open(document), S_OK);
    driver.Idle();
    EXPECT_EQ(Layers(editor), 5);
    // Seed 0 cuts the workspace. Other damage may leave it readable, so the other rounds are only
    // asked for their five layers.
    if (round == 0) {  // cut short
      EXPECT_FALSE(isWhole());
    }
    map.ForgetChanges();
  }
  // With the undamaged workspace back in place, the same document shows its data again: the rounds
  // before haven't spoiled it.
  ASSERT_EQ(map.New(), S_OK);
  ASSERT_TRUE(os::WriteFile(file, whole).ok());
  EXPECT_EQ(map.Open(document), S_OK);
  driver.Idle();
  EXPECT_TRUE(isWhole());
  editor.Stop();
}

}  // namespace
}  // namespace program
