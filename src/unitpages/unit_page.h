#pragma once

#include <vector>

#include "common/controls/number_edit.h"
#include "common/pages/property_page.h"
#include "idl/unitbase.h"

namespace unitpages {

// Edits a unit: its name, how many of it make one base unit, and its value at the base's zero. A new unit,
// one without an identity, also gets its base here.
class UnitPage final : public common::EditablePage<UnitPage> {
 public:
  UnitPage();
  HRESULT Apply() override;
  HRESULT RefreshPage() override;

 private:
  struct Values {
    std::u16string name;
    double scale = 1;   // units in one base unit
    double offset = 0;  // the unit's value at the base's zero
  };

  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void ApplyReadOnly() override;

  HRESULT Read();
  HRESULT ReadUnit(IUnitbase* unit);
  HRESULT OfferAllTypes();
  void OfferType(com::Ref<IUnitbaseBase> type);
  com::Ref<IUnitbaseBase> SelectedType() const;
  void ShowType();
  void ShowValues();
  HRESULT Refuse(int field, int text, IUnknown* unit);

  bool showing_ = false;  // changes of the fields are the page's own
  bool isNew_ = false;
  Values values_;  // as the unit has them
  common::NumberEdit scale_, offset_;
  std::vector<com::Ref<IUnitbaseBase>> types_;
};

}  // namespace unitpages
