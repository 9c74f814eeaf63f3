/*
 * Lists the classes that this COM library offers. Each entry ties a C++ type to its class ID and a
 * versioned ProgID, and the templates `ClassExtension` and `PackageModel` are registered once for
 * each constant they are given.
 */
#include "com/module.h"

#include "common/packages/class_extension.h"
#include "common/packages/package_model.h"
#include "idl/fieldpages.h"
#include "markwork/coordinate.h"
#include "markwork/point.h"
#include "markwork/point_model.h"
#include "markwork/survey_extension.h"

// Clients find a class by its class ID or ProgID, so an entry in use must keep both. A new class
// can be created from outside only with an entry of its own here. The model is also put in the
// category of survey models.
const com::Library com::thisLibrary = {
    .libid = "{CBAFF051-F401-11D4-BAC0-106938000000}"_guid,
    .name = u"Vosk Benchwise PointPackage Markwork",
    .classes =
        {
            com::Class<markwork::Point>(CLSID_KVPoint, u"voskQuarto.PointPkg.KVPoint.1"),
            com::Class<markwork::Coordinate>(CLSID_KVCoordinate, u"voskQuarto.PointPkg.KVCoordinate.1"),
            com::Class<common::ClassExtension<markwork::kPointClass>>(CLSID_KVPointClass,
                                                                      u"voskQuarto.PointPkg.KVPointClass.1"),
            com::Class<common::ClassExtension<markwork::kCoordinateClass>>(
                CLSID_KVCoordinateClass, u"voskQuarto.PointPkg.KVCoordinateClass.1"),
            com::Class<common::PackageModel<markwork::kPointModel>>(CLSID_PointModel,
                                                                    u"voskQuarto.PointPkg.PointModel.1")
                .In({CATID_SurveyModels}),
            com::Class<markwork::SurveyExtension>(CLSID_SurveyExtensionPointPkg,
                                                  u"voskQuarto.PointPkg.SurveyExtensionPointPkg.1"),
        },
    .categories = {{CATID_PointPackageSurveyObjects, u"Vosk Benchwise PointPackage Custom Survey Objects"}},
};
