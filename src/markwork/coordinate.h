/*
 * Puts the interfaces of a survey coordinate onto one stored row. Position, role, computation and
 * point go straight to `row_`, so this class keeps no copy of them. Eastings and X, northings and
 * Y, heights and Z are two sets of names for the same three values. What an imported coordinate
 * follows is gathered in a `Source`, which is passed between the private methods and not stored as
 * a member.
 */
#pragma once

#include "markwork/position_object.h"

namespace markwork {

// A position of a point in one survey: computed, imported, or the mean of the others.
class Coordinate final
    : public PositionObject<Coordinate, ICoordinate, IKVCoordinate, ISurveyPointInfo, IKVComputedCoordinate,
                            IKVImportedCoordinate, ISurveyObjectEvents> {
 public:
  // `Point` has the same two names with its own constants. Both classes hand themselves to
  // `PositionObject`, which is how a shared base can reach them.
  static constexpr int32_t kM0 = voskSurveyKVCoordinateM0, kDate = voskSurveyKVCoordinateDate;

  // The kinds' own faces come and go with the kind.
  bool Answers(const GUID& iid);
  // The survey engine hangs results on coordinates; the rest of its coordinate stays hidden.
  void* FindFace(const GUID& iid);
  // Drops the inner object at this step instead of leaving it to the destruction of the members.
  void FinalRelease() { engine_.Reset(); }

  // `Point::ReadRun` takes this as the `kind` in its plan, where a mean outranks an imported
  // coordinate and that a computed one.
  HRESULT get_SubType(voskSurveyKVCoordinateType* SubType) override;
  HRESULT get_Name(BSTR* Name) override;  // the point's

  // ---- the position
  HRESULT put_Easting(VARIANT Easting) override { return row_->put_X(Easting); }
  HRESULT get_Easting(VARIANT* Easting) override { return row_->get_X(Easting); }
  HRESULT put_Northing(VARIANT Northing) override { return row_->put_Y(Northing); }
  HRESULT get_Northing(VARIANT* Northing) override { return row_->get_Y(Northing); }
  HRESULT put_Height(VARIANT Height) override { return row_->put_Z(Height); }
  HRESULT get_Height(VARIANT* Height) override { return row_->get_Z(Height); }

  // ---- computed and imported ones
  HRESULT put_CreationRole(int32_t CreationRole) override;
  // `Point::CreateMean` doesn't call the setter but writes -2 to the row's creation role itself.
  HRESULT get_CreationRole(int32_t* CreationRole) override;
  HRESULT put_CreationRoleInfo(BSTR CreationRoleInfo) override;
  HRESULT get_CreationRoleInfo(BSTR* CreationRoleInfo) override;
  HRESULT put_IncludeInMean(VARIANT_BOOL IncludeInMean) override;
  HRESULT get_IncludeInMean(VARIANT_BOOL* IncludeInMean) override;
  HRESULT put_Provider(IUnknown* Provider) override;
  HRESULT get_Provider(IUnknown** Provider) override;
  HRESULT get_ProviderID(int32_t* ProviderID) override;
  HRESULT put_ProviderInfo(BSTR ProviderInfo) override { return put_CreationRoleInfo(ProviderInfo); }
  // Provider info and creation role info are one text: setting either replaces what the other
  // returns.
  HRESULT get_ProviderInfo(BSTR* ProviderInfo) override { return get_CreationRoleInfo(ProviderInfo); }
  HRESULT get_ProvidingCoordinate(ICoordinate** ProvidingCoordinate) override;
  HRESULT get_ProvidingCoordinateID(int32_t* ProvidingCoordinateID) override;
  HRESULT get_NewProviderDataAvailable(VARIANT_BOOL* NewProviderDataAvailable) override;
  HRESULT UpdateFromProvider(VARIANT_BOOL* Updated) override;

  // ---- of the survey database
  HRESULT OnInitNew() override;
  // Only a new coordinate gets any setup; an existing or recycled one is used as its row has it.
  HRESULT OnInitExisting() override { return S_OK; }
  HRESULT OnRecycle() override { return S_OK; }
  HRESULT get_Point(ISurveyObject** Point) override { return row_->get_Point(Point); }
  HRESULT get_Computation(ISurveyObject** Computation) override { return row_->get_Computation(Computation); }
  // Role and active flag can only be read here. `Point` changes them, on its relation to the
  // coordinate.
  HRESULT get_Role(int32_t* Role) override { return row_->get_Role(Role); }
  HRESULT get_Active(VARIANT_BOOL* Active) override { return row_->get_Active(Active); }
  // `Point::ProjectPlanned` asks for this as the reference to project from, since a coordinate's
  // survey may use another one than the point's.
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override {
    return row_->get_SpatialReference(SpatialReference);
  }
  HRESULT put_X(VARIANT X) override { return row_->put_X(X); }
  HRESULT get_X(VARIANT* X) override { return row_->get_X(X); }
  HRESULT put_Y(VARIANT Y) override { return row_->put_Y(Y); }
  HRESULT get_Y(VARIANT* Y) override { return row_->get_Y(Y); }
  HRESULT put_Z(VARIANT Z) override { return row_->put_Z(Z); }
  HRESULT get_Z(VARIANT* Z) override { return row_->get_Z(Z); }
  HRESULT PointID(int32_t* ObjectID, int32_t* ClassID) override { return row_->PointID(ObjectID, ClassID); }
  HRESULT ComputationID(int32_t* ObjectID, int32_t* ClassID) override {
    return row_->ComputationID(ObjectID, ClassID);
  }
  HRESULT SetPosition(VARIANT X, VARIANT Y, VARIANT Z) override { return row_->SetPosition(X, Y, Z); }
  HRESULT GetPosition(VARIANT* X, VARIANT* Y, VARIANT* Z) override { return row_->GetPosition(X, Y, Z); }

 private:
  // What an imported coordinate follows, as it is now.
  struct Source {
    com::Ref<ISurveyCoordinate> data;
    int32_t providerId = -1, coordinateId = -1;  // -1: the point itself
  };
  HRESULT FindSource(IUnknown* provider, Source* source);
  HRESULT Differs(const Source& source, bool* differs);
  // Takes the source as const, as `Differs` does, so `FindSource` has to fill it first.
  HRESULT TakeOver(const Source& source);
  HRESULT FollowProvider(bool update, VARIANT_BOOL* changed);

  com::Aggregated engine_;  // on first need
};

}  // namespace markwork
