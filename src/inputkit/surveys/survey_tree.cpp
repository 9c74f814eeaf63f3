/*
 * Shows datasets, folders and surveys as a tree and lets the surveys be check-marked. SetSurveys
 * sorts the surveys into choices_, Fill makes one root node per choice, and FillItem reads the
 * level below a node when it is first expanded. A node's data is an index into items_, whose entry
 * holds the kind, the folder or survey ID and the shared choice. Marks live in the choice; the
 * check pictures are updated from them.
 */
#include "inputkit/surveys/survey_tree.h"

#include "inputkit/resource_ids.h"
#include "os/locale.h"
#include "ui/controls/image_list.h"
#include "ui/drawing/resource_picture.h"

namespace inputkit {

namespace {

constexpr int kImageWidth = 16;
enum Image { kClosedFolder, kOpenFolder, kSurveyImage, kDatasetImage };
enum Mark { kMarked = 2, kUnmarked = 5 };  // pictures of the strip, counted from 1

ui::HIMAGELIST LoadStrip(int id) {
  const ui::HBITMAP strip = ui::LoadBitmap(id);
  const ui::HIMAGELIST list = ui::CreateImageList(strip, kImageWidth);
  // The list is used after the strip is gone, so it must hold its own copy of the pictures.
  ui::DeleteObject(strip);
  return list;
}

}  // namespace

SurveyTree::~SurveyTree() {
  // The window goes first because its tree uses both image lists. A tree view does not free the
  // lists set on it, so they are freed here.
  Destroy();
  ui::DestroyImageList(images_);
  ui::DestroyImageList(states_);
}

// ---- properties

HRESULT SurveyTree::put_Checkmarks(VARIANT_BOOL on) {
  // Fill rebuilds every node and so loses what was expanded and selected. Setting the value it
  // already has must not cost that.
  if ((on != VARIANT_FALSE) == checkmarks_) return S_OK;
  return Set(DISPID_ISurveyTree_Checkmarks, &checkmarks_, on != VARIANT_FALSE, [&] { Fill(); });
}
HRESULT SurveyTree::put_ShowAllFolders(VARIANT_BOOL on) {
  if ((on != VARIANT_FALSE) == showAllFolders_) return S_OK;
  return Set(DISPID_ISurveyTree_ShowAllFolders, &showAllFolders_, on != VARIANT_FALSE, [&] { Fill(); });
}
HRESULT SurveyTree::put_ShowSelAlways(VARIANT_BOOL on) {
  return Set(DISPID_ISurveyTree_ShowSelAlways, &showSelAlways_, on != VARIANT_FALSE, [&] {
    ui::ModifyStyle(tree_.hwnd(), ui::TVS_SHOWSELALWAYS, ui::FlagIf(showSelAlways_, ui::TVS_SHOWSELALWAYS));
  });
}
HRESULT SurveyTree::put_ToolTip(VARIANT_BOOL on) {
  return Set(DISPID_ISurveyTree_ToolTip, &toolTip_, on != VARIANT_FALSE, [&] {
    // The window style is the negative of the property: TVS_NOTOOLTIPS is set when toolTip_ is
    // false.
    ui::ModifyStyle(tree_.hwnd(), ui::TVS_NOTOOLTIPS, ui::FlagIf(!toolTip_, ui::TVS_NOTOOLTIPS));
  });
}

namespace {

using T = ISurveyTree;
constexpr common::ControlProperty<T> kProperties[] = {
    common::DescribeProperty<&T::put_TabStop, &T::get_TabStop>(common::DISPID_TABSTOP),
    common::DescribeProperty<&T::put_Enabled, &T::get_Enabled>(common::DISPID_ENABLED),
    common::DescribeProperty<&T::put_Appearance, &T::get_Appearance>(common::DISPID_APPEARANCE),
    common::DescribeFont<T>(common::DISPID_FONT),
    common::DescribeProperty<&T::put_BorderStyle, &T::get_BorderStyle>(DISPID_ISurveyTree_BorderStyle),
    common::DescribeProperty<&T::put_Checkmarks, &T::get_Checkmarks>(DISPID_ISurveyTree_Checkmarks),
    common::DescribeProperty<&T::put_ShowSelAlways, &T::get_ShowSelAlways>(DISPID_ISurveyTree_ShowSelAlways),
    common::DescribeProperty<&T::put_ListMode, &T::get_ListMode>(DISPID_ISurveyTree_ListMode),
    common::DescribeProperty<&T::put_EnableMoveItems, &T::get_EnableMoveItems>(
        DISPID_ISurveyTree_EnableMoveItems),
    common::DescribeProperty<&T::put_ShowAllFolders, &T::get_ShowAllFolders>(
        DISPID_ISurveyTree_ShowAllFolders),
    common::DescribeProperty<&T::put_ToolTip, &T::get_ToolTip>(DISPID_ISurveyTree_ToolTip),
};
// All properties in the table are stored, so a new entry there is stored as well.
constexpr auto kStored = common::AllNumbers(kProperties);

}  // namespace

std::span<const common::ControlProperty<ISurveyTree>> SurveyTree::Properties() { return kProperties; }
std::span<const int32_t> SurveyTree::StoredProperties() { return kStored; }

// ---- surveys

HRESULT SurveyTree::SetSurveys(IEnumSurvey* Surveys, IEnumSurvey* MarkedSurveys) {
  if (!checkmarks_ && MarkedSurveys) return E_INVALIDARG;
  // Keeps the control alive until the end, even if code called from here releases the last outside
  // reference.
  const com::Ref<ISurveyTree> keep(this);
  const ui::WaitCursor wait;
  return com::Guard([&]() -> HRESULT {
    SurveyChoices choices;
    // The tree is emptied before the new surveys are read into a local list. If reading fails, it
    // stays empty and never shows half a result.
    choices_.clear();
    Fill();
    if (Surveys) RETURN_IF_FAILED(AddSurveys(Surveys, false, &choices));
    // Must come after the shown surveys, since a mark is accepted just for a survey that is
    // already shown.
    if (MarkedSurveys) RETURN_IF_FAILED(AddSurveys(MarkedSurveys, true, &choices));
    choices_ = std::move(choices);
    Fill();
    return S_OK;
  });
}

HRESULT SurveyTree::GetSurveys(VARIANT_BOOL DoClone, VARIANT_BOOL IncludeMarked, VARIANT_BOOL IncludeUnmarked,
                               IEnumSurvey** Surveys) {
  if (!checkmarks_) return E_FAIL;
  if (!IncludeMarked && !IncludeUnmarked) return E_INVALIDARG;
  if (!Surveys) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    // Copies the pointers, not the choices, so the enumeration follows marks that change later.
    // With DoClone each choice is copied too, which freezes the marks as they are now. Either way
    // a later SetSurveys does not disturb it.
    SurveyChoices choices = choices_;
    if (DoClone) {
      for (auto& choice : choices) choice = std::make_shared<SurveyChoice>(*choice);
    }
    com::Ref<ChosenSurveys> surveys;
    RETURN_IF_FAILED(com::Create(&surveys, std::move(choices), IncludeMarked != VARIANT_FALSE,
                                 IncludeUnmarked != VARIANT_FALSE));
    return surveys.CopyTo(Surveys);
  });
}

// Those in closed folders, too.
HRESULT SurveyTree::SelectAllItems(VARIANT_BOOL Select) {
  // Without check marks this succeeds and does nothing, whereas GetSurveys fails.
  if (!checkmarks_) return S_OK;
  bool changed = false;
  // The |= evaluates MarkAll for every choice; a short-circuiting || would stop at the first
  // change. One event then covers them all.
  for (const auto& choice : choices_) changed |= choice->MarkAll(Select != VARIANT_FALSE);
  if (!changed) return S_OK;
  ShowMarks();
  FireNumber<TreeSink>(DISPID_ISurveyTreeEvents_SurveyMarkChanged);
  return S_OK;
}

HRESULT SurveyTree::GetSelectedItem(IHostDataset** Item) {
  if (!Item) return E_POINTER;
  *Item = nullptr;
  const auto* item = ItemOf(tree_.Selected());
  // No selection is not an error: the caller gets S_OK and a null item.
  if (!item) return S_OK;
  com::Ref<IHostDataset> object;
  RETURN_IF_FAILED(ObjectOf(*item, &object));
  return object ? object.CopyTo(Item) : E_FAIL;
}

// A survey is fetched anew by its ID, but a folder comes from the item itself, because the dataset
// finds by ID just the folders at its top.
HRESULT SurveyTree::ObjectOf(const Item& item, com::Ref<IHostDataset>* object) {
  com::Ref<ISurvey> survey;
  const auto surveys = item.choice->dataset.As<ISurveyContainer>();
  if (!surveys) return E_FAIL;
  switch (item.kind) {
    case Kind::kDataset:
      *object = item.choice->dataset;
      break;
    case Kind::kFolder:
      *object = item.folder;
      break;
    case Kind::kSurvey:
      RETURN_IF_FAILED(surveys->get_SurveyByID(item.id, survey.Out()));
      *object = survey;
      break;
  }
  return S_OK;
}

// ---- the tree

SurveyTree::Item* SurveyTree::ItemOf(ui::TreeItem item) {
  // Gives null for no node and for a node that has since been deleted, so callers can use it to
  // check that a node still exists.
  return item && tree_.Exists(item) ? items_[tree_.Data(item)].get() : nullptr;
}

// The data is the size of items_ before the push, which is the index the new entry gets: with 3
// entries the next node carries 3. The entry is added before the node, so a lookup during
// insertion finds it. Entries are held by pointer and stay put when the vector grows.
bool SurveyTree::Insert(IHostDataset* object, Item item, ui::TreeItem parent) {
  com::String name;
  if (FAILED(object->GetName(name.Out()))) return false;
  item.name = name.str();
  ui::TreeView::Fields fields{.text = item.name,
                              .image = item.kind == Kind::kDataset  ? kDatasetImage
                                       : item.kind == Kind::kFolder ? kClosedFolder
                                                                    : kSurveyImage,
                              .hasChildren = item.kind != Kind::kSurvey,
                              .data = std::ssize(items_)};
  if (checkmarks_ && item.kind == Kind::kSurvey)
    fields.stateImage = item.choice->marked.contains(item.id) ? kMarked : kUnmarked;
  items_.push_back(std::make_unique<Item>(std::move(item)));
  return tree_.Insert(fields, parent) != 0;
}

void SurveyTree::Fill() {
  // Before the window exists there is nothing to fill; CreateTree calls this again once it does.
  if (!tree_.hwnd()) return;
  tree_.DeleteAll();
  items_.clear();
  for (const auto& choice : choices_) Insert(choice->dataset, {.kind = Kind::kDataset, .choice = choice}, 0);
  // Taken before the sort, so the node that opens is the one that was first until then, wherever
  // sorting moves it.
  const ui::TreeItem first = tree_.FirstChild(0);
  tree_.Sort(0);
  if (first) tree_.Expand(first);
}

void SurveyTree::FillItem(ui::TreeItem parent) {
  // A copy, because the calls below leave this class and could lead to a Fill that clears items_.
  // The copy also keeps the choice alive for the reference on the next line.
  const Item item = *ItemOf(parent);
  const SurveyChoice& choice = *item.choice;
  com::Ref<IHostDataset> object;
  com::Ref<IEnumSurveyFolder> folders;
  com::Ref<IEnumSurvey> surveys;
  if (FAILED(ObjectOf(item, &object)) || !object) return;
  if (const auto container = object.As<ISurveyFolderContainer>()) container->get_SurveyFolders(folders.Out());
  if (const auto container = object.As<ISurveyContainer>()) container->get_Surveys(surveys.Out());
  int32_t id = -1;
  for (com::Ref<ISurveyFolder> folder; folders && folders->Next(folder.Out()) == S_OK && folder;) {
    // Unless all folders are wanted, a folder appears just when it lies on the way to a shown
    // survey.
    if (SUCCEEDED(folder->get_ID(&id)) && (showAllFolders_ || choice.folders.contains(id)))
      Insert(folder, {.kind = Kind::kFolder, .folder = folder, .choice = item.choice}, parent);
  }
  for (com::Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;) {
    if (SUCCEEDED(survey->get_ID(&id)) && choice.shown.contains(id))
      Insert(survey, {.kind = Kind::kSurvey, .id = id, .choice = item.choice}, parent);
  }
  // The two values are the nodes' data, thus indices into items_. Folders come before surveys
  // whatever their names: folder "Z" precedes survey "A". Within a kind the user's locale decides.
  tree_.Sort(parent, [&](ui::LPARAM a, ui::LPARAM b) {
    const Item &first = *items_[a], &second = *items_[b];
    if (first.kind != second.kind) return first.kind == Kind::kFolder ? -1 : 1;
    return os::UserLocale().Compare(first.name, second.name);
  });
}

// Visits the nodes that exist so far. Those in folders not yet expanded need nothing, as Insert
// reads the mark when it creates them. The lambda takes itself as a parameter in order to recurse.
void SurveyTree::ShowMarks() {
  const auto show = [&](auto& self, ui::TreeItem parent) -> void {
    for (const ui::TreeItem child : tree_.Children(parent)) {
      const Item& item = *ItemOf(child);
      if (item.kind == Kind::kSurvey) {
        tree_.SetStateImage(child, item.choice->marked.contains(item.id) ? kMarked : kUnmarked);
      } else {
        self(self, child);
      }
    }
  };
  if (tree_.hwnd()) show(show, 0);
}

void SurveyTree::Toggle(ui::TreeItem tree) {
  const Item* item = ItemOf(tree);
  // The space key can arrive with a folder, a dataset or nothing selected; none of these has a
  // mark.
  if (!checkmarks_ || !item || item->kind != Kind::kSurvey) return;
  const bool mark = !item->choice->marked.contains(item->id);
  item->choice->Mark(item->id, mark);
  tree_.SetStateImage(tree, mark ? kMarked : kUnmarked);
  FireNumber<TreeSink>(DISPID_ISurveyTreeEvents_SurveyMarkChanged);
}

ui::LRESULT SurveyTree::OnNotice(const ui::TreeViewNotice& notice) {
  switch (notice.header.code) {
    case ui::TVN_ITEMEXPANDING:
      if (Item* item = ItemOf(notice.item)) {
        ui::TreeView::Fields fields = tree_.Get(notice.item);
        // filled is set before the children are read, so a nested notice for the same node does
        // not add them twice.
        if (!std::exchange(item->filled, true)) {
          const Kind kind = item->kind;
          FillItem(notice.item);
          // Insert gave the node an expand button without looking inside. If nothing was found,
          // the button goes now.
          fields.hasChildren = tree_.FirstChild(notice.item) != 0;
          // FillItem may have led to a rebuilt tree, so the old pointer cannot be used. If the
          // node is gone or now stands for another kind, it is left alone.
          item = ItemOf(notice.item);
          if (!item || item->kind != kind) return 0;
        }
        if (item->kind == Kind::kFolder) fields.image = notice.expand ? kOpenFolder : kClosedFolder;
        tree_.Set(notice.item, fields);
      }
      return 0;
    case ui::TVN_SELCHANGED:
      FireNumber<TreeSink>(DISPID_ISurveyTreeEvents_SelectedItemChanged);
      return 0;
    case ui::NM_CLICK:
      // A click elsewhere on the row leaves the mark alone.
      if (tree_.HitTest(notice.point).part == ui::TreeView::Part::kStateIcon) Toggle(notice.item);
      return 0;
    case ui::TVN_KEYDOWN:
      if (notice.key == ui::VK_SPACE) Toggle(tree_.Selected());
      return 0;
    case ui::NM_DBLCLK:
      FireNumber<TreeSink>(DISPID_ISurveyTreeEvents_OnDblclckItem);
      return 0;
    default:
      return 0;
  }
}

bool SurveyTree::CreateTree() {
  // The lists are loaded once and reused if the window is created again.
  if (!images_) {
    images_ = LoadStrip(IDB_TREE);
    states_ = LoadStrip(IDB_CHECK_STATES);
  }
  // Properties may be set before there is a window, so the styles are built from the members here.
  // Without CS_DBLCLKS a window gets no double-click messages.
  if (!tree_.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::TVS_HASBUTTONS | ui::TVS_HASLINES |
                              ui::FlagIf(showSelAlways_, ui::TVS_SHOWSELALWAYS) |
                              ui::FlagIf(!toolTip_, ui::TVS_NOTOOLTIPS) |
                              ui::FlagIf(!enabled_, ui::WS_DISABLED),
                     .rect = ui::GetClientRect(hwnd()),
                     .parent = hwnd(),
                     .id = 1,
                     .classStyle = ui::CS_DBLCLKS}))
    return false;
  FontChanged();
  tree_.SetImages(images_, states_);
  // Shows surveys that were set before the window existed.
  Fill();
  return true;
}

ui::LRESULT SurveyTree::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // A handler of an event fired below may release the control; this reference keeps it alive until
  // the message is done.
  const com::Ref<ISurveyTree> keep(this);
  switch (message) {
    case ui::WM_CREATE:
      // Returning -1 from WM_CREATE makes the creation of the window fail.
      return CreateTree() ? 0 : -1;
    case ui::WM_SIZE:
      ui::MoveWindow(tree_.hwnd(), ui::GetClientRect(hwnd()));
      return 0;
    case ui::WM_SETFOCUS:
      // The outer window passes the focus on, so that keys such as space reach the tree.
      ui::SetFocus(tree_.hwnd());
      return 0;
    case ui::WM_NOTIFY:
      return OnNotice(*reinterpret_cast<const ui::TreeViewNotice*>(lParam));
    default:
      return Next(message, wParam, lParam);
  }
}

}  // namespace inputkit
