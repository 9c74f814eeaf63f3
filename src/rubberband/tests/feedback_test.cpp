// Rubber bands on a map window of 200 x 120 pixels, one map unit each.
#include <cmath>
#include <numbers>

#include "com/object.h"
#include "geodb/testing/workspace.h"
#include "idl/host_application.h"
#include "idl/host_map.h"
#include "idl/host_symbols.h"
#include "idl/rubberband.h"
#include "map/map/map_window.h"
#include "rubberband/view_lines.h"
#include "ui/windows/driver.h"

namespace rubberband {
namespace {

using com::Ref;
using com::String;
using geodb::testing::New;
using geodb::testing::NewPoint;

// Plays the map editor: FindDisplay needs no more of it than get_Display.
class Editor final : public com::Object<Editor, IHostMapApplication> {
 public:
  HRESULT get_Display(IHostScreenDisplay** Display) override { return display.CopyTo(Display); }
  Ref<IHostScreenDisplay> display;
};

// Extent and window have the same size, so map coordinates can be compared with pixels directly.
// Tests draw through the feedbacks and compare the screen with the picture taken in before.
struct Feedbacks : ::testing::Test {
  Feedbacks() {
    const auto view = New<IHostMap>(CLSID_HostMap).As<IHostMapView>();
    view->get_ScreenDisplay(editor->display.Out());
    EXPECT_TRUE(window.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 200, 120}}));
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    extent->PutCoords(0, 0, 200, 120);
    EXPECT_EQ(view->put_Extent(extent), S_OK);
    window.SetMap(view);
    // The map has to be painted before the picture is taken, or its own painting would count as a
    // change.
    driver.Idle();
    before = Screen();
  }
  template <class I>
  Ref<I> Start(const CLSID& clsid) {
    const auto feedback = New<I>(clsid);
    // A refused Init must leave the object usable, as the next call shows.
    EXPECT_EQ(feedback->Init(nullptr), E_INVALIDARG);
    EXPECT_EQ(feedback->Init(editor), S_OK);
    return feedback;
  }
  // Copies the corner of the desktop where the window lies, row by row: pixel (50, 60) is at 60 *
  // 200 + 50 = 12050.
  std::vector<uint32_t> Screen() const {
    const ui::Bitmap& desktop = *ui::GetBitmap(ui::DesktopBitmap());
    std::vector<uint32_t> pixels;
    for (int y = 0; y < 120; ++y) pixels.insert(pixels.end(), desktop.Row(y), desktop.Row(y) + 200);
    return pixels;
  }
  // The smallest rectangle around all pixels that differ from before, with right and bottom
  // exclusive. Index 12050 adds {50, 60, 51, 61}; without a difference the rectangle stays empty.
  ui::Rect Changed() const {
    const auto now = Screen();
    ui::Rect changed;
    for (int i = 0; i < 200 * 120; ++i) {
      if (now[i] != before[i]) changed = changed.Union({i % 200, i / 200, i % 200 + 1, i / 200 + 1});
    }
    return changed;
  }
  // Paints the map anew, which wipes the feedbacks drawn over it.
  void Repaint() {
    ui::InvalidateRect(window.hwnd(), nullptr, false);
    driver.Idle();
  }
  void Save(const char* name) { driver.Picture(name, window.hwnd()); }

  ui::Driver driver;
  Ref<Editor> editor = com::Make<Editor>();
  map::MapWindow window{{.tool = [] { return nullptr; }}};
  std::vector<uint32_t> before;
};

Ref<IHostSegment> Segment(double x0, double y0, double x1, double y1) {
  const auto line = New<IHostSegment>(CLSID_HostLineSegment);
  EXPECT_EQ(line->put_FromPoint(NewPoint(x0, y0)), S_OK);
  EXPECT_EQ(line->put_ToPoint(NewPoint(x1, y1)), S_OK);
  return line;
}

TEST_F(Feedbacks, OneMarkerFollowsThePointer) {
  const auto snap = Start<ISnapAgentFeedback>(CLSID_SnapAgentFeedback);
  EXPECT_EQ(snap->SetFeedbackByPoint(nullptr, NewPoint(50, 60)), S_OK);
  // The marker reaches 5 pixels to each side of (50, 60), and the exclusive edges add one.
  EXPECT_EQ(Changed(), (ui::Rect{45, 55, 56, 66}));
  // The mask drops the top byte. Not-xor on white gives the brush's own colour.
  EXPECT_EQ(Screen()[60 * 200 + 50] & 0xFFFFFF, ui::Rgb(0, 128, 255));
  Save("snap_marker");
  snap->SetFeedbackByPoint(nullptr, NewPoint(150, 60));
  // Only the new place differs, so the first marker is gone.
  EXPECT_EQ(Changed(), (ui::Rect{145, 55, 156, 66}));
  Repaint();
  EXPECT_EQ(Screen(), before);
  snap->EraseFeedback();
  EXPECT_EQ(Screen(), before) << "what a repaint wiped isn't drawn by erasing it";
  snap->SetFeedbackByPoint(nullptr, NewPoint(52, 60));
  snap->SetFeedbackByPoint(nullptr, NewPoint(50, 60));  // over the last one
  // The marker is on the screen already, so this call toggles it off. The screen is clean only if
  // the overlapping marker at 52 was erased properly too.
  snap->DrawFeedback();
  EXPECT_EQ(Screen(), before);
}

TEST_F(Feedbacks, LinesFollowAndMeasure) {
  const auto line = Start<IStraightLineFeedback>(CLSID_StraightLineFeedback);
  double value = 0;
  EXPECT_EQ(line->get_Direction(&value), E_FAIL);
  line->SetFeedbackByPoints(VARIANT_FALSE, NewPoint(20, 20), VARIANT_TRUE, VARIANT_FALSE);
  // A start alone makes no line.
  EXPECT_EQ(Screen(), before);
  // Each move has to erase the line of the move before; the end at x = 80 is the one that counts
  // below.
  for (const double x : {30, 50, 80})
    line->SetFeedbackByPoints(VARIANT_FALSE, NewPoint(x, 100), VARIANT_FALSE, VARIANT_TRUE);
  line->SetFeedbackText(String(u"100.000 m").get(), NewPoint(80, 100));
  Save("line_feedback");
  EXPECT_EQ(line->get_Distance(&value), S_OK);
  // The line runs 60 to the right and 80 up.
  EXPECT_DOUBLE_EQ(value, 100);
  EXPECT_EQ(line->get_Direction(&value), S_OK);
  // The x difference comes first, so the angle is measured from north and not from east.
  EXPECT_DOUBLE_EQ(value, std::atan2(60, 80));
  // The line itself is only 60 wide.
  EXPECT_GT(Changed().Width(), 100) << "the text stands beside the line";
  line->ResetFeedback();
  EXPECT_EQ(Screen(), before);
  Ref<IHostSymbol> finite, infinite;
  line->get_LineSymbol(finite.Out());
  // One unit long, but drawn across the whole view: the farthest corner is about 206 away, so the
  // ends lie near x = -186 and x = 226.
  line->SetFeedbackBySegment(VARIANT_TRUE, Segment(20, 20, 21, 20));
  line->get_LineSymbol(infinite.Out());
  EXPECT_FALSE(com::SameObject(finite, infinite)) << "clients give them colours of their own";
  EXPECT_EQ(Changed().left, 0);
  // Leaves room for a gap between dashes at the right edge.
  EXPECT_GE(Changed().right, 195);
  // An infinite line has no distance, though its two points are known.
  EXPECT_EQ(line->get_Distance(&value), E_FAIL);
}

TEST_F(Feedbacks, CirclesAndAngles) {
  const auto circle = Start<ICircleFeedback>(CLSID_CircleFeedback);
  // Still in the first phase, so this is the centre.
  circle->SetFeedbackByPoint(NewPoint(100, 60));
  voskSurveyCircleFeedbackPhase phase;
  EXPECT_EQ(circle->NextFeedbackPhase(&phase), S_OK);
  EXPECT_EQ(phase, voskSurveyCircleFeedbackRadius);
  circle->SetFeedbackByPoint(NewPoint(130, 100));
  double value = 0;
  circle->get_Radius(&value);
  EXPECT_DOUBLE_EQ(value, 50);
  // Twice the radius, with some pixels to spare for the dotted outline.
  EXPECT_NEAR(Changed().Width(), 100, 4);

  const auto angle = Start<IAngleFeedback>(CLSID_AngleFeedback);
  voskSurveyAngleFeedbackPhase line;
  angle->SetFeedbackBySegment(Segment(50, 50, 60, 60));  // north-east
  // One side alone makes no angle.
  EXPECT_EQ(angle->get_Angle(&value), E_FAIL);
  angle->NextFeedbackPhase(&line);
  angle->SetFeedbackBySegment(Segment(50, 50, 60, 50));  // east
  EXPECT_EQ(angle->get_Angle(&value), S_OK);
  // North-east is pi/4 and east pi/2, both from north.
  EXPECT_DOUBLE_EQ(value, std::numbers::pi / 4);
  Save("circle_and_angle");
  // Lines and circle cross each other; under not-xor they can be taken off in any order.
  angle->ResetFeedback();
  circle->ResetFeedback();
  EXPECT_EQ(Screen(), before);
}

TEST(ViewLines, LeaveTheViewOnBothSides) {
  const View view{{0, 0}, {100, 50}};
  // Goes level, upright, slanted and backwards; the last target lies far outside, so a long
  // distance must be scaled as well.
  for (const Place to : {Place{11, 10}, {10, 11}, {9, 9}, {1e3, 10}}) {
    const auto [from, end] = AcrossView({10, 10}, to, view);
    for (const Place place : {from, end})
      EXPECT_TRUE(place.x <= 0 || place.y <= 0 || place.x >= 100 || place.y >= 50);
  }
}

}  // namespace
}  // namespace rubberband
