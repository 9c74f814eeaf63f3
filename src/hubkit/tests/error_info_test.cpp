/*
 * Checks error objects and the list of errors through their COM interfaces, creating them by class
 * id. Errors are built through the writing interface and then read through IErrorInfo of the same
 * object.
 */
#include <gtest/gtest.h>

#include "com/errors.h"
#include "com/module.h"
#include "idl/hubkit.h"

namespace {

com::Ref<IErrorInfo> NewError(const char16_t* description) {
  com::Ref<ICreateErrorInfo> error;
  EXPECT_EQ(com::CreateObject(CLSID_ErrorInfoEx, &error), S_OK);
  EXPECT_EQ(error->SetDescription(description), S_OK);
  return error.As<IErrorInfo>();
}

TEST(ErrorInfoEx, TextsAreNeverNull) {
  com::Ref<IErrorInfo> error = NewError(u"No survey");
  com::String text;
  EXPECT_EQ(error->GetDescription(text.Out()), S_OK);
  EXPECT_EQ(text, u"No survey");
  // A null description must come back as an allocated empty text, so readers need no null check.
  error.As<ICreateErrorInfo>()->SetDescription(nullptr);
  EXPECT_EQ(error->GetDescription(text.Out()), S_OK);
  ASSERT_NE(text.get(), nullptr);
  EXPECT_TRUE(text.empty());
}

TEST(ErrorInfoEx, CarriesAnObject) {
  com::Ref<IErrorInfo> error = NewError(u""), other = NewError(u"");
  com::Ref<IUnknown> custom;
  // Before an object is set, asking for it fails.
  EXPECT_EQ(error.As<IErrorInfoEx>()->get_CustomObject(custom.Out()), E_FAIL);
  EXPECT_EQ(error.As<ICreateErrorInfoEx>()->put_CustomObject(other), S_OK);
  EXPECT_EQ(error.As<IErrorInfoEx>()->get_CustomObject(custom.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(custom, other));
}

TEST(ErrorInfoCollection, KeepsErrorsInOrder) {
  com::Ref<IErrorInfoCollection> chain;
  ASSERT_EQ(com::CreateObject(CLSID_ErrorInfoCollection, &chain), S_OK);
  // The list can be read as an error but does not offer the interface for a custom object.
  EXPECT_FALSE(chain.As<IErrorInfoEx>());
  com::Ref<IErrorInfo> a = NewError(u"a"), b = NewError(u"b"), entry;
  EXPECT_EQ(chain->get_ErrorInfo(0, entry.Out()), E_INVALIDARG);
  EXPECT_EQ(chain->Add(nullptr), E_INVALIDARG);
  for (const auto& error : {a, b, a}) ASSERT_EQ(chain->Add(error), S_OK);
  EXPECT_EQ(chain->Remove(2), S_OK);  // `a`, whose first entry goes
  // Of a, b, a there remain b, a. Had the entry at index 2 itself been removed, index 0 would
  // still give a.
  ASSERT_EQ(chain->get_ErrorInfo(0, entry.Out()), S_OK);
  EXPECT_EQ(entry.get(), b.get());
  int32_t count = 0;
  EXPECT_EQ(chain->get_Count(&count), S_OK);
  EXPECT_EQ(count, 2);
  com::String text;
  // The list has a description of its own, which is empty here although its entries have theirs.
  EXPECT_EQ(chain.As<IErrorInfo>()->GetDescription(text.Out()), S_OK);
  EXPECT_TRUE(text.empty());
}

}  // namespace
