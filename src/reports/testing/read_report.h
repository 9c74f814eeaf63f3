// A report's document, as tests read it.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "com/module.h"
#include "com/variant.h"
#include "idl/fieldstore.h"
#include "idl/reporter.h"
#include "idl/survey_editor.h"
#include "os/text.h"
#include "xml/core/reading.h"
#include "xml/core/transformation.h"
#include "xml/objects.h"

namespace reports::testing {

// The texts of all elements of that name, each with "|" behind it.
inline std::string TextsOf(const xml::Node& node, std::u16string_view name) {
  std::string texts = node.Name() == name ? os::ToUtf8(node.Text()) + '|' : "";
  for (const xml::Node& child : node.Children()) texts += TextsOf(child, name);
  return texts;
}

inline void ExpectTexts(const xml::Node& report,
                        std::initializer_list<std::pair<const char16_t*, const char*>> expected) {
  ASSERT_TRUE(report);
  for (const auto& [name, texts] : expected) EXPECT_EQ(TextsOf(report, name), texts) << os::ToUtf8(name);
}

// What the report `clsid` writes about a computation; none: it failed.
inline xml::Node ReadReport(const CLSID& clsid, IUnknown* computation, bool emptyTags = false) {
  com::Ref<IReportInfo> report;
  com::Ref<ISurveyEditor> editor;
  com::Ref<IUnknown> document;
  VARIANT_BOOL changed = VARIANT_FALSE;
  EXPECT_EQ(com::CreateObject(clsid, &report), S_OK);
  EXPECT_EQ(com::CreateObject(CLSID_SurveyEditor, &editor), S_OK);
  EXPECT_EQ(report->put_Parameter(com::Variant(editor.get())), S_OK);
  EXPECT_EQ(report->put_ReportSource(computation), S_OK);
  if (FAILED(report->CreateXmlReport(emptyTags ? VARIANT_TRUE : VARIANT_FALSE, document.Out(), &changed)))
    return {};
  const xml::Document read = xml::CoreOf(document).document();
  if (const char* folder = std::getenv("BENCHWISE_PICTURES")) {
    com::String type;
    report->get_ReportType(type.Out());
    std::ofstream(folder + ("/" + os::ToUtf8(type.view())) + ".xml") << read.Text();
  }
  return read.Root();
}

// The report as a style sheet shows it, with the first of its styles.
inline std::string HtmlOf(const xml::Node& report, const os::Path& sheet, bool allFields = false) {
  const auto styles = xml::Read(sheet.WithExtension(u".xml"), xml::Blanks::kDrop);
  const auto compiled = xml::StyleSheet::Read(sheet);
  if (!report || !styles || !compiled) return {};
  const xml::Node style = styles->Root().Child(u"Styles").Children().front();
  if (allFields) style.Child(u"AllFields").SetAttribute(u"Select", u"1");
  report.Append(style);
  return compiled->Transform(report.document()).value_or("");
}

}  // namespace reports::testing
