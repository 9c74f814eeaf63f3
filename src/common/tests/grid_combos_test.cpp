/*
 * Checks the combo boxes for grid cells, which pair codes with texts. One takes its pairs from a
 * coded value domain, the other from a list, and both are used through IGridCellEditComboBox.
 */
#include "common/controls/grid_combos.h"

#include <gtest/gtest.h>

#include "com/module.h"
#include "com/variant.h"
#include "idl/host_fields.h"

namespace common {
namespace {

TEST(GridCombosTest, OfferTheCodesOfADomain) {
  com::Ref<IHostDomain> domain;
  ASSERT_EQ(com::CreateObject(CLSID_HostCodedValueDomain, &domain), S_OK);
  domain->AddCode(com::Variant(int32_t{2}), com::String(u"Pipe").get());
  domain->AddCode(com::Variant(int32_t{1}), com::String(u"Stone").get());
  com::Ref<IGridCellEdit> edit;
  ASSERT_EQ(CreateDomainComboCellEdit(domain, &edit), S_OK);
  const auto list = edit.As<IGridCellEditComboBox>();
  com::String text;
  EXPECT_EQ(list->GetText(com::Variant(int32_t{2}), text.Out()), S_OK);
  EXPECT_EQ(text, u"Pipe");
  // Starts as true so that the call itself has to refuse 3, which is neither of the codes 2 and 1.
  VARIANT_BOOL valid = VARIANT_TRUE;
  list->CodeValid(com::Variant(int32_t{3}), &valid);
  EXPECT_FALSE(valid) << "nothing else may be entered";
}

TEST(GridCombosTest, OfferOneOfTwo) {
  com::Ref<IGridCellEdit> edit;
  EXPECT_EQ(CreateComboCellEdit({{com::Variant(true), u"Yes"}, {com::Variant(true), u"No"}}, &edit),
            E_INVALIDARG)
      << "that would be one code twice";
  // A refused list must leave no half-made edit behind.
  EXPECT_FALSE(edit);
  ASSERT_EQ(CreateComboCellEdit({{com::Variant(true), u"Yes"}, {com::Variant(false), u"No"}}, &edit), S_OK);
  int32_t count = 0;
  edit.As<IGridCellEditComboBox>()->get_Count(&count);
  EXPECT_EQ(count, 2);
}

}  // namespace
}  // namespace common
