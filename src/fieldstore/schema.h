// The fields of a survey class, of the surveys or of the folders: the user's on one side, the system's
// published ones on the other, and the units of the numbers.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "fieldstore/internal.h"

enum class SchemaKind { kClass = 1, kFolders = 2, kSurveys = 3 };

class Schema {
 public:
  // `schemaID`: the class's ID, 0 for folders, the dataset's ID for surveys. `type` matters for classes.
  HRESULT Init(ISurveyDataset* dataset, SchemaKind kind, voskSurveyObjectType type, int32_t schemaID,
               IHostTable* hostTable, IHostTable* fieldSpecs);
  void Reset();

  // Positions in the table; -1: there is none.
  int32_t TableFieldOfUserField(int32_t index) const;
  int32_t TableFieldOfSystemField(int32_t key) const;

  HRESULT get_Fields(IHostFields** Fields);
  HRESULT get_Indexes(IHostIndexes** Indexes);
  HRESULT get_SystemFields(IHostFields** SystemFields);
  HRESULT GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category);
  HRESULT SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category);
  HRESULT FindField(BSTR Name, int32_t* Index);
  HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index);
  HRESULT FindSystemField(int32_t Field, int32_t* Index);
  HRESULT AddField(IHostField* Field, int32_t* Index);
  HRESULT AddIndex(IHostIndex* Index);
  HRESULT DeleteIndex(IHostIndex* Index);
};
