// The map editor as a person uses it: with mouse and keys.
#include "host/map_window/map_editor.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <csignal>
#include <functional>
#include <utility>

#include "com/events.h"
#include "com/module.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "geodb/testing/workspace.h"
#include "host/testing/map_steps.h"
#include "idl/host_fields.h"
#include "idl/host_symbols.h"
#include "idl/host_workspace.h"
#include "os/files.h"
#include "os/text.h"
#include "ui/resource_ids.h"
#include "ui/windows/menu.h"

namespace host {
namespace {

using com::String;
using testing::PictureOf;

template <class I>
com::Ref<I> New(const CLSID& clsid) {
  // A failure is reported but doesn't stop the test; the caller then gets whatever CreateObject
  // left in the reference.
  com::Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

// A workspace with one class of lines, from (0, 0) to (100, 50).
com::Ref<IHostFeatureClass> NewStreets(const os::Path& file,
                                       const CLSID& kind = CLSID_HostLocalWorkspaceFactory) {
  const auto factory = New<IHostWorkspaceFactory>(kind);
  com::Ref<IHostWorkspace> workspace;
  EXPECT_EQ(factory->Create(String(file.text()).get(), nullptr, workspace.Out()), S_OK);
  const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
  // Makes one field and appends it. A geometry field needs its definition before it goes into the
  // list, here with polyline as the type that the class will hold.
  auto add = [&](const char16_t* name, HostFieldType type) {
    const auto field = New<IHostFieldEdit>(CLSID_HostField);
    EXPECT_EQ(field->put_Name(String(name).get()), S_OK);
    EXPECT_EQ(field->put_Type(type), S_OK);
    if (type == hostFieldGeometry) {
      const auto shape = New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
      EXPECT_EQ(shape->put_GeometryType(hostGeometryPolyline), S_OK);
      EXPECT_EQ(field->putref_GeometryDef(com::Query<IHostGeometryDef>(shape)), S_OK);
    }
    EXPECT_EQ(fields->AddField(com::Query<IHostField>(field)), S_OK);
  };
  add(u"ID", hostFieldOID);
  add(u"Shape", hostFieldGeometry);
  com::Ref<IHostObjectClass> created;
  EXPECT_EQ(workspace.As<IHostFeatureWorkspace>()->CreateFeatureClass(
                String(u"Streets").get(), com::Query<IHostFields>(fields), nullptr, nullptr, 1,
                String(u"Shape").get(), nullptr, created.Out()),
            S_OK);
  const auto streets = created.As<IHostFeatureClass>();
  const auto line = New<IHostGeometry>(CLSID_HostPolyline);
  // The vertices have the indices 0, 1 and 2. Tests grab the one at (60, 10) and click on (30, 5),
  // which is the middle of the first stretch: half of 60 and half of 10.
  for (const auto& [x, y] : {std::pair{0.0, 0.0}, {60.0, 10.0}, {100.0, 50.0}}) {
    const auto point = New<IHostPoint>(CLSID_HostPoint);
    point->PutCoords(x, y);
    EXPECT_EQ(line.As<IHostPointCollection>()->AddPoint(point), S_OK);
  }
  com::Ref<IHostFeature> feature;
  EXPECT_EQ(streets->CreateFeature(feature.Out()), S_OK);
  EXPECT_EQ(feature->putref_Shape(line), S_OK);
  // Stored as the first row, so the tests find this street again as feature 1, and the first one
  // they draw as feature 2.
  EXPECT_EQ(feature->Store(), S_OK);
  return streets;
}

struct MapEditorTest : ::testing::Test {
  // The layer is added as a person would add data, which leaves the document dirty. Idle then lets
  // the map be laid out and drawn, since At and the pictures depend on its extent.
  MapEditorTest() {
    EXPECT_EQ(editor.Start(), S_OK);
    com::Ref<IHostName> name;
    EXPECT_EQ(streets.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
    driver.Idle();
  }
  ~MapEditorTest() override { editor.Stop(); }

  // Keys go through the program's own loop.
  void Use(const std::function<void()>& person) {
    // The person's steps run as one queued step inside the loop, and the quit message posted
    // behind them makes Run return. An ASSERT in the steps leaves just the lambda, so the loop
    // still ends.
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    editor.Run();
  }
  // Opens a menu with Alt and its letter; of the text in menu the first character counts. The
  // click on the item and the answer to a question it raises are queued first, in that order,
  // because Key comes back after the menu and the question are gone.
  void Choose(const char16_t* menu, const char16_t* item, int answer = 0) {
    driver.Next([=, this] { driver.ClickMenuItem(item); });
    if (answer) driver.Answer(answer);
    driver.Key(menu[0], {ui::VK_MENU});
  }
  void Press(std::u16string_view button) { testing::Press(driver, editor, button); }
  ui::Point At(double x, double y) { return testing::At(editor, x, y); }
  // Draws a street with two corners and finishes it with F2. It needs an open session, and adds
  // one row as one step that can be undone.
  void DrawStreet() {
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 40));
    driver.Click(editor.mapWindow(), At(40, 40));
    driver.Key(ui::VK_F2);
  }
  bool HasEdits() {
    VARIANT_BOOL edits = VARIANT_FALSE;
    EXPECT_EQ(editor.application().editor().HasEdits(&edits), S_OK);
    return edits != VARIANT_FALSE;
  }
  static int Count(const com::Ref<IHostFeatureClass>& features) {
    // Starts at -1, so that a call that fails isn't taken for an empty class.
    int32_t count = -1;
    EXPECT_EQ(features->FeatureCount(nullptr, &count), S_OK);
    return count;
  }
  int Rows() { return Count(streets); }

  ui::Driver driver;
  // Made before the editor and destroyed after it, because members follow the order in which they
  // stand. The constructor adds this class to the map.
  com::Ref<IHostFeatureClass> streets = NewStreets(com::testing::CaseFolder() / u"town.gdb");
  MapEditor editor;
};

TEST_F(MapEditorTest, OfSelectedFeaturesTheNearestVertexMoves) {
  // At gives pixels, so 500 divided by the pixels of 100 units is the length of five pixels on the
  // map. If 100 units take 500 pixels, near is 61.
  const double near = 60 + 500.0 / (At(100, 0).x - At(0, 0).x);  // five pixels beside that of the street
  com::Ref<IHostFeature> street, lane;
  com::Ref<IHostGeometry> shape;
  ASSERT_EQ(streets->GetFeature(1, street.Out()), S_OK);
  ASSERT_EQ(street->get_ShapeCopy(shape.Out()), S_OK);
  const auto corner = New<IHostPoint>(CLSID_HostPoint);
  corner->PutCoords(near, 10);
  // Works on a copy of the street's shape and moves its vertex 1, so the lane differs from the
  // street in this corner alone.
  ASSERT_EQ(shape.As<IHostPointCollection>()->UpdatePoint(1, corner), S_OK);
  ASSERT_EQ(streets->CreateFeature(lane.Out()), S_OK);
  ASSERT_EQ(lane->putref_Shape(shape), S_OK);
  ASSERT_EQ(lane->Store(), S_OK);
  const auto drag = [this](ui::Point from, ui::Point to) {
    driver.Press(editor.mapWindow(), from);
    driver.MoveTo(editor.mapWindow(), to);
    driver.Release();
  };
  Use([&] {
    Choose(u"D", u"Start Editing");
    Press(u"&Select Features");
    // The box goes round both lines, so both are selected when the vertex is grabbed.
    drag(At(1, 45), At(99, 1));
    Press(u"&Move Vertices");
    // Begins right on the lane's corner. That of the street is five pixels away, near enough to be
    // taken by mistake if the first vertex within reach were used.
    drag(At(near, 10), At(30, 40));
  });
  const auto cornerOf = [&](int32_t id) {
    com::Ref<IHostFeature> feature;
    com::Ref<IHostPoint> at;
    double x = 0;
    EXPECT_EQ(streets->GetFeature(id, feature.Out()), S_OK);
    EXPECT_EQ(feature->get_ShapeCopy(shape.Out()), S_OK);
    EXPECT_EQ(shape.As<IHostPointCollection>()->get_Point(1, at.Out()), S_OK);
    at->get_X(&x);
    return x;
  };
  // The street must be untouched to the last digit. The lane's corner comes from a pixel and so
  // may be off by a little.
  EXPECT_EQ(cornerOf(1), 60);
  EXPECT_NEAR(cornerOf(2), 30, 1);
}

// A hand that goes on over the edge must not zoom out, or select what isn't in sight.
TEST_F(MapEditorTest, BoxesEndWithTheMap) {
  Use([this] {
    Press(u"&Zoom");
    const int before = At(100, 0).x - At(0, 0).x;
    const ui::Rect map = ui::GetClientRect(editor.mapWindow());
    driver.Press(editor.mapWindow(), At(50, 25));
    // Starts near the middle and ends three map widths beyond the right edge. Taken as it is, the
    // box would be about 3.5 maps wide and the map would shrink; cut at the edge, it is about half
    // a map wide and enlarges it.
    driver.MoveTo(editor.mapWindow(), {map.right + 3 * map.Width(), map.bottom});
    driver.Release();
    EXPECT_GT(At(100, 0).x - At(0, 0).x, before);
  });
}

TEST_F(MapEditorTest, VerticesMoveOnlyWhenDraggedToTheEnd) {
  Use([this] {
    Choose(u"D", u"Start Editing");
    Press(u"&Select Features");
    driver.Click(editor.mapWindow(), At(60, 10));
    Press(u"&Move Vertices");
    // A click a few pixels beside the vertex is no drag, so the vertex doesn't jump to the pointer
    // and nothing is stored.
    driver.Click(editor.mapWindow(), At(60, 10) + ui::Point{3, 2});
    EXPECT_FALSE(HasEdits());
    driver.Press(editor.mapWindow(), At(60, 10));
    driver.MoveTo(editor.mapWindow(), At(30, 40));
    // The other button in the middle of a drag must not store the vertex; that is left to the
    // release of the first one.
    driver.RightClick(editor.mapWindow(), At(30, 40));
    EXPECT_FALSE(HasEdits());
    driver.Release();
    EXPECT_TRUE(HasEdits());
  });
}

TEST_F(MapEditorTest, ALineFollowsADraggedVertex) {
  const ui::HWND map = editor.mapWindow();
  Use([&] {
    Choose(u"D", u"Start Editing");
    Press(u"&Select Features");
    driver.Click(map, At(60, 10));
    Press(u"&Move Vertices");
    // The first round presses at (70, 30), where the street has no vertex, as it passes x = 70 at
    // y = 20: the picture must stay the same. The second grabs the vertex, and a line must follow
    // the pointer.
    for (const bool isVertex : {false, true}) {
      driver.Press(map, isVertex ? At(60, 10) : At(70, 30));
      const std::vector<uint32_t> before = PictureOf(map);
      driver.MoveTo(map, At(40, 40));
      driver.Picture("dragged_vertex");
      EXPECT_EQ(PictureOf(map) != before, isVertex);
      driver.Release();
    }
    driver.Idle();
    const std::vector<uint32_t> moved = PictureOf(map);
    // Has the whole map painted again. If the drag had left traces on the screen, this picture
    // would differ from the one before.
    ui::InvalidateRect(map, nullptr, false);
    driver.Idle();
    EXPECT_TRUE(PictureOf(map) == moved);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

TEST_F(MapEditorTest, DrawsUndoesAndKeepsOnlyWhatIsSaved) {
  Use([this] {
    driver.Idle();
    // Kept for the end: after the session is closed without saving, the map must look like this
    // again, pixel by pixel.
    const std::vector<uint32_t> before = PictureOf(editor.mapWindow());
    Choose(u"D", u"Start Editing");
    ASSERT_TRUE(editor.application().editor().editing());
    Press(u"&Draw Features");
    EXPECT_EQ(editor.statusBar().text(),
              u"Draw in 'Streets': a click adds a corner, a double click or F2 finishes");
    // Four pixels to the right of a place without vertices, so this corner is a new one. The next
    // click is three pixels off the street's vertex and has to find it.
    driver.Click(editor.mapWindow(), At(10, 40) + ui::Point{4, 0});
    driver.Click(editor.mapWindow(), At(60, 10) + ui::Point{3, 3});  // snaps to the vertex there
    driver.KeyDown(ui::VK_F2);
    driver.KeyUp(ui::VK_F2);
    EXPECT_EQ(Rows(), 2);
    com::Ref<IHostFeature> drawn;
    com::Ref<IHostGeometry> shape;
    com::Ref<IHostPoint> end;
    double x = 0, y = 0;
    ASSERT_EQ(streets->GetFeature(2, drawn.Out()), S_OK);
    drawn->get_Shape(shape.Out());
    shape.As<IHostPolyline>()->get_ToPoint(end.Out());
    end->QueryCoords(&x, &y);
    // Compared exactly: a snapped corner takes over the coordinates of the vertex, while one
    // computed from a pixel would be a fraction off.
    EXPECT_EQ(std::pair(x, y), std::pair(60.0, 10.0));
    driver.Picture("drawn_line");

    // The steps count rows: 2 with the new street, 1 after the undo, 2 after the redo, and still 2
    // after Ctrl+Shift+Z.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 1);
    driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 2);
    driver.Key('Z', {ui::VK_CONTROL, ui::VK_SHIFT});
    EXPECT_EQ(Rows(), 2) << "who means Redo doesn't undo";
    Choose(u"D", u"Stop Editing", ui::IDNO);
    driver.Advance(1000);
    EXPECT_EQ(Rows(), 1);
    driver.Idle();
    EXPECT_EQ(PictureOf(editor.mapWindow()), before);
    EXPECT_FALSE(editor.application().parts().tool.tool());  // it can't draw outside a session
  });
}

TEST_F(MapEditorTest, AnUnfinishedLineIsNotDroppedWithoutAQuestion) {
  Use([this] {
    Choose(u"D", u"Start Editing");
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 20));
    driver.Click(editor.mapWindow(), At(40, 20));
    // Here the question is about the unfinished line. No keeps both the session and the line, so
    // F2 can still store it, which makes 2 rows.
    Choose(u"D", u"Stop Editing", ui::IDNO);
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Rows(), 2);
    driver.Click(editor.mapWindow(), At(10, 30));  // one corner is no loss
    // One answer is enough: the single corner raises no question of its own, and Yes saves the
    // street that was stored before.
    Choose(u"D", u"Stop Editing", ui::IDYES);
    EXPECT_FALSE(editor.application().editor().editing());
    EXPECT_EQ(Rows(), 2);
  });
}

// One order for corners and stored steps.
TEST_F(MapEditorTest, WhileOneDrawsUndoAndRedoTakeCorners) {
  Use([this] {
    HostEditor& session = editor.application().editor();
    // The number of corners in the sketch. Without a drawing there is no geometry, points is null
    // and the count stays 0.
    const auto corners = [&] {
      com::Ref<IHostGeometry> shape;
      int32_t count = 0;
      session.sketch().get_Geometry(shape.Out());
      if (const auto points = shape.As<IHostPointCollection>()) points->get_PointCount(&count);
      return count;
    };
    // Stores a feature past the sketch, as one operation. Its step takes its place between the
    // corners drawn before and after it, and undo has to meet it there.
    const auto storeInAForm = [&] {
      com::Ref<IHostFeature> street;
      EXPECT_EQ(session.StartOperation(), S_OK);
      EXPECT_EQ(streets->CreateFeature(street.Out()), S_OK);
      EXPECT_EQ(street->Store(), S_OK);
      EXPECT_EQ(session.StopOperation(nullptr), S_OK);
    };
    const auto undo = [this] { driver.Key('Z', {ui::VK_CONTROL}); };
    const auto redo = [this] { driver.Key('Y', {ui::VK_CONTROL}); };
    // Returns the click instead of making it. At is worked out when the step runs, so a map that
    // has moved since doesn't matter; x and y are copied because the arguments are gone by then.
    const auto draw = [this](double x, double y) {
      return [=, this] { driver.Click(editor.mapWindow(), At(x, y)); };
    };
    Choose(u"D", u"Start Editing");
    DrawStreet();
    // Each entry gives what is done and what must hold right after it. The first undo takes back
    // the street drawn above, from 2 rows to 1. While corners are there, redo brings back corners
    // and not that street; once Escape has dropped them, it comes back. After saving, corners can
    // still be undone, but rows can't: at the end 4 rows become 3 and a second undo leaves 3.
    const struct {
      const char* what;
      std::function<void()> does;
      int corners, rows;
    } steps[] = {
        {"the stored street", undo, 0, 1},
        {"a corner", draw(10, 20), 1, 1},
        {"a corner", draw(40, 20), 2, 1},
        {"a corner", draw(40, 30), 3, 1},
        {"back to the first corner", draw(10, 20), 4, 1},
        {"the last corner", undo, 3, 1},
        {"the corner before", undo, 2, 1},
        {"the corner comes back", redo, 3, 1},
        {"by the menu", [this] { Choose(u"E", u"Redo Corner"); }, 4, 1},
        {"no street comes beside the corners", redo, 4, 1},
        {"by the menu", [this] { Choose(u"E", u"Undo Corner"); }, 3, 1},
        {"another corner", draw(20, 40), 4, 1},
        {"ends the redo", redo, 4, 1},
        {"is given up", [this] { driver.Key(ui::VK_ESCAPE); }, 0, 1},
        {"the street comes back", redo, 0, 2},
        {"a corner", draw(10, 20), 1, 2},
        {"a corner", draw(40, 20), 2, 2},
        {"a step in a form", storeInAForm, 2, 3},
        {"a corner", draw(40, 30), 3, 3},
        {"the corner", undo, 2, 3},
        {"the step", undo, 2, 2},
        {"the older corner", undo, 1, 2},
        {"the first corner", undo, 0, 2},
        {"the street", undo, 0, 1},
        {"the street comes back", redo, 0, 2},
        {"the first corner", redo, 1, 2},
        {"the second corner", redo, 2, 2},
        {"the step", redo, 2, 3},
        {"the last corner", redo, 3, 3},
        {"saving", [&] { EXPECT_EQ(session.SaveEdits(), S_OK); }, 3, 3},
        {"the last corner", undo, 2, 3},
        {"the corner comes back", redo, 3, 3},
        {"finished", [this] { driver.Key(ui::VK_F2); }, 0, 4},
        {"nothing", redo, 0, 4},
        {"the feature", undo, 0, 3},
        {"nothing", undo, 0, 3},
        {"the feature comes back", redo, 0, 4},
    };
    for (const auto& step : steps) {
      SCOPED_TRACE("step " + std::to_string(&step - steps) + ", " + step.what);
      // Every step starts from what the one before has left, so entries can't be moved or dropped
      // without new numbers in those that follow.
      step.does();
      EXPECT_EQ(corners(), step.corners);
      EXPECT_EQ(Rows(), step.rows);
    }
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

TEST_F(MapEditorTest, SavingTheMapSavesTheEditsIfOneWants) {
  const os::Path file = com::testing::CaseFolder() / u"town.bwmap";
  Use([&] {
    Choose(u"D", u"Start Editing");
    DrawStreet();
    // Cancel at the question about the edits stops the whole command: no file name is asked for,
    // and the answers below are met by the second Ctrl+S.
    driver.Answer(ui::IDCANCEL);
    driver.Key('S', {ui::VK_CONTROL});
    // No leaves the edits unsaved but still saves the map, which has no file yet and so asks for
    // one.
    driver.Answer(ui::IDNO).AnswerFile(file.text());
    driver.Key('S', {ui::VK_CONTROL});
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_TRUE(os::FileExists(file));
    EXPECT_TRUE(HasEdits());
    // Saving the map alone leaves the undo steps in place: the drawn street goes, and the redo
    // brings it back for the next part.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 1);
    driver.Key('Y', {ui::VK_CONTROL});

    // The map has a file by now, so the question about the edits is the sole one.
    driver.Answer(ui::IDYES);
    driver.Key('S', {ui::VK_CONTROL});
    EXPECT_FALSE(HasEdits());
    // Given without an answer, because nothing unsaved is left to ask about.
    Choose(u"D", u"Stop Editing");
    EXPECT_EQ(Rows(), 2);
  });
}

// Those of one name are told apart, and one's own is proposed for editing.
TEST_F(MapEditorTest, ColleaguesCopiesLieOnTheMap) {
  const os::Path folder = com::testing::CaseFolder();
  com::Ref<IHostWorkspace> own, edited;
  ASSERT_TRUE(os::CreateFolder(folder / u"anna").ok());
  // Both copies are called Streets like one's own. The first also has the file name town, so its
  // folder tells it apart; the second is told apart by its file, berta.
  for (const auto& [file, called] : {std::pair{folder / u"anna/town.gdb", u"Streets (anna)"},
                                     {folder / u"anna/berta.gdb", u"Streets (berta)"}}) {
    com::Ref<IHostName> data;
    com::Ref<IHostLayer> layer;
    String name;
    ASSERT_EQ(NewStreets(file).As<IHostDataset>()->GetFullName(data.Out()), S_OK);
    ASSERT_EQ(editor.AddData(data), S_OK);
    // A layer that was just added lies on top of others of its kind, at place 0.
    ASSERT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
    ASSERT_EQ(layer->get_Name(name.Out()), S_OK);
    EXPECT_EQ(name, std::u16string_view(called));
  }
  ASSERT_EQ(editor.application().document().Save(folder / u"map.bwmap"), S_OK);
  Use([&] {
    // Three levels, each queued before what opens it: Alt+D opens the menu, the click on the item
    // opens the choice of a workspace, and the keys make that choice. The steps run from the
    // outside in.
    driver.Next([&] {
      driver.Next([&] {
        for (const ui::UINT key : {ui::VK_DOWN, ui::VK_RETURN}) driver.Key(key);
      });
      driver.ClickMenuItem(u"Start Editing");
    });
    driver.Key('D', {ui::VK_MENU});
  });
  ASSERT_EQ(streets.As<IHostDataset>()->GetWorkspace(own.Out()), S_OK);
  ASSERT_EQ(editor.application().editor().get_EditWorkspace(edited.Out()), S_OK);
  // Compares the identity of the objects, not the pointers, which may belong to different
  // interfaces.
  EXPECT_TRUE(com::SameObject(edited, own));
}

// A colleague's data lie on top.
TEST_F(MapEditorTest, AMapIsSavedBesideTheDataThatAreEdited) {
  com::Ref<IHostName> name;
  com::Ref<IHostWorkspace> own;
  const auto theirs = NewStreets(com::testing::CaseFolder() / u"village.gdb");
  ASSERT_EQ(theirs.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  ASSERT_EQ(streets.As<IHostDataset>()->GetWorkspace(own.Out()), S_OK);
  // Started directly with a given workspace, so nobody is asked which one to edit.
  ASSERT_EQ(editor.application().editor().StartEditing(own), S_OK);
  Use([&] {
    driver.Next([&] {
      // The name comes from town.gdb, the workspace in the session, although a layer of
      // village.gdb lies above it.
      EXPECT_EQ(driver.Text(ui::kFileName), u"town.bwmap");
      driver.Click(ui::IDCANCEL);
    });
    driver.Key('S', {ui::VK_CONTROL});
  });
}

TEST_F(MapEditorTest, WhoCancelsOneQuestionKeepsAll) {
  const os::Path other = com::testing::CaseFolder() / u"other.bwmap", notes = other.Folder() / u"notes.bwmap";
  ASSERT_EQ(editor.application().document().Save(other), S_OK);
  // Has the ending of a map but not its content, so the check must look into the file.
  ASSERT_TRUE(os::WriteFile(notes, "Bring the tripod").ok());
  // The Save above left nothing to ask about the map; now New and Open have two questions, on the
  // edits and on the map.
  editor.application().document().SetDirty();
  Use([&] {
    Choose(u"D", u"Start Editing");
    DrawStreet();
    // No to saving the edits, then Cancel at the map. The No must not be carried out before the
    // second answer is known, or the drawn street would be lost.
    driver.Answer(ui::IDNO).Answer(ui::IDCANCEL);
    driver.Key('N', {ui::VK_CONTROL});
    // An empty name stands for a file dialog that was cancelled. No question may come before it,
    // since none is answered here.
    driver.AnswerFile(u"");
    driver.Key('O', {ui::VK_CONTROL});
    // What can't be opened is reported straight after the choice of the file. No answers about
    // edits or map are queued, because nothing has to be given up yet.
    driver.AnswerFile(notes.text()).Next([this] {
      EXPECT_EQ(driver.Text(), u"'notes.bwmap' is not a map document.");
      driver.Click(ui::IDOK);
    });
    driver.Key('O', {ui::VK_CONTROL});
    driver.AnswerFile((notes.Folder() / u"town.gdb").text()).Next([this] {
      EXPECT_EQ(driver.Text(), u"'town.gdb' is not a map document.");
      driver.Click(ui::IDOK);
    });
    driver.Key('O', {ui::VK_CONTROL});
    // With a file that can be opened, both questions follow the choice, and Cancel at the second
    // again keeps the document and its edits.
    driver.AnswerFile(other.text()).Answer(ui::IDNO).Answer(ui::IDCANCEL);
    driver.Key('O', {ui::VK_CONTROL});
    // Shows that the questions came in the expected number: an answer nobody asked for would still
    // be queued.
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_TRUE(HasEdits());
    EXPECT_EQ(Rows(), 2);
    // Two times No lets everything go: the session is over and the drawn street is gone, from 2
    // rows to 1.
    driver.Answer(ui::IDNO).Answer(ui::IDNO);
    driver.Key('N', {ui::VK_CONTROL});
    EXPECT_FALSE(editor.application().editor().editing());
    EXPECT_EQ(Rows(), 1);
  });
}

TEST_F(MapEditorTest, AnotherProgramsChangesAreReplacedOnlyOnDemand) {
  const os::Path file = com::testing::CaseFolder() / u"town.bwmap";
  MapDocument& document = editor.application().document();
  std::string content;
  ASSERT_EQ(document.Save(file), S_OK);
  // Plays the other program: the file changes behind the document, which still believes that it
  // holds what was saved.
  ASSERT_TRUE(os::WriteFile(file, "theirs").ok());
  document.SetDirty();
  Use([&] {
    driver.Next([this] {
      EXPECT_TRUE(driver.Text().starts_with(u"Another program has changed this document"));
      // Return presses the default button, which has to be the one that leaves the other program's
      // file as it is.
      driver.Key(ui::VK_RETURN);
    });
    driver.Key('S', {ui::VK_CONTROL});
    EXPECT_TRUE(os::ReadFile(file, &content).ok());
    EXPECT_EQ(content, "theirs");
    EXPECT_TRUE(document.IsDirty());

    // His edits are saved all the same: he has said so.
    Choose(u"D", u"Start Editing");
    DrawStreet();
    // The answers are Yes to the edits, Yes to the map and No to replacing the changed file. The
    // last one stops New, but by then the edits are saved.
    driver.Answer(ui::IDYES).Answer(ui::IDYES).Answer(ui::IDNO);
    driver.Key('N', {ui::VK_CONTROL});
    EXPECT_FALSE(HasEdits());
    EXPECT_EQ(Rows(), 2);

    // Yes replaces the file. From then on the document knows its state, which the second Ctrl+S
    // checks by finding nothing to ask.
    driver.Answer(ui::IDYES);
    driver.Key('S', {ui::VK_CONTROL});
    driver.Key('S', {ui::VK_CONTROL});  // no question any more
    EXPECT_EQ(driver.StepsLeft(), 0u);
  });
  // The file that held "theirs" is a map document again.
  EXPECT_EQ(MapDocument::Check(file), S_OK);
}

TEST_F(MapEditorTest, AFeatureThatTwoLayersShowIsSelectedOnce) {
  com::Ref<IHostName> name;
  ASSERT_EQ(streets.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  // Adds the same class a second time, so the click below meets the street in two layers.
  ASSERT_EQ(editor.AddData(name), S_OK);
  Use([this] {
    Choose(u"D", u"Start Editing");
    Press(u"&Select Features");
    driver.Click(editor.mapWindow(), At(30, 5));
  });
  HostEditor& session = editor.application().editor();
  com::Ref<IHostEnumFeature> features;
  com::Ref<IHostFeature> feature;
  int32_t count = 0;
  // Counted in the session, which joins the layers: one in each, but the same row, so 1 and not 2.
  // The enumeration must agree and end after the first.
  EXPECT_EQ(session.get_SelectionCount(&count), S_OK);
  EXPECT_EQ(count, 1);
  ASSERT_EQ(session.get_SelectedFeatures(features.Out()), S_OK);
  EXPECT_EQ(features->Next(feature.Out()), S_OK);
  EXPECT_EQ(features->Next(feature.Out()), S_FALSE);
}

TEST_F(MapEditorTest, AreasAreAddedBelowWhatTheyWouldHide) {
  const auto workspace = geodb::testing::NewWorkspace();
  std::u16string shown;
  // Added in this order on top of a map with Streets. Plots goes below the lines, because a filled
  // area would cover them; Trees goes above, as points hide little. Place 0 is the uppermost.
  for (const auto& [title, type] :
       {std::pair{u"Plots", hostGeometryPolygon}, {u"Trees", hostGeometryPoint}}) {
    com::Ref<IHostName> name;
    ASSERT_EQ(geodb::testing::NewTable(workspace, title, type).As<IHostDataset>()->GetFullName(name.Out()),
              S_OK);
    ASSERT_EQ(editor.AddData(name), S_OK);
  }
  com::Ref<IHostLayer> layer;
  for (int i = 0; i < 3; ++i) {
    com::String title;
    ASSERT_EQ(editor.application().document().map()->get_Layer(i, layer.Out()), S_OK);
    layer->get_Name(title.Out());
    shown += title.str() + u" ";
  }
  EXPECT_EQ(shown, u"Trees Streets Plots ");
}

TEST_F(MapEditorTest, ALayerWithoutItsTableKeepsNobodyFromTheOthers) {
  const auto lanes = NewStreets(com::testing::CaseFolder() / u"lanes.gdb");
  com::Ref<IHostName> name;
  com::Ref<IHostLayer> below;
  com::Ref<IHostSelectionSet> selected;
  int32_t count = 0;
  ASSERT_EQ(lanes.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  // Deletes the table after its layer is on the map, so the upper layer stays there with nothing
  // behind it.
  ASSERT_EQ(lanes.As<IHostDataset>()->Delete(), S_OK);
  Use([this] {
    Press(u"&Select Features");
    driver.Click(editor.mapWindow(), At(30, 5));
  });
  // The status bar tells which layer failed, while the click goes on to the next one.
  EXPECT_NE(editor.statusBar().text().find(u"Streets"), std::u16string::npos);
  // Place 1 is the intact layer below the broken one; it must have selected its street all the
  // same.
  ASSERT_EQ(editor.application().document().map()->get_Layer(1, below.Out()), S_OK);
  ASSERT_EQ(below.As<IHostRenderedFeatureLayer>()->get_SelectionSet(selected.Out()), S_OK);
  ASSERT_TRUE(selected);
  EXPECT_EQ(selected->get_Count(&count), S_OK);
  EXPECT_EQ(count, 1);
}

// With a tree, Del took the plot below it.
TEST_F(MapEditorTest, AClickSelectsInTheUppermostLayerOnly) {
  // A second workspace with the same street in the same place, so that each click hits both
  // layers.
  const auto lanes = NewStreets(com::testing::CaseFolder() / u"lanes.gdb");
  com::Ref<IHostName> name;
  com::Ref<IHostWorkspace> own;
  ASSERT_EQ(streets.As<IHostDataset>()->GetWorkspace(own.Out()), S_OK);
  ASSERT_EQ(lanes.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  // The number of features selected in the layer at this place. A layer may have no selection set,
  // which counts as 0.
  const auto selected = [&](int place) {
    com::Ref<IHostLayer> layer;
    com::Ref<IHostSelectionSet> set;
    int32_t count = 0;
    EXPECT_EQ(editor.application().document().map()->get_Layer(place, layer.Out()), S_OK);
    EXPECT_EQ(layer.As<IHostRenderedFeatureLayer>()->get_SelectionSet(set.Out()), S_OK);
    if (set) set->get_Count(&count);
    return count;
  };
  Use([&] {
    Press(u"&Select Features");
    driver.Press(editor.mapWindow(), At(1, 45));
    driver.MoveTo(editor.mapWindow(), At(99, 1));
    driver.Release();
    EXPECT_EQ(selected(0) + selected(1), 2) << "a box takes all";
    driver.Click(editor.mapWindow(), At(30, 5));
    EXPECT_EQ(selected(0), 1);
    EXPECT_EQ(selected(1), 0);
    // The session is for the lower layer's workspace. The upper one can't be edited now, so the
    // same click has to go through it.
    ASSERT_EQ(editor.application().editor().StartEditing(own), S_OK);
    driver.Advance(1000);
    driver.Click(editor.mapWindow(), At(30, 5));
    EXPECT_EQ(selected(0), 0) << "what isn't edited covers nothing";
    EXPECT_EQ(selected(1), 1);
  });
}

// Beside its middle, too: Del took the plot.
TEST_F(MapEditorTest, AClickOnItsSymbolSelectsAPoint) {
  const auto trees = geodb::testing::NewTable(geodb::testing::NewWorkspace(), u"Trees", hostGeometryPoint)
                         .As<IHostFeatureClass>();
  com::Ref<IHostName> name;
  com::Ref<IHostLayer> layer;
  com::Ref<IHostFeatureRenderer> renderer;
  com::Ref<IHostSymbol> symbol;
  // The width of one pixel in map units, taken from the pixels between x = 30 and x = 31.
  const double pixel = 1.0 / (At(31, 5).x - At(30, 5).x);
  // The first tree is where the clicks are aimed, the second five pixels to its left.
  for (const double x : {30.0, 30 - 5 * pixel}) {
    com::Ref<IHostFeature> tree;
    ASSERT_EQ(trees->CreateFeature(tree.Out()), S_OK);
    ASSERT_EQ(tree->putref_Shape(geodb::testing::NewPoint(x, 5)), S_OK);
    ASSERT_EQ(tree->Store(), S_OK);
  }
  ASSERT_EQ(trees.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  ASSERT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
  const auto shown = layer.As<IHostRenderedFeatureLayer>();
  ASSERT_EQ(shown->get_Renderer(renderer.Out()), S_OK);
  // The symbol that the renderer draws with, not a copy, so the new size below changes what a
  // click can hit.
  ASSERT_EQ(renderer->get_SymbolByFeature(nullptr, symbol.Out()), S_OK);
  // Clicks the given number of pixels to the right of the first tree and counts what the layer has
  // selected then.
  const auto selected = [&](int aside) {
    com::Ref<IHostSelectionSet> set;
    int32_t count = 0;
    driver.Click(editor.mapWindow(), At(30, 5) + ui::Point{aside, 0});
    EXPECT_EQ(shown->get_SelectionSet(set.Out()), S_OK);
    if (set) set->get_Count(&count);
    return count;
  };
  Use([&] {
    Press(u"&Select Features");
    // With the symbol as it comes, seven pixels are outside; the larger symbol must make the same
    // click a hit.
    EXPECT_EQ(selected(7), 0);
    EXPECT_EQ(symbol.As<IHostMarkerSymbol>()->put_Size(12), S_OK);  // 16 pixels
    EXPECT_EQ(selected(7), 1);
    // A symbol 16 pixels wide reaches 8 to each side: 7 is on it, 10 is not.
    EXPECT_EQ(selected(10), 0);
    // Both symbols cover this pixel, since the second tree is 5 pixels away and 5 is less than 8.
    // Still one tree is selected.
    EXPECT_EQ(selected(0), 1) << "and the tree beside it";
  });
}

TEST_F(MapEditorTest, WhatAHiddenLayerHadSelectedStays) {
  com::Ref<IHostLayer> layer;
  ASSERT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
  Use([&] {
    Choose(u"D", u"Start Editing");
    Press(u"&Select Features");
    driver.Click(editor.mapWindow(), At(30, 5));
    // Hidden with its street still selected. Del must leave alone what nobody can see.
    layer->put_Visible(VARIANT_FALSE);
    driver.Key(ui::VK_DELETE);
    EXPECT_EQ(Rows(), 1);
    // Above the street, whose highest point is y = 50, so the click hits nothing. It has to empty
    // the selection of the hidden layer too; the last Del would otherwise delete the street once
    // it is shown again.
    driver.Click(editor.mapWindow(), At(30, 60));  // lets go of it
    layer->put_Visible(VARIANT_TRUE);
    driver.Key(ui::VK_DELETE);
    EXPECT_EQ(Rows(), 1);
  });
}

TEST_F(MapEditorTest, OnlyOnTheMapDelDeletesFeatures) {
  ui::Window notes;  // docked
  notes.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = editor.hwnd()});
  ASSERT_EQ(editor.AddPane(u"Notes", static_cast<int32_t>(notes.hwnd()), hostPaneRight, nullptr), S_OK);
  Use([&] {
    Choose(u"D", u"Start Editing");
    Press(u"&Select Features");
    driver.Click(editor.mapWindow(), At(30, 5));
    // The window has the selection on the map in no way to do with it: with the focus here, Del
    // belongs to the notes.
    ui::SetFocus(notes.hwnd());
    driver.Key(ui::VK_DELETE);
    EXPECT_EQ(Rows(), 1);
    ui::SetFocus(editor.mapWindow());
    driver.Key(ui::VK_DELETE);
    EXPECT_EQ(Rows(), 0);
    EXPECT_EQ(editor.statusBar().text(), u"Features deleted: 1");
    int32_t selected = -1;
    EXPECT_EQ(editor.application().editor().get_SelectionCount(&selected), S_OK);
    // The deleted feature must leave the selection as well, or the next command would work on a
    // row that is gone.
    EXPECT_EQ(selected, 0) << "nothing is left for commands";
  });
  // Removed here because notes ends with the test body, before the fixture stops the editor.
  EXPECT_EQ(editor.RemovePane(static_cast<int32_t>(notes.hwnd())), S_OK);
}

// Another program at a shared workspace. It moves the street each time it is told to, and saves.
class Colleague {
 public:
  explicit Colleague(const os::Path& file) {
    // One pipe carries the order to work, the other the report that it is done. The child serves
    // orders one by one until a move fails, and leaves by _exit, so that nothing of the test it
    // was copied from is torn down in it.
    int go[2], done[2];
    EXPECT_EQ(::pipe(go) + ::pipe(done), 0);
    id_ = ::fork();
    if (id_ == 0) {
      char byte = 0;
      while (::read(go[0], &byte, 1) == 1 && MoveStreet(file) && ::write(done[1], "x", 1) == 1) {
      }
      ::_exit(0);
    }
    ::close(go[0]);
    ::close(done[1]);
    go_ = go[1];
    done_ = done[0];
  }
  // The child holds its own copy of the pipe's writing end, so closing ours wouldn't end its read;
  // it is killed instead. waitpid then clears it away.
  ~Colleague() {
    ::kill(id_, SIGKILL);
    ::waitpid(id_, nullptr, 0);
    ::close(go_);
    ::close(done_);
  }
  // Returns when the child has saved, so the test can rely on the change from then on. If the move
  // failed, the child has ended, nobody holds the writing end any more, and the read gives 0 bytes
  // and so false.
  bool Work() {
    char byte = 0;
    return ::write(go_, "x", 1) == 1 && ::read(done_, &byte, 1) == 1;
  }

 private:
  // Opens the workspace afresh each time and raises the first vertex by 10: from (0, 0) to (0,
  // 10), then to (0, 20). Each picture taken after it thus has something new to show.
  static bool MoveStreet(const os::Path& file) {
    com::Ref<IHostWorkspace> workspace;
    com::Ref<IHostFeatureClass> streets;
    com::Ref<IHostFeature> street;
    com::Ref<IHostGeometry> shape;
    com::Ref<IHostPoint> end;
    double x = 0, y = 0;
    New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
        ->Open(String(file.text()).get(), nullptr, workspace.Out());
    const auto session = workspace.As<IHostWorkspaceEdit>();
    if (!session || session->StartEditing(VARIANT_TRUE) != S_OK) return false;
    workspace.As<IHostFeatureWorkspace>()->OpenFeatureClass(String(u"Streets").get(), streets.Out());
    if (!streets || streets->GetFeature(1, street.Out()) != S_OK) return false;
    street->get_ShapeCopy(shape.Out());
    const auto points = shape.As<IHostPointCollection>();
    points->get_Point(0, end.Out());
    end->QueryCoords(&x, &y);
    end->PutCoords(x, y + 10);
    // The chain stops at the first call that fails. The shape is put and stored inside an
    // operation, and StopEditing with VARIANT_TRUE saves it for others to read.
    return points->UpdatePoint(0, end) == S_OK && session->StartEditOperation() == S_OK &&
           street->putref_Shape(shape) == S_OK && street->Store() == S_OK &&
           session->StopEditOperation() == S_OK && session->StopEditing(VARIANT_TRUE) == S_OK;
  }
  pid_t id_ = -1;
  int go_ = -1, done_ = -1;
};

// A map on a workspace that another process edits as well. The class is registered as versioned
// before the editor starts and shows it.
struct SharedMap : ::testing::Test {
  SharedMap() {
    com::Ref<IHostName> name;
    EXPECT_EQ(streets.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
    EXPECT_EQ(editor.Start(), S_OK);
    EXPECT_EQ(streets.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(streets.As<IHostDataset>()->GetWorkspace(workspace.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
  }
  ~SharedMap() override { editor.Stop(); }

  // The order of these members counts: file is needed by the two that follow, and the colleague
  // forks off before the driver, the workspace and the editor exist in this process.
  const os::Path file = com::testing::CaseFolder() / u"shared.gdb";
  Colleague colleague{file};  // before anything is open that both would have
  ui::Driver driver;
  com::Ref<IHostFeatureClass> streets = NewStreets(file, CLSID_HostServerWorkspaceFactory);
  com::Ref<IHostWorkspace> workspace;
  MapEditor editor;
};

TEST_F(SharedMap, ShowsWhatOthersHaveSaved) {
  HostEditor& session = editor.application().editor();
  com::Ref<IHostFeature> own;
  com::Ref<IHostFields> fields;
  com::Ref<IHostObjectClass> gardens;
  ASSERT_EQ(streets->get_Fields(fields.Out()), S_OK);
  // A second class in the same workspace that isn't put on the map, for an edit that draws
  // nothing.
  ASSERT_EQ(workspace.As<IHostFeatureWorkspace>()->CreateFeatureClass(
                String(u"Gardens").get(), fields, nullptr, nullptr, 1, String(u"Shape").get(), nullptr,
                gardens.Out()),
            S_OK);
  ASSERT_EQ(gardens.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  std::vector<uint32_t> picture;
  const auto hasChanged = [&] {
    driver.Idle();
    // exchange stores the new picture and returns the old one; the right side is a reference, read
    // after that, so old and new are compared. Each call thus tells what has changed since the one
    // before.
    return std::exchange(picture, PictureOf(editor.mapWindow())) != picture;
  };
  // The stored picture was empty until now, so this call is true for any map and serves to fill
  // it.
  EXPECT_TRUE(hasChanged());
  ASSERT_TRUE(colleague.Work());
  // The colleague's change isn't fetched while nobody does anything here. It comes with the
  // session that starts next.
  EXPECT_FALSE(hasChanged());
  ASSERT_EQ(session.StartEditing(workspace), S_OK);
  EXPECT_TRUE(hasChanged());

  ASSERT_EQ(session.StartOperation(), S_OK);
  ASSERT_EQ(streets->CreateFeature(own.Out()), S_OK);  // without a shape: nothing to see
  ASSERT_EQ(own->Store(), S_OK);
  ASSERT_EQ(session.StopOperation(String(u"Own").get()), S_OK);
  EXPECT_FALSE(hasChanged());
  ASSERT_TRUE(colleague.Work());
  // Ending the last operation didn't bind the map to news: what was saved after it waits for the
  // next thing that is done.
  EXPECT_FALSE(hasChanged());
  ASSERT_EQ(session.StartOperation(), S_OK);  // with something that isn't on the map
  ASSERT_EQ(gardens.As<IHostFeatureClass>()->CreateFeature(own.Out()), S_OK);
  ASSERT_EQ(own->Store(), S_OK);
  ASSERT_EQ(session.StopOperation(String(u"Own").get()), S_OK);
  EXPECT_TRUE(hasChanged()) << "what is drawn again would show parts of it";
  ASSERT_TRUE(colleague.Work());
  ASSERT_EQ(session.StartOperation(), S_OK);
  // An operation without a change is enough to bring in what was saved before it.
  ASSERT_EQ(session.StopOperation(String(u"Own").get()), S_OK);
  EXPECT_TRUE(hasChanged()) << "he may have done already what was to be done";
  ASSERT_TRUE(colleague.Work());
  driver.Click(editor.mapWindow(), {5, 5});
  EXPECT_TRUE(hasChanged()) << "what is clicked on may be gone";
  ASSERT_TRUE(colleague.Work());
  ASSERT_EQ(session.SaveEdits(), S_OK);
  EXPECT_TRUE(hasChanged());
  ASSERT_TRUE(colleague.Work());
  ASSERT_EQ(session.SaveEdits(), S_OK);  // without edits of one's own
  EXPECT_TRUE(hasChanged());
  ASSERT_EQ(session.StopEditing(VARIANT_TRUE), S_OK);
}

// Who tries something on a copy of the folder must not change the data that all work with.
TEST_F(SharedMap, ACopiedFolderHasDataOfItsOwn) {
  const os::Path copy = file.Folder() / u"copy", document = copy / u"plan.bwmap";
  ASSERT_TRUE(os::CreateFolders(copy).ok());
  // The map is saved beside its data and both are then copied into another folder, under the same
  // names.
  ASSERT_EQ(editor.application().document().Save(file.Folder() / u"plan.bwmap"), S_OK);
  ASSERT_TRUE(os::CopyFile(file.Folder() / u"plan.bwmap", document, false).ok());
  ASSERT_TRUE(os::CopyFile(file, copy / u"shared.gdb", false).ok());
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  com::Ref<IHostLayer> layer;
  com::Ref<IHostName> source;
  com::Ref<IHostWorkspaceName> place;
  String path;
  ASSERT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
  // Goes from the layer to its data source and from there to the workspace's path. It must be the
  // file in the copy, although the original still exists and could be opened.
  ASSERT_EQ(layer.As<IHostDataLayer>()->get_DataSourceName(source.Out()), S_OK);
  ASSERT_EQ(source.As<IHostDatasetName>()->get_WorkspaceName(place.Out()), S_OK);
  place->get_PathName(path.Out());
  EXPECT_EQ(path, (copy / u"shared.gdb").text());
}

TEST_F(SharedMap, RowsThatOthersHaveSavedAreReplacedOnlyOnDemand) {
  HostEditor& session = editor.application().editor();
  com::Ref<IHostFeature> street;
  int32_t count = -1;
  ASSERT_EQ(session.StartEditing(workspace), S_OK);
  ASSERT_EQ(session.StartOperation(), S_OK);
  ASSERT_EQ(streets->GetFeature(1, street.Out()), S_OK);
  // Deletes here the row that the colleague moves next, so that both have changed it when the
  // session is saved.
  ASSERT_EQ(street->Delete(), S_OK);
  ASSERT_EQ(session.StopOperation(String(u"Delete").get()), S_OK);
  street.Reset();
  ASSERT_TRUE(colleague.Work());
  // Opens the menu by Alt+D; the steps queued before it choose the item and answer. True means
  // that no edits are left. edits starts as VARIANT_TRUE, so a failed call doesn't pass for a
  // save.
  const auto save = [&] {
    VARIANT_BOOL edits = VARIANT_TRUE;
    driver.Key('D', {ui::VK_MENU});
    session.HasEdits(&edits);
    return edits == VARIANT_FALSE;
  };
  testing::Use(driver, editor, [&] {
    driver.Next([&] { driver.ClickMenuItem(u"Save Edits"); });
    // The first attempt tells of the conflict and keeps the edits. The second one is the demand:
    // it has no question queued and must go through.
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().starts_with(u"Somebody else has changed the same rows"));
      driver.Click(ui::IDOK);
    });
    EXPECT_FALSE(save());
    driver.Next([&] { driver.ClickMenuItem(u"Save Edits"); });
    EXPECT_TRUE(save());
  });
  ASSERT_EQ(session.StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(streets->FeatureCount(nullptr, &count), S_OK);
  // Without saving at the end the count is still 0, so the deletion was really written by the
  // second attempt and has replaced the moved street.
  EXPECT_EQ(count, 0);
}

TEST_F(SharedMap, AVertexIsMovedInWhatOthersHaveSavedMeanwhile) {
  com::Ref<IHostFeature> street;
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostPoint> vertex;
  double y = 0;
  testing::Use(driver, editor, [&] {
    const auto at = [&](double east, double north) { return testing::At(editor, east, north); };
    EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
    testing::Press(driver, editor, u"&Select Features");
    driver.Click(editor.mapWindow(), at(60, 10));
    testing::Press(driver, editor, u"&Move Vertices");
    driver.Press(editor.mapWindow(), at(60, 10));
    driver.MoveTo(editor.mapWindow(), at(60, -10));  // where no snapping reads the street again
    // Saves while the button is held. The street that was read when the drag began is out of date
    // when the vertex is dropped.
    EXPECT_TRUE(colleague.Work());
    driver.Release();
  });
  ASSERT_EQ(editor.application().editor().StopEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(streets->GetFeature(1, street.Out()), S_OK);
  ASSERT_EQ(street->get_Shape(shape.Out()), S_OK);
  const auto vertices = shape.As<IHostPointCollection>();
  ASSERT_EQ(vertices->get_Point(0, vertex.Out()), S_OK);
  vertex->get_Y(&y);
  // Two changes meet in one shape: vertex 0 was raised from 0 to 10 by the colleague and vertex 1
  // lowered from 10 to -10 here. Writing back the shape from the start of the drag would have
  // reset the first to 0.
  EXPECT_EQ(y, 10) << "the colleague's";
  ASSERT_EQ(vertices->get_Point(1, vertex.Out()), S_OK);
  vertex->get_Y(&y);
  EXPECT_NEAR(y, -10, 1);
}

TEST_F(MapEditorTest, AnOpenedDocumentLooksAsItWasSaved) {
  const os::Path file = com::testing::CaseFolder() / u"town.bwmap";
  EXPECT_TRUE(editor.application().document().IsDirty());
  // The layer added by the fixture has made the document dirty; this clears the mark without
  // writing a file.
  editor.application().document().ForgetChanges();
  EXPECT_FALSE(editor.application().document().IsDirty());
  // Changes the view, so that the picture after opening shows whether the extent was saved with
  // the map.
  driver.Wheel(editor.mapWindow(), At(60, 10), 2);
  driver.Idle();
  const std::vector<uint32_t> saved = PictureOf(editor.mapWindow());
  ASSERT_EQ(editor.application().document().Save(file), S_OK);
  ASSERT_EQ(editor.application().document().New(), S_OK);
  driver.Idle();
  // The empty map must look different, or the equal pictures at the end would prove nothing.
  EXPECT_NE(PictureOf(editor.mapWindow()), saved);
  ASSERT_EQ(editor.application().document().Open(file), S_OK);
  driver.Idle();
  EXPECT_EQ(PictureOf(editor.mapWindow()), saved);
  EXPECT_FALSE(editor.application().document().IsDirty());
}

TEST_F(MapEditorTest, AWindowThatAClickOpensLeavesThePlaceInSight) {
  const ui::Rect before = ui::GetClientRect(editor.mapWindow());
  // The height of this place is compared later, to see that the map isn't pushed up or down.
  const ui::Point middle = At(50, 25);
  Press(u"&Identify");
  driver.Click(editor.mapWindow(), At(0, 0));
  driver.Idle();
  const ui::Rect map = ui::GetClientRect(editor.mapWindow());
  // The window with the answers has taken room from the map; without that the next checks would be
  // trivial.
  ASSERT_LT(map.Width(), before.Width());
  // The clicked place must not end up under the new window or at the very edge: at least 30 pixels
  // are left on all sides.
  EXPECT_TRUE(map.Deflate(30).Contains(At(0, 0)));
  EXPECT_EQ(At(50, 25).y, middle.y);
}

// Points in one place may differ by what was rounded.
TEST_F(MapEditorTest, APlaceIsShownWithItsSurroundings) {
  // A single point, a difference of rounding, and half a millimetre if the unit is a metre: all
  // three are to be shown as one place, not blown up to fill the map.
  for (const double size : {0.0, 1e-10, 0.0005}) {
    const auto place = New<IHostEnvelope>(CLSID_HostEnvelope);
    place->PutCoords(60, 10, 60 + size, 10);
    EXPECT_EQ(editor.ZoomTo(place), S_OK);
    const ui::Point middle = ui::GetClientRect(editor.mapWindow()).Center();
    EXPECT_NEAR(At(60, 10).x, middle.x, 1);
    EXPECT_NEAR(At(60, 10).y, middle.y, 1);
    // y = 60 is at the upper edge and y = 10 in the middle, so 50 units are in sight above the
    // place, whatever the size of the box.
    EXPECT_NEAR(At(60, 60).y, 0, 1);
  }
  // A box shows them apart.
  const ui::Point middle = ui::GetClientRect(editor.mapWindow()).Center();
  const auto millimetre = [&] { return At(60.001, 10).x - At(60, 10).x; };
  // Goes so near that a thousandth of a unit spans pixels that can be measured.
  driver.Wheel(editor.mapWindow(), middle, 20);
  const int before = millimetre();
  Press(u"&Zoom");
  driver.Press(editor.mapWindow(), middle);
  // A box of 20 pixels must enlarge the map more than ten times. What ZoomTo does with tiny places
  // must not hold for a box that a person draws.
  driver.MoveTo(editor.mapWindow(), middle + ui::Point{20, 20});
  driver.Release();
  EXPECT_GT(millimetre(), 10 * before);
}

TEST_F(MapEditorTest, LayersAreReachedByKeys) {
  Use([this] {
    // Tab leads from the map into the contents, where Shift+F10 opens the menu of the layer. The
    // click on Remove is queued before, as the menu blocks.
    driver.Key(ui::VK_TAB);
    driver.Next([this] { driver.ClickMenuItem(u"Remove"); });
    driver.Key(ui::VK_F10, {ui::VK_SHIFT});
    int32_t layers = -1;
    editor.application().document().map()->get_LayerCount(&layers);
    EXPECT_EQ(layers, 0);
    // With no layers left, Tab must still lead back to the map.
    driver.Key(ui::VK_TAB);
    EXPECT_EQ(ui::GetFocus(), editor.mapWindow());
  });
}

TEST_F(MapEditorTest, ALayersSymbolIsChangedAndSaved) {
  com::Ref<IHostLayer> layer;
  editor.application().document().map()->get_Layer(0, layer.Out());
  // Reads the line width by way of the legend, from group to class to symbol, as the contents show
  // it.
  const auto width = [&] {
    com::Ref<IHostLegendGroup> group;
    com::Ref<IHostLegendClass> only;
    com::Ref<IHostSymbol> symbol;
    double points = 0;
    EXPECT_EQ(layer.As<IHostLegendInfo>()->get_LegendGroup(0, group.Out()), S_OK);
    EXPECT_EQ(group->get_Class(0, only.Out()), S_OK);
    EXPECT_EQ(only->get_Symbol(symbol.Out()), S_OK);
    symbol.As<IHostLineSymbol>()->get_Width(&points);
    return points;
  };
  ASSERT_EQ(width(), 1);
  // Clears the mark left by adding the layer, so that the dirty state at the end comes from the
  // symbol.
  editor.application().document().ForgetChanges();
  const std::vector<uint32_t> before = PictureOf(editor.mapWindow());
  // The dialog opens inside the double click further down, so what is typed into it is queued
  // here.
  driver.Next([this] {
    ui::SetDlgItemText(driver.Active(), 115, u"4");
    driver.Click(ui::IDOK);
  });
  const auto* contents = testing::FindIn<ui::TreeView>(editor.hwnd());
  driver.DoubleClick(contents->hwnd(), contents->ItemRect(contents->FirstChild(0), true).Center());
  EXPECT_EQ(width(), 4);
  EXPECT_NE(PictureOf(editor.mapWindow()), before);
  EXPECT_TRUE(editor.application().document().IsDirty());
}

TEST_F(MapEditorTest, DataIsFoundInTheCatalog) {
  Use([this] {
    driver.Next([this] { driver.ClickMenuItem(u"Add Data..."); });
    driver.Next([this] {  // the map's workspace is open in the tree
      const ui::HWND dialog = driver.Active();
      // Return on a workspace must not close the dialog: it has no layer to give, so the dialog
      // stays the active window.
      driver.Key(ui::VK_RETURN);
      ASSERT_EQ(driver.Active(), dialog) << "a workspace is no layer, but a place";
      // Goes from the workspace to what is in it, which OK can add. The map then has 1 + 1 = 2
      // layers.
      driver.Key(ui::VK_RIGHT);
      driver.Click(ui::IDOK);
    });
    // Opens the first menu with the mouse; both steps above run inside this click.
    driver.Click(editor.hwnd(), {20, 10});
  });
  int32_t layers = 0;
  editor.application().document().map()->get_LayerCount(&layers);
  EXPECT_EQ(layers, 2);
}

// Moves the first vertex of new features to (5, 5) and stores nothing itself, as links to survey points do.
class Linker final : public com::Object<Linker, IHostEditorEvents> {
 public:
  HRESULT OnBeforeSave() override {
    // The function is taken out before it is called. It therefore runs once, and may put another
    // one in its place for the next time.
    if (const auto store = std::exchange(waiting, nullptr)) store();
    return S_OK;
  }
  HRESULT OnUndo() override { return S_OK; }
  HRESULT OnRedo() override { return S_OK; }
  HRESULT OnAbort() override { return S_OK; }
  HRESULT Reserved5() override { return S_OK; }
  HRESULT Reserved6() override { return S_OK; }
  HRESULT OnStartEditing() override { return S_OK; }
  HRESULT OnStopEditing(VARIANT_BOOL) override { return S_OK; }
  HRESULT Reserved9() override { return S_OK; }
  HRESULT OnSnappingChanged() override { return S_OK; }
  HRESULT Reserved11() override { return S_OK; }
  // Changes the shape of the row it is given and leaves the storing to the caller. A caller that
  // had stored before asking, or didn't store after, would lose the vertex.
  HRESULT OnCreateObject(IHostRow* Object) override {
    ++created;
    const auto feature = com::Query<IHostFeature>(Object);
    const auto corner = New<IHostPoint>(CLSID_HostPoint);
    com::Ref<IHostGeometry> shape;
    corner->PutCoords(5, 5);
    feature->get_ShapeCopy(shape.Out());
    shape.As<IHostPointCollection>()->UpdatePoint(0, corner);
    return feature->putref_Shape(shape);
  }
  HRESULT OnChangeObject(IHostRow*) override {
    // Counts change events, so that a test can tell whether the work on a new feature is also
    // announced as a change.
    ++changes;
    return S_OK;
  }
  HRESULT Reserved14() override { return S_OK; }
  std::function<void()> waiting;  // in a form, to be stored
  int created = 0, changes = 0;
};

TEST_F(MapEditorTest, WhatWaitsInAFormIsAskedFor) {
  Use([this] {
    HostEditor& session = editor.application().editor();
    const auto form = com::Make<Linker>();
    uint32_t cookie = 0;
    Choose(u"D", u"Start Editing");
    ASSERT_EQ(com::Advise(session.Unknown(), form, IHostEditorEvents::iid, &cookie), S_OK);
    // Plays a form with two typed points: it puts them into the sketch and finishes it when the
    // editor is about to save.
    form->waiting = [&] {
      for (const double x : {10.0, 40.0}) {
        const auto corner = New<IHostPoint>(CLSID_HostPoint);
        corner->PutCoords(x, 40);
        session.sketch().AddPoint(corner, VARIANT_TRUE);
      }
      EXPECT_EQ(editor.FinishSketch(), S_OK);
    };
    // Nothing is stored when the menu is opened. That the question comes at all, and Yes leads to
    // 2 rows, shows that the form was asked before the edits were looked at.
    Choose(u"D", u"Stop Editing", ui::IDYES);
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_EQ(Rows(), 2);
    EXPECT_EQ(com::Unadvise(session.Unknown(), IHostEditorEvents::iid, &cookie), S_OK);
  });
}

// As a list does with a row that lacks something: nobody loses it by closing the program.
TEST_F(MapEditorTest, WhatAFormCantStoreKeepsTheSessionOpen) {
  struct Form final : ui::Window {
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      // Answering 1 says that something is typed here that hasn't been stored, and the window goes
      // on saying so.
      return message == ui::EM_CANUNDO ? 1 : Next(message, wParam, lParam);
    }
  } form;
  Use([&] {
    form.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = editor.hwnd()});
    const auto pane = static_cast<int32_t>(form.hwnd());
    ASSERT_EQ(editor.AddPane(u"Form", pane, hostPaneRight, nullptr), S_OK);
    ASSERT_EQ(editor.ShowPane(pane, true), S_OK);
    Choose(u"D", u"Start Editing");
    // No means not to go on without it: the session stays open although it has no edits of its
    // own.
    Choose(u"D", u"Stop Editing", ui::IDNO);
    EXPECT_TRUE(editor.application().editor().editing());
    Choose(u"D", u"Stop Editing", ui::IDYES);  // nobody is locked in
    EXPECT_FALSE(editor.application().editor().editing());
    EXPECT_EQ(editor.RemovePane(pane), S_OK);
    // Destroyed after the pane is removed, while the editor that is its parent still exists.
    form.Destroy();
  });
}

TEST_F(MapEditorTest, WhoGoesOnWithoutARefusedCellKeepsWhatHeTypedBesideIt) {
  struct List final : ui::Window {
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      // Two messages make up the window's part: it says that a cell is refused, and once it is
      // told to undo, it gives the cell up and has nothing more to say.
      if (message == ui::EM_CANUNDO) return refuses;
      return message == ui::EM_UNDO ? std::exchange(refuses, false) : Next(message, wParam, lParam);
    }
    bool refuses = true;
  } list;
  Use([&] {
    list.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = editor.hwnd()});
    const auto pane = static_cast<int32_t>(list.hwnd());
    ASSERT_EQ(editor.AddPane(u"Form", pane, hostPaneRight, nullptr), S_OK);
    ASSERT_EQ(editor.ShowPane(pane, true), S_OK);
    const auto form = com::Make<Linker>();
    const com::Ref<IUnknown> session(editor.application().editor().Unknown());
    uint32_t cookie = 0;
    Choose(u"D", u"Start Editing");
    ASSERT_EQ(com::Advise(session, form, IHostEditorEvents::iid, &cookie), S_OK);
    bool stored = false;
    // Two stages. The first call comes while the cell is still refused and puts the second
    // function in place. That one runs when the form is asked again, after the undo, and notes
    // that the refusal is over.
    form->waiting = [&] { form->waiting = [&] { stored = !list.refuses; }; };
    // Yes goes on without the cell. The form must then be asked once more, so that the good values
    // beside it are stored.
    Choose(u"D", u"Stop Editing", ui::IDYES);
    EXPECT_TRUE(stored);
    EXPECT_EQ(com::Unadvise(session, IHostEditorEvents::iid, &cookie), S_OK);
    EXPECT_EQ(editor.RemovePane(pane), S_OK);
    list.Destroy();
  });
}

// Not before a corner: the menu names that.
TEST_F(MapEditorTest, WhatWaitsInAFormGoesRightBeforeTheStoredStep) {
  struct Form final : ui::Window {
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      // waits is switched on by the test whenever something is meant to be typed in the form, and
      // off by the undo that reaches it.
      if (message == ui::EM_CANUNDO) return waits;
      return message == ui::EM_UNDO ? std::exchange(waits, false) : Next(message, wParam, lParam);
    }
    bool waits = false;
  } form;
  Use([&] {
    form.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = editor.hwnd()});
    const auto pane = static_cast<int32_t>(form.hwnd());
    ASSERT_EQ(editor.AddPane(u"Form", pane, hostPaneRight, nullptr), S_OK);
    ASSERT_EQ(editor.ShowPane(pane, true), S_OK);
    Choose(u"D", u"Start Editing");
    Press(u"&Draw Features");
    for (const double x : {45, 55}) driver.Click(editor.mapWindow(), At(x, 40));  // beside the form
    driver.Key(ui::VK_F2);
    form.waits = true;
    driver.Click(editor.mapWindow(), At(50, 30));
    const Sketch& sketch = editor.application().editor().sketch();
    ASSERT_TRUE(sketch.CanTakeBack());
    // Three things can be undone: the corner, what waits in the form, and the stored street. This
    // takes the corner and leaves the form alone.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_FALSE(sketch.CanTakeBack());
    EXPECT_TRUE(form.waits);
    Choose(u"E", u"Undo");  // not "Undo Add Feature", or whatever the stored step is called
    EXPECT_FALSE(form.waits);
    EXPECT_EQ(Rows(), 2);
    // With the form empty, the next undo is for the stored street: 2 rows become 1.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 1);
    form.waits = true;
    // Refused while something waits in the form. It is done after the form has been cleared, and
    // the street is back at 2 rows.
    driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 1) << "the form would be read again";
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_FALSE(form.waits) << "also when nothing has been stored";
    driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 2);
    EXPECT_EQ(editor.RemovePane(pane), S_OK);
    form.Destroy();
  });
}

// Survey tools put the points that they store into it.
TEST_F(MapEditorTest, ASketchIsShownAndFinishedWithAnyTool) {
  Use([this] {
    Choose(u"D", u"Start Editing");
    // A tool that has nothing to do with drawing, so what is seen of the sketch can't come from
    // the pen.
    Press(u"&Pan");
    const ui::Rect map = ui::GetWindowRect(editor.mapWindow());
    // Looks at one pixel of the screen. The place is given within the map, so the map's corner is
    // added; the mask drops the top byte, which isn't part of the colour.
    const auto isDrawn = [&](ui::Point at) {
      return (ui::GetBitmap(ui::DesktopBitmap())->Row(map.top + at.y)[map.left + at.x] & 0xFFFFFF) ==
             ui::Rgb(200, 40, 40);
    };
    for (const double x : {10.0, 40.0}) {
      const auto corner = New<IHostPoint>(CLSID_HostPoint);
      corner->PutCoords(x, 40);
      editor.application().editor().sketch().AddPoint(corner, VARIANT_TRUE);
      driver.Idle();
      // One pixel aside of the corner itself, on the mark that is drawn around it.
      EXPECT_TRUE(isDrawn(At(x, 40) + ui::Point{-1, 1}));
    }
    // Halfway between the two corners, where the line that joins them must run.
    EXPECT_TRUE(isDrawn(At(25, 40)));
    // Taking up the pen and putting it down again must not drop the sketch. F2 then finishes it
    // with the pan tool in hand.
    Press(u"&Draw Features");
    Press(u"&Pan");
    ui::SetFocus(editor.mapWindow());
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Rows(), 2);
  });
}

struct StreetsAndTrees : MapEditorTest {
  // The trees are in the workspace of the streets, so one session edits both. They aren't on the
  // map until a test calls AddTrees.
  StreetsAndTrees() { trees = NewFeatures(u"Trees", hostGeometryPoint); }
  com::Ref<IHostFeatureClass> NewFeatures(const char16_t* name, HostGeometryType type) {
    com::Ref<IHostWorkspace> workspace;
    EXPECT_EQ(streets.As<IHostDataset>()->GetWorkspace(workspace.Out()), S_OK);
    return geodb::testing::NewTable(workspace, name, type).As<IHostFeatureClass>();
  }
  void Show(const com::Ref<IHostFeatureClass>& features) {  // on top
    com::Ref<IHostName> name;
    EXPECT_EQ(features.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
    driver.Idle();
  }
  void AddTrees() { Show(trees); }
  int Trees() { return Count(trees); }
  // Chooses the layer for drawing through a menu within a menu. Leaving a line unfinished raises a
  // question, for which answer is queued. The check at the end fails if that question didn't come.
  void Aim(const char16_t* layer, int answer = 0) {
    for (const char16_t* item : {u"Target Layer", layer})
      driver.Next([this, item] { driver.ClickMenuItem(item); });
    if (answer) driver.Answer(answer);
    driver.Key('D', {ui::VK_MENU});
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
  // As survey tools do it.
  void PutThree() {
    // Puts (10, 40), (40, 40) and (70, 40) straight into the sketch, without a tool. Whether they
    // become three points or the corners of one line depends on the layer they go to.
    for (const double x : {10.0, 40.0, 70.0}) {
      const auto place = New<IHostPoint>(CLSID_HostPoint);
      place->PutCoords(x, 40);
      EXPECT_EQ(editor.application().editor().sketch().AddPoint(place, VARIANT_TRUE), S_OK);
    }
  }
  // Stores a point without a shape as a step of its own, past the sketch, to put something between
  // other steps.
  void StoreAnother() {
    HostEditor& session = editor.application().editor();
    com::Ref<IHostFeature> another;
    EXPECT_EQ(session.StartOperation(), S_OK);
    EXPECT_EQ(trees->CreateFeature(another.Out()), S_OK);
    EXPECT_EQ(another->Store(), S_OK);
    EXPECT_EQ(session.StopOperation(com::String(u"Another Point").get()), S_OK);
  }
  com::Ref<IHostFeatureClass> trees;
};

// Pits of several days lie over each other, and finds side by side: Del took all of them.
TEST_F(StreetsAndTrees, AClickSelectsOneFeature) {
  const auto pits = NewFeatures(u"Pits", hostGeometryPolygon);
  const double pixel = 1.0 / (At(31, 5).x - At(30, 5).x);
  // Two squares, the small one from 20 to 30 inside the large one from 10 to 50. At (25, 25) both
  // are hit and the small one is expected; at (40, 40) there is just the large one.
  for (const auto& [name, left, right] : {std::tuple{u"small", 20.0, 30.0}, {u"large", 10.0, 50.0}}) {
    const auto pit = New<IHostGeometry>(CLSID_HostRing);
    for (const auto& [x, y] :
         {std::pair{left, left}, {left, right}, {right, right}, {right, left}, {left, left}})
      pit.As<IHostPointCollection>()->AddPoint(geodb::testing::NewPoint(x, y));
    geodb::testing::Add(pits.As<IHostTable>(), name, 0, pit);
  }
  // One tree is two pixels left of x = 70 and the other three pixels right of it. A click at 70 is
  // nearer to the left one.
  for (const auto& [name, x] : {std::pair{u"left", 70 - 2 * pixel}, {u"right", 70 + 3 * pixel}})
    geodb::testing::Add(trees.As<IHostTable>(), name, 0, geodb::testing::NewPoint(x, 40).As<IHostGeometry>());
  Show(pits);
  AddTrees();
  const auto selected = [&](double x, double y) {
    std::u16string names;
    com::Ref<IHostEnumFeature> features;
    driver.Click(editor.mapWindow(), At(x, y));
    EXPECT_EQ(editor.application().editor().get_SelectedFeatures(features.Out()), S_OK);
    for (com::Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK;)
      names += geodb::testing::NameOf(feature) + u" ";
    return names;
  };
  Use([&] {
    Choose(u"D", u"Start Editing");
    Press(u"&Select Features");
    EXPECT_EQ(selected(25, 25), u"small ");
    EXPECT_EQ(selected(40, 40), u"large ");
    EXPECT_EQ(selected(70, 40), u"left ");
    driver.KeyDown(ui::VK_SHIFT);
    // One pixel further the distances are 3 and 2, so the right tree is the nearer. With Shift it
    // joins the one selected before.
    EXPECT_EQ(selected(70 + pixel, 40), u"left right ");
    driver.KeyUp(ui::VK_SHIFT);
  });
}

// A corner that was clicked on the end of a street went to a tree beside it.
TEST_F(StreetsAndTrees, TheNearestPlaceIsSnappedTo) {
  // The tree stands eight pixels to the right of the street's vertex at (60, 10), near enough that
  // a place between them can go to either.
  const double pixel = 1.0 / (At(31, 5).x - At(30, 5).x), tree = 60 + 8 * pixel;
  geodb::testing::Add(trees.As<IHostTable>(), u"", 0, geodb::testing::NewPoint(tree, 10).As<IHostGeometry>());
  AddTrees();
  Use([&] { Choose(u"D", u"Start Editing"); });
  Snapping& snapping = editor.application().editor().snapping();
  for (const bool edges : {false, true}) {
    // The second round has all snapping agents switched on, the first takes them as they come.
    for (std::size_t i = 0; edges && i < snapping.agents().size(); ++i) snapping.Switch(i, true);
    // Four pixels left of the vertex the street itself passes less than a pixel away, yet the
    // vertex must win over its edge. Six pixels to the right, the vertex is 6 away and the tree 2,
    // so the tree wins.
    for (const auto& [from, to] : {std::pair{60.0, 60.0}, {60 - 4 * pixel, 60.0}, {60 + 6 * pixel, tree}}) {
      const auto place = geodb::testing::NewPoint(from, 10);
      double x = 0;
      EXPECT_EQ(snapping.SnapPoint(place, nullptr), S_OK);
      EXPECT_EQ(place->get_X(&x), S_OK);
      EXPECT_EQ(x, to);
    }
  }
}

TEST_F(StreetsAndTrees, EachPointThatASurveyToolStoresIsATree) {
  AddTrees();
  Use([this] {
    Choose(u"D", u"Start Editing");
    Aim(u"Trees");
  });
  PutThree();
  EXPECT_EQ(editor.FinishSketch(), S_OK);
  EXPECT_EQ(Trees(), 3);
  EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
  // All three points were stored in one operation, so one undo takes 3 to 0.
  EXPECT_EQ(Trees(), 0) << "one step";
  PutThree();
  // Points need no finishing: saving stores those that are still in the sketch.
  EXPECT_EQ(editor.application().editor().SaveEdits(), S_OK);
  EXPECT_EQ(Trees(), 3) << "nobody has to finish them";

  // Another program may put in what it likes.
  const auto line = New<IHostGeometry>(CLSID_HostPolyline);
  for (const double x : {10.0, 40.0}) {
    const auto place = New<IHostPoint>(CLSID_HostPoint);
    place->PutCoords(x, 40);
    EXPECT_EQ(line.As<IHostPointCollection>()->AddPoint(place), S_OK);
  }
  // Replaces the sketch by a line while the target layer holds points. Finishing has to fail as a
  // whole instead of storing its two corners.
  EXPECT_EQ(editor.application().editor().sketch().putref_Geometry(line), S_OK);
  EXPECT_TRUE(FAILED(editor.FinishSketch()));
  EXPECT_EQ(Trees(), 3) << "its corners are no trees";
}

TEST_F(StreetsAndTrees, WhatIsDrawnOutlivesWhatIsDrawnNext) {
  AddTrees();
  Use([this] {
    Choose(u"D", u"Start Editing");
    Aim(u"Streets");
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 40));
    driver.Click(editor.mapWindow(), At(40, 40));
    // No to leaving the line keeps Streets as the target and both corners in the sketch, so F2 can
    // still store them there.
    Aim(u"Trees", ui::IDNO);
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Rows(), 2) << "who has forgotten to finish a line is asked";
    Aim(u"Trees");
    PutThree();
    // Changing the target with points in the sketch asks nothing, since Aim would find a question
    // unanswered; the points are stored as they are.
    Aim(u"Streets");
    EXPECT_EQ(Trees(), 3) << "nothing is missing of points";
    Aim(u"Trees");
    PutThree();
    driver.Click(editor.mapWindow(), At(30, 20));
    // Three trees from before, three that the click had to store first, and the clicked one make
    // 7. The undo gives 6, so the click's tree is a step by itself.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Trees(), 6) << "an undo takes back only the tree that was clicked";
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

// And nothing of it stays on the map.
TEST_F(StreetsAndTrees, ALineLeadsToWhereTheNextCornerGoes) {
  const ui::HWND map = editor.mapWindow();
  // Puts the pointer on the status bar, where the map has no reason to show a line or a mark.
  const auto leave = [&] { driver.MoveTo(editor.statusBar().hwnd(), {5, 5}); };
  // Tells whether the map looks different with the pointer at this place than without it.
  const auto shows = [&](ui::Point pointer) {
    driver.MoveTo(map, pointer);
    const std::vector<uint32_t> with = PictureOf(map);
    driver.Picture("next_corner");
    leave();
    return with != PictureOf(map);
  };
  Use([&] {
    Choose(u"D", u"Start Editing");
    Press(u"&Draw Features");
    EXPECT_TRUE(shows(At(60, 10) + ui::Point{6, 4})) << "the mark of a vertex";
    // Far from the street and with no corner drawn yet, so there is neither a mark nor a line to
    // show.
    EXPECT_FALSE(shows(At(20, 20)));
    driver.Click(map, At(10, 40));
    driver.Click(map, At(50, 40));
    EXPECT_TRUE(shows(At(30, 20)));
    // Things that change the map or the drawing while the pointer doesn't move. They build on each
    // other: the fourth gives up what the third has left of the line.
    const std::pair<const char*, std::function<void()>> whileItRests[] = {
        {"the map is drawn anew", [&] { editor.view()->Refresh(); }},
        {"zoomed", [&] { driver.Wheel(map, At(30, 20), 1); }},
        {"a corner is taken back", [&] { driver.Key('Z', {ui::VK_CONTROL}); }},
        {"the drawing is given up", [&] { driver.Key(ui::VK_ESCAPE); }},
    };
    for (const auto& [what, happens] : whileItRests) {
      SCOPED_TRACE(what);
      // Worked out anew each time, because zooming changes which pixel belongs to (30, 20).
      const ui::Point pointer = At(30, 20);
      driver.MoveTo(map, pointer);
      happens();
      driver.Idle();
      // The picture after the event without a move of the mouse. Leaving and coming back must give
      // the same one, or the line had been left at its old start.
      const std::vector<uint32_t> rests = PictureOf(map);
      leave();
      const std::vector<uint32_t> left = PictureOf(map);
      driver.MoveTo(map, pointer);
      EXPECT_TRUE(PictureOf(map) == rests) << "the line starts where it would after a move";
      leave();
      ui::InvalidateRect(map, nullptr, false);
      driver.Idle();
      // Painting everything again must change nothing once the pointer has left.
      EXPECT_TRUE(PictureOf(map) == left);
    }
    // No answer is queued: the drawing was given up by Escape and nothing has been stored.
    Choose(u"D", u"Stop Editing");
  });
}

// Both are points, so what is drawn could go there.
TEST_F(StreetsAndTrees, TreesAreNoLampsWhenLampsAreDrawnNext) {
  Show(NewFeatures(u"Lamps", hostGeometryPoint));
  AddTrees();
  Use([this] {
    Choose(u"D", u"Start Editing");
    // Trees were added last and lie on top, so these points go there, not to the lamps.
    PutThree();
    Aim(u"Lamps");
    PutThree();
    Choose(u"D", u"Save Edits");
    // The first three were stored as trees when the target changed. The next three went to the
    // lamps when the edits were saved, so this count stays at 3.
    EXPECT_EQ(Trees(), 3);
    Choose(u"D", u"Stop Editing");
  });
}

// One adds it to see more, or moves it up.
TEST_F(StreetsAndTrees, WhatIsDrawnStaysWithItsLayerWhenAnotherComesAboveIt) {
  const com::Ref<IHostMap> map = editor.application().document().map();
  com::Ref<IHostLayer> chosen;
  AddTrees();
  Use([&] {
    Choose(u"D", u"Start Editing");
    Aim(u"Trees");
    map->get_Layer(0, chosen.Out());
    // The chosen target leaves the map, and Streets is the one layer left to draw in.
    EXPECT_EQ(map->DeleteLayer(chosen), S_OK);
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 40));
    driver.Click(editor.mapWindow(), At(40, 40));
    // The former target is back on top while a line of two corners is unfinished. The third corner
    // must still go to the street.
    AddTrees();
    driver.Click(editor.mapWindow(), At(40, 20));
    driver.Key(ui::VK_TAB);  // into the contents, where a click on a layer leads, too
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Rows(), 2);
    EXPECT_EQ(Trees(), 0);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

TEST_F(StreetsAndTrees, NothingIsDrawnInALayerThatIsHidden) {
  com::Ref<IHostLayer> layer;
  AddTrees();
  EXPECT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
  Use([&] {
    Choose(u"D", u"Start Editing");
    // Put in while the layer of trees is visible, so they belong to it even though it is hidden
    // before they are finished.
    PutThree();
    layer->put_Visible(VARIANT_FALSE);
    // With the uppermost layer hidden, the pen takes the next one that can be seen, and the line
    // goes to Streets.
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 40));
    EXPECT_EQ(editor.statusBar().text().find(u"needs"), std::u16string::npos) << "a line has begun";
    driver.Click(editor.mapWindow(), At(40, 40));
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Trees(), 3);
    EXPECT_EQ(Rows(), 2);
    Aim(u"Trees");
    driver.Click(editor.mapWindow(), At(10, 20));
    EXPECT_EQ(Trees(), 3) << "also when it is chosen";
    EXPECT_TRUE(editor.statusBar().text().starts_with(u"The target layer 'Trees' is hidden"));
    // A click is refused in a hidden layer, but survey tools may store there; the status bar then
    // says that the map doesn't show it.
    PutThree();
    driver.Key(ui::VK_F2);
    EXPECT_EQ(editor.statusBar().text(), u"Stored in 'Trees', which the map doesn't show");
    layer->put_Visible(VARIANT_TRUE);
    driver.Click(editor.mapWindow(), At(10, 20));
    // Three from the start, three put in while the layer was hidden and one click after it is
    // shown again.
    EXPECT_EQ(Trees(), 7);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

TEST_F(StreetsAndTrees, WhatWasBegunInALayerIsStoredThereAlsoWhenTheLayerIsRemoved) {
  const com::Ref<IHostMap> map = editor.application().document().map();
  com::Ref<IHostLayer> layer;
  // Another class of lines, added above the streets. It could take the line just as well, so a
  // wrong target wouldn't fail by itself.
  const auto paths = NewFeatures(u"Paths", hostGeometryPolyline);
  Show(paths);
  // Streets is now the second layer; the reference is kept so that it can be removed in the middle
  // of drawing.
  EXPECT_EQ(map->get_Layer(1, layer.Out()), S_OK);
  const com::Ref<IUnknown> session(editor.application().editor().Unknown());
  const auto linker = com::Make<Linker>();
  uint32_t cookie = 0;
  EXPECT_EQ(com::Advise(session, linker, IHostEditorEvents::iid, &cookie), S_OK);
  Use([&] {
    Choose(u"D", u"Start Editing");
    Aim(u"Streets");
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 40));
    // The corner is undone before the layer goes and redone after it. It must come back as a
    // corner of a street.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(map->DeleteLayer(layer), S_OK);
    driver.Key('Y', {ui::VK_CONTROL});
    driver.Click(editor.mapWindow(), At(40, 40));
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Rows(), 2);
    // The new feature is announced to listeners as usual, although its layer isn't on the map any
    // more.
    EXPECT_EQ(linker->created, 1) << "it is linked to survey points as in the map";
    editor.ToolChanged();  // the pen draws in another layer now, which the status bar names otherwise
    EXPECT_EQ(editor.statusBar().text(), u"Stored in 'Streets', which the map doesn't show");
    // The removed layer was the target of the first line alone; this one goes to Paths, the layer
    // in sight.
    driver.Click(editor.mapWindow(), At(10, 20));
    driver.Click(editor.mapWindow(), At(40, 20));
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Count(paths), 1) << "the next one can be seen";
    Choose(u"D", u"Save Edits");
    EXPECT_TRUE(editor.statusBar().text().starts_with(u"Draw in 'Paths'"));
    EXPECT_EQ(Rows(), 2);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
  EXPECT_EQ(com::Unadvise(session, IHostEditorEvents::iid, &cookie), S_OK);
}

TEST_F(StreetsAndTrees, ALayerThatIsAddedAnewIsStillTheTarget) {
  const com::Ref<IHostMap> map = editor.application().document().map();
  com::Ref<IHostLayer> layer;
  com::Ref<IHostName> name;
  EXPECT_EQ(map->get_Layer(0, layer.Out()), S_OK);
  EXPECT_EQ(streets.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  Use([&] {
    Choose(u"D", u"Start Editing");
    Aim(u"Streets");
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 40));
    EXPECT_EQ(map->DeleteLayer(layer), S_OK);
    // A new layer object for the same table. The target has to be known by its data, not by the
    // object that was removed.
    EXPECT_EQ(editor.AddData(name), S_OK);
    AddTrees();
    driver.Click(editor.mapWindow(), At(40, 40));
    driver.Key(ui::VK_F2);
    EXPECT_TRUE(editor.statusBar().text().starts_with(u"Draw in 'Streets'")) << "which the map shows";
    driver.Click(editor.mapWindow(), At(10, 20));
    // The trees lie on top by now, but the click has begun the next street and stored no tree.
    EXPECT_EQ(Trees(), 0);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

// The next layer happens to be the one that is chosen then.
TEST_F(StreetsAndTrees, ACornerOfAStreetIsNotPutBackAmongTrees) {
  Use([&] {
    Choose(u"D", u"Start Editing");
    Press(u"&Draw Features");
    driver.Click(editor.mapWindow(), At(10, 40));
    driver.Key('Z', {ui::VK_CONTROL});
    AddTrees();
    Aim(u"Trees");
    // Nothing may come back here, for the corner was made for a street. Otherwise the click would
    // be the second point in the sketch and two trees would be stored.
    driver.Key('Y', {ui::VK_CONTROL});
    driver.Click(editor.mapWindow(), At(40, 40));
    EXPECT_EQ(Trees(), 1);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

// As in a map that shows only surveys at first.
TEST_F(StreetsAndTrees, PointsOfSurveyToolsAreCornersOfTheFirstLayerThatIsAdded) {
  const com::Ref<IHostMap> map = editor.application().document().map();
  com::Ref<IHostLayer> street;
  EXPECT_EQ(map->get_Layer(0, street.Out()), S_OK);
  Use([&] {
    Choose(u"D", u"Start Editing");
    // With no layer on the map, the points that follow have nowhere to belong yet; they wait in
    // the sketch.
    EXPECT_EQ(map->DeleteLayer(street), S_OK);
    PutThree();
    StoreAnother();
    PutThree();
    EXPECT_EQ(map->AddLayer(street, 0), S_OK);
    ui::SetFocus(editor.mapWindow());
    // Six points were put in, three before the stored step and three after it. One undo must leave
    // the first three.
    driver.Key('Z', {ui::VK_CONTROL});
    com::Ref<IHostGeometry> drawn;
    int32_t corners = 0;
    EXPECT_EQ(editor.application().editor().sketch().get_Geometry(drawn.Out()), S_OK);
    EXPECT_EQ(drawn.As<IHostPointCollection>()->get_PointCount(&corners), S_OK);
    EXPECT_EQ(corners, 3) << "those of the other step go with it";
    driver.Key(ui::VK_F2);
    // The three points that are left become one street in the layer that was added meanwhile.
    EXPECT_EQ(Rows(), 2);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

// The survey editor takes the corners away when their points are deleted.
TEST_F(StreetsAndTrees, CornersThatAnUndoBringsBackAreStillThoseOfAStreet) {
  Use([&] {
    Choose(u"D", u"Start Editing");
    PutThree();
    // A layer of points is now on top and could take the corners that were put in for a street.
    AddTrees();
    StoreAnother();
    Sketch& sketch = editor.application().editor().sketch();
    com::Ref<IHostGeometry> drawn;
    EXPECT_EQ(sketch.get_Geometry(drawn.Out()), S_OK);
    // Takes out the points through the geometry itself and then sets the sketch to nothing, both
    // without a key or a menu.
    EXPECT_EQ(drawn.As<IHostPointCollection>()->RemovePoints(0, 3), S_OK);
    EXPECT_EQ(sketch.putref_Geometry(nullptr), S_OK);
    ui::SetFocus(editor.mapWindow());
    driver.Key('Z', {ui::VK_CONTROL});
    driver.Key(ui::VK_F2);
    // One more street shows that the undo has brought back the corners together with the layer
    // they were meant for.
    EXPECT_EQ(Rows(), 2);
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

com::Ref<IHostSpatialReference> Projected(int32_t code) {
  com::Ref<IHostSpatialReference> reference;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateProjectedCoordinateSystem(code, reference.Out()),
            S_OK);
  return reference;
}

// Tools of surveys need metres or feet.
TEST(MapOfAWorkspace, HasTheUppermostSystemThatIsNotInDegrees) {
  ui::Driver driver;
  MapEditor editor;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostSpatialReference> degrees, shown;
  com::Ref<IHostUnit> unit;
  std::vector<com::Ref<IHostName>> names;
  // Stays 0 if the map has got no projected system, so the check for 1 fails then too.
  double factor = 0;
  NewStreets(com::testing::CaseFolder() / u"town.gdb").As<IHostDataset>()->GetWorkspace(workspace.Out());
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateGeographicCoordinateSystem(4326, degrees.Out()),
            S_OK);
  // The order is that of the layers to show: first one in degrees, then one in metres, then one in
  // feet. The system of the second is expected, as the first that can be measured in.
  for (const auto& [name, reference] :
       {std::pair(u"Trees", degrees), {u"Poles", Projected(26943)}, {u"Wells", Projected(2227)}}) {
    const auto table =
        geodb::testing::NewTable(workspace, name, hostGeometryPoint, GUID_NULL, u"", reference);
    EXPECT_EQ(table.As<IHostDataset>()->GetFullName(names.emplace_back().Out()), S_OK);
  }
  ASSERT_EQ(editor.Start(), S_OK);
  editor.ShowData(names);
  EXPECT_EQ(editor.application().document().map()->get_SpatialReference(shown.Out()), S_OK);
  if (const auto system = shown.As<IHostProjectedCoordinateSystem>()) system->get_CoordinateUnit(unit.Out());
  if (unit) unit->get_Factor(&factor);
  // The factor turns the unit into metres, so 1 is the metre. Feet would give about 0.3.
  EXPECT_EQ(factor, 1);
  editor.Stop();
}

// Nothing is there that a click could go by.
TEST_F(MapEditorTest, TheFirstFeatureOfAMapIsDrawnWithClicks) {
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostName> name;
  ASSERT_EQ(streets.As<IHostDataset>()->GetWorkspace(workspace.Out()), S_OK);
  const auto lanes =
      geodb::testing::NewTable(workspace, u"Lanes", hostGeometryPolyline, GUID_NULL, u"", Projected(32633))
          .As<IHostFeatureClass>();
  ASSERT_EQ(lanes.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  // Drops the layer of streets, so that the empty class added next is all that the map has.
  ASSERT_EQ(editor.application().document().New(), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  Use([&] {
    Choose(u"D", u"Start Editing");
    // Wheel and box are tried on a map that has nothing to show. They must not set an extent,
    // which the check below finds still empty.
    driver.Wheel(editor.mapWindow(), {100, 100}, 1);
    Press(u"&Zoom");
    driver.Press(editor.mapWindow(), {100, 100});
    driver.MoveTo(editor.mapWindow(), {150, 150});
    driver.Release();
    com::Ref<IHostEnvelope> asked;
    VARIANT_BOOL none = VARIANT_FALSE;
    EXPECT_EQ(editor.view()->get_Extent(asked.Out()), S_OK);
    EXPECT_EQ(asked->get_IsEmpty(&none), S_OK);
    EXPECT_TRUE(none) << "an import comes into view wherever it lies";
    Press(u"&Draw Features");
    // Read after the pen is taken up and before the first click. If storing the feature moved or
    // zoomed the map, (0, 0) would be at another pixel afterwards.
    const ui::Point origin = At(0, 0);
    for (const ui::Point corner : {ui::Point{100, 100}, {200, 150}}) driver.Click(editor.mapWindow(), corner);
    driver.Key(ui::VK_F2);
    EXPECT_EQ(Count(lanes), 1);
    EXPECT_EQ(At(0, 0), origin) << "the next one comes beside it";
    Choose(u"D", u"Stop Editing", ui::IDNO);
  });
}

// A step of some metres, on a map in degrees.
TEST_F(MapEditorTest, TheStatusBarFollowsThePointerInDegrees) {
  com::Ref<IHostSpatialReference> degrees;
  const auto street = New<IHostEnvelope>(CLSID_HostEnvelope);
  ASSERT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateGeographicCoordinateSystem(4326, degrees.Out()),
            S_OK);
  ASSERT_EQ(editor.application().document().map()->putref_SpatialReference(degrees), S_OK);
  // A box of 0.0008 degrees on each side, so that the step of the pointer below is well over a
  // pixel.
  street->PutCoords(7.0001, 47.0001, 7.0009, 47.0009);
  ASSERT_EQ(editor.ZoomTo(street), S_OK);
  driver.MoveTo(editor.mapWindow(), At(7.0002, 47.0005));
  driver.Idle();
  const std::vector<uint32_t> before = PictureOf(editor.statusBar().hwnd());
  // A ten-thousandth of a degree to the east, about 7.6 metres at this latitude. With too few
  // decimals the text, and so the picture, would be the same.
  driver.MoveTo(editor.mapWindow(), At(7.0003, 47.0005));
  driver.Idle();
  EXPECT_NE(PictureOf(editor.statusBar().hwnd()), before);
}

TEST_F(MapEditorTest, AMapInDegreesGetsAnotherCoordinateSystem) {
  com::Ref<IHostSpatialReference> degrees, shown;
  ASSERT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateGeographicCoordinateSystem(4326, degrees.Out()),
            S_OK);
  const com::Ref<IHostMap> map = editor.application().document().map();
  ASSERT_EQ(map->putref_SpatialReference(degrees), S_OK);
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Coordinate System..."); });
    driver.Next([&] {
      auto* tree = testing::FindIn<ui::TreeView>(driver.Active());
      // Starts from what the dialog has selected and takes the first system in its last folder.
      const std::vector<ui::TreeItem> folders = tree->Children(tree->Selected());
      ASSERT_FALSE(folders.empty());
      tree->Select(folders.back());
      tree->Expand(folders.back());
      tree->Select(tree->FirstChild(folders.back()));
      driver.Picture("map_system", driver.Active());
      driver.Click(ui::IDOK);
    });
    driver.Key('V', {ui::VK_MENU});
  });
  EXPECT_EQ(map->get_SpatialReference(shown.Out()), S_OK);
  // The interface is there for projected systems, so this tells that the geographic one has been
  // replaced.
  EXPECT_TRUE(shown.As<IHostProjectedCoordinateSystem>());
}

TEST_F(MapEditorTest, TheStatusBarNamesTheMapsUnit) {
  for (const auto& [system, unit] : {std::pair(26943, u" m"), {2227, u" ftUS"}, {2222, u" ft"}}) {
    ASSERT_EQ(editor.application().document().map()->putref_SpatialReference(Projected(system)), S_OK);
    // Gives each round another pixel, so that the pointer really moves and the text is written
    // anew: 26943 leaves 0, 2227 leaves 1 and 2222 leaves 3 when divided by 7, which makes x 100,
    // 101 and 103.
    driver.MoveTo(editor.mapWindow(), {100 + system % 7, 100});
    driver.Idle();
    EXPECT_TRUE(editor.statusBar().rightText().ends_with(unit)) << os::ToUtf8(editor.statusBar().rightText());
  }
}

// Of the same place, in metres and in feet.
TEST_F(MapEditorTest, CornersOfOneSketchMayHaveDifferentSystems) {
  Sketch& sketch = editor.application().editor().sketch();
  com::Ref<IHostGeometry> shape;
  double x[2] = {}, y[2] = {};
  sketch.put_GeometryType(hostGeometryPolyline);
  // 3937 / 1200 is the number of US survey feet in a metre. The place at 2000000 metres is
  // therefore given as about 6561666.67 in the first system and as 2000000 in the second.
  for (const auto& [code, unit] : {std::pair(2227, 3937 / 1200.0), {26943, 1.0}}) {
    const auto corner = New<IHostPoint>(CLSID_HostPoint);
    corner->put_SpatialReference(Projected(code));
    corner->PutCoords(2000000 * unit, 500000 * unit);
    EXPECT_EQ(sketch.AddPoint(corner, VARIANT_TRUE), S_OK);
  }
  ASSERT_EQ(sketch.get_Geometry(shape.Out()), S_OK);
  for (int i = 0; i < 2; ++i) {
    com::Ref<IHostPoint> corner;
    EXPECT_EQ(shape.As<IHostPointCollection>()->get_Point(i, corner.Out()), S_OK);
    corner->QueryCoords(&x[i], &y[i]);
  }
  // The second corner must have been converted when it was added, so that both are read back in
  // one system with the same numbers. Otherwise they would be millions apart.
  EXPECT_NEAR(x[0], x[1], 1e-3);
  EXPECT_NEAR(y[0], y[1], 1e-3);
}

TEST_F(MapEditorTest, WhatListenersDoToNewFeaturesIsStored) {
  HostEditor& session = editor.application().editor();
  com::Ref<IHostWorkspace> workspace;
  streets.As<IHostDataset>()->GetWorkspace(workspace.Out());
  ASSERT_EQ(session.StartEditing(workspace), S_OK);
  const auto linker = com::Make<Linker>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::Advise(session.Unknown(), linker, IHostEditorEvents::iid, &cookie), S_OK);
  const auto corner = New<IHostPoint>(CLSID_HostPoint);
  // The first round has one point, and finishing gives S_FALSE but leaves it in the sketch. The
  // second adds another, which makes a line that can be stored.
  for (const double x : {0.0, 10.0}) {
    corner->PutCoords(x, 0);
    if (x == 0) session.sketch().put_GeometryType(hostGeometryPolyline);
    session.sketch().AddPoint(corner, VARIANT_FALSE);
    EXPECT_EQ(editor.FinishSketch(), x == 0 ? S_FALSE : S_OK) << "one point is no line";
  }
  EXPECT_EQ(com::Unadvise(session.Unknown(), IHostEditorEvents::iid, &cookie), S_OK);
  // The listener's new shape is part of creating the feature; it must not be announced as a change
  // on top of that.
  EXPECT_EQ(linker->changes, 0);
  ASSERT_EQ(session.StopEditing(VARIANT_TRUE), S_OK);

  com::Ref<IHostFeature> stored;
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostPoint> first;
  double x = 0, y = 0;
  ASSERT_EQ(streets->GetFeature(2, stored.Out()), S_OK);
  stored->get_Shape(shape.Out());
  shape.As<IHostPolyline>()->get_FromPoint(first.Out());
  first->QueryCoords(&x, &y);
  // Drawn from (0, 0), but stored with the vertex that the listener has set. So the row was
  // written after the event, without a Store by the listener.
  EXPECT_EQ(std::pair(x, y), std::pair(5.0, 5.0));
}

}  // namespace
}  // namespace host
