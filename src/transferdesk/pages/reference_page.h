#pragma once

#include "common/coordinate_systems/browser.h"
#include "idl/host_geometry.h"
#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// In which coordinate system the positions of the file are: in that of the survey, or in another one, which
// may need a transformation. Here positions go wrong, so both systems are always named.
class ReferencePage final : public ExchangePage<ReferencePage> {
 public:
  ReferencePage();
  HRESULT Apply() override;

 private:
  void Open() override;
  void OnShown() override;
  void OnLeave() override { Write(); }
  bool MayGoOn() override;
  void OnCommand(int id, int code) override;

  bool IsSame() const { return ui::IsChecked(Item(IDC_SAME_SYSTEM)); }
  bool NeedsShift() const;
  void ReadTarget();
  void Refresh();
  void Take(com::Ref<IHostSpatialReference> reference);
  void EditTransformation();
  void Write();
  bool FormatTakes(IHostSpatialReference* reference) const;

  common::ReferenceBrowser browser_;
  com::Ref<IHostSpatialReference> target_;  // the survey's; null: there is none
  com::Ref<IHostSpatialReference> other_;   // while the file has one of its own
  com::Ref<IHostGeoTransformation> transformation_;
};

}  // namespace transferdesk
