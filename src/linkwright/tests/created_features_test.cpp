// "Create Features" draws features while their corners are constructed. After a correction, "Compute Survey
// Network" and "Update Feature Vertices..." they lie where plain geometry has them. Another form is one more
// row.
#include "common/tool_forms/testing/world.h"
#include "idl/calcweb.h"
#include "idl/markcraft.h"
#include "linkwright/tests/linked_map.h"
#include "ui/controls/list_view.h"

namespace linkwright {
namespace {

using editor_testing::Vec, editor_testing::World;

// Checks drawn features against geometry worked out apart from the program. The constructor types
// the forms of `kFeatures` into the editor, which gives one feature in each layer. Look then
// computes the spots from `places`, by direction and distance from known points, and measures how
// far the shape is from them. Try changes the known points and their `places` alike, computes the
// network, updates the features and looks, then takes everything back and looks again. The
// direction counts clockwise from north with 400 gons to the circle, so 300 gons and 50 from a
// point is 50 to its west.
struct Spot {  // on the feature, as seen from a known point
  std::string from;
  double gons, distance;
};
// For the kerb's curve, which leaves south eastwards and turns left by 100 gons with radius 20. It
// ends 20 east and 20 north, a chord of 28.28 at 50 gons. Its middle is 15.31 away at 75 gons, and
// a straight line to the end would miss that by 5.86.
const double kRadius = 20, kChord = kRadius * std::sqrt(2),
             kHalfChord = 2 * kRadius * std::sin(std::numbers::pi / 8);  // to the middle of a quarter circle
const struct {
  const char16_t* layer;
  HostGeometryType type;
  std::vector<std::vector<const char16_t*>> forms;  // each by its name in "New", then what is typed
  std::vector<Spot> spots;
} kFeatures[] = {
    {u"Trees", hostGeometryPoint, {{u"Dir-Dist", u"north", u"300", u"40"}}, {{"north", 300, 40}}},
    {u"Plots",
     hostGeometryPolygon,
     {{u"Dir-Dist", u"south", u"300", u"50"},
      {u"Dir-Dist", u"south", u"350", u"80"},
      {u"Dir-Dist", u"southwest", u"50", u"80"}},
     {{"south", 300, 50}, {"south", 350, 80}, {"southwest", 50, 80}}},
    {u"Kerbs",
     hostGeometryPolyline,
     {{u"Circular Curve", u"south", u"Tangent", u"100", u"Delta", u"100", u"Radius", u"20", u"Left", u"End"},
      {u"Dir-Dist", u"north", u"50", u"50"}},
     {{"south", 0, 0}, {"south", 75, kHalfChord}, {"south", 50, kChord}, {"north", 50, 50}}}};

struct CreatedFeatures : LinkedMap, World {
  CreatedFeatures() : World(*this, {kEast, kNorth}) {
    for (const auto& [name, at] : editor_testing::kCorners) AddKnown(name, at, {survey});
    AddKnown("double", {250, 0}, {survey});
    for (const auto& [name, coordinates] : given) places[name] = PlaceOf(coordinates[0]);
    Show(dataset);
    for (const auto& each : kFeatures) layers.push_back(Show(NewFeatures(each.layer, each.type)));
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    // This has to come before the forms are filled in, as their directions and angles are typed in
    // gons.
    for (const int type : {voskSurveyUOMDirection, voskSurveyUOMAngle}) {
      driver.Next([=, this] {
        driver.Click(driver.Control(1000 + type));
        driver.Key(ui::VK_DOWN);  // gon
        driver.Key(ui::VK_RETURN);
        driver.Key(ui::VK_RETURN);
      });
      EXPECT_EQ(Command(CLSID_OptionsCommand)->OnClick(), S_OK);
    }
    host::testing::Use(driver, editor, [&] {
      for (const auto& each : kFeatures) {
        // Queued first, since opening the menu on the line below is what sets these clicks off.
        driver.Next([&] {
          driver.ClickMenuItem(u"Target Layer");
          driver.ClickMenuItem(each.layer);
        });
        host::testing::OpenMenu(driver, editor, 3);
        for (const auto& form : each.forms) Fill(form);
        // Pressed once after the forms of a layer, so that their corners become one feature.
        driver.Key(ui::VK_F2);
      }
    });
    LookAt(300, 130, 1500);
    // The drawing was done while editing. It must outlast the TakeBack in Try, because Look reads
    // the features again afterwards.
    Keep();
  }
  void Fill(const std::vector<const char16_t*>& form) {
    driver.Next([&] { driver.ClickMenuItem(form[0]); });
    host::testing::Press(driver, editor, u"New");
    // Pressed for the first form alone; `creates` remembers it for the later ones, so the setting
    // isn't switched a second time.
    if (!std::exchange(creates, true)) host::testing::Press(driver, editor, u"Create Features");
    // Entry 0 was the name in the menu; the values start at 1, in the order of the fields.
    for (std::size_t i = 1; i < form.size(); ++i) {
      driver.Type(form[i]);
      driver.Key(ui::VK_TAB);
    }
    driver.Key(ui::VK_TAB);  // out of the field of the new point
  }

  void Look(const std::string& when) {
    for (std::size_t i = 0; i < layers.size(); ++i) {
      Ref<IHostFeatureClass> features;
      Ref<IHostGeometry> shape;
      layers[i]->get_FeatureClass(features.Out());
      // Id 1 is the single feature that the constructor drew in this layer.
      Feature(features.As<IHostTable>(), 1)->get_Shape(shape.Out());
      for (const auto& [from, gons, distance] : kFeatures[i].spots) {
        const double azimuth = gons * std::numbers::pi / 200;
        const Vec at = places[from] + Vec{std::sin(azimuth), std::cos(azimuth)} * distance;
        double off = -1;
        shape.As<IHostGeometryProximity>()->ReturnDistance(At(at.x, at.y), &off);
        EXPECT_NEAR(off, 0, 0.0005) << when << ": " << os::ToUtf8(kFeatures[i].layer) << " from " << from;
      }
    }
  }
  void Try(const std::string& what, const std::function<void()>& change) {
    const auto before = places;
    change();
    // The order matters: the network first moves the constructed points after the known ones, and
    // then the update moves the vertices to where those points are now.
    EXPECT_EQ(Command(CLSID_ComputeAllCmd)->OnClick(), S_OK);
    EXPECT_TRUE(driver.WaitFor([&] {
      // The computation goes on after OnClick, so its log is polled until the last row reports the
      // end. Without a window or rows the wait continues.
      const auto* log = host::testing::FindIn<ui::ListView>(driver.Find(u"Calcweb"));
      const int rows = log ? log->RowCount() : 0;
      return rows > 0 && log->Text(rows - 1, 0).find(u"FINISH") != std::u16string::npos;
    }));
    driver.ClickCaptionButton(driver.Find(u"Calcweb"), ui::HTCLOSE);
    // The log must be gone before the next Try, which would otherwise find this one with its
    // FINISH and not wait for its own computation.
    EXPECT_TRUE(driver.WaitFor([&] { return !driver.Find(u"Calcweb"); }));
    for (const auto& layer : layers) Select(layer);
    driver.Next([&] { driver.Click(ui::IDOK); });
    EXPECT_EQ(Command(CLSID_UpdateCommand)->OnClick(), S_OK);
    Look(what);
    TakeBack();
    Keep();
    places = before;
    Look(what + ", undone");
  }

  std::map<std::string, Vec> places;                   // of the known points
  std::vector<Ref<IHostRenderedFeatureLayer>> layers;  // with a feature each
  bool creates = false;
};

TEST_F(CreatedFeatures, FollowTheirPoints) {
  Look("drawn");
  for (const std::string name : {"south", "north"}) {
    Try(name + " corrected", [&] {
      World::Move(given[name][0], {{0.3, -0.2}});
      // These points are in one project, so the whole correction shows on the map.
      places[name] = places[name] + Vec{0.3, -0.2};
    });
  }
  Try("a double merged", [&] {
    Pick(CLSID_SurveyPointMergeTool);
    for (const char* point : {"double", "south"}) Click(places[point].x, places[point].y);
    // `double` needs no new place, as no spot is seen from it.
    places["south"] = (places["south"] + places["double"]) * 0.5;
  });
}

}  // namespace
}  // namespace linkwright
