// Undo and redo change rows past the objects that clients hold.
#include <optional>

#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "fieldstore/testing/full_disk.h"
#include "fieldstore/testing/survey_workspace.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// Fixture with a fresh workspace per test, holding one dataset with points, their coordinates,
// measurements between points and a survey named Roads. Tests keep references to objects, change
// rows inside edit operations or transactions, take the changes back, and then check that both the
// held objects and the raw rows agree. Work done before StartEditing lies outside the session, so
// undo and a discarded session leave it in place.
class EditSession : public testing::Test {
 protected:
  // The order of creation matters: Reopen finds the classes again by the IDs 1, 2 and 3 for
  // points, coordinates and measurements, and the survey by ID 1. Another class or survey made
  // earlier would shift these.
  void SetUp() override {
    points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint,
                      FieldsOf({NewField(u"Name", hostFieldString, true, 20)}))
                 .As<ISurveyPointClass>();
    coordinates = NewClass(dataset, u"Coords", voskSurveySOCoordinate).As<ICoordinateClass>();
    measurements =
        NewClass(dataset, u"Distances", voskSurveySOSimpleMeasurement).As<ISimpleMeasurementClass>();
    ASSERT_TRUE(points && coordinates && measurements);
    // NewPointAt relates a point to a coordinate and Measure relates a measurement to points, so
    // both pairs of classes are connected here first.
    ASSERT_EQ(points.As<ISurveyClassConnectivity>()->Add(coordinates, nullptr), S_OK);
    ASSERT_EQ(measurements.As<ISurveyClassConnectivity>()->Add(points, nullptr), S_OK);
    ASSERT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  }

  // The coordinate is stored before the point is related to it, and the point last, once its name,
  // relation and geometry are set. Both go into whatever the fixture's survey is at the time of
  // the call. Failures are recorded with EXPECT, since a function that returns a value can't use
  // ASSERT.
  Ref<ISurveyPoint> NewPointAt(double x, double y, const char16_t* name) {
    Ref<ICoordinate> coordinate;
    Ref<ISurveyPoint> point;
    EXPECT_EQ(coordinates->NewCoordinate(survey, coordinate.Out()), S_OK);
    EXPECT_EQ(coordinate->SetPosition(Variant(x), Variant(y), Variant()), S_OK);
    EXPECT_EQ(coordinate->Store(), S_OK);
    EXPECT_EQ(points->NewSurveyPoint(survey, point.Out()), S_OK);
    EXPECT_EQ(point->put_Value(0, Variant(name)), S_OK);
    EXPECT_EQ(point.As<IRelsEdit>()->AddRel(coordinate, 0, VARIANT_TRUE), S_OK);
    EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    return point;
  }
  // The measurement takes role 0 for its start and role 1 for its end. Both points must exist
  // already; the measurement is stored only after both relations are added.
  Ref<ISimpleMeasurement> Measure(ISurveyPoint* from, ISurveyPoint* to) {
    Ref<ISimpleMeasurement> measurement;
    EXPECT_EQ(measurements->NewSimpleMeasurement(survey, measurement.Out()), S_OK);
    EXPECT_EQ(measurement.As<IRelsEdit>()->AddRel(from, 0, VARIANT_TRUE), S_OK);
    EXPECT_EQ(measurement.As<IRelsEdit>()->AddRel(to, 1, VARIANT_TRUE), S_OK);
    EXPECT_EQ(measurement->Store(), S_OK);
    return measurement;
  }
  // Counts through the held point's own relations rather than through the table, so a stale object
  // would show up here even if the rows are right.
  static int MeasurementsOf(ISurveyPoint* point) {
    Ref<IEnumSurveyObject> objects;
    EXPECT_EQ(point->get_RelObjects(voskSurveySOSimpleMeasurement, voskSurveyAllRoles, objects.Out()), S_OK);
    int count = 0;
    for (Ref<ISurveyObject> object; objects->Next(object.Out()) == S_OK && object;) ++count;
    return count;
  }
  static std::u16string NameOf(ISurveyPoint* point) {
    Variant name;
    EXPECT_EQ(point->get_Value(0, name.Out()), S_OK);
    return std::u16string(name.Text());
  }
  // Makes whatever the callable does one step for undo and redo. An ASSERT that fails here leaves
  // only this helper, not the calling test, so the test would go on with its next line.
  template <class Work>
  void Operation(Work work) {
    ASSERT_EQ(edit->StartEditOperation(), S_OK);
    work();
    ASSERT_EQ(edit->StopEditOperation(), S_OK);
  }
  template <class I>
  static Ref<I> Object(ISurveyClass* surveyClass, int32_t id) {
    Ref<ISurveyObject> object;
    EXPECT_EQ(surveyClass->GetSurveyObject(id, object.Out()), S_OK);
    return object.As<I>();
  }
  // Lets go of the fixture's dataset and everything taken from it before opening the dataset again
  // on the same workspace. References held in a test's local variables are the caller's to release
  // first, as ObjectsFollow does.
  void Reopen() {
    points.Reset();
    coordinates.Reset();
    measurements.Reset();
    survey.Reset();
    dataset.Reset();
    dataset = OpenDataset(workspace);
    const auto classByID = [&](int32_t id) {
      Ref<ISurveyClass> found;
      EXPECT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByID(id, found.Out()), S_OK);
      return found;
    };
    points = classByID(1).As<ISurveyPointClass>();
    coordinates = classByID(2).As<ICoordinateClass>();
    measurements = classByID(3).As<ISimpleMeasurementClass>();
    EXPECT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByID(1, survey.Out()), S_OK);
  }
  void ObjectsFollow(bool openedMeanwhile);
  std::string Points() { return Rows(workspace, u"SDB_1__Points") + "|" + Rows(workspace, u"SDB_1_SP2CR"); }

  // Members are initialized in the order of declaration: edit and dataset are both made from
  // workspace, so it has to stay first.
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyPointClass> points;
  Ref<ICoordinateClass> coordinates;
  Ref<ISimpleMeasurementClass> measurements;
  Ref<ISurvey> survey;
};

// Runs one scenario either with the objects made before editing began or, if openedMeanwhile is
// true, with ones read from a dataset opened during the edit session. The points P and Q have the
// IDs 1 and 2 and the distance has 1, as the first rows of their classes.
void EditSession::ObjectsFollow(bool openedMeanwhile) {
  Ref<ISurveyPoint> p = NewPointAt(100, 200, u"P"), q = NewPointAt(300, 200, u"Q");
  Ref<ISimpleMeasurement> distance = Measure(p, q);
  const std::string before = Points();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  if (openedMeanwhile) {
    p.Reset();
    q.Reset();
    distance.Reset();
    Reopen();
    p = Object<ISurveyPoint>(points, 1);
    q = Object<ISurveyPoint>(points, 2);
    distance = Object<ISimpleMeasurement>(measurements, 1);
  }
  Ref<IObjectCache> cache;  // as a map would hold it
  ASSERT_EQ(dataset->get_ObjectCache(cache.Out()), S_OK);
  Ref<IIDSet> ids;
  ASSERT_EQ(dataset->CreateIDSet(ids.Out()), S_OK);
  // The range 1 to 600 is far wider than the few points made here, so the count of listed points
  // equals the number of point rows: 3 with X, 2 after it is undone, and 3 again with Y.
  for (int32_t id = 1; id <= 600; ++id) ASSERT_EQ(ids->AddID(id, nullptr), S_OK);
  const auto countListed = [&] {
    String list;
    int32_t count = 0;
    const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    EXPECT_EQ(ids->get_QueryString(-1, list.Out()), S_OK);
    EXPECT_EQ(filter->put_WhereClause(String(u"SDB_OID IN (" + list.str() + u")").get()), S_OK);
    EXPECT_EQ(points->ObjectCount(filter, &count), S_OK);
    return count;
  };

  // Two separate operations, so that a single undo brings back the distance and the name P but
  // leaves X in place, and a second undo removes X.
  int32_t uniqueID = 0, nextID = 0;
  Operation([&] { EXPECT_EQ(NewPointAt(500, 500, u"X")->get_UniqueID(&uniqueID), S_OK); });
  Operation([&] {
    EXPECT_EQ(distance->Delete(), S_OK);
    EXPECT_EQ(p->put_Value(0, Variant(u"P2")), S_OK);
    EXPECT_EQ(p->Store(), S_OK);
  });
  EXPECT_EQ(MeasurementsOf(p), 0);
  EXPECT_EQ(countListed(), 3);

  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(MeasurementsOf(p), 1);
  EXPECT_EQ(MeasurementsOf(q), 1);
  EXPECT_EQ(NameOf(p), u"P");
  ASSERT_EQ(edit->RedoEditOperation(), S_OK);
  EXPECT_EQ(MeasurementsOf(p), 0);
  EXPECT_EQ(NameOf(p), u"P2");

  // X is found by its unique ID while its operation stands. The reference is released before the
  // undos, so the test itself doesn't keep the object alive when the lookup has to fail.
  const Ref<ISurveyPointContainer> byUniqueID = dataset.As<ISurveyPointContainer>();
  Ref<ISurveyPoint> x;
  EXPECT_EQ(byUniqueID->get_Point(uniqueID, x.Out()), S_OK);
  x.Reset();
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(byUniqueID->get_Point(uniqueID, x.Out()), E_INVALIDARG);
  EXPECT_EQ(Points(), before);
  EXPECT_EQ(countListed(), 2);

  // Both operations are undone already, so discarding the session must change nothing more.
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(Points(), before);
  EXPECT_EQ(MeasurementsOf(p), 1);
  // The unique ID of X isn't given out again, though X is gone: Y has to get a greater one.
  // Otherwise an ID that a client remembers could come to mean another point.
  EXPECT_EQ(NewPointAt(700, 700, u"Y")->get_UniqueID(&nextID), S_OK);
  EXPECT_GT(nextID, uniqueID);
  EXPECT_EQ(countListed(), 3);
  // Releasing the last reference to the set must also clear the IDs it kept in the table.
  ids.Reset();
  EXPECT_EQ(Rows(workspace, u"SDB_1_IDSetIDs"), "");
}

TEST_F(EditSession, ObjectsFollowUndoAndRedo) { ObjectsFollow(false); }
TEST_F(EditSession, DatasetsOpenedMeanwhileFollow) { ObjectsFollow(true); }

TEST_F(EditSession, SurveysAndFoldersFollowUndoAndRedo) {
  Ref<ISurveyFolder> folder;
  Ref<ISurvey> added;
  int32_t id = 0;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
  // Reads both names from the objects obtained before the edit, so a rename that is undone has to
  // reach them without fetching them again.
  const auto names = [&] {
    String surveyName, folderName;
    EXPECT_EQ(survey->GetName(surveyName.Out()), S_OK);
    EXPECT_EQ(folder->GetName(folderName.Out()), S_OK);
    return surveyName.str() + u' ' + folderName.str();
  };
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  Operation([&] {
    EXPECT_EQ(survey->Rename(String(u"Streets").get()), S_OK);
    EXPECT_EQ(folder->Rename(String(u"South").get()), S_OK);
    EXPECT_EQ(dataset->CreateSurvey(String(u"Rails").get(), nullptr, nullptr, added.Out()), S_OK);
  });
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(names(), u"Roads North");
  // The survey was created in the operation that is now undone. The held object stays callable but
  // reports that it is deleted.
  EXPECT_EQ(added->get_ID(&id), E_SDB_OBJECTDELETED);
  ASSERT_EQ(edit->RedoEditOperation(), S_OK);
  EXPECT_EQ(names(), u"Streets South");
  // After the redo the survey is looked up by name, which replaces the reference to the deleted
  // object.
  EXPECT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Rails").get(), added.Out()), S_OK);
  EXPECT_EQ(added->get_ID(&id), S_OK);
  // Discarding the session takes back even an operation that was redone, so the names from before
  // editing return.
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(names(), u"Roads North");
}

// No edit session is open here: aborting a plain transaction must refresh the held points'
// relations just as an undo does.
TEST_F(EditSession, RelationsComeBackWithAnAbortedTransaction) {
  const Ref<ISurveyPoint> p = NewPointAt(100, 200, u"P"), q = NewPointAt(300, 200, u"Q");
  const Ref<ISimpleMeasurement> distance = Measure(p, q);
  const Ref<IHostWorkspaceEditOperation> transactions = workspace.As<IHostWorkspaceEditOperation>();
  ASSERT_EQ(transactions->StartTransaction(), S_OK);
  EXPECT_EQ(distance->Delete(), S_OK);
  EXPECT_EQ(MeasurementsOf(p), 0);
  ASSERT_EQ(transactions->AbortTransaction(), S_OK);
  EXPECT_EQ(MeasurementsOf(p), 1);
}

// Many objects at once are one transaction, and yet a part of their edit operation.
TEST_F(EditSession, WhatIsStoredTogetherCanBeUndone) {
  const auto transactions = workspace.As<IHostWorkspaceEditOperation>();
  const auto names = [&] { return Rows(workspace, u"SDB_1__Points", 5); };
  const std::string before = names();
  // Stores a point within StoreTogether and ends with the given result. S_OK keeps the point,
  // while a failure such as E_ABORT rolls it back and is handed on to the caller.
  const auto store = [&](HRESULT result) {
    return common::StoreTogether(workspace, [&, result] {
      VARIANT_BOOL open = VARIANT_FALSE;
      EXPECT_EQ(transactions->InTransaction(&open), S_OK);
      EXPECT_TRUE(open);
      NewPointAt(100, 200, u"T");
      return result;
    });
  };
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  EXPECT_EQ(store(S_OK), S_OK);
  EXPECT_EQ(store(E_ABORT), E_ABORT);
  const std::string after = names();
  EXPECT_NE(after, before);
  // Starts as true, so a call that left the variable untouched would fail the check below.
  VARIANT_BOOL open = VARIANT_TRUE;
  EXPECT_EQ(transactions->InTransaction(&open), S_OK);
  EXPECT_FALSE(open);
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  // The transaction has ended long before, yet its point goes away with the enclosing operation
  // and returns with redo.
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(names(), before);
  ASSERT_EQ(edit->RedoEditOperation(), S_OK);
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(names(), after);
}

// On a full disk neither the transaction nor its end hides what went wrong in between.
TEST_F(EditSession, StoringTogetherTellsWhyItFailed) {
  const std::string before = Rows(workspace, u"SDB_1__Points", 5);
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  // Returns the error text left after a failed StoreTogether. Old error information is cleared
  // first, so that the text can't stem from an earlier call.
  const auto reason = [&](HRESULT result, const char16_t* why) {
    com::SetErrorInfo(nullptr);
    // Declared outside the callable so that the disk stays full while StoreTogether ends the
    // transaction, and is freed when this lambda returns. It is filled only after the point and
    // class are written, so those writes succeed.
    std::optional<FullDisk> full;
    EXPECT_TRUE(FAILED(common::StoreTogether(workspace, [&] {
      NewPointAt(100, 200, u"T");
      EXPECT_TRUE(NewClass(dataset, u"Heights", voskSurveySOCoordinate));  // isn't an edit
      full.emplace();
      return why ? common::ReportError(result, u"", ISurveyPoint::iid, why) : result;
    })));
    Ref<IErrorInfo> error;
    com::GetErrorInfo(&error);
    return common::DescribeErrorInfo(error);
  };
  // The callable's own message has to survive the failing end of the transaction. In the second
  // call the callable succeeds, so the reason comes from the full disk.
  EXPECT_EQ(reason(E_FAIL, u"No such line."), u"No such line.");
  EXPECT_EQ(reason(S_OK, nullptr), u"The disk is full.");
  ASSERT_EQ(edit->AbortEditOperation(), S_OK);
  NewPointAt(100, 200, u"T");
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
  // Three points named T were attempted, but only the one made after the abort remains.
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), before + "T");
}

TEST_F(EditSession, RelationsCanBeMadeAgainAfterUndo) {
  const Ref<ISurveyPoint> p = NewPointAt(100, 200, u"P");
  Ref<ICoordinate> coordinate;
  ASSERT_EQ(coordinates->NewCoordinate(survey, coordinate.Out()), S_OK);
  ASSERT_EQ(coordinate->Store(), S_OK);
  const Ref<IRelsEdit> relations = p.As<IRelsEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  // The point already has the coordinate from NewPointAt; this adds a second one within the
  // operation.
  Operation([&] {
    EXPECT_EQ(relations->AddRel(coordinate, 0, VARIANT_TRUE), S_OK);
    EXPECT_EQ(p->Store(), S_OK);
  });
  // Adding the same relation twice is refused. After the undo it must be accepted again, which
  // shows that the held point has forgotten it too.
  EXPECT_EQ(relations->AddRel(coordinate, 0, VARIANT_TRUE), E_INVALIDARG);
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(relations->AddRel(coordinate, 0, VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
}

// Clients may still hold it.
TEST_F(EditSession, APointThatWasUndoneHasNoRelations) {
  const Ref<ISurveyPoint> p = NewPointAt(100, 200, u"P");
  Ref<ISurveyPoint> x, y;
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  Operation([&] {
    x = NewPointAt(500, 500, u"X");
    // NewPointAt uses the fixture's survey, so it is swapped for a moment to put Y into Rails. The
    // undo then removes both Y and its survey, while X loses only its own row.
    const Ref<ISurvey> roads = survey;
    EXPECT_EQ(dataset->CreateSurvey(String(u"Rails").get(), nullptr, nullptr, survey.Out()), S_OK);
    y = NewPointAt(600, 500, u"Y");
    survey = roads;
  });
  Ref<ISimpleMeasurement> distance;
  ASSERT_EQ(measurements->NewSimpleMeasurement(survey, distance.Out()), S_OK);
  const Ref<IRelsEdit> relations = distance.As<IRelsEdit>();
  // The measurement isn't stored yet, so its relations to P and X exist only in memory when the
  // undo removes X.
  EXPECT_EQ(relations->AddRel(p, 0, VARIANT_TRUE), S_OK);
  EXPECT_EQ(relations->AddRel(x, 1, VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(x->Store(), S_OK) << "nothing has changed";
  EXPECT_EQ(relations->AddRel(y, 2, VARIANT_TRUE), E_INVALIDARG);
  EXPECT_EQ(distance->Store(), S_OK);
  // Storing the measurement writes its relation to P alone; the one to the undone X is dropped.
  EXPECT_EQ(Rows(workspace, u"SDB_1_SM2SP", 1), "1,3,1,1,0,-1");

  Ref<ICoordinate> coordinate;
  ASSERT_EQ(coordinates->NewCoordinate(survey, coordinate.Out()), S_OK);
  ASSERT_EQ(coordinate->Store(), S_OK);
  const std::string before = Points();
  // Adding a relation to an undone point still works in memory, but storing it must fail and leave
  // no rows behind, neither of the point nor of the relation.
  for (const Ref<ISurveyPoint>& point : {x, y}) {
    EXPECT_EQ(point.As<IRelsEdit>()->AddRel(coordinate, 0, VARIANT_TRUE), S_OK);
    EXPECT_TRUE(FAILED(point->Store()));
  }
  EXPECT_EQ(Points(), before);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
}

// A map asks for it at any time, and new points may lie outside of what it was.
TEST_F(EditSession, ExtentsOfSurveysFollowTheirPointsAndAreNoEdits) {
  const auto greatest = [&] {
    Ref<IHostEnvelope> extent;
    double x = 0;
    EXPECT_EQ(survey->get_Extent(extent.Out()), S_OK);
    EXPECT_EQ(extent->get_XMax(&x), S_OK);
    return x;
  };
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  Operation([&] { NewPointAt(100, 200, u"P"); });
  EXPECT_EQ(greatest(), 100);
  Operation([&] { NewPointAt(300, 400, u"Q"); });
  EXPECT_EQ(greatest(), 300);
  // The extent has to shrink again, from 300 to 100, and not only grow with new points.
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(greatest(), 100);
  // The extent was asked for between undo and redo. If working it out counted as an edit, there
  // might be nothing left to redo.
  EXPECT_EQ(edit->RedoEditOperation(), S_OK);
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(greatest(), 300);
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  Operation([&] { NewPointAt(500, 600, u"R"); });
  // Asked for in a second session, before saving, so the extent saved by the first one, up to 300,
  // must not be taken as final.
  EXPECT_EQ(greatest(), 500);
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
}

}  // namespace
