// Hosted controls with properties: a change asks the form first and tells it afterwards, forms reach each
// property by its number, and the whole is stored as com/persist.h tells.
//
//   class Scale final : public common::PropertyControl<Scale, IScale> {
//    public:
//     static constexpr CLSID kClsid = CLSID_Scale;
//     static constexpr int32_t kFontProperty = DISPID_FONT;
//     static std::span<const common::ControlProperty<IScale>> Properties();   common::DescribeProperty<...>
//     static std::span<const int32_t> StoredProperties();                     in their stored order
//     HRESULT put_Steps(int32_t steps) override { return Set(DISPID_IScale_Steps, &steps_, steps, [] {}); }
#pragma once

#include <array>
#include <span>

#include "com/persist.h"
#include "idl/control_styles.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/drawing/font_object.h"

namespace common {

// Numbers of properties that all controls have, where a control gives them none of its own.
enum : int32_t {
  DISPID_APPEARANCE = -520,
  DISPID_TABSTOP = -516,
  DISPID_HWND = -515,
  DISPID_ENABLED = -514,
  DISPID_FONT = -512,
};

// ---- properties by number

template <class I>
struct ControlProperty {
  int32_t number;
  HRESULT (*put)(I& control, const VARIANT& value, bool byReference);
  HRESULT (*get)(I& control, VARIANT* value);
};

namespace detail {

template <auto put, auto get, class I, class T>
constexpr ControlProperty<I> Describe(int32_t number, HRESULT (I::*)(T)) {
  return {number,
          [](I& control, const VARIANT& given, bool) -> HRESULT {
            com::Variant value;
            if constexpr (std::is_same_v<T, VARIANT>) {
              return (control.*put)(given);
            } else if constexpr (std::is_same_v<T, VARIANT_BOOL>) {
              RETURN_IF_FAILED(com::ChangeType(&value, &given, VT_BOOL));
              return (control.*put)(value.boolVal);
            } else if constexpr (std::is_same_v<T, BSTR>) {
              RETURN_IF_FAILED(com::ChangeType(&value, &given, VT_BSTR));
              return (control.*put)(value.bstrVal);
            } else {
              RETURN_IF_FAILED(com::ChangeType(&value, &given, std::is_same_v<T, uint32_t> ? VT_UI4 : VT_I4));
              return (control.*put)(static_cast<T>(value.lVal));
            }
          },
          [](I& control, VARIANT* out) -> HRESULT {
            if constexpr (std::is_same_v<T, VARIANT>) {
              return (control.*get)(out);
            } else if constexpr (std::is_same_v<T, BSTR>) {
              com::String text;
              RETURN_IF_FAILED((control.*get)(text.Out()));
              return com::Variant(text.view()).CopyTo(out);
            } else {
              T value{};
              RETURN_IF_FAILED((control.*get)(&value));
              if constexpr (std::is_same_v<T, VARIANT_BOOL>) {
                return com::Variant(value != VARIANT_FALSE).CopyTo(out);
              } else {
                com::Variant number(static_cast<int32_t>(value));
                if constexpr (std::is_same_v<T, uint32_t>) number.vt = VT_UI4;
                return number.CopyTo(out);
              }
            }
          }};
}

}  // namespace detail

// A flag, a number, a choice, a colour, a text or any value.
template <auto put, auto get>
constexpr auto DescribeProperty(int32_t number) {
  return detail::Describe<put, get>(number, put);
}

template <class I>
constexpr ControlProperty<I> DescribeFont(int32_t number) {
  return {number,
          [](I& control, const VARIANT& value, bool byReference) {
            const auto font = com::Variant(value).Object<IFontDisp>();
            return byReference ? control.putref_Font(font) : control.put_Font(font);
          },
          [](I& control, VARIANT* out) -> HRESULT {
            com::Ref<IFontDisp> font;
            RETURN_IF_FAILED(control.get_Font(font.Out()));
            return com::Variant::Dispatch(font).CopyTo(out);
          }};
}

// For controls that store all their properties, in the order of the table.
template <class I, std::size_t N>
constexpr std::array<int32_t, N> AllNumbers(const ControlProperty<I> (&properties)[N]) {
  std::array<int32_t, N> numbers{};
  for (std::size_t i = 0; i < N; ++i) numbers[i] = properties[i].number;
  return numbers;
}

// ---- the parts that need no type

com::Ref<IFontDisp> DefaultControlFont();
ui::HFONT FontHandle(const com::Ref<IFontDisp>& font);  // the default's without a font
void ApplyControlBorder(ui::HWND window, BorderStyleSettings style);
ui::Size StoredExtent(ui::HWND window);  // 1/100 mm

template <class Self, class I, class... More>
class PropertyControl : public ui::HostedControl<Self, I, IPersistStreamInit, More...> {
 public:
  HRESULT put_Font(IFontDisp* font) override {  // a copy
    com::Ref<IFont> copy;
    if (const auto original = com::Query<IFont>(font)) RETURN_IF_FAILED(original->Clone(copy.Out()));
    return SetFont(copy.As<IFontDisp>());
  }
  HRESULT putref_Font(IFontDisp* font) override { return SetFont(font); }
  HRESULT get_Font(IFontDisp** font) override { return font_.CopyTo(font); }
  HRESULT get_Window(int32_t* window) override { return Get(static_cast<int32_t>(this->hwnd()), window); }

  HRESULT Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) override {
    const bool put = flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF);
    if (put && (!arguments || arguments->cArgs != 1)) return DISP_E_PARAMNOTFOUND;
    if (!put && !result) return E_POINTER;
    for (const ControlProperty<I>& property : Self::Properties()) {
      if (property.number != member) continue;
      return put ? property.put(*this, *arguments->rgvarg, flags & DISPATCH_PROPERTYPUTREF)
                 : property.get(*this, result);
    }
    return DISP_E_MEMBERNOTFOUND;
  }

  HRESULT GetClassID(CLSID* clsid) override { return Get(Self::kClsid, clsid); }
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT InitNew() override { return S_OK; }
  HRESULT GetSizeMax(uint64_t* size) override { return Get(kPropertyRoom, size); }
  HRESULT Save(IStream* stream, bool clearDirty) override {
    if (!stream) return E_POINTER;
    if (this->hwnd()) extent_ = StoredExtent(this->hwnd());
    RETURN_IF_FAILED(com::SaveProperties(stream, this, Self::StoredProperties(), extent_.cx, extent_.cy));
    if (clearDirty) dirty_ = false;
    return S_OK;
  }
  HRESULT Load(IStream* stream) override {
    if (!stream) return E_POINTER;
    RETURN_IF_FAILED(com::LoadProperties(stream, this, Self::StoredProperties(), &extent_.cx, &extent_.cy));
    dirty_ = false;
    return S_OK;
  }

 protected:
  static constexpr uint64_t kPropertyRoom = 512;  // more than they take, the font's name included

  template <class T, class U>
  static HRESULT Get(const T& value, U* out) {
    if (!out) return E_POINTER;
    if constexpr (std::is_same_v<T, bool>) {
      *out = value ? VARIANT_TRUE : VARIANT_FALSE;
    } else {
      *out = value;
    }
    return S_OK;
  }

  // S_FALSE: the form doesn't want the change.
  template <class T, class Effect>
  HRESULT Set(int32_t property, T* member, T value, Effect effect) {
    const com::Ref<I> keep(this);
    if (!this->MayChange(property)) return S_FALSE;
    *member = std::move(value);
    effect();
    dirty_ = true;
    this->Changed(property);
    return S_OK;
  }

  HRESULT SetFont(com::Ref<IFontDisp> font) {
    return Set(Self::kFontProperty, &font_, std::move(font), [&] { FontChanged(); });
  }
  virtual void FontChanged() {}
  ui::HFONT font() const { return FontHandle(font_); }

  com::Ref<IFontDisp> font_ = DefaultControlFont();
  bool dirty_ = false;

 private:
  ui::Size extent_;
};

}  // namespace common
