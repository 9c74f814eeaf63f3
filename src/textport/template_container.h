#pragma once

#include <vector>

#include "textport/format_template.h"

namespace textport {

// All templates, as the survey format offers them. Other applications and other sheets keep lists of their
// own: only what is added, edited or deleted here is written.
class TemplateContainer final : public com::Face<IFormatTemplateContainer, IAsciiFormatTemplateContainer> {
 public:
  explicit TemplateContainer(IUnknown* object) : Face(object) {}
  HRESULT Load();

  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_Template(int32_t Index, ISurveyFormatTemplate** Template) override;
  HRESULT get_CurrentTemplate(voskTransfercoreType Type, ISurveyFormatTemplate** Template) override;
  HRESULT CanCreateTemplate(voskSurveyFormatTemplateUsageType UsageType, VARIANT_BOOL* CanCreate) override;
  HRESULT CanDeleteTemplate(int32_t Index, VARIANT_BOOL* CanDelete) override;
  HRESULT CreateTemplate(voskSurveyFormatTemplateUsageType UsageType,
                         ISurveyFormatTemplate** Template) override;
  HRESULT AddTemplate(ISurveyFormatTemplate* Template) override;
  HRESULT DeleteTemplate(int32_t Index, ISurveyFormatTemplate** Template) override;
  HRESULT SetCurrentTemplate(int32_t Index) override;
  HRESULT Reload() override;

  HRESULT SaveFormatTemplates() override;
  HRESULT CommunicateFilename(BSTR FileName) override;

 private:
  using Template = com::Ref<FormatTemplate>;
  bool Has(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < templates_.size(); }
  bool IsTaken(voskSurveyFormatTemplateUsageType usage, std::u16string_view name,
               const FormatTemplate* except) const;
  HRESULT LoadFrom(voskSurveyFormatTemplateUsageType usage);
  HRESULT AddDefaultExport();

  std::vector<Template> templates_;
  Template current_[2];  // by use; null: the first one
  com::String fileName_;
};

// Whether a template of this use is stored under this name. Upper and lower case are the same.
bool IsTemplateStored(voskSurveyFormatTemplateUsageType usage, std::u16string_view name);

}  // namespace textport
