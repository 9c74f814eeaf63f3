#pragma once

#include "com/errors.h"
#include "com/stream.h"
#include "idl/textport.h"
#include "idl/transfercore.h"
#include "os/registry.h"

namespace textport {

// Where templates of one use are kept: a value for each, by its name. The key's default value names the
// current one.
os::RegistryKey TemplatesKey(voskSurveyFormatTemplateUsageType usage);

class FormatTemplate;

// Leads the container of templates to its own objects.
struct ITemplateInside : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6D0B3C1E-7E0B-4C57-9D55-0D1A2B7C9F31}"_guid;
  virtual FormatTemplate* Self() = 0;
};

// A named description of files: how they are read or how they are written. Stored as
//
//   i16 version 1 | text: description | the definition of its use
class FormatTemplate final
    : public com::Object<FormatTemplate, IAsciiFormatTemplate, ISurveyFormatTemplate, IPersistStream,
                         ITemplateInside, com::ReportsErrors<IAsciiFormatTemplate>> {
 public:
  HRESULT FinalConstruct(voskSurveyFormatTemplateUsageType usage, std::u16string_view name);

  HRESULT put_Name(BSTR Name) override { return PutText(Name, &name_); }
  HRESULT get_FileName(BSTR* FileName) override { return fileName_.CopyTo(FileName); }
  HRESULT put_FileName(BSTR FileName) override {
    fileName_ = com::View(FileName);
    return S_OK;
  }
  HRESULT put_Description(BSTR Description) override { return PutText(Description, &description_); }
  HRESULT put_AsciiImportWizardDefinition(IAsciiImportWizardDefinition* Definition) override;
  HRESULT get_AsciiImportWizardDefinition(IAsciiImportWizardDefinition** Definition) override;
  HRESULT put_AsciiExportDefinition(IAsciiExportDefinition* Definition) override;
  HRESULT get_AsciiExportDefinition(IAsciiExportDefinition** Definition) override;
  HRESULT get_WizardListView(IWizardListView** WizardListView) override;

  HRESULT get_Name(BSTR* Name) override { return Name ? name_.CopyTo(Name) : E_INVALIDARG; }
  HRESULT get_Description(BSTR* Description) override {
    return Description ? description_.CopyTo(Description) : E_INVALIDARG;
  }
  HRESULT get_UsageType(voskSurveyFormatTemplateUsageType* UsageType) override {
    if (!UsageType) return E_INVALIDARG;
    *UsageType = usage_;
    return S_OK;
  }
  HRESULT get_CanEdit(VARIANT_BOOL* CanEdit) override;
  // Cancelled, the template is what it was before. Else it is stored, if it is among the stored ones; new
  // ones are when they are added.
  HRESULT EditTemplate(int32_t ParentWnd, VARIANT_BOOL* TemplateChanged) override;

  HRESULT GetClassID(CLSID*) override { return E_NOTIMPL; }
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

  FormatTemplate* Self() override { return this; }
  void SetListed(bool listed) { listed_ = listed; }

 private:
  static HRESULT PutText(BSTR text, com::String* target) {
    if (com::View(text).empty()) return E_INVALIDARG;
    *target = com::View(text);
    return S_OK;
  }
  com::Ref<IPersistStream> Definition() const;
  HRESULT ShowWizard(int32_t owner, bool* accepted);
  void StoreRenamed(std::u16string_view oldName);

  voskSurveyFormatTemplateUsageType usage_ = voskSurveyImportTemplate;
  com::String name_, fileName_, description_;
  com::Ref<IAsciiImportWizardDefinition> import_;
  com::Ref<IAsciiExportDefinition> export_;
  com::Ref<IWizardListView> preview_;
  bool listed_ = false;  // stored under its name
  bool dirty_ = false;
};

}  // namespace textport
