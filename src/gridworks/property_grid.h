/*
 * Keeps what the property list needs beyond the grid itself: captions, widths, colours and locks,
 * together with the grid and client in use. Settings can be changed before or after Advise; with a
 * grid present, a change also refreshes it. The rows don't point to the adapter directly but share
 * a small link with it, which is cleared when the adapter goes.
 */
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/gridworks.h"

namespace gridworks {

// Makes a grid a list of names and values. The client answers what the grid asks about each value.
//
// Neither grid nor client is counted: the client keeps both, and this object, until it has called Unadvise.
// Rows that outlive this object know nothing of their client any more.
class PropertyGrid final : public com::Object<PropertyGrid, IPropertyGridAdapter> {
 public:
  HRESULT FinalConstruct();
  // Rows may still be held by the grid. Clearing the owner makes their later questions end without
  // a client instead of reaching a destroyed object.
  void FinalRelease() { link_->owner = nullptr; }

  HRESULT Advise(IUltraGrid* grid, IPropertyGridEvents* client) override;
  HRESULT Unadvise() override;
  HRESULT put_LeftColumnWidth(int32_t width) override { return SetWidth(0, width); }
  HRESULT get_LeftColumnWidth(int32_t* width) override { return GetWidth(0, width); }
  HRESULT put_RightColumnWidth(int32_t width) override { return SetWidth(1, width); }
  HRESULT get_RightColumnWidth(int32_t* width) override { return GetWidth(1, width); }
  HRESULT put_LeftColumnCaption(BSTR caption) override { return SetCaption(0, caption); }
  HRESULT get_LeftColumnCaption(BSTR* caption) override { return GetCaption(0, caption); }
  HRESULT put_RightColumnCaption(BSTR caption) override { return SetCaption(1, caption); }
  HRESULT get_RightColumnCaption(BSTR* caption) override { return GetCaption(1, caption); }
  HRESULT put_Locked(VARIANT_BOOL locked) override { return Set(&locked_, locked != VARIANT_FALSE); }
  HRESULT get_Locked(VARIANT_BOOL* locked) override { return com::Answer(locked_, locked); }
  HRESULT put_SyntaxColoring(VARIANT_BOOL on) override { return Set(&syntaxColoring_, on != VARIANT_FALSE); }
  HRESULT get_SyntaxColoring(VARIANT_BOOL* on) override { return com::Answer(syntaxColoring_, on); }
  HRESULT put_LockedColor(uint32_t color) override { return Set(&lockedColor_, color); }
  HRESULT get_LockedColor(uint32_t* color) override { return com::Answer(lockedColor_, color); }
  HRESULT put_ErrorColor(uint32_t color) override { return Set(&errorColor_, color); }
  HRESULT get_ErrorColor(uint32_t* color) override { return com::Answer(errorColor_, color); }
  HRESULT put_ReadOnly(VARIANT_BOOL readOnly) override;
  // Answers what was last set here, without asking the grid.
  HRESULT get_ReadOnly(VARIANT_BOOL* readOnly) override { return com::Answer(readOnly_, readOnly); }
  HRESULT AddProperty(BSTR name, VARIANT_BOOL locked, int32_t* index) override;
  HRESULT AddStaticProperty(BSTR name, BSTR value, ITextFormat* format, VARIANT_BOOL locked,
                            int32_t* index) override;
  HRESULT RefreshProperty(int32_t index) override;

  // For the rows.
  IPropertyGridEvents* client() const { return client_; }
  // Locks all properties at once; a row counts as locked if this or its own flag is set.
  bool locked() const { return locked_; }
  uint32_t lockedColor() const { return lockedColor_; }
  uint32_t errorColor() const { return errorColor_; }

 private:
  // Lets the rows use the private Link and Property.
  friend class PropertyRow;
  // Owned jointly by the adapter and its rows, so it lasts as long as the last of them.
  struct Link {
    PropertyGrid* owner;
  };
  struct Property {
    com::String name;
    com::String value;  // of static ones
    com::Ref<ITextFormat> format;
    bool isStatic = false;
    bool locked = false;
    // The row number, filled in by Add and handed to the client to name the property.
    int32_t index = 0;
  };

  template <class T>
  HRESULT Set(T* member, T value) {
    *member = value;
    // Rows read these settings when the grid asks them, so a repaint is enough to show a new
    // value. It happens even if the value is the same as before.
    if (grid_) grid_->Refresh();
    return S_OK;
  }
  HRESULT SetWidth(int32_t column, int32_t width);
  HRESULT GetWidth(int32_t column, int32_t* width);
  HRESULT SetCaption(int32_t column, BSTR caption);
  HRESULT GetCaption(int32_t column, BSTR* caption);
  HRESULT Add(Property property, int32_t* index);

  com::Borrowed<IUltraGrid> grid_;
  com::Borrowed<IPropertyGridEvents> client_;
  // Link has no constructor, so passing the owner in parentheses needs C++20.
  std::shared_ptr<Link> link_ = std::make_shared<Link>(this);
  // Left, then right, in pixels. Advise applies them to the new columns.
  int32_t widths_[2] = {40, 120};
  com::String captions_[2];
  bool locked_ = false;
  bool syntaxColoring_ = true;
  bool readOnly_ = false;
  // FinalConstruct replaces it with the system's colour for grey text.
  uint32_t lockedColor_ = 0;
  // Colours hold red in the lowest byte and blue in the third.
  uint32_t errorColor_ = 0x0000FF;  // red
};

}  // namespace gridworks
