/*
 * Reports the loop computation as not implemented, leaving the result list untouched.
 */
#include "netfit/loops.h"

namespace netfit {

bool ComputeLoops(Run& run, std::vector<Adjora::_LOOP_RESULT>&) {
  return Error(run, "loopscomp", Text::NotImplemented);
}

}  // namespace netfit
