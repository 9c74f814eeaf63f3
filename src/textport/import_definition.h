/*
 * Describes how a text file of points is split, in a form that wizard pages can edit and listen
 * to. One object answers several interfaces over the same fields, so a page for separators and a
 * page for columns see each other's work. Separator setters share the two Change methods, and
 * column methods share Announce, which gives a batch a single event at its end. Columns cross the
 * interface as ColumnData copies. ReadLayout comes last and turns the finished definition into
 * what a reader needs.
 */
#pragma once

#include "com/answer.h"
#include "com/errors.h"
#include "com/events.h"
#include "com/stream.h"
#include "idl/textport.h"
#include "idl/unitbase.h"
#include "textport/core/column_layout.h"
#include "textport/core/line_values.h"

namespace textport {

// A column, as pages hand it in and get it: always a copy.
class ColumnData final : public com::Object<ColumnData, IAsciiWizardColumnData> {
 public:
  // Copies the values, so the object stays valid when the definition drops or moves its column.
  HRESULT FinalConstruct(const Column& column) {
    column_ = column;
    return S_OK;
  }
  HRESULT get_Type(int32_t* Type) override { return Put(column_.type, Type); }
  HRESULT put_Type(int32_t Type) override {
    column_.type = Type;
    return S_OK;
  }
  HRESULT get_StartPosition(int32_t* StartPosition) override { return Put(column_.start, StartPosition); }
  // Takes any number; a negative start is turned down only when AddColumnData gets the object.
  HRESULT put_StartPosition(int32_t StartPosition) override {
    column_.start = StartPosition;
    return S_OK;
  }
  HRESULT get_Width(int32_t* Width) override { return Put(column_.width, Width); }
  HRESULT put_Width(int32_t Width) override {
    // Changes this number alone; neither the start nor a neighbouring column is adjusted.
    column_.width = Width;
    return S_OK;
  }

 private:
  // A null pointer is no error here: nothing is written and the answer is still S_OK.
  static HRESULT Put(int32_t value, int32_t* out) {
    if (out) *out = value;
    return S_OK;
  }
  // Belongs to this object alone. The definition learns of changes when the object is handed to
  // put_ColumnData or AddColumnData.
  Column column_;
};

// How a file of points is read. The wizard's pages and its preview listen to every change.
//
// Stored as
//
//   i16 version 1 | i32 delimiter type | i16 tab, semicolon, comma, space, join separators
//   i32 ignored at top, at bottom | object: unit | text: more separators, attribute separator, keyword
//   i32 column count | for each: i32 type, start, width
class ImportDefinition final
    : public com::Object<
          ImportDefinition, IAsciiImportWizardDefinition, IAsciiImportWizardColumnsDefinition,
          IAsciiImportWizardDelimiterDefinition, IAsciiImportWizardTypeDefinition, IPersistStream,
          com::ReportsErrors<IAsciiImportWizardDefinition>,
          com::EventSource<IAsciiImportWizardDefinitionEvents, IAsciiImportWizardDelimiterDefinitionEvents>> {
 public:
  HRESULT get_DelimiterType(int32_t* DelimiterType) override {
    return com::Answer(delimiterType_, DelimiterType);
  }
  // A change of type also removes all columns, so it has to come before they are set.
  HRESULT put_DelimiterType(int32_t DelimiterType) override;
  HRESULT get_IgnoreAtTop(int32_t* IgnoreAtTop) override { return com::Answer(atTop_, IgnoreAtTop); }
  HRESULT put_IgnoreAtTop(int32_t IgnoreAtTop) override;
  HRESULT get_IgnoreAtBottom(int32_t* IgnoreAtBottom) override {
    return com::Answer(atBottom_, IgnoreAtBottom);
  }
  HRESULT put_IgnoreAtBottom(int32_t IgnoreAtBottom) override;
  HRESULT get_StartAtKeyword(BSTR* StartAtKeyword) override { return keyword_.CopyTo(StartAtKeyword); }
  HRESULT put_StartAtKeyword(BSTR StartAtKeyword) override;
  // Holds back PositionArrayChanged and no other event. Until PositionArrayEndChanges is called,
  // listeners hear nothing of columns.
  HRESULT PositionArrayBeginChanges() override {
    batching_ = true;
    return S_OK;
  }
  HRESULT PositionArrayEndChanges() override;
  HRESULT get_LinearUnit(IUnitbase** LinearUnit) override;
  // Needs a unit; null gives E_INVALIDARG and keeps the former one.
  HRESULT put_LinearUnit(IUnitbase* LinearUnit) override;

  HRESULT get_TreatConsecutiveDelimitersAsOne(VARIANT_BOOL* AsOne) override {
    return com::Answer(joined_, AsOne);
  }
  HRESULT put_TreatConsecutiveDelimitersAsOne(VARIANT_BOOL AsOne) override {
    // Field and event have to belong together here, as in the setters below: Change cannot notice
    // a wrong pair, and listeners would be told of another separator.
    return Change(&joined_, AsOne, &DelimiterEvents::TreatConsecutiveDelimitersAsOneChanged);
  }
  HRESULT get_AttributeSeparator(BSTR* AttributeSeparator) override {
    return attributeSeparator_.CopyTo(AttributeSeparator);
  }
  HRESULT put_AttributeSeparator(BSTR AttributeSeparator) override {
    // The String argument picks the overload for text, which compares contents and not pointers.
    return Change(&attributeSeparator_, AttributeSeparator, &DelimiterEvents::AttributeSeparatorChanged);
  }
  HRESULT get_DelimitedByTab(VARIANT_BOOL* Delimited) override { return com::Answer(tab_, Delimited); }
  HRESULT put_DelimitedByTab(VARIANT_BOOL Delimited) override {
    return Change(&tab_, Delimited, &DelimiterEvents::DelimitedByTabChanged);
  }
  HRESULT get_DelimitedBySemicolon(VARIANT_BOOL* Delimited) override {
    return com::Answer(semicolon_, Delimited);
  }
  HRESULT put_DelimitedBySemicolon(VARIANT_BOOL Delimited) override {
    return Change(&semicolon_, Delimited, &DelimiterEvents::DelimitedBySemicolonChanged);
  }
  HRESULT get_DelimitedByComma(VARIANT_BOOL* Delimited) override { return com::Answer(comma_, Delimited); }
  HRESULT put_DelimitedByComma(VARIANT_BOOL Delimited) override {
    return Change(&comma_, Delimited, &DelimiterEvents::DelimitedByCommaChanged);
  }
  HRESULT get_DelimitedBySpace(VARIANT_BOOL* Delimited) override { return com::Answer(space_, Delimited); }
  HRESULT put_DelimitedBySpace(VARIANT_BOOL Delimited) override {
    return Change(&space_, Delimited, &DelimiterEvents::DelimitedBySpaceChanged);
  }
  HRESULT get_DelimitedByCharacters(BSTR* Characters) override { return characters_.CopyTo(Characters); }
  // These add to the four separators above and do not replace them: with semicolon on and "|"
  // here, a line is split at both.
  HRESULT put_DelimitedByCharacters(BSTR Characters) override {
    return Change(&characters_, Characters, &DelimiterEvents::DelimitedByCharactersChanged);
  }

  // Valid indexes run from 0 to one less than this; the others get E_INVALIDARG.
  HRESULT get_Count(int32_t* Count) override {
    return com::Answer(static_cast<int32_t>(columns_.size()), Count);
  }
  HRESULT get_ColumnData(int32_t Index, IAsciiWizardColumnData** ColumnData) override;
  HRESULT put_ColumnData(int32_t Index, IAsciiWizardColumnData* ColumnData) override;
  // S_FALSE means that the column was not taken, so a caller that tests only for failure misses
  // it.
  HRESULT AddColumnData(IAsciiWizardColumnData* ColumnData) override;
  HRESULT RemoveColumnData(int32_t Index) override;
  HRESULT RemoveAllColumnData() override;
  HRESULT LabelColumn(int32_t Index, int32_t Type) override;
  // The column itself stays, with its start and width; only its type goes back to unused.
  HRESULT RemoveLabelAtColumn(int32_t Index) override {
    return LabelColumn(Index, voskSurveyAIWColumnUnused);
  }
  HRESULT RemoveAllLabels() override;

  HRESULT GetClassID(CLSID* clsid) override;
  // Says "unchanged" whatever was set, so it is no guide to whether saving is needed.
  // FormatTemplate saves without asking.
  HRESULT IsDirty() override { return S_FALSE; }
  // Adds columns to those that are there.
  HRESULT Load(IStream* stream) override;
  // clearDirty matters only to the unit, to which it is passed on.
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  using DelimiterEvents = IAsciiImportWizardDelimiterDefinitionEvents;
  // Both answer S_OK whether or not the value was new, so only the event shows a change.
  HRESULT Change(VARIANT_BOOL* value, VARIANT_BOOL to, HRESULT (DelimiterEvents::*event)(VARIANT_BOOL));
  HRESULT Change(com::String* text, BSTR to, HRESULT (DelimiterEvents::*event)(BSTR));
  // Guards each columns_[Index], which has no check of its own. With three columns 0 to 2 pass,
  // while -1 and 3 fail.
  bool Has(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < columns_.size(); }
  HRESULT Announce();

  // A new definition splits at characters but has none switched on, so ReadLayout gives it an
  // empty list of separators.
  int32_t delimiterType_ = voskSurveyAIW_DT_Character;
  VARIANT_BOOL tab_ = VARIANT_FALSE, semicolon_ = VARIANT_FALSE, comma_ = VARIANT_FALSE,
               space_ = VARIANT_FALSE;
  VARIANT_BOOL joined_ = VARIANT_FALSE;
  // The setters keep both at 0 or above; Load takes them as stored.
  int32_t atTop_ = 0, atBottom_ = 0;
  // Empty until one is set or loaded, and get_LinearUnit fails for as long.
  com::Ref<IUnitbase> unit_;
  com::String characters_, attributeSeparator_, keyword_;
  // The place in this list is the Index of the interface and the order in the stream.
  std::vector<Column> columns_;
  // Read by Announce alone.
  bool batching_ = false;
};

// The definition must also offer the interfaces for delimiters and for columns, or the answer is
// E_UNEXPECTED with the layout untouched. Use the layout only after success.
HRESULT ReadLayout(IAsciiImportWizardDefinition* definition, FileLayout* layout);

}  // namespace textport
