// Descriptors of open files, for the files of this room.
#pragma once

#include <string_view>

namespace os {

// Closes itself.
struct Descriptor {
  explicit Descriptor(int number) : number(number) {}
  Descriptor(const Descriptor&) = delete;
  Descriptor& operator=(const Descriptor&) = delete;
  ~Descriptor();
  int number;
};

bool WriteAll(int descriptor, std::string_view bytes);  // errno tells why not

}  // namespace os
