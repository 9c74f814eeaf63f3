#include "host/window/local_command.h"
#include "com/answer.h"

#include <algorithm>

namespace host {

static HRESULT Answer(const std::function<bool()>& question, bool otherwise, VARIANT_BOOL* out) {
  if (!out) return E_POINTER;
  return com::Guard([&] { *out = (question ? question() : otherwise) ? VARIANT_TRUE : VARIANT_FALSE; });
}

LocalCommand::LocalCommand() = default;
LocalCommand::~LocalCommand() = default;

HRESULT LocalCommand::get_Enabled(VARIANT_BOOL* Enabled) { return Answer(parts_.enabled, true, Enabled); }
HRESULT LocalCommand::get_Checked(VARIANT_BOOL* Checked) { return Answer(parts_.checked, false, Checked); }
HRESULT LocalCommand::get_HelpContextID(int32_t* HelpContextID) { return com::Answer(0, HelpContextID); }
HRESULT LocalCommand::get_Bitmap(uint32_t* Bitmap) { return com::Answer(parts_.picture, Bitmap); }

HRESULT LocalCommand::get_Caption(BSTR* Caption) {
  return com::Guard([&]() -> HRESULT {
    const std::u16string subject = parts_.subject ? parts_.subject() : std::u16string();
    if (subject.empty()) return com::CopyText(parts_.caption, Caption);
    std::u16string text = parts_.caption;
    text.insert(std::min(text.find(u'\t'), text.size()), u" " + subject);
    return com::CopyText(text, Caption);
  });
}
HRESULT LocalCommand::OnClick() { return com::Guard(parts_.click); }

com::Ref<IHostFrameworkFacet> AddCommand(Bar* menu, LocalCommand::Parts parts, bool group) {
  const com::Ref<IHostFrameworkFacet> item =
      com::Make<CommandItem>(com::Ref<IHostCommand>(com::Make<LocalCommand>(std::move(parts))), group);
  menu->Add(item);
  return item;
}

}  // namespace host
