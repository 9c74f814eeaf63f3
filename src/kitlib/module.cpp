// The survey-packages object library, published as idl/kitlib.h. It has no classes:
// registering it only tells which library holds the declarations.
#include "com/module.h"
#include "idl/kitlib.h"

const com::Library com::thisLibrary = {.libid = LIBID_voskSurveyPkgsLib,
                                       .name = u"Vosk Benchwise SurveyPackages Object Library"};
