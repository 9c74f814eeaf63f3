// Surveys that were deleted but stay in grey, since others use their points.
#include "fieldstore/testing/survey_objects.h"
#include "treehost/testing/survey_catalog.h"

namespace treehost::testing {
namespace {

// The bases are constructed in this order, so the geodatabase with "Demo" and "Roads" is there
// before the catalog starts.
struct UsedSurvey : survey_testing::SurveyObjects, Catalog {
  UsedSurvey() {
    const Ref<ISurvey> rails = NewSurvey(u"Rails");
    const Ref<IComputation> theirs = NewComputation(rails);
    // The computation belongs to Rails but relates to a point of Roads. That is why Roads can't be
    // deleted outright and is hidden instead.
    EXPECT_EQ(survey_testing::Relate(theirs, NewPoint(u"P"), 1000), S_OK);
    EXPECT_EQ(theirs->Store(), S_OK);
  }
  // Works for entries that end up hidden: besides the question it expects the message that says
  // so. Both answers are queued before the deletion starts.
  void Delete(std::u16string_view path) {
    Select({path});
    driver.Answer(ui::IDYES);
    driver.Next([this] {
      EXPECT_NE(driver.Text().find(u"flagged as deleted"), std::u16string::npos);
      driver.Click(ui::IDOK);
    });
    application->DeleteSelected();
  }
  // An entry has a different menu when its survey is hidden, so the class of the menu tells the
  // tests which state it is in.
  static CLSID MenuOf(IHostCatalogObject* entry) {
    Ref<IHostIdentifier> menu;
    EXPECT_EQ(com::Query<IHostCatalogObjectProperties>(entry)->get_ContextMenu(menu.Out()), S_OK);
    return common::GuidFromUID(menu);
  }
};

struct HiddenSurveys : UsedSurvey {
  HiddenSurveys() { Delete(u"Demo/Roads"); }
};

TEST_F(HiddenSurveys, ComeBack) {
  // The hidden survey keeps its place in the list.
  EXPECT_EQ(Names(u"Demo"), u"Roads, Rails");
  EXPECT_EQ(MenuOf(At(u"Demo/Roads")), CLSID_GxSurveyDeletedMenu);
  Select({u"Demo/Rails"});
  // Rails is live, so there is nothing to bring back.
  EXPECT_FALSE(Enabled(Command(CLSID_UndeleteSurveyCmd)));
  Select({u"Demo/Roads"});
  EXPECT_TRUE(Enabled(Command(CLSID_UndeleteSurveyCmd)));
  // A hidden survey shows a message in place of its property sheet.
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"'Roads' is deleted."));
    driver.Click(ui::IDOK);
  });
  application->ShowProperties();
  // The name of a hidden survey can be given to a new one, but then the hidden one can't return
  // until the name is free again. Renaming the namesake is enough for the second try.
  const Ref<ISurvey> namesake = NewSurvey(u"Roads");
  EXPECT_EQ(Click(CLSID_UndeleteSurveyCmd), E_SDB_DUPLICATEOBJECTNAME);
  EXPECT_EQ(namesake->Rename(String(u"Streets").get()), S_OK);
  EXPECT_EQ(Click(CLSID_UndeleteSurveyCmd), S_OK);
  EXPECT_EQ(MenuOf(At(u"Demo/Roads")), CLSID_GxSurveyMenu);
}

TEST_F(HiddenSurveys, OthersMayBringThemBackFirst) {
  Select({u"Demo/Roads"});
  // Goes past the catalog, whose entry still takes Roads for hidden. The command therefore starts,
  // finds nothing to bring back and fails with a text, and the refresh puts the entry right.
  EXPECT_EQ(dataset->UndeleteSurvey(String(u"Roads").get()), S_OK);
  EXPECT_EQ(Click(CLSID_UndeleteSurveyCmd), E_FAIL);
  EXPECT_TRUE(survey_testing::LastError().starts_with(u"'Roads' isn't there any more."));
  application->RefreshSelected();
  EXPECT_EQ(MenuOf(At(u"Demo/Roads")), CLSID_GxSurveyMenu);
}

// A new survey may have the name of a hidden one, and only it is what commands mean.
TEST_F(HiddenSurveys, AreNotTakenForTheirNamesakes) {
  Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  NewSurvey(u"Roads");
  At(u"Demo")->Refresh();
  // The first Roads is the hidden one and the third entry the live one. A path would find the
  // first, so the entries are addressed by index from here on.
  EXPECT_EQ(Names(u"Demo"), u"Roads, Rails, Roads, North");
  const host::CatalogObjects entries = host::ChildrenOf(At(u"Demo"));
  ASSERT_EQ(entries.size(), 4u);
  // A hidden survey can't be moved to a folder either.
  EXPECT_FALSE(application->CanPut({entries[0]}, entries[3]));
  application->catalog().selection().SetSelected({entries[0]});
  EXPECT_FALSE(application->CanDelete());
  // Refused also when it is called directly. A deletion that went by the name would hit the live
  // Roads instead.
  EXPECT_EQ(entries[0].As<IHostCatalogObjectEdit>()->Delete(), E_FAIL);
  // With both selected the hidden one is passed over and the live one goes. Nobody uses its
  // points, so the question is the only dialog.
  application->catalog().selection().SetSelected({entries[0], entries[2]});
  driver.Answer(ui::IDYES);
  application->DeleteSelected();
  EXPECT_EQ(Names(u"Demo"), u"Roads, Rails, North");
  EXPECT_EQ(MenuOf(At(u"Demo/Roads")), CLSID_GxSurveyDeletedMenu);
}

// The database goes by the name, and brings back the first.
TEST_F(HiddenSurveys, NamesakesInOtherFoldersAreShown) {
  Ref<ISurveyFolder> north;
  Ref<ISurvey> second;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(north->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, second.Out()), S_OK);
  const Ref<IComputation> theirs = NewComputation(NewSurvey(u"Canals"));
  // Canals relates to a point of the second Roads, so that one will be hidden as well and not
  // deleted.
  ASSERT_EQ(survey_testing::Relate(theirs, NewPoint(u"Q", second), 1000), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);
  At(u"Demo")->Refresh();
  Delete(u"Demo/North/Roads");
  Select({u"Demo/North/Roads"});
  // Now two hidden surveys are called Roads. The one in North is selected, but the one directly in
  // the dataset comes back.
  EXPECT_EQ(Click(CLSID_UndeleteSurveyCmd), S_OK);
  EXPECT_EQ(MenuOf(At(u"Demo/Roads")), CLSID_GxSurveyMenu);
  EXPECT_EQ(MenuOf(At(u"Demo/North/Roads")), CLSID_GxSurveyDeletedMenu);
  // The selection moves to the survey that did come back, so that the user sees which it was.
  EXPECT_TRUE(com::SameObject(application->catalog().selection().Target(), At(u"Demo/Roads")));
}

// The dataset isn't registered for edit sessions.
struct UnregisteredSurveys : survey_testing::SurveyObjects, Catalog {
  UnregisteredSurveys() : SurveyObjects(NewServerWorkspace()) {}
};

TEST_F(UnregisteredSurveys, SayAllWhyTheyStay) {
  const std::u16string demo = Names(u"");
  // These two are locked, which removes the first reason for a refusal and lets the one about the
  // table show. Roads stays without a lock and gives the other reason.
  for (const char16_t* name : {u"Rails", u"Canals"}) {
    const Ref<ISurvey> survey = NewSurvey(name);
    EXPECT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
    NewPoint(u"P", survey);
  }
  Select({demo + u"/Roads", demo + u"/Rails", demo + u"/Canals"});
  driver.Answer(ui::IDYES);
  driver.Next([&] {
    // One message holds all three, in the order of the selection.
    EXPECT_NE(driver.Text().find(u"Roads: Lock the project first.\nRails: The table"), std::u16string::npos);
    EXPECT_NE(driver.Text().find(u"\nCanals: The table"), std::u16string::npos);
    driver.Click(ui::IDOK);
  });
  application->DeleteSelected();
}

// A folder stays for what is hidden in it, and comes back with it.
TEST_F(UsedSurvey, KeepsItsFolder) {
  Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(roads->putref_ParentFolder(north), S_OK);
  // Looks the folder up and asks its name object each time, so the answer isn't one kept from an
  // earlier step.
  const auto isHidden = [&] {
    Ref<IHostName> name;
    VARIANT_BOOL deleted = VARIANT_FALSE;
    EXPECT_EQ(At(u"Demo/North")->get_InternalObjectName(name.Out()), S_OK);
    EXPECT_EQ(name.As<ISurveyFolderName>()->get_IsDeleted(&deleted), S_OK);
    return deleted != VARIANT_FALSE;
  };
  Delete(u"Demo/North");
  EXPECT_EQ(Names(u"Demo"), u"Rails, North");
  EXPECT_TRUE(isHidden());
  Delete(u"Demo/North");  // says again why it stays

  // With something live in it, it is like any other, for as long as that is there.
  Ref<ISurveyFolder> south;
  Ref<ISurvey> bridge;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"South").get(), south.Out()), S_OK);
  ASSERT_EQ(south->CreateSurvey(String(u"Bridge").get(), nullptr, nullptr, bridge.Out()), S_OK);
  // South and Bridge were made through the dataset, so the catalog has to read them before they
  // can be moved.
  At(u"Demo")->Refresh();
  // Bridge is live, and moving it into North is enough to show the folder as live. Once it has
  // moved back, only the hidden Roads is left and North counts as deleted again.
  application->Put({At(u"Demo/South/Bridge")}, At(u"Demo/North"));
  EXPECT_FALSE(isHidden());
  application->Put({At(u"Demo/North/Bridge")}, At(u"Demo/South"));
  EXPECT_TRUE(isHidden());

  // The survey is brought back, not the folder, and the folder follows.
  Select({u"Demo/North/Roads"});
  EXPECT_EQ(Click(CLSID_UndeleteSurveyCmd), S_OK);
  EXPECT_FALSE(isHidden());
}

}  // namespace
}  // namespace treehost::testing
