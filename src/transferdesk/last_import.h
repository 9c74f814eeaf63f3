// What was imported last, so that the same file can be imported again at one click. Kept for the user in the
// registry, as one value:
//
//   int32   version 1
//   text    file | name of its converter | survey: workspace, dataset and name, a line each
//   bool    the file has a system of its own, then
//     object   the spatial reference
//     bool     a transformation is needed, then the object
//   text    prefix separator
//   bool    points get a quality, then M0, Qxx, Qxy, Qxz, Qyy, Qyz, Qzz
#pragma once

#include "com/ref.h"
#include "idl/transferdesk.h"

namespace transferdesk {

void RememberImport(IDataExchangeDef* done);
// Ready to run; null: there is nothing, or what it needs isn't there any more. `wizard` tells into which
// surveys it may go.
com::Ref<IDataExchangeDef> LastImport(IDataExchangeDef* wizard);
void CopyImport(IDataExchangeDef* from, IDataExchangeDef* to);

}  // namespace transferdesk
