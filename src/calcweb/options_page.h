// The page of the network's options: when a run stops, and which points a cycle lists.
#pragma once

#include <vector>

#include "idl/calcweb.h"
#include "ui/dialogs/property_page.h"

namespace calcweb {

class OptionsPage final : public ui::EditablePage<OptionsPage> {
 public:
  OptionsPage();
  ~OptionsPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void Load() override;
  void ApplyReadOnly() override;
  void OnCommand(int id, int code) override;

  std::vector<ui::HICON> icons_;
};

}  // namespace calcweb
