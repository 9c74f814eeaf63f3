// Survey layers in the map editor, as a person sees them.
#include "layerhost/tests/edited_map.h"

namespace layerhost {
namespace {

struct MapEditor : testing::EditedMap {};

TEST_F(MapEditor, ShowsAddedSurveysAgainInAnOpenedDocument) {
  const os::Path file = com::testing::CaseFolder() / u"plan.bwmap";
  SavePicture("map.png");
  EXPECT_EQ(Shown(), 6);
  EXPECT_EQ(Listed(), u"[x] Demo([x] Points)");
  ASSERT_EQ(editor.application().document().Save(file), S_OK);
  ASSERT_EQ(editor.application().document().New(), S_OK);
  EXPECT_EQ(Shown(), 0);
  ASSERT_EQ(editor.application().document().Open(file), S_OK);
  EXPECT_EQ(Shown(), 6);
  EXPECT_FALSE(editor.application().document().IsDirty());
}

}  // namespace
}  // namespace layerhost
