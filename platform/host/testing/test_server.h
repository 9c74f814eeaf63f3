// Classes of a server that exists only in the test, registered as real ones are.
#pragma once

#include <gtest/gtest.h>

#include "com/answer.h"
#include "com/categories.h"
#include "com/module.h"
#include "com/object.h"
#include "com/registration.h"
#include "com/variant.h"
#include "idl/host_application.h"
#include "idl/host_identifier.h"

namespace host::testing {

// A command whose members answer nothing; tests override what they need.
template <class Self, class... More>
class Command : public com::Object<Self, IHostCommand, More...> {
 public:
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override { return com::Answer(VARIANT_TRUE, Enabled); }
  HRESULT get_Checked(VARIANT_BOOL*) override { return S_OK; }  // leaves it unwritten, as some do
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Test", Name); }
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(u"Test", Caption); }
  HRESULT get_Tooltip(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Message(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_HelpFile(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_HelpContextID(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_Bitmap(uint32_t*) override { return E_NOTIMPL; }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"Tests", Category); }
  HRESULT OnCreate(IUnknown*) override { return S_OK; }
  HRESULT OnClick() override { return S_OK; }
};

// Offers the library's classes to this process and enters them in their categories.
inline void Serve(const com::Library& library) {
  com::OfferClasses(library);
  com::Ref<ICatRegister> categories;
  ASSERT_EQ(com::CreateObject(CLSID_StdComponentCategoriesMgr, &categories), S_OK);
  for (const com::ClassEntry& entry : library.classes) {
    ASSERT_EQ(categories->RegisterClassImplCategories(
                  entry.clsid, static_cast<uint32_t>(entry.categories.size()), entry.categories.data()),
              S_OK);
  }
}

inline com::Ref<IHostIdentifier> Identifier(const GUID& guid) {
  com::Ref<IHostIdentifier> identifier;
  EXPECT_EQ(com::CreateObject(CLSID_HostIdentifier, &identifier), S_OK);
  EXPECT_EQ(identifier->put_Value(com::Variant(com::GuidText(guid))), S_OK);
  return identifier;
}

}  // namespace host::testing
