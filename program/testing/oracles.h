// What must hold whatever people have done. Each oracle tells what is wrong, or nothing.
#pragma once

#include <malloc.h>
#include <sqlite3.h>

#include <climits>

#include "common/editing/feature_vertices.h"
#include "program/testing/carried_points.h"
#include "program/testing/computed_anew.h"
#include "program/testing/disagreeing_points.h"
#include "program/testing/form_oracles.h"
#include "program/testing/near_points.h"
#include "program/testing/opened_anew.h"
#include "program/testing/relations.h"
#include "program/testing/report_oracle.h"
#include "program/testing/rounds.h"
#include "program/testing/screen.h"
#include "program/testing/unlinked_vertices.h"
#include "program/testing/workspace_contents.h"

namespace program {

namespace oracles {

// ---- after a save, or outside of a session

inline std::string FileIsSound(const os::Path& file) {
  // A file that isn't there has no damage to tell of.
  if (!os::FileExists(file)) return {};
  std::string answer;
  sqlite3* database = nullptr;
  sqlite3_open_v2(file.Native().c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
  // The callback runs once for each row of the answer and adds it with a line break. It captures
  // nothing, since SQLite takes a plain function, so the string travels through the void pointer.
  sqlite3_exec(
      database, "PRAGMA integrity_check",
      [](void* text, int, char** values, char**) {
        *static_cast<std::string*>(text) += std::string(values[0] ? values[0] : "") + "\n";
        // Anything but zero would end the query after this row.
        return 0;
      },
      &answer, nullptr);
  // SQLite wants the handle closed even when opening has failed.
  sqlite3_close(database);
  // A sound file gives the single row "ok". A file that can't be opened gives no row at all, so
  // its empty answer is reported as damage too.
  return answer == "ok\n" ? "" : "The workspace is damaged: " + answer;
}

inline std::string RelationsAreWhole(const os::Path& file) {
  const std::string broken = BrokenRelations(file);
  return broken.empty() ? "" : "The data aren't whole. " + broken;
}

// Has the file read a second time through StartAgain, which is told the file and where to write
// its list, and compares that list with what WorkspaceContents reads here.
inline std::string OthersReadTheSame(const os::Path& file) {
  if (!os::FileExists(file)) return {};  // it got another name in the catalog
  const os::Path list = com::testing::CaseFolder() / u"contents.txt";
  const std::string variables = "DOCUMENT='" + file.Native() + "' LIST='" + list.Native() + "'";
  std::string text;
  // Both must succeed: a run that ends with 0 but leaves no list counts as unreadable as well.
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
  // The three members measure when a Costs is made, so each object is a snapshot of that moment.
  // Making one late or copying an old one would compare the wrong times.
  int objects = ui::CountObjects();  // of drawing
  // The iterator's own descriptor is counted too. It is there in each snapshot, so it cancels out
  // in the differences.
  int files = static_cast<int>(std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}));
  // Bytes handed out by malloc and not freed yet, not what the process has taken from the system.
  long bytes = static_cast<long>(::mallinfo2().uordblks);
};

// One for each time. The first ones fill caches.
inline std::string CostsStay(const std::vector<Costs>& costs) {
  constexpr std::size_t kLast = 5;
  constexpr long kNothing = 100'000;  // bytes; imports stay
  // True only if the cost rose by more than least at each of the last four steps. Of the objects
  // 3, 3, 4, 5, 6, 7 the steps from the second value on are 1, 1, 1, 1, so they grow; with 3, 3,
  // 4, 5, 5, 6 one step is 0 and nothing is reported.
  const auto grows = [&](auto member, auto least) {
    // Fewer than six snapshots say nothing. This is also tested before the index is used, which
    // would wrap around for a short list.
    bool more = costs.size() > kLast;
    for (std::size_t i = costs.size() - kLast + 1; more && i < costs.size(); ++i)
      more = costs[i].*member - costs[i - 1].*member > least;
    return more;
  };
  if (grows(&Costs::objects, 0)) return "Each session keeps drawing objects.";
  if (grows(&Costs::files, 0)) return "Each session keeps files open.";
  // Each of the four steps must exceed the allowance: growth by 150,000, 120,000, 90,000 and
  // 200,000 bytes passes because of the third.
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
  // Asks for two tools: the one in hand, known by its caption, and the one that belongs to the
  // open form. What happens to the figures depends on whether they are the same.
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
  // Without a form's tool there is nothing to hide.
  if (!tool) return true;
  // Another tool, or none, is in hand, so the form's tool can be told to take its figures away.
  // While the form's own is in hand it must stay active.
  if (caption != u"Edit on Map") return SUCCEEDED(tool->Deactivate(&complete));
  const auto view = form.As<ISurveyExplorerDetailView>();
  // A covered one doesn't follow the mouse, and shows where that was.
  return !view || FAILED(view->get_hWnd(&window)) || ui::IsWindowVisible(static_cast<ui::HWND>(window));
}

// The line of such a link is drawn with its feature, so it goes with the next drawing.
inline bool IsLinkedFromBeyond(Person& person) {
  // Answers false also when the links can't be asked for, so that a difference in the pictures is
  // then reported and not excused.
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
    // Only the start of the line is tested, and the edge still counts as inside. In a view from 0
    // to 100, a start at x = 120 lies beyond, one at x = 100 doesn't.
    if (x < left || x > right || y < bottom || y > top) return true;
  }
  return false;
}

// Takes a picture, has the map drawn anew, takes another and compares the part within the map. The
// same mouse moves and the same wait come before both, so that neither marks under the mouse nor
// unfinished drawing make a difference.
inline std::string MapIsAsDrawnAnew(Person& person) {
  const ui::HWND map = person.editor().mapWindow();
  const auto look = [&](const char* name) {
    for (const int at : {12, 2}) person.driver.MoveTo(map, {at, at});  // some tools mark where the mouse was
    person.driver.MoveTo(person.mainWindow.statusBar().hwnd(), {5, 5});
    person.driver.Advance(1000);
    person.driver.Picture(name);
    return Screen();
  };
  // Figures that would vanish with the next drawing make the comparison pointless, so it is
  // skipped.
  if (!HideFigures(person)) return {};
  const std::vector<uint32_t> before = look("before");
  person.editor().view()->Refresh();
  const ui::Rect part = DifferentPart(before, look("after"), map);
  // Links are only asked for when the pictures differ.
  return part.Empty() || IsLinkedFromBeyond(person) ? ""
                                                    : "The map changes when it is drawn anew:" + TextOf(part);
}

// Reads the middle of the main window before and after the menu's Refresh. Time passes before each
// reading, so that late updates are in both.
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

// When all is undone, it is as others read it: saved.
inline std::string RedoBringsBackWhatUndoTook(Person& person) {
  host::MapApplication& application = person.editor().application();
  host::OperationStack& steps = application.document().operations();
  if (!application.editor().editing() || application.editor().CanTakeBack()) return {};
  const os::Path file = person.document.WithExtension(u".gdb");
  // Moving the focus stores what was typed. It has to happen before the contents are read, or that
  // change would look like one made by undo and redo.
  ui::SetFocus(person.editor().mapWindow());
  person.driver.Idle();
  if (HoldsTyped(person.mainWindow.middle().hwnd())) return {};  // the first undo would be for that alone
  const Lines before = WorkspaceContents::Of(file);
  // One time in three it goes back to the beginning, else only a few steps.
  const int most = person.chance.OneIn(3) ? INT_MAX : 1 + person.chance.Below(4);
  std::string names, difference;
  int undone = 0;
  com::Ref<IHostOperation> step;
  // Ends with step still set when enough is undone, and with step empty when nothing is left to
  // undo. The line after the loop relies on that difference.
  while (undone < most && SUCCEEDED(steps.get_UndoOperation(step.Out())) && step) {
    com::String name;
    // The name is taken before the undo, while the step is still the next one.
    step->get_MenuString(name.Out());
    names += " \"" + os::ToUtf8(name.view()) + "\"";
    ++undone;
    steps.Undo();
    person.driver.Idle();
  }
  // Only an empty step proves that all is undone. With three steps and most at 3, the loop stops
  // before asking again and this comparison is left out; with most at 4 the fourth question finds
  // nothing and it is made.
  if (!step) difference = OthersReadTheSame(file);
  if (!difference.empty()) return "Undoing" + names + " leaves something. " + difference;
  // As many steps are redone as were undone, so the contents must match those read at first.
  for (; undone > 0; --undone) {
    steps.Redo();
    person.driver.Idle();
  }
  difference = Difference(before, WorkspaceContents::Of(file));
  return difference.empty() ? "" : "Undo and redo change something:" + names + difference;
}

// Writes one field file and imports it twice. The first import may add points and coordinates, the
// second must not, so the state between the two is what counts.
inline std::string AFileBringsNothingNewAgain(Person& person) {
  const auto places = [&] {
    Lines lines;
    for (const std::string& line : WorkspaceContents::Of(person.document.WithExtension(u".gdb"))) {
      // Cuts off what follows the name, so "Point 7 of A" becomes "Point 7", and changed values
      // don't count as something new. A line without " of " stays whole, since substr then takes
      // all of it.
      const std::string title = line.substr(0, line.find(" of "));  // else a relation
      if ((title.starts_with("Point ") || title.starts_with("Coordinate ")) &&
          title.find(" has ") == title.npos)
        lines.insert(title);
    }
    return lines;
  };
  const Lines atFirst = places();
  const auto kind = person.chance.OneIn(2) ? actions::FileKind::kText : actions::FileKind::kJob;
  // Written once only: a second file would hold other points, and those would be new with good
  // reason.
  actions::WriteFieldFile(person.chance, kind);
  actions::Exchange(person, true, kind);
  ui::SetFocus(person.editor().mapWindow());  // what was typed after the message is stored
  person.driver.Idle();
  const Lines before = places();
  // If the first import changed nothing, it can't be told from one that never took place, so the
  // second would prove nothing.
  if (before == atFirst) return {};  // nobody edits, or something else had the mouse
  actions::Exchange(person, true, kind);
  const std::string difference = Difference(before, places());
  return difference.empty() ? "" : "A file brings something new when it is imported again:" + difference;
}

// Compares, for each feature drawn in the view, the vertices that the map's cache has links for
// with those whose stored number leads to a point. Tells of the first feature that differs.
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
  // The filter's envelope is the visible extent, so a feature is compared only if its own envelope
  // touches the view.
  drawn->putref_Geometry(view);
  drawn->put_SpatialRel(hostRelationEnvelopeIntersects);
  for (com::Ref<IHostFeatureClass> kind; classes->Next(kind.Out()) == S_OK && kind;) {
    com::Ref<IHostFeatureCursor> features;
    if (FAILED(kind->Search(drawn, VARIANT_FALSE, features.Out()))) continue;
    for (com::Ref<IHostFeature> feature; features->NextFeature(feature.Out()) == S_OK && feature;) {
      com::Ref<IEnumLinkInfo> links;
      com::Ref<IHostGeometry> shape;
      // Both sets hold numbers of vertices, not of points, and belong to one feature: they must
      // start empty for each.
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
        // A vertex counts as stored only if it names a point, that point exists and it has a
        // place. Without a place there is nothing a link could lead to.
        if (vertex.id && SUCCEEDED(dataset.As<ISurveyPointContainer>()->get_Point(vertex.id, point.Out())) &&
            point && SUCCEEDED(point.As<IGraphicsObject>()->get_GeometryCopy(place.Out())) && place)
          stored.insert(vertex.number);
      }
      // A feature without links on either side passes here, as two empty sets are equal.
      if (known == stored) continue;
      std::string text = "The map's links of a feature:";
      // For known 0 and 2 and stored 0, 1 and 2 the text ends its lines with "0 2" and "0 1 2",
      // which shows that the map lacks vertex 1.
      for (const int32_t vertex : known) text += " " + std::to_string(vertex);
      text += "\nstored are:";
      for (const int32_t vertex : stored) text += " " + std::to_string(vertex);
      return text;
    }
  }
  return {};
}

}  // namespace oracles

// A check with its name. The function is a plain pointer, so it keeps no state between calls, and
// it answers with an empty string both when all is well and when it had nothing to compare.
struct Oracle {
  const char* name;
  int weight;
  std::string (*wrong)(Person&);
};

// People ask in the middle of their work.
inline constexpr Oracle kOracles[] = {
    {"see-map", 4, oracles::MapIsAsDrawnAnew},
    {"see-form", 4, oracles::FormIsAsOpenedAnew},
    {"see-typed", 4, oracles::CorrectedNumberStays},
    {"see-cell", 4, oracles::CorrectedCellChangesAlone},
    {"see-clicked", 4, oracles::ClicksLeadToWhatIsClicked},
    {"see-known", 2, oracles::MeasuringLeavesEnteredPlaces},
    {"see-point", 3, oracles::ListFormAndMapAgree},
    {"see-doubles", 2, oracles::DoubledPointsAreListed},
    {"see-disagreeing", 2, oracles::DisagreeingCoordinatesAreListed},
    {"see-unlinked", 2, oracles::VerticesNearPointsAreLinkedOrListed},
    {"see-redo", 2, oracles::RedoBringsBackWhatUndoTook},
    {"see-links", 2, oracles::LinksAreThoseOfTheFeatures},
    {"see-data", 2, oracles::DataAreThoseOfOthers},
    {"see-computed", 2, oracles::ComputingAnewChangesNothing},
    {"see-valid", 2, oracles::ComputingWhatIsValidChangesNothing},
    {"see-opened", 2, oracles::ListsAndFormsAreAsOpenedAnew},
    {"see-report", 2, oracles::ReportSaysWhatPointsAndFormsSay},
    {"see-carried", 1, oracles::AnotherProjectGetsWhatIsExported},
    {"see-import", 1, oracles::AFileBringsNothingNewAgain},
};
// Apart from the others because this check reads whatever fills the middle of the window and
// chooses Refresh from a menu, which makes sense only while the catalog is shown there.
inline constexpr Oracle kCatalogOracles[] = {{"see-catalog", 8, oracles::CatalogIsAsReadAnew}};

}  // namespace program
