// What a package brings to survey datasets, as constant tables: fields, domains, classes, models. Texts are
// numbers of strings of the calling deliverable.
//
//   inline constexpr common::FieldSpec kPointFields[] = {
//       {.name = u"Name", .type = hostFieldString, .size = 32, .nullable = false, .alias = IDS_NAME},
//       {.name = u"X", .type = hostFieldDouble, .size = 38, .scale = 20, .alias = IDS_EASTING,
//        .unit = voskSurveySRLengthMeter, .category = UOMCategory_PointPosition},
//   };
//   inline constexpr common::ClassSpec kPointClass = {
//       .name = u"Point", .type = voskSurveySOSurveyPoint, .object = CLSID_KVPoint,
//       .extension = CLSID_KVPointClass, .category = IDS_POINT, .fields = kPointFields};
//
// and in the table of the library's classes (module.cpp):
//
//   com::Class<common::ClassExtension<kPointClass>>(CLSID_KVPointClass, u"..."),
//   com::Class<common::PackageModel<kPointModel>>(CLSID_PointModel, u"..."),
#pragma once

#include <span>
#include <string_view>

#include "idl/fieldstore.h"

namespace common {

struct CodeSpec {
  int16_t value;
  int name;
};

struct DomainSpec {
  std::u16string_view name;
  int description;
  std::span<const CodeSpec> codes;
};

struct FieldSpec {
  std::u16string_view name;
  HostFieldType type;
  int32_t size = 0;  // length of a text, precision of a number
  int32_t scale = 0;
  bool nullable = true;
  int alias = 0;
  const DomainSpec* domain = nullptr;
  int32_t unit = -1;  // voskSurveyUnitbaseFactoryCodes
  GUID category = GUID_NULL;
};

// A unique index over system fields of the class's type, then its own fields.
struct IndexSpec {
  std::u16string_view name;
  std::span<const int32_t> systemFields;
  std::span<const int32_t> fields;
};

// A class that objects may be related to, and the roles of its objects.
struct PartnerSpec {
  CLSID object, extension;
  std::span<const CodeSpec> roles = {};
};

constexpr uint32_t TypeBit(voskSurveyObjectType type) { return 1u << type; }
inline constexpr uint32_t kAllTypes = ~0u;

struct ClassSpec {
  std::u16string_view name;
  voskSurveyObjectType type;
  CLSID object, extension;
  int category;
  std::span<const FieldSpec> fields = {};
  std::span<const IndexSpec> indexes = {};
  std::span<const PartnerSpec> partners = {};
  uint32_t partnersOnly = 0;  // types of which only partners may be related
  bool tellsRelations = true;
  bool hasLines = false;
};

struct ModelSpec {
  CLSID id;
  int name, description;
  std::span<const ClassSpec* const> classes;
  CATID moreClasses;  // of others, who register them in this category
  std::span<const CLSID> parents = {};
  std::span<const CLSID> extensions = {};
  std::span<const FieldSpec> surveyFields = {};
};

}  // namespace common
