// The core of data exchange: formats, converters, data objects, log file.
#pragma once

#include "idl/types.h"

enum voskTransfercoreType : int32_t {
  voskSurveyDataImport = 1,
  voskSurveyDataExport = 2,
};

enum voskSurveyLogFileMessageType : int32_t {
  voskSurveyLFMInformation = 0,
  voskSurveyLFMWarning = 1,
  voskSurveyLFMError = 2,
  voskSurveyLFMInternalError = 3,
};

enum voskSurveyDataObjectType : int32_t {
  voskSurveyUnknownObject = 0,
  voskSurveyPointObject = 1,
  voskSurveyCoordinateObject = 2,
  voskSurveyMeasurementObject = 3,
  voskSurveyCompositeMeasurementObject = 4,
  voskSurveyComputationObject = 5,
  voskSurveyOperationCodeObject = 6,
  voskSurveyFeatureObject = 7,
};

enum voskSurveySortType : int32_t {
  voskSurveyAscending = 0,
  voskSurveyDescending = 1,
};

enum voskSurveyFormatTemplateUsageType : int32_t {
  voskSurveyImportTemplate = 0,
  voskSurveyExportTemplate = 1,
  voskSurveyImportAndExportTemplate = 2,
};

enum voskSurveyObjectBuildPhase : int32_t {
  voskSurveyBPSurveyObjects = 0,
  voskSurveyBPSurveyObjectsGeometry = 1,
  voskSurveyBPSurveyFeatures = 2,
};

enum voskSurveyExportDataType : int32_t {
  voskSurveyExportNoData = 0,
  voskSurveyExportPointData = 1,
  voskSurveyExportMeasurementData = 2,
  voskSurveyExportComputationData = 4,
};
