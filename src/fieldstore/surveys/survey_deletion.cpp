// Deletes surveys with the objects that they own. What another survey still uses stays, and so does its own
// survey: hidden, until `UndeleteSurvey` brings it back.
//
//   points that nobody uses                                   most of them, in sets (unused_points.h)
//   computations -> measurements -> points -> coordinates     in this order, users before what they use
//   the deletions that the objects left to the dataset
//   points of other surveys find the places that they have without them
//   the surveys themselves
//
// All this is one edit operation. When it fails nothing has happened, in the file.
#include <map>
#include <set>
#include <vector>

#include "com/module.h"
#include "com/variant.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/objects/survey_search.h"
#include "common/sql.h"
#include "common/surveys/lock_state.h"
#include "common/values/coordinate_mean.h"
#include "fieldstore/objects/coordinate.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/surveys/unused_points.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_array.h"
#include "idl/markwork.h"

namespace fieldstore {

namespace {

constexpr int kMostTimes = 5;

struct Deletion {
  com::Ref<ISurvey> survey;
  bool complete = true;  // all of its objects can go
  HRESULT result = S_OK;
};

struct Deletions {
  std::map<int32_t, Deletion> surveys;   // by ID
  std::set<IDPair> keptPoints;           // that others use, and need the coordinates of
  com::Ref<ISurveyObjectSketch> placed;  // points that lose a coordinate
};

com::Ref<ISurvey> SurveyOf(IUnknown* surveyOrName) {
  if (auto survey = com::Query<ISurvey>(surveyOrName)) return survey;
  com::Ref<IUnknown> opened;
  const auto name = com::Query<IHostName>(surveyOrName);
  if (name) name->Open(opened.Out());
  return opened.As<ISurvey>();
}

HRESULT MayDelete(ISurveyDataset* dataset, ISurvey* survey) {
  int32_t id = -1;
  RETURN_IF_FAILED(survey->get_ID(&id));
  if (id < 0) return E_SDB_OBJECTDELETED;
  com::Ref<ISurveyDataset> owner;
  RETURN_IF_FAILED(survey->get_SurveyDataset(owner.Out()));
  if (!com::SameObject(owner, dataset)) return E_INVALIDARG;
  const auto lock = com::Query<ISurveyLock>(survey);
  if (!lock) return E_FAIL;
  voskSurveyLockState state = voskSurveyLockStateNone;
  RETURN_IF_FAILED(common::RefreshLock(lock));
  RETURN_IF_FAILED(lock->get_LockState(&state));
  if (state == voskSurveyLockStateCurrentUser) return S_OK;
  return common::ReportError(E_SDB_NOACCESS, {}, ISurvey::iid, os::Text(IDS_SURVEY_LOCKED));
}

// Objects of other surveys are never found: the filter leaves those out that are only used. Fails when some
// can't be opened, such as those of a package that isn't installed here: they would be left without a survey.
template <class Delete>
HRESULT ForObjects(SurveyDataset* dataset, const Deletion& deletion, voskSurveyObjectType type,
                   Delete deleteObject) {
  com::Ref<ISurveyObjectFilter> filter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->AddSurvey(deletion.survey));
  com::Ref<IEnumSurveyClass> classes;
  RETURN_IF_FAILED(dataset->containers().get_SurveyClasses(type, classes.Out()));
  for (com::Ref<ISurveyClass> surveyClass;;) {
    com::Ref<IEnumSurveyObject> objects;
    RETURN_IF_FAILED(classes->Next(surveyClass.Out()));
    if (!surveyClass) return S_OK;
    RETURN_IF_FAILED(surveyClass->Search(filter, VARIANT_FALSE, objects.Out()));
    RETURN_IF_FAILED(common::ForEachFound(objects, deleteObject));
  }
}

IDPair IDsOf(ISurveyObject* object) {
  IDPair ids{-1, -1};
  object->get_ID(&ids.first);
  object->get_SurveyClassID(&ids.second);
  return ids;
}

// An object that others use stays. When the database fails, nobody knows whether they do, and all stay.
// E_UNEXPECTED: a table can't be opened.
bool IsRefusal(HRESULT result) {
  return FAILED(result) && !common::IsOfDatabase(result) && result != E_UNEXPECTED;
}

HRESULT Delete(ISurveyObject* object, Deletion* deletion) {
  const HRESULT result = object->Delete();
  if (!IsRefusal(result)) return result;
  deletion->complete = false;
  return S_OK;
}

template <voskSurveyObjectType type>
HRESULT DeleteObjects(SurveyDataset* dataset, Deletions*, Deletion* deletion) {
  return ForObjects(dataset, *deletion, type,
                    [&](ISurveyObject* object) { return Delete(object, deletion); });
}

// Whether the coordinate alone gives the point all that it has on the map. One that is computed goes with its
// computation.
bool IsEnough(ISurveyObject* coordinate, IKVPoint* point) {
  common::CoordinateValues own, known;
  com::Ref<ISurvey> survey;
  VARIANT_BOOL isShown = VARIANT_FALSE;
  return point && common::IsGivenInMean(coordinate) && SUCCEEDED(coordinate->get_Survey(survey.Out())) &&
         SUCCEEDED(point->get_UseForGIS(survey, &isShown)) && isShown &&
         SUCCEEDED(common::ReadCoordinate(com::Query<ISurveyCoordinate>(coordinate), &own)) &&
         SUCCEEDED(common::ReadCoordinate(point, &known)) && own.easting && own.northing &&
         (own.height || !known.height);
}

// What surveys that stay have of the point.
struct OtherCoordinates {
  bool any = false;
  bool enough = false;  // without those of the surveys that go
};
HRESULT FindOtherCoordinates(const Deletions& deletions, ISurveyObject* point, OtherCoordinates* others) {
  com::Ref<IEnumSurveyObject> coordinates;
  RETURN_IF_FAILED(point->get_RelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out()));
  HRESULT next = S_OK;
  for (com::Ref<ISurveyObject> coordinate;
       !others->enough && (next = coordinates->Next(coordinate.Out())) == S_OK && coordinate;) {
    int32_t survey = -1;
    RETURN_IF_FAILED(coordinate->get_SurveyID(&survey));
    if (deletions.surveys.contains(survey)) continue;
    others->any = true;
    others->enough = IsEnough(coordinate, com::Query<IKVPoint>(point));
  }
  return FAILED(next) ? next : S_OK;
}

HRESULT DeletePoints(SurveyDataset* dataset, Deletions* deletions, Deletion* deletion) {
  return ForObjects(dataset, *deletion, voskSurveySOSurveyPoint, [&](ISurveyObject* point) -> HRESULT {
    const IDPair ids = IDsOf(point);
    OtherCoordinates others;
    RETURN_IF_FAILED(FindOtherCoordinates(*deletions, point, &others));
    const HRESULT result = others.any ? E_FAIL : point->Delete();
    if (!IsRefusal(result)) return result;
    deletion->complete = false;
    if (!others.enough) deletions->keptPoints.insert(ids);
    VARIANT_BOOL halfGone = VARIANT_FALSE;
    dataset->deferredUpdates().IsRelationDeletionRecorded(table::SP2CR, ids.first, ids.second, &halfGone);
    return halfGone ? result : S_OK;
  });
}

// Points that others use keep their coordinates. Where these have given them a place, nobody could correct
// the deleted one, and the point would lie between the two.
HRESULT DeleteCoordinates(SurveyDataset* dataset, Deletions* deletions, Deletion* deletion) {
  return ForObjects(dataset, *deletion, voskSurveySOCoordinate, [&](ISurveyObject* object) -> HRESULT {
    IDPair point{-1, -1};
    const auto coordinate = com::Query<ICoordinate>(object);
    if (coordinate) RETURN_IF_FAILED(coordinate->PointID(&point.first, &point.second));
    if (!deletions->keptPoints.contains(point)) {
      RETURN_IF_FAILED(deletions->placed->AddObject(object));
      return Delete(object, deletion);
    }
    deletion->complete = false;
    IDPair computation{-1, -1};
    if (coordinate) RETURN_IF_FAILED(coordinate->ComputationID(&computation.first, &computation.second));
    return computation.first >= 0 ? ForgetComputation(dataset, IDsOf(object)) : S_OK;
  });
}

HRESULT RemoveSurveys(const Deletions& deletions) {
  for (const auto& [id, deletion] : deletions.surveys) {
    const auto survey = deletion.survey.As<ISurveyInternal>();
    if (!survey) return E_UNEXPECTED;
    RETURN_IF_FAILED(survey->WriteValue(voskSurveySFIsDeleted, com::Variant(id)));
    if (deletion.complete) RETURN_IF_FAILED(survey->DeleteRow());
  }
  return S_OK;
}

// A class that nobody holds is opened anew for each object.
HRESULT HoldClasses(SurveyDataset* dataset, std::vector<com::Ref<ISurveyClass>>* held) {
  com::Ref<IEnumSurveyClass> classes;
  RETURN_IF_FAILED(dataset->containers().get_SurveyClasses(voskSurveySOAny, classes.Out()));
  for (com::Ref<ISurveyClass> surveyClass; classes->Next(surveyClass.Out()) == S_OK && surveyClass;)
    held->push_back(surveyClass);
  return S_OK;
}

// Of all surveys, in steps, so that what one survey uses of another can go with it.
HRESULT DeleteAll(SurveyDataset* dataset, Deletions* deletions) {
  deletions->keptPoints.clear();
  for (auto& [id, deletion] : deletions->surveys) deletion.complete = true;
  std::vector<com::Ref<ISurveyClass>> held;
  RETURN_IF_FAILED(HoldClasses(dataset, &held));
  std::vector<int32_t> surveys;
  for (const auto& [id, deletion] : deletions->surveys) surveys.push_back(id);
  RETURN_IF_FAILED(DeleteUnusedPoints(dataset, surveys));
  RETURN_IF_FAILED(dataset->CreateSketch(deletions->placed.Out()));
  RETURN_IF_FAILED(dataset->deferredUpdates().BeginDeferredUpdates());
  dataset->graph().SetReadAhead(true);
  HRESULT result = S_OK;
  for (const auto step :
       {&DeleteObjects<voskSurveySOComputation>, &DeleteObjects<voskSurveySOCompositeMeasurement>,
        &DeleteObjects<voskSurveySOSimpleMeasurement>, &DeletePoints, &DeleteCoordinates}) {
    for (auto& [id, deletion] : deletions->surveys) {
      if (SUCCEEDED(result)) result = com::Guard([&] { return step(dataset, deletions, &deletion); });
    }
  }
  dataset->graph().SetReadAhead(false);
  const HRESULT deferred = dataset->deferredUpdates().EndDeferredUpdates();
  RETURN_IF_FAILED(result);
  RETURN_IF_FAILED(deferred);
  const HRESULT placed = deletions->placed->Update(nullptr);
  return placed == HOST_E_COORDINATES_OUT_OF_BOUNDS ? S_OK : placed;
}

}  // namespace

HRESULT SurveyDataset::DeleteSurveys(IHostArray* Surveys, VARIANT* ReturnCodes) {
  if (!ReturnCodes) return E_POINTER;
  *ReturnCodes = {};
  if (!Surveys) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const HRESULT links = linkCache_.InitCache();
    if (common::IsOfDatabase(links)) return links;  // vertices would stay linked to points that are gone
    int32_t count = 0;
    RETURN_IF_FAILED(Surveys->get_Count(&count));
    com::Array<int32_t> codes(VT_I4, static_cast<uint32_t>(count));
    std::vector<int32_t> accepted(static_cast<std::size_t>(count), -1);  // survey IDs
    Deletions deletions;
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IUnknown> element;
      RETURN_IF_FAILED(Surveys->get_Element(i, element.Out()));
      const com::Ref<ISurvey> survey = SurveyOf(element);
      codes.items()[i] = survey ? MayDelete(this, survey) : E_FAIL;
      if (FAILED(codes.items()[i])) continue;
      RETURN_IF_FAILED(survey->get_ID(&accepted[i]));
      deletions.surveys[accepted[i]] = {.survey = survey};
    }

    // In a shared workspace the surveys' own rows are written at once, so they go when the rest is saved:
    // nobody could bring them back.
    const bool atOnce = IsRemoteWorkspace(workspace_);
    const auto edit = com::Query<IHostWorkspaceEdit>(workspace_);
    common::EditBracket bracket;
    HRESULT result = common::kEditConflict;
    // Somebody may come to use something of it meanwhile. The next time that is known, and stays.
    for (int times = 0; result == common::kEditConflict && times < kMostTimes; ++times) {
      RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
      result = com::Guard([&] { return DeleteAll(this, &deletions); });
      if (SUCCEEDED(result) && !atOnce) result = RemoveSurveys(deletions);
      result = common::EndWorkspaceEdit(edit, bracket, result);
    }
    if (SUCCEEDED(result) && atOnce) {
      // The caller may still undo or discard the rest, so the surveys are only hidden.
      if (!bracket.startedSession) {
        for (auto& [id, deletion] : deletions.surveys) deletion.complete = false;
      }
      result = RemoveSurveys(deletions);
    }
    for (auto& [id, deletion] : deletions.surveys) {
      deletion.result = FAILED(result) ? result : deletion.complete ? S_OK : S_FALSE;
      if (deletion.result == S_OK) deletion.survey.As<ISurveyInternal>()->Detach();
    }
    for (int32_t i = 0; i < count; ++i) {
      if (accepted[i] >= 0) codes.items()[i] = deletions.surveys[accepted[i]].result;
    }
    *ReturnCodes = codes.ToVariant().Detach();
    if (SUCCEEDED(result)) return S_OK;
    linkCache_.RebuildCache(nullptr);
    // What was done in an operation of the caller's, only the caller can take back.
    return bracket.startedOperation ? S_OK : result;
  });
}

HRESULT SurveyDataset::UndeleteSurvey(BSTR Name) {
  if (!Name) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    IHostTable* const surveys = internal_.GetSystemTable(table::Surveys);
    if (!surveys) return E_UNEXPECTED;
    const std::u16string named = sql::Equals(u"SDB_Name", com::View(Name));
    com::Ref<IHostRow> row;
    RETURN_IF_FAILED(FindFirstRowWhere(surveys, sql::And(named, u"SDB_IsDeleted > 0"), &row));
    if (!row) return E_FAIL;
    int32_t alive = 0;  // in any folder
    RETURN_IF_FAILED(CountRowsWhere(surveys, sql::And(named, sql::Equals(u"SDB_IsDeleted", 0)), &alive));
    if (alive > 0) return E_SDB_DUPLICATEOBJECTNAME;

    const auto edit = com::Query<IHostWorkspaceEdit>(workspace_);
    common::EditBracket bracket;
    RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
    HRESULT result = PutInteger(row, voskSurveySFIsDeleted, 0);
    if (SUCCEEDED(result)) result = row->Store();
    return common::EndWorkspaceEdit(edit, bracket, result);
  });
}

}  // namespace fieldstore
