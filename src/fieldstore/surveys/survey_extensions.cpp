/*
 * Keeps the extensions that are registered in the dataset's table and the lists of their live
 * objects in step. Registering tries the class out, writes its row, then reloads the dataset's own
 * list and those of the open surveys from the table. Lists are filled either as a whole, from
 * every row, or one class at a time when somebody asks for it. A helper goes along to the objects
 * of a list; the dataset's own list has none.
 */
#include "fieldstore/surveys/survey_extensions.h"

#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_identifier.h"

namespace fieldstore {

SurveyExtensions::SurveyExtensions(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT SurveyExtensions::Load() { return AddRegistered(&extensions_, nullptr); }

HRESULT SurveyExtensions::AddRegistered(ExtensionList* list, ISurveyHelper* helper) {
  IHostTable* const rows = dataset_.internal().GetSystemTable(table::SurveyExtensions);
  return ForEachRowWhere(rows, {}, [&](IHostRow* row) {
    std::u16string text;
    RETURN_IF_FAILED(ReadText(row, SurveyExtensionsField::ExtCLSID, &text));
    return list->Add(text, helper, helper != nullptr);
  });
}

// No row is an answer, not a failure: `*registered` becomes false. When the search itself fails it
// isn't written, so callers set it first.
HRESULT SurveyExtensions::IsRegistered(const CLSID& extension, bool* registered) {
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(dataset_.internal().GetSystemTable(table::SurveyExtensions),
                                     sql::Equals(u"ExtCLSID", com::GuidText(extension)), &row));
  *registered = static_cast<bool>(row);
  return S_OK;
}

HRESULT SurveyExtensions::Register(const CLSID& extension) {
  if (extension == GUID_NULL) return E_FAIL;
  com::Ref<IUnknown> object;
  // An object is made just to try the class: one that can't be created here, or isn't a survey
  // extension, gets no row.
  RETURN_IF_FAILED(com::CreateObject(extension, &object));
  const com::Ref<ISurveyExtension> example = object.As<ISurveyExtension>();
  if (!example) return E_FAIL;
  bool registered = false;
  RETURN_IF_FAILED(IsRegistered(extension, &registered));
  if (registered) return S_OK;

  IHostTable* const hostTable = dataset_.internal().GetSystemTable(table::SurveyExtensions);
  com::Ref<IHostRowBuffer> row;
  com::String name;
  RETURN_IF_FAILED(hostTable->CreateRowBuffer(row.Out()));
  RETURN_IF_FAILED(example->get_Name(name.Out()));
  RETURN_IF_FAILED(row->put_Value(SurveyExtensionsField::Name, com::Variant(name.view())));  // never null
  RETURN_IF_FAILED(PutText(row, SurveyExtensionsField::ExtCLSID, com::GuidText(extension)));
  RETURN_IF_FAILED(InsertSystemRow(hostTable, row, nullptr));
  // Reads the table, so the row must be in it by now.
  RETURN_IF_FAILED(Load());
  for (const com::Ref<IUnknown>& open : dataset_.registries().OpenObjects()) {
    // The results are dropped: the row is stored, and one survey that can't load its extensions
    // doesn't undo that.
    if (const auto survey = open.As<ISurveyInternal>()) survey->LoadSurveyExtensions();
  }
  return S_OK;
}

HRESULT SurveyExtensions::get_ExtensionCount(int32_t* ExtensionCount) {
  return extensions_.Count(ExtensionCount);
}

HRESULT SurveyExtensions::get_Extension(int32_t Index, ISurveyExtension** Extension) {
  return extensions_.At(Index, Extension);
}

HRESULT SurveyExtensions::FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) {
  return FindOrAddExtension(*this, &extensions_, nullptr, ExtClsid, Extension);
}

HRESULT FindOrAddExtension(SurveyExtensions& registered, ExtensionList* list, ISurveyHelper* helper,
                           IHostIdentifier* identifier, ISurveyExtension** extension) {
  if (!extension) return E_POINTER;
  *extension = nullptr;
  if (!identifier) return E_INVALIDARG;
  com::Variant value;
  RETURN_IF_FAILED(identifier->get_Value(value.Out()));
  const CLSID clsid = ClassOfText(value.Text());
  if (clsid == GUID_NULL) return E_FAIL;
  bool isRegistered = false;
  // The table is asked only for a class that the list lacks. A query that fails counts as not
  // registered and ends in E_FAIL below.
  if (!list->Find(clsid) && SUCCEEDED(registered.IsRegistered(clsid, &isRegistered)) && isRegistered)
    RETURN_IF_FAILED(list->Add(com::GuidText(clsid), helper, false));
  ISurveyExtension* const found = list->Find(clsid);
  return found ? com::Ref(found).CopyTo(extension) : E_FAIL;
}

}  // namespace fieldstore
