// Surveys are deleted with their objects, except for what other surveys use.
#include <sqlite3.h>

#include "com/events.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/testing/other_process.h"
#include "fieldstore/testing/survey_objects.h"
#include "idl/computation_deletion.h"
#include "idl/host_array.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// The base makes the dataset before the members here are initialized. Roads, which comes from the
// base, has the ID 1 and takes the objects for which a test names no survey; Rails stands for the
// others. The workspace is a parameter so that the same fixture also runs on a server.
struct SurveyDeletion : SurveyObjects {
  explicit SurveyDeletion(Ref<IHostWorkspace> file = NewWorkspace()) : SurveyObjects(std::move(file)) {}

  Ref<ISurveyClass> distances = NewClass(dataset, u"Distances", voskSurveySOSimpleMeasurement);
  Ref<ISurvey> rails = NewSurvey(u"Rails");

  // The codes as "1,-2147467259".
  std::string DeleteSurveys(std::initializer_list<Ref<IUnknown>> surveys) {
    const Ref<IHostArray> list = New<IHostArray>(CLSID_HostArray);
    for (const Ref<IUnknown>& survey : surveys) list->Add(survey);
    Variant codes;
    // The call itself succeeds even if single surveys fail. There is a code for each survey in the
    // order of the list: 0 when it is gone with its row, 1 when its row stays and UndeleteSurvey
    // can bring it back, and a negative HRESULT when it could not be deleted.
    EXPECT_EQ(dataset->DeleteSurveys(list, codes.Out()), S_OK);
    std::string text;
    for (const int32_t code : com::ArrayItems<int32_t>(codes, VT_I4)) {
      text += (text.empty() ? "" : ",") + std::to_string(code);
    }
    return text;
  }
  // Surveys that were deleted with the code 1 are not counted, although their rows are still
  // there.
  int32_t SurveyCount() {
    int32_t count = 0;
    EXPECT_EQ(dataset.As<ISurveyContainer>()->get_SurveyCount(&count), S_OK);
    return count;
  }
};

TEST_F(SurveyDeletion, KeepsWhatOthersUse) {
  // The points get the IDs 1 and 2, both in Roads. The first will be used by a computation of
  // Rails, the second by objects of Roads alone.
  const Ref<ISurveyPoint> used = NewPoint(u"P"), free = NewPoint(u"Q");
  const Ref<ICoordinate> input = NewCoordinate(1, 1);
  EXPECT_EQ(Relate(used, input, 0), S_OK);
  ASSERT_EQ(used->Store(), S_OK);

  Ref<ISimpleMeasurement> distance;
  ASSERT_EQ(distances.As<ISimpleMeasurementClass>()->NewSimpleMeasurement(roads, distance.Out()), S_OK);
  EXPECT_EQ(Relate(distance, used, 1), S_OK);
  EXPECT_EQ(Relate(distance, free, 2), S_OK);
  ASSERT_EQ(distance->Store(), S_OK);
  // The first computation goes with Roads, the second stays with Rails. What the second one uses
  // has to stay, too.
  const Ref<IComputation> own = NewComputation(), theirs = NewComputation(rails);
  EXPECT_EQ(Relate(own, distance, 1), S_OK);
  EXPECT_EQ(Relate(own, free, 2000), S_OK);
  ASSERT_EQ(own->Store(), S_OK);
  EXPECT_EQ(Relate(free, NewCoordinate(2, 2, own), 0), S_OK);
  ASSERT_EQ(free->Store(), S_OK);
  // This position was computed by an object that is about to go. It must stay nevertheless, as it
  // belongs to a point that stays.
  EXPECT_EQ(Relate(used, NewCoordinate(3, 3, own), 1), S_OK);
  ASSERT_EQ(used->Store(), S_OK);
  EXPECT_EQ(Relate(theirs, used, 1000), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);

  // An envelope is no survey, so its entry fails with E_FAIL, which is -2147467259, and the survey
  // before it is deleted regardless.
  EXPECT_EQ(DeleteSurveys({roads, New<IUnknown>(CLSID_HostEnvelope)}), "1,-2147467259");
  // The number is that of the leading columns to skip: after the five system fields the name comes
  // first.
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 3), "-1,-1,1,1,NULL;-1,-1,3,3,NULL");
  // Point 1 of class 1 keeps coordinate 1 of class 2 in the role 0 and coordinate 3 in the role 1.
  // Coordinate 2 went with the unused point. The last column is the survey of the point.
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 1), "1,1,1,2,0,-1,1;1,1,3,2,1,-1,1");
  EXPECT_EQ(Rows(workspace, u"SDB_1_SPID", 2), "1,1");
  // Computation 2 of class 3 still uses point 1 in the role 1000, which is what kept the point.
  EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 1), "2,3,1,1,1000,-1,2");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Distances") + Rows(workspace, u"SDB_1_SM2SP") +
                Rows(workspace, u"SDB_1_CO2SM"),
            "");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Comps", 2), "2,NULL");
  EXPECT_EQ(SurveyCount(), 1);

  // The code 1 left the row of the survey behind, so it can come back. The second call finds no
  // deleted survey of that name and fails.
  EXPECT_EQ(dataset->UndeleteSurvey(String(u"Roads").get()), S_OK);
  EXPECT_EQ(dataset->UndeleteSurvey(String(u"Roads").get()), E_FAIL);
  EXPECT_EQ(SurveyCount(), 2);
}

// Counts the points that are deleted as objects. Rows that are removed in bulk send no event, so a
// small count shows that the quick way was taken.
class Deletions final : public com::Object<Deletions, ISurveyClassEvents> {
 public:
  int count = 0;
  HRESULT OnCreate(ISurveyObject*) override { return S_OK; }
  HRESULT OnChange(ISurveyObject*) override { return S_OK; }
  HRESULT OnDelete(ISurveyObject*) override {
    ++count;
    return S_OK;
  }
};

TEST_F(SurveyDeletion, MakesNoObjectsOfUnusedPoints) {
  const auto add = [&](ISurvey* placedBy = nullptr) {
    const Ref<ISurveyPoint> point = NewPoint(u"P");
    EXPECT_EQ(Relate(point, NewCoordinate(1, 1, placedBy), 0), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    return point;
  };
  // The IDs are 1 to 5 in this order, and the loop adds 6 to 25. Each of the five has one reason
  // to be treated apart: a measurement, a user in Rails, a position from Rails, a coordinate
  // shared with another point, and a reference that is still held.
  Ref<ISurveyPoint> measured = add(), used = add(), placed = add(rails), shared = add(), held = add();
  for (int i = 0; i < 20; ++i) add();
  Ref<ISimpleMeasurement> distance;
  ASSERT_EQ(distances.As<ISimpleMeasurementClass>()->NewSimpleMeasurement(roads, distance.Out()), S_OK);
  EXPECT_EQ(Relate(distance, measured, 1), S_OK);
  ASSERT_EQ(distance->Store(), S_OK);
  const Ref<IComputation> theirs = NewComputation(rails);
  EXPECT_EQ(Relate(theirs, used, 1000), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);
  Ref<IEnumSurveyObject> coordinates;
  Ref<ISurveyObject> coordinate;
  // The coordinate of point 4 is given to a second point, too, which belongs to Rails and gets the
  // ID 26.
  ASSERT_EQ(shared->get_RelObjects(voskSurveySOCoordinate, -1, coordinates.Out()), S_OK);
  ASSERT_EQ(coordinates->Next(coordinate.Out()), S_OK);
  const Ref<ISurveyPoint> sharing = NewPoint(u"S", rails);
  EXPECT_EQ(Relate(sharing, coordinate, 0), S_OK);
  ASSERT_EQ(sharing->Store(), S_OK);
  // The references are released so that, of the points to be deleted, held alone is still in the
  // hands of the test. That one has to learn that it is deleted.
  for (Ref<ISurveyPoint>* point : {&measured, &used, &placed, &shared}) point->Reset();
  coordinates.Reset();
  coordinate.Reset();
  distance.Reset();

  const Ref<Deletions> deletions = com::Make<Deletions>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::Advise(points, deletions, ISurveyClassEvents::iid, &cookie), S_OK);
  EXPECT_EQ(DeleteSurveys({roads}), "1");
  // Of the 25 points in Roads 23 go, yet fewer than ten may be deleted as objects; the others have
  // to go as rows.
  EXPECT_LT(deletions->count, 10);
  EXPECT_GT(deletions->count, 0);
  EXPECT_TRUE(Is(held, &ISurveyObject::IsDeleted));
  // Points 2 and 3 stay with their coordinates, the one used and the other placed by Rails. Point
  // 26 stays without a position, because the coordinate it shared belonged to Roads.
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5) + "|" + Rows(workspace, u"SDB_1__Coords", 3) + "|" +
                Rows(workspace, u"SDB_1_SP2CR", 1) + "|" + Rows(workspace, u"SDB_1_SPID", 2),
            "P,NULL;P,NULL;S,NULL|-1,-1,1,1,NULL;-1,-1,1,1,NULL|2,1,2,2,0,-1,1;3,1,3,2,0,-1,1|1,2;1,3;1,26");
}

// Most rows go at the end, all kinds together.
TEST_F(SurveyDeletion, IsTakenBackWhenItsLastRowsCannotGo) {
  NewPoint(u"P");
  // Without this table the rows at the end cannot be deleted. By then other work may be done, and
  // it has to be taken back as a whole, so point and survey are still there afterwards.
  ASSERT_EQ(TableOf(workspace, u"SDB_1_SPID").As<IHostDataset>()->Delete(), S_OK);
  EXPECT_TRUE(DeleteSurveys({roads}).starts_with("-"));
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
  EXPECT_EQ(SurveyCount(), 2);
}

TEST_F(SurveyDeletion, LeavesNoObjectsOfMissingPackagesBehind) {
  NewPoint(u"P");
  ASSERT_EQ(NewComputation()->Store(), S_OK);
  computations.Reset();  // is opened anew
  // The statement goes past the dataset and names another object class for Comps. As the class was
  // released above, it is opened with this entry when the survey is deleted, and its computation
  // cannot be made.
  ASSERT_EQ(workspace->ExecuteSQL(
                String(u"UPDATE SDB_SurveyClasses SET ObjCLSID = '{0A54B6A0-6C07-4F3E-A0B5-1B0C3B3A0F04}' "
                       u"WHERE Name = 'Comps'")
                    .get()),
            S_OK);
  // The point could have been deleted without trouble. It must stay as well, for a survey that
  // fails keeps everything.
  EXPECT_TRUE(DeleteSurveys({roads}).starts_with("-"));
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Comps", 2), "1,NULL");
  EXPECT_EQ(SurveyCount(), 2);
}

// A network that is a survey of its own uses the setups of other days.
TEST_F(SurveyDeletion, TakesWhatSurveysUseOfEachOtherAlong) {
  Ref<ISimpleMeasurement> distance;
  ASSERT_EQ(distances.As<ISimpleMeasurementClass>()->NewSimpleMeasurement(roads, distance.Out()), S_OK);
  ASSERT_EQ(distance->Store(), S_OK);
  const Ref<IComputation> theirs = NewComputation(rails);
  EXPECT_EQ(Relate(theirs, distance, 1), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);
  // The surveys of one call are treated as one. The computation in Rails uses the measurement in
  // Roads, but it goes too, so it holds nothing back and both codes are 0 and not 1.
  EXPECT_EQ(DeleteSurveys({roads, rails}), "0,0");
}

// Names of surveys are unique in the dataset, not only in their folder.
TEST_F(SurveyDeletion, IsNotTakenBackBesideASurveyOfThatName) {
  const Ref<IComputation> theirs = NewComputation(rails);
  // The use by Rails is needed to get the code 1: just then the row of Roads stays and there is
  // something to bring back.
  EXPECT_EQ(Relate(theirs, NewPoint(u"P"), 1000), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);
  EXPECT_EQ(DeleteSurveys({roads}), "1");
  Ref<ISurveyFolder> north;
  Ref<ISurvey> another;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  // The name can be used again while the first Roads is deleted. From then on the older one cannot
  // return, though the two would be in different folders.
  ASSERT_EQ(north->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, another.Out()), S_OK);
  EXPECT_EQ(dataset->UndeleteSurvey(String(u"Roads").get()), E_SDB_DUPLICATEOBJECTNAME);
}

TEST_F(SurveyDeletion, KeepsPointsThatOthersHavePlaced) {
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  // The point belongs to Roads and its position to Rails. No computation uses it, but the work of
  // another survey is enough to keep it.
  EXPECT_EQ(Relate(point, NewCoordinate(1, 1, rails), 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  EXPECT_EQ(DeleteSurveys({roads}), "1");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "1,1,NULL");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
}

// Each search for them reads the relations of the whole dataset. One point is deleted as an object after it.
TEST_F(SurveyDeletion, LooksOnceForTheUnusedPointsOfSeveralSurveys) {
  const Ref<Deletions> deletions = com::Make<Deletions>();
  uint32_t cookie = 0;
  for (const Ref<ISurvey>& survey : {roads, rails}) {
    // This makes eight points, four in each survey, half of them placed by the other one. As both
    // surveys go together, none of these positions counts as use by others.
    for (const Ref<ISurvey>& placedBy : {roads, rails, roads, rails}) {
      const Ref<ISurveyPoint> point = NewPoint(u"P", survey);
      EXPECT_EQ(Relate(point, NewCoordinate(1, 1, placedBy), 0), S_OK);
      EXPECT_EQ(point->Store(), S_OK);
    }
  }
  ASSERT_EQ(com::Advise(points, deletions, ISurveyClassEvents::iid, &cookie), S_OK);
  EXPECT_EQ(DeleteSurveys({roads, rails}), "0,0");
  // Eight points are gone and one event came, so seven of them went as rows.
  EXPECT_EQ(deletions->count, 1);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5) + Rows(workspace, u"SDB_1__Coords", 3), "");
}

// Those without a point can be found by a search alone. What a listener computes meanwhile counts, too.
TEST_F(SurveyDeletion, ComputationsTakeAllTheirCoordinatesAlongWhenTheyAreSearchedForTogether) {
  const Ref<ISurveyPoint> point = NewPoint(u"P");
  const Ref<IHostArray> chosen = New<IHostArray>(CLSID_HostArray);
  std::vector<Ref<IComputation>> all;
  // Computation i makes two coordinates, (i, 1) for the point and (i, 2) without one. The first
  // three computations are chosen and the fourth is there to show that its coordinates are left
  // alone.
  for (int i = 0; i < 4; ++i) {
    const Ref<IComputation> computation = all.emplace_back(NewComputation());
    EXPECT_EQ(Relate(computation, point, 2000), S_OK);
    ASSERT_EQ(computation->Store(), S_OK);
    EXPECT_EQ(Relate(point, NewCoordinate(i, 1, computation), 0), S_OK);
    ASSERT_EQ(point->Store(), S_OK);
    NewCoordinate(i, 2, computation);
    EXPECT_EQ(i < 3 ? chosen->Add(computation) : S_OK, S_OK);
  }
  const auto deletion = dataset.As<IComputationDeletion>();
  // The chosen computations are announced before the first is deleted, so that their coordinates
  // can be searched for together. The deletions have to lie between this call and EndDeletion.
  ASSERT_EQ(deletion->BeginDeletion(chosen), S_OK);
  EXPECT_EQ(all[0]->Delete(), S_OK);
  // The search may be over by now. A coordinate that is made after it must still go with its
  // computation, or (1, 3) would remain below.
  NewCoordinate(1, 3, all[1]);
  EXPECT_EQ(all[1]->Delete() + all[2]->Delete(), S_OK);
  EXPECT_EQ(deletion->EndDeletion(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "3,1,NULL;3,2,NULL");
  // Coordinates are numbered in pairs, so the fourth computation made 7 and 8. The relation of the
  // point to 7 is the one that remains.
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 3), "7,2,0,-1,1");
}

// Two surveys placed a point together, a third one builds on it.
TEST_F(SurveyDeletion, KeepsAllPositionsOfUsedPoints) {
  const Ref<ISurvey> pipes = NewSurvey(u"Pipes");
  const Ref<ISurveyPoint> point = NewPoint(u"P", rails);
  // The point is in Rails, and each of the two surveys gave it a position. Pipes builds on it and
  // is not deleted.
  EXPECT_EQ(Relate(point, NewCoordinate(1, 1), 0), S_OK);
  EXPECT_EQ(Relate(point, NewCoordinate(2, 2, rails), 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  const Ref<IComputation> theirs = NewComputation(pipes);
  EXPECT_EQ(Relate(theirs, point, 1000), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);
  // Roads gets the code 1 although the point is not its own: its coordinate has to stay with the
  // used point.
  EXPECT_EQ(DeleteSurveys({roads, rails}), "1,1");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "1,1,NULL;2,2,NULL");
}

TEST_F(SurveyDeletion, CanBeUndone) {
  Ref<ISurveyPoint> point = NewPoint(u"P");
  EXPECT_EQ(Relate(point, NewCoordinate(1, 1), 0), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  const Ref<ISurveyPoint> theirs = NewPoint(u"Q", rails);
  // The point is in Rails but its position is in Roads, so it survives the deletion and loses its
  // coordinate. This shows whether objects that stay are told of the deletion and of its undoing.
  EXPECT_EQ(Relate(theirs, NewCoordinate(2, 2), 0), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);
  const auto contents = [&] {
    return Rows(workspace, u"SDB_1__Points", 5) + "|" + Rows(workspace, u"SDB_1__Coords", 3) + "|" +
           Rows(workspace, u"SDB_1_SP2CR", 1) + "|" + Rows(workspace, u"SDB_1_SPID", 2);
  };
  const std::string before = contents();
  // This asks the object and not the table, so it would notice relations that the object remembers
  // from before an undo or a redo.
  const auto coordinatesOf = [](ISurveyPoint* owner) {
    Ref<IEnumSurveyObject> related;
    int count = 0;
    EXPECT_EQ(owner->get_RelObjects(voskSurveySOCoordinate, -1, related.Out()), S_OK);
    for (Ref<ISurveyObject> object; related->Next(object.Out()) == S_OK && object;) ++count;
    return count;
  };

  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(DeleteSurveys({roads}), "0");
  EXPECT_EQ(coordinatesOf(theirs), 0);
  EXPECT_EQ(SurveyCount(), 1);
  // A single undo must bring back everything, so the survey has to be deleted in one edit
  // operation, whatever number of tables it touches.
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(contents(), before);
  EXPECT_EQ(coordinatesOf(theirs), 1);
  Ref<ISurvey> survey;
  Ref<ISurveyObject> found;
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Roads").get(), survey.Out()), S_OK);
  EXPECT_FALSE(Is(survey, &ISurvey::IsDeleted));
  // The point is fetched anew by its ID to see that it has its coordinate again, not just its row.
  ASSERT_EQ(points->GetSurveyObject(1, found.Out()), S_OK);
  EXPECT_EQ(coordinatesOf(found.As<ISurveyPoint>()), 1);
  ASSERT_EQ(edit->RedoEditOperation(), S_OK);
  EXPECT_EQ(coordinatesOf(theirs), 0);
  EXPECT_EQ(SurveyCount(), 1);
  // Discarding the session also takes back the deletion that was done again, which leaves the rows
  // as they were at first.
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(contents(), before);
}

struct SurveysOnServers : SurveyDeletion {
  SurveysOnServers() : SurveyDeletion(NewServerWorkspace()) {}
};

// Their own rows are in no edit session.
TEST_F(SurveysOnServers, AreNotLostWhenTheirObjectsComeBack) {
  ASSERT_EQ(roads.As<ISurveyLock>()->Lock(), S_OK);
  NewPoint(u"P");
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  // Nothing uses the point, yet the code is 1: the session may still be discarded, and if the row
  // of the survey were gone by then, the point would come back without its survey.
  EXPECT_EQ(DeleteSurveys({roads}), "1");
  EXPECT_EQ(SurveyCount(), 1);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
  EXPECT_EQ(dataset->UndeleteSurvey(String(u"Roads").get()), S_OK);
  // Outside an edit session nothing can come back, so now the row goes as well and the code is 0.
  EXPECT_EQ(DeleteSurveys({roads}), "0");
  EXPECT_EQ(SurveyCount(), 1);
}

TEST_F(SurveysOnServers, GoWithTheirFolder) {
  Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  for (const Ref<ISurvey>& survey : {roads, rails}) {
    ASSERT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
    ASSERT_EQ(survey->putref_ParentFolder(north), S_OK);
  }
  NewPoint(u"P");
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  // Again there is no edit session. The rows of both surveys must go with that of the folder, even
  // though the dataset is versioned.
  EXPECT_EQ(north->Delete(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_Surveys") + Rows(workspace, u"SDB_1_SurveyFolders"), "");
}

// Somebody edits a point that both surveys share.
TEST_F(SurveyDeletion, LeavesOtherRelationsOfSharedPoints) {
  const Ref<ISurveyPoint> shared = NewPoint(u"P", rails);
  // The coordinates get the IDs 1, 2 and 3. Number 2 belongs to Roads, while the point and the
  // other two belong to Rails.
  const Ref<ICoordinate> theirs = NewCoordinate(1, 1, rails), ours = NewCoordinate(2, 2),
                         more = NewCoordinate(3, 3, rails);
  for (const Ref<ICoordinate>& coordinate : {theirs, ours, more})
    EXPECT_EQ(Relate(shared, coordinate, 0), S_OK);
  ASSERT_EQ(shared->Store(), S_OK);
  // Coordinate 1 of class 2 changes from the role 0 to 5. This is not stored yet when the survey
  // is deleted, so the point holds a pending change while one of its relations disappears.
  EXPECT_EQ(shared.As<IRelsEdit>()->ModifyRelRole(1, 2, 0, 5), S_OK);

  EXPECT_EQ(DeleteSurveys({roads}), "0");
  // Storing has to write the new role without writing the relation to coordinate 2 again, which no
  // longer exists.
  ASSERT_EQ(shared->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 3, u"PartOID = 1"), "1,2,5,-1,2");
  EXPECT_EQ(Rows(workspace, u"SDB_1_SP2CR", 3, u"PartOID > 1"), "3,2,0,-1,2");
  EXPECT_EQ(Rows(workspace, u"SDB_1__Coords", 5), "1,1,NULL;3,3,NULL");
  EXPECT_EQ(Rows(workspace, u"SDB_1_Surveys", 2, u"SDB_OID = 1"), "");
  // The test still holds the survey. It must say that it is deleted and not answer from what it
  // remembers.
  Ref<IHostEnvelope> extent;
  EXPECT_EQ(roads->get_Extent(extent.Out()), E_SDB_OBJECTDELETED);
}

// Steps of SQLite's machine, in all workspaces that are opened from now on.
struct CountedSteps {
  // These are static because SQLite calls plain functions that know nothing of the fixture.
  static inline int64_t steps = 0;
  static inline bool refused = false;  // as when the database is busy
  // The steps are counted before they are compared, so the first is 1 and a value of 0 refuses
  // none.
  static inline int64_t refusedAt = 0;
  // SQLite calls Count for each connection that is opened later, so this has to happen before the
  // workspace is opened. The cast is needed because the function is registered under a general
  // type.
  CountedSteps() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(&Count)); }
  ~CountedSteps() { sqlite3_reset_auto_extension(); }
  static int Count(sqlite3* connection, const char**, const void*) {
    // SQLite interrupts the running statement when the handler returns something other than 0. The
    // step is counted in either case, as the increment comes first.
    const auto count = [](void*) { return ++steps == refusedAt || refused ? 1 : 0; };
    sqlite3_progress_handler(connection, 1, count, nullptr);
    return SQLITE_OK;
  }
};
// The order of the bases matters: counting is set up before SurveyDeletion opens its workspace,
// and would miss that connection otherwise.
struct LargeDatasets : CountedSteps, SurveyDeletion {
  // Survey and point are made before the counter is read, so the result covers the deletion alone.
  int64_t StepsToDelete(const char16_t* name) {
    const Ref<ISurvey> survey = NewSurvey(name);
    NewPoint(u"P", survey);
    const int64_t before = steps;
    EXPECT_EQ(DeleteSurveys({survey}), "0");
    return steps - before;
  }
};

TEST_F(LargeDatasets, DeleteAPointAsFastAsSmallOnes) {
  // The result of the first run is ignored, since it can include work that is done once, such as
  // opening classes.
  StepsToDelete(u"First");
  const int64_t few = StepsToDelete(u"Second");
  for (int i = 0; i < 100; ++i) NewPoint(u"Q", rails);
  // The table of points is joined with itself: 100 points give 100 times 100, that is 10000 rows.
  // Their object IDs start above 1000 and so belong to none of the points here.
  ASSERT_EQ(
      workspace->ExecuteSQL(String(u"INSERT INTO SDB_1_SPID (UniqueID, ClassID, ObjectID) SELECT 1000 + "
                                   u"a.SDB_OID, 1, 1000 + a.SDB_OID FROM SDB_1__Points a, SDB_1__Points b")
                                .get()),
      S_OK);
  // Reading all these rows once would take far more than twice the steps, so the limit shows that
  // the rows of a point are found through an index.
  EXPECT_LT(StepsToDelete(u"Third"), 2 * few);
}

// A point that others use would lose its place, a coordinate its point, a folder half of its projects.
TEST_F(LargeDatasets, DeleteAllOrNothingWhenTheDatabaseFails) {
  Ref<ISurveyFolder> folder;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"Old").get(), folder.Out()), S_OK);
  ASSERT_EQ(rails->putref_ParentFolder(folder), S_OK);
  int32_t used = 0;
  {
    const Ref<ISurveyPoint> point = NewPoint(u"P", rails), other = NewPoint(u"Q", rails);
    EXPECT_EQ(Relate(point, NewCoordinate(1, 1, rails), 0), S_OK);
    EXPECT_EQ(Relate(other, NewCoordinate(2, 2, rails), 0), S_OK);
    EXPECT_EQ(point->Store() + other->Store(), S_OK);
    const Ref<IComputation> theirs = NewComputation();
    EXPECT_EQ(Relate(theirs, point, 1000), S_OK);
    EXPECT_EQ(theirs->Store(), S_OK);
    // This is the ID of Q, which no computation uses. P is used by Roads, so its deletion would be
    // refused even with a working database.
    EXPECT_EQ(other->get_ID(&used), S_OK);
  }
  // A snapshot of the tables that a deletion touches, as text, so that a half-finished one differs
  // from both the state before and the state after. Coordinates are counted.
  const auto stored = [&] {
    std::string all;
    for (const char16_t* name : {u"SDB_1_SP2CR", u"SDB_1_SPID", u"SDB_1_CO2SP", u"SDB_1_SurveyFolders"})
      all += Rows(workspace, name) + "|";
    int32_t coordinates = 0;
    EXPECT_EQ(CountRowsWhere(TableOf(workspace, u"SDB_1__Coords"), {}, &coordinates), S_OK);
    return all + std::to_string(coordinates) + "|" + Rows(workspace, u"SDB_1_Surveys", 3);
  };
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  // The same series is run for a single point and then for the folder with its survey. Each pass
  // discards its session, so all passes of a series start from the same rows.
  for (const bool isPoint : {true, false}) {
    const std::string before = stored();
    std::string after;
    int64_t needed = 1;
    int failures = 0;
    // The first pass, at 0, runs undisturbed and finds how many steps are needed. The next ones
    // fail at evenly spread steps: with 4000 needed the stride is 101, which gives 39 failing
    // places up to 3939.
    for (int64_t at = 0; at < needed; at += needed / 40 + 1) {
      // Point and folder are fetched again in each pass, because the ones from the pass before may
      // have been deleted.
      Ref<ISurveyObject> point;
      ASSERT_EQ(points->GetSurveyObject(used, point.Out()), S_OK);
      ASSERT_EQ(
          dataset.As<ISurveyFolderContainer>()->get_SurveyFolderByName(String(u"Old").get(), folder.Out()),
          S_OK);
      ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
      const int64_t start = steps;
      refusedAt = at ? start + at : 0;
      const HRESULT result = isPoint ? point->Delete() : folder->Delete();
      // Taken back before the tables are read, as reading takes steps too and could otherwise be
      // interrupted.
      refusedAt = 0;
      if (!at) {
        needed = steps - start;
        after = stored();
        ASSERT_NE(after, before);
      }
      failures += FAILED(result);
      // A refused step need not make the deletion fail. What counts is that the result tells the
      // truth: the old rows after a failure, the new ones after a success.
      EXPECT_EQ(stored(), FAILED(result) ? before : after) << at << " of " << needed;
      ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
    }
    // Guards the test itself: if the refusals had no effect, the comparisons above would pass
    // without saying anything.
    EXPECT_GT(failures, 10);
  }
}

// Relations to what is gone are dropped.
TEST_F(LargeDatasets, RowsThatCannotBeReadNowAreNotGone) {
  const auto internal = dataset.As<ISurveyDatasetInternal>();
  const int32_t classID = Number(points, &ISurveyClass::get_ID);
  { NewPoint(u"P"); }
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);  // all is read again
  // From here each step on these connections is interrupted, so the row cannot be read at all.
  refused = true;
  const bool hasRow = internal->HasRow(1, classID);
  refused = false;
  // When in doubt the row counts as present, because the answer no would cost an object its
  // relations. The second question is asked with a working database and gets a plain no.
  EXPECT_TRUE(hasRow);
  EXPECT_FALSE(internal->HasRow(2, classID));
}

// Tells how often its class is opened.
class Opened final : public com::Object<Opened, ISurveyClassExtension> {
 public:
  static inline int count = 0;
  HRESULT Init(ISurveyClassHelper*) override {
    ++count;
    return S_OK;
  }
  HRESULT Shutdown() override { return S_OK; }
};

TEST_F(SurveyDeletion, OpensEachClassOnce) {
  constexpr CLSID kOpened = "{0A54B6A0-6C07-4F3E-A0B5-1B0C3B3A0F03}"_guid;
  static const com::Library library = {
      .libid = kOpened, .name = u"Opened", .classes = {com::Class<Opened>(kOpened, u"Opened.Class.1")}};
  com::OfferClasses(library);
  Ref<IHostIdentifier> extension;
  common::CreateUID(kOpened, &extension);
  // The new class takes the place of the fixture's own one for coordinates, so the points below
  // get their coordinates from a class that counts how often it is opened.
  ASSERT_EQ(dataset->CreateSurveyClass(String(u"Positions").get(), voskSurveySOCoordinate, extension, nullptr,
                                       nullptr, nullptr, nullptr, nullptr, coordinates.Out()),
            S_OK);
  for (int i = 0; i < 5; ++i) {
    const Ref<ISurveyPoint> point = NewPoint(u"P");
    EXPECT_EQ(Relate(point, NewCoordinate(i, i), 0), S_OK);
    ASSERT_EQ(point->Store(), S_OK);
  }
  // The class has to be closed for the deletion to open it. The counter is set back afterwards,
  // since making the class can have counted as well.
  coordinates.Reset();
  Opened::count = 0;
  EXPECT_EQ(DeleteSurveys({roads}), "0");
  // Five points have five coordinates in this class, and one opening must do for all of them.
  EXPECT_EQ(Opened::count, 1);
}

// Uses the first point in a computation of the survey "Rails".
bool UsePoint() {
  // This runs in another process, which opens the same file with objects of its own. Nothing
  // reaches the process of the test except through the database.
  Ref<IHostWorkspace> workspace;
  if (New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
          ->Open(FilePath().get(), nullptr, workspace.Out()) != S_OK)
    return false;
  const Ref<ISurveyDataset> dataset = OpenDataset(workspace);
  const auto classes = dataset.As<ISurveyClassContainer>();
  Ref<ISurveyClass> points, computations;
  Ref<ISurvey> rails;
  Ref<ISurveyObject> point;
  Ref<IComputation> computation;
  // The steps are chained, so the first that fails ends the work and the result is false. The
  // object with the ID 1 is the point that SharedSurveys makes.
  return classes->get_SurveyClassByName(String(u"Points").get(), points.Out()) == S_OK &&
         classes->get_SurveyClassByName(String(u"Comps").get(), computations.Out()) == S_OK &&
         dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Rails").get(), rails.Out()) == S_OK &&
         points->GetSurveyObject(1, point.Out()) == S_OK &&
         computations.As<IComputationClass>()->NewComputation(rails, computation.Out()) == S_OK &&
         Relate(computation, point, 1000) == S_OK && computation->Store() == S_OK;
}

struct WithOtherProcess {
  OtherProcess other{u"Pellion.exe", UsePoint};
};
// The other process is the first base, so it is set up before the workspace is opened and outlives
// it.
struct SharedSurveys : WithOtherProcess, SurveyDeletion {
  Ref<ISurveyPoint> point = NewPoint(u"P");

  // Here it is known that nobody used the point.
  void SetUp() override {
    Ref<IEnumSurveyObject> users;
    Ref<ISurveyObject> user;
    // The question is asked for its side effect: an empty answer that this process may remember is
    // out of date as soon as the other one has done its work.
    ASSERT_EQ(point->get_RelObjects(voskSurveySOComputation, -1, users.Out()), S_OK);
    EXPECT_EQ(users->Next(user.Out()), S_FALSE);
    ASSERT_TRUE(other.Work());
  }
  void TearDown() override {
    // Holds for each of these tests, whatever it tried: the point is still there, and computation
    // 1 of class 3 in survey 2 uses it in the role 1000.
    EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
    EXPECT_EQ(Rows(workspace, u"SDB_1_CO2SP", 1), "1,3,1,1,1000,-1,2");
  }
};

TEST_F(SharedSurveys, TellWhatAnotherProcessHasJustStored) {
  Ref<IEnumSurveyObject> users;
  Ref<ISurveyObject> user;
  // The same question as in SetUp must now find a user, so the earlier answer may not be given
  // again.
  ASSERT_EQ(point->get_RelObjects(voskSurveySOComputation, -1, users.Out()), S_OK);
  EXPECT_EQ(users->Next(user.Out()), S_OK);
}
TEST_F(SharedSurveys, KeepPointsThatAnotherProcessHasJustUsed) { EXPECT_EQ(point->Delete(), E_FAIL); }
TEST_F(SharedSurveys, AreKeptWhenAnotherProcessHasJustUsedThem) { EXPECT_EQ(DeleteSurveys({roads}), "1"); }

bool Edit() {
  // Static, so that the workspace and its edit session stay open in the other process after the
  // function has returned.
  static Ref<IHostWorkspace> edited;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(FilePath().get(), nullptr, edited.Out()) == S_OK &&
         edited.As<IHostWorkspaceEdit>()->StartEditing(VARIANT_TRUE) == S_OK;
}

struct WithEditor {
  OtherProcess editor{u"Corvane.exe", Edit};
};
struct EditedSurveys : WithEditor, SurveyDeletion {};

TEST_F(EditedSurveys, HaveNoCodes) {
  const Ref<IHostArray> surveys = New<IHostArray>(CLSID_HostArray);
  Variant codes;
  surveys->Add(roads);
  ASSERT_TRUE(editor.Work());
  // Here the call as a whole fails because another process is editing, and no survey gets a code
  // of its own. Callers have to look at the result before they read the array.
  EXPECT_TRUE(FAILED(dataset->DeleteSurveys(surveys, codes.Out())));
  EXPECT_EQ(codes.vt, VT_EMPTY);
}

}  // namespace
