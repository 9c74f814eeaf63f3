// What must hold whatever people have done. Each oracle tells what is wrong, or nothing.
#pragma once

#include <malloc.h>
#include <sqlite3.h>

#include <climits>

#include "common/controls/testing/grid_text.h"
#include "common/editing/feature_vertices.h"
#include "program/testing/random_actions.h"
#include "program/testing/relations.h"
#include "program/testing/rounds.h"
#include "program/testing/workspace_contents.h"
#include "ui/controls/list_view.h"
#include "ui/dialogs/hosted_control.h"

namespace program {

namespace oracles {

using Lines = std::set<std::string>;

inline std::string Difference(const Lines& here, const Lines& there) {
  constexpr int kMost = 8;
  std::string text;
  for (const auto& [some, others, sign] : {std::tuple{&here, &there, "< "}, {&there, &here, "> "}}) {
    int count = 0;
    for (const std::string& line : *some) {
      if (!others->contains(line) && ++count <= kMost) text += "\n  " + (sign + line);
    }
  }
  return text;
}

inline std::vector<uint32_t> Screen() {
  const ui::Bitmap& screen = *ui::GetBitmap(ui::DesktopBitmap());
  const ui::Rect area = ui::GetWorkArea();
  std::vector<uint32_t> pixels;
  for (int y = 0; y < area.bottom; ++y)
    pixels.insert(pixels.end(), screen.Row(y), screen.Row(y) + area.right);
  return pixels;
}

// Where a person may have selected something else.
inline bool IsList(ui::HWND window) {
  const auto* host = ui::FindHandler<ui::ControlHost>(window);
  return ui::FindHandler<ui::ListView>(window) || (host && com::Query<IUltraGrid>(host->control()));
}

// Of the screen, around all pixels of a window that differ; empty: none does. Others may lie above it, such
// as the computation log.
inline ui::Rect DifferentPart(const std::vector<uint32_t>& before, const std::vector<uint32_t>& after,
                              ui::HWND window) {
  const ui::Rect area = ui::GetWorkArea(), seen = ui::GetWindowRect(window).Intersect(area);
  ui::Rect part;
  for (int y = seen.top; y < seen.bottom; ++y) {
    for (int x = seen.left; x < seen.right; ++x) {
      const std::size_t pixel = static_cast<std::size_t>(y) * static_cast<std::size_t>(area.right) + x;
      if (before[pixel] == after[pixel]) continue;
      ui::HWND at = ui::WindowFromPoint({x, y});
      if (ui::GetFirstChild(at)) continue;  // a label: bold beside the field that was used last
      // A long text may be scrolled.
      if (ui::SendMessage(at, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL) continue;
      while (at && at != window && !IsList(at)) at = ui::GetParent(at);
      if (at == window && !IsList(at)) part = part.Union({x, y, x + 1, y + 1});
    }
  }
  return part;
}
inline std::string TextOf(const ui::Rect& part) {
  std::string text;
  for (const int side : {part.left, part.top, part.right, part.bottom}) text += " " + std::to_string(side);
  return text;
}

// ---- after a save, or outside of a session

inline std::string FileIsSound(const os::Path& file) {
  if (!os::FileExists(file)) return {};
  std::string answer;
  sqlite3* database = nullptr;
  sqlite3_open_v2(file.Native().c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
  sqlite3_exec(
      database, "PRAGMA integrity_check",
      [](void* text, int, char** values, char**) {
        *static_cast<std::string*>(text) += std::string(values[0] ? values[0] : "") + "\n";
        return 0;
      },
      &answer, nullptr);
  sqlite3_close(database);
  return answer == "ok\n" ? "" : "The workspace is damaged: " + answer;
}

inline std::string RelationsAreWhole(const os::Path& file) {
  const std::string broken = BrokenRelations(file);
  return broken.empty() ? "" : "Relations have lost an end: " + broken;
}

inline std::string OthersReadTheSame(const os::Path& file) {
  if (!os::FileExists(file)) return {};  // it got another name in the catalog
  const os::Path list = com::testing::CaseFolder() / u"contents.txt";
  const std::string variables = "DOCUMENT='" + file.Native() + "' LIST='" + list.Native() + "'";
  std::string text;
  if (StartAgain(variables, com::testing::CaseFolder() / u"reader.txt") != 0 ||
      !os::ReadFile(list, &text).ok())
    return "The workspace can't be read by others.";
  Lines there;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) there.insert(line);
  const std::string difference = Difference(WorkspaceContents::Of(file), there);
  return difference.empty() ? "" : "Others read something else:" + difference;
}

// ---- after sessions that weren't saved

struct Costs {
  int objects = ui::CountObjects();  // of drawing
  int files = static_cast<int>(std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}));
  long bytes = static_cast<long>(::mallinfo2().uordblks);
};

// One for each time. The first ones fill caches.
inline std::string CostsStay(const std::vector<Costs>& costs) {
  constexpr std::size_t kLast = 5;
  constexpr long kNothing = 100'000;  // bytes; imports stay
  const auto grows = [&](auto member, auto least) {
    bool more = costs.size() > kLast;
    for (std::size_t i = costs.size() - kLast + 1; more && i < costs.size(); ++i)
      more = costs[i].*member - costs[i - 1].*member > least;
    return more;
  };
  if (grows(&Costs::objects, 0)) return "Each session keeps drawing objects.";
  if (grows(&Costs::files, 0)) return "Each session keeps files open.";
  return grows(&Costs::bytes, kNothing) ? "Each session keeps memory." : "";
}

// ---- at any time

// Also right after a colleague has saved. Who edits sees more than others.
inline std::string DataAreThoseOfOthers(Person& person) {
  if (person.editor().application().editor().editing()) return {};
  return OthersReadTheSame(person.document.WithExtension(u".gdb"));
}

// What a form draws when it opens belongs to its tool on the map, and goes with the next drawing unless that
// is in hand. Answers false when figures stay that the next drawing won't have.
inline bool HideFigures(Person& person) {
  com::Ref<ISurveyEditor> surveys;
  com::Ref<ISurveyEditorTool> form;
  com::Ref<IHostFrameworkFacet> inHand;
  com::String caption;
  VARIANT_BOOL complete = VARIANT_FALSE;
  int32_t window = 0;
  common::FindSurveyExtension(person.editor().application().Unknown(), CLSID_SurveyEditor, &surveys);
  person.editor().application().get_CurrentTool(inHand.Out());
  if (inHand) inHand->get_Caption(caption.Out());
  if (surveys) surveys->get_ActiveTool(form.Out());
  const auto tool = form.As<IMapTool>();
  if (!tool) return true;
  if (caption != u"Edit on Map") return SUCCEEDED(tool->Deactivate(&complete));
  const auto view = form.As<ISurveyExplorerDetailView>();
  // A covered one doesn't follow the mouse, and shows where that was.
  return !view || FAILED(view->get_hWnd(&window)) || ui::IsWindowVisible(static_cast<ui::HWND>(window));
}

// The line of such a link is drawn with its feature, so it goes with the next drawing.
inline bool IsLinkedFromBeyond(Person& person) {
  com::Ref<IHostEnvelope> view;
  com::Ref<IEnumLinkInfo> links;
  double left = 0, bottom = 0, right = 0, top = 0, x = 0, y = 0;
  const auto cache = actions::DatasetOf(person).As<IFeatureSurveyLinkCache>();
  if (!cache || FAILED(person.editor().view()->get_Extent(view.Out())) ||
      FAILED(cache->GetLinksByShape(view, links.Out())))
    return false;
  view->QueryCoords(&left, &bottom, &right, &top);
  for (com::Ref<ILinkInfo> link; links->Next(link.Out()) == S_OK && link;) {
    com::Ref<IHostPolyline> line;
    com::Ref<IHostPoint> vertex;
    if (FAILED(link->get_LinkLine(line.Out())) || FAILED(line->get_FromPoint(vertex.Out()))) continue;
    vertex->QueryCoords(&x, &y);
    if (x < left || x > right || y < bottom || y > top) return true;
  }
  return false;
}

inline std::string MapIsAsDrawnAnew(Person& person) {
  const ui::HWND map = person.editor().mapWindow();
  const auto look = [&](const char* name) {
    for (const int at : {12, 2}) person.driver.MoveTo(map, {at, at});  // some tools mark where the mouse was
    person.driver.MoveTo(person.mainWindow.statusBar().hwnd(), {5, 5});
    person.driver.Advance(1000);
    person.driver.Picture(name);
    return Screen();
  };
  if (!HideFigures(person)) return {};
  const std::vector<uint32_t> before = look("before");
  person.editor().view()->Refresh();
  const ui::Rect part = DifferentPart(before, look("after"), map);
  return part.Empty() || IsLinkedFromBeyond(person) ? ""
                                                    : "The map changes when it is drawn anew:" + TextOf(part);
}

// Open rows of a tree.
inline void Read(const ui::TreeView& tree, ui::TreeItem parent, const std::string& place, Lines* lines) {
  for (const ui::TreeItem item : tree.Children(parent)) {
    const std::string at = place + " / " + os::ToUtf8(tree.Get(item).text);
    lines->insert(at);
    if (tree.IsExpanded(item)) Read(tree, item, at, lines);
  }
}

// What stands in a form, control by control.
inline void Read(ui::HWND window, const std::string& place, Lines* lines) {
  for (const ui::HWND child : ui::ChildWindows(window)) {
    if (!ui::IsWindowVisible(child)) continue;
    const std::string at = place + TextOf(ui::GetRectInParent(child));
    lines->insert(at + (ui::IsReachable(child) ? ": " : " (off): ") + os::ToUtf8(ui::GetWindowText(child)));
    if (const auto* tree = ui::FindHandler<ui::TreeView>(child)) {
      Read(*tree, 0, at, lines);
    } else if (!IsList(child)) {
      Read(child, at + " /", lines);
    } else if (const auto* list = ui::FindHandler<ui::ListView>(child)) {
      for (int row = 0; row < list->RowCount(); ++row) {
        std::string text = at + ":";
        for (int column = 0; column < list->ColumnCount(); ++column)
          text += " " + os::ToUtf8(list->Text(row, column));
        lines->insert(text);
      }
    } else {
      const auto grid = com::Query<IUltraGrid>(ui::FindHandler<ui::ControlHost>(child)->control());
      std::istringstream rows(gridworks::testing::TextOf(grid));
      for (std::string row; std::getline(rows, row);) lines->insert(at + ": " + row);
    }
  }
}

inline std::string CatalogIsAsReadAnew(Person& person) {
  const auto read = [&] {
    Lines lines;
    person.driver.Advance(1000);
    Read(person.mainWindow.middle().hwnd(), "", &lines);
    return lines;
  };
  const Lines before = read();
  person.Choose(2, {u"Refresh"});
  const std::string difference = Difference(before, read());
  return difference.empty() ? "" : "The catalog changes when it is read anew:" + difference;
}

// Lists and forms say so while something typed waits in them.
inline bool HoldsTyped(ui::HWND window) {
  return ui::SendMessage(window, ui::EM_CANUNDO) || std::ranges::any_of(ui::ChildWindows(window), HoldsTyped);
}

inline std::string FormIsAsOpenedAnew(Person& person) {
  com::Ref<ISurveyEditor> surveys;
  com::Ref<ISurveyObject> object;
  com::Ref<ISingleObjectResultSetDef> definition;
  common::FindSurveyExtension(person.editor().application().Unknown(), CLSID_SurveyEditor, &surveys);
  const auto tool = [&] {
    com::Ref<ISurveyEditorTool> active;
    if (surveys) surveys->get_ActiveTool(active.Out());
    return active;
  };
  const auto form = [&] {
    int32_t window = 0;
    if (const auto view = tool().As<ISurveyExplorerDetailView>()) view->get_hWnd(&window);
    return static_cast<ui::HWND>(window);
  };
  const auto state = [&] {
    std::pair state = {voskSurveyObjectEditingInSync, voskSurveyObjectDataValid};
    if (const auto editing = tool().As<IActiveObjectEditingState>()) editing->get_EditingState(&state.first);
    if (const auto data = tool().As<IActiveObjectDataState>()) data->get_DataState(&state.second);
    return state;
  };
  Lines before, after;
  std::vector<uint32_t> pictureBefore, pictureAfter;
  const auto look = [&](Lines* lines, std::vector<uint32_t>* picture) {
    person.driver.MoveTo(person.mainWindow.statusBar().hwnd(), {5, 5});
    for (int i = 0; i < 2; ++i) {  // leaving a field may lead to a question, and that to another form
      ui::SetFocus(person.editor().mapWindow());
      person.driver.Advance(1000);
    }
    if (!ui::IsWindowVisible(form())) return false;
    Read(form(), "", lines);
    person.driver.Picture(picture == &pictureBefore ? "before" : "after");
    *picture = Screen();
    return !HoldsTyped(form());
  };
  if (!look(&before, &pictureBefore)) return {};
  // What was typed and refused stays to be corrected, and the form says so.
  const auto [editing, data] = state();
  if (editing != voskSurveyObjectEditingInSync || data == voskSurveyObjectDataIncomplete ||
      data == voskSurveyObjectDataIncorrect)
    return {};
  const ui::Rect place = ui::GetWindowRect(form());
  surveys->get_ActiveObject(object.Out());
  int32_t id = -1;
  if (!object || FAILED(object->get_ID(&id)) || id < 0) return {};
  if (FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition))) return {};
  definition->SetObject(nullptr, object);
  surveys->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr);
  if (!look(&after, &pictureAfter) || state() != std::pair{editing, data}) return {};
  const auto [first, other] = std::ranges::mismatch(before, after);
  if (first != before.end() || other != after.end()) {
    const std::string& line =
        first != before.end() ? *first : *other;  // each control is a failure of its own
    return "A form opened anew says something else at" + line.substr(0, line.find(':')) + ":" +
           Difference(before, after);
  }
  if (ui::GetWindowRect(form()) != place) return {};  // one was scrolled
  const ui::Rect part = DifferentPart(pictureBefore, pictureAfter, form());
  return part.Empty() ? "" : "The form looks different when it is opened anew:" + TextOf(part);
}

// When all is undone, it is as others read it: saved.
inline std::string RedoBringsBackWhatUndoTook(Person& person) {
  host::MapApplication& application = person.editor().application();
  host::OperationStack& steps = application.document().operations();
  if (!application.editor().editing() || application.editor().CanTakeBack()) return {};
  const os::Path file = person.document.WithExtension(u".gdb");
  const Lines before = WorkspaceContents::Of(file);
  const int most = person.chance.OneIn(3) ? INT_MAX : 1 + person.chance.Below(4);
  std::string names, difference;
  int undone = 0;
  com::Ref<IHostOperation> step;
  while (undone < most && SUCCEEDED(steps.get_UndoOperation(step.Out())) && step) {
    com::String name;
    step->get_MenuString(name.Out());
    names += " \"" + os::ToUtf8(name.view()) + "\"";
    ++undone;
    steps.Undo();
    person.driver.Idle();
  }
  if (!step) difference = OthersReadTheSame(file);
  if (!difference.empty()) return "Undoing" + names + " leaves something. " + difference;
  for (; undone > 0; --undone) {
    steps.Redo();
    person.driver.Idle();
  }
  difference = Difference(before, WorkspaceContents::Of(file));
  return difference.empty() ? "" : "Undo and redo change something:" + names + difference;
}

inline std::string AFileBringsNothingNewAgain(Person& person) {
  const auto places = [&] {
    Lines lines;
    for (const std::string& line : WorkspaceContents::Of(person.document.WithExtension(u".gdb"))) {
      const std::string title = line.substr(0, line.find(" of "));  // else a relation
      if ((title.starts_with("Point ") || title.starts_with("Coordinate ")) &&
          title.find(" has ") == title.npos)
        lines.insert(title);
    }
    return lines;
  };
  const Lines atFirst = places();
  (void)os::WriteFile(actions::FieldFilePath(), actions::FieldFile(person.chance));
  actions::Exchange(person, true);
  const Lines before = places();
  if (before == atFirst) return {};  // nobody edits, or something else had the mouse
  actions::Exchange(person, true);
  const std::string difference = Difference(before, places());
  return difference.empty() ? "" : "A file brings something new when it is imported again:" + difference;
}

inline std::string LinksAreThoseOfTheFeatures(Person& person) {
  com::Ref<IFeatureVertexRenderer> shown;
  common::FindSurveyExtension(person.editor().application().Unknown(), CLSID_SurveyLinkExtension, &shown);
  if (!shown) return {};
  shown->put_MinScale(com::Variant());     // the map knows them as soon as it has drawn any
  shown->put_ShowLinkLine(VARIANT_FALSE);  // one from beyond the view shows until the map is drawn anew
  person.editor().view()->Refresh();
  person.driver.Advance(1000);
  const com::Ref<ISurveyDataset> dataset = actions::DatasetOf(person);
  const auto cache = dataset.As<IFeatureSurveyLinkCache>();
  com::Ref<IHostEnumFeatureClass> classes;
  com::Ref<IHostEnvelope> view;
  com::Ref<IHostSpatialFilter> drawn;  // what others change beyond the view is read when it comes into view
  if (!cache || FAILED(dataset.As<IFeatureClassConnectivity>()->get_RelatedClasses(classes.Out())) ||
      FAILED(person.editor().view()->get_Extent(view.Out())) ||
      FAILED(com::CreateObject(CLSID_HostSpatialFilter, &drawn)))
    return {};
  drawn->putref_Geometry(view);
  drawn->put_SpatialRel(hostRelationEnvelopeIntersects);
  for (com::Ref<IHostFeatureClass> kind; classes->Next(kind.Out()) == S_OK && kind;) {
    com::Ref<IHostFeatureCursor> features;
    if (FAILED(kind->Search(drawn, VARIANT_FALSE, features.Out()))) continue;
    for (com::Ref<IHostFeature> feature; features->NextFeature(feature.Out()) == S_OK && feature;) {
      com::Ref<IEnumLinkInfo> links;
      com::Ref<IHostGeometry> shape;
      std::set<int32_t> known, stored;
      std::vector<common::FeatureVertex> vertices;
      if (FAILED(cache->GetLinksByFeature(feature, links.Out()))) break;  // the map shows none of the class
      for (com::Ref<ILinkInfo> link; links && links->Next(link.Out()) == S_OK && link;) {
        int32_t vertex = -1;
        link->get_VertexIndex(&vertex);
        known.insert(vertex);
      }
      feature->get_ShapeCopy(shape.Out());
      if (shape) common::ReadVertices(shape, &vertices);
      for (const common::FeatureVertex& vertex : vertices) {
        com::Ref<ISurveyPoint> point;
        com::Ref<IHostGeometry> place;
        if (vertex.id && SUCCEEDED(dataset.As<ISurveyPointContainer>()->get_Point(vertex.id, point.Out())) &&
            point && SUCCEEDED(point.As<IGraphicsObject>()->get_GeometryCopy(place.Out())) && place)
          stored.insert(vertex.number);
      }
      if (known == stored) continue;
      std::string text = "The map's links of a feature:";
      for (const int32_t vertex : known) text += " " + std::to_string(vertex);
      text += "\nstored are:";
      for (const int32_t vertex : stored) text += " " + std::to_string(vertex);
      return text;
    }
  }
  return {};
}

}  // namespace oracles

struct Oracle {
  const char* name;
  int weight;
  std::string (*wrong)(Person&);
};

// People ask in the middle of their work.
inline constexpr Oracle kOracles[] = {
    {"see-map", 4, oracles::MapIsAsDrawnAnew},
    {"see-form", 4, oracles::FormIsAsOpenedAnew},
    {"see-redo", 2, oracles::RedoBringsBackWhatUndoTook},
    {"see-links", 2, oracles::LinksAreThoseOfTheFeatures},
    {"see-data", 2, oracles::DataAreThoseOfOthers},
    {"see-import", 1, oracles::AFileBringsNothingNewAgain},
};
inline constexpr Oracle kCatalogOracles[] = {{"see-catalog", 8, oracles::CatalogIsAsReadAnew}};

}  // namespace program
