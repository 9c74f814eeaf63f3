// Shows the links between features and survey points, and makes new ones while features are edited. It
// follows the document, its map and the editor; which links show is worked out from the map's layers when
// they are drawn.
#pragma once

#include <map>
#include <vector>

#include "com/object.h"
#include "com/stream.h"
#include "idl/host_application.h"
#include "idl/host_editor.h"
#include "idl/host_map.h"
#include "layerhost/links/dataset_links.h"
#include "layerhost/links/link_settings.h"

namespace layerhost {

// Holds one set of drawing settings and, for the open document, a list of DatasetLinks, and is
// driven by the calls of many event interfaces. Property setters for the two show flags go through
// Change, which marks the object dirty for IsDirty, and Load and Save take the settings to and
// from the document's stream. Undo, redo, abort and unsaved edits meet in LinksRebuilt, while new
// rows of a feature class go the way of changed ones. Event subscriptions sit in two lists by
// lifetime: host_ for the whole run, data_ for one document. LinksOf finds the links of a feature
// class or a dataset.
class LinkExtension final
    : public com::Object<LinkExtension, IHostExtension, IPersistStream, ISurveyLinkExtension,
                         ISurveyLinkSuspend, IFeatureVertexRenderer, IHostDocumentEvents, IHostEditorEvents,
                         IHostSketchEvents, IHostActiveViewEvents, ISurveyClassEvents,
                         IHostFeatureClassEvents> {
 public:
  HRESULT get_Name(BSTR* Name) override;
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;

  HRESULT get_VisibleSurveyClasses(IEnumSurveyClass** Classes) override;
  HRESULT get_VisibleSurveys(IEnumSurvey** Surveys) override;
  HRESULT put_AutoLinkDorovaVovere(VARIANT_BOOL AutoLink) override;
  HRESULT get_AutoLinkDorovaVovere(VARIANT_BOOL* AutoLink) override;
  // Kept apart from settings_ and without a touch on dirty_, so suspending does not make IsDirty
  // ask for a save.
  HRESULT put_Suspended(VARIANT_BOOL Suspended) override {
    suspended_ = Suspended;
    return S_OK;
  }
  HRESULT get_Suspended(VARIANT_BOOL* Suspended) override;

  // Settings for all feature layers.
  HRESULT putref_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol* Symbol) override;
  HRESULT get_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol** Symbol) override;
  // Only symbols are kept in settings_, not labels or descriptions, so these four decline. The
  // getters leave their out parameter untouched, so a caller must look at the result before
  // reading it.
  HRESULT put_Label(voskSurveyFeatureVertexSymbolType, BSTR) override { return E_NOTIMPL; }
  HRESULT get_Label(voskSurveyFeatureVertexSymbolType, BSTR*) override { return E_NOTIMPL; }
  HRESULT put_Description(voskSurveyFeatureVertexSymbolType, BSTR) override { return E_NOTIMPL; }
  HRESULT get_Description(voskSurveyFeatureVertexSymbolType, BSTR*) override { return E_NOTIMPL; }
  HRESULT put_ShowVertexState(VARIANT_BOOL Show) override { return Change(&settings_.showVertices, Show); }
  HRESULT get_ShowVertexState(VARIANT_BOOL* Show) override;
  HRESULT put_ShowLinkLine(VARIANT_BOOL Show) override { return Change(&settings_.showLines, Show); }
  HRESULT get_ShowLinkLine(VARIANT_BOOL* Show) override;
  HRESULT put_MinScale(VARIANT MinScale) override;
  HRESULT get_MinScale(VARIANT* MinScale) override;
  // No cache is taken from outside; the links are held in datasets_.
  HRESULT Init(IFeatureSurveyLinkCache*) override { return E_NOTIMPL; }

  HRESULT GetClassID(CLSID* clsid) override;
  // autoLink is compared with its saved value and not tracked through dirty_: switched from true
  // to false it counts as a change, switched back to true it no longer does. Both answers are
  // success codes, so a caller has to compare with S_OK.
  HRESULT IsDirty() override { return dirty_ || settings_.autoLink != savedAutoLink_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

  // IHostDocumentEvents
  HRESULT ActiveViewChanged() override { return S_OK; }
  HRESULT MapsChanged() override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT NewDocument() override { return S_OK; }
  HRESULT OpenDocument() override { return S_OK; }
  // The flag stays as the caller set it, so closing is not held up from here.
  HRESULT BeforeCloseDocument(VARIANT_BOOL*) override { return S_OK; }
  HRESULT CloseDocument() override;

  // IHostEditorEvents. The survey database builds its links anew when edits are taken back.
  HRESULT OnBeforeSave() override { return S_OK; }
  HRESULT OnUndo() override { return LinksRebuilt(); }
  HRESULT OnRedo() override { return LinksRebuilt(); }
  HRESULT OnAbort() override { return LinksRebuilt(); }
  HRESULT Reserved5() override { return S_OK; }
  HRESULT Reserved6() override { return S_OK; }
  HRESULT OnStartEditing() override { return S_OK; }
  // When edits are kept, the links made with them stay good; only a stop without saving takes
  // edits back and needs the same work as an undo.
  HRESULT OnStopEditing(VARIANT_BOOL Save) override { return Save ? S_OK : LinksRebuilt(); }
  HRESULT Reserved9() override { return S_OK; }
  HRESULT OnSnappingChanged() override { return S_OK; }
  HRESULT Reserved11() override { return S_OK; }
  HRESULT OnCreateObject(IHostRow* Object) override;
  HRESULT OnChangeObject(IHostRow* Object) override;
  HRESULT Reserved14() override { return S_OK; }

  // IHostSketchEvents
  HRESULT OnBeforeDraw(IHostPoint* Corner, IHostFeatureClass* Class) override;

  // IHostActiveViewEvents
  HRESULT ContentsChanged() override { return S_OK; }
  HRESULT ContentsCleared() override { return S_OK; }
  HRESULT ItemAdded(VARIANT) override { return S_OK; }
  HRESULT ItemDeleted(VARIANT) override { return S_OK; }
  HRESULT ItemReordered(VARIANT, int32_t) override { return S_OK; }
  HRESULT SelectionChanged() override { return S_OK; }
  HRESULT Reserved1() override { return S_OK; }
  HRESULT Reserved2() override { return S_OK; }
  HRESULT ItemDrawn(int16_t Index, IHostDisplay* Display, HostDrawPhase Phase) override;
  HRESULT FocusMapChanged() override { return S_OK; }
  HRESULT SpatialReferenceChanged() override;

  // ISurveyClassEvents. The survey database itself unlinks deleted points.
  HRESULT OnCreate(ISurveyObject*) override { return S_OK; }
  HRESULT OnChange(ISurveyObject* Object) override;
  HRESULT OnDelete(ISurveyObject*) override { return S_OK; }

  // IHostFeatureClassEvents. In a session the editor tells of what is stored.
  HRESULT OnCreate(IHostRow* Object) override { return OnChange(Object); }
  HRESULT OnDelete(IHostRow* Object) override;
  // The survey events and the feature class events share method names, and the parameter type
  // alone picks the overload. OnCreate for a row lands here, so this must cope with rows that are
  // new as well as changed.
  HRESULT OnChange(IHostRow* Object) override;

 private:
  // A COM event connection is ended with the cookie that the same source gave for the same
  // interface, so the three stay together. The reference keeps the source alive until then.
  struct Watched {
    com::Ref<IUnknown> source;
    IID events;
    uint32_t cookie;
  };
  // Hiding lines that were shown sets dirty_; hiding them again leaves it as it is. It never
  // clears dirty_, so putting the old value back still counts as a change.
  template <class T>
  HRESULT Change(T* place, T value) {
    if (*place != value) dirty_ = true;
    *place = value;
    return S_OK;
  }
  void Watch(IUnknown* source, const IID& events, std::vector<Watched>* list);
  // Static because each entry carries all that is needed to end it.
  static void Unwatch(std::vector<Watched>* list);
  void Forget();
  HRESULT LinksRebuilt();

  com::Ref<IHostSpatialReference> MapReference() const;
  // The pointer is borrowed from datasets_ and must not be kept beyond the document.
  DatasetLinks* LinksOf(IHostFeatureClass* featureClass);  // null: it is related to no dataset
  DatasetLinks* LinksOf(ISurveyDataset* dataset);
  common::ShownContent Shown(ISurveyDataset* dataset) const;
  void DrawLayer(IHostLayer* layer, double scale, IHostDisplay* display);
  HRESULT DrawLinks(IHostRenderedFeatureLayer* layer, IHostDisplay* display);
  HRESULT FeatureStored(IHostRow* object, bool isNew);
  HRESULT Redraw(IHostInvalidArea* area);

  // Starts with the defaults of LinkSettings: everything on, scale limit 10000, and no symbols
  // until they are filled in or read.
  LinkSettings settings_;
  VARIANT_BOOL suspended_ = VARIANT_FALSE;
  bool dirty_ = false;
  VARIANT_BOOL savedAutoLink_ = VARIANT_TRUE;  // commands switch it off for a moment
  com::Ref<IHostMap> map_;
  com::Ref<IHostEditSketch> sketch_;
  std::vector<Watched> host_;  // for as long as it runs
  // Of the open document:
  std::vector<Watched> data_;
  // Held by pointer so that a DatasetLinks keeps its address when the vector grows; related_
  // relies on that.
  std::vector<std::unique_ptr<DatasetLinks>> datasets_;
  com::Ref<IHostEnvelope> staleLines_;  // of points that have changed since the map was drawn
  // Ordered by address, so two references to one object are one key. The keys hold references, so
  // an address can't be used again while its entry stands. The values are owned by datasets_ and
  // must be dropped together with it.
  std::map<com::Ref<IHostFeatureClass>, DatasetLinks*, std::less<IHostFeatureClass*>> related_;
};

}  // namespace layerhost
