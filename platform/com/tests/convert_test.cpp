/*
 * Tests how variants change type, how they compare, and how dates map to calendar times.
 * Conversions run once in the user's wording, here German, and once in the invariant one, which
 * must bring numbers back bit for bit. The locale needs no resetting, because the test host sets
 * it before each case.
 */
#include <gtest/gtest.h>

#include "com/date.h"
#include "com/variant.h"
#include "os/locale.h"

namespace com {
namespace {

// German wording has a decimal comma and day.month.year. 0.1 + 0.2 is slightly more than 0.3, yet
// the user reads 0,3. True is -1 as a number. Empty converts to 0 or an empty text, while Null and
// an empty text don't become numbers. 3e9 is beyond the 2147483647 of VT_I4, and 70000 beyond the
// 32767 of VT_I2. Date -1.25 is day -1, 29.12.1899, with its quarter counted forward from
// midnight: 06:00.
TEST(ChangeType, ReadsAndWritesTextsAsTheUserDoes) {
  os::SetUserLocale(os::Locale::Of("de-DE"));
  const struct {
    Variant value;
    VARTYPE type;
    HRESULT result;
    Variant expected;
  } cases[] = {
      {Variant(1234.5), VT_BSTR, S_OK, Variant(u"1234,5")},
      {Variant(0.1 + 0.2), VT_BSTR, S_OK, Variant(u"0,3")},
      {Variant(u"1234,5"), VT_R8, S_OK, Variant(1234.5)},
      {Variant(u""), VT_R8, DISP_E_TYPEMISMATCH, {}},
      {Variant(u"12 m"), VT_I4, DISP_E_TYPEMISMATCH, {}},
      {Variant(u"2,5"), VT_I4, S_OK, Variant(int32_t{2})},
      {Variant(), VT_R8, S_OK, Variant(0.0)},
      {Variant(), VT_BSTR, S_OK, Variant(u"")},
      {Variant::Null(), VT_R8, DISP_E_TYPEMISMATCH, {}},
      {Variant(3e9), VT_I4, DISP_E_OVERFLOW, {}},
      {Variant(int32_t{70000}), VT_I2, DISP_E_OVERFLOW, {}},
      {Variant(true), VT_I4, S_OK, Variant(int32_t{-1})},
      {Variant(u"true"), VT_BOOL, S_OK, Variant(true)},
      {Variant::Date(-1.25), VT_BSTR, S_OK, Variant(u"29.12.1899 06:00:00")},
      {Variant(u"29.12.1899 06:00:00"), VT_DATE, S_OK, Variant::Date(-1.25)},
  };
  for (const auto& [value, type, result, expected] : cases) {
    SCOPED_TRACE(testing::Message() << "type " << value.vt << " to " << type);
    Variant changed = value;
    EXPECT_EQ(changed.ChangeType(type), result);
    // A failed change must leave the variant as it was.
    const Variant& wanted = FAILED(result) ? value : expected;
    EXPECT_EQ(changed.vt, wanted.vt);
    // Null compares as kNull even with itself, so that answer stands for a match here.
    EXPECT_EQ(CompareVariants(changed, wanted), wanted.IsNull() ? Order::kNull : Order::kEqual);
  }

  // Day 46378 counts from 30 December 1899, and .75 of a day is 18:00.
  Variant number(1234.5), date = Variant::Date(46378.75);
  EXPECT_EQ(number.ChangeType(VT_BSTR, 0, Wording::kInvariant), S_OK);
  EXPECT_EQ(number.Text(), u"1234.5");
  for (const Variant& exact : {Variant(0.1 + 0.2), Variant(2 / 3.0f), Variant(1e300 / 3), Variant(0.1)}) {
    Variant copy = exact;
    EXPECT_EQ(copy.ChangeType(VT_BSTR, 0, Wording::kInvariant), S_OK);
    EXPECT_EQ(copy.ChangeType(exact.vt, 0, Wording::kInvariant), S_OK);
    // llVal shares its storage with the floating-point members, so this compares bits and lets no
    // rounding pass.
    EXPECT_EQ(copy.llVal, exact.llVal);
  }
  EXPECT_EQ(date.ChangeType(VT_BSTR, 0, Wording::kInvariant), S_OK);
  EXPECT_EQ(date.Text(), u"2026-12-22 18:00:00");
  EXPECT_EQ(date.ChangeType(VT_DATE, 0, Wording::kInvariant), S_OK);
  EXPECT_EQ(date.date, 46378.75);
}

TEST(CompareVariants, OrdersNumbersTextsAndNulls) {
  // The integer is compared as a fraction; rounding 2.5 to the integer type could make the two
  // equal.
  EXPECT_EQ(CompareVariants(Variant(int32_t{2}), Variant(2.5)), Order::kLess);
  EXPECT_EQ(CompareVariants(Variant(u"b"), Variant(u"A")), Order::kGreater);
  // By code unit "a" would come after "A". The order here is that of words, with case deciding
  // only between equal letters.
  EXPECT_EQ(CompareVariants(Variant(u"a"), Variant(u"A")), Order::kLess);
  EXPECT_EQ(CompareVariants(Variant::Null(), Variant(1.0)), Order::kNull);
  EXPECT_EQ(CompareVariants(Variant(BSTR{}), Variant(u"")), Order::kEqual);
}

// The second time lies before day 0, where the day is negative but the time of day still runs
// forward.
TEST(Date, ReadsBackToTheSecondOverItsRange) {
  for (const os::DateTime& time :
       {os::DateTime{100, 1, 1, 0, 0, 1}, os::DateTime{1899, 12, 29, 23, 59, 59},
        os::DateTime{2024, 2, 29, 12, 34, 56}, os::DateTime{9999, 12, 31, 23, 59, 59}}) {
    const auto date = DateOf(time);
    ASSERT_TRUE(date);
    EXPECT_EQ(CalendarOf(*date), time);
  }
  EXPECT_FALSE(DateOf({2023, 2, 29}));
  // 257 is 1 in eight bits and 65536 + 2023 is 2023 in sixteen, so both would look valid if they
  // were narrowed before the check.
  EXPECT_FALSE(DateOf({2023, 257, 1}));
  EXPECT_FALSE(DateOf({65536 + 2023, 1, 1}));
  EXPECT_FALSE(CalendarOf(kLastDate + 1));
}

}  // namespace
}  // namespace com
