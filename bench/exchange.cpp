// Importing a text file of points against storing and managing the same points in an edit session, and how
// long ten times as many take. Exporting them again, chosen by their IDs.
#include <cstdio>
#include <cstdlib>

#include "bench/measure.h"
#include "common/objects/survey_fields.h"
#include "os/text.h"
#include "textport/testing/text_converter.h"
#include "transferdesk/collection/export_collection.h"

namespace {

using namespace textport_testing;

// Measures three ways of handling points in one dataset that fills up as they run. ExportFirst
// asks for IDs from 1 upwards, so enough points must have been imported before it, and ImportFile
// needs an import template to be in place.
struct Exchange : Converter {
  // Points in an order of their own, as the editor stores them.
  double StoreDirectly(int count) {
    // The edit session and the classes are looked up before the clock starts, so that only the
    // work on the points counts.
    const auto session = workspace.As<IHostWorkspaceEdit>();
    const auto pointClass = Class<ISurveyPointClass>(u"Point");
    const auto coordinateClass = Class<ICoordinateClass>(u"Coordinate");
    return Seconds([&] {
      std::vector<Ref<ISurveyPoint>> points;
      Ref<IStoreSurveyObjects> buffer;
      Ref<ISurveyObjectSketch> sketch;
      CHECK_OK(session->StartEditing(VARIANT_TRUE));
      CHECK_OK(session->StartEditOperation());
      CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, buffer.Out()));
      CHECK_OK(dataset->CreateSketch(sketch.Out()));
      for (int i = 0; i < count; ++i) {
        // The vector holds on to each point until the sketch is updated and the session has ended.
        // This reference is good for one pass only, as the next emplace_back may move the
        // elements.
        auto& point = points.emplace_back();
        Ref<ICoordinate> coordinate;
        CHECK_OK(pointClass->NewSurveyPoint(survey, point.Out()));
        CHECK_OK(point.As<IKVPoint>()->put_Name(String(os::FromUtf8("S" + std::to_string(i))).get()));
        CHECK_OK(coordinateClass->NewCoordinate(survey, coordinate.Out()));
        // A hundred points share a row: number 250 gets 1050 and 2002, since the second division
        // is one of integers.
        CHECK_OK(
            coordinate->SetPosition(Variant(1000.0 + i % 100), Variant(2000.0 + i / 100), Variant(10.0)));
        // The coordinate is stored before it is added to the point, and the point after that, so
        // the point is stored with its coordinate already attached.
        CHECK_OK(buffer->Store(coordinate));
        CHECK_OK(point.As<IKVPoint>()->AddCoordinate(coordinate.As<IKVCoordinate>()));
        CHECK_OK(buffer->Store(point));
        CHECK_OK(sketch->AddObject(point));
      }
      // The buffer is emptied before the sketch is updated, and both happen inside the edit
      // operation, so their cost is part of the result.
      CHECK_OK(buffer->Flush());
      CHECK_OK(sketch->Update(nullptr));
      CHECK_OK(session->StopEditOperation());
      CHECK_OK(session->StopEditing(VARIANT_TRUE));
    });
  }
  double ImportFile(int count, char letter) {
    std::string file;
    // The letter keeps the names of separate imports apart. With 'F', number 250 becomes the line
    // "F250,1050,2002,10", the same position that StoreDirectly gives it. The text is complete
    // before the clock starts.
    for (int i = 0; i < count; ++i) {
      file += letter + std::to_string(i) + ',' + std::to_string(1000 + i % 100) + ',' +
              std::to_string(2000 + i / 100) + ",10\n";
    }
    return Seconds([&] { EXPECT_EQ(Import(file), S_OK) << log; });
  }
  double ExportFirst(int count) {
    const auto points = Class<ISurveyClass>(u"Point");
    const auto reference = ProjectedReference(26943);
    const auto settings = converter.As<ISurveyExportSettings>();
    settings->putref_SpatialReference(reference);
    settings->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthMeter), 3);
    return Seconds([&] {
      Ref<IIDSet> ids;
      String field, list;
      transferdesk::ExportCollection collection;
      const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
      CHECK_OK(dataset->CreateIDSet(ids.Out()));
      // The IDs are counted up from 1 instead of being read from the dataset. Should points be
      // missing there, the check of the exported lines below fails.
      for (int32_t id = 1; id <= count; ++id) ids->AddID(id, nullptr);
      CHECK_OK(common::GetSurveyFieldName(points, voskSurveyObjectSFID, &field));
      CHECK_OK(ids->get_QueryString(800, list.Out()));
      CHECK_OK(filter->put_WhereClause(String(field.str() + u" IN (" + list.str() + u")").get()));
      // The collection is opened first, then the dataset within it, and only then do points and
      // linked features go in.
      CHECK_OK(collection.Begin());
      CHECK_OK(collection.BeginDataset(points));
      CHECK_OK(collection.AddPoints(points, filter, voskSurveyExportedCoordCurrent, reference));
      CHECK_OK(collection.AddLinkedFeatures(dataset));
      std::string file;
      CHECK_OK(Export(com::Ref(collection.container()), &file));
      // Each point needs a line of its own. More lines than points are accepted.
      EXPECT_GE(std::count(file.begin(), file.end(), '\n'), count);
    });
  }
};

// The order matters: both imports leave their points in the dataset, a tenth and then the full
// number, so the exports find all the IDs they ask for. Storing directly comes last and so can't
// burden the others with its points.
TEST_F(Exchange, Points) {
  const char* wanted = std::getenv("POINTS");
  const int count = wanted ? std::atoi(wanted) : 100'000;
  AddImportTemplate({voskSurveyAIWColumnPointID, voskSurveyAIWColumnEastingX, voskSurveyAIWColumnNorthingY,
                     voskSurveyAIWColumnHeightZ});
  const double few = ImportFile(count / 10, 'F');
  const double many = ImportFile(count, 'M');
  std::printf("%d points: imported in %.2f s, %.1f times as long as a tenth of them\n", count, many,
              many / few);
  // The result of the import shows at once, even when the output goes to a pipe and the export
  // takes long.
  std::fflush(stdout);
  const double half = ExportFirst(count / 2), all = ExportFirst(count);
  std::printf("%d points: exported in %.2f s, %.1f times as long as half of them\n", count, all, all / half);
  std::printf("%.2f times as long as storing and managing them\n", many / StoreDirectly(count));
}

}  // namespace
