/*
 * Fills the part of a dialog that names a point and its survey, and works out where the arrows for
 * going through a list belong. Both functions work on the controls of the dialog they are given
 * and keep no state.
 */
#include "markcraft/checks/point_header.h"

#include "com/text.h"
#include "common/points/point_classes.h"
#include "idl/inputkit.h"
#include "idl/markwork.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {

// The text stays empty unless both names can be read, and is set even then, so that nothing of the
// point before remains.
void ShowPointHeader(ui::HWND dialog, int pointControl, int surveyControl, ISurveyPoint* point) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurvey> survey;
  com::String surveyName, datasetName;
  std::u16string text;
  if (point) {
    point->get_SurveyClass(surveyClass.Out());
    point->get_Survey(survey.Out());
  }
  const auto dataset = common::DatasetOf(point);
  if (survey && dataset && SUCCEEDED(survey->GetName(surveyName.Out())) &&
      SUCCEEDED(dataset->GetName(datasetName.Out())))
    text = datasetName.str() + u" - " + surveyName.str();
  ui::SetDlgItemText(dialog, surveyControl, text);

  const auto name = ui::GetDlgControl<ISurveyObjectIdent>(dialog, pointControl);
  if (!name) return;
  // Cleared before the class is checked, as a null point has to empty the control too.
  name->Clear();
  if (surveyClass) {
    name->AddClass(surveyClass, 2, VARIANT_FALSE, fsHidden);
    name->SetFieldDef(surveyClass, 0, ftSurveyID, -1, nullptr, fsEdit);
    name->SetFieldDef(surveyClass, 1, ftCustom, voskSurveyKVPointName, nullptr, fsEdit);
    name->InitByObject(point);
  }
  name->put_ReadOnly(VARIANT_TRUE);
}

// Centred on the button's height: one from 200 to 224 has its centre at 212, so the navigator
// reaches from 204 to 220.
ui::Rect NavigatorPlace(ui::HWND dialog, int list, int button) {
  constexpr int kWidth = 160, kHeight = 16;  // for thousands
  const ui::Rect above = ui::GetRectInParent(ui::GetDlgItem(dialog, list));
  const ui::Rect beside = ui::GetRectInParent(ui::GetDlgItem(dialog, button));
  return ui::Rect::At({above.left, beside.Center().y - kHeight / 2}, {kWidth, kHeight});
}

}  // namespace markcraft
