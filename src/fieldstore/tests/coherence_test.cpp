// Objects, their relations and the file agree, whatever clients do in whatever order.
#include <algorithm>
#include <functional>
#include <random>
#include <set>

#include "fieldstore/relations/known_relations.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/testing/survey_objects.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// What an object of a type is related to, and where its and the other's ID stand.
constexpr int32_t kOwner = RelationField::CompOID, kPart = RelationField::PartOID;
// Each table stands here twice, once from either side, so that both ends of a relation are
// checked. The own and others fields give the position of an ID; the ID of its class is read from
// the field after it.
constexpr struct Relations {
  voskSurveyObjectType type, other;
  const char16_t* table;
  int32_t own, others;
} kRelations[] = {
    {voskSurveySOSurveyPoint, voskSurveySOCoordinate, u"SDB_1_SP2CR", kOwner, kPart},
    {voskSurveySOCoordinate, voskSurveySOSurveyPoint, u"SDB_1_SP2CR", kPart, kOwner},
    {voskSurveySOSimpleMeasurement, voskSurveySOSurveyPoint, u"SDB_1_SM2SP", kOwner, kPart},
    {voskSurveySOSurveyPoint, voskSurveySOSimpleMeasurement, u"SDB_1_SM2SP", kPart, kOwner},
    {voskSurveySOComputation, voskSurveySOSurveyPoint, u"SDB_1_CO2SP", kOwner, kPart},
    {voskSurveySOSurveyPoint, voskSurveySOComputation, u"SDB_1_CO2SP", kPart, kOwner},
};

struct Coherence : SurveyObjects {
  Ref<ISurveyClass> distances = NewClass(dataset, u"Distances", voskSurveySOSimpleMeasurement);
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  const Ref<IHostWorkspaceEditOperation> transactions = workspace.As<IHostWorkspaceEditOperation>();
  // Objects stay in here after they are deleted or undone. Any and Check have to pass over those.
  std::vector<Ref<ISurveyObject>> held;
  // Has the default seed, so each run takes the same steps and a failure can be repeated.
  std::mt19937 random;

  // The count must not be 0, as it is the divisor. Any asks only when it has found something.
  int Below(std::size_t count) { return static_cast<int>(random() % count); }
  Ref<ISurveyObject> Any(voskSurveyObjectType type) {
    std::vector<Ref<ISurveyObject>> found;
    std::ranges::copy_if(held, std::back_inserter(found), [&](const Ref<ISurveyObject>& object) {
      voskSurveyObjectType its;
      return object->get_SurveyObjectType(&its) == S_OK && its == type &&
             !Is(object, &ISurveyObject::IsDeleted);
    });
    // With nothing of the type at hand this gives a point, whatever type was asked for. Steps can
    // thus get an object of the wrong type, and the calls they make with it may fail. The new
    // point is not held, so Check does not start from it.
    return found.empty() ? NewPoint(u"P") : found[Below(found.size())];
  }
  void Keep(const Ref<ISurveyObject>& object) {
    if (SUCCEEDED(object->Store())) held.push_back(object);
  }

  // Object, class and role of what it is related to, as it says and as the file has it.
  using Related = std::set<std::array<int32_t, 3>>;
  // The set drops order and repeats, and the active flag is read but not compared. Only which
  // object, class and role are related counts.
  static Related Told(ISurveyObject* object, voskSurveyObjectType other) {
    Related related;
    Ref<IEnumRelData> data;
    VARIANT_BOOL active;
    EXPECT_EQ(object->get_RelsData(other, voskSurveyAllRoles, data.Out()), S_OK);
    for (std::array<int32_t, 3> its; data->NextRelData(&its[0], &its[1], &its[2], &active) == S_OK;)
      related.insert(its);
    return related;
  }
  // Reads the whole table and picks the rows here, so the expected answer does not rest on a query
  // by ID. ID and class must both match, since an ID alone does not name an object across classes.
  Related Stored(const Relations& relations, IDPair object) {
    Related related;
    const auto read = [&](IHostRow* row) {
      IDPair own;
      std::array<int32_t, 3> its;
      RETURN_IF_FAILED(ReadInteger(row, relations.own, &own.first));
      RETURN_IF_FAILED(ReadInteger(row, relations.own + 1, &own.second));
      RETURN_IF_FAILED(ReadInteger(row, relations.others, &its[0]));
      RETURN_IF_FAILED(ReadInteger(row, relations.others + 1, &its[1]));
      RETURN_IF_FAILED(ReadInteger(row, RelationField::PartRole, &its[2]));
      if (own == object) related.insert(its);
      return S_OK;
    };
    EXPECT_EQ(ForEachRowWhere(TableOf(workspace, relations.table), {}, read), S_OK);
    return related;
  }
  // A failed ASSERT leaves only this method. The loop of the test looks at HasFatalFailure to stop
  // as well.
  void Check() {
    for (const Ref<ISurveyObject>& object : held) {
      Ref<ISurveyClass> surveyClass;
      Ref<ISurveyObject> found;
      voskSurveyObjectType type;
      ASSERT_EQ(object->get_SurveyClass(surveyClass.Out()), S_OK);
      ASSERT_EQ(object->get_SurveyObjectType(&type), S_OK);
      const int32_t id = Number(object, &ISurveyObject::get_ID);
      if (id < 0 || FAILED(surveyClass->GetSurveyObject(id, found.Out()))) continue;  // deleted or undone
      // The class has to give the very object that is held. A second object for the same row could
      // tell something else about its relations.
      ASSERT_TRUE(com::SameObject(found, object));
      const IDPair ids(id, Number(object, &ISurveyObject::get_SurveyClassID));
      // A point matches three entries: its coordinates, measurements and computations. The other
      // types here match one each.
      for (const Relations& relations : kRelations) {
        if (relations.type != type) continue;
        ASSERT_EQ(Told(object, relations.other), Stored(relations, ids));
      }
    }
  }
};

TEST_F(Coherence, ObjectsAgreeWithTheFile) {
  // Results are mostly ignored, because in a random order many calls have to fail, such as an undo
  // with nothing to undo. What matters is that Check holds after each of them.
  const std::function<void()> steps[] = {
      [&] { Keep(NewPoint()); },
      [&] { held.push_back(NewCoordinate(1, 2)); },
      [&] {
        const auto point = Any(voskSurveySOSurveyPoint);
        Relate(point, Any(voskSurveySOCoordinate), 0);
        // Stores in two cases out of three. In the third the point is left as Relate made it, and
        // it must agree with the file even so.
        if (Below(3)) point->Store();
      },
      [&] {
        Ref<ISimpleMeasurement> distance;
        distances.As<ISimpleMeasurementClass>()->NewSimpleMeasurement(roads, distance.Out());
        for (const int32_t role : {0, 1}) Relate(distance, Any(voskSurveySOSurveyPoint), role);
        Keep(distance);
      },
      [&] {
        const auto computation = NewComputation();
        for (const int32_t role : {1000, 2000}) Relate(computation, Any(voskSurveySOSurveyPoint), role);
        Keep(computation);
      },
      [&] {
        const auto computation = Any(voskSurveySOComputation);
        // The point in role 1000 goes, and half the time another takes its place before the one
        // Store. The role 2000 is left alone.
        computation.As<IRelsEdit>()->RemoveRels(voskSurveySOSurveyPoint, 1000);
        if (Below(2)) Relate(computation, Any(voskSurveySOSurveyPoint), 1000);
        computation->Store();
      },
      [&] { Any(static_cast<voskSurveyObjectType>(Below(voskSurveySOAny)))->Delete(); },
      [&] { edit->StartEditing(VARIANT_TRUE); },
      [&] { edit->StartEditOperation(); },
      [&] { edit->StopEditOperation(); },
      [&] { edit->AbortEditOperation(); },
      [&] { edit->UndoEditOperation(); },
      [&] { edit->RedoEditOperation(); },
      [&] { edit->StopEditing(Below(2) ? VARIANT_TRUE : VARIANT_FALSE); },
      [&] { transactions->StartTransaction(); },
      [&] { transactions->AbortTransaction(); },
  };
  for (int i = 0; i < 400 && !HasFatalFailure(); ++i) {
    const int step = Below(std::size(steps));
    // Puts the number of the round and of the step into a failure message, as the steps have no
    // names.
    SCOPED_TRACE(std::to_string(i) + ": step " + std::to_string(step));
    steps[step]();
    Check();
  }
  // The run can stop with a transaction or an edit session still open. If no transaction could be
  // aborted, the session is ended without saving.
  if (transactions->AbortTransaction() != S_OK) edit->StopEditing(VARIANT_FALSE);
}

}  // namespace
