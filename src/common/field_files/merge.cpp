/*
 * Creates the objects that an import needs between file and survey, and sets them up. AddTypedSet
 * puts an empty set into the container for the converter to fill; MergeContainer later hands the
 * filled container to a merger. Both write to the log when an object can't be created, and pass
 * other failures on as they are.
 */
#include "common/field_files/merge.h"

#include "com/module.h"
#include "common/values/spatial_units.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"

namespace common {

HRESULT AddTypedSet(const CLSID& clsid, std::u16string_view className, ISurvey* survey,
                    IDataObjectContainer* container, const FieldFileLog& log,
                    com::Ref<IDXDataObjectSet>* set) {
  if (const HRESULT made = com::CreateObject(clsid, set); FAILED(made)) {
    return log.Internal(std::u16string(className) + u" could not be co-created.", made);
  }
  const auto reference = ReferenceOf(survey);
  // The set is asked for each interface by itself. One that has neither gets no reference and is
  // added all the same.
  if (const auto points = set->As<IKVPointDataSet>())
    RETURN_IF_FAILED(points->putref_SpatialReference(reference));
  if (const auto coordinates = set->As<ICoordinateDataSet>()) {
    RETURN_IF_FAILED(coordinates->putref_SpatialReference(reference));
  }
  // Added last, so that a set whose reference was refused doesn't get into the container, though
  // the caller's pointer holds it already.
  return container->AddObjectSet(*set);
}

HRESULT MergeContainer(IDataObjectContainer* container, ISurveyImportSettings* converter,
                       const FieldFileLog& log, ISurvey* survey, IOperationCodeHandler* handler,
                       IHostCancelTracker* tracker, VARIANT_BOOL updateExisting) {
  com::Ref<IKVDataExchangeMerger> merger;
  if (const HRESULT made = com::CreateObject(CLSID_KVDataExchangeMerger, &merger); FAILED(made)) {
    return log.Internal(u"KVDataExchangeMerger could not be co-created.", made);
  }
  // The merger needs container, log and settings before MergeData; if one is refused, nothing is
  // merged. The result of MergeData goes back unchanged, S_FALSE included.
  RETURN_IF_FAILED(merger->putref_DataObjectContainer(container));
  RETURN_IF_FAILED(merger->putref_LogFile(log.get()));
  RETURN_IF_FAILED(merger->putref_ImportSettings(converter));
  return merger->MergeData(survey, handler, tracker, updateExisting);
}

}  // namespace common
