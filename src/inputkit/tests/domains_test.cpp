// What fields may hold, and how typed texts become values.
#include "common/packages/testing/package_dataset.h"
#include "idl/inputkit.h"
#include "os/locale.h"
#include "os/text.h"

namespace {

using namespace package_testing;

// "code:text" of the first match and all that follow.
std::string Matches(IValueDomain* domain, const char16_t* start, const char16_t* end, bool wildcard,
                    const VARIANT& from = Variant::Null()) {
  // A failed call ends the loop just as a missing match does, so an empty result alone doesn't
  // tell the two apart.
  std::string found;
  Variant code;
  String text;
  HRESULT result = domain->GetFirstCode(from, String(start).get(), String(end).get(),
                                        wildcard ? VARIANT_TRUE : VARIANT_FALSE, code.Out(), text.Out());
  while (result == S_OK && !code.IsNull()) {
    // Domains may hand out codes of other types; `lVal` may be read only after this conversion.
    EXPECT_EQ(code.ChangeType(VT_I4), S_OK);
    found += std::to_string(code.lVal) + ":" + os::ToUtf8(text) + " ";
    // No search text is passed here: the domain itself remembers where the search stands, so two
    // searches on one domain can't be interleaved.
    result = domain->GetNextCode(code.Out(), text.Out());
  }
  return found;
}

TEST(ValueDomains, AListIsSearchedWhileSomebodyTypes) {
  const auto list = New<ISimpleListValueDomain>(CLSID_SimpleListValueDomain);
  EXPECT_EQ(Matches(list, u"", u"", true), "");
  const std::pair<int32_t, const char16_t*> entries[] = {{3, u"Beta"}, {1, u"Alpha"}, {2, u"alpine"}};
  for (const auto& [code, text] : entries) EXPECT_EQ(list->Add(Variant(code), String(text).get()), S_OK);
  // Code 2 is taken already, and the string "4" is no integer like the codes before it.
  EXPECT_EQ(list->Add(Variant(2), String(u"x").get()), E_INVALIDARG);
  EXPECT_EQ(list->Add(Variant(u"4"), String(u"x").get()), E_INVALIDARG);

  // With the wildcard a text has to begin with `start`; without it the whole text must match. Case
  // is ignored in both until CompareCase is set.
  EXPECT_EQ(Matches(list, u"al", u"", true), "1:Alpha 2:alpine ");
  EXPECT_EQ(Matches(list, u"al", u"", false), "");
  EXPECT_EQ(Matches(list, u"ALPHA", u"", false), "1:Alpha ");
  // `end` is what the text must end with: Alpha and alpine both begin with "a", but only alpine
  // ends with "e".
  EXPECT_EQ(Matches(list, u"a", u"e", true), "2:alpine ");
  // The search starts at the given code and includes it, so Alpha with code 1 is left out.
  EXPECT_EQ(Matches(list, u"a", u"", true, Variant(2)), "2:alpine ");
  EXPECT_EQ(list->put_CompareCase(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Matches(list, u"al", u"", true), "2:alpine ");

  EXPECT_EQ(Matches(list, u"42", u"", true), "") << "only what is listed";
  // Once the list isn't fixed, a text that isn't listed is read as a value: "4" and "2" are joined
  // to "42", which gives code 42. Codes such as 77 count as valid too.
  EXPECT_EQ(list->put_DomainFixed(VARIANT_FALSE), S_OK);
  EXPECT_EQ(Matches(list, u"4", u"2", true), "42:42 ");
  VARIANT_BOOL valid = VARIANT_FALSE;
  EXPECT_EQ(list->CodeValid(Variant(77), &valid), S_OK);
  EXPECT_TRUE(valid);
}

TEST(ValueDomains, TypedTextsAreReadAsTheUserWritesThem) {
  // The expected texts depend on this locale: a comma before decimals, dots within dates, the day
  // before the month.
  os::SetUserLocale(os::Locale::Of("de-DE"));
  const auto all = New<ISimpleValueDomain>(CLSID_SimpleValueDomain);
  // Nothing is rounded or guessed: "2,5" is no integer, "0.005" no German number and "2026" alone
  // no date. What is accepted comes back in the locale's own form, so "1.2.2026" becomes
  // "01.02.2026" and "wahr" becomes "Wahr".
  const struct {
    VARTYPE type;
    const char16_t* text;
    const char16_t* read;  // null: refused
  } cases[] = {{VT_I4, u"12", u"12"},       {VT_I4, u"abc", nullptr},
               {VT_I4, u"2,5", nullptr},    {VT_I4, u"", nullptr},
               {VT_R8, u"12,5", u"12,5"},   {VT_R8, u"0.005", nullptr},
               {VT_BOOL, u"wahr", u"Wahr"}, {VT_DATE, u"1.2.2026", u"01.02.2026"},
               {VT_DATE, u"x", nullptr},    {VT_DATE, u"2026", nullptr},
               {VT_BSTR, u"A1", u"A1"}};
  for (const auto& given : cases) {
    SCOPED_TRACE(os::ToUtf8(given.text));
    Variant code;
    String text;
    EXPECT_EQ(all->put_VarType(given.type), S_OK);
    // A text that can't be read is no error but S_FALSE, and the code is then null rather than
    // empty.
    EXPECT_EQ(all->GetFirstCode(VARIANT(), String(given.text).get(), nullptr, VARIANT_FALSE, code.Out(),
                                text.Out()),
              given.read ? S_OK : S_FALSE);
    EXPECT_EQ(code.vt, given.read ? given.type : VARTYPE{VT_NULL});
    if (!given.read) continue;
    EXPECT_EQ(all->GetText(code, text.Out()), S_OK);
    EXPECT_EQ(text, given.read);
  }
}

// Without a field the domain searches the surveys' names; with one, that field's values.
struct SurveyDomain : PackageDataset {
  Ref<ISurveyListValueDomain> Domain(int32_t cacheSize, int32_t field = -1) {
    const auto domain = New<ISurveyListValueDomain>(CLSID_SurveyListValueDomain);
    EXPECT_EQ(domain->SetSearchParm(dataset, nullptr, field, cacheSize), S_OK);
    return domain;
  }
};

// Few surveys are read once, many are searched; both find the same.
TEST_F(SurveyDomain, SurveysAreFoundByNameAndPrefix) {
  // The names hold what a database pattern could misread: an underscore, a percent sign, a quote
  // and a letter beyond ASCII. Roads is there already as survey 1, so these get 2 to 4, and Ports
  // gets 5.
  for (const char16_t* name : {u"Rail_ways", u"\u00D6stlich", u"Bob's 100%"}) NewSurvey(name);
  const Ref<ISurvey> second = NewSurvey(u"Ports");
  Ref<ISchema> schema;
  int32_t prefix = -1;
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(schema.Out()), S_OK);
  ASSERT_EQ(schema->FindField(String(u"NamePrefix").get(), &prefix), S_OK);
  EXPECT_EQ(second->put_Value(prefix, Variant(u"Q")), S_OK);
  // Five surveys fit into a cache of 50 but not into one of 0, so the same expectations run
  // through both ways of searching.
  for (const int32_t cacheSize : {50, 0}) {
    SCOPED_TRACE(cacheSize);
    const auto names = Domain(cacheSize), prefixes = Domain(cacheSize, prefix);
    EXPECT_EQ(Matches(names, u"R", u"", true), "1:Roads 2:Rail_ways ");
    EXPECT_EQ(Matches(names, u"Rail_", u"", true), "2:Rail_ways ");
    EXPECT_EQ(Matches(names, u"Road_", u"", true), "") << "a typed _ is no wildcard";
    EXPECT_EQ(Matches(names, u"\u00F6", u"", true), "3:\u00D6stlich ");
    EXPECT_EQ(Matches(names, u"bob's", u"%", true), "4:Bob's 100% ");
    EXPECT_EQ(Matches(names, u"R", u"", true, Variant(2)), "2:Rail_ways ");
    EXPECT_EQ(Matches(prefixes, u"P", u"", true), "1:P1 2:P2 3:P3 4:P4 ") << "as points show it";
    EXPECT_EQ(Matches(prefixes, u"q", u"", false), "5:Q ");
    String text;
    EXPECT_EQ(prefixes->GetText(Variant(3), text.Out()), S_OK);
    EXPECT_EQ(text, u"P3");
    EXPECT_EQ(prefixes->GetText(Variant(77), text.Out()), S_FALSE);
    // `Next` runs through all five surveys, although searches on the same domain came before it.
    int32_t count = 0;
    Variant code;
    while (names->Next(code.Out(), text.Out()) == S_OK) ++count;
    EXPECT_EQ(count, 5);
  }
}

}  // namespace
