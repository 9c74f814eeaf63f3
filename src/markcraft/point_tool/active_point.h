// The point that the editor has made active, as the pages of its tool see it.
#pragma once

#include "com/text.h"
#include "com/variant.h"
#include "common/values/values.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "markcraft/point_tool/point_form.h"

namespace markcraft {

class ActivePoint {
 public:
  HRESULT Read(ISurveyEditor* editor);  // anew; E_FAIL: there is none
  void Forget() { *this = {}; }

  explicit operator bool() const { return static_cast<bool>(point_); }
  IKVPoint* point() const { return point_; }
  com::Ref<ISurveyObject> object() const { return point_.As<ISurveyObject>(); }
  com::Ref<ISurvey> survey() const;
  ISurveyClass* surveyClass() const { return class_; }
  bool IsNew() const;
  bool IsStored() const;

  // What is edited here: the point's only coordinate, when it was entered in the point's own survey, else the
  // point.
  ISurveyCoordinate* edited() const {
    return coordinate_ ? coordinate_.get() : static_cast<ISurveyCoordinate*>(point_.get());
  }
  ICoordinate* coordinate() const { return coordinate_ ? stored_.get() : nullptr; }
  bool hasCoordinate() const { return hasCoordinate_; }
  bool IsEditable() const { return point_ && (coordinate_ || !hasCoordinate_); }

  Position position() const;  // of `edited`, in its units
  IUnitbase* planarUnit() const { return planar_; }
  IUnitbase* heightUnit() const { return height_; }
  int32_t planarKind() const { return planarKind_; }  // a voskSurveyUOMType

  // Whether the point may have this name.
  bool IsUsableName(std::u16string_view name) const;
  bool IsOutOfDate() const;  // a current coordinate was stored later
  bool HasChanged() const;   // was stored since it was read, or wasn't read as a whole
  // Why its coordinate or its project couldn't be read. It then seems to have none.
  HRESULT unread() const { return unread_; }

 private:
  com::Ref<IKVPoint> point_;
  com::Ref<ISurveyClass> class_;
  com::Ref<ISurveyCoordinate> coordinate_;
  com::Ref<ICoordinate> stored_;
  bool hasCoordinate_ = false;
  HRESULT unread_ = S_OK;
  int32_t timeTag_ = 0;
  com::Ref<IUnitbase> planar_, height_;
  int32_t planarKind_ = voskSurveyUOMPCSCoordinate;
};

using common::NumberIn;

}  // namespace markcraft
