/*
 * Wraps a font description in a COM object whose properties can be read and set through IFont, or
 * by number through Invoke, and which can be cloned, stored and loaded. The exact size is kept
 * apart from the description, and Spec() turns it into whole pixels when a font is wanted.
 * get_hFont makes the handle at first need and keeps it. The setters and Load go through Change,
 * which drops it, so a handle fetched earlier has to be fetched again after a change.
 */
#include "ui/drawing/font_object.h"

#include <cmath>

#include "com/answer.h"
#include "com/object.h"
#include "com/persist.h"

namespace ui {

namespace {

// Sizes are in 1/10000 point, with 72 points and 96 pixels to the inch: 7500 for each pixel, so 12
// points, or 120000, are 16 pixels.
constexpr double kSizePerPixel = 720000.0 / 96;

// Stored as: u8 version (1), u8 style (1 italic, 2 underlined, 4 struck out), u16 weight, i64 size, text.
class AutomationFont final : public com::Object<AutomationFont, IFont, IFontDisp, IPersistStream> {
 public:
  ~AutomationFont() { DeleteObject(font_); }
  HRESULT FinalConstruct() { return S_OK; }
  HRESULT FinalConstruct(const FontSpec& spec) {
    spec_ = spec;
    // The sign of the height is dropped: -11 and 11 both give 82500. From here on `size_` counts,
    // and the height in `spec_` is no longer read.
    size_ = std::llround(std::abs(spec.height) * kSizePerPixel);
    return S_OK;
  }

  HRESULT get_Name(BSTR* name) override { return com::CopyText(spec_.face, name); }
  HRESULT put_Name(BSTR name) override {
    return com::Guard([&] { Change([&] { spec_.face = com::View(name); }); });
  }
  HRESULT get_Size(int64_t* size) override { return com::Answer(size_, size); }
  HRESULT put_Size(int64_t size) override {
    // The upper limit is 1000 points, itself allowed.
    if (size <= 0 || size > 10'000'000) return E_INVALIDARG;
    Change([&] { size_ = size; });
    return S_OK;
  }
  // Weights from 600 up read as bold, but setting the property leaves just 700 or 400: a weight of
  // 300 becomes 400 when bold is switched off.
  HRESULT get_Bold(VARIANT_BOOL* on) override { return Get(spec_.weight >= 600, on); }
  HRESULT put_Bold(VARIANT_BOOL on) override {
    Change([&] { spec_.weight = on ? 700 : 400; });
    return S_OK;
  }
  HRESULT get_Italic(VARIANT_BOOL* on) override { return Get(spec_.italic, on); }
  HRESULT put_Italic(VARIANT_BOOL on) override { return Set(&spec_.italic, on); }
  HRESULT get_Underline(VARIANT_BOOL* on) override { return Get(spec_.underline, on); }
  HRESULT put_Underline(VARIANT_BOOL on) override { return Set(&spec_.underline, on); }
  HRESULT get_Strikethrough(VARIANT_BOOL* on) override { return Get(spec_.strikeOut, on); }
  HRESULT put_Strikethrough(VARIANT_BOOL on) override { return Set(&spec_.strikeOut, on); }

  HRESULT get_hFont(HFONT* font) override {
    // The handle stays this object's: it is deleted with the next change or with the object, so
    // the caller must not delete it.
    if (!font) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      if (!font_) font_ = CreateFont(Spec());
      *font = font_;
      return font_ ? S_OK : E_OUTOFMEMORY;
    });
  }
  HRESULT Clone(IFont** font) override {
    if (!font) return E_POINTER;
    com::Ref<AutomationFont> clone;
    RETURN_IF_FAILED(com::Create(&clone, Spec()));
    // Spec() has rounded the size to whole pixels, so the exact one is copied after it. 80000
    // would otherwise come out as 82500. The clone makes a handle of its own when asked.
    clone->size_ = size_;
    return clone.CopyTo(font);
  }

  // Properties by number: name, size, bold, italic, underline, strikethrough.
  HRESULT Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) override;

  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(CLSID_StdFont, clsid); }
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  // The fixed fields take 1 + 1 + 2 + 8 = 12 bytes; the other 6 and two for each character are for
  // the text.
  HRESULT GetSizeMax(uint64_t* size) override { return com::Answer(18 + 2 * spec_.face.size(), size); }

 private:
  FontSpec Spec() const {
    FontSpec spec = spec_;
    // 80000 / 7500 is 10.67 and gives -11. A negative height means the height of the characters
    // without the internal leading.
    spec.height = -static_cast<int>(std::lround(static_cast<double>(size_) / kSizePerPixel));
    return spec;
  }
  template <class Edit>
  void Change(Edit edit) {
    // The edit comes first: if it throws, as copying a name may, the old handle is still there and
    // still matches the description.
    edit();
    DeleteObject(std::exchange(font_, 0));
  }
  static HRESULT Get(bool value, VARIANT_BOOL* on) { return com::Answer(value, on); }
  HRESULT Set(bool* value, VARIANT_BOOL on) {
    Change([&] { *value = on != VARIANT_FALSE; });
    return S_OK;
  }

  FontSpec spec_;
  // 8.25 points, or 11 pixels, for a font created without a description.
  int64_t size_ = 82500;
  HFONT font_ = 0;
};

HRESULT AutomationFont::Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) {
  struct Switch {
    int32_t member;
    HRESULT (AutomationFont::*get)(VARIANT_BOOL*);
    HRESULT (AutomationFont::*put)(VARIANT_BOOL);
  };
  static constexpr Switch kSwitches[] = {
      {3, &AutomationFont::get_Bold, &AutomationFont::put_Bold},
      {4, &AutomationFont::get_Italic, &AutomationFont::put_Italic},
      {5, &AutomationFont::get_Underline, &AutomationFont::put_Underline},
      {6, &AutomationFont::get_Strikethrough, &AutomationFont::put_Strikethrough},
  };
  // Whatever isn't a put is answered as a get, which needs `result`; a put needs exactly one
  // argument.
  const bool put = (flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF)) != 0;
  if (put && (!arguments || arguments->cArgs != 1)) return DISP_E_PARAMNOTFOUND;
  if (!put && !result) return E_POINTER;
  com::Variant value;
  if (member == 0) {
    if (!put) return com::Variant(spec_.face).CopyTo(result);
    RETURN_IF_FAILED(com::ChangeType(&value, arguments->rgvarg, VT_BSTR));
    return put_Name(value.bstrVal);
  }
  if (member == 2) {  // in points
    if (!put) return com::Variant(static_cast<double>(size_) / 10000).CopyTo(result);
    RETURN_IF_FAILED(com::ChangeType(&value, arguments->rgvarg, VT_R8));
    // The range is checked before rounding, so that llround gets no value it can't hold; a NaN
    // fails both comparisons. Points become 1/10000 here: 8.25 is passed on as 82500.
    return value.dblVal > 0 && value.dblVal < 1000 ? put_Size(std::llround(value.dblVal * 10000))
                                                   : E_INVALIDARG;
  }
  for (const Switch& known : kSwitches) {
    if (known.member != member) continue;
    if (put) {
      RETURN_IF_FAILED(com::ChangeType(&value, arguments->rgvarg, VT_BOOL));
      return (this->*known.put)(value.boolVal);
    }
    // Gives the variant its boolean type first, as the getter fills in nothing but `boolVal`.
    value = com::Variant(false);
    RETURN_IF_FAILED((this->*known.get)(&value.boolVal));
    return value.CopyTo(result);
  }
  return DISP_E_MEMBERNOTFOUND;
}

HRESULT AutomationFont::Load(IStream* stream) {
  uint8_t version = 0, style = 0;
  uint16_t weight = 0;
  int64_t size = 0;
  com::String face;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version != 1) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &style));
  RETURN_IF_FAILED(com::ReadValue(stream, &weight));
  RETURN_IF_FAILED(com::ReadValue(stream, &size));
  RETURN_IF_FAILED(com::ReadText(stream, &face, com::TextForm::kCharacters));
  // Everything has been read by now and put_Size checks the size before it changes anything, so a
  // stream that ends early or holds a bad size leaves the font as it was.
  RETURN_IF_FAILED(put_Size(size));
  return com::Guard([&] {
    Change([&] {
      spec_.face = face.str();
      spec_.weight = weight;
      spec_.italic = (style & 1) != 0;
      spec_.underline = (style & 2) != 0;
      spec_.strikeOut = (style & 4) != 0;
    });
  });
}

HRESULT AutomationFont::Save(IStream* stream, bool) {
  // Load takes these bits apart again: italic and struck out together are 5.
  const int style = spec_.italic | spec_.underline << 1 | spec_.strikeOut << 2;
  RETURN_IF_FAILED(com::WriteValue(stream, uint8_t{1}));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint8_t>(style)));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint16_t>(spec_.weight)));
  RETURN_IF_FAILED(com::WriteValue(stream, size_));
  return com::WriteText(stream, spec_.face, com::TextForm::kCharacters);
}

}  // namespace

HRESULT CreateFontObject(const FontSpec& spec, com::Ref<IFont>* font) {
  com::Ref<AutomationFont> object;
  RETURN_IF_FAILED(com::Create(&object, spec));
  *font = object;
  return S_OK;
}

}  // namespace ui

// Stands in this file because the class is in the unnamed namespace above and can't be named from
// elsewhere.
const com::Library com::thisLibrary = {
    .libid = "{5E1B7C52-7B0C-4E0C-9F65-2C5E0D1C9A10}"_guid,
    .name = u"Vosk Benchwise Windows",
    .classes = {com::Class<ui::AutomationFont>(CLSID_StdFont, u"StdFont.1")},
};
