// create_server_workspace FILE [DATABASE]
//
// Makes a workspace for many users, with the tables that survey datasets expect to find there: in a server
// workspace they aren't made on demand. The database is called xdb when no name is given.
#include <cstdio>
#include <vector>

#include "com/errors.h"
#include "com/module.h"
#include "com/variant.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"
#include "os/files.h"
#include "os/paths.h"
#include "os/text.h"

using namespace fieldstore;

namespace {

HRESULT CreateTables(IHostWorkspace* workspace) {
  const std::u16string prefix = GetSystemTablePrefix(workspace);
  for (int32_t i = 0; i < table::Count; ++i) {
    com::Ref<IHostTable> table;
    if (SystemTable(i).scope & kWorkspaceWide)
      RETURN_IF_FAILED(CreateSystemTable(workspace, prefix, i, nullptr, {}, &table));
  }
  return S_OK;
}

HRESULT CreateWorkspace(const os::Path& path, const std::u16string& database) {
  com::Ref<IHostWorkspaceFactory> factory;
  com::Ref<IHostPropertySet> connection;
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostServerWorkspaceFactory, &factory));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPropertySet, &connection));
  RETURN_IF_FAILED(connection->SetProperty(com::String(u"DATABASE").get(), com::Variant(database)));
  RETURN_IF_FAILED(factory->Create(com::String(path.text()).get(), connection, workspace.Out()));
  return CreateTables(workspace);
}

// Half a workspace would be in the way of the next try. What was there before isn't ours: a file that was moved
// away while open still has its log under this name.
HRESULT Create(const os::Path& path, const std::u16string& database) {
  std::vector<os::Path> made;
  for (const char16_t* part : {u"", u"-wal", u"-shm", u"-locks"}) {
    if (const os::Path file = path.text() + part; !os::FileExists(file)) made.push_back(file);
  }
  const HRESULT result = CreateWorkspace(path, database);
  if (FAILED(result)) {
    for (const os::Path& file : made) (void)os::DeleteFile(file);
  }
  return result;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2 || count > 3) {
    std::fprintf(stderr, "usage: create_server_workspace FILE [DATABASE]\n");
    return 2;
  }
  const HRESULT result =
      Create(os::Path::FromNative(arguments[1]).Absolute(), count > 2 ? os::FromUtf8(arguments[2]) : u"xdb");
  if (SUCCEEDED(result)) {
    std::printf(
        "%s: a workspace for many users. Whoever may write the file may edit it. Put it where all reach it "
        "over the network, or let all work on the computer where it lies.\n",
        arguments[1]);
    return 0;
  }
  com::Ref<IErrorInfo> error;
  com::String text;
  if (com::GetErrorInfo(&error) == S_OK) error->GetDescription(text.Out());
  std::fprintf(stderr, "%s: failed with 0x%08X. %s\n", arguments[1], static_cast<unsigned>(result),
               os::ToUtf8(text).c_str());
  return 1;
}
