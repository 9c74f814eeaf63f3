/*
 * Defines the one table that ties the COM classes of this library to the C++ classes that
 * implement them. It holds no logic of its own: the includes bring in the implementing classes,
 * and the table pairs each of them with a class ID and a ProgID. A new class therefore needs both
 * its header here and an entry below.
 */
#include "com/module.h"

#include "fieldpages/catalog_filter.h"
#include "fieldpages/conditions/where_clause_page.h"
#include "fieldpages/definitions/survey_class_def.h"
#include "fieldpages/definitions/survey_dataset_def.h"
#include "fieldpages/definitions/survey_def.h"
#include "fieldpages/devices/devices_page.h"
#include "fieldpages/general/general_pages.h"
#include "fieldpages/links/class_dataset_page.h"
#include "fieldpages/links/dataset_classes_page.h"
#include "fieldpages/manager/locking_page.h"
#include "fieldpages/manager/survey_manager.h"
#include "fieldpages/packages/packages_page.h"
#include "fieldpages/places/dataset_reference_page.h"
#include "fieldpages/places/survey_reference_page.h"
#include "fieldpages/storage_page.h"
#include "idl/fieldpages.h"

using namespace fieldpages;

// The qualified name means that com/module.h has to declare this object; this is its definition.
// The members must stay in the order of their declaration, as designated initializers require.
// Class IDs and ProgIDs are how COM clients find a class, so changing one breaks the callers that
// use it, while the C++ class behind it can be renamed freely. A ProgID can't be worked out from
// the other names: PackagesPage goes with CLSID_SurveyDatasetModelsPP and a ProgID ending in
// SurveyDatasetMPP1.1, and the last entry doesn't begin with Fieldpages at all.
const com::Library com::thisLibrary = {
    .libid = "{A28D50B1-4485-11D4-BA17-8C0219000000}"_guid,
    .name = u"Vosk Benchwise Fieldpages",
    .classes =
        {
            com::Class<SurveyDatasetDef>(CLSID_SurveyDatasetDef, u"Fieldpages.SurveyDatasetDef.1"),
            com::Class<SurveyClassDef>(CLSID_SurveyClassDef, u"Fieldpages.SurveyClassDef.1"),
            com::Class<SurveyDef>(CLSID_SurveyDef, u"Fieldpages.SurveyDef.1"),
            com::Class<SurveyFolderDef>(CLSID_SurveyFolderDef, u"Fieldpages.SurveyFolderDef.1"),
            com::Class<SurveyModelSet>(CLSID_SurveyModelSet, u"Fieldpages.SurveyModelSet.1"),
            com::Class<DatasetGeneralPage>(CLSID_SurveyDatasetGeneralPP,
                                           u"Fieldpages.SurveyDatasetGeneralPP.1"),
            com::Class<PackagesPage>(CLSID_SurveyDatasetModelsPP, u"Fieldpages.SurveyDatasetMPP1.1"),
            com::Class<SurveyGeneralPage>(CLSID_SurveyGeneralPP, u"Fieldpages.SurveyGeneralPP.1"),
            com::Class<FolderGeneralPage>(CLSID_SurveyFolderGeneralPP, u"Fieldpages.SurveyFolderGeneralPP.1"),
            com::Class<ClassGeneralPage>(CLSID_SurveyClassGeneralPP, u"Fieldpages.SurveyClassGeneralPP.1"),
            com::Class<DatasetReferencePage>(CLSID_SurveyDatasetSRPP, u"Fieldpages.SurveyDatasetSRPP.1"),
            com::Class<SurveyReferencePage>(CLSID_SurveySRPP, u"Fieldpages.SurveySRPP.1"),
            com::Class<DatasetClassesPage>(CLSID_SurveyDatasetFCLinkPP,
                                           u"Fieldpages.SurveyDatasetFCLinkPP.1"),
            com::Class<ClassDatasetPage>(CLSID_FeatureClassSDSLinkPP, u"Fieldpages.FeatureClassSDSLinkPP.1"),
            com::Class<LockingPage>(CLSID_SurveyLockingPP, u"Fieldpages.SurveyLockingPP.1"),
            com::Class<SurveyManager>(CLSID_SurveyManagerDlg, u"Fieldpages.SurveyManagerDlg.1"),
            com::Class<StoragePage>(CLSID_StorageParmPP, u"Fieldpages.StorageParmPP.1"),
            com::Class<DevicesPage>(CLSID_SurveyDatasetSetupDevicePP,
                                    u"Fieldpages.SurveyDatasetSetupDevicePP.1"),
            com::Class<WhereClausePage>(CLSID_SchemaWhereClausePP, u"Fieldpages.SchemaWhereClausePP.1"),
            com::Class<SurveyDatasetFilter>(CLSID_GxFilterSurveyDatasets,
                                            u"voskQuarto.Kelvar.GxFilterSurveyDatasets.1"),
        },
};
