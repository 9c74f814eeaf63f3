// What packages bring to their survey classes: keys of a model and an extension.
#include "com/answer.h"
#include "fieldstore/queries/selection_set.h"
#include "fieldstore/testing/survey_workspace.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// One GUID is both the library ID and the class ID of PointsModel in the table below, and
// CreateSurveyClass gets it again as the model of the class.
constexpr CLSID kModel = "{0A54B6A0-6C07-4F3E-A0B5-1B0C3B3A0F01}"_guid;
constexpr CLSID kExtension = "{0A54B6A0-6C07-4F3E-A0B5-1B0C3B3A0F02}"_guid;

// Points are unique by Name, Height and Order.
class PointsDef final : public com::Object<PointsDef, ISurveyClassDef> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Points", Name); }
  // One index, and get_Index ignores the number it is asked for. With a higher count the same
  // index would come back for each number.
  HRESULT get_IndexCount(int32_t* IndexCount) override { return com::Answer(1, IndexCount); }
  HRESULT get_Index(int32_t, IHostIndex** Index) override {
    const Ref<IHostIndexEdit> index = New<IHostIndexEdit>(CLSID_HostIndex);
    index->put_IsUnique(VARIANT_TRUE);
    // These fields are made anew and stand at 0, 1 and 2, while the table of the fixture has Code
    // at 2 and Order at 3. The key has to be matched by name, not by position.
    index->putref_Fields(FieldsOf({NewField(u"Name", hostFieldString), NewField(u"Height", hostFieldDouble),
                                   NewField(u"Order", hostFieldSingle)}));
    return index.As<IHostIndex>().CopyTo(Index);
  }

  // The rest of the interface has to be here, or the class would be abstract. Only the name and
  // the index have an answer.
  HRESULT get_AliasName(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_SurveyObjectType(voskSurveyObjectType*) override { return E_NOTIMPL; }
  HRESULT get_ExtensionClsid(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_ObjectClsid(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_ModelID(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_FieldCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_Field(int32_t, IHostField**) override { return E_NOTIMPL; }
  HRESULT get_Fields(IHostFields**) override { return E_NOTIMPL; }
  HRESULT get_RelCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT GetFieldSR(int32_t, IUnitbase**, IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT GetRel(int32_t, ISurveyClassDef**, IRoleDomain**) override { return E_NOTIMPL; }
  HRESULT get_GeometryDef(IHostGeometryDef**) override { return E_NOTIMPL; }
  HRESULT get_ConfigKeyword(BSTR*) override { return E_NOTIMPL; }
};

class PointsModel final : public com::Object<PointsModel, ISurveyModel> {
 public:
  HRESULT get_SurveyClassDefCount(int32_t* Count) override { return com::Answer(1, Count); }
  HRESULT get_SurveyClassDef(int32_t, ISurveyClassDef** Def) override {
    return com::Make<PointsDef>().CopyTo(Def);
  }

  HRESULT get_Name(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Description(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_ID(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_ParentModelCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT GetParentModelInfo(int32_t, IHostIdentifier**, voskSurveyModelDependencyType*) override {
    return E_NOTIMPL;
  }
  HRESULT get_SurveyExtensionCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_SurveyExtensionClsid(int32_t, IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_SurveyFields(IHostFields**) override { return E_NOTIMPL; }
  HRESULT GetSurveyFieldSR(int32_t, IUnitbase**, IHostIdentifier**) override { return E_NOTIMPL; }
};

// Its class takes no relations with others.
class Loner final : public com::Object<Loner, ISurveyClassExtension, ISurveyClassDescription,
                                       ISurveyClassConnectivityDescription> {
 public:
  // Shared by all instances, so a second Init replaces the helper of the first. Init fills it,
  // Shutdown empties it, and a test below takes it out to hold it past the life of the class.
  static inline Ref<ISurveyClassHelper> helper;

  HRESULT Init(ISurveyClassHelper* Helper) override {
    helper = Helper;
    return S_OK;
  }
  HRESULT Shutdown() override {
    helper.Reset();
    return S_OK;
  }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"Benchmark", Category); }
  HRESULT get_RequiredFields(IHostFields**) override { return E_NOTIMPL; }
  HRESULT get_SupportedRoles(IHostIdentifier*, IHostIdentifier*, IHostIdentifier*, IRoleDomain**) override {
    return E_NOTIMPL;
  }
  HRESULT IsConnectable(IHostIdentifier*, IHostIdentifier*, IHostIdentifier*,
                        VARIANT_BOOL* IsConnectable) override {
    // Says no whatever it is asked, so a relation that the two types would allow has to be refused
    // because of this class.
    return com::Answer(VARIANT_FALSE, IsConnectable);
  }
};

struct ClassPackages : testing::Test {
  ClassPackages() {
    static const com::Library library = {
        .libid = kModel,
        .name = u"Points",
        .classes = {com::Class<PointsModel>(kModel, u"Points.Model.1"),
                    com::Class<Loner>(kExtension, u"Points.Extension.1")},
    };
    // The classes have to be on offer before CreateSurveyClass, which gets only the IDs of the
    // model and the extension and has to find the classes by them.
    com::OfferClasses(library);
    Ref<IHostIdentifier> model, extension;
    common::CreateUID(kModel, &model);
    common::CreateUID(kExtension, &extension);
    // The order here sets the field numbers that the tests use: Name 0, Height 1, Code 2, Order 3.
    fields = FieldsOf({NewField(u"Name", hostFieldString, true, 20), NewField(u"Height", hostFieldDouble),
                       NewField(u"Code", hostFieldInteger), NewField(u"Order", hostFieldSingle)});
    // EXPECT and not ASSERT, because ASSERT returns from the function in a way that a constructor
    // does not allow.
    EXPECT_EQ(dataset->CreateSurveyClass(String(u"Points").get(), voskSurveySOSurveyPoint, extension, nullptr,
                                         fields, nullptr, nullptr, model, points.Out()),
              S_OK);
    EXPECT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  }
  // The point comes back unstored, so that a test can judge the result of Store itself. Code stays
  // unset, as it is no part of the key.
  Ref<ISurveyPoint> NewSurveyPoint(const char16_t* name, double height) {
    Ref<ISurveyPoint> point;
    EXPECT_EQ(points.As<ISurveyPointClass>()->NewSurveyPoint(survey, point.Out()), S_OK);
    EXPECT_EQ(point->put_Value(0, Variant(name)), S_OK);
    EXPECT_EQ(point->put_Value(1, Variant(height)), S_OK);
    // As a single this is about 0.10000000149, so a key check that looked for the double 0.1 would
    // miss it. It is the same for each point, which leaves Name and Height to tell them apart.
    EXPECT_EQ(point->put_Value(3, Variant(0.1f)), S_OK);
    return point;
  }

  // Members are set up in this order and before the body of the constructor: the dataset needs the
  // workspace, and the body needs the dataset.
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<IHostFields> fields;
  Ref<ISurveyClass> points;
  Ref<ISurvey> survey;
};

TEST_F(ClassPackages, KeysOfTheModelAreUnique) {
  const Ref<ISurveyClassInternal> internal = points.As<ISurveyClassInternal>();
  // Field 1 is Height, which is in the index of PointsDef. Field 2 is Code, which is not.
  EXPECT_EQ(internal->IsKeyField(1), 1);
  EXPECT_EQ(internal->IsKeyField(2), 0);
  // A class of the same name in another dataset has no model.
  const Ref<ISurveyClass> others =
      NewClass(NewDataset(workspace, u"Other"), u"Points", voskSurveySOSurveyPoint, fields);
  EXPECT_EQ(others.As<ISurveyClassInternal>()->IsKeyField(0), 0);
  // The sum is 0.30000000000000004. Cut to 15 digits it would read 0.3, and two different keys
  // would look the same.
  const double height = 0.1 + 0.2;  // needs all its digits
  // The apostrophe would end a quoted text too early if the name went into a where clause as it
  // is.
  const Ref<ISurveyPoint> first = NewSurveyPoint(u"O'Neill", height);
  ASSERT_EQ(first->Store(), S_OK);
  // Stored a second time, the point meets its own row with its own key. That must not count as a
  // duplicate.
  EXPECT_EQ(first->Store(), S_OK);
  // Same name and order, and a height that differs only in the last digits: another key, so it is
  // stored.
  EXPECT_EQ(NewSurveyPoint(u"O'Neill", 0.3)->Store(), S_OK);
  const Ref<ISurveyPoint> same = NewSurveyPoint(u"O'Neill", height);
  // Starts as the opposite of the expected answer, so the call has to write it.
  VARIANT_BOOL unique = VARIANT_TRUE;
  EXPECT_EQ(internal->IsKeyUnique(same, &unique), S_OK);
  EXPECT_EQ(unique, VARIANT_FALSE);
  EXPECT_TRUE(FAILED(same->Store()));
  // The point that was just refused now goes in. With the check off, the file can hold two rows
  // with one key.
  EXPECT_EQ(internal->SetSkipKeyCheck(VARIANT_TRUE), S_OK);  // as imports do
  EXPECT_EQ(same->Store(), S_OK);
}

TEST_F(ClassPackages, ExtensionsSpeakForTheirClass) {
  String category;
  EXPECT_EQ(points->GetCategory(category.Out()), S_OK);
  EXPECT_EQ(category, u"Benchmark");
  const Ref<ISurveyClass> computations = NewClass(dataset, u"Comps", voskSurveySOComputation);
  // The computations are made without an extension, so the refusal comes from that of the points,
  // the class passed in. The table must stay empty after it.
  EXPECT_EQ(computations.As<ISurveyClassConnectivity>()->Add(points, nullptr), E_INVALIDARG);
  EXPECT_EQ(Rows(workspace, u"SDB_SCConn"), "");

  // Taken out of the static member, so that this reference outlasts a Shutdown of the extension.
  const Ref<ISurveyClassHelper> helper = std::move(Loner::helper);
  Ref<ISurveyClass> found;
  EXPECT_EQ(helper->get_SurveyClass(found.Out()), S_OK);
  EXPECT_EQ(found.get(), points.get());
  found.Reset();
  points.Reset();
  // Both references of the test to the class are gone by now. The helper still answers S_OK, but
  // with null: holding the helper does not keep the class alive.
  EXPECT_EQ(helper->get_SurveyClass(found.Out()), S_OK);
  EXPECT_FALSE(found);
}

TEST_F(ClassPackages, SelectionsGiveSurveyObjects) {
  for (const char16_t* name : {u"a", u"b", u"c"}) ASSERT_EQ(NewSurveyPoint(name, 1)->Store(), S_OK);
  const Ref<ISurveyObjectFilter> notA = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  notA->put_WhereClause(String(u"Name <> 'a'").get());
  Ref<ISurveySelectionSet> all, selected, rest;
  Ref<IEnumSurveyObject> objects;
  Ref<ISurveyObject> object;
  int32_t count = 0, id = 0;
  ASSERT_EQ(SelectSurveyObjects(points, nullptr, 1, 1, nullptr, all.Out()), S_OK);
  // The points a, b and c have the IDs 1, 2 and 3, so this selects 2 and 3. Removing 3 leaves only
  // 2.
  ASSERT_EQ(all->Select(notA, 1, 1, nullptr, selected.Out()), S_OK);
  EXPECT_EQ(selected->Remove(3), S_OK);
  EXPECT_EQ(selected->get_Count(&count), S_OK);
  EXPECT_EQ(count, 1);
  // All three less 2 gives 1 and 3. The search then drops 1, whose name is a, so 3 is the one
  // object found.
  ASSERT_EQ(all->Combine(selected, hostSetDifference, rest.Out()), S_OK);
  ASSERT_EQ(rest->Search(notA, VARIANT_FALSE, objects.Out()), S_OK);
  ASSERT_EQ(objects->Next(object.Out()), S_OK);
  EXPECT_EQ(object->get_ID(&id), S_OK);
  EXPECT_EQ(id, 3);
  EXPECT_EQ(objects->Next(object.Out()), S_FALSE);

  const Ref<ISurveyClass> others = NewClass(dataset, u"Others", voskSurveySOSurveyPoint);
  Ref<ISurveySelectionSet> foreign;
  ASSERT_EQ(SelectSurveyObjects(others, nullptr, 1, 1, nullptr, foreign.Out()), S_OK);
  // Refused although the other set is empty: what counts is that it belongs to another class.
  EXPECT_EQ(all->Combine(foreign, hostSetUnion, rest.Out()), E_INVALIDARG);
}

}  // namespace
