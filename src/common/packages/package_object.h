// Survey objects of packages. Each makes an object of the survey database part of itself, which keeps the row
// and the relations, and adds what its package knows.
//
//   class Point final : public common::PackageObject<Point, ISurveyPoint, IKVPoint> { ... };
//
// Members that a package doesn't change go straight to the part, never to the object's own. Interfaces that
// the object hasn't got are the part's.
#pragma once

#include <array>

#include "com/object.h"
#include "idl/fieldstore.h"

namespace common {

template <class Kind>
inline constexpr CLSID kPartOf = GUID_NULL;
template <>
inline constexpr CLSID kPartOf<ISurveyPoint> = CLSID_SurveyPoint;
template <>
inline constexpr CLSID kPartOf<ICoordinate> = CLSID_Coordinate;
template <>
inline constexpr CLSID kPartOf<ISimpleMeasurement> = CLSID_SimpleMeasurement;
template <>
inline constexpr CLSID kPartOf<ICompositeMeasurement> = CLSID_CompositeMeasurement;
template <>
inline constexpr CLSID kPartOf<IComputation> = CLSID_Computation;

// Its own faces only; all of the survey database's are the part's.
template <class Self, class Kind, class... Own>
class PackageExtra : public com::Object<Self, Own...> {
 public:
  HRESULT FinalConstruct() {
    RETURN_IF_FAILED(part_.Create(kPartOf<Kind>, this));
    return part_.Query(&row_);
  }
  auto Parts() { return std::array{&part_}; }

 protected:
  com::Aggregated part_;
  com::Borrowed<Kind> row_;  // the part's face
};

// Answers as a survey object itself. What the kind adds to ISurveyObject is up to the class.
template <class Self, class Kind, class... More>
class PackageObject : public PackageExtra<Self, Kind, Kind, More...> {
 public:
  HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) override {
    return this->row_->get_SurveyObjectType(SurveyObjectType);
  }
  HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) override {
    return this->row_->get_GeometryDef(GeometryDef);
  }
  HRESULT get_SurveyClass(ISurveyClass** SurveyClass) override {
    return this->row_->get_SurveyClass(SurveyClass);
  }
  HRESULT get_Survey(ISurvey** Survey) override { return this->row_->get_Survey(Survey); }
  HRESULT get_SurveyReferences(IEnumSurvey** SurveyReferences) override {
    return this->row_->get_SurveyReferences(SurveyReferences);
  }
  HRESULT put_Value(int32_t Index, VARIANT Value) override { return this->row_->put_Value(Index, Value); }
  HRESULT get_Value(int32_t Index, VARIANT* Value) override { return this->row_->get_Value(Index, Value); }
  HRESULT get_ID(int32_t* ID) override { return this->row_->get_ID(ID); }
  HRESULT get_SurveyClassID(int32_t* SurveyClassID) override {
    return this->row_->get_SurveyClassID(SurveyClassID);
  }
  HRESULT get_SurveyID(int32_t* SurveyID) override { return this->row_->get_SurveyID(SurveyID); }
  HRESULT get_LatestModified(int32_t* LatestModified) override {
    return this->row_->get_LatestModified(LatestModified);
  }
  HRESULT Store() override { return this->row_->Store(); }
  HRESULT Delete() override { return this->row_->Delete(); }
  HRESULT IsNew(VARIANT_BOOL* IsNew) override { return this->row_->IsNew(IsNew); }
  HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) override { return this->row_->IsDeleted(IsDeleted); }
  HRESULT IsDirty(VARIANT_BOOL* IsDirty) override { return this->row_->IsDirty(IsDirty); }
  HRESULT IsReferenced(ISurvey* Survey, VARIANT_BOOL* IsReferenced) override {
    return this->row_->IsReferenced(Survey, IsReferenced);
  }
  HRESULT IsLocked(VARIANT_BOOL* IsLocked) override { return this->row_->IsLocked(IsLocked); }
  HRESULT get_Rels(voskSurveyObjectType Type, int32_t Role, IEnumRel** Rels) override {
    return this->row_->get_Rels(Type, Role, Rels);
  }
  HRESULT get_RelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** RelsData) override {
    return this->row_->get_RelsData(Type, Role, RelsData);
  }
  HRESULT get_RelObjects(voskSurveyObjectType Type, int32_t Role, IEnumSurveyObject** RelObjects) override {
    return this->row_->get_RelObjects(Type, Role, RelObjects);
  }
  HRESULT get_RelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** RelObject) override {
    return this->row_->get_RelObject(ObjectID, ClassID, RelObject);
  }
};

// CheckState and Compute are the class's.
template <class Self, class... More>
class PackageComputation : public PackageObject<Self, IComputation, More...> {
 public:
  HRESULT get_LatestComputed(int32_t* LatestComputed) override {
    return this->row_->get_LatestComputed(LatestComputed);
  }
  HRESULT get_ParentComputations(IEnumSurveyObject** ParentComputations) override {
    return this->row_->get_ParentComputations(ParentComputations);
  }
  HRESULT get_ChildComputations(IEnumSurveyObject** ChildComputations) override {
    return this->row_->get_ChildComputations(ChildComputations);
  }
  HRESULT SetComputed() override { return this->row_->SetComputed(); }
  HRESULT IsOutOfDate(VARIANT_BOOL* IsOutOfDate) override { return this->row_->IsOutOfDate(IsOutOfDate); }
};

}  // namespace common
