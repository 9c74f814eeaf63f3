// Survey objects of a class paired with their related objects of another type.
//
// Origins are read 500 at a time; a batch costs one search for its relations and one for each class of the
// objects at their other ends. An inner join leaves out origins without relations, a left join pairs them
// with null.
#pragma once

#include <vector>

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

class JoinSearchCursor final
    : public com::Object<JoinSearchCursor, IEnumSurveyObjectPair, com::ReportsErrors<>> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyClass* originClass, ISurveyObjectJoinFilter* filter);

  HRESULT NextPair(ISurveyObject** OriginObject, ISurveyObject** DestObject, int32_t* Role,
                   VARIANT_BOOL* Active) override;
  HRESULT Reset() override;

 private:
  struct Pair {
    com::Ref<ISurveyObject> origin, destination;
    int32_t role = -1;
    bool active = false;
  };
  struct Batch;
  HRESULT ReadBatch();  // S_FALSE: no origins are left
  HRESULT ReadOrigins(Batch* batch);
  HRESULT ReadRelations(Batch* batch);
  HRESULT ReadDestinations(Batch* batch);

  com::Ref<ISurveyClass> class_;
  com::Ref<ISurveyDataset> dataset_;
  int32_t classID_ = -1;
  com::Ref<IEnumSurveyObject> origins_;
  com::Ref<IHostSpatialReference> output_;
  com::String relationClause_;
  voskSurveyJoinType type_ = voskSurveyJoinInner;
  int32_t relationTable_ = table::None;
  bool originOwns_ = false;
  std::vector<Pair> pairs_;  // of the current batch
  std::size_t next_ = 0;
  HRESULT status_ = S_OK;
};

}  // namespace fieldstore
