/*
 * Keeps import and export templates in one list and mirrors them in the registry, where a value
 * named like the template holds it and the unnamed value holds the name of the current one. Load
 * fills the list, imports first; adding, deleting and choosing a template write to the registry at
 * once. An index is a place in the common list, so it shifts when an earlier template is deleted.
 * The file name from CommunicateFilename goes to the listed templates and later to new ones.
 */
#include "textport/template_container.h"

#include <algorithm>

#include "com/answer.h"
#include "common/free_name.h"
#include "common/message_box.h"
#include "common/registry_values.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "os/text.h"
#include "textport/resource_ids.h"

namespace textport {
namespace {

using Usage = voskSurveyFormatTemplateUsageType;

// The result also indexes `current_`, which has two elements, so both usage values have to be 0 or
// 1. Import stands if the template doesn't answer.
Usage UsageOf(FormatTemplate* formatTemplate) {
  Usage usage = voskSurveyImportTemplate;
  formatTemplate->get_UsageType(&usage);
  return usage;
}

com::String NameOf(FormatTemplate* formatTemplate) {
  com::String name;
  formatTemplate->get_Name(name.Out());
  return name;
}

}  // namespace

bool IsTemplateStored(Usage usage, std::u16string_view name) {
  // The unnamed value has to be ruled out first: it holds the name of the current template, not a
  // template.
  return !name.empty() && TemplatesKey(usage).Value(name).has_value();
}

// ---- loading

HRESULT TemplateContainer::Load() {
  return com::Guard([&]() -> HRESULT {
    for (const Usage usage : {voskSurveyImportTemplate, voskSurveyExportTemplate}) {
      RETURN_IF_FAILED(LoadFrom(usage));
    }
    // There has to be an export template after loading, while having no import template is a valid
    // state.
    const bool canExport = std::ranges::any_of(
        templates_, [](const Template& each) { return UsageOf(each) == voskSurveyExportTemplate; });
    return canExport ? S_OK : AddDefaultExport();
  });
}

HRESULT TemplateContainer::LoadFrom(Usage usage) {
  const os::RegistryKey key = TemplatesKey(usage);
  const std::u16string current = common::RegReadString(key, u"");
  for (const std::u16string& name : key.ValueNames()) {
    Template loaded;
    if (name.empty()) continue;
    RETURN_IF_FAILED(com::Create(&loaded, usage, name));
    // One that can't be read shows under its name with the defaults, not with half of what was stored.
    if (!common::RegReadObject(key, name, loaded->Unknown()))
      RETURN_IF_FAILED(com::Create(&loaded, usage, name));
    loaded->SetListed(true);
    // Without regard to case, as the registry treats value names. This has to come before the move
    // below, which gives `loaded` away.
    if (os::EqualNoCase(name, current)) current_[usage] = loaded;
    templates_.push_back(std::move(loaded));
  }
  return S_OK;
}

HRESULT TemplateContainer::AddDefaultExport() {
  Template made;
  const com::String description(os::Text(IDS_DEFAULT_DESCRIPTION));
  RETURN_IF_FAILED(com::Create(&made, voskSurveyExportTemplate, os::Text(IDS_DEFAULT_TEMPLATE)));
  // Before AddTemplate, since that writes the template to the registry as it is then.
  RETURN_IF_FAILED(made->put_Description(description.get()));
  RETURN_IF_FAILED(AddTemplate(made));
  // AddTemplate appends, so the new one is last: behind two import templates it has index 2.
  return SetCurrentTemplate(static_cast<int32_t>(templates_.size()) - 1);
}

HRESULT TemplateContainer::Reload() {
  // LoadFrom only appends; without this the templates would be listed twice.
  templates_.clear();
  return Load();
}

// ---- the list

HRESULT TemplateContainer::get_Count(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(templates_.size());
  return S_OK;
}

HRESULT TemplateContainer::get_Template(int32_t Index, ISurveyFormatTemplate** Template) {
  if (!Template) return E_INVALIDARG;
  *Template = nullptr;
  if (!Has(Index)) return E_INVALIDARG;
  return com::Ref<ISurveyFormatTemplate>(templates_[Index]).CopyTo(Template);
}

HRESULT TemplateContainer::get_CurrentTemplate(voskTransfercoreType Type, ISurveyFormatTemplate** Template) {
  if (!Template) return E_INVALIDARG;
  *Template = nullptr;
  if (Type != voskSurveyDataImport && Type != voskSurveyDataExport) return E_FAIL;
  const Usage usage = Type == voskSurveyDataImport ? voskSurveyImportTemplate : voskSurveyExportTemplate;
  // Nothing chosen yet, or the chosen one was deleted: the first of this use steps in. That is
  // remembered here but not written to the registry.
  if (!current_[usage]) {
    const auto first =
        std::ranges::find_if(templates_, [usage](const auto& each) { return UsageOf(each) == usage; });
    if (first != templates_.end()) {
      current_[usage] = *first;
    } else if (usage == voskSurveyImportTemplate) {
      // A success code with a null template, so callers have to look at the pointer, too.
      return S_FALSE;
    } else {  // the last one has been deleted
      // Sets `current_` by way of SetCurrentTemplate, so there is something to hand out below.
      RETURN_IF_FAILED(com::Guard([this] { return AddDefaultExport(); }));
    }
  }
  return com::Ref<ISurveyFormatTemplate>(current_[usage]).CopyTo(Template);
}

HRESULT TemplateContainer::SetCurrentTemplate(int32_t Index) {
  if (!Has(Index)) return E_INVALIDARG;
  const Template& chosen = templates_[Index];
  // The template's own use picks the slot; choosing an import template leaves the current export
  // template alone.
  current_[UsageOf(chosen)] = chosen;
  common::RegWriteString(TemplatesKey(UsageOf(chosen)), u"", NameOf(chosen));
  return S_OK;
}

HRESULT TemplateContainer::CanCreateTemplate(Usage UsageType, VARIANT_BOOL* CanCreate) {
  if (UsageType != voskSurveyImportTemplate && UsageType != voskSurveyExportTemplate) return E_INVALIDARG;
  if (!CanCreate) return E_POINTER;
  // An export may name a file that doesn't exist yet, an import needs one that is there.
  const bool can =
      UsageType == voskSurveyExportTemplate ? !fileName_.empty() : os::FileExists(os::Path(fileName_.view()));
  *CanCreate = can ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT TemplateContainer::CanDeleteTemplate(int32_t Index, VARIANT_BOOL* CanDelete) {
  if (!Has(Index)) return E_INVALIDARG;
  // Even the last export template may go, since get_CurrentTemplate makes a new default.
  return com::Answer(VARIANT_TRUE, CanDelete);
}

bool TemplateContainer::IsTaken(Usage usage, std::u16string_view name, const FormatTemplate* except) const {
  return std::ranges::any_of(templates_, [&](const Template& each) {
    return each.get() != except && UsageOf(each) == usage && os::EqualNoCase(NameOf(each), name);
  });
}

HRESULT TemplateContainer::CreateTemplate(Usage UsageType, ISurveyFormatTemplate** Template) {
  if (UsageType != voskSurveyImportTemplate && UsageType != voskSurveyExportTemplate) return E_INVALIDARG;
  if (!Template) return E_POINTER;
  *Template = nullptr;
  return com::Guard([&]() -> HRESULT {
    const std::u16string base(os::Text(IDS_NEW_TEMPLATE));
    // Names are checked against the list and the registry, because others may have stored
    // templates that this list doesn't have. The result isn't listed or stored until it is passed
    // to AddTemplate.
    const std::u16string name = common::FreeName(
        1, [&](int number) { return number == 1 ? base : base + u' ' + os::Digits(number); },
        [&](const std::u16string& proposed) {
          return IsTaken(UsageType, proposed, nullptr) || IsTemplateStored(UsageType, proposed);
        });
    com::Ref<FormatTemplate> made;
    RETURN_IF_FAILED(com::Create(&made, UsageType, name));
    RETURN_IF_FAILED(made->put_FileName(fileName_.get()));
    return com::Ref<ISurveyFormatTemplate>(made).CopyTo(Template);
  });
}

HRESULT TemplateContainer::AddTemplate(ISurveyFormatTemplate* Template) {
  // Only objects that offer this inner interface can be listed, because the list holds
  // FormatTemplate itself.
  const auto inside = com::Query<ITemplateInside>(Template);
  if (!inside) return E_FAIL;
  const com::Ref<FormatTemplate> added = inside->Self();
  const Usage usage = UsageOf(added);
  const com::String name = NameOf(added);
  // Import and export templates may share a name; two of the same use may not, since they would
  // share one registry value.
  if (IsTaken(usage, name, nullptr)) {
    common::ShowResourceMessageBox(os::ModuleResources(), IDS_TEMPLATE_EXISTS, IDS_TEMPLATE_CAPTION, false);
    return E_FAIL;
  }
  return com::Guard([&] {
    templates_.push_back(added);
    added->SetListed(true);
    common::RegWriteObject(TemplatesKey(usage), name, added->Unknown());
  });
}

HRESULT TemplateContainer::DeleteTemplate(int32_t Index, ISurveyFormatTemplate** Template) {
  if (!Has(Index)) return E_INVALIDARG;
  const auto place = templates_.begin() + Index;
  // Holds the object past the erase, for the steps below and for the caller.
  const com::Ref<FormatTemplate> removed = *place;
  templates_.erase(place);
  removed->SetListed(false);
  // Left null, so that get_CurrentTemplate picks the first remaining one of this use.
  if (auto& current = current_[UsageOf(removed)]; current.get() == removed.get()) current.Reset();
  (void)TemplatesKey(UsageOf(removed)).DeleteValue(NameOf(removed));
  return Template ? com::Ref<ISurveyFormatTemplate>(removed).CopyTo(Template) : S_OK;
}

// ---- for the format

HRESULT TemplateContainer::SaveFormatTemplates() {
  bool all = true;
  for (const Template& each : templates_) {
    // `&=` doesn't stop at a failure: the templates behind a failed one are still written.
    all &= common::RegWriteObject(TemplatesKey(UsageOf(each)), NameOf(each), each->Unknown());
  }
  return all ? S_OK : E_FAIL;
}

HRESULT TemplateContainer::CommunicateFilename(BSTR FileName) {
  for (const Template& each : templates_) each->put_FileName(FileName);
  // Kept for CanCreateTemplate and for templates created later, which the loop above can't reach.
  fileName_ = com::View(FileName);
  return S_OK;
}

}  // namespace textport
