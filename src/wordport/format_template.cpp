/*
 * Fills the list of templates and keeps a current one for import and one for export. AddOwn sends
 * its two templates through AddTemplate, as a caller from outside would, and then makes the second
 * one current. A template's usage type decides which slot SetCurrentTemplate puts it into, and
 * get_CurrentTemplate tries to fill a slot that is still empty. Indices count from zero in the
 * order of adding.
 */
#include "wordport/format_template.h"

#include "com/module.h"
#include "os/resources.h"
#include "wordport/resource_ids.h"

namespace wordport {

HRESULT TemplateContainer::AddOwn() {
  for (const auto& [format, name, description] :
       {std::tuple(voskSurveyJEXFormat8, IDS_JEX8, IDS_JEX8_DESCRIPTION),
        std::tuple(voskSurveyJEXFormat16, IDS_JEX16, IDS_JEX16_DESCRIPTION)}) {
    const auto made = com::Make<FormatTemplate>();
    made->put_Name(com::String(os::Text(name)).get());
    made->put_Description(com::String(os::Text(description)).get());
    made->put_FormatType(format);
    RETURN_IF_FAILED(AddTemplate(made));
  }
  // Index 1 is the 16 format, the second in the list above; another order there changes the
  // default. Its usage type is still that of a new FormatTemplate, export, so import_ stays empty.
  return SetCurrentTemplate(1);
}

HRESULT TemplateContainer::get_Template(int32_t Index, ISurveyFormatTemplate** Template) {
  if (!Template) return E_POINTER;
  *Template = nullptr;
  return Has(Index) ? templates_[Index].CopyTo(Template) : E_INVALIDARG;
}

HRESULT TemplateContainer::get_CurrentTemplate(voskTransfercoreType Type, ISurveyFormatTemplate** Template) {
  if (!Template) return E_POINTER;
  *Template = nullptr;
  if (Type != voskSurveyDataImport && Type != voskSurveyDataExport) return E_FAIL;
  const bool import = Type == voskSurveyDataImport;
  com::Ref<ISurveyFormatTemplate>& current = import ? import_ : export_;
  // Takes the first template whose usage type fits exactly, and none if one is current already.
  // AddOwn's templates are for export, so with them a question for import ends in E_FAIL.
  for (const com::Ref<ISurveyFormatTemplate>& each : templates_) {
    voskSurveyFormatTemplateUsageType usage = voskSurveyImportAndExportTemplate;
    if (!current && SUCCEEDED(each->get_UsageType(&usage)) &&
        usage == (import ? voskSurveyImportTemplate : voskSurveyExportTemplate)) {
      current = each;
    }
  }
  return current ? current.CopyTo(Template) : E_FAIL;
}

HRESULT TemplateContainer::CanCreateTemplate(voskSurveyFormatTemplateUsageType UsageType,
                                             VARIANT_BOOL* CanCreate) {
  if (UsageType < voskSurveyImportTemplate || UsageType > voskSurveyImportAndExportTemplate)
    return E_INVALIDARG;
  return com::Answer(VARIANT_FALSE, CanCreate);
}

HRESULT TemplateContainer::CanDeleteTemplate(int32_t Index, VARIANT_BOOL* CanDelete) {
  return Has(Index) ? com::Answer(VARIANT_FALSE, CanDelete) : E_INVALIDARG;
}

HRESULT TemplateContainer::CreateTemplate(voskSurveyFormatTemplateUsageType UsageType,
                                          ISurveyFormatTemplate** Template) {
  if (UsageType < voskSurveyImportTemplate || UsageType > voskSurveyImportAndExportTemplate)
    return E_INVALIDARG;
  if (!Template) return E_POINTER;
  *Template = nullptr;
  // Agrees with CanCreateTemplate, which answers no for each valid usage type.
  return E_FAIL;
}

HRESULT TemplateContainer::AddTemplate(ISurveyFormatTemplate* Template) {
  // push_back can throw, and no exception may leave a COM method.
  return Template ? com::Guard([&] { templates_.push_back(com::Ref(Template)); }) : E_POINTER;
}

HRESULT TemplateContainer::SetCurrentTemplate(int32_t Index) {
  if (!Has(Index)) return E_INVALIDARG;
  const com::Ref<ISurveyFormatTemplate>& chosen = templates_[Index];
  voskSurveyFormatTemplateUsageType usage = voskSurveyExportTemplate;
  // Asked before either slot changes, so a template that fails here leaves the current ones alone.
  // What isn't for import goes to export_.
  RETURN_IF_FAILED(chosen->get_UsageType(&usage));
  (usage == voskSurveyImportTemplate ? import_ : export_) = chosen;
  return S_OK;
}

}  // namespace wordport
