/*
 * Drives the XML builder, the report info base and the converter through their COM interfaces, as
 * a client would, and checks the result codes together with the files they write. The builder's
 * elements hang below the document it hands out, and that document can go straight into the
 * converter as its source. The converter keeps state between calls, so the order of the
 * conversions within a test matters.
 */
#include <gtest/gtest.h>

#include "com/events.h"
#include "com/module.h"
#include "com/object.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "idl/host_xml.h"
#include "idl/reporter.h"
#include "os/files.h"
#include "os/registry.h"

namespace {

using com::Ref;
using com::String;
using com::Variant;

// A failure is reported here but doesn't stop the test, and the reference is then empty.
template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

String FileNamed(const char16_t* name) { return (com::testing::CaseFolder() / name).text(); }

std::string Read(const String& file) {
  std::string text;
  EXPECT_TRUE(os::ReadFile(file.view(), &text).ok());
  return text;
}

struct Builder : testing::Test {
  Ref<IXmlBuilder> builder = New<IXmlBuilder>(CLSID_XmlBuilder);
  Ref<IUnknown> document;
  Builder() { EXPECT_EQ(builder->get_Document(document.Out()), S_OK); }
  // The value is a copy, because AddElement turns the variant it gets into text. The -1 goes with
  // the missing arrays of names and values.
  Ref<IUnknown> Add(IUnknown* parent, const char16_t* name, Variant value = {}) {
    Ref<IUnknown> element;
    EXPECT_EQ(builder->AddElement(parent, String(name).get(), &value, nullptr, nullptr, -1, element.Out()),
              S_OK);
    return element;
  }
  // Writes the same file at each call, so a test sees the document as it is at that moment.
  std::string Saved() {
    EXPECT_EQ(builder->Save(FileNamed(u"a.xml").get()), S_OK);
    return Read(FileNamed(u"a.xml"));
  }
};

TEST_F(Builder, WritesElementsInCallOrder) {
  // The style sheet named here ends up in the xml-stylesheet line above the root.
  EXPECT_EQ(builder->Init(nullptr, String(u"style.xsl").get()), S_OK);
  const Ref<IUnknown> root = Add(document, u"Root");
  const String name(u"Id");
  // Names and values of the attributes are parallel arrays, and the count behind them tells how
  // many there are. The number 12345 becomes the text of "Id".
  BSTR names[] = {name.get()};
  Variant ids[] = {Variant(int32_t{12345})}, value(u"5 < 6 & ü");
  EXPECT_EQ(builder->AddElement(root, String(u"General").get(), &value, names, ids, 1, nullptr), S_OK);
  Variant number(1.5);
  // There is a name but no array of values, so the attribute is left out, and without a text the
  // element is written as "<Empty/>".
  EXPECT_EQ(builder->AddElement(root, String(u"Empty").get(), nullptr, names, nullptr, 1, nullptr), S_OK);
  EXPECT_EQ(builder->AddElement(root, String(u"Half").get(), &number, nullptr, nullptr, -1, nullptr), S_OK);
  EXPECT_EQ(number.Text(), u"1.5") << "the caller's value is the text now";
  EXPECT_EQ(
      Saved(),
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<?xml-stylesheet type=\"text/xsl\" href=\"style.xsl\"?>\n"
      "<Root><General Id=\"12345\">5 &lt; 6 &amp; ü</General><Empty/><Half>1.5</Half></Root>\n");
}

TEST_F(Builder, RefusesWhatCannotStand) {
  const Ref<IUnknown> root = Add(document, u"Root");
  const auto add = [&](IUnknown* parent, const char16_t* name) {
    return builder->AddElement(parent, String(name).get(), nullptr, nullptr, nullptr, 0, nullptr);
  };
  EXPECT_EQ(add(nullptr, u"A"), E_INVALIDARG);
  EXPECT_EQ(add(root, nullptr), E_INVALIDARG);
  // The builder is a valid object but no node of a document, so it can't be a parent.
  EXPECT_EQ(add(builder, u"A"), E_INVALIDARG);
  // An XML name can't begin with a digit or contain a blank.
  EXPECT_EQ(add(root, u"2nd Code"), E_FAIL);
  EXPECT_EQ(builder->Save(nullptr), E_INVALIDARG);
  // The refused calls must leave nothing behind in the document.
  EXPECT_TRUE(Saved().ends_with("<Root/>\n"));
}

// ---- reports and who listens to them

class Sink final : public com::Object<Sink, IReportInfoEvents> {
 public:
  // Shared by the sinks, so it also shows who was told first. As it outlives a test, it has to be
  // cleared at the start.
  static inline std::string log;
  std::string name;
  HRESULT SourceObjectChanged(VARIANT_BOOL DisablePreviewSave) override {
    log += name + (DisablePreviewSave ? "- " : "+ ");
    return S_OK;
  }
};

TEST(ReportInfoBases, TellAboutTheirSource) {
  Sink::log.clear();
  const auto info = New<IReportInfo>(CLSID_ReportInfoBase);
  const auto first = com::Make<Sink>(), second = com::Make<Sink>();
  uint32_t cookie = 0, other = 0;
  first->name = "a";
  second->name = "b";
  EXPECT_EQ(com::Advise(info, first, IReportInfoEvents::iid, &cookie), S_OK);
  EXPECT_EQ(com::Advise(info, second, IReportInfoEvents::iid, &other), S_OK);
  // Any object will do as the source, so a sink serves. Both listeners hear "+". Then "a" leaves,
  // and taking the source away tells just "b", with "-", which makes "a+ b+ b- ".
  EXPECT_EQ(info->put_ReportSource(first), S_OK);
  EXPECT_EQ(com::Unadvise(info, IReportInfoEvents::iid, &cookie), S_OK);
  EXPECT_EQ(info->put_ReportSource(nullptr), S_OK);
  EXPECT_EQ(Sink::log, "a+ b+ b- ");

  Ref<IUnknown> source;
  Variant parameter;
  EXPECT_EQ(info->get_ReportSource(source.Out()), S_OK);
  EXPECT_FALSE(source);
  EXPECT_EQ(info->get_Parameter(parameter.Out()), S_OK);
  EXPECT_TRUE(parameter.IsEmpty());
  // The base has no report of its own to make.
  EXPECT_EQ(info->CreateXmlReport(VARIANT_FALSE, source.Out(), nullptr), E_NOTIMPL);
}

// ---- conversion

struct Converter : testing::Test {
  // One converter for the whole test, since it holds on to its first style sheet.
  Ref<IXmlConverter> converter = New<IXmlConverter>(CLSID_XmlConverter);
  const String html = FileNamed(u"a.htm");

  void Write(const String& file, const std::string& text) {
    EXPECT_TRUE(os::WriteFile(file.view(), text).ok());
  }
  // The body becomes the template for the root of the source, so a test writes just what matters
  // to it.
  String Sheet(const char16_t* name, const std::string& body) {
    const String file = FileNamed(name);
    Write(file,
          "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>"
          "<xsl:output method='html'/><xsl:template match='/'>" +
              body + "</xsl:template></xsl:stylesheet>");
    return file;
  }
  HRESULT Convert(const Variant& source, const String& sheet) {
    return converter->Xml2HtmlFile(source, sheet.get(), html.get());
  }
};

TEST_F(Converter, KeepsItsFirstStyleSheet) {
  const auto builder = New<IXmlBuilder>(CLSID_XmlBuilder);
  Ref<IUnknown> document;
  ASSERT_EQ(builder->get_Document(document.Out()), S_OK);
  Variant text(u"here");
  ASSERT_EQ(builder->AddElement(document, String(u"Root").get(), &text, nullptr, nullptr, 0, nullptr), S_OK);
  const Variant source(document.get());
  // There is no sheet to fall back on yet, so an empty name is refused. After the first conversion
  // it is accepted.
  EXPECT_EQ(Convert(source, {}), E_INVALIDARG);
  EXPECT_EQ(Convert(source, Sheet(u"1.xsl", "<p><xsl:value-of select='.'/></p>")), S_OK);
  EXPECT_EQ(Read(html), "<p>here</p>\n");
  const String second = Sheet(u"2.xsl", "<b/>");
  // Neither another sheet nor an empty name replaces the first one.
  for (const String& sheet : {second, String()}) {
    EXPECT_EQ(Convert(source, sheet), S_OK);
    EXPECT_EQ(Read(html), "<p>here</p>\n");
  }
  // Whoever writes style sheets sees each change.
  EXPECT_TRUE(
      os::RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk\\XmlReport").SetNumber(u"SaveReportXml", 1).ok());
  // With the setting on, the sheet that is passed is used, and an empty name is refused again.
  EXPECT_EQ(Convert(source, second), S_OK);
  EXPECT_EQ(Convert(source, second), S_OK);
  EXPECT_EQ(Read(html), "<b></b>\n");
  EXPECT_EQ(Convert(source, {}), E_INVALIDARG);
}

TEST_F(Converter, LeavesTheOldFileWhenItFails) {
  Write(html, "old");
  const String sheet = Sheet(u"1.xsl", "<p/>");
  const String xml = FileNamed(u"a.xml");
  // The source file doesn't exist yet. The next two calls pass a number and an object that isn't a
  // document.
  EXPECT_EQ(Convert(Variant(xml.view()), sheet), E_FAIL);
  EXPECT_EQ(Convert(Variant(int32_t{1}), sheet), E_INVALIDARG);
  EXPECT_EQ(Convert(Variant(converter.get()), sheet), E_INVALIDARG);
  Write(xml, "<a/>");
  // The template for the root applies itself to the root again without end. The conversion has to
  // give up and leave the old file.
  EXPECT_EQ(Convert(Variant(xml.view()), Sheet(u"2.xsl", "<xsl:apply-templates select='/'/>")), E_FAIL);
  EXPECT_EQ(Read(html), "old");
  // A new converter, because the old one may hold the endless sheet.
  converter = New<IXmlConverter>(CLSID_XmlConverter);
  // 3 is the Windows code for a path that wasn't found: the folder "missing" doesn't exist.
  EXPECT_EQ(converter->Xml2HtmlFile(Variant(xml.view()), sheet.get(), FileNamed(u"missing/a.htm").get()),
            HRESULT_FROM_WIN32(3));
  EXPECT_EQ(Convert(Variant(xml.view()), sheet), S_OK);
  EXPECT_EQ(Read(html), "<p></p>\n");
}

}  // namespace
