// What pages of renderers share besides their buttons.
#pragma once

#include <functional>

#include "common/conditions/condition_dialog.h"
#include "common/identifiers.h"
#include "common/pages/property_page.h"
#include "common/renderers/text_properties.h"
#include "idl/host_symbols.h"
#include "ui/controls/tab_control.h"
#include "ui/drawing/resource_picture.h"

namespace common {

// How a renderer tells one of its symbols and what belongs to it.
template <class I>
struct LegendMembers {
  // A tab's Read and Write call through these pointers, so one tab class serves interfaces whose
  // methods differ only in their names. Apart from getTexts none may be null, since they are
  // called without a check.
  HRESULT (I::*getSymbol)(IHostSymbol**);
  HRESULT (I::*putSymbol)(IHostSymbol*);
  HRESULT (I::*getLabel)(BSTR*);
  HRESULT (I::*putLabel)(BSTR);
  HRESULT (I::*getDescription)(BSTR*);
  HRESULT (I::*putDescription)(BSTR);
  HRESULT (I::*getTexts)(ISurveyTextRendererProperties**) = nullptr;  // null: without labels
};

// A symbol with its texts in the legend and its labels on the map. Nothing reaches the renderer before it is
// written.
class LegendTab final : public ui::Dialog {
 public:
  // Numbers in the deliverable's resources; 0: there is none.
  struct Parts {
    int dialog, symbol, label, description, descriptionTitle;
    int showTexts = 0, textSettings = 0, textTitle = 0, objectName = 0;
  };
  // `changed`: anything of the above. `command`: of all other controls.
  LegendTab(const Parts& parts, const os::Resources& resources, std::function<void()> changed,
            std::function<void(int id, int code)> command = {})
      : Dialog(parts.dialog, resources),
        parts_(parts),
        resources_(resources),
        changed_(std::move(changed)),
        command_(std::move(command)) {}
  // Destroying here keeps this class's members and overrides alive for messages that arrive
  // meanwhile; in the base's destructor they would be gone.
  ~LegendTab() override { Destroy(); }

  void OpenIn(ui::HWND tabs, std::u16string_view title);  // as the next one, hidden
  void OpenBelow(ui::HWND page, ui::HWND control);

  // Symbol and description stay in members, while the label is only a local variable because Write
  // takes it back from its control. The getters' results aren't checked: Show runs with whatever
  // they gave, and with null texts if there is no getTexts.
  template <class I>
  void Read(I* renderer, const LegendMembers<I>& members, const com::Ref<ISurveyClass>& labelled = {}) {
    com::String label;
    com::Ref<ISurveyTextRendererProperties> texts;
    (renderer->*members.getSymbol)(symbol_.Out());
    (renderer->*members.getLabel)(label.Out());
    (renderer->*members.getDescription)(description_.Out());
    if (members.getTexts) (renderer->*members.getTexts)(texts.Out());
    Show(label, texts, labelled);
  }
  // Stops at the first failure, so what was put before it stays in the renderer: if the label is
  // refused, the new symbol is already there. The label comes from its control, so the window must
  // still exist.
  template <class I>
  HRESULT Write(I* renderer, const LegendMembers<I>& members) {
    com::Ref<ISurveyTextRendererProperties> texts;
    RETURN_IF_FAILED((renderer->*members.putSymbol)(symbol_));
    RETURN_IF_FAILED((renderer->*members.putLabel)(com::String(ui::GetWindowText(Item(parts_.label))).get()));
    RETURN_IF_FAILED((renderer->*members.putDescription)(description_.get()));
    if (!members.getTexts) return S_OK;
    // Asks the renderer for its own object again, since `texts_` is only a copy.
    RETURN_IF_FAILED((renderer->*members.getTexts)(texts.Out()));
    return WriteTexts(texts);
  }
  void Enable(bool on);

 private:
  void Show(const com::String& label, ISurveyTextRendererProperties* texts,
            const com::Ref<ISurveyClass>& labelled);
  void AddLabels();  // unless there are some
  HRESULT WriteTexts(ISurveyTextRendererProperties* texts) const;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  Parts parts_;
  // Only a reference, so the resources must outlive the tab.
  const os::Resources& resources_;
  std::function<void()> changed_;
  std::function<void(int id, int code)> command_;
  com::Ref<IHostSymbol> symbol_;
  com::String description_;
  com::Ref<TextRendererProperties> texts_;  // a copy
  com::Ref<ISurveyClass> labelled_;
  bool filling_ = false, enabled_ = true;
};

// Shows the one that is selected.
void TurnTabs(ui::HWND tabs, const std::vector<const LegendTab*>& all);

// A page for renderers, with a picture of what they draw and a condition on what they show.
template <class Self, class Renderer>
class RendererPageBase : public PropertyPage<Self, ISurveyRendererPropertyPage> {
 public:
  // The page owns the bitmap that get_PreviewImage gave out, so the handle is good only as long as
  // the page lives.
  ~RendererPageBase() override {
    if (preview_) ui::DeleteObject(preview_);
  }
  HRESULT get_RendererClsid(IHostIdentifier** CLSID) override {
    com::Ref<IHostIdentifier> clsid;
    if (!CLSID) return E_POINTER;
    // A local reference takes the result first, so `*CLSID` isn't touched when the identifier
    // can't be made.
    RETURN_IF_FAILED(CreateUID(parts_.renderer, &clsid));
    return clsid.CopyTo(CLSID);
  }
  HRESULT get_PreviewImage(uint32_t* Bitmap) override {
    if (!Bitmap) return E_POINTER;
    // Loaded at the first request and kept, so repeated calls don't pile up bitmaps.
    if (!preview_) preview_ = ui::LoadBitmap(parts_.picture);
    *Bitmap = preview_;
    return S_OK;
  }
  // Without a renderer or a window there is nothing to write, which counts as success. If Write
  // fails the page isn't marked clean, so the changes can be applied again.
  HRESULT Apply() final {
    if (!renderer_ || !this->hwnd()) return S_OK;
    RETURN_IF_FAILED(Write());
    this->SetDirty(false);
    return S_OK;
  }

 protected:
  struct Parts {
    ::CLSID renderer;
    int picture, condition, queryBuilder, queryTitle, tabs = 0;
  };
  RendererPageBase(const ui::PageResources& texts, const Parts& parts)
      : PropertyPage<Self, ISurveyRendererPropertyPage>(texts), parts_(parts) {}

  // There is a renderer. Without a dataset nothing can be set.
  virtual void Read() = 0;
  // Has to put `condition_` into the renderer too: this class only shows and edits it.
  virtual HRESULT Write() = 0;
  virtual void Enable(bool hasDataset) = 0;
  virtual SurveyClasses Searched() const = 0;
  virtual std::vector<const LegendTab*> Tabs() const { return {}; }

  void ShowCondition() { ui::SetWindowText(this->Item(parts_.condition), condition_); }
  // Needs `renderer_`, which isn't checked here. A dataset that can't be got counts as none.
  void EnableParts() {
    com::Ref<ISurveyDataset> dataset;
    renderer_->get_SurveyDataset(dataset.Out());
    ui::EnableWindow(this->Item(parts_.queryBuilder), dataset != nullptr);
    Enable(dataset != nullptr);
  }

  com::Ref<Renderer> renderer_;
  com::String condition_;

 private:
  // Read comes first because it has to fill `condition_` before ShowCondition puts it on the page.
  // The dirty mark is cleared last, as filling the controls may have set it. Without a renderer
  // nothing is filled, and the handlers below leave the page alone.
  bool OnInitDialog() final {
    renderer_ = this->template FirstObject<Renderer>();
    if (!renderer_) return true;
    Read();
    ShowCondition();
    EnableParts();
    this->SetDirty(false);
    return true;
  }
  // Final, so derived pages get no commands of their own through it; a LegendTab passes on those
  // of its controls through the functions given to it.
  void OnCommand(int id, int code) final {
    com::String name;
    if (!renderer_ || id != parts_.queryBuilder || code != ui::BN_CLICKED) return;
    renderer_->get_Name(name.Out());
    if (!AskForCondition(ui::GetParent(this->hwnd()), os::Text(parts_.queryTitle), name, Searched(),
                         &condition_))
      return;
    ShowCondition();
    this->SetDirty(true);
  }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) final {
    if (message == ui::WM_NOTIFY && renderer_) {
      // Data of every WM_NOTIFY begins with this header, so it can be read before the sender is
      // known.
      const auto& notice = *reinterpret_cast<const ui::NotifyHeader*>(lParam);
      if (notice.idFrom == parts_.tabs && notice.code == ui::TCN_SELCHANGE) {
        TurnTabs(notice.hwndFrom, Tabs());
        return 0;
      }
    }
    return PropertyPage<Self, ISurveyRendererPropertyPage>::OnMessage(message, wParam, lParam);
  }

  Parts parts_;
  ui::HBITMAP preview_ = 0;
};

}  // namespace common
