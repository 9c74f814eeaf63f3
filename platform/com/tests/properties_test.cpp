/*
 * Saves a control's properties to a stream, checks the stored layout byte by byte, and loads them
 * into a second control. Control keeps its properties in a map, which Invoke reads and writes by
 * member number. Damaged copies of the same bytes then have to be refused.
 */
#include <gtest/gtest.h>

#include <map>

#include "com/object.h"
#include "com/persist.h"

namespace com {
namespace {

class Control final : public Object<Control, IDispatch> {
 public:
  HRESULT Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) override {
    // A read of an unknown member adds an empty variant to the map and returns that.
    if (flags == DISPATCH_PROPERTYGET) return CopyVariant(result, &values[member]);
    values[member] = arguments->rgvarg[0];
    return S_OK;
  }
  std::map<int32_t, Variant> values;
};

TEST(Properties, ComeBackThroughTheControl) {
  // Values are stored in this order, so loading needs the same list in the same order.
  constexpr int32_t kProperties[] = {-514, 3, 4};
  Ref<Control> control = Make<Control>(), copy = Make<Control>();
  control->values = {{-514, Variant(true)}, {3, Variant(u"ab")}, {4, Variant(int32_t{-2})}};
  Ref<IStream> stream = NewMemoryStream();
  ASSERT_EQ(SaveProperties(stream, control.get(), kProperties, 100, 50), S_OK);
  std::vector<std::byte> bytes;
  ASSERT_EQ(ReadAll(stream, &bytes), S_OK);
  // After the 12 bytes at the front, each value has a two-byte type. The truth value takes 2 + 2,
  // the text 2 + 4 for its length + 6 for two characters and a zero, and the number 2 + 4: 34 in
  // all.
  EXPECT_EQ(bytes.size(), 12u + 4 + (2 + 4 + 6) + 6);
  EXPECT_EQ(bytes[12 + 4 + 2], std::byte{6});  // the text's bytes with its zero

  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  int32_t width = 0, height = 0;
  ASSERT_EQ(LoadProperties(stream, copy.get(), kProperties, &width, &height), S_OK);
  EXPECT_EQ(width, 100);
  EXPECT_EQ(height, 50);
  EXPECT_EQ(copy->values[3].Text(), u"ab");
  EXPECT_EQ(copy->values[4].lVal, -2);

  bytes[0] = std::byte{1};  // a later version
  EXPECT_EQ(LoadProperties(NewMemoryStream(bytes), copy.get(), kProperties, &width, &height), E_FAIL);
  // The first byte is put back so that only the length is wrong in the next load.
  bytes[0] = std::byte{0};
  // This is the highest byte of the little-endian length, so 6 becomes 0x7F000006, far beyond the
  // 34 bytes there are.
  bytes[12 + 4 + 5] = std::byte{0x7F};  // a text longer than the stream
  EXPECT_EQ(LoadProperties(NewMemoryStream(bytes), copy.get(), kProperties, &width, &height), E_FAIL);
}

}  // namespace
}  // namespace com
