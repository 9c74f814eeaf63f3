/*
 * Turns the report into a file, for the preview or for saving. MakeReport gets the XML document,
 * WriteHtml adds the current style and runs the selected style sheet over it, and Preview and Save
 * put these steps together. Preview first stores the style as the last used one; Save writes HTML
 * or the bare XML, depending on the extension.
 */
#include "common/values/filled_text.h"
#include "os/files.h"
#include "os/text.h"
#include "reporter/print_preview.h"
#include "reporter/report_page.h"
#include "reporter/resource_ids.h"
#include "ui/dialogs/common_dialogs.h"
#include "xml/objects.h"

namespace reporter {

// An empty result means that the error has been shown already, so callers just return.
std::optional<xml::Document> ReportPage::MakeReport(bool emptyTags) const {
  com::Ref<IUnknown> document;
  VARIANT_BOOL changed = VARIANT_FALSE;
  if (report_) report_->CreateXmlReport(emptyTags ? VARIANT_TRUE : VARIANT_FALSE, document.Out(), &changed);
  if (const xml::Node node = xml::CoreOf(document)) return node.document();
  ShowError(os::Text(IDS_NO_DOCUMENT));
  return std::nullopt;
}

// With the style as the last child, which the style sheet reads.
bool ReportPage::WriteHtml(const xml::Document& report, const os::Path& file) {
  const std::optional<os::Path> sheet = SelectedSheet();
  if (!sheet || !report.Root() || !working_ || !report.Root().Append(working_)) return false;
  // Saved after the style was appended, so the debug copy is just what the style sheet gets.
  if (IsDebugging()) (void)report.Save(os::TemporaryFolder() / u"DebugReport.xml");
  const com::Variant source(static_cast<IUnknown*>(xml::ObjectOf(report).get()));
  const HRESULT result =
      converter_->Xml2HtmlFile(source, com::String(sheet->text()).get(), com::String(file.text()).get());
  if (FAILED(result)) ShowError(common::FilledText(IDS_NO_REPORT, {sheet->text(), converter_->reason()}));
  return SUCCEEDED(result);
}

// What was seen last stands among the styles.
bool ReportPage::StoreLastUsed() {
  constexpr std::u16string_view kLastUsed = u"Last Used";
  if (!working_) return false;
  ui::Choices styles(Item(IDC_STYLES));
  working_.SetAttribute(u"Name", kLastUsed);
  // A copy goes among the styles, since WriteHtml appends working_ itself to the report.
  const xml::Node copy = working_.Copy();
  for (const xml::Node& old : styles_.styles().ChildrenWhere(u"Name", kLastUsed)) old.Remove();
  if (!styles_.styles().Append(copy) || !SaveStylesFile(kLastUsed)) return false;
  // The list may have this row from an earlier time, but the node behind it was removed above, so
  // the row must lead to the new copy.
  const int row = styles.Find(kLastUsed);
  if (row < 0) {
    AddStyle(copy);
  } else {
    styleNodes_[styles.Data(row)] = copy;
  }
  return true;
}

void ReportPage::Preview() {
  const os::Path file = os::TemporaryFolder() / u"BenchwiseReport.htm";
  {
    // The wait cursor ends with this block, before the preview opens.
    const ui::WaitCursor wait;
    if (!StoreLastUsed()) return;
    const std::optional<xml::Document> report = MakeReport(IsDebugging());
    if (!report) return;
    (void)os::DeleteFile(file);  // an older report must never pass for this one
    if (!WriteHtml(*report, file)) return;
  }
  ShowPrintPreview(hwnd(), {.source = file,
                            .files = PageFilesOf(styles_, working_),
                            .automaticBreaks = ui::IsChecked(Item(IDC_AUTO_PAGE_BREAK))});
}

void ReportPage::Save() {
  const auto text = [](int id) { return os::Text(id); };
  const std::optional<std::u16string> chosen = ui::ChooseFile(
      hwnd(),
      {.save = true,
       .filter = text(IDS_HTML_FILES) + u" (*.htm)|*.htm|" + text(IDS_XML_FILES) + u" (*.xml)|*.xml||",
       .defaultExtension = u"htm",
       .initialName = text(IDS_UNTITLED)});
  if (!chosen) return;
  const ui::WaitCursor wait;
  const os::Path file = *chosen;
  // The extension of the chosen file decides, not the filter, and .HTM counts as .htm.
  const std::u16string extension = os::Lower(file.Extension());
  const bool html = extension == u".htm" || extension == u".html";
  if (!html && extension != u".xml") return ShowError(common::FilledText(IDS_WRONG_EXTENSION, {file.text()}));
  const std::optional<xml::Document> report = MakeReport(false);
  if (!report) return;
  // The XML is saved without the style, which only WriteHtml appends.
  if (html) {
    WriteHtml(*report, file);
  } else if (!report->Save(file).ok()) {
    ShowError(common::FilledText(IDS_NOT_WRITTEN, {file.text()}));
  }
}

}  // namespace reporter
