/*
 * Keeps one named template for reading or writing text files, and takes it through storing and
 * editing. usage_ decides which of the two definitions counts: Definition() picks it, and saving,
 * loading, sizing and editing work on that one alone. EditTemplate takes a copy in memory, lets
 * the wizard change the live object, and then keeps the result or loads the copy back. An accepted
 * edit of a listed template goes on to StoreRenamed, which writes it to the registry under its
 * present name. FinalConstruct has to come first, as the rest relies on the use and the
 * definitions it sets.
 */
#include "textport/format_template.h"

#include "com/module.h"
#include "common/registry_values.h"
#include "common/stream_items.h"
#include "idl/sheetbox.h"
#include "os/files.h"
#include "os/resources.h"
#include "os/text.h"
#include "textport/export_definition.h"
#include "textport/import_definition.h"
#include "textport/preview_list.h"
#include "textport/resource_ids.h"

namespace textport {
namespace {

// Save puts this in front and Load turns down any greater number, so raising it shuts new
// templates out of programs that still have the lower one.
constexpr int16_t kTemplateVersion = 1;

}  // namespace

// Each use has its own key, so an import and an export template may share a name. The keys lie
// under HKEY_LOCAL_MACHINE: they belong to the machine and not to one user, and writing there
// commonly needs raised rights.
os::RegistryKey TemplatesKey(voskSurveyFormatTemplateUsageType usage) {
  const os::RegistryKey all(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Kelvar\\DataExchange\\ASCII");
  return all / (usage == voskSurveyImportTemplate ? u"ImportTemplates" : u"ExportTemplates");
}

// Makes both definitions whatever the use, so that either getter has an object to hand out.
HRESULT FormatTemplate::FinalConstruct(voskSurveyFormatTemplateUsageType usage, std::u16string_view name) {
  if (usage != voskSurveyImportTemplate && usage != voskSurveyExportTemplate) return E_INVALIDARG;
  usage_ = usage;
  name_ = name;
  import_ = com::Make<ImportDefinition>();
  export_ = com::Make<ExportDefinition>();
  return import_ && export_ ? S_OK : E_FAIL;
}

// Keeps the caller's object itself, so what the caller changes in it later shows up in the
// template. Null is refused, which keeps import_ filled once the template is constructed.
HRESULT FormatTemplate::put_AsciiImportWizardDefinition(IAsciiImportWizardDefinition* Definition) {
  if (!Definition) return E_INVALIDARG;
  import_ = com::Ref(Definition);
  return S_OK;
}
HRESULT FormatTemplate::get_AsciiImportWizardDefinition(IAsciiImportWizardDefinition** Definition) {
  return Definition ? import_.CopyTo(Definition) : E_INVALIDARG;
}
HRESULT FormatTemplate::put_AsciiExportDefinition(IAsciiExportDefinition* Definition) {
  if (!Definition) return E_INVALIDARG;
  export_ = com::Ref(Definition);
  return S_OK;
}
HRESULT FormatTemplate::get_AsciiExportDefinition(IAsciiExportDefinition** Definition) {
  return Definition ? export_.CopyTo(Definition) : E_INVALIDARG;
}

HRESULT FormatTemplate::get_CanEdit(VARIANT_BOOL* CanEdit) {
  if (!CanEdit) return E_INVALIDARG;
  // Export needs only a file name, import also a file that exists. With a name whose file is
  // missing, an export template can be edited and an import template cannot.
  const bool can = !fileName_.empty() &&
                   (usage_ == voskSurveyExportTemplate || os::FileExists(os::Path(fileName_.view())));
  *CanEdit = can ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// Made on the first request and shared after that, until EditTemplate drops it.
HRESULT FormatTemplate::get_WizardListView(IWizardListView** WizardListView) {
  if (!WizardListView) return E_INVALIDARG;
  if (!preview_) preview_ = com::Make<textport::WizardListView>();
  return preview_.CopyTo(WizardListView);
}

// ---- storing

com::Ref<IPersistStream> FormatTemplate::Definition() const {
  // A definition set from outside may lack IPersistStream. The result is null then, and callers
  // have to test it.
  return usage_ == voskSurveyImportTemplate ? import_.As<IPersistStream>() : export_.As<IPersistStream>();
}

// The definition is fetched before the first write, so one that cannot be stored leaves the stream
// untouched. Name, file name and use are not written; the name lives on as that of the registry
// value.
HRESULT FormatTemplate::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_INVALIDARG;
  const auto definition = Definition();
  if (!definition) return E_FAIL;
  RETURN_IF_FAILED(com::WriteValue(stream, kTemplateVersion));
  RETURN_IF_FAILED(common::WriteBSTRToStream(stream, description_));
  return definition->Save(stream, clearDirty);
}

// The stream does not tell the use, so the template must have been constructed with the one it was
// saved under. Otherwise the wrong definition would read the rest.
HRESULT FormatTemplate::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  int16_t version = 0;
  const auto definition = Definition();
  if (!definition) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kTemplateVersion) return E_FAIL;
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &description_));
  return definition->Load(stream);
}

// Counts what Save writes: 2 bytes of version, the description, then the definition's own figure.
// Whatever is added to Save has to be added here.
HRESULT FormatTemplate::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  uint64_t content = 0;
  const auto definition = Definition();
  if (!definition) return E_FAIL;
  RETURN_IF_FAILED(definition->GetSizeMax(&content));
  *size = 2 + common::GetBSTRStreamSize(description_) + content;
  return S_OK;
}

// ---- editing

HRESULT FormatTemplate::ShowWizard(int32_t owner, bool* accepted) {
  com::Ref<IPropertyDlg> wizard;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &wizard));
  // The pages get the template itself, which is why EditTemplate must have its copy before this
  // runs.
  RETURN_IF_FAILED(wizard->AddObject(Unknown()));
  RETURN_IF_FAILED(wizard->AppendPage(CLSID_AsciiFormatTemplateGeneralPP, VARIANT_FALSE));
  static constexpr CLSID kImportPages[] = {CLSID_AsciiImportWizardDelimiterDefinitionPP,
                                           CLSID_AsciiImportWizardTypeDefinitionPP,
                                           CLSID_AsciiImportWizardColumnsDefinitionPP};
  static constexpr CLSID kExportPages[] = {CLSID_AsciiExportSettingsPP, CLSID_AsciiExportPointAttributesPP,
                                           CLSID_AsciiExportHeaderFooterPP};
  // Both lists need the same length: with different ones the conditional would yield a pointer,
  // which a range-for cannot walk.
  for (const CLSID& page : usage_ == voskSurveyImportTemplate ? kImportPages : kExportPages) {
    RETURN_IF_FAILED(wizard->AppendPage(page, VARIANT_FALSE));
  }
  VARIANT_BOOL ok = VARIANT_FALSE;
  const com::String title(os::Text(usage_ == voskSurveyImportTemplate ? IDS_WIZARD : IDS_EXPORT_WIZARD));
  const HRESULT shown = wizard->DoModal(voskSurveyPropertyDlgWizard, owner, title.get(),
                                        voskSurveyDlgStartupCenterOwner, 0, 0, &ok);
  *accepted = SUCCEEDED(shown) && ok;
  return shown;
}

HRESULT FormatTemplate::EditTemplate(int32_t ParentWnd, VARIANT_BOOL* TemplateChanged) {
  if (!TemplateChanged) return E_POINTER;
  *TemplateChanged = VARIANT_FALSE;
  // Pages write into the live definition, import pages at every key.
  const com::String oldName = name_, oldDescription = description_;
  const com::Ref<IStream> before = com::NewMemoryStream();
  const auto definition = Definition();
  if (!definition) return E_FAIL;
  // Holds the definition only; name and description are kept in the two strings above.
  RETURN_IF_FAILED(definition->Save(before, false));

  preview_.Reset();  // the next one reads the file that is chosen now
  // The wizard's answer goes straight into dirty_, so an accepted edit is also what IsDirty
  // reports.
  const HRESULT shown = ShowWizard(ParentWnd, &dirty_);
  preview_.Reset();
  if (dirty_) {
    *TemplateChanged = VARIANT_TRUE;
    if (listed_) StoreRenamed(oldName);
    return shown;
  }
  name_ = oldName;
  description_ = oldDescription;
  // Loading an import definition adds to the columns that are there, so those made in the
  // cancelled wizard would stay without this.
  if (const auto columns = import_.As<IAsciiImportWizardColumnsDefinition>();
      usage_ == voskSurveyImportTemplate && columns) {
    RETURN_IF_FAILED(columns->RemoveAllColumnData());
  }
  // Saving left the position at the end, where Load would find nothing to read.
  RETURN_IF_FAILED(before->Seek(0, STREAM_SEEK_SET, nullptr));
  RETURN_IF_FAILED(definition->Load(before));
  return shown;
}

// Registry names ignore case. From "Points" to "POINTS" it is the same value, so it is deleted
// before the write; from "Points" to "Lines" the old one goes only after the new one is written,
// and a failed write loses nothing.
void FormatTemplate::StoreRenamed(std::u16string_view oldName) {
  const os::RegistryKey key = TemplatesKey(usage_);
  const bool renamed = name_ != oldName, sameValue = os::EqualNoCase(oldName, name_);
  if (renamed && sameValue) (void)key.DeleteValue(oldName);  // it would keep its letters
  if (!common::RegWriteObject(key, name_, Unknown()) || !renamed) return;
  if (!sameValue) (void)key.DeleteValue(oldName);
  // The default value names the current template and has to follow the new name.
  if (os::EqualNoCase(common::RegReadString(key, u""), oldName)) common::RegWriteString(key, u"", name_);
}

}  // namespace textport
