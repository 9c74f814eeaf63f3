/*
 * Pins down how the in-memory data objects and the log file behave. The DataObjects tests put sets
 * into one container and look at its objects through a walk over all sets, through parent links,
 * and by sorting and searching. The LogFile tests write messages and compare the bytes of the
 * closed file, as its encoding depends on the messages.
 */
#include <gtest/gtest.h>

#include "com/module.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "idl/fieldstore.h"
#include "idl/transfercore.h"
#include "os/files.h"

namespace {

using com::Ref, com::String, com::Variant;

template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

// The field is nullable and editable, so that the tests can leave values missing and put their
// own.
Ref<IHostField> Field(const char16_t* name, HostFieldType type) {
  const auto edit = New<IHostFieldEdit>(CLSID_HostField);
  edit->put_Name(String(name).get());
  edit->put_Type(type);
  edit->put_IsNullable(VARIANT_TRUE);
  edit->put_Editable(VARIANT_TRUE);
  return edit.As<IHostField>();
}

Ref<IDXDataObject> Make(const Ref<IDXDataObjectSet>& set) {
  Ref<IDXDataObject> object;
  EXPECT_EQ(set->CreateObject(object.Out()), S_OK);
  return object;
}

template <class Enumeration>
std::vector<Ref<IDXDataObject>> All(const Ref<Enumeration>& enumeration) {
  std::vector<Ref<IDXDataObject>> objects;
  // A null enumeration gives an empty vector, which lets tests pass on the result of a call that
  // found nothing. The loop ends at the first result other than S_OK, S_FALSE included.
  for (Ref<IDXDataObject> next; enumeration && enumeration->Next(next.Out()) == S_OK;)
    objects.push_back(next);
  return objects;
}

using Objects = std::vector<Ref<IDXDataObject>>;

struct DataObjects : testing::Test {
  Ref<IDXDataObjectSet> NewSet() {
    const auto set = New<IDXDataObjectSet>(CLSID_DXDataObjectSet);
    EXPECT_EQ(container->AddObjectSet(set), S_OK);
    return set;
  }
  Objects Sequence() {
    walk->Reset();
    return All(walk);
  }
  Ref<IDataObjectContainer> container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
  // This is another interface of the container, not a copy, so objects made later show up in the
  // walk. It has to be declared after the container, from which it is initialized.
  Ref<IDataSequenceContainer> walk = container.As<IDataSequenceContainer>();
};

TEST_F(DataObjects, MadeDuringAWalkStandBeforeTheLastOne) {
  const auto points = NewSet(), codes = NewSet();
  const auto a = Make(points), b = Make(codes), c = Make(points);
  Ref<IDXDataObject> next;
  walk->Reset();
  walk->Next(next.Out());
  walk->Next(next.Out());
  // The walk stands on b at this moment. The new object goes in just before b, so the running walk
  // doesn't meet it and goes on with c; a walk from the start gives a, made, b, c.
  const auto made = Make(codes);
  EXPECT_EQ(walk->Next(next.Out()), S_OK);
  EXPECT_EQ(next, c);
  EXPECT_EQ(walk->Next(next.Out()), S_FALSE);
  EXPECT_EQ(Sequence(), (Objects{a, made, b, c}));

  // The walk goes on behind an object that is taken out.
  walk->Reset();
  walk->Next(next.Out());
  walk->Next(next.Out());
  EXPECT_EQ(codes->RemoveObject(made), S_OK);
  EXPECT_EQ(walk->Next(next.Out()), S_OK);
  EXPECT_EQ(next, b);
  // This takes out a and c, which leaves b as the only object of the other set.
  EXPECT_EQ(points->RemoveAllObjects(), S_OK);
  EXPECT_EQ(Sequence(), Objects{b});
  // Indexes of sets count from 0 in the order of adding, so 1 is the set of codes.
  EXPECT_EQ(container->RemoveObjectSet(1), S_OK);
  EXPECT_EQ(Sequence(), Objects{});
}

TEST_F(DataObjects, KeepValuesInTheTypeOfTheirField) {
  const auto set = NewSet();
  for (const auto& field : {Field(u"Name", hostFieldString), Field(u"X", hostFieldDouble),
                            Field(u"Date", hostFieldDate), Field(u"Shape", hostFieldGeometry)}) {
    EXPECT_EQ(set->AddField(field, nullptr), S_OK);
  }
  // Field names are compared without regard to case: "name" clashes with "Name".
  EXPECT_EQ(set->AddField(Field(u"name", hostFieldString), nullptr), E_FAIL);
  const auto object = Make(set);
  // Each row is put and read back. Text and numbers are converted to the type of the field, text
  // that is no number becomes Null without an error, and a date comes back as a plain double. A
  // number in a geometry field is refused, and so is field 4, since only fields 0 to 3 exist.
  const struct {
    int32_t field;
    Variant put, kept;
    HRESULT result = S_OK;
  } cases[] = {
      {0, Variant(u"P1"), Variant(u"P1")},
      {0, Variant(7), Variant(u"7")},
      {1, Variant(u"2.5"), Variant(2.5)},
      {1, Variant(u"tree"), Variant::Null()},
      {1, Variant(), Variant::Null()},  // missing, not 0
      {2, Variant::Date(45000.5), Variant(45000.5)},
      {3, Variant(1), Variant::Null(), E_INVALIDARG},
      {4, Variant(1), Variant(), E_INVALIDARG},
  };
  Variant value;
  for (const auto& [field, put, kept, result] : cases) {
    EXPECT_EQ(object->put_Value(field, put), result);
    object->get_Value(field, &value);  // takes the place of the last one
    EXPECT_EQ(value.vt, kept.vt);
    // Null and empty carry no value, so for them the check of the type is enough.
    EXPECT_TRUE(value.vt == VT_NULL || value.vt == VT_EMPTY ||
                com::CompareVariants(value, kept) == com::Order::kEqual);
  }

  // Fields that come later are 0 in the objects that are there, and missing in new ones.
  Variant old, fresh;
  set->AddField(Field(u"Z", hostFieldDouble), nullptr);
  object->get_Value(4, old.Out());
  Make(set)->get_Value(4, fresh.Out());
  // The field is a double, yet the older object holds a 32-bit integer 0, so code that reads such
  // a value can't rely on the type of the field.
  EXPECT_TRUE(old.vt == VT_I4 && old.lVal == 0 && fresh.IsNull());
}

TEST_F(DataObjects, KnowTheirParents) {
  const auto points = NewSet(), coordinates = NewSet();
  const auto point = Make(points), first = Make(coordinates), second = Make(coordinates);
  Ref<IEnumDXDataObject> children;
  // With no children the call fails and gives no enumeration.
  EXPECT_EQ(coordinates->GetChildren(point, children.Out()), E_FAIL);
  EXPECT_EQ(All(children), Objects{});
  first->AddParentObject(point, 2);
  second->AddParentObject(point, -1);
  second->AddParentObject(point, 2);  // -1 stands for every role
  EXPECT_EQ(coordinates->GetChildren(point, children.Out()), S_OK);
  // The repeated link with role 2 changes nothing: second is listed once, and the search by role 2
  // below finds only first.
  EXPECT_EQ(All(children), (Objects{second, first}));
  EXPECT_EQ(coordinates->GetChildrenByRole(point, 2, children.Out()), S_OK);
  EXPECT_EQ(All(children), Objects{first});
  EXPECT_EQ(points->GetChildren(point, children.Out()), E_FAIL);
  first->RemoveParentObject(point);
  EXPECT_EQ(coordinates->GetChildren(point, children.Out()), S_OK);
  EXPECT_EQ(All(children), Objects{second});
}

TEST_F(DataObjects, AreFoundAndSorted) {
  const auto set = NewSet();
  const auto name = Field(u"Name", hostFieldString);
  set->AddField(name, nullptr);
  Objects made;
  for (const char16_t* text : {u"b", u"a", u"", u"B"}) {
    made.push_back(Make(set));
    // The empty text stands for an object whose name is never put, so that it stays missing.
    if (*text) made.back()->put_Value(0, Variant(text));
  }
  const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
  fields->AddField(name);
  Ref<IEnumDXDataObject> found;
  EXPECT_EQ(set->Sort(voskSurveyAscending, fields.As<IHostFields>(), found.Out()), S_OK);
  // Sorting ignores case, so b and B are equal and stay in the order they were made in. The
  // missing name comes last. Descending is the exact reverse, ties included.
  EXPECT_EQ(All(found), (Objects{made[1], made[0], made[3], made[2]}));
  EXPECT_EQ(set->Sort(voskSurveyDescending, fields.As<IHostFields>(), found.Out()), S_OK);
  EXPECT_EQ(All(found), (Objects{made[2], made[3], made[0], made[1]}));
  EXPECT_EQ(set->Search(name, Variant(u"b"), found.Out()), S_OK);
  // Unlike sorting, searching heeds case: B isn't found.
  EXPECT_EQ(All(found), Objects{made[0]});

  fields->AddField(Field(u"Other", hostFieldString));
  EXPECT_EQ(set->Sort(voskSurveyAscending, fields.As<IHostFields>(), found.Out()), S_OK);
  // A field that the set doesn't have is no error for Sort, but there is no enumeration then, so
  // callers must test for null.
  EXPECT_FALSE(found);
}

// Objects don't keep their set alive.
TEST_F(DataObjects, OutliveTheirSet) {
  auto set = New<IDXDataObjectSet>(CLSID_DXDataObjectSet);
  const auto object = Make(set);
  Ref<IDXDataObjectSet> owner;
  EXPECT_EQ(object->get_ObjectSet(owner.Out()), S_OK);
  EXPECT_EQ(owner, set);
  // Both references have to go, as owner holds the same set.
  owner.Reset();
  set.Reset();
  EXPECT_EQ(object->get_ObjectSet(owner.Out()), E_UNEXPECTED);
}

TEST(LogFile, HoldsMessagesAsLines) {
  const auto log = New<ILogFile>(CLSID_LogFile);
  const os::Path path = com::testing::CaseFolder() / u"run.log";
  // Nothing is open yet, so the message is refused; it doesn't turn up in the file later either.
  EXPECT_EQ(log->WriteMessage(String(u"lost").get(), voskSurveyLFMError), E_FAIL);
  EXPECT_EQ(log->put_LogFilename(String(path.text()).get()), S_OK);
  EXPECT_EQ(log->OpenLogFile(), S_OK);
  // The name can't change while the file is open.
  EXPECT_EQ(log->put_LogFilename(String(u"other").get()), E_FAIL);
  log->WriteMessage(String(u"100 %s").get(), voskSurveyLFMWarning);
  log->WriteMessage(String(u"Höhe\n").get(), voskSurveyLFMError);
  log->WriteMessage(nullptr, voskSurveyLFMInformation);
  EXPECT_EQ(log->CloseLogFile(), S_OK);
  std::string bytes;
  EXPECT_TRUE(os::ReadFile(path, &bytes).ok());
  // The ö is the single byte F6, as long as the code page can hold all messages. A line break at
  // the end of a message isn't doubled, a percent sign is plain text, and a null message gives a
  // line with just its label.
  EXPECT_EQ(bytes, "WARNING: 100 %s\r\nERROR: H\xF6he\r\nINFO: \r\n");

  EXPECT_EQ(log->OpenLogFile(), S_OK);
  for (const char16_t* name : {u"Höhe", u"Дуб", u"Höhe"})
    log->WriteMessage(String(name).get(), voskSurveyLFMError);
  EXPECT_EQ(log->CloseLogFile(), S_OK);
  EXPECT_TRUE(os::ReadFile(path, &bytes).ok());
  // Cyrillic doesn't fit the code page, so the whole file is UTF-8 behind a byte order mark, also
  // the line written before. Opening the file again has dropped the lines of the first run.
  EXPECT_EQ(bytes, "\uFEFFERROR: Höhe\r\nERROR: Дуб\r\nERROR: Höhe\r\n") << "no question marks";
}

// Although nothing waits to be written at the end: the second message would have changed the code page.
TEST(LogFile, TellsAtItsEndWhatCouldNotBeWritten) {
  const auto log = New<ILogFile>(CLSID_LogFile);
  EXPECT_EQ(log->put_LogFilename(String(u"/dev/full").get()), S_OK);
  EXPECT_EQ(log->OpenLogFile(), S_OK);
  // On Linux, writes to this device fail as if the disk were full.
  for (const char16_t* name : {u"Höhe", u"Дуб"}) log->WriteMessage(String(name).get(), voskSurveyLFMError);
  EXPECT_EQ(log->CloseLogFile(), E_FAIL);
}

}  // namespace
