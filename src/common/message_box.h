// Boxes that tell what went wrong, with the thread's error description under the program's own text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "idl/types.h"
#include "os/resources.h"
#include "ui/types.h"

namespace common {

// Shown when there is anything to say. `withErrorInfo` takes the thread's
// error. Without an owner the active window is it.
void ShowErrorInfoMessageBox(const os::Resources& resources, std::optional<std::u16string_view> message,
                             int captionId, bool withErrorInfo, ui::HWND owner = 0);
void ShowResourceMessageBox(const os::Resources& resources, int textId, int captionId, bool withErrorInfo,
                            ui::HWND owner = 0);

// What a page tells about a failed call: the error that `object` (may be null) reports for `iid`, else text
// `textId` of the calling deliverable, with the code behind it if wanted: "Can't rename. (-2147467259)".
std::u16string PageErrorText(HRESULT result, int textId, const IID& iid, IUnknown* object, bool withCode);
void ShowPageError(ui::HWND owner, HRESULT result, int textId, int captionId, const IID& iid,
                   IUnknown* object, bool withCode);

}  // namespace common
