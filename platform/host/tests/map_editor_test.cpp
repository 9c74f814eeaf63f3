// The map editor as a person uses it: with mouse and keys.
#include "host/map_window/map_editor.h"

#include <gtest/gtest.h>

#include "com/events.h"
#include "com/module.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "host/testing/map_steps.h"
#include "idl/host_fields.h"
#include "idl/host_symbols.h"
#include "idl/host_workspace.h"
#include "ui/windows/menu.h"

namespace host {
namespace {

using com::String;
using testing::PictureOf;

template <class I>
com::Ref<I> New(const CLSID& clsid) {
  com::Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

// A workspace with one class of lines, from (0, 0) to (100, 50).
com::Ref<IHostFeatureClass> NewStreets(const os::Path& file) {
  const auto factory = New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory);
  com::Ref<IHostWorkspace> workspace;
  EXPECT_EQ(factory->Create(String(file.text()).get(), nullptr, workspace.Out()), S_OK);
  const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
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
  for (const auto& [x, y] : {std::pair{0.0, 0.0}, {60.0, 10.0}, {100.0, 50.0}}) {
    const auto point = New<IHostPoint>(CLSID_HostPoint);
    point->PutCoords(x, y);
    EXPECT_EQ(line.As<IHostPointCollection>()->AddPoint(point), S_OK);
  }
  com::Ref<IHostFeature> feature;
  EXPECT_EQ(streets->CreateFeature(feature.Out()), S_OK);
  EXPECT_EQ(feature->putref_Shape(line), S_OK);
  EXPECT_EQ(feature->Store(), S_OK);
  return streets;
}

struct MapEditorTest : ::testing::Test {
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
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    editor.Run();
  }
  void Choose(const char16_t* menu, const char16_t* item, int answer = 0) {
    driver.Next([=, this] { driver.ClickMenuItem(item); });
    if (answer) driver.Answer(answer);
    driver.Key(menu[0], {ui::VK_MENU});
  }
  void Press(std::u16string_view button) { testing::Press(driver, editor, button); }
  ui::Point At(double x, double y) { return testing::At(editor, x, y); }
  int Rows() {
    int32_t count = -1;
    EXPECT_EQ(streets->FeatureCount(nullptr, &count), S_OK);
    return count;
  }

  ui::Driver driver;
  com::Ref<IHostFeatureClass> streets = NewStreets(com::testing::CaseFolder() / u"town.gdb");
  MapEditor editor;
};

TEST_F(MapEditorTest, DrawsUndoesAndKeepsOnlyWhatIsSaved) {
  Use([this] {
    Choose(u"D", u"Start Editing");
    ASSERT_TRUE(editor.application().editor().editing());
    Press(u"&Draw Features");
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
    EXPECT_EQ(std::pair(x, y), std::pair(60.0, 10.0));
    driver.Picture("drawn_line");

    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 1);
    driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(Rows(), 2);
    Choose(u"D", u"Stop Editing", ui::IDNO);
    driver.Advance(1000);
    EXPECT_EQ(Rows(), 1);
    EXPECT_FALSE(editor.application().parts().tool.tool());  // it can't draw outside a session
  });
}

TEST_F(MapEditorTest, AnOpenedDocumentLooksAsItWasSaved) {
  const os::Path file = com::testing::CaseFolder() / u"town.bwmap";
  EXPECT_TRUE(editor.application().document().IsDirty());
  editor.application().document().ForgetChanges();
  EXPECT_FALSE(editor.application().document().IsDirty());
  driver.Wheel(editor.mapWindow(), At(60, 10), 2);
  driver.Idle();
  const std::vector<uint32_t> saved = PictureOf(editor.mapWindow());
  ASSERT_EQ(editor.application().document().Save(file), S_OK);
  ASSERT_EQ(editor.application().document().New(), S_OK);
  driver.Idle();
  EXPECT_NE(PictureOf(editor.mapWindow()), saved);
  ASSERT_EQ(editor.application().document().Open(file), S_OK);
  driver.Idle();
  EXPECT_EQ(PictureOf(editor.mapWindow()), saved);
  EXPECT_FALSE(editor.application().document().IsDirty());
}

TEST_F(MapEditorTest, APointIsShownWithItsSurroundings) {
  const auto point = New<IHostEnvelope>(CLSID_HostEnvelope);
  point->PutCoords(60, 10, 60, 10);
  EXPECT_EQ(editor.ZoomTo(point), S_OK);
  const ui::Point middle = ui::GetClientRect(editor.mapWindow()).Center();
  EXPECT_NEAR(At(60, 10).x, middle.x, 1);
  EXPECT_NEAR(At(60, 10).y, middle.y, 1);
  EXPECT_NEAR(At(160, 10).x - middle.x, 378, 2);  // 100 m are 10 cm on the screen
}

TEST_F(MapEditorTest, ALayersSymbolIsChangedAndSaved) {
  com::Ref<IHostLayer> layer;
  editor.application().document().map()->get_Layer(0, layer.Out());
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
  editor.application().document().ForgetChanges();
  const std::vector<uint32_t> before = PictureOf(editor.mapWindow());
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
      driver.Key(ui::VK_RIGHT);
      driver.Click(ui::IDOK);
    });
    driver.Click(editor.hwnd(), {20, 10});
  });
  int32_t layers = 0;
  editor.application().document().map()->get_LayerCount(&layers);
  EXPECT_EQ(layers, 2);
}

// Moves the first vertex of new features to (5, 5) and stores nothing itself, as links to survey points do.
class Linker final : public com::Object<Linker, IHostEditorEvents> {
 public:
  HRESULT OnBeforeSave() override { return S_OK; }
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
  HRESULT OnCreateObject(IHostRow* Object) override {
    const auto feature = com::Query<IHostFeature>(Object);
    const auto corner = New<IHostPoint>(CLSID_HostPoint);
    com::Ref<IHostGeometry> shape;
    corner->PutCoords(5, 5);
    feature->get_ShapeCopy(shape.Out());
    shape.As<IHostPointCollection>()->UpdatePoint(0, corner);
    return feature->putref_Shape(shape);
  }
  HRESULT OnChangeObject(IHostRow*) override {
    ++changes;
    return S_OK;
  }
  HRESULT Reserved14() override { return S_OK; }
  int changes = 0;
};

TEST_F(MapEditorTest, WhatListenersDoToNewFeaturesIsStored) {
  HostEditor& session = editor.application().editor();
  com::Ref<IHostWorkspace> workspace;
  streets.As<IHostDataset>()->GetWorkspace(workspace.Out());
  ASSERT_EQ(session.StartEditing(workspace), S_OK);
  const auto linker = com::Make<Linker>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::Advise(session.Unknown(), linker, IHostEditorEvents::iid, &cookie), S_OK);
  const auto corner = New<IHostPoint>(CLSID_HostPoint);
  for (const double x : {0.0, 10.0}) {
    corner->PutCoords(x, 0);
    if (x == 0) session.sketch().put_GeometryType(hostGeometryPolyline);
    session.sketch().AddPoint(corner, VARIANT_FALSE);
  }
  EXPECT_EQ(editor.FinishSketch(), S_OK);
  EXPECT_EQ(com::Unadvise(session.Unknown(), IHostEditorEvents::iid, &cookie), S_OK);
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
  EXPECT_EQ(std::pair(x, y), std::pair(5.0, 5.0));
}

}  // namespace
}  // namespace host
