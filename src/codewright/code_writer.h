#pragma once

#include <map>

#include "codewright/code_records.h"

namespace codewright {

// Adds the codes for what measurement records can't tell: setups (1), target heights (2), offsets (6) and the
// features of targets (27). Each stands before the measurement that it is for, offsets behind it.
class CodeWriter {
 public:
  explicit CodeWriter(IDataObjectContainer* container) : container_(container) {}
  HRESULT Run(IDataSequenceContainer* sequence);

 private:
  HRESULT Add(const char16_t* code, com::Ref<IDXDataObject>* record);
  HRESULT AddSetup(IDXDataObject* setup);
  HRESULT AddHeight(IDXDataObject* sight);
  HRESULT AddOffsets();  // of the sight before
  HRESULT AddFeature(IDXDataObject* sight);

  com::Borrowed<IDataObjectContainer> container_;
  std::map<std::u16string, com::Ref<IDXDataObjectSet>> sets_;  // by code
  CodeRecords codes_;
  com::Ref<IDXDataObject> sight_;  // the one before, until its offsets are written
  com::Variant height_;            // of the target before
};

}  // namespace codewright
