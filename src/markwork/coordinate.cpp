/*
 * Implements a coordinate on top of its row: kind, role and provider are read from fields on each
 * call instead of being kept in the object. A provider is either the coordinate's own point or
 * another survey, and the values are copied from it, not looked up through it. FindSource checks a
 * provider and names its data, Differs compares, and TakeOver copies. put_Provider and
 * FollowProvider are built from these steps.
 */
#include "markwork/coordinate.h"

#include "com/answer.h"

namespace markwork {

namespace {

// The field CreationRole; 0 and more: the role within the computation.
constexpr int32_t kImported = -1, kMean = -2;
// The field Provider; 0 and more: a survey's ID.
constexpr int32_t kOwnPoint = -1, kNoProvider = -2;

}  // namespace

// The stored role decides which of the two special interfaces the object admits to. Role 3 answers
// as computed, -1 as imported, and -2 as neither; a role that can't be read answers as neither
// too. Other interfaces are not restricted here.
bool Coordinate::Answers(const GUID& iid) {
  const bool computed = iid == IKVComputedCoordinate::iid, imported = iid == IKVImportedCoordinate::iid;
  voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateMean;
  if (!computed && !imported) return true;
  if (FAILED(get_SubType(&kind))) return false;
  return kind == (computed ? voskSurveyKVCoordinateComputed : voskSurveyKVCoordinateImported);
}

void* Coordinate::FindFace(const GUID& iid) {
  com::Borrowed<ISurveyResults> results;
  if (iid != ISurveyResults::iid) return nullptr;
  // The engine's object is created at the first request for results and then kept, so later
  // requests reach the same one.
  if (!engine_ && FAILED(engine_.Create(CLSID_SurveyCoordinate, this))) return nullptr;
  return SUCCEEDED(engine_.Query(&results)) ? results.get() : nullptr;
}

HRESULT Coordinate::get_SubType(voskSurveyKVCoordinateType* SubType) {
  if (!SubType) return E_POINTER;
  com::Variant role;
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVCoordinateCreationRole, &role));
  // Null, another type or a number below -2 is no valid role. From 0 upwards all roles mean
  // computed.
  if (role.vt != VT_I4 || role.lVal < kMean) return E_FAIL;
  *SubType = role.lVal == kMean       ? voskSurveyKVCoordinateMean
             : role.lVal == kImported ? voskSurveyKVCoordinateImported
                                      : voskSurveyKVCoordinateComputed;
  return S_OK;
}

HRESULT Coordinate::get_Name(BSTR* Name) {
  if (!Name) return E_FAIL;
  *Name = nullptr;
  com::Ref<ISurveyObject> object;
  RETURN_IF_FAILED(row_->get_Point(object.Out()));
  // The name is that of the point the row belongs to; without such a point the call fails.
  const auto point = object.As<IKVPoint>();
  return point ? point->get_Name(Name) : E_FAIL;
}

// A row without a computation starts as imported, -1, and one with a computation as role 0, which
// put_CreationRole can change later. Both start out included in the mean.
HRESULT Coordinate::OnInitNew() {
  int32_t computation = -1, computationClass = -1;
  RETURN_IF_FAILED(row_->ComputationID(&computation, &computationClass));
  RETURN_IF_FAILED(put_IncludeInMean(VARIANT_TRUE));
  return row_->put_Value(voskSurveyKVCoordinateCreationRole,
                         com::Variant(computation < 0 ? kImported : int32_t{0}));
}

// ---- fields of computed and imported ones

HRESULT Coordinate::put_CreationRole(int32_t CreationRole) {
  // Negative numbers mark imported and mean coordinates, so this setter can't turn a coordinate
  // into one of those.
  if (CreationRole < 0) return E_INVALIDARG;
  return row_->put_Value(voskSurveyKVCoordinateCreationRole, com::Variant(CreationRole));
}

HRESULT Coordinate::get_CreationRole(int32_t* CreationRole) {
  if (!CreationRole) return E_POINTER;
  com::Variant role;
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVCoordinateCreationRole, &role));
  // The number is passed on as stored, so -1 and -2 come out here as well.
  return role.vt == VT_I4 ? com::Answer(role.lVal, CreationRole) : E_FAIL;
}

HRESULT Coordinate::put_CreationRoleInfo(BSTR CreationRoleInfo) {
  return row_->put_Value(voskSurveyKVCoordinateInfo, com::Variant(com::View(CreationRoleInfo)));
}

HRESULT Coordinate::get_CreationRoleInfo(BSTR* CreationRoleInfo) {
  if (!CreationRoleInfo) return E_POINTER;
  *CreationRoleInfo = nullptr;
  com::Variant info;
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVCoordinateInfo, &info));
  return com::CopyText(info.Text(), CreationRoleInfo);
}

HRESULT Coordinate::put_IncludeInMean(VARIANT_BOOL IncludeInMean) {
  return row_->put_Value(voskSurveyKVCoordinateIncludeInMean, com::Variant(int16_t{IncludeInMean}));
}

HRESULT Coordinate::get_IncludeInMean(VARIANT_BOOL* IncludeInMean) {
  if (!IncludeInMean) return E_POINTER;
  com::Variant included;
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVCoordinateIncludeInMean, &included));
  // Only the two proper values, -1 and 0, are accepted; a stored 1 fails instead of passing for
  // true.
  if (included.vt != VT_I2 || (included.iVal != VARIANT_TRUE && included.iVal != VARIANT_FALSE))
    return E_FAIL;
  *IncludeInMean = included.iVal;
  return S_OK;
}

// ---- providers

HRESULT Coordinate::get_ProviderID(int32_t* ProviderID) {
  if (!ProviderID) return E_POINTER;
  com::Variant id;
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVCoordinateProvider, &id));
  // A Null field is reported as -2, so callers can tell a missing provider from the own point, -1.
  if (id.IsNull()) return com::Answer(kNoProvider, ProviderID);
  return id.vt == VT_I4 ? com::Answer(id.lVal, ProviderID) : E_FAIL;
}

// Having no provider is a success with a null result. For the own point the row's point is
// returned, and any other number is looked up as a survey ID in the dataset.
HRESULT Coordinate::get_Provider(IUnknown** Provider) {
  if (!Provider) return E_POINTER;
  *Provider = nullptr;
  int32_t id = kNoProvider;
  RETURN_IF_FAILED(get_ProviderID(&id));
  if (id == kNoProvider) return S_OK;
  if (id == kOwnPoint) {
    com::Ref<ISurveyObject> point;
    RETURN_IF_FAILED(row_->get_Point(point.Out()));
    return point ? point.CopyTo(Provider) : E_FAIL;
  }
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(row_->get_SurveyClass(surveyClass.Out()));
  RETURN_IF_FAILED(surveyClass->get_SurveyDataset(dataset.Out()));
  const auto surveys = dataset.As<ISurveyContainer>();
  if (!surveys) return E_FAIL;
  RETURN_IF_FAILED(surveys->get_SurveyByID(id, survey.Out()));
  // A lookup that succeeds without a survey means the stored ID no longer leads anywhere.
  return survey ? survey.CopyTo(Provider) : E_PO_SURVEYDELETED;
}

HRESULT Coordinate::put_Provider(IUnknown* Provider) {
  // Null clears both fields, since the ID of the providing coordinate means nothing without its
  // provider. The copied values stay.
  if (!Provider) {
    RETURN_IF_FAILED(row_->put_Value(voskSurveyKVCoordinateProvider, com::Variant::Null()));
    return row_->put_Value(voskSurveyKVCoordinateProvidingCoord, com::Variant::Null());
  }
  Source source;
  // The source is settled before anything is written, so an unsuitable provider leaves the row
  // untouched. The provider's ID is written last, after its values have been taken over.
  RETURN_IF_FAILED(FindSource(Provider, &source));
  RETURN_IF_FAILED(TakeOver(source));
  return row_->put_Value(voskSurveyKVCoordinateProvider, com::Variant(source.providerId));
}

HRESULT Coordinate::get_ProvidingCoordinateID(int32_t* ProvidingCoordinateID) {
  if (!ProvidingCoordinateID) return E_POINTER;
  *ProvidingCoordinateID = -1;
  int32_t provider = kNoProvider;
  com::Variant id;
  RETURN_IF_FAILED(get_ProviderID(&provider));
  // Only a survey provides through a coordinate with an ID. For the own point or no provider the
  // call fails, with -1 already in the result.
  if (provider < 0) return E_PO_INVALIDCALL;
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVCoordinateProvidingCoord, &id));
  if (id.vt == VT_I4) *ProvidingCoordinateID = id.lVal;
  return S_OK;
}

HRESULT Coordinate::get_ProvidingCoordinate(ICoordinate** ProvidingCoordinate) {
  if (!ProvidingCoordinate) return E_POINTER;
  *ProvidingCoordinate = nullptr;
  int32_t id = -1;
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurveyObject> object;
  RETURN_IF_FAILED(get_ProvidingCoordinateID(&id));
  // A survey may be set as provider while the field holds no ID; that is a success with a null
  // result.
  if (id < 0) return S_OK;
  RETURN_IF_FAILED(row_->get_SurveyClass(surveyClass.Out()));
  // A failing lookup and an empty one are both reported as a deleted coordinate.
  if (FAILED(surveyClass->GetSurveyObject(id, object.Out())) || !object) return E_PO_COORDINATEDELETED;
  return object.As<ICoordinate>().CopyTo(ProvidingCoordinate);
}

HRESULT Coordinate::FindSource(IUnknown* provider, Source* source) {
  com::Ref<ISurveyObject> object;
  RETURN_IF_FAILED(row_->get_Point(object.Out()));
  const auto survey = com::Query<ISurvey>(provider);
  if (!survey) {
    // Whatever is not a survey must be the very point this coordinate belongs to, compared by COM
    // identity. Its IDs keep the defaults of Source.
    if (!object || !com::SameObject(object, provider)) return E_INVALIDARG;
    source->data = object.As<ISurveyCoordinate>();
    return source->data ? S_OK : E_FAIL;
  }
  int32_t own = -1;
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  RETURN_IF_FAILED(survey->get_ID(&source->providerId));
  RETURN_IF_FAILED(row_->get_SurveyID(&own));
  // The survey that holds this coordinate can't be its provider.
  if (source->providerId == own) return E_INVALIDARG;
  const auto point = object.As<IKVPoint>();
  // The result of the call is not looked at: an empty current covers a failure, a missing point
  // and a survey without a coordinate for it.
  if (point) point->GetCurrentCoordinate(survey, current.Out(), &fixed);
  if (!current) return E_PO_NOCURRENTCOORD;
  source->data = current;
  return current.As<ISurveyObject>()->get_ID(&source->coordinateId);
}

// Compares with what a copy would be, so that a fresh one is equal to the last digit.
HRESULT Coordinate::Differs(const Source& source, bool* differs) {
  common::CoordinateValues theirs, own;
  com::Variant known;
  RETURN_IF_FAILED(ReadProjected(source.data, &theirs));
  RETURN_IF_FAILED(common::ReadCoordinate(this, &own));
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVCoordinateProvidingCoord, &known));
  // For a survey, another current coordinate counts as a difference even if its values are equal:
  // with 12 stored and 15 current, the copy is out of date. The own point has no ID to compare, so
  // only the values count.
  const bool sameCoordinate =
      source.coordinateId < 0 || (known.vt == VT_I4 && known.lVal == source.coordinateId);
  *differs = !sameCoordinate || !(theirs == own);
  return S_OK;
}

// Copies the values and then notes which coordinate they came from, or Null for the own point.
// Differs relies on this note. The provider field is left to put_Provider.
HRESULT Coordinate::TakeOver(const Source& source) {
  RETURN_IF_FAILED(Assign(source.data.get()));
  return row_->put_Value(voskSurveyKVCoordinateProvidingCoord,
                         source.coordinateId < 0 ? com::Variant::Null() : com::Variant(source.coordinateId));
}

// Serves both the question and the update: without `update` it only reports a difference and
// writes nothing. No provider counts as unchanged.
HRESULT Coordinate::FollowProvider(bool update, VARIANT_BOOL* changed) {
  if (!changed) return E_POINTER;
  *changed = VARIANT_FALSE;
  com::Ref<IUnknown> provider;
  Source source;
  bool differs = false;
  RETURN_IF_FAILED(get_Provider(provider.Out()));
  if (!provider) return S_OK;
  RETURN_IF_FAILED(FindSource(provider, &source));
  RETURN_IF_FAILED(Differs(source, &differs));
  if (!differs) return S_OK;
  // A failed copy returns here, so `changed` becomes true only once the new data are in the row.
  if (update) RETURN_IF_FAILED(TakeOver(source));
  *changed = VARIANT_TRUE;
  return S_OK;
}

HRESULT Coordinate::get_NewProviderDataAvailable(VARIANT_BOOL* NewProviderDataAvailable) {
  return FollowProvider(false, NewProviderDataAvailable);
}
HRESULT Coordinate::UpdateFromProvider(VARIANT_BOOL* Updated) { return FollowProvider(true, Updated); }

}  // namespace markwork
