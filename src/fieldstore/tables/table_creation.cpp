/*
 * Makes and opens the tables of a workspace from their TableSpec descriptions. Creation collects
 * fields in a fixed order, the spec's own and then the caller's, and only then works out the
 * storage keyword, which depends on what was collected. The host then makes the table, or a
 * feature class for types with shapes. System tables get their indexes afterwards, from positions
 * in that same field list. A failure to make a field, table or index goes straight back to the
 * caller as an HRESULT.
 */
#include "fieldstore/tables/table_creation.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "com/module.h"
#include "common/identifiers.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"
#include "os/resources.h"

namespace fieldstore {

namespace {

// Stand in for what a caller's double field leaves at zero, see CompleteDouble.
constexpr int32_t kDoublePrecision = 38, kDoubleScale = 20;

// Fields and keyword of a table to be made.
class TableFields {
 public:
  // Has to run before the other methods, because it makes the collection that they add to and
  // read. The spec's fields go in first and in the spec's order, so a position in the spec is also
  // a position in the finished list. AddIndexes relies on that.
  HRESULT Begin(const TableSpec& spec, IHostGeometryDef* geometryDef) {
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &fields_));
    for (const FieldSpec& field : spec.fields) RETURN_IF_FAILED(Add(field, geometryDef));
    return S_OK;
  }

  // Appends to what Begin collected, so the positions of the system's fields don't move. A null
  // `fields` leaves the count at 0 and adds nothing. One bad field fails the whole call, and the
  // host hasn't been asked for a table by then.
  HRESULT AddCallerFields(IHostFields* fields) {
    int32_t count = 0;
    if (fields) RETURN_IF_FAILED(fields->get_FieldCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostField> field;
      RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
      // Asked of every field, not just of doubles, so a field without the edit interface is
      // refused even if nothing in it needs completing.
      const com::Ref<IHostFieldEdit> edit = field.As<IHostFieldEdit>();
      if (!edit) return E_UNEXPECTED;
      com::String name;
      HostFieldType type;
      RETURN_IF_FAILED(field->get_Name(name.Out()));
      RETURN_IF_FAILED(field->get_Type(&type));
      if (HasSystemPrefix(name)) return E_INVALIDARG;
      if (type == hostFieldBlob) ++blobs_;
      // Writes into the caller's own field object, so the caller sees the completed values too.
      if (type == hostFieldDouble) RETURN_IF_FAILED(CompleteDouble(field, edit));
      RETURN_IF_FAILED(fields_->AddField(field));
    }
    return S_OK;
  }

  com::Ref<IHostFields> get() const { return fields_.As<IHostFields>(); }

  // Joins the caller's keyword and the extra words with commas, without a leading one if the
  // caller gave none. With "A", two blobs and kDirect the result is "A,SURVEY_MULTI_BINARY,"
  // followed by hostKeywordDirect.
  std::u16string Keyword(std::u16string_view keyword, uint32_t scope) const {
    std::u16string words(keyword);
    auto add = [&](std::u16string_view word) { words.append(words.empty() ? u"" : u",").append(word); };
    // The count covers blobs of the spec and of the caller alike, so the keyword is right only
    // after both have been added.
    if (blobs_ > 1) add(u"SURVEY_MULTI_BINARY");
    if (scope & kDirect) add(hostKeywordDirect);
    if (scope & kPrivate) add(hostKeywordPrivate);
    return words;
  }

 private:
  HRESULT Add(const FieldSpec& spec, IHostGeometryDef* geometryDef) {
    com::Ref<IHostFieldEdit> field;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &field));
    RETURN_IF_FAILED(field->put_Name(com::String(spec.name).get()));
    // Only published fields load a text from the resources. Without a text the alias isn't set at
    // all.
    const std::u16string alias = spec.published() ? os::Text(spec.alias) : u"";
    if (!alias.empty()) RETURN_IF_FAILED(field->put_AliasName(com::String(alias).get()));
    RETURN_IF_FAILED(field->put_Type(spec.type));
    RETURN_IF_FAILED(field->put_IsNullable(spec.nullable ? VARIANT_TRUE : VARIANT_FALSE));
    RETURN_IF_FAILED(field->put_Length(spec.width));
    RETURN_IF_FAILED(field->put_Required(VARIANT_TRUE));
    // Doubles have no precision of their own in the spec: the width serves as length and as
    // precision.
    if (spec.type == hostFieldDouble) {
      RETURN_IF_FAILED(field->put_Scale(spec.scale));
      RETURN_IF_FAILED(field->put_Precision(spec.width));
    }
    if (spec.type == hostFieldGeometry) RETURN_IF_FAILED(field->putref_GeometryDef(geometryDef));
    if (spec.type == hostFieldBlob) ++blobs_;
    return fields_->AddField(field.As<IHostField>());
  }

  // Some callers give scale and precision in the wrong order, or none.
  static HRESULT CompleteDouble(IHostField* field, IHostFieldEdit* edit) {
    // A scale of 15 with a precision of 6 is swapped to scale 6, precision 15. If both are 0
    // nothing is swapped and the defaults give scale 20, precision 38.
    int32_t scale = 0, precision = 0;
    RETURN_IF_FAILED(field->get_Scale(&scale));
    RETURN_IF_FAILED(field->get_Precision(&precision));
    if (scale > precision) std::swap(scale, precision);
    RETURN_IF_FAILED(edit->put_Scale(scale > 0 ? scale : kDoubleScale));
    return edit->put_Precision(precision > 0 ? precision : kDoublePrecision);
  }

  com::Ref<IHostFieldsEdit> fields_;
  int blobs_ = 0;
};

// Without a row class it succeeds and leaves `identifier` as it was. Both callers start with a
// null one and hand that to the host.
HRESULT RowClassIdentifier(const TableSpec& spec, com::Ref<IHostIdentifier>* identifier) {
  return spec.rowClass ? common::CreateUID(*spec.rowClass, identifier) : S_OK;
}

// Needs the finished table, and in `fields` the list it was made from, since the specs name index
// fields by position.
HRESULT AddIndexes(IHostWorkspace* workspace, std::u16string_view prefix, const TableSpec& spec,
                   IHostFields* fields, IHostObjectClass* created) {
  for (const IndexSpec& index : spec.indexes) {
    com::Ref<IHostFieldsEdit> indexFields;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &indexFields));
    for (const int8_t position : index.fields) {
      com::Ref<IHostField> field;
      RETURN_IF_FAILED(fields->get_Field(position, field.Out()));
      RETURN_IF_FAILED(indexFields->AddField(field));
    }
    com::Ref<IHostIndexEdit> edit;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostIndex, &edit));
    // The index name must not carry the database and owner that a server's prefix has. From
    // "db.owner.SDB_" only "SDB_" is kept, and the suffix follows it. As the table's name isn't
    // added, the suffix has to tell the indexes under one prefix apart.
    const std::u16string name =
        ParseQualifiedTableName(workspace, prefix, false).name + std::u16string(index.suffix);
    RETURN_IF_FAILED(edit->put_Name(com::String(name).get()));
    RETURN_IF_FAILED(edit->put_IsUnique(index.unique ? VARIANT_TRUE : VARIANT_FALSE));
    RETURN_IF_FAILED(edit->putref_Fields(indexFields.As<IHostFields>()));
    RETURN_IF_FAILED(created->AddIndex(edit.As<IHostIndex>()));
  }
  return S_OK;
}

// Grids of the shapes' index: those of the template that suit the width of the domain, else one of a 25th.
std::vector<double> Grids(IHostSpatialReference* spatialReference, IHostGeometryDef* geometryTemplate) {
  double xMin, xMax, yMin, yMax;
  // Without a usable domain there are no grids, and CreateGeometryDef then sets none. The NaN test
  // matters because every comparison below would be false for such a width, and the fallback would
  // yield a NaN grid.
  if (!spatialReference || FAILED(spatialReference->GetDomain(&xMin, &xMax, &yMin, &yMax)) ||
      std::isnan(xMax - xMin))
    return {};
  std::vector<double> grids;
  int32_t count = 0;
  if (geometryTemplate) geometryTemplate->get_GridCount(&count);
  // For a domain 1000 wide, template grids of 100 and 5000 leave only 100. If none is left, or
  // there is no template, the single grid is 1000 / 25 = 40.
  for (int32_t i = 0; i < count; ++i) {
    double size = 0;
    if (SUCCEEDED(geometryTemplate->get_GridSize(i, &size)) && size < xMax - xMin) grids.push_back(size);
  }
  if (grids.empty()) grids.push_back((xMax - xMin) / 25);
  return grids;
}

// The template's geometry type, average point count and Z flag win over `shapeType` and the
// defaults here. `geometryDef` is set only on success.
HRESULT CreateGeometryDef(const ClassTableDefinition& definition, HostGeometryType shapeType,
                          com::Ref<IHostGeometryDef>* geometryDef) {
  com::Ref<IHostGeometryDefEdit> edit;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostGeometryDef, &edit));
  int32_t type = shapeType, points = 2;
  VARIANT_BOOL hasZ = VARIANT_FALSE;
  if (IHostGeometryDef* given = definition.geometryTemplate) {
    RETURN_IF_FAILED(given->get_GeometryType(&type));
    RETURN_IF_FAILED(given->get_AvgNumPoints(&points));
    RETURN_IF_FAILED(given->get_HasZ(&hasZ));
  }
  // Plain points without a template keep the host's own average. Other shapes get 2, or what the
  // template says.
  if (definition.geometryTemplate || shapeType != hostGeometryPoint)
    RETURN_IF_FAILED(edit->put_AvgNumPoints(points));
  RETURN_IF_FAILED(edit->put_GeometryType(type));
  const std::vector<double> grids = Grids(definition.spatialReference, definition.geometryTemplate);
  if (!grids.empty()) RETURN_IF_FAILED(edit->put_GridCount(static_cast<int32_t>(grids.size())));
  for (std::size_t i = 0; i < grids.size(); ++i)
    RETURN_IF_FAILED(edit->put_GridSize(static_cast<int32_t>(i), grids[i]));
  RETURN_IF_FAILED(edit->put_HasZ(hasZ));
  // Measures are switched off even if the template has them, and the spatial reference is that of
  // the definition, not the template's.
  RETURN_IF_FAILED(edit->put_HasM(VARIANT_FALSE));
  RETURN_IF_FAILED(edit->putref_SpatialReference(definition.spatialReference));
  *geometryDef = edit.As<IHostGeometryDef>();
  return S_OK;
}

}  // namespace

// Fields first, then the row class, then the table, then its indexes: each step uses the results
// of those before it. `hostTable` is set only after the indexes have been added.
HRESULT CreateSystemTable(IHostWorkspace* workspace, std::u16string_view prefix, int32_t Table,
                          IHostFields* fields, std::u16string_view keyword, com::Ref<IHostTable>* hostTable) {
  const com::Ref<IHostFeatureWorkspace> tables = com::Query<IHostFeatureWorkspace>(workspace);
  if (!tables) return E_UNEXPECTED;
  const TableSpec& spec = SystemTable(Table);
  TableFields all;
  RETURN_IF_FAILED(all.Begin(spec, nullptr));
  RETURN_IF_FAILED(all.AddCallerFields(fields));
  com::Ref<IHostIdentifier> rowClass;
  RETURN_IF_FAILED(RowClassIdentifier(spec, &rowClass));
  const com::String name(std::u16string(prefix).append(spec.name));
  com::Ref<IHostObjectClass> created;
  // The keyword is worked out here because AddCallerFields has to have counted the caller's blobs.
  RETURN_IF_FAILED(tables->CreateTable(name.get(), all.get(), rowClass, nullptr,
                                       com::String(all.Keyword(keyword, spec.scope)).get(), created.Out()));
  RETURN_IF_FAILED(AddIndexes(workspace, prefix, spec, all.get(), created));
  *hostTable = created.As<IHostTable>();
  return *hostTable ? S_OK : E_NOINTERFACE;
}

HRESULT OpenSystemTable(IHostWorkspace* workspace, std::u16string_view prefix, int32_t Table,
                        com::Ref<IHostTable>* hostTable) {
  const com::Ref<IHostFeatureWorkspace> tables = com::Query<IHostFeatureWorkspace>(workspace);
  if (!tables) return E_UNEXPECTED;
  const com::String name(std::u16string(prefix).append(SystemTable(Table).name));
  const HRESULT result = tables->OpenTable(name.get(), hostTable->Out());
  // Gives callers one code for a table that isn't there. Other failures pass unchanged, so they
  // can't be mistaken for absence.
  return result == HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND) ? E_SDB_TABLENOTEXISTING : result;
}

// "Demo" and "Points" give "Demo_Points". Creating and opening both build the name here, so they
// can't drift apart.
std::u16string SurveyClassTableName(std::u16string_view datasetPrefix, std::u16string_view name) {
  return std::u16string(datasetPrefix).append(u"_").append(name);
}

HRESULT CreateSurveyClassTable(IHostWorkspace* workspace, std::u16string_view datasetPrefix,
                               const ClassTableDefinition& definition, com::Ref<IHostTable>* hostTable,
                               com::Ref<IHostGeometryDef>* geometryDef) {
  // Cleared first, so that types without shapes and early failures leave the caller with null
  // rather than an old definition.
  geometryDef->Reset();
  const com::Ref<IHostFeatureWorkspace> tables = com::Query<IHostFeatureWorkspace>(workspace);
  if (!tables) return E_UNEXPECTED;
  const TableSpec& spec = ObjectTable(definition.type);
  const bool features = IsFeatureType(definition.type);
  com::Ref<IHostGeometryDef> shapes;
  // The spec of every feature type must have its shape field at position 3. That entry supplies
  // the default geometry here and the name of the shape field for CreateFeatureClass below.
  if (features) RETURN_IF_FAILED(CreateGeometryDef(definition, spec.fields[3].geometry, &shapes));
  TableFields all;
  RETURN_IF_FAILED(all.Begin(spec, shapes));
  RETURN_IF_FAILED(all.AddCallerFields(definition.fields));
  com::Ref<IHostIdentifier> rowClass;
  RETURN_IF_FAILED(RowClassIdentifier(spec, &rowClass));
  const com::String name(SurveyClassTableName(datasetPrefix, definition.name));
  const com::String keyword(all.Keyword(definition.keyword, spec.scope));
  com::Ref<IHostObjectClass> created;
  if (features) {
    RETURN_IF_FAILED(tables->CreateFeatureClass(name.get(), all.get(), rowClass, nullptr, 1,
                                                com::String(spec.fields[3].name).get(), keyword.get(),
                                                created.Out()));
  } else {
    RETURN_IF_FAILED(
        tables->CreateTable(name.get(), all.get(), rowClass, nullptr, keyword.get(), created.Out()));
  }
  // The alias is a nicety: a class without the edit interface, or a failure to set it, doesn't
  // fail the creation.
  if (const com::Ref<IHostClassSchemaEdit> edit = created.As<IHostClassSchemaEdit>())
    edit->PutAliasName(name.get());
  *hostTable = created.As<IHostTable>();
  *geometryDef = std::move(shapes);
  return *hostTable ? S_OK : E_NOINTERFACE;
}

HRESULT OpenSurveyClassTable(IHostWorkspace* workspace, std::u16string_view datasetPrefix,
                             voskSurveyObjectType type, std::u16string_view name,
                             com::Ref<IHostTable>* hostTable) {
  const com::Ref<IHostFeatureWorkspace> tables = com::Query<IHostFeatureWorkspace>(workspace);
  if (!tables) return E_UNEXPECTED;
  const com::String full(SurveyClassTableName(datasetPrefix, name));
  // Mirrors the choice in CreateSurveyClassTable: feature types open as feature classes and are
  // then asked for their table interface. Unlike OpenSystemTable, a missing table comes back with
  // the host's own code.
  if (!IsFeatureType(type)) return tables->OpenTable(full.get(), hostTable->Out());
  com::Ref<IHostFeatureClass> features;
  RETURN_IF_FAILED(tables->OpenFeatureClass(full.get(), features.Out()));
  *hostTable = features.As<IHostTable>();
  return *hostTable ? S_OK : E_NOINTERFACE;
}

}  // namespace fieldstore
