// What the pages for spatial references of datasets and surveys share: the reference in words, and the
// buttons that bring another one.
#pragma once

#include "com/module.h"
#include "common/coordinate_systems/browser.h"
#include "common/coordinate_systems/description.h"
#include "common/map/ground_measure.h"
#include "common/message_box.h"
#include "common/pages/property_page.h"
#include "fieldpages/resource_ids.h"
#include "idl/fieldpages.h"
#include "idl/host_clone.h"
#include "os/resources.h"
#include "ui/controls/controls.h"

namespace fieldpages {

// Being inline, the table is one object shared by all sources that include this header.
inline constexpr common::ReferenceLabels kReferenceLabels = {.name = IDS_NAME,
                                                             .alias = IDS_ALIAS,
                                                             .abbreviation = IDS_ABBREVIATION,
                                                             .remarks = IDS_REMARKS,
                                                             .angularUnit = IDS_ANGULAR_UNIT,
                                                             .primeMeridian = IDS_PRIME_MERIDIAN,
                                                             .datum = IDS_DATUM,
                                                             .spheroid = IDS_SPHEROID,
                                                             .semimajorAxis = IDS_SEMIMAJOR_AXIS,
                                                             .semiminorAxis = IDS_SEMIMINOR_AXIS,
                                                             .inverseFlattening = IDS_INVERSE_FLATTENING,
                                                             .projection = IDS_PROJECTION,
                                                             .parameters = IDS_PARAMETERS,
                                                             .linearUnit = IDS_LINEAR_UNIT,
                                                             .geographicSystem = IDS_GEOGRAPHIC_SYSTEM};
inline constexpr common::BrowserTexts kBrowserTexts = {.selectTitle = IDS_SELECT_REFERENCE,
                                                       .importTitle = IDS_IMPORT_REFERENCE,
                                                       .failed = IDS_BROWSE_FAILED,
                                                       .nothingSelected = IDS_NOTHING_SELECTED,
                                                       .noFile = IDS_NO_REFERENCE_FILE,
                                                       .noDataset = IDS_NO_DATASET,
                                                       .noReference = IDS_NO_REFERENCE};

// Pages work on copies: their objects change when they are applied. Null for an object that can't be copied.
template <class T>
com::Ref<T> CopyOf(T* object) {
  com::Ref<IHostClone> copy;
  const auto original = com::Query<IHostClone>(object);
  if (original) original->Clone(copy.Out());
  // Clone returns the general cloning interface, so the copy has to be asked for T again.
  return copy.As<T>();
}

// Handles the buttons, while the derived page decides what a new reference means for it.
// TakeReference has to store the reference in reference_, because ShowReference runs right after
// it and reads only that member. Loading and applying are left to the derived page.
template <class Self>
class ReferencePage : public common::EditablePage<Self> {
 public:
  using common::EditablePage<Self>::EditablePage;

 protected:
  // Another reference was chosen, with the extent of where it comes from or without one.
  virtual void TakeReference(com::Ref<IHostSpatialReference> reference, com::Ref<IHostEnvelope> extent) = 0;
  // The ID of the button that sets an unknown coordinate system. It is asked for on each click and
  // when the buttons are enabled, so it has to stay the same.
  virtual int UnknownButton() const = 0;

  bool OnInitDialog() override {
    // Ticked before the base class goes on, so that the first description is already made with the
    // box set.
    ui::Check(this->Item(IDC_DETAILS));
    return common::EditablePage<Self>::OnInitDialog();
  }
  void OnCommand(int id, int code) override {
    // Other notices, such as those of edit fields, end here, so a derived page with such fields
    // has to look at them before or after calling this.
    if (code != ui::BN_CLICKED) return;
    // The box only changes how the reference is described, so the page doesn't become dirty.
    if (id == IDC_DETAILS) return ShowReference();
    std::optional<common::FoundReference> found;
    if (id == IDC_SELECT) found = browser_.Select(this->hwnd());
    if (id == IDC_IMPORT) found = browser_.Import(this->hwnd());
    // If the reference is unknown already, nothing is found, and the click neither replaces it nor
    // makes the page dirty.
    if (id == UnknownButton() && !reference_.template As<IHostUnknownCoordinateSystem>()) {
      found = common::FoundReference{.reference = common::NewUnknownReference()};
    }
    // Nothing came back, or the click was on some other control: the reference and the dirty state
    // stay as they are.
    if (!found) return;
    // The copy keeps later changes, such as the domain that DatasetReferencePage sets in Apply,
    // away from the object that was found. For the unknown system the extent is null, and the page
    // has to cope without one.
    TakeReference(CopyOf(found->reference.get()), CopyOf(found->extent.get()));
    ShowReference();
    this->SetDirty(true);
  }
  // Builds the whole text anew from reference_ and the state of the details box, so it has to be
  // called after a change to either. A reference with the mercator flag gets a line about web maps
  // and a blank line in front.
  void ShowReference() {
    common::GroundMeasure ground;
    common::GetGroundMeasure(reference_, &ground);
    ui::SetDlgItemText(
        this->hwnd(), IDC_REFERENCE,
        (ground.mercator ? os::Text(IDS_FOR_WEB_MAPS) + u"\r\n\r\n" : u"") +
            common::DescribeReference(reference_, kReferenceLabels, ui::IsChecked(this->Item(IDC_DETAILS))));
  }
  void EnableButtons(bool enable) {
    for (const int id : {IDC_SELECT, IDC_IMPORT, UnknownButton()}) ui::EnableWindow(this->Item(id), enable);
  }
  // Tells the user about the given result but returns E_UNEXPECTED whatever it was. Apply can
  // return this directly, which also skips its SetDirty(false), so the changes stay pending.
  HRESULT Refuse(HRESULT result, int text, const IID& iid, IUnknown* object) {
    common::ShowPageError(this->hwnd(), result, text, IDS_ERROR, iid, object, true);
    return E_UNEXPECTED;
  }

  // Written by the TakeReference of the derived page and read here for the description and the
  // unknown button.
  com::Ref<IHostSpatialReference> reference_;

 private:
  // One browser serves both Select and Import for the life of the page.
  common::ReferenceBrowser browser_{kBrowserTexts};
};

}  // namespace fieldpages
