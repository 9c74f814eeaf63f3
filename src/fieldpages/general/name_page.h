// The pages that name things of the survey database. What they name is either a definition, which takes any
// name, or the live object, which is renamed.
#pragma once

#include "common/message_box.h"
#include "common/pages/property_page.h"
#include "fieldpages/resource_ids.h"
#include "idl/fieldpages.h"
#include "os/resources.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/dialog.h"

namespace fieldpages {

// `Definition` is the definition's interface that is written, `Live` the live object's that reports errors.
template <class Self, class Definition, class Live>
class NamePage : public common::EditablePage<Self> {
 public:
  using common::EditablePage<Self>::EditablePage;

  HRESULT Apply() override {
    return com::Guard([&]() -> HRESULT {
      if (this->hwnd()) name_ = Typed();
      if (const auto definition = FindDefinition()) {
        const HRESULT result = definition->put_Name(com::String(name_).get());
        if (FAILED(result)) return Refuse(result, Definition::iid, definition);
      } else if (const auto object = this->template FirstObject<IHostDataset>()) {
        const HRESULT result = com::Query<Live>(object) ? object->Rename(com::String(name_).get()) : S_OK;
        if (FAILED(result)) return Refuse(result, Live::iid, object);
      }
      this->SetDirty(false);
      return S_OK;
    });
  }

 protected:
  // The first object that is one of the two counts, and a definition before it is a live object.
  com::Ref<Definition> FindDefinition() const {
    for (const com::Ref<IUnknown>& object : this->objects()) {
      if (auto definition = object.template As<Definition>()) return definition;
      if (object.template As<IHostDataset>()) return nullptr;
    }
    return nullptr;
  }

  void Load() override {
    com::String name;
    if (const auto definition = FindDefinition()) {
      definition->get_Name(name.Out());
    } else if (const auto object = this->template FirstObject<IHostDataset>()) {
      object->GetName(name.Out());
    }
    name_ = name.str();
    ui::SetDlgItemText(this->hwnd(), IDC_NAME, name_);
    ui::SelectAllText(this->Item(IDC_NAME));  // what is typed next takes its place
  }
  void ApplyReadOnly() override {
    ui::SendMessage(this->Item(IDC_NAME), ui::EM_SETREADONLY, this->readOnly());
  }
  void OnCommand(int id, int code) override {
    if (id == IDC_NAME && code == ui::EN_CHANGE) this->SetDirty(true);
  }
  HRESULT Refuse(HRESULT result, const IID& iid, IUnknown* object) {
    common::ShowPageError(this->hwnd(), result, IDS_INVALID_NAME, IDS_ERROR, iid, object, true);
    return E_UNEXPECTED;
  }
  // Lists don't show blanks at its ends.
  std::u16string Typed() const {
    return std::u16string(os::Trim(ui::GetDlgItemText(this->hwnd(), IDC_NAME)));
  }
  // Otherwise the user hears of it, in the words of `request`.
  bool HasName(int request) {
    if (this->readOnly() || !Typed().empty()) return true;
    ui::MessageBox(0, os::Text(request), os::Text(IDS_ERROR), ui::MB_OK | ui::MB_ICONWARNING);
    ui::SetFocus(this->Item(IDC_NAME));
    return false;
  }
  void FocusName() {
    ui::SetFocus(this->Item(IDC_NAME));
    ui::SelectAllText(this->Item(IDC_NAME));
  }

  std::u16string name_;
};

}  // namespace fieldpages
