// A workspace with survey datasets, as a host and its packages use them.
#pragma once

#include <filesystem>

#include "com/errors.h"
#include "common/identifiers.h"
#include "fieldstore/internal.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"
#include "geodb/testing/workspace.h"

using namespace fieldstore;

namespace survey_testing {

using namespace geodb::testing;

// Finds the extension by its class identifier. The dataset helpers below all reach the workspace
// through it.
inline Ref<ISurveyDatasetExtension> ExtensionOf(IHostWorkspace* workspace) {
  Ref<IHostIdentifier> clsid;
  Ref<IUnknown> extension;
  EXPECT_EQ(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid), S_OK);
  EXPECT_EQ(com::Query<IHostWorkspaceExtensions>(workspace)->FindExtension(clsid, extension.Out()), S_OK);
  return extension.As<ISurveyDatasetExtension>();
}

// The case's workspace, which nobody has open.
inline Ref<IHostWorkspace> OpenReadOnly() {
  Ref<IHostWorkspace> workspace;
  const String file = FilePath();
  // Must come before Open, so that the host already meets a file it can't write. It replaces the
  // whole permission set, and nothing here restores it.
  std::filesystem::permissions(file.str(), std::filesystem::perms::owner_read);
  EXPECT_EQ(
      New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)->Open(file.get(), nullptr, workspace.Out()),
      S_OK);
  return workspace;
}

// With the tables that its administrator makes.
inline Ref<IHostWorkspace> NewServerWorkspace() {
  const Ref<IHostWorkspace> workspace = NewWorkspace(CLSID_HostServerWorkspaceFactory);
  for (int32_t i = 0; i < table::Count; ++i) {
    Ref<IHostTable> made;
    // Only the workspace-wide tables are made in advance. The rest are left out, so cases see what
    // a fresh server offers.
    if (SystemTable(i).scope & kWorkspaceWide) {
      EXPECT_EQ(CreateSystemTable(workspace, GetSystemTablePrefix(workspace), i, nullptr, {}, &made), S_OK);
    }
  }
  return workspace;
}

// The domain is 1000 wide, so Grids in table_creation.cpp settles on a single grid of 1000 / 25 =
// 40 unless a template has one that fits.
inline Ref<IHostSpatialReference> NewReference() {
  const Ref<IHostSpatialReference> reference = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  reference->SetDomain(0, 1000, 0, 1000);
  return reference;
}

// A square from the origin. The default covers exactly the domain of NewReference.
inline Ref<IHostEnvelope> NewExtent(double max = 1000) {
  const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  extent->PutCoords(0, 0, max, max);
  return extent;
}

// A failure is reported by the expectation but doesn't stop the case, which then goes on with a
// null dataset.
inline Ref<ISurveyDataset> NewDataset(IHostWorkspace* workspace, const char16_t* name = u"Demo",
                                      IHostFields* surveyFields = nullptr) {
  Ref<ISurveyDataset> dataset;
  EXPECT_EQ(ExtensionOf(workspace)->CreateSurveyDataset(String(name).get(), NewReference(), NewExtent(),
                                                        surveyFields, nullptr, dataset.Out()),
            S_OK);
  return dataset;
}

// The default name matches NewDataset's, so a case can create a dataset and open it again without
// naming it.
inline Ref<ISurveyDataset> OpenDataset(IHostWorkspace* workspace, const char16_t* name = u"Demo") {
  Ref<ISurveyDataset> dataset;
  EXPECT_EQ(ExtensionOf(workspace)->OpenSurveyDataset(String(name).get(), dataset.Out()), S_OK);
  return dataset;
}

// A `shapeType` of 0 passes no geometry template at all. Any other value passes one that has just
// its geometry type set.
inline Ref<ISurveyClass> NewClass(ISurveyDataset* dataset, const char16_t* name, voskSurveyObjectType type,
                                  IHostFields* fields = nullptr, int32_t shapeType = hostGeometryNull) {
  const Ref<IHostGeometryDefEdit> shape = New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
  shape->put_GeometryType(shapeType);
  Ref<ISurveyClass> created;
  EXPECT_EQ(dataset->CreateSurveyClass(String(name).get(), type, nullptr, nullptr, fields,
                                       shapeType ? shape.As<IHostGeometryDef>().get() : nullptr, nullptr,
                                       nullptr, created.Out()),
            S_OK);
  return created;
}

// Gives null for a table that can't be opened and expects nothing, so cases can also use it to
// show that a table is absent.
inline Ref<IHostTable> TableOf(IHostWorkspace* workspace, const char16_t* name) {
  Ref<IHostTable> table;
  com::Query<IHostFeatureWorkspace>(workspace)->OpenTable(String(name).get(), table.Out());
  return table;
}

// Rows as "1,Demo,NULL;2,...", of the fields from `first` on; shapes, streams and long texts as "...".
inline std::string Rows(IHostWorkspace* workspace, const char16_t* name, int32_t first = 0,
                        const char16_t* where = u"") {
  // A missing table gives "no table" rather than a failed expectation, so a case can compare
  // against that text.
  const Ref<IHostTable> table = TableOf(workspace, name);
  if (!table) return "no table";
  Ref<IHostFields> fields;
  int32_t count = 0;
  table->get_Fields(fields.Out());
  fields->get_FieldCount(&count);
  std::string text;
  Ref<IHostCursor> cursor;
  EXPECT_EQ(table->Search(Where(where), VARIANT_FALSE, cursor.Out()), S_OK);
  // Ends at the first result other than S_OK, which takes in S_FALSE, the usual sign that the rows
  // have run out.
  for (Ref<IHostRow> row; cursor && cursor->NextRow(row.Out()) == S_OK && row;) {
    if (!text.empty()) text += ';';
    for (int32_t i = first; i < count; ++i) {
      Variant value;
      row->get_Value(i, value.Out());
      // Compares with `first`, not 0: the row 1, Demo, NULL read from field 1 gives "Demo,NULL"
      // without a leading comma.
      if (i > first) text += ',';
      if (value.vt == VT_NULL || value.vt == VT_EMPTY) {
        // Null and empty values look the same in the text, so a case can't tell them apart here.
        text += "NULL";
      } else if (value.vt == VT_UNKNOWN || (value.vt == VT_BSTR && value.Text().size() > 100)) {
        text += "...";
      } else {
        // The invariant wording keeps numbers and dates the same whatever the locale of the
        // machine, so expected texts can be fixed strings.
        EXPECT_EQ(value.ChangeType(VT_BSTR, 0, com::Wording::kInvariant), S_OK);
        // Each UTF-16 unit is cut to one char, so only ASCII comes through unchanged.
        for (const char16_t c : value.Text()) text += static_cast<char>(c);
      }
    }
  }
  return text;
}

// Names in field order with single spaces between, as in "Name Code". An empty list gives an empty
// string.
inline std::string FieldNames(IHostFields* fields) {
  int32_t count = 0;
  std::string names;
  fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostField> field;
    String name;
    fields->get_Field(i, field.Out());
    field->get_Name(name.Out());
    names += (i ? " " : "") + std::string(name.view().begin(), name.view().end());
  }
  return names;
}

// Gives "no table" also if the table opens but its fields can't be read.
inline std::string FieldNames(IHostWorkspace* workspace, const char16_t* name) {
  Ref<IHostFields> fields;
  const Ref<IHostTable> table = TableOf(workspace, name);
  return table && SUCCEEDED(table->get_Fields(fields.Out())) ? FieldNames(fields) : "no table";
}

// What the last failure on this thread said.
inline std::u16string LastError() {
  // Empty if there is no error object.
  Ref<IErrorInfo> error;
  String text;
  com::GetErrorInfo(&error);
  if (error) error->GetDescription(text.Out());
  return text.str();
}

}  // namespace survey_testing
