/*
 * Passes the schema calls of a survey dataset on to the schema that the dataset itself holds, so
 * no fields, indexes or unit bases are stored here. FinalConstruct has to run first, as the other
 * methods go through the dataset it sets.
 */
#include "fieldstore/classes/schema.h"
#include "fieldstore/survey_dataset.h"

namespace fieldstore {

HRESULT SurveySchema::FinalConstruct(SurveyDataset* dataset) {
  // This counted reference keeps the dataset alive as long as the schema object. The forwarding
  // methods rely on it and use `dataset_` without testing for null.
  keepAlive_ = com::Ref<ISurveyDataset>(dataset);
  dataset_ = dataset;
  return S_OK;
}

// Runs while `keepAlive_` still holds the dataset, so its containers can be reached here;
// releasing that reference earlier could leave `dataset_` dangling.
void SurveySchema::FinalRelease() { dataset_->containers().ForgetSchema(); }

HRESULT SurveySchema::get_Fields(IHostFields** Fields) { return dataset_->surveySchema().get_Fields(Fields); }

HRESULT SurveySchema::get_Indexes(IHostIndexes** Indexes) {
  return dataset_->surveySchema().get_Indexes(Indexes);
}

HRESULT SurveySchema::get_SystemFields(IHostFields** SystemFields) {
  return dataset_->surveySchema().get_SystemFields(SystemFields);
}

HRESULT SurveySchema::GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) {
  return dataset_->surveySchema().GetUnitbase(Index, Unitbase, Category);
}

HRESULT SurveySchema::SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) {
  return dataset_->surveySchema().SetUnitbase(Index, Unitbase, Category);
}

HRESULT SurveySchema::FindField(BSTR Name, int32_t* Index) {
  return dataset_->surveySchema().FindField(Name, Index);
}

HRESULT SurveySchema::FindFieldByAliasName(BSTR AliasName, int32_t* Index) {
  return dataset_->surveySchema().FindFieldByAliasName(AliasName, Index);
}

HRESULT SurveySchema::FindSystemField(int32_t Field, int32_t* Index) {
  return dataset_->surveySchema().FindSystemField(Field, Index);
}

HRESULT SurveySchema::AddField(IHostField* Field, int32_t* Index) {
  return dataset_->surveySchema().AddField(Field, Index);
}

HRESULT SurveySchema::AddIndex(IHostIndex* Index) { return dataset_->surveySchema().AddIndex(Index); }

HRESULT SurveySchema::DeleteIndex(IHostIndex* Index) { return dataset_->surveySchema().DeleteIndex(Index); }

}  // namespace fieldstore
