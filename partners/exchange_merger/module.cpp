/*
 * Lists the COM classes that this library offers, so that clients can create them by class ID or
 * by name. Besides the merger these are the sets of data objects and the data objects themselves,
 * for points, coordinates, measurements, setups, operation codes and features. A client creates
 * the merger, gives it a container and starts the merge there.
 */
#include "com/module.h"

#include "exchange_merger/merger.h"
#include "exchange_merger/sets/typed_objects.h"
#include "exchange_merger/sets/typed_set.h"

// Each entry ties a C++ class to its class ID and its versioned name. Clients find the classes by
// these, so changing one breaks those that use it, while the C++ class behind it can be renamed
// freely. A new kind of data needs two entries, one for its set and one for its objects.
const com::Library com::thisLibrary = {
    .libid = "{0C8B5D6A-1A52-4C0E-9B0E-3F4F6B1A7D25}"_guid,
    .name = u"Vosk Benchwise Exchange Merger",
    .classes =
        {
            com::Class<exchange::Merger>(CLSID_KVDataExchangeMerger,
                                         u"voskQuarto.Kelvar.KVDataExchangeMerger.1"),
            com::Class<exchange::PointSet>(CLSID_KVPointDataSet, u"voskQuarto.Kelvar.KVPointDataSet.1"),
            com::Class<exchange::CoordinateSet>(CLSID_KVCoordinateDataSet,
                                                u"voskQuarto.Kelvar.KVCoordinateDataSet.1"),
            com::Class<exchange::MeasurementSet>(CLSID_KVTacmoMeasurementDataSet,
                                                 u"voskQuarto.Kelvar.KVTacmoMeasurementDataSet.1"),
            com::Class<exchange::SetupSet>(CLSID_KVTacmoSetupDataSet,
                                           u"voskQuarto.Kelvar.KVTacmoSetupDataSet.1"),
            com::Class<exchange::CodeSet>(CLSID_OperationCodeDataSet,
                                          u"voskQuarto.Kelvar.OperationCodeDataSet.1"),
            com::Class<exchange::FeatureSet>(CLSID_SurveyFeatureDataSet,
                                             u"voskQuarto.Kelvar.SurveyFeatureDataSet.1"),
            com::Class<exchange::PointData>(CLSID_KVPointData, u"voskQuarto.Kelvar.KVPointData.1"),
            com::Class<exchange::CoordinateData>(CLSID_KVCoordinateData,
                                                 u"voskQuarto.Kelvar.KVCoordinateData.1"),
            com::Class<exchange::MeasurementData>(CLSID_KVTacmoMeasurementData,
                                                  u"voskQuarto.Kelvar.KVTacmoMeasurementData.1"),
            com::Class<exchange::SetupData>(CLSID_KVTacmoSetupData, u"voskQuarto.Kelvar.KVTacmoSetupData.1"),
            com::Class<exchange::CodeData>(CLSID_OperationCodeData, u"voskQuarto.Kelvar.OperationCodeData.1"),
            com::Class<exchange::FeatureData>(CLSID_SurveyFeatureData,
                                              u"voskQuarto.Kelvar.SurveyFeatureData.1"),
        },
};
