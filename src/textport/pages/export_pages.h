// Pages of the wizard that edits an export template. They write into its definition when they are applied.
#pragma once

#include <vector>

#include "common/pages/property_page.h"
#include "idl/host_fields.h"
#include "idl/textport.h"
#include "textport/resource_ids.h"
#include "ui/controls/controls.h"

namespace textport {

// The fields that points can be exported and sorted by, as people see them.
struct OfferedField {
  std::u16string name, alias;
  HostFieldType type;
};
std::vector<OfferedField> OfferedFields();

template <class Self>
class ExportPage : public common::PropertyPage<Self> {
 public:
  using common::PropertyPage<Self>::PropertyPage;

 protected:
  bool OnInitDialog() override {
    if (const auto edited = this->template FirstObject<IAsciiFormatTemplate>()) {
      edited->get_AsciiExportDefinition(definition_.Out());
    }
    if (definition_) static_cast<Self*>(this)->Fill();
    this->SetDirty(false);
    return true;
  }
  IAsciiExportDefinition* definition() const { return definition_; }

 private:
  com::Ref<IAsciiExportDefinition> definition_;
};

// Separator, order of the points, titles.
class SettingsPage final : public ExportPage<SettingsPage> {
 public:
  SettingsPage();
  void Fill();
  HRESULT Apply() override;

 private:
  void OnCommand(int id, int code) override;
  std::vector<OfferedField> fields_;
};

// Which values are written, and in which order.
class AttributesPage final : public ExportPage<AttributesPage> {
 public:
  AttributesPage();
  ~AttributesPage() override;
  void Fill();
  HRESULT Show(uint32_t how) override;
  HRESULT Apply() override;

 private:
  void OnCommand(int id, int code) override;
  bool HasSelected();  // else the user is told
  void Add(const OfferedField& field);
  void ShowSelected(int row);

  std::vector<OfferedField> available_, selected_;
  std::vector<ui::HICON> icons_;
};

// Texts before and behind the points.
class HeaderPage final : public ExportPage<HeaderPage> {
 public:
  HeaderPage();
  void Fill();
  HRESULT Apply() override;

 private:
  void OnCommand(int id, int code) override;
};

}  // namespace textport
