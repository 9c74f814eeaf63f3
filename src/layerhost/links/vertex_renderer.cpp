/*
 * Draws vertex markers and link lines with symbols that live in three legend groups, one for each
 * symbol type. A group is made with its default look when something first asks for it, so the
 * legend, the symbol properties and drawing all go through get_LegendGroup. Init must hand over
 * the link cache before Draw is called; Draw then takes each feature from the cursor and lets
 * DrawLinks fetch its links from that cache. Save and Load keep the legend groups and the legend
 * flag, but not the show flags, the scale limit or the cache.
 */
#include "layerhost/links/vertex_renderer.h"

#include "com/answer.h"
#include "com/module.h"
#include "com/persist.h"
#include "common/renderers/legends.h"
#include "common/stream_items.h"
#include "common/values/values.h"
#include "idl/host_drawing_reach.h"
#include "layerhost/layers/map_layer.h"

namespace layerhost {

using com::Ref;

// The scale is the number below the line: with a limit of 10000, links show at 1:5000 and at
// 1:10000 but not at 1:25000. A limit that is missing, zero or can't be read as a number hides
// nothing.
bool IsWithinScale(const VARIANT& minimumScale, IHostDisplay* display) {
  Ref<IHostDisplayTransformation> view;
  double limit = 0, scale = 0;
  if (common::IsMissing(minimumScale) || FAILED(common::ToDouble(minimumScale, &limit)) || limit == 0)
    return true;
  // Without a display or its transformation the scale stays 0, which is within any positive limit.
  if (display && SUCCEEDED(display->get_DisplayTransformation(view.Out())) && view)
    view->get_MapScale(&scale);
  return scale <= limit;
}

namespace {

// Red diamond: apart; green circle: on the point.
HRESULT NewMarker(uint32_t colour, HostMarkerStyle style, double size, Ref<IHostLegendGroup>* group) {
  RETURN_IF_FAILED(common::NewLegendGroup({{common::SymbolKind::kMarker, colour, {}}}, group));
  Ref<IHostSymbol> symbol;
  // The symbol is changed in place and not put back, so this relies on the group handing out its
  // own object. NewLine does the same.
  RETURN_IF_FAILED(common::GetOfLegend(*group, &IHostLegendClass::get_Symbol, symbol.Out()));
  const auto marker = symbol.As<IHostSimpleMarkerSymbol>();
  if (!marker) return E_UNEXPECTED;
  RETURN_IF_FAILED(marker->put_Style(style));
  RETURN_IF_FAILED(marker->put_Size(size));
  return marker->put_HasOutline(VARIANT_TRUE);
}

HRESULT NewLine(Ref<IHostLegendGroup>* group) {
  Ref<IHostRgbColor> blue;
  Ref<IHostSymbol> symbol;
  // The colour 0 is only a placeholder; the symbol gets its real colour below.
  RETURN_IF_FAILED(common::NewLegendGroup({{common::SymbolKind::kLine, 0, {}}}, group));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostRgbColor, &blue));
  RETURN_IF_FAILED(blue->put_Saturation(100));
  RETURN_IF_FAILED(blue->put_Brightness(59));
  RETURN_IF_FAILED(blue->put_Hue(244));
  RETURN_IF_FAILED(common::GetOfLegend(*group, &IHostLegendClass::get_Symbol, symbol.Out()));
  const auto line = symbol.As<IHostLineSymbol>();
  return line ? line->put_Color(blue) : E_UNEXPECTED;
}

}  // namespace

// ---- legend

HRESULT FeatureVertexRenderer::get_LegendGroupCount(int32_t* Count) { return com::Answer(kSymbols, Count); }

// Index counts from 0, while symbol types count from 1.
HRESULT FeatureVertexRenderer::get_LegendGroup(int32_t Index, IHostLegendGroup** Group) {
  if (!Group) return E_POINTER;
  *Group = nullptr;
  if (Index < 0 || Index >= kSymbols) return E_INVALIDARG;
  // The group is kept only once it is complete, so a failure leaves the slot empty and the next
  // call tries again. Making one sets dirty_, though the caller only asked to read.
  if (!groups_[Index]) {
    Ref<IHostLegendGroup> made;
    // Colours have red in the lowest byte, so 0x0000FF is red.
    RETURN_IF_FAILED(Index == 0   ? NewMarker(0x0000FF, hostMarkerDiamond, 10, &made)
                     : Index == 1 ? NewMarker(0x00FF00, hostMarkerCircle, 9, &made)
                                  : NewLine(&made));
    groups_[Index] = made;
    dirty_ = true;
  }
  return groups_[Index].CopyTo(Group);
}

// This group is not among those that get_LegendGroupCount counts, but it is stored after them as
// the fourth.
HRESULT FeatureVertexRenderer::get_LegendItem(IHostLegendGroup** Item) {
  if (!further_) {
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostLegendGroup, &further_));
    dirty_ = true;
  }
  return further_.CopyTo(Item);
}
HRESULT FeatureVertexRenderer::get_LegendFlag(VARIANT_BOOL* Flag) { return com::Answer(legendFlag_, Flag); }
HRESULT FeatureVertexRenderer::put_LegendFlag(VARIANT_BOOL Flag) {
  dirty_ |= legendFlag_ != Flag;
  legendFlag_ = Flag;
  return S_OK;
}

// Type 0 becomes index -1 and type 4 index 3, and get_LegendGroup refuses both, so callers need
// not check the type.
template <class T>
HRESULT FeatureVertexRenderer::PutInLegend(int32_t type, HRESULT (IHostLegendClass::*put)(T), T value) {
  Ref<IHostLegendGroup> group;
  RETURN_IF_FAILED(get_LegendGroup(type - 1, group.Out()));
  dirty_ = true;
  return common::PutInLegend(group, put, value);
}
// Reading may make the group first, and so may set dirty_ as well.
template <class T>
HRESULT FeatureVertexRenderer::GetOfLegend(int32_t type, HRESULT (IHostLegendClass::*get)(T*), T* out) {
  Ref<IHostLegendGroup> group;
  if (!out) return E_POINTER;
  RETURN_IF_FAILED(get_LegendGroup(type - 1, group.Out()));
  return common::GetOfLegend(group, get, out);
}

HRESULT FeatureVertexRenderer::putref_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol* Symbol) {
  if (Type < 1 || Type > kSymbols) return E_INVALIDARG;
  return Symbol ? PutInLegend(Type, &IHostLegendClass::putref_Symbol, Symbol) : E_POINTER;
}
HRESULT FeatureVertexRenderer::get_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol** Symbol) {
  return GetOfLegend(Type, &IHostLegendClass::get_Symbol, Symbol);
}
HRESULT FeatureVertexRenderer::put_Label(voskSurveyFeatureVertexSymbolType Type, BSTR Label) {
  return PutInLegend(Type, &IHostLegendClass::put_Label, Label);
}
HRESULT FeatureVertexRenderer::get_Label(voskSurveyFeatureVertexSymbolType Type, BSTR* Label) {
  return GetOfLegend(Type, &IHostLegendClass::get_Label, Label);
}
HRESULT FeatureVertexRenderer::put_Description(voskSurveyFeatureVertexSymbolType Type, BSTR Description) {
  return PutInLegend(Type, &IHostLegendClass::put_Description, Description);
}
HRESULT FeatureVertexRenderer::get_Description(voskSurveyFeatureVertexSymbolType Type, BSTR* Description) {
  return GetOfLegend(Type, &IHostLegendClass::get_Description, Description);
}

// ---- settings

HRESULT FeatureVertexRenderer::get_ShowVertexState(VARIANT_BOOL* Show) {
  return Show ? com::Answer(showVertices_, Show) : E_INVALIDARG;
}
HRESULT FeatureVertexRenderer::get_ShowLinkLine(VARIANT_BOOL* Show) {
  return Show ? com::Answer(showLines_, Show) : E_INVALIDARG;
}
// The value is converted before the old one is replaced, so a bad value changes nothing. Text such
// as "5000" becomes the number 5000, and empty stays empty, which means no limit. dirty_ is left
// alone since Save doesn't write the scale.
HRESULT FeatureVertexRenderer::put_MinScale(VARIANT MinScale) {
  com::Variant scale;
  if (MinScale.vt != VT_EMPTY && FAILED(com::ChangeType(&scale, &MinScale, VT_I4))) return E_INVALIDARG;
  minimumScale_ = std::move(scale);
  return S_OK;
}
HRESULT FeatureVertexRenderer::get_MinScale(VARIANT* MinScale) { return minimumScale_.CopyTo(MinScale); }
// Must come before Draw, which answers E_UNEXPECTED without a cache.
HRESULT FeatureVertexRenderer::Init(IFeatureSurveyLinkCache* Cache) {
  if (!Cache) return E_INVALIDARG;
  cache_ = Cache;
  return S_OK;
}

// ---- drawing

HRESULT FeatureVertexRenderer::CanRender(IHostFeatureClass* Class, IHostDisplay*, VARIANT_BOOL* CanRender) {
  int32_t type = hostGeometryNull;
  if (!CanRender) return E_POINTER;
  *CanRender = VARIANT_FALSE;
  // The out value is already false here, so a caller that takes S_FALSE for success still reads a
  // valid answer.
  if (!Class) return S_FALSE;
  if (SUCCEEDED(Class->get_ShapeType(&type)) && type != hostGeometryNull) *CanRender = VARIANT_TRUE;
  return S_OK;
}

// The links know their places; features are only counted off.
HRESULT FeatureVertexRenderer::PrepareFilter(IHostFeatureClass* Class, IHostQueryFilter* Filter) {
  com::String field;
  if (!Class || !Filter) return E_POINTER;
  Class->get_OIDFieldName(field.Out());
  // Draw needs the ID to look a feature up in the exclusion set.
  Filter->AddField(field.get());
  return S_OK;
}

HRESULT FeatureVertexRenderer::get_SymbolByFeature(IHostFeature* Feature, IHostSymbol** Symbol) {
  return Feature ? get_Symbol(voskSurveyLinkedFeatureVertexSymbol, Symbol) : E_POINTER;
}
HRESULT FeatureVertexRenderer::get_RenderPhase(HostDrawPhase Phase, VARIANT_BOOL* Renders) {
  return com::Answer(Phase == hostDrawGeography, Renders);
}
HRESULT FeatureVertexRenderer::putref_ExclusionSet(IUnknown* Set) {
  excluded_ = com::Query<IHostFeatureIDSet>(Set);
  return S_OK;
}

// Draws what it can: a link whose line can't be had is passed over, and a feature without links is
// no error.
HRESULT FeatureVertexRenderer::DrawLinks(IHostFeature* feature, IHostDisplay* display,
                                         const Ref<IHostSymbol> (&symbols)[kSymbols]) {
  Ref<IEnumLinkInfo> links;
  // Optional: a display without this interface is drawn on all the same, just without being told
  // the line lengths.
  const auto reach = com::Query<IHostDrawingReach>(display);
  cache_->GetLinksByFeature(feature, links.Out());
  for (Ref<ILinkInfo> link; links && links->Next(link.Out()) == S_OK && link;) {
    Ref<IHostPolyline> line;
    Ref<IHostPoint> vertex;
    VARIANT_BOOL visible = VARIANT_FALSE;
    // If the state can't be read it stays unknown, and the link is skipped below.
    auto state = voskSurveyVertexStateUnknown;
    if (FAILED(link->get_LinkLine(line.Out())) || !line) continue;
    link->get_VertexState(&state);
    link->get_IsVisible(&visible);
    // symbols[state - 1] is right only for these two states, whose numbers have to agree with the
    // symbol types of linked and snapped vertices.
    if (state != voskSurveyLinkedVertex && state != voskSurveySnappedVertex) continue;
    // A snapped vertex lies on its point, so there is no line to show. The visible flag governs
    // the line alone; the marker is drawn without it.
    if (showLines_ && visible && state == voskSurveyLinkedVertex) {
      double length = 0;
      display->SetSymbol(symbols[voskSurveyLinkLineSymbol - 1]);
      display->DrawPolyline(line);
      line->get_Length(&length);
      if (reach) reach->DrawnWithin(length);
    }
    // The line starts at the vertex. The marker comes after the line so that it lies on top of it.
    if (showVertices_ && SUCCEEDED(line->get_FromPoint(vertex.Out()))) {
      display->SetSymbol(symbols[state - 1]);
      display->DrawPoint(vertex);
    }
  }
  return S_OK;
}

HRESULT FeatureVertexRenderer::Draw(IHostFeatureCursor* Cursor, HostDrawPhase Phase, IHostDisplay* Display,
                                    IHostCancelTracker* TrackCancel) {
  if (!Cursor || !Display || !TrackCancel) return E_INVALIDARG;
  if (!cache_) return E_UNEXPECTED;
  if (Phase != hostDrawGeography) return E_FAIL;
  // Nothing to show is a success, and the cursor is left unread.
  if ((!showVertices_ && !showLines_) || !IsWithinScale(minimumScale_, Display)) return S_OK;
  Ref<IHostSymbol> symbols[kSymbols];
  // Fetched once for the whole pass. A symbol that can't be had ends the call before anything is
  // drawn.
  for (int i = 0; i < kSymbols; ++i) {
    RETURN_IF_FAILED(get_Symbol(static_cast<voskSurveyFeatureVertexSymbolType>(i + 1), symbols[i].Out()));
  }
  for (Ref<IHostFeature> feature; Cursor->NextFeature(feature.Out()) == S_OK && feature;) {
    VARIANT_BOOL excluded = VARIANT_FALSE;
    int32_t id = -1;
    // A feature whose ID can't be read counts as not excluded and is drawn.
    if (excluded_ && SUCCEEDED(feature->get_OID(&id))) excluded_->Contains(id, &excluded);
    if (!excluded) DrawLinks(feature, Display, symbols);
    // Asked after each feature; a cancelled pass still answers S_OK, with the features so far
    // drawn.
    if (!GoesOn(TrackCancel)) break;
  }
  return S_OK;
}

// ---- storage

HRESULT FeatureVertexRenderer::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_FeatureVertexRenderer, clsid);
}

// Groups are written as they stand, and those not yet needed are not made for it. Load and
// GetSizeMax must follow any change to this layout.
HRESULT FeatureVertexRenderer::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, int16_t{1}));
  for (const Ref<IHostLegendGroup>& group : {groups_[0], groups_[1], groups_[2], further_})
    RETURN_IF_FAILED(com::WriteObject(stream, group, clearDirty));
  RETURN_IF_FAILED(com::WriteValue(stream, legendFlag_));
  // Cleared only after the last write, so a failed save leaves the object dirty.
  if (clearDirty) dirty_ = false;
  return S_OK;
}

HRESULT FeatureVertexRenderer::Load(IStream* stream) {
  int16_t version = 0;
  // The three symbol groups and then the further one, at index 3. All is read into locals first,
  // so a failure halfway leaves the renderer as it was.
  Ref<IHostLegendGroup> read[kSymbols + 1];
  VARIANT_BOOL flag = VARIANT_FALSE;
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > 1) return E_FAIL;
  for (Ref<IHostLegendGroup>& group : read) RETURN_IF_FAILED(com::ReadObject(stream, &group));
  RETURN_IF_FAILED(com::ReadValue(stream, &flag));
  std::copy(read, read + kSymbols, groups_);
  further_ = read[kSymbols];
  legendFlag_ = flag;
  dirty_ = false;
  return S_OK;
}

HRESULT FeatureVertexRenderer::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  *size = sizeof(int16_t) + sizeof legendFlag_;
  // Two bytes of version and two of flag make 4, and each group adds its own greatest size.
  for (const Ref<IHostLegendGroup>& group : {groups_[0], groups_[1], groups_[2], further_}) {
    uint64_t own = 0;
    RETURN_IF_FAILED(common::GetObjectStreamSizeMax(group, &own));
    *size += own;
  }
  return S_OK;
}

}  // namespace layerhost
