// Numbers of a computation that a user sets in fields, and takes over into his next computations. All values
// are in SI units where they are stored.
//
//   constexpr ValueSetting<ITacmoComputationLimits> kLimits[] = {
//       {IDC_POSITION, voskSurveyUOMPCSCoordinate, u"StdDevPosition", 0.02,
//        &ITacmoComputationLimits::get_StdDevPosition, &ITacmoComputationLimits::put_StdDevPosition}, ...};
#pragma once

#include <deque>
#include <span>

#include "common/field_files/read_number.h"
#include "common/registry_values.h"
#include "common/tool_forms/unit_box.h"
#include "common/values/values.h"
#include "os/locale.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {

template <class I>
struct ValueSetting {
  int control;               // 0: not a field with a unit
  int32_t kind;              // a voskSurveyUOMType
  const char16_t* registry;  // its value there
  double usual;
  HRESULT (I::*get)(VARIANT*);
  HRESULT (I::*put)(VARIANT);
};

template <class I>
class ValueSettings {
 public:
  using Entry = ValueSetting<I>;
  ValueSettings(StationSession* session, std::span<const Entry> entries, const char16_t* key)
      : session_(session), entries_(entries), key_(HKEY_CURRENT_USER, key) {}

  void Attach(ui::HWND dialog, std::function<void(std::size_t)> entered, std::function<void()> typed,
              std::function<void()> left) {
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      common::UnitBox& box = boxes_.emplace_back();
      if (entries_[i].control)
        box.Attach(dialog, entries_[i].control,
                   {.entered = [=] { entered(i); }, .typed = typed, .left = left});
    }
  }
  void Detach() {
    for (common::UnitBox& box : boxes_) box.Detach();
  }
  void SetReadOnly(bool readOnly) {
    for (common::UnitBox& box : boxes_) box.SetReadOnly(readOnly);
  }

  void Show(I* values) {
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      com::Variant value;
      if (values) (values->*entries_[i].get)(value.Out());
      if (!entries_[i].control) continue;
      if (values && boxes_[i].unreadable()) continue;
      boxes_[i].Forget();
      Convert(entries_[i], &value, false);
      boxes_[i].Fill(common::NumberIn(value), session_->FormatOf(entries_[i].kind));
      boxes_[i].SetLeast(0);
    }
  }
  // What has been typed; the fields are shown anew then.
  void Forget() {
    for (common::UnitBox& box : boxes_) box.Forget();
  }
  // Whether there is a new value. Texts that are no numbers stay in their fields.
  bool IsTyped() {
    std::optional<double> number;
    bool any = false;
    for (common::UnitBox& box : boxes_) any = box.Read(&number) || any;
    return any;
  }
  void Put(I* values) {
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      std::optional<double> number;
      if (!boxes_[i].Read(&number)) continue;
      com::Variant value = number ? com::Variant(*number) : com::Variant();
      Convert(entries_[i], &value, true);
      (values->*entries_[i].put)(value);
    }
  }

  // They may have been written in another language: there is never a sign of thousands in them.
  void PutDefaults(I* values) const {
    const std::u16string& own = os::UserLocale().decimalSign;
    for (const Entry& entry : entries_) {
      const auto value =
          common::ReadNumber(common::RegReadString(key_, entry.registry), own == u"." ? u"," : own);
      (values->*entry.put)(com::Variant(value.value_or(entry.usual)));
    }
  }
  // As the user writes numbers. An empty one is remembered as such, and replaced by the usual value.
  void KeepAsDefaults(I* values) const {
    for (const Entry& entry : entries_) {
      com::Variant value;
      (values->*entry.get)(value.Out());
      if (SUCCEEDED(value.ChangeType(VT_BSTR))) common::RegWriteString(key_, entry.registry, value.Text());
    }
  }

 private:
  void Convert(const Entry& entry, com::Variant* value, bool toSI) const {
    com::Ref<IUnitbase> si;
    if (value->vt == VT_R8 && SUCCEEDED(session_->units.GetUnitFromSI(entry.kind, &si)))
      session_->units.ConvertToUIUnit(si, entry.kind, value, toSI);
  }

  StationSession* session_;
  std::span<const Entry> entries_;
  os::RegistryKey key_;
  std::deque<common::UnitBox> boxes_;
};

}  // namespace stationcraft
