#pragma once

#include <array>
#include <vector>

#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "transferdesk/core/unit_choices.h"
#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// Which data an export carries, in which units and how exactly. A rounding counts in its unit: 0.001 is a
// thousandth of it.
class UnitPage final : public ExchangePage<UnitPage> {
 public:
  UnitPage() : ExchangePage({.dialog = IDD_UNITS}) {}
  HRESULT Apply() override;

 private:
  struct Kind {
    int unitList, roundingList;
    voskSurveyUOMType type;
    const char16_t *unitValue, *roundingValue, *chosenValue;  // in the registry
  };
  static const std::array<Kind, 3> kKinds;
  struct Lists {
    std::vector<OfferedUnit> offered;
    std::vector<com::Ref<IUnitbase>> units;  // for each of them
    RememberedUnit remembered;
    // In place of a system's own, perhaps for another one; empty: nobody has. Earlier versions didn't tell.
    std::optional<std::u16string> chosen;
    std::size_t usual = 0, proposed = 0;  // among the offered ones
  };

  void Open() override;
  void OnShown() override;
  void OnLeave() override { Write(); }
  bool MayGoOn() override;
  void OnCommand(int id, int code) override;

  voskSurveyUOMType TypeOf(std::size_t kind) const;
  int UsualRounding(std::size_t kind) const;
  void ReadUnits(std::size_t kind);
  std::size_t UsualUnit(std::size_t kind) const;  // among the offered ones
  std::u16string ChosenUnit(std::size_t kind) const;
  void TakeChoice(std::size_t kind);
  void ShowUnits(std::size_t kind);
  void ShowRoundings(std::size_t kind, std::size_t chosen);
  void EnableLists();
  void Write();
  void Remember();

  com::Ref<IHostSpatialReference> reference_;
  com::Ref<ISurveyConverter> converter_;
  bool angles_ = false;  // positions are longitudes and latitudes
  std::array<Lists, 3> lists_;
};

}  // namespace transferdesk
