// The styles of a style sheet. They stand in an XML file beside it, which also tells for which reports it is:
//
//   <ReportStyles xmlns="x-schema:ReportStyles.xdr">
//     <FileType>Resection</FileType>
//     <Styles>
//       <Style Name="Default">
//         <Page Text="Page" Select="1">                          a section, ticked
//           <Font-Size Text="Font size" Value="9"/>              a parameter of it
//         </Page>
//         <HtmlBlock Name="Header" Text="Header" Select="0">     pages get the file "HeaderFile"
//           <File Text="File" Value="..."/> ...
//
// A section may hold others. The user edits a copy, the working style.
#pragma once

#include "xml/core/reading.h"
#include "xml/core/schema.h"

namespace reporter {

enum class StylesFault { kNone, kNotLoaded, kNoSchema, kInvalid, kWrongType };

class StylesFile {
 public:
  // Of the style sheet `sheet` ("....xsl"), for reports of `type`. `found` gets the type of a wrong one, or
  // the name of a schema that can't be read.
  static StylesFault Load(const os::Path& sheet, std::u16string_view type, StylesFile* file,
                          std::u16string* found);
  static std::optional<os::Path> PathFor(const os::Path& sheet);  // none: not named as a style sheet

  const xml::Node& styles() const { return styles_; }  // their parent
  xml::AttributeType ValueType(const xml::Node& parameter) const {
    return schema_.TypeOf(parameter, u"Value");
  }
  const os::Path& path() const { return path_; }
  // Others may use the same file, so only the styles of this name change in it: to those that are here.
  os::Status Save(std::u16string_view style) const;
  bool Has(std::u16string_view style) const;  // here or in the file

 private:
  xml::Node Stored() const;  // what `styles()` is in the file by now; none: it can't be read

  os::Path path_;
  xml::Schema schema_;
  xml::Node styles_;
};

std::u16string Text(const xml::Node& node, std::u16string_view attribute);  // empty when it isn't there
bool IsTicked(const xml::Node& section);
void Tick(const xml::Node& section, bool ticked);

// ---- parameters. Colours are "#RRGGBB" in the file.

std::optional<uint32_t> ParseColor(std::u16string_view text);
std::u16string FormatColor(uint32_t color);

// What kind of editor a parameter needs: "uri", "enumeration", ..., for plain texts and whole numbers the
// name of its element ("Color").
std::u16string ParameterType(const StylesFile& file, const xml::Node& parameter);

// What the ticked HTML blocks of a style ask of the pages.
struct PageFiles {
  os::Path header, remarks, footer;  // empty: none
  bool headerEverywhere = false, footerEverywhere = false;
};
PageFiles PageFilesOf(const StylesFile& file, const xml::Node& style);

}  // namespace reporter
