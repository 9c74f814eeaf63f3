#pragma once

#include <map>
#include <string>

#include "com/errors.h"
#include "idl/unitbase.h"
#include "os/folder_watch.h"
#include "os/paths.h"

namespace unitbase {

// Every lookup first sees whether the unit folder changed, which costs next to nothing, and reads it again if
// so. Files that can't be read, or hold a unit that another file holds too, are skipped and named on the
// error output.
class Environment final : public com::Object<Environment, IUnitbaseEnvironment, com::ReportsErrors<>> {
 public:
  HRESULT get_UnitbaseDirectoryPath(BSTR* UnitbaseDirectoryPath) override;
  HRESULT put_UnitbaseDirectoryPath(BSTR UnitbaseDirectoryPath) override;
  HRESULT get_Bases(IEnumUnitbaseBase** Bases) override;
  HRESULT get_BaseByTypeID(BSTR TypeID, IUnitbaseBase** BaseByTypeID) override;
  HRESULT get_Unitbases(BSTR TypeID, IEnumUnitbase** Unitbases) override;
  HRESULT get_Unitbase(BSTR ID, IUnitbase** Unitbase) override;
  HRESULT CreateUnitbaseFromWKT(BSTR Text, IUnitbase** Unitbase) override;
  HRESULT ExportUnitbaseToWKT(IUnitbase* Unitbase, BSTR* Text) override;
  HRESULT CreateUnitbaseFromFile(BSTR File, IUnitbase** Unitbase) override;
  HRESULT ExportUnitbaseToFile(BSTR File, IUnitbase* Unitbase) override;
  HRESULT CreatePredefinedUnitbase(int32_t FactoryCode, IUnitbase** Unitbase) override;

 private:
  using Quantities = std::map<std::u16string, com::Ref<IUnitbaseBase>, std::less<>>;
  using Units = std::map<std::u16string, com::Ref<IUnitbase>>;  // by ID, as units write it

  void FindFolder();
  void Refresh();
  void AddPredefinedQuantities();
  void AddFiles();
  HRESULT AddUnit(com::Ref<IUnitbase> unit);

  os::Path folder_;
  os::FolderWatch watch_;
  bool watching_ = false;
  bool outdated_ = true;
  Quantities quantities_;
  std::map<std::u16string, Units, std::less<>> units_;  // those of files, by type ID
};

}  // namespace unitbase
