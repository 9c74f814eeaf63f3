// Two people edit one dataset of a shared workspace. One deletes what the other has come to use.
#include <functional>

#include "com/events.h"
#include "fieldstore/testing/other_process.h"
#include "fieldstore/testing/survey_objects.h"
#include "os/text.h"

namespace {

using namespace survey_testing;

// Row IDs in the class Points, in the order in which EditCheck creates them.
constexpr int32_t kPoint = 1, kOtherPoint = 2;

// What either of them has open.
struct Opened {
  // Must stay the first member. Opened{workspace} sets it, and dataset and edit are then
  // initialized from it in the order of their declaration.
  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset = OpenDataset(workspace);
  Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();

  Ref<ISurveyClass> Class(const char16_t* name) const {
    Ref<ISurveyClass> found;
    EXPECT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(name).get(), found.Out()),
              S_OK);
    return found;
  }
  Ref<ISurveyObject> Point(int32_t id) const {
    Ref<ISurveyObject> point;
    EXPECT_EQ(Class(u"Points")->GetSurveyObject(id, point.Out()), S_OK);
    return point;
  }
  // New objects of either side go into this survey.
  Ref<ISurvey> Survey() const {
    Ref<ISurvey> survey;
    EXPECT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Rails").get(), survey.Out()), S_OK);
    return survey;
  }
  // Does the work as a single edit operation, which a single undo takes back. The session stays
  // open afterwards; only Save ends it.
  void Edit(void (*work)(Opened&)) {
    EXPECT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
    EXPECT_EQ(edit->StartEditOperation(), S_OK);
    work(*this);
    EXPECT_EQ(edit->StopEditOperation(), S_OK);
  }
  // As the map editor does. S_FALSE: others have changed the same rows.
  HRESULT Save() const {
    // Saving fails with HOST_E_VERSION_MOVED if somebody else has saved meanwhile. Their changes
    // are then taken over with Reconcile, and without conflicts the saving is tried once more.
    // Other results go to the caller as they are. After S_FALSE and after HOST_E_EDITS_CONFLICT
    // the session is still open, and Save can be called again.
    const HRESULT result = edit->StopEditing(VARIANT_TRUE);
    VARIANT_BOOL conflicts = VARIANT_FALSE;
    if (result != HOST_E_VERSION_MOVED) return result;
    EXPECT_EQ(workspace.As<IHostVersionEdit>()->Reconcile(String(u"DEFAULT").get(), &conflicts), S_OK);
    EXPECT_EQ(LastError(), u"") << "of a refusal that is settled";
    return conflicts ? S_FALSE : edit->StopEditing(VARIANT_TRUE);
  }
};

void Delete(Opened& opened) { EXPECT_EQ(opened.Point(kPoint)->Delete(), S_OK); }

// Stores a computation that reads the point in role 1000 and counts as computed, so that it can
// later become out of date.
void Compute(Opened& opened, int32_t point) {
  Ref<IComputation> computation;
  EXPECT_EQ(
      opened.Class(u"Comps").As<IComputationClass>()->NewComputation(opened.Survey(), computation.Out()),
      S_OK);
  EXPECT_EQ(Relate(computation, opened.Point(point), 1000), S_OK);
  EXPECT_EQ(computation->SetComputed(), S_OK);
  EXPECT_EQ(computation->Store(), S_OK);
}
void Use(Opened& opened) { Compute(opened, kPoint); }
void UseAnother(Opened& opened) { Compute(opened, kOtherPoint); }

// Gives the first point a second coordinate. EditCheck has related the first one in role 0, this
// one gets role 1, so both can stand side by side.
void Place(Opened& opened) {
  Ref<ICoordinate> coordinate;
  EXPECT_EQ(opened.Class(u"Coords").As<ICoordinateClass>()->NewCoordinate(opened.Survey(), coordinate.Out()),
            S_OK);
  EXPECT_EQ(coordinate->SetPosition(Variant(300.), Variant(400.), VARIANT()), S_OK);
  EXPECT_EQ(coordinate->Store(), S_OK);
  const auto point = opened.Point(kPoint);
  EXPECT_EQ(Relate(point, coordinate, 1), S_OK);
  EXPECT_EQ(point->Store(), S_OK);
}

// Only the relation goes, in whatever role. The coordinate itself stays, which is why UnplacedHere
// still ends with 100 in the first column.
void Unplace(Opened& opened) {
  const auto point = opened.Point(kPoint);
  EXPECT_EQ(point.As<IRelsEdit>()->RemoveRels(voskSurveySOCoordinate, voskSurveyAllRoles), S_OK);
  EXPECT_EQ(point->Store(), S_OK);
}

void PlaceAndDraw(Opened& opened) {
  Ref<ISurveyObjectSketch> sketch;
  Place(opened);
  EXPECT_EQ(opened.dataset->CreateSketch(sketch.Out()), S_OK);
  EXPECT_EQ(sketch->AddObject(opened.Point(kPoint)), S_OK);
  EXPECT_EQ(sketch->Update(nullptr), S_OK);
}

// One pair of edits that meet. Both functions are plain pointers without any state, so that theirs
// can run in the other process and mine in this one.
struct Case {
  const char* name;
  void (*theirs)(Opened&);
  void (*mine)(Opened&);
  std::u16string_view lost;  // what is told; empty: saved at once
  const char* after;         // coordinates, computations, relations of both, places of points
  bool sameRow = false;      // of the point was changed, too, which people hear of first
};

// Found by googletest, which then prints the name of a case instead of its bytes.
void PrintTo(const Case& shown, std::ostream* out) { *out << shown.name; }

// Other suites take cases 0, 2 and 3 by their index, so new ones belong at the end. In UsedHere
// the point and its coordinate are gone in the end and the computation has lost its relation; in
// UsedThere the deletion is given up and everything is kept. In DrawnHere the point comes back and
// its row now stands behind that of point 2.
constexpr Case kCases[] = {
    {"UsedHere", Delete, Use, u"Survey Point: Comps 1", "; 1; ; ; 2"},
    {"PlacedHere", Delete, Place, u"Survey Point", "; ; ; ; 2"},
    {"UsedThere", Use, Delete, u"undo that:\nPoints 1: Comps 1\n", "100; 1; 1; 1; 1,2"},
    {"PlacedThere", Place, Delete, u"undo that:\nPoints 1\n", "100,300; ; ; 1,1; 1,2"},
    {"DrawnHere", Delete, PlaceAndDraw, u"", "300; ; ; 1; 2,1", true},
    {"DrawnThere", PlaceAndDraw, Delete, u"undo that:\nPoints 1\n", "100,300; ; ; 1,1; 1,2", true},
    {"AnotherUsedHere", Delete, UseAnother, u"", "; 1; 2; ; 2"},
    {"AnotherUsedThere", UseAnother, Delete, u"", "; 1; 2; ; 2"},
    {"UnplacedHere", UseAnother, Unplace, u"", "100; 1; 2; ; 1,2"},
};

// Declared here because Others needs it, while its body needs EditCheck, which derives from
// Others.
bool DoTheirWork();

// A base of its own, listed before SurveyObjects, so that the other process is set up before the
// workspace and goes after it.
struct Others {
  OtherProcess other{u"Pellion.exe", DoTheirWork};
};

struct EditCheck : Others, SurveyObjects, testing::WithParamInterface<Case> {
  EditCheck() : SurveyObjects(NewServerWorkspace()) {
    // Both surveys are locked by this side. Points are then deleted and computations stored
    // without any further locking.
    for (const Ref<ISurvey>& survey : {roads, NewSurvey(u"Rails")})
      EXPECT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
    const Ref<ISurveyPoint> point = NewPoint(u"404");
    // Only the first point has a place, at 100, 200. The other one serves as the point that the
    // edits don't meet at.
    EXPECT_EQ(Relate(point, NewCoordinate(100, 200), 0), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    NewPoint(u"405");
    // Registered after the classes were made. Those that a derived fixture adds later are
    // registered as they are created.
    EXPECT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  }
  // One field of all rows.
  std::string Column(IHostTable* table, const char16_t* field) {
    std::string text;
    Ref<IHostCursor> rows;
    Ref<IHostFields> fields;
    int32_t index = -1;
    EXPECT_EQ(table->get_Fields(fields.Out()), S_OK);
    EXPECT_EQ(fields->FindField(String(field).get(), &index), S_OK);
    EXPECT_EQ(table->Search(nullptr, VARIANT_FALSE, rows.Out()), S_OK);
    for (Ref<IHostRow> row; rows->NextRow(row.Out()) == S_OK && row;) {
      Variant value;
      row->get_Value(index, value.Out());
      // Coordinates are doubles. As integers they give a short text such as "100,300".
      EXPECT_EQ(value.ChangeType(VT_I4), S_OK);
      text += (text.empty() ? "" : ",") + std::to_string(value.lVal);
    }
    return text;
  }
  // Somebody else has deleted what is used here. What the user reads names it.
  std::u16string RefusedSave(Opened& opened) {
    // Mine comes first and the other saves after it. That way it is always the save here that
    // meets a changed version.
    opened.Edit(GetParam().mine);
    EXPECT_TRUE(other.Work());
    EXPECT_EQ(opened.Save(), HOST_E_EDITS_CONFLICT);
    const std::u16string told = LastError();
    EXPECT_NE(told.find(GetParam().lost), told.npos) << os::ToUtf8(told);
    return told;
  }
  // Five columns in the order of Case::after: the X of the coordinates, the IDs of the
  // computations, the points they use, the coordinates' owners, and the points. So "100; 1; 1; 1;
  // 1,2" is one coordinate and one computation, both of point 1, and two points.
  std::string Contents() {
    const auto tables = dataset.As<ISurveyDatasetInternal>();
    return Column(tables->GetClassTable(2), u"SDB_X") + "; " + Column(tables->GetClassTable(3), u"SDB_OID") +
           "; " + Column(tables->GetSystemTable(table::CO2SP), u"PartOID") + "; " +
           Column(tables->GetSystemTable(table::SP2CR), u"CompOID") + "; " +
           Column(tables->GetSystemTable(table::SPID), u"ObjectID");
  }
};

bool DoTheirWork() {
  Ref<IHostWorkspace> workspace;
  New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
      ->Open(FilePath().get(), nullptr, workspace.Out());
  Opened opened{workspace};
  // Runs in the other process, where GetParam has to name the same case as here.
  opened.Edit(EditCheck::GetParam().theirs);
  // The other side always saves first and so has to get through in one go. Expectations that
  // failed over there are turned into a false here, as this process wouldn't see them otherwise.
  return opened.Save() == S_OK && !testing::Test::HasFailure();
}

// Edits here, lets the other save, and then saves. If something would be lost, the first attempt
// is refused and names it, and the second one goes through.
TEST_P(EditCheck, LosesNothingSilently) {
  const Case& test = GetParam();
  Opened opened{workspace};
  opened.Edit(test.mine);
  ASSERT_TRUE(other.Work());
  if (test.sameRow) {
    // Conflicts in the same row are reported first. Only the next Save looks for what was used or
    // deleted.
    EXPECT_EQ(opened.Save(), S_FALSE);
  }
  if (!test.lost.empty()) {
    ASSERT_EQ(opened.Save(), HOST_E_EDITS_CONFLICT);
    const std::u16string told = LastError();
    EXPECT_NE(told.find(test.lost), told.npos) << os::ToUtf8(told);
    VARIANT_BOOL edits = VARIANT_TRUE;
    // The refusal has already mended the edits. Undo takes the user's step and the mending back
    // together, and redo brings both back, or the save after it would be refused again.
    EXPECT_EQ(opened.edit->UndoEditOperation(), S_OK);
    EXPECT_EQ(opened.edit->HasEdits(&edits), S_OK);
    EXPECT_FALSE(edits) << "what was mended goes with the step";
    EXPECT_EQ(opened.edit->RedoEditOperation(), S_OK);
  }
  EXPECT_EQ(opened.Save(), S_OK);
  EXPECT_EQ(Contents(), test.after);
}

INSTANTIATE_TEST_SUITE_P(All, EditCheck, testing::ValuesIn(kCases),
                         [](const auto& test) { return test.param.name; });

struct LostPart : EditCheck {};

// The computation is held all the while and not fetched anew, so the refused save must have
// changed the object that is already in use.
TEST_P(LostPart, PutsOutOfDateWhatWasComputedWithIt) {
  Opened opened{workspace};
  opened.Edit(GetParam().mine);
  Ref<ISurveyObject> computation;
  ASSERT_EQ(opened.Class(u"Comps")->GetSurveyObject(1, computation.Out()), S_OK);
  EXPECT_FALSE(Is(computation.As<IComputation>(), &IComputation::IsOutOfDate));
  ASSERT_TRUE(other.Work());
  ASSERT_EQ(opened.Save(), HOST_E_EDITS_CONFLICT);
  EXPECT_TRUE(Is(computation.As<IComputation>(), &IComputation::IsOutOfDate));
}

TEST_P(LostPart, IsNotHandedOutAnyMore) {
  Opened opened{workspace};
  Ref<IObjectCache> cache;  // as the editor holds it
  ASSERT_EQ(opened.dataset->get_ObjectCache(cache.Out()), S_OK);
  ASSERT_EQ(cache->CacheObject(opened.Point(kPoint)), S_OK);
  opened.Edit(GetParam().mine);
  Ref<ISurveyObject> computation, point;
  ASSERT_EQ(opened.Class(u"Comps")->GetSurveyObject(1, computation.Out()), S_OK);
  // Asks for the related points anew each time, so the second answer can't come from an old
  // enumeration.
  const auto next = [&] {
    Ref<IEnumSurveyObject> points;
    EXPECT_EQ(computation.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOSurveyPoint, -1, points.Out()),
              S_OK);
    return points->Next(point.Out());
  };
  EXPECT_EQ(next(), S_OK);
  ASSERT_TRUE(other.Work());
  // Nothing was saved or reconciled here in between. The deletion by the other alone has to end
  // the list, although the cache still holds the point.
  EXPECT_EQ(next(), S_FALSE);
}

INSTANTIATE_TEST_SUITE_P(All, LostPart, testing::Values(kCases[0]));

// The other needs the lock on the point's survey to delete it. That only works where this side has
// given it up before, as IsNamed does.
void LockAndDelete(Opened& opened) {
  Ref<ISurvey> survey;
  EXPECT_EQ(opened.Point(kPoint)->get_Survey(survey.Out()), S_OK);
  EXPECT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
  Delete(opened);
}

struct LostPointOfOthers : EditCheck {};

// Nobody holds it any more.
TEST_P(LostPointOfOthers, IsNamed) {
  // In the cases above the message only says "Survey Point". With the survey unlocked it is
  // expected to name the class and the number, as in "Points 1".
  EXPECT_EQ(roads.As<ISurveyLock>()->Unlock(), S_OK);
  Opened opened{workspace};
  RefusedSave(opened);
}

INSTANTIATE_TEST_SUITE_P(All, LostPointOfOthers,
                         testing::Values(Case{"Used", LockAndDelete, Use, u"Points 1: Comps 1", ""},
                                         Case{"Placed", LockAndDelete, Place, u"Points 1", ""}),
                         [](const auto& test) { return test.param.name; });

void ComputeWithSight(Opened& opened) {
  Ref<IComputation> computation;
  Ref<ISurveyObject> sight;
  EXPECT_EQ(opened.Class(u"Sights")->GetSurveyObject(1, sight.Out()), S_OK);
  EXPECT_EQ(
      opened.Class(u"Comps").As<IComputationClass>()->NewComputation(opened.Survey(), computation.Out()),
      S_OK);
  EXPECT_EQ(Relate(computation, sight, 1), S_OK);
  EXPECT_EQ(computation->SetComputed(), S_OK);
  EXPECT_EQ(computation->Store(), S_OK);
}

// The correction is stored before the computation, so the own computation has the new value, while
// the colleague's was made with the old one.
void CorrectAndCompute(Opened& opened) {
  Ref<ISurveyObject> sight;
  EXPECT_EQ(opened.Class(u"Sights")->GetSurveyObject(1, sight.Out()), S_OK);
  EXPECT_EQ(sight->put_Value(0, Variant(u"corrected")), S_OK);
  EXPECT_EQ(sight->Store(), S_OK);
  ComputeWithSight(opened);
}

// The row changes without a new tag, as when the sight gets another shape.
void DrawAndCompute(Opened& opened) {
  Ref<IHostRow> row;
  Ref<IHostFields> fields;
  int32_t name = -1;
  // Writes to the table's row directly and not through the survey object, whose Store would give
  // the sight a new tag.
  IHostTable* const sights = opened.Class(u"Sights").As<ISurveyClassInternal>()->GetClassTable();
  EXPECT_EQ(sights->GetRow(1, row.Out()), S_OK);
  EXPECT_EQ(sights->get_Fields(fields.Out()), S_OK);
  EXPECT_EQ(fields->FindField(String(u"Name").get(), &name), S_OK);
  EXPECT_EQ(row->put_Value(name, Variant(u"drawn")), S_OK);
  EXPECT_EQ(row->Store(), S_OK);
  ComputeWithSight(opened);
}

struct SharedSight : EditCheck {
  SharedSight() {
    // The dataset is already versioned at this point, so the new class becomes so with its
    // creation.
    const Ref<ISurveyClass> sights = NewClass(dataset, u"Sights", voskSurveySOSimpleMeasurement,
                                              FieldsOf({NewField(u"Name", hostFieldString, true, 20)}));
    Ref<ISimpleMeasurement> sight;
    EXPECT_EQ(sights.As<ISimpleMeasurementClass>()->NewSimpleMeasurement(roads, sight.Out()), S_OK);
    EXPECT_EQ(sight->Store(), S_OK);
  }
};

// The colleague has computed with the old value after it was corrected, but before that was saved.
TEST_P(SharedSight, CorrectionsCountFromTheSave) {
  Opened opened{workspace};
  opened.Edit(GetParam().mine);
  ASSERT_TRUE(other.Work());
  EXPECT_EQ(opened.Save(), S_OK);
  std::string outdated;  // mine was begun first
  Ref<IEnumSurveyObject> computations;
  ASSERT_EQ(opened.Class(u"Comps")->Search(nullptr, VARIANT_FALSE, computations.Out()), S_OK);
  // Goes by row. "no yes " means that the own computation is up to date and the colleague's isn't.
  // After a mere redrawing both stay valid, "no no ".
  for (Ref<ISurveyObject> one; computations->Next(one.Out()) == S_OK && one;)
    outdated += Is(one.As<IComputation>(), &IComputation::IsOutOfDate) ? "yes " : "no ";
  EXPECT_EQ(outdated, GetParam().after);
}

TEST_P(SharedSight, ARefusedSaveKeepsWhatCanBeRedone) {
  Opened opened{workspace};
  opened.Edit(GetParam().mine);
  // A second step that is undone at once. It is what could be redone when the save is refused.
  EXPECT_EQ(opened.edit->StartEditOperation(), S_OK);
  ComputeWithSight(opened);
  EXPECT_EQ(opened.edit->StopEditOperation(), S_OK);
  EXPECT_EQ(opened.edit->UndoEditOperation(), S_OK);
  ASSERT_TRUE(other.Work());
  // Calls StopEditing directly, because Save would reconcile at once and the redo has to work
  // before that.
  EXPECT_EQ(opened.edit->StopEditing(VARIANT_TRUE), HOST_E_VERSION_MOVED);
  EXPECT_EQ(opened.edit->RedoEditOperation(), S_OK);
  EXPECT_EQ(opened.Save(), S_OK);
}

INSTANTIATE_TEST_SUITE_P(All, SharedSight,
                         testing::Values(Case{"Corrected", ComputeWithSight, CorrectAndCompute, u"",
                                              "no yes "},
                                         Case{"DrawnAnew", ComputeWithSight, DrawAndCompute, u"", "no no "}));

// Returns the first related feature class, which is Trees, as SharedTree adds no other.
Ref<IHostFeatureClass> Trees(Opened& opened) {
  Ref<IHostEnumFeatureClass> related;
  Ref<IHostFeatureClass> trees;
  EXPECT_EQ(opened.dataset.As<IFeatureClassConnectivity>()->get_RelatedClasses(related.Out()), S_OK);
  EXPECT_EQ(related->Next(trees.Out()), S_OK);
  return trees;
}

// A feature that is linked to the point.
void Plant(Opened& opened) {
  Ref<IHostFeature> tree;
  int32_t id = 0;
  EXPECT_EQ(opened.Point(kPoint).As<ISurveyPoint>()->get_UniqueID(&id), S_OK);
  const Ref<IHostPoint> place = geodb::testing::NewPoint(100, 200);
  // Without this switch the geometry has no use for the ID that is put next, and that ID is what
  // links the feature to the survey point.
  EXPECT_EQ(place.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE), S_OK);
  EXPECT_EQ(place->put_ID(id), S_OK);
  EXPECT_EQ(Trees(opened)->CreateFeature(tree.Out()), S_OK);
  EXPECT_EQ(tree->putref_Shape(place.As<IHostGeometry>()), S_OK);
  EXPECT_EQ(tree->Store(), S_OK);
}

struct SharedTree : EditCheck {
  SharedTree() {
    const auto trees = NewTable(workspace, u"Trees", hostGeometryPoint);
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(trees.As<IHostFeatureClass>()), S_OK);
    // Trees isn't a class of the dataset and is therefore registered by itself.
    EXPECT_EQ(trees.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  }
};

TEST_P(SharedTree, IsNotLinkedToADeletedPoint) {
  Opened opened{workspace};
  const std::u16string told = RefusedSave(opened);
  EXPECT_NE(told.find(u"Trees 1\n"), told.npos) << os::ToUtf8(told);
  EXPECT_EQ(opened.Save(), S_OK);
  Ref<IHostFeature> tree;
  Ref<IHostGeometry> place;
  int32_t linked = -1;
  EXPECT_EQ(Trees(opened)->GetFeature(1, tree.Out()), S_OK);
  EXPECT_EQ(tree->get_Shape(place.Out()), S_OK);
  EXPECT_EQ(place.As<IHostPoint>()->get_ID(&linked), S_OK);
  // The ID in the tree's shape comes before the usual columns. PlantedHere ends with 0, the link
  // is taken off, as the point is gone. PlantedThere ends with 1, the point was kept and the tree
  // still refers to it.
  EXPECT_EQ(std::to_string(linked) + "; " + Contents(), GetParam().after);
}

INSTANTIATE_TEST_SUITE_P(
    All, SharedTree,
    testing::Values(Case{"PlantedHere", Delete, Plant, u"Survey Point: ", "0; ; ; ; ; 2"},
                    Case{"PlantedThere", Plant, Delete, u"undo that:\nPoints 1: ", "1; 100; ; ; 1; 1,2"}),
    [](const auto& test) { return test.param.name; });

struct SightDeletion : SharedSight {};

// They have no names.
TEST_P(SightDeletion, IsToldOnce) {
  Ref<ISimpleMeasurement> another;
  // The second sight, so that one computation uses two objects that can't be told apart by name.
  EXPECT_EQ(Opened{workspace}.Class(u"Sights").As<ISimpleMeasurementClass>()->NewSimpleMeasurement(
                roads, another.Out()),
            S_OK);
  EXPECT_EQ(another->Store(), S_OK);
  Opened opened{workspace};
  RefusedSave(opened);
}

void UseSights(Opened& opened) {
  Ref<IComputation> computation;
  EXPECT_EQ(
      opened.Class(u"Comps").As<IComputationClass>()->NewComputation(opened.Survey(), computation.Out()),
      S_OK);
  for (const int32_t id : {1, 2}) {
    Ref<ISurveyObject> sight;
    EXPECT_EQ(opened.Class(u"Sights")->GetSurveyObject(id, sight.Out()), S_OK);
    // The ID also serves as the role, so that the two sights don't share one.
    EXPECT_EQ(Relate(computation, sight, id), S_OK);
  }
  EXPECT_EQ(computation->Store(), S_OK);
}

void DeleteSights(Opened& opened) {
  for (const int32_t id : {1, 2}) {
    Ref<ISurveyObject> sight;
    EXPECT_EQ(opened.Class(u"Sights")->GetSurveyObject(id, sight.Out()), S_OK);
    EXPECT_EQ(sight->Delete(), S_OK);
  }
}

// Both sights are lost to the same computation, yet the line stands only once. The empty line at
// the end is part of the expected text, so a second entry in between would be noticed.
INSTANTIATE_TEST_SUITE_P(
    All, SightDeletion,
    testing::Values(Case{"Here", UseSights, DeleteSights, u"undo that:\nMeasurements: Comps 1\n\n", ""},
                    Case{"There", DeleteSights, UseSights, u"use them:\nMeasurements: Comps 1\n\n", ""}));

struct PointMerge : EditCheck {};

// The computation that has placed it works with the other point now.
TEST_P(PointMerge, LeavesTheCoordinateOfAPointThatComesBack) {
  const Ref<IComputation> computation = NewComputation();
  EXPECT_EQ(computation->Store(), S_OK);
  Opened opened{workspace};
  const Ref<ISurveyObject> point = opened.Point(kPoint);
  EXPECT_EQ(Relate(computation, point, 1000), S_OK);
  EXPECT_EQ(computation->Store(), S_OK);
  // The coordinate is noted as the result of the computation, which at this moment still works
  // with the same point.
  EXPECT_EQ(Relate(point, NewCoordinate(300, 400, computation), 1), S_OK);
  EXPECT_EQ(point->Store(), S_OK);
  opened.Edit([](Opened& mine) {
    Ref<ISurveyObject> moved;
    EXPECT_EQ(mine.Class(u"Comps")->GetSurveyObject(1, moved.Out()), S_OK);
    EXPECT_EQ(moved.As<IRelsEdit>()->RemoveRels(voskSurveySOSurveyPoint, 1000), S_OK);
    EXPECT_EQ(Relate(moved, mine.Point(kOtherPoint), 1000), S_OK);
    EXPECT_EQ(moved->Store(), S_OK);
    Delete(mine);
  });
  ASSERT_TRUE(other.Work());
  // The other has used point 1 meanwhile, so its deletion is given up and it returns with both
  // coordinates.
  EXPECT_EQ(opened.Save(), HOST_E_EDITS_CONFLICT);
  EXPECT_EQ(opened.Save(), S_OK);
  // Computation 1 keeps its move to point 2, the other's computation 2 uses point 1: hence "2,1".
  // Both coordinates belong to point 1 again.
  EXPECT_EQ(Contents(), "100,300; 1,2; 2,1; 1,1; 1,2");
  // Neither coordinate refers to a computation. Computation 1 no longer has anything to do with
  // the point that it once placed.
  EXPECT_EQ(Column(dataset.As<ISurveyDatasetInternal>()->GetClassTable(2), u"SDB_CompuOID"), "-1,-1");
}

INSTANTIATE_TEST_SUITE_P(All, PointMerge, testing::Values(kCases[2]));

// Tells when the first object is deleted.
struct Watcher final : com::Object<Watcher, ISurveyClassEvents> {
  std::function<void()> deleted;
  HRESULT OnCreate(ISurveyObject*) override { return S_OK; }
  HRESULT OnChange(ISurveyObject*) override { return S_OK; }
  HRESULT OnDelete(ISurveyObject*) override {
    // The function is taken out before it is called. So it runs only once, even if further
    // deletions follow, and an empty one shows that it has run.
    if (deleted) std::exchange(deleted, nullptr)();
    return S_OK;
  }
};

// The other one works as soon as an object of a class is deleted.
struct Meanwhile : EditCheck {
  // Call it before the deletion starts. The class is remembered, because the destructor needs it
  // to end the notification.
  void WatchFor(const Ref<ISurveyClass>& deleted) {
    watched = deleted;
    watcher->deleted = [&] { ASSERT_TRUE(other.Work()); };
    EXPECT_EQ(com::AdviseWeakly(watched, watcher->Unknown(), ISurveyClassEvents::iid, &cookie), S_OK);
  }
  ~Meanwhile() override {
    // If the event never came, the other hasn't worked in between and the test has shown nothing.
    EXPECT_FALSE(watcher->deleted);
    com::Unadvise(watched, ISurveyClassEvents::iid, &cookie);
  }
  const Ref<Watcher> watcher = com::Make<Watcher>();
  Ref<ISurveyClass> watched;
  uint32_t cookie = 0;
};

struct PointDeletion : Meanwhile {};

// The point's relations go after its coordinates.
TEST_P(PointDeletion, TakesNothingThatIsJustBeingStored) {
  Opened opened{workspace};
  WatchFor(coordinates);
  // The coordinate goes first, and at that moment the other gives the point a second one and
  // saves. The relations that are deleted after that must not include the new one.
  opened.Edit(GetParam().mine);
  EXPECT_EQ(opened.Save(), HOST_E_EDITS_CONFLICT);
  EXPECT_EQ(opened.Save(), S_OK);
  EXPECT_EQ(Contents(), GetParam().after);
}

// There is no log, as on network drives, so each row is stored by itself.
TEST_P(PointDeletion, TakesNothingFromAFileWithTwoNames) {
  // All references have to go so that the file is closed. Only then does the reopened workspace
  // see the second name from the start.
  for (auto* const held : {&points, &coordinates, &computations}) held->Reset();
  roads.Reset();
  dataset.Reset();
  workspace.Reset();
  const std::filesystem::path file(FilePath().str());
  std::filesystem::create_hard_link(file, file.parent_path() / "other.gdb");
  New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
      ->Open(FilePath().get(), nullptr, workspace.Out());
  // Contents reads through the fixture's dataset, so this has to be opened again, too.
  dataset = OpenDataset(workspace);
  Opened opened{workspace};
  WatchFor(opened.Class(u"Coords"));
  opened.Edit(GetParam().mine);
  EXPECT_EQ(opened.Save(), HOST_E_EDITS_CONFLICT);
  EXPECT_EQ(opened.Save(), S_OK);
  EXPECT_EQ(Contents(), GetParam().after);
}

INSTANTIATE_TEST_SUITE_P(All, PointDeletion, testing::Values(kCases[3]));

struct ProjectDeletion : Meanwhile {};

// Nobody can be asked there.
TEST_P(ProjectDeletion, LeavesWhatIsJustBeingUsed) {
  WatchFor(points);
  // There is no edit session that could be refused. The deletion goes as far as it can and tells
  // with S_FALSE that something remains.
  EXPECT_EQ(roads->Delete(), S_FALSE);
  // Point 2 was used by nobody and is gone. Point 1 stays with its coordinate and with the
  // computation that the other has just stored.
  EXPECT_EQ(Contents(), "100; 1; 1; 1; 1");
  // The survey itself can still be brought back after the partial deletion.
  EXPECT_EQ(dataset->UndeleteSurvey(String(u"Roads").get()), S_OK);
}

INSTANTIATE_TEST_SUITE_P(All, ProjectDeletion, testing::Values(kCases[2]));

}  // namespace
