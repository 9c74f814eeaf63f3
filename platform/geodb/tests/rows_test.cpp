/*
 * Exercises rows, cursors, conditions and selections through their COM interfaces. Values go in
 * through row buffers, rows or plain SQL and come back through cursors, or are checked by what a
 * condition finds. Several tests hold a row object while something else changes the table, such as
 * a new field, another cursor or an undo, and check that the object follows without losing edits
 * of its own. Calls that must fail are checked by their result, and in two places by the text that
 * people get to read.
 */
#include "com/errors.h"
#include "com/stream.h"
#include "geodb/testing/busy_database.h"
#include "geodb/testing/workspace.h"
#include "os/locale.h"
#include "os/text.h"

namespace geodb::testing {
namespace {

TEST(Rows, EveryTypeComesBackAsItWent) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IHostObjectClass> created;
  // There is no object ID here, so the indexes run from 0 for Small to 6 for Blob. Long alone is
  // not nullable, and Text takes five characters.
  const Ref<IHostFields> fields =
      FieldsOf({NewField(u"Small", hostFieldSmallInteger), NewField(u"Long", hostFieldInteger, false),
                NewField(u"Single", hostFieldSingle), NewField(u"Double", hostFieldDouble),
                NewField(u"Text", hostFieldString, true, 5), NewField(u"Date", hostFieldDate),
                NewField(u"Blob", hostFieldBlob)});
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->CreateTable(String(u"Types").get(), fields, nullptr,
                                                              nullptr, nullptr, created.Out()));
  const Ref<IHostTable> table = created.As<IHostTable>();
  // The blob must be stored whole although the stream's position is behind its four bytes. If
  // storing began at the position, the read at the end of this test would find nothing.
  const Ref<IStream> stream = com::NewMemoryStream();
  CHECK_OK(com::WriteExact(stream, "blob", 4));  // now at its end
  // In the order of the fields, so that one index serves both. The date 36526.25 is 6:00 on 1
  // January 2000.
  const Variant values[] = {Variant(int16_t{-1}), Variant(int32_t{70000}), Variant(1.5f),        Variant(0.1),
                            Variant(u""),         Variant::Date(36526.25), Variant(stream.get())};

  Ref<IHostRowBuffer> buffer;
  Ref<IHostInsertCursor> cursor;
  CHECK_OK(table->CreateRowBuffer(buffer.Out()));
  CHECK_OK(table.As<IHostTableWrite>()->Insert(VARIANT_FALSE, cursor.Out()));
  // Inserted before anything is set, this row shows what a fresh buffer holds: null everywhere but
  // in Long, which can't be null and comes back as an integer.
  CHECK_OK(cursor->InsertRow(buffer, nullptr));
  for (int32_t i = 0; i < 7; ++i) CHECK_OK(buffer->put_Value(i, values[i]));
  // Refused values must leave the buffer as it was, because the next insert uses it and its row is
  // compared with `values`. "longer" has six characters where five fit, and 70000 is beyond the
  // 32767 of a small integer.
  EXPECT_EQ(buffer->put_Value(1, Variant::Null()), E_INVALIDARG) << "not nullable";
  EXPECT_EQ(buffer->put_Value(4, Variant(u"longer")), E_INVALIDARG);
  EXPECT_TRUE(FAILED(buffer->put_Value(0, Variant(u"no number"))));
  EXPECT_TRUE(FAILED(buffer->put_Value(0, Variant(int32_t{70000}))));
  CHECK_OK(buffer->put_Value(3, Variant(u"0.1")));  // converted by the rules of files, not of people
  CHECK_OK(cursor->InsertRow(buffer, nullptr));

  Ref<IHostCursor> search;
  Ref<IHostRow> row;
  CHECK_OK(table->Search(nullptr, VARIANT_FALSE, search.Out()));
  CHECK_OK(search->NextRow(row.Out()));
  Variant value;
  for (int32_t i = 0; i < 7; ++i) {
    CHECK_OK(row->get_Value(i, value.Out()));
    EXPECT_EQ(value.vt, i == 1 ? VT_I4 : VT_NULL) << i;
  }
  CHECK_OK(search->NextRow(row.Out()));
  // The blob is left out because it comes back as a stream object. Its bytes are compared below
  // instead.
  for (int32_t i = 0; i < 6; ++i) {
    CHECK_OK(row->get_Value(i, value.Out()));
    EXPECT_EQ(value.vt, values[i].vt) << i;
    EXPECT_EQ(com::CompareVariants(value, values[i]), com::Order::kEqual) << i;
  }
  CHECK_OK(row->get_Value(6, value.Out()));
  char text[5] = {};
  CHECK_OK(com::ReadExact(value.Object<IStream>(), text, 4));
  EXPECT_STREQ(text, "blob");
  // S_FALSE is a success code, so a loop that tests only for failure wouldn't stop here. The row
  // is cleared as well.
  EXPECT_EQ(search->NextRow(row.Out()), S_FALSE);
  EXPECT_FALSE(row);
}

TEST(Rows, LiveObjectsFollowNewFields) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points", hostGeometryPoint);
  const Ref<IHostRow> row = RowOf(table, Add(table, u"a", 1, NewPoint(1, 2)));
  // The new shape is set but not stored when the table gets another field, which is what makes the
  // first Store fail.
  CHECK_OK(row.As<IHostFeature>()->putref_Shape(NewPoint(3, 4)));
  CHECK_OK(table->AddField(NewField(u"Note", hostFieldDouble)));
  EXPECT_TRUE(FAILED(row->Store())) << "the columns of the shape have moved";
  // The refused Store doesn't spoil the object. It can still be read, finds Note at index 4 behind
  // ID, Name, Height and Shape, and can be stored after the next change.
  EXPECT_EQ(NameOf(row), u"a");
  Variant note;
  CHECK_OK(row->get_Value(4, note.Out()));
  EXPECT_EQ(note.vt, VT_NULL);
  CHECK_OK(row->put_Value(4, Variant(5.0)));
  CHECK_OK(row->Store());
  EXPECT_EQ(Names(table, Where(u"Note = 5")), u"a");
}

TEST(Rows, ChangesAreTrackedAndOnlyTheyAreStored) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  const int32_t id = Add(table, u"a", 1);
  EXPECT_EQ(id, 1);

  Ref<IHostCursor> cursor;
  Ref<IHostRow> partial;
  CHECK_OK(table.As<IHostTableWrite>()->Update(Where(u"ID = 1", u"Name"), VARIANT_TRUE, cursor.Out()));
  CHECK_OK(cursor->NextRow(partial.Out()));
  Variant value;
  CHECK_OK(partial->get_Value(2, value.Out()));
  EXPECT_EQ(value.vt, VT_NULL) << "not among the sub-fields";

  const Ref<IHostRow> row = RowOf(table, id);
  const Ref<IHostRowChanges> changes = row.As<IHostRowChanges>();
  VARIANT_BOOL changed = VARIANT_TRUE;
  // Height goes from 1 to 2. Until Store the old 1 stays available as the original value, and
  // afterwards 2 is the value that later changes are measured against.
  CHECK_OK(row->put_Value(2, Variant(2.0)));
  CHECK_OK(changes->get_ValueChanged(2, &changed));
  EXPECT_TRUE(changed);
  CHECK_OK(changes->get_OriginalValue(2, value.Out()));
  EXPECT_EQ(value.dblVal, 1);
  CHECK_OK(row->Store());
  CHECK_OK(changes->get_ValueChanged(2, &changed));
  EXPECT_FALSE(changed);

  // This row has read only Name and holds null for Height. UpdateRow must write just the changed
  // Name, or the 2 stored above would be lost and the condition `Height = 2` below would find
  // nothing.
  CHECK_OK(partial->put_Value(1, Variant(u"b")));
  CHECK_OK(cursor->UpdateRow(partial));
  EXPECT_EQ(NameOf(row), u"b") << "the live row follows";
  EXPECT_EQ(Names(table, Where(u"Height = 2")), u"b");

  // The object outlives its row: it keeps the last values for reading but can't be stored.
  CHECK_OK(row->Delete());
  EXPECT_EQ(NameOf(row), u"b");
  EXPECT_TRUE(FAILED(row->Store()));
  EXPECT_TRUE(FAILED(table->GetRow(id, partial.Out())));
  Ref<IErrorInfo> error;
  String text;
  CHECK_OK(com::GetErrorInfo(&error));
  CHECK_OK(error->GetDescription(text.Out()));
  EXPECT_NE(text.view().find(u"deleted"), text.view().npos) << "people read this";
}

// What was undone doesn't stay because the file couldn't be read just then.
TEST(Rows, FollowAnUndoAsSoonAsTheyCanBeRead) {
  const BusyDatabase patience;
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  const Ref<IHostRow> row = RowOf(table, Add(table, u"a"));
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  Variant value;
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  CHECK_OK(edit->StartEditOperation());
  CHECK_OK(row->put_Value(1, Variant(u"b")));
  CHECK_OK(row->Store());
  CHECK_OK(edit->StopEditOperation());
  CHECK_OK(edit->UndoEditOperation());
  // The row hasn't been read since the undo. The first attempt has to fail instead of handing out
  // the undone "b", and that failure mustn't make the row forget that it still has to be read
  // anew.
  BusyDatabase::busy = true;
  EXPECT_TRUE(FAILED(row->get_Value(1, value.Out())));
  BusyDatabase::busy = false;
  EXPECT_EQ(NameOf(row), u"a");
}

TEST(Rows, ShapesCanBePutBack) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Trees", hostGeometryPoint);
  const Ref<IHostPoint> place = New<IHostPoint>(CLSID_HostPoint), other = New<IHostPoint>(CLSID_HostPoint);
  CHECK_OK(place->PutCoords(10, 20));
  CHECK_OK(other->PutCoords(30, 40));
  Ref<IHostFeature> tree;
  CHECK_OK(table.As<IHostFeatureClass>()->CreateFeature(tree.Out()));
  CHECK_OK(tree->putref_Shape(place.As<IHostGeometry>()));
  CHECK_OK(tree.As<IHostRow>()->put_Value(1, Variant(u"oak")));
  CHECK_OK(tree.As<IHostRow>()->Store());

  const Ref<IHostRowChanges> changes = tree.As<IHostRowChanges>();
  VARIANT_BOOL changed = VARIANT_FALSE;
  Variant stored;
  CHECK_OK(tree->putref_Shape(other.As<IHostGeometry>()));
  CHECK_OK(changes->get_ValueChanged(3, &changed));
  EXPECT_TRUE(changed);
  CHECK_OK(changes->get_OriginalValue(3, stored.Out()));
  // Putting the original back lifts the mark of a change, though the shape was set twice. Changes
  // are thus judged by the value and not by the calls made.
  CHECK_OK(tree.As<IHostRow>()->put_Value(3, stored));
  CHECK_OK(changes->get_ValueChanged(3, &changed));
  EXPECT_FALSE(changed);

  Ref<IHostCursor> cursor;
  Ref<IHostRow> same;
  CHECK_OK(table.As<IHostTableWrite>()->Update(Where(u"ID = 1"), VARIANT_TRUE, cursor.Out()));
  CHECK_OK(cursor->NextRow(same.Out()));
  // Another object for the same row stores the point (30, 40). If `tree` still counted its shape
  // as edited, it would keep its own x of 10.
  CHECK_OK(same->put_Value(3, Variant(other.get())));
  CHECK_OK(cursor->UpdateRow(same));
  Ref<IHostGeometry> shape;
  double x = 0, y = 0;
  CHECK_OK(tree->get_ShapeCopy(shape.Out()));
  CHECK_OK(shape.As<IHostPoint>()->QueryCoords(&x, &y));
  EXPECT_EQ(x, 30) << "it isn't edited any more and follows";
}

TEST(Rows, TablesWithoutObjectIdsAndBufferedInserts) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostFeatureWorkspace> tables = workspace.As<IHostFeatureWorkspace>();
  Ref<IHostObjectClass> created;
  // Neither field is an object ID, so rows have to be told apart in another way when they are
  // updated through a cursor.
  CHECK_OK(tables->CreateTable(String(u"Links").get(),
                               FieldsOf({NewField(u"A", hostFieldInteger), NewField(u"B", hostFieldInteger)}),
                               nullptr, nullptr, String(u"X,DIRECT").get(), created.Out()));
  const Ref<IHostTable> table = created.As<IHostTable>();
  Ref<IHostRowBuffer> buffer;
  Ref<IHostInsertCursor> cursor;
  CHECK_OK(table->CreateRowBuffer(buffer.Out()));
  CHECK_OK(table.As<IHostTableWrite>()->Insert(VARIANT_TRUE, cursor.Out()));
  Variant id;
  // The numbers must be right at once, even while rows are still waiting to be written, so each is
  // checked as it is given out.
  for (int32_t i = 1; i <= 2500; ++i) {
    CHECK_OK(buffer->put_Value(0, Variant(i)));
    CHECK_OK(cursor->InsertRow(buffer, id.Out()));
    ASSERT_EQ(id.lVal, i);
  }
  // Leaves 2400 of the 2500 rows. Had some of the last hundred still been waiting unseen, they
  // would be written later and the count would be too high.
  CHECK_OK(
      workspace->ExecuteSQL(String(u"DELETE FROM Links WHERE A > 2400").get()));  // sees the waiting rows
  CHECK_OK(buffer->put_Value(0, Variant(int32_t{1})));
  CHECK_OK(cursor->InsertRow(buffer, nullptr));
  // Letting go of the cursor has to write what still waits, here the one row added after the
  // deletion. That makes 2401.
  cursor.Reset();
  int32_t count = 0;
  CHECK_OK(table->RowCount(nullptr, &count));
  EXPECT_EQ(count, 2401);

  Ref<IHostCursor> update;
  // Two rows have A = 1, the first and the last inserted, and B is null in both. Each must be
  // reached although nothing in their values distinguishes them.
  CHECK_OK(table.As<IHostTableWrite>()->Update(Where(u"A = 1"), VARIANT_FALSE, update.Out()));
  Ref<IHostRow> row;
  while (update->NextRow(row.Out()) == S_OK) {
    CHECK_OK(row->put_Value(1, Variant(int32_t{5})));
    CHECK_OK(update->UpdateRow(row));
  }
  CHECK_OK(table->RowCount(Where(u"B = 5"), &count));
  EXPECT_EQ(count, 2);
}

TEST(Rows, WithImpossibleNumbersArePassedOver) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Owners");
  // Plain SQL gets past the limits of the row interfaces. The second ID is the largest 64-bit
  // integer, while get_OID gives 32 bits. Cut down to those it would appear as -1, so the search
  // leaves the row out and ends normally.
  for (const char16_t* damage : {u"INSERT INTO Owners (ID, Name) VALUES (7, 'near')",
                                 u"INSERT INTO Owners (ID, Name) VALUES (9223372036854775807, 'far')"})
    ASSERT_EQ(workspace->ExecuteSQL(String(damage).get()), S_OK);
  Ref<IHostCursor> cursor;
  Ref<IHostRow> row;
  int32_t id = 0;
  ASSERT_EQ(table->Search(nullptr, VARIANT_FALSE, cursor.Out()), S_OK);
  ASSERT_EQ(cursor->NextRow(row.Out()), S_OK);
  EXPECT_EQ(row->get_OID(&id), S_OK);
  EXPECT_EQ(id, 7);
  EXPECT_EQ(cursor->NextRow(row.Out()), S_FALSE);
}

TEST(Rows, AreFoundByDatesAsPeopleWriteThem) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IHostObjectClass> created;
  const Ref<IHostFields> fields = FieldsOf(
      {NewField(u"ID", hostFieldOID), NewField(u"Name", hostFieldString), NewField(u"Day", hostFieldDate)});
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->CreateTable(String(u"Points").get(), fields, nullptr,
                                                              nullptr, nullptr, created.Out()));
  const Ref<IHostTable> table = created.As<IHostTable>();
  // The third field is Day here, so the number is a date: 36160.25 is 1998-12-31 06:00. The next
  // one is 2026-12-30 11:00:59, as 11 hours and 59 seconds are 39659 seconds.
  Add(table, u"old", 36160.25);
  Add(table, u"new", 46386 + 39659 / 86400.0);
  // Texts compared with Day become dates whichever side they are on, while those compared with
  // Name stay texts. In the IN case '2026-12-30' means midnight, 46386, and so misses the new row
  // at 11:00:59, but '1998-12-31 06:00' hits the old one exactly. Subtracting 2415018.5, the
  // Julian day of 1899-12-30, brings julianday to the scale of the stored numbers.
  const std::pair<const char16_t*, const char16_t*> cases[] = {
      {u"Day > '2026-12-01'", u"new"},
      {u"Day<'2026-12-01' AND Name <> 'new'", u"old"},
      {u"Name = 'x' OR '1999-12-01' <= \"Day\"", u"new"},
      {u"(Points.Day >= ('2026-12-30 11:00'))", u"new"},
      {u"day not between '1998-12-31' and '1999-01-01' AND 'new' = Name", u"new"},
      {u"Day IN (5, '1998-12-31 06:00', '2026-12-30')", u"old"},
      {u"Day > 46000", u"new"},
      {u"Day > '46000.5'", u"new"},
      {u"Day BETWEEN julianday('2026-12-01') - 2415018.5 AND 50000", u"new"},
      {u"Name = 'old' AND Day <> '' AND '' != Day", u"old"},
  };
  // The same moment is written the American and the German way, each under its own locale. The
  // other cases run under both, since their results mustn't depend on it.
  for (const auto& [locale, shown] : {std::pair("en-US", u"Day = '12/30/2026 11:00:59 AM'"),
                                      std::pair("de-DE", u"Day = '30.12.2026 11:00:59'")}) {
    os::SetUserLocale(os::Locale::Of(locale));
    EXPECT_EQ(Names(table, Where(shown)), u"new");
    for (const auto& [clause, names] : cases)
      EXPECT_EQ(Names(table, Where(clause)), names) << os::ToUtf8(clause);
  }
  // Such a condition is an error and not merely one without matches. The message repeats the text
  // with its quotes, so that people find it in what they wrote.
  for (const std::u16string wrong : {u"'soon'", u"'2026'"}) {
    int32_t count = 0;
    Ref<IErrorInfo> error;
    String text;
    EXPECT_EQ(table->RowCount(Where((u"Day > " + wrong).c_str()), &count), E_INVALIDARG);
    CHECK_OK(com::GetErrorInfo(&error));
    CHECK_OK(error->GetDescription(text.Out()));
    EXPECT_EQ(text, wrong + u" is no date. Write dates as '2026-12-31'.");
  }
}

TEST(Rows, SelectionsCombine) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  for (const char16_t* name : {u"a", u"b", u"c", u"d"}) Add(table, name);
  Ref<IHostSelectionSet> low, high, combined;
  CHECK_OK(table->Select(Where(u"ID <= 3"), 0, 0, nullptr, low.Out()));
  CHECK_OK(table->Select(Where(u"ID >= 3"), 0, 0, nullptr, high.Out()));
  // The sets are {1, 2, 3} and {3, 4}. Together they have 4 members, 3 is in both, {1, 2} is only
  // in the first, and {1, 2, 4} is in just one of them.
  const std::pair<HostSetOperation, int32_t> cases[] = {
      {hostSetUnion, 4}, {hostSetIntersection, 1}, {hostSetDifference, 2}, {hostSetSymmetricDifference, 3}};
  for (const auto& [operation, expected] : cases) {
    int32_t count = 0;
    CHECK_OK(low->Combine(high, operation, combined.Out()));
    CHECK_OK(combined->get_Count(&count));
    EXPECT_EQ(count, expected) << operation;
  }
  Ref<IHostCursor> cursor;
  Ref<IHostRow> row;
  CHECK_OK(low->Search(Where(u"Name > 'a'"), VARIANT_TRUE, cursor.Out()));
  CHECK_OK(cursor->NextRow(row.Out()));
  EXPECT_EQ(NameOf(row), u"b");
}

}  // namespace
}  // namespace geodb::testing
