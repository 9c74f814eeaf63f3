// PDF counts in points from the lower left corner; 72 of them are an inch.
#include <hpdf.h>

#include <map>

#include "html/painters.h"
#include "os/files.h"
#include "os/text.h"
#include "ui/drawing/outline_text.h"
#include "ui/drawing/picture.h"

namespace html {
namespace {

constexpr float kPoint = 72.0f / kPixelsPerInch;

struct Problem {
  HPDF_STATUS error = 0, detail = 0;
};
// After a failed call the library saves nothing, so the first one tells.
void Note(HPDF_STATUS error, HPDF_STATUS detail, void* problem) {
  auto* first = static_cast<Problem*>(problem);
  if (first->error == 0) *first = {error, detail};
}

// The library loses nested parts of this font's characters, and what is left may be another character. A box
// is better.
bool StaysWhole(const std::string& fontFile) { return fontFile.find("DroidSansFallback") == fontFile.npos; }

// Turns places on the page into PDF's space, where y grows upwards: hence `height_` minus a place.
// StartPage has to come before the first Paint. Fonts and images are kept for the whole document,
// so one that was loaded is embedded once however many pages use it.
class PdfPainter final : public Painter {
 public:
  // The height before shrinking, since the matrix set in StartPage scales what is drawn.
  PdfPainter(HPDF_Doc document, const Paper& paper) : document_(document), height_(paper.size.cy * kPoint) {}

  void StartPage(const Paper& paper) {
    page_ = HPDF_AddPage(document_);
    const auto shown = static_cast<float>(1 / paper.shrink);
    HPDF_Page_SetWidth(page_, paper.size.cx * kPoint * shown);
    HPDF_Page_SetHeight(page_, paper.size.cy * kPoint * shown);
    // Lets Paint go on in the layout's pixels. With a shrink of 2, 1600 pixels come to 1600 * 0.75
    // / 2 = 600 points.
    HPDF_Page_Concat(page_, shown, 0, 0, shown, 0, 0);
  }

  void Paint(const Fill& fill) override {
    SetColor(fill.color);
    HPDF_Page_Rectangle(page_, fill.place.left * kPoint, height_ - fill.place.bottom * kPoint,
                        fill.place.Width() * kPoint, fill.place.Height() * kPoint);
    HPDF_Page_Fill(page_);
  }

  void Paint(const Image& image) override {
    // Known by address, which works as long as the layouts hold their pictures. One that can't be
    // loaded stays null and isn't drawn.
    HPDF_Image& known = images_[image.picture.get()];
    if (!known) {
      const std::vector<uint8_t> png = ui::EncodePng(*image.picture);
      known = HPDF_LoadPngImageFromMem(document_, png.data(), static_cast<HPDF_UINT>(png.size()));
    }
    if (known)
      HPDF_Page_DrawImage(page_, known, image.place.left * kPoint, height_ - image.place.bottom * kPoint,
                          image.place.Width() * kPoint, image.place.Height() * kPoint);
  }

  void Paint(const Word& word, const ui::FontSpec& spec) override {
    const float size = spec.height * kPoint;
    float x = word.place.left * kPoint;
    const float y = height_ - word.baseline * kPoint;
    SetColor(word.color);
    const float start = x;
    const ui::OutlineFont& font = ui::OutlineFont::For(spec);
    // Each run names its own font file and begins where the one before it ends; its width is in
    // units of the letters' size.
    for (const ui::OutlineFont::Run& run : font.Runs(word.text)) {
      HPDF_Page_BeginText(page_);
      HPDF_Page_SetFontAndSize(page_, FontOf(StaysWhole(*run.file) ? *run.file : font.file()), size);
      HPDF_Page_TextOut(page_, x, y, os::ToUtf8(run.text).c_str());
      HPDF_Page_EndText(page_);
      x += static_cast<float>(run.width) * size;
    }
    const auto line = [&](float above) {
      // Letters of 13 pixels are 9.75 points, so the line is 9.75 / 16 = 0.61 points thick, and an
      // underline's lower edge lies 0.14 * 9.75 = 1.4 points below the baseline.
      HPDF_Page_Rectangle(page_, start, y + above * size, x - start, std::max(0.5f, size / 16));
      HPDF_Page_Fill(page_);
    };
    if (spec.underline) line(-0.14f);
    if (spec.strikeOut) line(0.28f);
  }

 private:
  void SetColor(ui::Color color) {
    // Red is the lowest byte: 0x0000FF gives 1, 0, 0.
    const auto part = [color](int shift) { return static_cast<float>(color >> shift & 0xFF) / 255; };
    HPDF_Page_SetRGBFill(page_, part(0), part(8), part(16));
  }
  HPDF_Font FontOf(const std::string& file) {
    HPDF_Font& font = fonts_[file];
    if (!font) {
      // HPDF_TRUE embeds the font, so the text also shows where the font isn't installed.
      const char* name = HPDF_LoadTTFontFromFile(document_, file.c_str(), HPDF_TRUE);
      font = name ? HPDF_GetFont(document_, name, "UTF-8") : nullptr;
    }
    return font;
  }

  HPDF_Doc document_;
  float height_;
  HPDF_Page page_ = nullptr;
  std::map<std::string, HPDF_Font> fonts_;
  std::map<const ui::Bitmap*, HPDF_Image> images_;
};

}  // namespace

os::Status WritePdf(std::span<const Page> pages, const Paper& paper, const os::Path& file) {
  // The library keeps a pointer to it for Note, so it has to live until HPDF_Free.
  Problem problem;
  const HPDF_Doc document = HPDF_New(Note, &problem);
  if (!document) return {ERROR_NOT_ENOUGH_MEMORY, u"There isn't enough memory for the PDF file."};
  HPDF_SetCompressionMode(document, HPDF_COMP_ALL);
  // Makes the UTF-8 encoding known, without which HPDF_GetFont would fail in FontOf.
  HPDF_UseUTFEncodings(document);
  HPDF_SetInfoAttr(document, HPDF_INFO_CREATOR, "Benchwise");
  PdfPainter painter(document, paper);
  for (const Page& page : pages) {
    painter.StartPage(paper);
    Paint(page, &painter);
  }
  std::string bytes;
  if (problem.error == 0 && HPDF_SaveToStream(document) == HPDF_OK) {
    HPDF_ResetStream(document);
    bytes.resize(HPDF_GetStreamSize(document));
    // Goes in as the room in `bytes` and comes back as the count that was read.
    auto size = static_cast<HPDF_UINT32>(bytes.size());
    HPDF_ReadFromStream(document, reinterpret_cast<HPDF_BYTE*>(bytes.data()), &size);
    bytes.resize(size);
  }
  HPDF_Free(document);
  // Tested after freeing, so that both ways out release the document. It also catches errors of
  // saving and reading.
  if (problem.error != 0) {
    const std::string code = std::to_string(problem.error) + "." + std::to_string(problem.detail);
    return {ERROR_GEN_FAILURE, u"The PDF file can't be made (" + os::FromUtf8(code) + u")."};
  }
  // The file is touched only now, with its bytes ready in memory.
  return os::ReplaceFile(file, bytes);
}

}  // namespace html
