/*
 * Builds the text of error boxes from the program's own words and the COM error description, and
 * shows it. The first two functions put the description under the text, while PageErrorText
 * prefers the description and falls back on the text.
 */
#include "common/message_box.h"

#include "common/errors.h"
#include "idl/host_workspace.h"
#include "os/numbers.h"
#include "ui/dialogs/dialog.h"

namespace common {

namespace {

// A window that has been closed in the meantime can't own a box; 0 stands for no owner.
ui::HWND OwnerOf(ui::HWND window) { return ui::IsWindow(window) ? window : 0; }

}  // namespace

void ShowErrorInfoMessageBox(const os::Resources& resources, std::optional<std::u16string_view> message,
                             int captionId, bool withErrorInfo, ui::HWND owner) {
  std::u16string text(message.value_or(u""));
  com::Ref<IErrorInfo> error;
  // Taking the thread's error also clears it, so a second call wouldn't find it again.
  if (withErrorInfo) com::GetErrorInfo(&error);
  if (const std::u16string description = DescribeErrorInfo(error); !description.empty()) {
    if (!text.empty()) text += u'\n';
    text += description;
  }
  // With neither message nor description no box appears.
  if (!text.empty()) ui::MessageBox(OwnerOf(owner), text, resources.String(captionId));
}

void ShowResourceMessageBox(const os::Resources& resources, int textId, int captionId, bool withErrorInfo,
                            ui::HWND owner) {
  ShowErrorInfoMessageBox(resources, resources.String(textId), captionId, withErrorInfo, owner);
}

// The object's own error replaces the text entirely, code included. Only without one is the text
// used, and a busy version then adds the thread's description, if GetErrorInfo returns S_OK;
// S_FALSE means that there is none.
std::u16string PageErrorText(HRESULT result, int textId, const IID& iid, IUnknown* object, bool withCode) {
  com::Ref<IErrorInfo> error;
  GetSupportedErrorInfo(object, iid, &error);
  std::u16string text = DescribeErrorInfo(error);
  if (!text.empty()) return text;
  text = os::Text(textId);
  if (withCode) text += u" (" + os::Digits(result) + u")";
  // Who is in the way only the database knows.
  if (result == HOST_E_VERSION_BUSY && com::GetErrorInfo(&error) == S_OK)
    text += u"\n" + DescribeErrorInfo(error);
  return text;
}

void ShowPageError(ui::HWND owner, HRESULT result, int textId, int captionId, const IID& iid,
                   IUnknown* object, bool withCode) {
  ui::MessageBox(OwnerOf(owner), PageErrorText(result, textId, iid, object, withCode), os::Text(captionId),
                 ui::MB_OK | ui::MB_ICONWARNING);
}

}  // namespace common
