/*
 * Carries out a change to the active point inside common::EditObjects and reads the point again
 * afterwards. A failure sets `refused`, which PointTool::OnAbort takes back, and then either
 * rereads the point or hands the owner a successor with the typed values.
 */
#include "markcraft/point_tool/point_session.h"

#include "com/errors.h"
#include "common/message_box.h"
#include "common/objects/kept_values.h"
#include "common/tool_forms/object_edit.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

bool PointSession::Store(ICoordinate* coordinate, bool added, int textId,
                         const std::function<HRESULT()>& change) {
  const com::Ref<IKVPoint> itsPoint(point.point());
  const com::Ref<ISurveyObject> object = point.object();
  const com::Ref<ICoordinate> itsCoordinate(coordinate);
  const bool isNew = point.IsNew();
  common::KeptValues typed(object);  // for another attempt at a new point
  refused = false;
  const auto text = os::Text(textId);
  const HRESULT result = common::EditObjects(editor, text, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(change());
    // Taken after `change` and before anything is stored, so that it has the new values but
    // nothing that storing adds.
    if (isNew) typed = common::KeptValues(object);
    if (itsCoordinate) RETURN_IF_FAILED(sketch->StoreObject(itsCoordinate));
    if (added) RETURN_IF_FAILED(itsPoint->AddCoordinate(itsCoordinate.As<IKVCoordinate>()));
    return sketch->StoreObject(object);
  });
  if (SUCCEEDED(result)) {
    point.Read(editor);
    return true;
  }

  // GetErrorInfo takes the error away from the thread. It is kept here because the COM calls below
  // could replace it, and is set again for the message.
  com::Ref<IErrorInfo> error;
  com::Ref<ISurveyObject> active;
  com::GetErrorInfo(&error);
  refused = true;
  if (const auto relations = isNew ? object.As<IRelsEdit>() : nullptr)
    relations->ResetRels(voskSurveySOCoordinate);
  editor->get_ActiveObject(active.Out());
  com::Ref<ISurveyPoint> successor;
  const auto points = com::Query<ISurveyPointClass>(point.surveyClass());
  // A successor is made only for a new point when the editor has no active object left.
  if (isNew && !active && points && SUCCEEDED(points->NewSurveyPoint(point.survey(), successor.Out()))) {
    typed.PutInto(successor);
    owner->ShowSuccessor(successor);
  } else {
    point.Read(editor);
  }
  // Last: the editor goes on while the message stands.
  com::SetErrorInfo(error);
  common::ShowResourceMessageBox(os::ModuleResources(), error ? 0 : IDS_DATA_INCORRECT, IDS_STORE_FAILED,
                                 true);
  return false;
}

}  // namespace markcraft
