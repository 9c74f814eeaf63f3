/*
 * Presents one found feature to an identify window: a caption, a two-column list of its fields and
 * a short flash of its shape on the map. ForEachField supplies both the list and the caption with
 * values as text. It throws on failure, so its callers run inside com::Guard, which stands between
 * them and the COM boundary. The list window is made when it is first asked for and belongs to
 * this object.
 */
#include "map/windows/found_feature.h"

#include "com/module.h"
#include "com/variant.h"
#include "map/layers/simple_renderer.h"
#include "map/resource_ids.h"
#include "map/symbols/colour_object.h"
#include "os/resources.h"
#include "ui/controls/list_view.h"

namespace map {

using com::Ref;
using com::String;

namespace {

// Empty, null and object values have no text, and a value that can't be converted is treated the
// same way.
std::u16string TextOf(const com::Variant& value) {
  com::Variant text;
  if (value.vt == VT_EMPTY || value.vt == VT_NULL || value.vt == VT_UNKNOWN) return {};
  return SUCCEEDED(com::ChangeType(&text, &value, VT_BSTR)) ? std::u16string(com::View(text.bstrVal))
                                                            : std::u16string();
}

// Visits the fields in order until visit returns false. Geometry and blob fields are skipped, as
// are fields whose name or type can't be read.
template <class Visit>  // (name, value)
void ForEachField(IHostFeature* feature, Visit visit) {
  Ref<IHostFields> fields;
  int32_t count = 0;
  com::ThrowIfFailed(feature->get_Fields(fields.Out()));
  com::ThrowIfFailed(fields->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostField> field;
    String name;
    HostFieldType type = hostFieldString;
    com::Variant value;
    if (FAILED(fields->get_Field(i, field.Out())) || FAILED(field->get_Name(name.Out())) ||
        FAILED(field->get_Type(&type)) || type == hostFieldGeometry || type == hostFieldBlob) {
      continue;
    }
    feature->get_Value(i, value.Out());
    if (!visit(name.view(), type, TextOf(value))) return;
  }
}

}  // namespace

HRESULT FoundFeature::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    // A window that still exists is handed out again with its rows as they are. It is created
    // without WS_VISIBLE; whoever asked for it places and shows it.
    if (!ui::IsWindow(window_)) {
      window_ = ui::CreateWindow({.base = u"SysListView32",
                                  .style = ui::WS_POPUP | ui::LVS_REPORT | ui::LVS_SINGLESEL,
                                  .rect = {0, 0, 260, 200}});
      auto* list = ui::FindHandler<ui::ListView>(window_);
      if (!list) return E_FAIL;
      list->InsertColumn(0, os::Text(kTextField), 110);
      list->InsertColumn(1, os::Text(kTextValue), 140);
      ForEachField(feature_, [&](std::u16string_view name, HostFieldType, const std::u16string& value) {
        list->SetText(list->InsertRow(-1, name), 1, value);
        return true;
      });
    }
    return geometry::Put(static_cast<int32_t>(window_), hWnd);
  });
}

// The first text that says something, else the object ID.
HRESULT FoundFeature::get_Name(BSTR* Name) {
  return com::Guard([&] {
    std::u16string caption;
    // An object ID is kept but the search goes on; a text ends it. Fields 17 (ID), "" and "Main
    // Street" give "Main Street"; without that text the caption is "17".
    ForEachField(feature_, [&](std::u16string_view, HostFieldType type, const std::u16string& value) {
      if (value.empty() || (type != hostFieldString && type != hostFieldOID)) return true;
      caption = value;
      return type != hostFieldString;
    });
    return com::CopyText(caption, Name);
  });
}

HRESULT FoundFeature::Flash(IHostScreenDisplay* Display) {
  if (!Display) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostGeometry> shape;
    HostGeometryType type = hostGeometryNull;
    RETURN_IF_FAILED(feature_->get_Shape(shape.Out()));
    // A feature without a shape is no error, there is just nothing to flash.
    if (!shape) return S_FALSE;
    RETURN_IF_FAILED(shape->get_GeometryType(&type));
    const Ref<IHostSymbol> symbol = NewSymbolFor(type, NewColour(ui::Rgb(0, 128, 0)));
    RETURN_IF_FAILED(symbol->put_RasterOperation(hostRasterNotXor));
    RETURN_IF_FAILED(Display->StartDrawing(0, kHostNoCache));
    Display->SetSymbol(symbol);
    // With the NotXor operation a second identical drawing restores the pixels, so the shape shows
    // for 300 milliseconds and vanishes without a redraw of the map. Symbol and shape must be the
    // same both times.
    DrawShape(Display, shape);
    ui::Pause(300);
    DrawShape(Display, shape);
    return Display->FinishDrawing();
  });
}

}  // namespace map
