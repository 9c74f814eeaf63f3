// What the pages of both wizards share: the definition that all of them fill.
//
// All pages get their windows when the wizard opens, before the user has chosen anything. What depends on
// another page is read in `OnShown`.
#pragma once

#include "common/pages/property_page.h"
#include "idl/transferdesk.h"
#include "transferdesk/exchange_definition.h"
#include "transferdesk/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/drawing/resource_picture.h"

namespace transferdesk {

template <class Self>
class ExchangePage : public common::EditablePage<Self> {
 public:
  using common::EditablePage<Self>::EditablePage;

  HRESULT RefreshPage() override { return S_OK; }

  HRESULT Show(uint32_t how) override {
    return com::Guard([&]() -> HRESULT {
      if (definition_ && this->hwnd()) {
        if (how == ui::SW_HIDE) {
          OnLeave();
          if (!GoesBack() && !MayGoOn()) return E_FAIL;
        }
        if (how != ui::SW_HIDE) OnShown();
      }
      RETURN_IF_FAILED(common::EditablePage<Self>::Show(how));
      if (how != ui::SW_HIDE && firstField_) ui::FocusControl(this->Item(firstField_));
      return S_OK;
    });
  }

 protected:
  // Not called without a definition: the page stays as its dialog has it.
  virtual void Open() = 0;
  virtual void OnShown() {}
  // Other pages and the summary want to know what was chosen here, before it is applied.
  virtual void OnLeave() {}
  // False: something is missing, and the user knows it. Who goes back isn't asked: what is wrong may have
  // been chosen there.
  virtual bool MayGoOn() { return true; }

  bool OnInitDialog() override {
    definition_ = this->template FirstObject<IDataExchangeDef>();
    if (definition_) Open();
    return true;
  }
  void Warn(int text) const {
    ui::MessageBox(0, os::Text(text), os::Text(IsImport() ? IDS_IMPORT_CAPTION : IDS_EXPORT_CAPTION),
                   ui::MB_OK | ui::MB_ICONWARNING);
  }
  void BeginAt(int field) { firstField_ = field; }  // where the user begins; else in the first one
  IDataExchangeDef* definition() const { return definition_; }
  bool IsImport() const {
    voskTransfercoreType type = voskSurveyDataImport;
    if (definition_) definition_->get_DataExchangeType(&type);
    return type == voskSurveyDataImport;
  }

 private:
  bool GoesBack() const {
    constexpr int kSheetBack = 203;  // a button of the property sheet
    const ui::HWND focus = ui::GetFocus();
    return focus && focus == ui::GetDlgItem(ui::GetParent(this->hwnd()), kSheetBack);
  }

  com::Ref<IDataExchangeDef> definition_;
  int firstField_ = 0;
};

// A filter of a file dialog, and behind it all files.
inline std::u16string WithAllFiles(std::u16string_view filter) {
  return std::u16string(filter) + (filter.empty() ? u"" : u"|") + os::Text(IDS_ALL_FILES) + u" (*.*)|*.*";
}

}  // namespace transferdesk
