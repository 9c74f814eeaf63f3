/*
 * Implements two map tools on top of the editor. MapToolCommand looks up the editor's current map
 * tool on each call: pointer, key, cursor and context menu calls go through Tool, which yields
 * nothing while the explorer covers the form, whereas enabling, redrawing and the pointer's
 * leaving use Active. A forwarded call that finds no tool answers S_OK. SelectTool keeps no state
 * and does its work when the button is released, from the document's current location to the
 * object shown in the editor.
 */
#include "survey_editor/commands/map_tools.h"

#include "common/objects/survey_fields.h"
#include "idl/host_clone.h"
#include "idl/host_geometry.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {
namespace {

constexpr common::CommandTexts kMapTool = {.name = u"SurveyEditor_MapTool",
                                           .caption = IDS_MAP_TOOL,
                                           .tooltip = IDS_MAP_TOOL_TIP,
                                           .message = IDS_MAP_TOOL_TIP,
                                           .category = IDS_COMMANDS,
                                           .helpFile = 0,
                                           .helpContext = 0,
                                           .bitmap = IDB_MAP_TOOL};
constexpr common::CommandTexts kSelectTool = {.name = u"SurveyEditor_SelectTool",
                                              .caption = IDS_SELECT_TOOL,
                                              .tooltip = IDS_SELECT_TOOL_TIP,
                                              .message = IDS_SELECT_TOOL_TIP,
                                              .category = IDS_COMMANDS,
                                              .helpFile = 0,
                                              .helpContext = 0,
                                              .bitmap = IDB_SELECT};

// Tools needn't have an answer to everything.
HRESULT Lenient(HRESULT result) { return result == E_NOTIMPL ? S_OK : result; }

}  // namespace

// ---- the active object's tool

MapToolCommand::MapToolCommand() : EditorCommand(kMapTool) {}

com::Ref<IMapTool> MapToolCommand::Active() const { return editor() ? editor()->tools().map() : nullptr; }

com::Ref<IMapTool> MapToolCommand::Tool() const {
  return editor() && editor()->explorer().coversForm() ? nullptr : Active();
}

HRESULT MapToolCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  // Asks Active and not Tool, so the command stays enabled while the form is covered, although
  // clicks then go nowhere.
  return com::Answer(static_cast<bool>(Active()), Enabled);
}

HRESULT MapToolCommand::OnClick() {
  if (!editor()) return E_UNEXPECTED;
  editor()->tools().SetMapActive(true);
  return S_OK;
}

HRESULT MapToolCommand::Deactivate(VARIANT_BOOL* Complete) {
  // Checked before anything changes, so a call that fails for a null pointer leaves the map tool
  // active.
  if (!Complete) return E_POINTER;
  if (editor()) editor()->tools().SetMapActive(false);
  return com::Answer(true, Complete);
}

HRESULT MapToolCommand::get_Cursor(uint32_t* Cursor) {
  if (!Cursor) return E_POINTER;
  *Cursor = 0;
  // The cursor was set to 0 above because a missing tool, or one that answers E_NOTIMPL, still
  // ends in S_OK, and the caller then reads the value.
  const auto tool = Tool();
  return tool ? Lenient(tool->get_Cursor(Cursor)) : S_OK;
}
HRESULT MapToolCommand::OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) {
  const auto tool = Tool();
  return tool ? Lenient(tool->OnMouseDown(Button, Shift, X, Y)) : S_OK;
}
HRESULT MapToolCommand::OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) {
  const auto tool = Tool();
  return tool ? Lenient(tool->OnMouseMove(Button, Shift, X, Y)) : S_OK;
}
HRESULT MapToolCommand::OnMouseLeave() {
  // Active and not Tool, so a tool whose form was covered in the meantime still learns that the
  // pointer has left. A tool without IHostPointerTool is passed over.
  const auto tool = Active().As<IHostPointerTool>();
  return tool ? tool->OnMouseLeave() : S_OK;
}
HRESULT MapToolCommand::OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) {
  const auto tool = Tool();
  return tool ? Lenient(tool->OnMouseUp(Button, Shift, X, Y)) : S_OK;
}
HRESULT MapToolCommand::OnDblClick() {
  const auto tool = Tool();
  return tool ? Lenient(tool->OnDblClick()) : S_OK;
}
HRESULT MapToolCommand::OnKeyDown(int32_t KeyCode, int32_t Shift) {
  const auto tool = Tool();
  return tool ? Lenient(tool->OnKeyDown(KeyCode, Shift)) : S_OK;
}
HRESULT MapToolCommand::OnKeyUp(int32_t KeyCode, int32_t Shift) {
  const auto tool = Tool();
  return tool ? Lenient(tool->OnKeyUp(KeyCode, Shift)) : S_OK;
}
HRESULT MapToolCommand::OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) {
  if (!Handled) return E_POINTER;
  *Handled = VARIANT_FALSE;
  const auto tool = Tool();
  return tool ? Lenient(tool->OnContextMenu(X, Y, Handled)) : S_OK;
}
HRESULT MapToolCommand::Refresh(uint32_t hDC) {
  // Drawing goes on while the form is covered; only input is held back.
  const auto tool = Active();
  return tool ? Lenient(tool->Refresh(hDC)) : S_OK;
}

// ---- selecting

SelectTool::SelectTool() : EditorCommand(kSelectTool) {}

HRESULT SelectTool::get_Cursor(uint32_t* Cursor) {
  if (!Cursor) return E_POINTER;
  *Cursor = ui::LoadSystemCursor(ui::IDC_ARROW);
  return S_OK;
}

// Acts on button 1 alone and ignores the coordinates passed in: the place comes from the
// document's current location. Snapping there yields the object hit, and its class supplies the
// display name for Show. A click that hits no survey object is a success without effect.
HRESULT SelectTool::OnMouseUp(int32_t Button, int32_t /*Shift*/, int32_t /*X*/, int32_t /*Y*/) {
  if (Button != 1 || !editor() || !editor()->host().document()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> location;
    com::Ref<IHostClone> copy;
    com::Ref<IUnknown> hit;
    com::Ref<ISurveyClass> surveyClass;
    com::String name;
    VARIANT_BOOL snapped = VARIANT_FALSE;
    RETURN_IF_FAILED(editor()->host().document()->get_CurrentLocation(location.Out()));
    const auto original = location.As<IHostClone>();
    if (!original) return S_OK;
    // Snapping gets a copy, so whatever it does to the point leaves the document's current
    // location as it was.
    RETURN_IF_FAILED(original->Clone(copy.Out()));
    RETURN_IF_FAILED(editor()->snapping().SnapObject(copy.As<IHostPoint>(), hit.Out(), nullptr, &snapped));
    const auto object = hit.As<ISurveyObject>();
    if (!object) return S_OK;
    RETURN_IF_FAILED(object->get_SurveyClass(surveyClass.Out()));
    if (surveyClass) common::GetSurveyClassDisplayName(surveyClass, &name);
    // Asked last, so a click without a hit does not disturb the open form. A refusal counts as
    // success, and the form stays.
    return editor()->MayLeaveForm() ? editor()->Show(name, object) : S_OK;
  });
}

}  // namespace survey_editor
