#pragma once

#include <string_view>

#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace transferdesk {

// What a run tells the user, in boxes with one caption, over the window in front: the wizard, once it is
// open.
class RunMessages {
 public:
  explicit RunMessages(int caption) : caption_(caption) {}
  void Say(std::u16string_view text) const { Show(text, ui::MB_OK); }
  void Warn(std::u16string_view text) const { Show(text, ui::MB_OK | ui::MB_ICONWARNING); }
  // The run can't begin.
  HRESULT Refuse(int text) const {
    Warn(os::Text(text));
    return E_FAIL;
  }

 private:
  void Show(std::u16string_view text, uint32_t flags) const {
    ui::MessageBox(0, text, os::Text(caption_), flags);
  }
  int caption_;
};

}  // namespace transferdesk
