/*
 * Connects a data container's operation codes to the passes that read and write them, and keeps
 * the settings that describe how a code is split. InterpretOperationCodes picks SetupPass or
 * FeaturePass by build phase, and GenerateOperationCodes runs a CodeWriter; each gets the
 * container but none of the settings. The settings change through the setters or through Load, and
 * the setters raise the flag that IsDirty reports. Save, Load and GetSizeMax share one stream
 * layout and have to change together.
 */
#include "codewright/code_handler.h"

#include "codewright/code_writer.h"
#include "codewright/feature_pass.h"
#include "codewright/resource_ids.h"
#include "codewright/setup_pass.h"
#include "com/module.h"
#include "common/registry_values.h"
#include "common/stream_items.h"
#include "idl/sheetbox.h"
#include "os/resources.h"

namespace codewright {
namespace {

constexpr int16_t kVersion = 1;
constexpr std::u16string_view kSettings = u"Settings";

os::RegistryKey SettingsKey() {
  return os::RegistryKey(HKEY_CURRENT_USER,
                         u"Software\\Vosk\\Kelvar\\DataExchange\\JEX\\OpCodeHandlerPivora");
}

HRESULT CopyString(int number, BSTR* out) {
  return out ? com::CopyText(os::Text(number), out) : E_INVALIDARG;
}

}  // namespace

void StoreSettings(IUnknown* handler) { common::RegWriteObject(SettingsKey(), kSettings, handler); }

HRESULT CodeHandler::FinalConstruct() {
  // With nothing to read, construction still succeeds, with 8 characters for the feature code and
  // 0 for the line id.
  common::RegReadObject(SettingsKey(), kSettings, Unknown());  // else the defaults stay
  return S_OK;
}

HRESULT CodeHandler::get_Name(BSTR* Name) { return CopyString(IDS_NAME, Name); }
HRESULT CodeHandler::get_Description(BSTR* Description) { return CopyString(IDS_DESCRIPTION, Description); }

HRESULT CodeHandler::get_LogFile(ILogFile** LogFile) {
  if (!LogFile) return E_INVALIDARG;
  *LogFile = nullptr;
  // The caller's pointer is null by now, so E_FAIL for want of a log leaves no stale value behind.
  return log_ ? log_.CopyTo(LogFile) : E_FAIL;
}

// ---- codes

HRESULT CodeHandler::InterpretOperationCodes(IDataObjectContainer* Container,
                                             voskSurveyObjectBuildPhase BuildPhase,
                                             IHostCancelTracker* CancelTracker) {
  if (!CancelTracker) return E_INVALIDARG;
  // The range check relies on the numeric order of the phases, with features as the last one
  // accepted.
  if (!com::Query<IDataSequenceContainer>(Container) || BuildPhase < voskSurveyBPSurveyObjects ||
      BuildPhase > voskSurveyBPSurveyFeatures) {
    return E_UNEXPECTED;
  }
  // This phase is inside the accepted range but has no work here. Without this line it would count
  // as "not features" below and run SetupPass.
  if (BuildPhase == voskSurveyBPSurveyObjectsGeometry) return S_OK;
  return com::Guard([&] {
    const bool features = BuildPhase == voskSurveyBPSurveyFeatures;
    common::Progress progress(CancelTracker);
    progress.Say(os::Text(features ? IDS_FEATURE_CODES : IDS_OBJECT_CODES));
    return features ? FeaturePass(Container).Run(&progress) : SetupPass(Container).Run(&progress);
  });
}

HRESULT CodeHandler::GenerateOperationCodes(IDataObjectContainer* Container, IHostCancelTracker*) {
  if (!Container) return E_POINTER;
  const auto sequence = com::Query<IDataSequenceContainer>(Container);
  if (!sequence) return E_UNEXPECTED;
  return com::Guard([&] { return CodeWriter(Container).Run(sequence); });
}

// ---- settings

HRESULT CodeHandler::put_NonLineIDChar(BSTR Character) {
  // The size counts UTF-16 units, so an empty text is refused, as is a character that needs a
  // surrogate pair.
  if (com::View(Character).size() != 1) return E_INVALIDARG;
  noLineId_ = com::View(Character);
  dirty_ = true;
  return S_OK;
}

HRESULT CodeHandler::SetFeatureOpCodeDefinition(int32_t NumCharFeatureCode, int32_t NumCharLineID) {
  // The sum is taken in 64 bits because 2147483647 + 1 would overflow an int32_t and could slip
  // under the limit. 12 + 4 passes, 12 + 5 doesn't.
  if (int64_t{NumCharFeatureCode} + NumCharLineID > kMostCharacters) return E_INVALIDARG;
  featureCount_ = NumCharFeatureCode;
  lineCount_ = NumCharLineID;
  dirty_ = true;
  return S_OK;
}

HRESULT CodeHandler::EditSettings(int32_t ParentWnd, VARIANT_BOOL* SettingsChanged) {
  if (!SettingsChanged) return E_POINTER;
  *SettingsChanged = VARIANT_FALSE;
  com::Ref<IPropertyDlg> dialog;
  // From here on an early return leaves *SettingsChanged at VARIANT_FALSE, so a dialog that never
  // opened reports no change.
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &dialog));
  RETURN_IF_FAILED(dialog->AddObject(Unknown()));
  RETURN_IF_FAILED(dialog->AppendPage(CLSID_JEXOpCodeSettingsPivoraPP, VARIANT_FALSE));
  const com::String title(os::Text(IDS_SETTINGS));
  const HRESULT shown = dialog->DoModal(voskSurveyPropertyDlgSinglePage, ParentWnd, title.get(),
                                        voskSurveyDlgStartupCenterOwner, 0, 0, SettingsChanged);
  dirty_ = *SettingsChanged != VARIANT_FALSE;
  return shown;
}

HRESULT CodeHandler::Save(IStream* stream, bool) {
  if (!stream) return E_INVALIDARG;
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, featureCount_));
  RETURN_IF_FAILED(com::WriteValue(stream, lineCount_));
  RETURN_IF_FAILED(com::WriteValue(stream, atEnd_));
  return common::WriteBSTRToStream(stream, noLineId_);
}

HRESULT CodeHandler::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  int16_t version = 0;
  int32_t featureCount = 0, lineCount = 0;
  VARIANT_BOOL atEnd = VARIANT_TRUE;
  com::String noLineId;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // Only newer versions are refused; an older number would be read with the same layout.
  if (version > kVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &featureCount));
  RETURN_IF_FAILED(com::ReadValue(stream, &lineCount));
  RETURN_IF_FAILED(com::ReadValue(stream, &atEnd));
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &noLineId));
  // The members are set only after every read has succeeded, so a stream that breaks off leaves
  // the previous settings whole rather than half replaced.
  featureCount_ = featureCount;
  lineCount_ = lineCount;
  atEnd_ = atEnd;
  noLineId_ = noLineId;
  return S_OK;
}

HRESULT CodeHandler::GetSizeMax(uint64_t* size) {
  // The fixed part is 2 bytes of version, 4 + 4 of counts and 2 of the VARIANT_BOOL, 12 in all. A
  // new field in Save has to be added here.
  if (!size) return E_POINTER;
  *size = 12 + common::GetBSTRStreamSize(noLineId_);
  return S_OK;
}

}  // namespace codewright
