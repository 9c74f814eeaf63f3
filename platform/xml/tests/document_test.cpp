/*
 * Tests documents, schemas and the COM objects on real files in the test case's folder. The
 * document tests cover writing and reading back, nodes that outlive their place, and entities. The
 * schema tests run small documents against one schema, `kSchema`, and the object tests build a
 * document through its interfaces. `Write` and `Names` keep the cases short: one puts a file in
 * place, the other turns a list of nodes into a comparable string.
 */
#include "xml/core/document.h"

#include <gtest/gtest.h>

#include "com/module.h"
#include "com/testing/host.h"
#include "os/files.h"
#include "os/text.h"
#include "xml/core/reading.h"
#include "xml/core/schema.h"
#include "xml/objects.h"

namespace xml {
namespace {

os::Path Write(const char16_t* name, std::string_view text) {
  const os::Path file = com::testing::CaseFolder() / name;
  EXPECT_TRUE(os::WriteFile(file, text).ok());
  return file;
}

// Elements without a `Name` attribute show their own name. A blank follows each one, so a single
// element B gives "B ".
std::string Names(const std::vector<Node>& nodes) {
  std::string names;
  for (const Node& node : nodes) names += os::ToUtf8(node.Attribute(u"Name").value_or(node.Name())) + " ";
  return names;
}

TEST(Documents, AreWrittenAndReadAgain) {
  const Document document;
  EXPECT_TRUE(document.AddInstruction(u"xml", u"version=\"1.0\""));
  const Node root = document.AsNode().Append(document.CreateElement(u"Root"));
  const Node general = root.Append(document.CreateElement(u"General"));
  EXPECT_TRUE(general.SetAttribute(u"Id", u"1000"));
  // Holds two characters that must be escaped in the file and one, U+0001, that XML can't hold at
  // all.
  general.AddText(u"5 < 6 & ü\u0001");
  // A name can't start with a digit, nor hold a blank as the attribute's name below does.
  EXPECT_FALSE(document.CreateElement(u"2nd Code"));
  EXPECT_FALSE(general.SetAttribute(u"a b", u""));
  // A document has one top element, and Root already stands there.
  EXPECT_FALSE(document.AsNode().Append(document.CreateElement(u"Second")));
  const os::Path file = com::testing::CaseFolder() / u"a.xml";
  ASSERT_TRUE(document.Save(file).ok());
  std::string text;
  ASSERT_TRUE(os::ReadFile(file, &text).ok());
  // The declaration names UTF-8 although the instruction gave only the version.
  EXPECT_EQ(text,
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
            "<Root><General Id=\"1000\">5 &lt; 6 &amp; ü\uFFFD</General></Root>\n");
  const auto read = Read(file);
  ASSERT_TRUE(read);
  // Reading undoes the escapes, but the replaced character is lost for good.
  EXPECT_EQ(read->Root().Child(u"General").Text(), u"5 < 6 & ü\uFFFD");
}

TEST(Documents, NodesOutliveTheirPlace) {
  // Declared outside the block so that they are still there when `styles` is gone; from then on
  // only the nodes hold the tree.
  Node section, style;
  {
    const auto styles = Read(
        Write(u"s.xml", R"(<S xmlns="x:y"><A Name="one"><B Select="1"/></A><A Name="o'n&quot;e"/></S>)"));
    ASSERT_TRUE(styles);
    // The value has both kinds of quotation mark, so a lookup that simply put it in quotes would
    // break.
    style = styles->Root().ChildrenWhere(u"Name", u"o'n\"e").at(0);
    section = styles->Root().ChildrenWhere(u"Name", u"one").at(0);
    // B stands two levels below the top element, where `Children` wouldn't find it.
    EXPECT_EQ(Names(styles->Root().DescendantsWith(u"B", u"Select")), "B ");
    section.Remove();
    EXPECT_EQ(styles->Root().Children().size(), 1u);
    // Holds although the section stands nowhere at this point: B is still below it.
    EXPECT_FALSE(section.Child(u"B").Append(section)) << "a node can't stand in itself";
  }
  EXPECT_EQ(section.Child(u"B").Attribute(u"Select"), u"1");
  // Taken before the change of name, so the copy stays "one" while the original becomes "two".
  const Node copy = section.Copy();
  EXPECT_TRUE(section.SetAttribute(u"Name", u"two"));
  // The style still leads to the document, so the removed section is moved back into its own tree.
  style.document().Root().Append(section);
  style.document().Root().Append(copy);
  EXPECT_EQ(Names(style.document().Root().Children()), "o'n\"e two one ");
  // The top element's own "x:y" starts at offset 49, after 39 bytes of declaration and line end
  // and ten of the tag. A search from 50 therefore finds only a repeated one.
  EXPECT_EQ(style.document().Text().find("x:y", 50), std::string::npos) << "the namespace is declared once";

  const Document report;
  const Node root = report.AsNode().Append(report.CreateElement(u"Root"));
  EXPECT_TRUE(root.Append(copy).Child(u"B")) << "a copy, since it comes from another document";
  // The report's Root has no namespace, so the copied A has to declare its own.
  EXPECT_EQ(report.Text(),
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
            "<Root><A xmlns=\"x:y\" Name=\"one\"><B Select=\"1\"/></A></Root>\n");
}

TEST(Documents, ReadNothingButTheirFile) {
  // The file exists and could be read, so a failure below comes from the refusal and not from a
  // missing file.
  Write(u"secret", "secret");
  const std::string path = (com::testing::CaseFolder() / u"secret").Native();
  std::u16string why;
  EXPECT_FALSE(Read(Write(u"a.xml", "<!DOCTYPE a [<!ENTITY s SYSTEM \"" + path + "\">]><a>&s;</a>"),
                    Blanks::kKeep, &why));
  // The declaration was dropped, so the parser complains about the use of the entity, by name.
  EXPECT_TRUE(why.starts_with(u"Entity 's'"));
  // An entity whose text stands in the document itself still works.
  const auto inner = Read(Write(u"b.xml", "<!DOCTYPE a [<!ENTITY s \"fine\">]><a>&s;</a>"));
  ASSERT_TRUE(inner);
  EXPECT_EQ(inner->Root().Text(), u"fine");
  EXPECT_FALSE(Read(com::testing::CaseFolder() / u"missing.xml"));
}

// ---- schemas

constexpr char kSchema[] = R"(<Schema xmlns="urn:schemas-microsoft-com:xml-data"
    xmlns:dt="urn:schemas-microsoft-com:datatypes">
  <AttributeType name="Text"/>
  <AttributeType name="Select" dt:type="boolean"/>
  <ElementType name="Styles" content="eltOnly" model="closed"><group><element type="Header"/></group></ElementType>
  <ElementType name="Header" model="closed">
    <AttributeType name="Value" dt:type="enumeration" dt:values="First Every"/>
    <attribute type="Value" required="yes"/><attribute type="Text"/><attribute type="Select"/>
  </ElementType>
  <ElementType name="Size"><AttributeType name="Value" dt:type="int"/></ElementType>
</Schema>)";

TEST(Schemas, TellTypesAndWhatIsWrong) {
  Write(u"types.xdr", kSchema);
  // Header's `Value` is optional where it is declared, but the reference to it makes it required,
  // so Text alone fails. Select is boolean and takes 0 or 1, not yes. Colour fails because Header
  // is closed. Size is declared, yet the closed Styles names only Header. An empty Styles passes,
  // since no child is demanded.
  const std::pair<const char*, bool> cases[] = {
      {"<Header Value='Every' Text='a' Select='1'/>", true},
      {"", true},
      {"<Header Value='Never'/>", false},
      {"<Header Text='a'/>", false},
      {"<Header Value='First' Select='yes'/>", false},
      {"<Header Value='First' Colour='red'/>", false},
      {"<Size Value='1'/>", false},
      {"<Unknown/>", false},
  };
  for (const auto& [content, valid] : cases) {
    const auto document =
        Read(Write(u"s.xml", "<Styles xmlns='x-schema:types.xdr'>" + std::string(content) + "</Styles>"));
    const auto schema = Schema::Of(*document, com::testing::CaseFolder());
    ASSERT_TRUE(schema);
    EXPECT_EQ(schema->Accepts(*document), valid) << content;
    // Documents without a Header have nothing to ask here. The others are asked even when invalid,
    // because `TypeOf` goes by names and not by values.
    if (const Node header = document->Root().Child(u"Header")) {
      EXPECT_EQ(schema->TypeOf(header, u"Value").type, u"enumeration");
      EXPECT_EQ(schema->TypeOf(header, u"Value").words.at(1), u"Every");
    }
  }
  // As the top element, Size isn't held back by Styles. Its own `Value` is an int, unlike
  // Header's, so "a" doesn't fit.
  const auto size = Read(Write(u"t.xml", "<Size xmlns='x-schema:types.xdr' Value='a'/>"));
  EXPECT_FALSE(Schema::Of(*size, com::testing::CaseFolder())->Accepts(*size));
  // The first and the last lead out of the folder, the middle one to no file. All give no schema,
  // which differs from a schema that accepts everything.
  for (const char* address : {"../types.xdr", "missing.xdr", "/types.xdr"}) {
    const auto document = Read(Write(u"s.xml", "<Styles xmlns='x-schema:" + std::string(address) + "'/>"));
    EXPECT_FALSE(Schema::Of(*document, com::testing::CaseFolder())) << address;
  }
  // Without a namespace that names a schema, everything is valid and every attribute is a string.
  const auto plain = Read(Write(u"s.xml", "<Styles Any='thing'/>"));
  const auto none = Schema::Of(*plain, com::testing::CaseFolder());
  EXPECT_TRUE(none->Accepts(*plain));
  EXPECT_EQ(none->TypeOf(plain->Root(), u"Any").type, u"string");
}

// ---- objects

TEST(XmlObjects, BuildDocuments) {
  com::Ref<IXmlDocument> document;
  com::Ref<IXmlNode> root, section, refused;
  // Goes through the class list of the library, unlike `ObjectOf`.
  ASSERT_EQ(com::CreateObject(CLSID_HostXmlDocument, &document), S_OK);
  ASSERT_EQ(document->CreateElement(com::String(u"Root").get(), root.Out()), S_OK);
  ASSERT_EQ(document->CreateElement(com::String(u"Points").get(), section.Out()), S_OK);
  EXPECT_EQ(document->CreateElement(com::String(u"2nd Code").get(), refused.Out()), E_FAIL);
  EXPECT_EQ(document->AppendChild(root), S_OK);
  EXPECT_EQ(root->AppendChild(section), S_OK);
  // Both belong to one document, so the failure comes from the tree: the root already holds the
  // section.
  EXPECT_EQ(section->AppendChild(root), E_FAIL);
  // The document's object gives the node above the top element, and from there the way leads back
  // to the document. Points has no `Name`, so its element name shows.
  EXPECT_EQ(Names(CoreOf(document).document().Root().Children()), "Points ");

  com::Ref<IXmlDocument> other;
  ASSERT_EQ(com::CreateObject(CLSID_HostXmlDocument, &other), S_OK);
  // The core would append a copy here; the interface refuses instead.
  EXPECT_EQ(other->AppendChild(section), E_INVALIDARG);
  EXPECT_FALSE(CoreOf(nullptr));
}

}  // namespace
}  // namespace xml
