// Limits of queries and ID sets, from HKEY_LOCAL_MACHINE\Software\Vosk\Benchwise\Fieldstore. Registration
// writes the missing ones; a change takes effect in the next process.
#pragma once

#include <cstdint>

namespace fieldstore {

struct Settings {
  int32_t maxQueryLength = -1;  // characters of a list of IDs; -1: 32767
  int32_t maxInListIDs = 500;   // -1: no limit
};

const Settings& GetSettings();  // read once
int32_t RegisterSettings();     // a result code

}  // namespace fieldstore
