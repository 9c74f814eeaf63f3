// What was imported last, so that the same file can be imported again at one click. Kept for the user in the
// registry, as one value:
//
//   int32   version 2
//   text    file | name of its converter | survey: workspace, dataset and name, a line each
//   how the converter reads it (last_format.h)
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
// From here on its template and its code handler are the current ones of the format.
void TakeImport(IDataExchangeDef* from, IDataExchangeDef* to);

}  // namespace transferdesk
