#pragma once

#include <vector>

#include "com/events.h"
#include "common/catalog_browser.h"
#include "common/pages/property_page.h"
#include "fieldpages/devices/value_grid_row.h"
#include "idl/fieldpages.h"

namespace fieldpages {

// The measuring devices of a survey dataset, and the parameters of the selected one. Empty where nobody knows
// types of devices. It works on rows; the list of devices changes when the page is applied.
class DevicesPage final : public common::EditablePage<DevicesPage> {
 public:
  DevicesPage();
  HRESULT Apply() override;
  HRESULT IsPageDirty() override { return dirty() || (hwnd() && ui::HoldsTyped(hwnd())) ? S_OK : S_FALSE; }
  HRESULT TranslateAccelerator(const ui::Msg* msg) override {
    return site() ? site()->TranslateAccelerator(msg) : S_OK;
  }

 private:
  struct Device {
    com::Ref<ValueGridRow> row;
    std::vector<double> parameters;
  };

  bool OnInitDialog() override;
  void Load() override;
  bool MayLeave() override { return TakeTyped(); }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void OnCommand(int id, int code) override;

  com::Ref<ISurveyDeviceTypes> FindTypes() const;
  int32_t CountArguments(int32_t type) const;  // -1: nobody knows
  void AddColumns();
  void Read(IEnumSurveyDevices* devices);  // behind those that are there
  void ShowDevices();
  void AddNewRow();
  // The empty row at the end, which becomes a device when something is typed into it.
  static bool IsNew(const Device& device);

  int32_t ActiveRow() const;
  void ShowParameters(int32_t setup);
  void TakeDevice(int32_t row, int32_t column);
  void TakeParameter(int32_t index);
  bool TakeTyped();  // false: a parameter is no number; the user has been told
  void ShowMenu(ui::Point screen);
  void DeleteDevices(const std::vector<int32_t>& rows);
  void Import();
  HRESULT Store();

  com::Ref<ISurveyDeviceTypes> types_;
  com::Ref<IUltraGrid> setups_, parameters_;
  com::Listener setupEvents_, parameterEvents_;
  std::vector<Device> devices_;
  int32_t current_ = -1;  // whose parameters are shown
  int64_t next_ = 1;      // the next device's number
  common::CatalogBrowser catalog_;
  com::Variant place_;  // where it was closed
};

}  // namespace fieldpages
