/*
 * Brings a file into a survey through the converter named in a definition. Run collects the
 * settings, checks that the systems can be exchanged, configures the converter and looks for an
 * edit session before it opens the log. In a session the import becomes one operation of the
 * editor, which is aborted on failure; otherwise the converter writes directly. Afterwards the map
 * is refreshed and the user is told, with lines that the steps have gathered in details_.
 * ImportFile is the way in.
 */
#include "transferdesk/runs/import_run.h"

#include <algorithm>

#include "com/module.h"
#include "common/commands/survey_extensions.h"
#include "common/identifiers.h"
#include "common/layers/survey_layers.h"
#include "idl/fieldstore.h"
#include "idl/host_application.h"
#include "idl/host_display.h"
#include "idl/host_map.h"
#include "idl/survey_editor.h"
#include "idl/survey_engine.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/runs/run_files.h"
#include "transferdesk/runs/run_log.h"
#include "transferdesk/runs/run_messages.h"

namespace transferdesk {
namespace {

// The converter result that gets a line of its own in the message of a failure.
constexpr HRESULT kNotVersioned = MakeResult(0x80040356);

// One object serves one run. Run fills the members before the other methods use them: CheckSystems
// and FindEditor need survey_, Configure and Import need converter_, and ImportAsOperation needs
// editor_.
class ImportRun {
 public:
  explicit ImportRun(IDataExchangeDef* definition) : definition_(definition) {}
  HRESULT Run();

 private:
  HRESULT CheckSystems() const;
  void Configure() const;
  HRESULT FindEditor();
  HRESULT Import(IHostCancelTracker* tracker);
  HRESULT ImportAsOperation(IHostCancelTracker* tracker);
  void ShowOnMap(bool imported) const;

  // Not owned: the caller keeps it alive until Run returns.
  IDataExchangeDef* definition_;
  RunMessages messages_{IDS_IMPORT_CAPTION};
  com::Ref<IHostApplication> map_;  // null: not in the map editor
  com::Ref<IHostEditor> editor_;    // null: the survey isn't being edited there
  com::Ref<ISurvey> survey_;
  com::Ref<ISurveyConverter> converter_;
  com::String file_;
  // Kept apart from the result, because ImportAsOperation returns that of StopOperation and the
  // S_FALSE of the converter would be lost.
  bool inPart_ = false;
  std::u16string details_;  // further lines for the message of a failure
};

HRESULT ImportRun::CheckSystems() const {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IHostSpatialReference> file;
  com::Ref<IHostGeoTransformation> transformation;
  const auto reference = ReferenceOf(survey_);
  survey_->get_SurveyDataset(dataset.Out());
  // Ends without a message of its own, unlike the refusal below.
  if (!reference || !dataset.As<IHostSpatialDataset>()) return E_UNEXPECTED;
  definition_->get_SpatialReference(file.Out());
  definition_->get_GeoTransformation(transformation.Out());
  const auto datasetReference = ReferenceOf(dataset);
  ExchangedSystems systems = Compare(reference, file);
  // A dataset whose system is neither geographic nor projected counts as undefined.
  systems.datasetDefined = datasetReference.As<IHostGeographicCoordinateSystem>() ||
                           datasetReference.As<IHostProjectedCoordinateSystem>();
  systems.transformed = static_cast<bool>(transformation);
  return MayExchange(systems) ? S_OK : messages_.Refuse(IDS_TRANSFORMATION_MISSING);
}

// The converter is the one of earlier attempts: everything is set, also what is empty now.
void ImportRun::Configure() const {
  const auto settings = converter_.As<ISurveyImportSettings>();
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostGeoTransformation> transformation;
  com::Ref<IStdDevSurveyCoordinate> quality;
  com::String separator;
  // A converter without these settings is run as it is.
  if (!settings) return;
  definition_->get_SpatialReference(reference.Out());
  definition_->get_PrefixSeparator(separator.Out());
  definition_->get_PointQuality(quality.Out());
  definition_->get_GeoTransformation(transformation.Out());
  settings->putref_SpatialReference(reference);
  settings->put_PrefixSeparator(separator.get());
  settings->put_PointQuality(quality);
  settings->putref_GeoTransformation(transformation);
}

// Success with a null editor_ is a normal outcome: outside the map editor, or when the survey's
// workspace isn't being edited. Run then imports without an operation.
HRESULT ImportRun::FindEditor() {
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> extension;
  com::Ref<IHostWorkspace> workspace;
  VARIANT_BOOL edited = VARIANT_FALSE;
  if (!map_) return S_OK;
  RETURN_IF_FAILED(common::CreateUID(CLSID_HostEditor, &clsid));
  if (FAILED(map_->FindExtension(clsid, extension.Out()))) return E_FAIL;
  survey_->GetWorkspace(workspace.Out());
  const auto session = workspace.As<IHostWorkspaceEdit>();
  if (session && SUCCEEDED(session->IsBeingEdited(&edited)) && edited) editor_ = extension.As<IHostEditor>();
  return S_OK;
}

// Converters may be anybody's: what one throws would leave the operation open.
HRESULT ImportRun::Import(IHostCancelTracker* tracker) {
  // Run has already made sure that the converter offers ISurveyImport, so the pointer is used
  // unchecked.
  const HRESULT result = com::Guard(
      [&] { return converter_.As<ISurveyImport>()->Import(file_.get(), survey_, tracker, VARIANT_FALSE); });
  inPart_ = result == S_FALSE;
  if (result == kNotVersioned) details_ += os::Text(IDS_NOT_VERSIONED);
  return result;
}

HRESULT ImportRun::ImportAsOperation(IHostCancelTracker* tracker) {
  // If the operation doesn't start, nothing has been imported and there is nothing to abort.
  if (const HRESULT started = editor_->StartOperation(); FAILED(started)) {
    details_ += os::Text(IDS_NO_START);
    return started;
  }
  const HRESULT result = Import(tracker);
  // S_FALSE isn't a failure: a partial import is kept and the operation is closed normally. After
  // a real failure the converter's result is returned, even if aborting fails too; that adds a
  // line to details_.
  if (FAILED(result)) {
    if (FAILED(editor_->AbortOperation())) details_ += os::Text(IDS_NO_ABORT);
    return result;
  }
  const HRESULT stopped = editor_->StopOperation(com::String(os::Text(IDS_IMPORT_OPERATION)).get());
  if (FAILED(stopped)) {
    details_ += os::Text(IDS_NO_STOP);
    editor_->AbortOperation();  // left open, it would swallow the next edits
  }
  return stopped;
}

// The selected layer may have shown other surveys only: what has come in would stay out of sight.
void ImportRun::ShowOnMap(bool imported) const {
  com::Ref<IHostDocument> document;
  com::Ref<IHostMapView> view;
  com::Ref<IHostLayer> selected;
  if (map_) map_->get_Document(document.Out());
  const auto maps = document.As<IHostMapDocument>();
  if (!maps) return;
  maps->get_SelectedLayer(selected.Out());
  common::SurveyLayer layer = {.layer = common::SurveyLayerOf(selected), .dataset = nullptr};
  com::Ref<ISurveyDataset> dataset;
  if (layer.layer) layer.layer->get_SurveyDataset(layer.dataset.Out());
  // The layer is touched only after a successful import into the very dataset it shows; a survey
  // of another dataset isn't added to it.
  if (imported && SUCCEEDED(survey_->get_SurveyDataset(dataset.Out())) &&
      com::SameObject(dataset, layer.dataset)) {
    const std::vector<com::Ref<ISurvey>> shown = common::ShownSurveys(layer);
    // Adds the survey unless the layer shows it already.
    if (std::none_of(shown.begin(), shown.end(),
                     [&](const com::Ref<ISurvey>& one) { return common::IsSameSurvey(one, survey_); }))
      layer.layer->AddSurvey(survey_);
  }
  // Done after a failure too, since an import without an operation isn't rolled back here and may
  // have left something behind.
  maps->get_ActiveView(view.Out());
  if (view) view->Refresh();
  com::Ref<ISurveyExplorer> explorer;
  if (SUCCEEDED(common::FindSurveyExtension(map_, CLSID_SurveyEditor, &explorer))) explorer->Refresh();
}

HRESULT ImportRun::Run() {
  com::Ref<IUnknown> application;
  com::Ref<IHostCancelTracker> tracker;
  definition_->get_Application(application.Out());
  // In another application map_ stays null, and with it editor_; ShowOnMap then finds no map
  // document and returns.
  if (application.As<IHostMapApplication>()) map_ = application.As<IHostApplication>();
  if (FAILED(definition_->get_Survey(survey_.Out()))) return E_FAIL;
  definition_->get_Filename(file_.Out());
  if (file_.empty()) return messages_.Refuse(IDS_NO_FILE);
  definition_->get_SurveyConverter(converter_.Out());
  if (!converter_.As<ISurveyImport>()) return messages_.Refuse(IDS_NO_CONVERTER);
  // Comes before Configure, so a refused pair of systems leaves the converter's settings
  // untouched.
  RETURN_IF_FAILED(CheckSystems());
  Configure();
  if (FAILED(com::CreateObject(CLSID_HostCancelTracker, &tracker))) return E_FAIL;
  RunLog log(definition_);
  RETURN_IF_FAILED(CheckFiles(os::Path(file_.view()), log, messages_, IDS_NO_FILE));
  RETURN_IF_FAILED(FindEditor());
  if (FAILED(log.OpenFor(converter_))) return E_FAIL;

  // Both ways return a result instead of throwing what the converter throws, so the lines below
  // still run.
  const HRESULT result = editor_ ? ImportAsOperation(tracker) : Import(tracker);
  tracker.Reset();  // the progress goes before the message comes
  log.Close();
  ShowOnMap(SUCCEEDED(result));
  if (FAILED(result)) {
    // details_ may hold several lines: an import refused as not versioned, whose operation then
    // can't be aborted, adds two.
    messages_.Warn((log.wanted() ? log.Hint(IDS_IMPORT_FAILED_SEE_LOG) : os::Text(IDS_IMPORT_FAILED)) +
                   details_);
  } else {
    messages_.Say(os::Text(IDS_IMPORTED) + (inPart_ ? log.Hint(IDS_IMPORTED_IN_PART) : u""));
  }
  return result;
}

}  // namespace

// The wait cursor lasts until the message has been closed, as Run shows it before returning.
HRESULT ImportFile(IDataExchangeDef* definition) {
  if (!definition) return E_INVALIDARG;
  const ui::WaitCursor wait;
  return com::Guard([&] { return ImportRun(definition).Run(); });
}

}  // namespace transferdesk
