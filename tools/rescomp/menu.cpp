#include "compilers.h"

namespace rescomp {

Data CompileMenu(Source& source, bool) { source.Fail("menus are not implemented"); }

}  // namespace rescomp
