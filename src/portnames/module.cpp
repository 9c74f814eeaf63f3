/*
 * Registers the names under which survey converters appear in lists. Each NameSpec ties the class
 * of a converter to its strings, and ConverterName, instantiated with a marker interface and one
 * spec, becomes a COM class of its own in the library table. The table also puts it into the
 * import and export categories, by which lists find it. The converter itself is created only when
 * somebody asks the name for it.
 */
#include "com/module.h"

#include "idl/jobport.h"
#include "idl/portnames.h"
#include "idl/sdr_converter.h"
#include "idl/tds_converter.h"
#include "idl/textport.h"
#include "idl/wordport.h"
#include "portnames/converter_name.h"
#include "portnames/resource_ids.h"

namespace portnames {

// The five numbers are plain ints in the order of NameSpec: name and description of the converter,
// then name, description and file filter of the format. Swapped ones would still compile. The
// specs need static storage, since ConverterName takes them by reference as template arguments.
constexpr NameSpec kAscii = {
    CLSID_AsciiConverter, IDS_ASCII_CONVERTER,          IDS_ASCII_CONVERTER_DESCRIPTION,
    IDS_ASCII_FORMAT,     IDS_ASCII_FORMAT_DESCRIPTION, IDS_ASCII_FILES};
// Served below by the class JobportName, as kJex is by WordportName.
constexpr NameSpec kGeodimeter = {CLSID_GeodimeterFormatConverter,      IDS_GEODIMETER_CONVERTER,
                                  IDS_GEODIMETER_CONVERTER_DESCRIPTION, IDS_GEODIMETER_FORMAT,
                                  IDS_GEODIMETER_FORMAT_DESCRIPTION,    IDS_GEODIMETER_FILES};
constexpr NameSpec kJex = {CLSID_JEXFormatConverter,      IDS_JEX_CONVERTER,
                           IDS_JEX_CONVERTER_DESCRIPTION, IDS_JEX_FORMAT,
                           IDS_JEX_FORMAT_DESCRIPTION,    IDS_JEX_FILES};
// Converters that others may install.
constexpr NameSpec kSdr = {CLSID_SDRFormatConverter,      IDS_SDR_CONVERTER,
                           IDS_SDR_CONVERTER_DESCRIPTION, IDS_SDR_FORMAT,
                           IDS_SDR_FORMAT_DESCRIPTION,    IDS_SDR_FILES};
constexpr NameSpec kTdsCoord = {
    CLSID_TDSCoordConverter, IDS_TDS_COORD_CONVERTER,          IDS_TDS_COORD_CONVERTER_DESCRIPTION,
    IDS_TDS_COORD_FORMAT,    IDS_TDS_COORD_FORMAT_DESCRIPTION, IDS_TDS_COORD_FILES};
constexpr NameSpec kTdsRaw = {
    CLSID_TDSRawConverter, IDS_TDS_RAW_CONVERTER,          IDS_TDS_RAW_CONVERTER_DESCRIPTION,
    IDS_TDS_RAW_FORMAT,    IDS_TDS_RAW_FORMAT_DESCRIPTION, IDS_TDS_RAW_FILES};

}  // namespace portnames

using namespace portnames;

// The CLSIDs registered here are those of the names, not of the converters in the specs. Raw TDS
// data stands in the import category only, so lists of export converters leave it out.
const com::Library com::thisLibrary = {
    .libid = LIBID_Portnames,
    .name = u"Vosk Benchwise Converters",
    .classes =
        {
            com::Class<ConverterName<IAsciiConverterName, kAscii>>(
                CLSID_AsciiConverterName, u"voskQuarto.Portnames.AsciiConverterName.1")
                .In({CATID_SurveyImportConverters, CATID_SurveyExportConverters})
                .ProgrammableKey(),
            com::Class<ConverterName<IJobportName, kGeodimeter>>(CLSID_JobportName,
                                                                 u"voskQuarto.Portnames.JobportName.1")
                .In({CATID_SurveyImportConverters, CATID_SurveyExportConverters})
                .ProgrammableKey(),
            com::Class<ConverterName<IWordportName, kJex>>(CLSID_WordportName,
                                                           u"voskQuarto.Portnames.WordportName.1")
                .In({CATID_SurveyImportConverters, CATID_SurveyExportConverters}),
            com::Class<ConverterName<ISDRConverterName, kSdr>>(CLSID_SDRConverterName,
                                                               u"voskQuarto.Portnames.SDRConverterName.1")
                .In({CATID_SurveyImportConverters, CATID_SurveyExportConverters})
                .ProgrammableKey(),
            com::Class<ConverterName<ITDSCoordConverterName, kTdsCoord>>(
                CLSID_TDSCoordConverterName, u"voskQuarto.Portnames.TDSCoordConverterName.1")
                .In({CATID_SurveyImportConverters, CATID_SurveyExportConverters}),
            com::Class<ConverterName<ITDSRawConverterName, kTdsRaw>>(
                CLSID_TDSRawConverterName, u"voskQuarto.Portnames.TDSRawConverterName.1")
                .In({CATID_SurveyImportConverters}),
        },
};
