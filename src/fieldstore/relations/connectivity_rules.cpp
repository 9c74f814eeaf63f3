/*
 * Decides which types of survey objects can be related and which roles such a relation may have.
 * The pair of a computation and a survey point has a role range and role names of its own,
 * whichever of the two comes first; other pairs share a general range and have no names.
 * CheckRoleDomain goes furthest: it cuts a copy of a domain down to the range of the pair and then
 * to what the extensions of both classes support.
 */
#include "fieldstore/relations/connectivity_rules.h"

#include "fieldstore/relations/role_domain.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_identifier.h"
#include "os/resources.h"

namespace fieldstore {

namespace {

bool IsComputationWithPoint(voskSurveyObjectType a, voskSurveyObjectType b) {
  return (a == voskSurveySOComputation && b == voskSurveySOSurveyPoint) ||
         (a == voskSurveySOSurveyPoint && b == voskSurveySOComputation);
}

// What the extension of `a` says of relations with objects of `b`; null: nothing.
HRESULT SupportedRoles(ISurveyClass* a, ISurveyClass* b, com::Ref<IRoleDomain>* roles) {
  com::Ref<ISurveyClassConnectivityDescription> description;
  com::Query<ISurveyClassInternal>(a)->QueryExtension(ISurveyClassConnectivityDescription::iid,
                                                      description.OutVoid());
  // The result of QueryExtension isn't looked at: an empty `description` tells that there is no
  // such extension, and `roles` stays null.
  if (!description) return S_OK;
  com::Ref<IHostIdentifier> ownObject, otherObject, otherExtension;
  RETURN_IF_FAILED(a->get_ObjectClsid(ownObject.Out()));
  RETURN_IF_FAILED(b->get_ObjectClsid(otherObject.Out()));
  RETURN_IF_FAILED(b->get_ExtensionClsid(otherExtension.Out()));
  return description->get_SupportedRoles(ownObject, otherObject, otherExtension, roles->Out());
}

}  // namespace

int32_t NativeConnectability(voskSurveyObjectType from, voskSurveyObjectType to) {
  const int32_t list = FindRelationList(from, to);
  // A negative `list` means that the types have no relations, so it must be tested before
  // RelationListOf is asked.
  return list < 0 ? 0 : RelationListOf(list).fromOwner ? 1 : -1;
}

bool IsValidNativeRole(int32_t role, voskSurveyObjectType from, voskSurveyObjectType to) {
  return IsComputationWithPoint(from, to) ? role >= voskSurveyPointRoleInput && role <= voskSurveyPointRoleMax
                                          : role >= voskSurveyRoleDomainMin && role < voskSurveyRoleDomainMax;
}

HRESULT CreateNativeRoleDomain(voskSurveyObjectType from, voskSurveyObjectType to,
                               com::Ref<IRoleDomain>* domain) {
  domain->Reset();
  if (!IsComputationWithPoint(from, to)) return S_OK;
  com::Ref<StoredRoleDomain> created;
  RETURN_IF_FAILED(com::Create(&created));
  created->codes().Add(voskSurveyPointRoleInput, os::Text(IDS_ROLE_INPUT));
  created->codes().Add(voskSurveyPointRoleOutput, os::Text(IDS_ROLE_OUTPUT));
  *domain = std::move(created);
  return S_OK;
}

HRESULT CheckRoleDomain(ISurveyClass* from, ISurveyClass* to, IRoleDomain* domain,
                        com::Ref<IRoleDomain>* checked, bool* corrected) {
  checked->Reset();
  *corrected = false;
  if (!domain) return S_OK;
  // SupportedRoles calls through this interface without a test of its own, so both classes must
  // prove to have it first.
  if (!com::Query<ISurveyClassInternal>(from) || !com::Query<ISurveyClassInternal>(to)) return E_INVALIDARG;
  voskSurveyObjectType fromType, toType;
  RETURN_IF_FAILED(from->get_SurveyObjectType(&fromType));
  RETURN_IF_FAILED(to->get_SurveyObjectType(&toType));
  com::Ref<IRoleDomain> fromRoles, toRoles;
  // Asked both ways, since each class may have an extension with its own view of the other.
  RETURN_IF_FAILED(SupportedRoles(from, to, &fromRoles));
  RETURN_IF_FAILED(SupportedRoles(to, from, &toRoles));

  com::Ref<StoredRoleDomain> clone;
  RETURN_IF_FAILED(com::Create(&clone));
  RoleCodes& codes = clone->codes();
  // A union with the empty clone copies the codes, so the caller's domain isn't changed by the
  // cuts below.
  RETURN_IF_FAILED(codes.Merge(hostSetUnion, domain));
  // Counted after the copy and before the cuts: if 5 codes were wanted and 3 are left at the end,
  // 3 < 5 sets `corrected`.
  const std::size_t wanted = codes.size();
  if (IsComputationWithPoint(fromType, toType)) {
    codes.KeepRange(voskSurveyPointRoleInput, voskSurveyPointRoleMax);
  } else {
    codes.KeepRange(voskSurveyRoleDomainMin, voskSurveyRoleDomainMax);
  }
  RETURN_IF_FAILED(codes.Merge(hostSetIntersection, fromRoles));
  RETURN_IF_FAILED(codes.Merge(hostSetIntersection, toRoles));
  *corrected = codes.size() < wanted;
  *checked = std::move(clone);
  return S_OK;
}

}  // namespace fieldstore
