// The fields that typed sets are made with. Converters find them by name, some by their number.
#pragma once

#include "common/packages/class_specs.h"
#include "idl/exchange_merger.h"
#include "idl/stationwork.h"
#include "idl/survey_editor.h"
#include "idl/transfercore.h"
#include "idl/unitbase.h"

namespace exchange {

// Positions in `kPointFields`, used as field numbers, so both must change together. The six
// cofactors between M0 at 4 and the date at 11 have no names here: they are reached by counting on
// from M0, as 5 to 10.
enum PointField : int32_t { kPointName, kPointX, kPointY, kPointZ, kPointM0, kPointDate = 11 };
// Positions in `kCoordinateFields`. Without a name in front, each number is one less than for
// points: M0 is 3, the cofactors are 4 to 9 and the date is 10.
enum CoordinateField : int32_t { kEasting, kNorthing, kHeight, kCoordinateM0, kCoordinateDate = 10 };

constexpr common::FieldSpec Text(std::u16string_view name, int32_t length) {
  return {.name = name, .type = hostFieldString, .size = length};
}
// Sets no unit itself; `Angle` and `Length` start from this and add one.
constexpr common::FieldSpec Number(std::u16string_view name) {
  return {.name = name, .type = hostFieldDouble, .size = 38, .scale = 20};
}
// A small integer comes back as `VT_I2`, the one type that `TypedObject::GetCode` takes a value
// from.
constexpr common::FieldSpec Code(std::u16string_view name) {
  return {.name = name, .type = hostFieldSmallInteger};
}
constexpr common::FieldSpec Date(std::u16string_view name) { return {.name = name, .type = hostFieldDate}; }
// The unit and category go into the set's schema by `AddFields`. `GetFieldUnit` reads the unit
// there again, so values in such a field have to be in gon.
constexpr common::FieldSpec Angle(std::u16string_view name) {
  common::FieldSpec field = Number(name);
  field.unit = voskSurveySRSurveyAngleGon;
  field.category = UOMCategory_Angle;
  return field;
}
// As for angles, but in metres: a length of 1500 given in millimetres has to be stored as 1.5.
constexpr common::FieldSpec Length(std::u16string_view name) {
  common::FieldSpec field = Number(name);
  field.unit = voskSurveySRLengthMeter;
  field.category = UOMCategory_Length;
  return field;
}

// The order is that of `PointField`. From M0 on it must also be M0, Qxx, Qxy, Qxz, Qyy, Qyz, Qzz
// without a gap, since `PlacedObject` counts through them.
inline constexpr common::FieldSpec kPointFields[] = {
    Text(u"Name", 32), Number(u"X"),   Number(u"Y"),   Number(u"Z"),   Number(u"M0"),  Number(u"Qxx"),
    Number(u"Qxy"),    Number(u"Qxz"), Number(u"Qyy"), Number(u"Qyz"), Number(u"Qzz"), Date(u"CreationDate")};

// The order is that of `CoordinateField`, with the same run from M0 to Qzz as for points. The
// date's field has another name here than in the points' set, which matters to whoever looks it up
// by name.
inline constexpr common::FieldSpec kCoordinateFields[] = {
    Number(u"Easting"), Number(u"Northing"), Number(u"Height"), Number(u"M0"),
    Number(u"Qxx"),     Number(u"Qxy"),      Number(u"Qxz"),    Number(u"Qyy"),
    Number(u"Qyz"),     Number(u"Qzz"),      Date(u"Date")};

// By voskSurveyTacmoMeasurementFieldID.
inline constexpr common::FieldSpec kMeasurementFields[] = {Angle(u"HzAngle"),
                                                           Angle(u"VAngle"),
                                                           Length(u"SlopeDistance"),
                                                           Length(u"RodHeight"),
                                                           Code(u"HzAngleType"),
                                                           Code(u"VAngleType"),
                                                           Angle(u"InclinationCross"),
                                                           Angle(u"InclinationLength"),
                                                           Length(u"ReflectorConstant"),
                                                           Code(u"CompensatorOn"),
                                                           Code(u"AngleCorrectionOn"),
                                                           Length(u"OffsetUp"),
                                                           Length(u"OffsetRight"),
                                                           Length(u"OffsetAlong"),
                                                           Date(u"CreationDate"),
                                                           Text(u"Remarks", 48)};

// By voskSurveyTacmoSetupFieldID.
inline constexpr common::FieldSpec kSetupFields[] = {Text(u"Name", 48), Length(u"InstrumentHeight"),
                                                     Date(u"CreationDate"), Text(u"Remarks", 255)};

// What makes one kind of set differ from another. `TypedSet` takes it as a template argument by
// reference, so each of them has to be a constant with static storage, like those below.
struct SetSpec {
  voskSurveyDataObjectType type;
  CLSID objects;
  // Only a view: the array has to outlive it, as the constants above do. Empty means that the set
  // starts without fields of its own.
  std::span<const common::FieldSpec> fields = {};
};
inline constexpr SetSpec kPoints = {voskSurveyPointObject, CLSID_KVPointData, kPointFields};
inline constexpr SetSpec kCoordinates = {voskSurveyCoordinateObject, CLSID_KVCoordinateData,
                                         kCoordinateFields};
inline constexpr SetSpec kMeasurements = {voskSurveyMeasurementObject, CLSID_KVTacmoMeasurementData,
                                          kMeasurementFields};
inline constexpr SetSpec kSetups = {voskSurveyCompositeMeasurementObject, CLSID_KVTacmoSetupData,
                                    kSetupFields};
// Codes and features have no fixed fields. `AddFields` returns at once for them, and whoever fills
// the set adds what is needed by `AddField`.
inline constexpr SetSpec kCodes = {voskSurveyOperationCodeObject, CLSID_OperationCodeData};
inline constexpr SetSpec kFeatures = {voskSurveyFeatureObject, CLSID_SurveyFeatureData};

}  // namespace exchange
