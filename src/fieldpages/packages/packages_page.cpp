/*
 * Lists the packages of a model set with a state box each, and writes the choice into a dataset
 * definition or an existing dataset. Load fills packages_ and the list in the same order, so a row
 * number is also an index into packages_. Clicks and the space bar go through Toggle, which
 * carries a choice along to related packages and redraws the boxes. Apply then writes the chosen
 * packages to a definition from scratch, or installs only the newly chosen ones in a dataset.
 */
#include "fieldpages/packages/packages_page.h"

#include <algorithm>

#include "common/message_box.h"
#include "common/packages/install.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/state_pictures.h"

namespace fieldpages {

namespace {

constexpr common::InstallTexts kInstallTexts = {.classFailed = IDS_CLASS_FAILED,
                                                .unitFailed = IDS_UNIT_FAILED,
                                                .domainFailed = IDS_DOMAIN_FAILED,
                                                .indexFailed = IDS_INDEX_FAILED,
                                                .relationFailed = IDS_RELATION_FAILED};

}  // namespace

PackagesPage::PackagesPage()
    : EditablePage({.dialog = IDD_PACKAGES,
                    .title = IDS_PACKAGES,
                    .helpFile = IDS_PACKAGES_HELP,
                    .description = IDS_PACKAGES_DESCRIPTION}) {}

PackagesPage::~PackagesPage() { ui::DestroyImageList(pictures_); }

ui::ListView* PackagesPage::List() const { return ui::FindHandler<ui::ListView>(Item(IDC_PACKAGES)); }

// ---- from the objects into the list

bool PackagesPage::OnInitDialog() {
  // Loaded once for the life of the page object, even if its dialog is created again; the
  // destructor frees them.
  if (!pictures_) pictures_ = LoadStatePictures();
  List()->SetImages(0, pictures_);
  List()->SetExtendedStyle(ui::LVS_EX_FULLROWSELECT);
  List()->InsertColumn(-1, os::Text(IDS_PACKAGE), ui::GetClientRect(List()->hwnd()).Width());
  return EditablePage::OnInitDialog();
}

void PackagesPage::Load() {
  List()->DeleteAllRows();
  packages_.clear();
  // With no packages no row gets selected, so nothing else would remove an old description.
  ui::SetDlgItemText(hwnd(), IDC_PACKAGE_DESCRIPTION, u"");
  ListPackages();
  for (const Package& package : packages_) {
    com::String name;
    package.model->get_Name(name.Out());
    List()->InsertRow(-1, name);
  }
  ShowStates();
  // The selection comes back as LVN_ITEMCHANGED and brings up the description, so packages_ has to
  // be filled by now.
  if (!packages_.empty()) List()->Select(0);
}

HRESULT PackagesPage::ListPackages() {
  const auto definition = FirstObject<ISurveyDatasetDef>();
  // A definition takes precedence; the dataset is looked up only when there is none.
  const auto dataset = definition ? nullptr : FirstObject<ISurveyDataset>();
  const auto set = FirstObject<ISurveyModelSet>();
  int32_t count = 0;
  // Without a model set, or without something to apply it to, the list stays empty, which is no
  // error.
  if ((!definition && !dataset) || !set) return S_OK;
  std::vector<com::Ref<ISurveyModel>> models;
  RETURN_IF_FAILED(set->get_Count(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyModel> model;
    RETURN_IF_FAILED(set->get_Model(i, model.Out()));
    if (model) models.push_back(model);
  }
  common::SortModels(&models);
  common::ClassDefinitions classes;
  // Only an existing dataset can already have packages, and these definitions serve to find out
  // which.
  if (dataset) RETURN_IF_FAILED(common::BuildClassDefinitions(models, &classes));
  for (const auto& model : models) {
    // Whatever presence is reported other than kNone makes the package both chosen and fixed. For
    // a definition dataset is null, so its packages all start unchosen.
    const bool there =
        dataset && common::PresenceInDataset(classes, model, dataset) != common::Presence::kNone;
    packages_.push_back({.model = model, .node = common::ReadModel(model), .chosen = there, .fixed = there});
  }
  return S_OK;
}

void PackagesPage::ShowStates() {
  for (std::size_t i = 0; i < packages_.size(); ++i) {
    const Package& package = packages_[i];
    // Fixed is tested first, because a fixed package is chosen as well.
    SetBox(List(), static_cast<int>(i), package.fixed ? kFixed : package.chosen ? kChecked : kClear);
  }
}

void PackagesPage::ApplyReadOnly() { ui::EnableWindow(Item(IDC_PACKAGES), !readOnly()); }

// ---- choosing

ui::LRESULT PackagesPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message != ui::WM_NOTIFY) return EditablePage::OnMessage(message, wParam, lParam);
  const auto& notice = *reinterpret_cast<const ui::ListViewNotice*>(lParam);
  if (notice.header.idFrom != IDC_PACKAGES) return 0;
  if (notice.header.code == ui::LVN_ITEMCHANGED && (notice.newState & ui::LVIS_SELECTED)) {
    ShowDescription(notice.row);
  } else if (notice.header.code == ui::NM_CLICK || notice.header.code == ui::NM_DBLCLK) {
    Toggle(notice.row);
  } else if (notice.header.code == ui::LVN_KEYDOWN && notice.key == ui::VK_SPACE) {
    Toggle(List()->FocusedRow());
  }
  return 0;
}

void PackagesPage::ShowDescription(int row) {
  com::String description;
  if (row >= 0 && row < std::ssize(packages_)) {
    packages_[row].model->get_Description(description.Out());
  }
  ui::SetDlgItemText(hwnd(), IDC_PACKAGE_DESCRIPTION, description);
}

void PackagesPage::Toggle(int row) {
  // A click beside the rows gives row -1, and the space bar may find no focused row.
  if (row < 0 || row >= std::ssize(packages_)) return;
  const auto package = static_cast<std::size_t>(row);
  if (packages_[package].fixed) return;
  packages_[package].chosen ? Drop(package) : Choose(package);
  ShowStates();
  SetDirty(true);
}

bool PackagesPage::BuildsOn(const Package& package, const Package& parent) const {
  const std::vector<GUID>& parents = package.node.parents;
  return std::find(parents.begin(), parents.end(), parent.node.id) != parents.end();
}

// If C builds on B and B on A, choosing C chooses B, and that call in turn chooses A. The package
// is marked before its parents are visited, so those already chosen are skipped and the recursion
// ends even if two packages name each other.
void PackagesPage::Choose(std::size_t package) {
  packages_[package].chosen = true;
  for (std::size_t i = 0; i < packages_.size(); ++i) {
    if (!packages_[i].chosen && BuildsOn(packages_[package], packages_[i])) Choose(i);
  }
}

// The reverse of Choose: if C builds on B and B on A, dropping A drops B and then C. Packages that
// the dataset has are left out, as they can't be taken away.
void PackagesPage::Drop(std::size_t package) {
  packages_[package].chosen = false;
  for (std::size_t i = 0; i < packages_.size(); ++i) {
    const bool open = packages_[i].chosen && !packages_[i].fixed;
    if (open && BuildsOn(packages_[i], packages_[package])) Drop(i);
  }
}

// ---- back into the objects

HRESULT PackagesPage::Apply() {
  return com::Guard([&]() -> HRESULT {
    HRESULT result = S_OK;
    // As in ListPackages, a definition goes before a dataset. With neither of them there is
    // nothing to write, and the page just becomes clean.
    if (const auto definition = FirstObject<ISurveyDatasetDefEdit>()) {
      result = ApplyTo(definition);
      if (FAILED(result)) {
        common::ShowPageError(hwnd(), result, IDS_MODELS_FAILED, IDS_ERROR, ISurveyDatasetDef::iid,
                              definition, true);
      }
    } else if (const auto dataset = FirstObject<ISurveyDataset>()) {
      result = ApplyTo(dataset);
      if (FAILED(result)) {
        common::ShowPageError(hwnd(), result, IDS_MODELS_FAILED, IDS_ERROR, IHostDataset::iid, dataset, true);
      }
    }
    // The user has been told the real error by now, so the caller gets a general one. Returning
    // here also keeps the page dirty, so the changes can be applied again.
    if (FAILED(result)) return E_UNEXPECTED;
    SetDirty(false);
    return S_OK;
  });
}

// Everything that the packages bring, in the order in which they are listed.
HRESULT PackagesPage::ApplyTo(ISurveyDatasetDefEdit* definition) {
  std::vector<com::Ref<ISurveyModel>> models;
  common::PackageContent content;
  common::ClassDefinitions classes;
  for (const Package& package : packages_) {
    if (!package.chosen) continue;
    models.push_back(package.model);
    content.TakeSurveyFields(package.model);
  }
  RETURN_IF_FAILED(common::BuildClassDefinitions(models, &classes));
  // The count is set first to make room for the indexed writes that follow; the models below are
  // written the same way.
  RETURN_IF_FAILED(definition->put_SurveyClassDefCount(static_cast<int32_t>(classes.size())));
  for (std::size_t i = 0; i < classes.size(); ++i) {
    RETURN_IF_FAILED(definition->putref_SurveyClassDef(static_cast<int32_t>(i), classes[i]));
  }
  RETURN_IF_FAILED(definition->put_SurveyModelCount(static_cast<int32_t>(models.size())));
  for (std::size_t i = 0; i < models.size(); ++i) {
    RETURN_IF_FAILED(definition->putref_SurveyModel(static_cast<int32_t>(i), models[i]));
  }
  // Packages may share a field; surveys have it once.
  RETURN_IF_FAILED(definition->put_SurveyFieldCount(0));
  for (const common::SurveyFieldUnit& added : content.surveyFields) {
    com::String name;
    com::Ref<IHostFields> there;
    int32_t count = 0, found = -1;
    RETURN_IF_FAILED(added.field->get_Name(name.Out()));
    RETURN_IF_FAILED(definition->get_SurveyFields(there.Out()));
    RETURN_IF_FAILED(there->FindField(name.get(), &found));
    // The first package to bring a field of this name wins. The lookup asks the definition itself,
    // so it also sees the fields added in earlier rounds.
    if (found >= 0) continue;
    RETURN_IF_FAILED(definition->get_SurveyFieldCount(&count));
    // The old count is the index of the new slot: with 3 fields the count becomes 4 and the field
    // goes to index 3.
    RETURN_IF_FAILED(definition->put_SurveyFieldCount(count + 1));
    RETURN_IF_FAILED(definition->putref_SurveyField(count, added.field));
    RETURN_IF_FAILED(definition->SetSurveyFieldSR(count, added.unit, added.category));
  }
  return S_OK;
}

HRESULT PackagesPage::ApplyTo(ISurveyDataset* dataset) {
  ui::WaitCursor wait;
  common::PackageContent content;
  std::vector<com::Ref<ISurveyModel>> models;
  common::ClassDefinitions classes;
  for (const Package& package : packages_) {
    // Class definitions are built from all packages, chosen or not, but only the newly chosen ones
    // add extensions and survey fields.
    models.push_back(package.model);
    if (!package.chosen || package.fixed) continue;
    content.TakeExtensions(package.model);
    content.TakeSurveyFields(package.model);
  }
  RETURN_IF_FAILED(common::BuildClassDefinitions(models, &classes));
  for (const auto& definition : classes) {
    // A class that belongs to at least one newly chosen package is to be installed; the rest are
    // passed along separately as others.
    const bool added = std::any_of(packages_.begin(), packages_.end(), [&](const Package& package) {
      return package.chosen && !package.fixed && common::BelongsTo(definition, package.model);
    });
    (added ? content.classes : content.others).push_back(definition);
  }
  RETURN_IF_FAILED(
      common::InstallPackages(dataset, content, kInstallTexts, [&](const std::u16string& message) {
        ui::MessageBox(hwnd(), message, os::Text(IDS_ERROR), ui::MB_OK | ui::MB_ICONWARNING);
      }));
  // Reached only after a successful installation. What was chosen is now in the dataset and can't
  // be dropped any more; after a failure the boxes stay open for another try.
  for (Package& package : packages_) package.fixed = package.chosen;
  ShowStates();
  return S_OK;
}

}  // namespace fieldpages
