// A converter with a log, and a survey to import into and export from.
#pragma once

#include <algorithm>
#include <chrono>
#include <cmath>
#include <filesystem>

#include "com/testing/host.h"
#include "common/packages/testing/package_dataset.h"
#include "common/values/values.h"
#include "idl/host_display.h"
#include "idl/stationwork.h"
#include "idl/survey_editor.h"
#include "idl/transfercore.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/text.h"

namespace package_testing {

// A failed expectation doesn't end the test, so the unit may come back null.
inline Ref<IUnitbase> Unit(int32_t code) {
  Ref<IUnitbase> unit;
  EXPECT_EQ(New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment)->CreatePredefinedUnitbase(code, unit.Out()),
            S_OK);
  return unit;
}

// Runs a converter on files in the folder of the test case. Import and Export use fixed file names
// and go through WithLog, so `log` has the text of the latest run. They return the result
// unchecked, which lets a test expect a failure.
struct ConverterTest : PackageDataset {
  // File and survey lie in the same reference.
  ConverterTest(const CLSID& clsid, std::initializer_list<CLSID> models, int32_t reference)
      : PackageDataset(models, reference), converter(New<ISurveyConverter>(clsid)) {
    // A reference of 0 stands for a file without a known system. The converter gets an object for
    // that, too, and not null.
    converter.As<ISurveyImportSettings>()->putref_SpatialReference(
        reference ? ProjectedReference(reference)
                  : New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem));
  }

  // `day`: when the file was written, which dates what is in it.
  HRESULT Import(std::string_view bytes, std::optional<int> day = {}) {
    const os::Path path = com::testing::CaseFolder() / u"points.txt";
    EXPECT_TRUE(os::WriteFile(path, bytes).ok());
    // Set after the file is written, as writing would change the time again. Days count from the
    // epoch of the file clock, which the C++ standard leaves to the library: they suit
    // comparisons, but not a fixed calendar date.
    if (day) {
      std::filesystem::last_write_time(path.Native(),
                                       std::filesystem::file_time_type() + std::chrono::days(*day));
    }
    return WithLog([&] {
      return converter.As<ISurveyImport>()->Import(String(path.text()).get(), survey, tracker, VARIANT_FALSE);
    });
  }
  HRESULT Export(const Ref<IDataObjectContainer>& container, std::string* bytes) {
    const os::Path path = com::testing::CaseFolder() / u"exported.txt";
    const HRESULT result = WithLog(
        [&] { return converter.As<ISurveyExport>()->Export(String(path.text()).get(), container, tracker); });
    // A failed export may leave no file, so one that can't be read counts as an error only after
    // success. Reading comes first in the condition and is tried in both cases.
    EXPECT_TRUE(os::ReadFile(path, bytes).ok() || FAILED(result));
    return result;
  }
  // The log file is open and known to the converter before the action runs. It is closed before it
  // is read, so that all of its text is there, and the converter lets go of it so that the next
  // run can bring its own.
  template <class Action>
  HRESULT WithLog(Action action) {
    const auto file = New<ILogFile>(CLSID_LogFile);
    const os::Path path = com::testing::CaseFolder() / u"run.log";
    file->put_LogFilename(String(path.text()).get());
    file->OpenLogFile();
    converter->putref_LogFile(file);
    const HRESULT result = action();
    file->CloseLogFile();
    converter->putref_LogFile(nullptr);
    EXPECT_TRUE(os::ReadFile(path, &log).ok());
    return result;
  }

  // NaN where a part is missing.
  std::array<double, 3> Place(std::u16string_view name) {
    // NaN isn't equal to itself, so a missing part has to be tested with std::isnan; comparing
    // whole arrays would fail.
    const auto point = Find(name);
    return {Number(point, &IKVPoint::get_Easting), Number(point, &IKVPoint::get_Northing),
            Number(point, &IKVPoint::get_Height)};
  }

  Ref<ISurveyConverter> converter;
  Ref<IHostCancelTracker> tracker = New<IHostCancelTracker>(CLSID_HostCancelTracker);
  std::string log;
};

// The same with setups and measurements.
struct StationConverterTest : ConverterTest {
  // Turns setups and sights into text, so that a test can compare a whole import with a few lines.
  // Setups walks through the setups, Sight describes one measurement, and Text writes each number
  // with a space before it.
  StationConverterTest(const CLSID& clsid, int32_t reference)
      : ConverterTest(clsid, {CLSID_PointModel, CLSID_TacmoModel}, reference) {}

  // Every setup and what was measured from it, as "ST1 1.55: A 100.5556 100 50 rod 1.3; B ...".
  std::vector<std::string> Setups() {
    std::vector<std::string> all;
    Ref<IEnumSurveyObject> found;
    EXPECT_EQ(Class<ISurveyClass>(u"TacmoSetup")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
    // An enumerator ends with S_FALSE, which isn't a failure, so the loop asks for S_OK exactly,
    // and for an object as well.
    for (Ref<ISurveyObject> setup; found->Next(setup.Out()) == S_OK && setup;) {
      Ref<IEnumSurveyObject> sights;
      String name;
      setup.As<ITacmoSetup>()->get_Name(name.Out());
      // A setup without an instrument height begins with "ST1 -:", and one without sights ends
      // there.
      std::string text = os::ToUtf8(name) +
                         Text(Number(setup.As<IInstrumentSetup>(), &IInstrumentSetup::get_InstrumentHeight)) +
                         ":";
      EXPECT_EQ(setup.As<ITacmoSetup>()->GetAllMeasurements(sights.Out()), S_OK);
      std::vector<std::string> lines;
      for (Ref<ISurveyObject> sight; sights->Next(sight.Out()) == S_OK && sight;)
        lines.push_back(Sight(sight));
      // Sorted as text, so the order in which sights are stored doesn't matter. The setups
      // themselves stay in the order of the search.
      std::ranges::sort(lines);
      for (const std::string& line : lines) text += " " + line + ";";
      all.push_back(text);
    }
    return all;
  }
  // Direction, vertical angle, slope distance and rod height are always named, with "-" for a
  // missing one, so positions in the text are fixed. The offset to the right is added only if it
  // converts to a number: "A 100.5556 100 50 rod 1.3 right 0.25".
  static std::string Sight(const Ref<ISurveyObject>& sight) {
    Ref<ISurveyPoint> target;
    String name;
    sight.As<ITacmoMeasurement>()->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out());
    target.As<IKVPoint>()->get_Name(name.Out());
    const auto values = sight.As<IPolarMeasurement>();
    const auto offsets = sight.As<ITacmoMeasurementOffset>();
    std::string text = os::ToUtf8(name);
    for (const auto get : {&IPolarMeasurement::get_HzAngle, &IPolarMeasurement::get_VAngle,
                           &IPolarMeasurement::get_SlopeDistance}) {
      text += Text(Number(values, get));
    }
    text += " rod" + Text(Number(values, &IPolarMeasurement::get_RodHeight));
    Variant right;
    double metres = 0;
    offsets->get_OffsetRight(right.Out());  // stored with less digits
    if (SUCCEEDED(common::ToDouble(right, &metres))) text += " right" + Text(metres);
    return text;
  }
  static std::string Text(double value) {
    // Rounded to six decimals, so that traces of unit conversions don't show: 100.55560000001
    // becomes 100.5556.
    return std::isnan(value) ? " -" : " " + os::NumberText(std::round(value * 1e6) / 1e6);
  }
};

}  // namespace package_testing
