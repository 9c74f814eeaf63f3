// The data-exchange object library.
#pragma once

#include "idl/codewright.h"
#include "idl/exchange_merger.h"
#include "idl/fieldlib.h"
#include "idl/jobport.h"
#include "idl/portnames.h"
#include "idl/sdr_converter.h"
#include "idl/tds_converter.h"
#include "idl/textport.h"
#include "idl/transfercore.h"
#include "idl/transferdesk.h"
#include "idl/wordport.h"

// Names the library as a whole; apart from this identifier the header only gathers the
// declarations of the headers it includes.
inline constexpr GUID LIBID_voskSurveyDataExLib = "{E0D8401F-26DC-11D6-926C-00508B48AE82}"_guid;
