#pragma once

#include "com/errors.h"
#include "com/object.h"
#include "idl/reporter.h"
#include "xml/core/transformation.h"

namespace reporter {

class XmlConverter final : public com::Object<XmlConverter, IXmlConverter, com::ReportsErrors<>> {
 public:
  HRESULT Xml2HtmlFile(VARIANT Xml, BSTR XslFileName, BSTR HtmlFileName) override;
  HRESULT Html2HtmlReport(BSTR, BSTR, BSTR, BSTR) override { return E_NOTIMPL; }

  // Why the last conversion failed, in the words of the parser or the style sheet.
  const std::u16string& reason() const { return reason_; }

 private:
  std::shared_ptr<xml::StyleSheet> sheet_;
  std::u16string reason_;
};

// Kept files of the last report, and style sheets read anew each time: for those who write style sheets.
bool IsDebugging();

}  // namespace reporter
