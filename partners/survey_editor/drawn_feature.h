#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/host_editor.h"
#include "idl/host_geometry.h"

namespace survey_editor {

// The feature that is being drawn, whose corners carry the IDs of survey points. They go where their points
// go, and when steps are taken back or done again, they go and come back with them.
class DrawnFeature {
 public:
  // After the event: until then the points may stand where they stood.
  void Follow(IHostEditSketch* sketch, IHostWorkspace* workspace);
  static void MoveToPoints(IHostEditSketch* sketch, IHostWorkspace* workspace);
  void Forget() { taken_.clear(); }

 private:
  struct Taken {
    com::Ref<IHostGeometry> before;  // with all its corners
    std::size_t left;                // of them, afterwards
  };
  std::vector<Taken> taken_;
};

}  // namespace survey_editor
