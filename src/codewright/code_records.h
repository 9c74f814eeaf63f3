#pragma once

#include <array>
#include <optional>
#include <string>
#include <unordered_map>

#include "com/variant.h"
#include "idl/transfercore.h"

namespace codewright {

inline constexpr int kInfos = 8;

// The records of operation codes: which code, and its texts "Info1" to "Info8", counted from 1.
class CodeRecords {
 public:
  const std::u16string& CodeOf(IDXDataObject* record) { return Of(record).name; }
  std::optional<std::u16string> Text(IDXDataObject* record, int number);
  // With a point or a comma: some programs write as their user does.
  std::optional<double> Number(IDXDataObject* record, int number);
  com::Variant Date(IDXDataObject* record);
  HRESULT Put(IDXDataObject* record, int number, const VARIANT& value);

 private:
  struct Set {
    std::u16string name;
    std::array<int32_t, kInfos> infos = {-1, -1, -1, -1, -1, -1, -1, -1};  // fields
    int32_t date = -1;
  };
  const Set& Of(IDXDataObject* record);

  std::unordered_map<IDXDataObjectSet*, Set> sets_;
};

}  // namespace codewright
