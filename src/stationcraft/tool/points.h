// Points as total-station computations use them.
#pragma once

#include "common/tool_forms/point_field.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {

// Whether the point has a coordinate that the computation hasn't made itself. Only such a point can be known.
bool HasKnownCoordinate(StationSession* session, ISurveyObject* point);

// Sees to one in the computation's survey, perhaps by asking the user. False: he was told why not, or
// cancelled.
bool EnsureKnownCoordinate(StationSession* session, ISurveyObject* point);

// False, and the user is told, for one of another dataset.
bool IsOfDataset(StationSession* session, ISurveyObject* point);

// A new one in memory, with the next free name. Null: points are named by hand.
com::Ref<ISurveyObject> NextPoint(StationSession* session);

com::Ref<ISurveyClass> PointClassOf(StationSession* session);

using common::NewPointEditor;

// Lets the user name a point, at first this one or one of the survey (null).
void PreparePointField(StationSession* session, ISurveyObjectIdent* field, ISurveyObject* point);
// What was named; a point that doesn't exist is made, but not stored. Without a name `former`, which may be
// null. Nothing: the user was told why not.
std::optional<com::Ref<ISurveyObject>> PointIn(StationSession* session, ISurveyObjectIdent* field,
                                               ISurveyObject* former);

}  // namespace stationcraft
