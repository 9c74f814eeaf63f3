/*
 * Fills a sample workspace under a temporary name, moves it to its final one and then draws a map
 * document for it.
 */
#include "program/sample/sample.h"

#include "os/files.h"
#include "os/numbers.h"
#include "os/process.h"
#include "os/text.h"
#include "program/sample/sample_map.h"
#include "program/sample/village_survey.h"
#include "program/workspace_file.h"

namespace program {

void CreateSample(const os::Path& file) {
  // The process id keeps two runs from filling the same file: process 71 writes
  // `sample.gdb.new71`.
  const os::Path part(file.text() + u".new" + os::Digits(os::ProcessId()));
  try {
    SurveyVillage(CreateWorkspace(part));
    if (const os::Status moved = os::MoveFile(part, file, false); !moved.ok())
      throw std::runtime_error(os::ToUtf8(moved.message()));
  } catch (const std::exception& problem) {
    (void)os::DeleteFile(part);
    throw std::runtime_error("'" + file.Native() + "' can't be created: " + problem.what());
  }
  // One that stands there is the user's.
  if (!os::FileExists(file.WithExtension(u".bwmap"))) DrawSampleMap(file);
}

}  // namespace program
