/*
 * Turns the files of a report into pages for the paper that is set up. Read takes the bytes of the
 * data, the header, the remarks and the footer; LayOut then lays these parts out at the paper's
 * width, shrinks all if one is too wide, cuts the result into pages and adds the texts in the
 * margins. The pages point into the layouts of the parts and of the margin texts and don't own
 * them. So after another Read, LayOut has to run again before the pages are used.
 */
#include "reporter/report_pages.h"

#include <algorithm>

#include "common/values/filled_text.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/text.h"
#include "reporter/resource_ids.h"

namespace reporter {
namespace {

// Sizes of the page set-up are in hundredths of an inch: at 96 pixels an inch, 850 becomes 816. A
// fraction is cut off.
constexpr int Pixels(int hundredths) { return hundredths * html::kPixelsPerInch / 100; }

// Enough for text between tags, but not for the value of an attribute, since quotes stay as they
// are.
std::string Escaped(std::u16string_view text) {
  std::string escaped;
  for (const char c : os::ToUtf8(text)) {
    if (c == '<' || c == '&') {
      escaped += c == '<' ? "&lt;" : "&amp;";
    } else {
      escaped += c;
    }
  }
  return escaped;
}

// "&p" and "&P" are the page's number and that of the last one.
std::u16string WithNumbers(std::u16string text, std::size_t page, std::size_t pages) {
  for (std::size_t at = 0; (at = text.find(u'&', at)) != text.npos; ++at) {
    const char16_t sign = at + 1 < text.size() ? text[at + 1] : u'\0';
    // On page 2 of 5, "&p/&P" becomes "2/5". Digits hold no "&", so the search can go on behind
    // the first of them.
    if (sign == u'p' || sign == u'P') text.replace(at, 2, os::Digits(sign == u'p' ? page : pages));
  }
  return text;
}

}  // namespace

std::optional<ReportPages::Part> ReportPages::ReadPart(const os::Path& file, const Warn& warn,
                                                       int missing) const {
  Part part;
  // A part that was not chosen is simply absent, without a warning.
  if (file.empty()) return std::nullopt;
  if (!os::ReadFile(file, &part.bytes).ok()) {
    warn(common::FilledText(missing, {file.text()}));
    return std::nullopt;
  }
  part.folder = file.Absolute().Folder();
  return part;
}

bool ReportPages::Read(const PreviewParameters& parameters, const Warn& warn) {
  const PageFiles& files = parameters.files;
  header_ = ReadPart(files.header, warn, IDS_PART_MISSING);
  remarks_ = ReadPart(files.remarks, warn, IDS_PART_MISSING);
  footer_ = ReadPart(files.footer, warn, IDS_PART_MISSING);
  data_ = ReadPart(parameters.source, warn, IDS_REPORT_MISSING);
  headerEverywhere_ = files.headerEverywhere;
  footerEverywhere_ = files.footerEverywhere;
  automaticBreaks_ = parameters.automaticBreaks;
  // Only the data is indispensable: if another part can't be read, the user is warned and the
  // report goes on without it.
  return data_.has_value();
}

void ReportPages::LayOut(ui::PageSetup* setup, const Warn& warn) {
  const ui::PageSetup usual;
  const ui::Size size = setup->PaperSize();
  // On paper 850 wide, margins of 500 and 400 leave -50. Then all four margins are replaced, also
  // those of the other direction, and the caller finds the new ones in his set-up.
  if (size.cy - setup->top - setup->bottom <= 0 || size.cx - setup->left - setup->right <= 0) {
    warn(common::FilledText(IDS_NO_ROOM, {}));
    setup->top = usual.top;
    setup->bottom = usual.bottom;
    setup->left = usual.left;
    setup->right = usual.right;
  }
  paper_ = {{Pixels(size.cx), Pixels(size.cy)},
            {Pixels(setup->left), Pixels(setup->top), Pixels(setup->right), Pixels(setup->bottom)}};
  pages_.clear();
  if (!data_) return;
  // Nothing is cut off at the side: what is too wide makes all smaller, as browsers do.
  if (const int widest = LayOutParts(); widest > paper_.Width()) {
    // The layouts were made for the old width, so a second pass is needed before the pages are
    // cut.
    paper_ = html::Shrunk(paper_, widest);
    LayOutParts();
  }
  const auto layout = [](const std::optional<Part>& part) { return part ? &part->layout : nullptr; };
  const html::Content content = {.data = layout(data_),
                                 .header = layout(header_),
                                 .remarks = layout(remarks_),
                                 .footer = layout(footer_),
                                 .headerEverywhere = headerEverywhere_,
                                 .footerEverywhere = footerEverywhere_,
                                 .automaticBreaks = automaticBreaks_};
  if (!html::PartsFit(content, paper_)) warn(common::FilledText(IDS_PARTS_TOO_HIGH, {}));
  pages_ = html::MakePages(content, paper_);
  AddPageTexts(*setup);
}

int ReportPages::LayOutParts() {
  int widest = 0;
  for (std::optional<Part>* part : {&data_, &header_, &remarks_, &footer_}) {
    if (!*part) continue;
    (*part)->layout = html::LayOut((*part)->bytes, (*part)->folder, paper_.Width());
    widest = std::max(widest, (*part)->layout.width);
  }
  return widest;
}

// In the middle of the margins above and below.
void ReportPages::AddPageTexts(const ui::PageSetup& setup) {
  // MakePages has already replaced the old pages, so none of them still points to a layout that
  // goes here.
  pageTexts_.clear();
  for (std::size_t i = 0; i < pages_.size(); ++i) {
    const auto add = [&](const std::u16string& text, int top, int height) {
      if (text.empty()) return;
      // The numbers go in before the escaping, which would turn "&p" into "&amp;p" and hide the
      // sign.
      const std::string line = "<meta charset='utf-8'><center style='font-size:11px;font-family:Arial'>" +
                               Escaped(WithNumbers(text, i + 1, pages_.size())) + "</center>";
      // Each layout has its own place on the heap, as the pages keep its address while the vector
      // grows.
      pageTexts_.push_back(std::make_unique<html::Layout>(html::LayOut(line, {}, paper_.Width())));
      const html::Layout& layout = *pageTexts_.back();
      pages_[i].push_back(
          {&layout, 0, layout.height, {paper_.margins.left, top + (height - layout.height) / 2}});
    };
    add(setup.header, 0, paper_.margins.top);
    // With paper 1056 high, a margin of 96 and a text 14 high, the text starts at 960 + (96 - 14)
    // / 2 = 1001.
    add(setup.footer, paper_.size.cy - paper_.margins.bottom, paper_.margins.bottom);
  }
}

}  // namespace reporter
