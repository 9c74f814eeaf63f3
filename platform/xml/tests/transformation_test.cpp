/*
 * Runs small style sheets from real files against one source document and compares the bytes or
 * the reason for failing. The fixture writes the style sheet around the body that a test gives,
 * reads it and transforms the source in one call. What is covered is the output's encoding, which
 * files a style sheet reaches, and how broken or endless ones stop.
 */
#include "xml/core/transformation.h"

#include <gtest/gtest.h>

#include "com/testing/host.h"
#include "os/files.h"

namespace xml {
namespace {

struct StyleSheets : testing::Test {
  // The blank in the name makes sure that addresses are escaped and unescaped on the way to the
  // loader.
  const os::Path folder = com::testing::CaseFolder() / u"style sheets";
  Document source;

  StyleSheets() {
    EXPECT_TRUE(os::CreateFolder(folder).ok());
    const Node root = source.AsNode().Append(source.CreateElement(u"Root"));
    // Windows-1252 has ü and €, but not the two Greek letters.
    root.AddText(u"Zürich Ωμ €");
  }
  void Write(const char16_t* name, const std::string& text) {
    EXPECT_TRUE(os::WriteFile(folder / name, text).ok());
  }
  // A template for the source's top element.
  std::optional<std::string> Transform(const std::string& body, const std::string& more = "",
                                       const std::string& head = "") {
    // `head` comes first, as a DOCTYPE has to, and `more` stands before `xsl:output`, because
    // `xsl:import` must precede other elements.
    Write(u"a.xsl", head + "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>" +
                        more + "<xsl:output method='html'/><xsl:template match='Root'>" + body +
                        "</xsl:template></xsl:stylesheet>");
    // Afterwards `why` tells of this call alone, whether reading or transforming failed.
    why.clear();
    const auto sheet = StyleSheet::Read(folder / u"a.xsl", &why);
    return sheet ? sheet->Transform(source, &why, mostSteps) : std::nullopt;
  }
  std::u16string why;
  unsigned long mostSteps = StyleSheet::kMostSteps;
};

TEST_F(StyleSheets, WriteTheCodePageThatTheyName) {
  // On code page 1252, ü and € become the single bytes FC and 80, and the Greek letters become
  // numbers.
  EXPECT_EQ(Transform("<p><xsl:value-of select='.'/></p>"), "<p>Z\xFCrich &#937;&#956; \x80</p>\n");
  EXPECT_NE(Transform("<html><head/></html>")->find("charset=windows-1252"), std::string::npos);
}

TEST_F(StyleSheets, ReadTheirOwnFolderOnly) {
  Write(u"common part.xsl",
        "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>"
        "<xsl:template name='title'>Title</xsl:template></xsl:stylesheet>");
  Write(u"lab.xml", "<a>here</a>");
  // Lies one level above the style sheets, so it exists but is out of their reach.
  ASSERT_TRUE(os::WriteFile(com::testing::CaseFolder() / u"secret.xml", "<a>secret</a>").ok());
  // The blank between the two instructions is missing from the result, since XSLT drops text in a
  // style sheet that is only blanks.
  EXPECT_EQ(
      Transform("<p><xsl:call-template name='title'/> <xsl:value-of select=\"document('lab.xml')\"/></p>",
                "<xsl:include href='common%20part.xsl'/>"),
      "<p>Titlehere</p>\n");
  const std::string secret = (com::testing::CaseFolder() / u"secret.xml").Native();
  // The same file by relative path, by absolute path and as a URL. A refused document leaves an
  // empty value, and the transformation itself goes on.
  for (const std::string& place : {std::string("../secret.xml"), secret, "file://" + secret})
    EXPECT_EQ(Transform("<p><xsl:value-of select=\"document('" + place + "')\"/></p>"), "<p></p>\n") << place;
  // Here the style sheet itself uses the entity, so it is no XML and isn't even compiled.
  EXPECT_FALSE(Transform("<p>&s;</p>", "", "<!DOCTYPE a [<!ENTITY s SYSTEM '" + secret + "'>]>"));
}

TEST_F(StyleSheets, TakeTablesFromThemselves) {
  Write(u"heads.xsl",
        "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' xmlns:h='urn:h' "
        "exclude-result-prefixes='h'><h:head name='X' class='number'>Easting</h:head><xsl:variable "
        "name='heads' select=\"document('')/*/h:head\"/></xsl:stylesheet>");
  // The empty address in the imported file means that file, not a.xsl, which has no `h:head`.
  EXPECT_EQ(Transform("<p class='{$heads/@class}'><xsl:value-of select='$heads'/></p>",
                      "<xsl:import href='heads.xsl'/>"),
            "<p class=\"number\">Easting</p>\n");
}

TEST_F(StyleSheets, TellWhyTheyFail) {
  // Calls itself in a single chain, so libxslt's limit on the depth of templates ends it.
  EXPECT_FALSE(Transform("<xsl:call-template name='r'/>",
                         "<xsl:template name='r'><xsl:call-template name='r'/></xsl:template>"));
  EXPECT_NE(why.find(u"recursion"), std::u16string::npos);
  // An expression that doesn't compile, and below it a tag that is never closed: the one is found
  // by libxslt, the other already by the parser.
  EXPECT_FALSE(Transform("<xsl:value-of select='((('/>"));
  EXPECT_FALSE(why.empty());
  EXPECT_FALSE(Transform("<p>"));
  EXPECT_FALSE(why.empty());
}

TEST_F(StyleSheets, StopWhenTheyNeverEnd) {
  mostSteps = 100'000;
  // Used twice in the template, so each level doubles the calls: from depth 40 that makes about
  // 2^40. The depth itself never passes some 40 levels, so the limit on steps has to end it.
  const std::string again =
      "<xsl:call-template name='r'><xsl:with-param name='depth' select='$depth - 1'/></xsl:call-template>";
  EXPECT_FALSE(
      Transform("<xsl:call-template name='r'/>",
                "<xsl:template name='r'><xsl:param name='depth' select='40'/><xsl:if test='$depth'>" + again +
                    again + "</xsl:if></xsl:template>"));
  EXPECT_FALSE(why.empty());
}

}  // namespace
}  // namespace xml
