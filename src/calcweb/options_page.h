// The page of the network's options: when a run stops, and which points a cycle lists.
#pragma once

#include <vector>

#include "common/pages/property_page.h"
#include "idl/calcweb.h"

namespace calcweb {

class OptionsPage final : public common::EditablePage<OptionsPage> {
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
