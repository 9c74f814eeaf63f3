// Features follow their survey points. Expected places come from formulas and from least squares, computed
// apart.
#include "linkwright/tests/linked_map.h"

#include "ui/controls/controls.h"

namespace linkwright {
namespace {

// Selects features, works the update dialog and compares the vertices afterwards. The constructors
// are inherited so that other fixtures can choose the reference of the survey dataset; the parcels
// stay in zone 32.
struct UpdateTest : LinkedMap {
  using LinkedMap::LinkedMap;

  // Call it when data and links are stored. They are then older than the edit session, and a later
  // Undo() takes back the update alone. Selections are made last, one layer after the other, and
  // add up.
  void Start(const std::vector<Ref<IHostTable>>& features) {
    Show(dataset);
    std::vector<Ref<IHostRenderedFeatureLayer>> layers;
    for (const Ref<IHostTable>& each : features) layers.push_back(Show(each));
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    for (const Ref<IHostRenderedFeatureLayer>& layer : layers) Select(layer);
  }
  // Returns what the command returns. With set, linked vertices go exactly to their points; with
  // apply, the rest follow by a transformation, and so do the linked ones if set is off.
  // Transformation 0 keeps angles and 1 is affine. What is passed as meanwhile runs when the
  // dialog is already open.
  HRESULT Update(bool set, bool apply, int transformation = 0, const std::function<void()>& meanwhile = {}) {
    driver.Next([=, this] {
      if (meanwhile) meanwhile();
      const auto check = [&](int id, bool on) {
        // A click toggles the box, so it is clicked only if it differs from what is wanted. The
        // helper thus doesn't depend on the state in which the dialog opens.
        if (ui::IsChecked(driver.Control(id)) != on) driver.Click(id);
      };
      check(IDC_SET_VERTICES, set);
      check(IDC_APPLY, apply);
      ui::Choices(driver.Control(IDC_TRANSFORMATIONS)).Select(transformation);
      driver.Picture("update_dialog");
      driver.Click(ui::IDOK);
    });
    return Command(CLSID_UpdateCommand)->OnClick();
  }
  void ExpectVertices(const Ref<IHostTable>& table, int32_t id, const Places& expected, double tolerance) {
    const std::vector<common::FeatureVertex> vertices = Vertices(table, id);
    // Has to stop here if the counts differ, because the loop uses one index for both lists.
    ASSERT_EQ(vertices.size(), expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i) {
      EXPECT_NEAR(vertices[i].x - kEast, expected[i].first, tolerance) << i;
      EXPECT_NEAR(vertices[i].y - kNorth, expected[i].second, tolerance) << i;
    }
  }
  const Ref<IHostTable> parcels = NewFeatures(u"Parcels", hostGeometryPolygon);
};

TEST_F(UpdateTest, OtherCornersFollowTheLinkedOnes) {
  AddPoints({{100, 20}, {160, 100}, {120, 133}});
  Add(parcels, u"", 0, Area({{{0, 0}, {100, 0}, {100, 50}, {0, 50}}}));
  Link(parcels, 1, {{0, 1}, {1, 2}, {2, 3}});
  Start({parcels});
  LookAt(80, 60, 300);
  EXPECT_EQ(Update(false, true), S_OK);
  // Least squares over the three linked corners gives x' = 0.612 x - 0.812 y + 99.4 and y' = 0.812
  // x + 0.612 y + 20. The free corner (0, 50) goes to (99.4 - 40.6, 20 + 30.6) = (58.8, 50.6). The
  // linked corners miss their points by up to 1.2 m, since three points don't fit exactly.
  ExpectVertices(parcels, 1, {{99.4, 20}, {160.6, 101.2}, {120, 131.8}, {58.8, 50.6}}, 1e-3);
  EXPECT_EQ(LastStep(), u"Update Features based on Survey Points");
  Undo();
  ExpectVertices(parcels, 1, {{0, 0}, {100, 0}, {100, 50}, {0, 50}}, 1e-6);

  EXPECT_EQ(Update(true, true), S_OK);
  // The same transformation, but now the linked corners are put on their points. The free one is
  // where it was before, so the transformation still comes from the old places of the linked ones.
  ExpectVertices(parcels, 1, {{100, 20}, {160, 100}, {120, 133}, {58.8, 50.6}}, 1e-3);
  EXPECT_EQ(Links(parcels, 1), "1 2 3 0");
  driver.Idle();
  driver.Picture("updated");
}

// A quarter turn, as of a plot that was drawn from a bad orientation.
TEST_F(UpdateTest, CornersInDegreesKeepTheirAngles) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
  const Ref<IHostTable> lots = NewTable(workspace, u"Lots", hostGeometryPolygon, GUID_NULL, u"", degrees);
  EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(lots.As<IHostFeatureClass>()), S_OK);
  const Ref<IHostGeometry> lot = Area({{{0, 0}, {100, 0}, {100, 50}, {0, 50}}});
  EXPECT_EQ(lot->put_SpatialReference(ProjectedReference(kZone32)), S_OK);
  EXPECT_EQ(lot->Project(degrees), S_OK);
  // The turn is x' = -y, y' = x, which takes the free corner (0, 50) to (-50, 0). Worked out in
  // degrees it would fail, because a degree of longitude is shorter here than one of latitude.
  AddPoints({{0, 0}, {0, 100}, {-50, 100}});
  Add(lots, u"", 0, lot);
  Link(lots, 1, {{0, 1}, {1, 2}, {2, 3}});
  Start({lots});
  EXPECT_EQ(Update(false, true), S_OK);
  std::vector<common::FeatureVertex> corners = Vertices(lots, 1);
  // Back to metres, so that the expected place and the tolerance of a millimetre can be written as
  // such.
  ASSERT_EQ(common::ProjectVertices(degrees, ProjectedReference(kZone32), &corners), S_OK);
  ASSERT_EQ(corners.size(), 4u);
  EXPECT_NEAR(corners[3].x - kEast, -50, 1e-3);
  EXPECT_NEAR(corners[3].y - kNorth, 0, 1e-3);
}

struct FijianUpdateTest : UpdateTest {
  FijianUpdateTest() : UpdateTest(32760) {}
};

// A quarter turn again, about a corner that lies west of the date line; the others cross it.
TEST_F(FijianUpdateTest, CornersStayTogetherBesideTheDateLine) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4326), zone = ProjectedReference(32760);
  const Ref<IHostTable> lots = NewTable(workspace, u"Lots", hostGeometryPolygon, GUID_NULL, u"", degrees);
  constexpr double kLine = 817717, kHere = 8008000;
  // At() and AddPoints() add kEast and kNorth, so these are taken off here: shift is 817717 - 20 -
  // 500000 = 317697 and up is 2708000. The first corner lies 20 m west of the line, and the side
  // of 100 m reaches 80 m past it.
  const double shift = kLine - 20 - kEast, up = kHere - kNorth;
  EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(lots.As<IHostFeatureClass>()), S_OK);
  const Ref<IHostGeometry> lot =
      Area({{{shift, up}, {shift + 100, up}, {shift + 100, up + 50}, {shift, up + 50}}});
  EXPECT_EQ(lot->put_SpatialReference(zone), S_OK);
  EXPECT_EQ(lot->Project(degrees), S_OK);
  AddPoints({{shift, up}, {shift, up + 100}, {shift - 50, up + 100}});
  Add(lots, u"", 0, lot);
  Link(lots, 1, {{0, 1}, {1, 2}, {2, 3}});
  Start({lots});
  EXPECT_EQ(Update(false, true), S_OK);
  std::vector<common::FeatureVertex> corners = Vertices(lots, 1);
  // Longitude jumps from 180 to -180 inside the lot. Whatever is done to keep the corners together
  // while computing, the stored values have to be back in the usual range.
  for (const common::FeatureVertex& corner : corners) EXPECT_LE(std::abs(corner.x), 180);
  ASSERT_EQ(common::ProjectVertices(degrees, zone, &corners), S_OK);
  ASSERT_EQ(corners.size(), 4u);
  EXPECT_NEAR(corners[3].x - kEast, shift - 50, 1e-3);
  EXPECT_NEAR(corners[3].y - kNorth, up, 1e-3);
}

struct AustrianUpdateTest : UpdateTest {
  AustrianUpdateTest() : UpdateTest(31287) {}
};

// A way to another datum and back would cost a millimetre each time.
TEST_F(AustrianUpdateTest, FeaturesInDegreesStayWhereTheirPointsAre) {
  const Ref<IHostGeometry> lot = Area({{{0, 0}, {100, 0}, {100, 50}, {0, 50}}});
  std::vector<common::FeatureVertex> places;
  EXPECT_EQ(lot->put_SpatialReference(ProjectedReference(kZone32)), S_OK);
  EXPECT_EQ(lot->Project(ProjectedReference(31287)), S_OK);
  ASSERT_EQ(common::ReadVertices(lot, &places), S_OK);
  // The points are put exactly on the first three corners, already in the dataset's own reference,
  // so the update has nothing to move. AddPoints() won't do here because it adds the zone 32
  // offsets.
  for (int i = 0; i < 3; ++i) NewPoint(os::Digits(i + 1).c_str(), places[i].x, places[i].y);
  std::vector<Ref<IHostTable>> classes;
  for (const auto& [datum, name] : {std::pair(4312, u"Lots"), {4326, u"WorldLots"}}) {
    const Ref<IHostSpatialReference> degrees = GeographicReference(datum);
    classes.push_back(NewTable(workspace, name, hostGeometryPolygon, GUID_NULL, u"", degrees));
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(classes.back().As<IHostFeatureClass>()), S_OK);
    Ref<IHostClone> copy;
    // Project changes a geometry in place. Both classes must start from the same lot, not the
    // second from the result of the first.
    EXPECT_EQ(lot.As<IHostClone>()->Clone(copy.Out()), S_OK);
    EXPECT_EQ(copy.As<IHostGeometry>()->Project(degrees), S_OK);
    Add(classes.back(), u"", 0, copy.As<IHostGeometry>());
    Link(classes.back(), 1, {{0, 1}, {1, 2}, {2, 3}});
  }
  std::vector<std::vector<common::FeatureVertex>> before;
  for (const Ref<IHostTable>& lots : classes) before.push_back(Vertices(lots, 1));
  Start(classes);
  EXPECT_EQ(Update(false, true), S_OK);
  for (std::size_t k = 0; k < classes.size(); ++k) {
    const std::vector<common::FeatureVertex> after = Vertices(classes[k], 1);
    ASSERT_EQ(after.size(), before[k].size());
    for (std::size_t i = 0; i < after.size(); ++i) {
      // In degrees: 1e-9 is about a tenth of a millimetre on the ground, well below the millimetre
      // that a detour would cost.
      EXPECT_NEAR(after[i].x, before[k][i].x, 1e-9) << k << i;
      EXPECT_NEAR(after[i].y, before[k][i].y, 1e-9) << k << i;
    }
  }
}

TEST_F(UpdateTest, AFenceAroundAPlotStaysClosed) {
  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  AddPoints({{3, 1}, {50, 2}});
  Add(fences, u"", 0, Line({{0, 0}, {50, 0}, {50, 40}, {0, 0}}));
  // Vertex 3 lies on vertex 0 but has no link of its own. It has to go along to (3, 1), even
  // though no transformation is applied, or the fence would open.
  Link(fences, 1, {{0, 1}, {1, 2}});
  Start({fences});
  EXPECT_EQ(Update(true, false), S_OK);
  ExpectVertices(fences, 1, {{3, 1}, {50, 2}, {50, 40}, {3, 1}}, 1e-3);
}

// x' = 1.1 x + 0.1 y + 5, y' = 0.2 x + 0.9 y + 7
TEST_F(UpdateTest, FourLinkedCornersDefineAnAffineTransformation) {
  AddPoints({{5, 7}, {115, 27}, {120, 72}, {10, 52}});
  Add(parcels, u"", 0, Area({{{0, 0}, {100, 0}, {100, 50}, {50, 80}, {0, 50}}}));
  // Index 3, the corner (50, 80), is left out. By the formulas it goes to 55 + 8 + 5 = 68 and 10 +
  // 72 + 7 = 89.
  Link(parcels, 1, {{0, 1}, {1, 2}, {2, 3}, {4, 4}});
  Start({parcels});
  EXPECT_EQ(Update(false, true, 1), S_OK);
  ExpectVertices(parcels, 1, {{5, 7}, {115, 27}, {120, 72}, {68, 89}, {10, 52}}, 1e-3);
}

// With what was read before the choice, the fence would be moved a second time.
TEST_F(UpdateTest, WhatOthersMoveWhileTheDialogIsOpenCounts) {
  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  AddPoints({{10, 0}, {60, 0}});
  Add(fences, u"", 0, Line({{0, 0}, {50, 0}, {50, 40}}));
  Link(fences, 1, {{0, 1}, {1, 2}});
  Start({fences});
  EXPECT_EQ(
      Update(false, true, 0,
             [&] {
               // A colleague has already moved the fence by the 10 m. If the update used the old
               // vertices, it would find that shift again and end at 20 and 70. The links are set
               // again because Line() makes vertices without IDs.
               EXPECT_EQ(common::StoreShape(Feature(fences, 1), Line({{10, 0}, {60, 0}, {60, 40}})), S_OK);
               Link(fences, 1, {{0, 1}, {1, 2}});
             }),
      S_OK);
  ExpectVertices(fences, 1, {{10, 0}, {60, 0}, {60, 40}}, 1e-3);

  EXPECT_EQ(Update(true, false, 0,
                   [&] {
                     // Now the point moves instead of the fence. Vertex 0 must go to its new
                     // northing, 7, rather than the one that was read when the dialog opened.
                     const Ref<IKVPoint> corner = Find(u"1");
                     const Ref<IKVCoordinate> place = CurrentOf(corner);
                     EXPECT_EQ(place->put_Northing(Variant(kNorth + 7)), S_OK);
                     EXPECT_EQ(place.As<ISurveyObject>()->Store(), S_OK);
                     Store(corner);
                   }),
            S_OK);
  ExpectVertices(fences, 1, {{10, 7}, {60, 0}, {60, 40}}, 1e-3);
}

TEST_F(UpdateTest, FeaturesThatLieAtTheirPointsArentStored) {
  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  AddPoints({{0, 0}, {50, 0}});
  Add(fences, u"", 0, Line({{0, 0}, {50, 0}, {50, 40}}));
  Link(fences, 1, {{0, 1}, {1, 2}});
  Start({fences});
  EXPECT_EQ(Update(true, true), S_OK);
  // Starts as true, so the check fails if HasEdits leaves it alone.
  VARIANT_BOOL edits = VARIANT_TRUE;
  EXPECT_EQ(HostEditor().HasEdits(&edits), S_OK);
  EXPECT_FALSE(edits);
}

// Both datasets have a point 1.
TEST_F(UpdateTest, PointsOfAnotherDatasetWithTheSameNumberDontCount) {
  const Ref<IHostTable> stones = NewFeatures(u"Stones", hostGeometryPoint),
                        poles = NewFeatures(u"Poles", hostGeometryPoint, false);
  const Ref<ISurveyDataset> other = AddDataset(u"Other", ProjectedReference(kZone32));
  EXPECT_EQ(other.As<IFeatureClassConnectivity>()->Add(poles.As<IHostFeatureClass>()), S_OK);
  AddPoints({{10, 10}});
  // Its name is "2" as the count goes on, but its ID in the other dataset is 1. If the poles were
  // looked up in the wrong dataset, they would land at (10, 10).
  In(other, [&] { AddPoints({{500, 500}}); });
  Add(stones, u"", 0, At(11, 10));
  Add(poles, u"", 0, At(501, 500));
  Link(stones, 1, {{0, 1}});
  Link(poles, 1, {{0, 1}});
  Start({stones, poles});
  EXPECT_EQ(Update(true, false), S_OK);
  ExpectVertices(stones, 1, {{10, 10}}, 1e-3);
  ExpectVertices(poles, 1, {{500, 500}}, 1e-3);
}

// Arcs, holes, parts, heights and IDs come out as they went in.
TEST_F(UpdateTest, NothingElseChanges) {
  const Ref<IHostTable> kerbs = NewFeatures(u"Kerbs", hostGeometryPolyline);
  const auto kerb = New<IHostPolyline>(CLSID_HostPolyline);
  for (const double y : {0, 100}) {
    // One path for y = 0 and one for y = 100, each a straight piece and a half circle. Every path
    // has three vertices, so the second starts at index 3 and its arc ends at index 5.
    const auto path = New<IHostPolyline>(CLSID_HostPolygon);
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    arc->PutCoordsByAngle(At(30, y), std::numbers::pi, std::numbers::pi, 10);
    path.As<IHostPointCollection>()->AddPoint(At(0, y));
    path.As<IHostPointCollection>()->AddPoint(At(20, y));
    path.As<IHostCurve>()->AddSegment(arc);
    ASSERT_EQ(kerb.As<IHostGeometryCollection>()->AddGeometry(path), S_OK);
  }
  Add(kerbs, u"", 0, kerb);
  Add(parcels, u"", 0,
      Area({{{0, 0}, {0, 100}, {100, 100}, {100, 0}}, {{40, 40}, {60, 40}, {60, 60}, {40, 60}}}));
  AddPoints({{2, 1}, {41, 102}, {0, 0}, {103, 0}, {0, 97}});
  Link(kerbs, 1, {{0, 1}, {5, 2}});
  // Indices count the closing point of the outer ring, which is 4, so 5 is the hole's corner (40,
  // 40). It goes to point 3 at (0, 0) and appears as the fifth vertex in the list expected below.
  Link(parcels, 1, {{5, 3}, {1, 5}, {3, 4}});
  Start({kerbs, parcels});
  // Counts the circular arcs and checks that they are still half circles. The second one has to be
  // built anew, since its end moves from (40, 100) to (41, 102) while its start stays.
  const auto arcs = [&] {
    int count = 0;
    Ref<IHostGeometry> shape;
    Ref<IHostSegmentEnumerator> segments;
    Ref<IHostSegment> segment;
    int32_t part = 0, index = 0;
    Feature(kerbs, 1)->get_Shape(shape.Out());
    shape.As<IHostCurve>()->Segments(segments.Out());
    while (segments->Next(segment.Out(), &part, &index) == S_OK && segment) {
      double angle = 0;
      const auto arc = segment.As<IHostCircularArc>();
      if (!arc) continue;
      arc->get_CentralAngle(&angle);
      EXPECT_NEAR(std::abs(angle), std::numbers::pi, 1e-6);
      ++count;
    }
    return count;
  };
  EXPECT_EQ(Update(true, false), S_OK);
  ExpectVertices(kerbs, 1, {{2, 1}, {20, 0}, {40, 0}, {0, 100}, {20, 100}, {41, 102}}, 1e-3);
  ExpectVertices(parcels, 1, {{0, 0}, {0, 97}, {100, 100}, {103, 0}, {0, 0}, {60, 40}, {60, 60}, {40, 60}},
                 1e-3);
  EXPECT_EQ(arcs(), 2);
  Undo();
  EXPECT_EQ(Update(true, true, 1), S_OK) << "an affine transformation makes no arcs of arcs";
  EXPECT_EQ(arcs(), 2);
  EXPECT_EQ(Links(kerbs, 1), "1 0 0 0 0 2");
}

// Other programs leave parts of a single vertex.
TEST_F(UpdateTest, ALoneVertexMovesNoOtherPart) {
  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  const auto fence = New<IHostGeometryCollection>(CLSID_HostPolyline);
  for (const Places& part : {Places{{0, 0}, {10, 0}}, {{20, 0}}, {{30, 0}, {40, 0}}}) {
    const auto path = New<IHostGeometry>(CLSID_HostPolygon);
    for (const auto& [x, y] : part) path.As<IHostPointCollection>()->AddPoint(At(x, y));
    ASSERT_EQ(fence->AddGeometry(path), S_OK);
  }
  Add(fences, u"", 0, fence.As<IHostGeometry>());
  AddPoints({{30, 5}});
  // Index 3 is the first vertex of the third part: the first part has 0 and 1, the lone vertex is
  // 2.
  Link(fences, 1, {{3, 1}});
  Start({fences});
  EXPECT_EQ(Update(true, false), S_OK);
  ExpectVertices(fences, 1, {{0, 0}, {10, 0}, {20, 0}, {30, 5}, {40, 0}}, 1e-3);
}

// A kerb of two arcs, each through the point between its ends, as field codes make them.
TEST_F(UpdateTest, ArcsGoThroughTheirPoints) {
  const Ref<IHostTable> kerbs = NewFeatures(u"Kerbs", hostGeometryPolyline);
  const auto kerb = New<IHostPolyline>(CLSID_HostPolyline);
  Places places = {{0, 0}, {10, 3}, {20, 0}, {30, -4}, {40, 0}};
  const auto linked = [&](int point) {
    const Ref<IHostPoint> at = At(places[point - 1].first, places[point - 1].second);
    // Switched on before the ID is set, so that the point carries it into the arc. The links are
    // thus there from the start, without a call of Link().
    at.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    at->put_ID(point);
    return at;
  };
  AddPoints(places);
  // The arcs go through points 1, 2, 3 and 3, 4, 5. Points 2 and 4 lie within an arc and not at
  // the end of a segment, yet have to be followed as well.
  for (const int from : {1, 3}) {
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    EXPECT_EQ(arc.As<IHostCircularArcConstruction>()->ConstructThreePoints(linked(from), linked(from + 1),
                                                                           linked(from + 2)),
              S_OK);
    kerb.As<IHostCurve>()->AddSegment(arc);
  }
  Add(kerbs, u"", 0, kerb);
  Start({kerbs});
  // True if the link cache reports at least one vertex that isn't at its point. Time is advanced
  // first, so that what waits for a timer has been done.
  const auto isMarked = [&] {
    Ref<IEnumLinkInfo> links;
    int red = 0;
    driver.Advance(1000);
    EXPECT_EQ(dataset.As<IFeatureSurveyLinkCache>()->GetLinksByFeature(Feature(kerbs, 1), links.Out()), S_OK);
    for (Ref<ILinkInfo> link; links && links->Next(link.Out()) == S_OK && link;) {
      auto state = voskSurveyVertexStateUnknown;
      link->get_VertexState(&state);
      red += state != voskSurveySnappedVertex;
    }
    return red > 0;
  };
  LookAt(20, 0, 60);
  EXPECT_FALSE(isMarked());
  for (int point = 1; point <= 5; ++point) {
    const Ref<IKVPoint> corrected = Find(os::Digits(point));
    const Ref<IKVCoordinate> place = CurrentOf(corrected);
    // A reference, so the additions below also change the expected place. Each round thus checks
    // the kerb against the points corrected so far and those still to come.
    auto& [east, north] = places[point - 1];
    place->put_Easting(Variant(kEast + (east += 0.1)));
    place->put_Northing(Variant(kNorth + (north += 0.3)));
    EXPECT_EQ(place.As<ISurveyObject>()->Store(), S_OK);
    Store(corrected);
    EXPECT_TRUE(isMarked()) << point;
    EXPECT_EQ(Update(true, false), S_OK);
    EXPECT_FALSE(isMarked()) << point;
    Ref<IHostGeometry> shape;
    Feature(kerbs, 1)->get_Shape(shape.Out());
    for (const auto& [x, y] : places) {
      double distance = 0;
      // Measures to the curve and not to the vertices, because that is what shows whether an arc
      // runs through its middle point.
      shape.As<IHostGeometryProximity>()->ReturnDistance(At(x, y), &distance);
      EXPECT_LT(distance, 0.0005) << point;
    }
  }
}

TEST_F(UpdateTest, NeedsALinkedVertex) {
  AddPoints({{10, 10}});
  Add(parcels, u"", 0, Area({{{0, 0}, {0, 50}, {50, 50}}}));
  Start({parcels});
  // Fails before a dialog opens, so no step is queued for one.
  EXPECT_EQ(Command(CLSID_UpdateCommand)->OnClick(), E_FAIL);
  EXPECT_EQ(Reason(), u"None of the selected features is linked to a survey point.");
}

// Hears of the first feature that is stored.
struct FirstStored final : com::Object<FirstStored, IHostFeatureClassEvents> {
  std::function<void()> then;
  HRESULT OnCreate(IHostRow*) override { return S_OK; }
  HRESULT OnDelete(IHostRow*) override { return S_OK; }
  HRESULT OnChange(IHostRow*) override {
    // Emptied before it is called, so later stores, and those that the call itself might cause,
    // don't run it again.
    if (const auto once = std::exchange(then, nullptr)) once();
    return S_OK;
  }
};

TEST_F(UpdateTest, GoesOnPastAFeatureThatCantBeStored) {
  const Ref<IHostTable> stones = NewFeatures(u"Stones", hostGeometryPoint);
  AddPoints({{11, 0}, {21, 0}, {31, 0}});
  for (int i = 1; i <= 3; ++i) {
    Add(stones, u"", 0, At(10 * i, 0));
    Link(stones, i, {{0, i}});
  }
  Start({stones});
  const auto stored = com::Make<FirstStored>();
  uint32_t cookie = 0;
  // Stone 2 disappears at the moment the first feature is stored, when the update is already under
  // way. Its own store then fails, but stone 3 must still be moved, and the error must reach the
  // caller.
  stored->then = [&] { Vanish(u"Stones", 2); };
  EXPECT_EQ(com::AdviseWeakly(stones, stored->Unknown(), IHostFeatureClassEvents::iid, &cookie), S_OK);
  EXPECT_TRUE(FAILED(Update(true, false)));
  EXPECT_EQ(Reason(), u"The row has been deleted.");
  ExpectVertices(stones, 1, {{11, 0}}, 1e-3);
  ExpectVertices(stones, 3, {{31, 0}}, 1e-3);
  // One undo takes back both stones that were stored, so the failure in between hasn't split the
  // step.
  Undo();
  ExpectVertices(stones, 1, {{10, 0}}, 1e-3);
  ExpectVertices(stones, 3, {{30, 0}}, 1e-3);
}

TEST_F(UpdateTest, PointsInOnePlaceDefineNoTransformation) {
  // The linked vertices are 50 m apart, but their points coincide, so no usable scale or direction
  // follows from them.
  AddPoints({{10, 10}, {10, 10}});
  Add(parcels, u"", 0, Area({{{0, 0}, {0, 50}, {50, 50}}}));
  Link(parcels, 1, {{0, 1}, {1, 2}});
  Start({parcels});
  driver.Next([&] {
    driver.Click(IDC_APPLY);
    driver.Click(ui::IDOK);
  });
  // The second step answers the message that follows the dialog. Both are queued beforehand, as
  // OnClick returns only after the message is closed. The command then reports success, having
  // moved nothing.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"The transformation parameters could not be determined.");
    EXPECT_EQ(ui::GetWindowText(driver.Active()), u"Update Feature Vertices");
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Command(CLSID_UpdateCommand)->OnClick(), S_OK);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  ExpectVertices(parcels, 1, {{0, 0}, {0, 50}, {50, 50}}, 1e-6);
}

}  // namespace
}  // namespace linkwright
