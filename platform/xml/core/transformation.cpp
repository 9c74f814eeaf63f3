/*
 * Compiles XSLT style sheets with libxslt and applies them to documents. While either is going on,
 * a `Work` on the stack tells the callbacks of this thread which folder may be read and where
 * complaints go. `LoadBeside` answers requests for further files from that folder, and `Complain`
 * collects the first message. Because a `Work` clears the thread's pointer when it ends, two must
 * not be nested on one thread.
 */
#include "xml/core/transformation.h"

#include <libxml/uri.h>
#include <libxslt/documents.h>
#include <libxslt/security.h>
#include <libxslt/transform.h>
#include <libxslt/xsltInternals.h>
#include <libxslt/xsltutils.h>

#include <cstdarg>
#include <filesystem>

#include "os/text.h"
#include "xml/core/tree.h"

namespace xml {
namespace {

// What the style sheet at work on this thread may read, and its first complaint.
struct Work {
  explicit Work(const os::Path& folder, std::u16string* why);
  ~Work();
  std::filesystem::path folder;
  std::u16string* why;
  int lines = 0;
};
thread_local Work* work = nullptr;

// Messages come in pieces: the place on a line, the reason on the next, then more that nobody needs.
void Complain(void*, const char* format, ...) {
  // With "place\n" and "reason\n" the count reaches 2, and all that follows is dropped, also the
  // rest of the same piece.
  if (!work || !work->why || work->lines == 2) return;
  char text[1000];
  va_list arguments;
  va_start(arguments, format);
  vsnprintf(text, sizeof text, format, arguments);
  va_end(arguments);
  for (const char16_t c : os::FromUtf8(text)) {
    if (work->lines < 2) *work->why += c;
    work->lines += c == u'\n';
  }
}

// xsl:include, xsl:import and document().
xmlDoc* LoadBeside(const xmlChar* uri, xmlDict* dictionary, int, void*, xsltLoadType) {
  // Without a `Work` on this thread there is no folder to measure against, so nothing is loaded.
  if (!work) return nullptr;
  std::string_view address = Plain(uri);
  if (address.starts_with("file://")) address.remove_prefix(7);
  char* path = xmlURIUnescapeString(address.data(), static_cast<int>(address.size()), nullptr);
  std::error_code missing;
  // Resolves links and ".." and fails for a missing file, so the comparison below is between real
  // places.
  const std::filesystem::path file = std::filesystem::canonical(path ? path : "", missing);
  xmlFree(path);
  if (missing) return nullptr;
  const std::filesystem::path inside = file.lexically_relative(work->folder);
  // For the folder /a/b, /a/b/c/x.xsl gives "c/x.xsl" and passes, while /a/x.xml gives "../x.xml"
  // and is refused. The result is empty if the folder itself couldn't be resolved, and then
  // nothing is loaded.
  if (inside.empty() || *inside.begin() == "..") return nullptr;
  return Parse(os::Path::FromNative(file.native()), 0, nullptr, dictionary);
}

Work::Work(const os::Path& place, std::u16string* reason) : why(reason) {
  // The loader is one for the whole process, so it is set once; the folder that counts comes from
  // the thread's `work`.
  [[maybe_unused]] static const bool ready = [] {
    xsltSetLoaderFunc(LoadBeside);
    return true;
  }();
  std::error_code missing;
  folder = std::filesystem::canonical(place.Native(), missing);
  if (why) why->clear();
  work = this;
  xsltSetGenericErrorFunc(nullptr, Complain);
  xmlSetGenericErrorFunc(nullptr, Complain);
}
Work::~Work() {
  xsltSetGenericErrorFunc(nullptr, nullptr);
  xmlSetGenericErrorFunc(nullptr, nullptr);
  work = nullptr;
}

std::string CodePageName() {
  const uint32_t page = os::AnsiCodePage();
  // 1252 gives "windows-1252".
  return page == 65001 ? "UTF-8" : "windows-" + std::to_string(page);
}

}  // namespace

std::shared_ptr<StyleSheet> StyleSheet::Read(const os::Path& file, std::u16string* why) {
  const os::Path folder = file.Absolute().Folder();
  // Done before `Work` starts, because that clears `why`; a parser's complaint returns before it
  // could be lost.
  xmlDoc* document = Parse(file, 0, why);
  if (!document) return nullptr;
  const Work here(folder, why);
  xsltStylesheet* sheet = xsltParseStylesheetDoc(document);
  if (!sheet) {
    // The document passes to the style sheet only on success; from then on `xsltFreeStylesheet`
    // frees both.
    xmlFreeDoc(document);
    return nullptr;
  }
  // libxslt can hand back a style sheet although parts of it didn't compile.
  if (sheet->errors > 0) {
    xsltFreeStylesheet(sheet);
    return nullptr;
  }
  xmlFree(sheet->encoding);
  // Replaces whatever encoding `xsl:output` asked for. It has to be a libxml2 copy, since the
  // style sheet frees it with `xmlFree`, and the name here is a temporary.
  sheet->encoding = xmlStrdup(Xml(CodePageName()));
  return std::make_shared<StyleSheet>(folder, sheet);
}

StyleSheet::~StyleSheet() { xsltFreeStylesheet(sheet_); }

std::optional<std::string> StyleSheet::Transform(const Document& source, std::u16string* why,
                                                 unsigned long mostSteps) const {
  const Work here(folder_, why);
  xsltTransformContext* context = xsltNewTransformContext(sheet_, source.tree()->document);
  xsltSecurityPrefs* rights = xsltNewSecurityPrefs();
  // Reading files isn't forbidden here, as `LoadBeside` decides about that.
  for (const xsltSecurityOption option : {XSLT_SECPREF_WRITE_FILE, XSLT_SECPREF_CREATE_DIRECTORY,
                                          XSLT_SECPREF_READ_NETWORK, XSLT_SECPREF_WRITE_NETWORK})
    xsltSetSecurityPrefs(rights, option, xsltSecurityForbid);
  xsltSetCtxtSecurityPrefs(rights, context);
  context->opLimit = mostSteps;
  context->xpathCtxt->opLimit = 20 * mostSteps;  // a report on ten thousand measurements takes 28 million

  xmlDoc* result =
      xsltApplyStylesheetUser(sheet_, source.tree()->document, nullptr, nullptr, nullptr, context);
  std::optional<std::string> bytes;
  xmlChar* text = nullptr;
  int size = 0;
  // A run that was broken off may still leave a partial tree, so the state counts as well as the
  // result.
  if (result && context->state == XSLT_STATE_OK &&
      xsltSaveResultToString(&text, &size, result, sheet_) == 0) {
    // An empty output may come as a null pointer; it gives empty bytes, not none.
    bytes.emplace(text ? reinterpret_cast<char*>(text) : "", static_cast<std::size_t>(size));
  }
  xmlFree(text);
  xmlFreeDoc(result);
  xsltFreeTransformContext(context);
  xsltFreeSecurityPrefs(rights);
  return bytes;
}

}  // namespace xml
