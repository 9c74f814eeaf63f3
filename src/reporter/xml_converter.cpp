/*
 * Turns an XML source, given as a document object or as a string, into an HTML file by means of a
 * style sheet. The compiled sheet stays in sheet_ between calls, so a later call may leave its
 * file name out. reason_ is emptied when a conversion starts and takes the message of the reading,
 * transforming or writing step that fails.
 */
#include "reporter/xml_converter.h"

#include "com/variant.h"
#include "common/registry_values.h"
#include "os/files.h"
#include "xml/core/reading.h"
#include "xml/objects.h"

namespace reporter {
namespace {

HRESULT ReadSource(const VARIANT& source, std::optional<xml::Document>* document, std::u16string* reason) {
  if (source.vt == VT_UNKNOWN || source.vt == VT_DISPATCH) {
    const xml::Node node = xml::CoreOf(source.punkVal);
    // Only the document node stands for the whole document; an element inside it is refused.
    if (!node || node != node.document().AsNode()) return E_INVALIDARG;
    *document = node.document();
    return S_OK;
  }
  if (source.vt != VT_BSTR || com::View(source.bstrVal).empty()) return E_INVALIDARG;
  *document = xml::Read(com::View(source.bstrVal), xml::Blanks::kKeep, reason);
  return *document ? S_OK : E_FAIL;
}

}  // namespace

bool IsDebugging() {
  int32_t value = 0;
  common::RegReadDWORD(os::RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk\\XmlReport"), u"SaveReportXml", 0,
                       &value);
  return value != 0;
}

// The file is written in one go, so a failure leaves the old one as it was.
HRESULT XmlConverter::Xml2HtmlFile(VARIANT Xml, BSTR XslFileName, BSTR HtmlFileName) {
  const std::u16string_view sheetFile = com::View(XslFileName), htmlFile = com::View(HtmlFileName);
  if (htmlFile.empty() || (!sheet_ && sheetFile.empty())) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    reason_.clear();
    std::optional<xml::Document> source;
    RETURN_IF_FAILED(ReadSource(Xml, &source, &reason_));
    // Read only while none is kept: with sheet_ set, XslFileName isn't looked at.
    if (!sheet_) sheet_ = xml::StyleSheet::Read(sheetFile, &reason_);
    if (!sheet_) return E_FAIL;
    const std::optional<std::string> html = sheet_->Transform(*source, &reason_);
    if (!html) return E_FAIL;
    const os::Status written = os::ReplaceFile(htmlFile, *html);
    if (!written.ok()) reason_ = written.message();
    // Dropped after the conversion, so the next call reads the sheet again and must name its file.
    if (IsDebugging()) sheet_.reset();
    return com::ResultOf(written);
  });
}

}  // namespace reporter
