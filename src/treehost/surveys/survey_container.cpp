/*
 * Makes catalog entries from database names, and checks and carries out moves of surveys and
 * folders. CanMoveTo() and MoveTo() both step through the objects with NextMovable(), so they
 * agree on what is passed over. Both rewind the enumerator first, as one may have run through it
 * before the other.
 */
#include "treehost/surveys/survey_container.h"

#include "common/errors.h"
#include "treehost/surveys/folder_entry.h"

namespace treehost {

namespace {

// Adds to what the list already holds. Null names add nothing, and a failure midway leaves the
// entries made so far.
template <class Entry>
HRESULT Append(IHostEnumDatasetName* names, host::CatalogObjects* entries) {
  if (!names) return S_OK;
  names->Reset();
  for (com::Ref<IHostDatasetName> name; names->Next(name.Out()) == S_OK && name;) {
    com::Ref<Entry> entry;
    RETURN_IF_FAILED(com::Create(&entry));
    RETURN_IF_FAILED(entry->putref_DatasetName(name));
    entries->push_back(entry);
  }
  return S_OK;
}

// What is being moved: of the two, the one that the opened object supports is set.
struct Movable {
  com::Ref<ISurveyFolder> folder;
  com::Ref<ISurvey> survey;
};

// The next survey or folder; others are passed over.
bool NextMovable(IHostEnumName* objects, Movable* movable) {
  for (com::Ref<IHostName> name; objects->Next(name.Out()) == S_OK && name;) {
    com::Ref<IUnknown> opened;
    // Hidden surveys and names that can't be opened don't hold up the rest.
    if (IsHidden(name) || FAILED(name->Open(opened.Out()))) continue;
    *movable = {.folder = opened.As<ISurveyFolder>(), .survey = opened.As<ISurvey>()};
    if (movable->folder || movable->survey) return true;
  }
  return false;
}

// Or the folder itself.
bool IsWithin(ISurveyFolder* target, ISurveyFolder* folder) {
  int32_t moved = -1, id = -1;
  if (FAILED(folder->get_ID(&moved))) return false;
  // Climbs from the target to the top. Moving folder 5 into folder 9, whose parent is 5: 9
  // differs, then 5 matches, so the move is refused. A null target has nothing above it and gives
  // false.
  for (com::Ref<ISurveyFolder> above(target); above;) {
    com::Ref<ISurveyFolder> next;
    if (SUCCEEDED(above->get_ID(&id)) && id == moved) return true;
    if (FAILED(above->get_ParentFolder(next.Out()))) break;
    above = next;
  }
  return false;
}

}  // namespace

HRESULT AppendSurveys(IHostEnumDatasetName* names, host::CatalogObjects* entries) {
  return Append<SurveyEntry>(names, entries);
}

HRESULT AppendFolders(IHostEnumDatasetName* names, host::CatalogObjects* entries) {
  return Append<FolderEntry>(names, entries);
}

bool CanMoveTo(ISurveyDataset* dataset, ISurveyFolder* target, IHostEnumName* objects) {
  bool any = false;
  objects->Reset();
  for (Movable next; NextMovable(objects, &next); any = true) {
    com::Ref<ISurveyDataset> source;
    if (next.folder) {
      next.folder->get_SurveyDataset(source.Out());
    } else {
      next.survey->get_SurveyDataset(source.Out());
    }
    // Without a dataset to compare with, nothing may move.
    if (!dataset || !com::SameObject(source, dataset)) return false;
    if (next.folder && IsWithin(target, next.folder)) return false;
  }
  // False if the list held nothing movable.
  return any;
}

HRESULT MoveTo(ISurveyFolder* target, IHostEnumName* objects) {
  HRESULT result = E_FAIL;
  objects->Reset();
  for (Movable next; NextMovable(objects, &next);) {
    result =
        next.folder ? next.folder->putref_ParentFolder(target) : next.survey->putref_ParentFolder(target);
    // The database answers so when the target has a folder of that name; a survey's E_INVALIDARG
    // goes on unexplained.
    if (next.folder && result == E_INVALIDARG)
      return common::ReportErrorWithProgID(result, GUID_NULL, IGxSurveyFolder::iid, IDS_FOLDER_EXISTS);
    // What moved before this stays moved.
    if (FAILED(result)) break;
  }
  return result;
}

}  // namespace treehost
