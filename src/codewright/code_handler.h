#pragma once

#include "com/answer.h"
#include "com/errors.h"
#include "com/stream.h"
#include "idl/codewright.h"
#include "idl/transfercore.h"

namespace codewright {

constexpr int32_t kMostCharacters = 16;  // of a code: feature code and line id

// Where the definition below is kept.
void StoreSettings(IUnknown* handler);

// The codes of JEX files. They come apart already; how a code falls into feature code and line id is kept for
// those who edit and ask for it, stored as
//
//   i16 version 1 | i32 characters of the feature code, of the line id | i16 line id at the end
//   text: the character that stands for no line id, or none
class CodeHandler final : public com::Object<CodeHandler, IJEXOpCodeHandlerPivora, IOperationCodeHandler,
                                             IPersistStream, IPivoraFeatureOpCodeDef, com::ReportsErrors<>> {
 public:
  HRESULT FinalConstruct();

  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Description(BSTR* Description) override;
  HRESULT get_LogFile(ILogFile** LogFile) override;
  HRESULT putref_LogFile(ILogFile* LogFile) override {
    log_ = com::Ref(LogFile);
    return S_OK;
  }
  HRESULT get_CanEdit(VARIANT_BOOL* CanEdit) override {
    if (!CanEdit) return E_INVALIDARG;
    *CanEdit = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT EditSettings(int32_t ParentWnd, VARIANT_BOOL* SettingsChanged) override;
  HRESULT InterpretOperationCodes(IDataObjectContainer* Container, voskSurveyObjectBuildPhase BuildPhase,
                                  IHostCancelTracker* CancelTracker) override;
  HRESULT GenerateOperationCodes(IDataObjectContainer* Container, IHostCancelTracker* CancelTracker) override;

  HRESULT get_NumCharFeatureCode(int32_t* NumChar) override { return HandOut(featureCount_, NumChar); }
  HRESULT get_NumCharLineID(int32_t* NumChar) override { return HandOut(lineCount_, NumChar); }
  HRESULT get_LineIDAtEnd(VARIANT_BOOL* AtEnd) override { return HandOut(atEnd_, AtEnd); }
  HRESULT put_LineIDAtEnd(VARIANT_BOOL AtEnd) override {
    atEnd_ = AtEnd;
    dirty_ = true;
    return S_OK;
  }
  HRESULT get_NonLineIDChar(BSTR* Character) override {
    return Character ? noLineId_.CopyTo(Character) : E_INVALIDARG;
  }
  HRESULT put_NonLineIDChar(BSTR Character) override;
  HRESULT SetFeatureOpCodeDefinition(int32_t NumCharFeatureCode, int32_t NumCharLineID) override;

  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(CLSID_JEXOpCodeHandlerPivora, clsid); }
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  template <class T>
  static HRESULT HandOut(T value, T* out) {
    if (!out) return E_INVALIDARG;
    *out = value;
    return S_OK;
  }

  com::Ref<ILogFile> log_;
  int32_t featureCount_ = 8, lineCount_ = 0;
  VARIANT_BOOL atEnd_ = VARIANT_TRUE;
  com::String noLineId_;
  bool dirty_ = false;
};

}  // namespace codewright
