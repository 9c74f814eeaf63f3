// Pages of the wizard that edits a template. All of them are given the template itself.
#pragma once

#include "common/pages/property_page.h"
#include "idl/textport.h"
#include "textport/preview_list.h"
#include "textport/resource_ids.h"
#include "ui/controls/controls.h"

namespace textport {

// A page of the import wizard, with the preview in the place that its dialog keeps for it. It writes every
// change into the template's definition at once, so that the preview follows. Only the user's changes count:
// fields tell of those that the page makes itself, too.
template <class Self>
class ImportPage : public common::PropertyPage<Self> {
 public:
  using common::PropertyPage<Self>::PropertyPage;

  HRESULT Show(uint32_t how) override {
    if (how != ui::SW_HIDE && preview_) {
      PlacePreview();
      filling_ = true;
      static_cast<Self*>(this)->Fill();
      filling_ = false;
    }
    return common::PropertyPage<Self>::Show(how);
  }

 protected:
  bool OnInitDialog() override {
    if (const auto edited = this->template FirstObject<IAsciiFormatTemplate>()) {
      com::String file;
      edited->get_AsciiImportWizardDefinition(definition_.Out());
      edited->get_WizardListView(preview_.Out());
      edited->get_FileName(file.Out());
      if (preview_) {
        preview_->put_WizardDefinition(definition_);
        preview_->put_FileName(file.get());
      }
    }
    this->SetDirty(false);
    return true;
  }

  bool filling() const { return filling_ || !definition_; }
  IAsciiImportWizardDefinition* definition() const { return definition_; }
  template <class I>
  com::Ref<I> DefinitionAs() const {
    return definition_.As<I>();
  }
  IWizardListView* preview() const { return preview_; }

 private:
  void PlacePreview() {
    int32_t window = 0;
    const ui::HWND place = this->Item(IDC_PREVIEW);
    const ui::Rect rect = ui::ScreenToClient(this->hwnd(), ui::GetWindowRect(place));
    preview_->get_hWnd(&window);
    if (!window) preview_->Create(static_cast<int32_t>(this->hwnd()));
    preview_->get_hWnd(&window);
    const auto list = static_cast<ui::HWND>(window);
    ui::SetParent(list, this->hwnd());
    ui::MoveWindow(list, rect);
    ui::ShowWindow(place, ui::SW_HIDE);
    ui::ShowWindow(list, ui::SW_SHOW);
  }

  com::Ref<IAsciiImportWizardDefinition> definition_;
  com::Ref<IWizardListView> preview_;
  bool filling_ = false;
};

// Name and description.
class GeneralPage final : public common::PropertyPage<GeneralPage> {
 public:
  GeneralPage();
  // Refuses a name that another template has: it would be lost.
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
};

// Separators or positions, and which lines count.
class FormatPage final : public ImportPage<FormatPage> {
 public:
  FormatPage();
  void Fill();
  HRESULT Apply() override {
    SetDirty(false);
    return S_OK;
  }

 private:
  void OnCommand(int id, int code) override;
};

// The separators, or the positions that are clicked into the preview.
class SeparatorsPage final : public ImportPage<SeparatorsPage> {
 public:
  SeparatorsPage();
  void Fill();
  HRESULT Apply() override {
    SetDirty(false);
    return S_OK;
  }

 private:
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void ShowFace(bool fixed);
  void TakeSeparators();
  bool IsFixed() const;

  bool clickMadeColumn_ = false;
};

// What the columns hold, and the unit.
class ColumnsPage final : public ImportPage<ColumnsPage> {
 public:
  ColumnsPage();
  void Fill();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void FillUnits();
  void ChooseLabel(const PreviewNotice& notice);

  std::vector<com::Ref<IUnitbase>> units_;
};

}  // namespace textport
