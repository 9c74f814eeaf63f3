#include "common/field_files/coordinate_units.h"

#include "common/field_files/position_projection.h"
#include "common/identifiers.h"
#include "common/spatial_units.h"
#include "common/units.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace common {

CoordinateUnits::CoordinateUnits(ISurveyImportSettings* settings) {
  com::Ref<IHostSpatialReference> reference;
  (void)settings->get_SpatialReference(reference.Out());
  angular_ = static_cast<bool>(reference.As<IHostGeographicCoordinateSystem>());
  if (!angular_ && IsKnownReference(reference)) metres_ = PlanarUnitFactor(reference);
}

double CoordinateUnits::Ratio(double metres) {
  if (angular_) return 1;
  if (!metres_) metres_ = metres;
  return metres / *metres_;
}

HRESULT CoordinateUnits::Attach(IDXDataObjectSet* coordinates) const {
  const auto schema = com::Query<ISchema>(coordinates);
  com::Ref<IUnitbase> unit;
  if (!schema) return E_UNEXPECTED;
  if (!metres_) return S_OK;
  RETURN_IF_FAILED(CreateUnit(u"", false, *metres_, &unit));
  for (const auto& [name, category] :
       {std::pair(u"Easting", UOMCategory_PCSCoordinate), std::pair(u"Northing", UOMCategory_PCSCoordinate),
        std::pair(u"Height", UOMCategory_Height)}) {
    int32_t field = -1;
    com::Ref<IHostIdentifier> kind;
    RETURN_IF_FAILED(schema->FindField(com::String(name).get(), &field));
    RETURN_IF_FAILED(CreateUID(category, &kind));
    RETURN_IF_FAILED(schema->SetUnitbase(field, unit, kind));
  }
  return S_OK;
}

}  // namespace common
