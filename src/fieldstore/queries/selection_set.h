// Selected objects of a survey class: a selection of the host on the class's table that gives survey objects
// instead of rows. No interface of the survey database hands one out so far.
#pragma once

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"

namespace fieldstore {

struct ISurveySelectionSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2EC86574-AEFE-11D3-BBA7-204C4F4F5020}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT Add(int32_t ID) = 0;
  virtual HRESULT get_Target(ISurveyClass** Class) = 0;
  virtual HRESULT Remove(int32_t ID) = 0;
  virtual HRESULT AddList(int32_t Count, const int32_t* IDs) = 0;
  // With a selection of the same class.
  virtual HRESULT Combine(ISurveySelectionSet* Other, HostSetOperation Operation,
                          ISurveySelectionSet** Result) = 0;
  virtual HRESULT RemoveList(int32_t Count, const int32_t* IDs) = 0;
  virtual HRESULT Search(ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                         IEnumSurveyObject** Objects) = 0;
  virtual HRESULT Select(ISurveyObjectFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                         ISurveySelectionSet** Selection) = 0;
};

struct ISurveySelectionSetInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A3F28211-BF79-11D3-BBAE-204C4F4F5020}"_guid;
  virtual HRESULT GetHostSelection(int32_t* ClassID, IHostSelectionSet** Selection) = 0;
};

// Selects objects of a class. `filter` null: all. The last three arguments are the host's.
HRESULT SelectSurveyObjects(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, int32_t type,
                            int32_t option, IHostWorkspace* container, ISurveySelectionSet** selection);

}  // namespace fieldstore
