#include "fieldpages/links/class_dataset_page.h"

#include "common/editing/edit_bracket.h"
#include "common/message_box.h"
#include "common/objects/survey_dataset_extension.h"
#include "fieldpages/resource_ids.h"
#include "ui/controls/controls.h"

namespace fieldpages {

ClassDatasetPage::ClassDatasetPage()
    : EditablePage({.dialog = IDD_CLASS_DATASET,
                    .title = IDS_CLASS_DATASET,
                    .helpFile = IDS_CLASS_DATASET_HELP,
                    .description = IDS_CLASS_DATASET_DESCRIPTION}) {}

void ClassDatasetPage::Load() {
  datasets_.clear();
  link_ = -1;
  hidden_ = false;
  ui::Choices(Item(IDC_DATASETS)).Clear();
  ReadDatasets();
  ShowLink(link_);
}

HRESULT ClassDatasetPage::ReadDatasets() {
  com::Ref<IHostName> fullName;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostDatasetName> related;
  com::Ref<IHostEnumDatasetName> names;
  com::String linked;
  const auto dataset = FirstObject<IHostFeatureClass>().As<IHostDataset>();
  if (!dataset) return S_OK;
  RETURN_IF_FAILED(dataset->GetFullName(fullName.Out()));
  RETURN_IF_FAILED(dataset->GetWorkspace(workspace.Out()));
  const auto database = common::FindSurveyDatasetExtension(workspace);
  if (!database) return S_OK;
  ui::Choices list(Item(IDC_DATASETS));
  const HRESULT result =
      database->FindRelatedSurveyDatasetName(fullName.As<IHostDatasetName>(), related.Out());
  if (result == E_SDB_NOACCESS) {
    hidden_ = true;
    link_ = list.Add(os::Text(IDS_NO_ACCESS));
    datasets_.emplace_back();
    return S_OK;
  }
  RETURN_IF_FAILED(result);
  if (related) related->get_Name(linked.Out());
  RETURN_IF_FAILED(database->get_SurveyDatasetNames(names.Out()));
  for (com::Ref<IHostDatasetName> name; names && names->Next(name.Out()) == S_OK && name;) {
    com::String text;
    name->get_Name(text.Out());
    const int row = list.Add(text);
    datasets_.push_back(name);
    if (related && text.view() == linked.view()) link_ = row;
  }
  return S_OK;
}

void ClassDatasetPage::ShowLink(int link) {
  ui::Check(Item(IDC_SURVEY_AWARE), link >= 0);
  ui::Choices(Item(IDC_DATASETS)).Select(link);
  ApplyReadOnly();
}

void ClassDatasetPage::ApplyReadOnly() {
  const bool editable = !readOnly() && !hidden_ && !datasets_.empty();
  ui::EnableWindow(Item(IDC_SURVEY_AWARE), editable);
  ui::EnableWindow(Item(IDC_DATASETS), editable && ui::IsChecked(Item(IDC_SURVEY_AWARE)));
}

void ClassDatasetPage::OnCommand(int id, int code) {
  if (id == IDC_SURVEY_AWARE && code == ui::BN_CLICKED) {
    ShowLink(ui::IsChecked(Item(id)) ? std::max(link_, 0) : -1);
  } else if (id != IDC_DATASETS || code != ui::CBN_SELCHANGE) {
    return;
  }
  SetDirty(true);
}

HRESULT ClassDatasetPage::Apply() {
  return com::Guard([&]() -> HRESULT {
    if (!hwnd() || hidden_) return S_OK;
    const int chosen = ui::Choices(Item(IDC_DATASETS)).Selected();
    if (chosen != link_) {
      if (link_ >= 0 && !MayChange()) {
        ShowLink(link_);
        SetDirty(true);
        return S_OK;
      }
      const auto name = [&](int row) { return row < 0 ? nullptr : datasets_[row].get(); };
      const ui::WaitCursor wait;
      const HRESULT result = Change(name(link_), name(chosen));
      if (FAILED(result)) {
        common::ShowPageError(hwnd(), result, IDS_MODELS_FAILED, IDS_ERROR, IFeatureClassConnectivity::iid,
                              FirstObject<IHostFeatureClass>(), true);
        return E_UNEXPECTED;
      }
      link_ = chosen;
    }
    SetDirty(false);
    return S_OK;
  });
}

bool ClassDatasetPage::MayChange() {
  return ui::MessageBox(hwnd(), os::Text(IDS_CHANGE_LINK) + u"\n\n" + os::Text(IDS_LINKS_GO),
                        os::Text(IDS_WARNING), ui::MB_OKCANCEL | ui::MB_ICONWARNING) == ui::IDOK;
}

namespace {

com::Ref<IFeatureClassConnectivity> OpenDataset(IHostDatasetName* name) {
  com::Ref<IUnknown> opened;
  const auto openable = com::Query<IHostName>(name);
  if (openable) openable->Open(opened.Out());
  return opened.As<IFeatureClassConnectivity>();
}

}  // namespace

// Leaving a dataset drops all links of the class's vertices, so both steps are one: when the new dataset
// refuses the class, the old one keeps it.
HRESULT ClassDatasetPage::Change(IHostDatasetName* from, IHostDatasetName* to) {
  com::Ref<IHostWorkspace> workspace;
  const auto featureClass = FirstObject<IHostFeatureClass>();
  const auto dataset = featureClass.As<IHostDataset>();
  if (!dataset) return E_UNEXPECTED;
  RETURN_IF_FAILED(dataset->GetWorkspace(workspace.Out()));
  const auto oldOne = OpenDataset(from), newOne = OpenDataset(to);
  if ((from && !oldOne) || (to && !newOne)) return E_UNEXPECTED;
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  common::EditBracket bracket;
  RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
  HRESULT result = oldOne ? oldOne->Remove(featureClass) : S_OK;
  if (SUCCEEDED(result) && newOne) result = newOne->Add(featureClass);
  return common::EndWorkspaceEdit(edit, bracket, result);
}

}  // namespace fieldpages
