// The world of the tables that correct something and look whether all that was made from it follows, or is
// told: two plots side by side, whose corners are known. What else there is, each table adds.
//
//                                    northeast
//   northwest ------- north ------------ |
//       |    house      |     field      |
//   southwest ------- south ------------ |
//                                    southeast
#pragma once

#include <map>

#include "common/commands/survey_extensions.h"
#include "common/packages/testing/package_dataset.h"
#include "common/tool_forms/object_edit.h"
#include "geometry/core/vertex.h"
#include "idl/host_application.h"

namespace editor_testing {

using namespace package_testing;
using geometry::Vec;

struct Place : Vec {  // in metres from the southwest corner
  double height = 0;
};
inline const std::map<std::string, Place> kCorners = {
    {"southwest", {0, 0, 100}},   {"south", {300, 0, 101}},       {"north", {300, 200, 100}},
    {"northwest", {0, 200, 101}}, {"southeast", {600, 100, 100}}, {"northeast", {600, 300, 101}}};

// In the dataset of a table, and in the map editor that runs there.
struct World {
  World(PackageDataset& in, Vec southwest) : data(in), corner(southwest) {}

  // ---- points

  // The first project has it, the others copies of its coordinate.
  void AddKnown(const std::string& name, Place at, const std::vector<Ref<ISurvey>>& projects) {
    const Ref<IKVPoint> point = marks[name] = data.NewPoint(os::FromUtf8(name).c_str(), projects[0]);
    const Vec there = corner + at;
    for (const Ref<ISurvey>& project : projects) {
      given[name].push_back(data.NewCoordinate(there.x, there.y, at.height, project));
      EXPECT_EQ(point->AddCoordinate(given[name].back()), S_OK);
    }
    data.Store(point);
    places[name] = at;
  }
  // Made when it is first named.
  Ref<IKVPoint> Mark(const std::string& name) {
    if (!marks[name]) marks[name] = data.NewPoint(os::FromUtf8(name).c_str());
    return marks[name];
  }
  Ref<ISurveyPoint> Named(const std::string& name) { return Mark(name).As<ISurveyPoint>(); }
  Place PlaceOf(const Ref<IKVCoordinate>& coordinate) const {
    const Vec at = {Number(coordinate, &ISurveyCoordinate::get_Easting),
                    Number(coordinate, &ISurveyCoordinate::get_Northing)};
    return {at - corner, Number(coordinate, &ISurveyCoordinate::get_Height)};
  }

  // ---- steps that can be undone

  void Edit(const std::function<HRESULT(ISurveyEditorSketch*)>& edit) {
    Ref<ISurveyEditor> editor;
    EXPECT_EQ(common::FindSurveyExtension(common::RunningMapEditor(), CLSID_SurveyEditor, &editor), S_OK);
    EXPECT_EQ(common::EditObjects(editor, u"Edit", edit), S_OK);
  }
  void Move(const Ref<IKVCoordinate>& coordinate, Place by) {
    Edit([&](ISurveyEditorSketch* sketch) {
      const Place is = PlaceOf(coordinate);
      const Vec at = corner + is + by;
      EXPECT_EQ(coordinate.As<ICoordinate>()->SetPosition(Variant(at.x), Variant(at.y),
                                                          Variant(is.height + by.height)),
                S_OK);
      return sketch->StoreObject(coordinate.As<ISurveyObject>());
    });
  }
  Ref<IHostOperationStack> Undoable() {
    Ref<IHostDocument> document;
    Ref<IHostOperationStack> steps;
    common::RunningMapEditor()->get_Document(document.Out());
    document.As<IHostMapDocument>()->get_OperationStack(steps.Out());
    return steps;
  }
  // All steps, or those after the last one that Keep has seen. Answers how many.
  int TakeBack() {
    int count = 0;
    for (const Ref<IHostOperation> first = std::exchange(kept, nullptr); Keep() != first; ++count)
      Undoable()->Undo();
    return count;
  }
  Ref<IHostOperation> Keep() {
    Undoable()->get_UndoOperation(kept.Out());
    return kept;
  }

  PackageDataset& data;
  const Vec corner;                     // the southwest one, in the dataset's coordinates
  std::map<std::string, Place> places;  // where points belong, by plain geometry
  std::map<std::string, Ref<IKVPoint>> marks;
  std::map<std::string, std::vector<Ref<IKVCoordinate>>> given;  // of known points, by project
  Ref<IHostOperation> kept;
};

}  // namespace editor_testing
