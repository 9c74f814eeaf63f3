#pragma once

#include <vector>

#include "common/pages/property_page.h"
#include "idl/transfercore.h"
#include "textport/format_template.h"

namespace textport {

// The export templates of a format: adding, deleting and renaming them, and choosing the current one. Nothing
// is stored before the page is applied.
class TemplatesPage final : public common::PropertyPage<TemplatesPage> {
 public:
  TemplatesPage();
  HRESULT Apply() override;

 private:
  struct Entry {
    com::Ref<ISurveyFormatTemplate> stored;  // null: new
    std::u16string name, description;
  };
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Add();
  void Delete();
  void Rename();
  void ShowEntries(std::size_t chosen);
  std::size_t Chosen() const;  // as many as there are entries: none
  // Empty: given up, or another entry has the name.
  std::u16string AskName(int caption) const;

  std::vector<Entry> entries_;
};

}  // namespace textport
