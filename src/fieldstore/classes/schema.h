// The fields of a survey class, of the surveys or of the folders: the user's on one side, the system's
// published ones on the other, and the units of the numbers.
//
// Units stand in SDB_FieldSpecs: schema ID and field name lead to a row of SDB_ScalarRefs and to the category
// of units that fit the field.
#pragma once

#include <string>
#include <vector>

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_identifier.h"

namespace fieldstore {

class SurveyDataset;

enum class SchemaKind { kClass = 1, kFolders = 2, kSurveys = 3 };

// A member of what it describes, which keeps the dataset alive.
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
  // Those of the class's definition in its model: what makes an object unique. Empty without a model.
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

 private:
  struct Unit {
    int32_t reference = 0;  // 0: none
    com::Ref<IHostIdentifier> category;
  };

  const TableSpec& spec() const;
  HRESULT Load();
  HRESULT LoadFields();
  HRESULT LoadUnits();
  HRESULT OwnIndex(IHostIndex* index, com::Ref<IHostIndex>* own);

  com::Borrowed<ISurveyDatasetInternal> dataset_;
  SchemaKind kind_ = SchemaKind::kClass;
  voskSurveyObjectType type_ = voskSurveySOAny;
  // In SDB_FieldSpecs. Classes and datasets both count from 1, so surveys have their dataset's ID below 0.
  int32_t schemaID_ = 0;
  com::Ref<IHostTable> table_, fieldSpecs_;
  com::Ref<IHostFields> userFields_, systemFields_;
  std::vector<int32_t> userPositions_, systemPositions_;  // in the table
  std::vector<Unit> units_;                               // of the user's fields
};

// The schema of a dataset's surveys as an object of its own.
class SurveySchema final : public com::Object<SurveySchema, ISchema, com::ReportsErrors<>> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyDataset* dataset);
  void FinalRelease();

  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_Indexes(IHostIndexes** Indexes) override;
  HRESULT get_SystemFields(IHostFields** SystemFields) override;
  HRESULT GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) override;
  HRESULT SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) override;
  HRESULT FindField(BSTR Name, int32_t* Index) override;
  HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index) override;
  HRESULT FindSystemField(int32_t Field, int32_t* Index) override;
  HRESULT AddField(IHostField* Field, int32_t* Index) override;
  HRESULT AddIndex(IHostIndex* Index) override;
  HRESULT DeleteIndex(IHostIndex* Index) override;

 private:
  com::Ref<ISurveyDataset> keepAlive_;
  com::Borrowed<SurveyDataset> dataset_;
};

}  // namespace fieldstore
