// Marks what the room offers to others; everything else stays inside the library.
#pragma once

#define GEODB_EXPORT __attribute__((visibility("default")))
