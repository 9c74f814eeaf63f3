/*
 * Lets the user edit a working list of a container's non-import templates and brings the container
 * into line with it on Apply. Opening the page copies names and descriptions into entries_, and
 * adding, deleting and renaming change just that copy. An entry keeps its reference to the stored
 * template, and by this identity, not by name, Apply tells what was deleted, renamed or added.
 * List rows carry indexes into entries_, so the list is rebuilt whenever the entries change.
 */
#include "textport/pages/templates_page.h"

#include <algorithm>

#include "com/module.h"
#include "idl/host_labels.h"
#include "os/text.h"
#include "textport/resource_ids.h"
#include "ui/controls/controls.h"

namespace textport {
namespace {

// Its place in the container; -1: it isn't there.
int32_t PlaceOf(IFormatTemplateContainer* container, ISurveyFormatTemplate* wanted) {
  int32_t count = 0;
  container->get_Count(&count);
  // Compares objects and not names, since a name may be changing while the place is needed. Places
  // shift with each deletion or addition, so a result holds only until the next one.
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyFormatTemplate> each;
    if (SUCCEEDED(container->get_Template(i, each.Out())) && com::SameObject(each, wanted)) return i;
  }
  return -1;
}

}  // namespace

TemplatesPage::TemplatesPage() : PropertyPage({.dialog = IDD_TEMPLATES, .title = IDS_TEMPLATES_PAGE}) {}

bool TemplatesPage::OnInitDialog() {
  const auto container = FirstObject<IFormatTemplateContainer>();
  com::Ref<ISurveyFormatTemplate> current;
  int32_t count = 0;
  // The first entry is shown if the current template isn't found among the entries.
  std::size_t chosen = 0;
  entries_.clear();
  if (!container || FAILED(container->get_Count(&count))) return true;
  container->get_CurrentTemplate(voskSurveyDataExport, current.Out());
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyFormatTemplate> each;
    voskSurveyFormatTemplateUsageType usage = voskSurveyImportTemplate;
    com::String name, description;
    if (FAILED(container->get_Template(i, each.Out())) || FAILED(each->get_UsageType(&usage))) continue;
    // Import templates never enter the list. Apply has to pass over them by the same test, or it
    // would take them for deleted.
    if (usage == voskSurveyImportTemplate) continue;
    each->get_Name(name.Out());
    each->get_Description(description.Out());
    // The entry is appended next, so the present size is its index.
    if (com::SameObject(each, current)) chosen = entries_.size();
    entries_.push_back({each, name.str(), description.str()});
  }
  ShowEntries(chosen);
  SetDirty(false);
  return true;
}

void TemplatesPage::ShowEntries(std::size_t chosen) {
  ui::Choices list(Item(IDC_TEMPLATES));
  list.Clear();
  for (std::size_t i = 0; i < entries_.size(); ++i) list.Add(entries_[i].name, static_cast<ui::LPARAM>(i));
  // Selecting from code sends no CBN_SELCHANGE, so OnCommand can call this method without being
  // called again.
  list.SelectData(static_cast<ui::LPARAM>(chosen));
  ui::SetDlgItemText(hwnd(), IDC_TEMPLATE_DESCRIPTION,
                     chosen < entries_.size() ? entries_[chosen].description : u"");
}

std::size_t TemplatesPage::Chosen() const {
  // No selection gives -1, which as size_t is the largest value and is cut down to the number of
  // entries. With three entries the answer is then 3, one past the last.
  return std::min(entries_.size(),
                  static_cast<std::size_t>(ui::Choices(Item(IDC_TEMPLATES)).SelectedData(-1)));
}

void TemplatesPage::OnCommand(int id, int code) {
  if (id == IDC_TEMPLATES && code == ui::CBN_SELCHANGE) {
    ShowEntries(Chosen());
    SetDirty(true);
  } else if (code == ui::BN_CLICKED) {
    if (id == IDC_ADD_TEMPLATE) Add();
    if (id == IDC_DELETE_TEMPLATE) Delete();
    if (id == IDC_RENAME_TEMPLATE) Rename();
  }
}

std::u16string TemplatesPage::AskName(int caption) const {
  com::Ref<IHostTextPageObject> prompt;
  VARIANT_BOOL ok = VARIANT_FALSE;
  com::String typed;
  const os::Resources& texts = os::ModuleResources();
  // The tests run in order: the dialog must exist, run without error and be confirmed before its
  // text is fetched.
  if (FAILED(com::CreateObject(CLSID_HostTextPageObject, &prompt)) ||
      FAILED(prompt->DoModal(com::String(texts.String(caption)).get(),
                             com::String(texts.String(IDS_TEMPLATE_NAME_PROMPT)).get(), nullptr,
                             static_cast<int32_t>(hwnd()), &ok)) ||
      !ok || FAILED(prompt->get_Text(typed.Out()))) {
    return {};
  }
  // The name is trimmed before it is compared, so blanks around it don't make it a different one,
  // and blanks alone give an empty name.
  const std::u16string name(os::Trim(typed));
  const bool taken =
      std::ranges::any_of(entries_, [&](const Entry& entry) { return os::EqualNoCase(entry.name, name); });
  return taken ? std::u16string() : name;
}

void TemplatesPage::Add() {
  const std::u16string name = AskName(IDS_ADD_TEMPLATE);
  if (name.empty()) return;
  entries_.push_back({nullptr, name, os::Text(IDS_DEFAULT_DESCRIPTION)});
  // The new entry is the last one, and it is selected at once so that its description is shown.
  ShowEntries(entries_.size() - 1);
  SetDirty(true);
}

void TemplatesPage::Delete() {
  const std::size_t chosen = Chosen();
  const os::Resources& texts = os::ModuleResources();
  if (chosen == entries_.size()) return;
  // One entry has to remain. This also ensures that the list has a neighbour to select below.
  if (entries_.size() == 1) {
    ui::MessageBox(hwnd(), texts.String(IDS_LAST_TEMPLATE), texts.String(IDS_TEMPLATES_CAPTION),
                   ui::MB_ICONEXCLAMATION);
    return;
  }
  const ui::Choices list(Item(IDC_TEMPLATES));  // sorted, unlike the entries
  const int row = list.Selected();
  // The row above is selected next, or for the first row the one below it. Its index has to be
  // read before the list is rebuilt.
  const auto next = static_cast<std::size_t>(list.Data(row > 0 ? row - 1 : 1));
  entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(chosen));
  // Entries behind the erased one move down by one. Deleting index 1 with index 3 next selects 2;
  // with index 0 next it stays 0.
  ShowEntries(next > chosen ? next - 1 : next);
  SetDirty(true);
}

void TemplatesPage::Rename() {
  const std::size_t chosen = Chosen();
  // The dialog opens only if there is an entry to rename.
  const std::u16string name = chosen < entries_.size() ? AskName(IDS_RENAME_TEMPLATE) : u"";
  if (name.empty()) return;
  entries_[chosen].name = name;
  ShowEntries(chosen);
  SetDirty(true);
}

HRESULT TemplatesPage::Apply() {
  const auto container = FirstObject<IFormatTemplateContainer>();
  const std::size_t chosen = Chosen();
  int32_t count = 0;
  if (!container) return E_FAIL;
  RETURN_IF_FAILED(container->get_Count(&count));
  // Goes backwards, because a deletion moves the later templates down. Of places 0 to 2, removing
  // 2 leaves 0 and 1 valid for the rest of the loop.
  for (int32_t i = count - 1; i >= 0; --i) {
    com::Ref<ISurveyFormatTemplate> each;
    voskSurveyFormatTemplateUsageType usage = voskSurveyImportTemplate;
    RETURN_IF_FAILED(container->get_Template(i, each.Out()));
    RETURN_IF_FAILED(each->get_UsageType(&usage));
    const bool kept = std::ranges::any_of(
        entries_, [&](const Entry& entry) { return com::SameObject(entry.stored, each); });
    if (usage != voskSurveyImportTemplate && !kept) RETURN_IF_FAILED(container->DeleteTemplate(i, nullptr));
  }
  // Names may have changed places: all that get another one go out before the first comes back.
  std::vector<const Entry*> added;
  // The vector above keeps pointers to these entries, so entries_ mustn't grow or shrink before
  // the second loop is done.
  for (Entry& entry : entries_) {
    com::String name;
    if (entry.stored) {
      RETURN_IF_FAILED(entry.stored->get_Name(name.Out()));
      // Compared exactly, so a change of case alone also takes the template out and puts it back
      // under the new spelling.
      if (name == entry.name) continue;
      // The entry's own reference keeps the template alive while it is out of the container.
      RETURN_IF_FAILED(container->DeleteTemplate(PlaceOf(container, entry.stored), nullptr));
    } else {
      com::Ref<FormatTemplate> made;
      RETURN_IF_FAILED(com::Create(&made, voskSurveyExportTemplate, entry.name));
      RETURN_IF_FAILED(made->put_Description(com::String(entry.description).get()));
      entry.stored = made;
    }
    added.push_back(&entry);
  }
  // If "A" and "B" have swapped names, both are out by now, so neither meets the other's old name
  // when it is added.
  for (const Entry* entry : added) {
    RETURN_IF_FAILED(entry->stored.As<IAsciiFormatTemplate>()->put_Name(com::String(entry->name).get()));
    RETURN_IF_FAILED(container->AddTemplate(entry->stored));
  }
  if (chosen < entries_.size()) {
    // The place is looked up only now, since the deletions and additions above have changed the
    // order.
    RETURN_IF_FAILED(container->SetCurrentTemplate(PlaceOf(container, entries_[chosen].stored)));
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace textport
