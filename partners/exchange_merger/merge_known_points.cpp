#include "exchange_merger/merge_known_points.h"

#include <algorithm>

#include "common/map/ground_measure.h"
#include "common/objects/survey_search.h"
#include "common/values/coordinate_mean.h"
#include "common/values/spatial_units.h"
#include "idl/host_geometry.h"

namespace exchange {
namespace {

using Use = KnownPoint::Use;

// In metres. Files that grow from day to day repeat all that was measured again: a smaller difference is told
// only once. That of a list of control is told each time, since the points still lie elsewhere. What lists in
// centimetres leave out is never worth it.
constexpr double kToldAgain = 0.05;

// The crew's files have measurements or codes.
bool IsList(IDataObjectContainer* container) {
  const auto isEmpty = [&](voskSurveyDataObjectType type) {
    return SUCCEEDED(ForEachObject<IDXDataObjectSet>(container, type, [](auto&&...) { return E_FAIL; }));
  };
  return isEmpty(voskSurveyMeasurementObject) && isEmpty(voskSurveyOperationCodeObject);
}

// Whether a new coordinate joins those in which the point lies. It would replace one that is left out of the
// mean, and does nothing beside a fixed one.
bool LiesInMean(const com::Ref<IKVCoordinate>& current, VARIANT_BOOL isFixed) {
  voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateComputed;
  com::Variant included;
  if (!current || isFixed || FAILED(current->get_SubType(&kind))) return false;
  if (kind == voskSurveyKVCoordinateMean) return true;
  const auto object = current.As<ISurveyObject>();
  return object && SUCCEEDED(object->get_Value(voskSurveyKVCoordinateIncludeInMean, included.Out())) &&
         included.vt == VT_I2 && included.iVal == VARIANT_TRUE;
}

// It is there to be looked at, and doesn't move the point.
HRESULT LeaveOutOfMean(ICoordinate* coordinate) {
  const auto imported = com::Query<IKVImportedCoordinate>(coordinate);
  if (!imported) return E_UNEXPECTED;
  RETURN_IF_FAILED(imported->put_IncludeInMean(VARIANT_FALSE));
  return coordinate->Store();
}

// Of both axes, since those of another reference are turned.
KnownPoint::Rounding RoundingAt(const common::CoordinateValues& place, IHostSpatialReference* reference) {
  constexpr double kMetres = 0.00075;
  common::GroundMeasure ground;
  KnownPoint::Rounding rounding;
  common::GetGroundMeasure(reference, &ground);
  ground.Reach(kMetres, place.northing.value_or(0), &rounding.easting, &rounding.northing);
  rounding.height = kMetres / common::HeightUnitFactor(reference);
  return rounding;
}

HRESULT RemoveRelations(IRelsEdit* relations, const KnownPointMerge::Coordinates& coordinates) {
  for (const com::Ref<ICoordinate>& coordinate : coordinates) {
    int32_t id = -1, classId = -1;
    RETURN_IF_FAILED(coordinate->get_ID(&id));
    RETURN_IF_FAILED(coordinate->get_SurveyClassID(&classId));
    RETURN_IF_FAILED(relations->RemoveRel(id, classId, voskSurveyAllRoles));
  }
  return S_OK;
}

}  // namespace

// A point lies where its own survey has it: on the map, the copies that others have of control points pull it
// aside. When the map leaves out its own survey, others go by the map.
HRESULT KnownPointMerge::Read(IKVPoint* point, bool isOwn, const Coordinates& given,
                              std::optional<KnownPoint>* known) {
  com::Ref<IEnumSurveyObject> objects;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<ISurvey> owner;
  com::Ref<IKVCoordinate> current;
  common::CoordinateValues place;
  std::vector<common::CoordinateValues> coordinates;
  const auto relations = com::Query<IRelsEdit>(point);
  const auto survey = com::Query<IHostSpatialDataset>(run_.survey.get());
  int32_t id = -1;
  VARIANT_BOOL isFixed = VARIANT_FALSE, isShown = VARIANT_TRUE;
  if (!relations || !survey) return E_UNEXPECTED;
  RETURN_IF_FAILED(run_.survey->get_ID(&id));
  RETURN_IF_FAILED(survey->get_SpatialReference(reference.Out()));
  const auto read = [&](ISurveyCoordinate* from, common::CoordinateValues* values) -> HRESULT {
    com::Ref<IHostSpatialReference> its;
    RETURN_IF_FAILED(common::ReadCoordinate(from, values));
    RETURN_IF_FAILED(from->get_SpatialReference(its.Out()));
    if (FAILED(common::ProjectCoordinate(its, reference, values))) *values = {};  // no such place here
    return S_OK;
  };
  RETURN_IF_FAILED(com::Query<ISurveyObject>(point)->get_Survey(owner.Out()));
  if (!isOwn) RETURN_IF_FAILED(point->get_UseForGIS(owner, &isShown));
  if (isShown) point->GetCurrentCoordinate(owner, current.Out(), &isFixed);
  RETURN_IF_FAILED(current ? read(current, &place) : read(point, &place));
  const bool isList = isOwn && given.size() == 1 && IsList(run_.container);  // several were measured
  control_.Reset();
  RETURN_IF_FAILED(relations->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, objects.Out()));
  RETURN_IF_FAILED(common::ForEachFound(objects, [&](ISurveyObject* next) -> HRESULT {
    voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateMean;
    int32_t its = -1;
    const auto coordinate = com::Query<IKVCoordinate>(next);
    if (!coordinate) return E_UNEXPECTED;
    RETURN_IF_FAILED(next->get_SurveyID(&its));
    if (isOwn && its != id) return S_OK;
    RETURN_IF_FAILED(coordinate->get_SubType(&kind));
    if (kind == voskSurveyKVCoordinateMean) return S_OK;
    RETURN_IF_FAILED(read(coordinate, &coordinates.emplace_back()));
    if (isList && kind == voskSurveyKVCoordinateImported &&
        common::DistanceBetween(place, coordinates.back(), reference) < 0.001)
      control_ = coordinate;
    return S_OK;
  }));
  known->emplace(place, std::move(coordinates), isOwn && LiesInMean(current, isFixed), control_ != nullptr,
                 RoundingAt(place, reference));
  return S_OK;
}

// Leaves of the coordinate what is new.
HRESULT KnownPointMerge::Compare(KnownPoint* known, bool update, ICoordinate* coordinate, Use* use) {
  const auto target = com::Query<ISurveyCoordinate>(coordinate);
  common::CoordinateValues given;
  RETURN_IF_FAILED(common::ReadCoordinate(target, &given));
  common::CoordinateValues values = given;
  *use = known->Add(&values, update);
  if (*use != Use::kJoins) {
    com::Ref<IHostSpatialReference> reference;
    RETURN_IF_FAILED(target->get_SpatialReference(reference.Out()));
    const common::CoordinateValues& other = *use == Use::kJoinsInPart ? given : values;
    const double apart = common::DistanceBetween(known->place(), other, reference);
    const double toldAgain = control_ ? common::kWorthTelling : kToldAgain;
    const bool isTold = *use == Use::kDropped ? apart > toldAgain && !known->LiesAt(values)
                                              : apart > common::kWorthTelling || known->Lacks(other);
    if (isTold) apart_ = std::max(apart_.value_or(0), apart);
  }
  if (*use == Use::kDropped) return coordinate->Delete();
  ++run_.counts.coordinates;
  if (values == given) return S_OK;
  RETURN_IF_FAILED(common::WriteCoordinate(values, com::Variant::Null(), target));
  return coordinate->Store();
}

HRESULT KnownPointMerge::AddBeside(IKVPoint* point, const common::CoordinateValues& values) {
  com::Ref<ICoordinate> made;
  RETURN_IF_FAILED(coordinates_->NewCoordinate(run_.survey, made.Out()));
  RETURN_IF_FAILED(common::WriteCoordinate(values, com::Variant::Null(), made.As<ISurveyCoordinate>()));
  RETURN_IF_FAILED(LeaveOutOfMean(made));
  return point->AddCoordinate(made.As<IKVCoordinate>());
}

// The sketch gives it a new shape. But it passes over what can't be stored, and coordinates would be left
// that belong to nobody.
HRESULT KnownPointMerge::Store(ISurveyPoint* point) {
  RETURN_IF_FAILED(point->ManageCoordinates(run_.survey));
  RETURN_IF_FAILED(point->Store());
  return sketch_->AddObject(point);
}

HRESULT KnownPointMerge::AddToOwn(ISurveyPoint* object, const Coordinates& given) {
  const auto point = com::Query<IKVPoint>(object);
  const auto relations = com::Query<IRelsEdit>(object);
  std::optional<KnownPoint> known;
  bool changed = false;
  apart_.reset();
  if (!point || !relations) return E_UNEXPECTED;
  RETURN_IF_FAILED(RemoveRelations(relations, given));
  RETURN_IF_FAILED(Read(point, true, given, &known));
  const common::CoordinateValues before = known->place();
  for (const com::Ref<ICoordinate>& coordinate : given) {
    Use use;
    RETURN_IF_FAILED(Compare(&*known, run_.update, coordinate, &use));
    if (use == Use::kDropped) continue;
    if (use == Use::kStandsBeside) RETURN_IF_FAILED(LeaveOutOfMean(coordinate));
    if (use == Use::kJoinsInPart) RETURN_IF_FAILED(AddBeside(point, known->rest()));
    RETURN_IF_FAILED(point->AddCoordinate(coordinate.As<IKVCoordinate>()));
    changed = true;
  }
  const common::CoordinateValues& place = known->place();
  if (place.m0 != before.m0 || place.cofactors != before.cofactors) {
    common::CoordinateValues values;  // the point's form edits no second coordinate
    RETURN_IF_FAILED(common::ReadCoordinate(control_, &values));
    values.m0 = place.m0;
    values.cofactors = place.cofactors;
    RETURN_IF_FAILED(common::WriteCoordinate(values, com::Variant::Null(), control_));
    RETURN_IF_FAILED(control_.As<ICoordinate>()->Store());
    changed = true;
  }
  return changed ? Store(object) : S_OK;
}

// Computations take what their own survey has of a point: a copy of where it lies, completed with what only
// the file has. On the map nothing but its own survey completes a point.
HRESULT KnownPointMerge::AddCopy(IRelsEdit* point, const common::CoordinateValues& place,
                                 const common::CoordinateValues& file) {
  com::Ref<ICoordinate> made;
  int32_t owner = -1;
  common::CoordinateValues copy = place;
  if (!copy.easting) {
    copy.easting = file.easting;
    copy.northing = file.northing;
  }
  if (!copy.height) copy.height = file.height;
  RETURN_IF_FAILED(coordinates_->NewCoordinate(run_.survey, made.Out()));
  RETURN_IF_FAILED(common::WriteCoordinate(copy, com::Variant::Null(), made.As<ISurveyCoordinate>()));
  // Checks tell it by that from what this survey has itself.
  RETURN_IF_FAILED(com::Query<ISurveyObject>(point)->get_SurveyID(&owner));
  RETURN_IF_FAILED(made->put_Value(voskSurveyKVCoordinateProvider, com::Variant(owner)));
  RETURN_IF_FAILED(made->Store());
  return point->AddRel(made, voskSurveyKVPointRoleCurrentCoordAutomatic,
                       copy == place ? VARIANT_TRUE : VARIANT_FALSE);
}

HRESULT KnownPointMerge::AddToOther(ISurveyPoint* object, const Coordinates& given) {
  const auto point = com::Query<IKVPoint>(object);
  const auto relations = com::Query<IRelsEdit>(object);
  std::optional<KnownPoint> known;
  com::Ref<IKVCoordinate> own;
  VARIANT_BOOL isFixed = VARIANT_FALSE;
  bool changed = false;
  apart_.reset();
  if (!point || !relations) return E_UNEXPECTED;
  RETURN_IF_FAILED(Read(point, false, given, &known));
  point->GetCurrentCoordinate(run_.survey, own.Out(), &isFixed);
  for (const com::Ref<ICoordinate>& coordinate : given) {
    Use use;
    RETURN_IF_FAILED(Compare(&*known, false, coordinate, &use));
    if (use != Use::kJoins && !own && !changed) {
      RETURN_IF_FAILED(AddCopy(relations, known->place(), known->rest()));
      run_.counts.coordinates += use == Use::kDropped;
      changed = true;
    }
    if (use == Use::kDropped) continue;
    if (use == Use::kStandsBeside) RETURN_IF_FAILED(LeaveOutOfMean(coordinate));
    RETURN_IF_FAILED(point->AddCoordinate(coordinate.As<IKVCoordinate>()));
    changed = true;
  }
  return changed ? Store(object) : S_OK;
}

}  // namespace exchange
