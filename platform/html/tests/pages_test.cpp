/*
 * Checks the way from HTML to pages: how text is laid out, split into pages, painted and written
 * as PDF, and how odd or hostile HTML is dealt with. Most cases build a `Layout` with
 * `LayOutText`, put pointers to it into a `Content` and let `MakePages` split it. `Reader`
 * collects what is painted, and `Ends` shortens that to the first and last text of each page.
 * Layouts are only pointed to, so they have to outlive the content and pages made from them.
 */
#include "html/pages.h"

#include <gtest/gtest.h>

#include "com/testing/host.h"
#include "html/painters.h"
#include "os/files.h"
#include "os/text.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/picture.h"

namespace html {
namespace {

// The named charset makes the literals count as UTF-8 whatever bytes they hold. Cases about
// encodings or other folders call `LayOut` themselves.
Layout LayOutText(const std::string& text, int width = 700) {
  return LayOut("<meta charset='utf-8'>" + text, com::testing::CaseFolder(), width);
}

// The texts on a page, for those who ask what stands where.
class Reader final : public Painter {
 public:
  // The qualified name is needed, as the `Paint` members hide the free function. Painting happens
  // here, so a `Reader` is complete once constructed.
  explicit Reader(const Page& page) { html::Paint(page, this); }
  void Paint(const Fill&) override { ++fills; }
  void Paint(const Image&) override { ++images; }
  void Paint(const Word& word, const ui::FontSpec&) override {
    texts.push_back(os::ToUtf8(word.text));
    // Only words count here; a fill or an image further down doesn't change it.
    lowest = std::max(lowest, word.place.bottom);
  }
  std::vector<std::string> texts;
  int fills = 0, images = 0, lowest = 0;
};

// Adding a half rounds to the nearest pixel for lengths that aren't negative: at 96 pixels per
// inch, 0.8 inches are 76.8 and become 77.
constexpr int Inches(double inches) { return static_cast<int>(inches * kPixelsPerInch + 0.5); }

// Letter, with half an inch above and 0.8 below.
constexpr Paper kLetter = {{Inches(8.5), Inches(11)}, {Inches(0.5), Inches(0.5), Inches(0.5), Inches(0.8)}};

// Takes up height without any text, so it moves what follows but never shows up in `Ends`.
std::string Block(double inches) {
  return "<div style='height:" + std::to_string(Inches(inches)) + "px'></div>";
}

// A row of heads and 60 others, each a quarter of an inch high.
std::string Table() {
  std::string rows =
      "<table cellspacing=0 cellpadding=0><tr style='height:24px'><th style='height:24px'>Head</th></tr>";
  for (int i = 1; i <= 60; ++i) rows += "<tr><td style='height:24px'>" + std::to_string(i) + "</td></tr>";
  return rows + "</table>";
}

// First and last text of each page.
std::string Ends(const Content& content) {
  std::string ends;
  for (const Page& page : MakePages(content, kLetter)) {
    const Reader reader(page);
    // `front` and `back` need at least one text, so each page of the content must have words on
    // it.
    ends += reader.texts.front() + ".." + reader.texts.back() + " ";
    EXPECT_LE(reader.lowest, kLetter.size.cy - kLetter.margins.bottom);
  }
  return ends;
}

TEST(Pages, KnowTheirTitle) {
  const Layout page =
      LayOutText("<html><head><title>Traverse &amp; Polar</title></head><body>Text</body></html>");
  EXPECT_EQ(page.title, u"Traverse & Polar");
  // A single word shows that the title isn't laid out as part of the body.
  EXPECT_EQ(page.words.size(), 1u);
}

TEST(Pages, KeepRowsWholeAndRepeatTheirHeads) {
  // At 96 pixels per inch a page has 1056 - 48 - 77 = 931 pixels between its margins. Header,
  // remarks and footer take 96, 192 and 67.
  const Layout table = LayOutText(Table()), header = LayOutText(Block(1)), remarks = LayOutText(Block(2)),
               footer = LayOutText(Block(0.7));
  ASSERT_EQ(table.height, 61 * 24);
  Content content = {.data = &table, .header = &header, .remarks = &remarks, .footer = &footer};
  content.headerEverywhere = content.footerEverywhere = content.automaticBreaks = true;
  // The first page has 931 - 96 - 192 - 67 = 576 pixels left, which is 24 rows: the head and 23
  // others. Later pages lack the remarks and have 768, or 32 rows, one of them the repeated head.
  EXPECT_EQ(Ends(content), "Head..23 Head..54 Head..60 ");
  content.automaticBreaks = false;
  // Without automatic breaks the head isn't repeated, so the second page holds 32 rows of data, 24
  // to 55.
  EXPECT_EQ(Ends(content), "Head..23 24..55 56..60 ");
  content.headerEverywhere = content.footerEverywhere = false;
  content.automaticBreaks = true;
  // The first page still carries all parts. The second has the full 931 pixels, enough for the
  // head and the 37 remaining rows, which need 912.
  EXPECT_EQ(Ends(content), "Head..23 Head..60 ");

  const Layout tall = LayOutText(Block(9));
  content.header = &tall;
  EXPECT_FALSE(PartsFit(content, kLetter));
  // The parts would need 864 + 192 + 67 pixels, more than the 931 there are. With the data alone,
  // 38 rows fit: the head and 37 others.
  EXPECT_EQ(Ends(content), "Head..37 Head..60 ") << "only the data is left";
}

TEST(Pages, BreakWhereTheDocumentWantsIt) {
  const Layout layout = LayOutText("<p>one</p><p style='page-break-before:always'>two</p><p>three</p>");
  EXPECT_EQ(Ends({.data = &layout}), "one..one two..three ");
}

TEST(Pages, KeepHeadingsWithTheirTables) {
  const auto pages = [](double above) {
    const Layout layout =
        LayOutText("<p style='margin:0'>x</p>" + Block(above) + "<h2 style='margin:0'>Title</h2>" + Table());
    return Ends({.data = &layout, .automaticBreaks = true});
  };
  // After 8.7 inches, 96 pixels remain for the text, the title, the head and one row. After 8.9
  // inches only 77 remain, so the title has to move on with its table.
  EXPECT_TRUE(pages(8.7).starts_with("x..1 Head..")) << pages(8.7);
  EXPECT_TRUE(pages(8.9).starts_with("x..x Title..")) << pages(8.9);
}

TEST(Pages, KeepHeadsWithTheirFirstRow) {
  // A step of about 10 pixels is less than a row of 24, so some step leaves room for the head but
  // not for the first row. A page ending with "Head" would fail.
  for (double above = 9; above < 9.6; above += 0.1) {
    const Layout layout = LayOutText("<p style='margin:0'>x</p>" + Block(above) + Table());
    const std::string ends = Ends({.data = &layout, .automaticBreaks = true});
    EXPECT_TRUE(ends.starts_with("x..x Head..") || ends.starts_with("x..1 Head..")) << above << ": " << ends;
  }
}

// Not with an empty page for the margin below it.
TEST(Pages, EndWithTheLastWord) {
  // Steps of about two pixels also meet the places where the word still fits but the margin below
  // it doesn't.
  for (double above = 9; above < 9.7; above += 0.02) {
    const Layout layout = LayOutText(Block(above) + "<p>end</p>");
    EXPECT_EQ(Reader(MakePages({.data = &layout}, kLetter).back()).texts.size(), 1u) << above;
  }
}

TEST(Pages, KeepTablesWholeThatAskForIt) {
  int torn = 0;
  const auto pages = [](double above, const std::string& style) {
    const Layout layout = LayOutText("x" + Block(above) + "<h2>Title</h2><table style='" + style +
                                     "'><tr><td>a</td></tr><tr><td>b</td></tr></table>");
    return Ends({.data = &layout, .automaticBreaks = true});
  };
  for (double above = 8; above < 9.5; above += 0.1) {
    // Counts how often the table is split between its rows when nothing forbids it. Were it never
    // split in this range, the check with the style would prove nothing, hence the last
    // expectation.
    torn += pages(above, "") == "x..a b..b ";
    EXPECT_NE(pages(above, "page-break-inside:avoid"), "x..a b..b ");
  }
  EXPECT_GT(torn, 0);
}

TEST(Pages, HoldTheSameWordsAtAnyZoom) {
  std::string text;
  for (int i = 0; i < 3000; ++i) text += "word" + std::to_string(i) + " ";
  const Layout layout = LayOutText("<p>" + text + "</p>", kLetter.Width());
  const std::vector<Page> pages = MakePages({.data = &layout}, kLetter);
  ASSERT_GT(pages.size(), 1u);
  // What is painted lies where it was laid out.
  for (const double zoom : {0.5, 2.0}) {
    const ui::OffScreen screen(
        {static_cast<int>(kLetter.size.cx * zoom), static_cast<int>(kLetter.size.cy * zoom)});
    // Everything that isn't white counts as painted later on, so the whole picture has to start
    // white. At zoom 2 the paper is 1632 by 2112 pixels, well within the 5000.
    ui::Canvas(screen).Fill({0, 0, 5000, 5000}, 0xFFFFFF);
    PaintOnScreen(pages[0], screen, zoom);
    const ui::Bitmap& picture = *ui::GetBitmap(screen.Picture());
    int lowest = 0, rightmost = 0;
    for (int y = 0; y < picture.size.cy; ++y) {
      for (int x = 0; x < picture.size.cx; ++x) {
        // The top byte carries no colour and is left out of the comparison.
        if ((picture.Row(y)[x] & 0xFFFFFF) == 0xFFFFFF) continue;
        lowest = y;
        rightmost = std::max(rightmost, x);
      }
    }
    // Dividing by the zoom leads back to the units of the layout. Some tolerance is needed, since
    // the box of a word can reach lower than its ink.
    EXPECT_NEAR(lowest / zoom, Reader(pages[0]).lowest, 8);
    EXPECT_LE(rightmost / zoom, kLetter.size.cx - kLetter.margins.right + 2);
  }
}

TEST(Pages, BecomePdfFiles) {
  const Layout layout = LayOutText("<p>Zürich Ωμ € ² עברית</p>" + Table());
  const os::Path file = com::testing::CaseFolder() / u"a.pdf";
  const std::vector<Page> pages = MakePages({.data = &layout}, kLetter);
  ASSERT_TRUE(WritePdf(pages, kLetter, file).ok());
  std::string bytes;
  ASSERT_TRUE(os::ReadFile(file, &bytes).ok());
  EXPECT_TRUE(bytes.starts_with("%PDF"));
  std::size_t count = 0;
  // The line break in the pattern keeps "/Type /Pages", the node above the pages, from being
  // counted.
  for (std::size_t at = 0; (at = bytes.find("/Type /Page\n", at)) != bytes.npos; ++at) ++count;
  EXPECT_EQ(count, pages.size());
  EXPECT_EQ(WritePdf(pages, kLetter, com::testing::CaseFolder() / u"missing/a.pdf").code(),
            ERROR_PATH_NOT_FOUND);
}

// ---- what comes from outside

TEST(Cleaning, LeavesNothingThatTakesAges) {
  // A layout that measured each inner table twice per level would need 2^30 rounds for 30 levels.
  // The 40000 open elements try how deep nesting is handled.
  std::string nested, deep;
  for (int i = 0; i < 30; ++i) nested = "<table><tr><td>x</td><td>" + nested + "</td></tr></table>";
  for (int i = 0; i < 20000; ++i) deep += "<div><b>";
  for (const std::string& text :
       {std::string("<table><tr><td colspan=100000000 rowspan=-5>x</table>"), nested, deep + "x"})
    EXPECT_LT(LayOutText(text).height, 5000);
}

TEST(Cleaning, KeepsPicturesBesideTheFileOnly) {
  const os::Path folder = com::testing::CaseFolder() / u"letters";
  ASSERT_TRUE(os::CreateFolder(folder).ok());
  const std::vector<uint8_t> png = ui::EncodePng({{20, 10}, std::vector<uint32_t>(200, 0xFF0000FF)});
  const std::string_view bytes(reinterpret_cast<const char*>(png.data()), png.size());
  ASSERT_TRUE(os::WriteFile(folder / u"my lögo.png", bytes).ok());
  ASSERT_TRUE(os::WriteFile(com::testing::CaseFolder() / u"secret.png", bytes).ok());
  const Layout layout = LayOut(
      "<img src='my%20l%C3%B6go.png'><img src='my lögo.png'><img src='../secret.png' alt='none'>"
      " <script>x</script><img src='http://example.com/a.png' alt='there'>",
      folder, 300);
  // The encoded and the plain spelling of the name both find the picture. The one in the parent
  // folder and the one on the web leave their alternative texts, and nothing of the script is
  // seen.
  ASSERT_EQ(layout.images.size(), 2u);
  EXPECT_EQ(layout.images[1].place.GetSize(), (ui::Size{20, 10}));
  EXPECT_EQ(Reader({{&layout, 0, layout.height, {}}}).texts, (std::vector<std::string>{"none", "there"}));
}

TEST(Cleaning, ReadsTheEncodingThatIsNamed) {
  const auto text = [](const std::string& bytes) {
    // Not `LayOutText`, which would put a charset in front of the bytes.
    const Layout layout = LayOut(bytes, com::testing::CaseFolder(), 300);
    return layout.words.empty() ? u"" : layout.words[0].text;
  };
  // A lone FC byte isn't valid UTF-8, so without a named charset it is read as windows-1252; the
  // next text is valid UTF-8 and read as such.
  EXPECT_EQ(text("<p>Z\xFCrich"), u"Zürich");
  EXPECT_EQ(text("<p>Zürich"), u"Zürich");
  EXPECT_EQ(text("<meta charset='utf-8'><p>Zürich"), u"Zürich");
  EXPECT_EQ(
      text("<html><head><META http-equiv='Content-Type' content='text/html; charset=windows-1252'></head>"
           "<body><p>Z\xFCrich\x80"),
      u"Zürich€");
}

}  // namespace
}  // namespace html
