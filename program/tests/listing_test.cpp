/*
 * Runs the program as a child process and judges it by its exit status, its output and the files
 * it leaves. Make has it create the sample workspace with its map, Show has it list a workspace,
 * and other command lines have it draw a picture. Between runs, tests change the same files
 * through the workspace interfaces or the map editor in this process, then run the program again
 * to see what became of it. Each test works on files in its case folder and has to make them
 * before it lists or draws them.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstdio>
#include <map>

#include "com/module.h"
#include "com/testing/host.h"
#include "host/map_window/map_editor.h"
#include "host/testing/test_server.h"
#include "idl/host_workspace.h"
#include "idl/layerhost.h"
#include "os/files.h"
#include "program/tests/town.h"
#include "ui/windows/driver.h"

namespace program {
namespace {

// The status is what pclose returns, a wait status and not the plain exit code. Tests should only
// ask whether it is 0.
struct Output {
  int status;
  std::string text;
};

Output Start(const std::string& line) {
  // The redirection belongs to the last command of the line, which is the program, also when shell
  // settings stand before it. Messages of both streams thus end up in one text.
  const std::string command = line + " 2>&1";
  FILE* program = popen(command.c_str(), "r");
  Output output{0, ""};
  std::array<char, 4096> part;
  // Reads until the program closes its output. Only then may pclose wait for it, as a program with
  // more to say than the pipe holds would otherwise never end.
  while (const std::size_t size = std::fread(part.data(), 1, part.size(), program)) {
    output.text.append(part.data(), size);
  }
  output.status = pclose(program);
  return output;
}

// The quotes keep spaces in the path together. A path that has a single quote itself would end
// them early.
Output Show(const os::Path& file) { return Start(BENCHWISE " --list '" + file.Native() + "'"); }

// The map editor makes the sample; without a display it lists it.
Output Make(const os::Path& file, const std::string& before = "") {
  // What is passed as before is shell text that stands directly in front of the command, so it has
  // to bring its own separator, as in "ulimit -f 400; ". Both variables are removed, since either
  // could lead to a display.
  return Start(before + "env -u DISPLAY -u WAYLAND_DISPLAY " BENCHWISE " '" + file.Native() + "'");
}

TEST(Sample, IsSurveyedAndComputedOnce) {
  const os::Path file = com::testing::CaseFolder() / u"village.gdb";
  const Output first = Make(file);
  EXPECT_EQ(first.status, 0) << first.text;
  std::size_t place = 0;  // each computation stands after those that it needs
  for (const char* line : {"    Main Street  ", " Main street ", " Details from S2 "}) {
    // The search goes on from the last find, so a line that stands too early counts as missing.
    place = first.text.find(line, place);
    ASSERT_NE(place, std::string::npos) << line << first.text;
  }
  EXPECT_TRUE(os::FileExists(file.WithExtension(u".bwmap")));
  const Output second = Show(file);
  // Everything after the first line of the second listing must occur unchanged in the first
  // output. Another survey or computation on the second run would show up here as a difference.
  EXPECT_NE(first.text.find(second.text.substr(second.text.find('\n'))), std::string::npos) << second.text;
}

TEST(Sample, IsMadeForTheMapAlone) {
  const os::Path file = com::testing::CaseFolder() / u"vilage.gdb";
  const std::string picture = " --picture '" + (com::testing::CaseFolder() / u"catalog.png").Native() + "' ";
  for (const std::string& options : {std::string(" --list "), " --catalog" + picture}) {
    const Output output = Start(BENCHWISE + options + "'" + file.Native() + "'");
    EXPECT_NE(output.status, 0) << options;
    // Compared as a whole, so neither stream may hold anything besides this message.
    EXPECT_EQ(output.text, "There is no file '" + file.Native() + "'.\n");
    EXPECT_FALSE(os::FileExists(file)) << options;
  }
}

TEST(Sample, LeavesAMapThatStandsThere) {
  const os::Path file = com::testing::CaseFolder() / u"village.gdb", map = file.WithExtension(u".bwmap");
  // The map is there before the workspace. Making the sample must still succeed and leave these
  // four bytes alone.
  ASSERT_TRUE(os::WriteFile(map, "mine").ok());
  EXPECT_EQ(Make(file).status, 0);
  std::string content;
  ASSERT_TRUE(os::ReadFile(map, &content).ok());
  EXPECT_EQ(content, "mine");
}

// A picture is drawn of what can be shown, and there is nobody to confirm messages.
TEST(Picture, IsDrawnOrSaidToFail) {
  const os::Path file = com::testing::CaseFolder() / u"village.gdb", map = file.WithExtension(u".bwmap"),
                 picture = com::testing::CaseFolder() / u"map.png";
  std::string document;
  ASSERT_EQ(Make(file).status, 0);
  ASSERT_TRUE(os::ReadFile(map, &document).ok());
  // Half a document stands for a damaged map. The program must draw what it can and still report
  // success.
  ASSERT_TRUE(os::WriteFile(map, document.substr(0, document.size() / 2)).ok());
  const auto draw = [&](const os::Path& to) {
    return std::system(
        (BENCHWISE " --picture '" + to.Native() + "' '" + map.Native() + "' 2> /dev/null").c_str());
  };
  EXPECT_EQ(draw(picture), 0);
  EXPECT_TRUE(os::FileExists(picture));
  EXPECT_NE(draw(com::testing::CaseFolder() / u"nowhere/map.png"), 0);
  // Here the picture would overwrite the workspace itself. That has to fail, and the listing below
  // shows that the workspace is still readable.
  EXPECT_NE(draw(file), 0);
  EXPECT_EQ(Show(file).status, 0) << "still a workspace";
}

TEST(Sample, IsWholeOrNotThere) {
  const os::Path file = com::testing::CaseFolder() / u"town.gdb";
  // Going over the limit normally kills a process by a signal. Ignored, the signal lets the write
  // fail instead, so the program can report it and clean up. The sample has to need more than the
  // limit for this test to mean anything.
  const Output output = Make(file, "trap '' XFSZ; ulimit -f 400; ");  // the disk is full
  EXPECT_NE(output.status, 0);
  EXPECT_NE(output.text.find("can't be created: "), std::string::npos) << output.text;
  EXPECT_FALSE(os::FileExists(file));
}

// Builds the town in this process, without running the program. The references end with the
// function, before the caller uses the file.
os::Path NewTown() {
  const os::Path file = com::testing::CaseFolder() / u"town.gdb";
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IUnknown> extension;
  EXPECT_EQ(geodb::testing::New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                ->Create(com::String(file.text()).get(), nullptr, workspace.Out()),
            S_OK);
  EXPECT_EQ(workspace.As<IHostWorkspaceExtensions>()->FindExtension(
                host::testing::Identifier(CLSID_SurveyDatasetExtension), extension.Out()),
            S_OK);
  BuildTown(extension.As<ISurveyDatasetExtension>());
  return file;
}

TEST(Listing, TellsWhatDependsOnWhat) {
  const Output output = Show(NewTown());
  EXPECT_EQ(output.status, 0) << output.text;
  // In a numbered line, the names before the arrow are what the computation needs and those after
  // it are what it yields. Computations that need each other's results get no place in the order
  // and stand under a line of their own.
  for (const char* line : {
           "    Harbour/\n      Quay Wall      4 Points, 4 Coordinates, 2 Distances, 4 Computations\n",
           "    Points        9  survey points\n",
           "    1.  Free station at the quay  Church, Water Tower, Lighthouse -> Q1\n",
           "    4.  Crane rail offset         Q2, Q3 -> Crane Rail\n",
           "    These wait for each other and can't be computed:\n",
       }) {
    EXPECT_NE(output.text.find(line), std::string::npos) << line << output.text;
  }
}

// Callers use the result within one statement, so the workspace is let go at its end, before the
// program opens the same file.
com::Ref<IHostWorkspace> Open(const os::Path& file) {
  com::Ref<IHostWorkspaceFactory> factory;
  com::Ref<IHostWorkspace> workspace;
  EXPECT_EQ(com::CreateObject(CLSID_HostLocalWorkspaceFactory, &factory), S_OK);
  EXPECT_EQ(factory->Open(com::String(file.text()).get(), nullptr, workspace.Out()), S_OK);
  return workspace;
}

// Who opens a copy would else see and change the workspace that it was made from.
TEST(Picture, IsOfTheWorkspaceAlsoWhenAnotherOnesMapStandsBesideIt) {
  const os::Path village = com::testing::CaseFolder() / u"village.gdb",
                 empty = com::testing::CaseFolder() / u"empty.gdb",
                 picture = com::testing::CaseFolder() / u"map.png";
  std::string alone, beside;
  ASSERT_EQ(Make(village).status, 0);
  com::Ref<IHostWorkspace> made;
  ASSERT_EQ(geodb::testing::New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                ->Create(com::String(empty.text()).get(), nullptr, made.Out()),
            S_OK);
  const auto draw = [&](std::string* drawn) {
    EXPECT_EQ(Start(BENCHWISE " --picture '" + picture.Native() + "' '" + empty.Native() + "'").status, 0);
    EXPECT_TRUE(os::ReadFile(picture, drawn).ok());
  };
  // Drawn before the foreign map arrives, as the picture to compare with. From the next step on, a
  // map stands beside the workspace that was made for another one.
  draw(&alone);
  ASSERT_TRUE(os::CopyFile(village.WithExtension(u".bwmap"), empty.WithExtension(u".bwmap"), true).ok());
  draw(&beside);
  // Compared within EXPECT_TRUE, as EXPECT_EQ would print both pictures, byte by byte, when they
  // differ.
  EXPECT_TRUE(alone == beside);
}

// In the look of the first one, and nobody's trees but its own.
TEST(Picture, IsOfTheCopyWhenItsMapWasCopiedWithIt) {
  const os::Path village = com::testing::CaseFolder() / u"village.gdb",
                 copy = com::testing::CaseFolder() / u"copy.gdb",
                 picture = com::testing::CaseFolder() / u"map.png";
  std::string first, beside, alone;
  // Gives back what the program said, so that a test can also demand silence.
  const auto draw = [&](const os::Path& file, std::string* drawn) {
    const Output output = Start(BENCHWISE " --picture '" + picture.Native() + "' '" + file.Native() + "'");
    EXPECT_EQ(output.status, 0);
    EXPECT_TRUE(os::ReadFile(picture, drawn).ok());
    return output.text;
  };
  ASSERT_EQ(Make(village).status, 0);
  for (const char16_t* kind : {u".gdb", u".bwmap"})
    ASSERT_TRUE(os::CopyFile(village.WithExtension(kind), copy.WithExtension(kind), true).ok());
  draw(village, &first);
  draw(copy, &beside);
  EXPECT_TRUE(beside == first);
  // Until now both files hold the same data, so equal pictures don't tell which one was read.
  // Without trees in the copy, the picture changes only if the copy's own data are drawn.
  ASSERT_EQ(Open(copy)->ExecuteSQL(com::String(u"DELETE FROM Trees").get()), S_OK);
  draw(copy, &beside);
  EXPECT_FALSE(beside == first);
  draw(copy.WithExtension(u".bwmap"), &alone);
  EXPECT_TRUE(alone == beside) << "also when its document is opened";
  // With the first workspace gone, a layer that still pointed to it would have nothing to draw.
  // The copy must look as before, opened either way and without a message.
  ASSERT_TRUE(os::DeleteFile(village).ok());  // as if it had been renamed
  for (const char16_t* kind : {u".gdb", u".bwmap"}) {
    EXPECT_EQ(draw(copy.WithExtension(kind), &alone), "") << "there is nothing to ask";
    EXPECT_TRUE(alone == beside);
  }
  // Names are the same in other letter case. The map keeps those of its layers.
  ASSERT_EQ(Open(copy)->ExecuteSQL(com::String(u"UPDATE SDB_SurveyDatasets SET Name = upper(Name)").get()),
            S_OK);
  // The names of the survey datasets in the workspace are now in capitals, while the map still has
  // the old spelling. The layers must find their data all the same.
  draw(copy, &alone);
  EXPECT_TRUE(alone == beside);
}

// The map shows a colleague's workspace, too, on top and even more of it, and not all projects.
TEST(Picture, OfACopyShowsTheLayersThatTheFirstOneShows) {
  const os::Path village = com::testing::CaseFolder() / u"village.gdb",
                 other = com::testing::CaseFolder() / u"colleague/village.gdb",
                 copy = com::testing::CaseFolder() / u"copy.gdb",
                 picture = com::testing::CaseFolder() / u"map.png";
  ASSERT_EQ(Make(village).status, 0);
  ASSERT_TRUE(os::CreateFolder(other.Folder()).ok());
  ASSERT_TRUE(os::CopyFile(village, other, true).ok());
  {
    // The editor lives in a block of its own. It has saved the map and stopped before the files
    // are copied and drawn.
    ui::Driver driver;
    host::MapEditor editor;
    ASSERT_EQ(editor.Start(), S_OK);
    host::MapDocument& document = editor.application().document();
    ASSERT_EQ(document.Open(village.WithExtension(u".bwmap")), S_OK);
    com::Ref<IHostEnumLayer> layers;
    com::Ref<IHostEnumDatasetName> classes;
    ASSERT_EQ(document.map()->get_Layers(nullptr, VARIANT_FALSE, layers.Out()), S_OK);
    ASSERT_EQ(Open(other)->get_DatasetNames(hostDatasetFeatureClass, classes.Out()), S_OK);
    std::map<std::u16string, com::Ref<IHostName>> theirs;
    for (com::Ref<IHostDatasetName> data; classes->Next(data.Out()) == S_OK && data;) {
      com::String name;
      data->get_Name(name.Out());
      // Trees are left out, so that their layer stays with the first workspace while the others go
      // over to the colleague's.
      if (name.view() != u"Trees") theirs[name.str()] = data.As<IHostName>();
    }
    com::Ref<IHostLayer> changed;
    for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
      com::String name;
      layer->get_Name(name.Out());
      if (name.view() == u"Buildings") changed = layer;
      // A layer is matched to a class by its name. Layers without a counterpart keep their source.
      if (const auto data = theirs.find(name.str()); data != theirs.end()) {
        EXPECT_EQ(layer.As<IHostDataLayer>()->put_DataSourceName(data->second), S_OK);
      }
      // No list of projects and not all of them either, so the survey layer shows none. A copy
      // that fell back to showing all would look different.
      if (const auto surveys = layer.As<ISurveyLayer>()) {
        EXPECT_EQ(surveys->put_Surveys(nullptr), S_OK);
        EXPECT_EQ(surveys->put_ShowAllSurveys(VARIANT_FALSE), S_OK);
      }
    }
    // Guards against a test that passes because nothing was redirected.
    EXPECT_GT(theirs.size(), 2u);
    ASSERT_TRUE(changed);
    // Moved after the loop, so the list of layers doesn't change while it is being walked.
    EXPECT_EQ(document.map()->MoveLayer(changed, 0), S_OK);
    EXPECT_EQ(document.Save(village.WithExtension(u".bwmap")), S_OK);
    editor.Stop();
  }
  const auto draw = [&](const os::Path& file) {
    std::string drawn;
    EXPECT_EQ(Start(BENCHWISE " --picture '" + picture.Native() + "' '" + file.Native() + "'").status, 0);
    EXPECT_TRUE(os::ReadFile(picture, &drawn).ok());
    return drawn;
  };
  for (const char16_t* kind : {u".gdb", u".bwmap"})
    ASSERT_TRUE(os::CopyFile(village.WithExtension(kind), copy.WithExtension(kind), true).ok());
  const std::string first = draw(village);
  EXPECT_TRUE(draw(copy) == first);
  // The order of the two deletions matters. The copy's buildings aren't on the map, so losing them
  // must change nothing. Its trees are, so losing them must show. The other way round, the first
  // picture would no longer serve for the comparison.
  ASSERT_EQ(Open(copy)->ExecuteSQL(com::String(u"DELETE FROM Buildings").get()), S_OK);
  EXPECT_TRUE(draw(copy) == first) << "they are the colleague's";
  ASSERT_EQ(Open(copy)->ExecuteSQL(com::String(u"DELETE FROM Trees").get()), S_OK);
  EXPECT_FALSE(draw(copy) == first);
}

TEST(Listing, GoesOnPastWhatItCannotRead) {
  const os::Path file = NewTown();
  // The first change puts a line break into a point's name, which the listing must write as a
  // space to keep its one line for each computation. The second leaves Breakwater without a
  // computation that starts from points.
  for (const char16_t* change :
       {u"UPDATE SDB_1__Points SET Name = 'Q1' || char(10) || 'North' WHERE Name = 'Q1'",
        u"UPDATE SDB_1_CO2SP SET PartActive = 0 WHERE SurveyID = 3"}) {
    ASSERT_EQ(Open(file)->ExecuteSQL(com::String(change).get()), S_OK);
  }
  Output output = Show(file);
  EXPECT_NE(output.text.find("Lighthouse -> Q1 North\n"), std::string::npos) << output.text;
  EXPECT_NE(output.text.find("Computations of Breakwater\n    None starts from points.\n"), std::string::npos)
      << output.text;

  com::Ref<IHostTable> workTable;
  ASSERT_EQ(
      Open(file).As<IHostFeatureWorkspace>()->OpenTable(com::String(u"SDB_1_CompSeq").get(), workTable.Out()),
      S_OK);
  ASSERT_EQ(workTable.As<IHostDataset>()->Delete(), S_OK);
  // Let go before the program opens the file. The table with the order is gone now, and the
  // listing must say so for this project and still end with success.
  workTable.Reset();
  output = Show(file);
  EXPECT_EQ(output.status, 0);
  EXPECT_NE(output.text.find("Computations of Breakwater\n    Their order can't be found: "),
            std::string::npos)
      << output.text;
}

TEST(Listing, TakesFileNamesOfAnyEncoding) {
  // The byte FC alone is no valid UTF-8, so the name can't pass through a conversion to text and
  // back unless the path keeps its bytes. Hence rename and FromNative, which take them as they
  // are.
  const std::string town = com::testing::CaseFolder().Native() +
                           "/m\xFC"
                           "hle.gdb";  // Latin-1
  ASSERT_EQ(std::rename(NewTown().Native().c_str(), town.c_str()), 0);
  const Output output = Show(os::Path::FromNative(town));
  EXPECT_NE(output.text.find("Quay Wall"), std::string::npos) << output.text;
}

TEST(Catalog, OpensAFolder) {
  const os::Path folder = com::testing::CaseFolder(), picture = folder / u"catalog.png";
  const std::string draw = BENCHWISE " --picture '" + picture.Native() + "' ",
                    of = "'" + folder.Native() + "'";
  EXPECT_EQ(std::system((draw + "--catalog " + of).c_str()), 0);
  EXPECT_TRUE(os::FileExists(picture));
  // Without the option for the catalog, a folder is no file to draw, and the program has to fail.
  EXPECT_NE(std::system((draw + of + " 2> /dev/null").c_str()), 0);
  EXPECT_NE(Show(folder).text.find("' is a folder."), std::string::npos);
}

TEST(Listing, ForeignFilesAreLeftAsTheyAre) {
  const os::Path file = com::testing::CaseFolder() / u"notes.txt";
  ASSERT_TRUE(os::WriteFile(file, "Bring the tripod").ok());
  // A refusal isn't enough: opening the file as a workspace might already have written to it, so
  // its content is read again below.
  const Output output = Show(file);
  EXPECT_NE(output.status, 0);
  EXPECT_NE(output.text.find("notes.txt' is not a workspace."), std::string::npos) << output.text;
  std::string content;
  ASSERT_TRUE(os::ReadFile(file, &content).ok());
  EXPECT_EQ(content, "Bring the tripod");
}

}  // namespace
}  // namespace program
