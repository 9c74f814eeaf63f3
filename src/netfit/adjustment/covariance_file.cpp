/*
 * Writes the adjusted coordinates and their covariances as text, in one of four layouts. A
 * CovarianceFile lists the used stations once, and that order holds for the coordinates and the
 * matrix alike. Write opens the file, puts out the head and stations where the layout has them,
 * and then takes either blocks of cofactors from the inverse or the full lower triangle from one
 * solution per coordinate. Each covariance passes through CovarianceText, which settles its unit
 * and form. A variance factor is in the numbers only if the normal equations were scaled or
 * weighted with it before.
 */
#include "netfit/adjustment/covariance_file.h"

#include <cmath>

#include "netfit/format.h"
#include "netfit/model/geometry.h"
#include "netfit/report.h"
#include "os/clock.h"

namespace netfit {

std::string ExponentText(double value, bool pointFirst) {
  // For the point first, ten times the value is formatted and the point then changes places with
  // the digit before it: 123.457 gives 1.23457E+03 and then .123457E+03. A minus sign stays in
  // front.
  std::string text = Format("%.5E", pointFirst ? value * 10 : value);
  if (pointFirst) {
    const size_t point = text.find('.');
    // Infinity and NaN are printed without a point and stay as they are.
    if (point != text.npos) std::swap(text[point], text[point - 1]);
  }
  return Format("%13s", text);
}

namespace {

// Output format 1 is Full, 2 Blocks, 3 Epoch and 4 Elements.
enum class Layout { Blocks, Full, Epoch, Elements };

class CovarianceFile {
 public:
  CovarianceFile(Run& run, Layout layout)
      : run_(run), s_(run.settings), layout_(layout), earthCentred_(run.surface == 1) {
    // Station 0 is a filler. Stations that aren't marked as used, free ones among them, don't
    // appear in the file.
    for (uint32_t s = 1; s < run.stations.size(); ++s)
      if (run.stations[s].use == Use::Used) stations_.push_back(s);
  }

  bool Write() {
    const char* routine = layout_ == Layout::Blocks ? "varmatrix" : "fullvarmatrix";
    const std::string path = s_.covarianceFile + (layout_ == Layout::Elements ? ".tmp" : "");
    file_ = OpenTextFile(path);
    if (!file_) return Error(run_, routine, Text::OpenOf, path, Text::ForOutputFailed);
    run_.ShowStep(Text::ComputeCovariance);
    if (layout_ == Layout::Blocks || layout_ == Layout::Full) {
      WriteHead();
      WriteStations();
      Print(*file_, "$\n");
    } else if (layout_ == Layout::Epoch) {
      WriteEpoch();
      WriteStations();
      Print(*file_, "\n");
    }
    layout_ == Layout::Blocks ? WriteBlocks() : WriteMatrix();
    if (layout_ == Layout::Blocks || layout_ == Layout::Full) Print(*file_, "$\n");
    // The results of the single prints aren't looked at; this is where a failure to write is
    // reported.
    return file_->Flush() ? true : Error(run_, routine, Text::WritingFailed, path);
  }

 private:
  void WriteHead() {
    Print(*file_, "Adjora V%s VAR file\n$\n%s\n$\n", kVersion, s_.title);
    auto line = [&](std::string_view keyword, const auto& value) {
      Print(*file_, "%-11s %s\n", keyword, value);
    };
    // Programs read these: the same words in every language.
    line("PROJECTION", "None");
    line("ELLIPSOID", run_.ellipsoid.Type() == 0 ? "User defined" : EllipsoidName(run_));
    line("COORDINATES", earthCentred_ ? "XYZ" : "ELL");
    line("PHASE", static_cast<int>(s_.phase));
    line("DIMENSION", s_.dimension);
    line("COVMATRIX", layout_ == Layout::Blocks ? "REDUCED" : "FULL");
    // Earth-centred coordinates stay in metres whatever the unit, so the keyword is left out for
    // them.
    if (s_.linearUnitFactor != 1 && !earthCentred_)
      line("LINEARUNIT", Format("%-14.5f", s_.linearUnitFactor));
    Print(*file_, "$\n");
  }

  void WriteEpoch() {
    const os::DateTime now = os::LocalNow();
    Print(*file_, "%-30s%11s%7u%22s     %uD     %s %d \n", "",
          Format("%02d-%02d-%04d", now.day, now.month, now.year), stations_.size(), Text::PointsInEpoch,
          s_.dimension, Text::Phase, static_cast<int>(s_.phase));
  }

  void WriteStations() {
    for (uint32_t s : stations_) {
      const StationGeometry& g = run_.geometry[s];
      if (s_.design) {
        // With unknowns for latitude and longitude but none for height, the digits are 110.
        Print(*file_, "%-16s  %d%d%d\n", run_.Name(s), g.latitude != 0, g.longitude != 0, g.height != 0);
        continue;
      }
      auto value = [&](uint32_t unknown) { return unknown ? run_.unknowns[unknown].value : 0; };
      std::string first, second, third;
      if (earthCentred_) {
        // X, Y and Z each depend on all three unknowns. If one is missing, the fields stay empty
        // and are printed as blanks, so the columns keep their places.
        if (IsComplete(g)) {
          const geodesy::Xyz p =
              run_.ellipsoid.ToXyz({value(g.latitude), value(g.longitude), value(g.height)});
          first = Format("%14.4f", p.x);
          second = Format("%14.4f", p.y);
          third = Format("%14.4f", p.z);
        }
      } else {
        if (g.latitude && g.longitude) {
          first = LatitudeText(value(g.latitude));
          second = LongitudeText(value(g.longitude));
        }
        // Programs read these: a wide number is better than a row of nines.
        if (g.height) third = Format("%.4f", value(g.height) / s_.linearUnitFactor);
      }
      const int width = earthCentred_ ? 14 : 16;  // of blanks, too
      Print(*file_, "%-16s  %*s  %*s %*s\n", run_.Name(s), width, first, width, second,
            earthCentred_ ? 14 : 10, third);
    }
  }

  static bool IsComplete(const StationGeometry& g) { return g.latitude && g.longitude && g.height; }

  // In metres; only two layouts follow the linear unit.
  std::string CovarianceText(double covariance) const {
    const bool metric = earthCentred_ || layout_ == Layout::Epoch || layout_ == Layout::Elements;
    // Known stations have a variance of 1e-12, give or take the last digits.
    if (std::fabs(covariance) <= 1.001e-12) covariance = 0;
    // A covariance has the square of the unit: with 0.3048 m, 9.290304e-6 becomes 1e-4. The
    // division follows the test for zero, whose limit is in square metres.
    if (!metric) covariance /= s_.linearUnitFactor * s_.linearUnitFactor;
    return ExponentText(covariance, layout_ == Layout::Epoch);
  }

  void WriteBlocks() {
    for (uint32_t s : stations_) {
      Print(*file_, "%-16s\n", run_.Name(s));
      const StationGeometry& g = run_.geometry[s];
      const uint32_t unknowns[] = {g.latitude, g.longitude, g.height};
      // Starts at zero, so a coordinate without an unknown has zeros in its row and column.
      Matrix3 q{};
      for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
          if (unknowns[i] && unknowns[j]) q[i][j] = run_.normal.Cofactor(unknowns[i], unknowns[j]);
      // The cofactors refer to north, east and height at the station; the transposed horizon
      // matrix turns them into X, Y and Z.
      if (earthCentred_) q = RotateCovariance(Transpose(HorizonOf(g)), q);
      const bool position = earthCentred_ ? IsComplete(g) : g.latitude && g.longitude;
      const bool height = earthCentred_ ? position : g.height != 0;
      // Position and height give rows of 1, 2 and 3 numbers, a position alone the first two rows,
      // a height alone the single number q[2][2]. With neither, the bounds meet at 2 and only the
      // name is written.
      for (int i = position ? 0 : 2; i < (height ? 3 : 2); ++i) {
        for (int j = position ? 0 : 2; j <= i; ++j) file_->Write(CovarianceText(q[i][j]));
        file_->Write("\n");
      }
    }
  }

  // A coordinate of the file as a sum of unknowns: one, or the three that make an earth-centred one.
  struct Coordinate {
    uint32_t station;
    std::string_view letter;
    // Pairs of an unknown's number and the factor it enters with.
    std::vector<std::pair<uint32_t, double>> unknowns;
  };

  std::vector<Coordinate> Coordinates() const {
    // Views of string literals, so the letters in the result stay valid after the return.
    const std::string_view letters = earthCentred_ ? "XYZ" : "YXZ";  // the latter for north, east, height
    std::vector<Coordinate> all;
    for (uint32_t s : stations_) {
      const StationGeometry& g = run_.geometry[s];
      const uint32_t unknowns[] = {g.latitude, g.longitude, g.height};
      const Matrix3 horizon = HorizonOf(g);
      for (int i = 0; i < 3; ++i) {
        if (!earthCentred_ && unknowns[i]) all.push_back({s, letters.substr(i, 1), {{unknowns[i], 1}}});
        if (!earthCentred_ || !IsComplete(g)) continue;
        all.push_back({s, letters.substr(i, 1), {}});
        // Column i of the horizon matrix holds the shares of north, east and height in coordinate
        // i, the same rotation as in WriteBlocks.
        for (int k = 0; k < 3; ++k) all.back().unknowns.emplace_back(unknowns[k], horizon[k][i]);
      }
    }
    return all;
  }

  void WriteMatrix() {
    const std::vector<Coordinate> all = Coordinates();
    const size_t perLine = layout_ == Layout::Epoch ? 10 : 6;
    for (size_t k = 0; k < all.size(); ++k) {
      // The factors of coordinate k are the right-hand side, so the solution holds the covariances
      // of k with the unknowns. Summing these with the factors of coordinate j gives one element.
      // Only one column is in memory at a time. Unknowns count from 1, hence the extra element.
      std::vector<double> column(run_.unknowns.Count() + 1);
      for (const auto& [unknown, part] : all[k].unknowns) column[unknown] += part;
      column = run_.normal.Solve(column);
      for (size_t j = 0; j <= k; ++j) {
        double value = 0;
        for (const auto& [unknown, part] : all[j].unknowns) value += part * column[unknown];
        const std::string text = CovarianceText(value);
        if (layout_ == Layout::Elements) {
          Print(*file_, "%s  %s  %s  %s=%s\n", run_.Name(all[k].station), run_.Name(all[j].station),
                all[k].letter, all[j].letter, text);
          continue;
        }
        file_->Write(text);
        // Each row of the triangle starts on a new line: with 6 per line, a row of 8 numbers takes
        // lines of 6 and 2, and one of exactly 6 gets a single line break.
        if (j == k || (j + 1) % perLine == 0) file_->Write("\n");
      }
    }
  }

  Run& run_;
  const Settings& s_;
  const Layout layout_;
  const bool earthCentred_;
  std::vector<uint32_t> stations_;
  // Empty until Write opens it.
  std::unique_ptr<Sink> file_;
};

}  // namespace

bool WriteFullCovariance(Run& run) {
  const uint32_t format = run.settings.outputFormat;
  // Formats other than 3 and 4 get the full layout; format 2 goes through WriteStationCovariances
  // instead.
  const Layout layout = format == 3 ? Layout::Epoch : format == 4 ? Layout::Elements : Layout::Full;
  return CovarianceFile(run, layout).Write();
}

bool WriteStationCovariances(Run& run) { return CovarianceFile(run, Layout::Blocks).Write(); }

}  // namespace netfit
