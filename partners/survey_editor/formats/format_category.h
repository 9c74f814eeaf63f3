// A kind of values, such as lengths, for which the user chooses a format.
#pragma once

#include "com/object.h"
#include "com/text.h"
#include "idl/host_identifier.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class UnitFormatCategory final : public com::Object<UnitFormatCategory, IUOMFormatCategory> {
 public:
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    return com::Guard([&] { name_ = com::View(Name); });
  }
  HRESULT get_ID(IHostIdentifier** CatID) override { return id_.CopyTo(CatID); }
  HRESULT putref_ID(IHostIdentifier* ID) override {
    id_ = ID;
    return S_OK;
  }

 private:
  com::String name_;
  com::Ref<IHostIdentifier> id_;
};

}  // namespace survey_editor
