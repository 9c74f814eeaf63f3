// Starts the map editor or the catalog, or prints what a workspace holds.
#include <iostream>
#include <memory>
#include <optional>

#include "com/module.h"
#include "host/catalog_window/catalog_window.h"
#include "host/map_window/map_editor.h"
#include "os/files.h"
#include "os/text.h"
#include "program/opened_map.h"
#include "program/sample/sample.h"
#include "program/survey_listing.h"
#include "program/workspace_file.h"
#include "ui/drawing/picture.h"
#include "ui/windows/driver.h"
#include "ui/windows/presenter.h"

namespace program {
namespace {

constexpr char kUsage[] =
    "Usage: ./run [OPTION] [FILE]\n"
    "Opens the map editor on FILE, a workspace or a map document. A workspace that doesn't exist yet is "
    "created with a\n"
    "sample survey. Without FILE the sample in the user's data folder is shown.\n"
    "  --catalog       opens the catalog on the folder of FILE; FILE may be the folder itself\n"
    "  --list          prints the surveys in the workspace instead; so does a machine without a display\n"
    "  --picture PNG   draws the window into a file, without a display\n";

struct Options {
  bool help = false, list = false, catalog = false;
  std::string picture, file;
};

// Nothing: not understood.
std::optional<Options> ReadOptions(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view argument = arguments[i];
    if (argument == "--help" || argument == "-h") {
      options.help = true;
    } else if (argument == "--catalog") {
      options.catalog = true;
    } else if (argument == "--list") {
      options.list = true;
    } else if (argument == "--picture" && i + 1 < count) {
      // Stepping `i` onto the next argument keeps the picture's name from being read as FILE. A
      // `--picture` that comes last fails the test above and ends as an option that isn't
      // understood.
      options.picture = arguments[++i];
    } else if (argument.starts_with("-") || !options.file.empty()) {
      return std::nullopt;
    } else {
      options.file = argument;
    }
  }
  return options;
}

// The folder is made first because Start refuses a new workspace whose folder doesn't exist.
os::Path SampleFile() {
  const os::Path folder = os::UserDataFolder() / u"benchwise";
  if (const os::Status made = os::CreateFolders(folder); !made.ok())
    throw std::runtime_error(os::ToUtf8(made.message()));
  return folder / u"sample.gdb";
}

void List(const os::Path& file, bool isNew) {
  const auto workspace = OpenWorkspace(file);
  std::cout << "Workspace " << file.Native() << (isNew ? " (new, with a sample)" : "") << "\n\n";
  ListSurveys(SurveyDatabaseOf(workspace), std::cout);
}

// OpenIn also starts the editor, so Run can follow it directly. What Run returns becomes the exit
// code of the process.
int RunEditor(const os::Path& file) {
  host::MapEditor editor;
  OpenIn(editor, file);
  const int result = editor.Run();
  editor.Stop();
  return result;
}

// The path is made absolute first, so that a bare `a.gdb` leads to the current folder. A folder is
// returned as it is.
os::Path FolderOf(const os::Path& file) {
  const os::Path whole = file.Absolute();
  return os::FolderExists(whole) ? whole : whole.Folder();
}

int RunCatalog(const os::Path& file) {
  host::CatalogWindow catalog;
  std::vector<os::Path> folders = {FolderOf(file)};
  host::RememberFolder(folders.front());  // the map editor looks for data there, too
  // The folder remembered above may be among these; the comparison keeps it from being listed
  // twice, and it stays in front.
  for (const os::Path& folder : host::ConnectedFolders()) {
    if (folder != folders.front()) folders.push_back(folder);
  }
  Do("The catalog can't start", catalog.Start(folders));
  const int result = catalog.Run();
  catalog.Stop();
  return result;
}

void DrawPicture(const os::Path& file, bool ofCatalog, const std::string& picture) {
  ui::Driver driver;
  // Nobody is there to confirm messages.
  std::function<void()> confirm = [&] {
    // The handler registers itself again before it presses Return, so that a message that follows
    // this one is answered too.
    driver.Next(confirm);
    std::cerr << os::ToUtf8(driver.Text()) << '\n';
    driver.Key(ui::VK_RETURN);
  };
  driver.Next(confirm);
  host::MapEditor editor;
  host::CatalogWindow catalog;
  if (ofCatalog) {
    Do("The catalog can't start", catalog.Start({FolderOf(file)}));
  } else {
    OpenIn(editor, file);
  }
  driver.Idle();
  // The outcome is kept until both windows are stopped; only then is a failure to write thrown.
  const bool saved = ui::SavePng(ui::DesktopBitmap(), picture);
  catalog.Stop();
  editor.Stop();
  if (!saved) throw std::runtime_error("'" + picture + "' can't be written.");
}

// The checks go from the picture's name to the folder of a new workspace, and all of them come
// before CreateSample, so a refused command line leaves no workspace behind.
int Start(const Options& options) {
  // Who leaves the picture's name out would have it drawn over the workspace.
  if (!options.picture.empty() && !os::Path::FromNative(options.picture).HasExtension(u".png"))
    throw std::runtime_error("'" + options.picture + "' is no name for a picture: it must end with .png.");
  const os::Path file = options.file.empty() ? SampleFile() : os::Path::FromNative(options.file);
  // A document is told by its extension alone: a missing `plan.bwmap` isn't new and no sample is
  // made for it, while a missing `plan.gdb` is new.
  const bool isFolder = os::FolderExists(file), isDocument = !isFolder && file.HasExtension(u".bwmap"),
             isNew = !isFolder && !isDocument && !os::FileExists(file);
  if (isFolder && (!options.catalog || options.list))
    throw std::runtime_error("'" + file.Native() + "' is a folder.");
  // A file named for `--catalog` or `--list` must exist. `--list` without FILE passes, and creates
  // the sample if need be.
  if (!isFolder && !options.file.empty() && (options.catalog || options.list) && !os::FileExists(file))
    throw std::runtime_error("There is no file '" + file.Native() + "'.");
  if (isNew && !os::FolderExists(file.Absolute().Folder()))
    throw std::runtime_error("There is no folder '" + file.Absolute().Folder().Native() + "'.");
  if (isNew) CreateSample(file);
  if (options.list) {
    List(file, isNew);
    return 0;
  }
  // This comes before a presenter is opened, since drawing into a file needs no display.
  if (!options.picture.empty()) {
    DrawPicture(file, options.catalog, options.picture);
    return 0;
  }
  std::string reason;
  const std::unique_ptr<ui::Frontend> presenter = ui::OpenPresenter(u"Benchwise", &reason);
  if (presenter) return options.catalog ? RunCatalog(file) : RunEditor(file);
  // A document or a folder has no list of surveys to fall back on, so the lack of a display is an
  // error here; for a workspace the list is printed and the exit code is 0.
  if (isDocument || isFolder) {
    throw std::runtime_error(std::string("There is no display for the ") +
                             (options.catalog ? "catalog: " : "map editor: ") + reason);
  }
  List(file, isNew);
  std::cout << "\nThe map editor can't show its window: " << reason
            << "\n--picture FILE.png draws it into a file.\n";
  return 0;
}

// The exit code is 2 for a command line that isn't understood, 1 for an exception, and otherwise
// what Start returns.
int Main(int count, char** arguments) {
  const std::optional<Options> options = ReadOptions(count, arguments);
  if (!options) {
    std::cerr << kUsage;
    return 2;
  }
  if (options->help) {
    std::cout << kUsage;
    return 0;
  }
  int result = 0;
  try {
    result = Start(*options);
  } catch (const std::exception& problem) {
    std::cerr << problem.what() << '\n';
    result = 1;
  }
  // This runs after success and failure alike, when the local objects of Start are already gone.
  com::ReleaseSingletons();
  return result;
}

}  // namespace
}  // namespace program

int main(int count, char** arguments) { return program::Main(count, arguments); }
