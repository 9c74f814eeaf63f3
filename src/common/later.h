// Calls that wait until what is under way has been handled, on the thread of their owner. Other threads may
// post them, too. None comes after the owner's end.
#pragma once

#include <functional>
#include <memory>

#include "ui/windows/queue.h"

namespace common {

class Later {
 public:
  void Post(std::function<void()> call) {
    ui::PostToThread(thread_, [alive = std::weak_ptr<char>(alive_), call = std::move(call)] {
      if (!alive.expired()) call();
    });
  }
  void DropAll() { alive_ = std::make_shared<char>(); }

 private:
  ui::ThreadId thread_ = ui::CurrentThread();
  std::shared_ptr<char> alive_ = std::make_shared<char>();
};

}  // namespace common
