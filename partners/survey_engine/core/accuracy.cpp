/*
 * Turns M0 and cofactors into deviations and back. The setters read the other deviation first, as
 * a new M0 changes the meaning of all cofactors.
 */
#include "survey_engine/core/accuracy.h"

#include <cmath>

namespace survey_engine {

namespace {

std::optional<double> Deviation(std::optional<double> m0, std::optional<double> cofactor) {
  // The negated comparisons also turn away NaN, which fails every comparison.
  if (!m0 || !cofactor || !(*m0 > 0) || !(*cofactor >= 0)) return std::nullopt;
  const double deviation = *m0 * std::sqrt(*cofactor);
  return std::isfinite(deviation) ? std::optional(deviation) : std::nullopt;
}

}  // namespace

std::optional<double> Accuracy::Position() const {
  // Each is tested by itself: -1 and 2 would add up to a plausible 1.
  if (!qxx || !qyy || !(*qxx >= 0) || !(*qyy >= 0)) return std::nullopt;
  return Deviation(m0, *qxx + *qyy);
}

std::optional<double> Accuracy::Height() const { return Deviation(m0, qzz); }

void Accuracy::SetPosition(std::optional<double> deviation) {
  const std::optional<double> height = Height();
  *this = {.m0 = m0};
  if (!deviation) {
    if (!height) m0.reset();
  } else if (*deviation > 0) {
    m0 = deviation;
    // The halves add up to 1, so M0 is the deviation itself. With 0.02 and a height deviation of
    // 0.03, qzz becomes 1.5² = 2.25, and 0.02 * 1.5 gives 0.03 again.
    qxx = qyy = 0.5;
    qxy = 0;
  } else {
    if (!m0 || !(*m0 > 0)) m0 = 1;
    qxx = qyy = qxy = 0;
  }
  if (height) qzz = *height / *m0 * (*height / *m0);
}

void Accuracy::SetHeight(std::optional<double> deviation) {
  const std::optional<double> old = Height();
  if (!deviation) {
    qxz.reset();
    qyz.reset();
    qzz.reset();
    if (!Position()) m0.reset();
    return;
  }
  if (!m0 || !(*m0 > 0)) *this = {.m0 = *deviation > 0 ? *deviation : 1};
  qzz = *deviation / *m0 * (*deviation / *m0);
  // The correlation with the position stays, or the matrix could be one that no measurement has.
  const double scale = old && *old > 0 ? *deviation / *old : 0;
  // qzz grows by the square of the scale, the mixed cofactors by the scale itself.
  if (qxz) *qxz *= scale;
  if (qyz) *qyz *= scale;
}

}  // namespace survey_engine
