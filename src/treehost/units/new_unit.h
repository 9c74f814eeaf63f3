#pragma once

#include "treehost/commands/catalog_command.h"

namespace treehost {

// Creates a unit, for the selected quantity if one is selected.
class NewUnitCommand final : public CatalogCommand<NewUnitCommand> {
 public:
  NewUnitCommand();

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
};

}  // namespace treehost
