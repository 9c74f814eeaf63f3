#pragma once

#include <map>

#include "com/errors.h"
#include "com/object.h"
#include "idl/kitbench.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"

namespace kitbench {

// Each computation has one, so nothing is made before it is needed. The units on the screen are asked for at
// each call: the user may choose others at any time.
class UnitManager final : public com::Object<UnitManager, IUnitManager, com::ReportsErrors<>> {
 public:
  HRESULT putref_SurveyEditor(ISurveyEditor* SurveyEditor) override;
  HRESULT get_SurveyEditor(ISurveyEditor** SurveyEditor) override;
  HRESULT GetUnitFromDB(ISurveyObject* SurveyObject, int32_t FieldID, IUnitbase** Unit) override;
  HRESULT GetUnitFromUI(voskSurveyUOMType Type, IUnitbase** Unit) override;
  HRESULT GetUnitFromSI(voskSurveyUOMType Type, IUnitbase** Unit) override;
  HRESULT ConvertDB2UI(ISurveyObject* SurveyObject, int32_t FieldID, voskSurveyUOMType Type, VARIANT* Value,
                       VARIANT_BOOL Reverse) override;
  HRESULT ConvertDB2SI(ISurveyObject* SurveyObject, int32_t FieldID, voskSurveyUOMType Type, VARIANT* Value,
                       VARIANT_BOOL Reverse) override;
  HRESULT ConvertUI2SI(VARIANT SrcValue, voskSurveyUOMType Type, VARIANT* ResultValue,
                       VARIANT_BOOL Reverse) override;

 private:
  using UnitOfType = HRESULT (UnitManager::*)(voskSurveyUOMType, IUnitbase**);
  HRESULT ConvertField(ISurveyObject* object, int32_t field, UnitOfType unitOfType, voskSurveyUOMType type,
                       VARIANT* value, bool reverse);
  HRESULT Convert(IUnitbase* from, IUnitbase* to, double value, VARIANT* result);

  com::Ref<ISurveyEditor> editor_;
  com::Ref<IScalarValueConverter> converter_;
  std::map<int32_t, com::Ref<IUnitbase>> units_;  // by their factory code
};

}  // namespace kitbench
