// The pages of a report: its files laid out for the paper that is set up.
#pragma once

#include <functional>
#include <memory>

#include "html/painters.h"
#include "reporter/print_preview.h"
#include "ui/dialogs/common_dialogs.h"

namespace reporter {

// Tells the user that something will be missing.
using Warn = std::function<void(const std::u16string& text)>;

class ReportPages {
 public:
  // Reads the files. False: there is no report.
  bool Read(const PreviewParameters& parameters, const Warn& warn);
  // Margins that leave no room become the usual ones.
  void LayOut(ui::PageSetup* setup, const Warn& warn);

  const html::Paper& paper() const { return paper_; }
  const std::vector<html::Page>& pages() const { return pages_; }
  std::u16string_view title() const { return data_ ? data_->layout.title : std::u16string_view(); }

 private:
  struct Part {
    std::string bytes;
    os::Path folder;
    html::Layout layout;
  };
  std::optional<Part> ReadPart(const os::Path& file, const Warn& warn, int missing) const;
  int LayOutParts();  // how wide the widest is
  void AddPageTexts(const ui::PageSetup& setup);

  std::optional<Part> data_, header_, remarks_, footer_;
  bool headerEverywhere_ = false, footerEverywhere_ = false, automaticBreaks_ = false;
  html::Paper paper_;
  std::vector<html::Page> pages_;
  std::vector<std::unique_ptr<html::Layout>> pageTexts_;  // header and footer of the page set-up
};

}  // namespace reporter
