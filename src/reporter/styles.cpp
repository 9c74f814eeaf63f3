/*
 * Loads the file of styles beside a sheet, saves single styles into it and reads settings from its
 * nodes. Load checks the file against its schema and the type of report before it takes it over.
 * From then on there are two states, the nodes in memory and the file on disk; Save and Has read
 * the disk afresh to take account of styles that were stored meanwhile. The free functions
 * translate between attributes and values, for the grid and for the preview.
 */
#include "reporter/styles.h"

#include <algorithm>
#include <charconv>
#include <map>

#include "os/numbers.h"
#include "os/text.h"

namespace reporter {

std::optional<os::Path> StylesFile::PathFor(const os::Path& sheet) {
  if (sheet.Extension() != u".xsl") return std::nullopt;
  return sheet.WithExtension(u".xml");
}

// Fills `file` only if all checks pass, so after a fault it still holds what it held before.
// `found` tells what stood in the way: the schema's name for kNoSchema, the file's own type for
// kWrongType. It isn't touched if the file can't be read or is invalid.
StylesFault StylesFile::Load(const os::Path& sheet, std::u16string_view type, StylesFile* file,
                             std::u16string* found) {
  const std::optional<os::Path> path = PathFor(sheet);
  const std::optional<xml::Document> document = path ? xml::Read(*path, xml::Blanks::kDrop) : std::nullopt;
  if (!document) return StylesFault::kNotLoaded;
  const std::optional<xml::Schema> schema = xml::Schema::Of(*document, path->Folder());
  if (!schema) {
    // The example gives "ReportStyles.xdr". Without a colon, find returns npos, which plus 1 is 0,
    // and the whole address is kept.
    const std::u16string address = document->Root().Namespace();  // "x-schema:ReportStyles.xdr"
    *found = address.substr(address.find(u':') + 1);
    return StylesFault::kNoSchema;
  }
  if (!schema->Accepts(*document)) return StylesFault::kInvalid;
  *found = document->Root().Child(u"FileType").Text();
  const xml::Node styles = document->Root().Child(u"Styles");
  // Also the answer if the type is right but there are no styles.
  if (found->empty() || *found != type || !styles) return StylesFault::kWrongType;
  file->path_ = *path;
  file->schema_ = *schema;
  file->styles_ = styles;
  return StylesFault::kNone;
}

xml::Node StylesFile::Stored() const {
  const std::optional<xml::Document> document = xml::Read(path_, xml::Blanks::kDrop);
  return document ? document->Root().Child(u"Styles") : xml::Node();
}

// Brings only the named style to the disk; the others stay there as they are, even if changed in
// memory. If memory no longer has the style, it just disappears from the file. If the file can't
// be read, all that is in memory is written instead.
os::Status StylesFile::Save(std::u16string_view style) const {
  const xml::Node stored = Stored();
  if (!stored) return styles_.document().Save(path_);
  for (const xml::Node& old : stored.ChildrenWhere(u"Name", style)) old.Remove();
  for (const xml::Node& own : styles_.ChildrenWhere(u"Name", style)) stored.Append(own);
  return stored.document().Save(path_);
}

bool StylesFile::Has(std::u16string_view style) const {
  const xml::Node stored = Stored();
  return !styles_.ChildrenWhere(u"Name", style).empty() ||
         (stored && !stored.ChildrenWhere(u"Name", style).empty());
}

std::u16string Text(const xml::Node& node, std::u16string_view attribute) {
  return node.Attribute(attribute).value_or(u"");
}

// A missing or empty attribute counts as not ticked, and anything but "0" as ticked.
bool IsTicked(const xml::Node& section) {
  const std::u16string select = Text(section, u"Select");
  return !select.empty() && select != u"0";
}

void Tick(const xml::Node& section, bool ticked) { section.SetAttribute(u"Select", ticked ? u"1" : u"0"); }

std::optional<uint32_t> ParseColor(std::u16string_view text) {
  // The minimum keeps substr from throwing on an empty text, which the test for "#" then rejects.
  const std::string digits = os::ToUtf8(text.substr(std::min<std::size_t>(1, text.size())));
  uint32_t number = 0;
  if (!text.starts_with(u'#') ||
      std::from_chars(digits.data(), digits.data() + digits.size(), number, 16).ptr == digits.data())
    return std::nullopt;
  // Swaps red and blue, as Windows keeps red in the lowest byte: "#FF8000" becomes 0x0080FF.
  return (number >> 16 & 0xFF) | (number & 0xFF00) | (number & 0xFF) << 16;
}

std::u16string FormatColor(uint32_t color) {
  // Just room for "#", six digits and the closing zero. The highest byte of the colour is dropped.
  char text[8];
  snprintf(text, sizeof text, "#%02X%02X%02X", color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF);
  return os::FromUtf8(text);
}

// Types that say little give way to the parameter's name, by which the grid then chooses an
// editor.
std::u16string ParameterType(const StylesFile& file, const xml::Node& parameter) {
  const std::u16string type = file.ValueType(parameter).type;
  return type == u"string" || type == u"int" ? parameter.Name() : type;
}

PageFiles PageFilesOf(const StylesFile& file, const xml::Node& style) {
  // "HeaderFile": the block's name and that of its parameter. An enumeration counts by its words' places.
  std::map<std::u16string, std::u16string> values;
  for (const xml::Node& block : style.DescendantsWith(u"HtmlBlock", u"Select")) {
    for (const xml::Node& parameter : block.ChildrenWith(u"Value")) {
      std::u16string value = Text(parameter, u"Value");
      const xml::AttributeType type = file.ValueType(parameter);
      if (type.type == u"enumeration") {
        const auto word = std::find(type.words.begin(), type.words.end(), value);
        // With the words "first" and "all", "all" becomes "1". A word that isn't in the list
        // becomes "-1", which matches no place.
        value = word == type.words.end() ? u"-1" : os::Digits(word - type.words.begin());
      }
      // Blocks that aren't selected leave no entry. Of several with the same name, the last one
      // counts.
      if (Text(block, u"Select") == u"1") values[Text(block, u"Name") + parameter.Name()] = value;
    }
  }
  // A missing entry is an empty text: no file, or not everywhere. For the visibilities, "1" is the
  // second word of the enumeration.
  return {.header = values[u"HeaderFile"],
          .remarks = values[u"RemarksFile"],
          .footer = values[u"FooterFile"],
          .headerEverywhere = values[u"HeaderVisibility"] == u"1",
          .footerEverywhere = values[u"FooterVisibility"] == u"1"};
}

}  // namespace reporter
