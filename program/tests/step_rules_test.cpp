// Steps that do more than they are named after are told.
#include "program/testing/step_rules.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

// Runs SQL statements as edit operations under names of real editing steps and checks what the
// step rules say about them. Each round starts an operation, changes the tables directly, closes
// the operation under the given name and has its log judged by that name. The same kind of change
// can be fine or wrong: Store Elevation value may set one coordinate, but not two.
TEST_F(EndToEnd, StepsThatChangeSomethingElseAreTold) {
  // The rows run in this order on the same data, and nothing is restored in between. Repeated
  // updates therefore write a new value: SDB_Z becomes 1, 2 and 3, Remarks 'x', 'y' and 'z'.
  constexpr struct {
    const char16_t* name;
    const char16_t* statement;
    const char* wrong;  // a part of what is told; empty: it is all right
  } kSteps[] = {
      {u"Store Elevation value", u"UPDATE SDB_1__Coordinate SET SDB_Z = 1 WHERE SDB_OID = 1", ""},
      {u"Store Elevation value", u"UPDATE SDB_1__Coordinate SET SDB_Z = 2 WHERE SDB_OID < 3",
       "belong together"},
      {u"Store Elevation value", u"UPDATE SDB_1__TacmoSetup SET Remarks = 'x' WHERE SDB_OID = 1", "Remarks"},
      {u"Delete Survey Objects", u"UPDATE SDB_1__TacmoSetup SET Remarks = 'y' WHERE SDB_OID = 1", "Remarks"},
      {u"Compute All", u"UPDATE SDB_1__Point SET X = 5 WHERE SDB_OID = 1", ""},
      {u"Compute All", u"UPDATE SDB_1__Point SET Name = 'z' WHERE SDB_OID = 1", "Name"},
      {u"Merge From ->To Point", u"UPDATE SDB_1__TacmoSetup SET Remarks = 'z' WHERE SDB_OID = 1", "Remarks"},
      {u"Merge From ->To Point", u"UPDATE SDB_1__Coordinate SET SDB_Z = 3 WHERE SDB_OID = 1", "SDB_Z"},
      {u"Modify Setup", u"DELETE FROM SDB_1__TacmoMeasurement WHERE SDB_OID = 1", "removes"},
      {u"Store From Point", u"DELETE FROM Trees WHERE ID = 1", "removes"}};
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  host::HostEditor& session = editor.application().editor();
  Use(editor, [&] {
    com::Ref<IHostWorkspace> workspace;
    Choose(editor, 3, {u"Start Editing"}, [] {});
    ASSERT_EQ(session.get_EditWorkspace(workspace.Out()), S_OK);
    for (const auto& step : kSteps) {
      EXPECT_EQ(session.StartOperation(), S_OK);
      EXPECT_EQ(workspace->ExecuteSQL(com::String(step.statement).get()), S_OK);
      EXPECT_EQ(session.StopOperation(com::String(step.name).get()), S_OK);
      const std::string told = StepCheck(StepLog(workspace)).WhatIsWrong(os::ToUtf8(step.name));
      // An empty string starts with its terminating zero, so the condition is false for it and
      // nothing may be told.
      EXPECT_TRUE(*step.wrong ? told.find(step.wrong) != told.npos : told.empty()) << told;
    }
    session.StopEditing(VARIANT_FALSE);
  });
  editor.Stop();
}

}  // namespace
}  // namespace program
