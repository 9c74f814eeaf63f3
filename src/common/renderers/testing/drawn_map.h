// What a renderer draws, and what it finds where it has drawn.
#pragma once

#include <cstdlib>

#include "common/packages/testing/package_dataset.h"
#include "idl/host_labels.h"
#include "idl/layerhost.h"
#include "idl/survey_renderer.h"
#include "map/testing/canvas.h"

namespace package_testing {

// All classes, as a layer does. With a name and a folder in BENCHWISE_PICTURES, people can look at it.
inline void DrawMap(map::testing::Sheet* sheet, ISurveyRenderer* renderer, const char* picture = nullptr) {
  int32_t count = 0;
  sheet->Clear();
  EXPECT_EQ(renderer->get_ClassCount(&count), S_OK);
  EXPECT_EQ(sheet->display->StartDrawing(sheet->DC(), 0), S_OK);
  for (int32_t i = 0; i < count; ++i)
    EXPECT_EQ(renderer->Draw(i, hostDrawGeography, sheet->display, nullptr), S_OK);
  EXPECT_EQ(sheet->display->FinishDrawing(), S_OK);
  const char* folder = std::getenv("BENCHWISE_PICTURES");
  if (folder && picture) sheet->Save(folder + std::string("/") + picture + ".png");
}

// Labels are nearly black, unlike the symbols of renderers.
inline bool HasText(const map::testing::Sheet& sheet) {
  const auto ink = sheet.Ink();
  for (int32_t y = ink.top; y < ink.bottom; ++y) {
    for (int32_t x = ink.left; x < ink.right; ++x) {
      if ((sheet.At(x, y) & 0xC0C0C0) == 0) return true;
    }
  }
  return false;
}

// As a click or a box on the map searches.
inline Ref<IGraphicsObjectFilter> Inside(IHostSpatialReference* reference, double x0, double y0, double x1,
                                         double y1) {
  const auto filter = New<IGraphicsObjectFilter>(CLSID_GraphicsObjectFilter);
  const auto area = New<IHostEnvelope>(CLSID_HostEnvelope);
  area->PutCoords(x0, y0, x1, y1);
  area->put_SpatialReference(reference);
  filter->put_SpatialRel(hostRelationIntersects);
  filter->putref_OutputSpatialReference(reference);
  filter->putref_Geometry(area);
  return filter;
}

// Switches labels on; their class can be changed afterwards.
inline Ref<IHostLabelClass> Label(ISurveyTextRendererProperties* texts, const char16_t* expression) {
  const auto labels = New<IHostLabelClass>(CLSID_LabelEngineSurveyLayerProps);
  const auto classes = New<IHostAnnotationPropsCollection>(CLSID_HostAnnotationPropsCollection);
  labels.As<IHostLabelLayerProperties>()->put_Expression(String(expression).get());
  EXPECT_EQ(classes->Add(labels), S_OK);
  texts->put_DisplayText(VARIANT_TRUE);
  texts->putref_TextProperties(classes);
  return labels;
}

}  // namespace package_testing
