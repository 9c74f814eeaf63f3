// Sets of data objects of one kind. Objects, values and relations are those of the exchange core's set, which
// is a part of each.
#pragma once

#include <array>

#include "com/answer.h"
#include "com/object.h"
#include "common/identifiers.h"
#include "exchange_merger/sets/set_fields.h"
#include "idl/host_geometry.h"
#include "idl/host_identifier.h"

namespace exchange {

// `set` and `schema` must be faces of the same set, which is still without fields.
HRESULT AddFields(std::span<const common::FieldSpec> specs, IDXDataObjectSet* set, ISchema* schema);

// Wraps the core's set as one of a certain kind. It answers type and object class from `spec` and
// passes the rest on to the core's set, which it holds as an aggregated part.
template <class Self, const SetSpec& spec, class... Own>
class TypedSet : public com::Object<Self, IDXDataObjectSet, Own...> {
 public:
  // The part has to exist before its faces can be queried, and the fields need both faces. They
  // are added here, before anyone can use the set, so their numbers are those of the enumerations.
  HRESULT FinalConstruct() {
    RETURN_IF_FAILED(part_.Create(CLSID_DXDataObjectSet, this));
    RETURN_IF_FAILED(part_.Query(&set_));
    // Borrowed, as by the rules of COM a reference to an aggregated part's interface counts on the
    // outer object; one kept here would keep the set alive forever.
    com::Borrowed<ISchema> schema;
    RETURN_IF_FAILED(part_.Query(&schema));
    return AddFields(spec.fields, set_, schema);
  }
  // The interfaces that the part has and this class doesn't list, such as the `ISchema` that
  // `GetFieldUnit` asks a set for, come from here.
  auto Parts() { return std::array{&part_}; }

  HRESULT get_Type(voskSurveyDataObjectType* Type) override {
    if (!Type) return E_INVALIDARG;
    *Type = spec.type;
    return S_OK;
  }
  HRESULT get_DataObjectClsid(IHostIdentifier** Clsid) override {
    if (!Clsid) return E_INVALIDARG;
    com::Ref<IHostIdentifier> identifier;
    RETURN_IF_FAILED(common::CreateUID(spec.objects, &identifier));
    return identifier.CopyTo(Clsid);
  }

  // `IDXDataObjectSet` is among this class's own interfaces, so calls arrive here and not at the
  // part. Each method from here on hands its arguments and the result through unchanged.
  HRESULT get_ID(int32_t* ID) override { return set_->get_ID(ID); }
  HRESULT get_Name(BSTR* Name) override { return set_->get_Name(Name); }
  HRESULT put_Name(BSTR Name) override { return set_->put_Name(Name); }
  HRESULT get_Count(int32_t* Count) override { return set_->get_Count(Count); }
  HRESULT get_Object(int32_t Index, IDXDataObject** Object) override {
    return set_->get_Object(Index, Object);
  }
  HRESULT get_ObjectByID(int32_t ID, IDXDataObject** Object) override {
    return set_->get_ObjectByID(ID, Object);
  }
  // Further fields come after those of `spec`, whose numbers stay valid.
  HRESULT AddField(IHostField* Field, int32_t* Index) override { return set_->AddField(Field, Index); }
  HRESULT CreateObject(IDXDataObject** Object) override { return set_->CreateObject(Object); }
  HRESULT RemoveObject(IDXDataObject* Object) override { return set_->RemoveObject(Object); }
  HRESULT RemoveAllObjects() override { return set_->RemoveAllObjects(); }
  HRESULT GetChildren(IDXDataObject* Parent, IEnumDXDataObject** Children) override {
    return set_->GetChildren(Parent, Children);
  }
  HRESULT GetChildrenByRole(IDXDataObject* Parent, int32_t Role, IEnumDXDataObject** Children) override {
    return set_->GetChildrenByRole(Parent, Role, Children);
  }
  HRESULT Search(IHostField* Field, VARIANT Value, IEnumDXDataObject** Objects) override {
    return set_->Search(Field, Value, Objects);
  }
  HRESULT Sort(voskSurveySortType SortType, IHostFields* Fields, IEnumDXDataObject** Objects) override {
    return set_->Sort(SortType, Fields, Objects);
  }

 private:
  // Declared before `set_`, so it is destroyed after it and the borrowed face never outlasts its
  // owner.
  com::Aggregated part_;
  com::Borrowed<IDXDataObjectSet> set_;  // the part's face
};

// Sets whose objects lie in a spatial reference; null until one is given.
template <class Self, const SetSpec& spec, class... Own>
class PlacedSet : public TypedSet<Self, spec, Own...> {
 public:
  // Also the answer to `get_SpatialReference` of the objects in the set.
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override {
    return reference_.CopyTo(SpatialReference);
  }
  // Positions already in the set are not projected anew. The reference has to be given before
  // coordinates are assigned, as otherwise they are stored as they come.
  HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) override {
    reference_ = com::Ref(SpatialReference);
    return S_OK;
  }

 private:
  com::Ref<IHostSpatialReference> reference_;
};

// `PlacedObject` recognises the sets of points and coordinates by `IKVPointDataSet` and
// `ICoordinateDataSet`, so these must stay in the lists.
class PointSet final : public PlacedSet<PointSet, kPoints, IKVPointDataSet, IPointDataSet> {};
class CoordinateSet final
    : public PlacedSet<CoordinateSet, kCoordinates, IKVCoordinateDataSet, ICoordinateDataSet> {};
class MeasurementSet final : public TypedSet<MeasurementSet, kMeasurements, IKVTacmoMeasurementDataSet> {};
class SetupSet final : public TypedSet<SetupSet, kSetups, IKVTacmoSetupDataSet> {};
// Starts without fields, like the features' set below.
class CodeSet final : public TypedSet<CodeSet, kCodes, IOperationCodeDataSet> {};

// One shape type holds for the whole set. Putting another doesn't look at the geometries that its
// objects already have.
class FeatureSet final : public TypedSet<FeatureSet, kFeatures, ISurveyFeatureDataSet> {
 public:
  HRESULT get_ShapeType(HostGeometryType* ShapeType) override { return com::Answer(shape_, ShapeType); }
  HRESULT put_ShapeType(HostGeometryType ShapeType) override {
    shape_ = ShapeType;
    return S_OK;
  }

 private:
  HostGeometryType shape_ = hostGeometryPolyline;  // codes of lines set none
};

}  // namespace exchange
