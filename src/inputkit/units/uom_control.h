// A value typed with its unit.
//
//   +-----------------------------+
//   |     12 °     30 '  15.000 ''|
//   +-----------------------------+
//
// One box for each field of the format; the units behind them are drawn. Tab and the arrow keys go from box
// to box before they leave the control.
//
// The value is exact until somebody types: boxes show it rounded. Stored: com/persist.h, the look alone.
#pragma once

#include <memory>
#include <optional>

#include "common/editing/running_editor.h"
#include "idl/survey_editor.h"
#include "inputkit/form_control.h"
#include "inputkit/units/unit_fields.h"
#include "ui/controls/rich_line.h"

namespace inputkit {

using UnitSink = Sink<DIID_IUOMControlEvents>;

class UOMControl final : public FormControl<UOMControl, IUOMControl, UnitSink> {
 public:
  static constexpr CLSID kClsid = CLSID_UOMControl;
  static constexpr int32_t kFontProperty = common::DISPID_FONT;
  static constexpr int32_t kBorderProperty = DISPID_IUOMControl_BorderStyle;
  static constexpr int32_t kAppearanceProperty = DISPID_IUOMControl_Appearance;
  static std::span<const common::ControlProperty<IUOMControl>> Properties();
  static std::span<const int32_t> StoredProperties();

  UOMControl();
  ~UOMControl() override;
  HRESULT FinalConstruct();

  HRESULT put_ReadOnly(VARIANT_BOOL on) override;
  HRESULT get_ReadOnly(VARIANT_BOOL* on) override { return Get(readOnly_, on); }
  HRESULT put_InvalidTextColor(uint32_t color) override;
  HRESULT get_InvalidTextColor(uint32_t* color) override { return Get(invalidText_, color); }
  HRESULT put_InvalidBkgndColor(uint32_t color) override;
  HRESULT get_InvalidBkgndColor(uint32_t* color) override { return Get(invalidBack_, color); }
  HRESULT putref_Format(IUOMFormat* format) override;
  HRESULT get_Format(IUOMFormat** format) override { return format_.CopyTo(format); }
  HRESULT put_Value(VARIANT value) override;
  HRESULT get_Value(VARIANT* value) override;
  HRESULT put_Text(BSTR text) override;
  HRESULT get_Text(BSTR* text) override;
  HRESULT SetLimits(VARIANT MinValue, VARIANT MaxValue) override;
  HRESULT GetLimits(VARIANT* MinValue, VARIANT* MaxValue) override;
  HRESULT Clear() override { return put_Value(VARIANT()); }

  HRESULT TranslateAccelerator(const ui::Msg* msg) override;

 private:
  using Number = std::optional<double>;
  class Box;

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void EnabledChanged() override { UpdateColors(); }
  void AppearanceChanged() override;
  void FontChanged() override;
  ui::HFONT Font() const { return cellFont_ ? cellFont_ : font(); }

  HRESULT ReadUnits(IUOMFormat* format, std::vector<std::u16string>* units) const;
  HRESULT TextsOf(const Number& value, std::vector<std::u16string>* texts) const;
  HRESULT Show(const Number& value);
  HRESULT ReadTyped(Number* value) const;
  std::u16string TypedText() const;
  void PutTexts(std::span<const std::u16string> texts);
  HRESULT ConvertTo(IUOMFormat* format, std::initializer_list<Number*> values) const;

  void BuildBoxes();
  void PlaceBoxes();
  void UpdateColors();
  ui::Color Background() const;
  void Paint();
  std::ptrdiff_t BoxAt(ui::HWND window) const;
  bool IsEmpty() const;
  std::ptrdiff_t BoxBefore(int x) const;
  bool FocusBox(std::ptrdiff_t index, bool selectAll, bool atEnd = false);
  void BoxChanged();
  bool ReplacesNext(std::size_t box) const;
  void ClearBehind(std::size_t box);
  void BoxFocused();
  void BoxLeft(ui::HWND next);
  void Judge(HRESULT read);

  com::Ref<IUOMFormat> format_;
  std::vector<std::u16string> units_;  // the format's
  std::vector<std::u16string> texts_;  // in the boxes; they outlive the window
  Number value_, minimum_, maximum_;
  bool typed_ = false;       // the texts count, not the value
  bool writing_ = false;     // texts come from the control itself
  bool valid_ = true;        // as of the last time that a box was left
  common::StatusNote note_;  // why a value isn't taken
  bool focused_ = false;
  bool readOnly_ = false;
  uint32_t invalidText_ = ui::Rgb(255, 0, 0);
  uint32_t invalidBack_ = ui::Rgb(255, 255, 255);
  ui::HFONT cellFont_ = 0;  // of the grid that the control edits a cell of
  std::vector<std::unique_ptr<Box>> boxes_;
  std::vector<FieldPlace> needed_, places_;
};

}  // namespace inputkit
