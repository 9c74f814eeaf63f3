/*
 * Creates the data objects of an import, fills their fields and links them to their parents. Open
 * has to succeed before the Add methods run, because they create their objects in the four sets
 * that it puts into the container. Points come first, then setups on them and sights from there,
 * as each method takes the objects that it links to. A failed step returns at once and doesn't
 * remove what was created before it. AddCodeSet stands apart and only prepares a set for its
 * caller.
 */
#include "common/field_files/survey_sets.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/field_files/merge.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/host_fields.h"
#include "idl/stationwork.h"

namespace common {
namespace {

// Fields of point and coordinate sets, in the order that idl/exchange_merger.h tells.
enum : int32_t { kName = 0, kPointDate = 11, kEasting = 0 };

// A missing value isn't written at all, so the field stays as the new object had it. A value of 0
// is written, unlike a date of 0, which PutDate takes for none.
HRESULT Put(IDXDataObject* object, int32_t field, std::optional<double> value) {
  return value ? object->put_Value(field, com::Variant(*value)) : S_OK;
}
HRESULT PutDate(IDXDataObject* object, int32_t field, DATE date) {
  return date != 0 ? object->put_Value(field, com::Variant(date)) : S_OK;
}

HRESULT AddCodeField(std::u16string_view name, HostFieldType type, IDXDataObjectSet* set) {
  com::Ref<IHostFieldEdit> field;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &field));
  RETURN_IF_FAILED(field->put_Name(com::String(name).get()));
  RETURN_IF_FAILED(field->put_Type(type));
  RETURN_IF_FAILED(field->put_IsNullable(VARIANT_TRUE));
  // Only texts get a length; a date field goes without.
  if (type == hostFieldString) RETURN_IF_FAILED(field->put_Length(50));
  return set->AddField(field.As<IHostField>(), nullptr);
}

}  // namespace

// The sets enter the container in this order: sights, points, coordinates, setups. If one fails,
// those before it are in the container already.
HRESULT SurveySets::Open(ISurvey* survey, IDataObjectContainer* container, const FieldFileLog& log) {
  RETURN_IF_FAILED(AddTypedSet(CLSID_KVTacmoMeasurementDataSet, u"KVTacmoMeasurementDataSet", survey,
                               container, log, &sights_));
  RETURN_IF_FAILED(AddTypedSet(CLSID_KVPointDataSet, u"KVPointDataSet", survey, container, log, &points_));
  RETURN_IF_FAILED(
      AddTypedSet(CLSID_KVCoordinateDataSet, u"KVCoordinateDataSet", survey, container, log, &coordinates_));
  return AddTypedSet(CLSID_KVTacmoSetupDataSet, u"KVTacmoSetupDataSet", survey, container, log, &setups_);
}

// The caller gets the object in `point` to link coordinates, setups and sights to it. It is set
// even if writing the name or date fails afterwards.
HRESULT SurveySets::AddPoint(std::u16string_view name, DATE date, com::Ref<IDXDataObject>* point) {
  RETURN_IF_FAILED(points_->CreateObject(point->Out()));
  RETURN_IF_FAILED((*point)->put_Value(kName, com::Variant(name)));
  return PutDate(*point, kPointDate, date);
}

HRESULT SurveySets::AddCoordinate(IDXDataObject* point, const Position& position, bool ofStation) {
  com::Ref<IDXDataObject> coordinate;
  RETURN_IF_FAILED(coordinates_->CreateObject(coordinate.Out()));
  RETURN_IF_FAILED(Put(coordinate, kEasting, position.x));
  RETURN_IF_FAILED(Put(coordinate, kEasting + 1, position.y));
  RETURN_IF_FAILED(Put(coordinate, kEasting + 2, position.z));
  // The object exists by now, since it was created before the check. Without a parent it stays in
  // the set as a record that no point claims.
  if (position.IsEmpty()) return S_OK;
  // The coordinate of a station has the point as its parent twice: with 1, as AddSetup and
  // AddSight link their station, and with -1 like other coordinates.
  if (ofStation) RETURN_IF_FAILED(coordinate->AddParentObject(point, 1));
  return coordinate->AddParentObject(point, -1);
}

HRESULT SurveySets::AddSetup(IDXDataObject* station, std::optional<double> instrumentHeight, DATE date,
                             com::Ref<IDXDataObject>* setup) {
  // `setup` is filled here for the sights that follow. The height may be missing; the station may
  // not, as it is linked without a check.
  RETURN_IF_FAILED(setups_->CreateObject(setup->Out()));
  RETURN_IF_FAILED(Put(*setup, voskSurveyTacmoSetupInstrumentHeight, instrumentHeight));
  RETURN_IF_FAILED(PutDate(*setup, voskSurveyTacmoSetupDate, date));
  return (*setup)->AddParentObject(station, 1);
}

HRESULT SurveySets::AddSight(IDXDataObject* target, IDXDataObject* setup, IDXDataObject* station,
                             const SightValues& values, DATE date) {
  com::Ref<IDXDataObject> sight;
  RETURN_IF_FAILED(sights_->CreateObject(sight.Out()));
  RETURN_IF_FAILED(Put(sight, voskSurveyTacmoMeasurementHzAngle, values.direction));
  RETURN_IF_FAILED(Put(sight, voskSurveyTacmoMeasurementVAngle, values.zenith));
  // The type says how to read the vertical angle, so it is written only when there is one.
  if (values.zenith) {
    RETURN_IF_FAILED(sight->put_Value(voskSurveyTacmoMeasurementVAngleType,
                                      com::Variant(static_cast<int16_t>(voskSurveyVAngleZenith))));
  }
  RETURN_IF_FAILED(Put(sight, voskSurveyTacmoMeasurementSlopeDistance, values.slopeDistance));
  RETURN_IF_FAILED(Put(sight, voskSurveyTacmoMeasurementRodHeight, values.rodHeight));
  RETURN_IF_FAILED(PutDate(sight, voskSurveyTacmoMeasurementDate, date));
  if (!values.remark.empty()) {
    RETURN_IF_FAILED(sight->put_Value(voskSurveyTacmoMeasurementComment, com::Variant(values.remark)));
  }
  // The target is needed in each sight, while setup and station are linked only if they are known.
  // Target and setup are linked with 2, the station with 1.
  RETURN_IF_FAILED(sight->AddParentObject(target, 2));
  if (setup) RETURN_IF_FAILED(sight->AddParentObject(setup, 2));
  return station ? sight->AddParentObject(station, 1) : S_OK;
}

HRESULT AddCodeSet(IDataObjectContainer* container, std::u16string_view code, bool dated,
                   com::Ref<IDXDataObjectSet>* set) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_OperationCodeDataSet, set));
  RETURN_IF_FAILED((*set)->put_Name(com::String(code).get()));
  // The order of these calls is the order of the fields: with a date "Info1" stands second,
  // without one first. Whoever writes records by index has to count the same way.
  if (dated) RETURN_IF_FAILED(AddCodeField(u"Date", hostFieldDate, *set));
  // The counter is a character, so it is appended as it stands and gives "Info1" to "Info8".
  for (char16_t number = u'1'; number <= u'8'; ++number) {
    RETURN_IF_FAILED(AddCodeField(std::u16string(u"Info") + number, hostFieldString, *set));
  }
  // The set is added once its fields are complete; if one of them fails, the container doesn't get
  // it.
  return container->AddObjectSet(*set);
}

}  // namespace common
