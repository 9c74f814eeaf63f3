/*
 * Turns the lines of a file into points, coordinates, setups, sights and codes. Read prepares the
 * text and the sets, ReadLine splits a line into words and hands the record to AddPoint or
 * AddCode, and the units are attached once the last line is in. Lines depend on those before them,
 * since the current setup and station, the width of values and what codes have told carry over.
 * They must be read in the file's order, and an ImportRun serves one file.
 */
#include "wordport/import_run.h"

#include <utility>

#include "common/field_files/decode_text.h"
#include "common/field_files/lines.h"
#include "common/progress.h"
#include "common/values/date_time.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "os/text.h"
#include "wordport/resource_ids.h"

namespace wordport {

HRESULT ImportRun::Read(const os::Path& path, IHostCancelTracker* tracker) {
  std::string bytes;
  os::FileInfo info;
  if (!os::ReadFile(path, &bytes).ok() || !os::GetFileInfo(path, &info).ok()) {
    return log_.Internal(u"Failed to open source file", E_UNEXPECTED);
  }
  // The day of the file's last write goes into the objects made from its lines, so it is set
  // before the first of them.
  date_ = common::DateTimeValue(info.written).date();
  bool lossy = false;
  bytes = common::ToAnsiBytes(std::move(bytes), &lossy);
  if (lossy) {
    log_.Warning(u"The file has characters that the code page lacks. They are read as \"?\".");
    complete_ = false;
  }
  common::Progress progress(tracker);
  progress.Say(os::Text(IDS_ANALYZING));
  RETURN_IF_FAILED(sets_.Open(survey_, container_, log_));

  // The reader works on bytes, so the text must not change from here on.
  common::LineReader<char> lines(bytes);
  if (!lines.Next()) {
    log_.Error(common::WithResult(u"Failed to read line from source file.", S_FALSE));
    return E_FAIL;
  }
  do {
    if (const HRESULT read = ReadLine(lines.line()); FAILED(read)) {
      log_.Warning(common::WithResult(
          u"Line No: " + os::Digits(lines.number()) + u". Failed to parse line data.", read));
      return E_FAIL;
    }
    RETURN_IF_FAILED(progress.GoOn());
    // Multiplied before the division, which is one of whole numbers: at 50 of 200 bytes, 5000 /
    // 200 gives 25, while 50 / 200 would give 0. bytes isn't empty here, as a line was read.
    progress.Show(static_cast<int>(100 * lines.offset() / bytes.size()));
  } while (lines.Next());
  complete_ &= units_.complete();
  return units_.Attach(sets_.coordinates());
}

HRESULT ImportRun::Refuse(std::u16string_view message, WordResult result) const {
  log_.Error(common::WithResult(message, result == WordResult::kNoNumber ? E_UNEXPECTED : E_FAIL));
  return E_UNEXPECTED;
}

HRESULT ImportRun::ReadLine(std::string_view line) {
  // Zeros: what a device leaves behind that lost its power.
  line = line.substr(0, line.find('\0'));
  while (!line.empty() && line[0] > 0 && line[0] < ' ') line.remove_prefix(1);
  // Nothing is left after the cut at the zero byte and at leading control characters. Such a line
  // counts as blank, not as damaged, and doesn't settle the width.
  if (line.empty()) return S_OK;
  // The first line with text settles this for the file: "*110001+" means 16 characters, "110001+"
  // 8.
  if (width_ == 0) width_ = line.starts_with('*') ? 16 : 8;
  WordReader words(line, width_);
  Word first;
  WordResult result = words.First(&first);
  if (result == WordResult::kEnd) return E_FAIL;
  if (result != WordResult::kWord) return Refuse(u"Source file is corrupted.", result);
  if (first.index == kPoint) {
    PointRecord record;
    result = ReadPoint(first, &words, &record);
    // kEnd is the good result: the words ran out without a fault.
    return result == WordResult::kEnd ? AddPoint(record) : Refuse(u"Data is corrupted.", result);
  }
  CodeRecord record;
  result = ReadCode(first, &words, &record);
  return result == WordResult::kEnd ? AddCode(record) : Refuse(u"Source file is corrupted.", result);
}

HRESULT ImportRun::AddPoint(const PointRecord& record) {
  // Makes an empty entry for a new name, so a point that several lines mention is created once and
  // shared.
  com::Ref<IDXDataObject>& point = points_[record.name];
  const std::u16string name = os::FromAnsi(record.name);
  if (!point) RETURN_IF_FAILED(sets_.AddPoint(name, date_, &point));

  const std::u16string remarks = os::FromAnsi(record.remarks);
  const common::SightValues sight = {.direction = record.direction,
                                     .zenith = record.zenith,
                                     .slopeDistance = record.slopeDistance,
                                     .rodHeight = record.rodHeight,
                                     .remark = remarks};
  const common::Position place = record.ofInstrument ? units_.ConvertMeasured(name, record.position, sight)
                                                     : units_.Convert(name, record.position);
  // Codes refer to the record before them, also when it says nothing but a name.
  if (!place.IsEmpty() || !record.measured) {
    RETURN_IF_FAILED(sets_.AddCoordinate(point, place, record.ofStation || record.instrumentHeight));
  }

  if (record.instrumentHeight) {
    RETURN_IF_FAILED(sets_.AddSetup(point, record.instrumentHeight, date_, &setup_));
    station_ = point;
    next_.Reset();
  } else if (record.ofStation) {
    // The station in use needs no new setup. Another one waits in next_ until something is sighted
    // from it.
    next_ = com::SameObject(point, station_) ? nullptr : point;
  }
  const bool sighted = record.direction || record.zenith || record.slopeDistance;
  // The first sight from a waiting station opens its setup, with the height that this record
  // gives. Emptying next_ keeps the second sight from opening another. Once a code "1" was read,
  // no setup is opened here.
  if (sighted && next_ && !toldByCodes_) {
    RETURN_IF_FAILED(sets_.AddSetup(next_, record.heightOfOrigin, date_, &setup_));
    station_ = std::exchange(next_, nullptr);
  }
  if (record.lostDistance && !std::exchange(toldOfDistances_, true)) {
    log_.Warning(
        u"Horizontal distances without a vertical angle or a height difference are left out, such as that to "
        u"\"" +
        name + u"\".");
    complete_ = false;
  }
  return record.measured ? sets_.AddSight(point, setup_, station_, sight, date_) : S_OK;
}

HRESULT ImportRun::AddCode(const CodeRecord& record) {
  com::Ref<IDXDataObjectSet>& set = codes_[record.name];
  com::Ref<IDXDataObject> code;
  toldByCodes_ |= record.name == "1";
  if (!set) RETURN_IF_FAILED(common::AddCodeSet(container_, os::FromAnsi(record.name), true, &set));
  RETURN_IF_FAILED(set->CreateObject(code.Out()));
  RETURN_IF_FAILED(code->put_Value(0, com::Variant(date_)));
  int32_t field = 0;
  for (const std::optional<std::string>& info : record.infos) {
    // Counts missing infos too, so that the others keep their fields: of three infos without the
    // second, fields 1 and 3 are filled. Field 0 has the date.
    ++field;
    if (info) RETURN_IF_FAILED(code->put_Value(field, com::Variant(os::FromAnsi(*info))));
  }
  return S_OK;
}

}  // namespace wordport
