// The weighted mean of coordinates, on plain numbers.
//
// Each coordinate has a position, a height, the standard deviation of unit weight M0 and cofactors Q; M0² Q
// are variances. Position: weight 1 / (M0² (Qxx + Qyy)); height: 1 / (M0² Qzz). A cofactor is averaged with
// the weight of the coordinates that it belongs to. What has no variance gets the weight 1e-20, so that it
// counts only where nothing better is there.
#pragma once

#include <array>
#include <optional>

namespace common {

struct CoordinateValues {
  std::optional<double> easting, northing, height, m0;
  std::array<std::optional<double>, 6> cofactors;  // xx, xy, xz, yy, yz, zz
  bool operator==(const CoordinateValues&) const = default;
};

class WeightedMean {
 public:
  // `turn` is the whole circle where eastings are longitudes: those beside the date line are neighbours.
  explicit WeightedMean(double turn = 0) : turn_(turn) {}

  // An M0 that isn't above 0 is missing, and counts as 1: for the weights, and in the result if there are
  // cofactors.
  void Add(const CoordinateValues& coordinate);
  // Values that no coordinate had are missing; so are all without coordinates.
  CoordinateValues Result() const;

 private:
  // Corrected step by step, so that the mean of equal values is that value, to the last bit.
  struct Mean {
    double weights = 0, value = 0;
    void Add(double weight, double next) {
      weights += weight;
      value += (next - value) * (weight / weights);
    }
    std::optional<double> Get() const { return weights > 0 ? std::optional(value) : std::nullopt; }
  };
  double turn_;
  bool isTurned_ = false;  // some longitudes are counted beyond the date line
  std::optional<double> smallestM0_;
  Mean easting_, northing_, height_;
  std::array<Mean, 6> variances_;
};

}  // namespace common
