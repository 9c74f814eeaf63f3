// Reading files of total stations against storing what they say, and how long ten times as many records take.
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "com/answer.h"
#include "com/object.h"
#include "common/field_files/testing/converter_test.h"
#include "idl/jobport.h"
#include "idl/wordport.h"

namespace {

using namespace package_testing;
using Clock = std::chrono::steady_clock;

// Takes the time at each message of the progress. The first step is the reading.
struct Watch final : com::Object<Watch, IHostCancelTracker, IHostStepProgressor> {
  // With stores false, the answer turns to no once two messages have come, that is when the
  // reading has ended. The import is then expected to give up with E_ABORT before it stores
  // anything.
  HRESULT Continue(VARIANT_BOOL* out) override {
    return com::Answer(stores || steps.size() < 2 ? VARIANT_TRUE : VARIANT_FALSE, out);
  }
  HRESULT Cancel() override { return E_NOTIMPL; }
  // The tracker is its own progressor, so the messages sent to it land in the same steps that
  // Continue counts.
  HRESULT get_Progressor(IUnknown** out) override { return Ref<IUnknown>(Unknown()).CopyTo(out); }
  HRESULT putref_Progressor(IUnknown*) override { return E_NOTIMPL; }
  HRESULT put_Message(BSTR) override {
    steps.push_back(Clock::now());
    return S_OK;
  }
  HRESULT get_Message(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_MinRange(int32_t*) override { return E_NOTIMPL; }
  HRESULT put_MinRange(int32_t) override { return S_OK; }
  HRESULT get_MaxRange(int32_t*) override { return E_NOTIMPL; }
  HRESULT put_MaxRange(int32_t) override { return S_OK; }
  HRESULT get_StepValue(int32_t*) override { return E_NOTIMPL; }
  HRESULT put_StepValue(int32_t) override { return S_OK; }
  HRESULT get_Position(int32_t*) override { return E_NOTIMPL; }
  HRESULT put_Position(int32_t) override { return S_OK; }
  HRESULT Step() override { return S_OK; }
  // steps[0] is the start of the reading, steps[1] its end and the start of the storing; later
  // entries aren't used.
  std::vector<Clock::time_point> steps;
  bool stores = true;  // false: cancelled once the file is read
};

struct Instruments : StationConverterTest {
  explicit Instruments(const CLSID& clsid) : StationConverterTest(clsid, 26943) {}

  // The seconds of reading and of storing.
  std::pair<double, double> Time(const std::string& file, bool stores) {
    // A new Watch for each import: left-over steps would shift both spans and stop the next import
    // too early.
    const auto watch = com::Make<Watch>();
    tracker = watch;
    watch->stores = stores;
    EXPECT_EQ(Import(file), stores ? S_OK : E_ABORT) << log;
    // Without a second message there is no span to take, and the two zeros avoid reading past the
    // end of steps.
    if (watch->steps.size() < 2) return {};
    const auto seconds = [](auto from, auto to) { return std::chrono::duration<double>(to - from).count(); };
    // The second span runs until Import has returned. For a cancelled import it is just the way
    // out, which is why Compare takes .first there.
    return {seconds(watch->steps[0], watch->steps[1]), seconds(watch->steps[1], Clock::now())};
  }
  // `record` writes what a target says, `station` what comes before ten of them.
  template <class Station, class Record>
  void Compare(const char* name, Station station, Record record) {
    const char* wanted = std::getenv("RECORDS");
    // Whole-number divisions by 10 and 100 follow, so 250,000 gives files of 25,000 and 2,500
    // records. Below 100 the file to be stored would have no records.
    const int count = wanted ? std::atoi(wanted) : 1'000'000;
    const auto file = [&](int records) {
      std::string text;
      // Records 0 to 9 follow station(0), records 10 to 19 follow station(1).
      for (int i = 0; i < records; ++i) text += (i % 10 == 0 ? station(i / 10) : "") + record(i);
      return text;
    };
    Time(file(count), false);  // so that both find memory that was in use before
    const double few = Time(file(count / 10), false).first, many = Time(file(count), false).first;
    const auto [reading, storing] = Time(file(count / 100), true);
    std::printf(
        "%s, %d records: read in %.2f s, %.1f times as long as a tenth of them; storing takes %.0f times as "
        "long\n",
        name, count, many, many / few, storing / reading);
    std::fflush(stdout);
  }
};

template <class... Values>
std::string Format(const char* format, Values... values) {
  char text[256];
  // snprintf cuts at 255 characters, so a longer record would lose its line end.
  std::snprintf(text, sizeof(text), format, values...);
  return text;
}

struct Jex : Instruments {
  Jex() : Instruments(CLSID_JEXFormatConverter) {}
};
TEST_F(Jex, Records) {
  Compare(
      "JEX",
      [](int i) {
        return Format("410001+00000001 42....+S%07d 43....+00001550 44....+00001300\r\n", i % 1000);
      },
      [](int i) {
        // The remainder keeps the number at eight digits, as the fixed columns need: record 12 is
        // written as 00000012.
        return Format("110002+T%07d 21...2+%08d 22...2+10000000 31...0+00020000\r\n", i, i % 40000000);
      });
}

struct Geodimeter : Instruments {
  Geodimeter() : Instruments(CLSID_GeodimeterFormatConverter) {}
};
TEST_F(Geodimeter, Records) {
  // Record 401 gets 1.1234 after 7=, since the whole part starts again at 0 after 399.
  Compare(
      "Geodimeter", [](int i) { return Format("2=S%d\r\n3=1.55\r\n6=1.3\r\n", i % 1000); },
      [](int i) { return Format("5=T%d\r\n7=%d.1234\r\n8=100.0000\r\n9=20.000\r\n", i, i % 400); });
}

}  // namespace
