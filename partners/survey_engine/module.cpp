/*
 * Defines the one table that describes this COM library: its id, its name and the classes clients
 * can create. Each entry ties a C++ type from the included headers to a class id and to a
 * versioned program id, the readable name for the same class. It holds data and no logic. The
 * objects for rejected coordinates and measurements have no entry, because the adjustment method
 * makes them itself and hands them out through its own methods.
 */
#include "com/module.h"

#include "survey_engine/objects/adjustment_method.h"
#include "survey_engine/objects/containers.h"
#include "survey_engine/objects/corrections.h"
#include "survey_engine/objects/instrument_setup.h"
#include "survey_engine/objects/polar_measurement.h"
#include "survey_engine/objects/results.h"
#include "survey_engine/objects/survey_coordinate.h"
#include "survey_engine/objects/transformations.h"
#include "survey_engine/objects/traverse_method.h"

using namespace survey_engine;

// The qualified name defines a variable that must already be declared in namespace com. Class ids
// and program ids are what COM clients hold on to, so those of an existing entry have to stay as
// they are, even if the C++ type behind it gets another name. Type, CLSID and program id of an
// entry belong together: with two CLSIDs exchanged, a client would ask for one class and get the
// other.
const com::Library com::thisLibrary = {
    .libid = "{5D2F0E91-6C54-4B0B-9D7E-3B8C1A64F2E7}"_guid,
    .name = u"Vosk Benchwise survey engine",
    .classes =
        {
            com::Class<PolarMeasurement>(CLSID_PolarMeasurement, u"voskQuarto.Kelvar.PolarMeasurement.1"),
            com::Class<InstrumentSetup>(CLSID_InstrumentSetup, u"voskQuarto.Kelvar.InstrumentSetup.1"),
            com::Class<SurveyCoordinate>(CLSID_SurveyCoordinate, u"voskQuarto.Kelvar.SurveyCoordinate.1"),
            com::Class<PolarMeasurementResults>(CLSID_PolarMeasurementResults,
                                                u"voskQuarto.Kelvar.PolarMeasurementResults.1"),
            com::Class<SurveyCoordinateResults>(CLSID_SurveyCoordinateResults,
                                                u"voskQuarto.Kelvar.SurveyCoordinateResults.1"),
            com::Class<PointSetup>(CLSID_PointSetup, u"voskQuarto.Kelvar.PointSetup.1"),
            com::Class<PointSetupContainer>(CLSID_PointSetupContainer,
                                            u"voskQuarto.Kelvar.PointSetupContainer.1"),
            com::Class<MeasurementContainer>(CLSID_MeasurementContainer,
                                             u"voskQuarto.Kelvar.MeasurementContainer.1"),
            com::Class<CorrectionContainer>(CLSID_CorrectionContainer,
                                            u"voskQuarto.Kelvar.CorrectionContainer.1"),
            com::Class<SeaLevelCorrection>(CLSID_SeaLevelCorrection,
                                           u"voskQuarto.Kelvar.SeaLevelCorrection.1"),
            com::Class<SimpleTransformation2D>(CLSID_SimpleTransformation2D,
                                               u"voskQuarto.Kelvar.SimpleTransformation2D.1"),
            com::Class<CoordinateTransformation>(CLSID_CoordinateTransformation,
                                                 u"voskQuarto.Kelvar.CoordinateTransformation.1"),
            com::Class<TacheometryMethod>(CLSID_TacheometryMethod, u"voskQuarto.Kelvar.TacheometryMethod.1"),
            com::Class<FreeStationMethod>(CLSID_FreeStationMethod, u"voskQuarto.Kelvar.FreeStationMethod.1"),
            com::Class<ResectionMethod>(CLSID_ResectionMethod, u"voskQuarto.Kelvar.ResectionMethod.1"),
            com::Class<TraverseMethod>(CLSID_TraverseMethod, u"voskQuarto.Kelvar.TraverseMethod.1"),
            com::Class<AdjustmentMethod>(CLSID_AdjustmentMethod, u"voskQuarto.Kelvar.AdjustmentMethod.1"),
        },
};
