// What the catalogue knows of tables, fields, indexes and domains, as plain values.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "geodb/core/value.h"

namespace geodb {

enum class FieldType { kSmallInteger, kInteger, kSingle, kDouble, kString, kDate, kId, kGeometry, kBlob };

struct FieldInfo {
  std::string name, alias;
  FieldType type = FieldType::kInteger;
  int length = 0, precision = 0, scale = 0;
  bool nullable = true, editable = true, required = false;
  std::string domain;  // a domain of the workspace, by name
  Value defaultValue;
  bool operator==(const FieldInfo&) const = default;
};

struct GeometryInfo {
  int shapeType = 0;
  int averagePoints = 0;
  std::vector<double> grids;
  bool hasZ = false, hasM = false;
  Value reference;  // the exported spatial reference, or null
};

struct IndexInfo {
  std::string name;
  bool unique = false;
  std::vector<std::string> fields;
};

struct TableInfo {
  int64_t id = 0;  // the object-class identifier; never reused
  int64_t revision = 0;
  bool dropped = false;
  std::string name, alias;
  std::string rowClass;  // braced, or empty
  std::string keyword;
  bool direct = false;      // its rows take no part in edit sessions
  bool isPrivate = false;   // and each process has its own, kept in a temporary table of the same name
  bool registered = false;  // for versions, in a shared workspace
  std::vector<FieldInfo> fields;
  std::optional<GeometryInfo> geometry;

  int Find(std::string_view field) const;  // without case; -1
  int FindType(FieldType type) const;

  // Derived from the fields by `Complete`.
  std::string key;                   // the column that identifies rows: the object-ID field, or a hidden one
  std::vector<std::string> columns;  // a row without its key: fields in order, then the hidden extent
  std::vector<std::string> extentColumns;  // the hidden ones: two for points, four for other shapes, or none
  int idField = -1, shapeField = -1;
  std::string insertSql;  // takes the key and all columns
  void Complete();
  // Not of the key.
  int ColumnOf(int field) const { return idField >= 0 && field > idField ? field - 1 : field; }
};

struct DomainInfo {
  int id = 0;
  std::string name, description;
  FieldType type = FieldType::kInteger;
  bool range = false;
  Value minimum, maximum;                            // of a range
  std::vector<std::pair<Value, std::string>> codes;  // of a list
};

inline constexpr char kHiddenKey[] = "_id";

}  // namespace geodb
