/*
 * Keeps marked names visible when the library hides its symbols.
 */
#pragma once

#define SYSBITS_EXPORT __attribute__((visibility("default")))
