// What tools do with the survey editor.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "com/ref.h"
#include "com/variant.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/survey_editor.h"

namespace common {

// One step that the user can undo. After a failure nothing of it stays, and the thread's error tells why:
// show it only then, since boxes must not stand in an open operation. What an open operation holds already,
// of a run that has this stored, becomes a step before it, which a failure leaves alone.
HRESULT EditObjects(ISurveyEditor* editor, std::u16string_view description,
                    const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit);

// Before a computation runs: what was typed becomes a step of its own, and the run's operation goes on after
// it. `store` makes that step, or none.
HRESULT StoreBeforeRun(ISurveyEditor* editor, const std::function<void()>& store);

// What an object holds, for after a refused change. Objects are shared: what was put and not taken back would
// be written by whoever stores it next.
class KeptValues {
 public:
  explicit KeptValues(ISurveyObject* object);  // may be null
  void PutBack() const;
  void PutInto(ISurveyObject* successor) const;

 private:
  com::Ref<ISurveyObject> object_;
  std::vector<com::Variant> values_;
  com::Variant x_, y_, z_;  // of a coordinate
};

// Where the pointer is on the map, moved onto what it snaps to: a survey object, or a vertex or a segment of
// a feature, whose shape `geometry` gets. A copy. All but the place may be null.
HRESULT GetSnappedPointer(ISurveyEditor* editor, com::Ref<IHostPoint>* place,
                          com::Ref<ISurveyObject>* object = nullptr, com::Ref<IUnknown>* geometry = nullptr,
                          com::Ref<IHostFeature>* feature = nullptr);

}  // namespace common
