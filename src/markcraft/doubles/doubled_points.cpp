/*
 * Keeps the list of survey points that lie too near to others, together with the limits and zoom
 * settings, and stores both in a stream. Startup comes first, since the searches work with the
 * editor parts it fills. A search runs candidates through a NeighbourSearch and appends those with
 * a neighbour. The window then walks the list by index, and checking or resolving an entry may
 * take it out, which moves the later ones down.
 */
#include "markcraft/doubles/doubled_points.h"

#include <optional>

#include "com/errors.h"
#include "com/persist.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_search.h"
#include "common/points/point_classes.h"
#include "common/stream_items.h"
#include "idl/host_names.h"

namespace markcraft {

namespace {

constexpr int16_t kVersion = 1;
// From the version to the count: 2 + 2 * 8 + 5 * 4 + 8 + 4 = 50 bytes; a conflict takes 2 * 4 + 3
// * 8 = 32. Write, Load and these sums have to change together.
constexpr uint64_t kFixedSize = 50, kRecordSize = 32;  // without the conflicts, and without a dataset's name

HRESULT NewConflict(ISurveyPoint* point, com::Ref<IToleranceConflict>* conflict) {
  int32_t id = -1, surveyClass = -1;
  com::Ref<IHostGeometry> place;
  const auto drawn = com::Query<IGraphicsObject>(point);
  *conflict = com::Make<ToleranceConflict>();
  RETURN_IF_FAILED(point->get_ID(&id));
  RETURN_IF_FAILED(point->get_SurveyClassID(&surveyClass));
  RETURN_IF_FAILED((*conflict)->PutConflictData(id, surveyClass, common::DatasetOf(point)));
  if (drawn) drawn->get_GeometryCopy(place.Out());
  return (*conflict)->putref_Position(place.As<IHostPoint>());
}

HRESULT NameOf(IToleranceConflict* conflict, com::Ref<IHostName>* name) {
  int32_t id = 0, surveyClass = 0;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(conflict->GetConflictData(&id, &surveyClass, dataset.Out()));
  return dataset->GetFullName(name->Out());
}

}  // namespace

HRESULT DoubledPoints::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_POINTER;
  parts_.surveys = com::Variant(*InitializationData).Object<ISurveyEditor>();
  if (!parts_.surveys || FAILED(parts_.surveys->get_Parent(parts_.application.Out()))) return E_FAIL;
  if (!parts_.application) return E_FAIL;
  host_.Connect(parts_.application);
  return S_OK;
}

// Also runs from FinalRelease, so a second call must find nothing left to do. The link to the host
// goes first, so that no closing document calls in halfway. The window forgets its owner before
// the reference is dropped, since others may hold it longer.
HRESULT DoubledPoints::Shutdown() {
  host_.Disconnect();
  if (dialog_) dialog_->Forget();
  dialog_.Reset();
  conflicts_.clear();
  parts_ = {};
  return S_OK;
}

void DoubledPoints::FinalRelease() { Shutdown(); }

// Empties the list without touching dirty_, unlike ResetConflicts, since closing isn't an edit of
// the document.
void DoubledPoints::DocumentCloses() {
  if (dialog_) dialog_->Close();
  conflicts_.clear();
}

// ---- the list

HRESULT DoubledPoints::get_PointInToleranceConflictDlg(IPointInToleranceCommandDlg** Dlg) {
  if (!Dlg) return E_POINTER;
  *Dlg = nullptr;
  if (!dialog_) RETURN_IF_FAILED(com::Create(&dialog_, this));
  return dialog_.CopyTo(Dlg);
}

HRESULT DoubledPoints::get_CountConflicts(int32_t* Count) { return com::Answer(conflicts_.size(), Count); }

HRESULT DoubledPoints::get_Conflict(int32_t Index, IToleranceConflict** ToleranceConflict) {
  if (!ToleranceConflict) return E_POINTER;
  *ToleranceConflict = nullptr;
  return HasConflict(Index) ? conflicts_[Index].CopyTo(ToleranceConflict) : E_INVALIDARG;
}

HRESULT DoubledPoints::ResolveConflict(int32_t Index) {
  if (!HasConflict(Index)) return E_INVALIDARG;
  // Later entries move down by one: with index 2 gone, the former 3 is the new 2, so a caller
  // walking upwards must not advance.
  conflicts_.erase(conflicts_.begin() + Index);
  dirty_ = true;
  return S_OK;
}

HRESULT DoubledPoints::ResetConflicts() {
  if (!conflicts_.empty()) dirty_ = true;
  conflicts_.clear();
  return S_OK;
}

// ---- searching

void DoubledPoints::Add(ISurveyPoint* point) {
  com::Ref<IToleranceConflict> conflict;
  com::ThrowIfFailed(NewConflict(point, &conflict));
  conflicts_.push_back(conflict);
  dirty_ = true;
}

// Replaces the list. Points are tested one by one, so two near ones that are both enumerated can
// get an entry each. The limits have to be set before, as the search is given this object when it
// is made.
HRESULT DoubledPoints::DetectConflicts(IEnumSurveyObject* EnumSurveyPoint) {
  if (!EnumSurveyPoint) return E_INVALIDARG;
  const HRESULT detected = com::Guard([&] {
    ResetConflicts();
    // The caller may have read ahead: DoublesCommand takes the first point to see whether there is
    // one.
    EnumSurveyPoint->Reset();
    std::optional<NeighbourSearch> search;
    return common::ForEachFound(EnumSurveyPoint, [&](const com::Ref<ISurveyObject>& object) {
      const auto point = object.As<ISurveyPoint>();
      if (!search) search = NeighbourSearch::Around(parts_, this, point);
      if (point && search && search->HasNeighbour(point)) Add(point);
      return S_OK;
    });
  });
  if (FAILED(detected)) ResetConflicts();  // a part would be taken for all
  return detected;
}

// Adds to the list instead of replacing it, so asking twice about the same doubled point lists it
// twice.
HRESULT DoubledPoints::DetectSurveyPointConflicts(ISurveyPoint* SurveyPoint) {
  if (!SurveyPoint) return E_INVALIDARG;
  return com::Guard([&] {
    auto search = NeighbourSearch::Around(parts_, this, SurveyPoint);
    if (search && search->HasNeighbourNow(SurveyPoint)) Add(SurveyPoint);
  });
}

// Reads the point anew and searches around it. With a neighbour, the entry is replaced by a fresh
// one, which renews the position. Without, the entry is erased and the answer is S_OK with Found
// false, so Index then belongs to the next conflict.
HRESULT DoubledPoints::CheckConflict(int32_t Index, VARIANT_BOOL* Found) {
  if (!Found) return E_POINTER;
  *Found = VARIANT_FALSE;
  if (!HasConflict(Index)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    int32_t id = -1, classId = -1;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<ISurveyObject> object;
    // A reference into the vector, for the replacement below; it is invalid once ResolveConflict
    // has erased the entry.
    com::Ref<IToleranceConflict>& conflict = conflicts_[Index];
    RETURN_IF_FAILED(conflict->GetConflictData(&id, &classId, dataset.Out()));
    if (const auto classes = dataset.As<ISurveyClassContainer>())
      classes->get_SurveyClassByID(classId, surveyClass.Out());
    if (surveyClass) {
      const com::ExpectedFailure gone;
      const HRESULT read = surveyClass->GetSurveyObject(id, object.Out());
      // A read that may work later says nothing about the point, so the entry stays and the caller
      // gets the failure.
      if (common::MayBeReadLater(read)) return read;
    }
    const auto point = object.As<ISurveyPoint>();
    auto search = NeighbourSearch::Around(parts_, this, point);
    if (!search || !search->HasNeighbourNow(point)) return ResolveConflict(Index);
    RETURN_IF_FAILED(NewConflict(point, &conflict));
    *Found = VARIANT_TRUE;
    return S_OK;
  });
}

// ---- settings

HRESULT DoubledPoints::put_VTolerance(double VTolerance) {
  // Stays set once a limit of 0 or more was given, also when -1 later switches the vertical limit
  // off.
  if (VTolerance >= 0) settings_.hadVertical = VARIANT_TRUE;
  return Change(&settings_.vertical, VTolerance);
}

HRESULT DoubledPoints::get_ToleranceCriteria(voskSurveyPointInToleranceCriteria* ToleranceCriteria) {
  return com::Answer(settings_.criterion, ToleranceCriteria);
}
HRESULT DoubledPoints::put_ToleranceCriteria(voskSurveyPointInToleranceCriteria ToleranceCriteria) {
  // The type is named because the field is an int32_t and the argument an enum, from which T can't
  // be deduced.
  return Change<int32_t>(&settings_.criterion, ToleranceCriteria);
}
HRESULT DoubledPoints::get_ZoomOption(voskSurveyPointInToleranceConflictZoomOption* ZoomOption) {
  return com::Answer(settings_.zoom.option, ZoomOption);
}
HRESULT DoubledPoints::put_ZoomOption(voskSurveyPointInToleranceConflictZoomOption ZoomOption) {
  return Change(&settings_.zoom.option, static_cast<common::ConflictZoom>(ZoomOption));
}

void DoubledPoints::Tell(const common::ConflictWindowEvent& event) {
  common::FireConflictEvent<IPointInToleranceConflictWindowEvents>(
      event, [this](auto member, auto... values) { Fire(member, values...); });
}

// ---- storage

HRESULT DoubledPoints::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_SurveyPointInToleranceCommandExtension, clsid);
}

HRESULT DoubledPoints::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(Write(stream, clearDirty));
  if (clearDirty) dirty_ = false;
  return S_OK;
}

// Conflicts whose dataset can't be named any more would be of no use.
HRESULT DoubledPoints::Write(IStream* stream, bool clearDirty) const {
  // Names are gathered first because the count precedes the records: of three conflicts with one
  // unnameable dataset, 2 is written and two records follow.
  std::vector<std::pair<IToleranceConflict*, com::Ref<IHostName>>> named;
  for (const com::Ref<IToleranceConflict>& conflict : conflicts_) {
    com::Ref<IHostName> name;
    const com::ExpectedFailure gone;
    if (SUCCEEDED(NameOf(conflict, &name)) && name) named.emplace_back(conflict.get(), name);
  }
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.horizontal));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.vertical));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.hadVertical));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.criterion));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(settings_.zoom.option)));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.zoom.percent));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.zoom.fixedScale));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.zoom.relativeScale));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(named.size())));
  for (const auto& [conflict, name] : named) {
    int32_t id = 0, surveyClass = 0;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IHostPoint> place;
    double x = 0, y = 0, z = 0;
    RETURN_IF_FAILED(conflict->GetConflictData(&id, &surveyClass, dataset.Out()));
    // Without a position, zeros are written, and z is 0 in either case; the bytes keep the
    // record's length, and Load ignores their values.
    if (SUCCEEDED(conflict->get_Position(place.Out()))) place->QueryCoords(&x, &y);
    RETURN_IF_FAILED(com::WriteValue(stream, id));
    RETURN_IF_FAILED(com::WriteValue(stream, surveyClass));
    RETURN_IF_FAILED(com::WriteValue(stream, x));
    RETURN_IF_FAILED(com::WriteValue(stream, y));
    RETURN_IF_FAILED(com::WriteValue(stream, z));
    RETURN_IF_FAILED(com::WriteObject(stream, name, clearDirty));
  }
  return S_OK;
}

// Reads into locals and takes them over at the end, so a short or newer stream leaves the object
// as it was.
HRESULT DoubledPoints::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    int16_t version = 0;
    Settings settings;
    int32_t zoom = 0, count = 0;
    std::vector<com::Ref<IToleranceConflict>> conflicts;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > kVersion) return E_FAIL;
    RETURN_IF_FAILED(com::ReadValue(stream, &settings.horizontal));
    RETURN_IF_FAILED(com::ReadValue(stream, &settings.vertical));
    RETURN_IF_FAILED(com::ReadValue(stream, &settings.hadVertical));
    RETURN_IF_FAILED(com::ReadValue(stream, &settings.criterion));
    RETURN_IF_FAILED(com::ReadValue(stream, &zoom));
    RETURN_IF_FAILED(com::ReadValue(stream, &settings.zoom.percent));
    RETURN_IF_FAILED(com::ReadValue(stream, &settings.zoom.fixedScale));
    RETURN_IF_FAILED(com::ReadValue(stream, &settings.zoom.relativeScale));
    RETURN_IF_FAILED(com::ReadValue(stream, &count));
    settings.zoom.option = static_cast<common::ConflictZoom>(zoom);
    for (int32_t i = 0; i < count; ++i) {
      int32_t id = 0, surveyClass = 0;
      double unused = 0;  // positions are those of the points, which may have moved
      com::Ref<IHostName> name;
      com::Ref<IUnknown> opened;
      RETURN_IF_FAILED(com::ReadValue(stream, &id));
      RETURN_IF_FAILED(com::ReadValue(stream, &surveyClass));
      for (int axis = 0; axis < 3; ++axis) RETURN_IF_FAILED(com::ReadValue(stream, &unused));
      RETURN_IF_FAILED(com::ReadObject(stream, &name));
      const com::ExpectedFailure gone;
      // The record has been read to its end before it is judged, so a dataset that doesn't open
      // costs one conflict and not the place in the stream. The position stays unset until
      // CheckConflict renews the entry.
      const auto conflict = com::Make<ToleranceConflict>();
      if (name && SUCCEEDED(name->Open(opened.Out())) && opened.As<ISurveyDataset>() &&
          SUCCEEDED(conflict->PutConflictData(id, surveyClass, opened.As<ISurveyDataset>())))
        conflicts.push_back(conflict);
    }
    settings_ = settings;
    conflicts_ = std::move(conflicts);
    dirty_ = false;
    if (dialog_) dialog_->Restart();
    return S_OK;
  });
}

HRESULT DoubledPoints::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  *size = kFixedSize;
  for (const com::Ref<IToleranceConflict>& conflict : conflicts_) {
    com::Ref<IHostName> name;
    uint64_t nameSize = 0;
    const com::ExpectedFailure gone;
    // Skips conflicts without a name, as Write does. Two conflicts with names of 100 bytes make 50
    // + 2 * (32 + 100) = 314.
    if (FAILED(NameOf(conflict, &name)) || FAILED(common::GetObjectStreamSizeMax(name, &nameSize))) continue;
    *size += kRecordSize + nameSize;
  }
  return S_OK;
}

}  // namespace markcraft
