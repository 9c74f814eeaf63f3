// Property pages: a page edits objects inside a sheet that somebody else shows.
#pragma once

#include <vector>

#include "com/object.h"
#include "com/text.h"
#include "ui/dialogs/dialog.h"

// The texts belong to the caller.
struct PROPPAGEINFO {
  uint32_t cb = sizeof(PROPPAGEINFO);
  BSTR pszTitle = nullptr;
  ui::Size size;  // pixels
  BSTR pszDocString = nullptr;
  BSTR pszHelpFile = nullptr;
  uint32_t dwHelpContext = 0;
};

inline constexpr uint32_t PROPPAGESTATUS_DIRTY = 1;
inline constexpr uint32_t PROPPAGESTATUS_VALIDATE = 2;

struct IPropertyPageSite : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B196B28C-BAB4-101A-B69C-00AA00341D07}"_guid;
  virtual HRESULT OnStatusChange(uint32_t flags) = 0;  // PROPPAGESTATUS_...; 0: clean
  virtual HRESULT GetLocaleID(uint32_t* locale) = 0;
  virtual HRESULT GetPageContainer(IUnknown** container) = 0;
  virtual HRESULT TranslateAccelerator(const ui::Msg* msg) = 0;
};

struct IPropertyPage : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B196B28D-BAB4-101A-B69C-00AA00341D07}"_guid;
  virtual HRESULT SetPageSite(IPropertyPageSite* site) = 0;
  virtual HRESULT Activate(ui::HWND parent, const ui::Rect* rect, bool modal) = 0;
  virtual HRESULT Deactivate() = 0;
  virtual HRESULT GetPageInfo(PROPPAGEINFO* info) = 0;
  virtual HRESULT SetObjects(uint32_t count, IUnknown** objects) = 0;
  virtual HRESULT Show(uint32_t how) = 0;  // SW_...; a page may refuse to be hidden
  virtual HRESULT Move(const ui::Rect* rect) = 0;
  virtual HRESULT IsPageDirty() = 0;  // S_OK or S_FALSE
  virtual HRESULT Apply() = 0;
  virtual HRESULT Help(const char16_t* folder) = 0;
  virtual HRESULT TranslateAccelerator(const ui::Msg* msg) = 0;
};

// An object that names the pages that edit it.
struct ISpecifyPropertyPages : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B196B28B-BAB4-101A-B69C-00AA00341D07}"_guid;
  virtual HRESULT GetPages(std::vector<CLSID>* pages) = 0;
};

namespace ui {

// Numbers in the deliverable's resources.
struct PageResources {
  int dialog = 0;
  int title = 0;
  int helpFile = 0;
  int description = 0;
};

// What pages share besides their interfaces.
class UI_EXPORT PageDialog : public Dialog {
 protected:
  PageDialog(const PageResources& texts, const os::Resources& resources);

  HRESULT TakeSite(IPropertyPageSite* site);
  HRESULT TakeObjects(uint32_t count, IUnknown** objects);
  HRESULT OpenIn(HWND parent, const Rect* rect);
  HRESULT ShowPage(uint32_t how);
  HRESULT MovePage(const Rect* rect);
  HRESULT DescribePage(PROPPAGEINFO* info);
  HRESULT TranslateKey(const Msg* msg);
  HRESULT OpenHelp(const char16_t* folder);

  // Tells the site when the page becomes dirty or clean.
  void SetDirty(bool dirty);
  bool dirty() const { return dirty_; }
  IPropertyPageSite* site() const { return site_; }
  const std::vector<com::Ref<IUnknown>>& objects() const { return objects_; }
  // The first object that answers `I`; null: none does.
  template <class I>
  com::Ref<I> FirstObject() const {
    for (const com::Ref<IUnknown>& object : objects_) {
      if (com::Ref<I> found = object.As<I>()) return found;
    }
    return nullptr;
  }
  std::u16string HelpFile() const { return std::u16string(strings_->String(texts_.helpFile)); }

  // F1 and the caption's "?" ask for the topic of a control, which has the control's number.
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  PageResources texts_;
  const os::Resources* strings_;
  com::Ref<IPropertyPageSite> site_;
  std::vector<com::Ref<IUnknown>> objects_;
  bool dirty_ = false;
};

// The control of `dialog` that a help request is about: for an inner window of a control, that control.
// IDC_STATIC: none.
UI_EXPORT int HelpControl(HWND dialog, const HelpInfo& info);
// Answers WM_HELP with a popup about that control.
UI_EXPORT LRESULT ShowControlHelp(HWND dialog, LPARAM helpInfo, std::u16string file);
// Opens the menu of topics on a right click: every control's number is its topic.
UI_EXPORT void OpenControlHelp(HWND dialog, HWND clicked, std::u16string_view helpFile);

}  // namespace ui
