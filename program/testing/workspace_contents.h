// Everything in a workspace as text, a line for each object, read as the program reads it. Two processes that
// know the same write the same.
#pragma once

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>
#include <vector>

#include "com/persist.h"
#include "com/stream.h"
#include "geodb/testing/workspace.h"
#include "idl/fieldstore.h"
#include "idl/host_fields.h"
#include "idl/host_names.h"
#include "idl/markwork.h"
#include "os/text.h"

namespace program {

using com::Ref;
using com::String;
using com::Variant;

// A local or a shared one, there under the name that the variable LOGIN has, else the process's own.
inline Ref<IHostWorkspace> OpenAnyWorkspace(const os::Path& file) {
  Ref<IHostWorkspace> workspace;
  const auto login = geodb::testing::New<IHostPropertySet>(CLSID_HostPropertySet);
  // Without the variable the property set stays empty and is passed on like that.
  if (const char* user = std::getenv("LOGIN"))
    login->SetProperty(String(u"USER").get(), Variant(os::FromUtf8(user)));
  // Each factory is asked whether the file is of its kind. Once a workspace is open, the second
  // factory can't replace it. The answer starts as false in each round, so one factory's yes isn't
  // carried over to the next.
  for (const CLSID& kind : {CLSID_HostLocalWorkspaceFactory, CLSID_HostServerWorkspaceFactory}) {
    const auto factory = geodb::testing::New<IHostWorkspaceFactory>(kind);
    VARIANT_BOOL is = VARIANT_FALSE;
    factory->IsWorkspace(String(file.text()).get(), &is);
    if (!workspace && is) factory->Open(String(file.text()).get(), login, workspace.Out());
  }
  EXPECT_TRUE(workspace);
  return workspace;
}

// The extension is looked up by its class id, which the identifier takes as text. It lists the
// datasets, and each is then asked for its survey interface.
inline std::vector<Ref<ISurveyDataset>> SurveyDatasetsIn(const Ref<IHostWorkspace>& workspace) {
  const auto clsid = geodb::testing::New<IHostIdentifier>(CLSID_HostIdentifier);
  Ref<IUnknown> extension;
  Ref<IHostEnumDataset> datasets;
  std::vector<Ref<ISurveyDataset>> found;
  clsid->put_Value(Variant(com::GuidText(CLSID_SurveyDatasetExtension)));
  EXPECT_EQ(workspace.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out()), S_OK);
  EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->get_SurveyDatasets(datasets.Out()), S_OK);
  for (Ref<IHostDataset> dataset; datasets->Next(dataset.Out()) == S_OK && dataset;)
    found.push_back(dataset.As<ISurveyDataset>());
  return found;
}

// Collects the lines in an ordered set, so that two workspaces can be compared whatever order
// their objects are listed in. Equal lines fall together into one, so the set doesn't tell how
// often something occurs.
class WorkspaceContents {
 public:
  static constexpr char kEntered[] = " entered";  // ends the lines of coordinates that nobody has computed
  // Opens the workspace itself and reads the surveys with their objects first, then the feature
  // classes. The explicit move is needed to avoid a copy, since a member isn't moved by a plain
  // return.
  static std::set<std::string> Of(const os::Path& file) {
    WorkspaceContents contents;
    const Ref<IHostWorkspace> workspace = OpenAnyWorkspace(file);
    contents.AddSurveys(workspace);
    contents.AddFeatures(workspace);
    return std::move(contents.lines_);
  }

 private:
  void AddSurveys(const Ref<IHostWorkspace>& workspace) {
    for (const Ref<ISurveyDataset>& dataset : SurveyDatasetsIn(workspace)) {
      Ref<IEnumSurveyClass> classes;
      Ref<IEnumSurvey> surveys;
      EXPECT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClasses(voskSurveySOAny, classes.Out()), S_OK);
      EXPECT_EQ(dataset->SearchSurveys(nullptr, surveys.Out()), S_OK);
      for (Ref<ISurvey> survey; surveys->Next(survey.Out()) == S_OK && survey;) {
        Ref<ISurveyFolder> folder;
        survey->get_ParentFolder(folder.Out());
        // The folder is named only if the survey has one: "Survey A in B", otherwise "Survey A".
        lines_.insert("Survey " + NameOf(survey) + (folder ? " in " + NameOf(folder) : ""));
      }
      for (Ref<ISurveyClass> kind; classes->Next(kind.Out()) == S_OK && kind;) AddObjects(kind);
    }
  }

  // Writes one line for an object and one for each of its relations. The line starts with class,
  // number, survey and latest modification, such as "Point 12 of 3, 40:". The values follow in the
  // order of the fields, without the fields' names, then the state and, for what can be drawn, the
  // shape.
  void AddObjects(const Ref<ISurveyClass>& kind) {
    const std::string name = NameOf(kind);
    Ref<IHostFields> fields;
    Ref<IEnumSurveyObject> objects;
    EXPECT_EQ(kind.As<ISchema>()->get_Fields(fields.Out()), S_OK);
    EXPECT_EQ(kind->Search(nullptr, VARIANT_FALSE, objects.Out()), S_OK);
    for (Ref<ISurveyObject> object; objects->Next(object.Out()) == S_OK && object;) {
      int32_t id = 0, survey = 0, modified = 0;
      object->get_ID(&id);
      object->get_SurveyID(&survey);
      object->get_LatestModified(&modified);
      // Relations start with the same title, so that their lines can be matched to the object's
      // own.
      const std::string title = name + " " + std::to_string(id);
      std::string line = title + " of " + std::to_string(survey) + ", " + std::to_string(modified) + ":" +
                         ValuesOf(object.get(), fields) + StateOf(object);
      Ref<IHostGeometry> shape;
      // Objects that can't be drawn, or whose geometry can't be got, add nothing here. A geometry
      // that is got but null still adds the words for a missing shape.
      if (const auto drawn = object.As<IGraphicsObject>();
          drawn && SUCCEEDED(drawn->get_Geometry(shape.Out())))
        line += TextOf(shape);
      lines_.insert(line);
      AddRelations(object, title);
    }
  }

  // Tells what the interfaces say beyond the fields. The first interface that fits decides:
  // computation, then coordinate, then point. Other objects add nothing.
  static std::string StateOf(const Ref<ISurveyObject>& object) {
    if (const auto computation = object.As<IComputation>()) {
      // Whether it is older than its points follows from their numbers, and isn't told of projects that
      // others are editing.
      constexpr int32_t kMask = voskSurveyComputationStateValid | voskSurveyComputationStateIncomplete |
                                voskSurveyComputationStateIncorrect;
      int32_t state = 0, computed = 0;
      VARIANT_BOOL outOfDate = VARIANT_FALSE;
      computation->CheckState(kMask, &state);
      computation->get_LatestComputed(&computed);
      computation->IsOutOfDate(&outOfDate);
      // State 1 computed at 17 gives "state 1 17", or "state 1 old 17" if the computation calls
      // itself out of date.
      return " state " + std::to_string(state) + (outOfDate ? " old " : " ") + std::to_string(computed);
    }
    if (const auto coordinate = object.As<ICoordinate>()) {
      Variant place[3];
      // Stays zero for a coordinate without the interface that tells its kind.
      voskSurveyKVCoordinateType kind{};
      int32_t point = 0, pointClass = 0, computation = 0, computationClass = 0;
      coordinate->GetPosition(place[0].Out(), place[1].Out(), place[2].Out());
      coordinate->PointID(&point, &pointClass);
      coordinate->ComputationID(&computation, &computationClass);
      if (const auto its = object.As<IKVCoordinate>()) its->get_SubType(&kind);
      // The mean is tested first, so a mean coordinate is never marked as entered, even if its
      // computation has a negative number.
      const char* const made = kind == voskSurveyKVCoordinateMean ? " mean" : computation < 0 ? kEntered : "";
      return " at " + TextOf(place[0]) + " " + TextOf(place[1]) + " " + TextOf(place[2]) + " of " +
             std::to_string(point) + ", " + std::to_string(computation) + made;
    }
    if (const auto point = object.As<IKVPoint>()) {
      Ref<ISurvey> survey;
      Ref<IKVCoordinate> current;
      VARIANT_BOOL fixed = VARIANT_FALSE;
      // Remains if the point has no current coordinate, so the line then says "lies at -1". The
      // question is put for the point's own survey.
      int32_t id = -1;
      object->get_Survey(survey.Out());
      point->GetCurrentCoordinate(survey, current.Out(), &fixed);
      if (current) current.As<ISurveyObject>()->get_ID(&id);
      return " lies at " + std::to_string(id) + (fixed ? " for good" : "");
    }
    return {};
  }

  // Asks for one type of partner at a time, and a type that fails or yields nothing doesn't stop
  // the rest. A line reads like "Point 12 has 30 of class 4 as 1", with ", resting" added for a
  // relation that isn't active.
  void AddRelations(const Ref<ISurveyObject>& object, const std::string& title) {
    for (const auto type :
         {voskSurveySOSurveyPoint, voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement,
          voskSurveySOCoordinate, voskSurveySOComputation}) {
      Ref<IEnumRelData> found;
      int32_t id = 0, kind = 0, role = 0;
      VARIANT_BOOL active = VARIANT_FALSE;
      if (FAILED(object->get_RelsData(type, voskSurveyAllRoles, found.Out())) || !found) continue;
      while (found->NextRelData(&id, &kind, &role, &active) == S_OK)
        lines_.insert(title + " has " + std::to_string(id) + " of class " + std::to_string(kind) + " as " +
                      std::to_string(role) + (active ? "" : ", resting"));
    }
  }

  void AddFeatures(const Ref<IHostWorkspace>& workspace) {
    Ref<IHostEnumDatasetName> names;
    EXPECT_EQ(workspace->get_DatasetNames(hostDatasetFeatureClass, names.Out()), S_OK);
    for (Ref<IHostDatasetName> name; names->Next(name.Out()) == S_OK && name;) {
      String title;
      Ref<IHostFeatureClass> features;
      Ref<IHostFeatureCursor> all;
      Ref<IHostFields> fields;
      name->get_Name(title.Out());
      // A class that can't be opened leaves no lines and no failure; the remaining ones are still
      // read.
      if (FAILED(workspace.As<IHostFeatureWorkspace>()->OpenFeatureClass(title.get(), features.Out())))
        continue;
      features->get_Fields(fields.Out());
      EXPECT_EQ(features->Search(nullptr, VARIANT_FALSE, all.Out()), S_OK);
      for (Ref<IHostFeature> feature; all->NextFeature(feature.Out()) == S_OK && feature;) {
        Ref<IHostGeometry> shape;
        feature->get_Shape(shape.Out());
        // The title is that of the class. Features that agree in their values and in the sign of
        // their shape therefore share one line.
        lines_.insert(os::ToUtf8(title.view()) + ValuesOf(feature.get(), fields) + TextOf(shape));
      }
    }
  }

  // A template, because survey objects and features are read by the same call without a common
  // type being needed. A fresh value for each field keeps one field's content from showing up in
  // the next.
  template <class Row>
  static std::string ValuesOf(Row* row, IHostFields* fields) {
    std::string text;
    int32_t count = 0;
    fields->get_FieldCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Variant value;
      row->get_Value(i, value.Out());
      text += " " + TextOf(value);
    }
    return text;
  }
  // Takes a copy, since the conversion to text below changes the value in place.
  static std::string TextOf(Variant value) {
    if (value.vt == VT_R8) {
      char text[40];
      // Nine significant digits hide tiny differences of computing: 553226.1234 and 553226.1233
      // both become 553226.123.
      std::snprintf(text, sizeof text, "%.9g", value.dblVal);
      return text;
    }
    // Objects and lists are only named by their sort, so a change inside them doesn't show in this
    // text. Both have to be caught before the conversion to text.
    if (value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH) return "object";
    if (value.IsNull() || value.IsEmpty()) return "-";
    if (value.vt & VT_ARRAY) return "list";
    if (FAILED(value.ChangeType(VT_BSTR))) return "?";
    std::string text = os::ToUtf8(value.Text());
    // A line break inside a value would split the one line that an object has.
    std::ranges::replace(text, '\n', ' ');
    return text;
  }
  // A short sign for its bytes: it tells whether shapes differ, not where.
  static std::string TextOf(const Ref<IHostGeometry>& shape) {
    std::vector<std::byte> bytes;
    const Ref<IStream> stream = com::NewMemoryStream();
    if (!shape || FAILED(com::SaveObject(stream, shape, false))) return " no shape";
    // Writing has left the position at the end, where there would be nothing to read.
    stream->Seek(0, 0, nullptr);
    com::ReadAll(stream, &bytes);
    uint64_t sum = 14695981039346656037u;
    // Each step depends on the sum so far, so the order of the bytes matters too. The unsigned
    // product simply wraps round when it overflows.
    for (const std::byte byte : bytes) sum = (sum ^ static_cast<uint64_t>(byte)) * 1099511628211u;
    // Only the last six decimal digits are kept, without leading zeros: 5000042 becomes 42.
    // Different shapes may meet in the same remainder, so the number of bytes stands beside it.
    return " shape " + std::to_string(bytes.size()) + "/" + std::to_string(sum % 1000000);
  }
  template <class Dataset>
  static std::string NameOf(const Ref<Dataset>& dataset) {
    String name;
    dataset->GetName(name.Out());
    return os::ToUtf8(name.view());
  }

  std::set<std::string> lines_;
};

}  // namespace program
