/*
 * Makes COM error objects, sets them for the calling thread and turns them back into text. The
 * Report functions replace the thread's error, the Append functions add to it, and both build
 * their entry with CreateErrorInfoEx. The variants with a class ID use its ProgID as the source,
 * and those with a text ID load the description from the resources first.
 */
#include "common/errors.h"

#include "com/module.h"
#include "idl/hubkit.h"
#include "os/resources.h"

namespace common {

namespace {

// A class without a ProgID gives an empty source, which CreateErrorInfoEx then leaves unset.
std::u16string ProgIDOf(const CLSID& clsid) {
  com::String progId;
  return SUCCEEDED(com::ProgIDFromCLSID(clsid, &progId)) ? progId.str() : std::u16string();
}

// A single error A becomes the first entry of a new chain, giving A, B; a later C joins that same
// chain. Without a present error the chain starts with the added one.
HRESULT Append(IErrorInfo* present, IErrorInfo* added) {
  auto chain = com::Query<IErrorInfoCollection>(present);
  if (!chain) {
    RETURN_IF_FAILED(com::CreateObject(CLSID_ErrorInfoCollection, &chain));
    if (present) RETURN_IF_FAILED(chain->Add(present));
  }
  RETURN_IF_FAILED(chain->Add(added));
  const auto error = chain.As<IErrorInfo>();
  if (!error) return E_NOINTERFACE;
  com::SetErrorInfo(error);
  return S_OK;
}

}  // namespace

HRESULT CreateErrorInfoEx(std::u16string_view source, const IID& iid, std::u16string_view description,
                          const ErrorExtras& extras, com::Ref<IErrorInfo>* error) {
  com::Ref<ICreateErrorInfo> made;
  RETURN_IF_FAILED(extras.extended ? com::CreateObject(CLSID_ErrorInfoEx, &made)
                                   : com::CreateErrorInfo(&made));
  made->SetGUID(iid);
  // The copy is needed for the closing zero, which a view doesn't promise.
  if (!source.empty()) made->SetSource(std::u16string(source).c_str());
  if (!description.empty()) made->SetDescription(std::u16string(description).c_str());
  // A help context means something only within a file, so both are set or neither.
  if (extras.helpContext != 0 && !extras.helpFile.empty()) {
    made->SetHelpContext(extras.helpContext);
    made->SetHelpFile(std::u16string(extras.helpFile).c_str());
  }
  *error = made.As<IErrorInfo>();
  return *error ? S_OK : E_NOINTERFACE;
}

// If no error object can be made, that failure is returned in place of `result`, and the thread's
// error stays as it was.
HRESULT ReportError(HRESULT result, std::u16string_view source, const IID& iid,
                    std::u16string_view description, const ErrorExtras& extras) {
  com::Ref<IErrorInfo> error;
  RETURN_IF_FAILED(CreateErrorInfoEx(source, iid, description, extras, &error));
  com::SetErrorInfo(error);
  return result;
}

HRESULT ReportErrorTextWithProgID(HRESULT result, const CLSID& clsid, const IID& iid,
                                  std::u16string_view description, const ErrorExtras& extras) {
  // What this returns is passed over on purpose: the caller gets `result` even if the error
  // couldn't be described.
  ReportError(result, ProgIDOf(clsid), iid, description, extras);
  return result;
}

HRESULT ReportErrorWithProgID(HRESULT result, const CLSID& clsid, const IID& iid, int textId,
                              const ErrorExtras& extras) {
  return ReportErrorTextWithProgID(result, clsid, iid, os::Text(textId), extras);
}

HRESULT AppendErrorInfo(std::u16string_view source, const IID& iid, std::u16string_view description,
                        const ErrorExtras& extras) {
  com::Ref<IErrorInfo> added, present;
  RETURN_IF_FAILED(CreateErrorInfoEx(source, iid, description, extras, &added));
  com::GetErrorInfo(&present);
  const HRESULT result = Append(present, added);
  // GetErrorInfo took the error away from the thread, so it must be put back or the first reason
  // would be lost.
  if (FAILED(result)) com::SetErrorInfo(present);
  return result;
}

HRESULT AppendErrorTextWithProgID(const CLSID& clsid, const IID& iid, std::u16string_view description,
                                  const ErrorExtras& extras) {
  return AppendErrorInfo(ProgIDOf(clsid), iid, description, extras);
}

HRESULT AppendErrorWithProgID(const CLSID& clsid, const IID& iid, int textId, const ErrorExtras& extras) {
  return AppendErrorTextWithProgID(clsid, iid, os::Text(textId), extras);
}

bool SupportsErrorInfo(IUnknown* object, const IID& iid) {
  const auto support = com::Query<ISupportErrorInfo>(object);
  // A no comes as S_FALSE, which SUCCEEDED would take for a yes.
  return support && support->InterfaceSupportsErrorInfo(iid) == S_OK;
}

HRESULT GetSupportedErrorInfo(IUnknown* object, const IID& iid, com::Ref<IErrorInfo>* error) {
  error->Reset();
  // Without the object's support the thread's error may stem from an earlier call to something
  // else, so it is left there.
  if (SupportsErrorInfo(object, iid)) com::GetErrorInfo(error);
  return *error ? S_OK : S_FALSE;
}

std::u16string DescribeErrorInfo(IErrorInfo* error) {
  com::String own;
  // A description of its own goes before those of the entries; a null error gives an empty text.
  if (!error || (SUCCEEDED(error->GetDescription(own.Out())) && !own.empty())) return own.str();
  std::u16string text;
  const auto chain = com::Query<IErrorInfoCollection>(error);
  int32_t count = 0;
  if (chain) chain->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IErrorInfo> entry;
    chain->get_ErrorInfo(i, entry.Out());
    // An entry may be a chain itself. Entries "A", "" and "B" give two lines, since an empty one
    // adds no line break.
    const std::u16string line = DescribeErrorInfo(entry);
    if (!text.empty() && !line.empty()) text += u'\n';
    text += line;
  }
  return text;
}

}  // namespace common
