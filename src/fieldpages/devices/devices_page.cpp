#include "fieldpages/devices/devices_page.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "common/controls/grid_combos.h"
#include "common/coordinate_systems/browser.h"
#include "common/identifiers.h"
#include "common/message_box.h"
#include "common/tool_forms/result_table.h"
#include "common/values/values.h"
#include "fieldpages/resource_ids.h"
#include "idl/host_catalog.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/menu.h"

namespace fieldpages {

namespace {

enum Column : int32_t { kNumber, kName, kType, kSerial, kComment };
constexpr int32_t kValue = 1;  // of the parameters

com::String TextOf(ISurveyDevice* device, HRESULT (ISurveyDevice::*get)(BSTR*)) {
  com::String text;
  (device->*get)(text.Out());
  return text;
}

com::Variant ValueOf(const com::Ref<ValueGridRow>& row, int32_t column) {
  com::Variant value;
  row->get_Value(column, &value);
  return value;
}

int32_t NumberOf(const com::Ref<ValueGridRow>& row, int32_t column) {
  return os::ParseInteger(ValueOf(row, column).Text()).value_or(0);
}

com::Variant NumberText(int64_t number) { return com::Variant(os::Digits(number)); }

// People see six digits of a parameter.
com::Variant Shown(double parameter) {
  return com::Variant(os::ParseNumber(os::NumberText(parameter, 6)).value_or(parameter));
}

int ClientWidth(IUltraGrid* grid) {
  int32_t window = 0;
  grid->get_Window(&window);
  return ui::GetClientRect(static_cast<ui::HWND>(window)).Width();
}

}  // namespace

DevicesPage::DevicesPage()
    : EditablePage({.dialog = IDD_DEVICES,
                    .title = IDS_DEVICES,
                    .helpFile = IDS_DEVICES_HELP,
                    .description = IDS_DEVICES_DESCRIPTION}),
      catalog_(IDS_BROWSE_FAILED, IDS_NOTHING_SELECTED) {}

// ---- from the objects into the grids

bool DevicesPage::OnInitDialog() {
  setups_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_DEVICES);
  parameters_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_DEVICE_PARAMETERS);
  if (!setups_ || !parameters_) return EditablePage::OnInitDialog();
  for (const auto& grid : {setups_, parameters_}) {
    common::StoreTypedCells(grid);
    grid->put_LeftColumnText(ltNone);  // rows have numbers of their own
    grid->put_ReadOnly(readOnly() ? VARIANT_TRUE : VARIANT_FALSE);
  }
  setups_->put_SelectionMode(smMultiRow);
  // Also while its parameters are typed, the device is the selected one.
  setups_->put_KeepFocusCell(VARIANT_TRUE);
  setups_->put_ShowSelAlways(VARIANT_TRUE);
  setups_->put_FullRowSelect(VARIANT_TRUE);
  setupEvents_.Connect(setups_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
    // A parameter that is no number stays in sight, and with it its device.
    if (event == DISPID_IUltraGridEvents_BeforeChangeCellFocus && !common::StoreOpenCell(parameters_))
      common::KeepFocus(arguments);
    if ((event == DISPID_IUltraGridEvents_CellFocusChanged ||
         event == DISPID_IUltraGridEvents_RowSelectionStateChanged) &&
        ActiveRow() != current_)
      ShowParameters(ActiveRow());
    if (event == DISPID_IUltraGridEvents_AfterModifyCell && arguments[2].boolVal)
      TakeDevice(arguments[0].lVal, arguments[1].lVal);
  });
  parameterEvents_.Connect(parameters_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
    if (event == DISPID_IUltraGridEvents_AfterModifyCell && arguments[2].boolVal)
      TakeParameter(arguments[0].lVal);
  });
  return EditablePage::OnInitDialog();
}

void DevicesPage::Load() {
  devices_.clear();
  types_ = FindTypes();
  if (!types_ || !setups_ || !parameters_) return;
  for (const int id : {IDC_IMPORT_DEVICES, IDC_IMPORT_DEVICE_FILE}) ui::EnableWindow(Item(id), !readOnly());
  AddColumns();
  if (const auto devices = FirstObject<IEnumSurveyDevices>()) Read(devices);
  ShowDevices();
}

com::Ref<ISurveyDeviceTypes> DevicesPage::FindTypes() const {
  auto workspace = FirstObject<IHostWorkspace>();
  if (const auto dataset = workspace ? nullptr : FirstObject<IHostDataset>())
    dataset->GetWorkspace(workspace.Out());
  const auto extensions = workspace.As<IHostWorkspaceExtensions>();
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IUnknown> extension;
  if (extensions && SUCCEEDED(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid)))
    extensions->FindExtension(clsid, extension.Out());
  return extension.As<ISurveyDeviceTypes>();
}

void DevicesPage::AddColumns() {
  com::Ref<IGridCellEdit> types;
  com::Ref<IGridCellEditText> text;
  com::Ref<IGridCellEditDecimal> number;
  std::vector<common::GridChoice> choices;
  int32_t count = 0;
  types_->get_Count(&count);
  for (int32_t type = 0; type < count; ++type) {
    com::String name;
    types_->get_Name(type, name.Out());
    choices.push_back({NumberText(type), name.str()});
  }
  common::CreateComboCellEdit(choices, &types);
  com::CreateObject(CLSID_GridCellEditText, &text);
  if (SUCCEEDED(com::CreateObject(CLSID_GridCellEditDecimal, &number))) number->put_Precision(-1);

  const auto add = [](IUltraGrid* grid, int title, double part, com::Ref<IGridCellEdit> edit, bool right) {
    common::AddColumn(grid, {.text = os::Text(title),
                             .width = static_cast<int>(ClientWidth(grid) / part),
                             .right = right,
                             .edit = std::move(edit)});
  };
  for (const auto& grid : {setups_, parameters_}) grid->RemoveAllColumns();
  add(setups_, IDS_DEVICE, 6, nullptr, false);
  add(setups_, IDS_DEVICE_NAME, 3, text, false);
  add(setups_, IDS_DEVICE_TYPE, 5, types, false);
  add(setups_, IDS_DEVICE_SERIAL, 3, text, false);
  add(setups_, IDS_DEVICE_COMMENT, 1.5, text, false);
  add(parameters_, IDS_DEVICE_ARGUMENT, 4, nullptr, false);
  add(parameters_, IDS_DEVICE_VALUE, 1.55, number, true);
}

void DevicesPage::Read(IEnumSurveyDevices* devices) {
  devices->Reset();
  for (com::Ref<ISurveyDevice> device; devices->Next(device.Out()) == S_OK && device;) {
    int32_t number = -1, type = 0;
    com::Variant arguments;
    device->get_Number(&number);
    device->get_DeviceType(&type);
    device->get_Arguments(&arguments);
    Device added{.row = com::Make<ValueGridRow>()};
    added.row->put_Value(kNumber, NumberText(number < 0 ? next_ : number));
    added.row->put_Value(kName, com::Variant(TextOf(device, &ISurveyDevice::get_Name)));
    added.row->put_Value(kType, NumberText(type));
    added.row->put_Value(kSerial, com::Variant(TextOf(device, &ISurveyDevice::get_SerialNumber)));
    added.row->put_Value(kComment, com::Variant(TextOf(device, &ISurveyDevice::get_Comment)));
    const auto values = com::ArrayItems<double>(arguments, VT_R8);
    added.parameters.assign(values.begin(), values.end());
    devices_.push_back(std::move(added));
    next_ = std::max(int64_t{number} + 1, next_ + 1);
  }
}

void DevicesPage::ShowDevices() {
  setups_->Clear();
  for (const Device& device : devices_) setups_->InsertRow(-1, device.row);
  AddNewRow();
  ShowParameters(ActiveRow());
}

void DevicesPage::AddNewRow() {
  const auto row = com::Make<ValueGridRow>();
  row->SetValue(kComment, {});
  devices_.push_back({.row = row});
  setups_->InsertRow(-1, row);
  setups_->Refresh();
}

bool DevicesPage::IsNew(const Device& device) { return common::IsMissing(ValueOf(device.row, kNumber)); }

// ---- parameters

int32_t DevicesPage::CountArguments(int32_t type) const {
  int32_t count = -1;
  return SUCCEEDED(types_->get_ArgumentCount(type, &count)) ? count : -1;
}

int32_t DevicesPage::ActiveRow() const {
  int32_t row = -1, column = -1;
  setups_->GetActiveCell(&row, &column);
  return row;
}

void DevicesPage::ShowParameters(int32_t setup) {
  common::StoreOpenCell(parameters_);  // it belongs to the device that is left
  parameters_->Clear();
  current_ = setup;
  if (setup >= 0 && setup < std::ssize(devices_)) {
    Device& device = devices_[setup];
    const bool typed = !common::IsMissing(ValueOf(device.row, kType));
    const int32_t count = typed ? CountArguments(NumberOf(device.row, kType)) : 0;
    for (int32_t i = 0; i < count; ++i) {
      if (i == std::ssize(device.parameters)) device.parameters.push_back(0);
      const auto row = com::Make<ValueGridRow>();
      row->put_Value(0, NumberText(i + 1));
      row->put_Value(kValue, Shown(device.parameters[i]));
      parameters_->InsertRow(-1, row);
    }
  }
  parameters_->Refresh();
}

// ---- typing

void DevicesPage::TakeDevice(int32_t row, int32_t column) {
  if (row < 0 || row >= std::ssize(devices_)) return;
  if (const Device& device = devices_[row]; IsNew(device)) {
    VARIANT_BOOL typed = VARIANT_FALSE;
    device.row->get_ValueChanged(column, &typed);
    if (!typed) return;
    device.row->SetValue(kNumber, NumberText(next_++));
    AddNewRow();
  }
  if (column == kType) ShowParameters(row);
  SetDirty(true);
}

bool DevicesPage::TakeTyped() {
  if (common::StoreOpenCell(setups_) && common::StoreOpenCell(parameters_)) return true;
  ui::MessageBox(hwnd(), os::Text(IDS_NO_NUMBER), os::Text(IDS_ERROR), ui::MB_OK | ui::MB_ICONWARNING);
  ui::FocusControl(Item(IDC_DEVICE_PARAMETERS));
  return false;
}

// A value that was only looked at keeps the digits that aren't shown.
void DevicesPage::TakeParameter(int32_t index) {
  com::Ref<IGridRow> shown;
  VARIANT_BOOL typed = VARIANT_FALSE;
  double number = 0;
  if (current_ < 0 || current_ >= std::ssize(devices_) || FAILED(parameters_->get_Row(index, shown.Out())))
    return;
  std::vector<double>& parameters = devices_[current_].parameters;
  const auto row = shown.As<IGridRowData>();
  if (!row || index >= std::ssize(parameters)) return;
  row->get_ValueChanged(kValue, &typed);
  if (!typed) return;
  com::Variant value;
  row->get_Value(kValue, &value);
  // Devices have parameters of single precision. Emptied ones and those beyond it come back.
  if (FAILED(common::ToDouble(value, &number)) || std::fabs(number) > std::numeric_limits<float>::max()) {
    ui::MessageBeep();
    row->put_Value(kValue, Shown(parameters[index]));
    return;
  }
  parameters[index] = static_cast<float>(number);
  row->put_Value(kValue, value);  // the next change is one from here
  SetDirty(true);
}

// ---- menu and buttons

ui::LRESULT DevicesPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DESTROY) {
    setupEvents_.Disconnect();
    parameterEvents_.Disconnect();
    setups_.Reset();
    parameters_.Reset();
  }
  if (message != ui::WM_CONTEXTMENU) return EditablePage::OnMessage(message, wParam, lParam);
  ShowMenu(lParam == -1 ? ui::GetWindowRect(ui::GetFocus()).Center() : ui::UnpackPoint(lParam));
  return 0;
}

void DevicesPage::ShowMenu(ui::Point screen) {
  common::GoToRowAt(setups_, screen);
  std::vector<int32_t> rows = common::SelectedRowsOf(setups_, static_cast<int32_t>(devices_.size()));
  std::erase_if(rows, [&](int32_t row) { return IsNew(devices_[row]); });
  ui::Menu menu = ui::Menu::Load(IDM_DEVICE).Popup(0);
  menu.Enable(IDM_DELETE_DEVICE, !rows.empty() && !readOnly());
  if (ui::TrackPopupMenu(menu, screen, hwnd(), ui::TPM_RETURNCMD) == IDM_DELETE_DEVICE) DeleteDevices(rows);
}

void DevicesPage::DeleteDevices(const std::vector<int32_t>& rows) {
  common::StoreOpenCell(parameters_);  // while the rows still are what they were
  for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
    setups_->RemoveRow(*row, VARIANT_FALSE);
    devices_.erase(devices_.begin() + *row);
  }
  setups_->Refresh();
  ShowParameters(ActiveRow());  // another device may stand there now
  SetDirty(true);
}

void DevicesPage::OnCommand(int id, int code) {
  if (id == IDC_IMPORT_DEVICES && code == ui::BN_CLICKED) Import();
}

void DevicesPage::Import() {
  if (!TakeTyped()) return;
  com::Ref<IHostCatalogFilter> datasets;
  com::Ref<IHostDataset> chosen;
  com::Ref<IEnumSurveyDevices> devices;
  com::CreateObject(CLSID_GxFilterSurveyDatasets, &datasets);
  if (place_.IsEmpty()) place_ = com::Variant(common::CoordinateSystemsFolder());
  const auto entry = catalog_.Choose(hwnd(), IDS_SELECT_DATASET, datasets, &place_).As<IHostCatalogDataset>();
  if (entry) entry->get_Dataset(chosen.Out());
  const auto dataset = chosen.As<ISurveyDataset>();
  if (!dataset || FAILED(com::CreateObject(CLSID_EnumSurveyDevices, &devices))) return;
  const auto list = devices.As<ISurveyDevicesEdit>();
  if (!list || FAILED(list->Load(dataset))) return;
  devices->Reset();
  for (com::Ref<ISurveyDevice> device; devices->Next(device.Out()) == S_OK && device;) {
    if (const auto edited = device.As<ISurveyDeviceEdit>()) edited->put_Number(static_cast<int32_t>(next_++));
  }
  if (!devices_.empty() && IsNew(devices_.back())) devices_.pop_back();
  Read(devices);
  ShowDevices();
  SetDirty(true);
}

// ---- back into the objects

HRESULT DevicesPage::Apply() {
  if (!TakeTyped()) return E_UNEXPECTED;
  const HRESULT result = com::Guard([&] { return Store(); });
  if (SUCCEEDED(result)) {
    SetDirty(false);
    return S_OK;
  }
  if (dirty()) {
    common::ShowPageError(hwnd(), result, IDS_UNEXPECTED, IDS_ERROR, ISurveyDatasetDevices::iid,
                          FirstObject<ISurveyDataset>(), true);
  }
  return E_FAIL;
}

// All devices are made before the list loses the old ones.
HRESULT DevicesPage::Store() {
  const auto devices = FirstObject<IEnumSurveyDevices>();
  const auto list = devices.As<ISurveyDevicesEdit>();
  const auto dataset = FirstObject<ISurveyDataset>();
  const auto storage = dataset.As<ISurveyDatasetDevices>();
  if (!list || (dataset && !storage)) return E_FAIL;
  if (!types_) return S_OK;  // nothing was shown

  std::vector<com::Ref<ISurveyDevice>> made;
  for (const Device& device : devices_) {
    if (IsNew(device)) continue;
    const auto text = [&](Column column) { return com::String(ValueOf(device.row, column).Text()); };
    const int32_t type = NumberOf(device.row, kType), count = CountArguments(type);
    std::vector<double> parameters = device.parameters;
    if (count >= 0) parameters.resize(static_cast<std::size_t>(count));
    com::Array<double> arguments(VT_R8, static_cast<uint32_t>(parameters.size()));
    std::ranges::copy(parameters, arguments.items().begin());
    com::Ref<ISurveyDevice> one;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDevice, &one));
    const auto edited = one.As<ISurveyDeviceEdit>();
    if (!edited) return E_FAIL;
    RETURN_IF_FAILED(edited->put_Number(NumberOf(device.row, kNumber)));
    RETURN_IF_FAILED(edited->put_Name(text(kName).get()));
    RETURN_IF_FAILED(edited->put_DeviceType(type));
    RETURN_IF_FAILED(edited->put_SerialNumber(text(kSerial).get()));
    RETURN_IF_FAILED(edited->put_Comment(text(kComment).get()));
    RETURN_IF_FAILED(edited->put_Arguments(arguments.ToVariant()));
    made.push_back(one);
  }
  RETURN_IF_FAILED(list->RemoveAll());
  for (const auto& device : made) RETURN_IF_FAILED(list->Add(device));
  return storage ? storage->StoreDevices(devices) : S_OK;
}

}  // namespace fieldpages
