// ID sets, filters, searches and joins.
#include "fieldstore/testing/survey_workspace.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

Ref<ISurvey> NewSurvey(ISurveyDataset* dataset, const char16_t* name) {
  Ref<ISurvey> survey;
  EXPECT_EQ(dataset->CreateSurvey(String(name).get(), NewReference(), NewExtent(), survey.Out()), S_OK);
  return survey;
}

// The point comes back unsaved, with its name in field 0; the caller has to store it before a
// search can find it.
Ref<ISurveyPoint> NewSurveyPoint(ISurveyClass* points, ISurvey* survey, const char16_t* name = u"") {
  Ref<ISurveyPoint> point;
  EXPECT_EQ(com::Query<ISurveyPointClass>(points)->NewSurveyPoint(survey, point.Out()), S_OK);
  EXPECT_EQ(point->put_Value(0, Variant(name)), S_OK);
  return point;
}

int32_t IDOf(ISurveyObject* object) {
  int32_t id = 0;
  EXPECT_EQ(object->get_ID(&id), S_OK);
  return id;
}

std::u16string NameOf(ISurveyObject* object) {
  Variant name;
  EXPECT_EQ(object->get_Value(0, name.Out()), S_OK);
  return std::u16string(name.Text());
}

std::u16string QueryString(IIDSet* ids) {
  String text;
  EXPECT_EQ(ids->get_QueryString(-1, text.Out()), S_OK);
  return text.str();
}

// "a b c", each name once for each object found.
std::u16string Found(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, bool recycling = false) {
  Ref<IEnumSurveyObject> objects;
  std::u16string names;
  EXPECT_EQ(surveyClass->Search(filter, recycling ? VARIANT_TRUE : VARIANT_FALSE, objects.Out()), S_OK);
  // Each name is copied before Next is called again. That matters with recycling, where Next fills
  // the same object with the next row.
  for (Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK;)
    names += (names.empty() ? u"" : u" ") + NameOf(object);
  return names;
}

// The members are initialized in the order they are declared, and each needs those above it: the
// dataset needs the workspace, the surveys and the class need the dataset.
struct Searches : testing::Test {
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurvey> roads = NewSurvey(dataset, u"Roads"), rails = NewSurvey(dataset, u"Rails");
  Ref<ISurveyClass> points =
      NewClass(dataset, u"Points", voskSurveySOSurveyPoint,
               FieldsOf({NewField(u"Name", hostFieldString, true, 20), NewField(u"Code", hostFieldInteger)}));

  // Every point gets the code 7, so that a test can tell a value that wasn't read from one that
  // was. IDs follow the order of storing, starting with 1.
  void Add(std::initializer_list<const char16_t*> names, ISurvey* survey) {
    for (const char16_t* name : names) {
      const Ref<ISurveyPoint> point = NewSurveyPoint(points, survey, name);
      point->put_Value(1, Variant(7));
      ASSERT_EQ(point->Store(), S_OK);
    }
  }
  Ref<IIDSet> NumbersTo(int32_t last) {
    Ref<IIDSet> ids;
    EXPECT_EQ(dataset->CreateIDSet(ids.Out()), S_OK);
    // Adds the numbers from the highest down, so a query string that begins with "1,2,3" shows
    // that the set sorts them. With 0 the loop doesn't run and the set stays empty.
    for (int32_t id = last; id > 0; --id) EXPECT_EQ(ids->AddID(id, nullptr), S_OK);
    return ids;
  }
  // Counts the rows of all sets together; the tests that use it keep one set at a time.
  int32_t StoredIDs() {
    int32_t count = 0;
    EXPECT_EQ(TableOf(workspace, u"SDB_1_IDSetIDs")->RowCount(nullptr, &count), S_OK);
    return count;
  }
};

TEST_F(Searches, LongListsOfIDsMoveIntoATable) {
  // 499 is the longest list that is still written out as text; one ID more moves it into the
  // table.
  Ref<IIDSet> ids = NumbersTo(499);
  std::u16string list = QueryString(ids);
  EXPECT_TRUE(list.starts_with(u"1,2,3,") && list.ends_with(u",498,499"));
  EXPECT_EQ(StoredIDs(), 0);

  VARIANT_BOOL added = VARIANT_FALSE;
  EXPECT_EQ(ids->AddID(500, &added), S_OK);
  EXPECT_EQ(added, VARIANT_TRUE);
  list = QueryString(ids);
  EXPECT_TRUE(list.starts_with(u"SELECT ID FROM SDB_1_IDSetIDs WHERE SetID = "))
      << String(list).view().size();
  EXPECT_EQ(StoredIDs(), 500);

  // It follows the set, under the same number.
  EXPECT_EQ(ids->AddID(501, nullptr), S_OK);
  EXPECT_EQ(ids->RemoveID(1), S_OK);
  EXPECT_EQ(ids->AddID(502, nullptr), S_OK);
  // The text stays the same while the set changes, so a clause built from it earlier remains
  // usable. The rows are 500 + 1 - 1 + 1 = 501.
  EXPECT_EQ(QueryString(ids), list);
  EXPECT_EQ(StoredIDs(), 501);
  // Letting go of the last reference removes both the rows and the definition of the set.
  ids.Reset();
  EXPECT_EQ(StoredIDs(), 0);
  EXPECT_EQ(Rows(workspace, u"SDB_1_IDSetDefs"), "");

  String untouched;
  ids = NumbersTo(0);
  EXPECT_EQ(ids->get_QueryString(-1, untouched.Out()), S_OK);
  // An empty set succeeds but gives a null string, so who puts the text into "IN (...)" has to
  // look at that case first.
  EXPECT_FALSE(untouched.get());
}

TEST_F(Searches, LongListsSurviveAbortedTransactions) {
  Add({u"a", u"b"}, roads);
  const Ref<IIDSet> ids = NumbersTo(600);
  const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  const Ref<IHostWorkspaceEditOperation> transactions = workspace.As<IHostWorkspaceEditOperation>();
  ASSERT_EQ(transactions->StartTransaction(), S_OK);
  const std::u16string list = QueryString(ids);
  ASSERT_EQ(transactions->AbortTransaction(), S_OK);
  // The abort took away the rows that the first call had written. The set must notice and write
  // them again, under the same number, or the search below would find nothing.
  EXPECT_EQ(QueryString(ids), list);
  EXPECT_EQ(filter->put_WhereClause(String(u"SDB_OID IN (" + list + u")").get()), S_OK);
  EXPECT_EQ(Found(points, filter), u"a b");

  // The same number of rows comes back, but not the same rows.
  ASSERT_EQ(transactions->StartTransaction(), S_OK);
  // 1 goes and 601 comes, so there are 600 IDs before and after. A set that compared only the
  // number of rows would miss the difference.
  EXPECT_EQ(ids->RemoveID(1), S_OK);
  EXPECT_EQ(ids->AddID(601, nullptr), S_OK);
  // The table still has the old rows: changing the set doesn't touch it, asking for the query
  // string does. That is why point "a", with ID 1, disappears only after the next call.
  EXPECT_EQ(Found(points, filter), u"a b");
  EXPECT_EQ(QueryString(ids), list);
  EXPECT_EQ(Found(points, filter), u"b");
  ASSERT_EQ(transactions->AbortTransaction(), S_OK);
  // The abort has brought back the row for 1 and dropped that for 601, again 600 in all. The set
  // has to put that right, and "a" stays out.
  EXPECT_EQ(QueryString(ids), list);
  EXPECT_EQ(Found(points, filter), u"b");
}

TEST_F(Searches, LongListsWorkInReadOnlyFiles) {
  Add({u"a", u"b"}, roads);
  // Everything that was opened for writing is let go, the workspace last, before the workspace is
  // opened again as read-only.
  points.Reset();
  roads.Reset();
  rails.Reset();
  dataset.Reset();
  workspace.Reset();
  workspace = OpenReadOnly();
  dataset = OpenDataset(workspace);
  ASSERT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByID(1, points.Out()), S_OK);
  const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  // 600 IDs are more than go into a text list in a writable file, but here no row can be written
  // to the file. The test asks only that the clause works, not what it looks like.
  const Ref<IIDSet> ids = NumbersTo(600);
  EXPECT_EQ(filter->put_WhereClause(String(u"SDB_OID IN (" + QueryString(ids) + u")").get()), S_OK);
  EXPECT_EQ(Found(points, filter), u"a b");
}

TEST_F(Searches, FiltersRestrictBySurveyConditionAndPlace) {
  Add({u"a", u"b"}, roads);
  Add({u"c"}, rails);
  const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  EXPECT_EQ(Found(points, nullptr), u"a b c");
  EXPECT_EQ(filter->AddSurvey(roads), S_OK);
  // A clause of nothing but white space counts as none, so only the survey restricts the search.
  EXPECT_EQ(filter->put_WhereClause(String(u" \r\n").get()), S_OK);
  EXPECT_EQ(Found(points, filter), u"a b");
  // "c" is in the other survey. AND binds more tightly than OR, so unless the clause is put in
  // brackets, "survey AND Name = 'b' OR Name = 'c'" would let it in.
  EXPECT_EQ(filter->put_WhereClause(String(u"Name = 'b' OR Name = 'c'").get()), S_OK);
  EXPECT_EQ(Found(points, filter), u"b");
  int32_t count = 0;
  EXPECT_EQ(points->ObjectCount(filter, &count), S_OK);
  EXPECT_EQ(count, 1);
  // No clause leaves the survey by closing brackets that aren't its own.
  for (const char16_t* clause : {u"1=1) OR (1=1", u"Name = ')') OR (1=1", u"Name = 'b' OR (1=1"}) {
    // The first clause closes the bracket put around it and opens another. The second does the
    // same after a bracket in quotes, which doesn't count. The third leaves one open.
    EXPECT_EQ(filter->put_WhereClause(String(clause).get()), S_OK);
    EXPECT_EQ(points->ObjectCount(filter, &count), E_INVALIDARG);
  }
  // The counterpart: balanced brackets and one inside quotes are accepted.
  EXPECT_EQ(filter->put_WhereClause(String(u"(Name = 'b') OR Name = ')'").get()), S_OK);
  EXPECT_EQ(Found(points, filter), u"b");

  // Shared rows have all values; recycled ones only those asked for.
  EXPECT_EQ(filter->put_SubFields(String(u" Name ").get()), S_OK);
  for (const bool recycling : {false, true}) {
    Ref<IEnumSurveyObject> objects;
    Ref<ISurveyObject> object;
    Variant name, code;
    ASSERT_EQ(points->Search(filter, recycling ? VARIANT_TRUE : VARIANT_FALSE, objects.Out()), S_OK);
    ASSERT_EQ(objects->Next(object.Out()), S_OK);
    EXPECT_EQ(object->get_Value(0, name.Out()), S_OK);
    EXPECT_EQ(object->get_Value(1, code.Out()), S_OK);
    EXPECT_EQ(name.Text(), u"b");
    EXPECT_EQ(code.vt, recycling ? VT_NULL : VT_I4);
  }
  Ref<IEnumSurveyObject> refused;
  // The filter knows no class and takes any field name; only the search can tell that "Height"
  // isn't a field of the points.
  EXPECT_EQ(filter->put_SubFields(String(u"Name,Height").get()), S_OK);
  EXPECT_EQ(points->Search(filter, VARIANT_FALSE, refused.Out()), E_INVALIDARG);

  const Ref<IGraphicsObjectFilter> place = New<IGraphicsObjectFilter>(CLSID_GraphicsObjectFilter);
  // The one point with a geometry, so the search by place finds it and none of the three stored
  // before.
  const Ref<ISurveyPoint> point = NewSurveyPoint(points, rails, u"d");
  ASSERT_EQ(point.As<IGraphicsObject>()->putref_Geometry(NewPoint(100, 200)), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  EXPECT_EQ(place->putref_Geometry(NewExtent(300).As<IHostGeometry>()), S_OK);
  EXPECT_EQ(place->put_SpatialRel(hostRelationIntersects), S_OK);
  EXPECT_EQ(Found(points, place), u"d");
  const Ref<ISurveyClass> coordinates = NewClass(dataset, u"Coords", voskSurveySOCoordinate);
  // A class that can't be searched by place is refused, instead of being counted as if the place
  // hadn't been given.
  EXPECT_EQ(coordinates->ObjectCount(place, &count), E_INVALIDARG);
}

// Lists of what was found are read again and again.
TEST_F(Searches, GoOnWithoutSurveysThatHaveGone) {
  Add({u"a"}, roads);
  Add({u"b"}, rails);
  const Ref<ISurveyObjectFilter> both = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter),
                                 gone = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  for (const Ref<ISurvey>& survey : {roads, rails}) EXPECT_EQ(both->AddSurvey(survey), S_OK);
  EXPECT_EQ(gone->AddSurvey(rails), S_OK);
  EXPECT_EQ(rails.As<IHostDataset>()->Delete(), S_OK);
  EXPECT_EQ(Found(points, both), u"a");
  // With its one survey gone, the filter must find nothing. Dropping the survey and going on
  // without any would find every point, as a search without a filter does.
  EXPECT_EQ(Found(points, gone), u"");
}

TEST_F(Searches, FindWhatComputationsOfASurveyUse) {
  const Ref<ISurveyPoint> point = NewSurveyPoint(points, roads, u"a");
  ASSERT_EQ(point->Store(), S_OK);
  Add({u"b"}, roads);
  Add({u"c"}, rails);
  const Ref<ISurveyClass> computations = NewClass(dataset, u"Comps", voskSurveySOComputation);
  Ref<IComputation> computation;
  ASSERT_EQ(computations.As<IComputationClass>()->NewComputation(rails, computation.Out()), S_OK);
  // The computation is in "Rails" but uses a point of "Roads". With referenced objects included,
  // "a" is therefore found for "Rails", while "b", in the same survey as "a" but used by nothing,
  // isn't.
  ASSERT_EQ(computation.As<IRelsEdit>()->AddRel(point, voskSurveyPointRoleInput, VARIANT_TRUE), S_OK);
  ASSERT_EQ(computation->Store(), S_OK);

  const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  EXPECT_EQ(filter->AddSurvey(rails), S_OK);
  EXPECT_EQ(Found(points, filter), u"c");
  EXPECT_EQ(filter->put_IncludeReferenced(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Found(points, filter), u"a c");
}

TEST_F(Searches, FiltersKeepTheirSettings) {
  const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  const Ref<IGraphicsObjectFilter> place = New<IGraphicsObjectFilter>(CLSID_GraphicsObjectFilter);
  // A refused list also clears what was set before: after the second case nothing is left of
  // "Name, Code". Names are compared without regard to case, so "Name , name" is a duplicate.
  const struct {
    const char16_t* fields;
    HRESULT result;
    const char16_t* kept;
  } cases[] = {{u"Name, Code", S_OK, u"Name, Code"},
               {u"Name , name", E_INVALIDARG, u""},
               {u"*,Name", E_INVALIDARG, u""},
               {u"*", S_OK, u"*"}};
  String text;
  for (const auto& expected : cases) {
    EXPECT_EQ(filter->put_SubFields(String(expected.fields).get()), expected.result);
    EXPECT_EQ(filter->get_SubFields(text.Out()), S_OK);
    EXPECT_EQ(text, expected.kept);
  }
  EXPECT_EQ(filter->AddSubField(String(u"Name").get()), S_OK);
  // Adding a field that is already there succeeds and changes nothing. Together with the "*" left
  // from the last case this gives "*,Name", which put_SubFields itself would refuse.
  EXPECT_EQ(filter->AddSubField(String(u"NAME").get()), S_OK);
  EXPECT_EQ(filter->AddSubField(String(u"a,b").get()), E_INVALIDARG);
  EXPECT_EQ(filter->AddSurvey(rails), S_OK);
  EXPECT_EQ(filter->AddSurvey(roads), S_OK);
  // "Rails" is added twice but comes once. The surveys don't come in the order of adding either:
  // "Roads" is first.
  EXPECT_EQ(filter->AddSurvey(rails), S_OK);
  // A filter by place can't take its settings from one that has no place.
  EXPECT_EQ(place->Assign(filter), E_INVALIDARG);

  const Ref<ISurveyObjectFilter> copy = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  Ref<IEnumSurvey> surveys;
  Ref<ISurvey> survey;
  EXPECT_EQ(copy->Assign(filter), S_OK);
  EXPECT_EQ(copy->get_SubFields(text.Out()), S_OK);
  EXPECT_EQ(text, u"*,Name");
  ASSERT_EQ(copy->get_Surveys(surveys.Out()), S_OK);
  EXPECT_EQ(surveys->Next(survey.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(survey, roads));
  EXPECT_EQ(surveys->Next(survey.Out()), S_OK);
  EXPECT_EQ(surveys->Next(survey.Out()), S_FALSE);
}

TEST_F(Searches, RecyclingReusesOneObject) {
  Add({u"a", u"b", u"c"}, roads);
  Ref<IEnumSurveyObject> objects;
  Ref<ISurveyObject> first, second;
  ASSERT_EQ(points->Search(nullptr, VARIANT_TRUE, objects.Out()), S_OK);
  ASSERT_EQ(objects->Next(first.Out()), S_OK);
  EXPECT_EQ(NameOf(first), u"a");
  ASSERT_EQ(objects->Next(second.Out()), S_OK);
  // Both references name the same object, so the second Next has also changed what first shows.
  // Who wants to keep an object must search without recycling.
  EXPECT_EQ(first.get(), second.get());
  EXPECT_EQ(NameOf(first), u"b");
  EXPECT_EQ(objects->Next(second.Out()), S_OK);
  EXPECT_EQ(objects->Next(second.Out()), S_FALSE);
  // The end is lasting: asking again gives S_FALSE again until Reset goes back to the first row.
  EXPECT_EQ(objects->Next(second.Out()), S_FALSE);
  EXPECT_EQ(objects->Reset(), S_OK);
  EXPECT_EQ(objects->Next(second.Out()), S_OK);
  EXPECT_EQ(NameOf(second), u"a");
  EXPECT_EQ(Found(points, nullptr, true), u"a b c");
}

TEST_F(Searches, OneObjectForARow) {
  const Ref<ISurveyPoint> point = NewSurveyPoint(points, roads, u"a");
  ASSERT_EQ(point->Store(), S_OK);
  Ref<ISurveyObject> byID, found;
  Ref<IEnumSurveyObject> objects;
  ASSERT_EQ(points->Search(nullptr, VARIANT_FALSE, objects.Out()), S_OK);
  ASSERT_EQ(objects->Next(found.Out()), S_OK);
  ASSERT_EQ(points->GetSurveyObject(1, byID.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(found, point) && com::SameObject(byID, point));
  // Changes one reference and stores through the other. With two objects for the row, the new name
  // would stay behind in found and the table would keep "a".
  EXPECT_EQ(found->put_Value(0, Variant(u"b")), S_OK);
  EXPECT_EQ(point->Store(), S_OK);
  EXPECT_EQ(Found(points, nullptr), u"b");
  EXPECT_TRUE(FAILED(points->GetSurveyObject(2, byID.Out())));
}

struct Joins : Searches {
  Ref<ISurveyClass> coordinates = NewClass(dataset, u"Coords", voskSurveySOCoordinate);
  Ref<ISurveyObjectJoinFilter> filter = New<ISurveyObjectJoinFilter>(CLSID_SurveyObjectJoinFilter);

  // Stores each coordinate at once, so the IDs 1, 2 and 3 follow the order of the calls.
  Ref<ICoordinate> NewCoordinate() {
    Ref<ICoordinate> coordinate;
    EXPECT_EQ(coordinates.As<ICoordinateClass>()->NewCoordinate(roads, coordinate.Out()), S_OK);
    EXPECT_EQ(coordinate->SetPosition(Variant(100.0), Variant(200.0), Variant()), S_OK);
    EXPECT_EQ(coordinate->Store(), S_OK);
    return coordinate;
  }
  // "1:2/5 1:3/6 2:-/-1": origin, destination and role.
  std::string Pairs(ISurveyClass* origins) {
    Ref<IEnumSurveyObjectPair> pairs;
    std::string text;
    EXPECT_EQ(origins->JoinSearch(filter, pairs.Out()), S_OK);
    Ref<ISurveyObject> origin, destination;
    int32_t role = 0;
    VARIANT_BOOL active = VARIANT_FALSE;
    // In a left join an origin without a partner comes with an empty destination, written as "-",
    // and the role -1.
    while (pairs && pairs->NextPair(origin.Out(), destination.Out(), &role, &active) == S_OK) {
      text += (text.empty() ? "" : " ") + std::to_string(IDOf(origin)) + ":" +
              (destination ? std::to_string(IDOf(destination)) : "-") + "/" + std::to_string(role);
    }
    return text;
  }
};

TEST_F(Joins, PairObjectsWithTheirRelatedOnes) {
  Add({u"a"}, roads);
  const Ref<ISurveyPoint> point = NewSurveyPoint(points, roads, u"b");
  // Coordinate 1 gets role 3 and coordinate 2 role 1, so a mix-up of role and ID shows in the
  // text. The coordinate made after the point is stored remains without a relation.
  for (const int32_t role : {3, 1})
    ASSERT_EQ(point.As<IRelsEdit>()->AddRel(NewCoordinate(), role, VARIANT_TRUE), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  NewCoordinate();

  Ref<IEnumSurveyObjectPair> refused;
  EXPECT_EQ(points->JoinSearch(filter, refused.Out()), E_INVALIDARG);  // to any type
  filter->put_DestType(voskSurveySOCoordinate);
  EXPECT_EQ(Pairs(points), "2:1/3 2:2/1");
  filter->put_JoinType(voskSurveyJoinLeft);
  // Point 1 has no coordinate; the left join keeps it all the same, the inner join before left it
  // out.
  EXPECT_EQ(Pairs(points), "1:-/-1 2:1/3 2:2/1");
  filter->put_RelWhereClause(String(u"PartRole = 1 OR PartRole = 7").get());
  // The clause restricts the relations and not the origins: the pair with role 3 goes, but point 1
  // still has its line.
  EXPECT_EQ(Pairs(points), "1:-/-1 2:2/1");
  filter->put_RelWhereClause(String(u"1=1) OR (1=1").get());
  EXPECT_EQ(points->JoinSearch(filter, refused.Out()), E_INVALIDARG);
  filter->put_RelWhereClause(nullptr);
  filter->put_DestType(voskSurveySOSurveyPoint);
  // The same relations read from the other end, with the roles unchanged. Coordinate 3 is the one
  // without a point.
  EXPECT_EQ(Pairs(coordinates), "1:2/3 2:2/1 3:-/-1");

  // Relations may name what no longer exists.
  ASSERT_EQ(TableOf(workspace, u"SDB_1__Points")->DeleteSearchedRows(Where(u"SDB_OID = 2")), S_OK);
  EXPECT_EQ(Pairs(coordinates), "1:-/-1 2:-/-1 3:-/-1");
}

TEST_F(Joins, ReadManyObjectsInBatches) {
  Ref<IStoreSurveyObjects> store;
  ASSERT_EQ(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()), S_OK);
  const Ref<ICoordinate> shared = NewCoordinate();
  for (int i = 0; i < 600; ++i) {
    const Ref<ISurveyPoint> point = NewSurveyPoint(points, i % 2 ? rails : roads);
    // i is 0, 100 and so on up to 500, which are the IDs 1, 101 to 501, all tied to the same
    // coordinate. They lie far enough apart to test whether origin and destination still match
    // across batches.
    if (i % 100 == 0) point.As<IRelsEdit>()->AddRel(shared, 0, VARIANT_TRUE);
    ASSERT_EQ(store->Store(point), S_OK);
  }
  // Store may hold objects back, so the search has to wait for Flush.
  ASSERT_EQ(store->Flush(), S_OK);
  filter->put_DestType(voskSurveySOCoordinate);
  EXPECT_EQ(Pairs(points), "1:1/0 101:1/0 201:1/0 301:1/0 401:1/0 501:1/0");
  filter->put_JoinType(voskSurveyJoinLeft);
  const std::string all = Pairs(points);
  // Each pair has one colon, so 600 of them mean that no origin was lost or came twice where one
  // batch ends and the next begins.
  EXPECT_EQ(std::count(all.begin(), all.end(), ':'), 600);

  Ref<IIDSet> ids;
  int32_t count = 0;
  ASSERT_EQ(dataset->CreateIDSet(ids.Out()), S_OK);
  EXPECT_EQ(ids->AddOIDsByFilter(points, nullptr), S_OK);
  EXPECT_EQ(ids->get_Count(&count), S_OK);
  EXPECT_EQ(count, 600);
  // Leaves 500 IDs, the smallest number that goes into the table; StoredIDs confirms below that
  // they are there.
  for (int32_t id = 501; id <= 600; ++id) EXPECT_EQ(ids->RemoveID(id), S_OK);
  const Ref<ISurveyObjectFilter> some = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  EXPECT_EQ(some->put_WhereClause(String(u"SDB_OID IN (" + QueryString(ids) + u")").get()), S_OK);
  Ref<IEnumSurveyObject> found;
  ASSERT_EQ(points->Search(some, VARIANT_FALSE, found.Out()), S_OK);
  count = 0;
  for (Ref<ISurveyObject> object; found->Next(object.Out()) == S_OK && object;) ++count;
  EXPECT_EQ(count, 500);
  EXPECT_EQ(StoredIDs(), 500);
  ids.Reset();
  EXPECT_EQ(StoredIDs(), 0);
}

}  // namespace
