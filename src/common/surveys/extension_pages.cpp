/*
 * Collects the extensions of surveys, puts their pages on a property sheet and carries edited
 * content from one extension object to another of the same class. Content travels as bytes:
 * ContentOf saves an extension to memory, PutContent loads it into its counterpart.
 * ShownExtensions remembers the bytes from its construction or the last Keep. TakeOverChanges and
 * GiveUp compare the present bytes with them to find what was edited.
 */
#include "common/surveys/extension_pages.h"

#include "com/module.h"
#include "com/stream.h"
#include "common/categories.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/identifiers.h"
#include "common/packages/find_class.h"
#include "common/packages/model_order.h"
#include "common/pages/applicable_pages.h"
#include "idl/fieldpages.h"
#include "idl/sheetbox.h"
#include "ui/dialogs/property_page.h"

namespace common {

// A null manager gives an empty list. Extensions that can't be fetched are left out, so positions
// here can differ from the manager's.
SurveyExtensions ExtensionsOf(ISurveyExtensionManager* manager) {
  SurveyExtensions extensions;
  int32_t count = 0;
  if (manager) manager->get_ExtensionCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyExtension> extension;
    if (SUCCEEDED(manager->get_Extension(i, extension.Out())) && extension) extensions.push_back(extension);
  }
  return extensions;
}

// Only the class is taken from the model, none of its content. An extension that can't name its
// class or can't be created is left out.
SurveyExtensions NewExtensions(ISurveyExtensionManager* manager) {
  SurveyExtensions extensions;
  for (const auto& model : ExtensionsOf(manager)) {
    CLSID clsid;
    com::Ref<IUnknown> made;
    const auto persist = model.As<IPersist>();
    if (persist && SUCCEEDED(persist->GetClassID(&clsid)) && SUCCEEDED(com::CreateObject(clsid, &made))) {
      extensions.push_back(made);
    }
  }
  return extensions;
}

namespace {

// An installed model and the pages that wait for their turn behind the general ones.
struct Package {
  com::Ref<ISurveyModel> model;
  std::vector<CLSID> pages;
};

bool Declares(ISurveyModel* model, const CLSID& extension) {
  int32_t count = 0;
  model->get_SurveyExtensionCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostIdentifier> declared;
    if (SUCCEEDED(model->get_SurveyExtensionClsid(i, declared.Out())) && GuidFromUID(declared) == extension) {
      return true;
    }
  }
  return false;
}

// The one package that the extension belongs to; null: none, or several.
Package* OwnerOf(std::vector<Package>& packages, IUnknown* extension) {
  CLSID clsid;
  Package* owner = nullptr;
  const auto persist = com::Query<IPersist>(extension);
  if (!persist || FAILED(persist->GetClassID(&clsid))) return nullptr;
  for (Package& package : packages) {
    if (!Declares(package.model, clsid)) continue;
    // With a second package the owner is ambiguous, and the page then goes among the general ones.
    if (owner) return nullptr;
    owner = &package;
  }
  return owner;
}

}  // namespace

HRESULT AppendExtensionPages(IPropertyDlg* sheet, const SurveyExtensions& extensions, bool readOnly) {
  if (!sheet) return E_INVALIDARG;
  return com::Guard([&] {
    const VARIANT_BOOL fixed = readOnly ? VARIANT_TRUE : VARIANT_FALSE;
    std::vector<Package> packages;
    for (const auto& extension : extensions) sheet->AddObject(extension);
    // The list has to be complete before OwnerOf hands out pointers into it, since a later
    // push_back could move its elements.
    for (const auto& model : InstalledModels()) packages.push_back({.model = model});
    CategoryEnumerator pages(CATID_SurveyPropertyPages);
    com::Ref<IPropertyPage> page;
    for (CLSID clsid; pages.Next(&page, &clsid);) {
      const auto chooser = page.As<IHostPropertyPageExt>();
      // A page that can't tell what it applies to is shown whatever the extensions are.
      if (!chooser) {
        sheet->AppendPage(clsid, fixed);
        continue;
      }
      // The first extension that the page applies to decides its package. The break keeps a page
      // that suits two extensions from appearing twice.
      for (const auto& extension : extensions) {
        if (!AppliesTo(chooser, extension)) continue;
        if (Package* owner = OwnerOf(packages, extension)) {
          owner->pages.push_back(clsid);
        } else {
          sheet->AppendPage(clsid, fixed);
        }
        break;
      }
    }
    for (const Package& package : packages) {
      for (const CLSID& clsid : package.pages) sheet->AppendPage(clsid, fixed);
    }
  });
}

namespace {

// The survey's extension of the same class; null: none, or this very one.
com::Ref<IPersistStream> OtherOfItsClass(ISurvey* survey, IUnknown* extension) {
  CLSID clsid;
  const auto persist = com::Query<IPersistStream>(extension);
  if (!persist || FAILED(persist->GetClassID(&clsid))) return nullptr;
  const auto own = FindSurveyExtension(survey, clsid);
  // Where the sheet shows the very object that the survey holds, there is nothing to carry over.
  return com::SameObject(own, extension) ? nullptr : own.As<IPersistStream>();
}

constexpr char16_t kConflict[] =
    u"Others have changed these properties meanwhile, so yours aren't stored. Please open them again.";

std::vector<std::byte> ContentOf(IUnknown* extension) {
  const com::Ref<IStream> stream = com::NewMemoryStream();
  const auto persist = com::Query<IPersistStream>(extension);
  std::vector<std::byte> content;
  // Saving without clearing the dirty flag lets content be compared without the extension passing
  // for stored. One that can't be saved gives no bytes, and PutContent then loads nothing.
  if (persist && SUCCEEDED(persist->Save(stream, false))) com::ReadAll(stream, &content);
  return content;
}

void PutContent(const com::Ref<IPersistStream>& extension, const std::vector<std::byte>& content) {
  const com::Ref<IStream> stream = com::NewMemoryStream(content);
  if (extension && !content.empty()) extension->Load(stream);
}

}  // namespace

void CopyExtensions(const SurveyExtensions& edited, ISurvey* survey) {
  for (const auto& one : edited) PutContent(OtherOfItsClass(survey, one), ContentOf(one));
}

ShownExtensions::ShownExtensions(com::Ref<ISurvey> survey)
    : survey_(std::move(survey)), all_(ExtensionsOf(survey_.As<ISurveyExtensionManager>())) {
  Keep();
}

void ShownExtensions::Keep() {
  stored_.clear();
  // Entry i belongs to extension i of all_, which doesn't change after construction.
  for (const auto& extension : all_) stored_.push_back(ContentOf(extension));
}

// Conflicts are looked for in every changed extension before the first is copied, so a conflict
// leaves the survey's extensions as they were.
void ShownExtensions::TakeOverChanges() {
  SurveyExtensions changed;
  for (std::size_t i = 0; i < all_.size(); ++i) {
    const std::vector<std::byte> content = ContentOf(all_[i]);
    if (content == stored_[i]) continue;
    changed.push_back(all_[i]);
    const auto own = OtherOfItsClass(survey_, all_[i]);
    // Without a separate counterpart nobody else's change can be seen, so the stored bytes stand
    // in and no conflict arises.
    const std::vector<std::byte> now = own ? ContentOf(own) : stored_[i];
    // With A stored and B on the page, a survey that holds A takes B, and one that already holds B
    // is no conflict. One that holds C is.
    if (now != stored_[i] && now != content)
      throw com::Failure(ReportError(kEditConflict, {}, ISurvey::iid, kConflict));
  }
  CopyExtensions(changed, survey_);
}

void ShownExtensions::GiveUp() {
  for (std::size_t i = 0; i < all_.size(); ++i) {
    const std::vector<std::byte> content = ContentOf(all_[i]);
    if (content == stored_[i]) continue;
    const auto own = OtherOfItsClass(survey_, all_[i]);
    // The survey's own extension goes back only if it holds just what the page had written.
    // Content that came from elsewhere stays.
    if (own && ContentOf(own) == content) PutContent(own, stored_[i]);
    PutContent(all_[i].As<IPersistStream>(), stored_[i]);
  }
}

}  // namespace common
