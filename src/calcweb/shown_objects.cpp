/*
 * Turns a list of class and object numbers into one result set definition, with a set of IDs for
 * each class, and leaves out the numbers that no longer lead to an object in a survey.
 */
#include "calcweb/shown_objects.h"

#include <map>

#include "com/module.h"
#include "com/text.h"

namespace calcweb {

HRESULT DefineResultSet(ISurveyDataset* dataset, const std::vector<LogObject>& objects,
                        com::Ref<IMultiObjectResultSetDef>* definition) {
  const auto classes = com::Query<ISurveyClassContainer>(dataset);
  std::map<int32_t, com::Ref<IIDSet>> sets;
  com::Ref<ISurveyClass> surveyClass;
  bool complete = true;
  if (!classes) return E_FAIL;
  for (const LogObject& one : objects) {
    com::Ref<ISurveyObject> object;
    int32_t survey = -1;
    if (FAILED(classes->get_SurveyClassByID(one.classId, surveyClass.Out())) || !surveyClass ||
        FAILED(surveyClass->GetSurveyObject(one.id, object.Out())) || !object ||
        FAILED(object->get_SurveyID(&survey)) || survey < 0) {
      complete = false;
      continue;
    }
    // Made only once an object of the class was found, so a class whose objects are all gone adds
    // no empty part: (5, 1), (5, 2) and (7, 3) with 3 gone give one part of two IDs, and S_FALSE.
    com::Ref<IIDSet>& ids = sets[one.classId];
    if (!ids) RETURN_IF_FAILED(dataset->CreateIDSet(ids.Out()));
    RETURN_IF_FAILED(ids->AddID(one.id, nullptr));
  }
  RETURN_IF_FAILED(com::CreateObject(CLSID_MultiObjectResultSetDef, definition));
  for (const auto& [classId, ids] : sets) {
    com::String name;
    RETURN_IF_FAILED(classes->get_SurveyClassByID(classId, surveyClass.Out()));
    surveyClass->GetName(name.Out());
    RETURN_IF_FAILED((*definition)->AddDef(name.get(), surveyClass, nullptr, ids, VARIANT_FALSE));
  }
  return complete ? S_OK : S_FALSE;
}

}  // namespace calcweb
