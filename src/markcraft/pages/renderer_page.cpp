/*
 * Edits a point renderer on two tabs, one for the points' symbol and texts and one for the error
 * ellipses. Read fills both parts and the scale factor from renderer_, and Write puts everything
 * back, with kPoints and kEllipses telling the parts which of the renderer's properties to use.
 * The factor goes through ReadFactor both when a changed page is hidden and when it is written, so
 * an unusable one is caught at either point.
 */
#include "markcraft/pages/renderer_page.h"

#include <cmath>

#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/controls/controls.h"

namespace markcraft {

namespace {

// Follows from the order in which Read opens the parts: points 0, ellipses 1.
constexpr int kEllipseTab = 1;

using I = IKVPointRenderer;
constexpr common::LegendMembers<I> kPoints = {&I::get_PointSymbol,
                                              &I::putref_PointSymbol,
                                              &I::get_PointLabel,
                                              &I::put_PointLabel,
                                              &I::get_PointDescription,
                                              &I::put_PointDescription,
                                              &I::get_PointTextRendererProperties};
// One member fewer than for the points, since ellipses have no text settings.
constexpr common::LegendMembers<I> kEllipses = {&I::get_EllipseSymbol,      &I::putref_EllipseSymbol,
                                                &I::get_EllipseLabel,       &I::put_EllipseLabel,
                                                &I::get_EllipseDescription, &I::put_EllipseDescription};

}  // namespace

RendererPage::RendererPage()
    : RendererPageBase({.dialog = IDD_RENDERER,
                        .title = IDS_RENDERER,
                        .helpFile = IDS_HELP_FILE,
                        .description = IDS_RENDERER_DESCRIPTION},
                       {.renderer = CLSID_KVPointRenderer,
                        .picture = IDB_RENDERER,
                        .condition = IDC_CRITERIA,
                        .queryBuilder = IDC_QUERY_BUILDER,
                        .queryTitle = IDS_QUERY_BUILDER,
                        .tabs = IDC_TABS}),
      points_({IDD_RENDERER_POINTS, IDC_POINT_SYMBOL, IDC_POINT_LABEL, IDC_POINT_DESCRIPTION,
               IDS_LEGEND_DESCRIPTION, IDC_SHOW_TEXTS, IDC_TEXT_SETTINGS, IDS_TEXT_SETTINGS, IDS_POINTS},
              os::ModuleResources(), [this] { SetDirty(true); }),
      ellipses_(
          {IDD_RENDERER_ELLIPSES, IDC_ELLIPSE_SYMBOL, IDC_ELLIPSE_LABEL, IDC_ELLIPSE_DESCRIPTION,
           IDS_LEGEND_DESCRIPTION},
          os::ModuleResources(), [this] { SetDirty(true); },
          [this](int id, int code) { OnEllipseCommand(id, code); }) {}

// Returns one entry, the renderer's first class, so Read may take [0].
common::SurveyClasses RendererPage::Searched() const {
  com::Ref<ISurveyClass> points;
  renderer_->get_Class(0, points.Out());
  return {points};
}

void RendererPage::Read() {
  VARIANT_BOOL showsEllipses = VARIANT_FALSE;
  double factor = 1;
  // Showing the factor sends EN_CHANGE, which OnEllipseCommand would otherwise take for a change
  // by the user.
  filling_ = true;
  renderer_->get_WhereClause(condition_.Out());
  points_.OpenIn(Item(IDC_TABS), os::Text(IDS_POINT));
  ellipses_.OpenIn(Item(IDC_TABS), os::Text(IDS_ERROR_ELLIPSE));
  points_.Read(renderer_.get(), kPoints, Searched()[0]);
  ellipses_.Read(renderer_.get(), kEllipses);
  renderer_->get_ShowEllipse(&showsEllipses);
  renderer_->get_EllipseScale(&factor);
  ui::Check(ellipses_.Item(IDC_SHOW_ELLIPSES), showsEllipses);
  factor_ = common::NumberEdit(ellipses_.Item(IDC_FACTOR));
  factor_.Show(factor, 2);
  common::TurnTabs(Item(IDC_TABS), Tabs());
  filling_ = false;
}

void RendererPage::Enable(bool hasDataset) {
  const bool ellipses = hasDataset && ui::IsChecked(ellipses_.Item(IDC_SHOW_ELLIPSES));
  points_.Enable(hasDataset);
  // The check box depends on the dataset alone; otherwise ellipses once switched off couldn't be
  // switched on again.
  ui::EnableWindow(ellipses_.Item(IDC_SHOW_ELLIPSES), hasDataset);
  ellipses_.Enable(ellipses);
  ui::EnableWindow(ellipses_.Item(IDC_FACTOR), ellipses);
}

void RendererPage::OnEllipseCommand(int id, int code) {
  if (filling_) return;
  const bool switched = id == IDC_SHOW_ELLIPSES && code == ui::BN_CLICKED;
  if (switched) EnableParts();
  if (switched || code == ui::EN_CHANGE) SetDirty(true);
}

// S_FALSE keeps the page from being hidden while a factor can't be used. A page without changes
// isn't tested.
HRESULT RendererPage::Show(uint32_t how) {
  double factor = 0;
  if (how == ui::SW_HIDE && dirty() && renderer_ && hwnd() && !ReadFactor(&factor)) return S_FALSE;
  return RendererPageBase::Show(how);
}

// An empty factor means the former one. One that can't be used keeps the page open and comes to the front,
// unless there are no ellipses: its field is closed then.
bool RendererPage::ReadFactor(double* factor) {
  using enum common::NumberEdit::Content;
  double before = 1;
  com::Variant typed;
  renderer_->get_EllipseScale(&before);
  const auto content = factor_.GetValue(&typed);
  *factor = 0;
  // Text that is no number skips this and counts as 0. An empty field is read as NaN, which the
  // next line turns into the former factor: with 2 stored, it gives 2.
  if (content == Empty || content == Number) factor_.Read(factor);
  if (std::isnan(*factor)) *factor = before;
  // The former factor passes even if it isn't positive, so an untouched field doesn't hold the
  // page.
  if (*factor > 0 || *factor == before) return true;
  if (ui::IsChecked(ellipses_.Item(IDC_SHOW_ELLIPSES))) {
    // TCM_SETCURSEL doesn't notify the parent window, so TurnTabs has to bring up the tab's part.
    // Without it the focus could go to a hidden field.
    ui::SendMessage(Item(IDC_TABS), ui::TCM_SETCURSEL, kEllipseTab);
    common::TurnTabs(Item(IDC_TABS), Tabs());
    ui::MessageBeep();
    ui::SetFocus(ellipses_.Item(IDC_FACTOR));
    return false;
  }
  *factor = before;
  // The ellipses are off here, so the unusable entry gives way: with 2 stored, a typed -1 turns
  // back into 2.
  factor_.Show(before, 2);
  return true;
}

HRESULT RendererPage::Write() {
  const bool showsEllipses = ui::IsChecked(ellipses_.Item(IDC_SHOW_ELLIPSES));
  double factor = 0;
  // Tested before the first put, so a refused factor leaves the renderer unchanged.
  if (!ReadFactor(&factor)) return E_FAIL;
  RETURN_IF_FAILED(renderer_->put_WhereClause(condition_.get()));
  RETURN_IF_FAILED(points_.Write(renderer_.get(), kPoints));
  RETURN_IF_FAILED(ellipses_.Write(renderer_.get(), kEllipses));
  RETURN_IF_FAILED(renderer_->put_ShowEllipse(showsEllipses ? VARIANT_TRUE : VARIANT_FALSE));
  // Written with the ellipses off too, when ReadFactor may have put the former factor in place of
  // the typed one.
  return renderer_->put_EllipseScale(factor);
}

}  // namespace markcraft
