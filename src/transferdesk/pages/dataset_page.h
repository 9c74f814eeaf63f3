#pragma once

#include "com/events.h"
#include "idl/inputkit.h"
#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// The surveys whose objects are exported, among those of all datasets on the map.
class DatasetPage final : public ExchangePage<DatasetPage> {
 public:
  DatasetPage() : ExchangePage({.dialog = IDD_DATASETS, .helpFile = IDS_HELP_FILE}) {}
  HRESULT Apply() override;

 private:
  void Open() override;
  // Untouched, it leaves the surveys of the selected objects, also those that no layer has.
  bool MayGoOn() override { return !dirty() || Marked(); }
  void ExpandDatasets();
  com::Ref<IEnumSurvey> Marked();  // null: there is none, and the user knows it
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  com::Ref<ISurveyTree> tree_;
  com::Listener marks_;
};

}  // namespace transferdesk
