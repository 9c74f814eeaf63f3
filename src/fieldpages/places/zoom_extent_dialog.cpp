/*
 * Lets the user type the bounds of an extent or compute them from a survey's points and
 * measurements. OnInitDialog keeps the opening bounds twice: bounds_ is edited by the fields and
 * by Fit, given_ stays as it was for comparison. Confirm reads the fields into bounds_, and only
 * there is extent_ changed, so the caller should take extent() only after the dialog has ended
 * with OK.
 */
#include "fieldpages/places/zoom_extent_dialog.h"

#include <functional>

#include "com/module.h"
#include "fieldpages/places/reference_page.h"
#include "fieldpages/resource_ids.h"
#include "idl/linework.h"
#include "os/resources.h"

namespace fieldpages {

namespace {

// Calls `visit` for each object of the survey that is of one of the types, until it answers false.
HRESULT ForObjects(ISurvey* survey, std::initializer_list<voskSurveyObjectType> types,
                   const std::function<bool(ISurveyObject*)>& visit) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyObjectFilter> filter;
  RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  // Classes belong to the dataset and hold objects of several surveys; the filter keeps the search
  // to this one.
  RETURN_IF_FAILED(filter->AddSurvey(survey));
  const auto container = dataset.As<ISurveyClassContainer>();
  if (!container) return E_FAIL;
  for (const voskSurveyObjectType type : types) {
    com::Ref<IEnumSurveyClass> classes;
    RETURN_IF_FAILED(container->get_SurveyClasses(type, classes.Out()));
    // A null enumerator counts as no classes, not as a failure.
    for (com::Ref<ISurveyClass> one; classes && classes->Next(one.Out()) == S_OK && one;) {
      com::Ref<IEnumSurveyObject> objects;
      RETURN_IF_FAILED(one->Search(filter, VARIANT_FALSE, objects.Out()));
      for (com::Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
        // Ends the whole walk, over the remaining classes and types too, and still counts as
        // success.
        if (!visit(object)) return S_OK;
      }
    }
  }
  return S_OK;
}

// It is drawn as far as the dataset's domain reaches.
bool IsDirectionOnly(ISurveyObject* object) {
  voskSurveyCOGOMeasurementType type = voskSurveyCOGOMeasurementUnknown;
  const auto measurement = com::Query<ICOGOSimpleMeas>(object);
  // Whatever isn't a simple measurement, or doesn't tell its type, answers false and so still
  // counts for the fit.
  return measurement && SUCCEEDED(measurement->get_SubType(&type)) &&
         type == voskSurveyCOGOMeasurementDirection;
}

}  // namespace

ZoomExtentDialog::ZoomExtentDialog(com::Ref<IHostSpatialReference> reference, com::Ref<IHostEnvelope> extent,
                                   com::Ref<ISurvey> survey)
    : Dialog(IDD_ZOOM_EXTENT),
      reference_(std::move(reference)),
      extent_(std::move(extent)),
      survey_(std::move(survey)) {}

bool ZoomExtentDialog::OnInitDialog() {
  bounds_ = given_ = Bounds::Of(reference_, extent_);
  fields_.Attach(hwnd());
  fields_.Show(bounds_, reference_);
  ui::ShowWindow(Item(IDC_FIT), survey_ ? ui::SW_SHOW : ui::SW_HIDE);
  ui::EnableWindow(Item(IDC_FIT), CanFit());
  return true;
}

bool ZoomExtentDialog::CanFit() {
  // Starts as locked, so that only a clear answer from the survey allows fitting.
  VARIANT_BOOL locked = VARIANT_TRUE;
  bool found = false;
  if (!survey_ || FAILED(survey_->IsLocked(&locked)) || locked) return false;
  ForObjects(survey_, {voskSurveySOSurveyPoint}, [&](ISurveyObject*) {
    found = true;
    // One point is enough to know, so the search stops at the first.
    return false;
  });
  return found;
}

void ZoomExtentDialog::OnCommand(int id, int code) {
  if (id == ui::IDOK) return Confirm();
  if (id == IDC_FIT && code == ui::BN_CLICKED) return Fit();
  if (id == ui::IDCANCEL) return Dialog::OnCommand(id, code);
  // Whatever isn't one of the dialog's own buttons goes to the fields, which get bounds_ to
  // update.
  fields_.OnCommand(id, code, &bounds_);
}

void ZoomExtentDialog::Fit() {
  const ui::WaitCursor wait;
  com::Ref<IHostEnvelope> all;
  if (FAILED(com::CreateObject(CLSID_HostEnvelope, &all))) return;
  const HRESULT result = ForObjects(
      survey_, {voskSurveySOSurveyPoint, voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement},
      [&](ISurveyObject* object) {
        com::Ref<IHostEnvelope> own;
        const auto graphics = com::Query<IGraphicsObject>(object);
        // Returning true skips just this object; false would end the search.
        if (!graphics || IsDirectionOnly(object) || FAILED(graphics->get_Extent(own.Out())) || !own)
          return true;
        // Shapes are the dataset's, the survey may have a system of its own.
        const com::Ref<IHostEnvelope> here = CopyOf(own.get());
        // An object that can't be projected is left out, as its coordinates would mean another
        // place in reference_.
        if (here && SUCCEEDED(here->Project(reference_))) all->Union(here);
        return true;
      });
  if (FAILED(result)) return;
  // Reached only after a complete search; after a failed one the button stays enabled for another
  // try.
  ui::EnableWindow(Item(IDC_FIT), false);
  VARIANT_BOOL empty = VARIANT_TRUE;
  all->get_IsEmpty(&empty);
  // With nothing found the present bounds stand, and the user is told that they fit.
  const Bounds fitted = empty ? bounds_ : Bounds::Of(reference_, all);
  if (fitted.values == bounds_.values) {
    const os::Resources& texts = os::ModuleResources();
    ui::MessageBox(hwnd(), texts.String(IDS_FITS), texts.String(IDS_FIT));
    return;
  }
  bounds_ = fitted;
  fields_.Show(bounds_, reference_);
}

// Bounds that were only looked at aren't kept: a survey without an extent of its own shows those of the
// points that it has so far, or of the whole domain.
void ZoomExtentDialog::Confirm() {
  // Fields that can't be read leave the dialog open.
  if (!fields_.Read(&bounds_)) return;
  if (bounds_.values == given_.values) return EndDialog(ui::IDCANCEL);
  // Empty bounds mean no extent, which the caller gets as null.
  if (bounds_.IsEmpty()) {
    extent_.Reset();
  } else if (!extent_ && SUCCEEDED(com::CreateObject(CLSID_HostEnvelope, &extent_))) {
    extent_->put_SpatialReference(reference_);
  }
  if (extent_) bounds_.WriteTo(extent_);
  EndDialog(ui::IDOK);
}

}  // namespace fieldpages
