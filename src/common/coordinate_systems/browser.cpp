/*
 * Lets the user choose an object in the catalog and takes the spatial reference from it. Select
 * and Import work alike: each shows the catalog with a filter and a remembered place, queries the
 * choice step by step for the interface that holds the reference, and returns nothing when a step
 * fails. A cancelled choice ends silently, while an unsuitable one goes through Refuse, which
 * tells the user first. GeographicSources is the filter for Import and hands what it doesn't know
 * to the host's own filter.
 */
#include "common/coordinate_systems/browser.h"

#include "com/module.h"
#include "com/object.h"
#include "idl/fieldstore.h"
#include "os/paths.h"
#include "os/registry.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace common {

namespace {

// Null when the object is no dataset. Callers pass that on to IsSource, which then finds no survey
// in it.
com::Ref<IHostDatasetName> DatasetNameOf(IHostCatalogObject* object) {
  const auto dataset = com::Query<IHostCatalogDataset>(object);
  com::Ref<IHostDatasetName> name;
  if (dataset) dataset->get_DatasetName(name.Out());
  return name;
}

// Surveys and their datasets beside what the host itself takes for geographic.
class GeographicSources final : public com::Object<GeographicSources, IHostCatalogFilter> {
 public:
  // The other methods use others_ without testing it, so a failure here must be returned as the
  // failure of the construction.
  HRESULT FinalConstruct() { return com::CreateObject(CLSID_HostCatalogFilterA, &others_); }

  HRESULT get_FilterName(BSTR* Name) override { return others_->get_FilterName(Name); }
  HRESULT get_FilterDescription(BSTR* Description) override {
    return others_->get_FilterDescription(Description);
  }
  HRESULT ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) override {
    if (!Object || !Shows) return E_POINTER;
    const auto name = DatasetNameOf(Object);
    // Survey folders are shown so that the user can look into them. AcceptsObject leaves them out
    // of its own test, so whether a folder can be chosen is up to the host's filter.
    if (!IsSource(name) && !name.As<ISurveyFolderName>()) return others_->ShowsObject(Object, Shows);
    *Shows = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick, VARIANT_BOOL* Accepts) override {
    if (!Object || !DoubleClick || !Accepts) return E_POINTER;
    if (!IsSource(DatasetNameOf(Object))) return others_->AcceptsObject(Object, DoubleClick, Accepts);
    *Accepts = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT AcceptsSaveLocation(IHostCatalogObject* Location, BSTR, VARIANT_BOOL* Exists,
                              VARIANT_BOOL* Accepts) override {
    // The filter serves reading alone, so no location is accepted for saving. Both results are
    // set, as the caller reads them after S_OK.
    if (!Location || !Exists || !Accepts) return E_POINTER;
    *Exists = *Accepts = VARIANT_FALSE;
    return S_OK;
  }

 private:
  static bool IsSource(const com::Ref<IHostDatasetName>& name) {
    return name.As<ISurveyName>() || name.As<ISurveyDatasetName>();
  }

  com::Ref<IHostCatalogFilter> others_;
};

// Returning nullopt lets callers show the message and leave in one return statement.
std::nullopt_t Refuse(ui::HWND owner, int text) {
  ui::MessageBox(owner, os::Text(text), {}, ui::MB_OK | ui::MB_ICONWARNING);
  return std::nullopt;
}

}  // namespace

std::u16string CoordinateSystemsFolder() {
  const os::RegistryKey installation(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0");
  const auto folder = installation.Text(u"InstallDir");
  return folder ? (os::Path(*folder) / u"Coordinate Systems").text() : std::u16string();
}

std::optional<FoundReference> ReferenceBrowser::Select(ui::HWND owner) {
  com::Ref<IHostCatalogFilter> filter;
  com::CreateObject(CLSID_HostCoordinateSystemFileFilter, &filter);
  // Only the first call sets the place. Later ones find in selectPlace_ what Choose left there, so
  // the dialog doesn't jump back to the installation's folder.
  if (selectPlace_.IsEmpty()) selectPlace_ = com::Variant(CoordinateSystemsFolder());
  const auto object = catalog_.Choose(owner, texts_.selectTitle, filter, &selectPlace_);
  if (!object) return std::nullopt;
  const auto file = object.As<IHostCoordinateSystemFile>();
  FoundReference found;
  if (!file) return Refuse(owner, texts_.noFile);
  // Success with a null reference is refused as well, so a returned FoundReference has a
  // reference.
  if (FAILED(file->get_SpatialReference(found.reference.Out())) || !found.reference) {
    return Refuse(owner, texts_.noReference);
  }
  return found;
}

std::optional<FoundReference> ReferenceBrowser::Import(ui::HWND owner) {
  com::Ref<GeographicSources> filter;
  com::Create(&filter);
  const auto object = catalog_.Choose(owner, texts_.importTitle, filter, &importPlace_);
  if (!object) return std::nullopt;
  com::Ref<IHostDataset> dataset;
  const auto entry = object.As<IHostCatalogDataset>();
  // If the object is no dataset, or can't be opened, dataset stays null, source becomes null too
  // and the user gets the one message for both cases.
  if (entry) entry->get_Dataset(dataset.Out());
  const auto source = dataset.As<IHostSpatialDataset>();
  FoundReference found;
  if (!source) return Refuse(owner, texts_.noDataset);
  if (FAILED(source->get_SpatialReference(found.reference.Out())) || !found.reference) {
    return Refuse(owner, texts_.noReference);
  }
  // What a survey or a feature class happens to hold is no domain for others.
  if (dataset.As<ISurveyDataset>()) source->get_Extent(found.extent.Out());
  // The result of get_Extent isn't tested: the reference is worth returning without it, so callers
  // must be ready for a null extent with a survey dataset too.
  return found;
}

com::Ref<IHostSpatialReference> NewUnknownReference() {
  com::Ref<IHostSpatialReference> reference;
  com::CreateObject(CLSID_HostUnknownCoordinateSystem, &reference);
  return reference;
}

}  // namespace common
