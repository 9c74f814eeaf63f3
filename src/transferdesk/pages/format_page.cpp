/*
 * Lets the user choose, make, edit and delete the templates of a survey format and choose its
 * operation code handler. Open asks the format of the definition's converter for both containers;
 * a format may have either, both or none, and a part without a container stays unfilled. The lists
 * hold indexes into templates_ and handlers_, which Template and Handler turn back into objects.
 * Choosing and deleting only change the page and make it dirty; Apply carries them out in the
 * containers.
 */
#include "transferdesk/pages/format_page.h"

#include <algorithm>

#include "transferdesk/pages/new_template.h"

namespace transferdesk {
namespace {

template <class T>
std::u16string NameOf(const com::Ref<T>& object) {
  // A null object gives an empty text, so callers needn't check whether something is chosen.
  com::String name;
  if (object) object->get_Name(name.Out());
  return name.str();
}
template <class T>
std::u16string DescriptionOf(const com::Ref<T>& object) {
  com::String description;
  if (object) object->get_Description(description.Out());
  return description.str();
}
template <class T>
bool CanEdit(const com::Ref<T>& object) {
  VARIANT_BOOL can = VARIANT_FALSE;
  return object && SUCCEEDED(object->get_CanEdit(&can)) && can;
}
template <class T>
com::Ref<T> Chosen(ui::HWND list, const std::vector<com::Ref<T>>& all) {
  // With nothing selected the -1 becomes the largest size_t, fails the comparison and gives null,
  // just as an index past the end does.
  const auto place = static_cast<std::size_t>(ui::Choices(list).SelectedData(-1));
  return place < all.size() ? all[place] : nullptr;
}

}  // namespace

FormatPage::FormatPage()
    : ExchangePage({.dialog = IDD_FORMAT,
                    .title = IDS_FORMAT_PAGE,
                    .helpFile = IDS_FORMAT_HELP,
                    .description = IDS_FORMAT_PAGE_DESCRIPTION}) {}

void FormatPage::Open() {
  com::Ref<ISurveyConverter> converter;
  com::Ref<ISurveyFormat> format;
  definition()->get_SurveyConverter(converter.Out());
  if (converter) converter->get_SurveyFormat(format.Out());
  // Null when the format doesn't have this interface. The template methods use container_
  // unchecked, so they count on it being there.
  container_ = format.As<IFormatTemplateContainer>();
  handlerContainer_ = format.As<IOperationCodeHandlerContainer>();
  if (container_) ReadTemplates();
  if (handlerContainer_) ReadHandlers();
  SetDirty(false);
}

com::Ref<ISurveyFormatTemplate> FormatPage::Template() const {
  return Chosen(Item(IDC_TEMPLATE), templates_);
}
com::Ref<IOperationCodeHandler> FormatPage::Handler() const { return Chosen(Item(IDC_HANDLER), handlers_); }

// ---- templates

void FormatPage::ReadTemplates() {
  com::Ref<ISurveyFormatTemplate> current;
  int32_t count = 0;
  int chosen = 0;
  templates_.clear();
  deleted_.clear();
  container_->get_CurrentTemplate(IsImport() ? voskSurveyDataImport : voskSurveyDataExport, current.Out());
  container_->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyFormatTemplate> one;
    voskSurveyFormatTemplateUsageType usage;
    if (FAILED(container_->get_Template(i, one.Out())) || !one || FAILED(one->get_UsageType(&usage)))
      continue;
    // A template for both directions is listed in either wizard, one for a single direction only
    // in its own.
    if (usage != voskSurveyImportAndExportTemplate && usage != Usage()) continue;
    // Taken before the push, the size is the index this template is about to get. When the current
    // one isn't listed, 0 stays and the first is chosen.
    if (com::SameObject(one, current)) chosen = static_cast<int>(templates_.size());
    templates_.push_back(one);
  }
  ShowTemplates(chosen);
}

// Every change to templates_ has to end here: the indexes kept in the list are those of the vector
// and would otherwise point to the wrong templates.
void FormatPage::ShowTemplates(int chosen) {
  ui::Choices list(Item(IDC_TEMPLATE));
  list.Clear();
  for (std::size_t i = 0; i < templates_.size(); ++i)
    list.Add(NameOf(templates_[i]), static_cast<ui::LPARAM>(i));
  list.SelectData(chosen);
  ui::EnableWindow(Item(IDC_TEMPLATE), !templates_.empty());
  ShowTemplate();
}

void FormatPage::ShowTemplate() {
  const auto chosen = Template();
  const int32_t place = PlaceInContainer(chosen);
  VARIANT_BOOL canCreate = VARIANT_FALSE, canDelete = VARIANT_FALSE;
  container_->CanCreateTemplate(Usage(), &canCreate);
  // Without a choice the place is -1; the container isn't asked, and the delete button goes grey.
  if (place >= 0) container_->CanDeleteTemplate(place, &canDelete);
  // "Properties..." stands before the file on its page, so many come here first. Formats that don't ask for
  // the file never have new ones.
  std::u16string description = DescriptionOf(chosen);
  if (!canCreate && container_.As<IFormatTemplateDefInfo>())
    description += (description.empty() ? u"" : u"\n") + os::Text(IDS_FILE_FIRST);
  ui::SetDlgItemText(hwnd(), IDC_TEMPLATE_DESCRIPTION, description);
  ui::EnableWindow(Item(IDC_NEW_TEMPLATE), canCreate);
  ui::EnableWindow(Item(IDC_DELETE_TEMPLATE), canDelete);
  ui::EnableWindow(Item(IDC_EDIT_TEMPLATE), CanEdit(chosen));
}

// An index into templates_ is no index into the container, which also has the templates left out
// by ReadTemplates. If it holds one for import, one for export and one for both, an import lists
// the first and third as 0 and 1, while their places are 0 and 2. Gives -1 for null or a template
// that isn't there.
int32_t FormatPage::PlaceInContainer(ISurveyFormatTemplate* one) const {
  int32_t count = 0;
  container_->get_Count(&count);
  for (int32_t i = 0; one && i < count; ++i) {
    com::Ref<ISurveyFormatTemplate> other;
    if (SUCCEEDED(container_->get_Template(i, other.Out())) && com::SameObject(one, other)) return i;
  }
  return -1;
}

void FormatPage::NewTemplate() {
  const auto made = AddNewTemplate(container_, Usage(), hwnd());
  if (!made) return;
  templates_.push_back(made);
  ShowTemplates(static_cast<int>(templates_.size()) - 1);
  SetDirty(true);
}

void FormatPage::DeleteTemplate() {
  const auto place = std::ranges::find(templates_, Template());
  if (place == templates_.end()) return;
  const auto chosen = place - templates_.begin();
  // Only noted here; the container keeps it until Apply, so leaving the wizard without applying
  // loses nothing.
  deleted_.push_back(*place);
  templates_.erase(place);
  // The next template moves up into the gap and is chosen. After the last of three goes, min(2, 1)
  // chooses the new last one; after the only one goes, min(0, -1) gives -1 and nothing is chosen.
  ShowTemplates(static_cast<int>(std::min(chosen, std::ssize(templates_) - 1)));
  SetDirty(true);
}

void FormatPage::EditTemplate() {
  const auto chosen = Template();
  VARIANT_BOOL changed = VARIANT_FALSE;
  if (!chosen || FAILED(chosen->EditTemplate(static_cast<int32_t>(hwnd()), &changed)) || !changed) return;
  // Filled anew because editing may have changed the name, then the same template is chosen again.
  ShowTemplates(static_cast<int>(std::ranges::find(templates_, chosen) - templates_.begin()));
  SetDirty(true);
}

// ---- handlers

void FormatPage::ReadHandlers() {
  com::Ref<IOperationCodeHandler> current;
  ui::Choices list(Item(IDC_HANDLER));
  int32_t count = 0;
  handlers_.clear();
  handlerContainer_->get_CurrentOperationCodeHandler(current.Out());
  handlerContainer_->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IOperationCodeHandler> one;
    if (FAILED(handlerContainer_->get_OperationCodeHandler(i, one.Out())) || !one) continue;
    list.Add(NameOf(one), std::ssize(handlers_));
    // Added first, since selecting looks for an entry that is in the list. Unlike with templates,
    // nothing is chosen when no handler is the current one.
    if (com::SameObject(one, current)) list.SelectData(std::ssize(handlers_));
    handlers_.push_back(one);
  }
  ui::EnableWindow(Item(IDC_HANDLER), !handlers_.empty());
  ShowHandler();
}

void FormatPage::ShowHandler() {
  const auto chosen = Handler();
  ui::SetDlgItemText(hwnd(), IDC_HANDLER_DESCRIPTION, DescriptionOf(chosen));
  ui::EnableWindow(Item(IDC_EDIT_HANDLER), CanEdit(chosen));
}

// ---- the page

void FormatPage::OnCommand(int id, int code) {
  if (code == ui::CBN_SELCHANGE && (id == IDC_TEMPLATE || id == IDC_HANDLER)) {
    // Description and buttons follow the new choice at once; the container learns of it in Apply.
    id == IDC_TEMPLATE ? ShowTemplate() : ShowHandler();
    SetDirty(true);
  }
  if (code != ui::BN_CLICKED) return;
  if (id == IDC_NEW_TEMPLATE) NewTemplate();
  if (id == IDC_DELETE_TEMPLATE) DeleteTemplate();
  if (id == IDC_EDIT_TEMPLATE) EditTemplate();
  if (id == IDC_EDIT_HANDLER) {
    VARIANT_BOOL changed = VARIANT_FALSE;
    if (const auto chosen = Handler()) chosen->EditSettings(static_cast<int32_t>(hwnd()), &changed);
  }
}

ui::LRESULT FormatPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // A right click on a control opens its help; one on the page itself goes on to the base class.
  if (message == ui::WM_CONTEXTMENU && static_cast<ui::HWND>(wParam) != hwnd()) {
    ui::OpenControlHelp(hwnd(), static_cast<ui::HWND>(wParam), os::Text(IDS_HELP_FILE));
    return 0;
  }
  return ExchangePage::OnMessage(message, wParam, lParam);
}

HRESULT FormatPage::Apply() {
  return com::Guard([&] {
    if (container_) {
      // Emptying deleted_ while taking it over keeps a second Apply from deleting the same
      // templates again.
      for (const com::Ref<ISurveyFormatTemplate>& one : std::exchange(deleted_, {})) {
        // The place is looked up for each one anew, because a deletion before it may have moved
        // the rest.
        if (const int32_t place = PlaceInContainer(one); place >= 0)
          container_->DeleteTemplate(place, nullptr);
      }
      // After the deletions for the same reason: a place found earlier could by now belong to
      // another template.
      if (const int32_t place = PlaceInContainer(Template()); place >= 0)
        container_->SetCurrentTemplate(place);
    }
    if (const auto handler = Handler()) {
      const auto place = std::ranges::find(handlers_, handler) - handlers_.begin();
      handlerContainer_->SetCurrentOperationCodeHandler(static_cast<int32_t>(place));
    }
    SetDirty(false);
  });
}

}  // namespace transferdesk
