#pragma once

#include "com/ref.h"
#include "idl/transferdesk.h"
#include "ui/types.h"

namespace transferdesk {

// The offer on the first page of an import to do the last one once more, at one click. It is gone as soon as
// the user goes on by hand.
class Again {
 public:
  // `wanted`: the page is the first one of an import.
  void Open(ui::HWND page, IDataExchangeDef* definition, bool wanted);
  void Withdraw();
  // Fills the definition; the page shows the same, then `Finish`.
  IDataExchangeDef* Take(IDataExchangeDef* definition) const;
  void Finish() const;

 private:
  ui::HWND page_ = 0;
  com::Ref<IDataExchangeDef> last_;
};

}  // namespace transferdesk
