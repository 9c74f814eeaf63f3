/*
 * Shows and edits a survey's coordinate system and zoom extent. Load copies both from the
 * definition of a survey still to be created, or else from an existing survey. TakeReference and
 * the extent dialog then change only the page's members, and nothing reaches the object before
 * Apply. With a definition both are written back, with an existing survey only the extent.
 */
#include "fieldpages/places/survey_reference_page.h"

#include "common/surveys/lock_state.h"
#include "fieldpages/places/zoom_extent_dialog.h"

namespace fieldpages {

SurveyReferencePage::SurveyReferencePage()
    : ReferencePage({.dialog = IDD_SURVEY_REFERENCE,
                     .title = IDS_SURVEY_REFERENCE,
                     .helpFile = IDS_SURVEY_REFERENCE_HELP,
                     .description = IDS_SURVEY_REFERENCE_DESCRIPTION}) {}

void SurveyReferencePage::Load() {
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  const auto definition = FirstObject<ISurveyDef>();
  // Only a definition can still take another system; ApplyReadOnly goes by this flag.
  editable_ = static_cast<bool>(definition);
  if (definition) {
    definition->get_SpatialReference(reference.Out());
    definition->get_Extent(extent.Out());
  } else if (const auto survey = FirstObject<IHostSpatialDataset>()) {
    survey->get_SpatialReference(reference.Out());
    survey->get_Extent(extent.Out());
  }
  reference_ = CopyOf(reference.get());
  extent_ = CopyOf(extent.get());
  ShowReference();
}

// An extent moves into the new system with its coordinates; where that can't be done, none is better than one
// that lies elsewhere.
void SurveyReferencePage::TakeReference(com::Ref<IHostSpatialReference> reference, com::Ref<IHostEnvelope>) {
  reference_ = std::move(reference);
  VARIANT_BOOL empty = VARIANT_TRUE;
  if (!extent_) return;
  // An empty extent has no corners to convert, so it is only labelled with the new system. If the
  // question itself fails, projection is tried.
  if (SUCCEEDED(extent_->get_IsEmpty(&empty)) && empty) {
    extent_->put_SpatialReference(reference_);
  } else if (FAILED(extent_->Project(reference_))) {
    extent_.Reset();
  }
}

void SurveyReferencePage::ApplyReadOnly() {
  // The system needs a definition, but the extent of an existing survey can be changed too, so its
  // button ignores editable_.
  EnableButtons(!readOnly() && editable_);
  ui::EnableWindow(Item(IDC_ZOOM_EXTENT), !readOnly());
}

void SurveyReferencePage::OnCommand(int id, int code) {
  if (id == IDC_ZOOM_EXTENT && code == ui::BN_CLICKED) return EditExtent();
  ReferencePage::OnCommand(id, code);
}

void SurveyReferencePage::EditExtent() {
  ZoomExtentDialog dialog(CopyOf(reference_.get()), CopyOf(extent_.get()), FirstObject<ISurvey>());
  // Unchanged bounds also end the dialog as cancelled, so looking at them doesn't make the page
  // dirty.
  if (dialog.DoModal(hwnd()) != ui::IDOK) return;
  extent_ = dialog.extent();
  SetDirty(true);
}

HRESULT SurveyReferencePage::Apply() {
  return com::Guard([&]() -> HRESULT {
    if (!hwnd()) return S_OK;
    if (const auto definition = FirstObject<ISurveyDefEdit>()) {
      const IID& iid = ISurveyDefEdit::iid;
      HRESULT result = definition->putref_SpatialReference(reference_);
      // A refusal returns before SetDirty(false), so the page still counts as changed.
      if (FAILED(result)) return Refuse(result, IDS_INVALID_REFERENCE, iid, definition);
      result = definition->putref_Extent(extent_);
      if (FAILED(result)) return Refuse(result, IDS_INVALID_EXTENT, iid, definition);
    } else if (const auto survey = FirstObject<ISurvey>()) {
      // Lives to the end of this branch, and so spans both the write and the report of a refusal.
      const common::MomentaryLock held(survey);
      const HRESULT result = survey->put_Extent(extent_);
      if (FAILED(result)) return Refuse(result, IDS_INVALID_EXTENT, ISurvey::iid, survey);
    }
    SetDirty(false);
    return S_OK;
  });
}

}  // namespace fieldpages
