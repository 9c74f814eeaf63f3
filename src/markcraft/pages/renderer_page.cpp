#include "markcraft/pages/renderer_page.h"

#include "com/module.h"
#include "com/persist.h"
#include "common/conditions/condition_dialog.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/controls/controls.h"
#include "ui/controls/tab_control.h"

namespace markcraft {

namespace {

std::u16string Resource(int id) { return std::u16string(os::ModuleResources().String(id)); }

}  // namespace

RendererPage::RendererPage()
    : RendererPageBase({.dialog = IDD_RENDERER,
                        .title = IDS_RENDERER,
                        .helpFile = IDS_HELP_FILE,
                        .description = IDS_RENDERER_DESCRIPTION},
                       CLSID_KVPointRenderer, IDB_RENDERER),
      points_(
          {IDD_RENDERER_POINTS, IDC_POINT_SYMBOL, IDC_POINT_LABEL, IDC_POINT_DESCRIPTION,
           IDS_LEGEND_DESCRIPTION},
          os::ModuleResources(), [this] { SetDirty(true); },
          [this](int id, int code) { OnTabCommand(id, code); }),
      ellipses_(
          {IDD_RENDERER_ELLIPSES, IDC_ELLIPSE_SYMBOL, IDC_ELLIPSE_LABEL, IDC_ELLIPSE_DESCRIPTION,
           IDS_LEGEND_DESCRIPTION},
          os::ModuleResources(), [this] { SetDirty(true); },
          [this](int id, int code) { OnTabCommand(id, code); }) {}

com::Ref<ISurveyClass> RendererPage::PointClass() const {
  com::Ref<ISurveyClass> points;
  if (renderer_) renderer_->get_Class(0, points.Out());
  return points;
}

// ---- the page

bool RendererPage::OnInitDialog() {
  com::String pointLabel, ellipseLabel;
  com::Ref<ISurveyTextRendererProperties> texts;
  VARIANT_BOOL showsEllipses = VARIANT_FALSE, showsTexts = VARIANT_FALSE;
  double factor = 1;
  renderer_ = FirstObject<IKVPointRenderer>();
  if (!renderer_) return true;
  filling_ = true;
  renderer_->get_WhereClause(clause_.Out());
  ui::SetWindowText(Item(IDC_CRITERIA), clause_);
  points_.OpenIn(Item(IDC_TABS), Resource(IDS_POINT));
  ellipses_.OpenIn(Item(IDC_TABS), Resource(IDS_ERROR_ELLIPSE));
  renderer_->get_PointSymbol(points_.symbol.Out());
  renderer_->get_PointLabel(pointLabel.Out());
  renderer_->get_PointDescription(points_.description.Out());
  points_.Show(pointLabel);
  renderer_->get_EllipseSymbol(ellipses_.symbol.Out());
  renderer_->get_EllipseLabel(ellipseLabel.Out());
  renderer_->get_EllipseDescription(ellipses_.description.Out());
  ellipses_.Show(ellipseLabel);
  renderer_->get_ShowEllipse(&showsEllipses);
  renderer_->get_EllipseScale(&factor);
  ui::Check(ellipses_.Item(IDC_SHOW_ELLIPSES), showsEllipses);
  factor_ = common::NumberEdit(ellipses_.Item(IDC_FACTOR));
  factor_.Show(factor, 2);
  if (SUCCEEDED(com::Create(&texts_)) && SUCCEEDED(renderer_->get_PointTextRendererProperties(texts.Out()))) {
    const com::Ref<IStream> copy = com::NewMemoryStream();
    if (SUCCEEDED(com::SaveObject(copy, texts, false))) {
      copy->Seek(0, STREAM_SEEK_SET, nullptr);
      texts_->Load(copy);
    }
    texts_->get_DisplayText(&showsTexts);
  }
  ui::Check(points_.Item(IDC_SHOW_TEXTS), showsTexts);
  ui::ShowWindow(points_.hwnd(), ui::SW_SHOWNA);
  filling_ = false;
  EnableParts();
  SetDirty(false);
  return true;
}

void RendererPage::EnableParts() {
  com::Ref<ISurveyDataset> dataset;
  renderer_->get_SurveyDataset(dataset.Out());
  const bool any = dataset != nullptr;
  const bool texts = any && ui::IsChecked(points_.Item(IDC_SHOW_TEXTS));
  const bool ellipses = any && ui::IsChecked(ellipses_.Item(IDC_SHOW_ELLIPSES));
  ui::EnableWindow(Item(IDC_QUERY_BUILDER), any);
  for (const int id : {IDC_POINT_SYMBOL, IDC_POINT_LABEL, IDC_POINT_DESCRIPTION, IDC_SHOW_TEXTS})
    ui::EnableWindow(points_.Item(id), any);
  ui::EnableWindow(points_.Item(IDC_TEXT_SETTINGS), texts);
  ui::EnableWindow(ellipses_.Item(IDC_SHOW_ELLIPSES), any);
  for (const int id : {IDC_ELLIPSE_SYMBOL, IDC_ELLIPSE_LABEL, IDC_ELLIPSE_DESCRIPTION, IDC_FACTOR})
    ui::EnableWindow(ellipses_.Item(id), ellipses);
}

void RendererPage::OnCommand(int id, int code) {
  if (id == IDC_QUERY_BUILDER && code == ui::BN_CLICKED) BuildQuery();
}

ui::LRESULT RendererPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NOTIFY && renderer_) {
    const auto& notice = *reinterpret_cast<const ui::NotifyHeader*>(lParam);
    if (notice.idFrom == IDC_TABS && notice.code == ui::TCN_SELCHANGE) {
      common::TurnTabs(notice.hwndFrom, {&points_, &ellipses_});
      return 0;
    }
  }
  return PropertyPage::OnMessage(message, wParam, lParam);
}

void RendererPage::OnTabCommand(int id, int code) {
  if (filling_) return;
  if (id == IDC_TEXT_SETTINGS && code == ui::BN_CLICKED) return EditTexts();
  const bool switched = (id == IDC_SHOW_TEXTS || id == IDC_SHOW_ELLIPSES) && code == ui::BN_CLICKED;
  if (switched) EnableParts();
  if (switched || code == ui::EN_CHANGE) SetDirty(true);
}

void RendererPage::BuildQuery() {
  com::String name;
  renderer_->get_Name(name.Out());
  if (!common::AskForCondition(ui::GetParent(hwnd()), Resource(IDS_QUERY_BUILDER), name, PointClass(),
                               &clause_))
    return;
  ui::SetWindowText(Item(IDC_CRITERIA), clause_);
  SetDirty(true);
}

void RendererPage::EditTexts() {
  if (common::AskForLabels(hwnd(), Resource(IDS_TEXT_SETTINGS), Resource(IDS_POINTS), PointClass(), texts_))
    SetDirty(true);
}

HRESULT RendererPage::Apply() {
  if (!renderer_ || !hwnd()) return S_OK;
  com::Ref<ISurveyTextRendererProperties> texts;
  com::Ref<IHostAnnotationPropsCollection> classes;
  double factor = 0, before = 1;
  // An unreadable factor keeps the page dirty, an empty one means the former.
  renderer_->get_EllipseScale(&before);
  if (!factor_.Read(&factor)) return E_FAIL;
  if (!(factor > 0)) factor = before;
  RETURN_IF_FAILED(renderer_->put_WhereClause(clause_.get()));
  RETURN_IF_FAILED(renderer_->get_PointTextRendererProperties(texts.Out()));
  RETURN_IF_FAILED(
      texts->put_DisplayText(ui::IsChecked(points_.Item(IDC_SHOW_TEXTS)) ? VARIANT_TRUE : VARIANT_FALSE));
  if (texts_ && SUCCEEDED(texts_->get_TextProperties(classes.Out()))) texts->putref_TextProperties(classes);
  RETURN_IF_FAILED(renderer_->putref_PointSymbol(points_.symbol));
  RETURN_IF_FAILED(renderer_->put_PointLabel(com::String(points_.Label()).get()));
  RETURN_IF_FAILED(renderer_->put_PointDescription(points_.description.get()));
  RETURN_IF_FAILED(renderer_->putref_EllipseSymbol(ellipses_.symbol));
  RETURN_IF_FAILED(renderer_->put_EllipseLabel(com::String(ellipses_.Label()).get()));
  RETURN_IF_FAILED(renderer_->put_EllipseDescription(ellipses_.description.get()));
  RETURN_IF_FAILED(renderer_->put_ShowEllipse(
      ui::IsChecked(ellipses_.Item(IDC_SHOW_ELLIPSES)) ? VARIANT_TRUE : VARIANT_FALSE));
  RETURN_IF_FAILED(renderer_->put_EllipseScale(factor));
  SetDirty(false);
  return S_OK;
}

}  // namespace markcraft
