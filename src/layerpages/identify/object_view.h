#pragma once

#include "com/object.h"
#include "idl/fieldstore.h"
#include "idl/layerhost.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {

// One survey object as the host's identify window shows it: its survey, ID and fields in a list.
class ObjectView final
    : public com::Object<ObjectView, ISurveyObjectIdentifyObj, IHostIdentifyView, IHostIdentifyViewFacet>,
      private ui::Dialog {
 public:
  ObjectView();
  void FinalRelease() { Destroy(); }

  HRESULT putref_SurveyObject(ISurveyObject* SurveyObject) override {
    object_ = SurveyObject;
    return S_OK;
  }
  HRESULT putref_Layer(ISurveySubLayer* Layer) override;

  HRESULT CanIdentify(IHostLayer* Layer, VARIANT_BOOL* CanIdentify) override;
  HRESULT get_hWnd(int32_t* hWnd) override;  // made and filled at the first request
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Layer(IHostLayer** Layer) override { return layer_.CopyTo(Layer); }
  HRESULT Flash(IHostScreenDisplay* Display) override;
  HRESULT Reserved() override { return E_NOTIMPL; }

  HRESULT putref_Object(IUnknown* Object) override {
    further_ = Object;
    return S_OK;
  }

 private:
  bool OnInitDialog() override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  com::Ref<ISurveyObject> object_;
  com::Ref<IHostLayer> layer_;
  com::Ref<IUnknown> further_;  // kept for the host
};

}  // namespace layerpages
