/*
 * Drives tables of features through their COM interfaces: searches by place, shapes in several
 * spatial references, cursors, vertex numbers and events. The searches go the same way: At wraps a
 * geometry and a relation in a filter, and Names lists the rows that the table finds with it.
 * Points are placed so that a rough comparison of boxes and an exact one of shapes give different
 * answers. One test also counts the instructions that SQLite executes, through a hook that has to
 * be set before the workspace is opened.
 */
#include <sqlite3.h>

#include "com/events.h"
#include "com/object.h"
#include "geodb/testing/workspace.h"
#include "idl/host_spatial_reference.h"

namespace geodb::testing {
namespace {

// Takes an EPSG code, such as 32632 for zone 32 north of UTM. A failure marks the test as failed
// but doesn't end it; the caller gets the reference as it is then.
Ref<IHostSpatialReference> Projected(int32_t code) {
  Ref<IHostSpatialReference> reference;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateProjectedCoordinateSystem(code, reference.Out()),
            S_OK);
  return reference;
}

// A null geometry is allowed and makes a filter that doesn't restrict the place.
Ref<IHostSpatialFilter> At(IHostGeometry* geometry, HostSpatialRelation relation) {
  const Ref<IHostSpatialFilter> filter = New<IHostSpatialFilter>(CLSID_HostSpatialFilter);
  filter->putref_Geometry(geometry);
  filter->put_SpatialRel(relation);
  return filter;
}

TEST(Features, AreFoundByPlaceAndProjected) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostSpatialReference> utm32 = Projected(32632), utm33 = Projected(32633);
  // Sets the range of coordinates that the table can hold. The point at x = -5 further down is
  // refused because of it.
  utm32->SetDomain(0, 1e6, 0, 1e7);
  const Ref<IHostTable> table = NewTable(workspace, u"Points", hostGeometryPoint, GUID_NULL, u"", utm32);
  Add(table, u"a", 0, NewPoint(500000, 5500000));
  Add(table, u"b", 0, NewPoint(500010, 5500010));
  Add(table, u"none");

  const Ref<IHostEnvelope> box = New<IHostEnvelope>(CLSID_HostEnvelope);
  // The box ends at 500005, between a at 500000 and b at 500010.
  CHECK_OK(box->PutCoords(499990, 5499990, 500005, 5500005));
  CHECK_OK(box->put_SpatialReference(utm32));
  EXPECT_EQ(Names(table, At(box, hostRelationEnvelopeIntersects)), u"a");
  EXPECT_EQ(Names(table, At(box, hostRelationWithin)), u"a");
  // Without a geometry the row that has no shape is found as well.
  EXPECT_EQ(Names(table, At(nullptr, hostRelationIntersects)), u"a b none");

  // A triangle whose box holds both points, in another reference.
  const Ref<IHostRing> triangle = New<IHostRing>(CLSID_HostRing);
  // The long side runs along x + y = 6000010. For a the sum is 6000000, which is inside, for b
  // 6000020, which is outside, although the box up to 500020 and 5500020 holds both. The last
  // point repeats the first to close the ring.
  for (const auto& [x, y] :
       {std::pair{499990., 5499990.}, {499990., 5500020.}, {500020., 5499990.}, {499990., 5499990.}})
    CHECK_OK(triangle.As<IHostPointCollection>()->AddPoint(NewPoint(x, y)));
  CHECK_OK(triangle->put_SpatialReference(utm32));
  EXPECT_EQ(Names(table, At(triangle, hostRelationEnvelopeIntersects)), u"a b");
  EXPECT_EQ(Names(table, At(triangle, hostRelationIntersects)), u"a");
  // Changes the coordinates of the triangle itself. The search must bring them back into the
  // table's reference before it compares.
  CHECK_OK(triangle->Project(utm33));
  EXPECT_EQ(Names(table, At(triangle, hostRelationIntersects)), u"a");

  const Ref<IHostQueryFilter> filter = Where(u"Name = 'a'");
  CHECK_OK(filter->putref_OutputSpatialReference(String(u"Shape").get(), utm33));
  Ref<IHostFeatureCursor> cursor;
  Ref<IHostFeature> feature;
  Ref<IHostGeometry> shape;
  CHECK_OK(table.As<IHostFeatureClass>()->Search(filter, VARIANT_FALSE, cursor.Out()));
  CHECK_OK(cursor->NextFeature(feature.Out()));
  CHECK_OK(feature->get_ShapeCopy(shape.Out()));
  double x = 0, y = 0;
  CHECK_OK(shape.As<IHostPoint>()->QueryCoords(&x, &y));
  // Zone 33 has its central meridian 6 degrees further east, so the point at x = 500000 in zone 32
  // lies far to the west there, below 100000.
  EXPECT_LT(x, 100000);
  // Fetched by its ID it has the table's reference again.
  Ref<IHostFeature> same;
  int32_t id = 0;
  CHECK_OK(feature->get_OID(&id));
  CHECK_OK(table.As<IHostFeatureClass>()->GetFeature(id, same.Out()));
  // As long as a feature is held, its ID leads to the same object, even if that came from a search
  // with another output reference.
  EXPECT_EQ(same.get(), feature.get());
  Ref<IHostGeometry> stored;
  CHECK_OK(same->get_Shape(stored.Out()));
  CHECK_OK(stored.As<IHostPoint>()->QueryCoords(&x, &y));
  EXPECT_EQ(x, 500000);
  CHECK_OK(feature->putref_Shape(shape));  // goes back in its own reference
  CHECK_OK(feature->Store());
  // The box is in zone 32. It finds the point only if the shape was converted back on its way into
  // the table.
  EXPECT_EQ(Names(table, At(box, hostRelationIntersects)), u"a");

  EXPECT_EQ(feature->putref_Shape(NewPoint(-5, 0)), HOST_E_COORDINATES_OUT_OF_BOUNDS);
  // A ring doesn't fit into a table of points.
  EXPECT_TRUE(FAILED(feature->putref_Shape(triangle)));
  Ref<IHostEnvelope> extent;
  CHECK_OK(table.As<IHostSpatialDataset>()->get_Extent(extent.Out()));
  CHECK_OK(extent->get_XMax(&x));
  // The largest x is still that of b: neither the refused shapes nor the way there and back of a
  // have widened the extent.
  EXPECT_EQ(x, 500010);
}

// The next one lies in the triangle's box alone.
TEST(Features, ACursorDeletesTheLastOneThatItGave) {
  const Ref<IHostTable> table = NewTable(NewWorkspace(), u"Points", hostGeometryPoint);
  Add(table, u"in", 0, NewPoint(1, 1));
  Add(table, u"beside", 0, NewPoint(9, 9));
  const Ref<IHostRing> triangle = New<IHostRing>(CLSID_HostRing);
  // The long side runs along x + y = 10. The point (1, 1) is inside with 2, and (9, 9) is outside
  // with 18 but within the box.
  for (const auto& [x, y] : {std::pair{0., 0.}, {0., 10.}, {10., 0.}, {0., 0.}})
    CHECK_OK(triangle.As<IHostPointCollection>()->AddPoint(NewPoint(x, y)));
  Ref<IHostCursor> cursor;
  Ref<IHostRow> row;
  CHECK_OK(
      table.As<IHostTableWrite>()->Update(At(triangle, hostRelationIntersects), VARIANT_FALSE, cursor.Out()));
  CHECK_OK(cursor->NextRow(row.Out()));
  // To find out that there is nothing more, the cursor may have to pass over "beside". The
  // deletion must still hit "in", the last row handed out.
  EXPECT_EQ(cursor->NextRow(row.Out()), S_FALSE);
  CHECK_OK(cursor->DeleteRow());
  EXPECT_EQ(Names(table), u"beside");
}

// Which is turned by some degrees against the table's.
TEST(Features, AreFoundInABoxOfAnotherReference) {
  const Ref<IHostSpatialReference> utm32 = Projected(32632), utm33 = Projected(32633);
  const Ref<IHostTable> table = NewTable(NewWorkspace(), u"Points", hostGeometryPoint, GUID_NULL, u"", utm32);
  for (const auto& [name, y] : {std::pair(u"in", 5500009), {u"beside", 5500012}}) {
    const Ref<IHostPoint> point = NewPoint(70050, y);
    // The coordinates are meant in zone 33, so the point has to say so before it is added to a
    // table in zone 32.
    CHECK_OK(point->put_SpatialReference(utm33));
    Add(table, name, 0, point);
  }
  const Ref<IHostEnvelope> box = New<IHostEnvelope>(CLSID_HostEnvelope);
  CHECK_OK(box->put_SpatialReference(utm33));
  CHECK_OK(box->PutCoords(70000, 5500000, 70100, 5500010));
  // The upper edge is at 5500010, and "beside" lies 2 above it. In the table's reference the box
  // stands askew, and the upright box around it is larger: over a width of 100, a turn of 4
  // degrees alone shifts a corner by about 7. So the comparison of boxes finds both, while the
  // exact relations below must keep "beside" out.
  EXPECT_EQ(Names(table, At(box, hostRelationEnvelopeIntersects)), u"in beside");
  EXPECT_EQ(Names(table, At(box, hostRelationIntersects)), u"in");
  EXPECT_EQ(Names(table, At(box, hostRelationWithin)), u"in");

  // Around the whole earth, which UTM doesn't hold.
  Ref<IHostSpatialReference> degrees;
  CHECK_OK(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
               ->CreateGeographicCoordinateSystem(4326, degrees.Out()));
  CHECK_OK(box->put_SpatialReference(degrees));
  // Set after the reference, so that the numbers are read as degrees. That this box can't be
  // projected as a whole must not lead to an empty result.
  CHECK_OK(box->PutCoords(-180, -85, 180, 85));
  EXPECT_EQ(Names(table, At(box, hostRelationIntersects)), u"in beside");
}

// What lies at the same latitude would be selected, too, and deleted with the rest.
TEST(Features, AreFoundInABoxAcrossTheDateLine) {
  const Ref<IHostSpatialReference> zone = Projected(32760);
  Ref<IHostSpatialReference> degrees;
  CHECK_OK(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
               ->CreateGeographicCoordinateSystem(4326, degrees.Out()));
  const Ref<IHostTable> table =
      NewTable(NewWorkspace(), u"Points", hostGeometryPoint, GUID_NULL, u"", degrees);
  // At this latitude a tenth of a degree is more than 10 km, so "beside" is well outside a box
  // that is 3 km wide. "far" would be found if the box were taken from its lowest to its highest
  // longitude, because that goes around the whole earth.
  for (const auto& [name, x] :
       {std::pair(u"west", 179.999), {u"east", -179.999}, {u"beside", 179.9}, {u"far", 10.0}})
    Add(table, name, 0, NewPoint(x, -18));
  const Ref<IHostEnvelope> box = New<IHostEnvelope>(CLSID_HostEnvelope);
  CHECK_OK(box->put_SpatialReference(zone));
  CHECK_OK(box->PutCoords(816000, 8005000, 819000, 8010000));
  EXPECT_EQ(Names(table, At(box, hostRelationIntersects)), u"west east");
  EXPECT_EQ(Names(table, At(box, hostRelationWithin)), u"west east");
}

// Such searches leave the place out, as long as it makes no difference.
TEST(Features, AreFoundByPlacesThatCoverAll) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points", hostGeometryPoint);
  Add(table, u"a", 0, NewPoint(0, 0));
  Add(table, u"b", 0, NewPoint(10, 10));
  const Ref<IHostEnvelope> box = New<IHostEnvelope>(CLSID_HostEnvelope);
  // Exactly the extent of both points, so those on the edge have to count as inside.
  CHECK_OK(box->PutCoords(0, 0, 10, 10));
  EXPECT_EQ(Names(table, At(box, hostRelationEnvelopeIntersects)), u"a b");
  // Now the box no longer covers all. An extent remembered from the search before would let this
  // point through.
  Add(table, u"far", 0, NewPoint(20, 0));
  EXPECT_EQ(Names(table, At(box, hostRelationEnvelopeIntersects)), u"a b");
  CHECK_OK(box->PutCoords(0, 0, 20, 10));
  EXPECT_EQ(Names(table, At(box, hostRelationEnvelopeIntersects)), u"a b far");
  // A row without a shape lies nowhere, so even a box around all points must not find it. The
  // condition can't simply be dropped any more.
  Add(table, u"nowhere");
  EXPECT_EQ(Names(table, At(box, hostRelationEnvelopeIntersects)), u"a b far");
}

// Steps of SQLite's machine, in all workspaces that are opened from now on.
int64_t steps = 0;
// Has the form of an entry point of an SQLite extension, so that SQLite calls it for each
// connection it opens.
int CountSteps(sqlite3* connection, const char**, const void*) {
  const auto count = [](void*) {
    ++steps;
    return 0;
  };
  // Calls the counter after every single instruction. It has to return 0, as any other value would
  // interrupt the statement.
  sqlite3_progress_handler(connection, 1, count, nullptr);
  return SQLITE_OK;
}

TEST(Features, PlacesThatCoverAllCostNothing) {
  // Registered just for the opening of this workspace and withdrawn right after it. Its
  // connections keep their handler, while those of later tests stay without one.
  sqlite3_auto_extension(reinterpret_cast<void (*)()>(&CountSteps));
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  sqlite3_reset_auto_extension();
  const Ref<IHostTable> table = NewTable(workspace, u"Points", hostGeometryPoint);
  for (int i = 0; i < 200; ++i) Add(table, u"a", 0, NewPoint(i, i));
  const Ref<IHostEnvelope> box = New<IHostEnvelope>(CLSID_HostEnvelope);
  CHECK_OK(box->PutCoords(0, 0, 200, 200));
  const Ref<IHostSpatialFilter> everywhere = At(box, hostRelationEnvelopeIntersects);
  // Searches twice and counts the second time only, so that the cost of finding out the extent
  // isn't included.
  const auto stepsOf = [&](IHostQueryFilter* filter) {
    Names(table, filter);  // what the table holds is known afterwards
    const int64_t before = steps;
    Names(table, filter);
    return steps - before;
  };
  const int64_t plain = stepsOf(nullptr);
  // Shows that the counter works at all; with 0 steps the comparison below would pass as well.
  EXPECT_GT(plain, 200);
  // The surplus allowed is less than one instruction for each of the 200 rows, so a test of the
  // place row by row would exceed it.
  EXPECT_LT(stepsOf(everywhere), plain + 100);
}

// Vertices carry the numbers of the survey points they are linked to.
TEST(Features, KeepVertexNumbers) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Lines", hostGeometryPolyline);
  const Ref<IHostPolyline> line = New<IHostPolyline>(CLSID_HostPolyline);
  CHECK_OK(line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE));
  for (int32_t i = 1; i <= 3; ++i) {
    const Ref<IHostPoint> point = NewPoint(i, i);
    // The vertices get the numbers 10, 20 and 30. Index 2 below is the third one, as points are
    // counted from 0.
    point->put_ID(10 * i);
    CHECK_OK(line.As<IHostPointCollection>()->AddPoint(point));
  }
  const int32_t id = Add(table, u"line", 0, line);
  Ref<IHostFeature> feature;
  Ref<IHostGeometry> shape;
  Ref<IHostPoint> point;
  CHECK_OK(table.As<IHostFeatureClass>()->GetFeature(id, feature.Out()));
  CHECK_OK(feature->get_Shape(shape.Out()));
  CHECK_OK(shape.As<IHostPointCollection>()->get_Point(2, point.Out()));
  int32_t number = 0;
  CHECK_OK(point->get_ID(&number));
  EXPECT_EQ(number, 30);
}

// Writes down the events in the order in which they arrive, a sign and the ID for each, so that a
// test can compare the whole course with one string.
class Sink final : public com::Object<Sink, IHostFeatureClassEvents> {
 public:
  HRESULT OnCreate(IHostRow* Object) override { return Note('+', Object); }
  HRESULT OnDelete(IHostRow* Object) override { return Note('-', Object); }
  HRESULT OnChange(IHostRow* Object) override { return Note('*', Object); }
  std::string heard;

 private:
  // Asks the row for its ID and class while the event is going on. Both have to be answered even
  // for a row that is being deleted.
  HRESULT Note(char event, IHostRow* row) {
    int32_t id = 0;
    Ref<IHostObjectClass> table;
    EXPECT_EQ(row->get_OID(&id), S_OK);
    EXPECT_EQ(row->get_Class(table.Out()), S_OK);
    heard += event + std::to_string(id);
    return S_OK;
  }
};

TEST(Features, TellWhatHappensToThem) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points", hostGeometryPoint);
  const Ref<Sink> sink = com::Make<Sink>();
  uint32_t cookie = 0;
  CHECK_OK(com::Advise(table, sink, IHostFeatureClassEvents::iid, &cookie));
  Add(table, u"by cursor");
  Ref<IHostFeature> feature;
  // The new feature is announced only when it is stored. The first Store therefore gives +2, and
  // the second one, after a change of a value, *2.
  CHECK_OK(table.As<IHostFeatureClass>()->CreateFeature(feature.Out()));
  CHECK_OK(feature->Store());
  CHECK_OK(feature->put_Value(2, Variant(1.0)));
  CHECK_OK(feature->Store());
  CHECK_OK(feature->Delete());
  // No filter means all rows. Only the first one is left, and deleting it in bulk must be reported
  // like a single deletion, as -1.
  CHECK_OK(table->DeleteSearchedRows(nullptr));
  EXPECT_EQ(sink->heard, "+1+2*2-2-1");
  CHECK_OK(com::Unadvise(table, IHostFeatureClassEvents::iid, &cookie));
}

}  // namespace
}  // namespace geodb::testing
