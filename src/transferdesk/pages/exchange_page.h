// What the pages of both wizards share: the definition that all of them fill.
//
// All pages get their windows when the wizard opens, before the user has chosen anything. What depends on
// another page is read in `OnShown`.
#pragma once

#include "idl/transferdesk.h"
#include "transferdesk/exchange_definition.h"
#include "transferdesk/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/property_page.h"
#include "ui/drawing/resource_picture.h"

namespace transferdesk {

template <class Self>
class ExchangePage : public ui::EditablePage<Self> {
 public:
  using ui::EditablePage<Self>::EditablePage;

  HRESULT RefreshPage() override { return S_OK; }

  HRESULT Show(uint32_t how) override {
    return com::Guard([&]() -> HRESULT {
      if (definition_ && this->hwnd()) {
        if (how == ui::SW_HIDE && !OnLeave()) return E_FAIL;
        if (how != ui::SW_HIDE) OnShown();
      }
      RETURN_IF_FAILED(ui::EditablePage<Self>::Show(how));
      if (how != ui::SW_HIDE && firstField_) ui::FocusControl(this->Item(firstField_));
      return S_OK;
    });
  }

 protected:
  // Not called without a definition: the page stays as its dialog has it.
  virtual void Open() = 0;
  virtual void OnShown() {}
  // Other pages and the summary want to know what was chosen here, before it is applied.
  virtual bool OnLeave() { return true; }  // false: the user has to stay

  bool OnInitDialog() override {
    definition_ = this->template FirstObject<IDataExchangeDef>();
    if (definition_) Open();
    return true;
  }
  void BeginAt(int field) { firstField_ = field; }  // where the user begins; else in the first one
  IDataExchangeDef* definition() const { return definition_; }
  bool IsImport() const {
    voskTransfercoreType type = voskSurveyDataImport;
    if (definition_) (void)definition_->get_DataExchangeType(&type);
    return type == voskSurveyDataImport;
  }

 private:
  com::Ref<IDataExchangeDef> definition_;
  int firstField_ = 0;
};

inline std::u16string Text(int id) { return std::u16string(os::ModuleResources().String(id)); }

// A filter of a file dialog, and behind it all files.
inline std::u16string WithAllFiles(std::u16string_view filter) {
  return std::u16string(filter) + (filter.empty() ? u"" : u"|") + Text(IDS_ALL_FILES) + u" (*.*)|*.*";
}

}  // namespace transferdesk
