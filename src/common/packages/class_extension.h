// The extension of a survey class: its category, fields and relations, from the class's table.
#pragma once

#include "common/packages/class_definition.h"

namespace common {

// For classes whose extension does more.
template <class Self, const ClassSpec& spec, class... More>
class ClassExtensionOf : public com::Object<Self, ISurveyClassExtension, ISurveyClassDescription,
                                            ISurveyClassConnectivityDescription, More...> {
 public:
  // Lets a table withhold one interface: with tellsRelations false,
  // ISurveyClassConnectivityDescription is refused, and every other id gets true.
  bool Answers(const GUID& iid) const {
    return spec.tellsRelations || iid != ISurveyClassConnectivityDescription::iid;
  }
  HRESULT Init(ISurveyClassHelper* Helper) override {
    helper_ = com::Ref(Helper);
    return S_OK;
  }
  HRESULT Shutdown() override {
    // Gives the helper back here and does not wait for the destructor; if the helper holds this
    // extension in turn, the two would otherwise keep each other alive.
    helper_.Reset();
    return S_OK;
  }
  HRESULT get_Category(BSTR* Category) override { return GetText(spec.category, Category); }
  HRESULT get_RequiredFields(IHostFields** RequiredFields) override {
    return GetRequiredFields(spec, RequiredFields);
  }
  // The unnamed first id plays no part, here or in IsConnectable: the answer depends on the other
  // class and the table alone.
  HRESULT get_SupportedRoles(IHostIdentifier*, IHostIdentifier* OtherObjectClsid,
                             IHostIdentifier* OtherExtensionClsid, IRoleDomain** SupportedRoles) override {
    return GetSupportedRoles(spec, OtherObjectClsid, OtherExtensionClsid, SupportedRoles);
  }
  HRESULT IsConnectable(IHostIdentifier*, IHostIdentifier* OtherObjectClsid,
                        IHostIdentifier* OtherExtensionClsid, VARIANT_BOOL* IsConnectable) override {
    return GetIsConnectable(spec, OtherObjectClsid, OtherExtensionClsid, IsConnectable);
  }

 protected:
  com::Ref<ISurveyClassHelper> helper_;  // between Init and Shutdown
};

// Enough where the table says everything. The table is a template argument, so each one makes a
// class of its own and must have static storage.
template <const ClassSpec& spec>
class ClassExtension final : public ClassExtensionOf<ClassExtension<spec>, spec> {};

}  // namespace common
