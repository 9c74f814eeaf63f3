/*
 * Describes the library and ties the id and ProgID of each class to its implementation. The
 * category cache is entered as a singleton, so those who create it share one set of categories.
 */
#include "com/module.h"

#include "hubkit/category_cache.h"
#include "hubkit/category_manager.h"
#include "hubkit/error_info.h"
#include "hubkit/memory_stream.h"

// The ProgIDs end in a version; the tests also create CatMgr by the name without it.
const com::Library com::thisLibrary = {
    .libid = LIBID_Hubkit,
    .name = u"Vosk Benchwise Hubkit",
    .classes =
        {
            com::Class<hubkit::CategoryManager>(CLSID_CatMgr, u"voskQuarto.Kelvar.CatMgr.1"),
            com::Class<hubkit::MemoryStream>(CLSID_MemStream, u"voskQuarto.Kelvar.MemStream.1"),
            com::Class<hubkit::ErrorInfoCollection>(CLSID_ErrorInfoCollection,
                                                    u"voskQuarto.Kelvar.ErrorInfoCollection.1"),
            com::Class<hubkit::ErrorInfoEx>(CLSID_ErrorInfoEx, u"voskQuarto.Kelvar.ErrorInfoEx.1"),
            com::Singleton<hubkit::CategoryCache>(CLSID_ComponentCategoryCache,
                                                  u"voskQuarto.Kelvar.ComponentCategoryCache.1"),
        },
};
