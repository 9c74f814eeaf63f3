/*
 * Carries changes of survey objects through the host's shared operation. An object is stored if it
 * is new or dirty and noted in the sketch of its dataset. When the operation stops, these sketches
 * update what depends on the noted objects, the objects are stored once more, and the areas
 * touched are redrawn. What waits in between lies in changes_ and changedAreas_, which an abort or
 * the end of a session empties. StoreObject and UpdateObjects start and stop an operation
 * themselves when none is open.
 */
#include "survey_editor/sketch.h"

#include "com/errors.h"
#include "com/module.h"
#include "common/objects/others_mark.h"
#include "idl/host_display.h"

namespace survey_editor {
namespace {

// Callers read what a failure says after the operation has been taken back.
class KeepError {
 public:
  // Takes the error object off the thread; the destructor puts it back over whatever was set in
  // between.
  KeepError() { com::GetErrorInfo(&error_); }
  ~KeepError() { com::SetErrorInfo(error_); }
  KeepError(const KeepError&) = delete;
  KeepError& operator=(const KeepError&) = delete;

 private:
  com::Ref<IErrorInfo> error_;
};

// A question that fails counts as answered with no.
bool Is(ISurveyObject* object, HRESULT (ISurveyObject::*question)(VARIANT_BOOL*)) {
  VARIANT_BOOL answer = VARIANT_FALSE;
  return SUCCEEDED((object->*question)(&answer)) && answer;
}

}  // namespace

void Sketch::Connect(IHostEditor* host) {
  Forget();
  host_ = host;
  shared_ = com::Query<IHostSharedOperation>(host);
}

void Sketch::Forget() {
  changes_.clear();
  changedAreas_.clear();
  open_ = failed_ = false;
}

HRESULT Sketch::get_EditWorkspace(IHostWorkspace** EditWorkspace) {
  if (!EditWorkspace) return E_POINTER;
  *EditWorkspace = nullptr;
  return host_ ? host_->get_EditWorkspace(EditWorkspace) : S_OK;
}

// ---- operations

HRESULT Sketch::StartOperation() {
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(get_EditWorkspace(workspace.Out()));
  if (!workspace || !shared_) return E_FAIL;
  const HRESULT result = shared_->Start(editor_);
  // Only S_OK counts as having joined. Another answer goes to the caller with open_ unchanged.
  if (result == S_OK) {
    open_ = true;
    failed_ = false;
    common::OthersMark(workspace);  // what is at hand is read again if others have stored since
  }
  return result;
}

HRESULT Sketch::AbortOperation() {
  if (!open_) return S_FALSE;
  const KeepError keep;
  Forget();  // an object that somebody holds keeps the values that are taken back
  return shared_->Abort(editor_);
}

HRESULT Sketch::StopOperation(BSTR Description) {
  if (!open_) return S_FALSE;
  // After a failed store, a stop without a description takes everything back and still answers
  // S_OK. With a description it goes on to the update.
  if (failed_ && com::View(Description).empty()) {
    AbortOperation();
    return S_OK;
  }
  if (const HRESULT result = UpdateAll(); FAILED(result)) {
    AbortOperation();
    return result;
  }
  // Cleared before the host is asked, so the sketch has left the operation even if the host
  // refuses to stop it.
  open_ = failed_ = false;
  RETURN_IF_FAILED(shared_->Stop(editor_, Description));
  ShowChanges();
  listener_->OperationStopped();
  return S_OK;
}

void Sketch::ShowChanges() {
  com::Ref<IHostInvalidArea> area;
  com::Ref<IHostScreenDisplay> display;
  // Taken out first, so the areas are gone even when there is no display to redraw them on.
  const auto changed = std::exchange(changedAreas_, {});
  if (changed.empty() || FAILED(host_->get_Display(display.Out())) || !display) return;
  if (FAILED(com::CreateObject(CLSID_HostInvalidArea, &area)) || FAILED(area->put_Display(display))) return;
  for (const com::Ref<IHostEnvelope>& envelope : changed) area->Add(envelope);
  area->Invalidate(kHostAllCaches);
}

// ---- objects

bool Sketch::IsEdited(ISurveyObject* object) {
  com::Ref<IHostWorkspace> edited, own;
  com::Ref<ISurveyClass> surveyClass;
  return SUCCEEDED(get_EditWorkspace(edited.Out())) && edited &&
         SUCCEEDED(object->get_SurveyClass(surveyClass.Out())) && surveyClass &&
         SUCCEEDED(surveyClass->GetWorkspace(own.Out())) && com::SameObject(edited, own);
}

HRESULT Sketch::StoreObject(ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    // Outside a session a store would write into the database at once, for good.
    if (!IsEdited(Object)) return E_FAIL;
    const bool own = !open_;
    if (own) RETURN_IF_FAILED(StartOperation());
    HRESULT result = Store(Object);
    if (SUCCEEDED(result)) result = Add(Object);
    if (!own) return result;
    // After a failed store this stop aborts, since failed_ is set and there is no description. It
    // answers S_OK then, so the store's own error has to be the one returned.
    const HRESULT stopped = StopOperation(nullptr);
    return FAILED(result) ? result : stopped;
  });
}

HRESULT Sketch::AddObject(ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    if (!IsEdited(Object)) return E_FAIL;
    // StoreObject notes the object in the sketch as well, so a new one gets both.
    if (Is(Object, &ISurveyObject::IsNew)) return StoreObject(Object);
    return Add(Object);
  });
}

HRESULT Sketch::Store(ISurveyObject* object) {
  // Deleted and unchanged objects count as stored, and the listener isn't told of them.
  if (Is(object, &ISurveyObject::IsDeleted)) return S_OK;
  if (!Is(object, &ISurveyObject::IsNew) && !Is(object, &ISurveyObject::IsDirty)) return S_OK;
  const HRESULT result = object->Store();
  if (FAILED(result)) {
    failed_ = true;
  } else {
    listener_->ObjectStored();
  }
  return result;
}

// Finds the entry of the object's dataset, or makes one with a new sketch. The pointer leads into
// changes_ and holds only until another entry is added.
HRESULT Sketch::ChangesOf(ISurveyObject* object, Changes** changes) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(object->get_SurveyClass(surveyClass.Out()));
  if (!surveyClass) return E_UNEXPECTED;
  RETURN_IF_FAILED(surveyClass->get_SurveyDataset(dataset.Out()));
  if (!dataset) return E_UNEXPECTED;
  for (Changes& known : changes_) {
    if (!com::SameObject(known.dataset, dataset)) continue;
    *changes = &known;
    return S_OK;
  }
  Changes added{.dataset = dataset, .sketch = {}, .objects = {}};
  RETURN_IF_FAILED(dataset->CreateSketch(added.sketch.Out()));
  changes_.push_back(std::move(added));
  *changes = &changes_.back();
  return S_OK;
}

HRESULT Sketch::Add(ISurveyObject* object) {
  Changes* changes = nullptr;
  RETURN_IF_FAILED(ChangesOf(object, &changes));
  // A computation that has lost an input takes the shape away before the update looks at it.
  com::Ref<IHostEnvelope> before;
  if (const auto drawn = com::Query<IGraphicsObject>(object);
      drawn && SUCCEEDED(drawn->get_Extent(before.Out())) && before)
    changedAreas_.push_back(before);
  RETURN_IF_FAILED(changes->sketch->AddObject(object));
  // Of a deleted object only the sketch needs to know; there is nothing to store after the update.
  if (!Is(object, &ISurveyObject::IsDeleted)) changes->objects.push_back(object);
  return S_OK;
}

HRESULT Sketch::UpdateObjects() {
  return com::Guard([&]() -> HRESULT {
    if (changes_.empty()) return S_OK;
    if (open_) return UpdateAll();
    // The operation is opened only for its stop, which runs the update and makes it one step to
    // undo.
    RETURN_IF_FAILED(StartOperation());
    return StopOperation(nullptr);
  });
}

HRESULT Sketch::UpdateAll() {
  for (Changes& changes : changes_) {
    if (const HRESULT result = Update(&changes); FAILED(result)) {
      failed_ = true;
      return result;
    }
  }
  return S_OK;
}

HRESULT Sketch::Update(Changes* changes) {
  com::Ref<IHostEnvelope> area;
  VARIANT_BOOL empty = VARIANT_TRUE;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &area));
  RETURN_IF_FAILED(changes->sketch->Update(area));
  // It passes over objects that it can't store.
  for (const com::Ref<ISurveyObject>& object : changes->objects) RETURN_IF_FAILED(Store(object));
  // Otherwise it would update everything again the next time.
  changes->objects.clear();
  RETURN_IF_FAILED(changes->sketch->Clear());
  // An empty area means that nothing has to be redrawn for this dataset.
  if (SUCCEEDED(area.As<IHostGeometry>()->get_IsEmpty(&empty)) && !empty) changedAreas_.push_back(area);
  return S_OK;
}

}  // namespace survey_editor
