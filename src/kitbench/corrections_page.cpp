/*
 * Shows a list, a description and a properties button for sea level, projection and meteo
 * corrections. Load fills the groups from the survey and the installed classes, OnCommand changes
 * the chosen object or its settings within the page, and Apply puts the result into the survey.
 * The groups hold the state between these steps, and the dirty flag decides whether Apply changes
 * anything.
 */
#include "kitbench/corrections_page.h"

#include <algorithm>

#include "com/persist.h"
#include "com/stream.h"
#include "common/categories.h"
#include "kitbench/resource_ids.h"
#include "os/resources.h"
#include "ui/controls/controls.h"

namespace kitbench {

namespace {

com::Ref<ICorrection> CorrectionOf(ICustomCorrection* custom) {
  com::Ref<ICorrection> correction;
  if (custom) custom->get_Correction(correction.Out());
  return correction;
}

// Gives Unknown for a null object or one without a correction, which fits none of the groups.
voskSurveyCorrectionType TypeOf(ICustomCorrection* custom) {
  const auto correction = CorrectionOf(custom);
  voskSurveyCorrectionType type = voskSurveyCorrectionUnknown;
  if (correction) correction->get_Type(&type);
  return type;
}

CLSID ClassOf(ICustomCorrection* custom) {
  CLSID clsid;
  const auto persist = com::Query<IPersist>(custom);
  return persist && SUCCEEDED(persist->GetClassID(&clsid)) ? clsid : GUID_NULL;
}

// Copies by writing the object to memory and reading it back. The stream must be rewound in
// between, or reading would begin at its end. Null gives null, which Apply relies on for a group
// without a choice.
com::Ref<ICustomCorrection> CopyOf(ICustomCorrection* original) {
  const com::Ref<IStream> stream = com::NewMemoryStream();
  com::Ref<ICustomCorrection> copy;
  if (original && SUCCEEDED(com::WriteObject(stream, original, false)) &&
      SUCCEEDED(stream->Seek(0, STREAM_SEEK_SET, nullptr))) {
    com::ReadObject(stream, &copy);
  }
  return copy;
}

com::Ref<ICustomCorrection> At(ISurveyExtensionMeasCorr* extension, int32_t index) {
  com::Ref<ICustomCorrection> custom;
  extension->get_CustomCorrection(index, custom.Out());
  return custom;
}

int32_t CountOf(ISurveyExtensionMeasCorr* extension) {
  int32_t count = 0;
  if (extension) extension->get_CustomCorrectionCount(&count);
  return count;
}

}  // namespace

CorrectionsPage::CorrectionsPage()
    : SurveyPage({.dialog = IDD_CORRECTIONS,
                  .title = IDS_CORRECTIONS,
                  .helpFile = IDS_CORRECTIONS_HELP,
                  .description = IDS_CORRECTIONS_DESCRIPTION}),
      groups_{
          {{voskSurveyCorrectionSeaLevel, IDC_SEA_LEVELS, IDC_SEA_LEVEL_PROPERTIES, IDC_SEA_LEVEL_TEXT},
           {voskSurveyCorrectionProjection, IDC_PROJECTIONS, IDC_PROJECTION_PROPERTIES, IDC_PROJECTION_TEXT},
           {voskSurveyCorrectionMeteo, IDC_METEOS, IDC_METEO_PROPERTIES, IDC_METEO_TEXT}}} {}

void CorrectionsPage::Load() {
  for (Group& group : groups_) {
    LoadGroup(&group);
    if (!hwnd()) continue;
    ui::Choices list(Item(group.list));
    list.Clear();
    list.Add(os::Text(IDS_NONE));
    for (std::size_t i = 0; i < group.choices.size(); ++i) {
      com::String name;
      CorrectionOf(group.choices[i])->get_Name(name.Out());
      // Nameless corrections get no row, so a row's position can differ from its index in choices.
      // The row therefore carries the index plus 1, and 0 means none: if the second of three has
      // no name, the third stands in row 2 but carries 3.
      if (!name.empty()) list.Add(name, static_cast<ui::LPARAM>(i + 1));
    }
    const auto chosen = std::ranges::find(group.choices, group.chosen);
    list.SelectData(group.chosen ? chosen - group.choices.begin() + 1 : 0);
    ShowChoice(group);
  }
}

void CorrectionsPage::LoadGroup(Group* group) {
  const com::Ref<ISurveyExtensionMeasCorr> survey = extension();
  group->choices.clear();
  group->chosen.Reset();
  // Searches from the end, so of several corrections of this type the last one that can be copied
  // is shown.
  for (int32_t i = CountOf(survey) - 1; i >= 0 && !group->chosen; --i) {
    const auto custom = At(survey, i);
    if (TypeOf(custom) == group->type) group->chosen = CopyOf(custom);
  }
  if (group->chosen) group->choices.push_back(group->chosen);
  common::CategoryEnumerator installed(CATID_CustomCorrections);
  for (com::Ref<ICustomCorrection> custom; installed.Next(&custom);) {
    // The copy from the survey stands for its class, because it has the survey's settings, so a
    // new object of that class isn't listed beside it.
    if (TypeOf(custom) == group->type && ClassOf(custom) != ClassOf(group->chosen))
      group->choices.push_back(custom);
  }
}

void CorrectionsPage::ShowChoice(const Group& group) {
  com::String description;
  VARIANT_BOOL canEdit = VARIANT_FALSE;
  if (const auto correction = CorrectionOf(group.chosen)) {
    correction->get_Description(description.Out());
    group.chosen->get_CanEdit(&canEdit);
  }
  ui::SetDlgItemText(hwnd(), group.text, description);
  ui::EnableWindow(Item(group.properties), canEdit && !readOnly());
}

void CorrectionsPage::ApplyReadOnly() {
  for (const Group& group : groups_) {
    ui::EnableWindow(Item(group.list), !readOnly());
    ShowChoice(group);
  }
}

void CorrectionsPage::OnCommand(int id, int code) {
  for (Group& group : groups_) {
    if (id == group.list && code == ui::CBN_SELCHANGE) {
      // This is the number that Load stored with the row, not its position.
      const auto row = static_cast<std::size_t>(ui::Choices(Item(id)).SelectedData());
      group.chosen = row ? group.choices[row - 1] : nullptr;
      ShowChoice(group);
      SetDirty(true);
    } else if (id == group.properties && code == ui::BN_CLICKED && group.chosen) {
      VARIANT_BOOL changed = VARIANT_FALSE;
      // An edit that failed or changed nothing doesn't make the page dirty.
      if (FAILED(group.chosen->Edit(static_cast<int32_t>(hwnd()), &changed)) || !changed) continue;
      ShowChoice(group);
      SetDirty(true);
    }
  }
}

// Corrections of other types stay.
HRESULT CorrectionsPage::Apply() {
  const com::Ref<ISurveyExtensionMeasCorr> survey = extension();
  if (!survey) return E_FAIL;
  if (!dirty()) return S_OK;
  // Counts down, because a removal moves those behind it: once 1 is gone from 0, 1, 2, the old 2
  // is at 1, and counting up would miss it.
  for (int32_t i = CountOf(survey) - 1; i >= 0; --i) {
    const voskSurveyCorrectionType type = TypeOf(At(survey, i));
    if (std::ranges::find(groups_, type, &Group::type) == groups_.end()) continue;
    RETURN_IF_FAILED(survey->RemoveCustomCorrection(i));
  }
  for (const Group& group : groups_) {
    // The survey gets a copy of its own, so later edits in this page don't reach it before the
    // next Apply.
    if (const auto given = CopyOf(group.chosen)) RETURN_IF_FAILED(survey->AddCustomCorrection(given));
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace kitbench
