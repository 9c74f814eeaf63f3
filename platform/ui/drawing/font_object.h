// Fonts as objects: what controls have as their Font property, copied, changed and stored with them.
#pragma once

#include "com/module.h"
#include "com/stream.h"
#include "ui/drawing/text.h"

struct IFont : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BEF6E002-A874-101A-8BBA-00AA00300CAB}"_guid;
  virtual HRESULT get_Name(BSTR* name) = 0;
  virtual HRESULT put_Name(BSTR name) = 0;
  virtual HRESULT get_Size(int64_t* size) = 0;  // 1/10000 point
  virtual HRESULT put_Size(int64_t size) = 0;
  virtual HRESULT get_Bold(VARIANT_BOOL* on) = 0;
  virtual HRESULT put_Bold(VARIANT_BOOL on) = 0;
  virtual HRESULT get_Italic(VARIANT_BOOL* on) = 0;
  virtual HRESULT put_Italic(VARIANT_BOOL on) = 0;
  virtual HRESULT get_Underline(VARIANT_BOOL* on) = 0;
  virtual HRESULT put_Underline(VARIANT_BOOL on) = 0;
  virtual HRESULT get_Strikethrough(VARIANT_BOOL* on) = 0;
  virtual HRESULT put_Strikethrough(VARIANT_BOOL on) = 0;
  virtual HRESULT get_hFont(ui::HFONT* font) = 0;  // the object's own, until it changes or goes
  virtual HRESULT Clone(IFont** font) = 0;
};

// The same object as the type of properties.
struct IFontDisp : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = "{BEF6E003-A874-101A-8BBA-00AA00300CAB}"_guid;
};

inline constexpr GUID CLSID_StdFont = "{0BE35203-8F91-11CE-9DE3-00AA004BB851}"_guid;

namespace ui {

// Height, weight and the rest as in `spec`.
UI_EXPORT HRESULT CreateFontObject(const FontSpec& spec, com::Ref<IFont>* font);

}  // namespace ui
