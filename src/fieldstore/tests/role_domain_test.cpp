/*
 * Checks the lists of role codes with their names, and the rules on which types of survey objects
 * can be connected and in which roles. Domain builds a list through the edit interface and Text
 * turns one into a string, so that one comparison covers codes, names and order. The tests merge
 * such lists, send one through a memory stream and then spoil the count stored in it, and ask the
 * environment for its built-in rules.
 */
#include "fieldstore/relations/role_domain.h"

#include "com/stream.h"
#include "fieldstore/relations/connectivity_rules.h"
#include "geodb/testing/workspace.h"

using namespace fieldstore;

namespace {

using namespace geodb::testing;

// "1:one 2:"
std::string Text(IRoleDomain* domain) {
  int32_t count = 0;
  std::string text;
  domain->get_CodeCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    int32_t value = 0;
    String name;
    domain->get_Value(i, &value);
    domain->get_Name(i, name.Out());
    text +=
        (i ? " " : "") + std::to_string(value) + ":" + std::string(name.view().begin(), name.view().end());
  }
  return text;
}

Ref<IRoleDomainEdit> Domain(std::initializer_list<int32_t> values, const char16_t* name = u"") {
  const Ref<IRoleDomainEdit> domain = New<IRoleDomainEdit>(CLSID_RoleDomainEdit);
  // The count comes first, as it makes the places that put_Value and put_Name then fill by index.
  EXPECT_EQ(domain->put_CodeCount(static_cast<int32_t>(values.size())), S_OK);
  int32_t i = 0;
  for (const int32_t value : values) {
    EXPECT_EQ(domain->put_Value(i, value), S_OK);
    EXPECT_EQ(domain->put_Name(i++, String(name).get()), S_OK);
  }
  return domain;
}

TEST(RoleDomain, Merging) {
  // The name tells which side a code came from. Code 2 is on both sides of the union and comes out
  // as "2:a", so the list merged into keeps its own name.
  const struct {
    std::initializer_list<int32_t> a, b;
    HostSetOperation operation;
    const char* result;
  } cases[] = {{{1, 2}, {2, 3}, hostSetUnion, "1:a 2:a 3:b"},
               {{1, 2, 3}, {3}, hostSetIntersection, "3:a"},
               {{1, 2, 3}, {1, 3, 9}, hostSetDifference, "2:a"},
               {{1, 2}, {2, 3}, hostSetSymmetricDifference, "1:a 3:b"}};
  for (const auto& merge : cases) {
    const Ref<IRoleDomainEdit> domain = Domain(merge.a, u"a");
    EXPECT_EQ(domain->Merge(merge.operation, Domain(merge.b, u"b")), S_OK);
    EXPECT_EQ(Text(domain), merge.result);
  }
  // Code 1 already stands at index 0, and a list takes no code twice.
  EXPECT_EQ(Domain({1, 2})->put_Value(1, 1), E_INVALIDARG);
}

TEST(RoleDomain, StoredFormIsReadBackAndLiesAreRefused) {
  Ref<StoredRoleDomain> domain, read;
  ASSERT_EQ(com::Create(&domain), S_OK);
  ASSERT_EQ(com::Create(&read), S_OK);
  domain->codes().Add(1000, u"In");
  domain->codes().Add(7, u"");
  const Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(domain->Save(stream), S_OK);
  uint64_t size = 0;
  stream->GetSize(&size);
  // The count of values lies at offset 2, where it is overwritten below. The two values take 8
  // bytes; "In" takes 4 and 6 more, the empty name just 4. Together that is 32.
  EXPECT_EQ(size, 2u + 4 + 8 + 4 + (4 + 6) + 4);
  ASSERT_EQ(read->Load(stream), S_OK);
  EXPECT_EQ(Text(read), "1000:In 7:");

  const int32_t huge = 0x40000000;  // a count of values that aren't there
  stream->Seek(2, STREAM_SEEK_SET, nullptr);
  com::WriteValue(stream, huge);
  EXPECT_EQ(read->Load(stream), E_FAIL);
  // A failed Load leaves the list empty, without the codes it had from the Load before.
  EXPECT_EQ(Text(read), "");
}

TEST(ConnectivityRules, TypesAndRoles) {
  const Ref<IConnectivityEnvironment> environment =
      New<IConnectivityEnvironment>(CLSID_FieldstoreEnvironment);
  std::string rows;
  for (int from = 0; from < 5; ++from) {
    for (int to = 0; to < 5; ++to) {
      int32_t value = 9;
      environment->NativeConnectability(static_cast<voskSurveyObjectType>(from),
                                        static_cast<voskSurveyObjectType>(to), &value);
      // Shifts -1, 0 and 1 to the places of '-', '0' and '+'.
      rows += "-0+"[value + 1];
    }
    rows += ' ';
  }
  // One group for each type that a relation starts from. Turning a pair round turns its sign: 0 to
  // 3 is '+', 3 to 0 is '-'.
  EXPECT_EQ(rows, "0--+- +0-0- ++00- -0000 +++00 ");
  Ref<IRoleDomain> domain;
  EXPECT_EQ(
      environment->CreateNativeRoleDomain(voskSurveySOSurveyPoint, voskSurveySOComputation, domain.Out()),
      S_OK);
  EXPECT_EQ(Text(domain), "1000:Input 2000:Output");
  // The listed 1000 and 2000 are where ranges begin, so 2999 is valid while 999 lies below the
  // first.
  EXPECT_TRUE(IsValidNativeRole(2999, voskSurveySOComputation, voskSurveySOSurveyPoint));
  EXPECT_FALSE(IsValidNativeRole(999, voskSurveySOComputation, voskSurveySOSurveyPoint));
  EXPECT_FALSE(IsValidNativeRole(32767, voskSurveySOSimpleMeasurement, voskSurveySOSurveyPoint));
}

}  // namespace
