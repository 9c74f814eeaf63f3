// The look of the identification control.
#include "inputkit/ident/survey_object_ident.h"

namespace inputkit {

namespace {

// For properties that need no work at once because their value is read when it is next used:
// tabNavigation_ at the next Tab, visibleListItems_ when the list is opened.
constexpr auto kNothing = [] {};

}  // namespace

HRESULT SurveyObjectIdent::put_Locked(VARIANT_BOOL on) {
  // EnabledChanged reads locked_ itself: it closes an open list, writes the text in other colours
  // and repaints the button.
  return Set(DISPID_ISurveyObjectIdent_Locked, &locked_, on != VARIANT_FALSE, [&] { EnabledChanged(); });
}
HRESULT SurveyObjectIdent::put_TabNavigation(VARIANT_BOOL on) {
  return Set(DISPID_ISurveyObjectIdent_TabNavigation, &tabNavigation_, on != VARIANT_FALSE, kNothing);
}
HRESULT SurveyObjectIdent::put_VisibleListItems(int32_t count) {
  // Both ends are allowed: 1 and 30 pass, 0 and 31 are refused and the former count stays.
  if (count < 1 || count > 30) return E_INVALIDARG;
  return Set(DISPID_ISurveyObjectIdent_VisibleListItems, &visibleListItems_, count, kNothing);
}
HRESULT SurveyObjectIdent::put_MaxListItems(int32_t count) {
  if (count < -1) return E_INVALIDARG;
  return Set(DISPID_ISurveyObjectIdent_MaxListItems, &maxListItems_, count, kNothing);
}
HRESULT SurveyObjectIdent::put_ControlStyle(ControlStyleSettings style) {
  return Set(DISPID_ISurveyObjectIdent_ControlStyle, &controlStyle_, style, kNothing);
}
HRESULT SurveyObjectIdent::put_SeparatorStyle(SeparatorStyleSettings style) {
  // The style settles what Separator returns and whether ticks are drawn. A longer or shorter
  // separator moves the fields behind it, so the whole line is written anew.
  return Set(DISPID_ISurveyObjectIdent_SeparatorStyle, &separatorStyle_, style, [&] { ShowText(); });
}
HRESULT SurveyObjectIdent::put_SeparatorText(BSTR text) {
  // Stored whatever the style, though Separator uses it only with ssText; with another style the
  // line is written with the same characters as before.
  return Set(DISPID_ISurveyObjectIdent_SeparatorText, &separatorText_, std::u16string(com::View(text)),
             [&] { ShowText(); });
}
HRESULT SurveyObjectIdent::put_SyntaxColoring(VARIANT_BOOL on) {
  // Colours go with each piece of text as it is appended, so the line has to be written again to
  // change them.
  return Set(DISPID_ISurveyObjectIdent_SyntaxColoring, &syntaxColoring_, on != VARIANT_FALSE,
             [&] { ShowText(); });
}
HRESULT SurveyObjectIdent::put_LockedColor(uint32_t color) {
  return Set(DISPID_ISurveyObjectIdent_LockedColor, &lockedColor_, color, kNothing);
}
HRESULT SurveyObjectIdent::put_ErrorColor(uint32_t color) {
  return Set(DISPID_ISurveyObjectIdent_ErrorColor, &errorColor_, color, [&] { ShowText(); });
}
HRESULT SurveyObjectIdent::put_ToolTip(VARIANT_BOOL on) {
  // Activate is given toolTip_, not `on`: the step counts on the new value being stored by then.
  return Set(DISPID_ISurveyObjectIdent_ToolTip, &toolTip_, on != VARIANT_FALSE,
             [&] { tip_.Activate(toolTip_); });
}
HRESULT SurveyObjectIdent::put_ObjectFeedback(VARIANT_BOOL on) {
  return Set(DISPID_ISurveyObjectIdent_ObjectFeedback, &feedback_, on != VARIANT_FALSE, [&] {
    // Turned on, it has to search for what the line names already; turned off, found_ goes back to
    // -1. PlaceParts then makes or takes the room for the mark.
    found_ = feedback_ ? fields_.FindObject() : -1;
    PlaceParts();
  });
}
HRESULT SurveyObjectIdent::put_IdentMethod(IdentMethodSettings method) {
  // Nothing is stored, since imExact is the one method accepted; any other is refused.
  return method == imExact ? S_OK : E_INVALIDARG;
}
HRESULT SurveyObjectIdent::put_AutoExpandField(VARIANT_BOOL on) {
  return Set(DISPID_ISurveyObjectIdent_AutoExpandField, &autoExpand_, on != VARIANT_FALSE, kNothing);
}
HRESULT SurveyObjectIdent::put_MiniBrowser(VARIANT_BOOL on) {
  return Set(DISPID_ISurveyObjectIdent_MiniBrowser, &miniBrowser_, on != VARIANT_FALSE, [&] {
    // The list goes first, while its button is still there; PlaceParts then removes or creates the
    // button and gives the text the rest of the width.
    CloseList();
    PlaceParts();
  });
}

// ---- by number

namespace {

using I = ISurveyObjectIdent;
// Ties each number to its setter and getter. kStored is made from the same table, so a new entry
// here reaches both lists below.
constexpr common::ControlProperty<I> kProperties[] = {
    common::DescribeProperty<&I::put_TabStop, &I::get_TabStop>(common::DISPID_TABSTOP),
    common::DescribeProperty<&I::put_Enabled, &I::get_Enabled>(common::DISPID_ENABLED),
    common::DescribeProperty<&I::put_Appearance, &I::get_Appearance>(common::DISPID_APPEARANCE),
    common::DescribeFont<I>(common::DISPID_FONT),
    common::DescribeProperty<&I::put_SyntaxColoring, &I::get_SyntaxColoring>(
        DISPID_ISurveyObjectIdent_SyntaxColoring),
    common::DescribeProperty<&I::put_LockedColor, &I::get_LockedColor>(DISPID_ISurveyObjectIdent_LockedColor),
    common::DescribeProperty<&I::put_ErrorColor, &I::get_ErrorColor>(DISPID_ISurveyObjectIdent_ErrorColor),
    common::DescribeProperty<&I::put_Locked, &I::get_Locked>(DISPID_ISurveyObjectIdent_Locked),
    common::DescribeProperty<&I::put_BorderStyle, &I::get_BorderStyle>(DISPID_ISurveyObjectIdent_BorderStyle),
    common::DescribeProperty<&I::put_ControlStyle, &I::get_ControlStyle>(
        DISPID_ISurveyObjectIdent_ControlStyle),
    common::DescribeProperty<&I::put_MaxListItems, &I::get_MaxListItems>(
        DISPID_ISurveyObjectIdent_MaxListItems),
    common::DescribeProperty<&I::put_VisibleListItems, &I::get_VisibleListItems>(
        DISPID_ISurveyObjectIdent_VisibleListItems),
    common::DescribeProperty<&I::put_TabNavigation, &I::get_TabNavigation>(
        DISPID_ISurveyObjectIdent_TabNavigation),
    common::DescribeProperty<&I::put_SeparatorStyle, &I::get_SeparatorStyle>(
        DISPID_ISurveyObjectIdent_SeparatorStyle),
    common::DescribeProperty<&I::put_SeparatorText, &I::get_SeparatorText>(
        DISPID_ISurveyObjectIdent_SeparatorText),
    common::DescribeProperty<&I::put_ToolTip, &I::get_ToolTip>(DISPID_ISurveyObjectIdent_ToolTip),
    common::DescribeProperty<&I::put_ObjectFeedback, &I::get_ObjectFeedback>(
        DISPID_ISurveyObjectIdent_ObjectFeedback),
    common::DescribeProperty<&I::put_IdentMethod, &I::get_IdentMethod>(DISPID_ISurveyObjectIdent_IdentMethod),
    common::DescribeProperty<&I::put_AutoExpandField, &I::get_AutoExpandField>(
        DISPID_ISurveyObjectIdent_AutoExpandField),
    common::DescribeProperty<&I::put_MiniBrowser, &I::get_MiniBrowser>(DISPID_ISurveyObjectIdent_MiniBrowser),
    common::DescribeProperty<&I::put_ReadOnly, &I::get_ReadOnly>(DISPID_ISurveyObjectIdent_ReadOnly),
};

// Static, like the table: the spans returned below point into them and outlive the control that
// hands them out.
constexpr auto kStored = common::AllNumbers(kProperties);

}  // namespace

std::span<const common::ControlProperty<ISurveyObjectIdent>> SurveyObjectIdent::Properties() {
  return kProperties;
}
std::span<const int32_t> SurveyObjectIdent::StoredProperties() { return kStored; }

}  // namespace inputkit
