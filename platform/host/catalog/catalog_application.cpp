/*
 * Carries out what the user does with the selected objects, from deleting to pasting, and answers
 * servers that ask for the view or the selection. Commands take their objects from the catalog's
 * selection and ask them through optional interfaces what they allow. Pasting and dragging share
 * `CanPut` and `Put`. Since a refresh replaces objects in the tree, a place is remembered by its
 * full name and found again. `Start` has to come before the commands, which use the catalog
 * without checking for it.
 */
#include "host/catalog/catalog_application.h"

#include <algorithm>
#include <set>

#include "com/answer.h"
#include "com/categories.h"
#include "com/errors.h"
#include "host/application/failure.h"
#include "host/resource_ids.h"
#include "ui/dialogs/dialog.h"

namespace host {

namespace {

// Not owned: `Start` sets it and `Stop` clears it.
CatalogApplication* running = nullptr;

// The main window as a view, as long as no other one is there.
class PlainView final : public com::Object<PlainView, IHostCatalogView> {
 public:
  HRESULT FinalConstruct(ui::HWND window) {
    window_ = window;
    return S_OK;
  }
  HRESULT get_Window(int32_t* Window) override { return com::Answer(static_cast<int32_t>(window_), Window); }

 private:
  ui::HWND window_ = 0;
};

// `flag` is a getter of `IHostCatalogObjectEdit`, such as `CanRename`. An object without that
// interface, or whose getter fails, doesn't allow it.
template <class Flag>
bool Allows(IHostCatalogObject* object, Flag flag) {
  const auto edit = com::Query<IHostCatalogObjectEdit>(object);
  VARIANT_BOOL allows = VARIANT_FALSE;
  return edit && SUCCEEDED((edit.get()->*flag)(&allows)) && allows;
}

// What it is known by when its place is read anew. A deleted project and the live one of its name differ in
// their pictures.
std::pair<std::u16string, uint32_t> LookOf(IHostCatalogObject* object) {
  uint32_t picture = 0;
  if (const auto look = com::Query<IHostCatalogObjectProperties>(object)) look->get_SmallImage(&picture);
  return {NameOf(object), picture};
}

// Rows and what was surveyed don't stand in the tree.
bool HasContents(IHostCatalogObject* object) {
  if (com::Query<IHostCatalogDataset>(object)) return true;
  const auto children = com::Query<IHostCatalogObjectChildren>(object);
  VARIANT_BOOL has = VARIANT_FALSE;
  return children && SUCCEEDED(children->get_HasChildren(&has)) && has;
}

// What went wrong with several objects, for one box: every line once, the first ten of them.
class Reasons {
 public:
  void Add(std::u16string_view text) {
    while (!text.empty()) {
      const std::u16string_view line = text.substr(0, text.find(u'\n'));
      // Takes the break along with the line, but no more than is left: the last line may have no
      // break after it.
      text.remove_prefix(std::min(text.size(), line.size() + 1));
      if (std::find(lines_.begin(), lines_.end(), line) == lines_.end()) lines_.emplace_back(line);
    }
  }
  // Twelve lines give the first ten and three dots, ten give no dots. An empty text tells
  // `DeleteSelected` that there is nothing to show.
  std::u16string Text() const {
    constexpr std::size_t kMost = 10;
    std::u16string text;
    for (std::size_t i = 0; i < std::min(lines_.size(), kMost); ++i)
      text += (i > 0 ? u"\n" : u"") + lines_[i];
    return lines_.size() > kMost ? text + u"\n..." : text;
  }

 private:
  std::vector<std::u16string> lines_;
};

}  // namespace

CatalogApplication::CatalogApplication() : Application(u"Pellion") {}

CatalogApplication::~CatalogApplication() = default;

CatalogApplication* CatalogApplication::Running() { return running; }

HRESULT CatalogApplication::Start(std::vector<os::Path> folders, const ExtensionList::Report& report) {
  // Set before the extensions start, as they may ask for the running application.
  running = this;
  RETURN_IF_FAILED(com::Create(&catalog_, std::move(folders)));
  parts().extensions.Start(CATID_HostCatalogExtensions, Unknown(), report);
  parts().pool.Open();
  return S_OK;
}

void CatalogApplication::Stop() {
  parts().CloseCommands();
  // Extensions shut down while the catalog is still whole, as they may use its objects. What is
  // held here goes next, and the catalog closes last.
  parts().extensions.Shutdown();
  copied_.clear();
  view_.Reset();
  if (catalog_) catalog_->Close();
  if (running == this) running = nullptr;
}

// ---- what servers ask

ui::HWND CatalogApplication::Window() {
  return parts().shell ? static_cast<ui::HWND>(parts().shell->Window()) : 0;
}

HRESULT CatalogApplication::get_ActiveView(IHostCatalogView** View) {
  if (view_) return view_.CopyTo(View);
  com::Ref<PlainView> plain;
  RETURN_IF_FAILED(com::Create(&plain, Window()));
  return plain.CopyTo(View);
}

HRESULT CatalogApplication::get_Selection(IHostCatalogSelectionSet** Selection) {
  return catalog_ ? catalog_->get_Selection(Selection) : E_UNEXPECTED;
}

HRESULT CatalogApplication::get_SelectedObject(IHostCatalogObject** Object) {
  return catalog_ ? catalog_->selection().Target().CopyTo(Object) : E_UNEXPECTED;
}

// ---- what the user does

CatalogObjects CatalogApplication::Targets() const {
  CatalogObjects objects = catalog_->selection().selected();
  // With nothing selected `Target` is the location, so commands then work on the open place
  // itself. Without a location the list stays empty.
  if (const auto location = catalog_->selection().Target(); objects.empty() && location) {
    objects.push_back(location);
  }
  return objects;
}

void CatalogApplication::ShowFailure(HRESULT result) { Warn(FailureText(result)); }

void CatalogApplication::Warn(const std::u16string& text) {
  ui::MessageBox(Window(), text, ui::GetWindowText(Window()), ui::MB_OK | ui::MB_ICONWARNING);
}

bool CatalogApplication::CanDelete() {
  const CatalogObjects objects = Targets();
  // One that may go is enough, as `DeleteSelected` passes over the others. `CanCopy` needs all of
  // them.
  return std::any_of(objects.begin(), objects.end(),
                     [](const auto& object) { return Allows(object, &IHostCatalogObjectEdit::CanDelete); });
}

// Objects may delete what is selected all at once and leave the selection meanwhile, so each of a copy is
// asked, also after one has failed. What went wrong is told once.
void CatalogApplication::DeleteSelected() {
  // Also makes sure that there is a first object, which the question below needs.
  if (!CanDelete()) return;
  const CatalogObjects objects = Targets();
  const os::Resources& texts = os::ModuleResources();
  // Three objects get the question for many, without a name. For a single one the text depends on
  // whether it has contents, and its name follows.
  std::u16string question(texts.String(objects.size() > 1             ? kTextDeleteMany
                                       : HasContents(objects.front()) ? kTextDeleteFilled
                                                                      : kTextDeleteOne));
  if (objects.size() == 1) question += NameOf(objects.front());
  if (ui::MessageBox(Window(), question, ui::GetWindowText(Window()),
                     ui::MB_YESNO | ui::MB_ICONQUESTION | ui::MB_DEFBUTTON2) != ui::IDYES)
    return;
  const ui::WaitCursor wait;
  Reasons reasons;
  for (const auto& object : objects) {
    if (!Allows(object, &IHostCatalogObjectEdit::CanDelete)) continue;
    // Clears what an earlier call left, so that a failure isn't told with another one's reason.
    com::SetErrorInfo(nullptr);
    const HRESULT result = object.As<IHostCatalogObjectEdit>()->Delete();
    if (FAILED(result)) reasons.Add(FailureText(result));
  }
  if (const std::u16string text = reasons.Text(); !text.empty()) Warn(text);
}

bool CatalogApplication::CanRename() {
  const auto object = catalog_->selection().Target();
  return object && Allows(object, &IHostCatalogObjectEdit::CanRename);
}

void CatalogApplication::Rename(IHostCatalogObject* object, const std::u16string& typed) {
  const std::u16string_view name = os::Trim(typed);  // lists don't show blanks at its ends
  if (typed.empty() || name == NameOf(object) || !Allows(object, &IHostCatalogObjectEdit::CanRename)) return;
  com::SetErrorInfo(nullptr);
  const HRESULT result = com::Query<IHostCatalogObjectEdit>(object)->Rename(com::String(name).get());
  if (FAILED(result)) ShowFailure(result);
}

// The whole place in which they lie: others may have renamed or deleted them, or made new ones.
void CatalogApplication::RefreshSelected() {
  const ui::WaitCursor wait;
  CatalogSelection& selection = catalog_->selection();
  // A copy, with the looks taken before the refresh, which may put new objects in place of these.
  const CatalogObjects selected = selection.selected();
  std::set<std::pair<std::u16string, uint32_t>> looks;
  for (const auto& object : selected) looks.insert(LookOf(object));
  com::Ref<IHostCatalogObject> place;
  // The parent of the first one stands for all; the location serves when that gives none or
  // nothing is selected.
  if (!selected.empty()) selected.front()->get_Parent(place.Out());
  if (!place) selection.get_Location(place.Out());
  if (!place) return;
  place->Refresh();
  if (selected.empty()) return;
  CatalogObjects again = ChildrenOf(place);
  // After Roads with picture 3 was selected, a Roads with picture 4 isn't taken for it. When
  // nothing matches, the selection becomes empty.
  std::erase_if(again, [&](const auto& object) { return !looks.contains(LookOf(object)); });
  selection.SetSelected(std::move(again));
}

bool CatalogApplication::CanCopy() {
  const CatalogObjects objects = Targets();
  // The check for empty is needed because `all_of` is true for no objects, and `Copy` relies on a
  // first one.
  return !objects.empty() && std::all_of(objects.begin(), objects.end(), [](const auto& object) {
    return Allows(object, &IHostCatalogObjectEdit::CanCopy);
  });
}

void CatalogApplication::Copy() {
  if (!CanCopy()) return;
  copied_ = Targets();
  const com::Ref<IHostCatalogObject> place = PlaceOf(copied_.front());
  // Noted while the first object still has its parent; `PlaceOf` falls back on it later.
  copiedFrom_ = place ? FullNameOf(place) : std::u16string();
}

// What was copied has lost its parent when that has been read anew since.
com::Ref<IHostCatalogObject> CatalogApplication::PlaceOf(IHostCatalogObject* object) const {
  com::Ref<IHostCatalogObject> place;
  object->get_Parent(place.Out());
  return place ? place : catalog_->Find(copiedFrom_);
}

// Who has copied something doesn't expect it to leave its place.
void CatalogApplication::Paste() {
  const auto target = catalog_->selection().Target();
  VARIANT_BOOL moves = VARIANT_FALSE;
  if (!CanPut(copied_, target, &moves)) return;
  // `CanPut` has filled `moves` from the target's answer, so the question comes only when pasting
  // would take the objects away.
  if (moves && ui::MessageBox(Window(), os::Text(kTextOnlyMoves) + NameOf(target),
                              ui::GetWindowText(Window()), ui::MB_YESNO | ui::MB_ICONQUESTION) != ui::IDYES)
    return;
  Put(copied_, target);
}

bool CatalogApplication::CanPut(const CatalogObjects& objects, const com::Ref<IHostCatalogObject>& target,
                                VARIANT_BOOL* moves) {
  com::Ref<CatalogNameList> names;
  VARIANT_BOOL away = VARIANT_FALSE, can = VARIANT_FALSE;
  const auto place = target.As<IHostCatalogObjectPaste>();
  if (!moves) moves = &away;
  if (!place || objects.empty() || FAILED(com::Create(&names, objects)) ||
      FAILED(place->CanPaste(names, moves, &can)) || !can)
    return false;
  // A move is refused when all objects already lie in the target; one from elsewhere is enough to
  // allow it. With one from /x and one from /y, moving both to /x goes ahead. Copies aren't held
  // back by this.
  return !*moves || !std::ranges::all_of(objects, [&](const auto& object) {  // they are there
    return com::SameObject(PlaceOf(object), target);
  });
}

void CatalogApplication::Put(CatalogObjects objects, const com::Ref<IHostCatalogObject>& target) {
  if (!CanPut(objects, target)) return;
  const ui::WaitCursor wait;
  com::Ref<CatalogNameList> names;
  CatalogObjects parents;
  VARIANT_BOOL moves = VARIANT_FALSE, done = VARIANT_FALSE;
  // Gathered before pasting, as a moved object may no longer know where it came from.
  for (const auto& object : objects) {
    if (const com::Ref<IHostCatalogObject> parent = PlaceOf(object)) parents.push_back(parent);
  }
  com::SetErrorInfo(nullptr);
  if (FAILED(com::Create(&names, objects))) return;
  const HRESULT result = target.As<IHostCatalogObjectPaste>()->Paste(names, &moves, &done);
  if (FAILED(result)) ShowFailure(result);
  // A copy leaves the old places as they were. A failure that reports a move goes on, as some
  // objects may have gone already.
  if (!moves) return;
  if (done && parts().shell) parts().shell->ShowMessage(u"Moved to '" + NameOf(target) + u"'");
  com::Ref<IHostCatalogObject> location;
  catalog_->selection().get_Location(location.Out());
  const std::u16string place = location ? FullNameOf(location) : std::u16string();
  // They still list what has gone. A refresh detaches the ones below, and the selection moves up. Who goes on
  // to rename or delete means the place where he was.
  for (const auto& parent : parents) {
    // With /x and /x/y both among the parents, refreshing /x may leave the old /x/y invalid, and
    // it is then passed over.
    VARIANT_BOOL valid = VARIANT_FALSE;
    if (!com::SameObject(parent, target) && SUCCEEDED(parent->get_IsValid(&valid)) && valid)
      parent->Refresh();
  }
  // Finds nothing when the place itself has moved away or there was no location; the selection
  // then stays as the refresh left it.
  if (const com::Ref<IHostCatalogObject> again = catalog_->Find(place))
    catalog_->selection().Select(again, 0);
}

void CatalogApplication::ShowProperties() {
  const auto object = catalog_->selection().Target();
  const auto edit = object.As<IHostCatalogObjectEdit>();
  if (!edit) return;
  com::SetErrorInfo(nullptr);
  const HRESULT result = edit->EditProperties(static_cast<int32_t>(Window()));
  // Having no properties is told as a message, not a warning. Without a shell, E_NOTIMPL falls
  // through to the next test and is shown like other failures.
  if (result == E_NOTIMPL && parts().shell) {
    parts().shell->ShowMessage(u"'" + NameOf(object) + u"' has no properties to change.");
  } else if (FAILED(result)) {
    ShowFailure(result);
  }
}

}  // namespace host
