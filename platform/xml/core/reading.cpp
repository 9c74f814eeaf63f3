/*
 * Reads a file's bytes and has libxml2 parse them in memory. `Read` wraps the resulting tree in a
 * `Document`, while code that needs the bare tree calls `Parse` itself. The parser gets its entity
 * handler, then its dictionary, then the document's address, all before the parse starts.
 */
#include "xml/core/reading.h"

#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/uri.h>

#include "os/files.h"
#include "os/text.h"
#include "xml/core/tree.h"

namespace xml {
namespace {

// Entities that stand for other files are never declared, so a document that uses one is no XML.
void DeclareInternal(void* context, const xmlChar* name, int type, const xmlChar* publicId,
                     const xmlChar* systemId, xmlChar* content) {
  // Parameter entities are dropped here as well, internal ones included.
  if (type == XML_INTERNAL_GENERAL_ENTITY)
    xmlSAX2EntityDecl(context, name, type, publicId, systemId, content);
}

}  // namespace

xmlDoc* Parse(const os::Path& file, int options, std::u16string* why, xmlDict* dictionary) {
  std::string bytes;
  const os::Status read = os::ReadFile(file, &bytes);
  if (!read.ok() || bytes.size() > INT32_MAX) {
    if (why) *why = read.message();
    return nullptr;
  }
  xmlParserCtxt* parser = xmlNewParserCtxt();
  parser->sax->entityDecl = DeclareInternal;
  if (dictionary) {
    xmlDictFree(parser->dict);
    parser->dict = dictionary;
    // `xmlFreeParserCtxt` below gives back one reference, so this one keeps the caller's own
    // intact.
    xmlDictReference(dictionary);
  }
  // Escaped, the path becomes the document's URL, against which relative references inside it are
  // resolved.
  xmlChar* address = xmlPathToURI(Xml(file.Absolute().Native()));
  xmlDoc* document = xmlCtxtReadMemory(
      parser, bytes.data(), static_cast<int>(bytes.size()), reinterpret_cast<const char*>(address), nullptr,
      options | XML_PARSE_NONET | XML_PARSE_NOENT | XML_PARSE_NOERROR | XML_PARSE_NOWARNING);
  xmlFree(address);
  // The message belongs to the parser, so it is copied before the parser is freed.
  if (!document && why)
    *why = os::Trim(os::FromUtf8(parser->lastError.message ? parser->lastError.message : ""));
  xmlFreeParserCtxt(parser);
  return document;
}

std::optional<Document> Read(const os::Path& file, Blanks blanks, std::u16string* why) {
  xmlDoc* document = Parse(file, blanks == Blanks::kDrop ? XML_PARSE_NOBLANKS : 0, why);
  if (!document) return std::nullopt;
  return Document(std::make_shared<Tree>(document));
}

}  // namespace xml
