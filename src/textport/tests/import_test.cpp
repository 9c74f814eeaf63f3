/*
 * Feeds short texts to the import and checks the return code, the points that come into the survey
 * and the words of the log. A test first adds a template that says what each column holds; Import
 * then reads the text as points.txt with the current template. S_OK means nothing to complain
 * about, S_FALSE goes with warnings, and an error code means that the file was refused or the
 * import cancelled. Points stay in the survey between the imports of one test, while the log tells
 * of the last import alone. Many cases come in pairs, a file that must raise a warning and a
 * similar one that must not.
 */
#include <cmath>

#include "textport/testing/text_converter.h"

namespace {

using namespace textport_testing;
constexpr int kName = voskSurveyAIWColumnPointID, kEast = voskSurveyAIWColumnEastingX,
              kNorth = voskSurveyAIWColumnNorthingY, kHeight = voskSurveyAIWColumnHeightZ;

struct Importing : Converter {};

TEST_F(Importing, LinesBecomePoints) {
  EXPECT_EQ(Import("P1,1,2"), E_UNEXPECTED);
  EXPECT_EQ(log, "ERROR: There is no import template. Create one under Properties.\r\n");
  AddImportTemplate({kName, kEast, kNorth, kHeight})->put_IgnoreAtTop(1);
  EXPECT_EQ(Import("Name,E,N,H\r\n\r\nP1,100.5,200.25,10\r\nP2,110,210,\r\nP3,abc,220,5\r\nP4,,,7\r\n"),
            S_FALSE);
  EXPECT_EQ(Place(u"P1"), (std::array{100.5, 200.25, 10.0}));
  EXPECT_TRUE(std::isnan(Place(u"P2")[2]));
  EXPECT_TRUE(std::isnan(Place(u"P3")[1]));
  EXPECT_TRUE(std::isnan(Place(u"P4")[0]));
  EXPECT_EQ(Place(u"P4")[2], 7);
  EXPECT_TRUE(log.starts_with(
      "WARNING: Line No: 5 of points.txt: \"abc\" can't be read. The point gets no coordinate."))
      << log;
  // The first warning begins at 0, so a search from 1 finds a second one.
  EXPECT_EQ(log.find("WARNING", 1), std::string::npos);
}

TEST_F(Importing, FilesWithAnotherDecimalSignSaySo) {
  const auto separators =
      AddImportTemplate({kName, kEast, kNorth}).As<IAsciiImportWizardDelimiterDefinition>();
  // With the comma still on, "100,5" would be two cells and the decimal sign would go unnoticed.
  separators->put_DelimitedByComma(VARIANT_FALSE);
  separators->put_DelimitedBySemicolon(VARIANT_TRUE);
  // No other line could be read, so this is a failure and not the S_FALSE of a file with some good
  // lines.
  EXPECT_EQ(Import("P1;100,5;200,25\n"), E_FAIL);
  EXPECT_TRUE(
      log.starts_with("WARNING: Line No: 1 of points.txt: \"100,5\" can't be read. The decimal sign is "
                      "'.'. The point gets no coordinate."))
      << log;
}

TEST_F(Importing, ZerosAloneAreNoPosition) {
  AddImportTemplate({kName, kEast, kNorth, kHeight});
  // One zero is a place on an axis and passes without a warning.
  EXPECT_EQ(Import("P1,100,0,5\n"), S_OK) << log;
  EXPECT_EQ(Place(u"P1"), (std::array{100.0, 0.0, 5.0}));
  // "0.000" is a zero like "0". P1 exists from the import before, and P2 is new and brings the one
  // coordinate, its height.
  EXPECT_EQ(Import("P1,0,0.000,0\nP2,0,0,7\n"), S_FALSE);
  EXPECT_EQ(
      log,
      "WARNING: Line No: 1 of points.txt: Easting and northing are 0. The point gets no coordinate.\r\n"
      "WARNING: Line No: 2 of points.txt: Easting and northing are 0. The point gets its height only.\r\n"
      "INFO: 1 new points, 1 existing points, 1 coordinates, 0 setups, 0 measurements, 0 features.\r\n");
  EXPECT_TRUE(std::isnan(Place(u"P2")[0]));
  EXPECT_EQ(Place(u"P2")[2], 7);

  // A site's own grid may begin at its first peg.
  converter.As<ISurveyImportSettings>()->putref_SpatialReference(
      New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem));
  EXPECT_EQ(Import("P3,0,0,0\n"), S_OK) << log;
  EXPECT_EQ(Place(u"P3"), (std::array{0.0, 0.0, 0.0}));
}

// Free stations would hold such control as exact, and ask for what the list has.
TEST_F(Importing, OneFigureIsTheStandardDeviation) {
  AddImportTemplate({kName, kEast, kNorth, kHeight, voskSurveyAIWColumnM0});
  // 0.02 serves for position and height alike. A 1 isn't taken as a deviation, so P2 gets none.
  EXPECT_EQ(Import("P1,100,200,10,0.02\nP2,300,200,10,1\n"), S_OK) << log;
  EXPECT_NEAR(Number(Find(u"P1"), &IKVPoint::get_StdDevPosition), 0.02, 1e-9);
  EXPECT_NEAR(Number(Find(u"P1"), &IKVPoint::get_StdDevHeight), 0.02, 1e-9);
  EXPECT_TRUE(std::isnan(Number(Find(u"P2"), &IKVPoint::get_StdDevPosition))) << "its cofactors aren't there";
  // P2 exists by now, and a later file may still give it the deviation that it lacked.
  EXPECT_EQ(Import("P2,300,200,10,0.01\n"), S_OK) << "corrected: " << log;
  EXPECT_NEAR(Number(Find(u"P2"), &IKVPoint::get_StdDevPosition), 0.01, 1e-9);
}

// What a device leaves behind that lost its power, and text in an encoding that the file doesn't tell.
TEST_F(Importing, NamesAreText) {
  AddImportTemplate({kName, kEast, kNorth});
  const std::string longName(33, 'x');
  // The length of 6 is needed, as the string would otherwise end at its first character, the zero.
  // The 512 zeros at the end are passed over without a warning of their own.
  EXPECT_EQ(Import("P1,1,2\nP" + std::string("\0,3,4\n", 6) + longName + ",5,6\n" + std::string(512, '\0')),
            S_FALSE);
  EXPECT_EQ(
      log,
      "WARNING: Line No: 2 of points.txt: The point name isn't text.\r\n"
      "WARNING: Line No: 3 of points.txt: The point name has more than 32 characters.\r\n"
      "INFO: 1 new points, 0 existing points, 1 coordinates, 0 setups, 0 measurements, 0 features.\r\n");
}

// As editors here save, and as older programs do.
TEST_F(Importing, NamesAreTheSameInBothEncodings) {
  AddImportTemplate({kName, kEast, kNorth});
  EXPECT_EQ(Import("Gr\xC3\xBCn,1,2\n"), S_OK) << log;
  // In UTF-8 the letter is the two bytes C3 BC, in the Western code page the single byte FC. The
  // second import has to meet the point of the first.
  EXPECT_EQ(Import("Gr\xFCn,1,2\n"), S_OK) << log;
  EXPECT_EQ(Count(u"Point"), 1);
  EXPECT_EQ(Place(u"Gr\u00FCn")[0], 1);
}

// The last template stays the current one.
TEST_F(Importing, FilesThatDontFitTheTemplateAreRefused) {
  AddImportTemplate({kName, kEast, kNorth, kHeight});
  // Commas split this into "1001;300000", "5;60000", "2;10" and "1": four cells as the template
  // wants, but no coordinates.
  EXPECT_EQ(Import("1001;300000,5;60000,2;10,1\n"), E_FAIL);
  // Without a comma a whole line is one cell. When that is so on every line, it isn't taken for a
  // list of names.
  EXPECT_EQ(Import("1001;300000.5;60000.2;10.1\n1002;300001.5;60001.2;10.2\n"), E_FAIL);
  EXPECT_TRUE(
      log.ends_with("ERROR: The import template \"New Template\" doesn't fit points.txt. Choose "
                    "another one under Properties.\r\n"))
      << log;
  EXPECT_EQ(Count(u"Point"), 0);

  // A name alone may be meant.
  EXPECT_EQ(Import("P1,1,2,3\nP9\nP8,\nP7,,,\n"), S_FALSE);
  EXPECT_EQ(Count(u"Point"), 4);
  EXPECT_TRUE(
      log.starts_with("WARNING: Line No: 2 of points.txt: \"P9\" is all that stands there. The point "
                      "gets no coordinate.\r\nINFO"))
      << log;
  EXPECT_EQ(Import("P1,1,2,3\nP2,1,2\n"), S_OK) << log;
  // The same text as before without the last line break: now the missing height may have been cut
  // off.
  EXPECT_EQ(Import("P1,1,2,3\nP2,1,2"), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: Line No: 2 of points.txt: The file seems to break off here.")) << log;
  // "3.50" shows that the numbers are padded to two decimals, so "3.5" at the very end looks cut.
  // After "3.125" below it may be whole.
  EXPECT_EQ(Import("P3,1,2,3.50\nP4,1,2,3.5"), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: Line No: 2 of points.txt: The file seems to break off here.")) << log;
  for (const char* whole : {"P5,1,2,3.125\nP6,1,2,3.5", "P5,1,2,3.125,St. Ann,tower\nP6,1,2,3.5,church",
                            "P5,1,2,3.125\nP7,1,2,3.50\nP8,1,2,,\n"})
    EXPECT_EQ(Import(whole), S_OK) << whole << log;
  EXPECT_EQ(Import("\n"), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: Nothing of the file has come into the survey.")) << log;
}

TEST_F(Importing, AlignedNumbersMoveTheColumns) {
  // The blank before a number makes an empty first cell, for which the leading 0 stands.
  const auto lines = AddImportTemplate({0, kName, kEast, kNorth}).As<IAsciiImportWizardDelimiterDefinition>();
  lines->put_DelimitedBySpace(VARIANT_TRUE);
  lines->put_TreatConsecutiveDelimitersAsOne(VARIANT_TRUE);
  EXPECT_EQ(Import(" 998 1 2\n 999 1 3\n"), S_OK) << log;
  // 1000 fills the space of the blank, so it lands in the first column and the 1 behind it becomes
  // the name.
  EXPECT_EQ(Import(" 999 1 3\n1000 1 4\n1001 1 5\n"), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: Line No: 2 of points.txt: It begins without a blank")) << log;
}

TEST_F(Importing, ValuesThatSlipIntoOtherColumnsAreTold) {
  const auto lines = AddImportTemplate({kName, kEast, kNorth, kHeight});
  const auto separators = lines.As<IAsciiImportWizardDelimiterDefinition>();
  separators->put_DelimitedBySpace(VARIANT_TRUE);
  // Remarks may differ in length from line to line and begin with a number, as long as the columns
  // before them hold what they should.
  for (const char* remarks :
       {"P1 112.5 230.25 9.9\nP2 113 230.25 9.9 7 trees\nP4 113.5 230.25 9.9 0.35 oak\n",
        "P1 112.5 230.25 9.9 0.01\nP2 113 230.25 9.9 0.02\n", "P5 112 230 9 0.35 oak\nP6 113 230 9\n"})
    EXPECT_EQ(Import(remarks), S_OK) << remarks << log;
  // The blank in "BM 7" makes BM the name and 7 the easting. Each cell can still be read, so just
  // the comparison with the line before tells.
  EXPECT_EQ(Import("P3 111.5 230.25 9.9\nBM 7 112.5 230.25 9.9\n"), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: Line No: 2 of points.txt: Its values seem to stand in the wrong"))
      << log;

  lines->put_DelimiterType(voskSurveyAIW_DT_Position);
  SetColumns(lines, {kName, kEast, kNorth, voskSurveyAIWColumnUnused, voskSurveyAIWColumnUnused},
             {5, 7, 6, 8, 4});
  EXPECT_EQ(Import("A 7  99.500 230.25 old oaks\nB 7  99.500 230.25 oak\n"), S_OK) << log;
  // The first five characters of the second line are "5   1": the name takes the 1 of 100.500, and
  // an easting of 0.5 is left.
  EXPECT_EQ(Import("4    99.500 230.25\n5   100.500 230.25\n"), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: Line No: 2 of points.txt: Its values seem to stand in the wrong"))
      << log;
}

// The template was made for a file without them.
TEST_F(Importing, HeightsThatBecomeNamesAreTold) {
  AddImportTemplate({kNorth, kEast, kName, voskSurveyAIWColumnUnused});
  EXPECT_EQ(Import("100.25,200.25,216.81,CL1,KERB\n100.50,200.50,216.35,CL2,KERB\n"), S_FALSE) << log;
  AddImportTemplate({kNorth, kEast, kName});
  // Adding a second template doesn't make it the current one, so it has to be chosen.
  EXPECT_EQ(Templates()->SetCurrentTemplate(2), S_OK);
  // Names may look like heights. Plain words behind them don't make them wrong, whereas CL1 and
  // CL2 below look like names themselves.
  for (const char* names :
       {"100.25,200.25,12.1,oak\n100.50,200.50,12.2,lime\n", "100.25,200.25,12.01\n100.50,200.50,12.02\n",
        "100.25,200.25,12.03,oak\n100.50,200.50,12.04,lime\n100.75,200.75,12.05,oak\n"})
    EXPECT_EQ(Import(names), S_OK) << names << log;
  EXPECT_EQ(Import("100.25,200.25,216.81,CL1\n100.50,200.50,216.35,CL2\n"), S_FALSE);
  EXPECT_TRUE(
      log.starts_with("WARNING: Line No: 2 of points.txt: The name seems to be \"CL2\", not \"216.35\""))
      << log;
}

TEST_F(Importing, NothingStaysOfFilesThatFail) {
  AddImportTemplate({kName, kEast});
  EXPECT_EQ(Import("P1,1"), E_FAIL);
  EXPECT_NE(log.find("Correct coordinate columns"), std::string::npos);
  AddImportTemplate({kName, kHeight});
  // With the first template still current the import would fail for its columns before the
  // cancelling could show.
  EXPECT_EQ(Templates()->SetCurrentTemplate(2), S_OK);
  tracker->Cancel();
  EXPECT_EQ(Import("P1,1"), E_ABORT);
  EXPECT_EQ(Count(u"Point"), 0);
}

// Heights grow from 99.95 to 100.05 in the middle of the file.
TEST_F(Importing, FixedColumnsAreReadToTheEnd) {
  const auto definition = AddImportTemplate({});
  definition->put_DelimiterType(voskSurveyAIW_DT_Position);
  // The height column has 6 characters, enough for " 99.95" but one short for " 100.05". The last
  // column must therefore reach to the end of the number, or 100.05 would become 100.0.
  SetColumns(definition, {kName, kEast, kNorth, kHeight}, {4, 9, 9, 6});
  std::string file;
  for (int i = 1; i <= 200; ++i) {
    char line[64];
    std::snprintf(line, sizeof(line), "%4d%9.2f%9.2f %.2f\n", i, 1000.0 + i, 2000.0,
                  i > 60 && i <= 140 ? 100.05 : 99.95);
    file += line;
  }
  EXPECT_EQ(Import(file + " 201  1201.00  2000.00\n"), S_OK) << log;
  EXPECT_TRUE(log.starts_with("INFO: 201 new points")) << log;
  EXPECT_EQ(Place(u"101"), (std::array{1101.0, 2000.0, 100.05}));

  // Of a file with more columns those are read that the template knows.
  SetColumns(definition, {kName, kEast, kNorth}, {4, 9, 9});
  EXPECT_EQ(Import(" 301  1301.00  2000.00 100.05\n"), S_OK) << log;
  EXPECT_EQ(Place(u"301")[1], 2000);
}

struct ImportingFeet : Converter {
  ImportingFeet() : Converter(2263) {}
};

TEST_F(ImportingFeet, NumbersHaveTheUnitOfTheTemplate) {
  AddImportTemplate({kName, kEast, kNorth, kHeight});
  // The template counts in metres as no other unit was given, while the survey counts in feet:
  // 300000 * 3937 / 1200 = 984250.
  EXPECT_EQ(Import("Q,300000,60000,10"), S_OK) << log;
  const auto place = Place(u"Q");
  EXPECT_NEAR(place[0], 984250, 1e-6);
  EXPECT_NEAR(place[1], 196850, 1e-6);
  EXPECT_NEAR(place[2], 32.808333, 1e-6);
}

}  // namespace
