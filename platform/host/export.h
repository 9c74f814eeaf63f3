// Marks what the room offers to others; everything else stays inside the library. An offered component class
// has its constructor and destructor in its .cpp, so that its objects are counted here, whoever creates or
// releases them.
#pragma once

#define HOST_EXPORT __attribute__((visibility("default")))
