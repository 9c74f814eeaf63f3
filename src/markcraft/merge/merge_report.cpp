/*
 * Builds the tab-separated text of a refused point merge: a heading, the two points, then one
 * numbered row per survey project with its holder.
 */
#include "markcraft/merge/merge_report.h"

#include "os/numbers.h"

namespace markcraft {

namespace {

// Shorter texts get extra tabs so that the columns line up: the number 12 has 2 characters, fewer
// than 7, and gets two tabs; a project name of 19 characters gets one instead of three.
constexpr std::size_t kWideNumber = 7, kLongName = 19;  // characters that reach the next column

}  // namespace

std::u16string MergeConflict::Project::ShownHolder() const { return holder.empty() ? u"<Unlocked>" : holder; }

std::u16string ReportMergeConflict(const MergeConflict& conflict) {
  std::u16string text = u"Point merge conflict\n\n";
  if (!conflict.dataset.empty()) text += u"Survey Dataset: " + conflict.dataset + u'\n';
  text += u"From Point:\t" + conflict.from + u"\nTo Point:\t" + conflict.to +
          u"\n\nConflict\tSurvey Project Name\tCurrently locked by\n";
  for (std::size_t i = 0; i < conflict.projects.size(); ++i) {
    const MergeConflict::Project& project = conflict.projects[i];
    const std::u16string number = os::Digits(i + 1);
    text += number + (number.size() < kWideNumber ? u"\t\t" : u"\t");
    text += project.name + (project.name.size() < kLongName ? u"\t\t\t" : u"\t");
    text += project.ShownHolder() + u'\n';
  }
  return text;
}

}  // namespace markcraft
