// What the room offers to others.
#pragma once

#define MAP_EXPORT __attribute__((visibility("default")))
