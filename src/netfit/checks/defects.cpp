/*
 * Writes a report section for each station with open coordinates, then one for each other open
 * unknown, and under each head the measured rows that involve the unknown. The constructor
 * transposes the design once, so that the rows of an unknown can be read directly as a column of
 * the transpose.
 */
#include "netfit/checks/defects.h"

#include "netfit/adjustment/adjust.h"
#include "netfit/checks/observation_table.h"

namespace netfit {
namespace {

class DefectList {
 public:
  DefectList(const Run& run, const std::vector<uint32_t>& open)
      : run_(run), rowsOf_(run.design.Transposed()), isOpen_(run.unknowns.Count() + 1) {
    for (uint32_t unknown : open) isOpen_[unknown] = true;
  }

  // A station's coordinates together, then what else is open.
  void Write() {
    for (uint32_t s = 1; s < run_.stations.size(); ++s) {
      const StationGeometry& g = run_.geometry[s];
      // Unknown number 0 stands for none. Where latitude and longitude are both open, only the
      // latitude's observations are listed; the height's are listed only when neither of them is
      // open.
      const uint32_t position = IsOpen(g.latitude) ? g.latitude : IsOpen(g.longitude) ? g.longitude : 0;
      const bool height = IsOpen(g.height);
      if (!position && !height) continue;
      Print(*run_.report, "\n%s %s\n",
            !height    ? Text::SingularPosition
            : position ? Text::SingularPositionAndHeight
                       : Text::SingularHeight,
            run_.Name(s));
      WriteObservations(position ? position : g.height);
    }
    for (uint32_t u = 1; u <= run_.unknowns.Count(); ++u) {
      // Coordinates were written with their stations above, so they are left out here.
      if (!IsOpen(u) || IsCoordinate(run_.unknowns[u].kind)) continue;
      Print(*run_.report, "\n%s\n", DescribeSingular(run_, u));
      WriteObservations(u);
    }
  }

 private:
  bool IsOpen(uint32_t unknown) const { return unknown && isOpen_[unknown]; }

  void WriteObservations(uint32_t unknown) const {
    for (uint32_t r : rowsOf_.Columns(unknown)) {
      if (!IsMeasured(run_.rows[r].kind)) continue;
      for (const ObservationLine& line : DescribeRow(run_, run_.rows[r])) {
        const std::string end = line.label.empty() ? line.unit : Format("%-3s %s", line.unit, line.label);
        Print(*run_.report, "%-3s %16s %16s %13s %s\n", line.code, line.from, line.to, line.reading, end);
      }
    }
  }

  const Run& run_;
  const Sparse rowsOf_;  // by unknown
  std::vector<bool> isOpen_;
};

}  // namespace

void ListDefects(const Run& run, const std::vector<uint32_t>& open) { DefectList(run, open).Write(); }

}  // namespace netfit
