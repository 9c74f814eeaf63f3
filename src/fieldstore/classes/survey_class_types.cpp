// The five types of survey classes: what their objects are, how new ones are made, and which relations go
// with the class.
#include "com/module.h"
#include "common/identifiers.h"
#include "common/sql.h"
#include "fieldstore/classes/survey_class.h"
#include "fieldstore/tables/folder_paths.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

// Derives from SurveyClassObject and fixes by template arguments what sets one type apart: its
// object type and the CLSID to fall back on. Further interfaces go through More, as ShapedClass
// does with IHostSpatialDataset.
template <class Self, class Interface, voskSurveyObjectType type, const CLSID& objectClsid, class... More>
class TypedClass : public SurveyClassObject<Self, Interface, More...> {
 public:
  voskSurveyObjectType ObjectType() const override { return type; }
  CLSID DefaultObjectClsid() const override { return objectClsid; }

  // Goes through the relation lists and, for those that start at this type as the owner, deletes
  // the rows whose CompCID is the ID of this class. A type that owns no list returns S_OK without
  // opening a table. A failure ends the loop, and lists handled before it are not restored here.
  HRESULT DeleteTypeData() override {
    for (int32_t list = 0; list < kRelationLists; ++list) {
      const RelationListSpec& spec = RelationListOf(list);
      if (!spec.fromOwner || spec.owner != type) continue;
      com::Ref<IHostTable> relations;
      RETURN_IF_FAILED(this->GetSystemTable(spec.table, &relations));
      // The result is kept instead of returned at once, so that the table is released even if the
      // deletion fails. The deletion's error then goes before that of the release.
      const HRESULT result = DeleteRowsWhere(
          relations, sql::Equals(SystemTableFieldName(spec.table, RelationField::CompCID), this->id_));
      const HRESULT released = this->ReleaseSystemTable(relations);
      RETURN_IF_FAILED(result);
      RETURN_IF_FAILED(released);
    }
    return S_OK;
  }

 protected:
  // An object of the class's object CLSID, usually that of a package, which leads `Init` to the part of this
  // library that it aggregates.
  template <class InitInterface, class Object, class... Owner>
  HRESULT New(Object** object, Owner... owner) {
    // A negative ID marks a deleted class. This is tested first, so such a class answers
    // E_SDB_OBJECTDELETED even when the out pointer is null.
    if (this->id_ < 0) return E_SDB_OBJECTDELETED;
    if (!object) return E_POINTER;
    *object = nullptr;
    com::Ref<IHostIdentifier> identifier;
    RETURN_IF_FAILED(this->get_ObjectClsid(identifier.Out()));
    const CLSID clsid = common::GuidFromUID(identifier);
    com::Ref<InitInterface> created;
    // A class whose identifier comes out as GUID_NULL gets objects of the type's own CLSID.
    RETURN_IF_FAILED(com::CreateObject(clsid == GUID_NULL ? objectClsid : clsid, &created));
    // The owner arguments stand between the class and the table, so InitInterface must declare
    // them in just this place: a survey for most types, a survey ID and a computation for
    // coordinates.
    RETURN_IF_FAILED(created->Init(this->dataset_, this, owner..., this->table_));
    // The caller's pointer is filled only after Init has succeeded. On an earlier failure it stays
    // null and `created` lets go of the unfinished object.
    return created->QueryInterface(Object::iid, reinterpret_cast<void**>(object));
  }
};

// Their tables have shapes.
template <class Self, class Interface, voskSurveyObjectType type, const CLSID& objectClsid>
class ShapedClass : public TypedClass<Self, Interface, type, objectClsid, IHostSpatialDataset> {
 public:
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override {
    if (!Reference) return E_POINTER;
    *Reference = nullptr;
    // A table that is no spatial dataset gives S_OK and a null reference, so callers have to test
    // the pointer as well as the result.
    const auto shapes = com::Query<IHostSpatialDataset>(this->table_);
    return shapes ? shapes->get_SpatialReference(Reference) : S_OK;
  }
  HRESULT get_Extent(IHostEnvelope** Extent) override {
    if (!Extent) return E_POINTER;
    *Extent = nullptr;
    const auto shapes = com::Query<IHostSpatialDataset>(this->table_);
    return shapes ? shapes->get_Extent(Extent) : S_OK;
  }
};

class SurveyPointClass final
    : public ShapedClass<SurveyPointClass, ISurveyPointClass, voskSurveySOSurveyPoint, CLSID_SurveyPoint> {
 public:
  HRESULT NewSurveyPoint(ISurvey* Survey, ISurveyPoint** Point) override {
    return New<ISurveyPointInit>(Point, Survey);
  }
  // Other objects refer to points, so their classes stay.
  HRESULT DeleteTypeData() override { return E_NOTIMPL; }
};

class SimpleMeasurementClass final
    : public ShapedClass<SimpleMeasurementClass, ISimpleMeasurementClass, voskSurveySOSimpleMeasurement,
                         CLSID_SimpleMeasurement> {
 public:
  HRESULT NewSimpleMeasurement(ISurvey* Survey, ISimpleMeasurement** Measurement) override {
    return New<ISimpleMeasurementInit>(Measurement, Survey);
  }
};

class CompositeMeasurementClass final
    : public ShapedClass<CompositeMeasurementClass, ICompositeMeasurementClass,
                         voskSurveySOCompositeMeasurement, CLSID_CompositeMeasurement> {
 public:
  HRESULT NewCompositeMeasurement(ISurvey* Survey, ICompositeMeasurement** Measurement) override {
    return New<ICompositeMeasurementInit>(Measurement, Survey);
  }
};

class CoordinateClass final
    : public TypedClass<CoordinateClass, ICoordinateClass, voskSurveySOCoordinate, CLSID_Coordinate> {
 public:
  // A computation's coordinates belong to its survey.
  HRESULT NewCoordinate(IUnknown* SurveyOrComputation, ICoordinate** Coordinate) override {
    auto survey = com::Query<ISurvey>(SurveyOrComputation);
    const auto computation = com::Query<IComputation>(SurveyOrComputation);
    int32_t surveyID = -1;
    // For a computation the survey is fetched from it; a survey passed directly is already in
    // `survey`. An object that is neither leaves it null and ends in E_INVALIDARG.
    if (computation) RETURN_IF_FAILED(computation->get_Survey(survey.Out()));
    if (!survey) return E_INVALIDARG;
    RETURN_IF_FAILED(SurveyIDIn(dataset_, survey, &surveyID));
    // Unlike the other types, a coordinate is initialised with the ID of its survey rather than
    // the object. The computation is null if the caller passed a survey.
    return New<ICoordinateInit>(Coordinate, surveyID, computation.get());
  }
};

class ComputationClass final
    : public TypedClass<ComputationClass, IComputationClass, voskSurveySOComputation, CLSID_Computation> {
 public:
  HRESULT NewComputation(ISurvey* Survey, IComputation** Computation) override {
    return New<IComputationInit>(Computation, Survey);
  }
};

template <class Class>
HRESULT Create(com::Ref<ISurveyClass>* surveyClass) {
  com::Ref<Class> created;
  // The out reference is assigned only after creation has succeeded, so a failure leaves it as it
  // was.
  RETURN_IF_FAILED(com::Create(&created));
  *surveyClass = std::move(created);
  return S_OK;
}

}  // namespace

// A new type needs a case here, and its class must be a TypedClass with the same constant, or
// ObjectType would disagree with the type asked for. Unknown types give E_INVALIDARG.
HRESULT CreateSurveyClassObject(voskSurveyObjectType type, com::Ref<ISurveyClass>* surveyClass) {
  switch (type) {
    case voskSurveySOSurveyPoint:
      return Create<SurveyPointClass>(surveyClass);
    case voskSurveySOSimpleMeasurement:
      return Create<SimpleMeasurementClass>(surveyClass);
    case voskSurveySOCompositeMeasurement:
      return Create<CompositeMeasurementClass>(surveyClass);
    case voskSurveySOCoordinate:
      return Create<CoordinateClass>(surveyClass);
    case voskSurveySOComputation:
      return Create<ComputationClass>(surveyClass);
    default:
      return E_INVALIDARG;
  }
}

}  // namespace fieldstore
