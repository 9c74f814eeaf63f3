// The main object library, published as idl/fieldlib.h. It has no classes:
// registering it only tells which library holds the declarations.
#include "com/module.h"
#include "idl/fieldlib.h"

const com::Library com::thisLibrary = {.libid = LIBID_voskSurveyExtLib,
                                       .name = u"Vosk Benchwise Object Library"};
