#include "common/tool_forms/object_edit.h"

#include "com/text.h"
#include "idl/host_application.h"
#include "idl/host_clone.h"

namespace common {

HRESULT EditObjects(ISurveyEditor* editor, std::u16string_view description,
                    const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit) {
  const auto sketch = com::Query<ISurveyEditorSketch>(editor);
  if (!sketch) return E_UNEXPECTED;
  RETURN_IF_FAILED(sketch->StartOperation());
  HRESULT result = com::Guard([&] { return edit(sketch); });
  if (SUCCEEDED(result)) result = sketch->StopOperation(com::String(description).get());
  if (FAILED(result)) sketch->AbortOperation();
  return result;
}

HRESULT GetSnappedPointer(ISurveyEditor* editor, com::Ref<IHostPoint>* place) {
  place->Reset();
  com::Ref<IHostApplication> application;
  com::Ref<IHostDocument> document;
  com::Ref<IHostPoint> pointer;
  com::Ref<IHostClone> copy;
  if (!editor) return E_UNEXPECTED;
  RETURN_IF_FAILED(editor->get_Parent(application.Out()));
  if (!application) return E_FAIL;
  RETURN_IF_FAILED(application->get_Document(document.Out()));
  const auto map = document.As<IHostMapDocument>();
  if (!map) return E_FAIL;
  RETURN_IF_FAILED(map->get_CurrentLocation(pointer.Out()));
  const auto original = pointer.As<IHostClone>();
  if (!original) return E_UNEXPECTED;
  RETURN_IF_FAILED(original->Clone(copy.Out()));
  const auto snapped = copy.As<IHostPoint>();
  if (const auto snapping = com::Query<ISurveySnapEnvironment>(editor)) {
    com::Ref<IUnknown> object, geometry;
    VARIANT_BOOL hit = VARIANT_FALSE;
    snapping->SnapObject(snapped, object.Out(), geometry.Out(), &hit);
  }
  *place = snapped;
  return snapped ? S_OK : E_UNEXPECTED;
}

}  // namespace common
