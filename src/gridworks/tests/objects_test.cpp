// Columns, formats and descriptions of cells; what is kept of them and of a grid.
#include "com/answer.h"
#include "com/persist.h"
#include "common/stream_items.h"
#include "gridworks/tests/table.h"
#include "ui/drawing/font_object.h"

namespace gridworks::testing {
namespace {

// Sends an object through a memory stream and returns the copy that ReadObject makes of it. Two
// checks come with each use: the bytes written may not exceed the size the object announces, and
// nothing may be left unread. Writing and reading that disagree about the stored form can thus
// fail here, even if the caller looks at a single property.
template <class I>
com::Ref<I> StoreAndLoad(IUnknown* object) {
  const com::Ref<IStream> stream = com::NewMemoryStream();
  EXPECT_EQ(com::WriteObject(stream, object), S_OK);
  uint64_t size = 0, most = 0;
  stream->GetSize(&size);
  EXPECT_EQ(common::GetObjectStreamSizeMax(object, &most), S_OK);
  EXPECT_LE(size, most);
  // Writing left the position at the end, where ReadObject would find nothing.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  com::Ref<I> loaded;
  EXPECT_EQ(com::ReadObject(stream, &loaded), S_OK);
  EXPECT_EQ(com::BytesLeft(stream), 0u);
  return loaded;
}

// Returns what SaveObject puts into a stream, as numbers that can be compared with a written-out
// list; std::byte does not convert from integers by itself.
std::vector<uint8_t> Stored(IUnknown* object) {
  const com::Ref<IStream> stream = com::NewMemoryStream();
  EXPECT_EQ(com::SaveObject(stream, object), S_OK);
  std::vector<std::byte> content;
  com::ReadAll(stream, &content);
  std::vector<uint8_t> bytes;
  for (std::byte byte : content) bytes.push_back(static_cast<uint8_t>(byte));
  return bytes;
}

TEST(Descriptions, KeepTheirLimits) {
  const auto text = New<IGridCellEditText>(CLSID_GridCellEditText);
  EXPECT_EQ(text->put_CtlType(ipComboBox), E_INVALIDARG);
  EXPECT_EQ(text->put_MaxLength(0), E_INVALIDARG);
  EXPECT_EQ(text->put_MaxLength(5), S_OK);
  // The bytes are pinned one by one, so a changed stored form is noticed even if saving and
  // loading still agree with each other.
  EXPECT_EQ(Stored(text), (std::vector<uint8_t>{1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 5, 0, 0, 0}));

  const auto whole = New<IGridCellEditInteger>(CLSID_GridCellEditInteger);
  // Both limits are turned into whole numbers: "abc" cannot be, so the range is refused; "12"
  // becomes 12, and 3.7 is rounded to 4, not cut to 3. A minimum above the maximum is accepted,
  // and the two are not swapped.
  EXPECT_EQ(whole->SetRange(com::Variant(u"abc"), com::Variant(3.7)), E_INVALIDARG);
  EXPECT_EQ(whole->SetRange(com::Variant(u"12"), com::Variant(3.7)), S_OK);
  com::Variant min, max;
  StoreAndLoad<IGridCellEditInteger>(whole)->GetRange(&min, &max);
  EXPECT_EQ(min.lVal, 12);
  EXPECT_EQ(max.lVal, 4);

  const auto decimal = New<IGridCellEditDecimal>(CLSID_GridCellEditDecimal);
  // The -5 itself is not kept: after storing and loading, the precision reads -1.
  decimal->put_Precision(-5);
  decimal->put_ScientificFormat(VARIANT_TRUE);
  int32_t precision = 0;
  StoreAndLoad<IGridCellEditDecimal>(decimal)->get_Precision(&precision);
  EXPECT_EQ(precision, -1);

  const auto control = New<IGridCellEditActiveX>(CLSID_GridCellEditActiveX);
  // A name that is not registered gives COM's error for an unknown ProgID. The name accepted below
  // is the one by which Table hosts the grid, so it exists wherever these tests can run.
  EXPECT_EQ(control->put_ControlID(com::String(u"Nobody.Has.This").get()), CO_E_CLASSSTRING);
  EXPECT_EQ(control->put_ControlID(com::String(u"voskQuarto.Utility.UltraGrid").get()), S_OK);

  const auto file = New<IGridCellEditFileDialog>(CLSID_GridCellEditFileDialog);
  // The refused filter takes no place: after loading, *.txt has index 0, and index 1 is already
  // past the end.
  EXPECT_EQ(file->AddFileFilter(nullptr, com::String(u"*.txt").get()), E_INVALIDARG);
  EXPECT_EQ(file->AddFileFilter(com::String(u"Texts").get(), com::String(u"*.txt").get()), S_OK);
  com::String description, pattern;
  const auto loaded = StoreAndLoad<IGridCellEditFileDialog>(file);
  EXPECT_EQ(loaded->GetFileFilter(0, description.Out(), pattern.Out()), S_OK);
  EXPECT_EQ(pattern, u"*.txt");
  EXPECT_EQ(loaded->GetFileFilter(1, description.Out(), pattern.Out()), E_INVALIDARG);
}

TEST(Descriptions, OfLaterVersionsAreRefused) {
  for (const CLSID& clsid : {CLSID_GridCellEditBasic, CLSID_GridCellEditComboBox, CLSID_GridColumn}) {
    // The stream is full of 2s rather than short or empty, so that the refusal comes from what is
    // read and not from missing bytes. The object is made first and LoadObject fills it, unlike
    // ReadObject, which makes the object itself.
    const com::Ref<IStream> stream = com::NewMemoryStream(std::vector<std::byte>(100, std::byte{2}));
    EXPECT_EQ(com::LoadObject(stream, New<IUnknown>(clsid)), E_FAIL);
  }
}

TEST(ChoiceListTest, CompletesWhatIsTyped) {
  const auto list = New<IGridCellEditComboBox>(CLSID_GridCellEditComboBox);
  auto add = [&](int32_t code, const char16_t* text) {
    return list->Add(com::Variant(code), com::String(text).get());
  };
  EXPECT_EQ(add(10, u"Banana"), S_OK);
  EXPECT_EQ(add(9, u"Apricot"), S_OK);
  EXPECT_EQ(add(2, u"Apple"), S_OK);
  // A code can be in the list once, whatever its text. The refused entries leave no trace, as the
  // three codes at the end show.
  EXPECT_EQ(add(9, u"Again"), E_INVALIDARG);
  EXPECT_EQ(list->Add(com::Variant(), nullptr), E_INVALIDARG);
  // Start and end are the typed text before and after the place where a wildcard may stand. With
  // the wildcard, "ap" fits both Apple and Apricot, and Apple wins with the lower code 2 although
  // it was added last; "Ap" and "cot" leave Apricot. Without it the whole text must match, but
  // case does not matter.
  struct {
    const char16_t *start, *end;
    bool wildcard, fixed;
    int32_t code;  // 0: none
    const char16_t* text;
  } cases[] = {
      {u"ap", u"", true, true, 2, u"Apple"},      {u"apple", u"", false, true, 2, u"Apple"},
      {u"ap", u"", false, true, 0, u""},          {u"ap", u"", false, false, 0, u"ap"},
      {u"Ap", u"cot", true, true, 9, u"Apricot"}, {u"x", u"y", true, false, 0, u"xy"},
  };
  for (const auto& test : cases) {
    // This changes what a miss returns: "ap" without a wildcard gives an empty text if the domain
    // is fixed, and the typed "ap" if it is not. Start and end are then joined, so "x" and "y"
    // give "xy".
    list->put_DomainFixed(test.fixed ? VARIANT_TRUE : VARIANT_FALSE);
    com::Variant code;
    com::String text;
    list->GetFirstCode(com::Variant(), com::String(test.start).get(), com::String(test.end).get(),
                       test.wildcard ? VARIANT_TRUE : VARIANT_FALSE, &code, text.Out());
    // A miss need not leave a number in the variant, so any other type counts as 0, which is no
    // code of this list.
    EXPECT_EQ(code.vt == VT_I4 ? code.lVal : 0, test.code) << Narrow(test.start);
    EXPECT_EQ(text, test.text);
  }
  const auto loaded = StoreAndLoad<IGridCellEditComboBox>(list);
  std::vector<int32_t> codes;
  com::Variant code;
  com::String text;
  while (loaded->Next(&code, text.Out()) == S_OK) codes.push_back(code.lVal);
  EXPECT_EQ(codes, (std::vector<int32_t>{2, 9, 10})) << "in the order of the codes";
}

TEST_F(Table, IsStoredWithItsColumns) {
  // The columns get the IDs 0, 1 and 2 in the order they are added. Removing 0 leaves 1 and 2 as
  // they are, and the hidden column counts as well, hence a count of 2 below.
  AddColumn("Shown", 123);
  auto hidden = New<IGridColumn>(CLSID_GridColumn);
  grid->AppendColumn(hidden, VARIANT_FALSE);
  AddColumn("Last");
  grid->RemoveColumn(0);
  grid->put_RowHeight(30);
  grid->put_GridLines(VARIANT_FALSE);
  grid->put_LeftColumnText(ltCustom);
  // Setting the value that is already there is answered with S_FALSE, which still counts as
  // success for SUCCEEDED.
  EXPECT_EQ(grid->put_GridLines(VARIANT_FALSE), S_FALSE);
  EXPECT_EQ(grid->put_ReadOnly(VARIANT_FALSE), S_OK) << "properties that all controls have say so";
  // A refused height must leave the 30 in force, which the loaded copy shows below.
  EXPECT_EQ(grid->put_RowHeight(5), E_INVALIDARG);
  const auto loaded = StoreAndLoad<IUltraGrid>(grid);
  int32_t number = 0;
  loaded->get_RowHeight(&number);
  EXPECT_EQ(number, 30);
  // Starts as the opposite of what is expected, so a getter that writes nothing fails the test.
  VARIANT_BOOL lines = VARIANT_TRUE;
  loaded->get_GridLines(&lines);
  EXPECT_FALSE(lines);
  loaded->get_ColumnCount(&number);
  EXPECT_EQ(number, 2);
  com::Ref<IGridColumn> column;
  EXPECT_EQ(loaded->get_Column(0, column.Out()), E_INVALIDARG);
  EXPECT_EQ(loaded->get_Column(1, column.Out()), S_OK);
  EXPECT_EQ(loaded->get_Column(2, column.Out()), S_OK) << "columns keep their IDs";
  com::String title;
  column->get_HeaderText(title.Out());
  EXPECT_EQ(title, u"Last");
}

TEST(TextFormatTest, ChangesTheStyleOfAFontOnly) {
  const auto format = New<ITextFormat>(CLSID_TextFormat);
  format->put_Bold(VARIANT_TRUE);
  com::Ref<IFont> font;
  ui::CreateFontObject({.height = -12}, &font);
  // The format is applied to the font object passed in, not to a copy: the same font is asked for
  // its handle afterwards. Bold was the one property set, so the weight becomes 700 and the height
  // stays -12.
  EXPECT_EQ(StoreAndLoad<ITextFormat>(format)->ConfigureFont(font.As<IFontDisp>()), S_OK);
  EXPECT_EQ(format->ConfigureFont(nullptr), E_INVALIDARG);
  ui::HFONT handle = 0;
  font->get_hFont(&handle);
  EXPECT_EQ(ui::DescribeFont(handle).weight, 700);
  EXPECT_EQ(ui::DescribeFont(handle).height, -12);
}

// ---- property lists

class Properties final : public com::Object<Properties, IPropertyGridEvents> {
 public:
  // The value of property 0. UpdateValue writes it and get_RightColumnText reads it, so an edit
  // shows up in the grid and in the test.
  std::u16string text = u"old";
  // Set by StartInPlaceOp and dropped by StopInPlaceOp; UpdateValue relies on being called between
  // the two.
  com::Ref<IBuiltInEditBox> box;
  HRESULT get_LeftColumnFormat(int32_t, ITextFormat**) override { return E_NOTIMPL; }
  HRESULT get_RightColumnText(int32_t index, BSTR* out) override {
    return com::CopyText(index == 0 ? text : u"wrong", out);
  }
  HRESULT get_RightColumnFormat(int32_t, ITextFormat**) override { return E_NOTIMPL; }
  // Property 0 alone is valid. The others show "wrong", which lets the test look for the color of
  // invalid values.
  HRESULT get_RightColumnTextValid(int32_t index, VARIANT_BOOL* valid) override {
    return com::Answer(index == 0, valid);
  }
  HRESULT get_EditInfo(int32_t, IGridCellEdit** edit) override {
    return New<IGridCellEdit>(CLSID_GridCellEditText).CopyTo(edit);
  }
  HRESULT StartInPlaceOp(int32_t, IDispatch* control) override {
    box = com::Query<IBuiltInEditBox>(control);
    return box->put_Value(com::Variant(text));
  }
  HRESULT UpdateValue(VARIANT_BOOL*) override {
    com::Variant value;
    box->get_Value(&value);
    text = value.Text();
    return S_OK;
  }
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT StopInPlaceOp() override {
    box.Reset();
    return S_OK;
  }
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT IsAutoEditChar(int32_t, VARIANT_BOOL* starts) override { return com::Answer(VARIANT_TRUE, starts); }
};

TEST_F(Table, ShowsNamesAndValues) {
  const auto adapter = New<IPropertyGridAdapter>(CLSID_PropertyGridAdapter);
  const com::Ref<Properties> properties = com::Make<Properties>();
  int32_t index = -1;
  const com::String name(u"Height"), value(u"fixed");
  // Until Advise has joined the adapter to a grid and a client, properties cannot be added.
  EXPECT_EQ(adapter->AddProperty(name.get(), VARIANT_FALSE, &index), E_FAIL);
  ASSERT_EQ(adapter->Advise(grid, properties), S_OK);
  EXPECT_EQ(adapter->AddProperty(nullptr, VARIANT_FALSE, &index), E_INVALIDARG);
  EXPECT_EQ(adapter->AddProperty(name.get(), VARIANT_FALSE, &index), S_OK);
  EXPECT_EQ(index, 0);
  // With these, index 1 is a property added with VARIANT_TRUE, 2 an ordinary one and 3 a static
  // one with its own text.
  adapter->AddProperty(name.get(), VARIANT_TRUE, &index);
  adapter->AddProperty(name.get(), VARIANT_FALSE, &index);
  adapter->AddStaticProperty(name.get(), value.get(), nullptr, VARIANT_FALSE, &index);
  EXPECT_EQ(index, 3);
  grid->Refresh();
  Save("properties");
  const ui::Point right{60, 8};
  driver.Click(Region(crData), right);
  driver.Type(u"new");
  Key(ui::VK_RETURN);
  EXPECT_EQ(properties->text, u"new");
  // Rows are 17 pixels high, so the clicks land at y = 25 and y = 59, in the rows 1 and 3. Typing
  // there must not start an edit, although the client's IsAutoEditChar agrees to any character.
  for (int32_t fixed : {1, 3}) {
    driver.Click(Region(crData), {60, 8 + 17 * fixed});
    driver.Type(u"x");
    EXPECT_FALSE(Edited()) << fixed;
  }
  uint32_t color = 0;
  com::Ref<IGridRow> row;
  // Row 2 is the ordinary property for which get_RightColumnTextValid answers false. Colors have
  // red in the lowest byte, so 0x0000FF is red.
  grid->get_Row(2, row.Out());
  row->get_TextColor(1, &color);
  EXPECT_EQ(color, 0x0000FFu) << "the client says it isn't valid";
  adapter->Unadvise();
}

}  // namespace
}  // namespace gridworks::testing
