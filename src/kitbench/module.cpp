/*
 * Describes this library to the COM support code: which classes can be created, under which class
 * ID and program ID, and in which component categories they are found. It holds one constant table
 * and no logic of its own.
 */
#include "com/module.h"

#include "idl/fieldpages.h"
#include "kitbench/corrections_page.h"
#include "kitbench/feature_emulator.h"
#include "kitbench/object_set.h"
#include "kitbench/sea_level_correction.h"
#include "kitbench/sea_level_page.h"
#include "kitbench/survey_corrections.h"
#include "kitbench/unit_manager.h"

// The class IDs must match those used elsewhere. `GetClassID` of the corrections returns the same
// constants for storage, and `SeaLevelCorrection::Edit` opens its page by
// CLSID_SeaLevelCorrectionPP, so an entry that is dropped or renumbered breaks these paths.
// CATID_CustomCorrections is also listed under `.categories`, CATID_SurveyPropertyPages is only
// used.
const com::Library com::thisLibrary = {
    .libid = "{D039B0E7-60DB-11D5-922F-00508B48AE82}"_guid,
    .name = u"Vosk Benchwise Kitbench",
    .classes =
        {
            com::Class<kitbench::FeatureEmulator>(CLSID_FeatureEmulator,
                                                  u"voskQuarto.Kitbench.FeatureEmulator.1"),
            com::Class<kitbench::UnitManager>(CLSID_UnitManager, u"voskQuarto.Kitbench.UnitManager.1"),
            com::Class<kitbench::ObjectSet>(CLSID_SurveyObjectSet, u"voskQuarto.Kitbench.SurveyObjectSet.1"),
            com::Class<kitbench::SurveyCorrections>(CLSID_SurveyExtensionMeasCorr,
                                                    u"voskQuarto.Kitbench.SurveyExtensionMeasCorr.1"),
            com::Class<kitbench::CorrectionsPage>(CLSID_SurveyExtensionMeasCorrPP,
                                                  u"voskQuarto.Kitbench.SurveyExtensionMeasCorrPP.1")
                .In({CATID_SurveyPropertyPages})
                .Bare(),
            com::Class<kitbench::SeaLevelCorrection>(CLSID_SeaLevelCorrectionBW,
                                                     u"voskQuarto.Kitbench.SeaLevelCorrectionBW.1")
                .In({CATID_CustomCorrections}),
            com::Class<kitbench::SeaLevelPage>(CLSID_SeaLevelCorrectionPP,
                                               u"voskQuarto.Kitbench.SeaLevelCorrectionPP.1")
                .Bare(),
        },
    .categories = {{CATID_CustomCorrections, u"Vosk Benchwise Custom Corrections", false}},
};
