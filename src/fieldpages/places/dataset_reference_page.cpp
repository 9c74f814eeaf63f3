/*
 * Shows the coordinate system and domain of a survey dataset and writes them back if the object is
 * still a definition. Load copies the reference and hands it to TakeReference, which the buttons
 * of the base class use as well, so bounds and fields are derived in one place. Apply reads the
 * fields a last time, checks the bounds and stores both parts.
 */
#include "fieldpages/places/dataset_reference_page.h"

#include <utility>

namespace fieldpages {

DatasetReferencePage::DatasetReferencePage()
    : ReferencePage({.dialog = IDD_DATASET_REFERENCE,
                     .title = IDS_DATASET_REFERENCE,
                     .helpFile = IDS_DATASET_REFERENCE_HELP,
                     .description = IDS_DATASET_REFERENCE_DESCRIPTION}) {}

bool DatasetReferencePage::OnInitDialog() {
  // The fields need their controls before anything can be shown in them, so this goes before the
  // base class.
  fields_.Attach(hwnd());
  return ReferencePage::OnInitDialog();
}

void DatasetReferencePage::Load() {
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  const auto definition = FirstObject<ISurveyDatasetDef>();
  editable_ = static_cast<bool>(definition);
  if (definition) {
    definition->get_SpatialReference(reference.Out());
    definition->get_Extent(extent.Out());
  } else if (const auto dataset = FirstObject<IHostSpatialDataset>()) {
    dataset->get_SpatialReference(reference.Out());
    dataset->get_Extent(extent.Out());
  }
  TakeReference(reference ? CopyOf(reference.get()) : common::NewUnknownReference(), extent);
  ShowReference();
}

void DatasetReferencePage::TakeReference(com::Ref<IHostSpatialReference> reference,
                                         com::Ref<IHostEnvelope> extent) {
  reference_ = std::move(reference);
  // Uses the member, since the parameter has just been moved from. Without an extent the bounds
  // come from the reference.
  bounds_ = Bounds::Of(reference_, extent);
  fields_.Show(bounds_, reference_);
}

void DatasetReferencePage::ApplyReadOnly() {
  EnableButtons(!readOnly() && editable_);
  fields_.SetReadOnly(readOnly() || !editable_);
}

// Both get each command: the fields look at edit notices, the base class only at button clicks.
void DatasetReferencePage::OnCommand(int id, int code) {
  if (fields_.OnCommand(id, code, &bounds_)) SetDirty(true);
  ReferencePage::OnCommand(id, code);
}

HRESULT DatasetReferencePage::Apply() {
  return com::Guard([&]() -> HRESULT {
    const auto definition = FirstObject<ISurveyDatasetDefEdit>();
    // Without a window the fields have never been attached and there is nothing to read.
    if (definition && hwnd()) {
      const IID& iid = ISurveyDatasetDefEdit::iid;
      com::Ref<IHostEnvelope> extent;
      if (!fields_.Read(&bounds_)) return E_UNEXPECTED;
      // With all four fields empty the extent stays null and is passed on like that; with only
      // some of them empty the bounds are refused.
      if (!bounds_.IsEmpty()) {
        if (!bounds_.IsValid()) return Refuse(E_FAIL, IDS_INVALID_EXTENT, GUID_NULL, nullptr);
        const auto& [xMin, xMax, yMin, yMax] = bounds_.values;
        double falseX = 0, falseY = 0, steps = 0;
        RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &extent));
        extent->put_SpatialReference(reference_);
        RETURN_IF_FAILED(bounds_.WriteTo(extent));
        // The grid of stored positions begins where the domain does.
        if (reference_ && SUCCEEDED(reference_->SetDomain(xMin, xMax, yMin, yMax)) &&
            SUCCEEDED(reference_->GetFalseOriginAndUnits(&falseX, &falseY, &steps))) {
          // Only the origin moves, and the steps per unit just read are kept: a domain starting at
          // 1000, 2000 gets exactly that as its false origin.
          reference_->SetFalseOriginAndUnits(xMin, yMin, steps);
        }
      }
      HRESULT result = definition->putref_SpatialReference(reference_);
      if (SUCCEEDED(result)) result = definition->putref_Extent(extent);
      if (FAILED(result)) return Refuse(result, IDS_INVALID_REFERENCE, iid, definition);
    }
    SetDirty(false);
    return S_OK;
  });
}

}  // namespace fieldpages
