// What a host application does with workspaces, in short.
#pragma once

#include <gtest/gtest.h>

#include "com/module.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "idl/host_geometry.h"
#include "idl/host_identifier.h"
#include "idl/host_workspace.h"

namespace geodb::testing {

using com::Ref;
using com::String;
using com::Variant;

#define CHECK_OK(call) ASSERT_EQ(call, S_OK)

template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

inline String FilePath(const char16_t* name = u"survey.gdb") {
  return (com::testing::CaseFolder() / name).text();
}

inline Ref<IHostWorkspace> NewWorkspace(const CLSID& factory = CLSID_HostLocalWorkspaceFactory) {
  Ref<IHostWorkspace> workspace;
  EXPECT_EQ(New<IHostWorkspaceFactory>(factory)->Create(FilePath().get(), nullptr, workspace.Out()), S_OK);
  return workspace;
}

inline Ref<IHostField> NewField(const char16_t* name, HostFieldType type, bool nullable = true,
                                int32_t length = 0) {
  const Ref<IHostFieldEdit> field = New<IHostFieldEdit>(CLSID_HostField);
  field->put_Name(String(name).get());
  field->put_Type(type);
  field->put_IsNullable(nullable ? VARIANT_TRUE : VARIANT_FALSE);
  field->put_Length(length);
  return field.As<IHostField>();
}

inline Ref<IHostFields> FieldsOf(std::initializer_list<Ref<IHostField>> list) {
  const Ref<IHostFieldsEdit> fields = New<IHostFieldsEdit>(CLSID_HostFields);
  for (const Ref<IHostField>& field : list) fields->AddField(field);
  return fields.As<IHostFields>();
}

// ID, Name, Height; with a shape type also Shape.
inline Ref<IHostTable> NewTable(IHostWorkspace* workspace, const char16_t* name, int32_t shapeType = 0,
                                const CLSID& rowClass = GUID_NULL, const char16_t* keyword = u"",
                                IHostSpatialReference* reference = nullptr) {
  const Ref<IHostFeatureWorkspace> tables = com::Query<IHostFeatureWorkspace>(workspace);
  Ref<IHostFields> fields =
      FieldsOf({NewField(u"ID", hostFieldOID), NewField(u"Name", hostFieldString, false, 50),
                NewField(u"Height", hostFieldDouble)});
  Ref<IHostIdentifier> identifier;
  if (rowClass != GUID_NULL) {
    identifier = New<IHostIdentifier>(CLSID_HostIdentifier);
    identifier->put_Value(Variant(com::GuidText(rowClass)));
  }
  Ref<IHostObjectClass> created;
  HRESULT result;
  if (shapeType) {
    const Ref<IHostField> shape = NewField(u"Shape", hostFieldGeometry);
    const Ref<IHostGeometryDefEdit> definition = New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
    definition->put_GeometryType(shapeType);
    definition->putref_SpatialReference(reference);
    shape.As<IHostFieldEdit>()->putref_GeometryDef(definition.As<IHostGeometryDef>());
    fields.As<IHostFieldsEdit>()->AddField(shape);
    result = tables->CreateFeatureClass(String(name).get(), fields, identifier, nullptr, 1,
                                        String(u"Shape").get(), String(keyword).get(), created.Out());
  } else {
    result = tables->CreateTable(String(name).get(), fields, identifier, nullptr, String(keyword).get(),
                                 created.Out());
  }
  EXPECT_EQ(result, S_OK);
  return created.As<IHostTable>();
}

inline Ref<IHostPoint> NewPoint(double x, double y) {
  const Ref<IHostPoint> point = New<IHostPoint>(CLSID_HostPoint);
  point->PutCoords(x, y);
  return point;
}

inline int32_t Add(IHostTable* table, const char16_t* name, double height = 0,
                   IHostGeometry* shape = nullptr) {
  Ref<IHostRowBuffer> buffer;
  Ref<IHostInsertCursor> cursor;
  Variant id;
  EXPECT_EQ(table->CreateRowBuffer(buffer.Out()), S_OK);
  EXPECT_EQ(buffer->put_Value(1, Variant(name)), S_OK);
  EXPECT_EQ(buffer->put_Value(2, Variant(height)), S_OK);
  if (shape) {
    EXPECT_EQ(buffer.As<IHostFeatureBuffer>()->putref_Shape(shape), S_OK);
  }
  EXPECT_EQ(com::Query<IHostTableWrite>(table)->Insert(VARIANT_FALSE, cursor.Out()), S_OK);
  EXPECT_EQ(cursor->InsertRow(buffer, id.Out()), S_OK);
  EXPECT_EQ(id.vt, VT_I4);
  return id.lVal;
}

inline Ref<IHostQueryFilter> Where(const char16_t* clause, const char16_t* subFields = u"") {
  const Ref<IHostQueryFilter> filter = New<IHostQueryFilter>(CLSID_HostQueryFilter);
  filter->put_WhereClause(String(clause).get());
  filter->put_SubFields(String(subFields).get());
  return filter;
}

inline Ref<IHostRow> RowOf(IHostTable* table, int32_t id) {
  Ref<IHostRow> row;
  EXPECT_EQ(table->GetRow(id, row.Out()), S_OK);
  return row;
}

inline std::u16string NameOf(IHostRow* row) {
  Variant name;
  EXPECT_EQ(row->get_Value(1, name.Out()), S_OK);
  return std::u16string(name.Text());
}

// The names of the rows a filter finds, "a b c".
inline std::u16string Names(IHostTable* table, IHostQueryFilter* filter = nullptr) {
  std::u16string names;
  Ref<IHostCursor> cursor;
  EXPECT_EQ(table->Search(filter, VARIANT_TRUE, cursor.Out()), S_OK);
  for (Ref<IHostRow> row; cursor && cursor->NextRow(row.Out()) == S_OK;)
    names += (names.empty() ? u"" : u" ") + NameOf(row);
  return names;
}

}  // namespace geodb::testing
