/*
 * Draws geometries and texts through a stack of passes, of which the innermost takes the calls.
 * StartDrawing or StartArea opens a pass on a window, a cache or a given context; FinishDrawing
 * ends its symbol and filters and restores the context. Draw brings a geometry into the map's
 * reference and hands it to the pass's painter or to a symbol that draws itself. How far drawings
 * reach beyond their objects is gathered on the way, and StartArea widens its extent by it.
 */
#include "map/display/display.h"

#include <algorithm>
#include <cmath>

namespace map {

using geometry::Box;

namespace {

constexpr int kFarthestReach = 4096;  // pixels

}  // namespace

HRESULT Display::FinalConstruct() { return com::Create(&transformation_); }

void Display::FinalRelease() {
  while (!passes_.empty()) FinishDrawing();
  for (const Cache& cache : caches_) {
    ui::DeleteDC(cache.dc);
    ui::DeleteObject(cache.picture);
  }
}

HRESULT Display::get_DisplayTransformation(IHostDisplayTransformation** Transformation) {
  return transformation_.CopyTo(Transformation);
}

// ---- passes

HRESULT Display::Open(std::unique_ptr<Pass> pass) {
  // The level lets FinishDrawing undo what the pass changed in the context. A pass without a
  // context is opened too, so that starts and finishes stay paired; Draw then does nothing.
  if (pass->dc) pass->level = ui::SaveDC(pass->dc);
  passes_.push_back(std::move(pass));
  if (const com::Ref<IHostSymbol> symbol = std::exchange(symbolBefore_, nullptr)) return SetSymbol(symbol);
  return S_OK;
}

HRESULT Display::StartDrawing(uint32_t hDC, int16_t Cache) {
  return com::Guard([&]() -> HRESULT {
    auto pass = std::make_unique<Pass>();
    pass->dc = hDC;
    if (Cache >= 0) {
      const struct Cache* cache = FitCache(Cache);
      if (!cache) return E_INVALIDARG;
      if (!hDC) pass->dc = cache->dc;
      pass->ownPicture = pass->dc == cache->dc;
    } else if (!hDC && ui::IsWindow(window_)) {  // a closed window isn't drawn on
      pass->dc = ui::GetDC(window_);
      pass->ofWindow = true;
    }
    return Open(std::move(pass));
  });
}

HRESULT Display::StartArea(ui::HDC picture, const ui::Rect& area) {
  return com::Guard([&]() -> HRESULT {
    auto pass = std::make_unique<Pass>();
    pass->dc = picture;
    pass->ownPicture = true;
    // Objects outside the area may reach into it: with a reach of 64, an area from 100 to 200 asks
    // for what lies between 36 and 264.
    pass->extent = transformation_->View().ToMap(area.Inflate(Reach(), Reach()));
    RETURN_IF_FAILED(Open(std::move(pass)));
    // After Open, which has saved the context, so the clip ends with the pass and doesn't stay on
    // the caller's picture.
    ui::IntersectClipRect(picture, area);
    return S_OK;
  });
}

HRESULT Display::FinishDrawing() {
  if (passes_.empty()) return E_UNEXPECTED;
  return com::Guard([&] {
    // Off the stack, yet alive to the end: the symbol and then the filters, latest first, must be
    // done with the context before it is restored and released.
    const std::unique_ptr<Pass> pass = std::move(passes_.back());
    passes_.pop_back();
    ReleaseSymbol(*pass);
    while (!pass->filters.empty()) {
      pass->filters.back()->Finish();
      pass->filters.pop_back();
    }
    // In steps, so that ever longer labels don't draw the map anew each time.
    constexpr int kStep = 64;
    // Rounded up to whole steps, 70 becomes 128. The lower bound is the reach so far, so it never
    // shrinks.
    const int reach = pass->painter.Reach() + pass->beside;
    reach_ = std::clamp((reach + kStep - 1) / kStep * kStep, reach_, kFarthestReach);
    if (pass->dc) ui::RestoreDC(pass->dc, pass->level);
    if (pass->ofWindow) ui::ReleaseDC(pass->dc);
  });
}

HRESULT Display::DrawnWithin(double Distance) {
  constexpr double kSpare = 1.25;  // so that ever larger ones don't draw the map anew each time
  if (passes_.empty()) return E_UNEXPECTED;
  const double metres = Distance * transformation_->View().MetresPerUnit();
  // Kept in metres with a quarter to spare: 100 becomes 125, and distances up to 125 then change
  // nothing. Infinite and NaN ones are passed over.
  if (std::isfinite(metres) && metres > distance_) distance_ = metres * kSpare;
  return S_OK;
}

HRESULT Display::DrawnBeside(double Distance) {
  if (passes_.empty()) return E_UNEXPECTED;
  const ViewTransform& view = transformation_->View();
  const double pixels = view.IsReady() ? std::ceil(Distance / view.Step()) : 0;
  int& beside = passes_.back()->beside;
  // Limited before the cast, which is undefined for doubles beyond an int.
  if (pixels > beside) beside = static_cast<int>(std::min<double>(pixels, kFarthestReach));
  return S_OK;
}

// The part in metres becomes pixels at the present scale: 125 metres at 2 metres a pixel are 63,
// which with 64 from symbols makes 127.
int Display::Reach() const {
  const ViewTransform& view = transformation_->View();
  const double pixels = view.IsReady() ? distance_ / (view.Step() * view.MetresPerUnit()) : 0;
  return static_cast<int>(std::min<double>(reach_ + std::ceil(pixels), kFarthestReach));
}

HRESULT Display::putref_Filter(IHostDisplayFilter* Filter) {
  if (passes_.empty()) return E_UNEXPECTED;
  return com::Guard([&] {
    Pass& pass = *passes_.back();
    if (!Filter) {
      if (pass.filters.empty()) return;
      pass.filters.back()->Finish();
      pass.filters.pop_back();
      return;
    }
    int16_t opacity = 255;
    if (const auto filter = com::Query<IHostTransparencyFilter>(Filter)) filter->get_Opacity(&opacity);
    // A filter of another kind is stacked as well, with opacity 255, so that the null that ends it
    // doesn't end an outer one.
    pass.filters.push_back(std::make_unique<Blending>(pass.dc, opacity));
  });
}

HRESULT Display::get_hDC(uint32_t* hDC) { return Put(passes_.empty() ? 0 : passes_.back()->dc, hDC); }

HRESULT Display::get_DrawingExtent(IHostEnvelope** Extent) {
  return com::Guard([&] {
    com::Ref<IHostSpatialReference> reference;
    transformation_->get_SpatialReference(reference.Out());
    const bool part = !passes_.empty() && !passes_.back()->extent.IsEmpty();
    const Box box = part ? passes_.back()->extent : transformation_->View().VisibleBox();
    return geometry::NewEnvelope(box, reference).CopyTo(Extent);
  });
}

// ---- drawing

void Display::ReleaseSymbol(Pass& pass) {
  if (std::exchange(pass.symbolIsSetUp, false)) pass.symbol->ResetDC();
  pass.symbol.Reset();
  pass.style.Reset();
  pass.prepared = false;
}

HRESULT Display::SetSymbol(IHostSymbol* Symbol) {
  if (passes_.empty()) {
    symbolBefore_ = Symbol;
    return S_OK;
  }
  Pass& pass = *passes_.back();
  if (pass.symbol.get() == Symbol) return S_OK;
  const com::Ref<IHostSymbol> symbol = Symbol;
  ReleaseSymbol(pass);
  pass.symbol = symbol;
  pass.style = symbol.As<ISymbolStyle>();
  return S_OK;
}

HRESULT Display::Draw(IHostGeometry* geometry, const BSTR* text) {
  if (!geometry) return E_POINTER;
  if (passes_.empty()) return E_UNEXPECTED;
  Pass& pass = *passes_.back();
  if (!pass.dc || !pass.symbol || !transformation_->View().IsReady()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    const geometry::GeometryState* state = geometry::StateOf(geometry);
    if (!state) return E_INVALIDARG;
    if (state->shape.IsEmpty()) return S_OK;
    IHostSpatialReference* reference = state->reference;
    // Compared once for a run of geometries with the same reference object. The pass holds that
    // object, so its address can't come back as another one's. At first it is null and counts as
    // the same, as IsSameReference would say.
    if (reference != pass.checkedReference) {
      com::Ref<IHostSpatialReference> own;
      transformation_->get_SpatialReference(own.Out());
      pass.sameReference = IsSameReference(reference, own);
      pass.checkedReference = reference;
    }
    if (pass.sameReference) return DrawHere(pass, geometry, *state, text);
    com::Ref<IHostClone> copy;
    RETURN_IF_FAILED(com::Query<IHostClone>(geometry)->Clone(copy.Out()));
    const com::Ref<IHostGeometry> projected = copy.As<IHostGeometry>();
    com::Ref<IHostSpatialReference> own;
    transformation_->get_SpatialReference(own.Out());
    RETURN_IF_FAILED(projected->Project(own));
    return DrawHere(pass, projected, *geometry::StateOf(projected), text);
  });
}

HRESULT Display::DrawHere(Pass& pass, IHostGeometry* geometry, const geometry::GeometryState& state,
                          const BSTR* text) {
  // A symbol without a style draws itself, and texts are left out. It is set up at its first
  // geometry and stays so until ReleaseSymbol.
  if (!pass.style) {
    if (text) return S_OK;
    if (!pass.symbolIsSetUp) {
      RETURN_IF_FAILED(pass.symbol->SetupDC(pass.dc, transformation_));
      pass.symbolIsSetUp = true;
    }
    return pass.symbol->Draw(geometry);
  }
  if (!pass.prepared || pass.symbolChanges != symbolChanges ||
      pass.viewChanges != transformation_->Changes()) {
    pass.painter.Prepare(pass.style->Style(), transformation_->View(), pass.dc, pass.ownPicture);
    pass.symbolChanges = symbolChanges;
    pass.viewChanges = transformation_->Changes();
    pass.prepared = true;
  }
  if (text) {
    pass.painter.DrawText(state.shape, com::View(*text));
  } else {
    pass.painter.Draw(state.shape);
  }
  return S_OK;
}

// ---- caches

Display::Cache* Display::FitCache(int16_t id) {
  // The pointer leads into caches_, so it is good only until AddCache lets the vector grow.
  if (id < 0 || static_cast<std::size_t>(id) >= caches_.size()) return nullptr;
  Cache& cache = caches_[id];
  const ui::Rect frame = transformation_->View().Frame();
  // Right and bottom instead of width and height, since the picture has the frame's own
  // coordinates: a frame from 10 to 810 needs 810 pixels.
  const ui::Size size{std::max(frame.right, 1), std::max(frame.bottom, 1)};
  if (!cache.picture || !(ui::GetBitmapSize(cache.picture) == size)) {
    const ui::HBITMAP picture = ui::CreateBitmap(size, 0xFFFFFF);
    if (!picture) return nullptr;
    // The new picture takes the old one's place in the context before the old one is deleted. What
    // had been drawn doesn't survive a change of size.
    ui::SelectObject(cache.dc, picture);
    ui::DeleteObject(std::exchange(cache.picture, picture));
  }
  return &cache;
}

HRESULT Display::AddCache(int16_t* Cache) {
  if (!Cache) return E_POINTER;
  // Keeps the ids within int16_t. The picture itself is made by FitCache at first use.
  if (caches_.size() >= 1000) return E_OUTOFMEMORY;
  return com::Guard([&] {
    caches_.push_back({.dc = ui::CreateCompatibleDC()});
    *Cache = static_cast<int16_t>(caches_.size() - 1);
  });
}

HRESULT Display::get_CacheDC(int16_t Cache, uint32_t* hDC) {
  if (!hDC) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const struct Cache* cache = FitCache(Cache);
    return cache ? Put(cache->dc, hDC) : E_INVALIDARG;
  });
}

HRESULT Display::DrawCache(uint32_t hDC, int16_t Cache, const HostDeviceRect* DeviceRect,
                           const HostDeviceRect* CacheRect) {
  return com::Guard([&]() -> HRESULT {
    const struct Cache* cache = FitCache(Cache);
    if (!cache) return E_INVALIDARG;
    const ui::Rect from =
        CacheRect ? RectOf(*CacheRect) : ui::Rect::At({}, ui::GetBitmapSize(cache->picture));
    const ui::Rect to = DeviceRect ? RectOf(*DeviceRect) : from;
    // The whole cache in its own place counts as a new picture, from which feedbacks learn that
    // their figures are wiped.
    if (!DeviceRect && !CacheRect) PictureShown();
    if (to.GetSize() == from.GetSize()) {
      ui::BitBlt(hDC, to.left, to.top, to.Width(), to.Height(), cache->dc, from.left, from.top);
      return S_OK;
    }
    ui::StretchBlt(hDC, to, cache->dc, from);
    return S_OK;
  });
}

HRESULT Display::Invalidate(IHostEnvelope* Extent, int32_t Cache) {
  return com::Guard([&] {
    if (redraw_) {
      redraw_(Extent);
    } else {
      ui::InvalidateRect(window_);
    }
  });
}

}  // namespace map
