/*
 * Turns rows of the system tables into name objects that clients can browse. ListSurveys,
 * ListFolders and ListClasses pass their cursor to ListRows, which fills in what the three kinds
 * share and calls back for the rest. The names gather in a NameList, to which Append can add those
 * of another enumerator, and EnumerateNames finally wraps the list for the client. Two helpers
 * stand apart: one makes the name of a survey dataset, the other opens the workspace behind a
 * name.
 */
#include "fieldstore/names/name_lists.h"

#include "com/module.h"
#include "fieldstore/list_enumerator.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

// The list comes by value and is moved on, so the enumerator has its own and later changes to the
// caller's list don't show in it.
HRESULT EnumerateNames(NameList names, IHostEnumDatasetName** enumerator) {
  com::Ref<ListEnumerator<IHostEnumDatasetName, IHostDatasetName>> created;
  RETURN_IF_FAILED(com::Create(&created, std::move(names)));
  return created.CopyTo(enumerator);
}

HRESULT Append(IHostEnumDatasetName* names, NameList* list) {
  // A null enumerator adds nothing. Any result but S_OK ends the loop, a failure just like the end
  // of the list, and what was added until then stays.
  for (com::Ref<IHostDatasetName> name; names && names->Next(name.Out()) == S_OK && name;)
    list->push_back(name);
  return S_OK;
}

// The caller's name is set only at the end, so a failure on the way leaves it as it was.
HRESULT MakeSurveyDatasetName(IHostWorkspace* workspace, std::u16string_view qualifiedName,
                              com::Ref<IHostName>* name) {
  com::Ref<IHostName> workspaceName;
  RETURN_IF_FAILED(workspace->get_FullName(workspaceName.Out()));
  com::Ref<IHostDatasetName> made;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDatasetName, &made));
  RETURN_IF_FAILED(made->put_Name(com::String(qualifiedName).get()));
  RETURN_IF_FAILED(
      made->put_Category(com::String(FormatWorkspaceMessage(workspace, IDS_SURVEY_DATASET)).get()));
  RETURN_IF_FAILED(made->putref_WorkspaceName(workspaceName.As<IHostWorkspaceName>()));
  *name = made.As<IHostName>();
  return S_OK;
}

HRESULT OpenWorkspace(IHostWorkspaceName* name, com::Ref<IHostWorkspace>* workspace) {
  // Reset first, so that a failing Open doesn't leave an earlier workspace behind. S_OK alone
  // doesn't promise one either: the result is null when the name can't be opened as an IHostName
  // or what it opens is no workspace.
  workspace->Reset();
  const com::Ref<IHostName> opener = com::Query<IHostName>(name);
  if (!opener) return S_OK;
  com::Ref<IUnknown> opened;
  RETURN_IF_FAILED(opener->Open(opened.Out()));
  *workspace = opened.As<IHostWorkspace>();
  return S_OK;
}

namespace {

// Makes a name for each row; `complete` adds what is particular to its class.
template <class Name, class Complete>
HRESULT ListRows(ISurveyDatasetName* datasetName, IHostWorkspace* workspace, IHostCursor* rows,
                 const CLSID& clsid, int categoryText, NameList* names, Complete complete) {
  // Formatted once, as the text is the same for all rows.
  const com::String category(FormatWorkspaceMessage(workspace, categoryText));
  return ForEachRow(rows, [&](IHostRow* row) -> HRESULT {
    com::Variant text;
    RETURN_IF_FAILED(row->get_Value(2, text.Out()));  // all three tables have the name there
    // Checked before bstrVal is read, which holds a string only for this type; a null name in the
    // row ends up here too.
    if (text.vt != VT_BSTR) return E_UNEXPECTED;
    com::Ref<Name> name;
    RETURN_IF_FAILED(com::CreateObject(clsid, &name));
    // The word template is needed because the type of name depends on a template parameter.
    const com::Ref<IHostDatasetName> entry = name.template As<IHostDatasetName>();
    RETURN_IF_FAILED(entry->put_Name(text.bstrVal));
    RETURN_IF_FAILED(entry->put_Category(category.get()));
    RETURN_IF_FAILED(name->putref_SurveyDatasetName(datasetName));
    // Comes after the common values, so complete can rely on the name and the dataset name being
    // set.
    RETURN_IF_FAILED(complete(name.get(), row));
    // Only a finished name gets into the list. If a later row fails, those of the rows before it
    // stay there.
    names->push_back(entry);
    return S_OK;
  });
}

}  // namespace

HRESULT ListSurveys(ISurveyDatasetName* datasetName, IHostWorkspace* workspace, IHostCursor* rows,
                    std::u16string_view path, NameList* names) {
  return ListRows<ISurveyName>(
      datasetName, workspace, rows, CLSID_SurveyName, IDS_SURVEY, names,
      [&](ISurveyName* name, IHostRow* row) -> HRESULT {
        int32_t deleted = 0;
        RETURN_IF_FAILED(ReadInteger(row, voskSurveySFIsDeleted, &deleted));
        // VARIANT_TRUE is -1, so the stored number is translated, not passed on: 1 gives
        // VARIANT_TRUE, 0 and negative numbers VARIANT_FALSE.
        RETURN_IF_FAILED(name->put_IsDeleted(deleted > 0 ? VARIANT_TRUE : VARIANT_FALSE));
        return path.empty() ? S_OK : name->put_Path(com::String(path).get());
      });
}

HRESULT ListFolders(ISurveyDatasetName* datasetName, IHostWorkspace* workspace, IHostCursor* rows,
                    std::u16string_view path, NameList* names) {
  return ListRows<ISurveyFolderName>(datasetName, workspace, rows, CLSID_SurveyFolderName, IDS_SURVEY_FOLDER,
                                     names, [&](ISurveyFolderName* name, IHostRow*) -> HRESULT {
                                       // Has to come before Open, which has only this name to find
                                       // the folder by.
                                       if (!path.empty())
                                         RETURN_IF_FAILED(name->put_Path(com::String(path).get()));
                                       com::Ref<IUnknown> opened;
                                       VARIANT_BOOL deleted = VARIANT_FALSE;
                                       // The state is asked of the folder itself, not read from
                                       // the row, so listing opens each folder. The result isn't
                                       // checked: a folder that can't be opened is still listed,
                                       // with its deleted state left unset.
                                       com::Query<IHostName>(name)->Open(opened.Out());
                                       const com::Ref<ISurveyFolder> folder = opened.As<ISurveyFolder>();
                                       if (folder && SUCCEEDED(folder->IsDeleted(&deleted)))
                                         return name->put_IsDeleted(deleted);
                                       return S_OK;
                                     });
}

HRESULT ListClasses(ISurveyDatasetName* datasetName, IHostWorkspace* workspace, IHostCursor* rows,
                    NameList* names) {
  return ListRows<ISurveyClassName>(
      datasetName, workspace, rows, CLSID_SurveyClassName, IDS_SURVEY_CLASS, names,
      [](ISurveyClassName* name, IHostRow* row) -> HRESULT {
        int32_t type = 0;
        RETURN_IF_FAILED(ReadInteger(row, SurveyClassesField::SOType, &type));
        return name->put_SurveyObjectType(static_cast<voskSurveyObjectType>(type));
      });
}

}  // namespace fieldstore
