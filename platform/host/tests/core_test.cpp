/*
 * Checks two parts without a window or files. A shared operation begins with its first owner and
 * ends with its last, unless an abort ends it for everyone. Document records must survive writing
 * and reading unchanged, and a shortened file must still give the records that are whole.
 */
#include <gtest/gtest.h>

#include "host/core/document_records.h"
#include "host/core/shared_operation.h"

namespace host {
namespace {

TEST(SharedOperation, EndsWithItsLastOwnerUnderTheLastName) {
  using Step = SharedOperation::Step;
  SharedOperation operation;
  // Only the addresses serve, as two distinct owners; the values are never read.
  const int sketch = 0, editor = 0;
  EXPECT_EQ(operation.Start(&sketch), Step::kBegin);
  EXPECT_EQ(operation.Start(&editor), Step::kNone);
  EXPECT_EQ(operation.Start(&editor), Step::kRefused);  // joins, and closes nothing
  EXPECT_EQ(operation.Stop(&sketch, u"Create points"), Step::kNone);
  // The last owner gives no name, so the one given before it stays.
  EXPECT_EQ(operation.Stop(&editor, u""), Step::kEnd);
  EXPECT_EQ(operation.name(), u"Create points");
  EXPECT_EQ(operation.Stop(&editor, u"again"), Step::kRefused);
}

TEST(SharedOperation, AnAbortEndsItForAll) {
  SharedOperation operation;
  const int sketch = 0, editor = 0;
  operation.Start(&sketch);
  operation.Start(&editor);
  EXPECT_TRUE(operation.Abort(&editor));
  EXPECT_FALSE(operation.open());
  EXPECT_EQ(operation.Stop(&sketch, u"Create points"), SharedOperation::Step::kRefused);
}

TEST(DocumentRecords, WhatIsUnknownIsKept) {
  const GUID layer = "{00000000-0000-0000-0000-000000000001}"_guid;
  // Kind 999 stands for a record this program doesn't know; it must come back byte for byte.
  const std::vector<DocumentRecord> records = {{RecordKind::kSettings, {}, {1}},
                                               {RecordKind::kLayer, layer, {1, 2, 3}},
                                               {static_cast<RecordKind>(999), layer, {}}};
  const std::vector<uint8_t> file = WriteDocument(records);
  const auto document = ReadDocument(file);
  ASSERT_TRUE(document);
  EXPECT_EQ(document->records, records);
  EXPECT_FALSE(document->cutShort);
  EXPECT_EQ(WriteDocument(document->records), file);
}

TEST(DocumentRecords, DamagedFilesGiveWhatIsWhole) {
  const std::vector<uint8_t> file = WriteDocument(
      std::vector<DocumentRecord>{{RecordKind::kSettings, {}, {1}}, {RecordKind::kMap, {}, {2, 3}}});
  for (std::size_t length = 0; length < file.size(); ++length) {
    const auto document = ReadDocument(std::span(file).first(length));
    if (length < 6) {
      EXPECT_FALSE(document);
      continue;
    }
    ASSERT_TRUE(document);
    // The start of the file takes 6 bytes and the first record reaches to 29. Cut exactly at 6 or
    // 29 the file looks complete, while at 28 it has no whole record and counts as cut short.
    const std::size_t whole = length < 29 ? 0 : 1;
    EXPECT_EQ(document->records.size(), whole) << length;
    EXPECT_EQ(document->cutShort, length != 6 && length != 29) << length;
  }
  std::vector<uint8_t> foreign = file;
  foreign[0] = 'X';
  EXPECT_FALSE(ReadDocument(foreign));
}

}  // namespace
}  // namespace host
