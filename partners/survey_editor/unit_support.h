// The formats in which the editor's tools and lists show values.
#pragma once

#include <functional>
#include <map>

#include "com/object.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class UnitSupport final : public com::Face<IUOMSupport> {
 public:
  // `changed` is told which formats tools have to read again.
  UnitSupport(IUnknown* editor, std::function<void(voskSurveyUOMType)> changed)
      : Face(editor), changed_(std::move(changed)) {}

  HRESULT GetFormat(voskSurveyUOMType Type, IUOMFormat** Format) override;
  HRESULT GetUOMTypeByCategory(IHostIdentifier* Category, voskSurveyUOMType* Type) override;
  HRESULT GetCategoryByUOMType(voskSurveyUOMType Type, IHostIdentifier** Category) override;
  HRESULT ActiveUOMFormatChanged(IHostIdentifier* Category) override;
  HRESULT UnitbaseFromSpatialReference(IHostSpatialReference* SpatialReference, VARIANT_BOOL Height,
                                       IUnitbase** Unitbase) override;

  void Clear() { formats_.clear(); }

 private:
  struct Known {
    GUID id;
    com::Ref<IUOMFormat> format;
  };
  std::function<void(voskSurveyUOMType)> changed_;
  std::map<voskSurveyUOMType, Known> formats_;
};

}  // namespace survey_editor
