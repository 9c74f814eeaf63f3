/*
 * Tests how objects are created by class id, as parts of others, as singletons and out of streams,
 * and how classes are found by category. Note is a small persistent object and Whole an owner that
 * builds a Note into itself; a library record offers both, and Note a second time as a singleton.
 * The fixture offers that library before each test, since creation by class id depends on it.
 */
#include <gtest/gtest.h>

#include "com/answer.h"
#include "com/categories.h"
#include "com/module.h"
#include "com/object.h"
#include "com/persist.h"

namespace com {
namespace {

constexpr CLSID kNote = "{00000003-0000-0000-0000-000000000001}"_guid;
constexpr CLSID kWhole = "{00000003-0000-0000-0000-000000000002}"_guid;
constexpr CLSID kClock = "{00000003-0000-0000-0000-000000000003}"_guid;

struct INote : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000003-0000-0000-0000-000000000004}"_guid;
  virtual int32_t Value() = 0;
  virtual void SetValue(int32_t value) = 0;
  virtual IUnknown* Me() = 0;
};

// A persistent object that may be a part of another.
class Note final : public Object<Note, INote, IPersistStream> {
 public:
  int32_t Value() override { return value_; }
  void SetValue(int32_t value) override { value_ = value; }
  // For a Note inside a Whole this is the owner's identity, not the part's own.
  IUnknown* Me() override { return ControllingUnknown(); }
  HRESULT GetClassID(CLSID* clsid) override { return Answer(kNote, clsid); }
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override { return ReadValue(stream, &value_); }
  HRESULT Save(IStream* stream, bool) override { return WriteValue(stream, value_); }
  // Save writes one int32_t, so the bound of 4 bytes is exact.
  HRESULT GetSizeMax(uint64_t* size) override { return Answer(4, size); }

 private:
  int32_t value_ = 0;
};

struct IWhole : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000003-0000-0000-0000-000000000005}"_guid;
  virtual int32_t Twice() = 0;
};

class Whole final : public Object<Whole, IWhole> {
 public:
  // The part is created with this object as its owner, so it must exist before its INote can be
  // asked for. A failure in either step becomes the result of creating the Whole.
  HRESULT FinalConstruct() {
    RETURN_IF_FAILED(part_.Create(kNote, this));
    return part_.Query(&note_);
  }
  // Whole doesn't list INote; a query for it is answered by the parts named here.
  std::array<Aggregated*, 1> Parts() { return {&part_}; }
  int32_t Twice() override { return 2 * note_->Value(); }

 private:
  Aggregated part_;
  // References to a part's interfaces count on the owner. A counted one kept here would make Whole
  // hold itself alive for ever.
  Borrowed<INote> note_;
};

// The same Note class stands under two ids: kNote makes a new object for each request, kClock
// hands out one shared object.
const Library library = {
    .name = u"Samples",
    .classes = {Class<Note>(kNote, u"Samples.Note.1"), Class<Whole>(kWhole, u"Samples.Whole.1"),
                Singleton<Note>(kClock, u"Samples.Clock.1")},
};

class Activation : public testing::Test {
  void SetUp() override { OfferClasses(library); }
};

TEST_F(Activation, PartsAreTheirOwnersInEverything) {
  Ref<IWhole> whole;
  ASSERT_EQ(CreateObject(kWhole, &whole), S_OK);
  Ref<INote> note = whole.As<INote>();
  ASSERT_TRUE(note);
  // Identity has to hold from both sides: the part's interface and the part's own idea of itself
  // both lead to the owner.
  EXPECT_TRUE(SameObject(note, whole));
  EXPECT_TRUE(SameObject(note->Me(), whole));
  EXPECT_TRUE(note.As<IWhole>());
  note->SetValue(21);
  whole.Reset();  // the part's reference keeps the owner
  // The part's 21 comes back doubled through an owner that only the note reference kept alive.
  EXPECT_EQ(note.As<IWhole>()->Twice(), 42);

  Ref<IUnknown> part;
  // A new part may be asked only for IUnknown, the one interface its owner needs to control it.
  // Asking for INote together with an owner is refused.
  EXPECT_EQ(CreateInstance(kNote, note, INote::iid, part.OutVoid()), E_INVALIDARG);
}

TEST_F(Activation, SingletonsAreOneObjectAndNobodysPart) {
  Ref<INote> one, two;
  ASSERT_EQ(CreateObject(kClock, &one), S_OK);
  ASSERT_EQ(CreateObject(kClock, &two), S_OK);
  EXPECT_EQ(one.get(), two.get());
  Ref<IUnknown> part;
  // A shared object can't belong to one owner, so even the permitted request for IUnknown fails.
  EXPECT_EQ(CreateInstance(kClock, one, IUnknown::iid, part.OutVoid()), CLASS_E_NOAGGREGATION);
  EXPECT_EQ(CreateInstance(kClock, nullptr, IUnknown::iid, nullptr), E_POINTER);
}

TEST_F(Activation, UnknownClassesFail) {
  Ref<INote> note;
  EXPECT_EQ(CreateObject("{00000003-0000-0000-0000-0000000000FF}"_guid, &note), REGDB_E_CLASSNOTREG);
  EXPECT_EQ(CreateObject(u"Samples.Nothing", &note), CO_E_CLASSSTRING);
}

// Reads must follow in the order of the writes and with the same TextForm, because each one starts
// where the last ended.
TEST_F(Activation, StreamsBringBackOnlyWhatAnswers) {
  Ref<IStream> stream = NewMemoryStream();
  Ref<INote> note, copy;
  ASSERT_EQ(CreateObject(kNote, &note), S_OK);
  note->SetValue(7);
  Variant value(note.get()), read;
  ASSERT_EQ(WriteVariant(stream, Variant(u"bench"), TextForm::kBytes), S_OK);
  ASSERT_EQ(WriteVariant(stream, value, TextForm::kCharacters), S_OK);
  ASSERT_EQ(WriteObject(stream, note), S_OK);
  // A class id followed by two of the four bytes that Note::Load needs: the object can be created,
  // but its loading fails.
  ASSERT_EQ(WriteValue(stream, kNote), S_OK);
  ASSERT_EQ(WriteValue(stream, u'\0'), S_OK);  // half of the number
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  ASSERT_EQ(ReadVariant(stream, &read, TextForm::kBytes), S_OK);
  EXPECT_EQ(read.Text(), u"bench");
  ASSERT_EQ(ReadVariant(stream, &read, TextForm::kCharacters), S_OK);
  EXPECT_EQ(read.Object<INote>()->Value(), 7);
  ASSERT_EQ(ReadObject(stream, &copy), S_OK);
  EXPECT_EQ(copy->Value(), 7);
  Ref<IUnknown> other;
  // ReadExact finds two bytes instead of four. The half-loaded object must be dropped and the
  // out-reference left null.
  EXPECT_EQ(ReadObject(stream, &other), E_FAIL);
  EXPECT_FALSE(other);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  // This overwrites the start of the stream; older bytes remain behind it but aren't reached by
  // the one read that follows.
  ASSERT_EQ(WriteObject(stream, note), S_OK);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  Ref<IWhole> wrong;
  // The stored object is a whole Note, but it has no IWhole. The mismatch shows as E_NOINTERFACE
  // and hands out nothing.
  EXPECT_EQ(ReadObject(stream, &wrong), E_NOINTERFACE);
  EXPECT_FALSE(wrong);
}

TEST_F(Activation, CategoriesListTheirClasses) {
  constexpr CATID kCategory = "{00000003-0000-0000-0000-0000000000AA}"_guid;
  Ref<ICatRegister> writer;
  ASSERT_EQ(CreateObject(CLSID_StdComponentCategoriesMgr, &writer), S_OK);
  CATEGORYINFO info{.catid = kCategory, .szDescription = u"Samples of tests"};
  ASSERT_EQ(writer->RegisterCategories(1, &info), S_OK);
  ASSERT_EQ(writer->RegisterClassImplCategories(kNote, 1, &kCategory), S_OK);

  // One manager object both writes and reads categories, so the second interface comes from the
  // first.
  Ref<ICatInformation> reader = writer.As<ICatInformation>();
  String description;
  ASSERT_EQ(reader->GetCategoryDesc(kCategory, LOCALE_SYSTEM_DEFAULT, description.Out()), S_OK);
  EXPECT_EQ(description, u"Samples of tests");
  Ref<IEnumCLSID> classes;
  ASSERT_EQ(reader->EnumClassesOfCategories(1, &kCategory, classes.Out()), S_OK);
  CLSID found[2];
  uint32_t count = 0;
  // Two were asked for and one exists: S_FALSE marks the short answer, and only found[0] is
  // filled.
  EXPECT_EQ(classes->Next(2, found, &count), S_FALSE);
  ASSERT_EQ(count, 1u);
  EXPECT_EQ(found[0], kNote);
}

}  // namespace
}  // namespace com
