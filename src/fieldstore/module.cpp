// The survey database: registers itself as an extension of the host's workspaces.
#include "com/module.h"
#include "fieldstore/classes/fieldstore_environment.h"
#include "fieldstore/dataset/survey_dataset_extension.h"
#include "fieldstore/names/survey_class_name.h"
#include "fieldstore/names/survey_dataset_name.h"
#include "fieldstore/names/survey_names.h"
#include "fieldstore/objects/computation.h"
#include "fieldstore/objects/coordinate.h"
#include "fieldstore/objects/measurements.h"
#include "fieldstore/objects/row_ex.h"
#include "fieldstore/objects/survey_point.h"
#include "fieldstore/queries/filters.h"
#include "fieldstore/queries/settings.h"
#include "fieldstore/relations/rel_set.h"
#include "fieldstore/relations/role_domain.h"

using namespace fieldstore;

// Defines the one table that tells the com layer which classes the library offers, each with its
// CLSID and ProgID. Clients hold on to both, so an entry can't change them without breaking those
// clients. Some ProgIDs differ from the class name: RelSet goes by PartDefinitionSet,
// SurveyObjectFilter by ObjectFilter and SurveyDatasetExtension by FieldstoreExtension. The
// environment is entered as a singleton, and the dataset extension also joins a component
// category. The four name classes are those that name_lists.cpp creates by CLSID, while
// ListEnumerator needs no entry because com::Create makes it from its type.
const com::Library com::thisLibrary = {
    .libid = "{C3904595-AE1E-11D3-BBA7-204C4F4F5020}"_guid,
    .name = u"Vosk Benchwise Fieldstore",
    .classes =
        {
            com::Class<SurveyPoint>(CLSID_SurveyPoint, u"Fieldstore.SurveyPoint.1"),
            com::Class<Coordinate>(CLSID_Coordinate, u"Fieldstore.Coordinate.1"),
            com::Class<SimpleMeasurement>(CLSID_SimpleMeasurement, u"Fieldstore.SimpleMeasurement.1"),
            com::Class<CompositeMeasurement>(CLSID_CompositeMeasurement,
                                             u"Fieldstore.CompositeMeasurement.1"),
            com::Class<Computation>(CLSID_Computation, u"Fieldstore.Computation.1"),
            com::Class<RelSet>(CLSID_RelSet, u"Fieldstore.PartDefinitionSet.1"),
            com::Class<FeatureEx>(CLSID_FeatureEx, u"Fieldstore.FeatureEx.1"),
            com::Class<RowEx>(CLSID_RowEx, u"Fieldstore.RowEx.1"),
            com::Class<SurveyDatasetName>(CLSID_SurveyDatasetName, u"Fieldstore.SurveyDatasetName.1"),
            com::Class<SurveyClassName>(CLSID_SurveyClassName, u"Fieldstore.SurveyClassName.1"),
            com::Class<SurveyFolderName>(CLSID_SurveyFolderName, u"Fieldstore.SurveyFolderName.1"),
            com::Class<SurveyName>(CLSID_SurveyName, u"Fieldstore.SurveyName.1"),
            com::Class<SurveyObjectFilter>(CLSID_SurveyObjectFilter, u"Fieldstore.ObjectFilter.1"),
            com::Class<GraphicsObjectFilter>(CLSID_GraphicsObjectFilter,
                                             u"Fieldstore.GraphicsObjectFilter.1"),
            com::Class<SurveyObjectJoinFilter>(CLSID_SurveyObjectJoinFilter,
                                               u"Fieldstore.SurveyObjectJoinFilter.1"),
            com::Class<RoleDomainEdit>(CLSID_RoleDomainEdit, u"Fieldstore.RoleDomainEdit.1"),
            com::Singleton<FieldstoreEnvironment>(CLSID_FieldstoreEnvironment,
                                                  u"Fieldstore.FieldstoreEnvironment.1"),
            com::Class<SurveyDatasetExtension>(CLSID_SurveyDatasetExtension,
                                               u"Fieldstore.FieldstoreExtension.1")
                .In({CATID_HostWorkspaceExtensions}),
        },
    .onRegister = RegisterSettings,
};
