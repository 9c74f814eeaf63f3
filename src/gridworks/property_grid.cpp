/*
 * Turns a grid into two columns, names on the left and values on the right. Advise comes first: it
 * stores grid and client and builds the columns, and adding a property fails without a grid. Each
 * added property becomes a row object at the end of the grid that remembers its index. Asked about
 * a cell, the row answers names and static values itself and passes other questions to the client
 * with that index. Rows reach the adapter through a shared link and check at each use whether it
 * is still there.
 */
#include "gridworks/property_grid.h"

#include "com/module.h"
#include "common/controls/grid_rows.h"
#include "gridworks/resource_ids.h"
#include "os/resources.h"
#include "ui/drawing/look.h"

namespace gridworks {

// The row of one property: the grid's questions about cells become questions about the property.
class PropertyRow final : public common::GridRow<PropertyRow, IGridRowInPlaceEdit> {
 public:
  HRESULT FinalConstruct(PropertyGrid::Property property, std::shared_ptr<PropertyGrid::Link> link) {
    own_ = std::move(property);
    link_ = std::move(link);
    return S_OK;
  }

  HRESULT get_Text(int32_t column, BSTR* text) override {
    if (!text) return E_POINTER;
    *text = nullptr;
    if (column == 0) return own_.name.CopyTo(text);
    if (own_.isStatic) return own_.value.CopyTo(text);
    // The value isn't stored but fetched at each request, so a changed one shows as soon as the
    // cell is repainted. Without a client the text stays null.
    if (const auto client = Client()) client->get_RightColumnText(own_.index, text);
    return S_OK;
  }
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override {
    if (!edit) return E_POINTER;
    *edit = nullptr;
    const auto client = Client();
    // Null means no editor: for names, static values, and whatever is locked by the row or by the
    // whole adapter.
    if (column == 1 && client && !own_.isStatic && !Locked()) client->get_EditInfo(own_.index, edit);
    return S_OK;
  }
  HRESULT get_TextFormat(int32_t column, ITextFormat** format) override {
    if (!format) return E_POINTER;
    *format = nullptr;
    // A static value brings its own format, which may be null. The format of its name still comes
    // from the client.
    if (column == 1 && own_.isStatic) return own_.format.CopyTo(format);
    const auto client = Client();
    if (client && column == 0) client->get_LeftColumnFormat(own_.index, format);
    if (client && column == 1) client->get_RightColumnFormat(own_.index, format);
    return S_OK;
  }
  HRESULT get_TextColor(int32_t column, uint32_t* color) override {
    if (!color) return E_POINTER;
    *color = kGridNoColor;
    if (column != 1 || !link_->owner) return S_OK;
    // Locked goes before invalid: a locked value is never checked with the client.
    if (Locked()) {
      *color = link_->owner->lockedColor();
    } else if (const auto client = own_.isStatic ? nullptr : Client()) {
      // Starts as true, so a client that leaves it alone counts as having a valid text.
      VARIANT_BOOL valid = VARIANT_TRUE;
      client->get_RightColumnTextValid(own_.index, &valid);
      // The owner is looked up again because the client may have released the adapter during the
      // call.
      if (valid == VARIANT_FALSE && link_->owner) *color = link_->owner->errorColor();
    }
    return S_OK;
  }

  HRESULT StartInPlaceOp(int32_t, int32_t, IDispatch* control) override {
    // Only this call tells the client which property is edited. The later ones carry no index, so
    // the client has to remember it until StopInPlaceOp.
    if (const auto client = Client()) client->StartInPlaceOp(own_.index, control);
    return S_OK;
  }
  HRESULT UpdateValue(VARIANT_BOOL* valid) override {
    if (const auto client = Client()) client->UpdateValue(valid);
    return S_OK;
  }
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT StopInPlaceOp() override {
    if (const auto client = Client()) client->StopInPlaceOp();
    return S_OK;
  }
  HRESULT TranslateAccelerator(int32_t key, int32_t modifiers, VARIANT_BOOL* handled) override {
    if (const auto client = Client()) client->TranslateAccelerator(key, modifiers, handled);
    return S_OK;
  }
  HRESULT IsAutoEditChar(int32_t, int32_t character, VARIANT_BOOL* starts) override {
    if (const auto client = Client()) client->IsAutoEditChar(character, starts);
    return S_OK;
  }

 private:
  // The reference returned is counted, so the client lives through the call even if it calls
  // Unadvise meanwhile. It is null after Unadvise or once the adapter is gone.
  com::Ref<IPropertyGridEvents> Client() const { return link_->owner ? link_->owner->client() : nullptr; }
  bool Locked() const { return own_.locked || (link_->owner && link_->owner->locked()); }

  PropertyGrid::Property own_;
  std::shared_ptr<PropertyGrid::Link> link_;
};

// ---- the adapter

HRESULT PropertyGrid::FinalConstruct() {
  captions_[0] = os::Text(IDS_NAME);
  captions_[1] = os::Text(IDS_VALUE);
  lockedColor_ = ui::GetSysColor(ui::COLOR_GRAYTEXT);
  return S_OK;
}

HRESULT PropertyGrid::Advise(IUltraGrid* grid, IPropertyGridEvents* client) {
  if (!grid) return E_INVALIDARG;
  grid_ = grid;
  client_ = client;
  // Whatever columns the grid had are lost; the two made here take the numbers 0 and 1 that the
  // rows rely on.
  RETURN_IF_FAILED(grid->RemoveAllColumns());
  for (int32_t i : {0, 1}) {
    com::Ref<IGridColumn> column;
    RETURN_IF_FAILED(com::CreateObject(CLSID_GridColumn, &column));
    // Captions and widths set before there was a grid take effect here.
    RETURN_IF_FAILED(column->put_HeaderText(captions_[i].get()));
    RETURN_IF_FAILED(column->put_Width(widths_[i]));
    RETURN_IF_FAILED(grid->AppendColumn(column, VARIANT_TRUE));
  }
  return S_OK;
}

HRESULT PropertyGrid::Unadvise() {
  // The rows stay in the grid. They still show names and static values, but other values come out
  // empty.
  grid_ = nullptr;
  client_ = nullptr;
  return S_OK;
}

// The column must be 0 or 1; the callers in the header pass constants. The width is remembered
// only after the grid's column has taken it.
HRESULT PropertyGrid::SetWidth(int32_t column, int32_t width) {
  if (grid_) {
    com::Ref<IGridColumn> own;
    RETURN_IF_FAILED(grid_->get_Column(column, own.Out()));
    RETURN_IF_FAILED(own->put_Width(width));
    grid_->Refresh();
  }
  widths_[column] = width;
  return S_OK;
}

HRESULT PropertyGrid::GetWidth(int32_t column, int32_t* width) {
  if (!width) return E_POINTER;
  *width = widths_[column];
  if (!grid_) return S_OK;
  // The column's own width overrides the stored one, as it can have changed in the grid since.
  com::Ref<IGridColumn> own;
  RETURN_IF_FAILED(grid_->get_Column(column, own.Out()));
  return own->get_Width(width);
}

HRESULT PropertyGrid::SetCaption(int32_t column, BSTR caption) {
  if (grid_) {
    com::Ref<IGridColumn> own;
    RETURN_IF_FAILED(grid_->get_Column(column, own.Out()));
    RETURN_IF_FAILED(own->put_HeaderText(caption));
    grid_->Refresh();
  }
  captions_[column] = com::View(caption);
  return S_OK;
}

HRESULT PropertyGrid::GetCaption(int32_t column, BSTR* caption) {
  if (!caption) return E_POINTER;
  if (!grid_) return captions_[column].CopyTo(caption);
  com::Ref<IGridColumn> own;
  RETURN_IF_FAILED(grid_->get_Column(column, own.Out()));
  return own->get_HeaderText(caption);
}

HRESULT PropertyGrid::put_ReadOnly(VARIANT_BOOL readOnly) {
  readOnly_ = readOnly != VARIANT_FALSE;
  return grid_ ? grid_->put_ReadOnly(readOnly) : S_OK;
}

HRESULT PropertyGrid::Add(Property property, int32_t* index) {
  if (!index) return E_POINTER;
  if (!grid_) return E_FAIL;
  if (property.name.empty()) return E_INVALIDARG;
  // The row goes to the end, so the count before inserting is its index: with 3 rows there, the
  // new one is number 3.
  RETURN_IF_FAILED(grid_->get_RowCount(&property.index));
  // Saved before the property is moved into the row. The caller gets it only after the row is in
  // the grid.
  const int32_t place = property.index;
  com::Ref<PropertyRow> row;
  RETURN_IF_FAILED(com::Create(&row, std::move(property), link_));
  RETURN_IF_FAILED(grid_->InsertRow(-1, row));
  *index = place;
  return S_OK;
}

HRESULT PropertyGrid::AddProperty(BSTR name, VARIANT_BOOL locked, int32_t* index) {
  return Add({.name = com::View(name), .locked = locked != VARIANT_FALSE}, index);
}

HRESULT PropertyGrid::AddStaticProperty(BSTR name, BSTR value, ITextFormat* format, VARIANT_BOOL locked,
                                        int32_t* index) {
  return Add({.name = com::View(name),
              .value = com::View(value),
              .format = format,
              .isStatic = true,
              .locked = locked != VARIANT_FALSE},
             index);
}

HRESULT PropertyGrid::RefreshProperty(int32_t index) {
  // Columns -1 to -1 mean all of them, so RefreshEx repaints this one row of the data, and only if
  // it is shown.
  return grid_ ? grid_->RefreshEx(crData, -1, index, -1, index) : E_FAIL;
}

}  // namespace gridworks
