#include "program/opened_map.h"

#include <algorithm>
#include <functional>
#include <map>
#include <tuple>

#include "com/events.h"
#include "com/object.h"
#include "common/layers/lost_source.h"
#include "idl/host_application.h"
#include "idl/host_map.h"
#include "os/files.h"
#include "program/workspace_file.h"
#include "ui/dialogs/dialog.h"

namespace program {

namespace {

struct DataLayer {
  com::Ref<IHostDataLayer2> layer;
  com::Ref<IHostName> same;  // the data of that name in the workspace that is opened; null: it has none
};

// Of a workspace that was copied or renamed with its document the layers still lead to the first one, or
// nowhere. They get the same data in this one, with the same projects ticked. False: some of it isn't here,
// or `isMeant`, which is told the first one, says no.
bool LeadTo(const os::Path& file, host::MapDocument& document,
            const std::function<bool(const os::Path& first)>& isMeant) try {
  std::map<std::u16string, std::vector<DataLayer>> shown;  // by their workspaces
  com::Ref<IHostEnumLayer> layers;
  Do("The map's layers can't be read", document.map()->get_Layers(nullptr, VARIANT_TRUE, layers.Out()));
  const auto workspace = OpenWorkspace(file);
  const std::vector<com::Ref<IHostName>> names = DatasetsOf(workspace);
  for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    VARIANT_BOOL isIn = VARIANT_FALSE, fits = VARIANT_FALSE;
    com::Ref<IHostName> name;
    const auto data = layer.As<IHostDataLayer2>();
    if (!data) continue;
    if (SUCCEEDED(data->IsInWorkspace(workspace, &isIn)) && isIn) return true;
    common::DataSource source = common::LostSourceOf(layer);
    if (source.empty() && SUCCEEDED(data->get_DataSourceName(name.Out())))
      source = common::DataSourceOf(name);
    const auto same = std::ranges::find_if(names, [&](const com::Ref<IHostName>& one) {
      return common::DataSourceOf(one).HasNameOf(source) && SUCCEEDED(data->CanUse(one, &fits)) && fits;
    });
    shown[source.workspace.text()].push_back({data, same == names.end() ? nullptr : *same});
  }
  if (shown.empty()) return true;

  // The first one lies beside this one, or has most in common with it; of two alike it is the larger one, of
  // which something is missing here. The others, such as a colleague's copy, stay on the map as they are.
  const auto inCommon = [folder = file.Absolute().Folder()](const auto& one) {
    const auto same = std::ranges::count_if(one.second, &DataLayer::same);
    return std::tuple(same > 0 && os::Path(one.first).Folder() == folder, same, one.second.size());
  };
  const auto& [path, first] = *std::ranges::max_element(shown, {}, inCommon);
  if (!std::ranges::all_of(first, &DataLayer::same) || !isMeant(path)) return false;
  for (const auto& [layer, same] : first) common::MoveSource(layer, same);
  document.UpdateContents();
  document.map().As<IHostMapView>()->Refresh();
  return true;
} catch (const Problem&) {
  return true;  // the map has said what it can't open
}

// A copied document would edit the first workspace, though its own copy lies beside it. Somebody may want
// just that: people are asked, and saving the document keeps a "Yes".
class OpenedDocuments final : public com::Object<OpenedDocuments, IHostDocumentEvents> {
 public:
  HRESULT FinalConstruct(host::MapEditor* editor) {
    editor_ = editor;
    return S_OK;
  }
  HRESULT OpenDocument() override {
    return com::Guard([&] {
      host::MapDocument& document = editor_->application().document();
      const os::Path own = document.path().WithExtension(u".gdb");
      if (!os::FileExists(own)) return;
      LeadTo(own, document, [&](const os::Path& first) {
        return first.Folder() == own.Folder() &&
               (!os::FileExists(first) ||  // it was renamed
                ui::MessageBox(editor_->hwnd(),
                               u"This map shows '" + std::u16string(first.Name()) +
                                   u"'. Do you want to work on '" + std::u16string(own.Name()) +
                                   u"' instead?",
                               u"Benchwise", ui::MB_YESNO | ui::MB_ICONQUESTION) == ui::IDYES);
      });
    });
  }
  HRESULT ActiveViewChanged() override { return S_OK; }
  HRESULT MapsChanged() override { return S_OK; }
  HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) override { return S_OK; }
  HRESULT NewDocument() override { return S_OK; }
  HRESULT BeforeCloseDocument(VARIANT_BOOL* Cancel) override { return S_OK; }
  HRESULT CloseDocument() override { return S_OK; }

 private:
  com::Borrowed<host::MapEditor> editor_;
};

}  // namespace

void OpenIn(host::MapEditor& editor, const os::Path& file) {
  const bool isDocument = file.HasExtension(u".bwmap");
  const os::Path document = file.WithExtension(u".bwmap");
  Do("The map editor can't start", editor.Start());
  host::MapDocument& shown = editor.application().document();
  const bool hasDocument = isDocument || os::FileExists(document);
  if (hasDocument) Do("'" + document.Native() + "' can't be opened", shown.Open(document));
  const auto opened = com::Make<OpenedDocuments>(&editor);
  uint32_t cookie = 0;
  com::Advise(shown.Unknown(), opened, IHostDocumentEvents::iid, &cookie);
  if (isDocument) {
    opened->OpenDocument();
    return;
  }
  if (!hasDocument || !LeadTo(file, shown, [](const os::Path&) { return true; })) {
    if (hasDocument) Do("The map can't be emptied", shown.New());
    editor.ShowData(DatasetsOf(OpenWorkspace(file)));
  }
  shown.ForgetChanges();
}

}  // namespace program
