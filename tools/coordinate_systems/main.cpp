// Writes well-known coordinate systems as .prj files: write_coordinate_systems LIST FOLDER
#include <proj.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>
#include <string>

namespace {

bool Write(PJ_CONTEXT* context, int code, const std::filesystem::path& folder) {
  PJ* system =
      proj_create_from_database(context, "EPSG", std::to_string(code).c_str(), PJ_CATEGORY_CRS, 0, nullptr);
  // The list of options has to end with a null pointer.
  const char* oneLine[] = {"MULTILINE=NO", nullptr};
  // The text belongs to the system, so it must be written out before proj_destroy; after that only
  // whether there was one is still asked.
  const char* text = system ? proj_as_wkt(context, system, PJ_WKT1_GDAL, oneLine) : nullptr;
  if (text) {
    std::string name = proj_get_name(system);
    // A slash would be taken for a folder: "WGS 84 / UTM zone 32N" becomes "WGS 84 - UTM zone
    // 32N.prj".
    std::replace(name.begin(), name.end(), '/', '-');
    std::ofstream(folder / (name + ".prj")) << text;
  }
  proj_destroy(system);
  return text;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return 2;
  std::ifstream list(arguments[1]);
  const std::filesystem::path root = arguments[2];
  std::filesystem::path folder;
  PJ_CONTEXT* context = proj_context_create();
  bool complete = static_cast<bool>(list);
  // Starts afresh, so that systems taken off the list don't linger from an earlier run.
  std::filesystem::remove_all(root);
  for (std::string line; std::getline(list, line);) {
    if (line.empty() || line.front() == '#') continue;
    // A line that doesn't start with a digit names the folder for the codes after it, so one must
    // come before the first code.
    if (line.front() < '0' || line.front() > '9') {
      folder = root / line;
      std::filesystem::create_directories(folder);
      continue;
    }
    std::istringstream codes(line);
    for (std::string range; codes >> range;) {
      // stoi stops at the hyphen: "32601-32660" gives 32601 here and 32660 below, both included.
      const int first = std::stoi(range);
      const int last = range.find('-') == range.npos ? first : std::stoi(range.substr(range.find('-') + 1));
      for (int code = first; code <= last; ++code) {
        if (Write(context, code, folder)) continue;
        std::cerr << "There is no coordinate system EPSG:" << code << ".\n";
        complete = false;
      }
    }
  }
  proj_context_destroy(context);
  return complete ? 0 : 1;
}
