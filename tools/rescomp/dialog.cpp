#include "compilers.h"

namespace rescomp {

Data CompileDialog(Source& source, bool) { source.Fail("dialogs are not implemented"); }

}  // namespace rescomp
