// Anna has the control and what was measured there, Ben computes with it in a project of his own. Whatever
// one corrects while the other one works: once both have saved and computed, all lies where plain geometry
// has it, for both.
#include "program/testing/two_people.h"
#include "com/errors.h"
#include "common/commands/survey_extensions.h"
#include "common/constructions/constructions.h"
#include "common/packages/computation_settings.h"
#include "common/tool_forms/object_edit.h"
#include "idl/calcweb.h"
#include "linework/testing/cogo_dataset.h"
#include "program/testing/site.h"
#include "program/tests/end_to_end.h"
#include "stationwork/testing/station_dataset.h"

namespace program {
namespace {

using common::Azimuth, common::Distance, common::Polar, common::Vec;

// Gons to radians: 400 gon are a full circle, so 50 gon are an eighth of it, about 0.785.
constexpr double kGon = std::numbers::pi / 200;
constexpr bool kAnna = false, kBen = true;
constexpr const char16_t *kHers = u"Main Street", *kHis = u"Gardens";

// In a dataset that is open.
template <class Dataset>
struct In : Dataset {
  using Dataset::Dataset;
  // GoogleTest leaves TestBody pure virtual in its fixtures. Without this override the dataset
  // fixtures couldn't be created as plain members of another test.
  void TestBody() override {}
};

// A variable that isn't set reads as an empty text, so callers can test the first character
// without a check for null.
const char* Variable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}
// The program that has TURN set works where the other one's document lies, the first one in the
// folder of its test case. This is needed for the base class, before turns exists, so it asks the
// environment.
os::Path Folder() {
  return *Variable("TURN") ? os::Path::FromNative(Variable("DOCUMENT")).Folder() : com::testing::CaseFolder();
}

// One test body for two programs. Work wrapped in Take belongs to one person, while code outside
// of it runs in both. The numbers that say what is true are changed outside, so that both programs
// check against the same values.
struct TwoPeople : EndToEnd {
  TwoPeople() : EndToEnd(Folder()) {}

  // ---- what each of them does

  void Open() {
    Ref<ISurvey> hers;
    login = OpenAnyWorkspace(file);
    const Ref<ISurveyDataset> dataset = SurveyDatasetsIn(login).front();
    dataset.As<ISurveyContainer>()->get_SurveyByName(String(kHers).get(), hers.Out());
    // From here on, hers stands for the survey of whoever runs this: Main Street for Anna, the
    // newly made Gardens for Ben. His gets the reference of her plane, so that places in both can
    // be compared.
    if (turns->isSecond()) {
      Ref<ISurvey> his;
      EXPECT_EQ(dataset->CreateSurvey(String(kHis).get(), common::SurveyPlane(hers).reference(), nullptr,
                                      his.Out()),
                S_OK);
      EXPECT_EQ(his.As<ISurveyLock>()->Lock(), S_OK);
      hers = his;
    }
    cogo.emplace(dataset, hers);
    // Built from the dataset helper, which therefore has to exist already.
    crew.emplace(*cogo);
    EXPECT_EQ(editor.application().document().Open(document), S_OK);
    EXPECT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    EXPECT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_Benchwise, &network), S_OK);
    StartEditing();
  }
  // Separate from Open because Ben leaves and enters editing once more. Target and network survey
  // are set anew at each start.
  void StartEditing() {
    EXPECT_EQ(editor.application().editor().StartEditing(login), S_OK);
    driver.Idle();
    EXPECT_EQ(surveys->putref_TargetSurvey(cogo->survey), S_OK);
    EXPECT_EQ(network->putref_NetworkSurvey(cogo->survey), S_OK);
  }
  // Makes one step of whatever the function changes, which the single Undo in the test relies on.
  void Edit(const std::function<HRESULT(ISurveyEditorSketch*)>& edit) {
    EXPECT_EQ(common::EditObjects(surveys, u"Edit", edit), S_OK);
    driver.Idle();
  }
  template <class I>
  void Put(const Ref<I>& object, HRESULT (I::*put)(VARIANT), double value) {
    Edit([&](ISurveyEditorSketch* sketch) -> HRESULT {
      RETURN_IF_FAILED((object.get()->*put)(Variant(value)));
      return sketch->StoreObject(object.template As<ISurveyObject>());
    });
  }
  void Compute() {
    const auto command = geodb::testing::New<IHostCommand>(CLSID_ComputeAllCmd);
    EXPECT_EQ(command->OnCreate(editor.application().Unknown()), S_OK);
    EXPECT_EQ(command->OnClick(), S_OK);
    driver.Idle();
  }
  // Returns why it was refused, if it was.
  std::string Save() {
    Ref<IErrorInfo> error;
    String text;
    if (SUCCEEDED(editor.application().editor().SaveEdits())) return {};
    // Asked for right after the refused call, before another call can replace the error.
    com::GetErrorInfo(&error);
    if (error) error->GetDescription(text.Out());
    return os::ToUtf8(text.view());
  }

  // ---- what there is

  template <class I>
  Ref<I> UserOf(const char16_t* point, voskSurveyObjectType type) {
    // The type alone doesn't suffice: a sight and the measurement of a line are both simple
    // measurements. The loop goes on until an object has the interface that is asked for.
    Ref<IEnumSurveyObject> users;
    Ref<ISurveyObject> user;
    cogo->Find(point).As<ISurveyObject>()->get_RelObjects(type, voskSurveyAllRoles, users.Out());
    while (users->Next(user.Out()) == S_OK && user && !user.As<I>()) {
    }
    return user.As<I>();
  }
  template <class I>
  static Vec PlaceOf(const Ref<I>& coordinate) {
    // A point without a coordinate gives an empty place instead of stopping the test; Wrong then
    // reports how far off it is.
    return coordinate ? Vec{package_testing::Number(coordinate, &ISurveyCoordinate::get_Easting),
                            package_testing::Number(coordinate, &ISurveyCoordinate::get_Northing)}
                      : Vec{};
  }
  // The same point can have a current coordinate in each project, so the project has to be named.
  Vec PlaceIn(const char16_t* project, const char16_t* point) {
    Ref<ISurvey> survey;
    cogo->dataset.As<ISurveyContainer>()->get_SurveyByName(String(project).get(), survey.Out());
    return PlaceOf(cogo->CurrentOf(cogo->Find(point), survey));
  }
  // CP0 sees CP1 in the direction 0, and T in 50 gon.
  void Measure() {
    const auto setup = crew->NewSetup(cogo->Find(u"CP0"), 1.5);
    crew->Measure(setup, cogo->Find(u"CP1"), {0, 30, 100, 1.5});
    crew->Measure(setup, cogo->NewPoint(u"T"), {50, slope, 100, 1.5});
  }
  void AddStation() {
    // The setup is looked up through CP0, not passed in, so Ben's station computes from the setup
    // that Anna has measured and saved.
    const auto station = crew->NewComputation(
        u"Tacmo_Tacheometry", {UserOf<ITacmoSetup>(u"CP0", voskSurveySOCompositeMeasurement)});
    crew->UseAsKnown(station, {cogo->Find(u"CP1")});
    EXPECT_EQ(station.As<ISurveyObject>()->Store(), S_OK);
  }
  void Copy(const char16_t* name) {
    // Gives the point a second coordinate at the same place, this time in the project of the one
    // who calls.
    const auto point = cogo->Find(name);
    const Vec place = PlaceOf(point);
    EXPECT_EQ(point->AddCoordinate(cogo->NewCoordinate(place.x, place.y, 100)), S_OK);
    cogo->Store(point);
  }
  void AddLine(const char16_t* from, const char16_t* to, double gons) {
    // The line starts with 25, the value that length has at first. Later only B's line is
    // corrected to follow length; A's stays at 25.
    const auto line = cogo->NewComputation<ICOGODirDist>(u"COGO_DirDist");
    EXPECT_EQ(line->put_DirectionDistance(cogo->Measure(cogo->Find(from), cogo->NewPoint(to), gons, 25)),
              S_OK);
    EXPECT_EQ(line.As<ISurveyObject>()->Store(), S_OK);
  }

  // ---- the truth

  double slope = 45, length = 25, scale = 1;
  Vec control = {484000, 3620000};

  std::string Wrong() {
    std::string wrong;
    const auto check = [&](const std::string& what, Vec is, Vec meant) {
      // The comparison is negated so that a distance that isn't a number counts as wrong, too. The
      // limit is half a millimetre.
      if (const double by = Distance(is, meant); !(by < 0.0005))
        wrong += what + " by " + std::to_string(by) + " m; ";
    };
    for (const char16_t* project : {kHers, kHis}) {
      // T is checked against the control of the same project, since both may differ while only one
      // has been corrected. The sight to CP1 reads 0, so T lies 50 gon further round than CP1.
      const Vec from = PlaceIn(project, u"CP0"), to = PlaceIn(project, u"CP1");
      check("T in " + os::ToUtf8(project), PlaceIn(project, u"T"),
            Polar(from, Azimuth(from, to) + 50 * kGon, slope));
      check("CP0 in " + os::ToUtf8(project), from, control);
    }
    // The scale is set in her project alone: at 1.01 her 25 m become 25.25 m, while his line keeps
    // its length.
    check("A", PlaceIn(kHers, u"A"), Polar(control, 300 * kGon, 25 * scale));
    check("B", PlaceIn(kHis, u"B"), Polar(control, 200 * kGon, length));
    // The coordinate outside the projects is expected halfway between hers and his, so it is right
    // only when both are.
    for (const char16_t* point : {u"CP0", u"CP1", u"T"})
      check("The map's " + os::ToUtf8(point), PlaceOf(cogo->Find(point)),
            (PlaceIn(kHers, point) + PlaceIn(kHis, point)) * 0.5);
    return wrong;
  }
  void Take(bool who, const std::function<void()>& work) { turns->Take(who, work); }
  // Results of one may rest on the other's.
  void Settle(const char* what) {
    // Anna has a second turn because Ben's save may change what hers rests on. The check follows
    // when nobody computes any more.
    for (const bool who : {kAnna, kBen, kAnna}) {
      Take(who, [&] {
        Compute();
        EXPECT_EQ(Save(), "") << what;
      });
    }
    for (const bool who : {kAnna, kBen}) Take(who, [&] { EXPECT_EQ(Wrong(), "") << what; });
  }

  std::optional<Turns> turns;
  MapEditor editor;
  Ref<IHostWorkspace> login;
  std::optional<In<package_testing::CogoDataset>> cogo;
  std::optional<In<station_testing::StationDataset>> crew;
  Ref<ISurveyEditor> surveys;
  Ref<IBenchwise> network;
};

TEST_F(TwoPeople, EndWithTheSame) {
  // The first program makes the site and passes on the name of this same test; the one with TURN
  // set signs in as ben instead. The login has to be set before the workspace is opened.
  if (*Variable("TURN")) {
    ::setenv("LOGIN", "ben", 1);
    turns.emplace(std::atoi(Variable("TURN")));
  } else {
    ASSERT_EQ(StartAgain("SITE=6 DOCUMENT='" + document.Native() + "'", file.Folder() / u"site.txt"), 0);
    turns.emplace("DOCUMENT='" + document.Native() + "'", "TwoPeople.EndWithTheSame");
  }
  ASSERT_EQ(editor.Start(), S_OK);
  Use(editor, [&] {
    const auto anna = [&](const std::function<void()>& work) { Take(kAnna, work); };
    const auto ben = [&](const std::function<void()>& work) { Take(kBen, work); };
    const auto save = [&] { EXPECT_EQ(Save(), ""); };
    // The corrections read the numbers when they are called, so the value has to be changed before
    // the turn in which it is entered.
    const auto correctSight = [&] {
      Put(UserOf<IPolarMeasurement>(u"T", voskSurveySOSimpleMeasurement),
          &IPolarMeasurement::put_SlopeDistance, slope);
    };
    const auto correctLine = [&] {
      Put(UserOf<ICOGOSimpleMeas>(u"B", voskSurveySOSimpleMeasurement), &ICOGOSimpleMeas::put_Distance,
          length);
    };
    const auto correctControl = [&] {  // his copy, too
      Put<ISurveyCoordinate>(cogo->CurrentOf(cogo->Find(u"CP0")), &ISurveyCoordinate::put_Easting, control.x);
    };
    anna([&] {
      Open();
      Edit([&](ISurveyEditorSketch*) {
        Measure();
        AddStation();
        AddLine(u"CP0", u"A", 300);
        return S_OK;
      });
      save();
    });
    // Comes after Anna's save, because his copies and his station need her points and her setup.
    ben([&] {
      Open();
      Edit([&](ISurveyEditorSketch*) {
        for (const char16_t* point : {u"CP0", u"CP1"}) Copy(point);
        AddStation();
        AddLine(u"CP0", u"B", 200);
        return S_OK;
      });
      save();
    });
    Settle("At first");

    // Ben's correction is still unsaved when Anna saves hers. He meets her change when he computes
    // and saves in Settle.
    slope += 0.3;
    length += 0.2;
    ben(correctLine);
    anna([&] {
      correctSight();
      save();
    });
    Settle("A sight, while he corrects something else");

    control.x += 0.3;
    anna([&] {
      correctControl();
      save();
    });
    ben([&] {
      Compute();
      correctControl();
    });
    Settle("Control, which he follows");

    // The other way round than before: he corrects his copy first, and her save comes while his is
    // still open.
    control.x += 0.3;
    ben(correctControl);
    anna([&] {
      correctControl();
      save();
    });
    Settle("Control, which he has corrected before her");

    scale = 1.01;
    // He ends editing, so that the settings change while he has no edits open, and has to see the
    // new ones when he starts again.
    ben([&] { EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_TRUE), S_OK); });
    anna([&] {
      EXPECT_EQ(common::ComputationSettings(cogo->survey).Store([&] { cogo->Correct(scale, 0); }), S_OK);
      save();
    });
    ben([&] { StartEditing(); });
    Settle("Settings, while he is away");

    length += 0.2;
    ben(correctLine);
    anna([&] {
      Edit([&](ISurveyEditorSketch* sketch) -> HRESULT {
        const auto point = cogo->Find(u"CP7");
        RETURN_IF_FAILED(point->put_Name(String(u"Gate").get()));
        return sketch->StoreObject(point.As<ISurveyObject>());
      });
      save();
    });
    // The truth goes back with the undo, from 25.4 to 25.2.
    length -= 0.2;
    ben([&] { EXPECT_EQ(editor.application().document().operations().Undo(), S_OK); });
    Settle("A name, before he undoes something");
    // Her new name must survive his undo, which may take back his own correction and nothing of
    // hers.
    for (const bool who : {kAnna, kBen}) Take(who, [&] { EXPECT_TRUE(cogo->Find(u"Gate")); });

    ben([&] {
      Edit([&](ISurveyEditorSketch*) {
        AddLine(u"CP8", u"C", 100);
        return S_OK;
      });
    });
    anna([&] {
      Edit([&](ISurveyEditorSketch* sketch) {
        return common::DeleteObject(sketch, cogo->Find(u"CP8").As<ISurveyObject>());
      });
      save();
    });
    // This save has to be refused, with the point and its user named. Settle then expects his next
    // one to go through.
    ben([&] { EXPECT_NE(Save().find("\nP1.CP8: Dir-Dist"), std::string::npos); });
    Settle("A point that he has begun to use");
  });
  for (const bool who : {kAnna, kBen})
    Take(who, [&] { EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK); });
  // These are members and would otherwise live until the test object is destroyed, after the
  // editor has stopped.
  surveys.Reset();
  network.Reset();
  cogo.reset();
  crew.reset();
  login.Reset();
  editor.Stop();
}

}  // namespace
}  // namespace program
