// Stream items, identifiers, categories, errors, settings.
#include <gtest/gtest.h>

#include <cstring>

#include "common/categories.h"
#include "common/errors.h"
#include "common/identifiers.h"
#include "common/message_box.h"
#include "common/registry_values.h"
#include "common/stream_items.h"
#include "common/tests/fakes.h"
#include "idl/host_workspace.h"
#include "ui/windows/driver.h"

namespace common {
namespace {

std::string Hex(IStream* stream) {
  std::vector<std::byte> bytes;
  EXPECT_EQ(com::ReadAll(stream, &bytes), S_OK);
  std::string text;
  for (const std::byte byte : bytes) {
    // Two digits and the null that snprintf writes after them.
    char digits[3];
    std::snprintf(digits, sizeof(digits), "%02X", std::to_integer<int>(byte));
    text += digits;
  }
  return text;
}

TEST(StreamItems, HaveFixedBytesAndTrueSizes) {
  // To read the note back, the reader has to create one from what the stream says, so its class is
  // offered first.
  Offer({com::Class<Note>(CLSID_Note, u"Test.Note.1")});
  const com::Ref<Note> note = com::Make<Note>();
  note->number = 7;
  // Each value starts with its type in two bytes, the low one first. The number 1 adds four bytes,
  // 6 in all. The text "abc" adds a count of 3 in four bytes, six bytes of characters and a null
  // of two: 2 + 4 + 6 + 2 = 14. The note's last four bytes are its number, 7.
  const std::tuple<com::Variant, std::string, uint64_t> cases[] = {
      {com::Variant(), "0000", 2},
      {com::Variant(int32_t{1}), "030001000000", 6},
      {com::Variant(u"abc"),
       "080003000000610062006300"
       "0000",
       14},
      {com::Variant(u""), "080000000000", 8},
      {com::Variant(static_cast<IUnknown*>(nullptr)), "0D00" + std::string(32, '0'), 18},
      {com::Variant(note->Unknown()), "0D002C8F5D0D0B5C514B9A2B7A2D7F1F6C1107000000", 22},
  };
  for (const auto& [value, bytes, size] : cases) {
    const com::Ref<IStream> stream = com::NewMemoryStream();
    ASSERT_EQ(WriteVariantToStream(stream, value), S_OK);
    EXPECT_EQ(Hex(stream), bytes);
    uint64_t told = 0;
    EXPECT_EQ(GetVariantStreamSize(value, &told), S_OK);
    EXPECT_EQ(told, size);
    com::Variant read;
    // Writing and reading share one position in the stream: without going back, the reader would
    // start behind the value.
    stream->Seek(0, STREAM_SEEK_SET, nullptr);
    EXPECT_EQ(ReadVariantFromStream(stream, &read), S_OK);
    // Just the type is compared here, not the content that was read.
    EXPECT_EQ(read.vt, value.vt);
  }
}

TEST(Identifiers, HoldClassIdsAsText) {
  const com::Ref<Identifier> identifier = com::Make<Identifier>();
  EXPECT_EQ(GuidFromUID(identifier), GUID_NULL);
  EXPECT_EQ(GuidFromUID(nullptr), GUID_NULL);
  EXPECT_EQ(SetUIDFromGuid(identifier, CLSID_Note), S_OK);
  EXPECT_EQ(GuidFromUID(identifier), CLSID_Note);
  // A ProgID is text as well, but it doesn't read as a class id: the answer is GUID_NULL, as for
  // an identifier without a value and for a null pointer.
  identifier->put_Value(com::Variant(u"Test.Note.1"));
  EXPECT_EQ(GuidFromUID(identifier), GUID_NULL);
}

TEST(Categories, WalkPassesOverClassesThatCantBeCreated) {
  constexpr CATID category = "{6E0F7A55-7B8E-4F06-9A7C-0D1B6A2F3C44}"_guid;
  constexpr CLSID missing = "{00000000-1111-4F06-9A7C-0D1B6A2F3C44}"_guid;
  Offer({com::Class<Note>(CLSID_Note, u"Test.Note.1")});
  // Longer than a category's description may be. The system keeps 128 characters with the null, so
  // 127 of the 200 are left.
  const std::u16string description(200, u'x');
  EXPECT_EQ(RegisterComponentCategory(category, description), S_OK);
  com::String stored;
  EXPECT_EQ(GetCategoryDescription(category, &stored), S_OK);
  EXPECT_EQ(stored.view(), description.substr(0, 127));

  CategoryEnumerator classes(category);
  // Nothing is registered yet, so the walk ends at once and the null pointer is never written to.
  EXPECT_FALSE(classes.Next(nullptr));
  EXPECT_EQ(RegisterClassInCategory(missing, category), S_OK);
  EXPECT_EQ(RegisterClassInCategory(CLSID_Note, category), S_OK);
  // The enumerator was made while the category was empty; it is reset before it is asked for the
  // classes registered since.
  EXPECT_TRUE(classes.Reset());
  CLSID clsid;
  int count = 0;
  while (classes.Next(&clsid)) ++count;
  // Asked for class ids alone, the walk creates no objects, so the class that nothing offers is
  // counted too.
  EXPECT_EQ(count, 2);

  com::Ref<IPersist> note;
  EXPECT_TRUE(classes.Skip());
  // This form creates the object as well. A class that can't be created is passed over instead of
  // ending the walk, and clsid tells which one was taken.
  EXPECT_TRUE(classes.Next(&note, &clsid));
  EXPECT_EQ(clsid, CLSID_Note);
  EXPECT_FALSE(classes.Next(&note));
}

TEST(Errors, ChainKeepsTheFirstOneFirst) {
  EXPECT_EQ(ReportErrorTextWithProgID(E_POINTER, CLSID_ErrorInfoEx, IErrorInfoEx::iid, u"first",
                                      {.helpContext = 5}),
            E_POINTER);
  com::Ref<IErrorInfo> error;
  ASSERT_EQ(com::GetErrorInfo(&error), S_OK);
  com::String source, progId;
  EXPECT_EQ(error->GetSource(source.Out()), S_OK);
  EXPECT_EQ(com::ProgIDFromCLSID(CLSID_ErrorInfoEx, &progId), S_OK);
  EXPECT_EQ(source, progId);
  // Starts at 1, so that the 0 expected below has to come from the call. The 5 given above isn't
  // passed on.
  uint32_t context = 1;
  EXPECT_EQ(error->GetHelpContext(&context), S_OK);
  EXPECT_EQ(context, 0u);  // no file, no help

  // Taking the error above removed it from the thread. It has to be put back, or the next two
  // would have nothing to be appended to.
  com::SetErrorInfo(error);
  EXPECT_EQ(AppendErrorInfo(u"", GUID_NULL, u"second", {.extended = true}), S_OK);
  EXPECT_EQ(AppendErrorInfo(u"", GUID_NULL, u"third"), S_OK);
  ASSERT_EQ(com::GetErrorInfo(&error), S_OK);
  // Appended errors go to the end of the chain, whether extended or not, and the description lists
  // them from the first to the last, one on each line.
  EXPECT_EQ(DescribeErrorInfo(error), u"first\nsecond\nthird");
}

TEST(Errors, BelongToObjectsThatReportThem) {
  // Says that it reports errors for IPersist, and for no other interface. The tests below turn on
  // this difference.
  class Reporter final : public com::Object<Reporter, IPersist, com::ReportsErrors<IPersist>> {
    HRESULT GetClassID(CLSID*) override { return E_FAIL; }
  };
  const com::Ref<Reporter> reporter = com::Make<Reporter>();
  com::Ref<IErrorInfo> error;
  ReportError(E_FAIL, u"", IPersist::iid, u"text");
  // The object doesn't vouch for IPersistStream, so the error isn't handed out. It stays where it
  // is, which the next call shows by finding it.
  EXPECT_EQ(GetSupportedErrorInfo(reporter->Unknown(), IPersistStream::iid, &error), S_FALSE);
  EXPECT_EQ(GetSupportedErrorInfo(reporter->Unknown(), IPersist::iid, &error), S_OK);
  EXPECT_EQ(DescribeErrorInfo(error), u"text");
  // The error was taken by the call before; it can be had once.
  EXPECT_EQ(GetSupportedErrorInfo(reporter->Unknown(), IPersist::iid, &error), S_FALSE);

  ReportError(E_FAIL, u"", IPersist::iid, u"text");
  // Without a text that belongs to this interface the number is shown: E_FAIL, 0x80004005, as a
  // signed decimal. The text remains for the next line to find.
  EXPECT_EQ(PageErrorText(E_FAIL, 1, IPersistStream::iid, reporter->Unknown(), true), u" (-2147467259)");
  EXPECT_EQ(PageErrorText(E_FAIL, 1, IPersist::iid, reporter->Unknown(), true), u"text");
  ReportError(HOST_E_VERSION_BUSY, u"", IPersist::iid, u"Roads is in use.");
  // This time the text is shown although the object doesn't vouch for IPersistStream. Both the
  // error code and the last argument differ from the first case.
  EXPECT_EQ(PageErrorText(HOST_E_VERSION_BUSY, 1, IPersistStream::iid, reporter->Unknown(), false),
            u"\nRoads is in use.");
}

TEST(Errors, BoxShowsWhatThereIsToSay) {
  ui::Driver driver;
  const struct {
    std::optional<std::u16string_view> message;
    bool withErrorInfo;
    const char16_t* shown;  // null: no box
  } cases[] = {
      {u"Can't save.", true, u"Can't save.\nDisk full"},
      {u"Can't save.", false, u"Can't save."},
      {{}, true, u"Disk full"},
      {{}, false, nullptr},
  };
  for (const auto& c : cases) {
    // Reported anew for each case, so that none depends on whether the one before took the error.
    ReportError(E_FAIL, u"", IPersist::iid, u"Disk full");
    if (c.shown) {
      // The step has to be queued before the call, which doesn't return until the box is closed.
      driver.Next([&] {
        EXPECT_EQ(driver.Text(), c.shown);
        driver.Click(ui::IDOK);
      });
    }
    ShowErrorInfoMessageBox(os::ModuleResources(), c.message, 0, c.withErrorInfo);
    // A step left over would mean that the expected box never came.
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
}

TEST(RegistryValues, ObjectsOfAnySizeAndNothingHalfSaved) {
  const os::RegistryKey key(HKEY_CURRENT_USER, u"Software\\Test");
  int32_t number = 0;
  // Nothing may be stored under this name yet: the answer is false, and the number still gets the
  // default.
  EXPECT_FALSE(RegReadDWORD(key, u"n", -3, &number));
  EXPECT_EQ(number, -3);
  // The registry's DWORD has no sign; a negative number has to survive the way there and back.
  EXPECT_TRUE(RegWriteDWORD(key, u"n", -5));
  EXPECT_TRUE(RegReadDWORD(key, u"n", 0, &number));
  EXPECT_EQ(number, -5);
  EXPECT_EQ(RegReadString(key, u"t", u"default"), u"default");
  EXPECT_TRUE(RegWriteGuid(key, u"g", CLSID_Note));
  EXPECT_EQ(RegReadGuid(key, u"g"), CLSID_Note);
  // There is a value of this name, but it is a number and no GUID, so the default is returned.
  EXPECT_EQ(RegReadGuid(key, u"n", CLSID_Note), CLSID_Note);

  com::Ref<IStream> stream = com::NewMemoryStream(std::vector<std::byte>(5000, std::byte{7}));
  EXPECT_TRUE(RegWriteStream(key, u"s", stream));
  // The stream that was read takes the place of the one that was written, so the 5000 bytes
  // counted next are those from the registry.
  EXPECT_TRUE(RegReadStream(key, u"s", &stream));
  EXPECT_EQ(com::BytesLeft(stream), 5000u);

  const com::Ref<Note> note = com::Make<Note>();
  note->number = 42;
  EXPECT_TRUE(RegWriteObject(key, u"o", note->Unknown()));
  // A note with this number refuses to be saved. The write has to fail before it touches the
  // value, so that the 42 stored above is still there to be read into the same note.
  note->number = -1;  // can't be saved
  EXPECT_FALSE(RegWriteObject(key, u"o", note->Unknown()));
  EXPECT_TRUE(RegReadObject(key, u"o", note->Unknown()));
  EXPECT_EQ(note->number, 42);
}

}  // namespace
}  // namespace common
