#include "inputkit/properties/property_edit.h"

#include <algorithm>

#include "common/controls/grid_columns.h"
#include "common/controls/grid_rows.h"
#include "common/values/values.h"

namespace inputkit {

namespace {

// The grid's own list of choices, made from a domain that can be listed.
com::Ref<IGridCellEdit> ListEditor(IListValueDomain* domain) {
  constexpr int32_t kRows = 5;
  com::Ref<IGridCellEditComboBox> list;
  VARIANT_BOOL fixed = VARIANT_TRUE;
  if (FAILED(com::CreateObject(CLSID_GridCellEditComboBox, &list)) || FAILED(domain->Reset())) return nullptr;
  domain->get_DomainFixed(&fixed);
  list->put_DomainFixed(fixed);
  list->put_ListHeight(kRows);
  for (;;) {
    com::Variant code;
    com::String text;
    if (domain->Next(code.Out(), text.Out()) != S_OK) return list;
    list->Add(code, text.get());
  }
}

class PropertyRow final : public common::EditableGridRow<PropertyRow> {
 public:
  HRESULT FinalConstruct(PropertyEdit* owner, int32_t index) {
    owner_ = owner;
    index_ = index;
    return S_OK;
  }
  HRESULT get_Text(int32_t column, BSTR* text) override {
    const auto& property = owner_->At(index_);
    return column == 0 ? property.name.CopyTo(text) : com::CopyText(property.text, text);
  }
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override {
    if (!edit) return E_POINTER;
    *edit = nullptr;
    if (column != 1) return S_OK;
    if (const auto list = owner_->At(index_).domain.As<IListValueDomain>())
      return ListEditor(list).CopyTo(edit);
    com::Ref<IGridCellEditBasic> box;
    RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditBasic, &box));
    RETURN_IF_FAILED(box->put_CtlType(ipEditBox));
    return box.CopyTo(edit);
  }

 private:
  com::Variant CellValue(int32_t) override {
    const auto& property = owner_->At(index_);
    return property.domain.As<IListValueDomain>() ? property.value : com::Variant(property.text);
  }
  bool TakeValue(int32_t, const com::Variant& value) override { return owner_->Take(index_, value); }
  PropertyEdit* owner_ = nullptr;  // ends after the grid
  int32_t index_ = -1;
};

using P = IPropertyEdit;
constexpr common::ControlProperty<P> kProperties[] = {
    common::DescribeProperty<&P::put_TabStop, &P::get_TabStop>(common::DISPID_TABSTOP),
    common::DescribeProperty<&P::put_Enabled, &P::get_Enabled>(common::DISPID_ENABLED),
    common::DescribeProperty<&P::put_Appearance, &P::get_Appearance>(common::DISPID_APPEARANCE),
    common::DescribeFont<P>(common::DISPID_FONT),
    common::DescribeProperty<&P::put_SyntaxColoring, &P::get_SyntaxColoring>(
        DISPID_IPropertyEdit_SyntaxColoring),
    common::DescribeProperty<&P::put_LockedColor, &P::get_LockedColor>(DISPID_IPropertyEdit_LockedColor),
    common::DescribeProperty<&P::put_ErrorColor, &P::get_ErrorColor>(DISPID_IPropertyEdit_ErrorColor),
    common::DescribeProperty<&P::put_Locked, &P::get_Locked>(DISPID_IPropertyEdit_Locked),
    common::DescribeProperty<&P::put_BorderStyle, &P::get_BorderStyle>(DISPID_IPropertyEdit_BorderStyle),
    common::DescribeProperty<&P::put_TabNavigation, &P::get_TabNavigation>(
        DISPID_IPropertyEdit_TabNavigation),
    common::DescribeProperty<&P::put_ToolTip, &P::get_ToolTip>(DISPID_IPropertyEdit_ToolTip),
    common::DescribeProperty<&P::put_HeaderVisible, &P::get_HeaderVisible>(
        DISPID_IPropertyEdit_HeaderVisible),
    common::DescribeProperty<&P::put_ResizeColumns, &P::get_ResizeColumns>(
        DISPID_IPropertyEdit_ResizeColumns),
    common::DescribeProperty<&P::put_RowHeight, &P::get_RowHeight>(DISPID_IPropertyEdit_RowHeight),
    common::DescribeProperty<&P::put_LeftColumnWidth, &P::get_LeftColumnWidth>(
        DISPID_IPropertyEdit_LeftColumnWidth),
    common::DescribeProperty<&P::put_RightColumnWidth, &P::get_RightColumnWidth>(
        DISPID_IPropertyEdit_RightColumnWidth),
    common::DescribeProperty<&P::put_LeftColumnCaption, &P::get_LeftColumnCaption>(
        DISPID_IPropertyEdit_LeftColumnCaption),
    common::DescribeProperty<&P::put_RightColumnCaption, &P::get_RightColumnCaption>(
        DISPID_IPropertyEdit_RightColumnCaption),
    common::DescribeProperty<&P::put_GridLines, &P::get_GridLines>(DISPID_IPropertyEdit_GridLines),
    common::DescribeProperty<&P::put_EatEscRet, &P::get_EatEscRet>(DISPID_IPropertyEdit_EatEscRet),
};
constexpr auto kStored = common::AllNumbers(kProperties);

}  // namespace

std::span<const common::ControlProperty<IPropertyEdit>> PropertyEdit::Properties() { return kProperties; }
std::span<const int32_t> PropertyEdit::StoredProperties() { return kStored; }

// ---- columns

com::Ref<IGridColumn> PropertyEdit::ColumnAt(int column) const {
  com::Ref<IGridColumn> found;
  if (grid_) grid_->get_Column(column, found.Out());
  return found;
}

HRESULT PropertyEdit::PutWidth(int32_t property, int column, int32_t width) {
  return Set(property, &columns_[column].width, width, [&] {
    if (const auto its = ColumnAt(column)) its->put_Width(width);
    if (grid_) grid_->Refresh();
  });
}

HRESULT PropertyEdit::GetWidth(int column, int32_t* width) {
  const auto its = ColumnAt(column);  // the user may have changed it
  return its ? its->get_Width(width) : Get(columns_[column].width, width);
}

HRESULT PropertyEdit::PutCaption(int32_t property, int column, BSTR caption) {
  return Set(property, &columns_[column].caption, com::String(com::View(caption)), [&] {
    if (const auto its = ColumnAt(column)) its->put_HeaderText(caption);
    if (grid_) grid_->Refresh();
  });
}

// ---- values

int32_t PropertyEdit::Find(const VARIANT& index) const {
  com::Variant number;
  if (index.vt == VT_BSTR) {
    const auto found = std::ranges::find_if(
        properties_, [&](const Property& property) { return property.name == com::View(index.bstrVal); });
    return found == properties_.end() ? -1 : static_cast<int32_t>(found - properties_.begin());
  }
  const bool isNumber = index.vt != VT_R8 && index.vt != VT_R4 && index.vt != VT_BOOL &&
                        index.vt != VT_DATE && index.vt != VT_EMPTY &&
                        SUCCEEDED(com::ChangeType(&number, &index, VT_I4));
  return isNumber && number.lVal >= 0 && number.lVal < std::ssize(properties_) ? number.lVal : -1;
}

HRESULT PropertyEdit::AddProperty(BSTR Name, IValueDomain* Domain, VARIANT Value, VARIANT_BOOL IsNullable,
                                  int32_t* Index) {
  if (!Index) return E_POINTER;
  if (!Domain) return E_INVALIDARG;
  if (!grid_) return E_FAIL;
  int32_t type = VT_EMPTY;
  com::String text;
  RETURN_IF_FAILED(Domain->get_VarType(&type));
  if (Value.vt != VT_NULL) {
    if (Value.vt != type) return E_INVALIDARG;
    RETURN_IF_FAILED(Domain->GetText(Value, text.Out()));
    VARIANT_BOOL valid = VARIANT_TRUE;
    if (text.empty()) RETURN_IF_FAILED(Domain->CodeValid(Value, &valid));
    if (!valid || (text.empty() && !IsNullable)) return E_INVALIDARG;
  }
  return com::Guard([&]() -> HRESULT {
    const auto index = static_cast<int32_t>(properties_.size());
    com::Ref<PropertyRow> row;
    properties_.push_back({com::String(com::View(Name)), Domain, com::Variant(Value), text.str()});
    HRESULT result = com::Create(&row, this, index);
    if (SUCCEEDED(result)) result = grid_->InsertRow(-1, row);
    if (FAILED(result)) properties_.pop_back();
    if (SUCCEEDED(result)) *Index = index;
    return result;
  });
}

HRESULT PropertyEdit::get_Domain(VARIANT Index, IValueDomain** Domain) {
  if (!Domain) return E_POINTER;
  *Domain = nullptr;
  const int32_t index = Find(Index);
  return index < 0 ? E_INVALIDARG : At(index).domain.CopyTo(Domain);
}

HRESULT PropertyEdit::get_Value(VARIANT Index, VARIANT* Value) {
  if (!Value) return E_POINTER;
  const int32_t index = Find(Index);
  if (index >= 0) return At(index).value.CopyTo(Value);
  com::Variant::Null().CopyTo(Value);
  return E_INVALIDARG;
}

HRESULT PropertyEdit::get_Text(VARIANT Index, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  const int32_t index = Find(Index);
  return index < 0 ? E_INVALIDARG : com::CopyText(At(index).text, Text);
}

HRESULT PropertyEdit::Clear() {
  if (grid_) grid_->Clear();
  if (grid_) grid_->Refresh();
  properties_.clear();
  return S_OK;
}

HRESULT PropertyEdit::IsBeingEdited(VARIANT_BOOL* IsBeingEdited) {
  return grid_ ? grid_->IsBeingEdited(IsBeingEdited) : Get(false, IsBeingEdited);
}

// A value of the domain, or a text that it knows; the client has the last word.
bool PropertyEdit::Take(int32_t index, const com::Variant& typed) {
  const com::Ref<IPropertyEdit> keep(this);
  const com::Ref<IValueDomain> domain = At(index).domain;
  const auto list = domain.As<IListValueDomain>();
  int32_t type = VT_EMPTY;
  com::Variant value = typed, text = typed;
  com::String shown;
  if (FAILED(domain->get_VarType(&type))) return false;
  if (list && typed.vt == type) {
    if (FAILED(domain->GetText(typed, shown.Out()))) return false;
    if (shown.empty()) shown = com::String(typed.Text());
  } else {
    VARIANT_BOOL fixed = VARIANT_FALSE;
    if (FAILED(text.ChangeType(VT_BSTR))) return false;
    shown = com::String(text.Text());
    if (list) {
      list->get_DomainFixed(&fixed);
      if (fixed || typed.vt != VT_BSTR || FAILED(common::ReadTyped(&value, static_cast<VARTYPE>(type))))
        return false;
    } else {
      com::String expanded;
      if (domain->GetFirstCode(com::Variant::Null(), shown.get(), nullptr, VARIANT_FALSE, value.Out(),
                               expanded.Out()) != S_OK ||
          value.IsNull())
        return false;
    }
  }
  VARIANT_BOOL valid = VARIANT_TRUE;
  FireNumber<PropertySink>(DISPID_IPropertyEditEvents_ValidateProperty, index, value,
                           com::Variant::ByRef(&valid));
  if (!valid || index >= std::ssize(properties_)) return false;
  Property& property = properties_[index];
  property.value = value;
  property.text = shown.str();
  FireNumber<PropertySink>(DISPID_IPropertyEditEvents_PropertyModified, index);
  return true;
}

// ---- its window

bool PropertyEdit::CreateGrid() {
  host_.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP, .parent = hwnd(), .id = 1});
  if (FAILED(host_.Load(com::GuidText(CLSID_UltraGrid)))) return false;
  grid_ = com::Query<IUltraGrid>(host_.control());
  if (!grid_) return false;
  grid_->put_LeftColumnVisible(VARIANT_FALSE);
  grid_->put_BorderStyle(bsNone);  // the control has its own
  for (const Column& column : columns_) {
    com::Ref<IGridColumn> made;
    if (FAILED(com::CreateObject(CLSID_GridColumn, &made))) return false;
    made->put_HeaderText(column.caption.get());
    made->put_Width(column.width);
    grid_->AppendColumn(made, VARIANT_TRUE);
  }
  gridEvents_.Connect(
      grid_,
      [](int32_t event, const com::Arguments& arguments, VARIANT*) {
        if (event == DISPID_IUltraGridEvents_BeforeChangeCellFocus) common::KeepFocusOnValues(arguments);
      },
      DIID_IUltraGridEvents);
  ApplyLook();
  return true;
}

void PropertyEdit::ApplyLook() {
  if (!grid_) return;
  const auto flag = [](bool on) { return on ? VARIANT_TRUE : VARIANT_FALSE; };
  grid_->put_Enabled(flag(enabled_));
  grid_->put_GridLines(flag(gridLines_));
  grid_->put_HeaderVisible(flag(headerVisible_));
  grid_->put_ResizeColumns(flag(resizeColumns_));
  grid_->put_EatTabKey(flag(tabNavigation_));
  grid_->put_EatEscRet(flag(eatEscRet_));
  grid_->put_CellTip(flag(toolTip_));
  grid_->put_HeaderHeight(rowHeight_);
  grid_->put_RowHeight(rowHeight_);
  if (font_) grid_->putref_Font(font_);
  grid_->Refresh();
}

ui::LRESULT PropertyEdit::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_CREATE:
      return CreateGrid() ? 0 : -1;
    case ui::WM_SIZE:
      ui::MoveWindow(host_.hwnd(), ui::GetClientRect(hwnd()));
      return 0;
    case ui::WM_SETFOCUS:
      ui::SetFocus(host_.hwnd());
      return 0;
    case ui::WM_DESTROY:
      gridEvents_.Disconnect();
      grid_.Reset();
      properties_.clear();
      return Next(message, wParam, lParam);
    default:
      return Next(message, wParam, lParam);
  }
}

HRESULT PropertyEdit::TranslateAccelerator(const ui::Msg* msg) {
  return msg && host_.control() ? host_.control()->TranslateAccelerator(msg) : S_FALSE;
}

HRESULT PropertyEdit::GetControlInfo(uint32_t* info) {
  return Get(eatEscRet_ ? uint32_t{ui::CTRLINFO_EATS_RETURN} | ui::CTRLINFO_EATS_ESCAPE : 0u, info);
}

}  // namespace inputkit
