/*
 * Writes survey points to text files through the converter and checks the bytes, return codes and
 * log; several tests read the file back through an import template and expect the same values.
 * Exporting builds the data: AddPoint fills the container, To hands the converter the target
 * system, unit and decimals, and Export then writes with the current export template. Settings and
 * template changes last for the rest of a test, so a later Export works with what earlier calls
 * left. SiteGrid builds its data by hand, for coordinates whose system is unknown.
 */
#include "idl/exchange_merger.h"
#include "os/locale.h"
#include "textport/testing/text_converter.h"

namespace {

using namespace textport_testing;

struct Exporting : Converter {
  Exporting() : Converter(32118) {}
  // Every call adds a point set and a coordinate set of its own, so points of one container may
  // have different systems. The numbers count in the unit of the given reference.
  void AddPoint(int32_t reference, const char16_t* name, std::optional<double> x, std::optional<double> y,
                double z, std::optional<double> m0 = {}) {
    const auto points = Add(CLSID_KVPointDataSet), coordinates = Add(CLSID_KVCoordinateDataSet);
    coordinates.As<ICoordinateDataSet>()->putref_SpatialReference(ProjectedReference(reference));
    Ref<IDXDataObject> point, coordinate;
    points->CreateObject(point.Out());
    coordinates->CreateObject(coordinate.Out());
    point.As<IKVPoint>()->put_Name(String(name).get());
    const auto place = coordinate.As<ISurveyCoordinate>();
    // A missing value isn't put at all, so the coordinate has no easting rather than an easting of
    // 0.
    if (x) place->put_Easting(Variant(*x));
    if (y) place->put_Northing(Variant(*y));
    place->put_Height(Variant(z));
    if (m0) place->put_M0(Variant(*m0));
    // The name stands on the point and the numbers on the coordinate; this link is what brings
    // them into one line of the file.
    coordinate->AddParentObject(point, -1);
  }
  Ref<IDXDataObjectSet> Add(const CLSID& clsid) {
    const auto set = New<IDXDataObjectSet>(clsid);
    EXPECT_EQ(container->AddObjectSet(set), S_OK);
    return set;
  }
  // Has to come before Export, which fails without a unit. The last call holds until the next one.
  void To(const Ref<IHostSpatialReference>& reference, voskSurveyUOMType type, int32_t unit,
          int32_t precision) {
    const auto settings = converter.As<ISurveyExportSettings>();
    settings->putref_SpatialReference(reference);
    settings->SetUnit(type, Unit(unit), precision);
  }
  Ref<IDataObjectContainer> container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
};

TEST_F(Exporting, CoordinatesAreInTheChosenSystemAndUnit) {
  std::string file;
  AddPoint(32118, u"P1", 300000, 60000, 10);
  EXPECT_EQ(Export(container, &file), E_FAIL);  // no unit
  EXPECT_FALSE(os::FileExists(com::testing::CaseFolder() / u"exported.txt"));
  To(ProjectedReference(2263), voskSurveyUOMPCSCoordinate, voskSurveySRLengthUSSurveyFoot, 3);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  // 300000 m * 3937 / 1200 = 984250 feet, 60000 m = 196850 and 10 m = 32.808. The tab behind the
  // height leads to the empty Date cell.
  EXPECT_EQ(file,
            "Ascii Data File\r\nName\tEasting\tNorthing\tElevation\tDate\t\r\n"
            "P1\t984250.000\t196850.000\t32.808\t\r\nWritten by Vosk Benchwise\r\n");
  const std::string feet = file;
  // The chosen unit wins over that of the system: 2263 counts in feet, yet the file has the metres
  // again.
  To(ProjectedReference(2263), voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 3);
  EXPECT_EQ(Export(container, &file), S_OK);
  EXPECT_NE(file.find("P1\t300000.000\t60000.000\t10.000\t"), std::string::npos) << file;

  // The way back.
  const auto definition = AddImportTemplate({voskSurveyAIWColumnPointID, voskSurveyAIWColumnEastingX,
                                             voskSurveyAIWColumnNorthingY, voskSurveyAIWColumnHeightZ},
                                            voskSurveySRLengthUSSurveyFoot);
  definition.As<IAsciiImportWizardDelimiterDefinition>()->put_DelimitedByTab(VARIANT_TRUE);
  // Two lines at the top, the header and the column titles, and one at the bottom, the footer,
  // aren't points.
  definition->put_IgnoreAtTop(2);
  definition->put_IgnoreAtBottom(1);
  EXPECT_EQ(Import(feet), S_OK) << log;
  // Three decimals of a foot are off by up to 0.0005 feet, which is 0.00015 m, so the tolerance
  // must be a little wider than that.
  EXPECT_NEAR(Place(u"P1")[0], 300000, 2e-4);
  EXPECT_NEAR(Place(u"P1")[2], 10, 2e-4);
}

// It counts in metres everywhere else. Feet were written and read as such, 3.28 times off.
struct SiteGrid : Converter {
  SiteGrid() : Converter(0) {}
};

TEST_F(SiteGrid, FeetAreConvertedThere) {
  std::string file;
  const auto container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
  const auto points = New<IDXDataObjectSet>(CLSID_KVPointDataSet);
  const auto coordinates = New<IDXDataObjectSet>(CLSID_KVCoordinateDataSet);
  const auto unknown = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  const auto settings = converter.As<ISurveyExportSettings>();
  Ref<IDXDataObject> point, coordinate;
  for (const auto& set : {points, coordinates}) EXPECT_EQ(container->AddObjectSet(set), S_OK);
  coordinates.As<ICoordinateDataSet>()->putref_SpatialReference(unknown);
  points->CreateObject(point.Out());
  coordinates->CreateObject(coordinate.Out());
  point.As<IKVPoint>()->put_Name(String(u"P1").get());
  coordinate.As<ISurveyCoordinate>()->put_Easting(Variant(1200.0));
  coordinate.As<ISurveyCoordinate>()->put_Northing(Variant(2400.0));
  coordinate.As<ISurveyCoordinate>()->put_Height(Variant(12.0));
  coordinate->AddParentObject(point, -1);
  settings->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthUSSurveyFoot), 3);
  // Both targets must give the same line, 1200 * 3937 / 1200 = 3937: from an unknown system
  // nothing can be projected, and just the unit changes.
  for (const auto& reference : {unknown, ProjectedReference(2263)}) {  // a system in feet
    settings->putref_SpatialReference(reference);
    EXPECT_EQ(Export(container, &file), S_OK) << log;
    EXPECT_NE(file.find("P1\t3937.000\t7874.000\t39.370\t"), file.npos) << file;
  }

  AddImportTemplate({voskSurveyAIWColumnPointID, voskSurveyAIWColumnEastingX, voskSurveyAIWColumnNorthingY,
                     voskSurveyAIWColumnHeightZ},
                    voskSurveySRLengthUSSurveyFoot);
  // Here the numbers come back without a rounding loss, as 39.37 * 1200 / 3937 is 12, hence the
  // narrow tolerances.
  EXPECT_EQ(Import("P1,3937,7874,39.37\n"), S_OK) << log;
  const auto place = Place(u"P1");
  EXPECT_NEAR(place[0], 1200, 1e-6);
  EXPECT_NEAR(place[1], 2400, 1e-6);
  EXPECT_NEAR(place[2], 12, 1e-6);
}

// Who reads the file takes M0 in the unit of its system.
TEST_F(Exporting, AccuraciesGoWithTheSystem) {
  std::string file;
  // An accuracy of 0.02 m given in the feet of 2263, about 0.0656. It has to be 0.02 again in a
  // system that counts in metres.
  AddPoint(2263, u"P1", 984250, 196850, 10, 0.02 * 3937 / 1200);
  Ref<ISurveyFormatTemplate> current;
  Ref<IAsciiExportDefinition> format;
  ASSERT_EQ(Templates()->get_CurrentTemplate(voskSurveyDataExport, current.Out()), S_OK);
  current.As<IAsciiFormatTemplate>()->get_AsciiExportDefinition(format.Out());
  const auto fields = New<IHostFields>(CLSID_HostFields);
  const auto m0 = New<IHostFieldEdit>(CLSID_HostField);
  m0->put_Name(String(u"M0").get());
  m0->put_Type(hostFieldDouble);
  fields.As<IHostFieldsEdit>()->AddField(m0.As<IHostField>());
  // M0 becomes the sole column, so a line of the file is nothing but the accuracy and can be
  // searched with its line breaks.
  format->put_ExportedFieldColumn(fields);
  To(ProjectedReference(32118), voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 3);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  EXPECT_NE(file.find("\r\n0.020\r\n"), std::string::npos) << file;
  // One decimal would turn 0.02 into 0.0, an accuracy that claims perfection.
  To(ProjectedReference(32118), voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 1);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  EXPECT_NE(file.find("\r\n0.02\r\n"), std::string::npos) << "places are rounded, not accuracies: " << file;
}

TEST_F(Exporting, TheOlderFileStaysUntilTheNewOneIsComplete) {
  const os::Path folder = com::testing::CaseFolder();
  // Counts what lies in the folder, so that a half-written file left beside the old one would
  // show.
  const auto files = [&] {
    std::vector<os::FileInfo> entries;
    EXPECT_TRUE(os::ListFolder(folder, &entries).ok());
    return entries.size();
  };
  std::string file;
  AddPoint(32118, u"P1", 300000, 60000, 10);
  To(ProjectedReference(32118), voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 3);
  EXPECT_EQ(Export(container, &file), S_OK);
  // Export gets the same string again below, so the old text needs a copy.
  const std::string before = file;
  const std::size_t count = files();
  tracker->Cancel();
  EXPECT_EQ(Export(container, &file), E_ABORT);
  EXPECT_EQ(file, before);
  EXPECT_EQ(files(), count);
}

// Whatever separates the columns, their values come back.
TEST_F(Exporting, SeparatorsDivideNothingElse) {
  // German numbers have a decimal comma, which collides with commas between columns; a point
  // between columns collides with the decimal point instead.
  os::SetUserLocale(os::Locale::Of("de-DE"));
  Ref<ISurveyFormatTemplate> current;
  Ref<IAsciiExportDefinition> format;
  EXPECT_EQ(Templates()->get_CurrentTemplate(voskSurveyDataExport, current.Out()), S_OK);
  EXPECT_EQ(current.As<IAsciiFormatTemplate>()->get_AsciiExportDefinition(format.Out()), S_OK);
  const auto definition = AddImportTemplate({voskSurveyAIWColumnPointID, voskSurveyAIWColumnEastingX,
                                             voskSurveyAIWColumnNorthingY, voskSurveyAIWColumnHeightZ});
  const auto separators = definition.As<IAsciiImportWizardDelimiterDefinition>();
  // Each case sets its own character. Were the comma still on, it would split decimal commas as
  // well.
  separators->put_DelimitedByComma(VARIANT_FALSE);
  definition->put_IgnoreAtTop(2);
  definition->put_IgnoreAtBottom(1);
  To(ProjectedReference(32118), voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 3);
  std::string file;
  // The characters are those at which the import splits, so the type called Semikolon goes with a
  // comma here. A separator or a line break within a name becomes an underscore: "BM,3" with its
  // line break is written as "BM_3_".
  const struct {
    voskSurveyAsciiExportDelimiterType type;
    const char16_t *character, *name, *written;
  } cases[] = {{voskSurveyAE_DT_Tabulator, u"\t", u"BM 1", u"BM 1"},
               {voskSurveyAE_DT_Semikolon, u",", u"BM 2", u"BM 2"},
               {voskSurveyAE_DT_Semikolon, u",", u"BM,3\n", u"BM_3_"},
               {voskSurveyAE_DT_Space, u" ", u"BM 4", u"BM_4"},
               {voskSurveyAE_DT_Point, u".", u"BM 5", u"BM 5"}};
  for (const auto& [type, character, name, written] : cases) {
    // A fresh container, or the points of earlier cases would be written again.
    container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
    AddPoint(32118, name, 300000.125, 60000.25, 10.5);
    format->put_DelimiterType(type);
    separators->put_DelimitedByCharacters(String(character).get());
    // S_FALSE tells that a name had to be changed. The view makes this a comparison of the text
    // and not of two pointers.
    EXPECT_EQ(Export(container, &file), std::u16string_view(name) == written ? S_OK : S_FALSE) << log;
    EXPECT_EQ(Import(file), S_OK) << log << file;
    // The values are exact in binary and need at most the three decimals asked for, so they can be
    // compared without a tolerance.
    EXPECT_EQ(Place(written), (std::array{300000.125, 60000.25, 10.5})) << file;
  }
  os::SetUserLocale(os::Locale::Of("en-US"));
  // The template still has the point as separator from the last case. "BM 5" has no point in it,
  // so the numbers alone bring the S_FALSE.
  EXPECT_EQ(Export(container, &file), S_FALSE) << "points in numbers and between them";
}

// People type a header without Return at its end. The first point was "Harbour101" in the file.
TEST_F(Exporting, TheFirstPointBeginsItsLine) {
  Ref<ISurveyFormatTemplate> current;
  Ref<IAsciiExportDefinition> format;
  std::string file;
  ASSERT_EQ(Templates()->get_CurrentTemplate(voskSurveyDataExport, current.Out()), S_OK);
  ASSERT_EQ(current.As<IAsciiFormatTemplate>()->get_AsciiExportDefinition(format.Out()), S_OK);
  format->put_Header(String(u"Harbour").get());
  // Without the titles the first point comes right behind the header, which is where the line
  // break is needed.
  format->put_ExportColumnHeader(VARIANT_FALSE);
  AddPoint(32118, u"101", 300000, 60000, 10);
  To(ProjectedReference(32118), voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 3);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  EXPECT_TRUE(file.starts_with("Harbour\r\n101\t")) << file;
}

// In the code page both Greek names would be "???", and one point to whoever reads the file.
TEST_F(Exporting, NamesBeyondTheCodePageComeBack) {
  const std::pair<const char16_t*, double> points[] = {
      {u"S\u00FCd", 10}, {u"\u03B1\u03B2\u03B3", 11}, {u"\u03B1\u03B2\u03B4", 12}};
  // The place is the same for all three, and the height tells them apart. The Greek names differ
  // in their last letter alone.
  for (const auto& [name, height] : points) AddPoint(32118, name, 300000, 60000, height);
  To(ProjectedReference(32118), voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 3);
  std::string file;
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  const auto definition = AddImportTemplate({voskSurveyAIWColumnPointID, voskSurveyAIWColumnEastingX,
                                             voskSurveyAIWColumnNorthingY, voskSurveyAIWColumnHeightZ});
  definition.As<IAsciiImportWizardDelimiterDefinition>()->put_DelimitedByTab(VARIANT_TRUE);
  definition->put_IgnoreAtTop(2);
  definition->put_IgnoreAtBottom(1);
  EXPECT_EQ(Import(file), S_OK) << log << file;
  for (const auto& [name, height] : points) EXPECT_EQ(Place(name)[2], height) << file;
}

TEST_F(Exporting, MissingValuesAreEmptyCells) {
  std::string file;
  // An easting of 500000 is the central meridian of UTM zone 32, so the longitude must be 9
  // degrees.
  AddPoint(32632, u"B", 500000, 5000000, 10);
  // Half a position can't be transformed, so the easting that is there is left out too. The height
  // doesn't depend on it and stays.
  AddPoint(32632, u"A", 500000, {}, 12);
  const Ref<IHostSpatialReference> geographic = GeographicReference(4326);
  To(geographic, voskSurveyUOMGCSCoordinate, voskSurveySRSurveyAngleDegree, 6);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  EXPECT_NE(file.find("B\t9.000000\t45.153477\t10.000000\t\r\nA\t\t\t12.000000\t\r\n"), std::string::npos)
      << file;
}

}  // namespace
