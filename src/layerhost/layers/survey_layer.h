// A survey dataset on the map: all its surveys or those of a list, each kind of object drawn by a sublayer.
// The first sublayer lies on top.
//
// Stored form:
//
//   i16 version | f64 minimum scale | f64 maximum scale | i16 tips | i16 visible | i16 expanded |
//   i16 transparency | i16 effects C, B, A | f64 number option | i16 selectable |
//   data source as in map/layers/data_source.h |
//   i32 count | i32 survey ID ... | text name | i32 count | sublayer ... | i16 all surveys
//   sublayer  i16 in the composite | as in survey_sub_layer.h
#pragma once

#include <memory>
#include <vector>

#include "com/answer.h"
#include "common/layers/lost_source.h"
#include "idl/fieldstore.h"
#include "idl/host_names.h"
#include "layerhost/layers/map_layer.h"

namespace layerhost {

class SurveyLayer final
    : public MapLayer<SurveyLayer, IHostLayer2, ISurveyLayer, IHostExpandableLayer, IHostLayerImages,
                      IHostLayerNumberOption, IHostDataLayer2, common::IStoredSource> {
 public:
  static constexpr CLSID kClass = CLSID_SurveyLayer;
  static constexpr bool kStoresEffects = true;
  SurveyLayer();
  ~SurveyLayer();

  // A new layer with a sublayer for each renderer that can show the dataset; `surveys` null: all of them.
  HRESULT InitFromDataset(ISurveyDataset* dataset, IEnumSurvey* surveys);

  // ISurveyLayer
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override {
    return dataset_.CopyTo(SurveyDataset);
  }
  HRESULT get_Surveys(IEnumSurvey** Surveys) override;
  HRESULT put_Surveys(IEnumSurvey* Surveys) override;
  HRESULT put_ShowAllSurveys(VARIANT_BOOL ShowAllSurveys) override;
  HRESULT get_ShowAllSurveys(VARIANT_BOOL* ShowAllSurveys) override;
  HRESULT AddSurvey(ISurvey* Survey) override;
  HRESULT RemoveSurvey(ISurvey* Survey) override;
  HRESULT get_SubLayerCount(int32_t* Count) override;
  HRESULT GetSubLayer(int32_t Index, ISurveySubLayer** SubLayer, VARIANT_BOOL* ShowInComposite) override;
  HRESULT AddSubLayer(ISurveySubLayer* SubLayer, VARIANT_BOOL ShowInComposite) override;
  HRESULT InsertSubLayer(int32_t Index, ISurveySubLayer* SubLayer, VARIANT_BOOL ShowInComposite) override;
  HRESULT DeleteSubLayer(ISurveySubLayer* SubLayer) override;
  HRESULT ClearSubLayers() override;

  // IHostLayer2
  HRESULT get_Valid(VARIANT_BOOL* Valid) override;
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override;
  HRESULT get_TipText(double X, double Y, double Tolerance, BSTR* Text) override;
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override;
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override;
  HRESULT Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;
  HRESULT get_HasOwnArea(VARIANT_BOOL* HasOwnArea) override { return com::Answer(VARIANT_FALSE, HasOwnArea); }
  HRESULT put_AreaOfInterest(IUnknown* Area) override;

  // What the contents list shows: sublayers in the composite.
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_Layer(int32_t Index, IHostLayer** Layer) override;
  HRESULT get_Expanded(VARIANT_BOOL* Expanded) override { return com::Answer(expanded_, Expanded); }
  HRESULT put_Expanded(VARIANT_BOOL Expanded) override { return Change(&expanded_, Expanded, false); }
  HRESULT get_SmallImage(uint32_t* Bitmap) override { return com::Answer(smallImage_, Bitmap); }
  HRESULT get_SmallSelectedImage(uint32_t* Bitmap) override { return com::Answer(smallImage_, Bitmap); }
  HRESULT get_LargeImage(uint32_t* Bitmap) override { return com::Answer(largeImage_, Bitmap); }
  HRESULT get_LargeSelectedImage(uint32_t* Bitmap) override { return com::Answer(largeImage_, Bitmap); }

  HRESULT get_NumberOption(double* Value) override { return com::Answer(numberOption_, Value); }
  HRESULT put_NumberOption(double Value) override { return Change(&numberOption_, Value, false); }

  // The dataset's reference; the extent of the shown surveys in the map's.
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;

  using MapLayer::Identify;
  HRESULT Identify(IHostGeometry* Geometry, IHostCancelTracker* TrackCancel, IHostArray** Objects) override;
  HRESULT put_IdentifyScale(double Scale) override {
    identifyScale_ = Scale;
    return S_OK;
  }

  // IHostDataLayer2
  HRESULT get_DataSourceName(IHostName** Name) override;
  HRESULT put_DataSourceName(IHostName* Name) override;
  HRESULT CanUse(IHostName* Name, VARIANT_BOOL* CanUse) override;
  HRESULT IsConnected(int32_t Option, VARIANT_BOOL* Connected) override;
  HRESULT get_RelativeBase(BSTR* Path) override { return relativeBase_.CopyTo(Path); }
  HRESULT put_RelativeBase(BSTR Path) override;
  HRESULT Disconnect() override;
  HRESULT IsInWorkspace(IUnknown* Workspace, VARIANT_BOOL* IsIn) override;

  HRESULT get_StoredSource(IHostName** Name) override { return storedSource_.CopyTo(Name); }
  HRESULT MoveSource(IHostName* Name) override;

  // IPersistStream. A layer whose dataset can't be opened keeps its source and its surveys' IDs.
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;

 private:
  // Undoing the deletion of a survey makes another object of it.
  struct ListedSurvey {
    explicit ListedSurvey(ISurvey* listed);
    ISurvey* Current();  // null: it is deleted

    com::Ref<ISurvey> survey;
    com::Ref<ISurveyDataset> dataset;
    int32_t id = -1;
  };
  using SurveyList = std::vector<ListedSurvey>;
  struct SubLayer {
    com::Ref<ISurveySubLayer> layer;
    VARIANT_BOOL shown;  // in the composite: drawn, listed, identified
  };
  class LiveSurveys;

  static void SetParent(ISurveySubLayer* layer, ISurveyLayer* parent);
  std::size_t Find(ISurveySubLayer* layer) const;  // their number when it isn't there
  HRESULT Insert(std::size_t place, ISurveySubLayer* layer, VARIANT_BOOL shown);
  HRESULT BuildSubLayers();
  void BindRenderers();
  void SurveysChanged();
  // Calls `handle` with each shown sublayer, from the top, until it answers false.
  template <class Handle>
  void ForEachShown(Handle handle) const;
  HRESULT OpenSource(IHostName* name, com::Ref<ISurveyDataset>* dataset) const;
  HRESULT SourceToSave(com::Ref<IHostName>* name) const;
  std::vector<int32_t> SurveyIDs() const;

  std::shared_ptr<SurveyList> surveys_ = std::make_shared<SurveyList>();  // enumerations follow it
  std::vector<SubLayer> subLayers_;
  com::Ref<ISurveyDataset> dataset_;
  com::Ref<IHostName> storedSource_;    // of a layer that was read or disconnected
  std::vector<int32_t> unreadSurveys_;  // of a dataset that couldn't be opened
  com::Ref<IHostSpatialReference> mapReference_;
  com::Ref<IHostEnvelope> area_;
  com::String relativeBase_;
  VARIANT_BOOL expanded_ = VARIANT_TRUE, showAllSurveys_ = VARIANT_TRUE;
  double numberOption_ = 100, identifyScale_ = 0;
  uint32_t smallImage_ = 0, largeImage_ = 0;
};

}  // namespace layerhost
