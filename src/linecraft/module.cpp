#include "com/module.h"

#include "idl/linecraft.h"
#include "linecraft/constructions/direction_distance.h"
#include "linecraft/editor/cogo_editor.h"
#include "linecraft/editor/settings_page.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tools/construction_page.h"
#include "linecraft/tools/editor_tool.h"

using namespace linecraft;

namespace {

// ---- tools of the survey editor

template <const ToolKind& kind, EditorTool::Content content>
HRESULT NewTool(IUnknown* outer, const GUID& iid, void** tool) {
  com::Ref<EditorTool> made;
  if (outer) return CLASS_E_NOAGGREGATION;
  RETURN_IF_FAILED(com::Create(&made, &kind, content));
  return made->QueryInterface(iid, tool);
}
template <const ToolKind& kind, EditorTool::Content content>
com::ClassEntry Tool(const CLSID& clsid, std::u16string_view progId) {
  return com::ClassEntry{.clsid = clsid, .progId = progId, .create = &NewTool<kind, content>}.In(
      {CATID_SurveyEditorTools});
}

template <class Its>
std::unique_ptr<ToolContent> Constructs(ToolSession* session) {
  return std::make_unique<ConstructionPage>(session, std::make_unique<Its>());
}

constexpr ToolKind kDirectionDistance = {.object = CLSID_COGODirDist,
                                         .surveyClass = CLSID_COGODirDistClass,
                                         .name = IDS_DIRECTION_DISTANCE,
                                         .bitmap = IDB_DIRECTION_DISTANCE,
                                         .category = IDS_BASIC_COMPUTATIONS,
                                         .categoryPriority = 10,
                                         .priority = 30,
                                         .bareKeys = true};

}  // namespace

const com::Library com::thisLibrary = {
    .libid = LIBID_Linecraft,
    .name = u"Vosk Benchwise Linecraft",
    .classes =
        {
            com::Class<COGOEditor>(CLSID_COGOSurveyEditorExtension,
                                   u"voskQuarto.COGOPkg.COGOSurveyEditorExtension.1")
                .In({CATID_SurveyEditorExtensions}),
            com::Class<SettingsPage>(CLSID_LinecraftPP, u"voskQuarto.COGOPkg.LinecraftPP.1"),
            Tool<kDirectionDistance, &Constructs<DirectionDistance>>(CLSID_COGODirDistTool,
                                                                     u"voskQuarto.COGOPkg.COGODirDistTool.1"),
        },
};
