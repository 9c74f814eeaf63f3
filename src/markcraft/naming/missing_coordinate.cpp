/*
 * Makes a coordinate for a point in a given survey, in the way the user picks. Ask shows the
 * dialog and passes the answer on: CopyFrom and CopyPosition find a source and both end in Copy,
 * which hands the new coordinate back through `made`, while OpenPoint leaves the numbers to the
 * user in the explorer. S_OK therefore doesn't mean that there is a coordinate: after a cancel or
 * a choice by hand `made` is untouched, and the caller has to look at it.
 */
#include "markcraft/naming/missing_coordinate.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/layers/survey_layers.h"
#include "common/objects/others_mark.h"
#include "common/objects/survey_fields.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/object_edit.h"
#include "idl/markwork.h"
#include "markcraft/naming/coordinate_choice.h"
#include "markcraft/point_tool/point_tool.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

// Takes whatever answers to ISurveyCoordinate, a point as well as a coordinate. `made` is set
// last, so a failure leaves it as it was.
HRESULT MissingCoordinate::Copy(IUnknown* source, com::Ref<ICoordinate>* made) const {
  const auto values = com::Query<ISurveyCoordinate>(source);
  if (!values || !survey) return E_INVALIDARG;
  com::Ref<ICoordinate> copy;
  RETURN_IF_FAILED(common::NewCoordinateIn(survey, &copy));
  const auto position = copy.As<ISurveyCoordinate>();
  if (!position) return E_FAIL;
  RETURN_IF_FAILED(position->Assign(values));
  *made = std::move(copy);
  return S_OK;
}

HRESULT MissingCoordinate::CopyPosition(com::Ref<ICoordinate>* made) const {
  common::OthersMark(point.get());  // others may have moved the point since the user was asked
  if (isResult || !HasPosition(point)) return E_FAIL;
  RETURN_IF_FAILED(Copy(point, made));
  // The copy is left without a date, whatever Assign brought along from the point.
  return made->As<ISurveyCoordinate>()->put_Date(com::Variant::Null());
}

HRESULT MissingCoordinate::CopyFrom(ISurvey* source, com::Ref<ICoordinate>* made) const {
  if (!source) return E_INVALIDARG;
  // Ask already keeps this survey out of the list for a result; the test holds for other callers,
  // too.
  if (isResult && common::IsSameSurvey(source, survey)) return E_FAIL;
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  const auto named = point.As<IKVPoint>();
  if (!named) return E_UNEXPECTED;
  named->GetCurrentCoordinate(source, current.Out(), &fixed);
  // The outcome of the call above shows in `current` alone: null means that the source has nothing
  // to copy.
  return current ? Copy(current, made) : E_FAIL;
}

HRESULT MissingCoordinate::Ask(com::Ref<ICoordinate>* made) const {
  int32_t owner = 0;
  com::Ref<ISurveyEditorTool> tool;
  if (editor) editor->get_ActiveTool(tool.Out());
  // Without an explorer view as the active tool, owner stays 0 and the dialog has no owner window.
  if (const auto view = com::Query<ISurveyExplorerDetailView>(tool)) view->get_hWnd(&owner);
  CoordinateChoice choice(point, isResult ? survey : nullptr);
  if (choice.DoModal(static_cast<ui::HWND>(owner)) != ui::IDOK) return S_OK;
  switch (choice.way()) {
    case CoordinateChoice::Way::kFromSurvey:
      return CopyFrom(choice.survey(), made);
    case CoordinateChoice::Way::kPosition:
      return CopyPosition(made);
    case CoordinateChoice::Way::kByHand:
      return OpenPoint();
  }
  return E_FAIL;
}

// In the explorer, at a new coordinate that waits for its numbers.
HRESULT MissingCoordinate::OpenPoint() const {
  com::Ref<IMultiObjectResultSetDef> points;
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<IIDSet> ids;
  com::String name;
  int32_t id = -1;
  const com::Ref<ISurveyDataset> dataset = common::DatasetOf(point);
  VARIANT_BOOL isNew = VARIANT_FALSE;
  if (!editor || !dataset) return E_FAIL;
  // If IsNew fails, the point counts as stored.
  if (SUCCEEDED(point->IsNew(&isNew)) && isNew) {  // the explorer shows stored ones only
    RETURN_IF_FAILED(
        common::EditObjects(editor, os::Text(IDS_CREATE_POINT),
                            [&](ISurveyEditorSketch* sketch) { return sketch->StoreObject(point); }));
  }
  RETURN_IF_FAILED(com::CreateObject(CLSID_MultiObjectResultSetDef, &points));
  RETURN_IF_FAILED(point->get_SurveyClass(surveyClass.Out()));
  RETURN_IF_FAILED(common::GetSurveyClassDisplayName(surveyClass, &name));
  RETURN_IF_FAILED(point->get_ID(&id));
  // The explorer is given a result set, so the point goes in as a set of one ID.
  RETURN_IF_FAILED(dataset->CreateIDSet(ids.Out()));
  RETURN_IF_FAILED(ids->AddID(id, nullptr));
  RETURN_IF_FAILED(points->AddDef(name.get(), surveyClass, nullptr, ids, VARIANT_FALSE));
  RETURN_IF_FAILED(editor->NewResultSet(name.get(), points, voskSurveyRSViewDetail, nullptr));
  com::Ref<ISurveyEditorTool> tool;
  // Asked for only after NewResultSet, so that it is the tool which now shows the point. If that
  // isn't our PointTool, the point is still open, just without the new row, and the result is
  // S_OK.
  editor->get_ActiveTool(tool.Out());
  if (auto* const form = dynamic_cast<PointTool*>(tool.get())) form->AppendCoordinate(survey);
  return S_OK;
}

}  // namespace markcraft
