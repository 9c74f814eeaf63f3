/*
 * Fills the catalog's tree of units from one folder of files and carries out what the user does to
 * its entries. The folder entry finds its path when it is attached and lists each quantity that
 * its files are about once; a quantity asks its parent for that path and lists its units from the
 * same files. The disk is thus the common state: deleting, pasting and renaming change files first
 * and then bring the tree up to date.
 */
#include "treehost/units/unit_entries.h"

#include <algorithm>

#include "com/errors.h"
#include "com/events.h"
#include "common/errors.h"
#include "common/free_name.h"
#include "idl/sheetbox.h"
#include "idl/unitpages.h"
#include "os/files.h"
#include "os/numbers.h"
#include "treehost/surveys/database_entry.h"
#include "treehost/units/unit_files.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/queue.h"

namespace treehost {

namespace {

HRESULT HandOut(int text, BSTR* out) { return com::CopyText(os::Text(text), out); }

// The Win32 code becomes an HRESULT, and the text of the status goes into the error report, so the
// user can be told the system's reason.
HRESULT ResultOf(const os::Status& status) {
  return status.ok() ? S_OK
                     : common::ReportErrorTextWithProgID(HRESULT_FROM_WIN32(status.code()), GUID_NULL,
                                                         IHostCatalogObjectEdit::iid, status.message());
}

}  // namespace

// ---- the folder

HRESULT UnitFolderEntry::get_Category(BSTR* Category) { return HandOut(IDS_UNITS_CATEGORY, Category); }

HRESULT UnitFolderEntry::get_InternalObjectName(IHostName** Name) { return NameOfFile(path_, Name); }

HRESULT UnitFolderEntry::Attach(IHostCatalogObject* Parent, IHostCatalog* Catalog) {
  com::Ref<IUnitbaseEnvironment> units;
  com::String path;
  // The base class comes first and the path is set last, so a failure on the way leaves path_ as
  // it was.
  RETURN_IF_FAILED(CatalogContainer::Attach(Parent, Catalog));
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &units));
  RETURN_IF_FAILED(units->get_UnitbaseDirectoryPath(path.Out()));
  return put_Path(path.get());
}

HRESULT UnitFolderEntry::ReadChildren(host::CatalogObjects* children) {
  std::vector<com::Ref<IUnitbaseBase>> known;
  // Three files, two about length and one about area, give two entries. Each file brings its own
  // quantity object, so they are compared through IsSameQuantity and not by pointer.
  for (const UnitFile& file : ListUnitFiles(path_)) {
    com::Ref<QuantityEntry> entry;
    if (std::ranges::any_of(known, [&](auto& other) { return IsSameQuantity(other, file.quantity); }))
      continue;
    known.push_back(file.quantity);
    RETURN_IF_FAILED(com::Create(&entry));
    entry->put_Base(file.quantity);
    children->push_back(entry);
  }
  std::ranges::sort(*children, {}, [](const auto& entry) {
    com::String name;
    entry->get_Name(name.Out());
    return name.str();
  });
  return S_OK;
}

HRESULT UnitFolderEntry::EditProperties(int32_t ParentWindow) {
  // The folder is created if it is missing, so the path shown to the user exists. If that fails, a
  // warning takes its place and the result is S_FALSE.
  const bool there = os::CreateFolders(path_).ok();
  ui::MessageBox(ParentWindow, there ? path_.text() : os::Text(IDS_NO_UNIT_FOLDER), kUnitsName,
                 ui::MB_OK | (there ? ui::MB_ICONINFORMATION : ui::MB_ICONWARNING));
  return there ? S_OK : S_FALSE;
}

// ---- quantities

HRESULT QuantityEntry::get_Name(BSTR* Name) { return quantity_ ? quantity_->get_TypeID(Name) : E_FAIL; }

HRESULT QuantityEntry::get_Category(BSTR* Category) { return HandOut(IDS_QUANTITY_CATEGORY, Category); }

os::Path QuantityEntry::Folder() {
  com::String path;
  // Asked for anew at each call, so the quantity holds no copy that could go stale. Without a
  // parent of this kind the path is empty.
  const auto folder = com::Query<IGxUnitbasesFolder>(parent());
  if (folder) folder->get_Path(path.Out());
  return path.view();
}

HRESULT QuantityEntry::ReadChildren(host::CatalogObjects* children) {
  for (const UnitFile& file : ListUnitFiles(Folder())) {
    com::Ref<UnitEntry> entry;
    if (!IsSameQuantity(quantity_, file.quantity)) continue;
    RETURN_IF_FAILED(com::Create(&entry));
    entry->putref_Unitbase(file.unit);
    entry->put_FileName(com::String(file.path.text()).get());
    children->push_back(entry);
  }
  return S_OK;
}

HRESULT QuantityEntry::Delete() {
  return com::Guard([&]() -> HRESULT {
    HRESULT result = S_OK;
    for (const UnitFile& file : ListUnitFiles(Folder())) {
      if (IsSameQuantity(quantity_, file.quantity)) result = ResultOf(os::DeleteFile(file.path));
      if (FAILED(result)) {
        // Stops at the first file that cannot be deleted. Those before it are gone already, so the
        // entry is refreshed to match the disk.
        Refresh();
        return result;
      }
    }
    // Reached only when no deletion failed; then the entry itself goes as well.
    ClearChildren();
    return LeaveParent();
  });
}

HRESULT QuantityEntry::EditProperties(int32_t ParentWindow) {
  com::Ref<IPropertyDlg> sheet;
  VARIANT_BOOL ok = VARIANT_FALSE;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(sheet->AddObject(quantity_));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_UnitbaseBaseGeneralPP, VARIANT_TRUE));
  return sheet->DoModal(voskSurveyPropertyDlgSinglePageNoOK, ParentWindow,
                        com::String(os::Text(IDS_QUANTITY_PROPERTIES)).get(),
                        voskSurveyDlgStartupCenterScreen, 0, 0, &ok);
}

std::vector<os::Path> QuantityEntry::OwnFiles(IHostEnumName* objects) {
  std::vector<os::Path> paths;
  // CanPaste and Paste both walk the same enumerator, so it has to start from the front each time.
  objects->Reset();
  for (com::Ref<IHostName> name; objects->Next(name.Out()) == S_OK && name;) {
    com::String path;
    UnitFile file;
    const auto onDisk = name.As<IHostCatalogObjectHelper>();
    // Each file is read to learn its quantity. Objects without a path, unreadable files and those
    // of another quantity are passed over.
    if (onDisk && SUCCEEDED(onDisk->get_Path(path.Out())) && ReadUnitFile(path.view(), &file) &&
        IsSameQuantity(quantity_, file.quantity)) {
      paths.push_back(file.path);
    }
  }
  return paths;
}

HRESULT QuantityEntry::CanPaste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* CanPaste) {
  if (!Move || !CanPaste) return E_POINTER;
  *Move = *CanPaste = VARIANT_FALSE;
  if (!Objects) return E_INVALIDARG;
  return com::Guard([&] {
    // One suitable file is enough: of three objects with one match, Paste takes that one and
    // leaves out the others.
    if (OwnFiles(Objects).empty()) return;
    *CanPaste = VARIANT_TRUE;
    // A negative key state means that the key is down.
    if (ui::GetKeyState(ui::VK_SHIFT) < 0) *Move = VARIANT_TRUE;
  });
}

HRESULT QuantityEntry::Paste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* Pasted) {
  // Sets Move again from the Shift key, so the value the caller passed in does not count.
  RETURN_IF_FAILED(CanPaste(Objects, Move, Pasted));
  if (!*Pasted) return S_OK;
  *Pasted = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    const os::Path folder = Folder();
    for (const os::Path& source : OwnFiles(Objects)) {
      // Files that are here already are left alone; without this a copy would get a second name
      // such as "foot(1).srs".
      if (source.Folder().Absolute() == folder.Absolute()) continue;
      // For "foot.srs", number 0 gives "foot.srs" and 1 gives "foot(1).srs". The search starts
      // from 0, so the plain name is preferred.
      const auto place = [&](int number) {
        const std::u16string suffix = number == 0 ? u"" : u"(" + os::Digits(number) + u")";
        return (folder / (std::u16string(source.Stem()) + suffix + std::u16string(source.Extension())))
            .text();
      };
      const os::Path target =
          common::FreeName(0, place, [](const auto& path) { return os::FileExists(path); });
      const os::Status status =
          *Move ? os::MoveFile(source, target, false) : os::CopyFile(source, target, false);
      // What was pasted before the failure stays, and Refresh brings it into the tree. The error
      // is reported after that, so Refresh cannot replace its text.
      if (!status.ok()) {
        Refresh();
        return ResultOf(status);
      }
    }
    *Pasted = VARIANT_TRUE;
    return Refresh();
  });
}

// ---- units

bool UnitEntry::Exists() { return unit_ && os::FileExists(path_); }

HRESULT UnitEntry::get_InternalObjectName(IHostName** Name) { return NameOfFile(path_, Name); }

HRESULT UnitEntry::Rename(BSTR NewName) {
  const std::u16string_view wanted = com::View(NewName);
  if (path_.empty()) return S_OK;
  if (!os::IsFileName(wanted))
    return common::ReportErrorWithProgID(E_INVALIDARG, GUID_NULL, IHostCatalogObjectEdit::iid,
                                         IDS_BAD_FILE_NAME);
  return com::Guard([&]() -> HRESULT {
    os::Path renamed = path_.Folder() / wanted;
    // "foot" becomes "foot.srs", while "foot.txt" stays as typed and, for a ".srs" file, leads to
    // the question below.
    if (renamed.Extension().empty()) renamed = path_.Folder() / (std::u16string(wanted) + u".srs");
    if (renamed == path_) return S_OK;  // the name without ".srs"
    const bool sameKind = renamed.HasExtension(path_.Extension());
    const os::Resources& texts = os::ModuleResources();
    if (!sameKind && ui::MessageBox(0, texts.String(IDS_ASK_EXTENSION), texts.String(IDS_RENAME),
                                    ui::MB_YESNO | ui::MB_ICONWARNING) != ui::IDYES) {
      return S_FALSE;
    }
    RETURN_IF_FAILED(ResultOf(os::MoveFile(path_, renamed, false)));
    // Only after the move: if that fails, the entry still points to the file that exists.
    path_ = renamed;
    AnnounceChange();
    return S_OK;
  });
}

HRESULT UnitEntry::Delete() {
  // A file that could not be deleted keeps its entry in the tree.
  RETURN_IF_FAILED(ResultOf(os::DeleteFile(path_)));
  return LeaveParent();
}

// "OK" writes the file also when nothing was changed, so what is shown has to be what it holds now.
HRESULT UnitEntry::EditProperties(int32_t ParentWindow) {
  VARIANT_BOOL ok = VARIANT_FALSE;
  // Clears what an earlier call left, so that old error text cannot be taken for the reason of
  // this failure.
  com::SetErrorInfo(nullptr);
  if (!ReadAgain()) return ExplainAbsence(E_FAIL, Entry(), IDS_NOT_THERE);
  const HRESULT result = ShowSheet(ParentWindow, &ok);
  if (SUCCEEDED(result) && ok) return Refresh();
  ReadAgain();  // the page edits the unit itself, which may not have reached its file
  return result;
}

bool UnitEntry::ReadAgain() {
  // Read into a local first, so unit_ stays as it is when the file is gone or unreadable. On
  // success unit_ is the object just read, not the old one updated.
  UnitFile stored;
  if (!ReadUnitFile(path_, &stored)) return false;
  unit_ = stored.unit;
  return true;
}

HRESULT UnitEntry::ShowSheet(int32_t window, VARIANT_BOOL* ok) {
  com::Ref<IPropertyDlg> sheet;
  com::Listener events;
  std::u16string problem;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(sheet->AddObject(unit_));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_UnitbaseUnitPP, VARIANT_FALSE));
  // Replaces problem each time, so a successful second try clears the first failure.
  const auto write = [&] {
    problem = WriteUnitFile(path_, unit_);
    if (!problem.empty()) sheet->ErrorMessage(com::String(problem).get());
  };
  RETURN_IF_FAILED(events.Connect(
      sheet,
      [&](int32_t event, const com::Arguments& arguments, VARIANT* result) {
        if (event == DISPID_IPropertyDlgEvents_AfterApplyChanges && arguments[0].boolVal) write();
        // Finish does not write; it answers with the outcome of the last write, so it relies on
        // AfterApplyChanges having come first. With no write at all, problem is empty and the
        // answer is true.
        if (event == DISPID_IPropertyDlgEvents_Finish && result)
          *result = com::Variant(problem.empty()).Detach();
      },
      DIID_IPropertyDlgEvents));
  return sheet->DoModal(voskSurveyPropertyDlgSinglePage, window,
                        com::String(os::Text(IDS_UNIT_PROPERTIES)).get(), voskSurveyDlgStartupCenterScreen, 0,
                        0, ok);
}

}  // namespace treehost
