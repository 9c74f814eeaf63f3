/*
 * Tests GUID texts, deep copies of variants, variants that refer to others, and the stream in
 * memory. The values are chosen so that a wrong byte order, a shared copy or a half-followed
 * reference would show.
 */
#include "com/text.h"

#include <gtest/gtest.h>

#include "com/stream.h"
#include "com/variant.h"

namespace com {
namespace {

TEST(Text, GuidsReadBackAndFaultyOnesDont) {
  const GUID guid = "{00020400-1234-ABCD-C000-0123456789ab}"_guid;
  EXPECT_EQ(GuidText(guid), u"{00020400-1234-ABCD-C000-0123456789AB}");
  GUID read;
  EXPECT_TRUE(ParseGuid(u"{00020400-1234-abcd-C000-0123456789AB}", &read));
  EXPECT_EQ(read, guid);
  EXPECT_TRUE(ParseGuid(u"00020400-1234-ABCD-C000-0123456789AB", &read));
  // In turn: nothing at all, a missing closing brace, a G among the digits, and a text of the
  // right length whose first dash is in the wrong place.
  for (auto faulty : {u"", u"{00020400-1234-ABCD-C000-0123456789AB",
                      u"{00020400-1234-ABCD-C000-0123456789AG}", u"{000204001234-ABCD-C000-0123456789AB-}"}) {
    EXPECT_FALSE(ParseGuid(faulty, &read)) << String(faulty).str().size();
  }
}

TEST(Variant, CopiesDeeply) {
  Array<VARIANT> array(VT_VARIANT, 2);
  // Detach leaves the temporary empty, so its destructor doesn't free the text that the array now
  // owns.
  array.items()[0] = Variant(u"north").Detach();
  array.items()[1] = Variant(NewMemoryStream().get()).Detach();
  Variant value = array.ToVariant();
  Variant copy = value;
  // This ends the original array; the items read below can only come from the copy.
  value = Variant(1.5);
  auto items = ArrayItems<VARIANT>(copy, VT_VARIANT);
  ASSERT_EQ(items.size(), 2u);
  EXPECT_EQ(View(items[0].bstrVal), u"north");
  // The stream was made as a temporary, so the copied item's own reference is what keeps it alive.
  EXPECT_TRUE(static_cast<Variant&>(items[1]).Object<IStream>());
}

TEST(Variant, FollowsReferences) {
  int32_t number = 7;
  VARIANT inner, outer;
  inner.vt = VT_BYREF | VT_I4;
  inner.plVal = &number;
  // Two steps lie between outer and the number. The copy must follow both and end as a plain VT_I4
  // without VT_BYREF.
  outer.vt = VT_BYREF | VT_VARIANT;
  outer.pvarVal = &inner;
  Variant value;
  EXPECT_EQ(CopyVariantInd(&value, &outer), S_OK);
  EXPECT_EQ(value.vt, VT_I4);
  EXPECT_EQ(value.lVal, 7);
}

TEST(MemoryStream, ShortReadsSucceedAndExactOnesFail) {
  Ref<IStream> stream = NewMemoryStream();
  ASSERT_EQ(WriteValue(stream, int32_t{0x01020304}), S_OK);
  // The number is stored as 04 03 02 01. Two bytes before the end, 02 01 remain, which read as
  // 0x0102 because value began as zero.
  ASSERT_EQ(stream->Seek(-2, STREAM_SEEK_END, nullptr), S_OK);
  EXPECT_EQ(BytesLeft(stream), 2u);
  int32_t value = 0;
  uint32_t read = 0;
  EXPECT_EQ(stream->Read(&value, 4, &read), S_OK);
  EXPECT_EQ(read, 2u);
  EXPECT_EQ(value, 0x0102);
  ASSERT_EQ(stream->Seek(2, STREAM_SEEK_SET, nullptr), S_OK);
  // From position 2 only two of the four bytes are left: the plain Read above succeeds with that,
  // ReadExact doesn't.
  EXPECT_EQ(ReadValue(stream, &value), E_FAIL);
  EXPECT_EQ(stream->Seek(-1, STREAM_SEEK_SET, nullptr), E_INVALIDARG);
}

}  // namespace
}  // namespace com
