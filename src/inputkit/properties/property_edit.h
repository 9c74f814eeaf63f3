/*
 * Holds the state behind a two-column property grid: the rows in properties_, the two columns in
 * columns_ and the flags, colors and sizes of its look. Property setters pass the dispatch ID
 * along with the value to Flag, Set, PutWidth or PutCaption. Flags, row height, font, appearance
 * and enabled state all end in ApplyLook, so one routine brings the grid in line with the members.
 * Callers name a row by a VARIANT, while the rows themselves use plain indices through At and
 * Take.
 */
#pragma once

#include <vector>

#include "com/text.h"
#include "idl/gridworks.h"
#include "inputkit/form_control.h"

namespace inputkit {

using PropertySink = Sink<DIID_IPropertyEditEvents>;

// Names and values in a grid. Each value's domain tells how it is edited and what is valid. Stored:
// com/persist.h, the look alone.
class PropertyEdit final : public FormControl<PropertyEdit, IPropertyEdit, PropertySink> {
 public:
  // FormControl gets this class as a template argument, so it can read these constants and the two
  // static tables by name, without a virtual call. Renaming one would break that.
  static constexpr CLSID kClsid = CLSID_PropertyEdit;
  static constexpr int32_t kFontProperty = common::DISPID_FONT;
  static constexpr int32_t kBorderProperty = DISPID_IPropertyEdit_BorderStyle;
  static constexpr int32_t kAppearanceProperty = common::DISPID_APPEARANCE;
  static std::span<const common::ControlProperty<IPropertyEdit>> Properties();
  static std::span<const int32_t> StoredProperties();
  // border_ is inherited, and a constructor cannot name an inherited member in its initializer
  // list, hence the assignment in the body.
  PropertyEdit() { border_ = bs3D; }
  // Destroy has to run here, while this class's members and overrides still exist. Once a base
  // destructor runs, a virtual call such as OnMessage no longer reaches this class.
  ~PropertyEdit() override { Destroy(); }

  HRESULT put_Locked(VARIANT_BOOL on) override { return Flag(DISPID_IPropertyEdit_Locked, &locked_, on); }
  HRESULT get_Locked(VARIANT_BOOL* on) override { return Get(locked_, on); }
  HRESULT put_TabNavigation(VARIANT_BOOL on) override {
    return Flag(DISPID_IPropertyEdit_TabNavigation, &tabNavigation_, on);
  }
  HRESULT get_TabNavigation(VARIANT_BOOL* on) override { return Get(tabNavigation_, on); }
  HRESULT put_SyntaxColoring(VARIANT_BOOL on) override {
    return Flag(DISPID_IPropertyEdit_SyntaxColoring, &syntaxColoring_, on);
  }
  HRESULT get_SyntaxColoring(VARIANT_BOOL* on) override { return Get(syntaxColoring_, on); }
  // Both colors pass an empty callback, so unlike the flags they do not run ApplyLook from here.
  HRESULT put_LockedColor(uint32_t color) override {
    return Set(DISPID_IPropertyEdit_LockedColor, &lockedColor_, color, [] {});
  }
  HRESULT get_LockedColor(uint32_t* color) override { return Get(lockedColor_, color); }
  HRESULT put_ErrorColor(uint32_t color) override {
    return Set(DISPID_IPropertyEdit_ErrorColor, &errorColor_, color, [] {});
  }
  HRESULT get_ErrorColor(uint32_t* color) override { return Get(errorColor_, color); }
  HRESULT put_ToolTip(VARIANT_BOOL on) override { return Flag(DISPID_IPropertyEdit_ToolTip, &toolTip_, on); }
  HRESULT get_ToolTip(VARIANT_BOOL* on) override { return Get(toolTip_, on); }
  HRESULT put_HeaderVisible(VARIANT_BOOL on) override {
    return Flag(DISPID_IPropertyEdit_HeaderVisible, &headerVisible_, on);
  }
  HRESULT get_HeaderVisible(VARIANT_BOOL* on) override { return Get(headerVisible_, on); }
  HRESULT put_ResizeColumns(VARIANT_BOOL on) override {
    return Flag(DISPID_IPropertyEdit_ResizeColumns, &resizeColumns_, on);
  }
  HRESULT get_ResizeColumns(VARIANT_BOOL* on) override { return Get(resizeColumns_, on); }
  HRESULT put_GridLines(VARIANT_BOOL on) override {
    return Flag(DISPID_IPropertyEdit_GridLines, &gridLines_, on);
  }
  HRESULT get_GridLines(VARIANT_BOOL* on) override { return Get(gridLines_, on); }
  HRESULT put_RowHeight(int32_t height) override {
    return Set(DISPID_IPropertyEdit_RowHeight, &rowHeight_, height, [&] { ApplyLook(); });
  }
  HRESULT get_RowHeight(int32_t* height) override { return Get(rowHeight_, height); }
  // Left is column 0 and right is column 1, for widths and captions alike. The number is the index
  // into columns_.
  HRESULT put_LeftColumnWidth(int32_t width) override {
    return PutWidth(DISPID_IPropertyEdit_LeftColumnWidth, 0, width);
  }
  HRESULT get_LeftColumnWidth(int32_t* width) override { return GetWidth(0, width); }
  HRESULT put_RightColumnWidth(int32_t width) override {
    return PutWidth(DISPID_IPropertyEdit_RightColumnWidth, 1, width);
  }
  HRESULT get_RightColumnWidth(int32_t* width) override { return GetWidth(1, width); }
  HRESULT put_LeftColumnCaption(BSTR caption) override {
    return PutCaption(DISPID_IPropertyEdit_LeftColumnCaption, 0, caption);
  }
  HRESULT get_LeftColumnCaption(BSTR* caption) override { return columns_[0].caption.CopyTo(caption); }
  HRESULT put_RightColumnCaption(BSTR caption) override {
    return PutCaption(DISPID_IPropertyEdit_RightColumnCaption, 1, caption);
  }
  HRESULT get_RightColumnCaption(BSTR* caption) override { return columns_[1].caption.CopyTo(caption); }
  HRESULT put_EatEscRet(VARIANT_BOOL on) override {
    return Flag(DISPID_IPropertyEdit_EatEscRet, &eatEscRet_, on);
  }
  HRESULT get_EatEscRet(VARIANT_BOOL* on) override { return Get(eatEscRet_, on); }

  HRESULT AddProperty(BSTR Name, IValueDomain* Domain, VARIANT Value, VARIANT_BOOL IsNullable,
                      int32_t* Index) override;
  HRESULT get_Domain(VARIANT Index, IValueDomain** Domain) override;
  HRESULT get_Value(VARIANT Index, VARIANT* Value) override;
  HRESULT get_Text(VARIANT Index, BSTR* Text) override;
  HRESULT Clear() override;
  HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) override;

  HRESULT TranslateAccelerator(const ui::Msg* msg) override;
  HRESULT GetControlInfo(uint32_t* info) override;

  // One row. At returns a reference into the vector without checking the index, so it must lie
  // between 0 and the row count less one, and the reference must not be kept across a call that
  // adds or clears rows.
  struct Property {
    com::String name;
    com::Ref<IValueDomain> domain;
    com::Variant value;
    std::u16string text;
  };
  // For the rows.
  const Property& At(int32_t index) const { return properties_[index]; }
  bool Take(int32_t index, const com::Variant& typed);  // false: refused

 private:
  // The control's own record of a column, apart from the grid's IGridColumn. The default caption
  // lets an entry be written with its width alone: {40} means width 40 and no caption.
  struct Column {
    int32_t width;
    com::String caption = {};
  };
  // Comparing with VARIANT_FALSE turns every nonzero value into true, so a caller that passes 1
  // gets the same result as one that passes VARIANT_TRUE, which is -1.
  HRESULT Flag(int32_t property, bool* member, VARIANT_BOOL on) {
    return Set(property, member, on != VARIANT_FALSE, [&] { ApplyLook(); });
  }
  HRESULT PutWidth(int32_t property, int column, int32_t width);
  HRESULT GetWidth(int column, int32_t* width);
  HRESULT PutCaption(int32_t property, int column, BSTR caption);
  com::Ref<IGridColumn> ColumnAt(int column) const;
  // Test the result before handing it to At: -1 would index outside the vector.
  int32_t Find(const VARIANT& index) const;  // -1: none

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void EnabledChanged() override { ApplyLook(); }
  void AppearanceChanged() override { ApplyLook(); }
  void FontChanged() override { ApplyLook(); }
  bool CreateGrid();
  void ApplyLook();

  // Members are destroyed in reverse order, so the listener goes before the grid, and the grid
  // before its host. Keep this order when adding members.
  ui::ControlHost host_;
  com::Ref<IUltraGrid> grid_;
  com::Listener gridEvents_;
  std::vector<Property> properties_;
  // Left starts at 40 and right at 120.
  Column columns_[2] = {{40}, {120}};
  bool locked_ = false, syntaxColoring_ = true, tabNavigation_ = true, toolTip_ = false;
  bool headerVisible_ = true, resizeColumns_ = true, gridLines_ = true, eatEscRet_ = false;
  // The system color is read once, when the control is constructed, so a later change of the color
  // scheme leaves lockedColor_ as it was. Colors keep red in the low byte, which makes 0x0000FF
  // pure red.
  uint32_t lockedColor_ = ui::GetSysColor(ui::COLOR_GRAYTEXT), errorColor_ = 0x0000FF;
  int32_t rowHeight_ = 17;
};

}  // namespace inputkit
