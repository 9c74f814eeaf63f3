/*
 * Reads and changes the setups of a total-station computation. The readers gather setups and
 * sights into vectors whose order matters: SetupsOn puts those of the computation's survey in
 * front, which ProposedSetup relies on, and SetupsOf gives the order that PutSetupOrder writes
 * back. Whatever is stored goes through StationSession::Edit, so a failing HRESULT ends the whole
 * step and the user is told there. When a setup in use is moved or deleted, the computation is
 * stored without it first; SetupUse carries the state of its sights across a move.
 */
#include "stationcraft/tool/setup_edits.h"

#include <algorithm>
#include <set>
#include <utility>

#include "com/module.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/values/filled_text.h"
#include "stationcraft/tool/setup_use.h"
#include "ui/messages.h"

namespace stationcraft {

com::Ref<ISurveyObject> PointOf(ISurveyObject* setup) {
  com::Ref<ISurveyPoint> point;
  if (const auto its = com::Query<ITacmoSetup>(setup)) its->get_SetupPoint(point.Out());
  return point;
}

// A null point gives an empty list, because ListOf accepts the enumeration that was never filled.
// Composite measurements that aren't an ITacmoSetup are dropped.
std::vector<com::Ref<ISurveyObject>> SetupsOn(StationSession* session, ISurveyObject* point) {
  com::Ref<IEnumSurveyObject> setups;
  if (point)
    point->get_RelObjects(voskSurveySOCompositeMeasurement, voskSurveyTacmoSetupRoleSetupPoint, setups.Out());
  std::vector<com::Ref<ISurveyObject>> list = ListOf(setups);
  std::erase_if(list, [](const auto& setup) { return !setup.template As<ITacmoSetup>(); });
  const int32_t own = SurveyOf(session->computation());
  // Stable, so that within each of the two groups the setups keep the order in which the relation
  // gave them.
  std::ranges::stable_partition(list, [&](ISurveyObject* setup) { return SurveyOf(setup) == own; });
  return list;
}

// Takes the setups of the sequence first, then adds those of get_Setups that the sequence lacks.
// With a sequence of B, A and the setups A, B, C the result is B, A, C. A computation without a
// sequence leaves `count` at 0 and gives the plain list.
std::vector<com::Ref<ISurveyObject>> SetupsOf(ITacmoComputation* parts) {
  com::Ref<IEnumSurveyObject> all;
  com::Ref<IMultiSetupContainer> sequence;
  std::vector<com::Ref<ISurveyObject>> setups;
  int32_t count = 0;
  const auto ordered = com::Query<IMultiSetupTacmoComputation>(parts);
  if (ordered && SUCCEEDED(ordered->get_SetupSequence(sequence.Out())) && sequence)
    sequence->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyPoint> point;
    com::Ref<ICompositeMeasurement> setup;
    if (SUCCEEDED(sequence->get_SetupData(i, point.Out(), setup.Out())) && setup) setups.push_back(setup);
  }
  if (!parts || FAILED(parts->get_Setups(all.Out()))) return setups;
  std::set<int32_t> named;
  for (const auto& setup : setups) named.insert(common::GetSurveyObjectIDs(setup).id);
  for (const auto& setup : ListOf(all)) {
    if (!named.contains(common::GetSurveyObjectIDs(setup).id)) setups.push_back(setup);
  }
  return setups;
}

// Asks the edited relations rather than SetupsOf, since the computation itself no longer lists
// such a setup.
com::Ref<ISurveyObject> LostSetup(StationSession* session) {
  com::Ref<IEnumSurveyObject> related;
  if (const auto relations = session->parts.As<IRelsEdit>())
    relations->get_ModRelObjects(voskSurveySOCompositeMeasurement, voskSurveyComputationRoleSetup,
                                 related.Out());
  const std::vector<com::Ref<ISurveyObject>> setups = ListOf(related);
  const auto lost = std::ranges::find_if(setups, [&](const com::Ref<ISurveyObject>& setup) {
    com::Ref<ISurveyPoint> point;
    const auto its = setup.As<ITacmoSetup>();
    // A point that can't be read at the moment also comes back null. Only a null that isn't such a
    // passing failure counts as lost.
    return its && !common::MayBeReadLater(its->get_SetupPoint(point.Out())) && !point &&
           session->MayChange(setup);
  });
  return lost == setups.end() ? nullptr : *lost;
}

// Works in two passes: first the sights that the computation lists with their targets, then those
// measured from the setup that it didn't list but still has a state for. The second kind gets a
// null target, so callers must check it. An empty result may also mean that the setup isn't part
// of the computation.
std::vector<UsedSight> UsedSights(ITacmoComputation* parts, ISurveyObject* setup) {
  com::Ref<IEnumMeasurementData> known;
  com::Ref<IEnumSurveyObject> measured;
  com::Ref<ISimpleMeasurement> sight;
  com::Ref<ISurveyPoint> target;
  VARIANT_BOOL active = VARIANT_TRUE;
  std::vector<UsedSight> used;
  std::set<int32_t> listed;
  const auto its = com::Query<ITacmoSetup>(setup);
  if (!its || FAILED(parts->GetMeasurementsDataBySetup(setup, known.Out()))) return used;
  while (known->NextMeasData(sight.Out(), target.Out(), &active) == S_OK && sight) {
    used.push_back({sight, target, active != VARIANT_FALSE});
    listed.insert(common::GetSurveyObjectIDs(sight).id);
  }
  its->GetAllMeasurements(measured.Out());
  for (const auto& lost : ListOf(measured)) {
    // If the state can't be read, the computation doesn't use the sight, and it is left out of the
    // list.
    if (!listed.contains(common::GetSurveyObjectIDs(lost).id) &&
        SUCCEEDED(parts->get_MeasurementActive(lost, &active)))
      used.push_back({lost, nullptr, active != VARIANT_FALSE});
  }
  return used;
}

// Builds a new sequence and puts it in place of the old one. Each setup is entered with the point
// it has now, so a setup that moves must have its new point before this is called. Computations
// that keep no order succeed without a change, which spares callers the question.
HRESULT PutSetupOrder(ITacmoComputation* parts, const std::vector<com::Ref<ISurveyObject>>& setups) {
  const auto ordered = com::Query<IMultiSetupTacmoComputation>(parts);
  com::Ref<IMultiSetupContainer> sequence;
  if (!ordered) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_MultiSetupContainer, &sequence));
  for (const auto& setup : setups) {
    const auto point = PointOf(setup).As<ISurveyPoint>();
    RETURN_IF_FAILED(sequence->Insert(-1, point, setup.As<ICompositeMeasurement>()));
  }
  return ordered->put_SetupSequence(sequence);
}

bool ComputesTacheometry(ISurveyObject* traverse) {
  com::Variant computes;
  // A value that can't be read or has another type counts as no.
  return SUCCEEDED(traverse->get_Value(voskSurveyTraverseComputeTach, computes.Out())) &&
         computes.vt == VT_I2 && computes.iVal;
}

com::Ref<ISurveyObject> FindSetup(StationSession* session, std::u16string_view name) {
  com::Ref<ISurveyClass> setups;
  com::Ref<ISurveyObject> found;
  com::String field;
  if (FAILED(common::FindPackageClass(session->computation(), voskSurveySOCompositeMeasurement,
                                      CLSID_TacmoSetupClass, &setups)) ||
      FAILED(common::GetFieldNameByIndex(setups, voskSurveyTacmoSetupName, false, &field)))
    return nullptr;
  // Names may recur in other surveys, so the search without a survey runs only if the
  // computation's own has no match.
  common::FindSurveyObjectByFieldValue(setups, field, name, &found, session->survey());
  if (!found) common::FindSurveyObjectByFieldValue(setups, field, name, &found);
  return found;
}

bool IsShared(StationSession* session, ISurveyObject* part) {
  com::Ref<IEnumRelData> users;
  common::SurveyObjectIDs user;
  int32_t role = 0;
  const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(session->computation());
  if (!part || FAILED(part->get_RelsData(voskSurveySOComputation, voskSurveyAllRoles, users.Out())))
    return false;
  while (users && users->NextRelData(&user.id, &user.classId, &role, nullptr) == S_OK) {
    // An ID is unique only within its class: user 12 of another class isn't this computation, even
    // if its own ID is 12, too.
    if (user.id != own.id || user.classId != own.classId) return true;
  }
  return false;
}

// Who uses a setup: the later, the less is left in it for the computation.
enum class User { kItself, kNobody, kTraverse, kOther, kOneOfItsKind };

// Looks through all computations that use the setup and keeps the highest value of User, so the
// order of the enumerators decides. A setup used by a traverse that leaves its sideshots and by a
// computation of another kind gives kOther. The session's own computation ends the search at once,
// whoever else uses the setup.
static User UserOf(StationSession* session, ISurveyObject* setup) {
  com::Ref<IEnumSurveyObject> users;
  User last = User::kNobody;
  const com::Ref<ISurveyObject> own = session->computation();
  const int32_t kind = common::GetSurveyObjectIDs(own).classId;
  setup->get_RelObjects(voskSurveySOComputation, voskSurveyAllRoles, users.Out());
  for (const auto& user : ListOf(users)) {
    if (common::IsSameSurveyObject(user, own)) return User::kItself;
    const bool leavesSideshots = user.As<ITraverseResults>() && !ComputesTacheometry(user);
    last = std::max(last, common::GetSurveyObjectIDs(user).classId == kind ? User::kOneOfItsKind
                          : leavesSideshots                                ? User::kTraverse
                                                                           : User::kOther);
  }
  return last;
}

com::Ref<ISurveyObject> ProposedSetup(StationSession* session,
                                      const std::vector<com::Ref<ISurveyObject>>& setupsOnPoint) {
  if (setupsOnPoint.empty()) return nullptr;
  const int32_t survey = SurveyOf(setupsOnPoint.front());
  return *std::ranges::min_element(setupsOnPoint, {}, [&](const com::Ref<ISurveyObject>& setup) {
    // The pair compares the survey first and the use second. A setup of the front one's survey
    // that is kOneOfItsKind gives (false, kOneOfItsKind) and still wins over an unused one of
    // another survey with (true, kNobody). Among equals the first in the list is taken.
    return std::pair(SurveyOf(setup) != survey, UserOf(session, setup));
  });
}

// The setup, its point and whatever `use` does succeed or fail together. If `use` fails, the setup
// is taken back with it and the result is null, although `made` had been filled.
com::Ref<ISurveyObject> CreateSetup(
    StationSession* session, std::u16string_view name, ISurveyObject* point,
    const std::function<HRESULT(ISurveyEditorSketch* sketch, ISurveyObject* made)>& use) {
  com::Ref<ICompositeMeasurementClass> setups;
  com::Ref<ICompositeMeasurement> made;
  if (FAILED(common::FindPackageClass(session->computation(), voskSurveySOCompositeMeasurement,
                                      CLSID_TacmoSetupClass, &setups)))
    return nullptr;
  const bool stored = session->Edit({IDS_CREATE, IDS_SETUP}, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(setups->NewCompositeMeasurement(session->survey(), made.Out()));
    RETURN_IF_FAILED(made->put_Value(voskSurveyTacmoSetupName, com::Variant(name)));
    // The point may be a new one that exists only in memory, so it is stored before the setup
    // refers to it.
    RETURN_IF_FAILED(sketch->StoreObject(point));
    RETURN_IF_FAILED(made.As<ITacmoSetup>()->put_SetupPoint(com::Query<ISurveyPoint>(point)));
    RETURN_IF_FAILED(sketch->StoreObject(made));
    return use(sketch, made);
  });
  return stored ? made : nullptr;
}

// The user is asked only if the computation has been computed and the setup stands on this very
// point; otherwise nothing would be lost and the answer is yes. The question comes last in the
// condition, so that it appears only when it is needed. No is the default button.
bool MayReplace(StationSession* session, ISurveyObject* setup, ISurveyObject* point,
                std::u16string_view name) {
  int32_t computed = 0;
  if (const auto computation = session->parts.As<IComputation>()) computation->get_LatestComputed(&computed);
  return computed <= 0 || !common::IsSameSurveyObject(PointOf(setup), point) ||
         Tell(common::FilledText(IDS_REPLACE_SETUP, {name, TextIn(setup, voskSurveyTacmoSetupName)}),
              ui::MB_YESNO | ui::MB_ICONQUESTION | ui::MB_DEFBUTTON2) == ui::IDYES;
}

// A setup that a stored computation uses can't be moved: it is taken out first.
bool MoveSetup(StationSession* session, ISurveyObject* setup, ISurveyObject* point) {
  const auto its = com::Query<ITacmoSetup>(setup);
  const auto station = com::Query<ISurveyPoint>(point);
  if (!its || !station) return false;
  return session->Edit(IDS_ASSIGN_SETUP, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    // Must be made before RemoveSetup. isPart() keeps the answer from this moment, so both tests
    // below agree even though the setup has been taken out in between.
    const SetupUse use(session->parts, setup);
    com::Ref<IEnumSurveyObject> sights;
    its->GetAllMeasurements(sights.Out());
    for (const auto& sight : ListOf(sights))
      RETURN_IF_FAILED(sketch->AddObject(sight));  // while its line is where it was
    // The point may not be stored yet, and the setup is about to refer to it.
    RETURN_IF_FAILED(sketch->StoreObject(point));
    if (use.isPart()) {
      RETURN_IF_FAILED(session->parts->RemoveSetup(setup));
      RETURN_IF_FAILED(session->StoreComputation(sketch));
    }
    RETURN_IF_FAILED(its->put_SetupPoint(station));
    RETURN_IF_FAILED(sketch->StoreObject(setup));
    if (!use.isPart()) return session->parts->RefreshData();  // it may have been one before it lost its point
    RETURN_IF_FAILED(use.PutBack(point));
    return session->StoreComputation(sketch);
  });
}

// A setup that stands nowhere is moved without a question. Otherwise Yes moves it, No gives
// kStays, and Cancel, the default button, gives kCancelled. Whether others share it matters only
// after Yes: who answers No can go on with a shared setup, since it stays where it is.
Fetched FetchSetup(StationSession* session, ISurveyObject* setup, const com::Ref<ISurveyObject>& point) {
  if (const com::Ref<ISurveyObject> its = PointOf(setup)) {
    const int32_t answer = Tell(common::FilledText(IDS_REASSIGN_SETUP, {session->NameOf(its)}),
                                ui::MB_YESNOCANCEL | ui::MB_ICONINFORMATION | ui::MB_DEFBUTTON3);
    if (answer != ui::IDYES) return answer == ui::IDNO ? Fetched::kStays : Fetched::kCancelled;
    if (IsShared(session, setup)) {
      Tell(IDS_SETUP_SHARED_POINT, ui::MB_ICONWARNING);
      return Fetched::kRefused;
    }
  }
  return MoveSetup(session, setup, point) ? Fetched::kMoved : Fetched::kRefused;
}

bool SetSightsActive(StationSession* session, const std::vector<com::Ref<ISurveyObject>>& sights,
                     bool active) {
  // All sights change in one step with a single store at the end. The first one that fails takes
  // back those before it.
  return session->Edit(IDS_CHANGE_STATE, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    for (const auto& sight : sights)
      RETURN_IF_FAILED(session->parts->put_MeasurementActive(sight, active ? VARIANT_TRUE : VARIANT_FALSE));
    return session->StoreComputation(sketch);
  });
}

bool DeleteSetup(StationSession* session, ISurveyObject* setup) {
  // The order is read while the setup is still part of the computation, and the setup is then
  // dropped from it: deleting B from A, B, C writes back A, C.
  std::vector<com::Ref<ISurveyObject>> others = SetupsOf(session->parts);
  std::erase_if(others, [&](const auto& other) { return common::IsSameSurveyObject(other, setup); });
  return session->Edit({IDS_DELETE, IDS_SETUP}, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(session->parts->RemoveSetup(setup));
    RETURN_IF_FAILED(PutSetupOrder(session->parts, others));
    // The stored computation must have let go of the setup before the setup itself is deleted.
    RETURN_IF_FAILED(session->StoreComputation(sketch));
    return setup->Delete();
  });
}

}  // namespace stationcraft
