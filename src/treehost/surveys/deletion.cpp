/*
 * Deletes the selected surveys together and explains what could not be deleted. DeleteSurveysOf()
 * settles the batch, collects the surveys in it, sends them to the database dataset by dataset,
 * and stamps the outcomes on the selected entries, whose own Delete() takes them up later.
 * UpdateFolder() brings a folder's deleted mark up to date afterwards. ExplainRefusal() turns a
 * failure into a text, survey by survey where locks are the reason.
 */
#include "treehost/surveys/deletion.h"

#include <algorithm>
#include <vector>

#include "com/module.h"
#include "com/variant.h"
#include "common/errors.h"
#include "host/catalog/entry.h"
#include "idl/host_array.h"
#include "os/resources.h"
#include "treehost/resource_ids.h"
#include "treehost/surveys/database_entry.h"
#include "ui/dialogs/dialog.h"

namespace treehost {

namespace {

// One survey to delete and what came of it. The result starts as a failure, so a survey whose
// dataset can't be opened counts as refused, not as deleted.
struct Doomed {
  com::Ref<IHostCatalogObject> entry;
  com::Ref<IHostCatalogObject> dataset;  // the entry of its survey dataset
  int32_t result = E_FAIL;
  com::Ref<IErrorInfo> reason;
};

std::u16string NameOf(IHostCatalogObject* entry) {
  com::String name;
  entry->get_Name(name.Out());
  return name.str();
}

void Collect(const com::Ref<IHostCatalogObject>& entry, std::vector<Doomed>* surveys) {
  // Folders are not listed themselves, just the surveys at whatever depth below them.
  if (entry.As<IGxSurveyFolder>()) {
    com::Ref<IHostCatalogObjectContainer> list;
    entry.As<IHostCatalogObjectChildren>()->get_Children(list.Out());
    for (const auto& child : host::ReadList(list)) Collect(child, surveys);
    return;
  }
  // With a folder and a survey inside it both selected, the survey is met twice but must go to the
  // database once.
  const bool known = std::any_of(surveys->begin(), surveys->end(),
                                 [&](const Doomed& other) { return com::SameObject(other.entry, entry); });
  // A hidden survey has been deleted before and waits for those that use its points, so it is not
  // tried again.
  if (known || !entry.As<IGxSurvey>() || IsHidden(entry)) return;
  surveys->push_back({.entry = entry, .dataset = DatasetOf(entry)});
}

// Such a folder stays, however often it is deleted.
bool HoldsHidden(const com::Ref<IHostCatalogObject>& entry) {
  com::Ref<IHostCatalogObjectContainer> list;
  if (!entry.As<IGxSurveyFolder>()) return IsHidden(entry);
  entry.As<IHostCatalogObjectChildren>()->get_Children(list.Out());
  const host::CatalogObjects children = host::ReadList(list);
  // Goes down through nested folders; an empty folder holds nothing hidden.
  return std::any_of(children.begin(), children.end(), HoldsHidden);
}

host::CatalogObjects BatchOf(IHostCatalogObject* entry, IHostCatalog* catalog) {
  com::Ref<IHostCatalogSelectionSet> selection;
  com::Ref<IHostCatalogObjectContainer> list;
  catalog->get_Selection(selection.Out());
  if (selection) selection->get_SelectedObjects(list.Out());
  const host::CatalogObjects selected = host::ReadList(list);
  // The selection counts only if the entry is part of it. Asked for A while B and C are selected,
  // the batch is A alone; with A and B selected, it is both.
  const bool within = std::any_of(selected.begin(), selected.end(),
                                  [&](const auto& other) { return com::SameObject(other, entry); });
  return within ? selected : host::CatalogObjects{entry};
}

// All of one dataset in one call.
HRESULT DeleteIn(IHostCatalogObject* datasetEntry, std::vector<Doomed>* surveys) {
  com::Ref<IHostArray> names;
  com::Ref<IHostDataset> opened;
  com::Ref<IErrorInfo> reason;
  com::Variant codes;
  // Points into `surveys`, which must not grow while this is in use. Its order is that of `names`,
  // and so of the codes that come back.
  std::vector<Doomed*> own;
  const auto entry = com::Query<IHostCatalogDataset>(datasetEntry);
  if (!entry) return E_FAIL;
  RETURN_IF_FAILED(entry->get_Dataset(opened.Out()));
  const auto dataset = opened.As<ISurveyDataset>();
  if (!dataset) return E_FAIL;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &names));
  for (Doomed& survey : *surveys) {
    com::Ref<IHostName> name;
    if (!com::SameObject(survey.dataset, datasetEntry)) continue;
    survey.result = survey.entry.As<IHostCatalogDataset>()->get_Dataset(opened.Out());
    // One survey that can't be opened keeps its own failure and reason and is left out of the
    // call, so that the others still go.
    if (FAILED(survey.result)) {  // others have deleted it
      com::GetErrorInfo(&survey.reason);
      continue;
    }
    RETURN_IF_FAILED(survey.entry->get_InternalObjectName(name.Out()));
    RETURN_IF_FAILED(names->Add(name));
    own.push_back(&survey);
  }
  // Clears what the opening above may have left, so that `reason` comes from DeleteSurveys().
  com::SetErrorInfo(nullptr);
  const HRESULT result = dataset->DeleteSurveys(names, codes.Out());
  com::GetErrorInfo(&reason);
  const std::span<int32_t> items = com::ArrayItems<int32_t>(codes, VT_I4);
  for (std::size_t i = 0; i < own.size(); ++i) {
    // Codes are matched by position. With three names, two codes and a successful call, the third
    // survey gets E_FAIL; had the call failed, it would get that failure.
    own[i]->result = i < items.size() ? items[i] : FAILED(result) ? result : E_FAIL;
    // The call leaves one reason, which its surveys share.
    own[i]->reason = reason;
  }
  return S_OK;
}

// What keeps a survey from being deleted. In a shared workspace one that nobody has locked stays, too.
std::u16string DescribeLock(const com::Ref<IHostCatalogObject>& survey) {
  com::Ref<IHostDataset> opened;
  voskSurveyLockState state = voskSurveyLockStateNone;
  survey.As<IHostCatalogDataset>()->get_Dataset(opened.Out());
  if (const auto lock = opened.As<ISurveyLock>()) lock->get_LockState(&state);
  // The user's own lock is no obstacle, so there is nothing to say.
  if (state == voskSurveyLockStateCurrentUser) return {};
  // An edit lock of the same user is described like a lock of somebody else. What remains, also
  // when the state can't be read, asks for a lock first.
  const bool others =
      state == voskSurveyLockStateDifferentUser || state == voskSurveyLockStateCurrentUserEditLock;
  return NameOf(survey) + u": " + os::Text(others ? IDS_LOCKED_BY_OTHERS : IDS_LOCK_FIRST);
}

void Stamp(IHostCatalogObject* entry, int32_t result, IErrorInfo* reason) {
  // Entries that can't take an outcome are passed over.
  if (const auto stamped = com::Query<IGxDeletionResult>(entry)) stamped->SetDeletionResult(result, reason);
}

}  // namespace

HRESULT DeleteSurveysOf(IHostCatalogObject* entry, IHostCatalog* catalog) {
  if (!entry || !catalog) return E_FAIL;
  return com::Guard([&] {
    const host::CatalogObjects batch = BatchOf(entry, catalog);
    std::vector<Doomed> surveys;
    host::CatalogObjects datasets;
    for (const auto& selected : batch) Collect(selected, &surveys);
    // Gathers each dataset once, since DeleteIn() picks out its surveys by itself.
    for (const Doomed& survey : surveys) {
      const bool known = std::any_of(datasets.begin(), datasets.end(), [&](const auto& other) {
        return com::SameObject(other, survey.dataset);
      });
      if (!known) datasets.push_back(survey.dataset);
    }
    // A failure in one dataset doesn't stop the next; it shows in the results of its surveys.
    for (const auto& dataset : datasets) DeleteIn(dataset, &surveys);
    // Only those that will be asked: an outcome that nobody takes would come up much later.
    for (const auto& selected : batch) {
      const auto survey = std::find_if(surveys.begin(), surveys.end(), [&](const Doomed& other) {
        return com::SameObject(other.entry, selected);
      });
      if (survey != surveys.end()) Stamp(selected, survey->result, survey->reason);
      // Tells the folder that its surveys have been dealt with, so that its Delete() doesn't start
      // a second batch. What became of them is not passed on.
      if (selected.As<IGxSurveyFolder>()) Stamp(selected, 0, nullptr);
    }
    const auto any = [&](auto fits) { return std::any_of(surveys.begin(), surveys.end(), fits); };
    const bool refused = any([](const Doomed& survey) { return survey.result < 0; });
    // Collect() leaves out surveys that were hidden before, so `surveys` can't tell that they hold
    // a folder back.
    const bool folderStays = std::any_of(batch.begin(), batch.end(), [](const auto& selected) {
      return selected.template As<IGxSurveyFolder>() && HoldsHidden(selected);
    });
    // One message for the whole batch. Folders that stay are not mentioned while a refusal is
    // still to be reported.
    if (any([](const Doomed& survey) { return survey.result == 1; }) || (folderStays && !refused)) {
      const os::Resources& texts = os::ModuleResources();
      ui::MessageBox(0, texts.String(IDS_HIDDEN_SURVEYS), texts.String(IDS_SURVEY_DELETION));
    }
  });
}

void UpdateFolder(IHostCatalogObject* entry, IHostCatalog* catalog) {
  com::Ref<IHostName> name;
  com::Ref<IUnknown> opened;
  VARIANT_BOOL deleted = VARIANT_FALSE;
  // Null is allowed, so callers can pass a parent without checking it.
  if (!entry || FAILED(entry->get_InternalObjectName(name.Out()))) return;
  const auto folderName = name.As<ISurveyFolderName>();
  if (!folderName || FAILED(name->Open(opened.Out()))) return;
  const auto folder = opened.As<ISurveyFolder>();
  if (!folder || FAILED(folder->IsDeleted(&deleted))) return;
  // The open folder knows the present state; the name carries the mark that
  // FolderEntry::Pictures() goes by.
  folderName->put_IsDeleted(deleted);
  if (catalog) catalog->ObjectChanged(entry);
}

HRESULT ExplainRefusal(HRESULT result, IHostCatalogObject* entry) {
  com::Ref<IErrorInfo> error;
  // Taken first, since the calls below may replace it.
  com::GetErrorInfo(&error);
  std::vector<Doomed> surveys;
  std::u16string text;
  if (result == E_SDB_NOACCESS) Collect(com::Ref<IHostCatalogObject>(entry), &surveys);
  for (const Doomed& survey : surveys) {
    const std::u16string line = DescribeLock(survey.entry);
    // Breaks go between lines that say something. Of three surveys, the second locked by the user,
    // two lines remain with one break.
    if (!text.empty() && !line.empty()) text += u'\n';
    text += line;
  }
  // No lock explains it, so the error's own description follows the name, or a general text if
  // there is none.
  if (text.empty()) {
    const std::u16string reason = common::DescribeErrorInfo(error);
    text = NameOf(entry) + u": " + (reason.empty() ? os::Text(IDS_NOT_DELETED) : reason);
  }
  return common::ReportErrorTextWithProgID(result, GUID_NULL, IHostCatalogObjectEdit::iid, text);
}

}  // namespace treehost
