/*
 * Checks that the survey editor's extension has a model exactly while an edit session runs: none
 * before it starts, one during it, and none after it stops.
 */
#include "common/editing/testing/survey_editor.h"
#include "idl/linecraft.h"

namespace linecraft {
namespace {

using namespace package_testing;

struct COGOEditorTest : editor_testing::EditorTest {
  bool HasModel() {
    VARIANT_BOOL has = VARIANT_FALSE;
    EXPECT_EQ(EditorExtension<ICOGOEditor>(CLSID_COGOSurveyEditorExtension)->get_HasModel(&has), S_OK);
    return has != VARIANT_FALSE;
  }
};

TEST_F(COGOEditorTest, FollowsTheEditSession) {
  EXPECT_FALSE(HasModel());
  StartEditing();
  EXPECT_TRUE(HasModel());
  EXPECT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_FALSE(HasModel());
}

}  // namespace
}  // namespace linecraft
