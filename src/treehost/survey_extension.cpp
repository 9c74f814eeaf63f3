/*
 * Follows the catalog application's life: the category cache is loaded when the object is built,
 * refreshed at Startup and emptied at Shutdown. The application reference is held only between
 * those two calls. What is saved to a stream is just a version number.
 */
#include "treehost/survey_extension.h"

#include "com/answer.h"
#include "com/variant.h"
#include "common/categories.h"
#include "os/resources.h"
#include "treehost/categories.h"
#include "treehost/resource_ids.h"

namespace treehost {

namespace {

constexpr uint16_t kVersion = 1;

}  // namespace

HRESULT SurveyExtension::FinalConstruct() {
  return common::LoadCategories(kProduct, kCategories, &categories_);
}

HRESULT SurveyExtension::get_Name(BSTR* Name) { return com::CopyText(u"Benchwise_PellionExtension", Name); }

HRESULT SurveyExtension::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_POINTER;
  com::Variant data;
  RETURN_IF_FAILED(com::CopyVariant(&data, InitializationData));
  // Stays empty if the variant holds no such object, and Startup then fails before the refresh.
  application_ = data.Object<IHostApplication>();
  if (!application_) return E_FAIL;
  if (categories_) categories_->Refresh();
  return S_OK;
}

HRESULT SurveyExtension::Shutdown() {
  application_.Reset();
  // Must come before the reset, which gives up the reference needed for this call.
  if (categories_) categories_->RemoveAllCategories();
  categories_.Reset();
  return S_OK;
}

HRESULT SurveyExtension::get_ProductName(BSTR* Name) {
  return com::CopyText(os::Text(IDS_EXTENSION_PRODUCT), Name);
}
HRESULT SurveyExtension::get_Description(BSTR* Description) {
  return com::CopyText(os::Text(IDS_EXTENSION_DESCRIPTION), Description);
}
HRESULT SurveyExtension::get_State(HostExtensionState* State) { return com::Answer(state_, State); }
HRESULT SurveyExtension::put_State(HostExtensionState State) {
  // Any other state is refused and the old one stays.
  if (State != hostExtensionEnabled && State != hostExtensionDisabled) return E_INVALIDARG;
  state_ = State;
  return S_OK;
}

HRESULT SurveyExtension::GetClassID(CLSID* clsid) { return com::Answer(CLSID_PellionSurveyExtension, clsid); }

HRESULT SurveyExtension::Load(IStream* stream) {
  uint16_t version = 0;
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // Versions 0 and 1 pass; 2 or higher fails, as written by a later format.
  return version > kVersion ? E_FAIL : S_OK;
}

HRESULT SurveyExtension::Save(IStream* stream, bool /*clearDirty*/) {
  return stream ? com::WriteValue(stream, kVersion) : E_POINTER;
}

HRESULT SurveyExtension::GetSizeMax(uint64_t* size) { return com::Answer(sizeof kVersion, size); }

}  // namespace treehost
