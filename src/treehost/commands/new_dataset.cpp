/*
 * Runs a wizard in which the user describes a survey dataset, then builds it in the workspace and
 * adds it to the catalog. The command first makes sure that the workspace can be edited and that
 * the survey extension is enabled, and proposes a free name. The sheet is given one definition
 * object; on Finish the wizard reads it back, creates the dataset, and installs fields, classes
 * and model extensions in it. Prepare has to succeed before Show, and the new dataset may be used
 * only after Show has returned S_OK.
 */
#include "treehost/commands/new_dataset.h"

#include <set>

#include "com/events.h"
#include "common/categories.h"
#include "common/editing/edit_bracket.h"
#include "common/free_name.h"
#include "common/message_box.h"
#include "common/objects/survey_dataset_extension.h"
#include "common/packages/install.h"
#include "common/packages/model_order.h"
#include "idl/fieldpages.h"
#include "idl/host_geometry.h"
#include "idl/host_spatial_reference.h"
#include "idl/sheetbox.h"
#include "os/numbers.h"
#include "os/text.h"
#include "treehost/surveys/dataset_entry.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/property_page.h"

namespace treehost {

namespace {

constexpr common::CommandTexts kTexts = {.name = u"Benchwise_NewSurveyDataset",
                                         .caption = IDS_NEW_DATASET,
                                         .tooltip = IDS_NEW_DATASET_TIP,
                                         .message = IDS_NEW_DATASET_MESSAGE,
                                         .category = IDS_NEW_OBJECT,
                                         .helpFile = IDS_HELP_FILE,
                                         .helpContext = 2605};

constexpr common::InstallTexts kInstallTexts = {.classFailed = IDS_CLASS_FAILED,
                                                .unitFailed = IDS_UNIT_FAILED,
                                                .domainFailed = IDS_DOMAIN_FAILED,
                                                .indexFailed = IDS_INDEX_FAILED,
                                                .relationFailed = IDS_RELATION_FAILED};

// Names of the workspace's datasets, as they are compared. In a shared workspace they say whose they are.
HRESULT TakenNames(ISurveyDatasetExtension* database, std::set<std::u16string>* taken) {
  com::Ref<IHostEnumDatasetName> names;
  RETURN_IF_FAILED(database->get_SurveyDatasetNames(names.Out()));
  // Without a list no name counts as taken.
  if (!names) return S_OK;
  for (com::Ref<IHostDatasetName> one; names->Next(one.Out()) == S_OK && one;) {
    com::String name;
    one->get_Name(name.Out());
    // Only the part after the last dot counts, in lower case: "owner.Roads" goes in as "roads". A
    // name without a dot is kept whole, because npos + 1 wraps round to 0.
    taken->insert(os::Lower(name.view().substr(name.view().rfind(u'.') + 1)));
  }
  return S_OK;
}

// Serves one run of the command. dataset_ is null until Create succeeds and again after a failed
// Finish, so it also tells whether there is anything to delete.
class DatasetWizard {
 public:
  DatasetWizard(ISurveyDatasetExtension* database, IHostWorkspace* workspace)
      : database_(database), workspace_(workspace) {}

  HRESULT Prepare(const std::u16string& name);
  HRESULT Show(ui::HWND owner);  // S_FALSE: the user gave up
  const com::Ref<ISurveyDataset>& dataset() const { return dataset_; }

 private:
  HRESULT CoverTheWorld();
  HRESULT AppendPages();
  bool Finish();
  HRESULT Create();
  HRESULT Fill();
  void LinkFeatureClasses();
  void Tell(const std::u16string& message) { sheet_->ErrorMessage(com::String(message).get()); }

  com::Ref<ISurveyDatasetExtension> database_;
  com::Ref<IHostWorkspace> workspace_;
  com::Ref<ISurveyDatasetDefEdit> definition_;
  com::Ref<IPropertyDlg> sheet_;
  com::Ref<ISurveyDataset> dataset_;
};

HRESULT DatasetWizard::Prepare(const std::u16string& name) {
  com::Ref<ISurveyModelSet> models;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet_));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDatasetDef, &definition_));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyModelSet, &models));
  RETURN_IF_FAILED(definition_->put_Name(com::String(name).get()));
  RETURN_IF_FAILED(CoverTheWorld());
  // The result of Append isn't looked at, so one model that can't be added doesn't keep the wizard
  // from opening.
  for (const auto& model : common::InstalledModels()) models->Append(model);
  // The objects go in before the pages, so that a page finds the full set when it is appended.
  RETURN_IF_FAILED(sheet_->AddObject(definition_));
  RETURN_IF_FAILED(sheet_->AddObject(models));
  RETURN_IF_FAILED(sheet_->AddObject(workspace_));
  return AppendPages();
}

// Gives the definition a starting extent: longitudes from -180 to 180 and latitudes from -90 to 90
// degrees. The envelope gets the same reference as the definition, since its numbers are degrees
// only in that system.
HRESULT DatasetWizard::CoverTheWorld() {
  constexpr int32_t kWgs84 = 4326;
  com::Ref<IHostSpatialReferenceFactory> factory;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  RETURN_IF_FAILED(factory->CreateGeographicCoordinateSystem(kWgs84, reference.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &extent));
  RETURN_IF_FAILED(extent->put_SpatialReference(reference));
  RETURN_IF_FAILED(extent->PutCoords(-180, -90, 180, 90));
  RETURN_IF_FAILED(definition_->putref_SpatialReference(reference));
  return definition_->putref_Extent(extent);
}

// The four pages named here are required, and failing to append one ends Prepare. Those registered
// in the category come between them and are optional: one that can't be appended is passed over.
HRESULT DatasetWizard::AppendPages() {
  RETURN_IF_FAILED(sheet_->AppendPage(CLSID_SurveyDatasetGeneralPP, VARIANT_FALSE));
  RETURN_IF_FAILED(sheet_->AppendPage(CLSID_SurveyDatasetModelsPP, VARIANT_FALSE));
  common::CategoryEnumerator others(CATID_SurveyDatasetPages);
  com::Ref<IPropertyPage> page;
  for (CLSID clsid; others.Next(&page, &clsid);) sheet_->AppendPage(clsid, VARIANT_FALSE);
  RETURN_IF_FAILED(sheet_->AppendPage(CLSID_SurveyDatasetSRPP, VARIANT_FALSE));
  return sheet_->AppendPage(CLSID_SurveyDatasetFCLinkPP, VARIANT_FALSE);
}

HRESULT DatasetWizard::Show(ui::HWND owner) {
  com::Listener events;
  VARIANT_BOOL ok = VARIANT_FALSE;
  // Connected before DoModal, because the event comes while the dialog is open. The listener and
  // the captured pointer both outlast that call.
  RETURN_IF_FAILED(events.Connect(
      sheet_,
      [this](int32_t event, const com::Arguments&, VARIANT* result) {
        // The answer returns to the sheet in the event's result, and Detach hands over the
        // ownership of the value. An event with no place for an answer creates nothing.
        if (event == DISPID_IPropertyDlgEvents_Finish && result) *result = com::Variant(Finish()).Detach();
      },
      DIID_IPropertyDlgEvents));
  RETURN_IF_FAILED(sheet_->DoModal(voskSurveyPropertyDlgWizard, static_cast<int32_t>(owner),
                                   com::String(os::Text(IDS_DATASET_WIZARD)).get(),
                                   voskSurveyDlgStartupCenterScreen, 0, 0, &ok));
  // SUCCEEDED holds for S_FALSE too, so a caller has to compare with S_OK to know that a dataset
  // exists.
  return ok ? S_OK : S_FALSE;
}

// A dataset that can't be completed goes, so that its name is free when the user tries again.
bool DatasetWizard::Finish() {
  const ui::WaitCursor wait;
  HRESULT result = com::Guard([&] { return Create(); });
  if (SUCCEEDED(result)) {
    result = com::Guard([&] { return Fill(); });
  }
  if (SUCCEEDED(result)) {
    // From here on the dataset stays: a link that fails is reported but undoes nothing.
    LinkFeatureClasses();
    return true;
  }
  // Put together before the deletion, because later COM calls may replace the thread's error
  // information. The choice of argument also needs dataset_ as it was: the database is passed only
  // if no dataset had been created.
  const std::u16string reason = common::PageErrorText(result, IDS_UNEXPECTED, ISurveyDatasetExtension::iid,
                                                      dataset_ ? nullptr : database_.get(), true);
  if (dataset_) dataset_->Delete();
  dataset_.Reset();
  Tell(reason);
  return false;
}

// Reads everything back from the definition, as the user may have changed what Prepare put in. The
// database is called last, so a value that can't be read leaves it untouched.
HRESULT DatasetWizard::Create() {
  com::String name, keyword;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  com::Ref<IHostFields> fields;
  RETURN_IF_FAILED(definition_->get_Name(name.Out()));
  RETURN_IF_FAILED(definition_->get_SurveyFields(fields.Out()));
  RETURN_IF_FAILED(definition_->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(definition_->get_Extent(extent.Out()));
  RETURN_IF_FAILED(definition_->get_ConfigKeyword(keyword.Out()));
  return database_->CreateSurveyDataset(name.get(), reference, extent, fields, keyword.get(), dataset_.Out());
}

// Gathers everything into one package and installs it with a single call. A model that can't be
// read is skipped, but a field or class that can't be read fails the whole, and Finish then
// deletes the dataset.
HRESULT DatasetWizard::Fill() {
  common::PackageContent content;
  int32_t count = 0;
  RETURN_IF_FAILED(definition_->get_SurveyModelCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyModel> model;
    if (SUCCEEDED(definition_->get_SurveyModel(i, model.Out())) && model) content.TakeExtensions(model);
  }
  RETURN_IF_FAILED(definition_->get_SurveyFieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    common::SurveyFieldUnit field;
    RETURN_IF_FAILED(definition_->get_SurveyField(i, field.field.Out()));
    // The result isn't checked: a field is still passed on for installation when this call fails,
    // unlike one that can't be read itself.
    definition_->GetSurveyFieldSR(i, field.unit.Out(), field.category.Out());
    content.surveyFields.push_back(std::move(field));
  }
  RETURN_IF_FAILED(definition_->get_SurveyClassDefCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClassDef> surveyClass;
    RETURN_IF_FAILED(definition_->get_SurveyClassDef(i, surveyClass.Out()));
    content.classes.push_back(surveyClass);
  }
  return common::InstallPackages(dataset_, content, kInstallTexts,
                                 [this](const std::u16string& message) { Tell(message); });
}

// Opens each related feature class from its name and adds it to the dataset. Whether the opening,
// the interface or the adding fails, the user gets one message with the name of the class, and the
// loop goes on.
void DatasetWizard::LinkFeatureClasses() {
  const auto links = dataset_.As<IFeatureClassConnectivity>();
  int32_t count = 0;
  definition_->get_RelatedFeatureClassCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostDatasetName> name;
    com::Ref<IUnknown> opened;
    // Passed over silently, as there would be no name to put in the message.
    if (FAILED(definition_->get_RelatedFeatureClass(i, name.Out())) || !name) continue;
    if (const auto opener = name.As<IHostName>()) opener->Open(opened.Out());
    const auto featureClass = opened.As<IHostFeatureClass>();
    if (links && featureClass && SUCCEEDED(links->Add(featureClass))) continue;
    com::String text;
    name->get_Name(text.Out());
    Tell(os::Text(IDS_LINK_FAILED) + u": " + text.str());
  }
}

// Adds an entry for the dataset below the workspace. The entry gets its name before it is added,
// so the catalog never receives one that stands for nothing.
HRESULT ShowInCatalog(ISurveyDataset* dataset, IHostCatalogObject* workspace) {
  com::Ref<IHostName> name;
  com::Ref<DatasetEntry> entry;
  com::Ref<IHostCatalogObject> child;
  const auto children = com::Query<IHostCatalogObjectChildren>(workspace);
  RETURN_IF_FAILED(dataset->GetFullName(name.Out()));
  RETURN_IF_FAILED(com::Create(&entry));
  RETURN_IF_FAILED(entry->putref_DatasetName(name.As<IHostDatasetName>()));
  return children ? children->AddChild(entry, child.Out()) : E_NOINTERFACE;
}

}  // namespace

NewDatasetCommand::NewDatasetCommand() : CatalogCommand(kTexts) {}

// Run relies on this test and uses the same interface without checking it.
bool NewDatasetCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) {
  return static_cast<bool>(object.As<IHostCatalogWorkspace>());
}

HRESULT NewDatasetCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  const ui::WaitCursor wait;
  const os::Resources& texts = os::ModuleResources();
  com::Ref<IHostWorkspace> workspace;
  std::set<std::u16string> taken;
  VARIANT_BOOL enabled = VARIANT_FALSE;
  bool editable = false;
  RETURN_IF_FAILED(object.As<IHostCatalogWorkspace>()->get_Workspace(workspace.Out()));
  // Comes before the wizard, so that nobody fills in its pages for a workspace that can't be
  // changed.
  common::StartEditingWorkspace(workspace, &editable, texts, IDS_NEW_DATASET_MESSAGE, true);
  if (!editable) return S_FALSE;
  const auto database = common::FindSurveyDatasetExtension(workspace);
  if (!database) return E_UNEXPECTED;
  RETURN_IF_FAILED(database->get_Enabled(&enabled));
  if (!enabled) {
    ui::MessageBox(Window(), texts.String(IDS_NOT_ENABLED), {}, ui::MB_OK | ui::MB_ICONWARNING);
    return E_FAIL;
  }
  if (const HRESULT result = TakenNames(database, &taken); FAILED(result)) {
    common::ShowErrorInfoMessageBox(texts, {}, IDS_SURVEY_EXTENSION, true, Window());
    return result;
  }

  DatasetWizard wizard(database, workspace);
  // The start number is one more than the count of names: with three taken it is 4, for which the
  // first function gives SurveyDataset4. The test lowers the case of the proposal, because
  // TakenNames stored lower case.
  RETURN_IF_FAILED(wizard.Prepare(common::FreeName(
      static_cast<int>(taken.size()) + 1, [](int number) { return u"SurveyDataset" + os::Digits(number); },
      [&](const std::u16string& name) { return taken.contains(os::Lower(name)); })));
  const HRESULT result = wizard.Show(Window());
  // Giving up is no error for the host, so S_FALSE becomes S_OK and the catalog stays as it is.
  if (result != S_OK) return FAILED(result) ? result : S_OK;
  // The result isn't checked, since the dataset exists even if its entry can't be added. The
  // workspace is what gets selected afterwards.
  ShowInCatalog(wizard.dataset(), object);
  Show(object);
  return S_OK;
}

}  // namespace treehost
