// Faces that the formats of converters share.
//
//   void* FindFace(const GUID& iid) {
//     if (void* face = handlers_.Find(iid)) return face;
//     return units_.Find(iid);
//   }
//   common::CodeHandlers handlers_{Unknown(), CATID_AsciiFormatCodeHandlers};
//   common::SupportedUnits units_{Unknown(), kUnits};
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "com/object.h"
#include "idl/survey_editor.h"
#include "idl/transfercore.h"
#include "idl/unitbase.h"

namespace common {

// The handlers of operation codes that are registered in a format's category, one of them the current one.
// With `settings`, a key under HKEY_LOCAL_MACHINE, the choice holds for later converters, too.
class CodeHandlers final : public com::Face<IOperationCodeHandlerContainer> {
 public:
  CodeHandlers(IUnknown* object, const CATID& category, std::u16string_view settings = {});
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_OperationCodeHandler(int32_t Index, IOperationCodeHandler** Handler) override;
  // Without a choice the one chosen last, else the first one. E_FAIL: there is none.
  HRESULT get_CurrentOperationCodeHandler(IOperationCodeHandler** Handler) override;
  HRESULT SetCurrentOperationCodeHandler(int32_t Index) override;

 private:
  bool Has(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < handlers_.size(); }

  std::size_t LastUsed() const;

  std::vector<com::Ref<IOperationCodeHandler>> handlers_;
  std::optional<std::size_t> current_;
  std::u16string_view settings_;
};

struct SupportedUnit {
  voskSurveyUOMType type;
  voskSurveyUnitbaseFactoryCodes unit;
  int32_t precision;
};

// The units that a format can write. At the end the result is E_FAIL.
class SupportedUnits final : public com::Face<IEnumSupportedUnits> {
 public:
  SupportedUnits(IUnknown* object, std::span<const SupportedUnit> units) : Face(object), units_(units) {}
  HRESULT NextSupportedUnit(voskSurveyUOMType* Type, IUnitbase** Unitbase, int32_t* Precision) override;
  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }

 private:
  std::span<const SupportedUnit> units_;
  std::size_t next_ = 0;
};

}  // namespace common
