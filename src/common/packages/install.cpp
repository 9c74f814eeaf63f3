#include "common/packages/install.h"

#include <algorithm>

#include "com/errors.h"
#include "com/text.h"
#include "common/errors.h"
#include "common/identifiers.h"
#include "os/resources.h"

namespace common {

void PackageContent::TakeExtensions(ISurveyModel* model) {
  int32_t count = 0;
  model->get_SurveyExtensionCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostIdentifier> extension;
    if (SUCCEEDED(model->get_SurveyExtensionClsid(i, extension.Out())) && extension)
      extensions.push_back(extension);
  }
}

void PackageContent::TakeSurveyFields(ISurveyModel* model) {
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  if (FAILED(model->get_SurveyFields(fields.Out())) || !fields) return;
  fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    SurveyFieldUnit field;
    if (FAILED(fields->get_Field(i, field.field.Out())) || !field.field) continue;
    model->GetSurveyFieldSR(i, field.unit.Out(), field.category.Out());
    surveyFields.push_back(std::move(field));
  }
}

com::Ref<ISurveyClass> FindInstalledClass(ISurveyDataset* dataset, ISurveyClassDef* definition) {
  const auto classes = com::Query<ISurveyClassContainer>(dataset);
  com::String name;
  com::Ref<ISurveyClass> found;
  com::Ref<IHostIdentifier> wanted, model;
  if (!classes || FAILED(definition->get_Name(name.Out())) || FAILED(definition->get_ModelID(wanted.Out())) ||
      FAILED(classes->get_SurveyClassByName(name.get(), found.Out())) || !found ||
      FAILED(found->get_ModelID(model.Out())) || GuidFromUID(model) != GuidFromUID(wanted)) {
    return nullptr;
  }
  return found;
}

namespace {

std::u16string NameOf(ISurveyClassDef* definition) {
  com::String name;
  definition->get_Name(name.Out());
  return name.str();
}

class Installer {
 public:
  Installer(ISurveyDataset* dataset, const InstallTexts& texts) : dataset_(dataset), texts_(texts) {}

  HRESULT RegisterExtensions(const PackageContent& content);
  HRESULT AddSurveyFields(const PackageContent& content);
  HRESULT AddClasses(const PackageContent& content);
  void Connect(const PackageContent& content);
  const std::vector<std::u16string>& reports() const { return reports_; }

 private:
  HRESULT AddClass(ISurveyClassDef* definition);
  void SetUnits(ISurveyClassDef* definition, ISchema* schema);
  void AddIndexes(ISurveyClassDef* definition, ISchema* schema);
  bool DomainsClash(IHostFields* fields);
  void ConnectClass(ISurveyClassDef* definition, const PackageContent& content);

  void Tell(int text, std::u16string_view details = {}) {
    std::u16string message(os::Text(text));
    if (!details.empty()) message.append(u": ").append(details);
    com::Ref<IErrorInfo> error;
    com::GetErrorInfo(&error);
    if (const std::u16string reason = DescribeErrorInfo(error); !reason.empty()) message += u'\n' + reason;
    reports_.push_back(std::move(message));
  }

  com::Ref<ISurveyDataset> dataset_;
  const InstallTexts& texts_;
  std::vector<std::u16string> reports_;  // for later: others wait as long as the transaction is open
};

HRESULT Installer::RegisterExtensions(const PackageContent& content) {
  if (content.extensions.empty()) return S_OK;
  const auto surveys = dataset_.As<ISurveyContainer>();
  if (!surveys) return E_FAIL;
  for (const auto& extension : content.extensions) {
    RETURN_IF_FAILED(surveys->RegisterSurveyExtension(extension));
  }
  return S_OK;
}

HRESULT Installer::AddSurveyFields(const PackageContent& content) {
  com::Ref<ISchema> schema;
  const auto surveys = dataset_.As<ISurveyContainer>();
  if (!surveys || FAILED(surveys->get_SurveySchema(schema.Out())) || !schema) return S_OK;
  for (const SurveyFieldUnit& added : content.surveyFields) {
    com::String name;
    int32_t index = -1;
    RETURN_IF_FAILED(added.field->get_Name(name.Out()));
    RETURN_IF_FAILED(schema->FindField(name.get(), &index));
    if (index < 0) RETURN_IF_FAILED(schema->AddField(added.field, &index));
    if (added.unit && FAILED(schema->SetUnitbase(index, added.unit, added.category))) Tell(texts_.unitFailed);
  }
  return S_OK;
}

HRESULT Installer::AddClasses(const PackageContent& content) {
  for (const auto& definition : content.classes) {
    if (!FindInstalledClass(dataset_, definition)) RETURN_IF_FAILED(AddClass(definition));
  }
  return S_OK;
}

HRESULT Installer::AddClass(ISurveyClassDef* definition) {
  com::String name, alias, keyword;
  voskSurveyObjectType type = voskSurveySOAny;
  com::Ref<IHostFields> fields;
  com::Ref<IHostIdentifier> extension, object, model;
  com::Ref<IHostGeometryDef> shape;
  com::Ref<ISurveyClass> created;
  definition->get_Name(name.Out());
  definition->get_AliasName(alias.Out());
  definition->get_Fields(fields.Out());
  definition->get_SurveyObjectType(&type);
  definition->get_ExtensionClsid(extension.Out());
  definition->get_ObjectClsid(object.Out());
  definition->get_ModelID(model.Out());
  definition->get_GeometryDef(shape.Out());
  definition->get_ConfigKeyword(keyword.Out());
  const bool domainsClash = DomainsClash(fields);  // before the new class brings its own
  HRESULT result = dataset_->CreateSurveyClass(name.get(), type, extension, object, fields, shape,
                                               keyword.get(), model, created.Out());
  const auto schema = created.As<ISchema>();
  if (SUCCEEDED(result) && !schema) result = E_UNEXPECTED;
  if (FAILED(result)) {
    Tell(texts_.classFailed, name);
    return result;
  }
  const auto admin = created.As<ISurveyClassAdmin>();
  if (admin && !alias.empty()) admin->AlterAliasName(alias.get());
  SetUnits(definition, schema);
  if (domainsClash) Tell(texts_.domainFailed, name);
  AddIndexes(definition, schema);
  return S_OK;
}

void Installer::SetUnits(ISurveyClassDef* definition, ISchema* schema) {
  int32_t count = 0;
  definition->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IUnitbase> unit;
    com::Ref<IHostIdentifier> category;
    definition->GetFieldSR(i, unit.Out(), category.Out());
    if (unit && FAILED(schema->SetUnitbase(i, unit, category))) Tell(texts_.unitFailed, NameOf(definition));
  }
}

void Installer::AddIndexes(ISurveyClassDef* definition, ISchema* schema) {
  int32_t count = 0;
  definition->get_IndexCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostIndex> index;
    definition->get_Index(i, index.Out());
    if (index && FAILED(schema->AddIndex(index))) Tell(texts_.indexFailed, NameOf(definition));
  }
}

// Domains are the workspace's, found by name: one of another type can't serve.
bool Installer::DomainsClash(IHostFields* fields) {
  com::Ref<IHostWorkspace> workspace;
  int32_t count = 0;
  dataset_->GetWorkspace(workspace.Out());
  const auto domains = workspace.As<IHostWorkspaceDomains>();
  if (!domains || !fields) return false;
  fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::Ref<IHostDomainKind> own, existing;
    com::String name;
    HostFieldType ownType, type;
    if (SUCCEEDED(fields->get_Field(i, field.Out())) && field && SUCCEEDED(field->get_Domain(own.Out())) &&
        own && SUCCEEDED(own->get_Name(name.Out())) &&
        SUCCEEDED(domains->get_DomainByName(name.get(), existing.Out())) && existing &&
        SUCCEEDED(field->get_Type(&ownType)) && SUCCEEDED(existing->get_FieldType(&type)) &&
        ownType != type) {
      return true;
    }
  }
  return false;
}

void Installer::Connect(const PackageContent& content) {
  for (const auto& definition : content.classes) ConnectClass(definition, content);
  for (const auto& definition : content.others) ConnectClass(definition, content);
}

void Installer::ConnectClass(ISurveyClassDef* definition, const PackageContent& content) {
  const auto isNew = [&](ISurveyClassDef* one) {
    return std::any_of(content.classes.begin(), content.classes.end(),
                       [&](const auto& added) { return com::SameObject(added, one); });
  };
  int32_t count = 0;
  definition->get_RelCount(&count);
  if (count == 0) return;
  const com::Ref<ISurveyClass> owner = FindInstalledClass(dataset_, definition);
  const auto connections = owner.As<ISurveyClassConnectivity>();
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClassDef> other;
    com::Ref<IRoleDomain> roles;
    if (FAILED(definition->GetRel(i, other.Out(), roles.Out())) || !other) continue;
    if (!isNew(definition) && !isNew(other)) continue;
    const com::Ref<ISurveyClass> part = FindInstalledClass(dataset_, other);
    // Packages that aren't in the dataset have nothing to connect.
    if ((!owner && !isNew(definition)) || (!part && !isNew(other))) continue;
    VARIANT_BOOL related = VARIANT_FALSE;
    if (connections && part && SUCCEEDED(connections->IsRelatedClass(part, &related)) && related) continue;
    if (!connections || !part || FAILED(connections->Add(part, roles))) {
      Tell(texts_.relationFailed, NameOf(other) + u" -> " + NameOf(definition));
    }
  }
}

// Half a package could never be completed: it counts as there, and classes are connected when they are made.
HRESULT AllOrNothing(IHostDataset* dataset, const std::function<HRESULT()>& work) {
  com::Ref<IHostWorkspace> workspace;
  VARIANT_BOOL open = VARIANT_FALSE;
  RETURN_IF_FAILED(dataset->GetWorkspace(workspace.Out()));
  const auto transactions = workspace.As<IHostWorkspaceEditOperation>();
  if (transactions) RETURN_IF_FAILED(transactions->InTransaction(&open));
  if (!transactions || open) return work();
  RETURN_IF_FAILED(transactions->StartTransaction());
  HRESULT result = com::Guard(work);
  if (SUCCEEDED(result)) result = transactions->CommitTransaction();
  if (FAILED(result)) {
    const com::ExpectedFailure keepTheReason;
    transactions->AbortTransaction();
  }
  return result;
}

}  // namespace

HRESULT InstallPackages(ISurveyDataset* dataset, const PackageContent& content, const InstallTexts& texts,
                        const std::function<void(const std::u16string&)>& report) {
  if (!dataset) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::SetErrorInfo(nullptr);  // reports tell what happens from here on
    Installer installer(dataset, texts);
    HRESULT result = installer.RegisterExtensions(content);
    if (SUCCEEDED(result)) result = installer.AddSurveyFields(content);
    if (SUCCEEDED(result)) {
      result = AllOrNothing(dataset, [&]() -> HRESULT {
        RETURN_IF_FAILED(installer.AddClasses(content));
        installer.Connect(content);
        return S_OK;
      });
    }
    for (const std::u16string& message : installer.reports()) report(message);
    return result;
  });
}

}  // namespace common
