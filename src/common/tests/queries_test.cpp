// Questions to survey classes and their objects.
#include <gtest/gtest.h>

#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "common/objects/where_clause.h"
#include "common/stream_items.h"
#include "common/surveys/survey_prefix.h"
#include "common/tests/fakes.h"
#include "common/tests/survey_fakes.h"

namespace common {
namespace {

// Makes the class that most tests here search. Its objects have the IDs 0 to 3, and their names
// are chosen for the hard cases: one with a quote, an empty one and one that occurs twice. The
// filter class is offered first, so that code which creates a filter by its CLSID gets the fake.
com::Ref<FakeClass> Points() {
  Offer({com::Class<FakeFilter>(CLSID_SurveyObjectFilter, u"Test.Filter.1")});
  const com::Ref<FakeClass> points = com::Make<FakeClass>();
  int32_t id = 0;
  for (const char16_t* name : {u"A1", u"O'Neill", u"", u"A1"})
    points->objects.push_back(com::Make<FakeObject>(id++, name));

  com::Ref<IHostFields> fields;
  com::Ref<IHostField> field;
  com::Ref<IHostDomain> codes;
  EXPECT_EQ(com::CreateObject(CLSID_HostFields, &fields), S_OK);
  for (const char16_t* name : {u"NAME", u"KIND"}) {
    EXPECT_EQ(com::CreateObject(CLSID_HostField, &field), S_OK);
    field.As<IHostFieldEdit>()->put_Name(com::String(name).get());
    field.As<IHostFieldEdit>()->put_Type(hostFieldInteger);
    fields.As<IHostFieldsEdit>()->AddField(field);
  }
  EXPECT_EQ(com::CreateObject(CLSID_HostCodedValueDomain, &codes), S_OK);
  codes->AddCode(com::Variant(int32_t{2}), com::String(u"Bolt").get());
  // After the loop field still holds the last one made, KIND, so only field 1 has a domain and
  // NAME has none.
  EXPECT_EQ(field.As<IHostFieldEdit>()->putref_Domain(codes.As<IHostDomainKind>()), S_OK);
  points->fields = fields;
  return points;
}

// An ID of 1 is enough to make two objects the same, but -1 is what every unsaved object has, so
// those are the same only if they are one object. No object at all counts as deleted.
TEST(SurveyObjects, UnsavedOnesAreOnlyThemselves) {
  const com::Ref<FakeObject> stored = com::Make<FakeObject>(1, u""), twin = com::Make<FakeObject>(1, u"");
  const com::Ref<FakeObject> fresh = com::Make<FakeObject>(-1, u""), other = com::Make<FakeObject>(-1, u"");
  EXPECT_TRUE(IsSameSurveyObject(stored, twin));
  EXPECT_TRUE(IsSameSurveyObject(fresh, fresh));
  EXPECT_FALSE(IsSameSurveyObject(fresh, other));
  EXPECT_FALSE(IsSameSurveyObject(stored, nullptr));
  EXPECT_EQ(GetSurveyObjectPersistState(fresh), PersistState::kNew);
  EXPECT_EQ(GetSurveyObjectPersistState(stored), PersistState::kStored);
  EXPECT_EQ(GetSurveyObjectPersistState(nullptr), PersistState::kDeleted);
  stored->value = com::Variant(12.0);
  // Values are compared as numbers, whatever their types: the integer 12 matches the stored double
  // 12.0. An empty value doesn't match it.
  EXPECT_TRUE(HasFieldValue(com::Variant(int32_t{12}), stored, 0));
  EXPECT_FALSE(HasFieldValue(com::Variant(), stored, 0));
}

// The second argument is the object related so far and the third the new one, and null on either
// side makes the call an addition or a removal. Putting the same object again gives S_FALSE, and
// an unsaved one is refused. Neither may touch the relation, so the log holds just three entries
// for the five calls.
TEST(SurveyObjects, RelationsMoveToTheNewPart) {
  const com::Ref<FakeObject> owner = com::Make<FakeObject>(1, u""), a = com::Make<FakeObject>(2, u""),
                             b = com::Make<FakeObject>(3, u""), fresh = com::Make<FakeObject>(-1, u"");
  IUnknown* face = owner->Unknown();
  EXPECT_EQ(SetRelatedObject(face, nullptr, a, 1), S_OK);
  EXPECT_EQ(SetRelatedObject(face, a, a, 1), S_FALSE);
  EXPECT_EQ(SetRelatedObject(face, a, fresh, 1), E_INVALIDARG);
  EXPECT_EQ(SetRelatedObject(face, a, b, 1), S_OK);
  EXPECT_EQ(SetRelatedObject(face, b, nullptr, 1), S_OK);
  EXPECT_EQ(owner->log, "add modify remove ");
}

TEST(SurveySearch, TextsAreQuoted) {
  const com::Ref<FakeClass> points = Points();
  com::Ref<ISurveyObject> found;
  EXPECT_EQ(FindSurveyObjectByFieldValue(points, u"NAME", u"O'Neill", &found), S_OK);
  EXPECT_EQ(GetSurveyObjectIDs(found).id, 1);
  // Unless its quote is doubled, this text would end the literal and go on as a condition. As a
  // plain name it finds nothing, which is S_OK with found set to null, not an error.
  EXPECT_EQ(FindSurveyObjectByFieldValue(points, u"NAME", u"' OR 1=1", &found), S_OK);
  EXPECT_FALSE(found);
}

// Case doesn't matter for a match, but an exact one wins. "a1" fits the objects 0, 3 and 4 and has
// to give 4; "A1" is the exact name of 0 and 3, of which the first is taken; "o'neill" has no
// exact match, so 1 will do.
TEST(SurveySearch, WhoHasExactlyTheTextGoesFirst) {
  const com::Ref<FakeClass> points = Points();
  com::Ref<ISurveyObject> found;
  points->objects.push_back(com::Make<FakeObject>(4, u"a1"));
  for (const auto& [name, id] : {std::pair(u"a1", 4), std::pair(u"A1", 0), std::pair(u"o'neill", 1)}) {
    EXPECT_EQ(FindSurveyObjectByFieldValue(points, u"NAME", name, &found), S_OK);
    EXPECT_EQ(GetSurveyObjectIDs(found).id, id);
  }
}

// A file's points would be made anew, beside those that the search had still to find.
TEST(SurveySearch, ThatBreaksOffFails) {
  // Hands out two objects and from then on returns whatever end holds.
  struct Broken final : com::Object<Broken, IEnumSurveyObject> {
    HRESULT Next(ISurveyObject** Object) override {
      *Object = nullptr;
      return left-- > 0 ? com::Ref<ISurveyObject>(com::Make<FakeObject>(1, u"")).CopyTo(Object) : end;
    }
    HRESULT Reset() override { return E_NOTIMPL; }
    int left = 2;
    HRESULT end = S_FALSE;
  };
  // S_FALSE is the regular end of an enumeration and becomes S_OK, while a failure has to come
  // through. The two objects before it are visited in both cases, so only the result tells that
  // the search is incomplete.
  for (const auto& [end, result] : {std::pair(S_FALSE, S_OK), {E_FAIL, E_FAIL}}) {
    const com::Ref<Broken> objects = com::Make<Broken>();
    int count = 0;
    objects->end = end;
    EXPECT_EQ(ForEachFound(objects,
                           [&](ISurveyObject*) {
                             ++count;
                             return S_OK;
                           }),
              result);
    EXPECT_EQ(count, 2);
  }
}

TEST(SurveySearch, SurveysByNumberOrText) {
  const com::Ref<FakeDataset> dataset = com::Make<FakeDataset>();
  dataset->points = Points();
  com::Ref<ISurvey> survey;
  // What matters is the condition that arrives in the dataset, not the result. The text 12 goes
  // into it without quotes, so a text has to be a number; "1 OR 1=1" would otherwise turn into a
  // condition that is true everywhere.
  EXPECT_EQ(FindSurveyByID(dataset->Unknown(), com::Variant(u"12"), &survey), E_FAIL);
  EXPECT_EQ(dataset->where, u"NAME=12");
  EXPECT_EQ(FindSurveyByID(dataset->Unknown(), com::Variant(u"1 OR 1=1"), &survey), E_INVALIDARG);
}

TEST(SurveyPrefix, StandsBeforeNamesAndIsReadOnce) {
  constexpr CLSID model = "{3C1B2B9E-5C61-4C1D-8E55-0A2D2B7C9E01}"_guid;
  Offer({com::Class<FakeModel>(model, u"Test.Model.1")});
  const com::Ref<FakeDataset> dataset = com::Make<FakeDataset>();
  dataset->points = Points();
  // The model is known by its CLSID only, so the test can't set up an instance and hands over the
  // fields through a static member.
  FakeModel::fields = dataset->points->fields;
  const com::Ref<FakeSurvey> survey = com::Make<FakeSurvey>(), other = com::Make<FakeSurvey>();
  survey->dataset = other->dataset = dataset;
  survey->prefix = com::Variant(12.5);
  other->prefix = com::Variant::Null();

  ModelSurveyFieldValue prefix(model, 1, u".");
  com::String text;
  EXPECT_EQ(prefix.GetText(survey, u"P1", &text), S_OK);
  // The second name has to use the prefix kept from the first, so the survey is read just once.
  EXPECT_EQ(prefix.GetText(survey, u"P2", &text), S_OK);
  EXPECT_EQ(text, u"12.5.P2");
  EXPECT_EQ(survey->reads, 1);
  // The kept prefix belongs to one survey and mustn't be used for another. A null prefix becomes
  // an empty text, but the separator stays: ".P3".
  EXPECT_EQ(prefix.GetText(other, u"P3", &text), S_OK);
  EXPECT_EQ(text, u".P3");
}

TEST(SurveyFields, HaveNamesAndCodes) {
  const com::Ref<FakeClass> points = Points();
  IUnknown* face = points->Unknown();
  com::String name;
  com::Ref<IHostDomain> domain;
  EXPECT_EQ(GetFieldNameByIndex(face, 1, true, &name), S_OK);
  EXPECT_EQ(name, u"KIND");
  EXPECT_EQ(GetFieldNameByIndex(face, -1, true, &name), E_INVALIDARG);
  EXPECT_EQ(GetSurveyFieldName(face, 0, &name), S_OK);
  EXPECT_EQ(GetSurveyFieldName(face, 3, &name), E_FAIL);
  // A field without a domain is no error: the call succeeds and gives null. Asking that null for a
  // name does fail, with E_UNEXPECTED.
  EXPECT_EQ(GetFieldDomain(face, 0, &domain), S_OK);
  EXPECT_FALSE(domain);
  EXPECT_EQ(GetCodedValueName(domain, com::Variant(int32_t{2}), &name), E_UNEXPECTED);
  EXPECT_EQ(GetFieldDomain(face, 1, &domain), S_OK);
  EXPECT_EQ(GetCodedValueName(domain, com::Variant(int32_t{2}), &name), S_OK);
  EXPECT_EQ(name, u"Bolt");
  // A code matches only in its own type, so a 16-bit 2 isn't the 32-bit 2 of the domain. That
  // still succeeds, but "Bolt" from the call before has to be cleared from name.
  EXPECT_EQ(GetCodedValueName(domain, com::Variant(int16_t{2}), &name), S_OK);
  EXPECT_TRUE(name.empty());
}

TEST(StreamItems, DescribeFields) {
  const com::Ref<FakeClass> points = Points();
  com::Ref<IHostField> field, read;
  points->fields->get_Field(1, field.Out());
  const com::Ref<IStream> stream = com::NewMemoryStream();
  EXPECT_EQ(WriteFieldToStream(stream, field), S_OK);
  // The size announced beforehand must be exactly what the writing takes up.
  uint64_t size = 0, written = 0;
  EXPECT_EQ(GetFieldStreamSize(field, &size), S_OK);
  stream->GetSize(&written);
  EXPECT_EQ(size, written);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(ReadFieldFromStream(stream, nullptr, &read), S_OK);
  com::String name;
  // Starts as another type than the one written, so that the reading has to set it.
  HostFieldType type = hostFieldBlob;
  read->get_Name(name.Out());
  read->get_Type(&type);
  EXPECT_EQ(name, u"KIND");
  EXPECT_EQ(type, hostFieldInteger);
  // From here the reader meets the middle of the record and has to fail instead of making a field
  // of it.
  stream->Seek(4, STREAM_SEEK_SET, nullptr);
  EXPECT_TRUE(FAILED(ReadFieldFromStream(stream, nullptr, &read)));
}

// A clause is tried out when it is set. One that can't run is refused and the one before stays;
// null is accepted too.
TEST(WhereClause, KeepsTheLastOneThatRan) {
  com::Ref<SchemaWhereClauseDef> def;
  ASSERT_EQ(com::Create(&def, u"Points", Points(), u""), S_OK);
  const com::String good(u"NAME = 'nobody'"), bad(u"NONSENSE");
  com::String clause;
  EXPECT_EQ(def->put_WhereClause(good.get()), S_OK);  // finding nothing is no fault
  EXPECT_EQ(def->put_WhereClause(bad.get()), E_FAIL);
  EXPECT_EQ(def->get_WhereClause(clause.Out()), S_OK);
  EXPECT_EQ(clause, good);
  EXPECT_EQ(def->put_WhereClause(nullptr), S_OK);
}

// For KIND the values are the domain itself, so the names of the codes come along. NAME has no
// domain and gives the texts found in the objects; the empty name of the third one doesn't turn
// up.
TEST(WhereClause, OffersCodesOrTexts) {
  const com::Ref<FakeClass> points = Points();
  com::Ref<SchemaWhereClauseDef> def;
  ASSERT_EQ(com::Create(&def, u"Points", points, u""), S_OK);
  com::Ref<IHostField> field;
  com::Ref<IUnknown> values;
  points->fields->get_Field(1, field.Out());
  EXPECT_EQ(def->GetUniqueValues(field, values.Out()), S_OK);
  EXPECT_TRUE(values.As<IHostDomain>());
  points->fields->get_Field(0, field.Out());
  EXPECT_EQ(def->GetUniqueValues(field, values.Out()), S_OK);
  const auto texts = values.As<IHostEnumStrings>();
  ASSERT_TRUE(texts);
  std::u16string all;
  for (com::String text; texts->Next(text.Out()) == S_OK;) all += text.str() + u",";
  EXPECT_EQ(all, u"A1,O'Neill,A1,");
}

}  // namespace
}  // namespace common
