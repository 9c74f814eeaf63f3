// Vertices of features are linked to survey points by the points' unique IDs.
#include <cmath>

#include "com/events.h"
#include "common/editing/feature_vertices.h"
#include "fieldstore/testing/other_process.h"
#include "fieldstore/testing/survey_objects.h"
#include "geodb/testing/busy_database.h"
#include "idl/host_array.h"
#include "idl/host_display.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// A corner to be stored, with the number of the survey point it is linked to. A point of 0, the
// default, leaves it unlinked.
struct Vertex {
  double x, y;
  int32_t point = 0;
};

// What a map would draw again.
class Area final : public com::Object<Area, IHostInvalidArea> {
 public:
  // What UpdateLinkCache hands to Add, one text per link line with a space behind it. The test
  // searches it with find, so it doesn't depend on the order in which old and new lines arrive.
  std::string lines;

  HRESULT get_Display(IHostScreenDisplay**) override { return E_NOTIMPL; }
  HRESULT put_Display(IHostScreenDisplay*) override { return E_NOTIMPL; }
  HRESULT Add(IUnknown* Item) override;
  HRESULT Invalidate(int32_t) override { return S_OK; }
  HRESULT get_Extent(IHostEnvelope**) override { return E_NOTIMPL; }
};

// Writes a line as "from>to" in rounded coordinates, so (300, 300) to (200, 200) becomes
// "300,300>200,200". Rounding keeps tiny differences out of the comparisons, such as those left
// after projecting a line there and back.
std::string Text(IHostPolyline* line) {
  Ref<IHostPoint> from, to;
  double x = 0, y = 0;
  EXPECT_EQ(line->get_FromPoint(from.Out()), S_OK);
  EXPECT_EQ(line->get_ToPoint(to.Out()), S_OK);
  from->QueryCoords(&x, &y);
  std::string text = std::to_string(std::lround(x)) + "," + std::to_string(std::lround(y));
  to->QueryCoords(&x, &y);
  return text + ">" + std::to_string(std::lround(x)) + "," + std::to_string(std::lround(y));
}

// Defined outside the class because it needs Text, which comes after the class. The item must be a
// polyline, since Text calls it straight away.
HRESULT Area::Add(IUnknown* Item) {
  lines += Text(com::Query<IHostPolyline>(Item)) + " ";
  return S_OK;
}

// Keeps the links in step with stored features, as a map editor does.
class Follower final : public com::Object<Follower, IHostFeatureClassEvents> {
 public:
  // FollowEdits sets this before it subscribes, because the first event already uses it.
  com::Borrowed<IFeatureSurveyLinkCache> cache;

  // A new feature may bring links just as a changed one does, so both go the same way. No area is
  // passed, as nothing has to be drawn again here.
  HRESULT OnCreate(IHostRow* Row) override { return OnChange(Row); }
  HRESULT OnChange(IHostRow* Row) override {
    return cache->UpdateLinkCache(com::Query<IHostFeature>(Row), nullptr);
  }
  HRESULT OnDelete(IHostRow*) override { return S_OK; }
};

struct LinkCaches : SurveyObjects {
  // Members are made after the base class, so workspace and dataset are there already. The
  // constructor then relates the fences to the dataset; in a class that isn't related to it,
  // deleting a point leaves the numbers alone.
  Ref<IHostFeatureClass> fences =
      NewTable(workspace, u"Fences", hostGeometryPolyline, GUID_NULL, u"", NewReference())
          .As<IHostFeatureClass>();
  Ref<IFeatureSurveyLinkCache> cache = dataset.As<IFeatureSurveyLinkCache>();

  // The file is a parameter so that UneditableFences can set up the same fences on a server
  // workspace.
  explicit LinkCaches(Ref<IHostWorkspace> file = NewWorkspace()) : SurveyObjects(std::move(file)) {
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(fences), S_OK);
  }

  // Makes a stored point whose place comes from a coordinate. The coordinate is related first,
  // ManageGeometry then works out the place from it, and Store comes last to keep the result. When
  // a test relates a second coordinate, the place becomes the mean: 100,100 and 140,100 give
  // 120,100.
  Ref<ISurveyPoint> PointAt(double x, double y, ISurvey* survey = nullptr) {
    const Ref<ISurveyPoint> point = NewPoint(nullptr, survey);
    EXPECT_EQ(Relate(point, NewCoordinate(x, y, survey), 0), S_OK);
    EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    return point;
  }
  // There is no Store here because PutVertices does it once the shape is set. The first fence of a
  // test gets the ID 1 and the second 2, which is what LinksIn is asked for.
  Ref<IHostFeature> NewFence(std::initializer_list<Vertex> vertices) {
    Ref<IHostFeature> fence;
    EXPECT_EQ(fences->CreateFeature(fence.Out()), S_OK);
    fence->put_Value(1, Variant(u"A"));
    PutVertices(fence, vertices);
    return fence;
  }
  void PutVertices(IHostFeature* fence, std::initializer_list<Vertex> vertices) {
    const Ref<IHostGeometry> line = New<IHostGeometry>(CLSID_HostPolyline);
    // A link is stored as the vertex's ID. IDs are switched on for the line and for each point
    // before the point gets its number, so that the number goes into the shape with it.
    line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    for (const Vertex& vertex : vertices) {
      const Ref<IHostPoint> point = geodb::testing::NewPoint(vertex.x, vertex.y);
      point.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
      point->put_ID(vertex.point);
      EXPECT_EQ(line.As<IHostPointCollection>()->AddPoint(point), S_OK);
    }
    EXPECT_EQ(fence->putref_Shape(line), S_OK);
    EXPECT_EQ(fence->Store(), S_OK);
  }
  // The unique IDs at a stored feature's vertices, "1 0 2 ".
  std::string LinksIn(int32_t id) {
    // Fetched from the table again, so the text shows what is stored and not what some feature
    // object still holds. A vertex without a link gives 0.
    Ref<IHostFeature> fence;
    Ref<IHostGeometry> shape;
    int32_t count = 0;
    std::string text;
    EXPECT_EQ(fences->GetFeature(id, fence.Out()), S_OK);
    EXPECT_EQ(fence->get_ShapeCopy(shape.Out()), S_OK);
    const auto points = shape.As<IHostPointCollection>();
    points->get_PointCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IHostPoint> point;
      // Starts at -1 so that a read that sets nothing can't pass for an unlinked vertex.
      int32_t linked = -1;
      EXPECT_EQ(points->get_Point(i, point.Out()), S_OK);
      EXPECT_EQ(point->get_ID(&linked), S_OK);
      text += std::to_string(linked) + " ";
    }
    return text;
  }
  // Gives the cache an extent to work for. Before this, asking for the links of a feature fails
  // with E_FAIL and asking by place finds nothing. Map and fences both take their reference from
  // NewReference, so link lines come out in stored coordinates.
  void ShowMap() {
    const Ref<IHostEnvelope> map = NewExtent();
    map->put_SpatialReference(NewReference());
    EXPECT_EQ(cache->RebuildCache(map), S_OK);
  }
  // Lets the cache hear of stored fences; nothing here ends the connection again. Tests without
  // this call either tell the cache themselves or check that it finds out on its own.
  void FollowEdits() {
    const Ref<Follower> follower = com::Make<Follower>();
    uint32_t cookie = 0;
    follower->cache = cache.get();
    EXPECT_EQ(com::Advise(fences, follower, IHostFeatureClassEvents::iid, &cookie), S_OK);
  }
  // As "vertex:from>to", with "!" behind a vertex that lies on its point and "?" behind a hidden link.
  static std::string Text(IEnumLinkInfo* links) {
    std::string text;
    // Ends at the first answer that isn't S_OK or carries no link. A null enumeration gives an
    // empty text, the same as one without links.
    for (Ref<ILinkInfo> link; links && links->Next(link.Out()) == S_OK && link;) {
      Ref<IHostPolyline> line;
      Ref<IHostFeature> feature;
      int32_t vertex = -1;
      VARIANT_BOOL visible = VARIANT_FALSE;
      voskSurveyFeatureVertexState state = voskSurveyVertexStateUnknown;
      EXPECT_EQ(link->get_LinkLine(line.Out()), S_OK);
      EXPECT_EQ(link->get_VertexIndex(&vertex), S_OK);
      EXPECT_EQ(link->get_IsVisible(&visible), S_OK);
      EXPECT_EQ(link->get_VertexState(&state), S_OK);
      EXPECT_EQ(link->get_Feature(feature.Out()), S_OK);
      EXPECT_TRUE(feature);
      // The :: picks the free function, which this Text would otherwise hide. A hidden link to a
      // point elsewhere reads "1:300,300>100,100? ", a visible one that lies on its point
      // "0:100,100>100,100! ".
      text += std::to_string(vertex) + ":" + ::Text(line) + (state == voskSurveySnappedVertex ? "!" : "") +
              (visible ? " " : "? ");
    }
    return text;
  }
  // Whatever isn't S_OK becomes "unknown", so the text doesn't tell a point without links from a
  // lookup that failed.
  std::string LinksOf(ISurveyPoint* point) {
    Ref<IEnumLinkInfo> links;
    return cache->GetLinksBySurveyPoint(UniqueIDOf(point), links.Out()) == S_OK ? Text(links) : "unknown";
  }
  // Here "none" covers both the S_FALSE of a feature without links and the E_FAIL of a missing
  // map. MayBeEmpty looks at the codes themselves to tell them apart.
  std::string LinksOf(IHostFeature* feature) {
    Ref<IEnumLinkInfo> links;
    return cache->GetLinksByFeature(feature, links.Out()) == S_OK ? Text(links) : "none";
  }
  // Searches a square two units wide around the place. What counts is whether the link line
  // crosses it, not where the vertex is: the line from 300,300 to 200,200 is found at 250,250.
  std::string LinksNear(double x, double y) {
    const Ref<IHostEnvelope> place = New<IHostEnvelope>(CLSID_HostEnvelope);
    place->PutCoords(x - 1, y - 1, x + 1, y + 1);
    Ref<IEnumLinkInfo> links;
    EXPECT_EQ(cache->GetLinksByShape(place, links.Out()), S_OK);
    return Text(links);
  }
};

TEST_F(LinkCaches, KnowWhichVerticesAreLinked) {
  const Ref<ISurveyPoint> p = PointAt(100, 100), q = PointAt(200, 200);
  const int32_t idP = UniqueIDOf(p), idQ = UniqueIDOf(q), missing = 99;
  const Ref<IHostFeature> fence =
      NewFence({{100, 100, idP}, {300, 300, idQ}, {400, 400}, {500, 500, missing}});
  const Ref<IHostFeature> plain = NewFence({{0, 0}, {900, 0}});
  // There is no map yet. Preparing the cache fails, while a search by place succeeds and finds
  // nothing.
  EXPECT_EQ(cache->PrepareCache(fences, New<IHostSpatialFilter>(CLSID_HostSpatialFilter)), E_FAIL);
  EXPECT_EQ(LinksNear(100, 100), "");

  ShowMap();
  // Vertex 0 lies on p, hence the mark, and vertex 1 is 100 away from q in both directions.
  // Vertices 2 and 3 give no line, one for want of a number and the other because no point has the
  // number 99.
  EXPECT_EQ(LinksOf(fence), "0:100,100>100,100! 1:300,300>200,200 ");
  EXPECT_EQ(LinksOf(plain), "none");
  EXPECT_EQ(LinksOf(q), "1:300,300>200,200 ");
  EXPECT_EQ(LinksNear(250, 250), "1:300,300>200,200 ");
  EXPECT_EQ(LinksNear(500, 500), "");
  Ref<IIDSet> linked;
  int32_t count = 0;
  ASSERT_EQ(cache->get_IDSet(linked.Out()), S_OK);
  EXPECT_EQ(linked->get_Count(&count), S_OK);
  // These are idP, idQ and 99. A number found at a vertex counts even when it leads to no point.
  EXPECT_EQ(count, 3);

  // The second vertex moves to another point and the first away from its own.
  const Ref<Area> area = com::Make<Area>();
  // Visibility goes with the point and not with the vertex. It outlives the update below, and the
  // second vertex, which is linked to p only afterwards, is hidden too.
  EXPECT_EQ(cache->UpdateLinkVisibility(idP, VARIANT_FALSE), S_OK);
  PutVertices(fence, {{110, 100, idP}, {300, 300, idP}, {400, 400}});
  EXPECT_EQ(cache->UpdateLinkCache(fence, area), S_OK);
  EXPECT_EQ(LinksOf(q), "unknown");
  EXPECT_EQ(LinksOf(p), "0:110,100>100,100? 1:300,300>100,100? ");
  // The old line has to be wiped off the map and the new one drawn, so the area gets both.
  EXPECT_NE(area->lines.find("300,300>200,200 "), std::string::npos) << area->lines;
  EXPECT_NE(area->lines.find("300,300>100,100 "), std::string::npos) << area->lines;

  // With coordinates at 100,100 and 140,100 the point lies midway, at 120,100. The cache is told
  // after the Store; both lines then end at the new place and are still hidden.
  EXPECT_EQ(Relate(p, NewCoordinate(140, 100), 1), S_OK);
  EXPECT_EQ(p.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  EXPECT_EQ(p->Store(), S_OK);
  EXPECT_EQ(cache->OnSurveyPointChanged(p), S_OK);
  EXPECT_EQ(LinksOf(p), "0:110,100>120,100? 1:300,300>120,100? ");

  // No single fence is named, only the class with -1, and p loses both of its links.
  EXPECT_EQ(cache->OnFeatureClassDeleted(fences, -1, nullptr), S_OK);
  EXPECT_EQ(LinksOf(p), "unknown");
}

// That a class has no links is no failure.
TEST_F(LinkCaches, MayBeEmpty) {
  const Ref<IHostFeature> fence = NewFence({{0, 0}, {900, 0}});
  Ref<IEnumLinkInfo> links;
  EXPECT_EQ(cache->GetLinksByFeature(fence, links.Out()), E_FAIL);  // no map
  ShowMap();
  // FAILED doesn't catch S_FALSE, so a caller that checks for failure alone must be ready to get
  // no links.
  EXPECT_EQ(cache->GetLinksByFeature(fence, links.Out()), S_FALSE);
}

TEST_F(LinkCaches, DeletedPointsAreUnlinked) {
  const Ref<ISurveyPoint> p = PointAt(100, 100), q = PointAt(200, 200);
  const int32_t idP = UniqueIDOf(p), idQ = UniqueIDOf(q);
  NewFence({{10, 10, idP}, {20, 20, idQ}, {30, 30, idP}});
  ShowMap();
  FollowEdits();
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  // Deleting the point also writes 0 to vertices 0 and 2 of the fence. Both happen within the open
  // operation, so a single undo brings back the numbers and the link lines.
  EXPECT_EQ(p->Delete(), S_OK);
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  const std::string onlyQ = "0 " + std::to_string(idQ) + " 0 ";
  EXPECT_EQ(LinksIn(1), onlyQ);
  EXPECT_EQ(LinksNear(10, 10), "");

  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_NE(LinksIn(1), onlyQ);
  EXPECT_EQ(LinksNear(10, 10), "0:10,10>100,100 ");
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
}

// On a server a class that isn't registered for versions can't be edited in a session.
struct UneditableFences : LinkCaches {
  UneditableFences() : LinkCaches(NewServerWorkspace()) {}
};

TEST_F(UneditableFences, KeepTheirPoints) {
  ASSERT_EQ(roads.As<ISurveyLock>()->Lock(), S_OK);
  const Ref<ISurveyPoint> p = PointAt(100, 100);
  const int32_t id = UniqueIDOf(p);
  NewFence({{10, 10, id}, {20, 20}});
  // The dataset is registered but the fences aren't, so the point's number can't be taken off them
  // in a session. The deletion then has to fail as a whole: point, coordinate, fence and cached
  // link stay as they were, or the vertex would name a point that is gone.
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  ShowMap();
  EXPECT_TRUE(FAILED(p->Delete()));
  EXPECT_FALSE(Is(p, &ISurveyPoint::IsDeleted));
  EXPECT_EQ(LinksIn(1), std::to_string(id) + " 0 ");
  EXPECT_EQ(LinksOf(p), "0:10,10>100,100 ");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "100,100,NULL");
}

// What another program does with the fences.
Ref<IHostWorkspace> OpenThere() {
  // Opens the same file as a workspace of its own, so what is written through it doesn't pass
  // through the objects of the test.
  Ref<IHostWorkspace> workspace;
  New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
      ->Open(FilePath().get(), nullptr, workspace.Out());
  return workspace;
}
// Each pair is a vertex index and the number to store there; vertices that aren't named keep
// theirs. A failure comes back as false and reaches the test through other.Work().
bool PutLinks(IHostFeatureClass* fences, int32_t id, std::initializer_list<common::VertexID> links) {
  Ref<IHostFeature> fence;
  return fences->GetFeature(id, fence.Out()) == S_OK && common::StoreVertexIDs(fence, links) == S_OK;
}
// Changes the links behind the test's back: fence 1 goes from "1 2 0" to "2 1 0" and fence 2 from
// "0 2" to "1 2".
bool LinkOthers() {
  const auto fences = TableOf(OpenThere(), u"Fences").As<IHostFeatureClass>();
  return PutLinks(fences, 1, {{0, 2}, {1, 1}}) && PutLinks(fences, 2, {{0, 1}});
}
// Takes the fences out of Demo, relates them to Next and then gives fence 1 the numbers 1 and 8,
// which from now on mean points of Next. The && keeps this order and stops at the first failure.
bool RelateToOther() {
  const Ref<IHostWorkspace> workspace = OpenThere();
  const auto fences = TableOf(workspace, u"Fences").As<IHostFeatureClass>();
  const auto relations = [&](const char16_t* name) {
    Ref<ISurveyDataset> dataset;
    EXPECT_EQ(ExtensionOf(workspace)->OpenSurveyDataset(String(name).get(), dataset.Out()), S_OK);
    return dataset.As<IFeatureClassConnectivity>();
  };
  return relations(u"Demo")->Remove(fences) == S_OK && relations(u"Next")->Add(fences) == S_OK &&
         PutLinks(fences, 1, {{0, 1}, {1, 8}});
}

// The work is a template argument because the test framework makes fixtures without constructor
// arguments.
template <bool (*Work)()>
struct WithOtherProcess {
  OtherProcess other{u"Pellion.exe", Work};
};
// Bases are constructed in the order written, so the other process is set up before the workspace
// is made and goes after it.
struct SharedLinks : WithOtherProcess<LinkOthers>, LinkCaches {};
struct SharedRelations : WithOtherProcess<RelateToOther>, LinkCaches {};

TEST_F(SharedLinks, OfDeletedPointsGoWhereverTheyAreNow) {
  const Ref<ISurveyPoint> p = PointAt(100, 100), q = PointAt(200, 200);
  // LinkOthers can't see the variables of this test. It counts on p having the number 1 and q the
  // number 2.
  ASSERT_EQ(UniqueIDOf(p), 1);
  NewFence({{10, 10, 1}, {20, 20, 2}, {30, 30}});
  NewFence({{40, 40}, {50, 50, 2}});
  ShowMap();
  ASSERT_TRUE(other.Work());
  // Nobody told the cache of the change, yet it shows the new links. Three lines cross the square
  // from 39 to 41; the fourth, from vertex 1 of fence 2, starts at 50,50 and leads away from it.
  EXPECT_EQ(LinksNear(40, 40), "0:10,10>200,200 1:20,20>100,100 0:40,40>100,100 ");
  EXPECT_EQ(LinksOf(p), "1:20,20>100,100 0:40,40>100,100 ");
  EXPECT_EQ(p->Delete(), S_OK);
  // The 1 is cleared where it stands now, at vertex 1 of fence 1 and vertex 0 of fence 2, and not
  // where it stood when the map was shown.
  EXPECT_EQ(LinksIn(1), "2 0 0 ");
  EXPECT_EQ(LinksIn(2), "0 2 ");
}

TEST_F(SharedRelations, ToAnotherDatasetKeepTheirLinks) {
  const Ref<ISurveyPoint> p = PointAt(100, 100);
  ASSERT_EQ(UniqueIDOf(p), 1);
  NewFence({{10, 10, 1}, {20, 20}});
  // Has to exist before the other process opens it by name.
  NewDataset(workspace, u"Next");
  ShowMap();
  ASSERT_TRUE(other.Work());
  EXPECT_EQ(p->Delete(), S_OK);
  // By now the 1 is a number in Next. Clearing it would cut a link that has nothing to do with p.
  EXPECT_EQ(LinksIn(1), "1 8 ");
}

TEST_F(LinkCaches, OfAClassThatBelongsToAnotherDatasetNowStay) {
  const Ref<ISurveyPoint> p = PointAt(100, 100);
  const int32_t id = UniqueIDOf(p);
  const Ref<IHostFeature> fence = NewFence({{10, 10, id}, {20, 20}});
  ShowMap();
  // The same move as in RelateToOther, made in this process. The cache has seen the fence as one
  // of this dataset's and must notice that its class has left.
  ASSERT_EQ(dataset.As<IFeatureClassConnectivity>()->Remove(fences), S_OK);
  const Ref<ISurveyDataset> next = NewDataset(workspace, u"Next");
  ASSERT_EQ(next.As<IFeatureClassConnectivity>()->Add(fences), S_OK);
  PutVertices(fence, {{10, 10, id}, {20, 20, 8}});  // points of its own have these numbers
  EXPECT_EQ(p->Delete(), S_OK);
  EXPECT_EQ(LinksIn(1), std::to_string(id) + " 8 ");
}

// Nobody has asked for the links before.
TEST_F(LinkCaches, DeletedPointsAreUnlinkedWithoutAMap) {
  const Ref<ISurvey> rails = NewSurvey(u"Rails");
  const Ref<ISurveyPoint> p = PointAt(100, 100), q = PointAt(200, 200), theirs = PointAt(300, 300, rails);
  const std::string idQ = std::to_string(UniqueIDOf(q)) + " ",
                    idTheirs = std::to_string(UniqueIDOf(theirs)) + " ";
  NewFence({{10, 10, UniqueIDOf(p)}, {20, 20, UniqueIDOf(q)}, {30, 30, UniqueIDOf(theirs)}});
  const std::string before = LinksIn(1), idP = std::to_string(UniqueIDOf(p)) + " ";
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  for (int i = 0; i < 2; ++i) {  // the links are back after an undo
    Ref<ISurveyObject> point;
    // Fetched anew in each round, since the object of the round before was deleted.
    ASSERT_EQ(points.As<ISurveyClass>()->GetSurveyObject(1, point.Out()), S_OK);
    ASSERT_EQ(edit->StartEditOperation(), S_OK);
    EXPECT_EQ(point->Delete(), S_OK);
    ASSERT_EQ(edit->StopEditOperation(), S_OK);
    EXPECT_EQ(LinksIn(1), "0 " + idQ + idTheirs);
    ASSERT_EQ(edit->UndoEditOperation(), S_OK);
    EXPECT_EQ(LinksIn(1), before);
  }
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);

  EXPECT_EQ(NewPoint()->Delete(), S_OK);  // the links are read now
  // This fence is stored after the links were read and nobody reports it. Deleting q still has to
  // clear its second vertex along with the one in fence 1.
  NewFence({{1, 1}, {2, 2, UniqueIDOf(q)}});
  EXPECT_EQ(q->Delete(), S_OK);
  EXPECT_EQ(LinksIn(1), idP + "0 " + idTheirs);
  EXPECT_EQ(LinksIn(2), "0 0 ");

  const Ref<IHostArray> surveys = New<IHostArray>(CLSID_HostArray);
  Variant codes;
  surveys->Add(roads);
  // p goes with its survey, so its number is cleared as if it had been deleted by itself. The
  // third vertex leads to a point of rails and stays linked.
  ASSERT_EQ(dataset->DeleteSurveys(surveys, codes.Out()), S_OK);
  EXPECT_EQ(LinksIn(1), "0 0 " + idTheirs);
  ShowMap();
  EXPECT_EQ(LinksOf(theirs), "2:30,30>300,300 ");
}

TEST_F(LinkCaches, FollowUndoAndRedo) {
  const Ref<ISurveyPoint> moved = PointAt(100, 100);
  NewFence({{10, 10, UniqueIDOf(moved)}, {20, 20}});
  ShowMap();
  FollowEdits();
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  // The point is added in an operation of its own. Undoing the next one therefore takes back the
  // fence and the move but leaves this point, which then has no link.
  const int32_t added = UniqueIDOf(PointAt(300, 300));
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  NewFence({{40, 40, added}, {50, 50}});
  EXPECT_EQ(Relate(moved, NewCoordinate(140, 100), 1), S_OK);
  EXPECT_EQ(moved.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  EXPECT_EQ(moved->Store(), S_OK);
  EXPECT_EQ(cache->OnSurveyPointChanged(moved), S_OK);
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  const auto links = [&] { return LinksNear(10, 10) + LinksNear(300, 300); };
  EXPECT_EQ(links(), "0:10,10>120,100 0:40,40>300,300 ");

  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  // The test reported the move to 120,100 with OnSurveyPointChanged but doesn't report the return
  // to 100,100. The cache has to find that out itself.
  EXPECT_EQ(links(), "0:10,10>100,100 ");
  ASSERT_EQ(edit->RedoEditOperation(), S_OK);
  EXPECT_EQ(links(), "0:10,10>120,100 0:40,40>300,300 ");
  // With VARIANT_FALSE the session is discarded, both operations included, so the links are those
  // from before it.
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(links(), "0:10,10>100,100 ");
}

TEST_F(LinkCaches, DeletedSurveysUnlinkTheirPointsOnly) {
  const Ref<ISurvey> rails = NewSurvey(u"Rails");
  const Ref<ISurveyPoint> theirs = PointAt(100, 100, rails);
  Ref<ISurveyPoint> p = PointAt(200, 200), q = PointAt(300, 300);
  const int32_t idTheirs = UniqueIDOf(theirs);
  NewFence({{1, 1, UniqueIDOf(p)}, {2, 2, idTheirs}, {3, 3, UniqueIDOf(q)}, {4, 4, UniqueIDOf(p)}});
  ShowMap();
  FollowEdits();
  const Ref<IHostArray> surveys = New<IHostArray>(CLSID_HostArray);
  Variant codes;
  surveys->Add(roads);
  ASSERT_EQ(dataset->DeleteSurveys(surveys, codes.Out()), S_OK);
  // The result of the call doesn't tell what became of a survey; that is in codes.
  EXPECT_EQ(com::ArrayItems<int32_t>(codes, VT_I4).front(), S_OK);
  // p stood at vertices 0 and 3 and q at vertex 2. The point at vertex 1 belongs to rails.
  EXPECT_EQ(LinksIn(1), "0 " + std::to_string(idTheirs) + " 0 0 ");
  EXPECT_EQ(LinksOf(theirs), "1:2,2>100,100 ");
}

Ref<IHostSpatialReference> Zone(int32_t code) {
  Ref<IHostSpatialReference> reference;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateProjectedCoordinateSystem(code, reference.Out()),
            S_OK);
  return reference;
}

// Projected, an arc has many vertices.
TEST_F(LinkCaches, NumberVerticesAsTheyAreStored) {
  // The stored curb has three points: the ends of the arc, numbered 0 and 1, and the linked one at
  // 300,300, numbered 2. The map uses another projection, in which the arc is broken into many
  // vertices. An index counted there would be higher than 2, and a deletion would look for the
  // number at the wrong vertex.
  const Ref<IHostSpatialReference> here = Zone(32632);
  here->SetDomain(0, 1e6, 0, 1e6);
  const Ref<IHostFeatureClass> curbs =
      NewTable(workspace, u"Curbs", hostGeometryPolyline, GUID_NULL, u"", here).As<IHostFeatureClass>();
  ASSERT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(curbs), S_OK);
  const Ref<ISurveyPoint> p = PointAt(200, 100);
  const Ref<IHostCircularArc> arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  ASSERT_EQ(arc->PutCoordsByAngle(geodb::testing::NewPoint(100, 100), 0, 3, 50), S_OK);
  const Ref<IHostGeometry> line = New<IHostPolyline>(CLSID_HostPolyline).As<IHostGeometry>();
  ASSERT_EQ(line.As<IHostCurve>()->AddSegment(arc.get()), S_OK);
  const Ref<IHostPointCollection> vertices = line.As<IHostPointCollection>();
  line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  const Ref<IHostPoint> end = geodb::testing::NewPoint(300, 300);
  end.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  end->put_ID(UniqueIDOf(p));
  ASSERT_EQ(vertices->AddPoint(end), S_OK);
  Ref<IHostFeature> curb;
  ASSERT_EQ(curbs->CreateFeature(curb.Out()), S_OK);
  curb->put_Value(1, Variant(u"A"));
  ASSERT_EQ(curb->putref_Shape(line), S_OK);
  ASSERT_EQ(curb->Store(), S_OK);

  const Ref<IHostEnvelope> map = NewExtent();
  map->put_SpatialReference(Zone(32633));
  ASSERT_EQ(cache->RebuildCache(map), S_OK);
  // The coordinates behind the index are projected ones, so the test leaves them open.
  EXPECT_TRUE(LinksOf(curb).starts_with("2:")) << LinksOf(curb);
  EXPECT_EQ(p->Delete(), S_OK);
  Ref<IHostGeometry> shape;
  Ref<IHostPoint> vertex;
  int32_t linked = -1;
  ASSERT_EQ(curbs->GetFeature(1, curb.Out()), S_OK);
  ASSERT_EQ(curb->get_ShapeCopy(shape.Out()), S_OK);
  ASSERT_EQ(shape.As<IHostPointCollection>()->get_Point(2, vertex.Out()), S_OK);
  EXPECT_EQ(vertex->get_ID(&linked), S_OK);
  EXPECT_EQ(linked, 0);
}

TEST_F(LinkCaches, FollowTheMapIntoAnotherProjection) {
  const Ref<ISurveyPoint> p = PointAt(200, 100);
  const Ref<IHostFeature> fence = NewFence({{100, 100, UniqueIDOf(p)}});
  const Ref<IHostEnvelope> map = NewExtent();
  map->put_SpatialReference(Zone(32632));
  ASSERT_EQ(cache->RebuildCache(map), S_OK);
  EXPECT_EQ(LinksOf(p), "0:100,100>200,100 ");
  // Changes the projection without a rebuild. Changing it back must give the first text again.
  ASSERT_EQ(cache->UpdateCacheSpatialRef(Zone(32633)), S_OK);
  EXPECT_NE(LinksOf(p), "0:100,100>200,100 ");
  ASSERT_EQ(cache->UpdateCacheSpatialRef(Zone(32632)), S_OK);
  EXPECT_EQ(LinksOf(p), "0:100,100>200,100 ");

  // Goes further than the cache: LinksIn shows that the number is cleared in the stored fence too.
  EXPECT_EQ(cache->DeleteSurveyClassLinks(roads), S_OK);
  EXPECT_EQ(LinksOf(p), "unknown");
  EXPECT_EQ(LinksIn(1), "0 ");
}

TEST_F(LinkCaches, LeadFromAClassToItsDataset) {
  const Ref<ISurveyDatasetExtension> extension = ExtensionOf(workspace);
  const Ref<IHostTable> plain = NewTable(workspace, u"Owners"),
                        other = NewTable(workspace, u"Trees", hostGeometryPoint);
  // Looks a class up by its name and opens the dataset that is found. A class with shapes but no
  // dataset gives S_OK and null, while a table without shapes is refused with E_INVALIDARG.
  const auto nameOf = [&](const Ref<IHostDataset>& named, HRESULT expected) {
    Ref<IHostName> name;
    Ref<IHostDatasetName> found;
    Ref<IUnknown> opened;
    EXPECT_EQ(named->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(extension->FindRelatedSurveyDatasetName(name.As<IHostDatasetName>(), found.Out()), expected);
    if (found) found.As<IHostName>()->Open(opened.Out());
    return opened;
  };
  Ref<ISurveyDataset> found;
  EXPECT_EQ(extension->FindRelatedSurveyDataset(fences, found.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(found, dataset));
  EXPECT_EQ(extension->FindRelatedSurveyDataset(other.As<IHostFeatureClass>(), found.Out()), S_OK);
  EXPECT_FALSE(found);
  EXPECT_TRUE(com::SameObject(nameOf(fences.As<IHostDataset>(), S_OK), dataset));
  EXPECT_FALSE(nameOf(other.As<IHostDataset>(), S_OK));
  EXPECT_FALSE(nameOf(plain.As<IHostDataset>(), E_INVALIDARG));
}

TEST_F(LinkCaches, StayWhenADeletionFails) {
  const Ref<ISurvey> rails = NewSurvey(u"Rails");
  const Ref<ISurveyPoint> p = PointAt(100, 100);
  const int32_t id = UniqueIDOf(p);
  NewFence({{10, 10, id}});
  ShowMap();
  // The file refuses to mark the survey.
  EXPECT_EQ(rails.As<ISurveyInternal>()->WriteValue(voskSurveySFIsDeleted, Variant(1)), S_OK);
  // rails already has a 1 in SDB_IsDeleted. With a unique index on that field a second 1 can't be
  // stored, so the deletion of roads fails when it comes to marking the survey.
  const Ref<IHostIndexEdit> once = New<IHostIndexEdit>(CLSID_HostIndex);
  once->put_Name(String(u"Once").get());
  once->put_IsUnique(VARIANT_TRUE);
  once->putref_Fields(FieldsOf({NewField(u"SDB_IsDeleted", hostFieldInteger)}));
  ASSERT_EQ(TableOf(workspace, u"SDB_1_Surveys")->AddIndex(once.As<IHostIndex>()), S_OK);
  // Takes in the rows of points, coordinates and their relations as well as the fence's vertices,
  // so a deletion that was only half undone shows up as a difference.
  const auto contents = [&] {
    return Rows(workspace, u"SDB_1__Points") + Rows(workspace, u"SDB_1__Coords") +
           Rows(workspace, u"SDB_1_SP2CR") + Rows(workspace, u"SDB_1_SPID") + LinksIn(1);
  };
  const std::string before = contents();
  const Ref<IHostArray> surveys = New<IHostArray>(CLSID_HostArray);
  surveys->Add(roads);
  Variant codes;
  // Outside an operation the call succeeds, reports the failure in codes and has taken back its
  // own changes. Inside the caller's operation, further down, the call itself fails.
  EXPECT_EQ(dataset->DeleteSurveys(surveys, codes.Out()), S_OK);
  EXPECT_TRUE(FAILED(com::ArrayItems<int32_t>(codes, VT_I4).front()));
  EXPECT_EQ(contents(), before);
  EXPECT_EQ(LinksNear(10, 10), "0:10,10>100,100 ");

  // Inside an operation of the caller's, the caller has to abort it.
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  EXPECT_TRUE(FAILED(dataset->DeleteSurveys(surveys, codes.Out())));
  ASSERT_EQ(edit->AbortEditOperation(), S_OK);
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(contents(), before);
}

// A place that was computed but couldn't be stored.
TEST_F(LinkCaches, LeadToWherePointsAreAfterAnAbortedOperation) {
  const Ref<ISurveyPoint> p = PointAt(100, 100);
  NewFence({{10, 10, UniqueIDOf(p)}});
  ShowMap();
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  // Sets a new place without a Store. Once the operation is aborted the link has to end at the
  // stored 100,100 again and not at 500,500.
  EXPECT_EQ(p.As<IGraphicsObject>()->putref_Geometry(geodb::testing::NewPoint(500, 500)), S_OK);
  ASSERT_EQ(edit->AbortEditOperation(), S_OK);
  EXPECT_EQ(LinksOf(p), "0:10,10>100,100 ");
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  EXPECT_EQ(p.As<IGraphicsObject>()->putref_Geometry(geodb::testing::NewPoint(500, 500)), S_OK);
  // The operation is still open here; discarding the session must have the same effect as the
  // abort above.
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(LinksOf(p), "0:10,10>100,100 ");
}

struct BusyLinks : geodb::testing::BusyDatabase, LinkCaches {};

TEST_F(BusyLinks, AreReadLaterWhenTheyCannotBeReadNow) {
  const Ref<ISurvey> rails = NewSurvey(u"Rails");
  const Ref<ISurveyPoint> p = PointAt(100, 100);
  {
    // These references end with the block, so the test holds no object for the points of rails.
    const Ref<ISurveyPoint> q = PointAt(200, 200, rails), last = PointAt(300, 300, rails);
    NewFence({{10, 10, UniqueIDOf(p)}, {20, 20, UniqueIDOf(q)}});
  }
  ShowMap();
  busy = true;
  // The result isn't checked, because what counts is the next question: asked when the database
  // answers again, the cache must read what it missed.
  cache->RebuildCache(nullptr);
  busy = false;
  EXPECT_EQ(LinksOf(p), "0:10,10>100,100 ");

  constexpr int kMany = 1000000;
  failAfter = kMany;
  cache->RebuildCache(nullptr);
  // The counter starts too high to run out, so the difference is what one rebuild uses. If 999800
  // were left, needed would be 200 and the loop would go on by 200 / 50 + 1 = 5, breaking the
  // rebuild at 1, 6 and so on up to 196. That keeps it to about fifty tries however long a rebuild
  // is.
  const int needed = kMany - failAfter;
  for (int at = 1; at < needed; at += needed / 50 + 1) {
    failAfter = at;
    cache->RebuildCache(nullptr);
    // Switches the failures off, so that LinksOf can read what the broken rebuild left out.
    failAfter = 0;
    ASSERT_EQ(LinksOf(p), "0:10,10>100,100 ") << at << " of " << needed;
  }

  // Vertices would stay linked to points that are gone.
  const std::string linked = LinksIn(1);
  // Without the cache the deletion has to read the links anew, and this fails halfway. It must
  // then give up and leave the fence as it is. The second try succeeds and clears the vertex of q,
  // while p keeps its 1.
  cache->DisconnectCache();
  failAfter = needed / 2;
  EXPECT_TRUE(FAILED(rails->Delete()));
  EXPECT_EQ(LinksIn(1), linked);
  EXPECT_EQ(rails->Delete(), S_OK);
  EXPECT_EQ(LinksIn(1), "1 0 ");
}

// Who asks takes corners off points that are gone.
TEST_F(BusyLinks, PointsThatCannotBeReadNowAreNotGone) {
  // The point object is let go at once, so get_Point can't simply hand out one the test still
  // holds.
  const int32_t id = UniqueIDOf(PointAt(100, 100));
  const auto points = dataset.As<ISurveyPointContainer>();
  HRESULT read = E_FAIL;
  for (int at = 1; read != S_OK; ++at) {
    Ref<ISurveyPoint> point;
    // Breaks the call ever later until it gets through. E_INVALIDARG would say that there is no
    // such point, so a failed read must not end in it.
    failAfter = at;
    read = points->get_Point(id, point.Out());
    failAfter = 0;
    ASSERT_NE(read, E_INVALIDARG) << at;
  }
}

// That point can never be read, however often somebody tries.
TEST_F(LinkCaches, AreThereBesideADamagedPoint) {
  const Ref<ISurvey> rails = NewSurvey(u"Rails");
  const Ref<ISurveyPoint> p = PointAt(100, 100);
  // Nobody keeps this point. The fence names it by the number just below that of last.
  PointAt(200, 200);
  const Ref<ISurveyPoint> last = PointAt(300, 300);
  NewFence({{10, 10, UniqueIDOf(p)}, {20, 20, UniqueIDOf(last) - 1}, {30, 30, UniqueIDOf(last)}});
  // Replaces the shape of the second point with three zero bytes. The links of its neighbours must
  // still be there.
  const std::u16string damage = u"UPDATE SDB_1__Points SET SDB_SHAPE = zeroblob(3) WHERE SDB_OID = 2";
  ASSERT_EQ(workspace->ExecuteSQL(String(damage).get()), S_OK);
  ShowMap();
  EXPECT_EQ(LinksOf(p), "0:10,10>100,100 ");
  EXPECT_EQ(LinksOf(last), "2:30,30>300,300 ");
  // Unlike a busy database this damage stays, so it must not stand in the way of deletions for
  // good.
  EXPECT_EQ(rails->Delete(), S_OK);
}

TEST_F(LinkCaches, EndWithTheirDataset) {
  NewFence({{1, 1, UniqueIDOf(PointAt(100, 100))}, {2, 2}});
  // Clears the vertices as well, so the fences come to the next dataset without numbers that could
  // name its points.
  ASSERT_EQ(dataset->Delete(), S_OK);
  EXPECT_EQ(LinksIn(1), "0 0 ");
  const Ref<ISurveyDataset> next = NewDataset(workspace);
  EXPECT_EQ(next.As<IFeatureClassConnectivity>()->Add(fences), S_OK);
}

}  // namespace
