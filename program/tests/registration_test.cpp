// What the servers tell other programs about their classes.
#include <gtest/gtest.h>

#include <algorithm>

#include "com/categories.h"
#include "com/registration.h"
#include "idl/host_catalog.h"
#include "idl/layerhost.h"
#include "idl/layerpages.h"
#include "idl/linecraft.h"
#include "idl/rubberband.h"
#include "idl/survey_editor.h"
#include "idl/treehost.h"
#include "os/text.h"

namespace program {
namespace {

// Checks that six classes are marked as programmable in one of two ways and not in the other: by
// membership in the component category, or by a Programmable key below the key of the class. IsIn
// wants exactly one entry, so a class listed twice counts as absent.
bool IsIn(const CATID& category, const CLSID& clsid) {
  return std::ranges::count(com::ClassesOf(category), clsid) == 1;
}
bool HasProgrammableKey(const CLSID& clsid) { return (com::ClassKey(clsid) / u"Programmable").Exists(); }

TEST(Registration, ClassesAreProgrammable) {
  for (const CLSID& clsid : {CLSID_SurveyLayer, CLSID_GxSurvey, CLSID_NewSurveyCmd, CLSID_COGOTraverseTool}) {
    EXPECT_TRUE(IsIn(CATID_Programmable, clsid)) << os::ToUtf8(com::GuidText(clsid));
    EXPECT_FALSE(HasProgrammableKey(clsid)) << os::ToUtf8(com::GuidText(clsid));
  }
  EXPECT_TRUE(IsIn(CATID_HostCatalogCommands, CLSID_NewSurveyCmd));
  EXPECT_TRUE(IsIn(CATID_SurveyEditorTools, CLSID_COGOTraverseTool));
  // Here the marks are the other way round: the key is there and the category isn't.
  for (const CLSID& clsid : {CLSID_CircleFeedback, CLSID_ExpressionPP}) {
    EXPECT_FALSE(IsIn(CATID_Programmable, clsid)) << os::ToUtf8(com::GuidText(clsid));
    EXPECT_TRUE(HasProgrammableKey(clsid)) << os::ToUtf8(com::GuidText(clsid));
  }
}

}  // namespace
}  // namespace program
