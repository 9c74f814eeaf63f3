/*
 * Puts a list of surveys in the toolbar and makes the chosen one the network's survey. Follow
 * keeps the two in step: it reads the network's survey and shows it in the box, which is open to
 * choice only while CanChoose holds. In the other direction Surveys and Choose answer the box.
 */
#include "calcweb/commands/network_box.h"

#include "common/layers/survey_layers.h"
#include "common/map/map_document.h"

namespace calcweb {
namespace {

constexpr common::CommandTexts kTexts =
    Texts(u"Benchwise_ActiveNetwork", IDS_NETWORK_BOX, IDS_NETWORK_BOX_TIP, IDS_NETWORK_BOX_MESSAGE, 4009,
          IDB_NETWORK_BOX);

}  // namespace

NetworkBox::NetworkBox() : NetworkCommand(kTexts), box_(this, os::Text(IDS_NETWORK_LABEL)) {}

// Each test guards the next: without a target there is nothing to ask for its lock.
bool NetworkBox::CanChoose() const {
  voskSurveyEditState state = voskSurveyStateNotEditing;
  com::Ref<ISurvey> target;
  VARIANT_BOOL locked = VARIANT_TRUE;
  return editor() && SUCCEEDED(editor()->get_EditState(&state)) && state == voskSurveyStateEditing &&
         SUCCEEDED(editor()->get_TargetSurvey(target.Out())) && target &&
         SUCCEEDED(target->IsLocked(&locked)) && !locked;
}

HRESULT NetworkBox::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Guard([&] {
    Follow();
    return com::Answer(CanChoose(), Enabled);
  });
}

HRESULT NetworkBox::get_hWnd(int32_t* hWnd) {
  return com::Guard([&] {
    // Fetched before Follow shows anything in it.
    const HRESULT result = box_.GetWindow(hWnd);
    Follow();
    return result;
  });
}

void NetworkBox::Follow() {
  com::Ref<ISurvey> survey;
  if (network()) network()->get_NetworkSurvey(survey.Out());
  box_.Show(survey, CanChoose());
}

std::vector<com::Ref<ISurvey>> NetworkBox::Surveys() {
  return common::EditableSurveys(common::SurveyLayers(common::FocusMapOf(application())));
}
bool NetworkBox::Choose(ISurvey* survey) {
  return network() && SUCCEEDED(network()->putref_NetworkSurvey(survey));
}

}  // namespace calcweb
