/*
 * Parses HTML with libxml2, changes the tree in one walk and writes it out again as UTF-8. Clean
 * and CleanElement of the walker call each other down the tree, passing along the depth, the
 * number of tables around and the padding for cells. Elements are dropped, turned into plain text
 * or given styles on the way. Pictures are read from the folder, and the text then names them by
 * the numbers under which they are returned.
 */
#include "html/cleaning.h"

#include <libxml/HTMLparser.h>
#include <libxml/HTMLtree.h>
#include <libxml/uri.h>

#include <algorithm>
#include <filesystem>
#include <memory>

#include "os/files.h"
#include "os/text.h"
#include "ui/drawing/picture.h"

namespace html {
namespace {

constexpr long kMostColumns = 100;  // of one cell
constexpr int kDeepest = 60;        // elements in each other
constexpr int kMostTables = 6;      // tables in each other

// The pointer is valid only as long as `text`. A temporary lives to the end of the whole call,
// which is enough for xmlSetProp, as it copies.
const xmlChar* Xml(const std::string& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }

bool Is(const xmlNode* node, const char* name) {
  return node->type == XML_ELEMENT_NODE &&
         xmlStrcasecmp(node->name, reinterpret_cast<const xmlChar*>(name)) == 0;
}

// A missing attribute and an empty one both give "". Where the difference matters, as for nowrap,
// xmlHasProp is asked instead.
std::string Attribute(xmlNode* node, const char* name) {
  xmlChar* value = xmlGetProp(node, reinterpret_cast<const xmlChar*>(name));
  const std::string text = value ? reinterpret_cast<const char*>(value) : "";
  xmlFree(value);
  return text;
}

void AddStyle(xmlNode* node, const std::string& style) {
  // The new style goes in front, since in CSS the later declaration wins: "padding:4px;padding:0"
  // keeps what the page itself says.
  xmlSetProp(node, Xml("style"), Xml(style + ";" + Attribute(node, "style")));
}

class Cleaner {
 public:
  explicit Cleaner(const os::Path& folder) {
    std::error_code missing;
    // If the folder doesn't exist, the path stays empty and Picture finds nothing.
    folder_ = std::filesystem::canonical(folder.Native(), missing);
  }

  void Clean(xmlNode* parent, int depth, int tables, const std::string& padding) {
    for (xmlNode *child = parent->children, *next = nullptr; child; child = next) {
      // Taken before the child is handled, as that may free it.
      next = child->next;
      if (child->type == XML_COMMENT_NODE || child->type == XML_PI_NODE || Is(child, "script") ||
          Is(child, "link") || Is(child, "object") || Is(child, "iframe")) {
        Drop(child);
      } else if (child->type == XML_ELEMENT_NODE) {
        CleanElement(child, depth, tables, padding);
      }
    }
  }

  std::map<std::string, ui::Bitmap> images;

 private:
  static void Drop(xmlNode* node) {
    xmlUnlinkNode(node);
    xmlFreeNode(node);
  }
  static void ReplaceByText(xmlNode* node, const std::string& text) {
    xmlReplaceNode(node, xmlNewDocText(node->doc, Xml(text)));
    // Replacing only takes the old node out of the tree; it still has to be freed.
    xmlFreeNode(node);
  }

  void CleanElement(xmlNode* node, int depth, int tables, std::string padding) {
    const bool table = Is(node, "table");
    // `table` counts as 0 or 1: the sixth table in a row of nested ones gives 5 + 1 and stays, the
    // seventh becomes text. This also limits how deep the recursion goes.
    if (depth >= kDeepest || tables + table > kMostTables) {
      xmlChar* content = xmlNodeGetContent(node);
      const std::string text = content ? reinterpret_cast<const char*>(content) : "";
      xmlFree(content);
      return ReplaceByText(node, text);
    }
    if (Is(node, "img")) return CleanImage(node);
    for (const char* span : {"colspan", "rowspan"}) {
      if (xmlHasProp(node, Xml(span))) {
        // "0" and words without a number become 1, "1000" becomes 100.
        const long columns = std::clamp(std::atol(Attribute(node, span).c_str()), 1L, kMostColumns);
        xmlSetProp(node, Xml(span), Xml(std::to_string(columns)));
      }
    }
    if (table) {
      // Set even if empty, so that cells of an inner table don't get the padding of the outer one.
      padding = Pixels(node, "cellpadding");
      const std::string spacing = Pixels(node, "cellspacing");
      if (!spacing.empty()) AddStyle(node, "border-spacing:" + spacing);
    } else if (!padding.empty() && (Is(node, "td") || Is(node, "th"))) {
      AddStyle(node, "padding:" + padding);  // the layout doesn't know the table's attribute
    }
    if (xmlHasProp(node, Xml("nowrap"))) AddStyle(node, "white-space:nowrap");
    Clean(node, depth + 1, tables + table, padding);
  }

  // "5" gives "5px", "-3" gives "0px" and "500" gives "100px". Without a value the result is
  // empty, and no style is added.
  static std::string Pixels(xmlNode* node, const char* attribute) {
    const std::string value = Attribute(node, attribute);
    return value.empty() ? "" : std::to_string(std::clamp(std::atoi(value.c_str()), 0, 100)) + "px";
  }

  // The text gets numbers for names, which would be escaped in it.
  void CleanImage(xmlNode* node) {
    const std::string name = Attribute(node, "src");
    // emplace leaves a known name alone, so a picture that is used twice keeps its number and is
    // decoded once. The first name gets "0", the next new one "1".
    const std::string number = std::to_string(numbers_.emplace(name, numbers_.size()).first->second);
    if (!images.contains(number)) {
      std::optional<ui::Bitmap> picture = Picture(name);
      if (!picture) return ReplaceByText(node, Attribute(node, "alt"));
      images.emplace(number, std::move(*picture));
    }
    xmlSetProp(node, Xml("src"), Xml(number));
  }

  std::optional<ui::Bitmap> Picture(const std::string& address) {
    char* name = xmlURIUnescapeString(address.c_str(), 0, nullptr);
    std::error_code missing;
    const std::filesystem::path file = std::filesystem::canonical(folder_ / (name ? name : ""), missing);
    xmlFree(name);
    // Both paths are canonical, with links and ".." resolved, so their parts can be compared. For
    // "../a.png" the relative path begins with "..", and the picture is refused.
    const std::filesystem::path inside = file.lexically_relative(folder_);
    std::string bytes;
    if (missing || folder_.empty() || inside.empty() || *inside.begin() == ".." ||
        !os::ReadFile(os::Path::FromNative(file.native()), &bytes).ok())
      return std::nullopt;
    auto picture = ui::DecodePng({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    if (!picture) return std::nullopt;
    // Afterwards each pixel is opaque: mixed with white if the picture has alpha, else with its
    // top byte filled.
    for (uint32_t& pixel : picture->pixels) pixel = picture->hasAlpha ? OnWhite(pixel) : pixel | 0xFF000000;
    picture->hasAlpha = false;
    return picture;
  }

  // On paper, white shows through.
  static uint32_t OnWhite(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    uint32_t mixed = 0xFF000000;
    // Black with alpha 128 gives (0 * 128 + 255 * 127) / 255 = 127 for each colour. Alpha 0 gives
    // white, 255 the colour itself.
    for (int shift = 0; shift < 24; shift += 8)
      mixed |= ((pixel >> shift & 0xFF) * alpha + 255 * (255 - alpha)) / 255 << shift;
    return mixed;
  }

  std::filesystem::path folder_;
  std::map<std::string, std::size_t> numbers_;  // of images, by name
};

}  // namespace

Cleaned Clean(const std::string& bytes, const os::Path& folder) {
  Cleaned cleaned;
  htmlParserCtxt* parser = htmlNewParserCtxt();
  const std::unique_ptr<htmlParserCtxt, void (*)(htmlParserCtxt*)> ownedParser(parser, htmlFreeParserCtxt);
  // If the page names its encoding, the bytes stay as they are and the parser follows that name.
  // Otherwise they are converted, and the parser is told UTF-8.
  const bool named = bytes.substr(0, 2000).find("charset") != std::string::npos;
  const std::string utf8 = named ? bytes : os::ToUtf8(os::FromUtf8OrAnsi(bytes));
  // The parser takes the length as an int.
  if (utf8.empty() || utf8.size() > INT32_MAX) return cleaned;
  xmlDoc* document = htmlCtxtReadMemory(
      parser, utf8.data(), static_cast<int>(utf8.size()), nullptr, named ? nullptr : "UTF-8",
      HTML_PARSE_RECOVER | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING | HTML_PARSE_NONET);
  const std::unique_ptr<xmlDoc, void (*)(xmlDoc*)> owned(document, xmlFreeDoc);
  xmlNode* root = document ? xmlDocGetRootElement(document) : nullptr;
  if (!root) return cleaned;
  Cleaner cleaner(folder);
  // The root itself is not examined, only what is in it.
  cleaner.Clean(root, 0, 0, "");
  cleaned.images = std::move(cleaner.images);
  xmlBuffer* buffer = xmlBufferCreate();
  xmlOutputBuffer* output = xmlOutputBufferCreateBuffer(buffer, nullptr);
  // The 0 turns formatting off: added white space could show up in the layout.
  htmlNodeDumpFormatOutput(output, document, root, "UTF-8", 0);
  // The output holds text back, so the buffer is complete only after this.
  xmlOutputBufferFlush(output);
  cleaned.text.assign(reinterpret_cast<const char*>(xmlBufferContent(buffer)),
                      static_cast<std::size_t>(xmlBufferLength(buffer)));
  xmlOutputBufferClose(output);
  // Closing the output doesn't free the buffer that was given to it.
  xmlBufferFree(buffer);
  return cleaned;
}

}  // namespace html
