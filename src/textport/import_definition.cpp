/*
 * Holds the rules for cutting a text file of points into columns, tells listeners when they
 * change, and stores them. Setters for lines and separators store the new value first and then
 * fire their event, and do neither when nothing changes. Methods that change columns end in
 * Announce, which stays silent while a batch is open. Load writes most fields directly but sends
 * columns through AddColumnData and LabelColumn, so these are checked and announced like those
 * from a page. ReadLayout turns the finished definition into the plain FileLayout, going through
 * its interfaces alone.
 */
#include "textport/import_definition.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/stream_items.h"
#include "os/text.h"

namespace textport {
namespace {

// Counts apart from the template's version, since this block lies inside the template's stream
// with a number of its own.
constexpr int16_t kImportVersion = 1;

// Takes the numbers out, so the caller may change or release its object afterwards. data must not
// be null; the methods that get one from a page test it before.
Column ReadColumn(IAsciiWizardColumnData* data) {
  Column column;
  data->get_Type(&column.type);
  data->get_StartPosition(&column.start);
  data->get_Width(&column.width);
  return column;
}

}  // namespace

// ---- format and lines

HRESULT ImportDefinition::put_DelimiterType(int32_t DelimiterType) {
  // Setting the same type again has to stop here, or it would cost the columns.
  if (delimiterType_ == DelimiterType) return S_OK;
  delimiterType_ = DelimiterType;
  Fire(&IAsciiImportWizardDefinitionEvents::DelimiterTypeChanged,
       static_cast<voskSurveyAIWDelimiterTypes>(DelimiterType));
  // Listeners to DelimiterTypeChanged still find the old columns, as they are cleared only now.
  // Whoever sets up a definition has to set the type before adding columns.
  RemoveAllColumnData();
  return Announce();
}

// With 2 stored, another 2 gives S_OK and no event, while -1 gives E_INVALIDARG and leaves the 2.
HRESULT ImportDefinition::put_IgnoreAtTop(int32_t IgnoreAtTop) {
  if (IgnoreAtTop < 0) return E_INVALIDARG;
  if (atTop_ == IgnoreAtTop) return S_OK;
  atTop_ = IgnoreAtTop;
  Fire(&IAsciiImportWizardDefinitionEvents::IgnoreAtTopChanged, atTop_);
  return S_OK;
}

HRESULT ImportDefinition::put_IgnoreAtBottom(int32_t IgnoreAtBottom) {
  if (IgnoreAtBottom < 0) return E_INVALIDARG;
  if (atBottom_ == IgnoreAtBottom) return S_OK;
  atBottom_ = IgnoreAtBottom;
  Fire(&IAsciiImportWizardDefinitionEvents::IgnoreAtBottomChanged, atBottom_);
  return S_OK;
}

HRESULT ImportDefinition::put_StartAtKeyword(BSTR StartAtKeyword) {
  const std::u16string_view text = com::View(StartAtKeyword);
  // Blanks alone count as no keyword, but a keyword with blanks around it is kept whole: " X "
  // stays " X ", as the trimmed text serves only for the test.
  const std::u16string_view keyword = os::Trim(text).empty() ? std::u16string_view() : text;
  if (keyword_ == keyword) return S_OK;
  keyword_ = keyword;
  Fire(&IAsciiImportWizardDefinitionEvents::StartAtKeywordChanged, keyword_.get());
  return S_OK;
}

// Having no unit is a failure here, with null in the out pointer, so after S_OK there is a unit to
// use.
HRESULT ImportDefinition::get_LinearUnit(IUnitbase** LinearUnit) {
  if (!LinearUnit) return E_POINTER;
  *LinearUnit = nullptr;
  return unit_ ? unit_.CopyTo(LinearUnit) : E_FAIL;
}

// Sends no event, and null cannot take a unit away again.
HRESULT ImportDefinition::put_LinearUnit(IUnitbase* LinearUnit) {
  if (!LinearUnit) return E_INVALIDARG;
  unit_ = com::Ref(LinearUnit);
  return S_OK;
}

// ---- separators

HRESULT ImportDefinition::Change(VARIANT_BOOL* value, VARIANT_BOOL to,
                                 HRESULT (DelimiterEvents::*event)(VARIANT_BOOL)) {
  // Compares the raw numbers: VARIANT_TRUE is -1, so a plain 1 after it counts as a change
  // although both mean true.
  if (*value == to) return S_OK;
  *value = to;
  Fire(event, to);
  return S_OK;
}

HRESULT ImportDefinition::Change(com::String* text, BSTR to, HRESULT (DelimiterEvents::*event)(BSTR)) {
  if (*text == com::View(to)) return S_OK;
  *text = com::View(to);
  // Sends the stored text and not the caller's, so listeners get what a getter would give them.
  Fire(event, text->get());
  return S_OK;
}

// ---- columns

HRESULT ImportDefinition::Announce() {
  // Only the event waits for the end of a batch. The columns have changed already, and a getter
  // shows it.
  if (!batching_) Fire(&DelimiterEvents::PositionArrayChanged);
  return S_OK;
}

// The flag has to fall first, or Announce would stay silent. One event goes out even if the batch
// changed nothing, and as this is a flag and no counter, the first end closes nested batches too.
HRESULT ImportDefinition::PositionArrayEndChanges() {
  batching_ = false;
  return Announce();
}

HRESULT ImportDefinition::get_ColumnData(int32_t Index, IAsciiWizardColumnData** ColumnData) {
  if (!Has(Index)) return E_INVALIDARG;
  if (!ColumnData) return E_POINTER;
  *ColumnData = nullptr;
  // The copy has no tie to the definition; changes to it count only once it comes back through
  // put_ColumnData.
  const auto copy = com::Make<textport::ColumnData>(columns_[Index]);
  return copy ? com::Ref<IAsciiWizardColumnData>(copy).CopyTo(ColumnData) : E_FAIL;
}

HRESULT ImportDefinition::put_ColumnData(int32_t Index, IAsciiWizardColumnData* ColumnData) {
  if (!Has(Index)) return E_INVALIDARG;
  if (!ColumnData) return E_POINTER;
  // Overwrites the column where it stands, while AddColumnData leaves the place to InsertColumn.
  columns_[Index] = ReadColumn(ColumnData);
  return Announce();
}

HRESULT ImportDefinition::AddColumnData(IAsciiWizardColumnData* ColumnData) {
  if (!ColumnData) return E_POINTER;
  const Column column = ReadColumn(ColumnData);
  if (column.start < 0) return E_INVALIDARG;
  // If InsertColumn turns the column down, no event goes out and the answer is S_FALSE, which
  // SUCCEEDED and RETURN_IF_FAILED take for success.
  return com::Guard([&] { return InsertColumn(column, &columns_) ? Announce() : S_FALSE; });
}

HRESULT ImportDefinition::RemoveColumnData(int32_t Index) {
  if (!Has(Index)) return E_INVALIDARG;
  RemoveColumn(static_cast<std::size_t>(Index), &columns_);
  return Announce();
}

// Announces even when there was nothing to remove.
HRESULT ImportDefinition::RemoveAllColumnData() {
  columns_.clear();
  return Announce();
}

HRESULT ImportDefinition::LabelColumn(int32_t Index, int32_t Type) {
  if (!Has(Index)) return E_INVALIDARG;
  columns_[Index].type = Type;
  return Announce();
}

HRESULT ImportDefinition::RemoveAllLabels() {
  // Start and width stay, and one event covers all columns.
  for (Column& column : columns_) column.type = voskSurveyAIWColumnUnused;
  return Announce();
}

// ---- storing

HRESULT ImportDefinition::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_AsciiImportWizardDefinition, clsid);
}

// Load reads these fields in this very order and GetSizeMax adds them up, so a new field concerns
// all three and the version.
HRESULT ImportDefinition::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_INVALIDARG;
  RETURN_IF_FAILED(com::WriteValue(stream, kImportVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, delimiterType_));
  for (const VARIANT_BOOL flag : {tab_, semicolon_, comma_, space_, joined_}) {
    RETURN_IF_FAILED(com::WriteValue(stream, flag));
  }
  RETURN_IF_FAILED(com::WriteValue(stream, atTop_));
  RETURN_IF_FAILED(com::WriteValue(stream, atBottom_));
  RETURN_IF_FAILED(common::WriteObjectToStream(stream, clearDirty, unit_));
  for (const com::String* text : {&characters_, &attributeSeparator_, &keyword_}) {
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, *text));
  }
  // Goes before the columns because Load has no other way to tell where they end.
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(columns_.size())));
  for (const Column& column : columns_) {
    for (const int32_t number : {column.type, column.start, column.width}) {
      RETURN_IF_FAILED(com::WriteValue(stream, number));
    }
  }
  return S_OK;
}

namespace {

// People correct units of their own. What the template has kept is the former one.
com::Ref<IUnitbase> AsItIsNow(const com::Ref<IUnitbase>& unit) {
  // A unit without an ID, a missing environment or an ID that yields nothing all lead back to the
  // stored unit, and null stays null. So the lookup cannot make loading fail.
  com::Ref<IUnitbaseEnvironment> units;
  com::Ref<IUnitbase> now;
  com::String id;
  if (unit && SUCCEEDED(unit->get_ID(id.Out())) &&
      SUCCEEDED(com::CreateObject(CLSID_UnitbaseEnvironment, &units)))
    units->get_Unitbase(id.get(), now.Out());
  return now ? now : unit;
}

}  // namespace

// Fields are overwritten as they are read, so after a failure the definition is a mix of old and
// new. EditTemplate clears the columns before it comes here.
HRESULT ImportDefinition::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  int16_t version = 0;
  int32_t count = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kImportVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &delimiterType_));
  for (VARIANT_BOOL* flag : {&tab_, &semicolon_, &comma_, &space_, &joined_}) {
    RETURN_IF_FAILED(com::ReadValue(stream, flag));
  }
  RETURN_IF_FAILED(com::ReadValue(stream, &atTop_));
  RETURN_IF_FAILED(com::ReadValue(stream, &atBottom_));
  RETURN_IF_FAILED(common::ReadObjectFromStream(stream, &unit_));
  unit_ = AsItIsNow(unit_);
  for (com::String* text : {&characters_, &attributeSeparator_, &keyword_}) {
    RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, text));
  }
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  // A count of zero or less adds no columns.
  for (int32_t i = 0; i < count; ++i) {
    Column column;
    for (int32_t* number : {&column.type, &column.start, &column.width}) {
      RETURN_IF_FAILED(com::ReadValue(stream, number));
    }
    // A stored start below 0 ends the load with E_INVALIDARG, as it would for a page.
    RETURN_IF_FAILED(AddColumnData(com::Make<ColumnData>(column)));
    // Index i is the column just added only if the list was empty at the start and insertion keeps
    // the stored order.
    RETURN_IF_FAILED(LabelColumn(i, column.type));
  }
  return S_OK;
}

// An upper bound: the fields before the unit take 2 + 4 + 10 + 8 = 24 bytes, within the 38
// counted. Columns take 12 bytes each after 4 for their count, so three add 40.
HRESULT ImportDefinition::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  uint64_t unit = 0;
  RETURN_IF_FAILED(common::GetObjectStreamSizeMax(unit_, &unit));
  *size = 38 + unit + common::GetBSTRStreamSize(characters_) +
          common::GetBSTRStreamSize(attributeSeparator_) + common::GetBSTRStreamSize(keyword_) + 4 +
          12 * columns_.size();
  return S_OK;
}

// ---- reading one

HRESULT ReadLayout(IAsciiImportWizardDefinition* definition, FileLayout* layout) {
  const auto separators = com::Query<IAsciiImportWizardDelimiterDefinition>(definition);
  const auto columns = com::Query<IAsciiImportWizardColumnsDefinition>(definition);
  if (!separators || !columns) return E_UNEXPECTED;
  int32_t type = 0, count = 0;
  VARIANT_BOOL joined = VARIANT_FALSE;
  com::String keyword, characters;
  RETURN_IF_FAILED(definition->get_DelimiterType(&type));
  // Goes straight into the layout, so a later failure leaves it partly filled.
  RETURN_IF_FAILED(definition->get_IgnoreAtTop(&layout->ignoredAtTop));
  RETURN_IF_FAILED(definition->get_IgnoreAtBottom(&layout->ignoredAtBottom));
  RETURN_IF_FAILED(definition->get_StartAtKeyword(keyword.Out()));
  RETURN_IF_FAILED(separators->get_TreatConsecutiveDelimitersAsOne(&joined));
  RETURN_IF_FAILED(separators->get_DelimitedByCharacters(characters.Out()));
  RETURN_IF_FAILED(columns->get_Count(&count));
  layout->keyword = keyword.str();
  // Any type but the character one is read by fixed widths. The assignment also resets separators
  // and widths, so a layout can be used again; types lies outside lines and is cleared on its own.
  layout->lines = {.fixed = type != voskSurveyAIW_DT_Character, .joinSeparators = joined != VARIANT_FALSE};
  using Separators = IAsciiImportWizardDelimiterDefinition;
  // With tab and comma on and "|" as a further character, separators becomes tab, comma, "|".
  for (const auto& [get, character] : {std::pair(&Separators::get_DelimitedByTab, u'\t'),
                                       std::pair(&Separators::get_DelimitedBySemicolon, u';'),
                                       std::pair(&Separators::get_DelimitedByComma, u','),
                                       std::pair(&Separators::get_DelimitedBySpace, u' ')}) {
    VARIANT_BOOL on = VARIANT_FALSE;
    RETURN_IF_FAILED((separators.get()->*get)(&on));
    if (on) layout->lines.separators += character;
  }
  layout->lines.separators += characters.view();
  layout->types.clear();
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IAsciiWizardColumnData> data;
    RETURN_IF_FAILED(columns->get_ColumnData(i, data.Out()));
    const Column column = ReadColumn(data);
    // Widths and types grow together, so one index means the same column in both. The start
    // position is not passed on.
    layout->lines.widths.push_back(column.width);
    layout->types.push_back(column.type);
  }
  return S_OK;
}

}  // namespace textport
