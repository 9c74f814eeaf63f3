// Asks for one line of text.
#pragma once

#include "com/object.h"
#include "com/text.h"
#include "idl/host_labels.h"

namespace map {

class TextPrompt final : public com::Object<TextPrompt, IHostTextPageObject> {
 public:
  HRESULT DoModal(BSTR Caption, BSTR Prompt, BSTR Text, int32_t hWndOwner, VARIANT_BOOL* OK) override;
  HRESULT get_Text(BSTR* Text) override { return text_.CopyTo(Text); }

 private:
  com::String text_;
};

}  // namespace map
