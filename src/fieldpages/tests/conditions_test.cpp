/*
 * Checks the building, verifying, saving and loading of search conditions. The Expression tests
 * call the text functions directly; those of Conditions work the page in a real sheet, on a survey
 * class with one point to start from. Sheets and message boxes are modal, so each test queues its
 * steps with driver.Next or an answer before the call that opens the window, and looks at the
 * stored clause after Show has returned.
 */
#include <gtest/gtest.h>

#include "common/objects/where_clause.h"
#include "common/text_file.h"
#include "fieldpages/conditions/expression.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/testing/survey_database.h"
#include "os/files.h"
#include "os/locale.h"

namespace {

using namespace fieldpages;
using namespace fieldpages::testing;

TEST(Expression, BlanksStandOnlyWhereTheyAreNeeded) {
  // The arguments are the text, the start and end of the selection, and what is inserted. After
  // the a a blank is needed, at the end of the text none.
  EXPECT_EQ(Spaced(u"a", 1, 1, u"="), u" =");
  EXPECT_EQ(Spaced(u"ab", 1, 1, u"="), u" = ");
  // Position 2 lies between the two blanks, so neither side needs another.
  EXPECT_EQ(Spaced(u"a  b", 2, 2, u"="), u"=");
  EXPECT_EQ(Spaced(u"", 0, 0, u"="), u"=");
}

TEST(Expression, MarksKeepTheOrderOfOperators) {
  // U+200E, the left-to-right mark, follows every character of a comparison, so >= gets two. Words
  // such as AND get none.
  const std::u16string marked = u"a =\x200E 'b' AND c >\x200E=\x200E 1";
  EXPECT_EQ(WithMarks(u"a = 'b' AND c >= 1"), marked);
  // Marking again adds nothing, so text from the screen can be marked repeatedly.
  EXPECT_EQ(WithMarks(marked), marked);
  EXPECT_EQ(WithoutMarks(marked), u"a = 'b' AND c >= 1");
}

TEST(Expression, FilesKeepEveryCharacterAndLine) {
  // The line break gains a second carriage return in the file, and the umlaut is a single byte.
  EXPECT_EQ(common::ToTextFile(u"a = 1\r\nAND b = 'K\xF6ln'"), "a = 1\r\r\nAND b = 'K\xF6ln'");
  // Reading accepts the page's own line breaks as well as plain ones, and turns each into a
  // carriage return and line feed.
  for (const char* breaks : {"a\r\r\nb", "a\r\nb", "a\nb"}) {
    EXPECT_EQ(common::FromTextFile(breaks), u"a\r\nb") << breaks;
  }
  // Cyrillic letters don't fit the single-byte form above; here only the way there and back
  // counts, not the bytes.
  const std::u16string russian = u"N = '\x041C\x043E\x0441\x0442'";
  EXPECT_EQ(common::FromTextFile(common::ToTextFile(russian)), russian);
}

class Conditions : public Sheets {
 protected:
  void SetUp() override {
    Sheets::SetUp();
    // The order gives the numbers used by put_Value and the rows of IDC_FIELDS: Day 0, H 1, N 2.
    // The picture comes last because the page leaves it out, which would otherwise shift the rows.
    const Ref<IHostFields> fields =
        FieldsOf({NewField(u"Day", hostFieldDate), NewField(u"H", hostFieldDouble),
                  NewField(u"N", hostFieldString, true, 40), NewField(u"Picture", hostFieldBlob)});
    ASSERT_EQ(dataset->CreateSurveyClass(String(u"Points").get(), voskSurveySOSurveyPoint, nullptr, nullptr,
                                         fields, nullptr, nullptr, nullptr, points.Out()),
              S_OK);
    // Half a day stands for noon, and the name has a quote that must be doubled in a clause.
    AddPoint(Variant::Date(43831.5), Variant(1.5), Variant(u"O'Hara"));
    ASSERT_EQ(com::Create(&condition, u"Survey Points", points, u""), S_OK);
  }
  void AddPoint(const Variant& day, const Variant& height, const Variant& name) {
    Ref<ISurveyPoint> point;
    ASSERT_EQ(points.As<ISurveyPointClass>()->NewSurveyPoint(roads, point.Out()), S_OK);
    ASSERT_EQ(point->put_Value(0, day), S_OK);
    ASSERT_EQ(point->put_Value(1, height), S_OK);
    ASSERT_EQ(point->put_Value(2, name), S_OK);
    ASSERT_EQ(point->Store(), S_OK);
  }
  int Found(std::u16string_view clause) {
    const Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    filter->put_WhereClause(String(clause).get());
    // A count that was never set can't pass for an empty result.
    int32_t count = -1;
    EXPECT_EQ(points->ObjectCount(filter, &count), S_OK);
    return count;
  }
  std::u16string Clause() {
    String clause;
    EXPECT_EQ(condition->get_WhereClause(clause.Out()), S_OK);
    return clause.str();
  }
  bool Show() { return Sheets::Show({CLSID_SchemaWhereClausePP}, {condition.As<IUnknown>()}); }

  // Members are initialised in this order, each from the one before, and all before SetUp runs.
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurvey> roads = NewSurvey(dataset, u"Roads");
  Ref<ISurveyClass> points;
  Ref<common::SchemaWhereClauseDef> condition;
};

struct ValueCase {
  int field;
  const char16_t *shown, *clause;
};

// What is inserted finds the object that it was read from, whatever the user's way of writing.
TEST_F(Conditions, ValuesAreInsertedAsTheDatabaseReadsThem) {
  // 0.1 + 0.2 needs 17 digits to be found again. It sorts before 1.5, as O'Hara does before Zoe,
  // and the missing date isn't listed, so row 0 is known for every field.
  AddPoint(Variant::Null(), Variant(0.1 + 0.2), Variant(u"Zoe"));
  for (const char* locale : {"en-US", "de-DE"}) {
    os::SetUserLocale(os::Locale::Of(locale));
    const bool german = os::UserLocale().decimalSign == u",";
    const ValueCase cases[] = {
        {0, german ? u"43831.5 - 01.01.2020 12:00:00" : u"43831.5 - 1/1/2020 12:00:00 PM",
         u"\"Day\" = 43831.5"},
        {1, u"0.30000000000000004", u"\"H\" = 0.30000000000000004"},
        {2, u"'O''Hara'", u"\"N\" = 'O''Hara'"},
    };
    for (const ValueCase& c : cases) {
      // The last sheet already holds its page and object.
      sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
      driver.Next([&] {
        EXPECT_EQ(List(IDC_FIELDS)->RowCount(), 3) << "pictures can't be compared";
        // The condition still has the clause of the case before.
        driver.Click(IDC_CLEAR);
        DoubleClickRow(IDC_FIELDS, c.field);
        driver.Click(IDC_EQUAL);
        EXPECT_EQ(List(IDC_VALUES)->Text(0, 0), c.shown);
        DoubleClickRow(IDC_VALUES, 0);
        EXPECT_EQ(driver.Text(IDC_EXPRESSION), c.clause);
        EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_EXPRESSION)) << "the user goes on typing";
        Picture(std::string("condition_") + locale);
        driver.Click(kOk);
      });
      EXPECT_TRUE(Show());
      EXPECT_EQ(Clause(), c.clause);
      // Only one of the two points matches each clause, so a rounded number or a misread date
      // would show as 0.
      EXPECT_EQ(Found(Clause()), 1) << locale;
    }
  }
}

TEST_F(Conditions, VerificationTellsWhatIsWrong) {
  driver.Next([&] {
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_VERIFY)));
    Replace(IDC_EXPRESSION, u"(H > 1");
    // Queued before the click, because the message box keeps Verify from returning.
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().find(u"number of parenthesis") != std::u16string::npos);
      Picture("condition_wrong");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_VERIFY);
    Replace(IDC_EXPRESSION, u"H > 1");
    driver.Answer(ui::IDOK);
    driver.Click(IDC_VERIFY);
    // A verified expression needn't be verified again until it changes.
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_VERIFY)));
    // A wrong one isn't stored, and the sheet stays.
    Replace(IDC_EXPRESSION, u"Height > 1");
    driver.Answer(ui::IDOK);
    driver.Click(kOk);
    // The sheet outlived the click on OK, so it takes Escape to close it.
    EXPECT_TRUE(ui::IsWindow(driver.Control(IDC_EXPRESSION)));
    PressEscape();
  });
  EXPECT_FALSE(Show());
  EXPECT_EQ(Clause(), u"");
}

TEST_F(Conditions, ADeletedOneLeavesNoBlanks) {
  ASSERT_EQ(condition->put_WhereClause(String(u"H > 1").get()), S_OK);
  driver.Next([&] {
    // A lone blank counts as no condition and is stored as an empty clause.
    Replace(IDC_EXPRESSION, u" ");
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show());
  EXPECT_EQ(Clause(), u"");
}

TEST_F(Conditions, ValuesComeInPortionsSortedAndOnce) {
  // Gives 0 to 119 in falling order; with the 1.5 from SetUp there are 121 different heights.
  for (int i = 119; i >= 0; --i) AddPoint(Variant::Null(), Variant(i * 1.0), Variant(u"O'Hara"));
  driver.Next([&] {
    ClickRow(IDC_FIELDS, 1);
    EXPECT_EQ(List(IDC_VALUES)->RowCount(), 50);
    EXPECT_EQ(driver.Text(IDC_VALUES_LABEL), u"Unique sample values:");
    driver.Click(IDC_COMPLETE_LIST);
    driver.Click(IDC_COMPLETE_LIST);
    EXPECT_EQ(List(IDC_VALUES)->RowCount(), 121);
    // Sorted as numbers: 0, 1, 1.5 puts 1.5 in row 2, and 9 follows in row 10. Sorted as texts, 10
    // would come before 9.
    EXPECT_EQ(List(IDC_VALUES)->Text(2, 0), u"1.5");
    EXPECT_EQ(List(IDC_VALUES)->Text(10, 0), u"9");
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_COMPLETE_LIST)));
    ClickRow(IDC_FIELDS, 2);
    driver.Click(IDC_COMPLETE_LIST);
    driver.Click(IDC_COMPLETE_LIST);
    // All 121 points have the same name.
    EXPECT_EQ(List(IDC_VALUES)->RowCount(), 1);
    PressEscape();
  });
  Show();
}

TEST_F(Conditions, TextsRunFromRightToLeftForWhoReadsThem) {
  os::SetUserLocale(os::Locale::Of("he-IL"));
  driver.Next([&] {
    const auto runsFromRight = [&] {
      return (ui::GetExStyle(driver.Control(IDC_VALUES)) & ui::WS_EX_RTLREADING) != 0;
    };
    ClickRow(IDC_FIELDS, 2);
    EXPECT_TRUE(runsFromRight());
    Picture("condition_hebrew");
    ClickRow(IDC_FIELDS, 1);
    // The direction follows the kind of field, not just the user's language.
    EXPECT_FALSE(runsFromRight()) << "numbers";
    DoubleClickRow(IDC_FIELDS, 1);
    driver.Click(IDC_EQUAL);
    driver.Type(u"1.5");
    // The mark is in the control's text behind the sign, though the user never typed it.
    EXPECT_EQ(driver.Text(IDC_EXPRESSION), u"\"H\" =\u200E1.5");
    // In front of a text a blank is added.
    Replace(IDC_EXPRESSION, u"H1.5");
    // Puts the caret behind the H without selecting anything, so the sign needs a blank on both
    // sides.
    ui::SendMessage(driver.Control(IDC_EXPRESSION), ui::EM_SETSEL, 1, 1);
    driver.Click(IDC_EQUAL);
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show());
  EXPECT_EQ(Clause(), u"H = 1.5") << "the marks are for the screen";
}

TEST_F(Conditions, ExpressionsAreSavedAndLoaded) {
  const String file((com::testing::CaseFolder() / u"high").text());
  driver.Next([&] {
    Replace(IDC_EXPRESSION, u"H > 1");
    // Saved under a name without an extension and loaded with .exp, which shows that saving adds
    // it.
    driver.AnswerFile(file.str());
    driver.Click(IDC_SAVE);
    // Empties the expression, so that what follows can only come from the file.
    driver.Click(IDC_CLEAR);
    driver.AnswerFile(file.str() + u".exp");
    driver.Click(IDC_LOAD);
    driver.Click(IDC_AND);
    EXPECT_EQ(driver.Text(IDC_EXPRESSION), u"H > 1 AND") << "it goes on";
    Replace(IDC_EXPRESSION, u"H > 1");
    // Parentheses go around what is selected.
    ui::SelectAllText(driver.Control(IDC_EXPRESSION));
    driver.Click(IDC_PARENTHESES);
    EXPECT_EQ(driver.Text(IDC_EXPRESSION), u"(H > 1)");
    driver.Next([&] {
      Picture("sql_info");
      EXPECT_TRUE(driver.Text(IDC_SQL_INFO).starts_with(u"The supported keywords are:\r\n"));
      driver.Click(ui::IDCANCEL);
    });
    driver.Click(IDC_SQL_INFO_BUTTON);
    PressEscape();
  });
  Show();
}

}  // namespace
