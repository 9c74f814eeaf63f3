// Survey objects as clients use them: made, related, stored, found again and deleted.
#include <cmath>

#include "com/events.h"
#include "fieldstore/testing/full_disk.h"
#include "fieldstore/testing/survey_objects.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// Writes down what a class tells: "+1", "*1", "-1" of objects, "rel+(survey type owner part role active)".
class ClassLog final : public com::Object<ClassLog, ISurveyClassEvents, IRelEvents> {
 public:
  // Each entry ends with a space, and tests compare the whole text, so the order of events counts
  // as well. Clear it to look at one step alone.
  std::string text;

  HRESULT OnCreate(ISurveyObject* Object) override { return Add("+", Object); }
  HRESULT OnChange(ISurveyObject* Object) override { return Add("*", Object); }
  HRESULT OnDelete(ISurveyObject* Object) override { return Add("-", Object); }
  HRESULT OnCreateRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t ObjectID, int32_t ClassID,
                      int32_t PartObjectID, int32_t PartClassID, int32_t Role, VARIANT_BOOL Active) override {
    return Write("rel+", {SurveyID, PartType, ObjectID, ClassID, PartObjectID, PartClassID, Role, Active});
  }
  HRESULT OnDeleteRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t ObjectID, int32_t ClassID,
                      int32_t PartObjectID, int32_t PartClassID, int32_t Role) override {
    return Write("rel-", {SurveyID, PartType, ObjectID, ClassID, PartObjectID, PartClassID, Role});
  }
  // Leaves out the survey, part type and owner. "rel*1,1,2000,1,1,2001,-1" says that part 1 of
  // class 1 went from role 2000 to 2001 and is active.
  HRESULT OnChangeRel(int32_t, voskSurveyObjectType, int32_t, int32_t, int32_t OldPartObjectID,
                      int32_t OldPartClassID, int32_t OldRole, int32_t NewPartObjectID,
                      int32_t NewPartClassID, int32_t NewRole, VARIANT_BOOL NewActive) override {
    return Write("rel*", {OldPartObjectID, OldPartClassID, OldRole, NewPartObjectID, NewPartClassID, NewRole,
                          NewActive});
  }

 private:
  // Asks for the ID at the time of the event. An object that has none by then gives -1, so its
  // deletion reads "--1 ".
  HRESULT Add(const char* event, ISurveyObject* object) {
    int32_t id = 0;
    object->get_ID(&id);
    return Write(event, {id});
  }
  // Turns the last comma into the space that ends the entry: "+" with {1} becomes "+1," and then
  // "+1 ". The list must not be empty, or the event's own last character would be overwritten.
  HRESULT Write(const char* event, std::initializer_list<int32_t> numbers) {
    text += event;
    for (const int32_t number : numbers) text += std::to_string(number) + ',';
    text.back() = ' ';
    return S_OK;
  }
};

// One log receives both kinds of events, in the order in which they are sent. The cookie is
// overwritten and never used, as nothing here unadvises; callers keep the Ref for as long as they
// read the log.
Ref<ClassLog> Listen(ISurveyClass* surveyClass) {
  const Ref<ClassLog> log = com::Make<ClassLog>();
  uint32_t cookie = 0;
  EXPECT_EQ(com::AdviseWeakly(surveyClass, log->Unknown(), ISurveyClassEvents::iid, &cookie), S_OK);
  EXPECT_EQ(com::AdviseWeakly(surveyClass, log->Unknown(), IRelEvents::iid, &cookie), S_OK);
  return log;
}

TEST_F(SurveyObjects, APointWithItsCoordinate) {
  const Ref<ClassLog> log = Listen(points);
  const Ref<ICoordinate> coordinate = NewCoordinate(100, 200);
  // The number given to Rows is how many leading columns it leaves out: 2 shows the row from its
  // third column on, 5 would show just "100,200,NULL", with NULL for the Z that wasn't given.
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 2), "1,-1,-1,100,200,NULL");

  const Ref<ISurveyPoint> point = NewPoint();
  // Both numbers are -1 until the store hands out real ones.
  EXPECT_EQ(Number(point, &ISurveyPoint::get_ID), -1);
  EXPECT_EQ(UniqueIDOf(point), -1);
  // A role outside what the class allows is refused at once, not when the point is stored.
  EXPECT_EQ(Relate(point, coordinate, 32767), E_INVALIDARG);
  EXPECT_EQ(Relate(point, coordinate, 0), S_OK);
  EXPECT_EQ(Relate(point, coordinate, 1), E_INVALIDARG);  // once, whatever its role
  ASSERT_EQ(point->Store(), S_OK);
  const int32_t uniqueID = UniqueIDOf(point);
  EXPECT_GT(uniqueID, 0);
  // A row here links the unique ID to a class and an object ID, which is how get_Point finds the
  // point below.
  EXPECT_EQ(Rows(workspace, u"SDB_1_SPID", 1), std::to_string(uniqueID) + ",1,1");
  // Owner 1 of class 1, part 1 of class 2, role 0, active (-1).
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 1), "1,1,1,2,0,-1,1");
  // The relation is told before the object that owns it, although both are written by one Store.
  EXPECT_EQ(log->text, "rel+1,3,1,1,1,2,0,-1 +1 ");
  EXPECT_FALSE(Is(point, &ISurveyPoint::IsDirty));

  // One object, whatever leads to it; all who hold it may write.
  Ref<ISurveyObject> byID, bySearch;
  Ref<ISurveyPoint> byUniqueID;
  Ref<IEnumSurveyObject> found;
  EXPECT_EQ(points->GetSurveyObject(1, byID.Out()), S_OK);
  EXPECT_EQ(points->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
  EXPECT_EQ(found->Next(bySearch.Out()), S_OK);
  EXPECT_EQ(dataset.As<ISurveyPointContainer>()->get_Point(uniqueID, byUniqueID.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(byID, point));
  EXPECT_TRUE(com::SameObject(bySearch, point));
  EXPECT_TRUE(com::SameObject(byUniqueID, point));
  // Two references each change one value and a third one stores; the row gets both, since all
  // three lead to the same object.
  EXPECT_EQ(point->put_Value(0, Variant(u"A")), S_OK);
  EXPECT_EQ(byID->put_Value(1, Variant(7)), S_OK);
  EXPECT_EQ(bySearch->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 4), std::to_string(uniqueID) + ",A,7");

  // Its shape is no value of its own.
  const int32_t modified = Number(point, &ISurveyPoint::get_LatestModified);
  // Builds the shape from the related coordinate. That makes the point dirty, but storing it
  // leaves the modification number as it was.
  EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  EXPECT_TRUE(Is(point, &ISurveyPoint::IsDirty));
  EXPECT_EQ(point->Store(), S_OK);
  EXPECT_EQ(Number(point, &ISurveyPoint::get_LatestModified), modified);
  const Ref<IHostSpatialFilter> nearby = New<IHostSpatialFilter>(CLSID_HostSpatialFilter);
  const Ref<IHostEnvelope> square = New<IHostEnvelope>(CLSID_HostEnvelope);
  int32_t count = 0;
  // The square reaches one unit to each side of (100,200). The point is counted only if its shape
  // arrived in the table.
  square->PutCoords(99, 199, 101, 201);
  nearby->putref_Geometry(square);
  nearby->put_SpatialRel(hostRelationIntersects);
  EXPECT_EQ(TableOf(workspace, u"SDB_1__Points")->RowCount(nearby, &count), S_OK);
  EXPECT_EQ(count, 1);

  Ref<ISurveyObject> owner;
  EXPECT_EQ(coordinate->get_Point(owner.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(owner, point));
  // Deleting a coordinate takes its relation along but leaves the point, even when it was the
  // point's last one.
  EXPECT_EQ(coordinate->Delete(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR"), "");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords"), "");
  EXPECT_FALSE(Is(point, &ISurveyPoint::IsDeleted));
}

TEST_F(SurveyObjects, APointLiesAtTheMeanOfItsCoordinates) {
  const Ref<ISurveyPoint> point = NewPoint();
  const Ref<ICoordinate> high = NewCoordinate(100, 200), flat = NewCoordinate(300, 400),
                         lost = NewCoordinate(0, 900);
  // Z is optional: of the coordinates that count, this one alone has it.
  EXPECT_EQ(high->put_Z(Variant(50)), S_OK);
  EXPECT_EQ(lost->put_X(VARIANT()), S_OK);
  // Infinity and NaN are refused, so this coordinate goes on without an X and can't contribute to
  // the mean.
  EXPECT_EQ(lost->put_X(Variant(HUGE_VAL)), E_SDB_INVALIDCOORD);
  EXPECT_EQ(lost->SetPosition(Variant(5.0), Variant(std::nan("")), VARIANT()), E_SDB_INVALIDCOORD);
  for (const Ref<ICoordinate>& coordinate : {high, flat, lost}) EXPECT_EQ(Relate(point, coordinate, 0), S_OK);
  Ref<IHostGeometry> shape;
  ASSERT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  ASSERT_EQ(point.As<IGraphicsObject>()->get_Geometry(shape.Out()), S_OK);
  double x = 0, y = 0, z = 0;
  EXPECT_EQ(shape.As<IHostPoint>()->QueryCoords(&x, &y), S_OK);
  EXPECT_EQ(shape.As<IHostPoint>()->get_Z(&z), S_OK);
  // X is (100 + 300) / 2 and Y is (200 + 400) / 2. Had the coordinate without an X counted for Y,
  // the result would be (200 + 400 + 900) / 3 = 500.
  EXPECT_EQ(x, 200);
  EXPECT_EQ(y, 300);
  // The mean of the one Z there is, not (50 + 0) / 2 = 25.
  EXPECT_EQ(z, 50);
  EXPECT_EQ(point->Store(), S_OK);
}

// Not at each coordinate: one may be mistyped, and the map would be a dot.
TEST_F(SurveyObjects, ASurveyLiesWhereItsPointsAndThoseThatItUsesDo) {
  const Ref<ISurveyPoint> point = NewPoint();
  // The point comes to lie at (200,400), the mean of (100,400) and (300,400). Taking the
  // coordinates themselves would give an extent from 100 to 300.
  for (const double x : {100, 300}) EXPECT_EQ(Relate(point, NewCoordinate(x, 400), 0), S_OK);
  EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  // This survey has no point of its own, just a computation that uses one of Roads, so its extent
  // must come through that relation.
  const Ref<ISurvey> rails = NewSurvey(u"Rails");
  const Ref<IComputation> computation = NewComputation(rails);
  EXPECT_EQ(Relate(computation, point, 1000), S_OK);
  ASSERT_EQ(computation->Store(), S_OK);
  for (const Ref<ISurvey>& survey : {roads, rails}) {
    Ref<IHostEnvelope> extent;
    double xMin = 0, yMin = 0, xMax = 0, yMax = 0;
    ASSERT_EQ(survey->get_Extent(extent.Out()), S_OK);
    EXPECT_EQ(extent->QueryCoords(&xMin, &yMin, &xMax, &yMax), S_OK);
    EXPECT_EQ(xMin, 200);
    EXPECT_EQ(xMax, 200);
    EXPECT_EQ(yMax, 400);
  }
}

TEST_F(SurveyObjects, AComputationAndWhatGoesIntoIt) {
  const Ref<ISurveyPoint> from = NewPoint(u"P1"), to = NewPoint(u"P2"), other = NewPoint(u"P3");
  const Ref<IComputation> computation = NewComputation();
  // The role tells what a part is to the computation: 1000 and 1500 are inputs here, 2000 is a
  // result, and 999 is refused.
  EXPECT_EQ(Relate(computation, from, 999), E_INVALIDARG);
  EXPECT_EQ(Relate(computation, from, 1000), S_OK);
  EXPECT_EQ(Relate(computation, to, 2000), S_OK);
  // The same point a second time, under another role and switched off. That is allowed here, while
  // a point takes a coordinate once whatever the role.
  EXPECT_EQ(Relate(computation, to, 1500, false), S_OK);
  ASSERT_EQ(computation->Store(), S_OK);
  // The row of role 1500 stands before that of 2000 though it was related later, so this text
  // doesn't show the order of the calls.
  EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 1), "1,3,1,1,1000,-1,1;1,3,2,1,1500,0,1;1,3,2,1,2000,-1,1");
  int32_t tag = 0;
  // Before the first SetComputed there is no number to give, and the computation counts as out of
  // date.
  EXPECT_EQ(computation->get_LatestComputed(&tag), E_UNEXPECTED);
  EXPECT_TRUE(Is(computation, &IComputation::IsOutOfDate));

  voskSurveyComputationStateFlag state;
  EXPECT_EQ(computation->CheckState(1, &tag), E_NOTIMPL);
  EXPECT_EQ(computation->Compute(nullptr, &state), S_OK);
  EXPECT_EQ(state, voskSurveyComputationStateValid);
  // Compute alone doesn't record that the computation is up to date; SetComputed does, and the
  // Store writes it.
  EXPECT_EQ(computation->SetComputed(), S_OK);
  EXPECT_EQ(computation->Store(), S_OK);
  // The store itself changes the computation, so both numbers must come out equal, or it would be
  // out of date the moment it was saved.
  EXPECT_EQ(Number(computation, &IComputation::get_LatestComputed),
            Number(computation, &IComputation::get_LatestModified));
  EXPECT_FALSE(Is(computation, &IComputation::IsOutOfDate));
  // Changes a value and not just the shape, since storing a new shape leaves the modification
  // number alone.
  const auto change = [](ISurveyPoint* point) {
    EXPECT_EQ(point->put_Value(1, Variant(3)), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
  };
  change(to);
  change(other);  // a result, an input that is switched off, and a stranger
  EXPECT_FALSE(Is(computation, &IComputation::IsOutOfDate));
  // The one active input: its change is enough to make the result stale.
  change(from);
  EXPECT_TRUE(Is(computation, &IComputation::IsOutOfDate));

  // The next computation starts where this one ends.
  const Ref<IComputation> next = NewComputation();
  // The point that the first computation has as a result, role 2000, is an input here, role 1000.
  // That makes the first the parent and this one the child.
  EXPECT_EQ(Relate(next, to, 1000), S_OK);
  ASSERT_EQ(next->Store(), S_OK);
  Ref<IEnumSurveyObject> neighbours;
  Ref<ISurveyObject> neighbour;
  EXPECT_EQ(next->get_ParentComputations(neighbours.Out()), S_OK);
  EXPECT_EQ(neighbours->Next(neighbour.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(neighbour, computation));
  // The shared point is related to the first computation twice, yet that computation is listed
  // once.
  EXPECT_EQ(neighbours->Next(neighbour.Out()), S_FALSE);
  EXPECT_EQ(computation->get_ChildComputations(neighbours.Out()), S_OK);
  EXPECT_EQ(neighbours->Next(neighbour.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(neighbour, next));

  // A stored relation of a computation keeps its part from being deleted. The same call succeeds
  // at the end of the test, when the computation is gone.
  EXPECT_EQ(from->Delete(), E_FAIL);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P1,3;P2,3;P3,3");
  VARIANT_BOOL referenced = VARIANT_FALSE;
  EXPECT_EQ(from->IsReferenced(roads, &referenced), S_OK);
  EXPECT_TRUE(referenced);

  // A computation's coordinates go with it, from their points as well.
  const Ref<ICoordinate> computed = NewCoordinate(1, 2, computation), entered = NewCoordinate(3, 4);
  EXPECT_EQ(Relate(to, computed, 0), S_OK);
  EXPECT_EQ(Relate(to, entered, 0), S_OK);
  EXPECT_EQ(to->Store(), S_OK);
  // Removes the computation's own relations, the coordinate that it made and that coordinate's
  // relation to the point. The entered coordinate and the relations of the second computation
  // remain.
  ASSERT_EQ(computation->Delete(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "3,4,NULL");
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 3), "2,2,0,-1,1");
  // Owner 2 is the second computation, which still has point 2 as its input.
  EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 1), "2,3,2,1,1000,-1,1");
  EXPECT_TRUE(Is(computed, &ICoordinate::IsDeleted));
  EXPECT_EQ(from->Delete(), S_OK);
}

TEST_F(SurveyObjects, PositionsStayWhileAPointHasThem) {
  const Ref<ISurveyPoint> first = NewPoint(u"P"), second = NewPoint(u"Q");
  const Ref<ICoordinate> shared = NewCoordinate(100, 200), own = NewCoordinate(300, 400);
  EXPECT_EQ(Relate(first, shared, 0), S_OK);
  EXPECT_EQ(Relate(first, own, 0), S_OK);
  EXPECT_EQ(Relate(second, shared, 0), S_OK);
  ASSERT_EQ(first->Store(), S_OK);
  ASSERT_EQ(second->Store(), S_OK);
  // The first point takes its own coordinate along but must leave the shared one, which the second
  // point still has. Relation rows of the first go in both cases.
  ASSERT_EQ(first->Delete(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "100,200,NULL");
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 1), "2,1,1,2,0,-1,1");

  const Ref<ISurveyPoint> third = NewPoint(u"R");
  EXPECT_EQ(Relate(third, shared, 0), S_OK);
  ASSERT_EQ(third->Store(), S_OK);
  // The other direction has no such restraint: deleting the coordinate itself takes it away from
  // both points that have it.
  ASSERT_EQ(shared->Delete(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR"), "");
}

// Its surveys and classes have the same IDs as those of this one.
TEST_F(SurveyObjects, KeepToTheirDataset) {
  const Ref<ISurveyDataset> other = NewDataset(workspace, u"Other");
  const Ref<ISurveyClass> otherPoints = NewClass(other, u"Points", voskSurveySOSurveyPoint);
  Ref<ISurvey> rails;
  ASSERT_EQ(other->CreateSurvey(String(u"Rails").get(), nullptr, nullptr, rails.Out()), S_OK);
  Ref<ISurveyPoint> point;
  Ref<ICoordinate> coordinate;
  // With equal IDs on both sides, a comparison of numbers alone would accept all three of these;
  // it has to be the dataset itself that is compared.
  EXPECT_EQ(points.As<ISurveyPointClass>()->NewSurveyPoint(rails, point.Out()), E_INVALIDARG);
  EXPECT_EQ(coordinates.As<ICoordinateClass>()->NewCoordinate(rails, coordinate.Out()), E_INVALIDARG);
  EXPECT_EQ(computations.As<ISurveyClassConnectivity>()->Add(otherPoints, nullptr), E_INVALIDARG);

  const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  int32_t count = 0;
  // The object is let go but its row stays. A filter that looked at the survey's ID alone would
  // count this row instead of failing.
  NewPoint(u"P");
  EXPECT_EQ(filter->AddSurvey(rails), S_OK);
  EXPECT_EQ(points->ObjectCount(filter, &count), E_INVALIDARG);
}

// A part can have several roles; what is done to one leaves the others alone.
TEST_F(SurveyObjects, ValuesCanBeTakenBack) {
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<IValuesEdit> values = point.As<IValuesEdit>();
  const auto isDirty = [&](int32_t field) {
    VARIANT_BOOL dirty = VARIANT_FALSE;
    EXPECT_EQ(values->IsValueDirty(field, &dirty), S_OK);
    return dirty == VARIANT_TRUE;
  };
  EXPECT_EQ(point->put_Value(0, Variant(u"Q")), S_OK);
  EXPECT_EQ(point->put_Value(1, Variant(7)), S_OK);
  EXPECT_TRUE(isDirty(0) && isDirty(1));
  Variant original;
  // The original is the stored value, even while the object shows the new one.
  EXPECT_EQ(values->get_OriginalValue(0, original.Out()), S_OK);
  EXPECT_EQ(original.Text(), u"P");
  // Takes back one field; the change to field 1 is still pending and is the one that gets stored.
  EXPECT_EQ(values->ResetValue(0), S_OK);
  EXPECT_FALSE(isDirty(0));
  EXPECT_EQ(NameOf(point), u"P");
  ASSERT_EQ(point->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,7");
}

// Else whoever stores one of the objects next would store that, too.
TEST_F(SurveyObjects, WhatWasPutGoesWithItsOperation) {
  const Ref<ISurveyPoint> point = NewPoint(u"P"), other = NewPoint(u"Q");
  const Ref<IComputation> computation = NewComputation();
  EXPECT_EQ(Relate(computation, point, 1000), S_OK);
  ASSERT_EQ(computation->Store(), S_OK);
  const Ref<IHostWorkspaceEdit> editor = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(editor->StartEditing(VARIANT_TRUE), S_OK);
  // Put before the operation starts, and not stored: this is the change that must survive the
  // abort.
  EXPECT_EQ(other->put_Value(1, Variant(7)), S_OK);
  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  EXPECT_EQ(point->put_Value(0, Variant(u"R")), S_OK);
  // The same field changes again inside the operation. The abort must not clear the object's dirty
  // state altogether, as the 7 from before is still to be stored.
  EXPECT_EQ(other->put_Value(1, Variant(8)), S_OK);
  // Relations that were added but not stored go with the operation just like values, so the
  // computation is clean again afterwards.
  EXPECT_EQ(Relate(computation, other, 1001), S_OK);
  ASSERT_EQ(editor->AbortEditOperation(), S_OK);
  EXPECT_EQ(NameOf(point), u"P");
  EXPECT_FALSE(Is(point, &ISurveyPoint::IsDirty));
  EXPECT_FALSE(Is(computation, &IComputation::IsDirty));
  EXPECT_TRUE(Is(other, &ISurveyPoint::IsDirty)) << "since before";
  EXPECT_EQ(editor->StopEditing(VARIANT_FALSE), S_OK);

  const auto transactions = workspace.As<IHostWorkspaceEditOperation>();
  // The order matters: the transaction is the outermost of the three, so aborting it also ends the
  // edit operation and the session. Nothing below has to stop them.
  ASSERT_EQ(transactions->StartTransaction(), S_OK);
  ASSERT_EQ(editor->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  EXPECT_EQ(point->put_Value(0, Variant(u"R")), S_OK);
  ASSERT_EQ(transactions->AbortTransaction(), S_OK);
  EXPECT_FALSE(Is(point, &ISurveyPoint::IsDirty)) << "session and operation went with the transaction";
}

TEST_F(SurveyObjects, RelationsAreEditedOneByOne) {
  const Ref<ClassLog> log = Listen(computations);
  const Ref<ISurveyPoint> point = NewPoint(u"P"), other = NewPoint(u"Q");
  const Ref<IComputation> computation = NewComputation();
  const Ref<IRelsEdit> relations = computation.As<IRelsEdit>();
  // One point in three roles, so every edit below must name the role as well as the part's ID and
  // class.
  for (const int32_t role : {1000, 1001, 2000}) EXPECT_EQ(Relate(computation, point, role), S_OK);
  ASSERT_EQ(computation->Store(), S_OK);
  // Drops what the preparations caused, so that the text checked below is that of one Store.
  log->text.clear();

  // The first two edits are only noted on the object; tables and listeners hear of them at the
  // Store.
  EXPECT_EQ(relations->RemoveRel(1, 1, 1000), S_OK);
  // From here on the pending edits know this relation by its new role 2001, which is why the calls
  // below ask for that one.
  EXPECT_EQ(relations->ModifyRelRole(1, 1, 2000, 2001), S_OK);
  EXPECT_EQ(relations->ModifyRelRole(1, 1, 2001, 1001), E_INVALIDARG);  // there already
  EXPECT_EQ(relations->ModifyRelRole(1, 1, 2001, 5), E_INVALIDARG);
  EXPECT_EQ(relations->ModifyRelObject(1, 1, 1001, NewPoint()), E_INVALIDARG);  // not stored
  VARIANT_BOOL dirty = VARIANT_FALSE;
  EXPECT_EQ(relations->IsRelDirty(1, 1, 2001, &dirty), S_OK);
  EXPECT_TRUE(dirty);
  EXPECT_EQ(relations->IsRelDirty(1, 1, 1001, &dirty), S_OK);
  EXPECT_FALSE(dirty);

  // Until the store clients of ISurveyObject see what is stored.
  Ref<IEnumRelData> data;
  int32_t count = 0;
  // Stored are the roles 1000, 1001 and 2000, which makes three. The edited view lacks 1000 and
  // has 2001 in place of 2000, which makes two. The role -1 asks for all of them.
  for (const bool stored : {true, false}) {
    EXPECT_EQ(stored ? computation->get_RelsData(voskSurveySOSurveyPoint, -1, data.Out())
                     : relations->get_ModRelsData(voskSurveySOSurveyPoint, -1, data.Out()),
              S_OK);
    for (count = 0; data->NextRelData(nullptr, nullptr, nullptr, nullptr) == S_OK;) ++count;
    EXPECT_EQ(count, stored ? 3 : 2);
  }
  ASSERT_EQ(computation->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 3), "1,1,1001,-1,1;1,1,2001,-1,1");
  // One Store sends the removal, then the changed role, then the change of the object itself.
  EXPECT_EQ(log->text, "rel-1,0,1,3,1,1,1000 rel*1,1,2000,1,1,2001,-1 *1 ");

  EXPECT_EQ(relations->ModifyRelObject(1, 1, 1001, other), S_OK);
  EXPECT_EQ(relations->RemoveRels(voskSurveySOSurveyPoint, 2001), S_OK);
  // Gives up both pending edits, the replaced part and the removed role, and with them the dirty
  // state.
  EXPECT_EQ(relations->ResetRels(voskSurveySOAny), S_OK);
  EXPECT_FALSE(Is(computation, &IComputation::IsDirty));

  // Many at once.
  const Ref<IRelSet> set = New<IRelSet>(CLSID_RelSet);
  // Enough parts that one call has to deal with a long list; the set is what keeps the new points
  // reachable.
  for (int i = 0; i < 130; ++i) set->AddRel(NewPoint(u"N"), 1000, VARIANT_TRUE);
  EXPECT_EQ(relations->AddRels(set), S_OK);
  // The relations are pending already, so the same set is refused as duplicates.
  EXPECT_EQ(relations->AddRels(set), E_INVALIDARG);
  ASSERT_EQ(computation->Store(), S_OK);
  // Takes out role 1000 only. The two older relations, with roles 1001 and 2001, must come through
  // both stores unchanged.
  EXPECT_EQ(relations->RemoveRels(voskSurveySOSurveyPoint, 1000), S_OK);
  ASSERT_EQ(computation->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 3), "1,1,1001,-1,1;1,1,2001,-1,1");
}

// The file refuses the second relation of a role, so that stores fail half-way.
struct RefusedStores : SurveyObjects {
  // Refuse keeps the index here because Accept needs the very same one to remove it.
  Ref<IHostIndex> index;

  // Adds a unique index on one field, so that the second row with an equal value is rejected. The
  // rows already there must differ in that field. An ASSERT in here leaves this function only, not
  // the test that called it.
  void Refuse(const char16_t* relationTable, const char16_t* field) {
    const Ref<IHostIndexEdit> edit = New<IHostIndexEdit>(CLSID_HostIndex);
    edit->put_Name(String(u"Once").get());
    edit->put_IsUnique(VARIANT_TRUE);
    edit->putref_Fields(FieldsOf({NewField(field, hostFieldInteger)}));
    index = edit.As<IHostIndex>();
    ASSERT_EQ(TableOf(workspace, relationTable)->AddIndex(index), S_OK);
  }
  // Takes away the index that the last Refuse added, so it must be called after Refuse and for the
  // same table.
  void Accept(const char16_t* relationTable) {
    ASSERT_EQ(TableOf(workspace, relationTable)->DeleteIndex(index), S_OK);
  }
  // Stores a computation with two relations of role 1000, first refused and then accepted. If
  // isNew is false, it is stored empty beforehand, so that the failing store is an update and not
  // an insert.
  void StoreTwice(bool isNew) {
    const Ref<IComputation> computation = NewComputation();
    if (!isNew) {
      ASSERT_EQ(computation->Store(), S_OK);
    }
    EXPECT_EQ(Relate(computation, NewPoint(u"P"), 1000), S_OK);
    EXPECT_EQ(Relate(computation, NewPoint(u"Q"), 1000), S_OK);
    // Part of what must survive the failure: after the second store the computation has to count
    // as up to date.
    EXPECT_EQ(computation->SetComputed(), S_OK);
    Refuse(u"SDB_1_CO2SP", u"PartRole");
    EXPECT_TRUE(FAILED(computation->Store()));
    // The first relation was acceptable by itself, yet it must be gone too, while the object keeps
    // both for the next attempt.
    EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP"), "");
    EXPECT_TRUE(Is(computation, &IComputation::IsDirty));
    Accept(u"SDB_1_CO2SP");
    ASSERT_EQ(computation->Store(), S_OK);
    EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 3), "1,1,1000,-1,1;2,1,1000,-1,1");
    EXPECT_FALSE(Is(computation, &IComputation::IsOutOfDate));
  }
};

// The point can't be stored without it just then.
TEST_F(RefusedStores, KeepACoordinateWhoseDeletionIsUndone) {
  // Takes the name that the second point will be given, so that the unique index on Name can
  // refuse it.
  NewPoint(u"Q");
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<ICoordinate> coordinate = NewCoordinate(1, 2);
  EXPECT_EQ(Relate(point, coordinate, 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  Refuse(u"SDB_1__Points", u"Name");
  // From here the point can't be stored, as another row is called Q. Whatever the deletion does to
  // its relations has to work without storing the point.
  EXPECT_EQ(point->put_Value(0, Variant(u"Q")), S_OK);
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(coordinate->Delete(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR"), "");
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  // A free name lets the point be stored again, and the relation must still be there: owner 2 of
  // class 1 with part 1 of class 2.
  EXPECT_EQ(point->put_Value(0, Variant(u"R")), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 1), "2,1,1,2,0,-1,1");
  EXPECT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
}

TEST_F(RefusedStores, LeaveNothingOfANewObject) {
  const Ref<ISurveyPoint> point = NewPoint();
  EXPECT_EQ(Relate(point, NewCoordinate(1, 2), 0), S_OK);
  EXPECT_EQ(Relate(point, NewCoordinate(3, 4), 0), S_OK);
  Refuse(u"SDB_1_SP2CR", u"PartRole");
  // Both coordinates have role 0, so the second relation breaks the index after the point and its
  // first relation were written.
  EXPECT_TRUE(FAILED(point->Store()));
  EXPECT_EQ(
      Rows(workspace, u"SDB_1__Points") + Rows(workspace, u"SDB_1_SPID") + Rows(workspace, u"SDB_1_SP2CR"),
      "");
  // The object must go back to being new as well. With numbers left over from the failed attempt,
  // it would claim a row that doesn't exist.
  EXPECT_TRUE(Is(point, &ISurveyPoint::IsNew));
  EXPECT_EQ(UniqueIDOf(point), -1);

  Accept(u"SDB_1_SP2CR");
  ASSERT_EQ(point->Store(), S_OK);
  // Read from the object and not assumed to be 1, because the failed attempt may have used up a
  // number.
  const int32_t id = Number(point, &ISurveyPoint::get_ID);
  const std::string relation = std::to_string(id) + ",1,";
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 1), relation + "1,2,0,-1,1;" + relation + "2,2,0,-1,1");
  EXPECT_EQ(Rows(workspace, u"SDB_1_SPID", 2), "1," + std::to_string(id));
}

// The caller may go on and commit.
TEST_F(RefusedStores, LeaveNothingInATransactionOfTheCaller) {
  const Ref<ISurveyPoint> point = NewPoint();
  EXPECT_EQ(Relate(point, NewCoordinate(1, 2), 0), S_OK);
  EXPECT_EQ(Relate(point, NewCoordinate(3, 4), 0), S_OK);
  Refuse(u"SDB_1_SP2CR", u"PartRole");
  const Ref<IHostWorkspaceEditOperation> transactions = workspace.As<IHostWorkspaceEditOperation>();
  ASSERT_EQ(transactions->StartTransaction(), S_OK);
  // The store runs inside a transaction that isn't its own. It can't leave the clean-up to a
  // rollback, as the caller commits next, so it has to take back its own rows.
  EXPECT_TRUE(FAILED(point->Store()));
  ASSERT_EQ(transactions->CommitTransaction(), S_OK);
  EXPECT_EQ(
      Rows(workspace, u"SDB_1__Points") + Rows(workspace, u"SDB_1_SPID") + Rows(workspace, u"SDB_1_SP2CR"),
      "");
}

// The failing store updates a row that exists.
TEST_F(RefusedStores, CanBeRepeatedWithAllTheirChanges) { StoreTwice(false); }
// Here the failing store would have made the row.
TEST_F(RefusedStores, OfNewObjectsCanBeRepeated) { StoreTwice(true); }

TEST_F(SurveyObjects, RelationsToDeletedPartsAreNotStored) {
  const Ref<IComputation> computation = NewComputation();
  const Ref<ISurveyPoint> gone = NewPoint(u"P"), stays = NewPoint(u"Q");
  // Two roles of the same part, so that more than one relation must be dropped for one deletion.
  EXPECT_EQ(Relate(computation, gone, 1000), S_OK);
  EXPECT_EQ(Relate(computation, gone, 2000), S_OK);
  EXPECT_EQ(Relate(computation, stays, 1000), S_OK);
  const Ref<IComputation> alone = NewComputation();
  EXPECT_EQ(Relate(alone, gone, 1000), S_OK);
  // Works although two computations name the point, because none of those relations is stored; a
  // stored one would make this fail.
  EXPECT_EQ(gone->Delete(), S_OK);
  const Ref<ClassLog> log = Listen(computations);
  ASSERT_EQ(computation->Store(), S_OK);
  ASSERT_EQ(alone->Store(), S_OK);
  // Of four relations the one to the surviving point is written. The second computation is stored
  // without any, and listeners hear nothing of those left out.
  EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 3), "2,1,1000,-1,1");
  EXPECT_EQ(log->text, "rel+1,0,1,3,2,1,1000,-1 +1 +2 ");
}

// The point would lie between its old and its new place, and the computation count as up to date.
TEST_F(SurveyObjects, NothingIsLeftOfAnAbortedCompute) {
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<IComputation> computation = NewComputation();
  ASSERT_EQ(computation->Store(), S_OK);
  const Ref<IHostWorkspaceEdit> editor = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(editor->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  // Neither this relation nor the SetComputed below is stored, so the abort has to clear them from
  // the objects themselves.
  EXPECT_EQ(Relate(point, NewCoordinate(1, 2), 0), S_OK);
  EXPECT_EQ(computation->SetComputed(), S_OK);
  ASSERT_EQ(editor->AbortEditOperation(), S_OK);

  EXPECT_EQ(Relate(point, NewCoordinate(3, 4), 0), S_OK);
  Ref<IEnumRelData> data;
  int32_t count = 0;
  EXPECT_EQ(point.As<IRelsEdit>()->get_ModRelsData(voskSurveySOCoordinate, -1, data.Out()), S_OK);
  while (data->NextRelData(nullptr, nullptr, nullptr, nullptr) == S_OK) ++count;
  // Only the coordinate at (3,4) may remain. With (1,2) still related, the mean would be (2,3).
  EXPECT_EQ(count, 1);
  EXPECT_EQ(computation->Store(), S_OK);
  EXPECT_TRUE(Is(computation, &IComputation::IsOutOfDate));
  EXPECT_EQ(editor->StopEditing(VARIANT_FALSE), S_OK);
}

// The point would say that it isn't stored yet, and keep its relations as they were then, or as an aborted
// operation had left them.
TEST_F(SurveyObjects, ArentChangedByARelationThatWasTakenOutAgain) {
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<IRelsEdit> relations = point.As<IRelsEdit>();
  const Ref<IHostWorkspaceEdit> editor = workspace.As<IHostWorkspaceEdit>();
  // Counts the relations as edited, pending changes included, which is what a Store would leave.
  const auto count = [&] {
    Ref<IEnumRelData> data;
    int32_t found = 0;
    EXPECT_EQ(relations->get_ModRelsData(voskSurveySOCoordinate, -1, data.Out()), S_OK);
    while (data->NextRelData(nullptr, nullptr, nullptr, nullptr) == S_OK) ++found;
    return found;
  };
  ASSERT_EQ(editor->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  // Coordinate 1 becomes the stored relation that the later steps remove and get back.
  EXPECT_EQ(Relate(point, NewCoordinate(1, 2), 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  ASSERT_EQ(editor->StopEditOperation(), S_OK);

  const Ref<ICoordinate> added = NewCoordinate(3, 4);
  EXPECT_EQ(Relate(point, added, 0), S_OK);
  // A relation that was never stored gets another role and is then removed. Nothing is left to
  // write, so the point must not stay dirty.
  EXPECT_EQ(relations->ModifyRelRole(2, 2, 0, 1), S_OK);
  EXPECT_TRUE(Is(point, &ISurveyPoint::IsDirty));
  EXPECT_EQ(relations->RemoveRel(2, 2, 1), S_OK);
  EXPECT_FALSE(Is(point, &ISurveyPoint::IsDirty));

  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  // Removes the stored relation inside the operation; the abort brings it back, hence a count of
  // 1.
  EXPECT_EQ(relations->RemoveRel(1, 2, 0), S_OK);
  ASSERT_EQ(editor->AbortEditOperation(), S_OK);
  EXPECT_EQ(count(), 1);

  // Pending since before the next operation, unlike the stored relation to coordinate 1.
  EXPECT_EQ(Relate(point, added, 0), S_OK);
  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  EXPECT_EQ(point->put_Value(0, Variant(u"Q")), S_OK);
  // Removes both, the one that was never stored first. After the abort the stored relation is back
  // and the count is 1, not 2.
  for (const int32_t coordinate : {2, 1}) EXPECT_EQ(relations->RemoveRel(coordinate, 2, 0), S_OK);
  ASSERT_EQ(editor->AbortEditOperation(), S_OK);
  EXPECT_EQ(count(), 1);
  // Takes back the operation in which the point was stored with coordinate 1, so no relation is
  // left to show.
  ASSERT_EQ(editor->UndoEditOperation(), S_OK);
  EXPECT_EQ(count(), 0);
  EXPECT_EQ(editor->StopEditing(VARIANT_FALSE), S_OK);
}

// Another object stands for its row then.
TEST_F(SurveyObjects, ArePartsAgainAfterADeletionThatWasTakenBack) {
  const Ref<IComputation> computation = NewComputation();
  ASSERT_EQ(computation->Store(), S_OK);
  const Ref<IRelsEdit> relations = computation.As<IRelsEdit>();
  const Ref<IHostWorkspaceEdit> editor = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(editor->StartEditing(VARIANT_TRUE), S_OK);
  // The order is used below: values under kAddedWithOthers that aren't kReplaced remove the
  // relation again, and those from kAddedWithOthers on keep it. A new way has to be put on the
  // right side.
  enum { kRemoved, kRemovedMeanwhile, kReplaced, kAddedWithOthers, kStillRelated };
  for (const int way : {kRemoved, kRemovedMeanwhile, kReplaced, kAddedWithOthers, kStillRelated}) {
    SCOPED_TRACE(way);
    const Ref<ISurveyPoint> other = NewPoint(u"Q"), point = NewPoint(u"P");
    // Read in each round, since every pass makes two more points.
    const int32_t otherID = Number(other, &ISurveyPoint::get_ID), id = Number(point, &ISurveyPoint::get_ID);
    // For this way the relation is made and removed inside the operation that will be aborted; for
    // the others that happens before it starts.
    if (way == kRemovedMeanwhile) {
      EXPECT_EQ(editor->StartEditOperation(), S_OK);
    }
    EXPECT_EQ(Relate(computation, point, 1000), S_OK);
    if (way == kReplaced) {
      EXPECT_EQ(relations->ModifyRelObject(id, 1, 1000, other), S_OK);
    } else if (way < kAddedWithOthers) {
      EXPECT_EQ(relations->RemoveRel(id, 1, 1000), S_OK);
    } else {
      EXPECT_EQ(Relate(computation, point, 2000), S_OK);  // nobody asks for it again
    }
    if (way != kRemovedMeanwhile) {
      EXPECT_EQ(editor->StartEditOperation(), S_OK);
    }
    // The abort brings the row back, but the object held here stays deleted, and the pending edits
    // of the computation may still refer to it.
    EXPECT_EQ(point->Delete(), S_OK);
    EXPECT_EQ(editor->AbortEditOperation(), S_OK);

    Ref<ISurveyObject> back;
    ASSERT_EQ(points->GetSurveyObject(id, back.Out()), S_OK);
    const Ref<IRelSet> set = New<IRelSet>(CLSID_RelSet);
    set->AddRel(back, 1000, VARIANT_TRUE);
    // Each way asks for the part again by the call that fits: putting it in the place of the other
    // point, adding it in a set, or relating it singly. None may be refused as already there.
    EXPECT_EQ(way == kReplaced          ? relations->ModifyRelObject(otherID, 1, 1000, back)
              : way == kAddedWithOthers ? relations->AddRels(set)
                                        : Relate(computation, back, 1000),
              S_OK);
    ASSERT_EQ(computation->Store(), S_OK);
    // One relation, of role 1000. In the last two ways role 2000 was pending for the deleted
    // object as well and must not reach the table.
    EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 3), std::to_string(id) + ",1,1000,-1,1");
    // Leaves the computation without relations, so that the next way starts from the same state.
    EXPECT_EQ(relations->RemoveRels(voskSurveySOSurveyPoint, -1), S_OK);
    ASSERT_EQ(computation->Store(), S_OK);
  }
  EXPECT_EQ(editor->StopEditing(VARIANT_FALSE), S_OK);
}

// The part was deleted, and that was taken back.
TEST_F(SurveyObjects, ArentShownAsPartsThatWontBeStored) {
  const Ref<IComputation> computation = NewComputation();
  const Ref<ISurveyPoint> point = NewPoint(u"P"), other = NewPoint(u"Q");
  const Ref<IRelsEdit> relations = computation.As<IRelsEdit>();
  const Ref<IHostWorkspaceEdit> editor = workspace.As<IHostWorkspaceEdit>();
  EXPECT_EQ(Relate(computation, point, 1000), S_OK);
  ASSERT_EQ(computation->Store(), S_OK);
  ASSERT_EQ(editor->StartEditing(VARIANT_TRUE), S_OK);
  // The replacement is pending when its new part is deleted and brought back. The computation then
  // still refers to the object that stays deleted.
  EXPECT_EQ(relations->ModifyRelObject(1, 1, 1000, other), S_OK);
  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  EXPECT_EQ(other->Delete(), S_OK);
  ASSERT_EQ(editor->AbortEditOperation(), S_OK);
  Ref<IEnumRelData> data;
  EXPECT_EQ(relations->get_ModRelsData(voskSurveySOSurveyPoint, -1, data.Out()), S_OK);
  // Neither the replaced point P nor Q is listed, so the edited view agrees with what a Store
  // would write.
  EXPECT_EQ(data->NextRelData(nullptr, nullptr, nullptr, nullptr), S_FALSE);
  EXPECT_EQ(editor->StopEditing(VARIANT_FALSE), S_OK);
}

TEST_F(SurveyObjects, KeepWhatAFullDiskRefused) {
  const Ref<ISurveyPoint> point = NewPoint(u"P"), added = NewPoint();
  EXPECT_EQ(point->put_Value(0, Variant(u"Q")), S_OK);
  {
    // The disk is full only as long as this lives; the stores after the block have room again.
    const FullDisk full;
    EXPECT_TRUE(FAILED(point->Store()));
    // Covers a new row as well as the changed one above.
    EXPECT_TRUE(FAILED(added->Store()));
  }
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5, u"Name = 'Q'"), "");
  // The refused value must still be on the object, since the repeated Store below has nothing else
  // to take it from.
  EXPECT_EQ(NameOf(point), u"Q");
  EXPECT_EQ(point->Store(), S_OK);
  EXPECT_EQ(added->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5, u"Name = 'Q' OR Name IS NULL"), "Q,NULL;NULL,NULL");
}

TEST_F(SurveyObjects, CanBeStoredAfterAFullDiskEndedABulkStore) {
  Ref<IStoreSurveyObjects> store;
  ASSERT_EQ(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()), S_OK);
  // Goes in while there is still room, so that the failure must also undo a store that had
  // succeeded.
  ASSERT_EQ(store->Store(NewPoint()), S_OK);
  {
    const FullDisk full;
    // Single results are ignored because the failure may show at any of these or not before the
    // Flush, which has to report it.
    for (int i = 0; i < 50; ++i) store->Store(NewPoint());
    EXPECT_TRUE(FAILED(store->Flush()));
    // Let go while the disk is still full, so that ending the bulk store has to work without room,
    // too.
    store.Reset();
  }
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points"), "");
  // A transaction left open by the failed bulk store would stand in the way here; the next lines
  // ask for it directly.
  EXPECT_EQ(NewPoint()->Store(), S_OK);
  VARIANT_BOOL open = VARIANT_TRUE;
  EXPECT_EQ(workspace.As<IHostWorkspaceEditOperation>()->InTransaction(&open), S_OK);
  EXPECT_FALSE(open);
}

TEST_F(SurveyObjects, DeletedPointsLeaveNothing) {
  const Ref<ISurveyPoint> point = NewPoint(u"P"), other = NewPoint(u"Q");
  const int32_t uniqueID = UniqueIDOf(point);
  for (const double x : {1, 2, 3}) EXPECT_EQ(Relate(point, NewCoordinate(x, x), 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  ASSERT_EQ(point->Delete(), S_OK);
  // The three coordinates belonged to no other point, so they go with this one, and so do the
  // relations.
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords") + Rows(workspace, u"SDB_1_SP2CR"), "");
  // What remains is the entry of the other point, class 1 and object 2.
  EXPECT_EQ(Rows(workspace, u"SDB_1_SPID", 2), "1,2");
  EXPECT_EQ(Number(point, &ISurveyPoint::get_ID), -1);
  EXPECT_EQ(point->put_Value(0, Variant(u"R")), E_SDB_OBJECTDELETED);
  EXPECT_EQ(Relate(point, other, 0), E_SDB_OBJECTDELETED);
  Ref<ISurveyPoint> found;
  // A unique ID whose point was deleted is answered like an unknown one, and the out parameter
  // stays empty.
  EXPECT_EQ(dataset.As<ISurveyPointContainer>()->get_Point(uniqueID, found.Out()), E_INVALIDARG);
  EXPECT_FALSE(found);
}

TEST_F(SurveyObjects, DeletedCoordinatesLeavePointsThatAreBeingEdited) {
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<ICoordinate> coordinate = NewCoordinate(1, 1);
  EXPECT_EQ(Relate(point, coordinate, 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  // Only noted on the point. Deleting the coordinate then removes the stored row, and the point's
  // Store must cope with finding nothing left to remove.
  EXPECT_EQ(point.As<IRelsEdit>()->RemoveRels(voskSurveySOCoordinate, -1), S_OK);
  ASSERT_EQ(coordinate->Delete(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR"), "");
  EXPECT_EQ(point->Store(), S_OK);
}

TEST_F(SurveyObjects, ListenersAreToldOfTheEndOfNewOnesToo) {
  // The first point is stored and the second isn't. Both are made before the log starts to listen,
  // so it holds the deletion alone, with -1 for either.
  for (const Ref<ISurveyPoint>& point : {NewPoint(u"P"), NewPoint()}) {
    const Ref<ClassLog> log = Listen(points);
    ASSERT_EQ(point->Delete(), S_OK);
    EXPECT_EQ(log->text, "--1 ");
  }
}

// The object that was deleted stays so; its row comes back with a new one.
TEST_F(SurveyObjects, DeletionsCanBeUndone) {
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<IHostWorkspaceEdit> editor = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(editor->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(editor->StartEditOperation(), S_OK);
  ASSERT_EQ(point->Delete(), S_OK);
  ASSERT_EQ(editor->StopEditOperation(), S_OK);
  ASSERT_EQ(editor->UndoEditOperation(), S_OK);
  Ref<ISurveyObject> back;
  ASSERT_EQ(points->GetSurveyObject(1, back.Out()), S_OK);
  // The row is the same, ID 1 with the name P, but whoever still holds the old object must not
  // write to it again.
  EXPECT_FALSE(com::SameObject(back, point));
  EXPECT_EQ(NameOf(back), u"P");
  EXPECT_TRUE(Is(point, &ISurveyPoint::IsDeleted));
  EXPECT_EQ(editor->StopEditing(VARIANT_FALSE), S_OK);
}

// On a server only surveys that the user has locked may be changed.
struct SharedSurveyObjects : SurveyObjects {
  // Every test of this fixture starts with surveys that nobody has locked, so it must lock them
  // before it can store objects in them.
  SharedSurveyObjects() : SurveyObjects(NewServerWorkspace()) {}
};

TEST_F(SharedSurveyObjects, PointsOfOthersTakeCoordinatesButNoValues) {
  const Ref<ISurvey> mine = NewSurvey(u"Mine");
  // Both locks are needed for the preparations: the point is in Roads, the coordinate in the other
  // survey. Roads is given back before the actual test.
  ASSERT_EQ(roads.As<ISurveyLock>()->Lock(), S_OK);
  ASSERT_EQ(mine.As<ISurveyLock>()->Lock(), S_OK);
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<ICoordinate> coordinate = NewCoordinate(5, 6, mine);
  ASSERT_EQ(roads.As<ISurveyLock>()->Unlock(), S_OK);

  // Accepted here although the survey isn't locked; the Store is what decides.
  EXPECT_EQ(point->put_Value(0, Variant(u"Stolen")), S_OK);
  EXPECT_EQ(Relate(point, coordinate, 0), S_OK);
  // Succeeds with half of the changes: the relation is written because the coordinate's survey is
  // locked, the value is dropped. The object has to show the old name again, as the checks below
  // demand.
  ASSERT_EQ(point->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 1), "1,1,1,2,0,-1,1");
  EXPECT_EQ(NameOf(point), u"P");  // and nothing looks saved
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
  EXPECT_EQ(point->Delete(), E_FAIL);
  // For a new object there is nothing that could be stored without the lock, so the whole store is
  // refused.
  EXPECT_EQ(NewPoint()->Store(), E_SDB_OBJECTREADONLY);
  EXPECT_EQ(NewComputation()->Store(), E_SDB_OBJECTREADONLY);
}

// Coordinates go with their point, or none of them does.
TEST_F(SharedSurveyObjects, PointsWithCoordinatesOfOthersStayWhole) {
  const Ref<ISurvey> theirs = NewSurvey(u"Theirs");
  ASSERT_EQ(roads.As<ISurveyLock>()->Lock(), S_OK);
  ASSERT_EQ(theirs.As<ISurveyLock>()->Lock(), S_OK);
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<ICoordinate> own = NewCoordinate(1, 2), other = NewCoordinate(3, 4, theirs);
  EXPECT_EQ(Relate(point, own, 0), S_OK);
  EXPECT_EQ(Relate(point, other, 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  // From now on the point and its first coordinate may be deleted, but the second coordinate may
  // not.
  ASSERT_EQ(theirs.As<ISurveyLock>()->Unlock(), S_OK);
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  const Ref<ClassLog> log = Listen(coordinates);
  EXPECT_EQ(point->Delete(), E_FAIL);
  // The coordinate that could have been deleted is untouched, and no listener was told of a
  // deletion that didn't last.
  EXPECT_FALSE(Is(own, &ICoordinate::IsDeleted));
  EXPECT_EQ(log->text, "");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "1,2,NULL;3,4,NULL");
}

// ---- objects of packages

// A point of a package: this library's, with a name and a shape of its own.
class PackagePoint final
    : public com::Object<PackagePoint, ISurveyObjectEvents, ISurveyObjectName, IGraphicsObjectEvents> {
 public:
  // Creates the library's point with this object as its outer one, so both have one identity.
  HRESULT FinalConstruct() { return point_.Create(CLSID_SurveyPoint, this); }
  // Makes the inner point's interfaces available from the outside for whatever this class doesn't
  // implement itself.
  std::array<com::Aggregated*, 1> Parts() { return {&point_}; }
  // Records which initialisation calls came and in what order.
  std::string events;

  HRESULT OnInitNew() override {
    events += "new ";
    return S_OK;
  }
  HRESULT OnInitExisting() override {
    events += "existing ";
    return S_OK;
  }
  HRESULT OnRecycle() override {
    events += "recycled ";
    return S_OK;
  }
  HRESULT get_ObjectName(BSTR* ObjectName) override { return com::CopyText(u"Peg", ObjectName); }
  // Gives (7,8) whatever the coordinates say, so a shape there can't be the mean of the related
  // ones.
  HRESULT CreateGeometry(IHostSpatialReference*, IHostGeometry** NewGeometry,
                         voskSurveyCreateGeometryType* CreationType) override {
    *CreationType = voskSurveyCreateGeometryCreateNew;
    return geodb::testing::NewPoint(7, 8)->QueryInterface(IHostGeometry::iid,
                                                          reinterpret_cast<void**>(NewGeometry));
  }

 private:
  // The inner point does the storing and relating; this class adds the name, the shape and the
  // event log.
  com::Aggregated point_;
};

TEST_F(SurveyObjects, PackagesMakeThemPartOfTheirOwn) {
  const Ref<PackagePoint> peg = com::Make<PackagePoint>();
  const Ref<ISurveyPoint> point = com::Query<ISurveyPoint>(peg->Unknown());
  ASSERT_TRUE(point);
  // A package makes its object itself instead of asking the class for one, so it must name
  // dataset, class, survey and table here.
  ASSERT_EQ(point.As<ISurveyPointInit>()->Init(dataset, points, roads, TableOf(workspace, u"SDB_1__Points")),
            S_OK);
  EXPECT_EQ(Relate(point, NewCoordinate(1, 2), 0), S_OK);
  EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  // A single call: neither making nor storing the object may pass for loading an existing row.
  EXPECT_EQ(peg->events, "new ");
  String name;
  // Asked of an interface of the inner point, but answered by the outer object, as aggregation
  // demands.
  EXPECT_EQ(point.As<ISurveyObjectName>()->get_ObjectName(name.Out()), S_OK);
  EXPECT_EQ(name, u"Peg");

  // Searches hand out the package's object, not the part.
  Ref<ISurveyObject> found;
  ASSERT_EQ(points->GetSurveyObject(1, found.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(found, peg->Unknown()));
  Ref<IHostEnvelope> extent;
  double x = 0, y = 0;
  EXPECT_EQ(found.As<IGraphicsObject>()->get_Extent(extent.Out()), S_OK);
  EXPECT_EQ(extent->get_XMin(&x), S_OK);
  EXPECT_EQ(extent->get_YMax(&y), S_OK);
  // The package's (7,8) was used, not the related coordinate's (1,2).
  EXPECT_EQ(x, 7);
  EXPECT_EQ(y, 8);
}

TEST_F(SurveyObjects, RecycledObjectsTakeTheRelationsOfTheirRow) {
  for (const double x : {1, 2}) {
    const Ref<ISurveyPoint> point = NewPoint();
    // The role equals the coordinate's number: coordinate 1 has role 1 and coordinate 2 has role
    // 2, so a relation of the wrong row can be told apart.
    EXPECT_EQ(Relate(point, NewCoordinate(x, x), static_cast<int32_t>(x)), S_OK);
    ASSERT_EQ(point->Store(), S_OK);
  }
  Ref<IEnumSurveyObject> found;
  // True asks for recycling: one object may be filled with row after row, so nothing of an earlier
  // row may remain in it.
  ASSERT_EQ(points->Search(nullptr, VARIANT_TRUE, found.Out()), S_OK);
  int32_t expected = 0;
  for (Ref<ISurveyObject> point; found->Next(point.Out()) == S_OK && point;) {
    Ref<IEnumRelData> data;
    int32_t role = 0;
    VARIANT_BOOL dirty = VARIANT_TRUE;
    ++expected;
    // S_OK shows that the relation of the current row is known: its coordinate's ID and its role
    // both equal the number of the row.
    EXPECT_EQ(point.As<IRelsEdit>()->IsRelDirty(expected, 2, expected, &dirty), S_OK);
    EXPECT_EQ(point.As<IRelsEdit>()->get_ModRelsData(voskSurveySOCoordinate, -1, data.Out()), S_OK);
    EXPECT_EQ(data->NextRelData(nullptr, nullptr, &role, nullptr), S_OK);
    EXPECT_EQ(role, expected);
    // Leaves a pending change behind on purpose. If it outlived the move to the next row, the
    // checks for that row would meet role 9 or the first coordinate.
    EXPECT_EQ(point.As<IRelsEdit>()->ModifyRelRole(expected, 2, expected, 9), S_OK);  // never stored
  }
  EXPECT_EQ(expected, 2);
}

}  // namespace
