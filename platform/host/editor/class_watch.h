// Hears of created and changed features of the classes that are being edited, lets listeners add to them, and
// stores what they added: the database tells only after it has written.
#pragma once

#include <functional>
#include <vector>

#include "com/object.h"
#include "idl/host_rows.h"
#include "idl/host_tables.h"

namespace host {

class ClassWatch final : public com::Object<ClassWatch, IHostFeatureClassEvents> {
 public:
  enum class Event { kCreated, kChanged, kDeleted };
  using Tell = std::function<void(Event event, IHostRow* row)>;

  HRESULT FinalConstruct(Tell tell) {
    tell_ = std::move(tell);
    return S_OK;
  }
  void FinalRelease() { Follow({}); }

  // These classes from now on, and no others.
  void Follow(std::vector<com::Ref<IHostFeatureClass>> classes);

  HRESULT OnCreate(IHostRow* Object) override { return On(Event::kCreated, Object); }
  HRESULT OnDelete(IHostRow* Object) override { return On(Event::kDeleted, Object); }
  HRESULT OnChange(IHostRow* Object) override { return On(Event::kChanged, Object); }

 private:
  struct Followed {
    com::Ref<IHostFeatureClass> featureClass;
    uint32_t cookie;
  };
  HRESULT On(Event event, IHostRow* row);

  Tell tell_;
  std::vector<Followed> followed_;
  bool storing_ = false;
};

}  // namespace host
