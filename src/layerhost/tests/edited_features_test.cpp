// What commands that edit features do with the editor and with the links on the map.
#include "common/commands/survey_extensions.h"
#include "common/editing/edited_surveys.h"
#include "common/editing/editor_operation.h"
#include "layerhost/testing/edited_map.h"

namespace layerhost {
namespace {

using namespace testing;

// Adds a point class that belongs to the survey dataset's connectivity, so that edits of plain
// features concern the surveys, and an EditedSurveys that follows the editor.
struct EditedFeatures : EditedMap {
  EditedFeatures()
      : fences(geodb::testing::NewTable(workspace, u"Fences", hostGeometryPoint).As<IHostFeatureClass>()),
        surveys(com::Make<common::EditedSurveys>(editor.application().Unknown())) {
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(fences), S_OK);
  }
  // Runs before the base stops the editor, so the surveys let go while it is still running.
  ~EditedFeatures() override { surveys->Forget(); }

  Ref<IHostFeatureClass> fences;
  Ref<common::EditedSurveys> surveys;
};

// The fences are tied to the dataset from the start, yet the relation is reported just between
// StartEditing and StopEditing.
TEST_F(EditedFeatures, BelongToTheWorkspaceOfTheSession) {
  EXPECT_TRUE(surveys->datasets().empty());
  EXPECT_FALSE(surveys->RelatedTo(fences.get()));
  EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  EXPECT_EQ(surveys->datasets().size(), 1u);
  EXPECT_TRUE(com::SameObject(surveys->RelatedTo(fences.get()), dataset));
  EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_TRUE(surveys->datasets().empty());
}

TEST_F(EditedFeatures, AreStoredInOneStepWithoutNewLinks) {
  Ref<ISurveyLinkExtension> links;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyLinkExtension, &links),
            S_OK);
  const auto autoLink = [&] {
    // Starts as false, so the checks for true below fail if the getter sets nothing.
    VARIANT_BOOL on = VARIANT_FALSE;
    links->get_AutoLinkDorovaVovere(&on);
    return on != VARIANT_FALSE;
  };
  // Saved first so that the document starts without changes; otherwise the IsDirty check after the
  // edits would say nothing about them.
  editor.application().document().Save(com::testing::CaseFolder() / u"map.bwmap");
  ASSERT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  // One round succeeds and one fails. Both must hand the action's own result back, keep automatic
  // links off while it runs and turn them on again afterwards.
  for (const HRESULT result : {S_OK, E_ACCESSDENIED}) {
    EXPECT_EQ(common::EditFeatures(surveys->editor(), u"Mark", common::LinkReaction::kNoNewLinks,
                                   [&] {
                                     EXPECT_FALSE(autoLink());
                                     geodb::testing::Add(fences.As<IHostTable>(), u"A");
                                     return result;
                                   }),
              result);
    EXPECT_TRUE(autoLink());
  }
  EXPECT_FALSE(editor.application().document().IsDirty());
  // Both rounds added a row, but one is left: the failed one was rolled back.
  EXPECT_EQ(geodb::testing::Names(fences.As<IHostTable>()), u"A");
  // A single Undo empties the table, so the successful round made one operation, and the failed
  // one left nothing on the stack.
  EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
  EXPECT_EQ(geodb::testing::Names(fences.As<IHostTable>()), u"");
  EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
}

}  // namespace
}  // namespace layerhost
