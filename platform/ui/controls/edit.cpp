// Edit: a field of one or more lines.
#include "ui/controls/edit_view.h"

namespace ui {

namespace {

class Edit final : public EditView {};

const ControlClass<Edit> kRegistered(u"Edit");

}  // namespace

}  // namespace ui
