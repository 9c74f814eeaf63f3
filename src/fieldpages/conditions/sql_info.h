// What the database behind a workspace understands in conditions.
#pragma once

#include <string>

#include "com/ref.h"
#include "idl/host_workspace.h"
#include "ui/dialogs/dialog.h"

namespace fieldpages {

// For people; empty without a syntax.
std::u16string SqlInfoText(IHostSqlSyntax* syntax);

class SqlInfoDialog final : public ui::Dialog {
 public:
  explicit SqlInfoDialog(IUnknown* workspace);

 private:
  bool OnInitDialog() override;

  com::Ref<IUnknown> workspace_;
};

}  // namespace fieldpages
