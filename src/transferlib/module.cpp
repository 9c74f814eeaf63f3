// The data-exchange object library, published as idl/transferlib.h. It has no classes:
// registering it only tells which library holds the declarations.
#include "com/module.h"
#include "idl/transferlib.h"

const com::Library com::thisLibrary = {.libid = LIBID_voskSurveyDataExLib,
                                       .name = u"Vosk Benchwise DataExchange Object Library"};
