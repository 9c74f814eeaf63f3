// What keeps two points from being merged, as a text for whoever has to unlock his survey.
#pragma once

#include <string>
#include <vector>

namespace markcraft {

struct MergeConflict {
  struct Project {
    std::u16string name, holder;  // nobody holds it: empty
    // "<Unlocked>" for nobody.
    std::u16string ShownHolder() const;
  };
  std::u16string dataset, from, to;
  std::vector<Project> projects;
};

// Tabs between the columns of the list.
std::u16string ReportMergeConflict(const MergeConflict& conflict);

}  // namespace markcraft
