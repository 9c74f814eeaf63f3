// A command of the host itself, told by functions.
#pragma once

#include <functional>
#include <string>

#include "com/object.h"
#include "com/text.h"
#include "host/application/command_bars.h"
#include "host/export.h"
#include "idl/host_commands.h"

namespace host {

class HOST_EXPORT LocalCommand final : public com::Object<LocalCommand, IHostCommand> {
 public:
  struct Parts {
    std::u16string caption;  // "&Save\tCtrl+S"
    std::function<HRESULT()> click;
    std::function<bool()> enabled = {};            // none: always
    std::function<bool()> checked = {};            // none: never
    std::u16string message = {};                   // for the status bar
    std::function<std::u16string()> subject = {};  // follows the caption: "Undo Move Vertex"
    uint32_t picture = 0;
  };

  LocalCommand();
  ~LocalCommand();
  HRESULT FinalConstruct(Parts parts) {
    parts_ = std::move(parts);
    return S_OK;
  }

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Checked(VARIANT_BOOL* Checked) override;
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(parts_.caption, Name); }
  HRESULT get_Caption(BSTR* Caption) override;
  HRESULT get_Tooltip(BSTR* Tooltip) override { return com::CopyText(parts_.message, Tooltip); }
  HRESULT get_Message(BSTR* Message) override { return com::CopyText(parts_.message, Message); }
  HRESULT get_HelpFile(BSTR* HelpFile) override { return com::CopyText(u"", HelpFile); }
  HRESULT get_HelpContextID(int32_t* HelpContextID) override;
  HRESULT get_Bitmap(uint32_t* Bitmap) override;
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"", Category); }
  HRESULT OnCreate(IUnknown* Hook) override { return S_OK; }
  HRESULT OnClick() override;

 private:
  Parts parts_;
};

// Adds a command to a menu of the host; `group`: after a line.
HOST_EXPORT com::Ref<IHostFrameworkFacet> AddCommand(Bar* menu, LocalCommand::Parts parts,
                                                     bool group = false);

}  // namespace host
