// Whether a renderer writes labels, and how.
#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "idl/host_labels.h"
#include "idl/survey_renderer.h"

namespace common {

// Stored within its renderer: i16 version | i16 switch | label classes, with their class id.
class TextRendererProperties final
    : public com::Object<TextRendererProperties, ISurveyTextRendererProperties, IPersistStream> {
 public:
  HRESULT get_DisplayText(VARIANT_BOOL* DisplayText) override;
  HRESULT put_DisplayText(VARIANT_BOOL DisplayText) override;
  HRESULT get_TextProperties(IHostAnnotationPropsCollection** TextProps) override;  // E_FAIL: none yet
  HRESULT putref_TextProperties(IHostAnnotationPropsCollection* TextProperties) override;

  HRESULT GetClassID(CLSID*) override { return E_FAIL; }
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  bool dirty_ = false;
  VARIANT_BOOL display_ = VARIANT_FALSE;
  com::Ref<IHostAnnotationPropsCollection> classes_;
};

}  // namespace common
