
/*
 * Works the settings page with clicks and keys, as a user would, and checks what reaches the
 * handler and what a handler made later starts with. The steps are given to driver.Next before
 * EditSettings is called, since they run while its sheet is open, and they end by closing the
 * sheet with OK or Cancel.
 */
#include "codewright/resource_ids.h"
#include "com/module.h"
#include "idl/codewright.h"
#include "idl/transfercore.h"
#include "ui/controls/controls.h"
#include "ui/windows/driver.h"

#include <gtest/gtest.h>

namespace {

using com::Ref;
using com::String;
constexpr int kOk = 201, kCancel = 202;  // of the sheet

struct CodeSettings : testing::Test {
  static Ref<IPivoraFeatureOpCodeDef> NewHandler() {
    Ref<IPivoraFeatureOpCodeDef> handler;
    EXPECT_EQ(com::CreateObject(CLSID_JEXOpCodeHandlerPivora, &handler), S_OK);
    return handler;
  }
  static std::pair<int32_t, int32_t> Counts(const Ref<IPivoraFeatureOpCodeDef>& handler) {
    std::pair<int32_t, int32_t> counts;
    handler->get_NumCharFeatureCode(&counts.first);
    handler->get_NumCharLineID(&counts.second);
    return counts;
  }
  std::u16string Text(int id) { return ui::GetWindowText(driver.Control(id)); }
  // Selects the whole text first, so that typing replaces it instead of adding to it.
  void Replace(int id, std::u16string_view text) {
    driver.Click(id);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
  }
  ui::Driver driver;
};

TEST_F(CodeSettings, AreEditedAndKept) {
  const auto handler = NewHandler();
  VARIANT_BOOL changed = VARIANT_FALSE;
  EXPECT_EQ(Counts(handler), std::pair(8, 0));
  driver.Next([&] {
    EXPECT_EQ(Text(IDC_PREVIEW), u"CCCCCCCC");
    Replace(IDC_FEATURE_COUNT, u"16");
    driver.Click(IDC_LINE_COUNT);
    driver.Key(ui::VK_UP);
    EXPECT_EQ(Text(IDC_FEATURE_COUNT), u"15");  // 16 together
    driver.Click(IDC_AT_END);
    EXPECT_EQ(Text(IDC_PREVIEW), u"SCCCCCCCCCCCCCCC");
    Replace(IDC_NO_LINE_ID, u"-");
    driver.Picture("codes");
    driver.Click(kOk);
  });
  EXPECT_EQ(handler.As<IOperationCodeHandler>()->EditSettings(0, &changed), S_OK);
  EXPECT_TRUE(changed);

  // A second handler shows that the settings were stored and not just kept in the first object.
  const auto later = NewHandler();
  String character;
  VARIANT_BOOL atEnd = VARIANT_TRUE;
  later->get_NonLineIDChar(character.Out());
  later->get_LineIDAtEnd(&atEnd);
  EXPECT_EQ(Counts(later), std::pair(15, 1));
  EXPECT_EQ(character, u"-");
  EXPECT_FALSE(atEnd);
  // Refused as a whole: the counts are still 15 and 1 at the end of the test.
  EXPECT_EQ(later->SetFeatureOpCodeDefinition(10, 7), E_INVALIDARG);

  driver.Next([&] {
    Replace(IDC_FEATURE_COUNT, u"3");
    // Deletes the 3 and leaves the field empty, so OK is refused and the sheet stays open until
    // Cancel.
    driver.Key(ui::VK_BACK);
    driver.Click(kOk);
    EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_FEATURE_COUNT)) << "codes have characters";
    driver.Click(kCancel);
  });
  EXPECT_EQ(later.As<IOperationCodeHandler>()->EditSettings(0, &changed), S_OK);
  EXPECT_FALSE(changed);
  EXPECT_EQ(Counts(later), std::pair(15, 1));
}

}  // namespace
