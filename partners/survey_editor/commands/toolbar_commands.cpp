/*
 * Answers the host's questions about four toolbar buttons and carries out their clicks. Checked
 * and enabled states are not kept here but asked of editor() at each call; without an editor these
 * getters answer false and the clicks give E_UNEXPECTED. NewObjectCommand stands for several
 * entries at once: put_SubType chooses an index, and caption, bitmap, enabled state and click then
 * work on the tool that Tool() finds there.
 */
#include "survey_editor/commands/toolbar_commands.h"

#include <algorithm>

#include "com/module.h"
#include "common/categories.h"
#include "common/commands/command_bars.h"
#include "common/values/spatial_units.h"
#include "idl/sheetbox.h"
#include "survey_editor/commands/command_ids.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {
namespace {

// One resource serves as both tooltip and message, so a change to it shows in both.
constexpr common::CommandTexts Texts(const char16_t* name, int caption, int tip, int bitmap) {
  return {.name = name,
          .caption = caption,
          .tooltip = tip,
          .message = tip,
          .category = IDS_COMMANDS,
          .helpFile = 0,
          .helpContext = 0,
          .bitmap = bitmap};
}

constexpr common::CommandTexts kExplorer =
    Texts(u"SurveyEditor_Explorer", IDS_EXPLORER, IDS_EXPLORER_TIP, IDB_EXPLORER);
constexpr common::CommandTexts kFeatures =
    Texts(u"SurveyEditor_CreateFeatures", IDS_CREATE_FEATURES, IDS_CREATE_FEATURES_TIP, IDB_FEATURES);
constexpr common::CommandTexts kOptions =
    Texts(u"SurveyEditor_Options", IDS_OPTIONS, IDS_OPTIONS_TIP, IDB_OPTIONS);
// No bitmap here, since get_Bitmap asks the chosen tool for its own.
constexpr common::CommandTexts kNewObject =
    Texts(u"SurveyEditor_NewObject", IDS_NEW_OBJECT, IDS_NEW_OBJECT_TIP, 0);

}  // namespace

// ---- explorer

ExplorerCommand::ExplorerCommand() : EditorCommand(kExplorer) {}

HRESULT ExplorerCommand::get_Checked(VARIANT_BOOL* Checked) {
  return com::Answer(editor() && editor()->explorer().window(), Checked);
}

// The button is a switch: whether the explorer has a window decides between opening and closing.
// An open form may object to being closed; then the explorer stays, and the click still counts as
// handled.
HRESULT ExplorerCommand::OnClick() {
  if (!editor()) return E_UNEXPECTED;
  Explorer& explorer = editor()->explorer();
  if (!explorer.window()) return explorer.Open();
  return editor()->MayLeaveForm() ? explorer.Close() : S_OK;
}

// ---- features

FeaturesCommand::FeaturesCommand() : EditorCommand(kFeatures) {}

HRESULT FeaturesCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  VARIANT_BOOL can = VARIANT_FALSE;
  ISurveyEditorTool* const tool = editor() ? editor()->tools().active() : nullptr;
  // A tool whose CanCreateFeature fails counts as one that can't, just like having no active tool.
  return com::Answer(tool && SUCCEEDED(tool->CanCreateFeature(&can)) && can, Enabled);
}

HRESULT FeaturesCommand::get_Checked(VARIANT_BOOL* Checked) {
  return com::Answer(editor() && editor()->tools().createsFeatures(), Checked);
}

HRESULT FeaturesCommand::OnClick() {
  if (!editor()) return E_UNEXPECTED;
  editor()->tools().SetCreateFeatures(!editor()->tools().createsFeatures());
  return S_OK;
}

// ---- options

OptionsCommand::OptionsCommand() : EditorCommand(kOptions) {}

HRESULT OptionsCommand::OnClick() {
  if (!editor()) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IPropertyDlg> dialog;
    int32_t window = 0;
    VARIANT_BOOL ok = VARIANT_FALSE;
    // Without the dialog, the editor as its object or the units page there is nothing to show, so
    // a failure up to here ends the command. The pages of the category that follow are extras, and
    // one that fails is passed over.
    RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &dialog));
    RETURN_IF_FAILED(dialog->AddObject(editor()->Unknown()));
    RETURN_IF_FAILED(dialog->AppendPage(CLSID_SurveyEditorUOMFormatsPP, VARIANT_FALSE));
    common::CategoryEnumerator pages(CATID_SurveyEditorPages);
    for (CLSID clsid; pages.Next(&clsid);)
      dialog->AppendPage(clsid, VARIANT_FALSE);  // those that can be made
    // Without an application the dialog gets 0 as its owner window.
    if (editor()->host().application()) editor()->host().application()->get_hWnd(&window);
    const com::String title(os::Text(IDS_OPTIONS_TITLE));
    return dialog->DoModal(voskSurveyPropertyDlgTabbed, window, title.get(), voskSurveyDlgStartupCenterOwner,
                           0, 0, &ok);
  });
}

// ---- new objects

NewObjectCommand::NewObjectCommand() : EditorCommand(kNewObject) {}

// The range is checked at each use, because put_SubType takes any number and the list of tools is
// asked anew. With three tools, 0 to 2 give a tool; -1 and 3 give null.
com::Ref<ISurveyEditorTool> NewObjectCommand::Tool() const {
  if (!editor() || index_ < 0 || index_ >= std::ssize(editor()->tools().tools())) return nullptr;
  return editor()->tools().tools()[index_];
}

HRESULT NewObjectCommand::put_SubType(int32_t SubType) {
  index_ = SubType;
  return S_OK;
}

// One entry for each tool of the editor, also for those that can't create anything now:
// get_Enabled greys them.
HRESULT NewObjectCommand::get_SubTypeCount(int32_t* Count) {
  if (!Count) return E_POINTER;
  *Count = editor() ? static_cast<int32_t>(editor()->tools().tools().size()) : 0;
  return S_OK;
}

HRESULT NewObjectCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  VARIANT_BOOL can = VARIANT_FALSE;
  const com::Ref<ISurveyEditorTool> tool = Tool();
  return com::Answer(tool && SUCCEEDED(tool->CanCreateNewObject(&can)) && can, Enabled);
}

// Packages may use one name for different objects, such as both kinds of traverses: these also tell their
// group.
HRESULT NewObjectCommand::get_Caption(BSTR* Caption) {
  const com::Ref<ISurveyEditorTool> tool = Tool();
  // Without a tool there is no object name, so the command's own caption has to do.
  if (!tool) return EditorCommand::get_Caption(Caption);
  return com::Guard([&]() -> HRESULT {
    const auto nameOf = [](ISurveyEditorTool* one) {
      com::String name;
      one->get_ObjectName(name.Out());
      return name.str();
    };
    const std::u16string name = nameOf(tool);
    const auto& tools = editor()->tools().tools();
    // Counts tools that support new objects under this very name. The tool asked about is in the
    // list too and normally counts itself, hence the comparison with more than 1 below.
    const auto isAlike = [&](ISurveyEditorTool* one) {
      VARIANT_BOOL supports = VARIANT_FALSE;
      return SUCCEEDED(one->SupportsNewObject(&supports)) && supports && nameOf(one) == name;
    };
    com::String group;
    int32_t priority = 0;
    const auto map = tool.As<IMapTool>();
    if (map && std::ranges::count_if(tools, isAlike) > 1) map->GetMapToolCategory(group.Out(), &priority);
    // Two tools named "Traverse", this one in the group "Ground", give "Traverse (Ground)". A name
    // that occurs once, or a tool without a group, gives the bare name.
    return com::CopyText(group.empty() ? name : name + u" (" + group.str() + u")", Caption);
  });
}

// Says why it is grey. New datasets are proposed in degrees, and there all stays grey.
HRESULT NewObjectCommand::get_Message(BSTR* Message) {
  com::Ref<ISurvey> target;
  VARIANT_BOOL can = VARIANT_FALSE;
  voskSurveyEditState state = voskSurveyStateNotEditing;
  if (!editor()) return EditorCommand::get_Message(Message);
  const auto because = [&](int reason) { return com::CopyText(os::Text(reason), Message); };
  // The reasons go from the general to the particular, and the first that holds is told: no
  // editing, a locked survey, a target in degrees, and last the tool itself. The state starts as
  // not editing, so that is the reason given if the call leaves it unset.
  editor()->get_EditState(&state);
  if (state == voskSurveyStateNotEditing) return because(IDS_NOT_EDITING_TIP);
  if (state == voskSurveyStateEditingLocked) return because(IDS_LOCK_SURVEY_TIP);
  editor()->get_TargetSurvey(target.Out());
  if (target && common::IsGeographicDataset(target)) return because(IDS_IN_DEGREES_TIP);
  const com::Ref<ISurveyEditorTool> tool = Tool();
  // Blames the tool just when it clearly says no; if the question fails, the ordinary message is
  // shown.
  if (tool && SUCCEEDED(tool->CanCreateNewObject(&can)) && !can) return because(IDS_CANT_CREATE_TIP);
  return EditorCommand::get_Message(Message);
}

HRESULT NewObjectCommand::get_Bitmap(uint32_t* Bitmap) {
  if (!Bitmap) return E_POINTER;
  *Bitmap = 0;
  // The picture belongs to the map tool side of the object. A tool without IMapTool keeps the 0
  // set above, and that is no error.
  const auto map = Tool().As<IMapTool>();
  return map ? map->get_Bitmap(Bitmap) : S_OK;
}

HRESULT NewObjectCommand::OnClick() {
  const com::Ref<ISurveyEditorTool> tool = Tool();
  if (!tool) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    // Its form waits for clicks on the map. The next object of the kind comes without this command, so a tool
    // that was put away meanwhile stays away.
    if (!editor()->MayLeaveForm() || !editor()->CreateObject(tool) || !editor()->tools().map() ||
        editor()->tools().mapActive())
      return S_OK;
    // Reached when the form could be left, the object was created, and there is a map tool that
    // isn't active yet. The order of the tests matters: CreateObject must not run before the user
    // has agreed to leave the open form.
    return common::TakeTool(editor()->host().application(), CLSID_MapToolCommand);
  });
}

}  // namespace survey_editor
