// Steps that change setups. In memory a computation and its setups must agree at every store, so all of a
// step belongs to one operation.
#pragma once

#include "stationcraft/tool/station_session.h"

namespace stationcraft {

com::Ref<ISurveyObject> PointOf(ISurveyObject* setup);  // null: it stands nowhere
// Those of the computation's project first: a colleague may have stood there, too.
std::vector<com::Ref<ISurveyObject>> SetupsOn(StationSession* session, ISurveyObject* point);
// Who has mistyped the point wants his own one back, and who stands on a pillar every week the new one: that
// which the computation has, else the first of those that are used least. Null: none.
com::Ref<ISurveyObject> ProposedSetup(StationSession* session,
                                      const std::vector<com::Ref<ISurveyObject>>& setupsOnPoint);
// Of the computation, in its order if it has one; setups that a damaged order doesn't name come last.
std::vector<com::Ref<ISurveyObject>> SetupsOf(ITacmoComputation* parts);
// Of the computation, which doesn't know it any more: others have deleted its point, or merged it into
// another. Null as well if it is a colleague's, who alone can say where it stands.
com::Ref<ISurveyObject> LostSetup(StationSession* session);
struct UsedSight {
  com::Ref<ISurveyObject> sight, target;
  bool active;
};
// What the computation uses of the setup. Those whose target others have deleted come last.
std::vector<UsedSight> UsedSights(ITacmoComputation* parts, ISurveyObject* setup);
HRESULT PutSetupOrder(ITacmoComputation* parts, const std::vector<com::Ref<ISurveyObject>>& setups);
// Whether a traverse computes what was measured beside it, too.
bool ComputesTacheometry(ISurveyObject* traverse);
// In all surveys, the computation's first.
com::Ref<ISurveyObject> FindSetup(StationSession* session, std::u16string_view name);
// Whether another computation uses it, too.
bool IsShared(StationSession* session, ISurveyObject* part);

// Whether a new setup takes the place of this one, which stands on the same point. Who only meant to correct
// its name would lose all that is computed from here.
bool MayReplace(StationSession* session, ISurveyObject* setup, ISurveyObject* point,
                std::u16string_view name);
// Null: refused. `use` belongs to the same step: who has named it takes back both.
com::Ref<ISurveyObject> CreateSetup(
    StationSession* session, std::u16string_view name, ISurveyObject* point,
    const std::function<HRESULT(ISurveyEditorSketch* sketch, ISurveyObject* made)>& use);

// The setup and all that was measured from it go to the point. In the computation its sights stay as they
// were used.
bool MoveSetup(StationSession* session, ISurveyObject* setup, ISurveyObject* point);
// The same for a setup that was named at the point. From another one it comes only if the user wants it to;
// else he may go on with the setup where it stands. `point` is the form's own one, which may go while he is
// asked.
enum class Fetched { kMoved, kStays, kCancelled, kRefused };
Fetched FetchSetup(StationSession* session, ISurveyObject* setup, const com::Ref<ISurveyObject>& point);

// Whether the computation uses them.
bool SetSightsActive(StationSession* session, const std::vector<com::Ref<ISurveyObject>>& sights,
                     bool active);

bool DeleteSetup(StationSession* session, ISurveyObject* setup);

}  // namespace stationcraft
