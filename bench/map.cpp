// How a map with a million points keeps up with its user: the first picture and how soon a key is answered
// meanwhile, then pans and zooms among ten thousand visible points.
#include <chrono>
#include <cstdio>
#include <random>
#include <thread>

#include "bench/measure.h"
#include "bench/workplace.h"
#include "com/variant.h"
#include "idl/host_geometry.h"
#include "idl/host_map.h"
#include "idl/host_workspace.h"
#include "map/map/map_window.h"
#include "ui/windows/driver.h"

using bench::Check;
using bench::New;
using com::Ref;
using com::String;
using com::Variant;

namespace {

using Clock = std::chrono::steady_clock;

constexpr int kPoints = 1'000'000;
constexpr double kSide = 100'000;  // map units

double SecondsSince(Clock::time_point start) {
  return std::chrono::duration<double>(Clock::now() - start).count();
}

// Builds a class with three fields, then writes kPoints rows through one insert cursor, using the
// same row buffer and the same point again for each row.
Ref<IHostFeatureClass> MakePoints(IHostWorkspace* workspace) {
  const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
  // The first entry is spelled out as a std::pair because the element type of the list is deduced
  // from it; the bare braces after it couldn't give one.
  for (const auto& [name, type] :
       {std::pair(u"ID", hostFieldOID), {u"Name", hostFieldString}, {u"Shape", hostFieldGeometry}}) {
    const auto field = New<IHostFieldEdit>(CLSID_HostField);
    Check(field->put_Name(String(name).get()));
    Check(field->put_Type(type));
    if (type == hostFieldGeometry) {
      const auto definition = New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
      Check(definition->put_GeometryType(hostGeometryPoint));
      Check(field->putref_GeometryDef(definition.As<IHostGeometryDef>()));
    }
    Check(fields->AddField(field.As<IHostField>()));
  }
  Ref<IHostObjectClass> created;
  Check(com::Query<IHostFeatureWorkspace>(workspace)->CreateFeatureClass(
      String(u"Points").get(), fields.As<IHostFields>(), nullptr, nullptr, 1, String(u"Shape").get(), nullptr,
      created.Out()));
  Ref<IHostRowBuffer> buffer;
  Ref<IHostInsertCursor> cursor;
  Check(created.As<IHostTable>()->CreateRowBuffer(buffer.Out()));
  Check(created.As<IHostTableWrite>()->Insert(VARIANT_TRUE, cursor.Out()));
  // The fixed seed strews the points alike from run to run, so that times of different runs can be
  // compared.
  std::mt19937 random(1);
  std::uniform_real_distribution<double> place(0, kSide);
  const auto point = New<IHostPoint>(CLSID_HostPoint);
  for (int i = 0; i < kPoints; ++i) {
    Check(point->PutCoords(place(random), place(random)));
    // Index 1 is Name, the second of the fields added above.
    Check(buffer->put_Value(1, Variant(u"P")));
    // Point and buffer are changed in place, so InsertRow has to take their values before the next
    // round overwrites them.
    Check(buffer.As<IHostFeatureBuffer>()->putref_Shape(point));
    Check(cursor->InsertRow(buffer, nullptr));
  }
  // Must come before the class is read, or rows could still be waiting in the cursor.
  Check(cursor->Flush());
  return created.As<IHostFeatureClass>();
}

// Reads all rows, as any drawing must.
double ReadAll(IHostFeatureClass* points) {
  // Fetches the shapes as well as the rows and keeps none of them. The result is the yardstick for
  // the full drawing in main.
  return Seconds([&] {
    Ref<IHostFeatureCursor> cursor;
    Check(points->Search(nullptr, VARIANT_TRUE, cursor.Out()));
    for (Ref<IHostFeature> feature; cursor->NextFeature(feature.Out()) == S_OK;) {
      Ref<IHostGeometry> shape;
      Check(feature->get_Shape(shape.Out()));
    }
  });
}

void Show(IHostMapView* view, double x, double y, double width) {
  const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  // The height is 0.625 of the width because the window is 1600 by 1000 pixels; another ratio
  // wouldn't fit its shape.
  Check(extent->PutCoords(x, y, x + width, y + width * 0.625));
  Check(view->put_Extent(extent));
}

}  // namespace

int main() {
  const bench::Workplace folder({"libbenchwise_geometry.so", "libbenchwise_geodb.so", "libbenchwise_map.so"});
  {
    // Declared first in this block, so it is destroyed after the window, the map and the
    // workspace; folder outlives the whole block.
    ui::Driver driver;
    ui::SetDesktopSize({1600, 1000});
    Ref<IHostWorkspace> workspace;
    Check(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
              ->Create(String((folder / "points.gdb").u16string()).get(), nullptr, workspace.Out()));
    Ref<IHostFeatureClass> points;
    std::printf("%d points stored in %.1f s\n", kPoints, Seconds([&] { points = MakePoints(workspace); }));
    const double reading = ReadAll(points);

    const auto map = New<IHostMap>(CLSID_HostMap);
    const auto view = map.As<IHostMapView>();
    const auto layer = New<IHostRenderedFeatureLayer>(CLSID_HostFeatureLayer);
    Check(layer->putref_FeatureClass(points));
    Check(map->AddLayer(layer.As<IHostLayer>(), 0));
    map::MapWindow window({});
    window.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 1600, 1000}});
    window.SetMap(view);

    // Keys pressed while the first picture is drawn, and when they arrive.
    constexpr int kKeys = 6;
    Clock::time_point pressed;
    double worst = 0;
    // The time ends when the key is taken from the message queue, so a drawing that doesn't look
    // at the queue for long shows up as a large worst.
    const ui::Hook arrivals(ui::HookKind::kGetMessage, [&](ui::Msg& msg) {
      if (msg.message == ui::WM_KEYDOWN) worst = std::max(worst, SecondsSince(pressed));
      return false;
    });
    std::thread user([&] {
      for (int i = 0; i < kKeys; ++i) {
        // The six keys come about 0.23 s to 1.4 s after the thread starts, so a quick picture may
        // be finished before the last of them.
        std::this_thread::sleep_for(std::chrono::milliseconds(230));
        pressed = Clock::now();
        ui::InjectInput({.kind = ui::Input::kKeyDown, .key = 'A'});
      }
    });
    const double first = Seconds([&] { driver.Idle(); });
    // Join first, then idle again: keys pressed after the first Idle returned are still delivered,
    // and worst is complete before it is printed.
    user.join();
    driver.Idle();
    std::printf("first picture with %d keys meanwhile: %.1f s; answered after %.3f s at most\n", kKeys, first,
                worst);

    const double full = Seconds([&] {
      view->Refresh();
      driver.Idle();
    });
    std::printf("everything: %.2f s, %.1f times as long as reading the rows\n", full, full / reading);

    // The extent is 12,500 by 7,812.5 units in a square of 100,000, about 0.98 % of the area,
    // hence roughly 9,800 of a million evenly strewn points.
    Show(view, 40000, 40000, 12500);  // some 10,000 of them
    // Drawn once untimed, so that the work caused by the new extent doesn't count in the next
    // measurement.
    view->Refresh();
    driver.Idle();
    const double window10000 = Seconds([&] {
      view->Refresh();
      driver.Idle();
    });
    const double pan = Seconds([&] {
      // 100 of 1600 pixels come into view, a sixteenth of the picture. The share printed below
      // tells how much more than that strip the pan costs.
      view->Pan(100, 0);
      driver.Idle();
    });
    const double zoom = Seconds([&] {
      // 800, 500 is the middle of the window.
      view->Zoom(1.5, 800, 500);
      driver.Idle();
    });
    std::printf("10,000 visible points: %.3f s; pan by 100 pixels %.3f s (%.2f of it), zoom %.3f s\n",
                window10000, pan, pan / window10000, zoom);
    // Detaches the map while the window and the view both still exist.
    window.SetMap(nullptr);
  }
}
