/*
 * Runs the commands for the layer selected in the contents list: copying it, removing a sublayer,
 * zooming, saving to a layer file and choosing a new data source. An object begins as the copy
 * command, and put_SubType turns it into another one, texts included. OnCreate must bring the
 * application before OnClick can work. Both get_Enabled and OnClick ask the document for the
 * selected layer anew, so no layer is kept between calls. OnClick checks the layer and then hands
 * it to the private method for its command.
 */
#include "layerhost/commands/layer_commands.h"

#include <algorithm>

#include "com/module.h"
#include "com/persist.h"
#include "com/variant.h"
#include "common/commands/survey_extensions.h"
#include "common/layers/dataset_choice.h"
#include "common/layers/lost_source.h"
#include "common/layers/survey_layers.h"
#include "common/map/map_document.h"
#include "idl/fieldstore.h"
#include "idl/host_layers.h"
#include "layerhost/commands/remove_sublayer.h"
#include "layerhost/resource_ids.h"
#include "map/layers/data_source.h"
#include "os/paths.h"
#include "ui/windows/clipboard.h"

namespace layerhost {

using com::Ref;
using com::String;

namespace {

// The order is that of LayerCommand, which counts from 1: put_SubType(3) means kZoom and takes the
// texts at index 2. A new command needs its place in both, and a case in OnClick.
constexpr common::CommandTexts kCommands[] = {
    {.name = u"Benchwise_CopySurveyLayer",
     .caption = IDS_COPY,
     .tooltip = IDS_COPY,
     .message = IDS_COPY_MESSAGE,
     .category = IDS_LAYER_COMMANDS,
     .bitmap = IDB_COPY},
    {.name = u"Benchwise_RemoveSurveyLayer",
     .caption = IDS_REMOVE,
     .tooltip = IDS_REMOVE,
     .message = IDS_REMOVE_MESSAGE,
     .category = IDS_SUBLAYER_COMMANDS,
     .bitmap = IDB_REMOVE},
    {.name = u"Benchwise_ZoomToSurveyLayer",
     .caption = IDS_ZOOM,
     .tooltip = IDS_ZOOM,
     .message = IDS_ZOOM_MESSAGE,
     .category = IDS_LAYER_COMMANDS,
     .bitmap = IDB_ZOOM},
    {.name = u"Benchwise_SaveSurveyLayer",
     .caption = IDS_SAVE,
     .tooltip = IDS_SAVE,
     .message = IDS_SAVE_MESSAGE,
     .category = IDS_LAYER_COMMANDS},
    {.name = u"Benchwise_SetDataSource",
     .caption = IDS_SET_SOURCE,
     .tooltip = IDS_SET_SOURCE,
     .message = IDS_SET_SOURCE_MESSAGE,
     .category = IDS_LAYER_COMMANDS},
};

bool IsValid(IHostLayer* layer) {
  VARIANT_BOOL valid = VARIANT_FALSE;
  // A layer that can't tell counts as invalid.
  return SUCCEEDED(layer->get_Valid(&valid)) && valid;
}

bool IsSurveyLayer(IHostLayer* layer) {
  return com::Query<ISurveyLayer>(layer) || com::Query<ISurveySubLayer>(layer);
}

// Without a place of its own a layer tells that of its whole dataset.
bool HasPlace(ISurveyLayer* layer) {
  common::SurveyLayer shown{.layer = layer, .dataset = nullptr};
  layer->get_SurveyDataset(shown.dataset.Out());
  const auto surveys = common::ShownSurveys(shown);
  // One survey with a filled extent is enough. A survey that has no extent, or fails to tell it,
  // counts as one without a place.
  return std::any_of(surveys.begin(), surveys.end(), [](const Ref<ISurvey>& survey) {
    Ref<IHostEnvelope> extent;
    VARIANT_BOOL empty = VARIANT_TRUE;
    const auto place = survey.As<IHostSpatialDataset>();
    return place && SUCCEEDED(place->get_Extent(extent.Out())) && extent &&
           SUCCEEDED(extent->get_IsEmpty(&empty)) && !empty;
  });
}

}  // namespace

// These texts fit the initial value of `command_`, so the object is consistent before put_SubType
// is called.
LayerCommands::LayerCommands() : Command(kCommands[0]) {}

HRESULT LayerCommands::put_SubType(int32_t SubType) {
  // With five commands 1 to 5 are taken, 0 and 6 refused. Both the cast and the index below rely
  // on this.
  if (SubType < 1 || SubType > static_cast<int32_t>(std::size(kCommands))) return E_INVALIDARG;
  command_ = static_cast<LayerCommand>(SubType);
  SetTexts(kCommands[SubType - 1]);
  return S_OK;
}

HRESULT LayerCommands::get_SubTypeCount(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(std::size(kCommands));
  return S_OK;
}

HRESULT LayerCommands::OnCreate(IUnknown* Hook) {
  if (!Hook) return E_INVALIDARG;
  // The pointer is kept without a reference of its own. A hook that isn't the application leaves
  // it null and the call still succeeds; OnClick then answers E_FAIL.
  application_ = com::Query<IHostApplication>(Hook).get();
  return S_OK;
}

Ref<IHostMapDocument> LayerCommands::Document() const { return common::MapDocumentOf(application_); }

Ref<IHostMapView> LayerCommands::View() const {
  Ref<IHostMapView> view;
  // Needs a document. OnClick has made sure of one before it calls the methods that come here.
  Document()->get_ActiveView(view.Out());
  return view;
}

int32_t LayerCommands::Window() const {
  int32_t window = 0;
  application_->get_hWnd(&window);
  return window;
}

HRESULT LayerCommands::get_Enabled(VARIANT_BOOL* Enabled) {
  if (!Enabled) return E_POINTER;
  *Enabled = VARIANT_FALSE;
  const Ref<IHostMapDocument> document = Document();
  Ref<IHostLayer> layer;
  if (!document) return E_UNEXPECTED;
  document->get_SelectedLayer(layer.Out());
  // No layer, a foreign layer or disabled surveys are ordinary states: the command is shown as
  // disabled and the call succeeds.
  if (!layer || !IsSurveyLayer(layer) || !common::SurveysAreEnabled()) return S_OK;
  // A new source is offered only to a layer that is invalid. The other commands are not held back
  // here for an invalid layer.
  if (command_ != LayerCommand::kSetSource || !IsValid(layer)) *Enabled = VARIANT_TRUE;
  return S_OK;
}

HRESULT LayerCommands::OnClick() {
  if (!application_) return E_FAIL;
  const Ref<IHostMapDocument> document = Document();
  Ref<IHostLayer> layer;
  // The selection is checked again, as it may have changed since get_Enabled was asked.
  if (!document || FAILED(document->get_SelectedLayer(layer.Out())) || !layer || !IsSurveyLayer(layer))
    return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    switch (command_) {
      case LayerCommand::kCopy:
        return IsValid(layer) ? Copy(layer) : E_FAIL;
      case LayerCommand::kRemoveSubLayer:
        // Validity isn't asked for here or for kSetSource: a sublayer can go without its data, and
        // a new source is meant for a layer that lost it.
        return RemoveSubLayer(layer);
      case LayerCommand::kZoom:
        return IsValid(layer) ? Zoom(layer) : E_FAIL;
      case LayerCommand::kSave:
        return IsValid(layer) ? Save(layer) : E_FAIL;
      case LayerCommand::kSetSource:
        return SetSource(layer);
    }
    return E_UNEXPECTED;
  });
}

// Replaces an older layer; what else is on the clipboard stays. It is pasted in any document, so the path of
// its data is written whole.
HRESULT LayerCommands::Copy(IHostLayer* layer) {
  // Must come before the layer is written to the stream, which takes the paths as they are set at
  // that moment.
  map::PutRelativeBase(layer, {});
  const Ref<IStream> stream = com::NewMemoryStream();
  std::vector<std::byte> bytes;
  RETURN_IF_FAILED(com::WriteObject(stream, layer, false));
  RETURN_IF_FAILED(com::ReadAll(stream, &bytes));
  const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
  ui::AddClipboardData(ui::RegisterClipboardFormat(kHostLayerFormat), {data, data + bytes.size()});
  return S_OK;
}

// Doesn't touch the layer itself. The removal is wrapped in an operation and given to the
// document's stack, whose Do carries it out and which can later undo it.
HRESULT LayerCommands::RemoveSubLayer(IHostLayer* layer) {
  Ref<RemoveSubLayerOperation> operation;
  Ref<IHostOperationStack> stack;
  RETURN_IF_FAILED(com::Create(&operation));
  // A layer that is no sublayer leaves the operation without one, and its Do then fails.
  if (const auto sub = com::Query<ISurveySubLayer>(layer)) operation->put_Layer(sub);
  RETURN_IF_FAILED(operation->put_Document(Document()));
  RETURN_IF_FAILED(Document()->get_OperationStack(stack.Out()));
  return stack ? stack->Do(operation) : S_OK;
}

HRESULT LayerCommands::Zoom(IHostLayer* layer) {
  // A factor for width and height: an extent 1000 wide is shown 1100 wide, so the surveys don't
  // touch the edge of the map.
  constexpr double kRoom = 1.1;
  const Ref<ISurveyLayer> surveys = common::SurveyLayerOf(layer);
  const auto place = surveys.As<IHostSpatialDataset>();
  const Ref<IHostMapView> view = View();
  Ref<IHostEnvelope> extent;
  VARIANT_BOOL empty = VARIANT_TRUE;
  if (!place || !view) return E_UNEXPECTED;
  // Asked before the extent is read, as the layer would otherwise answer with that of the whole
  // dataset and the map would jump there. Having nothing to show is no error.
  if (!HasPlace(surveys)) return S_OK;
  RETURN_IF_FAILED(place->get_Extent(extent.Out()));
  // `empty` begins as true, so a missing extent, or one that fails to tell, also ends here without
  // moving the map.
  if (extent) extent->get_IsEmpty(&empty);
  if (empty) return S_OK;
  RETURN_IF_FAILED(extent->Expand(kRoom, kRoom, VARIANT_TRUE));
  RETURN_IF_FAILED(view->put_Extent(extent));
  return view->Refresh();
}

HRESULT LayerCommands::Save(IHostLayer* layer) {
  Ref<IHostCatalogDialog> dialog;
  Ref<IHostCatalogFilter> layerFiles;
  Ref<IHostCatalogObject> location;
  Ref<IHostCatalogLayerFile> file;
  String name, folder, document;
  VARIANT_BOOL relative = VARIANT_FALSE;
  layer->get_Name(name.Out());
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCatalogDialog, &dialog));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostLayerFileFilter, &layerFiles));
  RETURN_IF_FAILED(dialog->put_Title(String(os::Text(IDS_SAVE_TITLE)).get()));
  RETURN_IF_FAILED(dialog->put_Name(name.get()));
  RETURN_IF_FAILED(dialog->putref_ObjectFilter(layerFiles));
  Document().As<IHostDocument>()->get_PathName(document.Out());
  // A document that was not saved yet has no path, and the dialog then opens at a place of its own
  // choice.
  if (!document.empty())
    RETURN_IF_FAILED(dialog->put_StartingLocation(com::Variant(os::Path(document.view()).Folder().text())));
  // Results other than S_OK are handed on unchanged. No file has been touched by then.
  if (const HRESULT result = dialog->DoModalSave(Window()); result != S_OK) return result;
  // From here `name` is what the user entered, no longer the layer's name proposed above.
  RETURN_IF_FAILED(dialog->get_Name(name.Out()));
  RETURN_IF_FAILED(dialog->get_FinalLocation(location.Out()));
  // The chosen location must have a path in the file system; other catalog places are refused.
  const auto place = location.As<IHostCatalogFile>();
  if (!place) return E_FAIL;
  RETURN_IF_FAILED(place->get_Path(folder.Out()));

  os::Path path = os::Path(folder.view()) / name.view();
  // The ending is appended, not exchanged: "Parcels" becomes "Parcels.lyr" and "Parcels.v2"
  // becomes "Parcels.v2.lyr".
  if (!path.HasExtension(u".lyr")) path = path.text() + u".lyr";
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCatalogLayerFile, &file));
  const auto created = file.As<IHostCatalogFile>();
  if (!created) return E_FAIL;
  RETURN_IF_FAILED(created->put_Path(String(path.text()).get()));
  Document()->get_RelativePaths(&relative);
  // If the document keeps relative paths, those in the layer count from the new file; otherwise
  // they are written whole. This has to be set before putref_Layer stores the layer.
  map::PutRelativeBase(layer, relative ? path.text() : std::u16string());
  return file->putref_Layer(layer);
}

// ---- data source

// Also for other layers that lost the same dataset.
HRESULT LayerCommands::SetSource(IHostLayer* layer) {
  const auto data = com::Query<IHostDataLayer>(layer);
  Ref<IHostCatalogObject> chosen;
  Ref<IHostName> name;
  // A sublayer has no source of its own to change, so nothing is done for it.
  if (!data || !com::Query<ISurveyLayer>(layer)) return S_FALSE;
  const HRESULT result = common::ChooseSurveyDataset(static_cast<ui::HWND>(Window()),
                                                     os::Text(IDS_SOURCE_TITLE), nullptr, &chosen);
  // A dialog left without a choice is no failure and ends with S_OK, before `chosen` is used.
  if (result != S_OK) return FAILED(result) ? result : S_OK;
  if (FAILED(chosen->get_InternalObjectName(name.Out())) || !name) return S_FALSE;
  return common::PutSource(data, name, Document());
}

}  // namespace layerhost
