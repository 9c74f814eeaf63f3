// The control that names a survey object in one line: "P12 1001".
//
//   +--+--------------------+---+   The mark at the left tells whether there is such an object, whether
//   |v | P12 1001           | O |   it would be a new one, or whether something is wrong. The button, for
//   +--+-----'--------------+---+   forms that want it, opens a list of those there are.
//
// Stored: com/persist.h, the look alone.
#pragma once

#include "inputkit/form_control.h"
#include "inputkit/ident/browse_button.h"
#include "inputkit/ident/browse_window.h"
#include "inputkit/ident/ident_fields.h"
#include "inputkit/ident/ident_text.h"
#include "ui/controls/image_list.h"
#include "ui/controls/tool_tip.h"

namespace inputkit {

using IdentSink = Sink<DIID_ISurveyObjectIdentEvents>;

class SurveyObjectIdent final : public FormControl<SurveyObjectIdent, ISurveyObjectIdent, IdentSink>,
                                private IdentText::Owner {
 public:
  static constexpr CLSID kClsid = CLSID_SurveyObjectIdent;
  static constexpr int32_t kFontProperty = common::DISPID_FONT;
  static constexpr int32_t kBorderProperty = DISPID_ISurveyObjectIdent_BorderStyle;
  static constexpr int32_t kAppearanceProperty = common::DISPID_APPEARANCE;
  static std::span<const common::ControlProperty<ISurveyObjectIdent>> Properties();
  static std::span<const int32_t> StoredProperties();
  ~SurveyObjectIdent() override;

  // ---- look
  HRESULT put_Locked(VARIANT_BOOL on) override;
  HRESULT get_Locked(VARIANT_BOOL* on) override { return Get(locked_, on); }
  HRESULT put_ReadOnly(VARIANT_BOOL on) override { return put_Locked(on); }
  HRESULT get_ReadOnly(VARIANT_BOOL* on) override { return Get(locked_, on); }
  HRESULT put_TabNavigation(VARIANT_BOOL on) override;
  HRESULT get_TabNavigation(VARIANT_BOOL* on) override { return Get(tabNavigation_, on); }
  HRESULT put_VisibleListItems(int32_t count) override;
  HRESULT get_VisibleListItems(int32_t* count) override { return Get(visibleListItems_, count); }
  HRESULT put_MaxListItems(int32_t count) override;
  HRESULT get_MaxListItems(int32_t* count) override { return Get(maxListItems_, count); }
  HRESULT put_ControlStyle(ControlStyleSettings style) override;
  HRESULT get_ControlStyle(ControlStyleSettings* style) override { return Get(controlStyle_, style); }
  HRESULT put_SeparatorStyle(SeparatorStyleSettings style) override;
  HRESULT get_SeparatorStyle(SeparatorStyleSettings* style) override { return Get(separatorStyle_, style); }
  HRESULT put_SeparatorText(BSTR text) override;
  HRESULT get_SeparatorText(BSTR* text) override { return com::CopyText(separatorText_, text); }
  HRESULT put_SyntaxColoring(VARIANT_BOOL on) override;
  HRESULT get_SyntaxColoring(VARIANT_BOOL* on) override { return Get(syntaxColoring_, on); }
  HRESULT put_LockedColor(uint32_t color) override;
  HRESULT get_LockedColor(uint32_t* color) override { return Get(lockedColor_, color); }
  HRESULT put_ErrorColor(uint32_t color) override;
  HRESULT get_ErrorColor(uint32_t* color) override { return Get(errorColor_, color); }
  HRESULT put_ToolTip(VARIANT_BOOL on) override;
  HRESULT get_ToolTip(VARIANT_BOOL* on) override { return Get(toolTip_, on); }
  HRESULT put_ObjectFeedback(VARIANT_BOOL on) override;
  HRESULT get_ObjectFeedback(VARIANT_BOOL* on) override { return Get(feedback_, on); }
  HRESULT put_IdentMethod(IdentMethodSettings method) override;
  HRESULT get_IdentMethod(IdentMethodSettings* method) override { return Get(imExact, method); }
  HRESULT put_AutoExpandField(VARIANT_BOOL on) override;
  HRESULT get_AutoExpandField(VARIANT_BOOL* on) override { return Get(autoExpand_, on); }
  HRESULT put_MiniBrowser(VARIANT_BOOL on) override;
  HRESULT get_MiniBrowser(VARIANT_BOOL* on) override { return Get(miniBrowser_, on); }

  // ---- what is named
  HRESULT InitByClass(ISurveyClass* Class) override;
  HRESULT InitByObject(ISurveyObject* Object) override;
  HRESULT Clear() override;
  HRESULT RefreshText() override;
  HRESULT AddClass(ISurveyClass* Class, int32_t FieldCount, VARIANT_BOOL UseAliasName,
                   FieldStyleSettings Style) override;
  HRESULT SetFieldDef(ISurveyClass* Class, int32_t FieldIdx, FieldTypeSettings FieldType,
                      int32_t CustomFieldIdx, IValueDomain* Domain, FieldStyleSettings Style) override;
  HRESULT GetSelectedClass(ISurveyClass** Class, int32_t* FieldCount) override;
  HRESULT GetFieldDef(int32_t FieldIdx, FieldTypeSettings* FieldType, int32_t* CustomFieldIdx,
                      IValueDomain** Domain) override;
  HRESULT put_FieldData(int32_t FieldIdx, VARIANT FieldData) override;
  HRESULT get_FieldData(int32_t FieldIdx, VARIANT* FieldData) override;
  HRESULT get_FieldText(int32_t FieldIdx, BSTR* FieldText) override;
  HRESULT get_FieldTextValid(int32_t FieldIdx, VARIANT_BOOL* FieldTextValid) override;
  HRESULT get_IdentState(IdentStateSettings* IdentState) override;
  HRESULT get_IdentObject(ISurveyObject** IdentObject) override;
  HRESULT get_IdentObjectID(int32_t* IdentObjectID) override;
  HRESULT get_Text(VARIANT_BOOL IncludeHiddenFields, BSTR* Text) override;

  HRESULT TranslateAccelerator(const ui::Msg* msg) override;

 private:
  bool IsField(int32_t index) const { return index >= 0 && index < std::ssize(fields_.values()); }
  int32_t Identify() const { return feedback_ ? found_ : fields_.FindObject(); }
  IdentStateSettings State(int32_t found) const;
  HRESULT ShowObject(ISurveyObject* object);
  void Refresh(bool identify);
  void ReturnCaret();

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void EnabledChanged() override;
  void AppearanceChanged() override;
  void FontChanged() override;
  bool CreateParts();
  void PlaceParts();
  void PaintMark();
  std::u16string MarkTip() const;
  std::u16string FieldTip(int field) const;
  std::u16string Separator() const;
  void ShowText();
  ui::TextColors ColorsOf(int field) const;

  IdentLine Line() const override;
  bool MayEdit(int field) const override;
  int EntryField() const override;
  void Edit(EditKey key, char16_t character) override;
  void FocusChanged(bool gained, ui::HWND other) override;
  void Hover(int field) override;

  bool Browse() override;
  void CloseList();
  void TakeListed(ISurveyObject* object);
  bool IsListOpen() const { return browser_ && browser_->hwnd(); }

  IdentFields fields_;
  int32_t found_ = -1;  // the object's ID, kept while `feedback_` is on
  IdentText text_{*this};
  std::unique_ptr<BrowseButton> button_;
  std::unique_ptr<BrowseWindow> browser_;
  ui::ToolTip tip_;
  ui::HIMAGELIST marks_ = 0;
  ui::HFONT cellFont_ = 0;  // of the grid that the control edits a cell of
  int hovered_ = kNoField;
  bool focused_ = false;
  int left_ = kNoField;  // the field that the caret was in when the line was cleared

  bool locked_ = false;
  bool tabNavigation_ = true;
  bool syntaxColoring_ = true;
  bool toolTip_ = true;
  bool feedback_ = true;
  bool autoExpand_ = true;
  bool miniBrowser_ = false;
  int32_t visibleListItems_ = 10;
  int32_t maxListItems_ = -1;
  ControlStyleSettings controlStyle_ = csDropDown;
  SeparatorStyleSettings separatorStyle_ = ssTick;
  std::u16string separatorText_;
  uint32_t lockedColor_ = ui::GetSysColor(ui::COLOR_GRAYTEXT);
  uint32_t errorColor_ = ui::Rgb(255, 0, 0);
};

}  // namespace inputkit
