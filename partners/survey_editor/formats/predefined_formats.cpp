/*
 * Holds the tables of categories and formats and decides which format applies in each category.
 * ChosenFormat asks three sources in turn: the user's choice in the registry, the units of the
 * data in ofData, and the first format of the table. FollowUnitsOf changes the second source and
 * ChooseFormat the first, so the next call of ChosenFormat sees either change. CreateCategory and
 * CreateFormat copy table entries into new COM objects.
 */
#include "survey_editor/formats/predefined_formats.h"

#include <cmath>
#include <utility>

#include "com/module.h"
#include "common/identifiers.h"
#include "common/registry_values.h"
#include "common/values/spatial_units.h"
#include "os/resources.h"
#include "survey_editor/formats/format_category.h"
#include "survey_editor/formats/unit_format.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {
namespace {

// These IDs are what the registry keeps as the user's choice. With another ID for a format, a
// stored choice would no longer be found and the default would apply.
constexpr GUID kMetres = "{C18B3F88-154B-4F37-B559-2AB684E46580}"_guid;
constexpr GUID kFeet = "{9DB93B71-82A6-4064-B98B-9CD79331CEE1}"_guid;
constexpr GUID kSurveyFeet = "{D9F52370-8216-43D5-B725-1F73E335D10B}"_guid;
constexpr GUID kSexagesimal = "{D888427C-255F-4F34-AB83-5DF44CD36262}"_guid;
constexpr GUID kGon = "{609DCF86-4F46-42B1-BD2E-75CD4B16A101}"_guid;
constexpr GUID kDegrees = "{E1860E9F-CE71-40D3-87E9-7DE86E91A0D8}"_guid;
constexpr GUID kCelsius = "{18B62C7D-6094-4F48-94C0-ECFFA703B861}"_guid;
constexpr GUID kFahrenheit = "{4481029A-BA68-423A-A06E-BAA1F0EA2BC4}"_guid;
constexpr GUID kHectopascal = "{51B42B15-E3B5-402B-AA40-56FEB74045BA}"_guid;
constexpr GUID kMercury = "{9B01321E-F97B-43CC-B59F-544924566446}"_guid;

std::vector<PredefinedFormat> Lengths() {
  // The number of signs is also the number of fields a value is split into, and the last number
  // gives the decimals of the last field.
  return {{kMetres, IDS_METRES, voskSurveySRLengthMeter, {u" m"}, 3},
          {kFeet, IDS_FEET, voskSurveySRLengthFoot, {u" ft"}, 3},
          {kSurveyFeet, IDS_SURVEY_FEET, voskSurveySRLengthUSSurveyFoot, {u" ftUS"}, 3}};
}

std::vector<PredefinedFormat> Angles() {
  // Sexagesimal and decimal degrees have the same unit and differ only in their fields: 12.5
  // degrees is 12, 30 and 0 in the first and stays 12.5 in the last.
  return {{kSexagesimal, IDS_SEXAGESIMAL, voskSurveySRSurveyAngleDegree, {u"°", u"'", u"''"}, 2},
          {kGon, IDS_GON, voskSurveySRSurveyAngleGon, {u" gon"}, 4},
          {kDegrees, IDS_DEGREES, voskSurveySRSurveyAngleDegree, {u"°"}, 6}};
}

// A ten-thousandth of a second is 3 mm on the ground.
std::vector<PredefinedFormat> Geographic() {
  // A second of latitude is about 31 m, so the fifth decimal of a second stands for about 0.3 mm
  // and the ninth of a degree for about 0.1 mm.
  return {{kSexagesimal, IDS_SEXAGESIMAL, voskSurveySRSurveyAngleDegree, {u"°", u"'", u"''"}, 5},
          {kDegrees, IDS_DEGREES, voskSurveySRSurveyAngleDegree, {u"°"}, 9}};
}

std::vector<PredefinedFormat> Temperatures() {
  return {{kCelsius, IDS_CELSIUS, voskSurveySRTemperatureCentigrade, {u" °C"}, 1},
          {kFahrenheit, IDS_FAHRENHEIT, voskSurveySRTemperatureFahrenheit, {u" °F"}, 1}};
}

std::vector<PredefinedFormat> Pressures() {
  return {{kHectopascal, IDS_HECTOPASCAL, voskSurveySRPressureHectopascal, {u" hPa"}, 1},
          {kMercury, IDS_MERCURY, voskSurveySRPressureMmOfMercury, {u" mmHg"}, 1}};
}

// One pair for the whole process; it stays at metres until FollowUnitsOf is called.
std::pair ofData(kMetres, kMetres);  // for lengths and for heights

// Metres for other kinds of foot, too: with the sign of a foot nobody would see that it is another one.
GUID FormatOfLength(double metres) {
  // The tolerance has to be this small: the foot, 0.3048 m, and the US survey foot, about
  // 0.3048006 m, are only some 6e-7 apart.
  const auto is = [&](double unit) { return std::abs(metres - unit) < 1e-9; };
  return is(0.3048) ? kFeet : is(1200.0 / 3937) ? kSurveyFeet : kMetres;
}

os::RegistryKey Choices() {
  return os::RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk\\Benchwise\\SurveyEditor\\Formats");
}

}  // namespace

const std::vector<FormatCategory>& FormatCategories() {
  // Built at the first call and not changed afterwards, so pointers and references to its entries
  // stay good while the program runs. Angles and directions have equal formats but separate
  // entries, and so separate choices of the user.
  static const std::vector<FormatCategory> categories = {
      {voskSurveyUOMLength, UOMCategory_Length, IDS_LENGTH, Lengths()},
      {voskSurveyUOMAngle, UOMCategory_Angle, IDS_ANGLE, Angles()},
      {voskSurveyUOMDirection, UOMCategory_Direction, IDS_DIRECTION, Angles()},
      {voskSurveyUOMTemperature, UOMCategory_Temperature, IDS_TEMPERATURE, Temperatures()},
      {voskSurveyUOMPressure, UOMCategory_Pressure, IDS_PRESSURE, Pressures()},
      {voskSurveyUOMGCSCoordinate, UOMCategory_GCSCoordinate, IDS_GEOGRAPHIC, Geographic()},
      {voskSurveyUOMPCSCoordinate, UOMCategory_PCSCoordinate, IDS_PLANE, Lengths()},
      {voskSurveyUOMHeight, UOMCategory_Height, IDS_HEIGHT, Lengths()},
  };
  return categories;
}

const FormatCategory* FindFormatCategory(const GUID& id) {
  // Point positions have no entry of their own and share that of plane coordinates, including the
  // choice stored for it.
  if (id == UOMCategory_PointPosition) return FindFormatCategory(voskSurveyUOMPCSCoordinate);
  for (const FormatCategory& category : FormatCategories()) {
    if (category.id == id) return &category;
  }
  return nullptr;
}

const FormatCategory* FindFormatCategory(voskSurveyUOMType type) {
  for (const FormatCategory& category : FormatCategories()) {
    if (category.type == type) return &category;
  }
  return nullptr;
}

const PredefinedFormat* FindFormat(const FormatCategory& category, const GUID& id) {
  for (const PredefinedFormat& format : category.formats) {
    if (format.id == id) return &format;
  }
  return nullptr;
}

const PredefinedFormat& ChosenFormat(const FormatCategory& category) {
  // An ID that this category doesn't contain is treated as no choice at all.
  const GUID id = common::RegReadGuid(Choices(), com::GuidText(category.id));
  const PredefinedFormat* format = FindFormat(category, id);
  // ofData names metres or a foot, which only the categories made by Lengths() have. With data in
  // feet and heights in metres, lengths and plane coordinates get feet and heights get metres,
  // while temperatures find nothing here and end with Celsius, the first of their table.
  if (!format)
    format = FindFormat(category, category.type == voskSurveyUOMHeight ? ofData.second : ofData.first);
  return format ? *format : category.formats.front();
}

bool FollowUnitsOf(IHostSpatialReference* data) {
  const std::pair formats(FormatOfLength(common::PlanarUnitFactor(data)),
                          FormatOfLength(common::HeightUnitFactor(data)));
  // Stores the new pair and compares the old one with it: a change from metres to feet gives true,
  // the same data again false. A choice in the registry still goes first, so true doesn't mean
  // that every format is another one.
  return std::exchange(ofData, formats) != formats;
}

HRESULT ChooseFormat(const FormatCategory& category, const PredefinedFormat& format) {
  // The format must be one of this category, or ChosenFormat will pass over it. Any failure to
  // write is reported as E_ACCESSDENIED.
  return common::RegWriteGuid(Choices(), com::GuidText(category.id), format.id) ? S_OK : E_ACCESSDENIED;
}

HRESULT CreateCategory(const FormatCategory& category, com::Ref<IUOMFormatCategory>* object) {
  com::Ref<IHostIdentifier> id;
  com::Ref<UnitFormatCategory> result;
  RETURN_IF_FAILED(common::CreateUID(category.id, &id));
  RETURN_IF_FAILED(com::Create(&result));
  RETURN_IF_FAILED(result->put_Name(com::String(os::Text(category.nameId)).get()));
  RETURN_IF_FAILED(result->putref_ID(id));
  *object = result;
  return S_OK;
}

// *object is set at the very end, so a failure on the way never hands out a half-filled format.
HRESULT CreateFormat(const FormatCategory& category, const PredefinedFormat& format,
                     com::Ref<IUOMFormat>* object) {
  com::Ref<IUnitbaseEnvironment> units;
  com::Ref<IUnitbase> unit;
  com::Ref<IUOMFormatCategory> parent;
  com::Ref<IHostIdentifier> id;
  com::Ref<UnitFormat> result;
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &units));
  RETURN_IF_FAILED(units->CreatePredefinedUnitbase(format.unit, unit.Out()));
  RETURN_IF_FAILED(CreateCategory(category, &parent));
  RETURN_IF_FAILED(common::CreateUID(format.id, &id));
  RETURN_IF_FAILED(com::Create(&result));
  RETURN_IF_FAILED(result->put_Name(com::String(os::Text(format.nameId)).get()));
  RETURN_IF_FAILED(result->putref_FormatID(id));
  RETURN_IF_FAILED(result->putref_FormatCategory(parent));
  RETURN_IF_FAILED(result->putref_Unitbase(unit));
  RETURN_IF_FAILED(result->put_FormatType(category.type));
  RETURN_IF_FAILED(result->put_Precision(format.decimals));
  // Must come before the signs: a new UnitFormat has one field and refuses a sign for any index
  // beyond its count. Setting the count also gives the added fields their factors of 60, which is
  // why the table has none.
  RETURN_IF_FAILED(result->put_SubFieldCount(static_cast<int32_t>(format.signs.size())));
  for (std::size_t i = 0; i < format.signs.size(); ++i) {
    const com::String sign(format.signs[i]);
    RETURN_IF_FAILED(result->put_SubFieldUnitAbbreviation(static_cast<int32_t>(i), sign.get()));
  }
  *object = result;
  return S_OK;
}

}  // namespace survey_editor
