/*
 * Checks what the pages and dialogs of the exchange propose, show and keep: units and roundings,
 * the summary, the quality of points and the transformation between datums. Functions such as
 * Propose and Summary are called directly, while pages are put on a property sheet with a
 * definition and worked by a driver. Its handler has to be lined up before DoModal, which returns
 * when the dialog has been closed, and so ends with the click that closes it. Choices are
 * remembered from one sheet to the next, so the order of the steps in the long test of units
 * matters.
 */
#include "idl/jobport.h"
#include "idl/sheetbox.h"
#include "transferdesk/core/unit_choices.h"
#include "transferdesk/summary.h"
#include "transferdesk/survey_set.h"
#include "transferdesk/tests/exchange_map.h"
#include "transferdesk/transformation/transformation_dialog.h"
#include "transferdesk/transformation/transformation_file.h"

namespace transferdesk::testing {
namespace {

// Formats have pages of their own, which read the definition, too.
TEST(Definition, EmptyTextsAreTextsAndSurveysEndWithAFailure) {
  const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
  BSTR file = nullptr;
  EXPECT_EQ(definition->get_Filename(&file), S_OK);
  // Many callers take a null BSTR for an empty text, and the comparison below might not tell them
  // apart, so the pointer is checked by itself.
  ASSERT_NE(file, nullptr);
  EXPECT_EQ(String::Adopt(file), u"");
  const auto surveys = com::Make<SurveySet>();
  Ref<ISurvey> survey;
  surveys->Reset();
  // The set is empty, so the first call already meets the end. It has to be a failure code:
  // S_FALSE would pass as a success with whoever loops until a call fails.
  EXPECT_EQ(surveys->Next(survey.Out()), E_FAIL);
}

// ---- units and roundings

TEST(Units, WhatWasChosenLastIsProposedAgain) {
  // The numbers are decimals: Meter is offered with 0 and 3, shown as 1.0 and 0.001, the feet with
  // 2 and 3. The two feet have names that begin alike, so looking for a beginning would find the
  // wrong one.
  const std::vector<OfferedUnit> lengths = {
      {u"Meter", {0, 3}}, {u"Foot (Clarke)", {2, 3}}, {u"Foot", {2, 3}}};
  const std::vector<OfferedUnit> angles = {{u"Degree", AllRoundings(true)}};
  constexpr auto kNothing = std::nullopt;
  // The first six members are what goes into Propose, the last two what has to come out. usualUnit
  // is a place in units, while usual is a number of decimals.
  struct {
    const std::vector<OfferedUnit>& units;
    std::u16string_view chosen;
    RememberedUnit remembered;
    std::size_t usualUnit;
    bool positions;
    int usual;
    std::u16string_view unit, rounding;
  } const cases[] = {
      {lengths, u"", {u"", kNothing}, 0, true, 3, u"Meter", u"0.001"},
      {lengths, u"", {u"", kNothing}, 2, true, 3, u"Foot", u"0.001"},
      {lengths, u"", {u"Foot", 2}, 2, true, 3, u"Foot", u"0.01"},
      {lengths, u"Foot", {u"Foot", 2}, 0, true, 3, u"Foot", u"0.01"},
      {lengths, u"Yard", {u"Yard", 0}, 0, true, 3, u"Meter", u"0.001"},
      {lengths, u"Yard", {u"Yard", 0}, 0, false, 3, u"Meter", u"1.0"},
      {angles, u"Meter", {u"Meter", 3}, 0, true, kMostAngleDecimals, u"Degree", u"0.000000001"},
  };
  // Foot with 2 decimals is remembered and offered, so 0.01 is proposed. Yard isn't offered, so
  // Meter takes its place, and the 0 decimals remembered with Yard depend on positions: for those
  // the usual 3 are proposed, 0.001, otherwise the 0 stays, 1.0. Likewise Meter means nothing
  // among the angles, which leaves Degree with its usual rounding.
  for (const auto& c : cases) {
    const ProposedUnit proposed = Propose(c.units, c.chosen, c.remembered, c.usualUnit, c.positions, c.usual);
    // Propose gives back places in the lists, not names or decimals: first that of the unit, then
    // that of the rounding within this unit.
    EXPECT_EQ(c.units[proposed.unit].name, c.unit);
    EXPECT_EQ(RoundingText(c.units[proposed.unit].roundings[proposed.rounding]), c.rounding);
  }
}

// Coordinates, distances and angles; a choice of the user stays.
TEST(Units, FirstOnesAreThoseOfTheSystem) {
  ui::Driver driver;
  // Opens the page on a new definition and returns the three units as they stand before person
  // does anything. A choice made in one call therefore shows in the result of a later one.
  const auto shown = [&](IHostSpatialReference* reference, const std::function<void()>& person = {},
                         const CLSID& format = CLSID_AsciiConverter) {
    const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
    const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    VARIANT_BOOL ok = VARIANT_FALSE;
    std::string text;
    definition->putref_SpatialReference(reference);
    definition->putref_SurveyConverter(New<ISurveyConverter>(format));
    sheet->AddObject(definition);
    EXPECT_EQ(sheet->AppendPage(CLSID_CoordinateUnitAndRoundingPP, VARIANT_FALSE), S_OK);
    driver.Next([&] {
      for (const int list : {IDC_COORDINATE_UNIT, IDC_DISTANCE_UNIT, IDC_ANGLE_UNIT})
        text += os::ToUtf8(driver.Text(list)) + "; ";
      if (person) person();
      // With a person the sheet is finished, which is what makes its choices remembered; without
      // one it is cancelled and leaves no trace. An empty handler counts as a person who agrees
      // with everything.
      driver.Click(person ? kFinish : kCancel);
    });
    EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgSinglePage, 0, nullptr, voskSurveyDlgStartupCenterScreen, 0,
                             0, &ok),
              S_OK);
    return text;
  };
  const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
  const auto metres = ProjectedReference(kZone32), feet = ProjectedReference(2263);
  EXPECT_EQ(shown(metres), "Meter; Meter; Degree; ");
  // A geographic system has its coordinates in degrees, but distances still need a length, so
  // Meter stands beside it.
  EXPECT_EQ(shown(degrees), "Degree; Meter; Degree; ");
  EXPECT_EQ(shown(feet, {}, CLSID_GeodimeterFormatConverter),
            "International Foot; International Foot; Degree; ")
      << "the only foot that it has";
  EXPECT_EQ(shown(metres, [] {}), "Meter; Meter; Degree; ");
  EXPECT_EQ(shown(feet), "US Survey Foot; US Survey Foot; Degree; ") << "nobody has chosen metres for it";
  // The unit is captured by value, since the parameter is gone when the handler runs. The steps
  // down the list are limited, so a unit that isn't offered ends the search too.
  const auto choose = [&](std::u16string_view unit) {
    return [&, unit] {
      ui::SetFocus(driver.Control(IDC_COORDINATE_UNIT));
      driver.Key(ui::VK_HOME);
      for (int i = 0; i < 50 && driver.Text(IDC_COORDINATE_UNIT) != unit; ++i) driver.Key(ui::VK_DOWN);
    };
  };
  // The result is still the proposal from before the choice. International Foot turns up in the
  // next line.
  EXPECT_EQ(shown(feet, choose(u"International Foot")), "US Survey Foot; US Survey Foot; Degree; ");
  EXPECT_EQ(shown(metres), "International Foot; Meter; Degree; ") << "no distances were exported";
  // The two feet differ by 2 parts in a million, which makes 4 ft at a coordinate of 2,000,000 ft.
  // A foot chosen last must therefore not displace the foot of the system.
  EXPECT_EQ(shown(feet, [] {}), "US Survey Foot; US Survey Foot; Degree; ") << "the other foot is 4 ft away";
  EXPECT_EQ(shown(metres), "International Foot; Meter; Degree; ") << "it is still meant there";
  EXPECT_EQ(shown(feet, choose(u"Meter")), "US Survey Foot; US Survey Foot; Degree; ");
  EXPECT_EQ(shown(metres, [] {}), "Meter; Meter; Degree; ");
  // Goes down the list and up again, so the page ends with the unit it began with. That must not
  // count as a choice.
  const auto lookAtOthers = [&] {
    ui::SetFocus(driver.Control(IDC_COORDINATE_UNIT));
    driver.Key(ui::VK_DOWN);
    EXPECT_NE(driver.Text(IDC_COORDINATE_UNIT), u"Meter");
    driver.Key(ui::VK_UP);
  };
  EXPECT_EQ(shown(metres, lookAtOthers), "Meter; Meter; Degree; ");
  // Meter was chosen for the system in feet three sheets ago. Agreeing to Meter for the metric
  // system and looking through its list haven't changed that.
  EXPECT_EQ(shown(feet), "Meter; US Survey Foot; Degree; ") << "somebody has chosen them for it";
  const auto round = [&] {
    ui::SetFocus(driver.Control(IDC_COORDINATE_ROUNDING));
    driver.Key(ui::VK_UP);
  };
  // The step up the list leads to eight decimals, and the next sheet has to begin with them.
  const auto isRounded = [&] { EXPECT_EQ(driver.Text(IDC_COORDINATE_ROUNDING), u"0.00000001"); };
  EXPECT_EQ(shown(degrees, round), "Degree; Meter; Degree; ");
  EXPECT_EQ(shown(degrees, isRounded), "Degree; Meter; Degree; ");
  EXPECT_EQ(shown(feet), "Meter; US Survey Foot; Degree; ") << "degrees have no metres to choose";
  // Takes the choice of metres back; the next line sees the system's own foot again and chooses
  // Meter once more, to have it remembered for what follows.
  EXPECT_EQ(shown(feet, choose(u"US Survey Foot")), "Meter; US Survey Foot; Degree; ");
  EXPECT_EQ(shown(feet, choose(u"Meter")), "US Survey Foot; US Survey Foot; Degree; ")
      << "no metres any more";

  const os::RegistryKey settings(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Kelvar\\DataExchange\\Settings");
  // Without this value a unit is still remembered, but not for which systems it was chosen. Meter
  // is then proposed for the system in feet, and after two sheets finished without a choice its
  // own foot is back.
  EXPECT_TRUE(settings.DeleteValue(u"Chosen Coordinate Units").ok());
  EXPECT_EQ(shown(feet, [] {}), "Meter; US Survey Foot; Degree; ") << "an earlier version's";
  EXPECT_EQ(shown(metres, [] {}), "Meter; Meter; Degree; ");
  EXPECT_EQ(shown(feet), "US Survey Foot; US Survey Foot; Degree; ");
}

TEST(Units, ChosenFeetAreToldAsThoseOfTheSystem) {
  const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
  const auto converter = New<ISurveyConverter>(CLSID_GeodimeterFormatConverter);
  converter.As<IGeodimeterUnitDefinition>()->SetUnit(voskSurveyUOMLength, Unit(voskSurveySRLengthFoot), 0);
  definition->putref_SurveyConverter(converter);
  // The converter is set to the same foot in both rounds. Only the coordinate system changes, and
  // with it the foot that the summary names: the American one for 2263, the international one for
  // a system in metres.
  for (const auto& [reference, text] : {std::pair(kZone32, u"read in International Foot and Grads."),
                                        std::pair(2263, u"read in US survey foot and Grads.")}) {
    definition->putref_SpatialReference(ProjectedReference(reference));
    EXPECT_TRUE(Summary(definition, false).ends_with(text)) << os::ToUtf8(Summary(definition, false));
  }
}

// As when the last job was in feet.
TEST(Units, TemplatesInAnotherUnitThanTheSystemAreTold) {
  const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
  ExchangeMap::AddImportTemplate();
  definition->putref_SurveyConverter(New<ISurveyConverter>(CLSID_AsciiConverter));
  // The template reads metres in both rounds. That agrees with the UTM zone, so nothing is added,
  // but not with 2263, where the summary has to warn.
  for (const auto& [reference, isTold] : {std::pair(kZone32, false), {2263, true}}) {
    definition->putref_SpatialReference(ProjectedReference(reference));
    const std::u16string text = Summary(definition, false);
    EXPECT_NE(text.find(u"\nLengths: Meter"), text.npos);
    EXPECT_EQ(text.find(u"but the coordinate system is in US survey foot!") != text.npos, isTold);
  }
}

// It is the one used last. Another office's file came in with eastings and northings exchanged, and without
// its first lines.
TEST(Summaries, TellHowTheTemplateReadsLines) {
  ExchangeMap::AddImportTemplate();
  const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
  const auto converter = New<ISurveyConverter>(CLSID_AsciiConverter);
  Ref<ISurveyFormat> format;
  Ref<ISurveyFormatTemplate> used;
  Ref<IAsciiImportWizardDefinition> lines;
  definition->putref_SurveyConverter(converter);
  // The way leads from the converter to its format, to the template in use for imports and on to
  // how that one reads lines. Summary comes the same way from the definition, so what is changed
  // here must show there.
  converter->get_SurveyFormat(format.Out());
  format.As<IFormatTemplateContainer>()->get_CurrentTemplate(voskSurveyDataImport, used.Out());
  ASSERT_EQ(used.As<IAsciiFormatTemplate>()->get_AsciiImportWizardDefinition(lines.Out()), S_OK);
  // The numbers stand for kinds of columns in the order of the line: the text below gives 1 as
  // Point Id, 3 as Northing, 2 as Easting and 6 as Remarks, which aren't imported.
  textport_testing::Converter::SetColumns(lines, {1, 3, 2, 6}, {});
  lines->put_IgnoreAtTop(2);
  const std::u16string text = Summary(definition, false);
  EXPECT_NE(text.find(u"\nColumns: Point Id, Northing, Easting, Remarks (left out)."
                      u"\nLines left out: 2 at the top, 0 at the end."),
            text.npos)
      << os::ToUtf8(text);
}

// ---- quality

struct Quality : ::testing::Test {
  // Clicks into the field, marks its text so that typing replaces it, and leaves it with TAB,
  // since the page takes over and reformats a value when the field is left.
  void Type(int field, std::u16string_view text) {
    driver.Click(driver.Control(field));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
    driver.Key(ui::VK_TAB);
  }
  ui::Driver driver;
};

TEST_F(Quality, BothFormsShowTheSame) {
  const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
  const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
  VARIANT_BOOL ok = VARIANT_FALSE;
  sheet->AddObject(definition);
  ASSERT_EQ(sheet->AppendPage(CLSID_PrefixSeparatorAndLogFileSettingPP, VARIANT_FALSE), S_OK);
  driver.Next([&] {
    Type(IDC_POSITION_DEVIATION, u"0.01");
    Type(IDC_HEIGHT_DEVIATION, u"0.02");
    // Squared deviations are the square of M0 times the cofactors. With M0 = 0.01 the height gives
    // 0.02² / 0.01² = 4 for QZZ. For the position QXX and QYY must add up to 0.01² / 0.01² = 1,
    // half of it each.
    const std::pair<int, std::u16string_view> shown[] = {
        {IDC_M0, u"0.010"}, {IDC_QXX, u"0.500000"}, {IDC_QYY, u"0.500000"}, {IDC_QZZ, u"4.000000"}};
    for (const auto& [field, text] : shown) EXPECT_EQ(driver.Text(field), text) << field;
    driver.Click(IDC_ADVANCED);
    // Three decimals are shown, so this value looks like zero although it isn't.
    Type(IDC_M0, u"0.0004");
    EXPECT_EQ(driver.Text(IDC_M0), u"0.000");
    // Passing through the field without typing must not take the displayed 0.000 for a new value.
    // The comparison at the end of the test would find 0 then.
    driver.Click(driver.Control(IDC_M0));
    driver.Key(ui::VK_TAB);
    // An emptied field gets its last value back when it is left, so the form doesn't show a gap
    // where the definition still has 4.
    driver.Click(driver.Control(IDC_QZZ));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    driver.Key(ui::VK_TAB);
    EXPECT_EQ(driver.Text(IDC_QZZ), u"4.000000") << "as it is imported";
    driver.Click(kFinish);
  });
  ASSERT_EQ(sheet->DoModal(voskSurveyPropertyDlgSinglePage, 0, nullptr, voskSurveyDlgStartupCenterScreen, 0,
                           0, &ok),
            S_OK);
  Ref<IStdDevSurveyCoordinate> quality;
  Variant m0;
  ASSERT_EQ(definition->get_PointQuality(quality.Out()), S_OK);
  quality->get_M0(m0.Out());
  EXPECT_EQ(m0.dblVal, 0.0004);
}

TEST_F(Quality, TabLeadsThroughTheCofactorsByColumn) {
  const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
  VARIANT_BOOL ok = VARIANT_FALSE;
  // Stands in for the program that would show the help; the requests are looked at further down.
  ui::SetHelpViewer([](const ui::HelpRequest&) {});
  sheet->AddObject(New<IDataExchangeDef>(CLSID_DataExchangeDef));
  ASSERT_EQ(sheet->AppendPage(CLSID_PrefixSeparatorAndLogFileSettingPP, VARIANT_FALSE), S_OK);
  driver.Next([&] {
    driver.Click(IDC_ADVANCED);
    driver.Click(IDC_M0);
    // The matrix is symmetric, so six cofactors are enough. They come as the upper half, column by
    // column: one, then two, then three.
    for (const int next : {IDC_QXX, IDC_QXY, IDC_QYY, IDC_QXZ, IDC_QYZ, IDC_QZZ}) {
      driver.Key(ui::VK_TAB);
      EXPECT_EQ(ui::GetDlgCtrlID(ui::GetFocus()), next);
    }
    driver.Key(ui::VK_F1);
    ASSERT_EQ(ui::HelpRequests().size(), 1u);
    EXPECT_EQ(ui::HelpRequests().back().file, u"Transfercore_wt.hlp");
    // The id of the help text is that of the field with the focus, which is the last one of the
    // loop.
    EXPECT_EQ(ui::HelpRequests().back().contextId, uint32_t{IDC_QZZ});
    driver.Click(kCancel);
  });
  EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgSinglePage, 0, nullptr, voskSurveyDlgStartupCenterScreen, 0,
                           0, &ok),
            S_OK);
}

// ---- transformations

struct Transformations : Quality {
  // What the dialog gives back.
  Ref<IHostGeoTransformation> Edit(IHostSpatialReference* file, std::function<void()> person) {
    TransformationDialog dialog(file, nullptr, nullptr);
    driver.Next(std::move(person));
    EXPECT_EQ(dialog.DoModal(0), ui::IDOK);
    return dialog.transformation();
  }
};

TEST_F(Transformations, AreKeptInFiles) {
  const os::Path file = com::testing::CaseFolder() / u"shift.trf";
  const auto known = ProjectedReference(kOldZone32);
  const auto unknown = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  // Three shifts, three rotations and a scale. The rotations are tiny on purpose: rounding them to
  // a few decimals would turn them into zero.
  const Parameters seven = {-87, -98, -121, 1e-6, 2e-6, 3e-6, 0.5};
  const auto frame = MethodsFor(known)[4];
  ASSERT_EQ(SaveTransformation(file, frame, seven), S_OK);
  std::string bytes;
  ASSERT_TRUE(os::ReadFile(file, &bytes).ok());
  // Size and first bytes are pinned, since files that users have saved would no longer fit if
  // either changed.
  EXPECT_EQ(bytes.size(), 60);
  EXPECT_TRUE(bytes.starts_with("\xD0\x34\x31\x01"));

  const auto load = [&] {
    driver.AnswerFile(file.text());
    driver.Click(IDC_LOAD);
    driver.Picture("transformation_loaded", driver.Active());
    driver.Click(ui::IDOK);
  };
  const auto loaded = Edit(known, [&] {
                        driver.AnswerFile(file.text());
                        driver.Click(IDC_LOAD);
                        // Opens the cell of a rotation for editing and closes the dialog with
                        // nothing typed. The exact comparison below shows that a value doesn't
                        // lose digits by being displayed in its cell.
                        driver.Click(driver.Control(IDC_PARAMETERS), {200, 75});
                        driver.Key(ui::VK_F2);
                        driver.Picture("transformation_rotation", driver.Active());
                        driver.Click(ui::IDOK);
                      }).As<IHostCoordinateFrameTransformation>();
  Parameters read{};
  ASSERT_TRUE(loaded);
  loaded->GetParameters(&read[0], &read[1], &read[2], &read[3], &read[4], &read[5], &read[6]);
  EXPECT_EQ(read, seven);
  // Here the dialog is closed with OK as well, but without a datum the saved transformation has
  // nothing to start from, so none may come back.
  EXPECT_FALSE(Edit(unknown, load)) << "its file isn't on any datum";
}

// Nine parameters are more than there is room for.
TEST_F(Transformations, NamesStayBesideTheirValues) {
  Edit(New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem), [&] {
    driver.Key(ui::VK_DOWN);
    const ui::HWND grid = ui::ChildWindows(driver.Control(IDC_PARAMETERS)).front();
    const ui::ScrollInfo columns = ui::GetScrollInfo(grid, ui::SB_HORZ);
    // The grid can be scrolled sideways when its last position lies beyond one page. With max
    // below page the full width is in view.
    EXPECT_LT(columns.max, columns.page);
    driver.Click(ui::IDOK);
  });
}

// Gives feet for lengths and gons for whatever else is asked, both with three decimals. The rest
// isn't implemented, so the dialog has to manage with GetFormat alone.
struct FeetAndGons final : com::Object<FeetAndGons, IUOMSupport> {
  HRESULT GetFormat(voskSurveyUOMType Type, IUOMFormat** Format) override {
    const auto format = New<ISimpleUOMFormat>(CLSID_SimpleUOMFormat);
    format->putref_Unitbase(textport_testing::Unit(Type == voskSurveyUOMLength ? voskSurveySRLengthFoot
                                                                               : voskSurveySRSurveyAngleGon));
    format->put_Precision(3);
    // The local references end with this method, so the caller gets one of its own.
    return format.As<IUOMFormat>().CopyTo(Format);
  }
  HRESULT GetUOMTypeByCategory(IHostIdentifier*, voskSurveyUOMType*) override { return E_NOTIMPL; }
  HRESULT GetCategoryByUOMType(voskSurveyUOMType, IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT ActiveUOMFormatChanged(IHostIdentifier*) override { return E_NOTIMPL; }
  HRESULT UnitbaseFromSpatialReference(IHostSpatialReference*, VARIANT_BOOL, IUnitbase**) override {
    return E_NOTIMPL;
  }
};

// Points would lie a thousand times too far away, or all in one place.
TEST_F(Transformations, ScalesThatNobodyMeansAreRefused) {
  const auto typed = Edit(New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem), [&] {
                       driver.Key(ui::VK_DOWN);
                       driver.Key(ui::VK_TAB);
                       // Row 0 is where TAB leads, so kScaleX steps down end on the scale in X.
                       for (int row = 0; row < kScaleX; ++row) driver.Key(ui::VK_DOWN);
                       // OK has to leave the dialog open for both values. Ctrl+A then marks the
                       // refused text, so that the next one replaces it.
                       for (const char16_t* refused : {u"1,004", u"0"}) {
                         driver.Type(refused);
                         driver.Click(ui::IDOK);
                         driver.Key('A', {ui::VK_CONTROL});
                       }
                       driver.Picture("transformation_refused", driver.Active());
                       driver.Type(u"1.004");
                       driver.Click(ui::IDOK);
                     }).As<IRotationTransformation3D>();
  double x = 0, y = 0, z = 0;
  ASSERT_TRUE(typed);
  typed->QueryScales(&x, &y, &z);
  EXPECT_EQ(x, 1.004);
}

TEST_F(Transformations, AreTypedInTheUsersUnits) {
  const auto formats = com::Make<FeetAndGons>();
  // The units of the user come in as the last argument. Edit() passes none, so the dialog is made
  // here by hand.
  TransformationDialog dialog(ProjectedReference(kOldZone32), nullptr, formats);
  driver.Next([&] {
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_TAB);
    // RETURN ends the typing in the cell and takes the value over, before OK closes the dialog.
    driver.Type(u"100");
    driver.Key(ui::VK_RETURN);
    driver.Picture("transformation_feet", driver.Active());
    driver.Click(ui::IDOK);
  });
  ASSERT_EQ(dialog.DoModal(0), ui::IDOK);
  double x = 0, y = 0, z = 0;
  const auto shift = dialog.transformation().As<IHostGeocentricTranslation>();
  ASSERT_TRUE(shift);
  shift->GetParameters(&x, &y, &z);
  // The transformation keeps metres: 100 ft times 0.3048 is 30.48. A value passed on as typed
  // would give 100.
  EXPECT_NEAR(x, 30.48, 1e-9);
}

}  // namespace
}  // namespace transferdesk::testing
