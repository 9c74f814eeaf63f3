#include "stationcraft/tool/points.h"

#include "com/module.h"
#include "common/points/point_classes.h"
#include "common/survey_objects.h"
#include "common/survey_search.h"
#include "ui/dialogs/dialog.h"

namespace stationcraft {

bool HasKnownCoordinate(StationSession* session, ISurveyObject* point) {
  VARIANT_BOOL usable = VARIANT_FALSE, fixed = VARIANT_FALSE;
  com::Ref<IKVCoordinate> current;
  common::SurveyObjectIDs maker;
  if (!point || !session->parts) return false;
  if (SUCCEEDED(session->parts->get_PointUsability(point, &usable))) return usable != VARIANT_FALSE;
  const auto named = com::Query<IKVPoint>(point);  // not one of the computation's yet
  if (!named || FAILED(named->GetCurrentCoordinate(session->survey(), current.Out(), &fixed)) || !current)
    return false;
  const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(session->computation());
  const auto made = current.As<ICoordinate>();
  return !made || FAILED(made->ComputationID(&maker.id, &maker.classId)) || maker.id != own.id ||
         maker.classId != own.classId;
}

bool IsOfDataset(StationSession* session, ISurveyObject* point) {
  if (com::SameObject(common::DatasetOf(point), common::DatasetOf(session->computation()))) return true;
  Tell(IDS_OTHER_DATASET, ui::MB_ICONWARNING);
  return false;
}

bool EnsureKnownCoordinate(StationSession* session, ISurveyObject* point) {
  if (!point || !IsOfDataset(session, point)) return false;
  if (HasKnownCoordinate(session, point)) return true;
  com::Ref<ICoordinate> made;
  const auto named = com::Query<IKVPoint>(point);
  const auto computation = session->parts.As<IComputation>();
  if (!session->naming || !named ||
      FAILED(session->naming->ManageSurveyPoint(com::Query<ISurveyPoint>(point), session->survey(),
                                                computation, made.Out())))
    return false;
  // The user may have typed one by hand meanwhile, or thought better of it.
  if (!made) return HasKnownCoordinate(session, point);
  return session->Edit(IDS_SET_CURRENT_COORDINATE, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(sketch->StoreObject(made));
    RETURN_IF_FAILED(named->AddCoordinate(made.As<IKVCoordinate>()));
    RETURN_IF_FAILED(sketch->StoreObject(point));
    return session->parts->RefreshData();
  });
}

com::Ref<ISurveyObject> NextPoint(StationSession* session) {
  com::Ref<ISurveyPoint> next;
  if (session->naming) session->naming->NextPoint(VARIANT_TRUE, session->survey(), next.Out());
  return next;
}

com::Ref<ISurveyClass> PointClassOf(StationSession* session) {
  return common::FindPointClass(common::DatasetOf(session->computation()));
}

com::Ref<IGridCellEdit> NewPointEditor() {
  com::Ref<IGridCellEditActiveX> hosted;
  if (FAILED(com::CreateObject(CLSID_GridCellEditActiveX, &hosted))) return nullptr;
  hosted->put_ControlID(com::String(com::GuidText(CLSID_SurveyObjectIdent)).get());
  return hosted;
}

void PreparePointField(StationSession* session, ISurveyObjectIdent* field, ISurveyObject* point) {
  const com::Ref<ISurveyClass> points = PointClassOf(session);
  int32_t survey = -1;
  field->Clear();
  if (!points) return;
  field->AddClass(points, 2, VARIANT_FALSE, fsHidden);
  field->SetFieldDef(points, 0, ftSurveyID, -1, nullptr, fsEdit);
  field->SetFieldDef(points, 1, ftCustom, voskSurveyKVPointName, nullptr, fsEdit);
  if (point) {
    field->InitByObject(point);
    return;
  }
  field->InitByClass(points);
  if (const auto its = session->survey(); its && SUCCEEDED(its->get_ID(&survey)))
    field->put_FieldData(0, com::Variant(survey));
}

com::Ref<ISurveyObject> PointIn(StationSession* session, ISurveyObjectIdent* field) {
  com::Ref<ISurveyObject> named;
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyPoint> made;
  com::String name;
  com::Variant id;
  VARIANT_BOOL locked = VARIANT_FALSE;
  if (SUCCEEDED(field->get_IdentObject(named.Out())) && named) return named;
  const auto points = PointClassOf(session).As<ISurveyPointClass>();
  if (FAILED(field->get_FieldText(1, name.Out())) || name.empty() ||
      FAILED(field->get_FieldData(0, id.Out())) || !points ||
      FAILED(common::FindSurveyByID(common::DatasetOf(session->computation()), id, &survey)) || !survey ||
      (SUCCEEDED(survey->IsLocked(&locked)) && locked) || FAILED(points->NewSurveyPoint(survey, made.Out())))
    return nullptr;
  made->put_Value(voskSurveyKVPointName, com::Variant(name.view()));
  return made;
}

}  // namespace stationcraft
