// The tables in a workspace file.
#include "common/sql.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"
#include "geodb/testing/workspace.h"

using namespace fieldstore;

namespace {

using namespace geodb::testing;

std::u16string FieldNames(IHostTable* hostTable) {
  Ref<IHostFields> fields;
  int32_t count = 0;
  std::u16string names;
  hostTable->get_Fields(fields.Out());
  fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostField> field;
    String name;
    fields->get_Field(i, field.Out());
    field->get_Name(name.Out());
    names += (i ? u" " : u"") + name.str();
  }
  return names;
}

TEST(Tables, SystemTablesAreMadeAndOpenedAgain) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  // With 12 as the last argument, the prefix is "SDB_12_", so a table such as Surveys is stored as
  // SDB_12_Surveys.
  const std::u16string own = GetDatasetTablePrefix(workspace, {}, {}, 12);
  EXPECT_EQ(own, u"SDB_12_");
  for (int32_t i = 0; i < table::Count; ++i) {
    // A table whose scope has the workspace-wide bit is shared by the workspace and takes the
    // system prefix. The others belong to one dataset and take its numbered prefix.
    const std::u16string prefix =
        SystemTable(i).scope & kWorkspaceWide ? GetSystemTablePrefix(workspace) : own;
    Ref<IHostTable> made, opened;
    // Opening has to fail first. This shows that the table comes from the creation below and
    // wasn't there already.
    EXPECT_EQ(OpenSystemTable(workspace, prefix, i, &opened), E_SDB_TABLENOTEXISTING);
    ASSERT_EQ(CreateSystemTable(workspace, prefix, i, nullptr, {}, &made), S_OK) << i;
    ASSERT_EQ(OpenSystemTable(workspace, prefix, i, &opened), S_OK) << i;
    // The expected text is joined from the table's specification in the same way as FieldNames
    // joins the real fields, so one comparison checks names, number and order.
    std::u16string names;
    for (const FieldSpec& field : SystemTable(i).fields)
      names.append(names.empty() ? u"" : u" ").append(field.name);
    EXPECT_EQ(FieldNames(opened), names);
    Ref<IHostIndexes> indexes;
    int32_t count = 0;
    ASSERT_EQ(opened->get_Indexes(indexes.Out()), S_OK);
    indexes->get_IndexCount(&count);
    EXPECT_EQ(count, static_cast<int32_t>(SystemTable(i).indexes.size())) << i;
  }
  // Opened by its full literal name through the workspace itself, past the helpers. If creating
  // and opening agreed on a wrong name, the loop above wouldn't notice, but this would.
  Ref<IHostTable> surveys;
  ASSERT_EQ(
      com::Query<IHostFeatureWorkspace>(workspace)->OpenTable(String(u"SDB_12_Surveys").get(), surveys.Out()),
      S_OK);
}

TEST(Tables, ClassTablesHaveShapesAndTheirRowsCarryAnObject) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostSpatialReference> reference = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  reference->SetDomain(0, 1000, 0, 1000);
  for (int type = 0; type <= voskSurveySOComputation; ++type) {
    ClassTableDefinition definition;
    const std::u16string name = u"Class" + sql::Number(type);
    definition.name = name;
    definition.type = static_cast<voskSurveyObjectType>(type);
    definition.spatialReference = reference;
    const Ref<IHostFields> fields = FieldsOf({NewField(u"Quality", hostFieldDouble)});
    definition.fields = fields;
    Ref<IHostTable> made, opened;
    Ref<IHostGeometryDef> shapes;
    ASSERT_EQ(CreateSurveyClassTable(workspace, u"SDB_1_", definition, &made, &shapes), S_OK) << type;
    ASSERT_EQ(OpenSurveyClassTable(workspace, u"SDB_1_", definition.type, name, &opened), S_OK);
    // Types 0 to 2 get a shape column and a geometry definition. For the later types creation also
    // succeeds, but the definition stays null, so callers must test it before use.
    ASSERT_EQ(static_cast<bool>(shapes), type <= 2);
    if (shapes) {
      double grid = 0;
      EXPECT_EQ(shapes->get_GridSize(0, &grid), S_OK);
      // The expected size goes with the reference made above, whose domain spans 1000 units in
      // both directions.
      EXPECT_EQ(grid, 40);
    }
    // The space before the name proves that at least one other field precedes it: the caller's
    // fields come after those that the class type brings along.
    EXPECT_TRUE(FieldNames(opened).ends_with(u" Quality"));

    Ref<IHostRowBuffer> buffer;
    ASSERT_EQ(opened->CreateRowBuffer(buffer.Out()), S_OK);
    PutInteger(buffer, voskSurveyObjectSFSurveyID, 3);
    if (type == voskSurveySOCoordinate) {
      PutInteger(buffer, 3, -1);
      PutInteger(buffer, 4, -1);
    }
    int32_t id = 0;
    ASSERT_EQ(InsertSystemRow(opened, buffer, &id), S_OK);
    Ref<IHostRow> row;
    ASSERT_EQ(opened->GetRow(id, row.Out()), S_OK);
    // The row read back must also answer to the internal interface. No object has been bound to it
    // yet, and that is a success with a null object, not an error.
    const Ref<IRowExInternal> bound = row.As<IRowExInternal>();
    ASSERT_TRUE(bound) << type;
    Ref<ISurveyObjectInternal> object;
    EXPECT_EQ(bound->GetBoundObject(object.Out()), S_OK);
    EXPECT_FALSE(object);
    // Both interfaces must lead to the same COM identity, so the row and its extension count as
    // one object for whoever compares them.
    EXPECT_TRUE(com::SameObject(bound, row));
  }
  ClassTableDefinition wrong{.name = u"Wrong", .type = voskSurveySOCoordinate};
  const Ref<IHostFields> fields = FieldsOf({NewField(u"sdb_Height", hostFieldDouble)});
  wrong.fields = fields;
  Ref<IHostTable> made;
  Ref<IHostGeometryDef> shapes;
  EXPECT_EQ(CreateSurveyClassTable(workspace, u"SDB_1_", wrong, &made, &shapes), E_INVALIDARG);
}

TEST(Tables, RowsAreFoundByTextsWithQuotesAndLettersOfAllLanguages) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IHostTable> folders;
  ASSERT_EQ(CreateSystemTable(workspace, u"SDB_1_", table::SurveyFolders, nullptr, {}, &folders), S_OK);
  // "?ód?" is what remains of "Łódź" if Ł and ź are replaced by question marks; a lossy conversion
  // would make the two alike and the counts wrong. The last text would, with its quotes not
  // escaped, end the literal early and make the condition true for all four rows.
  const char16_t* const names[] = {u"O'Neill", u"Łódź", u"?ód?", u"x' OR '1'='1"};
  for (const char16_t* name : names) {
    Ref<IHostRowBuffer> buffer;
    ASSERT_EQ(folders->CreateRowBuffer(buffer.Out()), S_OK);
    // All folders get the same parent, so that part of the condition matches four rows and the
    // name has to single out one.
    PutInteger(buffer, voskSurveyFolderSFParentFolderID, -1);
    PutText(buffer, voskSurveyFolderSFName, name);
    ASSERT_EQ(InsertSystemRow(folders, buffer, nullptr), S_OK);
  }
  for (int32_t i = 0; i < 4; ++i) {
    int32_t count = 0, id = 0;
    const std::u16string where = sql::And(sql::Equals(u"PFID", -1), sql::Equals(u"Name", names[i]));
    EXPECT_EQ(CountRowsWhere(folders, where, &count), S_OK);
    EXPECT_EQ(count, 1) << i;
    Ref<IHostRow> row;
    ASSERT_EQ(FindFirstRowWhere(folders, where, &row), S_OK);
    ASSERT_TRUE(row);
    EXPECT_EQ(ReadInteger(row, 0, &id), S_OK);
    // IDs are given from 1 in the order of insertion, so the text at index 2 is in row 3. The
    // deletion below relies on this as well.
    EXPECT_EQ(id, i + 1);
  }
  // Removes the first and third of the four rows, which leaves two. The empty condition in the
  // count that follows stands for all rows.
  EXPECT_EQ(DeleteRowsWhere(folders, sql::In(u"ObjectID", std::vector<int32_t>{1, 3})), S_OK);
  int32_t left = 0;
  EXPECT_EQ(CountRowsWhere(folders, {}, &left), S_OK);
  EXPECT_EQ(left, 2);
}

TEST(Tables, NamesAreTakenApartAndCompared) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const struct {
    const char16_t *name, *database, *owner, *table;
  } cases[] = {{u"c", u"", u"", u"c"},
               {u"b.c", u"", u"b", u"c"},
               {u"a.b.c", u"a", u"b", u"c"},
               {u".c", u"", u"", u".c"}};  // nobody's name: it is refused whole
  for (const auto& expected : cases) {
    // Each name is parsed with the workspace and again with null in its place; both must give the
    // same parts.
    for (IHostWorkspace* syntax : {workspace.get(), static_cast<IHostWorkspace*>(nullptr)}) {
      const QualifiedName parts = ParseQualifiedTableName(syntax, expected.name, true);
      EXPECT_EQ(parts.database, expected.database);
      EXPECT_EQ(parts.owner, expected.owner);
      EXPECT_EQ(parts.name, expected.table);
    }
  }
  // All three parts go in, but for this workspace the qualified name is the bare table name.
  EXPECT_EQ(QualifyTableName(workspace, {u"a", u"b", u"c"}, true), u"c");
  // Case is ignored by default, also for letters beyond ASCII such as Ä and ä. Passing true as the
  // third argument makes case count.
  EXPECT_TRUE(NamesEqual(u"Straße Ä", u"STRAßE ä"));
  EXPECT_FALSE(NamesEqual(u"Roads", u"roads", true));
  // Refused are a name with a semicolon and a space, and one that starts with a digit. A digit
  // further on, an underscore and an umlaut are accepted.
  EXPECT_FALSE(IsValidTableName(workspace, u"Points; DROP"));
  EXPECT_FALSE(IsValidTableName(workspace, u"1Points"));
  EXPECT_TRUE(IsValidTableName(workspace, u"Höhen_2"));
  // The unary plus turns the table constant into a plain integer value for the comparison. A pair
  // of types without a relation table gives None.
  EXPECT_EQ(RelationTableFor(voskSurveySOCoordinate, voskSurveySOSurveyPoint), +table::SP2CR);
  EXPECT_EQ(RelationTableFor(voskSurveySOSimpleMeasurement, voskSurveySOCoordinate), +table::None);
  EXPECT_EQ(FindRelationList(voskSurveySOSurveyPoint, voskSurveySOCoordinate), 1);
  EXPECT_EQ(FindRelationList(voskSurveySOSurveyPoint, voskSurveySOComputation), 9);
}

}  // namespace
