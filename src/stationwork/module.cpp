/*
 * Defines the table of COM classes that this library offers, with the library's own identity. Each
 * entry ties a C++ class to the CLSID and the ProgID under which clients ask for it. For setups,
 * measurements and the five computations there are two entries each, one for the class extension
 * and one for the object itself. The rest are the package model, the container for setups, three
 * computation strategies, the survey extension and its settings page. A class that clients should
 * create by CLSID needs an entry here besides its code.
 */
#include "com/module.h"

#include "com/categories.h"
#include "common/packages/package_model.h"
#include "idl/fieldpages.h"
#include "stationwork/class_extensions.h"
#include "stationwork/computations/adjustment.h"
#include "stationwork/computations/single_setup.h"
#include "stationwork/computations/traverse.h"
#include "stationwork/measurement.h"
#include "stationwork/settings_page.h"
#include "stationwork/setup.h"
#include "stationwork/survey_extension.h"

using namespace stationwork;

// Designated initializers have to follow the order in which com::Library declares its members, so
// libid, name, classes and categories cannot trade places. Clients keep CLSIDs and ProgIDs, so the
// C++ class behind an entry may change, but a changed identifier leaves existing callers without
// the class. Where one template serves several entries, its constant must match the CLSID beside
// it: ComputationClass<kTraverseClass> goes with CLSID_TraverseClass, while Traverse goes with
// CLSID_Traverse. Only the model and the settings page are put into a category by In, and only the
// page is also Bare and Programmable.
const com::Library com::thisLibrary = {
    .libid = "{89D35017-20E1-11D4-93EB-009027BE2299}"_guid,
    .name = u"Vosk Benchwise TacmoPackage Stationwork",
    .classes =
        {
            com::Class<common::ClassExtension<kSetupClass>>(CLSID_TacmoSetupClass,
                                                            u"voskQuarto.TacmoPkg.TacmoSetupClass.1"),
            com::Class<Setup>(CLSID_TacmoSetup, u"voskQuarto.TacmoPkg.TacmoSetup.1"),
            com::Class<MeasurementClass>(CLSID_TacmoMeasurementClass,
                                         u"voskQuarto.TacmoPkg.TacmoMeasurementClass.1"),
            com::Class<Measurement>(CLSID_TacmoMeasurement, u"voskQuarto.TacmoPkg.TacmoMeasurement.1"),
            com::Class<ComputationClass<kTacheometryClass>>(CLSID_TacheometryClass,
                                                            u"voskQuarto.TacmoPkg.TacheometryClass.1"),
            com::Class<Tacheometry>(CLSID_Tacheometry, u"voskQuarto.TacmoPkg.Tacheometry.1"),
            com::Class<ComputationClass<kResectionClass>>(CLSID_ResectionClass,
                                                          u"voskQuarto.TacmoPkg.ResectionClass.1"),
            com::Class<Resection>(CLSID_Resection, u"voskQuarto.TacmoPkg.Resection.1"),
            com::Class<ComputationClass<kFreeStationClass>>(CLSID_FreeStationClass,
                                                            u"voskQuarto.TacmoPkg.FreeStationClass.1"),
            com::Class<FreeStation>(CLSID_FreeStation, u"voskQuarto.TacmoPkg.FreeStation.1"),
            com::Class<ComputationClass<kTraverseClass>>(CLSID_TraverseClass,
                                                         u"voskQuarto.TacmoPkg.TraverseClass.1"),
            com::Class<Traverse>(CLSID_Traverse, u"voskQuarto.TacmoPkg.Traverse.1"),
            com::Class<ComputationClass<kAdjustmentClass>>(CLSID_AdjustmentClass,
                                                           u"voskQuarto.TacmoPkg.AdjustmentClass.1"),
            com::Class<Adjustment>(CLSID_Adjustment, u"voskQuarto.TacmoPkg.Adjustment.1"),
            com::Class<common::PackageModel<kStationModel>>(CLSID_TacmoModel,
                                                            u"voskQuarto.TacmoPkg.TacmoModel.1")
                .In({CATID_SurveyModels}),
            com::Class<SetupContainer>(CLSID_MultiSetupContainer,
                                       u"voskQuarto.TacmoPkg.MultiSetupContainer.1"),
            com::Class<SingleSetupStrategy>(CLSID_SingleSetupTacmoComputationStrategy,
                                            u"voskQuarto.TacmoPkg.SingleSetupTacmoComputationStrategy.1"),
            com::Class<TraverseStrategy>(CLSID_TraverseTacmoComputationStrategy,
                                         u"voskQuarto.TacmoPkg.TraverseTacmoComputationStrategy.1"),
            com::Class<AdjustmentStrategy>(CLSID_AdjustmentTacmoComputationStrategy,
                                           u"voskQuarto.TacmoPkg.AdjustmentTacmoComputationStrategy.1"),
            com::Class<SurveyExtension>(CLSID_SurveyExtensionTacmoPkg,
                                        u"voskQuarto.TacmoPkg.SurveyExtensionTacmoPkg.1"),
            com::Class<SettingsPage>(CLSID_SurveyExtensionTacmoPkgPP,
                                     u"voskQuarto.TacmoPkg.SurveyExtensionTacmoPkgPP.1")
                .Bare()
                .In({CATID_SurveyPropertyPages})
                .Programmable(),
        },
    .categories = {{CATID_TacmoPackageSurveyObjects, u"Vosk Benchwise TacmoPackage Custom Survey Objects"}},
};
