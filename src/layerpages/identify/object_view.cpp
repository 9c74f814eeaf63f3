/*
 * Shows one survey object as rows of names and values, in a window that the host asks for by its
 * handle. The object has to be set before the first get_hWnd, because the rows are filled while
 * the window is being made, and later requests return that same window. A layer can be identified
 * if it is a sublayer with a renderer, and the renderer of the stored layer also words the
 * object's name. Flash works on the host's display and needs no window.
 */
#include "layerpages/identify/object_view.h"

#include "com/variant.h"
#include "common/map/flash.h"
#include "common/values/values.h"
#include "idl/survey_renderer.h"
#include "layerpages/resource_ids.h"
#include "os/numbers.h"
#include "ui/controls/list_view.h"
#include "ui/dialogs/property_page.h"

namespace layerpages {

using com::Ref;
using com::String;

namespace {

// Null if the layer is no sublayer or has no renderer. CanIdentify and get_Name both rest on this.
Ref<ISurveyRenderer> RendererOf(IHostLayer* layer) {
  Ref<ISurveyRenderer> renderer;
  if (const auto sub = com::Query<ISurveySubLayer>(layer)) sub->get_Renderer(renderer.Out());
  return renderer;
}

// Empty for values that have no text.
std::u16string TextOf(const com::Variant& value) {
  com::Variant text;
  // A value that is missing or can't be converted gives empty text, so its row still appears in
  // the list.
  const bool has = !common::IsMissing(value) && SUCCEEDED(com::ChangeType(&text, &value, VT_BSTR));
  return has ? std::u16string(text.Text()) : std::u16string();
}

std::u16string IDText(ISurveyObject* object) {
  int32_t id = -1;
  object->get_ID(&id);
  return os::Digits(id);
}

}  // namespace

ObjectView::ObjectView() : Dialog(IDD_IDENTIFY) {}

HRESULT ObjectView::putref_Layer(ISurveySubLayer* Layer) {
  layer_ = com::Query<IHostLayer>(Layer);
  return S_OK;
}

HRESULT ObjectView::CanIdentify(IHostLayer* Layer, VARIANT_BOOL* CanIdentify) {
  if (!CanIdentify) return E_POINTER;
  *CanIdentify = RendererOf(Layer) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// The handle fits an int32_t: Windows uses 32 significant bits for handles in 64-bit processes
// too.
HRESULT ObjectView::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    if (!hwnd() && !Open(0)) return E_FAIL;
    *hWnd = static_cast<int32_t>(hwnd());
    return S_OK;
  });
}

bool ObjectView::OnInitDialog() {
  const os::Resources& texts = os::ModuleResources();
  auto* list = ui::FindHandler<ui::ListView>(Item(IDC_FIELDS));
  const int width = ui::GetClientRect(list->hwnd()).Width() / 2;
  const auto add = [&](std::u16string_view name, std::u16string_view value) {
    list->SetText(list->InsertRow(-1, name), 1, value);
  };
  list->InsertColumn(0, texts.String(IDS_PROPERTY), width);
  list->InsertColumn(1, texts.String(IDS_VALUE), width);
  // The columns are made before this, so a window without an object still has its headings.
  if (!object_) return false;
  Ref<ISurveyClass> itsClass;
  Ref<ISurvey> survey;
  Ref<IHostFields> fields;
  String name;
  int32_t count = 0;
  if (SUCCEEDED(object_->get_Survey(survey.Out())) && survey) survey->GetName(name.Out());
  add(texts.String(IDS_PROJECT), name);
  add(texts.String(IDS_OBJECT_ID), IDText(object_));
  object_->get_SurveyClass(itsClass.Out());
  if (const auto schema = itsClass.As<ISchema>()) schema->get_Fields(fields.Out());
  if (fields) fields->get_FieldCount(&count);
  // The index of a field in the schema is also the index of its value in the object. A field that
  // can't be fetched or named is skipped.
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostField> field;
    com::Variant value;
    if (FAILED(fields->get_Field(i, field.Out())) || FAILED(field->get_Name(name.Out()))) continue;
    object_->get_Value(i, value.Out());
    add(name, TextOf(value));
  }
  list->FitColumn(0, false);
  list->FitColumn(1, true);
  return false;  // it is also filled while somebody types elsewhere
}

ui::LRESULT ObjectView::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // The list covers the whole client area and has to follow its size. The message still goes on to
  // Dialog.
  if (message == ui::WM_SIZE) {
    const ui::Rect client = ui::GetClientRect(hwnd());
    ui::MoveWindow(Item(IDC_FIELDS), {0, 0, client.right, client.bottom});
  }
  if (message == ui::WM_HELP) return ui::ShowControlHelp(hwnd(), lParam, os::Text(IDS_HELP_FILE));
  return Dialog::OnMessage(message, wParam, lParam);
}

HRESULT ObjectView::get_Name(BSTR* Name) {
  if (!Name) return E_POINTER;
  *Name = nullptr;
  const Ref<ISurveyRenderer> renderer = RendererOf(layer_);
  // Name was set to null above, so the caller gets a defined result with S_OK even without a
  // renderer or an object.
  if (!renderer || !object_) return S_OK;
  return com::Guard([&] {
    // An object for which the renderer has no text goes by its ID.
    String text;
    renderer->get_DisplayText(object_, text.Out());
    return com::CopyText(text.empty() ? IDText(object_) : text.str(), Name);
  });
}

HRESULT ObjectView::Flash(IHostScreenDisplay* Display) {
  const auto drawn = object_.As<IGraphicsObject>();
  Ref<IHostGeometry> geometry;
  if (!Display || !drawn) return S_OK;
  if (FAILED(drawn->get_Geometry(geometry.Out())) || !geometry) return S_FALSE;
  // The flashing has to lie between StartDrawing and FinishDrawing. If the start fails, neither of
  // the other calls is made.
  RETURN_IF_FAILED(Display->StartDrawing(0, kHostNoCache));
  common::FlashObjectsAnimated(true, Display, geometry);
  return Display->FinishDrawing();
}

}  // namespace layerpages
