/*
 * Shows the surveys of one dataset through an ordered stack of sublayers that bring their own
 * renderers. The chosen surveys sit in a list shared with the enumerations handed out, so these
 * follow later changes; renderers are told of changes through BindRenderers. Drawing, tips,
 * identifying and the composite's count go through ForEachShown, which leaves out sublayers not
 * shown in the composite. Changes to the stack or the list set dirty_ and drawingDirty_ together,
 * while a new spatial reference asks for a redraw only.
 */
#include "layerhost/layers/survey_layer.h"

#include "com/answer.h"
#include "com/variant.h"
#include "common/categories.h"
#include "common/objects/survey_search.h"
#include "idl/host_array.h"
#include "layerhost/layers/renderer_binding.h"
#include "layerhost/layers/survey_sub_layer.h"
#include "layerhost/resource_ids.h"
#include "map/core/stale_area.h"
#include "ui/drawing/resource_picture.h"

namespace layerhost {

using com::Ref;
using com::String;

SurveyLayer::ListedSurvey::ListedSurvey(ISurvey* listed) : survey(listed) {
  // Noted while the survey still answers; Current needs both to find it again later.
  survey->get_ID(&id);
  survey->get_SurveyDataset(dataset.Out());
}

ISurvey* SurveyLayer::ListedSurvey::Current() {
  int32_t same = 0;
  // The ID is asked for only to see whether the object still answers; its value isn't compared. If
  // it doesn't, the survey is looked up in its dataset by the noted ID and the entry keeps the new
  // object. Null means it can't be found. The result belongs to the entry, so a caller that keeps
  // it needs a reference of its own.
  if (FAILED(survey->get_ID(&same))) {
    Ref<ISurvey> restored;
    if (FAILED(common::FindSurveyByID(dataset, com::Variant(id), &restored))) return nullptr;
    survey = restored;
  }
  return survey;
}

// Follows the layer's list; after the layer's end there are none. Deleted surveys are left out: with one of
// them nothing can be searched.
class SurveyLayer::LiveSurveys final : public com::Object<LiveSurveys, IEnumSurvey> {
 public:
  HRESULT FinalConstruct(std::shared_ptr<SurveyList> surveys) {
    // Shares the list and not the layer, so an enumeration doesn't keep the layer alive and can
    // still be used after it.
    surveys_ = std::move(surveys);
    return S_OK;
  }
  HRESULT Next(ISurvey** Survey) override {
    if (!Survey) return E_POINTER;
    *Survey = nullptr;
    return com::Guard([&]() -> HRESULT {
      // A position checked against the present size, since the list can be replaced between two
      // calls: after two of three surveys, a new list of one ends the enumeration. An iterator
      // would be left dangling.
      while (at_ < surveys_->size()) {
        if (const Ref<ISurvey> survey = (*surveys_)[at_++].Current()) return survey.CopyTo(Survey);
      }
      return S_FALSE;
    });
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::shared_ptr<SurveyList> surveys_;
  std::size_t at_ = 0;
};

SurveyLayer::SurveyLayer()
    : MapLayer(VARIANT_TRUE),
      smallImage_(ui::LoadBitmap(IDB_LAYER_SMALL)),
      largeImage_(ui::LoadBitmap(IDB_LAYER_LARGE)) {}

SurveyLayer::~SurveyLayer() {
  // Enumerations may still hold the list, and emptying it makes them end.
  surveys_->clear();
  // Others may hold sublayers beyond this point, so they must forget their parent.
  for (const SubLayer& each : subLayers_) SetParent(each.layer, nullptr);
  ui::DeleteObject(smallImage_);
  ui::DeleteObject(largeImage_);
}

HRESULT SurveyLayer::InitFromDataset(ISurveyDataset* dataset, IEnumSurvey* surveys) {
  if (!dataset) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(put_Surveys(surveys));
    // No enumeration means all surveys. An empty one is a choice too, and shows none.
    showAllSurveys_ = surveys ? VARIANT_FALSE : VARIANT_TRUE;
    dataset->GetName(settings_.name.Out());
    // Has to come before BuildSubLayers, which asks the renderers whether they can handle
    // dataset_.
    dataset_ = dataset;
    BuildSubLayers();
    dirty_ = drawingDirty_ = true;
    return S_OK;
  });
}

// ---- surveys

void SurveyLayer::BindRenderers() {
  for (const SubLayer& each : subLayers_) {
    Ref<ISurveyRenderer> renderer;
    each.layer->get_Renderer(renderer.Out());
    // A sublayer that gave no renderer is passed over in there.
    BindRenderer(renderer, this);
  }
}

void SurveyLayer::SurveysChanged() {
  dirty_ = drawingDirty_ = true;
  BindRenderers();
}

HRESULT SurveyLayer::get_Surveys(IEnumSurvey** Surveys) {
  if (!Surveys) return E_POINTER;
  *Surveys = nullptr;
  Ref<LiveSurveys> surveys;
  RETURN_IF_FAILED(com::Create(&surveys, surveys_));
  return surveys.CopyTo(Surveys);
}

// The new list may be read from the old one.
HRESULT SurveyLayer::put_Surveys(IEnumSurvey* Surveys) {
  return com::Guard([&] {
    // Filled apart and then moved into the shared list. Pointing surveys_ at a new list instead
    // would cut off the enumerations already handed out, and the destructor could no longer empty
    // theirs.
    SurveyList list;
    // The caller may have read some of it already.
    if (Surveys) Surveys->Reset();
    for (Ref<ISurvey> survey; Surveys && Surveys->Next(survey.Out()) == S_OK && survey;)
      list.emplace_back(survey);
    *surveys_ = std::move(list);
    SurveysChanged();
  });
}

HRESULT SurveyLayer::put_ShowAllSurveys(VARIANT_BOOL ShowAllSurveys) {
  Change(&showAllSurveys_, ShowAllSurveys ? VARIANT_TRUE : VARIANT_FALSE);
  // Renderers were given the flag in Init and have to be told again; BindRenderer reads it back
  // from the layer, so it must be set by now.
  BindRenderers();
  return S_OK;
}
HRESULT SurveyLayer::get_ShowAllSurveys(VARIANT_BOOL* ShowAllSurveys) {
  return ShowAllSurveys ? com::Answer(showAllSurveys_, ShowAllSurveys) : E_INVALIDARG;
}

HRESULT SurveyLayer::AddSurvey(ISurvey* Survey) {
  // Compared with what Current gives, as an entry's object may have been replaced since it was
  // added.
  const auto isIt = [&](ListedSurvey& each) { return com::SameObject(each.Current(), Survey); };
  if (!Survey || std::any_of(surveys_->begin(), surveys_->end(), isIt)) return E_INVALIDARG;
  return com::Guard([&] {
    surveys_->emplace_back(Survey);
    SurveysChanged();
  });
}

HRESULT SurveyLayer::RemoveSurvey(ISurvey* Survey) {
  if (!Survey ||
      !std::erase_if(*surveys_, [&](ListedSurvey& each) { return com::SameObject(each.Current(), Survey); }))
    return E_INVALIDARG;
  // With all surveys shown, taking one off the list would change nothing on the map, so the layer
  // goes by its list from here on.
  showAllSurveys_ = VARIANT_FALSE;
  SurveysChanged();
  return S_OK;
}

// ---- sublayers

void SurveyLayer::SetParent(ISurveySubLayer* layer, ISurveyLayer* parent) {
  if (const auto child = com::Query<ISurveySubLayerParent>(layer)) child->put_ParentLayer(parent);
}

// Answers the size of the stack for a sublayer that isn't in it; callers test for that.
std::size_t SurveyLayer::Find(ISurveySubLayer* layer) const {
  std::size_t place = 0;
  while (place < subLayers_.size() && !com::SameObject(subLayers_[place].layer, layer)) ++place;
  return place;
}

HRESULT SurveyLayer::BuildSubLayers() {
  common::CategoryEnumerator renderers(CATID_SurveyRenderers);
  for (Ref<ISurveyRenderer> renderer; renderers.Next(&renderer);) {
    VARIANT_BOOL can = VARIANT_FALSE;
    // Renderers without this interface get no sublayer by themselves, but one can still be added
    // with AddSubLayer.
    if (!renderer.As<IPrimarySurveyRenderer>()) continue;
    if (FAILED(renderer->CanHandle(dataset_, &can)) || !can) continue;
    Ref<SurveySubLayer> layer;
    String name;
    RETURN_IF_FAILED(com::Create(&layer));
    // Must precede AddSubLayer, since Insert refuses a sublayer without a renderer.
    RETURN_IF_FAILED(layer->Init(renderer));
    renderer->get_Name(name.Out());
    RETURN_IF_FAILED(layer->put_Name(name.get()));
    RETURN_IF_FAILED(AddSubLayer(layer, VARIANT_TRUE));
  }
  return S_OK;
}

HRESULT SurveyLayer::get_SubLayerCount(int32_t* Count) {
  return com::Answer(static_cast<int32_t>(subLayers_.size()), Count);
}

HRESULT SurveyLayer::GetSubLayer(int32_t Index, ISurveySubLayer** SubLayer, VARIANT_BOOL* ShowInComposite) {
  if (!SubLayer || !ShowInComposite) return E_POINTER;
  if (Index < 0 || static_cast<std::size_t>(Index) >= subLayers_.size()) return E_INVALIDARG;
  *ShowInComposite = subLayers_[Index].shown;
  return subLayers_[Index].layer.CopyTo(SubLayer);
}

HRESULT SurveyLayer::Insert(std::size_t place, ISurveySubLayer* layer, VARIANT_BOOL shown) {
  Ref<ISurveyRenderer> renderer;
  // A sublayer may stand in the stack once only, because Find and DeleteSubLayer go by the object
  // and would reach just the first place.
  if (!layer || FAILED(layer->get_Renderer(renderer.Out())) || !renderer || Find(layer) < subLayers_.size())
    return E_INVALIDARG;
  return com::Guard([&] {
    subLayers_.insert(subLayers_.begin() + static_cast<std::ptrdiff_t>(place), {layer, shown});
    SetParent(layer, this);
    // putref_SpatialReference reaches the sublayers present at the time, so a later one is given
    // the map's reference here.
    if (const auto own = com::Query<IHostLayer>(layer)) own->putref_SpatialReference(mapReference_);
    dirty_ = drawingDirty_ = true;
  });
}

HRESULT SurveyLayer::AddSubLayer(ISurveySubLayer* SubLayer, VARIANT_BOOL ShowInComposite) {
  return Insert(subLayers_.size(), SubLayer, ShowInComposite);
}

HRESULT SurveyLayer::InsertSubLayer(int32_t Index, ISurveySubLayer* SubLayer, VARIANT_BOOL ShowInComposite) {
  // The count itself is allowed and appends: with three sublayers 0 to 3 are good here, but 0 to 2
  // in GetSubLayer.
  if (Index < 0 || static_cast<std::size_t>(Index) > subLayers_.size()) return E_INVALIDARG;
  return Insert(static_cast<std::size_t>(Index), SubLayer, ShowInComposite);
}

HRESULT SurveyLayer::DeleteSubLayer(ISurveySubLayer* SubLayer) {
  const std::size_t place = Find(SubLayer);
  if (place == subLayers_.size()) return E_INVALIDARG;
  SetParent(SubLayer, nullptr);
  subLayers_.erase(subLayers_.begin() + static_cast<std::ptrdiff_t>(place));
  dirty_ = drawingDirty_ = true;
  return S_OK;
}

HRESULT SurveyLayer::ClearSubLayers() {
  // Before the list is cleared, as the sublayers can't be reached afterwards.
  for (const SubLayer& each : subLayers_) SetParent(each.layer, nullptr);
  subLayers_.clear();
  dirty_ = drawingDirty_ = true;
  return S_OK;
}

template <class Handle>
void SurveyLayer::ForEachShown(Handle handle) const {
  // Walks over a copy, which holds its own references: a handler calls into sublayers, and if that
  // changed subLayers_ a walk over the original would break. A handler returns false to stop.
  const std::vector<SubLayer> layers = subLayers_;
  for (const SubLayer& each : layers) {
    const auto layer = each.layer.As<IHostLayer>();
    if (each.shown && layer && !handle(layer.get())) return;
  }
}

HRESULT SurveyLayer::get_Count(int32_t* Count) {
  // Counts as get_Layer does, not as get_SubLayerCount: of three sublayers with the second hidden
  // there are 2, and get_Layer(1) gives the third.
  int32_t count = 0;
  ForEachShown([&](IHostLayer*) {
    ++count;
    return true;
  });
  return com::Answer(count, Count);
}

HRESULT SurveyLayer::get_Layer(int32_t Index, IHostLayer** Layer) {
  if (!Layer) return E_POINTER;
  Ref<IHostLayer> found;
  ForEachShown([&](IHostLayer* layer) {
    // Counts down over the shown ones: 1 becomes 0 at the first, and the second is taken. An index
    // out of range finds nothing, and null is answered.
    if (Index-- == 0) found = layer;
    return !found;
  });
  return found.CopyTo(Layer);
}

// ---- place

HRESULT SurveyLayer::get_Valid(VARIANT_BOOL* Valid) { return com::Answer(dataset_ != nullptr, Valid); }

HRESULT SurveyLayer::get_SpatialReference(IHostSpatialReference** Reference) {
  const auto place = dataset_.As<IHostSpatialDataset>();
  // The dataset's own reference goes before the map's, which stands in when there is no dataset to
  // ask.
  return place ? place->get_SpatialReference(Reference) : mapReference_.CopyTo(Reference);
}

HRESULT SurveyLayer::putref_SpatialReference(IHostSpatialReference* Reference) {
  mapReference_ = Reference;
  drawingDirty_ = true;
  for (const SubLayer& each : subLayers_) {
    // Hidden sublayers get it too, so they are right when they are shown later.
    if (const auto layer = each.layer.As<IHostLayer>()) layer->putref_SpatialReference(Reference);
  }
  return S_OK;
}

// Extents may come without a reference.
static HRESULT ProjectFrom(IHostSpatialDataset* place, IHostEnvelope* extent,
                           IHostSpatialReference* reference) {
  Ref<IHostSpatialReference> its;
  if (!reference) return S_OK;
  extent->get_SpatialReference(its.Out());
  // Project has to know what the coordinates refer to, so the extent first takes the reference of
  // the place it came from.
  if (!its && SUCCEEDED(place->get_SpatialReference(its.Out()))) extent->put_SpatialReference(its);
  return extent->Project(reference);
}

// Around the shown surveys; the dataset's, so that there is something to zoom to, when there are none.
HRESULT SurveyLayer::get_Extent(IHostEnvelope** Extent) {
  if (!Extent) return E_POINTER;
  *Extent = nullptr;
  const auto whole = dataset_.As<IHostSpatialDataset>();
  if (!whole) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    Ref<IEnumSurvey> surveys;
    Ref<IHostSpatialReference> reference = mapReference_;
    Ref<IHostEnvelope> all, extent;
    bool any = false;
    if (!reference) get_SpatialReference(reference.Out());
    RETURN_IF_FAILED(showAllSurveys_ ? dataset_->SearchSurveys(nullptr, surveys.Out())
                                     : get_Surveys(surveys.Out()));
    for (Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;) {
      const auto place = survey.As<IHostSpatialDataset>();
      // Set before the extent is asked for: a survey without one still counts as shown.
      any = true;
      if (!place || FAILED(place->get_Extent(extent.Out())) || !extent) continue;
      // Surveys may differ in their references, and a union makes sense in a common one only.
      RETURN_IF_FAILED(ProjectFrom(place, extent, reference));
      if (all) RETURN_IF_FAILED(all->Union(extent));
      // After the union, so that the first extent starts the sum and isn't joined with itself.
      if (!all) all = extent;
    }
    VARIANT_BOOL empty = VARIANT_TRUE;
    if (all) all->get_IsEmpty(&empty);
    // The dataset stands in if no survey was met, or if all are shown and their union is empty. A
    // list of surveys without extents keeps its empty result.
    if (!any || (showAllSurveys_ && empty)) {
      RETURN_IF_FAILED(whole->get_Extent(all.Out()));
      if (all) RETURN_IF_FAILED(ProjectFrom(whole, all, reference));
    }
    return all.CopyTo(Extent);
  });
}

HRESULT SurveyLayer::get_AreaOfInterest(IHostEnvelope** Area) {
  // Without an area of its own the layer answers its extent as it is now.
  if (!area_) return get_Extent(Area);
  if (!Area) return E_POINTER;
  Ref<IHostClone> copy;
  RETURN_IF_FAILED(area_.As<IHostClone>()->Clone(copy.Out()));
  return copy.As<IHostEnvelope>().CopyTo(Area);
}

HRESULT SurveyLayer::put_AreaOfInterest(IUnknown* Area) {
  Ref<IHostClone> copy;
  const auto given = com::Query<IHostClone>(Area);
  // Null clears the area. Something that can't be cloned or is no envelope fails before area_ is
  // touched.
  if (Area && (!given || FAILED(given->Clone(copy.Out())) || !copy.As<IHostEnvelope>())) return E_FAIL;
  area_ = copy.As<IHostEnvelope>();
  return S_OK;
}

// ---- drawing and what lies at a place

static bool IsShownAt(IHostLayer* layer, double scale) {
  // A layer that doesn't answer counts as invisible.
  VARIANT_BOOL visible = VARIANT_FALSE;
  double minimum = 0, maximum = 0;
  layer->get_Visible(&visible);
  layer->get_MinimumScale(&minimum);
  layer->get_MaximumScale(&maximum);
  return visible && map::IsInScaleRange(scale, minimum, maximum);
}

HRESULT SurveyLayer::get_SupportedDrawPhases(int32_t* Phases) {
  int32_t all = 0;
  ForEachShown([&](IHostLayer* layer) {
    int32_t phases = 0;
    // Joined bit by bit: sublayers with 1 and 4 give 5.
    if (SUCCEEDED(layer->get_SupportedDrawPhases(&phases))) all |= phases;
    return true;
  });
  return com::Answer(all, Phases);
}

HRESULT SurveyLayer::Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) {
  if (!Display) return E_INVALIDARG;
  if (!settings_.visible || subLayers_.empty()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostDisplayTransformation> transformation;
    double scale = 0;
    RETURN_IF_FAILED(Display->get_DisplayTransformation(transformation.Out()));
    transformation->get_MapScale(&scale);
    // Gathered first, because ForEachShown runs forward and drawing runs backward.
    std::vector<Ref<IHostLayer>> layers;
    ForEachShown([&](IHostLayer* layer) {
      layers.emplace_back(layer);
      return true;
    });
    // From the last to the first, so the first sublayer ends up on top. The test comes before the
    // decrement takes effect: a size of 3 visits 2, 1, 0, and a size of 0 visits nothing.
    for (std::size_t i = layers.size(); i-- > 0;) {
      if (!IsShownAt(layers[i], scale)) continue;
      if (filter_) Display->putref_Filter(filter_);
      const HRESULT result = layers[i]->Draw(Phase, Display, TrackCancel);
      // Taken off before the result is looked at, or a failed sublayer would leave the filter on
      // the display for whatever is drawn next.
      if (filter_) Display->putref_Filter(nullptr);
      RETURN_IF_FAILED(result);
      if (!GoesOn(TrackCancel)) break;
    }
    drawingDirty_ = false;
    return S_OK;
  });
}

HRESULT SurveyLayer::get_TipText(double X, double Y, double Tolerance, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  if (!settings_.showTips || !settings_.visible) return S_OK;
  ForEachShown([&](IHostLayer* layer) {
    layer->get_TipText(X, Y, Tolerance, Text);
    // Runs forward, from the top sublayer down, and ends at the first that has a text.
    return !*Text;
  });
  return S_OK;
}

HRESULT SurveyLayer::Identify(IHostGeometry* Geometry, IHostCancelTracker* TrackCancel,
                              IHostArray** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  Ref<IHostArray> all;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &all));
  // Handed out while still empty; what is added below lands in the same array. An invisible layer
  // thus answers an empty array, not null.
  RETURN_IF_FAILED(all.CopyTo(Objects));
  if (!settings_.visible) return S_FALSE;
  ForEachShown([&](IHostLayer* layer) {
    const auto identify = com::Query<IHostLayerIdentify2>(layer);
    Ref<IHostArray> found;
    int32_t count = 0;
    // There is no display to ask for a scale here, so identifyScale_ takes its place.
    if (!identify || !IsShownAt(layer, identifyScale_)) return true;
    // A sublayer that fails leaves the count at 0 and the search goes on with the next.
    if (SUCCEEDED(identify->Identify(Geometry, TrackCancel, found.Out())) && found) found->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IUnknown> object;
      if (SUCCEEDED(found->get_Element(i, object.Out()))) all->Add(object);
    }
    // Asked after each searched sublayer. When the user stops, what was found so far is kept and
    // the answer is still S_OK.
    return GoesOn(TrackCancel);
  });
  return S_OK;
}

}  // namespace layerhost
