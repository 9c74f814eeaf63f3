/*
 * Shows the parameters of a section in a property grid and writes edited values back into their
 * nodes. Connect has to come first: it makes the adapter, which then asks this object for texts
 * and editors by row. Show adds one row for each parameter, so the index of a row is the place in
 * `parameters_`. An edit goes from StartInPlaceOp, which notes the control and the row, through
 * UpdateValue, which stores the value, to StopInPlaceOp, which forgets both.
 */
#include "reporter/style_grid.h"

#include <algorithm>

#include "com/answer.h"
#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "os/resources.h"
#include "reporter/resource_ids.h"
#include "ui/drawing/text.h"

namespace reporter {
namespace {

// The words are codes and texts alike, so that a stored value finds its entry.
HRESULT CreateList(const std::vector<std::u16string>& words, int32_t height, com::Ref<IGridCellEdit>* edit) {
  // The caller's reference is set only at the end, so a list that fails halfway is never handed
  // out.
  com::Ref<IGridCellEditComboBox> list;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditComboBox, &list));
  for (const std::u16string& word : words)
    RETURN_IF_FAILED(list->Add(com::Variant(word), com::String(word).get()));
  RETURN_IF_FAILED(list->put_DomainFixed(VARIANT_TRUE));
  RETURN_IF_FAILED(list->put_ListHeight(height));
  *edit = list;
  return S_OK;
}

HRESULT CreateFileEditor(com::Ref<IGridCellEdit>* edit) {
  com::Ref<IGridCellEditFileDialog> file;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditFileDialog, &file));
  const std::u16string description = os::Text(IDS_HTML_FILES) + u" (*.htm)";
  RETURN_IF_FAILED(file->AddFileFilter(com::String(description).get(), com::String(u"*.htm").get()));
  RETURN_IF_FAILED(file->put_DefaultExtension(com::String(u"htm").get()));
  RETURN_IF_FAILED(file->put_DialogType(VARIANT_TRUE));
  *edit = file;
  return S_OK;
}

// Picks the editor by the type from ParameterType. For plain strings and integers that is the
// parameter's own name, which is how "Font-Family" and "Font-Size" get their lists. What matches
// nothing gets an edit box.
HRESULT CreateEditor(const StylesFile& styles, const xml::Node& parameter, com::Ref<IGridCellEdit>* edit) {
  const std::u16string type = ParameterType(styles, parameter);
  if (type == u"uri") return CreateFileEditor(edit);
  if (type == u"enumeration") {
    const std::vector<std::u16string> words = styles.ValueType(parameter).words;
    // The list is as high as it has words, so all are seen at once; the longer lists below show
    // 10.
    return CreateList(words, static_cast<int32_t>(words.size()), edit);
  }
  if (type == u"Font-Family") {
    std::vector<std::u16string> families = ui::FontFamilies();
    // Sorting is also needed for the next step, as std::unique removes only equal neighbours.
    std::sort(families.begin(), families.end());
    families.erase(std::unique(families.begin(), families.end()), families.end());
    return CreateList(families, 10, edit);
  }
  if (type == u"Font-Size") {
    static const std::vector<std::u16string> sizes = {u"8",  u"9",  u"10", u"11", u"12", u"14", u"16", u"18",
                                                      u"20", u"22", u"24", u"26", u"28", u"36", u"48", u"72"};
    return CreateList(sizes, 10, edit);
  }
  com::Ref<IGridCellEditBasic> basic;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditBasic, &basic));
  RETURN_IF_FAILED(basic->put_CtlType(type == u"Color" ? ipSheetboxColor : ipEditBox));
  *edit = basic;
  return S_OK;
}

}  // namespace

HRESULT StyleGrid::Connect(com::Ref<IUltraGrid> grid, int width, std::function<void()> onFocus) {
  grid_ = std::move(grid);
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyGridAdapter, &adapter_));
  // From here on the adapter can call the methods of IPropertyGridEvents on this object.
  RETURN_IF_FAILED(adapter_->Advise(grid_, this));
  const auto caption = [](int text) { return com::String(os::Text(text)); };
  adapter_->put_LeftColumnWidth(width / 2);
  adapter_->put_LeftColumnCaption(caption(IDS_PROPERTY).get());
  adapter_->put_RightColumnWidth(width / 2);
  adapter_->put_RightColumnCaption(caption(IDS_VALUE).get());
  return events_.Connect(
      grid_, [onFocus = std::move(onFocus)](int32_t event, const com::Arguments& arguments, VARIANT*) {
        if (event == DISPID_IUltraGridEvents_EnterFocus) onFocus();
        if (event == DISPID_IUltraGridEvents_BeforeChangeCellFocus) common::KeepFocusOnValues(arguments);
      });
}

// Afterwards Show and Clear can still be called: they find no adapter or grid and leave no
// parameters behind.
void StyleGrid::Disconnect() {
  events_.Disconnect();
  if (adapter_) adapter_->Unadvise();
  adapter_.Reset();
  grid_.Reset();
  parameters_.clear();
}

void StyleGrid::Clear() {
  parameters_.clear();
  if (grid_) grid_->Clear();
}

void StyleGrid::Show(const StylesFile& file, const xml::Node& section) {
  // The old parameters go even if there is no adapter, so no row can lead to a node of the section
  // shown before.
  Clear();
  if (!adapter_) return;
  file_ = file;
  parameters_ = section.ChildrenWith(u"Value");
  for (const xml::Node& parameter : parameters_) {
    const std::u16string text =
        Text(parameter, u"Text");  // each needs a row, or the wrong one would be edited
    int32_t index = 0;
    // The index that comes back isn't used: rows are added in the order of `parameters_`, starting
    // from an empty grid.
    adapter_->AddProperty(com::String(text.empty() ? parameter.Name() : text).get(), VARIANT_FALSE, &index);
  }
  grid_->Refresh();
}

// Null for an index outside the list, also for the -1 that stands for no edit. The callbacks rely
// on this instead of checking the row themselves.
const xml::Node* StyleGrid::Parameter(int32_t index) const {
  return index >= 0 && index < std::ssize(parameters_) ? &parameters_[index] : nullptr;
}

com::Variant StyleGrid::ValueOf(const xml::Node& parameter) const {
  const std::u16string value = Text(parameter, u"Value");
  if (ParameterType(file_, parameter) == u"Color") {
    // "#FF0000" becomes 255, with red in the lowest byte. A colour that can't be parsed stays as
    // text.
    if (const auto color = ParseColor(value)) return com::Variant(static_cast<int32_t>(*color));
  }
  return com::Variant(value);
}

HRESULT StyleGrid::get_RightColumnText(int32_t Index, BSTR* RightColumnText) {
  if (!RightColumnText) return E_POINTER;
  *RightColumnText = nullptr;
  const xml::Node* parameter = Parameter(Index);
  if (!parameter) return S_OK;
  com::Variant value = ValueOf(*parameter);
  // A colour is a number here, so its text is decimal: "255" for "#FF0000". The invariant wording
  // keeps the texts independent of the user's regional settings.
  RETURN_IF_FAILED(value.ChangeType(VT_BSTR, 0, com::Wording::kInvariant));
  return com::CopyText(value.Text(), RightColumnText);
}

HRESULT StyleGrid::get_RightColumnTextValid(int32_t, VARIANT_BOOL* RightColumnTextValid) {
  return com::Answer(VARIANT_TRUE, RightColumnTextValid);
}

HRESULT StyleGrid::get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) {
  if (!EditInfo) return E_POINTER;
  *EditInfo = nullptr;
  const xml::Node* parameter = Parameter(Index);
  // An unknown row is no error: it gets no editor.
  if (!parameter) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IGridCellEdit> edit;
    RETURN_IF_FAILED(CreateEditor(file_, *parameter, &edit));
    return edit.CopyTo(EditInfo);
  });
}

HRESULT StyleGrid::StartInPlaceOp(int32_t Index, IDispatch* Control) {
  editor_ = Control;
  // UpdateValue isn't told the row, so it has to be kept from here until the edit ends.
  edited_ = Index;
  const xml::Node* parameter = Parameter(Index);
  if (!parameter) return S_OK;
  const com::Variant value = ValueOf(*parameter);
  if (const auto box = editor_.As<IBuiltInEditBox>()) {
    box->put_Value(value);
  } else if (const auto list = editor_.As<IBuiltInComboBox>()) {
    list->put_Value(value);
  }
  return S_OK;
}

// Writes the value of the control into the parameter's node. `Valid` stays false if there is no
// such row or if the value can't become text; the result is S_OK even then.
HRESULT StyleGrid::UpdateValue(VARIANT_BOOL* Valid) {
  if (!Valid) return E_POINTER;
  *Valid = VARIANT_FALSE;
  com::Variant value;
  const xml::Node* parameter = Parameter(edited_);
  if (const auto box = editor_.As<IBuiltInEditBox>()) {
    box->get_Value(value.Out());
  } else if (const auto list = editor_.As<IBuiltInComboBox>()) {
    list->get_Value(value.Out());
  }
  if (!parameter) return S_OK;
  // The way back from ValueOf: 255 becomes "#FF0000" again. A value that isn't a number skips this
  // and is stored as the text it is.
  if (ParameterType(file_, *parameter) == u"Color" && SUCCEEDED(value.ChangeType(VT_I4)))
    value = com::Variant(FormatColor(static_cast<uint32_t>(value.lVal)));
  if (FAILED(value.ChangeType(VT_BSTR))) return S_OK;
  parameter->SetAttribute(u"Value", value.Text());
  *Valid = VARIANT_TRUE;
  return S_OK;
}

// Accepts each intermediate state; the value is converted and stored only in UpdateValue.
HRESULT StyleGrid::InPlaceEditValueChanged(VARIANT_BOOL* Valid) { return com::Answer(VARIANT_TRUE, Valid); }

HRESULT StyleGrid::StopInPlaceOp() {
  editor_.Reset();
  // No parameter has this index, so a late UpdateValue changes nothing.
  edited_ = -1;
  return S_OK;
}

HRESULT StyleGrid::IsAutoEditChar(int32_t, VARIANT_BOOL* IsAutoEditChar) {
  return com::Answer(VARIANT_TRUE, IsAutoEditChar);
}

}  // namespace reporter
