/*
 * Drives the geometry classes as a client does: objects are created by class id, results come
 * through out parameters and HRESULTs, and As moves between the interfaces of one object. The
 * helpers at the top build points, lines and references, and the tests combine them into whole
 * tasks such as projecting, saving and loading, or fitting to control points. Much of what is
 * checked is shared state: whether a change through one interface or object shows in another.
 * Steps within a test build on each other, so their order matters.
 */
#include "com/errors.h"
#include "com/module.h"
#include "com/stream.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "geometry/core/crs.h"
#include "idl/host_display.h"
#include "os/files.h"
#include "shapes.h"

namespace geometry {

namespace {

// Uses EXPECT because ASSERT returns without a value and cannot stand in a function that returns
// one. A failed creation is therefore recorded, but the test goes on with whatever object holds.
template <class I>
com::Ref<I> New(const CLSID& clsid) {
  com::Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

com::Ref<IHostPoint> Point(double x, double y) {
  auto point = New<IHostPoint>(CLSID_HostPoint);
  point->PutCoords(x, y);
  return point;
}

// Tries the code as a projected system first and as a geographic one second, so 32632 and 4326
// both work. The first failure is normal and not recorded; the second one counts.
com::Ref<IHostSpatialReference> Reference(int32_t code) {
  com::Ref<IHostSpatialReference> reference;
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  if (FAILED(factory->CreateProjectedCoordinateSystem(code, reference.Out()))) {
    EXPECT_EQ(factory->CreateGeographicCoordinateSystem(code, reference.Out()), S_OK);
  }
  return reference;
}

com::Ref<IHostPolyline> Polyline(std::initializer_list<Vec> points) {
  auto line = New<IHostPolyline>(CLSID_HostPolyline);
  // Another interface of the same object, so points added here become vertices of line.
  const auto vertices = line.As<IHostPointCollection>();
  for (const Vec at : points) EXPECT_EQ(vertices->AddPoint(Point(at.x, at.y)), S_OK);
  return line;
}

// A failed ASSERT leaves this helper but not the test that called it.
void ExpectCoords(IHostPoint* point, double x, double y, double tolerance = 1e-9) {
  Vec at;
  ASSERT_TRUE(point);
  ASSERT_EQ(point->QueryCoords(&at.x, &at.y), S_OK);
  ExpectAt(at, x, y, tolerance);
}

}  // namespace

TEST(Objects, CrossADirectionWithADistance) {
  // As a survey computation does it: a ray from a known point and a circle about another.
  const auto circle = New<IHostCircularArc>(CLSID_HostCircularArc);
  ASSERT_EQ(circle->PutCoordsByAngle(Point(10, 0), 0, 2 * kPi, 5), S_OK);
  const auto ray = New<IHostLineSegment>(CLSID_HostLineSegment);
  ASSERT_EQ(ray->put_FromPoint(Point(0, 0)), S_OK);
  ASSERT_EQ(ray->put_ToPoint(Point(1, 0)), S_OK);
  const auto found = New<IHostMultipoint>(CLSID_HostMultipoint);
  com::Variant positions;
  // The ray is only 1 long, and hostExtendTo carries it past its end to the circle at 5 and 15.
  // The points arrive in the direction of the ray, and positions holds where they lie along it, in
  // the same order.
  ASSERT_EQ(found->ConstructIntersection(ray, hostExtendTo, circle, hostNoExtension, positions.Out(), nullptr,
                                         nullptr),
            S_OK);
  const auto points = found.As<IHostGeometryCollection>();
  int32_t count = 0;
  ASSERT_EQ(points->get_GeometryCount(&count), S_OK);
  ASSERT_EQ(count, 2);
  com::Ref<IHostGeometry> first, second;
  ASSERT_EQ(points->get_Geometry(0, first.Out()), S_OK);
  ASSERT_EQ(points->get_Geometry(1, second.Out()), S_OK);
  ExpectCoords(first.As<IHostPoint>(), 5, 0);
  ExpectCoords(second.As<IHostPoint>(), 15, 0);
  EXPECT_NEAR(ArrayItems<double>(positions, VT_R8)[1], 15, 1e-9);
  // Index 2 is one past the last point and has to fail.
  EXPECT_NE(points->get_Geometry(2, first.Out()), S_OK);
}

TEST(Objects, LinesHoldTheirSegments) {
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  ASSERT_EQ(arc->PutCoordsByAngle(Point(0, 0), 0, kPi, 5), S_OK);
  const auto line = New<IHostPolyline>(CLSID_HostPolyline);
  ASSERT_EQ(line.As<IHostCurve>()->AddSegment(arc), S_OK);
  com::Ref<IHostClone> copy;
  ASSERT_EQ(line.As<IHostClone>()->Clone(copy.Out()), S_OK);
  // The line holds the arc object itself, so the new radius shows in its length, 10 * kPi for the
  // half circle. The clone was taken before and has its own arc, which stays at 5 * kPi.
  ASSERT_EQ(arc->put_Radius(10), S_OK);
  double length = 0;
  line->get_Length(&length);
  EXPECT_NEAR(length, 10 * kPi, 1e-9);
  copy.As<IHostPolyline>()->get_Length(&length);
  EXPECT_NEAR(length, 5 * kPi, 1e-9);

  com::Ref<IHostSegmentEnumerator> segments;
  com::Ref<IHostSegment> segment;
  ASSERT_EQ(line.As<IHostCurve>()->Segments(segments.Out()), S_OK);
  ASSERT_EQ(segments->Next(segment.Out(), nullptr, nullptr), S_OK);
  ASSERT_TRUE(segment.As<IHostCircularArc>());
  // The enumerator hands out the segment of the line, not a copy. The half circle keeps its sweep
  // over the new chord of 4, so its radius becomes 2 and the line's length 2 * kPi.
  ASSERT_EQ(segment.As<IHostSegmentEndpoints>()->SetEndpoints(Point(0, 0), Point(4, 0)), S_OK);
  // The line has a single segment; S_FALSE marks the end and is not an error.
  EXPECT_EQ(segments->Next(segment.Out(), nullptr, nullptr), S_FALSE);
  line->get_Length(&length);
  EXPECT_NEAR(length, 2 * kPi, 1e-9);
  EXPECT_NE(arc->put_Radius(0), S_OK);
}

TEST(Objects, TellWhyAnArcCannotFollowItsEnds) {
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  ASSERT_EQ(arc->PutCoordsByAngle(Point(0, 0), 0, kPi, 5), S_OK);
  const auto line = New<IHostPolyline>(CLSID_HostPolyline);
  ASSERT_EQ(line.As<IHostCurve>()->AddSegment(arc), S_OK);
  com::Ref<IHostVertexEnumerator> vertices;
  ASSERT_EQ(line.As<IHostPointCollection>()->get_VertexEnumerator(vertices.Out()), S_OK);
  ASSERT_EQ(vertices->SetPosition(0, 1), S_OK);
  // A failing HRESULT is not enough: an error object that describes it has to be there too.
  const auto isToldWhy = [](HRESULT result) {
    com::Ref<IErrorInfo> error;
    return FAILED(result) && com::GetErrorInfo(&error) == S_OK;
  };
  // Vertex 1 is the end of the half circle at (-5, 0). Moving it to (5, 0) puts it on the start,
  // and an arc without a chord has no defined shape.
  EXPECT_TRUE(isToldWhy(vertices->SetCoords(5, 0)));
  EXPECT_TRUE(isToldWhy(arc.As<IHostSegmentEndpoints>()->SetEndpoints(Point(5, 0), Point(5, 0))));
}

TEST(Objects, VertexIdsAreWrittenIntoTheShape) {
  const auto line = Polyline({{0, 0}, {10, 0}, {20, 0}});
  int32_t part = -1, vertex = -1;
  // The vertex (10, 0) is sqrt(2), about 1.41, away and so within the tolerance of 2. The part and
  // vertex found here position the enumerator below.
  ASSERT_EQ(line.As<IHostHitTest>()->HitTest(Point(11, 1), 2, hostHitVertex, nullptr, nullptr, &part, &vertex,
                                             nullptr, nullptr),
            S_OK);
  // The line itself is only 1 away, but its nearest vertices are about 5.1, and only vertices are
  // asked for. Finding nothing is S_FALSE, not a failure.
  EXPECT_EQ(line.As<IHostHitTest>()->HitTest(Point(15, 1), 2, hostHitVertex, nullptr, nullptr, nullptr,
                                             nullptr, nullptr, nullptr),
            S_FALSE);
  com::Ref<IHostVertexEnumerator> vertices;
  ASSERT_EQ(line.As<IHostPointCollection>()->get_VertexEnumerator(vertices.Out()), S_OK);
  ASSERT_EQ(vertices->SetPosition(part, vertex), S_OK);
  ASSERT_EQ(vertices->SetID(4711), S_OK);

  com::Ref<IHostPoint> point;
  int32_t id = -1;
  line.As<IHostPointCollection>()->get_Point(1, point.Out());
  point->get_ID(&id);
  EXPECT_EQ(id, 0);  // not readable before the switch is on
  // The identifier was stored by SetID before this; the switch makes it visible on points fetched
  // afterwards.
  line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  line.As<IHostPointCollection>()->get_Point(1, point.Out());
  point->get_ID(&id);
  EXPECT_EQ(id, 4711);

  // The stored line keeps identifiers and reference.
  line->put_SpatialReference(Reference(32632));
  const auto stream = com::NewMemoryStream();
  ASSERT_EQ(line.As<IPersistStream>()->Save(stream, true), S_OK);
  // Saving leaves the position behind the written data, and Load reads from the current position,
  // so go back to the start first.
  ASSERT_EQ(stream->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
  const auto loaded = New<IHostPolyline>(CLSID_HostPolyline);
  ASSERT_EQ(loaded.As<IPersistStream>()->Load(stream), S_OK);
  loaded.As<IHostPointCollection>()->get_Point(1, point.Out());
  point->get_ID(&id);
  EXPECT_EQ(id, 4711);
  com::Ref<IHostSpatialReference> reference;
  loaded->get_SpatialReference(reference.Out());
  EXPECT_TRUE(reference.As<IHostProjectedCoordinateSystem>());
  VARIANT_BOOL equal = VARIANT_FALSE;
  ASSERT_EQ(loaded.As<IHostClone>()->IsEqual(line.As<IHostClone>(), &equal), S_OK);
  EXPECT_TRUE(equal);
}

TEST(Objects, ProjectFollowsWhatIsKnown) {
  const auto geographic = Reference(4326), projected = Reference(32632);
  const auto unknown = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  com::Ref<IHostSpatialReference> now;
  const auto point = Point(9, 0);

  // Neither null nor an unknown reference tells where the point is, so both succeed and leave it
  // without a reference.
  EXPECT_EQ(point->Project(nullptr), S_OK);
  EXPECT_EQ(point->Project(unknown), S_OK);
  point->get_SpatialReference(now.Out());
  EXPECT_FALSE(now);
  // A point without a reference takes on the given one and keeps its coordinates, since there is
  // nothing to project from. The very same object comes back.
  EXPECT_EQ(point->Project(geographic), S_OK);
  point->get_SpatialReference(now.Out());
  EXPECT_EQ(now.get(), geographic.get());
  ExpectCoords(point, 9, 0);
  EXPECT_EQ(point->Project(projected), S_OK);
  // Longitude 9 is the central meridian of this zone, where the easting is 500000, and the equator
  // has northing 0.
  ExpectCoords(point, 500000, 0, 1e-6);
  // An unknown target does not wipe out a known reference: the point stays projected.
  EXPECT_EQ(point->Project(unknown), S_OK);
  point->get_SpatialReference(now.Out());
  EXPECT_EQ(now.get(), projected.get());

  const auto far = Point(9, 1000);
  far->put_SpatialReference(geographic);
  // A latitude of 1000 cannot be projected, and the failed call must leave the coordinates as they
  // were.
  EXPECT_TRUE(FAILED(far->Project(projected)));
  ExpectCoords(far, 9, 1000);

  // In feet, and back by a transformation between datums.
  com::Ref<IHostSpatialReference> feet;
  ASSERT_EQ(projected.As<IHostUnitRedefinition>()->WithUnits(0.3048, 0, feet.Out()), S_OK);
  EXPECT_EQ(point->Project(feet), S_OK);
  ExpectCoords(point, 500000 / 0.3048, 0, 1e-6);
  // An unknown system has no unit that could be redefined.
  EXPECT_EQ(unknown.As<IHostUnitRedefinition>()->WithUnits(1, 0, feet.Out()), E_FAIL);

  const auto shift = New<IHostGeocentricTranslation>(CLSID_HostGeocentricTranslation);
  ASSERT_EQ(shift->PutParameters(84.87, 96.49, 116.95), S_OK);
  const auto ed50 = Reference(4230);
  point->put_Z(50);  // a shift changes heights; without one the way back would start from another place
  ASSERT_EQ(point.As<IHostGeometryFacetZ>()->ProjectWith(ed50, hostTransformForward, shift), S_OK);
  double x = 0, y = 0;
  point->QueryCoords(&x, &y);
  // Shows that the shift was applied at all; otherwise the way back to (9, 0) would prove nothing.
  EXPECT_GT(std::abs(x - 9), 1e-4);
  ASSERT_EQ(point.As<IHostGeometryFacetZ>()->ProjectWith(geographic, hostTransformReverse, shift), S_OK);
  ExpectCoords(point, 9, 0, 1e-9);
  EXPECT_TRUE(FAILED(shift->PutParameters(kMissing, 0, 0)));
}

TEST(Objects, ReferencesExportAndCompare) {
  const auto reference = Reference(2263);
  double xMin = 0, xMax = 0, yMin = 0, yMax = 0, units = 0;
  EXPECT_EQ(reference->GetDomain(&xMin, &xMax, &yMin, &yMax), E_FAIL);
  ASSERT_EQ(reference->SetDomain(0, 100, 0, 50), S_OK);
  // The minimum lies above the maximum. The refused call must not disturb the domain set before,
  // whose yMax of 50 is found again in the copy below.
  EXPECT_TRUE(FAILED(reference->SetDomain(1, 0, 0, 1)));
  // Out parameters that are not wanted may be null.
  ASSERT_EQ(reference->GetFalseOriginAndUnits(nullptr, nullptr, &units), S_OK);
  EXPECT_GT(units, 0);

  const auto exporter = reference.As<IHostSpatialReferenceExport>();
  int32_t size = 0, read = 0;
  ASSERT_EQ(exporter->get_ExportSize(&size), S_OK);
  std::vector<uint8_t> bytes(size);
  // Export is not told the size of the buffer, so bytes has to be sized by get_ExportSize first.
  ASSERT_EQ(exporter->Export(bytes.data(), nullptr), S_OK);
  com::Ref<IHostSpatialReference> copy;
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  ASSERT_EQ(factory->CreateFromBytes(bytes.data(), size, copy.Out(), &read), S_OK);
  EXPECT_EQ(read, size);
  ASSERT_EQ(copy->GetDomain(&xMin, &xMax, &yMin, &yMax), S_OK);
  EXPECT_EQ(yMax, 50);
  // Division comes before the mask, so this is half the size rounded down to an even number: 103
  // would give 50.
  EXPECT_TRUE(FAILED(factory->CreateFromBytes(bytes.data(), size / 2 & ~1, copy.Out(), &read)));

  VARIANT_BOOL equal = VARIANT_FALSE;
  ASSERT_EQ(reference.As<IHostClone>()->IsEqual(Reference(2263).As<IHostClone>(), &equal), S_OK);
  EXPECT_TRUE(equal);  // domains don't count
  com::Ref<IHostGeographicCoordinateSystem> base;
  com::Ref<IHostUnit> unit;
  double factor = 0;
  ASSERT_EQ(reference.As<IHostProjectedCoordinateSystem>()->get_GeographicCoordinateSystem(base.Out()), S_OK);
  ASSERT_EQ(base->get_CoordinateUnit(unit.Out()), S_OK);
  unit->get_Factor(&factor);
  // Although the projected system is not in degrees, the geographic system under it is, with kPi /
  // 180 radians to the unit.
  EXPECT_NEAR(factor, kPi / 180, 1e-15);
  EXPECT_FALSE(reference.As<IHostGeographicCoordinateSystem>());
  EXPECT_FALSE(reference.As<IHostUnknownCoordinateSystem>());
}

TEST(Objects, ReferencesComeFromFiles) {
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  const os::Path good = com::testing::CaseFolder() / u"good.prj",
                 bad = com::testing::CaseFolder() / u"bad.prj";
  // The three bytes in front are the UTF-8 byte order mark, which the reader has to skip before
  // the text.
  ASSERT_TRUE(os::WriteFile(good, "\xEF\xBB\xBF" + CompactWkt(*CrsOfCode(2263))).ok());
  ASSERT_TRUE(os::WriteFile(bad, "LOCAL_CS[\"site\"]").ok());
  com::Ref<IHostSpatialReference> reference;
  ASSERT_EQ(factory->CreateFromFile(com::String(good.text()).get(), reference.Out()), S_OK);
  EXPECT_TRUE(reference.As<IHostProjectedCoordinateSystem>());
  EXPECT_TRUE(FAILED(factory->CreateFromFile(com::String(bad.text()).get(), reference.Out())));
  // The reference still held the system from the good file before the call, so a failure has to
  // empty it.
  EXPECT_FALSE(reference);
  // Error 3 is ERROR_PATH_NOT_FOUND: the folder does not exist either, not just the file.
  EXPECT_EQ(factory->CreateFromFile(com::String(u"/no/such.prj").get(), reference.Out()),
            HRESULT_FROM_WIN32(3));
}

TEST(Objects, EnvelopesUniteAndContain) {
  const auto envelope = New<IHostEnvelope>(CLSID_HostEnvelope),
             other = New<IHostEnvelope>(CLSID_HostEnvelope);
  VARIANT_BOOL result = VARIANT_FALSE;
  other->PutCoords(0, 0, 10, 10);
  // A new envelope is empty and takes on the other's extent. The emptied one after it must add
  // nothing.
  ASSERT_EQ(envelope->Union(other), S_OK);
  other->SetEmpty();
  ASSERT_EQ(envelope->Union(other), S_OK);
  // Adds 5 on each side in x and nothing in y, so 0 to 10 becomes -5 to 15.
  ASSERT_EQ(envelope->Expand(5, 0, VARIANT_FALSE), S_OK);
  double xMin = 0, xMax = 0;
  envelope->get_XMin(&xMin);
  envelope->get_XMax(&xMax);
  EXPECT_EQ(xMin, -5);
  EXPECT_EQ(xMax, 15);

  const auto ring = New<IHostRing>(CLSID_HostRing);
  ASSERT_EQ(ring->SetFromEnvelope(envelope, nullptr, 1), S_OK);
  // The ring runs along the border of the envelope, which still counts as contained.
  ASSERT_EQ(envelope.As<IHostGeometryRelation>()->Contains(ring, &result), S_OK);
  EXPECT_TRUE(result);
  com::Ref<IHostGeometry> inside;
  // The line from -20 to 20 is cut to the envelope's -5 to 15, which leaves a length of 20.
  ASSERT_EQ(Polyline({{-20, 5}, {20, 5}}).As<IHostGeometryTopology>()->Intersect(envelope, 1, inside.Out()),
            S_OK);
  double length = 0;
  inside.As<IHostPolyline>()->get_Length(&length);
  EXPECT_NEAR(length, 20, 1e-9);

  const auto area = New<IHostInvalidArea>(CLSID_HostInvalidArea);
  EXPECT_EQ(area->Add(envelope), S_OK);
  // Envelopes and single points can be mixed; the extent covers both, so the point sets xMax to
  // 100.
  EXPECT_EQ(area->Add(Point(100, 0)), S_OK);
  com::Ref<IHostEnvelope> extent;
  ASSERT_EQ(area->get_Extent(extent.Out()), S_OK);
  extent->get_XMax(&xMax);
  EXPECT_EQ(xMax, 100);
}

// The border meets the date line between two places where it is looked at.
TEST(Objects, EnvelopesAcrossTheDateLineMissNothingBesideIt) {
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  com::Ref<IHostSpatialReference> zone, degrees;
  const auto view = New<IHostEnvelope>(CLSID_HostEnvelope);
  double west = 0, east = 0;
  ASSERT_EQ(factory->CreateProjectedCoordinateSystem(32760, zone.Out()), S_OK);
  ASSERT_EQ(factory->CreateGeographicCoordinateSystem(4326, degrees.Out()), S_OK);
  view->put_SpatialReference(zone);
  // This view is 1000 wide and lies across the 180 degree meridian. In degrees its places fall on
  // both ends of the range, and an envelope with west below east can hold them only by spanning
  // from -180 to 180.
  view->PutCoords(817000, 8008000, 818000, 8009000);
  ASSERT_EQ(view->Project(degrees), S_OK);
  view->get_XMin(&west);
  view->get_XMax(&east);
  EXPECT_EQ(west, -180);
  EXPECT_EQ(east, 180);
}

TEST(Objects, MoveAShapeOntoControlPoints) {
  const HostPointRecord from[] = {{0, 0}, {10, 0}}, to[] = {{5, 5}, {5, 25}};
  const auto fit = New<IHostControlPointTransformation>(CLSID_HostControlPointTransformation);
  const auto line = Polyline({{0, 0}, {10, 0}});
  EXPECT_TRUE(FAILED(line.As<IHostTransform2D>()->Transform(hostTransformForward, fit)));  // not defined yet
  // An affine transformation has six unknowns and two pairs give four equations. Helmert has four
  // unknowns, so two pairs are enough.
  EXPECT_TRUE(FAILED(fit->DefineAffine(2, from, to)));
  ASSERT_EQ(fit->DefineHelmert(2, from, to), S_OK);
  // The pairs mean a quarter turn to the left, a scale of 2 and a shift by (5, 5), which takes
  // (10, 0) to (5, 25).
  ASSERT_EQ(line.As<IHostTransform2D>()->Transform(hostTransformForward, fit), S_OK);
  com::Ref<IHostPoint> end;
  ASSERT_EQ(line->get_ToPoint(end.Out()), S_OK);
  ExpectCoords(end, 5, 25);
  // The line now runs north from (5, 5). One unit back from its start is (5, 4), and 2 to the
  // right, which is east, gives (7, 4).
  ASSERT_EQ(end.As<IHostPointConstruction>()->ConstructOffset(line, hostExtendBoth, -1, VARIANT_FALSE, 2),
            S_OK);
  ExpectCoords(end, 7, 4);
}

}  // namespace geometry
