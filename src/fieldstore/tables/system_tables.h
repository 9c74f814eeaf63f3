// The tables of the survey database in a workspace.
//
//   SDB_SurveyDatasets   once in a workspace
//   SDB_12_Surveys       once for each dataset, here that with ID 12
//   SDB_12__Points       the objects of the survey class "Points"
//
// On a server the prefix has the database and the owner in front. Tables and fields are addressed by their
// position everywhere.
#pragma once

#include <span>
#include <string_view>

#include "idl/fieldstore.h"
#include "idl/host_geometry.h"

namespace fieldstore {

namespace table {
enum : int32_t {
  SurveyDatasets,
  SurveyClasses,
  SCConn,
  FCConn,
  ScalarRefs,
  FieldSpecs,
  ReleaseInfo,
  IDSetDefs,
  IDSetIDs,
  UniqueIDs,
  TimeTags,
  SPID,
  CompSeq,
  CompSeqPoints,
  CompSeqComputations,
  SurveyFolders,
  Surveys,
  SurveyExtensions,
  SM2SP,
  CM2SP,
  CM2SM,
  CO2SP,
  CO2SM,
  CO2CM,
  SP2CR,
  Count,
  None = Count,
};
}  // namespace table

// Positions of the fields. Those of Surveys and SurveyFolders are voskSurveySF... and voskSurveyFolderSF...
namespace SurveyDatasetsField {
enum : int32_t {
  ID,
  Major,
  Minor,
  Bugfix,
  Name,
  DBName,
  Owner,
  MinX,
  MaxX,
  MinY,
  MaxY,
  MinZ,
  MaxZ,
  SpatialRef,
  DataValue
};
}
namespace SurveyClassesField {
enum : int32_t { ID, SDID, Name, DBName, Owner, SOType, ObjCLSID, ExtCLSID, ModelID, DataValue };
}
namespace SCConnField {
enum : int32_t { SDID, OrigID, DestID, RoleDomain };
}
namespace FCConnField {
enum : int32_t { SDID, FCID };
}
namespace ScalarRefsField {
enum : int32_t { RID, SRText };
}
namespace FieldSpecsField {
enum : int32_t { ID, SchemaID, FieldName, RID, UOMCatID };
}
namespace ReleaseInfoField {
enum : int32_t { Major, Minor, Bugfix };
}
// UniqueIDs, TimeTags, IDSetDefs: the object ID of a new row is the next value.
namespace CounterField {
enum : int32_t { ObjectID, DMI };
}
namespace IDSetIDsField {
enum : int32_t { SetID, ID };
}
namespace SPIDField {
enum : int32_t { RowIdent, UniqueID, ClassID, ObjectID };
}
namespace CompSeqField {
enum : int32_t { CompCID, CompOID, PointCID, PointOID, CompType };
}
namespace CompSeqPointsField {
enum : int32_t { PointCID, PointOID, Occur };
}
namespace CompSeqComputationsField {
enum : int32_t { CompCID, CompOID };
}
namespace SurveyExtensionsField {
enum : int32_t { ObjectID, Name, ExtCLSID };
}
// Relation tables; SurveyID is missing where a measurement owns.
namespace RelationField {
enum : int32_t { ObjectID, CompOID, CompCID, PartOID, PartCID, PartRole, PartActive, SurveyID };
}

struct FieldSpec {
  std::u16string_view name;
  HostFieldType type;
  int32_t width = 0;  // length of a text, precision of a double
  int32_t scale = 0;
  bool nullable = false;
  HostGeometryType geometry = hostGeometryNull;
  int alias = 0;  // a text of the resources; fields that have one are the published system fields

  constexpr bool published() const { return alias != 0; }
  constexpr FieldSpec Nullable() const;
  constexpr FieldSpec Published(int aliasText) const;
};

struct IndexSpec {
  std::u16string_view suffix;  // of its name
  std::initializer_list<int8_t> fields;
  bool unique = false;
};

enum TableScope : uint32_t {
  kWorkspaceWide = 1,
  kDictionary = 2,  // else private to the dataset
  // No part of edit sessions: counters, since undo would hand out numbers again, and what describes tables,
  // which come and go at once.
  kDirect = 4,
  kPrivate = 8,  // work tables: each process has rows of its own
};

struct TableSpec {
  std::u16string_view name;
  uint32_t scope;
  const CLSID* rowClass;  // null: the host's own rows
  std::span<const FieldSpec> fields;
  std::span<const IndexSpec> indexes = {};
};

inline constexpr std::u16string_view kSystemPrefix = u"SDB_";

// `Table` is valid: below table::Count, a type from 0 to 4.
const TableSpec& SystemTable(int32_t Table);
const TableSpec& ObjectTable(voskSurveyObjectType Type);
inline bool IsFeatureType(voskSurveyObjectType type) { return type <= voskSurveySOCompositeMeasurement; }

inline std::u16string_view SystemTableFieldName(int32_t Table, int32_t Field) {
  return SystemTable(Table).fields[Field].name;
}
bool HasSystemPrefix(std::u16string_view fieldName);  // in any case of letters

// ---- relations
// A relation table is read in two directions: list 8 has the points of computations, list 9 the computations
// of points.

inline constexpr int32_t kRelationLists = 14;

struct RelationListSpec {
  int32_t table;
  voskSurveyObjectType owner, part;
  bool fromOwner;  // the list of an owner's parts; else that of a part's owners

  constexpr voskSurveyObjectType source() const { return fromOwner ? owner : part; }
  constexpr voskSurveyObjectType target() const { return fromOwner ? part : owner; }
};
const RelationListSpec& RelationListOf(int32_t List);
// -1: objects of these types aren't related.
int32_t FindRelationList(voskSurveyObjectType source, voskSurveyObjectType target);
// table::None: the same. In either order.
int32_t RelationTableFor(voskSurveyObjectType a, voskSurveyObjectType b);
constexpr int32_t RelationListBit(int32_t List) { return 1 << List; }
inline bool HasSurveyIDField(int32_t RelationTable) {
  return SystemTable(RelationTable).fields.size() > static_cast<std::size_t>(RelationField::SurveyID);
}

}  // namespace fieldstore
