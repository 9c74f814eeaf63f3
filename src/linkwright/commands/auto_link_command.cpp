/*
 * A command that works as a switch: it keeps no state of its own but reads and flips a setting of
 * the link extension, which OnCreate has to find first.
 */
#include "linkwright/commands/auto_link_command.h"

namespace linkwright {

static constexpr common::CommandTexts kAutoLinkTexts =
    Texts(u"Benchwise_AutoLink", IDS_AUTO_LINK, IDS_AUTO_LINK_TIP, IDS_AUTO_LINK_MESSAGE, 5000);

AutoLinkCommand::AutoLinkCommand() : Command(kAutoLinkTexts) {}

HRESULT AutoLinkCommand::OnCreate(IUnknown* Hook) {
  if (!Hook) return E_INVALIDARG;
  return common::FindSurveyExtension(Hook, CLSID_SurveyLinkExtension, &links_);
}

HRESULT AutoLinkCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Answer(common::SurveysAreEnabled(), Enabled);
}

// The switch is stored with the document, so it changes with it.
HRESULT AutoLinkCommand::get_Checked(VARIANT_BOOL* Checked) {
  if (!Checked) return E_INVALIDARG;
  *Checked = VARIANT_FALSE;
  // Without the extension the switch shows as off and no error is reported, while a click fails.
  return links_ ? links_->get_AutoLinkDorovaVovere(Checked) : S_OK;
}

HRESULT AutoLinkCommand::OnClick() {
  VARIANT_BOOL on = VARIANT_FALSE;
  if (!links_) return E_FAIL;
  RETURN_IF_FAILED(links_->get_AutoLinkDorovaVovere(&on));
  return links_->put_AutoLinkDorovaVovere(on ? VARIANT_FALSE : VARIANT_TRUE);
}

}  // namespace linkwright
