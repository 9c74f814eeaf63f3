/*
 * Shows survey datasets as a tree of folders and surveys, in which the user creates, renames,
 * moves, deletes and locks them. Contents are read when an item is first expanded: the tree's
 * notice reaches OnTree, which calls Fill. objects_ holds a reference to the object of each item,
 * and the items carry the bare pointer, so an entry must last as long as its item. After a change,
 * FillAgain rebuilds the branch from the database and SelectObject finds the object again, since
 * the old item handles are gone by then.
 */
#include "fieldpages/manager/manager_dialog.h"

#include <algorithm>

#include "com/errors.h"
#include "com/module.h"
#include "common/errors.h"
#include "common/free_name.h"
#include "common/message_box.h"
#include "common/objects/database_failure.h"
#include "common/surveys/lock_state.h"
#include "common/surveys/new_survey.h"
#include "fieldpages/manager/locking_page.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/state_pictures.h"
#include "idl/host_array.h"
#include "idl/sheetbox.h"
#include "os/numbers.h"
#include "ui/dialogs/property_page.h"

namespace fieldpages {

namespace {

// Positions in the image list made from the IDB_TREE strip, so the order here must match the
// pictures there.
enum Picture { kFolder = 0, kOpenFolder = 1, kSurvey = 2, kDataset = 3 };

std::u16string NameOf(IHostDataset* object) {
  com::String name;
  object->GetName(name.Out());
  return name.str();
}

using Objects = std::vector<com::Ref<IHostDataset>>;

struct Contents {
  Objects folders, surveys;
};

// Takes the result of the call that opened the list, then walks the list until Next returns
// something other than S_OK. Only an error that IsOfDatabase recognises is passed on; another one
// just ends the list. The list has to be a reference: the call that fills it is an argument of the
// same call, and a copy could be made before it has run.
template <class Item, class List>
HRESULT Read(HRESULT opened, const com::Ref<List>& list, Objects* items) {
  for (com::Ref<Item> item; opened == S_OK && list && (opened = list->Next(item.Out())) == S_OK && item;)
    items->push_back(item);
  return common::IsOfDatabase(opened) ? opened : S_OK;
}

// What can be opened, but no part of what the database can't tell just now.
HRESULT ReadContents(const com::Ref<IHostDataset>& container, Contents* contents) {
  com::Ref<IEnumSurveyFolder> folders;
  com::Ref<IEnumSurvey> surveys;
  const auto outer = container.As<ISurveyFolderContainer>();
  const auto owner = container.As<ISurveyContainer>();
  // An object that lacks one of the two interfaces has no contents, which is no failure.
  if (!outer || !owner) return S_OK;
  RETURN_IF_FAILED(Read<ISurveyFolder>(outer->get_SurveyFolders(folders.Out()), folders, &contents->folders));
  return Read<ISurvey>(owner->get_Surveys(surveys.Out()), surveys, &contents->surveys);
}

// Only what is known to be empty is.
bool IsEmpty(const com::Ref<IHostDataset>& container) {
  int32_t surveys = 0, folders = 0;
  const auto owner = container.As<ISurveyContainer>();
  const auto outer = container.As<ISurveyFolderContainer>();
  // An interface that is missing counts as zero, but a count that fails makes the whole answer
  // false. Such a folder keeps its expand button, and Delete asks the question for a full folder.
  return (!owner || SUCCEEDED(owner->get_SurveyCount(&surveys))) &&
         (!outer || SUCCEEDED(outer->get_SurveyFolderCount(&folders))) && surveys == 0 && folders == 0;
}

// For a dataset or a folder in one. A survey is neither, so DeleteContents asks the survey itself
// for its dataset.
com::Ref<ISurveyDataset> DatasetOf(const com::Ref<IHostDataset>& container) {
  com::Ref<ISurveyDataset> dataset = container.As<ISurveyDataset>();
  if (const auto folder = container.As<ISurveyFolder>()) folder->get_SurveyDataset(dataset.Out());
  return dataset;
}

voskSurveyLockState LockStateOf(ISurveyLock* lock) {
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  if (lock) lock->get_LockState(&state);
  return state;
}

}  // namespace

// The functions for the drag read dragged_ when they are called, so it must be set before
// drag_.Begin. ToggleLock calls locked without a test, so it must hold a function.
ManagerDialog::ManagerDialog(const std::vector<ManagedDataset>& datasets, std::function<void()> locked)
    : Dialog(IDD_MANAGER),
      datasets_(datasets),
      locked_(std::move(locked)),
      drag_([this](ui::TreeItem target) { return CanMove(dragged_, target); },
            [this](ui::TreeItem target) { Move(dragged_, target); }) {}

ManagerDialog::~ManagerDialog() {
  ui::DeleteObject(pictures_);
  ui::DeleteObject(boxes_);
}

// ---- the tree

bool ManagerDialog::OnInitDialog() {
  const ui::WaitCursor wait;
  const ui::HBITMAP strip = ui::LoadBitmap(IDB_TREE);
  pictures_ = ui::CreateImageList(strip, 16);
  ui::DeleteObject(strip);
  boxes_ = LoadStatePictures();
  tree_ = ui::FindHandler<ui::TreeView>(Item(IDC_TREE));
  tree_->SetImages(pictures_, boxes_);
  ui::SetWindowText(hwnd(), os::Text(IDS_MANAGER));
  bool hasLocks = false;
  for (const ManagedDataset& managed : datasets_) {
    Insert(managed.dataset, 0);
    hasLocks |= common::IsShared(managed.dataset);
  }
  ui::ShowWindow(Item(IDC_ABOUT_LOCKS), hasLocks ? ui::SW_SHOW : ui::SW_HIDE);
  // Expanding the first dataset sends the notice that fills it; the others are read when the user
  // opens them.
  const ui::TreeItem first = tree_->FirstChild(0);
  tree_->Expand(first);
  tree_->Select(first);
  EnableButtons();
  ui::SetFocus(tree_->hwnd());
  // The focus has just been put in the tree; true would let the dialog choose a control itself.
  return false;
}

ui::TreeItem ManagerDialog::Insert(IHostDataset* object, ui::TreeItem parent) {
  const com::Ref<IHostDataset> shown(object);
  const int picture = shown.As<ISurvey>() ? kSurvey : shown.As<ISurveyFolder>() ? kFolder : kDataset;
  // The expand button comes from the counts in the database, as the children are not in the tree
  // yet.
  const ui::TreeItem item = tree_->Insert({.text = NameOf(object),
                                           .image = picture,
                                           .hasChildren = picture != kSurvey && !IsEmpty(shown),
                                           .data = reinterpret_cast<ui::LPARAM>(object)},
                                          parent);
  // This reference keeps the pointer in the item's data valid until TVN_DELETEITEM erases the
  // entry. It must be there before ShowLock, which looks the object up by its item.
  objects_[item] = shown;
  if (picture == kSurvey) ShowLock(item);
  return item;
}

// Finds the entry by the identity of the COM object, so another pointer to the same dataset will
// do. The result points into datasets_ and may be used to change it, as NewSurvey does.
ManagedDataset* ManagerDialog::ManagedAt(ui::TreeItem container) {
  const auto dataset = DatasetOf(At<IHostDataset>(container));
  const auto managed = std::ranges::find_if(
      datasets_, [&](const ManagedDataset& other) { return com::SameObject(other.dataset, dataset); });
  return managed == datasets_.end() ? nullptr : &*managed;
}

bool ManagerDialog::Fill(ui::TreeItem container) {
  const ui::WaitCursor wait;
  Contents contents;
  // Everything is read before the first item is inserted, so a failure leaves no half-filled
  // branch.
  if (FAILED(ReadContents(At<IHostDataset>(container), &contents))) return false;
  const ManagedDataset* const managed = ManagedAt(container);
  // An empty list in ManagedDataset means no restriction. With survey A listed and A and B in the
  // folder, only A gets an item; folders are shown in either case.
  const auto hidden = [&](const auto& survey) {
    return managed && !managed->surveys.empty() &&
           std::ranges::none_of(managed->surveys,
                                [&](const auto& shown) { return com::SameObject(shown, survey); });
  };
  for (const auto& folder : contents.folders) Insert(folder, container);
  for (const auto& survey : contents.surveys) {
    if (!hidden(survey)) Insert(survey, container);
  }
  Sort(container);
  return true;
}

// Folders first, each kind by name.
void ManagerDialog::Sort(ui::TreeItem container) {
  const auto place = [](ui::LPARAM data) {
    auto* const object = reinterpret_cast<IHostDataset*>(data);
    // False is less than true, so a folder named Z ranks before a survey named A. The name comes
    // from the object, not from the item's text, which may also contain the holder of a lock.
    return std::pair(static_cast<bool>(com::Query<ISurvey>(object)), NameOf(object));
  };
  tree_->Sort(container, [&](ui::LPARAM a, ui::LPARAM b) { return place(a) < place(b) ? -1 : 0; });
}

void ManagerDialog::ShowWhetherEmpty(ui::TreeItem container) {
  ui::TreeView::Fields fields = tree_->Get(container);
  fields.hasChildren = !IsEmpty(At<IHostDataset>(container));
  tree_->Set(container, fields);
}

// Folders below that were open stay so.
void ManagerDialog::FillAgain(ui::TreeItem container) {
  // Objects, not items, since the items are about to be deleted. Each deletion also erases from
  // objects_, so this has to be collected beforehand, and the references here keep the objects
  // alive.
  Objects open;
  for (const auto& [item, object] : objects_) {
    if (tree_->IsExpanded(item) && tree_->IsWithin(item, container)) open.push_back(object);
  }
  while (const ui::TreeItem child = tree_->FirstChild(container)) tree_->Delete(child);
  ShowWhetherEmpty(container);
  // Closed first, so that Expand in Open is a change again and sends the notice in which Fill
  // runs.
  tree_->Collapse(container, false);
  Open(container, open);
}

// Expand fills the container before its children are listed. Only children found in the list are
// followed, so a folder that was open inside a closed one stays closed until the user opens it.
void ManagerDialog::Open(ui::TreeItem container, const Objects& folders) {
  tree_->Expand(container);
  for (const ui::TreeItem child : tree_->Children(container)) {
    const auto object = At<IHostDataset>(child);
    if (std::ranges::any_of(folders, [&](const auto& folder) { return com::SameObject(folder, object); }))
      Open(child, folders);
  }
}

// When no child is the object, because it is gone or could not be read, the container itself is
// selected.
void ManagerDialog::SelectObject(IHostDataset* object, ui::TreeItem container) {
  ui::TreeItem place = container;
  for (const ui::TreeItem child : tree_->Children(container)) {
    if (com::SameObject(At<IHostDataset>(child), object)) place = child;
  }
  tree_->Select(place);
  tree_->EnsureVisible(place);
}

void ManagerDialog::ShowLock(ui::TreeItem item) {
  const auto survey = At<IHostDataset>(item);
  const auto lock = survey.As<ISurveyLock>();
  // Without a lock or a shared workspace the item gets no box. Its state image stays 0, by which
  // ToggleLock knows it.
  if (!lock || !common::IsShared(survey)) return;
  com::String holder;
  common::RefreshLock(lock);
  const bool held = IsHeld(item);
  if (held) lock->get_LockedBy(holder.Out());
  ui::TreeView::Fields fields = tree_->Get(item);
  // The name is put together anew each time; adding to the old text would repeat the holder.
  fields.text = NameOf(survey);
  if (!holder.empty()) fields.text += os::Text(IDS_LOCKED_BY) + holder.str();
  fields.stateImage = held ? kFixed : LockStateOf(lock) == voskSurveyLockStateCurrentUser ? kChecked : kClear;
  tree_->Set(item, fields);
}

// Whether the lock is out of this user's reach here. An item without ISurveyLock has the state
// unknown and is not held. It doesn't refresh the state, so ShowLock does that first.
bool ManagerDialog::IsHeld(ui::TreeItem item) const {
  const voskSurveyLockState state = LockStateOf(At<ISurveyLock>(item));
  return state == voskSurveyLockStateDifferentUser || state == voskSurveyLockStateCurrentUserEditLock ||
         state == voskSurveyLockStateVersionedWorkspace;
}

void ManagerDialog::EnableButtons() {
  const ui::TreeItem item = tree_->Selected();
  // The datasets at the top have no parent and can't be deleted. A folder is offered whatever the
  // locks in it; DeleteContents checks those.
  ui::EnableWindow(Item(IDC_DELETE), tree_->Parent(item) && (IsContainer(item) || !IsHeld(item)));
}

// Where new objects go: into the selected folder or dataset, or beside the selected survey.
ui::TreeItem ManagerDialog::TargetContainer() const {
  const ui::TreeItem item = tree_->Selected();
  return IsContainer(item) ? item : tree_->Parent(item);
}

// ---- what the user does

ui::LRESULT ManagerDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // The drag sees each message first, and what it handles goes no further.
  if (drag_.OnMessage(message)) return 0;
  if (message == ui::WM_NOTIFY && tree_) {
    const auto& notice = *reinterpret_cast<const ui::TreeViewNotice*>(lParam);
    if (notice.header.idFrom == IDC_TREE) return OnTree(notice);
  }
  if (message == ui::WM_HELP) return ui::ShowControlHelp(hwnd(), lParam, os::Text(IDS_HELP));
  return Dialog::OnMessage(message, wParam, lParam);
}

ui::LRESULT ManagerDialog::OnTree(const ui::TreeViewNotice& notice) {
  switch (notice.header.code) {
    case ui::TVN_ITEMEXPANDING: {
      // Returning 1 keeps the item closed when its contents can't be read. Items that already have
      // children are not read again; FillAgain does that.
      if (notice.expand && !tree_->FirstChild(notice.item) && !Fill(notice.item)) return 1;
      ui::TreeView::Fields fields = tree_->Get(notice.item);
      if (fields.image != kDataset) fields.image = notice.expand ? kOpenFolder : kFolder;
      tree_->Set(notice.item, fields);
      return 0;
    }
    case ui::TVN_SELCHANGED:
      EnableButtons();
      return 0;
    case ui::TVN_DELETEITEM:
      objects_.erase(notice.item);
      return 0;
    case ui::NM_CLICK:
      if (tree_->HitTest(notice.point).part == ui::TreeView::Part::kStateIcon) ToggleLock(notice.item);
      return 0;
    case ui::TVN_KEYDOWN:
      if (notice.key == ui::VK_SPACE) ToggleLock(tree_->Selected());
      if (notice.key == ui::VK_F2) tree_->EditLabel(tree_->Selected());
      // The key follows the button, so both obey the conditions in EnableButtons.
      if (notice.key == ui::VK_DELETE && ui::IsWindowEnabled(Item(IDC_DELETE))) Delete();
      return 0;
    case ui::TVN_BEGINDRAG:
      if (!tree_->Parent(notice.item)) return 0;
      dragged_ = notice.item;
      drag_.Begin(hwnd(), tree_, ui::PictureOf(tree_, dragged_), dragged_);
      return 0;
    case ui::TVN_BEGINLABELEDIT:
      // True refuses the edit: for the datasets at the top and for surveys that are held.
      return !tree_->Parent(notice.item) || IsHeld(notice.item);
    case ui::TVN_ENDLABELEDIT:
      // True lets the tree take the new text. There is no text when the user cancelled, and an
      // empty name is turned down.
      return notice.text && !notice.text->empty() && Rename(notice.item, *notice.text);
    default:
      return 0;
  }
}

void ManagerDialog::OnCommand(int id, int code) {
  switch (id) {
    case IDC_NEW_FOLDER:
      return NewFolder();
    case IDC_NEW_SURVEY:
      return NewSurvey();
    case IDC_DELETE:
      return Delete();
    case IDC_CLOSE:
      return EndDialog(ui::IDCANCEL);
    case ui::IDOK:  // Enter in the tree, perhaps once too often after a name
      return;
    default:
      Dialog::OnCommand(id, code);
  }
}

// What the database said, or a clearer text for the usual cases. Then the item stands among what others have
// left there: it may be gone.
void ManagerDialog::TellFailure(HRESULT result, ui::TreeItem item) {
  com::Ref<IErrorInfo> error;
  // Fetched before anything else can replace it. NewFolder, Delete, Rename and Move clear it
  // before their call, so that no older text is shown for the new failure.
  com::GetErrorInfo(&error);
  std::u16string text = common::DescribeErrorInfo(error);
  if (result == E_INVALIDARG || result == E_SDB_DUPLICATEOBJECTNAME) text = os::Text(IDS_NAME_TAKEN);
  if (result == E_SDB_NOACCESS) text = os::Text(IDS_LOCK_FIRST);
  if (result == E_SDB_OBJECTDELETED && text.empty()) text = os::Text(IDS_DELETED_BY_OTHERS);
  if (text.empty()) text = common::PageErrorText(result, IDS_UNEXPECTED, ISurveyDataset::iid, nullptr, true);
  ui::MessageBox(hwnd(), text, os::Text(IDS_ERROR), ui::MB_OK | ui::MB_ICONWARNING);
  const ui::TreeItem parent = tree_->Parent(item);
  if (!parent) return;
  // Kept before FillAgain deletes the item, so that the object can be looked for among the new
  // ones.
  const auto object = At<IHostDataset>(item);
  FillAgain(parent);
  SelectObject(object, parent);
}

// Under a name that is free; the user changes it at once or leaves it.
void ManagerDialog::NewFolder() {
  const ui::TreeItem target = TargetContainer();
  const auto container = At<IHostDataset>(target);
  const auto folders = container.As<ISurveyFolderContainer>();
  if (!folders) return;
  const com::String name(common::FreeName(
      1, [](int number) { return os::Text(IDS_NEW_FOLDER) + os::Digits(number); },
      [&](const std::u16string& proposed) {
        com::Ref<ISurveyFolder> other;
        // A look-up that fails finds nothing, and the name counts as free; CreateSurveyFolder then
        // has the last word.
        folders->get_SurveyFolderByName(com::String(proposed).get(), other.Out());
        return static_cast<bool>(other);
      }));
  com::Ref<ISurveyFolder> folder;
  const auto parent = container.As<ISurveyFolder>();
  // After the search for a name, whose look-ups may have left an error of their own.
  com::SetErrorInfo(nullptr);
  const HRESULT result = parent
                             ? parent->CreateSurveyFolder(name.get(), folder.Out())
                             : container.As<ISurveyDataset>()->CreateSurveyFolder(name.get(), folder.Out());
  if (FAILED(result)) return TellFailure(result, target);
  FillAgain(target);
  SelectObject(folder, target);
  // Unless the tree couldn't be read again: what is selected then is the folder above.
  if (com::SameObject(At<IHostDataset>(tree_->Selected()), folder)) tree_->EditLabel(tree_->Selected());
}

void ManagerDialog::NewSurvey() {
  const ui::TreeItem target = TargetContainer();
  com::Ref<ISurvey> survey;
  const HRESULT result = common::ShowNewSurveyWizard(At<IHostDataset>(target), hwnd(),
                                                     {.title = IDS_NEW_SURVEY, .unexpected = IDS_UNEXPECTED},
                                                     voskSurveyDlgStartupCascaded, &survey);
  if (FAILED(result)) return TellFailure(result, target);
  // Success without a survey: none was created, so there is nothing to show.
  if (!survey) return;
  // It shows also where only some surveys do.
  ManagedDataset* const managed = ManagedAt(target);
  // Only a list that already restricts is added to. In an empty one, which shows everything, this
  // single entry would hide all other surveys of the dataset.
  if (managed && !managed->surveys.empty()) managed->surveys.push_back(survey);
  FillAgain(target);
  SelectObject(survey, target);
}

void ManagerDialog::Delete() {
  const ui::TreeItem item = tree_->Selected(), parent = tree_->Parent(item);
  const auto object = At<IHostDataset>(item);
  const int question = !IsContainer(item) ? IDS_DELETE_SURVEY
                       : IsEmpty(object)  ? IDS_DELETE_FOLDER
                                          : IDS_DELETE_FULL_FOLDER;
  if (!parent || ui::MessageBox(hwnd(), os::Text(question), os::Text(IDS_DELETE),
                                ui::MB_YESNO | ui::MB_ICONQUESTION | ui::MB_DEFBUTTON2) != ui::IDYES) {
    return;
  }
  const ui::WaitCursor wait;
  // What is selected afterwards: the next item, or the one before when the last is deleted. Its
  // object is kept, as FillAgain replaces the items.
  ui::TreeItem next = tree_->NextSibling(item) ? tree_->NextSibling(item) : tree_->PreviousSibling(item);
  const auto neighbour = At<IHostDataset>(next);
  // Read while the object still exists; it serves to look for the folder after the deletion.
  const com::String name(NameOf(object));
  com::SetErrorInfo(nullptr);
  const HRESULT result = com::Guard([&] { return DeleteContents(object); });
  // What is still there stays selected: the next key must not mean its neighbour.
  if (FAILED(result)) return TellFailure(result, item);
  com::Ref<ISurveyFolder> kept;  // for hidden surveys in it
  if (object.As<ISurveyFolder>())
    At<ISurveyFolderContainer>(parent)->get_SurveyFolderByName(name.get(), kept.Out());
  FillAgain(parent);
  SelectObject(kept ? kept.As<IHostDataset>() : neighbour, parent);
  if (kept || result == S_FALSE)
    ui::MessageBox(hwnd(), os::Text(IDS_HIDDEN_SURVEYS), os::Text(IDS_DELETE), ui::MB_OK);
}

// All surveys at once, since they may use each other's points, and none when one is refused; then the
// folders, the deepest first. S_FALSE: some are only hidden, since others use their points.
HRESULT ManagerDialog::DeleteContents(const com::Ref<IHostDataset>& object) {
  com::Ref<IHostArray> surveys;
  com::Variant codes;
  Objects folders;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &surveys));
  if (object.As<ISurvey>()) {
    RETURN_IF_FAILED(surveys->Add(object));
  } else {
    folders.push_back(object);
  }
  // Breadth first, while the list grows: hence an index, as insert may move the elements. If F
  // holds A and B, and A holds C, the list becomes F, A, B, C. Each folder comes after the one it
  // is in, so going backwards deletes C, B, A, F.
  for (std::size_t i = 0; i < folders.size(); ++i) {
    Contents contents;
    RETURN_IF_FAILED(ReadContents(folders[i], &contents));
    for (const auto& survey : contents.surveys) {
      const auto lock = survey.As<ISurveyLock>();
      // Each survey in a folder must be locked by this user, including those that the tree doesn't
      // show. Nothing has been deleted yet when this returns.
      if (!lock || FAILED(common::RefreshLock(lock)) || LockStateOf(lock) != voskSurveyLockStateCurrentUser)
        return E_SDB_NOACCESS;
      RETURN_IF_FAILED(surveys->Add(survey));
    }
    folders.insert(folders.end(), contents.folders.begin(), contents.folders.end());
  }
  com::Ref<ISurveyDataset> dataset = DatasetOf(object);
  if (const auto survey = object.As<ISurvey>()) RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(dataset->DeleteSurveys(surveys, codes.Out()));
  HRESULT result = S_OK;
  for (const int32_t code : com::ArrayItems<int32_t>(codes, VT_I4)) {
    // One code for each survey. A survey that is already gone counts as done; another failure ends
    // here, before the folders are touched.
    if (code != E_SDB_OBJECTDELETED) RETURN_IF_FAILED(code);  // then others were quicker
    if (code == S_FALSE) result = S_FALSE;
  }
  for (auto folder = folders.rbegin(); folder != folders.rend(); ++folder) {
    RETURN_IF_FAILED((*folder)->Delete());
  }
  return result;
}

bool ManagerDialog::Rename(ui::TreeItem item, const std::u16string& name) {
  const auto object = At<IHostDataset>(item);
  // Unchanged, so the database isn't asked and the label is simply accepted.
  if (name == NameOf(object)) return true;
  com::SetErrorInfo(nullptr);
  const HRESULT result = object->Rename(com::String(name).get());
  if (FAILED(result)) {
    TellFailure(result, item);
    return false;
  }
  // The label changes only after this returns true, but Sort asks the object, which has its new
  // name already.
  Sort(tree_->Parent(item));
  tree_->EnsureVisible(item);
  return true;
}

// Others may have been quicker, or the user himself in another window. The box that he saw tells what he
// wants, and shows the state that is read afterwards.
void ManagerDialog::ToggleLock(ui::TreeItem item) {
  const auto lock = At<ISurveyLock>(item);
  const int shown = tree_->Get(item).stateImage;
  if (!lock || shown == 0) return;
  common::RefreshLock(lock);
  const voskSurveyLockState state = LockStateOf(lock);
  // A lock is touched only if the box and the fresh state agree. With a clear box and a state that
  // has become DifferentUser, neither line applies, and ShowLock turns the box into the fixed one.
  if (shown == kChecked && state == voskSurveyLockStateCurrentUser) lock->Unlock();
  if (shown != kChecked && state == voskSurveyLockStateNone) TakeLock(lock);
  ShowLock(item);
  EnableButtons();
  // Called after each attempt, whether or not the lock has changed.
  locked_();
}

bool ManagerDialog::CanMove(ui::TreeItem item, ui::TreeItem target) const {
  // The target must be another folder or dataset, not inside the item that is moved, and in the
  // same survey dataset. The item's parent is asked for that, since the item may be a survey, for
  // which DatasetOf finds nothing.
  return IsContainer(target) && target != tree_->Parent(item) && !tree_->IsWithin(target, item) &&
         com::SameObject(DatasetOf(At<IHostDataset>(target)),
                         DatasetOf(At<IHostDataset>(tree_->Parent(item))));
}

void ManagerDialog::Move(ui::TreeItem item, ui::TreeItem target) {
  const auto object = At<IHostDataset>(item);
  // Null when the target is a dataset: the item then has no parent folder and stands at the top.
  const auto place = At<ISurveyFolder>(target);
  const auto folder = object.As<ISurveyFolder>();
  const ui::TreeItem source = tree_->Parent(item);
  com::SetErrorInfo(nullptr);
  const HRESULT result =
      folder ? folder->putref_ParentFolder(place) : object.As<ISurvey>()->putref_ParentFolder(place);
  if (FAILED(result)) return TellFailure(result, item);
  tree_->Delete(item);
  // The source comes before FillAgain: if the target lies above it, refilling deletes the source
  // item and its handle is no longer valid.
  ShowWhetherEmpty(source);
  // The tree may have no children left here while the database still counts hidden surveys, so
  // both are asked.
  if (!tree_->FirstChild(source)) tree_->Collapse(source, false);
  FillAgain(target);
  SelectObject(object, target);
}

}  // namespace fieldpages
