#include "fieldpages/links/dataset_classes_page.h"

#include <algorithm>

#include "common/message_box.h"
#include "common/objects/survey_dataset_extension.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/state_pictures.h"

namespace fieldpages {

DatasetClassesPage::DatasetClassesPage()
    : EditablePage({.dialog = IDD_DATASET_CLASSES,
                    .title = IDS_DATASET_CLASSES,
                    .helpFile = IDS_DATASET_CLASSES_HELP,
                    .description = IDS_DATASET_CLASSES_DESCRIPTION}) {}

DatasetClassesPage::~DatasetClassesPage() { ui::DestroyImageList(pictures_); }

ui::ListView* DatasetClassesPage::List() const { return ui::FindHandler<ui::ListView>(Item(IDC_CLASSES)); }

// ---- from the objects into the list

bool DatasetClassesPage::OnInitDialog() {
  if (!pictures_) pictures_ = LoadStatePictures();
  List()->SetImages(0, pictures_);
  List()->SetExtendedStyle(ui::LVS_EX_FULLROWSELECT);
  const int eighth = ui::GetClientRect(List()->hwnd()).Width() / 8;
  List()->InsertColumn(-1, os::Text(IDS_FEATURE_CLASS), 5 * eighth / 2);
  List()->InsertColumn(-1, os::Text(IDS_FEATURE_DATASET), 5 * eighth / 2);
  List()->InsertColumn(-1, os::Text(IDS_TARGET_DATASET), 3 * eighth);  // the longest title
  EditablePage::OnInitDialog();
  for (const int id : {IDC_REMARK, IDC_REMARK_LABEL}) {
    ui::ShowWindow(Item(id), readOnly() ? ui::SW_SHOW : ui::SW_HIDE);
  }
  ui::SetDlgItemText(hwnd(), IDC_REMARK, os::Text(IsOfOneFile() ? IDS_DATASET_BUSY : IDS_ONLY_OWNER));
  return true;
}

// Then there are no owners and accounts.
bool DatasetClassesPage::IsOfOneFile() const {
  HostWorkspaceType type = hostServerWorkspace;
  const auto workspace = FindWorkspace(FirstObject<ISurveyDataset>());
  return workspace && SUCCEEDED(workspace->get_Type(&type)) && type != hostServerWorkspace;
}

void DatasetClassesPage::Load() {
  List()->DeleteAllRows();
  classes_.clear();
  datasetName_.clear();
  ReadClasses();
  for (const FeatureClass& one : classes_) {
    com::String name;
    one.name->get_Name(name.Out());
    const int row = List()->InsertRow(-1, name);
    List()->SetText(row, 1, one.featureDataset);
    ShowRow(static_cast<std::size_t>(row));
  }
  if (!classes_.empty()) List()->Select(0);
}

com::Ref<IHostWorkspace> DatasetClassesPage::FindWorkspace(IHostDataset* dataset) const {
  com::Ref<IHostWorkspace> workspace;
  if (dataset && SUCCEEDED(dataset->GetWorkspace(workspace.Out())) && workspace) return workspace;
  if (auto live = FirstObject<IHostWorkspace>()) return live;
  com::Ref<IUnknown> opened;
  const auto name = FirstObject<IHostWorkspaceName>().As<IHostName>();
  if (name) name->Open(opened.Out());
  return opened.As<IHostWorkspace>();
}

HRESULT DatasetClassesPage::ReadClasses() {
  com::Ref<ISurveyDataset> dataset;
  if (!FirstObject<ISurveyDatasetDef>()) dataset = FirstObject<ISurveyDataset>();
  if (dataset) {
    com::String name;
    dataset->GetName(name.Out());
    datasetName_ = name.str();
  }
  const com::Ref<IHostWorkspace> workspace = FindWorkspace(dataset);
  const auto database = common::FindSurveyDatasetExtension(workspace);
  if (!database) return S_OK;
  com::Ref<IHostEnumDatasetName> names;
  if (SUCCEEDED(workspace->get_DatasetNames(hostDatasetFeatureDataset, names.Out()))) {
    for (com::Ref<IHostDatasetName> outer; names && names->Next(outer.Out()) == S_OK && outer;) {
      com::Ref<IHostEnumDatasetName> inner;
      com::String outerName;
      const auto classes = outer.As<IHostFeatureDatasetName>();
      if (!classes || FAILED(classes->get_FeatureClassNames(inner.Out())) || !inner) continue;
      outer->get_Name(outerName.Out());
      for (com::Ref<IHostDatasetName> name; inner->Next(name.Out()) == S_OK && name;) {
        RETURN_IF_FAILED(Add(database, name, outerName.str()));
      }
    }
  }
  std::stable_sort(classes_.begin(), classes_.end(), [](const FeatureClass& a, const FeatureClass& b) {
    return a.featureDataset < b.featureDataset;
  });
  RETURN_IF_FAILED(workspace->get_DatasetNames(hostDatasetFeatureClass, names.Out()));
  for (com::Ref<IHostDatasetName> name; names && names->Next(name.Out()) == S_OK && name;) {
    RETURN_IF_FAILED(Add(database, name, {}));
  }
  return S_OK;
}

HRESULT DatasetClassesPage::Add(ISurveyDatasetExtension* database, IHostDatasetName* name,
                                const std::u16string& featureDataset) {
  FeatureClass added{.name = name, .featureDataset = featureDataset};
  com::Ref<IHostDatasetName> related;
  com::String dataset;
  if (SUCCEEDED(database->FindRelatedSurveyDatasetName(name, related.Out())) && related) {
    related->get_Name(dataset.Out());
    added.dataset = dataset.str();
    added.own = !datasetName_.empty() && added.dataset == datasetName_;
    added.checked = added.own;
  }
  classes_.push_back(std::move(added));
  return S_OK;
}

void DatasetClassesPage::ShowRow(std::size_t row) {
  const FeatureClass& one = classes_[row];
  const bool others = !one.dataset.empty() && !one.own;
  SetBox(List(), static_cast<int>(row), others ? kFixed : one.checked ? kChecked : kClear);
  List()->SetText(static_cast<int>(row), 2,
                  others        ? one.dataset
                  : one.checked ? datasetName_
                                : std::u16string());
}

void DatasetClassesPage::ApplyReadOnly() { ui::EnableWindow(Item(IDC_CLASSES), !readOnly()); }

// ---- choosing

ui::LRESULT DatasetClassesPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_CONTEXTMENU && static_cast<ui::HWND>(wParam) != hwnd()) {
    ui::OpenControlHelp(hwnd(), static_cast<ui::HWND>(wParam), os::Text(IDS_HELP));
    return 0;
  }
  if (message != ui::WM_NOTIFY) return EditablePage::OnMessage(message, wParam, lParam);
  const auto& notice = *reinterpret_cast<const ui::ListViewNotice*>(lParam);
  if (notice.header.idFrom != IDC_CLASSES) return 0;
  if (notice.header.code == ui::NM_CLICK || notice.header.code == ui::NM_DBLCLK) Toggle(notice.row);
  if (notice.header.code == ui::LVN_KEYDOWN && notice.key == ui::VK_SPACE) Toggle(List()->FocusedRow());
  return 0;
}

void DatasetClassesPage::Toggle(int row) {
  if (readOnly() || row < 0 || row >= std::ssize(classes_)) return;
  FeatureClass& one = classes_[row];
  if (!one.dataset.empty() && !one.own) return;
  one.checked = !one.checked;
  ShowRow(static_cast<std::size_t>(row));
  SetDirty(true);
}

// ---- back into the objects

HRESULT DatasetClassesPage::Apply() {
  return com::Guard([&]() -> HRESULT {
    if (readOnly()) return S_OK;
    const ui::WaitCursor wait;
    const auto definition = FirstObject<ISurveyDatasetDefEdit>();
    const auto dataset = definition ? nullptr : FirstObject<IFeatureClassConnectivity>();
    const HRESULT result = definition ? ApplyTo(definition) : dataset ? ApplyTo(dataset) : S_OK;
    if (FAILED(result)) {
      const IID& iid = definition ? ISurveyDatasetDefEdit::iid : IFeatureClassConnectivity::iid;
      IUnknown* object = definition ? static_cast<IUnknown*>(definition) : dataset;
      common::ShowPageError(hwnd(), result, IDS_MODELS_FAILED, IDS_ERROR, iid, object, true);
      return E_UNEXPECTED;
    }
    SetDirty(false);
    return S_OK;
  });
}

HRESULT DatasetClassesPage::ApplyTo(ISurveyDatasetDefEdit* definition) {
  std::vector<com::Ref<IHostDatasetName>> chosen;
  for (const FeatureClass& one : classes_) {
    if (one.checked) chosen.push_back(one.name);
  }
  RETURN_IF_FAILED(definition->put_RelatedFeatureClassCount(static_cast<int32_t>(chosen.size())));
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    RETURN_IF_FAILED(definition->putref_RelatedFeatureClass(static_cast<int32_t>(i), chosen[i]));
  }
  return S_OK;
}

HRESULT DatasetClassesPage::ApplyTo(IFeatureClassConnectivity* dataset) {
  for (std::size_t row = 0; row < classes_.size(); ++row) {
    FeatureClass& one = classes_[row];
    if (one.checked == one.own) continue;
    if (!one.checked && !MayUnlink()) {
      one.checked = true;
      ShowRow(row);
      continue;
    }
    com::Ref<IUnknown> opened;
    const auto name = one.name.As<IHostName>();
    if (!name) return E_UNEXPECTED;
    RETURN_IF_FAILED(name->Open(opened.Out()));
    const auto featureClass = opened.As<IHostFeatureClass>();
    if (!featureClass) return E_UNEXPECTED;
    RETURN_IF_FAILED(one.checked ? dataset->Add(featureClass) : dataset->Remove(featureClass));
    one.own = one.checked;
    one.dataset = one.own ? datasetName_ : std::u16string();
  }
  return S_OK;
}

bool DatasetClassesPage::MayUnlink() {
  return ui::MessageBox(hwnd(), os::Text(IDS_UNLINK) + u"\n\n" + os::Text(IDS_LINKS_GO),
                        os::Text(IDS_WARNING), ui::MB_OKCANCEL | ui::MB_ICONWARNING) == ui::IDOK;
}

}  // namespace fieldpages
