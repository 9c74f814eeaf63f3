// What pages of renderers share besides their buttons.
#pragma once

#include <functional>

#include "com/ref.h"
#include "com/text.h"
#include "common/identifiers.h"
#include "idl/fieldstore.h"
#include "idl/host_symbols.h"
#include "idl/survey_renderer.h"
#include "ui/dialogs/property_page.h"
#include "ui/drawing/resource_picture.h"

namespace common {

// A tab with a symbol and its texts in the legend.
class SymbolTab final : public ui::Dialog {
 public:
  // Numbers in the deliverable's resources.
  struct Parts {
    int dialog, symbol, label, description, descriptionTitle;
  };
  // `changed`: the symbol or the description. `command`: of all other controls.
  SymbolTab(const Parts& parts, const os::Resources& resources, std::function<void()> changed,
            std::function<void(int id, int code)> command)
      : Dialog(parts.dialog, resources),
        parts_(parts),
        resources_(resources),
        changed_(std::move(changed)),
        command_(std::move(command)) {}
  ~SymbolTab() override { Destroy(); }

  void OpenIn(ui::HWND tabs, std::u16string_view title);  // as the next one, hidden
  void Show(const com::String& label);
  std::u16string Label() const { return ui::GetWindowText(Item(parts_.label)); }

  com::Ref<IHostSymbol> symbol;
  com::String description;

 private:
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  Parts parts_;
  const os::Resources& resources_;
  std::function<void()> changed_;
  std::function<void(int id, int code)> command_;
};

// A page for renderers of one class, with a picture of what they draw.
template <class Self>
class RendererPageBase : public ui::PropertyPage<Self, ISurveyRendererPropertyPage> {
 public:
  ~RendererPageBase() override {
    if (preview_) ui::DeleteObject(preview_);
  }
  HRESULT get_RendererClsid(IHostIdentifier** CLSID) override {
    com::Ref<IHostIdentifier> clsid;
    if (!CLSID) return E_POINTER;
    RETURN_IF_FAILED(CreateUID(renderer_, &clsid));
    return clsid.CopyTo(CLSID);
  }
  HRESULT get_PreviewImage(uint32_t* Bitmap) override {
    if (!Bitmap) return E_POINTER;
    if (!preview_) preview_ = ui::LoadBitmap(picture_);
    *Bitmap = preview_;
    return S_OK;
  }

 protected:
  RendererPageBase(const ui::PageResources& texts, const ::CLSID& renderer, int picture)
      : ui::PropertyPage<Self, ISurveyRendererPropertyPage>(texts), renderer_(renderer), picture_(picture) {}

 private:
  ::CLSID renderer_;
  int picture_;
  ui::HBITMAP preview_ = 0;
};

// Shows the one that is selected.
void TurnTabs(ui::HWND tabs, std::initializer_list<const SymbolTab*> all);

// Lets the user edit the labels of a class; `texts` are changed at once. False: he cancelled.
bool AskForLabels(ui::HWND owner, std::u16string_view title, std::u16string_view objectName,
                  ISurveyClass* surveyClass, ISurveyTextRendererProperties* texts);

}  // namespace common
