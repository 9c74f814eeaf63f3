#include "common/packages/model_classes.h"

#include "com/module.h"
#include "common/identifiers.h"
#include "common/packages/install.h"
#include "idl/fieldpages.h"

namespace common {

namespace {

// The database's own class for the objects of a type.
CLSID StandardObjectClass(voskSurveyObjectType type) {
  switch (type) {
    case voskSurveySOSurveyPoint:
      return CLSID_SurveyPoint;
    case voskSurveySOSimpleMeasurement:
      return CLSID_SimpleMeasurement;
    case voskSurveySOCompositeMeasurement:
      return CLSID_CompositeMeasurement;
    case voskSurveySOCoordinate:
      return CLSID_Coordinate;
    case voskSurveySOComputation:
      return CLSID_Computation;
    default:
      return GUID_NULL;
  }
}

// A class, as the rules of connection ask for it.
struct Candidate {
  com::Ref<ISurveyClassDef> definition;
  voskSurveyObjectType type = voskSurveySOAny;
  com::Ref<IHostIdentifier> object, extension;  // null: none
  com::Ref<ISurveyClassConnectivityDescription> rules;
};

HRESULT Describe(ISurveyClassDef* definition, Candidate* candidate) {
  candidate->definition = definition;
  RETURN_IF_FAILED(definition->get_SurveyObjectType(&candidate->type));
  RETURN_IF_FAILED(definition->get_ObjectClsid(candidate->object.Out()));
  RETURN_IF_FAILED(definition->get_ExtensionClsid(candidate->extension.Out()));
  if (GuidFromUID(candidate->object) == GUID_NULL) {
    candidate->object.Reset();
    const CLSID standard = StandardObjectClass(candidate->type);
    if (standard != GUID_NULL) RETURN_IF_FAILED(CreateUID(standard, &candidate->object));
  }
  const CLSID extension = GuidFromUID(candidate->extension);
  if (extension == GUID_NULL) {
    candidate->extension.Reset();
  } else {
    com::CreateObject(extension, &candidate->rules);
  }
  return S_OK;
}

// Which of two classes owns their relation: computations, then composite and simple measurements, then
// points.
bool OwnsRelation(voskSurveyObjectType type, voskSurveyObjectType other) {
  const bool part = other == voskSurveySOCoordinate || other == voskSurveySOSurveyPoint;
  switch (type) {
    case voskSurveySOCompositeMeasurement:
      return part || other == voskSurveySOSimpleMeasurement;
    case voskSurveySOSimpleMeasurement:
      return part;
    case voskSurveySOSurveyPoint:
      return other == voskSurveySOCoordinate;
    case voskSurveySOCoordinate:
      return false;
    default:
      return true;
  }
}

HRESULT Accepts(const Candidate& one, const Candidate& other, bool* accepts) {
  VARIANT_BOOL connectable = VARIANT_TRUE;
  if (one.rules) {
    RETURN_IF_FAILED(one.rules->IsConnectable(one.object, other.object, other.extension, &connectable));
  }
  *accepts = connectable != VARIANT_FALSE;
  return S_OK;
}

HRESULT RolesOf(IConnectivityEnvironment* environment, const Candidate& owner, const Candidate& part,
                com::Ref<IRoleDomain>* roles) {
  if (owner.rules) {
    RETURN_IF_FAILED(
        owner.rules->get_SupportedRoles(owner.object, part.object, part.extension, roles->Out()));
  }
  return *roles ? S_OK : environment->CreateNativeRoleDomain(owner.type, part.type, roles->Out());
}

HRESULT Relate(IConnectivityEnvironment* environment, const Candidate& owner, const Candidate& part) {
  int32_t possible = 0;
  bool accepted = false;
  RETURN_IF_FAILED(environment->NativeConnectability(owner.type, part.type, &possible));
  if (possible != 1) return S_OK;
  RETURN_IF_FAILED(Accepts(owner, part, &accepted));
  if (accepted) RETURN_IF_FAILED(Accepts(part, owner, &accepted));
  if (!accepted) return S_OK;
  com::Ref<IRoleDomain> roles;
  int32_t count = 0;
  RETURN_IF_FAILED(RolesOf(environment, owner, part, &roles));
  const auto edit = owner.definition.As<ISurveyClassDefEdit>();
  RETURN_IF_FAILED(edit->get_RelCount(&count));
  RETURN_IF_FAILED(edit->put_RelCount(count + 1));
  return edit->SetRel(count, part.definition, roles);
}

HRESULT CopyClasses(ISurveyModel* model, ClassDefinitions* classes) {
  com::Ref<IHostIdentifier> id;
  int32_t count = 0;
  RETURN_IF_FAILED(model->get_ID(id.Out()));
  RETURN_IF_FAILED(model->get_SurveyClassDefCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClassDef> original;
    com::Ref<ISurveyClassDefEdit> copy;
    RETURN_IF_FAILED(model->get_SurveyClassDef(i, original.Out()));
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyClassDef, &copy));
    RETURN_IF_FAILED(copy->Assign(original));
    RETURN_IF_FAILED(copy->putref_ModelID(id));
    classes->push_back(copy);
  }
  return S_OK;
}

}  // namespace

HRESULT BuildClassDefinitions(const std::vector<com::Ref<ISurveyModel>>& models, ClassDefinitions* classes) {
  classes->clear();
  for (const auto& model : models) RETURN_IF_FAILED(CopyClasses(model, classes));
  if (classes->empty()) return S_OK;
  com::Ref<IConnectivityEnvironment> environment;
  RETURN_IF_FAILED(com::CreateObject(CLSID_FieldstoreEnvironment, &environment));
  std::vector<Candidate> candidates(classes->size());
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    RETURN_IF_FAILED(Describe((*classes)[i], &candidates[i]));
  }
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    for (std::size_t j = i + 1; j < candidates.size(); ++j) {
      const bool first = OwnsRelation(candidates[i].type, candidates[j].type);
      RETURN_IF_FAILED(Relate(environment, candidates[first ? i : j], candidates[first ? j : i]));
    }
  }
  return S_OK;
}

bool BelongsTo(ISurveyClassDef* definition, ISurveyModel* model) {
  com::Ref<IHostIdentifier> own, wanted;
  return SUCCEEDED(definition->get_ModelID(own.Out())) && SUCCEEDED(model->get_ID(wanted.Out())) &&
         GuidFromUID(own) == GuidFromUID(wanted);
}

Presence PresenceInDataset(const ClassDefinitions& classes, ISurveyModel* model, ISurveyDataset* dataset) {
  bool found = false, missing = false;
  for (const auto& definition : classes) {
    if (!BelongsTo(definition, model)) continue;
    (FindInstalledClass(dataset, definition) ? found : missing) = true;
  }
  if (!found) return Presence::kNone;
  return missing ? Presence::kPart : Presence::kWhole;
}

}  // namespace common
