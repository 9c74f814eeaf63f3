/*
 * Declares a template, which is a name, a description, a usage type and a width, and the container
 * that lists such templates. The container is a face of another object, SurveyFormat, and gets
 * that object's Unknown(). It knows its entries as ISurveyFormatTemplate, so it asks them for
 * their usage type through the interface and can hold templates of another class too.
 */
#pragma once

#include <vector>

#include "com/answer.h"
#include "com/errors.h"
#include "idl/transfercore.h"
#include "idl/wordport.h"

namespace wordport {

class FormatTemplate final
    : public com::Object<FormatTemplate, ISurveyFormatTemplate, IJEXFormatTemplate, com::ReportsErrors<>> {
 public:
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT put_Description(BSTR Description) override {
    description_ = com::View(Description);
    return S_OK;
  }
  HRESULT put_UsageType(voskSurveyFormatTemplateUsageType UsageType) override {
    usage_ = UsageType;
    return S_OK;
  }
  HRESULT get_FormatType(voskSurveyJEXFormatTemplateType* FormatType) override {
    return com::Answer(format_, FormatType);
  }
  HRESULT put_FormatType(voskSurveyJEXFormatTemplateType FormatType) override {
    format_ = FormatType;
    return S_OK;
  }

  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT get_Description(BSTR* Description) override { return description_.CopyTo(Description); }
  HRESULT get_UsageType(voskSurveyFormatTemplateUsageType* UsageType) override {
    return com::Answer(usage_, UsageType);
  }
  // Agrees with EditTemplate, which fails whatever it is given.
  HRESULT get_CanEdit(VARIANT_BOOL* CanEdit) override {
    if (!CanEdit) return E_INVALIDARG;
    *CanEdit = VARIANT_FALSE;
    return S_OK;
  }
  HRESULT EditTemplate(int32_t, VARIANT_BOOL*) override { return E_FAIL; }

 private:
  com::String name_, description_;
  // SetCurrentTemplate goes by this: a template that was given no usage type becomes the current
  // one for export.
  voskSurveyFormatTemplateUsageType usage_ = voskSurveyExportTemplate;
  voskSurveyJEXFormatTemplateType format_ = voskSurveyJEXFormat16;
};

// The two widths that files can be written in. Users choose one, but neither add nor remove any.
class TemplateContainer final : public com::Face<IFormatTemplateContainer> {
 public:
  using Face::Face;
  HRESULT AddOwn();

  HRESULT get_Count(int32_t* Count) override { return com::Answer(templates_.size(), Count); }
  HRESULT get_Template(int32_t Index, ISurveyFormatTemplate** Template) override;
  HRESULT get_CurrentTemplate(voskTransfercoreType Type, ISurveyFormatTemplate** Template) override;
  HRESULT CanCreateTemplate(voskSurveyFormatTemplateUsageType UsageType, VARIANT_BOOL* CanCreate) override;
  HRESULT CanDeleteTemplate(int32_t Index, VARIANT_BOOL* CanDelete) override;
  HRESULT CreateTemplate(voskSurveyFormatTemplateUsageType UsageType,
                         ISurveyFormatTemplate** Template) override;
  HRESULT AddTemplate(ISurveyFormatTemplate* Template) override;
  HRESULT DeleteTemplate(int32_t, ISurveyFormatTemplate**) override { return E_FAIL; }
  HRESULT SetCurrentTemplate(int32_t Index) override;
  HRESULT Reload() override { return S_OK; }

 private:
  // The sign is tested before the cast to an unsigned type. With two templates 0 and 1 pass, while
  // -1 and 2 don't. Methods must ask this before they use templates_[index], which doesn't check
  // its index.
  bool Has(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < templates_.size(); }

  std::vector<com::Ref<ISurveyFormatTemplate>> templates_;
  // Both are empty until SetCurrentTemplate sets them or get_CurrentTemplate finds a match. They
  // hold references of their own, next to those in the list.
  com::Ref<ISurveyFormatTemplate> import_, export_;  // the current ones
};

}  // namespace wordport
