// What the steps of one merge share.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "com/variant.h"
#include "common/field_files/converter_settings.h"
#include "idl/fieldstore.h"
#include "idl/host_display.h"
#include "idl/markwork.h"

namespace exchange {

struct MergeCounts {
  std::size_t newPoints = 0, existingPoints = 0, coordinates = 0, setups = 0, measurements = 0, features = 0;
  std::size_t existingSetups = 0, existingMeasurements = 0, existingFeatures = 0;  // passed over
  bool operator==(const MergeCounts&) const = default;
};

struct MergeRun {
  com::Borrowed<IDataObjectContainer> container;
  com::Borrowed<ISurveyImportSettings> settings;
  com::Borrowed<ISurvey> survey;
  com::Ref<ISurveyDataset> dataset;
  common::FieldFileLog log;
  com::Borrowed<IHostCancelTracker> tracker;
  bool update = false;
  bool partly = false;  // something isn't in the survey as it was in the file; the log tells what
  MergeCounts counts;

  HRESULT GoOn() const;
  void Show(std::u16string_view message) const;        // a new step
  void Show(std::size_t done, std::size_t all) const;  // of the step
  void Warn(std::u16string_view message) {
    log.Warning(message);
    partly = true;
  }
  void Refuse(std::u16string_view message) {
    log.Error(message);
    partly = true;
  }
};

// A tracker that can be cancelled but shows nothing: for parts of a step that have a progress of their own.
com::Ref<IHostCancelTracker> WithoutProgress(IHostCancelTracker* tracker);

// The objects of all sets of this type that answer `Face`, in the order of the container.
template <class Face, class Handle>
HRESULT ForEachObject(IDataObjectContainer* container, voskSurveyDataObjectType type, Handle handle) {
  com::Ref<IEnumDXDataObjectSet> sets;
  RETURN_IF_FAILED(container->get_ObjectSetsByType(type, sets.Out()));
  for (com::Ref<IDXDataObjectSet> set; sets->Next(set.Out()) == S_OK && set;) {
    int32_t count = 0;
    if (!set.As<Face>()) continue;
    RETURN_IF_FAILED(set->get_Count(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IDXDataObject> object;
      RETURN_IF_FAILED(set->get_Object(i, object.Out()));
      RETURN_IF_FAILED(handle(set, object));
    }
  }
  return S_OK;
}

// The objects that this one belongs to, in the order in which they were added.
template <class Handle>
HRESULT ForEachParent(IDXDataObject* object, Handle handle) {
  int32_t count = 0;
  RETURN_IF_FAILED(object->get_NumberOfParentObjects(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IDXDataObject> parent;
    int32_t role = 0;
    RETURN_IF_FAILED(object->GetParentObjectByIndex(i, parent.Out(), &role));
    handle(parent, role);
  }
  return S_OK;
}

// Names for a message, each once: "A", "B". The first ones stand for many.
std::u16string ListNames(const std::vector<std::u16string>& names, std::size_t most = 5);

std::u16string NameOf(IDXDataObject* point);
template <class I>
std::u16string StoredName(const com::Ref<I>& stored) {
  com::String name;
  if (stored) stored->get_Name(name.Out());
  return name.str();
}

bool IsUsed(ISurveyObject* object, voskSurveyObjectType by);
bool HasPlace(IKVPoint* point);
// Nothing: one of them has no position.
std::optional<double> MetresBetween(ISurveyCoordinate* a, ISurveyCoordinate* b);
// Farther than when one point is measured again.
inline constexpr double kApart = 1;

// Dates of data objects are plain numbers. VT_NULL: there is none.
com::Variant ReadDate(IDXDataObject* object, int32_t field);

}  // namespace exchange
