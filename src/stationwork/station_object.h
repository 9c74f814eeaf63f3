// What measurements, setups and computations have in common. Their values are fields of the row, in the units
// of the class's fields; only `Assign` from another object converts. The survey engine keeps accuracy and
// results for them: of its own measurement and setup, nothing else is to be seen.
#pragma once

#include "com/module.h"
#include "common/objects/survey_objects.h"
#include "common/packages/package_object.h"
#include "common/values/date_time.h"
#include "common/values/values.h"
#include "idl/stationwork.h"
#include "idl/unitbase.h"

namespace stationwork {

// The value in the unit of the field, which a source without units has already.
HRESULT PutInFieldUnit(ISurveyObject* object, int32_t field, IUnitbase* from, const VARIANT& value);
HRESULT GetFieldUnit(ISurveyObject* object, int32_t field, IUnitbase** unit);  // E_FAIL: the field has none

// What the database couldn't read for a moment isn't gone. Other failures are answers.
void ThrowIfUnread(HRESULT read);

// These throw then, too.
bool IsUsedByComputation(ISurveyObject* object);
// The first part in this role, as it is now; null: none.
com::Ref<ISurveyObject> ReadPart(IUnknown* owner, voskSurveyObjectType type, int32_t role);

// Gives the row a new time tag with its next store, which changed relations alone don't. Colleagues may
// compute with the old point.
HRESULT PutAgain(ISurveyObject* object, int32_t field);
HRESULT PutText(ISurveyObject* object, int32_t field, BSTR text);
HRESULT GetText(ISurveyObject* object, int32_t field, BSTR* text);  // null when the field has none

// Date and comment of a row; `Self` tells their fields (kDate, kComment).
template <class Self, class Base>
class DatedObject : public Base {
 public:
  HRESULT put_Date(VARIANT Date) override { return this->row_->put_Value(Self::kDate, Date); }
  HRESULT get_Date(VARIANT* Date) override { return this->row_->get_Value(Self::kDate, Date); }
  HRESULT put_Comment(BSTR Comment) override { return PutText(this->row_, Self::kComment, Comment); }
  HRESULT get_Comment(BSTR* Comment) override { return GetText(this->row_, Self::kComment, Comment); }

  // The first time with today's date, unless it has one.
  HRESULT Store() override {
    VARIANT_BOOL isNew = VARIANT_FALSE;
    com::Variant date;
    if (SUCCEEDED(this->row_->IsNew(&isNew)) && isNew && (FAILED(get_Date(&date)) || date.vt != VT_DATE)) {
      RETURN_IF_FAILED(put_Date(common::CurrentDateVariant()));
    }
    return this->row_->Store();
  }
};

// `Self` tells, besides, the engine's class that becomes a part (kEngine) and the accuracy that is taken from
// it (kAccuracy).
template <class Self, class Kind, class... More>
class StationObject : public DatedObject<Self, common::PackageObject<Self, Kind, ITacmoObjectInfo, More...>> {
 public:
  void* FindFace(const GUID& iid) {
    if (iid != ISurveyResults::iid && iid != Self::kAccuracy) return nullptr;
    if (!engine_ && FAILED(engine_.Create(Self::kEngine, this))) return nullptr;
    void* face = nullptr;
    if (FAILED(engine_.QueryInterface(iid, &face))) return nullptr;
    static_cast<IUnknown*>(face)->Release();  // a part's reference would keep the object alive
    return face;
  }
  void FinalRelease() { engine_.Reset(); }

 private:
  com::Aggregated engine_;  // on first need
};

}  // namespace stationwork
