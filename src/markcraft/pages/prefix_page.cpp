/*
 * Edits the prefix of a project's points, either in an existing survey or in the definition of a
 * new one; where both are given, the definition wins. Load shows the stored prefix or, for a
 * definition that has none, a proposal. Apply writes it only after CheckFields has compared it
 * with the other surveys of the dataset, regardless of case.
 */
#include "markcraft/pages/prefix_page.h"

#include <algorithm>

#include "common/objects/survey_search.h"
#include "common/packages/point_prefix.h"
#include "common/surveys/lock_state.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "os/text.h"

namespace markcraft {

PrefixPage::PrefixPage()
    : SurveyPage({.dialog = IDD_PREFIX,
                  .title = IDS_POINT,
                  .helpFile = IDS_HELP_FILE,
                  .description = IDS_PREFIX_DESCRIPTION}) {}

HRESULT PrefixPage::SetObjects(uint32_t count, IUnknown** objects) {
  const HRESULT result = SurveyPage::SetObjects(count, objects);
  definition_ = FirstObject<ISurveyDefEdit>();
  survey_ = FirstObject<ISurvey>();
  field_ = -1;
  if (definition_) {
    com::Ref<IHostFields> fields;
    // The index found here is what Load and Apply use later. A definition without the field makes
    // the page fail.
    if (FAILED(definition_->get_Fields(fields.Out())) || !fields ||
        FAILED(fields->FindField(com::String(common::kPointPrefixField).get(), &field_)) || field_ < 0)
      return E_FAIL;
  }
  return definition_ || survey_ ? result : E_FAIL;
}

com::Ref<ISurveyDataset> PrefixPage::Dataset() const {
  com::Ref<ISurveyDataset> dataset;
  if (definition_) {
    definition_->get_SurveyDataset(dataset.Out());
  } else if (survey_) {
    survey_->get_SurveyDataset(dataset.Out());
  }
  return dataset;
}

// The survey being edited is left out, so that its own prefix doesn't count as taken. One whose
// prefix can't be read doesn't count either.
bool PrefixPage::IsTaken(std::u16string_view prefix, bool byDeleted) const {
  return std::ranges::any_of(common::SurveysOf(Dataset(), byDeleted), [&](const com::Ref<ISurvey>& other) {
    com::String its;
    return !com::SameObject(other, survey_) && SUCCEEDED(common::GetPointPrefix(other, &its)) &&
           os::EqualNoCase(its, prefix);  // as fields find them
  });
}

// A deleted project may come back. Who types its prefix means that.
std::u16string PrefixPage::Proposal() const {
  // With three surveys the first try is number 4, then 5 and so on until one is free.
  for (auto number = static_cast<int32_t>(common::SurveysOf(Dataset()).size()) + 1;; ++number) {
    std::u16string prefix = common::DefaultPointPrefix(number);
    if (!IsTaken(prefix, true)) return prefix;
  }
}

void PrefixPage::Load() {
  com::String prefix;
  if (survey_ && !definition_) {
    common::GetPointPrefix(survey_, &prefix);
  } else if (definition_) {
    com::Variant value;
    definition_->get_Value(field_, value.Out());
    prefix = value.Text().empty() ? com::String(Proposal()) : com::String(value.Text());
  }
  ui::SetWindowText(Item(IDC_PREFIX), prefix);
}

// What is proposed for a new project must reach it, though nobody touches the field.
bool PrefixPage::OnInitDialog() {
  constexpr int kLongest = 16;
  // Binds typing only; a longer prefix that is already stored is still shown whole.
  ui::SendMessage(Item(IDC_PREFIX), ui::EM_LIMITTEXT, kLongest);
  SurveyPage::OnInitDialog();
  if (definition_) SetDirty(true);
  return true;
}

void PrefixPage::ApplyReadOnly() { ui::SendMessage(Item(IDC_PREFIX), ui::EM_SETREADONLY, readOnly()); }

void PrefixPage::OnCommand(int id, int code) {
  if (id == IDC_PREFIX && code == ui::EN_CHANGE) SetDirty(true);
}

// Nobody sees blanks around it.
std::u16string PrefixPage::Typed() const {
  return std::u16string(os::Trim(ui::GetWindowText(Item(IDC_PREFIX))));
}

HRESULT PrefixPage::CheckFields() {
  // Negative, so FAILED holds and Apply stops before it writes.
  constexpr HRESULT kRefused = -1;
  if (!IsTaken(Typed())) return S_OK;
  ui::FocusControl(Item(IDC_PREFIX));
  ui::MessageBox(hwnd(), os::Text(IDS_PREFIX_TAKEN), os::Text(IDS_ERROR), ui::MB_ICONWARNING);
  return kRefused;
}

HRESULT PrefixPage::Apply() {
  if (!extension() || (!definition_ && !survey_)) return E_FAIL;
  if (!hwnd()) return S_OK;
  RETURN_IF_FAILED(CheckFields());
  const com::String prefix(Typed());
  // Declared before the write and alive until the method returns, so it spans the write.
  const common::MomentaryLock held(survey_);
  RETURN_IF_FAILED(definition_ ? definition_->put_Value(field_, com::Variant(prefix.view()))
                               : common::PutPointPrefix(survey_, prefix));
  // Reached only after a successful write; a failed one leaves the page dirty for another try.
  SetDirty(false);
  return S_OK;
}

}  // namespace markcraft
