#pragma once

#include "com/answer.h"
#include "common/field_files/code_handlers.h"
#include "idl/textport.h"
#include "textport/template_container.h"

namespace textport {

// The text format as the data-exchange pages see it: its templates, and handlers of operation codes that
// others may register.
class SurveyFormat final : public com::Object<SurveyFormat, ISurveyFormat, IFormatTemplateDefInfo> {
 public:
  HRESULT FinalConstruct() { return templates_.Load(); }
  void* FindFace(const GUID& iid) {
    void* const face = handlers_.Find(iid);
    return face ? face : templates_.Find(iid);
  }

  HRESULT get_SupportsGeographicCoordinateSystems(VARIANT_BOOL* Supports) override {
    if (!Supports) return E_INVALIDARG;
    *Supports = VARIANT_TRUE;
    return S_OK;
  }
  // Its settings are those of the templates.
  HRESULT GetNumPropertyPages(voskTransfercoreType, int32_t* Count) override { return com::Answer(0, Count); }
  HRESULT GetPropertyPage(voskTransfercoreType, int32_t, IHostIdentifier**) override { return E_INVALIDARG; }

  HRESULT get_TemplateFilename(BSTR* TemplateFilename) override {
    return TemplateFilename ? fileName_.CopyTo(TemplateFilename) : E_INVALIDARG;
  }
  HRESULT put_TemplateFilename(BSTR TemplateFilename) override {
    fileName_ = com::View(TemplateFilename);
    return templates_.CommunicateFilename(TemplateFilename);
  }

 private:
  common::CodeHandlers handlers_{Unknown(), CATID_AsciiFormatCodeHandlers};
  TemplateContainer templates_{Unknown()};
  com::String fileName_;
};

}  // namespace textport
