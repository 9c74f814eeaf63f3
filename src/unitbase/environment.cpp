/*
 * Serves units to COM clients from two sources, the predefined table and the files of one folder.
 * Lookups go through Refresh, which fills quantities_ and units_ again when the folder or its
 * contents changed. Only units read from files are kept in units_; predefined ones are built anew
 * on request. Reading or writing a single text or file leaves these maps alone, so an exported
 * unit can be found only after a later Refresh has read its file.
 */
#include "unitbase/environment.h"

#include <algorithm>
#include <cstdio>

#include "com/enumeration.h"
#include "common/unit_file_name.h"
#include "os/files.h"
#include "os/resources.h"
#include "os/text.h"
#include "unitbase/predefined_units.h"
#include "unitbase/quantity.h"
#include "unitbase/unit.h"
#include "unitbase/unit_file.h"
#include "unitbase/unit_folder.h"
#include "unitbase/unit_text.h"

namespace unitbase {

// ---- the folder

void Environment::FindFolder() {
  // Asks again as long as no folder is known; one that was found stays until
  // put_UnitbaseDirectoryPath replaces it.
  if (folder_.empty()) folder_ = UnitFolder();
}

HRESULT Environment::get_UnitbaseDirectoryPath(BSTR* UnitbaseDirectoryPath) {
  if (!UnitbaseDirectoryPath) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    FindFolder();
    RETURN_IF_FAILED(com::CopyText(folder_.text(), UnitbaseDirectoryPath));
    return folder_.empty() ? S_FALSE : S_OK;
  });
}

HRESULT Environment::put_UnitbaseDirectoryPath(BSTR UnitbaseDirectoryPath) {
  // Set before the path is checked, so even a refused empty path makes the next lookup read the
  // folder again.
  outdated_ = true;
  if (com::View(UnitbaseDirectoryPath).empty()) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const os::Path folder(com::View(UnitbaseDirectoryPath));
    // folder_ changes only once SetUnitFolder has succeeded, so a failure leaves the old one in
    // use.
    RETURN_IF_FAILED(SetUnitFolder(folder));
    folder_ = folder;
    watching_ = false;
    return S_OK;
  });
}

void Environment::Refresh() {
  FindFolder();
  // A folder that isn't there may come later, and one that changed may be another of the same name.
  if (!watching_ || watch_.Changed()) {
    // Reading is due when a watch has reported something or a new one has started. A folder that
    // stays missing gives neither, so lookups don't read in vain; when one vanishes, watched is
    // still true once and its units are dropped.
    const bool watched = watching_;
    // Started before AddFiles lists the folder, so a change made during the reading can still be
    // noticed by the next lookup.
    watching_ = !folder_.empty() && watch_.Watch(folder_).ok();
    outdated_ = outdated_ || watched || watching_;
  }
  if (!outdated_) return;
  outdated_ = false;
  quantities_.clear();
  units_.clear();
  // Predefined quantities go in first: emplace keeps what is there, so a file can't replace Length
  // with its own version.
  AddPredefinedQuantities();
  AddFiles();
}

void Environment::AddPredefinedQuantities() {
  for (const PredefinedQuantity& predefined : PredefinedQuantities()) {
    quantities_.emplace(predefined.typeId, com::Make<Quantity>(predefined.typeId, os::Text(predefined.nameId),
                                                               predefined.cycleLength));
  }
}

void Environment::AddFiles() {
  std::vector<os::FileInfo> files;
  if (folder_.empty() || !os::ListFolder(folder_, &files).ok()) return;
  std::erase_if(files, [](const os::FileInfo& file) { return file.folder || file.hidden; });
  // Of two files with one unit, the same always wins.
  std::sort(files.begin(), files.end(), [](const os::FileInfo& a, const os::FileInfo& b) {
    return os::CompareNoCase(a.path.Name(), b.path.Name()) < 0;
  });
  for (const os::FileInfo& file : files) {
    com::Ref<IUnitbase> unit;
    const char* reason = "it can't be read as a unit";
    HRESULT result = ReadUnitFile(file.path, &unit);
    if (SUCCEEDED(result)) {
      result = AddUnit(unit);
      reason = "another file holds the same unit";
    }
    // Every visible file is tried, whatever its extension; the extension only decides whether a
    // failure is reported, so notes.txt is passed over in silence.
    if (FAILED(result) && file.path.HasExtension(common::kUnitFileExtension)) {
      std::fprintf(stderr, "Unit file '%s' is skipped: %s.\n", os::ToUtf8(file.path.text()).c_str(), reason);
    }
  }
}

// Files a unit under its quantity's type ID, or under the empty text when it has no quantity.
// emplace refuses an ID already held for that type, so the first file in name order wins.
HRESULT Environment::AddUnit(com::Ref<IUnitbase> unit) {
  com::Ref<IUnitbaseBase> quantity;
  com::String typeId, id;
  RETURN_IF_FAILED(unit->get_Base(quantity.Out()));
  if (quantity) RETURN_IF_FAILED(quantity->get_TypeID(typeId.Out()));
  RETURN_IF_FAILED(unit->get_ID(id.Out()));
  if (!units_[typeId.str()].emplace(id.str(), std::move(unit)).second) return E_INVALIDARG;
  // Only an accepted unit brings its quantity along, and only if that type ID is still new.
  if (quantity) quantities_.emplace(typeId.str(), std::move(quantity));
  return S_OK;
}

// ---- lookups

HRESULT Environment::get_Bases(IEnumUnitbaseBase** Bases) {
  if (!Bases) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    Refresh();
    std::vector<com::Ref<IUnitbaseBase>> found;
    for (const auto& [typeId, quantity] : quantities_) found.push_back(quantity);
    return com::Make<com::EnumerationOf<IEnumUnitbaseBase, IUnitbaseBase>>(std::move(found)).CopyTo(Bases);
  });
}

HRESULT Environment::get_BaseByTypeID(BSTR TypeID, IUnitbaseBase** BaseByTypeID) {
  if (!BaseByTypeID) return E_POINTER;
  *BaseByTypeID = nullptr;
  return com::Guard([&]() -> HRESULT {
    Refresh();
    const auto found = quantities_.find(com::View(TypeID));
    return found == quantities_.end() ? E_INVALIDARG : found->second.CopyTo(BaseByTypeID);
  });
}

HRESULT Environment::get_Unitbases(BSTR TypeID, IEnumUnitbase** Unitbases) {
  if (!Unitbases) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    Refresh();
    std::vector<com::Ref<IUnitbase>> found;
    // Predefined units come first, in table order, then those of files by ID. units_ is searched
    // only after this loop: CreatePredefinedUnitbase calls get_BaseByTypeID, whose Refresh may
    // rebuild the maps.
    for (const PredefinedUnit& predefined : PredefinedUnits()) {
      com::Ref<IUnitbase> unit;
      if (predefined.typeId == com::View(TypeID) &&
          SUCCEEDED(CreatePredefinedUnitbase(predefined.code, unit.Out()))) {
        found.push_back(std::move(unit));
      }
    }
    if (const auto ofFiles = units_.find(com::View(TypeID)); ofFiles != units_.end()) {
      for (const auto& [id, unit] : ofFiles->second) found.push_back(unit);
    }
    return com::Make<com::EnumerationOf<IEnumUnitbase, IUnitbase>>(std::move(found)).CopyTo(Unitbases);
  });
}

HRESULT Environment::get_Unitbase(BSTR ID, IUnitbase** Unitbase) {
  if (!Unitbase) return E_POINTER;
  *Unitbase = nullptr;
  return com::Guard([&]() -> HRESULT {
    GUID id;
    // Parsing the ID and writing it again evens out its spelling, so lower-case hex digits find
    // the key too.
    if (!com::ParseGuid(com::View(ID), &id)) return E_INVALIDARG;
    // A predefined unit takes precedence over a file with the same ID.
    if (const PredefinedUnit* predefined = FindPredefinedUnit(id)) {
      return CreatePredefinedUnitbase(predefined->code, Unitbase);
    }
    Refresh();
    for (const auto& [typeId, units] : units_) {
      if (const auto found = units.find(com::GuidText(id)); found != units.end()) {
        return found->second.CopyTo(Unitbase);
      }
    }
    // An unknown ID is no error: S_OK with a null unit, so callers must look at the pointer.
    return S_OK;
  });
}

// Builds a new object on each call, so CreateUnitbaseFromWKT can rename its own without affecting
// later ones.
HRESULT Environment::CreatePredefinedUnitbase(int32_t FactoryCode, IUnitbase** Unitbase) {
  if (!Unitbase) return E_POINTER;
  *Unitbase = nullptr;
  const PredefinedUnit* predefined = FindPredefinedUnit(FactoryCode);
  if (!predefined) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IUnitbaseBase> quantity;
    RETURN_IF_FAILED(get_BaseByTypeID(com::String(predefined->typeId).get(), quantity.Out()));
    com::Ref<Unit> unit;
    RETURN_IF_FAILED(com::Create(&unit));
    RETURN_IF_FAILED(unit->put_FactoryCode(predefined->code));
    RETURN_IF_FAILED(unit->putref_Base(quantity));
    RETURN_IF_FAILED(unit->put_BaseUnitsPerUnit(predefined->baseUnitsPerUnit));
    RETURN_IF_FAILED(unit->put_ValueAtBaseOrigin(predefined->valueAtBaseOrigin));
    RETURN_IF_FAILED(unit->put_ID(com::String(com::GuidText(predefined->id)).get()));
    RETURN_IF_FAILED(unit->put_Name(com::String(os::Text(predefined->nameId)).get()));
    return unit.CopyTo(Unitbase);
  });
}

// ---- texts and files

HRESULT Environment::CreateUnitbaseFromWKT(BSTR Text, IUnitbase** Unitbase) {
  if (!Unitbase) return E_INVALIDARG;
  *Unitbase = nullptr;
  return com::Guard([&]() -> HRESULT {
    const auto text = ParseUnitText(com::View(Text));
    if (!text) return E_INVALIDARG;
    com::Ref<IUnitbase> unit;
    // The numbers decide, not the name: Length with 0.3048 and origin 0 becomes the predefined
    // foot, which gets the text's name at the end.
    const int32_t code = RecogniseUnit(text->typeId, text->baseUnitsPerUnit, text->valueAtBaseOrigin);
    if (code != voskSurveySRCustom) {
      RETURN_IF_FAILED(CreatePredefinedUnitbase(code, unit.Out()));
    } else {
      com::Ref<IUnitbaseBase> quantity;
      // A known type ID uses the quantity from the maps and ignores the base name and cycle in the
      // text; only an unknown one is built from the text.
      if (FAILED(get_BaseByTypeID(com::String(text->typeId).get(), quantity.Out()))) {
        quantity = com::Make<Quantity>(text->typeId, text->baseName, text->cycleLength);
      }
      com::Ref<Unit> custom;
      RETURN_IF_FAILED(com::Create(&custom));
      RETURN_IF_FAILED(custom->putref_Base(quantity));
      RETURN_IF_FAILED(custom->put_BaseUnitsPerUnit(text->baseUnitsPerUnit));
      RETURN_IF_FAILED(custom->put_ValueAtBaseOrigin(text->valueAtBaseOrigin));
      unit = custom;
    }
    RETURN_IF_FAILED(unit.As<IUnitbaseEdit>()->put_Name(com::String(text->name).get()));
    return unit.CopyTo(Unitbase);
  });
}

HRESULT Environment::ExportUnitbaseToWKT(IUnitbase* Unitbase, BSTR* Text) {
  if (!Text) return E_INVALIDARG;
  *Text = nullptr;
  if (!Unitbase) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IUnitbaseBase> quantity;
    RETURN_IF_FAILED(Unitbase->get_Base(quantity.Out()));
    if (!quantity) return E_INVALIDARG;
    UnitText text;
    com::String typeId, baseName, name;
    VARIANT_BOOL hasCycles = VARIANT_FALSE;
    RETURN_IF_FAILED(quantity->get_TypeID(typeId.Out()));
    RETURN_IF_FAILED(quantity->get_Name(baseName.Out()));
    RETURN_IF_FAILED(quantity->get_HasCycles(&hasCycles));
    if (hasCycles) RETURN_IF_FAILED(quantity->get_CycleLength(&text.cycleLength.emplace()));
    RETURN_IF_FAILED(Unitbase->get_Name(name.Out()));
    RETURN_IF_FAILED(Unitbase->get_BaseUnitsPerUnit(&text.baseUnitsPerUnit));
    RETURN_IF_FAILED(Unitbase->get_ValueAtBaseOrigin(&text.valueAtBaseOrigin));
    text.typeId = typeId.str();
    text.baseName = baseName.str();
    text.name = name.str();
    return com::CopyText(FormatUnitText(text), Text);
  });
}

HRESULT Environment::CreateUnitbaseFromFile(BSTR File, IUnitbase** Unitbase) {
  if (!Unitbase) return E_POINTER;
  *Unitbase = nullptr;
  if (com::View(File).empty()) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IUnitbase> unit;
    RETURN_IF_FAILED(ReadUnitFile(com::View(File), &unit));
    return unit.CopyTo(Unitbase);
  });
}

HRESULT Environment::ExportUnitbaseToFile(BSTR File, IUnitbase* Unitbase) {
  if (!Unitbase) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    os::Path path(com::View(File));
    // An empty path means a new file in the unit folder, named after the unit. Other paths keep
    // their extension and get the usual one only if they have none: cubit becomes cubit.srs.
    if (path.empty()) {
      FindFolder();
      com::String name;
      RETURN_IF_FAILED(Unitbase->get_Name(name.Out()));
      if (!folder_.empty()) path = common::NewUnitFile(folder_, name);
      if (path.empty()) return E_FAIL;
    } else if (path.Extension().empty()) {
      path = path.WithExtension(common::kUnitFileExtension);
    }

    // The caller's unit and its file keep the same identity.
    com::String idText;
    GUID id;
    RETURN_IF_FAILED(Unitbase->get_ID(idText.Out()));
    if (!com::ParseGuid(idText, &id)) return E_FAIL;
    // The new ID is put on the caller's own object and not just on the copy below, so exporting
    // the same object twice writes the same ID.
    if (id == GUID_NULL) {
      const auto edit = com::Query<IUnitbaseEdit>(Unitbase);
      if (!edit) return E_UNEXPECTED;
      RETURN_IF_FAILED(edit->put_ID(com::String(com::GuidText(com::NewGuid())).get()));
    }

    auto persist = com::Query<IPersistStream>(Unitbase);
    // A unit of another implementation may have no stream format; its values then go through a
    // Unit, which has one.
    if (!persist) {
      com::Ref<Unit> copy;
      RETURN_IF_FAILED(com::Create(&copy));
      RETURN_IF_FAILED(copy->Assign(Unitbase));
      persist = copy;
    }
    return WriteUnitFile(path, persist);
  });
}

}  // namespace unitbase
