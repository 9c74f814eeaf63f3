#pragma once

#include "codewright/resource_ids.h"
#include "common/pages/property_page.h"
#include "idl/codewright.h"

namespace codewright {

// How a code falls into feature code and line id, with a picture of it: "CCCCCCCCSS".
class SettingsPage final : public common::PropertyPage<SettingsPage> {
 public:
  SettingsPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  int Count(int field) const;  // what is no number counts as 0
  void Show(int field, int count);
  void LimitFeatureCount();
  void Preview();

  int featureCount_ = 8, lineCount_ = 0;
  bool filling_ = false;
};

}  // namespace codewright
