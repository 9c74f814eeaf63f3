// Why something failed, as lines for the log.
#pragma once

#include <string>
#include <vector>

namespace calcweb {

// Takes the thread's error; without one a line that says so.
std::vector<std::u16string> TakeReasons();

}  // namespace calcweb
