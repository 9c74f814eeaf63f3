// Rubber bands of lines, circles and angles, with a text beside them.
#pragma once

#include <array>

#include "com/object.h"
#include "com/text.h"
#include "common/map/map_figure.h"
#include "idl/rubberband.h"
#include "rubberband/find_display.h"
#include "rubberband/view_lines.h"

namespace rubberband {

// What they share. Getters hand out the feedback's own symbols: changes show.
struct BandSymbols {
  com::Ref<IHostSymbol> line, text;
  // Makes both symbols; the style is for the line alone.
  HRESULT Create(HostLineStyle style);
};

// A line through places on the map.
class MapLine {
 public:
  // Doesn't touch the screen. Erase the line before this call, because Erase draws from the places
  // held now.
  void Put(std::vector<Place> places) { places_ = std::move(places); }
  bool empty() const { return places_.size() < 2; }
  void Draw(IHostScreenDisplay* display, IHostSymbol* symbol);
  void Erase(IHostScreenDisplay* display, IHostSymbol* symbol);

 private:
  void DrawOn(IHostDisplay* display) const;
  std::vector<Place> places_;
  // Neither this class nor Band keeps a flag for being drawn; that is left to the figure.
  common::MapFigure figure_;
};

// A text at a point, with a figure of its own, so that it can be replaced while the line beside it
// stays.
class MapText {
 public:
  // Without a position beside the pointer.
  void Put(IUnknown* application, BSTR text, IHostPoint* position);
  // Draw skips an empty text. Erase has to come before this, since it needs the old text; place_
  // stays.
  void Clear() { text_ = com::String(); }
  void Draw(IHostScreenDisplay* display, IHostSymbol* symbol);
  void Erase(IHostScreenDisplay* display, IHostSymbol* symbol);

 private:
  // Needs place_, which Draw checks before it comes here.
  void DrawOn(IHostDisplay* display) const { display->DrawText(place_.As<IHostGeometry>(), text_.get()); }
  com::String text_;
  com::Ref<IHostPoint> place_;
  common::MapFigure figure_;
};

std::optional<Place> PlaceOf(IHostPoint* point);
std::optional<std::pair<Place, Place>> EndsOf(IHostSegment* segment);
View ViewOf(IHostScreenDisplay* display);

template <class Self, class I, class Phase, HostLineStyle style>
class Band : public com::Object<Self, I> {
 public:
  HRESULT FinalConstruct() { return symbols_.Create(style); }
  HRESULT Init(IUnknown* Application) override {
    RETURN_IF_FAILED(FindDisplay(Application, &display_));
    // Set only once a display was asked for successfully; MapText uses it to find the pointer when
    // a text comes without a position.
    application_ = Application;
    return S_OK;
  }
  HRESULT SetFeedbackText(BSTR Text, IHostPoint* Position) override {
    // The old text has to go while text_ still holds it; after Put it could no longer be drawn
    // over.
    text_.Erase(display_, symbols_.text);
    text_.Put(application_, Text, Position);
    text_.Draw(display_, symbols_.text);
    return S_OK;
  }
  HRESULT NextFeedbackPhase(Phase* Next) override {
    // A null Next leaves the phase unchanged and still succeeds.
    if (!Next) return S_OK;
    if (phase_ == 2) this->ResetFeedback();
    phase_ = phase_ == 1 ? 2 : 1;
    *Next = static_cast<Phase>(phase_);
    return S_OK;
  }
  // The symbol in use now: for a straight line it is another one after a change between finite and
  // infinite.
  HRESULT get_LineSymbol(IHostSymbol** LineSymbol) override { return symbols_.line.CopyTo(LineSymbol); }
  HRESULT get_TextSymbol(IHostSymbol** TextSymbol) override { return symbols_.text.CopyTo(TextSymbol); }

 protected:
  void Draw(MapLine* line) { line->Draw(display_, symbols_.line); }
  // Takes symbols_.line as it is at the call, so the symbol may be swapped only between Erase and
  // Draw.
  void Erase(MapLine* line) { line->Erase(display_, symbols_.line); }

  com::Ref<IUnknown> application_;
  com::Ref<IHostScreenDisplay> display_;
  BandSymbols symbols_;
  MapText text_;
  // Either 1 or 2, as it is cast to Phase and, less 1, picks the side of an angle.
  int phase_ = 1;
};

class StraightLineFeedback final
    : public Band<StraightLineFeedback, IStraightLineFeedback, voskSurveyLineFeedbackPhase, hostLineDash> {
 public:
  HRESULT FinalConstruct();
  HRESULT DrawFeedback() override;
  HRESULT EraseFeedback() override;
  HRESULT ResetFeedback() override;
  HRESULT SetFeedbackByPoints(VARIANT_BOOL InfiniteLine, IHostPoint* Point, VARIANT_BOOL StartPoint,
                              VARIANT_BOOL MouseMove) override;
  HRESULT SetFeedbackBySegment(VARIANT_BOOL InfiniteLine, IHostSegment* Segment) override;
  HRESULT get_Distance(double* Distance) override;
  HRESULT get_Direction(double* Direction) override;

 private:
  void Show(VARIANT_BOOL infinite);
  // As given, not stretched across the view, so that distance and direction come from the true
  // points.
  std::optional<Place> start_, end_;
  bool infinite_ = false;
  com::Ref<IHostSymbol> otherSymbol_;  // of infinite lines while this one is finite, and the other way round
  // Holds the stretched ends while infinite_ is set, else start_ and end_.
  MapLine line_;
};

class CircleFeedback final
    : public Band<CircleFeedback, ICircleFeedback, voskSurveyCircleFeedbackPhase, hostLineDot> {
 public:
  HRESULT DrawFeedback() override;
  HRESULT EraseFeedback() override;
  HRESULT ResetFeedback() override;
  HRESULT SetFeedbackByPoint(IHostPoint* Point) override;
  HRESULT get_Radius(double* Radius) override;

 private:
  Place centre_;
  double radius_ = 0;
  MapLine circle_;
};

// Each line goes across the view.
class AngleFeedback final
    : public Band<AngleFeedback, IAngleFeedback, voskSurveyAngleFeedbackPhase, hostLineDash> {
 public:
  HRESULT DrawFeedback() override;
  HRESULT EraseFeedback() override;
  HRESULT ResetFeedback() override;
  // Points are accepted but change nothing; sides come from segments only.
  HRESULT SetFeedbackByPoints(IHostPoint*, VARIANT_BOOL, VARIANT_BOOL) override { return S_OK; }
  HRESULT SetFeedbackBySegment(IHostSegment* Segment) override;
  HRESULT get_Angle(double* Angle) override;

 private:
  struct Side {
    // Empty until a segment with two different ends is given.
    std::optional<double> direction;
    MapLine line;
  };
  Side& current() { return sides_[phase_ - 1]; }
  std::array<Side, 2> sides_;
};

}  // namespace rubberband
