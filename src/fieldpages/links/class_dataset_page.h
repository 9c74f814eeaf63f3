#pragma once

#include <vector>

#include "common/pages/property_page.h"
#include "idl/fieldpages.h"

namespace fieldpages {

// The survey dataset whose points the vertices of one feature class may be linked to.
class ClassDatasetPage final : public common::EditablePage<ClassDatasetPage> {
 public:
  ClassDatasetPage();
  HRESULT Apply() override;

 private:
  void Load() override;
  void ApplyReadOnly() override;
  void OnCommand(int id, int code) override;

  HRESULT ReadDatasets();
  HRESULT Change(IHostDatasetName* from, IHostDatasetName* to);
  bool MayChange();
  void ShowLink(int link);

  std::vector<com::Ref<IHostDatasetName>> datasets_;
  int link_ = -1;        // as stored, a row of the list
  bool hidden_ = false;  // it has one that this user may not see
};

}  // namespace fieldpages
