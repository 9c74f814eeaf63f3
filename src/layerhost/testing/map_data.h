// A survey dataset as a layer shows it: surveys A and B with three points each, in metres.
#pragma once

#include "common/packages/testing/package_dataset.h"
#include "idl/host_names.h"
#include "idl/layerhost.h"
#include "map/testing/canvas.h"

namespace layerhost::testing {

using namespace package_testing;

// The base brings the workspace and the dataset; this adds points at x 20, 100 and 180, A's at y
// 20 and B's at y 60. Tests count pixels at these places, so moving a point means changing them
// too.
struct MapData : PackageDataset {
  MapData() {
    a = AddSurvey(u"A", 0);
    b = AddSurvey(u"B", 40);
  }
  Ref<ISurvey> AddSurvey(const char16_t* name, double y) {
    // Sets the base's current survey, which NewPoint then fills. With "C" and 70 this makes C1 to
    // C3 at y 90.
    survey = NewSurvey(name);
    for (const auto& [label, x] : {std::pair(u"1", 20), std::pair(u"2", 100), std::pair(u"3", 180)})
      NewPoint((std::u16string(name) + label).c_str(), x, y + 20);
    return survey;
  }
  Ref<ISurveyDataset> NewDataset(const char16_t* name, int32_t reference) {
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    // Wide enough for projected coordinates such as 500000, 5300000.
    extent->PutCoords(0, 0, 1e7, 1e7);
    return NewDataset(name, ProjectedReference(reference), extent);
  }
  Ref<ISurveyDataset> NewDataset(const char16_t* name, const Ref<IHostSpatialReference>& reference,
                                 const Ref<IHostEnvelope>& extent) {
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    Ref<ISurveyDataset> made;
    common::CreateUID(CLSID_SurveyDatasetExtension, &clsid);
    workspace.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out());
    EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(
                  String(name).get(), reference, extent, nullptr, nullptr, made.Out()),
              S_OK);
    return made;
  }
  // Goes through the factory, as the host would, and takes the first layer it offers. The layer
  // isn't put on a map.
  Ref<IHostLayer> NewLayer(IHostDataset* shown) {
    Ref<IHostName> name;
    Ref<IHostEnumLayer> layers;
    Ref<IHostLayer> layer;
    EXPECT_EQ(shown->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(New<IHostLayerFactory>(CLSID_SurveyLayerFactory)->Create(name, layers.Out()), S_OK);
    EXPECT_EQ(layers->Next(layer.Out()), S_OK);
    return layer;
  }

  Ref<ISurvey> a, b;
};

}  // namespace layerhost::testing
