/*
 * Describes this COM library in one constant: its type library, the classes that clients can
 * create and the component categories for survey converters.
 */
#include "com/module.h"

#include "transfercore/data_object.h"
#include "transfercore/data_object_container.h"
#include "transfercore/data_object_set.h"
#include "transfercore/log_file.h"
#include "transfercore/survey_data_merger.h"

// Each class is tied to its CLSID and its ProgID. Clients hold on to both, so changing one breaks
// those that create the class by it. The designated initializers must stay in the order in which
// com::Library declares its members.
const com::Library com::thisLibrary = {
    .libid = LIBID_Transfercore,
    .name = u"Vosk Benchwise Transfercore",
    .classes =
        {
            com::Class<transfercore::DataObjectContainer>(CLSID_DataObjectContainer,
                                                          u"voskQuarto.Kelvar.DataObjectContainer.1"),
            com::Class<transfercore::DataObjectSet>(CLSID_DXDataObjectSet,
                                                    u"voskQuarto.Kelvar.DXDataObjectSet.1"),
            com::Class<transfercore::DataObject>(CLSID_DXDataObject, u"voskQuarto.Kelvar.DXDataObject.1"),
            com::Class<transfercore::SurveyDataMerger>(CLSID_SurveyDataMerger,
                                                       u"voskQuarto.Kelvar.SurveyDataMerger.1"),
            com::Class<transfercore::LogFile>(CLSID_LogFile, u"voskQuarto.Kelvar.LogFile.1"),
        },
    .categories =
        {
            {CATID_SurveyImportConverters, u"Vosk Benchwise Survey Import Converters", false},
            {CATID_SurveyExportConverters, u"Vosk Benchwise Survey Export Converters", false},
        },
};
