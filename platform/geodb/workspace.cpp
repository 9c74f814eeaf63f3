/*
 * Serves an open database file as a workspace object: it lists, opens and creates tables, runs SQL
 * and keeps domains. Open finds or makes the shared state of a file, and Of finds or makes the one
 * live Workspace on that state, which tables can outlive. FinalConstruct ties the workspace to the
 * state and the database session and then loads the extensions; FinalRelease undoes this. Work on
 * the database mostly runs inside Run, where failures may be thrown as DatabaseError or returned
 * as an HRESULT. Extensions have a say in which tables are listed, and are told of new ones.
 */
#include "geodb/workspace.h"

#include <pwd.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <utility>

#include "com/categories.h"
#include "com/module.h"
#include "geodb/cursors.h"
#include "geodb/domain.h"
#include "geodb/enumerations.h"
#include "geodb/geometry_def.h"
#include "geodb/identifier.h"
#include "geodb/names.h"
#include "geodb/query_def.h"
#include "geodb/result.h"
#include "geodb/workspace_factory.h"

namespace geodb {
namespace {

// Weak, so the map keeps no file open: a state lives as long as a workspace, table or other holder
// has it. An expired entry stays until its path is opened again and is then overwritten.
std::map<std::string, std::weak_ptr<WorkspaceState>> openFiles;  // by real path

// Takes the effective user, and the bare number of the user when the system has no name for it.
std::string LoginName() {
  const passwd* user = getpwuid(geteuid());
  return user && user->pw_name ? user->pw_name : std::to_string(geteuid());
}

// What extensions are given in Init to reach their workspace.
class Helper final : public com::Object<Helper, IHostWorkspaceHelper> {
 public:
  HRESULT FinalConstruct(IHostWorkspace* workspace) {
    workspace_ = workspace;
    return S_OK;
  }
  HRESULT get_Workspace(IHostWorkspace** Workspace) override { return workspace_.CopyTo(Workspace); }

 private:
  com::Ref<IHostWorkspace> workspace_;
};

std::vector<std::string> TextsOf(IHostEnumStrings* enumeration) {
  std::vector<std::string> texts;
  if (!enumeration) return texts;
  // Starts from the first text even if somebody has read from the enumeration before.
  enumeration->Reset();
  for (com::String text; enumeration->Next(text.Out()) == S_OK && text.get();) texts.push_back(ToUtf8(text));
  return texts;
}

// Compares whole words between commas, with case and blanks counting. In "A,BC" the first round
// tests "A" and removes two characters, the second tests "BC"; "A, BC" has no word "BC", because
// the blank belongs to it.
bool HasWord(std::string_view keyword, std::string_view word) {
  while (!keyword.empty()) {
    const std::size_t comma = std::min(keyword.find(','), keyword.size());
    if (keyword.substr(0, comma) == word) return true;
    // The last word has no comma after it, and removing one character more than are left would be
    // undefined; hence the bound.
    keyword.remove_prefix(std::min(comma + 1, keyword.size()));
  }
  return false;
}

}  // namespace

// ---- WorkspaceState

void WorkspaceState::WriteBuffered() {
  // Walks a copy, so that a cursor may enter or leave `buffering` while it writes.
  const auto cursors = buffering;
  for (const auto& cursor : cursors) cursor->Write();
}

void WorkspaceState::DropBuffered(bool all) {
  // This goes through the live list, so Drop must not add cursors to it or take them out.
  for (const auto& cursor : buffering) cursor->Drop(all);
}

void WorkspaceState::RowsChanged() {
  for (const auto& [id, table] : tables) table->RowsChanged();
}

// ---- life

HRESULT Workspace::Open(const std::string& path, const std::string& user, com::Ref<Workspace>* workspace) {
  // Links and relative paths lead to one key, so a file reached by two paths shares one state. For
  // a path that can't be resolved realpath gives null, and the path is used as given.
  char* const resolved = realpath(path.c_str(), nullptr);
  const std::string real = resolved ? resolved : path;
  free(resolved);
  StateRef state = openFiles[real].lock();
  // One that was copied over can't be opened beside itself, and tells why it takes no changes.
  if (!state || state->database->IsReplaced()) {
    // Objects that still hold a replaced state keep it; new openings get this one.
    state = std::make_shared<WorkspaceState>();
    state->path = real;
    // The user counts when the state is made. Opening a file that is already open under another
    // name keeps the first.
    state->user = user.empty() ? LoginName() : user;
    state->database = Database::Open(real);
    // Entered after the database has opened, so an opening that throws leaves no half-made state
    // to be found later.
    openFiles[real] = state;
  }
  return Of(state, workspace);
}

// The state points at its workspace from FinalConstruct until FinalRelease. In between, everyone
// who asks gets that same object, which keeps extensions and the edit session single.
HRESULT Workspace::Of(const StateRef& state, com::Ref<Workspace>* workspace) {
  if (state->workspace) {
    *workspace = com::Ref<Workspace>(state->workspace.get());
    return S_OK;
  }
  return com::Create(workspace, state);
}

HRESULT Workspace::FinalConstruct(const StateRef& state) {
  state_ = state;
  // Set before the extensions load, so one that asks for the workspace of this state during Init
  // finds this object and doesn't cause a second.
  state_->workspace = this;
  // The session belongs to the database, which can outlive this object through open tables. Both
  // callbacks hold a bare `this`, so FinalRelease has to remove them.
  database().session().isSystemTable = [this](const std::string& table) {
    for (const Extension& extension : extensions_) {
      const auto control = extension.object.As<IHostWorkspaceExtensionControl>();
      com::Ref<IHostEnumStrings> names;
      // An extension without the control interface, or one whose call fails, has no say; the
      // others are still asked.
      if (!control || FAILED(control->get_SystemTableNames(names.Out()))) continue;
      for (const std::string& name : TextsOf(names)) {
        if (strcasecmp(name.c_str(), table.c_str()) == 0) return true;
      }
    }
    return false;
  };
  database().session().takenBack = [this] { TellAborted(); };
  // Comes last, because Init may already use the workspace, its database and the session.
  return LoadExtensions();
}

// The order matters. Editing ends first, unsaved, while the callbacks and extensions are still
// there to hear of it. Then the extensions shut down, all of them before the first is let go, and
// the callbacks are removed. With the pointer in the state cleared, Of makes a new workspace for
// tables that are still open.
void Workspace::FinalRelease() {
  if (database().session().open()) StopEditing(VARIANT_FALSE);
  for (const Extension& extension : extensions_) extension.object->Shutdown();
  extensions_.clear();
  database().session().isSystemTable = nullptr;
  database().session().takenBack = nullptr;
  state_->workspace = nullptr;
}

// The class implements the version interfaces for every file, but they are denied unless the file
// is a server workspace, so a client can tell by asking for them.
bool Workspace::Answers(const GUID& iid) const {
  return isServer() || (iid != IHostVersionedWorkspace::iid && iid != IHostVersion::iid &&
                        iid != IHostVersionEdit::iid && iid != IHostVersionedTables::iid);
}

// ---- extensions

HRESULT Workspace::LoadExtensions() {
  // One helper serves all extensions. Failing to make it fails the whole workspace, whereas a
  // failing extension does not.
  com::Ref<Helper> helper;
  RETURN_IF_FAILED(com::Create(&helper, static_cast<IHostWorkspace*>(this)));
  for (const CLSID& clsid : com::ClassesOf(CATID_HostWorkspaceExtensions)) {
    Extension extension{clsid, {}};
    // An extension is listed once Init has succeeded, so Shutdown in FinalRelease never goes to
    // one that was not initialised.
    if (SUCCEEDED(com::CreateObject(clsid, &extension.object)) && SUCCEEDED(extension.object->Init(helper)))
      extensions_.push_back(std::move(extension));
  }
  return S_OK;
}

HRESULT Workspace::FindExtension(IHostIdentifier* Clsid, IUnknown** Extension) {
  if (!Extension) return E_POINTER;
  *Extension = nullptr;
  CLSID clsid;
  RETURN_IF_FAILED(ClassOf(Clsid, &clsid));
  // The parameter `Extension` hides the struct of that name here, hence `auto`.
  for (const auto& extension : extensions_) {
    if (extension.clsid == clsid) return extension.object.CopyTo(Extension);
  }
  // An extension that isn't loaded is no error: the caller gets S_OK and null.
  return S_OK;
}

// Both lists of an extension are asked for separately, so one that fails doesn't cost the other.
// Duplicates may remain, which does no harm to a search by name.
std::vector<std::string> Workspace::HiddenTables(HostDatasetType type) const {
  std::vector<std::string> hidden;
  for (const Extension& extension : extensions_) {
    const auto control = extension.object.As<IHostWorkspaceExtensionControl>();
    if (!control) continue;
    com::Ref<IHostEnumStrings> names, systemNames;
    if (SUCCEEDED(control->get_HiddenDatasetNames(type, names.Out())))
      for (std::string& name : TextsOf(names)) hidden.push_back(std::move(name));
    if (SUCCEEDED(control->get_SystemTableNames(systemNames.Out())))
      for (std::string& name : TextsOf(systemNames)) hidden.push_back(std::move(name));
  }
  return hidden;
}

// ---- the workspace itself

HRESULT Workspace::get_ConnectionProperties(IHostPropertySet** Properties) {
  if (!Properties) return E_POINTER;
  *Properties = nullptr;
  com::Ref<PropertySet> properties;
  RETURN_IF_FAILED(com::Create(&properties));
  const auto put = [&](const char16_t* name, const com::String& text) {
    return properties->SetProperty(com::String(name).get(), com::Variant(text.view()));
  };
  // DATABASE has two meanings: for a local workspace it is the path of the file, for a server
  // workspace the name of the database, with the path under SERVER.
  RETURN_IF_FAILED(put(isServer() ? u"SERVER" : u"DATABASE", PathText(state_->path)));
  if (isServer()) {
    RETURN_IF_FAILED(put(u"DATABASE", ToText(database().name())));
    RETURN_IF_FAILED(put(u"USER", ToText(state_->user)));
  }
  return properties.CopyTo(Properties);
}

HRESULT Workspace::get_PathName(BSTR* PathName) { return PathText(state_->path).CopyTo(PathName); }

HRESULT Workspace::get_WorkspaceFactory(IHostWorkspaceFactory** Factory) {
  if (!Factory) return E_POINTER;
  return NewFactory(database().kind(), Factory);
}

HRESULT Workspace::get_FullName(IHostName** Name) {
  if (!Name) return E_POINTER;
  *Name = nullptr;
  com::Ref<WorkspaceName> name;
  RETURN_IF_FAILED(com::Create(&name));
  RETURN_IF_FAILED(name->put_PathName(PathText(state_->path).get()));
  return name.CopyTo(Name);
}

HRESULT Workspace::get_Type(HostWorkspaceType* Type) {
  return Put(isServer() ? hostServerWorkspace : hostLocalWorkspace, Type);
}

HRESULT Workspace::get_DatasetNames(HostDatasetType Type, IHostEnumDatasetName** Names) {
  return Run([&]() -> HRESULT {
    // Asked once, before the loop, since it calls into every extension.
    const std::vector<std::string> hidden = HiddenTables(Type);
    com::Ref<IHostName> workspace;
    // All the names in the list share this one workspace name.
    RETURN_IF_FAILED(get_FullName(workspace.Out()));
    std::vector<com::Ref<IHostDatasetName>> names;
    for (const auto& [name, features] : database().catalogue().Names()) {
      // The catalogue tells tables with features from plain ones, so any other dataset type
      // matches nothing and gives an empty list.
      if (Type != (features ? hostDatasetFeatureClass : hostDatasetTable)) continue;
      const auto same = [&](const std::string& other) {
        return strcasecmp(name.c_str(), other.c_str()) == 0;
      };
      if (std::any_of(hidden.begin(), hidden.end(), same)) continue;
      com::Ref<ClassName> item;
      RETURN_IF_FAILED(com::Create(&item));
      RETURN_IF_FAILED(item->put_Name(ToText(name).get()));
      RETURN_IF_FAILED(item->putref_WorkspaceName(workspace.As<IHostWorkspaceName>()));
      names.emplace_back(item);
    }
    return Enumerate<EnumerationOf<IHostEnumDatasetName, IHostDatasetName>>(std::move(names), Names);
  });
}

// Opens what get_DatasetNames lists, so hidden tables stay out here as well. One table that can't
// be opened fails the whole call.
HRESULT Workspace::get_Datasets(HostDatasetType Type, IHostEnumDataset** Datasets) {
  return Run([&]() -> HRESULT {
    com::Ref<IHostEnumDatasetName> names;
    RETURN_IF_FAILED(get_DatasetNames(Type, names.Out()));
    std::vector<com::Ref<IHostDataset>> datasets;
    for (com::Ref<IHostDatasetName> name; names->Next(name.Out()) == S_OK;) {
      com::String text;
      com::Ref<DataTable> table;
      RETURN_IF_FAILED(name->get_Name(text.Out()));
      RETURN_IF_FAILED(OpenData(text.get(), &table));
      datasets.emplace_back(table);
    }
    return Enumerate<EnumerationOf<IHostEnumDataset, IHostDataset>>(std::move(datasets), Datasets);
  });
}

HRESULT Workspace::ExecuteSQL(BSTR Statement) {
  return Run([&] {
    // Rows still waiting in cursors are written first, or the statement would not see them.
    state_->WriteBuffered();
    database().Execute(ToUtf8(Statement));
    // A statement may touch any table, so all the open ones are told.
    state_->RowsChanged();
  });
}

HRESULT Workspace::get_Mark(int64_t* Mark) {
  return Run([&] {
    const int64_t mark = database().ChangeMark().second;
    // Tables are told when the mark differs from the one given last. Marks of 5, 5 and 7 tell them
    // at the first call, because othersMark_ starts at 0, and at the third, but not at the second.
    if (std::exchange(othersMark_, mark) != mark) state_->RowsChanged();
    return Put(mark, Mark);
  });
}

// ---- tables

// A server workspace keeps names of three parts; a plain one means a table of the connected user.
std::string Workspace::QualifiedName(BSTR name) const {
  const std::string plain = ToUtf8(name);
  // In database "gis" with user "ann", "roads" becomes "gis.ann.roads". A name with a dot in it is
  // taken as complete, so "bob.roads" stays.
  if (!isServer() || plain.find('.') != plain.npos) return plain;
  return database().name() + "." + state_->user + "." + plain;
}

HRESULT Workspace::OpenData(BSTR name, com::Ref<DataTable>* table) {
  // The name as given goes first, so an exact match wins over the connected user's table. For a
  // local workspace the second search repeats the first.
  Table info = database().catalogue().Find(ToUtf8(name));
  if (!info) info = database().catalogue().Find(QualifiedName(name));
  if (!info) throw DatabaseError(Fault::kMissing, "There is no table '" + ToUtf8(name) + "'.");
  return DataTable::Of(state_, info, table);
}

HRESULT Workspace::OpenTable(BSTR Name, IHostTable** Table) {
  if (!Table) return E_POINTER;
  *Table = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<DataTable> table;
    RETURN_IF_FAILED(OpenData(Name, &table));
    return table.CopyTo(Table);
  });
}

HRESULT Workspace::OpenFeatureClass(BSTR Name, IHostFeatureClass** Class) {
  if (!Class) return E_POINTER;
  *Class = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<DataTable> table;
    RETURN_IF_FAILED(OpenData(Name, &table));
    // A negative index means that the table has no shape field.
    if (table->info().shapeField < 0)
      throw DatabaseError(Fault::kMissing, "The table '" + table->info().name + "' has no shapes.");
    return table.CopyTo(Class);
  });
}

HRESULT Workspace::CreateTable(BSTR Name, IHostFields* Fields, IHostIdentifier* RowClass,
                               IHostIdentifier* Extension, BSTR Keyword, IHostObjectClass** Table) {
  // Create then doesn't demand a shape field, though a geometry field among the others is still
  // described.
  return Create(Name, Fields, RowClass, Keyword, false, "", Table);
}

HRESULT Workspace::CreateFeatureClass(BSTR Name, IHostFields* Fields, IHostIdentifier* RowClass,
                                      IHostIdentifier* Extension, int32_t FeatureType, BSTR ShapeFieldName,
                                      BSTR Keyword, IHostObjectClass** Class) {
  // With an empty shape name any geometry field will do.
  return Create(Name, Fields, RowClass, Keyword, true, ToUtf8(ShapeFieldName), Class);
}

// Collects the whole description in `info` first. The fields and the shape are checked before the
// file is changed, so a bad field adds neither a domain nor a table.
HRESULT Workspace::Create(BSTR name, IHostFields* fields, IHostIdentifier* rowClass, BSTR keyword,
                          bool features, std::string_view shapeField, IHostObjectClass** table) {
  if (!table) return E_POINTER;
  *table = nullptr;
  if (!fields) return E_INVALIDARG;
  return Run([&]() -> HRESULT {
    TableInfo info;
    info.name = QualifiedName(name);
    info.alias = info.name;
    info.keyword = ToUtf8(keyword);
    info.isPrivate = HasWord(info.keyword, ToUtf8(hostKeywordPrivate));
    // A private table is direct too, whether or not the keyword says so.
    info.direct = info.isPrivate || HasWord(info.keyword, ToUtf8(hostKeywordDirect));
    if (rowClass) {
      CLSID clsid;
      RETURN_IF_FAILED(ClassOf(rowClass, &clsid));
      info.rowClass = ToUtf8(com::GuidText(clsid));
    }
    std::vector<com::Ref<IHostDomainKind>> domains;
    int32_t count = 0;
    RETURN_IF_FAILED(fields->get_FieldCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostField> field;
      RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
      // Describe belongs to this library's own field class. A field object of another make doesn't
      // answer to IFieldInside and is refused.
      const com::Ref<IFieldInside> inside = field.As<IFieldInside>();
      if (!inside) return E_INVALIDARG;
      info.fields.emplace_back();
      RETURN_IF_FAILED(inside->Self()->Describe(&info.fields.back()));
      // Kept for later: domains are added once every field has been accepted.
      if (inside->Self()->domain()) domains.emplace_back(inside->Self()->domain());
      if (info.fields.back().type != FieldType::kGeometry) continue;
      // Made even when the field has no geometry definition, so the defaults of the description
      // then hold.
      info.geometry.emplace();
      if (inside->Self()->geometryDef())
        RETURN_IF_FAILED(DescribeGeometry(inside->Self()->geometryDef(), &*info.geometry));
    }
    const int shape = info.FindType(FieldType::kGeometry);
    // With the geometry field at index 1, a shape name must also be found at index 1. A name that
    // belongs to another field, or to none, gives a different index and is refused.
    if (features && (shape < 0 || (!shapeField.empty() && info.Find(shapeField) != shape)))
      throw DatabaseError(Fault::kValue, "A feature class needs its shape field.");

    // A field's domain is a domain of the workspace.
    for (const com::Ref<IHostDomainKind>& domain : domains) {
      DomainInfo described;
      RETURN_IF_FAILED(DescribeDomain(domain, &described));
      // A domain already known by that name stays as it is, even if the field describes it
      // differently. Fields that share a new domain add it once.
      if (!database().catalogue().Domain(described.name)) database().ToChange().AddDomain(described);
    }
    com::Ref<DataTable> created;
    RETURN_IF_FAILED(DataTable::Of(state_, database().CreateTable(info), &created));
    // Extensions hear of the table when it exists in the file and can be used, before the caller
    // gets it.
    TellOfDataset(&IHostWorkspaceExtensionNotify::DatasetCreated, created.get());
    return created.CopyTo(table);
  });
}

HRESULT Workspace::CreateQueryDef(IHostQueryDef** QueryDef) {
  if (!QueryDef) return E_POINTER;
  *QueryDef = nullptr;
  // The parameter `QueryDef` hides the class, so the class needs its namespace.
  com::Ref<geodb::QueryDef> definition;
  RETURN_IF_FAILED(com::Create(&definition, this));
  return definition.CopyTo(QueryDef);
}

// ---- domains

HRESULT Workspace::AddDomain(IHostDomainKind* Domain, int32_t* ID) {
  if (!Domain) return E_INVALIDARG;
  return Run([&]() -> HRESULT {
    DomainInfo info;
    RETURN_IF_FAILED(DescribeDomain(Domain, &info));
    const int32_t id = database().ToChange().AddDomain(info);
    if (ID) *ID = id;
    // The caller's object takes on the id under which the file keeps the domain.
    return Domain->put_DomainID(id);
  });
}

HRESULT Workspace::get_DomainByName(BSTR Name, IHostDomainKind** Domain) {
  if (!Domain) return E_POINTER;
  *Domain = nullptr;
  return Run([&]() -> HRESULT {
    const std::optional<DomainInfo> info = database().catalogue().Domain(ToUtf8(Name));
    // An unknown name is no error: the caller gets S_OK and null.
    if (!info) return S_OK;
    com::Ref<IHostDomainKind> domain;
    RETURN_IF_FAILED(NewDomain(*info, &domain));
    return domain.CopyTo(Domain);
  });
}

HRESULT Workspace::get_DomainCount(int32_t* Count) {
  return Run([&] { return Put(database().catalogue().Domains().size(), Count); });
}

HRESULT Workspace::get_Domain(int32_t Index, IHostDomainKind** Domain) {
  if (!Domain) return E_POINTER;
  *Domain = nullptr;
  return Run([&]() -> HRESULT {
    // Read anew at every call, so an index holds while no domain is added or removed. Three
    // domains have the indexes 0 to 2.
    const std::vector<DomainInfo> domains = database().catalogue().Domains();
    if (Index < 0 || static_cast<std::size_t>(Index) >= domains.size()) return E_INVALIDARG;
    com::Ref<IHostDomainKind> domain;
    RETURN_IF_FAILED(NewDomain(domains[Index], &domain));
    return domain.CopyTo(Domain);
  });
}

}  // namespace geodb
