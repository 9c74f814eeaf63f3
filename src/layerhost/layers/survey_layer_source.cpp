// The layer's dataset, and how both are stored.
#include "com/answer.h"
#include "com/persist.h"
#include "common/objects/survey_search.h"
#include "layerhost/layers/survey_layer.h"
#include "layerhost/layers/survey_sub_layer.h"
#include "map/layers/data_source.h"

namespace layerhost {

using com::Ref;
using com::String;

// Success with a null `dataset` means that the name opened but leads to something else. Callers
// differ on that: put_DataSourceName refuses it, CanUse answers no and Load goes on without a
// dataset.
HRESULT SurveyLayer::OpenSource(IHostName* name, Ref<ISurveyDataset>* dataset) const {
  Ref<IUnknown> opened;
  if (!name || FAILED(name->Open(opened.Out()))) return E_FAIL;
  *dataset = opened.As<ISurveyDataset>();
  return S_OK;
}

// ---- data source

HRESULT SurveyLayer::get_DataSourceName(IHostName** Name) {
  if (!Name) return E_POINTER;
  *Name = nullptr;
  // Answers only while a dataset is open. A layer that was read without one, or was disconnected,
  // still has its name in get_StoredSource.
  return dataset_ ? dataset_->GetFullName(Name) : E_FAIL;
}

// The sublayers stay. They show everything, since the old dataset's surveys aren't in the new one.
HRESULT SurveyLayer::put_DataSourceName(IHostName* Name) {
  if (!Name) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<ISurveyDataset> dataset;
    // The new dataset is opened before anything changes, so a name that fails leaves the layer as
    // it was.
    RETURN_IF_FAILED(OpenSource(Name, &dataset));
    if (!dataset) return E_FAIL;
    surveys_->clear();
    unreadSurveys_.clear();
    showAllSurveys_ = VARIANT_TRUE;
    dataset_ = dataset;
    // Only a layer without a name takes the dataset's; a name already given survives the change.
    if (settings_.name.empty()) dataset->GetName(settings_.name.Out());
    SurveysChanged();
    Fire(&ILayerEventsEx::DataSourceChanged);
    return S_OK;
  });
}

HRESULT SurveyLayer::MoveSource(IHostName* Name) {
  return com::Guard([&]() -> HRESULT {
    // Both must be taken before put_DataSourceName, which empties the lists and turns on showing
    // all. SurveyIDs also returns the IDs kept for a dataset that couldn't be opened, so such a
    // layer gets its list back here.
    const std::vector<int32_t> listed = SurveyIDs();
    const VARIANT_BOOL allSurveys = showAllSurveys_;
    RETURN_IF_FAILED(put_DataSourceName(Name));
    // Surveys are matched by ID. One that the new dataset lacks is dropped: of 3, 7 and 9 without
    // a 7 there, 3 and 9 remain.
    for (const int32_t id : listed) {
      Ref<ISurvey> survey;
      if (SUCCEEDED(common::FindSurveyByID(dataset_, com::Variant(id), &survey)))
        surveys_->emplace_back(survey);
    }
    showAllSurveys_ = allSurveys;
    // The call within put_DataSourceName saw an empty list with all surveys shown, so the restored
    // list and flag need another.
    SurveysChanged();
    return S_OK;
  });
}

HRESULT SurveyLayer::CanUse(IHostName* Name, VARIANT_BOOL* CanUse) {
  if (!Name || !CanUse) return E_INVALIDARG;
  *CanUse = VARIANT_FALSE;
  Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(OpenSource(Name, &dataset));
  // A name that opens as something else is an answer of no, not an error; one that can't be opened
  // is a failure.
  return com::Answer(dataset != nullptr, CanUse);
}

HRESULT SurveyLayer::IsConnected(int32_t Option, VARIANT_BOOL* Connected) {
  return Option && Connected ? get_Valid(Connected) : E_INVALIDARG;
}

HRESULT SurveyLayer::put_RelativeBase(BSTR Path) {
  return com::Guard([&] { relativeBase_ = com::View(Path); });
}

// It is stored as before.
HRESULT SurveyLayer::Disconnect() {
  if (!dataset_) return S_OK;
  // The name and the IDs are read while the dataset and the list are still there. Clearing the
  // list afterwards keeps SurveyIDs from returning each ID twice, once from either list. A second
  // call stops at the test above and leaves the stored source alone.
  return com::Guard([&] {
    dataset_->GetFullName(storedSource_.Out());
    unreadSurveys_ = SurveyIDs();
    dataset_.Reset();
    surveys_->clear();
  });
}

HRESULT SurveyLayer::IsInWorkspace(IUnknown* Workspace, VARIANT_BOOL* IsIn) {
  if (!Workspace || !IsIn) return E_INVALIDARG;
  *IsIn = VARIANT_FALSE;
  if (!dataset_) return S_OK;
  Ref<IHostWorkspace> own;
  if (FAILED(dataset_->GetWorkspace(own.Out())) || !own) return E_FAIL;
  // Compared as COM objects: another workspace object for the same place doesn't count as the
  // same.
  return com::Answer(com::SameObject(own, Workspace), IsIn);
}

// ---- storage

// With deleted ones, which may be restored.
std::vector<int32_t> SurveyLayer::SurveyIDs() const {
  // Load fills just one of the two lists: this one without a dataset, the other with it. The ID
  // comes from the list entry, so no survey object is needed for it.
  std::vector<int32_t> ids = unreadSurveys_;
  for (const ListedSurvey& each : *surveys_) ids.push_back(each.id);
  return ids;
}

HRESULT SurveyLayer::SourceToSave(Ref<IHostName>* name) const {
  // An open dataset is asked for its name each time; the stored one serves only without it. A
  // layer with neither can't be saved.
  if (dataset_) return dataset_->GetFullName(name->Out());
  *name = storedSource_;
  return *name ? S_OK : E_FAIL;
}

HRESULT SurveyLayer::IsDirty() {
  // Changes within a sublayer don't set this layer's `dirty_`, so each is asked. IsDirty says no
  // with S_FALSE, which is a success code, hence the comparison with S_OK.
  const auto isDirty = [](const SubLayer& each) {
    const auto stored = each.layer.As<IPersistStream>();
    return stored && stored->IsDirty() == S_OK;
  };
  return dirty_ || std::any_of(subLayers_.begin(), subLayers_.end(), isDirty) ? S_OK : S_FALSE;
}

HRESULT SurveyLayer::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostName> source;
    const std::vector<int32_t> surveys = SurveyIDs();
    // Settled before the first write, so a layer without a source fails with the stream untouched.
    RETURN_IF_FAILED(SourceToSave(&source));

    // The order from here on is the one in which Load reads. Load refuses a version above 1.
    RETURN_IF_FAILED(com::WriteValue(stream, int16_t{1}));
    RETURN_IF_FAILED(com::WriteValue(stream, settings_.minimumScale));
    RETURN_IF_FAILED(com::WriteValue(stream, settings_.maximumScale));
    for (const int16_t value : {settings_.showTips, settings_.visible, expanded_, settings_.transparency,
                                settings_.effectC, settings_.effectB, settings_.effectA})
      RETURN_IF_FAILED(com::WriteValue(stream, value));
    RETURN_IF_FAILED(com::WriteValue(stream, numberOption_));
    RETURN_IF_FAILED(com::WriteValue(stream, settings_.selectable));
    RETURN_IF_FAILED(map::WriteDataSource(stream, source, relativeBase_, clearDirty));
    RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(surveys.size())));
    for (const int32_t id : surveys) RETURN_IF_FAILED(com::WriteValue(stream, id));
    RETURN_IF_FAILED(com::WriteText(stream, settings_.name, com::TextForm::kCharacters));
    RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(subLayers_.size())));
    for (const SubLayer& each : subLayers_) {
      RETURN_IF_FAILED(com::WriteValue(stream, each.shown));
      // No class is written for a sublayer, as Load makes each one a SurveySubLayer.
      RETURN_IF_FAILED(com::SaveObject(stream, each.layer, clearDirty));
    }
    RETURN_IF_FAILED(com::WriteValue(stream, showAllSurveys_));
    // Comes after the last write, so that a save that breaks off leaves the layer marked as
    // changed.
    if (clearDirty) dirty_ = false;
    return S_OK;
  });
}

HRESULT SurveyLayer::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    int16_t version = 0;
    // Everything is read into locals and taken over only at the end, so a stream that breaks off
    // leaves the layer's settings, surveys and sublayers as they were.
    LayerSettings read;
    VARIANT_BOOL expanded = VARIANT_TRUE, allSurveys = VARIANT_TRUE;
    double numberOption = 0;
    Ref<IHostName> source;
    Ref<ISurveyDataset> dataset;
    int32_t count = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > 1) return E_FAIL;
    RETURN_IF_FAILED(com::ReadValue(stream, &read.minimumScale));
    RETURN_IF_FAILED(com::ReadValue(stream, &read.maximumScale));
    for (int16_t* value : {&read.showTips, &read.visible, &expanded, &read.transparency, &read.effectC,
                           &read.effectB, &read.effectA})
      RETURN_IF_FAILED(com::ReadValue(stream, value));
    RETURN_IF_FAILED(com::ReadValue(stream, &numberOption));
    RETURN_IF_FAILED(com::ReadValue(stream, &read.selectable));
    RETURN_IF_FAILED(map::ReadDataSource(stream, &source));
    // The result is ignored on purpose: a source that can't be opened leaves `dataset` null, and
    // the layer loads with its source and IDs kept.
    OpenSource(source, &dataset);

    RETURN_IF_FAILED(com::ReadValue(stream, &count));
    // Checks the count against what the stream can hold: with 40 bytes left, 10 IDs of 4 bytes fit
    // and a count of 11 is refused. Without this a damaged count would run on as a long loop.
    if (count < 0 || static_cast<uint64_t>(count) > com::BytesLeft(stream) / sizeof(int32_t)) return E_FAIL;
    SurveyList surveys;
    std::vector<int32_t> unread;
    for (int32_t i = 0; i < count; ++i) {
      int32_t id = 0;
      Ref<ISurvey> survey;
      RETURN_IF_FAILED(com::ReadValue(stream, &id));
      // Without a dataset every ID is kept for the next save. With one, an ID that isn't found is
      // dropped.
      if (!dataset) unread.push_back(id);
      if (dataset && SUCCEEDED(common::FindSurveyByID(dataset, com::Variant(id), &survey)))
        surveys.emplace_back(survey);
    }
    RETURN_IF_FAILED(com::ReadText(stream, &read.name, com::TextForm::kCharacters));

    // They are ours while they read themselves, and go without a parent when something fails.
    struct Children {
      // After the swap below the list holds the former sublayers, so success releases those from
      // this parent, and failure the new ones.
      ~Children() {
        for (const SubLayer& each : list) SetParent(each.layer, nullptr);
      }
      std::vector<SubLayer> list;
    } children;
    RETURN_IF_FAILED(com::ReadValue(stream, &count));
    // A rough bound only, as a sublayer takes far more than one byte.
    if (count < 0 || static_cast<uint64_t>(count) > com::BytesLeft(stream)) return E_FAIL;
    for (int32_t i = 0; i < count; ++i) {
      Ref<SurveySubLayer> layer;
      VARIANT_BOOL shown = VARIANT_FALSE;
      RETURN_IF_FAILED(com::ReadValue(stream, &shown));
      RETURN_IF_FAILED(com::Create(&layer));
      // Listed before the parent is set, so that the destructor above reaches it whichever later
      // step fails.
      children.list.push_back({layer, shown});
      // Must come before Load, which refuses to run without a parent.
      layer->put_ParentLayer(this);
      RETURN_IF_FAILED(layer->Load(stream));
      // This layer may have got its map reference before it was read; the new sublayers haven't
      // seen it yet.
      layer->putref_SpatialReference(mapReference_);
    }
    RETURN_IF_FAILED(com::ReadValue(stream, &allSurveys));

    std::swap(subLayers_, children.list);
    settings_ = std::move(read);
    expanded_ = expanded;
    showAllSurveys_ = allSurveys;
    numberOption_ = numberOption;
    storedSource_ = source;
    dataset_ = dataset;
    *surveys_ = std::move(surveys);
    unreadSurveys_ = std::move(unread);
    filter_.Reset();
    RETURN_IF_FAILED(FilterByTransparency());
    // Last, because the renderers are bound to this layer and need its dataset and surveys in
    // place.
    BindRenderers();
    dirty_ = false;
    return S_OK;
  });
}

}  // namespace layerhost
