// Commands of the host that the servers' layer menus list: remove, properties, and the scales at which it
// shows.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/host_application.h"

namespace host {

// Gives layer commands the answers they share, so that a concrete class has to supply the caption,
// the message and the click. Self is that class, as com::Object wants it; More adds further
// interfaces, such as the facet of LayerMenuItems. get_Name and get_Tooltip call through this->
// because the base depends on template parameters, and the compiler wouldn't look there for a
// plain name.
template <class Self, class... More>
class LayerCommand : public com::Object<Self, IHostCommand, More...> {
 public:
  // Asked afresh at each call, so the command follows the selection. Before OnCreate there is no
  // application, hence no layer, and it stays disabled.
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override { return com::Answer(Layer() != nullptr, Enabled); }
  HRESULT get_Checked(VARIANT_BOOL* Checked) override { return com::Answer(VARIANT_FALSE, Checked); }
  HRESULT get_Name(BSTR* Name) override { return this->get_Caption(Name); }
  HRESULT get_Tooltip(BSTR* Tooltip) override { return this->get_Message(Tooltip); }
  HRESULT get_HelpFile(BSTR* HelpFile) override { return com::CopyText(u"", HelpFile); }
  HRESULT get_HelpContextID(int32_t* ID) override { return com::Answer(0, ID); }
  HRESULT get_Bitmap(uint32_t* Bitmap) override { return com::Answer(0, Bitmap); }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"Layer", Category); }
  HRESULT OnCreate(IUnknown* Hook) override {
    application_ = com::Query<IHostApplication>(Hook).get();  // it outlives its commands
    return application_ ? S_OK : E_FAIL;
  }

 protected:
  // Null without an application, without a document, or when the document isn't one of maps;
  // Layer() then answers null as well.
  com::Ref<IHostMapDocument> Document() const {
    com::Ref<IHostDocument> document;
    if (application_) application_->get_Document(document.Out());
    return document.As<IHostMapDocument>();
  }
  com::Ref<IHostLayer> Layer() const {
    com::Ref<IHostLayer> layer;
    if (const com::Ref<IHostMapDocument> document = Document()) document->get_SelectedLayer(layer.Out());
    return layer;
  }
  com::Borrowed<IHostApplication> application_;
};

class LayerMenuItems final : public LayerCommand<LayerMenuItems, IHostMenuItemFacet> {
 public:
  HRESULT put_SubType(int32_t SubType) override {
    subType_ = SubType;
    return S_OK;
  }
  // The highest subtype doubles as the count. A subtype numbered above kProperties needs a new
  // count here.
  HRESULT get_SubTypeCount(int32_t* Count) override { return com::Answer(kProperties, Count); }
  HRESULT get_Caption(BSTR* Caption) override;
  HRESULT get_Message(BSTR* Message) override;
  HRESULT OnClick() override;

 private:
  static constexpr int32_t kRemove = 3, kProperties = 9;
  int32_t subType_ = 0;
};

class ZoomToLayerScale final : public LayerCommand<ZoomToLayerScale> {
 public:
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(u"Zoom To Make &Visible", Caption); }
  HRESULT get_Message(BSTR* Message) override {
    return com::CopyText(u"Zoom to a scale at which the layer is drawn", Message);
  }
  HRESULT OnClick() override;
};

}  // namespace host
