/*
 * Carries out catalog commands on surveys and their surroundings: creating surveys and folders,
 * locking, bringing hidden surveys back, registering for versioned editing and linking feature
 * classes. WorksOn decides whether a command fits an object; Run then reaches the database object
 * behind the catalog entry and asks it for the interface it needs. The creating commands make the
 * workspace editable first and add a catalog entry afterwards. Two commands replace the common
 * click handling: locking answers an unsuitable selection with an error, and registering goes
 * through everything selected.
 */
#include "treehost/commands/survey_commands.h"

#include <algorithm>

#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/free_name.h"
#include "common/message_box.h"
#include "common/surveys/new_survey.h"
#include "common/values/filled_text.h"
#include "idl/fieldpages.h"
#include "idl/fieldstore_private.h"
#include "idl/host_tables.h"
#include "os/numbers.h"
#include "treehost/surveys/folder_entry.h"
#include "ui/dialogs/dialog.h"

namespace treehost {

namespace {

// Null if the entry stands for no dataset, if the dataset can't be opened, or if it doesn't offer
// T. The caller can't tell these cases apart.
template <class T>
com::Ref<T> Open(IHostCatalogObject* entry) {
  com::Ref<IHostDataset> object;
  const auto dataset = com::Query<IHostCatalogDataset>(entry);
  if (dataset) dataset->get_Dataset(object.Out());
  return object.As<T>();
}

// The host shows why.
HRESULT Refuse(HRESULT result, int reason) {
  return common::ReportErrorWithProgID(result, GUID_NULL, IHostCommand::iid, reason);
}

// Shared by the commands for new surveys and new folders, as datasets and folders can hold both.
bool HoldsSurveys(const com::Ref<IHostCatalogObject>& object) {
  return object.As<IGxSurveyDataset>() || object.As<IGxSurveyFolder>();
}

// Of what the command has created below `parent`.
template <class Entry>
HRESULT AddEntry(IHostDataset* created, IHostCatalogObject* parent, com::Ref<IHostCatalogObject>* child) {
  com::Ref<IHostName> name;
  com::Ref<Entry> entry;
  const auto siblings = com::Query<IHostCatalogObjectChildren>(parent);
  RETURN_IF_FAILED(created->GetFullName(name.Out()));
  RETURN_IF_FAILED(com::Create(&entry));
  // Set before AddChild, so that the catalog gets an entry that already knows its object. Up to
  // there a failure leaves the caller's child as it was.
  RETURN_IF_FAILED(entry->putref_DatasetName(name.As<IHostDatasetName>()));
  return siblings ? siblings->AddChild(entry, child->Out()) : E_NOINTERFACE;
}

}  // namespace

// ---- new surveys

namespace {

constexpr common::CommandTexts kNewSurvey = {.name = u"Benchwise_NewSurvey",
                                             .caption = IDS_NEW_SURVEY,
                                             .tooltip = IDS_NEW_SURVEY_TIP,
                                             .message = IDS_NEW_SURVEY_MESSAGE,
                                             .category = IDS_NEW_OBJECT,
                                             .helpFile = IDS_HELP_FILE,
                                             .helpContext = 2602};

}  // namespace

NewSurveyCommand::NewSurveyCommand() : CatalogCommand(kNewSurvey) {}

bool NewSurveyCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) { return HoldsSurveys(object); }

HRESULT NewSurveyCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  const ui::WaitCursor wait;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<ISurvey> survey;
  com::Ref<IHostCatalogObject> child;
  bool editable = false;
  const auto container = Open<IHostDataset>(object);
  if (!container) return E_UNEXPECTED;
  RETURN_IF_FAILED(container->GetWorkspace(workspace.Out()));
  common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), IDS_NEW_SURVEY_MESSAGE, true);
  // Not getting the workspace editable ends the command quietly, as does leaving the wizard below
  // without a survey.
  if (!editable) return S_OK;
  RETURN_IF_FAILED(common::ShowNewSurveyWizard(container, Window(),
                                               {.title = IDS_SURVEY_WIZARD, .unexpected = IDS_UNEXPECTED},
                                               voskSurveyDlgStartupCenterScreen, &survey));
  if (!survey) return S_OK;
  // The result isn't checked: the survey is in the database by now, whether or not its entry can
  // be added. The container is what gets selected.
  AddEntry<SurveyEntry>(survey, object, &child);
  Show(object);
  return S_OK;
}

// ---- new folders

namespace {

constexpr common::CommandTexts kNewFolder = {.name = u"Benchwise_NewSurveyFolder",
                                             .caption = IDS_NEW_FOLDER,
                                             .tooltip = IDS_NEW_FOLDER_TIP,
                                             .message = IDS_NEW_FOLDER_MESSAGE,
                                             .category = IDS_NEW_OBJECT,
                                             .helpFile = IDS_HELP_FILE,
                                             .helpContext = 2606};

// Looks for a free name, then creates the folder in whatever the container is. Folders and
// datasets share the interface for looking names up, but each has its own CreateSurveyFolder,
// hence the two queries at the end.
HRESULT CreateFolder(const com::Ref<IHostDataset>& container, com::Ref<ISurveyFolder>* folder) {
  const auto folders = container.As<ISurveyFolderContainer>();
  if (!folders) return E_UNEXPECTED;
  const std::u16string base = os::Text(IDS_NEW_FOLDER_NAME);
  const auto taken = [&](const std::u16string& name) {
    com::Ref<ISurveyFolder> other;
    // The result isn't needed: a lookup that fails leaves the reference null, and the name counts
    // as free.
    folders->get_SurveyFolderByName(com::String(name).get(), other.Out());
    return static_cast<bool>(other);
  };
  // Number 0 stands for the plain base name; 2 gives the base with "(2)" behind it.
  const std::u16string name = common::FreeName(
      0, [&](int number) { return number == 0 ? base : base + u"(" + os::Digits(number) + u")"; }, taken);
  // Tested once more, so that a name that is still taken ends here and isn't sent to the database.
  if (taken(name)) return E_FAIL;
  const auto parent = container.As<ISurveyFolder>();
  const auto dataset = container.As<ISurveyDataset>();
  if (parent) return parent->CreateSurveyFolder(com::String(name).get(), folder->Out());
  return dataset ? dataset->CreateSurveyFolder(com::String(name).get(), folder->Out()) : E_UNEXPECTED;
}

}  // namespace

NewFolderCommand::NewFolderCommand() : CatalogCommand(kNewFolder) {}

bool NewFolderCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) { return HoldsSurveys(object); }

HRESULT NewFolderCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  const ui::WaitCursor wait;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<ISurveyFolder> folder;
  com::Ref<IHostCatalogObject> child;
  const auto container = Open<IHostDataset>(object);
  // A failure from here to the creation doesn't return at once. It leaves the folder null, and all
  // such cases end in the one message below.
  if (container && SUCCEEDED(container->GetWorkspace(workspace.Out()))) {
    bool editable = false;
    common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), IDS_NEW_FOLDER_MESSAGE, true);
    if (!editable) return S_OK;
    // Clears what earlier calls left behind, so that error information found afterwards belongs to
    // the creation.
    com::SetErrorInfo(nullptr);
    CreateFolder(container, &folder);
  }
  if (!folder) {
    common::ShowResourceMessageBox(os::ModuleResources(), IDS_UNEXPECTED, IDS_ERROR, true, Window());
    return E_FAIL;
  }
  // Checked here, unlike for a new survey, because the next step needs the entry to edit its name.
  RETURN_IF_FAILED(AddEntry<FolderEntry>(folder, object, &child));
  EditName(child);
  return S_OK;
}

// Opens the label of the new entry for typing. BeginEdit takes no argument, so the entry has to be
// selected in the view first, and the view gets the keyboard focus before that. A view without
// label editing leaves the folder under the name it was created with.
void NewFolderCommand::EditName(IHostCatalogObject* folder) {
  com::Ref<IHostCatalogView> view;
  application()->get_ActiveView(view.Out());
  const auto labels = view.As<IHostCatalogLabelEdit>();
  if (!labels) return;
  ui::SetFocus(Window());
  if (const auto selection = Selection()) selection->SelectInView(folder, 0, 0);
  labels->BeginEdit();
}

// ---- locks

namespace {

constexpr common::CommandTexts kLock = {.name = u"Benchwise_LockSurvey",
                                        .caption = IDS_LOCK,
                                        .tooltip = IDS_LOCK_TIP,
                                        .message = IDS_LOCK_MESSAGE,
                                        .category = IDS_PRODUCT,
                                        .helpFile = IDS_HELP_FILE,
                                        .helpContext = 2600};

bool Ask(int question) {
  return ui::MessageBox(0, os::Text(question), os::Text(IDS_LOCKING), ui::MB_YESNO | ui::MB_ICONQUESTION) ==
         ui::IDYES;
}
void Say(const std::u16string& text) { ui::MessageBox(0, text, os::Text(IDS_LOCKING)); }

// False: nobody holds the lock.
bool TellOwner(ISurveyLock* lock) {
  com::String owner;
  lock->get_LockedBy(owner.Out());
  if (owner.empty()) return false;
  std::u16string text = os::Text(IDS_LOCKED_BY);
  // Replaces only the first "%s", two characters long. A text without one is shown unchanged.
  if (const auto place = text.find(u"%s"); place != text.npos) text.replace(place, 2, owner.view());
  Say(text);
  return true;
}

// False: it isn't the user's own. A computer that is broken or has got another name can't end its lock.
bool EndOwnElsewhere(ISurveyLock* lock) {
  const auto elsewhere = com::Query<ILockElsewhere>(lock);
  com::String computer;
  if (!elsewhere || FAILED(elsewhere->get_Computer(computer.Out())) || computer.empty()) return false;
  // The second button, No, is the default, so pressing Enter alone doesn't end the lock. Declining
  // returns true as well: the user has just read where the lock is held and needs no further
  // message about the owner.
  if (ui::MessageBox(0, common::FilledText(IDS_ASK_END_ELSEWHERE, {computer}), os::Text(IDS_LOCKING),
                     ui::MB_YESNO | ui::MB_ICONWARNING | ui::MB_DEFBUTTON2) != ui::IDYES)
    return true;
  // A failure gives false, and the caller then names the owner instead.
  return SUCCEEDED(elsewhere->EndEditing());
}

HRESULT Lock(ISurveyLock* lock) {
  com::Ref<IErrorInfo> reason;
  com::SetErrorInfo(nullptr);
  const HRESULT result = lock->Lock();
  // Taken out before TellOwner, whose calls may replace it, and put back only if the failure goes
  // on to the host.
  com::GetErrorInfo(&reason);
  if (SUCCEEDED(result) || TellOwner(lock)) return S_OK;  // someone was quicker
  com::SetErrorInfo(reason);
  return result;
}

}  // namespace

LockCommand::LockCommand() : CatalogCommand(kLock) {}

bool LockCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) {
  return static_cast<bool>(object.As<IGxSurvey>());
}

// Replaces the common version, which ignores a click without a suitable target. Here the user is
// told that no survey is selected.
HRESULT LockCommand::OnClick() {
  com::Ref<IHostCatalogObject> object;
  if (application()) application()->get_SelectedObject(object.Out());
  return object && WorksOn(object) ? com::Guard([&] { return Run(object); }) : Refuse(E_FAIL, IDS_NO_SURVEY);
}

HRESULT LockCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  const ui::WaitCursor wait;
  com::Ref<IHostWorkspace> workspace;
  // Starts as a server, so a workspace whose type can't be read isn't mistaken for a local one,
  // for which the command ends with a message.
  HostWorkspaceType type = hostServerWorkspace;
  const auto survey = Open<ISurvey>(object);
  if (!survey || FAILED(survey->GetWorkspace(workspace.Out())) || !workspace) return E_FAIL;
  workspace->get_Type(&type);
  if (type == hostLocalWorkspace) {
    Say(os::Text(IDS_NO_LOCKS));
    return S_OK;
  }
  const auto lock = survey.As<ISurveyLock>();
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  if (!lock) return E_FAIL;
  // Asks for the current state first, since another user may have locked or released the survey
  // since it was last read.
  lock->RefreshLockState();
  RETURN_IF_FAILED(lock->get_LockState(&state));
  switch (state) {
    case voskSurveyLockStateNone:
      // The lock may still be taken by someone else while the question is open; Lock deals with
      // that.
      return Ask(IDS_ASK_LOCK) ? Lock(lock) : S_OK;
    case voskSurveyLockStateCurrentUser: {
      // Answering No leaves the lock in place and counts as success.
      const HRESULT result = Ask(IDS_ASK_UNLOCK) ? lock->Unlock() : S_OK;
      return FAILED(result) ? Refuse(result, IDS_NOT_UNLOCKED) : result;
    }
    case voskSurveyLockStateDifferentUser:
      // The user's own lock from another computer arrives in this case too, so that is tried
      // first. The owner is named only when it turns out not to be one, or when ending it failed.
      if (!EndOwnElsewhere(lock)) TellOwner(lock);
      return S_OK;
    case voskSurveyLockStateCurrentUserEditLock: {
      VARIANT_BOOL corrected = VARIANT_FALSE;
      // If the call fails, the flag stays false and the user reads that the edit lock is held.
      lock->ValidateEditLock(&corrected);
      Say(os::Text(corrected ? IDS_EDIT_LOCK_CORRECTED : IDS_EDIT_LOCK_HELD));
      return S_OK;
    }
    // The unknown state that the variable starts with ends here as well.
    default:
      return E_FAIL;
  }
}

// ---- bringing hidden surveys back

namespace {

constexpr common::CommandTexts kUndelete = {.name = u"Benchwise_UndeleteSurvey",
                                            .caption = IDS_UNDELETE,
                                            .tooltip = IDS_UNDELETE_TIP,
                                            .message = IDS_UNDELETE_MESSAGE,
                                            .category = IDS_PRODUCT,
                                            .helpFile = IDS_HELP_FILE,
                                            .helpContext = 2608,
                                            .bitmap = IDB_UNDELETE};

// The one below `container` that isn't hidden.
com::Ref<IHostCatalogObject> FindSurvey(IHostCatalogObject* container, std::u16string_view name) {
  // Searches depth first and returns the first match. For a list of folder F and survey B, a B
  // inside F is found before the one beside it. Names have to agree exactly, including case.
  com::Ref<IHostCatalogObjectContainer> list;
  const auto children = com::Query<IHostCatalogObjectChildren>(container);
  if (children) children->get_Children(list.Out());
  for (const auto& child : host::ReadList(list)) {
    com::String own;
    child->get_Name(own.Out());
    if (child.As<IGxSurvey>() && !IsHidden(child) && own.view() == name) return child;
    // Only folders are searched further; other entries have no surveys below them that count here.
    if (!child.As<IGxSurveyFolder>()) continue;
    if (const auto survey = FindSurvey(child, name)) return survey;
  }
  return nullptr;
}

}  // namespace

UndeleteCommand::UndeleteCommand() : CatalogCommand(kUndelete) {}

bool UndeleteCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) { return IsHidden(object); }

HRESULT UndeleteCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  com::Ref<IHostName> name;
  com::Ref<ISurveyDatasetName> datasetName;
  com::Ref<IUnknown> opened;
  com::Ref<IHostCatalogObject> parent;
  com::String text;
  RETURN_IF_FAILED(object->get_InternalObjectName(name.Out()));
  RETURN_IF_FAILED(object->get_Name(text.Out()));
  // Leads from the survey's name to that of its dataset, because the dataset is what can bring a
  // survey back, whatever folder the entry is in.
  RETURN_IF_FAILED(name.As<ISurveyName>()->get_SurveyDatasetName(datasetName.Out()));
  const auto opener = datasetName.As<IHostName>();
  if (!opener) return S_OK;
  RETURN_IF_FAILED(opener->Open(opened.Out()));
  const auto dataset = opened.As<ISurveyDataset>();
  if (!dataset) return S_OK;
  // Keeps error information from earlier calls from being taken for that of the attempt below.
  com::SetErrorInfo(nullptr);
  const HRESULT result = dataset->UndeleteSurvey(text.get());
  // A name already in use gets its own explanation. The other failures are put down to the survey
  // being gone.
  if (result == E_SDB_DUPLICATEOBJECTNAME) return Refuse(result, IDS_NAME_IN_USE);
  if (FAILED(result)) return ExplainAbsence(result, object, IDS_NOT_THERE);  // others were quicker

  // Of several with this name another one may have come back, elsewhere even.
  object->get_Parent(parent.Out());
  if (!parent) return S_OK;
  // Refreshing replaces the entries, so the search goes by name and not by the old object. The
  // near parent is tried first; the whole dataset is refreshed and searched only if nothing turns
  // up there.
  RETURN_IF_FAILED(parent->Refresh());
  com::Ref<IHostCatalogObject> survey = FindSurvey(parent, text);
  if (const auto above = DatasetOf(parent); above && !survey) {
    RETURN_IF_FAILED(above->Refresh());
    survey = FindSurvey(above, text);
  }
  // The entries are new ones. With none selected the next key would mean the whole dataset.
  if (survey) Show(survey);
  return S_OK;
}

// ---- edit sessions

namespace {

constexpr common::CommandTexts kRegister = {.name = u"Benchwise_RegisterForEditing",
                                            .caption = IDS_REGISTER,
                                            .tooltip = IDS_REGISTER_TIP,
                                            .message = IDS_REGISTER_MESSAGE,
                                            .category = IDS_PRODUCT,
                                            .helpFile = IDS_HELP_FILE,
                                            .helpContext = 2607};

}  // namespace

RegisterCommand::RegisterCommand() : CatalogCommand(kRegister) {}

// Gives everything selected, or the current location when nothing is. Five selected objects give
// five targets, suitable or not; the callers sort them out with WorksOn.
std::vector<com::Ref<IHostCatalogObject>> RegisterCommand::Targets() {
  com::Ref<IHostCatalogObjectContainer> selected;
  com::Ref<IHostCatalogObject> location;
  const auto selection = Selection();
  if (!selection) return {};
  selection->get_SelectedObjects(selected.Out());
  host::CatalogObjects targets = host::ReadList(selected);
  if (targets.empty() && SUCCEEDED(selection->get_Location(location.Out())) && location) {
    targets.push_back(location);
  }
  return targets;
}

// Asks the dataset's name and not the dataset itself, so enabling the command doesn't call for
// opening every selected object. A question that fails counts as no.
bool RegisterCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) {
  com::Ref<IHostDatasetName> name;
  VARIANT_BOOL can = VARIANT_FALSE;
  const auto entry = object.As<IHostCatalogDataset>();
  if (!entry || FAILED(entry->get_DatasetName(name.Out()))) return false;
  const auto dataset = name.As<ISurveyDatasetName>();
  return dataset && SUCCEEDED(dataset->CanRegisterAsVersioned(&can)) && can;
}

// Enabled as soon as one target fits, since a click skips the others. The answer is set to false
// before the guarded part, so a failure in there leaves the command disabled.
HRESULT RegisterCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  if (!Enabled) return E_POINTER;
  *Enabled = VARIANT_FALSE;
  return com::Guard([&] {
    const auto targets = Targets();
    if (std::any_of(targets.begin(), targets.end(), [this](const auto& object) { return WorksOn(object); })) {
      *Enabled = VARIANT_TRUE;
    }
  });
}

// Stops at the first failure without undoing anything: if the second of three targets fails, the
// first stays registered and the third isn't tried.
HRESULT RegisterCommand::OnClick() {
  const ui::WaitCursor wait;
  return com::Guard([&]() -> HRESULT {
    for (const auto& object : Targets()) {
      if (WorksOn(object)) RETURN_IF_FAILED(Run(object));
    }
    return S_OK;
  });
}

HRESULT RegisterCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  com::Ref<IHostDataset> dataset;
  // Used without a check, because OnClick lets through only what WorksOn has accepted, and that
  // needs the same interface.
  RETURN_IF_FAILED(object.As<IHostCatalogDataset>()->get_Dataset(dataset.Out()));
  const auto registration = dataset.As<IHostVersionRegistration>();
  if (!registration) return S_OK;
  const HRESULT result = registration->RegisterAsVersioned(VARIANT_TRUE);
  // Shown here, where the error information is still fresh. The result is returned too, so that
  // OnClick stops.
  if (FAILED(result)) common::ShowErrorInfoMessageBox(os::ModuleResources(), {}, IDS_ERROR, true);
  return result;
}

// ---- feature classes

namespace {

constexpr common::CommandTexts kLink = {.name = u"Benchwise_FeatureClassToSDSLink",
                                        .caption = IDS_LINK,
                                        .tooltip = IDS_LINK_TIP,
                                        .message = IDS_LINK_MESSAGE,
                                        .category = IDS_PRODUCT,
                                        .helpFile = IDS_HELP_FILE,
                                        .helpContext = 2603};

}  // namespace

LinkCommand::LinkCommand() : CatalogCommand(kLink) {}

// Asks the entry for its type only, which needs no opening; Run opens the feature class when the
// user clicks.
bool LinkCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) {
  HostDatasetType type = hostDatasetTable;
  const auto entry = object.As<IHostCatalogDataset>();
  return entry && SUCCEEDED(entry->get_Type(&type)) && type == hostDatasetFeatureClass;
}

// Shows a sheet with a single page and leaves the linking to it. The feature class is added before
// the page, which has nothing else to work on.
HRESULT LinkCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  com::Ref<IPropertyDlg> sheet;
  VARIANT_BOOL ok = VARIANT_FALSE;
  const auto featureClass = Open<IHostFeatureClass>(object);
  if (!featureClass) return E_UNEXPECTED;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(sheet->AddObject(featureClass));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_FeatureClassSDSLinkPP, VARIANT_FALSE));
  RETURN_IF_FAILED(sheet->DoModal(voskSurveyPropertyDlgSinglePage, static_cast<int32_t>(Window()),
                                  com::String(os::Text(IDS_LINK_PROPERTIES)).get(),
                                  voskSurveyDlgStartupCenterScreen, 0, 0, &ok));
  // Selects the entry only if the sheet reports that it was confirmed. Cancelling is a success
  // without any change of selection.
  if (ok) Show(object);
  return S_OK;
}

}  // namespace treehost
