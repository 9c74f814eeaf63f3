/*
 * Runs a panel on which a symbol, a label, a description and the texts of one class are edited, as
 * a tab or below another control. Show fills it with a copy of the text properties, the user's
 * commands change that copy, and each accepted change is announced through changed_. WriteTexts
 * carries the result over to the caller's properties. TurnTabs shows the panel whose tab is
 * selected.
 */
#include "common/renderers/legend_tab.h"

#include "com/module.h"
#include "com/persist.h"
#include "common/pages/page_dialog.h"
#include "common/renderers/symbol_button.h"
#include "idl/host_fields.h"
#include "idl/layerhost.h"
#include "idl/layerpages.h"
#include "ui/controls/controls.h"

namespace common {

void LegendTab::OpenIn(ui::HWND tabs, std::u16string_view title) {
  const ui::TabItem item{.text = std::u16string(title)};
  ui::SendMessage(tabs, ui::TCM_INSERTITEM, ui::SendMessage(tabs, ui::TCM_GETITEMCOUNT),
                  reinterpret_cast<ui::LPARAM>(&item));
  ui::Rect place = ui::GetClientRect(tabs);
  // Asked after the tab is inserted, because the row of tabs takes its height from the room for
  // the panel. The panel isn't shown here; TurnTabs does that.
  ui::SendMessage(tabs, ui::TCM_ADJUSTRECT, 0, reinterpret_cast<ui::LPARAM>(&place));
  Open(tabs);
  ui::MoveWindow(hwnd(), place);
}

void LegendTab::OpenBelow(ui::HWND page, ui::HWND control) {
  constexpr int kGap = 6;
  ui::Rect place = ui::GetClientRect(page);
  // Window rectangles are in screen coordinates, hence the conversion. A control that ends at 40
  // in the page puts the panel's top at 46.
  place.top = ui::ScreenToClient(page, ui::GetWindowRect(control)).bottom + kGap;
  Open(page);
  ui::MoveWindow(hwnd(), place);
  ui::ShowWindow(hwnd(), ui::SW_SHOWNA);
}

void LegendTab::Show(const com::String& label, ISurveyTextRendererProperties* texts,
                     const com::Ref<ISurveyClass>& labelled) {
  VARIANT_BOOL shows = VARIANT_FALSE;
  // Setting the label's text sends EN_CHANGE, which OnCommand must not take for a change by the
  // user.
  filling_ = true;
  labelled_ = labelled;
  ui::SetWindowText(Item(parts_.label), label);
  ui::InvalidateRect(Item(parts_.symbol));
  if (texts && SUCCEEDED(com::Create(&texts_))) {
    const com::Ref<IStream> copy = com::NewMemoryStream();
    if (SUCCEEDED(com::SaveObject(copy, texts, false))) {
      // Saving leaves the stream at its end, and loading reads from where it stands.
      copy->Seek(0, STREAM_SEEK_SET, nullptr);
      texts_->Load(copy);
    }
    texts_->get_DisplayText(&shows);
  }
  if (parts_.showTexts) ui::Check(Item(parts_.showTexts), shows);
  filling_ = false;
}

HRESULT LegendTab::WriteTexts(ISurveyTextRendererProperties* texts) const {
  com::Ref<IHostAnnotationPropsCollection> classes;
  if (!texts || !texts_) return E_FAIL;
  // The switch comes from the check box, since clicking it doesn't set DisplayText in the copy.
  RETURN_IF_FAILED(
      texts->put_DisplayText(ui::IsChecked(Item(parts_.showTexts)) ? VARIANT_TRUE : VARIANT_FALSE));
  return SUCCEEDED(texts_->get_TextProperties(classes.Out())) ? texts->putref_TextProperties(classes) : S_OK;
}

// Who wants texts gets some before he has chosen which: the first field that isn't a code.
void LegendTab::AddLabels() {
  com::Ref<IHostAnnotationPropsCollection> classes;
  com::Ref<IHostLabelClass> labels;
  com::Ref<IHostFields> fields;
  com::String name;
  int32_t count = 0;
  const auto schema = labelled_.As<ISchema>();
  if (!texts_ || !schema || FAILED(schema->get_Fields(fields.Out())) || !fields) return;
  if (SUCCEEDED(texts_->get_TextProperties(classes.Out()))) classes->get_Count(&count);
  if (count > 0 || FAILED(com::CreateObject(CLSID_HostAnnotationPropsCollection, &classes)) ||
      FAILED(com::CreateObject(CLSID_LabelEngineSurveyLayerProps, &labels)))
    return;
  fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count && name.empty(); ++i) {
    com::Ref<IHostField> field;
    com::Ref<IHostDomainKind> codes;
    if (FAILED(fields->get_Field(i, field.Out()))) continue;
    field->get_Domain(codes.Out());
    // A domain marks a field of codes. Of a coded field Type and a plain field Name, in that
    // order, Name is chosen, and the expression becomes [Name].
    if (!codes) field->get_Name(name.Out());
  }
  const auto settings = labels.As<IHostLabelLayerProperties>();
  if (name.empty() || !settings) return;
  labels->put_Name(com::String(resources_.String(parts_.objectName)).get());
  settings->put_Expression(com::String(u"[" + name.str() + u"]").get());
  if (SUCCEEDED(classes->Add(labels))) texts_->putref_TextProperties(classes);
}

void LegendTab::Enable(bool on) {
  enabled_ = on;
  for (const int id : {parts_.symbol, parts_.label, parts_.description, parts_.showTexts})
    if (id) ui::EnableWindow(Item(id), on);
  // This depends on the check box as well, so OnCommand calls Enable again after each click on it.
  if (parts_.textSettings)
    ui::EnableWindow(Item(parts_.textSettings), on && ui::IsChecked(Item(parts_.showTexts)));
}

void LegendTab::OnCommand(int id, int code) {
  // An id of 0 also stands for a part that the panel hasn't got, so it must not be compared with
  // the parts.
  if (filling_ || !id) return;
  const bool pressed = code == ui::BN_CLICKED;
  if (id == parts_.symbol && pressed) {
    if (!AskForSymbol(Item(id), &symbol_)) return;
    ui::InvalidateRect(Item(id));
  } else if (id == parts_.description && pressed) {
    if (!AskForText(Item(id), resources_.String(parts_.descriptionTitle), &description_)) return;
  } else if (id == parts_.showTexts && pressed) {
    if (ui::IsChecked(Item(id))) AddLabels();
    Enable(enabled_);
  } else if (id == parts_.textSettings && pressed) {
    com::Ref<SchemaWhereClauseDef> condition;
    if (!labelled_ || !texts_ ||
        FAILED(com::Create(&condition, resources_.String(parts_.objectName), labelled_.get(), u"")) ||
        !AskOnPage(ui::GetParent(hwnd()), resources_.String(parts_.textTitle), CLSID_SurveyClassLabelsPP,
                   {com::Ref<ISurveyTextRendererProperties>(texts_), condition.As<IUnknown>(), labelled_}))
      return;
  } else if (id != parts_.label || code != ui::EN_CHANGE) {
    // Other controls go to the owner's handler, if there is one, and don't count as a change here.
    return command_ ? command_(id, code) : void();
  }
  changed_();
}

ui::LRESULT LegendTab::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DRAWITEM) {
    // The control's id isn't looked at: whatever is owner-drawn on the panel is painted as the
    // symbol button.
    DrawSymbolButton(*reinterpret_cast<const ui::DrawItem*>(lParam), symbol_);
    return 1;
  }
  if (message == ui::WM_HELP)
    return ui::SendMessage(ui::GetParent(ui::GetParent(hwnd())), message, wParam, lParam);
  return Dialog::OnMessage(message, wParam, lParam);
}

void TurnTabs(ui::HWND tabs, const std::vector<const LegendTab*>& all) {
  const ui::LRESULT selected = ui::SendMessage(tabs, ui::TCM_GETCURSEL);
  // Panels are matched to tabs by position, so the list must have the order in which the tabs were
  // inserted. With no tab selected the index is -1, and all panels are hidden.
  ui::LRESULT index = 0;
  for (const LegendTab* tab : all)
    ui::ShowWindow(tab->hwnd(), index++ == selected ? ui::SW_SHOWNA : ui::SW_HIDE);
}

}  // namespace common
