/*
 * Checks label expressions from the parser up to stored label classes. The first tests use
 * LabelExpression alone: they parse a formula or a function, give it values in the order of its
 * fields and compare the text. The later ones go through the COM objects, where the values come
 * from a feature in a workspace made for the test, and where a collection of classes is saved and
 * loaded again.
 */
#include "com/stream.h"
#include "idl/host_labels.h"
#include "map/core/label_expression.h"
#include "map/testing/canvas.h"
#include "os/locale.h"
#include "os/text.h"

namespace map::testing {

namespace {

// Puts both kinds of failure into the text, not understood by the parser or failed on these
// values, so that a case has just one expected string.
std::u16string Evaluate(const std::optional<LabelExpression>& expression,
                        std::vector<LabelExpression::Value> values) {
  if (!expression) return u"(not understood)";
  // There has to be one value for each field. Cases may leave them out, and the missing ones are
  // then empty values.
  values.resize(expression->fields().size());
  return expression->Evaluate(values, [](double number) { return os::Locale().FormatNumber(number); })
      .value_or(u"(failed)");
}

}  // namespace

TEST(LabelExpressions, Formulas) {
  // In the third case 3 * 2 + 1 is 7 and & comes after the arithmetic, so 7 and 3 join to 73; [A]
  // and [a] are one field with one value. A plus joins texts, but a text that is no number plus 1
  // fails, as does dividing by zero.
  const std::tuple<const char16_t*, std::vector<LabelExpression::Value>, const char16_t*> cases[] = {
      {uR"([Name] & " / " & [Code])", {u"N1", {}}, u"N1 / "},
      {uR"("5"" pipe")", {}, u"5\" pipe"},
      {u"[A] * 2 + 1 & [a]", {3.0}, u"73"},
      {u"-(2 - [A]) / 2", {5.0}, u"1.5"},
      {uR"([A] + " " + [B] + [C])", {u"N1", u"219.3 m", {}}, u"N1 219.3 m"},
      {u"[A] + 1", {u"x"}, u"(failed)"},
      {u"[A] / 0", {1.0}, u"(failed)"},
      {u"[A", {}, u"(not understood)"},
      {u"[A] [B]", {}, u"(not understood)"},
      {u"\"open", {}, u"(not understood)"},
      {u"Shell(1)", {}, u"(not understood)"},
      {u"", {}, u"(not understood)"},
  };
  for (const auto& [text, values, expected] : cases) {
    EXPECT_EQ(Evaluate(LabelExpression::ParseSimple(text), values), expected) << os::ToUtf8(text);
  }
  // A parser that calls itself for each bracket would run out of stack here; the text has to be
  // refused before that.
  EXPECT_FALSE(LabelExpression::ParseSimple(std::u16string(100000, u'(')));
  std::u16string chain = u"1";
  for (int i = 0; i < 100000; ++i) chain += u"&1";
  // This chain is well formed, and is refused for its length alone.
  EXPECT_FALSE(LabelExpression::ParseSimple(chain));
}

TEST(LabelExpressions, Code) {
  // What is assigned to the function's own name is its result, so ParseCode needs that name.
  // Keywords are found in either case, as the small if shows.
  const auto code = LabelExpression::ParseCode(
      uR"(Function FindLabel([A])
        if [A] > 1 Then FindLabel = "x" Else FindLabel = "y" End If
      End Function)",
      u"FindLabel");
  EXPECT_EQ(Evaluate(code, {1.0}), u"y");
  EXPECT_EQ(Evaluate(code, {2.0}), u"x");
  // An empty value compared with 1 fails the whole label; it doesn't go to the Else branch.
  EXPECT_EQ(Evaluate(code, {{}}), u"(failed)");
  std::u16string doubled = u"Function FindLabel([A]) FindLabel = [A] ";
  // Each round doubles the text, and 60 rounds would make 2 to the power of 60 letters. Evaluation
  // has to give up long before that.
  for (int i = 0; i < 60; ++i) doubled += u"FindLabel = FindLabel & FindLabel ";
  EXPECT_EQ(Evaluate(LabelExpression::ParseCode(doubled + u"End Function", u"FindLabel"), {u"x"}),
            u"(failed)");
  EXPECT_FALSE(LabelExpression::ParseCode(u"Function Other() Other = 1 End Function", u"FindLabel"));
}

TEST(Labels, AreMadeFromFeatures) {
  const Ref<IHostWorkspace> workspace = geodb::testing::NewWorkspace();
  const Ref<IHostTable> table = geodb::testing::NewTable(workspace, u"Points", hostGeometryPoint);
  const int32_t id = geodb::testing::Add(table, u"N1", 2.5, NewPoint(1, 1));
  const Ref<IHostFeature> feature = geodb::testing::RowOf(table, id).As<IHostFeature>();
  const auto properties = New<IHostLabelLayerProperties>(CLSID_HostLabelLayerProperties);
  Ref<IHostLabelExpressionParser> parser;
  Ref<IHostLabelExpression> parsed;
  String code, text;
  ASSERT_EQ(properties->get_Parser(parser.Out()), S_OK);
  // Wraps the simple expression in the code of a function with the given name and fields;
  // ParseCode then reads that code back under the same name.
  ASSERT_EQ(parser->BuildFunction(String(u"FindLabel").get(), String(u"[Name], [Height]").get(),
                                  String(u"[Name] & \" \" & [Height]").get(), code.Out()),
            S_OK);
  ASSERT_EQ(parser->ParseCode(code.get(), String(u"FindLabel").get(), parsed.Out()), S_OK);
  EXPECT_EQ(parsed->Evaluate(feature, text.Out()), S_OK);
  EXPECT_EQ(text, u"N1 2.5");
  // Parsing succeeds, since no feature is at hand to tell which fields there are. The missing one
  // shows at Evaluate.
  ASSERT_EQ(parser->ParseSimple(nullptr, String(u"[Missing]").get(), parsed.Out()), S_OK);
  EXPECT_TRUE(FAILED(parsed->Evaluate(feature, text.Out())));
}

TEST(Labels, ClassesAreStored) {
  const auto classes = New<IHostAnnotationPropsCollection>(CLSID_HostAnnotationPropsCollection);
  const auto properties = New<IHostLabelClass>(CLSID_HostLabelLayerProperties);
  properties->put_Name(String(u"Heights").get());
  classes->Add(properties);
  const Ref<IPersistStream> stored = classes.As<IPersistStream>();
  EXPECT_EQ(stored->IsDirty(), S_OK);
  const Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(stored->Save(stream, true), S_OK);
  // Saving with true as the second argument clears the mark of change, which the next lines need
  // to see it come back.
  EXPECT_EQ(stored->IsDirty(), S_FALSE);
  Ref<IHostTextSymbol> symbol;
  properties.As<IHostLabelLayerProperties>()->get_Symbol(symbol.Out());
  symbol->put_Size(12);
  EXPECT_EQ(stored->IsDirty(), S_OK);  // what belongs to it counts
  // Save left the stream at its end, and Load reads from where it stands.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  const auto loaded = New<IHostAnnotationPropsCollection>(CLSID_HostAnnotationPropsCollection);
  ASSERT_EQ(loaded.As<IPersistStream>()->Load(stream), S_OK);
  Ref<IHostLabelClass> item;
  String name;
  ASSERT_EQ(loaded->QueryItem(0, item.Out(), nullptr, nullptr), S_OK);
  item->get_Name(name.Out());
  EXPECT_EQ(name, u"Heights");
}

}  // namespace map::testing
