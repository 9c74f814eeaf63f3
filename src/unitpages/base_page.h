#pragma once

#include <vector>

#include "common/controls/number_edit.h"
#include "common/pages/property_page.h"
#include "idl/unitpages.h"
#include "unitpages/quantity_values.h"

namespace unitpages {

// Lets the user choose a base out of those that a definition object offers, and edit the one that it lets
// edit.
class BasePage final : public common::EditablePage<BasePage> {
 public:
  BasePage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Load() override;
  void ApplyReadOnly() override;

  HRESULT ReadBases(IUnitbaseDef* definition);
  HRESULT AddBase(com::Ref<IUnitbaseBase> base);
  void Select(int row);
  void ShowValues();
  bool CanEdit() const { return hasEditable_ && selected_ == 0; }
  HRESULT WriteBase(IUnitbaseBase* base);
  HRESULT Refuse(int text, const IID& iid, IUnknown* object);

  bool showing_ = false;  // changes of the fields are the page's own
  bool hasEditable_ = false;
  std::vector<com::Ref<IUnitbaseBase>> bases_;  // the editable one first
  int selected_ = -1;
  QuantityValues values_;
  common::NumberEdit cycleLength_;
};

}  // namespace unitpages
