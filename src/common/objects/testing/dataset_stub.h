// A survey dataset that does nothing. Tests override what they need:
//
//   class Numbered final : public common::DatasetStub<Numbered> {
//    public:
//     HRESULT get_ID(int32_t* ID) override { return com::Answer(7, ID); }
//   };
#pragma once

#include "com/object.h"
#include "idl/fieldstore.h"

namespace common {

// Answers the dataset's methods with E_NOTIMPL, so that a test's class has code just for the calls
// it is about. Self is that class, handed on to com::Object, and More names further interfaces it
// offers; their methods have no stubs here and are left to Self. A call that the test didn't
// expect shows up as a failure, or as an empty result where the caller passes over failures.
template <class Self, class... More>
class DatasetStub : public com::Object<Self, ISurveyDataset, More...> {
 public:
  // FullNameOf passes over this failure: for a survey named "North" it then returns " - North".
  HRESULT GetName(BSTR*) override { return E_NOTIMPL; }
  HRESULT GetFullName(IHostName**) override { return E_NOTIMPL; }
  HRESULT GetBrowseName(BSTR*) override { return E_NOTIMPL; }
  HRESULT SetBrowseName(BSTR) override { return E_NOTIMPL; }
  HRESULT GetDatasetType(HostDatasetType*) override { return E_NOTIMPL; }
  HRESULT GetCategory(BSTR*) override { return E_NOTIMPL; }
  HRESULT GetSubsets(IHostEnumDataset**) override { return E_NOTIMPL; }
  HRESULT GetWorkspace(IHostWorkspace**) override { return E_NOTIMPL; }
  HRESULT GetPropertySet(IHostPropertySet**) override { return E_NOTIMPL; }
  // The caller's flag stays as it was, so this is a failure and not a "no"; a test that needs
  // either answer has to override it.
  HRESULT CanCopy(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Copy(BSTR, IHostWorkspace*, IHostDataset**) override { return E_NOTIMPL; }
  HRESULT CanDelete(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Delete() override { return E_NOTIMPL; }
  HRESULT CanRename(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Rename(BSTR) override { return E_NOTIMPL; }
  HRESULT get_DatasetCache(IDatasetCache**) override { return E_NOTIMPL; }
  HRESULT get_ObjectCache(IObjectCache**) override { return E_NOTIMPL; }
  HRESULT StoreSurveyObjects(VARIANT_BOOL, IStoreSurveyObjects**) override { return E_NOTIMPL; }
  HRESULT CreateSurveyClass(BSTR, voskSurveyObjectType, IHostIdentifier*, IHostIdentifier*, IHostFields*,
                            IHostGeometryDef*, BSTR, IHostIdentifier*, ISurveyClass**) override {
    return E_NOTIMPL;
  }
  HRESULT CreateSurvey(BSTR, IHostSpatialReference*, IHostEnvelope*, ISurvey**) override { return E_NOTIMPL; }
  HRESULT CreateSurveyFolder(BSTR, ISurveyFolder**) override { return E_NOTIMPL; }
  HRESULT CreateIDSet(IIDSet**) override { return E_NOTIMPL; }
  HRESULT CreateSketch(ISurveyObjectSketch**) override { return E_NOTIMPL; }
  HRESULT SurveyCount(BSTR, int32_t*) override { return E_NOTIMPL; }
  HRESULT SurveyFolderCount(BSTR, int32_t*) override { return E_NOTIMPL; }
  HRESULT SearchSurveyFolders(BSTR, IEnumSurveyFolder**) override { return E_NOTIMPL; }
  HRESULT NextTimeTag(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_ID(int32_t*) override { return E_NOTIMPL; }
  HRESULT UndeleteSurvey(BSTR) override { return E_NOTIMPL; }
  HRESULT DeleteSurveys(IHostArray*, VARIANT*) override { return E_NOTIMPL; }
  // From this SurveysOf gets no enumerator and returns an empty list, whereas FindSurveyByID hands
  // the E_NOTIMPL on once it gets as far as the search.
  HRESULT SearchSurveys(BSTR, IEnumSurvey**) override { return E_NOTIMPL; }
};

}  // namespace common
