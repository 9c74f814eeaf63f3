/*
 * Implements a survey as an object over its row in the surveys table. OpenFromRow fills it from an
 * existing row, CreateNew checks its input and inserts one. Name, extent and spatial reference are
 * then held in members, which Rename and put_Extent change after the row has been written, while
 * user values, the deletion mark and extension data are read from the row when asked for.
 * Extensions reach the survey through a helper object; LoadSurveyExtensions loads them, Store
 * writes them back, and both compare or update storedExtensions_ to tell whether the row was
 * changed by someone else.
 */
#include "fieldstore/surveys/survey.h"

#include "com/answer.h"
#include "com/stream.h"
#include "common/errors.h"
#include "common/raised.h"
#include "common/sql.h"
#include "common/surveys/lock_state.h"
#include "fieldstore/computation_order/computation_dependency.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/surveys/dataset_lists.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/spatial_values.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_array.h"

namespace fieldstore {

namespace {

// What extensions get in Init to reach their survey. An extension may hold it longer than the
// survey lives, so the survey calls Detach at its end, and get_Survey answers E_FAIL from then on.
class SurveyHelper final : public com::Object<SurveyHelper, ISurveyHelper> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(Survey* survey) {
    survey_.Set(survey);
    return S_OK;
  }
  void Detach() { survey_.Clear(); }

  HRESULT get_Survey(ISurvey** Survey) override {
    if (!Survey) return E_POINTER;
    *Survey = nullptr;
    return survey_ ? com::Ref<ISurvey>(survey_.get()).CopyTo(Survey) : E_FAIL;
  }

 private:
  com::WeakBack<Survey> survey_;
};

// Any reference that is neither projected nor geographic counts as unknown here.
bool IsKnown(IHostSpatialReference* reference) {
  return com::Query<IHostProjectedCoordinateSystem>(reference) ||
         com::Query<IHostGeographicCoordinateSystem>(reference);
}

// Whether positions can be carried over from a survey to its dataset.
HRESULT CheckSpatialReference(SurveyDataset* dataset, IHostSpatialReference* reference) {
  if (!reference) return S_OK;
  com::Ref<IHostSpatialReference> own;
  RETURN_IF_FAILED(dataset->get_SpatialReference(own.Out()));
  // With both unknown there is nothing to convert. With one known, positions can't be related to
  // each other, and the survey is refused.
  if (!IsKnown(reference) && !IsKnown(own)) return S_OK;
  if (!IsKnown(reference) || !IsKnown(own)) return E_SDB_INVALIDSPATIALREF;
  const com::Ref<IHostClone> clone = com::Query<IHostClone>(reference);
  VARIANT_BOOL equal = VARIANT_FALSE, transformable = VARIANT_FALSE;
  // Equal systems need no transformation. A comparison that fails isn't an error; the datum check
  // below then decides.
  if (clone && SUCCEEDED(clone->IsEqual(own.As<IHostClone>(), &equal)) && equal) return S_OK;
  com::Ref<IHostSpatialReferenceFactory> factory;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  return SUCCEEDED(factory->HasDatumTransformation(reference, own, &transformable)) && transformable
             ? S_OK
             : E_SDB_NODATUMTRANS;
}

// The extent must lie in the domain of the dataset. `reference` is that of an extent that has none itself.
HRESULT CheckExtent(SurveyDataset* dataset, IHostSpatialReference* reference, IHostEnvelope* extent) {
  if (IsEmptyExtent(extent)) return S_OK;
  com::Ref<IHostSpatialReference> own, itsReference;
  RETURN_IF_FAILED(dataset->get_SpatialReference(own.Out()));
  double domain[4], inner[4];
  // Without a system or a domain in the dataset there is no limit to check against.
  if (!own || FAILED(own->GetDomain(&domain[0], &domain[1], &domain[2], &domain[3]))) return S_OK;
  com::Ref<IHostEnvelope> projected;
  RETURN_IF_FAILED(extent->get_Envelope(projected.Out()));
  RETURN_IF_FAILED(projected->get_SpatialReference(itsReference.Out()));
  // Project needs to know the system it starts from, so an extent without one gets `reference`
  // first.
  if (!itsReference) RETURN_IF_FAILED(projected->put_SpatialReference(reference));
  // Not every place has coordinates in the dataset's system.
  if ((itsReference || reference) && FAILED(projected->Project(own))) return E_SDB_INVALIDEXTENT;
  // In both arrays 0 and 1 are the lower and upper bound of x, 2 and 3 those of y. QueryCoords
  // gives both lower bounds first, hence the order 0, 2, 1, 3.
  RETURN_IF_FAILED(projected->QueryCoords(&inner[0], &inner[2], &inner[1], &inner[3]));
  // Touching the border is allowed. With a domain from 0 to 1000 in x, an extent from 990 to 1000
  // passes and one from 990 to 1010 doesn't.
  const bool inside =
      inner[0] >= domain[0] && inner[1] <= domain[1] && inner[2] >= domain[2] && inner[3] <= domain[3];
  return inside ? S_OK : E_SDB_INVALIDEXTENT;
}

}  // namespace

// ---- life

HRESULT Survey::FinalConstruct() {
  com::Ref<SurveyHelper> helper;
  RETURN_IF_FAILED(com::Create(&helper, this));
  helper_ = std::move(helper);
  return S_OK;
}

HRESULT Survey::OpenFromRow(SurveyDataset* dataset, IHostRow* row) {
  if (!dataset) return E_INVALIDARG;
  int32_t id = 0;
  std::u16string name;
  RETURN_IF_FAILED(ReadInteger(row, voskSurveySFID, &id));
  RETURN_IF_FAILED(ReadText(row, voskSurveySFName, &name));
  // A usable row has a positive id and a name; other members rely on a negative id_ meaning a
  // deleted survey.
  if (id <= 0 || name.empty()) return E_UNEXPECTED;
  RETURN_IF_FAILED(ReadExtent(row, voskSurveySFExtentMinX, &extent_));
  RETURN_IF_FAILED(ReadSpatialReference(row, voskSurveySFSpatialRef, &spatialReference_));
  if (spatialReference_) RETURN_IF_FAILED(extent_->put_SpatialReference(spatialReference_));
  // Set after all that can fail: FinalRelease takes a dataset_ together with an id as a sign that
  // the registries may know this survey.
  dataset_ = com::Ref(dataset);
  name_ = std::move(name);
  id_ = id;
  return S_OK;
}

// All checks come before the insertion and the members are set after it, so a refused survey
// leaves neither a row nor a half-filled object.
HRESULT Survey::CreateNew(SurveyDataset* dataset, IHostSpatialReference* spatialReference,
                          IHostEnvelope* extent, std::u16string_view name, int32_t parent) {
  if (!dataset) return E_INVALIDARG;
  RETURN_IF_FAILED(CheckName(name));
  RETURN_IF_FAILED(CheckSpatialReference(dataset, spatialReference));
  RETURN_IF_FAILED(CheckExtent(dataset, spatialReference, extent));
  // Without a system of its own the survey uses the dataset's.
  com::Ref<IHostSpatialReference> ownReference, reference;
  // An explicitly unknown system is treated like none: ownReference stays null.
  if (spatialReference && !com::Query<IHostUnknownCoordinateSystem>(spatialReference))
    RETURN_IF_FAILED(CloneOf(spatialReference, &ownReference));
  reference = ownReference;
  if (!reference) RETURN_IF_FAILED(dataset->get_SpatialReference(reference.Out()));
  com::Ref<IHostEnvelope> ownExtent;
  // The extent is copied with the system that the survey will use, be it its own or the dataset's.
  RETURN_IF_FAILED(CopyExtent(extent, reference, &ownExtent));

  IHostTable* const surveys = dataset->internal().GetSystemTable(table::Surveys);
  if (!surveys) return E_UNEXPECTED;
  com::Ref<IHostRowBuffer> row;
  RETURN_IF_FAILED(surveys->CreateRowBuffer(row.Out()));
  RETURN_IF_FAILED(PutText(row, voskSurveySFName, name));
  RETURN_IF_FAILED(PutInteger(row, voskSurveySFIsDeleted, 0));
  RETURN_IF_FAILED(PutInteger(row, voskSurveySFParentFolderID, parent));
  RETURN_IF_FAILED(PutInteger(row, voskSurveysSFLockEditing, 0));
  // Writes ownReference and not `reference`: a survey without its own system must stay so in the
  // row, in order to go on using the dataset's when it is opened again.
  RETURN_IF_FAILED(PutSpatialReference(row, voskSurveySFSpatialRef, ownReference));
  RETURN_IF_FAILED(PutExtent(row, voskSurveySFExtentMinX, ownExtent));
  int32_t id = 0;
  RETURN_IF_FAILED(InsertRowInEdit(dataset->workspace(), surveys, row, &id));
  dataset_ = com::Ref(dataset);
  spatialReference_ = std::move(ownReference);
  extent_ = std::move(ownExtent);
  name_ = name;
  id_ = id;
  extensionsLoaded_ = true;  // there is nothing to load
  return S_OK;
}

void Survey::FinalRelease() {
  if (dataset_ && id_ >= 0) dataset_->registries().Forget(table::Surveys, id_, static_cast<ISurvey*>(this));
  // The extensions end before the helper is detached, so they can still get at the survey in their
  // Shutdown.
  extensions_.Shutdown();
  // The cast holds because FinalConstruct puts a SurveyHelper there.
  if (helper_) static_cast<SurveyHelper*>(helper_.get())->Detach();
}

// ---- as a dataset of the host

HRESULT Survey::GetDatasetType(HostDatasetType* Type) { return com::Answer(hostDatasetSurveyItem, Type); }

HRESULT Survey::GetSubsets(IHostEnumDataset** Subsets) {
  RETURN_IF_FAILED(Check(Subsets));
  *Subsets = nullptr;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IEnumSurveyClass> classes;
    DatasetList list;
    // The classes come from the dataset, so each of its surveys that isn't deleted lists the same
    // ones.
    RETURN_IF_FAILED(get_SurveyClasses(voskSurveySOAny, classes.Out()));
    RETURN_IF_FAILED(AppendDatasets<ISurveyClass>(classes.get(), &list));
    return HandOutDatasets(std::move(list), Subsets);
  });
}

HRESULT Survey::CanDelete(VARIANT_BOOL* CanDelete) {
  RETURN_IF_FAILED(Check(CanDelete));
  VARIANT_BOOL locked = VARIANT_TRUE;
  const HRESULT result = IsLocked(&locked);
  *CanDelete = locked ? VARIANT_FALSE : VARIANT_TRUE;
  return result;
}

// Goes through the dataset's deletion of many surveys with an array of one. That call can succeed
// while the survey was refused, so the answer is the first of the codes in `results`; no codes at
// all count as an error.
HRESULT Survey::Delete() {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  com::Ref<IHostArray> surveys;
  com::Variant results;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &surveys));
  RETURN_IF_FAILED(surveys->Add(static_cast<ISurvey*>(this)));
  RETURN_IF_FAILED(dataset_->DeleteSurveys(surveys, results.Out()));
  const std::span<const int32_t> codes = com::ArrayItems<int32_t>(results, VT_I4);
  return codes.empty() ? E_UNEXPECTED : codes.front();
}

HRESULT Survey::Rename(BSTR Name) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  RETURN_IF_FAILED(CheckName(com::View(Name)));
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  // The state has to be fresh, as another user may have taken the lock since it was last read.
  common::RefreshLock(this);
  RETURN_IF_FAILED(get_LockState(&state));
  // Renaming is also allowed when nobody holds the lock, unlike put_Value and put_Extent, which go
  // by IsLocked.
  if (state != voskSurveyLockStateCurrentUser && state != voskSurveyLockStateNone)
    return common::ReportErrorWithProgID(E_SDB_NOACCESS, GUID_NULL, ISurvey::iid, IDS_SURVEY_LOCKED);

  // Nobody else gives the name away meanwhile.
  RETURN_IF_FAILED(dataset_->ChangeSchemaLock(hostSchemaLockExclusive));
  // The result is kept instead of returned at once, because the schema lock has to go back to
  // shared after a failure too.
  const HRESULT result = com::Guard([&]() -> HRESULT {
    com::Ref<ISurvey> other;
    RETURN_IF_FAILED(dataset_->registries().SurveyByName(-2, com::View(Name), &other));
    // Finding this survey itself is no conflict, so giving it the name it already has goes
    // through.
    if (other && other.get() != this) return E_SDB_DUPLICATEOBJECTNAME;
    return WriteValue(voskSurveySFName, com::Variant(com::View(Name)));
  });
  dataset_->ChangeSchemaLock(hostSchemaLockShared);
  if (result == E_SDB_DUPLICATEOBJECTNAME)
    return common::ReportErrorWithProgID(result, GUID_NULL, ISurvey::iid, IDS_SURVEY_EXISTS);
  RETURN_IF_FAILED(result);
  // Changed last, so that a failed write leaves name_ in step with the row.
  return com::Guard([&] { name_ = com::View(Name); });
}

// ---- values

HRESULT Survey::DeleteRow() {
  com::Variant deleted;
  RETURN_IF_FAILED(ReadValue(voskSurveySFIsDeleted, deleted.Out()));
  // The row goes if its deletion mark is the survey's own id: survey 12 must have 12 there. The 0
  // that CreateNew writes, or any other value, makes this fail and keeps the row.
  if (deleted.vt != VT_I4 || deleted.lVal != id_) return E_FAIL;
  return DeleteRowsWhere(dataset_->internal().GetSystemTable(table::Surveys), sql::Equals(u"SDB_OID", id_));
}

HRESULT Survey::get_Value(int32_t Index, VARIANT* Value) {
  RETURN_IF_FAILED(Check(Value));
  // Callers count the user fields alone; the schema maps their index to the field in the table and
  // answers a negative number for one that doesn't exist.
  const int32_t field = dataset_->surveySchema().TableFieldOfUserField(Index);
  return field < 0 ? E_INVALIDARG : ReadValue(field, Value);
}

HRESULT Survey::CheckWritable() {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  VARIANT_BOOL locked = VARIANT_FALSE;
  return SUCCEEDED(IsLocked(&locked)) && locked ? E_SDB_OBJECTREADONLY : S_OK;
}

HRESULT Survey::put_Value(int32_t Index, VARIANT Value) {
  // Checked before the index, so a deleted or locked survey gives its own error even for a wrong
  // index.
  RETURN_IF_FAILED(CheckWritable());
  const int32_t field = dataset_->surveySchema().TableFieldOfUserField(Index);
  return field < 0 ? E_INVALIDARG : WriteValue(field, Value);
}

// ---- place

HRESULT Survey::get_SpatialReference(IHostSpatialReference** Reference) {
  RETURN_IF_FAILED(Check(Reference));
  return spatialReference_ ? spatialReference_.CopyTo(Reference) : dataset_->get_SpatialReference(Reference);
}

// Without an extent of its own the survey has that of its points. It isn't kept: the next one may lie
// outside.
HRESULT Survey::get_Extent(IHostEnvelope** Extent) {
  RETURN_IF_FAILED(Check(Extent));
  *Extent = nullptr;
  com::Ref<IHostEnvelope> extent;
  if (IsEmptyExtent(extent_)) {
    RETURN_IF_FAILED(com::Guard([&] { return ExtentOfPoints(&extent); }));
  } else {
    // A clone, so that the caller can change what it gets without changing extent_.
    RETURN_IF_FAILED(CloneOf(extent_.get(), &extent));
  }
  return extent.CopyTo(Extent);
}

// Where the points lie that a map shows of it: its own and those that its computations use. They may have
// other coordinates that don't count, such as mistyped ones.
HRESULT Survey::ExtentOfPoints(com::Ref<IHostEnvelope>* extent) {
  // `whole` grows by one point at a time. `point` is a single envelope without width or height
  // that is set anew for each row, which saves creating one per point.
  com::Ref<IHostEnvelope> whole, point;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &whole));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &point));
  for (const auto& [classID, entry] : dataset_->registries().classes()) {
    if (entry.type != voskSurveySOSurveyPoint) continue;
    IHostTable* const points = dataset_->internal().GetClassTable(classID);
    if (!points) return E_UNEXPECTED;
    std::u16string used;
    com::Ref<IHostQueryFilter> shown;
    com::Ref<IHostCursor> rows;
    // Collects the ids of the points in this class that the survey's computations use. For survey
    // 7 with 12 and 15 in use, the filter below takes rows with SDB_SurveyID 7 and also rows 12
    // and 15, whichever survey those belong to.
    RETURN_IF_FAILED(Select(u"PartOID", dataset_->internal().GetSystemTable(table::CO2SP),
                            sql::And(sql::Equals(u"SurveyID", id_), sql::Equals(u"PartCID", classID)),
                            &used));
    RETURN_IF_FAILED(
        CreateFilter(sql::Or(sql::Equals(u"SDB_SurveyID", id_), sql::InList(u"SDB_OID", used)), &shown));
    // The shape is all that is needed, so the other fields aren't fetched.
    RETURN_IF_FAILED(shown->put_SubFields(com::String(u"SDB_SHAPE").get()));
    RETURN_IF_FAILED(points->Search(shown, VARIANT_TRUE, rows.Out()));
    RETURN_IF_FAILED(ForEachRow(rows, [&](IHostRow* row) -> HRESULT {
      com::Ref<IHostGeometry> place;
      double x = 0, y = 0;
      RETURN_IF_FAILED(com::Query<IHostFeatureBuffer>(row)->get_Shape(place.Out()));
      // A point without a place or with unreadable coordinates adds nothing. S_OK keeps the loop
      // going, where an error would end the whole calculation.
      if (!place || FAILED(place.As<IHostPoint>()->QueryCoords(&x, &y))) return S_OK;
      RETURN_IF_FAILED(point->PutCoords(x, y, x, y));
      return whole->Union(point);
    }));
  }
  if (spatialReference_) {  // shapes are the dataset's
    com::Ref<IHostSpatialReference> reference;
    RETURN_IF_FAILED(dataset_->get_SpatialReference(reference.Out()));
    // The dataset's system must be set before Project, which converts from it to the survey's own.
    RETURN_IF_FAILED(whole->put_SpatialReference(reference));
    RETURN_IF_FAILED(whole->Project(spatialReference_));
  }
  *extent = std::move(whole);
  return S_OK;
}

HRESULT Survey::put_Extent(IHostEnvelope* Extent) {
  RETURN_IF_FAILED(CheckWritable());
  com::Ref<IHostEnvelope> extent;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(CheckExtent(dataset_, spatialReference_, Extent));
  // Yields the survey's own system or, without one, the dataset's, as in CreateNew.
  RETURN_IF_FAILED(get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(CopyExtent(Extent, reference, &extent));
  RETURN_IF_FAILED(ChangeRow([&](IHostRow* row) { return PutExtent(row, voskSurveySFExtentMinX, extent); }));
  extent_ = std::move(extent);
  return S_OK;
}

// ---- where it belongs

HRESULT Survey::putref_ParentFolder(ISurveyFolder* ParentFolder) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  int32_t current = -1, parent = -1;
  RETURN_IF_FAILED(ParentID(ParentFolder, &parent));
  RETURN_IF_FAILED(get_ParentFolderID(&current));
  // The row isn't written when the survey is already in that folder.
  return parent == current ? S_OK : WriteValue(voskSurveySFParentFolderID, com::Variant(parent));
}

HRESULT Survey::IsLocked(VARIANT_BOOL* IsLocked) {
  if (!IsLocked) return E_POINTER;
  *IsLocked = VARIANT_FALSE;
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  // Anything but a lock of the current user counts as locked, even a survey that nobody has
  // locked. Whoever wants to write must therefore hold the lock first.
  RETURN_IF_FAILED(get_LockState(&state));
  *IsLocked = state == voskSurveyLockStateCurrentUser ? VARIANT_FALSE : VARIANT_TRUE;
  return S_OK;
}

HRESULT Survey::IsDeleted(VARIANT_BOOL* IsDeleted) {
  RETURN_IF_FAILED(Check(IsDeleted));
  *IsDeleted = VARIANT_FALSE;
  com::Variant value;
  RETURN_IF_FAILED(ReadValue(voskSurveySFIsDeleted, value.Out()));
  if (value.vt != VT_I4) return E_UNEXPECTED;
  *IsDeleted = value.lVal > 0 ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// ---- its computations and classes

HRESULT Survey::get_ComputationDependency(IComputationDependency** ComputationDependency) {
  RETURN_IF_FAILED(Check(ComputationDependency));
  *ComputationDependency = nullptr;
  // The survey doesn't keep the object alive; its callers do. While one of them holds it, further
  // calls get the same object, and after ReleaseComputationDependency the next call creates a new
  // one.
  com::Ref<fieldstore::ComputationDependency> dependency(dependency_.get());
  if (!dependency) {
    if (FAILED(com::Create(&dependency, static_cast<ISurvey*>(this)))) return E_UNEXPECTED;
    dependency_.Set(dependency);
  }
  return dependency.CopyTo(ComputationDependency);
}

HRESULT Survey::ReleaseComputationDependency() {
  dependency_.Clear();
  return S_OK;
}

// This and the other class getters pass the call on to the dataset, to which the classes belong.
// The survey adds the check that it isn't deleted itself.
HRESULT Survey::get_SurveyClass(voskSurveyObjectType Type, int32_t Index, ISurveyClass** SurveyClass) {
  return id_ < 0 ? E_SDB_OBJECTDELETED : dataset_->containers().get_SurveyClass(Type, Index, SurveyClass);
}

HRESULT Survey::get_SurveyClassByID(int32_t ID, ISurveyClass** SurveyClassByID) {
  return id_ < 0 ? E_SDB_OBJECTDELETED : dataset_->containers().get_SurveyClassByID(ID, SurveyClassByID);
}

HRESULT Survey::get_SurveyClassByName(BSTR Name, ISurveyClass** SurveyClassByName) {
  return id_ < 0 ? E_SDB_OBJECTDELETED
                 : dataset_->containers().get_SurveyClassByName(Name, SurveyClassByName);
}

HRESULT Survey::get_SurveyClassCount(voskSurveyObjectType Type, int32_t* SurveyClassCount) {
  return id_ < 0 ? E_SDB_OBJECTDELETED : dataset_->containers().get_SurveyClassCount(Type, SurveyClassCount);
}

HRESULT Survey::get_SurveyClasses(voskSurveyObjectType Type, IEnumSurveyClass** SurveyClasses) {
  return id_ < 0 ? E_SDB_OBJECTDELETED : dataset_->containers().get_SurveyClasses(Type, SurveyClasses);
}

// ---- extensions

// With what they stored, the first time and when undo or another program has changed it; otherwise only those
// that were registered since.
HRESULT Survey::LoadSurveyExtensions() {
  if (!dataset_) return E_FAIL;
  // During the write in Store the row and storedExtensions_ can differ. Loading then would shut
  // down the very extensions that are being saved.
  if (storing_) return S_OK;  // what they have now is about to replace it
  com::Variant value;
  std::vector<std::byte> stored;
  RETURN_IF_FAILED(ReadValue(voskSurveySFExtensionData, value.Out()));
  const com::Ref<IStream> stream = value.Object<IStream>();
  if (stream) RETURN_IF_FAILED(com::ReadAll(stream, &stored));
  // Comparing the bytes avoids ending and recreating extensions when the row still holds what was
  // last loaded or stored.
  if (!extensionsLoaded_ || stored != storedExtensions_) {
    // Both members are set before Load, so a call that comes back from an extension's Init sees
    // matching bytes and goes straight on to AddRegistered instead of loading again.
    extensionsLoaded_ = true;  // extensions may come back here
    storedExtensions_ = std::move(stored);
    // A row without data gives an empty stream, with which Load just clears the list. That also
    // covers an undo back to the time before the first Store.
    const HRESULT result =
        com::Guard([&] { return extensions_.Load(stream ? stream : com::NewMemoryStream(), helper_); });
    // After a failure the next call must try again, even though the bytes now match.
    extensionsLoaded_ = SUCCEEDED(result);
    RETURN_IF_FAILED(result);
  }
  return dataset_->surveyExtensions().AddRegistered(&extensions_, helper_);
}

HRESULT Survey::Store() {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return com::Guard([&]() -> HRESULT {
    if (!extensionsLoaded_) RETURN_IF_FAILED(LoadSurveyExtensions());  // what is stored must not get lost
    // Saving would put a second set of data for the same extension before the unread one, which
    // would then be passed over for good.
    if (!extensions_.CanBeSaved())
      return common::ReportErrorWithProgID(E_SDB_CALLNOTALLOWED, GUID_NULL, ISurvey::iid,
                                           IDS_UNREAD_EXTENSIONS);
    const com::Ref<IStream> stream = com::NewMemoryStream();
    std::vector<std::byte> stored;
    RETURN_IF_FAILED(extensions_.Save(stream));
    RETURN_IF_FAILED(com::ReadAll(stream, &stored));
    // Raised until the lambda ends, as writing the row may lead back to LoadSurveyExtensions.
    const common::Raised storing(&storing_);
    RETURN_IF_FAILED(
        WriteValue(voskSurveySFExtensionData, com::Variant(static_cast<IUnknown*>(stream.get()))));
    // Remembered after the write has succeeded, so that the next LoadSurveyExtensions recognises
    // its own data and keeps the live extensions.
    storedExtensions_ = std::move(stored);
    return S_OK;
  });
}

// Neither this nor get_Extension loads anything: they show what LoadSurveyExtensions, Store or
// FindExtension have put in the list so far.
HRESULT Survey::get_ExtensionCount(int32_t* ExtensionCount) { return extensions_.Count(ExtensionCount); }

HRESULT Survey::get_Extension(int32_t Index, ISurveyExtension** Extension) {
  return extensions_.At(Index, Extension);
}

HRESULT Survey::FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) {
  if (!dataset_) return E_FAIL;
  // Works on the list as it is, without reading the row first.
  return FindOrAddExtension(dataset_->surveyExtensions(), &extensions_, helper_, ExtClsid, Extension);
}

}  // namespace fieldstore
