// Calls that wait until what is under way has been handled. None comes after the end of their owner.
#pragma once

#include <functional>
#include <memory>

#include "ui/windows/queue.h"

namespace survey_editor {

class Later {
 public:
  void Post(std::function<void()> call) {
    ui::PostToThread(ui::CurrentThread(), [alive = std::weak_ptr<char>(alive_), call = std::move(call)] {
      if (!alive.expired()) call();
    });
  }
  void DropAll() { alive_ = std::make_shared<char>(); }

 private:
  std::shared_ptr<char> alive_ = std::make_shared<char>();
};

}  // namespace survey_editor
