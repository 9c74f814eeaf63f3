// Marks what the room offers to others; everything else stays inside the library.
#pragma once

#define HOST_EXPORT __attribute__((visibility("default")))
